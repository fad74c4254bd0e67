/*
 * Drives the checking, printing and first layering of a sediment bed on small test regions. A test
 * builds a region, presets or spoils a few bed values, makes the call and compares layers,
 * densities and solidities with numbers worked out beforehand. The check completes what is not
 * given, cuts layers at rock and stops on values it cannot use, while the layering reshapes
 * thicknesses and carries density and fractions along. Printing is compared as whole captured
 * text, so even a changed space fails.
 */
#include "Sediment/src/Bed/SedBedLayering.h"
#include "tests/Sediment/Bed/Beds.h"
#include "tests/support/Stops.h"

using namespace beds;

TEST(SedBedCheck, AConstantDensityIsThatOfTheActiveLayerIfGiven)
{
  region r({.subregions = {1, 1}});
  r.grains.rhosed.fill(4);
  r.grains.rhodry = {2, 3};
  // The 2.4 of the active layer wins: the 3 given below it is overwritten, and cell 2 gets the
  // same exchange density. The solidity is then 2.4 / 4 = 0.6.
  setsedbeddrydensitycell(r.bed, 1, numbers{2.4, 3});
  r.check();
  expectnear(r.sub(1).layerdrydensity, numbers(5, 2.4));
  expectnear(r.sub(1).drydensityexch, {2.4, 2.4});
  EXPECT_DOUBLE_EQ(r.sub(1).solidityactive, 0.6);
  expectnear(r.sub(2).drydensityexch, {2.4, 2.4});
}

TEST(SedBedCheck, CompletesWhatNobodyGave)
{
  region r;
  r.control.drydensitymethodid = drydensitybulk::variable;
  r.grains.rhodry = {2, 3};
  // Layer 1 has no fractions and layer 4 lacks one, so both end up with equal shares and a density
  // of 1 / (0.5 / 2 + 0.5 / 3) = 2.4. The 2.2 set for layer 2 below must survive.
  setsedbedfractionslayers(r.bed, table({{notgiven, notgiven}, {0.25, 0.75}, {0, 0}, {0.3, notgiven}}));
  r.sub().layerdrydensity(2) = 2.2;
  testing::internal::CaptureStdout();
  r.check();
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "FONT= ORANGE\nWARNING: CHECKSedBed: Grain fractions not specified, using equal fractions\n");
  expectnear(r.sub().layerdrydensity, {2.4, 2.2, 2, 2.4, 2.4});
  expectnear(r.sub().fracmass.column(1), {1.2, 1.2});
  // Mass is fraction times density: 0.25 * 2.2 and 0.75 * 2.2.
  expectnear(r.sub().fracmass.column(2), {0.55, 1.65});
  expectnear(r.sub().drydensityexch, {2.4, 2.4});
  EXPECT_EQ(r.sub().soliditydepo, r.sub().solidityactive);
}

TEST(SedBedCheck, WithoutAMethodPacksOnlyWhatIsMissing)
{
  region r({.subregions = {1, 1, 1}});
  r.control.drydensitymethodid = drydensitybulk::none;
  r.grains.rhosed = {5, 2.5};
  r.grains.rhosedinv = {0.2, 0.4};
  r.grains.solidity = {0.5, 0.8};
  setsedbeddrydensityconst(r.bed, 3);
  r.sub(1).drydensityexch(1) = 2;
  r.sub(2).drydensityexch.fill(2);
  r.sub(3).fracgrain.fill(0);
  r.setrock(9.5);
  r.check();
  // A density of 3 fills 3 * (0.5 * 0.2 + 0.5 * 0.4) = 0.9 of the volume.
  EXPECT_DOUBLE_EQ(r.sub(1).solidityactive, 0.9);
  // One missing exchange density replaces both, so the 2 set above is lost. The grains pack to 1 /
  // (0.5 / 2.5 + 0.5 / 2) = 20 / 9, which times 0.3 is a solidity of 2 / 3, and 5 * 2 / 3 = 10 /
  // 3.
  expectnear(r.sub(1).drydensityexch, {10.0 / 3, 5.0 / 3});
  expectnear(r.sub(2).drydensityexch, {2, 2});
  expectnear(r.sub(3).drydensityexch, {10.0 / 3, 5.0 / 3});
  // Without a density method the rock at 9.5 does not shorten the layers.
  expectnear(r.sub(1).layerthickness, numbers(5, 1));
}

TEST(SedBedCheck, CutsTheLayersAtTheRock)
{
  // The layers must fill no more than zb - rock. In the first case that is 0.75, so layer 1 keeps
  // 0.5, layer 2 is cut to 0.25 and layer 3 is emptied. Rock below the last layer changes nothing,
  // and layers without a thickness become one layer reaching down to the rock.
  const struct {
    numbers before;
    double zb, rock;
    numbers after;
  } cases[] = {{{0.5, 1, 2}, 10, 9.25, {0.5, 0.25, 0}}, {{0.5, 0.5, 1}, 10, 9, {0.5, 0.5, 0}},
               {{0.5, 0.5, 1}, 10, 5, {0.5, 0.5, 1}},   {{1, 1, 1}, 0.1, 0.1, {0, 0, 0}},
               {{1, 1, 1}, 1e-11, 0, {1e-11, 0, 0}},    {numbers(3, notgiven), 10, 8, {2, 0, 0}}};
  for (const int method : {drydensitybulk::constant, drydensitybulk::variable})
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << "method " << method << ", case " << &c - cases);
      region r({2, 3, {2}});
      r.control.drydensitymethodid = method;
      setsedbeddrydensityconst(r.bed, 2.4);
      setsedbedlayerthicknesscellsubregion(r.bed, c.before, 1, 1);
      r.bathy.subcellzb(1) = c.zb;
      r.setrock(c.rock);
      r.check();
      expectnear(r.sub().layerthickness, c.after);
      expectnear(r.sub().fracgrain.column(1), {0.5, 0.5});
      EXPECT_EQ(r.sub().layerdrydensity(1), 2.4);
      // Only at variable density does an emptied layer lose its density; at constant density it
      // keeps 2.4.
      EXPECT_EQ(r.sub().layerdrydensity(3), r.isvariable() && c.after(3) == 0 ? 0 : 2.4);
      expectnear(r.sub(1, 2).layerthickness, {1, 1, 1});
    }
}

TEST(SedBedCheck, StopsAtLayersThatCannotBeUsed)
{
  // Each pair has one bad value beside a good one, so that neither test can hide behind the other.
  // No rock is set here, and a thickness of zero is then an error.
  const std::pair<double, double> faults[] = {
      {notgiven, 0.5}, {-1, 0.5}, {0, 0.5}, {1, -0.1}, {1, std::nan("")}};
  for (const auto& [thickness, fraction] : faults) {
    region r({.subregions = {1, 2}});
    r.sub(2, 2).layerthickness(4) = thickness;
    r.sub(2, 2).fracgrain(2, 4) = fraction;
    stops::expectstop([&] { r.check(); }, "CHECKSedBed: Invalid bed layers at cell: +1");
  }
  region shallow({.layers = 2});
  stops::expectstop([&] { shallow.check(); }, "CHECKSedBed: Invalid bed layers at cell: +0");
  // Two layers are too few only while the bed is sorted, so the same region passes once sorting is
  // off.
  shallow.control.bedsortingmethodid = bedsorting::none;
  shallow.check();
  shallow.control.drydensitymethodid = 3;
  stops::expectstop([&] { shallow.check(); }, "ERROR: Invalid bed dry density method:       3");

  region settling({.subregions = {1, 2}});
  settling.control.calcconsol = true;
  // A thickness of 1e5 passes in cell 1 once rock is set at 9, but the same value in cell 2 stops
  // the run.
  setsedbedlayerthicknesscell(settling.bed, 1, numbers{1e5});
  settling.setrock(9);
  settling.check();
  settling.sub(2, 2).layerthickness(4) = 1e5;
  stops::expectstop([&] { settling.check(); }, "ERROR: .* BED_LAYER_THICKNESS_INITIAL at cell: +1");
}

TEST(SedBedCheck, PrintsTheLayersAboveTheFirstEmptyOne)
{
  region r({2, 3, {1, 1}});
  r.control.drydensitymethodid = drydensitybulk::variable;
  setsedbeddrydensityconst(r.bed, 1);
  // The 7 lies under an empty layer and must not be counted. What remains is 0.5, 1 and 3 ft,
  // whose mean of 1.5 ft is the 0.4572 m printed.
  setsedbedlayerthicknesscell(r.bed, 1, numbers{0.5, 0, 7});
  setsedbedlayerthicknesscell(r.bed, 2, numbers{1, 3, 0});
  setsedbedfractionscellconst(r.bed, numbers{0.1, 0.9}, 1);
  r.bed.drydensityexch.fill(1);
  const auto summary = [&](bool issi) {
    testing::internal::CaptureStdout();
    printsedbed(r.bed, r.control, issi);
    // The expected raw strings begin with a line break, hence the one put in front here.
    return std::string("\n").append(testing::internal::GetCapturedStdout());
  };
  EXPECT_EQ(summary(true), R"(
    Sediment Bed:
      Exchange Dry Bulk Density (kg/m^3):
        Minimum:     515.3788
        Maximum:     515.3788
        Average:     515.3788
      Minimum number of Subregions:            1
      Maximum number of Subregions:            1
      Minimum number of Layers:                1
      Maximum number of Layers:                2
      Grain Fractions (%):
         Grain     Minimum    Maximum    Average
          1         10.00      50.00      36.67
          2         50.00      90.00      63.33
        Layer   Grain    Minimum     Maximum     Average
          1       1       10.00       50.00       30.00
          1       2       50.00       90.00       70.00
          2       1       50.00       50.00       50.00
          2       2       50.00       50.00       50.00
      Dry Bulk Density (kg/m^3):
        Minimum:     515.3788
        Maximum:     515.3788
        Average:     515.3788
      Bed Layer Thickness (m):
        Minimum:       0.1524
        Maximum:       0.9144
        Average:       0.4572
        Layer     Minimum    Maximum    Average
          1        0.152      0.305      0.229
          2        0.914      0.914      0.914
)");
  // With sorting off, only the exchange density is left in the summary.
  r.control.bedsortingmethodid = bedsorting::none;
  EXPECT_EQ(summary(false), R"(
    Sediment Bed:
      Exchange Dry Unit Weight (lb/ft^3):
        Minimum:      32.1740
        Maximum:      32.1740
        Average:      32.1740
)");
}

