// Under both forms of the shallow-water equations, every drop is accounted for.
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Results/SolverEngineGetters.h"
#include "tests/support/Flows.h"
#include "tests/support/Stops.h"

#include <gtest/gtest.h>

using namespace flows;

namespace {

// At 20 ft3/s a channel 10 ft wide carries 2 ft2/s, and 1.486 / 0.03 * 1.15796^(5/3) * sqrt(0.001)
// gives just that. So the number holds for n = 0.03 with friction on the bed alone. Another width,
// inflow or roughness needs another number.
constexpr double uniformdepth = 1.15796; // of the channel at a slope of 0.001, by Manning's formula

// 40 cells of 25 x 10 ft, dry at first, with 20 ft3/s. Further rows are its banks.
region channel(int set, double slope, int rows = 1)
{
  // The division is one of whole numbers, so the channel is the middle row: 1 row gives 0, and 3
  // rows give 10, with the water between y = 10 and 20. An even number of rows would put it above
  // the middle.
  const double side = 10 * (rows / 2);
  region made = make(set, {.mesh = meshes::rectangle(40, rows, 25, 10), .bed = [=](double x, double y) {
                             // The bed reaches 0 at the outlet, x = 1000. Cells outside the
                             // channel's row lie 5 ft higher, far above the uniform depth, so the
                             // water has to stay in one row.
                             return slope * (1000 - x) + (y > side && y < side + 10 ? 0 : 5);
                           }});
  letin(*made, edge(*made, 0, side, side + 10), 20);
  normaldepth(*made, edge(*made, 1000, side, side + 10), slope);
  return made;
}

// It falls by 2.4 ft over 600 ft, and its sides rise by 1.2 ft from the middle at y = 120. The
// waves are steeper than the valley, up to 0.6 * 0.05 = 0.03 against 0.004, so there are hollows
// to fill and humps to flow around.
double roughground(double x, double y)
{
  return 0.004 * (600 - x) + 0.6 * std::sin(0.05 * x) * std::cos(0.04 * y) + 0.01 * std::abs(y - 120);
}

// A valley 240 ft wide, dry at first, into which 80 ft3/s come.
region valley(int set, const meshes::hostarrays& mesh, double theta, double tolerance)
{
  region made =
      make(set, {.mesh = mesh, .bed = roughground, .manning = 0.04, .theta = theta, .tolerance = tolerance});
  // The flow is given for a boundary cell, not for the edge: between 100 and 140 lie two cells of
  // 20 ft, which makes 2 * 40 = 80 ft3/s. Meshes with other cell sizes there would change the
  // inflow.
  letin(*made, edge(*made, 0, 100, 140), 40);
  normaldepth(*made, edge(*made, 600), 0.004);
  return made;
}

// It changes the control of a region that is already made, so the tests call it before their first
// step.
void mix(solverregiontype& of)
{
  solvercontrol::initsolvercontrolphysics(of.control, 45, 0.1, 0.3, 0.1, 0.05);
}

} // namespace

// Each case runs for 7200 s, whether in 720 steps or in 12, and has to end at the same steady
// depth. A depth that depended on the time step would show here.
TEST(ShallowWater, AChannelFindsItsNormalDepth)
{
  const struct {
    double dt;
    int rows;
  } cases[] = {{10, 1}, {60, 1}, {600, 1}, {10, 3}};
  for (const int set : bothsets)
    for (const auto& [dt, rows] : cases) {
      SCOPED_TRACE(testing::Message() << set << ", dt " << dt << ", rows " << rows);
      const region river = channel(set, 0.001, rows);
      ledger account{*river};
      account.step(dt, int(7200 / dt));
      // First, middle and last cell of the channel. Cells are numbered from 1, row by row, so with
      // 3 rows the channel begins after 40 cells of bank and these are 41, 60 and 80.
      for (const int j : {1, 20, 40})
        EXPECT_NEAR(depth(*river, 40 * (rows / 2) + j), uniformdepth, 1e-4) << j;
      // 20 ft3/s over 7200 s bring 144000 ft3, of which 0.144 ft3 may be missing.
      EXPECT_LT(account.missing(), 1e-6 * account.inflow);
    }
}

