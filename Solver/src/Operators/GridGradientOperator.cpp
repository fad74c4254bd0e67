/*
 * Lays out sparse gradient matrices whose rows list the faces around each cell or node.
 */
#include "Solver/src/Operators/GridGradientOperator.h"

namespace surface::gridgradient {

namespace {

void init(gridgradtype& gridgrad, const gridgeomtype& gridgeom, const Lists<int>& faces)
{
  deallocategridgrad(gridgrad);
  // Sorting comes before the copy, so that both matrices share the final pattern. The mesh is kept
  // by pointer and must outlive the operator.
  matrices::hardbuildmatrix(gridgrad.gradcoeffx, faces.start, faces.items);
  matrices::sortja(gridgrad.gradcoeffx);
  matrices::softcopystr(gridgrad.gradcoeffy, gridgrad.gradcoeffx);
  gridgrad.gridgeom = &gridgeom;
}

} // namespace

void initcellgrad(gridgradtype& cellgrad, const gridgeomtype& gridgeom)
{
  init(cellgrad, gridgeom, gridgeom.celldata.ccwfaces);
}

void initnodegrad(gridgradtype& nodegrad, const gridgeomtype& gridgeom)
{
  init(nodegrad, gridgeom, gridgeom.nodedata.ccwfaces);
}

void deallocategridgrad(gridgradtype& gridgrad) { gridgrad = gridgradtype(); }

} // namespace surface::gridgradient
