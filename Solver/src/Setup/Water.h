// Water of one region: temperature and salinity, and the density and viscosity that follow from them.
#pragma once

#include "Common/src/Arrays.h"

#include <algorithm>
#include <cstdint>

namespace surface {

struct watertype {
  int numwater = 0;                  // elements
  bool uptodatewaterdensity = false; // computed from the present inputs, or prescribed
  bool uptodatewater = true;         // no input has changed since the last update
  std::int64_t waterstateid = 0;     // a new number for every new density or viscosity
  int densitymethodid = 0;           // 1: the density is prescribed
  Array1<double> density;            // slug/ft3
  Array1<double> viscosity;          // kinematic, ft2/s
  std::int64_t waterpropertyid = 0;  // changes of temperature or salinity
  Array1<double> temperature;        // degrees Fahrenheit
  Array1<double> salinity;           // practical salinity
};

namespace watermodule {

// River water of 55.4 degrees Fahrenheit.
void initwater(watertype& water, int numwater);
void allocatewater(watertype& water, int numwater);
void deallocatewater(watertype& water);
// Computes density and viscosity anew when an input has changed.
void updatewater(watertype& water);

// To be called after a new density, temperature or salinity.
void prescribeddensity(watertype& water);
void changedinput(watertype& water);

inline double valueof(double value, int) { return value; }
template <class T>
double valueof(View1<const T> values, int i)
{
  return values(i);
}

// Takes one value for all elements, or an array with a value for each.
template <auto property, class Values>
struct watersetter {
  void operator()(watertype& water, Values values) const
  {
    for (int i = 1; i <= water.numwater; ++i) (water.*property)(i) = valueof(values, i);
    property == &watertype::density ? prescribeddensity(water) : changedinput(water);
  }
};
inline constexpr watersetter<&watertype::density, View1<const double>> setwaterdensityvar_d;
inline constexpr watersetter<&watertype::density, View1<const float>> setwaterdensityvar_r;
inline constexpr watersetter<&watertype::density, double> setwaterdensityconst_d;
inline constexpr watersetter<&watertype::density, float> setwaterdensityconst_r;
inline constexpr watersetter<&watertype::temperature, View1<const double>> setwatertemperaturevar_d;
inline constexpr watersetter<&watertype::temperature, View1<const float>> setwatertemperaturevar_r;
inline constexpr watersetter<&watertype::temperature, double> setwatertemperatureconst_d;
inline constexpr watersetter<&watertype::temperature, float> setwatertemperatureconst_r;
inline constexpr watersetter<&watertype::salinity, View1<const double>> setwatersalinityvar_d;
inline constexpr watersetter<&watertype::salinity, View1<const float>> setwatersalinityvar_r;
inline constexpr watersetter<&watertype::salinity, double> setwatersalinityconst_d;
inline constexpr watersetter<&watertype::salinity, float> setwatersalinityconst_r;

// One element, by value or by reference. Beyond the last element the last one counts, so that a cell or a
// face can ask a record of one element.
template <auto property>
struct waterelement {
  double operator()(const watertype& water, int element) const
  {
    return (water.*property)(std::min(element, water.numwater));
  }
};
template <auto property>
struct waterelementreference {
  double& operator()(watertype& water, int element) const
  {
    return (water.*property)(std::min(element, water.numwater));
  }
};
inline constexpr waterelement<&watertype::density> copywaterdensityelement;
inline constexpr waterelement<&watertype::viscosity> copywaterviscosityelement;
inline constexpr waterelement<&watertype::temperature> copywatertemperatureelement;
inline constexpr waterelement<&watertype::salinity> copywatersalinityelement;
inline constexpr waterelementreference<&watertype::density> getwaterdensityelement;
inline constexpr waterelementreference<&watertype::viscosity> getwaterviscosityelement;
inline constexpr waterelementreference<&watertype::temperature> getwatertemperatureelement;
inline constexpr waterelementreference<&watertype::salinity> getwatersalinityelement;

// All elements: the first ones as a copy, or the record's own.
template <auto property>
struct watercopy {
  void operator()(const watertype& water, View1<double> copy) const
  {
    for (int i = 1; i <= copy.size(); ++i) copy(i) = (water.*property)(i);
  }
};
template <auto property>
struct waterview {
  View1<double> operator()(watertype& water) const { return water.*property; }
};
inline constexpr watercopy<&watertype::density> copywaterdensityall;
inline constexpr watercopy<&watertype::viscosity> copywaterviscosityall;
inline constexpr watercopy<&watertype::temperature> copywatertemperatureall;
inline constexpr watercopy<&watertype::salinity> copywatersalinityall;
inline constexpr waterview<&watertype::density> getwaterdensityall;
inline constexpr waterview<&watertype::viscosity> getwaterviscosityall;
inline constexpr waterview<&watertype::temperature> getwatertemperatureall;
inline constexpr waterview<&watertype::salinity> getwatersalinityall;

inline std::int64_t copywateridstate(const watertype& water) { return water.waterstateid; }

double computewaterdensityunescosi(double t, double s); // degrees Celsius, kg/m3
double computewaterdensityunescous(double t, double s); // degrees Fahrenheit, slug/ft3
double computewaterkinematicviscositysi(double t);      // degrees Celsius, m2/s
double computewaterkinematicviscosityus(double t);      // degrees Fahrenheit, ft2/s

} // namespace watermodule
} // namespace surface
