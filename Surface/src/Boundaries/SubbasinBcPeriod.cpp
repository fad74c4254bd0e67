// Periods: the host's values, whether anything flows, and the volumes that passed.
#include "Common/src/Interpolation.h"
#include "Common/src/Log.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"

#include <algorithm>

namespace surface::subbasinbcmodule {

namespace {

// Both host setters come through here, with the field to write passed as a member pointer. An
// unknown boundary is reported and nothing is stored; a value that isn't finite leaves the field
// as it was.
void setvalue(std::string_view setter, std::string_view subbasinname, std::string_view boundaryname,
              double bctype::*field, double value)
{
  bctype* bc = getsubbasinbcboundary(subbasinname, boundaryname);
  if (!bc) return printline("ERROR: ", setter, ": Boundary not found: ", trimmed(boundaryname));
  if (isfinitevalue(subbasinname, boundaryname, value)) bc->*field = value;
}

// The period begins where the last one ended, and goes to the value that the host has given since.
void shift(double& begin, double& end, double next)
{
  // The order matters: begin must take the old end before end is overwritten. With end 5 and next
  // 8 the period runs from 5 to 8; if the host gives nothing new, the next one runs from 8 to 8.
  begin = end;
  end = next;
}

// Greatest value of a series during the period.
double greatestvalue(const subbasinbctype& subbasinbc, const bctype& bc, const Array1<double>& values)
{
  const double begin = subbasinbc.periodbeg, end = subbasinbc.periodend;
  // An empty series answers unsetnumber, so it can't count as a flow or a stage.
  double greatest = unsetnumber;
  if (values.empty()) return greatest;
  for (const double time : {begin, end}) {
    // A local copy of the search place, so the lookup doesn't move the boundary's own.
    int inc = bc.inc;
    greatest =
        std::max(greatest, interpolationmodule::computeinterp1dlinearsingle(bc.timehours, values, inc, time));
  }
  // A linear series peaks either at an end of the period or at a point inside it. For a period
  // from 1 to 3 h and points (0, 0), (2, 10), (4, 0), both ends give 5 and the point at 2 h gives
  // 10.
  for (int i = 1; i <= values.size(); ++i)
    if (bc.timehours(i) > begin && bc.timehours(i) < end) greatest = std::max(greatest, values(i));
  return greatest;
}

// The positions count from 1, as subbasinbc.bc takes them; an empty list answers false.
template <class Test>
bool anyof(const subbasinbctype& subbasinbc, const Array1<int>& positions, Test test)
{
  return std::any_of(positions.begin(), positions.end(), [&](int i) { return test(subbasinbc.bc(i)); });
}

} // namespace

void setsubbasinflowbc(std::string_view subbasinname, std::string_view boundaryname, double flow)
{
  setvalue("SETSubbasinFlowBC", subbasinname, boundaryname, &bctype::flow, flow);
}

void setsubbasinstagebc(std::string_view subbasinname, std::string_view boundaryname, double stage)
{
  setvalue("SETSubbasinStageBC", subbasinname, boundaryname, &bctype::stage, stage);
}

// Call it once per period, after the host has set its values: each call shifts begin and end, so a
// second one would flatten the ramp. The sums of the last period are lost here and must be read
// before.
void resetsubbasinbc(subbasinbctype& subbasinbc, double timebeg, double timeend)
{
  subbasinbc.periodbeg = timebeg;
  subbasinbc.periodend = timeend;
  subbasinbc.timeperiodsec = 0;
  for (bctype& bc : subbasinbc.bcarray) {
    bc.boundarycumvolumes.fill(0);
    bc.boundarycumtotalloads.fill(0);
    bc.haslostload = false;
  }
  for (const int i : subbasinbc.indexflowbc) {
    bctype& bc = subbasinbc.bc(i);
    shift(bc.timebeg, bc.timeend, timeend);
    shift(bc.flowbeg, bc.flowend, bc.flow);
  }
  for (const int i : subbasinbc.indexstagebc) {
    bctype& bc = subbasinbc.bc(i);
    // Without this the shift would make the unset stageend the beginning of the period. With
    // stagebeg 12, stageend unset and a host value of 13, stageend becomes 12 first and the period
    // then runs from 12 to 13.
    if (bc.stageend == unsetnumber && bc.stagebeg != unsetnumber) { // a warm-up has just ended at this stage
      bc.timeend = timebeg;
      bc.stageend = bc.stagebeg;
    }
    shift(bc.timebeg, bc.timeend, timeend);
    shift(bc.stagebeg, bc.stageend, bc.stage);
  }
}

// True when nothing moves or can start to move: no positive cell flow, no water above a cell's
// cellz, and no boundary that lets water in. A negative cell flow doesn't end a hiatus, since a
// dry mesh has nothing to give.
bool issubbasinhiatus(const subbasinbctype& subbasinbc, const solverregiontype& solverregion,
                      View1<const double> cellflow)
{
  const solverenginetype& engine = solverregion.solver;
  for (const double flow : cellflow)
    if (flow > 0) return false;
  for (int j = 1; j <= engine.cellh.size(); ++j)
    if (engine.cellh(j) > engine.cellz(j)) return false;
  return !issubbassinanyinflow(subbasinbc) && !issubbassinopenstage(subbasinbc, solverregion);
}

bool issubbassinanyinflow(const subbasinbctype& subbasinbc)
{
  // The threshold keeps rounding residue from counting as inflow.
  const auto flowsin = [](double flow) { return flow > 1e-20; };
  return anyof(subbasinbc, subbasinbc.indexflowbc,
               [&](const bctype& bc) { return flowsin(bc.flowbeg) || flowsin(bc.flowend); }) ||
         anyof(subbasinbc, subbasinbc.indexflowtsbc,
               [&](const bctype& bc) { return flowsin(greatestvalue(subbasinbc, bc, bc.timeflows)); });
}

// A stage boundary is open once its stage is above cellz in at least one outer cell; a stage equal
// to cellz doesn't count. Begin and end of the period are both tested, so a boundary that opens or
// closes within it is found.
bool issubbassinopenstage(const subbasinbctype& subbasinbc, const solverregiontype& solverregion)
{
  const auto isopen = [&solverregion](const bctype& bc, double stage) {
    bool open = false;
    foreachoutercell(bc, [&](int cell, int, int) { open |= stage > solverregion.solver.cellz(cell); });
    return open;
  };
  return anyof(subbasinbc, subbasinbc.indexstagebc,
               [&](const bctype& bc) {
                 return isopen(bc, bc.stagebeg) || isopen(bc, bc.stageend) || isopen(bc, uniformstage(bc));
               }) ||
         anyof(subbasinbc, subbasinbc.indexstagetsbc,
               [&](const bctype& bc) { return isopen(bc, greatestvalue(subbasinbc, bc, bc.timestages)); });
}

// Call it after each time step with control.dt still that of the step. The outer cells are cleared
// first, so a cell that the solver doesn't write counts as 0 and not with an older flow.
void postprocesssubbasinbcvolumes(subbasinbctype& subbasinbc, solverregiontype& solverregion)
{
  const double dt = solverregion.control.dt;
  Array1<double>& outflow = subbasinbc.cellbcflow;
  for (const bctype& bc : subbasinbc.bcarray)
    foreachoutercell(bc, [&outflow](int cell, int, int) { outflow(cell) = 0; });
  solverengine::postprocessbcflow(solverregion.solver, solverregion.control, solverregion.setup, outflow);
  subbasinbc.timeperiodsec += dt;
  // A flow of 20 over a step of 5 s adds 100 to the volume. The same dt went into timeperiodsec,
  // which makes their quotient the average flow.
  for (bctype& bc : subbasinbc.bcarray)
    foreachoutercell(bc, [&](int cell, int, int k) { bc.boundarycumvolumes(k) += outflow(cell) * dt; });
}

} // namespace surface::subbasinbcmodule
