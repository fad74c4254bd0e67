/*
 * Writes given fractions, thicknesses and dry densities into the bed, for all of it, a cell, a
 * sub-region or a layer. The public functions lean on a few helpers: a scope is walked by
 * sub-region, and spread copies a list down the layers, repeating its last entry where the list is
 * shorter than the stack. Tables that pass acceptfractions have the right number of classes and no
 * negative values. Thicknesses given as a list or for one layer also set activethicknesspotential,
 * which follows layer 1.
 */
#include "Sediment/src/Bed/SedBedSetters.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbedmodule {

using namespace sedmessengermodule;

namespace {

// The view points at the argument itself, so it may be used during the call that receives it but
// not kept.
View1<const double> single(const double& value) { return {&value, 1}; }
// The same memory seen as a table of one column, which spread then repeats in every layer. Nothing
// is copied.
View2<const double> onecolumn(View1<const double> values) { return {values.data(), values.size(), 1}; }

// Given 1 and 2, four layers get 1, 2, 2, 2. Entries beyond the last layer are ignored. The list
// needs at least one entry, because indices start at 1 and an empty one would lead to index 0.
void spread(View1<const double> given, View1<double> layers)
{
  for (int l = 1; l <= layers.size(); ++l) layers(l) = given(std::min(l, given.size()));
}

// Reads one entry for each class of the bed, so the column must be at least that long.
void setlayerfractions(const sedbedsubregiontype& sub, TableColumn<const double> given, int layer)
{
  for (int k = 1; k <= sub.fracgrain.rows(); ++k) sub.fracgrain(k, layer) = given(k);
}

// Rows are classes and columns are layers. With 3 columns and 5 layers, layers 3 to 5 all get
// column 3.
void spread(View2<const double> given, const sedbedsubregiontype& sub)
{
  for (int l = 1; l <= sub.numlayers; ++l)
    setlayerfractions(sub, given.column(std::min(l, given.columns())), l);
}

// A scope is a bed or a cell.
void setfractions(const auto& scope, View2<const double> given)
{
  foreachsubregion(scope, [&](const sedbedsubregiontype& sub) { spread(given, sub); });
}

void setthicknesses(const auto& scope, View1<const double> given)
{
  foreachsubregion(scope,
                   [&](const sedbedsubregiontype& sub) { setsedbedlayersubregionthickness(sub, given); });
}

void setactiveinactive(const auto& scope, double db1, double db2n)
{
  // Two entries are enough, because the repeat of the last one carries db2n to all deeper layers.
  const double given[] = {db1, db2n};
  setthicknesses(scope, {given, 2});
}

void setdensities(const auto& scope, View1<const double> given)
{
  foreachsubregion(scope, [&](const sedbedsubregiontype& sub) { spread(given, sub.layerdrydensity); });
}

bool hasnegative(View2<const double> values)
{
  // Walks the table as one run of values, which holds for storage without gaps. The product is
  // formed in the wider type so that a large table does not overflow an int. A value that is not a
  // number does not count as negative.
  const double* first = values.data();
  return std::any_of(first, first + std::ptrdiff_t(values.rows()) * values.columns(),
                     [](double value) { return value < 0; });
}

// The number of classes comes separately because some tables hold the classes in rows and others
// in columns. A wrong number goes to waitandstop, while a negative value only warns and answers
// false, upon which the callers leave the bed as it was.
bool acceptfractions(const sedbedtype& sedbed, int numfrac, View2<const double> frac)
{
  if (numfrac != sedbed.numgrains) {
    printline("ERROR: Invalid number of sediment fractions");
    waitandstop();
  }
  if (!hasnegative(frac)) return true;
  printline("WARNING: Invalid fraction values");
  return false;
}

// All layers of cell j get the fractions ofcell(j).
void setcellfractions(sedbedtype& sedbed, const auto& ofcell)
{
  for (int j = 1; j <= sedbed.numcellsint; ++j)
    foreachsubregion(sedbed.cells(j), [&](const sedbedsubregiontype& sub) {
      for (int l = 1; l <= sub.numlayers; ++l) setlayerfractions(sub, ofcell(j), l);
    });
  // Goes up once for the whole call, after all cells are written.
  ++sedbed.bedgradstateid;
}

// Answers the value itself, so that a check can be wrapped around each read from an array.
double notnegative(float value, std::string_view complaint)
{
  if (value < 0) errorsedmsggen(complaint);
  return value;
}

// One class in all layers of sub-region i of cell j gets value(j, i).
void setclass(sedbedtype& sedbed, int grain, const auto& value)
{
  // A row of fracgrain runs through the layers, so one value fills the class from top to bottom.
  // The other classes keep their fractions, so the caller must set each of them for the sum to
  // come out right.
  for (int j = 1; j <= sedbed.numcellsint; ++j)
    for (int i = 1; i <= sedbed.numsubregions(j); ++i)
      sedbed.cells(j).subregions(i).fracgrain.row(grain).fill(
          notnegative(value(j, i), "Problem setting subcell grain fractions"));
}

void foreachlayer(sedbedtype& sedbed, const auto& work)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    for (int l = 1; l <= sub.numlayers; ++l) work(sub, l);
  });
}

} // namespace

