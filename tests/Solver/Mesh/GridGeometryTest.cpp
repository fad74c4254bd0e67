/*
 * Checks the derived mesh geometry on small meshes whose numbers can be worked out by hand, and on
 * larger ones through identities that must hold for every inner cell. A test builds host arrays,
 * may alter them, and turns them into a gridgeomtype whose fields and ring lookups it then reads.
 * Cells, faces and nodes count from 1 in the mesh but from 0 in the host arrays. Inner cells are
 * numbered 1 to mi and boundary cells follow up to m, so an index above mi is a boundary cell.
 */
#include "Solver/src/Mesh/GridGeometry.h"
#include "Common/src/Numbers.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometryPolygon.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

using namespace surface;
using namespace surface::gridgeometry;

namespace {

// Values are read from 1 while expected starts at 0. The default tolerance of 0 asks for exact
// equality.
template <class Values>
void expectvalues(const Values& values, const std::vector<double>& expected, double tolerance = 0)
{
  // A wrong size ends only this helper, before the loop could read past expected; the calling test
  // goes on.
  ASSERT_EQ(values.size(), int(expected.size()));
  for (int i = 1; i <= values.size(); ++i) EXPECT_NEAR(values(i), expected[i - 1], tolerance) << "item " << i;
}

TEST(GridGeometry, KnowsASquareAndATriangle)
{
  const gridgeomtype mesh = meshes::build(meshes::squareandtriangle());
  EXPECT_EQ(mesh.m, 7);
  EXPECT_EQ(mesh.mi, 2);
  EXPECT_EQ(mesh.n, 5);
  EXPECT_EQ(mesh.e, 6);
  EXPECT_EQ(mesh.maxcn, 4);
  expectvalues(mesh.cella, {1, 1, 0, 0, 0, 0, 0}, 1e-15);
  // Cells 3 to 7 are boundary cells of area 0. Their inverse is a large finite number, not
  // infinity.
  expectvalues(mesh.cellbathainv.view().part(3, 7), std::vector<double>(5, largestnumber));
  expectvalues(mesh.facelcell, {1, 1, 1, 1, 2, 2});
  expectvalues(mesh.facercell, {3, 2, 4, 5, 6, 7});
  expectvalues(getccwcellsaroundcell(mesh, 1), {3, 2, 4, 5});
  expectvalues(getccwcellsaroundcell(mesh, 2), {6, 7, 1});
  // Face 2 has cell 1 on its left, so seen from cell 2 its normal points inwards: the orientation
  // is -1 and cell 2 is side 2.
  expectvalues(getccwfaceoriensaroundcell(mesh, 2), {1, 1, -1});
  expectvalues(getccwfaceleftrightaroundcell(mesh, 2), {1, 1, 2});
  expectvalues(getcelllrindexaroundccwfaces(mesh, 2), {1, 1, 2});
  expectvalues(getccwfacedxsaroundcell(mesh, 2), {2, -2, 0});
  expectvalues(getccwfacedysaroundcell(mesh, 2), {0, 1, -1});
  EXPECT_EQ(getccwfacedxsaroundcell(mesh, 3).size(), 1); // a boundary cell is no ring
  // For each corner of the cell, the slot the cell takes in the ring of that node. The third
  // corner is node 3 with cells 4, 1, 2, 7, so cell 2 is in slot 3.
  expectvalues(getcellccwindexaroundccwnodes(mesh, 2), {2, 2, 3});
  EXPECT_EQ(getfacenexttocells(mesh, 1, 2), 2);
  EXPECT_EQ(getfacenexttocells(mesh, 1, 7), 0);

  // The ring of a node on the boundary is open. Boundary cells stand at both ends, so there are
  // four cells but three faces, each between two consecutive cells.
  expectvalues(getccwcellsaroundnode(mesh, 3), {4, 1, 2, 7});
  expectvalues(getccwfacesaroundnode(mesh, 3), {3, 2, 6});
  expectvalues(getccwdualdxsaroundnode(mesh, 3), {0, 7. / 6, 1. / 3}, 1e-15);
  // The polygon of a node joins the centres of its cells and leaves the node itself out. Seen from
  // node 1 these lie at (0.5, 0), (0.5, 0.5) and (0, 0.5), a triangle of area 1/8, hence 8.
  expectvalues(mesh.nodeainv, {8, 24. / 13, 2, 8, 12}, 1e-13);

  // The centroids lie 1/2 and 2/3 away from the shared face, together 7/6. Each alpha is the share
  // of its side: 1/2 / (7/6) = 3/7 and 2/3 / (7/6) = 4/7.
  EXPECT_NEAR(mesh.facedistcentroids(2), 7. / 6, 1e-15);
  EXPECT_DOUBLE_EQ(mesh.facedistcentinv(2), 6. / 7);
  EXPECT_NEAR(mesh.facealpha(1, 2), 3. / 7, 1e-15);
  EXPECT_NEAR(mesh.facealpha(2, 2), 4. / 7, 1e-15);
  EXPECT_NEAR(mesh.facealphacellainv(1, 1), 1, 1e-15);
  EXPECT_EQ(mesh.facealphacellainv(2, 1), 0); // behind the boundary
  EXPECT_DOUBLE_EQ(mesh.facealphacellbathainv(1, 1), mesh.facealpha(1, 1) / mesh.cellbatha(1));
  EXPECT_EQ(mesh.facealphacellbathainv(2, 1), 0);

  bdrygeomtype bdry;
  bdrygeometry::initbdrygeometry(bdry, mesh);
  EXPECT_EQ(bdry.b, 5);
  expectvalues(bdry.iscellbdry, {0, 0, 1, 1, 1, 1, 1});
  expectvalues(bdry.cellbdryicell, {0, 0, 1, 1, 1, 2, 2});
  expectvalues(bdry.bdrycellfromface, {3, 0, 4, 5, 6, 7});
  expectvalues(bdry.facefrombdrycell, {0, 0, 1, 3, 4, 5, 6});
  // Distance from the inner centroid to the boundary face. For the slanted face it is a third of
  // the triangle's height: 2 * 1 / sqrt(5) / 3 = 2 / sqrt(45).
  expectvalues(bdry.cellbdrydn, {0, 0, 0.5, 0.5, 0.5, 1. / 3, 2 / std::sqrt(45.)}, 1e-15);
}

// Which cell of a face is on its left decides nothing but the order of its sides.
TEST(GridGeometry, TakesAFaceFromEitherSide)
{
  meshes::hostarrays arrays = meshes::squareandtriangle();
  // Turning a face takes three matching changes: its end nodes, its normal, and its sign in each
  // cell that lists it. Mesh face 2 is face 1 here, with its nodes at positions 2 and 3.
  std::swap(arrays.facenodeidx[2], arrays.facenodeidx[3]);
  arrays.facenormal[2] = -arrays.facenormal[2];
  for (int k = 0; k < arrays.numcellfaces; ++k)
    if (arrays.cellfaceorienval[2 * k] == 1) arrays.cellfaceorienval[2 * k + 1] *= -1;
  const gridgeomtype mesh = meshes::build(arrays);
  EXPECT_EQ(mesh.facelcell(2), 2);
  EXPECT_EQ(mesh.facercell(2), 1);
  EXPECT_NEAR(mesh.facedistcentroids(2), 7. / 6, 1e-15);
  EXPECT_NEAR(mesh.facealpha(1, 2), 4. / 7, 1e-15);
  EXPECT_NEAR(mesh.facealpha(2, 2), 3. / 7, 1e-15);
}

// The triangles between a cell's centroid and its faces fill the cell, and its outline is closed.
TEST(GridGeometry, FillsEveryCellWithItsFaces)
{
  for (const auto& arrays : {meshes::convex(30, 30), meshes::triangles(20, 30, 3, 0.5)}) {
    const gridgeomtype mesh = meshes::build(arrays);
    ASSERT_EQ(mesh.mi, arrays.numcellsint);
    for (int j = 1; j <= mesh.mi; ++j) {
      const auto faces = getccwfacesaroundcell(mesh, j);
      const auto oriens = getccwfaceoriensaroundcell(mesh, j);
      const auto sides = getcelllrindexaroundccwfaces(mesh, j);
      const auto dxs = getccwfacedxsaroundcell(mesh, j), dys = getccwfacedysaroundcell(mesh, j);
      double filled = 0, outx = 0, outy = 0, dx = 0, dy = 0;
      for (int k = 1; k <= faces.size(); ++k) {
        const int face = faces(k);
        const double length = mesh.facelength(face);
        // Alpha times the centroid distance is the height of the triangle over this face, so this
        // adds half of base times height.
        filled += 0.5 * mesh.facealpha(sides(k), face) * mesh.facedistcentroids(face) * length;
        outx += oriens(k) * mesh.facenormx(face) * length;
        outy += oriens(k) * mesh.facenormy(face) * length;
        // An edge (dx, dy) walked counterclockwise has the outward normal (dy, -dx) / length, so x
        // component times length must give dy.
        EXPECT_NEAR(oriens(k) * mesh.facenormx(face) * length, dys(k), 1e-12);
        dx += dxs(k);
        dy += dys(k);
      }
      EXPECT_NEAR(filled, mesh.cella(j), 1e-9);
      EXPECT_GT(mesh.cella(j), 0);
      for (double sum : {outx, outy, dx, dy}) EXPECT_NEAR(sum, 0, 1e-12);
    }
  }
}

// Twelve triangles around a point, and a cell with twelve corners: no neighbourhood is too large.
TEST(GridGeometry, HasNoLargestNeighbourhood)
{
  const int count = 12;
  std::vector<double> points = {0, 0};
  std::vector<meshes::polygon> triangles;
  meshes::polygon outline;
  for (int i = 0; i < count; ++i) {
    points.insert(points.end(), {std::cos(2 * M_PI * i / count), std::sin(2 * M_PI * i / count)});
    // Point 0 is the middle. The modulo closes the ring: for i = 11 the triangle is 0, 12, 1.
    triangles.push_back({0, i + 1, (i + 1) % count + 1});
    outline.push_back(i + 1);
  }
  const double area = 0.5 * count * std::sin(2 * M_PI / count);

  const gridgeomtype wheel = meshes::build(meshes::frompolygons(points, triangles));
  EXPECT_EQ(wheel.maxcn, count);
  EXPECT_EQ(getccwdualdxsaroundnode(wheel, 1).size(), count);
  // The centroids lie 2/3 * cos(15 degrees), about 0.644, from the middle. Their polygon is the
  // outline scaled by that factor, so its area scales with the square.
  EXPECT_NEAR(wheel.nodeainv(1), 1 / (area * std::pow(2. / 3 * std::cos(M_PI / count), 2)), 1e-12);

  // Here no cell touches the middle.
  const gridgeomtype disk = meshes::build(meshes::frompolygons(points, {outline}));
  EXPECT_NEAR(disk.cella(1), area, 1e-14);
  EXPECT_EQ(getnumcellsaroundnode(disk, 1), 0);
  EXPECT_EQ(disk.nodeainv(1), std::numeric_limits<double>::infinity());
}

TEST(GridGeometry, PutsABoundaryCellWithoutNodesOnItsFace)
{
  meshes::hostarrays arrays = meshes::squareandtriangle();
  // -1 stands for no node. The two inner cells come first and keep their nodes.
  std::fill(arrays.cellnodeidx.begin() + 2 * arrays.maxnodespercell, arrays.cellnodeidx.end(), -1);
  const gridgeomtype mesh = meshes::build(arrays);
  EXPECT_EQ(mesh.mi, 2);
  EXPECT_EQ(getccwfacedxsaroundcell(mesh, 3).size(), 0);
  EXPECT_DOUBLE_EQ(mesh.cellcentroidx(3), 0.5);
  EXPECT_DOUBLE_EQ(mesh.facedistcentroids(1), 0.5);
}

TEST(GridGeometry, FindsEveryNeighbourInTheMatrix)
{
  gridgeomtype mesh = meshes::build(meshes::rectangle(2, 2));
  // Each row holds the position of the diagonal entry, then those of the neighbours below, right,
  // above and left, with 0 for no entry. Positions run on through the rows in ascending columns:
  // row 2 holds columns 1, 2 and 4 at positions 4, 5 and 6. With the upper half alone it holds 2
  // and 4 at 4 and 5.
  const std::vector<std::vector<double>> expected[2] = {
      {{1, 0, 2, 3, 0}, {5, 0, 0, 6, 4}, {8, 7, 9, 0, 0}, {12, 10, 0, 0, 11}},
      {{1, 0, 2, 3, 0}, {4, 0, 0, 5, 0}, {6, 0, 7, 0, 0}, {8, 0, 0, 0, 0}}};
  for (bool isupper : {false, true}) {
    dmatrix coeff;
    matrices::hardallocatematrix(coeff, 4, 20);
    for (int j = 1; j <= 4; ++j) {
      matrices::setentry(coeff, j, j);
      for (int jn : getccwcellsaroundcell(mesh, j))
        if (jn <= 4 && (!isupper || jn > j)) matrices::setentry(coeff, j, jn);
    }
    initcelldatacwwindicesall(mesh, coeff, isupper);
    for (int j = 1; j <= 4; ++j) {
      const matrixpositions positions = getccwindicesaroundcell(mesh, j);
      ASSERT_EQ(positions.size(), 4);
      expectvalues(positions.entries, expected[isupper][j - 1]);
      EXPECT_EQ(positions(0), expected[isupper][j - 1][0]);
    }
  }
}

TEST(GridGeometry, MeasuresPolygons)
{
  // An L shape, a 2 x 2 square without its upper right unit square. Its centroid is (4 * 1 - 1 *
  // 1.5) / 3 = 5/6 both ways. Walked clockwise, the area turns negative but the centroid stays.
  const Array1<double> x = {0, 2, 2, 1, 1, 0}, y = {0, 0, 1, 1, 2, 2};
  const Array1<double> backx = {0, 1, 1, 2, 2, 0}, backy = {2, 2, 1, 1, 0, 0};
  EXPECT_DOUBLE_EQ(area(x, y), 3);
  EXPECT_DOUBLE_EQ(area(backx, backy), -3);
  for (const gridpoint& centroid : {computepolycentroid(x, y), computepolycentroid(backx, backy)}) {
    EXPECT_DOUBLE_EQ(centroid.x, 5. / 6);
    EXPECT_DOUBLE_EQ(centroid.y, 5. / 6);
  }
  // The lines are endless: the first is given by points at x = 0 and 1, yet the crossing at x = 2
  // counts.
  const gridpoint crossing = lineintersection(0, 0, 1, 0, 2, -1, 2, 1);
  EXPECT_DOUBLE_EQ(crossing.x, 2);
  EXPECT_DOUBLE_EQ(crossing.y, 0);
}

TEST(GridGeometry, TakesDifferencesAroundARing)
{
  Array1<double> differences(4, 7);
  edged(Array1<double>{1, 2, 4}, differences);
  // Half of next minus previous, wrapping at the ends: (2 - 4) / 2, (4 - 1) / 2, (1 - 2) / 2.
  // Entries beyond the input keep what they held.
  expectvalues(differences, {-1, 1.5, -0.5, 7});
  edged(Array1<double>{1, 2}, differences);
  expectvalues(differences, {0, 0, -0.5, 7});
  EXPECT_DOUBLE_EQ(avgarray(Array1<double>{1, 2, 6}), 3);
}

} // namespace
