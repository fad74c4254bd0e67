// Single numbers that describe the bed of a layer, a cell or a face.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface::sedbedmodule {

double computesedbedfraccoh(const sedbedtype& sedbed, int numcohesive, int cell, int subregion, int layer);
// Mean diameter of the non-cohesive material. Without any it is that of the finest such class, or 0.
double computesedbeddiamnoncoh(const sedbedtype& sedbed, int numcohesive, View1<const double> diam, int cell,
                               int subregion, int layer);

// Of the active layers of a cell, wet or dry, weighted by their shares of the cell's area.
double computesedbedactivelayercellfraction(const sedbedtype& sedbed, const sedbathytype& sedbathy, int cell,
                                            int grain);
double computesedbedcelldrydensity(const sedbedtype& sedbed, const sedbathytype& sedbathy, int cell);
// The plain mean of the sides that have a bed.
double computesedbedactivelayerfacefraction(const sedbedtype& sedbed, const sedbathytype& sedbathy, int face,
                                            int grain);

// Sub-region 1 lies lowest, and so stands for the wet bed.
inline double computesedbedcelldrydensitywet(const sedbedtype& sedbed, int cell)
{
  return sedbed.cells(cell).subregions(1).layerdrydensity(1);
}
inline double computesedbedcellporositywet(const sedbedtype& sedbed, int cell)
{
  return 1 - sedbed.cells(cell).subregions(1).solidityactive;
}

} // namespace surface::sedbedmodule
