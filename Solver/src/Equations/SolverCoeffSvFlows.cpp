// The velocities and flows that follow from the solved levels, in both shallow-water forms.
#include "Common/src/WholeArrays.h"
#include "Solver/src/Equations/SolverCoeffSvCommon.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeffsv {

using namespace solvercoeff;

namespace {

// With the very slope that the rows have: only then the flows account for the volumes.
double computecoeffsvfacevelface(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, View1<const double> cellhrise, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const double step = coeffdata.iseulerian ? control.cn * levelstep(gridgeom, setup, cellhrise, 1, k)
                                           : levelstep(gridgeom, setup, cellhrise, control.cn, k);
  return newvelocity(coeffdata, control, step, k);
}

double thetaflow(const coeffsvcommon& coeffdata, const solvercontroltype& control, double inivelocity,
                 double velocity, int k)
{
  if (!iswet(coeffdata.facebathstate, k)) return 0;
  return coeffdata.facebathstate.faceareastate(k) *
         (control.cn * velocity + control.cncomplement * inivelocity);
}

// Of a given flow. Where hardly any water stands, it runs no faster than down a slope of 1, and it enters no
// faster than a wave.
double boundaryvelocity(const bathstatetype& state, double grav, double flow, int k)
{
  if (!iswet(state, k)) return 0;
  const double fastest = gridbathstate::getfaceconvbyareastate(state, k);
  const double fastestin = std::min(fastest, std::sqrt(grav * state.facehydradstate(k)));
  return std::clamp(flow / atleast(state.faceareastate(k), 1.0e-10), -fastestin, fastest);
}

// A withdrawal can draw a level far below its bed, which is no slope that water runs down. Beside such a
// cell, a face's velocity is held to that down a slope of 1.
bool isbesideoverdrawn(const coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                       View1<const double> cellhrise, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const auto isoverdrawn = [&](int j) {
    return j <= gridgeom.mi && setup.cellinih(j) + cellhrise(j) < coeffdata.facebathstate.bathy->cellz(j);
  };
  return isoverdrawn(gridgeom.facelcell(k)) || isoverdrawn(gridgeom.facercell(k));
}

bool haswithdrawal(const hydraulicsetuptype& setup)
{
  bool found = false;
  eachinnerflow(setup, [&](int, double flow) { found = found || flow > 0; });
  return found;
}

} // namespace

void computecoeffsvfacevel(coeffsvcommon& coeffdata, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<double> facevel,
                           View1<const double> cellhrise, bool useprt, const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const View1<double> faceflow = coeffdata.flows.faceflow;
  // A withdrawal may empty its cell, and others around it. What they didn't have is repaid, so the flows
  // stay. But the next step goes on from the velocities: while there is one, all emptied cells are held.
  const bool holds = haswithdrawal(setup);
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    const bool moves = iswet(coeffdata.facebathstate, k) && exchanges(gridgeom, setup, gridgeom.facercell(k));
    facevel(k) = moves ? computecoeffsvfacevelface(coeffdata, control, setup, cellhrise, k) : 0;
    faceflow(k) = moves ? thetaflow(coeffdata, control, setup.faceinivel(k), facevel(k), k) : 0;
    if (moves && holds && isbesideoverdrawn(coeffdata, setup, cellhrise, k)) {
      const double fastest = gridbathstate::getfaceconvbyareastate(coeffdata.facebathstate, k);
      facevel(k) = std::clamp(facevel(k), -fastest, fastest);
    }
  });
  // The boundary has no advection, which would hold water from behind a stage to the speed at which it falls.
  // A jet would empty its cell, and grow all the more.
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    const double height = atleast(setup.cellinih(b) - coeffdata.facebathstate.bathy->facez(k), 0.0);
    facevel(k) = atleast(facevel(k), -std::sqrt(2 * control.grav * height));
  }
  eachgivenflow(coeffdata, setup, [&](int b, double flow) {
    if (useprt && !iscellinpartialgrid(prtgrid, b)) return;
    const int k = coeffdata.facefrombdrycell(b);
    faceflow(k) += flow;
    facevel(k) = boundaryvelocity(coeffdata.facebathstate, control.grav, faceflow(k), k);
  });
  imposegivenvelocities(coeffdata, setup, facevel,
                        [&](int b, double) { return faceflow(coeffdata.facefrombdrycell(b)); });
}

