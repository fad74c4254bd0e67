// Erosion and deposition, and their results.
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Processes/SedCoeffDataDepo.h"
#include "Sediment/src/Processes/SedCoeffDataEros.h"
#include "Sediment/src/Terrain/SedBathySetters.h"
#include "tests/Sediment/Processes/Pools.h"
#include "tests/support/Stops.h"

using namespace pools;
using namespace sedcoeffdatamodule;

namespace {

// A slug weighs 32.174 lb, and 32.174 * 3600 s is this number.
constexpr double perhour = 115826.57480314959; // lb/(ft2 h) in a slug/(ft2 s)
constexpr double clay = 0.002, sand = 0.25;    // mm

void exchange(sediment::basin& basin)
{
  // Deposition coefficients come before the rates of deposition, which are these coefficients
  // times the concentrations.
  computesedcoeffdatadepotot(basin.coeff, basin.grains, basin.control, basin.setup);
  computesedcoeffdataerostot(basin.coeff, basin.grains, basin.control, basin.setup);
  computesedcoeffdatadeporatetot(basin.coeff, concentrations(basin));
}

// At a unit flow of 0.5 ft2/s the capacity is 0.004 slug/ft3, and the wet potential 2e-5 slug/(ft2 s).
void giveadaptation(sediment::basin& basin, water given = {})
{
  // The capacity is 0.002 / 0.5 = 0.004. The deposition coefficient is 0.1 * 0.05 = 0.005 ft/s,
  // and 0.005 * 0.004 gives the 2e-5, so at capacity the two sides cancel.
  fill(basin, given);
  setfallvelocity(basin, 0.05);
  basin.coeff.seddatatot.celladaptcoeff.fill(0.1);
  basin.coeff.seddatatot.tranpotwet.fill(0.002);
}

// In lb/ft2 and lb/(ft2 h).
void givemud(sedcoeffdatatype& coeff)
{
  // Between the thresholds the rate is 1 * (shear / 0.02 - 1). Above 0.05 that part stays at 1.5,
  // and 10 * (shear - 0.05) / 0.02 is added.
  setsedcoeffdatacritshearerosconst(coeff, 0.02);
  setsedcoeffdatacritshearmasserosconst(coeff, 0.05);
  setsedcoeffdataerosratecoeffconst(coeff, 1);
  setsedcoeffdatamasserosratecoeffconst(coeff, 10);
}

double weterosionof(sediment::basin& basin, water given)
{
  fill(basin, given);
  exchange(basin);
  Array1<double> result(1);
  // The last argument leaves the result in lb/(ft2 h), the units of givemud, so the expected
  // numbers can be read off its constants.
  postprocesssedcoeffdataerosratetotwetsum_d(basin.coeff, result, false);
  return result(1);
}

} // namespace

// The weights are worked out by hand.
TEST(SedCoeffDataExchange, ErosionAndDepositionBalanceAtCapacity)
{
  // The water covers all 100 ft2 of the first sub-region and 25 of the second, hence 1 and 0.25.
  // By depth they count as 32^(1/5) = 2 to 1; 125 / (2 * 100 + 1 * 25) = 0.5556 keeps the mean
  // over the water at 1, which makes 1.1111 and 0.25 * 0.5556 = 0.1389.
  const struct {
    int method;
    std::vector<double> weights;
  } cases[] = {{deposubcell::constant, {1, 0.25, 0}},
               {deposubcell::depthweighted, {1.111111, 0.1388889, 0}},
               {deposubcell::capacityweighted, {1, 0.25, 0}}};
  const auto basin = build({.diameters = {sand, 0.5}, .fractions = {0.3, 0.7}, .subregions = 3});
  sediment::check(*basin);
  giveadaptation(*basin, {.wetarea = 125});
  basin->coeff.sedhydro.subcelldepth = {32, 1, 0};
  const seddataloadcelltype load = basin->coeff.seddatatot.cells(1);
  for (const auto& [method, weights] : cases) {
    basin->control.deposubcellmethodid = method;
    exchange(*basin);
    computesedcoeffdatasourcesinktot(basin->coeff, basin->control);
    // Class 2 makes up 0.7 of the bed, yet its potential is the full 2e-5: the fraction is not
    // part of a potential. It does enter the equilibrium concentration checked below.
    expectvalues(load.erospotwet.row(2), {2e-5, 2e-5, 0}, 1e-15);
    for (int s = 1; s <= 3; ++s) expectclose(load.depocoeff(1, s), 0.005 * weights[s - 1]);
    expectclose(transportcoeffdata::computetrancoeffdataeqstatecellstate(basin->coeff.trancoeffdatatot, 1, 1),
                0.004 * 0.3);
  }
  // The second sub-region now carries three times as much. The mean is (100 * 1 + 25 * 3) / 125,
  // so the weights become 125 / 175 and 3 * 125 / 175, the latter on a quarter of the area.
  load.tranpotwet.column(2).fill(0.006);
  exchange(*basin);
  expectvalues(load.depocoeff.row(1), {0.005 * 125 / 175, 0.005 * 0.25 * 375 / 175, 0}, 1e-15);
}

