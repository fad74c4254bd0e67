/*
 * Evaluates the log-normal density and its inverse distribution, an approximate inverse error
 * function and the exponential integral E1. The quantile rests on erfinv and shares its error.
 * Both forms of E1 choose by the same test between a series and a continued fraction.
 */
#include "Math/src/MathLibrary.h"

#include <numbers>

namespace surface::mathlibrarymodule {

double lognpdf(double x, double mu, double sigma)
{
  const double t = (std::log(x) - mu) / sigma;
  return std::exp(-0.5 * t * t) / (x * sigma * std::sqrt(2 * std::numbers::pi));
}

double logninv(double p, double mu, double sigma)
{
  // Uses that erfinv is odd: p = 0.5 gives erfinv(0) = 0 and thus exp(mu).
  return std::exp(mu - std::numbers::sqrt2 * sigma * erfinv(1 - 2 * p));
}

double erfinv(double x)
{
  constexpr double a = 0.140012288686666; // 8 (pi - 3) / (3 pi (4 - pi))
  const double l = std::log(1 - x * x);
  const double t = 0.5 * l + 4.546884979448288; // 2 / (pi a)
  // The formula sees only the square of x, so the sign is put back here. At 1 or -1 the logarithm
  // is infinite, and so is the result.
  return std::copysign(std::sqrt(std::sqrt(t * t - l / a) - t), x);
}

namespace {

constexpr double valueatzero = 1e30;

// The series reaches further on the negative side: -15 uses it, while 15 and -25 use the fraction.
bool isinseries(double modulus, double realpart) { return modulus <= 10 || (realpart < 0 && modulus < 20); }

// The series of E1 near 0 (Abramowitz and Stegun, 1964, 5.1.11), less its logarithm and over z.
template <class Number>
Number series(Number z)
{
  Number sum = 1;
  Number term = 1;
  for (int k = 1; k <= 150; ++k) {
    term *= -(k / ((k + 1.0) * (k + 1.0))) * z;
    sum += term;
    if (std::abs(term) <= std::abs(sum) * 1e-6) break;
  }
  return sum;
}

// The continued fraction far from 0 (5.1.22).
template <class Number>
Number fraction(Number z)
{
  Number t = 0;
  // Works from the innermost level outwards, with a fixed depth and no test of convergence.
  for (int k = 120; k >= 1; --k) t = double(k) / (1.0 + double(k) / (z + t));
  return std::exp(-z) / (z + t);
}

} // namespace

double e1x(double x)
{
  if (x == 0) return valueatzero;
  const double modulus = std::abs(x);
  return isinseries(modulus, x) ? -std::numbers::egamma - std::log(modulus) + x * series(x) : fraction(x);
}

std::complex<double> e1z(std::complex<double> z)
{
  const double modulus = std::abs(z);
  if (modulus == 0) return valueatzero;
  if (isinseries(modulus, z.real())) return -std::numbers::egamma - std::log(z) + z * series(z);
  const std::complex<double> value = fraction(z);
  // On the negative real axis the fraction is real; subtracting i pi matches the series branch,
  // where -log(z) has that imaginary part.
  const bool isoncut = z.real() <= 0 && z.imag() == 0;
  return isoncut ? value - std::complex<double>(0, std::numbers::pi) : value;
}

} // namespace surface::mathlibrarymodule
