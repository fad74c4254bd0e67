/*
 * Reduces the layered bed to single values without changing it. Values of one layer are read
 * straight from its sub-region. Cell values go through cellmean, which weights the active layers
 * by area, and face values average the cells on both sides.
 */
#include "Sediment/src/Bed/SedBedMeasures.h"

#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Terrain/SedBathy.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;

namespace {

// Areas of 30 and 70 with values 0.2 and 0.6, in a cell of 100, give (6 + 42) / 100 = 0.48.
double cellmean(const sedbedtype& sedbed, const sedbathytype& sedbathy, int j, const auto& value)
{
  const sedbedcelltype cell = sedbed.cells(j);
  double total = 0;
  for (int i = 1; i <= cell.numsubregions; ++i)
    total += sedbathy.cells(j).subcelldiffarea(i) * value(cell.subregions(i));
  return total * sedbathy.geom2d->gridgeom.cellbathainv(j);
}

} // namespace

double computesedbedfraccoh(const sedbedtype& sedbed, int numcohesive, int cell, int subregion, int layer)
{
  // Cohesive classes come first in the class order.
  return sum(sedbed.cells(cell).subregions(subregion).fracgrain.column(layer).part(1, numcohesive));
}

double computesedbeddiamnoncoh(const sedbedtype& sedbed, int numcohesive, View1<const double> diam, int cell,
                               int subregion, int layer)
{
  const int first = numcohesive + 1, last = sedbed.numgrains;
  if (first > last) return 0;
  const View1<const double> fractions =
      sedbed.cells(cell).subregions(subregion).fracgrain.column(layer).part(first, last);
  // Without material there is no weight to divide by.
  return sum(fractions) == 0 ? diam(first) : sed_weighted_average(diam.part(first, last), fractions);
}

double computesedbedactivelayercellfraction(const sedbedtype& sedbed, const sedbathytype& sedbathy, int cell,
                                            int grain)
{
  return cellmean(sedbed, sedbathy, cell,
                  [&](const sedbedsubregiontype& sub) { return sub.fracgrain(grain, 1); });
}

double computesedbedcelldrydensity(const sedbedtype& sedbed, const sedbathytype& sedbathy, int cell)
{
  return cellmean(sedbed, sedbathy, cell,
                  [](const sedbedsubregiontype& sub) { return sub.layerdrydensity(1); });
}

double computesedbedactivelayerfacefraction(const sedbedtype& sedbed, const sedbathytype& sedbathy, int face,
                                            int grain)
{
  const gridgeomtype& grid = sedbathy.geom2d->gridgeom;
  double total = 0;
  int sides = 0;
  for (const int cell : {grid.facelcell(face), grid.facercell(face)}) {
    // A side outside the bed's cells is left out of the count too, so 0.4 on the other side stays
    // 0.4 and is not halved.
    if (cell < 1 || cell > sedbed.numcellsint) continue;
    total += computesedbedactivelayercellfraction(sedbed, sedbathy, cell, grain);
    ++sides;
  }
  // The least divisor of 1 makes a face without any bed answer 0.
  return total / std::max(sides, 1);
}

} // namespace surface::sedbedmodule
