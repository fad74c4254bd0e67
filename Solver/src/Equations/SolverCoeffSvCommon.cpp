/*
 * Does the work that both forms of the shallow-water equations share in a time step, on the state
 * in coeffsvcommon. preprocesscommon resets the flows and outlets and takes over the starting
 * velocities. In each outer iteration beginprestep settles boundary levels, friction and outlet
 * rates, the caller then fills facebterm, and endprestep adds density gradients, overrides
 * friction and limits the flow over crests. The first iteration works from the start of the step,
 * later ones from the mean of the start and the latest guess. iseulerian marks where the two forms
 * differ.
 */
#include "Solver/src/Equations/SolverCoeffSvCommon.h"

#include "Common/src/WholeArrays.h"
#include "Solver/src/Equations/SolverCoeffCrests.h"
#include "Solver/src/Equations/SolverEngineHooks.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Mesh/FaceLoops.h"

namespace surface::solvercoeffsv {

using namespace solvercoeff;

namespace {

using common = coeffsvcommon;
// Lists of member pointers, so that allocation and release walk the same arrays and a new one has
// to be entered just once.
constexpr Array1<double> common::*cellarrays[] = {&common::cellinidepth, &common::celliniu,
                                                  &common::celliniv};
// What the outer iterations compute on the faces of their grid
constexpr Array1<double> common::*faceterms[] = {
    &common::faceufrict, &common::facevfrict,    &common::facevelnfrict,
    &common::facehbar,   &common::faceshearflux, &common::facefrictcoeff,
    &common::facebterm,  &common::facecoeff,     &common::facerhs};

// Covers the boundary cells as well. A level of 10.0 ft at the start and a guess of 10.4 ft give
// 10.2 ft, which updatefriction then uses in later iterations.
void computemeanstate(coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                      const outeriteration& iteration)
{
  foreachitem(coeffdata.gridgeom->m,
              [&](int j) { coeffdata.cellhinterm(j) = 0.5 * (setup.cellinih(j) + iteration.cellhguess(j)); });
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    coeffdata.facevelinterm(k) = 0.5 * (setup.faceinivel(k) + iteration.facevel(k));
  });
}

// How fast the water runs towards the edges tells their depth throughout the step.
void updatevelocityheads(coeffsvcommon& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup)
{
  for (const int b : setup.cellextbdryhcell)
    coeffdata.velocityhead(b) =
        headtowards(coeffdata, control.grav, setup.faceinivel, coeffdata.gridgeom->facelength,
                    innercell(coeffdata, b), coeffdata.facefrombdrycell(b));
}

// The boundaries get their levels before the friction is told. What the face rules make of a low stage is a
// film, with up to hundreds of times the friction.
void updatefriction(coeffsvcommon& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                    const outeriteration& iteration)
{
  const gridprtgeomtype* prtgrid = iteration.prtgrid;
  const View1<double> cellh = iteration.updateinterp ? coeffdata.cellhinterm : setup.cellinih;
  const View1<const double> facevel = iteration.updateinterp ? coeffdata.facevelinterm : setup.faceinivel;
  // Unlike level and velocity, the components aren't averaged: later iterations use those that the
  // iteration brings.
  const View2<const double> faceulr = iteration.updateinterp ? iteration.faceulr : coeffdata.faceiniulr;
  const View2<const double> facevlr = iteration.updateinterp ? iteration.facevlr : coeffdata.faceinivlr;
  const auto updatestate = [&] {
    updatefacestatesv(coeffdata, control, cellh, facevel);
    // In the first iteration the flows go in as an empty view, since preprocesscommon has just set
    // them to 0 and the step has none yet.
    imposeboundarylevels(coeffdata, setup, cellh, iteration.cellz,
                         iteration.updateinterp ? coeffdata.flows.faceflow.view() : View1<double>());
  };
  const auto updatevelocity = [&] {
    computefacefrictionvelocity(coeffdata, faceulr, facevlr, prtgrid, prtgrid);
  };
  // The order of the two steps belongs to each case. With linear friction, and with non-Newtonian
  // friction in the Lagrangian form, the friction velocity is formed while the face states are
  // still the earlier ones; swapping the calls would show it the new ones. With Manning friction
  // computefacefrictionall gets the components itself.
  switch (control.fricmethod) {
  case solvercontrol::manningfriction:
    updatestate();
    return computefacefrictionall(coeffdata, faceulr, facevlr, prtgrid, prtgrid, control.dtgrav, cellh);
  case solvercontrol::linearfriction:
    updatevelocity();
    updatestate();
    return computefacefrictiongammasv(coeffdata, prtgrid, prtgrid, control.dt, control.gamma);
  case solvercontrol::nonnewtonianfriction:
    if (coeffdata.iseulerian) updatestate();
    updatevelocity();
    if (!coeffdata.iseulerian) updatestate();
    return computefacefrictionsvnn(coeffdata, iteration.facewater, control, cellh, prtgrid, prtgrid);
  }
}

