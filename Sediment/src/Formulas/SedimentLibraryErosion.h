// Exchange between bed and water: erosion rates by bed area, and the velocities at which sediment settles
// onto the bed. taub is the bed shear stress.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

// Cohesive beds above the critical stress taucre; the linear law has another slope above taucrm.
double sed_eros_pot_coh_nonlinear(double taub, double taucre, double cm, double cn);
double sed_eros_pot_coh_linear(double taub, double taucre, double cm, double taucrm, double cmm);
// Noncohesive material, held back by cohesive material between the two fractions.
double sed_eros_pot_noncoh_mixed_limited(double erospotnoncoh, double erospotcoh, double fraccoh,
                                         double fraccohmin, double fraccohmax);
inline double sed_eros_pot_adapt(double adaptcoeff, double fallvel, double tranpot, double unitdischarge)
{
  return adaptcoeff * fallvel * tranpot / atleast(unitdischarge, 0.01);
}
// Foster (1982): the detachment capacity dc, until the water carries more than the capacity qc.
double sed_eros_pot_foster(double alpha, double q, double dc, double ws, double qc, double c);

// Detachment in rills: by stream power omega, with an erodibility that may decay with the water that has
// passed (Al-Hamdan et al., 2012), or by shear stress (Foster, 1982).
inline double sed_detach_pot_alhamdan_const(double komega, double omega) { return komega * omega; }
inline double sed_detach_pot_alhamdan_dyn(double komega, double beta, double qcum, double omega)
{
  return komega * std::exp(atmost(beta, 0.0) * qcum) * omega;
}
inline double sed_detach_pot_foster(double kd, double taub, double taucr)
{
  return kd * atleast(taub - taucr, 0.0);
}

// Shares the erosion of dry soil among the classes up to diamupperlim; those that settle slowly get more.
void sed_eros_pot_dry_enrichment(View1<const double> diam, double diamupperlim,
                                 View1<const double> fallvelgrain, double cm, double erospotdrybase,
                                 View1<double> erospotdry);
// Such shares as multiples of their mean.
void sed_enrichment_ratio(View1<const double> ws, double cm, View1<double> re);

inline double sed_depo_vel_adapt(double adaptcoeff, double advcoeff, double fallvel)
{
  return adaptcoeff * advcoeff * fallvel;
}
// Foster (1982): above the concentration cc at capacity grains settle, below it the bed gives.
double sed_depo_vel_foster(double alpha, double ws, double dc, double cc, double c);
inline double sed_depo_vel_winterwerp(double ws) { return ws; }  // Winterwerp, 2007: at all times
double sed_depo_vel_krone(double taub, double taucd, double ws); // 1962
// 1975; nothing settles above taudepomax, everything below taudepomin.
double sed_depo_vel_mehta_partheniades(double taub, double taudepomin, double taudepomax, double ws);

} // namespace surface::sedimentlibrarymodule
