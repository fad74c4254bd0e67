// Bed load drifts down the slope between wet cells, which acts on the bed like a diffusion.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// Fills bedslopeterm of all cells, slug/(ft2 s) of plan area, a gain where positive.
void computesedenginebedslopeterm(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata,
                                  const sedcontroltype& sedcontrol);

// Its steps, in their order. The flux of a face, slug/s, is positive from its right cell to its left.
void computesedenginebedslopetermfluxface(sedenginetype& sedengine, int k);
// A cell with less than the thinnest layer on its rock gives that much less.
void computesedenginebedslopefluxhardbottomcell(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                                int j);
// The wet sub-regions share the cell's net flux by their depth to the power alpha.
void computesedenginebedslopetermcell(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata, double alpha,
                                      int j);

} // namespace surface::sedenginemodule
