// What the engine asks of an equation set. A further set brings its own source, its record in SolverEngine.h,
// a number in SolverControl.h and a place in the table of getequationset. These also tell the sets apart:
//   SolverControl.cpp, updatesolvercontrolmixing: which sets mix
//   Turbulence.cpp, preprocessturbulence: how they do
//   SolverControlCards.cpp: the name on a card
//   SolverControlSummary.cpp: the name in the log
// Where only the diffusion wave is asked for, all other sets count as shallow water.
#pragma once

#include "Solver/src/Engine/SolverEngine.h"

namespace surface {

using enginework = void(solverenginetype& engine, const solvercontroltype& control,
                        const hydraulicsetuptype& setup);

// What a set computes on request, into the engine's arrays unless it is given another.
struct equationresults {
  void (*updatefacestate)(solverenginetype& engine, const solvercontroltype& control);
  enginework* facevel;
  void (*facevelmag)(solverenginetype& engine);
  void (*mudshear)(solverenginetype& engine, const solvercontroltype& control);
  enginework* faceflows;
  double (*faceflow)(const solverenginetype& engine, const solvercontroltype& control,
                     const hydraulicsetuptype& setup, int face);
  void (*bcflows)(const solverenginetype& engine, const solvercontroltype& control,
                  const hydraulicsetuptype& setup, View1<double> cellbcflow);
};

// A term of the momentum equation, for every face, ft/s2.
using momentumterm = void(const solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<float> term);

struct equationset {
  // Builds the set's record, and makes it the engine's coeffdata, with its turbulence if it has any.
  void (*init)(solverenginetype& engine, geom2dtype& geom2d);
  // At the start of a step.
  enginework* preprocess;
  // coeff and rhs of an outer iteration.
  void (*assemble)(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                   bool isfirstouter);
  // Ends an outer iteration, for a set that solves for more than the levels.
  void (*postprocess)(solverenginetype& engine, const solvercontroltype& control,
                      hydraulicsetuptype& setup) = nullptr;
  // Keeps the rest of a solution whose levels are the best so far.
  void (*keepbest)(solverenginetype& engine) = nullptr;
  // Puts back the rest of the best solution, after its levels.
  void (*imposebest)(solverenginetype& engine, hydraulicsetuptype& setup) = nullptr;
  // At the end of a step, with the cell states of its last levels.
  enginework* finish;
  enginework* inivelocities;
  equationresults results;
  double solvercontroltype::*thresholdfraction; // greatest share of the cells in a partial grid
  // The velocities that the set computes by itself during a step
  bool solvesfacevel = false;
  bool solvesfaceuv = false;
  bool solvesnodeuv = false;
  // Terms of its momentum equation; empty where it lacks them
  momentumterm* advection = nullptr;
  momentumterm* coriolis = nullptr;
};

namespace solverengine {

extern const equationset diffusionwave, shallowwaterlagrangian, shallowwatereulerian;

// None for 0. A set that doesn't exist ends the process.
const equationset* getequationset(const solvercontroltype& control);
// None, too, when the settings have left the set for which the engine was built.
const equationset* getbuiltequationset(const solverenginetype& engine, const solvercontroltype& control);

} // namespace solverengine
} // namespace surface
