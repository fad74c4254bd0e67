/*
 * Checks the Manning coefficients that the bed gives back to the flow, and the ripples and dunes
 * that roughen it. Tests build a sandbed, choose methods in its control and call check; predict
 * then renews the active cells, the bedforms and the roughness, in that order, since each stage
 * reads the one before. Results are read in the cell that skin and total look at, while other
 * cells show what has to stay untouched. One test steps a coupled basin instead, to see the
 * coefficients arrive at the faces of the flow.
 */
#include "Sediment/src/Processes/SedCoeffDataBedRoughness.h"

#include "Sediment/src/Processes/SedCoeffDataBedforms.h"
#include "tests/Sediment/Processes/Reach.h"

#include <gtest/gtest.h>

namespace {

using namespace reaches;
using namespace sedcoeffdatamodule;

// Coefficients are kept as n / 1.4859, the factor of Manning's formula in feet: 0.03 / 1.4859 =
// 0.02019. Conveyance is then area * radius^(2/3) divided by this value, without a further factor.
constexpr double flowmanning = 0.02018953; // n = 0.03
// The total shear fits the other fields: 62.4 * 0.02019^2 * 4^2 / 5^(1/3) is about 0.238 lb/ft2.
// Change one of them and this has to follow.
constexpr sedflow stream{.depth = 5,
                         .hydrad = 5,
                         .vel = 4,
                         .sheartotal = 0.2380619,
                         .shearskin = 0.04,
                         .manningtotal = flowmanning};

// By default of 0.002 ft. All classes begin to move at 0.006 lb/ft2.
struct sandbed : reach {
  explicit sandbed(const recipe& given = uniform(0.6096)) : reach(given)
  {
    // The tables below hold for this viscosity and for the threshold set two lines down. A change
    // to either shifts the results that depend on the excess of shear.
    viscosity(1) = 1.2937e-5;
    control.incipmotionnoncohmethodid = incipmotion::shear;
    control.taucruser.allocate(grains.numgrains, 0.006);
    control.roughgrainmethodid = roughgrain::liliu;
  }

