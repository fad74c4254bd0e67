/*
 * Computes how fast sediment settles, first for a single grain, then among other grains, then as
 * flocs. The grain laws balance submerged weight against viscous and form drag, most of them in
 * closed form and one by iteration. The hindered and floc laws start from a velocity the caller
 * already has and correct or replace it. Variants for other units convert their arguments or
 * bounds and reuse the same formula, so a change to a law reaches both.
 */
#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"

#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"
#include "UnitConversion/src/UnitConversion.h"

namespace surface::sedimentlibrarymodule {

double sed_fallvel_grain_rubey(const sedwater& water, const sedgrain& grain)
{
  const double weight = excessgravity(water, grain) * water.g * grain.d;
  const double viscous = 36 * water.vk * water.vk / (weight * grain.d * grain.d);
  return (std::sqrt(viscous + 0.6666666667) - std::sqrt(viscous)) * std::sqrt(weight);
}

double sed_fallvel_grain_zhang(const sedwater& water, const sedgrain& grain)
{
  const double viscous = 13.95 * water.vk / grain.d;
  // The positive root of w * w + 2 * viscous * w = 1.09 * excessgravity * g * d, so viscous drag
  // rules small grains and form drag large ones.
  return std::sqrt(viscous * viscous + 1.09 * excessgravity(water, grain) * water.g * grain.d) - viscous;
}

double sed_fallvel_grain_cheng(const sedwater& water, const sedgrain& grain, double dstar)
{
  const double x = std::sqrt(25 + 1.2 * dstar * dstar) - 5;
  return water.vk / grain.d * std::sqrt(x) * x;
}

// The drag coefficient 24 / Re + 3 / sqrt(Re) + 0.34 against the weight, by Newton's method.
double sed_fallvel_grain_fair(const sedwater& water, const sedgrain& grain)
{
  // With Re = w * d / vk, the drag coefficient times w squared becomes a * w + b * w^1.5 + c *
  // w^2, which has to equal weight. The step below divides the remainder by the derivative of that
  // sum.
  const double a = 24 * water.vk / grain.d;
  const double b = 3 * std::sqrt(water.vk / grain.d);
  const double c = 0.34;
  const double weight = 4.0 / 3.0 * water.g * excessgravity(water, grain) * grain.d;
  double w = 280000 * grain.d * grain.d;
  for (int pass = 1; pass <= 40; ++pass) {
    const double root = std::sqrt(w);
    const double step = (a * w + b * w * root + c * w * w - weight) / (a + 1.5 * b * root + 2 * c * w);
    if (std::abs(step) <= 0.0001 * w) break;
    // Halving replaces a step that would take w to zero or below, where the square root in the
    // next pass would fail.
    w = w <= step ? 0.5 * w : w - step;
  }
  return w;
}

double sed_fallvel_dietrich(const sedwater& water, const sedgrain& grain, double csf, double p)
{
  const double weight = excessgravity(water, grain) * water.g;
  const double x = std::log10(weight * grain.d * grain.d * grain.d / (water.vk * water.vk));
  const double size = -3.76715 + x * (1.92944 + x * (-0.09815 + x * (-0.00575 + x * 0.00056)));
  const double t = std::tanh(x - 4.6);
  // The logarithm in shape needs q below 0.85, so csf has to exceed 0.15. For csf 1 and p 6 both
  // corrections vanish: q is 0, and the exponent of roundness is 1 - 2.5 / 2.5 = 0.
  const double q = 1 - csf;
  const double shape =
      std::log10(1 - q / 0.85) - std::pow(q, 2.3) * t + 0.3 * (0.5 - csf) * q * q * (x - 4.6);
  const double roundness = std::pow(0.65 - csf / 2.83 * t, 1 + (3.5 - p) / 2.5);
  return std::pow(roundness * std::pow(10, size + shape) * weight * water.vk, 0.3333333333333);
}

double sed_fallvel_grain_wu_wang(const sedwater& water, const sedgrain& grain, double sp, double dstar)
{
  const double m = 53.5 * std::exp(-0.65 * sp);
  const double n = 5.65 * std::exp(-2.5 * sp);
  const double exponent = 0.7 + 0.9 * sp;
  const double size = 1.333333333333 * n / (m * m) * dstar * dstar * dstar;
  return m * water.vk / (n * grain.d) *
         std::pow(std::sqrt(0.25 + std::pow(size, 1 / exponent)) - 0.5, exponent);
}

double sed_fallvel_grain_soulsby(const sedwater& water, const sedgrain& grain, double dstar, double cv)
{
  // The concentration only scales the cubed diameter; at cv = 0 the factor is 1 and the law is
  // that of a lone grain.
  const double hindered = std::pow(1 - cv, 4.7) * dstar * dstar * dstar;
  return water.vk / grain.d * (std::sqrt(10.36 * 10.36 + 1.049 * hindered) - 10.36);
}

double vanrijnfallvelocity(const sedwater& water, const sedgrain& grain, double finest, double coarsest)
{
  const double weight = excessgravity(water, grain) * water.g * grain.d;
  // For small grains the middle law tends to weight * d / (20 * vk), not 18, which is why the
  // velocity jumps at this bound.
  if (grain.d <= finest) return weight * grain.d / (18 * water.vk);
  if (grain.d > coarsest) return 1.1 * std::sqrt(weight);
  const double viscous = water.vk / grain.d;
  return 10 * viscous * (std::sqrt(1 + 0.01 * weight / (viscous * viscous)) - 1);
}

double sed_fallvel_grain_vanrijn(const sedwater& water, const sedgrain& grain)
{
  return vanrijnfallvelocity(water, grain, 0.0001, 0.001);
}

double sed_fallvel_grain_vanrijn_us(const sedwater& water, const sedgrain& grain)
{
  // The same 0.1 and 1 mm in feet; the laws themselves hold in any consistent units.
  return vanrijnfallvelocity(water, grain, 0.0003280839895013123, 0.003280839895013123);
}

double sed_fallvel_hindered_kumbhakar(const sedwater& water, const sedgrain& grain, double ws0, double c)
{
  const double reynolds = ws0 * grain.d / water.vk;
  const double x = std::pow(reynolds / (c * excessgravity(water, grain)), 0.45);
  // The exponent runs from 2.41 for large x, that is for dilute water, to 2.41 - 2 * ln(0.17),
  // about 5.95, as x nears zero.
  return ws0 * std::pow(1 - c, 2.41 - 2 * std::log(1 - 0.83 * std::exp(-3.84 * x)));
}

// The velocity rises with the concentration up to a peak and falls beyond it.
double sed_fallvel_floc_hwang_si(double wsd, double c, double a, double b, double cm, double cn, double ft)
{
  // Setting the derivative of c^cn / (c * c + b * b)^cm to zero puts the peak at c = b / sqrt(r -
  // 1), which needs 2 * cm above cn. With cm = cn = 1, r is 2 and the peak is ft * a / (2 * b), at
  // c = b.
  const double r = 2 * cm / cn;
  const double peak = ft * a * std::pow(b, cn - 2 * cm) * std::pow(r - 1, cm - 0.5 * cn) / std::pow(r, cm);
  if (wsd >= peak || c <= 1e-30) return wsd;
  const double ws = ft * a * std::pow(c, cn) / std::pow(c * c + b * b, cm);
  const double peakconc = b / std::sqrt(r - 1);
  // Before the peak flocs never settle slower than the dispersed grains; beyond it the velocity
  // may drop, but to no less than a hundredth of wsd.
  if (c < peakconc && ws < wsd) return wsd;
  if (c > peakconc && ws < 0.01 * wsd) return 0.01 * wsd;
  return ws;
}

double sed_fallvel_floc_hwang_us(double wsd, double c, double a, double b, double cm, double cn, double ft)
{
  return feetpermetre * sed_fallvel_floc_hwang_si(metresperfoot * wsd, kilogramsperm3 * c, metresperfoot * a,
                                                  kilogramsperm3 * b, cm, cn, ft);
}

double sed_fallvel_floc_curve(double wsd, double c, View1<const double> cdat, View1<const double> wsfdat,
                              View1<const double> logcdat, View1<const double> logwsfdat, int indmax,
                              double ft)
{
  const int numdat = cdat.size();
  if (c < cdat(1)) {
    if (wsd >= wsfdat(1)) return wsd;
    // Blends linearly from the first measured velocity towards wsd as the water clears: with
    // cdat(1) = 0.2 and c = 0.05, dilution is 0.75. Zero concentration also ends here, before any
    // logarithm is taken.
    const double dilution = (cdat(1) - c) / cdat(1);
    return ft * ((1 - dilution) * wsfdat(1) + dilution * wsd);
  }
  if (c >= cdat(numdat)) return ft * wsfdat(numdat);
  // Linear in the logarithms means a power law between measured points. The floor at wsd then
  // applies only to concentrations below the peak's row.
  const double ws = ft * std::exp(sed_interpolate_1d_irregular_linear(logcdat, logwsfdat, std::log(c)));
  return c < cdat(indmax) ? atleast(ws, wsd) : ws;
}

double sed_fall_vel_floc_temp_cor_wu(double tr, double tc)
{
  const auto viscosity = [](double t) { return 1.785 + t * (-0.0584 + t * (0.00116 - t * 0.0000102)); };
  // Velocity goes inversely with viscosity, so water colder than in the measurement slows the
  // flocs: tr 20 and tc 0 give 0.999 / 1.785, about 0.56.
  return viscosity(tr) / viscosity(tc);
}

double sed_fall_vel_floc_temp_cor_wu_us(double tr, double tc)
{
  using unitconversionmodule::fahrenheit2celsius;
  return sed_fall_vel_floc_temp_cor_wu(fahrenheit2celsius(tr), fahrenheit2celsius(tc));
}

} // namespace surface::sedimentlibrarymodule
