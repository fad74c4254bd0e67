// The boundary of a mesh: which cells lie behind it, and how far.
#pragma once

#include "Common/src/Arrays.h"
#include "Solver/src/Mesh/GridGeometry.h"

#include <cstdint>

namespace surface {

// A boundary cell is a cell with exactly one face. Entries of other cells and faces are 0.
struct bdrygeomtype {
  int b = 0;                       // boundary nodes
  Array1<int> bdrycellfromface;    // for each face: its boundary cell
  Array1<int> facefrombdrycell;    // for each cell: its boundary face
  Array1<std::uint8_t> isnodebdry; // for each node
  Array1<int> cellbdryicell;       // for each cell: the inner cell on the other side of the boundary face
  Array1<double> cellbdrydn;       // from the inner cell's centroid to the boundary cell's, along the normal
  Array1<std::uint8_t> iscellbdry; // for each cell
};

namespace bdrygeometry {

void initbdrygeometry(bdrygeomtype& bdrygeom, const gridgeomtype& gridgeom);
void allocatebdrygeometry(bdrygeomtype& bdrygeom, int mm, int nn, int ee);
void deallocatebdrygeometry(bdrygeomtype& bdrygeom);
void rescalebdrygeometry(bdrygeomtype& bdrygeom, double lengthmultiplier);

} // namespace bdrygeometry
} // namespace surface
