/*
 * Builds the pattern of a cell's neighbours and thins matrices, both through buildoperator, which
 * takes a row entry by entry.
 */
#include "Transport/src/Operators/TranStencil.h"

#include "Solver/src/Operators/OperatorRows.h"

#include <cmath>

namespace surface::transportstencil {

void buildneighbourpattern(dmatrix& coeff, const gridgeomtype& gridgeom, int lastcolumn)
{
  buildoperator(coeff, gridgeom.mi, [&](int j, const auto& add) {
    add(j, 0);
    const View1<const int> cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
    // A neighbour behind two faces appears twice: in 4, 7, 4 the second 4 is found earlier in the
    // list and skipped.
    for (const int* cell = cells.begin(); cell != cells.end(); ++cell)
      if (*cell <= lastcolumn && *cell != j && std::find(cells.begin(), cell, *cell) == cell) add(*cell, 0);
  });
  matrices::computediag(coeff);
}

void dropsmallcoefficients(dmatrix& coeff, double tol)
{
  // Moved out first, since coeff is built anew while the old rows are read.
  const dmatrix all = std::move(coeff);
  buildoperator(coeff, all.n, [&](int row, const auto& add) {
    const View1<const int> columns = matrices::getrowidx(all, row);
    const View1<const double> values = matrices::getrowval(all, row);
    double sum = 0;
    for (const double value : values) sum += std::abs(value);
    for (int i = 1; i <= values.size(); ++i)
      if (std::abs(values(i)) > tol * sum) add(columns(i), values(i));
  });
}

} // namespace surface::transportstencil
