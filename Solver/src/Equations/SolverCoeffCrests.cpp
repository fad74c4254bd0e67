/*
 * Lists the faces that stand up as crests or drop off as falls, and builds the list anew only when
 * the bathymetry's tables have changed.
 */
#include "Solver/src/Equations/SolverCoeffCrests.h"

namespace surface::solvercoeff {

namespace {

// How far the ground falls within a cell, if it slopes evenly.
double fallwithin(const bathymetrycell& table)
{
  const int top = table.num;
  // The top level less the mean depth is the mean ground: ground that rises evenly from 10 to 14
  // gives 2 * (12 - 10) = 4.
  return 2 * (table.cellh(top) - rowvolume(table, top) / rowarea(table, top) - table.cellh(1));
}

} // namespace

void updatecrests(coeffdatatype& coeffdata)
{
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  crestlist& crests = coeffdata.crests;
  if (crests.tablechanges == bathy.tablechanges) return;
  crests.tablechanges = bathy.tablechanges;
  crests.count = 0;
  for (int k = 1; k <= bathy.facez.size(); ++k) {
    const int left = bathy.facelcell(k), right = bathy.facercell(k);
    if (bathy.iscellbdry(right)) continue;
    const int upper = bathy.cellz(left) >= bathy.cellz(right) ? left : right, lower = left + right - upper;
    if (iscrest(bathy, k) || bathy.facez(k) - bathy.cellz(lower) > 2 * fallwithin(bathy.bathcells(upper)))
      crests.faces(++crests.count) = k;
  }
}

} // namespace surface::solvercoeff
