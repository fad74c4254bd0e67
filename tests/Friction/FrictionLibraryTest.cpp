/*
 * Tests conversions between measures of friction, roughness formulas for grains and bedforms,
 * total Manning values and the interpolation of tables. Many expected numbers were computed apart
 * from the code; others come from running a conversion back, from putting a solution into its own
 * equation, or from a simpler formula in its limiting case. Several functions exist for metres and
 * for feet; g, water and grain here are in feet, gmetres and metricwater in metres.
 */
#include "Friction/src/FrictionLibraryHeights.h"
#include "Friction/src/FrictionLibraryInterpolation.h"
#include "Friction/src/FrictionLibraryManning.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::frictionlibrarymodule;

namespace {

// 9.80665 / 0.3048, so both values are the same gravity.
constexpr double g = 32.17404855643044;
constexpr double gmetres = 9.80665;

const sedwater metricwater{.g = 9.81, .rho = 1000, .vk = 1e-6};
const sedwater water{.g = g, .rho = 1.94, .vk = 1.1e-5};
const sedgrain grain{.d = 0.001, .rho = 2.65 * 1.94};

} // namespace

// A river of 2 m with n = 0.03, from one measure to the next and back, in m and in ft.
// Calculated from the formulas, apart from this code.
TEST(FrictionLibrary, ConversionsCloseTheCircle)
{
  const double h = 2;
  const double z0 = fric_conv_man2length_logvel(gmetres, h, 0.03);
  const double hfeet = h / 0.3048;
  // A drag coefficient has no unit, so the converted depth and n must give the same Cd as in
  // metres.
  const double nfeet = 0.03 * manningtofeet;
  const double ch = fric_conv_man2chezy(0.03, h);
  // Cd is g * n^2 / h^(1/3) = 9.80665 * 0.0009 / 1.26 = 0.0070. The dry bed fits the same formula
  // with a depth of 0.003 instead of 0, which keeps the division finite. In the capped case the
  // last argument limits the depth of 50 to 2. A roughness height is 30 times z0.
  expectall(
      {
          {"n to Cd", fric_conv_man2drag(gmetres, 0.03, h), 0.00700518894},
          {"n to Cd, ft", fric_conv_man2drag(g, nfeet, hfeet), 0.00700518894},
          {"Cd to n", fric_conv_drag2man(gmetres, 0.00700518894, h, 10), 0.03},
          {"Cd to n, capped", fric_conv_drag2man(gmetres, 0.00700518894, 50, h), 0.03},
          {"n to z0", z0, 0.00618272447},
          {"n to z0, ft", 0.3048 * fric_conv_man2length_logvel(g, hfeet, nfeet), z0},
          {"z0 to Cd", fric_conv_length2drag_logvel(z0, h), 0.00700518894},
          {"Cd to z0", fric_conv_drag2length(0.00700518894, h), z0},
          {"Cd to z0 / h", h * fric_normapprough(0.5, 1, 2 * 0.00700518894), z0},
          {"ks to n", fric_conv_height2man_logvel(gmetres, h, 30 * z0), 0.03},
          {"n to ks", fric_conv_man2height_logvel(gmetres, h, 0.03), 30 * z0},
          {"C to n", fric_conv_chezy2man(h, ch), 0.03},
          {"U to n", fric_conv_radius2man(h, ch * std::sqrt(h * 1e-4), 1e-4), 0.03},
          {"ks to n, Ackers", fric_conv_height2man_ackers(9.81, 0.1, true), 0.0263660385},
          {"n to ks, Ackers", fric_conv_man2height_ackers(9.81, 0.0263660385), 0.1},
          {"dry", fric_conv_man2drag(g, 0.03, 0), 0.200774154},
      },
      2e-8);
}

// Calculated from the formulas, apart from this code.
TEST(FrictionLibrary, RoughWalls)
{
  // Metric n is h^(1/6) / (18 * log10(12 * h / ks)), here 1.1225 / (18 * log10(240)) = 0.0262.
  // Boulders of 50 count as 1, half the depth, which gives log10(24); unlimited, the logarithm of
  // 0.48 would turn n negative. A film counts as 0.01 deep.
  const double n = fric_conv_height2man_white_colebrook(2, 0.1);
  expectall(
      {
          {"ks to n", n, 0.0261989363},
          {"n to ks", fric_conv_man2height_white_colebrook(2, n), 0.1},
          {"z0 to n", fric_conv_length2man(0.1 / 30, 2), n},
          {"boulders", fric_conv_height2man_white_colebrook(2, 50),
           std::pow(2, 1.0 / 6) / (18 * std::log10(24))},
          {"boulders by z0", fric_conv_length2man(5, 2), fric_conv_height2man_white_colebrook(2, 50)},
          {"ks to n, ft", fric_conv_height2man_white_colebrook_us(2 / 0.3048, 0.1 / 0.3048), 0.0176334004},
          {"film", fric_conv_height2man_white_colebrook(0, 0.001),
           fric_conv_height2man_white_colebrook(0.01, 0.001)},
      },
      1e-8);
  // Without roughness n is 0, not the outcome of a division by zero.
  EXPECT_EQ(fric_conv_height2man_white_colebrook_us(5, 0), 0);
}

