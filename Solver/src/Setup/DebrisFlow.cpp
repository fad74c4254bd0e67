/*
 * Works out the stresses of a mud or debris flow at the bed, the ratios that tell which of them
 * rules, and the load and velocity of a flow heavy with sediment. The functions keep no state, so
 * the caller carries results from one to the next: a shear rate gives stresses, these give the
 * shear, turbulent and dispersive parameters, and sedfrictionsmd takes both to add up the stresses
 * that count. One helper holds the term for colliding grains, so that the Bagnold stress and two
 * of the parameters agree.
 */
#include "Solver/src/Setup/DebrisFlow.h"

#include "Common/src/Numbers.h"

namespace surface::debrisflow_mod {

namespace {

constexpr double impactcoefficient = 0.01;           // Bagnold's
constexpr double grainfriction = 0.5317094316614788; // tangent of 28 degrees

// Bagnold's stress at a shear rate of 1. His linear concentration is a grain's diameter over its gap.
double collisions(double particle_density, double diameter, double cv, double cvmax)
{
  // At cv = cvmax / 8 the cube root is 2 and the gap equals a diameter, so the result is 0.01 x
  // density x diameter squared. A cv of 0 gives 0, and cv must stay below cvmax, where the divisor
  // is 0.
  return impactcoefficient * particle_density * square(diameter / (std::cbrt(cvmax / cv) - 1));
}

} // namespace

// The greatest root of 2 t^3 - (3 yield + 2 viscosity x rate) t^2 + yield^3; a is the mean of its roots.
stresses debrisfullbinghamstress(double yield_stress, double mixture_dyn_visc, double shear_rate)
{
  const double a = yield_stress / 2 + mixture_dyn_visc * shear_rate / 3;
  if (a == 0) return {0, 0};
  const double ratio = yield_stress / a;
  // With t = a (1 + 2 cos(angle / 3)) the cubic becomes cos(angle) = 1 - ratio^3 / 4. At rest the
  // ratio is 2 and the cosine -1, which gives the yield stress itself; rounding could go just
  // below -1, where acos has no value, hence the limit. Without yield stress the angle is 0 and
  // the total 3a, the viscous stress.
  const double angle = std::acos(atleast(1 - ratio * ratio * ratio / 4, -1.0));
  const double total = a * (1 + 2 * std::cos(angle / 3));
  return {total - yield_stress, total};
}

double debrisbagnoldstress(double shear_rate, double particle_density, double particle_diameter, double cv,
                           double cvmax)
{
  return collisions(particle_density, particle_diameter, cv, cvmax) * square(shear_rate);
}

quadraticstresses debrisquadraticstress(double yield_stress, double mixture_dyn_visc, double shear_rate,
                                        double particle_density, double particle_diameter, double cv,
                                        double cvmax)
{
  const auto [viscous, bingham] = debrisbinghamstress(yield_stress, mixture_dyn_visc, shear_rate);
  const double bagnold = debrisbagnoldstress(shear_rate, particle_density, particle_diameter, cv, cvmax);
  // The Bingham stress already holds the viscous part, so the total doesn't add that again.
  return {viscous, bingham, bagnold, bingham + bagnold};
}

double debristurbulentstress(double shear_rate, double depth, double mixture_density)
{
  constexpr double karman = 0.41;
  return mixture_density * square(karman * depth * shear_rate);
}

double debrisshearparam(double shear_rate, double mixture_dyn_visc, double shear_stress, double yield_stress)
{
  // For the total of debrisquadraticstress this is 1 + the dispersive parameter of the same
  // grains; a Bingham total alone gives 1. Neither shear rate nor viscosity may be 0.
  return (shear_stress - yield_stress) / (mixture_dyn_visc * shear_rate);
}

double debristurbulentparam(double mixture_density, double mixing_length, double particle_density,
                            double d_si, double cv)
{
  constexpr double densestpacking = 0.84;
  return mixture_density * square(mixing_length) / collisions(particle_density, d_si, cv, densestpacking);
}

double debrisdispersiveparam(double shear_rate, double particle_density, double d_si, double mixture_dyn_visc,
                             double cv, double cvmax)
{
  return collisions(particle_density, d_si, cv, cvmax) * shear_rate / mixture_dyn_visc;
}

double debrissavageparam(double shear_rate, double depth, double particle_density, double d_si,
                         double water_density, double gravity)
{
  return particle_density * square(shear_rate) * d_si /
         ((particle_density - water_density) * gravity * depth * grainfriction);
}

double debrisfrictionparam(double shear_rate, double particle_density, double water_density, double cv,
                           double gravity, double mixture_dyn_visc)
{
  return cv * (particle_density - water_density) * gravity * grainfriction /
         ((1 - cv) * shear_rate * mixture_dyn_visc);
}

mudfriction sedfrictionsmd(double gravity, double shear_param, double turb_param, double dispersive_param,
                           double bingham_stress, double bagnold_stress, double turb_stress,
                           double mixture_density, double hyd_rad)
{
  mudfriction sum{0, 0};
  const auto add = [&](double stress) {
    sum.stress_non_newt += stress;
    sum.s_md += debrisaddedfrictionslope(gravity, stress, mixture_density, hyd_rad);
  };
  // A shear parameter of 3 adds the Bingham stress alone; 8 with a turbulent parameter of 2 and a
  // dispersive one of 5 adds the turbulent and the Bagnold stress; 1 or less adds nothing.
  if (shear_param > 1 && shear_param < 5) add(bingham_stress);
  if (shear_param > 5 && turb_param > 1) add(turb_stress);
  if (shear_param > 5 && dispersive_param > 4) add(bagnold_stress);
  return sum;
}

double sedrickenmann(double gravity, double g_spec_g, double shear_vel, double width, double particle_density,
                     double d_si, double d90, double d30, double mixture_kin_visc, double vel, double depth)
{
  const double submerged = gravity * (g_spec_g - 1);
  const double shields = square(shear_vel) / (submerged * d_si);
  const double dstar = d_si * std::cbrt(submerged / square(mixture_kin_visc));
  const double critical = 0.24 / dstar + 0.055 * (1 - std::exp(-0.02 * dstar));
  // Below the threshold of motion the excess would be negative, and so would the load.
  if (shields <= critical) return 0;
  const double froude = vel / std::sqrt(gravity * depth);
  const double intensity = 3.1 / std::sqrt(g_spec_g - 1) * std::pow(d90 / d30, 0.2) * square(shields) *
                           std::sqrt(shields) * (shields - critical) * froude;
  return intensity * std::sqrt(submerged * d_si * d_si * d_si) * particle_density * width;
}

double sedhyperconcentratedyang(double fall_vel_hind, double shear_vel, double particle_density,
                                double mixture_density, double d_si, double mixture_kin_visc, double vel,
                                double slope)
{
  const double reynolds = std::log10(fall_vel_hind * d_si / mixture_kin_visc);
  const double mobility = std::log10(shear_vel / fall_vel_hind);
  const double power =
      std::log10(mixture_density / (particle_density - mixture_density) * vel * slope / fall_vel_hind);
  // With reynolds 2, mobility 1 and power -1 the exponent is 4.562 - 0.58 = 3.982, or about 9600
  // ppm.
  return std::pow(10, 5.165 - 0.153 * reynolds - 0.297 * mobility +
                          (1.78 - 0.36 * reynolds - 0.48 * mobility) * power);
}

meanvelocities hyperconvelocity(double, double depth, double d_si, double shear_vel, double shear_stress,
                                double yield_stress, double mixture_dyn_visc, double)
{
  const double submergence = depth / d_si;
  // At a depth of 64 diameters the first three are 25.6, 10 and about 10.4 times the shear
  // velocity. The last undoes the linear profile: a Bingham stress at the rate of
  // debrisshearratelinear gives back the velocity.
  return {.disp_vel = 0.4 * submergence * shear_vel,
          .mann_vel = 5 * std::pow(submergence, 1.0 / 6) * shear_vel,
          .turb_vel = 5.75 * std::log10(submergence) * shear_vel,
          .bing_vel = depth * (shear_stress - yield_stress) / (2 * mixture_dyn_visc)};
}

double velocityprofile(double d_si, double shear_vel, double depth)
{
  return shear_vel * 5.75 * std::log10(12.2 * depth / (2.5 * d_si));
}

} // namespace surface::debrisflow_mod
