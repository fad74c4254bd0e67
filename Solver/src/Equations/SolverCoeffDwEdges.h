// How much the diffusion wave lets out over the edges with a given stage.
#pragma once

#include "Solver/src/Equations/SolverCoeffDw.h"

namespace surface::solvercoeffdw {

// Before the face terms. However low the stage, water falls to it from the level of its cell: the edge passes
// what the mean of that and the critical level lets through.
void deepenedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup);
// After them. Over a short way friction holds back hardly anything, but no more leaves than at critical
// depth.
void limitedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup, double grav);

} // namespace surface::solvercoeffdw
