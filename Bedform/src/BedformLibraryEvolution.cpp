/*
 * Moves the height, length and direction of ripples toward those that the present current would
 * leave. Both entry points at the end turn the current into a grain Shields number, return unless
 * it exceeds the critical one, and derive the equilibrium from the largest ripple for the grain.
 * With a time step, growth rates follow and the state relaxes toward that equilibrium; without
 * one, the equilibrium overwrites the state.
 */
#include "Bedform/src/BedformLibraryEvolution.h"

#include "Friction/src/FrictionLibraryConversions.h"

namespace surface::bedformlibrarymodule {

bedformsize bedform_ripple_equil_soulsby_whitehouse(double thetacp, double dstar, const bedformsize& max)
{
  const double size = std::pow(dstar, -1.3);
  // The branches nearly meet at dstar 1.58: size is about 0.552 there, which gives 0.916 and
  // 1.247.
  const double washout = dstar > 1.58 ? 1.66 * size : 0.916;
  const double breakoff = dstar > 1.58 ? 2.26 * size : 1.25;
  if (thetacp <= washout) return max;
  if (thetacp > breakoff) return {0, max.len};
  // Between the limits the height falls linearly: with 0.916 and 1.25, a thetacp of 1.083 leaves
  // half of it.
  return {max.hgt * (breakoff - thetacp) / (breakoff - washout), max.len};
}

ripplegrowth bedform_ripple_adapt_soulsby_whitehouse(const sedwater& water, const sedgrain& grain,
                                                     double thetacp, double thetacr, const bedformsize& max)
{
  // Needs thetacp of at least thetacr, or the root below is NaN.
  const double excess = thetacp - thetacr;
  const double transport = std::sqrt(excess) * excess;
  const double share = transport / (2.5 + transport);
  const double weight = excessgravity(water, grain) * water.g;
  return {20 * share, 12 * share, max.hgt * max.len / std::sqrt(weight * grain.d * grain.d * grain.d)};
}

// The exact solution of dH/dt = growth (Heq - H) - decay H, for heights as vectors along their directions.
void bedform_ripple_timestep_soulsby_whitehouse(const ripplestate& equilibrium, ripplestate& ripple,
                                                const ripplegrowth& growth, double dt,
                                                const bioturbation& animals)
{
  const bool isdisturbed = animals.tbhalf > 1e-10;
  const double rate = growth.betahgt / growth.te;
  const double decay = isdisturbed ? 1 / (5193.7 * animals.tbhalf) : 0; // 3600 s / ln 2
  // Growth and decay balance at this lower height; equal rates leave half the equilibrium. Folding
  // decay into the goal makes one exponential step exact for any dt, without overshoot.
  const double goal = isdisturbed ? rate / (rate + decay) * equilibrium.hgt : equilibrium.hgt;
  const double share = 1 - std::exp(-(rate + decay) * dt);
  const auto advanced = [&](double component, double goalcomponent) {
    return component + (goalcomponent - component) * share;
  };
  // Components let a reversed current shrink the ripples through zero height and build them up
  // again the other way, instead of swinging them round.
  const double x = advanced(ripple.hgt * std::sin(ripple.dir), goal * std::sin(equilibrium.dir));
  const double y = advanced(ripple.hgt * std::cos(ripple.dir), goal * std::cos(equilibrium.dir));

  ripple.hgt = std::sqrt(x * x + y * y);
  if (isdisturbed) ripple.hgt = atleast(ripple.hgt, animals.riphgtbio);
  ripple.len += (equilibrium.len - ripple.len) * (1 - std::exp(-growth.betalen / growth.te * dt));
  // The sine part comes first because x holds the sines. The result lies between -pi and pi,
  // whatever range the caller used.
  ripple.dir = std::atan2(x, y);
}

namespace {

double grainshields(const sedwater& water, const sedgrain& grain, const ripplecurrent& current)
{
  const double drag = frictionlibrarymodule::fric_conv_length2drag_logvel(grain.d / 12, current.h);
  return drag * current.uc * current.uc / (excessgravity(water, grain) * water.g * grain.d);
}

ripplestate equilibriumripple(double thetacp, double dstar50, double dc, const bedformsize& max)
{
  const bedformsize size = bedform_ripple_equil_soulsby_whitehouse(thetacp, dstar50, max);
  return {size.hgt, size.len, dc};
}

} // namespace

void bedform_ripple_soulsby_whitehouse(const sedwater& water, const sedgrain& grain, double dstar50,
                                       double thetacr, const ripplecurrent& current,
                                       const bioturbation& animals, ripplestate& ripple, double dt)
{
  const double thetacp = grainshields(water, grain, current);
  // Written as a negation so that NaN returns too. Past it the excess is positive, as the growth
  // rates need.
  if (!(thetacp > thetacr)) return;
  const bedformsize max = bedform_ripple_max_soulsby(grain.d);
  bedform_ripple_timestep_soulsby_whitehouse(
      equilibriumripple(thetacp, dstar50, current.dc, max), ripple,
      bedform_ripple_adapt_soulsby_whitehouse(water, grain, thetacp, thetacr, max), dt, animals);
}

void bedform_ripple_soulsby_whitehouse(const sedwater& water, const sedgrain& grain, double dstar50,
                                       double thetacr, const ripplecurrent& current, ripplestate& ripple)
{
  const double thetacp = grainshields(water, grain, current);
  if (!(thetacp > thetacr)) return;
  ripple = equilibriumripple(thetacp, dstar50, current.dc, bedform_ripple_max_soulsby(grain.d));
}

} // namespace surface::bedformlibrarymodule
