// Numerical settings of one transport system: a set of states, such as one concentration for each grain
// class.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/Setters.h"
#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"

#include <optional>
#include <string>
#include <string_view>

namespace surface {

namespace transportcontrol {

// The schemes from 5 to 19 are flux limiters.
enum advectionscheme : int {
  noadvection = 0,
  upwindscheme = 1,
  hybridscheme = 2,
  powerlawscheme = 3,
  exponentialscheme = 4,
  secondorderscheme = 22
};
enum advectionfamily : int { nofamily, upwindfamily, pecletfamily, limitedfamily, secondorderfamily };
// Where a flux limiter gets its ratio of gradients from.
enum swebymethod : int { nosweby, casullisweby, sanchezsweby, darwishsweby };

// The schemes from 3 to 5 have a deferred correction.
enum diffusionscheme : int { nodiffusion, centraldiffusion };
enum cellgradient : int { nocellgradient, greengauss, greengaussface, leastsquares };
// Barth and Jespersen (1989) bound each value by the extremes among all neighbours; the limited central
// difference by the neighbour in whose direction it lies.
enum slopelimiter : int { nolimiter, barthjespersen, centraldifference };
// From the cells to the faces.
enum interpolation : int {
  nointerpolation = 0,
  constantinterpolation = 1,
  arithmeticinterpolation = 2,
  linearinterpolation = 5
};
enum normalgradient : int { nonormalgradient = 0, centralgradient = 1, hybridgradient = 3 };
// The first step and a repeated one start from the stored states, each next step from the live ones, which it
// stores.
enum steptype : int { nostep, firststep, nextstep, repeatedstep };

} // namespace transportcontrol

// Switches that follow from a scheme agree with it after checktrancontrol.
struct trancontroltype {
  int numthreads = 1;
  int numstates = 1;
  // All arrays have one entry for each state.
  Array1<Text<16>> unitsstate;
  Array1<Text<16>> unitsoutput;
  Array1<double> unitsconvfac; // people read the stored value times this, plus the constant
  Array1<double> unitsconvconst;
  int inittype = transportcontrol::firststep;
  Array1<double> minstate;
  Array1<double> maxstate;

  double dt = unsetnumber; // s
  double cn = 1;           // weight of the new time level
  // Exactly one of them holds.
  bool isbackeuler = true, isforweuler = false, isgeneuler = false;
  int numsubcycles = 1;
  bool usebeta = false; // storage is divided by a correction factor
  // Volumes are rebuilt from the flows: uniform states stay so, but mass is not kept.
  bool usecellvolcor = false;

  bool calcadv = true;
  bool calcadvcoeff = false; // each state has its own factor on the flow
  bool advdefcor = false;    // higher order by deferred correction
  int advskewid = 0;
  int advschemeid = transportcontrol::upwindscheme;
  int advschemetype = transportcontrol::upwindfamily;
  int advswebyid = transportcontrol::sanchezsweby;
  int idleswebyid = transportcontrol::nosweby; // chosen, but for another scheme

  bool calcdiff = false;
  bool diffdefcor = false;
  int diffschemeid = transportcontrol::nodiffusion;
  double diffblendfac = 0;

  bool calccellgradwet = false;
  int cellgradmethodid = transportcontrol::leastsquares;
  int celllimmethodid = transportcontrol::nolimiter;
  int faceinterpmethodid = transportcontrol::nointerpolation;
  int facegradmethodid = transportcontrol::centralgradient;

  // The chosen functions of TranSchemes.h
  double (*fluxlimscheme)(double r) = nullptr;
  double (*fluxlimnescheme)(double r, double l) = nullptr;
  double (*coeffscheme)(double dk, double fk) = nullptr;
  double (*lambdascheme)(double dk, double fk) = nullptr;

  slscontroltype slscontrol;
  int minouteriter = 1;
  int maxouteriter = 10;
  Array1<double> outercormaxabstol; // on the change between two outer iterations, in stored units
  Array1<double> outercorrmstol;

