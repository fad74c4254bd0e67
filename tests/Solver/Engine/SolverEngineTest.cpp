/*
 * Runs an implicit solver for two-dimensional flow on small made-up meshes and compares its
 * results with hand calculations, volume balances or a second run under other settings. The
 * helpers build a region from a mesh and its tables and set the starting levels. A test then sets
 * boundaries and inflows, calls regions::step, and reads levels, counts and flows from the region.
 * Boundary kinds have to be set before the step that uses them, and face velocities have to be
 * postprocessed after it. Cells and faces count from 1 in the solver, but from 0 in the host
 * arrays.
 */
#include "Solver/src/Engine/SolverEngineStep.h"
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <unistd.h>

using namespace surface;

namespace {

// In feet, Manning's formula has a factor of 1 / 0.672984 = 1.486, which cancels against this
// divisor: 1.486 / 0.029718 = 50 = 1 / 0.02. The hand calculations for the two basins use that 50.
constexpr double manning = 0.02 / 0.672984384975506; // 0.02 in feet

// The region has to be built before its levels can be set. Levels count from the datum, not from
// the bed. With theta 1 the exchange follows the new levels; a smaller theta mixes in a share of
// the old ones.
std::unique_ptr<solverregiontype> regionof(const meshes::hostarrays& mesh, const tables::hostarrays& rows,
                                           const std::vector<double>& levels, double theta = 1,
                                           double tolerance = 1e-4)
{
  auto region = std::make_unique<solverregiontype>();
  region->name = "Basin A";
  regions::build(*region, mesh, rows, theta, tolerance);
  regions::start(*region, levels);
  return region;
}

// Two squares of 100 ft on one level, with 2 and 1 ft of water. What becomes of them is calculated by hand,
// by Manning's formula with S / sqrt(S0) for sqrt(S), where S0 is the slope when the step begins.
std::unique_ptr<solverregiontype> twobasins(double theta = 1)
{
  const meshes::hostarrays mesh = meshes::twocells();
  return regionof(mesh, tables::flat(mesh, {0, 0}, manning), {2, 1}, theta);
}

// One closed cell of 100 ft2.
std::unique_ptr<solverregiontype> onecell(const std::vector<tables::cellrow>& rows, double level)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 10, 10);
  tables::hostarrays arrays = tables::flat(mesh, {0});
  // A row is a level and the volume below it, so the slope between two rows is an area: {1, 50}
  // and {2, 150} give 100 ft2. The tables of the faces stay as they were.
  arrays.setcells({0}, rows);
  return regionof(mesh, arrays, {level});
}

// A valley of squares of 50 ft that falls to its left end.
std::unique_ptr<solverregiontype> valley(int nx, int ny, double datum = 0, double theta = 1)
{
  const meshes::hostarrays mesh = meshes::rectangle(nx, ny, 50, 50);
  std::vector<double> beds;
  // Cells are numbered along x first. From one column to the next the ripple changes by at most
  // 0.6 * sin(0.85) = 0.45 ft, less than the fall of 0.5 ft, so no hollow holds water back on its
  // way left. The beds serve as starting levels too, which makes a dry start.
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i)
      beds.push_back(datum + 0.5 * i + std::abs(j - ny / 2) + 0.3 * std::sin(1.7 * i + 2.3 * j));
  return regionof(mesh, tables::flat(mesh, beds), beds, theta);
}

// Rain everywhere, ft/s.
void rain(solverregiontype& region, double rate)
{
  const gridgeomtype& gridgeom = region.geom2d.gridgeom;
  // Cells 1 to mi are those of the mesh, and boundary cells come after them. An inflow stays in
  // force for later steps until it is set again.
  for (int j = 1; j <= gridgeom.mi; ++j) regions::inflow(region, j, rate * gridgeom.cellbatha(j));
}

