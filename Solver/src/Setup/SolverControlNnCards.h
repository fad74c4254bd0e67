// The cards of a region's mud and debris flow.
#pragma once

#include "Solver/src/Setup/SolverControlNn.h"

namespace surface::solvercontrolnn {

// Reads the block of cards that the file stands at, to its end. Answers as inputlibrary::readcard does at its
// last line.
int readsolvercontrolnn(solvercontrolnntype& controlnn, int fileunit);

} // namespace surface::solvercontrolnn
