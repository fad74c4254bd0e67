// One subbasin's flow: its settings, geometry, boundaries, engine and convergence.
#pragma once

#include "Common/src/Text.h"
#include "Solver/src/Engine/SolverConvergence.h"
#include "Solver/src/Engine/SolverEngine.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Solver/src/Setup/SolverControl.h"

#include <string_view>

namespace surface {

// The parts point into each other, and others point into them: a region never moves.
struct solverregiontype {
  int idx = 0; // place in the region set
  Text<16> name;
  solvercontroltype control;
  geom2dtype geom2d;
  hydraulicsetuptype setup;
  solverenginetype solver;
  solverconvergencetype convergence; // of the latest time step

  solverregiontype() = default;
  solverregiontype(const solverregiontype&) = delete;
  solverregiontype& operator=(const solverregiontype&) = delete;
};

namespace solverregion2d {

// Empties the region, so that its geometry can be built.
void allocatesolverregion(solverregiontype& solverregion);
// Releases geometry, boundaries and engine; name and settings stay.
void deallocatesolverregion(solverregiontype& solverregion, bool inclhardpntrs = true);
void rescalesolvergeometry(solverregiontype& solverregion, double lengthmultiplier);

// Hands the thread count to the parallel runtime, unless it is 0 or less. A small region takes fewer threads.
void setparallel(const solverregiontype& solverregion);

// Builds boundaries and engine from the present geometry and settings.
void initregionsolver(solverregiontype& solverregion, int idx);
// A steady wind along x, equal on every face.
void initwind(solverregiontype& solverregion);
// Minor losses at the faces of the bridge that one test mesh has.
void addminorloss2dbridge(solverregiontype& solverregion);
void printsolverregion(const solverregiontype& solverregion, bool issi, int fileunit);

void presolveregion(solverregiontype& solverregion);
void getinivelregion(solverregiontype& solverregion);
// One time step.
void solveregion(solverregiontype& solverregion);
void statussolverregion(const solverregiontype& solverregion);

// What went out through each boundary cell in the latest step: ft3, and ft3/s.
void postprocessregionbcvol(solverregiontype& solverregion, View1<double> cellbcvol);
void postprocessregionbcflow(solverregiontype& solverregion, View1<double> cellbcflow);
double getregionvolume(solverregiontype& solverregion); // ft3
double getregionpercentactivecells(const solverregiontype& solverregion);

// The first region of that name, or none.
solverregiontype* getregionbyname(View1<solverregiontype> solverregions, std::string_view name);

} // namespace solverregion2d
} // namespace surface