TEST(SedCoeffDataExchange, SplittingAClassDoesNotChangeTheCapacity)
{
  for (const int law : {eros::foster, eros::alhamdan})
    for (const auto& diameters : {std::vector{sand}, {sand, 0.3}, {sand, 0.3, 0.4, 0.5, 0.6}})
      for (const double start : {0.0, 0.03}) {
        const auto basin = build({.diameters = diameters});
        sedcoeffdatatype& coeff = basin->coeff;
        sediment::check(*basin);
        basin->control.erostotwetnoncohmethodid = basin->control.depototwetnoncohmethodid = law;
        fill(*basin, {.vel = 1});
        setfallvelocity(*basin, 0.1);
        coeff.seddatatot.tranpotwet.fill(0.01);
        coeff.taucr.fill(0);
        coeff.sedhydro.cellmanningtotal.fill(0.04);
        // Chosen per law so that both give a potential of 1e-4 slug/(ft2 s), and one set of
        // expected totals serves for the two.
        coeff.komega.fill(1e-4 / (law == eros::foster ? 0.1 : 32.174 * 1.94 * 0.04 * 0.04));

        // Steps of 10 s in a foot of water.
        const TableColumn<double> c = concentrations(*basin).row(1);
        // The row is a view of the basin's concentrations. What the loop writes here is what the
        // next exchange reads.
        c.fill(start / c.size());
        double total = 0;
        for (int step = 1; step <= 200; ++step) {
          exchange(*basin);
          total = 0;
          // An implicit step: erosion adds to the top and deposition divides, so no step length
          // can make a concentration negative. In a foot of water rates per area need no division
          // by the depth.
          for (int k = 1; k <= c.size(); ++k)
            total += c(k) =
                (c(k) + 10 * coeff.seddatatot.erosrate(k, 1)) / (1 + 10 * coeff.seddatatot.depocoeff(k, 1));
          // Erosion adds 10 * 1e-4 and the deposition coefficient is 1e-4 / 0.01 = 0.01, which
          // gives 1e-3 / (1 + 10 * 0.01).
          if (step == 1 && start == 0) expectclose(total, 1e-3 / 1.1);
        }
        expectclose(total, 0.01);
      }
}

TEST(SedCoeffDataExchange, EachSubregionHasItsOwnShearOnTheFullSubgrid)
{
  const auto basin = build({.diameters = {sand}, .subregions = 3});
  sediment::check(*basin);
  sedcoeffdatatype& coeff = basin->coeff;
  basin->control.erostotwetnoncohmethodid = eros::foster;
  basin->control.erossubcellmethodid = erossubcell::fullsubgrid;
  fill(*basin, {.wetarea = 150});
  coeff.komega.fill(1);
  coeff.sedhydro.subcellsheartotal = {0.5, 0.3, 0.3};
  coeff.taucr.fill(0.1);
  coeff.critshearcor.fill(0.4);
  for (const bool iscorrected : {false, true}) {
    basin->control.calccritshearcor = iscorrected;
    exchange(*basin);
    // Shear less threshold: 0.5 - 0.1 and 0.3 - 0.1, or 0.5 - 0.4 with the corrected one, where
    // 0.3 is too weak and gives 0 instead of a negative rate. The third sub-region is dry.
    expectvalues(coeff.seddatatot.erospotwet.row(1),
                 iscorrected ? std::vector{0.1, 0.0, 0.0} : std::vector{0.4, 0.2, 0.0});
  }
}

