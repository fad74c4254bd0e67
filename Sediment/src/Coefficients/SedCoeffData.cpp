/*
 * Builds, clears and links the record of coefficients that a sediment step works on.
 * Initialisation stores pointers to other owners' data, allocates and defaults the arrays, and
 * then sets up the flow data, the load data and the transport coefficients of the total load.
 * Linking to the solver engine follows, because the transport reads water volumes and flows
 * through those links. The transport coefficients of the bed and suspended loads are made on
 * demand, and linktrancoeffdataflow points each prepared load at the current flow.
 */
#include "Sediment/src/Coefficients/SedCoeffData.h"

#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Engine/SolverEngine.h"
#include "Solver/src/Engine/SolverEngineResults.h"

#include <numeric>

namespace surface::sedcoeffdatamodule {

namespace {

using record = sedcoeffdataarrays;

constexpr double initialadaptcoeff = 0.01;
constexpr double initialroughnessheight = 0.0001; // ft

// The eddy viscosity of a flow that has none.
constexpr double faceeddyvisdummy = 0;

// Gives several arrays of one type the same sizes; the member pointers let a list name fields of
// the record.
template <class Array>
void allocate(record& arrays, std::initializer_list<Array record::*> fields, auto... sizes)
{
  for (const auto field : fields) (arrays.*field).allocate(sizes...);
}

// With b at -1, cohesivevalue returns a alone, so a fresh pair yields its initial value at any dry
// density: -1, or 1 for erosexp.
void defaultcohesivepair(record& arrays, const cohesivepair& pair)
{
  (arrays.*pair.a).fill(pair.initial);
  (arrays.*pair.b).fill(-1);
}

// cellsource serves as the sign, since the bed and suspended loads hold cellbeta from the start
// and that proves nothing.
bool isprepared(const trancoeffdatatype& trancoeffdata) { return trancoeffdata.cellsource.allocated(); }

// Where the flow's tables are split, its state holds a cell's water as the difference of two volumes.
View1<const double> watervolumes(sedcoeffdatatype& sedcoeffdata)
{
  const bathstatetype& state = *sedcoeffdata.cellbathstate;
  if (!sedcoeffdata.geom2d->bathygeom.hasbathcellsnp) return state.cellvolstate;
  // The difference is a copy for the state at this moment, so it has to be formed again when the
  // volumes change. Volumes of 500 and 120 yield 380.
  sedcoeffdata.cellvolnet.resize(sedcoeffdata.numcellsint);
  foreachitem(sedcoeffdata.numcellsint,
              [&](int j) { sedcoeffdata.cellvolnet(j) = state.cellvolstate(j) - state.cellvolnstate(j); });
  return sedcoeffdata.cellvolnet;
}

} // namespace

void initsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedparalleltype& sedparallel, geom2dtype& geom2d,
                      const bathstatetype&, bathstatetype& facebathstate, const sedsizetype& sedsize,
                      const sedcontroltype& sedcontrol, sedbathytype& sedbathy, sedbedtype& sedbed,
                      const sedgrainstype& sedgrains, const std::int64_t& waterstateid)
{
  // Only addresses are stored, so these records must outlive sedcoeffdata and stay where they are.
  sedcoeffdata.sedparallel = &sedparallel;
  sedcoeffdata.geom2d = &geom2d;
  sedcoeffdata.sedbathy = &sedbathy;
  sedcoeffdata.sedbed = &sedbed;
  sedcoeffdata.sedgrains = &sedgrains;
  sedcoeffdata.sedsize = &sedsize;
  // This clears the hydraulic, load and transport records too, so it must come before they are
  // initialised below; the pointers set above survive it.
  allocatesedcoeffdata(sedcoeffdata, sedsize);
  sedcoeffdata.idx = sedsize.idx;
  sedcoeffdata.name = sedsize.name;
  defaultsedcoeffdata(sedcoeffdata, sedgrains);

  gridbathstate::updatefacestate(facebathstate, gridbathymetry::verlim, geom2d.bathygeom.cellz,
                                 facebathstate.faceareastate);
  sedhydromodule::initsedhydro(sedcoeffdata.sedhydro, geom2d, sedsize.numwater, waterstateid,
                               sedsize.subregionstart, sedsize.cellmaxsedsubregions);
  for (const loadkind kind : loadkinds)
    seddataloadmodule::initseddataload(seddataof(sedcoeffdata, kind), sedsize.numcells, sedsize.numcellsint,
                                       sedsize.subregionstart, sedsize.numfaces,
                                       sedsize.facenumsedsubsegments, sedsize.numgrains, true);
  sedcoeffdata.seddatatot.celladaptcoeff.fill(initialadaptcoeff);
  transportcoeffdata::inittrancoeffdata(sedcoeffdata.trancoeffdatatot, sedcontrol.trancontroltot, geom2d,
                                        sedsize.numgrains);
  // The other two loads get only this array here, which leaves isprepared false for them until
  // preparetrancoeffdata makes the rest.
  for (const loadkind kind : {loadkind::bed, loadkind::suspended})
    trancoeffdataof(sedcoeffdata, kind).cellbeta.allocate(sedsize.numcellsint, sedsize.numgrains, 1);
}

void allocatesedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedsizetype& sedsize)
{
  deallocatesedcoeffdata(sedcoeffdata);
  sedcoeffdata.numwater = sedsize.numwater;
  sedcoeffdata.numcells = sedsize.numcells;
  const int cells = sedcoeffdata.numcellsint = sedsize.numcellsint;
  const int faces = sedcoeffdata.numfaces = sedsize.numfaces;
  const int grains = sedcoeffdata.numgrains = sedsize.numgrains;
  // A view into sedsize, not a copy of the numbering.
  sedcoeffdata.subregionstart = sedsize.subregionstart;
  // Sub-regions are numbered through over the internal cells: with 2, 1 and 3 in three cells, the
  // arrays below hold 6.
  const int subregions = countsubregions(sedsize.subregionstart, cells);

  allocate(sedcoeffdata, {&record::indexcellactive, &record::indexcellinactive}, cells);
  allocate(sedcoeffdata, {&record::indexfaceactive, &record::indexfaceinactive}, faces);
  allocate(sedcoeffdata,
           {&record::rillspacing, &record::rillwidth, &record::kss, &record::keff, &record::komega,
            &record::faccrslope, &record::taucr50wet, &record::thetacr50wet, &record::dstar50wet,
            &record::fallvel50wet},
           cells);
  allocate(sedcoeffdata,
           {&record::roughnessheightwet, &record::roughnessheightgrainwet,
            &record::roughnessheighttransportwet, &record::roughnessheightripplewet,
            &record::roughnessheightdunewet, &record::cellfactorripplewet, &record::rippleheightwet,
            &record::ripplelengthwet, &record::cellfactordunewet, &record::duneheightwet,
            &record::dunelengthwet},
           cells);
  for (const cohesivepair& pair : cohesivepairs::all) allocate(sedcoeffdata, {pair.a, pair.b}, cells);
  for (const percentile& row : percentiles) {
    (sedcoeffdata.*row.wet).allocate(cells);
    (sedcoeffdata.*row.ofsubregions).allocate(subregions);
  }
  allocate(sedcoeffdata, {&record::dstar, &record::fallvelgrain, &record::thetacr, &record::taucr}, grains,
           sedsize.numwater);
  allocate(sedcoeffdata, {&record::fallvel, &record::cellfracgrainwet, &record::cellbedloadvel}, grains,
           cells);
  allocate(sedcoeffdata, {&record::celladaptcoeffsus, &record::celladaptlengthbed}, cells, grains);
  allocate(sedcoeffdata, {&record::facebedslopeflux, &record::facebedslopecoeff}, grains, faces);
  // Sized by numcells rather than numcellsint, since boundary cells carry fractions of the
  // suspended load too.
  sedcoeffdata.cellfracsus.allocate(sedsize.numcells, grains);
  sedcoeffdata.facefracsus.allocate(faces, grains);
  sedcoeffdata.wsfall50.allocate(subregions);
  sedcoeffdata.rippleheightfull.allocate(cells);
  allocate(sedcoeffdata, {&record::hidexpexposure, &record::hidexphiding}, grains, grains);
  sedcoeffdata.bedloadlayer.allocate(grains);
  sedcoeffdata.enrichmentshares.allocate(grains, sedsize.numwater);
  // cells(j) turns the first four round, so callers there index them by (sub-region, grain), while
  // bedslopeterm keeps this order.
  allocate(sedcoeffdata,
           {&record::fachidexp, &record::critshearcor, &record::critshieldscor, &record::critcurvelcor,
            &record::bedslopeterm},
           grains, subregions);
}

