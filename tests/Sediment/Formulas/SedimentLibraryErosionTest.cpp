/*
 * Tests erosion, deposition, rill flow and suspension formulas at points where the result is
 * known. Many checks sit on a threshold or on either side of it, since the formulas change branch
 * there. Exact comparison is used where a branch returns a limit or an input unchanged, and a
 * tolerance where arithmetic rounds.
 */
#include "Sediment/src/Formulas/SedimentLibraryErosion.h"
#include "Sediment/src/Formulas/SedimentLibraryHillslope.h"
#include "Sediment/src/Formulas/SedimentLibrarySuspension.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::sedimentlibrarymodule;

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryErosion, ByRainOnBareSoil)
{
  const double rain = 5.468066e-5; // ft/s: 60 mm/h
  // The first two results are the same rate in different units: their ratio is 157.09, the number
  // of kg/m2 in one slug/ft2. The factor 0.3048 turns the rain from feet into metres.
  expectall({
      {"Foster", sed_eros_rate_interrill_foster(1, 0, 0, 0, rain * 0.3048, 0, 0, 0), 2.085424e-5},
      {"Foster, in feet", sed_eros_rate_interrill_foster_us(1, 0, 0, 0, rain, 0, 0, 0), 1.327556e-7},
      {"Foster, under trees",
       sed_eros_rate_interrill_foster(1, 0.2, 0.5, 0.004, rain * 0.3048, 3, 0.005, 1e-5), 8.5050128e-6},
      {"Wei, in feet", sed_eros_rate_interrill_wei_us(1, rain, 2e-5), 4.8976746e-11},
      {"Nearing", sed_tran_pot_tot_nearning(1), 0.07176940},
  });
  EXPECT_EQ(sed_eros_rate_interrill_wei_us(1, rain, -rain), 0);
}

TEST(SedimentLibraryErosion, CohesiveBedsErodeAboveTheirCriticalStress)
{
  EXPECT_EQ(sed_eros_pot_coh_nonlinear(0.1, 0.1, 2, 1.5), 0);
  // The excess stress is taken relative to the critical one: (0.5 - 0.1) / 0.1 = 4, and 2 * 4^1.5
  // = 16.
  EXPECT_NEAR(sed_eros_pot_coh_nonlinear(0.5, 0.1, 2, 1.5), 16, 1e-12);
  const auto linear = [](double taub) { return sed_eros_pot_coh_linear(taub, 0.1, 2, 0.3, 5); };
  EXPECT_EQ(linear(0.1), 0);
  EXPECT_NEAR(linear(0.2), 2, 1e-12);
  // At 0.3 the slope changes from 2 to 5 without a jump. The rate there is 2 * (0.3 - 0.1) / 0.1 =
  // 4, and a further 0.1 adds 5.
  EXPECT_NEAR(linear(0.3), linear(0.3000001), 1e-5);
  EXPECT_NEAR(linear(0.4), 4 + 5, 1e-12);
}

TEST(SedimentLibraryErosion, CohesiveMaterialHoldsSandBack)
{
  const auto eroded = [](double coh, double frac) {
    return sed_eros_pot_noncoh_mixed_limited(8, coh, frac, 0.1, 0.5);
  };
  EXPECT_EQ(eroded(2, 0.05), 8);
  // Between the fractions 0.1 and 0.5 the rate goes linearly from 8 to the cohesive 2, so halfway,
  // at 0.3, it is 5. A cohesive rate above 8 does not raise the result, as the last check shows.
  EXPECT_NEAR(eroded(2, 0.3), 5, 1e-12);
  EXPECT_EQ(eroded(2, 0.9), 2);
  EXPECT_EQ(eroded(20, 0.9), 8);
}

TEST(SedimentLibraryErosion, FineSedimentSettlesInQuietWater)
{
  EXPECT_EQ(sed_depo_vel_krone(0, 0.1, 3), 3);
  // Settling fades linearly with stress: 3 * (1 - 0.025 / 0.1) = 2.25. The second formula has two
  // thresholds, with full settling up to 0.1, none from 0.3 and half at 0.2.
  EXPECT_NEAR(sed_depo_vel_krone(0.025, 0.1, 3), 2.25, 1e-15);
  EXPECT_EQ(sed_depo_vel_krone(0.1, 0.1, 3), 0);
  EXPECT_EQ(sed_depo_vel_krone(7, 0, 3), 3); // without a threshold
  EXPECT_EQ(sed_depo_vel_mehta_partheniades(0.1, 0.1, 0.3, 3), 3);
  EXPECT_NEAR(sed_depo_vel_mehta_partheniades(0.2, 0.1, 0.3, 3), 1.5, 1e-15);
  EXPECT_EQ(sed_depo_vel_mehta_partheniades(0.3, 0.1, 0.3, 3), 0);
}