// Cells run dry within the step, and the outlet could take many times what its cell holds.
TEST(ShallowWater, LongStepsDownASteepChannelKeepTheWater)
{
  // With n = 0.03 the normal depth at 0.01 is about 0.58 ft, or 145 ft3 in a cell, while 1200 ft3
  // pass through it in 60 s and 12000 in 600 s.
  for (const double slope : {0.01, 0.03})
    for (const double dt : {60.0, 600.0}) {
      const region river = channel(lagrangian, slope);
      ledger account{*river};
      account.step(dt, int(7200 / dt));
      EXPECT_LT(account.missing(), 1e-5 * account.inflow) << slope << ", dt " << dt;
    }
}

// Every cell narrows above its first foot, so its table is split.
TEST(ShallowWater, CellsUnderLidsMayRunDry)
{
  const basin steep{.mesh = meshes::rectangle(40, 1, 25, 10),
                    .bed = [](double x, double) { return 0.01 * (1000 - x) + 0.5 * std::sin(0.1 * x); }};
  tables::hostarrays rows = tables::flat(steep.mesh, sample(steep.mesh, steep.bed));
  // The area of a cell is the volume gained per foot of height: 175 / 0.7 = 250 ft2 below 1 ft,
  // then 50 / 0.5 = 100 ft2 up to 1.5 ft, then 2125 / 8.5 = 250 ft2 again. The drop from 250 to
  // 100 is the lid.
  rows.setcells(sample(steep.mesh, steep.bed), {{0, 0}, {0.3, 20}, {1, 195}, {1.5, 245}, {10, 2370}});
  const region river = make(lagrangian, steep, rows);
  gridbathymetry::preprocessbathcellsnp(river->geom2d.bathygeom);
  // Without this the test could pass on tables that were not split at all.
  ASSERT_TRUE(river->geom2d.bathygeom.hasbathcellsnp);
  // make had set up the solver with the unsplit tables, so it is set up again after the split, and
  // started anew with the levels at the beds, which means dry.
  solverregion2d::initregionsolver(*river, 1);
  regions::start(*river, river->geom2d.bathygeom.cellz);
  letin(*river, edge(*river, 0), 50);
  normaldepth(*river, edge(*river, 1000), 0.01);
  ledger account{*river};
  // A step lets in 50 * 60 = 3000 ft3, more than the 2370 ft3 that a cell holds when filled to 10
  // ft.
  account.step(60, 100);
  EXPECT_LT(account.missing(), 1e-5 * account.inflow);
}

TEST(ShallowWater, WaterEntersADryChannelNoFasterThanAWave)
{
  for (const int set : bothsets) {
    const region river = channel(set, 0.001);
    const int inlet = river->geom2d.bdrygeom.facefrombdrycell(edge(*river, 0)(1));
    regions::step(*river, 1, 2);
    const bathstatetype& state = *solverengine::getsolverfacebathstate(river->solver, river->control);
    // The speed is exactly that of a wave, sqrt(g * h), with the state's facehydradstate as h. It
    // is negative because water that enters through a boundary counts as negative, like the flow
    // of -100 in the test of mud.
    EXPECT_DOUBLE_EQ(river->solver.facevel(inlet), -std::sqrt(32.174 * state.facehydradstate(inlet))) << set;
  }
}

// A stage floods a closed field over a bank. Its top lies 0.5 ft above the ground, and 1.5 ft below the
// stage.
TEST(ShallowWater, WaterOverABankRunsNoFasterThanItFalls)
{
  const meshes::hostarrays mesh = meshes::rectangle(10, 1, 10, 10);
  tables::hostarrays rows = tables::flat(mesh, std::vector<double>(10, 0));
  // This region serves to find the number of the face at x = 100. The tables have to be changed
  // before the regions under test are made from them.
  const region level = make(lagrangian, {.mesh = mesh}, rows);
  const int bank = level->geom2d.bdrygeom.facefrombdrycell(edge(*level, 100)(1));
  // A flat face has two rows of four values, the first of them the level. Faces count from 1 and
  // rows from 0, so face 3 would have rows 4 and 5, with their levels at 16 and 20. Both are
  // raised, which keeps the height between them.
  for (const int row : {2 * bank - 2, 2 * bank - 1}) rows.faceareaelevval[4 * row] += 0.5;
  for (const int set : bothsets) {
    const region field = make(set, {.mesh = mesh}, rows);
    hydraulicsetup::sethydraulicsextbdryh(field->setup, edge(*field, 100));
    field->setup.cellextbdryhval.fill(2);
    for (int i = 1; i <= 200; ++i) {
      regions::step(*field, 0.2);
      // Water that falls the whole 2 ft from the stage to the ground reaches sqrt(2 * 32.174 * 2),
      // about 11.3 ft/s. Anything faster would have gained energy from nowhere.
      ASSERT_LT(fastest(*field), std::sqrt(2 * 32.174 * 2)) << set << ", step " << i;
    }
  }
}

