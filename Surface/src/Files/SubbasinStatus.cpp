// A block about the state of a subbasin's flow, on standard output. It is in feet, whatever the units of the
// output, and counts cells and faces from 0.
#include "Common/src/Log.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/SubbasinSummary.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

using namespace surface;
using namespace subbasinsummary;

namespace {

std::string number(double value)
{
  std::string text = scientific(value, 10, 3);
  std::ranges::replace(text, 'E', 'D');
  return text;
}

std::string count(int value)
{
  std::string text = ' ' + std::to_string(value);
  text.resize(std::max<std::size_t>(text.size(), 9), ' ');
  return text;
}

std::string located(extreme found) { return number(found.value) + '(' + integer(found.place - 1, 6) + ')'; }

void show(std::string label, std::string_view value = {}) { writeoutput(label.append(value)); }

// The least and the greatest of the depths that are numbers; 0 when none is.
template <class Depth>
void showdepths(int numcellsint, const Depth& depth)
{
  const auto orzero = [](extreme found) { return std::isnan(found.value) ? extreme{0, 1} : found; };
  show("    Min Depth (ft):        ", located(orzero(smallest(numcellsint, depth))));
  show("    Max Depth (ft):        ", located(orzero(largest(numcellsint, depth))));
}

// What the step's inflow would add to a cell that is wet all over.
void showexcess(const solverregiontype& region)
{
  const gridgeomtype& mesh = region.geom2d.gridgeom;
  const View1<const double> outflow = region.setup.cellintbdryflow;
  show("  Excess Stats: ");
  showdepths(mesh.mi, [&](int j) {
    return outflow.empty() || outflow(j) == 0 ? 0 : -(region.control.dt * outflow(j)) / mesh.cellbatha(j);
  });
}

// A dry cell has no depth: 0 over 0.
void showflow(solverregiontype& region, const flowsummary& flow, double outflow)
{
  solverenginetype& engine = region.solver;
  solverengine::postprocesscellareawet(engine);
  solverengine::updatesolvercellstate(engine);
  show("  Flow Stats: ");
  show("    Max Face Vel (ft/s):   ", located(flow.fastest));
  show("    Min WSE (ft):          ", located(flow.lowest));
  show("    Max WSE (ft):          ", located(flow.highest));
  showdepths(region.geom2d.gridgeom.mi,
             [&](int j) { return solverengine::getcellvolume(engine, j) / engine.cellareawet(j); });
  show("    Outflow (ft^3/s):      ", number(outflow));
}

} // namespace

void statussubbasin(const char* subbasinname, const double* timebegstephrs, const std::int32_t* substep,
                    const double* timeremainingsec, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  solverregiontype* region = findflow("STATUSSubbasin", name);
  if (!region) return;
  const subbasincontroltype& control = *subbasincontrolmodule::getsubbasincontrol(name);
  if (control.incstatus >= 1 && control.step % control.incstatus != 0) return;
  double outflow = 0;
  GETSUBBASINOUTFLOW(subbasinname, &outflow); // its warning comes before the block
  const flowsummary flow = summariseflow(*region);

  show("Subbasin:                   ", trimmed(name));
  show("  Simulation:");
  show("    Time (hrs):            ", number(*timebegstephrs));
  show("    Step:                  ", count(control.step));
  show("  Time Period:");
  show("    Substep:               ", count(*substep));
  show("    Remaining Time (s):    ", number(*timeremainingsec));
  show("  Time Step (s):           ", number(region->control.dt));
  show("  Convergence: ");
  show("    Number of Iterations:  ", count(region->convergence.iter));
  show("    Inner Residual (ft):   ", number(flow.innerresmax));
  show("    Outer Correction (ft): ", number(flow.outercormax));
  showexcess(*region);
  showflow(*region, flow, outflow);
}
