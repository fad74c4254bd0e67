/*
 * Checks how values at nodes and faces are interpolated along a face and within a cell. For a
 * cell, a point is first turned into shares, by barycoords for the nodes or by facecoords for the
 * faces, and these then weigh the values; combinedcoords stands between the two and moves shares
 * from nodes to faces. Shares follow the counterclockwise order of the cell, and points are given
 * relative to its first node. Where a face has two values, a cell has to read the one on its own
 * side.
 */
#include "Solver/src/Mesh/GridGeometryInterpolation.h"

#include "tests/support/Matrices.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <limits>

using namespace surface;
using namespace surface::gridgeometry;

namespace {

// Stands for values that may not be read: even with a weight of zero it would spread to the
// result.
constexpr double notanumber = std::numeric_limits<double>::quiet_NaN();

// Takes x and y in turns, with the nodes counterclockwise. The polygon counts its nodes from 0,
// the grid from 1.
gridgeomtype onecell(std::vector<double> points)
{
  meshes::polygon nodes(points.size() / 2);
  for (std::size_t i = 0; i < nodes.size(); ++i) nodes[i] = int(i);
  return meshes::build(meshes::frompolygons(std::move(points), {nodes}));
}

// A wrong size ends only this helper, before it could read past the end; the test that called it
// goes on.
void expectnear(View1<const double> values, const std::vector<double>& expected, double tolerance = 1e-15)
{
  ASSERT_EQ(values.size(), int(expected.size()));
  for (int i = 1; i <= values.size(); ++i) EXPECT_NEAR(values(i), expected[i - 1], tolerance) << i;
}

} // namespace

TEST(FaceInterpolation, BendsInTheMiddle)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(2, 1));
  const int face = getfacenexttocells(gridgeom, 1, 2);
  const int tail = gridgeom.facetnode(face), head = gridgeom.facehnode(face);
  Array1<double> facevalues(gridgeom.e), nodevalues(gridgeom.n);
  facevalues(face) = 6;
  nodevalues(tail) = 10;
  // Everything the right cell could read is -3, so any value taken from the wrong side shows.
  nodevalues(head) = 2;
  // The left cell sees these values, and the right one others.
  Array2<double> sides(2, gridgeom.e), corners(gridgeom.maxcn, gridgeom.n, -3);
  sides(1, face) = 6;
  sides(2, face) = -3;
  const int cell = gridgeom.facelcell(face), other = gridgeom.facercell(face);
  for (const int node : {tail, head})
    for (int k = 1; k <= getnumcellsaroundnode(gridgeom, node); ++k)
      if (getccwcellsaroundnode(gridgeom, node)(k) == cell) corners(k, node) = nodevalues(node);

  // The weight runs from the tail, 10, over the face, 6 at a half, to the head, 2. Beyond the ends
  // the nearer half is extended: at -0.5 it gives 10 + 0.5 x 8 = 14.
  const struct {
    double weight, value;
  } cases[] = {{0, 10}, {0.25, 8}, {0.5, 6}, {0.75, 4}, {1, 2}, {-0.5, 14}, {1.5, -2}};
  for (const auto& [weight, value] : cases) {
    EXPECT_NEAR(pwlininterpfacel(gridgeom, face, weight, facevalues, nodevalues), value, 1e-14);
    EXPECT_NEAR(pwlininterpface(gridgeom, cell, face, weight, sides, corners), value, 1e-14);
    EXPECT_NEAR(pwlininterpface(gridgeom, other, face, weight, sides, corners), -3, 1e-14);
  }
  EXPECT_EQ(pwlininterpnode(gridgeom, cell, tail, corners), 10);

  corners.fill(notanumber);
  EXPECT_EQ(pwlininterpface(gridgeom, cell, face, 0.5, sides, corners), 6) << "no node counts in the middle";
}

TEST(FaceInterpolation, FollowsTheStraightLine)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(1, 1));
  // The other end of each stays zero. At 0.25 from the tail u is 0.25 x 4 = 1 and v is 0.75 x 8 =
  // 6, and both come back negated. A weight of 2 extends u to 8.
  Array1<double> u(4), v(4);
  u(gridgeom.facehnode(1)) = 4;
  v(gridgeom.facetnode(1)) = 8;
  double backu = 0, backv = 0;
  neglininterpface2(gridgeom, 1, 0.25, u, v, backu, backv);
  EXPECT_EQ(backu, -1);
  EXPECT_EQ(backv, -6);
  EXPECT_EQ(lininterpface(gridgeom, 1, 2, u), 8);
}

// Calculated from his formula, apart from this code.
TEST(CellInterpolation, NodesHaveWachspressCoordinates)
{
  const gridgeomtype crooked = onecell({0, 0, 4, 0, 3, 2, 0, 1});
  expectnear(barycoords(crooked, 1, 1.5, 0.7), {0.304425, 0.212389, 0.216814, 0.266372}, 5e-7);
  const gridgeomtype square = onecell({0, 0, 1, 0, 1, 1, 0, 1});
  // On a side only its two nodes count, linearly, and on a node that one alone.
  expectnear(barycoords(square, 1, 1, 0.3), {0, 0.7, 0.3, 0});
  expectnear(barycoords(square, 1, 1, 1), {0, 0, 1, 0});

  // Three radii from the middle of a pentagon they don't add up to anything that could be shared.
  const gridgeomtype pentagon =
      onecell({1, 0, 0.309017, 0.951057, -0.809017, 0.587785, -0.809017, -0.587785, 0.309017, -0.951057});
  // The point (2, 0) is counted from the first node at (1, 0), so it lies at (3, 0). The shares
  // add up to -0.055 and are left as they are.
  expectnear(barycoords(pentagon, 1, 2, 0), {0.767027, -0.714878, 0.303673, 0.303673, -0.714878}, 5e-6);
}