void repayoverdrafts(coeffsvcommon& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                     const dmatrix& coeff, bool isupper, View1<double> rhs, View1<const double> cellhrise,
                     const gridprtgeomtype* prtgrid)
{
  // Answers whether more than rounding was missing.
  const auto repay = [&](int j, double& flow) {
    if (!(flow > 0) || !iscellinpartialgrid(prtgrid, j) || coeffdata.cellbathstate->cellvolstate(j) > 0)
      return false;
    const double missing = std::min(-cellsupply(coeff, isupper, rhs, cellhrise, j) / control.dt, flow);
    if (!(missing > 1.0e-6 * flow)) return false;
    flow -= missing;
    rhs(j) += control.dt * missing;
    return true;
  };
  eachaskedflow(setup, [&](int b, double) {
    if (repay(innercell(coeffdata, b), coeffdata.flows.faceflow(coeffdata.facefrombdrycell(b))))
      coeffdata.outlets(b) = outletstate::overdrawn;
  });
  for (int i = 1; i <= setup.cellintbdryflowcell.size(); ++i)
    if (const int j = setup.cellintbdryflowcell(i); j <= coeffdata.gridgeom->mi)
      repay(j, setup.cellintbdryflowval(i));
  coeffdata.flows.innerflow = setup.cellintbdryflowval;
}

void keepbestflows(coeffsvcommon& coeffdata, View1<const double> facevel)
{
  copyarray(facevel, coeffdata.bestfacevel);
  copyarray(coeffdata.flows.faceflow, coeffdata.bestflows.faceflow);
  coeffdata.bestflows.innerflow = coeffdata.flows.innerflow;
}

void imposebestflows(coeffsvcommon& coeffdata, hydraulicsetuptype& setup, View1<double> facevel)
{
  copyarray(coeffdata.bestfacevel, facevel);
  coeffdata.flows = coeffdata.bestflows;
  setup.cellintbdryflowval = coeffdata.flows.innerflow;
}

void computecoeffsvfaceflow(const coeffsvcommon& coeffdata, View1<double> faceflow)
{
  copyarray(coeffdata.flows.faceflow, faceflow);
}

void postprocessbcflowsv(const coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                         View1<double> cellbcflow)
{
  const auto report = [&](int b) { cellbcflow(b) = coeffdata.flows.faceflow(coeffdata.facefrombdrycell(b)); };
  for (const int b : setup.cellextbdryhcell) report(b);
  eachgivenflow(coeffdata, setup, [&](int b, double) { report(b); });
  // A cell may have several.
  eachinnerflow(setup, [&](int j, double) { cellbcflow(j) = 0; });
  eachinnerflow(setup, [&](int j, double flow) {
    if (j <= coeffdata.gridgeom->mi) cellbcflow(j) += flow;
  });
}

double computecoeffsvfaceflowface(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                  View1<const double> faceinivel, View1<const double> facevel, int k)
{
  return thetaflow(coeffdata, control, faceinivel(k), facevel(k), k);
}

double postprocessthetaflowsvintface(const hydraulicsetuptype& setup, int face,
                                     const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                     View1<const double> cellhrise)
{
  return thetaflow(coeffdata, control, setup.faceinivel(face),
                   computecoeffsvfacevelface(coeffdata, control, setup, cellhrise, face), face);
}

double postprocessbcflowsvcellh(const hydraulicsetuptype& setup, int j, int, const coeffsvcommon& coeffdata,
                                const solvercontroltype& control, View1<const double> cellhrise)
{
  return postprocessthetaflowsvintface(setup, coeffdata.facefrombdrycell(j), coeffdata, control, cellhrise);
}

double postprocessbcflowsvfmrc(const coeffsvcommon& coeffdata, const hydraulicsetuptype&,
                               const solvercontroltype& control, View1<const double> cellinih,
                               View1<const double> cellhguess, int face)
{
  if (!iswet(coeffdata.facebathstate, face)) return 0;
  double slope = control.cn * facegradient::computefacegradn(coeffdata.facegrad, cellhguess, face);
  if (!coeffdata.iseulerian)
    slope += control.cncomplement * facegradient::computefacegradn(coeffdata.facegrad, cellinih, face);
  return coeffdata.facebathstate.faceareastate(face) * coeffdata.facefrictcoeff(face) *
         (coeffdata.facebterm(face) - control.dtgrav * slopefactor(coeffdata, face) * slope);
}

} // namespace surface::solvercoeffsv
