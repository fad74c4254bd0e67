// A subbasin's mesh, tables, run parameters and initial state.
#include "Common/src/Factors.h"
#include "Common/src/Log.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModLog.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

using namespace surface;

namespace {

// The starts in an info array.
View2<int> countstartsfromone(std::int32_t* first, std::int32_t count)
{
  // The view refers to the host's memory, so the new starts are written into the caller's array
  // and the returned view reads the same numbers. Row 2 stays as it came, and a count of 0 changes
  // nothing.
  const View2<int> info(first, 2, count);
  for (int i = 1; i <= count; ++i) info(1, i) = countedfromone(info(1, i));
  return info;
}

// The first two entries of an array, as far as it has them.
void printfirst(std::string_view label, View2<const double> values, int row)
{
  // The lower of 2 and the number of columns bounds the loop. A mesh with one cell prints one
  // number, and an empty one prints the label alone.
  std::string line = freeline(label);
  for (int i = 1; i <= std::min(2, values.columns()); ++i) line += ' ' + shortest(values(row, i));
  writeoutput(line);
}

// Works on the views of the host's arrays, so the figures show what was passed in and not what the
// region made of it. Its caller runs it once the region is known.
void printmesh(const hostmesh& mesh)
{
  printline("  Number of cells:          ", mesh.cellbatha.size());
  printline("  Number of internal cells: ", mesh.numcellsint);
  printline("  Number of faces:          ", mesh.facelength.size());
  printline("  Number of nodes:          ", mesh.nodecoord.columns());
  printfirst("  cellCoord(1,1:2): ", mesh.cellcoord, 1);
  printfirst("  cellCoord(2,1:2): ", mesh.cellcoord, 2);
  // The counts above can be printed for an empty mesh, but element 1 exists only when there is at
  // least one, hence the test before each of these two.
  if (mesh.cellbatha.size() > 0) printline("  cellBathA(1):     ", mesh.cellbatha(1));
  if (mesh.facelength.size() > 0) printline("  faceLength(1):    ", mesh.facelength(1));
  printfirst("  nodeCoord(1,1:2): ", mesh.nodecoord, 1);
  printfirst("  nodeCoord(2,1:2): ", mesh.nodecoord, 2);
}

} // namespace

// First step of a subbasin's set-up: the tables of INITSUBBASINBATHYMETRY build on the mesh stored
// here. The host's arrays are wrapped in views, renumbered, and handed to initgeometry2d for the
// region of that name. Scalars arrive by pointer, and the last argument is ignored because
// namefield reads a fixed 32 characters.
void INITSUBBASINGEOMETRY(const char* subbasinname, const std::int32_t* numcells,
                          const std::int32_t* numcellsint, const std::int32_t* numcellfaces,
                          const std::int32_t* maxnodespercell, const double* cellcoord,
                          const double* cellbatha, std::int32_t* cellfaceorieninfo,
                          std::int32_t* cellfaceorienval, std::int32_t* cellnodeidx,
                          const std::int32_t* numnodes, const std::int32_t* numnodecells,
                          const double* nodecoord, std::int32_t* nodecellinfo, std::int32_t* nodecellval,
                          std::int32_t* nodefaceorieninfo, std::int32_t* nodefaceorienval,
                          const std::int32_t* numfaces, const double* facenormal, const double* facelength,
                          std::int32_t* facenodeidx, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  printline("Subbasin Geometry:");
  printline("  Subbasin Name: ", trimmed(name));
  const int cells = *numcells, nodes = *numnodes, faces = *numfaces;
  // Nothing is copied here: each view pairs a host pointer with its extents. Coordinates, normals
  // and the other paired arrays have 2 rows and one column for each item. The face lists by cell
  // and by node share the extent *numcellfaces, so the host must size both arrays for it.
  const hostmesh mesh{.numcellsint = *numcellsint,
                      .cellcoord = {cellcoord, 2, cells},
                      .cellbatha = {cellbatha, cells},
                      .cellfaceorieninfo = {cellfaceorieninfo, 2, cells},
                      .cellfaceorienval = {cellfaceorienval, 2, *numcellfaces},
                      .cellnodeidx = {cellnodeidx, *maxnodespercell, cells},
                      .nodecoord = {nodecoord, 2, nodes},
                      .nodecellinfo = {nodecellinfo, 2, nodes},
                      .nodecellval = {nodecellval, *numnodecells},
                      .nodefaceorieninfo = {nodefaceorieninfo, 2, nodes},
                      .nodefaceorienval = {nodefaceorienval, 2, *numcellfaces},
                      .facenormal = {facenormal, 2, faces},
                      .facelength = {facelength, faces},
                      .facenodeidx = {facenodeidx, 2, faces}};
  // Has to come before the mesh is printed or stored, as the views count from one. It also
  // precedes the look-up, so the numbering changes even when the name turns out to be unknown.
  gridgeometry::countfromone(mesh);
  solverregiontype* region = mod_q2d::getsolverregion(name);
  if (!region) return printline("ERROR: INITSubbasinGeometry: Could not find Solver Region");
  // Sediment from an earlier set-up belongs to the old mesh and goes before the region is
  // allocated anew. This lets a host call the entry point again for the same subbasin.
  mod_s2d::releasesedregion(region->idx);
  solverregion2d::allocatesolverregion(*region);
  printmesh(mesh);
  geometry2d::initgeometry2d(region->geom2d, mesh, trimmed(name));
}

