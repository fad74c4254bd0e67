/*
 * Checks the friction of mud against numbers worked out by hand, first at a single face and then
 * in whole runs. Face fixes the depth, slope and velocity of one face and calls the friction
 * routines directly, those of the diffusion wave through repeat and those of shallow water through
 * kept; both use its speed array, which carries over between calls. Channel and the lobes let the
 * solver step from a dry bed, and compare depths, outflow and volumes. The mud comes from
 * makebingham, which has to run before the first friction or step.
 */
#include "Solver/src/Equations/SolverCoeffNn.h"
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::solvercoeffnn;

namespace {

// The yield stress, viscosity and density are in Pa, Pa s and kg/m3, while lengths and velocities
// in these tests are in feet. Slope corrections start out off; a caller that wants them turns them
// on afterwards.
void makebingham(solvercontroltype& control, double yieldstress = 100, double density = 1660)
{
  solvercontrolnntype& controlnn = control.controlnn;
  solvercontrolnn::setcontrolnnmethodid(controlnn, solvercontrolnn::bingham);
  solvercontrolnn::setcontrolnnyieldstress(controlnn, yieldstress);
  solvercontrolnn::setcontrolnnmixdynviscconstant(controlnn, 10);
  solvercontrolnn::setcontrolnnmixdensity(controlnn, density);
  controlnn.slopecorrections = false;
  solvercontrol::initsolvercontrolnonnewtonian(control);
}

// The face between two cells of 10 ft, under 3 ft of mud, with n 0.02 in feet. Bed and mud fall by the slope.
struct Face {
  // This has to stay the first member, since the references and arrays below are initialised in
  // order of declaration and read from it.
  std::unique_ptr<solverregiontype> region;
  solverenginetype& engine = region->solver;
  solvercontroltype& control = region->control;
  coeffdatanntype& data = engine.dwdata.coeffdatann;
  const gridgeomtype& gridgeom = region->geom2d.gridgeom;
  const int k = gridgeometry::getfacenexttocells(gridgeom, 1, 2);
  Array1<double> speed = Array1<double>(gridgeom.e), none = speed, factor = speed;

  Face(double yieldstress, double density, double slope = 0)
      : region(regions::flat(meshes::rectangle(2, 1, 10, 10), {0, -10 * slope}, 1, 0.02 / 0.672984384975506))
  {
    regions::start(*region, std::vector<double>{3, 3 - 10 * slope});
    makebingham(control, yieldstress, density);
    control.controlnn.slopecorrections = slope > 0;
    bathstatetype& state = engine.dwdata.facebathstate;
    gridbathstate::updatefacestatennwsel(state, control.faceinterpmethod, engine.cellh, none);
    // Set after the update, which fills the same state from the levels, so that the calculated
    // numbers hold for exactly 3 ft.
    state.facehydradstate(k) = state.facedepthstate(k) = 3;
    engine.dwdata.facegradhn(k) = -slope;
  }

  // The velocity of the diffusion wave after so many frictions, each at the velocity of the one before.
  double repeat(int calls, double slope)
  {
    // Each call goes on from the speed that the last one left: repeat(1), repeat(9) and repeat(90)
    // in a row give the velocities after 1, 10 and 100 frictions.
    for (int call = 1; call <= calls; ++call) {
      computecoeffnnfacefrictiondwall(data, control.controlnn, control.grav, engine.facewater, speed, none,
                                      false, nullptr);
      speed(k) = engine.dwdata.facebathstate.faceconvbyareastate(k) * std::sqrt(slope);
    }
    return speed(k);
  }

  // The share of a velocity that shallow water keeps over a second.
  double kept(double velocity)
  {
    // The step is 1 s, so the factor is 1 / (1 + c), where c is the friction per second at this
    // velocity.
    speed(k) = velocity;
    computecoeffnnfacefrictionsvall(data, control.controlnn, 1, control.grav, engine.facewater, engine.cellh,
                                    speed, none, speed, false, nullptr, factor);
    return factor(k);
  }
};

// 100 ft3/s run down 40 cells of 25 x 10 ft at a slope of 0.02, into a dry bed.
struct Channel {
  std::unique_ptr<solverregiontype> region = regions::flat(meshes::rectangle(40, 1, 25, 10), beds());
  const Array1<int> outlet{regions::edgecell(*region, 1000, 5)};

  static std::vector<double> beds()
  {
    std::vector<double> levels;
    for (int i = 39; i >= 0; --i) levels.push_back(0.5 * i);
    return levels;
  }
  double depth(int j) const { return region->solver.cellh(j) - region->solver.cellz(j); }

