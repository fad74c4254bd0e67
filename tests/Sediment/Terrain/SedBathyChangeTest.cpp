/*
 * Follows changes of the bed into the tables of cells and faces that the flow solver uses, and
 * checks that the water stays in balance. A bed step runs beginstep, then a change, made by
 * deposit or written into the sub-region changes, and then movebed. Some tests call single stages
 * instead, such as levelling, interpolation to faces or push, to see one rule alone. The avalanche
 * tests let steep dry banks slide and compare the changes with the angle of repose, rock and
 * pass-through cells.
 */
#include "Sediment/src/Terrain/SedBathySetters.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "tests/Sediment/Terrain/Terrains.h"
#include "tests/support/Stops.h"

#include <random>

using namespace terrains;
using namespace sedbathymodule;

namespace {

void opennormaldepth(solverregiontype& flow, double x, double y, double slope)
{
  hydraulicsetup::sethydraulicsextbdryfgrad(flow.setup, Array1<int>{regions::edgecell(flow, x, y)});
  // The slope is given as a positive fall and stored as a negative gradient.
  flow.setup.cellextbdryfgradval.fill(-slope);
}

double storage(solverregiontype& flow)
{
  // The state must be brought up to date first, since the sum reads volumes from it. Boundary
  // cells are left out.
  solverengine::updatesolvercellstate(flow.solver);
  const bathstatetype& state = flow.solver.cellbathstate;
  double volume = 0;
  for (int j = 1; j <= flow.geom2d.gridgeom.mi; ++j)
    volume += state.cellvolstate(j) - (state.cellvolnstate.empty() ? 0 : state.cellvolnstate(j));
  return volume;
}

double outflow(const solverregiontype& flow)
{
  Array1<double> flows(flow.geom2d.gridgeom.m);
  // Positive for water that leaves. The prescribed inflow is not part of it, and the balance below
  // subtracts that by itself.
  solverengine::postprocessbcflow(flow.solver, flow.control, flow.setup, flows);
  return std::accumulate(flows.begin(), flows.end(), 0.0);
}

// Squares of 20 ft, high above the datum, that fall to the right. If split, their areas fall between two
// rows.
std::unique_ptr<solverregiontype> hillside(bool split, double theta)
{
  const meshes::hostarrays mesh = meshes::rectangle(12, 6, 20, 20);
  const gridgeomtype gridgeom = meshes::build(mesh);
  // Twelve cells make a row, so the bed falls by 0.05 ft over each 20 ft, the same 0.0025 that the
  // open boundary is given. The sine adds small bumps, so neighbours differ.
  const auto bed = [](int j) { return 5000 - 0.05 * ((j - 1) % 12) + 0.02 * std::sin(j); };
  // The volumes set the area between rows. Unsplit it grows: 20 / 0.1 = 200, 50 / 0.2 = 250, then
  // 100 / 0.3 = 333. Split it drops from 200 to 30 / 0.2 = 150 before it reaches the full 400.
  const auto cell = [&](int j) {
    return cellrows{
        {bed(j), 0}, {bed(j) + 0.1, 20}, {bed(j) + 0.3, split ? 50.0 : 70.0}, {bed(j) + 0.6, 170}};
  };
  const auto face = [&](int k) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    // A face starts at the higher of its two beds. On the edge the right cell is no internal one,
    // so the left cell stands in for it.
    const double z = std::max(bed(left), bed(right <= gridgeom.mi ? right : left));
    return facerows{
        {z, 0, 0, 0.03}, {z + 0.1, 0.5, 5, 0.03}, {z + 0.3, 2.5, 10, 0.03}, {z + 0.6, 7, 15, 0.03}};
  };
  auto flow = flowover(mesh, cell, face, split, theta);
  opennormaldepth(*flow, 240, 50, 0.0025);
  regions::inflow(*flow, 25, 20);
  return flow;
}

