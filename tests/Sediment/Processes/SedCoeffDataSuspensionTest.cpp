// Settling, the share in suspension, adaptation, the speed of the loads, and diffusion.
#include "Sediment/src/Processes/SedCoeffDataAdaptCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataAdvCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataCorFac.h"
#include "Sediment/src/Processes/SedCoeffDataDiffCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataFallVel.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "tests/Sediment/Processes/Pools.h"
#include "tests/support/Stops.h"

using namespace pools;
using namespace sedcoeffdatamodule;

namespace {

constexpr double clay = 0.002, sand = 0.25; // mm
constexpr int innerface = 2, outerface = 4; // of the first cell

// The check runs before the flow is filled in, so what a test changes in the control afterwards
// must work without a second full check.
std::unique_ptr<sediment::basin> filled(const sediment::options& given, water flow = {}, int cells = 1)
{
  auto basin = build(given, cells);
  sediment::check(*basin);
  fill(*basin, flow);
  return basin;
}

void givefracsus(sedcoeffdatatype& coeff, double fraction)
{
  // The flag marks the given fractions as current, so that a later update doesn't replace them.
  coeff.cellfracsus.fill(fraction);
  coeff.uptodatecellfracsus = true;
}

void emptycell(sediment::basin& basin, int j)
{
  // The coefficients keep their own lists of wet cells. Without the second call the emptied cell
  // would still count as wet.
  basin.flow->solver.cellbathstate.cellvolstate(j) = 0;
  computesedcoeffdataactive(basin.coeff);
}

// A river of 10 ft at 3 ft/s, half of whose load is suspended; its bed load has 0.4 of that speed.
std::unique_ptr<sediment::basin> river()
{
  auto basin = filled({.diameters = {clay, sand}}, {.depth = 10, .vel = 3, .shear = 0.1062843}, 2);
  basin->coeff.sedhydro.cellmanningtotal.fill(0.03 * 0.672984384975506);
  setfallvelocity(*basin, 0.05);
  givefracsus(basin->coeff, 0.5);
  // The bed load's 1.2 ft/s is 0.4 times 3 ft/s, and the flag below keeps it from being calculated
  // anew.
  basin->coeff.cellbedloadvel.fill(1.2);
  basin->coeff.uptodatebedloadvel = true;
  return basin;
}

} // namespace

TEST(SedCoeffDataFallVel, AllFormulasRoughlyAgreeOnSand)
{
  const auto basin = filled({.diameters = {0.02, 0.2, 4}});
  sedcoeffdatatype& coeff = basin->coeff;
  const auto update = [&](int method) {
    basin->control.fallvelgrainmethodid = method;
    updatesedcoeffdatafallvelgrain(coeff, basin->grains, basin->control);
  };
  expectvalues(coeff.fallvelgrain.column(1), {9.81813e-4, 0.07434585, 0.9182641});
  using namespace fallvelgrain;
  for (const int method : {rubey, toffaleti, dietrich, fair, soulsby, wuwang, zhang, cheng}) {
    update(method);
    EXPECT_NEAR(coeff.fallvelgrain(2, 1), 0.07, 0.02) << method;
  }
  coeff.fallvelgrain.fill(0.5);
  update(user);
  EXPECT_EQ(coeff.fallvelgrain(3, 1), 0.5);
  coeff.fallvelgrain(2, 1) = 0;
  stops::expectstop([&] { update(user); }, "No positive fall velocity for grain class: +2");
  stops::expectstop([&] { update(report12); }, "Undefined Sediment Fall Velocity Method ID: +5");
}

TEST(SedCoeffDataFallVel, FlocsSettleFasterThanTheirGrains)
{
  const auto basin = filled({.diameters = {clay, sand}});
  sedcoeffdatatype& coeff = basin->coeff;
  setfallvelocity(*basin, 1e-5);
  concentrations(*basin).fill(5 / kilogramsperm3);
  basin->control.fallvelflocmethodid = fallvelfloc::hwang;
  // Temperatures are in Fahrenheit. Warmer, thinner water lets the flocs sink 1.2 times as fast,
  // while the sand keeps the velocity of its single grains.
  for (const auto& [temperature, factor] : {std::pair{55.4, 1.0}, {68, 1.200151}}) {
    coeff.sedhydro.watertemp(1) = temperature;
    updatesedcoeffdatafallvelfloc(coeff, basin->grains, basin->control, basin->setup);
    expectclose(coeff.fallvel(1, 1), 8.2021e-4 * factor);
    EXPECT_EQ(coeff.fallvel(2, 1), 1e-5);
  }

  basin->control.concfloc = {1 / kilogramsperm3, 100 / kilogramsperm3};
  basin->control.fallvelfloc = {1e-4, 1e-2};
  basin->control.numfloc = 2;
  basin->control.fallvelflocmethodid = fallvelfloc::table;
  // The table is set directly in the control after the basin's check, so the control needs a check
  // of its own before the table is read.
  sedcontrolmodule::checksedcontrol(basin->control, basin->grains, 1);
  updatesedcoeffdatafallvelfloc(coeff, basin->grains, basin->control, basin->setup);
  // Both classes have 5 kg/m3, together 10. Between 1e-4 at 1 and 1e-2 at 100 that gives 1e-3,
  // whether the table is read linearly or by logarithms. The factor belongs to the 68 degrees left
  // by the loop.
  expectclose(coeff.fallvel(1, 1), 1e-3 * 1.200151);
}