TEST(SedimentLibraryErosion, FinerClassesGetMoreOfTheDrySoil)
{
  const Array1<double> diam{0.01, 0.1, 1};
  const Array1<double> fallvel{0.5, 1, 2};
  Array1<double> eroded(3);
  // Classes up to 0.1 take part, that limit included. Their weights 1 / 0.5 = 2 and 1 / 1 = 1 have
  // the mean 1.5, so 6 becomes 6 * 2 / 1.5 = 8 and 6 / 1.5 = 4.
  sed_eros_pot_dry_enrichment(diam, 0.1, fallvel, 1, 6, eroded);
  EXPECT_NEAR(eroded(1), 8, 1e-14);
  EXPECT_NEAR(eroded(2), 4, 1e-14);
  EXPECT_EQ(eroded(3), 0);
  // The array still holds 8 and 4 from the call before, so the zeros must really be written.
  sed_eros_pot_dry_enrichment(diam, 0.001, fallvel, 1, 6, eroded); // no class is fine enough
  EXPECT_EQ(sum(eroded), 0);
}

TEST(SedimentLibraryHillslope, RillsHaveADepthAndAWidth)
{
  const double q = 2e-3;
  const double w = 0.1;
  const double chezy = sed_rill_flow_depth_chezy(20, q, 0.05, w);
  const double manning = sed_rill_flow_depth_manning(0.03, q, 0.05, w);
  // The depths are put back into the friction formulas with the full hydraulic radius of a
  // rectangular rill, area over wetted perimeter. They need to return the discharge q only to
  // within a tenth.
  const double r = manning * w / (w + 2 * manning);
  EXPECT_NEAR(manning * w * std::pow(r, 2.0 / 3.0) * std::sqrt(0.05) / 0.03 / q, 1, 0.1);
  EXPECT_NEAR(chezy * w * 20 * std::sqrt(chezy * w / (w + 2 * chezy) * 0.05) / q, 1, 0.1);
  EXPECT_EQ(sed_rill_hydraulic_radius_manning(0.03, 0, 0.05, w), 0);
  EXPECT_EQ(sed_rill_width_gilley(1e-9, 2), 0.03);
  EXPECT_EQ(sed_rill_width_alhamdan(1, 0.5, 0.1), 0.5);
}

TEST(SedimentLibraryHillslope, FloodsAlwaysGather)
{
  EXPECT_EQ(sed_prob_overland_conc_flow(0.1, 1, 1e-4, 10), 0);
  EXPECT_EQ(sed_prob_overland_conc_flow(0.1, 1, 1, 10), 1);
  // With the first two arguments at zero this is the middle of a logistic curve: 3440 * x - 6.397
  // = 0, and 1 / (1 + e^0) = 0.5.
  EXPECT_NEAR(sed_prob_overland_conc_flow(0, 0, 1, 6.397 / 3440), 0.5, 1e-12);
}

// Calculated from the formulas, apart from this code.
TEST(SedimentLibrarySuspension, SharesAndMixing)
{
  // Van Rijn's Schmidt number is 1 / (1 + 2 * 0.65^2) = 0.54200542 for the ratio 0.13 / 0.2. The
  // ratio is capped at 1, which gives 1/3 for coarse grains. Camenen-Larson changes branch at a
  // ratio of 1, where both sides must give 1/3.9.
  expectall(
      {
          {"Greimann, still water", sed_frac_sus_greimann(0, 0.1), 0},
          {"Greimann, fine grains", sed_frac_sus_greimann(1, 0.1), 1},
          {"Greimann", sed_frac_sus_greimann(0.2, 0.13), 0.49227919},
          {"van Rijn", sed_frac_sus_vanrijn(0.2, 0.13), 0.39000445},
          {"Jones-Lick", sed_frac_sus_jones_lick({.rho = 1}, 4, 1, 1), 0.5},
          {"adaptation, Armanini-Di Silvio", sed_adapt_coeff_sus_armanini_disilvio(6, 0.001, 0.13, 0.2),
           33.031291},
          {"adaptation, Lin", sed_adapt_coeff_sus_lin(0.13, 0.2), 3.5170293},
          {"adaptation, Zhou, eroding", sed_adapt_coeff_sus_zhou(0.13, 0.2, 3, -2), 2.9420829},
          {"adaptation, Zhou, settling", sed_adapt_coeff_sus_zhou(0.13, 0.2, 2, -2), 2.735},
          {"Schmidt, van Rijn", sed_schmidt_vanrijn(0.2, 0.13), 0.54200542},
          {"Schmidt, van Rijn, coarse grains", sed_schmidt_vanrijn(0.1, 0.2), 1.0 / 3},
          {"Schmidt, Camenen-Larson", sed_schmidt_camenen_larson(0.1, 0.1), 1 / 3.9},
          {"its other branch", sed_schmidt_camenen_larson(0.1, 0.1000001), 1 / 3.9},
      },
      2e-8);
}
