// The friction of mud and debris at the faces, and the push of a density that varies.
#include "Common/src/Factors.h"
#include "Solver/src/Equations/SolverCoeffNn.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Setup/SolverControlNnLaws.h"
#include "Solver/src/Setup/Water.h"

#include <cmath>

namespace surface::solvercoeffnn {

namespace {

using debrisflow_mod::debrismixturedensity;

// Far smaller than the 1e-6 ft of solvercoeff, so a film that counts as dry there can still get a
// friction here.
constexpr double dryhydraulicradius = 1.0e-10; // ft
// The floor under the friction of the mixture, and under the drag in updatecoeffnnface, where it
// keeps the division finite.
constexpr double leastfriction = 1.0e-5;

// numfaces leaves 0 only in allocatecoeffdatann, so it tells whether the arrays may be indexed.
bool hasarrays(const coeffdatanntype& nn) { return nn.numfaces > 0; }

bool isdry(const coeffdatanntype& nn, int k)
{
  return nn.facebathstate->facehydradstate(k) < dryhydraulicradius;
}

// --- The mixture

// The first element of a water record serves all faces.
struct clearwater {
  // Density has to stay declared before dynvisc: members are set in the order of their
  // declaration, and dynvisc multiplies the kinematic viscosity, turned into m2/s, by it.
  double density; // kg/m3
  double dynvisc; // Pa s

  explicit clearwater(const watertype& water)
      : density(watermodule::copywaterdensityelement(water, 1) * kilogramsperm3),
        dynvisc(watermodule::copywaterviscosityelement(water, 1) * squaremetres * density)
  {
  }
};

// Starts cells and faces from one uniform mixture. prepare calls it only along with new arrays, so
// concentrations and grain sizes that are written later are not reset by each friction.
void initmixture(coeffdatanntype& nn, const solvercontrolnntype& controlnn, const clearwater& water)
{
  const auto fill = [](Array1<double>& cells, Array1<double>& faces, double value) {
    cells.fill(value);
    faces.fill(value);
  };
  fill(nn.cellconcvol, nn.faceconcvol, controlnn.bulkconcvol);
  fill(nn.cellgraindensity, nn.facegraindensity, controlnn.graindensity);
  fill(nn.cellgraindiam, nn.facegraindiam, controlnn.graindiam);
  // The density either follows from water, grains and concentration, or is taken as the control
  // gives it.
  fill(nn.cellmixdensity, nn.facemixdensity,
       controlnn.mixdensitymethod == solvercontrolnn::concentrationdensity
           ? debrismixturedensity(water.density, controlnn.graindensity, controlnn.bulkconcvol)
           : controlnn.mixdensity);
  nn.facemixdynvisc.fill(
      solvercontrolnn::nonnewtonmixdynvisc(controlnn, water.dynvisc, controlnn.bulkconcvol));
  nn.faceconsistencyfactor.fill(controlnn.slopeherschel);
}

// Before the friction of all faces: the arrays, the slopes of the bed and the mixture.
void prepare(coeffdatanntype& nn, const solvercontrolnntype& controlnn, const clearwater& water,
             bool allocgradh, bool useprt, const gridprtgeomtype* prtgrid)
{
  // The first time, the slopes are computed for the whole mesh even if a partial grid is given,
  // because later calls may ask for other faces and find the arrays already there.
  if (nn.numfaces != nn.gridgeom->e) {
    allocatecoeffdatann(nn, allocgradh);
    computecoeffnnbedslopes(nn, false, nullptr);
    initmixture(nn, controlnn, water);
  } else if (controlnn.updatebedslopes)
    computecoeffnnbedslopes(nn, useprt, prtgrid);
  // Only with a concentration of its own does a face get a new density and viscosity each time.
  // Otherwise the values of initmixture stand.
  if (controlnn.concmethod != solvercontrolnn::faceconcentration) return;
  foreachface(*nn.gridgeom, useprt, prtgrid, [&](int k) {
    nn.facemixdensity(k) = debrismixturedensity(water.density, nn.facegraindensity(k), nn.faceconcvol(k));
    // The face's last viscosity goes in as well, so the array must hold a value before this runs.
    // initmixture has filled it.
    nn.facemixdynvisc(k) = solvercontrolnn::nonnewtonmixdynvisc(controlnn, water.dynvisc, nn.faceconcvol(k),
                                                                nn.facemixdynvisc(k));
  });
}

// --- The flow at a face

// The slope that the flow follows: that of its surface, but no steeper than the bed.
struct incline {
  double tan2phi = 0, cosphi = 1;
  double tanpsi = 0, cospsi = 1;

