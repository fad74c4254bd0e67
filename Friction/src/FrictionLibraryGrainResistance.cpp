/*
 * Finds the share of the bed shear that falls to the grains by repeated approximation, as the
 * logarithmic profile holds the unknown on both sides. One search takes Newton steps on the
 * radius. The other passes one grainflow through a rough, a smooth and a transitional wall, in
 * that order, and a later stage hands back the earlier result where its own wall doesn't apply.
 */
#include "Friction/src/FrictionLibraryGrainResistance.h"

#include "Friction/src/FrictionLibraryInterpolation.h"

#include <cmath>
#include <iterator>

namespace surface::frictionlibrarymodule {

iteratedvalue grainradius(double g, double u, double sf, double d84)
{
  // Without the floor, a level or adverse slope would put zero or a negative number under the
  // power below.
  const double gs = g * atleast(sf, 1e-5);
  double radius = 0.0472 * u * std::sqrt(u) * std::pow(3.5 * d84, 0.25) / std::pow(gs, 0.75);
  if (radius < 0.01) return {radius, 0};
  for (int pass = 1; pass <= 10; ++pass) {
    const double ustar = std::sqrt(gs * radius);
    const double excess = u / ustar - 3.28 - 5.75 * std::log10(radius / d84);
    // Newton's step: excess changes with the radius by -(u + 5 ustar) / (2 ustar radius), where 5
    // stands for 2 * 5.75 / ln 10 = 4.99.
    const double step = excess * 2 * ustar * radius / (u + 5 * ustar);
    radius += step;
    if (std::abs(step) < 0.01 * radius) return {radius, pass};
  }
  return {radius, 11};
}

namespace {

struct grainflow {
  double u;
  double gs; // gravity times slope
  double visk;
  double ks;
  int passes = 0; // so far

  double radius(double ustar) const { return ustar * ustar / gs; }
  // Roughness height over the thickness of the viscous sublayer.
  double roughness(double ustar) const { return ks * ustar / (11.6 * visk); }
  // A profile of 100 gives u / 11.5, but one of 0.1 gives -u / 5.75: below 1 the result is
  // negative.
  double shearvelocity(double profile) const { return u / (5.75 * std::log10(profile)); }
};

constexpr double roughprofile = 12.27f; // meant in single precision

bool issettled(double value, double last) { return std::abs(1 - value / last) < 0.01; }

double roughbed(grainflow& flow, double start)
{
  double ustar = start;
  double fallback = start;
  for (int pass = 1; pass <= 40; ++pass) {
    ++flow.passes;
    const double last = ustar;
    ustar = flow.shearvelocity(roughprofile * flow.radius(last) / flow.ks);
    if (issettled(ustar, last)) break;
    if (!(ustar > 0)) ustar = fallback *= 0.5;
  }
  return ustar;
}

double smoothbed(grainflow& flow, double rough)
{
  double ustar = 0.169;
  for (int pass = 1; pass <= 20; ++pass) {
    if (flow.roughness(ustar) >= 5) return rough;
    ++flow.passes;
    const double last = ustar;
    const double profile = 3.67 * flow.radius(last) * last / flow.visk;
    if (!(profile > 0)) return 0;
    ustar = flow.shearvelocity(profile);
    if (issettled(ustar, last)) break;
  }
  return ustar;
}

double transition(grainflow& flow, double smooth)
{
  // Correction of the logarithmic profile by the roughness.
  static constexpr double ksda[] = {0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1.0, 1.2,  1.4,
                                    1.6, 1.8, 2.0, 3.0, 4.0, 5.0, 6.0, 7.0, 8.0, 9.0, 10.0, 100.0};
  static constexpr double xa[] = {0.2, 0.69, 1.0,  1.23, 1.38, 1.48, 1.55, 1.59, 1.61, 1.615, 1.6, 1.56,
                                  1.5, 1.44, 1.39, 1.19, 1.1,  1.06, 1.03, 1.02, 1.01, 1.005, 1.0, 1.0};
  constexpr int points = std::size(ksda);

  double ustar = smooth < 1e-10 ? 0.1 : smooth;
  for (int pass = 1; pass <= 20; ++pass) {
    const double roughness = flow.roughness(ustar);
    // Outside this range the value handed in stands, even when a later pass is the one that leaves
    // it.
    if (roughness <= 0.1 || roughness >= 10) return smooth;
    ++flow.passes;
    const double last = ustar;
    // A roughness of 0.25 lies halfway between 0.2 and 0.3, so x is (0.69 + 1.0) / 2 = 0.845.
    const double x = fric_interp_1d_irreg_lin({ksda, points}, {xa, points}, roughness);
    ustar = flow.shearvelocity(roughprofile * flow.radius(smooth) * x / flow.ks);
    if (issettled(ustar, last)) break;
  }
  return ustar;
}

} // namespace

iteratedvalue grainshearvelocity(double g, double u, double slope, double visk, double d65, double start)
{
  grainflow flow{u, g * slope, visk, d65};
  // The passes are read in the next statement, once all three searches have added to them.
  const double ustar = transition(flow, smoothbed(flow, roughbed(flow, start)));
  return {ustar, flow.passes};
}

} // namespace surface::frictionlibrarymodule
