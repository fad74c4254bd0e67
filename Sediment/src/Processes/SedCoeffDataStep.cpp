/*
 * Prepares the sediment coefficients for a time step, from the state of the water and bed to what
 * the transport solver reads. The main routine finds the active cells, renews bedforms, thresholds
 * and roughness, derives the shear, and then treats bed load, suspended load and total load in
 * turn. These stages share sedcoeffdata and read what earlier ones left there, so their order
 * matters. Further routines set up the arrays and hand flow, boundary values and advection
 * coefficients to the solver of each load.
 */
#include "Sediment/src/Processes/SedCoeffDataStep.h"

#include "Sediment/src/Bed/SedBedThickness.h"
#include "Sediment/src/Processes/SedCoeffDataAdaptCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataAdvCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataBedRoughness.h"
#include "Sediment/src/Processes/SedCoeffDataBedforms.h"
#include "Sediment/src/Processes/SedCoeffDataCorFac.h"
#include "Sediment/src/Processes/SedCoeffDataDepo.h"
#include "Sediment/src/Processes/SedCoeffDataDiffCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataEros.h"
#include "Sediment/src/Processes/SedCoeffDataFallVel.h"
#include "Sediment/src/Processes/SedCoeffDataHidExp.h"
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Processes/SedCoeffDataTranPot.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedSetup.h"

#include <utility>

namespace surface::sedcoeffdatamodule {

namespace {

// The values at the median diameter too: other cells may be wet now.
void outdatelaststep(sedcoeffdatatype& sedcoeffdata)
{
  // Only the marks are cleared, not the values: each quantity is computed again when it is next
  // asked for. A new quantity kept under such a mark has to be added here, or it would stay at the
  // last step's state.
  sedcoeffdata.uptodatecellfracsus = sedcoeffdata.uptodatefacefracsus = false;
  sedcoeffdata.uptodateripplegeom = sedcoeffdata.uptodatedunegeom = false;
  sedcoeffdata.uptodatebedloadvel = sedcoeffdata.uptodatefracgrainwet = false;
  outdatemedianvalues(sedcoeffdata);
}

// Runs after the bed roughness of the same pass, and gives the shear that the later stages work
// with.
void computehydraulics(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  using namespace sedhydromodule;
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const View1<const int> active = sedcoeffdata.activecells(), inactive = sedcoeffdata.inactivecells();
  computesedhydrocellbedshear(sedhydro, *sedcontrol.grav, active, inactive);
  // The full sub-grid flow takes precedence, even if deposition is weighted by depth. Otherwise
  // the depths alone are computed, when erosion or deposition asks for them. With neither, the
  // sub-cell flow is not touched here.
  if (sedcontrol.erossubcellmethodid == erossubcell::fullsubgrid)
    computesedhydrosubcellall(sedhydro, *sedcoeffdata.sedbathy, active, inactive);
  else if (sedcontrol.erossubcellmethodid == erossubcell::depthweighted ||
           sedcontrol.deposubcellmethodid == deposubcell::depthweighted)
    computesedhydrosubcelldepth(sedhydro, *sedcoeffdata.sedbathy, active, inactive);
}

// Whether a load's advection coefficients are computed in the cells, and have to be taken to the faces.
bool hascelladvcoeff(const sedcontroltype& sedcontrol, loadkind kind)
{
  // A method that fills celladvcoeff has to be named here for its kind of load; otherwise
  // preprocesssedcoeffdatatransport passes over it and the values do not reach the solver.
  const int method = advcoeffof(sedcontrol, kind).methodid;
  if (kind == loadkind::total) return method == advcoeff::weighted;
  if (kind == loadkind::bed) return method == advcoeff::bedloadvelocity;
  return method == advcoeff::exponential || method == advcoeff::rouse;
}

} // namespace

void preprocesssedcoeffdatatotini(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // A method may have been chosen since the check.
  prepareneededtrancoeffdata(sedcoeffdata, sedcontrol);
  // Only pairs that the present settings read are prepared.
  for (const cohesivepair& pair : cohesivepairs::all)
    if (readscohesivepair(sedcontrol, pair)) preparecohesivepair(sedcoeffdata, pair);
  fitbedslopearrays(sedcoeffdata, sedcontrol.calcbedslopeterm);

  // The solver's own preparation comes last and is limited to the loads that are solved for.
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportcoeffdata::preprocesstrancoeffdataini(trancoeffdataof(sedcoeffdata, kind),
                                                   sedcontrol.trancontrol(kind));
  });
}

void preprocesssedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                            const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Bedforms, thresholds and roughness come before the shear, which depends on them, and deposition before
  // the advection coefficients: they see those of the step before. Where that step saw another flow, a few
  // passes bring them to the present one.
  const bool hasmissedflow = std::exchange(sedcoeffdata.sedhydro.hasmissedflow, false);
  // The flag was read and cleared in one go, so the next step is back to a single pass unless the
  // flag is set again. The local copy is still needed after the loop.
  for (int passes = hasmissedflow ? 4 : 1; passes > 0; --passes) {
    // Each pass has to start like a new step, or the values kept from the pass before would be
    // reused. Marking ripples as up to date afterwards holds them in passes 4, 3 and 2, so that
    // they grow only in the last.
    outdatelaststep(sedcoeffdata);
    // Ripples that grow with time do so once, under the present flow.
    if (passes > 1 && sedcontrol.ripplemethodid == ripple::soulsbywhitehouse)
      sedcoeffdata.uptodateripplegeom = true;
    // Comes ahead of the other stages because they loop over the active cells that it determines.
    computesedcoeffdataactive(sedcoeffdata);
    updatesedcoeffdatabedformswet(sedcoeffdata, sedgrains, sedcontrol);
    sedhydromodule::preprocesssedhydro(sedcoeffdata.sedhydro);
    sedhydromodule::computesedhydrocellflow(sedcoeffdata.sedhydro, sedcoeffdata.activecells(),
                                            sedcoeffdata.inactivecells());
    // Where the faces take the bed's roughness, it would follow itself.
    if (!sedcontrol.updatehydroroughness)
      sedhydromodule::followsedhydrocellmanningflow(sedcoeffdata.sedhydro, sedcoeffdata.activecells());
    // The grain roughness can read the total, which is the last step's, or the last run's.
    if (sedcontrol.roughtotalmethodid == roughtotal::flow)
      sedhydromodule::computesedhydrocellmanningtotalfromflow(sedcoeffdata.sedhydro, sedcontrol);
    // The hiding factors, critical values and fall velocities are renewed before the roughness and
    // the shear of this pass.
    updatesedcoeffdata(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    computesedcoeffdatabedroughness(sedcoeffdata, sedgrains, sedcontrol);
    // Needs the roughness computed just before. The deposition and erosion of the total load come
    // later in the pass and so meet the new shear.
    computehydraulics(sedcoeffdata, sedcontrol);

    // The d90 is brought up to date only for the two thickness methods that are based on it, and
    // before the thickness is computed.
    const int thickness = sedcontrol.activelayerthicknessmethodid;
    if (thickness == activelayer::d90 || thickness == activelayer::d90bedform)
      updatesedcoeffdatad90(sedcoeffdata, sedgrains);
    sedbedmodule::computesedbedactivelayerthickness(*sedcoeffdata.sedbed, *sedcoeffdata.sedbathy, sedcontrol);

    // The total load comes last, when the coefficients of bed load and suspended load are those of
    // this pass.
    preprocesssedcoeffdatabed(sedcoeffdata, sedgrains, sedcontrol);
    preprocesssedcoeffdatasus(sedcoeffdata, sedgrains, sedcontrol);
    preprocesssedcoeffdatatot(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  }
  // The load that the water holds at the step's start goes by correction factors too.
  if (hasmissedflow)
    foreachsolvedload(sedcontrol, [&](loadkind kind) {
      // Done after the loop, since cellbeta belongs to the present flow only once the last pass is
      // over.
      trancoeffdatatype& trancoeffdata = trancoeffdataof(sedcoeffdata, kind);
      trancoeffdata.cellbetaini = trancoeffdata.cellbeta;
    });
}

void preprocesssedcoeffdatatransport(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                     const sedsetuptype& sedsetup)
{
  // The flow is linked before the solver's preparation at the end, which works on the linked data.
  linktrancoeffdataflow(sedcoeffdata, sedcontrol);
  // The test covers a run of method numbers, so it relies on their order: a method numbered
  // between these two is included as well.
  if (sedcontrol.fracsusmethodid >= fracsus::greimann && sedcontrol.fracsusmethodid <= fracsus::transport)
    computesedcoeffdatacopytobdry2(sedcoeffdata, sedsetup, sedcoeffdata.cellfracsus);
  // Goes through all kinds of load, solved or not; hascelladvcoeff alone decides which are
  // handled.
  for (const loadkind kind : loadkinds) {
    if (!hascelladvcoeff(sedcontrol, kind)) continue;
    const View2<double> celladvcoeff = seddataof(sedcoeffdata, kind).celladvcoeff;
    // The boundary copies are made first, so that the array handed to the solver on the next line
    // already holds them.
    computesedcoeffdatacopytobdry2(sedcoeffdata, sedsetup, celladvcoeff, 0.0);
    transportcoeffdata::settrancoeffdatacelladvcoeffall(trancoeffdataof(sedcoeffdata, kind), celladvcoeff);
  }
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportcoeffdata::preprocesstrancoeffdata(trancoeffdataof(sedcoeffdata, kind),
                                                sedcontrol.trancontrol(kind), sedsetup.transetup(kind));
  });
}

void precoeffsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                          const sedsetuptype& sedsetup)
{
  // Nothing is computed here; each solved load goes to the solver with its own settings and setup.
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportcoeffdata::precoefftrancoeffdata(trancoeffdataof(sedcoeffdata, kind),
                                              sedcontrol.trancontrol(kind), sedsetup.transetup(kind));
  });
}

void updatesedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Values that depend on the water alone are kept until its state gets another number. The number
  // is noted after the computation, so the following calls skip it.
  if (sedcoeffdata.watersedid != *sedcoeffdata.sedhydro.waterstateid) {
    computewatervalues(sedcoeffdata, sedgrains, sedcontrol);
    sedcoeffdata.watersedid = *sedcoeffdata.sedhydro.waterstateid;
  }

  // The hiding factors are computed before the critical values but applied only after the cohesive
  // blending.
  computesedcoeffdatahidexp(sedcoeffdata, sedgrains, sedcontrol);
  // Has to run at each call, because the corrections below change the values in place. Without
  // this fresh start they would pile up: a slope factor of 1.1 would give 1.21 after two calls.
  updatesedcoeffdataincipmotionhydro(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatacriterosnoncohmixed(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.hidexpmethodid != hidexp::none)
    computesedcoeffdatahidexpcor(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.incipmotionslopemethodid != incipmotionslope::none)
    computesedcoeffdataincipmotionslope(sedcoeffdata, sedgrains, sedcontrol);

  // Flocs and hindrance lie outside the water check, so they are renewed at each call, flocs
  // first.
  if (sedgrains.numfloccable > 0)
    updatesedcoeffdatafallvelfloc(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  if (sedcontrol.fallvelhindmethodid != fallvelhind::none)
    updatesedcoeffdatahindfallvel(sedcoeffdata, sedgrains, sedcontrol, sedsetup);

  // Skipped as long as the bed's gradation still has the number that these diameters were computed
  // for.
  if (sedcoeffdata.perdiamstateid != sedcoeffdata.sedbed->bedgradstateid)
    updatesedcoeffdataperdiam(sedcoeffdata, *sedcoeffdata.sedbed, sedgrains);
}

void computewatervalues(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol)
{
  updatesedcoeffdatadstar(sedcoeffdata, sedgrains, sedcontrol);
  updatesedcoeffdatafallvelgrain(sedcoeffdata, sedgrains, sedcontrol);
  // Dry cells too: they may be wet before the water changes again.
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    // fallvelgrain is kept by water state and fallvel by cell. With a copy of its own, a cell can
    // have its velocities changed without touching the column that waterindex picked.
    std::ranges::copy(sedcoeffdata.fallvelgrain.column(waterindex(sedcoeffdata.sedhydro, j)),
                      sedcoeffdata.fallvel.column(j).begin());
  });
  updatesedcoeffdataincipmotionwater(sedcoeffdata, sedgrains, sedcontrol);
}

void preprocesssedcoeffdatabed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol)
{
  // The same order holds for all three kinds of load: correction factors, then advection, then
  // diffusion.
  computesedcoeffdatacorfacbed(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdataadvcoeffbed(sedcoeffdata, sedcoeffdata.seddatabed, sedcoeffdata.sedhydro, sedgrains,
                                 sedcontrol);
  computesedcoeffdatadiffcoeffbed(sedcoeffdata, sedgrains, sedcontrol);
}

// Takes the grains only to match the other loads' routines; the unnamed parameter is not read.
void preprocesssedcoeffdatasus(sedcoeffdatatype& sedcoeffdata, const sedgrainstype&,
                               const sedcontroltype& sedcontrol)
{
  computesedcoeffdatacorfacsus(sedcoeffdata, sedcontrol);
  computesedcoeffdataadvcoeffsus(sedcoeffdata, sedcoeffdata.seddatasus, sedcoeffdata.sedhydro, sedcontrol);
  computesedcoeffdatadiffcoeffsus(sedcoeffdata, sedcontrol);
}

void preprocesssedcoeffdatatot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The transport potential is computed before anything else of the total load, so the stages
  // below find this pass's values.
  computesedcoeffdatatranpotwet(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatacorfactot(sedcoeffdata, sedcontrol);
  computesedcoeffdataadaptcoefftot(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  // Runs before the advection coefficients are renewed further down, so it meets those of the
  // previous pass or step. This is one reason why a missed flow takes several passes.
  computesedcoeffdatadepotot(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  computesedcoeffdataerostot(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  // Follows both deposition and erosion, so that the source and sink terms are formed from the
  // present values of the two.
  computesedcoeffdatasourcesinktot(sedcoeffdata, sedcontrol);
  computesedcoeffdataadvcoefftot(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatadiffcoefftot(sedcoeffdata, sedgrains, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule
