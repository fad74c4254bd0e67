/*
 * Checks how erosion and deposition move grains through the bed: the thickness of the active
 * layer, the balance of its fractions or masses with the stratum below, and the splitting, merging
 * and refilling of layers. Random columns run through many steps and are held only to conservation
 * of every class, while the other tests compare single calls or short runs with hand-worked
 * layers. Constant density is balanced in heights and variable density in masses, so several
 * helpers serve both. Bed changes are set before a step, which reads them and rewrites the layers
 * in place.
 */
#include "tests/Sediment/Bed/Beds.h"

#include <random>

using namespace beds;

namespace {

// Heights of the classes in the upper part of the column, or their masses.
numbers content(const region& r, bool ismass, double depth = largestnumber)
{
  const sedbedsubregiontype sub = r.sub();
  numbers total(r.bed.numgrains);
  for (int l = 1; l <= sub.numlayers; ++l) {
    const double height = std::min(sub.layerthickness(l), depth);
    // What is left of the depth. It reaches zero inside the last layer counted, and deeper layers
    // then add nothing.
    depth -= height;
    for (int k = 1; k <= total.size(); ++k)
      total(k) += height * (ismass ? sub.fracmass : sub.fracgrain)(k, l);
  }
  return total;
}

// The start value is 0.0 because std::accumulate sums in the type of that value; a plain 0 would
// drop the decimals.
double total(View1<const double> values) { return std::accumulate(values.begin(), values.end(), 0.0); }

struct randomcolumn : region {
  std::mt19937 dice;
  // The product is formed first and is a double. Dividing dice() by dice.max() first would be an
  // integer division and give almost nothing but zeros.
  double between(double least, double most) { return least + (most - least) * dice() / dice.max(); }

  randomcolumn(int seed, int layers, bool hasrock, int densitymethod) : region({3, layers}), dice(seed)
  {
    control.drydensitymethodid = densitymethod;
    const double thicknesses[] = {0.05, 0.3, 1};
    for (int l = 1; l <= layers; ++l) {
      sub().layerthickness(l) = thicknesses[dice() % 3];
      sub().layerdrydensity(l) = between(2, 3);
      // The first share is at least 0.01, so the sum is never zero in the division below. The
      // third class is missing from about a third of the layers, which tests grains that turn up
      // only in places. Braces draw the numbers from left to right, so a seed repeats its column.
      const numbers shares = {between(0.01, 1), between(0, 1), dice() % 3 ? between(0, 1) : 0};
      for (int k = 1; k <= 3; ++k) sub().fracgrain(k, l) = shares(k) / total(shares);
    }
    // Puts the rock right under the last layer, so that the layers reach exactly down to it.
    if (hasrock) setrock(10 - total(sub().layerthickness));
    check();
    step();
  }

