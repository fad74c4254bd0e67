/*
 * Grows a partial grid from seed cells and checks its counts, its numbering and its size limit.
 * The fixture must load a mesh first, which also sizes the partial grid; each grow then marks the
 * seeds in prtcellfromcell and has that array replaced by the new numbering. The same part is
 * reused from one grow to the next, so results of an earlier call can survive a refused one.
 */
#include "Solver/src/Mesh/GridPartialGeometry.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "tests/support/Meshes.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace surface;

namespace {

struct GridPartialGeometry : testing::Test {
  gridgeomtype mesh;
  bdrygeomtype bdry;
  gridprtgeomtype part;

  void load(meshes::hostarrays arrays)
  {
    mesh = meshes::build(std::move(arrays));
    bdrygeometry::initbdrygeometry(bdry, mesh);
    gridpartialgeometry::allocategridprtgeometry(part, mesh.m, mesh.n, mesh.e);
  }
  bool grow(std::initializer_list<int> seeds, int layers, int limit = 1000000)
  {
    // Marks left from the last grid would act as further seeds.
    part.prtcellfromcell.fill(0);
    for (int seed : seeds) part.prtcellfromcell(seed) = 1;
    return gridpartialgeometry::initprtdynamic(part, mesh, bdry.iscellbdry, layers, limit);
  }
};

TEST_F(GridPartialGeometry, GrowsByLayersAlongAStrip)
{
  load(meshes::rectangle(10, 1));
  // Columns are cells, inner cells, faces, nodes and faces marked -1. One layer around cell 5
  // gives 3 inner cells with 6 boundary cells. Of their 10 faces the 2 at the open ends get -1,
  // which leaves 8.
  const int expected[4][5] = {{1, 1, 0, 0, 0}, {9, 3, 8, 8, 2}, {15, 5, 14, 12, 2}, {21, 7, 20, 16, 2}};
  for (int layers = 0; layers <= 3; ++layers) {
    ASSERT_TRUE(grow({5}, layers));
    EXPECT_EQ(part.prtm, expected[layers][0]);
    EXPECT_EQ(part.prtmi, expected[layers][1]);
    EXPECT_EQ(part.prte, expected[layers][2]);
    EXPECT_EQ(part.prtn, expected[layers][3]);
    EXPECT_EQ(std::count(part.prtfacefromface.begin(), part.prtfacefromface.end(), -1), expected[layers][4]);
    for (int p = 1; p <= part.prtm; ++p) EXPECT_EQ(part.prtcellfromcell(part.cellfromprtcell(p)), p);
    // Inner cells come first and keep their ascending order.
    for (int p = 1; p <= part.prtmi; ++p) EXPECT_EQ(part.cellfromprtcell(p), 5 - layers + p - 1);
  }
}

TEST_F(GridPartialGeometry, KeepsTheLastGridWhenTheNextIsTooLarge)
{
  load(meshes::rectangle(10, 1));
  EXPECT_TRUE(grow({5}, 1, 9));
  // Four inner cells and eight boundary cells make 12, above the limit of 9. The limit itself is
  // still allowed.
  EXPECT_FALSE(grow({5, 6}, 1, 9));
  EXPECT_EQ(part.prtm, 9);
  EXPECT_EQ(part.cellfromprtcell.size(), 9);
  EXPECT_FALSE(grow({5}, 1, 8));
  EXPECT_TRUE(grow({}, 5, 0));
  EXPECT_EQ(part.prtm + part.prtmi + part.prte + part.prtn, 0);
}

TEST_F(GridPartialGeometry, IsTheSameWithAnyNumberOfThreads)
{
  load(meshes::convex(60, 60));
  const threadcount one(1);
  ASSERT_TRUE(grow({7, 1900, 1903, 3599}, 5));
  // The next grow writes into part again, so the first result is kept apart.
  const gridprtgeomtype alone = part;
  const threadcount eight(8);
  ASSERT_TRUE(grow({7, 1900, 1903, 3599}, 5));
  EXPECT_GT(part.prtmi, 100);
  EXPECT_TRUE(std::ranges::equal(part.prtcellfromcell, alone.prtcellfromcell));
  EXPECT_TRUE(std::ranges::equal(part.prtfacefromface, alone.prtfacefromface));
  EXPECT_TRUE(std::ranges::equal(part.prtnodefromnode, alone.prtnodefromnode));
}

} // namespace
