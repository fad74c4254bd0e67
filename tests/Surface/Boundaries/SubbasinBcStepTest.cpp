/*
 * Runs small basins through warm-ups and time steps and checks what their boundaries bring in, let
 * out or hold back. Basin sets up the host's side; a test then defines boundaries, starts the
 * basin, sets values and solves a period, or calls the boundary functions itself to see a single
 * value. solve() takes the begin of a period in hours but its length in seconds. Outflow is
 * positive, so water that enters through a boundary shows as a negative number.
 */
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/SubbasinControl.h"
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

using namespace surface;
using namespace surface::subbasinbcmodule;

namespace {

// A subbasin by itself, on flat beds, with time steps of one minute.
struct Basin : host::Subbasin {
  Basin(const meshes::hostarrays& mesh, const std::vector<double>& beds) : Basin("Basin", mesh, beds) {}

  subbasinbctype& set() const { return *getsubbasinbc("Basin"); }
  bctype& boundary(std::string_view boundaryname) const
  {
    return *getsubbasinbcboundary("Basin", boundaryname);
  }
  solverregiontype& region() const { return *mod_q2d::getsolverregion("Basin"); }
  int steps() const { return subbasincontrolmodule::getsubbasincontrol("Basin")->step; }
  double stored() const
  {
    const std::vector<double> volume = volumes();
    return std::accumulate(volume.begin(), volume.end(), 0.0);
  }

private:
  // The comma operator runs createbasin before the base class is built. The constructor's body
  // would be too late for that, as bases come first.
  Basin(const char* title, const meshes::hostarrays& mesh, const std::vector<double>& beds)
      : Subbasin((host::createbasin({title}), title), mesh, tables::flat(mesh, beds))
  {
    control(-1, 60);
    threads(1);
  }
};

const meshes::hostarrays onecell = meshes::rectangle(1, 1, 10, 10);

} // namespace

// The faces of the two cells at the western edge are 10 and 20 ft long.
TEST(SubbasinBcStep, SharesAFlowByConveyance)
{
  // Corners are pairs of x and y, and cells are lists of corners. On equal beds the conveyance
  // goes by length, so 9 splits into 9 * 10 / 30 = 3 and 9 * 20 / 30 = 6.
  const auto mesh =
      meshes::frompolygons({0, 0, 10, 0, 10, 10, 0, 10, 10, 30, 0, 30}, {{0, 1, 2, 3}, {3, 2, 4, 5}});
  const std::vector<int> west = host::outerfaces(mesh, -1, 0);
  for (const bool reversed : {false, true}) {
    const Basin basin(mesh, {10, 10});
    basin.flow("Head", reversed ? std::vector{west[1], west[0]} : west, 0.001);
    basin.start();
    basin.setflow("Head", 9);
    setupsubbasinbcflowexternal(basin.set(), basin.region(), 0, 1);
    // These values follow the order of the faces in the boundary, not that of the cells.
    const Array1<double>& outflow = basin.region().setup.cellextbdryflowval;
    EXPECT_NEAR(outflow(1), reversed ? -6 : -3, 1e-12);
    EXPECT_NEAR(outflow(2), reversed ? -3 : -6, 1e-12);

    // Where all faces are dry, the lowest carries everything.
    bctype& head = basin.boundary("Head");
    // A stage of 9 lies below both beds at 10. They tie for the lowest, and the face listed first
    // gets the small conveyance.
    head.stageconv = 9;
    computeboundaryconveyances(head, basin.region());
    EXPECT_EQ(head.boundaryconveyances(1), 1e-6);
    EXPECT_EQ(head.boundaryconveyances(2), 0);
  }
}

TEST(SubbasinBcStep, BringsInTheWholeFlowThoughAFaceIsListedTwice)
{
  const Basin basin(onecell, {10});
  basin.flow("Head", {0, 0, 1}, 0.001);
  basin.start();
  basin.setflow("Head", 1);
  // The flow rises from 0 to 1 over ten steps, each with the value at its end: 0.1 to 1.0, on
  // average 0.55, or 330 in 600 seconds. Listing face 0 twice must not change that.
  basin.solve(0, 600);
  EXPECT_NEAR(basin.stored(), 330, 1e-6);
  EXPECT_NEAR(basin.outflow("Head"), -0.55, 1e-9);
}

