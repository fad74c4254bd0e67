/*
 * Runs whole sediment steps on small regions and checks that mass is kept between water, bed and
 * outlet, that rock limits erosion, and that the terrain follows the bed. Two settings carry most
 * tests: a closed tank, whose erosion potentials and deposition coefficients are put in by hand so
 * that results can be calculated, and a hillside with an outlet, where the flow sets them.
 * Settings are mostly made between building a region and checking it, since the check derives
 * limits and layers from them. A global switch selects the semi-coupled bed change and has to be
 * off again for the other tests.
 */
#include "Sediment/src/Engine/SedEngineStep.h"

#include "Common/src/FileUnits.h"
#include "Sediment/src/Engine/SedEngineBalance.h"
#include "Sediment/src/Engine/SedEngineBedChange.h"
#include "Sediment/src/Engine/SedEngineBedSlope.h"
#include "Sediment/src/Processes/SedCoeffDataEros.h"
#include "Sediment/src/Terrain/SedBathySetters.h"
#include "Solver/src/Setup/SolverControlCards.h"
#include "tests/support/Cards.h"
#include "tests/support/Logs.h"
#include "tests/support/Sediment.h"
#include "tests/support/Stops.h"

#include <functional>

using namespace surface;
using namespace surface::sedcontrolmodule;
using namespace surface::sedenginemodule;
using sediment::basin;

