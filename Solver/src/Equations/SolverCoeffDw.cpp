/*
 * Prepares the face terms of the diffusion wave, from which its flows follow. The first precoeffdw
 * of a step goes through updatefaceterms: levels at the faces, then slopes, then G, then the
 * factors of zones and the limits of weirs. Later calls keep those terms and touch only outlets
 * and inlets whose flow turns out otherwise. Two flags carry the result on: uptodatecoeff goes
 * false when the face terms have changed, and hasnewflows goes true when boundaries may take
 * something else at the same levels. The arrays have to be allocated before any of this.
 */
#include "Solver/src/Equations/SolverCoeffDw.h"

#include "Common/src/WholeArrays.h"
#include "Solver/src/Equations/SolverCoeffDwEdges.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Equations/SolverEngineHooks.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solvercoeffdw {

namespace {

// Allocation and release both walk this list, so an array per face that is added here gets its
// size and is freed as well.
constexpr Array1<double> coeffdwdata::*facearrays[] = {&coeffdwdata::facegradhn, &coeffdwdata::facegradht,
                                                       &coeffdwdata::facegterm,  &coeffdwdata::faceweight,
                                                       &coeffdwdata::facevelt,   &coeffdwdata::facecoeff};

// Face states, slopes and G from the levels at the start of the step.
void updatefaceterms(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                     const watertype& facewater, View1<double> cellinih, View1<const double> cellz,
                     View1<const double> facevel, const gridprtgeomtype* prtgrid)
{
  const bool ismud = control.fricmethod == solvercontrol::nonnewtonianfriction;
  const auto updatefacestate = ismud ? gridbathstate::updatefacestatennwsel : gridbathstate::updatefacestate;
  updatefacestate(coeffdata.facebathstate, control.faceinterpmethod, cellinih, facevel);
  imposeboundarylevels(coeffdata, setup, cellinih, cellz);
  // Has to come before the slopes and G: it can raise the level at an edge, and
  // computefacegtermall gives slopes and G only to faces that are wet.
  deepenedges(coeffdata, setup);
  // The pointer serves as useprt too: null turns into false.
  computefacegtermall(coeffdata, control, setup, cellinih, prtgrid, prtgrid);
  if (ismud) computefacefrictiondwnn(coeffdata, facewater, control, facevel, prtgrid, prtgrid);
  hydraulicsetup::updatehydraulicsetupbcratingcurves(setup, coeffdata.rcstate, coeffdata.facebathstate,
                                                     coeffdata.facefrombdrycell);
  overridefacegterm65all(coeffdata, setup);
  // Comes after the factors of the zones, because limitweirs measures the speed that the present
  // facegterm gives and scales that down. A factor applied later could lift the flow above what
  // the weir passes.
  limitweirs(coeffdata, control, setup);
  updateoutletrates(coeffdata, control, setup);
  coeffdata.uptodatecoeff = false;
}

// Where the step turns the flow inwards, the edge goes from the critical level to the stage.
void lowerinlets(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                 View1<const double> cellz, View1<const double> cellhrise)
{
  bathstatetype& state = coeffdata.facebathstate;
  for (int i = 1; i <= setup.cellextbdryhcell.size(); ++i) {
    const int b = setup.cellextbdryhcell(i), k = coeffdata.facefrombdrycell(b);
    const double stage = atleast(setup.cellextbdryhval(i), cellz(b));
    // Flows count from the left cell to the boundary cell on the right, so a negative one comes
    // in. It is computed only for edges whose level is still above the stage.
    if (!(state.facehstate(k) > stage && computefaceflowwfrc(coeffdata, control, setup, cellhrise, k) < 0))
      continue;
    setup.cellinih(b) = stage;
    gridbathstate::setbathfacewsel(state, stage, k);
    // A stage below the bottom of the face leaves it dry. With G at 0, conveyance times G vanishes
    // whatever conveyance is left.
    if (!iswet(state, k)) coeffdata.facegterm(k) = 0; // mud still has its conveyance
    coeffdata.uptodatecoeff = false;
    coeffdata.hasnewflows = true;
  }
}

// How much the normal slope of a wet face counts in that along its neighbours: by the fourth power of the
// depth that runs into it, about the square of its flow. Films count alike.
double weightofslope(const coeffdwdata& coeffdata, View1<const double> cellinih, int upper, int k)
{
  // Keeps the weight above 0, since slopealong divides by it: no depth at all still gives 0.02^4 =
  // 1.6e-7. A depth of 1 ft gives 1.08 and 2 ft give 16.6, so the deeper face counts far more.
  constexpr double film = 0.02; // ft
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  double depth = atleast(cellinih(upper) - bathy.facez(k), 0.0);
  // On a slope the water lies at the cell's low end, but runs down as a sheet of its mean depth.
  if (upper <= coeffdata.gridgeom->mi) depth = atmost(depth, bathy.cellmeandepth(upper));
  return square(square(depth + film));
}

// The slope along a face comes from the normal slopes of its neighbours. A shallower one counts less: what
// falls from a bank or over a levee says little of the river below: see EntryPointsBalanceTest.cpp.
double slopealong(const coeffdwdata& coeffdata, int k)
{
  const dmatrix& neighbours = coeffdata.velfaceinterp.coefft;
  const double own = coeffdata.faceweight(k);
  double slope = 0;
  // Row k of a sparse matrix: ia tells where a row starts, ja names the faces and a holds their
  // coefficients. A dry neighbour may still have the weight of an earlier step, but its slope is
  // 0, so that adds nothing.
  for (int i = neighbours.ia(k); i < neighbours.ia(k + 1); ++i) {
    const int face = neighbours.ja(i);
    // After the division by own, a neighbour of the same or a greater weight counts with its full
    // coefficient, and one with a quarter of the weight with a quarter of it.
    slope += neighbours.a(i) * atmost(coeffdata.faceweight(face), own) * coeffdata.facegradhn(face);
  }
  return slope / own;
}

} // namespace

