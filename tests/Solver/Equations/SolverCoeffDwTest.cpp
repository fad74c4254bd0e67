/*
 * Checks the flows between cells and through boundaries: Manning's friction, outlets, prescribed
 * flows and stages, wind, closed edges and the partial grid. Most tests build a region, set its
 * boundaries, take steps and compare the levels with a hand calculation or the stored volume with
 * what came in and went out. The balances rest on outflow, which covers the last step alone and so
 * has to be added up after each one. Face flows and velocities are postprocessed from the state
 * that the step leaves, before a test reads them.
 */
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

using namespace surface;

namespace {

using region = std::unique_ptr<solverregiontype>;

// What left the region through its boundaries in the last step, ft3.
double outflow(solverregiontype& area)
{
  Array1<double> volumes(area.geom2d.gridgeom.m);
  solverregion2d::postprocessregionbcvol(area, volumes);
  return std::accumulate(volumes.begin(), volumes.end(), 0.0);
}

// Cells of 10 ft in a row along x, dry at first. The bed starts at 100 ft and drops by 10 * slope
// from cell to cell.
region channel(int cells, double slope, double theta = 1)
{
  std::vector<double> beds(cells);
  for (int i = 0; i < cells; ++i) beds[i] = 100 - 10 * slope * i;
  return regions::flat(meshes::rectangle(cells, 1, 10, 10), beds, theta);
}

// The gradient is stored for the outward direction, so a bed that falls to the outside gets a
// minus sign.
void setoutlet(solverregiontype& area, int b, double slope)
{
  hydraulicsetup::sethydraulicsextbdryfgrad(area.setup, Array1<int>{b});
  area.setup.cellextbdryfgradval(1) = -slope;
}

} // namespace

TEST(SolverCoeffDw, ALakeHighAboveTheDatumStaysAtRest)
{
  std::vector<double> beds(36);
  for (int i = 0; i < 36; ++i) beds[i] = 5000 + 7 * std::abs(std::sin(i));
  const region lake = regions::flat(meshes::convex(6, 6), std::vector<double>(100, 5000));
  const region uneven = regions::flat(meshes::rectangle(6, 6, 100, 100), beds);
  for (const region* area : {&lake, &uneven}) {
    // The 1e-12 added below moves cell 1 by one step of a double, about 9e-13 at this height. Such
    // a small slope makes the exchange coefficients huge, as they go with 1 / sqrt(S0), and the
    // disturbance must not grow in 1000 steps.
    regions::start(**area, std::vector<double>((*area)->geom2d.gridgeom.mi, 5010));
    (*area)->solver.cellh(1) += 1e-12;
    regions::step(**area, 60, 1000);
    for (const double level : (*area)->solver.cellh) EXPECT_NEAR(level, 5010, 1e-9);
  }
}

// By hand: Manning's formula for the foot of water that the first step leaves.
TEST(SolverCoeffDw, UniformFlowLeavesAtNormalDepth)
{
  const region area = channel(1, 0);
  setoutlet(*area, regions::edgecell(*area, 10, 5), 1e-4);
  // 100 ft3 on 100 ft2 leave 1 ft. The outlet's conveyance comes from the level at the start of a
  // step, so nothing leaves in the first. In the second it is 49.53 * 1^(2/3) * sqrt(1e-4) * 10
  // ft2 = 4.953 ft3/s, which lowers the level by 0.0495 ft.
  regions::inflow(*area, 1, 100);
  regions::step(*area, 1);
  EXPECT_EQ(outflow(*area), 0) << "the start was dry";
  regions::inflow(*area, 1, 0);
  regions::step(*area, 1);
  EXPECT_NEAR(outflow(*area), 4.953062, 1e-6);
  EXPECT_NEAR(area->solver.cellh(1), 100.950469, 1e-6);
}

// A uniform flow asks for what its conveyance says, and long steps ask for more than a whole channel holds.
TEST(SolverCoeffDw, NoOutletTakesMoreThanThereIs)
{
  for (const double theta : {1.0, 0.6})
    for (const double dt : {5.0, 60.0, 300.0}) {
      // At 5 ft3/s the normal depth is about 0.5 ft, so the channel holds some 1000 ft3, while a
      // step of 300 s brings 1500. The tolerance below grows with the time run, as small errors of
      // the steps add up.
      const region area = channel(20, 0.001, theta);
      setoutlet(*area, regions::edgecell(*area, 200, 5), 0.001);
      regions::inflow(*area, 1, 5);
      double balance = 0;
      for (int i = 1; i <= 200; ++i) {
        regions::step(*area, dt);
        balance += 5 * dt - outflow(*area);
        ASSERT_NEAR(solverregion2d::getregionvolume(*area), balance, 5e-5 * i * dt) << theta << ' ' << dt;
      }
      EXPECT_NEAR(outflow(*area), 5 * dt, 1e-3 * dt) << "in the end all that comes in goes out";
    }
}