namespace {

using values = std::vector<double>;

// With the least and the largest number equal, the count is fixed and convergence cannot end the
// step early.
void setiterations(basin& subbasin, int count)
{
  setsedcontrolmaxouteriterations(subbasin.control, count);
  setsedcontrolminouteriterations(subbasin.control, count);
}

// A closed cell of 100 ft2 under a foot of clear water, on a bed of dry density 2.
std::unique_ptr<basin> tank(const values& diameters = {0.25, 1})
{
  auto flow = regions::flat(meshes::rectangle(1, 1, 10, 10), {0});
  regions::start(*flow, values{1});
  auto built = sediment::build(std::move(flow), {.diameters = diameters});
  sedbedmodule::setsedbedlayerthicknessactiveinactive(built->bed, 0.2, 0.8);
  sedbedmodule::setsedbeddrydensityconst(built->bed, 2);
  return built;
}

// A step with these erosion potentials and deposition coefficients in place of the flow's.
void steptank(basin& subbasin, double dt, const values& potentials = {0.002, 0.0005},
              const values& coefficients = {0.01, 0.1})
{
  sediment::stepflow(subbasin, dt);
  subbasin.control.dt = dt;
  // The order matters: the preprocessing works out coefficients from the flow, so the given ones
  // are written after it, and the erosion rates and source terms are computed again from them
  // before the step is completed.
  preprocesssedengine(subbasin.engine, subbasin.control, subbasin.setup);
  const seddataloadcelltype load = subbasin.coeff.seddatatot.cells(1);
  for (int g = 1; g <= subbasin.grains.numgrains; ++g) {
    load.erospot(g, 1) = load.erospotwet(g, 1) = potentials[g - 1];
    load.depocoeff(g, 1) = coefficients[g - 1];
  }
  computesedengineerosrate(subbasin.engine, subbasin.control, subbasin.setup);
  sedcoeffdatamodule::computesedcoeffdatasourcesinktot(subbasin.coeff, subbasin.control);
  // For class 1 with the defaults and one iteration: half the bed times 0.002 * 60 s gives 0.06,
  // divided by 1 + 60 * 0.01 for the deposition, so the foot of water ends at 0.0375 slug/ft3.
  completesedtimestep(subbasin.engine, subbasin.control, subbasin.setup, subbasin.conv);
}

// In the water of all cells, slug.
double suspended(const basin& subbasin, int grain)
{
  double mass = 0;
  for (int j = 1; j <= subbasin.size.numcellsint; ++j)
    mass += solverengine::getcellvolume(subbasin.flow->solver, j) *
            subbasin.engine.tranenginetot.cellstate(j, grain);
  return mass;
}

// In the last step, slug.
double bedgain(const basin& subbasin, int grain)
{
  double mass = 0;
  // Sums over sub-regions, not cells, because each has its own area and bed change. Erosion gives
  // a negative result, so in a closed region this is minus the change of `suspended`.
  for (int s = 1; s <= subbasin.size.numsedsubcelltotal; ++s)
    mass += subbasin.bathy.subcelldiffarea(s) * subbasin.bathy.subcelldeltambk(grain, s);
  return mass;
}

double firstfraction(const basin& subbasin) { return subbasin.bed.cells(1).subregions(1).fracgrain(1, 1); }

// From a file that the other region has written.
void restart(basin& subbasin, basin& other)
{
  constexpr int unit = 41;
  const std::string file = logs::fresh("engine.restart");
  connectunit(unit, file, Opening::overwrite);
  sedregionmodule::writesedregion(other.region, unit);
  // The same unit is connected again for reading, which puts it at the start of what was just
  // written.
  connectunit(unit, file, Opening::read);
  sedregionmodule::restartsedregion(subbasin.region, unit);
}

// Keeps the global switch on for as long as the object lives, and turns it off even when a failed
// assertion leaves the test early. It resets to false and not to the former value, so guards must
// not be nested.
struct semicoupled {
  semicoupled() { isbedchangesortsemicoupled = true; }
  ~semicoupled() { isbedchangesortsemicoupled = false; }
};

// Cells of 30 ft on a bumpy slope, with an outlet along its foot.
std::unique_ptr<basin> hillside(int nx, int ny, int subregions = 1, const std::string& flowcards = "")
{
  const meshes::hostarrays mesh = meshes::rectangle(nx, ny, 30, 30);
  values beds;
  // Each cell is 0.6 ft lower than the one before it in its row, a slope of 0.02 that the outlet
  // gradient repeats. The sine adds bumps of up to 0.2 ft that are the same in each run.
  for (int j = 0; j < nx * ny; ++j) beds.push_back(0.6 * (nx - j % nx) + 0.2 * std::sin(j * j));
  auto flow = std::make_unique<solverregiontype>();
  // The cards are read before the region is built, so that it is built for the chosen solver.
  if (!flowcards.empty()) solvercontrol::readsolvercontrol(flow->control, cards::open(flowcards));
  regions::build(*flow, mesh, tables::hollow(mesh, beds, 0.2));
  Array1<int> outlet(ny);
  // Edges are found by a point on them: the middle of each 30 ft side, at 15, 45, 75 ft and so on
  // along the foot.
  for (int i = 1; i <= ny; ++i) outlet(i) = regions::edgecell(*flow, 30 * nx, 30 * i - 15);
  hydraulicsetup::sethydraulicsextbdryfgrad(flow->setup, outlet);
  flow->setup.cellextbdryfgradval.fill(-0.02);
  return sediment::build(std::move(flow), {.diameters = {0.1, 0.15, 0.25}, .subregions = subregions});
}

// Half an hour of 2 in/h, and as long a withdrawal. Answers the worst share of a class's erosion that is
// neither in the water, on the bed nor gone through the outlet.
double stormimbalance(basin& subbasin, double dt)
{
  const int classes = subbasin.grains.numgrains;
  values balance(classes), moved(classes);
  subbasin.control.trancontroltot.maxstate.fill(largestnumber); // the last film of water may hold any load
  Array2<double> leaving(subbasin.size.numcells, classes);
  for (double time = 0; time < 3600; time += dt) {
    // Water is taken out twice as fast as it rained, so cells run dry while they still carry
    // sediment. Rain is 2 * 900 / 43200 = 0.042 ft3/s for each cell.
    for (int j = 1; j <= subbasin.size.numcellsint; ++j)
      regions::inflow(*subbasin.flow, j, (time < 1800 ? 2 : -4) * 900 / 43200.0);
    sediment::step(subbasin, dt);
    postprocesssedenginebdrydischargetot(subbasin.engine, subbasin.control, subbasin.setup, leaving);
    for (int g = 1; g <= classes; ++g) {
      // Bed gain and outflow add up over the steps, whereas the water's content is a state and is
      // added once, after the last step.
      balance[g - 1] += bedgain(subbasin, g) + dt * sedimentlibrarymodule::sum(leaving.column(g));
      moved[g - 1] += std::abs(bedgain(subbasin, g));
    }
  }
  // Without cells that have dried, the balance would say nothing about the handling of their load.
  EXPECT_GT(subbasin.coeff.numcellsinactive, 0);
  double worst = 0;
  for (int g = 1; g <= classes; ++g) {
    const double share = std::abs(balance[g - 1] + suspended(subbasin, g)) / moved[g - 1];
    if (!(share <= worst)) worst = share;
  }
  return worst;
}

} // namespace

