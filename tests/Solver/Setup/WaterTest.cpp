/*
 * Checks water density and viscosity against published or separately calculated numbers, and
 * follows a watertype from its settings through updatewater to its elements.
 */
#include "Solver/src/Setup/Water.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::watermodule;

TEST(Water, DensityAgreesWithThePublishedSeawaterTable)
{
  // The arguments are degrees Celsius and salinity, and the tolerance is half a unit of the last
  // decimal given.
  EXPECT_NEAR(computewaterdensityunescosi(5, 0), 999.96675, 5e-6);
  EXPECT_NEAR(computewaterdensityunescosi(5, 35), 1027.67547, 5e-6);
  EXPECT_NEAR(computewaterdensityunescosi(25, 35), 1023.34306, 5e-6);
}

// At 20 degrees Celsius, calculated from the formulas, apart from this code.
TEST(Water, FollowsItsTemperature)
{
  watertype water;
  initwater(water, 1);
  updatewater(water);
  EXPECT_EQ(copywaterdensityelement(water, 1), 1.94);
  // 68 degrees Fahrenheit are 20 degrees Celsius.
  setwatertemperatureconst_d(water, 68);
  updatewater(water);
  EXPECT_NEAR(copywaterdensityelement(water, 7), 1.937582, 1e-6); // every cell asks the only element
  EXPECT_NEAR(copywaterviscosityelement(water, 7), 1.081007e-5, 1e-11);
}

TEST(Water, APrescribedDensityStaysWhileTheViscosityFollows)
{
  watertype water;
  initwater(water, 1);
  setwaterdensityconst_d(water, 2);
  // Taken after the density is set, so that a difference at the end comes from the temperature or
  // the update.
  const auto prescribed = copywateridstate(water);
  setwatertemperatureconst_r(water, 68);
  updatewater(water);
  EXPECT_EQ(copywaterdensityelement(water, 1), 2);
  EXPECT_NEAR(copywaterviscosityelement(water, 1), 1.081007e-5, 1e-11);
  EXPECT_NE(copywateridstate(water), prescribed);
}

TEST(Water, ElementsAreIndependentOnManyThreads)
{
  const int num = 5000;
  watertype water;
  initwater(water, num);
  Array1<double> temperature(num);
  for (int i = 1; i <= num; ++i) temperature(i) = 32 + 0.01 * i;
  setwatertemperaturevar_d(water, temperature);
  setwatersalinityconst_d(water, 0);
  updatewater(water);
  for (int i = 1; i <= num; ++i) {
    // Exact equality holds the elements to the same arithmetic as the functions for single values,
    // here from 32.01 to 82 degrees Fahrenheit.
    ASSERT_EQ(water.density(i), computewaterdensityunescous(temperature(i), 0));
    ASSERT_EQ(water.viscosity(i), computewaterkinematicviscosityus(temperature(i)));
  }
}
