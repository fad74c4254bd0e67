// Correction factors: a load that is slower than the water stores more than its flux tells. The transport
// divides its storage by them (cellbeta).
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

void computesedcoeffdatacorfacbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol);
void computesedcoeffdatacorfacsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
// From those of the bed and the suspended load, which come first.
void computesedcoeffdatacorfactot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);

} // namespace sedcoeffdatamodule
} // namespace surface
