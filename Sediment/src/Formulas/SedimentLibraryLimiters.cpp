/*
 * Compares the load of a whole mixture with a limit and scales the potentials in place if it is
 * above. Loads are sums over the classes weighted by f1k, so the arrays need an entry for each
 * class in it. Bed and suspended load can be cut by one common factor or each by its own; the
 * total is then rebuilt from the two.
 */
#include "Sediment/src/Formulas/SedimentLibraryLimiters.h"

namespace surface::sedimentlibrarymodule {

namespace {

void scale(View1<double> potentials, double factor)
{
  for (double& potential : potentials) potential *= factor;
}

void addup(View1<const double> qbkp, View1<const double> qskp, View1<double> qtkp)
{
  for (int k = 1; k <= qtkp.size(); ++k) qtkp(k) = qbkp(k) + qskp(k);
}

double concentrationfactor(View1<const double> f1k, View1<const double> qtkp, double ctlim, double q,
                           double h, double hlim)
{
  const double load = dot(f1k, qtkp);
  // May exceed 1, so callers apply it only below 1. With h = 0.05, hlim = 0.1, ctlim * q = 0.02
  // and a load of 0.04 it is 0.5 * 0.02 / 0.04 = 0.25. A load of nearly nothing is not divided by.
  return load > 1e-10 ? atmost(h / hlim, 1.0) * ctlim * q / load : nolimit;
}

// Brings the load down to the limit and answers the factor.
double limitload(View1<double> potentials, double load, double limit)
{
  // Written so that a load that is not a number also leaves the potentials alone. A load of 4
  // against a limit of 3 gives 0.75.
  if (!(load > limit)) return nolimit;
  scale(potentials, limit / load);
  return limit / load;
}

double limitbedload(View1<const double> f1k, View1<double> qbkp, double cblim, double h,
                    TableColumn<const double> ubk, View1<const double> delbk)
{
  // Transport over velocity and layer thickness is a concentration. The layer cannot be thicker
  // than the water, and the floor keeps a resting layer from dividing by zero.
  double conc = 0;
  for (int k = 1; k <= f1k.size(); ++k)
    conc += f1k(k) * qbkp(k) / (atleast(ubk(k), 1e-6) * atmost(delbk(k), h));
  return limitload(qbkp, conc, cblim);
}

void limitbothloads(View1<const double> f1k, View1<double> qbkp, View1<double> qskp, View1<double> qtkp,
                    double cblim, double qslim, double h, TableColumn<const double> ubk,
                    View1<const double> delbk)
{
  const double fb = limitbedload(f1k, qbkp, cblim, h, ubk, delbk);
  const double fs = sed_tran_pot_sus_lim(f1k, qskp, qslim, h, delbk);
  // Untouched loads answer nolimit, far above 1, and then qtkp stays as the caller passed it.
  if (fb < 1 || fs < 1) addup(qbkp, qskp, qtkp);
}

} // namespace

void sed_tran_pot_tot_lim_qhhlim(View1<const double> f1k, View1<double> qtkp, double ctlim, double q,
                                 double h, double hlim)
{
  const double factor = concentrationfactor(f1k, qtkp, ctlim, q, h, hlim);
  if (factor < 1) scale(qtkp, factor);
}

void sed_tran_pot_tot_lim_load_qhhlim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                      View1<double> qtkp, double ctlim, double q, double h, double hlim)
{
  // The factor comes from qtkp, which has to hold the sum of both loads on entry.
  const double factor = concentrationfactor(f1k, qtkp, ctlim, q, h, hlim);
  if (!(factor < 1)) return;
  scale(qbkp, factor);
  scale(qskp, factor);
  addup(qbkp, qskp, qtkp);
}

double sed_tran_pot_bed_lim(View1<const double> f1k, View1<double> qbkp, double cblim, double h,
                            View1<const double> ubk, View1<const double> delbk)
{
  return limitbedload(f1k, qbkp, cblim, h, ubk, delbk);
}

double sed_tran_pot_sus_lim(View1<const double> f1k, View1<double> qskp, double qslim, double h,
                            View1<const double> delbk)
{
  double load = 0;
  // Where the water is shallower than the bed layer, the load counts only in part: half at h =
  // 0.05 and delbk = 0.1.
  for (int k = 1; k <= f1k.size(); ++k) load += atmost(h / delbk(k), 1.0) * f1k(k) * qskp(k);
  return limitload(qskp, load, qslim);
}

void sed_tran_pot_tot_lim_load_lim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                   View1<double> qtkp, double cblim, double qslim, double h,
                                   View1<const double> ubk, View1<const double> delbk)
{
  limitbothloads(f1k, qbkp, qskp, qtkp, cblim, qslim, h, ubk, delbk);
}

void sed_tran_pot_tot_lim_load_lim(View1<const double> f1k, View1<double> qbkp, View1<double> qskp,
                                   View1<double> qtkp, double cblim, double qslim, double h, double ub,
                                   View1<const double> delbk)
{
  // Presents the single velocity as a column with an entry for each class. It points at this
  // call's own parameter, so it must not outlive the call.
  limitbothloads(f1k, qbkp, qskp, qtkp, cblim, qslim, h, {&ub, 0, f1k.size(), 0}, delbk);
}

} // namespace surface::sedimentlibrarymodule
