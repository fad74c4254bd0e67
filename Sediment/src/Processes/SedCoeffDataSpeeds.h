// How fast each load travels, over the speed of the water. Advection coefficients and correction factors are
// two uses of these ratios.
#pragma once

#include "Friction/src/FrictionLibraryConversions.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Formulas/SedAdvCoeff.h"
#include "Sediment/src/Formulas/SedimentLibrarySuspension.h"

namespace surface::sedcoeffdatamodule {

inline constexpr double slowestbedload = 0.1;

// The bed load's velocities must be up to date.
inline double bedloadratio(const sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro, int j, int k)
{
  return atleast(atmost(sedcoeffdata.cellbedloadvel(k, j) / atleast(sedhydro.cellvm(j), 0.01), 1.0),
                 slowestbedload);
}

// The profile of the concentration over the depth: the ratio by relative roughness, depth, shear velocity and
// fall velocity.
using concentrationprofile = double(double zap, double depth, double ustar, double ws);

inline double exponentialprofile(double zap, double depth, double ustar, double ws)
{
  using namespace sedimentlibrarymodule;
  const double mixing = sed_mix_coeff_vert(0.06667, ustar, depth, sed_schmidt_vanrijn(ustar, ws));
  return sedadvcoeffmodule::interpsedadvcoefflogexp(zap, ws * depth / atleast(mixing, 1e-6));
}

inline double rouseprofile(double zap, double, double ustar, double ws)
{
  return sedadvcoeffmodule::interpsedadvcoefflogrouse(zap, ws / (0.4 * ustar));
}

// Water that is slower or shallower has no profile, and gets the value.
struct slackwater {
  double vel, depth, value;
};

// The suspended load's ratios in cell j, from the fall velocities of its classes.
template <concentrationprofile& profile>
void fillsuspendedratios(const sedhydrotype& sedhydro, double grav, const slackwater& slack, int j,
                         View1<const double> fallvel, TableColumn<double> ratios)
{
  const double depth = flowdepthofcell(sedhydro, j), ustar = shearvelocityofcell(sedhydro, j);
  if (sedhydro.cellvm(j) < slack.vel || depth < slack.depth) return ratios.fill(slack.value);
  const double roughness =
      frictionlibrarymodule::fric_conv_man2length_logvel(grav, depth, sedhydro.cellmanningtotal(j));
  for (int k = 1; k <= fallvel.size(); ++k) ratios(k) = profile(roughness / depth, depth, ustar, fallvel(k));
}

// Each load stays in a reach for as long as its own speed asks: a harmonic mean, held between least and 1.
inline double totalloadratio(double fracsus, double suspended, double bed, double least)
{
  return clamped(1 / (fracsus / suspended + (1 - fracsus) / bed), least, 1);
}

} // namespace surface::sedcoeffdatamodule
