// When grains begin to move: critical Shields numbers, shear stresses and velocities.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

inline double sed_shields_to_shear(const sedwater& water, const sedgrain& grain, double shields)
{
  return shields * water.g * (grain.rho - water.rho) * grain.d;
}
inline double sed_shear_to_shields(const sedwater& water, const sedgrain& grain, double shear)
{
  return shear / (water.g * (grain.rho - water.rho) * grain.d);
}
// The largest grain that the shear moves.
inline double sed_shear_to_diameter(const sedwater& water, double rhosed, double shear, double shields)
{
  return shear / (water.g * (rhosed - water.rho) * shields);
}

// Critical Shields numbers that belong to transport formulas.
inline double sed_crit_shields_wu() { return 0.03; }
inline double sed_crit_shields_meyer_peter_muller() { return 0.047; }
inline double sed_crit_shields_wong_parker() { return 0.0495; }
inline double sed_crit_shields_laursen_copeland() { return 0.039; }
// Of the dimensionless diameter.
double sed_crit_shields_brownlie(double dstar); // 1981
double sed_crit_shields_soulsby(double dstar);  // 1997
double sed_crit_shields_vanrijn(double dstar);  // 1984
double sed_crit_shields_wu_wang(double dstar);  // 1999
// Reference Shields number of the mean size, by the sand fraction of the surface (Wilcock and Crowe, 2003).
inline double sed_ref_shields_wilcock_crowe(double fs) { return 0.021 + 0.015 * std::exp(-20 * fs); }

// Depth-averaged critical velocities. cm is the inverse exponent of the velocity profile (Soulsby, 1997).
inline double sed_crit_vel_soulsby_shear(const sedwater& water, const sedgrain& grain, double h, double cm,
                                         double taucr)
{
  return cm * std::pow(h / grain.d, 1 / cm) * std::sqrt(taucr / water.rho);
}
inline double sed_crit_vel_soulsby_shields(const sedwater& water, const sedgrain& grain, double h, double cm,
                                           double thetacr)
{
  return sed_crit_vel_soulsby_shear(water, grain, h, cm, sed_shields_to_shear(water, grain, thetacr));
}
inline double sed_crit_vel_soulsby_old(const sedwater& water, const sedgrain& grain, double h, double dstar)
{
  return sed_crit_vel_soulsby_shields(water, grain, h, 7, sed_crit_shields_soulsby(dstar));
}
// van Rijn (1984): lengths in m, or in ft.
double sed_crit_vel_vanrijn(double h, double d50, double d90);
double sed_crit_vel_vanrijn_us(double h, double d50, double d90);
// Yang (1973).
double sed_crit_vel_yang(const sedwater& water, const sedgrain& grain, double ustar, double ws);
// A class of a mixture with the mean diameter dm (Qin, 1980).
double sed_crit_vel_qin(const sedwater& water, const sedgrain& grain, double h, double d10, double d60,
                        double d90, double dm);
// Orbital velocity under waves of the period tp, in m and s (Komar and Miller, 1974).
double sed_crit_vel_komar_miller(const sedwater& water, const sedgrain& grain, double tp);

// Critical shear stress, with the cohesion of fine deposits of the dry unit weight g0, on a bed that slopes
// by an angle in radians; in m, s and kg (Dou, 1999).
double sed_crit_shear_dou(const sedwater& water, const sedgrain& grain, double h, double g0, double d25,
                          double slope);
// Beds of cohesive and noncohesive material, whose critical stresses are taucecoh and taucrnoncoh.
double sed_crit_shear_eros_mixed_lin(double taucecoh, double taucrnoncoh, double fraccoh, double fraccohmin,
                                     double fraccohmax);
// Wu et al. (2018); the noncohesive diameter in mm.
double sed_crit_shear_eros_mixed_wu(double taucecoh, double taucrnoncoh, double fraccoh, double diamnoncohmm);
// Factor on the noncohesive stress; ratio is the cohesive stress over it.
inline double sed_crit_eros_noncoh_mixed_fac_lin(double ratio, double fraccoh, double fraccohmin,
                                                 double fraccohmax)
{
  return sed_crit_shear_eros_mixed_lin(ratio, 1, fraccoh, fraccohmin, fraccohmax);
}

// Factors on the critical shear of a flat bed. The slope along the flow is positive where the bed rises; sr
// is the slope of the angle of repose (Dey, 2001).
double sed_crit_cor_slope_dey(double sl, double st, double sr);
// Dey's factor from components of the bed slope and the velocity, and the speed um.
double sed_crit_cor_slope_dey_2d(double sx, double sy, double sr, double ux, double uy, double um);
// From components of the shear and the bed slope (Lane, 1955).
double sed_crit_cor_slope_lane(double shearx, double sheary, double dzdx, double dzdy, double tanphi);

} // namespace surface::sedimentlibrarymodule
