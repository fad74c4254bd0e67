/*
 * Steps small regions through time and compares levels, volumes and boundary flows with values
 * worked out by hand or with the balance of the water. A region is built from a mesh and its beds,
 * given inflows or starting levels, and then stepped; results are read from its solver and setup.
 * The later tests deal with sets of regions: how a name finds its region, and whether solving in
 * parallel gives the same levels as solving in turn.
 */
#include "Solver/src/Regions/SolverMultiple2d.h"
#include "tests/support/Regions.h"
#include "tests/support/Stops.h"

#include <gtest/gtest.h>

using namespace surface;

namespace {

// Two square cells of 10 ft on a flat bed.
std::unique_ptr<solverregiontype> twocells(double theta = 1)
{
  return regions::flat(meshes::rectangle(2, 1, 10, 10), {0, 0}, theta);
}

} // namespace

// By hand: Manning's formula with S / sqrt(S0) for sqrt(S), where S0 is the slope when the step begins.
TEST(SolverRegion2d, LevelsTheWaterOfTwoCells)
{
  struct {
    double theta, dt, higher, lower;
  } const cases[] = {{1, 1, 1.545681, 1.454319}, {0.5, 0.1, 1.667883, 1.332117}};
  for (const auto& expected : cases) {
    const auto region = twocells(expected.theta);
    // Dividing by dt makes the first step bring the same volume in both cases: 200 ft3 on 100 ft2
    // gives 2 ft, and 100 ft3 gives 1 ft.
    regions::inflow(*region, 1, 200 / expected.dt);
    regions::inflow(*region, 2, 100 / expected.dt);
    regions::step(*region, expected.dt);
    EXPECT_NEAR(region->solver.cellh(1), 2, 1e-9);
    EXPECT_NEAR(region->solver.cellh(2), 1, 1e-9);

    // Without inflow the second step just moves water between the cells. For dt = 1 cell 1 falls
    // by 0.454319 ft, so about 45.4 ft3 pass, and the levels still add up to 3 ft.
    regions::inflow(*region, 1, 0);
    regions::inflow(*region, 2, 0);
    regions::step(*region, expected.dt);
    EXPECT_NEAR(region->solver.cellh(1), expected.higher, 1e-6);
    EXPECT_NEAR(region->solver.cellh(2), expected.lower, 1e-6);
    EXPECT_NEAR(solverregion2d::getregionvolume(*region), 300, 1e-7);
  }
}

TEST(SolverRegion2d, ARatingCurveTakesNoMoreThanThereIs)
{
  const auto region = twocells();
  ratcurves& curves = region->geom2d.ratingcurves;
  ratingcurves::allocateratingcurves(curves, 1);
  ratingcurves::allocateratingcurve(curves.rats(1), 2);
  // At a depth of 1 ft the curve asks for 40 ft3/s. The region starts with 200 ft3, so a step of
  // 10 s could ask for 400 ft3, and the outflow has to stay within what is there.
  curves.rats(1).rath = {0, 1};
  curves.rats(1).ratflow = {0, 40};
  // The solver is set up again now that the region has its curve; the outlet then refers to that
  // curve by its number, 1.
  solverregion2d::initregionsolver(*region, region->idx);
  const int outlet = regions::edgecell(*region, 20, 5);
  hydraulicsetup::sethydraulicsextbdryratc(region->setup, Array1<int>{outlet}, Array1<int>{1});
  regions::start(*region, std::vector<double>{1, 1});

  Array1<double> outflow(region->geom2d.gridgeom.m);
  for (const double dt : {1.0, 1.0, 10.0, 10.0}) {
    const double before = solverregion2d::getregionvolume(*region);
    regions::step(*region, dt);
    solverregion2d::postprocessregionbcvol(*region, outflow);
    EXPECT_GT(outflow(outlet), 0);
    EXPECT_NEAR(before - solverregion2d::getregionvolume(*region), outflow(outlet), 1e-3);
  }
}

