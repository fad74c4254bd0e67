/*
 * Runs one time step of the sediment: it prepares the records, forms the matrices once, iterates
 * between water and bed until the convergence status says stop, and then closes the step. Inside
 * an iteration the concentrations are solved first, the deposition follows from them and the bed
 * from the deposition. The bed at the start of the step is kept in the setup record, either saved
 * from the live bed or put back into it when a step is repeated. Closing the step settles the load
 * of drying cells, updates layers and consolidation, and moves the terrain last.
 */
#include "Sediment/src/Engine/SedEngineStep.h"

#include "Sediment/src/Bed/SedBedThickness.h"
#include "Sediment/src/Engine/SedEngineBedChange.h"
#include "Sediment/src/Engine/SedEngineMovingBed.h"
#include "Sediment/src/Engine/SedEngineTransports.h"
#include "Sediment/src/Processes/SedCoeffDataDepo.h"
#include "Sediment/src/Processes/SedCoeffDataEros.h"
#include "Sediment/src/Processes/SedCoeffDataStep.h"
#include "Sediment/src/Terrain/SedBathyChange.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Transport/src/Assembly/TranCoeffDataBoundaries.h"
#include "Transport/src/Assembly/TranCoeffDataRows.h"

namespace surface::sedenginemodule {

namespace {

// The concentration that acts over the step, as the time scheme has it.
double stateofstep(const transport& load, int j, int grain)
{
  return transportcontrol::stateofstep(load.control, load.setup.cellstateini(j, grain),
                                       load.engine.cellstate(j, grain));
}

// How much of a bed: the elevations alone, also the thicknesses with the fractions of the active layer, or
// also its masses.
enum class bedparts { elevations, withlayers, withmasses };

bedparts changingparts(const sedcontroltype& sedcontrol)
{
  // One class has no fractions that could change, so the elevations are enough.
  if (sedcontrol.numgrains == 1) return bedparts::elevations;
  return sedcontrol.drydensitymethodid == drydensitybulk::variable ? bedparts::withmasses
                                                                   : bedparts::withlayers;
}

// Calls work(live, saved) for each value of the live bed and that of the step's start.
template <class Work>
void foreachbedvalue(sedenginetype& sedengine, sedsetuptype& sedsetup, bedparts parts, const Work& work)
{
  sedbedtype& sedbed = sedengine.sedbed;
  // The saved array sets the number of rows, so of the live fractions and masses only the leading
  // ones, those of the active layer, are touched.
  const auto foreachrow = [&](Array2<double>& live, Array2<double>& saved, int s) {
    for (int i = 1; i <= saved.rows(); ++i) work(live(i, s), saved(i, s));
  };
  foreachitem(sedsetup.subcellzbini.size(), [&](int s) {
    work(sedengine.sedbathy.subcellzb(s), sedsetup.subcellzbini(s));
    if (parts == bedparts::elevations) return;
    foreachrow(sedbed.layerthickness, sedsetup.layerthicknessini, s);
    foreachrow(sedbed.fracgrain, sedsetup.fracgrain1ini, s);
    if (parts == bedparts::withmasses) foreachrow(sedbed.fracmass, sedsetup.fracmass1ini, s);
  });
}

void savebed(sedenginetype& sedengine, sedsetuptype& sedsetup, bedparts parts)
{
  foreachbedvalue(sedengine, sedsetup, parts, [](double live, double& saved) { saved = live; });
}

void restorebed(sedenginetype& sedengine, sedsetuptype& sedsetup, bedparts parts)
{
  foreachbedvalue(sedengine, sedsetup, parts, [](double& live, double saved) { live = saved; });
  // The fractions may have jumped back, so the bed counts as being in a new state.
  ++sedengine.sedbed.bedgradstateid;
}

// What an inactive cell held or received of a class and didn't pass on, slug.
double massleftbehind(const transport& load, int j, int grain)
{
  const gridgeomtype& mesh = *load.coeffdata.gridgeom;
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(mesh, j);
  const View1<const int> neighbours = gridgeometry::getccwcellsaroundcell(mesh, j);
  const View1<const std::int8_t> outwards = gridgeometry::getccwfaceoriensaroundcell(mesh, j);
  // A balance of rates in slug/s: what the water held at the start, less what flows out. Inflow
  // has a negative sign and so adds. A start of 5, an inflow of 2 and an outflow of 4 leave 3,
  // which over a step of 10 s is 30 slug.
  double rate = load.coeffdata.cellvolbetadtinvini(j, grain) * load.setup.cellstateini(j, grain);
  for (int i = 1; i <= faces.size() && load.control.calcadv; ++i) {
    const double outflow = outwards(i) * transportcoeffdata::advectiveflow(load.coeffdata, faces(i), grain);
    // Water carries the concentration of the cell it comes from, so an inflow takes the
    // neighbour's.
    const int upwind = outflow > 0 ? j : neighbours(i);
    // A boundary has one value for the whole step.
    rate -= outflow *
            (upwind > mesh.mi ? load.engine.cellstate(upwind, grain) : stateofstep(load, upwind, grain));
  }
  // An excess of outflow would give a negative mass, which can't be laid on the bed.
  return atleast(load.control.dt * rate, 0.0);
}

bool sawwater(const trancoeffdatatype& coeffdata, int j)
{
  // A cell may hold no water at the start or the end of the step and still have had some run
  // through it, so the flows count too.
  if (coeffdata.cellinivol(j) > 0) return true;
  for (const int k : gridgeometry::getccwfacesaroundcell(*coeffdata.gridgeom, j))
    if (coeffdata.faceflow(k) != 0) return true;
  return false;
}

// When the last water of a cell soaks away, its load lies evenly on the bed. The layers don't take it in.
void settleondrycells(sedenginetype& sedengine, const sedcontroltype& sedcontrol, const transport& load)
{
  foreachinactivecell(sedengine.sedcoeffdata, [&](int j) {
    // Without water there is no load to lay down, and the bed change already stored for the cell
    // is left as it is.
    if (!sawwater(load.coeffdata, j)) return;
    const sedbathycelltype cell = sedengine.sedbathy.cells(j);
    // Enlarged by scalemorph. With 30 slug on 600 ft2 and a scalemorph of 2, each sub-region gets
    // 0.1 slug/ft2, which at a dry density of 2.5 slug/ft3 raises it by 0.04 ft.
    const double perarea = sedcontrol.scalemorph / load.coeffdata.gridgeom->cellbatha(j);
    for (int g = 1; g <= sedengine.numgrains; ++g)
      cell.subcelldeltambk.row(g).fill(perarea * massleftbehind(load, j, g));
    for (int i = 1; i <= cell.numsubregions; ++i) {
      const View1<const double> drydensity = sedengine.sedbed.cells(j).subregions(i).drydensityexch;
      double rise = 0;
      for (int g = 1; g <= sedengine.numgrains; ++g) {
        cell.subcelldeltazbk(g, i) = cell.subcelldeltambk(g, i) / drydensity(g);
        rise += cell.subcelldeltazbk(g, i);
      }
      // The load lies evenly, so the wet part, the dry part and the whole rise alike.
      cell.subcelldeltazb(i) = cell.subcelldeltazbwet(i) = cell.subcelldeltazbdry(i) = rise;
    }
  });
}

// Water and bed agree after every iteration, since both get the same rates of erosion and deposition.
void iterate(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
             sedconvtype& sedconv)
{
  // Counted before the work, so the first pass is number 1 and skips the renewal of the erosion
  // rates below.
  ++sedconv.iterouter;
  // An explicit step has its sources in the part of the right-hand side that is formed only once.
  if (sedconv.iterouter > 1 && !sedcontrol.trancontroltot.isforweuler)
    updatesedengine(sedengine, sedcontrol, sedsetup);
  // Each of these calls uses what the ones before it have produced, so their order is fixed.
  updatesedmatrixrhs(sedengine, sedcontrol, sedsetup);
  solvesedenginematrix(sedengine, sedconv, sedcontrol);
  computesedenginedeporate(sedengine, sedcontrol, sedsetup);
  computesedenginebedchangesort(sedengine, sedcontrol, sedsetup, sedconv);
  computesedengineconv(sedengine, sedconv, sedcontrol);
}

} // namespace

void solvesedtimestep(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                      sedconvtype& sedconv)
{
  if (sedcontrol.inittype == transportcontrol::nostep) return;
  if (sedcontrol.periodmultiplier == 1) sedcontrol.dt = sedcontrol.dtstep;
  preprocesssedengine(sedengine, sedcontrol, sedsetup);
  completesedtimestep(sedengine, sedcontrol, sedsetup, sedconv);
}

void completesedtimestep(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                         sedconvtype& sedconv)
{
  // The iteration limit in the settings may have changed since the record was last checked.
  if (sedconv.maxouteriter != sedcontrol.maxouteriter) sedconvmodule::checksedconv(sedconv, sedcontrol);
  precoeffsedengine(sedengine, sedcontrol, sedsetup);
  // Formed once per call: the iterations renew only the right-hand sides.
  computesedenginematrix(sedengine, sedcontrol, sedsetup);
  preparesedenginematrix(sedengine, sedcontrol);

  // Must come before the loop, which would otherwise test the status left by the previous step.
  resetsedengineconv(sedengine, sedconv, sedcontrol);
  while (sedconv.status == sedstatus::iterating) iterate(sedengine, sedcontrol, sedsetup, sedconv);

  // Comes before the bed moves, because the rise of drying cells that is worked out here has to be
  // in the change records by then.
  postprocesssedengine(sedengine, sedcontrol, sedsetup);
  if (sedcontrol.updatebedgradation) computesedenginebedlayergradation(sedengine, sedcontrol, sedsetup);
  if (sedcontrol.calcconsol) computesedengineconsolidation(sedengine, sedcontrol);
  // Comes last, so that the calls above still see the terrain and the water volumes of the step.
  if (sedcontrol.updatebedelevation) movebed(sedengine, sedcontrol, sedsetup, sedconv);
}

// Takes the equilibrium concentrations as the solution, without solving a matrix or running any
// iterations.
void solvesedenginecapacity(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  tranenginetype& total = sedengine.tranenginetot;
  if (total.numstates == 0) return;
  sedbathymodule::preprocesssedbathy(sedengine.sedbathy);
  sedcoeffdatamodule::preprocesssedcoeffdata(sedengine.sedcoeffdata, *sedengine.sedgrains, sedcontrol,
                                             sedsetup);
  preprocesssedenginetransport(sedengine, sedcontrol, sedsetup);

  transportengine::forgetresults(total);
  // The equilibrium has to be worked out before the next two lines copy it to the boundaries and
  // into the state.
  transportengine::postprocesstranenginecelleqstateall(total, sedengine.sedcoeffdata.trancoeffdatatot);
  sedsetupmodule::postprocesssedsetupcopytobdry2_d(sedsetup, total.celleqstate);
  total.cellstate = total.celleqstate;
}

void preprocesssedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  sedcontrolmodule::updatesedcontrol(sedcontrol);
  // The start of the step is saved or restored here, before the bed and coefficient records below
  // are prepared.
  preprocesssedengineini(sedengine, sedcontrol, sedsetup);
  sedbathymodule::preprocesssedbathy(sedengine.sedbathy);
  sedbedmodule::preprocesssedbed(sedengine.sedbed, sedengine.sedbathy, sedcontrol);
  sedcoeffdatamodule::preprocesssedcoeffdata(sedengine.sedcoeffdata, *sedengine.sedgrains, sedcontrol,
                                             sedsetup);
  preprocesssedenginetransport(sedengine, sedcontrol, sedsetup);
}

