/*
 * Keeps a region's water consistent: temperature and salinity are the inputs, and density and
 * viscosity are computed from them element by element. A change of input only marks the record as
 * stale, and updatewater does the work once, however many changes came before. A prescribed
 * density stays untouched by that, while viscosity still follows the temperature. The formulas
 * work in SI units, and thin wrappers convert to the US units of the record.
 */
#include "Solver/src/Setup/Water.h"

#include "Common/src/Loops.h"
#include "UnitConversion/src/UnitConversion.h"

#include <cmath>

namespace surface::watermodule {

using unitconversionmodule::fahrenheit2celsius;

namespace {

constexpr double slugperkilogram = 0.0019403203259304; // by volume: slug/ft3 of one kg/m3
constexpr double squarefeet = 10.76391042;             // of one square metre

} // namespace

void initwater(watertype& water, int numwater)
{
  allocatewater(water, numwater);
  // These values belong together: at 55.4 degrees Fahrenheit, or 13 Celsius, the formula below
  // gives 1.2019e-6 m2/s, which is 1.2937e-5 ft2/s. So the record needs no update at first.
  water.density.fill(1.94);
  water.temperature.fill(55.4);
  water.salinity.fill(0.5);
  water.viscosity.fill(1.2937e-5);
}

void allocatewater(watertype& water, int numwater)
{
  // Arrays of the right size keep their values. The test for allocation is needed because
  // deallocatewater leaves numwater as it was.
  if (water.density.allocated() && water.numwater == numwater) return;
  water.numwater = numwater;
  water.density.allocate(numwater);
  water.temperature.allocate(numwater);
  water.salinity.allocate(numwater);
  water.viscosity.allocate(numwater);
}

void deallocatewater(watertype& water)
{
  water.density.release();
  water.temperature.release();
  water.salinity.release();
  water.viscosity.release();
}

void updatewater(watertype& water)
{
  if (water.uptodatewater) return;
  const bool prescribed = water.densitymethodid == 1;
  foreachitem(water.numwater, [&](int i) {
    if (!prescribed) water.density(i) = computewaterdensityunescous(water.temperature(i), water.salinity(i));
    water.viscosity(i) = computewaterkinematicviscosityus(water.temperature(i));
  });
  // The number has to grow at each update and also catch up with the count of input changes. From
  // state 3 and property 6 it becomes 6; from 7 and 5 it becomes 8.
  water.waterstateid = std::max(water.waterstateid + 1, water.waterpropertyid);
  water.uptodatewater = true;
  water.uptodatewaterdensity = true;
}

void prescribeddensity(watertype& water)
{
  water.uptodatewaterdensity = true;
  water.densitymethodid = 1;
  ++water.waterstateid;
}

void changedinput(watertype& water)
{
  ++water.waterpropertyid;
  water.uptodatewater = false;
  // A prescribed density does not depend on the inputs, so it stays valid.
  if (water.densitymethodid != 1) water.uptodatewaterdensity = false;
}

// The equation of state of seawater at the surface (UNESCO, 1981).
double computewaterdensityunescosi(double t, double s)
{
  const double t2 = t * t;
  const double t3 = t2 * t;
  const double t4 = t3 * t;
  const double t5 = t4 * t;
  const double pure =
      0.06793952 * t + 999.842594 - 0.00909529 * t2 + 1.001685e-4 * t3 - 1.120083e-6 * t4 + 6.536332e-9 * t5;
  const double a = 0.824493 - 0.0040899 * t + 7.6438e-5 * t2 - 8.2467e-7 * t3 + 5.3875e-9 * t4;
  const double b = 1.0227e-4 * t - 0.00572466 - 1.6546e-6 * t2;
  return pure + a * s + b * (std::sqrt(s) * s) + 4.8314e-4 * (s * s);
}

double computewaterdensityunescous(double t, double s)
{
  return slugperkilogram * computewaterdensityunescosi(fahrenheit2celsius(t), s);
}

double computewaterkinematicviscositysi(double t)
{
  const double t2 = t * t;
  const double t3 = t2 * t;
  return (1.793 - 0.06149 * t + 0.001519 * t2 - 2.436e-5 * t3 + 1.773e-7 * t3 * t) * 1e-6;
}

double computewaterkinematicviscosityus(double t)
{
  return squarefeet * computewaterkinematicviscositysi(fahrenheit2celsius(t));
}

} // namespace surface::watermodule
