// Sizes of dunes and ripples on a sand bed. taubp is the shear stress on the grains, taucr the critical one.
// Where a formula names no units, it takes any consistent system.
#pragma once

#include "Common/src/Numbers.h"
#include "Common/src/WaterAndGrain.h"

#include <cmath>

namespace surface {

struct bedformsize {
  double hgt = 0;
  double len = 0;
};

namespace bedformlibrarymodule {

// Karim (1999); r is the grain's diameter over the depth.
enum class bedregime { upper, transition, dunes, ripples };
inline bedregime findregime(double froude, double r, double grainreynolds)
{
  if (froude > 4.785 * std::pow(r, 0.27)) return bedregime::upper;
  if (froude >= 2.716 * std::pow(r, 0.25)) return bedregime::transition;
  return froude * grainreynolds < 80 ? bedregime::ripples : bedregime::dunes;
}

// Which bedforms the flow makes: one of the two is 1, or neither on a bed at rest.
struct bedformfactors {
  double ripple = 0;
  double dune = 0;
};
inline bedformfactors bedform_regime(const sedwater& water, double u, double h, double ustar, double d50)
{
  if (ustar < 1e-10 || d50 > 0.5 * h) return {};
  const bedregime regime = findregime(u / std::sqrt(water.g * h), d50 / h, ustar * d50 / water.vk);
  return regime == bedregime::ripples ? bedformfactors{1, 0} : bedformfactors{0, 1};
}

// What mud and gravel in the bed leave of the bedforms' height.
inline double reductionfactor(double fraction, double most)
{
  return 1 - square(atmost(fraction, most) / most);
}
inline double bedform_mud_factor(double fracmud) { return reductionfactor(fracmud, 0.15); }
inline double bedform_gravel_factor(double fracgravel) { return reductionfactor(fracgravel, 0.2); }

// Dunes in equilibrium with the flow.

// Karim (1995), by the shear velocity on the grains and their fall velocity.
inline bedformsize bedform_dune_equil_karim(double h, double ws, double ustarp)
{
  const double r = ustarp / ws;
  const bool isflat = r < 0.15 || r > 3.64;
  const double steepness = -0.04 + r * (0.294 + r * (0.00316 + r * (-0.0319 + r * 0.00272)));
  return {isflat ? 0 : h * steepness, 7.3 * h};
}

inline bedformsize bedform_dune_equil_vanrijn(double h, double d50, double taubp, double taucr50) // 1984
{
  const double excess = atleast(taubp / taucr50 - 1, 1e-20);
  const double hgt = 0.11 * h * std::pow(d50 / h, 0.3) * (1 - std::exp(-0.5 * excess)) * (25 - excess);
  return {atleast(hgt, 0.0), 7.3 * h};
}

inline bool isdunebuilding(double taubp, double taucr) { return taubp > taucr && taubp < 17.6 * taucr; }
inline bedformsize bedform_dune_equil_yalin(double h, double taubp, double taucr) // 1964
{
  return {isdunebuilding(taubp, taucr) ? 0.1666666667 * h * (1 - taucr / taubp) : 0, 6.2831853 * h};
}
// Allen (1968), and Allen (1978) by the grain Shields number; lengths in m.
inline bedformsize bedform_dune_equil_allen(double h, double taubp, double taucr, double d50)
{
  const double len = 1.16 * std::pow(h, 1.55);
  return {isdunebuilding(taubp, taucr) ? 0.086 * std::pow(h, 1.19) : 0, len < 0.6 ? 1000 * d50 : len};
}
inline bedformsize bedform_dune_equil_allen78(double h, double theta, double d50)
{
  const double t = theta / 3;
  const double len = 1.16 * std::pow(h, 1.55);
  return {h * (0.08 + t * (2.24 + t * (-18.13 + t * (70.9 - t * 88.33f)))), len <= 0.6 ? 1000 * d50 : len};
}

// Karim (1999), by the slope sf: ripples or dunes, whichever the regime makes.
struct bedforms {
  bedformsize ripple;
  bedformsize dune;
};
inline bedforms bedform_dune_equil_karim99(const sedwater& water, const sedgrain& grain, double u, double h,
                                           double sf, double ws)
{
  if (grain.d < 1e-6 * h || h < grain.d) return {};
  const double r = grain.d / h;
  const double ustar = std::sqrt(water.g * h * sf);
  const double froude = u / std::sqrt(water.g * h);
  // The form takes what the grains leave of the slope; that is nothing in water at rest.
  const double slope = sf - 0.0168 * std::pow(r, 0.33) * froude * froude;
  const auto form = [&](double length, double drag) -> bedformsize {
    if (!(slope > 0 && froude > 0)) return {0, length * h};
    return {h * std::pow(slope * std::pow(length, 1.2) / (drag * froude * froude), 0.73), length * h};
  };
  switch (findregime(froude, r, ustar * grain.d / water.vk)) {
  case bedregime::upper: return {{}, form(6.2832f * froude * froude, 0.085)};
  case bedregime::transition: {
    const double w = std::sqrt(water.g * excessgravity(water, grain) * grain.d);
    const double transport = 0.00139 * std::pow(u / w, 2.97) * std::pow(ustar / ws, 1.47);
    return {{}, form(7.37 * std::pow(transport, 0.295), 0.47)};
  }
  case bedregime::dunes: return {{}, form(6.25, 0.47)};
  case bedregime::ripples: return {form(1000 * r, 0.47), {}};
  }
  return {};
}

// Ripples under a current, as large as they grow.

// Baas (1993), in mm.
inline bedformsize baasripple(double d50)
{
  const double size = std::log10(d50);
  return {3.4 * size + 18, 75.4 * size + 197};
}
inline bedformsize bedform_ripple_max_baas(double d50) // in m
{
  const bedformsize ripple = baasripple(1000 * d50);
  return {0.001 * ripple.hgt, 0.001 * ripple.len};
}
inline bedformsize bedform_ripple_max_baas_us(double d50) // in ft
{
  const bedformsize ripple = baasripple(millimetresperfoot * d50);
  return {ripple.hgt / millimetresperfoot, ripple.len / millimetresperfoot};
}
// Raudkivi (1997), in m and in ft.
inline bedformsize bedform_ripple_max_raudkivi(double d50)
{
  const double len = 2.7489 * std::pow(d50, 0.35);
  return {0.0129 * len * std::pow(d50, -0.253), len};
}
inline bedformsize bedform_ripple_max_raudkivi_us(double d50)
{
  const double millimetres = millimetresperfoot * d50;
  const double len = feetpermetre * 0.245 * std::pow(millimetres, 0.35);
  return {0.074 * len * std::pow(millimetres, -0.253), len};
}
inline bedformsize bedform_ripple_max_soulsby(double d50) // 1997
{
  return {0.142857 * 1000 * d50, 1000 * d50};
}
inline bedformsize bedform_ripple_max_yalin(double diam) // 1985; in m
{
  const double len = diam > 0.0007 ? atleast(2.31 - 2300 * diam, 0.0) : 1000 * diam;
  return {0.142857 * len, len};
}
inline bedformsize bedform_ripple_max_soulsby_whitehouse(double d50, double dstar50) // 2005
{
  const bool isrippled = dstar50 >= 1.2 && dstar50 <= 14;
  return {isrippled ? 202 * d50 * std::pow(dstar50, -0.554) : 0,
          d50 * (500 + 1881 * std::pow(dstar50, -1.5))};
}

// Megaripples under a current of the speed uc and waves of the orbital velocity uw, in m and s. Fast currents
// and waves wash them out.
inline bedformsize bedform_megaripple(double h, double uc, double uw)
{
  const double hgt =
      0.3 * std::pow(h, 0.6) * (0.7 - std::exp(-4 * uc)) * (0.6 - uc) * std::pow(0.5 - uw, 0.1);
  return {atleast(hgt, 0.0), atleast(atmost(h, 5.0), 0.3)};
}

} // namespace bedformlibrarymodule
} // namespace surface