  // Answers the outflow of the last step.
  double run(double dt, double seconds)
  {
    makebingham(region->control);
    regions::inflow(*region, 1, 100);
    Array1<double> flows(region->geom2d.gridgeom.m);
    double out = 0;
    // The flows are those of one step, so they are summed as the run goes. The step has to divide
    // the time, or more than 100 x seconds would come in.
    for (double time = 0; time < seconds; time += dt) {
      regions::step(*region, dt);
      solverengine::postprocessbcflow(region->solver, region->control, region->setup, flows);
      out += dt * flows(outlet(1));
    }
    EXPECT_NEAR(solverengine::getvolume(region->solver) + out, 100 * seconds, 1e-10 * 100 * seconds) << dt;
    return flows(outlet(1));
  }
};

} // namespace

// All velocities, frictions and depths below are calculated from the formulas, apart from this code.

TEST(SolverCoeffNnFriction, MudStartsSlowlyAndCreepsBelowItsYieldStress)
{
  // The mud pulls on the bed with 2500 x 9.80665 x 0.9144 x 0.02 = 448 Pa. That is above a yield
  // stress of 100 Pa, so it flows, but below one of 1000 Pa, where it only creeps.
  Face face(100, 2500);
  EXPECT_NEAR(face.repeat(1, 0.02), 0.006947, 1e-6);
  EXPECT_NEAR(face.repeat(9, 0.02), 4.43987, 1e-5);
  EXPECT_NEAR(face.repeat(90, 0.02), 10.77483, 1e-5);
  EXPECT_NEAR(Face(1000, 2500).repeat(100, 0.02), 0.0021968, 1e-7);

  Face water(100, 2500);
  solvercontrolnn::setcontrolnnmethodid(water.control.controlnn, solvercontrolnn::bulking);
  EXPECT_NEAR(water.repeat(1, 0.02), 14.70841, 1e-5);
  water.engine.dwdata.facebathstate.facemanningstate(water.k) = 0;
  EXPECT_EQ(water.repeat(1, 0.02), 0) << "a wall";
}

// Both form the density from the concentration at the face.
TEST(SolverCoeffNnFriction, OneFaceByItselfHasTheSameConveyance)
{
  Face face(100, 2500);
  const auto conveyance = [&] {
    double value = 0;
    // The velocity (3, 4) has the magnitude 5 that speed gets below, and 30 ft2 is 3 ft by 10 ft.
    // At a slope of 1, repeat returns the conveyance by area itself, so 30 times that has to
    // agree.
    updatecoeffnnface(face.data, face.control.controlnn, face.control.grav, face.engine.facewater, 3, 4, 3, 3,
                      0.02, 30, value, face.k);
    return value;
  };
  EXPECT_EQ(conveyance(), 1e-5) << "no arrays yet";
  face.control.controlnn.concmethod = solvercontrolnn::faceconcentration;
  face.repeat(1, 1);
  face.data.faceconcvol(face.k) = 0.2;
  face.speed(face.k) = 5;
  EXPECT_NEAR(30 * face.repeat(1, 1), conveyance(), 1e-9);
  EXPECT_NEAR(face.data.facemixdensity(face.k), 1330, 2);
}

TEST(SolverCoeffNnFriction, SlowsShallowWater)
{
  Face face(100, 1660);
  // The stress is 100 + 3 x 10 x 5 / 3 = 150 Pa. Over the weight, 1660 x 9.80665 x 0.9144, and
  // times 32.174 / 5 it gives 0.06484 per second. The roughness adds 32.174 x 0.02 x 0.02 x 5 /
  // 3^(4/3) = 0.01487, and 1 / 1.07971 = 0.92617.
  EXPECT_NEAR(face.kept(5), 0.926170, 1e-6);
  EXPECT_NEAR(face.data.facestresstotal(face.k), 150, 1e-9);
  EXPECT_NEAR(face.data.facefriccoeffnn(face.k), 0.0648428, 1e-7);

  // At rest the part of the roughness vanishes, which grows with the velocity. What is left comes
  // from the stress stored by the friction above, now over a step of 2 s.
  face.speed(face.k) = 0;
  updatecoeffnnsvall(face.data, face.control.controlnn, 2, face.control.grav, face.none, face.none,
                     face.speed, false, nullptr, face.factor);
  EXPECT_NEAR(face.factor(face.k), 1 / (1 + 2 * 0.0648428), 1e-6) << "the friction of the mixture stays";

  // So small a radius counts as dry: the velocity is stopped outright, and the total stress is
  // zero.
  face.engine.dwdata.facebathstate.facehydradstate(face.k) = 5e-11;
  EXPECT_EQ(face.kept(5), 0);
  EXPECT_EQ(face.data.facestresstotal(face.k), 0);
  EXPECT_EQ(face.data.facestressyield(face.k), 100);
}

