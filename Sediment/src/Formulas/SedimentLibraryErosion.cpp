/*
 * Gives the rates at which the bed releases sediment and the velocities at which it takes sediment
 * back. Scalar laws choose a branch or a weight by comparing stress, cohesive fraction or load
 * with thresholds, while the two array routines share out a total by a negative power of the fall
 * velocity.
 */
#include "Sediment/src/Formulas/SedimentLibraryErosion.h"

namespace surface::sedimentlibrarymodule {

double sed_eros_pot_coh_nonlinear(double taub, double taucre, double cm, double cn)
{
  return taub <= taucre ? 0 : cm * std::pow(taub / taucre - 1, cn);
}

double sed_eros_pot_coh_linear(double taub, double taucre, double cm, double taucrm, double cmm)
{
  if (taub <= taucre) return 0;
  if (taub <= taucrm) return cm * (taub / taucre - 1);
  // Starts from the value the first slope reaches at taucrm, so the rate has a kink there but no
  // jump: taucre 1, taucrm 3, cm 2, cmm 5 and taub 4 give 4 + 5 = 9.
  return cm * (taucrm / taucre - 1) + cmm * (taub - taucrm) / taucre;
}

double sed_eros_pot_noncoh_mixed_limited(double erospotnoncoh, double erospotcoh, double fraccoh,
                                         double fraccohmin, double fraccohmax)
{
  const double weight = clamped((fraccoh - fraccohmin) / atleast(fraccohmax - fraccohmin, 1e-10), 0, 1);
  return (1 - weight) * erospotnoncoh + weight * atmost(erospotcoh, erospotnoncoh);
}

double sed_eros_pot_foster(double alpha, double q, double dc, double ws, double qc, double c)
{
  return q * c > qc ? alpha * ws * qc / atleast(q, 1e-10) : dc;
}

void sed_eros_pot_dry_enrichment(View1<const double> diam, double diamupperlim,
                                 View1<const double> fallvelgrain, double cm, double erospotdrybase,
                                 View1<double> erospotdry)
{
  int classes = 0;
  for (int k = 1; k <= diam.size(); ++k) {
    const bool fine = !(diam(k) > diamupperlim);
    erospotdry(k) = fine ? std::pow(fallvelgrain(k), -cm) : 0;
    classes += fine;
  }
  // Scaling by the number of fine classes makes erospotdrybase their mean rate, not their sum.
  normalise(erospotdry, erospotdrybase * classes);
}

void sed_enrichment_ratio(View1<const double> ws, double cm, View1<double> re)
{
  for (int i = 1; i <= ws.size(); ++i) re(i) = std::pow(ws(i), -cm);
  normalise(re, ws.size());
}

double sed_depo_vel_foster(double alpha, double ws, double dc, double cc, double c)
{
  // Pairs with sed_eros_pot_foster: if cc is qc / q, erosion less this velocity times c is dc * (1
  // - c / cc) below capacity and alpha * ws * (cc - c) above it, zero at cc from both sides.
  return c > cc ? alpha * ws : dc / atleast(cc, 1e-10);
}

double sed_depo_vel_krone(double taub, double taucd, double ws)
{
  if (taucd <= 1e-30) return ws;
  return taub >= taucd ? 0 : ws * (1 - taub / taucd);
}

double sed_depo_vel_mehta_partheniades(double taub, double taudepomin, double taudepomax, double ws)
{
  // Equal limits never reach the division below, because a stress above taudepomin is then not
  // below taudepomax.
  if (taub <= taudepomin) return ws;
  return taub < taudepomax ? ws * (1 - (taub - taudepomin) / (taudepomax - taudepomin)) : 0;
}

} // namespace surface::sedimentlibrarymodule