// Outlets follow the face state of each outer iteration, but one that has been released stays so.
void updateoutlets(coeffsvcommon& coeffdata, const solvercontroltype& control,
                   const hydraulicsetuptype& setup, View1<const double> cellinivol)
{
  // The rates are updated first, so that the 0 of a released outlet has the last word in each
  // iteration.
  updateoutletrates(coeffdata, control, setup, cellinivol);
  eachaskedflow(setup, [&](int b, double) {
    if (coeffdata.outlets(b) == outletstate::released) coeffdata.outletrate(b) = 0;
  });
}

// Down to the next cell the water gains speed by its fall, as far as friction lets it.
double velocitybehind(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, int k)
{
  // step is positive where the level rises to the right, so its sign is turned for water that runs
  // to the right. Against a rising surface the fall is 0.
  const double velocity = setup.faceinivel(k), step = initialstep(*coeffdata.gridgeom, setup, k);
  const double fall = atleast(velocity > 0 ? -step : step, 0.0);
  const double uniform = gridbathstate::getfaceconvbyareastate(coeffdata.facebathstate, k) *
                         std::sqrt(fall * coeffdata.gridgeom->facedistcentinv(k));
  const double gained = std::sqrt(velocity * velocity + 2 * control.grav * fall);
  // At 2 ft/s, a fall of 0.5 ft and gravity 32.2 ft/s2, gained is sqrt(4 + 32.2), about 6 ft/s. If
  // uniform is 4 ft/s the result is 4; if uniform is 1 ft/s the water keeps its 2. The result is
  // never slower than the face's own velocity and has the same sign.
  return std::copysign(atmost(gained, atleast(uniform, std::abs(velocity))), velocity);
}

// By the levels of the step's start: those of the last iteration would open and close crests in turn.
void limitweirs(coeffsvcommon& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const weirs over{.coeffdata = coeffdata,
                   .setup = setup,
                   .grav = control.grav,
                   .hasmomentum = true,
                   .arriving = [&](int k) { return velocitybehind(coeffdata, control, setup, k); },
                   .factor = coeffdata.facefrictcoeff};
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    const double step = initialstep(*coeffdata.gridgeom, setup, k);
    // In the Eulerian form facefu already holds the old levels' share of the slope, so just the
    // share cn is added here; the full step would count that part twice. The Lagrangian form takes
    // the whole step.
    const double speed = newvelocity(coeffdata, control, (coeffdata.iseulerian ? control.cn : 1) * step, k);
    const double depth = coeffdata.facebathstate.facehstate(k) - coeffdata.facebathstate.bathy->facez(k);
    if (isswift(control.grav, speed, step, depth)) limitweir(over, speed, k);
  });
}

// The engine has limited the flows of all listed cells anew, but those outside the grid aren't solved again.
void holdinnerflows(const coeffsvcommon& coeffdata, hydraulicsetuptype& setup, const gridprtgeomtype* prtgrid)
{
  // innerflow and cellintbdryflowval are both indexed by the place in the list, not by the cell.
  for (int i = 1; i <= setup.cellintbdryflowcell.size(); ++i)
    if (!iscellinpartialgrid(prtgrid, setup.cellintbdryflowcell(i)))
      setup.cellintbdryflowval(i) = coeffdata.flows.innerflow(i);
}

} // namespace

void initcommon(coeffsvcommon& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  initcoeffdata(coeffdata, geom2d, cellbathstate, false);
  fitinterp::initfitinterpnodes(coeffdata.velinterpnode, geom2d.gridgeom);
  cellinterp::initcellinterp2d(coeffdata.cellinterp, geom2d.gridgeom, false);
  // Takes velinterpnode, so the node interpolation has to be set up before it.
  turbulence::initturbulence(coeffdata.turb, geom2d.gridgeom, geom2d.bdrygeom, coeffdata.velinterpnode);
}