  // Answers the change of each class, in height or in mass.
  numbers drawchange(double erodingshare)
  {
    // Erosion is drawn as a share of what lies in the top 0.2, at most 0.9 of a class, so it never
    // asks for more than the column holds there.
    const numbers topheights = content(*this, false, 0.2), topmasses = content(*this, true, 0.2);
    const bool iseroding = between(0, 1) < erodingshare;
    numbers heights(3), masses(3);
    for (int k = 1; k <= 3; ++k) {
      const double share = between(0, 0.9);
      heights(k) = iseroding ? -share * topheights(k) : between(0, 0.05);
      // A deposit gets its own density between 2 and 3, so its mass is not tied to that of the
      // bed. Eroded mass uses the same share as the eroded height.
      masses(k) = iseroding ? -share * topmasses(k) : heights(k) * between(2, 3);
    }
    change(heights);
    std::ranges::copy(masses, bathy.subcelldeltambk.data());
    return isvariable() ? masses : heights;
  }
};

void expectconserved(randomcolumn& r, double erodingshare)
{
  const sedbedsubregiontype sub = r.sub();
  const bool ismass = r.isvariable(), hasrock = r.bathy.numhardcells > 0;
  // At variable density the class balance is checked only if layer 2 was no thinner than
  // leastthickness before the step.
  const bool hadstratum = sub.layerthickness(2) >= leastthickness;
  const numbers before = content(r, ismass);
  numbers bottom(3), gain(3);
  // Copied before the step, because sub looks into the live bed and the bottom layer may change.
  std::ranges::copy((ismass ? sub.fracmass : sub.fracgrain).column(sub.numlayers), bottom.begin());
  r.numactive = r.between(0, 1) > 0.2;
  if (r.numactive) gain = r.drawchange(erodingshare);
  r.step();

  numbers made = content(r, ismass);
  // What remains after the old content and the change are taken off should be zero, or grains that
  // entered from below.
  for (int k = 1; k <= 3; ++k) made(k) -= before(k) + gain(k);
  // Without rock the bed may be refilled from below. The surplus must then have the composition of
  // the old bottom layer, so its total gives the height refilled and the loop spreads that over
  // the classes. A loss is not excused: the height is kept at zero or more. With rock, nothing may
  // be added.
  const double refilled = hasrock ? 0 : std::max(total(made) / total(bottom), 0.0);
  for (double& share : bottom) share *= refilled;
  if (hadstratum || !ismass) expectnear(made, bottom, 1e-9);
  if (hasrock) {
    EXPECT_NEAR(total(sub.layerthickness), r.bathy.subcellzb(1) - r.bathy.subcellhardzb(1), 1e-9);
  }
}

} // namespace

TEST(SedBedSorting, ConservesEveryClass)
{
  for (int seed = 0; seed < 48; ++seed) {
    // The three low bits of the seed choose the number of layers, rock and the density method, so
    // 48 seeds run each of the 8 combinations 6 times.
    randomcolumn column(seed, seed & 1 ? 3 : 5, seed & 2,
                        seed & 4 ? drydensitybulk::variable : drydensitybulk::constant);
    for (int step = 0; step < 300; ++step) {
      // Alternates 50 steps of mostly erosion with 50 of mostly deposition, so that layers both
      // run out and pile up.
      expectconserved(column, step / 50 % 2 ? 0.2 : 0.8);
      ASSERT_FALSE(HasFailure()) << "column " << seed << ", step " << step;
    }
  }
}

TEST(SedBedSorting, DryCellsRest)
{
  region r({.subregions = {1, 1}});
  r.numactive = 1;
  r.step();
  // The top layer of 1 is divided into 0.2 and 0.8 and the last two are joined, so the sum stays
  // 5. Cell 2 is not active and must not change at all.
  expectnear(r.sub(1).layerthickness, {0.2, 0.8, 1, 1, 2});
  expectnear(r.sub(2).layerthickness, {1, 1, 1, 1, 1}, 0);

  // A copy, not a view, since it is compared after the steps have run.
  const Array2<double> thicknesses = r.bed.layerthickness;
  r.numactive = 0;
  r.change({0.3, 0.3}); // left over from a wet step
  for (int step = 1; step <= 10; ++step) r.step();
  EXPECT_TRUE(std::ranges::equal(r.sub().layerthickness, thicknesses.column(1)));
}

TEST(SedBedSorting, ErodesThroughThinLayers)
{
  // The erosion is taken from both classes, so the total is twice the number given. In the first
  // case class 1 has 0.1 - 0.05 left and gains all 0.02 of layer 2; class 2 has 0.05 and gains
  // 0.08 from layer 3. That is 0.07 of 0.2, or 0.35, and layer 3 is left with 0.92.
  const struct {
    const char* name;
    numbers before;
    double erosion, rock;
    numbers after;
    double finest; // in the active layer
  } cases[] = {
      {"overdrawn stratum", {0.2, 0.02, 1, 1, 2}, 0.05, nohardbottom, {0.2, 0.92, 1, 1, 1}, 0.35},
      {"down to the rock", {0.2, 0.02, 0.05, 0, 0}, 0.05, 9.73, {0.085, 0.085, 0, 0, 0}, 0.07 / 0.17},
      {"thin layer 4", {0.2, 0.02, 1, 0.005, 1}, 0.0075, nohardbottom, {0.2, 1.005, 0.005, 1, 1}, 0.5375},
      {"thin layer 3", {0.2, 0.02, 0.005, 1, 1}, 0.0075, nohardbottom, {0.2, 0.01, 1, 1, 1}, 0.5375},
      {"rock further down", {0.2, 0.02, 0.5, 0, 0}, 0.0075, 9, {0.2, 0.505, 0.28, 0, 0}, 0.5375}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    region r;
    setsedbedlayerthicknesslayers(r.bed, c.before);
    setsedbedfractionslayers(r.bed, table({{0.5, 0.5}, {1, 0}, {0, 1}}));
    if (ishardbottom(c.rock)) r.setrock(c.rock);
    r.change({-c.erosion, -c.erosion});
    r.step();
    expectnear(r.sub().layerthickness, c.after);
    expectnear(r.sub().fracgrain.column(1), {c.finest, 1 - c.finest});
    // Equal first layers are two halves of one thin bed, so they must have the same grains.
    if (c.after(1) == c.after(2)) expectnear(r.sub().fracgrain.column(2), {c.finest, 1 - c.finest});
  }
}