TEST(SubbasinBcStep, LetsOutWhatARatingCurveSays)
{
  const Basin basin(onecell, {10});
  // The curve gives 0.1 per foot above 10, so an inflow of 0.5 settles at 15. The time constant is
  // 100 / 0.1 = 1000 seconds, which five periods of 4000 exceed twentyfold.
  basin.ratingcurve("Weir", {1}, {10, 20}, {0, 1});
  basin.start();
  for (int period = 0; period < 5; ++period) basin.solve(period, 4000, {0.5});
  EXPECT_NEAR(basin.outflow("Weir"), 0.5, 1e-6);
  EXPECT_NEAR(basin.waterlevel("Weir"), 15, 1e-5);

  const bctype& weir = basin.boundary("Weir"); // 10 ft wide
  solverregiontype& region = basin.region();
  EXPECT_NEAR(computeboundarytotalflow(weir, region), 0.5, 1e-6);
  EXPECT_NEAR(computeboundarytotalarea(weir, region), 50, 1e-4);
  EXPECT_NEAR(computeboundaryaveragevelocity(weir, region), 0.01, 1e-6);
  EXPECT_NEAR(computeboundaryhydraulicdepth(weir, region), 5, 1e-5);
  EXPECT_NEAR(computeboundaryaveragestage(weir, region), 15, 1e-5);
}

TEST(SubbasinBcStep, MovesValuesEvenlyOverThePeriod)
{
  const Basin basin(onecell, {0});
  basin.flow("Head", {0}, 0.01);
  basin.stage("Lake", {1}, 0.01);
  bctype &head = basin.boundary("Head"), &lake = basin.boundary("Lake");
  const auto nextperiod = [&](double begin, double end, double flow, double stage) {
    basin.setflow("Head", flow);
    basin.setstage("Lake", stage);
    // The values just set become the end of this period, and the end of the period before becomes
    // its begin.
    resetsubbasinbc(basin.set(), begin, end);
  };
  const auto expectat = [&](double hour, double flow, double stage) {
    head.time = lake.time = hour;
    EXPECT_DOUBLE_EQ(computeflowbcflow(head), flow) << hour;
    EXPECT_DOUBLE_EQ(computestagebcstage(lake), stage) << hour;
  };
  // Before the first period the host's values hold.
  basin.setflow("Head", 3);
  basin.setstage("Lake", 12);
  expectat(0, 3, 12);
  nextperiod(0, 24, 3, 12); // a stage has no begin value yet
  expectat(12, 1.5, 12);
  nextperiod(24, 25, 5, 13);
  // Outside the period its nearer end holds. A quarter into it the flow is 3 + 0.25 * 2 = 3.5.
  expectat(23, 3, 12);
  expectat(24.25, 3.5, 12.25);
  expectat(26, 5, 13);
  resetsubbasinbc(basin.set(), 25, 26); // without new values
  expectat(25.5, 5, 13);
}

// It begins at any hour, with the stage of the last warm-up, which was no lower than the bottom.
TEST(SubbasinBcStep, TheFirstPeriodGoesOnFromTheWarmUp)
{
  const Basin basin(onecell, {0});
  basin.stage("Lake", {1}, 0.01);
  bctype& lake = basin.boundary("Lake");
  // Each case is halfway to 4: from 2, the last of two warm-ups, it is 3; from -8, raised to the
  // bottom at 0, it is 2. Without a warm-up stage, 4 holds throughout.
  const struct {
    std::vector<double> warmups;
    double halfway;
  } cases[] = {{{6, 2}, 3}, {{-8}, 2}, {{}, 4}};
  for (const auto& [warmups, halfway] : cases) {
    basin.start();
    for (const double stage : warmups) {
      basin.setstage("Lake", stage);
      basin.warmup(10, 0.5);
    }
    basin.warmup(0, 0.5);
    basin.setstage("Lake", 4);
    resetsubbasinbc(basin.set(), 5, 6);
    lake.time = 5.5;
    EXPECT_DOUBLE_EQ(computestagebcstage(lake), halfway);
  }
}

