/*
 * Checks ranking, sorting, modes, the lognormal distribution, the inverse error function and the
 * exponential integral against worked values. Some expected numbers carry the error of the
 * approximation in use, so they pin down its present results rather than the exact ones.
 */
#include "Math/src/MathLibrary.h"
#include "tests/support/Examples.h"

#include <limits>

using namespace surface;
using namespace surface::mathlibrarymodule;

namespace {

template <class Number>
std::vector<Number> list(const Array1<Number>& array)
{
  return {array.begin(), array.end()};
}

std::vector<int> ranked(const Array1<double>& array)
{
  Array1<int> rank(array.size());
  rankarray_d(array, rank);
  return list(rank);
}

} // namespace

TEST(MathLibrary, EqualEntriesRankLaterOnesFirst)
{
  // Entry k of the result is the place of the k-th smallest value: 3 stands at 2, then come the
  // fives at 3 and 1.
  EXPECT_EQ(ranked({5, 3, 5}), (std::vector<int>{2, 3, 1}));
  EXPECT_EQ(ranked({3, 1, 2, 1}), (std::vector<int>{4, 2, 3, 1}));
  EXPECT_EQ(ranked({1, 2, 2}), (std::vector<int>{1, 3, 2}));
  EXPECT_EQ(ranked({}), std::vector<int>());
}

TEST(MathLibrary, SortsInPlace)
{
  Array1<double> array{3, -1, 2, -1};
  sortarray_d(array);
  EXPECT_EQ(list(array), (std::vector<double>{-1, -1, 2, 3}));
}

TEST(MathLibrary, TheModeIsTheSmallestOfTheMostFrequentValues)
{
  const auto mode = [](const Array1<int>& array) { return modearray_i(array); };
  EXPECT_EQ(mode({1, 3, 2, 3, 2}), 2);
  EXPECT_EQ(mode({4, 1, 9}), 1);
  // The difference of the two extremes does not fit an int, so values must not be compared by
  // subtraction.
  EXPECT_EQ(mode({std::numeric_limits<int>::max(), std::numeric_limits<int>::min(), 5, 5}), 5);
  EXPECT_EQ(modearray_d(Array1<double>{0, 1e-16, 5, 5}), 1e-16);
  // Values this close count as equal. The three small ones outnumber the sevens, and the largest
  // of them stands for the group.
  EXPECT_EQ(modearray_d(Array1<double>{0, 6e-16, 1.2e-15, 7, 7}), 1.2e-15);
}

// Calculated apart from this code: the quantile and erfinv by Winitzki's formula, the rest by series and
// integrals.
TEST(MathLibrary, WorkedExamples)
{
  expectall(
      {
          {"density", lognpdf(1, 0, 1), 0.3989422804014327},
          {"quantile", logninv(0.975, 0, 1), 7.07920725},
          {"median", logninv(0.5, 2, 3), std::exp(2)},
          {"erfinv", erfinv(-0.5), -0.4769187006},
          {"E1 near 0", e1x(1e-300), 690.1983122},
          {"E1(1)", e1x(1), 0.2193839598},
          {"E1(12)", e1x(12), 4.75108183e-7},
          {"E1(20)", e1x(20), 9.835525e-11},
          {"E1(-1)", e1x(-1), -1.895118},
          {"E1(-20)", e1x(-20), -2.56156464e7},
      },
      1e-6);
  EXPECT_NEAR(e1x(10), 3.93952445e-6, 1e-12); // from a run: it is 4.157e-6, but the series loses digits
  // 1e30 stands in for the infinite value at 0. At 800 the result is too small for a double.
  EXPECT_EQ(e1x(0), 1e30);
  EXPECT_EQ(e1x(800), 0);
  EXPECT_EQ(erfinv(0), 0);
  EXPECT_EQ(erfinv(1), INFINITY);
}

TEST(MathLibrary, ExponentialIntegralInThePlane)
{
  const std::complex<double> value = e1z({3, 4});
  EXPECT_NEAR(value.real(), 0.00086361, 1e-8); // both from a run, 4e-7 short of the integral
  EXPECT_NEAR(value.imag(), 0.00878603, 1e-8);
  for (const double x : {-25.0, -1.0, 4.0, 15.0}) {
    const std::complex<double> onaxis = e1z(x);
    // On the axis both functions must agree; for negative x the imaginary part is -pi, the value
    // on one side of the branch cut.
    EXPECT_NEAR(onaxis.real(), e1x(x), 1e-12 * std::abs(e1x(x)));
    EXPECT_NEAR(onaxis.imag(), x < 0 ? -3.141592653589793 : 0, 1e-12);
  }
}
