/*
 * Checks the operators that carry values between faces, nodes and cells: tangential velocities,
 * node averages, surface gradients, fitted velocities and the Laplacian on faces. Field supplies a
 * mesh, its boundary, the face operator and the normal components of one uniform velocity, and
 * tests may overwrite values and areas to make faces differ or fall dry. Face velocities are
 * stored per side, 1 for the left cell and 2 for the right. Node velocities are stored per slot in
 * the ring of cells around the node, so that dry faces can part them.
 */
#include "Solver/src/Operators/FaceInterp.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometryInterpolation.h"
#include "Solver/src/Operators/FaceGradient.h"
#include "Solver/src/Operators/FaceLaplace.h"
#include "Solver/src/Operators/FitInterp.h"
#include "Solver/src/Operators/NodeInterp.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface;

namespace {

// A mesh with its operator and the normal components of the velocity (3, 4).
struct Field {
  gridgeomtype gridgeom;
  bdrygeomtype bdrygeom;
  faceinterptype interp;
  Array1<double> normal;
  Array1<double> areas;
  Array2<double> u;
  Array2<double> v;

  explicit Field(const meshes::hostarrays& mesh) : gridgeom(meshes::build(mesh))
  {
    bdrygeometry::initbdrygeometry(bdrygeom, gridgeom);
    faceinterp::initinterpfaces(interp, gridgeom);
    normal.allocate(gridgeom.e);
    // An area of 1 makes each face wet; a test dries a face by setting 0.
    areas.allocate(gridgeom.e, 1);
    u.allocate(2, gridgeom.e);
    v.allocate(2, gridgeom.e);
    for (int k = 1; k <= gridgeom.e; ++k) normal(k) = 3 * gridgeom.facenormx(k) + 4 * gridgeom.facenormy(k);
  }
  // The velocity along the normal turned left by 90 degrees: (3, 4) times (-ny, nx).
  double tangential(int k) const { return 4 * gridgeom.facenormx(k) - 3 * gridgeom.facenormy(k); }
};

} // namespace

TEST(FaceInterp, FindsTheTangentialPartOfAUniformField)
{
  Field field(meshes::convex(4, 4));
  faceinterp::computeinterpfaces(field.interp, field.gridgeom, field.normal, field.u, field.v, false,
                                 nullptr);
  for (int k = 1; k <= field.gridgeom.e; ++k) {
    const bool inner = field.bdrygeom.bdrycellfromface(k) == 0;
    EXPECT_NEAR(field.u(1, k), 3, 1e-9);
    EXPECT_NEAR(field.v(1, k), 4, 1e-9);
    // The far side of a boundary face has no cell to take a tangential part from and keeps the
    // normal part alone.
    EXPECT_NEAR(field.u(2, k), inner ? 3 : field.normal(k) * field.gridgeom.facenormx(k), 1e-9);
    // The mean of both sides, so a boundary face gets half of what its one cell finds.
    EXPECT_NEAR(faceinterp::computeinterptanfacedev(field.interp, field.normal, k),
                field.tangential(k) * (inner ? 1 : 0.5), 1e-9);
  }
  // With wet faces the sides are joined, and a boundary face takes the velocity of its inner side
  // for both. The full velocity is then expected everywhere.
  faceinterp::computeinterpwetfaces(field.interp, field.gridgeom, field.areas,
                                    field.bdrygeom.bdrycellfromface, field.normal, field.u, field.v, false,
                                    nullptr);
  for (int k = 1; k <= field.gridgeom.e; ++k)
    for (int side = 1; side <= 2; ++side) {
      EXPECT_NEAR(field.u(side, k), 3, 1e-9);
      EXPECT_NEAR(field.v(side, k), 4, 1e-9);
    }
}

// The edge between two squares, and the long side of a right triangle.
TEST(FaceInterp, WeighsTheFacesBeforeAndAfter)
{
  const struct {
    meshes::hostarrays mesh;
    double weight;
  } cases[] = {{meshes::rectangle(2, 1), 0.5},
               {meshes::frompolygons({0, 0, 2, 0, 0, 2}, {{0, 1, 2}}), std::sqrt(0.5)}};
  for (const auto& [mesh, weight] : cases) {
    const gridgeomtype gridgeom = meshes::build(mesh);
    double weights[3];
    int faces[3];
    // Gives the face before, the face itself and the one after it in the ring of cell 1. For the
    // square, a velocity v upwards has normal values -v below and v above, and -0.5 * -v + 0.5 * v
    // gives v back.
    faceinterp::computefaceinterpcoeffindex(gridgeom, 2, 1, weights, faces);
    EXPECT_NEAR(weights[0], -weight, 1e-15);
    EXPECT_NEAR(weights[1], 0, 1e-15);
    EXPECT_NEAR(weights[2], weight, 1e-15);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(faces[i], i + 1);
  }
}

