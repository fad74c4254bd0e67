/*
 * Builds the first layers of a bed with several grain classes. In each sub-region the active layer
 * is cut or filled to its target, a thin second layer takes in the third, and thick layers between
 * the first and the last are divided. All steps change the sub-region's own arrays through a
 * layerstack, so their order matters, and the class masses come last, from the final layers.
 */
#include "Sediment/src/Bed/SedBedLayering.h"

#include "Sediment/src/Bed/SedBedStack.h"
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;

namespace {

constexpr double closeenough = 0.001; // ft, between the active layer and its target

// Layer l gains a height of the material below it. Fractions and densities both mix by thickness.
void takein(const layerstack& stack, int l, double height)
{
  // Read before the mixing, which changes the thickness used as divisor below. 1 ft at density 2
  // that takes in 1 ft at density 4 ends at 3.
  const double before = stack.thickness(l);
  if (stack.mix(l, stack.fractions.column(l + 1), height))
    stack.density(l) = (before * stack.density(l) + height * stack.density(l + 1)) / stack.thickness(l);
}

void mergewithnext(const layerstack& stack, int l)
{
  takein(stack, l, stack.thickness(l + 1));
  stack.moveup(l + 1);
}

void shapeactivelayer(const layerstack& stack, double target)
{
  // Negative when the layer is too thick: 0.8 ft with a target of 0.5 gives -0.3, and the 0.3 cut
  // off becomes the new layer 2.
  const double lack = target - stack.thickness(1);
  if (std::abs(lack) < closeenough) return;
  if (lack < 0) {
    stack.movedown(1, stack.size());
    stack.thickness(2) = -lack;
  } else if (stack.thickness(1) + stack.thickness(2) > target) {
    takein(stack, 1, lack);
    stack.thickness(2) -= lack;
  } else {
    // Layer 2 cannot fill the gap, so it is taken in whole. The return keeps the target from
    // overwriting the smaller thickness that is really there.
    return mergewithnext(stack, 1);
  }
  stack.thickness(1) = target;
}

// Neither the first nor the last one is divided.
void dividethicklayers(const layerstack& stack, double thickest)
{
  for (int l = 2, parts; l < stack.size(); l += parts) {
    // 7 ft at a thickest of 2 ft gives 4 parts. The upper limit is the number of places from l to
    // the bottom, so pieces may stay thicker than wanted. The lower limit of 1 keeps the loop
    // moving past empty layers.
    parts = int(clamped(std::ceil(stack.thickness(l) / thickest), 1, stack.size() - l + 1));
    stack.divide(l, parts);
  }
}

double activetarget(const sedbedsubregiontype& sub, const sedcontroltype& sedcontrol,
                    const sedgrainstype& sedgrains)
{
  // The d90 is that of the top layer as given, before any mixing. The default answers the present
  // thickness, so nothing is reshaped.
  switch (sedcontrol.activelayerthicknessmethodid) {
  case activelayer::constant: return sedcontrol.db1const;
  case activelayer::d90:
  case activelayer::d90bedform: { // the bed starts flat
    const double d90 =
        sed_perdiam(sedgrains.diam, sedgrains.diamlim, sedgrains.logdiamlim, sub.fracgrain.column(1), 90);
    return sed_active_layer_thickness_per_diam(sedcontrol.f1d90, d90, sedcontrol.db1min, sedcontrol.dbmax, 0);
  }
  default: return sub.layerthickness(1);
  }
}

} // namespace

void initsedbedlayering(sedbedtype& sedbed, const sedbathytype& sedbathy, const sedcontroltype& sedcontrol,
                        const sedgrainstype& sedgrains)
{
  if (sedgrains.numgrains == 1) return;
  for (int j = 1; j <= sedbed.numcellsint; ++j)
    initsedbedlayeringcell(sedbed.cells(j), sedbathy.cells(j), sedcontrol, sedgrains);
}

void initsedbedlayeringcell(const sedbedcelltype& sedbedcell, const sedbathycelltype& sedbathycell,
                            const sedcontroltype& sedcontrol, const sedgrainstype& sedgrains)
{
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) {
    const sedbedsubregiontype sub = sedbedcell.subregions(i);
    if (sedbathycell.subcellzb(i) == sedbathycell.subcellhardzb(i)) {
      sub.layerthickness.fill(0);
      sub.fracgrain.fill(1.0 / sedgrains.numgrains);
      sub.layerdrydensity.fill(sedgrains.rhodry(1));
    } else {
      initsedbedlayeringsubregion(sub.fracgrain, sub.fracmass, sub.layerdrydensity, sub.layerthickness,
                                  activetarget(sub, sedcontrol, sedgrains), sedcontrol.dbini,
                                  sedcontrol.dbmin);
    }
  }
}

void initsedbedlayeringsubregion(View2<double> fkl, View2<double> mkl, View1<double> rdl, View1<double> dbl,
                                 double db1ini, double dbini, double dbmin)
{
  const layerstack stack{dbl, fkl, rdl};
  if (stack.size() >= 2) shapeactivelayer(stack, db1ini);
  if (stack.size() >= 3 && dbl(2) < dbmin) mergewithnext(stack, 2);
  // A thickest of 0 or less cannot serve as divisor.
  if (const double thickest = std::max(dbini, dbmin); thickest > 0) dividethicklayers(stack, thickest);
  for (int l = 1; l <= stack.size(); ++l) layerstack{dbl, fkl, rdl, mkl}.derivemasses(l);
}

} // namespace surface::sedbedmodule