TEST(SedBedLayering, ShapesTheFirstLayers)
{
  // In "thickened", layer 1 has 0.0625 and takes as much from layer 2 to reach 0.125, which makes
  // its source (1 + 2) / 2 = 1.5. In "merged", layers 1 and 2 together give only 0.09375, more
  // than dbmin, and the source is (0.0625 * 1 + 0.03125 * 2) / 0.09375 = 4 / 3.
  const struct {
    const char* name;
    numbers before;
    double dbini;
    numbers after, source; // the old layer of which each is made, or the mean of these
  } cases[] = {{"divided", numbers(5, 0.5), 0.25, {0.125, 0.1875, 0.1875, 0.25, 0.25}, {1, 1, 1, 2, 2}},
               {"thinned", {0.5, 0.25, 0.125, 0.0625}, 1, {0.125, 0.375, 0.25, 0.125}, {1, 1, 2, 3}},
               {"thickened", {0.0625, 0.25, 0.5}, 1, {0.125, 0.1875, 0.5}, {1.5, 2, 3}},
               {"merged", {0.0625, 0.03125, 0.25, 0.5}, 1, {0.09375, 0.25, 0.5, 0.5}, {4.0 / 3, 3, 4, 4}},
               {"thin stratum", {0.1255, 0.05, 0.15, 0.5}, 1, {0.1255, 0.2, 0.5, 0.5}, {1, 2.75, 4, 4}},
               {"very thick", {0.125, 3e15, 1, 1}, 1, {0.125, 1e15, 1e15, 1e15}, {1, 2, 2, 2}},
               {"one layer", {0.5}, 1, {0.5}, {1}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    region r({.layers = c.before.size()});
    r.control.db1const = 0.125;
    r.control.dbmin = 0.0625;
    r.control.dbini = c.dbini;
    setsedbedlayerthicknesslayers(r.bed, c.before);
    // Density equals the layer number and the first fraction is a tenth of it, so both reveal
    // which old layers a new one came from.
    setsedbeddrydensityconstlayers(r.bed, numbers{1, 2, 3, 4, 5});
    setsedbedfractionslayers(r.bed, table({{0.1, 0.9}, {0.2, 0.8}, {0.3, 0.7}, {0.4, 0.6}, {0.5, 0.5}}));
    initsedbedlayering(r.bed, r.bathy, r.control, r.grains);
    expectnear(r.sub().layerthickness, c.after);
    expectnear(r.sub().layerdrydensity, c.source);
    // Fraction and density are averaged first and multiplied afterwards: a source of 1.5 gives 0.1
    // * 1.5 * 1.5 = 0.225, not the mean mass of 0.25.
    for (int l = 1; l <= c.source.size(); ++l)
      EXPECT_NEAR(r.sub().fracmass(1, l), 0.1 * c.source(l) * c.source(l), 1e-12);
  }
}

TEST(SedBedLayering, FollowsTheGrainsAndLeavesRockBare)
{
  region r({.subregions = {2}});
  r.control.activelayerthicknessmethodid = activelayer::d90bedform;
  r.control.f1d90 = 100;
  r.control.dbini = 1;
  r.setrock(10);
  initsedbedlayering(r.bed, r.bathy, r.control, r.grains);
  // The bed surface of subregion 1 is the rock itself, so all five layers are empty, while
  // subregion 2 gets a thickness that follows from its grains.
  expectnear(r.sub(1, 1).layerthickness, numbers(5));
  EXPECT_NEAR(r.sub(1, 2).layerthickness(1), 0.2 * std::pow(2, 0.3), 1e-9);
}
