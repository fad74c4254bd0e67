// Settings of one region's flow solver, in feet and seconds.
#pragma once

#include "Common/src/Setters.h"
#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "Solver/src/Setup/SolverControlNn.h"

#include <string_view>

namespace surface {

struct solvercontroltype {
  int idx = 0; // of the region
  Text<16> name;
  double dt = 0;  // time step, s
  double lat = 0; // latitude, degrees

  bool usemixing = false; // horizontal turbulence
  double baseeddyvis = 0;
  double longmixcoeff = 0;
  double tranmixcoeff = 0;
  double horizmixcoeff = 0; // square of the Smagorinsky coefficient
  bool useconservativemixing = true;

  int solvertype = 1; // see solvercontrol::equationsetnumber
  int inittype = 1;   // see solvercontrol::steptype
  double cn = 1;      // implicit weighting factor, theta

  // A root-mean-square is only measured when its tolerance is positive.
  double tolinnerresmaxconv = 0.01;
  double tolinnerresmax = 0.1;
  double tolinnerresrms = -0.001;
  double tolinnercormaxconv = 0.01;
  double tolinnercormax = 0.1;
  double tolinnercorrms = -0.001;
  double toloutercormaxconv = 0.01;
  double toloutercormax = 0.1;
  double toloutercorrms = -0.001;
  int maxiter = 20;           // solves of a step, and of each outer iteration
  bool checkouterconv = true; // may the outer loop stop on convergence

  bool usepartialgrid = true;
  int numthreads = 1;
  bool useadvection = true;
  int faceinterpmethod = 4; // water level of a face from its two cells: see gridbathymetry::facemethod
  int cellvelmethod = 3;    // velocity of a cell from its faces: see solvercontrol::cellvelocitymethod

  double grav = 32.174; // ft/s2

  // What follows from the settings: see updatesolvercontrol
  double dtgrav = 0;
  double negdtgrav = 0;
  double flat = 0;         // Coriolis parameter, 1/s
  double cncomplement = 0; // 1 - cn
  double cncompcninv = 0;  // (1 - cn) / cn
  bool isfullyimplicit = true;
  double dtcn = 0;
  double dtcncomplement = 0;
  double gravdtcn = 0;
  double gravdtcncomplement = 0;

  double dzminadv = 0.001; // least depth with advection, ft
  int fricmethod = 1;      // see solvercontrol::frictionmethod
  double gamma = 0;        // of linear bottom friction
  solvercontrolnntype controlnn;
  slscontroltype slscontrol;
  // Greatest share of the cells in a partial grid
  double thresholdfractiondw = 0.35; // diffusion wave
  double thresholdfractionsv = 0.4;  // shallow water
};

namespace solvercontrol {

enum equationsetnumber : int { noequations, diffusionwave, shallowwaterlagrangian, shallowwatereulerian };
// The first step starts from the set-up's state, each next one where the last one ended, and a repeated one
// where the last one began.
enum steptype : int { firststep = 1, nextstep, repeatedstep };
enum frictionmethod : int { manningfriction = 1, linearfriction, nonnewtonianfriction };
enum cellvelocitymethod : int { perot = 1, perotbydepth, leastsquares };

// A value above 0 switches the turbulence on.
template <auto field>
struct mixingsetter {
  void operator()(solvercontroltype& control, double value) const
  {
    control.*field = value;
    if (value > 0) control.usemixing = true;
  }
};
inline constexpr fieldsetter<&solvercontroltype::inittype> initsolvercontrolinittype;
inline constexpr fieldsetter<&solvercontroltype::maxiter> initsolvercontrolmaxiter;
inline constexpr fieldsetter<&solvercontroltype::tolinnerresmaxconv> initsolvercontroltolinnerresmaxconv;
inline constexpr fieldsetter<&solvercontroltype::tolinnerresmax> initsolvercontroltolinnerresmax;
inline constexpr fieldsetter<&solvercontroltype::tolinnerresrms> initsolvercontroltolinnerresrms;
inline constexpr fieldsetter<&solvercontroltype::toloutercormaxconv> initsolvercontroltoloutercormaxconv;
inline constexpr fieldsetter<&solvercontroltype::toloutercormax> initsolvercontroltoloutercormax;
inline constexpr fieldsetter<&solvercontroltype::toloutercorrms> initsolvercontroltoloutercorrms;
inline constexpr fieldsetter<&solvercontroltype::checkouterconv> initsolvercontrolcheckouterconv;
inline constexpr fieldsetter<&solvercontroltype::usepartialgrid> initsolvercontrolusepartialgrid;
inline constexpr fieldsetter<&solvercontroltype::useconservativemixing>
    initsolvercontroluseconservativemixing;
inline constexpr mixingsetter<&solvercontroltype::baseeddyvis> initsolvercontrolbaseeddyvis;
inline constexpr mixingsetter<&solvercontroltype::longmixcoeff> initsolvercontrollongmix;
inline constexpr mixingsetter<&solvercontroltype::tranmixcoeff> initsolvercontroltranmix;
inline constexpr mixingsetter<&solvercontroltype::horizmixcoeff> initsolvercontrolhorizmix;

// Values outside their range are dropped without a word.
void initsolvercontroldt(solvercontroltype& control, double timestep);
void initsolvercontrolcn(solvercontroltype& control, double cranknicolson);
void initsolvercontrolsolvertype(solvercontroltype& control, int solvertype);
void initsolvercontrolnumthreads(solvercontroltype& control, int numthreads);
void initsolvercontroldzminadv(solvercontroltype& control, double dzminadv);
void initsolvercontrollat(solvercontroltype& control, double latitude);
void initsolvercontrolgrav_d(solvercontroltype& control, double gravity);
void initsolvercontrolgrav_r(solvercontroltype& control, float gravity);
// Gravity at a latitude.
void initsolvercontrolglat_d(solvercontroltype& control, double lat);
void initsolvercontrolglat_r(solvercontroltype& control, float rlat);
void initsolvercontrolgamma(solvercontroltype& control, double gamma);
void initsolvercontrolnonnewtonian(solvercontroltype& control);
void initsolvercontrolcellvelocitymethodname(solvercontroltype& control, std::string_view methodname);

void initsolvercontrolphysics(solvercontroltype& control, double latitude, double baseeddyvis,
                              double longmixcoeff, double tranmixcoeff, double smagorisnkycoeff);
void initsolvercontrolcomputtl(solvercontroltype& control, int solvertype, int inittype, double cranknicolson,
                               double toleranceinner, double tolerance, int maxiter, bool checkoutconv,
                               bool useprtgrid, int numthreads, double dzminadv);

// All that follows from the settings; every time step begins with it.
void updatesolvercontrol(solvercontroltype& control);
void updatesolvercontroldtgrav(solvercontroltype& control);
void updatesolvercontrolnegdtgrav(solvercontroltype& control);
void updatesolvercontrolflat(solvercontroltype& control);
void updatesolvercontrolcncomplement(solvercontroltype& control);
void updatesolvercontrolcncompcninv(solvercontroltype& control);
void updatesolvercontroldtcn(solvercontroltype& control);
void updatesolvercontroldtcncomplement(solvercontroltype& control);
void updatesolvercontrolgravdtcn(solvercontroltype& control);
void updatesolvercontrolgravdtcncomplement(solvercontroltype& control);
void updatesolvercontrolmixing(solvercontroltype& control);

// Writes the summary of the settings, in metres when issi is true.
void printcontrol(const solvercontroltype& control, bool issi, int fileunit);

} // namespace solvercontrol
} // namespace surface
