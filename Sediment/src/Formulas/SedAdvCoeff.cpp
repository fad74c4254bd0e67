#include "Sediment/src/Formulas/SedAdvCoeff.h"

#include "Common/src/Numbers.h"
#include "Math/src/MathLibrary.h"

#include <cmath>

namespace surface::sedadvcoeffmodule {

namespace {

// The suspension begins this many roughness lengths above the bed.
constexpr double referencelevel = 30;
constexpr double logreferencelevel = 3.401197381662156;
// From there to the surface
constexpr int intervals = 99;

// The mean velocity of the lowest heights, weighted by concentration(height, lowest height, s). Heights are
// shares of the depth. An entry has three decimals, in single precision.
template <class Concentration>
advectiontable buildtable(double s0, double ds, int ns, int heights, const Concentration& concentration)
{
  advectiontable table = {s0, ds, ns, {advectiontable::nzap, ns}};
  Array1<double> height(heights), velocity(heights);
  for (int i = 1; i <= table.nzap; ++i) {
    const double zap = table.zap0 + (i - 1) * table.dzap, lowest = referencelevel * zap;
    for (int m = 1; m <= heights; ++m) {
      height(m) = lowest + (m - 1) * (1 - lowest) / intervals;
      velocity(m) = std::log(height(m) / zap);
    }
    for (int j = 1; j <= ns; ++j) {
      double flux = 0, content = 0;
      for (int m = 1; m <= heights; ++m) {
        const double weight = concentration(height(m), lowest, s0 + (j - 1) * ds);
        flux += weight * velocity(m);
        content += weight;
      }
      const double ratio = atmost(flux / content / (std::log(1 / zap) - 1), 1.0);
      table.betas_table(i, j) = float(std::round(1000 * ratio) / 1000);
    }
  }
  return table;
}

// A value's interval on an axis of n points, and the weight of its upper end.
struct position {
  int index;
  double weight;

  position(double value, double first, double step, int n)
  {
    const double place = clamped((value - first) / step + 1, 1, n);
    index = std::min(int(place), n - 1);
    weight = place - index;
  }
};

double lookup(const advectiontable& table, double zap, double s)
{
  const position x(zap, table.zap0, table.dzap, table.nzap), y(s, table.s0, table.ds, table.ns);
  const auto alongzap = [&](int j) {
    return (1 - x.weight) * table.betas_table(x.index, j) + x.weight * table.betas_table(x.index + 1, j);
  };
  return alongzap(y.index) * (1 - y.weight) + alongzap(y.index + 1) * y.weight;
}

} // namespace

const advectiontable& initsedadvcoeffsusexponential()
{
  const auto concentration = [](double height, double, double phip) { return std::exp(-phip * height); };
  static const auto* table = new advectiontable(buildtable(0.01, 1.01, 100, intervals + 1, concentration));
  return *table;
}

// The surface is left out: the profile is 0 there, but not a rounding error below it.
const advectiontable& initsedadvcoeffsusrouse()
{
  const auto concentration = [](double height, double lowest, double r) {
    return std::pow((1 - height) / height * lowest / (1 - lowest), r);
  };
  static const auto* table = new advectiontable(buildtable(0.001, 0.05, 200, intervals, concentration));
  return *table;
}

double interpsedadvcoefflogexp(double zap, double phip)
{
  return lookup(initsedadvcoeffsusexponential(), zap, phip);
}

double interpsedadvcoefflogrouse(double zap, double r) { return lookup(initsedadvcoeffsusrouse(), zap, r); }

double computesedadvcoefflogexp(double zap, double phip)
{
  using mathlibrarymodule::e1x;
  const double lowest = referencelevel * zap, logzap = std::log(1 / zap);
  const double atlowest = std::exp(phip * lowest), atsurface = std::exp(phip);
  const double factor = atlowest / (logzap - 1) / (1 - atlowest / atsurface);
  const double lower = -e1x(phip * lowest) - logreferencelevel / atlowest;
  const double upper = -e1x(phip) - logzap / atsurface;
  return clamped(factor * (upper - lower), 0.4, 1);
}

} // namespace surface::sedadvcoeffmodule
