// The flow solver of one region: its water levels, its linear systems, and all results that follow from them.
#pragma once

#include "LinearAlgebra/src/Direct/MatrixSolver.h"
#include "LinearAlgebra/src/Solvers/SlsSolver.h"
#include "Solver/src/Engine/SolverConvergence.h"
#include "Solver/src/Equations/SolverCoeffDw.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Operators/CellInterp.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Setup/Water.h"
#include "Solver/src/Terrain/GridBathState.h"

#include <memory>

namespace surface {

struct coeffsvdata;
struct coeffsvaltdata;
struct turbulencetype;

// Results are computed on request; a flag tells that those it names belong to the present levels.
// A step clears them all.
struct solverresultflags {
  bool uptodatefacevel = false, uptodatefacevelmag = false, uptodatefaceuv = false, uptodatenodeuv = false;
  bool uptodatecellvel = false, uptodatecelldepth = false, uptodatecellhydrad = false;
  bool uptodatecellareawet = false, uptodatefacedepth = false, uptodatefaceshear = false;
  bool uptodatefaceflow = false, uptodatecellvelgrad = false;
  bool uptodatefacecourant = false, uptodatecellcourant = false;
};

// The region's geometry, the sediment and the records within point into it: an engine never moves, and its
// arrays keep their places until it is built anew. Cells 1 to mi are internal, boundary cells follow up to m;
// e faces, n nodes. Levels in ft, velocities in ft/s.
struct solverenginetype : solverresultflags {
  int idx = 0; // of the region
  Text<16> name;
  Array1<double> cellh;     // water level of all m cells
  Array1<double> cellhrise; // what it rose since the start of the step (mi); cellh alone has too few digits

  Array1<double> facevel; // e: along the normal, from the left to the right cell
  Array1<double> facevelmag;
  Array2<double> faceulr; // 2 x e: as seen from the left and from the right cell
  Array2<double> facevlr;
  Array2<double> nodeu; // maxcn x n: one for each cell around the node
  Array2<double> nodev;
  cellinterptype cellinterp;     // takes velocities from the faces to the cells; built at its first use
  cellinterptype cellinterpcomp; // takes eddy viscosities from the faces to the cells; built at its first use
  Array1<double> cellu;          // mi
  Array1<double> cellv;
  Array1<double> cellvel;
  Array1<double> celldepth; // volume over wet area
  Array1<double> cellhydrad;
  Array1<double> cellareawet; // ft2
  Array1<double> facedepth;
  Array1<double> faceshear;  // lb/ft2
  Array1<double> faceflow;   // ft3/s
  Array1<double> cellugradx; // 1/s
  Array1<double> cellugrady;
  Array1<double> cellvgradx;
  Array1<double> cellvgrady;
  Array1<double> facecourant;
  Array1<double> cellcourant;

  watertype cellwater;
  watertype facewater;
  bool uptodatecellbath = false;
  bathstatetype cellbathstate; // mi: wet area and volume at cellh
  solverprtgridtype solverprtgrid;

  // The equation set for which the engine was built; only its own record is set up.
  int solvertype = solvercontrol::diffusionwave;
  coeffdwdata dwdata;
  std::shared_ptr<coeffsvdata> svdata; // shared, since such a pointer can release a type unknown here
  std::shared_ptr<coeffsvaltdata> svaltdata;
  coeffdatatype* coeffdata = &dwdata;   // the record of that set
  const turbulencetype* turb = nullptr; // its turbulence; none where the equations know none

  // With V the volume of a cell, the equations are V(cellh) + coeff cellhrise = rhs. The Newton matrix is
  // coeff with the wet area added to its diagonal, and the right-hand side what is missing to equality, ft3.
  bool isupper = true; // matrices store the diagonal and what lies right of it
  matrixsolvertype matsolver;
  slssolvertype slssolver;
  dmatrix coeff;
  Array1<double> rhs;
  dmatrix coeffnewton; // shares the structure of coeff
  Array1<double> rhsnewton;
  Array1<double> cellhcorr; // last correction of the levels
  // The Newton system of the partial grid's internal cells
  matrixsolvertype prtmatsolver;
  slssolvertype prtslssolver;
  dmatrix prtcoeffnewton;
  Array1<double> prtrhsnewton;
  Array1<double> prtcellhcorr;
  Array1<double> prtcellhcorrouter; // of its boundary cells too

  Array1<double> cellinivol;      // mi: volume at the start of the step, ft3
  Array1<double> cellhguess;      // m: level at the start of the outer iteration
  Array1<double> cellhbestinner;  // m: after the solve that began with the smallest residual
  bool isbestinner = false;       // the present levels are the best; cellhbestinner holds older ones
  Array1<double> cellhbestouter;  // m: after the outer iteration with the smallest correction
  Array1<double> cellresinner;    // mi: residual as a change of level
  Array1<double> cellhcorrouter;  // m: change of level over the outer iteration
  solverconvergencetype bestconv; // of cellhbestouter
  int bestresmaxcell = 0;         // of cellhbestinner
  double bestresmax = 0;
  Array1<std::uint8_t> maskarray; // the cells that a measure counts
  bool countsdrycells = false;    // the residual also counts cells below their bed that neighbours can supply

  // water that outflows took and cells didn't have in the last step, ft3, not positive
  double totvolimbalance = 0;
  Array1<double> cellvolimbalance; // m

  // The region's own
  const gridgeomtype* gridgeom = nullptr;
  View1<const double> cellz;
  View1<const std::uint8_t> iscellbdry;
  View1<const int> cellbdryicell; // the internal cell beside each boundary cell
  int q2dpt = 0;                  // handle of a coupled model

  solverenginetype() = default;
  solverenginetype(const solverenginetype&) = delete;
  solverenginetype& operator=(const solverenginetype&) = delete;
};

namespace solverengine {

// Builds the engine of a region whose geometry stands.
void initsolverengine(solverenginetype& engine, geom2dtype& geom2d, const solvercontroltype& control,
                      std::string_view name, int idx);
void allocatesolverengine(solverenginetype& engine, int mm, int mmi, int nn, int ee, int maxcn);
void deallocatesolverengine(solverenginetype& engine, bool inclhardpntrs = true);

// Brings levels, volumes, boundaries and settings to the start of a time step.
void presolvetimestep(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup);
// Velocities at the start of the simulation.
void computeinivelocities(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup);
// Advances the levels by one time step. An unstable solution ends the process; a step that doesn't converge
// is accepted, and only conv tells.
void solvetimestep(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv);

} // namespace solverengine
} // namespace surface
