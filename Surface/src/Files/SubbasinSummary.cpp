/*
 * Condenses the latest time step of a subbasin's flow or sediment into a row of numbers at fixed
 * positions. An exported call wraps the host's array in a view; the row filler then finds the
 * region, brings up to date the results that are computed on demand, and puts each group of values
 * at its own position. Positions 1 and 2 are left to the caller. The flow's extremes come from a
 * summary in feet that the status report shares, and the flow row alone converts them to metres.
 */
#include "Surface/src/Files/SubbasinSummary.h"

#include "Common/src/Factors.h"
#include "Sediment/src/Regions/SedRegion.h"
#include "Sediment/src/Regions/SedRegionLog.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/OutputSurfaceWriters.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <cmath>

namespace surface::subbasinsummary {

namespace {

// Stores values from a position on, and drops those for which the row has no room.
void put(View1<double> row, int position, auto... values)
{
  // The position moves on even when a value is dropped, so five values put at 7 into a row of 9
  // leave the first three.
  for (const double value : {double(values)...}) {
    if (position <= row.size()) row(position) = value;
    ++position;
  }
}

// Turns a number counted from 1 into one counted from 0, and keeps 0 at 0: 5 gives 4, while 1 and
// 0 both give 0.
int fromzero(int count) { return std::max(count, 1) - 1; }

// A maximum that no step has measured yet holds largestnumber, which would be meaningless in a
// log.
double measured(double value) { return value == largestnumber ? 0 : value; }

void putconcentrations(View1<double> row, tranenginetype& engine)
{
  // Both calls must come before the reads below, which take the sums and maxima as they stand in
  // the engine.
  transportengine::postprocesstranenginecellstatesumall(engine);
  transportengine::postprocesstranenginestats(engine);
  const extreme cell = largest(engine.numcellsint, engine.cellstatesum);
  const extreme grain = largest(engine.numstates, engine.statemax);
  put(row, 7, cell.value * milligramsperlitre, cell.place - 1);
  put(row, 9, grain.value * milligramsperlitre, engine.cellstatemax(grain.place) - 1, grain.place);
}

void putbedchanges(View1<double> row, View1<const double> changes)
{
  // The changes are compared with their signs: -0.2, 0.1 and -0.5 put 0.1, 2, -0.5 and 3 at
  // positions 12 to 15.
  const extreme most = largest(changes.size(), changes), least = smallest(changes.size(), changes);
  put(row, 12, most.value, most.place, least.value, least.place);
}

// The cell is -1 where nothing has moved.
void putcorrection(View1<double> row, const tranconvtype& tranconv, int iterouter)
{
  if (iterouter < 1) return put(row, 16, 0, 0, 1);
  // The history has a limited number of rows. Later iterations fall back on its last one, so 12
  // iterations with 10 rows read row 10.
  const int last = std::min(iterouter, tranconv.outercormaxabs.rows());
  const extreme grain = largest(tranconv.numstates, tranconv.outercormaxabs.row(last));
  put(row, 16, grain.value * milligramsperlitre, tranconv.outercormaxabscell(last, grain.place) - 1,
      grain.place);
}

void putfractionerror(View1<double> row, const sedconvtype& sedconv)
{
  if (sedconv.iterouter < 1) return put(row, 19, 0, 1, 1);
  const int last = std::min(sedconv.iterouter, sedconv.errfk1.rows());
  // The value is errf1 as a percentage, so 0.02 becomes 2, while the cell and the grain belong to
  // the greatest entry of errfk1 in the same row.
  const int grain = placeoflargest(sedconv.errfk1.row(last));
  put(row, 19, 100 * sedconv.errf1(last), sedconv.cellmaxerrfk1(last, grain) - 1, grain);
}

void putlinearsolves(View1<double> row, const tranconvtype& tranconv, int iterouter)
{
  // The survey answers in another order than the row's, which has the worst first. The six values
  // fill positions 22 to 27.
  const auto [fewest, most, worst] = sedregionmodule::surveylinearsolves(tranconv, iterouter);
  put(row, 22, worst.value, worst.grain, fewest.value, fewest.grain, most.value, most.grain);
}

} // namespace

flowsummary summariseflow(solverregiontype& region)
{
  solverenginetype& engine = region.solver;
  // Has to precede the search, which reads the face velocities. The search compares magnitudes,
  // but the value keeps its sign: 2 and -3 ft/s give -3 at face 2.
  solverengine::postprocessfacevel(engine, region.control, region.setup);
  const int face = placeoflargest(engine.facevel.size(), [&](int k) { return std::abs(engine.facevel(k)); });
  return {.fastest = {engine.facevel(face), face},
          .lowest = smallest(engine.cellh.size(), engine.cellh),
          .highest = largest(engine.cellh.size(), engine.cellh),
          .outercormax = measured(region.convergence.outercormax),
          .innerresmax = measured(region.convergence.innerresmax)};
}

bool fillflowrow(std::string_view subbasinname, View1<double> row)
{
  solverregiontype* region = findflow("GETSubbasinLogFlow", subbasinname);
  if (!region) return false;
  const solverconvergencetype& conv = region->convergence;
  // With 7 iterations in all, 3 of them outer, positions 4 to 6 get 6, 2 and 4.
  put(row, 3, region->control.dt, fromzero(conv.iter), fromzero(conv.iterouter), conv.iter - conv.iterouter);

  const flowsummary flow = summariseflow(*region);
  // The depths are computed on demand, so they must be refreshed before the two searches below.
  solverengine::postprocesscelldepth(region->solver);
  const View1<const double> depths = region->solver.celldepth;
  const int numcellsint = region->geom2d.gridgeom.mi;
  const extreme lengths[] = {flow.fastest,
                             smallest(numcellsint, depths),
                             largest(numcellsint, depths),
                             flow.highest,
                             flow.lowest,
                             {flow.outercormax, fromzero(conv.outercormaxcell)},
                             {flow.innerresmax, fromzero(conv.innerresmaxcell)}};
  // Velocities and lengths take the same factor, since both are in feet; the places and the time
  // step at position 3 stay as they are.
  const double factor = mod_q2d::is_metric ? metresperfoot : 1;
  // Seven pairs of value and place fill positions 7 to 20.
  for (int position = 7; const auto& [value, place] : lengths) {
    put(row, position, value * factor, place);
    position += 2;
  }
  return true;
}

bool fillsedimentrow(std::string_view subbasinname, View1<double> row)
{
  constexpr std::string_view caller = "GETSubbasinLogSediment";
  constexpr int positions = 27;
  if (!findflow(caller, subbasinname)) return false;
  sedregiontype* region = outputsurfacemodule::findsediment(caller, subbasinname);
  if (!region) return false;
  // Dereferenced without a test, which relies on the lookups above having found the name.
  const subbasinbctype& subbasinbc = *subbasinbcmodule::getsubbasinbc(subbasinname);
  if (!hassums(caller, subbasinbc)) return false;
  // Cleared first, because the exits and conditions below may leave whole groups unwritten.
  row.part(3, std::min(row.size(), positions)).fill(0);

  const sedconvtype& conv = region->sedconv;
  put(row, 3, conv.status, conv.statustran, conv.statusbed, fromzero(conv.iterouter));
  putbedchanges(row, subbasinbc.cellbedchangetotal);
  putfractionerror(row, conv);
  // Without transport of the total load, positions 7 to 11, 16 to 18 and 22 to 27 stay 0.
  if (!region->sedcontrol.calctrantot) return true;
  putconcentrations(row, region->sedengine.tranenginetot);
  putcorrection(row, conv.tranconvtot, conv.iterouter);
  // A direct solver doesn't iterate, so it has no counts to survey.
  if (conv.iterouter >= 1 && !region->sedcontrol.trancontroltot.slscontrol.isdirectsolver)
    putlinearsolves(row, conv.tranconvtot, conv.iterouter);
  return true;
}

} // namespace surface::subbasinsummary

using namespace surface;

// The answer of the filler is dropped: after a refusal the host's array is as it was.
void GETSUBBASINLOGFLOW(const char* subbasinname, const std::int32_t* numarray, double* array)
{
  subbasinsummary::fillflowrow(namefield(subbasinname), hostarray(array, *numarray));
}

void GETSUBBASINLOGSEDIMENT(const char* subbasinname, const std::int32_t* numarray, double* array)
{
  subbasinsummary::fillsedimentrow(namefield(subbasinname), hostarray(array, *numarray));
}
