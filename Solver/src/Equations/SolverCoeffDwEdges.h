// How much the diffusion wave lets over crests, through gaps, over falls and out over edges with a given
// stage.
#pragma once

#include "Solver/src/Equations/SolverCoeffDw.h"

namespace surface::solvercoeffdw {

// Before the face terms. However low the stage, the water falls from the level of its cell to the critical
// one: the edge passes what the mean of both lets through.
void deepenedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup);
// After them. Over a short way friction holds back hardly anything, but no more runs than over a weir.
void limitweirs(coeffdwdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup);

} // namespace surface::solvercoeffdw
