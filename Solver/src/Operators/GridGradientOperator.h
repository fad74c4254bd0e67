// Gradients as sparse operators over the faces of a mesh.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

// A row for each cell, boundary cells included, or for each node, with an entry for each face around it.
struct gridgradtype {
  dmatrix gradcoeffx; // owns the pattern
  dmatrix gradcoeffy; // shares it
  const gridgeomtype* gridgeom = nullptr;
};

namespace gridgradient {

inline int getcellgradnz(const gridgeomtype& gridgeom) { return gridgeom.celldata.ccwfaces.items.size(); }
inline int getnodegradnz(const gridgeomtype& gridgeom) { return gridgeom.nodedata.ccwfaces.items.size(); }

// Only the pattern; the weights are the caller's.
void initcellgrad(gridgradtype& cellgrad, const gridgeomtype& gridgeom);
void initnodegrad(gridgradtype& nodegrad, const gridgeomtype& gridgeom);
void deallocategridgrad(gridgradtype& gridgrad);

} // namespace gridgradient
} // namespace surface
