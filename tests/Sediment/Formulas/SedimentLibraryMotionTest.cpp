/*
 * Checks when grains start to move: critical Shields numbers, velocities and shears, their
 * correction for bed slope, and the hiding factors that adjust them in a mixture. Worked numbers
 * pin each formula, while the other tests check limits and trends, such as a mixed bed lying
 * between its mud and its sand. Hiding after Wu is computed along four paths, one of which first
 * fills two matrices and then evaluates all classes from them, and all four must agree.
 */
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryHiding.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::sedimentlibrarymodule;

namespace {

const sedwater water{.g = 32.17404855643044, .rho = 1.94, .vk = 1.1e-5};
const sedgrain grain{.d = 0.001, .rho = 5.14184886371556};

} // namespace

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryMotion, WorkedExamples)
{
  // The first four laws take this number alone, so they hold in any unit system.
  const double dstar = sed_nondimensional_diameter(water, grain);
  // Two rows can be followed by hand. Wilcock-Crowe gives 0.021 + 0.015 exp(-20 * 0.2) =
  // 0.021274735. For Dey the flow (3, 4) of speed 5 turns the slopes 0.1 and 0.2 into 0.1 * 0.6 +
  // 0.2 * 0.8 = 0.22 along the flow and 0.2 * 0.6 - 0.1 * 0.8 = 0.04 across it.
  expectall(
      {
          {"Brownlie", sed_crit_shields_brownlie(dstar), 0.0389032},
          {"Soulsby", sed_crit_shields_soulsby(dstar), 0.0374017},
          {"van Rijn", sed_crit_shields_vanrijn(dstar), 0.0382325},
          {"Wu-Wang", sed_crit_shields_wu_wang(dstar), 0.0429384},
          {"velocity, van Rijn", sed_crit_vel_vanrijn_us(5, 0.001, 0.001), 1.193198},
          {"velocity, Yang", sed_crit_vel_yang(water, grain, 0.2, 0.13), 0.3567152},
          {"velocity, Soulsby", sed_crit_vel_soulsby_shear(water, grain, 5, 7, 0.004), 1.0731278},
          {"sandy gravel, Wilcock-Crowe", sed_ref_shields_wilcock_crowe(0.2), 0.021274735},
          {"muddy sand, Wu", sed_crit_shear_eros_mixed_wu(2, 0.5, 0.3, 0.3), 1.5166512},
          {"slope, Dey", sed_crit_cor_slope_dey_2d(0.1, 0.2, 0.6, 3, 4, 5), 1.2300487},
      },
      2e-6);
}

TEST(SedimentLibraryMotion, MixedBedsLieBetweenTheirParts)
{
  const auto mixed = [](double fraccoh, double diammm) {
    return sed_crit_shear_eros_mixed_wu(2, 0.5, fraccoh, diammm);
  };
  EXPECT_EQ(mixed(0, 0.3), 0.5);
  EXPECT_EQ(mixed(0, 300), 0.5); // boulders
  EXPECT_EQ(mixed(1, 0.3), 2);
  // Rounding can lift a sum of fractions just above one, and the result must still be exactly the
  // cohesive value.
  EXPECT_EQ(mixed(1 + 1e-15, 0.3), 2); // a sum of fractions
  EXPECT_GT(mixed(0.3, 0.3), 0.5);
  EXPECT_LT(mixed(0.3, 0.3), 2);

  const auto linear = [](double fraccoh) { return sed_crit_shear_eros_mixed_lin(2, 0.5, fraccoh, 0.1, 0.5); };
  EXPECT_EQ(linear(0.05), 0.5);
  // Halfway between the bounds 0.1 and 0.5 the result is halfway too: 0.5 + 0.5 * (2 - 0.5) =
  // 1.25.
  EXPECT_NEAR(linear(0.3), 1.25, 1e-12);
  EXPECT_EQ(linear(0.5), 2);
}

// Cohesion makes fine deposits harder to move than the sand above them.
TEST(SedimentLibraryMotion, DousShearHasItsLeastInFineSand)
{
  const sedwater si{.g = 9.81, .rho = 1000, .vk = 1e-6};
  const auto shear = [&](double d) { return sed_crit_shear_dou(si, {d, 2650}, 2, 13000, d, 0); };
  EXPECT_GT(shear(1e-5), 2 * shear(1e-4));
  EXPECT_GT(shear(2e-3), 2 * shear(1e-4));
  // In coarse gravel cohesion hardly counts, so the shear comes within one percent of the weight
  // term alone, about 7.26 N/m2.
  EXPECT_NEAR(shear(2e-2), 1000 * 0.006230757 * 3.6 * 1.65 * 9.81 * 2e-2, 0.01 * shear(2e-2));
}