// Flow out of the region in the last step, ft3/s. It is positive outward, so a balance adds it
// times dt to the stored volume.
double outflow(const solverregiontype& region)
{
  Array1<double> flows(region.geom2d.gridgeom.m);
  solverengine::postprocessbcflow(region.solver, region.control, region.setup, flows);
  return std::accumulate(flows.begin(), flows.end(), 0.0);
}

std::vector<int> listof(View1<const int> values) { return {values.begin(), values.end()}; }

} // namespace

// Four cells and the four edges between them make 8 entries, and ia closes with 9, one past the
// last. A row lists its own cell first, then the neighbours with higher numbers.
TEST(SolverEngine, StoresTheUpperTriangleForItsDirectSolver)
{
  const meshes::hostarrays mesh = meshes::rectangle(2, 2);
  auto region = regionof(mesh, tables::flat(mesh, {0, 0, 0, 0}), {0, 0, 0, 0});
  EXPECT_EQ(listof(region->solver.coeff.ia), (std::vector<int>{1, 4, 6, 8, 9}));
  EXPECT_EQ(listof(region->solver.coeff.ja), (std::vector<int>{1, 2, 3, 2, 4, 3, 4, 4}));
  // The solver with id 3 gets both triangles, 4 + 2 * 4 = 12 entries. The pattern is laid out when
  // the solver is set up, so that has to be done again after the id changes.
  slscontrolmodule::setslscontrolmatrixsolverid(region->control.slscontrol, 3);
  solverregion2d::initregionsolver(*region, 1);
  EXPECT_EQ(listof(region->solver.coeff.ja), (std::vector<int>{1, 2, 3, 1, 2, 4, 1, 3, 4, 2, 3, 4}));
}

TEST(SolverEngine, KnowsThePatternWithBoundaryCells)
{
  const auto region = regions::flat(meshes::rectangle(2, 2), {0, 0, 0, 0});
  const gridgeomtype& gridgeom = region->geom2d.gridgeom;
  // The bound is for reserving space before the pattern is known. Four cells and eight boundary
  // cells, joined by 12 faces, fill 12 + 2 * 12 = 36 entries, half of it.
  const int bound = solverengine::getmatrixsolvernzbound(gridgeom, region->geom2d.bdrygeom);
  EXPECT_EQ(bound, 72);
  dmatrix coeff;
  matrices::hardallocatematrix(coeff, gridgeom.m, bound);
  solverengine::computematrixsolverconnectivity(coeff, region->solver.dwdata.facegrad, gridgeom);
  EXPECT_EQ(matrices::numnz(coeff), 36);
  EXPECT_EQ(listof(matrices::getrowidx(coeff, 5)), (std::vector{region->solver.cellbdryicell(5), 5}));
}

TEST(SolverEngine, LevelsTwoBasins)
{
  // The first flow is 50 * 2^(2/3) * sqrt(0.01) * 200 ft2 = 1587.4 ft3/s, or 1.587401 ft of a cell
  // in 10 s. With theta 1 the exchange is x = 1.587401 (1 - 2x) = 0.380234 ft. With 0.5 it is x =
  // 1.587401 (1 - x) = 0.613512 ft, and the levels cross.
  const struct {
    double theta, left, right;
  } cases[] = {{1, 1.619766, 1.380234}, {0.5, 1.386488, 1.613512}};
  for (const auto& [theta, left, right] : cases) {
    auto region = twobasins(theta);
    regions::step(*region, 10);
    EXPECT_NEAR(region->solver.cellh(1), left, 1e-6);
    EXPECT_NEAR(region->solver.cellh(2), right, 1e-6);
    EXPECT_NEAR(region->solver.cellh(1) + region->solver.cellh(2), 3, 1e-12);
  }
}

