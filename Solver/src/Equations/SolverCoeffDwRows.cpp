// The rows of the diffusion wave in the flow matrix.
#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Equations/SolverCoeffRows.h"

namespace surface::solvercoeffdw {

// The right-hand sides stay in cellhinterm without what the boundary step below puts into rhs. A
// call with the same coefficients therefore only copies them and lets computecoeffrhsdwbdry work
// on the fresh copy.
void computecoeffrhsdw(coeffdwdata& coeffdata, dmatrix& coeff, View1<double> rhs,
                       View1<const double> cellinivol, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, const solverprtgridtype& solverprtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  const View1<double> rowrhs = coeffdata.cellhinterm.view().part(1, gridgeom.mi);
  if (prtgrid || !coeffdata.uptodatecoeff) {
    foreachface(gridgeom, prtgrid, prtgrid, [&](int k) {
      coeffdata.facecoeff(k) = control.dt * coeffdata.facebathstate.faceconveyancestate(k) *
                               coeffdata.facegterm(k) * gridgeom.facedistcentinv(k);
    });
    const auto held = [&](int j) {
      return setup.hasintbdryflow ? cellinivol(j) - control.dt * setup.cellintbdryflow(j) : cellinivol(j);
    };
    const auto share = [&](int k, int orientation, double step) {
      if (setup.hasfacebdrywfrc)
        step -= orientation * windslope(control, setup, k) * gridgeom.facedistcentroids(k);
      // The first value is the implicit part for the matrix, the second the known step for the
      // right-hand side: with a facecoeff of -2, a cn of 0.6 and a step of 0.1 they are -1.2 and
      // 0.2.
      return faceshare{control.cn * coeffdata.facecoeff(k), -coeffdata.facecoeff(k) * step};
    };
    writerows(gridgeom, coeff, rowrhs, control, setup, solverprtgrid, held, share);
    // Rows from a partial grid don't count as up to date, so the next call builds its own.
    coeffdata.uptodatecoeff = !prtgrid;
  }
  foreachitem(gridgeom.mi, [&](int j) { rhs(j) = rowrhs(j); });
  computecoeffrhsdwbdry(coeffdata, rhs, control, setup, prtgrid, prtgrid);
}

} // namespace surface::solvercoeffdw