TEST(SedimentLibraryMotion, SlopesTowardsTheAngleOfReposeLetGo)
{
  // Still water has no direction to resolve the slopes along, and a speed of zero must not be
  // divided by.
  EXPECT_EQ(sed_crit_cor_slope_dey_2d(0, 0, 0.6, 0, 0, 0), 1);
  EXPECT_GT(sed_crit_cor_slope_dey_2d(0.2, 0, 0.6, 1, 0, 1), 1); // rises along the flow
  EXPECT_LT(sed_crit_cor_slope_dey_2d(0, 0.2, 0.6, 1, 0, 1), 1); // falls across it
  // Steeper than the angle of repose, 0.6, the factor stops at zero instead of raising a negative
  // number to a power.
  EXPECT_EQ(sed_crit_cor_slope_dey_2d(-0.7, 0, 0.6, 1, 0, 1), 0);
  EXPECT_EQ(sed_crit_cor_slope_dey_2d(0, 0.7, 0.6, 1, 0, 1), 0);

  // Here the flow direction comes before the slopes, the reverse of Dey's order.
  EXPECT_NEAR(sed_crit_cor_slope_lane(1, 0, 0, 0, 0.6), 1, 1e-15);
  EXPECT_NEAR(sed_crit_cor_slope_lane(1, 0, -0.6, 0, 0.6), 0, 1e-15);
  EXPECT_LT(sed_crit_cor_slope_lane(1, 0, 0, 0.3, 0.6), 0.9);
}

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryHiding, WuComparesHidingWithExposure)
{
  const Array1<double> d{0.25, 0.5, 1, 2};
  const Array1<double> f{0.1, 0.4, 0.3, 0.2};
  const Array1<double> rhosed(4, 2650.0);
  Array2<double> a(4, 4);
  Array2<double> b(4, 4);
  // Must run before the evaluations below, which read only a and b and not the diameters.
  sed_hidexp_wu_by_weight_pre(d, rhosed, a, b);
  Array1<double> all(4);
  sed_hidexp_wu_eval_all(f, a, b, 0.6, all);

  // For the finest class the hidden share is 0.1 * 0.5 + 0.4 * 0.667 + 0.3 * 0.8 + 0.2 * 0.889 =
  // 0.7344 and the exposed share 0.2656, so the factor is (0.7344 / 0.2656)^0.6 = 1.8411. Equal
  // densities make weight and volume agree.
  const double expected[] = {1.841120, 1.254400, 0.8582835, 0.5862574};
  double hidden = 0;
  for (int k = 1; k <= 4; ++k) {
    expectall({
        {"by volume", sed_hidexp_wu_by_volume(d, f, d(k), 0.6), expected[k - 1]},
        {"by weight", sed_hidexp_wu_by_weight(d, f, d(k), rhosed, 0.6), expected[k - 1]},
        {"one class", sed_hidexp_wu_eval_grain(f, a.column(k), b.column(k), 0.6), expected[k - 1]},
        {"all classes", all(k), expected[k - 1]},
    });
    // The 2650 cancels the density by which the weight form divides.
    hidden += 2650 * f(k) * dot(f, b.column(k));
  }
  EXPECT_NEAR(hidden, 0.5, 1e-15); // two grains drawn at random hide behind each other equally often
}

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryHiding, FactorsOfOneClass)
{
  // Hayashi's factor for a grain of twice the mean size is (log 8 / log 16)^2 = 0.5625.
  // Ashida-Michiue jumps at a ratio of 0.4, from 1 / 0.4 = 2.5 down to 2.11, so the two rows fix
  // which side the bound belongs to.
  expectall(
      {
          {"Egiazaroff", sed_hidexp_egiazaroff(2, 1), 0.65520702},
          {"Hayashi", sed_hidexp_hayashi(2, 1), 0.5625},
          {"Hayashi, hidden", sed_hidexp_hayashi(0.5, 1), 2},
          {"Ashida-Michiue, above 0.4", sed_hidexp_ashida_michiue(0.4, 1), 2.1076851},
          {"Ashida-Michiue, below 0.4", sed_hidexp_ashida_michiue(0.3999999, 1), 2.5},
          {"Day", sed_hidexp_day(0.5, 1, 2, 0.25), 1.4334155},
          {"Parker", sed_hidexp_parker(0.25, 1, 0.6), 2.2973967},
          {"Wilcock-Crowe", sed_hidexp_wilcock_crowe(2, 1), 1.3351925},
          {"Proffitt-Sutherland", sed_hidexp_proffitt_sutherland(2, 1, 0.06), 0.82582643},
          {"Proffitt-Sutherland, hidden", sed_hidexp_proffitt_sutherland(0.01, 1, 0.2), 2.5},
          {"Proffitt-Sutherland, exposed", sed_hidexp_proffitt_sutherland(9, 1, 0.03), 1 / 1.3},
      },
      5e-7);
}