// The balances of the tank, solved apart from this code.
TEST(SedimentStep, TheBedLosesWhatTheWaterGainsAfterAnyNumberOfIterations)
{
  // One iteration erodes with the starting half and leaves a fraction of 0.455804: class 1 has 0.2
  // - 0.0375 left in the top layer, and 0.01982 comes up from below to refill it to 0.4. The
  // second pass erodes with that fraction and leaves 0.460184, and the third ends at 0.0375 *
  // 0.460184 / 0.5 = 0.0345138.
  const struct {
    int iterations;
    values potentials;
    double concentration, change, fraction;
  } cases[] = {{1, {0.002, 0.0005}, 0.0375, -0.01875, 0.455804},
               {3, {0.002, 0.0005}, 0.0345138, -0.0172569, 0.459750},
               {3, {0.01, 1}, 0.0356273, -0.0178136, 1}}; // more than the water holds; from a run
  for (const auto& expected : cases) {
    const auto subbasin = tank();
    setiterations(*subbasin, expected.iterations);
    sediment::check(*subbasin);
    steptank(*subbasin, 60, expected.potentials);
    EXPECT_EQ(subbasin->conv.iterouter, expected.iterations);
    EXPECT_NEAR(subbasin->engine.tranenginetot.cellstate(1, 1), expected.concentration, 1e-7);
    // Mass per area over the density of 2 gives the thickness: 0.0375 / 2 = 0.01875 ft.
    EXPECT_NEAR(subbasin->bathy.subcelldeltazbk(1, 1), expected.change, 1e-7);
    EXPECT_NEAR(firstfraction(*subbasin), expected.fraction, 1e-6);
    for (const int g : {1, 2}) EXPECT_NEAR(suspended(*subbasin, g), -bedgain(*subbasin, g), 1e-12);
  }
}

TEST(SedimentStep, EveryTimeSchemeSettlesOnTheBedWhatLeavesTheWater)
{
  // The tank starts with 1 slug, and 0.05 * 10 s = 0.5 is the share to settle. Implicit leaves 1 /
  // 1.5, so a third settles; the centred scheme leaves 0.75 / 1.25 = 0.6; explicit leaves 0.5. The
  // bed must use the same weighting as the water, or mass would appear or vanish.
  for (const auto& [theta, settled] : {std::pair{1.0, 1.0 / 3}, {0.5, 0.4}, {0.0, 0.5}}) {
    const auto subbasin = tank({0.25});
    transportcontrol::settrancontrolcranknicolson(subbasin->control.trancontroltot, theta);
    sedsetupmodule::setsedsetupcontotiniconst(subbasin->setup, 0.01);
    sediment::check(*subbasin);
    steptank(*subbasin, 10, {0}, {0.05});
    EXPECT_NEAR(1 - suspended(*subbasin, 1), settled, 1e-12) << theta;
    EXPECT_NEAR(bedgain(*subbasin, 1), settled, 1e-12) << theta;
  }
}

TEST(SedimentStep, AStormOnAHillsideThatDriesAgainKeepsEveryClass)
{
  // Each case changes one setting that takes its own path through the bed change. At 300 s the
  // whole storm is 12 steps.
  const struct {
    const char* name;
    double dt;
    int subregions;
    std::function<void(basin&)> choose;
  } cases[] = {{"short steps", 20, 1, [](basin&) {}},
               {"long steps", 300, 1, [](basin&) {}},
               {"no sorting", 300, 1, [](basin& b) { setsedcontrolupdatebedgradation(b.control, false); }},
               {"three iterations", 300, 1, [](basin& b) { setiterations(b, 3); }},
               {"sub-regions", 300, 3, [](basin&) {}},
               {"variable density", 300, 2,
                [](basin& b) { setsedcontroldrydensitymethodname(b.control, "VARIABLE"); }},
               {"bed slope", 300, 2, [](basin& b) { setsedcontrolcoeffbedslopebase(b.control, 0.5); }},
               {"moving bed", 300, 1, [](basin& b) {
                  setsedcontrolupdatebedelevation(b.control, true);
                  setsedcontroldepthchangeconccorr(b.control, true);
                }}};
  for (const auto& given : cases) {
    const auto subbasin = hillside(12, 6, given.subregions);
    // Before the check, which works with the settings it finds.
    given.choose(*subbasin);
    sediment::check(*subbasin);
    EXPECT_LT(stormimbalance(*subbasin, given.dt), 1e-10) << given.name;
  }
}

TEST(SedimentStep, SoItDoesBehindShallowWaterAndMud)
{
  const std::string mud = "NON_NEWTONIAN_BEGIN\nMETHOD BINGHAM\nCONCENTRATION_CONSTANT 0.3\n"
                          "YIELD_STRESS_CONSTANT 1 Pa\nMIXTURE_DYNAMIC_VISCOSITY_CONSTANT 0.02\nEND\n";
  // The first two choose another flow solver, the third keeps the default solver and makes the
  // fluid a Bingham mud.
  for (const std::string& flowcards : {std::string("SOLVER SWE\n"), std::string("SOLVER ALT\n"), mud}) {
    const auto subbasin = hillside(8, 4, 1, flowcards);
    sediment::check(*subbasin);
    EXPECT_LT(stormimbalance(*subbasin, 10), 1e-10) << flowcards;
  }
}

