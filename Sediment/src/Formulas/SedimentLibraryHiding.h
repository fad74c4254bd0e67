// Hiding and exposure: factors on the critical shear of the class dk in a mixture, above 1 for grains that
// hide behind larger ones. dm is the mixture's mean or median diameter.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

double sed_hidexp_egiazaroff(double dk, double dm);                  // 1965; no limit towards dk = dm / 19
double sed_hidexp_ashida_michiue(double dk, double dm);              // 1972
double sed_hidexp_hayashi(double dk, double dm);                     // Hayashi et al., 1980
double sed_hidexp_wilcock_crowe(double dk, double dm);               // 2003
double sed_hidexp_day(double d16, double d50, double d84, double d); // 1980
inline double sed_hidexp_parker(double dk, double d50m, double cm) { return std::pow(d50m / dk, cm); } // 1982
// 1983; theta is the Shields number.
double sed_hidexp_proffitt_sutherland(double dk, double d50, double theta);

// Probability that a grain hides over that of being exposed, to the power cm (Wu et al., 2000). The fractions
// count by volume, or by weight together with the grains' densities.
double sed_hidexp_wu_by_volume(View1<const double> d, View1<const double> fv, double dk, double cm);
double sed_hidexp_wu_by_weight(View1<const double> d, View1<const double> fw, double dk,
                               View1<const double> rhosed, double cm);
// For many mixtures of the same classes: the weights of exposure a and of hiding b once, with a column for
// each class, then the factor of a class from its columns, or of all classes.
void sed_hidexp_wu_by_volume_pre(View1<const double> d, View2<double> a, View2<double> b);
void sed_hidexp_wu_by_weight_pre(View1<const double> d, View1<const double> rhosed, View2<double> a,
                                 View2<double> b);
inline double sed_hidexp_wu_eval_grain(View1<const double> f, View1<const double> a, View1<const double> b,
                                       double cm)
{
  return std::pow(dot(f, b) / dot(f, a), cm);
}
void sed_hidexp_wu_eval_all(View1<const double> f, View2<const double> a, View2<const double> b, double cm,
                            View1<double> psi);

} // namespace surface::sedimentlibrarymodule