TEST(ShallowWater, EveryKindOfOutletTellsWhatItTook)
{
  using namespace hydraulicsetup;
  using choice = void (*)(hydraulicsetuptype&, const Array1<int>& cell);
  // The lambdas capture nothing, so they turn into plain function pointers and fit into one array.
  // The messages of a failure give the index in it.
  const choice kinds[] = {[](hydraulicsetuptype& setup, const Array1<int>& cell) {
                            sethydraulicsextbdryh(setup, cell);
                            setup.cellextbdryhval.fill(0.5);
                          },
                          [](hydraulicsetuptype& setup, const Array1<int>& cell) {
                            sethydraulicsextbdrygrad(setup, cell);
                            setup.cellextbdrygradval.fill(-0.01);
                          },
                          [](hydraulicsetuptype& setup, const Array1<int>& cell) {
                            sethydraulicsextbdryigrad(setup, cell);
                            setup.cellextbdryigradval.fill(-0.01);
                          },
                          [](hydraulicsetuptype& setup, const Array1<int>& cell) {
                            sethydraulicsextbdryflow(setup, cell);
                            // This asks for 1000 ft3 in a step of 10 s. The pond has 4000 ft3, so
                            // the flow can be met for four steps at most, and the other 26 ask for
                            // water that isn't there.
                            setup.cellextbdryflowval.fill(100);
                          },
                          [](hydraulicsetuptype& setup, const Array1<int>& cell) {
                            // This kind needs the face beside the cell, which is looked up from
                            // the boundary cell.
                            sethydraulicsextbdryflowvel(setup, cell,
                                                        Array1<int>{setup.facefrombdrycell(cell(1))});
                            setup.cellextbdryflowvelval(1, 1) = 100;
                            setup.cellextbdryflowvelval(2, 1) = 2;
                            setup.cellextbdryflowvelval(3, 1) = unsetnumber;
                          }};
  for (const int set : bothsets)
    for (int kind = 0; kind < int(std::size(kinds)); ++kind) {
      SCOPED_TRACE(testing::Message() << set << ", kind " << kind);
      const region pond =
          make(set, {.mesh = meshes::rectangle(5, 1, 20, 20), .level = everywhere(2), .theta = 0.6});
      ledger account{*pond};
      for (int i = 1; i <= 30; ++i) {
        // The outlet is set anew before each step, since a step may leave the flow it took in
        // place of the one asked for, as the intake further down shows, which asks for 8 and ends
        // at 3.
        kinds[kind](pond->setup, edge(*pond, 100));
        account.step(10);
      }
      // The stage of 0.5 ft leaves the most: 2000 ft2 * 0.5 ft = 1000 ft3.
      EXPECT_LT(account.volume, 1100); // of 4000 ft3
      // Nothing flows in, so there is no inflow to measure the error by, and the bound is in ft3.
      EXPECT_LT(account.missing(), 1e-3);
      EXPECT_LT(account.worstcell, 1e-5);
    }
}

