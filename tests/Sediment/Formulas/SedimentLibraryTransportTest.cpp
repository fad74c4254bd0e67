/*
 * Checks how much sediment the flow can carry, as bed load, suspended load or both, and how fast
 * the bed load travels. Worked cases pin the formulas for one grain in feet, slugs and seconds;
 * further tests look at the threshold of motion, very shallow water and the iterations that solve
 * for grain resistance. Toffaleti's method is run in double and in single precision against the
 * same numbers. The limiters come last: they take the potentials of all classes with their
 * fractions and scale them down in place when the sum exceeds what is allowed.
 */
#include "Sediment/src/Formulas/SedimentLibraryTransport.h"
#include "Sediment/src/Formulas/SedimentInterface.h"
#include "Sediment/src/Formulas/SedimentLibraryBedLoad.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryKvt.h"
#include "Sediment/src/Formulas/SedimentLibraryLimiters.h"
#include "Sediment/src/Formulas/SedimentLibraryToffaleti.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::sedimentlibrarymodule;

namespace {

const sedwater water{.g = 32.17404855643044, .rho = 1.94, .vk = 1.1e-5};
const sedgrain grain{.d = 0.001, .rho = 5.14184886371556};

} // namespace

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryTransport, WorkedExamples)
{
  const sedload laursen = sed_tran_pot_tot_laursen(water, grain, 4, 6, 0.05, 0.1, 0.005, 0.13, 0.01, 1);
  const sedload wu = sed_tran_pot_tot_wu(water, grain, 4, 0.05, 0.1, 0.13, 0.005);
  // The dimensionless diameter is an argument of its own: 6 is used here, though this grain's is
  // 7.599.
  const sedload soulsby = sed_tran_pot_tot_soulsby_vanrijn(water, grain, 6, 4, 6, 1.2);
  const sedload vanrijn = sed_tran_pot_tot_vanrijn(water, grain, 6, 4, 6, 1.2);
  // Loads are mass per unit width and time. Meyer-Peter Mueller: 8 * (0.2 - 0.05)^1.5 = 0.464758,
  // times sqrt(1.650437 * 32.174 * 0.001^3) = 2.30437e-4, times the grain density 5.14185, gives
  // 5.50679e-4. The shear velocity 0.227 in other rows is sqrt(0.1 / 1.94), from the total shear
  // 0.1.
  expectall({
      {"Meyer-Peter Mueller", sed_tran_pot_tot_meyer_peter_muller(water, grain, 0.2, 0.05), 5.506791e-4},
      {"Wong-Parker", sed_tran_pot_bed_wong_parker(water, grain, 0.2, 0.05), 2.732745e-4},
      {"Wilcock-Crowe", sed_tran_pot_tot_wilcock_crowe(water, grain, 0.5, 0.2), 4.170903e-3},
      {"Yalin", sed_tran_pot_bed_yalin(water, grain, 0.02, 0.05), 3.057767e-4},
      {"Laursen-Copeland", sed_tran_pot_tot_laursen_copeland(water, grain, 4, 6, 0.05, 0.005, 0.13, 0.01, 1),
       9.668661e-3},
      {"Laursen, bed", laursen.bed, 1.741833e-3},
      {"Laursen, suspended", laursen.sus, 2.629783e-3},
      {"Laursen, total", laursen.tot, 4.371616e-3},
      {"Engelund-Hansen", sed_tran_pot_tot_engelund_hansen(water, grain, 4, 0.1, 0.005, 1), 1.707250e-2},
      {"Ackers-White", sed_tran_pot_tot_ackers_white(water, grain, 6, 4, 0.227, 6, 1, 1), 1.774667e-2},
      {"Yang", sed_tran_pot_tot_yang_us(water, grain, 2.5e-4, 4, 6, 0.227, 0.13, 0.4), 8.163947e-3},
      {"Wu, bed", wu.bed, 7.893709e-4},
      {"Wu, suspended", wu.sus, 2.024544e-3},
      {"Soulsby-van Rijn, bed", soulsby.bed, 7.237233e-3},
      {"Soulsby-van Rijn, suspended", soulsby.sus, 3.376940e-2},
      {"van Rijn, bed", vanrijn.bed, 2.293764e-3},
      {"van Rijn, suspended", vanrijn.sus, 3.376940e-2},
      {"Kilinc-Richardson", sed_tran_pot_tot_kilinc_richardson_us(0.035, 0.2, 0.02, 0.15, 0.02, 0.01, 1),
       2.005150e-5},
  });
}