void preprocesssedengineini(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  preprocesssedengineinitran(sedengine, sedcontrol, sedsetup);
  sedcoeffdatamodule::preprocesssedcoeffdatatotini(sedengine.sedcoeffdata, sedcontrol);
  // A new step starts from the live bed, so that is saved. Any other start type that gets here
  // repeats the step, so the live bed goes back to what was saved.
  if (sedcontrol.inittype == transportcontrol::nextstep)
    savebed(sedengine, sedsetup, changingparts(sedcontrol));
  else
    restorebed(sedengine, sedsetup, changingparts(sedcontrol));
}

void savesedenginebed(sedenginetype& sedengine, sedsetuptype& sedsetup)
{
  // Saves the masses too, whatever the settings say, while a step saves only the parts that can
  // change.
  savebed(sedengine, sedsetup, bedparts::withmasses);
}

void preprocesssedengineinitran(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [](const transport& load) {
    transportengine::preprocestranengineini(load.engine, load.control, load.setup);
  });
}

void preprocesssedenginetransport(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                  sedsetuptype& sedsetup)
{
  sedcoeffdatamodule::preprocesssedcoeffdatatransport(sedengine.sedcoeffdata, sedcontrol, sedsetup);
}

void precoeffsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  // A later sub-cycle starts where the last one ended.
  if (sedengine.sedcoeffdata.trancoeffdatatot.nthsubcycle > 1) {
    // Only the total load's own setting is changed, and only the concentrations are started anew;
    // the saved bed stays that of the whole step.
    sedcontrol.trancontroltot.inittype = transportcontrol::nextstep;
    preprocesssedengineinitran(sedengine, sedcontrol, sedsetup);
  }
  sedcoeffdatamodule::precoeffsedcoeffdata(sedengine.sedcoeffdata, sedcontrol, sedsetup);
}