// Holds the tables to what a moved bed has to keep: rows of a cell never descend, their mean
// weighted by area over the 400 square feet equals the height of the sub-region, no face lies
// below either of its cells, and face areas never shrink with height.
void expectsoundtables(const sediment::basin& basin)
{
  const bathymetry& tables = basin.flow->geom2d.bathygeom;
  for (int j = 1; j <= basin.bathy.numcellsint; ++j) {
    const bathymetrycell& table = tables.bathcells(j);
    double mean = 0;
    foreachrow(table, [&](int p, double, double weight) {
      EXPECT_GE(table.cellh(p), table.cellh(std::max(p - 1, 1)));
      mean += weight * (table.cellh(p) - basin.bathy.subcellzb(j)) / 400;
    });
    EXPECT_NEAR(mean, 0, 1e-9);
  }
  for (int k = 1; k <= basin.bathy.numfaces; ++k) {
    EXPECT_GE(tables.facez(k),
              std::max(tables.cellz(tables.facelcell(k)), tables.cellz(tables.facercell(k))));
    for (int p = 2; p <= 4; ++p)
      EXPECT_GE(tables.bathfaces(k).facearea(p), tables.bathfaces(k).facearea(p - 1));
  }
}

// Dry squares of 10 ft.
std::unique_ptr<sediment::basin> banks(int nx, int ny, const std::vector<double>& beds)
{
  auto basin = sediment::build(regions::flat(meshes::rectangle(nx, ny, 10, 10), beds));
  beginstep(*basin);
  return basin;
}

void slide(sediment::basin& basin, int sweeps, double relaxation)
{
  computesedbathyavalanche(basin.bathy, basin.conv, basin.flow->geom2d.gridgeom, sweeps,
                           basin.control.sloperepose, relaxation);
}

} // namespace

TEST(SedBathyChange, WetAndDryPartsMakeUpTheWhole)
{
  Array1<double> mass(2), rise(2);
  double total, wet, dry;
  using values = Array1<double>;
  computesedbathybedchangetot(mass, rise, total, wet, dry, 10, values{2, 4}, 0.25, values{0.1, 0.2},
                              values{0.02, 0.04}, values{0.5, 0}, values{0, -0.1});
  // The total weighs the wet and dry parts by 0.25 and 0.75: 0.25 * 5.6 + 0.75 * -0.2 = 1.25.
  expectvalues(mass.view(), {4, -3});
  expectvalues(values{total, dry, wet}.view(), {1.25, -0.2, 5.6});
}

// The tables are worked out by hand.
TEST(SedBathyChange, ATableFollowsItsSubregion)
{
  // The pass-through case shows the table as it was, with areas of 2, 4 and 8 between the rows.
  // Volumes are rebuilt from these areas and the new heights: the first case gives 2 * 1 = 2, plus
  // 4 * 0.8 = 5.2, plus 8 * 1 = 13.2. In the second, two rows meet at one height and hold no
  // volume between them, and the bed at 1.8 lifts the water level from 1.5.
  const struct {
    double change;
    bool passes;
    std::vector<double> elevations, volumes;
    double level;
  } cases[] = {{0.12, false, {0.24, 1.24, 2.04, 3.04}, {0, 2, 5.2, 13.2}, 1.5},
               {0.9, false, {1.8, 2.466667, 2.466667, 3.3}, {0, 1.333333, 1.333333, 8}, 1.8},
               {0.9, true, {0, 1, 2, 3}, {0, 2, 6, 14}, 1.5}};
  for (const auto& [change, passes, elevations, volumes, level] : cases) {
    const auto basin = row({stepped});
    solverenginetype& flow = basin->flow->solver;
    flow.cellh(1) = 1.5;
    flow.cellareawet(1) = 6;
    setsedbathypassthroughcells(basin->bathy, passes, upto(1));
    beginstep(*basin);
    deposit(*basin, 1, 1, change);
    movebed(*basin);
    expectvalues(basin->flow->geom2d.bathygeom.bathcells(1).cellh(), elevations);
    expectvalues(basin->flow->geom2d.bathygeom.bathcells(1).cellvol(), volumes);
    EXPECT_NEAR(flow.cellh(1), level, 1e-12);
  }
}

