/*
 * Adapts formulas of the sediment library to callers in foot units. The metric ones get converted
 * arguments and their result is converted back; those in single precision get their lengths as
 * they are, narrowed to float. Nothing is kept between calls, so their order is free.
 */
#include "Sediment/src/Formulas/SedimentInterface.h"

#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"
#include "Sediment/src/Formulas/SedimentLibraryHillslope.h"
#include "Sediment/src/Formulas/SedimentLibraryKvt.h"
#include "Sediment/src/Formulas/SedimentLibraryToffaleti.h"

namespace surface::sedimentinterface {

using namespace sedimentlibrarymodule;

double sedfallvelgraintoffaleti(double d, double mu, double t, double s)
{
  // The flags choose the formula: the second is set here, the fourth in the Dietrich call, which
  // is otherwise the same.
  return sedimentlibrarykvt::sedlibfallvelocity(float(d), float(mu), float(t), float(s), false, true, false,
                                                false);
}

double sedfallvelocitydietrich(double d, double mu, double t, double s)
{
  return sedimentlibrarykvt::sedlibfallvelocity(float(d), float(mu), float(t), float(s), false, false, false,
                                                true);
}

double sedfallvelgrainfairus(double ss, double dus, double vnuus, double gravus)
{
  // With a water density of 1, the specific gravity ss can stand as the grain's density.
  const sedwater water{metresperfoot * gravus, 1, squaremetres * vnuus};
  return feetpermetre * sed_fallvel_grain_fair(water, {metresperfoot * dus, ss});
}

double sedrillwidthalhamdanus(double q2, double rsp, double s)
{
  return feetpermetre * sed_rill_width_alhamdan(squaremetres * q2, metresperfoot * rsp, s);
}

double sedrillwidthgilleyus(double q2, double rsp)
{
  return feetpermetre * sed_rill_width_gilley(squaremetres * q2, metresperfoot * rsp);
}

double sedtranpottotnearingus(double wstreampower)
{
  // One kg is 0.0685 slug and one metre 3.281 ft, so 0.0685 / 3.281 = 0.0209.
  constexpr double slugperfoot = 0.0208854341432976;                               // of one kg/m
  return slugperfoot * sed_tran_pot_tot_nearning(kilogramsperslug * wstreampower); // slug/s3 to W/m2
}

sedload sedtranpottottoffaleti(double diam, double d65, double u, double s, double r, double ws, double vk,
                               double tf, double ustar, double fbed, double fsus)
{
  // A local copy, so the caller's ustar stays as it was whatever the routine does with it.
  float shear = float(ustar);
  const auto load =
      sedimentlibrarykvt::sedlibtoffaleti(float(diam), float(d65), 1, float(u), 1, float(s), float(r),
                                          float(ws), float(vk), float(tf), shear, true);
  // The first term is widened so that the sum runs in double. The factors apply before splitload
  // adds up, so the total holds the scaled loads.
  const double suspended = double(load.g_ss_load_u) + load.g_ss_load_m + load.g_ss_load_l;
  return splitload(fbed * slugpershortton * load.g_ss_load_b, fsus * slugpershortton * suspended);
}

} // namespace surface::sedimentinterface