TEST(CellInterpolation, NodesGiveThePointBack)
{
  const gridgeomtype gridgeom = meshes::build(meshes::convex(6, 6));
  for (int j = 1; j <= gridgeom.mi; ++j) {
    const int first = getccwnodesaroundcell(gridgeom, j)(1);
    const double x = gridgeom.cellcentroidx(j), y = gridgeom.cellcentroidy(j);
    const Array1<double> coords =
        barycoords(gridgeom, j, x - gridgeom.nodex(first), y - gridgeom.nodey(first));
    // The coordinates of the nodes are themselves linear, so weighing them by the shares has to
    // return the point.
    EXPECT_NEAR(baryinterpcell(gridgeom, j, coords, gridgeom.nodex), x, 1e-13);
    EXPECT_NEAR(baryinterpcell(gridgeom, j, coords, gridgeom.nodey), y, 1e-13);
  }
}

// Where every face has the mean of its two nodes, the shares may move to the faces without a change.
TEST(CellInterpolation, NodesHandTheirSharesToTheFaces)
{
  // A share of a face stands for half of it from each of its nodes. In the last case the face gets
  // 0.6, which takes 0.3 from both, and leaves 0.4 and 0. A node whose neighbours have no share
  // keeps its own.
  const struct {
    Array1<double> before, nodes, faces;
  } cases[] = {{{0.25, 0.25, 0.25, 0.25}, {0, 0, 0, 0}, {0.25, 0.25, 0.25, 0.25}},
               {{1, 0, 0, 0}, {1, 0, 0, 0}, {0, 0, 0, 0}},
               {{0.7, 0.3}, {0.4, 0}, {0.6}}};
  for (const auto& expected : cases) {
    Array1<double> nodes(expected.nodes.size()), faces(expected.faces.size());
    combinedcoords(expected.before, nodes, faces);
    expectnear(nodes, sparse::list(expected.nodes.view()));
    expectnear(faces, sparse::list(expected.faces.view()));
  }

  const gridgeomtype gridgeom = onecell({0, 0, 4, 0, 5, 1, 3, 3, 0, 2});
  const Array1<double> nodevalues{3, -1, 4, 1, -5};
  const Array1<double> before = barycoords(gridgeom, 1, 2, 1);
  Array1<double> facevalues(gridgeom.e), nodes(5), faces(5);
  for (int k = 1; k <= gridgeom.e; ++k)
    facevalues(k) = 0.5 * (nodevalues(gridgeom.facetnode(k)) + nodevalues(gridgeom.facehnode(k)));
  combinedcoords(before, nodes, faces);
  EXPECT_NEAR(baryinterpcell(gridgeom, 1, nodes, nodevalues) + faceinterpcell(gridgeom, 1, faces, facevalues),
              baryinterpcell(gridgeom, 1, before, nodevalues), 1e-14);
}

TEST(CellInterpolation, FacesCountByLengthOverDistance)
{
  const gridgeomtype square = onecell({10, 20, 11, 20, 11, 21, 10, 21});
  // At (0.25, 0.5) the sides are 0.5, 0.75, 0.5 and 0.25 away, so they weigh 2, 4/3, 2 and 4 out
  // of 28/3. On or beyond a side the division would fail or change sign, so the sides reached
  // share everything equally.
  const struct {
    double x, y;
    std::vector<double> shares;
  } cases[] = {{0.5, 0.5, {0.25, 0.25, 0.25, 0.25}},
               {0.25, 0.5, {3.0 / 14, 1.0 / 7, 3.0 / 14, 3.0 / 7}},
               {0.5, 4e-11, {1, 0, 0, 0}}, // on the bottom
               {1, 0, {0.5, 0.5, 0, 0}},   // in the corner
               {0.5, -0.5, {1, 0, 0, 0}},  // below it
               {2, 2, {0, 0.5, 0.5, 0}}};  // beyond two faces
  for (const auto& [x, y, shares] : cases) expectnear(facecoords(square, 1, x, y), shares);

  const Array1<double> values{1, 2, 3, 4};
  EXPECT_NEAR(faceinterpcell(square, 1, facecoords(square, 1, 0.25, 0.5), values), 20.0 / 7, 1e-14);
  // Measured between the middles of the bottom and the right side: sqrt(0.5^2 + 0.5^2).
  EXPECT_NEAR(computefacedistancetoface(square, 1, 2), 0.70710678, 1e-8);
}

TEST(CellInterpolation, EachCellTakesItsSideOfAFace)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(2, 1));
  Array2<double> sides(2, gridgeom.e);
  for (int k = 1; k <= gridgeom.e; ++k) {
    // Each side holds the number of its cell. The shares add up to 1, so a cell that reads its own
    // sides throughout gets its own number back.
    sides(1, k) = gridgeom.facelcell(k);
    sides(2, k) = gridgeom.facercell(k);
  }
  const Array1<double> coords{0.1, 0.2, 0.3, 0.4};
  for (const int cell : {1, 2}) {
    EXPECT_NEAR(faceinterpcelloriented(gridgeom, cell, coords, sides), cell, 1e-14);
    EXPECT_NEAR(faceinterpfacesindexed(gridgeom, getccwfacesaroundcell(gridgeom, cell),
                                       getccwfaceleftrightaroundcell(gridgeom, cell), coords, sides),
                cell, 1e-14);
  }
}
