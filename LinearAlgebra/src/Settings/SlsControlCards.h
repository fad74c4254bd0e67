// The cards of a linear solver's settings.
#pragma once

#include "LinearAlgebra/src/Settings/SlsControl.h"

namespace surface::slscontrolmodule {

// Reads the block of cards that the file stands at, to its end. Answers as inputlibrary::readcard does at its
// last line.
int readslscontrol(slscontroltype& slscontrol, int fileunit);

} // namespace surface::slscontrolmodule
