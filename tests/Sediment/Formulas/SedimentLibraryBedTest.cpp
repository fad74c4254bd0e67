/*
 * Tests grain size statistics, bed porosity, consolidation and table interpolation on small inputs
 * that can be worked by hand. Several gradation tests use the same five-class sample, built anew
 * in each test so that changes to it stay there. Arrays count from 1, and tables wanted as
 * logarithms go through one helper first. Pairs of inverse functions are run there and back, which
 * shows that they agree with each other.
 */
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"
#include "tests/support/Examples.h"

#include <algorithm>

using namespace surface;
using namespace surface::sedimentlibrarymodule;

namespace {

Array1<double> logarithms(const Array1<double>& values)
{
  Array1<double> logs = values;
  for (double& value : logs) value = std::log(value);
  return logs;
}

// Classes between the limits, with equal logarithmic steps.
struct classes {
  // Members are initialised in this order, so diamlim must stay ahead of logdiamlim, which is
  // computed from it. Changing diamlim later would leave the logarithms stale.
  Array1<double> diamlim{0.0625, 0.125, 0.25, 0.5, 1, 2};
  Array1<double> logdiamlim = logarithms(diamlim);
  Array1<double> diam{5};
  Array1<double> fractions{0.1, 0.2, 0.4, 0.2, 0.1};

  classes()
  {
    diam.allocate(5);
    sed_diamlim_to_diam(diamlim, diam);
  }
  // Passes the members as they are at the call, so a test can change fractions or diam and ask
  // again.
  double percentile(int iper) const { return sed_perdiam(diam, diamlim, logdiamlim, fractions, iper); }
};

} // namespace

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryGradation, WorkedExamples)
{
  const classes sand;
  const double spread = sed_geomstddev(logarithms(sand.diam), sand.fractions).geomstddev;
  // Percentiles are interpolated in logarithms within their class: D16 lies (0.16 - 0.1) / 0.2 =
  // 0.3 into class 2, which gives 0.125 * 2^0.3 = 0.1538931.
  expectall({
      {"D0", sand.percentile(0), 0.0625},
      {"D16", sand.percentile(16), 0.1538931},
      {"D50", sand.percentile(50), 0.3535534},
      {"D84", sand.percentile(84), 0.8122524},
      {"D90", sand.percentile(90), 1},
      {"D100", sand.percentile(100), 2},
      {"standard deviation", spread, 2.136790},
      {"porosity, Wooster", sed_porosity_wooster(spread), 0.3765118},
  });

  // The percentages are not in rising order; each result must land at the place of its request and
  // equal the single call exactly.
  const Array1<int> iper{84, 16};
  Array1<double> perdiam(2);
  sed_perdiam(sand.diam, sand.diamlim, sand.logdiamlim, sand.fractions, iper, perdiam);
  EXPECT_EQ(perdiam(1), sand.percentile(84));
  EXPECT_EQ(perdiam(2), sand.percentile(16));
}

TEST(SedimentLibraryGradation, PercentilesPassEmptyAndEqualClasses)
{
  classes sand;
  // Class 1 ends at 50 percent, hence 0.125. The next percent lies 0.01 / 0.5 = 0.02 into class 5,
  // from 1 to 2, hence 2^0.02.
  sand.fractions = {0.5, 0, 0, 0, 0.5};
  EXPECT_DOUBLE_EQ(sand.percentile(50), 0.125); // the empty classes hold no percentile
  EXPECT_DOUBLE_EQ(sand.percentile(51), std::exp2(0.02));
  sand.fractions = {0.5, 0.5, 0, 0, 0};
  // The hundredth percentile is the last limit of all classes, although the filled ones end at
  // 0.25.
  EXPECT_EQ(sand.percentile(100), 2);

  sand.fractions = {0.1, 0.2, 0.4, 0.2, 0.1};
  sand.diam(3) = sand.diam(2) + 1e-7; // classes 2 and 3 count as one, from 0.125 to 0.5
  // The joint class holds 0.2 + 0.4 = 0.6, so 40 percent lies (0.4 - 0.1) / 0.6 = 0.5 into it:
  // 0.125 * 4^0.5 = 0.25.
  EXPECT_DOUBLE_EQ(sand.percentile(40), 0.25);
  sand.fractions.fill(NAN);
  // With NaN fractions the result falls back to the lowest limit instead of passing the NaN on.
  EXPECT_EQ(sand.percentile(50), 0.0625);
}

TEST(SedimentLibraryGradation, CohesiveClassesSpreadByThemselves)
{
  const Array1<double> logdiam = logarithms({1, 100, 100});
  const Array1<double> fractions{0.2, 0.3, 0.3};
  // The leading argument counts the cohesive classes, which come first. Here classes 2 and 3
  // remain, with 0.3 + 0.3 = 0.6, and their equal diameters give a geometric deviation of 1, its
  // smallest value.
  const auto [noncoh, uniform] = sed_geomstddev_noncoh(1, logdiam, fractions);
  EXPECT_DOUBLE_EQ(noncoh, 0.6);
  EXPECT_DOUBLE_EQ(uniform, 1);
  EXPECT_GT(sed_geomstddev_coh(2, logdiam, fractions).geomstddev, 5);
  EXPECT_EQ(sed_geomstddev_coh(0, logdiam, fractions).sumfrac, 0);
  EXPECT_EQ(sed_geomstddev_coh(0, logdiam, fractions).geomstddev, 1); // no such class
}

