// Courant numbers: how far the water of a step went, in cells.
#pragma once

#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface {

struct gridgeomtype;

namespace solverengine {

// Computed at the first request after a step. At a face, the way of the water over the distance of the two
// cells; in an internal cell, what went out over what it held, at most 100.
void postprocessfacecourant(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup);
void postprocesscellcourant(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup);
// Of cell j with these volumes at the end and at the start of a step, ft3.
double computecellcourantcell(const gridgeomtype& gridgeom, double dt, double cellvol, double cellinivol,
                              View1<const double> faceflow, int j);

} // namespace solverengine
} // namespace surface
