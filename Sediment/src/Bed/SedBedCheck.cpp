// The check that makes a bed fit for its first step.
#include "Sediment/src/Bed/SedBedPacking.h"
#include "Sediment/src/Bed/SedBedStack.h"
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;
using namespace sedmessengermodule;

namespace {

constexpr double largestgiven = 1e6;  // of a density or a thickness
constexpr double traceofmass = 1e-20; // on bare rock, slug/ft3
// The active layer, the stratum and one layer beneath them, from which the sorting refills the
// stratum.
constexpr int fewestsortedlayers = 3;

// Zero, negative numbers and NaN count as missing too.
bool isgiven(double density) { return density > 0 && density <= largestgiven; }

// One missing class costs a layer the others too: with four classes, 0.5, 0.3 and 0.2 beside a gap
// all turn into 0.25. The mark is compared exactly, and the warning comes once for the whole bed.
void completefractions(sedbedtype& sedbed)
{
  bool ismissing = false;
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    for (int l = 1; l <= sub.numlayers; ++l) {
      const View1<double> fractions = sub.fracgrain.column(l);
      if (std::ranges::count(fractions, notgiven) == 0) continue;
      fractions.fill(1.0 / sedbed.numgrains);
      ismissing = true;
    }
  });
  if (ismissing) warningsedmsggen("CHECKSedBed: Grain fractions not specified, using equal fractions");
}

// A layer without a density gets that of its classes, each packed as it is alone.
void completedensities(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains)
{
  for (int l = 1; l <= sub.numlayers; ++l) {
    if (isgiven(sub.layerdrydensity(l))) continue;
    // Volumes per unit of weight add up, densities don't: equal weights of two classes packed at 3
    // and 2 slug/ft3 take 1/6 + 1/4 = 5/12 ft3 a slug, which makes 2.4 slug/ft3 and not 2.5.
    const double volume = dotinverse(sub.fracgrain.column(l), sedgrains.rhodry);
    // A layer whose fractions are all zero has no volume to divide by and takes the density of the
    // first class.
    sub.layerdrydensity(l) = volume > 0 ? 1 / volume : sedgrains.rhodry(1);
  }
}

void derivesolidity(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains,
                    View1<const double> fractions)
{
  sub.solidityactive =
      sed_solidity_from_dry_density_fractions_weight(sub.layerdrydensity(1), sedgrains.rhosed, fractions);
}

void completeasgiven(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  const Array1<double> equalshares(sedbed.numgrains, 1.0 / sedbed.numgrains);
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    completedensities(sub, sedgrains);
    View1<const double> fractions = sub.fracgrain.column(1);
    if (sum(fractions) == 0) fractions = equalshares;
    derivesolidity(sub, sedgrains, fractions);
    // Either each class has been given its density or all are derived: one gap replaces the whole
    // set. The return ends the work on this sub-region only.
    if (std::ranges::none_of(sub.drydensityexch,
                             [](double density) { return std::abs(density) > largestgiven; }))
      return;
    // One solidity serves all classes: at 0.6, a grain density of 5 slug/ft3 gives 3.
    const double solidity = colbysolidity(fractions, sedgrains);
    for (int k = 1; k <= sedbed.numgrains; ++k) sub.drydensityexch(k) = solidity * sedgrains.rhosed(k);
  });
}

void completeconstant(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    completedensities(sub, sedgrains);
    // The top layer rules: densities given for lower layers are overwritten, so that one value
    // holds for the whole stack and for the exchange.
    const double density = sub.layerdrydensity(1);
    sub.layerdrydensity.fill(density);
    sub.drydensityexch.fill(density);
    derivesolidity(sub, sedgrains, sub.fracgrain.column(1));
  });
}

void completevariable(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    completedensities(sub, sedgrains);
    sub.drydensityexch.fill(sub.layerdrydensity(1));
    derivesolidity(sub, sedgrains, sub.fracgrain.column(1));
    sub.soliditydepo = sub.solidityactive;
    for (int l = 1; l <= sub.numlayers; ++l) stackof(sub).derivemasses(l);
  });
}

// Even bare rock has an active layer with fractions, since formulas will ask for them.
void laybare(const sedbedsubregiontype& sub, bool isvariable)
{
  if (isvariable) stackof(sub).emptyfrom(2);
  sub.layerthickness.fill(0);
  sub.fracgrain.part(1, isvariable ? 1 : sub.numlayers).fill(1.0 / sub.fracgrain.rows());
  sub.fracmass.fill(traceofmass);
}