TEST(SedimentLibraryGradation, LimitsLieBetweenTheDiameters)
{
  const classes sand;
  Array1<double> limits(6);
  sed_diam_to_diamlim(sand.diam, limits);
  for (int k = 1; k <= 6; ++k) EXPECT_DOUBLE_EQ(limits(k), sand.diamlim(k));

  // A single class has no neighbour to set its limits, so they become half and twice its diameter.
  sed_diam_to_diamlim(Array1<double>{3}, limits.view().part(1, 2));
  EXPECT_EQ(limits(1), 1.5);
  EXPECT_EQ(limits(2), 6);
}

TEST(SedimentLibraryGradation, FractionsByWeightAndByVolume)
{
  const Array1<double> density{2, 4};
  const Array1<double> densityinv{0.5, 0.25};
  const Array1<double> byweight{0.5, 0.5};
  Array1<double> byvolume(2);
  Array1<double> back(2);
  // Weight over density gives 0.25 and 0.125, and dividing by their sum 0.375 gives 2/3 and 1/3.
  // The way back multiplies by density, which makes both parts 4/3 and so equal again.
  sed_grain_fraction_weight_to_volume(densityinv, byweight, byvolume);
  sed_grain_fraction_volume_to_weight(density, byvolume, back);
  EXPECT_DOUBLE_EQ(byvolume(1), 2.0 / 3);
  EXPECT_DOUBLE_EQ(back(1), 0.5);
  sed_grain_fraction_weight_to_volume(densityinv, Array1<double>(2), byvolume);
  EXPECT_EQ(byvolume(1), 0); // an empty layer

  sed_frac_depo(Array1<double>{3, 0}, densityinv, byweight, back);
  EXPECT_NEAR(back(1), 1, 1e-9);
  // The bed's fractions add up to 1.2, so they are normalised as well: 0.3 / 1.2 = 0.25.
  sed_frac_depo(Array1<double>(2), densityinv, Array1<double>{0.3, 0.9}, back);
  EXPECT_DOUBLE_EQ(back(1), 0.25); // nothing settles: the bed's own composition
}

TEST(SedimentLibraryBed, Consolidates)
{
  const Array1<double> times = logarithms({1, 10, 100, 1000});
  const Array1<double> densities = logarithms({400, 500, 700, 1000});
  const Array1<double> pausing = logarithms({400, 500, 500, 1000});
  const auto after = [&](double dt, double density) {
    // The tables hold logarithms, but dt and density are plain values. The density is turned into
    // an age, dt is added, and the table is read again: 500 means age 10, and 10 + 90 = 100 gives
    // 700.
    return sed_consolidate_layer_interp_table(times, densities, dt, density);
  };
  // In the pausing table 500 stands for ages 10 and 100. The later one must count, even for a
  // density a rounding error below 500: 100 + 900 reaches 1000, while 10 + 900 would give only
  // about 972.
  expectall(
      {
          {"ten times the age", after(90, 500), 700},
          {"at once", after(0, 600), 600},
          {"denser than ever", after(90, 1200), 1200},
          {"in the end", after(1e9, 500), 1000},
          {"beyond a pause", sed_consolidate_layer_interp_table(times, pausing, 900, 500), 1000},
          {"beyond a pause, from a rounded density",
           sed_consolidate_layer_interp_table(times, pausing, 900, 500 - 1e-12), 1000},
      },
      1e-12);
}

