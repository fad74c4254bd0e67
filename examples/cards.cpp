// A flood runs down a dry channel of sand, as a card file has it: cards CARDS FOLDER [RESTART].
// The log, the result files and a restart file go to the folder. Ends with 1 when the sediment doesn't add
// up.
#include "Common/src/FileUnits.h"
#include "Common/src/Text.h"
#include "Sediment/src/Engine/SedEngineBalance.h"
#include "Sediment/src/Regions/SedMultiple.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedGrainsCards.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegionCards.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/Files/OutputSurfaceLogs.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "tests/support/Tables.h"

#include <cmath>
#include <cstdio>
#include <string>

using namespace surface;

namespace {

constexpr int cardunit = 21, restartunit = 22;
constexpr int cells = 40; // in a row, each 20 ft square
constexpr double slope = 0.005;
constexpr double flood = 60;       // ft3/s
constexpr double duration = 900;   // s
constexpr double interval = 300;   // of the results, s
constexpr double tolerance = 1e-9; // of the balance

const Text<32> channel("Channel");

// The mesh and its tables are those that a host would hand over; here the builders of the tests make them.
void laychannel(solverregiontype& flow)
{
  meshes::hostarrays mesh = meshes::rectangle(cells, 1, 20, 20);
  std::vector<double> beds;
  for (int j = 1; j <= cells; ++j) beds.push_back(slope * 20 * (cells - j));
  const tables::hostarrays rows = tables::flat(mesh, beds);
  gridgeometry::countfromone(mesh.views());
  geometry2d::initgeometry2d(flow.geom2d, mesh.views(), flow.name);
  tables::build(flow.geom2d.bathygeom, flow.geom2d.gridgeom, flow.geom2d.bdrygeom, rows);
}

// The flood comes into the first cell, and leaves the last at normal depth. Flows count out of the mesh.
void openchannel(solverregiontype& flow)
{
  hydraulicsetup::gethydraulicsintbdryflow(flow.setup)(1) = -flood;
  const View1<const int> neighbours = gridgeometry::getccwcellsaroundcell(flow.geom2d.gridgeom, cells);
  hydraulicsetup::sethydraulicsextbdryfgrad(flow.setup, Array1<int>{neighbours(2)});
  flow.setup.cellextbdryfgradval.fill(-slope);
}

// The cards choose the equation set, so they come before the engine.
solverregiontype& setupflow()
{
  solverregiontype& flow = mod_q2d::solvermulti().solverregions(1);
  laychannel(flow);
  solvermultiple2d::readmultiple(mod_q2d::solvermulti(), cardunit);
  solvermultiple2d::initmultiplesolvers(mod_q2d::solvermulti());
  INITSUBBASINFLOWSTATE(channel.field().data(), 32);
  openchannel(flow);
  return flow;
}

// These cards fill the region's arrays, so they come between its initialisation and its check.
sedregiontype& setupsediment(solverregiontype& flow)
{
  const int one = 1, layers = 5, subregions = 1;
  INITBASINSEDIMENT(&one, channel.field().data(), 32);
  sedgrainstype& grains = mod_s2d::sedgrains();
  sedgrainsmodule::readsedgrains(grains, cardunit);
  sedgrainsmodule::checksedgrains(grains);
  sedsizemodule::initsedsize(mod_s2d::sedsizearray()(1), 1, flow.name, flow.geom2d, grains.numgrains,
                             Array1<int>(cells, layers), Array1<int>(cells, subregions));
  sedmultitype& sediments = mod_s2d::sedmulti();
  sedmultimodule::initsedmulti(sediments, grains, mod_s2d::sedsizearray(), mod_q2d::solvermulti());
  sedmultimodule::readsedmulti(sediments, cardunit);
  sedmultimodule::checksedmulti(sediments);
  return sediments.sedregionarray(1);
}

void askforresults()
{
  using namespace outputsurfacemodule;
  initoutputsurfacearray(1, channel.field());
  addoutsurfacearraymapvariable("Cell Water Level", interval);
  addoutsurfacearraymapvariable("Cell Concentration-Total", interval);
  initoutputsurfacearraylogflow(interval);
}

// Each later step goes on from the one before it.
void advance(solverregiontype& flow, sedregiontype& sediment)
{
  solverregion2d::solveregion(flow);
  solverengine::postprocessforsediment(flow.solver, flow.control, flow.setup);
  sedcontrolmodule::setsedcontroltimestep(sediment.sedcontrol, flow.control.dt);
  sedregionmodule::solvesedregion(sediment);
  solvercontrol::initsolvercontrolinittype(flow.control, solvercontrol::nextstep);
  sedcontrolmodule::setsedcontrolinittype(sediment.sedcontrol, transportcontrol::nextstep);
}

// All classes together, in slugs.
struct account {
  double eroded = 0, left = 0;