// Calculated from the formulas, apart from this code.
TEST(SedCoeffDataExchange, RainErodesTheFineClassesOfDryGround)
{
  constexpr double mmperhour = 1 / 304.8 / 3600;
  // A kss 100000 times as large raises the first potential only about 950 times, to a value that
  // both fine classes share, so a limit holds there. Negative rain, runoff or kss give nothing.
  // The shares 1.407582 and 0.592418 add up to 2, the number of classes that rain can move.
  const struct {
    int method;
    double kss, rain, runoff;
    std::vector<double> potentials;
  } cases[] = {{eros::wei, 1000, 60 * mmperhour, 30 * mmperhour, {8.295485e-8, 3.491373e-8, 0}},
               {eros::wei, 1e8, 60 * mmperhour, 30 * mmperhour, {7.902801e-5, 7.902801e-5, 0}},
               {eros::wei, 1000, 60 * mmperhour, -1e-6, {0, 0, 0}},
               {eros::wei, 1000, -1e-9, 30 * mmperhour, {0, 0, 0}},
               {eros::wei, -1000, 60 * mmperhour, 30 * mmperhour, {0, 0, 0}},
               {eros::momentum, -1, 60 * mmperhour, 0, {0, 0, 0}},
               {eros::momentum, 1, 60 * mmperhour, 0, {1.407582 * 1.327556e-7, 0.592418 * 1.327556e-7, 0}}};
  const auto basin = build({.diameters = {0.02, 0.2, 4}, .subregions = 3});
  sediment::check(*basin);
  fill(*basin, {.wetarea = 125});
  const seddataloadcelltype load = basin->coeff.seddatatot.cells(1);
  for (const auto& [method, kss, rain, runoff, potentials] : cases) {
    basin->control.erostotdrymethodid = method;
    basin->coeff.kss.fill(kss);
    // These are views of the table's own entries, so the table has to outlive the calls that read
    // them.
    basin->coeff.precipvel = {&rain, 1};
    basin->coeff.excessvel = {&runoff, 1};
    exchange(*basin);
    for (int k = 1; k <= 3; ++k) {
      EXPECT_EQ(load.erospotdry(k, 1), 0);
      // Three quarters of the second sub-region are dry, and the potential is spread over all of
      // it. The first is under water and has none.
      expectclose(load.erospot(k, 2), 0.75 * potentials[k - 1], 2e-6);
      expectclose(sedcoeffdataerosmodule::postprocesssedcoeffdataerosratetotdrycellgrain(basin->coeff, 1, k),
                  potentials[k - 1] / 3, 2e-6);
    }
  }
}

TEST(SedCoeffDataExchange, MudErodesAboveItsThresholds)
{
  const auto basin = build({.diameters = {clay}});
  givemud(basin->coeff);
  sediment::check(*basin);
  EXPECT_EQ(weterosionof(*basin, {.shear = 0.02}), 0);
  expectclose(weterosionof(*basin, {.shear = 0.03}), 0.5);
  expectclose(weterosionof(*basin, {.shear = 0.1}), 26.5);
  EXPECT_EQ(basin->coeff.critshearcor(1, 1), 0.02);

  // A threshold by density, above that of mass erosion, beside fixed rates.
  const double density = basin->bed.layerdrydensity(1, 1);
  // The threshold is the first parameter times density^2, here 0.08. As it lies above 0.05, mass
  // erosion starts from it too: 10 * (0.1 - 0.08) / 0.08 = 2.5.
  setsedcoeffdatacritshearerosparamconst(basin->coeff, 0.08 / (density * density), 2);
  expectclose(weterosionof(*basin, {.shear = 0.1}), 2.5);

  basin->control.erostotwetcohmethodid = eros::nonlinear;
  setsedcoeffdataerosexponentconst(basin->coeff, 2);
  // (0.1 / 0.08 - 1)^2 = 0.0625; this law adds no mass erosion.
  expectclose(weterosionof(*basin, {.shear = 0.1}), 0.0625);
}

