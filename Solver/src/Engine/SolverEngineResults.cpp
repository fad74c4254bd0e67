/*
 * Derives velocities, depths, wet areas, shear and flows from the levels and velocities of a
 * region. A result that rests on others requests them inside its own refresh, so one call pulls up
 * its whole chain, such as node velocities from face components from face velocities. The flags
 * that refresh reads live in the engine, and clearresults sets them anew when a step begins. Where
 * the formula depends on the equations, the call goes through the results table of the equation
 * set, and without a built set such a result is left alone.
 */
#include "Solver/src/Engine/SolverEngineResults.h"

#include "Common/src/Loops.h"
#include "Common/src/Refresh.h"
#include "Common/src/Sums.h"
#include "Common/src/WholeArrays.h"
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Equations/Turbulence.h"
#include "Solver/src/Operators/GridGradient.h"

#include <cmath>

namespace surface::solverengine {

// Asking for the node velocities is enough, since they bring the face velocities and their
// components with them.
void postprocessvelocities(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup)
{
  postprocessnodeuv(engine, control, setup);
}

void postprocessfacevel(solverenginetype& engine, const solvercontroltype& control,
                        const hydraulicsetuptype& setup)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    refresh(engine.uptodatefacevel, [&] { equations->results.facevel(engine, control, setup); });
}

void postprocessfacevelmag(solverenginetype& engine, const solvercontroltype& control)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    refresh(engine.uptodatefacevelmag, [&] { equations->results.facevelmag(engine); });
}

void postprocessfaceuv(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup)
{
  // Leaving before refresh keeps the flag unset, so a later request with a built equation set
  // still does the work.
  if (!getbuiltequationset(engine, control)) return;
  refresh(engine.uptodatefaceuv, [&] {
    postprocessfacevel(engine, control, setup);
    solvercoeff::computefaceuv(*engine.coeffdata, engine.facevel, engine.faceulr, engine.facevlr);
  });
}

void postprocessnodeuv(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup)
{
  if (!getbuiltequationset(engine, control)) return;
  refresh(engine.uptodatenodeuv, [&] {
    postprocessfaceuv(engine, control, setup);
    solvercoeff::computenodeuv(*engine.coeffdata, engine.faceulr, engine.facevlr, engine.nodeu, engine.nodev);
  });
}

void postprocesscellvelocity(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup)
{
  if (!getbuiltequationset(engine, control)) return;
  refresh(engine.uptodatecellvel, [&] {
    postprocessfacevel(engine, control, setup);
    // The interpolation weights are built at the first request; an empty coeffx tells that this
    // has not happened yet. They are kept after that.
    if (engine.cellinterp.coeffx.n == 0)
      cellinterp::initcellinterp2d(engine.cellinterp, *engine.gridgeom, false);
    cellinterp::computecellinterp2dvectorall(engine.cellinterp, *engine.gridgeom, false, nullptr,
                                             engine.facevel, engine.cellu, engine.cellv);
    // The speed is the length of the vector: components of 3 and 4 give 5.
    foreachitem(engine.gridgeom->mi, [&](int j) {
      engine.cellvel(j) = std::sqrt(square(engine.cellu(j)) + square(engine.cellv(j)));
    });
  });
}

void postprocesscellareawet(solverenginetype& engine)
{
  refresh(engine.uptodatecellareawet, [&] {
    const Array1<bathymetrycell>& bathcells = engine.cellbathstate.bathy->bathcells;
    foreachitem(engine.gridgeom->mi, [&](int j) {
      engine.cellareawet(j) = gridbathcell::computebathycellareawet(bathcells(j), engine.cellh(j));
    });
  });
}

// Mean depth over the wet part of a cell, not over its whole area: 300 ft3 of water on 100 ft2 of
// wet ground is 3 ft deep.
void postprocesscelldepth(solverenginetype& engine)
{
  refresh(engine.uptodatecelldepth, [&] {
    postprocesscellareawet(engine);
    // getcellvolume reads the hydraulic state and does not refresh it, so the state must first
    // follow the present levels.
    updatesolvercellstate(engine);
    foreachitem(engine.gridgeom->mi, [&](int j) {
      // A dry cell has no wet area to divide by and gets depth 0.
      engine.celldepth(j) = engine.cellareawet(j) > 0 ? getcellvolume(engine, j) / engine.cellareawet(j) : 0;
    });
  });
}

void postprocesscellhydrad(solverenginetype& engine, const solvercontroltype& control)
{
  const bathstatetype* facebathstate = getsolverfacebathstate(engine, control);
  if (!facebathstate) return;
  refresh(engine.uptodatecellhydrad, [&] {
    // The loop below reads the cell depths and the face depths, so both must be current before it
    // starts.
    postprocesscelldepth(engine);
    postprocessfacedepth(engine, control);
    foreachitem(engine.gridgeom->mi, [&](int j) { postprocesscellhydradcell(engine, *facebathstate, j); });
  });
}

// The mean depth, less by as much as the friction of the banks makes of it at the wet faces.
void postprocesscellhydradcell(solverenginetype& engine, const bathstatetype& facebathstate, int j)
{
  double ratio = 0;
  int wet = 0;
  for (const int face : gridgeometry::getccwfacesaroundcell(*engine.gridgeom, j)) {
    const double radius = facebathstate.facehydradstate(face);
    // Faces without a positive hydraulic radius stay out of the mean. Written this way, the test
    // also skips a radius that is not a number.
    if (!(radius > 0)) continue;
    // The floor keeps a nearly dry face from dividing by almost nothing.
    ratio += radius / atleast(engine.facedepth(face), 1.0e-6);
    ++wet;
  }
  // Radii of 2 and 3 at faces 4 deep give ratios 0.5 and 0.75, mean 0.625, so a cell 4 deep gets
  // 2.5. The cap at 1 keeps the result from exceeding the mean depth; without wet faces the ratio
  // is 0 and so is the result.
  engine.cellhydrad(j) = engine.celldepth(j) * atmost(ratio / std::max(wet, 1), 1.0);
}

