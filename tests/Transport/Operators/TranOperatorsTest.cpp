/*
 * Checks the gradient, limiter, face interpolation and face slope operators on meshes small enough
 * to work out by hand. Operators fills a linear field, whose gradient (3, -2) is known everywhere;
 * tests then overwrite single values, volumes or face areas. The wet variants take their
 * coefficients from volumes and areas, so these have to be updated after each change and before
 * the next evaluation.
 */
#include "Transport/src/Operators/TranCellGradLimiters.h"
#include "tests/support/Stops.h"
#include "tests/support/Transport.h"

namespace surface {
namespace {

using namespace transportcellgradient;
using namespace transportfaceinterpolation;
using namespace transportfacenormalgradient;

struct Operators : transports::System {
  const bdrygeomtype& bdrygeom = geom2d.bdrygeom;
  trancellgradtype gradient;
  Array1<double> values{}, gradx{}, grady{};

  // The values rise by 3 to the east and fall by 2 to the north.
  explicit Operators(const meshes::hostarrays& arrays) : System(arrays)
  {
    inittrancellgrad(gradient, greengauss, mesh, bdrygeom);
    // Values cover the boundary cells too, up to m, while gradients exist only for the mi inner
    // cells.
    values.allocate(mesh.m);
    gradx = grady = Array1<double>(mesh.mi);
    for (int j = 1; j <= mesh.m; ++j) values(j) = 3 * mesh.cellcentroidx(j) - 2 * mesh.cellcentroidy(j);
  }
  void wetgradients()
  {
    resettrancellgrad(gradient);
    updatetrancellgradwet(gradient, mesh, bdrygeom, volumes, areas);
    computetrancellgradwetarrayall(gradient, values, gradx, grady);
  }
  void expectgradient(int j, double x, double y) const
  {
    EXPECT_NEAR(gradx(j), x, 1e-11) << j;
    EXPECT_NEAR(grady(j), y, 1e-11) << j;
  }
};

TEST(TranCellGrad, ALinearFieldHasItsGradientWhichNoLimiterChanges)
{
  Operators on(meshes::convex(7, 6));
  computetrancellgradarrayall(on.gradient, on.values, on.gradx, on.grady);
  // Each limiter works on the gradients the one before left behind, so a change by any of them
  // would show.
  for (const int limiter : {nolimiter, barthjespersen, centraldifference}) {
    settrancellgradcelllimmethodid(on.gradient, limiter, on.mesh, on.bdrygeom);
    computetrancellgradslopelimiterscalar(on.gradient, on.mesh, on.bdrygeom, on.values, on.gradx, on.grady);
    for (int j = 1; j <= on.mesh.mi; ++j) on.expectgradient(j, 3, -2);
  }
  Array1<double> both(2), ofstates(1);
  computetrancellgradarraycellxy(on.gradient, 5, on.values, both);
  computetrancellgradyfieldcell(on.gradient, 5, View2<const double>(on.values.data(), on.mesh.m, 1),
                                ofstates);
  EXPECT_EQ(both(1), on.gradx(5));
  EXPECT_EQ(ofstates(1), on.grady(5));
}

TEST(TranCellGrad, NeighboursOnOneLineGiveTheGradientAlongIt)
{
  // Three parallelograms, each (3, 4) from the last.
  Operators on(meshes::frompolygons({0, 0, 3, 4, 6, 8, 9, 12, 0, 5, 3, 9, 6, 13, 9, 17},
                                    {{0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}}));
  on.values(1) = 0, on.values(2) = 10, on.values(3) = 99;
  on.volumes(3) = 0;
  on.wetgradients();
  // The centres of cells 1 and 2 are 5 apart and the values differ by 10, a slope of 2 along (0.6,
  // 0.8), hence (1.2, 1.6). The 99 in cell 3 must not count, as that cell is dry.
  on.expectgradient(1, 1.2, 1.6);
  on.expectgradient(2, 1.2, 1.6);
  on.expectgradient(3, 0, 0);

  // Asking for the method again keeps the wet rows.
  settrancellgradcellgradmethodid(on.gradient, greengauss, on.mesh, on.bdrygeom);
  computetrancellgradwetarrayall(on.gradient, on.values, on.gradx, on.grady);
  on.expectgradient(2, 1.2, 1.6);

  // Closes the last open side of cell 2 towards a wet cell, which leaves it nothing to take a
  // slope from.
  on.areas(on.face(1, 2)) = 0;
  on.wetgradients();
  on.expectgradient(2, 0, 0);
}

TEST(TranCellGrad, GreenGauss)
{
  Operators on(meshes::rectangle(3, 3));
  // The constructor took the values at the centroids; here the boundary cells get the field at
  // cellx and celly instead.
  for (int j = on.mesh.mi + 1; j <= on.mesh.m; ++j)
    on.values(j) = 3 * on.mesh.cellx(j) - 2 * on.mesh.celly(j);
  inittrancellgradcoeffgg(on.gradient, on.mesh, on.bdrygeom);
  computetrancellgradarrayall(on.gradient, on.values, on.gradx, on.grady);
  for (int j = 1; j <= 9; ++j) on.expectgradient(j, 3, -2);

  // Towards a dry cell and towards the edge the field goes on level.
  on.gradient.gradmethodid = greengauss;
  on.volumes(6) = 0;
  on.wetgradients();
  // In cell 5 the west face lies 1.5 below the centre and the east face, towards dry cell 6, is
  // level with it, so the slope is 1.5 over a width of 1. Cell 9 has the edge in the east and
  // north and the dry cell in the south, which leaves 1.5 and 0.
  on.expectgradient(5, 1.5, -2);
  on.expectgradient(9, 1.5, 0);
}

TEST(TranCellGrad, LimitersLeadToNoNewExtreme)
{
  // The middle cell has 1, its neighbours 0.9 in the west, 5 in the east, 0.5 in the south and 1 in the
  // north.
  const struct {
    // A slope of 2 puts the west face of cell 5 at 0. Barth-Jespersen allows the lowest of all wet
    // neighbours, 0.5, and so halves the slope to 1; with the south dry the lowest is 0.9 and the
    // slope 0.2. The central limiter compares each face with the neighbour behind it: 0.9 in the
    // west gives 0.2, and with that cell dry the full 2 remains. A dry middle cell gets 0.
    int limiter, drycell;
    double gradx;
  } cases[] = {{barthjespersen, 1, 1},
               {centraldifference, 1, 0.2},
               {barthjespersen, 2, 0.2},
               {centraldifference, 4, 2},
               {barthjespersen, 5, 0}};
  for (const auto& [limiter, drycell, gradx] : cases) {
    Operators on(meshes::rectangle(3, 3));
    on.values.fill(1);
    on.values(4) = 0.9, on.values(6) = 5, on.values(2) = 0.5;
    // Set by hand rather than computed from the values, so that the limiter alone decides the
    // result.
    on.gradx(5) = 2;
    on.volumes(drycell) = 0;
    on.gradient.limmethodid = limiter;
    computetrancellgradslopelimiterwetscalar(on.gradient, on.mesh, on.bdrygeom, on.volumes, on.areas,
                                             on.values, on.gradx, on.grady);
    on.expectgradient(5, gradx, 0);
  }
}

TEST(TranFaceInterp, WeightsFollowDistancesAndWater)
{
  Operators on(meshes::frompolygons({0, 0, 1, 0, 4, 0, 0, 1, 1, 1, 4, 1}, {{0, 1, 4, 3}, {1, 2, 5, 4}}));
  on.values(1) = 10, on.values(2) = 30, on.values(on.west()) = 7;
  const int face = on.face(1, 2), edge = on.face(on.west());
  Array1<double> faces(on.mesh.e);
  tranfaceinterptype interp;
  // The centres lie 0.5 and 1.5 from the shared face. The linear weights give 10 + 20 * 0.5 / 2 =
  // 15, the plain mean 20.
  for (const auto& [method, wet] : {std::pair{arithmeticinterpolation, 20.0}, {linearinterpolation, 15.0}}) {
    inittranfaceinterp(interp, on.mesh, on.bdrygeom, method);
    computetranfaceinterparrayall(interp, on.values, faces);
    EXPECT_DOUBLE_EQ(faces(face), wet);
    EXPECT_EQ(faces(edge), 7);
    // Volumes of the two cells and the face value due. A dry cell leaves the face to the wet one;
    // with both dry the plain mean of 20 holds for either method.
    const std::pair<Array1<double>, double> states[] = {
        {{0, 1}, 30}, {{1, 0}, 10}, {{0, 0}, 20}, {{1, 1}, wet}};
    for (const auto& [volumes, expected] : states) {
      updatetranfaceinterpwet(interp, on.mesh, on.bdrygeom, volumes);
      computetranfaceinterparrayface(interp, on.values, face, faces(face));
      EXPECT_DOUBLE_EQ(faces(face), expected);
    }
  }
  inittranfaceinterp(interp, on.mesh, on.bdrygeom, constantinterpolation);
  updatetranfaceinterpwet(interp, on.mesh, on.bdrygeom, on.volumes);
  computetranfaceinterpscalarall(interp, 4, faces);
  EXPECT_EQ(faces(face), 4);
  EXPECT_EQ(faces(edge), 0);
  stops::expectstop([&] { inittranfaceinterp(interp, on.mesh, on.bdrygeom, 3); },
                    "Invalid face interpolation scheme");
}

TEST(TranFaceNGrad, CentralDifferencesAndTheirWetCopy)
{
  Operators on(meshes::rectangle(3, 2, 2, 5));
  tranfacengradtype normal;
  Array1<double> slopes(on.mesh.e);
  for (const int method : {hybridgradient, centralgradient}) {
    inittranfacengrad(normal, on.mesh, on.bdrygeom, 1e-10, method);
    inittranfacengradpack(normal);
    EXPECT_EQ(matrices::numnz(normal.coeff), 2 * on.mesh.e);
    computetranfacengradall(normal, on.values, slopes);
    // The slope along the normal is the gradient (3, -2) times the normal, whichever way the face
    // points.
    for (int k = 1; k <= on.mesh.e; ++k)
      EXPECT_NEAR(slopes(k), 3 * on.mesh.facenormx(k) - 2 * on.mesh.facenormy(k), 1e-13);
  }
  on.volumes(2) = 0;
  updatetranfacengradwet(normal, on.mesh, on.bdrygeom, on.volumes, on.areas);
  // The slopes still come from the last pass of the loop above, the central method, as do the
  // coefficients. Faces of dry cell 2 drop to 0 and the others must keep their exact value.
  for (int k = 1; k <= on.mesh.e; ++k) {
    const bool isdry = on.mesh.facelcell(k) == 2 || on.mesh.facercell(k) == 2;
    EXPECT_EQ(matrices::prodentry_mv(normal.coeffwet, on.values, k), isdry ? 0 : slopes(k));
  }
  stops::expectstop([&] { inittranfacengrad(normal, on.mesh, on.bdrygeom, 0, 4); },
                    "Invalid face gradient normal scheme:       4");
}

} // namespace
} // namespace surface
