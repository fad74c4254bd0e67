/*
 * Carries a step's bed change from the sediment's terrain into the flow's elevation tables and
 * then into the volumes computed from them. The order is fixed: the terrain moves and slides, the
 * flow's tables are refreshed, and the cells' areas and volumes follow. With the depth correction
 * on, the old volumes are recorded just before that last step, so that concentrations can be
 * rescaled to keep each cell's load. The list of moved cells is kept in the engine and rebuilt on
 * each call.
 */
#include "Sediment/src/Engine/SedEngineMovingBed.h"

#include "Sediment/src/Terrain/SedBathyChange.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Terrain/GridBathState.h"

namespace surface::sedenginemodule {

namespace {

// The flow's areas and volumes follow its new tables.
void updateflowcells(sedenginetype& sedengine)
{
  const sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  gridbathstate::updatecellstate(*sedcoeffdata.cellbathstate, sedcoeffdata.sedhydro.cellh);
  gridbathstate::updatecellnstate(*sedcoeffdata.cellbathstate, sedcoeffdata.sedhydro.cellh);
  *sedengine.sedbathy.uptodatecellbath = true;
}

} // namespace

void movebed(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
             sedconvtype& sedconv)
{
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  computesedenginebathy(sedengine, sedcontrol, sedsetup, sedconv);
  sedbathymodule::udatehydrobathy(*sedcoeffdata.cellbathstate->bathy, sedengine.sedbathy,
                                  sedcoeffdata.cellbathstate->cellhstate, sedengine.flowlevels,
                                  findmovedcells(sedengine), sedcoeffdata.activefaces());
  // Both branches bring the flow's cells up to date; the correction does it itself, between its
  // two readings of the volume.
  if (sedcontrol.depthchangeconccorr)
    computesedengineconcdepthcorr(sedengine, sedcoeffdata, sedcontrol);
  else
    updateflowcells(sedengine);
}

// The result looks into indexcellmoved, so the next call overwrites it. Active cells come first,
// whether or not their bed changed, then the inactive ones with a change in at least one sub-cell.
View1<const int> findmovedcells(sedenginetype& sedengine)
{
  const sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  Array1<int>& moved = sedengine.indexcellmoved;
  moved.resize(sedengine.numcellsint);
  std::ranges::copy(sedcoeffdata.activecells(), moved.begin());
  int count = sedcoeffdata.numcellsactive;
  for (const int j : sedcoeffdata.inactivecells())
    if (std::ranges::any_of(sedengine.sedbathy.cells(j).subcelldeltazb, [](double dz) { return dz != 0; }))
      moved(++count) = j;
  return moved.view().part(1, count);
}

void computesedenginebathy(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                           sedconvtype& sedconv)
{
  sedbathytype& sedbathy = sedengine.sedbathy;
  sedbathymodule::udpatesedbathysubcellbedelevation(sedbathy, sedsetup, findmovedcells(sedengine));
  if (bankscanslide(sedcontrol))
    sedbathymodule::computesedbathyavalanche(sedbathy, sedconv, sedbathy.geom2d->gridgeom,
                                             sedcontrol.maxiteraval, sedcontrol.sloperepose,
                                             sedcontrol.relaxaval);
  sedbathymodule::updatesedbathyfacesinterp(sedbathy, sedengine.sedcoeffdata.activefaces());
}

void computesedengineconcdepthcorr(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata,
                                   const sedcontroltype& sedcontrol)
{
  constexpr double leastvolume = 1e-10; // ft3: a cell with less has silted up, and loses its load
  const bathstatetype& state = *sedcoeffdata.cellbathstate;
  Array1<double>& before = sedcoeffdata.sedhydro.cellvolcor;
  // These volumes still rest on the old tables, so they must be read before the update below.
  foreachactivecell(sedcoeffdata, [&](int j) { before(j) = gridbathstate::cellvolume(state, j); });
  updateflowcells(sedengine);
  if (!sedcontrol.calctrantot) return;

  tranenginetype& total = sedengine.tranenginetot;
  foreachactivecell(sedcoeffdata, [&](int j) {
    const double after = gridbathstate::cellvolume(state, j);
    // A cell that shrinks from 100 to 80 ft3 gets a ratio of 1.25, so a concentration of 2 becomes
    // 2.5 and the product stays 200.
    const double ratio = after < leastvolume ? 0 : before(j) / after;
    for (int g = 1; g <= total.numstates; ++g) total.cellstate(j, g) *= ratio;
  });
  transportengine::forgetresults(total);
}

} // namespace surface::sedenginemodule