// Calculated from the formulas, apart from this code.
TEST(FrictionLibrary, GrainManning)
{
  const double feet = 0.3048;
  expectall(
      {
          {"Li-Liu", fric_rough_grain_man_li_liu_us(0.002), 0.00979826434},
          {"Strickler", fric_rough_grain_man_strickler_us(0.002), 0.00812843895},
          {"Meyer-Peter Mueller", fric_rough_grain_man_meyer_peter_muller_us(0.002), 0.00753712641},
          {"Karim", fric_rough_grain_man_karim_us(0.002), 0.0106645281},
          {"Limerinos", fric_rough_grain_man_limerinos_us(5, 0.02), 0.0136824867},
          {"Limerinos, m", fric_rough_grain_man_limerinos(5 * feet, 0.02 * feet), 0.0203310612},
          {"Schlichting", fric_rough_grain_man_schlichting(g, 1.1e-5, 5, 0.25, 0.01), 0.0104697747},
          {"Schlichting's factor", fric_factor_schlichting(1.1e-5, 5, 0.25, 0.01), 0.0164998644},
          {"Schlichting's factor, sand", fric_factor_schlichting(1.1e-5, 5, 0.25, 0.001), 0.00983492722},
      },
      1e-8);
  // The two unit systems tell the same, as far as the constants were rounded.
  expectall(
      {
          {"Strickler", fric_rough_grain_man_strickler(0.002 * feet) * manningtofeet, 0.00812843895},
          {"Karim", fric_rough_grain_man_karim(0.002 * feet) * manningtofeet, 0.0106645281},
      },
      0.02);
  EXPECT_LT(fric_rough_grain_man_schlichting(g, 1.1e-5, 0.012, 0.05, 0.16), 0.03); // a film over cobbles
}

// From a run: the iterations end near the solution.
TEST(FrictionLibrary, GrainsShareOfTheResistance)
{
  // The radius has to be found by iteration, because it stands on both sides of the equation
  // checked below.
  const double radius = fric_rough_grain_radius_laursen_copeland(g, 5, 4, 8e-4, 0.01);
  const double toffaleti = fric_grain_shear_velocity_toffaletti_us(g, 3, 5e-4, 1.1e-5, 0.002);
  expectall(
      {
          {"radius", radius, 2.21223859},
          {"Manning", fric_conv_radius2man(radius, 4, 8e-4), 0.0120052989},
          {"shear velocity", toffaleti, 0.135746558},
      },
      1e-8);
  // Puts the radius back: 4 / sqrt(g * 2.212 * 8e-4) is 16.76, and so is 3.28 + 5.75 *
  // log10(221.2).
  EXPECT_NEAR(4 / std::sqrt(g * radius * 8e-4) - 3.28 - 5.75 * std::log10(radius / 0.01), 0, 1e-6);
  // sqrt(2) is 8^(1/6), the factor of the radius in n = u* * R^(1/6) / (U * sqrt(g)).
  EXPECT_NEAR(fric_rough_grain_man_toffaletti_us(g, 8, 3, 5e-4, 1.1e-5, 0.002),
              toffaleti * std::sqrt(2) / (3 * std::sqrt(g)), 1e-12);
  // The depth is the upper limit of the radius.
  EXPECT_EQ(fric_rough_grain_radius_laursen_copeland(g, 1e-4, 0.01, 1e-3, 0.01), 1e-4);
}