TEST(SolverCoeffNnFriction, BalancesGravityOnASteepSlope)
{
  Face face(1000, 1660, 0.3);
  // Solves factor = 1 / (1 + c) for c times the velocity. The two velocities below enclose the one
  // at which this equals the pull of gravity, 9.6522 ft/s2.
  const auto deceleration = [&](double velocity) { return velocity * (1 / face.kept(velocity) - 1); };
  EXPECT_LT(deceleration(44.993), 32.174 * 0.3);
  EXPECT_GT(deceleration(44.995), 32.174 * 0.3);
  EXPECT_NEAR(Face(1000, 1660, 0.3).repeat(200, 0.3), 40.135, 1e-3);
}

TEST(SolverCoeffNnFriction, HeavyWaterPushesTowardsLight)
{
  Face face(100, 1005);
  face.control.controlnn.bulkconcvol = 0;
  watertype water;
  watermodule::initwater(water, 2);
  watermodule::setwaterdensityvar_d(water, Array1<double>{1000 / 515.37882, 1010 / 515.37882});
  Array1<double> term(face.gridgeom.e, 1);
  computecoeffnnsvfacebtermall(face.data, face.control.controlnn, water, 1, term, false, nullptr);
  EXPECT_EQ(term(face.k), 1) << "no friction of mud has run";
  face.kept(5);
  computecoeffnnsvfacebtermall(face.data, face.control.controlnn, water, 1, term, false, nullptr);
  // The push is 32.174 x 3 / 2 x (1010 - 1000) / (1005 x 10 ft) = 0.048021 ft/s2 over 1 s, and it
  // is negative because the heavier water lies in the second cell.
  EXPECT_NEAR(term(face.k), 1 - 0.048021, 1e-6);
}

TEST(SolverCoeffNnFriction, MudRunsDeeperThanWaterInAChannel)
{
  // In 15 s the mud crosses nearly three cells, yet the steady depth may not depend on the step.
  for (const double dt : {1, 15}) {
    Channel channel;
    solverregiontype& region = *channel.region;
    hydraulicsetup::sethydraulicsextbdryfgrad(region.setup, channel.outlet);
    region.setup.cellextbdryfgradval.fill(-0.02);
    channel.run(dt, 7200);
    // At 10 ft2/s this depth means 4.81 ft/s and a stress of 100 + 3 x 10 x 4.81 / 2.078 = 169.5
    // Pa, which takes up 0.0164 of the slope. The roughness takes the rest.
    for (const int j : {1, 20}) EXPECT_NEAR(channel.depth(j), 2.07805, 1e-5) << dt;

    // The bed bears the weight of the mud along the slope.
    solverengine::postprocessfaceshear(region.solver, region.control, region.setup);
    const int k = gridgeometry::getfacenexttocells(region.geom2d.gridgeom, 20, 21);
    EXPECT_NEAR(region.solver.faceshear(k), 1660 / 515.37882 * 32.174 * 2.07805 * 0.02, 1e-3);
  }
}

TEST(SolverCoeffNnFriction, AStageLetsOutWhatTheMudBrings)
{
  Channel channel;
  hydraulicsetup::sethydraulicsextbdryh(channel.region->setup, channel.outlet);
  channel.region->setup.cellextbdryhval.fill(2);
  EXPECT_NEAR(channel.run(15, 7200), 100, 1e-4);
}

// A lobe spreads over a rough slope, with slope corrections, and then runs out of supply.
TEST(SolverCoeffNnFriction, APartialGridSpreadsTheSameMud)
{
  std::vector<double> beds;
  for (int i = 0; i < 400; ++i) beds.push_back(0.5 * (19 - i % 20) + 0.2 * std::sin(1.7 * i));
  std::unique_ptr<solverregiontype> lobes[2];
  int adopted = 0;
  for (const int useprt : {0, 1}) {
    solverregiontype& region = *(lobes[useprt] = regions::flat(meshes::rectangle(20, 20, 10, 10), beds));
    makebingham(region.control);
    region.control.controlnn.slopecorrections = true;
    region.control.usepartialgrid = useprt;
    for (int step = 1; step <= 60; ++step) {
      // 40 steps of 2 s at 10 ft3/s bring the 800 ft3 expected below.
      regions::inflow(region, 202, step <= 40 ? 10 : 0);
      regions::step(region, 2);
      adopted += solverpartialgrid::hasprtgrid(region.solver.solverprtgrid);
    }
    EXPECT_NEAR(solverengine::getvolume(region.solver), 800, 1e-3);
  }
  // Without this count the test would pass even if the partial grid never came into use.
  EXPECT_GE(adopted, 30);
  for (int j = 1; j <= 400; ++j) EXPECT_NEAR(lobes[0]->solver.cellh(j), lobes[1]->solver.cellh(j), 1e-3) << j;
}
