// Adaptation: a load nears its capacity over the length q / (coefficient * fall velocity).
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

// Once in a step, before erosion and deposition: methods that weigh these see those of the step before.
void computesedcoeffdataadaptcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// For all classes: one value, or one for each cell.
void setsedcoeffdataadaptcoefftotconst(sedcoeffdatatype& sedcoeffdata, double adaptcoefconst);
void setsedcoeffdataadaptcoefftotclass(sedcoeffdatatype& sedcoeffdata, View1<const double> celladaptcoeff);

namespace sedcoeffdataadaptcoeffmodule {

// celladaptlengthbed and celladaptcoeffsus, for adapttot::maxbedsuslength and adapttot::weighted.
void computesedcoeffdataadaptcoeffbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
void computesedcoeffdataadaptcoeffsus(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);

} // namespace sedcoeffdataadaptcoeffmodule
} // namespace sedcoeffdatamodule
} // namespace surface
