// Numbers that the whole system agrees on.
#pragma once

#include <limits>

namespace surface {

inline constexpr double largestnumber = std::numeric_limits<double>::max();
// A value that nobody has given yet.
inline constexpr double unsetnumber = -largestnumber;

// A parallel loop over fewer items costs more than it saves.
inline constexpr int serialitems = 1000;

constexpr double square(double x) { return x * x; }

// The greater, or smaller, of a value and its bound; a NaN takes the bound.
template <class T>
constexpr T atleast(T value, T bound)
{
  return value > bound ? value : bound;
}
template <class T>
constexpr T atmost(T value, T bound)
{
  return value < bound ? value : bound;
}
// A NaN takes the lower bound; of bounds that cross, the upper one holds.
constexpr double clamped(double value, double low, double high) { return atmost(atleast(value, low), high); }

} // namespace surface