// Fractions

void setsedbedfractionsconst(sedbedtype& sedbed, View1<const double> frac)
{
  // The check and the new bedgradstateid come from the function called here.
  setsedbedfractionslayers(sedbed, onecolumn(frac));
}

void setsedbedfractionslayers(sedbedtype& sedbed, View2<const double> frac)
{
  // A rejected table changes neither the fractions nor bedgradstateid.
  if (!acceptfractions(sedbed, frac.rows(), frac)) return;
  setfractions(sedbed, frac);
  ++sedbed.bedgradstateid;
}

void setsedbedfractionslayerscell(sedbedtype& sedbed, int cell, View2<const double> frac)
{
  // The class check is the one for the whole bed, but only this cell is written.
  if (acceptfractions(sedbed, frac.rows(), frac)) setfractions(sedbed.cells(cell), frac);
}

// Columns are cells and rows are classes, the transpose of what setsedbedfractionsvar2d takes. All
// layers of a cell get the same fractions.
void setsedbedfractionsvar1d(sedbedtype& sedbed, View2<const double> frac)
{
  printline("DEBUG: SETSedBedFractionsVar1D: numCells: ", frac.columns(), ", numFrac: ", frac.rows());
  if (frac.rows() != sedbed.numgrains)
    errorsedmsggen("SETSedBedFractionsVar1D: Invalid number of sediment fractions");
  if (frac.columns() != sedbed.numcellsint)
    errorsedmsggen("SETSedBedFractionsVar1D: Invalid number of cells");
  if (hasnegative(frac)) return warningsedmsggen("SETSedBedFractionsVar1D: Invalid fraction values");
  setcellfractions(sedbed, [&](int j) { return frac.column(j); });
  printline("DEBUG: SETSedBedFractionsVar1D: Pass");
}

void setsedbedfractionsvar2d(sedbedtype& sedbed, View2<const double> frac)
{
  // Here each row is a cell, so the classes are counted by columns. There must be a row for each
  // cell of the bed.
  if (acceptfractions(sedbed, frac.columns(), frac))
    setcellfractions(sedbed, [&](int j) { return frac.row(j); });
}

void setsedbedfractionscellconst(sedbedtype& sedbed, View1<const double> fracgrain, int cell)
{
  setsedbedcellfractions(sedbed.cells(cell), fracgrain);
}

void setsedbedfractionscelllayers(sedbedtype& sedbed, int cell, View2<const double> fracgrain)
{
  // The values go in as given, so the caller answers for their range and for the number of
  // classes.
  setfractions(sedbed.cells(cell), fracgrain);
}

