/*
 * Compares the transport potentials of the formulas with figures worked out separately, for total,
 * bed and suspended load. A test makes a reach whose bed mixture and formula are given by name,
 * adjusts the control, checks it and has the potentials computed for a flow; they are then read by
 * grain class and sub-region. One table of expected values serves most of the tests: scales,
 * limiters and sub-region methods are tested as factors on it. Where no factor is known, two
 * reaches or two modes are compared with one another.
 */
#include "Sediment/src/Processes/SedCoeffDataTranPot.h"

#include "tests/Sediment/Processes/Reach.h"
#include "tests/support/Stops.h"

#include <gtest/gtest.h>

namespace {

using namespace reaches;

// A bed of 0 means that the formula doesn't split its load, and the suspended part is then
// expected to be 0 too. Otherwise the suspended part is the total less the bed load. The combined
// TOFFALETI_MPM shows this for class 3: its bed load 0.02144511 is the total of
// MEYER_PETER_MULLER, and the remaining 2.6925e-4 is what TOFFALETI has in suspension.
struct potentials {
  const char* formula;
  double total[3]; // of the classes 2 to 4 of the mixture in the river, slug/(ft s)
  double bed = 0;  // of class 3, for formulas that split the load
};

// Calculated from the formulas, apart from this code.
constexpr potentials formulas[] = {{"ACKERS_WHITE", {0.1158549, 0.03195711, 0.009259899}},
                                   {"ENGELUND_HANSEN", {0.3679570, 0.04599462, 0.005749328}},
                                   {"LAURSEN", {0.3768169, 0.01874169, 0.004439172}, 0.01262817},
                                   {"LAURSEN_COPELAND", {0.7495444, 0.03338555, 8.241860e-4}},
                                   {"MEYER_PETER_MULLER", {0.02510357, 0.02144511, 8.279998e-4}},
                                   {"TOFFALETI", {0.06779183, 4.187682e-4, 2.739548e-5}, 1.495151e-4},
                                   {"TOFFALETI_MPM", {0.09285755, 0.02171436, 8.279998e-4}, 0.02144511},
                                   {"YANG", {0.1699664, 0.05204264, 0.006716817}},
                                   {"WILCOCK_CROWE", {0.07996939, 0.07137055, 0.03256947}},
                                   {"SOULSBY_VANRIJN", {0.1262282, 0.02774508, 0.001413274}, 0.01325073},
                                   {"VAN_RIJN", {0.1112262, 0.02197931, 0.004430054}, 0.007484948},
                                   {"YALIN", {0.07487498, 0.1267923, 0.02745530}},
                                   {"KILINC_RICHARDSON", {186.3011, 273.7794, 415.3652}},
                                   {"WU", {0.1332158, 0.03535224, 0.03162764}, 0.02879068}};

// (grain, sub-region)
View2<double> load(reach& r, loadkind kind = loadkind::total)
{
  return seddataof(r.coeff, kind).cells(cell).tranpotwet;
}

void compute(reach& r, const sedflow& flow = river)
{
  // The flow of the cell has to be set before the update, which must in turn precede the
  // potentials, or they would be calculated from the flow before.
  r.set(flow);
  r.update();
  sedcoeffdatamodule::computesedcoeffdatatranpotwet(r.coeff, r.grains, r.control);
}

void expectpotentials(reach& r, int s, const potentials& expected, double factor = 1)
{
  // Class 1 carries nothing by these formulas, which is why the table starts at class 2 and is
  // read with k - 2.
  EXPECT_EQ(load(r)(1, s), 0);
  for (int k = 2; k <= 4; ++k) EXPECT_CLOSE(load(r)(k, s), factor * expected.total[k - 2]) << "class " << k;
  EXPECT_CLOSE(load(r, loadkind::bed)(3, s), factor * expected.bed);
  EXPECT_CLOSE(load(r, loadkind::suspended)(3, s),
               expected.bed > 0 ? load(r)(3, s) - load(r, loadkind::bed)(3, s) : 0);
}

void expectnothing(reach& r, int s)
{
  for (const loadkind kind : loadkinds)
    for (const double potential : load(r, kind).column(s)) EXPECT_EQ(potential, 0);
}

TEST(SedCoeffDataTranPot, EveryFormulaWithItsDefaults)
{
  for (const potentials& expected : formulas) {
    SCOPED_TRACE(expected.formula);
    reach r(mixture(expected.formula));
    // The scale of the total load doubles its bed and suspended parts alike.
    r.control.scaletot = 2;
    r.check();
    compute(r);
    expectpotentials(r, 1, expected, 2);
  }
}

TEST(SedCoeffDataTranPot, BedAndSuspendedLoadHaveScalesOfTheirOwn)
{
  for (const potentials& expected : formulas) {
    SCOPED_TRACE(expected.formula);
    reach r(mixture(expected.formula));
    r.control.scalebed = 2;
    r.control.scalesus = 3;
    r.check();
    compute(r);
    const double plain = expected.total[1];
    // For WU this is 2 * 0.02879068 + 3 * (0.03535224 - 0.02879068) = 0.07726604.
    if (expected.bed > 0)
      EXPECT_CLOSE(load(r)(3, 1), 2 * expected.bed + 3 * (plain - expected.bed));
    else
      EXPECT_CLOSE(load(r)(3, 1),
                   r.control.tranpottotwetmethodid == tranpot::meyerpetermuller ? 2 * plain : plain);
  }
}

// The sub-regions have depths of 1, 4 and 9 ft. With two of them wet, weights of depth to the
// power 0.2 are 1 and 1.3195; divided by their mean they give 0.8622519 and 1.137748, so the mean
// over the cell stays 1.
TEST(SedCoeffDataTranPot, CellsValueIsSpreadOverTheWetSubregions)
{
  struct spreading {
    int mode;
    double shallow, deep;
  };
  for (const auto [mode, shallow, deep] : {spreading{erossubcell::constant, 1, 1},
                                           {erossubcell::variablebed, 1, 1},
                                           {erossubcell::depthweighted, 0.8622519, 1.137748}})
    for (const potentials& expected : formulas) {
      // A sub-region of Wilcock and Crowe's has another mean diameter than the cell.
      if (mode == erossubcell::variablebed && expected.formula == std::string("WILCOCK_CROWE")) continue;
      SCOPED_TRACE(expected.formula + std::string(" in mode ") + std::to_string(mode));
      reach r(mixture(expected.formula, 3));
      r.control.erossubcellmethodid = mode;
      r.check();
      r.wet(3);
      for (int s = 1; s <= 3; ++s) r.set(s, {.depth = 1.0 * s * s});
      compute(r);
      // The third sub-region carries something first, so that its zeros further down show that
      // drying clears old values.
      ASSERT_GT(load(r)(2, 3), 0);
      r.wet(2);
      compute(r);
      expectpotentials(r, 1, expected, shallow);
      expectpotentials(r, 2, expected, deep);
      expectnothing(r, 3);
    }
}

// The coarse bed lies in the second sub-region of one reach and in the first of the other. The
// same bed must give the same potentials in both places.
TEST(SedCoeffDataTranPot, SubregionsWithOwnBedsCarryWhatCellsWithTheseBedsWould)
{
  const std::vector<double> coarse = {0, 0.1, 0.3, 0.6};
  for (const potentials& expected : formulas) {
    SCOPED_TRACE(expected.formula);
    reach both(mixture(expected.formula, 3)), alone(mixture(expected.formula, 3));
    both.setactivelayer(2, coarse);
    alone.setactivelayer(1, coarse);
    both.control.erossubcellmethodid = erossubcell::variablebed;
    // By this formula a sub-region's result depends on its own mean diameter, so the single bed
    // must be treated by the same mode to be comparable.
    if (both.control.tranpottotwetmethodid == tranpot::wilcockcrowe)
      alone.control.erossubcellmethodid = erossubcell::variablebed;
    both.check();
    alone.check();
    both.wet(2);
    compute(both);
    compute(alone);
    for (int k = 2; k <= 4; ++k) EXPECT_CLOSE(load(both)(k, 2), load(alone)(k, 1));
    // Potentials aren't multiplied by the share of a class. The bed's mixture acts on them through
    // hiding and exposure, and without such a method both sub-regions may be equal.
    const bool differ = !std::ranges::equal(load(both).column(1), load(both).column(2));
    EXPECT_TRUE(differ || both.control.hidexpmethodid == hidexp::none);
  }
}

TEST(SedCoeffDataTranPot, DeepCellsFollowTheFlowOfTheirSubregions)
{
  sedflow wide = river, slow = {.depth = 3, .vel = 3.5, .sheartotal = 0.2, .shearskin = 0.1};
  // With the hydraulic radius equal to the depth, the first sub-region has just the flow of the
  // cell and must repeat the cell's result in the other mode.
  wide.hydrad = wide.depth;
  for (const double area : {15'000, 17'000}) // a depth of 4 ft is deep up to 16,000 ft2
    for (const potentials& expected : formulas) {
      SCOPED_TRACE(expected.formula + std::string(" on ") + std::to_string(area));
      reach r(mixture(expected.formula, 3));
      r.control.erossubcellmethodid = erossubcell::variablebed;
      r.areawet.fill(area);
      r.check();
      r.wet(2);
      compute(r, wide);
      // Kept from the mode in which the sub-regions share the cell's flow, as the yardstick for
      // the sub-regions with flows of their own.
      const double ofcell = load(r)(2, 1);

      r.control.erossubcellmethodid = erossubcell::fullsubgrid;
      r.set(1, wide);
      r.set(2, slow);
      compute(r, wide);
      const int id = r.control.tranpottotwetmethodid;
      // Ackers and White's and Kilinc and Richardson's formulas follow the flow of the sub-region
      // on both areas, Yalin's on neither. The others follow it only while the cell counts as
      // deep, that is on 15,000 ft2 but not on 17,000.
      const bool follows = id == tranpot::ackerswhite || id == tranpot::kilincrichardson ||
                           (id != tranpot::yalin && area < 16'000);
      EXPECT_CLOSE(load(r)(2, 1), ofcell);
      if (follows)
        EXPECT_LT(load(r)(2, 2), 0.7 * ofcell);
      else
        EXPECT_NEAR(load(r)(2, 2), ofcell, 0.01 * ofcell); // Yang's threshold has the own shear anyway
      expectnothing(r, 3);
    }
}

// Van Rijn's formula works with a critical velocity and Wu's with a critical shear. Each gets a
// threshold of the other kind here, which has to be converted first. The potentials therefore
// differ from those of the table, for instance 0.02517866 instead of 0.02197931.
TEST(SedCoeffDataTranPot, AnyThresholdGoesWithAnyFormula)
{
  reach velocity(mixture("VAN_RIJN")), shear(mixture("WU"));
  velocity.control.incipmotionnoncohmethodid = incipmotion::soulsby;
  shear.control.incipmotionnoncohmethodid = incipmotion::vanrijn;
  for (reach* r : {&velocity, &shear}) {
    r->check();
    compute(*r);
  }
  EXPECT_CLOSE(velocity.values().critcurvelcor(1, 3), 1.614195);
  EXPECT_CLOSE(load(velocity)(3, 1), 0.02517866);
  EXPECT_CLOSE(shear.values().critshearcor(1, 3), 0.01346295);
  EXPECT_CLOSE(load(shear)(3, 1), 0.02542076);
}

TEST(SedCoeffDataTranPot, TotalLimiterKeepsTheLoadToAConcentration)
{
  reach r(mixture("ENGELUND_HANSEN"));
  r.control.tranpotlim = true;
  r.control.maxconctot = 0.001;
  r.check();
  compute(r);
  // The mixture would carry 0.3 * 0.3679570 + 0.4 * 0.04599462 + 0.2 * 0.005749328 = 0.1299348.
  // The limit is 0.001 * 20 = 0.02, so all classes are scaled by 0.02 / 0.1299348 = 0.1539233 and
  // keep their proportions.
  expectpotentials(r, 1, formulas[1], 0.1539233);
  EXPECT_CLOSE(0.3 * load(r)(2, 1) + 0.4 * load(r)(3, 1) + 0.2 * load(r)(4, 1), 0.001 * 20);
}

TEST(SedCoeffDataTranPot, SplitLimiterHasALimitForEachLoad)
{
  // With flows of their own the sub-regions don't read the cell's.
  for (const int mode : {erossubcell::constant, erossubcell::fullsubgrid}) {
    reach r(mixture("WU", 3));
    r.control.erossubcellmethodid = mode;
    r.control.tranpotlim = true;
    r.control.maxconcbed = 0.1;
    r.control.maxconcsus = 0.001;
    r.check();
    r.set(1, river);
    // With sub-region flows the cell gets a much weaker flow, so a limiter that read it would show
    // in the results.
    compute(r, mode == erossubcell::constant ? river : sedflow{.depth = 1, .vel = 1});
    // Each load has a factor of its own, and the total is the sum of the limited parts, not a
    // limited total.
    const double bed = 0.3211434 * 0.02879068, suspended = 0.5621583 * (0.03535224 - 0.02879068);
    EXPECT_CLOSE(load(r, loadkind::bed)(3, 1), bed);
    EXPECT_NEAR(load(r, loadkind::suspended)(3, 1), suspended, 1e-8);
    EXPECT_CLOSE(load(r)(3, 1), bed + suspended);
  }
}

TEST(SedCoeffDataTranPot, PotentialsAreAlwaysNumbers)
{
  // Still water has depth but no velocity or shear, the film velocity and shear but no depth. Both
  // lead formulas to quotients and logarithms of zero.
  const sedflow still{.depth = 4, .hydrad = 4, .manningtotal = 0.02};
  const sedflow film{.vel = 2, .sheartotal = 0.1, .shearskin = 0.05, .manningtotal = 0.02};
  for (const potentials& expected : formulas)
    for (const double mobility : {1, 0}) {
      SCOPED_TRACE(expected.formula);
      reach r(mixture(expected.formula));
      r.control.scalemobility = mobility;
      r.control.incipmotionmixedmethodid = mobility > 0 ? incipmotionmixed::lin : incipmotionmixed::none;
      r.check();
      for (const sedflow& flow : {still, film, river}) {
        compute(r, flow);
        for (const loadkind kind : loadkinds)
          for (const double potential : load(r, kind).column(1))
            EXPECT_TRUE(std::isfinite(potential) && potential >= 0) << potential;
      }
      // The river came last in the loop and left potentials behind, which must be cleared once the
      // cell has no volume.
      r.volume(cell) = 0;
      compute(r);
      expectnothing(r, 1);
    }
}

TEST(SedCoeffDataTranPot, BedLoadFormulasLeaveNothingInSuspension)
{
  for (const std::string formula : {"MEYER_PETER_MULLER", "YALIN"}) {
    reach r(mixture(formula));
    r.check();
    r.coeff.cellfracsus.fill(0.5);
    r.coeff.uptodatecellfracsus = false;
    // Cell 1 is dry and is passed over, so its 0.5 stays.
    r.volume(1) = 0;
    compute(r);
    for (int k = 1; k <= 4; ++k) EXPECT_EQ(r.coeff.cellfracsus(cell, k), 0);
    EXPECT_EQ(r.coeff.cellfracsus(1, 2), 0.5);
    // Yalin's formula also marks the fractions as current. After Meyer-Peter and Müller's they are
    // 0 as well but stay marked as out of date.
    EXPECT_EQ(r.coeff.uptodatecellfracsus, formula == "YALIN");
  }
}

TEST(SedCoeffDataTranPot, NoFormulaOrNoSubcellMethodCarriesNothing)
{
  reach noformula(mixture("LUND_CIRP")), nomethod(mixture("WU", 3));
  // The limiter is on to see that it copes with a load of 0, where there is nothing to scale.
  noformula.control.tranpotlim = true;
  nomethod.control.erossubcellmethodid = erossubcell::none;
  for (reach* r : {&noformula, &nomethod}) {
    r->check();
    compute(*r);
    expectnothing(*r, 1);
  }
  noformula.control.tranpottotwetmethodid = 13; // a number without a name
  // The number is set after the check, so it is the computation itself that has to stop at it.
  stops::expectstop([&] { compute(noformula); }, "Unknown transport potential formula ID: +13");
}

} // namespace
