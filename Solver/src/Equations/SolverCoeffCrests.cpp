#include "Solver/src/Equations/SolverCoeffCrests.h"

namespace surface::solvercoeff {

void updatecrests(coeffdatatype& coeffdata)
{
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  if (coeffdata.cresttablechanges == bathy.tablechanges) return;
  coeffdata.cresttablechanges = bathy.tablechanges;
  coeffdata.numcrests = 0;
  for (int k = 1; k <= bathy.facez.size(); ++k) {
    const int left = bathy.facelcell(k), right = bathy.facercell(k);
    if (!bathy.iscellbdry(right) && bathy.facez(k) > atleast(bathy.cellz(left), bathy.cellz(right)))
      coeffdata.crests(++coeffdata.numcrests) = k;
  }
}

double fastestovercrest(const coeffdatatype& coeffdata, double grav, View1<const double> cellh, int k)
{
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  const int left = bathy.facelcell(k), right = bathy.facercell(k);
  const int upper = cellh(left) >= cellh(right) ? left : right, lower = left + right - upper;
  const double invert = bathy.facez(k), height = cellh(upper) - invert;
  // The water may stand higher beyond the crest than at critical depth.
  const double flow = weirflow(grav, height, atleast(cellh(lower) - invert, edgedepth(height, 0)));
  // A sill that is low beside the water hardly holds it back.
  const double held = atmost((invert - bathy.cellz(upper)) / height, 1.0);
  return flow / (held * (coeffdata.facebathstate.facehstate(k) - invert));
}

} // namespace surface::solvercoeff
