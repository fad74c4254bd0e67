/*
 * Checks two lookup tables of coefficients, the interpolation in them and an analytic form against
 * known numbers. Sums guard the table entries, single lookups guard the values between and beyond
 * them, and the analytic form is held to fixed results.
 */
#include "Sediment/src/Formulas/SedAdvCoeff.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface::sedadvcoeffmodule;

// Sums over tables that were built apart from this code.
TEST(SedAdvCoeff, BothTablesHaveTheirKnownEntries)
{
  const struct {
    const advectiontable& table;
    long thousandths;
    int ones;
  } cases[] = {{initsedadvcoeffsusexponential(), 10'173'153, 1085},
               {initsedadvcoeffsusrouse(), 20'533'162, 4298}};
  for (const auto& [table, thousandths, ones] : cases) {
    long sum = 0, count = 0;
    for (int j = 1; j <= table.ns; ++j)
      for (const double entry : table.betas_table.column(j)) {
        // Entries are float values widened to double, so 1000 times an entry can miss a whole
        // number slightly; rounding makes the sum exact.
        sum += std::lround(1000 * entry);
        count += entry == 1;
      }
    EXPECT_EQ(sum, thousandths);
    EXPECT_EQ(count, ones);
  }
}

TEST(SedAdvCoeff, LookupsInterpolateAndKeepTheEdgesValue)
{
  EXPECT_NEAR(interpsedadvcoefflogexp(0.003, 10.11), 0.8330000042915344, 1e-14);
  EXPECT_NEAR(interpsedadvcoefflogexp(0.0001, 0.515), 0.9825000166893005, 1e-14);
  EXPECT_EQ(interpsedadvcoefflogexp(0.035, 50), 1);
  // Off the table an edge entry comes back unchanged, even for infinity or NaN. The f suffix
  // matters, as 0.492 in double precision would differ.
  EXPECT_EQ(interpsedadvcoefflogexp(1e-5, 1000), 0.492f);
  EXPECT_EQ(interpsedadvcoefflogrouse(1e-5, INFINITY), 0.414f);
  EXPECT_EQ(interpsedadvcoefflogrouse(NAN, NAN), 0.998f);
}

// By numerical integration, but for 0.8516: there the series of e1x ends early, 0.001 above the integral.
TEST(SedAdvCoeff, TheAnalyticFormStaysWithinItsBounds)
{
  const double cases[][3] = {
      {0.0001, 100, 0.5632}, {0.003, 2.03, 0.9841}, {0.006, 50.51, 0.8516}, {0.012, 100, 1}, {0.001, 0, 0.4}};
  for (const auto& [zap, phip, expected] : cases)
    EXPECT_NEAR(computesedadvcoefflogexp(zap, phip), expected, 5e-5);
}