TEST(SedBedSorting, RefillsUntilThereIsAStratum)
{
  region r;
  setsedbedlayerthicknesslayers(r.bed, numbers{0.2, 0.8, 1, 1, 2});
  // Takes 3 of the 5 there are. The layers expected add up to 4, so 2 of them are refilled from
  // below.
  r.change({-1.5, -1.5});
  r.step();
  expectnear(r.sub().layerthickness, {0.2, 0.8, 1, 1, 1});
  expectnear(r.sub().fracgrain.column(1), {0.5, 0.5});
}

TEST(SedBedSorting, BalancesFractions)
{
  // The new fraction is (0.5 * 0.1 + dz - rise * crossed) / db1, where rise is the total change
  // less the growth of the active layer. In the second case this is (0.05 - 0.01 + 0.01 * 0.2) /
  // 0.1 = 0.42. A negative result becomes 0 and the rest is scaled to a sum of 1, as in the third
  // case.
  const struct {
    numbers dzbk;
    double db1, db2, rise;
    numbers crossed, result;
  } cases[] = {{{0.01, 0}, 0.1, 1, 0.01, {0.5, 0.5}, {0.55, 0.45}},
               {{-0.01, 0}, 0.1, 1, -0.01, {0.2, 0.8}, {0.42, 0.58}},
               {{-0.08, 0}, 0.1, 1, -0.08, {0.2, 0.8}, {0, 1}},
               {{0, 0}, 0.12, 1e-10, -0.02, {0.2, 0.8}, {0.45, 0.55}},
               {{0.01, 0}, 0.1, 0, 0, {0, 0}, {6.0 / 11, 5.0 / 11}},
               {{-0.1, -0.2}, 0, 0, 0, {0, 0}, {0.5, 0.5}}};
  for (const auto& c : cases) {
    // The 9 is a value no case expects, so a crossing fraction left unset would show.
    numbers fk1(2), fks(2, 9);
    double dbdz;
    computesedbedactivelayerconstdens(fk1, numbers{0.5, 0.5}, numbers{0.2, 0.8}, fks, c.dzbk, total(c.dzbk),
                                      dbdz, c.db1, c.db2, 0.1);
    EXPECT_NEAR(dbdz, c.rise, 1e-12);
    expectnear(fks, c.crossed);
    expectnear(fk1, c.result);
  }
}