TEST(SedimentStep, TheLoadOfWaterThatSoaksAwayLiesOnTheBed)
{
  const auto subbasin = tank();
  regions::start(*subbasin->flow, values{0.1});
  sedsetupmodule::setsedsetupcontotiniconst(subbasin->setup, 0.005);
  sediment::check(*subbasin);
  // 1 ft3/s for 60 s is more than the 10 ft3 in the tank, so the cell dries within the first step.
  regions::inflow(*subbasin->flow, 1, -1);
  sediment::step(*subbasin, 60);
  // 10 ft3 with 0.005 of each of two classes hold 0.1 slug, which at density 2 on 100 ft2 is
  // 0.0005 ft.
  EXPECT_NEAR(subbasin->bathy.subcelldeltazb(1), 0.0005, 1e-15);
  sediment::step(*subbasin, 60);
  // The load has been laid down once; a dry cell must not get it again.
  EXPECT_EQ(subbasin->bathy.subcelldeltazb(1), 0);
}

TEST(SedimentStep, TheLayersOfADryCellRest)
{
  const auto subbasin = tank();
  sedbedmodule::setsedbedlayerthicknessconst(subbasin->bed, 1);
  sediment::check(*subbasin);
  sediment::step(*subbasin, 60);
  regions::inflow(*subbasin->flow, 1, -10);
  sediment::step(*subbasin, 60, 10);
  const View1<const double> layers = subbasin->bed.layerthickness.column(1);
  // Five layers of 1 ft were given. The top two take the active and inactive thickness, the last
  // takes up the rest, and the sum stays 5 ft. Ten dry steps must leave it so.
  EXPECT_EQ(values(layers.begin(), layers.end()), (values{0.2, 0.8, 1, 1, 2}));
}

TEST(SedimentStep, TheWaterGetsNoMoreThanLiesOnTheRock)
{
  const auto subbasin = tank();
  sedbathymodule::setsedbathyhardbottomelevationconst(subbasin->bathy, -0.005);
  setiterations(*subbasin, 3);
  sediment::check(*subbasin);
  // Set again after the check, so that the layers add up to far more than the 0.005 ft above the
  // rock, and saved for the step to start from.
  sedbedmodule::setsedbedlayerthicknessactiveinactive(subbasin->bed, 0.2, 0.8);
  savesedenginebed(subbasin->engine, subbasin->setup);
  steptank(*subbasin, 60);
  const double gained = suspended(*subbasin, 1) + suspended(*subbasin, 2);
  EXPECT_NEAR(gained, 0.00955097, 1e-8); // from a run
  EXPECT_NEAR(bedgain(*subbasin, 1) + bedgain(*subbasin, 2), -gained, 1e-14);

  const sedbathycelltype cell = subbasin->bathy.cells(1);
  // The change asks for 0.01 ft where 0.005 ft lies on the rock. Both classes are cut by the same
  // factor of one half, to -0.004 and -0.001, so their shares in the change stay.
  cell.subcelldeltazb(1) = -0.01, cell.subcelldeltazbk(1, 1) = -0.008, cell.subcelldeltazbk(2, 1) = -0.002;
  checksedenginehardbottom(subbasin->bathy, subbasin->coeff.seddatatot, subbasin->setup);
  EXPECT_NEAR(cell.subcelldeltazbk(1, 1), -0.004, 1e-10);
  EXPECT_NEAR(cell.subcelldeltazbk(2, 1), -0.001, 1e-10);
}

TEST(SedimentStep, RockAndASingleClassSettleTheNumberOfIterations)
{
  const struct {
    int classes, most;
    bool onrock;
    int fewestafter, mostafter;
  } cases[] = {{2, 1, true, 2, 3}, {2, 10, true, 3, 10}, {1, 5, false, 1, 1}, {2, 5, false, 1, 5}};
  for (const auto& given : cases) {
    const auto subbasin = given.classes == 1 ? tank({0.25}) : tank();
    if (given.onrock) sedbathymodule::setsedbathyhardbottomelevationconst(subbasin->bathy, -1);
    setsedcontrolmaxouteriterations(subbasin->control, given.most);
    sediment::check(*subbasin);
    EXPECT_EQ(subbasin->control.minouteriter, given.fewestafter);
    EXPECT_EQ(subbasin->control.maxouteriter, given.mostafter);
  }
}

