/*
 * Checks how velocities and scalars at cells are rebuilt from values on faces. Most tests project
 * a known velocity on the face normals, compute weights with initcellinterp2d, apply them, and
 * expect the velocity back. The weights depend on the mesh and on the chosen mode, so they must be
 * computed again when either changes. The least squares variants at the end take face areas as
 * weights and need no such preparation.
 */
#include "Solver/src/Operators/CellInterp.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace surface;

namespace {

meshes::hostarrays turned(meshes::hostarrays mesh, double degrees)
{
  const double c = std::cos(degrees * std::numbers::pi / 180), s = std::sin(degrees * std::numbers::pi / 180);
  // Normals turn like points, because the rotation is about the origin and keeps lengths.
  for (std::vector<double>* points : {&mesh.nodecoord, &mesh.cellcoord, &mesh.facenormal})
    for (std::size_t i = 0; i < points->size(); i += 2) {
      // Both coordinates are read before either is overwritten.
      const double x = (*points)[i], y = (*points)[i + 1];
      (*points)[i] = c * x - s * y;
      (*points)[i + 1] = s * x + c * y;
    }
  return mesh;
}

Array1<double> normalvalues(const gridgeomtype& gridgeom, double u, double v)
{
  Array1<double> values(gridgeom.e);
  for (int k = 1; k <= gridgeom.e; ++k) values(k) = u * gridgeom.facenormx(k) + v * gridgeom.facenormy(k);
  return values;
}

} // namespace

TEST(CellInterp, GivesUniformVelocitiesBackOnRectangles)
{
  // At 30 degrees each normal has both components, so u and v mix.
  for (const double degrees : {0.0, 30.0}) {
    const gridgeomtype gridgeom = meshes::build(turned(meshes::rectangle(2, 1), degrees));
    cellinterptype interp;
    cellinterp::initcellinterp2d(interp, gridgeom, false);
    Array1<double> u(gridgeom.m, -7), v(gridgeom.m, -7);
    cellinterp::computecellinterp2dvectorall(interp, gridgeom, false, nullptr, normalvalues(gridgeom, 3, 4),
                                             u, v);
    for (int j = 1; j <= 2; ++j) {
      EXPECT_NEAR(u(j), 3, 1e-14);
      EXPECT_NEAR(v(j), 4, 1e-14);
    }
    EXPECT_EQ(u(3), -7) << "boundary cells keep what they hold";
  }
}

// A face counts with its distance along the normal, not with the whole way to its middle. On a lopsided cell
// that turns the velocity.
TEST(CellInterp, TurnsTheVelocityOfALopsidedCell)
{
  const gridgeomtype gridgeom = meshes::build(meshes::frompolygons({0, 0, 2, 0, 0, 2}, {{0, 1, 2}}));
  cellinterptype interp;
  cellinterp::initcellinterp2d(interp, gridgeom, false);
  double u, v;
  cellinterp::computecellinterp2dvectorone(interp, normalvalues(gridgeom, 1, 0), u, v, 1);
  // With d the distance to a face along its normal, u is the sum of length * d * value * normal
  // over the area 2. The slanted face gives 4/3 * (1/2, 1/2), the left one 4/3 * (1, 0), the lower
  // one nothing. The sum (2, 2/3) / 2 is (1, 1/3).
  EXPECT_NEAR(u, 1, 1e-14);
  EXPECT_NEAR(v, 1 / 3.0, 1e-14);
}

TEST(CellInterp, StoresOnlyTheFacesThatCount)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(2, 1));
  cellinterptype interp;
  cellinterp::initcellinterp2d(interp, gridgeom, false);
  for (const dmatrix* coeff : {&interp.coeffx, &interp.coeffy}) {
    EXPECT_EQ(coeff->m, 4);
    for (int j = 1; j <= 2; ++j) {
      // On an upright rectangle two of the four normals have no x component and the other two no y
      // component, so each matrix keeps two faces a row, in ascending order.
      ASSERT_EQ(matrices::rownzlength(*coeff, j), 2);
      EXPECT_LT(matrices::getrowidx(*coeff, j)(1), matrices::getrowidx(*coeff, j)(2));
    }
  }
}