void setsedbedfractionscellsubregion(sedbedtype& sedbed, View2<const double> fracgrain, int cell,
                                     int subregion)
{
  spread(fracgrain, sedbed.cells(cell).subregions(subregion));
}

void setsedbedfractionscellsubregionlayer(sedbedtype& sedbed, View1<const double> fracgrain, int cell,
                                          int subregion, int layer)
{
  setlayerfractions(sedbed.cells(cell).subregions(subregion), fracgrain, layer);
}

void setsedbedcellfractions(const sedbedcelltype& sedbedcell, View1<const double> fracgrain)
{
  setfractions(sedbedcell, onecolumn(fracgrain));
}

// fracindex gives each class and layer of a sub-region its place in the flat array, which must
// reach the largest of these indices.
void setsedbedfractionsarray_r(sedbedtype& sedbed, View1<const float> fracarray)
{
  foreachlayer(sedbed, [&](const sedbedsubregiontype& sub, int l) {
    for (int k = 1; k <= sedbed.numgrains; ++k) sub.fracgrain(k, l) = fracarray(sub.fracindex(k, l));
  });
}

// Fills the class in all layers, not just the active one. Each sub-region has its own entry, found
// through idx.
void setsedbedactivelayersubcellfractionsarray_r(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                                 View1<const float> fracarray, int grain)
{
  setclass(sedbed, grain, [&](int j, int i) { return fracarray(sedbathy.cells(j).idx(i)); });
}

void setsedbedactivelayercellfractionsarray_r(sedbedtype& sedbed, const sedbathytype&,
                                              View1<const float> fracarray, int grain)
{
  // One entry for each cell, so its sub-regions all get the same value, again in every layer.
  setclass(sedbed, grain, [&](int j, int) { return fracarray(j); });
}

// Thicknesses

void setsedbedlayerthicknessconst(sedbedtype& sedbed, double dbconst)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) { sub.layerthickness.fill(dbconst); });
}

void setsedbedlayerthicknessactiveinactive(sedbedtype& sedbed, double db1, double db2n)
{
  setactiveinactive(sedbed, db1, db2n);
}

void setsedbedlayerthicknesslayers(sedbedtype& sedbed, View1<const double> db) { setthicknesses(sedbed, db); }

void setsedbedactivelayerthickness(sedbedtype& sedbed, double db1const)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    // Goes through the setter for one layer so that activethicknesspotential follows; the deeper
    // layers keep their thickness.
    setsedbedlayersubregionthicknesslayer(sub, db1const, 1);
  });
}

void setsedbedlayerthicknessarray_r(sedbedtype& sedbed, View1<const float> thicknessarray)
{
  foreachlayer(sedbed, [&](const sedbedsubregiontype& sub, int l) {
    // layerindex gives the place in the flat array, and the sign is checked before the value is
    // stored.
    const double db = notnegative(thicknessarray(sub.layerindex(l)), " Problem setting bed layer thickness");
    setsedbedlayersubregionthicknesslayer(sub, db, l);
  });
}

void setsedbedlayerthicknesscellconst(sedbedtype& sedbed, double db, int cell)
{
  setthicknesses(sedbed.cells(cell), single(db));
}

void setsedbedlayerthicknesscellactiveinactive(sedbedtype& sedbed, int cell, double db1, double db2n)
{
  setactiveinactive(sedbed.cells(cell), db1, db2n);
}

void setsedbedlayerthicknesscell(sedbedtype& sedbed, int cell, View1<const double> db)
{
  setthicknesses(sedbed.cells(cell), db);
}

void setsedbedlayerthicknesscellsubregion(sedbedtype& sedbed, View1<const double> db, int cell, int subregion)
{
  setsedbedlayersubregionthickness(sedbed.cells(cell).subregions(subregion), db);
}

