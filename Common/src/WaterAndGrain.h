// Water and grains, as the formulas of friction, bedforms and sediment take them: in any consistent units,
// unless a formula names its own.
#pragma once

#include "Common/src/Factors.h"

namespace surface {

struct sedwater {
  double g = 0;   // gravity
  double rho = 0; // density
  double vk = 0;  // kinematic viscosity
};

struct sedgrain {
  double d = 0;   // diameter
  double rho = 0; // density of the grain's material
};

// How much heavier than water the grain is, as a multiple of the water's density.
inline double excessgravity(const sedwater& water, const sedgrain& grain)
{
  return grain.rho / water.rho - 1;
}

} // namespace surface
