// A mesh as the host describes it, and its way into a region.
#pragma once

#include "Common/src/Arrays.h"
#include "Solver/src/Mesh/GridGeometry.h"

#include <string>

namespace surface {

// Views of the host's arrays. An info column tells where an item's list begins and how long it is. All lists
// run counter-clockwise. The host counts positions, cells, nodes and faces from 0: countfromone comes first.
struct hostmesh {
  int numcellsint = 0;
  View2<const double> cellcoord;  // 2 x cells: x, y of the cell's point
  View1<const double> cellbatha;  // cells: plan area
  View2<int> cellfaceorieninfo;   // 2 x cells
  View2<int> cellfaceorienval;    // 2 x cell faces: face, 1 where the cell is its left cell or -1 its right
  View2<int> cellnodeidx;         // most nodes of a cell x cells, filled up with numbers below the first
  View2<const double> nodecoord;  // 2 x nodes
  View2<int> nodecellinfo;        // 2 x nodes
  View1<int> nodecellval;         // cells
  View2<int> nodefaceorieninfo;   // 2 x nodes
  View2<int> nodefaceorienval;    // 2 x cell faces: face, 1 or -1
  View2<const double> facenormal; // 2 x faces: unit normal from the left cell to the right cell
  View1<const double> facelength; // faces
  View2<int> facenodeidx;         // 2 x faces: tail, head
};

// A position or number of the host's. The greatest wraps to one that no mesh has.
inline int countedfromone(int index) { return int(unsigned(index) + 1U); }

namespace gridgeometry {

// Adds 1 to all positions and numbers, in the host's arrays.
void countfromone(const hostmesh& mesh);

// Whether column i of an info array names a part of a list with so many entries. An empty one may begin
// anywhere.
bool islist(View2<const int> info, int i, int entries);

// The first fault of a mesh that counts from 1, as a line may end with it; empty for a sound mesh.
std::string meshfault(const hostmesh& mesh);
// The first fault that only the finished mesh shows: cells without area, faces without length, centroids that
// a face does not separate.
std::string meshfault(const gridgeomtype& gridgeom);

} // namespace gridgeometry
} // namespace surface