TEST(SedimentStep, TheConvergenceRecordFollowsALimitThatRisesAfterTheCheck)
{
  const auto subbasin = hillside(4, 2);
  setsedcontroltransportmodelname(subbasin->control, "BED");
  sediment::check(*subbasin);
  // Chosen after the check, so the limit that the check left behind is out of date and the step
  // has to bring the record up to 10.
  transportcontrol::settrancontroladvectionschemename(subbasin->control.trancontrolbed, "MINMOD");
  regions::inflow(*subbasin->flow, 1, 5);
  sediment::step(*subbasin, 10, 3);
  EXPECT_EQ(subbasin->conv.maxouteriter, 10);
  EXPECT_EQ(subbasin->engine.tranenginetot.numstates, 0) << "results would read an engine that never steps";
  EXPECT_EQ(bedgain(*subbasin, 1), 0);
}

TEST(BedSlope, SubRegionsShareTheNetFluxByDepthAndWetArea)
{
  const meshes::hostarrays mesh = meshes::rectangle(2, 1, 10, 10);
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, tables::hollow(mesh, {0, 1}, 1));
  regions::start(*flow, values{4, 4});
  const auto subbasin = sediment::build(std::move(flow), {.diameters = {0.01, 1}, .subregions = 2});
  setsedcontrolcoeffbedslopebase(subbasin->control, 0.5);
  sediment::check(*subbasin);
  sediment::step(*subbasin, 1);

  const gridgeomtype& geometry = subbasin->flow->geom2d.gridgeom;
  const int face = gridgeometry::getfacenexttocells(geometry, 1, 2);
  // A positive flux goes into the cell on the left of the face. Which of the two cells that is
  // depends on the mesh, so the sign is chosen to bring 0.2 into cell 1 either way.
  const double intofirst = geometry.facelcell(face) == 1 ? 0.2 : -0.2;
  subbasin->coeff.facebedslopeflux(2, face) = intofirst;
  const sedbathycelltype cell = subbasin->bathy.cells(1);
  // Under a level of 4 ft the sub-regions are 4 ft and 1 ft deep. The flux of 0.2 over 100 ft2
  // averages 0.002, and the square roots of the depths share it 2 to 1: 0.00266667 and 0.00133333.
  cell.subcellzb(1) = 0, cell.subcellzb(2) = 3;
  cell.subcelldiffarea.fill(50);
  const View2<const double> term = subbasin->coeff.cells(1).bedslopeterm;
  computesedenginebedslopetermcell(subbasin->engine, subbasin->coeff, 0.5, 1);
  EXPECT_NEAR(term(2, 1), 0.00266667, 1e-8);
  EXPECT_NEAR(term(2, 2), 0.00133333, 1e-8);
  // The dry sub-region gets nothing, so the wet one takes all: 0.2 / 50 = 0.004. The divisor is
  // its full area, not the wet quarter.
  cell.subcellfracwet(1) = 0.25, cell.subcellfracwet(2) = 0;
  computesedenginebedslopetermcell(subbasin->engine, subbasin->coeff, 0.5, 1);
  EXPECT_NEAR(term(2, 1), 0.004, 1e-15);
  EXPECT_EQ(term(2, 2), 0);
}

TEST(BedSlope, SandDriftsDownhillUnlessItsCellIsOnRock)
{
  for (const bool onrock : {false, true}) {
    auto flow = regions::flat(meshes::rectangle(3, 1, 10, 10), {0.2, 0.1, 0});
    regions::start(*flow, values{1, 1, 1});
    regions::inflow(*flow, 1, 30);
    const auto subbasin = sediment::build(std::move(flow), {.diameters = {0.01, 1}});
    sedsetupmodule::setsedsetupcontotiniconst(subbasin->setup, 0.01);
    if (onrock)
      sedbathymodule::setsedbathyhardbottomelevationconst(subbasin->bathy, 0.2); // raises all beds to it
    // Lowers the rock again under cells 2 and 3, while their beds stay raised; cell 1 alone is
    // left lying on it.
    if (onrock) subbasin->bathy.subcellhardzb(2) = subbasin->bathy.subcellhardzb(3) = -1;
    sediment::check(*subbasin);
    setsedcontrolcoeffbedslopebase(subbasin->control, 0.5); // also after the check
    sediment::step(*subbasin, 1, 2);
    const double given = -subbasin->coeff.bedslopeterm(2, 1);
    // Rounding may leave a trace, so the cell on rock is held to a tiny amount and not to exactly
    // zero.
    EXPECT_TRUE(onrock ? std::abs(given) < 1e-14 : given > 1e-8) << given;
    EXPECT_GT(subbasin->coeff.bedslopeterm(2, 3), 0);
    setsedcontrolcoeffbedslopebase(subbasin->control, 0);
    sediment::step(*subbasin, 1);
    // With the coefficient at 0 the term must be cleared, or the one from the steps before would
    // go on moving sand.
    EXPECT_EQ(subbasin->coeff.bedslopeterm(2, 3), 0);
  }
}

