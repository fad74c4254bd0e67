/*
 * Runs small regions through the solver and compares the derived results with figures from
 * formulas or with marks set by hand. A region is built, started and stepped; then the postprocess
 * functions work out velocities, depths, shear or flows from its state and write them into the
 * engine's arrays, where the tests read them. The order matters: face flows, once computed, are
 * kept until the next step makes them out of date.
 */
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace surface;
using namespace surface::solverengine;

namespace {

// A river of 12 x 3 cells, 20 ft long and 10 ft wide each, in uniform flow: 30 ft3/s on a slope of 1 in 1000.
std::unique_ptr<solverregiontype> river()
{
  std::vector<double> beds(36);
  for (int i = 0; i < 36; ++i) beds[i] = 50 - 0.02 * (i % 12);
  auto region = regions::flat(meshes::rectangle(12, 3, 20, 10), beds);
  Array1<int> outlets(3);
  for (int i = 1; i <= 3; ++i) {
    outlets(i) = regions::edgecell(*region, 240, 10 * i - 5);
    // Cells 1, 13 and 25 head the three rows and take 10 ft3/s each.
    regions::inflow(*region, 12 * i - 11, 10);
  }
  hydraulicsetup::sethydraulicsextbdryfgrad(region->setup, outlets);
  // The surface at the outlets falls as the bed does, 0.02 ft per cell of 20 ft, so the water
  // leaves at its uniform depth and doesn't back up.
  region->setup.cellextbdryfgradval.fill(-0.001);
  regions::step(*region, 5, 600);
  return region;
}

} // namespace

TEST(SolverEngineResults, UniformFlowHasManningsDepthAndVelocity)
{
  const auto region = river();
  solverenginetype& engine = region->solver;
  // The flow is 1 ft2/s per foot of width. With the depth as hydraulic radius, Manning's formula
  // gives 0.764 ft and 1.309 ft/s.
  const double depth = std::pow(30 / 30.0 * 0.03 * 0.672984384975506 / std::sqrt(0.001), 0.6),
               velocity = 1 / depth;
  const int middle = 18, face = gridgeometry::getfacenexttocells(region->geom2d.gridgeom, middle, middle + 1);

  postprocesscellvelocity(engine, region->control, region->setup);
  EXPECT_NEAR(engine.cellu(middle), velocity, 1e-6);
  EXPECT_NEAR(engine.cellv(middle), 0, 1e-9);
  EXPECT_NEAR(engine.cellvel(middle), velocity, 1e-6);
  postprocessvelocities(engine, region->control, region->setup);
  EXPECT_NEAR(engine.faceulr(1, face), velocity, 1e-6);
  EXPECT_NEAR(engine.nodeu(1, region->geom2d.gridgeom.facetnode(face)), velocity, 1e-6);

  postprocesscellhydrad(engine, region->control);
  EXPECT_NEAR(engine.celldepth(middle), depth, 1e-6);
  EXPECT_NEAR(engine.facedepth(face), depth, 1e-6);
  EXPECT_NEAR(engine.cellhydrad(middle), depth, 1e-6);

  // The bed carries the weight of the water down the slope.
  postprocessfaceshear(engine, region->control, region->setup);
  EXPECT_NEAR(engine.faceshear(face), 1.94 * 32.174 * depth * 0.001, 2e-5);
  postprocesscellvelgrad(engine, region->control, region->setup);
  EXPECT_NEAR(engine.cellugradx(middle), 0, 1e-6);
  EXPECT_NEAR(getvolume(engine), 36 * 200 * depth, 1e-2);
}

// By hand: a tenth of a foot over 100 ft, through a face of 2 ft hydraulic radius.
TEST(SolverEngineResults, WaterFlowsDownItsSurface)
{
  const meshes::hostarrays mesh = meshes::twocells();
  const double manning = 0.02 / 0.672984384975506;
  tables::hostarrays rows = tables::flat(mesh, {8, 8}, manning);
  // The faces get the same area and wetted perimeter at both elevations, which fixes the hydraulic
  // radius at 200 / 100 = 2 ft for the levels between.
  rows.faceareaelevinfo.clear();
  rows.faceareaelevval.clear();
  for (int face = 0; face < mesh.numfaces; ++face)
    rows.addface({{8, 200, 100, manning}, {12, 200, 100, manning}});
  for (const double fall : {0.1, -0.1}) {
    const auto region = std::make_unique<solverregiontype>();
    regions::build(*region, mesh, rows);
    regions::start(*region, std::vector<double>{10 + fall, 10});
    // So short a step leaves the levels practically as they were, and the speed is 2^(2/3) *
    // sqrt(0.001) / 0.02 = 2.5099 ft/s.
    regions::step(*region, 1e-6);
    postprocessfacevel(region->solver, region->control, region->setup);
    const int between = gridgeometry::getfacenexttocells(region->geom2d.gridgeom, 1, 2);
    EXPECT_NEAR(region->solver.facevel(between), fall > 0 ? 2.50990 : -2.50990, 1e-5);
  }
}

TEST(SolverEngineResults, AreComputedOnceForEachStep)
{
  const auto region = river();
  solverenginetype& engine = region->solver;
  postprocessfaceflow(engine, region->control, region->setup);
  EXPECT_TRUE(engine.uptodatefaceflow);
  // A mark that the solver wouldn't compute: it survives a second call and is gone after a new
  // step.
  engine.faceflow.fill(-7);
  postprocessfaceflow(engine, region->control, region->setup);
  EXPECT_EQ(engine.faceflow(1), -7);
  regions::step(*region, 5);
  postprocessfaceflow(engine, region->control, region->setup);
  EXPECT_NE(engine.faceflow(1), -7);
}

TEST(SolverEngineResults, ADryRegionHasFiniteResults)
{
  const auto region = regions::flat(meshes::convex(3, 3), std::vector<double>(50, 10));
  solverenginetype& engine = region->solver;
  regions::step(*region, 5);
  postprocessvelocities(engine, region->control, region->setup);
  postprocesscellhydrad(engine, region->control);
  postprocessfaceshear(engine, region->control, region->setup);
  // Without water there is no depth or radius to divide by. The results must still be exactly 0; a
  // NaN would fail the comparison too.
  for (const Array1<double>* result :
       {&engine.facevel, &engine.celldepth, &engine.cellhydrad, &engine.faceshear})
    EXPECT_TRUE(std::all_of(result->begin(), result->end(), [](double value) { return value == 0; }));
  // Being dry doesn't make a cell inactive.
  EXPECT_EQ(getsolverpercentactivecells(engine), 100);
}
