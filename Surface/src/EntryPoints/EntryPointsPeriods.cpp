// Warm-up and periods.
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <algorithm>
#include <cmath>

using namespace surface;

namespace {

// One flow step with the boundaries as they stand; the next step continues from it.
void advanceflow(const subbasin& found)
{
  // The region is solved first, because the inlets, the face velocities and the boundary volumes
  // below are worked out from its new state.
  solverregion2d::solveregion(*found.region);
  subbasinbcmodule::raiseinlets(*found.bc, *found.region);
  // A positive courantmax has the face velocities worked out after every step. With a negative one
  // solveperiod does so once, at the end of the period, and with exactly 0 neither call is made.
  // The warm-up makes them at its end in any case.
  if (found.control->courantmax > 0)
    solverengine::postprocessfacevel(found.region->solver, found.region->control, found.region->setup);
  subbasinbcmodule::postprocesssubbasinbcvolumes(*found.bc, *found.region);
  solvercontrol::initsolvercontrolinittype(found.region->control, solvercontrol::nextstep);
  // The count starts at 1 in the warm-up and isn't reset by a period, so it runs on from one
  // period to the next.
  ++found.control->step;
}

// Before the sediment steps of a period or a warm-up, over which the host's loads are spread.
void beginsediment(const subbasin& found, double seconds)
{
  sedcontroltype& sedcontrol = found.sediment->sedcontrol;
  sedcontrolmodule::setsedcontrolnumthreads(sedcontrol, found.region->control.numthreads);
  sedcontrolmodule::setsedcontrolperiodmultiplier(sedcontrol, 1);
  // The length is that of the whole period or warm-up, not of a step; the length of a step is set
  // in advancesediment.
  sedcontrolmodule::setsedcontrolperiodlength(sedcontrol, seconds);
}

// The sediment step that follows the flow's.
void advancesediment(const subbasin& found, double dtsec, double factorwarmup)
{
  // The sediment reads what the flow has left behind, so the flow's results are prepared before
  // anything else. The time step and the boundary loads must then be in place before the region is
  // solved.
  solverengine::postprocessforsediment(found.region->solver, found.region->control, found.region->setup);
  sedcontrolmodule::setsedcontroltimestep(found.sediment->sedcontrol, dtsec);
  subbasinbcmodule::setupsubbasinbcsedimentexternal(*found.bc, *found.sediment, factorwarmup);
  sedregionmodule::solvesedregion(*found.sediment);
  sedcontrolmodule::setsedcontrolinittype(found.sediment->sedcontrol, transportcontrol::nextstep);
}

// The chosen length is put into the solver's control and also returned, so that the caller counts
// down the same seconds that the solver advances. The callers' loops end because this length is
// taken off the time remaining.
double choosetimestep(const subbasin& found, double timeremainingsec, double steplimitsec)
{
  const double dtsec = subbasincontrolmodule::computesubbasintimestep(*found.control, *found.region,
                                                                      timeremainingsec, steplimitsec);
  solvercontrol::initsolvercontroldt(found.region->control, dtsec);
  return dtsec;
}

// Only the boundaries act in a warm-up, also when it follows a period.
void clearcellrates(const subbasin& found)
{
  found.region->setup.cellintbdryflow.fill(0);
  found.bc->cellprecip.fill(0);
  found.bc->cellexcess.fill(0);
}

// What the host gives for a period. Without sediment there is neither rain nor excess.
struct period {
  // The beginning is in hours but the length in seconds. A period that begins at 12 h and lasts
  // 1800 s ends at 12 + 1800 / 3600 = 12.5 h.
  double timebeghrs;
  double seconds;
  View1<const double> inflow;
  View1<const double> excess = {}, precip = {};
};

// Checks the period before anything of the subbasin is changed, so a refused one leaves its state
// as it was. There may be more inflows than cells but not fewer, and a length of 0 s passes. Empty
// rates, as in a period without sediment, pass as well because they hold no value that could fail.
bool issound(std::string_view caller, const subbasin& found, const period& given)
{
  const std::string_view name = found.control->name;
  const int numcellsint = found.region->geom2d.gridgeom.mi;
  if (given.inflow.size() < numcellsint)
    printline("ERROR: ", caller, ": ", given.inflow.size(), " inflows for the ", numcellsint,
              " cells of subbasin ", name);
  else if (!std::isfinite(given.timebeghrs) || !std::isfinite(given.seconds) || !allfinite(given.inflow))
    printline("ERROR: ", caller, ": A time or an inflow isn't a number for subbasin ", name);
  else if (given.seconds < 0)
    printline("ERROR: ", caller, ": The period is ", given.seconds, " s long for subbasin ", name);
  else if (!allfinite(given.excess) || !allfinite(given.precip))
    printline("ERROR: ", caller, ": A rate of rain or excess isn't a number for subbasin ", name);
  else
    return true;
  return false;
}

// With the subbasin's sediment, if that is among the records.
void solveperiod(std::string_view caller, const subbasin& found, const period& given)
{
  if (!issound(caller, found, given)) return;
  // The boundaries learn the new span before the question of a hiatus is asked. A hiatus then ends
  // the call without a single flow or sediment step.
  subbasinbcmodule::resetsubbasinbc(*found.bc, given.timebeghrs, given.timebeghrs + given.seconds / 3600);
  if (subbasinbcmodule::issubbasinhiatus(*found.bc, *found.region, given.inflow)) return;
  if (found.sediment) {
    beginsediment(found, given.seconds);
    subbasinbcmodule::setupsubbasinbcsedimentinternal(*found.bc, given.excess, given.precip);
    subbasinbcmodule::fixsubbasinbed(*found.sediment);
  }

  const double steplimit = subbasincontrolmodule::computesubbasintimestepexcess(*found.control);
  double time = given.timebeghrs;
  // Taking off many steps leaves a remainder of rounding: 10 s less a hundred times 0.1 s comes to
  // something like 1e-14 s, not 0. The bound keeps that from becoming a step of its own.
  for (double remaining = given.seconds; remaining > 1e-10;) {
    const double dtsec = choosetimestep(found, remaining, steplimit);
    // The time moves on before the boundaries are set up, so they are given the end of the step. A
    // first step of 36 s from 6 h takes them at 6.01 h.
    time += dtsec / 3600;
    remaining -= dtsec;
    subbasinbcmodule::setupsubbasinbcflow(*found.bc, *found.region, given.inflow, time, 1);
    advanceflow(found);
    if (!found.sediment) continue;
    // The factor of 1 applies the loads in full; the warm-up passes its rising factor here.
    advancesediment(found, dtsec, 1);
    // Loads and bed changes are gathered after the sediment has been solved, and for periods
    // alone. The warm-up leaves both out, so what it moves doesn't count in these results.
    subbasinbcmodule::postprocesssubbasinbcloads(*found.bc, *found.sediment);
    subbasinbcmodule::postprocesssubbasinbcbedchange(*found.bc, *found.sediment);
  }
  if (found.control->courantmax < 0)
    solverengine::postprocessfacevel(found.region->solver, found.region->control, found.region->setup);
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
  // Minutes become seconds: 2.5 minutes are 150 s. A negative length ends the call without a
  // message, while one that isn't a number fails that comparison and is caught by the next.
  const double total = *warmupperiod * 60;
  if (total < 0) return;
  if (!std::isfinite(total))
    return refuse("INITSubbasinWarmUp", name, "The length of the warm-up isn't a finite number");
  const subbasin found = findsubbasin("INITSubbasinWarmUp", name);
  if (!found) return;
  printline("DEBUG: INITSubbasinWarmUp: SETUPSubbasinBCFlowInitCond");
  subbasinbcmodule::setupsubbasinbcflowinitcond(*found.region);
  clearcellrates(found);

  // With a length of 0 the call still sets the initial flow, clears the cell rates and restarts
  // the count of steps; it just takes no step.
  found.control->step = 1;
  const double steplimit = found.control->timestepmaxsec;
  const double fraction = clamped(*warmupfraction, 0, 1);
  const double ramp = total * fraction;
  // With 600 s and a fraction of 0.2 the ramp lasts 120 s and the sediment joins when less than
  // 300 s remain. With a fraction of 0.8 both are 480 s, so it joins after the first 120 s, while
  // the boundaries are still rising.
  const double withsediment = total * std::max(fraction, 0.5); // the last seconds
  if (found.sediment) beginsediment(found, total);
  for (double remaining = total; remaining > 0;) {
    // The factor belongs to the beginning of the step. With a ramp of 120 s it is 0 in the first
    // step, 0.5 after 60 s and stays at 1 from 120 s on.
    const double factor = atmost((total - remaining) / ramp, 1.0);
    const double dtsec = choosetimestep(found, remaining, steplimit);
    subbasinbcmodule::setupsubbasinbcflowexternal(*found.bc, *found.region, 0, factor);
    advanceflow(found);
    if (found.sediment && remaining < withsediment) advancesediment(found, dtsec, factor);
    remaining -= dtsec;
  }
  if (total > 0) {
    solverengine::postprocessfacevel(found.region->solver, found.region->control, found.region->setup);
    for (const int i : found.bc->indexstagebc) { // the first period goes on from here
      bctype& bc = found.bc->bc(i);
      bc.stagebeg = subbasinbcmodule::computestagebcstage(bc);
    }
  }
  printline("DEBUG: INITSubbasinWarmUp: Pass: ");
}

void SOLVESUBBASINFLOW(const char* subbasinname, const std::int32_t* numcells, const double* cellflow,
                       const double* timebegperiodhrs, const double* timeperiodsec, std::int64_t)
{
  subbasin found = findsubbasin("SOLVESubbasinFlow", namefield(subbasinname));
  // Marks that the flow moves on without the sediment. The mark stays until forgetflow clears it.
  if (found.sediment) sedregionmodule::getsedregionsedhydro(*found.sediment).hasmissedflow = true;
  // Clears the pointer in the local record, not the sediment itself, so that solveperiod takes the
  // steps of the flow alone.
  found.sediment = nullptr;
  if (found)
    solveperiod("SOLVESubbasinFlow", found,
                {*timebegperiodhrs, *timeperiodsec, hostarray(cellflow, *numcells)});
}

void SOLVESUBBASINFLOWSEDIMENT(const char* subbasinname, const std::int32_t* numcells, const double* cellflow,
                               const double* cellexcess, const double* cellprecip,
                               const double* timebegperiodhrs, const double* timeperiodsec, std::int64_t)
{
  constexpr std::string_view caller = "SOLVESubbasinFlowSediment";
  const std::string_view name = namefield(subbasinname);
  // An unknown subbasin ends the process here, whereas the failures further down return to the
  // host with a message.
  if (!mod_s2d::getsedregion(name)) {
    printline("ERROR: ", caller, ": Could not find subbasin: ", trimmed(name));
    stopprocess();
  }
  const subbasin found = findsubbasin(caller, name);
  if (!found) return;
  if (!found.sediment)
    return printline("ERROR: ", caller, ": The sediment set-up hasn't been checked for subbasin ",
                     trimmed(name));
  if (!hassums(caller, *found.bc)) return;
  // The three arrays share numcells, so the check of the inflows' number in issound covers excess
  // and rain too.
  solveperiod(caller, found,
              {*timebegperiodhrs, *timeperiodsec, hostarray(cellflow, *numcells),
               hostarray(cellexcess, *numcells), hostarray(cellprecip, *numcells)});
}