// The balances of the tank, solved apart from this code.
TEST(SemiCoupled, ErodesByTheNewFractionsAndMeetsTheOtherPathInTheEnd)
{
  const auto fractionafter = [](int iterations, const char* density) {
    const auto subbasin = tank();
    // Gives the grains the density of the bed, so that a density computed from the mixture is also
    // 2 and both methods must give the same numbers.
    sedgrainsmodule::setsedgrainsdrydensityconst(subbasin->grains, 2);
    sedgrainsmodule::checksedgrains(subbasin->grains);
    setsedcontroldrydensitymethodname(subbasin->control, density);
    setiterations(*subbasin, iterations);
    sediment::check(*subbasin);
    steptank(*subbasin, 60);
    if (iterations == 1) {
      // Water and bed differ after one iteration: the water gained by the old fraction of 0.5, the
      // bed loses by the new one, 0.462782. Per ft2 that is 0.0225 settled less 0.12 * 0.462782
      // eroded, or -0.0330338, against 0.0375 in the water. More iterations close the gap.
      EXPECT_NEAR(bedgain(*subbasin, 1), -3.303383, 1e-6) << density;
      EXPECT_NEAR(bedgain(*subbasin, 2), -0.325940, 1e-6) << density;
      EXPECT_NEAR(suspended(*subbasin, 1), 3.75, 1e-12) << density;
    }
    return firstfraction(*subbasin);
  };
  // Must run before the switch goes on, as it is the result of the other path that the
  // semi-coupled one is held against.
  EXPECT_NEAR(fractionafter(30, "CONSTANT"), 0.459789, 1e-6);
  const semicoupled on;
  for (const char* density : {"CONSTANT", "VARIABLE"}) {
    // The answer is not used; the call is there for the expectations inside the function.
    fractionafter(1, density);
    EXPECT_NEAR(fractionafter(30, density), 0.459789, 1e-6) << density;
  }
}

TEST(SemiCoupled, NoKernelCutsIntoTheRockOrLosesItsNumbers)
{
  const semicoupled on;
  for (const char* density : {"NONE", "CONSTANT", "VARIABLE"})
    for (const bool sorts : {false, true})
      for (const double cover : {0.0, 0.005, 0.21, 5.0}) {
        SCOPED_TRACE(testing::Message() << density << " " << sorts << " " << cover);
        const auto subbasin = tank();
        setsedcontroldrydensitymethodname(subbasin->control, density);
        setsedcontrolupdatebedgradation(subbasin->control, sorts);
        sedbathymodule::setsedbathyhardbottomelevationconst(subbasin->bathy, -cover);
        sediment::check(*subbasin);
        // At half of each class these would take 0.375 / 2 + 0.09375 / 2 = 0.234 ft, enough to cut
        // through a cover of 0.21 ft if nothing held it.
        steptank(*subbasin, 60, {0.02, 0.005}, {0.01, 0.01});
        const sedbathycelltype cell = subbasin->bathy.cells(1);
        EXPECT_GE(cell.subcelldeltazb(1), -cover - 1e-10);
        EXPECT_TRUE(cover == 0 || cell.subcelldeltazb(1) < 0);
        EXPECT_NEAR(cell.subcelldeltazbk(1, 1) + cell.subcelldeltazbk(2, 1), cell.subcelldeltazb(1), 1e-14);
        // A layer that is emptied down to the rock could divide by zero here; a NaN would fail
        // this comparison.
        EXPECT_NEAR(sedimentlibrarymodule::sum(subbasin->bed.cells(1).subregions(1).fracgrain.column(1)), 1,
                    1e-12);
      }
}

TEST(SemiCoupled, SandThatSlidOntoBareRockKeepsItsFractions)
{
  const semicoupled on;
  const auto subbasin = tank();
  setsedcontroldrydensitymethodname(subbasin->control, "VARIABLE");
  sedbathymodule::setsedbathyhardbottomelevationconst(subbasin->bathy, 0);
  sediment::check(*subbasin);
  // The check left no sand on the rock, so the layer and the bed level are raised together by
  // hand.
  subbasin->bathy.subcellzb(1) = subbasin->bed.layerthickness(1, 1) = 0.01;
  subbasin->bed.cells(1).subregions(1).fracmass.column(1).fill(1e-20); // what an emptied layer holds
  savesedenginebed(subbasin->engine, subbasin->setup);
  steptank(*subbasin, 60, {0, 0});
  // Nothing is eroded and the water is clear, so the fractions must stay at one half and not be
  // worked out anew from the tiny masses.
  EXPECT_NEAR(firstfraction(*subbasin), 0.5, 1e-12);
}

