// One physical case in metres and kilograms, and in feet and slugs.
#include "Sediment/src/Formulas/SedimentInterface.h"
#include "Sediment/src/Formulas/SedimentLibraryBedLoad.h"
#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryHillslope.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Formulas/SedimentLibraryTransport.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::sedimentlibrarymodule;

namespace {

// One flow over one sand, written in SI and multiplied by the size of the metre and the kilogram
// in the system wanted. Only the first three members are given by the caller. The others are
// initialised in the order of declaration, so m and kg have to stay before the factors, and the
// factors before the water, the grain and dstar. Seconds are the same in both systems.
struct unitsystem {
  bool us;
  double m;  // the metre
  double kg; // the kilogram
  double density = kg / (m * m * m);
  // A pascal is kg / (m s2), so with seconds unchanged the factor is kg / m, the same as for a
  // load in kg / (m s).
  double stress = kg / m;
  double load = kg / m;          // per second
  // Manning's n has the unit s / m^(1/3), so its number shrinks by the cube root of 3.28 in feet.
  // This suits formulas that keep the same form in both systems.
  double man = 1 / std::cbrt(m); // Manning's n
  sedwater water = {9.80665 * m, 998 * density, 1.1e-6 * m* m};
  sedgrain grain = {3e-4 * m, 2650 * density};
  double u = 1.2 * m;
  double h = 1.5 * m;
  double ustar = 0.07 * m;
  double ws = 0.04 * m;
  // The shears are ordered: critical 0.2, skin 2, total 5 Pa. Both acting shears lie well above
  // the threshold, so the transport formulas give a load that can be compared.
  double taucr = 0.2 * stress;
  double taubp = 2 * stress;
  double taub = 5 * stress;
  double dstar = sed_nondimensional_diameter(water, grain);
};

// The functions capture nothing, which lets a lambda become the plain function pointer stored
// here. Each has to divide its result by the unit of that result, or the two systems cannot be
// compared.
struct unitcase {
  const char* name;
  double (*value)(const unitsystem& s); // in SI units
};

// Most formulas are dimensionally consistent, and one function serves both systems. Where
// constants are tied to a unit there are two functions, and the case chooses by the flag us. A new
// formula needs one row, with arguments built from s and a result brought back to SI.
const unitcase cases[] = {
    {"fall velocity, Rubey",
     [](const unitsystem& s) { return sed_fallvel_grain_rubey(s.water, s.grain) / s.m; }},
    {"Zhang", [](const unitsystem& s) { return sed_fallvel_grain_zhang(s.water, s.grain) / s.m; }},
    {"Cheng", [](const unitsystem& s) { return sed_fallvel_grain_cheng(s.water, s.grain, s.dstar) / s.m; }},
    {"Dietrich", [](const unitsystem& s) { return sed_fallvel_dietrich(s.water, s.grain, 0.7, 3.5) / s.m; }},
    {"Wu-Wang",
     [](const unitsystem& s) { return sed_fallvel_grain_wu_wang(s.water, s.grain, 0.7, s.dstar) / s.m; }},
    {"Soulsby",
     [](const unitsystem& s) { return sed_fallvel_grain_soulsby(s.water, s.grain, s.dstar, 0.1) / s.m; }},
    {"van Rijn",
     [](const unitsystem& s) {
       return (s.us ? sed_fallvel_grain_vanrijn_us : sed_fallvel_grain_vanrijn)(s.water, s.grain) / s.m;
     }},
    {"Fair",
     [](const unitsystem& s) {
       // Needs no division, because m is 1 in SI. The other version takes the density ratio in
       // place of the two densities.
       if (!s.us) return sed_fallvel_grain_fair(s.water, s.grain);
       return sedimentinterface::sedfallvelgrainfairus(s.grain.rho / s.water.rho, s.grain.d, s.water.vk,
                                                       s.water.g) /
              s.m;
     }},
    {"flocs, Hwang",
     [](const unitsystem& s) {
       const auto hwang = s.us ? sed_fallvel_floc_hwang_us : sed_fallvel_floc_hwang_si;
       // With the exponents 2 and 2 the formula's value depends on the unit of concentration, so
       // scaling the arguments is not enough and each system has its own function. At 7 kg/m3 it
       // gives 0.01 * 49 / 149^2 = 2.2e-5 m/s, above the grain's 1e-6, so the flocs are compared
       // and not the fallback.
       return hwang(1e-6 * s.m, 7 * s.density, 0.01 * s.m, 10 * s.density, 2, 2, 1) / s.m;
     }},
    {"critical velocity, van Rijn",
     [](const unitsystem& s) {
       return (s.us ? sed_crit_vel_vanrijn_us : sed_crit_vel_vanrijn)(s.h, s.grain.d, 2 * s.grain.d) / s.m;
     }},
    {"Soulsby",
     [](const unitsystem& s) { return sed_crit_vel_soulsby_old(s.water, s.grain, s.h, s.dstar) / s.m; }},
    {"Yang", [](const unitsystem& s) { return sed_crit_vel_yang(s.water, s.grain, s.ustar, s.ws) / s.m; }},
    {"bed load velocity",
     [](const unitsystem& s) { return sed_bedvel_vanrijn(s.water, s.grain, s.u, s.taubp, s.taucr) / s.m; }},
    {"transport, Meyer-Peter Mueller",
     [](const unitsystem& s) {
       // The Shields number has no unit, so it comes out alike in both systems, about 0.41 and
       // well above 0.047.
       const double thetap = sed_shear_to_shields(s.water, s.grain, s.taubp);
       return sed_tran_pot_tot_meyer_peter_muller(s.water, s.grain, thetap, 0.047) / s.load;
     }},
    {"Wilcock-Crowe",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_wilcock_crowe(s.water, s.grain, s.taub, s.taubp) / s.load;
     }},
    {"Yalin",
     [](const unitsystem& s) { return sed_tran_pot_bed_yalin(s.water, s.grain, s.taub, 0.05) / s.load; }},
    {"Rickenmann",
     [](const unitsystem& s) {
       return sed_trans_pot_bed_rickenmann(s.water, s.grain, 0.2, 0.05, 1) / s.load;
     }},
    {"Laursen-Copeland",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_laursen_copeland(s.water, s.grain, s.u, s.h, s.taubp, s.taucr, s.ws, 0.01, 1) /
              s.load;
     }},
    {"Laursen",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_laursen(s.water, s.grain, s.u, s.h, s.taubp, s.taub, s.taucr, s.ws, 0.01, 1)
                  .bed /
              s.load;
     }},
    {"Kilinc-Richardson",
     [](const unitsystem& s) {
       const auto kilinc =
           s.us ? sed_tran_pot_tot_kilinc_richardson_us : sed_tran_pot_tot_kilinc_richardson_si;
       // The depth is a sheet of 1.5 cm, and n is scaled like the other quantities.
       return kilinc(0.03 * s.man, s.u, 0.01 * s.h, 0.3, s.taubp, s.taucr, 1) / s.load;
     }},
    {"Engelund-Hansen",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_engelund_hansen(s.water, s.grain, s.u, s.taub, s.taucr, 1) / s.load;
     }},
    {"Ackers-White",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_ackers_white(s.water, s.grain, s.h, s.u, s.ustar, s.dstar, 1, 1) / s.load;
     }},
    {"Yang",
     [](const unitsystem& s) {
       const auto yang = s.us ? sed_tran_pot_tot_yang_us : sed_tran_pot_tot_yang;
       // So close to the bound, a limit converted wrongly in one of the two versions would send it
       // to the other law and show as a difference.
       const sedgrain gravel = {0.0019 * s.m, s.grain.rho}; // just below the limit
       return yang(s.water, gravel, 1e-3, s.u, s.h, s.ustar, s.ws, 0.2 * s.u) / s.load;
     }},
    {"Yang, hyperconcentrated",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_hyperconc_yang(s.water, s.grain, 1e-3, s.u, s.h, s.ustar, s.ws, 0.2 * s.u) /
              s.load;
     }},
    {"Wu",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_wu(s.water, s.grain, s.u, s.taubp, s.taub, s.ws, s.taucr).tot / s.load;
     }},
    {"Soulsby-van Rijn",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_soulsby_vanrijn(s.water, s.grain, s.h, s.u, s.dstar, 0.3 * s.u).tot / s.load;
     }},
    {"van Rijn",
     [](const unitsystem& s) {
       return sed_tran_pot_tot_vanrijn(s.water, s.grain, s.h, s.u, s.dstar, 0.3 * s.u).tot / s.load;
     }},
    {"rill load, Nearing",
     [](const unitsystem& s) {
       // The argument is scaled by the mass alone, since its unit holds no length: a power per
       // area is kg / s3.
       return (s.us ? sedimentinterface::sedtranpottotnearingus : sed_tran_pot_tot_nearning)(3 * s.kg) /
              s.load;
     }},
    {"rill width, Al-Hamdan",
     [](const unitsystem& s) {
       // The first argument is a flow per width in m2/s and takes two factors of the metre; the
       // last, 0.1, is a plain number and takes none.
       return (s.us ? sedimentinterface::sedrillwidthalhamdanus : sed_rill_width_alhamdan)(1e-3 * s.m * s.m,
                                                                                           2 * s.m, 0.1) /
              s.m;
     }},
    {"rill width, Gilley",
     [](const unitsystem& s) {
       return (s.us ? sedimentinterface::sedrillwidthgilleyus : sed_rill_width_gilley)(1e-3 * s.m * s.m,
                                                                                       2 * s.m) /
              s.m;
     }},
    {"rain, Wei",
     [](const unitsystem& s) {
       // Both rates are depths of water per second, and the result is a mass per area and second,
       // hence the division by kg / m2.
       return (s.us ? sed_eros_rate_interrill_wei_us : sed_eros_rate_interrill_wei)(2, 2e-5 * s.m,
                                                                                    1e-5 * s.m) /
              (s.kg / (s.m * s.m));
     }},
    {"rain, Foster",
     [](const unitsystem& s) {
       const auto foster = s.us ? sed_eros_rate_interrill_foster_us : sed_eros_rate_interrill_foster;
       return foster(1, 0.2, 0.5, 0.004 * s.m, 2e-5 * s.m, 3 * s.m, 0.005 * s.m, 1e-5 * s.m) /
              (s.kg / (s.m * s.m));
     }},
};

} // namespace

// Runs each case in both systems and compares the results after their return to SI.
TEST(SedimentLibrary, GivesTheSameInEveryUnitSystem)
{
  const unitsystem si{.us = false, .m = 1, .kg = 1};
  // A slug is 14.593903 kg, so a kilogram is the inverse of that in slugs.
  const unitsystem us{.us = true, .m = feetpermetre, .kg = 1 / 14.593903};
  for (const auto& [name, value] : cases) {
    // A load of zero in both systems would make the ratio below 0 / 0 and compare nothing, so each
    // case has to be above its threshold.
    EXPECT_GT(value(si), 0) << name;
    // The tolerance leaves room for conversion factors rounded to about eight digits, but not for
    // a formula with a wrong unit.
    EXPECT_NEAR(value(us) / value(si), 1, 1e-7) << name;
  }
}
