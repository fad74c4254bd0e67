// The shallow-water equations in Eulerian-Lagrangian form: a face takes its velocity from where its water was
// at the start of the step. Steps may be long, but momentum isn't conserved, and strong bores run too slowly.
#pragma once

#include "Solver/src/Equations/SolverCoeffSvCommon.h"
#include "Solver/src/Operators/Advection.h"

namespace surface {

struct coeffsvdata : coeffsvcommon {
  Array2<double> nodeiniu; // one for each cell around the node
  Array2<double> nodeiniv;
  Array1<double> nodeutrack; // the velocity along which the tracks run
  Array1<double> nodevtrack;
  Array1<double> faceunadv;     // normal part of the velocity at the foot of a face's track
  Array1<double> faceutadv;     // tangential part of the velocity at the foot of a face's track
  Array1<double> facejointarea; // flow area of the faces on whose sides the water moves as one; 0 of banks
  advectiontype advect;
};

namespace solvercoeffsv {

void initcoeffsvdata(coeffsvdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate);
void allocatecoeffsvdata(coeffsvdata& coeffdata, int mm, int mi, int nn, int ee, int maxcn);
void deallocatecoeffsvdata(coeffsvdata& coeffdata, bool inclhardpntrs = true);

// At the start of a time step, with the engine's velocities.
void preprocesssv(coeffsvdata& coeffdata, const solvercontroltype& control, View1<const double> faceinivel,
                  View2<const double> faceulr, View2<const double> facevlr, View2<const double> nodeu,
                  View2<const double> nodev);
// Hands the velocities of a first step to the engine.
void computeinivelsv(const coeffsvdata& coeffdata, const solvercontroltype& control,
                     View1<const double> faceinivel, View1<double> facevel, View2<double> faceulr,
                     View2<double> facevlr, View2<double> nodeu, View2<double> nodev);

// The face terms of an outer iteration.
void precoeffsv(coeffsvdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                const outeriteration& iteration);
void computefacedepthbar(coeffsvdata& coeffdata, View1<const double> cellinivol, View1<const double> cellinih,
                         bool useprt, const gridprtgeomtype* prtgrid);
// With mixing, the tracks also bring faceeddydiff. One that meets water at rest brings nothing.
void computefaceadvvarsall(coeffsvdata& coeffdata, const hydraulicsetuptype& setup,
                           View1<const double> nodeutrack, View1<const double> nodevtrack, double dt,
                           bool usemixing, bool useconservativemixing, bool useprt,
                           const gridprtgeomtype* prtgrid);
void computefaceadvvarsone(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, double dt, bool usemixing,
                           bool useconservativemixing, int face);
void computefacenoadvvarsall(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, bool useprt,
                             const gridprtgeomtype* prtgrid);
void computefacenoadvvarsone(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, int face);
// Minor losses go with facevel.
void computefacebtermall(coeffsvdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid,
                         View1<const double> facevel);

// The velocities of the solved levels, and their components.
void postcoeffsv(coeffsvdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup,
                 View1<double> facevel, View2<double> faceulr, View2<double> facevlr, View2<double> nodeu,
                 View2<double> nodev, View1<const double> cellhrise, bool useprt,
                 const gridprtgeomtype* prtgrid);
void computeuvsv(coeffsvdata& coeffdata, View1<const double> facevel, View2<double> faceulr,
                 View2<double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                 const gridprtgeomtype* prtgrid, bool computenodevel);

// Terms of the last outer iteration, ft/s2.
void computefaceadvectiontermsv_r(const coeffsvdata& coeffdata, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> term);
void computefacecoriolistermsv_r(const coeffsvdata& coeffdata, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, View1<float> term);

} // namespace solvercoeffsv
} // namespace surface
