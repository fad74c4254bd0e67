/*
 * Exercises the record of grain classes from setting to printing. The helpers build records from
 * sizes in mm, which the setters take in ft; the tests then set properties, and most call
 * checksedgrains, which sorts the classes by diameter and completes diameters, limits and flags.
 * Before that call the classes stand in the order given, and some tests rely on this. The death
 * tests pass lists of the wrong length, or a porosity without a density, and expect the process to
 * stop.
 */
#include "Common/src/Process.h"
#include "Sediment/src/Setup/SedGrainsGetters.h"
#include "Sediment/src/Setup/SedGrainsSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "tests/support/Stops.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

using namespace surface;
using namespace surface::sedgrainsmodule;

namespace {

// One millimetre in feet, the unit of the record.
constexpr double mm = 1 / 304.8;

sedgrainstype classes(int numgrains)
{
  sedgrainstype sedgrains;
  initsedgrains(sedgrains, numgrains);
  return sedgrains;
}

// By the class limits in mm, as the host gives them.
sedgrainstype bylimits(Array1<double> limits)
{
  for (double& limit : limits) limit *= mm;
  // Limits enclose the classes, so n + 1 of them make n classes: 0.25, 0.5 and 1 give two.
  sedgrainstype sedgrains = classes(limits.size() - 1);
  setsedgrainsdiameterlimitsall(sedgrains, limits);
  return sedgrains;
}

sedgrainstype bydiameters(Array1<double> diam)
{
  for (double& d : diam) d *= mm;
  sedgrainstype sedgrains = classes(diam.size());
  setsedgrainsdiameterall(sedgrains, diam);
  return sedgrains;
}

std::vector<double> inmm(const Array1<double>& sizes)
{
  std::vector<double> list;
  // Rounding to five decimals removes the noise of going from mm to ft and back, so that the tests
  // can compare whole lists with ==.
  for (const double size : sizes) list.push_back(std::round(size / mm * 1e5) / 1e5);
  return list;
}

template <class Flag>
std::vector<int> flags(const Array1<Flag>& array)
{
  // Turns flags of any element type into plain integers, which compare with one kind of expected
  // list and print as numbers on a failure.
  return {array.begin(), array.end()};
}

} // namespace

TEST(SedGrains, PrintsTheClassesOfAHost)
{
  sedgrainstype sedgrains = bylimits({0.25, 0.5, 1});
  setsedgrainsspecificgravityconst(sedgrains, 2.65);
  setsedgrainsdryweightclay(sedgrains, 30);
  setsedgrainsdryweightsilt(sedgrains, 65);
  setsedgrainsdryweightsandgravel(sedgrains, 93);
  checksedgrains(sedgrains);
  sedmessengermodule::initsedmsg(true, 0);
  testing::internal::CaptureStdout();
  printsedgrains(sedgrains, true);
  const std::string metric = testing::internal::GetCapturedStdout();
  // Only the heading and the first class are compared, up to the ID of the second. Its diameter is
  // sqrt(0.25 * 0.5) = 0.3536 mm, and its porosity follows from the two densities, 1 - 1489.7171 /
  // 2650 = 0.4378.
  EXPECT_EQ(metric.substr(0, metric.find("    ID:                             2")),
            "\n"
            "Sediment Grain Classes:\n"
            "  Number of Grains:                 2\n"
            "  Number of Cohesive Grains:        0\n"
            "  Number of Floccable Grains:       0\n"
            "  Upper Diameter Limits:\n"
            "    Cohesive (mm):                   0.0625\n"
            "    Flocculation (mm):               0.0625\n"
            "  Grain Classes:\n"
            "    ID:                             1\n"
            "    Name:                     Grain  1\n"
            "    Diameter (mm):                 0.3536\n"
            "    Diameter limits (mm):        0.2500    0.5000\n"
            "    Aggregate Name:           Sand\n"
            "    Grain density (kg/m^3):     2650.0000\n"
            "    Dry density (kg/m^3):       1489.7171\n"
            "    Porosity:                      0.4378\n"
            "    Corey Shape Factor:            0.6000\n"
            "    Powers Roundness:              3.5000\n");
  testing::internal::CaptureStdout();
  printsedgrains(sedgrains, false);
  const std::string customary = testing::internal::GetCapturedStdout();
  EXPECT_NE(customary.find("    Grain density (lb/ft^3):     165.4341\n"
                           "    Dry density (lb/ft^3):        93.0000\n"),
            std::string::npos);
}

