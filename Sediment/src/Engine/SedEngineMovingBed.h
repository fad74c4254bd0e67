// The moving bed: a step's bed change goes into the terrain, and from there into the flow's tables.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// All of it, at the end of a step.
void movebed(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
             sedconvtype& sedconv);
// The active cells, and the dry ones that have settled, slid or taken a deposit.
View1<const int> findmovedcells(sedenginetype& sedengine);
// Moves the sediment's terrain by the step's bed change, and lets steep banks slide.
void computesedenginebathy(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                           sedconvtype& sedconv);
// Keeps the load of each cell when the new bed has changed its volume of water.
void computesedengineconcdepthcorr(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata,
                                   const sedcontroltype& sedcontrol);

} // namespace surface::sedenginemodule
