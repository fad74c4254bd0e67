/*
 * Holds the bedform formulas against sizes computed apart from them, then against the conditions
 * under which the forms vanish. The equilibrium functions return a size; the time steps change a
 * ripplestate in place, so later calls in a test start from what earlier ones left. Comparisons
 * are exact where a result must be precisely zero or a limit.
 */
#include "Bedform/src/BedformLibraryEvolution.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::bedformlibrarymodule;

namespace {

const sedwater water{.g = 9.81, .rho = 1000, .vk = 1e-6};
const sedgrain sand{.d = 2.5e-4, .rho = 2650};

} // namespace

// Calculated from the formulas, apart from this code.
TEST(BedformLibrary, WorkedExamples)
{
  const bedformsize karim = bedform_dune_equil_karim(1, 1, 1);
  // With depth 5, stress 10 and critical stress 1, Yalin's height is 5 / 6 * (1 - 1 / 10) = 0.75
  // and his length 2 * pi * 5 = 31.416.
  const bedformsize yalin = bedform_dune_equil_yalin(5, 10, 1);
  const bedformsize allen = bedform_dune_equil_allen(3.048, 10, 1, 3e-4);
  const bedformsize baas = bedform_ripple_max_baas(2.5e-4);
  const bedformsize raudkivi = bedform_ripple_max_raudkivi_us(1 / 304.8);
  expectall(
      {
          {"Karim, height", karim.hgt, 0.22798},
          {"Karim, length", karim.len, 7.3},
          {"van Rijn", bedform_dune_equil_vanrijn(5, 3e-4, 10, 1).hgt, 0.471060266},
          {"Yalin, height", yalin.hgt, 0.75},
          {"Yalin, length", yalin.len, 31.4159265},
          {"Allen, height", allen.hgt, 0.323948711},
          {"Allen, length", allen.len, 6.52651261},
          {"Baas, height", 1000 * baas.hgt, 15.9529960},
          {"Baas, length", 1000 * baas.len, 151.604677},
          {"Baas, ft", 304.8 * bedform_ripple_max_baas_us(2.5e-4 / 0.3048).len, 151.604677},
          {"Raudkivi, height", raudkivi.hgt, 0.0594816273},
          {"Raudkivi, length", raudkivi.len, 0.803805774},
      },
      1e-8);
}

// Too weak and too strong currents leave the bed flat.
TEST(BedformLibrary, DunesNeedACurrentOfTheRightStrength)
{
  // The critical stress is 1, so these are no stress, the bare threshold and one far above it. Van
  // Rijn's height may keep a rounding remainder, hence a bound.
  for (const double taubp : {0.0, 1.0, 30.0}) {
    EXPECT_LT(bedform_dune_equil_vanrijn(5, 3e-4, taubp, 1).hgt, 1e-15) << taubp;
    EXPECT_EQ(bedform_dune_equil_yalin(5, taubp, 1).hgt, 0) << taubp;
    EXPECT_EQ(bedform_dune_equil_allen(5, taubp, 1, 3e-4).hgt, 0) << taubp;
  }
  EXPECT_EQ(bedform_dune_equil_karim(1, 1, 0.1).hgt, 0);
  EXPECT_EQ(bedform_dune_equil_karim(1, 1, 4).hgt, 0);
  EXPECT_GT(bedform_megaripple(2, 0.4, 0.1).hgt, 0);
  EXPECT_EQ(bedform_megaripple(2, 0.7, 0.1).hgt, 0);
  EXPECT_EQ(bedform_megaripple(2, 0.4, 0.6).hgt, 0);
}

TEST(BedformLibrary, RegimesFollowTheFroudeNumber)
{
  struct regime {
    double u, ustar, ripple, dune;
  };
  // sqrt(9.81 * 2) is 4.43, so a speed of 0.3 means a Froude number of 0.07 and ripples, 2 means
  // 0.45 and dunes. Without shear velocity no form remains.
  for (const regime& expected : {regime{0.3, 0.02, 1, 0}, {2, 0.2, 0, 1}, {9, 0.5, 0, 1}, {0.3, 0, 0, 0}}) {
    const bedformfactors factors = bedform_regime(water, expected.u, 2, expected.ustar, 1e-3);
    EXPECT_EQ(factors.ripple, expected.ripple) << expected.u;
    EXPECT_EQ(factors.dune, expected.dune) << expected.u;
  }
  EXPECT_EQ(bedform_mud_factor(0.075), 0.75);
  EXPECT_EQ(bedform_gravel_factor(0.4), 0);
}

