// Advection coefficients: how fast a load travels, over the speed of the water (celladvcoeff).
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;
struct seddataloadtype;
struct sedhydrotype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

void computesedcoeffdataadvcoeffbed(sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatabed,
                                    const sedhydrotype& sedhydro, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol);
void computesedcoeffdataadvcoeffsus(sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatasus,
                                    const sedhydrotype& sedhydro, const sedcontroltype& sedcontrol);
// The weighted method renews those of the bed and the suspended load.
void computesedcoeffdataadvcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol);

namespace sedcoeffdataadvcoeffmodule {

// Open boundary cells take the total load's coefficients of the cells beside them, closed ones 0.
void computesedcoeffdataadvcoefftotbdry(sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup);

} // namespace sedcoeffdataadvcoeffmodule
} // namespace sedcoeffdatamodule
} // namespace surface