TEST(MovingBed, TheWaterKeepsItsLoadAndTheFlowSeesTheNewBed)
{
  const auto subbasin = tank();
  setsedcontrolupdatebedelevation(subbasin->control, true);
  setsedcontroldepthchangeconccorr(subbasin->control, true);
  sediment::check(*subbasin);
  steptank(*subbasin, 60);
  const double change = subbasin->bathy.subcelldeltazb(1);
  // Both classes count: (0.0375 + 0.00214286) / 2 ft.
  EXPECT_NEAR(change, -0.01982143, 1e-8);
  EXPECT_NEAR(subbasin->flow->geom2d.bathygeom.cellz(1), change, 1e-12);
  // The level stays and the bed sinks, so the volume grows to 101.98 ft3. The mass of 3.75 slug
  // must not grow with it, which means the concentration is lowered to match.
  EXPECT_NEAR(solverengine::getcellvolume(subbasin->flow->solver, 1), 100 * (1 - change), 1e-10);
  EXPECT_NEAR(suspended(*subbasin, 1), 3.75, 1e-12);
}

TEST(MovingBed, ADryCellThatConsolidatesGetsLowerAndStaysDry)
{
  const auto subbasin = tank();
  regions::start(*subbasin->flow, values{0});
  setsedcontrolupdatebedelevation(subbasin->control, true);
  setsedcontrolconsolidationtable(subbasin->control, Array1<double>{1, 100}, Array1<double>{2, 3});
  sediment::check(*subbasin);
  sediment::step(*subbasin, 9, 2);
  const double thickness = sedimentlibrarymodule::sum(subbasin->bed.layerthickness.column(1));
  EXPECT_LT(thickness, 3);
  // The layers were 3.4 ft thick with the bed at 0, so the terrain has to sink by what they lost.
  EXPECT_NEAR(subbasin->flow->geom2d.bathygeom.cellz(1), thickness - 3.4, 1e-12);
  EXPECT_EQ(solverengine::getcellvolume(subbasin->flow->solver, 1), 0);
}

TEST(MovingBed, AStormMovesTheTerrainByTheBedChangeOfItsSteps)
{
  const auto subbasin = hillside(8, 4, 2);
  setsedcontrolupdatebedelevation(subbasin->control, true);
  setsedcontroldepthchangeconccorr(subbasin->control, true);
  sediment::check(*subbasin);
  const auto bedvolume = [&] {
    // Level times area differs from the true volume by a constant, which drops out of the
    // difference taken below.
    return sedimentlibrarymodule::dot(subbasin->bathy.subcellzb, subbasin->bathy.subcelldiffarea);
  };
  const double before = bedvolume();
  double mass = 0;
  for (int step = 1; step <= 60; ++step) {
    // Cell 9 is the upper end of the second row, so the water runs down the whole slope before it
    // is withdrawn.
    regions::inflow(*subbasin->flow, 9, step <= 40 ? 5 : -5);
    sediment::step(*subbasin, 10);
    for (const int g : {1, 2, 3}) mass += bedgain(*subbasin, g);
  }
  // At least 1 slug must have gone, or the comparison that follows would hold for a bed that
  // hardly moved.
  EXPECT_LT(mass, -1);
  // One density serves for the whole bed because the fractions do not change it here.
  EXPECT_NEAR((bedvolume() - before) * subbasin->bed.drydensityexch(1, 1), mass, 1e-8);
}