// The largest number stands for a value that the bed has not given yet.
void defaultsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Until computesedcoeffdataactive sorts them, each internal cell counts as active, listed as 1
  // to numcellsint, and no face is in either list.
  sedcoeffdata.numcellsactive = sedcoeffdata.numcellsint;
  sedcoeffdata.numcellsinactive = sedcoeffdata.numfacesactive = sedcoeffdata.numfacesinactive = 0;
  std::iota(sedcoeffdata.indexcellactive.begin(), sedcoeffdata.indexcellactive.end(), 1);

  for (const auto factor : {&record::rillspacing, &record::rillwidth, &record::keff, &record::faccrslope})
    (sedcoeffdata.*factor).fill(1);
  sedcoeffdata.fachidexp.fill(1);
  sedcoeffdata.celladaptcoeffsus.fill(1);
  sedcoeffdata.roughnessheightwet.fill(initialroughnessheight);
  for (const cohesivepair& pair : cohesivepairs::all) defaultcohesivepair(sedcoeffdata, pair);

  for (const percentile& row : percentiles) {
    (sedcoeffdata.*row.ofsubregions).fill(largestnumber);
    (sedcoeffdata.*row.wet).fill(largestnumber);
    sedcoeffdata.*row.uptodate = sedcoeffdata.*row.uptodatewet = false;
  }
  sedcoeffdata.wsfall50.fill(largestnumber);
  // With a single class the share is known to be 1; with two or more the placeholder stands until
  // the bed's gradation is read.
  sedcoeffdata.cellfracgrainwet.fill(sedgrains.numgrains < 2 ? 1 : largestnumber);
  sedcoeffdata.uptodatefracgrainwet = sedcoeffdata.uptodateripplegeom = sedcoeffdata.uptodatedunegeom = false;
}

void deallocatesedcoeffdata(sedcoeffdatatype& sedcoeffdata)
{
  sedhydromodule::deallocatesedhydro(sedcoeffdata.sedhydro);
  // The cast limits the reset to the arrays of the base; sizes, flags and pointers sit in the
  // derived record and are untouched.
  static_cast<record&>(sedcoeffdata) = {};
  // These counts bound the index lists just released; at 0, activecells() and inactivecells() ask
  // for no entries.
  sedcoeffdata.numcellsactive = sedcoeffdata.numcellsinactive = 0;
  for (const loadkind kind : loadkinds) {
    seddataloadmodule::deallocateseddataload(seddataof(sedcoeffdata, kind));
    transportcoeffdata::deallocatetrancoeffdata(trancoeffdataof(sedcoeffdata, kind));
  }
}

void preparecohesivepair(sedcoeffdatatype& sedcoeffdata, const cohesivepair& pair)
{
  // The two arrays of a pair are made together, so a stands for both. Values already there are
  // kept.
  if ((sedcoeffdata.*pair.a).allocated()) return;
  allocate(sedcoeffdata, {pair.a, pair.b}, sedcoeffdata.numcellsint);
  defaultcohesivepair(sedcoeffdata, pair);
}

void fitbedslopearrays(sedcoeffdatatype& sedcoeffdata, bool calcbedslopeterm)
{
  // Nothing to do where the arrays already match the switch. Right after the allocation they
  // exist, so a first call with true returns here and one with false releases them.
  if (sedcoeffdata.facebedslopeflux.allocated() == calcbedslopeterm) return;
  for (Array2<double>* values : {&sedcoeffdata.facebedslopeflux, &sedcoeffdata.facebedslopecoeff})
    if (calcbedslopeterm)
      values->allocate(sedcoeffdata.numgrains, sedcoeffdata.numfaces);
    else
      values->release();
  // New arrays are zero, and weigh nothing until the term writes to them.
  Array2<double>& term = sedcoeffdata.bedslopeterm;
  // Same size as before: the call is there to wipe the term's last values, whichever way the
  // switch went.
  term.allocate(term.rows(), term.columns());
}

void linksedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, geom2dtype& geom2d,
                      bathstatetype& facebathstate, solverenginetype& engine)
{
  sedcoeffdata.cellbathstate = &engine.cellbathstate;
  sedcoeffdata.facebathstate = &facebathstate;
  const View1<const double> faceeddyvis = solverengine::getsolverfaceeddyvis(engine);
  // An engine without eddy viscosity gives an empty view; the substitute is a single zero with
  // static lifetime, so the link stays valid after this call.
  sedhydromodule::linksedhydrofaceeddyvis(sedcoeffdata.sedhydro,
                                          faceeddyvis.empty() ? View1(&faceeddyvisdummy, 1) : faceeddyvis);
  sedhydromodule::linksedhydro(
      sedcoeffdata.sedhydro, geom2d, engine.cellbathstate.cellvolstate, engine.cellinivol, engine.cellh,
      engine.celldepth, engine.cellhydrad, engine.cellareawet, engine.cellvel, engine.cellu, engine.cellv,
      facebathstate.facehstate, facebathstate.faceareastate, facebathstate.facehydradstate, engine.facedepth,
      engine.facevel, engine.facevelmag, engine.faceflow, facebathstate.facemanningstate,
      engine.cellwater.temperature, engine.cellwater.density, engine.cellwater.viscosity);
  // Last, because it reads cellbathstate and the sedhydro links set above.
  linktrancoeffdataflow(sedcoeffdata, sedcontrol);
}

void linksedcoeffdatapreciprate(sedcoeffdatatype& sedcoeffdata, View1<const double> precipvel)
{
  // Keeps a view, so the rain array must stay in place as long as steps read it.
  sedcoeffdata.precipvel = precipvel;
}

void linksedcoeffdataexcessratedry(sedcoeffdatatype& sedcoeffdata, View1<const double> excessveldry)
{
  sedcoeffdata.excessvel = excessveldry;
}

void preparetrancoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, loadkind kind)
{
  trancoeffdatatype& trancoeffdata = trancoeffdataof(sedcoeffdata, kind);
  if (isprepared(trancoeffdata)) return;
  transportcoeffdata::inittrancoeffdata(trancoeffdata, sedcontrol.trancontrol(kind), *sedcoeffdata.geom2d,
                                        sedcoeffdata.numgrains);
  // Links the new load along with those prepared before. It reads cellbathstate, so
  // linksedcoeffdata must have run.
  linktrancoeffdataflow(sedcoeffdata, sedcontrol);
}

void prepareneededtrancoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // A weighted total diffusion draws on the single loads, so that setting alone prepares all of
  // them, even those that are not solved.
  for (const loadkind kind : loadkinds)
    if (issolvedload(sedcontrol, kind) || corfacof(sedcontrol, kind).methodid != corfac::none ||
        advcoeffof(sedcontrol, kind).methodid != advcoeff::none ||
        diffcoeffof(sedcontrol, kind).methodid != diffcoeff::none ||
        sedcontrol.diffcoefftotmethodid == diffcoeff::weighted)
      preparetrancoeffdata(sedcoeffdata, sedcontrol, kind);
}

void linktrancoeffdataflow(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // Taken once for all loads, since with split tables each call computes the volumes anew.
  const View1<const double> cellvol = watervolumes(sedcoeffdata);
  for (const loadkind kind : loadkinds) {
    trancoeffdatatype& trancoeffdata = trancoeffdataof(sedcoeffdata, kind);
    if (!isprepared(trancoeffdata)) continue;
    // With a multiplier of 1 the transport gets the flow of a single step. Otherwise it starts
    // from cellvoliniper and takes averaged flows and areas; the final volumes are the same in
    // both cases.
    if (sedcontrol.periodmultiplier == 1)
      transportcoeffdata::linktrancoeffdata(trancoeffdata, *sedcoeffdata.geom2d, sedhydro.cellinivol, cellvol,
                                            sedhydro.faceflow, sedhydro.facearea);
    else
      transportcoeffdata::linktrancoeffdata(trancoeffdata, *sedcoeffdata.geom2d, sedhydro.cellvoliniper,
                                            cellvol, sedhydro.faceflowperavg, sedhydro.faceareaperavg);
  }
}

} // namespace surface::sedcoeffdatamodule
