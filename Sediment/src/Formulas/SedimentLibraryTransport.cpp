/*
 * Computes the mass of sediment that a flow can carry per unit width, by a choice of published
 * formulas. A transport function typically tests a threshold of motion, forms the excess over it
 * and scales a power of that excess to a mass rate. The helpers at the top hold what several
 * formulas share, such as Laursen's load, Yang's regression and van Rijn's pair of loads. Formulas
 * that tell bed load from suspended load return both through splitload. Nothing is kept between
 * calls, so critical values must come from the caller, in units that match the other arguments.
 */
#include "Sediment/src/Formulas/SedimentLibraryTransport.h"

#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Formulas/SedimentLibraryStreamPower.h"

#include <cmath>

namespace surface::sedimentlibrarymodule {

namespace {

// The unit of Einstein's dimensionless transport rate.
double grainrate(const sedwater& water, const sedgrain& grain)
{
  // The root is a volume rate per unit width; the grain density makes it a mass rate.
  return grain.rho * std::sqrt(excessgravity(water, grain) * water.g * grain.d * grain.d * grain.d);
}

// Rises from 0 at half the critical shear to 1 at the whole.
double onset(double shear, double critical) { return clamped(2 * shear / critical - 1, 0, 1); }

double laursencopelandfunction(double x)
{
  // The pieces join: both give about 9 at x = 0.225, and 40 at x = 1. A change to one constant
  // would open a step in the load.
  if (x <= 0.225) return 7.04e15 * std::pow(x, 22.99);
  return x <= 1 ? 40 * x : 40 * std::pow(x, 1.843);
}

// Laursen's load for a value f of his function; what can't be a load counts as none.
double laursenload(const sedwater& water, const sedgrain& grain, double u, double h, double excess,
                   double exponent, double f)
{
  const double load = u * h * water.rho * std::pow(grain.d / h, 7.0 / 6.0) * std::pow(excess, exponent) * f;
  // NaN fails both comparisons, so it ends as 0 just like a negative or huge load.
  return load >= 0 && load <= 1e10 ? load : 0;
}

double kilincrichardson(double n, double u, double h, double keff, double psi)
{
  // Discharge per unit width and friction slope, each to its own power. u * h must not be
  // negative, since a fractional power of it would be NaN.
  return std::pow(u * h, 2.035) * std::pow(frictionslope(n, u, h), 1.664) * keff / psi;
}

// Coefficients of one regression. i yields the logarithm of the concentration at a stream power of
// 1, and j the slope of that logarithm against the logarithm of the power.
struct yangcoefficients {
  double i[3]; // of the sum, and of the logarithms of ws d / vk and ustar / ws
  double j[3];
};
constexpr yangcoefficients yangsand = {{5.435, -0.286, -0.457}, {1.799, -0.409, -0.314}};
constexpr yangcoefficients yanggravel = {{6.681, -0.633, -4.816}, {2.784, -0.305, -0.282}};
constexpr yangcoefficients yanghyperconcentrated = {{5.165, -0.153, -0.297}, {1.78, -0.36, -0.48}};

// power is the dimensionless stream power; the formula gives parts per million by weight.
double yangload(const yangcoefficients& coeff, const sedwater& water, const sedgrain& grain, double u,
                double h, double ustar, double ws, double power)
{
  // The logarithms need positive ws, ustar and power; callers return before this point when the
  // velocity doesn't exceed the critical one.
  const double a = std::log10(ws * grain.d / water.vk);
  const double b = std::log10(ustar / ws);
  const double i = coeff.i[0] + coeff.i[1] * a + coeff.i[2] * b;
  const double j = coeff.j[0] + coeff.j[1] * a + coeff.j[2] * b;
  // The exponent is the decimal logarithm of the concentration: 3 means 1000 parts per million,
  // thus a thousandth of the water's mass rate.
  return water.rho * u * h * std::pow(10, i + j * std::log10(power)) / 1e6;
}

double yangbysize(const sedwater& water, const sedgrain& grain, double sf, double u, double h, double ustar,
                  double ws, double ucr, double largestsand)
{
  if (u <= ucr) return 0;
  // largestsand is in the unit of grain.d. A grain of exactly that size still counts as sand.
  const auto& coeff = grain.d <= largestsand ? yangsand : yanggravel;
  return yangload(coeff, water, grain, u, h, ustar, ws, sf / ws * (u - ucr));
}

// van Rijn's suspended load, with a bed load that rises by the given power of the excess velocity.
sedload vanrijnload(const sedwater& water, const sedgrain& grain, double h, double uc, double dstar,
                    double ucr, double bedfactor, double bedpower, double fb, double fs)
{
  // Beyond this test mobility is positive, which its fractional powers need.
  if (uc <= ucr) return {};
  const double mobility = (uc - ucr) / std::sqrt(excessgravity(water, grain) * water.g * grain.d);
  const double flow = grain.rho * uc;
  return splitload(fb * bedfactor * flow * std::pow(mobility, bedpower) * h * std::pow(grain.d / h, 1.2),
                   fs * 0.012 * flow * std::pow(mobility, 2.4) * grain.d * std::pow(dstar, -0.6));
}

} // namespace

double sed_tran_pot_bed_meyer_peter_muller_gen(const sedwater& water, const sedgrain& grain, double thetap,
                                               double thetacr, double coeffmpm, double expmpm)
{
  // Written as a negation so that a NaN also returns 0. With thetap 0.097 and thetacr 0.047 the
  // excess is 0.05, and the coefficient 8 with the exponent 1.5 gives 0.089 grain rates.
  if (!(thetap > thetacr)) return 0;
  return grainrate(water, grain) * coeffmpm * std::pow(thetap - thetacr, expmpm);
}

double sed_tran_pot_tot_wilcock_crowe(const sedwater& water, const sedgrain& grain, double taub,
                                      double tauref)
{
  const double ratio = taub / tauref;
  if (ratio < 0.2) return 0;
  // Both branches give about 0.019 at the ratio 1.35. The upper one needs a ratio above 0.8 for a
  // positive base, so it can't be stretched down to the cutoff at 0.2.
  const double rate =
      ratio >= 1.35 ? 14 * std::pow(1 - 0.894 / std::sqrt(ratio), 4.5) : 0.002 * std::pow(ratio, 7.5);
  const double ustar = std::sqrt(taub / water.rho);
  // The rate is scaled by the cube of the shear velocity, not by the grain size, which acts only
  // through tauref.
  return rate * ustar * ustar * ustar / (excessgravity(water, grain) * water.g) * grain.rho;
}

double sed_tran_pot_bed_yalin(const sedwater& water, const sedgrain& grain, double taub, double thetacr)
{
  const double theta = sed_shear_to_shields(water, grain, taub);
  if (!(theta > thetacr)) return 0;
  // The test above keeps excess and a positive. At a = 0 the last factor would divide 0 by 0; for
  // positive a it lies between 0 and 1.
  const double excess = theta / thetacr - 1;
  const double a = 2.45 * excess * std::sqrt(thetacr) * std::pow(water.rho / grain.rho, 0.4);
  return grain.rho * std::sqrt(taub / water.rho) * grain.d * 0.635 * excess * (1 - std::log1p(a) / a);
}

double sed_trans_pot_bed_rickenmann(const sedwater& water, const sedgrain& grain, double thetap,
                                    double thetacr, double fr)
{
  // There is no early return: at or below thetacr the raised thetap cancels against it and the
  // product is 0.
  return 3.1 * grain.rho * std::sqrt(water.g * grain.d * grain.d * grain.d * thetap) *
         (atleast(thetap, thetacr) - thetacr) * fr;
}

double sed_tran_pot_tot_laursen_copeland(const sedwater& water, const sedgrain& grain, double u, double h,
                                         double taubp, double taucr, double ws, double coefflc, double explc)
{
  if (!(taubp > taucr && h > 1e-20)) return 0;
  // The grain shear taubp sets both the function's argument and the excess here, whereas
  // sed_tran_pot_tot_laursen takes the argument from the whole shear.
  const double f = laursencopelandfunction(std::sqrt(taubp / water.rho) / ws);
  return laursenload(water, grain, u, h, taubp / taucr - 1, explc, coefflc * f);
}

double sed_crit_shear_laursen_copeland(const sedwater& water, const sedgrain& grain, double taubp,
                                       double thetacrlc)
{
  const double thetap = sed_shear_to_shields(water, grain, taubp);
  // The critical value follows the grain's own Shields number up to 0.05: 0.04 gives 0.0323, while
  // 0.01 gives 0.0129 and is raised to 0.02. Above 0.05 the caller's thetacrlc takes over.
  return sed_shields_to_shear(water, grain,
                              thetap <= 0.05 ? atleast(0.647 * thetap + 0.0064, 0.02) : thetacrlc);
}

sedload sed_tran_pot_tot_laursen(const sedwater& water, const sedgrain& grain, double u, double h,
                                 double taubp, double taub, double taucr, double ws, double coeffl,
                                 double expl, double fb, double fs)
{
  if (!(taubp > taucr && h > 1e-20)) return {};
  const double x = std::sqrt(taub / water.rho) / ws;
  const double f = sed_laursen_function_tot(x);
  const double load = laursenload(water, grain, u, h, taubp / taucr - 1, expl, coeffl * f);
  // Must come before the division by f, because a load other than 0 implies that f isn't 0.
  if (load == 0) return {};
  // The bed's own curve is capped at f, so the share can't exceed 1 and the suspended rest can't
  // turn negative. At x = 1 the curve gives 9.3 and f is about 15.1, so some 62 % goes to the bed.
  const double bedshare = atmost(std::exp(0.24 * std::log(x) + 2.23), f) / f;
  return splitload(fb * bedshare * load, fs * (1 - bedshare) * load);
}

double sed_laursen_function_tot(double xi)
{
  // Logarithms of the function, in steps of 0.2 of the argument's logarithm.
  static constexpr double logf[] = {
      1.147878511167863,  1.195709109201968,  1.242692553668097,  1.291854161504202,  1.341400932507085,
      1.391279927827448,  1.441538312613953,  1.492133607103976,  1.543087041731916,  1.594408419792881,
      1.648567476965905,  1.702726534138928,  1.756928696482908,  1.811145630933783,  1.870773370895686,
      1.932695529865242,  2.000520434508602,  2.073708647604145,  2.155199696176811,  2.238638967543656,
      2.326180116641772,  2.442623264830132,  2.569285030437848,  2.713636003897858,  2.874392851597548,
      3.085655423502822,  3.337405936230701,  3.654503116480429,  3.986228696882404,  4.355219517243823,
      4.752913267182679,  5.174233674918328,  5.627992712255294,  6.114412955908568,  6.680061704147022,
      7.214521322140529,  7.631685750956955,  8.05921962814837,   8.442762211550352,  8.769392955895066,
      9.074117714950306,  9.334469235857181,  9.554341998457073,  9.732658658546148,  9.876864521196286,
      10.004324650799953, 10.121541353724613, 10.223939225245307, 10.304404947257558, 10.390462305897467,
      10.459936826935989, 10.521524801144206, 10.58211465050086,  10.640262654646863, 10.689848083549142,
      10.73274746627736,  10.778203288312364, 10.822708290383046};
  // The logarithms are natural ones. The 58 values span arguments from exp(-4.6) to exp(6.8),
  // about 0.01 to 900; start and step must change along with the table.
  return sed_interpolate_1d_regular_log(-4.6, 0.2, column(logf), xi);
}

double sed_laursen_function_tot_fit(double x)
{
  // Follows the table closely: at x = 1 it gives 15.2 against 15.1. It tends to 3.7 as x goes to
  // 0.
  return 10.1707 * x + 3.7 + 5556.8 * std::pow(x, 2.8477) / (std::pow(x, 2.5307) + 4255.8);
}

double sed_tran_pot_tot_kilinc_richardson_si(double n, double u, double h, double keff, double taubp,
                                             double taucrk, double psi)
{
  // Sets in at full strength once the critical shear is passed, unlike the version below.
  return taubp > taucrk ? 154221405.800614 * kilincrichardson(n, u, h, keff, psi) : 0;
}

double sed_tran_pot_tot_kilinc_richardson_us(double n, double u, double h, double keff, double taubp,
                                             double taucrk, double psi)
{
  if (!(taubp > 0.5 * taucrk)) return 0;
  // onset scales the load up gradually: at 0.75 of the critical shear it is 0.5. It is 0 at the
  // half, so the test above causes no jump.
  return 25581.68005 * kilincrichardson(n, u, h, keff, psi) * onset(taubp, taucrk);
}

double sed_tran_pot_tot_engelund_hansen(const sedwater& water, const sedgrain& grain, double u, double taub,
                                        double taucrk, double hidexp)
{
  if (!(taub > 0.5 * taucrk)) return 0;
  const double theta = sed_shear_to_shields(water, grain, taub);
  // sqrt(theta) * theta is theta to the power 1.5. A larger hidexp lowers the load in proportion.
  return 0.05 / hidexp * grain.rho * u * u * std::sqrt(grain.d / (water.g * excessgravity(water, grain))) *
         std::sqrt(theta) * theta * onset(taub, taucrk);
}

double sed_diam_engelund_hansen_us(double dft)
{
  // The two pieces nearly meet at 0.0059 ft, where both give about 0.0039 ft. A grain of 0.01 ft
  // becomes about 0.0055 ft.
  return dft < 0.0059 ? (1.0755 - 69.07 * dft) * dft + 7e-6 : 0.1086 * std::pow(dft, 0.6462);
}

double sed_tran_pot_tot_ackers_white(const sedwater& water, const sedgrain& grain, double h, double u,
                                     double ustar, double dstar, double hidexp, double critfac)
{
  double n = 0; // 1 for fine grains, which the whole shear moves, 0 for coarse ones
  double critical = 0.17;
  double m = 1.78;
  double c = 0.025;
  // The fine-grain expressions run into the coarse constants: at 60, n is about 0.004, critical
  // 0.17, m 1.78 and c 0.025. At dstar = 10, n is 0.44, critical 0.213 and m 2.35. Below 1 the
  // floor inside the logarithm holds n at 1.
  if (dstar < 60) {
    const double size = std::log10(atleast(dstar, 1.0));
    n = 1 - 0.56 * size;
    critical = atleast(0.23 / std::sqrt(dstar) + 0.14, 0.17);
    m = atleast(6.83 / dstar + 1.67, 1.78);
    c = std::pow(10, (2.79 - 0.98 * size) * size - 3.46);
  }
  critical *= critfac;

  // The logarithmic profile ends where the water is no deeper than a grain.
  const double grainvel = u / (std::sqrt(32.0) * std::log10(10 * atleast(h, grain.d) / grain.d));
  // Weighs the shear velocity against the grain velocity by the powers n and 1 - n: at n = 1 only
  // ustar counts, at n = 0 only grainvel.
  const double mobility = std::pow(ustar, n) * std::pow(grainvel, 1 - n) /
                          (hidexp * std::sqrt(excessgravity(water, grain) * water.g * grain.d));
  if (!(mobility > critical)) return 0;
  // Clay in a torrent overflows the power; the limits on all classes need a number.
  const double excess = atmost(std::pow(mobility / critical - 1, m), 1e200);
  // A ustar of 0 does no harm in the quotient: with n above 0 the mobility was 0 and the function
  // has returned, and with n = 0 the power is 1.
  return c * excess * grain.rho * grain.d * u * std::pow(u / ustar, n);
}

double sed_tran_pot_tot_yang(const sedwater& water, const sedgrain& grain, double sf, double u, double h,
                             double ustar, double ws, double ucr)
{
  return yangbysize(water, grain, sf, u, h, ustar, ws, ucr, 0.002);
}

double sed_tran_pot_tot_yang_us(const sedwater& water, const sedgrain& grain, double sf, double u, double h,
                                double ustar, double ws, double ucr)
{
  // 2 mm in feet, 0.002 / 0.3048, to match a diameter in ft.
  return yangbysize(water, grain, sf, u, h, ustar, ws, ucr, 0.006561679790026247);
}

double sed_tran_pot_tot_hyperconc_yang(const sedwater& mixture, const sedgrain& grain, double sf, double u,
                                       double h, double ustar, double wsm, double ucr)
{
  if (u <= ucr) return 0;
  // Here ucr only decides whether anything moves; the power uses the whole u, not u - ucr as in
  // yangbysize. The grain must be denser than the mixture, or the logarithm of the power has no
  // value.
  const double power = mixture.rho / ((grain.rho - mixture.rho) * wsm) * sf * u;
  return yangload(yanghyperconcentrated, mixture, grain, u, h, ustar, wsm, power);
}

double sed_tran_pot_bed_wu(const sedwater& water, const sedgrain& grain, double taubp, double taucrk,
                           double fb)
{
  if (!(taubp > taucrk)) return 0;
  // Twice the critical shear gives an excess of 1, and so 0.0053 grain rates.
  return fb * grainrate(water, grain) * 0.0053 * std::pow(taubp / taucrk - 1, 2.2);
}

double sed_tran_pot_sus_wu(const sedwater& water, const sedgrain& grain, double u, double taubp, double taub,
                           double wsk, double taucrk, double fs)
{
  // The excess below comes from the whole shear, yet the grain part must pass the threshold too,
  // so nothing is suspended while the bed load is 0 for want of shear.
  if (!(taubp > taucrk && taub > taucrk)) return 0;
  return fs * grainrate(water, grain) * 2.62e-5 * std::pow((taub / taucrk - 1) * u / wsk, 1.74);
}

sedload sed_tran_pot_tot_wu(const sedwater& water, const sedgrain& grain, double u, double taubp, double taub,
                            double wsk, double taucrk, double fb, double fs)
{
  return splitload(sed_tran_pot_bed_wu(water, grain, taubp, taucrk, fb),
                   sed_tran_pot_sus_wu(water, grain, u, taubp, taub, wsk, taucrk, fs));
}

sedload sed_tran_pot_tot_soulsby_vanrijn(const sedwater& water, const sedgrain& grain, double h, double uc,
                                         double dstar, double ucr, double fb, double fs)
{
  return vanrijnload(water, grain, h, uc, dstar, ucr, 0.005, 2.4, fb, fs);
}

sedload sed_tran_pot_tot_vanrijn(const sedwater& water, const sedgrain& grain, double h, double uc,
                                 double dstar, double ucr, double fb, double fs)
{
  // Shares the suspended part with the Soulsby version and differs in the bed load: three times as
  // large at a mobility of 1, equal near 3.4, and smaller beyond, because 1.5 is the lower power.
  return vanrijnload(water, grain, h, uc, dstar, ucr, 0.015, 1.5, fb, fs);
}

} // namespace surface::sedimentlibrarymodule
