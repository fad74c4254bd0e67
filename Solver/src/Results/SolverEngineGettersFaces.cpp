// Copies of the faces' results for the caller.
#include "Common/src/Copies.h"
#include "Solver/src/Engine/SolverEngine.h"
#include "Solver/src/Results/SolverEngineCourant.h"
#include "Solver/src/Results/SolverEngineGetters.h"
#include "Solver/src/Results/SolverEngineTerms.h"

#include <cmath>

namespace surface::solverengine {

namespace {

// One of the arrays that mud and debris have; empty in a region of clear water.
View1<const double> mixturevalues(solverenginetype& engine, const solvercontroltype& control,
                                  Array1<double> coeffdatanntype::*values)
{
  // The member pointer chooses the array, so one lookup serves yield, viscous and dispersive
  // stress as well as viscosity. The result is a view into the mixture's record and owns nothing.
  const coeffdatanntype* mixture = getsolvercoeffdatann(engine, control);
  return mixture ? (mixture->*values).view() : View1<const double>();
}

// The whole array becomes 0 when there is nothing to copy.
template <rounded place = rounded::beforeproduct, class T>
void copyorclear(View1<const double> values, View1<T> result, double factor)
{
  // Clearing covers the caller's whole array, also what lies behind the last face, while a copy
  // writes only as many entries as there are values.
  if (values.empty()) return result.fill(0);
  copyresult<place>(values.size(), values, result, factor);
}

// A stress along the velocity, as its part along the normal of each face.
void copyprojected(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup, Array1<double> coeffdatanntype::*stress,
                   View1<float> result, bool issi)
{
  // The mixture is looked up first, so that a region without one returns zeros before any velocity
  // is worked out.
  const View1<const double> values = mixturevalues(engine, control, stress);
  if (values.empty()) return result.fill(0);
  // Both velocity fields must be current before the copy below reads them.
  postprocessfacevel(engine, control, setup);
  postprocessfacevelmag(engine, control);
  // A stress of 6 with a normal velocity of -3 and a speed of 5 becomes -3.6. The lower limit on
  // the speed makes still water give 0 instead of a division by zero. These stresses are held in
  // Pa, so it is the result in feet that needs a factor.
  copyresult<rounded::afterproduct>(
      values.size(),
      [&](int k) { return values(k) * engine.facevel(k) / atleast(engine.facevelmag(k), 1.0e-6); }, result,
      issi ? 1 : poundsperft2);
}

template <class T>
void copyfacecourant(solverenginetype& engine, const solvercontroltype& control,
                     const hydraulicsetuptype& setup, View1<T> facecourant)
{
  postprocessfacecourant(engine, control, setup);
  copyresult(engine.gridgeom->e, engine.facecourant, facecourant);
}

// One body for both precisions. Without mixing the view is empty and the caller's whole array
// becomes 0.
template <class T>
void copyeddyvis(const solverenginetype& engine, const solvercontroltype& control, View1<T> faceeddyvis,
                 bool issi)
{
  const View1<const double> viscosity = getsolvermixing(engine, control).faceeddyvis;
  if (viscosity.empty()) return faceeddyvis.fill(0);
  // The viscosity's own sign is dropped and that of the normal velocity put in its place: a
  // viscosity of 2 with a velocity of -3 gives -2. A velocity of 0 counts as positive.
  copyresult<rounded::afterproduct>(
      viscosity.size(),
      [&](int k) { return engine.facevel(k) < 0 ? -std::abs(viscosity(k)) : std::abs(viscosity(k)); },
      faceeddyvis, issi ? squaremetres : 1);
}

} // namespace

void copysolverfacevel_r(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<float> facevel, bool issi)
{
  postprocessfacevel(engine, control, setup);
  copyresult(engine.gridgeom->e, engine.facevel, facevel, issi ? metresperfoot : 1);
}

// The tangential velocity is interpolated face by face during the copy, from the normal velocities
// and the vectors on the two sides that postprocessfaceuv prepares.
void copysolverfaceveltan_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<float> faceveltan, bool issi)
{
  postprocessfaceuv(engine, control, setup);
  copyresult(
      engine.gridgeom->e,
      [&](int k) {
        double velocity = 0;
        faceinterp::computeinterptanface(*engine.gridgeom, engine.facevel, engine.faceulr, engine.facevlr,
                                         velocity, k);
        return velocity;
      },
      faceveltan, issi ? metresperfoot : 1);
}

// A plain loop in the order of the faces, so that the first of equal speeds wins: velocities -4, 3
// and 4 give 4 at face 1. Without faces the results are -1.0e30 and face 0.
void postprocesssolverfacevelabsmax(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, double& facevelabsmaxval,
                                    int& facevelabsmaxface)
{
  postprocessfacevel(engine, control, setup);
  facevelabsmaxval = -1.0e30;
  facevelabsmaxface = 0;
  for (int k = 1; k <= engine.gridgeom->e; ++k) {
    // The negated test also passes over a velocity that isn't a number, since a comparison with it
    // is false. The start value lies below any speed, so a region at rest still reports face 1
    // with 0.
    if (!(std::abs(engine.facevel(k)) > facevelabsmaxval)) continue;
    facevelabsmaxval = std::abs(engine.facevel(k));
    facevelabsmaxface = k;
  }
}

void copysolverfaceflow_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<float> faceflow, bool issi)
{
  postprocessfaceflow(engine, control, setup);
  copyresult(engine.gridgeom->e, engine.faceflow, faceflow, issi ? cubicmetres : 1);
}

void copysolverfacecourant_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> facecourant)
{
  copyfacecourant(engine, control, setup, facecourant);
}
void copysolverfacecourant_d(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<double> facecourant)
{
  copyfacecourant(engine, control, setup, facecourant);
}

