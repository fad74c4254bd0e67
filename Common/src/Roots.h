// Roots that passes over a whole mesh take by the million.
#pragma once

#include <bit>
#include <cstdint>

namespace surface {

// 1 over the cube root of a positive number, to its last digits but one. The exponent gives a guess y, and
// the series of (1 - e)^(-1/3) makes up for its error e = 1 - x y^3, twice.
inline double inversecuberoot(double x)
{
  double y = std::bit_cast<double>(0x553ef0ff289dd796 - std::bit_cast<std::uint64_t>(x) / 3);
  double e = 1 - x * y * (y * y);
  y += y * (e * (1.0 / 3 + e * (2.0 / 9 + e * (14.0 / 81 + e * (35.0 / 243)))));
  e = 1 - x * y * (y * y);
  return y + y * (e * (1.0 / 3 + e * (2.0 / 9)));
}

} // namespace surface
