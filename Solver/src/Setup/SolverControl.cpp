/*
 * Takes the solver's options and keeps the numbers derived from them in step: products of time
 * step, gravity and implicit weight, the Coriolis factor and the choice of mixing. The init
 * functions store an input, some after a check, and call update functions for values that depend
 * on it. Of the functions here only updatesolvercontrol refreshes gravdtcn and gravdtcncomplement,
 * so it has to run after a change of time step, gravity or weight before these are read.
 */
#include "Solver/src/Setup/SolverControl.h"

#include "Common/src/Factors.h"
#include "Common/src/Log.h"
#include "Common/src/SystemInfo.h"

#include <cmath>
#include <numbers>

namespace surface::solvercontrol {

namespace {

constexpr double earthrotation = 1.4584231710613175e-4;  // twice the rate, 1/s
constexpr double equatorialgravity = 32.087681548228346; // ft/s2

double sineofdegrees(double angle) { return std::sin(angle * std::numbers::pi / 180); }

// A NaN fails both comparisons and so is turned away like an angle out of range.
bool islatitude(double angle) { return angle >= -90 && angle <= 90; }

} // namespace

// Uses cn and cncomplement as they stand. The last two products are formed again by
// initsolvercontrolcn, so time step and weight can be given in either order.
void initsolvercontroldt(solvercontroltype& control, double timestep)
{
  control.dt = timestep;
  updatesolvercontroldtgrav(control);
  updatesolvercontrolnegdtgrav(control);
  updatesolvercontroldtcn(control);
  updatesolvercontroldtcncomplement(control);
}

void initsolvercontrolcn(solvercontroltype& control, double cranknicolson)
{
  // A weight just below 1 is raised to exactly 1, so that cncomplement and its products are
  // exactly 0: 0.99995 leaves no explicit share of 0.00005.
  control.isfullyimplicit = cranknicolson > 0.9999;
  control.cn = control.isfullyimplicit ? 1 : cranknicolson;
  // Must come before the update of dtcncomplement, which reads cncomplement.
  updatesolvercontrolcncomplement(control);
  updatesolvercontrolcncompcninv(control);
  updatesolvercontroldtcn(control);
  updatesolvercontroldtcncomplement(control);
}

void initsolvercontrolsolvertype(solvercontroltype& control, int solvertype)
{
  control.solvertype = solvertype;
  updatesolvercontrolmixing(control);
}

void initsolvercontrolnumthreads(solvercontroltype& control, int numthreads)
{
  control.numthreads = systeminfomodule::getnumberthreads(numthreads);
  // The linear solver gets the number that was settled on, not the one asked for.
  control.slscontrol.numthreads = control.numthreads;
}

void initsolvercontroldzminadv(solvercontroltype& control, double dzminadv)
{
  // Zero, a negative number or a NaN keeps the value from before.
  if (dzminadv > 0) control.dzminadv = dzminadv;
}

void initsolvercontrollat(solvercontroltype& control, double latitude)
{
  // A latitude out of range changes nothing, so lat and flat still belong together.
  if (!islatitude(latitude)) return;
  control.lat = latitude;
  updatesolvercontrolflat(control);
}

void initsolvercontrolgrav_d(solvercontroltype& control, double gravity)
{
  control.grav = gravity;
  // Gravity is held in ft/s2 here but in m/s2 for the non-Newtonian part: 32.174 becomes about
  // 9.807.
  control.controlnn.grav = gravity * metresperfoot;
  updatesolvercontroldtgrav(control);
  updatesolvercontrolnegdtgrav(control);
}

void initsolvercontrolgrav_r(solvercontroltype& control, float gravity)
{
  initsolvercontrolgrav_d(control, gravity);
}

// Normal gravity on the ellipsoid WGS 84 (Somigliana's formula).
void initsolvercontrolglat_d(solvercontroltype& control, double lat)
{
  if (!islatitude(lat)) return;
  const double sine = sineofdegrees(lat);
  const double square = sine * sine;
  // At the equator the square is 0 and the constant itself results; at 45 degrees it is 0.5, which
  // gives about 32.173 ft/s2.
  initsolvercontrolgrav_d(control, equatorialgravity * (1 + 0.00193185265241 * square) /
                                       std::sqrt(1 - 0.00669437999013 * square));
}

void initsolvercontrolglat_r(solvercontroltype& control, float rlat)
{
  initsolvercontrolglat_d(control, rlat);
}

void initsolvercontrolgamma(solvercontroltype& control, double gamma)
{
  if (!(gamma > 0)) return;
  control.gamma = gamma;
  // A positive gamma also selects the friction method. initsolvercontrolnonnewtonian writes the
  // same field, so the later call of the two decides.
  control.fricmethod = linearfriction;
}

void initsolvercontrolnonnewtonian(solvercontroltype& control)
{
  control.fricmethod = nonnewtonianfriction;
  solvercontrolnn::initcontrolnn(control.controlnn);
}

void initsolvercontrolcellvelocitymethodname(solvercontroltype& control, std::string_view methodname)
{
  // An unknown name only prints a warning, and the method chosen before stays in force.
  if (sametext(methodname, "PEROT"))
    control.cellvelmethod = perot;
  else if (sametext(methodname, "PEROT_UH"))
    control.cellvelmethod = perotbydepth;
  else if (sametext(methodname, "WLS"))
    control.cellvelmethod = leastsquares;
  else
    printline("WARNING: Invalid Cell Interpolation Method Specified: ", trimmed(methodname));
}

void initsolvercontrolphysics(solvercontroltype& control, double latitude, double baseeddyvis,
                              double longmixcoeff, double tranmixcoeff, double smagorisnkycoeff)
{
  initsolvercontrollat(control, latitude);
  initsolvercontrolbaseeddyvis(control, baseeddyvis);
  initsolvercontrollongmix(control, longmixcoeff);
  initsolvercontroltranmix(control, tranmixcoeff);
  // The horizontal mixing coefficient is held as the square: 0.1 is passed on as 0.01.
  initsolvercontrolhorizmix(control, smagorisnkycoeff * smagorisnkycoeff);
}

void initsolvercontrolcomputtl(solvercontroltype& control, int solvertype, int inittype, double cranknicolson,
                               double toleranceinner, double tolerance, int maxiter, bool checkoutconv,
                               bool useprtgrid, int numthreads, double dzminadv)
{
  initsolvercontrolsolvertype(control, solvertype);
  initsolvercontrolinittype(control, inittype);
  initsolvercontrolcn(control, cranknicolson);
  initsolvercontroltolinnerresmaxconv(control, toleranceinner);
  initsolvercontroltoloutercormaxconv(control, tolerance);
  initsolvercontrolmaxiter(control, maxiter);
  initsolvercontrolcheckouterconv(control, checkoutconv);
  initsolvercontrolusepartialgrid(control, useprtgrid);
  initsolvercontrolnumthreads(control, numthreads);
  initsolvercontroldzminadv(control, dzminadv);
}

// Recomputes the derived values from the stored inputs, for use after fields were changed
// directly. cncomplement has to precede dtcncomplement and gravdtcncomplement, which read it, and
// gravity is converted before the non-Newtonian part is updated.
void updatesolvercontrol(solvercontroltype& control)
{
  updatesolvercontroldtgrav(control);
  updatesolvercontrolnegdtgrav(control);
  updatesolvercontrolflat(control);
  updatesolvercontrolcncomplement(control);
  updatesolvercontrolcncompcninv(control);
  updatesolvercontroldtcn(control);
  updatesolvercontroldtcncomplement(control);
  updatesolvercontrolgravdtcn(control);
  updatesolvercontrolgravdtcncomplement(control);
  updatesolvercontrolmixing(control);
  control.controlnn.grav = control.grav * metresperfoot;
  solvercontrolnn::updatesolvercontrolnn(control.controlnn);
}

void updatesolvercontroldtgrav(solvercontroltype& control) { control.dtgrav = control.dt * control.grav; }

void updatesolvercontrolnegdtgrav(solvercontroltype& control)
{
  control.negdtgrav = -(control.dt * control.grav);
}

void updatesolvercontrolflat(solvercontroltype& control)
{
  // At 30 degrees the sine is 0.5 and the factor about 7.29e-5 per second; south of the equator it
  // is negative.
  control.flat = earthrotation * sineofdegrees(control.lat);
}

void updatesolvercontrolcncomplement(solvercontroltype& control) { control.cncomplement = 1 - control.cn; }

void updatesolvercontrolcncompcninv(solvercontroltype& control)
{
  // The ratio of explicit to implicit weight: 0.6 gives 0.4 / 0.6, about 0.667. A weight near 0
  // would make it blow up, so 1 is used there.
  control.cncompcninv = control.cn >= 1e-6 ? (1 - control.cn) / control.cn : 1;
}

void updatesolvercontroldtcn(solvercontroltype& control) { control.dtcn = control.dt * control.cn; }

void updatesolvercontroldtcncomplement(solvercontroltype& control)
{
  control.dtcncomplement = control.dt * control.cncomplement;
}

void updatesolvercontrolgravdtcn(solvercontroltype& control)
{
  control.gravdtcn = control.grav * control.dt * control.cn;
}

void updatesolvercontrolgravdtcncomplement(solvercontroltype& control)
{
  control.gravdtcncomplement = control.grav * control.dt * control.cncomplement;
}

// The diffusion wave never mixes, and the Eulerian scheme only in conservative form.
void updatesolvercontrolmixing(solvercontroltype& control)
{
  const bool shallowwater =
      control.solvertype == shallowwaterlagrangian || control.solvertype == shallowwatereulerian;
  // One positive coefficient is enough. The result depends on the solver type as well, so a change
  // of either calls for this function again.
  control.usemixing = shallowwater && (control.longmixcoeff > 0 || control.tranmixcoeff > 0 ||
                                       control.horizmixcoeff > 0 || control.baseeddyvis > 0);
  // The flag is only ever raised here, so a choice of conservative mixing made for the Lagrangian
  // scheme is kept.
  if (control.usemixing && control.solvertype == shallowwatereulerian) control.useconservativemixing = true;
}

} // namespace surface::solvercontrol
