/*
 * Steps the transport engine on small made-up meshes and checks its states against closed forms,
 * matrix residuals, mass balances or a second run. The tests set flow, diffusion and start values
 * on a Channel or System, call step() and then read the engine. Storm couples a hydraulic solver
 * to it: each time step solves the water first, hands volumes and face flows to the transport,
 * then books what entered and left.
 */
#include "Transport/src/Messenger/TranMessenger.h"
#include "tests/support/Regions.h"
#include "tests/support/Threads.h"
#include "tests/support/Transport.h"

#include <random>

namespace surface {
namespace {

using namespace transportcontrol;
using namespace transportengine;
using namespace transports;

TEST(TranEngine, OneSweepSolvesALongChainNumberedAgainstTheFlow)
{
  Channel channel(100);
  channel.solveashost();
  channel.floweast(-1000);
  channel.start(std::vector(100, 1.0));
  channel.step();
  // The water enters at cell 100 with nothing in it, and each cell ends at (1 + 100 * upstream) /
  // 101. Cell 100 gets 1/101 and cell 99 gets 201/10201, which is 1 - (100/101)^2.
  for (int i = 1; i <= 100; ++i)
    EXPECT_NEAR(channel.engine.cellstate(101 - i, 1), 1 - std::pow(100.0 / 101, i), 1e-12);
  EXPECT_FALSE(channel.engine.sweeps.hascycle);
  EXPECT_TRUE(slsconvergencemodule::isslsconvconverged(channel.conv.slsconv(1)));
  EXPECT_EQ(channel.conv.slsconv(1).numiterinner, 1);
}

TEST(TranEngine, EddiesAndDiffusionAreSolvedToo)
{
  constexpr int size = 100;
  for (const std::string_view kind :
       {"eddy", "diffusion", "diffusion without a solver", "diffusion with an idle preconditioner"}) {
    SCOPED_TRACE(kind);
    System system(meshes::rectangle(size, size), 2);
    if (kind != "diffusion without a solver") system.solveashost();
    if (kind.ends_with("preconditioner")) system.control.slscontrol.maxitersor = 0;
    if (kind == "eddy")
      system.flowalong([](double x, double y) {
        // Zero along all four sides and 25000 in the centre, so the water goes round inside the
        // mesh and the cells have no order from upstream to downstream.
        return 1000 * 16.0 / size / size / size * x * (size - x) * y * (size - y) / 4;
      });
    else
      system.diffuse(100);
    for (int j = 1; j <= system.mesh.mi; ++j) {
      system.setup.cellstateini(j, 1) = system.mesh.cellx(j) < 30 ? 1e-4 : 0;
      system.setup.cellstateini(j, 2) = j % 7;
    }
    system.step();
    EXPECT_TRUE(system.engine.sweeps.hascycle);
    for (int s = 1; s <= 2; ++s) {
      const View1<const double> states = system.engine.cellstate.column(s);
      double worst = 0;
      // The residual is worked out anew from matrix and right-hand side, so the check does not
      // rest on what the solver reports.
      for (int j = 1; j <= system.mesh.mi; ++j)
        worst = std::max(worst, std::abs(slsconvergencemodule::computeslsconvresdiagrow(
                                    system.engine.coeff(s), system.engine.rhs.column(s), states, j)));
      EXPECT_LT(worst, 1e-10 * std::ranges::max(states));
      EXPECT_EQ(system.conv.slsconv(s).iterouter, 1);
    }
    // Thirty columns of 100 cells start at 1e-4, which makes 0.3, or 30 at a volume of 100 per
    // cell.
    EXPECT_NEAR(system.mass(1), 30, 1e-8);
  }
}

TEST(TranEngine, BoundsHoldAndWhatIsNoNumberTakesTheLowerOne)
{
  System ponds(meshes::rectangle(4, 1));
  settrancontrolminstateconstant(ponds.control, 0);
  settrancontrolmaxstateconstant(ponds.control, 2);
  ponds.start({-1, NAN, 1, 5});
  // Nothing flows, so only the bounds act: -1 rises to 0, 5 drops to 2 and 1 stays.
  ponds.step();
  ponds.expectstates({0, 0, 1, 2}, 0);
}

// Rain on an uneven valley that drains through one cell, with steps in which cells fill and run dry. State 1
// has a source and a sink; state 2 is 1 in the rain.
struct Storm {
  std::vector<double> states;
  // The first three are sums over all steps, while held is taken once at the end. As lowest starts
  // at 0, only a negative state moves it; stray is the largest distance of state 2 from 1.
  double source = 0, sink = 0, outlet = 0, held = 0, lowest = 0, stray = 0;
  int driedwithoutflow = 0;

