/*
 * Binds the parts of one region, passes them to the engine and picks the thread count for its
 * loops. Geometry and settings must be in place before initregionsolver, which builds the boundary
 * setup and the engine from them; the solving calls work on what it built. solveregion passes on
 * the convergence record that statussolverregion reads. The solving and postprocessing functions
 * set the thread count first, because another region may have left a different one on the same
 * thread.
 */
#include "Solver/src/Regions/SolverRegion2d.h"

#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Common/src/Process.h"
#include "Solver/src/Engine/SolverEngineResults.h"

#include <algorithm>
#include <omp.h>
#include <vector>

namespace surface::solverregion2d {

namespace {

void initsetup(solverregiontype& region)
{
  const gridgeomtype& gridgeom = region.geom2d.gridgeom;
  const bdrygeomtype& bdrygeom = region.geom2d.bdrygeom;
  // Of the types that come here, only the diffusion wave does without initial velocities;
  // initregionsolver leaves out noequations.
  const bool needsinivel = region.control.solvertype != solvercontrol::diffusionwave;
  hydraulicsetup::inithydraulicsetup(region.setup, bdrygeom.facefrombdrycell, bdrygeom.iscellbdry, gridgeom.m,
                                     gridgeom.e, 0, needsinivel, true, true);
}

// The bridge of one test mesh, as a rectangle in that mesh's coordinates, ft. Only a caller with that mesh
// sets is_q2d_clone_test.
bool isatbridge(const gridgeomtype& gridgeom, int cell)
{
  const double x = gridgeom.cellx(cell);
  const double y = gridgeom.celly(cell);
  // The bounds are open, 40 ft apart in x and 501 ft in y, so a cell exactly on an edge is
  // outside.
  return x > 2309323 && x < 2309363 && y > 14738328 && y < 14738829;
}

} // namespace

void allocatesolverregion(solverregiontype& solverregion) { deallocatesolverregion(solverregion); }

void deallocatesolverregion(solverregiontype& solverregion, bool)
{
  geometry2d::deallocategeometry2d(solverregion.geom2d);
  hydraulicsetup::deallocatehydraulicsetup(solverregion.setup);
  solverengine::deallocatesolverengine(solverregion.solver);
}

void rescalesolvergeometry(solverregiontype& solverregion, double lengthmultiplier)
{
  geometry2d::rescalegeometry2d(solverregion.geom2d, lengthmultiplier);
}

// In a small region, threads would only wait for each other.
void setparallel(const solverregiontype& solverregion)
{
  // One thread for each full serialitems of internal cells, but at least one: 3.5 times
  // serialitems gives 3, so a setting of 8 comes down to 3 and a setting of 2 stays. The runtime
  // keeps the count for the calling thread, so regions solved side by side do not disturb each
  // other's.
  const int most = std::max(solverregion.geom2d.gridgeom.mi / serialitems, 1);
  if (solverregion.control.numthreads > 0)
    omp_set_num_threads(std::min(solverregion.control.numthreads, most));
}

void initregionsolver(solverregiontype& solverregion, int idx)
{
  solverregion.idx = idx;
  solverregion.control.idx = idx;
  solverregion.control.name = solverregion.name;
  setparallel(solverregion);
  if (solverregion.control.solvertype != solvercontrol::noequations) initsetup(solverregion);
  solverengine::initsolverengine(solverregion.solver, solverregion.geom2d, solverregion.control,
                                 solverregion.name, idx);
  // The losses go into the setup, so this has to follow initsetup.
  if (solverregion.geom2d.is_q2d_clone_test) addminorloss2dbridge(solverregion);
}

void initwind(solverregiontype& solverregion)
{
  constexpr double densityratio = 1.21 / 1000; // of air to water
  constexpr double dragcoefficient = 0.0016;
  constexpr double depth = 16.4042; // ft
  constexpr double speed = 32.8084; // ft/s
  const gridgeomtype& gridgeom = solverregion.geom2d.gridgeom;
  // A face normal along x gets 0.00121 * 0.0016 / 16.4042 * 32.8084 * 32.8084, about 1.27e-4
  // ft/s2; one along y gets 0, and one against x the negative. The depth is a fixed 5 m, whatever
  // the water depth at the face, and the speed is 10 m/s.
  for (int k = 1; k <= gridgeom.e; ++k)
    solverregion.setup.facebdrywfrc(k) =
        densityratio * dragcoefficient / depth * speed * (speed * gridgeom.facenormx(k));
}

void addminorloss2dbridge(solverregiontype& solverregion)
{
  const gridgeomtype& gridgeom = solverregion.geom2d.gridgeom;
  std::vector<int> faces;
  for (int k = 1; k <= gridgeom.e; ++k) {
    const int right = gridgeom.facercell(k);
    if (solverregion.geom2d.bdrygeom.iscellbdry(right)) continue;
    // One cell in the rectangle is enough, so faces on its rim count too.
    if (isatbridge(gridgeom, gridgeom.facelcell(k)) || isatbridge(gridgeom, right)) faces.push_back(k);
  }
  if (faces.empty()) return;
  // The face list goes first, since the coefficients filled next belong to the faces it names.
  // Each of them gets 0.1.
  hydraulicsetup::sethydraulicsfacebdryminorloss(solverregion.setup, {faces.data(), int(faces.size())});
  hydraulicsetup::gethydraulicsfacebdryminorlosscoef(solverregion.setup).fill(0.1);
}

void printsolverregion(const solverregiontype& solverregion, bool issi, int fileunit)
{
  solvercontrol::printcontrol(solverregion.control, issi, fileunit);
}

void presolveregion(solverregiontype& solverregion)
{
  setparallel(solverregion);
  solverengine::presolvetimestep(solverregion.solver, solverregion.control, solverregion.setup);
}

void getinivelregion(solverregiontype& solverregion)
{
  setparallel(solverregion);
  solverengine::computeinivelocities(solverregion.solver, solverregion.control, solverregion.setup);
}

void solveregion(solverregiontype& solverregion)
{
  // Written as a negation so that NaN stops the run too, along with 0 and negative steps.
  if (!(solverregion.control.dt > 0)) {
    printline("ERROR: SOLVERegion: The time step must be above 0 s, and is ", solverregion.control.dt,
              ": region: ", solverregion.name.trim());
    stopprocess();
  }
  setparallel(solverregion);
  solverengine::solvetimestep(solverregion.solver, solverregion.control, solverregion.setup,
                              solverregion.convergence);
}

void statussolverregion(const solverregiontype& solverregion)
{
  slsconvergencemodule::statusslsconvsingle(solverregion.convergence.slsconv);
}

void postprocessregionbcvol(solverregiontype& solverregion, View1<double> cellbcvol)
{
  setparallel(solverregion);
  solverengine::postprocessbcvol(solverregion.solver, solverregion.control, solverregion.setup, cellbcvol);
}

void postprocessregionbcflow(solverregiontype& solverregion, View1<double> cellbcflow)
{
  setparallel(solverregion);
  solverengine::postprocessbcflow(solverregion.solver, solverregion.control, solverregion.setup, cellbcflow);
}

double getregionvolume(solverregiontype& solverregion)
{
  setparallel(solverregion);
  return solverengine::getvolume(solverregion.solver);
}

double getregionpercentactivecells(const solverregiontype& solverregion)
{
  return solverengine::getsolverpercentactivecells(solverregion.solver);
}

solverregiontype* getregionbyname(View1<solverregiontype> solverregions, std::string_view name)
{
  // The result points into the array, so it holds only until the regions are released.
  for (solverregiontype& region : solverregions)
    if (region.name == name) return &region;
  return nullptr;
}

} // namespace surface::solverregion2d
