// Hiding and exposure: in a mixture fine grains move later than they would alone, and coarse ones sooner.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

// The factors fachidexp of the noncohesive classes in the active cells.
void computesedcoeffdatahidexp(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol);
// Applies fachidexp to the critical values in use, which must have been renewed since the last call.
void computesedcoeffdatahidexpcor(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol);

// Mean factor of one class over each internal cell. The single-precision form clears what lies behind them.
void postprocesssedcoeffdatacellhidexpfac_d(const sedcoeffdatatype& sedcoeffdata, int grain,
                                            View1<double> cellhidexpfac);
void postprocesssedcoeffdatacellhidexpfac_r(const sedcoeffdatatype& sedcoeffdata, int grain,
                                            View1<float> cellhidexpfac);

} // namespace sedcoeffdatamodule
} // namespace surface