// Hindering slows the grains in a dense mixture. The factor must become tiny at a very high
// concentration but stay above 0, so that the load can still settle.
TEST(SedCoeffDataFallVel, EvenTheDensestLoadSettles)
{
  const auto basin = filled({.diameters = {sand, 0.5}});
  sedcoeffdatatype& coeff = basin->coeff;
  const auto hindered = [&](int method, double concentration) {
    basin->control.fallvelhindmethodid = method;
    concentrations(*basin).fill(concentration);
    updatesedcoeffdatahindfallvel(coeff, basin->grains, basin->control, basin->setup);
    return coeff.fallvel(1, 1) / coeff.fallvelgrain(1, 1);
  };
  for (const int method : {fallvelhind::richardsonzaki, fallvelhind::kumbhakar}) {
    EXPECT_EQ(hindered(method, 0), 1);
    EXPECT_GT(hindered(method, 2.890528), 0);
    EXPECT_LT(hindered(method, 2.890528), 1e-4);
  }
  // Two classes with a quarter of the grain density each fill half of the volume. The exponent 4
  // then gives (1 - 1/2)^4 = 1/16.
  expectclose(hindered(fallvelhind::richardsonzaki, basin->grains.rhosed(1) / 4), 1.0 / 16);
  // This reads the hindered velocities just left by the last call, and the median must lie between
  // those of the two classes.
  updatesedcoeffdatafallvel50wet(coeff, basin->grains);
  EXPECT_GT(coeff.fallvel50wet(1), coeff.fallvel(1, 1));
  EXPECT_LT(coeff.fallvel50wet(1), coeff.fallvel(2, 1));
}

// The share comes from the transport, suspended over total and at most 1: 5.8 / 1 becomes 1, 1 / 4
// gives 0.25, and a class without transport counts as suspended. Without a method the transport
// formula decides: Laursen's splits the load and gives these ratios, Yalin's leaves nothing in
// suspension, and with Yang's the shear is asked.
TEST(SedCoeffDataFracSus, FollowsTheTransportOrTheShear)
{
  const struct {
    int method, formula;
    std::vector<double> fractions;
  } cases[] = {{fracsus::transport, tranpot::wu, {1, 1, 0.25}},
               {fracsus::none, tranpot::laursen, {1, 1, 0.25}},
               {fracsus::none, tranpot::yalin, {0, 0, 0}},
               {fracsus::none, tranpot::yang, {1, 0.475273, 0}},
               {fracsus::greimann, tranpot::wu, {1, 0.716262, 0}}};
  const auto basin = filled({.diameters = {clay, sand, 4}});
  sedcoeffdatatype& coeff = basin->coeff;
  // The shear velocity is sqrt(0.0194 / 1.94) = 0.1 ft/s. For the sand, at 0.05 ft/s, Yang's case
  // gives 0.25 + 0.325 ln(2) = 0.475273, and Greimann's 2.5 exp(-0.05 / (0.4 * 0.1)) = 0.716262.
  // The clay is capped at 1 and the gravel ends at 0.
  std::ranges::copy(std::array{1e-4, 0.05, 1.0}, coeff.fallvelgrain.data());
  std::ranges::copy(std::array{0.0, 1.0, 4.0}, coeff.seddatatot.tranpotwet.data());
  std::ranges::copy(std::array{0.0, 5.8, 1.0}, coeff.seddatasus.tranpotwet.data());
  for (const auto& [method, formula, fractions] : cases) {
    basin->control.fracsusmethodid = method;
    basin->control.tranpottotwetmethodid = formula;
    // The flow is filled in again for each case so that the fractions of the case before aren't
    // taken for current ones.
    fill(*basin, {.shear = 0.0194});
    expectvalues(updatesedcoeffdatacellfracsus(coeff, basin->control).row(1), fractions);
  }
  basin->control.fracsusmethodid = fracsus::wu;
  fill(*basin);
  stops::expectstop([&] { updatesedcoeffdatacellfracsus(coeff, basin->control); },
                    "Invalid Suspended Fraction Method");
}

