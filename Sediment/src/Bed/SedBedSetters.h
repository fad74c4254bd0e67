// What callers tell about the layers of the bed, in the record's own units. Values are stored as they come.
// Where a list or table by layer is too short, its last entry or column serves the layers below.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface::sedbedmodule {

// Fractions; tables are (class, layer). These end the process for a wrong number of classes and change
// nothing if a value is negative. Those of the whole bed raise its counter.
void setsedbedfractionsconst(sedbedtype& sedbed, View1<const double> frac);
void setsedbedfractionslayers(sedbedtype& sedbed, View2<const double> frac);
void setsedbedfractionslayerscell(sedbedtype& sedbed, int cell, View2<const double> frac);
// One set for all layers of each cell: from a table (class, cell), and from one (cell, class).
void setsedbedfractionsvar1d(sedbedtype& sedbed, View2<const double> frac);
void setsedbedfractionsvar2d(sedbedtype& sedbed, View2<const double> frac);

// These test nothing.
void setsedbedfractionscellconst(sedbedtype& sedbed, View1<const double> fracgrain, int cell);
void setsedbedfractionscelllayers(sedbedtype& sedbed, int cell, View2<const double> fracgrain);
void setsedbedfractionscellsubregion(sedbedtype& sedbed, View2<const double> fracgrain, int cell,
                                     int subregion);
void setsedbedfractionscellsubregionlayer(sedbedtype& sedbed, View1<const double> fracgrain, int cell,
                                          int subregion, int layer);
void setsedbedcellfractions(const sedbedcelltype& sedbedcell, View1<const double> fracgrain);
// In the order of fracindex.
void setsedbedfractionsarray_r(sedbedtype& sedbed, View1<const float> fracarray);

// One class in every layer, not only the active one: by the bathymetry's numbers of the sub-cells, or by
// cell. A negative value ends the process.
void setsedbedactivelayersubcellfractionsarray_r(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                                 View1<const float> fracarray, int grain);
void setsedbedactivelayercellfractionsarray_r(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                              View1<const float> fracarray, int grain);

// Thicknesses. All but setsedbedlayerthicknessconst make a new thickness of the active layer its potential
// thickness too.
void setsedbedlayerthicknessconst(sedbedtype& sedbed, double dbconst);
void setsedbedlayerthicknessactiveinactive(sedbedtype& sedbed, double db1, double db2n);
void setsedbedlayerthicknesslayers(sedbedtype& sedbed, View1<const double> db);
void setsedbedactivelayerthickness(sedbedtype& sedbed, double db1const);
// In the order of layerindex; a negative value ends the process.
void setsedbedlayerthicknessarray_r(sedbedtype& sedbed, View1<const float> thicknessarray);

void setsedbedlayerthicknesscellconst(sedbedtype& sedbed, double db, int cell);
void setsedbedlayerthicknesscellactiveinactive(sedbedtype& sedbed, int cell, double db1, double db2n);
void setsedbedlayerthicknesscell(sedbedtype& sedbed, int cell, View1<const double> db);
inline constexpr auto& setsedbedlayerthicknesslayerscell = setsedbedlayerthicknesscell;

void setsedbedlayerthicknesscellsubregion(sedbedtype& sedbed, View1<const double> db, int cell,
                                          int subregion);
void setsedbedlayerthicknesscellsubregionlayer(sedbedtype& sedbed, double db, int cell, int subregion,
                                               int layer);
void setsedbedcelllayerthicknesssubregion(const sedbedcelltype& sedbedcell, View1<const double> db,
                                          int subregion);
// Of every layer.
void setsedbedcelllayerthicknesssubregionlayer(const sedbedcelltype& sedbedcell, double db, int subregion);
void setsedbedlayersubregionthickness(const sedbedsubregiontype& sedbedsubregion, View1<const double> db);
void setsedbedlayersubregionthicknesslayer(const sedbedsubregiontype& sedbedsubregion, double db, int layer);

// Dry densities.
void setsedbeddrydensityconst(sedbedtype& sedbed, double drydensity);
void setsedbeddrydensityconstlayers(sedbedtype& sedbed, View1<const double> drydensity);
// In the order of layerindex; a negative value ends the process.
void setsedbeddrydensityarray_r(sedbedtype& sedbed, View1<const float> drydensityarray);

void setsedbeddrydensitycellconst(sedbedtype& sedbed, double drydensity, int cell);
void setsedbeddrydensitycell(sedbedtype& sedbed, int cell, View1<const double> drydensity);

void setsedbeddrydensitycellsubregion(sedbedtype& sedbed, View1<const double> layerdrydensity, int cell,
                                      int subregion);
void setsedbeddrydensitycellsubregionlayer(sedbedtype& sedbed, double drydensity, int cell, int subregion,
                                           int layer);
void setsedbedactivelayerdrydensitycellsubregion(sedbedtype& sedbed, double drydensity, int cell,
                                                 int subregion);
void setsedbedsubregiondrydensity(const sedbedsubregiontype& sedbedsubregion,
                                  View1<const double> layerdrydensity);
void setsedbedsubregiondrydensitylayer(const sedbedsubregiontype& sedbedsubregion, double drydensity,
                                       int layer);
void setsedbedsubregionactivelayerdrydensity(const sedbedsubregiontype& sedbedsubregion, double drydensity);

} // namespace surface::sedbedmodule
