/*
 * Turns the strength of the flow and the fall velocity into the suspended share of a load, an
 * adaptation coefficient or a Schmidt number. Each function works from its arguments alone, with
 * no shared state or order of calls.
 */
#include "Sediment/src/Formulas/SedimentLibrarySuspension.h"

#include <numbers>

namespace surface::sedimentlibrarymodule {

double sed_frac_sus_jones_lick(const sedwater& water, double taub, double ws, double taucr)
{
  if (taub <= taucr) return 0;
  const double x = std::sqrt(taub / water.rho) / ws;
  if (x > 4) return 1;
  const double start = std::log(std::sqrt(taucr / water.rho) / ws);
  // Here taucr < taub and x <= 4, so the denominator is positive. With a critical ratio of 1, x =
  // 2 gives ln 2 / ln 4 = 0.5.
  return (std::log(x) - start) / (std::log(4) - start);
}

double sed_frac_sus_wu(const sedwater& water, const sedgrain& grain, double cmansed, double u, double taub,
                       double d50, double ws, double psi)
{
  const double taucr = 0.03 * water.g * (grain.rho - water.rho) * grain.d * psi;
  const double excess = atleast(taub / taucr - 1, 0.0);
  const double grainpart = std::pow(0.05 * std::pow(d50, 0.166667) / cmansed, 1.5);
  const double bed = 0.0053 * std::pow(grainpart * excess, 2.2);
  const double sus = 2.62e-5 * std::pow(excess * u / ws, 1.74);
  // Without motion both loads are 0, and the floor makes the share 0 instead of 0 / 0.
  return sus / atleast(bed + sus, 1e-10);
}

double sed_adapt_coeff_sus_armanini_disilvio(double h, double d50, double ws, double ustar)
{
  const double r = 33 * (d50 / 12) / h;
  return 1 / (r + (1 - r) * std::exp(-1.5 * std::pow(r, -0.1667) * ws / ustar));
}

double sed_adapt_coeff_sus_zhou(double ws, double ustar, double e, double d)
{
  const double x = 15 * ws / atleast(ustar, 1e-6);
  // As d is negative, e > -d means net erosion.
  return e > -d ? 1.17 + 0.14 * x + 3.02 * std::pow(x, -0.88) : 0.98 + 0.18 * x;
}

double sed_schmidt_vanrijn(double ustarc, double ws)
{
  const double x = atleast(ws / atleast(ustarc, ws), 0.1);
  return 1 / (1 + 2 * x * x);
}

double sed_schmidt_camenen_larson(double ustarc, double ws)
{
  if (ustarc <= 1e-4) return 1;
  const double r = ws / ustarc;
  // Inverting r above 1 keeps the sine's argument within a quarter turn. The branches meet at r =
  // 1, where both give 1 / 3.9.
  const double wave = std::sin(std::numbers::pi / 2 * (r > 1 ? 1 / r : r));
  return 1 / (r > 1 ? 1 + 2.9 * wave * wave : 0.4 + 3.5 * wave * wave);
}

} // namespace surface::sedimentlibrarymodule
