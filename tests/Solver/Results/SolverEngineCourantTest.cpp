/*
 * Sets velocities, flows or levels by hand and checks the Courant numbers made from them, and the
 * records of extremes with their days. A Courant number compares what moves in a step with what
 * there is: at a face the way of the water with the distance between the cells, in a cell the
 * outflow with its water. The record procedures are called once for each time, in order, and keep
 * their state in arrays that the test owns.
 */
#include "Solver/src/Results/SolverEngineCourant.h"

#include "Solver/src/Results/SolverEngineExtremes.h"
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace surface;
using namespace surface::solverengine;

namespace {

using levels = std::vector<double>; // of the internal cells

// Two squares of 50 ft with water; the tests give them their results.
struct CourantAndExtremes : testing::Test {
  std::unique_ptr<solverregiontype> region = regions::flat(meshes::rectangle(2, 1, 50, 50), {0, 0});
  // These references point into region and would dangle if a test put another region in its place.
  solverenginetype& engine = region->solver;
  solvercontroltype& control = region->control;
  hydraulicsetuptype& setup = region->setup;
  const int between = gridgeometry::getfacenexttocells(region->geom2d.gridgeom, 1, 2);

  void setvelocity(double velocity)
  {
    engine.facevel.fill(0);
    engine.facevel(between) = velocity;
    // Marked as up to date, the velocity written here is used as it is; the Courant number is
    // marked stale, so it is computed again.
    engine.uptodatefacevel = true;
    engine.uptodatefacecourant = false;
  }
};

} // namespace

TEST_F(CourantAndExtremes, FacesCompareTheWayWithTheDistance)
{
  control.dt = 10;
  setup.faceinivel.allocate(engine.facevel.size(), 1);
  // The centres lie 50 ft apart. Type 1 takes the new velocity, 3 * 10 / 50 = 0.6; the others
  // match its mean with the 1 ft/s set in faceinivel, 2 * 10 / 50 = 0.4.
  const struct {
    int solvertype;
    double courant;
  } cases[] = {{1, 0.6}, {2, 0.4}, {3, 0.4}};
  for (const auto& [solvertype, courant] : cases) {
    engine.solvertype = control.solvertype = solvertype;
    setvelocity(3);
    postprocessfacecourant(engine, control, setup);
    EXPECT_NEAR(engine.facecourant(between), courant, 1e-15) << solvertype;
  }
}

TEST_F(CourantAndExtremes, CellsCompareTheirOutflowWithTheirWater)
{
  const gridgeomtype& gridgeom = region->geom2d.gridgeom;
  Array1<double> faceflow(gridgeom.e);
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, 1);
  faceflow(faces(1)) = -3; // comes in
  faceflow(faces(2)) = 8;
  // Outflow alone counts: 5 * 8 / 100 = 0.4, where the net flow would give 0.25.
  EXPECT_DOUBLE_EQ(computecellcourantcell(gridgeom, 5, 100, 60, faceflow, 1), 0.4);
  // Outflow from a cell without water has no finite ratio; the result is 100.
  EXPECT_DOUBLE_EQ(computecellcourantcell(gridgeom, 5, 0, 0, faceflow, 1), 100);
  EXPECT_EQ(computecellcourantcell(gridgeom, 5, 100, 60, faceflow, 2), 0) << "water comes in only";
}

TEST_F(CourantAndExtremes, AStepLosesThisShareOfACell)
{
  regions::start(*region, levels{2.0, 1.0});
  regions::step(*region, 10);
  postprocesscellcourant(engine, control, setup);
  const double lost = 2 - engine.cellh(1);
  // If no water had moved, the comparison below would hold with zeros and prove nothing.
  ASSERT_GT(lost, 0.01);
  EXPECT_NEAR(engine.cellcourant(1), lost / 2, 1e-6);
}

TEST_F(CourantAndExtremes, TheGreatestCourantNumberKeepsItsDay)
{
  control.dt = 10;
  Array1<float> courant(engine.facevel.size()), day(engine.facevel.size());
  float greatest = -1;
  int face = -1;
  const auto follow = [&](float hours, double velocity) {
    setvelocity(velocity);
    computefacecourant_r(engine, control, setup, hours, courant, day, greatest, face);
  };
  follow(0, 3);
  EXPECT_EQ(face, -1) << "before the start nothing happens";
  // 12 hours are day 0.5. The direction does not matter, and the equal number at 24 hours does not
  // replace the earlier day.
  follow(12, -3);
  follow(24, 3);
  EXPECT_FLOAT_EQ(courant(between), 0.6F);
  EXPECT_EQ(day(between), 0.5F);
  follow(36, 1);
  EXPECT_EQ(day(between), 0.5F);
  // This is the greatest of the latest call, 1 * 10 / 50, while the arrays keep the greatest of
  // the run.
  EXPECT_FLOAT_EQ(greatest, 0.2F);
  EXPECT_EQ(face, between);
}

TEST_F(CourantAndExtremes, WaterLevelsSpanTheRun)
{
  const int num = region->geom2d.gridgeom.mi;
  Array1<float> low(num, 1e30F), lowday(num), high(num, -1e30F), highday(num);
  float hours = 0;
  for (const double level : {3.0, 5.0, 5.0, 2.0}) {
    engine.cellh.fill(level);
    updatesolvermaxwaterlevel_r(engine, hours += 24, low, lowday, high, highday);
  }
  EXPECT_EQ(low(2), 2);
  EXPECT_EQ(lowday(2), 4);
  EXPECT_EQ(high(2), 5);
  EXPECT_EQ(highday(2), 2) << "a tie keeps the earlier day";
}

TEST_F(CourantAndExtremes, VelocitiesCountByTheirSize)
{
  const int num = region->geom2d.gridgeom.e;
  // By its size -1e38 would beat any real velocity, so the first call has to replace it with 0 at
  // day 0; the -2.5 then enters on day 2.
  Array1<float> least(num, 1e30F), leastday(num), most(num, -1e38F), mostday(num);
  float hours = 0;
  const auto follow = [&](double velocity) {
    setvelocity(velocity);
    updatesolverminmaxfacevel_r(engine, control, setup, hours += 24, least, leastday, most, mostday);
  };
  follow(-2.5);
  EXPECT_EQ(most(between), 0) << "the first velocity opens the record";
  EXPECT_EQ(mostday(between), 0);
  follow(-2.5);
  follow(2);
  EXPECT_EQ(most(between), -2.5F);
  EXPECT_EQ(mostday(between), 2);
  // Values keep their sign but are compared without it, so 2 is less than -2.5.
  EXPECT_EQ(least(between), 2);
  EXPECT_EQ(leastday(between), 3);
}
