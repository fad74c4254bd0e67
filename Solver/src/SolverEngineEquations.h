// What the engine asks of an equation set. A further set brings its own source, and a place in the table of
// getequationset.
#pragma once

#include "Solver/src/SolverEngine.h"

namespace surface {

struct equationset {
  void (*init)(solverenginetype& engine, geom2dtype& geom2d);
  // At the start of a step.
  void (*preprocess)(solverenginetype& engine, const solvercontroltype& control,
                     const hydraulicsetuptype& setup);
  // coeff and rhs of an outer iteration.
  void (*assemble)(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                   bool isfirstouter);
  // In each Newton system: limits the outflows that don't ask what their cells hold. True when another one
  // has drained its cell: then the levels of the outer iteration are worth nothing.
  bool (*limitoutlets)(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup);
  // After an outer iteration, and when the levels of an earlier one have been put back.
  void (*postprocess)(solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup);
  // At the end of a step: the limited outflows take what the last solve has left over, or give what it
  // missed.
  void (*settleoutlets)(solverenginetype& engine, const solvercontroltype& control,
                        const hydraulicsetuptype& setup);
  void (*inivelocities)(solverenginetype& engine, const solvercontroltype& control,
                        const hydraulicsetuptype& setup);
  double solvercontroltype::*thresholdfraction; // greatest share of the cells in a partial grid
  // The velocities that the set computes by itself during a step
  bool solvesfacevel;
  bool solvesfaceuv;
  bool solvesnodeuv;
};

namespace solverengine {

extern const equationset diffusionwave;

// None for 0. A set that doesn't exist ends the process.
const equationset* getequationset(const solvercontroltype& control);

} // namespace solverengine
} // namespace surface
