/*
 * Tells when grains start to move: as a critical Shields number by the dimensionless diameter, as
 * a critical velocity, or as a critical shear stress, also for mixtures with cohesive soil.
 * Further functions give factors that correct the critical shear for a sloping bed. Each formula
 * stands alone and keeps no state; only the variants in feet and in two dimensions convert their
 * arguments and call another one.
 */
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"

namespace surface::sedimentlibrarymodule {

double sed_crit_shields_brownlie(double dstar)
{
  // Tends to 0 for coarse grains, which leaves the constant 0.06.
  const double y = std::pow(dstar, -0.9);
  return 0.22 * y + 0.06 * std::pow(10, -7.7 * y);
}

double sed_crit_shields_soulsby(double dstar)
{
  return 0.3 / (1 + 1.2 * dstar) + 0.055 * (1 - std::exp(-0.02 * dstar));
}

double sed_crit_shields_vanrijn(double dstar)
{
  // Each limit belongs to the piece below it, and the pieces meet only roughly: 0.06 at 4, but
  // about 0.058 just above.
  if (dstar <= 4) return 0.24 / dstar;
  if (dstar <= 10) return 0.14 * std::pow(dstar, -0.64);
  if (dstar <= 20) return 0.04 * std::pow(dstar, -0.1);
  if (dstar <= 150) return 0.013 * std::pow(dstar, 0.29);
  return 0.055;
}

double sed_crit_shields_wu_wang(double dstar)
{
  if (dstar < 1.5) return 0.126 * std::pow(dstar, -0.44);
  if (dstar < 10) return 0.131 * std::pow(dstar, -0.55);
  if (dstar < 20) return 0.0685 * std::pow(dstar, -0.27);
  if (dstar < 40) return 0.0173 * std::pow(dstar, 0.19);
  if (dstar < 150) return 0.0115 * std::pow(dstar, 0.3);
  return 0.052;
}

double sed_crit_vel_vanrijn(double h, double d50, double d90)
{
  // Depths below d90 count as d90, so the logarithm stays at log10(4) or more and never turns
  // negative. With h = 1, d50 = 0.0003 and d90 = 0.001, all in m, the velocity is about 0.30 m/s.
  const double profile = std::log10(4 * atleast(h, d90) / d90);
  return d50 < 0.0005 ? 0.19 * std::pow(d50, 0.1) * profile : 8.5 * std::pow(d50, 0.6) * profile;
}

double sed_crit_vel_vanrijn_us(double h, double d50, double d90)
{
  return feetpermetre * sed_crit_vel_vanrijn(metresperfoot * h, metresperfoot * d50, metresperfoot * d90);
}

double sed_crit_vel_yang(const sedwater& water, const sedgrain& grain, double ustar, double ws)
{
  const double reynolds = ustar * grain.d / water.vk;
  if (!(reynolds < 70)) return 2.05 * ws;
  // Without the floor of 2 the denominator would reach zero at a Reynolds number of about 1.15.
  // Near 70 the bracket comes to 2.06, close to the constant above.
  return ws * (2.5 / (std::log10(atleast(reynolds, 2.0)) - 0.06) + 0.66);
}

double sed_crit_vel_qin(const sedwater& water, const sedgrain& grain, double h, double d10, double d60,
                        double d90, double dm)
{
  const double spread = d60 / d10;
  // The two branches meet at a spread of 2: 0.76059 - 0.68014 / 4.2353 = 0.6.
  const double compactness = spread < 2 ? 0.6 : 0.76059 - 0.68014 / (spread + 2.2353);
  const double weight = excessgravity(water, grain) * water.g * (grain.d + 2.5 * compactness * dm);
  return 1.5 * std::pow(h / d90, 1.0 / 6.0) * std::sqrt(weight);
}

double sed_crit_vel_komar_miller(const sedwater& water, const sedgrain& grain, double tp)
{
  const double weight = excessgravity(water, grain) * water.g;
  // The exponents yield a velocity in any consistent units, but the switch at 0.0005 takes the
  // diameter in metres.
  return grain.d < 0.0005 ? 0.24 * std::pow(weight, 0.66) * std::pow(grain.d, 0.33) * std::pow(tp, 0.33)
                          : 0.95 * std::pow(weight, 0.57) * std::pow(grain.d, 0.43) * std::pow(tp, 0.14);
}

double sed_crit_shear_dou(const sedwater& water, const sedgrain& grain, double h, double g0, double d25,
                          double slope)
{
  const double film = 2.31e-7;     // thickness of the water bound to a grain, m
  const double cohesion = 1.75e-6; // m3/s2
  const double d = grain.d;
  const double g = water.g * std::cos(slope);
  // Weight per volume of a settled deposit, against which g0 is measured, so g0 needs the same
  // unit. A deposit of half that weight keeps 0.5^2.5, about 0.18, of the cohesive part.
  const double stableweight = 0.68 * water.g * grain.rho * std::pow(d / 0.001, 0.08 + 0.014 * d / d25);
  const double packing = std::pow(g0 / stableweight, 2.5);
  return water.rho * 0.006230757 *
         (3.6 * excessgravity(water, grain) * g * d +
          packing * (g * h * film * std::sqrt(film / d) + cohesion) / d);
}

double sed_crit_shear_eros_mixed_lin(double taucecoh, double taucrnoncoh, double fraccoh, double fraccohmin,
                                     double fraccohmax)
{
  if (fraccoh < fraccohmin) return taucrnoncoh;
  // Equal limits never reach the division below, since one of the two tests then answers.
  if (!(fraccoh < fraccohmax)) return atleast(taucecoh, taucrnoncoh);
  return taucrnoncoh + (taucecoh - taucrnoncoh) * (fraccoh - fraccohmin) / (fraccohmax - fraccohmin);
}

double sed_crit_shear_eros_mixed_wu(double taucecoh, double taucrnoncoh, double fraccoh, double diamnoncohmm)
{
  if (!(fraccoh > 0)) return taucrnoncoh;
  // The first 5 % of cohesive soil raise the threshold by up to 1.25 * 0.05, or 6.25 % of the
  // difference. From there the weight leads on to taucecoh, which it reaches at fraccoh = 1.
  const double start = taucrnoncoh + 1.25 * (taucecoh - taucrnoncoh) * atmost(fraccoh, 0.05);
  const double weight =
      std::exp(-0.42 * std::exp(-3.38 * diamnoncohmm) * std::pow(atleast(1 - fraccoh, 0.0) / fraccoh, 1.2));
  return start + (taucecoh - start) * weight;
}

// sl is positive where the bed rises along the flow and st is the slope across it; level ground
// gives 1. With sl = -0.3, sr = 0.6 and no slope across, the factor is 0.5^0.745, about 0.60.
double sed_crit_cor_slope_dey(double sl, double st, double sr)
{
  // Nothing lies still on a slope beyond the angle of repose.
  return std::pow(atleast(1 + sl / sr, 0.0), 0.745) * std::pow(atleast(1 - std::abs(st) / sr, 0.0), 0.372);
}

double sed_crit_cor_slope_dey_2d(double sx, double sy, double sr, double ux, double uy, double um)
{
  const double speed = atleast(um, 0.000001);
  // Splits the slope into its parts along and across the flow; um has to be the length of (ux,
  // uy). Still water gives 0 for both and thus a factor of 1.
  return sed_crit_cor_slope_dey((sx * ux + sy * uy) / speed, (sy * ux - sx * uy) / speed, sr);
}

double sed_crit_cor_slope_lane(double shearx, double sheary, double dzdx, double dzdy, double tanphi)
{
  constexpr double tiny = 1e-16;
  const double shear = std::sqrt(atleast(shearx * shearx + sheary * sheary, tiny));
  // Positive where the shear points downhill. Without shear it is 0, and the whole slope counts as
  // across.
  const double fall = clamped(-(shearx * dzdx + sheary * dzdy) / shear, -tanphi, tanphi);
  const double across = atmost(std::sqrt(atleast(dzdx * dzdx + dzdy * dzdy - fall * fall, tiny)), tanphi);

  const double alpha = std::atan(fall);
  // Reaches 0 when the fall equals tanphi. With tanphi = 0.6, a fall of 0.3 gives about 0.48; a
  // rise of 0.3 gives 1.44, which the next line reduces by 0.7 to about 1.01.
  double along = std::cos(alpha) - std::sin(alpha) / tanphi;
  if (fall < 0) along *= 1 + fall;
  const double sideways =
      std::cos(std::atan(across)) * std::sqrt(atleast(1 - across * across / (tanphi * tanphi), tiny));
  return atleast(along, 0.0) * sideways;
}

} // namespace surface::sedimentlibrarymodule
