// What the engine asks of an equation set. A further set brings its own source, and a place in the table of
// getequationset.
#pragma once

#include "Solver/src/Engine/SolverEngine.h"

namespace surface {

struct equationset {
  void (*init)(solverenginetype& engine, geom2dtype& geom2d);
  // At the start of a step.
  void (*preprocess)(solverenginetype& engine, const solvercontroltype& control,
                     const hydraulicsetuptype& setup);
  // coeff and rhs of an outer iteration.
  void (*assemble)(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                   bool isfirstouter);
  // In each Newton system: outflows that depend on the water in their cells.
  void (*addoutflows)(solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup);
  // After an outer iteration, and when the levels of an earlier one have been put back.
  void (*postprocess)(solverenginetype& engine, const solvercontroltype& control,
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