// Second step, after the mesh: it reads the grid and boundary geometry that INITSUBBASINGEOMETRY
// left in the region. Engine and set-up are taken down on the way, so the flow has to be
// initialised afresh by INITSUBBASINFLOW afterwards.
void INITSUBBASINBATHYMETRY(const char* subbasinname, const std::int32_t* numcells,
                            const std::int32_t* numcellbathy, const std::int32_t* numfaces,
                            const std::int32_t* numfacebathy, std::int32_t* cellvolelevinfo,
                            const double* cellvolelevval, std::int32_t* faceareaelevinfo,
                            double* faceareaelevval, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: INITSubbasinBathymetry: subbasinName: ", trimmed(name));
  solverregiontype* region = mod_q2d::getsolverregion(name);
  if (!region) return printline("ERROR: INITSubbasinBathymetry: Could not find Solver Region");

  // Both index arrays are renumbered in place, and only once the region has been found. An unknown
  // name therefore leaves the host's tables untouched.
  const View2<const int> cellinfo = countstartsfromone(cellvolelevinfo, *numcells);
  const View2<const int> faceinfo = countstartsfromone(faceareaelevinfo, *numfaces);
  // Each column is one entry of a face's table, and row 4 holds its Manning value. This view is
  // writable, unlike that of the cell values, because that row is converted below.
  const View2<double> facerows(faceareaelevval, 4, *numfacebathy);
  // Printed before the conversion, so the trace shows the number in the host's own unit.
  if (*numfacebathy > 0) printline("DEBUG: INITSubbasinBathymetry: faceManning(1): ", facerows(4, 1));
  // The product replaces the value in the host's array. Each call must therefore bring unconverted
  // values, and the tables must not be built until the loop is through.
  for (int i = 1; i <= *numfacebathy; ++i) facerows(4, i) *= manningtofeet;
  // Sediment, engine and boundaries hold on to the old tables.
  mod_s2d::releasesedregion(region->idx);
  solverengine::deallocatesolverengine(region->solver);
  hydraulicsetup::deallocatehydraulicsetup(region->setup);
  geom2dtype& geom2d = region->geom2d;
  // A false result ends the call before the tables are worked on further. The old engine and
  // set-up are already gone by then, so the subbasin can't run on its former tables either.
  if (!gridbathymetry::initbathymetry(geom2d.bathygeom, geom2d.gridgeom, geom2d.bdrygeom, cellinfo,
                                      View2<const double>(cellvolelevval, 2, *numcellbathy), faceinfo,
                                      facerows, trimmed(name)))
    return;
  // Works on the tables just filled, so it can't move ahead of initbathymetry.
  gridbathymetry::splitnarrowingcells(geom2d.bathygeom, geom2d.gridgeom.mi);
  printline("DEBUG: INITSubbasinBathymetry: Pass: ");
}

