// Measures of bed friction, each turned into the others. Where a formula names no units, it takes any
// consistent system.
//   n   Manning coefficient in U = R^(2/3) S^(1/2) / n. With lengths in ft that is the ordinary coefficient
//       times the cube root of 0.3048, in s/ft^(1/3).
//   Cd  drag coefficient of the depth-averaged velocity: the bed shear stress is rho Cd U^2
//   C   Chezy coefficient in U = C (R S)^(1/2)
//   ks  roughness height of an even bed of sand that resists as much (Nikuradse, 1933)
//   z0  roughness length of the logarithmic profile, ks / 30
#pragma once

#include "Common/src/Numbers.h"

#include <cmath>

namespace surface::frictionlibrarymodule {

inline constexpr double vonkarman = 0.4;

inline double sixthroot(double x) { return std::pow(x, 1.0 / 6); }

// The floor keeps dry cells away from the pole.
inline double fric_conv_man2drag(double g, double cman, double r)
{
  return g * cman * cman / std::cbrt(atleast(r, 0.1 * cman));
}
inline double fric_conv_drag2man(double g, double cd, double h, double hmax)
{
  return std::sqrt(cd * std::cbrt(atmost(h, hmax)) / g);
}
inline double fric_conv_man2chezy(double cman, double r) { return sixthroot(r) / cman; }
inline double fric_conv_chezy2man(double r, double ch) { return sixthroot(r) / ch; }
inline double fric_conv_radius2man(double rh, double u, double sf)
{
  return std::pow(rh, 2.0 / 3) * std::sqrt(sf) / atleast(u, 1e-5);
}

// Strickler's law as Ackers (1958) has it: U / u* = 8.25 (R / ks)^(1/6).
inline double fric_conv_man2height_ackers(double g, double cman)
{
  return std::pow(8.25 * std::sqrt(g) * cman, 6);
}
// With lengths in ft this one answers the ordinary coefficient.
inline double fric_conv_height2man_ackers(double g, double rks, bool siunits)
{
  return (siunits ? 1 : 1.486) * sixthroot(rks) / (8.25 * std::sqrt(g));
}

// The logarithmic profile, averaged over the depth: U / u* = (ln(h / z0) - 1) / 0.4.
inline double fric_conv_man2length_logvel(double g, double h, double cman)
{
  return h / std::exp(1 + vonkarman * sixthroot(h) / (cman * std::sqrt(g)));
}
inline double fric_conv_man2height_logvel(double g, double h, double cman)
{
  return 30 * fric_conv_man2length_logvel(g, h, cman);
}
inline double fric_conv_height2man_logvel(double g, double h, double rks)
{
  const double depth = atleast(h, rks);
  const double z0 = atleast(rks / 30, 1e-5);
  return vonkarman * sixthroot(depth) / (std::sqrt(g) * (std::log(depth / z0) - 1));
}
inline double fric_conv_drag2length(double cd, double h)
{
  return atleast(h / std::exp(1 + vonkarman / std::sqrt(cd)), 1e-6);
}
inline double fric_conv_length2drag_logvel(double z0, double h)
{
  return square(vonkarman / (std::log(h / atleast(atmost(z0, 0.5 * h), 1e-5)) - 1));
}
// Drag coefficient of the velocity at the height zc above the bed.
inline double fric_conv_length2dragz_logvel(double zc, double z0)
{
  return square(vonkarman / std::log(zc / atleast(z0, 1e-6)));
}

// Rough walls (Colebrook and White, 1937): C = chezy log10(12 R / ks). A bed is never rougher than half its
// hydraulic radius, and that never less than a film's.
struct roughwall {
  double chezy;
  double film;
};
inline constexpr roughwall roughwallmetres{18, 0.01};
inline constexpr roughwall roughwallfeet{32.6, 0.0328};

inline double roughwallmanning(const roughwall& wall, double rh, double rks)
{
  const double r = atleast(rh, wall.film);
  return sixthroot(r) / (wall.chezy * std::log10(12 * r / atmost(rks, 0.5 * r)));
}
inline double roughwallheight(const roughwall& wall, double rh, double cman)
{
  const double r = atleast(rh, wall.film);
  return atmost(12 * r / std::pow(10, sixthroot(r) / (wall.chezy * cman)), 0.5 * r);
}
inline double fric_conv_height2man_white_colebrook(double rh, double rks)
{
  return roughwallmanning(roughwallmetres, rh, rks);
}
inline double fric_conv_height2man_white_colebrook_us(double rh, double rks)
{
  return roughwallmanning(roughwallfeet, rh, rks);
}
inline double fric_conv_man2height_white_colebrook(double rh, double cman)
{
  return roughwallheight(roughwallmetres, rh, cman);
}
inline double fric_conv_man2height_white_colebrook_us(double rh, double cman)
{
  return roughwallheight(roughwallfeet, rh, cman);
}
// Manning's n from the roughness length, in m. At half the depth ks is h / 2, and 0.4 h / z0 is 24.
inline double fric_conv_length2man(double z0, double h)
{
  return sixthroot(h) / (roughwallmetres.chezy * std::log10(atleast(0.4 * h / atleast(z0, 1e-5), 24.0)));
}

// Apparent roughness length, as a share of the depth, of a current whose drag coefficient cb holds at the
// speed uwc and not at its own speed umag.
inline double fric_normapprough(double uwc, double umag, double cb)
{
  const double drag = atleast(uwc / atleast(umag, 1e-6) * cb, 1e-5);
  return atmost(std::exp(-1 - vonkarman / std::sqrt(drag)), 0.01);
}
// Exponent of the power profile that comes closest.
inline double fric_conv_nlength2pow(double zap) { return -2 * std::log10(zap); }

} // namespace surface::frictionlibrarymodule
