// Toffaleti's total load (1968) and the grain resistance that it rests on.
#pragma once

#include "Friction/src/FrictionLibraryGrainResistance.h"
#include "Sediment/src/Formulas/SedimentLibrary.h"

namespace surface::sedimentlibrarymodule {

// Load of one grain size in ft, s and slug, at the temperature tempf in degrees Fahrenheit. ustarp is the
// grain shear velocity, hidexp the hiding factor; fbed and fsus scale the two parts.
sedload sed_tran_pot_tot_toffaleti_us(double d, double d65, double u, double sf, double rh, double ws,
                                      double visk, double tempf, double ustarp, double hidexp,
                                      double fbed = 1, double fsus = 1);

// Loads of the flow's zones, from the bed upwards, in short tons per day and foot of width.
struct toffaletizones {
  double bed = 0;
  double lower = 0;
  double middle = 0;
  double upper = 0;
  double uncapped = 0; // the lower zone before its concentration was limited
  double conc = 0;     // concentration of the lower zone
};
toffaletizones computetoffaletizones(double d, double d65, double u, double sf, double rh, double ws,
                                     double visk, double tempf, double ustarp);
inline constexpr double slugpershortton = 0.0007194664391566494; // with days made seconds

// Hydraulic radius that the grains account for; 11 passes if it didn't settle.
inline frictionlibrarymodule::iteratedvalue sed_grain_hydraulic_radius(double g, double u, double sf,
                                                                       double d84)
{
  return frictionlibrarymodule::grainradius(g, u, sf, d84);
}
// Grain shear velocity in ft/s (Einstein, 1950).
inline frictionlibrarymodule::iteratedvalue
sed_grain_shear_velocity_toffaleti(double g, double u, double slope, double visk, double d65)
{
  if (u < 0.01 || slope < 1e-10) return {0.1 * u, 0};
  return frictionlibrarymodule::grainshearvelocity(g, u, slope, visk, d65, 0.1 * u);
}

} // namespace surface::sedimentlibrarymodule
