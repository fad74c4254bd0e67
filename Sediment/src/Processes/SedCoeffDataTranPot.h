// Transport potentials: what the flow could carry of each class if the bed were all of that class, in
// slug/(ft s).
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

// Fills tranpotwet by the formula of the settings, clears it in dry cells, and limits it if the settings say
// so. The shears and the corrected critical values must be those of the step.
void computesedcoeffdatatranpotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol);

} // namespace sedcoeffdatamodule
} // namespace surface