TEST(FaceInterp, KeepsShortRowsOfAscendingFaces)
{
  const Field field(meshes::rectangle(2, 2));
  for (int k = 1; k <= field.gridgeom.e; ++k) {
    const View1<const int> faces = matrices::getrowidx(field.interp.coefft, k);
    // Each side uses three faces and both share the face itself: 3 + 3 - 1 = 5.
    EXPECT_LE(faces.size(), 5);
    for (int i = 2; i <= faces.size(); ++i) EXPECT_LT(faces(i - 1), faces(i));
  }
}

TEST(FaceInterp, WaterJoinsTheSidesOfAFace)
{
  Field field(meshes::triangles(3, 3));
  // An uneven field, so that the two sides of a face disagree and joining them shows.
  for (int k = 1; k <= field.gridgeom.e; ++k) field.normal(k) = std::sin(k);
  // Boundary faces have a boundary cell, so this stops at the first inner face.
  int dry = 1;
  while (field.bdrygeom.bdrycellfromface(dry)) ++dry;
  field.areas(dry) = 0;
  Array1<double> tangential(field.gridgeom.e);
  faceinterp::computeinterpwetfaces(field.interp, field.gridgeom, field.areas,
                                    field.bdrygeom.bdrycellfromface, field.normal, field.u, field.v, false,
                                    nullptr);
  faceinterp::computeinterptanwetfaces(field.interp, field.gridgeom, field.areas,
                                       field.bdrygeom.bdrycellfromface, field.normal, tangential, false,
                                       nullptr);
  for (int k = 1; k <= field.gridgeom.e; ++k) {
    double n1, n2, normal, left, right, back;
    faceinterp::computeinterptanoneface(field.interp, field.gridgeom, field.normal, n1, n2, normal, left,
                                        right, k);
    const bool inner = field.bdrygeom.bdrycellfromface(k) == 0;
    // Wet inner faces take the mean of their sides. Boundary faces and the dry face take the left
    // side.
    EXPECT_NEAR(tangential(k), inner && k != dry ? 0.5 * (left + right) : left, 1e-12);
    EXPECT_EQ(field.u(1, k) == field.u(2, k) && field.v(1, k) == field.v(2, k), k != dry);
    // A dry face keeps its two sides, and what comes back from them is their mean.
    faceinterp::computeinterptanface(field.gridgeom, field.normal, field.u, field.v, back, k);
    EXPECT_NEAR(back, k == dry ? 0.5 * (left + right) : tangential(k), 1e-12);
  }
}

TEST(FaceGradient, MeasuresALinearField)
{
  const Field field(meshes::rectangle(4, 3, 2, 3));
  const gridgeomtype& gridgeom = field.gridgeom;
  Array1<double> level(gridgeom.m), normal(gridgeom.e), tangential(gridgeom.e), fromnormal(gridgeom.e);
  // Boundary cells need values too, because the gradient on a boundary face is taken between its
  // inner cell and its boundary cell.
  for (int j = 1; j <= gridgeom.m; ++j)
    level(j) = 5000 + 0.25 * gridgeom.cellcentroidx(j) - 0.5 * gridgeom.cellcentroidy(j);
  facegradtype facegrad;
  facegradient::initfacegrad(facegrad, gridgeom, field.bdrygeom, 1e-10, true, &field.interp);
  facegradient::computefacegradall(facegrad, level, normal, tangential, false, nullptr);
  facegradient::computefacegradtauxall(facegrad, normal, fromnormal, false, nullptr);
  for (int k = 1; k <= gridgeom.e; ++k) {
    // The gradient (0.25, -0.5) along the left-turned normal (-ny, nx).
    const double nx = gridgeom.facenormx(k), ny = gridgeom.facenormy(k), along = -0.25 * ny - 0.5 * nx;
    const bool inner = field.bdrygeom.bdrycellfromface(k) == 0;
    EXPECT_EQ(matrices::rownzlength(facegrad.gradcoeffn, k), 2);
    EXPECT_NEAR(normal(k), 0.25 * nx - 0.5 * ny, 1e-12);
    // Levels give no tangential gradient on a boundary face. Interpolated from normal gradients,
    // it comes out as half, since one side is missing.
    EXPECT_NEAR(tangential(k), inner ? along : 0, 1e-12);
    EXPECT_NEAR(fromnormal(k), inner ? along : 0.5 * along, 1e-12);
  }
}

