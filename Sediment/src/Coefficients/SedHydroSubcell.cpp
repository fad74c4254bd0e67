// How a cell's flow is spread over its sub-regions.
#include "Common/src/Loops.h"
#include "Sediment/src/Coefficients/SedHydro.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedhydromodule {

namespace {

// The mean depth over the wetted part of each sub-region. Answers the water of all, ft3.
double spreaddepth(const sedhydrocelltype& cell, const sedbathycelltype& bed, const bathymetrycell& table,
                   double eta)
{
  // The loop passes over sub-regions without wetted area and stops at numsubregionswet. Without
  // this fill they would keep the depths of an earlier water level.
  cell.subcelldepth.fill(0);
  double total = 0;
  for (int s = 1; s <= bed.numsubregionswet; ++s) {
    // The volume is spread over the wetted area of this sub-region alone: 30 ft3 over 20 ft2 gives
    // a mean depth of 1.5 ft.
    const double area = bed.subcelldiffareawet(s);
    if (!(area > 0)) continue;
    const double volume = sedbathymodule::computesedbathycellsubregionvolume(bed, table, s, eta);
    cell.subcelldepth(s) = atleast(volume, 0.0) / area; // below 0 where the areas of a table fall
    total += volume;
  }
  return total;
}

// By Manning's formula at one slope, scaled so that the sub-regions have the momentum of the cell.
void spreadvelocity(const sedhydrocelltype& cell, const sedbathycelltype& bed, double momentum)
{
  constexpr double smoothestbed = 1e-10;
  cell.subcellvel.fill(0);
  double unscaled = 0;
  for (int s = 1; s <= bed.numsubregionswet; ++s) {
    const double depth = cell.subcelldepth(s);
    if (!(depth > 0)) continue;
    // The slope is left out, as it is the same for each sub-region and the scaling below makes up
    // for it. The floor under n keeps a sub-region with no roughness from dividing by zero.
    cell.subcellvel(s) = std::pow(depth, 0.666667) / atleast(cell.subcellmanningtotal(s), smoothestbed);
    unscaled += bed.subcelldiffareawet(s) * depth * cell.subcellvel(s);
  }
  // Two areas of 10 with depths 1 and 8 and n = 0.04 have raw velocities 25 and 100, so unscaled
  // is 250 + 8000 = 8250. For a momentum of 180 the scale is about 0.0218, and the velocities
  // become 0.55 and 2.18. In a dry cell the floor avoids 0/0 and the velocities stay 0.
  const double scale = momentum / atleast(unscaled, 1e-10);
  for (double& velocity : cell.subcellvel) velocity *= scale;
}

// At one slope the shear grows with the depth.
void spreadshear(View1<double> subcellshear, View1<const double> subcelldepth, double shear, double depth)
{
  // A cell with shear 0.2 and depth 4 has 0.05 per foot, so a sub-region 6 ft deep gets 0.3 and
  // one 2 ft deep gets 0.1. A cell without depth gives no shear.
  const double perdepth = depth > 0 ? shear / depth : 0;
  for (int s = 1; s <= subcellshear.size(); ++s) subcellshear(s) = perdepth * subcelldepth(s);
}

template <bool isdepthalone>
void sweep(sedhydrotype& sedhydro, const sedbathytype& sedbathy, View1<const int> indexcellactive,
           View1<const int> indexcellinactive)
{
  // The water level of each active cell must be up to date here. The full sweep also reads the
  // cell's velocity, depth and both shears.
  foreachlisted(indexcellactive, [&](int j) {
    const bathymetrycell& table = sedbathy.geom2d->bathygeom.bathcells(j);
    if constexpr (isdepthalone)
      computesedhydrocellsubcelldepth(sedhydro.cells(j), sedbathy.cells(j), table, sedhydro.cellh(j));
    else
      computesedhydrocellsubcellall(sedhydro.cells(j), sedbathy.cells(j), table, sedhydro.cellh(j),
                                    sedhydro.cellvm(j), sedhydro.celldepth(j), sedhydro.cellbedsheartotal(j),
                                    sedhydro.cellbedshearskin(j));
  });
  // Inactive cells are set to zero, lest they show values from when they were last wet. The sweep
  // for depth alone leaves velocities and shears as they were, here and in the active cells.
  foreachlisted(indexcellinactive, [&](int j) {
    const sedhydrocelltype cell = sedhydro.cells(j);
    cell.subcelldepth.fill(0);
    if constexpr (!isdepthalone)
      for (const View1<double> values : {cell.subcellvel, cell.subcellsheartotal, cell.subcellshearskin})
        values.fill(0);
  });
}

} // namespace

void computesedhydrosubcellall(sedhydrotype& sedhydro, const sedbathytype& sedbathy,
                               View1<const int> indexcellactive, View1<const int> indexcellinactive)
{
  sweep<false>(sedhydro, sedbathy, indexcellactive, indexcellinactive);
}

void computesedhydrosubcelldepth(sedhydrotype& sedhydro, const sedbathytype& sedbathy,
                                 View1<const int> indexcellactive, View1<const int> indexcellinactive)
{
  sweep<true>(sedhydro, sedbathy, indexcellactive, indexcellinactive);
}

void computesedhydrocellsubcellall(const sedhydrocelltype& sedhydrocell, const sedbathycelltype& sedbathycell,
                                   const bathymetrycell& bathcell, double eta, double vel, double depth,
                                   double taused, double tauskin)
{
  // The depths come first, since velocities and shears are both derived from them. The volume
  // answered, times the cell's velocity, is the momentum that the sub-regions must share.
  const double volume = spreaddepth(sedhydrocell, sedbathycell, bathcell, eta);
  spreadvelocity(sedhydrocell, sedbathycell, volume * vel);
  spreadshear(sedhydrocell.subcellsheartotal, sedhydrocell.subcelldepth, taused, depth);
  spreadshear(sedhydrocell.subcellshearskin, sedhydrocell.subcelldepth, tauskin, depth);
}

void computesedhydrocellsubcelldepth(const sedhydrocelltype& sedhydrocell,
                                     const sedbathycelltype& sedbathycell, const bathymetrycell& bathcell,
                                     double eta)
{
  // The volume answered is not needed, as no velocity is scaled here.
  spreaddepth(sedhydrocell, sedbathycell, bathcell, eta);
}

} // namespace surface::sedhydromodule