TEST(SedCoeffDataFracSus, AFaceAsksOnlyCellsWithWater)
{
  const auto basin = filled({.diameters = {sand}}, {}, 2);
  sedcoeffdatatype& coeff = basin->coeff;
  givefracsus(coeff, 0.2);
  coeff.cellfracsus(2, 1) = 0.6;
  const auto atface = [&](int k) {
    postprocesssedcoeffdatafacefracsusface(coeff, basin->control, k);
    return coeff.facefracsus(k, 1);
  };
  // The mean of 0.2 and 0.6. The outer face has just the first cell to ask, and with one side
  // empty the other counts alone, not halved.
  EXPECT_DOUBLE_EQ(atface(innerface), 0.4);
  EXPECT_EQ(atface(outerface), 0.2);
  emptycell(*basin, 1);
  EXPECT_EQ(atface(innerface), 0.6);
  emptycell(*basin, 2);
  EXPECT_EQ(atface(innerface), 0);
}

// A longer length means a smaller coefficient, so the method that takes the longer one ends with
// the smaller coefficient. Armanini and Di Silvio's 7.291 stands for 30 / 7.291 = 4.1 ft, so the
// bed's 7 ft win and give 30 / 7. The weighted method mixes coefficients instead, a quarter
// suspended and three quarters bed load, whose coefficient is 1.
TEST(SedCoeffDataAdaptCoeff, EachMethodGivesItsCoefficient)
{
  // The unit flow is 1.5 ft2/s and the fall velocity 0.05 ft/s, so that 30 ft give 1.
  const struct {
    int total, bed, suspended;
    double coefficient;
  } cases[] = {
      {adapttot::length, 0, 0, 1},
      {adapttot::coefficient, 0, 0, 0.1},
      {adapttot::erosdepolength, 0, 0, 30 / 25.0},
      {adapttot::maxbedsuslength, adaptbed::depthdependentlength, adaptsus::armaninidisilvio, 30 / 7.0},
      {adapttot::maxbedsuslength, adaptbed::erosdepolength, adaptsus::lin, 1},
      {adapttot::maxbedsuslength, adaptbed::depthdependentlength, adaptsus::zhoulin, 2.33},
      {adapttot::weighted, 0, adaptsus::armaninidisilvio, 0.25 * 7.291 + 0.75},
      {adapttot::weighted, 0, adaptsus::lin, 0.25 * 3.3727 + 0.75},
      {adapttot::weighted, 0, adaptsus::length, 1}};
  const auto basin = filled({.diameters = {0.3048}}, {.vel = 1.5, .shear = 0.0194});
  sedcoeffdatatype& coeff = basin->coeff;
  sedcontroltype& control = basin->control;
  setfallvelocity(*basin, 0.05);
  givefracsus(coeff, 0.25);
  concentrations(*basin).fill(1);
  coeff.trancoeffdatatot.cellsource.fill(1);
  coeff.trancoeffdatatot.cellsinkcoeff.fill(-3);
  const auto adapted = [&] {
    computesedcoeffdataadaptcoefftot(coeff, basin->grains, control, basin->setup);
    return coeff.seddatatot.celladaptcoeff(1, 1);
  };
  for (const auto& [total, bed, suspended, coefficient] : cases) {
    control.adapttotmethodid = total;
    control.adaptbedmethodid = bed;
    control.adaptsusmethodid = suspended;
    expectclose(adapted(), coefficient, 1e-3);
  }
  Array1<float> length(1);
  postprocesssedcoeffdatacelladaptlengthtotgrain_r(coeff, 1, length, true);
  // The last case left a coefficient of 1, hence 30 ft, which are 9.144 m.
  EXPECT_FLOAT_EQ(length(1), 9.144);

  control.adapttotmethodid = adapttot::length;
  fill(*basin, {.vel = 0});
  // Still water would give a coefficient of 0, and a fall velocity of 0 would mean dividing by
  // zero. The result is held between 0.01 and 100 for these cases; with the limiter on, the dry
  // density of the class takes the place of 100.
  EXPECT_EQ(adapted(), 0.01);
  setfallvelocity(*basin, 0);
  EXPECT_EQ(adapted(), 100);
  control.adaptcoefflim = true;
  EXPECT_EQ(adapted(), basin->grains.rhodry(1));
  control.adapttotmethodid = 7;
  stops::expectstop(adapted, "Invalid Adaptation Method for Total Load +7");
}