  void predict(const sedflow& given = stream)
  {
    set(given);
    // The sizes depend on the flow just set. With the marks left on, those of an earlier call
    // would pass as current.
    coeff.uptodateripplegeom = coeff.uptodatedunegeom = false;
    computesedcoeffdataactive(coeff);
    updatesedcoeffdatabedformswet(coeff, grains, control);
    computesedcoeffdatabedroughness(coeff, grains, control);
  }
  double skin() const { return hydro.cellmanningskin(cell); }
  double total() const { return hydro.cellmanningtotal(cell); }
};

// On a bed of 0.002 ft a roughness height is 2 or 3 diameters, 0.004 or 0.006 ft, and the
// coefficient follows from the logarithm of 12 * 5 / 0.004 = 15000. A height of 0 stands for a
// method that gets its coefficient without one.
struct grainmethod {
  int id;
  double manning;
  Array1<double> sedcoeffdataarrays::*diameter;
  double height = 0;
};
// Calculated from the formulas, apart from this code.
constexpr grainmethod grainmethods[] = {
    {roughgrain::limerinos, 0.0102429, &sedcoeffdatatype::d84wet},
    {roughgrain::kamphius, 0.009605222, &sedcoeffdatatype::d90wet, 0.004},
    {roughgrain::vanrijn, 0.01002807, &sedcoeffdatatype::d90wet, 0.006},
    {roughgrain::meyerpetermuller, 0.007537126, &sedcoeffdatatype::d90wet},
    {roughgrain::liliu, 0.009798264, &sedcoeffdatatype::d50wet},
    {roughgrain::laursencopeland, 0.009552826, &sedcoeffdatatype::d84wet},
    {roughgrain::strickler, 0.008128439, &sedcoeffdatatype::d50wet},
    {roughgrain::schlichting, 0.008783446, &sedcoeffdatatype::d90wet},
    {roughgrain::karim, 0.01066453, &sedcoeffdatatype::d50wet},
    {roughgrain::wilcock, 0.009605222, &sedcoeffdatatype::d65wet, 0.004}};

TEST(SedCoeffDataBedRoughness, GrainMethodsUnderTheFlowsTotal)
{
  for (const grainmethod& method : grainmethods) {
    SCOPED_TRACE(method.id);
    sandbed r;
    r.control.roughgrainmethodid = method.id;
    r.check();
    r.volume(1) = 0;
    // Cell 1 has no water, so this value has to survive predict, which may write to wet cells
    // only.
    r.hydro.cellmanningskin(1) = 0.015;
    r.predict();
    EXPECT_CLOSE(r.skin(), method.manning);
    EXPECT_CLOSE(r.coeff.roughnessheightgrainwet(cell), method.height);
    EXPECT_CLOSE(r.total(), flowmanning);
    EXPECT_EQ(r.hydro.cellmanningskin(1), 0.015);

    // A quarter of the flow's 0.0202 is 0.0050, below the smallest grain coefficient in the table,
    // so the total has to be raised to the skin's.
    r.control.roughscaletotal = 0.25;
    r.control.roughscalegrain = 2;
    r.predict();
    EXPECT_EQ(r.total(), r.skin());
    EXPECT_CLOSE(r.coeff.roughnessheightgrainwet(cell), 2 * method.height);
    // The factor of 2 acts on the height where there is one, and there it sits under a logarithm:
    // ln(15000) / ln(7500) = 1.08. Elsewhere it doubles the coefficient itself.
    EXPECT_NEAR(r.skin() / method.manning, method.height > 0 ? 1.08 : 2, 0.005);
  }
}

TEST(SedCoeffDataBedRoughness, EachGrainMethodReadsItsOwnPercentile)
{
  for (const grainmethod& method : grainmethods) {
    sandbed mixed(mixture("WU"));
    mixed.control.roughgrainmethodid = method.id;
    mixed.check();
    mixed.predict();
    // A bed of one size, equal to the percentile that the method should read, must give the same
    // coefficient as the mixture. The recipe takes mm while the bed keeps feet, hence the
    // division.
    sandbed alone(uniform((mixed.coeff.*method.diameter)(cell) / sediment::millimetre));
    alone.control.roughgrainmethodid = method.id;
    alone.check();
    alone.predict();
    EXPECT_CLOSE(mixed.skin(), alone.skin()) << method.id;
  }
}

TEST(SedCoeffDataBedRoughness, TotalThatFollowsTheGrainsRecoversFromStillWater)
{
  sandbed r;
  r.control.roughgrainmethodid = roughgrain::laursencopeland;
  // With a factor of 0 the flow's own coefficient drops out, and the total is whatever the skin's
  // lower bound makes it.
  r.control.roughscaletotal = 0;
  r.depth.fill(5);
  r.check();
  r.preprocess();
  // This is n = 0.005 divided by 1.4859. It has to be above zero, or the first moving flow would
  // start from a bed without friction and so without shear.
  EXPECT_CLOSE(r.total(), 0.003364922);
  EXPECT_EQ(r.hydro.cellbedsheartotal(cell), 0);
  EXPECT_EQ(r.hydro.cellbedshearskin(cell), 0);

  std::vector<double> totals;
  for (int i = 1; i <= 12; ++i) {
    // The shears are left out here, so the coefficient of one pass shapes the next pass through
    // the shear that it causes.
    r.predict({.depth = 5, .vel = 4, .manningtotal = r.total()});
    totals.push_back(r.total());
  }
  // The first pass overshoots the final 0.0101 and the second falls short of it, so the loop
  // swings inwards instead of drifting.
  EXPECT_CLOSE(totals[0], 0.01142213);
  EXPECT_CLOSE(totals[1], 0.009990208);
  EXPECT_NEAR(totals.back(), 0.0101032, 1e-7);
}

TEST(SedCoeffDataBedRoughness, TotalMethodsOverDunes)
{
  struct totalmethod {
    int id, grain, dune;
    double manning;
  };
  constexpr double liliu = 0.009798264;
  // Calculated from the formulas, apart from this code.
  const totalmethod methods[] = {{roughtotal::vanrijn, roughgrain::vanrijn, dune::vanrijn, 0.01939034},
                                 {roughtotal::vanrijn, roughgrain::liliu, dune::none, liliu},
                                 {roughtotal::karim, roughgrain::liliu, dune::vanrijn, 0.01609377},
                                 {roughtotal::karim, roughgrain::liliu, dune::none, liliu},
                                 {roughtotal::brownlie, roughgrain::liliu, dune::vanrijn, 0.02189091},
                                 {roughtotal::wuwang, roughgrain::liliu, dune::vanrijn, 0.01727865},
                                 {roughtotal::einstein, roughgrain::liliu, dune::vanrijn, liliu},
                                 {roughtotal::engelund, roughgrain::liliu, dune::vanrijn, liliu},
                                 {roughtotal::grain, roughgrain::liliu, dune::vanrijn, liliu},
                                 {roughtotal::manning, roughgrain::liliu, dune::vanrijn, flowmanning}};
  for (const totalmethod& method : methods) {
    SCOPED_TRACE(method.id);
    sandbed r;
    r.control.roughtotalmethodid = method.id;
    r.control.roughgrainmethodid = method.grain;
    r.control.dunemethodid = method.dune;
    r.control.roughdunemethodid = roughdune::vanrijn;
    r.check();
    r.predict();
    // The dune is 0.9571 ft high and 36.5 ft long, as in EquilibriumSizes: 1.1 * 0.9571 * (1 -
    // exp(-25 * 0.9571 / 36.5)) = 0.506.
    EXPECT_CLOSE(r.coeff.roughnessheightdunewet(cell), method.dune == dune::none ? 0 : 0.5062446);
    // For the first row the heights add up to 0.006 + 0.506 = 0.512 ft, and the logarithm of 12 *
    // 5 / 0.512 gives 0.01939. Without any height, as in the second row, the grain coefficient is
    // taken over.
    EXPECT_CLOSE(r.total(), method.manning);
    sedflow steady = stream;
    // The answer goes back in as the flow's coefficient. It must come out unchanged, or the
    // roughness would creep from step to step.
    steady.manningtotal = r.total();
    r.predict(steady);
    EXPECT_CLOSE(r.total(), method.manning);
    // The total of vanrijn comes from the logarithm of a height, so a factor of 2 does not double
    // it.
    if (method.id == roughtotal::vanrijn || method.id == roughtotal::manning) continue;
    r.control.roughscaletotal = 2;
    r.predict();
    EXPECT_CLOSE(r.total(), 2 * method.manning);
  }
}

TEST(SedCoeffDataBedRoughness, RipplesRoughenTheBed)
{
  sandbed r;
  r.control.ripplemethodid = ripple::soulsby; // 2 ft long and a seventh as high
  r.control.roughripplemethodid = roughripple::vanrijn;
  r.control.roughtotalmethodid = roughtotal::vanrijn;
  r.control.roughgrainmethodid = roughgrain::vanrijn;
  r.control.roughscaleripple = 2;
  r.control.roughscaletotal = 1.5;
  r.check();
  r.predict();
  // The grains' 3 * 0.002 = 0.006 ft enters without either factor; the ripples add 60 / 49 =
  // 1.2245 ft.
  EXPECT_NEAR(r.coeff.roughnessheightwet(cell), 0.006 + 3 * 20.0 / 49, 1e-5);
}

TEST(SedCoeffDataBedRoughness, LayerOfMovingGrains)
{
  for (const auto& [method, height] :
       {std::pair{roughtransport::wilson, 0.001941438}, {roughtransport::wibergrubin, 0.007162181}}) {
    sandbed r;
    r.control.roughtransportmethodid = method;
    r.check();
    r.predict();
    // For wilson this is 5 * 0.194 * 0.002 ft, with 0.194 as the Shields number of the skin shear
    // of 0.04.
    EXPECT_CLOSE(r.coeff.roughnessheighttransportwet(cell), height);
    // A shear of 0.005 is below the threshold of 0.006, so the layer has to vanish and not keep
    // its former height.
    r.predict({.depth = 5, .shearskin = 0.005});
    EXPECT_EQ(r.coeff.roughnessheighttransportwet(cell), 0);
  }
}

TEST(SedCoeffDataBedRoughness, LimiterHoldsBothCoefficientsToTheFlows)
{
  sandbed r;
  r.check();
  // The limiter only lowers. In the second cell the skin is too high and the total is not; in the
  // first it is the other way round.
  r.hydro.cellmanningskin = {0.01, 0.03, 0.01};
  r.hydro.cellmanningtotal = {0.03, 0.015, 0.03};
  sedcoeffdatabedroughnessmodule::computesedbedroughnesslimit(r.coeff);
  EXPECT_CLOSE(r.skin(), flowmanning);
  EXPECT_EQ(r.total(), 0.015);
  EXPECT_EQ(r.hydro.cellmanningskin(1), 0.01);
  EXPECT_CLOSE(r.hydro.cellmanningtotal(1), flowmanning);
}

TEST(SedCoeffDataBedRoughness, FeedbackReachesAFlowWhoseLevelsStandStill)
{
  for (const bool feedback : {false, true}) {
    auto lake = regions::flat(meshes::rectangle(2, 1, 10, 10), {0, 0});
    regions::start(*lake, std::vector<double>{1, 1});
    const auto subbasin = sediment::build(std::move(lake));
    subbasin->control.roughtotalmethodid = roughtotal::manning;
    subbasin->control.updatehydroroughness = feedback;
    sediment::check(*subbasin);
    subbasin->coeff.sedhydro.cellmanningtotal(1) = 0.02;
    subbasin->coeff.sedhydro.cellmanningtotal(2) = 0.03;
    sediment::step(*subbasin, 1);
    // The water is level and at rest, so a new conveyance can only come from the coefficients that
    // the sediment step handed over.
    sediment::stepflow(*subbasin, 1);

    solverregiontype& flow = *subbasin->flow;
    const bathstatetype& state = *solverengine::getsolverfacebathstate(flow.solver, flow.control);
    for (int k = 1; k <= subbasin->coeff.numfaces; ++k) {
      const bool isinternal = flow.geom2d.gridgeom.facercell(k) <= 2;
      // The face between the two cells takes their mean, (0.02 + 0.03) / 2 = 0.025. Faces on the
      // boundary keep what the flow had.
      const double expected = feedback && isinternal ? 0.025 : flowmanning;
      for (const int row : {1, 2})
        EXPECT_CLOSE(flow.geom2d.bathygeom.bathfaces(k).facemanning(row), expected);
      if (!isinternal) continue;
      EXPECT_CLOSE(state.faceconveyancestate(k), 10 / expected); // 10 ft wide and 1 ft deep
    }
  }
}

TEST(SedCoeffDataBedforms, EquilibriumSizes)
{
  // Worked for dune::yalin: the length is 2 * pi * 5 = 31.416 ft and the height 5 / 6 * (1 - 0.006
  // / 0.04) = 0.7083 ft. A change of depth, shear or threshold moves both sizes or one of them.
  struct bedform {
    int ripple, dune;
    double diameter, depth, shearskin; // mm, ft, lb/ft2
    double height, length;
  };
  // Calculated from the formulas, apart from this code.
  const bedform bedforms[] = {{ripple::baas, dune::none, 0.25, 5, 0.04, 0.05233923, 0.4973907},
                              {ripple::raudkivi, dune::none, 0.25, 5, 0.04, 0.05199757, 0.4948005},
                              {ripple::soulsby, dune::none, 0.3048, 5, 0.04, 0.142857, 1},
                              {ripple::yalin, dune::none, 0.4, 5, 0.04, 0.1874764, 1.312336},
                              {ripple::none, dune::karim, 0.6096, 5, 0.04, 0.5699313, 36.5},
                              {ripple::none, dune::vanrijn, 0.6096, 5, 0.04, 0.9571098, 36.5},
                              {ripple::none, dune::yalin, 0.6096, 5, 0.04, 0.7083333, 31.41593},
                              {ripple::none, dune::allen, 0.6096, 10, 0.06, 1.062824, 21.41244}};
  for (const bedform& expected : bedforms) {
    SCOPED_TRACE(expected.height);
    sandbed r(uniform(expected.diameter));
    r.control.ripplemethodid = expected.ripple;
    r.control.dunemethodid = expected.dune;
    r.check();
    // The cell gets wet in the second step.
    for (const double volume : {0, 1}) {
      r.volume(cell) = volume;
      r.set({.depth = expected.depth, .shearskin = expected.shearskin, .manningtotal = flowmanning});
      r.preprocess();
    }
    // One of the two methods is none in each row and has to leave zeros, so the sum is the size of
    // the other form.
    EXPECT_CLOSE(r.coeff.rippleheightwet(cell) + r.coeff.duneheightwet(cell), expected.height);
    EXPECT_CLOSE(r.coeff.ripplelengthwet(cell) + r.coeff.dunelengthwet(cell), expected.length);
  }
}

TEST(SedCoeffDataBedforms, RegimeChoosesBetweenRipplesAndDunes)
{
  sandbed r;
  r.control.ripplemethodid = ripple::raudkivi;
  r.control.dunemethodid = dune::vanrijn;
  r.check();
  const auto forms = [&](const sedflow& flow) {
    r.predict(flow);
    return std::pair{r.coeff.ripplelengthwet(cell) > 0, r.coeff.dunelengthwet(cell) > 0};
  };
  EXPECT_EQ(forms(stream), std::pair(true, false));
  // The excess of skin shear over the threshold is 0.094 / 0.006 = 15.7 times here, against 5.7 in
  // stream. That turns ripples into dunes, and the ripples' length must go back to 0.
  EXPECT_EQ(forms({.depth = 5, .vel = 6, .sheartotal = 0.5, .shearskin = 0.1}), std::pair(false, true));
  EXPECT_EQ(forms({.depth = 5}), std::pair(false, false));
}

TEST(SedCoeffDataBedforms, MudAndGravelLowerThemFromTheFirstStep)
{
  recipe dirty = mixture("WU");
  dirty.fractions = {0.075, 0.425, 0.4, 0.1};
  sandbed r(dirty);
  r.control.ripplemethodid = ripple::soulsby;
  r.check();
  r.set(stream);
  r.preprocess();
  // Mud of 0.075 and gravel of 0.1 each leave three quarters: 0.75 * 0.75 = 0.5625. The height
  // takes this factor, the length does not.
  EXPECT_CLOSE(r.coeff.cellfactorripplewet(cell), 0.5625);
  EXPECT_CLOSE(r.coeff.rippleheightwet(cell), 0.5625 * 0.142857 * r.coeff.ripplelengthwet(cell));
  EXPECT_CLOSE(r.coeff.ripplelengthwet(cell), 1000 * r.coeff.d50wet(cell));
}

TEST(SedCoeffDataBedforms, RipplesGrowAlikeWithShortAndLongSteps)
{
  for (const auto& [dt, height] : {std::pair{1, 0.03022452}, {100, 0.02973491}}) {
    sandbed r({{0.016, 0.0625, 1}, {0.075, 0.925}}); // the mud leaves three quarters
    r.control.ripplemethodid = ripple::soulsbywhitehouse;
    r.control.incipmotionnoncohmethodid = incipmotion::meyerpetermuller;
    r.check();
    r.control.dt = dt;
    r.coeff.d50wet.fill(0.25 * sediment::millimetre);
    // Marks the median set by hand as current, so that predict does not work it out again from the
    // bed.
    r.coeff.uptodated50wet = true;
    const sedflow gentle{.depth = 6, .vel = 1.6};
    for (int time = 0; time < 3600; time += dt) r.predict(gentle);
    EXPECT_CLOSE(r.coeff.rippleheightwet(cell), height);
    EXPECT_CLOSE(r.coeff.ripplelengthwet(cell), 0.1800361);

    // More mud wipes them out, and they start anew.
    for (const double mud : {0.2, 0.075}) {
      // A share of 0.2 leaves no ripples at all. Back at 0.075, one step can only regrow a little,
      // which is what the last check relies on.
      r.coeff.cellfracgrainwet(1, cell) = mud;
      r.predict(gentle);
    }
    EXPECT_LT(r.coeff.rippleheightwet(cell), 0.1 * height);
  }
}

} // namespace