void postprocessfacedepth(solverenginetype& engine, const solvercontroltype& control)
{
  bathstatetype* facebathstate = getsolverfacebathstate(engine, control);
  if (!facebathstate) return;
  refresh(engine.uptodatefacedepth, [&] {
    // The depths are brought up to date in the face state first, and the engine then keeps its own
    // copy.
    gridbathstate::updatefacedepthall(*facebathstate);
    copyarray(facebathstate->facedepthstate, engine.facedepth);
  });
}

void postprocessfaceshear(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup)
{
  const equationset* equations = getbuiltequationset(engine, control);
  if (!equations) return;
  refresh(engine.uptodatefaceshear, [&] {
    // Both shear formulas read the face velocity and its magnitude, so these two come first.
    postprocessfacevel(engine, control, setup);
    postprocessfacevelmag(engine, control);
    if (control.fricmethod == solvercontrol::manningfriction)
      solvercoeff::computefaceshear(*engine.coeffdata, control.grav, engine.facevelmag, engine.facevel,
                                    engine.facewater.density, engine.faceshear);
    if (control.fricmethod == solvercontrol::nonnewtonianfriction)
      equations->results.mudshear(engine, control);
  });
}

void postprocessfaceflow(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    refresh(engine.uptodatefaceflow, [&] { equations->results.faceflows(engine, control, setup); });
}

void postprocesscellvelgrad(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup)
{
  refresh(engine.uptodatecellvelgrad, [&] {
    // The gradients are built from the velocity components beside the faces, which must be current
    // by then.
    postprocessfaceuv(engine, control, setup);
    gridgradient::computecellgraddoubleall(*engine.gridgeom, engine.faceulr, engine.facevlr,
                                           engine.cellinivol, engine.cellugradx, engine.cellugrady,
                                           engine.cellvgradx, engine.cellvgrady, false, nullptr);
  });
}

// The order of these calls is free, since each result requests what it rests on. Shear and
// velocity gradients are not among them and must be asked for separately.
void postprocessforsediment(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup)
{
  postprocessfacedepth(engine, control);
  postprocessfacevel(engine, control, setup);
  postprocesscellareawet(engine);
  postprocesscelldepth(engine);
  postprocessfaceflow(engine, control, setup);
  postprocesscellhydrad(engine, control);
}

// The engine is const here, so nothing is refreshed on the way: the flow comes from the state as
// it stands. Without a built equation set it is 0.
double computefaceflowface(const solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, int face)
{
  const equationset* equations = getbuiltequationset(engine, control);
  return equations ? equations->results.faceflow(engine, control, setup, face) : 0;
}

void postprocessbcflow(const solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, View1<double> cellbcflow)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    equations->results.bcflows(engine, control, setup, cellbcflow);
}

void postprocessbcvol(const solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<double> cellbcvol)
{
  postprocessbcflow(engine, control, setup, cellbcvol);
  // Turns a rate into the volume of one step: 2 ft3/s over a dt of 30 s makes 60 ft3.
  for (double& volume : cellbcvol) volume *= control.dt;
}

double getcellvolume(const solverenginetype& engine, int j)
{
  return gridbathstate::cellvolume(engine.cellbathstate, j);
}

// Refreshes the cell state before summing, which getcellvolume leaves to its caller.
double getvolume(solverenginetype& engine)
{
  updatesolvercellstate(engine);
  return orderedsum(engine.gridgeom->mi, [&](int j) { return getcellvolume(engine, j); });
}

double getsolverpercentactivecells(const solverenginetype& engine)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(engine.solverprtgrid);
  // The factor 100.0 comes first so that the division is not done in integers: 250 of 1000 cells
  // give 25. Without a partial grid the whole grid counts as active.
  return prtgrid ? 100.0 * prtgrid->prtmi / engine.gridgeom->mi : 100;
}

// The pointer leads into the engine's own coefficient record. The caller must not free it, nor
// keep it across a new initialisation, which puts another record in place.
bathstatetype* getsolverfacebathstate(const solverenginetype& engine, const solvercontroltype& control)
{
  return getbuiltequationset(engine, control) ? &engine.coeffdata->facebathstate : nullptr;
}

coeffdatanntype* getsolvercoeffdatann(const solverenginetype& engine, const solvercontroltype& control)
{
  return getbuiltequationset(engine, control) ? &engine.coeffdata->coeffdatann : nullptr;
}

View1<const double> getsolverfaceeddyvis(const solverenginetype& engine)
{
  if (!engine.turb) return {};
  return engine.turb->faceeddyvis;
}

void updatesolverbathstate(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup)
{
  updatesolvercellstate(engine);
  updatesolverfacestate(engine, control, setup);
}

void updatesolvercellstate(solverenginetype& engine)
{
  // Whoever changes cellh must clear this flag, or the volumes and areas of the old levels stay in
  // use.
  if (!engine.uptodatecellbath) updatecellstates(engine);
}

// Unlike the cell state, the face state has no flag here and is recomputed at each call with a
// built equation set.
void updatesolverfacestate(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype&)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    equations->results.updatefacestate(engine, control);
}

} // namespace surface::solverengine
