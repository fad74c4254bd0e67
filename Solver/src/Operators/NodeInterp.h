// Velocities around the nodes from those of the faces.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

#include <cstdint>

namespace surface {

struct gridprtgeomtype;

namespace nodeinterp {

// One value for each cell around a node: the mean over the faces that water joins, weighted by their inverse
// length. It never reaches across a dry face, which counts with the side that looks into the water.
void computeinterpwetnodes(const gridgeomtype& gridgeom, View1<const double> areafaces,
                           View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                           View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                           const gridprtgeomtype* prtgrid);
void avgonewetnode(const gridgeomtype& gridgeom, View1<const double> areafaces,
                   View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                   View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, int i);

} // namespace nodeinterp
} // namespace surface
