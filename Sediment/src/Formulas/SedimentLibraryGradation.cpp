/*
 * Turns class fractions into percentile diameters, spreads and fractions on another basis, and
 * converts between class diameters and class limits. Percentiles are found by summing fractions
 * from the finest class up and interpolating between limits in logarithms, so logdiamlim has to
 * match diamlim. Arrays of limits have one entry more than those of classes.
 */
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"

namespace surface::sedimentlibrarymodule {

namespace {

constexpr double samediameter = 1e-6;

double percentilediameter(View1<const double> diam, View1<const double> diamlim,
                          View1<const double> logdiamlim, View1<const double> fracdiam, double total,
                          int iper)
{
  const int ndiam = diam.size();
  const double percentile = iper / 100.0;
  // When the fractions add up to no more than the percentile, no class can contain it and the
  // coarsest limit stands in.
  if (total <= percentile) return diamlim(ndiam + 1);

  int k = 1;
  double below = 0; // fraction finer than the lower limit
  double above = fracdiam(1);
  // The strict lower comparison skips empty classes, so above - below is positive once a class is
  // found. A percentile of zero matches none and ends at the finest limit.
  while (!(below < percentile && percentile <= above)) {
    if (++k > ndiam) return diamlim(1);
    below = above;
    above += fracdiam(k);
  }
  // Takes in neighbours whose diameters nearly equal that of class k. Afterwards below and above
  // are the cumulative fractions at the limits low and high, so the three steps have to stay in
  // line.
  int low = k;
  int high = k + 1;
  while (low > 1 && diam(k) - diam(low - 1) < samediameter) below -= fracdiam(--low);
  while (high <= ndiam && diam(high) - diam(k) < samediameter) above += fracdiam(high++);

  // With below 0.2, above 0.6 and percentile 0.5, share is 0.25; between limits 1 and 16 that
  // gives 16^0.75 = 8.
  const double share = clamped((above - percentile) / (above - below), 0, 1);
  return std::exp(share * logdiamlim(low) + (1 - share) * logdiamlim(high));
}

} // namespace

double sed_perdiam(View1<const double> diam, View1<const double> diamlim, View1<const double> logdiamlim,
                   View1<const double> fracdiam, int iper)
{
  return percentilediameter(diam, diamlim, logdiamlim, fracdiam, sum(fracdiam), iper);
}

void sed_perdiam(View1<const double> diam, View1<const double> diamlim, View1<const double> logdiamlim,
                 View1<const double> fracdiam, View1<const int> iper, View1<double> perdiam)
{
  const double total = sum(fracdiam);
  for (int i = 1; i <= iper.size(); ++i)
    perdiam(i) = percentilediameter(diam, diamlim, logdiamlim, fracdiam, total, iper(i));
}

void sed_diam_to_diamlim(View1<const double> diam, View1<double> diamlim)
{
  const int ndiam = diam.size();
  if (ndiam == 1) diamlim(2) = 2 * diam(1); // without a neighbour
  for (int k = 2; k <= ndiam; ++k) diamlim(k) = std::sqrt(diam(k) * diam(k - 1));
  // The outer limits mirror the inner ones, so that each end diameter is the geometric mean of its
  // limits: diameters 1 and 4 give 0.5, 2 and 8. The inner limits have to be set first.
  diamlim(1) = diam(1) * diam(1) / diamlim(2);
  diamlim(ndiam + 1) = diam(ndiam) * diam(ndiam) / diamlim(ndiam);
}

void sed_diamlim_to_diam(View1<const double> diamlim, View1<double> diam)
{
  for (int k = 1; k <= diam.size(); ++k) diam(k) = std::sqrt(diamlim(k) * diamlim(k + 1));
}

sedspread sed_geomstddev(View1<const double> logdiam, View1<const double> fracgrain)
{
  const double sumfrac = sum(fracgrain);
  const double mean = dot(fracgrain, logdiam) / sumfrac;
  double squares = 0;
  for (int k = 1; k <= fracgrain.size(); ++k)
    squares += fracgrain(k) * (logdiam(k) - mean) * (logdiam(k) - mean);
  // The deviation is taken in logarithms, so its exponential is a ratio: equal parts of diameters
  // 1 and 4 give 2.
  return {sumfrac, atleast(std::exp(std::sqrt(squares / sumfrac)), 1.0)};
}

sedspread sed_geomstddev_coh(int ncoh, View1<const double> logdiam, View1<const double> fracdiam)
{
  return sed_geomstddev(logdiam.part(1, ncoh), fracdiam.part(1, ncoh));
}

sedspread sed_geomstddev_noncoh(int ncoh, View1<const double> logdiam, View1<const double> fracdiam)
{
  const int ndiam = fracdiam.size();
  return sed_geomstddev(logdiam.part(ncoh + 1, ndiam), fracdiam.part(ncoh + 1, ndiam));
}

void sed_grain_fraction_weight_to_volume(View1<const double> graindensityinv,
                                         View1<const double> grainfracbyweight, View1<double> grainfracbyvol)
{
  for (int k = 1; k <= grainfracbyvol.size(); ++k)
    grainfracbyvol(k) = grainfracbyweight(k) * graindensityinv(k);
  normalise(grainfracbyvol);
}

void sed_grain_fraction_volume_to_weight(View1<const double> graindensity, View1<const double> grainfracbyvol,
                                         View1<double> grainfracbyweight)
{
  // Only the factor differs between the two directions, so densities go in where the other takes
  // their inverses.
  sed_grain_fraction_weight_to_volume(graindensity, grainfracbyvol, grainfracbyweight);
}

void sed_frac_depo(View1<const double> deporate, View1<const double> graindensityinv,
                   View1<const double> fracgrainbed, View1<double> fracgraindepo)
{
  // The bed's share is negligible beside real deposition, but when every rate is zero it alone
  // remains, and normalising turns it into the bed's fractions.
  for (int k = 1; k <= fracgraindepo.size(); ++k)
    fracgraindepo(k) = deporate(k) * graindensityinv(k) + 1e-10 * fracgrainbed(k);
  normalise(fracgraindepo);
}

} // namespace surface::sedimentlibrarymodule
