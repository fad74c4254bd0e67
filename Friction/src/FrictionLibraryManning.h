// Manning coefficients of grain beds and of beds with bedforms. Names that end in _us take ft, s and slug and
// give the coefficient for ft (FrictionLibraryConversions.h); the others take m, s and kg, or any consistent
// units where they hold no dimensional constant.
#pragma once

#include "Common/src/WaterAndGrain.h"
#include "Friction/src/FrictionLibraryConversions.h"
#include "Friction/src/FrictionLibraryGrainResistance.h"

namespace surface::frictionlibrarymodule {

// Grains, by a diameter that so many per cent are finer than. Silt counts as sand of 0.065 mm.
inline constexpr double finestdiameter = 6.5e-5;                                                    // m
inline double fric_rough_grain_man_karim(double d50) { return 0.040273651 * std::pow(d50, 0.126); } // 1995
inline double fric_rough_grain_man_karim_us(double d50) { return 0.023335218 * std::pow(d50, 0.126); }
inline double fric_rough_grain_man_strickler(double d50) // 1923
{
  return 0.0414 * sixthroot(atleast(d50, finestdiameter));
}
inline double fric_rough_grain_man_strickler_us(double d50)
{
  return 0.0229 * sixthroot(atleast(d50, 0.00021325));
}
inline double fric_rough_grain_man_meyer_peter_muller(double d90) // 1948
{
  return 0.038461538461538 * sixthroot(atleast(d90, finestdiameter));
}
inline double fric_rough_grain_man_meyer_peter_muller_us(double d90)
{
  return manningtofeet * fric_rough_grain_man_meyer_peter_muller(metresperfoot * d90);
}
inline double fric_rough_grain_man_li_liu(double d50) // 1963
{
  return 0.05 * sixthroot(atleast(d50, finestdiameter));
}
inline double fric_rough_grain_man_li_liu_us(double d50)
{
  return manningtofeet * fric_rough_grain_man_li_liu(metresperfoot * d50);
}

// Limerinos (1970). The curve has its minimum near the floor of the radius, and is of no use below.
inline double limerinosmanning(double factor, double rh, double d84)
{
  const double r = atleast(rh, 110 * d84);
  return factor * sixthroot(r) / (2 * std::log10(r / d84) + 1.16);
}
inline double fric_rough_grain_man_limerinos(double rh, double d84)
{
  return limerinosmanning(0.112877788699, rh, d84);
}
inline double fric_rough_grain_man_limerinos_us(double rh, double d84)
{
  return limerinosmanning(0.062318354048732, rh, d84);
}

inline double fric_rough_grain_man_schlichting(double g, double vk, double h, double ustar, double d90)
{
  return fric_conv_drag2man(g, fric_factor_schlichting(vk, h, ustar, d90) / 8, h, 1e20);
}
inline double fric_rough_grain_man_toffaletti_us(double g, double rh, double u, double slope, double visk,
                                                 double d65)
{
  return fric_grain_shear_velocity_toffaletti_us(g, u, slope, visk, d65) * sixthroot(rh) /
         (atleast(u, 1e-5) * std::sqrt(g));
}

// Grains and bedforms. The grain is the median one, and cmangrain the Manning coefficient of the grains.

// Brownlie (1983). sigma is the geometric standard deviation of the diameters.
inline double brownliemanning(const sedwater& water, const sedgrain& grain, double rh, double u, double sf,
                              double sigma, double cmangrain)
{
  const double froude = u / std::sqrt(excessgravity(water, grain) * water.g * grain.d);
  const double r = rh / grain.d;
  if (sf > 0.006 || froude > 1.74 / std::cbrt(sf))
    return 1.0213 * std::pow(r, 0.0662) * std::pow(sf, 0.0395) * std::pow(sigma, 0.1282) * cmangrain;
  return 1.694 * std::pow(r, 0.1374) * std::pow(sf, 0.1112) * std::pow(sigma, 0.1605) * cmangrain;
}
inline double fric_rough_total_man_brownlie(const sedwater& water, const sedgrain& grain, double rh, double u,
                                            double sf, double sigma, double cmangrain)
{
  const double n = brownliemanning(water, grain, rh, u, sf, sigma, cmangrain);
  return atleast(atmost(n, 0.1), atleast(cmangrain, 0.005));
}
// Unlike the metric form, this one holds rough grains below the cap too.
inline double fric_rough_total_man_brownlie_us(const sedwater& water, const sedgrain& grain, double rh,
                                               double u, double sf, double sigma, double cmangrain)
{
  const double n = brownliemanning(water, grain, rh, u, sf, sigma, cmangrain);
  return atleast(atmost(atleast(n, cmangrain), 0.067298438497551), 0.003364921924878);
}

// Karim (1995), by the height of the dunes.
inline double karimmanning(double factor, double h, double d50, double dhgt)
{
  const double depth = atleast(h, atleast(2 * dhgt, 1e-10));
  const double form = atmost(1.2 + 8.92 * dhgt / depth, 4.5);
  return factor * std::pow(d50, 0.126) * std::pow(form, 0.465);
}
inline double fric_rough_total_man_karim(double h, double d50, double dhgt)
{
  return karimmanning(0.037, h, d50, dhgt);
}
inline double fric_rough_total_man_karim_us(double h, double d50, double dhgt)
{
  return karimmanning(0.02143841121266, h, d50, dhgt);
}

// Wu and Wang (1999), by the grain shear stress and the critical one.
inline double fric_rough_total_man_wu_wang(const sedwater& water, const sedgrain& grain, double h, double u,
                                           double taubp, double taucr50, double cmangrain)
{
  if (h < 10 * grain.d || u < 1e-5) return cmangrain;
  const double froude = atleast(u / std::sqrt(water.g * atleast(h, 400 * grain.d)), 1e-10);
  const double excess = clamped(taubp / taucr50, 1e-10, 55);
  const double a = 8 * (1 + 0.0235 * std::pow(excess, 1.25)) / std::cbrt(excess);
  return atleast(sixthroot(grain.d) / (std::sqrt(water.g) * std::cbrt(froude) * a), cmangrain);
}

} // namespace surface::frictionlibrarymodule