TEST(SedimentLibraryBed, PorosityAndDensityGoTogether)
{
  const Array1<double> density{2, 4};
  const Array1<double> fractions{0.5, 0.5};
  // The solid part is 0.6. By volume the mean density is 3, hence 1.8; by weight it is 1 / (0.25 +
  // 0.125) = 2.667, hence 1.6. Colby adds the bulk volumes: 0.5 / 0.6 + 0.5 / 0.3 = 2.5, so
  // solidity is 0.4 and porosity 0.6.
  expectall(
      {
          {"by volume", sed_dry_density_from_porosity_fractions_volume(0.4, density, fractions), 1.8},
          {"by weight", sed_dry_density_from_porosity_fractions_weight(0.4, density, fractions), 1.6},
          {"back by volume", sed_porosity_from_dry_density_fractions_volume(1.8, density, fractions), 0.4},
          {"back by weight", sed_porosity_from_dry_density_fractions_weight(1.6, density, fractions), 0.4},
          {"Colby", sed_porosity_colby(fractions, Array1<double>{0.4, 0.7}), 0.6},
          {"Colby, solidity", sed_solidity_colby(fractions, Array1<double>{0.6, 0.3}), 0.4},
          {"pure sand", sed_porosity_mixed_wu(0.4, 0.7, 1, 3e-4, 2e-5), 0.4},
          {"pure mud", sed_porosity_mixed_wu(0.4, 0.7, 0, 3e-4, 2e-5), 0.7},
      },
      1e-12);
  // Calculated from the formulas, apart from this code.
  expectall({
      {"little mud in sand, Wu", sed_porosity_mixed_wu(0.4, 0.7, 0.95, 3e-4, 1e-4), 0.42647204},
      {"Wu-Wang", sed_poro_wu_wang(0.3), 0.40003362},
  });
  // Mud in the voids of sand packs more densely than either.
  EXPECT_LT(sed_porosity_mixed_wu(0.4, 0.5, 0.8, 3e-4, 2e-6), 0.35);

  const Array1<double> inverse{0.5, 0.25};
  const Array1<double> none(2);
  EXPECT_DOUBLE_EQ(sed_solidity_exchange(inverse, none, none, none, 0.3, 0.6), 0.6);
  EXPECT_DOUBLE_EQ(sed_solidity_exchange(inverse, none, density, none, 0.3, 0.6), 0.3);
  // Solid volumes count by size: 1 + 1 = 2 at solidity 0.3 and 8 * 0.25 = 2 at 0.6. They fill 6.67
  // + 3.33 = 10, and 4 / 10 = 0.4.
  EXPECT_DOUBLE_EQ(sed_solidity_exchange(inverse, none, density, Array1<double>{0, -8}, 0.3, 0.6), 0.4);
}

TEST(SedimentLibraryBed, FitsAPowerLaw)
{
  const Array1<double> density{300, 500, 800, 1200};
  Array1<double> stress(4);
  for (int i = 1; i <= 4; ++i) stress(i) = sed_cohesive_powerlaw_eval(density(i), 2e-6, 2.3);
  const auto [a, b] = sed_cohesive_powerlaw_fit(density, stress);
  EXPECT_NEAR(a / 2e-6, 1, 1e-9);
  EXPECT_NEAR(b, 2.3, 1e-10);

  // Equal densities define no slope, so b is 0 and a is the geometric mean of 1, 2 and 4. As 700.1
  // is not exact in binary, rounding in the sums must not pass for a spread.
  const auto [constant, flat] = sed_cohesive_powerlaw_fit(Array1<double>(3, 700.1), Array1<double>{1, 2, 4});
  EXPECT_NEAR(constant, 2, 1e-12);
  EXPECT_EQ(flat, 0);
}

TEST(SedimentLibraryInterpolation, DropsPointsNearTheLine)
{
  struct series {
    std::vector<double> x, y;
    double epsilon;
    std::vector<double> kept; // by x
  };
  const series cases[] = {
      {{1, 2, 3, 4, 5}, {0, 1, 0, 1, 0}, 0.5, {1, 2, 3, 4, 5}},
      {{1, 2, 3, 4, 5}, {0, 1, 0, 1, 0}, 2, {1, 5}},
      {{1, 2, 3}, {1, 2, 3}, 0, {1, 3}},
      {{1, 2, 3}, {1, 2, 3}, -1, {1, 3}},
      {{7}, {7}, 0, {7, 7}},
      {{0, 4, 4, 0, 0}, {0, 0, 4, 4, 0}, 0.1, {0, 4, 4, 0, 0}}, // closed
      {{}, {}, 0, {}},
  };
  for (const auto& [x, y, epsilon, kept] : cases) {
    const int n = int(x.size());
    // A single point comes back twice, as both ends of a line, so the output needs room for two
    // even when n is 1.
    Array1<double> rx(std::max(n, 2));
    Array1<double> ry(std::max(n, 2));
    const int m = ramer_douglas_peucker({x.data(), n}, {y.data(), n}, epsilon, rx, ry);
    EXPECT_EQ(std::vector<double>(rx.begin(), rx.begin() + m), kept);
  }
}

TEST(SedimentLibraryInterpolation, LogarithmicTablesGoOnAsPowers)
{
  const Array1<double> squares = logarithms({1, 4, 16}); // of 1, 2 and 4
  // The table starts at log x = 0 with steps of log 2. Straight lines between logarithms reproduce
  // powers exactly, and the last slope carries on, so 8 gives 64. Below the start the first value
  // holds, also for -1, which has no logarithm.
  const auto value = [&](double x) { return sed_interpolate_1d_regular_log(0, std::log(2), squares, x); };
  for (const double x : {1.0, 2.0, 3.0, 4.0, 8.0}) EXPECT_NEAR(value(x), x * x, 1e-13 * x * x);
  EXPECT_EQ(value(0.5), 1);
  EXPECT_EQ(value(-1), 1);
  EXPECT_TRUE(std::isnan(value(INFINITY)));
}
