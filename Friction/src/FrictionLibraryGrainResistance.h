// The part of the flow's resistance that the grains of the bed account for, without bedforms.
#pragma once

#include "Common/src/Numbers.h"

#include <cmath>

namespace surface::frictionlibrarymodule {

struct iteratedvalue {
  double value = 0;
  int passes = 0;
};

// Hydraulic radius of the grains in U / u*' = 3.28 + 5.75 log10(R' / d84) (Laursen, 1958; Copeland and
// Thomas, 1989). No passes where the first estimate lies below 0.01 and stays; 11 if ten didn't settle it.
iteratedvalue grainradius(double g, double u, double sf, double d84);
inline double fric_rough_grain_radius_laursen_copeland(double g, double h, double u, double sf, double d84)
{
  const iteratedvalue radius = grainradius(g, atleast(u, 1e-4), sf, d84);
  return radius.passes == 0 ? atmost(radius.value, h) : radius.value;
}

// Shear velocity of the grains, in ft and s, on a wall that is rough, smooth or in between (Einstein, 1950;
// Toffaleti, 1968). The search starts from the given value.
iteratedvalue grainshearvelocity(double g, double u, double slope, double visk, double d65, double start);
inline double fric_grain_shear_velocity_toffaletti_us(double g, double u, double slope, double visk,
                                                      double d65)
{
  return grainshearvelocity(g, u, slope, visk, d65, 0.199).value;
}

// Darcy-Weisbach friction factor of a bed of grains in its profile from smooth to rough (Schlichting, 1979).
inline double fric_factor_schlichting(double visk, double h, double ustar, double d90)
{
  const double reynolds = ustar * d90 / visk;
  double profile = 8.5;
  if (reynolds <= 5)
    profile = 2.5 * std::log(atleast(reynolds, 1.0)) + 5.5;
  else if (reynolds <= 70) {
    const double l = std::log10(reynolds);
    profile = 0.297918 + l * (24.8666 + l * (-22.9885 + l * (8.5199 - l * 1.10752)));
  }
  // Films thinner than half a grain count as that thick: the logarithm runs into a pole otherwise.
  return square(2.82843 / (profile - 3.75 + 2.5 * std::log(atleast(2 * h / d90, 1.0))));
}

} // namespace surface::frictionlibrarymodule
