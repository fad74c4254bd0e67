// Diffusion coefficients of the loads at the faces, ft2/s (facediffcoeff).
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

void computesedcoeffdatadiffcoeffbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol);
void computesedcoeffdatadiffcoeffsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
// The weighted method renews those of the bed and the suspended load. Without a method the array is
// released.
void computesedcoeffdatadiffcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol);

} // namespace sedcoeffdatamodule
} // namespace surface