void computesedenginematrix(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [](const transport& load) {
    transportcoeffdata::computetranmatrix(load.coeffdata, load.control, load.setup, load.engine.coeff);
  });
}

void preparesedenginematrix(sedenginetype& sedengine, sedcontroltype& sedcontrol)
{
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportengine::preparetranenginematrix(tranengineof(sedengine, kind), sedcontrol.trancontrol(kind));
  });
}

void resetsedengineconv(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol)
{
  sedconvmodule::resetsedconv(sedconv);
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportconvergence::resettranconv(sedconv.tranconv(kind), sedcontrol.trancontrol(kind),
                                        tranengineof(sedengine, kind).cellstate.view());
  });
}

void updatesedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  computesedengineerosrate(sedengine, sedcontrol, sedsetup);
  // The sinks stay, but the new fractions may erode more than the water can hold.
  sedcoeffdatamodule::computesedcoeffdatasourcesinktot(sedengine.sedcoeffdata, sedcontrol);
}

void computesedengineerosrate(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  if (!sedcontrol.calctrantot) return;
  sedcoeffdatamodule::computesedcoeffdataerosratetot(sedengine.sedcoeffdata, *sedengine.sedgrains, sedcontrol,
                                                     sedsetup);
}

void updatesedmatrixrhs(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [](const transport& load) {
    transportengine::updatetranenginematrixrhs(load.engine, load.coeffdata, load.control, load.setup);
  });
}