TEST(SedCoeffDataExchange, MudWithoutAThresholdStays)
{
  auto flow = regions::flat(meshes::twocells(), {0, 0});
  regions::start(*flow, std::vector{8.0, 1.0});
  const auto basin = sediment::build(std::move(flow), {.diameters = {clay, sand}, .fractions = {0.1, 0.9}});
  setsedcoeffdataerosratecoeffconst(basin->coeff, 1);
  sediment::check(*basin);
  sediment::step(*basin, 10);
  // The linear law divides by the threshold, which was never given. The mud must stay put, as an
  // infinite rate would spread into the bed changes checked below.
  EXPECT_EQ(basin->coeff.seddatatot.erosrate(1, 1), 0);
  EXPECT_GT(basin->coeff.seddatatot.erosrate(2, 1), 0);
  for (const double change : basin->bathy.subcelldeltazb) EXPECT_TRUE(std::isfinite(change));
}

TEST(SedCoeffDataExchange, MudHoldsTheSandBack)
{
  const auto basin = build({.diameters = {clay, sand}, .fractions = {0.175, 0.825}});
  givemud(basin->coeff);
  setsedcoeffdataerosratecoeffconst(basin->coeff, 1e-5 * perhour);
  sediment::check(*basin);
  giveadaptation(*basin, {.shear = 0.04});
  exchange(*basin);
  // The mud erodes at 1e-5 * (0.04 / 0.02 - 1). At a mud share of 0.175 the sand is halfway
  // between its own 2e-5 and that rate.
  expectvalues(basin->coeff.seddatatot.erospotwet.column(1), {1e-5, 1.5e-5}, 1e-11);
}

TEST(SedCoeffDataExchange, ShearHindersDeposition)
{
  const auto basin = build({.diameters = {clay, sand}});
  givemud(basin->coeff);
  sediment::check(*basin);
  sedcontroltype& control = basin->control;
  const auto velocities = [&] {
    giveadaptation(*basin, {.shear = 0.01});
    computesedcoeffdatadepotot(basin->coeff, basin->grains, control, basin->setup);
    return basin->coeff.seddatatot.celldepocoeffwet.row(1);
  };
  expectvalues(velocities(), {0.05, 0.005});
  control.depototwetcohmethodid = depo::krone;
  control.depototwetnoncohmethodid = depo::criticalshear;
  control.depocritshear = 0.04;
  // The clay's 0.05 is cut to 0.05 * (1 - 0.01 / 0.02) = 0.025, with 0.02 from givemud and not the
  // 0.04 just set.
  expectvalues(velocities(), {0.025, 0}); // by the lower threshold of erosion

  sedcontrolmodule::setsedcontrolerosratetotconst(control, 1e-6);
  checksedcoeffdata(basin->coeff, basin->grains, control);
  exchange(*basin);
  expectvalues(basin->coeff.seddatatot.erospotwet.column(1), {1e-6, 1e-6}, 0);
  // A constant rate of erosion has no threshold, so the 0.04 counts now: 0.05 * (1 - 0.01 / 0.04)
  // = 0.0375.
  expectvalues(velocities(), {0.0375, 0.005});
}

