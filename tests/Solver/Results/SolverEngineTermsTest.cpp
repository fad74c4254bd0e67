/*
 * Takes steps and then checks that the separate terms of the water and momentum balances add up.
 * The fixture has already taken one step when a test begins, and its helper collects a term into a
 * fresh array. The terms are rates, except that the pressure term still contains the time step.
 * The first tests use the diffusion wave, where single terms can be derived by hand; the last one
 * covers two shallow water schemes on uneven ground, where the sum is checked.
 */
#include "Solver/src/Results/SolverEngineTerms.h"

#include "Solver/src/Equations/SolverCoeffSvAlt.h"
#include "Solver/src/Results/SolverEngineCourant.h"
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::solverengine;

namespace {

using levels = std::vector<double>; // of the internal cells

constexpr float untouched = 7;

// Water falls from one square of 100 ft into the next, and comes into the first.
struct Terms : testing::Test {
  std::unique_ptr<solverregiontype> region = regions::flat(meshes::twocells(), {0, 0}, 0.6);
  // This refers to the grid of the region built by the fixture. A test that assigns another region
  // must take the grid from the new one, because this reference and the face number below no
  // longer belong to it.
  const gridgeomtype& gridgeom = region->geom2d.gridgeom;
  const int between = gridgeometry::getfacenexttocells(gridgeom, 1, 2);

  Terms()
  {
    regions::start(*region, levels{2.0, 1.0});
    regions::inflow(*region, 1, 50);
    regions::step(*region, 10);
  }

  template <class Compute>
  Array1<float> compute(const Compute& term, int num, bool issi = false)
  {
    // Entries that a term does not write keep the marker.
    Array1<float> values(num, untouched);
    term(region->solver, region->control, region->setup, values, issi);
    return values;
  }
};

} // namespace

TEST_F(Terms, OfTheWaterBalanceBalance)
{
  const Array1<float> storage = compute(computesolvercellstorageterm_r, gridgeom.m);
  const Array1<float> divergence = compute(computesolvercelldivergenceterm_r, gridgeom.m);
  const Array1<float> source = compute(computesolvercellsourceterm_r, gridgeom.m);
  // 50 ft3/s spread over the 10000 ft2 of a cell make 0.005 ft/s.
  EXPECT_FLOAT_EQ(source(1), 0.005F);
  EXPECT_EQ(source(2), 0);
  EXPECT_GT(storage(2), 0.001F);
  for (const int j : {1, 2}) EXPECT_NEAR(storage(j), divergence(j) + source(j), 1e-8);
  EXPECT_EQ(storage(3), untouched) << "boundary cells store nothing";

  const Array1<float> metric = compute(computesolvercellstorageterm_r, gridgeom.m, true);
  EXPECT_EQ(metric(2), float(storage(2) * 0.3048));
  const Array1<float> inflow = compute(computesolvercellqnet_r, gridgeom.m);
  const Array1<float> metricinflow = compute(computesolvercellqnet_r, gridgeom.m, true);
  // The net inflow is the divergence times the area of the cell.
  EXPECT_FLOAT_EQ(inflow(2), 10000 * divergence(2));
  EXPECT_EQ(metricinflow(2), inflow(2) * 0.028316846592F);
}

// In the diffusion wave friction holds what gravity drives: both along the slope of the start of the step.
TEST_F(Terms, OfTheDiffusionWaveAreGravityAndFriction)
{
  for (const auto term : {computesolverfacetemporalterm_r, computesolverfaceadvectionterm_r,
                          computesolverfacecoriolisterm, computesolverfacewindterm})
    EXPECT_EQ(compute(term, gridgeom.e)(between), 0);

  // After the step cellinih still holds the levels of its start, while cellh holds those of its
  // end.
  const double rise = region->setup.cellinih(2) - region->setup.cellinih(1);
  const double newrise = region->solver.cellh(2) - region->solver.cellh(1);
  const Array1<float> gravity = compute(computesolverfacepresgradterm_r, gridgeom.e);
  // Theta 0.6 gives the slope at the end a weight of 0.6 and that at the start 0.4. The 10 is the
  // time step and the 100 the distance between the centres.
  EXPECT_FLOAT_EQ(gravity(between), float(32.174 * 10 * (0.4 * rise + 0.6 * newrise) / 100));

  // tau / (rho R) is the gravity times the slope that the velocity belongs to.
  const Array1<float> friction = compute(computesolverfacefrictionterm, gridgeom.e);
  // Friction is a rate, without the factor 10, and it follows the slope at the end alone, with the
  // opposite sign.
  EXPECT_NEAR(friction(between), -32.174 * newrise / 100, 1e-6);
  const Array1<float> metric = compute(computesolverfacefrictionterm, gridgeom.e, true);
  EXPECT_EQ(metric(between), friction(between) * 0.3048F);
}