// The thread count is kept twice, in the subbasin's control record and in the region's own solver
// control. Both records must be found before either is changed, so that the two counts stay equal.
void SETSUBBASINNUMBERTHREADS(const char* subbasinname, const std::int32_t* numthreads, std::int64_t)
{
  solverregiontype* region = mod_q2d::getsolverregion(namefield(subbasinname));
  subbasincontroltype* control = subbasincontrolmodule::getsubbasincontrol(namefield(subbasinname));
  if (!region || !control) return;
  printline("DEBUG: SETSubbasinNumberThreads: numThreads: ", *numthreads);
  subbasincontrolmodule::setsubbasincontrolnumberthreads(*control, *numthreads);
  printline("SETSubbasinNumberThreads: numThreads: ", *numthreads);
  solvercontrol::initsolvercontrolnumthreads(region->control, *numthreads);
}

// Changes the control record alone and needs no region, so it doesn't depend on the mesh or the
// tables. An unknown name ends the call without a change.
void SETSUBBASINIMPLICITFACTOR(const char* subbasinname, const double* theta, std::int64_t)
{
  subbasincontroltype* control = subbasincontrolmodule::getsubbasincontrol(namefield(subbasinname));
  if (!control) return;
  if (std::isnan(*theta))
    printline("ERROR: SETSubbasinImplicitFactor: The factor isn't a number for subbasin ",
              control->name.trim());
  subbasincontrolmodule::setsubbasincontrolimplicitfactor(*control, *theta);
}

// Passes five limits of the solver to the control record, one setter for each. They are traced
// first, so the output shows the values as the host sent them.
void SETSUBBASINCONTROLPARAMETERS(const char* subbasinname, const double* courantmax,
                                  const double* timestepmaxsec, const double* toleranceinner,
                                  const double* tolerance, const std::int32_t* maxiterations, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: SETSubbasinControlParameters: subbasinName:  ", trimmed(name));
  subbasincontroltype* control = subbasincontrolmodule::getsubbasincontrol(name);
  if (!control) return;
  printline("DEBUG: SETSubbasinControlParameters: courantMax:     ", *courantmax);
  printline("DEBUG: SETSubbasinControlParameters: timeStepMaxSec: ", *timestepmaxsec);
  printline("DEBUG: SETSubbasinControlParameters: toleranceInner: ", *toleranceinner);
  printline("DEBUG: SETSubbasinControlParameters: tolerance:      ", *tolerance);
  printline("DEBUG: SETSubbasinControlParameters: maxIterations:  ", *maxiterations);
  // One bad value is enough for the line, which doesn't tell which it was; the trace above does.
  // The iteration limit is left out because an integer can't be NaN.
  if (std::isnan(*courantmax) || std::isnan(*timestepmaxsec) || std::isnan(*toleranceinner) ||
      std::isnan(*tolerance))
    printline("ERROR: SETSubbasinControlParameters: A parameter isn't a number for subbasin ", trimmed(name));
  subbasincontrolmodule::setsubbasincontrolmaximumcourant(*control, *courantmax);
  subbasincontrolmodule::setsubbasincontrolmaximumtimestep(*control, *timestepmaxsec);
  subbasincontrolmodule::setsubbasincontroltoleranceinner(*control, *toleranceinner);
  subbasincontrolmodule::setsubbasincontroltolerance(*control, *tolerance);
  subbasincontrolmodule::setsubbasincontrolmaximumiterations(*control, *maxiterations);
  printline("DEBUG: SETSubbasinControlParameters: Pass");
}

