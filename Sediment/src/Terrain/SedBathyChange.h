// Bed change: from the rates of a step to the sub-regions, down steep banks, to the faces, and into the
// flow's tables, in this order.
#pragma once

#include "Sediment/src/Terrain/SedBathy.h"

namespace surface {

struct bathymetry;
struct gridgeomtype;
struct sedconvtype;
struct sedsetuptype;

namespace sedbathymodule {

// A wet fraction up to this counts as dry.
inline constexpr double leastwetfraction = 1.0e-10;

// The change of a sub-region's wet part that, beside that of its dry part, makes up the whole.
inline double wetbedchange(double dzb, double dzbdry, double fwet)
{
  return (dzb - (1 - fwet) * dzbdry) / atleast(fwet, leastwetfraction);
}

// The dry part changes only by the erosion of rain.
inline double drybedchange(double dtmorph, View1<const double> rhodryexch, View1<const double> etkdry)
{
  double lowering = 0;
  for (int g = 1; g <= etkdry.size(); ++g) lowering += etkdry(g) / rhodryexch(g);
  return -(dtmorph * lowering);
}

// Change of mass and elevation of one sub-region, from each class's rates of erosion (etk, of which etkdry on
// dry ground), deposition (dtk) and drift down the slope (sbk), all in slug/(ft²·s).
inline void computesedbathybedchangetot(View1<double> dmbk, View1<double> dzbk, double& dzb, double& dzbwet,
                                        double& dzbdry, double dtmorph, View1<const double> rhodryexch,
                                        double fwet, View1<const double> etk, View1<const double> etkdry,
                                        View1<const double> dtk, View1<const double> sbk)
{
  double total = 0;
  for (int g = 1; g <= dmbk.size(); ++g) {
    const double mass = dtmorph * ((dtk(g) - etk(g)) + sbk(g));
    const double rise = mass / rhodryexch(g);
    dmbk(g) = mass;
    dzbk(g) = rise;
    total += rise;
  }
  const double dry = drybedchange(dtmorph, rhodryexch, etkdry);
  dzb = total;
  dzbdry = dry;
  dzbwet = wetbedchange(total, dry, fwet);
}

// The settlement is not positive, and belongs to no class.
inline void computesedbathycellconsolidationsubregion(const sedbathycelltype& sedbathycell, int subregion,
                                                      double subdelzbconsol)
{
  sedbathycell.subcelldeltazb(subregion) += subdelzbconsol;
}

// Adds the step's change of each class to its change since the start.
void computesedbathysubcellfracmorphchange(sedbathytype& sedbathy, View1<const int> indexcellactive);
void computesedbathysubfacefracmorphchange(sedbathytype& sedbathy, View1<const int> indexfaceactive);
// Makes the classes' changes since the start add up to that of the elevation.
void checksedbathysubcellfracmorphchange(sedbathytype& sedbathy);
void checksedbathysubfacefracmorphchange(sedbathytype& sedbathy);
void checksedbathycellfracmorphchange(const sedbathycelltype& sedbathycell);
void checksedbathyfacefracmorphchange(const sedbathyfacetype& sedbathyface);

// The listed cells' sub-regions take their elevation at the start of the step plus the step's change.
void udpatesedbathysubcellbedelevation(sedbathytype& sedbathy, const sedsetuptype& sedsetup,
                                       View1<const int> indexcellactive);
// Levels sub-regions that are out of order, keeping the bed's volume.
void checksedbathysubcellmonotonicelevations(const sedbathycelltype& sedbathycell);

// Slopes between cells that are steeper than sloperepose collapse. Any cell may move, also a dry one.
void computesedbathyavalanche(sedbathytype& sedbathy, sedconvtype& sedconv, const gridgeomtype& gridgeom,
                              int maxiteraval, double sloperepose, double relaxaval);

// Each sub-segment of a listed inner face takes the mean change of its two cells at its own height above the
// lowest point. A boundary face stays.
void updatesedbathyfacesinterp(sedbathytype& sedbathy, View1<const int> indexfaceactive);
void updatesedbathyfacesinterpfacenew(sedbathytype& sedbathy, int k);
// At its own elevation instead, and without regard to a hard bottom. An open boundary face follows its cell.
void updatesedbathyfacesinterpface(sedbathytype& sedbathy, int k, View1<const std::int8_t> cellbdrytype);

// Writes the new bed into the flow's tables, under a standing water level: the listed cells, all their faces,
// and the listed faces. The level (cellh) of a cell without water goes with its bed.
void udatehydrobathy(bathymetry& bathygeom, sedbathytype& sedbathy, View1<double> cellhstate,
                     View1<double> cellh, View1<const int> indexcellactive, View1<const int> indexfaceactive);
// Its part for the cells with their faces, and that for the listed faces.
void updatehydrobathycells(bathymetry& bathygeom, sedbathytype& sedbathy, View1<double> cellhstate,
                           View1<double> cellh, View1<const int> indexcellactive);
void updatehydrobathyfaces(bathymetry& bathygeom, sedbathytype& sedbathy, View1<const int> indexfaceactive);
// One table of a complete record. Rows under water move by the wet change and the others by the dry one; then
// each sub-region's rows move together until their mean is its elevation.
void updatehydrobathyfromsedbathycell(bathymetry& bathygeom, const sedbathytype& sedbathy, double level,
                                      int j);
// An inner face ends no higher above both beds than at first, unless its rock does.
void updatehydrobathyfromsedbathyface(bathymetry& bathygeom, const sedbathytype& sedbathy, int k);

} // namespace sedbathymodule
} // namespace surface
