/*
 * Works out how densely mixed, exchanged and ageing bed material lies, and fits power laws to
 * measured parameters of cohesive beds. The mixing functions add up the bed volume that each part
 * takes and divide the grain volume by it. The fit and the consolidation work on logarithms, so
 * their densities, times and parameters must be positive. The functions don't call each other and
 * keep no state.
 */
#include "Sediment/src/Formulas/SedimentLibraryBed.h"

#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"

#include <numbers>

namespace surface::sedimentlibrarymodule {

double sed_porosity_colby(View1<const double> grainfracbyvol, View1<const double> grainporosity)
{
  // Bed volume, voids included. Equal shares with porosities 0.4 and 0.5 take 0.833 + 1 = 1.833,
  // which gives 1 - 1 / 1.833 = 0.455.
  double volume = 0;
  for (int k = 1; k <= grainfracbyvol.size(); ++k) volume += grainfracbyvol(k) / (1 - grainporosity(k));
  return 1 - sum(grainfracbyvol) / volume;
}

double sed_solidity_exchange(View1<const double> graindensityinv, View1<const double> erosrate,
                             View1<const double> deporate, View1<const double> bedslopeterm,
                             double soliditydepo, double solidityactive)
{
  const double deposited = dot(deporate, graindensityinv);
  // With no exchange at all this trace makes the result solidityactive instead of 0 / 0.
  double eroded = dot(erosrate, graindensityinv) + 1e-25; // never nothing
  // The slope term counts as eroded whatever its sign; an empty array adds nothing.
  for (int k = 1; k <= bedslopeterm.size(); ++k) eroded += std::abs(bedslopeterm(k) * graindensityinv(k));
  return (deposited + eroded) / (deposited / soliditydepo + eroded / solidityactive);
}

double sed_solidity_mixed_wu(double soliditysand, double soliditymud, double fracsand, double diamsand,
                             double diammud)
{
  const double fracmud = 1 - fracsand;
  const double sizeratio = diamsand / diammud;
  // The angle that a mud grain takes up, seen from the centre of the sand grain it touches.
  const double angle = 2 * std::asin(diammud / (diamsand + diammud));
  const double cover =
      4 * std::numbers::pi / (angle * angle * (std::numbers::sqrt3 / 2)); // mud grains around one of sand
  const double contacts = fracmud / diammud / (fracsand / diamsand + fracmud / diammud);
  const double mudgrains = fracmud * sizeratio * sizeratio * sizeratio / fracsand; // for each grain of sand
  // Share of the sand whose voids count as filled. Without mud it is 0 and the result is
  // soliditysand; without sand the quotient is infinite, the cap holds, and soliditymud results.
  const double filled = atmost(contacts * mudgrains / (0.1124 * sizeratio * cover), 0.9);
  return 1 / (fracsand * (1 - filled) / soliditysand + fracsand * filled + fracmud / soliditymud);
}

sedpowerlaw sed_cohesive_powerlaw_fit(View1<const double> drydensity, View1<const double> cohparam)
{
  if (drydensity.empty()) return {};
  double weights = 0;
  double meanx = 0;
  double meany = 0;
  for (int i = 1; i <= drydensity.size(); ++i) {
    // Least squares on the logarithms, weighted by the inverse square of the density, so light
    // layers count most.
    const double weight = 1 / (drydensity(i) * drydensity(i));
    weights += weight;
    meanx += weight * std::log(drydensity(i));
    meany += weight * std::log(cohparam(i));
  }
  meanx /= weights;
  meany /= weights;
  double xx = 0;
  double xy = 0;
  for (int i = 1; i <= drydensity.size(); ++i) {
    // Both factors of each product are divided by the density, which together makes the weight.
    const double x = (std::log(drydensity(i)) - meanx) / drydensity(i);
    xx += x * x;
    xy += x * (std::log(cohparam(i)) - meany) / drydensity(i);
  }
  // Equal densities leave only rounding in xx; the exponent is then 0 and the factor the weighted
  // geometric mean.
  const double roundoff = 1e-24 * weights;
  const double b = xx > roundoff ? xy / xx : 0;
  return {std::exp(meany - b * meanx), b};
}

double sed_consolidate_layer_interp_table(View1<const double> logtimetable,
                                          View1<const double> logdrydensitytable, double dt,
                                          double drydensityini)
{
  const int last = logdrydensitytable.size();
  if (drydensityini > std::exp(logdrydensitytable(last))) return drydensityini;
  // Of rows with the same density the last tells the age, or short steps would never lead beyond them.
  constexpr double roundoff = 1e-14;
  const double logdensity = std::log(drydensityini);
  int reached = 1;
  while (reached < last && logdrydensitytable(reached + 1) <= logdensity + roundoff) ++reached;
  // The age at which the table reaches the present density, whatever the layer's real history.
  const double age = std::exp(sed_interpolate_1d_irregular_linear(
      logdrydensitytable.part(reached, last), logtimetable.part(reached, last), logdensity));
  // Times add up before the logarithm is taken: age 10 and dt 5 are looked up at log(15).
  return std::exp(sed_interpolate_1d_irregular_linear(logtimetable, logdrydensitytable, std::log(age + dt)));
}

} // namespace surface::sedimentlibrarymodule
