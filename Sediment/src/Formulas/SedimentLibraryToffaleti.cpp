/*
 * Splits the load of one grain size over the bed and three zones of the depth.
 * computetoffaletizones takes the lower zone's load from an empirical formula, turns it into the
 * coefficient m of a power law in the height, limits it by concentration and integrates zone by
 * zone. sed_tran_pot_tot_toffaleti_us first turns away flows too weak or shallow to divide by,
 * then sums the zones above the bed as suspended load and converts the units.
 */
#include "Sediment/src/Formulas/SedimentLibraryToffaleti.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

namespace {

// The method's constants that end in f are meant in single precision.

double loadcoefficient(double x)
{
  if (x <= 0.5) return 9.5987 * std::pow(x, -1.5445);
  if (x <= 0.66) return 39.079 * std::pow(x, 0.481);
  if (x <= 0.72) return 221.85 * std::pow(x, 4.66f);
  return x <= 1.3f ? 48 : 22.594f * std::pow(x, 2.872);
}

double loadcorrection(double x)
{
  if (x <= 0.25) return 1;
  return x <= 0.35 ? 5.315 * std::pow(x, 1.205) : 0.51 * std::pow(x, -1.028);
}

// Coarse grains on mild slopes overflow the powers of the heights; then nothing moves.
double zoneload(double load) { return load > 0 && load <= largestnumber ? load : 0; }

} // namespace

toffaletizones computetoffaletizones(double d, double d65, double u, double sf, double rh, double ws,
                                     double visk, double tempf, double ustarp)
{
  const double shear = 10 * ustarp;
  const double a = loadcoefficient(std::pow(1e5 * visk, 0.33333333) / shear);
  const double k4 = loadcorrection(std::pow(1e5 * visk, 0.33333) * 1e5 * sf * d65 / shear);
  const double t = 1.1 * (0.051 + 0.00009 * tempf) * atleast(a * k4, 16.0);
  toffaletizones load;
  load.uncapped = atleast(0.6 / (std::pow(t / (u * u), 1.6666667) * std::pow(d / 0.00058, 1.66666667)), 0.0);

  // The concentration falls with powers of the height, which change at rh / 11.24 and rh / 2.5.
  const double nv = 0.1198 + 0.00048 * tempf;
  // The floor makes the load per unit of height fall upwards in every zone: in the lower one its
  // exponent, nv - zm, is at most -0.134 nv.
  const double z = atleast(ws * u / ((260.67 - 0.667 * tempf) * rh * sf), 1.5 * nv);
  const double zm = 0.756 * z;
  const double low = rh / 11.24;
  const double high = rh / 2.5;
  const double e1 = 1 + nv - zm;
  const double e2 = 1 + nv - z;
  const double e3 = 1 + nv - 1.5 * z;
  const double top = std::pow(low, e1);
  const double bottom = std::pow(2 * d, e1);

  const double perconc = 43.2 * (1 + nv) * u * std::pow(rh, zm - nv);
  // m makes the integral of m * y^(nv - zm) from 2 d to rh / 11.24 equal the uncapped load. A
  // negative e1 also turns the sign of top - bottom, so the quotient keeps its sign.
  double m = load.uncapped * e1 / (top - bottom);
  load.conc = m / perconc;
  const double edge = std::pow(2 * d / rh, -zm); // concentration beside the bed, as a multiple
  // With conc 10 and edge 20 the bed would see 200, so conc drops to 5. m must follow, because the
  // loads of all zones are built on it.
  if (load.conc * edge > 100) {
    load.conc = 100 / edge;
    m = load.conc * perconc;
  }

  // Equal concentrations where two zones meet fix the next coefficient: m * low^(-0.756 z) =
  // middle * low^(-z) leaves the power 0.244 z.
  const double middle = m * std::pow(low, 0.244 * z);
  const double upper = middle * std::pow(high, 0.5 * z);
  // The rate at the height 2 d, times a layer 2 d thick.
  load.bed = zoneload(m * bottom);
  load.lower = zoneload(m * (top - bottom) / e1);
  load.middle = zoneload(middle * (std::pow(high, e2) - std::pow(low, e2)) / e2);
  load.upper = zoneload(upper * (std::pow(rh, e3) - std::pow(high, e3)) / e3);
  return load;
}

sedload sed_tran_pot_tot_toffaleti_us(double d, double d65, double u, double sf, double rh, double ws,
                                      double visk, double tempf, double ustarp, double hidexp, double fbed,
                                      double fsus)
{
  if (ustarp < 1e-4 || rh < 0.001) return {};
  const toffaletizones load = computetoffaletizones(d, d65, u, sf, rh, ws, visk, tempf, ustarp);
  // Slow flows and coarse grains leave nothing in suspension.
  const double suspended = ustarp < 0.4 * ws || 22.48f * d > rh ? 0 : load.lower + load.middle + load.upper;
  const double factor = slugpershortton / hidexp;
  return splitload(fbed * load.bed * factor, fsus * suspended * factor);
}

} // namespace surface::sedimentlibrarymodule