// In steps in which it could empty its cell several times.
TEST(ShallowWater, ARatingCurveHoldsItsStage)
{
  for (const int set : bothsets) {
    const region river = channel(set, 0.001);
    ratcurves& curves = river->geom2d.ratingcurves;
    ratingcurves::allocateratingcurves(curves, 1);
    ratingcurves::allocateratingcurve(curves.rats(1), 3);
    // The inflow of 20 ft3/s is the middle point of the curve, so the stage has to settle at 2 ft.
    // In 60 s that flow takes 1200 ft3 from a cell that then holds about 500.
    curves.rats(1).rath = {0, 2, 4};
    curves.rats(1).ratflow = {0, 20, 100};
    // The state is made from the curves, so it comes after their points are filled in.
    ratingcurvestate::initratcstate(river->solver.coeffdata->rcstate, curves);
    const Array1<int> outlet = edge(*river, 1000);
    // channel has already put an outlet at normal depth on this edge. This call, without cells,
    // comes before the curve takes its place.
    hydraulicsetup::sethydraulicsextbdryfgrad(river->setup);
    hydraulicsetup::sethydraulicsextbdryratc(river->setup, outlet, Array1<int>{1});
    ledger account{*river};
    account.step(60, 200);
    // The stage of the curve is a level and not a depth. The bed of cell 40 lies at 0.0125 ft, so
    // a mix-up of the two would exceed the tolerance.
    EXPECT_NEAR(river->solver.cellh(40), 2, 1e-3) << set;
    EXPECT_LT(account.missing(), 1e-6 * account.inflow) << set;
  }
}

TEST(ShallowWater, AFloodOverRoughDryGround)
{
  const struct {
    int set;
    double dt;
    bool triangles = false; // and mixing
  } cases[] = {{lagrangian, 30}, {lagrangian, 45, true}, {eulerian, 10}, {eulerian, 45, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.set << ", dt " << c.dt);
    // Both mesh functions have the same signature, so one call serves for either. Their size, 600
    // by 240 ft, must fit the ground, the inlet and the outlet of valley.
    const region flood =
        valley(c.set, (c.triangles ? meshes::triangles : meshes::rectangle)(30, 12, 20, 20), 0.6, 1e-3);
    if (c.triangles) mix(*flood);
    ledger account{*flood};
    account.step(c.dt, int(900 / c.dt));
    EXPECT_LT(account.worstcell, 2e-3);
    EXPECT_LT(account.missing(), 2e-5 * account.inflow);
    EXPECT_LT(account.volume, 0.99 * account.inflow); // it has reached the outlet
    // The cases with triangles must have gone back to an earlier iteration at least once, or they
    // would not test it. The others may do without.
    EXPECT_TRUE(account.bestused > 0 || !c.triangles);
  }
}

// The levels tell which faces are banks, and these how fast the water runs around the nodes.
TEST(ShallowWater, AStepThatGoesBackToAnEarlierIterationTakesItsBanksAlong)
{
  const region flood = valley(lagrangian, meshes::triangles(30, 12, 20, 20), 0.6, 1e-3);
  solverenginetype& engine = flood->solver;
  for (int step = 1; step <= 10; ++step) {
    regions::step(*flood, 45);
    // Calling it here puts the check on an imposed earlier iteration also after steps that ended
    // without one.
    solverengine::imposebestoutersolution(engine, flood->control, flood->setup, flood->convergence);
    const Array2<double> nodeu = engine.nodeu;
    solverengine::updatesolvercellstate(engine);
    // The velocities at the nodes are computed again from the levels and face velocities now in
    // place. If the banks still belonged to another iteration, the result would differ from the
    // values kept before, hence the exact comparison.
    solvercoeffsv::computeuvsv(*engine.svdata, engine.facevel, engine.faceulr, engine.facevlr, engine.nodeu,
                               engine.nodev, false, nullptr, true);
    for (int i = 1; i <= nodeu.columns(); ++i)
      ASSERT_EQ(engine.nodeu(1, i), nodeu(1, i)) << step << ", node " << i;
  }
}

