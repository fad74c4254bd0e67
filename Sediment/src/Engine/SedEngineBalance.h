// The balance of a step: what has crossed the boundaries, and whether every cell has kept its mass.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// What leaves through each boundary cell, slug/s, by (cell, class) or of all classes; 0 for all other cells.
void postprocesssedenginebdrydischargetot(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                          sedsetuptype& sedsetup, View2<double> cellbdryflux);
void postprocesssedenginebdrydischargetotsum(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                             sedsetuptype& sedsetup, View1<double> cellbdryflux);
// The discharge by class, added to what the boundary cells hold.
void addsedenginebdrydischarge(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                               View2<double> cellbdryflux);
// Warns of cells whose solved concentrations don't conserve their mass.
void checksedmassbalance(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);

} // namespace surface::sedenginemodule