  double cncomplement = unsetnumber; // 1 - cn
  double dtinv = unsetnumber;
  double dtsub = unsetnumber; // dt / numsubcycles
  double dtsubinv = unsetnumber;
};

namespace transportcontrol {

void inittrancontrol(trancontroltype& trancontrol, int numstates, double dt, double cn, int minouteriter,
                     int maxouteriter, double outercormaxabstol, double outercorrmstol, int advschemeid,
                     int advswebyid, bool calcadvcoeff, int diffschemeid, double diffblendfac,
                     int faceinterpmethodid, int facegradmethodid, int numthreads);
// For one state at least.
void allocatetrancontrol(trancontroltype& trancontrol, int numstates);
void deallocatetrancontrol(trancontroltype& trancontrol);
// Of the arrays alone.
void defaulttrancontrol(trancontroltype& trancontrol);
// Brings the settings into agreement, once all are given.
void checktrancontrol(trancontroltype& trancontrol);

// Before each step: all that follows from cn, from dt and from the schemes.
void updatetrancontrol(trancontroltype& trancontrol);
void updatetrancontroltemporalscheme(trancontroltype& trancontrol);
void updatetrancontroltimestep(trancontroltype& trancontrol);
void settrancontrolprocedures(trancontroltype& trancontrol);

// Reads the block of cards that the file stands at. Answers as inputlibrary::readcard does at its last line.
int readtrancontrol(trancontroltype& trancontrol, int fileunit);
void printtrancontrol(const trancontroltype& trancontrol);

// The state that acts over a step from `start` to `end`, as the time scheme has it.
inline double stateofstep(const trancontroltype& trancontrol, double start, double end)
{
  return trancontrol.isbackeuler ? end : trancontrol.cn * end + (1 - trancontrol.cn) * start;
}

// A stored value of the state as people read it.
inline double inoutputunits(const trancontroltype& trancontrol, int state, double value)
{
  return value * trancontrol.unitsconvfac(state) + trancontrol.unitsconvconst(state);
}

inline constexpr fieldsetter<&trancontroltype::inittype> settrancontrolinittype;
inline constexpr fieldsetter<&trancontroltype::usebeta> settrancontrolusebeta;
inline constexpr fieldsetter<&trancontroltype::usecellvolcor> settrancontrolusecellvolcor;
inline constexpr fieldsetter<&trancontroltype::faceinterpmethodid> settrancontrolfaceinterp;
inline constexpr fieldsetter<&trancontroltype::facegradmethodid> settrancontrolfacegrad;

// One value for all states, or one for each.
template <auto field, bool istolerance = false>
struct storestates {
  static double bounded(double value) { return istolerance ? atleast(value, 0.0) : value; }
  void operator()(trancontroltype& trancontrol, double value) const
  {
    (trancontrol.*field).fill(bounded(value));
  }
  void operator()(trancontroltype& trancontrol, View1<const double> values) const
  {
    for (int s = 1; s <= trancontrol.numstates; ++s) (trancontrol.*field)(s) = bounded(values(s));
  }
};
inline constexpr storestates<&trancontroltype::minstate> settrancontrolminstateconstant;
inline constexpr storestates<&trancontroltype::minstate> settrancontrolminstatevariable;
inline constexpr storestates<&trancontroltype::maxstate> settrancontrolmaxstateconstant;
inline constexpr storestates<&trancontroltype::maxstate> settrancontrolmaxstatevariable;
inline constexpr storestates<&trancontroltype::outercormaxabstol, true> settrancontroloutercormaxabstolconst;
inline constexpr storestates<&trancontroltype::outercormaxabstol, true> settrancontroloutercormaxabstolvar;
inline constexpr storestates<&trancontroltype::outercorrmstol, true> settrancontroloutercorrmstolconst;
inline constexpr storestates<&trancontroltype::outercorrmstol, true> settrancontroloutercorrmstolvar;

// Counts are raised to 1. The arrays keep their size.
void settrancontrolnumstates(trancontroltype& trancontrol, int numstates);
void settrancontrolnumbersubcycles(trancontroltype& trancontrol, int numsubcycles);
void settrancontrolminouteriterations(trancontroltype& trancontrol, int minouteriter);
void settrancontrolmaxouteriterations(trancontroltype& trancontrol, int maxouteriter);
// 0: all processors.
void settrancontrolnumthreads(trancontroltype& trancontrol, int numthreads);
void settrancontroltimestep(trancontroltype& trancontrol, double dt);
// Above 0.99 backward Euler, below 1e-10 forward Euler.
void settrancontrolcranknicolson(trancontroltype& trancontrol, double cn);

void settrancontrolunitsall(trancontroltype& trancontrol, std::string_view unitsstate,
                            std::string_view unitsoutput, double unitsconvfac, double unitsconvconst);
void settrancontrolunitsindex(trancontroltype& trancontrol, int index, std::string_view unitsstate,
                              std::string_view unitsoutput, double unitsconvfac, double unitsconvconst);

void settrancontroladvection(trancontroltype& trancontrol, int advschemeid, int advswebyid,
                             std::optional<bool> calcadvcoeff = {});
void settrancontroladvectionschemeid(trancontroltype& trancontrol, int advschemeid);
void settrancontroladvectionswebyid(trancontroltype& trancontrol, int advswebyid);
// Coefficients switch upwind advection on where there is none.
void settrancontroladvcoeffcalc(trancontroltype& trancontrol, bool calcadvcoeff);
void settrancontroldiffusionschemeid(trancontroltype& trancontrol, int diffschemeid, double diffblendfac = 1);
// The central scheme, or none.
void settrancontroldiffcalc(trancontroltype& trancontrol, bool calcdiff);
void settrancontrolcellgradientmethodid(trancontroltype& trancontrol, int cellgradmethodid);
void settrancontrolcellslopelimiterid(trancontroltype& trancontrol, int celllimmethodid);

// A name or an identifier that is unknown ends the process. Names of advection and diffusion may come in any
// case, the others in capitals.
void settrancontroladvectionschemename(trancontroltype& trancontrol, std::string_view name);
void settrancontroladvectionswebyname(trancontroltype& trancontrol, std::string_view name);
void settrancontroldiffusionschemename(trancontroltype& trancontrol, std::string_view name,
                                       double diffblendfac = 1);
void settrancontrolcellgradientmethodname(trancontroltype& trancontrol, std::string_view name);
void settrancontrolcellslopelimitername(trancontroltype& trancontrol, std::string_view name);

inline std::string computetrancontroluppercase(std::string_view str) { return inuppercase(str); }
int gettranadvectionschemeid(std::string_view advschemename);
int gettranadvectionswebyid(std::string_view advswebyname);
int gettrandiffusionschemeid(std::string_view diffschemename);
int gettrancontrolcellgradientmethodid(std::string_view methodname);
int gettrancontrolcellslopelimitermethodid(std::string_view methodname);
int gettrancontrolfacengradschemeid(std::string_view methodname);

std::string_view gettranadvectionschemename(int advschemeid);
std::string_view gettranadvectionswebyname(int advswebyid);
std::string_view gettrandiffusionschemename(int diffschemeid);
std::string_view computetrancontrolcellgradientmethodname(int methodid);
std::string_view computetrancontrolcellslopelimitermethodname(int methodid);
std::string_view gettrancontrolcellgradientmethodname(const trancontroltype& trancontrol);
std::string_view gettrancontrolcellslopelimitermethodname(const trancontroltype& trancontrol);

} // namespace transportcontrol
} // namespace surface
