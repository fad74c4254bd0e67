// Friction and shear of the faces, in both shallow-water forms.
#include "Common/src/Factors.h"
#include "Common/src/Roots.h"
#include "Solver/src/Equations/SolverCoeffSvCommon.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solvercoeffsv {

using solvercoeff::iswet;

namespace {

// Averages the velocities on both sides of face k over the start of the step and now. The wet test
// reads facebathstate, so the face state has to be up to date before this runs.
void computefacefrictionvelocityface(coeffsvcommon& coeffdata, View2<const double> faceulr,
                                     View2<const double> facevlr, int k)
{
  // Four values weigh a quarter each: 1 and 2 at the start with 3 and 4 now give 2.5. A dry face
  // gets 0, so no old velocity lingers there.
  const auto mean = [&](View2<const double> start, View2<const double> now) {
    return iswet(coeffdata.facebathstate, k) ? 0.25 * ((start(1, k) + start(2, k)) + (now(1, k) + now(2, k)))
                                             : 0;
  };
  const double u = mean(coeffdata.faceiniulr, faceulr), v = mean(coeffdata.faceinivlr, facevlr);
  coeffdata.faceufrict(k) = u;
  coeffdata.facevfrict(k) = v;
  // The length of the mean vector, not the mean of the speeds, so opposite velocities on the two
  // sides cancel.
  coeffdata.facevelnfrict(k) = std::sqrt(u * u + v * v);
}

// The speed that the slope of the surface would give to water at rest over the step, without friction.
double drivenspeed(const coeffsvcommon& coeffdata, View1<const double> cellh, double dtgrav, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const double rise = cellh(gridgeom.facercell(k)) - cellh(gridgeom.facelcell(k));
  return dtgrav * slopefactor(coeffdata, k) * std::abs(rise) * gridgeom.facedistcentinv(k);
}

// The rate of friction is g n^2 |u| / R^(4/3). Where it is strong, the last speed can't stand for u: a film
// at rest would race off, and in the next solution hardly move. So u is solved from what drives the water.
double computefacefrictionface(const coeffsvcommon& coeffdata, View1<const double> cellh, double dtgrav,
                               int k)
{
  constexpr double strong = 10; // leaves a quarter of the driven speed
  const bathstatetype& state = coeffdata.facebathstate;
  // A dry face carries no flow. The 0 that the caller stores also tells the next solution that
  // there is no last share to start from.
  if (!iswet(state, k)) return 0;
  const double hydrad = state.facehydradstate(k), manning = state.facemanningstate(k);
  const double speed = coeffdata.facevelnfrict(k), inverse = inversecuberoot(hydrad);
  // The implicit form 1 / (1 + dtgrav n^2 |u| / R^(4/3)), multiplied through by R. With R = 1, n =
  // 0.03, dtgrav = 32 and a speed of 10 it is 1 / 1.288, or about 0.78.
  const double kept = hydrad / (hydrad + dtgrav * manning * manning * speed * inverse);
  // Without levels the driven speed is 0, so the test below returns the plain share.
  const double driven = cellh.empty() ? 0 : drivenspeed(coeffdata, cellh, dtgrav, k);
  const double resistance = dtgrav * manning * manning * inverse;
  if (!(resistance * driven > strong * hydrad)) return kept;
  // The last solution has left this share of the driven speed.
  const double last = coeffdata.facefrictcoeff(k) > 0 ? coeffdata.facefrictcoeff(k) : kept;
  // Positive root of q x^2 + x - 1 = 0, since the speed that resists is itself x times the driven
  // one. Dividing by last turns the present speed back into a driven speed. When last * driven is
  // the larger, last cancels and q = resistance * driven / hydrad; at q = 10 the result is 2 / (1
  // + sqrt(41)), about 0.27.
  return 2 / (1 + std::sqrt(1 + 4 * resistance * atleast(speed, last * driven) / (last * hydrad)));
}

// Shear velocity times hydraulic radius: sqrt(g) n |u| / R^(1/6) times R, which leaves R^(5/6).
// The square root of the inverse cube root supplies the power of -1/6.
double computefaceshearfluxface(const coeffsvcommon& coeffdata, double rootofgrav, int k)
{
  const bathstatetype& state = coeffdata.facebathstate;
  if (!iswet(state, k)) return 0;
  const double hydrad = state.facehydradstate(k);
  return hydrad * std::sqrt(inversecuberoot(hydrad)) * state.facemanningstate(k) * rootofgrav *
         coeffdata.facevelnfrict(k);
}

} // namespace

void computefacefrictionvelocity(coeffsvcommon& coeffdata, View2<const double> faceulr,
                                 View2<const double> facevlr, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*coeffdata.gridgeom, useprt, prtgrid,
              [&](int k) { computefacefrictionvelocityface(coeffdata, faceulr, facevlr, k); });
}

void computefacefrictionvelocityini(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid)
{
  computefacefrictionvelocity(coeffdata, coeffdata.faceiniulr, coeffdata.faceinivlr, useprt, prtgrid);
}

void computefacefrictionall(coeffsvcommon& coeffdata, View2<const double> faceulr,
                            View2<const double> facevlr, bool useprt, const gridprtgeomtype* prtgrid,
                            double dtgrav, View1<const double> cellh)
{
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    // The speed comes first, because the friction of the same face reads facevelnfrict. That
    // friction also reads the old facefrictcoeff(k) before the assignment replaces it.
    computefacefrictionvelocityface(coeffdata, faceulr, facevlr, k);
    coeffdata.facefrictcoeff(k) = computefacefrictionface(coeffdata, cellh, dtgrav, k);
  });
}

