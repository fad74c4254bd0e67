// Formulas of mud and debris flow, in SI units. cv is the volume fraction of the sediment and cvmax that of
// its densest packing; d_si is the grain diameter. No formula checks the range of its values.
#pragma once

#include <cmath>

namespace surface::debrisflow_mod {

// --- The mixture

inline double debrisparticledensity(double particle_unit_weight, double gravity)
{
  return particle_unit_weight / gravity;
}
inline double debrismixturedensity(double water_density, double particle_density, double cv)
{
  return water_density + (particle_density - water_density) * cv;
}
// Richardson and Zaki (1954)
inline double sedfallvelocityhinderedrichardson(double fall_vel, double k, double cv)
{
  return fall_vel * std::pow(1 - cv, k);
}

// Dynamic viscosity after Einstein (1906), O'Brien and Julien (1988), Maron and Pierce (1956), and Krieger
// and Dougherty (1959), whose eta is the intrinsic viscosity.
inline double debrismixdynvisceinstein(double water_dyn_visc, double cv)
{
  return water_dyn_visc * (2.5 * cv + 1);
}
inline double debrismixdynviscobrien(double water_dyn_visc, double beta, double cv)
{
  return water_dyn_visc * std::exp(beta * cv);
}
inline double debrismixdynviscmaron(double water_dyn_visc, double cv, double cvmax)
{
  const double room = 1 - cv / cvmax;
  return water_dyn_visc / (room * room);
}
inline double debrismixdynvisckrieger(double water_dyn_visc, double cv, double cvmax, double eta)
{
  return water_dyn_visc * std::pow(1 - cv / cvmax, -eta * cvmax);
}

// Yield stress from the concentration (O'Brien and Julien, 1988), or from the submerged weight of the grains.
inline double debrisyieldobrien(double a, double b, double cv) { return a * std::exp(b * cv); }
inline double debriscoulombyield(double cohesion, double mixture_density, double water_density,
                                 double gravity, double depth, double slope, double frict_coeff)
{
  return cohesion + frict_coeff * (mixture_density - water_density) * gravity * depth / std::hypot(1, slope);
}

// --- Stresses at the bed

// The shear rate there, by the profile of the velocity.
inline double debrisshearrateparabolic(double vel, double depth) { return 3 * vel / depth; }
inline double debrisshearratelinear(double vel, double depth) { return 2 * vel / depth; }

// The total includes the yield stress.
struct stresses {
  double viscous;
  double total;
};
struct quadraticstresses {
  double viscous;
  double bingham;
  double bagnold;
  double total;
};

inline double sedviscousstressbingham(double mixture_dyn_visc, double shear_rate)
{
  return mixture_dyn_visc * shear_rate;
}
inline stresses debrisbinghamstress(double yield_stress, double mixture_dyn_visc, double shear_rate)
{
  const double viscous = sedviscousstressbingham(mixture_dyn_visc, shear_rate);
  return {viscous, yield_stress + viscous};
}
// With the plug that rides on the sheared layer.
stresses debrisfullbinghamstress(double yield_stress, double mixture_dyn_visc, double shear_rate);
inline stresses debrisherschelstress(double yield_stress, double shear_rate, double consistency_factor,
                                     double power_index)
{
  const double viscous = consistency_factor * std::pow(shear_rate, power_index);
  return {viscous, yield_stress + viscous};
}
// Voellmy (1955); xi in m/s2.
inline stresses debrisvoellmystress(double yield_stress, double vel, double xi, double mixture_density,
                                    double gravity)
{
  const double viscous = mixture_density * gravity * vel * vel / xi;
  return {viscous, yield_stress + viscous};
}
// Collisions of grains (Bagnold, 1954), alone and with Bingham's stress (O'Brien and Julien, 1985).
double debrisbagnoldstress(double shear_rate, double particle_density, double particle_diameter, double cv,
                           double cvmax);
quadraticstresses debrisquadraticstress(double yield_stress, double mixture_dyn_visc, double shear_rate,
                                        double particle_density, double particle_diameter, double cv,
                                        double cvmax);
double debristurbulentstress(double shear_rate, double depth, double mixture_density);

inline double shearvelocity(double density, double stress) { return std::sqrt(stress / density); }
inline double debrisaddedfrictionslope(double gravity, double shear_stress, double mixture_density,
                                       double hyd_rad)
{
  return shear_stress / (mixture_density * gravity * hyd_rad);
}

// --- Which stress rules a flow

// Julien and Lan (1991): excess over viscous stress, turbulent over dispersive, and dispersive over viscous.
double debrisshearparam(double shear_rate, double mixture_dyn_visc, double shear_stress, double yield_stress);
double debristurbulentparam(double mixture_density, double mixing_length, double particle_density,
                            double d_si, double cv);
double debrisdispersiveparam(double shear_rate, double particle_density, double d_si, double mixture_dyn_visc,
                             double cv, double cvmax);
// Collisions over the friction between grains; not free of units.
double debrissavageparam(double shear_rate, double depth, double particle_density, double d_si,
                         double water_density, double gravity);
// The friction between grains over viscous stress; not free of units.
double debrisfrictionparam(double shear_rate, double particle_density, double water_density, double cv,
                           double gravity, double mixture_dyn_visc);

// The sum of the stresses that rule, and the friction slope that it adds.
struct mudfriction {
  double stress_non_newt;
  double s_md;
};
mudfriction sedfrictionsmd(double gravity, double shear_param, double turb_param, double dispersive_param,
                           double bingham_stress, double bagnold_stress, double turb_stress,
                           double mixture_density, double hyd_rad);

// --- Transport and velocity of hyperconcentrated flows

// Rickenmann (1991), kg/s; g_spec_g is the specific gravity of the grains.
double sedrickenmann(double gravity, double g_spec_g, double shear_vel, double width, double particle_density,
                     double d_si, double d90, double d30, double mixture_kin_visc, double vel, double depth);
// Yang, Molinas and Wu (1996), ppm by weight.
double sedhyperconcentratedyang(double fall_vel_hind, double shear_vel, double particle_density,
                                double mixture_density, double d_si, double mixture_kin_visc, double vel,
                                double slope);

// Mean velocity if collisions rule, by Manning and Strickler, if turbulence rules, and if viscosity does.
struct meanvelocities {
  double disp_vel;
  double mann_vel;
  double turb_vel;
  double bing_vel;
};
meanvelocities hyperconvelocity(double gravity, double depth, double d_si, double shear_vel,
                                double shear_stress, double yield_stress, double mixture_dyn_visc,
                                double mixture_density);
// Mean of the logarithmic profile over a roughness of 2.5 diameters.
double velocityprofile(double d_si, double shear_vel, double depth);

// --- Units: from lb/ft2, from a unit weight in lb/ft3 and from ft2/s; kg/s to short tons a day

inline double stressfromeng(double stress_eng) { return stress_eng * 47.88; }
inline double yieldfromeng(double yield_eng) { return stressfromeng(yield_eng); }
inline double densityfromeng(double unit_weight_eng, double gravity_si)
{
  return unit_weight_eng * 157.09 / gravity_si;
}
inline double kinematicviscosityfromeng(double h2o_kin_visc_eng) { return h2o_kin_visc_eng / 10.764262648; }
inline double tonsfromsi(double g_total, double gravity)
{
  return g_total * gravity * 0.0001124044714300903 * 86400;
}

} // namespace surface::debrisflow_mod