// Such as a pump, or a rating curve for a river that has fallen since.
TEST(SolverCoeffDw, WhoAsksForMoreThanComesTakesWhatComes)
{
  for (const double dt : {10.0, 60.0, 300.0})
    for (const double asked : {4.0, 200.0}) {
      const region area = channel(10, 0.001);
      const int edge = regions::edgecell(*area, 100, 5), face = area->geom2d.bdrygeom.facefrombdrycell(edge);
      hydraulicsetup::sethydraulicsextbdryflowvel(area->setup, Array1<int>{edge}, Array1<int>{face});
      regions::inflow(*area, 1, 5);
      double balance = 0;
      for (int i = 1; i <= 200; ++i) {
        // The solver may write a smaller flow and velocity over these, so both are set again
        // before each step.
        area->setup.cellextbdryflowvelval(1, 1) = asked;
        area->setup.cellextbdryflowvelval(2, 1) = 2;
        regions::step(*area, dt);
        balance += 5 * dt - outflow(*area);
        ASSERT_NEAR(solverregion2d::getregionvolume(*area), balance, 1e-6 * i * dt) << asked << ' ' << dt;
      }
      // Asked for 4, the outlet takes 4 and the rest stays in the channel. Asked for 200, it takes
      // the 5 that come, and its velocity drops in the same ratio, from 2 to 0.05 ft/s.
      const double taken = std::min(asked, 5.0);
      EXPECT_NEAR(outflow(*area), taken * dt, 1e-3 * dt);
      solverengine::postprocessfacevel(area->solver, area->control, area->setup);
      EXPECT_NEAR(area->solver.facevel(face), 2 * taken / asked, 1e-3);
    }
}

// Two cells with a straight edge between them, and with an edge that a node divides into two faces. The
// levels are Manning's, by hand.
TEST(SolverCoeffDw, TwoFacesBetweenTwoCellsCarryTheWaterOfOne)
{
  const std::vector<double> points{0, 0, 10, 0, 20, 0, 20, 10, 10, 10, 0, 10, 10, 5};
  const meshes::hostarrays whole = meshes::frompolygons(points, {{0, 1, 4, 5}, {1, 2, 3, 4}});
  const meshes::hostarrays divided = meshes::frompolygons(points, {{0, 1, 6, 4, 5}, {1, 2, 3, 4, 6}});
  for (const meshes::hostarrays& mesh : {whole, divided}) {
    const region area = regions::flat(mesh, {0, 0});
    regions::start(*area, std::vector<double>{2, 1});
    // The first flow is 49.53 * 2^(2/3) * sqrt(0.1) * 20 ft2 = 497.268 ft3/s, or 4.97268 ft of a
    // cell in 1 s. The implicit exchange is 4.97268 / (1 + 2 * 4.97268) = 0.454319 ft.
    regions::step(*area, 1);
    EXPECT_NEAR(area->solver.cellh(1), 1.545681, 1e-6);
    EXPECT_NEAR(area->solver.cellh(2), 1.454319, 1e-6);
  }
}

// A road runs along faces across a plain of three rows of cells, and leaves the middle one open.
TEST(SolverCoeffDw, AGapInARoadLetsThroughWhatAWeirDoes)
{
  const meshes::hostarrays mesh = meshes::rectangle(6, 3, 50, 50);
  tables::hostarrays rows = tables::flat(mesh, std::vector<double>(18, 0));
  for (int k = 0; k < mesh.numfaces; ++k) {
    const double *tail = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k]],
                 *head = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k + 1]];
    // The road stands at x = 150. The face from y = 50 to 100 is the one whose ends add up to 150,
    // and it stays open. A face has two rows of four values, and the first value of a row is a
    // level, so both rows are raised.
    if (tail[0] == 150 && head[0] == 150 && tail[1] + head[1] != 150)
      for (const int row : {2 * k, 2 * k + 1}) rows.faceareaelevval[4 * row] += 20;
  }
  const region plain = std::make_unique<solverregiontype>();
  regions::build(*plain, mesh, rows);
  setoutlet(*plain, regions::edgecell(*plain, 300, 75), 0.05);
  regions::inflow(*plain, 1, 1000);
  regions::step(*plain, 2, 1800);
  // The head over a broad weir is 1.5 times the critical depth. 1000 ft3/s through 50 ft are 20
  // ft2/s, which gives 1.5 * 2.317 = 3.48 ft, well below the road's 20. Cell 9 lies just upstream
  // of the gap.
  const double head = 1.5 * std::cbrt(20 * 20 / 32.174);
  EXPECT_NEAR(plain->solver.cellh(9), head, 0.1 * head);
}