// Walks down from the surface by elevations. With zb = 10, rock at 7 and thicknesses of 1, 1.5 and
// 2, the floors lie at 9, 7.5 and 5.5: the third layer is cut to 7.5 - 7 = 0.5, and what lies
// beneath is emptied. A stack that ends above the rock stays as it is.
void cutatrock(const sedbedsubregiontype& sub, double zb, double zbhard, bool isvariable)
{
  const layerstack stack = isvariable ? stackof(sub) : layerstack{sub.layerthickness, sub.fracgrain};
  double top = zb;
  for (int l = 1; l <= stack.size(); ++l) {
    const double floor = top - stack.thickness(l);
    if (top == zbhard && l == 1) {
      laybare(sub, isvariable);
    } else if (top == zbhard) {
      sub.fracmass.part(l, stack.size()).fill(0);
      return stack.emptyfrom(l);
    } else if (top > zbhard && floor < zbhard) {
      stack.thickness(l) = top - zbhard;
      // At variable density a remnant thin enough to count as empty is emptied as well, but never
      // the active layer.
      return stack.emptyfrom(isvariable && l > 1 && stack.isempty(l) ? l : l + 1);
    }
    top = floor;
  }
}

void cuthardcells(sedbedtype& sedbed, const sedbathytype& sedbathy, bool isvariable)
{
  for (const int j : sedbathy.idhardcell.view().part(1, sedbathy.numhardcells)) {
    const sedbathycelltype ground = sedbathy.cells(j);
    for (int i = 1; i <= sedbed.numsubregions(j); ++i)
      if (ishardbottom(ground.subcellhardzb(i)))
        cutatrock(sedbed.cells(j).subregions(i), ground.subcellzb(i), ground.subcellhardzb(i), isvariable);
  }
}

bool hassoundfractions(const sedbedsubregiontype& sub)
{
  // The test is negated so that NaN fails too.
  for (int l = 1; l <= sub.numlayers; ++l)
    for (const double fraction : sub.fracgrain.column(l))
      if (!(fraction >= 0 && fraction <= largestnumber)) return false;
  return true;
}

// Only the rock can stand in for an empty layer.
bool issortable(const sedbedsubregiontype& sub, double zbhard)
{
  const double thinnest = ishardbottom(zbhard) ? 0 : leastthickness;
  return sub.numlayers >= fewestsortedlayers && std::ranges::all_of(sub.layerthickness, [&](double db) {
           return db >= thinnest && db <= largestgiven;
         });
}

// A thickness nobody gave counts as endless too, and so does NaN, through the negated test.
bool hasendlesslayer(const sedbedsubregiontype& sub)
{
  return std::ranges::any_of(sub.layerthickness, [](double db) { return !(db < endlessthickness); });
}

void requiresoundlayers(const sedbedtype& sedbed, const sedbathytype& sedbathy,
                        const sedcontroltype& sedcontrol)
{
  const bool issorted = sedcontrol.bedsortingmethodid != bedsorting::none;
  for (int j = 1; j <= sedbed.numcellsint; ++j)
    for (int i = 1; i <= sedbed.numsubregions(j); ++i) {
      const sedbedsubregiontype sub = sedbed.cells(j).subregions(i);
      // Messages count cells from 0, the arrays from 1.
      if (sedcontrol.calcconsol && hasendlesslayer(sub))
        errorsedmsgint4("CHECKSedBed: Consolidation needs BED_LAYER_THICKNESS_INITIAL at cell: ", j - 1);
      if (!hassoundfractions(sub) || (issorted && !issortable(sub, sedbathy.cells(j).subcellhardzb(i))))
        errorsedmsgint4("CHECKSedBed: Invalid bed layers at cell: ", j - 1);
    }
}

} // namespace

// The order matters: missing densities come from the fractions, solidities and masses from the
// densities, and the rock then cuts finished layers. Soundness is judged last, on the layers as
// cut, where a thickness of zero is allowed over rock.
void checksedbed(sedbedtype& sedbed, const sedbathytype& sedbathy, const sedgrainstype& sedgrains,
                 const sedcontroltype& sedcontrol)
{
  const int method = sedcontrol.drydensitymethodid;
  completefractions(sedbed);
  switch (method) {
  case drydensitybulk::none: completeasgiven(sedbed, sedgrains); break;
  case drydensitybulk::constant: completeconstant(sedbed, sedgrains); break;
  case drydensitybulk::variable: completevariable(sedbed, sedgrains); break;
  default: errorsedmsgint1("Invalid bed dry density method: ", method);
  }
  if (method != drydensitybulk::none) cuthardcells(sedbed, sedbathy, method == drydensitybulk::variable);
  requiresoundlayers(sedbed, sedbathy, sedcontrol);
}

} // namespace surface::sedbedmodule
