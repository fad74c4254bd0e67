// No step loses or makes water, and no bad value changes a run.
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/SubbasinControl.h"
#include "tests/support/Host.h"
#include "tests/support/Logs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numeric>

using namespace surface;

namespace {

// One row of flat squares, n 0.03.
struct Row : host::Subbasin {
  faces west, east;

  // The mesh is built once and handed to the private constructor, which needs it for the base and
  // again to find the outer faces. The arguments of control are the Courant number, the longest
  // step in seconds, the tolerance and the number of iterations.
  Row(double size, const std::vector<double>& beds, double dt)
      : Row(meshes::rectangle(int(beds.size()), 1, size, size), beds)
  {
    threads(1);
    implicitfactor(1);
    control(-1, dt, 1e-4, 20);
  }

  double stored() const
  {
    const std::vector<double> volume = volumes();
    return std::accumulate(volume.begin(), volume.end(), 0.0);
  }

  // Ten steps with an inflow into the first cell. The tolerance is a share of each step's water.
  void expectbalance(double inflow, double dt, double tolerance) const
  {
    for (int step = 0; step < 10; ++step) {
      // Must be read before the solve, as it is the water at the start plus what flows in. The
      // tolerance shrinks with it, so a row that has nearly drained must balance nearly exactly.
      const double water = stored() + inflow * dt;
      solve(step * dt / 3600, dt, {inflow});
      EXPECT_NEAR(stored() + outflow("Out") * dt, water, tolerance * water) << "step " << step + 1;
    }
  }

private:
  Row(const meshes::hostarrays& mesh, const std::vector<double>& beds)
      : Subbasin((host::createbasin({"Row"}), "Row"), mesh, tables::flat(mesh, beds)),
        west(host::outerfaces(mesh, -1, 0)), east(host::outerfaces(mesh, 1, 0))
  {
  }
};

void stagehydrograph(const Row& row, const std::vector<double>& hours, const std::vector<double>& stages)
{
  // Faces count from 1 at this entry point and from 0 in the test helpers. Only the length of
  // hours is passed on, so stages must have as many values; both may be empty.
  const int one = 1, face = row.east[0] + 1, count = int(hours.size());
  const double whole = 1, slope = 0.01;
  INITSubbasinStageHydrographBC(row.name, host::field("Out"), &one, &face, &whole, &count, hours.data(),
                                stages.data(), &slope, host::width, host::width);
}

} // namespace

TEST(EntryPointsBalance, ARatingCurveThatCouldEmptyItsCell)
{
  const Row row(10, {3, 1}, 60);
  // With 1 ft of water on the last cell, whose bed is at 1, the curve asks for 10 ft3/s. That is
  // 600 ft3 in a step of 60 s, while the cell of 10 by 10 ft holds 100.
  row.ratingcurve("Out", row.east, {1, 2, 11}, {0, 10, 300});
  row.start();
  row.expectbalance(1, 60, 1e-9);
}

// It goes back to its best solution, but not to one before an outlet or an edge took another flow.
TEST(EntryPointsBalance, AStepThatDoesNotConverge)
{
  const Row row(10, {1, 1, 0.5, 0}, 1800);
  row.control(-1, 1800, 1e-4, 5);
  row.flow("Out", row.east, 0.01);
  row.start();
  for (int step = 0; step < 2; ++step) {
    row.setflow("Out", -0.04);
    const double water = row.stored() + 0.04 * 1800;
    row.solve(step * 0.5, 1800, {0.01, 0.01, 0.01, 0.01});
    EXPECT_NEAR(row.stored() + row.outflow("Out") * 1800, water, 1e-3) << "step " << step + 1;
  }
}

TEST(EntryPointsBalance, CellsThatRunDry)
{
  const Row row(20, {3, 1, 0.2}, 300);
  row.stage("Out", row.east, 0.01);
  row.start();
  row.setstage("Out", 2);
  row.expectbalance(2, 300, 1e-5);
}