TEST(SedBathyChange, LevellingKeepsTheVolumeAndTheClassesShares)
{
  const auto pair = row({{{0, 0}, {1, 2.5}}}, {.subregions = 2});
  // With the changes added, the heights are 2 and 1, the wrong way round. They are levelled to
  // 1.25, as the first part has a quarter of the weight: 0.25 * 2 + 0.75 * 1. The changes then
  // become 1.25 - 1.5 = -0.25 and 1.25 - 0.8 = 0.45.
  pair->setup.subcellzbini = {1.5, 0.8};
  pair->bathy.subcelldeltazb = {0.5, 0.2};
  pair->bathy.subcelldeltazbk(1, 1) = 0.5;
  udpatesedbathysubcellbedelevation(pair->bathy, pair->setup, upto(1));
  expectvalues(pair->bathy.subcellzb.view(), {1.25, 1.25});
  expectvalues(pair->bathy.subcelldeltazb.view(), {-0.25, 0.45});
  EXPECT_EQ(pair->bathy.subcelldeltazbk(1, 1), 0.5);

  // Pooling has to work backwards: 6 and 1 merge to 3.5, which is now below 5, so all three merge
  // to 12 / 3 = 4.
  Array1<double> three = {5, 6, 1};
  poolascending(
      three.view(), [](int) { return 1.0; }, [](int, double) {});
  expectvalues(three.view(), {4, 4, 4});

  // A height that is not a number has to stop the run.
  pair->bathy.subcelldeltazb(2) = NAN;
  stops::expectstop([&] { udpatesedbathysubcellbedelevation(pair->bathy, pair->setup, upto(1)); }, "nstable");
}

// By hand: a row's part of the perimeter keeps its ratio to the length of the slope below it.
TEST(SedBathyChange, AFaceIsRebuiltFromItsSubsegments)
{
  // Areas keep the widths of 2 and 4 between rows: in the second case 2 * 0.8 = 1.6, and 4 * 1.5
  // more make 7.6. In the third, the lowest row rises past the next one, which is lifted to 1.2
  // and leaves no area between them.
  const struct {
    std::vector<double> moved, elevations, areas, radii;
  } cases[] = {{{0, 1, 2}, {0, 1, 2}, {0, 2, 6}, {0, 0.5, 1}},
               {{0.2, 1, 2.5}, {0.2, 1, 2.5}, {0, 1.6, 7.6}, {0, 0.415227, 1.186977}},
               {{1.2, 1, 2}, {1.2, 1.2, 2}, {0, 0, 3.2}, {0, 0, 0.593826}}};
  for (const auto& [moved, elevations, areas, radii] : cases) {
    const auto basin = row({stepped, stepped}, {.subregions = 4});
    beginstep(*basin);
    // Each sub-region has the height of a sub-segment, and the face takes the mean of its two cells.
    for (int i = 1; i <= 3; ++i) basin->bathy.cells(1).subcelldeltazb(i) = 2 * (moved[i - 1] - (i - 1));
    updatesedbathyfacesinterp(basin->bathy, upto(basin->bathy.numfaces));
    // The empty list leaves the cells out, so only the faces are written to the flow tables.
    push(*basin, {}, upto(basin->bathy.numfaces));
    const bathymetry& tables = basin->flow->geom2d.bathygeom;
    expectvalues(basin->bathy.faces(2).subfacezb, elevations);
    expectvalues(tables.bathfaces(2).facearea(), areas);
    expectvalues(tables.bathfaces(2).facehydrad(), radii);
    expectvalues(tables.bathfaces(4).faceh(), {0, 1, 2}); // an outlet is a sill
  }
}

TEST(SedBathyChange, AFaceStopsAtItsRockAndRidesOnItsCells)
{
  const auto basin = row({stepped, stepped});
  const bathymetry& tables = basin->flow->geom2d.bathygeom;
  const auto move = [&](double first, double second) {
    beginstep(*basin);
    basin->bathy.subcelldeltazb = {first, second};
    movebed(*basin);
  };
  setsedbathyfacehardbottomdepth(basin->bathy, 2, 0.1);
  // The mean of the two changes is -0.3, but the rock lies 0.1 ft down, so each row sinks by 0.1
  // and no more.
  move(-0.2, -0.4);
  expectvalues(tables.bathfaces(2).faceh(), {-0.1, 0.9, 1.9});
  EXPECT_NEAR(tables.facedz(2), -0.2, 1e-12);

  const int outlet = 4, behind = tables.facercell(outlet);
  // Changes add up from step to step: the first cell stood at -0.2 and now reaches 1.5. The
  // outlet's rows below that are lifted to it and the one at 2 stays; once the bed sinks again,
  // the outlet returns to its own heights.
  move(1.7, 0);
  expectvalues(tables.bathfaces(outlet).faceh(), {1.5, 1.5, 2});
  move(-1.7, 0);
  expectvalues(tables.bathfaces(outlet).faceh(), {0, 1, 2});
  EXPECT_EQ(basin->flow->solver.cellh(behind), 0);
}