TEST(SedimentLibraryTransport, SetsInAtTheThreshold)
{
  EXPECT_EQ(sed_tran_pot_tot_meyer_peter_muller(water, grain, 0.05, 0.05), 0);
  // A Shields number that is not a number must end as no transport and not spread into the sums
  // over classes.
  EXPECT_EQ(sed_tran_pot_tot_meyer_peter_muller(water, grain, NAN, 0.05), 0);
  // Yalin takes a shear but a critical Shields number. The shear 0.001 is a Shields number of
  // about 0.0097, below 0.05.
  EXPECT_EQ(sed_tran_pot_bed_yalin(water, grain, 0.001, 0.05), 0);
  // With the skin shear at its critical value nothing moves, although the total shear is twenty
  // times as large. In the next line the total shear is the one at the threshold, and the
  // suspended load stops.
  EXPECT_EQ(sed_tran_pot_tot_wu(water, grain, 4, 0.005, 0.1, 0.13, 0.005).tot, 0);
  EXPECT_EQ(sed_tran_pot_tot_wu(water, grain, 4, 0.05, 0.005, 0.13, 0.005).sus, 0);
  EXPECT_EQ(sed_tran_pot_tot_vanrijn(water, grain, 6, 1.2, 6, 1.2).tot, 0);

  // These two rise from half the critical shear.
  const auto hansen = [](double taub) {
    // Dividing by the 1.5th power of the shear removes the formula's own growth, so what remains
    // is the ramp: 0 at half the critical shear of 0.01, (0.0075 - 0.005) / 0.005 = 0.5 at 0.0075,
    // and 1 from 0.01 on.
    return sed_tran_pot_tot_engelund_hansen(water, grain, 4, taub, 0.01, 1) / std::pow(taub, 1.5);
  };
  const auto kilinc = [](double taub) {
    // No division is needed here, since beyond the ramp this load does not depend on the shear.
    return sed_tran_pot_tot_kilinc_richardson_us(0.035, 0.2, 0.02, 0.15, taub, 0.01, 1);
  };
  EXPECT_EQ(hansen(0.005), 0);
  EXPECT_NEAR(hansen(0.0075) / hansen(0.01), 0.5, 1e-12);
  EXPECT_NEAR(hansen(0.02) / hansen(0.01), 1, 1e-12);
  EXPECT_EQ(kilinc(0.005), 0);
  EXPECT_NEAR(kilinc(0.0075) / kilinc(0.02), 0.5, 1e-12);
}

// A sheet of water over gravel is no deeper than a tenth of a grain, where the logarithmic profile has its
// pole.
TEST(SedimentLibraryTransport, ThinFilmsCarryLittle)
{
  const sedgrain gravel{.d = 0.05, .rho = grain.rho};
  // The depths lie just above, on and below a tenth of the grain, 0.005 ft, where the logarithm of
  // 10 h / d passes through zero and turns negative.
  for (const double h : {0.0051, 0.005, 0.0049, 0.001}) {
    const double film = sed_tran_pot_tot_ackers_white(water, gravel, h, 0.5, 0.1, 380, 1, 1);
    EXPECT_EQ(film, 0) << h;
  }
  EXPECT_EQ(sed_tran_pot_tot_laursen(water, grain, 4, 6, 0.05, 0.1, 0.005, 0, 0.01, 1).tot, 0); // ws = 0
}

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryTransport, Toffaleti)
{
  const sedload sand = sed_tran_pot_tot_toffaleti_us(0.001, 0.0012, 3, 2e-4, 8, 0.14, 1.2e-5, 60, 0.15, 1);
  expectall({{"bed", sand.bed, 9.355076e-5}, {"suspended", sand.sus, 2.101133e-3}});
  // A heavy grain in slow water: the total has to be exactly zero along with its parts.
  const sedload cobble = sed_tran_pot_tot_toffaleti_us(0.05, 0.05, 2, 5e-5, 1, 2.6, 1.2e-5, 60, 0.04, 1);
  EXPECT_EQ(cobble.bed, 0);
  EXPECT_EQ(cobble.sus, 0);
  EXPECT_EQ(cobble.tot, 0);
}

