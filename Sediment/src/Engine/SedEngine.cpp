/*
 * Sets up, checks, reports, saves and restarts the sediment's part of a run by handing each task
 * to its components in turn. The bathymetry comes first, then the bed, then the coefficient data,
 * because the later ones are set up and checked from the earlier ones. The transport engines, one
 * for each kind of load, are run through by the load switches or by which loads are solved. Setup
 * must come before the check, which also adjusts the outer iterations in the control. A restart
 * reads the file in the order in which it was written.
 */
#include "Sediment/src/Engine/SedEngine.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Coefficients/SedCoeffDataReport.h"
#include "Sediment/src/Processes/SedCoeffDataStep.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Engine/SolverEngine.h"

namespace surface::sedenginemodule {

namespace {

// Calls work(tranengine, trancontrol) for each load whose switch is on.
template <class Work>
void foreachswitchedon(sedenginetype& sedengine, const sedcontroltype& sedcontrol, const Work& work)
{
  // The test is the user's switch for the kind, not issolvedload, which decides elsewhere whether
  // an engine is set up.
  for (const loadkind kind : loadkinds)
    if (ofload(kind, sedcontrol.calctrantot, sedcontrol.calctranbed, sedcontrol.calctransus))
      work(tranengineof(sedengine, kind), sedcontrol.trancontrol(kind));
}

// Lets the bed read what the coefficient data works out. It must run after that data is set up,
// since it hands over its arrays.
void linkbed(sedbedtype& sedbed, sedcoeffdatatype& sedcoeffdata)
{
  sedbed.rippleheightwet = sedcoeffdata.rippleheightwet;
  sedbed.duneheightwet = sedcoeffdata.duneheightwet;
  // A pointer, so that the bed sees the count change as cells wet and dry. It holds only while the
  // coefficient data stays at its address.
  sedbed.numcellsactive = &sedcoeffdata.numcellsactive;
  sedbed.indexcellactive = sedcoeffdata.indexcellactive.view();
  sedbed.d90 = sedcoeffdata.d90;
}

void checksubregions(const sedenginetype& sedengine)
{
  // The bathymetry and the bed each keep their own count of sub-regions for a cell. The first cell
  // where the two differ ends the run.
  for (int j = 1; j <= sedengine.sedcoeffdata.numcellsint; ++j) {
    if (sedengine.sedbathy.cells(j).numsubregions == sedengine.sedbed.cells(j).numsubregions) continue;
    printline("ERROR: CHECKSedEngine: SedBathy%cells(j)%numSubregions /= SedBed%cells(j)%numSubregions");
    stopprocess();
  }
}

// Erosion near rock is damped from one iteration to the next. One class without it, and without deferred
// corrections, has nothing to iterate on.
void settleouteriterations(const sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  using namespace sedcontrolmodule;
  // Only the total load's corrections are looked at when deciding whether one iteration is enough.
  const trancontroltype& total = sedcontrol.trancontroltot;
  if (sedengine.sedbathy.numhardcells > 0) {
    if (sedcontrol.maxouteriter < 3) setsedcontrolmaxouteriterations(sedcontrol, 3);
    // Whole-number division: a maximum of 20 asks for at least 6 iterations, while a maximum of 3
    // gives 1 and is lifted to 2. The maximum is raised beforehand, so the minimum stays below it.
    const int fewest = std::max(sedcontrol.maxouteriter / 3, 2);
    if (sedcontrol.minouteriter < fewest) setsedcontrolminouteriterations(sedcontrol, fewest);
  } else if (sedengine.sedgrains->numgrains == 1 && !total.advdefcor && !total.diffdefcor) {
    // The minimum goes down first, so that it does not stand above the maximum between the two
    // calls.
    setsedcontrolminouteriterations(sedcontrol, 1);
    setsedcontrolmaxouteriterations(sedcontrol, 1);
  }
}

// Diameters, and the density of what the layers exchange, are still those of the check.
void followrestoredbed(sedenginetype& sedengine, const sedcontroltype& sedcontrol)
{
  sedbedtype& sedbed = sedengine.sedbed;
  // With one constant density and no consolidation, the first layer's density holds for whatever
  // is exchanged, so it is copied over each sub-region's entries. Under other methods the
  // exchanged density is left alone here.
  if (sedcontrol.drydensitymethodid == drydensitybulk::constant && !sedcontrol.calcconsol)
    sedbedmodule::foreachsubregion(
        sedbed, [](const sedbedsubregiontype& sub) { sub.drydensityexch.fill(sub.layerdrydensity(1)); });
  // This reads the bed's layers, so it must wait until they have been restored.
  sedcoeffdatamodule::computesedcoeffperdiam(sedengine.sedcoeffdata, sedbed, *sedengine.sedgrains);
}

} // namespace

void initsedengine(sedenginetype& sedengine, sedsizetype& sedsize, sedcontroltype& sedcontrol,
                   sedgrainstype& sedgrains, sedparalleltype& sedparallel, solverenginetype& engine,
                   geom2dtype& geom2d, bathstatetype& facebathstate)
{
  // Only addresses are kept, so the grains, the parallel data and the control must outlive the
  // engine.
  sedengine.sedgrains = &sedgrains;
  sedengine.sedparallel = &sedparallel;
  sedengine.sedcontrol = &sedcontrol;
  sedengine.flowlevels = engine.cellh;
  // This first empties what an earlier setup left behind. It does not touch the pointers and
  // levels set above.
  allocatesedengine(sedengine, sedsize);
  sedengine.idx = sedsize.idx;
  sedengine.name = sedsize.name;

  sedbathymodule::initsedbathy(sedengine.sedbathy, sedsize, sedparallel, geom2d, engine.cellareawet,
                               engine.uptodatecellbath);
  sedbedmodule::initsedbed(sedengine.sedbed, sedgrains, sedsize, sedparallel);
  // This uses the name and idx set above and the geometry held by the bathymetry, so it cannot
  // come earlier.
  initsedenginetransport(sedengine, sedcontrol);
  sedcoeffdatamodule::initsedcoeffdata(sedengine.sedcoeffdata, sedparallel, geom2d, engine.cellbathstate,
                                       facebathstate, sedsize, sedcontrol, sedengine.sedbathy,
                                       sedengine.sedbed, sedgrains, engine.cellwater.waterstateid);
  sedcoeffdatamodule::linksedcoeffdata(sedengine.sedcoeffdata, sedcontrol, geom2d, facebathstate, engine);
  // Linking comes last, once the arrays of the coefficient data are in place.
  linkbed(sedengine.sedbed, sedengine.sedcoeffdata);
}

// May be called again after the choice of loads has changed. A load no longer solved has its
// engine emptied, one that already has states keeps them, and one that is solved but has no states
// is set up.
void initsedenginetransport(sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  for (const loadkind kind : loadkinds) {
    tranenginetype& tranengine = tranengineof(sedengine, kind);
    if (!issolvedload(sedcontrol, kind))
      tranengine = {};
    else if (tranengine.numstates == 0)
      transportengine::inittranengine2d(tranengine, sedcontrol.trancontrol(kind), sedengine.name,
                                        sedengine.idx, *sedengine.sedbathy.geom2d);
  }
}

void allocatesedengine(sedenginetype& sedengine, const sedsizetype& sedsize)
{
  deallocatesedengine(sedengine);
  // Only the counts are stored here; the components get their own storage when they are set up.
  sedengine.numgrains = sedsize.numgrains;
  sedengine.numcells = sedsize.numcells;
  sedengine.numcellsint = sedsize.numcellsint;
  sedengine.numfaces = sedsize.numfaces;
}

void deallocatesedengine(sedenginetype& sedengine)
{
  sedbathymodule::deallocatesedbathy(sedengine.sedbathy);
  sedbedmodule::deallocatesedbed(sedengine.sedbed);
  sedcoeffdatamodule::deallocatesedcoeffdata(sedengine.sedcoeffdata);
  for (const loadkind kind : loadkinds) tranengineof(sedengine, kind) = {};
  sedengine.settlingstate.release();
  sedengine.indexcellmoved.release();
  // The counts go back to zero with the storage, so that loops over them find nothing to do.
  sedengine.numgrains = sedengine.numcells = sedengine.numcellsint = sedengine.numfaces = 0;
}

void checksedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  sedbathymodule::checksedbathy(sedengine.sedbathy, sedcontrol);
  sedbedmodule::checksedbed(sedengine.sedbed, sedengine.sedbathy, *sedengine.sedgrains, sedcontrol);
  sedcoeffdatamodule::checksedcoeffdata(sedengine.sedcoeffdata, *sedengine.sedgrains, sedcontrol);
  // Checked only after both the bathymetry and the bed have been through their own checks.
  checksubregions(sedengine);
  // This can change the control that the caller passed in, so the iteration limits may differ
  // after the check.
  settleouteriterations(sedengine, sedcontrol);
  foreachswitchedon(sedengine, sedcontrol, transportengine::checktranengine);
}

void printsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, bool issi)
{
  sedbathymodule::printsedbathy(sedengine.sedbathy, issi);
  sedbedmodule::printsedbed(sedengine.sedbed, sedcontrol, issi);
  sedcoeffdatamodule::printsedcoeffdata(sedengine.sedcoeffdata, sedcontrol, issi);
  foreachswitchedon(sedengine, sedcontrol, transportengine::printtranengine);
}

void statussedenginetran(sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  if (sedcontrol.inittype == transportcontrol::nostep) return;
  // Goes by the loads that are solved, not by the switches used for printing and writing.
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportengine::statustranengine(tranengineof(sedengine, kind), sedcontrol.trancontrol(kind));
  });
}

void writesedenginelinearsystem(sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  foreachswitchedon(sedengine, sedcontrol, transportengine::writetranenginelinearsystem);
}

void writesedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, int fid)
{
  // restartsedengine must read in this same order. Nothing written here tells which loads follow,
  // so the same switches must be on when the file is read back.
  sedbathymodule::writesedbathy(sedengine.sedbathy, fid);
  sedbedmodule::writesedbed(sedengine.sedbed, fid);
  foreachswitchedon(sedengine, sedcontrol, [&](tranenginetype& tranengine, const trancontroltype&) {
    transportengine::writetranengine(tranengine, fid);
  });
}

void restartsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, int fid)
{
  sedbathymodule::restartsedbathy(sedengine.sedbathy, fid);
  sedbedmodule::restartsedbed(sedengine.sedbed, fid);
  // With several classes the layers have just been replaced, so values derived from them are
  // worked out again. With one class the layers from setup remain, and a consolidating bed draws a
  // warning.
  if (sedengine.numgrains > 1) // else the file has no layers
    followrestoredbed(sedengine, sedcontrol);
  else if (sedcontrol.calcconsol)
    sedmessengermodule::warningsedmsgstr("RESTARTSedEngine: A bed of one class consolidates anew: ",
                                         sedengine.name);
  foreachswitchedon(sedengine, sedcontrol, [&](tranenginetype& tranengine, const trancontroltype&) {
    transportengine::restarttranengine(tranengine, fid);
  });
  sedengine.sedcoeffdata.sedhydro.hasmissedflow = true;
  // The next step goes on from the end of the saved one, not from its start.
  if (sedcontrol.inittype != transportcontrol::nostep)
    sedcontrolmodule::setsedcontrolinittype(sedcontrol, transportcontrol::nextstep);
}

void setsedengineconctotarray_r(sedenginetype& sedengine, int grain, View1<const float> conctotarray)
{
  using sedmessengermodule::errorsedmsgint4;
  // The values go to the engine of the total load alone. If that load is not solved its engine has
  // no states, so any grain number is reported as invalid.
  tranenginetype& total = sedengine.tranenginetot;
  if (grain < 1 || grain > total.numstates)
    errorsedmsgint4("SETSedEngineConcTotArray: Invalid grain class: ", grain);
  // More values than internal cells are accepted; fewer are reported.
  if (conctotarray.size() < total.numcellsint)
    errorsedmsgint4("SETSedEngineConcTotArray: Fewer values than cells: ", conctotarray.size());
  transportengine::settranenginecellstatesindex_r(total, grain, conctotarray);
}

} // namespace surface::sedenginemodule
