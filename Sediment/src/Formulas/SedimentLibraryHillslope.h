// Erosion by rain, and flow in rills. In m, s and kg unless a line says otherwise.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

// Erosion between rills by rain of the intensity r and the runoff v, both as velocities (Wei et al., 2009).
// The form _us takes them in ft/s and answers slug/(ft2 s), with the same kss.
double sed_eros_rate_interrill_wei(double kss, double r, double v);
double sed_eros_rate_interrill_wei_us(double kss, double r, double v);

// Erosion between rills by the impact of drops (Foster, 1982): r is a velocity, h the water's depth, cg the
// cover of the ground, cc that of the canopy, from whose height zc drops of the diameter dd drip at the rate
// dv. The form _us takes ft and ft/s and answers slug/(ft2 s), with the same ki.
double sed_eros_rate_interrill_foster(double ki, double cg, double cc, double h, double r, double zc,
                                      double dd, double dv);
double sed_eros_rate_interrill_foster_us(double ki, double cg, double cc, double h, double r, double zc,
                                         double dd, double dv);

// By the rainfall's intensity in mm/h.
inline double sed_rain_drop_diameter_laws_parsons(double r) { return 0.00124 * std::pow(r, 0.182); } // 1943
double sed_rain_drop_momentum_foster(double r);
// Velocity of a drop that has fallen from the height zc (Epema and Riezebos, 1983).
double sed_water_drop_fallvel_epema_riezebos(double zc);
// covdrain is the part of the canopy that drips.
double sed_leaf_drip_momentum_foster(double rhow, double vd, double diam, double covdrain, double drain);

// Probability that overland flow gathers in rills, by slope, bare soil, depth and discharge per unit width
// (Al-Hamdan et al., 2013).
double sed_prob_overland_conc_flow(double slope, double bare, double h, double q);

// Rills with the spacing rsp and the width w; q2 is the discharge of the sheet flow per unit width.
inline double sed_rill_flow(double q2, double rsp, double w) { return q2 * rsp / atleast(w, 0.000001); }
double sed_rill_width_alhamdan(double q2, double rsp, double s); // Al-Hamdan et al., 2012
double sed_rill_width_gilley(double q2, double rsp);             // Gilley et al., 1990
// Of a rectangular rill with the discharge q, by Chezy's coefficient or Manning's n; up to 6 % off.
double sed_rill_flow_depth_chezy(double ch, double q, double sf, double w);
double sed_rill_flow_depth_manning(double cman, double q, double sf, double w);
double sed_rill_hydraulic_radius_chezy(double ch, double q, double sf, double w);
double sed_rill_hydraulic_radius_manning(double cman, double q, double sf, double w);
// Grain part of the shear stress, by Manning's n of the grains and of the whole.
double sed_rill_shear_stress(double shearflow, double cmansed, double cmantot);

// Load in a rill, kg/(m s), by the stream power in W/m2 (Nearing et al., 1997).
double sed_tran_pot_tot_nearning(double wstreampower);

} // namespace surface::sedimentlibrarymodule
