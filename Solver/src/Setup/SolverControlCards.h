// The cards of a region's settings.
#pragma once

#include "Solver/src/Setup/SolverControl.h"

namespace surface::solvercontrol {

// Reads the block of cards that the file stands at, to its end. Answers as inputlibrary::readcard does at its
// last line.
int readsolvercontrol(solvercontroltype& control, int fileunit);

} // namespace surface::solvercontrol