  Storm(int size, int steps)
  {
    constexpr double side = 5, dt = 300, rain = 2.0 / 12 / 3600 * side * side;
    const meshes::hostarrays mesh = meshes::rectangle(size, size, side, side);
    std::mt19937 random(1);
    std::vector<double> beds;
    // A V across the columns, lowest at column size / 2, that rises 0.1 per row and has up to
    // 0.0999 of roughness. The fixed seed gives each run of one size the same bed.
    for (int j = 0; j < size * size; ++j)
      beds.push_back(side * (0.05 * std::abs(j % size - size / 2) + 0.02 * (j / size)) +
                     1e-4 * (random() % 1000));
    const auto region = regions::flat(mesh, beds, 1, 0.05);
    hydraulicsetup::sethydraulicsextbdryfgrad(
        region->setup, Array1<int>{regions::edgecell(*region, side * (size / 2 + 0.5), 0)});
    region->setup.cellextbdryfgradval.fill(-0.02);

    System system(mesh, 2);
    system.solveashost();
    // The system keeps a pointer to the region's setup, so the region is declared first and
    // outlives it.
    system.setup.setup = &region->setup;
    settrancontroltimestep(system.control, dt);
    solverenginetype& flow = region->solver;
    for (int step = 1; step <= steps; ++step) {
      for (int j = 1; j <= size * size; ++j) regions::inflow(*region, j, step <= 4 ? rain : 0);
      regions::step(*region, dt);
      solverengine::postprocessforsediment(flow, region->control, region->setup);
      // Start volumes, end volumes and flows must come from the same hydraulic step, or the
      // transport would gain or lose mass with the water.
      system.startvolumes = flow.cellinivol;
      system.volumes = flow.cellbathstate.cellvolstate;
      system.flows = flow.faceflow;
      for (int j = 1; j <= size * size; ++j) {
        const bool iswet = system.volumes(j) > 1e-30;
        system.data.cellsource(j, 1) = iswet ? 1e-6 * (1 + j % 3) : 0;
        system.data.cellsinkcoeff(j, 1) = iswet ? -1e-4 : 0;
        // As much of state 2 as of water comes in, so its value should stay 1.
        system.data.cellsource(j, 2) = step <= 4 ? rain : 0;
      }
      system.step();
      account(system);
    }
    held = system.mass();
    states = system.states();
  }

  void account(const System& system)
  {
    const double dt = system.control.dt;
    outlet += dt * system.reported();
    for (int j = 1; j <= system.mesh.mi; ++j) {
      source += dt * system.data.cellsource(j, 1);
      // The coefficient is negative, hence the minus, and it acts on the state at the end of the
      // step.
      sink -= dt * system.data.cellsinkcoeff(j, 1) * system.engine.cellstate(j, 1);
      lowest = std::min(lowest, system.engine.cellstate(j, 1));
      if (system.volumes(j) > 25e-6) stray = std::max(stray, std::abs(system.engine.cellstate(j, 2) - 1));
      driedwithoutflow +=
          system.volumes(j) <= 1e-30 && !transportcoeffdata::hasdryrow(system.data, system.control, j, 1);
    }
  }
};

TEST(TranEngine, AStormKeepsItsMass)
{
  const Storm storm(20, 12);
  // Makes sure that the run had such cells at all, as the balance below would also hold without
  // them.
  EXPECT_GT(storm.driedwithoutflow, 0);
  EXPECT_GT(storm.outlet, 0.1 * storm.source);
  EXPECT_NEAR(storm.sink + storm.outlet + storm.held, storm.source, 1e-10 * storm.source);
  EXPECT_EQ(storm.lowest, 0);
  EXPECT_LT(storm.stray, 1e-5);
}

TEST(TranEngine, ThreadsChangeNoBit)
{
  const threadcount alone(1);
  const Storm one(33, 6);
  const threadcount team(4);
  const Storm four(33, 6);
  EXPECT_EQ(one.states, four.states);
}

TEST(TranEngine, ResultsFollowWhateverChangesTheStates)
{
  Channel channel(3, 2);
  tranenginetype& engine = channel.engine;
  const auto sum = [&] {
    postprocesstranenginecellstatesumall(engine);
    return engine.cellstatesum(2);
  };
  EXPECT_EQ(sum(), 0);
  settranenginestatestates(engine, Array1<double>{1, 2});
  EXPECT_EQ(sum(), 3);
  // Sets state 2 in the three cells, so cell 2 now sums to 1 + 0.25.
  settranenginecellstatesindex_r(engine, 2, Array1<float>{5, 0.25, 5});
  EXPECT_EQ(sum(), 1.25);
  // One array is longer than the two states and keeps its 9 at the end; the other is shorter than
  // the three cells and takes only the first two.
  Array1<float> row(3, 9), column(2);
  copytranenginestatecell_r(engine, row, 2);
  copytranenginestateindex_r(engine, column, 2);
  EXPECT_TRUE(std::ranges::equal(row, std::vector{1.0f, 0.25f, 9.0f}));
  EXPECT_EQ(column(2), 0.25);
  EXPECT_EQ(gettranenginestatecellindex(engine, channel.west(), 2), 0);

  settrancontrolunitsall(channel.control, "slug/ft^3", "mg/L", 1000, 0);
  EXPECT_NE(output([&] {
              printtranengine(engine, channel.control);
            }).find("\n         2     2.500E+02 5.000E+03 3.417E+03  mg/L\n"),
            std::string::npos);
  const auto status = [&] { statustranengine(engine, channel.control); };
  EXPECT_EQ(output(status), "");
  // The level is shared by the whole process and is lowered again below. The table counts cells
  // from 0: the 0.25 of cell 2 is shown at 1, and the first 5 at 0.
  transportmessengermodule::tranmsg.msglevel = 5;
  EXPECT_TRUE(
      output(status).ends_with("\n    2    2.500E+02(     1)   5.000E+03(     0)   3.417E+03   mg/L\n"));
  transportmessengermodule::tranmsg.msglevel = 1;

  preprocestranengineini(engine, channel.control, channel.setup);
  EXPECT_EQ(sum(), 0);
}

} // namespace
} // namespace surface
