/*
 * Works out the separate terms of the water and momentum balances of a region, along with net
 * flows and eddy viscosities, when the caller asks for them. Several routines let the solver write
 * a term in feet into the caller's array and then convert it there, with the array as both source
 * and target. Terms at faces depend on the equation set that was built: one that a set lacks
 * becomes 0, but without a set advection, pressure gradient and Coriolis leave the array as it
 * was.
 */
#include "Solver/src/Results/SolverEngineTerms.h"

#include "Common/src/Copies.h"
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Equations/Turbulence.h"

namespace surface::solverengine {

namespace {

// Clears the entries of the region's faces only; what lies behind them in a longer array stays.
void clearterm(const solverenginetype& engine, View1<float> term)
{
  term.part(1, engine.gridgeom->e).fill(0);
}

// A term of the set's own momentum equation.
void takeownterm(const solverenginetype& engine, const solvercontroltype& control,
                 const hydraulicsetuptype& setup, momentumterm* compute, View1<float> term, bool issi)
{
  // A null function means that the set has no such term, which then counts as 0.
  if (!compute) return clearterm(engine, term);
  // The function writes feet and the copy turns them into metres in place. That works because an
  // entry depends on nothing but itself.
  compute(engine, control, setup, term);
  copyresult(engine.gridgeom->e, term, term, issi ? metresperfoot : 1);
}

} // namespace

// The face flows are brought up to date first and summed in ft3/s; the unit is applied to the sum.
// Boundary cells get a value too.
void computesolvercellqnet_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> cellqnet, bool issi)
{
  postprocessfaceflow(engine, control, setup);
  const gridgeomtype& gridgeom = *engine.gridgeom;
  copyresult(
      gridgeom.m, [&](int j) { return computesolvercellqnetcell_r(gridgeom, engine.faceflow, j); }, cellqnet,
      issi ? cubicmetres : 1);
}

float computesolvercellqnetcell_r(const gridgeomtype& gridgeom, View1<const double> faceflow, int j)
{
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
  float inflow = 0;
  // Orientation turns a face's flow into flow out of the cell, and the minus makes inflow
  // positive. Orientations 1, 1, -1 with flows 5, -2, 4 give -5 + 2 + 4 = 1. Products are rounded
  // before they are added in single precision, so the order of the faces can show in the last
  // digits.
  for (int i = 1; i <= faces.size(); ++i) inflow -= float(orientations(i) * faceflow(faces(i)));
  return inflow;
}

// Rise of the level since the start of the step, per unit of time: from 10.2 to 10.5 with a dt of
// 30 gives 0.01. A dt of 0 has no meaning here.
void computesolvercellstorageterm_r(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const auto rise = [&](int j) { return (engine.cellh(j) - setup.cellinih(j)) / control.dt; };
  copyresult<rounded::twice>(engine.gridgeom->mi, rise, term, issi ? metresperfoot : 1);
}

void computesolvercelldivergenceterm_r(solverenginetype& engine, const solvercontroltype& control,
                                       const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  // Asked for in feet whatever issi says, because the inverse areas are in feet as well; metres
  // come in only below. The array needs room for the boundary cells, as the net flow is written
  // for them too.
  computesolvercellqnet_r(engine, control, setup, term, false);
  const View1<const double> areainv = engine.gridgeom->cellbathainv;
  // Reads and replaces the net flow entry by entry. An inflow of 6 ft3/s over 200 ft2 becomes 0.03
  // ft/s, or 0.009144 m/s.
  copyresult<rounded::twice>(
      engine.gridgeom->mi, [&](int j) { return term(j) * float(areainv(j)); }, term,
      issi ? metresperfoot : 1);
}

// The set-up counts water that leaves.
void computesolvercellsourceterm_r(solverenginetype& engine, const solvercontroltype&,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const View1<const double> outflow = setup.cellintbdryflow, areainv = engine.gridgeom->cellbathainv;
  // The minus turns water that leaves into a negative source, to match the sign of the divergence
  // term. Without flows in the set-up the internal cells get 0.
  copyresult<rounded::twice>(
      engine.gridgeom->mi,
      [&](int j) { return outflow.empty() ? 0 : -float(outflow(j)) * float(areainv(j)); }, term,
      issi ? metresperfoot : 1);
}

// Change of the normal velocity over the step. A set that doesn't solve for face velocities has no
// such term and gets 0, as does a region without a set.
void computesolverfacetemporalterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const equationset* equations = getbuiltequationset(engine, control);
  if (!equations || !equations->solvesfacevel) return clearterm(engine, term);
  postprocessfacevel(engine, control, setup);
  copyresult<rounded::twice>(
      engine.gridgeom->e, [&](int k) { return (engine.facevel(k) - setup.faceinivel(k)) / control.dt; }, term,
      issi ? metresperfoot : 1);
}