void setsedbedlayerthicknesscellsubregionlayer(sedbedtype& sedbed, double db, int cell, int subregion,
                                               int layer)
{
  setsedbedlayersubregionthicknesslayer(sedbed.cells(cell).subregions(subregion), db, layer);
}

void setsedbedcelllayerthicknesssubregion(const sedbedcelltype& sedbedcell, View1<const double> db,
                                          int subregion)
{
  setsedbedlayersubregionthickness(sedbedcell.subregions(subregion), db);
}

void setsedbedcelllayerthicknesssubregionlayer(const sedbedcelltype& sedbedcell, double db, int subregion)
{
  // The single value is spread over all layers of the sub-region.
  setsedbedlayersubregionthickness(sedbedcell.subregions(subregion), single(db));
}

void setsedbedlayersubregionthickness(const sedbedsubregiontype& sub, View1<const double> db)
{
  spread(db, sub.layerthickness);
  // Equal to what layer 1 has just received, since spread takes the first entry for it.
  sub.activethicknesspotential = db(1);
}

void setsedbedlayersubregionthicknesslayer(const sedbedsubregiontype& sub, double db, int layer)
{
  sub.layerthickness(layer) = db;
  // Deeper layers have no such value, so for them only the thickness changes.
  if (layer == 1) sub.activethicknesspotential = db;
}

// Dry densities

void setsedbeddrydensityconst(sedbedtype& sedbed, double drydensity)
{
  // One entry repeats through all layers. The view refers to the parameter, which lives until the
  // call is done.
  setdensities(sedbed, single(drydensity));
}

void setsedbeddrydensityconstlayers(sedbedtype& sedbed, View1<const double> drydensity)
{
  setdensities(sedbed, drydensity);
}

void setsedbeddrydensityarray_r(sedbedtype& sedbed, View1<const float> drydensityarray)
{
  foreachlayer(sedbed, [&](const sedbedsubregiontype& sub, int l) {
    // Uses the same layerindex as the thickness array, so both arrays share one layout.
    sub.layerdrydensity(l) =
        notnegative(drydensityarray(sub.layerindex(l)), " Problem setting bed layer dry density");
  });
}

void setsedbeddrydensitycellconst(sedbedtype& sedbed, double drydensity, int cell)
{
  setdensities(sedbed.cells(cell), single(drydensity));
}

void setsedbeddrydensitycell(sedbedtype& sedbed, int cell, View1<const double> drydensity)
{
  setdensities(sedbed.cells(cell), drydensity);
}

void setsedbeddrydensitycellsubregion(sedbedtype& sedbed, View1<const double> layerdrydensity, int cell,
                                      int subregion)
{
  setsedbedsubregiondrydensity(sedbed.cells(cell).subregions(subregion), layerdrydensity);
}

void setsedbeddrydensitycellsubregionlayer(sedbedtype& sedbed, double drydensity, int cell, int subregion,
                                           int layer)
{
  sedbed.cells(cell).subregions(subregion).layerdrydensity(layer) = drydensity;
}

void setsedbedactivelayerdrydensitycellsubregion(sedbedtype& sedbed, double drydensity, int cell,
                                                 int subregion)
{
  // Layer 1 is the active layer.
  setsedbeddrydensitycellsubregionlayer(sedbed, drydensity, cell, subregion, 1);
}

void setsedbedsubregiondrydensity(const sedbedsubregiontype& sub, View1<const double> layerdrydensity)
{
  // Only the densities change: the class masses in fracmass do not follow by themselves.
  spread(layerdrydensity, sub.layerdrydensity);
}

void setsedbedsubregiondrydensitylayer(const sedbedsubregiontype& sub, double drydensity, int layer)
{
  sub.layerdrydensity(layer) = drydensity;
}

void setsedbedsubregionactivelayerdrydensity(const sedbedsubregiontype& sub, double drydensity)
{
  sub.layerdrydensity(1) = drydensity;
}

} // namespace surface::sedbedmodule
