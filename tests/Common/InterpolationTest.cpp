/*
 * Tests linear and Lagrange interpolation in tables, by single value and by whole arrays. The
 * single-value functions keep their place in the table in a variable of the caller, so it can be
 * carried from query to query; values outside the table take those of its ends.
 */
#include "Common/src/Interpolation.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::interpolationmodule;

namespace {

// A day of stages, with a sudden rise at 6 h.
const Array1<double> hours{0, 2, 6, 6, 10, 24};
const Array1<double> stages{1, 3, 5, 9, 7, 7};

} // namespace

TEST(Interpolation, FollowsASeriesForwardsAndBackwards)
{
  const struct {
    double hour, stage;
  } queries[] = {{1, 2},  {2, 3}, {4, 4}, {8, 8},  {17, 7}, {24, 7},
                 {30, 7}, {8, 8}, {0, 1}, {-5, 1}, {5, 4.5}};
  int kept = 0;
  testing::internal::CaptureStdout();
  // kept carries the place of the previous query, forwards and then backwards, while fresh starts
  // at 0 each time. Both must agree: the remembered place must not change the result.
  for (const auto& [hour, stage] : queries) {
    int fresh = 0;
    EXPECT_DOUBLE_EQ(computeinterp1dlinearsingle(hours, stages, kept, hour), stage) << hour;
    EXPECT_DOUBLE_EQ(computeinterp1dlinearsingle(hours, stages, fresh, hour), stage) << hour;
  }
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
}

TEST(Interpolation, OfOnePointIsConstant)
{
  const Array1<double> x{5}, y{3};
  for (const double xi : {4.0, 5.0, 6.0}) {
    int inc = 0;
    EXPECT_EQ(computeinterp1dlinearsingle(x, y, inc, xi), 3);
    EXPECT_EQ(computeinterp1dlagrangesingle(x, y, inc, xi, 4, 3), 3);
  }
}

// A single point is no interval, so none holds a time between two of them.
TEST(Interpolation, SaysThatItFindsNoPlace)
{
  int place = 0;
  testing::internal::CaptureStdout();
  EXPECT_EQ(computeinterp1dlagrangesingle(Array1<double>{0, 2}, Array1<double>{5, 6}, place, 0.5, 4, 0), 5);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            " ERROR: Problem calculating starting location of time series\n"
            "  m:   2\n  np:  0\n  x:    0 2\n  xi:  0.5\n  inc: 1\n  x(inc):    0\n  x(inc+np): 0\n");
}

TEST(Interpolation, LagrangePolynomialsMeetACubicAndHoldItsEnds)
{
  const Array1<double> x{0, 1, 2, 4, 5}, xi{-1, 0.5, 3, 4.5, 1, 6};
  Array2<double> y(5, 2), yi(6, 2);
  const auto cubic = [](double t) { return t * t * t - 4 * t + 1; };
  // Four points fix a cubic, so the result is exact but for rounding. The second column is a
  // straight line and shows that columns don't mix.
  for (int i = 1; i <= 5; ++i) {
    y(i, 1) = cubic(x(i));
    y(i, 2) = 2 * x(i);
  }
  computeinterp1dlagrangearray2d(x, y, xi, yi, 4, 3);
  for (int i = 2; i <= 5; ++i) {
    EXPECT_NEAR(yi(i, 1), cubic(xi(i)), 1e-12);
    EXPECT_NEAR(yi(i, 2), 2 * xi(i), 1e-12);
  }
  EXPECT_EQ(yi(1, 1), cubic(0));
  EXPECT_EQ(yi(6, 1), cubic(5));
}

TEST(Interpolation, LagrangeAcrossEqualPointsIsLinear)
{
  const Array1<double> xi{1, 5, 8};
  Array1<double> yi(3);
  // A polynomial through both points at 6 h would divide by their distance of zero; here 5 h gives
  // 3 + 2 * 3 / 4 = 4.5.
  computeinterp1dlagrangearray1d(hours, stages, xi, yi, 4, 3);
  EXPECT_DOUBLE_EQ(yi(1), 2);
  EXPECT_DOUBLE_EQ(yi(2), 4.5);
  EXPECT_DOUBLE_EQ(yi(3), 8);
}