TEST(SedGrains, TheSameNumberOfClassesKeepsTheRecord)
{
  sedgrainstype sedgrains = bydiameters({1, 2, 4});
  setsedgrainsdiametercohesivelimit(sedgrains, 0.5);
  initsedgrains(sedgrains, 3);
  EXPECT_EQ(inmm(sedgrains.diam), (std::vector<double>{1, 2, 4}));
  // Another number of classes starts the lists afresh, with one more limit than classes, but the
  // cohesive limit belongs to the record as a whole and stays. Default names have room for two
  // digits, so class 120 gets asterisks.
  initsedgrains(sedgrains, 120);
  EXPECT_EQ(sedgrains.diam(1), unsetnumber);
  EXPECT_EQ(sedgrains.diamlim.size(), 121);
  EXPECT_EQ(sedgrains.diamcohlim, 0.5);
  EXPECT_TRUE(sedgrains.name(42) == "Grain 42");
  EXPECT_TRUE(sedgrains.name(120) == "Grain **");
  deallocatesedgrains(sedgrains);
  // Releasing a record twice must do no harm, and the check below must accept a record without
  // classes.
  deallocatesedgrains(sedgrains);
  EXPECT_EQ(sedgrains.numgrains, 0);
  EXPECT_FALSE(sedgrains.diam.allocated());
  checksedgrains(sedgrains);
}

TEST(SedGrains, ClassesMoveWithAllTheirProperties)
{
  sedgrainstype sedgrains = bydiameters({4, 0.03, 1});
  setsedgrainsnames(sedgrains, Array1<Text<32>>{"pebbles", "mud", "sand"});
  // The last digit ties each value to its diameter: 0.4, 5.4 and 3.4 belong to 4 mm, those ending
  // in 1 to 0.03 mm and those ending in 2 to 1 mm. A list left behind by the sort would show up as
  // a mismatch.
  setsedgrainscoreyshapevar(sedgrains, Array1<double>{0.4, 0.1, 0.2});
  setsedgrainsparticledensityvar(sedgrains, Array1<double>{5.4, 5.1, 5.2});
  setsedgrainsdrydensityvar(sedgrains, Array1<double>{3.4, 3.1, 3.2});
  // The result tells whether the classes were in order already, so it is false here and true for a
  // sorted record.
  EXPECT_FALSE(sortsedgrains(sedgrains));
  checksedgrains(sedgrains);
  EXPECT_EQ(inmm(sedgrains.diam), (std::vector<double>{0.03, 1, 4}));
  EXPECT_TRUE(sedgrains.name(1) == "mud" && sedgrains.name(3) == "pebbles");
  EXPECT_EQ(sedgrains.coreyshape(3), 0.4);
  EXPECT_EQ(sedgrains.rhosedinv(3), 1 / 5.4);
  // Derived lists have to follow their class too; for the pebbles this is 1 - 3.4 / 5.4, about
  // 0.37.
  EXPECT_EQ(sedgrains.porosity(3), 1 - 3.4 / 5.4);
  EXPECT_EQ(sedgrains.logdiam(2), std::log(mm));
  EXPECT_TRUE(std::is_sorted(sedgrains.diamlim.begin(), sedgrains.diamlim.end()));
  EXPECT_EQ(flags(sedgrains.iscohesive), (std::vector<int>{1, 0, 0}));
  EXPECT_EQ(flags(sedgrains.issand), (std::vector<int>{0, 1, 0}));
  EXPECT_EQ(flags(sedgrains.aggregatetype), (std::vector<int>{2, 3, 4}));
}

TEST(SedGrains, EqualDiametersKeepTheirPlaces)
{
  sedgrainstype sedgrains = bydiameters({1, 1, 2});
  setsedgrainsname(sedgrains, 1, "quartz");
  // Two rounds, because each check sorts again: a sort that swapped equal diameters would move
  // quartz to the second place.
  for (int check = 1; check <= 2; ++check) {
    checksedgrains(sedgrains);
    EXPECT_TRUE(sedgrains.name(1) == "quartz") << check;
  }
  EXPECT_TRUE(sortsedgrains(sedgrains));
}

