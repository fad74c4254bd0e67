#include "Solver/src/Equations/SolverCoeffDwEdges.h"

#include "Solver/src/Equations/SolverCoeffCrests.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"

namespace surface::solvercoeffdw {

void deepenedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup)
{
  bathstatetype& state = coeffdata.facebathstate;
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    const double height = heightbefore(coeffdata, setup.cellinih, coeffdata.gridgeom->facelcell(k), k);
    const double mean = state.bathy->facez(k) + 0.5 * (height + edgedepth(height, 0));
    if (height > 0 && mean > state.facehstate(k)) gridbathstate::setbathfacewsel(state, mean, k);
  }
}

void limitweirs(coeffdwdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const weirs over{coeffdata,
                   control.grav,
                   setup.cellinih.view(),
                   [&](int k) { return speedofface(coeffdata, k); },
                   [&](int k) { return uniformspeed(coeffdata, k); },
                   coeffdata.facegterm.view()};
  limitcrests(over);
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    if (speedofface(coeffdata, k) > 0) limitoverflow(over, coeffdata.gridgeom->facelcell(k), 0, 1, k);
  }
}

} // namespace surface::solvercoeffdw
