#include "Solver/src/Equations/SolverCoeffDw.h"

#include "Common/src/WholeArrays.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Equations/SolverEngineHooks.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solvercoeffdw {

namespace {

constexpr Array1<double> coeffdwdata::*facearrays[] = {&coeffdwdata::facegradhn, &coeffdwdata::facegradht,
                                                       &coeffdwdata::facegterm, &coeffdwdata::facevelt,
                                                       &coeffdwdata::facecoeff};

// Face states, slopes and G from the levels at the start of the step.
void updatefaceterms(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                     const watertype& facewater, View1<double> cellinih, View1<const double> cellz,
                     View1<const double> cellvolstate, View1<const double> facevel,
                     const gridprtgeomtype* prtgrid)
{
  const bool ismud = control.fricmethod == solvercontrol::nonnewtonianfriction;
  const auto updatefacestate = ismud ? gridbathstate::updatefacestatennwsel : gridbathstate::updatefacestate;
  updatefacestate(coeffdata.facebathstate, control.faceinterpmethod, cellinih, facevel);
  imposeboundarylevels(coeffdata, setup, cellinih, cellz);
  computefacegtermall(coeffdata, control, setup, cellinih, prtgrid, prtgrid);
  if (ismud) computefacefrictiondwnn(coeffdata, facewater, control, facevel, prtgrid, prtgrid);
  hydraulicsetup::updatehydraulicsetupbcratingcurves(setup, coeffdata.rcstate, coeffdata.facebathstate,
                                                     coeffdata.facefrombdrycell);
  overridefacegterm65all(coeffdata, setup);
  updateoutletrates(coeffdata, control, setup, cellvolstate, false);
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
    if (!(setup.cellinih(b) > stage && computefaceflowwfrc(coeffdata, control, setup, cellhrise, k) < 0))
      continue;
    setup.cellinih(b) = stage;
    gridbathstate::setbathfacewsel(state, stage, k);
    if (!iswet(state, k)) coeffdata.facegterm(k) = 0; // mud still has its conveyance
    coeffdata.uptodatecoeff = false;
    coeffdata.hasnewflows = true;
  }
}

// The slope along a face comes from the normal slopes of its neighbours. A shallower one counts with the
// fourth power of its share of the depth, about the square of its flow: what falls from a bank or over a
// levee says little of the river below. Films count alike, or one that lies level along a slope would have
// next to no friction, and race when a flood reaches it within the step.
double slopealong(const coeffdwdata& coeffdata, int k)
{
  constexpr double film = 0.02; // ft
  const dmatrix& neighbours = coeffdata.velfaceinterp.coefft;
  const View1<const double> depth = coeffdata.facebathstate.facehydradstate;
  const double inverse = 1 / (depth(k) + film);
  double slope = 0;
  for (int i = neighbours.ia(k); i < neighbours.ia(k + 1); ++i) {
    const int face = neighbours.ja(i);
    const double share = atmost((depth(face) + film) * inverse, 1.0);
    slope += neighbours.a(i) * square(square(share)) * coeffdata.facegradhn(face);
  }
  return slope;
}

} // namespace

void initcoeffdwdata(coeffdwdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  allocatecoeffdwdata(coeffdata, geom2d.gridgeom.m, geom2d.gridgeom.e);
  initcoeffdata(coeffdata, geom2d, cellbathstate, true, coeffdata.facegradhn, coeffdata.facegradht);
}

void allocatecoeffdwdata(coeffdwdata& coeffdata, int mm, int ee)
{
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
    updatefaceterms(coeffdata, control, setup, facewater, cellinih, cellz, cellvolstate, facevel,
                    solverpartialgrid::getcurrentprtgrid(solverprtgrid));
  q2d_compute1d(q2dpt, control, coeffdata.facebathstate, setup, cellhguess, cellz, cellvolstate);
}

void computebcfaceprtflowsdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellhrise,
                             solverprtgridtype& solverprtgrid)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  if (!prtgrid) return;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    if (prtgrid->prtfacefromface(k) == -1 && solverprtgrid.faceprtflow(k) == largestnumber)
      solverprtgrid.faceprtflow(k) = computefaceflowwfrc(coeffdata, control, setup, cellhrise, k);
  });
}

void computefacegtermall(coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellinih, bool useprt,
                         const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    double slope = 0;
    if (iswet(coeffdata.facebathstate, k)) {
      const double rise = cellinih(gridgeom.facercell(k)) - cellinih(gridgeom.facelcell(k));
      slope = rise * gridgeom.facedistcentinv(k) - windslope(control, setup, k);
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
  return -1 / atleast(std::sqrt(std::sqrt(normal * normal + tangential * tangential)), 1.0e-6);
}

void computefacefrictiondwnn(coeffdwdata& coeffdata, const watertype& facewater,
                             const solvercontroltype& control, View1<const double> facevel, bool useprt,
                             const gridprtgeomtype* prtgrid)
{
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
    if (iswet(coeffdata.facebathstate, k)) coeffdata.facegterm(k) /= std::sqrt(setup.facebdryfmrcval(i));
  }
}

} // namespace surface::solvercoeffdw