TEST(ShallowWater, NeitherThePartialGridNorThreadsChangeAFlood)
{
  for (const int set : bothsets) {
    const auto run = [&](bool partial, int threads) {
      // 15 steps of 4 s let in 4800 ft3 at one end of a grid 3400 ft long. The flood stays near
      // the inlet, which leaves dry cells for the partial grid to skip.
      region flood = valley(set, meshes::rectangle(170, 12, 20, 20), 1, 1e-5);
      mix(*flood);
      flood->control.usepartialgrid = partial;
      flood->control.numthreads = threads;
      ledger account{*flood};
      account.step(4, 15);
      EXPECT_LT(account.worstcell, 1e-4) << set;
      // This checks both ways: the partial run has left cells out, and the others have not.
      EXPECT_EQ(solverregion2d::getregionpercentactivecells(*flood) < 100, partial) << set;
      return flood;
    };
    const region whole = run(false, 1), partial = run(true, 1), shared = run(false, 2);
    for (int j = 1; j <= whole->geom2d.gridgeom.mi; ++j) {
      ASSERT_NEAR(depth(*partial, j), depth(*whole, j), 1e-4) << set << ", cell " << j;
      // Threads may not change a single bit, while the partial grid is allowed a small difference.
      ASSERT_EQ(depth(*shared, j), depth(*whole, j)) << set << ", cell " << j;
    }
  }
}

TEST(ShallowWater, GroundThatHasDriedKeepsNoVelocity)
{
  for (const int set : bothsets) {
    // Two cells at the left hold 1 ft of water, and the rest of the ground is dry at 5 ft. The
    // face at x = 500 is therefore far from the cells that are computed.
    const region plain = make(set, {.mesh = meshes::rectangle(60, 1, 10, 10),
                                    .bed = [](double x, double) { return x < 20 ? 0 : 5; },
                                    .level = everywhere(1)});
    plain->control.usepartialgrid = true;
    const int far = gridgeometry::getfacenexttocells(plain->geom2d.gridgeom, 50, 51);
    plain->setup.faceinivel(far) = 3;
    regions::step(*plain, 1);
    // If the whole grid were active, the far face would be computed like any other and the zeros
    // below would prove little.
    ASSERT_LT(solverregion2d::getregionpercentactivecells(*plain), 100);
    EXPECT_EQ(plain->solver.facevel(far), 0) << set;
    EXPECT_EQ(plain->solver.faceulr(1, far), 0) << set;
  }
}

TEST(ShallowWater, ALakeWithIslandsStaysAtRest)
{
  // The bed runs between 5007 and 5011 ft, so islands stand up to 1 ft out of the water. At such
  // heights the rounding of levels is coarser than near 0, and it must still start no flow.
  const basin lake{.mesh = meshes::convex(5, 4),
                   .bed = [](double x, double y) { return 5009 + 2 * std::sin(2 * x) * std::cos(3 * y); },
                   .level = everywhere(5010)};
  for (const int set : bothsets)
    for (const double theta : {1.0, 0.5}) {
      const region made = make(set, lake);
      solvercontrol::initsolvercontrolcn(made->control, theta);
      mix(*made);
      // The levels are compared with those after the start and not with 5010, which is below the
      // tops of the islands.
      const Array1<double> levels = made->solver.cellh;
      regions::step(*made, 10, 100);
      EXPECT_EQ(fastest(*made), 0) << set << ", theta " << theta;
      for (int j = 1; j <= lake.mesh.numcellsint; ++j) EXPECT_EQ(made->solver.cellh(j), levels(j));
    }
}

TEST(ShallowWater, LossesTakeNoMoreThanThereIs)
{
  for (const int set : bothsets) {
    const region pond = make(set, {.mesh = meshes::rectangle(10, 3, 20, 20),
                                   .bed = [](double x, double y) { return 0.0005 * x + 0.0002 * y; },
                                   .level = everywhere(1)});
    // Each cell loses 5 ft3 in a step. Cell 1 begins with about 397 ft3 and is empty after some 80
    // of the 100 steps; the shallower cells are dry before that.
    for (int j = 1; j <= 30; ++j) regions::inflow(*pond, j, -1);
    ledger account{*pond};
    for (int i = 1; i <= 100; ++i) {
      account.step(5);
      ASSERT_LT(fastest(*pond), 0.01) << set << ", step " << i;
    }
    EXPECT_NEAR(solverengine::getvolume(pond->solver), 0, 1e-6) << set;
    // Once the cell is empty, the whole loss of a step, 1 ft3/s * 5 s, can't be met and is
    // reported with a minus.
    EXPECT_NEAR(pond->solver.cellvolimbalance(1), -5, 1e-6) << set;
    EXPECT_LT(account.missing(), 1e-3) << set;
  }
}

