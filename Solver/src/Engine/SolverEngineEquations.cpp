/*
 * Finds the functions of the equation set that the settings ask for by number, and can tell
 * whether the engine was built for that same set.
 */
#include "Solver/src/Engine/SolverEngineEquations.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"

namespace surface::solverengine {

const equationset* getequationset(const solvercontroltype& control)
{
  constexpr const equationset* sets[] = {nullptr, &diffusionwave, &shallowwaterlagrangian,
                                         &shallowwatereulerian};
  const int solvertype = control.solvertype;
  // The table holds the numbers 0 to 3, so -1 or 4 ends the process.
  if (solvertype >= 0 && solvertype < int(std::size(sets))) return sets[solvertype];
  printline("ERROR: SolverEngine: There is no equation set ", solvertype, ": region: ", control.name.trim());
  stopprocess();
}

const equationset* getbuiltequationset(const solverenginetype& engine, const solvercontroltype& control)
{
  return engine.solvertype == control.solvertype ? getequationset(control) : nullptr;
}

} // namespace surface::solverengine