TEST(SedGrains, DiametersAndLimitsCompleteEachOther)
{
  struct sizes {
    const char* name;
    sedgrainstype sedgrains;
    std::vector<double> diam, diamlim;
  };
  // Rounded in the same way as inmm does, or the comparison with == would fail.
  const double root = std::round(std::sqrt(2) * 1e5) / 1e5;
  // Inner limits are geometric means of neighbours, sqrt(1 * 2) = 1.41421, and the outer ones lie
  // as far beyond the end classes in ratio: 1 / 1.41421 = 0.70711 and 4 * 1.41421 = 5.65685. A
  // single diameter has no neighbour and gets half and double its size.
  sizes cases[] = {
      {"diameters", bydiameters({1, 2, 4}), {1, 2, 4}, {0.70711, root, 2.82843, 5.65685}},
      {"in mixed order", bydiameters({2, 4, 1}), {1, 2, 4}, {0.70711, root, 2.82843, 5.65685}},
      {"limits", bylimits({0.5, 1, 2}), {0.70711, root}, {0.5, 1, 2}},
      {"one diameter", bydiameters({1}), {1}, {0.5, 2}},
      {"one pair of limits", bylimits({1, 4}), {2}, {1, 4}},
  };
  // Bound by reference, as the check changes the record that the next lines read.
  for (auto& [name, sedgrains, diam, diamlim] : cases) {
    checksedgrains(sedgrains);
    EXPECT_EQ(inmm(sedgrains.diam), diam) << name;
    EXPECT_EQ(inmm(sedgrains.diamlim), diamlim) << name;
  }
}

// The limit counts for the unbroken run of fine classes, and belongs to the class above.
TEST(SedGrains, CohesiveClassesComeFirst)
{
  sedgrainstype sedgrains = bydiameters({0.01, 1, 0.02});
  // Called directly, since checksedgrains would sort first. In this order the class of 1 mm ends
  // the run, so the 0.02 mm behind it counts as non-cohesive.
  computesedgrainsiscohesive(sedgrains);
  computesedgrainsisfloccable(sedgrains);
  EXPECT_EQ(sedgrains.numcohesive, 1);
  EXPECT_EQ(sedgrains.numfloccable, 1);
  EXPECT_EQ(flags(sedgrains.isnoncohesive), (std::vector<int>{0, 1, 1}));
  // Now one class lies exactly on the limit. After sorting, 0.02 mm is cohesive and the one on the
  // limit is not, though both are silt.
  setsedgrainsdiametergrain(sedgrains, 1, sedgrains.diamcohlim);
  checksedgrains(sedgrains);
  EXPECT_EQ(sedgrains.numcohesive, 1); // 0.02 mm now
  EXPECT_EQ(flags(sedgrains.issilt), (std::vector<int>{1, 1, 0}));
}

TEST(SedGrains, DepositsTakeTheWeightOfTheirSize)
{
  sedgrainstype sedgrains = bydiameters({0.002, 0.03, 0.5});
  // Puts the first class exactly on the upper bound of clay, where the setters for clay and for
  // silt both reach it and the later call wins.
  setsedgrainsdiametergrain(sedgrains, 1, claydiameter);
  setsedgrainsdrydensityclaysiltsandgravel(sedgrains, 1, 2, 3);
  EXPECT_EQ(sedgrains.rhodry(1), 1);
  setsedgrainsdryweightclay(sedgrains, 30);
  setsedgrainsdryweightsilt(sedgrains, 65); // takes the coarsest clay along
  EXPECT_EQ(sedgrains.rhodry(1), 65 * massperweight);
  EXPECT_EQ(sedgrains.rhodry(3), 3);

  // Without a weight the default stays.
  setsedgrainsdryweightsandgravel(sedgrains, 0);
  // A specific gravity of zero counts as not given, like the weight above, and the check then
  // fills in the default density.
  setsedgrainsspecificgravityconst(sedgrains, 0);
  checksedgrains(sedgrains);
  EXPECT_EQ(sedgrains.rhodry(3), 93 * massperweight);
  EXPECT_EQ(sedgrains.rhosed(3), sed_grain_density_default);

  setsedgrainsporosityconst(sedgrains, 0.4);
  EXPECT_NEAR(sedgrains.porosity(2), 0.4, 1e-15);
}