  void addstep(sedregiontype& sediment)
  {
    const sedbathytype& bed = sediment.sedengine.sedbathy;
    for (int s = 1; s <= bed.subcelldiffarea.size(); ++s)
      eroded -= bed.subcelldiffarea(s) * sedimentlibrarymodule::sum(bed.subcelldeltambk.column(s));
    Array1<double> leaving(sediment.sedsize->numcells);
    sedenginemodule::postprocesssedenginebdrydischargetotsum(sediment.sedengine, sediment.sedcontrol,
                                                             sediment.sedsetup, leaving);
    left += sediment.sedcontrol.dt * sedimentlibrarymodule::sum(leaving);
  }
};

double suspended(const solverregiontype& flow, const sedregiontype& sediment)
{
  const tranenginetype& load = sediment.sedengine.tranenginetot;
  double slugs = 0;
  for (int g = 1; g <= load.numstates; ++g)
    for (int j = 1; j <= cells; ++j)
      slugs += load.cellstate(j, g) * solverengine::getcellvolume(flow.solver, j);
  return slugs;
}

} // namespace

int main(int count, char** arguments)
{
  if (count < 3 || connectunit(cardunit, arguments[1], Opening::read) != 0) {
    std::puts("Usage: cards CARDS FOLDER [RESTART]");
    return 2;
  }
  const std::string folder = arguments[2], log = folder + "/channel.log";
  const int one = 1;
  SETLOGFILE(log.data(), std::int64_t(log.size()));
  INITBASINFLOW(&one, channel.field().data(), 32);
  solverregiontype& flow = setupflow();
  sedregiontype& sediment = setupsediment(flow);
  if (count > 3) {
    if (connectunit(restartunit, arguments[3], Opening::read) != 0) return 2;
    sedmultimodule::restartsedmulti(mod_s2d::sedmulti(), restartunit);
    flow.setup.cellinih = flow.geom2d.bathygeom.cellz; // the file has no water: dry again, on its bed
  }
  askforresults();

  account slugs;
  double time = 0;
  while (time < duration) {
    const double start = time;
    for (; time < start + interval; time += flow.control.dt) {
      advance(flow, sediment);
      slugs.addstep(sediment);
    }
    outputsurfacemodule::writeoutsurface(1, time - start, time / 3600, true);
  }
  if (connectunit(restartunit, folder + "/channel.restart", Opening::overwrite) != 0) return 2;
  sedmultimodule::writesedmulti(mod_s2d::sedmulti(), restartunit);

  const double held = suspended(flow, sediment), missing = slugs.eroded - slugs.left - held;
  const double bed = flow.geom2d.bathygeom.cellz(2);
  std::printf("The bed of the second cell lies at %.3f ft, under %.3f ft.\n", bed,
              flow.solver.cellh(2) - bed);
  std::printf("Slugs eroded %.3f, left %.3f, suspended %.3f, unaccounted for %.1e.\n", slugs.eroded,
              slugs.left, held, missing);
  return slugs.eroded > 0 && std::abs(missing) <= tolerance * slugs.eroded ? 0 : 1;
}
