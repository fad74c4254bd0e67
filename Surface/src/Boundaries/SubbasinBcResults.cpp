// What a boundary's faces show after a time step.
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"

#include <numeric>

namespace surface::subbasinbcmodule {

namespace {

// The engine's coeffdata must be in place before this is called.
const bathstatetype& facestate(const solverregiontype& solverregion)
{
  return solverregion.solver.coeffdata->facebathstate;
}

// 0 without an equation set.
double flowarea(const solverregiontype& solverregion, int face)
{
  const bathstatetype* state =
      solverengine::getsolverfacebathstate(solverregion.solver, solverregion.control);
  return state ? state->faceareastate(face) : 0;
}

// The width is read from the face's sub-grid table at the current level of the face, so it changes
// with the water.
double topwidth(const solverregiontype& solverregion, int face)
{
  return gridbathface::bathfacegetwidth(solverregion.geom2d.bathygeom.bathfaces(face),
                                        facestate(solverregion).facehstate(face));
}

// Visits the faces through foreachoutercell, whereas listfaces reads boundaryfaces by position.
template <class Value>
double sumoffaces(const bctype& bc, Value value)
{
  double sum = 0;
  foreachoutercell(bc, [&](int, int face, int) { sum += value(face); });
  return sum;
}

// Run it before reading solver.faceflow, which otherwise may belong to an earlier state. It writes
// to the region, and so its callers can't take a const one.
void refreshfaceflow(solverregiontype& solverregion)
{
  solverengine::postprocessfaceflow(solverregion.solver, solverregion.control, solverregion.setup);
}

template <class Value>
void listfaces(const bctype& bc, View1<double> result, Value value)
{
  // The caller's array may be shorter or longer than the boundary. With 5 faces and room for 3 the
  // first 3 are given; with room for 8 the last 3 entries keep what they held.
  const int n = std::min(bc.numboundarycells, result.size());
  for (int k = 1; k <= n; ++k) result(k) = value(bc.boundaryfaces(k));
}

} // namespace

// The average since resetsubbasinbc: a volume of 600 over 300 s gives 2. Before the first step the
// volumes are 0, and the floor makes the answer 0 instead of 0 / 0.
double computeboundaryaverageflow(const bctype& bc, double timeperiodsec)
{
  return std::accumulate(bc.boundarycumvolumes.begin(), bc.boundarycumvolumes.end(), 0.0) /
         atleast(timeperiodsec, 1e-10);
}

// The flow at this moment, unlike the period's average above.
double computeboundarytotalflow(const bctype& bc, solverregiontype& solverregion)
{
  refreshfaceflow(solverregion);
  return sumoffaces(bc, [&](int face) { return solverregion.solver.faceflow(face); });
}

double computeboundarytotalarea(const bctype& bc, const solverregiontype& solverregion)
{
  return sumoffaces(bc, [&](int face) { return flowarea(solverregion, face); });
}

double computeboundarytotalwidth(const bctype& bc, const solverregiontype& solverregion)
{
  return sumoffaces(bc, [&](int face) { return topwidth(solverregion, face); });
}

// Total flow over total area, not the mean of the face velocities: flows of 20 and 30 through
// areas of 10 and 30 give 50 / 40 = 1.25, where the plain mean of 2 and 1 would be 1.5.
double computeboundaryaveragevelocity(const bctype& bc, solverregiontype& solverregion)
{
  return computeboundarytotalflow(bc, solverregion) /
         atleast(computeboundarytotalarea(bc, solverregion), 1e-10);
}

// Without any top width the depth is 0.
double computeboundaryhydraulicdepth(const bctype& bc, const solverregiontype& solverregion)
{
  const double width = computeboundarytotalwidth(bc, solverregion);
  return width > 0 ? computeboundarytotalarea(bc, solverregion) / width : 0;
}

double computeboundaryminstage(const bctype& bc, const solverregiontype& solverregion)
{
  // Hosts hand it to the outlet above. The level of a uniform flow follows that outlet's flow at once, and
  // both would swing.
  if (bc.israised) return bc.stagemin;
  return leastofoutercells(bc, [&](int, int face) { return facestate(solverregion).facehstate(face); });
}

// Stores the lowest level of the outer cells, not of the faces; computeboundaryminstage answers
// with it while the boundary is raised.
void computeboundaryminstageold(bctype& bc, const solverregiontype& solverregion)
{
  bc.stagemin = leastofoutercells(bc, [&](int cell, int) { return solverregion.solver.cellh(cell); });
}

// The mean level of the wet outer cells, weighted by flow area: levels 5 and 7 with areas 10 and
// 30 give (50 + 210) / 40 = 6.5.
double computeboundaryaveragestage(const bctype& bc, const solverregiontype& solverregion)
{
  const solverenginetype& engine = solverregion.solver;
  double sum = 0, area = 0, lowest = largestnumber;
  foreachoutercell(bc, [&](int cell, int face, int) {
    lowest = std::min(lowest, engine.cellz(cell));
    // Written as a negation so that a level that isn't a number is skipped too.
    if (!(engine.cellh(cell) > engine.cellz(cell))) return;
    sum += flowarea(solverregion, face) * engine.cellh(cell);
    area += flowarea(solverregion, face);
  });
  // With no wet area the answer is the lowest cellz, and largestnumber if there are no outer
  // cells.
  return area > 0 ? sum / area : lowest;
}

// Reads the velocities as the solver left them; no refresh is needed as for the flows.
void computeboundaryfacevelocity(const bctype& bc, const solverregiontype& solverregion,
                                 View1<double> facevelocity)
{
  listfaces(bc, facevelocity, [&](int face) { return solverregion.solver.facevel(face); });
}

void computeboundaryfaceflow(const bctype& bc, solverregiontype& solverregion, View1<double> faceflow)
{
  refreshfaceflow(solverregion);
  listfaces(bc, faceflow, [&](int face) { return solverregion.solver.faceflow(face); });
}

void computeboundaryfacearea(const bctype& bc, const solverregiontype& solverregion, View1<double> facearea)
{
  listfaces(bc, facearea, [&](int face) { return flowarea(solverregion, face); });
}

void computeboundaryfacewidth(const bctype& bc, const solverregiontype& solverregion, View1<double> facewidth)
{
  listfaces(bc, facewidth, [&](int face) { return topwidth(solverregion, face); });
}

void computeboundaryfacestage(const bctype& bc, const solverregiontype& solverregion, View1<double> facestage)
{
  listfaces(bc, facestage, [&](int face) { return facestate(solverregion).facehstate(face); });
}

} // namespace surface::subbasinbcmodule
