// Limits on the transport potentials of all classes together: one factor scales every class, so their
// proportions stay. f1k holds the fractions of the classes, by which their potentials count.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

namespace surface::sedimentlibrarymodule {

inline constexpr double nolimit = 1e10; // the factor when a limit had nothing to do

// The concentration ctlim in the discharge q per unit width, less in water shallower than hlim.
void sed_tran_pot_tot_lim_qhhlim(View1<const double> f1k, View1<double> qtkp, double ctlim, double q,
                                 double h, double hlim);
void sed_tran_pot_tot_lim_load_qhhlim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                      View1<double> qtkp, double ctlim, double q, double h, double hlim);

// The concentration cblim in the layer of bed load, which has the velocities ubk and the thicknesses delbk.
// These answer the factor.
double sed_tran_pot_bed_lim(View1<const double> f1k, View1<double> qbkp, double cblim, double h,
                            View1<const double> ubk, View1<const double> delbk);
// The suspended load qslim.
double sed_tran_pot_sus_lim(View1<const double> f1k, View1<double> qskp, double qslim, double h,
                            View1<const double> delbk);
// Both.
void sed_tran_pot_tot_lim_load_lim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                   View1<double> qtkp, double cblim, double qslim, double h,
                                   View1<const double> ubk, View1<const double> delbk);
// With one velocity for all classes.
void sed_tran_pot_tot_lim_load_lim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                   View1<double> qtkp, double cblim, double qslim, double h, double ub,
                                   View1<const double> delbk);

} // namespace surface::sedimentlibrarymodule