void computefacefrictioniniall(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid,
                               double dtgrav)
{
  computefacefrictionall(coeffdata, coeffdata.faceiniulr, coeffdata.faceinivlr, useprt, prtgrid, dtgrav);
}

void computefacefrictiongammasv(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid,
                                double dt, double gamma)
{
  // Linear friction depends on neither depth nor speed, so one value serves the wet faces: dt = 2
  // and gamma = 0.5 give 1 / 2. The friction velocities stay as they are and need their own call.
  const double kept = 1 / (dt * gamma + 1);
  foreachface(*coeffdata.gridgeom, useprt, prtgrid,
              [&](int k) { coeffdata.facefrictcoeff(k) = iswet(coeffdata.facebathstate, k) ? kept : 0; });
}

// The friction velocities are input here and must be computed before. The result lands in
// facefrictcoeff like that of the other friction laws, so the matrix rows needn't know which law
// was used.
void computefacefrictionsvnn(coeffsvcommon& coeffdata, const watertype& facewater,
                             const solvercontroltype& control, View1<const double> cellh, bool useprt,
                             const gridprtgeomtype* prtgrid)
{
  solvercoeffnn::computecoeffnnfacefrictionsvall(coeffdata.coeffdatann, control.controlnn, control.dt,
                                                 control.grav, facewater, cellh, coeffdata.faceufrict,
                                                 coeffdata.facevfrict, coeffdata.facevelnfrict, useprt,
                                                 prtgrid, coeffdata.facefrictcoeff);
}

void updatefacefrictionsvnn(coeffsvcommon& coeffdata, const solvercontroltype& control, bool useprt,
                            const gridprtgeomtype* prtgrid)
{
  solvercoeffnn::updatecoeffnnsvall(coeffdata.coeffdatann, control.controlnn, control.dt, control.grav,
                                    coeffdata.faceufrict, coeffdata.facevfrict, coeffdata.facevelnfrict,
                                    useprt, prtgrid, coeffdata.facefrictcoeff);
}

// A face outside the partial grid has been scaled when its friction was computed.
void overridefacefrictionsv65all(coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                                 const gridprtgeomtype* prtgrid)
{
  for (int i = 1; i <= setup.facebdryfmrcfaceall.size(); ++i) {
    const int k = setup.facebdryfmrcfaceall(i);
    double& kept = coeffdata.facefrictcoeff(k);
    // With kept = 1 / (1 + r), 1 / kept - 1 gives back the friction term r, which is then scaled:
    // 0.5 with a factor of 3 becomes 1 / (1 * 3 + 1) = 0.25. The test for more than 0 keeps the
    // division defined. A second call without fresh friction would scale again.
    if (kept > 0 && iswet(coeffdata.facebathstate, k) && (!prtgrid || prtgrid->prtfacefromface(k) >= 1))
      kept = 1 / ((1 / kept - 1) * setup.facebdryfmrcval(i) + 1);
  }
}

void computefaceshearflux(coeffsvcommon& coeffdata, double grav, bool useprt, const gridprtgeomtype* prtgrid)
{
  const double rootofgrav = std::sqrt(grav);
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    coeffdata.faceshearflux(k) = computefaceshearfluxface(coeffdata, rootofgrav, k);
  });
}

void updatefacestatesv(coeffsvcommon& coeffdata, const solvercontroltype& control, View1<const double> cellh,
                       View1<const double> facevel)
{
  bathstatetype& state = coeffdata.facebathstate;
  const int method = control.faceinterpmethod;
  // The friction functions read the state filled here, so it comes before them. The linear case in
  // turn takes facevelnfrict as the last friction pass left it.
  switch (control.fricmethod) {
  case solvercontrol::manningfriction: return gridbathstate::updatefacestate(state, method, cellh, facevel);
  case solvercontrol::linearfriction:
    return gridbathstate::updatefacestategamma(state, method, cellh, facevel, coeffdata.facevelnfrict,
                                               control.grav, control.gamma);
  case solvercontrol::nonnewtonianfriction:
    return gridbathstate::updatefacestatennwsel(state, method, cellh, facevel);
  }
}

void computecoeffsvfaceshearnn(const coeffsvcommon& coeffdata, double grav, View1<const double> facevelmag,
                               View1<const double> facevel, View1<double> faceshear)
{
  const bathstatetype& state = coeffdata.facebathstate;
  const Array1<double>& density = coeffdata.coeffdatann.facemixdensity; // comes with the first friction
  foreachitem(density.size(), [&](int k) {
    computecoeffsvfaceshearnnface(grav, density(k) / kilogramsperm3, state.facehydradstate,
                                  state.facemanningstate, facevelmag, facevel, faceshear, k);
  });
}

double computecoeffsvfaceshearnnface(double grav, double fmixdensity, View1<const double> facehydrad,
                                     View1<const double> facemanning, View1<const double> facevelmag,
                                     View1<const double> facevel, View1<double> faceshear, int k)
{
  // The radius and the Manning values change places here: this function takes the radius first,
  // the one it calls takes Manning first. Both have the same type, so the compiler wouldn't notice
  // a mix-up.
  return computecoeffsvfaceshearface(grav, fmixdensity, facemanning, facehydrad, facevelmag, facevel,
                                     faceshear, k);
}

} // namespace surface::solvercoeffsv
