// What a region's flow can tell after a time step. Each result is computed at its first request and kept
// until the next step.
#pragma once

#include "Solver/src/Setup/HydraulicSetup.h"
#include "Solver/src/Setup/SolverControl.h"

namespace surface {

struct bathstatetype;
struct coeffdatanntype;
struct solverenginetype;

namespace solverengine {

void postprocessvelocities(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup);
void postprocessfacevel(solverenginetype& engine, const solvercontroltype& control,
                        const hydraulicsetuptype& setup);
void postprocessfacevelmag(solverenginetype& engine, const solvercontroltype& control);
void postprocessfaceuv(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup);
void postprocessnodeuv(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup);
void postprocesscellvelocity(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup);

void postprocesscellareawet(solverenginetype& engine);
void postprocesscelldepth(solverenginetype& engine);
void postprocesscellhydrad(solverenginetype& engine, const solvercontroltype& control);
void postprocesscellhydradcell(solverenginetype& engine, const bathstatetype& facebathstate, int j);
void postprocessfacedepth(solverenginetype& engine, const solvercontroltype& control);
void postprocessfaceshear(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup);
void postprocessfaceflow(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup);
void postprocesscellvelgrad(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup);
// All that a sediment step reads of the flow.
void postprocessforsediment(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup);

// Computed at every call: the flow through one face, ft3/s, and what went out through each boundary cell,
// ft3/s and ft3.
double computefaceflowface(const solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, int face);
void postprocessbcflow(const solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, View1<double> cellbcflow);
void postprocessbcvol(const solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<double> cellbcvol);

// Water in the internal cells, ft3, and in one of them.
double getvolume(solverenginetype& engine);
double getcellvolume(const solverenginetype& engine, int j);
// Share of the internal cells in the current partial grid.
double getsolverpercentactivecells(const solverenginetype& engine);
// Of the equation set in use; none without one.
bathstatetype* getsolverfacebathstate(const solverenginetype& engine, const solvercontroltype& control);
coeffdatanntype* getsolvercoeffdatann(const solverenginetype& engine, const solvercontroltype& control);
// Eddy viscosity of the faces, ft2/s: 0 without mixing, and empty where the equations know no turbulence.
View1<const double> getsolverfaceeddyvis(const solverenginetype& engine);

// Bring the hydraulic states to the present water levels.
void updatesolverbathstate(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup);
void updatesolvercellstate(solverenginetype& engine);
void updatesolverfacestate(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup);

} // namespace solverengine
} // namespace surface
