/*
 * Checks the gradients that gridgradient computes for cells and nodes from the values on both
 * sides of each face. A linear field, whose slopes are known, is sampled in the middle of the
 * faces, so results can be compared to within rounding. The fixture gives each test fresh inputs
 * and marked outputs; a test then changes a volume, a face value or an area and sees what follows.
 * Indices start at 1, and cells beyond mi are boundary cells.
 */
#include "Solver/src/Operators/GridGradient.h"

#include "Solver/src/Mesh/GridPartialGeometry.h"
#include "Solver/src/Operators/GridGradientOperator.h"
#include "tests/support/Matrices.h"
#include "tests/support/Meshes.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace surface;

namespace {

constexpr double notanumber = std::numeric_limits<double>::quiet_NaN();
// No gradient expected here has this value, so an entry that still holds it was not written.
constexpr double untouched = 7;

// A field on both sides of each face, by its value in the middle of the face.
template <class Field>
Array2<double> onfaces(const gridgeomtype& gridgeom, const Field& field)
{
  Array2<double> values(2, gridgeom.e);
  for (int k = 1; k <= gridgeom.e; ++k) {
    const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
    // The first index is the side of the face. Both sides start equal, as in a field without
    // jumps.
    values(1, k) = values(2, k) = field(0.5 * (gridgeom.nodex(tail) + gridgeom.nodex(head)),
                                        0.5 * (gridgeom.nodey(tail) + gridgeom.nodey(head)));
  }
  return values;
}

double plane(double x, double y) { return 2 * x + 3 * y; }

// Two unit squares side by side, with all inputs and outputs of the procedures for cells.
struct GridGradient : testing::Test {
  gridgeomtype gridgeom = meshes::build(meshes::rectangle(2, 1));
  Array2<double> facevals = onfaces(gridgeom, plane);
  Array1<double> cellvol{Array1<double>(gridgeom.m, 5)}; // only whether there is water counts
  Array1<double> gradx{Array1<double>(gridgeom.m, untouched)};
  Array1<double> grady{Array1<double>(gridgeom.m, untouched)};
};

TEST_F(GridGradient, CellsFindThePlane)
{
  gridgradient::computecellgradall(gridgeom, facevals, cellvol, gradx, grady, false, nullptr);
  for (int j = 1; j <= gridgeom.m; ++j) {
    // Cells 1 to mi get the slopes of the plane; boundary cells keep the marker, because the
    // procedure leaves them alone.
    EXPECT_NEAR(gradx(j), j <= gridgeom.mi ? 2 : untouched, 1e-14);
    EXPECT_NEAR(grady(j), j <= gridgeom.mi ? 3 : untouched, 1e-14);
  }
}

TEST_F(GridGradient, ACellWithoutWaterHasNone)
{
  // NaN compares false with everything, so a check for volume <= 0 would let it through; it has to
  // count as dry too.
  for (const double volume : {0.0, -1.0, notanumber}) {
    cellvol(1) = volume;
    gradx.fill(untouched);
    gridgradient::computecellgradone(gridgeom, facevals, cellvol, gradx, grady, 1);
    EXPECT_EQ(gradx(1), 0);
    EXPECT_EQ(grady(1), 0);
  }
}

TEST_F(GridGradient, EachCellReadsItsOwnSide)
{
  const int shared = gridgeometry::getfacenexttocells(gridgeom, 1, 2);
  // Side 2 of the shared face belongs to cell 2. Seen from there the face points to -x, with
  // length 1 over an area of 1, so 1 more on it turns the slope 2 into 1. Cell 1 reads side 1 and
  // keeps 2.
  facevals(2, shared) += 1;
  gridgradient::computecellgradall(gridgeom, facevals, cellvol, gradx, grady, false, nullptr);
  EXPECT_NEAR(gradx(1), 2, 1e-14);
  EXPECT_NEAR(gradx(2), 1, 1e-14);
}

TEST_F(GridGradient, ThePartialGridAloneIsWritten)
{
  gridprtgeomtype prtgrid;
  prtgrid.prtmi = 1;
  // The only entry of the partial grid stands for cell 2, and the result is stored under that
  // number of the whole grid.
  prtgrid.cellfromprtcell = {2};
  gridgradient::computecellgradall(gridgeom, facevals, cellvol, gradx, grady, true, &prtgrid);
  EXPECT_EQ(gradx(1), untouched);
  EXPECT_NEAR(gradx(2), 2, 1e-14);
}

// The neighbour's value is 1 higher, and the gradient predicts more, less, or the wrong sign half way to it.
TEST_F(GridGradient, TheLimiterAllowsNoNewExtremes)
{
  const Array1<double> facearea(gridgeom.e, 1);
  Array1<double> cellvar(gridgeom.m);
  cellvar(2) = 1;
  // Dry cells set no bounds, which leaves cell 2 as the only neighbour that limits cell 1.
  for (int j = gridgeom.mi + 1; j <= gridgeom.m; ++j) cellvol(j) = 0;
  const struct {
    double predicted, factor;
  } cases[] = {{2, 0.5}, {0.8, 1}, {-0.3, 0}};
  for (const auto& [predicted, factor] : cases) {
    // The shared face lies 0.5 from the centre of cell 1, so this slope rises by predicted up to
    // there. For 2 the neighbour allows 1, hence the factor 0.5; 0.8 is within 1 and is kept; -0.3
    // goes the wrong way and gives 0.
    const double slope = 2 * predicted;
    const Array2<double> u = onfaces(gridgeom, [&](double x, double y) { return slope * x + y; });
    gridgradient::computecellgradlimone(gridgeom, u, cellvol, facearea, cellvar, gradx, grady, 1);
    EXPECT_NEAR(gradx(1), factor * slope, 1e-14);
    EXPECT_NEAR(grady(1), factor, 1e-14);
  }
}

TEST_F(GridGradient, ClosedFacesDontLimit)
{
  Array1<double> facearea(gridgeom.e, 1);
  const Array1<double> cellvar(gridgeom.m); // level, so that any slope is too much
  Array1<double> vgradx(gridgeom.m), vgrady(gridgeom.m);
  const auto compute = [&] {
    gridgradient::computecellgradlimdoubleone(gridgeom, facevals, facevals, cellvol, facearea, cellvar,
                                              cellvar, gradx, grady, vgradx, vgrady, 1);
  };
  compute();
  EXPECT_EQ(vgradx(1), 0);
  // With so small an area the faces count as closed and set no bounds, so the full slope 2
  // returns. The 0 before shows that the limiter was at work.
  facearea.fill(1.0e-10);
  compute();
  EXPECT_NEAR(vgradx(1), 2, 1e-14);
}

// Around the node at (1, 0) lie two squares and their boundary cells: half a ring.
TEST_F(GridGradient, NodesAtTheEdgeCloseTheirRing)
{
  // Moved by 1, the plane is zero at the node itself, and its three faces carry -1, 1 and 1.5.
  facevals = onfaces(gridgeom, [](double x, double y) { return plane(x - 1, y); });
  Array1<double> nodegradx(gridgeom.n), nodegrady(gridgeom.n);
  for (const double otherside : {0.0, notanumber}) {
    // The second pass turns side 2 into NaN. As the results must stay the same, nodes may read
    // side 1 alone.
    for (int k = 1; k <= gridgeom.e; ++k) facevals(2, k) += otherside;
    gridgradient::computenodegradall(gridgeom, facevals, nodegradx, nodegrady, false, nullptr);
    EXPECT_NEAR(nodegradx(2), 2, 1e-14);
    EXPECT_NEAR(nodegrady(2), 3, 1e-14);
  }
}

TEST(GridGradientThreads, DontChangeABit)
{
  const gridgeomtype gridgeom = meshes::build(meshes::convex(50, 50));
  const auto wave = [](double x, double y) { return std::sin(0.3 * x) * std::cos(0.2 * y); };
  const Array2<double> u = onfaces(gridgeom, wave), v = onfaces(gridgeom, plane);
  const Array1<double> cellvol(gridgeom.m, 1), facearea(gridgeom.e, 1);
  Array1<double> cellu(gridgeom.m);
  for (int j = 1; j <= gridgeom.m; ++j) cellu(j) = wave(gridgeom.cellcentroidx(j), gridgeom.cellcentroidy(j));

  Array2<double> results[2];
  for (const int run : {0, 1}) {
    const threadcount team(run == 0 ? 1 : 8);
    results[run].allocate(gridgeom.m, 4);
    const View2<double> all = results[run];
    gridgradient::computecellgradlimdoubleall(gridgeom, u, v, cellvol, facearea, cellu, cellu, all.column(1),
                                              all.column(2), all.column(3), all.column(4), false, nullptr);
  }
  // Compared without tolerance: the result for a cell must not depend on how the work is shared
  // among threads.
  for (int column = 1; column <= 4; ++column)
    for (int j = 1; j <= gridgeom.m; ++j) ASSERT_EQ(results[0](j, column), results[1](j, column));
}

TEST_F(GridGradient, OperatorsHaveAnEntryForEachFace)
{
  gridgradtype gradient;
  gridgradient::initcellgrad(gradient, gridgeom);
  EXPECT_EQ(gradient.gradcoeffx.n, gridgeom.m);
  // Two inner cells have four faces each, and the six boundary cells add one entry each.
  EXPECT_EQ(gradient.gradcoeffx.m, 4 + 4 + 6);
  EXPECT_EQ(sparse::list(matrices::getrowidx(gradient.gradcoeffy, 1)), (std::vector<int>{1, 2, 3, 4}));
  gridgradient::initnodegrad(gradient, gridgeom);
  EXPECT_EQ(gradient.gradcoeffy.n, gridgeom.n);
  // The same object now has a row for each node. Three faces meet at node 2, the one at (1, 0).
  EXPECT_EQ(matrices::rownzlength(gradient.gradcoeffy, 2), 3);
}

} // namespace
