// How grains travel along the bed. taubp is the grain part of the bed shear stress, taucr the critical one.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

// Velocity of the grains, at most the flow's velocity u.
double sed_bedvel_phillips_sutherland(const sedwater& water, double u, double taubp, double taucr); // 1989
double sed_bedvel_vanrijn(const sedwater& water, const sedgrain& grain, double u, double taubp,
                          double taucr); // 1984
double sed_bedvel_vanrijn_wu(const sedwater& water, const sedgrain& grain, double u, double taubp,
                             double taucr); // Wu, 2007

// Height of the grains' jumps (van Rijn, 1984), at least a diameter, and their length (Phillips and
// Sutherland, 1989).
double sed_saltation_height(double d, double dstar, double taubp, double taucr);
inline double sed_bed_load_saltation_length_phillips_sutherland(double a, double d, double thetap,
                                                                double thetacr)
{
  return a * atleast(thetap - thetacr, 0.01) * d;
}

// Strength of the transport down a slope, and of the grains' spreading.
inline double sed_bed_slope_coefficient(double ds0, double taucr, double taup)
{
  return ds0 * std::sqrt(taucr / atleast(taup, taucr));
}
inline double sed_diff_coeff_bed(double coeffdiffbed, double shearvelgrain, double shearvelcrit, double diam)
{
  return shearvelgrain > shearvelcrit ? coeffdiffbed * shearvelgrain * diam : 0;
}

} // namespace surface::sedimentlibrarymodule
