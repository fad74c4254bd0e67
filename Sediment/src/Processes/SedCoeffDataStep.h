// The order in which a region's coefficients are checked once, and brought up to date before each step.
#pragma once

#include "Sediment/src/Coefficients/SedCoeffData.h"

namespace surface::sedcoeffdatamodule {

// Fits the record to the chosen methods, and computes what the first step reads before it computes it.
void checksedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       sedcontroltype& sedcontrol);

// What a step calls, in this order.
void preprocesssedcoeffdatatotini(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
void preprocesssedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                            const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
void preprocesssedcoeffdatatransport(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                     const sedsetuptype& sedsetup);
void precoeffsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                          const sedsetuptype& sedsetup);

// Pieces of preprocesssedcoeffdata: thresholds and settling, then the coefficients of each load.
void updatesedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
void preprocesssedcoeffdatabed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol);
void preprocesssedcoeffdatasus(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol);
void preprocesssedcoeffdatatot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// All that depends on class and water alone: dstar, fall velocities and thresholds.
void computewatervalues(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol);

} // namespace surface::sedcoeffdatamodule