TEST(SedimentLibraryTransport, ToffaletiInSinglePrecision)
{
  // The last argument, 2, multiplies the suspended load and leaves the bed load alone. The wider
  // tolerance allows for the seven or so digits of a float.
  const sedload load =
      sedimentinterface::sedtranpottottoffaleti(0.001, 0.0012, 3, 2e-4, 8, 0.14, 1.2e-5, 60, 0.15, 1, 2);
  expectall({{"bed", load.bed, 9.355076e-5}, {"suspended", load.sus, 2 * 2.101133e-3}}, 1e-5);

  // Another formula's bed load counts when it is larger.
  const auto zones = [](float width, float bedload) {
    float shear = 0.15f;
    return sedimentlibrarykvt::sedlibtoffaleti(0.001f, 0.0012f, 0.5f, 3, width, 2e-4f, 8, 0.14f, 1.2e-5f, 60,
                                               shear, true, bedload, true, true);
  };
  EXPECT_EQ(zones(10, 5).g_ss_load_b, 5);
  EXPECT_GT(zones(10, 0.1f).g_ss_load_b, 0.5f);
  // Loads are for the whole width, so ten times the width carries ten times as much.
  EXPECT_EQ(zones(10, 5).g_ss_load_u, 10 * zones(1, 5).g_ss_load_u);
}

TEST(SedimentLibraryTransport, GrainResistanceSolvesItsLaw)
{
  const double g = 32.174;
  const auto [radius, passes] = sed_grain_hydraulic_radius(g, 4, 8e-4, 0.01);
  const double ustar = std::sqrt(g * radius * 8e-4);
  // Puts the radius found back into the resistance law, which shows that the iteration converged
  // to a solution and did not merely stop.
  EXPECT_NEAR(4 / ustar, 3.28 + 5.75 * std::log10(radius / 0.01), 1e-3);
  EXPECT_LT(passes, 11);

  // The grain size picks the law: 0.02 ft takes the rough one, with the radius written as ustar^2
  // / (g S); 1e-6 ft takes the smooth one, where viscosity replaces the grain size.
  const double rough = sed_grain_shear_velocity_toffaleti(g, 3, 5e-4, 1.1e-5, 0.02).value;
  EXPECT_NEAR(3 / rough, 5.75 * std::log10(12.27 * rough * rough / (g * 5e-4) / 0.02), 0.2);
  const double smooth = sed_grain_shear_velocity_toffaleti(g, 3, 5e-4, 1.1e-5, 1e-6).value;
  EXPECT_NEAR(3 / smooth, 5.75 * std::log10(3.67 * std::pow(smooth, 3) / (g * 5e-4) / 1.1e-5), 0.2);
}