TEST(SedCoeffDataAdvCoeff, SandLagsBehindTheWaterAndClayStillMoves)
{
  const auto basin = river();
  sedcoeffdatatype& coeff = basin->coeff;
  sedcontroltype& control = basin->control;
  control.advcoefftotmethodid = advcoeff::weighted;
  control.advcoeffbedmethodid = advcoeff::bedloadvelocity;
  // Nearly still water: the ratio of speeds means nothing here, so the coefficient is expected to
  // be 1.
  coeff.sedhydro.cellvm(2) = 9e-5;
  for (const auto& [profile, suspended] :
       {std::pair{advcoeff::rouse, 0.9372748}, {advcoeff::exponential, 0.9369614}}) {
    control.advcoeffsusmethodid = profile;
    computesedcoeffdataadvcoefftot(coeff, basin->grains, control);
    expectvalues(coeff.seddatasus.celladvcoeff.column(2).part(1, 2), {suspended, 1});
  }
  expectvalues(coeff.seddatabed.celladvcoeff.row(1), {0, 0.4});
  // The loads are mixed by the inverse of their speeds: for the sand 1 / (0.5 / 0.9369614 + 0.5 /
  // 0.4) = 0.5606513. The clay's bed coefficient is 0, which would bring its total to a halt, so
  // the suspended value counts alone.
  expectvalues(coeff.seddatatot.celladvcoeff.row(1), {0.9369614, 0.5606513});
}

TEST(SedCoeffDataCorFac, FactorsAreTheSameRatiosWithFloors)
{
  const auto basin = river();
  sedcoeffdatatype& coeff = basin->coeff;
  sedcontroltype& control = basin->control;
  control.corfactotmethodid = corfac::weighted;
  control.corfacbedmethodid = corfac::bedloadvelocity;
  control.corfacsusmethodid = corfac::exponential;
  coeff.fallvelgrain.fill(1); // the load's own velocity counts
  emptycell(*basin, 2);
  // Both loads come first, since the total is mixed from their factors. The emptied cell shows the
  // floors, 0.4 for the suspended load and 0.1 for the total.
  computesedcoeffdatacorfacbed(coeff, basin->grains, control);
  computesedcoeffdatacorfacsus(coeff, control);
  computesedcoeffdatacorfactot(coeff, control);
  expectvalues(coeff.trancoeffdatasus.cellbeta.column(2), {0.9369614, 0.4});
  expectvalues(coeff.trancoeffdatatot.cellbeta.column(2), {0.5606513, 0.1});
}

TEST(SedCoeffDataDiffCoeff, ShearMixesBothLoads)
{
  const auto basin = filled({.diameters = {0.3048}}, {}, 2);
  sedcoeffdatatype& coeff = basin->coeff;
  sedcontroltype& control = basin->control;
  coeff.sedhydro.cellbedsheartotal = coeff.sedhydro.cellbedshearskin = {0.1, 0.4};
  coeff.taucr.fill(0.0194);
  givefracsus(coeff, 0.25);
  Array1<double> result(coeff.numfaces, 9);
  postprocesssedcoeffdatafacediffcoefftotgrain_d(coeff, 1, result);
  // Nothing is calculated yet, so the result must be cleared to 0 and not keep its 9.
  EXPECT_EQ(result(innerface), 0);

  control.diffcoeffsusmethodid = diffcoeff::cush;
  computesedcoeffdatadiffcoeffsus(coeff, control);
  postprocesssedcoeffdatafacediffcoeffsusgrain_d(coeff, 1, result, true);
  expectclose(result(innerface), 0.1284323 * squaremetres);

  control.diffcoeffbedmethodid = diffcoeff::cusd;
  control.diffcoefftotmethodid = diffcoeff::weighted;
  computesedcoeffdatadiffcoefftot(coeff, basin->grains, control);
  expectclose(coeff.trancoeffdatatot.facediffcoeff(innerface, 1), 0.25 * 0.1284323 + 0.75 * 3.210806e-5);
  expectclose(coeff.trancoeffdatabed.facediffcoeff(outerface, 1), 1e-5);

  // The first cell's shear is now below the threshold of 0.0194. Its bed rests, so no bed load
  // spreads through either face, not even through the one shared with the moving second cell.
  coeff.sedhydro.cellbedshearskin(1) = 0.01;
  computesedcoeffdatadiffcoeffbed(coeff, basin->grains, control);
  for (const int k : {innerface, outerface}) EXPECT_EQ(coeff.trancoeffdatabed.facediffcoeff(k, 1), 0);
}

// The first step is taken before water flows in, when the inner face is dry. A zero written for a
// dry face would replace the given value for good, as no method calculates it again.
TEST(SedCoeffDataDiffCoeff, AGivenCoefficientOutlastsADryFace)
{
  const auto basin = sediment::build(regions::flat(meshes::twocells(), {0, 0}));
  sedcontrolmodule::setsedcontroldiffcoefftotconst(basin->control, 3);
  sediment::check(*basin);
  sediment::step(*basin, 10);
  regions::inflow(*basin->flow, 1, 100);
  sediment::step(*basin, 10, 5);
  EXPECT_EQ(basin->coeff.trancoeffdatatot.facediffcoeff(innerface, 1), 3);
  EXPECT_GT(transportcoeffdata::diffusionterm(basin->coeff.trancoeffdatatot, innerface, 1), 0);
}
