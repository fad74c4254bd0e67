/*
 * Computes the speed and jump height of grains moving along the bed from the ratio of taubp to
 * taucr. A speed is capped at u, the height is at least d, and the functions share no state.
 */
#include "Sediment/src/Formulas/SedimentLibraryBedLoad.h"

namespace surface::sedimentlibrarymodule {

double sed_bedvel_phillips_sutherland(const sedwater& water, double u, double taubp, double taucr)
{
  if (taubp <= taucr) return 0;
  // Their paper has the last factor outside the root.
  return atmost(8.5 * std::sqrt(taubp / water.rho * (1 - std::sqrt(taucr / taubp))), u);
}

double sed_bedvel_vanrijn(const sedwater& water, const sedgrain& grain, double u, double taubp, double taucr)
{
  // Keeps the base positive at or below the critical stress, where a negative one has no real
  // power 0.6; the speed then comes out close to zero.
  const double excess = atleast(taubp / taucr - 1, 1e-15);
  return atmost(1.5 * std::sqrt(excessgravity(water, grain) * water.g * grain.d) * std::pow(excess, 0.6), u);
}

double sed_bedvel_vanrijn_wu(const sedwater& water, const sedgrain& grain, double u, double taubp,
                             double taucr)
{
  const double excess = atleast(taubp / taucr - 1, 1e-15);
  return atmost(1.64 * std::sqrt(excessgravity(water, grain) * water.g * grain.d * excess), u);
}

double sed_saltation_height(double d, double dstar, double taubp, double taucr)
{
  const double excess = atleast(taubp / taucr - 1, 1e-6);
  return atleast(0.3 * d * std::pow(dstar, 0.7) * std::sqrt(excess), d);
}

} // namespace surface::sedimentlibrarymodule