// Each alone would be within what the cell holds.
TEST(ShallowWater, ALossAndAnIntakeDontTakeTheSameWater)
{
  for (const int set : bothsets) {
    const region pool = make(set, {.mesh = meshes::rectangle(1, 1, 10, 10), .level = everywhere(1)});
    regions::inflow(*pool, 1, -7);
    hydraulicsetup::sethydraulicsintbdryflow(pool->setup, Array1<int>{1});
    pool->setup.cellintbdryflowval.fill(8);
    ledger account{*pool};
    account.step(10);
    // The cell holds 100 ft3. The loss comes first and takes 7 * 10 = 70, so 30 ft3 are left for
    // the intake, or 3 ft3/s over 10 s. The step writes this over the 8 that was asked for.
    EXPECT_NEAR(pool->setup.cellintbdryflowval(1), 3, 1e-9) << set;
    EXPECT_LT(account.missing(), 1e-9) << set;
  }
}

TEST(ShallowWater, AnIntakeThatEmptiesItsCellMakesNoJets)
{
  for (const int set : bothsets) {
    const region pond = make(set, {.mesh = meshes::rectangle(10, 3, 20, 20),
                                   .bed = [](double x, double) { return 0.002 * (200 - x); },
                                   .level = everywhere(1.2),
                                   .tolerance = 0.01});
    // Cell 20 ends the middle row, where the bed is lowest, so the pond drains towards it. It
    // begins with 12000 ft3, enough for 120 steps of 100 ft3, and for the rest of the 800 the
    // intake asks for more than arrives.
    hydraulicsetup::sethydraulicsintbdryflow(pond->setup, Array1<int>{20});
    ledger account{*pond};
    for (int i = 1; i <= 800; ++i) {
      pond->setup.cellintbdryflowval.fill(20);
      account.step(5);
      ASSERT_LT(fastest(*pond), 7) << set << ", step " << i;
    }
    EXPECT_LT(account.missing(), 1) << set; // the tolerance allows 4 ft3 in a single cell and step
  }
}

// From given levels and velocities, and after the set-up of sediment, which dries all faces.
TEST(ShallowWater, ANewStartGoesOnWithTheFlow)
{
  for (const int set : bothsets) {
    const auto flood = [&] { return valley(set, meshes::rectangle(30, 12, 20, 20), 1, 1e-5); };
    const region river = flood(), again = flood();
    regions::step(*river, 4, 200);
    // Levels and velocities are handed over before the first step of the new region, which starts
    // from them.
    again->setup.cellinih = river->solver.cellh;
    again->setup.faceinivel = river->solver.facevel;
    // The second round goes on from where the first left both regions.
    for (const bool isdried : {false, true}) {
      bathstatetype& faces = *solverengine::getsolverfacebathstate(again->solver, again->control);
      if (isdried)
        gridbathstate::updatefacestate(faces, again->control.faceinterpmethod, again->solver.cellz,
                                       faces.faceareastate);
      regions::step(*river, 4);
      regions::step(*again, 4);
      for (int k = 1; k <= river->geom2d.gridgeom.e; ++k)
        ASSERT_NEAR(again->solver.facevel(k), river->solver.facevel(k), 1e-3) << set << ", dried " << isdried;
    }
  }
}