// Where a node splits the edge between two cells, two faces share an entry of the matrix.
TEST(SolverEngine, ASplitEdgeChangesNothing)
{
  // Node 6 cuts the shared edge into faces of 30 and 70 ft. Their coefficients have to be added in
  // the shared entry; if one replaced the other, less water would pass than through one face of
  // 100 ft.
  const meshes::hostarrays mesh = meshes::frompolygons(
      {0, 0, 100, 0, 200, 0, 200, 100, 100, 100, 0, 100, 100, 30}, {{0, 1, 6, 4, 5}, {1, 2, 3, 4, 6}});
  auto region = regionof(mesh, tables::flat(mesh, {0, 0}, manning), {2, 1});
  regions::step(*region, 10);
  EXPECT_NEAR(region->solver.cellh(1), 1.619766, 1e-6);
  EXPECT_NEAR(region->solver.cellh(2), 1.380234, 1e-6);
}

TEST(SolverEngine, CountsAndMeasuresItsIterations)
{
  auto region = twobasins();
  regions::step(*region, 10);
  const solverconvergencetype& conv = region->convergence;
  EXPECT_EQ(conv.iter, 2);
  EXPECT_EQ(conv.iterouter, 2);
  // Entry 0 is the residual before the first solve, as a depth: 1587.4 ft3/s * 10 s / 10000 ft2.
  // The outer correction is the 2 - 1.619766 ft by which the levels moved.
  EXPECT_NEAR(conv.inneriterresmax(0, 1), 1.587401, 1e-6);
  EXPECT_NEAR(conv.outeritercormax(1), 0.380234, 1e-6);
  EXPECT_FALSE(conv.maxiterdiverge);
}

TEST(SolverEngine, VelocityAfterAStepIsThatOfTheNewLevels)
{
  auto region = twobasins();
  regions::step(*region, 10);
  solverengine::postprocessfacevel(region->solver, region->control, region->setup);
  const int middle = gridgeometry::getfacenexttocells(region->geom2d.gridgeom, 1, 2);
  EXPECT_NEAR(region->solver.facevel(middle), 1.90117, 1e-5);
  // The face keeps the area it had at the start, 2 ft * 100 ft. With it, velocity times 10 s gives
  // the 3802 ft3 that cell 1 lost; the area at the new level would give less.
  EXPECT_NEAR(region->solver.facevel(middle) * 200 * 10, (2 - region->solver.cellh(1)) * 10000, 1e-6);
}

TEST(SolverEngine, FindsTheLevelInABentTable)
{
  // Of the 100 ft3 that come in, 50 fill the first foot and 50 stand 0.5 ft deep on 100 ft2.
  // Newton's method first overshoots to 100 / 50 = 2 ft, finds 150 ft3 there and goes back by 50 /
  // 100 ft.
  auto region = onecell({{0, 0}, {1, 50}, {2, 150}}, 0);
  regions::inflow(*region, 1, 10);
  regions::step(*region, 10);
  EXPECT_NEAR(region->solver.cellh(1), 1.5, 1e-12);
  EXPECT_EQ(region->convergence.iter, 3);
  EXPECT_EQ(region->convergence.iterouter, 2);
}

TEST(SolverEngine, RecordsTheWaterThatACellDidNotHave)
{
  // The cell holds 10 ft3 and is asked for 20. Its level stops at the bed, and the missing 10 ft3
  // are kept as a negative imbalance.
  auto region = onecell({{0, 0}, {1, 100}}, 0.1);
  regions::inflow(*region, 1, -2);
  regions::step(*region, 10);
  EXPECT_EQ(region->solver.cellh(1), 0);
  EXPECT_NEAR(region->solver.cellvolimbalance(1), -10, 1e-12);
  EXPECT_EQ(region->solver.totvolimbalance, 0);
  EXPECT_EQ(region->convergence.iter, 1);
}

