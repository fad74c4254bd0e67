/*
 * Sets the thickness of layer 1 in the sub-regions of the active cells, by one of three methods,
 * and then fits it to the cover on a hard bottom. The methods differ in the function they hand to
 * setactivelayers, which loops and writes. The hard-bottom pass reads what the method has just
 * written, so it comes second.
 */
#include "Sediment/src/Bed/SedBedThickness.h"

#include "Common/src/Loops.h"
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;

namespace {

// The active layers get thickness(cell, sub-region, bed change).
template <class Thickness>
void setactivelayers(sedbedtype& sedbed, const sedbathytype& sedbathy, const Thickness& thickness)
{
  foreachlisted(sedbed.activecells(), [&](int j) {
    const sedbedcelltype cell = sedbed.cells(j);
    for (int i = 1; i <= cell.numsubregions; ++i) {
      const sedbedsubregiontype sub = cell.subregions(i);
      // The potential keeps what the method asked for, since the hard-bottom pass changes only
      // layerthickness(1).
      sub.layerthickness(1) = sub.activethicknesspotential =
          thickness(j, i, sedbathy.cells(j).subcelldeltazb(i));
    }
  });
}

} // namespace

void computesedbedactivelayerthickness(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                       const sedcontroltype& sedcontrol)
{
  // With an id that matches no case, layer 1 keeps the thickness it had before the hard bottom
  // acts on it.
  switch (sedcontrol.activelayerthicknessmethodid) {
  case activelayer::constant: computesedbedactivelayerthicknessconstant(sedbed, sedbathy, sedcontrol); break;
  case activelayer::d90: computesedbedactivelayerthicknessd90(sedbed, sedbathy, sedcontrol); break;
  case activelayer::d90bedform:
    computesedbedactivelayerthicknessd90bedform(sedbed, sedbathy, sedcontrol);
    break;
  }
  computesedbedactivelayerhardbottom(sedbed, sedbathy, sedcontrol);
}

void computesedbedactivelayerthicknessconstant(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                               const sedcontroltype& sedcontrol)
{
  // A db1const of 0.05 with a db1min of 0.1 gives 0.1, and a deposit of 0.3 then gives 0.3.
  const double thickness = std::max(sedcontrol.db1const, sedcontrol.db1min);
  setactivelayers(sedbed, sedbathy, [&](int, int, double deposit) { return atleast(deposit, thickness); });
}

void computesedbedactivelayerthicknessd90(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                          const sedcontroltype& sedcontrol)
{
  setactivelayers(sedbed, sedbathy, [&](int j, int i, double deposit) {
    return sed_active_layer_thickness_per_diam(sedcontrol.f1d90, sedbed.cells(j).d90(i), sedcontrol.db1min,
                                               sedcontrol.db1max, deposit);
  });
}

void computesedbedactivelayerthicknessd90bedform(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                                 const sedcontroltype& sedcontrol)
{
  setactivelayers(sedbed, sedbathy, [&](int j, int i, double deposit) {
    // Bedform heights are per cell, so its sub-regions share the larger one, while d90 is their
    // own.
    const double height = std::max(sedbed.rippleheightwet(j), sedbed.duneheightwet(j));
    const double thickness = sed_active_layer_thickness_bedform(
        height, sedbed.cells(j).d90(i), sedcontrol.f1d90, sedcontrol.db1min, sedcontrol.db1max);
    // The deposit comes in after the formula's limits, so it can lift the layer above db1max.
    return atleast(deposit, std::max(thickness, sedcontrol.db1min));
  });
}

void computesedbedactivelayerhardbottom(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                        const sedcontroltype& sedcontrol)
{
  if (sedbathy.numhardcells == 0) return;
  foreachlisted(sedbed.activecells(), [&](int j) {
    computesedbedactivelayerhardbottomcell(sedbed.cells(j), sedbathy.cells(j), sedcontrol);
  });
}

void computesedbedactivelayerhardbottomcell(const sedbedcelltype& sedbedcell,
                                            const sedbathycelltype& sedbathycell,
                                            const sedcontroltype& sedcontrol)
{
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) {
    const double zbhard = sedbathycell.subcellhardzb(i);
    if (!ishardbottom(zbhard)) continue;
    // A bed at 10 that rises by 0.5 over a hard bottom at 10.2 has a cover of 0.3; one that would
    // end below the hard bottom has 0.
    const double cover = atleast(sedbathycell.subcellzb(i) + sedbathycell.subcelldeltazb(i) - zbhard, 0.0);
    const View1<double> thickness = sedbedcell.subregions(i).layerthickness;
    // A layer 2 of exactly dbmin still counts. With a cover of 2, a layer of 0.5 stays 0.5 above a
    // stratum and grows to 2 without one.
    const bool hasstratum = thickness.size() > 1 && !(thickness(2) < sedcontrol.dbmin);
    thickness(1) = hasstratum ? std::min(thickness(1), cover) : cover;
  }
}

} // namespace surface::sedbedmodule