// Cards may choose another set at any time. The diffusion wave has kept no velocities of the step's start.
TEST_F(Terms, OfASetThatWasNeverBuiltAreZero)
{
  // Just the choice in control changes; the solver still has the data of the set it was built
  // with, so the terms must cope with data that is absent.
  region->control.solvertype = flows::lagrangian;
  EXPECT_EQ(compute(computesolverfacetemporalterm_r, gridgeom.e)(between), 0);
  postprocessfacecourant(region->solver, region->control, region->setup);
  EXPECT_TRUE(std::isfinite(region->solver.facecourant(between)));
}

// The solver's level goes on below the bed; the water that a cell stores does not.
TEST_F(Terms, OfACellThatRunsDryBalanceToo)
{
  region = regions::flat(meshes::rectangle(2, 1, 10, 10), {5, 0});
  regions::start(*region, levels{6, 0});
  regions::step(*region, 60);
  const int cells = region->geom2d.gridgeom.m;
  // Cell 1 starts with 1 ft of water above its bed at 5 ft and is empty after 60 s, so both rates
  // are -1/60, however far its level has sunk.
  EXPECT_NEAR(compute(computesolvercellstorageterm_r, cells)(1), -1.0 / 60, 1e-8);
  EXPECT_NEAR(compute(computesolvercelldivergenceterm_r, cells)(1), -1.0 / 60, 1e-6);
}

// Over an uneven bed, under wind, rotation and mixing. Where a dam breaks, advection reaches its bound.
TEST_F(Terms, OfShallowWaterBalanceAtEveryInnerFace)
{
  const flows::field slosh = [](double x, double y) { return 4 + x / 200 - y / 400; };
  // The bed reaches 1 ft at most, so a level of 1.01 keeps a thin layer of water even on its
  // crests.
  const flows::field dambreak = [](double x, double) { return x < 40 ? 8 : 1.01; };
  const struct {
    int set;
    flows::field level;
  } cases[] = {{flows::lagrangian, slosh},
               {flows::lagrangian, dambreak},
               {flows::eulerian, slosh},
               {flows::eulerian, dambreak}};
  for (const auto& [set, level] : cases) {
    region = flows::make(set, {.mesh = meshes::triangles(6, 4, 20, 20),
                               .bed = [](double x, double y) { return std::sin(x / 20 + y / 30); },
                               .level = level,
                               .theta = 0.6,
                               .tolerance = 1e-8});
    const gridgeomtype& mesh = region->geom2d.gridgeom;
    // Rotation, mixing and wind have to be set before the step, or the velocities would not
    // contain their effect and the sum would not close.
    solvercontrol::initsolvercontrollat(region->control, 45);
    solvercontrol::initsolvercontrolbaseeddyvis(region->control, 2);
    for (int k = 1; k <= mesh.e; ++k) region->setup.facebdrywfrc(k) = 1e-3 * mesh.facenormx(k);
    regions::step(*region, 0.5, 8);

    const Array1<float> temporal = compute(computesolverfacetemporalterm_r, mesh.e);
    const Array1<float> advection = compute(computesolverfaceadvectionterm_r, mesh.e);
    const Array1<float> gravity = compute(computesolverfacepresgradterm_r, mesh.e);
    const Array1<float> friction = compute(computesolverfacefrictionterm, mesh.e);
    const Array1<float> coriolis = compute(computesolverfacecoriolisterm, mesh.e);
    const Array1<float> wind = compute(computesolverfacewindterm, mesh.e);
    Array1<float> mixing(mesh.e);
    // This term takes no setup, so it does not fit the helper.
    computesolverfaceturbulenceterm(region->solver, region->control, mixing, false);
    for (int k = 1; k <= mesh.e; ++k) {
      // A right cell beyond mi is a boundary cell, and the balance is checked between inner cells.
      if (mesh.facercell(k) > mesh.mi) continue;
      // The Eulerian set scales gravity and wind by a factor for each face; the other terms enter
      // the sum unscaled.
      const double factor = set == flows::eulerian ? region->solver.svaltdata->facefactor(k) : 1;
      // A float is precise to about 6e-8 of its value, so the error allowed grows with the two
      // terms that can become large.
      const double rounding = 1e-7 * (1 + std::abs(temporal(k)) + std::abs(advection(k)));
      // Dividing by the time step of 0.5 s turns the pressure term into a rate like the others.
      ASSERT_NEAR(temporal(k) + advection(k) + factor * gravity(k) / 0.5 + friction(k),
                  coriolis(k) + factor * wind(k) + mixing(k), rounding)
          << set << ", face " << k;
    }
  }
}