// Without an implicit share the whole exchange is that of the start: 497.268 ft2 times 1 ft in a second.
TEST(SolverCoeffDw, AnExplicitStepExchangesWaterToo)
{
  const region area = regions::flat(meshes::rectangle(2, 1, 10, 10), {0, 0}, 0);
  regions::start(*area, std::vector<double>{2, 1});
  // 497.268 ft3/s for 0.1 s on 100 ft2 move 0.497268 ft, nearly half of the first difference.
  regions::step(*area, 0.1);
  EXPECT_NEAR(area->solver.cellh(1), 1.502732, 1e-6);
  EXPECT_NEAR(area->solver.cellh(2), 1.497268, 1e-6);
}

namespace {

// A hill in a square of 6 x 6 cells, with all kinds of boundaries that a host can set, and some that it
// cannot.
region manyboundaries(double theta, bool isdirectsolver = true)
{
  std::vector<double> beds(36);
  // The division i / 6 is one of integers and gives the row. The beds stay within 3 ft of the
  // datum, so the starting level of 4 ft covers them.
  for (int i = 0; i < 36; ++i) beds[i] = 3 * std::sin(i % 6) * std::cos(i / 6);
  const meshes::hostarrays mesh = meshes::rectangle(6, 6, 50, 50);
  region area = std::make_unique<solverregiontype>();
  // The kind of solver decides how the matrix is stored, so it has to be known before the region
  // is built.
  area->control.slscontrol.isdirectsolver = isdirectsolver;
  regions::build(*area, mesh, tables::flat(mesh, beds), theta, 1e-9);
  hydraulicsetuptype& setup = area->setup;
  const auto edge = [&](double x, double y) { return Array1<int>{regions::edgecell(*area, x, y)}; };
  hydraulicsetup::sethydraulicsextbdryh(setup, edge(0, 25));
  setup.cellextbdryhval(1) = 3.5;
  hydraulicsetup::sethydraulicsextbdryflow(setup, edge(0, 125));
  // A negative flow comes in. The stage of 3.5 ft, below the starting level, draws water out, and
  // so do the slope, the gauge with 5 ft3/s and the withdrawal of 3 from cell 15.
  setup.cellextbdryflowval(1) = -40;
  setoutlet(*area, edge(300, 275)(1), 1e-4);
  const Array1<int> gauge = edge(300, 25);
  hydraulicsetup::sethydraulicsextbdryflowvel(setup, gauge,
                                              Array1<int>{area->geom2d.bdrygeom.facefrombdrycell(gauge(1))});
  setup.cellextbdryflowvelval(1, 1) = 5;
  setup.cellextbdryflowvelval(2, 1) = 0.25;
  setup.cellextbdryflowvelval(3, 1) = unsetnumber;
  hydraulicsetup::sethydraulicsintbdryflow(setup, Array1<int>{15});
  setup.cellintbdryflowval(1) = 3;
  regions::start(*area, std::vector<double>(36, 4));
  return area;
}

} // namespace

TEST(SolverCoeffDw, EveryDropIsAccountedFor)
{
  for (const double theta : {1.0, 0.5}) {
    const region area = manyboundaries(theta);
    regions::inflow(*area, 20, 7);
    double balance = solverregion2d::getregionvolume(*area);
    for (int i = 1; i <= 100; ++i) {
      regions::step(*area, 20);
      // The withdrawal from cell 15 has no term of its own here, so outflow has to include it;
      // without it the balance would be off by up to 60 ft3 a step.
      balance += 7 * 20 - outflow(*area);
      ASSERT_NEAR(solverregion2d::getregionvolume(*area), balance, 1e-3) << theta << ' ' << i;
    }
  }
}