void solvesedenginematrix(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol)
{
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportengine::solvetranenginematrix(tranengineof(sedengine, kind), sedconv.tranconv(kind),
                                           sedcontrol.trancontrol(kind));
  });
}

void computesedenginedeporate(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  if (!sedcontrol.calctrantot) return;
  const transport load = transportof(sedengine, sedcontrol, sedsetup, loadkind::total);
  // A backward Euler step acts with its end state, which can be passed as it is.
  if (load.control.isbackeuler)
    return sedcoeffdatamodule::computesedcoeffdatadeporatetot(sedengine.sedcoeffdata, load.engine.cellstate);

  Array2<double>& settling = sedengine.settlingstate;
  // Allocated on first use and then kept. Only active cells are filled, so the other entries don't
  // belong to this step.
  if (!settling.allocated()) settling.allocate(sedengine.numcells, sedengine.numgrains);
  foreachactivecell(sedengine.sedcoeffdata, [&](int j) {
    for (int g = 1; g <= sedengine.numgrains; ++g) settling(j, g) = stateofstep(load, j, g);
  });
  sedcoeffdatamodule::computesedcoeffdatadeporatetot(sedengine.sedcoeffdata, settling);
}

void computesedengineconv(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol)
{
  // Each load is judged by itself first; the joint verdict below is the last call before the loop
  // tests the status again.
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    transportconvergence::computetranconv(sedconv.tranconv(kind), sedcontrol.trancontrol(kind),
                                          tranengineof(sedengine, kind).cellstate,
                                          sedengine.sedcoeffdata.sedhydro.cellvolstate);
  });
  sedconvmodule::computesedconv(sedconv, sedcontrol, sedengine.sedbathy.numhardcells);
}

void postprocesssedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [](const transport& load) {
    transportcoeffdata::postprocesstran(load.coeffdata, load.control, load.setup, load.engine.cellstate);
    transportengine::forgetresults(load.engine);
  });
  if (sedcontrol.calctrantot)
    settleondrycells(sedengine, sedcontrol, transportof(sedengine, sedcontrol, sedsetup, loadkind::total));
  // Follows the settling, so that drying cells with a new deposit are among the moved ones.
  if (sedcontrol.calcsubcellmorphchgfrac)
    sedbathymodule::computesedbathysubcellfracmorphchange(sedengine.sedbathy, findmovedcells(sedengine));
}

} // namespace surface::sedenginemodule