// The logs hold 50 iterations, the host may allow 100.
TEST(SolverEngine, StopsAtTheIterationLimit)
{
  auto region = twobasins();
  // A tolerance of 0 keeps the iterations going after the levels are right, so that the count
  // passes the length of the logs.
  region->control.tolinnerresmaxconv = 0;
  region->control.maxiter = 100;
  regions::step(*region, 10);
  EXPECT_EQ(region->convergence.iter, 100);
  EXPECT_EQ(region->convergence.iterouter, 1);
  EXPECT_TRUE(region->convergence.maxiterdiverge);
  EXPECT_NEAR(region->solver.cellh(1), 1.619766, 1e-6);
}

// Just above 0.0005 ft the cell is wide, and Newton's method jumps from one side to the other for ever. The
// solve that began with the smaller residual, from below, ended at 0.0009 ft.
TEST(SolverEngine, KeepsTheBestOfSolvesThatDoNotConverge)
{
  // The areas are 1, 500 and 100 ft2, and the volume sought is 0.0009 ft3. From 0.0001 ft the
  // first jump is 0.0008 / 1, to 0.0009 ft. The table holds 0.0805 ft3 there, and 0.0796 / 100
  // leads back to 0.000104 ft. The true level, 0.0005008 ft, lies between the two.
  auto region = onecell({{0, 0}, {0.0005, 0.0005}, {0.0006, 0.0505}, {0.0015, 0.1405}}, 0.0001);
  region->control.tolinnerresmaxconv = 1e-6;
  regions::inflow(*region, 1, 0.00008);
  regions::step(*region, 10);
  EXPECT_NEAR(region->solver.cellh(1), 0.0009, 1e-9);
  EXPECT_TRUE(region->convergence.bestsolused);
  EXPECT_TRUE(region->convergence.maxiterdiverge);
  EXPECT_EQ(region->convergence.iter, 20);
}

// A cell that is wide between 1 and 1.01 ft, with its narrowing top taken apart from what widens.
TEST(SolverEngine, ConvergesInSplitTables)
{
  auto region = onecell({{0, 0}, {1, 1}, {1.01, 11}, {3, 50.8}}, 0.5);
  // This changes the tables under a solver that is already built, so the solver has to be set up
  // and the levels set once more.
  gridbathymetry::preprocessbathcellsnp(region->geom2d.bathygeom);
  solverregion2d::initregionsolver(*region, 1);
  regions::start(*region, std::vector<double>{0.5});
  regions::inflow(*region, 1, 0.15);
  // A step adds 1.5 ft3 to the first 0.5. These volumes lie in the wide part, where 10 ft3 fill
  // 0.01 ft: 3.5 ft3 stand at 1.0025 ft.
  for (double volume : {2.0, 3.5, 5.0}) {
    regions::step(*region, 10);
    EXPECT_NEAR(region->solver.cellh(1), 1 + (volume - 1) / 1000, 1e-6);
    EXPECT_NEAR(solverengine::getvolume(region->solver), volume, 1e-3);
    EXPECT_FALSE(region->convergence.maxiterdiverge);
  }
}

// Exchange coefficients of a lake are large, and its levels have few digits left for what drives the water.
TEST(SolverEngine, ALakeFarAboveTheDatumStaysLevel)
{
  const meshes::hostarrays mesh = meshes::rectangle(8, 8, 300, 300);
  std::vector<double> beds;
  for (int i = 0; i < 64; ++i) beds.push_back(4950 - 40 * std::sin(i));
  for (double rate : {0.0, 1e-6}) {
    auto region = regionof(mesh, tables::flat(mesh, beds), std::vector<double>(64, 5010), 1, 1e-5);
    // The inflow varies between 0 and twice the rate, so water has to move between cells to keep
    // the lake level.
    for (int j = 1; j <= 64; ++j) regions::inflow(*region, j, rate * 90000 * (1 + std::sin(j)));
    int solves = 0;
    for (int i = 1; i <= 1000; ++i) {
      regions::step(*region, 600);
      solves = std::max(solves, region->convergence.iter);
    }
    const auto [lowest, highest] =
        std::minmax_element(region->solver.cellh.begin(), region->solver.cellh.end());
    EXPECT_LT(*highest - *lowest, 1e-6);
    EXPECT_GE(*lowest, 5010 - 1e-6);
    EXPECT_LE(solves, 2);
  }
}