// Long steps ask hills for more than they hold, and their levels are solved for far below the bed.
TEST(SolverCoeffDw, FlowsExplainWhatEveryCellGains)
{
  for (const double theta : {1.0, 0.5})
    for (const double dt : {20.0, 600.0}) {
      const region area = manyboundaries(theta);
      const solverenginetype& engine = area->solver;
      const gridgeomtype& gridgeom = area->geom2d.gridgeom;
      for (int step = 1; step <= 20; ++step) {
        regions::step(*area, dt);
        solverengine::postprocessfaceflow(area->solver, area->control, area->setup);
        for (int j = 1; j <= gridgeom.mi; ++j) {
          // The gain of a cell is minus what leaves it. An orientation turns a face's flow into
          // one out of this cell, and cell 15 also loses its withdrawal, read after the step
          // because the solver may have cut it.
          double gain = j == 15 ? -area->setup.cellintbdryflowval(1) : 0;
          const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
          const auto orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
          for (int i = 1; i <= faces.size(); ++i) gain -= orientations(i) * engine.faceflow(faces(i));
          ASSERT_NEAR(solverengine::getcellvolume(engine, j) - engine.cellinivol(j), gain * dt, 0.01)
              << theta << ' ' << dt << ' ' << step << ' ' << j;
        }
      }
    }
}

TEST(SolverCoeffDw, VelocityTimesAreaIsTheFlow)
{
  const region area = manyboundaries(1);
  regions::step(*area, 20, 30);
  solverengine::postprocessfacevel(area->solver, area->control, area->setup);
  solverengine::postprocessfaceflow(area->solver, area->control, area->setup);
  const solverenginetype& engine = area->solver;
  // This face reports the velocity that the host gave, 0.25 ft/s, whatever its flow and area, so
  // the loop compares its product with itself.
  const int prescribed = area->setup.cellextbdryflowvelcellface(2, 1);
  for (int k = 1; k <= engine.facevel.size(); ++k) {
    const double flow = engine.facevel(k) * engine.dwdata.facebathstate.faceareastate(k);
    EXPECT_NEAR(flow, k == prescribed ? flow : engine.faceflow(k), 1e-9) << k;
  }
  EXPECT_EQ(engine.facevel(prescribed), 0.25);
}

// A pump that begins to fill dry land; its water once came in at 30 000 ft/s.
TEST(SolverCoeffDw, WaterEntersAnAlmostDryEdgeAtAModestSpeed)
{
  const region area = channel(3, 0);
  const int inlet = regions::edgecell(*area, 0, 5), face = area->geom2d.bdrygeom.facefrombdrycell(inlet);
  hydraulicsetup::sethydraulicsextbdryflow(area->setup, Array1<int>{inlet});
  // The first flow leaves 0.002 ft3 in the channel after two steps, so the second starts on an
  // almost dry bed. Velocities are negative inward.
  for (const double flow : {-1e-4, -20.0}) {
    area->setup.cellextbdryflowval(1) = flow;
    regions::step(*area, 10, 2);
    solverengine::postprocessfacevel(area->solver, area->control, area->setup);
    EXPECT_LT(area->solver.facevel(face), 0);
    EXPECT_GT(area->solver.facevel(face), -20);
  }
}

// Rain has left a film on a hillside when water comes into one of two cells at the same height.
TEST(SolverCoeffDw, AFilmAlongASlopeDoesNotRace)
{
  const region hillside = regions::flat(meshes::rectangle(2, 2, 50, 50), {1, 0, 1, 0});
  regions::start(*hillside, std::vector<double>{1.005, 0.005, 1.005, 0.005});
  // 500 ft3 raise cell 1 by up to 0.2 ft, while cell 3 at the same height keeps its film of 0.005
  // ft. Their levels are equal at the start, so the face between them has no slope to take
  // friction from.
  regions::inflow(*hillside, 1, 50);
  regions::step(*hillside, 10);
  solverengine::postprocessfacevel(hillside->solver, hillside->control, hillside->setup);
  for (const double velocity : hillside->solver.facevel) EXPECT_LT(std::abs(velocity), 10);
}

// The water falls below the edges, and the levels behind them stay up there.
TEST(SolverCoeffDw, NothingPassesAClosedEdge)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 10, 10);
  tables::hostarrays rows = tables::flat(mesh, {0});
  // The first of the four values in a row is its level, so this lifts the edges to 1.5 ft. The
  // pond starts at 2 ft and loses 100 ft3 on 100 ft2, which takes it to 1 ft, below them.
  for (std::size_t i = 0; i < rows.faceareaelevval.size(); i += 4) rows.faceareaelevval[i] += 1.5;
  const region pond = std::make_unique<solverregiontype>();
  regions::build(*pond, mesh, rows);
  regions::start(*pond, std::vector<double>{2});
  regions::inflow(*pond, 1, -10);
  regions::step(*pond, 10);
  solverengine::postprocessfacevel(pond->solver, pond->control, pond->setup);
  solverengine::postprocessfaceflow(pond->solver, pond->control, pond->setup);
  EXPECT_NEAR(pond->solver.cellh(1), 1, 1e-9);
  for (int k = 1; k <= 4; ++k) {
    EXPECT_EQ(pond->solver.facevel(k), 0);
    EXPECT_EQ(pond->solver.faceflow(k), 0);
  }
}

