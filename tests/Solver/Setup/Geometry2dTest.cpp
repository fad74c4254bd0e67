/*
 * Feeds meshes to initgeometry2d as a host program would and checks what geom2d then holds. The
 * fixture's takein renumbers a copy of the arrays, builds the geometry and keeps what was printed;
 * addbeds can follow it, since it needs the finished grid and boundaries. The tests share no
 * state, but within one test a second takein replaces the mesh of the first. They cover replacing,
 * refusing and rescaling a mesh, coarse node coordinates, and the marking of faces with a deep
 * drop.
 */
#include "Solver/src/Setup/Geometry2d.h"
#include "Common/src/Text.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "tests/support/Meshes.h"
#include "tests/support/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <string>

using namespace surface;

namespace {

struct Geometry2d : testing::Test {
  geom2dtype geom2d;
  std::string output;

  // The arrays come by value because countfromone renumbers them in place. A caller's mesh
  // therefore still counts from zero and can be changed and taken in again.
  bool takein(meshes::hostarrays arrays)
  {
    testing::internal::CaptureStdout();
    gridgeometry::countfromone(arrays.views());
    const bool taken = geometry2d::initgeometry2d(geom2d, arrays.views(), Text<32>("Elm Creek"));
    output = testing::internal::GetCapturedStdout();
    return taken;
  }

