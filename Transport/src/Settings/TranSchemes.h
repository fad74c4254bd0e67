// The functions that discretise advection and diffusion: coefficients of a face, and limiters.
#pragma once

#include <algorithm>
#include <cmath>

namespace surface::transportschemes {

// dk is the strength of diffusion at a face, fk the flow out of the cell. A lambda is the share of diffusion
// that a scheme keeps beside the flow, and a coef the weight of the neighbour in the cell's row (Patankar
// 1980).

inline constexpr double leastdiffusion = 1e-6;
inline double pecletnumber(double dk, double fk) { return std::abs(fk) / std::max(dk, leastdiffusion); }

inline double lambda_zero(double, double) { return 0; }
inline double lambda_upwind(double, double) { return 1; }
inline double lambda_hybrid(double dk, double fk) { return std::max(0.0, 1 - 0.5 * pecletnumber(dk, fk)); }
inline double lambda_powerlaw(double dk, double fk)
{
  const double base = 1 - 0.1 * pecletnumber(dk, fk), square = base * base;
  return std::max(0.0, square * square * base);
}
// Stops at a Peclet number of 1.
inline double lambda_exponential(double dk, double fk)
{
  const double peclet = std::min(pecletnumber(dk, fk), 1.0);
  return peclet == 0 ? 1 : peclet / std::expm1(peclet);
}

inline constexpr auto& coef_zero = lambda_zero;
inline double coef_diff(double dk, double) { return dk; }
inline double coef_upwind_adv(double, double fk) { return fk > 0 ? 0 : -fk; }
template <auto lambda>
double coef_scaled(double dk, double fk)
{
  return dk * lambda(dk, fk) + coef_upwind_adv(dk, fk);
}
inline constexpr auto& coef_upwind = coef_scaled<lambda_upwind>;
inline constexpr auto& coef_hybrid = coef_scaled<lambda_hybrid>;
inline constexpr auto& coef_powerlaw = coef_scaled<lambda_powerlaw>;
inline constexpr auto& coef_exponential = coef_scaled<lambda_exponential>;

// Limiters of the normalised upwind value. Outside (0, 1] the scheme is upwind.

inline bool ismonotone(double phin) { return phin > 0 && phin <= 1; }
// A line of this steepness up to the first break, QUICK from there to 3/4.
inline double gamma_quick(double phin, double firstbreak, double steepness)
{
  if (!ismonotone(phin)) return 0;
  if (phin <= firstbreak) return steepness * phin / (1 - phin);
  return phin <= 0.75 ? (3 - 2 * phin) / (4 - 4 * phin) : 1.5;
}
inline double gamma_gamma(double phin) { return ismonotone(phin) ? std::min(2 * phin, 1.0) : 0; }
inline double gamma_cubista(double phin) { return gamma_quick(phin, 0.375, 1.5); }
inline double gamma_alvsmart(double phin) { return gamma_quick(phin, 0.25, 2.5); }
inline double gamma_hoab(double phin)
{
  if (!ismonotone(phin)) return 0;
  if (phin <= 0.16666667) return 5 * phin / (1 - phin);
  if (phin <= 0.5) return 1;
  return phin <= 0.75 ? 0.5 / (1 - phin) : 2;
}

// Flux limiters of r, the gradient upwind over that across the face (Sweby 1984): 0 is upwind, 1 central.

// The least of some lines, not below 0.
inline double lowest(auto... lines) { return std::max(0.0, std::min({lines...})); }

inline double fluxlim_charm(double r) { return r > 0 ? r * (3 * r + 1) / ((r + 1) * (r + 1)) : 0; }
inline double fluxlim_harmonic(double r) { return (r + std::abs(r)) / (std::abs(r) + 1); }
inline double fluxlim_hcui(double r) { return 1.5 * (r + std::abs(r)) / (std::abs(r) + 2); }
inline double fluxlim_hquick(double r) { return r > 0 ? 4 * r / (r + 3) : 0; }
inline double fluxlim_koren(double r) { return lowest(2 * r, 0.666666667 * r + 0.333333333, 2.0); }
inline double fluxlim_minmod(double r) { return lowest(1.0, r); }
inline double fluxlim_muscl(double r) { return lowest(2 * r, 0.5 * r + 0.5, 2.0); }
inline double fluxlim_osher(double r) { return lowest(2.0, r); }
inline double fluxlim_ospre(double r) { return r > 0 ? 1.5 * (r * r + r) / (r * r + r + 1) : 0; }
inline double fluxlim_smart(double r) { return lowest(2 * r, 0.75 * r + 0.25, 4.0); }
inline double fluxlim_cubista(double r) { return lowest(1.5 * r, 0.75 * r + 0.25, 1.5); }
inline double fluxlim_superbee(double r) { return std::max(lowest(1.0, 2 * r), lowest(2.0, r)); }
inline double fluxlim_umist(double r) { return lowest(2 * r, 0.75 * r + 0.25, 0.25 * r + 0.75, 2.0); }
inline double fluxlim_vanalbada(double r) { return r > 0 ? (r * r + r) / (r * r + 1) : 0; }
inline double fluxlim_waceb(double r) { return lowest(2 * r, 0.75 * r + 0.25, 2.0); }

// For cells of unequal size; l is 2 where they are equal.
inline double fluxlimne_harmonic(double r, double l)
{
  return 0.5 * l * (r + std::abs(r)) / (l - 1 + std::abs(r));
}
inline double fluxlimne_koren(double r, double l) { return lowest(l * r, 0.333333333 * r + 0.1666666667, l); }
inline double fluxlimne_muscl(double r, double l) { return lowest(l * r, l, 0.25 * l * (r + 1)); }
inline double fluxlimne_superbee_l(double r, double l) { return std::max(lowest(1.0, l * r), lowest(l, r)); }
inline double fluxlimne_waceb(double r, double l) { return lowest(l * r, l * (0.375 * r + 0.125), l); }

// A cell's slope from those on its two sides.

inline constexpr double leastslopesquared = 1e-15;
inline bool disagree(double s1, double s2) { return s1 * s2 < leastslopesquared; }

inline double limslope_fromm(double s1, double s2) { return 0.5 * (s1 + s2); }
inline double limslope_vanleer(double s1, double s2)
{
  return disagree(s1, s2) ? 0 : 2 * s1 * s2 / (s1 + s2);
}
inline double limslope_vanalbada(double s1, double s2)
{
  return (s1 * (s2 * s2 + leastslopesquared) + s2 * (s1 * s1 + leastslopesquared)) /
         (s1 * s1 + s2 * s2 + 2 * leastslopesquared);
}
inline double limslope_superbee(double s1, double s2)
{
  const double a = std::abs(s1), b = std::abs(s2);
  return disagree(s1, s2) ? 0 : std::copysign(std::min(std::max(a, b), 2 * std::min(a, b)), s1);
}
inline double limslope_dbleminmod(double s1, double s2)
{
  const double a = std::abs(s1), b = std::abs(s2);
  return disagree(s1, s2) ? 0 : std::copysign(std::min({2 * a, 2 * b, 0.5 * (a + b)}), s1);
}

// Factors on the central slope, from the ratio of the two sides' slopes.
template <auto fluxlim>
double slopelim(double r)
{
  return r > 0 ? 2 * fluxlim(r) / (1 + r) : 0;
}
inline constexpr auto& slopelim_vanleer = slopelim<fluxlim_harmonic>;
inline constexpr auto& slopelim_vanalbada = slopelim<fluxlim_vanalbada>;
inline constexpr auto& slopelim_muscl = slopelim<fluxlim_muscl>;
inline constexpr auto& slopelim_minmod = slopelim<fluxlim_minmod>;
inline constexpr auto& slopelim_minmodfun = fluxlim_minmod;
inline double slopelim_venkatakrishnan(double r)
{
  return std::max(0.0, (r * r + 2 * r + 0.001) / (r * r + r + 2.001));
}

// A cell's source or sink from the rates on its wet and its dry area; areainv is 1 over the whole.
inline double sourcearea_none(double, double, double, double) { return 0; }
inline double sourcearea_wet(double srcwet, double, double, double areawet) { return srcwet * areawet; }
inline double sourcearea_dry(double, double srcdry, double areainv, double areawet)
{
  return srcdry * (1 / areainv - areawet);
}
inline double sourcearea_wetdry(double srcwet, double srcdry, double areainv, double areawet)
{
  return srcwet * areawet + sourcearea_dry(srcwet, srcdry, areainv, areawet);
}
inline constexpr auto& sinkarea_none = sourcearea_none;
inline constexpr auto& sinkarea_wet = sourcearea_wet;
inline constexpr auto& sinkarea_wetdry = sourcearea_wetdry;

} // namespace surface::transportschemes
