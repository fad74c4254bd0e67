/*
 * Checks the settings of the mud laws: their defaults, names, limits and printed form. Each law
 * has a chosen value, such as mixdynviscmethod, and one in force, such as nonnewtonmixdynvisc,
 * which updatesolvercontrolnn brings into line. Setters take a law by number or by name, and they
 * differ in how they treat bad input: an unknown name can end the process, while a number out of
 * range switches the law off or leaves a usable value.
 */
#include "Solver/src/Setup/SolverControlNn.h"
#include "Common/src/FileUnits.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

using namespace surface;
using namespace surface::solvercontrolnn;

TEST(SolverControlNn, ANewRegionCarriesWater)
{
  solvercontrolnntype controlnn;
  EXPECT_FALSE(isnonnewtonian(controlnn));
  initcontrolnn(controlnn);
  EXPECT_EQ(controlnn.nonnewtonstresses, nostress);
  EXPECT_EQ(controlnn.nonnewtonmixdynvisc, exponentialviscosity);
  EXPECT_EQ(controlnn.nonnewtonyield, noyield);
  EXPECT_EQ(controlnn.nonnewtonshearrate, generalshearrate);
}

TEST(SolverControlNn, KnowsItsLawsByManyNames)
{
  // Case, hyphens, underscores and a remark in brackets don't matter. An unknown name gives -1.
  EXPECT_EQ(getnonnewtonmethodid("herschel-bulkley"), herschelbulkley);
  EXPECT_EQ(getnonnewtonmethodid("Simplified Bingham"), bingham);
  EXPECT_EQ(getnonnewtonmethodid("FULL_BINGHAM (both roots)"), fullbingham);
  EXPECT_EQ(getmixdynviscmethodid("Krieger & Dougherty"), kriegerdougherty);
  EXPECT_EQ(getyieldmethodid("Mohr"), -1);

  solvercontrolnntype controlnn;
  // Each law's printed name must lead back to the same number. The loop counts through the
  // enumeration, so a new law between these ends is tested too.
  for (int law = nostress; law <= voellmy; ++law) {
    setcontrolnnmethodid(controlnn, law);
    EXPECT_EQ(getnonnewtonmethodid(getcontrolnnmethodmame(controlnn)), law);
  }
  for (int law = noviscosity; law <= externalviscosity; ++law) {
    setcontrolnnmixdynviscmethodid(controlnn, law);
    EXPECT_EQ(getmixdynviscmethodid(getcontrolnnmixdynviscmethodname(controlnn)), law);
  }
  for (int law = noyield; law <= externalyield; ++law) {
    setcontrolnnyieldmethodid(controlnn, law);
    EXPECT_EQ(getyieldmethodid(getcontrolnnyieldmethodmame(controlnn)), law);
  }
}

TEST(SolverControlNnDeathTest, AnUnknownLawEndsTheProcess)
{
  solvercontrolnntype controlnn;
  EXPECT_EXIT(setcontrolnnmethodname(controlnn, "honey"), testing::ExitedWithCode(1), "");
  EXPECT_EXIT(setcontrolnnshearratemethodname(controlnn, "cubic"), testing::ExitedWithCode(1), "");
}

TEST(SolverControlNn, OutOfRangeMeansOffOrUnchanged)
{
  solvercontrolnntype controlnn;
  setcontrolnnmethodid(controlnn, voellmy);
  // A valid law comes first, so this shows that 7 switches mud off and doesn't merely leave it
  // unset.
  setcontrolnnmethodid(controlnn, 7);
  EXPECT_FALSE(isnonnewtonian(controlnn));
  setcontrolnnmixdynviscmethodid(controlnn, 8);
  EXPECT_EQ(controlnn.mixdynviscmethod, exponentialviscosity);
  // A coefficient this close to 0 turns the shear rate off at once, without an update.
  setcontrolnnshearratecoefficient(controlnn, 1e-7);
  EXPECT_EQ(controlnn.nonnewtonshearrate, noshearrate);
  setcontrolnnvoellmyfrictioncoefficient(controlnn, 0);
  // The coefficient has a floor of 1e-6, so 0 isn't stored.
  EXPECT_EQ(controlnn.xivoellmy, 1e-6);
}

TEST(SolverControlNn, VoellmysLawDropsTheOthersOneUpdateLater)
{
  solvercontrolnntype controlnn;
  setcontrolnnmethodid(controlnn, voellmy);
  // The first update puts the old choice in force before Voellmy's law clears it, so the
  // exponential viscosity lasts until the second. Code that needs the final laws has to update
  // twice.
  updatesolvercontrolnn(controlnn);
  EXPECT_EQ(controlnn.mixdynviscmethod, noviscosity);
  EXPECT_EQ(controlnn.nonnewtonmixdynvisc, exponentialviscosity);
  updatesolvercontrolnn(controlnn);
  EXPECT_EQ(controlnn.nonnewtonmixdynvisc, noviscosity);
  EXPECT_EQ(controlnn.nonnewtonshearrate, noshearrate);
}

TEST(SolverControlNn, PrintsTheChosenRheology)
{
  const std::string file = testing::TempDir() + "rheology.txt";
  ASSERT_EQ(connectunit(16, file, Opening::overwrite), 0);
  solvercontrolnntype controlnn;
  // Without a mud law nothing is written, so the expected text starts with the second call.
  printsolvercontrolnn(controlnn, true);
  setcontrolnnmethodid(controlnn, quadratic);
  // Setting a yield stress also selects the constant yield law. The 100 Pa are printed as 2.089
  // pounds per square foot.
  setcontrolnnyieldstress(controlnn, 100);
  printsolvercontrolnn(controlnn, false);
  // The unit is closed first so that the whole text is in the file when it is read back.
  disconnectunit(16);
  std::ifstream stream(file);
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(stream), {}),
            "   Non-Newtonian Method:  QUADRATIC\n"
            "     Yield Method:  CONSTANT\n"
            "       Yield Stress (PSF):     2.089\n"
            "     Mixture Viscosity Method:  EXPONENTIAL\n"
            "       Beta:     0.200\n"
            "     Sediment:\n"
            "       Concentration (%):             40.000\n"
            "       Grain Diameter (mm):            1.000\n"
            "       Grain Unit Weight (lb/ft^3):  165.434\n"
            "     Shear Rate Method:     GENERAL\n"
            "     Shear Rate Coefficient:    3.000\n"
            "     Slope Corrections:    ON\n");
}