TEST(SubbasinBcStep, TakesNoMoreThanACellHolds)
{
  const Basin basin(onecell, {10});
  basin.control(-1, 10);
  basin.start();
  basin.solve(0, 10, {0.5});
  EXPECT_NEAR(basin.stored(), 5, 1e-9);
  // This asks for 20 cubic feet in ten seconds where 5 are left, so the outflow is cut to 5 / 10 =
  // 0.5.
  basin.solve(10.0 / 3600, 10, {-2});
  const Array1<double>& outflow = basin.region().setup.cellintbdryflow;
  EXPECT_NEAR(outflow(1), 0.5, 1e-9);
  setupsubbasinbcflowinternal(basin.region(), Array1<double>{-2}, 1);
  EXPECT_NEAR(outflow(1), 0, 1e-9);
  EXPECT_NEAR(basin.stored(), 0, 1e-9);
}

// An idle period is skipped, but not the one in which the first water comes.
TEST(SubbasinBcStep, SkipsOnlyPeriodsWithoutWater)
{
  const Basin basin(onecell, {10});
  basin.flow("Head", {0}, 0.01);
  basin.stage("Lake", {1}, 0.01);
  basin.start();
  const int start = basin.steps();
  basin.solve(0, 600, {-1});
  EXPECT_EQ(basin.steps(), start);
  EXPECT_EQ(basin.outflow("Head"), 0);

  basin.setflow("Head", 0.1);
  basin.solve(600.0 / 3600, 600);
  EXPECT_EQ(basin.steps(), start + 10);
  EXPECT_NEAR(basin.outflow("Head"), -0.055, 1e-9); // each step takes the value at its end
  basin.solve(1200.0 / 3600, 600);                  // the value stays
  EXPECT_NEAR(basin.outflow("Head"), -0.1, 1e-9);
}

TEST(SubbasinBcStep, LetsALakeInDuringTheFirstPeriod)
{
  const Basin basin(onecell, {10});
  basin.stage("Lake", {1}, 0.01);
  basin.start();
  basin.setstage("Lake", 12);
  basin.solve(0, 3600);
  EXPECT_NEAR(basin.levels()[0], 12, 1e-4);
  EXPECT_NEAR(-basin.outflow("Lake") * 3600, 200, 0.01);

  // The pond is dug out, and the lake falls.
  basin.settables(tables::flat(onecell, {0}));
  basin.start();
  // This stage lies below the old bottom at 10, so it can hold only if the boundary's bottom
  // follows the new tables.
  basin.setstage("Lake", 5);
  basin.solve(0, 3600);
  EXPECT_NEAR(basin.levels()[0], 5, 1e-4);
}

TEST(SubbasinBcStep, FollowsHydrographs)
{
  const Basin basin(onecell, {10});
  const int face = 1, count = 4; // these faces count from 1
  // The lake stays below the bed at 10 and brings nothing. The first water comes after 2.25 hours,
  // so the periods from hours 0 and 1 are skipped and the third runs its 60 steps.
  const std::vector<double> hours{0, 2.25, 2.5, 2.75}, flows{0, 0, 0.1, 0}, stages{9, 9, 9, 9}, whole{1};
  const host::field head("Head"), lake("Lake");
  INITSubbasinFlowHydrographBC(basin.name, head, &face, &face, whole.data(), &count, hours.data(),
                               flows.data(), host::width, host::width);
  const int right = 2;
  const double slope = 0.01;
  INITSubbasinStageHydrographBC(basin.name, lake, &face, &right, whole.data(), &count, hours.data(),
                                stages.data(), &slope, host::width, host::width);
  basin.start();
  const int start = basin.steps();
  for (int hour = 0; hour < 3; ++hour) {
    EXPECT_EQ(basin.steps(), start) << hour;
    basin.solve(hour, 3600);
  }
  EXPECT_EQ(basin.steps(), start + 60);
  // The triangle between 2.25 and 2.75 hours holds 0.1 * 1800 / 2 = 90 cubic feet. Its corners
  // fall on whole minutes, so the sum over the steps meets it exactly.
  EXPECT_NEAR(-basin.outflow("Head") * 3600, 0.1 * 900, 1e-6);
}
