// Thin water under both forms of the shallow-water equations: rain on slopes, and on the banks of a river.
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

using namespace flows;

namespace {

constexpr double rain = 1.0 / 12 / 3600; // an inch an hour, ft/s

// Rain is a depth per second, so times a cell's area it becomes an inflow: 0.23 ft3/s for a cell
// of 100 by 100 ft.
void rainon(solverregiontype& of)
{
  for (int j = 1; j <= of.geom2d.gridgeom.mi; ++j)
    regions::inflow(of, j, rain * of.geom2d.gridgeom.cellbatha(j));
}

} // namespace

// The time after which half as much leaves as falls is that of the kinematic wave.
TEST(ShallowWaterFilms, RainLeavesAPlaneInTime)
{
  constexpr double length = 1000, manning = 0.05;
  const struct {
    double slope, side, dt;
  } cases[] = {{0.02, 100, 30}, {0.02, 20, 5}, {0.1, 100, 30}};
  for (const int set : bothsets)
    for (const auto& [slope, side, dt] : cases) {
      SCOPED_TRACE(testing::Message() << set << ", slope " << slope << ", cells of " << side << " ft");
      const region plane = make(set, {.mesh = meshes::rectangle(int(length / side), 1, side, side),
                                      .bed = [=](double x, double) { return slope * (length - x); },
                                      .manning = manning,
                                      .tolerance = 0.01});
      normaldepth(*plane, edge(*plane, length), slope);
      rainon(*plane);
      // Until the wave from the top arrives, the depth at the foot is rain * t. Manning's flow at
      // that depth, set equal to 0.5 * rain * length and solved for t, gives the power 0.6. A
      // slope of 0.02 needs about 1257 s, so 42 steps of 30 s.
      const double half =
          std::pow(0.5 * length * manning / (1.486 * std::sqrt(slope) * std::pow(rain, 2.0 / 3)), 0.6);
      ledger account{*plane};
      account.step(dt, int(half / dt + 0.5));
      Array1<double> left(plane->geom2d.gridgeom.m);
      solverregion2d::postprocessregionbcvol(*plane, left);
      double share = 0;
      // The volumes are those of the last step, so they are set against the rain of one step, 69.4
      // ft3 in the first case.
      for (const double volume : left) share += volume / (rain * length * side * dt);
      EXPECT_NEAR(share, 0.5, 0.04);
      EXPECT_LT(account.missing(), 1e-4 * account.inflow);
      // By Manning the foot of the plane runs at about 0.4 ft/s on the gentler slope and 0.64 on
      // the steeper, so a limit of 1 leaves room only for the true flow.
      EXPECT_LT(fastest(*plane), 1);
    }
}

TEST(ShallowWaterFilms, ANewStartForgetsTheLastRun)
{
  const field bed = [](double x, double) { return 0.02 * (1000 - x); };
  for (const int set : bothsets) {
    const region plane = make(set, {.mesh = meshes::triangles(10, 2, 100, 100), .bed = bed});
    Array1<double> film = plane->geom2d.bathygeom.cellz;
    for (double& level : film) level += 0.02;
    const auto run = [&] {
      plane->setup.faceinivel.fill(0);
      regions::start(*plane, film);
      regions::step(*plane, 5, 10);
      // The lambda returns a copy of the levels, so the second run can't overwrite the first.
      return plane->solver.cellh;
    };
    const Array1<double> first = run(), second = run();
    // Equal to the last bit: a tolerance would hide a small remnant of the first run.
    EXPECT_TRUE(std::ranges::equal(first, second)) << set;
  }
}

// Between the edges of the mesh, the rows of a river speed up and slow down together. So they do between
// banks within it, dry or in the rain.
TEST(ShallowWaterFilms, ARiverRunsEvenlyBetweenItsBanks)
{
  constexpr int length = 32, banks = 2, rows = 4;
  constexpr double low = 10 * banks, high = low + 10 * rows;
  // The banks stand 8 ft above the channel and the first level only 3 ft above its mean bed, so
  // they begin dry. The sine, 200 ft long, makes the river speed up and slow down.
  const auto bed = [](double x, double y) {
    return 0.001 * (800 - x) + 0.5 * std::sin(0.0314 * x) + (y > low && y < high ? 0 : 8);
  };
  for (const int set : bothsets)
    for (const bool israining : {false, true}) {
      const region river = make(set, {.mesh = meshes::rectangle(length, rows + 2 * banks, 25, 10),
                                      .bed = bed,
                                      .level = [](double x, double) { return 0.001 * (800 - x) + 3; },
                                      .tolerance = 1e-4});
      letin(*river, edge(*river, 0, low, high), 60);
      normaldepth(*river, edge(*river, 800, low, high), 0.001);
      if (israining) rainon(*river);
      regions::step(*river, 10, 180);
      for (int i = 1; i < length; ++i) {
        const auto speed = [&](int row) {
          // Cells are numbered along x, row by row: row 0, beside the bank, starts after cell 64
          // and row 1 after cell 96.
          const int j = length * (banks + row) + i;
          return std::abs(
              river->solver.facevel(gridgeometry::getfacenexttocells(river->geom2d.gridgeom, j, j + 1)));
        };
        EXPECT_NEAR(speed(0) / speed(1), 1, 0.01) << set << ", rain " << israining << ", cell " << i;
      }
    }
}
