// Ripples and dunes on the wetted bed.
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

// By the factor of a cell's ripples or dunes.
inline bool isbedformpresent(double factor) { return factor > 1e-20; }

// Decides which bedforms each active cell has, and predicts their height and length from the velocity and
// shears of the step before.
void updatesedcoeffdatabedformswet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol);

} // namespace sedcoeffdatamodule
} // namespace surface
