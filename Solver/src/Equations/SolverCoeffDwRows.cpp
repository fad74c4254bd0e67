#include "Solver/src/Equations/SolverCoeffDwFaces.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <algorithm>

namespace surface::solvercoeffdw {

namespace {

struct rowwriter {
  const coeffdwdata& coeffdata;
  const gridgeomtype& gridgeom;
  dmatrix& coeff;
  View1<const double> cellinivol;
  const solvercontroltype& control;
  const hydraulicsetuptype& setup;
  const solverprtgridtype& solverprtgrid;
  const gridprtgeomtype* prtgrid;

  // Writes the coefficients of cell j and answers its right-hand side, but for the listed flows. A face that
  // leaves the partial grid has a fixed flow.
  template <bool partial>
  double row(int j) const
  {
    const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
    const View1<const int> cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
    const View1<const std::int8_t> orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
    const matrixpositions positions = gridgeometry::getccwindicesaroundcell(gridgeom, j);
    double rhs = cellinivol(j), diagonal = 0;
    if (setup.hasintbdryflow) rhs -= control.dt * setup.cellintbdryflow(j);
    matrices::zeromatrixrow(coeff, j);
    for (int i = 1; i <= faces.size(); ++i) {
      const int k = faces(i), neighbour = cells(i);
      if (!exchanges(gridgeom, setup, neighbour)) continue;
      if (partial && prtgrid->prtfacefromface(k) < 1) {
        if (neighbour <= gridgeom.mi) rhs -= control.dt * orientations(i) * solverprtgrid.faceprtflow(k);
        continue;
      }
      double rise = setup.cellinih(neighbour) - setup.cellinih(j);
      if (setup.hasfacebdrywfrc)
        rise -= orientations(i) * windslope(control, setup, k) * gridgeom.facedistcentroids(k);
      rhs -= coeffdata.facecoeff(k) * rise;
      const double coefficient = control.cn * coeffdata.facecoeff(k);
      diagonal -= coefficient;
      // Two faces between the same cells share an entry.
      if (const int position = positions(i)) coeff.a(position) += coefficient;
    }
    coeff.a(positions(0)) = diagonal;
    return rhs;
  }
};

} // namespace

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
    const rowwriter rows{coeffdata, gridgeom, coeff, cellinivol, control, setup, solverprtgrid, prtgrid};
    if (prtgrid) {
      matrices::zeromatrix(coeff);
      foreachitem(prtgrid->prtmi, [&](int i) {
        const int j = prtgrid->cellfromprtcell(i);
        rowrhs(j) = rows.row<true>(j);
      });
    } else
      foreachitem(gridgeom.mi, [&](int j) { rowrhs(j) = rows.row<false>(j); });
    coeffdata.uptodatecoeff = !prtgrid;
  }
  foreachitem(gridgeom.mi, [&](int j) { rhs(j) = rowrhs(j); });
  computecoeffrhsdwbdry(coeffdata, rhs, control, setup, prtgrid, prtgrid);
}

void computecoeffrhsdwbdry(const coeffdwdata& coeffdata, View1<double> rhs, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid)
{
  const auto iscellinpartialgrid = [&](int j) { return !useprt || prtgrid->prtcellfromcell(j) != 0; };
  eachgivenflow(coeffdata, setup, [&](int b, double flow) {
    if (coeffdata.outletrate(b) == 0 && iscellinpartialgrid(b))
      rhs(innercell(coeffdata, b)) -= control.dt * flow;
  });
  eachinnerflow(setup, [&](int j, double flow) {
    if (iscellinpartialgrid(j)) rhs(j) -= control.dt * flow;
  });
}

void addoutletstorage(const coeffdwdata& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, dmatrix& coeffnewton, View1<double> rhsnewton,
                      const gridprtgeomtype* prtgrid)
{
  const bathstatetype& state = *coeffdata.coeffdatann.cellbathstate;
  eachgivenflow(coeffdata, setup, [&](int b, double flow) {
    const int j = innercell(coeffdata, b), row = prtgrid ? prtgrid->prtcellfromcell(j) : j;
    const double rate = coeffdata.outletrate(b);
    if (rate == 0 || row < 1 || !(flow > 0)) return;
    rhsnewton(row) -= control.dt * flow;
    // With all that it asks for, it takes no more when the water rises; but it starts there, and the water
    // may fall.
    constexpr double rounding = 1.0e-9;
    if (rate * state.cellvolstate(j) <= flow * (1 + rounding))
      matrices::addtodiagentry(coeffnewton, row, control.dt * rate * state.cellareastate(j));
  });
}

} // namespace surface::solvercoeffdw