TEST(MovingBed, AFaceSinksWithTheBankThatSlides)
{
  const meshes::hostarrays mesh = meshes::rectangle(6, 1, 10, 10);
  const gridgeomtype gridgeom = meshes::build(mesh);
  const int free = gridgeometry::getfacenexttocells(gridgeom, 1, 2);
  const int onrock = gridgeometry::getfacenexttocells(gridgeom, 2, 3);
  const int levee = gridgeometry::getfacenexttocells(gridgeom, 5, 6);
  const values beds = {0, 20, 0, 0, 0, 0};
  for (const bool isrough : {false, true})
    for (const double level : {0, 25}) {
      SCOPED_TRACE(testing::Message() << isrough << " " << level);
      tables::hostarrays rows = isrough ? tables::hollow(mesh, beds, 2) : tables::flat(mesh, beds);
      // A face has eight values in this table, starting at 8 * (face - 1). Raising two of them by
      // 3 puts the face at 3 ft between beds at 0.
      for (const int elevation : {0, 4}) rows.faceareaelevval[8 * (levee - 1) + elevation] += 3;
      auto flow = std::make_unique<solverregiontype>();
      regions::build(*flow, mesh, rows);
      if (level > 0) regions::start(*flow, values(6, level));
      const auto subbasin = sediment::build(std::move(flow), {.subregions = 2});
      setsedcontrolupdatebedelevation(subbasin->control, true);
      setsedcontrolavalanchemaxiterations(subbasin->control, 200);
      // Allows this face to sink by 1 ft, from 20 to 19, while the bank beside it slides further.
      sedbathymodule::setsedbathyfacehardbottomdepth(subbasin->bathy, onrock, 1);
      sediment::check(*subbasin);
      sediment::step(*subbasin, 1);
      const bathymetry& bed = subbasin->flow->geom2d.bathygeom;
      EXPECT_LT(bed.cellz(2), 12);
      // The free face follows the bank, the one on rock stops at 19, and the levee keeps its 3 ft
      // because a face must not be pulled down to cells that did not slide.
      EXPECT_NEAR(bed.facez(free), bed.cellz(2), 1e-12);
      EXPECT_NEAR(bed.facez(onrock), 19, 1e-12);
      EXPECT_EQ(bed.facez(levee), 3);
    }
}

TEST(SedimentEngine, GoesOnFromTheEndOfTheSavedStep)
{
  const auto running = tank(), restored = tank();
  for (basin* subbasin : {running.get(), restored.get()}) sediment::check(*subbasin);
  for (int step = 1; step <= 3; ++step) {
    steptank(*running, 60);
    setsedcontrolinittype(running->control, transportcontrol::nextstep);
  }
  restart(*restored, *running);
  for (basin* subbasin : {running.get(), restored.get()}) steptank(*subbasin, 60);
  // Equal to the last bit: anything the step reads that the file does not carry would show up
  // here.
  EXPECT_EQ(suspended(*restored, 1), suspended(*running, 1));
  EXPECT_EQ(firstfraction(*restored), firstfraction(*running));
}

// The bed of the check must not matter, not even where the first step finds no water.
TEST(SedimentEngine, LiesOnTheSavedBed)
{
  const auto saved = hillside(4, 1), restored = hillside(4, 1);
  // All of class 3, unlike the saved bed, so that whatever survives from this region's own check
  // gives a different result.
  sedbedmodule::setsedbedfractionsconst(restored->bed, Array1<double>{0, 0, 1});
  for (basin* subbasin : {saved.get(), restored.get()}) {
    // Makes class 3 heavier, so the density worked out for a layer depends on its fractions and
    // tells the two beds apart.
    subbasin->grains.rhodry(3) *= 1.2;
    subbasin->bed.cells(1).subregions(1).layerdrydensity.fill(0); // not given
    setsedcontrolupdatebedgradation(subbasin->control, false);
    sediment::check(*subbasin);
  }
  restart(*restored, *saved);
  EXPECT_EQ(restored->bed.drydensityexch(1, 1), saved->bed.drydensityexch(1, 1));
  for (basin* subbasin : {saved.get(), restored.get()}) {
    regions::inflow(*subbasin->flow, 1, 20);
    sediment::step(*subbasin, 10, 30);
  }
  // The loads compared next must not both be zero.
  EXPECT_GT(suspended(*saved, 1), 0);
  for (const int g : {1, 2, 3}) EXPECT_DOUBLE_EQ(suspended(*restored, g), suspended(*saved, g)) << g;
}

TEST(SedimentEngine, AtCapacityErosionAndDepositionCancel)
{
  const auto subbasin = hillside(4, 1);
  sediment::check(*subbasin);
  regions::inflow(*subbasin->flow, 1, 20);
  // Just the flow is stepped; the sediment is then solved for once, as the state at capacity.
  for (int step = 1; step <= 30; ++step) sediment::stepflow(*subbasin, 10);
  solvesedenginecapacity(subbasin->engine, subbasin->control, subbasin->setup);
  const seddataloadcelltype load = subbasin->coeff.seddatatot.cells(3);
  // The ratio below needs an erosion rate above zero.
  EXPECT_GT(load.erosrate(1, 1), 0);
  EXPECT_NEAR(load.depocoeff(1, 1) * subbasin->engine.tranenginetot.cellstate(3, 1) / load.erosrate(1, 1), 1,
              1e-12);

  // The hillside has three classes and four cells, so class 4 is out of range, and for class 3 an
  // array of three values is one short.
  stops::expectstop([&] { setsedengineconctotarray_r(subbasin->engine, 4, Array1<float>(4)); },
                    "grain class");
  stops::expectstop([&] { setsedengineconctotarray_r(subbasin->engine, 3, Array1<float>(3)); },
                    "Fewer values");
}
