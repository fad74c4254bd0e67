/*
 * Checks the thresholds at which grains start to move, and their corrections for mud, for hiding
 * among other sizes and for the slope of the bed. Each reach is built from a recipe, gets its
 * methods in control and passes check before update sets a flow and works out the values.
 * Uncorrected thresholds sit in the coefficients by class and cell; corrected ones are kept by
 * sub-region and class, as shear, Shields number or velocity, whichever the transport formula
 * reads. The remaining tests cover cells that get wet late, the results for output and unknown
 * methods.
 */
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"

#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Processes/SedCoeffDataHidExp.h"
#include "tests/Sediment/Processes/Reach.h"
#include "tests/support/Stops.h"

#include <gtest/gtest.h>

namespace {

using namespace reaches;
using namespace sedcoeffdatamodule;

// The flow has to be set first, since slope, mud and velocity corrections depend on it.
void update(reach& r, const sedflow& flow = river)
{
  r.set(flow);
  r.update();
}

TEST(SedCoeffDataIncipMotion, MethodsGiveShieldsNumbersAndShears)
{
  // 0.01 ft has a dimensionless diameter of 76.0; the mobility factor spares the user's values.
  const std::pair<int, double> methods[] = {{incipmotion::shields, 0.05},
                                            {incipmotion::shear, 0.0512 / 1.030166},
                                            {incipmotion::wuwang, 2 * 0.04216},
                                            {incipmotion::soulsby, 2 * 0.04622},
                                            {incipmotion::qin, 2 * 0.04622},
                                            {incipmotion::laursencopeland, 2 * 0.039},
                                            {incipmotion::meyerpetermuller, 2 * 0.047},
                                            {incipmotion::wongparker, 2 * 0.0495},
                                            {incipmotion::wu, 2 * 0.03}};
  // A diameter of 3.048 mm is 0.01 ft, for which a Shields number of 1 is a shear of 1.030166
  // lb/ft2. That is why the given shear is divided by this number here and the shear below is
  // multiplied by it.
  for (const auto& [method, shields] : methods) {
    SCOPED_TRACE(method);
    reach r(uniform(3.048));
    r.control.incipmotionnoncohmethodid = method;
    r.control.thetacruser = {0.05};
    r.control.taucruser = {0.0512};
    r.control.scalemobility = 2;
    r.check();
    update(r);
    EXPECT_NEAR(r.coeff.thetacr(1, 1), shields, 2e-5);
    EXPECT_NEAR(r.values().critshearcor(1, 1), 1.030166 * shields, 2e-5);
  }
}

TEST(SedCoeffDataHidExp, FineGrainsHideAndCoarseOnesStandOut)
{
  // One factor for each of classes 2 to 4, from fine to coarse. Above 1 a grain is harder to move
  // than it would be alone. The first two methods differ only for the finest class, where
  // ashidamichiue meets hayashi.
  struct factors {
    int method;
    double ofclass[3];
  };
  // Calculated from the formulas, apart from this code.
  const factors methods[] = {{hidexp::ashidamichiue, {4.756828, 0.7223943, 0.2820975}},
                             {hidexp::egiazaroff, {4.520586, 0.7223943, 0.2820975}},
                             {hidexp::hayashi, {4.756828, 0.64, 0.1975309}},
                             {hidexp::parker, {2.549121, 0.7320428, 0.2102241}},
                             {hidexp::wu, {1.750163, 0.8104155, 0.3520863}},
                             {hidexp::day, {1.216472, 0.8179559, 0.6770590}},
                             {hidexp::proffittsutherland, {1.212387, 0.7692308, 0.7692308}},
                             {hidexp::wilcockcrowe, {3.796170, 0.7189807, 0.4241022}}};
  for (const auto& [method, expected] : methods) {
    SCOPED_TRACE(method);
    reach r(mixture("WU", 3));
    r.control.hidexpmethodid = method;
    r.check();
    update(r);
    for (int s = 1; s <= 3; ++s) {
      // The first class is mud, which takes no part in hiding and must keep a neutral 1.
      EXPECT_EQ(r.values().fachidexp(s, 1), 1);
      for (int k = 2; k <= 4; ++k) EXPECT_CLOSE(r.values().fachidexp(s, k), expected[k - 2]);
    }
  }
}

TEST(SedCoeffDataHidExp, EveryMixtureGivesAFactor)
{
  struct layer {
    int method;
    std::vector<double> fractions;
    double offinesand;
  };
  // Mud adds nothing to the mean diameter. The first is r^(b - 1), with r = 1 / 0.6 for the sand over the
  // mean, and b = 0.67 / (1 + exp(1.5 - r)).
  const layer layers[] = {{hidexp::wilcockcrowe, {0.4, 0.6, 0, 0}, 0.7221868},
                          {hidexp::wilcockcrowe, {1, 0, 0, 0}, 1},
                          {hidexp::wu, {0, 0, 0, 0}, 1},
                          {hidexp::egiazaroff, {0, 0, 0, 1}, 21.04422}};
  // A layer of mud alone has no sand to take a mean diameter from, and an empty one has nothing at
  // all. Both have to end at 1 and not at a division by zero.
  for (const auto& [method, fractions, expected] : layers) {
    reach r(mixture("WU", 3));
    r.control.hidexpmethodid = method;
    r.control.erossubcellmethodid = erossubcell::variablebed;
    r.check();
    // Only the third sub-region gets the new fractions, and variablebed makes the factors follow
    // each sub-region's own layer.
    r.setactivelayer(3, fractions);
    update(r);
    EXPECT_CLOSE(r.values().fachidexp(3, 2), expected) << method;
  }
}

TEST(SedCoeffDataIncipMotion, MudComesFirstThenHidingThenTheSlope)
{
  recipe uphill = mixture("WU");
  uphill.rise = 0.05;
  reach r(uphill);
  r.control.incipmotionmixedmethodid = incipmotionmixed::lin;
  r.control.incipmotionslopemethodid = incipmotionslope::dey;
  setsedcoeffdatacritshearerosconst(r.coeff, 0.05);
  r.check();
  update(r);
  EXPECT_CLOSE(r.coeff.taucr(3, 1), 0.01433930);
  EXPECT_CLOSE(r.coeff.faccrslope(cell), 1.059024);
  // The mud pulls the threshold a fifth of the way towards its own: 0.01434 + 0.2 * (0.05 -
  // 0.01434) = 0.02147. Hiding and slope then multiply it: 0.02147 * 0.8104 * 1.0590 = 0.01843.
  // Blending after the hiding would give another value, as the mud's 0.05 would escape that
  // factor.
  EXPECT_CLOSE(r.values().critshearcor(1, 3), 0.01842784);

  Array1<double> pascal(3);
  postprocesssedcoeffdatacellcritshear_d(r.coeff, r.grains, r.control, 3, pascal, true);
  // 0.01842784 lb/ft2 * 47.88 = 0.88233 Pa.
  EXPECT_CLOSE(pascal(cell), 0.8823298);
}

TEST(SedCoeffDataIncipMotion, SlopeFactorStaysWithinItsBounds)
{
  struct hill {
    double rise, vel, repose, factor;
  };
  // The first two rows run into the upper and the lower bound. Without a velocity there is no
  // uphill or downhill, and without an angle of repose no formula, so the last two keep 1.
  for (const auto [rise, vel, repose, factor] :
       {hill{0.2, 5, 0.62, 1.1}, {-0.7, 5, 0.62, 0.85}, {0.2, 0, 0.62, 1}, {0.2, 5, 0, 1}}) {
    recipe sloping = uniform(3.048);
    sloping.formula = "VAN_RIJN";
    sloping.rise = rise;
    reach r(sloping);
    r.control.incipmotionslopemethodid = incipmotionslope::dey;
    r.control.sloperepose = repose;
    r.check();
    update(r, {.depth = 1, .vel = vel});
    EXPECT_EQ(r.coeff.faccrslope(cell), factor);
    // Shear goes with the square of the velocity, so the factor enters as its root: at 1.1 the
    // velocity is 2.245 * 1.0488 = 2.355 ft/s.
    EXPECT_NEAR(r.values().critcurvelcor(1, 1), 2.245 * std::sqrt(factor), 1e-3);
  }
}

TEST(SedCoeffDataIncipMotion, CorrectionsDoNotPileUp)
{
  const std::pair<const char*, int> cases[] = {{"WU", erossubcell::constant},
                                               {"YALIN", erossubcell::variablebed},
                                               {"WILCOCK_CROWE", erossubcell::constant},
                                               {"WILCOCK_CROWE", erossubcell::variablebed},
                                               {"WILCOCK_CROWE", erossubcell::none},
                                               {"YANG", erossubcell::fullsubgrid}};
  for (const auto& [formula, mode] : cases) {
    SCOPED_TRACE(formula);
    recipe uphill = mixture(formula, 3);
    uphill.rise = 0.05;
    reach r(uphill);
    r.control.erossubcellmethodid = mode;
    r.control.incipmotionmixedmethodid = incipmotionmixed::lin;
    r.control.incipmotionslopemethodid = incipmotionslope::dey;
    setsedcoeffdatacritshearerosconst(r.coeff, 0.05);
    r.check();
    const auto thresholds = [&] {
      update(r);
      std::vector<double> all;
      const sedcoeffdatacelltype values = r.values();
      // Formulas differ in which of the three they fill. The sum catches the one in use, and the
      // check for a minimum above 0 proves that there is one.
      for (int s = 1; s <= 3; ++s)
        all.push_back(values.critshearcor(s, 3) + values.critshieldscor(s, 3) + values.critcurvelcor(s, 3));
      return all;
    };
    const std::vector<double> first = thresholds();
    EXPECT_GT(std::ranges::min(first), 0);
    // The same flow twice must give the same numbers to the last bit. Corrections multiplied onto
    // their own former result would show here.
    EXPECT_EQ(thresholds(), first);
  }
}

TEST(SedCoeffDataIncipMotion, MudActsOnTheQuantityThatTheFormulaReads)
{
  // A layer of nothing but mud has the mud's threshold, by either method.
  for (const int method : {incipmotionmixed::lin, incipmotionmixed::wu})
    for (const std::string formula : {"WU", "YALIN", "VAN_RIJN"}) {
      reach r(mixture(formula));
      r.control.hidexpmethodid = hidexp::none;
      r.control.incipmotionmixedmethodid = method;
      r.setactivelayer(1, {1, 0, 0, 0});
      setsedcoeffdatacritshearerosconst(r.coeff, 0.1);
      r.check();
      update(r);
      const sedcoeffdatacelltype values = r.values();
      EXPECT_CLOSE(values.critshearcor(1, 3), formula == "WU" ? 0.1 : 0);
      // The Shields number is carried over by the ratio of the shears: 0.03 for the sand at
      // 0.01434, so 0.03 * 0.1 / 0.01434 = 0.209 for the mud.
      EXPECT_CLOSE(values.critshieldscor(1, 3), formula == "YALIN" ? 0.03 * 0.1 / 0.01433930 : 0);
      // Velocity goes with the root of the shear, so a quarter of it makes 5 * sqrt(0.25) = 2.5
      // ft/s.
      EXPECT_CLOSE(values.critcurvelcor(1, 3),
                   formula == "VAN_RIJN" ? 2.5 : 0); // a quarter of the shear at 5 ft/s
    }
}

TEST(SedCoeffDataIncipMotion, WusBlendGoesByTheSizeOfTheSand)
{
  reach r(mixture("WU"));
  r.control.hidexpmethodid = hidexp::none;
  r.control.incipmotionmixedmethodid = incipmotionmixed::wu;
  r.setactivelayer(1, {0.1, 0.9, 0, 0});
  setsedcoeffdatacritshearerosconst(r.coeff, 0.05);
  r.check();
  update(r);
  // A linear blend by the mud's share would give 0.01434 + 0.1 * (0.05 - 0.01434) = 0.01791. The
  // two are so close that a looser comparison could not tell them apart.
  EXPECT_CLOSE(r.values().critshearcor(1, 3), 0.01789408);
}

TEST(SedCoeffDataIncipMotion, NothingIsBlendedWithoutAFlowOrAThresholdOfTheMud)
{
  const sedflow still{.depth = 4};
  // No row gives the mud a threshold. If a zero were blended in, the critical velocity would drop
  // below that of the plain bed.
  for (const auto& [erosion, flow] :
       {std::pair{eros::linear, still}, {eros::linear, river}, {eros::adaptation, river}}) {
    reach plain(mixture("VAN_RIJN")), mixed(mixture("VAN_RIJN"));
    mixed.control.incipmotionmixedmethodid = incipmotionmixed::lin;
    mixed.control.erostotwetcohmethodid = erosion;
    for (reach* r : {&plain, &mixed}) {
      r->check();
      update(*r, flow);
    }
    EXPECT_EQ(mixed.values().critcurvelcor(1, 3), plain.values().critcurvelcor(1, 3));
  }
}

TEST(SedCoeffDataIncipMotion, CellThatGetsWetLaterHasTheValuesOfItsMedian)
{
  reach r(uniform(1));
  r.check();
  // On the first pass the cell is dry. The values of the median have to be made on the second, and
  // not be taken for done.
  for (const double volume : {0, 1}) {
    r.volume(cell) = volume;
    r.set(river);
    r.preprocess();
    updatesedcoeffdatataucr50wet(r.coeff, r.grains);
    updatesedcoeffdatathetacr50wet(r.coeff, r.grains);
  }
  EXPECT_EQ(r.coeff.taucr50wet(cell), r.coeff.taucr(1, 1));
  EXPECT_EQ(r.coeff.thetacr50wet(cell), 0.03);
}

TEST(SedCoeffDataIncipMotion, ResultsAreMeansOverTheCell)
{
  reach r(mixture("VAN_RIJN", 3));
  setsedcoeffdatacritshearerosconst(r.coeff, 0.05);
  setsedcoeffdatacritshearerosparamcell(r.coeff, cell, 1, 1.5);
  r.check();
  update(r);
  const sedcoeffdatacelltype values = r.values();
  // The second sub-region's part of the cell's 100 ft2. With 1 / share there and 0 elsewhere, a
  // mean weighted by area is exactly 1.
  const double share = r.bathy.cells(cell).subcelldiffarea(2) / 100;
  for (const View2<double> entries : {values.fachidexp, values.critshearcor, values.critcurvelcor}) {
    // The views reach into the coefficients, so this replaces the values that update made.
    entries.fill(0);
    entries.row(2).fill(1 / share);
  }

  Array1<float> result(4, -1);
  postprocesssedcoeffdatacellhidexpfac_r(r.coeff, 3, result);
  EXPECT_CLOSE(result(cell), 1);
  // The boundary cell held -1 and has to be cleared, not skipped.
  EXPECT_EQ(result(4), 0);
  postprocesssedcoeffdatacellcritvel_r(r.coeff, r.grains, r.control, 3, result, true);
  EXPECT_CLOSE(result(cell), 0.3048);
  // The formula keeps no corrected shear.
  postprocesssedcoeffdatacellcritshear_r(r.coeff, r.grains, r.control, 3, result, false);
  // The 1 written into critshearcor above must not show up here; the uncorrected threshold of the
  // class stands in for it.
  EXPECT_CLOSE(result(cell), r.coeff.taucr(3, 1));

  // Mud has the threshold that was given, or that of its sub-regions, and the velocity that goes with it.
  postprocesssedcoeffdatacellcritshear_r(r.coeff, r.grains, r.control, 1, result, false);
  EXPECT_CLOSE(result(1), 0.05);
  // This cell's threshold was given by parameters, so the mean of its sub-regions is read, which
  // is the 1 from above.
  EXPECT_CLOSE(result(cell), 1);
  postprocesssedcoeffdatacellcritvel_r(r.coeff, r.grains, r.control, 1, result, false);
  EXPECT_CLOSE(result(1), 5.079673);
  // From a threshold of 0.05 to one of 1 the velocity grows with the root of their ratio: 5.0797 *
  // sqrt(1 / 0.05) = 22.7 ft/s.
  EXPECT_CLOSE(result(cell), result(1) / std::sqrt(0.05));
}

TEST(SedCoeffDataIncipMotion, UnknownMethodsStopTheRun)
{
  const std::pair<int sedcontroltype::*, const char*> families[] = {
      {&sedcontroltype::incipmotionnoncohmethodid, "Undefined Incipient Motion Method: +13"},
      {&sedcontroltype::hidexpmethodid, "Invalid hiding and exposure method ID: +13"},
      {&sedcontroltype::incipmotionmixedmethodid, "Invalid Incipient Method For Mixed Sediments"}};
  for (const auto& [method, message] : families) {
    reach r(mixture("WU"));
    r.check();
    // Set after check, so that the message has to come from the update itself.
    r.control.*method = 13;
    stops::expectstop([&] { update(r); }, message);
  }
}

} // namespace
