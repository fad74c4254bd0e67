#include "Solver/src/Equations/SolverCoeffDw.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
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
constexpr Array1<double> coeffdwdata::*cellarrays[] = {&coeffdwdata::cellhinterm, &coeffdwdata::outletrate};

// Boundaries don't ask what there is. Where the outlets of a cell could take more in the step than it holds,
// their flow follows the water that is still there.
void updateoutletrates(coeffdwdata& coeffdata, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, View1<const double> cellvolstate)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathstatetype& state = coeffdata.facebathstate;
  Array1<double>& rate = coeffdata.outletrate;
  rate.view().part(gridgeom.mi + 1, gridgeom.m).fill(0);
  // An inner cell adds up what its outlets ask for.
  eachgivenflow(coeffdata, setup, [&](int b, double) { rate(innercell(coeffdata, b)) = 0; });
  eachgivenflow(coeffdata, setup,
                [&](int b, double flow) { rate(innercell(coeffdata, b)) += atleast(flow, 0.0); });
  // An edge that lets nothing out has a rate too, for 0 stands for all that is asked for.
  const auto follow = [&](int b, double flow, double greatest) {
    const int j = innercell(coeffdata, b);
    if (flow > 0 && control.dt * rate(j) > cellvolstate(j))
      rate(b) = atleast(std::min(flow, greatest) / atleast(cellvolstate(j), 1.0e-10), 1.0e-100);
  };
  eachuniformflow(coeffdata, setup, [&](int b, double flow) { follow(b, flow, flow); });
  // Whatever is asked for, no more than the critical flow passes an edge.
  eachaskedflow(setup, [&](int b, double flow) {
    const int k = coeffdata.facefrombdrycell(b);
    follow(b, flow, state.faceareastate(k) * std::sqrt(control.grav * state.facehydradstate(k)));
  });
}

// Face states, slopes and G from the levels at the start of the step.
void updatefaceterms(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                     View1<double> cellinih, View1<const double> cellz, View1<const double> cellvolstate,
                     View1<const double> facevel, const gridprtgeomtype* prtgrid)
{
  gridbathstate::updatefacestate(coeffdata.facebathstate, control.faceinterpmethod, cellinih, facevel);
  hydraulicsetup::overridehydraulicsbdryh(setup, coeffdata.facebathstate, cellinih, cellz);
  computefacegtermall(coeffdata, control, setup, cellinih, prtgrid, prtgrid);
  hydraulicsetup::updatehydraulicsetupbcratingcurves(setup, coeffdata.rcstate, coeffdata.facebathstate,
                                                     coeffdata.facefrombdrycell);
  overridefacegterm65all(coeffdata, setup);
  updateoutletrates(coeffdata, control, setup, cellvolstate);
  coeffdata.uptodatecoeff = false;
}

} // namespace

void initcoeffdwdata(coeffdwdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  const bdrygeomtype& bdrygeom = geom2d.bdrygeom;
  allocatecoeffdwdata(coeffdata, gridgeom.m, gridgeom.e);
  faceinterp::initinterpfaces(coeffdata.velfaceinterp, gridgeom);
  gridbathstate::initbathstatefaces(coeffdata.facebathstate, geom2d.bathygeom, gridgeom.e, true, true);
  ratingcurvestate::initratcstate(coeffdata.rcstate, geom2d.ratingcurves);
  facegradient::initfacegrad(coeffdata.facegrad, gridgeom, bdrygeom, geom2d.gridnormaltol, false,
                             &coeffdata.velfaceinterp);
  solvercoeffnn::initcoeffdatann(coeffdata.coeffdatann, gridgeom, geom2d.bathygeom, cellbathstate,
                                 coeffdata.facebathstate, coeffdata.facegrad, bdrygeom.isnodebdry,
                                 coeffdata.facegradhn, coeffdata.facegradht);
  coeffdata.gridgeom = &gridgeom;
  coeffdata.bdrycellfromface = bdrygeom.bdrycellfromface;
  coeffdata.facefrombdrycell = bdrygeom.facefrombdrycell;
  coeffdata.isnodebdry = bdrygeom.isnodebdry;
}

void allocatecoeffdwdata(coeffdwdata& coeffdata, int mm, int ee)
{
  deallocatecoeffdwdata(coeffdata, false);
  for (const auto array : cellarrays) (coeffdata.*array).allocate(mm);
  for (const auto array : facearrays) (coeffdata.*array).allocate(ee);
}

