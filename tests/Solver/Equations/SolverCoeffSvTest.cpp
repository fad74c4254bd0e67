#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Equations/SolverCoeffSvAlt.h"
#include "tests/support/ShallowWater.h"

#include <gtest/gtest.h>

using namespace shallowwater;

// The face between two cells of 10 ft, 2 ft deep, with n 0.02 in feet and the velocity (3, 4).
TEST(Turbulence, AddsUpTheViscosityOfAFace)
{
  const region pair = make(
      lagrangian,
      {.mesh = meshes::rectangle(2, 1, 10, 10), .level = everywhere(2), .manning = 0.02 / 0.672984384975506});
  solvercontrol::initsolvercontrolphysics(pair->control, 0, 0.1, 0.3, 0.1, 0.2);
  coeffsvdata& data = *pair->solver.svdata;
  const int between = 2, wall = 1;
  data.faceiniulr.fill(3);
  data.faceinivlr.fill(4);
  data.turb.cellugrady.fill(0.01);
  solvercoeffsv::computefacefrictionvelocityini(data, false, nullptr);
  solvercoeffsv::computefaceshearflux(data, 32.174, false, nullptr);
  EXPECT_NEAR(data.faceshearflux(between), 1.010673, 1e-6);

  for (const double depth : {0.001, 0.00099}) {
    data.facehbar.fill(depth);
    turbulence::computeturbeddyvisall(data.turb, pair->control, data.faceufrict, data.facevfrict,
                                      data.faceshearflux, data.facehbar, false, nullptr);
    EXPECT_NEAR(data.turb.faceeddyvis(between), depth < 0.001 ? 0 : 0.313836, 1e-6);
    EXPECT_EQ(data.turb.faceeddyvis(wall), 0);
  }
}

TEST(SolverCoeffSvAlt, TheFlumesCurrentTurnsAroundItsCentre)
{
  const double metre = 3.28083;
  const region flume = make(eulerian, {.mesh = meshes::rectangle(2, 3, metre, 0.8 * metre)});
  const gridgeomtype& gridgeom = flume->geom2d.gridgeom;
  Array1<double> velocity(gridgeom.e);
  double speed = 1;
  solvercoeffsvalt::createinitvelocityfield(*flume->solver.svaltdata, speed, velocity);
  EXPECT_EQ(speed, metre);
  const auto from = [&](int j, int to) {
    return velocity(gridgeometry::getfacenexttocells(gridgeom, j, to));
  };
  EXPECT_DOUBLE_EQ(from(1, 2), metre);
  EXPECT_DOUBLE_EQ(from(5, 6), -metre);
  EXPECT_NEAR(from(2, 4), metre * 0.5 / std::hypot(0.5, 0.4), 1e-12);
}
