// Fall velocities. `dstar` is the dimensionless grain diameter, which the caller has at hand.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

// One grain in still water.
double sed_fallvel_grain_rubey(const sedwater& water, const sedgrain& grain);               // 1933
double sed_fallvel_grain_zhang(const sedwater& water, const sedgrain& grain);               // 1961
double sed_fallvel_grain_cheng(const sedwater& water, const sedgrain& grain, double dstar); // 1997
// Fair and Geyer (1954).
double sed_fallvel_grain_fair(const sedwater& water, const sedgrain& grain);
// Dietrich (1982), with the Corey shape factor and the Powers roundness.
double sed_fallvel_dietrich(const sedwater& water, const sedgrain& grain, double csf, double p);
// Wu and Wang (2006), with the Corey shape factor.
double sed_fallvel_grain_wu_wang(const sedwater& water, const sedgrain& grain, double sp, double dstar);
// Soulsby (1997), among other grains of the volume concentration cv.
double sed_fallvel_grain_soulsby(const sedwater& water, const sedgrain& grain, double dstar, double cv);
// van Rijn (1984): lengths in m, or in ft. The velocity jumps at 0.1 and 1 mm, from one law to the next.
double sed_fallvel_grain_vanrijn(const sedwater& water, const sedgrain& grain);
double sed_fallvel_grain_vanrijn_us(const sedwater& water, const sedgrain& grain);
// With the bounds of the middle law, in any unit.
double vanrijnfallvelocity(const sedwater& water, const sedgrain& grain, double finest, double coarsest);

// What other grains of the volume concentration leave of the velocity: a factor (Richardson and Zaki, 1954),
// or the velocity itself (Kumbhakar et al., 2017).
inline double sed_fallvel_hindered_richardson_zaki(double concvol, double cn)
{
  return std::pow(1 - concvol, cn);
}
double sed_fallvel_hindered_kumbhakar(const sedwater& water, const sedgrain& grain, double ws0, double c);

// Flocs (Hwang, 1989): wsd is the velocity of the dispersed grains, c the concentration, ft the temperature
// factor. In m/s and kg/m3, or in ft/s and slug/ft3; a counts as a velocity, b as a concentration.
double sed_fallvel_floc_hwang_si(double wsd, double c, double a, double b, double cm, double cn, double ft);
double sed_fallvel_floc_hwang_us(double wsd, double c, double a, double b, double cm, double cn, double ft);
// Flocs by a measured curve: rising concentrations, velocities, the logarithms of both, the peak's row.
double sed_fallvel_floc_curve(double wsd, double c, View1<const double> cdat, View1<const double> wsfdat,
                              View1<const double> logcdat, View1<const double> logwsfdat, int indmax,
                              double ft);
// Factor on the velocity measured at the temperature tr when the water has tc, in degrees Celsius or
// Fahrenheit (Wu, 2007).
double sed_fall_vel_floc_temp_cor_wu(double tr, double tc);
double sed_fall_vel_floc_temp_cor_wu_us(double tr, double tc);

} // namespace surface::sedimentlibrarymodule
