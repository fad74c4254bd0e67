/*
 * Turns the erosion and deposition of the total load into a change of the bed in each sub-region,
 * sorts the active layer, and later brings the layers beneath up to date. In an outer iteration
 * the densities of the deposits come first. The change and the sorting follow, either one after
 * the other with a cut at the hard bottom between them, or through one semi-coupled path.
 * Gradation and then consolidation work from the change that the iterations leave. The sub-cell
 * arrays of sedbathy carry that change from stage to stage, so the order of the calls matters.
 */
#include "Sediment/src/Engine/SedEngineBedChange.h"

#include "Common/src/WholeArrays.h"
#include "Sediment/src/Bed/SedBedGradation.h"
#include "Sediment/src/Bed/SedBedPacking.h"
#include "Sediment/src/Bed/SedBedSorting.h"
#include "Sediment/src/Bed/SedBedThickness.h"
#include "Sediment/src/Engine/SedEngineBedSlope.h"
#include "Sediment/src/Engine/SedEngineDeposits.h"
#include "Sediment/src/Engine/SedEngineSemiCoupled.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyChange.h"

namespace surface::sedenginemodule {

namespace {

// The dry-density method under which the active layer sorts; none if it doesn't.
int sortingdensity(const sedcontroltype& sedcontrol, std::string_view caller)
{
  // Without sorting the answer is none, whatever the dry-density method, and both callers then
  // pass over their sorting routines. With an active layer it is the dry-density method itself.
  // The error call must not return, since no value follows it.
  if (sedcontrol.bedsortingmethodid == bedsorting::none) return drydensitybulk::none;
  if (sedcontrol.bedsortingmethodid == bedsorting::activelayer) return sedcontrol.drydensitymethodid;
  sedmessengermodule::errorsedmsgint1(std::string(caller) + ": Invalid bed sorting method: ",
                                      std::int8_t(sedcontrol.bedsortingmethodid));
}

void updatedeposits(sedenginetype& sedengine, const sedcontroltype& sedcontrol)
{
  // Three results in the order in which they are needed: class fractions of the deposit, its
  // porosity, and the dry density of the exchange. The fractions are refreshed for the porosity,
  // or where several classes meet a depoexchparam above 0. For example, a single class with
  // variable density but no update of the gradation skips the first two and still refreshes the
  // third.
  const bool isvariable = sedcontrol.drydensitymethodid == drydensitybulk::variable;
  const bool packs = isvariable && sedcontrol.updatebedgradation;
  if (packs || (sedengine.numgrains > 1 && sedcontrol.depoexchparam > 0))
    computesedenginefracdepotot(sedengine, sedengine.sedbed, sedengine.sedcoeffdata, *sedengine.sedgrains);
  if (packs) computesedengineporositydepo(sedengine, sedengine.sedcoeffdata, sedengine.sedbed, sedcontrol);
  if (isvariable) computesedenginedrydensityexch(sedengine, sedengine.sedcoeffdata);
}

template <auto gradecell>
void gradeactivecells(sedenginetype& sedengine, const sedbathytype& sedbathy,
                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  foreachactivecell(sedengine.sedcoeffdata, [&](int j) {
    gradecell(sedengine.sedbed.cells(j), sedsetup.cells(j), sedcontrol.dbmin, sedcontrol.dbmax,
              sedbathy.cells(j));
  });
  // Raised once for the whole sweep and after its last cell, so a user that remembers the id can
  // tell that the layers have changed since.
  ++sedengine.sedbed.bedgradstateid;
}

} // namespace

void computesedenginebedchangesort(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                   const sedsetuptype& sedsetup, sedconvtype& sedconv)
{
  // Has to come before either path, because the bed change takes the drydensityexch of each
  // sub-region as it finds it.
  updatedeposits(sedengine, sedcontrol);
  if (!sedcontrol.calctrantot) {
    // Neither path runs without a total load, so the change of an earlier call would stay in
    // sedbathy and be read by the gradation and the consolidation. Both lists are cleared to cover
    // active and inactive cells alike.
    clearbedchange(sedengine.sedbathy, sedengine.sedcoeffdata.activecells());
    clearbedchange(sedengine.sedbathy, sedengine.sedcoeffdata.inactivecells());
  } else if (sedcontrolmodule::isbedchangesortsemicoupled) {
    computesedenginebedchangesorttotsemicoupled(sedengine, sedsetup, sedcontrol, sedconv);
  } else {
    computesedenginebedchangesorttot(sedengine, sedcontrol, sedsetup, sedconv);
  }
}

void computesedenginebedchangesorttot(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                      const sedsetuptype& sedsetup, sedconvtype& sedconv)
{
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  sedbedtype& sedbed = sedengine.sedbed;
  sedbathytype& sedbathy = sedengine.sedbathy;
  // Must be ready before the next call, which reads the bedslopeterm of every active cell as one
  // more part of the change.
  if (sedcontrol.calcbedslopeterm) computesedenginebedslopeterm(sedengine, sedcoeffdata, sedcontrol);
  computesedenginebedchangetot(sedcoeffdata, sedcoeffdata.seddatatot, sedbathy, sedbed, sedsetup, sedcontrol);
  if (!sedcontrol.updatebedgradation) return;

  // The thickness is settled from the bed change just stored in sedbathy, cuts at the hard bottom
  // included, and before the fractions, which belong to the layer as it now stands. If sorting is
  // off, the thickness is still updated but no fractions are.
  sedbedmodule::computesedbedactivelayerthickness(sedbed, sedbathy, sedcontrol);
  const int density = sortingdensity(sedcontrol, "COMPUTESedEngineBedChangeSortTot");
  if (density == drydensitybulk::constant)
    sedbedmodule::computesedbedactivelayerfractionsconstdens(sedbed, sedsetup, sedbathy, sedconv);
  if (density == drydensitybulk::variable)
    sedbedmodule::computesedbedactivelayerfractionsvardens(sedbed, sedsetup, sedbathy, sedconv,
                                                           *sedengine.sedgrains);
  // The fractions of the active layer may have changed, so values derived from them earlier must
  // be worked out again before their next use.
  sedcoeffdata.uptodatefracgrainwet = false;
}

void computesedenginebedchangesorttotsemicoupled(sedenginetype& sedengine, const sedsetuptype& sedsetup,
                                                 const sedcontroltype& sedcontrol, sedconvtype& sedconv)
{
  using namespace sedenginebedchangesortmodule;
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  // The paths share these five leading arguments and differ only in what follows, so one call form
  // serves them all. A new path has to keep this order.
  const auto run = [&](const auto& path, auto&... rest) {
    path(sedcoeffdata, sedcoeffdata.seddatatot, sedengine.sedbathy, sedengine.sedbed, sedsetup, rest...);
  };
  if (sedcontrol.calcbedslopeterm) computesedenginebedslopeterm(sedengine, sedcoeffdata, sedcontrol);
  const int density = sortingdensity(sedcontrol, "COMPUTESedEngineBedChangeTotSemiCoupled");
  const bool sorts = sedcontrol.updatebedgradation;
  // The density method picks the formulas and updatebedgradation decides whether they also sort.
  // If sorting is off, density is none even where the dry density is variable, and the last branch
  // falls back on the plain change that the sequential path uses, with its cut at the hard bottom.
  if (density == drydensitybulk::constant && sorts)
    run(computesedenginebedchangesorttotconstdens, sedconv, sedcontrol);
  else if (density == drydensitybulk::constant)
    run(computesedenginebedchangetotconstdens, sedcontrol);
  else if (density == drydensitybulk::variable && sorts)
    run(computesedenginebedchangesorttotvardens, sedconv, sedcontrol, *sedengine.sedgrains);
  else if (density == drydensitybulk::variable)
    run(computesedenginebedchangetotvardens, sedcontrol);
  else
    run(computesedenginebedchangetot, sedcontrol);
  if (sorts) sedcoeffdata.uptodatefracgrainwet = false;
}

void computesedenginebedchangetot(const sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatatot,
                                  sedbathytype& sedbathy, const sedbedtype& sedbed,
                                  const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol)
{
  const double dtmorph = sedcontrol.dtmorph;
  foreachactivecell(sedcoeffdata, [&](int j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    const seddataloadcelltype load = seddatatot.cells(j);
    const View2<const double> bedslopeterm = sedcoeffdata.cells(j).bedslopeterm;
    for (int i = 1; i <= cell.numsubregions; ++i)
      sedbathymodule::computesedbathybedchangetot(
          cell.subcelldeltambk.column(i), cell.subcelldeltazbk.column(i), cell.subcelldeltazb(i),
          cell.subcelldeltazbwet(i), cell.subcelldeltazbdry(i), dtmorph,
          sedbed.cells(j).subregions(i).drydensityexch, cell.subcellfracwet(i), load.erosrate.column(i),
          load.erosratedry.column(i), load.deporate.column(i), bedslopeterm.column(i));
  });
  // The inactive cells are cleared before the check because the list of hard cells isn't limited
  // to active ones. In the other order the check could cut a change left over from an earlier
  // call, and damp the erosion of a cell that has none.
  clearbedchange(sedbathy, sedcoeffdata.inactivecells());
  checksedenginehardbottom(sedbathy, seddatatot, sedsetup);
}

void checksedenginehardbottom(sedbathytype& sedbathy, seddataloadtype& seddatatot,
                              const sedsetuptype& sedsetup)
{
  // Only the first numhardcells entries of the list count, and with none of them the loop does
  // nothing.
  foreachlisted(sedbathy.idhardcell.view().part(1, sedbathy.numhardcells), [&](int j) {
    checksedenginecellhardbottom(sedbathy.cells(j), seddatatot.cells(j), sedsetup.cells(j),
                                 sedbathy.numgrains);
  });
}

void checksedenginecellhardbottom(const sedbathycelltype& sedbathycell,
                                  const seddataloadcelltype& seddatatotcell,
                                  const sedsetupcelltype& sedsetupcell, int numgrains)
{
  constexpr double damping = 0.7;
  for (int i = 1; i <= sedbathycell.numsubregions; ++i) {
    // Damping is for sub-regions that were really cut. The others keep their erosion potentials,
    // even within the same cell.
    if (!cutathardbottom(sedbathycell, i, sedsetupcell.subcellzbini(i))) continue;
    const double fwet = sedbathycell.subcellfracwet(i);
    for (int g = 1; g <= numgrains; ++g) {
      // Both stored potentials shrink in place, so cuts in successive calls compound: 0.7, then
      // 0.49, as long as the potentials aren't computed anew in between. The combined value is
      // rebuilt from them by wetted share. With 1.0 wet, 0.5 dry and fwet 0.6 they become 0.7 and
      // 0.35, and erospot becomes 0.42 + 0.14 = 0.56.
      const double wet = seddatatotcell.erospotwet(g, i) *= damping;
      const double dry = seddatatotcell.erospotdry(g, i) *= damping;
      seddatatotcell.erospot(g, i) = fwet * wet + (1 - fwet) * dry;
    }
  }
}

bool cutathardbottom(const sedbathycelltype& sedbathycell, int i, double zb)
{
  // The change is copied before it is overwritten below, since the share of the parts has to come
  // from the uncut value.
  const double change = sedbathycell.subcelldeltazb(i), zbhard = sedbathycell.subcellhardzb(i);
  if (!(zb + change < zbhard)) return false;
  // With zb 10, rock at 9.5 and a change of -2, the bed would end at 8. The share is -0.5 / -2 =
  // 0.25, the change becomes -0.5, and every part keeps a quarter. A bed that starts below the
  // rock and erodes further gives a negative share, which the clamp turns into 0: its parts vanish
  // and the change lifts it to the rock. The test for 0 avoids a division by zero for such a bed
  // at rest.
  const double share = change == 0 ? 0 : clamped((zbhard - zb) / change, 0, 1);
  sedbathycell.subcelldeltazb(i) = zbhard - zb;
  sedbathycell.subcelldeltazbwet(i) *= share;
  sedbathycell.subcelldeltazbdry(i) *= share;
  for (double& part : sedbathycell.subcelldeltazbk.column(i)) part *= share;
  for (double& part : sedbathycell.subcelldeltambk.column(i)) part *= share;
  return true;
}

void clearbedchange(sedbathytype& sedbathy, View1<const int> cells)
{
  foreachlisted(cells, [&](int j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    clearfew(cell.subcelldeltazb);
    clearfew(cell.subcelldeltazbwet);
    clearfew(cell.subcelldeltazbdry);
    for (int i = 1; i <= cell.numsubregions; ++i) {
      clearfew(cell.subcelldeltazbk.column(i));
      clearfew(cell.subcelldeltambk.column(i));
    }
  });
}

void computesedenginebedlayergradation(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                       const sedsetuptype& sedsetup)
{
  // Any other sorting method leaves the layers as they are, without the error that sortingdensity
  // raises for an unknown one.
  if (sedcontrol.bedsortingmethodid != bedsorting::activelayer) return;
  if (sedcontrol.drydensitymethodid == drydensitybulk::constant)
    computesedenginebedlayergradationconstdens(sedengine, sedengine.sedbathy, sedcontrol, sedsetup);
  if (sedcontrol.drydensitymethodid == drydensitybulk::variable)
    computesedenginebedlayergradationvardens(sedengine, sedengine.sedbathy, sedcontrol, sedsetup);
}

void computesedenginebedlayergradationconstdens(sedenginetype& sedengine, const sedbathytype& sedbathy,
                                                const sedcontroltype& sedcontrol,
                                                const sedsetuptype& sedsetup)
{
  gradeactivecells<computesedenginebedlayergradationconstdenscell>(sedengine, sedbathy, sedcontrol, sedsetup);
}

void computesedenginebedlayergradationvardens(sedenginetype& sedengine, const sedbathytype& sedbathy,
                                              const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  gradeactivecells<computesedenginebedlayergradationvardenscell>(sedengine, sedbathy, sedcontrol, sedsetup);
}

void computesedenginebedlayergradationconstdenscell(const sedbedcelltype& sedbedcell,
                                                    const sedsetupcelltype& sedsetupcell, double dbmin,
                                                    double dbmax, const sedbathycelltype& sedbathycell)
{
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) {
    const sedbedsubregiontype bed = sedbedcell.subregions(i);
    // Works from layerthicknessini of the setup and from the final change, so it belongs after the
    // last iteration. The variable-density twin also hands over the dry density of the layers and
    // the mass fractions, which constant density can do without.
    sedbedmodule::computesedbedlayergradationconstdenssubregion(
        bed.layerthickness, sedsetupcell.subregions(i).layerthicknessini, dbmin, dbmax, bed.deltazstratum,
        bed.fracgrain, bed.fracgrainstar, sedbathycell.subcellzb(i), sedbathycell.subcelldeltazb(i),
        sedbathycell.subcellhardzb(i));
  }
}

