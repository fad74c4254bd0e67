/*
 * Carries one sediment region from set-up through time steps to output and release, mostly by
 * calling its parts in a fixed order. Initialisation ties the region to its size record, grain
 * classes and flow region, and the check then completes the transport engine and saves the bed. A
 * solve either advances the engine or, with sediment switched off, notes that a flow step was
 * missed. Settings in sedcontrol are passed to nearly all parts, and the convergence record filled
 * by a step decides what the status report prints.
 */
#include "Sediment/src/Regions/SedRegion.h"

#include "Sediment/src/Engine/SedEngineStep.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"

#include <omp.h>

namespace surface::sedregionmodule {

using namespace sedmessengermodule;

namespace {

// Both tests are written as a negated comparison, so a value that is not a number fails as well as
// one that is too small. A density equal to that of water is refused too, as the specific gravity
// would be exactly 1.
void requiresoundgrains(const sedgrainstype& sedgrains)
{
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    if (!(sedgrains.diam(k) > 0))
      errorsedmsgint4("CHECKSedRegion: No positive diameter for grain class: ", k);
    if (!(sedgrains.rhosed(k) > sedgrainsmodule::waterdensity))
      errorsedmsgint4("CHECKSedRegion: No specific gravity above 1 for grain class: ", k);
  }
}

} // namespace

void initsedregion(sedregiontype& sedregion, int idx, sedsizetype& sedsize, sedgrainstype& sedgrains,
                   solverregiontype& solverregion)
{
  // This comes before the release, so a call without grain classes is refused while the region
  // still has its former contents.
  if (sedgrains.numgrains < 1) errorsedmsggen("INITSedRegion: There are no grain classes");
  // Emptying the region first allows a second initialisation. It also switches calcsed off and
  // clears the pointers, which are set again just below.
  allocatesedregion(sedregion);
  sedregion.idx = idx;
  sedregion.name = solverregion.name;
  sedregion.sedsize = &sedsize;
  sedregion.geom2d = &solverregion.geom2d;

  sedcontroltype& sedcontrol = sedregion.sedcontrol;
  const bdrygeomtype& bdrygeom = solverregion.geom2d.bdrygeom;
  // The order matters: the control set-up takes the parallel record, and the set-ups after it take
  // the control. The thread count is applied in between, once the control holds it.
  sedparallelmodule::initsedparallel(sedregion.sedparallel, sedsize, solverregion.control.numthreads);
  sedcontrolmodule::initsedcontrol(sedcontrol, sedsize, sedregion.sedparallel, solverregion.control);
  setsedregionnumthreads(sedregion, sedcontrol.numthreads);
  sedsetupmodule::initsedsetup(sedregion.sedsetup, sedsize, sedcontrol, solverregion.setup,
                               bdrygeom.cellbdryicell, bdrygeom.iscellbdry);
  sedconvmodule::initsedconv(sedregion.sedconv, sedcontrol, idx, sedregion.name, sedgrains.name,
                             sedsize.numcells, sedsize.numcellsint);

  bathstatetype* facebathstate =
      solverengine::getsolverfacebathstate(solverregion.solver, solverregion.control);
  // The pointer is null when the solver gives no face state, so it must be tested before it is
  // dereferenced for the engine.
  if (!facebathstate) errorsedmsggen("INITSedRegion: Invalid solver type");
  sedenginemodule::initsedengine(sedregion.sedengine, sedsize, sedcontrol, sedgrains, sedregion.sedparallel,
                                 solverregion.solver, solverregion.geom2d, *facebathstate);
}

// No array is created here. It only clears the region, and the set-up calls in initsedregion fill
// it afterwards.
void allocatesedregion(sedregiontype& sedregion) { deallocatesedregion(sedregion); }

void deallocatesedregion(sedregiontype& sedregion)
{
  sedregion.sedcontrol.calcsed = false;
  sedregion.geom2d = nullptr;
  // A null size record is what marks a region as uninitialised, so from here on the loops over the
  // set pass it by.
  sedregion.sedsize = nullptr;
  sedregion.sedparallel.sedsize = nullptr;
  sedregion.givenfractions.release();
  sedsetupmodule::deallocatesedsetup(sedregion.sedsetup);
  sedconvmodule::deallocatesedconv(sedregion.sedconv);
  // The transport convergence of each load kind is released here by its own call, besides the
  // release of sedconv.
  for (const loadkind kind : loadkinds)
    transportconvergence::deallocatetranconv(sedregion.sedconv.tranconv(kind));
  sedenginemodule::deallocatesedengine(sedregion.sedengine);
  sedcontrolmodule::deallocatesedcontrol(sedregion.sedcontrol);
}

void checksedregion(sedregiontype& sedregion)
{
  sedcontroltype& sedcontrol = sedregion.sedcontrol;
  sedenginetype& sedengine = sedregion.sedengine;
  // The grain classes are tested before the checks and the transport set-up that take them.
  requiresoundgrains(*sedengine.sedgrains);
  if (sedcontrol.roughtotalmethodid == roughtotal::unassigned)
    warningsedmsgstr("CHECKSedRegion: No ROUGHNESS_TOTAL_METHOD; the shear ignores the flow's Manning's n: ",
                     sedregion.name);
  if (sedcontrol.roughtotalmethodid == roughtotal::manning && !(sedcontrol.manningtotalconst > 0))
    warningsedmsgstr("CHECKSedRegion: No MANNINGS_SEDIMENT; unless given by cell, the shear takes n = 0.02: ",
                     sedregion.name);
  // The count in the control may have changed since initialisation, for example through a control
  // block of a card file, so it is applied again.
  setsedregionnumthreads(sedregion, sedcontrol.numthreads);
  sedcontrolmodule::checksedcontrol(sedcontrol, *sedengine.sedgrains, sedregion.sedsize->maxsedsubcells);
  sedsetupmodule::checksedsetup(sedregion.sedsetup, sedcontrol);
  // The transport part waits until the control and the set-up have been checked, and must itself
  // be in place before the engine is checked.
  sedenginemodule::initsedenginetransport(sedengine, sedcontrol);
  sedenginemodule::checksedengine(sedengine, sedcontrol);
  // Only now are the limits of the iterations final.
  sedconvmodule::checksedconv(sedregion.sedconv, sedcontrol);
  // This stays last, so that the saved bed includes whatever the calls above did to it.
  sedenginemodule::savesedenginebed(sedengine, sedregion.sedsetup);
}

