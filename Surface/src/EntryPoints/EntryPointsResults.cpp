// Results of the last period. A getter writes no more values than the caller has room for.
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"

#include <algorithm>

using namespace surface;

namespace {

// The region of a subbasin with a flow; without one the answers tell so.
solverregiontype* flowof(const char* getter, const char* subbasinname, View1<double> answers)
{
  // When there is no flow the whole array is filled with the unset number, so the host can tell a
  // missing answer from a computed one. A getter that receives null has nothing left to do but
  // return.
  solverregiontype* region = findflow(getter, namefield(subbasinname));
  if (!region) answers.fill(unsetnumber);
  return region;
}

// Copies what fits; entries behind keep their values.
void copyvalues(View1<const double> from, int count, View1<double> to)
{
  // The smallest of three sizes decides: the count asked for, what there is and the room. For 100
  // cells and room for 120, entries 101 to 120 stay as the host had them; with room for 80, the
  // last 20 cells are left out.
  std::copy_n(from.begin(), std::min({count, from.size(), to.size()}), to.begin());
}

// Copies what fits, and clears the entries behind.
void copyandclear(View1<const double> from, int count, View1<double> to)
{
  copyvalues(from, count, to);
  // Indices count from 1, so the first entry to clear is the one after the last copied. For 100
  // cells and room for 120 these are 101 to 120; with room for 80 the loop doesn't run.
  for (int i = std::min(count, from.size()) + 1; i <= to.size(); ++i) to(i) = 0;
}

} // namespace

void GETSUBBASINCELLAREAWET(const char* subbasinname, double* cellareawet, const std::int32_t* numcells)
{
  const View1<double> answers = hostarray(cellareawet, *numcells);
  solverregiontype* region = flowof("GETSubbasinCellAreaWet", subbasinname, answers);
  if (!region) return;
  // The wet areas aren't kept up to date by the steps in solveperiod, so they are worked out here,
  // before the copy.
  solverengine::postprocesscellareawet(region->solver);
  copyvalues(region->solver.cellareawet, region->geom2d.gridgeom.mi, answers);
}

void GETSUBBASINCELLVOLUME(const char* subbasinname, double* cellvolume, const std::int32_t* numcells)
{
  const View1<double> answers = hostarray(cellvolume, *numcells);
  const solverregiontype* region = flowof("GETSubbasinCellVolume", subbasinname, answers);
  if (!region) return;
  foreachitem(answers.size(), [&](int j) {
    // Volumes are computed cell by cell straight into the answers. The comparison with the number
    // of cells keeps the solver from being asked for a cell it doesn't have, and gives 0 for such
    // entries.
    answers(j) = j <= region->geom2d.gridgeom.mi ? solverengine::getcellvolume(region->solver, j) : 0;
  });
}

// Copies the solver's levels as they stand, with nothing to work out first. Entries beyond the
// cells keep their values, unlike those of the velocities, which are cleared.
void GETSUBBASINCELLWATERLEVEL(const char* subbasinname, double* cellwaterlevel, const std::int32_t* numcells)
{
  const View1<double> answers = hostarray(cellwaterlevel, *numcells);
  if (const solverregiontype* region = flowof("GETSubbasinCellWaterLevel", subbasinname, answers))
    copyvalues(region->solver.cellh, region->geom2d.gridgeom.mi, answers);
}

void GETSUBBASINCELLVELOCITY(const char* subbasinname, double* cellvelocity, const std::int32_t* numcells)
{
  const View1<double> answers = hostarray(cellvelocity, *numcells);
  solverregiontype* region = flowof("GETSubbasinCellVelocity", subbasinname, answers);
  if (!region) return;
  // Cell velocities are worked out on request, from the solver's present state, and must be ready
  // before they are copied.
  solverengine::postprocesscellvelocity(region->solver, region->control, region->setup);
  copyandclear(region->solver.cellvel, region->geom2d.gridgeom.mi, answers);
}

// Copies velocities that were worked out during the last period or warm-up and computes none
// itself. Which steps produce them depends on courantmax, as in advanceflow and solveperiod.
void GETSUBBASINFACEVELOCITY(const char* subbasinname, double* facevelocity, const std::int32_t* numfaces)
{
  const View1<double> answers = hostarray(facevelocity, *numfaces);
  if (const solverregiontype* region = flowof("GETSubbasinFaceVelocity", subbasinname, answers))
    copyandclear(region->solver.facevel, region->geom2d.gridgeom.e, answers);
}

void GETBOUNDARYOUTFLOW(const char* subbasinname, const char* boundaryname, double* outflow)
{
  *outflow = 0;
  const subbasinbctype* subbasinbc = subbasinbcmodule::getsubbasinbc(namefield(subbasinname));
  if (!subbasinbc)
    return printline("ERROR: GETBoundaryOutflow: Could not find subbasin: ",
                     trimmed(namefield(subbasinname)));
  // Without a period there is no time to average over. The answer stays at the 0 written at the
  // start, as it does after the errors here.
  if (subbasinbc->timeperiodsec < 1e-20) return;
  const bctype* bc =
      subbasinbcmodule::getsubbasinbcboundary(namefield(subbasinname), namefield(boundaryname));
  if (!bc)
    return printline("ERROR: GETBoundaryOutflow: Boundary not found: ", trimmed(namefield(boundaryname)));
  *outflow = subbasinbcmodule::computeboundaryaverageflow(*bc, subbasinbc->timeperiodsec);
}

void GETBOUNDARYSTAGE(const char* subbasinname, const char* boundaryname, double* stage)
{
  *stage = -9999;
  // The answer was set to -9999 beforehand and keeps it when the flow or the boundary isn't found,
  // so a real stage of 0 can be told apart.
  const solverregiontype* region = findflow("GETBoundaryStage", namefield(subbasinname));
  if (!region) return;
  const bctype* bc =
      subbasinbcmodule::getsubbasinbcboundary(namefield(subbasinname), namefield(boundaryname));
  if (!bc)
    return printline("ERROR: GETBoundaryStage: Boundary not found: ", trimmed(namefield(boundaryname)));
  *stage = subbasinbcmodule::computeboundaryminstage(*bc, *region);
}

// Adds up the average flows of the subbasin's boundaries, each computed as GETBOUNDARYOUTFLOW does
// for one. A subbasin without boundaries gives 0. A period of no length gives 0 too, here with a
// warning.
void GETSUBBASINOUTFLOW(const char* subbasinname, double* outflow)
{
  *outflow = 0;
  const subbasinbctype* subbasinbc = subbasinbcmodule::getsubbasinbc(namefield(subbasinname));
  if (!subbasinbc)
    return printline("ERROR: GETSubbasinOutFlow: Could not find subbasin: ",
                     trimmed(namefield(subbasinname)));
  if (subbasinbc->timeperiodsec < 1e-20) return printline("WARNING: GETSubbasinOutFlow: timePeriodSec = 0");
  for (const bctype& bc : subbasinbc->bcarray)
    *outflow += subbasinbcmodule::computeboundaryaverageflow(bc, subbasinbc->timeperiodsec);
}
