// Deposition. A class settles at one velocity in all of a cell's water; a sub-region's coefficient is its
// share of that, per plan area, ft/s.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

// Once in a step, after the transport potentials and the adaptation: the velocities, then the coefficients.
void computesedcoeffdatadepotot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
void computesedcoeffdatadepocoefftot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
// The rates, slug/(ft2 s), at the concentrations ctk: (cell, grain).
void computesedcoeffdatadeporatetot(sedcoeffdatatype& sedcoeffdata, View2<const double> ctk);

namespace sedcoeffdatadepomodule {

// The velocities.
void computesedcoeffdatadepocoefftotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);

} // namespace sedcoeffdatadepomodule
} // namespace sedcoeffdatamodule
} // namespace surface