TEST(SedGrains, OneMoreClass)
{
  sedgrainstype sedgrains = bydiameters({1, 2});
  setsedgrainscoreyshapeconst(sedgrains, 0.8);
  // The new class is appended with a grain density of 5 and a dry density of 3, hence a porosity
  // of 1 - 3 / 5 = 0.4 in place 3. The check then moves it to the front, as it is the finest, and
  // works out the limits again.
  addsedgrains(sedgrains, 0.5 * mm, 5, 3, 0.7, 4);
  EXPECT_EQ(sedgrains.porosity(3), 0.4);
  checksedgrains(sedgrains);
  EXPECT_EQ(inmm(sedgrains.diam), (std::vector<double>{0.5, 1, 2}));
  EXPECT_EQ(inmm(sedgrains.diamlim), (std::vector<double>{0.35355, 0.70711, 1.41421, 2.82843}));
  EXPECT_EQ(sedgrains.coreyshape(1), 0.7);
  EXPECT_EQ(sedgrains.coreyshape(3), 0.8);
}

TEST(SedGrains, GettersReachIntoTheRecord)
{
  sedgrainstype sedgrains = bylimits({0.002, 0.004, 0.0625});
  // Taken before the writes below, so it must still hold the old limits, whereas the view writes
  // through. Class 2 lies between limits 2 and 3, which makes the second entry of its view
  // diamlim(3).
  const Array1<double> copy = copysedgrainsdiamlimgrain(sedgrains, 2);
  const View1<double> limits = getsedgrainsdiamlimgrain(sedgrains, 2);
  limits(2) = 7;
  getsedgrainsdiametergrain(sedgrains, 1) = 5;
  EXPECT_EQ(sedgrains.diamlim(3), 7);
  EXPECT_EQ(sedgrains.diam(1), 5);
  EXPECT_EQ(inmm(copy), (std::vector<double>{0.004, 0.0625}));
  EXPECT_EQ(copysedgrainsdiamlimall(sedgrains).size(), 3);
}

TEST(SedGrainsDeathTest, ListsNeedOneValueForEachClass)
{
  const Array1<double> three(3, 0.5);
  const sedgrainstype two = bydiameters({1, 2});
  const auto rejected = [&](auto set, const Array1<double>& values) {
    // The setter is captured by value because it is a parameter of the outer lambda and ends with
    // that call; the record and the list live as long as the test.
    return [&two, &values, set] {
      sedgrainstype sedgrains = two;
      set(sedgrains, values);
    };
  };
  stops::expectstop(rejected(setsedgrainsporosityvar, three), "ERROR: Number of grain porosities");
  stops::expectstop(rejected(setsedgrainsdiameterall, three), "ERROR: SETSedGrainsDiameter");
  // Two classes need three limits, so a list of two is refused although it equals the number of
  // classes.
  stops::expectstop(rejected(setsedgrainsdiameterlimitsall, two.diam),
                    "limits does not match grain classes\n nd: 2\n SedGrains%numGrains: 2\n");

  // Others leave the record as it is, and the process goes on.
  const auto leftalone = [&](auto set) {
    return [&two, &three, set] {
      sedgrainstype sedgrains = two;
      set(sedgrains, three);
      // The stop is reached only if the setter returned and changed nothing. Otherwise the action
      // ends without a stop and expectstop fails.
      if (sedgrains.coreyshape(1) == two.coreyshape(1) && sedgrains.rhodry(1) == two.rhodry(1)) stopprocess();
    };
  };
  stops::expectstop(leftalone(setsedgrainscoreyshapevar), "size\\(coreyShape\\): 3");
  stops::expectstop(leftalone(setsedgrainsdrydensityvar), "size\\(rhodry\\): 3");
}

TEST(SedGrainsDeathTest, PorositiesNeedTheDensityOfTheGrains)
{
  stops::expectstop(
      [] {
        // Only diameters are set, so there is no grain density from which a porosity could give a
        // dry density.
        sedgrainstype sedgrains = bydiameters({1, 2});
        setsedgrainsporositygrain(sedgrains, 2, 0.4);
      },
      "Particle density not specified for grain:       2\n");
}