void computesedenginebedlayergradationvardenscell(const sedbedcelltype& sedbedcell,
                                                  const sedsetupcelltype& sedsetupcell, double dbmin,
                                                  double dbmax, const sedbathycelltype& sedbathycell)
{
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) {
    const sedbedsubregiontype bed = sedbedcell.subregions(i);
    sedbedmodule::computesedbedlayergradationvardenssubregion(
        bed.layerthickness, sedsetupcell.subregions(i).layerthicknessini, dbmin, dbmax, bed.deltazstratum,
        bed.layerdrydensity, bed.fracgrain, bed.fracmass, bed.fracmassstar, sedbathycell.subcellzb(i),
        sedbathycell.subcelldeltazb(i), sedbathycell.subcellhardzb(i));
  }
}

void computesedengineconsolidation(sedenginetype& sedengine, const sedcontroltype& sedcontrol)
{
  // With any other method the layers don't age and the bed change stays as the iterations left it.
  if (sedcontrol.consolmethodid == consol::table) computesedengineconsolidationtable(sedengine, sedcontrol);
}

void computesedengineconsolidationtable(sedenginetype& sedengine, const sedcontroltype& sedcontrol)
{
  // Runs over the internal cells and not the active list, so dry cells consolidate too.
  foreachitem(sedengine.sedbed.numcellsint,
              [&](int j) { computesedengineconsolidationtablecell(sedengine, sedcontrol, j); });
}

void computesedengineconsolidationtablecell(sedenginetype& sedengine, const sedcontroltype& sedcontrol, int j)
{
  const sedbathycelltype cell = sedengine.sedbathy.cells(j);
  for (int i = 1; i <= cell.numsubregions; ++i) {
    // The settlement is worked out from the change before it is added to it. This must follow the
    // gradation, which reads the same subcelldeltazb: settlement added earlier would pass there
    // for material eroded or deposited.
    const double settlement = sedbedmodule::computesedbedsubregionconsolidation(
        sedengine.sedbed.cells(j).subregions(i), *sedengine.sedgrains, sedcontrol, cell.subcellzb(i),
        cell.subcelldeltazb(i), cell.subcellhardzb(i));
    sedbathymodule::computesedbathycellconsolidationsubregion(cell, i, settlement);
  }
}

} // namespace surface::sedenginemodule
