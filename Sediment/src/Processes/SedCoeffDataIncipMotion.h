// When noncohesive grains begin to move. A step renews the critical value that the transport formula reads,
// then corrects it in place: for cohesive material, for hiding (SedCoeffDataHidExp.h), for the bed's slope.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

// thetacr and taucr of all classes, which change only with the water.
void updatesedcoeffdataincipmotionwater(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol);
// The uncorrected critical values of all sub-regions of the active cells.
void updatesedcoeffdataincipmotionhydro(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol);
// Moves the critical values towards the threshold of the cohesive material in the active layer.
void computesedcoeffdatacriterosnoncohmixed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                            const sedcontroltype& sedcontrol);
// Raises the critical values where the bed rises along the flow, and lowers them on other slopes.
void computesedcoeffdataincipmotionslope(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol);

// On demand: the critical values at the median diameter of the wetted bed.
void updatesedcoeffdatataucr50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);
void updatesedcoeffdatathetacr50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);

// Results of one class for all internal cells: in Pa and m/s, or in lb/ft2 and ft/s. The single-precision
// forms clear what lies behind the cells.
void postprocesssedcoeffdatacellcritshear_d(const sedcoeffdatatype& sedcoeffdata,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                            int grain, View1<double> cellcritshear, bool issi);
void postprocesssedcoeffdatacellcritshear_r(const sedcoeffdatatype& sedcoeffdata,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                            int grain, View1<float> cellcritshear, bool issi);
void postprocesssedcoeffdatacellcritvel_d(const sedcoeffdatatype& sedcoeffdata,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                          int grain, View1<double> cellcritvel, bool issi);
void postprocesssedcoeffdatacellcritvel_r(const sedcoeffdatatype& sedcoeffdata,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                          int grain, View1<float> cellcritvel, bool issi);

} // namespace sedcoeffdatamodule
} // namespace surface
