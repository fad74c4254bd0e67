#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solvercoeffdw {

namespace {

// Uniform flow under the slope of the water surface along the outward normal of boundary cell b.
double uniformflow(const coeffdwdata& coeffdata, int b, double slope)
{
  if (const double rate = coeffdata.outletrate(b))
    return rate * coeffdata.coeffdatann.cellbathstate->cellvolstate(innercell(coeffdata, b));
  const int k = coeffdata.facefrombdrycell(b);
  if (!iswet(coeffdata.facebathstate, k) || !(std::abs(slope) > 1.0e-10)) return 0;
  const double flow = std::sqrt(std::abs(slope)) * coeffdata.facebathstate.faceconveyancestate(k);
  return slope > 0 ? -flow : flow;
}

} // namespace

void computecoeffdwfaceflow(const coeffdwdata& coeffdata, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<double> faceflow,
                            View1<const double> cellhrise)
{
  foreachface(*coeffdata.gridgeom, false, nullptr,
              [&](int k) { faceflow(k) = computefaceflowwfrc(coeffdata, control, setup, cellhrise, k); });
  eachgivenflow(coeffdata, setup,
                [&](int b, double flow) { faceflow(coeffdata.facefrombdrycell(b)) = flow; });
}

double computefaceflowwfrc(const coeffdwdata& coeffdata, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<const double> cellhrise, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  if (!iswet(coeffdata.facebathstate, k) || !exchanges(gridgeom, setup, gridgeom.facercell(k))) return 0;
  const double slope = levelstep(gridgeom, setup, cellhrise, control.cn, k) * gridgeom.facedistcentinv(k) -
                       windslope(control, setup, k);
  return coeffdata.facebathstate.faceconveyancestate(k) * coeffdata.facegterm(k) * slope;
}

double postprocessthetaflowdwintface(const coeffdwdata& coeffdata, const solvercontroltype& control,
                                     View1<const double> cellinih, View1<const double> cellhguess, int face)
{
  if (!iswet(coeffdata.facebathstate, face)) return 0;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const int left = gridgeom.facelcell(face), right = gridgeom.facercell(face);
  const double slope = (control.cncomplement * (cellinih(right) - cellinih(left)) +
                        control.cn * (cellhguess(right) - cellhguess(left))) *
                       gridgeom.facedistcentinv(face);
  return coeffdata.facebathstate.faceconveyancestate(face) * coeffdata.facegterm(face) * slope;
}

void postprocessbcflowdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellhrise,
                         View1<double> cellbcflow)
{
  const auto take = [&](int cell, double flow) { cellbcflow(cell) = flow; };
  eachstageflow(coeffdata, control, setup, cellhrise, take);
  eachgivenflow(coeffdata, setup, take);
  eachinnerflow(setup, take);
}

double postprocessbcflowdwcellh(const hydraulicsetuptype& setup, int j, int, const coeffdwdata& coeffdata,
                                const solvercontroltype& control, View1<const double> cellhrise)
{
  return computefaceflowwfrc(coeffdata, control, setup, cellhrise, coeffdata.facefrombdrycell(j));
}
// Flows, rating curves and flows with a velocity count as asked for, before the engine's caps: those change
// from one outer iteration to the next, and know inflows from levels below the bed. updateoutletrates sees to
// it that no more leaves than there is.
double postprocessbcflowdwcellflow(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryflowinival(cnt);
}
double postprocessbcflowdwcellratc(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryratcinival(cnt);
}
double postprocessbcflowdwcellgrad(const hydraulicsetuptype& setup, int j, int cnt,
                                   const coeffdwdata& coeffdata)
{
  return uniformflow(coeffdata, j, setup.cellextbdrygradval(cnt));
}
double postprocessbcflowdwcellfgrad(const hydraulicsetuptype& setup, int j, int cnt,
                                    const coeffdwdata& coeffdata)
{
  return uniformflow(coeffdata, j, setup.cellextbdryfgradval(cnt));
}
double postprocessbcflowdwcelligrad(const hydraulicsetuptype& setup, int j, int cnt,
                                    const coeffdwdata& coeffdata)
{
  return uniformflow(coeffdata, j, setup.cellextbdryigradval(cnt));
}
double postprocessbcflowdwcellflowvel(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryflowvelinival(1, cnt);
}
double postprocessbcflowdwintcellflow(const hydraulicsetuptype& setup, int cnt)
{
  return setup.cellintbdryflowval(cnt);
}
double postprocessbcflowdwintcellflowdrop(const hydraulicsetuptype& setup, int cnt)
{
  return setup.cellintbdryflowdropval(cnt);
}

} // namespace surface::solvercoeffdw