// mm counts the boundary cells too and mi the inner cells alone. outlets has the full length
// because it is indexed by boundary cell. facefactor isn't allocated here, although
// deallocatecommon releases it; the caller has to see to it.
void allocatecommon(coeffsvcommon& coeffdata, int mm, int mi, int ee)
{
  coeffdata.cellhinterm.allocate(mm);
  coeffdata.outlets.allocate(mm);
  for (const auto array : cellarrays) (coeffdata.*array).allocate(mi);
  for (const auto array : faceterms) (coeffdata.*array).allocate(ee);
  for (Array1<double>* faces : {&coeffdata.facevelinterm, &coeffdata.flows.faceflow,
                                &coeffdata.bestflows.faceflow, &coeffdata.bestfacevel})
    faces->allocate(ee);
  for (Array2<double>* sides : {&coeffdata.faceiniulr, &coeffdata.faceinivlr}) sides->allocate(2, ee);
}

void deallocatecommon(coeffsvcommon& coeffdata, bool inclhardpntrs)
{
  for (const auto array : cellarrays) (coeffdata.*array).release();
  for (const auto array : faceterms) (coeffdata.*array).release();
  for (Array1<double>* array :
       {&coeffdata.cellhinterm, &coeffdata.facevelinterm, &coeffdata.facefactor, &coeffdata.bestfacevel})
    array->release();
  for (Array2<double>* sides : {&coeffdata.faceiniulr, &coeffdata.faceinivlr}) sides->release();
  coeffdata.outlets.release();
  coeffdata.flows = coeffdata.bestflows = {};
  fitinterp::deallocatefitinterp(coeffdata.velinterpnode, inclhardpntrs);
  cellinterp::deallocatecellinterp(coeffdata.cellinterp);
  turbulence::deallocateturbulence(coeffdata.turb);
  deallocatecoeffdata(coeffdata, inclhardpntrs);
}

// On a first step the components are computed from faceinivel, on a next step they are copied from
// the engine. With another inittype faceiniulr and faceinivlr stay as they are. Outlets go back to
// undecided, so a release lasts for one step.
void preprocesscommon(coeffsvcommon& coeffdata, const solvercontroltype& control,
                      View1<const double> faceinivel, View2<const double> faceulr,
                      View2<const double> facevlr)
{
  cleararray(coeffdata.flows.faceflow);
  coeffdata.outlets.view()
      .part(coeffdata.gridgeom->mi + 1, coeffdata.gridgeom->m)
      .fill(outletstate::undecided);
  if (control.inittype == solvercontrol::firststep) {
    // The first solution would tell the friction of films by what an earlier run has left.
    cleararray(coeffdata.facefrictcoeff);
    coeffdata.facefactor.fill(1);
    computefaceuv(coeffdata, faceinivel, coeffdata.faceiniulr, coeffdata.faceinivlr);
  } else if (control.inittype == solvercontrol::nextstep) {
    copyarray(faceulr, coeffdata.faceiniulr);
    copyarray(facevlr, coeffdata.faceinivlr);
  }
}

// On a next step the engine's components are the source of the stored ones, so there is nothing to
// hand back. Otherwise preprocesscommon has to run first, since it forms the components copied
// here.
void computeinivelcommon(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                         View1<const double> faceinivel, View1<double> facevel, View2<double> faceulr,
                         View2<double> facevlr)
{
  if (control.inittype == solvercontrol::nextstep) return;
  copyarray(faceinivel, facevel);
  copyarray(coeffdata.faceiniulr, faceulr);
  copyarray(coeffdata.faceinivlr, facevlr);
}

// The input needn't be a velocity: the Eulerian form also passes a flow per width and divides the
// result by depth afterwards.
void computevelperot(coeffsvcommon& coeffdata, View1<const double> faceinivel, bool useprt,
                     const gridprtgeomtype* prtgrid)
{
  cellinterp::computecellinterp2dvectorall(coeffdata.cellinterp, *coeffdata.gridgeom, useprt, prtgrid,
                                           faceinivel, coeffdata.celliniu, coeffdata.celliniv);
}

