/*
 * Computes factors that correct for small grains hiding behind large ones and large grains
 * standing out in a mixture. One group compares a grain with a representative diameter of the bed;
 * the Wu group sums over all classes. For the latter, the _pre functions tabulate weights that
 * depend on diameters and densities alone, so sed_hidexp_wu_eval_all can be repeated for new
 * fractions until one of those changes.
 */
#include "Sediment/src/Formulas/SedimentLibraryHiding.h"

namespace surface::sedimentlibrarymodule {

namespace {

// The weights that one class of a mixture adds for a grain of the diameter dk.
double exposure(double dk, double d) { return dk / (dk + d); }
// Together with exposure this adds up to 1 for each pair, and both are 0.5 for equal diameters.
double hiding(double dk, double d) { return d / (dk + d); }

template <class Density>
double wufactor(View1<const double> d, View1<const double> f, double dk, double cm, Density density)
{
  double exposed = 0;
  double hidden = 0;
  for (int i = 1; i <= d.size(); ++i) {
    exposed += f(i) / density(i) * exposure(dk, d(i));
    hidden += f(i) / density(i) * hiding(dk, d(i));
  }
  // The scale of f cancels in the ratio. For equal parts of diameters 1 and 3 and unit density, dk
  // = 3 gives 0.375 / 0.625 = 0.6 before the power.
  return std::pow(hidden / exposed, cm);
}

template <class Density>
void wuweights(View1<const double> d, View2<double> a, View2<double> b, Density density)
{
  for (int k = 1; k <= d.size(); ++k)
    for (int i = 1; i <= d.size(); ++i) {
      // Column k belongs to the grain considered and row i to the class acting on it;
      // sed_hidexp_wu_eval_all relies on this when it passes whole columns.
      a(i, k) = exposure(d(k), d(i)) / density(i);
      b(i, k) = hiding(d(k), d(i)) / density(i);
    }
}

// Takes the place of the density view in the templates, so volume fractions go through the same
// sums undivided.
double unity(int) { return 1; }

} // namespace

double sed_hidexp_egiazaroff(double dk, double dm)
{
  return square(std::log10(19) / std::log10(19 * dk / dm));
}

double sed_hidexp_ashida_michiue(double dk, double dm)
{
  // From 0.4 dm upwards the logarithm's argument is at least 7.6, well clear of 1, where
  // Egiazaroff's formula divides by zero.
  return dk < 0.4 * dm ? dm / dk : sed_hidexp_egiazaroff(dk, dm); // others have 0.843 dm / dk
}

double sed_hidexp_hayashi(double dk, double dm)
{
  return dk < dm ? dm / dk : square(std::log10(8) / std::log10(8 * dk / dm));
}

double sed_hidexp_wilcock_crowe(double dk, double dm)
{
  // The exponent climbs from about 0.12 for very fine grains towards 0.67 for coarse ones; at dk =
  // dm the factor is 1 whatever the exponent.
  return std::pow(dk / dm, 0.67 / (1 + std::exp(1.5 - dk / dm)));
}

double sed_hidexp_day(double d16, double d50, double d84, double d)
{
  const double unaffected =
      1.6 * d50 * std::pow(d16 / d84, 0.28); // diameter that neither hides nor stands out
  return 0.4 * std::sqrt(unaffected / d) + 0.6;
}

double sed_hidexp_proffitt_sutherland(double dk, double d50, double theta)
{
  // The pieces meet at their bounds, with 1.1 at 0.04, 0.95 at 0.045 and 0.45 at 0.095, so the
  // scale does not jump with theta.
  const double scale = theta <= 0.04    ? 1.1
                       : theta <= 0.045 ? 2.3 - 30 * theta
                       : theta <= 0.095 ? 1.4 - 10 * theta
                                        : 0.45f;
  const double r = dk / (d50 * scale);
  const double mobility = r > 3.7 ? 1.3 : r > 0.075 ? 0.53 * std::log10(r) + 1 : 0.4;
  return 1 / mobility;
}

double sed_hidexp_wu_by_volume(View1<const double> d, View1<const double> fv, double dk, double cm)
{
  return wufactor(d, fv, dk, cm, unity);
}

double sed_hidexp_wu_by_weight(View1<const double> d, View1<const double> fw, double dk,
                               View1<const double> rhosed, double cm)
{
  return wufactor(d, fw, dk, cm, rhosed);
}

void sed_hidexp_wu_by_volume_pre(View1<const double> d, View2<double> a, View2<double> b)
{
  wuweights(d, a, b, unity);
}

void sed_hidexp_wu_by_weight_pre(View1<const double> d, View1<const double> rhosed, View2<double> a,
                                 View2<double> b)
{
  wuweights(d, a, b, rhosed);
}

void sed_hidexp_wu_eval_all(View1<const double> f, View2<const double> a, View2<const double> b, double cm,
                            View1<double> psi)
{
  for (int k = 1; k <= psi.size(); ++k) psi(k) = sed_hidexp_wu_eval_grain(f, a.column(k), b.column(k), cm);
}

} // namespace surface::sedimentlibrarymodule