void printsedregion(sedregiontype& sedregion, bool issi)
{
  messagesedmsggen("");
  messagesedmsggen("Sediment 2D Region");
  messagesedmsgint4("  Region Index: ", sedregion.idx);
  messagesedmsgstr("  Region Name: ", sedregion.name);
  sedcontrolmodule::printsedcontrol(sedregion.sedcontrol, issi);
  sedsizemodule::printsedsize(*sedregion.sedsize);
  sedenginemodule::printsedengine(sedregion.sedengine, sedregion.sedcontrol, issi);
  sedsetupmodule::printsedsetup(sedregion.sedsetup, sedregion.sedcontrol, issi);
}

void setsedregionnumthreads(sedregiontype& sedregion, int numthreads)
{
  sedparalleltype& sedparallel = sedregion.sedparallel;
  sedregion.sedcontrol.numthreads = numthreads;
  sedparallelmodule::setsedparallelnumthreads(sedparallel, numthreads);
  // Small regions get fewer threads: one for each full serialitems cells, but at least 1 and at
  // most the region's count. With 3.5 times serialitems cells and 8 threads, the division gives 3.
  // The upper limit is read from sedparallel and not from the argument, which may be 0 or less.
  omp_set_num_threads(std::clamp(sedparallel.numcellsint / serialitems, 1, sedparallel.numthreads));
}

void solvesedregion(sedregiontype& sedregion)
{
  if (!sedregion.sedcontrol.calcsed) {
    // The flow has moved on without sediment, and this flag leaves a note of that in the
    // hydrodynamic record.
    getsedregionsedhydro(sedregion).hasmissedflow = true;
    return;
  }
  // The runtime's thread count is not kept per region, so another region or the flow may have
  // changed it since the last step.
  setsedregionnumthreads(sedregion, sedregion.sedcontrol.numthreads);
  sedenginemodule::solvesedtimestep(sedregion.sedengine, sedregion.sedcontrol, sedregion.sedsetup,
                                    sedregion.sedconv);
}

void computesedregionperiodaverage(sedregiontype& sedregion, bool isinwarmup, bool isendwarmup,
                                   bool& isendofperiod)
{
  sedhydromodule::computesedhydrperiodaverage(getsedregionsedhydro(sedregion), sedregion.sedcontrol,
                                              isinwarmup, isendwarmup, isendofperiod);
}

void messagesedregion(const sedregiontype& sedregion, std::string& msg)
{
  sedconvmodule::messagesedconv(sedregion.sedconv, sedregion.sedcontrol, msg);
}

void statussedregion(sedregiontype& sedregion, double timebeghrs, bool issi)
{
  sedcontroltype& sedcontrol = sedregion.sedcontrol;
  // Nothing is reported while sediment is off, when no transport step is taken, or while the flow
  // is still being averaged, which a periodcounter above 0 shows.
  if (!sedcontrol.calcsed || sedcontrol.inittype == transportcontrol::nostep ||
      getsedregionsedhydro(sedregion).periodcounter > 0)
    return;
  // From level 4 up the convergence isn't looked at, and converged steps are printed as well.
  if (sedmsg.msglevel < 4 && (issedregionconverged(sedregion) || issedregioncontinue(sedregion))) return;
  messagesedmsggen("");
  messagesedmsggen("STATUS: Sediment: " + std::string(sedregion.name.trim()) + ", Time (hrs): " +
                   decimal(timebeghrs, 0, 5) + ", Time Step (s): " + decimal(sedcontrol.dt, 0, 4));
  sedenginemodule::statussedenginetran(sedregion.sedengine, sedcontrol);
  sedconvmodule::statussedconvtran(sedregion.sedconv, sedcontrol);
  sedbathymodule::statussedbathy(sedregion.sedengine.sedbathy, sedcontrol, issi);
  sedconvmodule::statussedconvbed(sedregion.sedconv, sedcontrol, sedregion.sedsize->maxsedsubcells);
}

void writesedregionlinearsystem(sedregiontype& sedregion)
{
  sedenginemodule::writesedenginelinearsystem(sedregion.sedengine, sedregion.sedcontrol);
}

void writesedregion(sedregiontype& sedregion, int fid)
{
  // The set-up goes ahead of the engine, and restartsedregion reads them back in that order. A
  // change to one has to be made in both.
  sedsetupmodule::writesedsetup(sedregion.sedsetup, sedregion.sedcontrol, fid);
  sedenginemodule::writesedengine(sedregion.sedengine, sedregion.sedcontrol, fid);
}

void restartsedregion(sedregiontype& sedregion, int fid)
{
  sedsetupmodule::restartsedsetup(sedregion.sedsetup, sedregion.sedcontrol, fid);
  sedenginemodule::restartsedengine(sedregion.sedengine, sedregion.sedcontrol, fid);
}

} // namespace surface::sedregionmodule