  incline() = default;
  incline(const coeffdatanntype& nn, double dhdn, double dhdt, double veln, double velt, double speed, int k)
  {
    // Each component is limited by itself. A surface slope of 0.02 over a bed slope of 0.05 counts
    // as 0.02, and where surface and bed tilt opposite ways the component is 0.
    const double normal = computeslopelimiterminmod(dhdn, nn.facegradzn(k));
    const double tangential = computeslopelimiterminmod(dhdt, nn.facegradzt(k));
    tan2phi = normal * normal + tangential * tangential;
    cosphi = 1 / std::sqrt(1 + tan2phi);
    // The slope along the velocity is the projection of the slope on the direction of flow: slopes
    // of 0.3 and 0.4 with velocities of 3 and 4 ft/s give (0.9 + 1.6) / 5 = 0.5. In still water
    // the floor makes it 0, and cospsi 1. It is negative where the flow runs downhill.
    tanpsi = (normal * veln + tangential * velt) / atleast(speed, 1.0e-10);
    cospsi = 1 / std::sqrt(1 + tanpsi * tanpsi);
  }
};

// Depth and hydraulic radius at right angles to the bed, ft, and the speed along it, ft/s.
struct section {
  double depth;
  double hydrad;
  double speed;
};

// Turns vertical depth and horizontal speed into those measured on the slope. A depth of 2 ft with
// a cosphi of 0.8 becomes 1.6 ft, and a speed of 4 ft/s with a cospsi of 0.8 becomes 5 ft/s. The
// bed's own cosine enters the radius even when the slope corrections are off and both other
// cosines are 1.
section alongbed(const coeffdatanntype& nn, double speed, double cosphi, double cospsi, int k)
{
  const bathstatetype& state = *nn.facebathstate;
  return {state.facedepthstate(k) * cosphi, state.facehydradstate(k) * nn.facebedslopecoeffinv(k) * cosphi,
          speed / cospsi};
}

// The flow of a mixture at face k, with its shear rate and its yield stress.
mudflow shear(const coeffdatanntype& nn, const solvercontrolnntype& controlnn, double waterdensity,
              double concvol, double mixdensity, double mixdynvisc, const section& at, int k)
{
  // The laws of the mixture work in SI units, while the section comes in feet.
  const double vel = at.speed * metresperfoot, depth = at.depth * metresperfoot;
  return {.vel = vel,
          .shearrate = solvercontrolnn::nonnewtonshearrate(controlnn, vel, depth),
          .concvol = concvol,
          .confac = nn.faceconsistencyfactor(k),
          .mixdensity = mixdensity,
          .mixdynvisc = mixdynvisc,
          .stressyield = solvercontrolnn::nonnewtonyield(controlnn, concvol, mixdensity, waterdensity, depth,
                                                         nn.faceslopez(k), nn.facestressyield(k))};
}

// Stores the stresses of the face's own mixture, and answers their total, Pa.
double updatestresses(coeffdatanntype& nn, const solvercontrolnntype& controlnn, double waterdensity,
                      const section& at, int k)
{
  // The yield stress that the face held so far goes into shear and is then replaced, so a second
  // call for the same face may start from another value.
  const mudflow flow = shear(nn, controlnn, waterdensity, nn.faceconcvol(k), nn.facemixdensity(k),
                             nn.facemixdynvisc(k), at, k);
  nn.facestressyield(k) = flow.stressyield;
  nn.facestrainrate(k) = flow.shearrate;
  // The three places are filled in this order: viscous, dispersive, total.
  solvercontrolnn::nonnewtonstresses(controlnn, flow,
                                     {nn.facestressvisc(k), nn.facestressdisp(k), nn.facestresstotal(k)});
  return nn.facestresstotal(k);
}

// The roughness of the bed as a drag coefficient, and as the share of the velocity that it takes in a second.
double beddrag(double gravus, double manning, double hydrad)
{
  // It has no unit and falls slowly with depth: a gravus of 32, a roughness of 0.05 and a radius
  // of 8 ft give 32 * 0.0025 / 2 = 0.04.
  return gravus * manning * manning / std::cbrt(hydrad);
}
double bedfriction(const coeffdatanntype& nn, double gravus, double hydrad, double speed, int k)
{
  // That drag of 0.04 at 4 ft/s and a radius of 8 ft takes 0.02 of the velocity per second.
  return beddrag(gravus, nn.facebathstate->facemanningstate(k), hydrad) * speed / hydrad;
}

// Both conveyances are set together, because the velocities read the one by area and the rows of
// the matrix read the full one. 40 ft/s over 5 ft2 makes 200 ft3/s.
void storeconveyance(bathstatetype& state, double convbyarea, int k)
{
  state.faceconvbyareastate(k) = convbyarea;
  state.faceconveyancestate(k) = convbyarea * state.faceareastate(k);
}

} // namespace

// --- Diffusion wave

void computecoeffnnfacefrictiondwall(coeffdatanntype& nn, const solvercontrolnntype& controlnn, double gravus,
                                     const watertype& facewater, View1<const double> faceun,
                                     View1<const double> faceut, bool useprt, const gridprtgeomtype* prtgrid)
{
  const clearwater water(facewater);
  // No surface slopes are allocated, since the diffusion wave reads those that its equation set
  // handed to initcoeffdatann.
  prepare(nn, controlnn, water, false, useprt, prtgrid);
  foreachface(*nn.gridgeom, useprt, prtgrid, [&](int k) {
    computecoeffnnfacefrictiondwface(nn, controlnn, gravus, water.density, faceun, faceut, k);
  });
  // A face may have run dry since it left the partial grid.
  if (useprt)
    foreachitem(nn.numfaces, [&](int k) {
      if (isdry(nn, k)) storeconveyance(*nn.facebathstate, 0, k);
    });
}

// Turns the friction of mixture and bed into a conveyance. The velocities of the last iterate give
// the shear rate, this the stresses, and these a drag that is balanced against gravity. The result
// depends on faceun and faceut and has to be renewed when they change.
void computecoeffnnfacefrictiondwface(coeffdatanntype& nn, const solvercontrolnntype& controlnn,
                                      double gravus, double waterdensity, View1<const double> faceun,
                                      View1<const double> faceut, int k)
{
  if (!hasarrays(nn)) return;
  bathstatetype& state = *nn.facebathstate;
  if (isdry(nn, k)) {
    // The stress is cleared too, or a dry face would go on showing that of its last flow.
    nn.facestresstotal(k) = 0;
    return storeconveyance(state, 0, k);
  }
  const double speed = std::sqrt(faceun(k) * faceun(k) + faceut(k) * faceut(k));
  double cosphi = 1, cospsi = 1;
  if (controlnn.slopecorrections)
    computescoeffnnslopesdwface(nn, faceun(k), faceut(k), speed, k, cosphi, cospsi);
  const section at = alongbed(nn, speed, cosphi, cospsi, k);
  const double stress = updatestresses(nn, controlnn, waterdensity, at, k);
  const double manning = state.facemanningstate(k);
  // Both drags have no unit, so the one from SI values can be added to the one from feet.
  const double drag =
      solvercontrolnn::computedragcoeff(stress, nn.facemixdensity(k), at.speed * metresperfoot) +
      beddrag(gravus, manning, at.hydrad);
  // A face without roughness is a wall.
  const bool flows = manning != 0 && drag > 0;
  // In steady flow the drag times the speed squared equals gravus * radius * slope. With 32, a
  // radius of 2 ft, a drag of 0.04 and both cosines 1, the conveyance by area is the root of 64 /
  // 0.04, which is 40 ft/s down a slope of 1.
  storeconveyance(state, flows ? std::sqrt(gravus * at.hydrad / drag * cospsi) * cosphi : 0, k);
}

void computescoeffnnslopesdwface(const coeffdatanntype& nn, double fveln, double fvelt, double fvelmag, int k,
                                 double& cosphi, double& cospsi)
{
  // Before the first friction there are no bed slopes to limit by, so the face counts as level and
  // both cosines are 1.
  const incline slope =
      hasarrays(nn) ? incline(nn, nn.facegradhn(k), nn.facegradht(k), fveln, fvelt, fvelmag, k) : incline();
  cosphi = slope.cosphi;
  cospsi = slope.cospsi;
}

void updatecoeffnnface(coeffdatanntype& nn, const solvercontrolnntype& controlnn, double gravus,
                       const watertype& facewater, double fveln, double fvelt, double fdepth, double fhydrad,
                       double fmanning, double farea, double& fconveyance, int k)
{
  constexpr double dryconveyance = 1.0e-5;
  // Set before anything can return, so the caller gets a usable conveyance from a dry face and
  // from a record without arrays.
  fconveyance = dryconveyance;
  if (!hasarrays(nn) || fhydrad < dryhydraulicradius) return;
  const clearwater water(facewater);
  const double concvol =
      controlnn.concmethod == solvercontrolnn::faceconcentration ? nn.faceconcvol(k) : controlnn.bulkconcvol;
  // Depth, radius and speed go in as the caller gives them, without cosines. Of the record only
  // the strain rate changes: the stresses land in locals, and the stored yield stress is read but
  // not replaced.
  const mudflow flow = shear(nn, controlnn, water.density, concvol,
                             debrismixturedensity(water.density, controlnn.graindensity, concvol),
                             solvercontrolnn::nonnewtonmixdynvisc(controlnn, water.dynvisc, concvol),
                             {fdepth, fhydrad, std::sqrt(fveln * fveln + fvelt * fvelt)}, k);
  nn.facestrainrate(k) = flow.shearrate;
  double viscous = 0, dispersive = 0, total = 0;
  solvercontrolnn::nonnewtonstresses(controlnn, flow, {viscous, dispersive, total});
  const double drag = solvercontrolnn::computedragcoeff(total, flow.mixdensity, flow.vel) +
                      beddrag(gravus, fmanning, fhydrad);
  // Roughness and radius are the caller's too, so a trial state can be tested without touching the
  // face state.
  fconveyance = std::sqrt(gravus * fhydrad / atleast(drag, leastfriction)) * farea;
}

// --- Shallow water

void computecoeffnnfacefrictionsvall(coeffdatanntype& nn, const solvercontrolnntype& controlnn, double dt,
                                     double gravus, const watertype& facewater, View1<const double> cellh,
                                     View1<const double> faceu, View1<const double> facev,
                                     View1<const double> faceveln, bool useprt,
                                     const gridprtgeomtype* prtgrid, View1<double> facefrictcoeff)
{
  const clearwater water(facewater);
  // Here the record keeps the surface slopes itself, so they are allocated along with the rest.
  prepare(nn, controlnn, water, true, useprt, prtgrid);
  // The loop over the faces reads these slopes, so they have to follow cellh before it starts.
  if (controlnn.slopecorrections)
    facegradient::computefacewetgradauxall(*nn.facegrad, cellh, nn.facebathstate->facehydradstate,
                                           nn.facedhdn, nn.facedhdt, useprt, prtgrid);
  foreachface(*nn.gridgeom, useprt, prtgrid, [&](int k) {
    computecoeffnnfacefrictionsvface(nn, controlnn, dt, gravus, water.density, faceu, facev, faceveln,
                                     facefrictcoeff, k);
  });
}

// Gathers the friction of mixture and bed as a share of the velocity lost per second, and turns it
// into the share that is left after dt. The part of the mixture is stored by itself, so that
// updatecoeffnnfacefrictionsvface can renew that of the bed alone.
void computecoeffnnfacefrictionsvface(coeffdatanntype& nn, const solvercontrolnntype& controlnn, double dt,
                                      double gravus, double waterdensity, View1<const double> faceu,
                                      View1<const double> facev, View1<const double> faceveln,
                                      View1<double> facefrictcoeff, int k)
{
  if (!hasarrays(nn)) return;
  if (isdry(nn, k)) {
    facefrictcoeff(k) = nn.facestresstotal(k) = 0;
    // A face that gets wet before the next full friction finds this value in
    // updatecoeffnnfacefrictionsvface, instead of one from its earlier flow.
    nn.facefriccoeffnn(k) = leastfriction;
    return;
  }
  double sin2phi = 0, cosphi = 1, tanpsi = 0, cospsi = 1;
  if (controlnn.slopecorrections) {
    computecoeffnnslopessvface(nn, faceu(k), facev(k), faceveln(k), k, sin2phi, cosphi, tanpsi, cospsi);
    // Both cosines are kept for the later update, and the first also for the term of the density.
    nn.facecosslopehz(k) = cosphi;
    nn.facecosslopevel(k) = cospsi;
  }
  const section at = alongbed(nn, faceveln(k), cosphi, cospsi, k);
  const double stress = updatestresses(nn, controlnn, waterdensity, at, k), density = nn.facemixdensity(k);
  double friction =
      solvercontrolnn::computefriccoeff(stress, density, at.hydrad * metresperfoot, at.speed * metresperfoot);
  // The second term is an acceleration divided by a speed, so it is a rate per second like the
  // friction. Downhill tanpsi is negative and the term lowers the friction. The floor under the
  // speed keeps it finite in still water.
  if (controlnn.slopecorrections)
    friction = friction * cospsi / cosphi + gravus * sin2phi * tanpsi / atleast(at.speed, 1.0e-5);
  // What a falling bed gives up has to be brought to speed.
  if (controlnn.usebedchange)
    friction -= (nn.facewetdensity(k) - density) / (density * atleast(at.depth * metresperfoot, 1.0e-5)) *
                atmost(nn.facedzbdt(k), 0.0);
  // The terms above may have taken the sum below 0, which would speed the flow up instead of
  // braking it.
  nn.facefriccoeffnn(k) = atleast(friction, leastfriction);
  // Taking the friction at the end of the step keeps the share between 0 and 1 however long dt is:
  // with a dt of 2 s and rates of 0.4 and 0.1 it is 1 / (1 + 1) = 0.5.
  facefrictcoeff(k) =
      1 / (1 + dt * (nn.facefriccoeffnn(k) + bedfriction(nn, gravus, at.hydrad, at.speed, k)));
}

void computecoeffnnslopessvface(const coeffdatanntype& nn, double fvelu, double fvelv, double fvelmag, int k,
                                double& sin2phi, double& cosphi, double& tanpsi, double& cospsi)
{
  incline slope;
  if (hasarrays(nn)) {
    const double nx = nn.gridgeom->facenormx(k), ny = nn.gridgeom->facenormy(k);
    // Turns the velocity from x and y to the normal and the face. For a normal of (0, 1), a
    // velocity of (3, 4) becomes 4 along the normal and -3 along the face, whose direction is the
    // normal turned a quarter to the left.
    slope = incline(nn, nn.facedhdn(k), nn.facedhdt(k), nx * fvelu + ny * fvelv, nx * fvelv - ny * fvelu,
                    fvelmag, k);
  }
  // The squared sine follows from the squared tangent without an angle: 0.25 / 1.25 = 0.2.
  sin2phi = slope.tan2phi / (1 + slope.tan2phi);
  cosphi = slope.cosphi;
  tanpsi = slope.tanpsi;
  cospsi = slope.cospsi;
}

void updatecoeffnnsvall(const coeffdatanntype& nn, const solvercontrolnntype& controlnn, double dt,
                        double gravus, View1<const double> faceu, View1<const double> facev,
                        View1<const double> faceveln, bool useprt, const gridprtgeomtype* prtgrid,
                        View1<double> facefrictcoeff)
{
  if (!hasarrays(nn)) return;
  foreachface(*nn.gridgeom, useprt, prtgrid, [&](int k) {
    updatecoeffnnfacefrictionsvface(nn, controlnn, dt, gravus, faceu, facev, faceveln, facefrictcoeff, k);
  });
}

void updatecoeffnnfacefrictionsvface(const coeffdatanntype& nn, const solvercontrolnntype& controlnn,
                                     double dt, double gravus, View1<const double>, View1<const double>,
                                     View1<const double> faceveln, View1<double> facefrictcoeff, int k)
{
  if (!hasarrays(nn)) return;
  if (isdry(nn, k)) {
    facefrictcoeff(k) = 0;
    return;
  }
  double hydrad = nn.facebathstate->facehydradstate(k), speed = faceveln(k);
  // The cosines are those that the last full friction stored, as the slopes aren't computed again
  // here.
  if (controlnn.slopecorrections) {
    hydrad *= nn.facecosslopehz(k);
    speed /= nn.facecosslopevel(k);
  }
  const double friction = nn.facefriccoeffnn(k) + bedfriction(nn, gravus, hydrad, speed, k);
  // The floor keeps the rate positive, so a face can't keep more than its whole velocity.
  facefrictcoeff(k) = 1 / (1 + dt * atleast(friction, 1.0e-6));
}

// --- Gradients of the density

void computecoeffnnsvfacebtermall(coeffdatanntype& nn, const solvercontrolnntype& controlnn,
                                  const watertype& cellwater, double dt, View1<double> facebterm, bool useprt,
                                  const gridprtgeomtype* prtgrid)
{
  if (!hasarrays(nn)) return;
  // The densities of the cells come first, because each face takes its gradient from
  // cellmixdensity.
  foreachcell(*nn.gridgeom, useprt, prtgrid, [&](int j) { computecoeffnnmixdensitycell(nn, cellwater, j); });
  // Half of dt goes in because the pressure grows with depth: averaged over the depth, a
  // difference in density pushes with half of what it does at the bed.
  foreachface(*nn.gridgeom, useprt, prtgrid,
              [&](int k) { computecoeffnnsvfacebtermface(nn, controlnn, dt / 2, facebterm, k); });
}

void computecoeffnnmixdensitycell(coeffdatanntype& nn, const watertype& cellwater, int j)
{
  if (!hasarrays(nn)) return;
  // Each cell takes its own element of the water record here, whereas the frictions use the first
  // for all faces.
  const double waterdensity = watermodule::copywaterdensityelement(cellwater, j) * kilogramsperm3;
  nn.cellmixdensity(j) = debrismixturedensity(waterdensity, nn.cellgraindensity(j), nn.cellconcvol(j));
}

void computecoeffnnsvfacebtermface(const coeffdatanntype& nn, const solvercontrolnntype& controlnn,
                                   double dthalf, View1<double> facebterm, int k)
{
  if (!hasarrays(nn)) return;
  const double depth = nn.facebathstate->facedepthstate(k);
  // A dry face is left as it is, and so is one whose depth is not a number.
  if (!(depth > 1.0e-10)) return;
  const double cosphi = controlnn.slopecorrections ? nn.facecosslopehz(k) : 1;
  // The control holds gravity in metres, while facebterm is in ft/s.
  const double gravus = controlnn.grav / metresperfoot;
  const double gradient = facegradient::computefacegradn(*nn.facegrad, nn.cellmixdensity, k);
  // With a dthalf of 1 s, a gravus of 32, a depth of 2 ft, a density of 1600 and a gradient of 10
  // per foot on level ground, the face gains 640 / 1600 = 0.4 ft/s. The minus sign points it away
  // from the denser side.
  facebterm(k) -= dthalf * cosphi * cosphi * gravus * depth * gradient / nn.facemixdensity(k);
}

} // namespace surface::solvercoeffnn
