// What each boundary imposes in a time step.
#include "Common/src/Interpolation.h"
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Common/src/Process.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"

#include <cmath>

namespace surface::subbasinbcmodule {

namespace {

constexpr double leastflow = 1e-6; // ft3/s; less counts as none

// Value at the boundary's time, on the line over the period. Without a begin value, the end value serves,
// as it does in a period without length, whose share is no number.
double valueintime(const bctype& bc, double begin, double end)
{
  const double share = atleast(atmost((bc.time - bc.timebeg) / (bc.timeend - bc.timebeg), 1.0), 0.0);
  return (1 - share) * (begin == unsetnumber ? end : begin) + share * end;
}

double seriesvalue(bctype& bc, const Array1<double>& values, double withoutpoints)
{
  if (values.empty()) return withoutpoints;
  return interpolationmodule::computeinterp1dlinearsingle(bc.timehours, values, bc.inc, bc.time);
}

// Where the set-up keeps the value of a cell; none when another kind has taken the cell since.
double* valueofcell(const hydraulicsetuptype& setup, hydraulicsetup::cellkind kind, Array1<double>& values,
                    int cell)
{
  return setup.cellbdrytype(cell) == kind ? &values(setup.cellbdryidx(cell)) : nullptr;
}

void writestage(const bctype& bc, solverregiontype& solverregion, double stage)
{
  hydraulicsetuptype& setup = solverregion.setup;
  foreachoutercell(bc, [&](int cell, int face, int) {
    double* value = valueofcell(setup, hydraulicsetup::stagecell, setup.cellextbdryhval, cell);
    if (value) *value = atleast(stage, solverregion.geom2d.bathygeom.facez(face));
  });
}

// Shares a flow out of the mesh among the boundary's cells.
void writeoutflow(bctype& bc, solverregiontype& solverregion, double outflow)
{
  computeboundaryconveyances(bc, solverregion);
  hydraulicsetuptype& setup = solverregion.setup;
  const double inverse = 1 / atleast(bc.conveyance, 1e-10);
  foreachoutercell(bc, [&](int cell, int, int k) {
    double* value = valueofcell(setup, hydraulicsetup::flowcell, setup.cellextbdryflowval, cell);
    if (value) *value = outflow * bc.boundaryconveyances(k) * inverse;
  });
}

void writeinflow(bctype& bc, solverregiontype& solverregion, double inflow)
{
  if (!(std::abs(inflow) > leastflow)) return;
  computeflowbcstageconv(bc, solverregion);
  writeoutflow(bc, solverregion, -inflow);
}

// The lowest of the boundary's water, now. The faces' state is that of the last step's start, and a curve
// that followed it so late would let small pools swing.
double presentstage(const bctype& bc, const solverregiontype& solverregion)
{
  const solverenginetype& engine = solverregion.solver;
  bathymetry& bathy = *engine.coeffdata->facebathstate.bathy;
  const int method = solverregion.control.faceinterpmethod;
  return leastofoutercells(bc, [&](int, int face) {
    return gridbathymetry::computefacewsel(bathy, method, engine.cellh, engine.facevel, face);
  });
}

} // namespace

void setupsubbasinbcflow(subbasinbctype& subbasinbc, solverregiontype& solverregion,
                         View1<const double> cellflow, double timehrs, double factorwarmup)
{
  setupsubbasinbcflowinternal(solverregion, cellflow, factorwarmup);
  setupsubbasinbcflowexternal(subbasinbc, solverregion, timehrs, factorwarmup);
}

void setupsubbasinbcflowinternal(solverregiontype& solverregion, View1<const double> cellflow,
                                 double factorwarmup)
{
  const View1<double> outflow = hydraulicsetup::gethydraulicsintbdryflow(solverregion.setup);
  if (outflow.empty()) return;
  solverengine::updatesolvercellstate(solverregion.solver);
  const double dt = solverregion.control.dt;
  const double factor = atmost(factorwarmup, 1.0);
  foreachitem(solverregion.geom2d.gridgeom.mi, [&](int i) {
    const double volume = solverengine::getcellvolume(solverregion.solver, i);
    const bool takesall = -(cellflow(i) * dt) > volume;
    outflow(i) = takesall ? volume / dt : -(cellflow(i) * factor);
  });
  solverregion.setup.hasintbdryflow = true;
}

void setupsubbasinbcflowexternal(subbasinbctype& subbasinbc, solverregiontype& solverregion,
                                 double timeendstep, double factorwarmup)
{
  for (bctype& bc : subbasinbc.bcarray) bc.time = timeendstep;
  for (const int i : subbasinbc.indexstagebc)
    writestage(subbasinbc.bc(i), solverregion, computestagebcstage(subbasinbc.bc(i)));
  for (const int i : subbasinbc.indexstagetsbc) {
    bctype& bc = subbasinbc.bc(i);
    writestage(bc, solverregion, seriesvalue(bc, bc.timestages, unsetnumber));
  }

  solverregion.setup.cellextbdryflowval.fill(0);
  for (const int i : subbasinbc.indexflowbc)
    writeinflow(subbasinbc.bc(i), solverregion, computeflowbcflow(subbasinbc.bc(i)) * factorwarmup);
  for (const int i : subbasinbc.indexflowtsbc) {
    bctype& bc = subbasinbc.bc(i);
    bc.flow = seriesvalue(bc, bc.timeflows, 0) * factorwarmup;
    writeinflow(bc, solverregion, bc.flow);
  }
  for (const int i : subbasinbc.indexratingcurvebc) {
    bctype& bc = subbasinbc.bc(i);
    const double outflow = computeratingcurvebcflow(bc, solverregion) * factorwarmup;
    if (outflow > leastflow) writeoutflow(bc, solverregion, outflow);
  }
}

void raiseinlets(subbasinbctype& subbasinbc, solverregiontype& solverregion)
{
  const solvercontroltype& control = solverregion.control;
  // Other flows go on from the areas or the velocities of their faces.
  const bool isfree = control.solvertype == solvercontrol::diffusionwave &&
                      control.fricmethod == solvercontrol::manningfriction;
  bathstatetype& state = solverregion.solver.coeffdata->facebathstate;
  hydraulicsetuptype& setup = solverregion.setup;
  for (const int i : subbasinbc.indexflowbc) {
    bctype& bc = subbasinbc.bc(i);
    bc.israised = false;
    if (!isfree) continue;
    bc.stagemin = computeboundaryminstage(bc, solverregion);
    foreachoutercell(bc, [&](int cell, int face, int k) {
      const double* outflow = valueofcell(setup, hydraulicsetup::flowcell, setup.cellextbdryflowval, cell);
      // A uniform flow stands above the pool by no more than the bed falls within the cell. Where it would,
      // the river is drawn down, or the cell is just filling.
      const int inner = bc.boundaryinternalcells(k);
      const double fall = atleast(state.bathy->facez(face) - state.bathy->cellz(inner), 0.0);
      const double level = atmost(bc.stagerc, solverregion.solver.cellh(inner) + fall);
      if (!(outflow && *outflow < 0 && state.facehstate(face) < level)) return;
      gridbathstate::setbathfacewsel(state, level, face);
      bc.israised = true;
    });
  }
}

double computestagebcstage(bctype& bc)
{
  if (bc.stageend > -1e10) bc.stage = valueintime(bc, bc.stagebeg, bc.stageend);
  computeratingcurvebcstage(bc);
  return atleast(bc.stage, bc.stagerc);
}

double computeflowbcflow(bctype& bc)
{
  // In a warm-up that no period has preceded, and before hour 0, the host's value acts at once.
  if (bc.timeend > 0) bc.flow = valueintime(bc, bc.flowbeg, bc.flowend);
  return bc.flow;
}

// A boundary without a table has the bottom of its lowest face; where all are walls, it has none.
double uniformstage(const bctype& bc)
{
  const int rows = bc.stageflows.size();
  if (rows == 0) return bc.minfaceelevloc > 0 ? bc.minfaceelevval : unsetnumber;
  if (!(bc.flow <= bc.stageflows(rows))) {
    printline("ERROR: COMPUTERatingCurveBCStage: Cannot extrapolate rating curve: ");
    printline("  Subbasin Name: ", bc.subbasinname.trim());
    printline("  Boundary Name: ", bc.boundaryname.trim());
    stopprocess();
  }
  int inc = 1; // rows with the same flow: the lowest counts
  return interpolationmodule::computeinterp1dlinearsingle(bc.stageflows, bc.stagevalues, inc, bc.flow);
}

void computeratingcurvebcstage(bctype& bc) { bc.stagerc = uniformstage(bc); }

void computeflowbcstageconv(bctype& bc, const solverregiontype& solverregion)
{
  computeratingcurvebcstage(bc);
  bc.stagemin = computeboundaryminstage(bc, solverregion);
  bc.stageconv = atleast(bc.stagerc, bc.stagemin);
}

double computeratingcurvebcflow(bctype& bc, const solverregiontype& solverregion)
{
  bc.stagemin = bc.stagerc = bc.stageconv = presentstage(bc, solverregion);
  if (bc.stagevalues.empty()) return bc.flow = 0;
  int inc = 1;
  bc.flow = interpolationmodule::computeinterp1dlinearsingle(bc.stagevalues, bc.stageflows, inc, bc.stagerc);
  return bc.flow;
}

} // namespace surface::subbasinbcmodule
