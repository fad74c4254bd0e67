// Roughness heights ks of grains, moving grains and bedforms, in the unit of the lengths given.
#pragma once

#include "Common/src/Numbers.h"
#include "Common/src/WaterAndGrain.h"

#include <cmath>
#include <numbers>

namespace surface::frictionlibrarymodule {

// Grains, by a diameter that so many per cent are finer than.
inline double fric_rough_grain_height(double facper, double dper) { return facper * dper; }
inline double fric_rough_grain_height_kamphius(double d90) { return 2 * d90; }    // Kamphuis (1974)
inline double fric_rough_grain_height_limerinos(double d84) { return 2.8 * d84; } // 1970
inline double fric_rough_grain_height_vanrijn(double d90) { return 3 * d90; }     // 1984
inline double fric_rough_grain_height_wilcock(double d65) { return 2 * d65; }     // 2009

// Ripples and dunes by their height and length. Ripples count as no shorter than they are high.
inline double ripplesteepness(double riphgt, double riplen)
{
  return riphgt / atleast(riplen, atleast(riphgt, 1e-4));
}
inline double fric_rough_ripple_height_soulsby(double riphgt, double riplen) // 1997
{
  return 8.01 * riphgt * ripplesteepness(riphgt, riplen);
}
inline double fric_rough_ripple_height_vanrijn(double riphgt, double riplen) // 1993
{
  return 10 * riphgt * ripplesteepness(riphgt, riplen);
}
inline double fric_rough_dune_height_vanrijn(double dhgt, double dlen) // 1984
{
  return 1.1 * dhgt * (1 - std::exp(-25 * dhgt / dlen));
}

// Ripples and dunes by the speed uc and the depth alone, in m, s and kg (van Rijn, 2007). The grain is the
// median one.
inline constexpr double siltdiameter = 3.2e-5;
inline constexpr double sanddiameter = 6.2e-5;
inline double mobility(const sedwater& water, const sedgrain& grain, double uc)
{
  return uc * uc / (excessgravity(water, grain) * water.g * grain.d);
}
inline double fric_rough_ripple_height_vanrijn2007(const sedwater& water, const sedgrain& grain, double h,
                                                   double uc, double d90)
{
  double height = 20 * siltdiameter;
  if (grain.d >= siltdiameter) {
    const double coarse = atmost(std::pow(0.0005 / grain.d, 1.5), 1.0);
    height = coarse * grain.d * (85 - 65 * std::tanh(0.015 * (mobility(water, grain, uc) - 150)));
  }
  return atleast(atmost(height, 0.02 * h), d90);
}
inline double fric_rough_dune_height_vanrijn2007(const sedwater& water, const sedgrain& grain, double h,
                                                 double uc)
{
  if (!(grain.d > siltdiameter)) return 0;
  const double psi = mobility(water, grain, uc);
  const double fine = atmost(grain.d / (1.5 * sanddiameter), 1.0);
  return atleast(8e-5 * fine * h * (1 - std::exp(-0.02 * psi)) * (600 - psi), 0.0);
}

// The layer of moving grains over a bed in sheet flow. thetap is the grain Shields number, thetacr the
// critical one, below which there is no such layer.
inline double fric_rough_trans_height_nielsen(double d50, double thetap, double thetacr) // 1992
{
  return thetap > thetacr ? 170 * std::sqrt(thetap - thetacr) * d50 : 0;
}
inline double fric_rough_trans_height_wilson(double d50, double thetap, double thetacr) // 1989
{
  return thetap > thetacr ? 5 * thetap * d50 : 0;
}
// Wiberg and Rubin (1989), in m and in ft.
inline double fric_rough_trans_height_wiberg(double d50, double thetap, double thetacr)
{
  if (!(thetap > thetacr)) return 0;
  const double l = std::log(100 * d50);
  const double a = 0.0709 + l * (0.022 + l * 0.0204);
  return 1.1424 * d50 * thetap / (thetacr + a * thetap);
}
inline double fric_rough_trans_height_wiberg_us(double d50, double thetap, double thetacr)
{
  return feetpermetre * fric_rough_trans_height_wiberg(metresperfoot * d50, thetap, thetacr);
}

// Wilson's layer where its own roughness sets the shear stress, by fitted curves: under a current of the
// speed uc over the depth dep, and under waves of the orbital velocity uw and the period t (Swart, 1974).
inline double fric_rough_trans_height_wilson_log(const sedwater& water, double rhos, double uc, double dep)
{
  if (!(uc > 0.001 && dep >= 0.001)) return 0;
  const double x = std::log(uc * uc / ((rhos / water.rho - 1) * water.g * dep));
  double y = -3.907731 + x * (1.461098 + x * (0.086438 + x * 0.028461));
  if (x < -4)
    y = -4.167248 + x * (1.269405 + x * 0.0083);
  else if (x < -1)
    y = -3.95803 + x * (1.376399 + x * 0.022333);
  return std::exp(y) * dep;
}
inline double fric_rough_trans_height_wilson_swart(const sedwater& water, double rhos, double uw, double t)
{
  if (!(uw > 0 && t > 0)) return 0;
  const double x = std::log(uw / ((rhos / water.rho - 1) * water.g * t));
  double y = 51.59618 + x * (56.02861 + x * (19.85308 + x * 2.43875));
  if (x < -5)
    y = 0.58184 + x * (1.62956 + x * 0.03004);
  else if (x < -3)
    y = 3.23319 + x * (2.70983 + x * 0.1411);
  const double amplitude = uw * t / (2 * std::numbers::pi);
  return std::exp(y) * amplitude;
}

} // namespace surface::frictionlibrarymodule