// A uniform flow doesn't ask what its cell holds; in long steps it could empty the valley many times over.
TEST(SolverEngine, AnOutletTakesWhatThereIs)
{
  for (double dt : {60.0, 600.0, 3600.0, 86400.0}) {
    auto region = valley(20, 9, 5000, 0.8);
    std::vector<int> outlets;
    for (double y = 25; y < 450; y += 50) outlets.push_back(regions::edgecell(*region, 0, y));
    outlets.push_back(regions::edgecell(*region, 25, 0)); // a second one of the corner cell
    hydraulicsetup::sethydraulicsextbdryfgrad(region->setup, {outlets.data(), int(outlets.size())});
    region->setup.cellextbdryfgradval.fill(-0.01);
    double in = 0, out = 0;
    for (int step = 1; step <= 40; ++step) {
      // The rain brings 2e-5 * 180 * 2500 = 9 ft3/s for 20 steps; in the next 20 the valley drains
      // and the outlets can run short.
      rain(*region, step <= 20 ? 2e-5 : 0);
      regions::step(*region, dt);
      in += (step <= 20 ? 2e-5 : 0) * dt * 180 * 2500;
      out += outflow(*region) * dt;
    }
    EXPECT_GT(out, 0) << dt;
    EXPECT_NEAR(solverengine::getvolume(region->solver) + out, in, 1e-5 * in) << dt;
  }
}

TEST(SolverEngine, ThreadsDoNotChangeAnyLevel)
{
  std::vector<double> levels[2]; // three threads need 3000 cells
  for (int threads : {1, 3}) {
    auto region = valley(80, 50);
    region->control.numthreads = threads;
    rain(*region, 1e-4);
    regions::step(*region, 300, 2);
    levels[threads / 2].assign(region->solver.cellh.begin(), region->solver.cellh.end());
  }
  // The levels have to agree to the last bit, so no result may depend on how the cells are shared
  // out. The 4000 cells are enough for three threads.
  EXPECT_EQ(levels[0], levels[1]);
}

TEST(SolverEngine, APartialGridFindsTheSameLevels)
{
  std::unique_ptr<solverregiontype> regions[2];
  int adopted = 0;
  for (int useprt : {0, 1}) {
    regions[useprt] = valley(40, 20);
    regions[useprt]->control.usepartialgrid = useprt;
    regions::inflow(*regions[useprt], 400, 5);
    for (int step = 1; step <= 30; ++step) {
      regions::step(*regions[useprt], 60);
      adopted += solverpartialgrid::hasprtgrid(regions[useprt]->solver.solverprtgrid);
    }
  }
  // Equal levels would prove nothing if the partial grid had not been used.
  EXPECT_GE(adopted, 15);
  for (int j = 1; j <= 800; ++j) EXPECT_NEAR(regions[0]->solver.cellh(j), regions[1]->solver.cellh(j), 1e-4);
}