TEST(FaceGradient, DryFacesHaveNone)
{
  const Field field(meshes::rectangle(2, 1));
  facegradtype facegrad;
  facegradient::initfacegrad(facegrad, field.gridgeom, field.bdrygeom, 1e-10, false, &field.interp);
  const Array1<double> level{1, 2, 3, 4, 5, 6, 7, 8};
  Array1<double> radius(field.gridgeom.e, 1), normal(field.gridgeom.e), tangential(field.gridgeom.e);
  const int inner = 2;
  // A face is dry up to and including the limit of 1e-10 given above. A radius that is not a
  // number fails that comparison, so the face is treated as wet and its gradient is not set to 0.
  for (const double dry : {1.0e-10, 1.1e-10, std::nan("")}) {
    radius(inner) = dry;
    facegradient::computefacewetgradauxall(facegrad, level, radius, normal, tangential, false, nullptr);
    EXPECT_EQ(normal(inner) == 0, dry == 1.0e-10);
  }
}

// The inner node of 2 x 2 cells, and the middle node of their lower edge.
TEST(NodeInterp, AveragesUpToTheDryFaces)
{
  Field field(meshes::rectangle(2, 2));
  const gridgeomtype& gridgeom = field.gridgeom;
  // Both sides of a face carry its number, so the expected average can be read off the ring.
  for (int k = 1; k <= gridgeom.e; ++k) field.u(1, k) = field.u(2, k) = k;
  Array2<double> nodeu(gridgeom.maxcn, gridgeom.n), nodev(gridgeom.maxcn, gridgeom.n);
  const auto average = [&] {
    nodeinterp::computeinterpwetnodes(gridgeom, field.areas, field.bdrygeom.isnodebdry, field.u, field.v,
                                      nodeu, nodev, false, nullptr);
  };
  const View1<const int> ring = gridgeometry::getccwfacesaroundnode(gridgeom, 5);
  ASSERT_EQ(ring.size(), 4);
  average();
  for (int slot = 1; slot <= 4; ++slot)
    EXPECT_DOUBLE_EQ(nodeu(slot, 5), (ring(1) + ring(2) + ring(3) + ring(4)) / 4.0);

  // Between dry faces in line, each row of cells keeps its own velocity.
  const int below = gridgeometry::getfacenexttocells(gridgeom, 1, 2);
  const int above = gridgeometry::getfacenexttocells(gridgeom, 3, 4);
  for (const int k : ring) {
    // The two faces between cells side by side stay wet. The two between the lower and the upper
    // row fall dry and cut the ring in halves.
    field.areas(k) = k == below || k == above;
    field.u(1, k) = gridgeom.facelcell(k) <= 2 ? 1 : 3;
    field.u(2, k) = gridgeom.facercell(k) <= 2 ? 1 : 3;
  }
  for (const auto compute : {nodeinterp::computeinterpwetnodes, nodeinterp::computeinterpwetareanodes,
                             nodeinterp::computenodeinterpfromfacevellr}) {
    // Otherwise the right values of the last function could hide one that writes nothing.
    nodeu.fill(0);
    compute(gridgeom, field.areas, field.bdrygeom.isnodebdry, field.u, field.v, nodeu, nodev, false, nullptr);
    for (int j = 1; j <= 4; ++j)
      EXPECT_EQ(gridgeometry::pwlininterpnode(gridgeom, j, 5, nodeu), j <= 2 ? 1 : 3);
  }

  const View1<const int> fan = gridgeometry::getccwfacesaroundnode(gridgeom, 2);
  ASSERT_EQ(fan.size(), 3);
  field.areas.fill(1);
  // Three faces lie between four cells here, boundary cells at both ends. Drying the middle one
  // parts slots 1 and 2 from 3 and 4.
  field.areas(fan(2)) = 0;
  average();
  EXPECT_EQ(nodeu(1, 2), nodeu(2, 2));
  EXPECT_EQ(nodeu(3, 2), nodeu(4, 2));
  EXPECT_NE(nodeu(2, 2), nodeu(3, 2));
}

