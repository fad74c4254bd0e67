// The single terms of the flow equations after a time step, for those who want to see what moves the water.
// In feet, or with issi in metres. Outputs have an entry for every cell or face.
#pragma once

#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface {

struct gridgeomtype;

// Horizontal turbulence of the faces.
struct facemixing {
  View1<const double> faceeddyvis;  // ft2/s
  View1<const double> faceeddydiff; // what it adds to the velocity, ft/s2
};

namespace solverengine {

// Water that comes into each cell through its faces, ft3/s or m3/s.
void computesolvercellqnet_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> cellqnet, bool issi);
float computesolvercellqnetcell_r(const gridgeomtype& gridgeom, View1<const double> faceflow, int j);

// The balance of the internal cells, as a change of level per second: over a flat bed, storage = divergence +
// source. Boundary cells hold in the divergence what comes into them, ft3/s.
void computesolvercellstorageterm_r(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolvercelldivergenceterm_r(solverenginetype& engine, const solvercontroltype& control,
                                       const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolvercellsourceterm_r(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi);

// Accelerations along the normal of each face; the pressure gradient is a change of velocity over the step. A
// term that the equation set doesn't have is 0. Without an equation set, advection, pressure gradient,
// friction and Coriolis terms aren't written. At a wet inner face of shallow water with Manning's friction,
//   temporal + advection + pressure gradient / dt + friction = Coriolis + wind + turbulence,
// where the Eulerian form has the pressure gradient times its facefactor, and minor losses are left out.
void computesolverfacetemporalterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfaceadvectionterm_r(solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfacepresgradterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfacefrictionterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfacecoriolisterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfacewindterm(solverenginetype& engine, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, View1<float> term, bool issi);
void computesolverfaceturbulenceterm(solverenginetype& engine, const solvercontroltype& control,
                                     View1<float> term, bool issi);

// The turbulence of the equation set in use; empty without mixing.
facemixing getsolvermixing(const solverenginetype& engine, const solvercontroltype& control);
// Eddy viscosity of the cells in both directions, ft2/s or m2/s; 0 in boundary cells.
void computesolvercelleddyvis_d(solverenginetype& engine, const solvercontroltype& control,
                                View1<double> celleddyvisx, View1<double> celleddyvisy, bool issi);
void computesolvercelleddyvis_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> celleddyvisx, View1<float> celleddyvisy, bool issi);

} // namespace solverengine
} // namespace surface
