// The part of the mesh that a time step still works on: the wet cells at first, then those that still move.
#pragma once

#include "Solver/src/Mesh/GridPartialGeometry.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <memory>

namespace surface {

struct solverprtgridtype {
  int currentprtlevel = 0; // partial grids adopted in this step; 0: the whole mesh is in use
  std::unique_ptr<gridprtgeomtype> currentprtgrid;
  std::unique_ptr<gridprtgeomtype> candidateprtgrid; // where the next one is built
  // Flows through the faces around the partial grid, held while it is in use, ft3/s; the largest number where
  // a flow is still to be computed. Without a partial grid the entries mean nothing.
  Array1<double> faceprtflow;
};

namespace solverpartialgrid {

inline bool hasprtgrid(const solverprtgridtype& solverprtgrid) { return solverprtgrid.currentprtlevel > 0; }
// The grid in use, or none. It is another one after each adoption.
inline gridprtgeomtype* getcurrentprtgrid(const solverprtgridtype& solverprtgrid)
{
  return hasprtgrid(solverprtgrid) ? solverprtgrid.currentprtgrid.get() : nullptr;
}
inline gridprtgeomtype& getcandidateprtgrid(const solverprtgridtype& solverprtgrid)
{
  return *solverprtgrid.candidateprtgrid;
}
inline int getcurrentprtlevel(const solverprtgridtype& solverprtgrid)
{
  return solverprtgrid.currentprtlevel;
}
inline void setcurrentprtlevel(solverprtgridtype& solverprtgrid, int level)
{
  solverprtgrid.currentprtlevel = level;
}

void allocateprtgrid(solverprtgridtype& solverprtgrid, int mm, int nn, int ee);
void deallocateprtgrid(solverprtgridtype& solverprtgrid);
// Back to the whole mesh.
void resetprtgrid(solverprtgridtype& solverprtgrid);

// Before an outer iteration: adopts a partial grid when it is small enough, and answers whether it did.
// In the first loop the wet cells and those with boundary conditions take part, later those whose last
// correction exceeds the tolerance.
bool evaluateprtgrid(solverprtgridtype& solverprtgrid, const gridgeomtype& gridgeom, const bathymetry& bathy,
                     View1<const std::uint8_t> iscellbdry, const hydraulicsetuptype& setup,
                     View1<const double> cellh, View1<const double> cellz, View1<const double> cellcorr,
                     double tol, double thresholdfraction, bool firstloop);

} // namespace solverpartialgrid
} // namespace surface