void initcoeffdwdata(coeffdwdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  // The arrays come first, because initcoeffdata takes two of them.
  allocatecoeffdwdata(coeffdata, geom2d.gridgeom.m, geom2d.gridgeom.e);
  initcoeffdata(coeffdata, geom2d, cellbathstate, true, coeffdata.facegradhn, coeffdata.facegradht);
}

void allocatecoeffdwdata(coeffdwdata& coeffdata, int mm, int ee)
{
  // Releases what an earlier call has left, so the data can be set up again for a grid of another
  // size.
  deallocatecoeffdwdata(coeffdata, false);
  coeffdata.cellhinterm.allocate(mm);
  for (const auto array : facearrays) (coeffdata.*array).allocate(ee);
}

void deallocatecoeffdwdata(coeffdwdata& coeffdata, bool inclhardpntrs)
{
  coeffdata.cellhinterm.release();
  for (const auto array : facearrays) (coeffdata.*array).release();
  coeffdata.uptodatecoeff = false;
  deallocatecoeffdata(coeffdata, inclhardpntrs);
}

// Only marks the matrix as old; the first precoeffdw of the step renews the terms themselves.
void preprocessdw(coeffdwdata& coeffdata, const solvercontroltype&) { coeffdata.uptodatecoeff = false; }

void computeiniveldw(coeffdwdata&, const solvercontroltype&, View1<const double>, View1<double> facevel,
                     View2<double> faceulr, View2<double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  cleararray(facevel);
  for (const View2<double>& components : {faceulr, facevlr, nodeu, nodev}) cleararray(components);
}

void precoeffdw(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                const watertype& facewater, View1<double> cellinih, View1<const double> cellhguess,
                View1<const double> cellhrise, View1<const double> cellz, View1<const double> cellvolstate,
                View1<const double> facevel, solverprtgridtype& solverprtgrid, int q2dpt, bool updateinterp)
{
  // The flows around the partial grid are those of the last face terms.
  computebcfaceprtflowsdw(coeffdata, control, setup, cellhrise, solverprtgrid);
  coeffdata.hasnewflows = !setup.cellintbdryflowcell.empty(); // limited anew each time
  if (updateinterp) {
    eachsatisfiedoutlet(coeffdata, setup, [&](int b) {
      coeffdata.outletrate(b) = 0;
      coeffdata.hasnewflows = true;
    });
    lowerinlets(coeffdata, control, setup, cellz, cellhrise);
  } else
    updatefaceterms(coeffdata, control, setup, facewater, cellinih, cellz, facevel,
                    solverpartialgrid::getcurrentprtgrid(solverprtgrid));
  // Follows both branches, for it takes the face states that either of them may have changed.
  q2d_compute1d(q2dpt, control, coeffdata.facebathstate, setup, cellhguess, cellz, cellvolstate);
}

void computebcfaceprtflowsdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellhrise,
                             solverprtgridtype& solverprtgrid)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  if (!prtgrid) return;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    // The largest number marks a flow that isn't set yet. Once filled in, a flow no longer
    // matches, so further calls leave it as it was first computed.
    if (prtgrid->prtfacefromface(k) == -1 && solverprtgrid.faceprtflow(k) == largestnumber)
      solverprtgrid.faceprtflow(k) = computefaceflowwfrc(coeffdata, control, setup, cellhrise, k);
  });
}

void computefacegtermall(coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellinih, bool useprt,
                         const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  // The normal slopes and weights have to be complete before the next loop, where slopealong reads
  // those of neighbouring faces. In a single loop it would mix them with old ones.
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    double slope = 0;
    if (iswet(coeffdata.facebathstate, k)) {
      const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
      const double rise = cellinih(right) - cellinih(left);
      slope = rise * gridgeom.facedistcentinv(k) - windslope(control, setup, k);
      // The cell with the higher level feeds the face: with 10.5 ft on the right and 10 ft on the
      // left the rise is 0.5, and the depth is taken from the right.
      coeffdata.faceweight(k) = weightofslope(coeffdata, cellinih, rise > 0 ? right : left, k);
    }
    coeffdata.facegradhn(k) = slope;
  });
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    const bool wet = iswet(coeffdata.facebathstate, k);
    coeffdata.facegradht(k) = wet ? slopealong(coeffdata, k) : 0;
    coeffdata.facegterm(k) = wet ? computefacegtermone(coeffdata, k) : 0;
  });
}

double computefacegtermone(const coeffdwdata& coeffdata, int k)
{
  const double normal = coeffdata.facegradhn(k), tangential = coeffdata.facegradht(k);
  // The inner root gives the steepness of the surface, the outer one its square root, as in
  // Manning's formula. At a slope of 0.01 G is -10, and on level water the floor holds it at -1e6
  // instead of infinity. The minus sends the water down: a positive slope rises towards the right
  // cell, so the flow goes left.
  return -1 / atleast(std::sqrt(std::sqrt(normal * normal + tangential * tangential)), 1.0e-6);
}

void computefacefrictiondwnn(coeffdwdata& coeffdata, const watertype& facewater,
                             const solvercontroltype& control, View1<const double> facevel, bool useprt,
                             const gridprtgeomtype* prtgrid)
{
  // The tangential velocities come first, since the friction below takes them along with the
  // normal ones.
  faceinterp::computeinterptanwetfaces(coeffdata.velfaceinterp, *coeffdata.gridgeom,
                                       coeffdata.facebathstate.faceareastate, coeffdata.bdrycellfromface,
                                       facevel, coeffdata.facevelt, useprt, prtgrid);
  solvercoeffnn::computecoeffnnfacefrictiondwall(coeffdata.coeffdatann, control.controlnn, control.grav,
                                                 facewater, facevel, coeffdata.facevelt, useprt, prtgrid);
}

void overridefacegterm65all(coeffdwdata& coeffdata, const hydraulicsetuptype& setup)
{
  for (int i = 1; i <= setup.facebdryfmrcfaceall.size(); ++i) {
    const int k = setup.facebdryfmrcfaceall(i);
    // The flow is proportional to G, so a value of 4 halves it and 0.25 doubles it at the same
    // levels.
    if (iswet(coeffdata.facebathstate, k)) coeffdata.facegterm(k) /= std::sqrt(setup.facebdryfmrcval(i));
  }
}

} // namespace surface::solvercoeffdw
