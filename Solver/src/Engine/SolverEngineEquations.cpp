#include "Solver/src/Engine/SolverEngineEquations.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"

namespace surface::solverengine {

const equationset* getequationset(const solvercontroltype& control)
{
  constexpr const equationset* sets[] = {nullptr, &diffusionwave};
  const int solvertype = control.solvertype;
  if (solvertype >= 0 && solvertype < int(std::size(sets))) return sets[solvertype];
  printline("ERROR: SolverEngine: This version has no equation set ", solvertype,
            ": region: ", control.name.trim());
  stopprocess();
}

} // namespace surface::solverengine
