/*
 * Checks settling velocities of single grains, flocs and grains in dense mixtures against numbers
 * worked out separately or formulas written beside the call. The worked cases share one water and
 * one grain in feet, slugs and seconds, and the dimensionless diameter is computed once and handed
 * to the laws that take it. Later tests step across the bounds between laws, where a changed
 * comparison shows first. Flocs are tested by Hwang's formula and by a curve of given points.
 */
#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"
#include "Sediment/src/Formulas/SedimentInterface.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::sedimentlibrarymodule;

namespace {

const sedwater water{.g = 32.17404855643044, .rho = 1.94, .vk = 1.1e-5};
// The density ratio is 5.14184886 / 1.94 = 2.65044, not exactly the 2.65 that table() passes.
const sedgrain grain{.d = 0.001, .rho = 5.14184886371556};

double table(double d, double temperature)
{
  return sedimentinterface::sedfallvelgraintoffaleti(d, water.vk, temperature, 2.65);
}

} // namespace

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryFallVelocity, WorkedExamples)
{
  const double dstar = sed_nondimensional_diameter(water, grain);
  expectall({
      {"dimensionless diameter", dstar, 7.599292},
      {"Soulsby", sed_fallvel_grain_soulsby(water, grain, dstar, 0), 0.1481280},
      {"van Rijn", sed_fallvel_grain_vanrijn_us(water, grain), 0.1453454},
      {"Wu-Wang", sed_fallvel_grain_wu_wang(water, grain, 0.6, dstar), 0.1133228},
      {"Zhang", sed_fallvel_grain_zhang(water, grain), 0.1319046},
      {"Rubey", sed_fallvel_grain_rubey(water, grain), 0.1333912},
      {"Cheng", sed_fallvel_grain_cheng(water, grain, dstar), 0.1124685},
      {"Dietrich", sed_fallvel_dietrich(water, grain, 0.7, 3.5), 0.1133733},
      {"Fair", sedimentinterface::sedfallvelgrainfairus(2.65, 0.001, 1.1e-5, water.g), 0.1594686},
      {"Toffaleti", table(0.001, 60), 0.1315172},
      {"Kumbhakar", sed_fallvel_hindered_kumbhakar(water, grain, 0.13, 0.1), 0.1008481},
      {"Kumbhakar in clear water", sed_fallvel_hindered_kumbhakar(water, grain, 0.13, 0), 0.13},
      {"Hwang's peak", sed_fallvel_floc_hwang_si(1e-6, 10, 0.01, 10, 2, 2, 1), 2.5e-5},
  });
}

// A class of 1 mm counts as coarse, since 1 / 304.8 ft rounds to more than the bound.
TEST(SedimentLibraryFallVelocity, VanRijnsLawsByDiameter)
{
  const auto velocity = [](double d) { return sed_fallvel_grain_vanrijn_us(water, {d, grain.rho}); };
  const double weight = (grain.rho / water.rho - 1) * water.g;
  EXPECT_NEAR(velocity(0.0003), weight * 0.0003 * 0.0003 / (18 * water.vk), 1e-12);
  EXPECT_NEAR(velocity(1 / 304.8), 1.1 * std::sqrt(weight / 304.8), 1e-12);
  // The literal is a hair smaller than 1 / 304.8 and still takes the law for finer grains, so the
  // velocity jumps by over a tenth here.
  EXPECT_LT(velocity(0.003280839895013123), 0.9 * velocity(1 / 304.8));
}

// Entries of the table, and laws calculated apart from this code.
TEST(SedimentLibraryFallVelocity, ToffaletisTable)
{
  expectall({
      {"first entry", table(0.00029, 35), 0.013},
      {"last entry", table(0.0371, 72), 1.95},
      {"cold water", table(0.00058, 20), 0.045},
      {"hot water", table(0.00058, 120), 0.084}, // 100 degrees at most, beyond the last column
      {"beyond the table", table(0.0372, 60), 1.1 * std::sqrt(1.65 * 32.087687 * 0.0372)},
      {"Dietrich by Parker", sedimentinterface::sedfallvelocitydietrich(0.001, 1.1e-5, 60, 2.65), 0.1291825},
  });
}

TEST(SedimentLibraryFallVelocity, FlocsByHwangStayNearTheGrainsVelocity)
{
  // The formula gives 0.01 c^2 / (c^2 + 10^2)^2, at most 2.5e-5 at c = 10. Thin water falls back
  // to the grain's 1e-6; at c = 1e5 the formula gives 1e-12 and the floor of a hundredth of the
  // grain's velocity holds.
  const auto flocs = [](double wsd, double c) {
    return sed_fallvel_floc_hwang_si(wsd, c, 0.01, 10, 2, 2, 1);
  };
  EXPECT_EQ(flocs(1e-6, 0), 1e-6);
  EXPECT_EQ(flocs(1e-6, 0.01), 1e-6);
  EXPECT_EQ(flocs(1e-6, 1e5), 1e-8);
  EXPECT_EQ(flocs(3e-5, 10), 3e-5); // settles faster than any floc
}

TEST(SedimentLibraryFallVelocity, FlocsByAMeasuredCurve)
{
  const Array1<double> conc{1, 10, 100};
  const Array1<double> velocity{2, 8, 4};
  Array1<double> logconc(3);
  Array1<double> logvelocity(3);
  for (int i = 1; i <= 3; ++i) {
    logconc(i) = std::log(conc(i));
    logvelocity(i) = std::log(velocity(i));
  }
  const auto flocs = [&](double wsd, double c) {
    return sed_fallvel_floc_curve(wsd, c, conc, velocity, logconc, logvelocity, 2, 1.5);
  };
  // Between points the curve is straight in logarithms: halfway from 1 to 10 it gives sqrt(2 * 8)
  // = 4, times the factor 1.5. Faster grains keep their own velocity up to the peak, but not
  // beyond it.
  expectall(
      {
          {"thin, fast grains", flocs(3, 0.5), 3},
          {"thin", flocs(1, 0.5), 1.5 * 1.5},
          {"rising", flocs(1, std::sqrt(10.0)), 1.5 * 4},
          {"rising, fast grains", flocs(7, std::sqrt(10.0)), 7},
          {"falling, fast grains", flocs(90, std::sqrt(1000.0)), 1.5 * std::sqrt(32.0)},
          {"dense", flocs(1, 1000), 1.5 * 4},
      },
      1e-12);
  EXPECT_EQ(sed_fall_vel_floc_temp_cor_wu_us(68, 68), 1);
  // Swapping the two temperatures would give about 1.30 instead of 0.77.
  EXPECT_NEAR(sed_fall_vel_floc_temp_cor_wu(20, 10), 1.0064 / 1.3068, 0.01); // viscosities of water
}
