// Fall velocities, ft/s: of a single grain in clear water (fallvelgrain), and amid a cell's load (fallvel).
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

// For every class and water, from dstar. A class that doesn't sink stops the run.
void updatesedcoeffdatafallvelgrain(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol);
// Of the classes that can flocculate: the single grain's, changed by the load at the start of the step.
void updatesedcoeffdatafallvelfloc(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// Of the noncohesive classes: the single grain's, hindered by the load at the start of the step.
void updatesedcoeffdatahindfallvel(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// On demand: at the median diameter of the wetted bed.
void updatesedcoeffdatafallvel50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);

} // namespace sedcoeffdatamodule
} // namespace surface
