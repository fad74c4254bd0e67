// Friction slope and stream power. Manning's n carries no unit factor: it is the n of U = R^(2/3) S^(1/2) / n
// in the units of the other arguments.
#pragma once

#include "Common/src/Numbers.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

inline double frictionslope(double n, double u, double rh)
{
  return n * u * (n * u) / std::pow(atleast(rh, 1e-10), 1.3333333333333);
}

// Per unit area of the bed; yw is the specific weight of water, q the discharge per unit width.
inline double streampower1(double yw, double s, double h, double u) { return yw * s * h * u; }
inline double streampower2(double yw, double s, double q) { return yw * s * q; }
inline double streampower3(double g, double rhow, double n, double u, double q, double r)
{
  return g * rhow * frictionslope(n, u, r) * q;
}

} // namespace surface::sedimentlibrarymodule