// A channel one cell wide between high banks, whose outlet could empty its cell in a step.
TEST(SolverEngine, APartialGridConvergesAtALimitedOutlet)
{
  std::vector<double> beds(400);
  // Row 20, cells 201 to 210, is the channel. It falls 0.01 ft per cell of 10 ft, from the inflow
  // in its first cell to the outlet at its last.
  for (int i = 0; i < 400; ++i) beds[i] = 0.01 * (9 - i % 10) + (i / 10 == 20 ? 0 : 50);
  const meshes::hostarrays mesh = meshes::rectangle(10, 40, 10, 10);
  int solves[2] = {}, adopted = 0;
  for (int useprt : {0, 1}) {
    auto region = regionof(mesh, tables::flat(mesh, beds), beds);
    region->control.usepartialgrid = useprt;
    hydraulicsetup::sethydraulicsextbdryfgrad(region->setup,
                                              Array1<int>{regions::edgecell(*region, 100, 205)});
    region->setup.cellextbdryfgradval.fill(-0.001);
    double out = 0;
    for (int step = 1; step <= 100; ++step) {
      regions::inflow(*region, 201, step <= 60 ? 20 : 0);
      regions::step(*region, 10);
      out += 10 * outflow(*region);
      solves[useprt] += region->convergence.iter;
      adopted += solverpartialgrid::hasprtgrid(region->solver.solverprtgrid);
      ASSERT_FALSE(region->convergence.maxiterdiverge) << step;
    }
    EXPECT_NEAR(solverengine::getvolume(region->solver) + out, 12000, 1e-6);
  }
  EXPECT_GE(adopted, 90);
  EXPECT_EQ(solves[0], 175); // from a run
  EXPECT_EQ(solves[1], 175);
}

// The cell is dry. Its outlet has a slope, or asks for more than comes.
TEST(SolverEngine, AnOutletBelowItsCellTakesNoMoreThanCame)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 10, 10);
  // The faces lie at -1 ft, while the cell's own table begins at 0. The dry cell therefore has an
  // edge 1 ft deep, and the outlet's conveyance doesn't vanish with the volume.
  tables::hostarrays arrays = tables::flat(mesh, {-1});
  const std::vector<tables::cellrow> plain{{0, 0}, {10, 1000}}, pit{{0, 0}, {1, 0.01}, {10, 900}};
  // An asked flow of 0 selects the outlet with a slope. Limits of 1 and 2 solves cut the
  // iterations short, and the balance has to hold even then. The lowest foot of the pit holds just
  // 0.01 ft3.
  for (const auto& [rows, asked, maxiter] :
       {std::tuple{plain, 0, 1}, {plain, 0, 2}, {plain, 0, 20}, {plain, 20, 20}, {pit, 20, 20}}) {
    arrays.setcells({0}, rows);
    auto region = regionof(mesh, arrays, {0});
    region->control.maxiter = maxiter;
    const Array1<int> edge{regions::edgecell(*region, 10, 5)};
    if (asked > 0)
      hydraulicsetup::sethydraulicsextbdryflow(region->setup, edge);
    else
      hydraulicsetup::sethydraulicsextbdryfgrad(region->setup, edge);
    region->setup.cellextbdryflowval.fill(asked);
    region->setup.cellextbdryfgradval.fill(-0.01);
    regions::inflow(*region, 1, 1);
    regions::step(*region, 60);
    EXPECT_LE(outflow(*region), 1 + 1e-9) << maxiter;
    EXPECT_NEAR(solverengine::getvolume(region->solver) + 60 * outflow(*region), 60, 1e-3) << maxiter;
  }
}

// The outlet keeps its cell nearly empty, and would get a rate without bound from that volume.
TEST(SolverEngine, AnOutletBelowItsCellKeepsTheBalanceOfEveryStep)
{
  const meshes::hostarrays mesh = meshes::rectangle(2, 1, 10, 10);
  tables::hostarrays arrays = tables::flat(mesh, {0.5, -1});
  // Cell 2 now stores water from 0 ft up, while its faces keep their bed at -1 ft.
  arrays.cellvolelevval = tables::flat(mesh, {0.5, 0}).cellvolelevval;
  auto region = regionof(mesh, arrays, {0.5, 0});
  hydraulicsetup::sethydraulicsextbdryfgrad(region->setup, Array1<int>{regions::edgecell(*region, 20, 5)});
  region->setup.cellextbdryfgradval.fill(-0.01);
  regions::inflow(*region, 1, 1);
  for (int step = 1; step <= 10; ++step) {
    const double before = solverengine::getvolume(region->solver);
    regions::step(*region, 10);
    EXPECT_NEAR(solverengine::getvolume(region->solver) + 10 * outflow(*region), before + 10, 1e-6) << step;
    EXPECT_FALSE(region->convergence.maxiterdiverge) << step;
  }
}

