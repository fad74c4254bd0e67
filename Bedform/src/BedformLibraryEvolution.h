// Ripples that grow, turn and decay with time (Soulsby and Whitehouse, 2005). Directions are in radians; the
// caller chooses where they count from.
#pragma once

#include "Bedform/src/BedformLibrary.h"

namespace surface {

struct ripplestate {
  double hgt = 0;
  double len = 0;
  double dir = 0;
};

namespace bedformlibrarymodule {

// Ripples that the grain Shields number thetacp would leave in the end: strong currents wash them out.
bedformsize bedform_ripple_equil_soulsby_whitehouse(double thetacp, double dstar, const bedformsize& max);

// Growth takes te / betahgt for the height and te / betalen for the length.
struct ripplegrowth {
  double betahgt = 0;
  double betalen = 0;
  double te = 0;
};
ripplegrowth bedform_ripple_adapt_soulsby_whitehouse(const sedwater& water, const sedgrain& grain,
                                                     double thetacp, double thetacr, const bedformsize& max);

// Animals level ripples: the height halves in so many hours, down to what they leave.
struct bioturbation {
  double tbhalf = 0; // 0 without animals
  double riphgtbio = 0;
};

// Brings the ripples nearer to the equilibrium, over dt seconds.
void bedform_ripple_timestep_soulsby_whitehouse(const ripplestate& equilibrium, ripplestate& ripple,
                                                const ripplegrowth& growth, double dt,
                                                const bioturbation& animals);

// A current of the speed uc and the direction dc over the depth h. Ripples stay as they are while the grains
// rest.
struct ripplecurrent {
  double h = 0;
  double uc = 0;
  double dc = 0;
};
void bedform_ripple_soulsby_whitehouse(const sedwater& water, const sedgrain& grain, double dstar50,
                                       double thetacr, const ripplecurrent& current,
                                       const bioturbation& animals, ripplestate& ripple, double dt);
// At once.
void bedform_ripple_soulsby_whitehouse(const sedwater& water, const sedgrain& grain, double dstar50,
                                       double thetacr, const ripplecurrent& current, ripplestate& ripple);

} // namespace bedformlibrarymodule
} // namespace surface
