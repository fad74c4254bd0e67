// The gradient at a face across the line between its two cells, from the cells around its two nodes.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

namespace surface::crossgradient {

// The cells around one node of a face. Each weighs by the piece of the polygon's outline that belongs to it,
// here measured along (dx, dy).
struct cellring {
  const gridgeomtype& gridgeom;
  View1<const int> cells;
  double dx;
  double dy;

  double weight(int i) const
  {
    if (i == 0 || cells.size() < 3) return 0;
    const int next = cells(i < cells.size() ? i + 1 : 1), previous = cells(i > 1 ? i - 1 : cells.size());
    return -0.5 * (dx * (gridgeom.cellx(next) - gridgeom.cellx(previous)) +
                   dy * (gridgeom.celly(next) - gridgeom.celly(previous)));
  }
};

// Calls add(cell, coefficient) once for each cell that has a say in factor times the gradient along
// (-dy, dx) at face k: Green-Gauss over the two polygons through the points of the cells.
void addcrossgradient(const gridgeomtype& gridgeom, int k, double dx, double dy, double factor,
                      const auto& add)
{
  const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
  const double scale = factor / (1 / gridgeom.nodeainv(tail) + 1 / gridgeom.nodeainv(head));
  const cellring tailring{gridgeom, gridgeometry::getccwcellsaroundnode(gridgeom, tail), dx, dy};
  const cellring headring{gridgeom, gridgeometry::getccwcellsaroundnode(gridgeom, head), dx, dy};
  const auto addcell = [&](int cell, double weight) {
    if (weight != 0) add(cell, scale * weight);
  };
  for (int i = 1; i <= tailring.cells.size(); ++i) {
    const int cell = tailring.cells(i);
    addcell(cell, tailring.weight(i) + headring.weight(gridgeometry::placearoundnode(gridgeom, cell, head)));
  }
  for (int i = 1; i <= headring.cells.size(); ++i)
    if (gridgeometry::placearoundnode(gridgeom, headring.cells(i), tail) == 0)
      addcell(headring.cells(i), headring.weight(i));
}

} // namespace surface::crossgradient
