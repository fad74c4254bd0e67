// Velocities and shear of the faces under the diffusion wave.
#include "Common/src/Factors.h"
#include "Common/src/Loops.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeffdw {

void postprocessfaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<double> facevel,
                          View1<const double> cellhrise)
{
  computefaceveldw(coeffdata, control, setup, facevel, cellhrise);
  imposegivenvelocities(coeffdata, setup, facevel,
                        [&](int b, double flow) { return outletflow(coeffdata, b, flow); });
}

void computefaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<double> facevel, View1<const double> cellhrise)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathstatetype& state = coeffdata.facebathstate;
  foreachitem(gridgeom.e, [&](int k) {
    facevel(k) = 0;
    if (!iswet(state, k) || !exchanges(gridgeom, setup, gridgeom.facercell(k))) return;
    const double slope = levelstep(gridgeom, setup, cellhrise, 1, k) * gridgeom.facedistcentinv(k) -
                         windslope(control, setup, k);
    const double fastest = state.faceconvbyareastate(k); // down a slope of 1
    facevel(k) = fastest * coeffdata.facegterm(k) * slope;
    // A level film had no friction at the start of the step, and a flood would race through it.
    if (std::abs(facevel(k)) > fastest) facevel(k) = std::copysign(fastest, facevel(k));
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

void computecoeffdwfacevelmag(const coeffdwdata& coeffdata, View1<double> facevelmag)
{
  const bathstatetype& state = coeffdata.facebathstate;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    computecoeffdwfacevelmagface(state.facehydradstate, state.faceconvbyareastate, coeffdata.facegterm,
                                 facevelmag, k);
    // Where a weir has scaled G down, the speed falls with it, and doesn't rise as the slope would tell.
    facevelmag(k) *= square(coeffdata.facegterm(k) / computefacegtermone(coeffdata, k));
  });
}

double computecoeffdwfacevelmagface(View1<const double> facehydrad, View1<const double> faceconvbyareastate,
                                    View1<const double> facegterm, View1<double> facevelmag, int k)
{
  // A face that got wet since the start of the step has no G yet.
  const bool flows = facehydrad(k) > dryhydraulicradius && facegterm(k) < 0;
  return facevelmag(k) = flows ? -faceconvbyareastate(k) / facegterm(k) : 0;
}

void computecoeffdwfaceshearnn(const coeffdwdata& coeffdata, double grav, View1<const double> facevelmag,
                               View1<const double> facevel, View1<double> faceshear)
{
  const Array1<double>& density = coeffdata.coeffdatann.facemixdensity; // comes with the first friction
  if (density.empty()) return faceshear.fill(0);
  const bathstatetype& state = coeffdata.facebathstate;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    computecoeffdwfaceshearnnface(grav, density(k) / kilogramsperm3, state.facehydradstate,
                                  state.faceconvbyareastate, facevelmag, facevel, faceshear, k);
  });
}

double computecoeffdwfaceshearnnface(double grav, double fmixdensity, View1<const double> facehydrad,
                                     View1<const double> faceconvbyarea, View1<const double> facevelmag,
                                     View1<const double> facevel, View1<double> faceshear, int k)
{
  if (!(facehydrad(k) > dryhydraulicradius) || faceconvbyarea(k) == 0) return faceshear(k) = 0;
  const double friction = grav * facehydrad(k) / (faceconvbyarea(k) * faceconvbyarea(k));
  return faceshear(k) = fmixdensity * friction * facevelmag(k) * facevel(k);
}

} // namespace surface::solvercoeffdw
