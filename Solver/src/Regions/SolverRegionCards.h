// The cards of the flow regions: settings of each region by its name.
#pragma once

#include "Solver/src/Regions/SolverMultiple2d.h"

namespace surface {

namespace solverregion2d {

// Reads the block of one region to its end, and answers as inputlibrary::readcard does at its last line. A
// block without a name speaks of the current region, which the caller keeps from block to block.
int readregionarray(View1<solverregiontype> solverregions, solverregiontype*& current, int fileunit);

} // namespace solverregion2d

namespace solvermultiple2d {

// Reads all blocks of a file.
int readmultiple(solvermultipletype& solvermulti, int fileunit);

} // namespace solvermultiple2d
} // namespace surface