// Karim (1999): the height follows from the slope that the grains leave.
TEST(BedformLibrary, FormsTakeTheRestOfTheSlope)
{
  const auto forms = [](double u, double sf) {
    return bedform_dune_equil_karim99(water, {2e-3, 2650}, u, 2, sf, 0.2);
  };
  const bedforms dunes = forms(1.6, 1e-3);
  EXPECT_NEAR(dunes.dune.hgt, 0.41, 0.005);
  EXPECT_EQ(dunes.dune.len, 12.5);
  EXPECT_EQ(dunes.ripple.len, 0);
  const bedforms ripples = forms(0.3, 1e-5);
  EXPECT_GT(ripples.ripple.hgt, 0);
  EXPECT_EQ(ripples.ripple.len, 2);
  EXPECT_EQ(ripples.dune.hgt, 0);
  EXPECT_EQ(forms(1.6, 1e-4).ripple.hgt, 0); // the grains alone take more than there is
  // Still water must give exactly zero; a NaN would fail this comparison.
  EXPECT_EQ(forms(0, 1e-5).ripple.hgt, 0);
}

TEST(BedformLibraryEvolution, AnimalsHalveTheHeightInTheirTime)
{
  ripplestate ripple{0.02, 0.1, 0.3};
  // 36000 s are the 10 hours in which the animals halve the height, while length and direction
  // stay.
  bedform_ripple_timestep_soulsby_whitehouse({}, ripple, {0, 0, 1}, 36000, {10, 0.001});
  EXPECT_NEAR(ripple.hgt, 0.01, 3e-9);
  EXPECT_NEAR(ripple.len, 0.1, 1e-15);
  EXPECT_NEAR(ripple.dir, 0.3, 1e-12);
  // 1e7 s are about 278 such times, so only the lower limit of 0.001 is left.
  bedform_ripple_timestep_soulsby_whitehouse({}, ripple, {0, 0, 1}, 1e7, {10, 0.001});
  EXPECT_EQ(ripple.hgt, 0.001);
}

// Halfway to ripples of the same size at right angles they lie in between, and lower.
TEST(BedformLibraryEvolution, RipplesTurnThroughLowerOnes)
{
  const double right = std::acos(0);
  ripplestate ripple{0.02, 0.1, 0};
  // The time scale is 100, so after 100 * ln 2 half of the way is done. The mean of the vectors
  // (0.02, 0) and (0, 0.02) is (0.01, 0.01): 0.0141 long, at 45 degrees.
  bedform_ripple_timestep_soulsby_whitehouse({0.02, 0.1, right}, ripple, {1, 1, 100}, 100 * std::log(2), {});
  EXPECT_NEAR(ripple.hgt, 0.02 / std::sqrt(2), 1e-10);
  EXPECT_NEAR(ripple.dir, right / 2, 1e-12);
}

// Calculated from the formulas, apart from this code.
TEST(BedformLibraryEvolution, RipplesGrowUnderACurrent)
{
  const ripplecurrent current{.h = 2, .uc = 0.5, .dc = 0.3};
  ripplestate ripple;
  // 6.32398735 is the dimensionless grain size of this sand, d * (g * 1.65 / vk^2)^(1/3).
  bedform_ripple_soulsby_whitehouse(water, sand, 6.32398735, 0.047, current, {10, 0.001}, ripple, 600);
  EXPECT_NEAR(ripple.hgt, 0.00260948377, 1e-11);
  EXPECT_NEAR(ripple.len, 0.0111902672, 1e-10);
  EXPECT_NEAR(ripple.dir, 0.3, 1e-12);

  ripplestate last = ripple;
  bedform_ripple_soulsby_whitehouse(water, sand, 6.32398735, 0.047, {2, 0.1, 1}, {10, 0.001}, ripple, 600);
  EXPECT_EQ(ripple.hgt, last.hgt); // the grains rest
  EXPECT_EQ(ripple.dir, last.dir);

  // The overload without time and animals writes the final state into last; 1e9 s without animals
  // must arrive there.
  bedform_ripple_soulsby_whitehouse(water, sand, 6.32398735, 0.047, current, last);
  bedform_ripple_soulsby_whitehouse(water, sand, 6.32398735, 0.047, current, {}, ripple, 1e9);
  EXPECT_NEAR(ripple.hgt, last.hgt, 1e-9);
  EXPECT_NEAR(ripple.len, last.len, 1e-9);
}
