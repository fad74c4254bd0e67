// Grain sizes of a mixture and the fractions of its classes. Classes rise in diameter; class k lies between
// the limits k and k + 1, and its diameter is their geometric mean. Logarithms are natural ones.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"
#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

inline double sed_nondimensional_diameter(const sedwater& water, const sedgrain& grain)
{
  return grain.d * std::pow(excessgravity(water, grain) * water.g / (water.vk * water.vk), 0.333333333333333);
}

// Diameter below which iper per cent of the material lies. Classes within 1e-6 of each other count as one.
double sed_perdiam(View1<const double> diam, View1<const double> diamlim, View1<const double> logdiamlim,
                   View1<const double> fracdiam, int iper);
// Diameters below which these percentages of the material lie.
void sed_perdiam(View1<const double> diam, View1<const double> diamlim, View1<const double> logdiamlim,
                 View1<const double> fracdiam, View1<const int> iper, View1<double> perdiam);

void sed_diam_to_diamlim(View1<const double> diam, View1<double> diamlim);
void sed_diamlim_to_diam(View1<const double> diamlim, View1<double> diam);

inline double sed_gradation_coeff(double d16, double d50, double d84)
{
  return 0.5 * (d84 / d50 + d50 / d16);
}
inline double sed_std_dev(double d16, double d84) { return std::sqrt(d84 / d16); }
inline double sed_geomdiam(View1<const double> logdiam, View1<const double> fracdiam)
{
  return std::exp(dot(fracdiam, logdiam));
}

struct sedspread {
  double sumfrac = 0;    // fraction of the classes in question
  double geomstddev = 1; // geometric standard deviation of their diameters, 1 for a single size
};
sedspread sed_geomstddev(View1<const double> logdiam, View1<const double> fracgrain);
// Of the cohesive classes 1 to ncoh, and of those above.
sedspread sed_geomstddev_coh(int ncoh, View1<const double> logdiam, View1<const double> fracdiam);
sedspread sed_geomstddev_noncoh(int ncoh, View1<const double> logdiam, View1<const double> fracdiam);

inline double sed_weighted_average(View1<const double> val, View1<const double> frac)
{
  return dot(frac, val) / sum(frac);
}
// A property of the classes at any diameter.
inline double sed_interp_per_diam_prop(View1<const double> d, View1<const double> val, double dper)
{
  return sed_interpolate_1d_irregular_linear(d, val, dper);
}

// Concentrations as fractions, for grains of the specific gravity sg.
inline double sed_conv_conc_from_weight_to_volume(double cbar, double sg)
{
  return cbar / (sg - (sg - 1) * cbar);
}
inline double sed_conv_conc_from_volume_to_weight(double c, double sg) { return sg * c / ((sg - 1) * c + 1); }

void sed_grain_fraction_weight_to_volume(View1<const double> graindensityinv,
                                         View1<const double> grainfracbyweight, View1<double> grainfracbyvol);
void sed_grain_fraction_volume_to_weight(View1<const double> graindensity, View1<const double> grainfracbyvol,
                                         View1<double> grainfracbyweight);

// Fractions of what settles, by volume; when nothing settles, those of the bed.
void sed_frac_depo(View1<const double> deporate, View1<const double> graindensityinv,
                   View1<const double> fracgrainbed, View1<double> fracgraindepo);

} // namespace surface::sedimentlibrarymodule
