// Units by name, and conversions between units of one kind.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

#include <concepts>
#include <string>
#include <string_view>

namespace surface {

struct unittype {
  int type;               // its kind, 0 for no unit: see unitconversionmodule::unitkind
  int id;                 // its place within the kind
  double size;            // in the reference unit of its kind; 0 when nothing converts it
  std::string_view names; // in small letters, separated by commas
  double zero = 0;        // of a temperature, counted from the absolute zero in its own degrees
};

namespace unitconversionmodule {

enum unitkind : int {
  nounit,
  angle,
  time,
  length,
  velocity,
  temperature,
  mass,
  density,
  pressure,
  massratio,
  discharge,
  volume,
  acceleration,
  areapertime,
  massfluxrate,
  percentage,
  massflux
};

// The unit of that name, in any letter case, or none.
const unittype* unitcodes(std::string_view aunits);

inline std::string lowercase(std::string_view str) { return inlowercase(str); }

// A value times the factor, plus the offset, is the value in the other unit.
struct conversion {
  double factor = 1;
  double offset = 0;
};

// Between units of different kinds the process ends. An unknown unit gets a message, and no conversion; a
// blank one means none, but beside "%" it means a plain fraction.
conversion unitconv_var(std::string_view fromunits, std::string_view tounits);

template <std::floating_point T>
void unitconv_vec(std::string_view fromunits, std::string_view tounits, View1<T> v)
{
  const conversion units = unitconv_var(fromunits, tounits);
  for (T& value : v) value = value * T(units.factor) + T(units.offset);
}
inline constexpr auto unitconv_vec_r = unitconv_vec<float>;
inline constexpr auto unitconv_vec_d = unitconv_vec<double>;
inline void unitconv_scal(std::string_view fromunits, std::string_view tounits, double& scalar)
{
  unitconv_vec_d(fromunits, tounits, {&scalar, 1});
}
// Without the offset between temperatures.
inline double unitconv_fac(std::string_view fromunits, std::string_view tounits)
{
  return unitconv_var(fromunits, tounits).factor;
}

template <std::floating_point T>
constexpr T fahrenheit2celsius(T tf)
{
  return (tf - 32) / T(1.8);
}
template <std::floating_point T>
constexpr T celsius2fahrenheit(T tc)
{
  return tc * T(1.8) + 32;
}
template <std::floating_point T>
constexpr T fahrenheit2rankine(T tf)
{
  return tf + T(459.67);
}
template <std::floating_point T>
constexpr T celsius2kelvin(T tc)
{
  return tc + T(273.15);
}
template <std::floating_point T>
constexpr T celsius2rankine(T tc)
{
  return (tc + T(273.15)) * T(1.8);
}
template <std::floating_point T>
constexpr T fahrenheit2kelvin(T tf)
{
  return (tf + T(459.67)) / T(1.8);
}
inline constexpr auto fahrenheit2celsius_d = fahrenheit2celsius<double>;
inline constexpr auto fahrenheit2celsius_r = fahrenheit2celsius<float>;
inline constexpr auto celsius2fahrenheit_d = celsius2fahrenheit<double>;
inline constexpr auto celsius2fahrenheit_r = celsius2fahrenheit<float>;
inline constexpr auto fahrenheit2rankine_d = fahrenheit2rankine<double>;
inline constexpr auto fahrenheit2rankine_r = fahrenheit2rankine<float>;
inline constexpr auto celsius2kelvin_d = celsius2kelvin<double>;
inline constexpr auto celsius2kelvin_r = celsius2kelvin<float>;
inline constexpr auto celsius2rankine_d = celsius2rankine<double>;
inline constexpr auto celsius2rankine_r = celsius2rankine<float>;
inline constexpr auto fahrenheit2kelvin_d = fahrenheit2kelvin<double>;
inline constexpr auto fahrenheit2kelvin_r = fahrenheit2kelvin<float>;

} // namespace unitconversionmodule
} // namespace surface