// Ground of 4 ft beside a hole, and on their face a road or none, with rock at some depth.
TEST(SedBathyChange, AMovingBedBuildsNoWallsAndWearsNoBanks)
{
  // In each case off rock, the face ends at the higher of its two cells plus the height of the
  // road. Filling the hole by 4 ft leaves it at 4 or 5, while cutting the ground by 4 ft takes it
  // down to 0 or 1. Following the mean change instead would lift the first face by 2 ft and build
  // a wall. Rock half a foot down stops the road at 5 - 0.5 = 4.5.
  const struct {
    const char* name;
    double road, rock;
    std::vector<Array1<double>> changes;
    double expected;
  } cases[] = {{"the hole fills", 0, 9, {{0, 2}, {0, 2}}, 4},
               {"the ground is cut", 0, 9, {{-2, 0}, {-2, 0}}, 0},
               {"the hole fills behind a road", 1, 9, {{0, 2}, {0, 2}}, 5},
               {"the ground under a road is cut", 1, 9, {{-2, 0}, {-2, 0}}, 1},
               {"the same on rock", 1, 0.5, {{-2, 0}, {-2, 0}}, 4.5},
               {"the ground rises and sinks again", 1, 9, {{1, 0}, {-1, 0}}, 5}};
  const auto level = [](double bed) { return cellrows{{bed, 0}, {bed + 9, 90}}; };
  for (const auto& [name, road, rock, changes, expected] : cases) {
    const auto basin = row({level(4), level(0)}, {}, {{4 + road, 0, 0, 0.03}, {13, 45, 5, 0.03}});
    setsedbathyfacehardbottomdepth(basin->bathy, 2, rock);
    for (const Array1<double>& change : changes) {
      beginstep(*basin);
      basin->bathy.subcelldeltazb = change;
      movebed(*basin);
    }
    EXPECT_NEAR(basin->flow->geom2d.bathygeom.facez(2), expected, 1e-12) << name;
  }
}

TEST(SedBathyChange, ClassesAreMadeToAddUp)
{
  // Parts of one sign are scaled, here by 0.6 / 0.3 = 2. Opposite parts with a sum of 0 cannot be,
  // so the missing 0.05 is spread, 0.025 to each. Without a total change the parts vanish, and
  // parts that are all zero stay so.
  const struct {
    std::vector<double> parts;
    double whole;
    std::vector<double> expected;
  } cases[] = {{{0.2, 0.1}, 0.6, {0.4, 0.2}},
               {{0.1, -0.1}, 0.05, {0.125, -0.075}},
               {{0.1, -0.05}, 0, {0, 0}},
               {{0, 0}, 1, {0, 0}}};
  const auto basin = row({stepped}, {.diameters = {1, 2}});
  const sedbathycelltype cell = basin->bathy.cells(1);
  for (const auto& [parts, whole, expected] : cases) {
    std::ranges::copy(parts, cell.subcelldelzbk.data());
    // The whole is not passed in; the check takes it from the height now and at the start of the
    // step.
    cell.subcellzb(1) = cell.subcellzbstart(1) + whole;
    checksedbathysubcellfracmorphchange(basin->bathy);
    expectvalues(cell.subcelldelzbk.column(1), expected);
  }
}

TEST(SedBathyChange, ASteadyFlowSeesTheNewBed)
{
  std::vector<double> beds;
  for (int j = 0; j < 10; ++j) beds.push_back(-0.1 * j);
  auto flow = regions::flat(meshes::rectangle(10, 1, 100, 10), beds);
  opennormaldepth(*flow, 1000, 5, 0.001);
  regions::inflow(*flow, 1, 10);
  const auto basin = sediment::build(std::move(flow));
  regions::step(*basin->flow, 60, 600);
  const double before = basin->flow->solver.cellh(4);
  EXPECT_NEAR(before, 0.463969, 1e-5); // the normal depth over a bed at -0.3 ft

  beginstep(*basin);
  // Cells 5 and 6 lay at -0.4 and -0.5 and now stand at 0 and -0.1, above the bed of cell 4 at
  // -0.3. The sill must back up the water there, which shows that the solver uses the new tables.
  basin->bathy.subcelldeltazb(5) = basin->bathy.subcelldeltazb(6) = 0.4;
  movebed(*basin);
  regions::step(*basin->flow, 60, 600);
  EXPECT_GT(basin->flow->solver.cellh(4), before + 0.1);
}