TEST(SolverCoeffDw, BothKindsOfStorageGiveTheSameLevels)
{
  const region upper = manyboundaries(0.7), full = manyboundaries(0.7, false);
  // A larger matrix shows that the second region really uses the other storage; otherwise the
  // comparison would be of a run with itself.
  ASSERT_GT(full->solver.coeff.m, upper->solver.coeff.m);
  for (const region* area : {&upper, &full}) regions::step(**area, 20, 10);
  for (int j = 1; j <= 36; ++j) EXPECT_NEAR(upper->solver.cellh(j), full->solver.cellh(j), 1e-9);
}

TEST(SolverCoeffDw, WindTiltsALake)
{
  const region lake = regions::flat(meshes::rectangle(4, 1, 10, 10), {0, 0, 0, 0});
  regions::start(*lake, std::vector<double>(4, 5));
  const gridgeomtype& gridgeom = lake->geom2d.gridgeom;
  // The normal's x component turns the force into one along x, whichever way a face points. At
  // rest it balances a slope of 0.01, which is 0.1 ft between centres 10 ft apart.
  for (int k = 1; k <= gridgeom.e; ++k)
    lake->setup.facebdrywfrc(k) = 0.01 * lake->control.grav * gridgeom.facenormx(k);
  regions::step(*lake, 10, 200);
  for (int j = 2; j <= 4; ++j) EXPECT_NEAR(lake->solver.cellh(j) - lake->solver.cellh(j - 1), 0.1, 1e-5);
  EXPECT_NEAR(solverregion2d::getregionvolume(*lake), 2000, 1e-6);
}

// Around the partial grid, cells stand still and the flows to them are held.
TEST(SolverCoeffDw, ThePartialGridGivesTheSameLevels)
{
  int level = 0;
  const auto levels = [&](bool usepartialgrid) {
    const region area = channel(40, 0.005);
    setoutlet(*area, regions::edgecell(*area, 400, 5), 0.005);
    solvercontrol::initsolvercontrolusepartialgrid(area->control, usepartialgrid);
    area->control.thresholdfractiondw = 0.9;
    regions::inflow(*area, 1, 5);
    for (int i = 1; i <= 60; ++i) {
      regions::step(*area, 20);
      level = std::max(level, area->solver.solverprtgrid.currentprtlevel);
    }
    // The levels are copied out, as the region is destroyed when the lambda returns.
    return area->solver.cellh;
  };
  const Array1<double> whole = levels(false), partial = levels(true);
  // A level above 1 shows that partial grids were in use, without which equal results would say
  // nothing.
  EXPECT_GT(level, 1);
  for (int j = 1; j <= 40; ++j) EXPECT_NEAR(whole(j), partial(j), 1e-5);
}

// In a step of a long lake only the levels near its ends move. The stage keeps the upper end still.
TEST(SolverCoeffDw, TheWindAlsoBlowsThroughTheEdgeOfAPartialGrid)
{
  const region lake = regions::flat(meshes::rectangle(120, 1, 100, 100), std::vector<double>(120));
  solvercontrol::initsolvercontrolusepartialgrid(lake->control, true);
  hydraulicsetup::sethydraulicsextbdryh(lake->setup, Array1<int>{regions::edgecell(*lake, 0, 50)});
  lake->setup.cellextbdryhval(1) = 0.5;
  const gridgeomtype& gridgeom = lake->geom2d.gridgeom;
  for (int k = 1; k <= gridgeom.e; ++k)
    lake->setup.facebdrywfrc(k) = 1e-4 * lake->control.grav * gridgeom.facenormx(k);
  regions::start(*lake, std::vector<double>(120, 0.5));
  regions::step(*lake, 10);
  // Below 100 percent the step has used a partial grid, so its edge lies within the lake and the
  // wind acts on faces there. The lake starts with 120 * 10000 ft2 * 0.5 ft = 600000 ft3, and what
  // enters at the stage counts as negative outflow.
  ASSERT_LT(solverregion2d::getregionpercentactivecells(*lake), 100);
  EXPECT_NEAR(solverregion2d::getregionvolume(*lake) + outflow(*lake), 600000, 1e-6);
}