// The cell narrows above 1 ft, so its table is the difference of two that widen.
TEST(EntryPointsBalance, SplitTablesCountAsAWhole)
{
  const Row row(10, {0}, 60);
  tables::hostarrays narrowing = tables::flat(meshes::rectangle(1, 1, 10, 10), {0});
  // 100 ft2 wide up to 1 ft and 20 ft2 above it. The 150 ft3 of the first solve therefore stand at
  // 1 + 50 / 20 = 3.5 ft, well inside the narrow part.
  narrowing.setcells({0}, {{0, 0}, {1, 100}, {11, 300}});
  row.settables(narrowing);
  row.start();
  row.solve(0, 60, {2.5});
  EXPECT_NEAR(row.stored(), 150, 1e-2);
  // This asks for 60000 ft3 where 150 are left, so the loss reported is 150 / 60 = 2.5 ft3/s, as a
  // positive rate.
  row.solve(1, 60, {-1000});
  EXPECT_NEAR(mod_q2d::getsolverregion("Row")->setup.cellintbdryflow(1), 2.5, 1e-3)
      << "a loss takes what there is";
}

// Cells under lids fill up, and drain once the inflow ends.
TEST(EntryPointsBalance, CellsThatNarrowUpwardsKeepTheirWater)
{
  for (const std::vector<double>& beds : {std::vector<double>{0}, {0.5, 0}, {0, 0.6, 0.2}})
    for (const double dt : {5.0, 60.0}) {
      SCOPED_TRACE(testing::Message() << beds.size() << " cells, dt " << dt);
      const Row row(10, beds, dt);
      tables::hostarrays lids = tables::flat(meshes::rectangle(int(beds.size()), 1, 10, 10), beds);
      // The plan area drops from 100 to 90 / 9 = 10 ft2 at 1 ft above the bed. An inflow of 60
      // ft3/s brings 300 ft3 in a step of 5 s, more than the 190 that a cell's table goes up to.
      lids.setcells(beds, {{0, 0}, {1, 100}, {10, 190}});
      row.settables(lids);
      row.normaldepth("Out", row.east, 0.001);
      row.start();
      row.expectbalance(60, dt, 1e-4);
      row.expectbalance(0, dt, 1e-4);
    }
}

// Rounded volumes leave cells that are never empty, hardly take up water over some height, or narrow a bit.
TEST(EntryPointsBalance, CellsWithRoundedVolumesKeepTheirWater)
{
  // Each row is a height and a volume. The first case starts at 5 ft3, yet 1.2 ft3 are expected in
  // the end, so the volume of the lowest row must not count as water. In the fourth, a cell gets
  // 60 ft3 and has to rise past the stretch from 0.1 to 0.2 ft that takes up none.
  const struct {
    double flow;
    std::vector<tables::cellrow> rows;
  } cases[] = {{0.001, {{0, 5}, {10, 1005}}},
               {0.001, {{0, 0}, {0, 5}, {10, 1005}}},
               {0.001, {{0, 0}, {0.1, 0}, {10, 990}}},
               {0.1, {{0, 0}, {0.1, 10}, {0.2, 10}, {10, 990}}},
               {1, {{0, 0}, {2, 1e-5}, {12, 1000}}},
               {0.001, {{0, 0}, {0.001, 1e-7}, {10, 1000}}},
               {0.001, {{0, 0}, {0.001, 1e-7}, {5, 500}, {10, 1000}}},
               {0.01, {{0, 0}, {0.1, 1e-4}, {5, 510}, {10, 1005}}},
               {0.001, {{0, 0}, {0.001, 4e-4}, {0.02, 1.8}, {0.06, 5.5}}}};
  for (const auto& item : cases) {
    const Row row(10, {0, 0}, 10);
    tables::hostarrays rounded = tables::flat(meshes::rectangle(2, 1, 10, 10), {0, 0});
    rounded.setcells({0, 0}, item.rows);
    row.settables(rounded);
    row.start();
    row.solve(0, 600, {item.flow, item.flow});
    EXPECT_NEAR(row.stored(), 1200 * item.flow, 1e-3 * item.flow) << "case " << &item - cases;
  }
}

