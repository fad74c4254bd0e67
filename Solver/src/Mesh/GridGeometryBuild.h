// How a mesh record is built from the host's arrays. Every pass trusts its data and writes each item by
// itself, so the result does not depend on the threads.
#pragma once

#include "Common/src/Arrays.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Mesh/GridGeometryHost.h"

namespace surface::gridgeometry {

// The whole record, from a sound mesh that counts from 1.
void initgridgeometry2d(gridgeomtype& gridgeom, const hostmesh& mesh);

// The neighbourhoods of the cells, the cells of the faces and the number of internal cells.
void initgridgeomcelldata(gridgeomtype& gridgeom, View2<const int> cellfaceorieninfo,
                          View2<const int> cellfaceorienval, View2<const int> cellnodeidx);
// The neighbourhoods of the nodes, nodeainv and maxcn.
void initgridgeomnodedata(gridgeomtype& gridgeom, View2<const int> nodecellinfo, View1<const int> nodecellval,
                          View2<const int> nodefaceorieninfo, View2<const int> nodefaceorienval);

void computecellccwindexaroundccwnodesall(gridgeomtype& gridgeom);

void computecellareaall(gridgeomtype& gridgeom);
double computecellarea(const gridgeomtype& gridgeom, int cell);
void computecellcentroidall(gridgeomtype& gridgeom);
void computecellcentroid(gridgeomtype& gridgeom, int j);
// Needs the centroids.
void computefacedistcentroidsandalphasall(gridgeomtype& gridgeom);
void computefacedistcentroidsandalphas(gridgeomtype& gridgeom, int k);

} // namespace surface::gridgeometry
