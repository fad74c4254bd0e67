/*
 * Multiplies the inverse cube root by std::cbrt across 600 decades, expecting one.
 */
#include "Common/src/Roots.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Roots, InverseCubeRootIsGoodToTheLastDigits)
{
  for (double x = 1e-300; x < 1e300; x *= 1.37)
    EXPECT_NEAR(surface::inversecuberoot(x) * std::cbrt(x), 1, 1e-15) << x;
}
