/*
 * Feeds a convergence record with arrays of one to three values and checks the sizes it measures,
 * the logs it keeps and the copies it hands out. The record is initialised and its outer iteration
 * set to 1 before the first measure. The compute calls leave the latest figure in the record and
 * log it under the current inner and outer iteration, so the tests steer them by setting those
 * counters. The copy calls then fill arrays that may be empty, shorter than the log or longer.
 */
#include "Solver/src/Engine/SolverConvergence.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace surface;
using namespace surface::solverconvergence;

namespace {

solverconvergencetype started(const solvercontroltype& control = {})
{
  solverconvergencetype conv;
  initsolverconvergence(conv, control, "Valley");
  // Inner iterations are logged from 0, outer ones from 1.
  conv.iterouter = 1;
  return conv;
}

} // namespace

TEST(SolverConvergence, FindsTheFirstGreatestMaskedSize)
{
  solverconvergencetype conv = started();
  const Array1<double> values{-3, 3, 1};
  const Array1<int> cells{7, 9, 4};
  computeinnerresidualmax(conv, values, Array1<std::uint8_t>{1, 1, 1}, cells);
  EXPECT_EQ(conv.innerresmax, 3);
  // -3 and 3 are the same size, so the first wins, under its number in cells. Without that list,
  // as below, the position in values is given.
  EXPECT_EQ(conv.innerresmaxcell, 7);
  computeinnerresidualmax(conv, values, Array1<std::uint8_t>{0, 0, 1});
  EXPECT_EQ(conv.innerresmax, 1);
  EXPECT_EQ(conv.innerresmaxcell, 3);
  computeinnerresidualmax(conv, values, Array1<std::uint8_t>{0, 0, 0});
  EXPECT_EQ(conv.innerresmax, 0);
  EXPECT_EQ(conv.innerresmaxcell, 0);
  EXPECT_EQ(conv.inneriterresmax(0, 1), 1); // a measure of nothing leaves no entry
  // The mean is over the two values in the mask, (9 + 1) / 2 = 5, not over all three.
  computeinnerresidualrms(conv, values, Array1<std::uint8_t>{0, 1, 1});
  EXPECT_DOUBLE_EQ(conv.innerresrms, std::sqrt(5.0));
}

TEST(SolverConvergence, TrimsCorrectionsBelowTheBed)
{
  solverconvergencetype conv = started();
  const Array1<double> before{9.5}, after{10.4}, bed{10};
  computeoutercorrectionmax(conv, Array1<double>{after(1) - before(1)}, Array1<std::uint8_t>{1});
  // A level below the bed counts as the bed: 10.4 - 10 = 0.4, where the plain correction is 10.4 -
  // 9.5 = 0.9.
  computeoutercorrectionmaxtrimmed(conv, after, before, bed);
  EXPECT_NEAR(conv.outercormax, 0.9, 1e-12);
  EXPECT_NEAR(conv.outercormaxtrimmed, 0.4, 1e-12);
  EXPECT_TRUE(conv.negelevtrimmed);
}

// A host may allow 100 iterations; the logs hold 50.
TEST(SolverConvergence, SurvivesMoreIterationsThanItLogs)
{
  solverconvergencetype conv = started();
  const Array1<double> value{2};
  const Array1<std::uint8_t> mask{1};
  for (conv.iterouter = 1; conv.iterouter < 60; ++conv.iterouter)
    for (conv.iterinner = 0; conv.iterinner <= 75; ++conv.iterinner) {
      computeinnerresidualmax(conv, value, mask);
      computeinnerresidualrms(conv, value, mask);
      computeinnercorrectionmax(conv, value, mask);
      computeinnercorrectionrms(conv, value, mask);
      computeoutercorrectionmax(conv, value, mask);
      computeoutercorrectionrms(conv, value, mask);
      computeoutercorrectionmaxtrimmed(conv, value, value, value);
      loginneriternumber(conv);
    }
  EXPECT_EQ(conv.innerresmax, 2);
  EXPECT_EQ(conv.inneriternum(50), 75);
  // Outer iterations past the 50th add nothing to the sum.
  EXPECT_EQ(getsolverconvergenceinneritersum(conv), 50 * 75);

  // The inner logs copy out as 50 * 50 + 1 = 2501 entries, the outer ones as 50. Each copy
  // overwrites the one before, so a count sees only the last of its group.
  for (int size : {0, 7, 50, 2501, 3000}) {
    Array1<float> reals(size, -9);
    Array1<int> integers(size, -9);
    copysolverconvergenceinneriterresmax(conv, reals, true);
    copysolverconvergenceinneriterresrms(conv, reals, true);
    copysolverconvergenceinneritercormax(conv, reals, true);
    copysolverconvergenceinneritercorrms(conv, reals, false);
    EXPECT_EQ(std::count(reals.begin(), reals.end(), 2.0f), std::min(size, 2501));
    copysolverconvergenceouteritercormax(conv, reals, false);
    copysolverconvergenceouteritercormaxtrimmed(conv, reals, false);
    copysolverconvergenceouteritercorrms(conv, reals, true);
    // The last copy was asked for in metres, hence the factor.
    EXPECT_EQ(std::count(reals.begin(), reals.end(), 2 * 0.3048f), std::min(size, 50));
    copysolverconvergenceinneriterresmaxcell(conv, integers);
    copysolverconvergenceinneritercormaxcell(conv, integers);
    copysolverconvergenceinneriternumber(conv, integers);
    copysolverconvergenceouteritercormaxcell(conv, integers);
    EXPECT_EQ(std::count(integers.begin(), integers.end(), 1), std::min(size, 50));
  }
}

TEST(SolverConvergence, ANewStepFindsEmptyLogs)
{
  solvercontroltype control;
  solverconvergencetype conv = started(control);
  conv.iterouter = 3;
  conv.iterinner = 2;
  computeinnerresidualmax(conv, Array1<double>{5}, Array1<std::uint8_t>{1});
  initsolverconvergence(conv, control, "Valley");
  EXPECT_EQ(conv.inneriterresmax(2, 3), 0);
  // Until something is measured the residual is as large as can be, so a new step can't look
  // converged.
  EXPECT_EQ(conv.innerresmax, largestnumber);
}