// Third step, after mesh and tables and before INITSUBBASINFLOWSTATE. It builds the solver's
// storage and the control state but sets no water levels.
void INITSUBBASINFLOW(const char* subbasinname, std::int64_t)
{
  constexpr std::string_view entrypoint = "INITSubbasinFlow";
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: INITSubbasinFlow: ", trimmed(name));
  solverregiontype* region = mod_q2d::getsolverregion(name);
  if (!region) return refuse(entrypoint, name, "There is no such subbasin");
  // Both refusals stand before the first change, so a call that comes too early leaves the
  // subbasin as it was.
  if (!hasgeometry(*region)) return refuse(entrypoint, name, "It has no mesh, or no tables");
  mod_s2d::releasesedregion(region->idx);
  // The solver carries the position of its region, and it is set before initregionsolver gets to
  // work on that region.
  region->solver.q2dpt = region->idx;
  printline("DEBUG: INITSubbasinFlow: INITRegionSolver");
  solverregion2d::initregionsolver(*region, region->idx);
  printline("DEBUG: INITSubbasinFlow: INITSubbasinControlState");
  subbasincontrolmodule::initsubbasincontrolstate(name);
  printline("DEBUG: INITSubbasinFlow: Pass");
}

// Last step, which gives the subbasin its levels and makes findflow accept it. It may be called
// again to restart a run: levels and the first-step mark are set anew each time. The steps build
// on each other: levels, pre-solve, bathymetric state, velocities, then boundaries.
void INITSUBBASINFLOWSTATE(const char* subbasinname, std::int64_t)
{
  constexpr std::string_view entrypoint = "INITSubbasinFlowState";
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: INITSubbasinFlowState: ", trimmed(name));
  solverregiontype* region = mod_q2d::getsolverregion(name);
  if (!region) return refuse(entrypoint, name, "There is no such subbasin");
  // An empty array means that INITSUBBASINFLOW hasn't run since the tables last changed, so there
  // is nothing to start from.
  if (region->setup.cellinih.empty()) return refuse(entrypoint, name, "The flow hasn't been initialised");

  // Every cell starts dry, also when the subbasin has run before.
  region->solver.q2dpt = region->idx;
  // The level is set to the cell's bottom, which leaves no depth: a cell with cellz 102.5 starts
  // with level 102.5 and depth 0. The engine's cellh gets the same numbers, so both records agree
  // at the start.
  region->setup.cellinih = region->geom2d.bathygeom.cellz;
  region->solver.cellh = region->setup.cellinih;
  // The levels have just been replaced, so whatever was derived from earlier ones no longer counts
  // as current. This must be cleared before updatesolverbathstate runs.
  region->solver.uptodatecellbath = false;
  solvercontrol::initsolvercontrolinittype(region->control, solvercontrol::firststep);

  printline("DEBUG: INITSubbasinFlowState: PreSolveRegion");
  solverregion2d::presolveregion(*region);
  printline("DEBUG: INITSubbasinFlowState: UPDATESolverBathState");
  solverengine::updatesolverbathstate(region->solver, region->control, region->setup);
  printline("DEBUG: INITSubbasinFlowState: GetIniVelRegion");
  solverregion2d::getinivelregion(*region);
  printline("DEBUG: INITSubbasinFlowState: INITSubbasinBCState");
  subbasinbcmodule::initsubbasinbcstate(name);

  // Tells whether the log was connected before the next call joins it. The reports below go to
  // logunit and so have to wait for that call.
  printline("DEBUG: INITSubbasinFlowState: isOpen: ", isconnected(logunit) ? "T" : "F");
  mod_log::joinlogfile();
  printline("DEBUG: INITSubbasinFlowState: PRINTSolverRegion: logf: ", logunit);
  solverregion2d::printsolverregion(*region, mod_q2d::is_metric, logunit);
  printline("DEBUG: INITSubbasinFlowState: PRINTSubbasinBC");
  subbasinbcmodule::printsubbasinbc(name);
  // Comes after the flow state is complete, and only in runs with sediment. It takes the host's
  // raw name, with the fixed field width as its length.
  if (mod_s2d::is_s2d) initsubbasinsedimentstate_(subbasinname, namewidth);
  printline("DEBUG: INITSubbasinFlowState: Pass");
}
