// How densely bed material lies, how it consolidates, and how thick its moving layer is. Porosity is the
// share of the voids, solidity that of the grains; the dry density is the mass of grains in a volume of bed.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

inline double sed_dry_density_from_solidity_fractions_volume(double solidity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyvol)
{
  return solidity * dot(grainfracbyvol, graindensity);
}
inline double sed_dry_density_from_porosity_fractions_volume(double porosity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyvol)
{
  return sed_dry_density_from_solidity_fractions_volume(1 - porosity, graindensity, grainfracbyvol);
}
inline double sed_dry_density_from_solidity_fractions_weight(double solidity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyweight)
{
  return solidity / dotinverse(grainfracbyweight, graindensity);
}
inline double sed_dry_density_from_porosity_fractions_weight(double porosity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyweight)
{
  return sed_dry_density_from_solidity_fractions_weight(1 - porosity, graindensity, grainfracbyweight);
}
inline double sed_solidity_from_dry_density_fractions_volume(double drydensity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyvol)
{
  return drydensity / dot(grainfracbyvol, graindensity);
}
inline double sed_porosity_from_dry_density_fractions_volume(double drydensity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyvol)
{
  return 1 - sed_solidity_from_dry_density_fractions_volume(drydensity, graindensity, grainfracbyvol);
}
inline double sed_solidity_from_dry_density_fractions_weight(double drydensity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyweight)
{
  return drydensity * dotinverse(grainfracbyweight, graindensity);
}
inline double sed_porosity_from_dry_density_fractions_weight(double drydensity,
                                                             View1<const double> graindensity,
                                                             View1<const double> grainfracbyweight)
{
  return 1 - sed_solidity_from_dry_density_fractions_weight(drydensity, graindensity, grainfracbyweight);
}

// Mixtures whose classes keep the packing that each has alone (Colby, 1963).
inline double sed_solidity_colby(View1<const double> grainfracbyvol, View1<const double> grainsolidity)
{
  return sum(grainfracbyvol) / dotinverse(grainfracbyvol, grainsolidity);
}
inline double sed_solidity_inv_colby(View1<const double> grainfracbyvol, View1<const double> grainsolidityinv)
{
  return dot(grainfracbyvol, grainsolidityinv) / sum(grainfracbyvol);
}
double sed_porosity_colby(View1<const double> grainfracbyvol, View1<const double> grainporosity);

// Solidity of what the bed and the water exchange; the rates are masses by class.
double sed_solidity_exchange(View1<const double> graindensityinv, View1<const double> erosrate,
                             View1<const double> deporate, View1<const double> bedslopeterm,
                             double soliditydepo, double solidityactive);

// Sand whose voids hold part of the mud (Wu and Li, 2017).
double sed_solidity_mixed_wu(double soliditysand, double soliditymud, double fracsand, double diamsand,
                             double diammud);
inline double sed_porosity_mixed_wu(double poroitysand, double porositymud, double fracsand, double diamsand,
                                    double diammud)
{
  return 1 - sed_solidity_mixed_wu(1 - poroitysand, 1 - porositymud, fracsand, diamsand, diammud);
}

// d50 in mm (Wu and Wang, 2006).
inline double sed_poro_wu_wang(double d50) { return 0.13 + 0.21 / std::pow(d50 + 0.002, 0.21); }
// Wooster et al. (2008).
inline double sed_porosity_wooster(double geomstddev) { return 0.621 * std::pow(geomstddev, -0.659); }

// Parameters of cohesive beds as powers of the dry density.
inline double sed_cohesive_powerlaw_eval(double drydensity, double a, double b)
{
  return a * std::pow(drydensity, b);
}
struct sedpowerlaw {
  double a = 0;
  double b = 0;
};
// The law that fits the measured parameters best; constant when all densities agree.
sedpowerlaw sed_cohesive_powerlaw_fit(View1<const double> drydensity, View1<const double> cohparam);

// Dry density after a further time dt. The table holds the logarithms of times and of the densities reached
// by then; denser layers stay as they are.
double sed_consolidate_layer_interp_table(View1<const double> logtimetable,
                                          View1<const double> logdrydensitytable, double dt,
                                          double drydensityini);

// Thickness of the active layer: a multiple of a percentile diameter, but at least the bed change dzb.
inline double sed_active_layer_thickness_per_diam(double f1per, double dper, double dbmin, double dbmax,
                                                  double dzb)
{
  return clamped(atleast(f1per * dper, dzb), dbmin, dbmax);
}
// Thickness of the active layer, at least half a bedform's height.
inline double sed_active_layer_thickness_bedform(double hgt, double dper, double f1per, double dbmin,
                                                 double dbmax)
{
  return sed_active_layer_thickness_per_diam(f1per, dper, dbmin, dbmax, 0.5 * hgt);
}

} // namespace surface::sedimentlibrarymodule