TEST(NodeInterp, DryCellsCountOnlyAmongThemselves)
{
  const gridgeomtype gridgeom = meshes::build(meshes::squareandtriangle());
  Array1<double> values(gridgeom.m, 100), volumes(gridgeom.m), atnodes(gridgeom.n);
  values(1) = 2;
  values(2) = 4;
  // No cell holds water yet, so the dry cells are averaged: (2 + 4) / 2 = 3. The 100 of the
  // boundary cells must not enter.
  nodeinterp::computenodeinterpfromwetcellsall(gridgeom, values, volumes, atnodes, false, nullptr);
  EXPECT_DOUBLE_EQ(atnodes(2), 3);
  volumes(2) = 1;
  // Now cell 2 is wet and counts alone, without the dry cell 1.
  nodeinterp::computenodeinterpfromwetcellsall(gridgeom, values, volumes, atnodes, false, nullptr);
  EXPECT_DOUBLE_EQ(atnodes(2), 4);
}

TEST(FitInterp, FindsAUniformField)
{
  const Field field(meshes::convex(4, 4));
  const gridgeomtype& gridgeom = field.gridgeom;
  const auto expectuniform = [](const Array1<double>& u, const Array1<double>& v, int i) {
    EXPECT_NEAR(u(i), 3, 1e-12) << i;
    EXPECT_NEAR(v(i), 4, 1e-12) << i;
  };
  fitinterptype fit;
  // Long enough for nodes and for cells, as both parts of the test write into the same arrays.
  Array1<double> u(gridgeom.n + gridgeom.m), v(gridgeom.n + gridgeom.m);
  fitinterp::initfitinterpnodes(fit, gridgeom);
  fitinterp::computefitinterpnodes(fit, gridgeom, field.normal, u, v, false, nullptr);
  for (int i = 1; i <= gridgeom.n; ++i)
    if (gridgeometry::getnumfacesaroundnode(gridgeom, i) > 0) // the mesh has nodes that no cell uses
      expectuniform(u, v, i);
    else
      EXPECT_EQ(u(i), 0);
  // The same fit is set up anew for cells, so the node results had to be computed first.
  fitinterp::initfitinterpcells(fit, gridgeom);
  fitinterp::computefitinterpcells(fit, gridgeom, field.normal, u, v, false, nullptr);
  for (int j = 1; j <= gridgeom.mi; ++j) expectuniform(u, v, j);
}

TEST(FitInterp, ANodeInAStraightEdgeKnowsOnlyItsNormal)
{
  // Node 2 is lifted by 1e-9, so the normals of its two faces differ by about 1.5e-9. Solving for
  // both components would divide by almost nothing. Only the normal part of (3, 4) is known, which
  // is (0, 4).
  const Field field(meshes::frompolygons({0, 0, 1, 1e-9, 3, 0, 3, 2, 0, 2}, {{0, 1, 2, 3, 4}}));
  fitinterptype fit;
  fitinterp::initfitinterpnodes(fit, field.gridgeom);
  double u, v;
  fitinterp::computefitinterponenodedev(fit, field.normal, u, v, 2);
  EXPECT_NEAR(u, 0, 1e-8);
  EXPECT_NEAR(v, 4, 1e-8);
}

// Of x^2 + 2 y^2, with its gradients at the corners.
TEST(FaceLaplace, IsExactForAParabola)
{
  const gridgeomtype gridgeom = meshes::build(meshes::triangles(4, 4, 2, 3));
  facelaplacetype laplace;
  // Stays empty, because the gradients at cells and nodes are filled in by hand below.
  const fitinterptype unused{};
  facelaplace::initfacelaplace(laplace, gridgeom, unused);
  for (int j = 1; j <= gridgeom.m; ++j) {
    laplace.cellgradx(j) = 2 * gridgeom.cellx(j);
    laplace.cellgrady(j) = 4 * gridgeom.celly(j);
  }
  for (int i = 1; i <= gridgeom.n; ++i) {
    laplace.nodegradx(i) = 2 * gridgeom.nodex(i);
    laplace.nodegrady(i) = 4 * gridgeom.nodey(i);
  }
  // The gradient (2x, 4y) is linear, so its differences are exact, and the second derivatives add
  // up to 2 + 4 = 6.
  for (const int k : gridgeometry::getccwfacesaroundnode(gridgeom, 13))
    EXPECT_NEAR(facelaplace::computelaplacianface(laplace, laplace.cellgradx, laplace.cellgrady,
                                                  laplace.nodegradx, laplace.nodegrady, k),
                6, 1e-12);
}
