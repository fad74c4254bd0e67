/*
 * Compares friction laws for mud and debris with expected numbers. The first test calls the
 * formulas directly with plain arguments. The second goes through the functions that pick a
 * formula by the number of a law, which they read with its parameters from a solvercontrolnntype.
 * Its lambdas write the law into that one shared object just before each call, so a row of the
 * table doesn't depend on the law of the row before.
 */
#include "Solver/src/Setup/SolverControlNnLaws.h"
#include "tests/support/Examples.h"

using namespace surface;
using namespace surface::debrisflow_mod;
using namespace surface::solvercontrolnn;

// Calculated from the formulas, apart from this code.
TEST(DebrisFlow, GivesWorkedNumbers)
{
  // Only the shear parameter varies. At 3 viscosity gives the stress, at 8 turbulence and
  // collisions do, and 5 lies in the gap between them, where the stress is 0.
  const auto ruling = [](double shear_param) {
    return sedfrictionsmd(10, shear_param, 2, 5, 1, 20, 300, 1000, 2);
  };
  const auto rickenmann = [](double shear_vel) {
    return sedrickenmann(9.81, 2.65, shear_vel, 2, 2650, 0.01, 2, 1, 1e-6, 2, 0.5);
  };
  const meanvelocities means = hyperconvelocity(9.81, 1, 0.001, 0.1, 150, 100, 10, 1660);
  // 185.46377 is a root of 2t³ - 400t² + 100³ = 0, where 400 is 3 * 100 + 2 * 10 * 5. For the
  // dispersive parameter, 0.6 / 0.075 = 8 has the cube root 2, which gives 0.01 * 2000 * 0.01² * 5
  // / 0.1 = 0.1. One kg/s weighs 9.81 N or 2.2054 lb, so it makes 95.272 tons of 2000 lb a day.
  expectall({{"full Bingham", debrisfullbinghamstress(100, 10, 5).total, 185.46377},
             {"its viscous part", debrisfullbinghamstress(100, 10, 5).viscous, 85.46377},
             {"without yield stress", debrisfullbinghamstress(0, 10, 5).total, 50},
             {"at rest", debrisfullbinghamstress(100, 10, 0).total, 100},
             {"with neither", debrisfullbinghamstress(0, 10, 0).total, 0},
             {"Bagnold", debrisbagnoldstress(5, 2650, 0.001, 0.4, 0.615), 0.0278713},
             {"no grains to collide", debrisquadraticstress(100, 10, 5, 2650, 0.001, 0, 0.615).total, 150},
             {"turbulent", debristurbulentstress(5, 2, 1000), 16810},
             {"hindered fall", sedfallvelocityhinderedrichardson(0.1, 4, 0.5), 0.00625},
             {"shear parameter", debrisshearparam(5, 10, 300, 100), 4},
             {"turbulent parameter", debristurbulentparam(1600, 0.1, 2000, 0.01, 0.105), 8000},
             {"dispersive parameter", debrisdispersiveparam(5, 2000, 0.01, 0.1, 0.075, 0.6), 0.1},
             {"Savage", debrissavageparam(5, 1, 2000, 0.01, 1000, 10), 0.0940363},
             {"friction parameter", debrisfrictionparam(5, 2000, 1000, 0.5, 10, 10), 106.3419},
             {"viscosity rules", ruling(3).stress_non_newt, 1},
             {"nothing rules", ruling(5).stress_non_newt, 0},
             {"turbulence and collisions rule", ruling(8).s_md, 0.016},
             {"Rickenmann", rickenmann(0.3), 6.158098},
             {"below the threshold", rickenmann(0.05), 0},
             {"Yang", sedhyperconcentratedyang(0.01, 0.1, 2600, 1300, 0.001, 1e-6, 10, 0.01), 451855.9},
             {"dispersive velocity", means.disp_vel, 40},
             {"Manning's", means.mann_vel, 1.581139},
             {"turbulent velocity", means.turb_vel, 1.725},
             {"laminar", means.bing_vel, 2.5},
             {"profile", velocityprofile(0.00488, 0.1, 1), 1.725},
             {"density", densityfromeng(62.4, 9.81), 999.2269},
             {"viscosity", kinematicviscosityfromeng(1e-5), 9.29e-7},
             {"tons", tonsfromsi(1, 9.81), 95.27223}},
            2e-6);
}

// With the default parameters: 40 % of grains of 1 mm, in a packing of 61.5 %.
// Calculated from the formulas, apart from this code.
TEST(DebrisFlow, RunsTheChosenLaws)
{
  solvercontrolnntype controlnn;
  controlnn.mixdynvisc = 7;
  controlnn.ratiomixdynvisc = 3;
  controlnn.yieldstress = 100;
  controlnn.powerherschel = 2;
  // The gap 1 - concvol / 0.615 counts as at least 0.001, so a full packing keeps a finite
  // viscosity: 2 * 0.001^-2 = 2e6 by Maron's law, and 2 * 0.001^(-2.5 * 0.615) = 2 * 40973.21 by
  // Krieger's, even at a share of 0.9.
  const auto viscosity = [&](int law, double concvol = 0.4) {
    controlnn.nonnewtonmixdynvisc = law;
    return nonnewtonmixdynvisc(controlnn, 2, concvol, 11);
  };
  const auto yield = [&](int law) {
    controlnn.nonnewtonyield = law;
    // 1660 is the density of the mixture: 0.4 * 2650 + 0.6 * 1000.
    return nonnewtonyield(controlnn, 0.4, 1660, 1000, 1, 1, 11);
  };
  const auto stress = [&](int law, double concvol = 0.4) {
    controlnn.nonnewtonstresses = law;
    // A total of -1 shows up a law that leaves it unwritten, which 0 would hide.
    double viscous = 0, dispersive = 0, total = -1;
    nonnewtonstresses(controlnn, {2, 5, concvol, 3, 1660, 10, 100}, {viscous, dispersive, total});
    // Below bingham there is no stress, not even the yield stress of 100 that is passed in.
    EXPECT_NEAR(total, law < bingham ? 0 : 100 + viscous + dispersive, 1e-9) << law;
    return total;
  };
  expectall({{"unbound viscosity", viscosity(-1), 0},
             {"constant", viscosity(constantviscosity), 7},
             {"ratio", viscosity(viscosityratio), 6},
             {"Einstein", viscosity(einstein), 4},
             {"exponential", viscosity(exponentialviscosity), 2 * 1.083287},
             {"Maron", viscosity(maronpierce), 2 * 8.18226},
             {"Maron, packed", viscosity(maronpierce, 0.615), 2e6},
             {"Krieger", viscosity(kriegerdougherty), 2 * 5.03236},
             {"Krieger, overfull", viscosity(kriegerdougherty, 0.9), 2 * 40973.21},
             {"external viscosity", viscosity(externalviscosity), 11},
             {"unbound yield", yield(-1), 0},
             {"constant yield", yield(constantyield), 100},
             {"exponential yield", yield(exponentialyield), 0.3821871},
             {"Coulomb", yield(coulombyield), 709.626},
             {"external yield", yield(externalyield), 11},
             {"unbound stresses", stress(-1), 0},
             {"Bingham", stress(bingham), 150},
             {"full Bingham", stress(fullbingham), 185.46377},
             {"quadratic", stress(quadratic) - 150, 0.0278713},
             {"quadratic, packed", stress(quadratic, 0.615) - 150, 5954.552},
             {"Herschel-Bulkley", stress(herschelbulkley), 175},
             {"Voellmy", stress(voellmy), 208.564}},
            2e-6);
}
