// Suspended load: its share of the total, how fast it adapts to the flow, and how it mixes. ustar is the
// shear velocity, ws the fall velocity.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

// Suspended part of the load, 0 to 1.
inline double sed_frac_sus_greimann(double ustar, double ws) // Greimann et al., 2008
{
  return atmost(2.5 * std::exp(-ws / (0.4 * atleast(ustar, 1e-20))), 1.0);
}
inline double sed_frac_sus_vanrijn(double ustar, double ws) // 1984
{
  return clamped(0.25 + 0.325 * std::log(atleast(ustar, 1e-10) / atleast(ws, 1e-10)), 0, 1);
}
double sed_frac_sus_jones_lick(const sedwater& water, double taub, double ws, double taucr); // 2001
// Wu et al. (2000), with Manning's n of the bed and the hiding factor psi.
double sed_frac_sus_wu(const sedwater& water, const sedgrain& grain, double cmansed, double u, double taub,
                       double d50, double ws, double psi);

// Adaptation coefficients.
double sed_adapt_coeff_sus_armanini_disilvio(double h, double d50, double ws, double ustar); // 1988
inline double sed_adapt_coeff_sus_lin(double ws, double ustar)                               // 1984
{
  return 3.25 + 0.55 * std::log(ws / (0.4 * ustar));
}
// Zhou and Lin (1998), from the erosion e and the deposition d, which is negative.
double sed_adapt_coeff_sus_zhou(double ws, double ustar, double e, double d);

// Schmidt numbers: viscosity of the turbulence over its mixing of sediment.
double sed_schmidt_vanrijn(double ustarc, double ws);        // 1984
double sed_schmidt_camenen_larson(double ustarc, double ws); // 2007
inline double sed_mix_coeff_vert(double cmixvert, double bedshearvel, double depth, double schmidt)
{
  return cmixvert * bedshearvel * depth / schmidt;
}

} // namespace surface::sedimentlibrarymodule