TEST(SedBedSorting, BalancesMasses)
{
  // The same balance in mass per volume: for "erosion", (2 * 0.1 - 0.1 + 0.025 * 1) / 0.1 = 1.25.
  // If nothing is left of either class, or the layer on rock is only a film, the old masses stay.
  // On rock the deposit would reach a density of 6 but is held at 5, with its shares of 2 / 3 and
  // 1 / 3 unchanged.
  const struct {
    const char* name;
    numbers dmbk;
    double dzb, db1, db2;
    numbers masses;
  } cases[] = {{"deposit", {0.2, 0}, 0.05, 0.1, 1, {3, 1}},
               {"erosion", {-0.1, 0}, -0.025, 0.1, 1, {1.25, 2.75}},
               {"more than there is", {-0.3, 0}, -0.075, 0.1, 1, {0, 4.25}},
               {"thickening", {0, 0}, 0, 0.12, 1, {0.22 / 0.12, 0.26 / 0.12}},
               {"all is taken", {-1, -1}, -0.1, 0.1, 1, {2, 2}},
               {"only round-off is left", {-0.3 + 1e-16, -0.5}, -0.2, 0, 0.1, {2, 2}},
               {"deposit on rock, bounded", {0.2, 0}, 0.05, 0.1, 0, {10.0 / 3, 5.0 / 3}},
               {"erosion on rock", {-0.1, 0}, -0.025, 0.1, 0, {4.0 / 3, 8.0 / 3}},
               {"all is taken from rock", {-1, -1}, -0.05, 0.05, 0, {2, 2}},
               {"a film on rock", {0.2, 0}, 0.05, 9e-6, 0, {2, 2}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    numbers fk1 = {0.5, 0.5}, mk1(2), mks(2);
    double rd1 = 4, dbdz;
    computesedbedactivelayervardens(rd1, {2.5, 5}, fk1, mk1, numbers{2, 2}, numbers{1, 3}, mks, c.dmbk, c.dzb,
                                    dbdz, c.db1, c.db2, 0.1);
    expectnear(mk1, c.masses);
    EXPECT_NEAR(rd1, total(c.masses), 1e-12);
    expectnear(fk1, {c.masses(1) / rd1, c.masses(2) / rd1});
  }
}

TEST(SedBedSorting, WhatFellOnDryRockHasADensity)
{
  region r;
  r.control.drydensitymethodid = drydensitybulk::variable;
  setsedbeddrydensityconst(r.bed, 2.4);
  r.setrock(10);
  r.check();
  // The layers are still empty here; the first step has to find the 0.1 between the bed surface
  // and the rock, which is less than an active layer and is therefore halved.
  r.bathy.subcellzb(1) += 0.1; // as a slide does, unknown to the layers
  for (int step = 1; step <= 3; ++step) r.step();
  expectnear(r.sub().layerthickness, {0.05, 0.05, 0, 0, 0});
  for (const int l : {1, 2}) {
    expectnear(r.sub().fracgrain.column(l), {0.5, 0.5});
    expectnear(r.sub().fracmass.column(l), {1.2, 1.2});
  }
}

// The layers are worked out by hand.
TEST(SedBedSorting, SplitsAndRefillsAtConstantDensity)
{
  // In "split", layer 2 grows to 1.125, above the limit of 1, so the new 0.25 becomes a layer of
  // its own and the last two join: (0.5 * 0.5 + 2 * 0.75) / 2.5 = 0.7. In "halved", the new 0.0625
  // is too thin for that and 1.0625 is divided equally. In the refill cases, 0.03125 of layer 2 is
  // left and joins layer 3, which makes its finest share 0.03125 / 0.53125 = 1 / 17.
  const struct {
    const char* name;
    numbers start;
    double dbdz, zb, zbhard;
    numbers thicknesses, finest;
  } cases[] = {
      {"split",
       {0.25, 0.875, 0.5, 0.5, 2},
       0.25,
       10,
       nohardbottom,
       {0.25, 0.25, 0.875, 0.5, 2.5},
       {0.5, 1, 1, 0, 0.7}},
      {"halved",
       {0.25, 1, 0.5, 0.5},
       0.0625,
       10,
       nohardbottom,
       {0.25, 0.53125, 0.53125, 1},
       {0.5, 1, 1, 0.25}},
      {"split of three", {0.25, 0.875, 0.5}, 0.25, 10, nohardbottom, {0.25, 0.25, 1.375}, {0.5, 1, 7.0 / 11}},
      {"refill and split",
       {0.25, 0.125, 0.5, 0.5, 2},
       -0.09375,
       3.375,
       0,
       {0.25, 0.53125, 0.5, 1, 1},
       {0.5, 1.0 / 17, 0.5, 0.75, 0.75}},
      {"refill and rock",
       {0.25, 0.125, 0.5, 0.5, 0.75},
       -0.09375,
       2.125,
       0,
       {0.25, 0.53125, 0.5, 0.75, 0},
       {0.5, 1.0 / 17, 0.5, 0.75, 0.75}},
      {"refill of three",
       {0.25, 0.125, 3},
       -0.09375,
       10,
       nohardbottom,
       {0.25, 3.03125, 1},
       {0.5, 1.0 / 97, 0}},
      {"absorbed", {0.25, 0.125, 0}, -0.09375, 0.375, 0, {0.28125, 0, 0}, {5.0 / 9, 0, 0}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    numbers dbl = c.start;
    Array2<double> all = table({{0.5, 0.5}, {1, 0}, {0, 1}, {0.5, 0.5}, {0.75, 0.25}});
    const View2<double> fkl = all.view().part(1, dbl.size());
    computesedbedlayergradationconstdenssubregion(dbl, c.start, 0.0625, 1, c.dbdz, fkl, numbers{1, 0}, c.zb,
                                                  c.dbdz, c.zbhard);
    expectnear(dbl, c.thicknesses);
    for (int l = 1; l <= dbl.size(); ++l) EXPECT_NEAR(fkl(1, l), c.finest(l), 1e-12) << "layer " << l;
  }
}

TEST(SedBedSorting, RefillsAtVariableDensity)
{
  // Layer 2 keeps 0.125, less than the least 0.25, and joins layer 3: (0.125 * 2 + 0.375 * 4) /
  // 0.5 = 3.5 for class 1. Layer 4 moves up, and a new one fills the 0.5 left down to the rock,
  // since 2.625 - 0.375 = 2.25.
  const numbers start = {0.25, 0.5, 0.375, 1};
  numbers dbl = start, rdl = {4, 4, 4, 2};
  Array2<double> mkl = table({{2, 2}, {2, 2}, {4, 0}, {0.5, 1.5}});
  Array2<double> fkl = table({{0.5, 0.5}, {0.5, 0.5}, {1, 0}, {0.25, 0.75}});
  computesedbedlayergradationvardenssubregion(dbl, start, 0.25, 1, -0.375, rdl, fkl, mkl, numbers{2, 2},
                                              2.625, -0.375, 0);
  expectnear(dbl, {0.25, 0.5, 1, 0.5});
  expectnear(rdl, {4, 4, 2, 2});
  expectnear(mkl.column(2), {3.5, 0.5});
  expectnear(fkl.column(2), {0.875, 0.125});
  expectnear(mkl.column(3), {0.5, 1.5});
  expectnear(fkl.column(3), {0.25, 0.75});
}

TEST(SedBedSorting, FindsTheFirstOfTheLargestMovements)
{
  region r({3, 3, std::vector<int>(1500, 2)}); // enough for all threads
  setsedbedlayerthicknessactiveinactive(r.bed, 0.2, 1);
  setsedbedfractionsconst(r.bed, numbers{0.25, 0.25, 0.5});
  r.change({0, 0.01, -0.01}, 5, 1);
  // Three equal maxima in different cells. The first in cell order must win however the threads
  // share the work, so the result is cell 700 and subregion 2.
  for (const auto& [j, i] : {std::pair{700, 2}, {701, 1}, {1400, 1}}) r.change({0, 0.02, -0.02}, j, i);
  r.sort();
  EXPECT_EQ(r.conv.errfk1(1, 1), 0);
  // A change of 0.02 in an active layer of 0.2 moves the fraction by 0.1.
  EXPECT_NEAR(r.conv.errfk1(1, 2), 0.1, 1e-12);
  EXPECT_EQ(r.conv.cellmaxerrfk1(1, 2), 700);
  EXPECT_EQ(r.conv.submaxerrfk1(1, 2), 2);
  EXPECT_GT(r.conv.grainmaxerrfk1(1), 1);
  EXPECT_NEAR(r.conv.errf1(1), 0.1, 1e-12);

  // Nothing has changed since the sort, so the errors fall to zero. The cell recorded for class 2
  // stays at 700, because no movement replaces it.
  computesedbedactivelayerfractionsconstdens(r.bed, r.setup, r.bathy, r.conv); // the next iteration agrees
  EXPECT_EQ(r.conv.errf1(1), 0);
  EXPECT_EQ(r.conv.grainmaxerrfk1(1), 1);
  EXPECT_EQ(r.conv.cellmaxerrfk1(1, 2), 700);
}

TEST(SedBedSorting, ReportsALostDensityAndGoesOn)
{
  region r({.subregions = {1, 1, 1}});
  r.control.drydensitymethodid = drydensitybulk::variable;
  r.check();
  // NaN spoils the density of cell 2 only. The run must print its report and still finish cell 3,
  // whose stratum is 1 - 0.2 = 0.8.
  r.bathy.subcelldeltambk(1, 2) = std::nan("");
  testing::internal::CaptureStdout();
  r.sort();
  const std::string text = testing::internal::GetCapturedStdout();
  EXPECT_TRUE(text.starts_with(
      "ERROR: COMPUTESedBedSubregionActiveLayerFractionsVarDens:\n  Cell:                   2\n"))
      << text;
  EXPECT_EQ(std::ranges::count(text, '\n'), 17);
  EXPECT_NEAR(r.sub(3).deltazstratum, 0.8, 1e-12);
}

TEST(SedBedSorting, GivesTheActiveLayerItsThickness)
{
  // With constant, a deposit of 0.8 thickens the layer from 0.2 to 0.8, while erosion leaves it.
  // With d90bedform, a dune of 0.6 gives half its height, 0.3, and one of 1.2 is held at 0.5. Rock
  // at 9.7 leaves 0.3: a stratum of 0.005 is too thin to stand alone, so the active layer takes it
  // all, and erosion of 0.25 leaves only 0.05. The potential thickness ignores the rock and stays
  // at 0.2.
  const struct {
    int method;
    double deposit, dune, stratum, rock;
    double thickness, potential;
  } cases[] = {{activelayer::none, 0.8, 0, 1, nohardbottom, 1, 1},
               {activelayer::constant, -0.8, 0, 1, nohardbottom, 0.2, 0.2},
               {activelayer::constant, 0.8, 0, 1, nohardbottom, 0.8, 0.8},
               {activelayer::d90, 0, 1.2, 1, nohardbottom, 0.03, 0.03},
               {activelayer::d90, 0.8, 0, 1, nohardbottom, 0.5, 0.5},
               {activelayer::d90bedform, 0, 0.6, 1, nohardbottom, 0.3, 0.3},
               {activelayer::d90bedform, 0, 1.2, 1, nohardbottom, 0.5, 0.5},
               {activelayer::d90bedform, 0.8, 1.2, 1, nohardbottom, 0.8, 0.8},
               {activelayer::constant, 0, 0, 0.005, 9.7, 0.3, 0.2},
               {activelayer::constant, 0, 0, 0.01, 9.7, 0.2, 0.2},
               {activelayer::constant, -0.25, 0, 1, 9.7, 0.05, 0.2},
               {activelayer::constant, -0.5, 0, 0, 9.7, 0, 0.2}};
  for (const auto& c : cases) {
    region r({.subregions = {2}});
    numbers d90 = {0.01, 0.02}, ripple = {0.01}, dune = {c.dune};
    r.bed.d90 = d90;
    r.bed.rippleheightwet = ripple;
    r.bed.duneheightwet = dune;
    r.control.activelayerthicknessmethodid = c.method;
    setsedbedlayerthicknessactiveinactive(r.bed, 1, c.stratum);
    if (ishardbottom(c.rock)) r.setrock(c.rock);
    r.change({c.deposit, 0});
    computesedbedactivelayerthickness(r.bed, r.bathy, r.control);
    EXPECT_NEAR(r.sub().layerthickness(1), c.thickness, 1e-12) << "case " << &c - cases;
    EXPECT_NEAR(r.sub().activethicknesspotential, c.potential, 1e-12) << "case " << &c - cases;
    EXPECT_EQ(r.sub(1, 2).layerthickness(1), r.sub(1, 2).activethicknesspotential); // it has no rock
  }
}