void computebcfaceprtflowssv(const coeffsvcommon& coeffdata, solverprtgridtype& solverprtgrid)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  if (!prtgrid) return;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    // An entry below 1 means that the face lies outside the partial grid. It gets the flow of the
    // last solution, or 0 at the start of a step, when the flows have been cleared.
    if (prtgrid->prtfacefromface(k) < 1) solverprtgrid.faceprtflow(k) = coeffdata.flows.faceflow(k);
  });
}

// Outlets are released before updateoutlets, which sets their rates to 0, and just from undecided,
// so that another decision stands. Rating curves follow updatefriction because they are given the
// face states renewed there.
void beginprestep(coeffsvcommon& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                  const outeriteration& iteration)
{
  computebcfaceprtflowssv(coeffdata, iteration.solverprtgrid);
  if (iteration.updateinterp) {
    holdinnerflows(coeffdata, setup, iteration.prtgrid);
    eachsatisfiedoutlet(coeffdata, setup, [&](int b) {
      if (coeffdata.outlets(b) == outletstate::undecided) coeffdata.outlets(b) = outletstate::released;
    });
    computemeanstate(coeffdata, setup, iteration);
  } else {
    // Clears the faces outside the partial grid, which the later loops skip and which would
    // otherwise keep terms of an earlier step.
    if (iteration.prtgrid) // all around it is dry
      for (const auto array : faceterms) cleararray(coeffdata.*array);
    updatevelocityheads(coeffdata, control, setup);
  }
  updatefriction(coeffdata, control, setup, iteration);
  hydraulicsetup::updatehydraulicsetupbcratingcurves(setup, coeffdata.rcstate, coeffdata.facebathstate,
                                                     coeffdata.facefrombdrycell);
  updateoutlets(coeffdata, control, setup, iteration.cellinivol);
}

// facebterm must be filled before this, since the density gradients are applied to it. limitweirs
// comes last: it is handed facefrictcoeff as its factor, and an override of the friction after it
// could undo the limit.
void endprestep(coeffsvcommon& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup,
                const outeriteration& iteration)
{
  if (control.controlnn.usedensitygradients)
    solvercoeffnn::computecoeffnnsvfacebtermall(coeffdata.coeffdatann, control.controlnn, iteration.cellwater,
                                                control.dt, coeffdata.facebterm, iteration.prtgrid,
                                                iteration.prtgrid);
  q2d_compute1d(iteration.q2dpt, control, coeffdata.facebathstate, setup, iteration.cellhguess,
                iteration.cellz, coeffdata.cellbathstate->cellvolstate);
  overridefacefrictionsv65all(coeffdata, setup, iteration.prtgrid);
  limitweirs(coeffdata, control, setup);
}

void computecellinidepth(coeffsvcommon& coeffdata, View1<const double> cellinivol,
                         View1<const double> cellinih, const gridprtgeomtype* prtgrid)
{
  const Array1<bathymetrycell>& bathcells = coeffdata.cellbathstate->bathy->bathcells;
  foreachinternalcell(*coeffdata.gridgeom, prtgrid, prtgrid, [&](int j) {
    // Divides by the wet area at the level, not by the whole cell: 150 ft3 over 100 wet ft2 of a
    // 400 ft2 cell is 1.5 ft deep. A dry cell gets 0.
    const double area = gridbathcell::computebathycellareawet(bathcells(j), cellinih(j));
    coeffdata.cellinidepth(j) = area > 0 ? cellinivol(j) / area : 0;
  });
}

// The shear flux is computed first because the turbulence step takes it as input. Friction
// velocities, facehbar, facearea and the cell velocities must already belong to this step.
void computemixing(coeffsvcommon& coeffdata, const solvercontroltype& control, View1<const double> facearea,
                   const outeriteration& iteration)
{
  computefaceshearflux(coeffdata, control.grav, iteration.prtgrid, iteration.prtgrid);
  turbulence::preprocessturbulence(coeffdata.turb, control, coeffdata.faceiniulr, coeffdata.faceinivlr,
                                   coeffdata.faceufrict, coeffdata.facevfrict, coeffdata.faceshearflux,
                                   coeffdata.facehbar, facearea, iteration.cellinivol, coeffdata.celliniu,
                                   coeffdata.celliniv, iteration.prtgrid, iteration.prtgrid);
}

} // namespace surface::solvercoeffsv
