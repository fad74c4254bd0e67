/*
 * Fills and reconciles the settings of a transport run. The setters store a choice and refresh
 * what follows from it, such as the inverse time steps, the scheme family and the function
 * pointers that settrancontrolprocedures selects. Choices that depend on each other are settled in
 * checktrancontrol, which may overrule them and so belongs after the setters. The arrays with an
 * entry per state must be allocated before values go in, an order that inittrancontrol keeps.
 */
#include "Transport/src/Settings/TranControl.h"

#include "Common/src/SystemInfo.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranSchemes.h"

#include <utility>

namespace surface::transportcontrol {

using namespace transportmessengermodule;
using namespace transportschemes;

namespace {

constexpr int firstlimiter = 5, lastlimiter = 19;
// The place in the list is the scheme number less firstlimiter: 5 gives fluxlim_charm and 19 the
// last, fluxlim_cubista. A new limiter in the middle would shift the numbers after it.
constexpr decltype(trancontroltype::fluxlimscheme) limiters[] = {
    fluxlim_charm,    fluxlim_harmonic, fluxlim_hcui,      fluxlim_hquick, fluxlim_koren,
    fluxlim_minmod,   fluxlim_muscl,    fluxlim_osher,     fluxlim_ospre,  fluxlim_smart,
    fluxlim_superbee, fluxlim_umist,    fluxlim_vanalbada, fluxlim_waceb,  fluxlim_cubista};

// Allocation and release both run over this list, so a new array of numbers per state needs an
// entry here.
constexpr Array1<double> trancontroltype::*numbersofstates[] = {
    &trancontroltype::unitsconvfac, &trancontroltype::unitsconvconst,    &trancontroltype::minstate,
    &trancontroltype::maxstate,     &trancontroltype::outercormaxabstol, &trancontroltype::outercorrmstol};

advectionfamily familyof(int advschemeid)
{
  switch (advschemeid) {
  case noadvection: return nofamily;
  case upwindscheme: return upwindfamily;
  case hybridscheme:
  case powerlawscheme:
  case exponentialscheme: return pecletfamily;
  case secondorderscheme: return secondorderfamily;
  default: return limitedfamily;
  }
}

auto coefficientof(const trancontroltype& trancontrol)
{
  if (trancontrol.advschemetype == nofamily) return trancontrol.calcdiff ? coef_diff : coef_zero;
  // coef_upwind_adv is left to the families before limitedfamily when there is no diffusion. The
  // comparison relies on the place of limitedfamily in the enumeration.
  return trancontrol.calcdiff || trancontrol.advschemetype >= limitedfamily ? coef_upwind : coef_upwind_adv;
}

auto diffusionshareof(const trancontroltype& trancontrol)
{
  // Comes before the scheme: hybridscheme with diffusion switched off gives lambda_zero, not
  // lambda_hybrid.
  if (!trancontrol.calcdiff) return lambda_zero;
  switch (trancontrol.advschemeid) {
  case hybridscheme: return lambda_hybrid;
  case powerlawscheme: return lambda_powerlaw;
  case exponentialscheme: return lambda_exponential;
  default: return lambda_upwind;
  }
}

// A method that the scheme doesn't read becomes 0. When a changed scheme reads it, the ratio comes back as it
// was chosen, and the gradients as their default.
void checkadvection(trancontroltype& trancontrol)
{
  const bool issecondorder = trancontrol.advschemeid == secondorderscheme;
  trancontrol.calcadv = trancontrol.advschemeid != noadvection;
  if (!trancontrol.calcadv) trancontrol.advdefcor = false;
  int &sweby = trancontrol.advswebyid, &idle = trancontrol.idleswebyid;
  // With a chosen ratio of 2, a change to upwindscheme parks the 2 in idle, and a change back to a
  // limited scheme restores it. The test against nosweby keeps a second check from overwriting the
  // parked 2.
  if (trancontrol.advschemetype != limitedfamily) {
    if (sweby != nosweby) idle = std::exchange(sweby, nosweby);
  } else if (idle != nosweby)
    sweby = std::exchange(idle, nosweby);

  // Only these advective corrections read the gradients of the cells.
  trancontrol.calccellgradwet =
      issecondorder || trancontrol.advswebyid == darwishsweby || trancontrol.advskewid == 1;
  if (!trancontrol.calccellgradwet) {
    trancontrol.cellgradmethodid = nocellgradient;
    trancontrol.celllimmethodid = nolimiter;
  } else if (trancontrol.cellgradmethodid == nocellgradient)
    trancontrol.cellgradmethodid = leastsquares;
  // The second-order scheme doesn't run unlimited: nolimiter, whether chosen or left by a reset
  // under another scheme, gives way to centraldifference.
  if (issecondorder && trancontrol.celllimmethodid == nolimiter)
    trancontrol.celllimmethodid = centraldifference;
  // A Green-Gauss gradient sums values on the faces, so some interpolation has to supply them. The
  // test comes after the lines that may still change the gradient method.
  if (trancontrol.cellgradmethodid == greengaussface && trancontrol.faceinterpmethodid == nointerpolation)
    trancontrol.faceinterpmethodid = arithmeticinterpolation;
}

void checkiterations(trancontroltype& trancontrol)
{
  constexpr int iterationsofcorrection = 3;
  int most = trancontrol.maxouteriter;
  // A deferred correction gets at least 3 passes: a maximum of 1 becomes 3, one of 10 stays.
  // Forward Euler overrules this with 1.
  if (trancontrol.advdefcor || trancontrol.diffdefcor) most = std::max(most, iterationsofcorrection);
  settrancontrolmaxouteriterations(trancontrol, trancontrol.isforweuler ? 1 : most);
  // Waits until the maximum is final: a minimum of 5 under forward Euler becomes 1, so it can't
  // exceed the maximum.
  trancontrol.minouteriter = std::min(trancontrol.minouteriter, trancontrol.maxouteriter);
}

// A step runs one cycle, which has to cover all of it.
void checksubcycles(trancontroltype& trancontrol)
{
  if (trancontrol.numsubcycles <= 1) return;
  warningtranmsggen("CHECKTranControl: Number of subcycles set to 1");
  // The setter also recomputes dtsub: with a step of 60, 4 cycles had 15 and one has 60.
  settrancontrolnumbersubcycles(trancontrol, 1);
}

} // namespace

// Doesn't run checktrancontrol, so settings that don't fit together stay until the caller runs it.
void inittrancontrol(trancontroltype& trancontrol, int numstates, double dt, double cn, int minouteriter,
                     int maxouteriter, double outercormaxabstol, double outercorrmstol, int advschemeid,
                     int advswebyid, bool calcadvcoeff, int diffschemeid, double diffblendfac,
                     int faceinterpmethodid, int facegradmethodid, int numthreads)
{
  allocatetrancontrol(trancontrol, numstates);
  // Has to follow the allocation, whose arrays it fills, and precede the setters, since it would
  // put 1e-6 and 1e-10 over the caller's tolerances.
  defaulttrancontrol(trancontrol);
  settrancontroltimestep(trancontrol, dt);
  settrancontrolcranknicolson(trancontrol, cn);
  settrancontrolminouteriterations(trancontrol, minouteriter);
  settrancontrolmaxouteriterations(trancontrol, maxouteriter);
  settrancontroloutercormaxabstolconst(trancontrol, outercormaxabstol);
  settrancontroloutercorrmstolconst(trancontrol, outercorrmstol);
  settrancontroladvection(trancontrol, advschemeid, advswebyid, calcadvcoeff);
  settrancontroldiffusionschemeid(trancontrol, diffschemeid, diffblendfac);
  settrancontrolfaceinterp(trancontrol, faceinterpmethodid);
  settrancontrolfacegrad(trancontrol, facegradmethodid);
  settrancontrolnumthreads(trancontrol, numthreads);
}

void allocatetrancontrol(trancontroltype& trancontrol, int numstates)
{
  deallocatetrancontrol(trancontrol);
  // The setter raises the count to at least 1, so the arrays take their size from the record and
  // not from the argument.
  settrancontrolnumstates(trancontrol, numstates);
  trancontrol.unitsstate.allocate(trancontrol.numstates);
  trancontrol.unitsoutput.allocate(trancontrol.numstates);
  for (const auto numbers : numbersofstates) (trancontrol.*numbers).allocate(trancontrol.numstates);
}

void deallocatetrancontrol(trancontroltype& trancontrol)
{
  trancontrol.numstates = 0;
  trancontrol.unitsstate.release();
  trancontrol.unitsoutput.release();
  for (const auto numbers : numbersofstates) (trancontrol.*numbers).release();
  // The scheme numbers stay, but settrancontrolprocedures has to select the functions again before
  // they are called.
  trancontrol.fluxlimscheme = nullptr;
  trancontrol.coeffscheme = trancontrol.lambdascheme = nullptr;
}

void defaulttrancontrol(trancontroltype& trancontrol)
{
  settrancontrolunitsall(trancontrol, "", "", 1, 0);
  // Limits this wide bound no state until the caller sets others.
  settrancontrolminstateconstant(trancontrol, -largestnumber);
  settrancontrolmaxstateconstant(trancontrol, largestnumber);
  settrancontroloutercormaxabstolconst(trancontrol, 1e-6);
  settrancontroloutercorrmstolconst(trancontrol, 1e-10);
}

// The order matters: checkiterations reads the correction flags, which the steps before it may
// clear, and the choice of functions depends on calcdiff. The check of slscontrol comes last,
// after checkiterations has passed it the maximum of iterations.
void checktrancontrol(trancontroltype& trancontrol)
{
  checkadvection(trancontrol);
  trancontrol.calcdiff = trancontrol.diffschemeid != nodiffusion;
  if (!trancontrol.calcdiff) trancontrol.diffdefcor = false;
  checkiterations(trancontrol);
  checksubcycles(trancontrol);
  settrancontrolprocedures(trancontrol);
  slscontrolmodule::checkslscontrol(trancontrol.slscontrol);
}

// Brings the derived fields up to date after cn, dt or a scheme was written directly, without its
// setter.
void updatetrancontrol(trancontroltype& trancontrol)
{
  updatetrancontroltemporalscheme(trancontrol);
  updatetrancontroltimestep(trancontrol);
  settrancontrolprocedures(trancontrol);
}

void updatetrancontroltemporalscheme(trancontroltype& trancontrol)
{
  // A cn near either end is snapped to it: 0.995 becomes 1 with a complement of 0, while 0.5 stays
  // as it is with a complement of 0.5.
  trancontrol.isbackeuler = trancontrol.cn > 0.99;
  trancontrol.isforweuler = trancontrol.cn < 1e-10;
  trancontrol.isgeneuler = !trancontrol.isbackeuler && !trancontrol.isforweuler;
  if (!trancontrol.isgeneuler) trancontrol.cn = trancontrol.isbackeuler ? 1 : 0;
  trancontrol.cncomplement = 1 - trancontrol.cn;
}

void updatetrancontroltimestep(trancontroltype& trancontrol)
{
  // dt must not be 0. A dt of 60 in 4 subcycles gives a dtsub of 15.
  trancontrol.dtinv = 1 / trancontrol.dt;
  trancontrol.dtsub = trancontrol.dt / trancontrol.numsubcycles;
  trancontrol.dtsubinv = 1 / trancontrol.dtsub;
}

void settrancontrolprocedures(trancontroltype& trancontrol)
{
  const int scheme = trancontrol.advschemeid;
  // The choices rest on scheme, family and calcdiff, so a setter that changes one of them calls
  // this afterwards.
  trancontrol.coeffscheme = coefficientof(trancontrol);
  trancontrol.lambdascheme = diffusionshareof(trancontrol);
  if (trancontrol.advschemetype != limitedfamily)
    trancontrol.fluxlimscheme = nullptr;
  else if (scheme >= firstlimiter && scheme <= lastlimiter)
    trancontrol.fluxlimscheme = limiters[scheme - firstlimiter];
}

void settrancontrolnumstates(trancontroltype& trancontrol, int numstates)
{
  // Sets the count alone. Raising it without allocatetrancontrol would let the loops over the
  // states run past the arrays.
  trancontrol.numstates = std::max(numstates, 1);
}

void settrancontrolnumbersubcycles(trancontroltype& trancontrol, int numsubcycles)
{
  trancontrol.numsubcycles = std::max(numsubcycles, 1);
  updatetrancontroltimestep(trancontrol);
}

void settrancontrolminouteriterations(trancontroltype& trancontrol, int minouteriter)
{
  trancontrol.minouteriter = std::max(minouteriter, 1);
}

void settrancontrolmaxouteriterations(trancontroltype& trancontrol, int maxouteriter)
{
  trancontrol.maxouteriter = std::max(maxouteriter, 1);
  slscontrolmodule::setslscontroliterationsmaxouter(trancontrol.slscontrol, maxouteriter);
}

void settrancontrolnumthreads(trancontroltype& trancontrol, int numthreads)
{
  trancontrol.numthreads = trancontrol.slscontrol.numthreads = systeminfomodule::getnumberthreads(numthreads);
}

void settrancontroltimestep(trancontroltype& trancontrol, double dt)
{
  trancontrol.dt = dt;
  updatetrancontroltimestep(trancontrol);
}

void settrancontrolcranknicolson(trancontroltype& trancontrol, double cn)
{
  trancontrol.cn = cn;
  updatetrancontroltemporalscheme(trancontrol);
}

void settrancontrolunitsall(trancontroltype& trancontrol, std::string_view unitsstate,
                            std::string_view unitsoutput, double unitsconvfac, double unitsconvconst)
{
  for (int s = 1; s <= trancontrol.numstates; ++s)
    settrancontrolunitsindex(trancontrol, s, unitsstate, unitsoutput, unitsconvfac, unitsconvconst);
}

void settrancontrolunitsindex(trancontroltype& trancontrol, int index, std::string_view unitsstate,
                              std::string_view unitsoutput, double unitsconvfac, double unitsconvconst)
{
  trancontrol.unitsstate(index) = unitsstate;
  trancontrol.unitsoutput(index) = unitsoutput;
  trancontrol.unitsconvfac(index) = unitsconvfac;
  trancontrol.unitsconvconst(index) = unitsconvconst;
}

void settrancontroladvection(trancontroltype& trancontrol, int advschemeid, int advswebyid,
                             std::optional<bool> calcadvcoeff)
{
  settrancontroladvectionschemeid(trancontrol, advschemeid);
  settrancontroladvectionswebyid(trancontrol, advswebyid);
  // Comes after the scheme, since it may turn noadvection into upwindscheme, which the scheme's
  // setter would undo. Without a value calcadvcoeff stays as it was.
  if (calcadvcoeff) settrancontroladvcoeffcalc(trancontrol, *calcadvcoeff);
  if (trancontrol.advskewid == 1) trancontrol.calccellgradwet = true;
}

void settrancontroladvectionschemeid(trancontroltype& trancontrol, int advschemeid)
{
  trancontrol.advschemeid = advschemeid;
  trancontrol.advschemetype = familyof(advschemeid);
  trancontrol.advdefcor = trancontrol.advschemetype >= limitedfamily;
  settrancontrolprocedures(trancontrol);
}

void settrancontroladvectionswebyid(trancontroltype& trancontrol, int advswebyid)
{
  trancontrol.advswebyid = advswebyid;
  // Otherwise the next checktrancontrol would put the parked ratio over this new one, since under
  // a limited scheme the parked one wins.
  trancontrol.idleswebyid = nosweby;
  settrancontrolprocedures(trancontrol);
}

void settrancontroladvcoeffcalc(trancontroltype& trancontrol, bool calcadvcoeff)
{
  trancontrol.calcadvcoeff = calcadvcoeff;
  // Coefficients need a scheme, so noadvection gives way to upwindscheme. A value of false leaves
  // the scheme alone.
  if (calcadvcoeff && trancontrol.advschemeid == noadvection)
    settrancontroladvectionschemeid(trancontrol, upwindscheme);
}

void settrancontroldiffusionschemeid(trancontroltype& trancontrol, int diffschemeid, double diffblendfac)
{
  trancontrol.diffschemeid = diffschemeid;
  trancontrol.calcdiff = diffschemeid != nodiffusion;
  trancontrol.diffdefcor = diffschemeid != nodiffusion && diffschemeid != centraldiffusion;
  // The blending belongs to the deferred correction: 0.5 given with centraldiffusion is stored as
  // 0.
  trancontrol.diffblendfac = trancontrol.diffdefcor ? diffblendfac : 0;
  settrancontrolprocedures(trancontrol);
}

void settrancontroldiffcalc(trancontroltype& trancontrol, bool calcdiff)
{
  // A value of true selects centraldiffusion even if another diffusion scheme was set.
  settrancontroldiffusionschemeid(trancontrol, calcdiff ? centraldiffusion : nodiffusion);
}

void settrancontrolcellgradientmethodid(trancontroltype& trancontrol, int cellgradmethodid)
{
  // The test relies on nocellgradient and leastsquares being the ends of the numbering.
  // checktrancontrol can still replace a valid choice, as when no correction reads the gradients.
  if (cellgradmethodid < nocellgradient || cellgradmethodid > leastsquares)
    errortranmsgint1("SETTranControlCellGradientMethodID: Invalid Cell Gradient Method ID: ",
                     cellgradmethodid);
  trancontrol.cellgradmethodid = cellgradmethodid;
}

void settrancontrolcellslopelimiterid(trancontroltype& trancontrol, int celllimmethodid)
{
  // As with the gradients, a valid choice lasts until checktrancontrol, which clears it where the
  // gradients aren't read.
  if (celllimmethodid < nolimiter || celllimmethodid > centraldifference)
    errortranmsgint1("SETTranControlCellSlopeLimiterID: Invalid Cell Slope Limieter Method ID: ",
                     celllimmethodid);
  trancontrol.celllimmethodid = celllimmethodid;
}

} // namespace surface::transportcontrol