TEST(SolverRegion2d, FindsTheFacesOfTheBridge)
{
  // The middle one of three cells is at the bridge.
  meshes::hostarrays mesh = meshes::rectangle(3, 1, 50, 50);
  for (std::vector<double>* points : {&mesh.nodecoord, &mesh.cellcoord})
    for (std::size_t i = 0; i < points->size(); i += 2) {
      (*points)[i] += 2309343 - 75;
      (*points)[i + 1] += 14738500;
    }
  const auto region = regions::flat(mesh, {0, 0, 0});
  solverregion2d::addminorloss2dbridge(*region);
  const Array1<int>& faces = region->setup.facebdryminorlossface;
  // A wrong count ends the test here, since the lines below index both faces. Cell 2 lies to the
  // right of the first and to the left of the second.
  ASSERT_EQ(faces.size(), 2);
  EXPECT_EQ(region->geom2d.gridgeom.facercell(faces(1)), 2);
  EXPECT_EQ(region->geom2d.gridgeom.facelcell(faces(2)), 2);
  EXPECT_EQ(region->setup.facebdryminorlosscoef(2), 0.1);
}

// By hand: the stress of 32.8 ft/s over a depth of 16.4 ft.
TEST(SolverRegion2d, WindBlowsAlongX)
{
  const auto region = twocells();
  solverregion2d::initwind(*region);
  // The stress acts through its part along the normal: none where the normal points along y,
  // negative where it points to -x.
  for (int k = 1; k <= region->geom2d.gridgeom.e; ++k)
    EXPECT_NEAR(region->setup.facebdrywfrc(k), 1.27034e-4 * region->geom2d.gridgeom.facenormx(k), 1e-9);
}

TEST(SolverRegion2dDeathTest, ATimeStepMustBeAboveZero)
{
  const auto region = twocells();
  // NaN is neither above nor below zero, so a check for dt <= 0 alone would let it pass.
  for (const double dt : {0.0, -30.0, std::numeric_limits<double>::quiet_NaN()})
    stops::expectstop([&] { regions::step(*region, dt); }, "^ ERROR: .*time step.*: region: Elm Creek\n$");
}

TEST(SolverMultiple2d, FindsRegionsByTheirShortName)
{
  solvermultipletype set;
  EXPECT_EQ(solvermultiple2d::getregbyname(set, "Elm Creek"), nullptr);
  solvermultiple2d::allocatemultiplegeometries(set, 2);
  set.solverregions(1).name = "Elm Creek";
  set.solverregions(2).name = "Big Sandy River above the dam";
  EXPECT_EQ(solvermultiple2d::getregbyname(set, "Elm Creek   "), &set.solverregions(1));
  // The two names agree in their first 16 characters, and this search ignores where they differ
  // after that. The search in solverregion2d compares more and finds nothing.
  EXPECT_EQ(solvermultiple2d::getregbyname(set, "Big Sandy River below it"), &set.solverregions(2));
  EXPECT_EQ(solvermultiple2d::getregbyname(set, "elm creek"), nullptr);
  EXPECT_EQ(solverregion2d::getregionbyname(set.solverregions, "Big Sandy River below it"), nullptr);
  // A negative count leaves an empty set.
  solvermultiple2d::allocatemultiplegeometries(set, -1);
  EXPECT_EQ(solvermultiple2d::getnumregions(set), 0);
}

TEST(SolverMultiple2d, RegionsSideBySideFlowAsOneAfterTheOther)
{
  const meshes::hostarrays mesh = meshes::rectangle(20, 20, 10, 10);
  const tables::hostarrays rows = tables::flat(mesh, std::vector<double>(400));
  const auto levels = [&](bool parallel) {
    solvermultipletype set;
    solvermultiple2d::allocatemultiplegeometries(set, 4);
    solvermultiple2d::initmultiple2dparallel(set, parallel);
    solvermultiple2d::initmultiple2dnumthreads(set, 4);
    for (solverregiontype& region : set.solverregions) {
      regions::build(region, mesh, rows);
      solvercontrol::initsolvercontroldt(region.control, 1);
      // Each region gets its inflow in a different cell, 1 to 4 by its place in the set, so
      // results mixed up between regions would show.
      regions::inflow(region, 1 + int(&region - set.solverregions.data()), 200);
    }
    for (int i = 1; i <= 20; ++i) solvermultiple2d::solvemultiple2d(set);
    std::vector<double> found;
    for (const solverregiontype& region : set.solverregions)
      found.insert(found.end(), region.solver.cellh.begin(), region.solver.cellh.end());
    return found;
  };
  EXPECT_EQ(levels(true), levels(false));
}
