// The part of a mesh on which the solver works: chosen cells, grown by layers of neighbours.
#pragma once

#include "Common/src/Arrays.h"
#include "Solver/src/Mesh/GridGeometry.h"

#include <cstdint>

namespace surface {

// Members keep the order of the mesh, so internal cells come first. In the maps from the mesh, members hold
// their partial number, others 0 or less.
struct gridprtgeomtype {
  int prtm = 0;  // cells
  int prtmi = 0; // internal cells
  int prtn = 0;  // nodes
  int prte = 0;  // faces
  Array1<int> prtcellfromcell;
  Array1<int> cellfromprtcell;
  Array1<int> prtfacefromface;
  Array1<int> facefromprtface;
  Array1<int> prtnodefromnode;
  Array1<int> nodefromprtnode;
};

namespace gridpartialgeometry {

// Room for the maps from a mesh of so many cells, nodes and faces.
void allocategridprtgeometry(gridprtgeomtype& gridprtgeom, int mm, int nn, int ee);
void deallocategridprtgeometry(gridprtgeomtype& gridprtgeom);

// Builds the partial grid from the cells that prtcellfromcell marks with 1 (all others 0), and so many layers
// of neighbours. False when it would take in more cells than allowed: then the record must be marked afresh.
bool initprtdynamic(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom,
                    View1<const std::uint8_t> iscellbdry, int bufferiterations, int maxprtcellsallowed);

} // namespace gridpartialgeometry
} // namespace surface
