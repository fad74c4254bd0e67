/*
 * Converts values between units by name and compares them with worked numbers, from plain pairs to
 * blank, unknown and mismatched units. An unknown unit leaves the value alone and prints an error,
 * while two known units of different kinds end the process.
 */
#include "UnitConversion/src/UnitConversion.h"

#include "tests/support/Stops.h"

#include <cmath>

using namespace surface;
using namespace surface::unitconversionmodule;

namespace {

double converted(double value, std::string_view fromunits, std::string_view tounits)
{
  unitconv_scal(fromunits, tounits, value);
  return value;
}

} // namespace

TEST(UnitConversion, ConvertsWithinAKind)
{
  // The expected figures carry the rounding of the conversion factors, such as 3.78541 l to a
  // gallon. In the last case the octal escape is a single byte and ends after three digits, so the
  // F stays a letter.
  const struct {
    double value;
    const char* from;
    double expected;
    const char* to;
  } cases[] = {{10, "ft", 3.048, "m"},        {1, "mi", 5280, "ft"},
               {1, "cfs", 0.02831685, "CMS"}, {1, "gal", 3.78541, "l"},
               {3.6e6, "l/h", 1, "m^3/s"},    {2650, "kg/m^3", 2.65, "g/cm^3"},
               {1, "slug/ft/s^2", 1, "psf"},  {180, "deg", 3.14159265358979, "rad"},
               {100, "c", 212, "f"},          {100, "c", 671.67, "r"},
               {0, "k", -459.67, "f"},        {32, "\272F", 273.15, "k"}};
  for (const auto& [value, from, expected, to] : cases) {
    EXPECT_NEAR(converted(value, from, to), expected, 1e-12 * std::abs(expected)) << from << " to " << to;
    // The way back has an absolute tolerance, because a relative one would shrink to nothing for
    // the case that starts from 0 k.
    EXPECT_NEAR(converted(expected, to, from), value, 1e-9) << to << " to " << from;
  }
  // The factor covers the size of a degree alone, without the offset of 32.
  EXPECT_NEAR(unitconv_fac("f", "c"), 5 / 9., 1e-15);
}

TEST(UnitConversion, NoUnitMeansNoConversionButBesideAPercentage)
{
  for (const char* nothing : {"", "  ", "!", "#", "-"}) {
    EXPECT_EQ(converted(7, "mm", nothing), 7);
    EXPECT_EQ(converted(7, nothing, "mm"), 7);
    EXPECT_EQ(converted(25, "%", nothing), 0.25);
    EXPECT_EQ(converted(0.25, nothing, "%"), 25);
  }
  EXPECT_EQ(converted(25, "%", "%"), 25);
}

TEST(UnitConversion, AnUnknownUnitIsReported)
{
  testing::internal::CaptureStdout();
  EXPECT_EQ(converted(7, "furlong", "m"), 7);
  // A lone "!" counts as no unit, but text behind a unit isn't cut off, so the whole name is
  // unknown.
  EXPECT_EQ(converted(7, "m", "m ! depth"), 7);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            " ERROR: Unit conversion error: Unknown \"from\" unit type: furlong\n"
            "   Not applying any unit conversion\n"
            " ERROR: Unit conversion error: Unknown \"to\" unit type: m ! depth\n"
            "   Not applying any unit conversion\n");
}

TEST(UnitConversionDeathTest, DifferentKindsEndTheProcess)
{
  // A percentage converts beside a blank unit, not beside a real one, and mass and force stay
  // apart.
  const struct {
    const char *from, *to;
  } cases[] = {{"m", "s"}, {"%", "m"}, {"kg/m^3", "%"}, {"N/m^2/s", "kg/m^2/s"}, {"lb/ft^2/s", "lbf/ft^2/s"}};
  for (const auto& [from, to] : cases)
    stops::expectstop([&] { converted(1, from, to); }, "\"To\" and \"from\" units do not match");
}

TEST(UnitConversion, SinglePrecisionStaysSingle)
{
  float lengths[] = {1, 2};
  unitconv_vec_r("in", "mm", {lengths, 2});
  EXPECT_EQ(lengths[0], 25.4f);
  EXPECT_EQ(lengths[1], 50.8f);
  EXPECT_FLOAT_EQ(celsius2rankine_r(0), 491.67f);
  EXPECT_DOUBLE_EQ(fahrenheit2kelvin_d(32), 273.15);
}

TEST(UnitConversion, NamesAreWholeAndInAnyLetterCase)
{
  const unittype* metre = unitcodes("M  ");
  ASSERT_TRUE(metre);
  EXPECT_EQ(metre->type, length);
  EXPECT_EQ(metre->id, 4);
  EXPECT_EQ(unitcodes("TONUK/YD^3")->id, 9);
  // Trailing blanks are ignored, leading ones are not.
  EXPECT_EQ(unitcodes(" m"), nullptr);
  EXPECT_EQ(unitcodes("km/hour"), nullptr);
}