// The first square holds next to nothing up to 1 ft, the second one a little more than its plan area tells.
TEST(EntryPointsBalance, WaterFromASlotSpreadsOverAFlatSquare)
{
  const Row row(50, {0, 0}, 30);
  tables::hostarrays rows = tables::flat(meshes::rectangle(2, 1, 50, 50), {0, 0});
  rows.setcells({}, {});
  rows.cellvolelevinfo = {0, 2, 2, 2};
  rows.cellvolelevinfo.resize(2 * row.numcells);
  // Heights and volumes in turn. The slot takes 0.04 ft3, which the inflow brings in 4 s, so
  // nearly all of the 36 ft3 must go on to the second cell. That one has 902 / 0.36 = 2505.6 ft2
  // against a plan area of 2500.
  rows.cellvolelevval = {0, 0, 1, 0.04, 0, 0, 0.36, 902};
  row.settables(rows);
  row.start();
  row.solve(0, 3600, {0.01});
  EXPECT_NEAR(row.stored(), 36, 0.01);
}

TEST(EntryPointsBalance, AWarmUpLeavesTheVelocitiesOfItsRiver)
{
  const Row row(100, {0.2, 0.1, 0}, 60);
  const int one = 1, face = row.west[0] + 1, count = 2;
  const double whole = 1, hours[] = {0, 1}, flows[] = {500, 500};
  INITSubbasinFlowHydrographBC(row.name, host::field("In"), &one, &face, &whole, &count, hours, flows,
                               host::width, host::width);
  row.normaldepth("Out", row.east, 0.001);
  row.start();
  row.warmup(120, 0.1);
  // By hand, 5 ft2/s on a slope of 0.001 with n 0.03 run 2.007 ft deep, which makes 5 / 2.007 =
  // 2.49 ft/s.
  EXPECT_NEAR(row.facevelocities()[row.east[0]], 2.49, 0.01);
}

// Water that falls from a terrace beside it doesn't slow a river down: it stands as deep as with the same
// water from elsewhere. Nor do ponds on the terrace, or faces that start below it.
TEST(EntryPointsBalance, ARiverKeepsItsDepthBesideAWetBank)
{
  constexpr int columns = 10;
  const meshes::hostarrays mesh = meshes::rectangle(columns, 2, 100, 100);
  const struct {
    double height, pond;
  } cases[] = {{5, 0}, {20, 0}, {5, 2}, {5, -2}};
  for (const auto& [height, pond] : cases) {
    std::vector<double> beds;
    for (const double foot : {0.0, height})
      for (int i = 0; i < columns; ++i) beds.push_back(foot - 0.1 * i);
    tables::hostarrays rows = tables::flat(mesh, beds);
    // Moves the lowest height of a terrace cell but not its faces: a pond of 2 puts the bottom 2
    // ft deeper, one of -2 puts it 2 ft higher. The index relies on two rows, so four numbers, for
    // each cell.
    for (int i = columns; i < 2 * columns; ++i) rows.cellvolelevval[4 * i] -= pond;
    host::createbasin({"River"});
    const host::Subbasin river("River", mesh, rows);
    river.control(-1, 30);
    river.normaldepth("Out", {host::outerfaces(mesh, 1, 0)[0]}, 0.001);
    // Both runs get 210 ft3/s: 200 at the head and 1 in each of ten cells, in the river or on the
    // terrace. The start inside keeps the second run free of the water the first one left.
    const auto depthwith = [&](int firstwetcell) {
      std::vector<double> inflow(2 * columns, 0);
      inflow[0] = 200;
      for (int i = 0; i < columns; ++i) inflow[firstwetcell + i] += 1;
      river.start();
      river.solve(0, 2 * 86400, inflow);
      return river.levels()[5] - beds[5];
    };
    const double depth = depthwith(0);
    EXPECT_NEAR(depthwith(columns), depth, 0.02 * depth) << height << ", " << pond;
  }
}