// The upper cell ends in a narrow pit. Down a slope of 1, its film of 0.01 ft would run at 2.3 ft/s.
TEST(SolverEngine, AWithdrawalThatEmptiesACellLeavesNoRacingFilmAtItsFace)
{
  const meshes::hostarrays mesh = meshes::rectangle(2, 1, 10, 10);
  tables::hostarrays arrays = tables::flat(mesh, {1, 0});
  arrays.cellvolelevinfo.clear();
  arrays.cellvolelevval.clear();
  // Tables are appended in the order of the cells, and the boundary cells after the first two need
  // empty ones. The lowest 0.02 ft of the first cell hold a millionth of a ft3, so the 10 ft3
  // asked for below empty it.
  arrays.addcell({{1, 0}, {1.02, 1e-6}, {11, 900}});
  arrays.addcell({{0, 0}, {10, 1000}});
  for (int j = 3; j <= mesh.numcells; ++j) arrays.addcell({});
  const auto region = regionof(mesh, arrays, {1.01, 0.9});
  regions::inflow(*region, 1, -1);
  regions::step(*region, 10);
  solverengine::postprocessfacevel(region->solver, region->control, region->setup);
  for (const double velocity : region->solver.facevel) EXPECT_LT(std::abs(velocity), 2.4);
}

// A level film has no friction at the start of the step. Down a slope of 1, it would run at 0.5 ft/s.
TEST(SolverEngine, AFloodOverALevelFilmLeavesNoRacingFace)
{
  const meshes::hostarrays mesh = meshes::rectangle(2, 1, 10, 10);
  const auto region = regionof(mesh, tables::flat(mesh, {0, 0}), {0.001, 0.001});
  // Up to a foot of water comes over a film of 0.001 ft, for which Manning's formula gives 49.5 *
  // 0.001^(2/3) = 0.5 ft/s.
  regions::inflow(*region, 1, 10);
  regions::step(*region, 10);
  solverengine::postprocessfacevel(region->solver, region->control, region->setup);
  for (const double velocity : region->solver.facevel) EXPECT_LT(std::abs(velocity), 0.6);
}

// The cell holds 170 ft3, the rising part of its table 800.
TEST(SolverEngine, AnOutletOfASplitTableTakesNoMoreThanItsCellHolds)
{
  for (double flow : {1, 3, 12, 20}) {
    // The split table is 100 ft2 throughout, less the 90 ft2 lost above 1 ft: 800 - 7 * 90 = 170
    // ft3. The flows ask for 60, 180, 720 and 1200 ft3, which lie below the 170, just above it,
    // and on either side of the 800.
    auto region = onecell({{0, 0}, {1, 100}, {10, 190}}, 8);
    gridbathymetry::preprocessbathcellsnp(region->geom2d.bathygeom);
    solverregion2d::initregionsolver(*region, 1);
    regions::start(*region, std::vector<double>{8});
    hydraulicsetup::sethydraulicsextbdryflow(region->setup, Array1<int>{regions::edgecell(*region, 10, 5)});
    region->setup.cellextbdryflowval.fill(flow);
    regions::step(*region, 60);
    EXPECT_GT(outflow(*region), 0) << flow;
    EXPECT_NEAR(solverengine::getvolume(region->solver) + 60 * outflow(*region), 170, 1e-6) << flow;
  }
}

