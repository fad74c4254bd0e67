/*
 * Computes soil loss between rills from rain and runoff, and the width, depth, shear and load of
 * flow in rills. The drop impact rate blends the momentum of free rain with that of drips from the
 * canopy, whose speed comes from a table of fall heights. Rill depths solve an implicit flow
 * formula by repeated passes, and the hydraulic radii build on them. The functions share no state.
 */
#include "Sediment/src/Formulas/SedimentLibraryHillslope.h"

#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"

#include <numbers>

namespace surface::sedimentlibrarymodule {

namespace {

constexpr double slugpersquarefoot = 0.00636588035; // of one kg/m2

// Follows the depth that the last one leads to, until it changes by less than a tenth.
template <class Next>
double rilldepth(double q, Next next)
{
  // Only a first guess by discharge; the passes below correct it for slope, roughness and width.
  double y = 0.2 * std::pow(q, 0.36);
  for (int pass = 1; pass <= 10; ++pass) {
    const double last = y;
    y = next(last);
    if (std::abs(last / y - 1) < 0.1) break;
  }
  return y;
}

double hydraulicradius(double y, double w) { return y * w / (w + 2 * y); }

} // namespace

double sed_eros_rate_interrill_wei(double kss, double r, double v)
{
  return kss * std::pow(r, 1.052) * std::pow(atleast(v, 0.0), 0.592);
}

double sed_eros_rate_interrill_wei_us(double kss, double r, double v)
{
  // The factor is slugpersquarefoot times 0.3048 to the power 1.052 + 0.592, so r and v go in as
  // ft/s without being converted first. It has to change with those exponents.
  return 0.0009027740535659317 * sed_eros_rate_interrill_wei(kss, r, v);
}

double sed_eros_rate_interrill_foster(double ki, double cg, double cc, double h, double r, double zc,
                                      double dd, double dv)
{
  // From m/s to mm/h, which the rain formulas expect: 0.00001 m/s is 36 mm/h.
  const double intensity = 3600000 * r;
  double momentum = sed_rain_drop_momentum_foster(intensity);
  if (cc > 1e-10 && zc > 1e-10) {
    const double drip =
        sed_leaf_drip_momentum_foster(1000, sed_water_drop_fallvel_epema_riezebos(zc), dd, 0.5, dv);
    momentum = (1 - cc) * momentum + cc * drip;
  }
  const double drop = sed_rain_drop_diameter_laws_parsons(intensity);
  // The exponent is 0 at h = drop, so damping sets in without a jump; at twice the drop's diameter
  // it is exp(-1), about 0.37.
  const double damping = h > drop ? std::exp(1 - h / drop) : 1; // by water deeper than a drop
  return ki * damping * (1 - cg) * momentum;
}

double sed_eros_rate_interrill_foster_us(double ki, double cg, double cc, double h, double r, double zc,
                                         double dd, double dv)
{
  return slugpersquarefoot * sed_eros_rate_interrill_foster(ki, cg, cc, metresperfoot * h, metresperfoot * r,
                                                            metresperfoot * zc, metresperfoot * dd,
                                                            metresperfoot * dv);
}

double sed_rain_drop_momentum_foster(double r)
{
  if (r < 10) return 2.69e-8 * std::pow(r, 1.6896);
  if (r < 50) return 3.75e-8 * std::pow(r, 1.5545);
  if (r < 100) return 6.12e-8 * std::pow(r, 1.4242);
  return 1.175e-7 * std::pow(r, 1.2821);
}

double sed_water_drop_fallvel_epema_riezebos(double zc)
{
  static constexpr double height[] = {0, 0.5, 1, 1.5, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};
  static constexpr double fallvelocity[] = {0,    2.96, 4.12, 5.12, 5.82, 6.84, 7.54, 8.05, 8.36, 8.54,
                                            8.66, 8.75, 8.82, 8.87, 8.91, 8.96, 9.02, 9.07, 9.13};
  // Heights beyond 16 keep 9.13. A height of 2.5 lies midway between 5.82 and 6.84 and gives 6.33.
  return sed_interpolate_1d_irregular_linear(column(height), column(fallvelocity), zc);
}

double sed_leaf_drip_momentum_foster(double rhow, double vd, double diam, double covdrain, double drain)
{
  // A drop has the squared momentum (rhow vd volume)^2, and drain / volume drops fall per area and
  // time, so one volume cancels out.
  const double volume = std::numbers::pi / 6 * diam * diam * diam;
  return vd * rhow * (vd * rhow) * volume * covdrain * drain;
}

double sed_prob_overland_conc_flow(double slope, double bare, double h, double q)
{
  return h > 1e-4 ? 1 / (1 + std::exp(-(8.335 * slope - 6.397 + 3.252 * bare + 3440 * q))) : 0;
}

double sed_rill_width_alhamdan(double q2, double rsp, double s)
{
  // q2 * rsp is the discharge gathered over one spacing. The floor on s keeps level ground from
  // dividing by zero.
  const double width = 2.46 * std::pow(q2 * rsp, 0.39) / std::pow(atleast(s, 0.000001), 0.4);
  return clamped(width, 0.03, rsp);
}

double sed_rill_width_gilley(double q2, double rsp)
{
  return clamped(1.13 * std::pow(q2 * rsp, 0.303), 0.03, rsp);
}

double sed_rill_flow_depth_chezy(double ch, double q, double sf, double w)
{
  if (!(q > 0)) return 0;
  const double slope = std::sqrt(atleast(sf, 0.000001));
  // From q = ch * area * sqrt(radius * sf), solved for y with the wetted perimeter w + 2 y left on
  // the right side.
  const double wide = std::pow(q / (ch * slope), 0.66666666667) / atleast(w, 0.03);
  return rilldepth(q, [&](double y) { return wide * std::pow(w + 2 * y, 0.333333333); });
}

double sed_rill_flow_depth_manning(double cman, double q, double sf, double w)
{
  if (!(q > 0)) return 0;
  const double slope = std::sqrt(atleast(sf, 0.000001));
  const double wide = q * cman / (atleast(w, 0.03) * slope);
  // The plain formula falls as y grows and would swing around the solution. Averaging with the
  // last depth damps this: in a wide rill an error shrinks to about a sixth per pass, not to two
  // thirds with the opposite sign.
  return rilldepth(
      q, [&](double y) { return 0.5 * (wide * std::pow((w + 2 * y) / (w * y), 0.6666666667) + y); });
}

double sed_rill_hydraulic_radius_chezy(double ch, double q, double sf, double w)
{
  return hydraulicradius(sed_rill_flow_depth_chezy(ch, q, sf, w), w);
}

double sed_rill_hydraulic_radius_manning(double cman, double q, double sf, double w)
{
  return hydraulicradius(sed_rill_flow_depth_manning(cman, q, sf, w), w);
}

double sed_rill_shear_stress(double shearflow, double cmansed, double cmantot)
{
  return shearflow * (cmansed / cmantot) * (cmansed / cmantot);
}

double sed_tran_pot_tot_nearning(double wstreampower)
{
  const double e = std::exp(0.845 + 0.412 * std::log10(1000 * wstreampower));
  // The logistic term bounds the exponent between -34.47 and 4.14; 0.1 turns g/(cm s) into kg/(m
  // s). A stream power of 1 W/m2 gives about 0.07.
  return 0.1 * std::pow(10, 38.61 * e / (1 + e) - 34.47);
}

} // namespace surface::sedimentlibrarymodule
