// The rows of both shallow-water forms in the flow matrix.
#include "Solver/src/Equations/SolverCoeffRows.h"
#include "Solver/src/Equations/SolverCoeffSvCommon.h"

namespace surface::solvercoeffsv {

using namespace solvercoeff;

namespace {

// Over the step a face carries A dt (theta u + (1 - theta) u0), and u is linear in the levels.
void computecoeffrhsentrysvface(coeffsvcommon& coeffdata, const solvercontroltype& control,
                                const hydraulicsetuptype& setup, int k)
{
  // Zeros in both keep a dry face out of the rows of its two cells.
  if (!iswet(coeffdata.facebathstate, k)) {
    coeffdata.facecoeff(k) = coeffdata.facerhs(k) = 0;
    return;
  }
  const double area = coeffdata.facebathstate.faceareastate(k);
  const double newshare = control.dtcn * coeffdata.facefrictcoeff(k);
  coeffdata.facecoeff(k) = -area * newshare * control.gravdtcn * slopefactor(coeffdata, k) *
                           coeffdata.gridgeom->facedistcentinv(k);
  // The known part of the volume, moved to the right side. With area 10, dtcn and dtcncomplement
  // 1, a kept share of 0.5, an old velocity of 3 and facebterm 4 it is -10 * (3 + 0.5 * 4) = -50.
  coeffdata.facerhs(k) =
      -area * (control.dtcncomplement * setup.faceinivel(k) + newshare * coeffdata.facebterm(k));
}

} // namespace

void computecoeffrhssv(coeffsvcommon& coeffdata, dmatrix& coeff, View1<double> rhs,
                       View1<const double> cellinivol, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, const solverprtgridtype& solverprtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  // Fills facecoeff and facerhs before writerows, as share reads them.
  foreachface(gridgeom, prtgrid, prtgrid,
              [&](int k) { computecoeffrhsentrysvface(coeffdata, control, setup, k); });

  const double oldlevels = coeffdata.iseulerian ? 1 : 1 + control.cncompcninv;
  // The orientation turns the flow alone; the coefficient is the same seen from either cell.
  const auto share = [&](int k, int orientation, double step) {
    const double coefficient = coeffdata.facecoeff(k);
    return faceshare{coefficient, orientation * coeffdata.facerhs(k) - coefficient * oldlevels * step};
  };
  // A withdrawal can't take more than the cell holds: a volume of 5 with a loss of 8 leaves 0,
  // with a loss of 3 leaves 2. A negative flow adds water.
  const auto held = [&](int j) {
    if (!setup.hasintbdryflow) return cellinivol(j);
    return cellinivol(j) - atmost(control.dt * setup.cellintbdryflow(j), atleast(cellinivol(j), 0.0));
  };
  writerows(gridgeom, coeff, rhs, control, setup, solverprtgrid, held, share);
  computecoeffrhssvbdry(coeffdata, rhs, control, setup, prtgrid, prtgrid);
}

} // namespace surface::solvercoeffsv