// One cell has no area at its bottom; two cells share two faces, which lie on one line.
TEST(ShallowWater, OddCellsStopNothing)
{
  // Node 6 lies halfway up the side between the two squares, which makes two faces of it, from
  // node 1 to 6 and from 6 to 4.
  const meshes::hostarrays mesh = meshes::frompolygons({0, 0, 10, 0, 20, 0, 20, 10, 10, 10, 0, 10, 10, 5},
                                                       {{0, 1, 6, 4, 5}, {1, 2, 3, 4, 6}});
  tables::hostarrays rows = tables::flat(mesh, {0, 0});
  // The rows of the cells are replaced and those of the faces stay. The cells beyond the second
  // are boundary cells and get empty tables, so that the count still fits the mesh.
  rows.cellvolelevinfo = {};
  rows.cellvolelevval = {};
  rows.addcell({{0, 0}, {10, 1000}});
  rows.addcell({{0, 0}, {0.5, 0}, {10.5, 1000}});
  for (int j = 3; j <= mesh.numcells; ++j) rows.addcell({});
  for (const int set : bothsets) {
    const region pair =
        make(set, {.mesh = mesh, .level = [](double x, double) { return x < 10 ? 2 : 0; }}, rows);
    mix(*pair);
    ledger account{*pair};
    account.step(1, 100);
    EXPECT_LT(account.worstcell, 1e-5) << set;
    // The first cell starts with 2 ft * 100 ft2 = 200 ft3. The second holds nothing below 0.5 ft,
    // so at rest 100 * h + 100 * (h - 0.5) = 200, which gives h = 1.25.
    EXPECT_NEAR(pair->solver.cellh(1), 1.25, 1e-6) << set;
  }
}

// By hand, a Bingham mud runs 2.078 ft deep where water runs 1.238 ft. Its shear is that of the bed alone.
TEST(ShallowWater, MudFindsItsNormalDepth)
{
  for (const int set : bothsets) {
    const region river = channel(set, 0.02);
    solvercontrolnntype& controlnn = river->control.controlnn;
    solvercontrolnn::setcontrolnnmethodid(controlnn, solvercontrolnn::bingham);
    solvercontrolnn::setcontrolnnyieldstress(controlnn, 100);
    solvercontrolnn::setcontrolnnmixdynviscconstant(controlnn, 10);
    solvercontrolnn::setcontrolnnmixdensity(controlnn, 1660);
    controlnn.slopecorrections = false;
    controlnn.usedensitygradients = true;
    solvercontrol::initsolvercontrolnonnewtonian(river->control);
    // This replaces the 20 ft3/s of channel by 100, or 10 ft2/s. For water, 1.486 / 0.03 *
    // 1.238^(5/3) * sqrt(0.02) gives the same.
    river->setup.cellextbdryflowval.fill(-100);
    ledger account{*river};
    account.step(2, 500);
    EXPECT_LT(account.missing(), 1e-6 * account.inflow) << set;
    EXPECT_NEAR(depth(*river, 15), 2.078, 0.002) << set;

    const gridgeomtype& gridgeom = river->geom2d.gridgeom;
    const int k = gridgeometry::getfacenexttocells(gridgeom, 15, 16);
    coeffsvcommon& coeffdata = static_cast<coeffsvcommon&>(*river->solver.coeffdata);
    // The value is kept before the update below overwrites it. In steady flow, computing the
    // friction again has to return what the last step used.
    const double friction = coeffdata.facefrictcoeff(k);
    solvercoeffsv::updatefacefrictionsvnn(coeffdata, river->control, false, nullptr);
    EXPECT_NEAR(coeffdata.facefrictcoeff(k), friction, 1e-4) << "at the same velocity";

    Array1<float> turbulent(gridgeom.e);
    solverengine::copysolverfaceshearturbulent_r(river->solver, river->control, river->setup, turbulent,
                                                 false);
    solverengine::postprocessfaceshear(river->solver, river->control, river->setup);
    const double waterdensity = river->solver.facewater.density(1) * 515.37882; // kg/m3
    // One shear is computed with the density of water and the other with that of the mud, so they
    // differ by the ratio of the densities, about 1.66.
    EXPECT_NEAR(river->solver.faceshear(k) / turbulent(k), 1660 / waterdensity, 1e-5) << set;
  }
}

TEST(ShallowWaterDeathTest, AnotherEquationSetNeedsANewEngine)
{
  const region made = regions::flat(meshes::twocells(), {0, 0});
  // The control now names another set of equations than the one the solver was set up for. The
  // getter answers this with null, and a step stops with an error that names the region.
  solvercontrol::initsolvercontrolsolvertype(made->control, eulerian);
  EXPECT_EQ(solverengine::getsolverfacebathstate(made->solver, made->control), nullptr);
  stops::expectstop([&] { regions::step(*made, 1); },
                    "^ ERROR: .* must be initialised again: region: Elm Creek\n");
}