  bool addbeds(const meshes::hostarrays& arrays, const std::vector<double>& beds)
  {
    return tables::build(geom2d.bathygeom, geom2d.gridgeom, geom2d.bdrygeom, tables::flat(arrays, beds));
  }
};

TEST_F(Geometry2d, TakesANewMeshInPlaceOfTheOldOne)
{
  const meshes::hostarrays first = meshes::rectangle(40, 40);
  ASSERT_TRUE(takein(first));
  EXPECT_EQ(output,
            " DEBUG: INITGeometry2D\n DEBUG: ALLOCATEGeometry2D: Pass\n DEBUG: INITGridGeometry2D: Pass\n"
            " DEBUG: INITBdryGeometry: Pass\n");
  ASSERT_TRUE(addbeds(first, std::vector<double>(1600, 0)));
  geometry2d::setgridnormaltolerance(geom2d, 1e-7);
  ASSERT_TRUE(takein(meshes::squareandtriangle()));
  // The square and the triangle have five outer faces, and each brings a boundary cell: 2 + 5 = 7.
  EXPECT_EQ(geom2d.gridgeom.m, 7);
  EXPECT_EQ(geom2d.bdrygeom.iscellbdry.size(), 7);
  // Beds belong to the old cells, so they go with the old mesh, while the tolerance set by the
  // user stays.
  EXPECT_EQ(geom2d.bathygeom.cellz.size(), 0);
  EXPECT_EQ(geom2d.gridnormaltol, 1e-7);
  // The second round shows that an empty geometry may be released again.
  for (int times = 1; times <= 2; ++times) {
    geometry2d::deallocategeometry2d(geom2d);
    EXPECT_EQ(geom2d.gridgeom.m + geom2d.gridgeom.n + geom2d.gridgeom.e + geom2d.bdrygeom.b, 0);
  }
}

// The indices follow the packed host arrays, which count from zero, while messages count from one.
// An info array holds a start and a count for each cell or node; cellfaceorienval holds pairs of
// face and orientation. The square has four pairs, so [8] and [9] are the first face of cell 2 and
// its orientation. The list of 12 is 4 + 3 faces of the two cells and one for each of five
// boundary cells; the list of 17 is 4 + 3 + 5 * 2 nodes.
TEST_F(Geometry2d, RefusesAFaultyMeshWithItsFirstFault)
{
  using arrays = meshes::hostarrays;
  const double nan = std::numeric_limits<double>::quiet_NaN();
  const struct {
    const char* fault;
    std::function<void(arrays&)> make;
  } cases[] = {
      {"cell 2 has faces outside the list of 12", [](arrays& a) { a.cellfaceorieninfo[3] = 12; }},
      {"cell 1 has faces outside the list of 12", [](arrays& a) { a.cellfaceorieninfo[0] = -1; }},
      {"cell 1 has faces outside the list of 12",
       [](arrays& a) { a.cellfaceorieninfo[0] = std::numeric_limits<int>::max(); }},
      {"cell 1 has 4 faces and 3 nodes", [](arrays& a) { a.cellnodeidx[3] = -1; }},
      {"cell 2 has a node that isn't one of 5", [](arrays& a) { a.cellnodeidx[4] = 5; }},
      {"cell 2 has face 7 of 6", [](arrays& a) { a.cellfaceorienval[8] = 6; }},
      {"cell 2 has face 5 with orientation 0", [](arrays& a) { a.cellfaceorienval[9] = 0; }},
      {"cells 1 and 2 are on the same side of face 2", [](arrays& a) { a.cellfaceorienval[13] = 1; }},
      {"boundary cell 3 is on the left of face 1", [](arrays& a) { a.cellfaceorienval[15] = 1; }},
      {"face 5 lacks a cell on one side", [](arrays& a) { a.numcells = 5; }},
      {"face 6 has node 0 of 5", [](arrays& a) { a.facenodeidx[11] = -1; }},
      {"node 2 has cells outside the list of 17", [](arrays& a) { a.nodecellinfo[3] = 15; }},
      {"node 1 has cell 8 of 7", [](arrays& a) { a.nodecellval[0] = 7; }},
      {"node 1 has 2 faces and 1 cells", [](arrays& a) { a.nodecellinfo[1] = 1; }},
      {"node 5 has face 0 of 6", [](arrays& a) { a.nodefaceorienval[2 * a.nodefaceorieninfo[8]] = -1; }},
      {"cell 2 has area 1 and plan area 0", [](arrays& a) { a.cellbatha[1] = 0; }},
      {"cell 1 has area NaN and plan area 1", [nan](arrays& a) { a.nodecoord[0] = nan; }},
      {"face 3 has length 0 and", [](arrays& a) { a.facelength[2] = 0; }},
      {"face 5 has length 0.1 between nodes that are 2 apart",
       [](arrays& a) { std::ranges::fill(a.facelength, 0.1); }},
      {"face 2 has a normal of length 2", [](arrays& a) { a.facenormal[2] = 2; }},
  };
  for (const auto& item : cases) {
    // A good mesh goes in first, so the count of 0 below proves that a refusal also clears what
    // was there.
    ASSERT_TRUE(takein(meshes::rectangle(3, 3)));
    arrays mesh = meshes::squareandtriangle();
    item.make(mesh);
    EXPECT_FALSE(takein(mesh)) << item.fault;
    EXPECT_EQ(geom2d.gridgeom.m, 0);
    const std::size_t error = output.find("ERROR: ");
    ASSERT_NE(error, std::string::npos) << item.fault;
    // One fault can break several rules, but just the first is reported, together with the name of
    // the area.
    EXPECT_EQ(output.find("ERROR: ", error + 1), std::string::npos);
    EXPECT_NE(output.find("Elm Creek", error), std::string::npos);
    EXPECT_NE(output.find(item.fault, error), std::string::npos) << item.fault << "\n" << output;
  }
}

// Four cells around a short face, whose nodes the host has rounded to one place.
TEST_F(Geometry2d, TakesAShortFaceWhoseNodesMeet)
{
  meshes::hostarrays mesh =
      meshes::frompolygons({0, 0, 1, 0, 2, 0, 0, 1, 0.99, 0.99, 1.01, 1.01, 2, 1, 0, 2, 1, 2, 2, 2},
                           {{0, 1, 4, 3}, {1, 2, 6, 5, 4}, {5, 6, 9, 8}, {3, 4, 5, 8, 7}});
  // The nodes at 0.99 and 1.01 both land on (1, 1), while the face between them keeps its length
  // of 0.028 from before the rounding.
  for (double& coordinate : mesh.nodecoord) coordinate = std::round(coordinate);
  const auto shortest = std::ranges::min_element(mesh.facelength);
  const int face = int(shortest - mesh.facelength.begin()) + 1;
  ASSERT_TRUE(takein(mesh)) << output;
  // After rounding, the cells beside the short face are unit squares with centroids (1.5, 0.5) and
  // (0.5, 1.5), which are √2 apart and equally far from the face.
  EXPECT_NEAR(geom2d.gridgeom.facedistcentroids(face), std::sqrt(2), 1e-12);
  EXPECT_NEAR(geom2d.gridgeom.faceleftshare(face), 0.5, 1e-12);
  *shortest = 0;
  // Nodes may coincide, but a face whose own length is 0 is refused.
  EXPECT_FALSE(takein(mesh));
}

// As single precision does far from the origin: three cells of 1.3 ft lie at 0, 1, 3 and 4 ft.
TEST_F(Geometry2d, TakesNodesThatAreRoundedMoreThanTheirFacesAreLong)
{
  meshes::hostarrays mesh = meshes::rectangle(3, 1, 1.3, 1.3);
  // Nodes at 0, 1.3, 2.6 and 3.9 move to 0, 1, 3 and 4, so faces of 1.3 span distances of 1 and 2.
  for (double& coordinate : mesh.nodecoord) coordinate = std::round(coordinate);
  EXPECT_TRUE(takein(mesh)) << output;
}

// A node where two parts of the mesh touch has a boundary on both sides of each.
TEST_F(Geometry2d, TakesPartsThatTouchInOneNode)
{
  ASSERT_TRUE(
      takein(meshes::frompolygons({0, 0, 1, 0, 1, 1, 0, 1, 2, 1, 2, 2, 1, 2}, {{0, 1, 2, 3}, {2, 4, 5, 6}})));
  // Node 3 has the two squares and, for each of its four faces, a boundary cell: 2 + 4 = 6.
  EXPECT_EQ(gridgeometry::getnumcellsaroundnode(geom2d.gridgeom, 3), 6);
  EXPECT_EQ(gridgeometry::getnumfacesaroundnode(geom2d.gridgeom, 3), 4);
}

// Twice the unit of length is the mesh drawn at half the size.
TEST_F(Geometry2d, ChangesItsUnitOfLength)
{
  meshes::hostarrays doubled = meshes::convex(5, 5);
  ASSERT_TRUE(takein(doubled));
  ASSERT_TRUE(addbeds(doubled, std::vector<double>(doubled.numcellsint, 3)));
  // A factor of 2 changes only the exponent of a floating-point number, so the results can be
  // compared for exact equality with a mesh built from doubled arrays.
  geometry2d::rescalegeometry2d(geom2d, 2);
  for (auto* lengths : {&doubled.cellcoord, &doubled.nodecoord, &doubled.facelength})
    for (double& length : *lengths) length *= 2;
  for (double& area : doubled.cellbatha) area *= 4;
  const gridgeomtype fresh = meshes::build(doubled);

  const gridgeomtype& mesh = geom2d.gridgeom;
  const auto same = [](const auto& a, const auto& b) {
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin());
  };
  using doubles = Array1<double> gridgeomtype::*;
  // Lengths, areas and their inverses must change by different powers of the factor, while normals
  // and the left share have no unit and must stay as they are.
  for (doubles field : {&gridgeomtype::cellx, &gridgeomtype::cellbatha, &gridgeomtype::cella,
                        &gridgeomtype::cellcentroidy, &gridgeomtype::nodey, &gridgeomtype::nodeainv,
                        &gridgeomtype::facelength, &gridgeomtype::facelengthinv, &gridgeomtype::facenormx,
                        &gridgeomtype::facedistcentroids, &gridgeomtype::faceleftshare})
    EXPECT_TRUE(same(mesh.*field, fresh.*field));
  for (int k = 1; k <= mesh.e; ++k) EXPECT_EQ(mesh.facealphacellainv(1, k), fresh.facealphacellainv(1, k));
  // Beds are lengths too: 3 becomes 6.
  EXPECT_EQ(geom2d.bathygeom.facez(1), 6);
  EXPECT_EQ(geom2d.bathygeom.facelength(1), mesh.facelength(1));
  bdrygeomtype bdry;
  bdrygeometry::initbdrygeometry(bdry, fresh);
  EXPECT_TRUE(same(geom2d.bdrygeom.cellbdrydn, bdry.cellbdrydn));
}

TEST_F(Geometry2d, MakesPipeJunctionsOfPlungingFaces)
{
  // The middle cell lies 100 and 101 below its neighbours, and a face lies on the higher of its beds.
  const meshes::hostarrays arrays = meshes::rectangle(3, 1);
  ASSERT_TRUE(takein(arrays));
  ASSERT_TRUE(addbeds(arrays, {100, 0, 101}));
  hydraulicsetuptype setup;
  // flagplungingfaces writes into these arrays, so they need an entry for each face; -1 marks a
  // plain face.
  setup.facebdrytype.allocate(geom2d.gridgeom.e, -1);
  setup.facebdryidx.allocate(geom2d.gridgeom.e);
  geometry2d::flagplungingfaces(geom2d.bathygeom, geom2d.gridgeom, setup);
  // The drops are 100 at face 2 and 101 at face 6. Only the second is marked, so a drop of exactly
  // 100 isn't enough.
  EXPECT_EQ(std::vector<int>(setup.facebdrypnjnctface.begin(), setup.facebdrypnjnctface.end()),
            std::vector<int>{6});
  EXPECT_EQ(setup.facebdrytype(6), -14);
  EXPECT_EQ(setup.facebdrytype(2), -1);
}

} // namespace
