// Short lists put in order, and functions that the standard library lacks.
#pragma once

#include "Common/src/Sorting.h"

#include <cmath>
#include <complex>
#include <cstdint>
#include <type_traits>
#include <vector>

namespace surface::mathlibrarymodule {

// The most frequent value, or the smallest of those; 0 without entries. Neighbours that differ by next to
// nothing count as one value, the largest of them.
template <class Number>
Number modearray(View1<const Number> array)
{
  constexpr float nothing = std::is_same_v<Number, double> ? 1e-15f : 1e-10f;
  std::vector<Number> copy(array.begin(), array.end());
  const View1<Number> values(copy.data(), array.size());
  sortarray(values);
  Number mode = {};
  int run = 0;
  int longest = 0;
  for (int i = 1; i <= values.size(); ++i) {
    run = i > 1 && std::abs(double(values(i)) - values(i - 1)) < nothing ? run + 1 : 1;
    if (run <= longest) continue;
    longest = run;
    mode = values(i);
  }
  return mode;
}

inline constexpr auto sortarray_i = sortarray<std::int32_t>;
inline constexpr auto sortarray_r = sortarray<float>;
inline constexpr auto sortarray_d = sortarray<double>;
inline constexpr auto rankarray_i = rankarray<std::int32_t>;
inline constexpr auto rankarray_r = rankarray<float>;
inline constexpr auto rankarray_d = rankarray<double>;
inline constexpr auto modearray_i = modearray<std::int32_t>;
inline constexpr auto modearray_r = modearray<float>;
inline constexpr auto modearray_d = modearray<double>;

// The log-normal distribution: mu and sigma are the mean and the standard deviation of the logarithm.
double lognpdf(double x, double mu, double sigma);
double logninv(double p, double mu, double sigma);

// Inverse of the error function within some 0.2 % (Winitzki, 2008).
double erfinv(double x);

// Exponential integral E1, of a real argument as the real part of the principal value. At 0 it is 1e30.
// Between 5 and 10 the series loses digits, up to a tenth of the value.
double e1x(double x);
std::complex<double> e1z(std::complex<double> z);

} // namespace surface::mathlibrarymodule