// Calculated from the formulas, apart from this code.
TEST(FrictionLibrary, RoughnessHeights)
{
  const double sheet = fric_rough_trans_height_wilson_log(metricwater, 2650, 1.5, 2);
  // Dunes: 1.1 * 0.5 * (1 - exp(-25 * 0.5 / 10)) = 0.3924. Nielsen: 170 * 3e-4 * sqrt(0.5 - 0.05)
  // = 0.0342. Wilson: 5 * 0.5 * 3e-4 = 0.00075.
  expectall(
      {
          {"ripples", fric_rough_ripple_height_vanrijn(0.1, 0.05), 1},
          {"dunes", fric_rough_dune_height_vanrijn(0.5, 10), 0.392422362},
          {"ripples by the flow",
           fric_rough_ripple_height_vanrijn2007(metricwater, {2e-4, 2650}, 10, 0.5, 4e-4), 0.0273671271},
          {"sheet flow, Wiberg", fric_rough_trans_height_wiberg(3e-4, 0.5, 0.05), 0.000994564396},
          {"sheet flow, Wiberg, ft", fric_rough_trans_height_wiberg_us(3e-4 / 0.3048, 0.5, 0.05),
           0.000994564396 / 0.3048},
          {"sheet flow, Nielsen", fric_rough_trans_height_nielsen(3e-4, 0.5, 0.05), 0.0342118401},
          {"sheet flow, Wilson", fric_rough_trans_height_wilson(3e-4, 0.5, 0.05), 0.00075},
          {"sheet flow by the current", sheet, 0.00114068588},
      },
      1e-8);
  // Wilson's height depends on the shear stress, which depends on the height through the drag. Put
  // back into 5 * Shields number * d, the grain size cancels out.
  const double drag = fric_conv_length2drag_logvel(sheet / 30, 2);
  EXPECT_NEAR(5 * drag * 1.5 * 1.5 / (1.65 * 9.81), sheet, 0.001 * sheet);
  EXPECT_EQ(fric_rough_trans_height_wiberg(3e-4, 0.05, 0.05), 0);
  EXPECT_EQ(fric_rough_dune_height_vanrijn2007(metricwater, {3e-4, 2650}, 10, 1.8), 0); // washed out
  EXPECT_GT(fric_rough_dune_height_vanrijn2007(metricwater, {3e-4, 2650}, 10, 1), 0.1);
}

// Calculated from the formulas, apart from this code.
TEST(FrictionLibrary, TotalManning)
{
  const auto brownlie = [](double sf, double ng) {
    return fric_rough_total_man_brownlie_us(water, grain, 5, 2, sf, 1.6, ng);
  };
  expectall(
      {
          {"Brownlie, lower regime", brownlie(3e-4, 0.01), 0.0238874079},
          {"Brownlie, upper regime", brownlie(7e-3, 0.01), 0.0156702058},
          {"Brownlie, boulders", brownlie(3e-4, 0.09), 0.067298438497551},
          {"Brownlie, boulders, m", fric_rough_total_man_brownlie(water, grain, 5, 2, 3e-4, 1.6, 0.12), 0.12},
          {"Karim", fric_rough_total_man_karim_us(5, 0.001, 0.5), 0.0126547561},
          {"Wu-Wang", fric_rough_total_man_wu_wang(water, grain, 5, 3, 0.02, 0.004, 0.009), 0.0163890918},
          {"Wu-Wang, film", fric_rough_total_man_wu_wang(water, grain, 0.009, 3, 0.02, 0.004, 0.009), 0.009},
      },
      1e-8);
  // Without dunes Karim's bed is the plain one.
  EXPECT_NEAR(fric_rough_total_man_karim(2, 3e-4, 0), fric_rough_grain_man_karim(3e-4), 1e-9);
}

TEST(FrictionLibrary, TablesOfLogarithmsHoldPowerLaws)
{
  // The table holds logarithms of 1, 4 and 16 at x = 1, 2 and 4, and x itself is passed, not its
  // logarithm. Above the table the last slope goes on; below it, even at 0 where the logarithm is
  // infinite, the first value holds.
  const Array1<double> logy{0, std::log(4), std::log(16)};
  const auto square = [&](double x) { return fric_interp_1d_reg_log(0, std::log(2), logy, x); };
  expectall({{"between", square(3), 9}, {"beyond", square(8), 64}, {"below", square(0.5), 1}}, 1e-12);
  EXPECT_EQ(square(0), 1);
}

TEST(FrictionLibrary, TablesHoldTheirEndValues)
{
  const Array1<double> x{1, 2, 4};
  const Array1<double> y{10, 20, 0};
  // value(3) lies halfway between 20 and 0. Unlike the table of logarithms, this one keeps its
  // last value beyond the end.
  const auto value = [&](double xi) { return fric_interp_1d_irreg_lin(x, y, xi); };
  expectall({{"below", value(0), 10}, {"at a point", value(2), 20}, {"between", value(3), 10}}, 1e-12);
  EXPECT_EQ(value(9), 0);
}