void computesolverfaceadvectionterm_r(solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    takeownterm(engine, control, setup, equations->advection, term, issi);
}

// Computed the same way for whichever set was built, from the engine's current levels, so it
// doesn't go through takeownterm.
void computesolverfacepresgradterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  if (!getbuiltequationset(engine, control)) return;
  solvercoeff::computefacepresgradterm(*engine.coeffdata, control, setup, engine.cellh, term);
  copyresult(engine.gridgeom->e, term, term, issi ? metresperfoot : 1);
}

void computesolverfacecoriolisterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    takeownterm(engine, control, setup, equations->coriolis, term, issi);
}

// Turns the stress at the bed into a deceleration by dividing it by hydraulic radius and density.
// The shear must be current before it is read, and without a state for the faces the array stays
// as it was.
void computesolverfacefrictionterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  postprocessfaceshear(engine, control, setup);
  const bathstatetype* facestate = getsolverfacebathstate(engine, control);
  if (!facestate) return;
  const double density = engine.facewater.density(1);
  copyresult(
      engine.gridgeom->e,
      [&](int k) {
        // A shear of 0.194 with a radius of 2 and a density of 1.94 gives 0.05 ft/s2. The lower
        // limit keeps a dry face, whose radius is 0, from dividing by zero.
        return engine.faceshear(k) / (atleast(facestate->facehydradstate(k), 1.0e-10) * density);
      },
      term, issi ? metresperfoot : 1);
}

// The diffusion wave gets 0 even if the set-up has wind; other sets get the set-up's forcing
// unchanged but for the unit.
void computesolverfacewindterm(solverenginetype& engine, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  if (control.solvertype == solvercontrol::diffusionwave || !setup.hasfacebdrywfrc)
    return clearterm(engine, term);
  copyresult(engine.gridgeom->e, setup.facebdrywfrc, term, issi ? metresperfoot : 1);
}

void computesolverfaceturbulenceterm(solverenginetype& engine, const solvercontroltype& control,
                                     View1<float> term, bool issi)
{
  const View1<const double> diffusion = getsolvermixing(engine, control).faceeddydiff;
  if (diffusion.empty()) return clearterm(engine, term);
  copyresult(engine.gridgeom->e, diffusion, term, issi ? metresperfoot : 1);
}

// The one place that decides whether a region has mixing: it must be switched on, have its
// turbulence record and have a built equation set. Otherwise both views are empty, and callers
// test for that instead of repeating the conditions.
facemixing getsolvermixing(const solverenginetype& engine, const solvercontroltype& control)
{
  if (!control.usemixing || !engine.turb || !getbuiltequationset(engine, control)) return {};
  return {engine.turb->faceeddyvis, engine.turb->faceeddydiff};
}

void computesolvercelleddyvis_d(solverenginetype& engine, const solvercontroltype& control,
                                View1<double> celleddyvisx, View1<double> celleddyvisy, bool issi)
{
  const View1<const double> viscosity = getsolvermixing(engine, control).faceeddyvis;
  // Cleared before the test for mixing, so that a region without it returns zeros and not what the
  // arrays held before.
  for (const View1<double> all : {celleddyvisx, celleddyvisy}) all.part(1, engine.gridgeom->m).fill(0);
  if (viscosity.empty()) return;
  // The interpolation is set up on the first request and kept in the engine; later calls find its
  // coefficients and skip this.
  if (engine.cellinterpcomp.coeffx.n == 0)
    cellinterp::initcellinterp2d(engine.cellinterpcomp, *engine.gridgeom, false, true);
  cellinterp::computecellinterp2dvectorall(engine.cellinterpcomp, *engine.gridgeom, false, nullptr, viscosity,
                                           celleddyvisx, celleddyvisy);
  // The viscosities were interpolated in ft2/s, so the unit follows last. The views are copied by
  // the loop, but still write to the caller's arrays.
  for (const View1<double> all : {celleddyvisx, celleddyvisy})
    copyresult(engine.gridgeom->mi, all, all, issi ? squaremetres : 1);
}

void computesolvercelleddyvis_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> celleddyvisx, View1<float> celleddyvisy, bool issi)
{
  // The interpolation works in double precision and needs room for all cells, hence the two
  // temporary arrays. They come back in the caller's unit, so the copies below must not apply a
  // factor again.
  Array1<double> x(engine.gridgeom->m), y(engine.gridgeom->m);
  computesolvercelleddyvis_d(engine, control, x, y, issi);
  copyresult(x.size(), x, celleddyvisx);
  copyresult(y.size(), y, celleddyvisy);
}

} // namespace surface::solverengine