// Where the engine has no state for its faces, the view is empty and copyorclear fills the array
// with 0.
void copysolverfacewaterlevel_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> faceh, bool issi)
{
  copyorclear(getsolverfacewaterlevel(engine, control), faceh, issi ? metresperfoot : 1);
}

// Gives a view of the engine's own levels, always in feet. Nothing is copied, so the numbers can
// change when the engine works on its state, and the view mustn't outlive it.
View1<const double> getsolverfacewaterlevel(solverenginetype& engine, const solvercontroltype& control)
{
  const bathstatetype* state = getsolverfacebathstate(engine, control);
  return state ? state->facehstate.view() : View1<const double>();
}

// The 0 stands for a missing state, but may also be a real level; test the whole view for
// emptiness to tell them apart. The face counts from 1 and isn't checked here.
double getsolverfacewaterlevelface(solverenginetype& engine, const solvercontroltype& control, int face)
{
  const View1<const double> levels = getsolverfacewaterlevel(engine, control);
  return levels.empty() ? 0 : levels(face);
}

// In spite of its name this copies nothing: the caller gets a view into the engine's state, under
// the same terms as the water levels.
View1<const double> copysolverfacearea(solverenginetype& engine, const solvercontroltype& control)
{
  const bathstatetype* state = getsolverfacebathstate(engine, control);
  return state ? state->faceareastate.view() : View1<const double>();
}

double copysolverfaceareaface(solverenginetype& engine, const solvercontroltype& control, int face)
{
  const View1<const double> areas = copysolverfacearea(engine, control);
  return areas.empty() ? 0 : areas(face);
}

void copysolverfaceshear_r(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<float> faceshear, bool issi)
{
  // Tested first, so that no shear is worked out for a region that solves nothing. Otherwise the
  // shear is held in lb/ft2, and the result in metres needs the factor, the reverse of the
  // mixture's stresses.
  if (control.solvertype == solvercontrol::noequations) return faceshear.fill(0);
  postprocessfaceshear(engine, control, setup);
  copyorclear(engine.faceshear, faceshear, issi ? pascals : 1);
}

void copysolverfaceshearyield_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> faceshear, bool issi)
{
  const double unit = issi ? 1 : poundsperft2;
  const bool isconstant = control.controlnn.yieldmethod == solvercontrolnn::constantyield;
  // A constant yield stress is the same at all faces and comes straight from the settings, in Pa,
  // without a look at the mixture. It is rounded the way copyorclear does it, so both routes treat
  // a number alike. The fill covers the caller's whole array.
  if (isconstant && control.solvertype != solvercontrol::noequations && engine.gridgeom->e > 0)
    return faceshear.fill(converted<float, rounded::beforeproduct>(control.controlnn.yieldstress, unit));
  copyorclear(mixturevalues(engine, control, &coeffdatanntype::facestressyield), faceshear, unit);
}

// Goes through copyprojected and so carries the sign of the normal velocity, unlike the yield
// stress, which is passed on as it stands.
void copysolverfaceshearviscous_r(solverenginetype& engine, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> faceshear, bool issi)
{
  copyprojected(engine, control, setup, &coeffdatanntype::facestressvisc, faceshear, issi);
}

void copysolverfacesheardispersive_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> faceshear, bool issi)
{
  copyprojected(engine, control, setup, &coeffdatanntype::facestressdisp, faceshear, issi);
}

// What the friction of clear water would be. It lands in the mixture's record, in lb/ft2.
void copysolverfaceshearturbulent_r(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, View1<float> faceshear, bool issi)
{
  // Not const, because the result is stored in the mixture's record before it is copied.
  coeffdatanntype* mixture = getsolvercoeffdatann(engine, control);
  if (!mixture) return faceshear.fill(0);
  postprocessfacevel(engine, control, setup);
  postprocessfacevelmag(engine, control);
  Array1<double>& stress = mixture->facestressturb;
  // The array gets its memory on the first request and is used again by later ones, so a region
  // that is never asked for this stress doesn't pay for it.
  if (!stress.allocated()) stress.allocate(engine.gridgeom->e);
  // Overwrites what an earlier request left, so the stress fits the velocities brought up to date
  // just above.
  solvercoeff::computefaceshear(*engine.coeffdata, control.grav, engine.facevelmag, engine.facevel,
                                engine.facewater.density, stress);
  copyorclear<rounded::afterproduct>(stress, faceshear, issi ? pascals : 1);
}

// The mixture holds Pa s. Seconds are common to both systems, so the factor for stress also serves
// viscosity: about 47.88 Pa s make 1 lb s/ft2.
void copysolverfacemixdynvis_r(solverenginetype& engine, const solvercontroltype& control,
                               View1<float> facemixdynvisc, bool issi)
{
  copyorclear(mixturevalues(engine, control, &coeffdatanntype::facemixdynvisc), facemixdynvisc,
              issi ? 1 : poundsperft2);
}
void copysolverfacemixdynvis_d(solverenginetype& engine, const solvercontroltype& control,
                               View1<double> facemixdynvisc, bool issi)
{
  copyorclear(mixturevalues(engine, control, &coeffdatanntype::facemixdynvisc), facemixdynvisc,
              issi ? 1 : poundsperft2);
}

void copysolverfaceeddyvis_r(solverenginetype& engine, const solvercontroltype& control,
                             View1<float> faceeddyvis, bool issi)
{
  copyeddyvis(engine, control, faceeddyvis, issi);
}
void copysolverfaceeddyvis_d(solverenginetype& engine, const solvercontroltype& control,
                             View1<double> faceeddyvis, bool issi)
{
  copyeddyvis(engine, control, faceeddyvis, issi);
}

} // namespace surface::solverengine