TEST(SedBathyChange, WaterIsConservedOverAMovingBed)
{
  const struct {
    bool split;
    double theta;
  } cases[] = {{false, 1}, {false, 0.6}, {true, 1}};
  for (const auto& [split, theta] : cases) {
    const auto basin = sediment::build(hillside(split, theta));
    std::mt19937 random(1);
    std::vector<double> rates(72);
    // Rates run from -0.0016 to 0.0024, so cells both erode and fill, with a slight gain on
    // average. The fixed seed gives the same generator output in each run.
    for (double& rate : rates) rate = -0.0016 + 0.004 * random() / random.max();
    double worst = 0, left = 0;
    for (int step = 1; step <= 300; ++step) {
      const double before = storage(*basin->flow);
      sediment::stepflow(*basin, 5);
      // What the cells gain in 5 seconds has to equal the inflow of 20 less the outflow. The
      // volume before is read anew after each bed move, so each balance covers one flow step.
      worst = std::max(worst, std::abs(storage(*basin->flow) - before + 5 * (outflow(*basin->flow) - 20)));
      left += 5 * outflow(*basin->flow);
      beginstep(*basin);
      for (int j = 1; j <= 72; ++j) deposit(*basin, j, 1, rates[j - 1]);
      movebed(*basin);
    }
    EXPECT_LT(worst, 1e-6) << split << " " << theta;
    // Makes sure that water really reached the outlet, as a balance without outflow would prove
    // little.
    EXPECT_GT(left, 100);
    expectsoundtables(*basin);
  }
}

// The bank comes to rest at 32 degrees.
TEST(SedBathyAvalanche, ADryBankSlidesAndStaysDry)
{
  const auto basin = banks(2, 1, {10, 0});
  slide(*basin, 10, 1);
  // Over 10 ft the slope at rest falls by 10 * tan(32°) = 6.2487 ft. Of the 10 ft, 3.7513 are too
  // much, and between equal cells half of that moves: 1.875653.
  expectvalues(basin->bathy.subcelldeltazb.view(), {-1.875653, 1.875653});
  EXPECT_EQ(basin->conv.iteraval, 2);
  ASSERT_EQ(basin->bathy.nummsg, 5);
  EXPECT_EQ(basin->bathy.statusmsg(3), "                    1           1");
  EXPECT_EQ(basin->bathy.statusmsg(5), "    dzbAval(     1) =  -1.87565");
  push(*basin, upto(2), {});
  // Ten feet less the slide leave 8.124347, and the face comes down with the higher cell.
  EXPECT_NEAR(basin->flow->solver.cellz(1), 8.124347, 1e-6);
  EXPECT_NEAR(basin->flow->geom2d.bathygeom.facez(2), 8.124347, 1e-6);
  EXPECT_EQ(storage(*basin->flow), 0);
}

TEST(SedBathyAvalanche, APeakGivesNoMoreThanCoversItsRock)
{
  const auto basin = banks(3, 3, {0, 0, 0, 0, 20, 0, 0, 0, 0});
  setsedbathycellhardbottomdepth(basin->bathy, 5, 0.1);
  slide(*basin, 10, 1);
  // The 0.1 ft above the rock is shared by the four cells that have a side in common with the
  // peak, 0.025 each. The corner cells touch it at a point only and get nothing.
  expectvalues(basin->bathy.subcelldeltazb.view(), {0, 0.025, 0, 0.025, -0.1, 0.025, 0, 0.025, 0}, 1e-12);
}

TEST(SedBathyAvalanche, APassThroughCellNeitherGivesNorTakes)
{
  const auto basin = banks(3, 1, {40, 20, 0});
  // The outer cells meet only through the middle one, so nothing may move at all although both
  // drops are 20 ft; the tolerance is therefore zero.
  setsedbathypassthroughcells(basin->bathy, 1, Array1<int>{2});
  slide(*basin, 10, 1);
  expectvalues(basin->bathy.subcelldeltazb.view(), {0, 0, 0}, 0);
}

TEST(SedBathyAvalanche, ALongReportEndsWithTheLargestChange)
{
  const auto basin = banks(2, 1, {10, 0});
  slide(*basin, 600, 0.001);
  // With a relaxation this small the bank is not at rest after 600 sweeps, and the counter ends
  // one past the last. The messages stop at 100, and the last place is kept for the largest
  // change.
  EXPECT_EQ(basin->conv.iteraval, 601);
  ASSERT_EQ(basin->bathy.nummsg, 100);
  EXPECT_TRUE(basin->bathy.statusmsg(100).trim().starts_with("    dzbAval("));
}
