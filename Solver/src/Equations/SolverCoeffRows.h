// The cells' balances as rows of the flow matrix, in all equation sets: V(h) + coeff (h - cellinih) = rhs, in
// ft3.
#pragma once

#include "Solver/src/Equations/SolverCoeffFaces.h"
#include "Solver/src/Equations/SolverPartialGrid.h"
#include "Solver/src/Mesh/FaceLoops.h"

namespace surface::solvercoeff {

// What a face brings to the row of one of its cells.
struct faceshare {
  double coefficient; // of the neighbour's rise, not positive
  double gain;        // what comes in when neither level moves
};

// held(j) is the water of cell j without its faces. share(k, orientation, step) tells of its face k, behind
// which the water stood so much higher at the start of the step. A face that leaves the partial grid has a
// fixed flow, and the rows outside are empty. The listed flows of the boundaries are still to be taken.
template <class Held, class Share>
void writerows(const gridgeomtype& gridgeom, dmatrix& coeff, View1<double> rhs,
               const solvercontroltype& control, const hydraulicsetuptype& setup,
               const solverprtgridtype& solverprtgrid, const Held& held, const Share& share)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(solverprtgrid);
  if (prtgrid) matrices::zeromatrix(coeff);
  foreachinternalcell(gridgeom, prtgrid, prtgrid, [&](int j) {
    const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
    const View1<const int> cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
    const View1<const std::int8_t> orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
    const matrixpositions positions = gridgeometry::getccwindicesaroundcell(gridgeom, j);
    double volume = held(j), diagonal = 0;
    matrices::zeromatrixrow(coeff, j);
    for (int i = 1; i <= faces.size(); ++i) {
      const int k = faces(i), neighbour = cells(i);
      if (!exchanges(gridgeom, setup, neighbour)) continue;
      if (prtgrid && prtgrid->prtfacefromface(k) < 1) {
        if (neighbour <= gridgeom.mi) volume -= control.dt * orientations(i) * solverprtgrid.faceprtflow(k);
        continue;
      }
      const auto [coefficient, gain] =
          share(k, orientations(i), setup.cellinih(neighbour) - setup.cellinih(j));
      volume += gain;
      diagonal -= coefficient;
      // Two faces between the same cells share an entry.
      if (const int position = positions(i)) coeff.a(position) += coefficient;
    }
    coeff.a(positions(0)) = diagonal;
    rhs(j) = volume;
  });
}

} // namespace surface::solvercoeff