// Calculated from the formulas, apart from this code.
TEST(SedimentLibraryBedLoad, GrainsTravelWithTheWater)
{
  // Grains never outrun the water: the same shear that gives 1.29 in a flow of 4 gives only 0.7 in
  // a flow of 0.7. The slope row is 3 * sqrt(0.005 / 0.02) = 1.5.
  expectall({
      {"Phillips-Sutherland", sed_bedvel_phillips_sutherland(water, 4, 0.05, 0.005), 1.1283889},
      {"van Rijn", sed_bedvel_vanrijn(water, grain, 4, 0.05, 0.005), 1.2917818},
      {"Wu", sed_bedvel_vanrijn_wu(water, grain, 4, 0.05, 0.005), 1.1337505},
      {"slow water", sed_bedvel_vanrijn(water, grain, 0.7, 0.05, 0.005), 0.7},
      {"height of the jumps", sed_saltation_height(0.001, 7.599292, 0.05, 0.005), 3.7220628e-3},
      {"down a slope", sed_bed_slope_coefficient(3, 0.005, 0.02), 1.5},
  });
  EXPECT_EQ(sed_bedvel_phillips_sutherland(water, 4, 0.005, 0.005), 0);
}

TEST(SedimentLibraryLimiters, ScaleAllClassesAlike)
{
  const Array1<double> fractions{0.5, 0.3, 0.2};
  Array1<double> potentials{0.2, 0.1, 0.05};
  // The classes ask for 0.5 * 0.2 + 0.3 * 0.1 + 0.2 * 0.05 = 0.14 where 0.05 is allowed, so each
  // potential is multiplied by 0.05 / 0.14 = 0.357 and their proportions stay.
  sed_tran_pot_tot_lim_qhhlim(fractions, potentials, 1, 0.1, 0.5, 1);
  EXPECT_NEAR(potentials(1) / 0.2, 0.3571429, 5e-8);
  EXPECT_NEAR(dot(fractions, potentials), 0.05, 1e-16);
  EXPECT_NEAR(potentials(1) / potentials(3), 4, 1e-14);
}

// Ackers and White's formula has no bound for clay.
TEST(SedimentLibraryLimiters, HoldClayInATorrent)
{
  const sedgrain clay{.d = 6e-6, .rho = grain.rho};
  const double dstar = sed_nondimensional_diameter(water, clay);
  const Array1<double> fractions{0.5, 0.5};
  Array1<double> potentials{sed_tran_pot_tot_ackers_white(water, clay, 10, 30, 5, dstar, 1, 1), 0.1};
  sed_tran_pot_tot_lim_qhhlim(fractions, potentials, 1, 300, 10, 1);
  EXPECT_NEAR(dot(fractions, potentials), 300, 1e-9);
}

TEST(SedimentLibraryLimiters, LimitBedAndSuspendedLoadsByThemselves)
{
  const Array1<double> fractions{0.5, 0.5};
  // The second class has neither bed load nor bed velocity, so its share of the layer must not
  // become 0 / 0.
  const Array1<double> velocities{0.5, 0};
  const Array1<double> layers{0.1, 4};
  Array1<double> bed{0.2, 0};
  Array1<double> suspended{0.4, 0.4};
  Array1<double> total{7, 7}; // stays while no limit acts
  // The layer holds 0.5 * 0.2 / (0.5 * 0.1) = 2, and the water 0.5 * 0.4 + 0.25 * 0.5 * 0.4 = 0.25.
  sed_tran_pot_tot_lim_load_lim(fractions, bed, suspended, total, 2.1, 0.26, 1, velocities, layers);
  EXPECT_EQ(total(1), 7);
  // Only the bed limit acts now: 1 / 2 halves the bed load to 0.1, and the total is rebuilt as 0.1
  // + 0.4 = 0.5.
  sed_tran_pot_tot_lim_load_lim(fractions, bed, suspended, total, 1, 0.26, 1, velocities, layers);
  EXPECT_NEAR(bed(1), 0.1, 1e-15);
  EXPECT_EQ(suspended(1), 0.4);
  EXPECT_NEAR(total(1), 0.5, 1e-15);
  EXPECT_NEAR(sed_tran_pot_sus_lim(fractions, suspended, 0.125, 1, layers), 0.5, 1e-15);
  EXPECT_EQ(sed_tran_pot_sus_lim(fractions, suspended, 0.2, 1, layers), nolimit);
}