TEST(EntryPointsBalance, AStageHydrographWithoutPointsLetsNothingIn)
{
  const Row row(100, {-50, -50}, 60);
  // With beds at -50, a stage of 0 assumed for want of points would put 50 ft of water on the row.
  // Only the 0.001 * 3600 = 3.6 ft3 of inflow may be there.
  stagehydrograph(row, {}, {});
  row.start();
  row.solve(0, 3600, {0.001});
  EXPECT_NEAR(row.stored(), 3.6, 1e-6);
}

TEST(EntryPointsBalance, ValuesThatAreNotFiniteAreRefused)
{
  // The value comes between two hours of flow, so a refused one must leave the flow of 1 and the
  // stage of 0.2 in force for the second hour.
  const auto run = [](const std::function<void(const Row&)>& spoil) {
    const Row row(100, {0, 0}, 60);
    row.flow("In", row.west, 0.01);
    row.stage("Out", row.east, 0.01);
    row.start();
    row.setflow("In", 1);
    row.setstage("Out", 0.2);
    row.solve(0, 3600);
    const std::vector<std::string> errors = logs::complaintsof([&] { spoil(row); });
    row.solve(1, 3600);
    return std::pair(errors, std::vector{row.stored(), row.outflow("In"), row.outflow("Out")});
  };
  const std::vector<double> undisturbed = run([](const Row&) {}).second;
  for (const double bad : {std::nan(""), HUGE_VAL, -HUGE_VAL}) {
    const std::function<void(const Row&)> spoilers[] = {
        [&](const Row& row) { row.setflow("In", bad); },
        [&](const Row& row) { row.setstage("Out", bad); },
        [&](const Row& row) { row.flow("In", row.east, bad); },
        [&](const Row& row) { row.stage("Out", row.west, bad); },
        [&](const Row& row) { row.normaldepth("Out", row.east, bad); },
        [&](const Row& row) {
          row.ratingcurve("Out", row.east, {0, 1}, {bad, bad});
        },
        [&](const Row& row) { row.ratingcurve("Out", row.east, {bad}, {1}); },
        [&](const Row& row) {
          stagehydrograph(row, {0, 1}, {0, bad});
        }};
    for (const auto& spoil : spoilers) {
      SCOPED_TRACE(testing::Message() << bad << " in case " << &spoil - spoilers);
      const auto [errors, results] = run(spoil);
      ASSERT_EQ(errors.size(), 1u);
      EXPECT_TRUE(errors[0].starts_with(" ERROR: Boundary In of subbasin Row") ||
                  errors[0].starts_with(" ERROR: Boundary Out of subbasin Row"));
      EXPECT_EQ(results, undisturbed);
    }
  }
}

TEST(EntryPointsBalance, RunParametersThatAreNoNumbersStay)
{
  const Row row(100, {0, 0}, 60);
  EXPECT_EQ(logs::complaintsof([&] { row.control(NAN, NAN, NAN, 30); }).size(), 1u);
  EXPECT_EQ(logs::complaintsof([&] { row.implicitfactor(NAN); }).size(), 1u);
  const subbasincontroltype& run = *subbasincontrolmodule::getsubbasincontrol("Row");
  // Apart from the 30 iterations, which were valid and count, these are the values from the
  // constructor of Row; its one tolerance went into both fields.
  EXPECT_EQ((std::vector{run.courantmax, run.timestepmaxsec, run.tolerance, run.toleranceinner, run.theta}),
            (std::vector{-1.0, 60.0, 1e-4, 1e-4, 1.0}));
  EXPECT_EQ(run.maxiterations, 30);
}
