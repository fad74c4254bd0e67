// Warm-up and periods.
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

using namespace surface;

namespace {

// One flow step with the boundaries as they stand; the next step continues from it.
void advanceflow(const subbasin& found)
{
  solverregion2d::solveregion(*found.region);
  if (found.control->courantmax > 0)
    solverengine::postprocessfacevel(found.region->solver, found.region->control, found.region->setup);
  subbasinbcmodule::postprocesssubbasinbcvolumes(*found.bc, *found.region);
  solvercontrol::initsolvercontrolinittype(found.region->control, 2);
  ++found.control->step;
}

double choosetimestep(const subbasin& found, double timeremainingsec, double steplimitsec)
{
  const double dtsec = subbasincontrolmodule::computesubbasintimestep(*found.control, *found.region,
                                                                      timeremainingsec, steplimitsec);
  solvercontrol::initsolvercontroldt(found.region->control, dtsec);
  return dtsec;
}

} // namespace

void INITSUBBASINWARMUP(const char* subbasinname, const double* warmupperiod, const double* warmupfraction,
                        std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: INITSubbasinWarmUp: ");
  printline("  subbasinName:       ", trimmed(name));
  printline("  warmUpPeriod (min): ", *warmupperiod);
  printline("  warmUpFraction:     ", *warmupfraction);
  if (*warmupperiod < 0 || *warmupperiod > largestnumber) return;
  const subbasin found = findsubbasin("INITSubbasinWarmUp", name);
  if (!found) return;
  printline("DEBUG: INITSubbasinWarmUp: SETUPSubbasinBCFlowInitCond");
  subbasinbcmodule::setupsubbasinbcflowinitcond(*found.region);

  found.control->step = 1;
  const double steplimit = found.control->timestepmaxsec;
  const double total = *warmupperiod * 60;
  const double ramp = total * atmost(atleast(*warmupfraction, 0.0), 1.0);
  for (double remaining = total; remaining > 0;) {
    const double factor = atmost((total - remaining) / ramp, 1.0);
    const double dtsec = choosetimestep(found, remaining, steplimit);
    subbasinbcmodule::setupsubbasinbcflowexternal(*found.bc, *found.region, 0, factor);
    advanceflow(found);
    remaining -= dtsec;
  }
  printline("DEBUG: INITSubbasinWarmUp: Pass: ");
}

void SOLVESUBBASINFLOW(const char* subbasinname, const std::int32_t* numcells, const double* cellflow,
                       const double* timebegperiodhrs, const double* timeperiodsec, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  const subbasin found = findsubbasin("SOLVESubbasinFlow", name);
  if (!found) return;
  const View1<const double> inflow = hostarray(cellflow, *numcells);
  const int numcellsint = found.region->geom2d.gridgeom.mi;
  if (inflow.size() < numcellsint)
    return printline("ERROR: SOLVESubbasinFlow: ", inflow.size(), " inflows for the ", numcellsint,
                     " cells of subbasin ", trimmed(name));
  if (!std::isfinite(*timebegperiodhrs) || !std::isfinite(*timeperiodsec) ||
      anyitem(inflow.size(), [&](int i) { return !std::isfinite(inflow(i)); }))
    return printline("ERROR: SOLVESubbasinFlow: A time or an inflow isn't a number for subbasin ",
                     trimmed(name));
  subbasinbcmodule::resetsubbasinbc(*found.bc, *timebegperiodhrs, *timebegperiodhrs + *timeperiodsec / 3600);
  if (subbasinbcmodule::issubbasinhiatus(*found.bc, *found.region, inflow)) return;

  const double steplimit = subbasincontrolmodule::computesubbasintimestepexcess(*found.control);
  double time = *timebegperiodhrs;
  for (double remaining = *timeperiodsec; remaining > 1e-10;) {
    const double dtsec = choosetimestep(found, remaining, steplimit);
    time += dtsec / 3600;
    subbasinbcmodule::setupsubbasinbcflow(*found.bc, *found.region, inflow, time, 1);
    advanceflow(found);
    remaining -= dtsec;
  }
  if (found.control->courantmax < 0)
    solverengine::postprocessfacevel(found.region->solver, found.region->control, found.region->setup);
}