// A cell that gives 5 ft3/s over the step and receives 3.
TEST(SolverEngine, CutsOutflowsToWhatACellCanGive)
{
  auto region = onecell({{0, 0}, {1, 100}}, 0.5);
  solvercontroltype& control = region->control;
  hydraulicsetuptype& setup = region->setup;
  // No step is run here, so dt is set by hand: 50 ft3 over 10 s are the 5 ft3/s.
  solvercontrol::initsolvercontroldt(control, 10);
  const Array1<int> inner{1}, edge{regions::edgecell(*region, 0, 5)}, face{setup.facefrombdrycell(edge(1))};
  hydraulicsetup::sethydraulicsintbdryflow(setup, inner);
  hydraulicsetup::sethydraulicsextbdryflow(setup, edge);
  hydraulicsetup::sethydraulicsextbdryflowvel(setup, edge, face);
  setup.cellintbdryflowval(1) = 10;
  setup.cellextbdryflowval(1) = 10;
  setup.cellextbdryflowvelval(1, 1) = 20;
  setup.cellextbdryflowvelval(2, 1) = 2;
  // The requests are not set again between the calls, yet the flows rise from 8 to 10 and from 5
  // to 7. The limit therefore has to start from what was first asked, not from the last cut. The
  // inner flow may use store and inflow: 5 + 3 = 8, then 5 + 7 = 12, more than the 10 asked.
  // Velocities are cut in the ratio of their flows.
  const auto expectflows = [&](double received, bool isfirst, double internal, double external) {
    regions::inflow(*region, 1, received);
    setup.hasintbdryflow = true;
    solverengine::limitsolverflowbc(region->solver, control, setup, isfirst);
    EXPECT_NEAR(setup.cellintbdryflowval(1), internal, 1e-12);
    EXPECT_NEAR(setup.cellextbdryflowval(1), external, 1e-12);
    EXPECT_NEAR(setup.cellextbdryflowvelval(1, 1), external, 1e-12);
    EXPECT_NEAR(setup.cellextbdryflowvelval(2, 1), external / 10, 1e-12);
  };
  expectflows(3, true, 8, 5);
  expectflows(7, false, 10, 7);
}

// The films above it run dry within the step.
TEST(SolverEngine, AWithdrawalMakesNoWater)
{
  const auto region = regions::flat(meshes::rectangle(3, 1, 10, 10), {0.4, 1.2, 1.4});
  regions::start(*region, std::vector<double>{0.44, 1.21, 1.47});
  hydraulicsetup::sethydraulicsintbdryflow(region->setup, Array1<int>{1});
  double before = solverengine::getvolume(region->solver);
  for (int step = 1; step <= 3; ++step) {
    // Limiting writes the granted flow over the one asked, so the request is renewed. It is for 36
    // ft3 a step, and the films hold 4 + 1 + 7 = 12 at the start.
    region->setup.cellintbdryflowval.fill(0.6);
    regions::step(*region, 60);
    EXPECT_LE(solverengine::getvolume(region->solver), before + 1e-9) << step;
    before = solverengine::getvolume(region->solver);
  }
}

// A death test matches what the child process writes to standard error, so the child first sends
// its standard output there.
TEST(SolverEngineDeathTest, RefusesAnUnknownEquationSet)
{
  auto region = twobasins();
  region->control.solvertype = 4;
  EXPECT_EXIT(
      {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        solverregion2d::initregionsolver(*region, 1);
      },
      testing::ExitedWithCode(1), "^ ERROR: SolverEngine: There is no equation set 4: region: Basin A\n");
}

TEST(SolverEngineDeathTest, EndsTheProcessAboveAMillionFeet)
{
  auto region = onecell({{0, 0}, {1, 100}}, 0);
  // 1e8 ft3 on 100 ft2 are exactly 1e6 ft, which still passes; the table goes on above its last
  // row with the same area. The 2 ft of the next step cross the limit.
  regions::inflow(*region, 1, 1e7);
  regions::step(*region, 10);
  EXPECT_EQ(region->solver.cellh(1), 1e6);
  regions::inflow(*region, 1, 20);
  EXPECT_EXIT(
      {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        regions::step(*region, 10);
      },
      testing::ExitedWithCode(1), "^ ERROR: Q2D_SOLVE_IS_UNSTABLE: name: Basin A DATE_TIME: \n");
}