void deallocatecoeffdwdata(coeffdwdata& coeffdata, bool inclhardpntrs)
{
  for (const auto array : cellarrays) (coeffdata.*array).release();
  for (const auto array : facearrays) (coeffdata.*array).release();
  solvercoeffnn::deallocatecoeffdatann(coeffdata.coeffdatann);
  faceinterp::deallocateinterpfaces(coeffdata.velfaceinterp, inclhardpntrs);
  gridbathstate::deallocatebathstate(coeffdata.facebathstate);
  ratingcurvestate::deallocateratcstate(coeffdata.rcstate);
  facegradient::deallocatefacegrad(coeffdata.facegrad, true, inclhardpntrs);
  coeffdata.uptodatecoeff = false;
  coeffdata.gridgeom = nullptr;
  coeffdata.bdrycellfromface = {};
  coeffdata.facefrombdrycell = {};
  coeffdata.isnodebdry = {};
}

void preprocessdw(coeffdwdata&, const solvercontroltype& control)
{
  if (control.fricmethod == solvercontrol::nonnewtonianfriction) {
    printline("ERROR: SolverCoeffDw: This version has no friction of mud and debris: region: ",
              control.name.trim());
    stopprocess();
  }
}

void computeiniveldw(coeffdwdata&, const solvercontroltype&, View1<const double>, View1<double> facevel,
                     View2<double> faceulr, View2<double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  // Memory that nobody has written costs nothing, and stays so.
  const auto clear = [](double* first, std::ptrdiff_t count) {
    for (double* value = first; value != first + count; ++value)
      if (*value != 0) *value = 0;
  };
  clear(facevel.data(), facevel.size());
  for (const View2<double>& components : {faceulr, facevlr, nodeu, nodev})
    clear(components.data(), std::ptrdiff_t(components.rows()) * components.columns());
}

void precoeffdw(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                const watertype&, View1<double> cellinih, View1<const double> cellhguess,
                View1<const double> cellz, View1<const double> cellvolstate, View1<const double> facevel,
                solverprtgridtype& solverprtgrid, int q2dpt, bool updateinterp)
{
  // The flows around the partial grid are those of the last face terms.
  computebcfaceprtflowsdw(coeffdata, control, setup, cellhguess, solverprtgrid);
  if (!updateinterp)
    updatefaceterms(coeffdata, control, setup, cellinih, cellz, cellvolstate, facevel,
                    solverpartialgrid::getcurrentprtgrid(solverprtgrid));
  q2d_compute1d(q2dpt, control, coeffdata.facebathstate, setup, cellhguess, cellz, cellvolstate);
}

void computebcfaceprtflowsdw(coeffdwdata& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellhguess,
                             solverprtgridtype& solverprtgrid)
{
  if (!solverpartialgrid::hasprtgrid(solverprtgrid)) return;
  const gridprtgeomtype& prtgrid = *solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  foreachface(*coeffdata.gridgeom, false, nullptr, [&](int k) {
    if (prtgrid.prtfacefromface(k) == -1 && solverprtgrid.faceprtflow(k) == largestnumber)
      solverprtgrid.faceprtflow(k) =
          postprocessthetaflowdwintface(coeffdata, control, setup.cellinih, cellhguess, k);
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
  // The slope along a face comes from the normal slopes of its neighbours.
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    const bool wet = iswet(coeffdata.facebathstate, k);
    coeffdata.facegradht(k) =
        wet ? facegradient::computefacegradtaux(coeffdata.facegrad, coeffdata.facegradhn, k) : 0;
    coeffdata.facegterm(k) = wet ? computefacegtermone(coeffdata, k) : 0;
  });
}

double computefacegtermone(const coeffdwdata& coeffdata, int k)
{
  const double normal = coeffdata.facegradhn(k), tangential = coeffdata.facegradht(k);
  return -1 / atleast(std::sqrt(std::sqrt(normal * normal + tangential * tangential)), 1.0e-6);
}

void overridefacegterm65all(coeffdwdata& coeffdata, const hydraulicsetuptype& setup)
{
  for (int i = 1; i <= setup.facebdryfmrcfaceall.size(); ++i) {
    const int k = setup.facebdryfmrcfaceall(i);
    if (iswet(coeffdata.facebathstate, k)) coeffdata.facegterm(k) /= std::sqrt(setup.facebdryfmrcval(i));
  }
}

} // namespace surface::solvercoeffdw
