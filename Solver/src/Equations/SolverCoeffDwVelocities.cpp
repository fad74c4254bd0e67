#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/NodeInterp.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeffdw {

void postprocessfaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<double> facevel,
                          View1<const double> cellhrise)
{
  computefaceveldw(coeffdata, control, setup, facevel, cellhrise);
  hydraulicsetup::overridehydraulicsfacebcvelfromflowvel(setup, facevel);
  // A given velocity belongs to the whole of its flow.
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i) {
    const int b = setup.cellextbdryflowvelcellface(1, i);
    const double flow = setup.cellextbdryflowvelinival(1, i), velocity = setup.cellextbdryflowvelinival(2, i);
    if (flow > 0) facevel(coeffdata.facefrombdrycell(b)) = velocity * outletflow(coeffdata, b, flow) / flow;
  }
}

void computefaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<double> facevel, View1<const double> cellhrise)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathstatetype& state = coeffdata.facebathstate;
  foreachface(gridgeom, false, nullptr, [&](int k) {
    facevel(k) = 0;
    if (!iswet(state, k) || !exchanges(gridgeom, setup, gridgeom.facercell(k))) return;
    const double slope = levelstep(gridgeom, setup, cellhrise, 1, k) * gridgeom.facedistcentinv(k) -
                         windslope(control, setup, k);
    facevel(k) = state.faceconvbyareastate(k) * coeffdata.facegterm(k) * slope;
  });
  // A boundary has its flow through the face, whatever the levels say. Where hardly any water stands, it runs
  // no faster than down a slope of 1.
  const auto take = [&](int b, double flow) {
    const int k = coeffdata.facefrombdrycell(b);
    const double fastest = iswet(state, k) ? state.faceconvbyareastate(k) : 0;
    facevel(k) = std::clamp(flow / atleast(state.faceareastate(k), 1.0e-10), -fastest, fastest);
  };
  eachstageflow(coeffdata, control, setup, cellhrise, take);
  eachgivenflow(coeffdata, setup, take);
}

void postprocessfaceuvdw(const coeffdwdata& coeffdata, View1<const double> facevel, View2<double> faceulr,
                         View2<double> facevlr)
{
  computefaceuvdw(coeffdata, facevel, faceulr, facevlr);
}

void computefaceuvdw(const coeffdwdata& coeffdata, View1<const double> facevel, View2<double> faceulr,
                     View2<double> facevlr)
{
  faceinterp::computeinterpwetfaces(coeffdata.velfaceinterp, *coeffdata.gridgeom,
                                    coeffdata.facebathstate.faceareastate, coeffdata.bdrycellfromface,
                                    facevel, faceulr, facevlr, false, nullptr);
}

void postprocessnodeuvdw(const coeffdwdata& coeffdata, View2<const double> faceulr,
                         View2<const double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  computenodeuvdw(coeffdata, faceulr, facevlr, nodeu, nodev);
}

void computenodeuvdw(const coeffdwdata& coeffdata, View2<const double> faceulr, View2<const double> facevlr,
                     View2<double> nodeu, View2<double> nodev)
{
  nodeinterp::computeinterpwetnodes(*coeffdata.gridgeom, coeffdata.facebathstate.faceareastate,
                                    coeffdata.isnodebdry, faceulr, facevlr, nodeu, nodev, false, nullptr);
}

void computecoeffdwfacevelmag(const coeffdwdata& coeffdata, View1<double> facevelmag)
{
  const bathstatetype& state = coeffdata.facebathstate;
  foreachface(*coeffdata.gridgeom, false, nullptr, [&](int k) {
    computecoeffdwfacevelmagface(state.facehydradstate, state.faceconvbyareastate, coeffdata.facegterm,
                                 facevelmag, k);
  });
}

double computecoeffdwfacevelmagface(View1<const double> facehydrad, View1<const double> faceconvbyareastate,
                                    View1<const double> facegterm, View1<double> facevelmag, int k)
{
  // A face that got wet since the start of the step has no G yet.
  const bool flows = facehydrad(k) > 1.0e-6 && facegterm(k) < 0;
  return facevelmag(k) = flows ? -faceconvbyareastate(k) / facegterm(k) : 0;
}

void computecoeffdwfaceshear(const coeffdwdata& coeffdata, double grav, View1<const double> facevelmag,
                             View1<const double> facevel, View1<const double> waterdensity,
                             View1<double> faceshear)
{
  const bathstatetype& state = coeffdata.facebathstate;
  foreachface(*coeffdata.gridgeom, false, nullptr, [&](int k) {
    computecoeffdwfaceshearface(grav, waterdensity(std::min(k, waterdensity.size())), state.facemanningstate,
                                state.facehydradstate, facevelmag, facevel, faceshear, k);
  });
}

double computecoeffdwfaceshearface(double grav, double waterdensity, View1<const double> facemanning,
                                   View1<const double> facehydrad, View1<const double> facevelmag,
                                   View1<const double> facevel, View1<double> faceshear, int k)
{
  if (!(facehydrad(k) > 1.0e-6)) return faceshear(k) = 0;
  const double friction = grav * facemanning(k) * facemanning(k) / std::cbrt(facehydrad(k));
  return faceshear(k) = waterdensity * friction * facevelmag(k) * facevel(k);
}

void computecoeffdwfaceshearnn(const coeffdwdata& coeffdata, double grav, View1<const double> facevelmag,
                               View1<const double> facevel, View1<double> faceshear)
{
  constexpr double slugspercubicfoot = 0.0019403203259303514; // in one kg/m3
  const bathstatetype& state = coeffdata.facebathstate;
  foreachface(*coeffdata.gridgeom, false, nullptr, [&](int k) {
    computecoeffdwfaceshearnnface(grav, coeffdata.coeffdatann.facemixdensity(k) * slugspercubicfoot,
                                  state.facehydradstate, state.faceconvbyareastate, facevelmag, facevel,
                                  faceshear, k);
  });
}

double computecoeffdwfaceshearnnface(double grav, double fmixdensity, View1<const double> facehydrad,
                                     View1<const double> faceconvbyarea, View1<const double> facevelmag,
                                     View1<const double> facevel, View1<double> faceshear, int k)
{
  if (!(facehydrad(k) > 1.0e-6)) return faceshear(k) = 0;
  const double friction = grav * facehydrad(k) / (faceconvbyarea(k) * faceconvbyarea(k));
  return faceshear(k) = fmixdensity * friction * facevelmag(k) * facevel(k);
}

void computefacepresgradtermdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, View1<const double> cellh, View1<float> term)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  foreachface(gridgeom, false, nullptr, [&](int k) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    const double difference = control.gravdtcncomplement * (setup.cellinih(right) - setup.cellinih(left)) +
                              control.gravdtcn * (cellh(right) - cellh(left));
    term(k) = iswet(coeffdata.facebathstate, k) ? float(difference * gridgeom.facedistcentinv(k)) : 0;
  });
}

} // namespace surface::solvercoeffdw