TEST(CellInterp, DoesNotDependOnTheDirectionOfANormal)
{
  gridgeomtype gridgeom = meshes::build(meshes::convex(3, 3));
  Array1<double> values = normalvalues(gridgeom, 3, 4);
  cellinterptype interp;
  cellinterp::initcellinterp2d(interp, gridgeom, false);
  Array1<double> u(gridgeom.m), v(gridgeom.m), flippedu(gridgeom.m), flippedv(gridgeom.m);
  cellinterp::computecellinterp2dvectorall(interp, gridgeom, false, nullptr, values, u, v);
  for (int k = 1; k <= gridgeom.e; k += 2) {
    gridgeom.facenormx(k) *= -1;
    gridgeom.facenormy(k) *= -1;
    // Value and normal change sign together, so their product stays the same to the last bit and
    // the results can be compared exactly.
    values(k) *= -1;
  }
  // The old weights still hold the old normals.
  cellinterp::initcellinterp2d(interp, gridgeom, false);
  cellinterp::computecellinterp2dvectorall(interp, gridgeom, false, nullptr, values, flippedu, flippedv);
  for (int j = 1; j <= gridgeom.mi; ++j) {
    EXPECT_EQ(u(j), flippedu(j));
    EXPECT_EQ(v(j), flippedv(j));
  }
}

TEST(CellInterp, AveragesScalarsByAreaAndByDirection)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(1, 1, 2, 3)); // bottom, right, top, left
  const Array1<double> values{1, 2, 3, 6};
  Array1<double> mean(gridgeom.m), alongx(gridgeom.m), alongy(gridgeom.m);
  cellinterptype interp;
  cellinterp::initcellinterp2d(interp, gridgeom, true);
  cellinterp::computecellinterp2dscalarall(interp, gridgeom, false, nullptr, values, mean);
  cellinterp::initcellinterp2d(interp, gridgeom, false, true);
  cellinterp::computecellinterp2dvectorall(interp, gridgeom, false, nullptr, values, alongx, alongy);
  // Length times distance is 3 for each face, 2 * 1.5 or 3 * 1, so the mean is plain: 12 / 4. By
  // direction, x takes right and left, (2 + 6) / 2, and y takes bottom and top, (1 + 3) / 2.
  EXPECT_DOUBLE_EQ(mean(1), 3);
  EXPECT_DOUBLE_EQ(alongx(1), 4);
  EXPECT_DOUBLE_EQ(alongy(1), 2);
}

TEST(CellInterp, WorksOnThePartialGridAlone)
{
  const gridgeomtype gridgeom = meshes::build(meshes::rectangle(3, 1));
  gridprtgeomtype prtgrid;
  // Just the first prtmi entries of the list are worked on. Cell 1 stands second and must keep its
  // -7.
  prtgrid.prtmi = 1;
  prtgrid.cellfromprtcell = {2, 1};
  cellinterptype interp;
  cellinterp::initcellinterp2d(interp, gridgeom, false);
  Array1<double> u(gridgeom.m, -7), v(gridgeom.m, -7);
  cellinterp::computecellinterp2dvectorall(interp, gridgeom, true, &prtgrid, normalvalues(gridgeom, 3, 4), u,
                                           v);
  EXPECT_DOUBLE_EQ(u(2), 3);
  EXPECT_EQ(u(1), -7);
}

TEST(CellInterp, FitsWeightedVelocities)
{
  const gridgeomtype gridgeom = meshes::build(meshes::convex(4, 4));
  Array1<double> areas(gridgeom.e), u(gridgeom.mi), v(gridgeom.mi);
  // Weights of 1, 2 and 3 in turn. A uniform velocity fits every face exactly, so they must not
  // change the result.
  for (int k = 1; k <= gridgeom.e; ++k) areas(k) = 1 + k % 3;
  cellinterp::computecellinterp2dvectorwlsall(gridgeom, gridgeom.mi, areas, normalvalues(gridgeom, 3, 4), u,
                                              v);
  for (int j = 1; j <= gridgeom.mi; ++j) {
    EXPECT_NEAR(u(j), 3, 1e-12);
    EXPECT_NEAR(v(j), 4, 1e-12);
  }
}

// Their determinant is a rounding error, and no divisor.
TEST(CellInterp, ParallelWetFacesGiveTheVelocityAlongTheirNormal)
{
  // Right and left face wet, the right one alone, and none.
  const Array1<double> wetfaces[] = {{0, 5, 0, 5}, {0, 5, 0, 0}, {0, 0, 0, 0}};
  for (const Array1<double>& areas : wetfaces)
    for (const double degrees : {0.0, 7.0, 33.43, 45.0, 63.0}) {
      const gridgeomtype gridgeom = meshes::build(turned(meshes::rectangle(1, 1), degrees));
      double u = -7, v = -7;
      // The left normal points the other way, so -2 there is the same flow as 2 on the right, and
      // both faces agree on one velocity.
      cellinterp::computecellinterp2dvectorwlscell(gridgeom, areas, Array1<double>{0, 2, 0, -2}, u, v, 1);
      const double speed = areas(2) > 0 ? 2 : 0;
      EXPECT_NEAR(u, speed * gridgeom.facenormx(2), 1e-12);
      EXPECT_NEAR(v, speed * gridgeom.facenormy(2), 1e-12);
    }
}
