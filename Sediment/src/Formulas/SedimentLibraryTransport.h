// Transport potentials: what a flow could carry if the bed were all of one grain, as a mass rate per unit
// width. u is the depth-averaged velocity and h the depth; taub is the bed shear stress, taubp its grain part
// and taucr the critical one; thetap and thetacr are Shields numbers.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

namespace surface::sedimentlibrarymodule {

// Bed load.
double sed_tran_pot_bed_meyer_peter_muller_gen(const sedwater& water, const sedgrain& grain, double thetap,
                                               double thetacr, double coeffmpm, double expmpm);
// Meyer-Peter and Mueller (1948).
inline double sed_tran_pot_tot_meyer_peter_muller(const sedwater& water, const sedgrain& grain, double thetap,
                                                  double thetacr)
{
  return sed_tran_pot_bed_meyer_peter_muller_gen(water, grain, thetap, thetacr, 8, 1.5);
}
// Wong and Parker (2006).
inline double sed_tran_pot_bed_wong_parker(const sedwater& water, const sedgrain& grain, double thetap,
                                           double thetacr)
{
  return sed_tran_pot_bed_meyer_peter_muller_gen(water, grain, thetap, thetacr, 3.97, 1.5);
}
// Wilcock and Crowe (2003), with the reference shear stress of the class.
double sed_tran_pot_tot_wilcock_crowe(const sedwater& water, const sedgrain& grain, double taub,
                                      double tauref);
// Yalin (1963).
double sed_tran_pot_bed_yalin(const sedwater& water, const sedgrain& grain, double taub, double thetacr);
// Rickenmann (1991); fr is the term of the Froude number.
double sed_trans_pot_bed_rickenmann(const sedwater& water, const sedgrain& grain, double thetap,
                                    double thetacr, double fr);

// Laursen (1958) as Copeland and Thomas (1989) changed it.
double sed_tran_pot_tot_laursen_copeland(const sedwater& water, const sedgrain& grain, double u, double h,
                                         double taubp, double taucr, double ws, double coefflc, double explc);
double sed_crit_shear_laursen_copeland(const sedwater& water, const sedgrain& grain, double taubp,
                                       double thetacrlc);
// Laursen (1958), with a share for the bed. Here and below fb and fs scale the two parts.
sedload sed_tran_pot_tot_laursen(const sedwater& water, const sedgrain& grain, double u, double h,
                                 double taubp, double taub, double taucr, double ws, double coeffl,
                                 double expl, double fb = 1, double fs = 1);
// Laursen's function of the shear velocity over the fall velocity: his curve, and a fit to it.
double sed_laursen_function_tot(double xi);
double sed_laursen_function_tot_fit(double x);

// Kilinc and Richardson (1973): Manning's n, the soil's erodibility keff and the hiding factor psi. In m, s
// and kg, or in ft, s and slug; the latter sets in at half the critical shear.
double sed_tran_pot_tot_kilinc_richardson_si(double n, double u, double h, double keff, double taubp,
                                             double taucrk, double psi);
double sed_tran_pot_tot_kilinc_richardson_us(double n, double u, double h, double keff, double taubp,
                                             double taucrk, double psi);
// Engelund and Hansen (1967); sets in at half the critical shear.
double sed_tran_pot_tot_engelund_hansen(const sedwater& water, const sedgrain& grain, double u, double taub,
                                        double taucrk, double hidexp);
// Diameter that Engelund and Hansen's formula should get for a grain, both in ft.
double sed_diam_engelund_hansen_us(double dft);
// Ackers and White (1973), with a factor on the critical mobility.
double sed_tran_pot_tot_ackers_white(const sedwater& water, const sedgrain& grain, double h, double u,
                                     double ustar, double dstar, double hidexp, double critfac);
// Yang (1973, and 1984 for gravel above 2 mm), with the critical velocity ucr: diameters in m, or in ft.
double sed_tran_pot_tot_yang(const sedwater& water, const sedgrain& grain, double sf, double u, double h,
                             double ustar, double ws, double ucr);
double sed_tran_pot_tot_yang_us(const sedwater& water, const sedgrain& grain, double sf, double u, double h,
                                double ustar, double ws, double ucr);
// Yang et al. (1996) for hyperconcentrated flow; the water and wsm are those of the mixture.
double sed_tran_pot_tot_hyperconc_yang(const sedwater& mixture, const sedgrain& grain, double sf, double u,
                                       double h, double ustar, double wsm, double ucr);

// Wu, Wang and Jia (2000).
double sed_tran_pot_bed_wu(const sedwater& water, const sedgrain& grain, double taubp, double taucrk,
                           double fb = 1);
double sed_tran_pot_sus_wu(const sedwater& water, const sedgrain& grain, double u, double taubp, double taub,
                           double wsk, double taucrk, double fs = 1);
sedload sed_tran_pot_tot_wu(const sedwater& water, const sedgrain& grain, double u, double taubp, double taub,
                            double wsk, double taucrk, double fb = 1, double fs = 1);
// Soulsby (1997) after van Rijn, and van Rijn (2007).
sedload sed_tran_pot_tot_soulsby_vanrijn(const sedwater& water, const sedgrain& grain, double h, double uc,
                                         double dstar, double ucr, double fb = 1, double fs = 1);
sedload sed_tran_pot_tot_vanrijn(const sedwater& water, const sedgrain& grain, double h, double uc,
                                 double dstar, double ucr, double fb = 1, double fs = 1);

} // namespace surface::sedimentlibrarymodule