TEST(SedCoeffDataExchange, TheWaterGetsNothingFromTheRock)
{
  const struct {
    int sorting;
    double cover, rate;
  } cases[] = {{bedsorting::none, 0.1, 0.007226321},
               {bedsorting::activelayer, 0.1, 0.007226321},
               {bedsorting::activelayer, 5, 0.02890528},
               {bedsorting::none, 0, 0},
               {bedsorting::none, 100, 0.5}};
  const auto basin = build({.diameters = {sand, 0.5}});
  sedcontrolmodule::setsedcontrolerosratetotconst(basin->control, 1);
  sediment::check(*basin);
  fill(*basin);
  basin->bed.activethicknesspotential(1) = basin->setup.layerthicknessini(1, 1) = 0.2;
  basin->bed.drydensityexch.fill(2.890528);
  // Over bare rock nothing erodes, and under a cover of 100 the rate is the full 1 times the
  // fraction 0.5. In between the sediment at hand is the limit; with activelayer and a cover of 5
  // that is the active layer of 0.2.
  for (const auto& [sorting, cover, rate] : cases) {
    basin->control.bedsortingmethodid = sorting;
    sedbathymodule::setsedbathycellhardbottomdepth(basin->bathy, 1, cover);
    sedbathymodule::checksedbathy(basin->bathy, basin->control);
    exchange(*basin);
    expectclose(basin->coeff.seddatatot.erosrate(1, 1), rate);
    expectclose(basin->coeff.seddatatot.erospotwet(1, 1), 2 * rate);
  }
}

TEST(SedCoeffDataExchange, ResultsAreMeansOverTheWetPartOrTheWholeCell)
{
  const auto basin = build({.diameters = {sand}}, 2);
  const sedcoeffdatatype& coeff = basin->coeff;
  sediment::check(*basin);
  giveadaptation(*basin, {.wetarea = 75});
  // The concentration is at capacity, so deposition equals the 2e-5 of erosion and one pair of
  // numbers serves for both.
  concentrations(*basin).fill(0.004);
  exchange(*basin);
  basin->flow->solver.cellbathstate.cellvolstate(2) = 0;
  // Cell 2 has just lost its water; until the active cells are renewed it would still count as
  // wet.
  computesedcoeffdataactive(basin->coeff);

  Array1<double> result(coeff.numcells, 9);
  // Over the water the mean is 2e-5; over the whole cell it is 2e-5 * 75 / 300 = 5e-6. The third
  // entry shows whether a routine leaves the boundary cell at 9 or clears it.
  const auto expectresult = [&](double wetcell, double boundary) {
    expectvalues(result.view().part(1, 3), {wetcell, 0, boundary}, 1e-12);
  };
  postprocesssedcoeffdataerosratetotwetgrain_d(coeff, 1, result);
  expectresult(2e-5, 9);
  postprocesssedcoeffdataerosratetotsum_d(coeff, result);
  expectresult(5e-6, 9);
  postprocesssedcoeffdatadeporatetotgrain_d(coeff, 1, result);
  expectresult(5e-6, 9);
  postprocesssedcoeffdatadeporatetotwetsum_d(coeff, result);
  expectresult(2e-5, 0);
  Array1<float> single(coeff.numcells);
  postprocesssedcoeffdatadeporatetotwetsum_r(coeff, single, true);
  // The flag asks for metric units: 2e-5 * 115826.6 = 2.3165 lb/(ft2 h), times 4.8824 is 11.310
  // kg/(m2 h).
  EXPECT_FLOAT_EQ(single(1), 11.31030);
}

TEST(SedCoeffDataExchange, AMethodOfAnotherFamilyStopsTheRun)
{
  // The settings are plain integers, so a constant of another family compiles, and the mistake
  // shows only when the exchange runs.
  const struct {
    int sedcontroltype::*method;
    int id;
    const char* message;
  } cases[] = {
      {&sedcontroltype::erostotwetcohmethodid, eros::foster, "Wet Cohesive Erosion Method ID: +2"},
      {&sedcontroltype::erostotwetnoncohmethodid, eros::wei, "Wet Noncohesive Erosion Method ID: +6"},
      {&sedcontroltype::depototwetcohmethodid, depo::partheniades, "wet area deposition method ID: +5"}};
  const auto basin = build({});
  sediment::check(*basin);
  fill(*basin);
  for (const auto& [method, id, message] : cases)
    stops::expectstop([&] { basin->control.*method = id, exchange(*basin); }, message);
}
