// The whole two-dimensional geometry of a flow region.
#pragma once

#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Mesh/GridGeometryHost.h"
#include "Solver/src/Terrain/GridBathymetry.h"
#include "Solver/src/Terrain/RatingCurves.h"

#include <string_view>

namespace surface {

struct hydraulicsetuptype;

// Others point into it, so it stays where it was made.
struct geom2dtype {
  double gridnormaltol = 1.0e-10; // relative, for the face gradients
  gridgeomtype gridgeom;
  bdrygeomtype bdrygeom;
  bathymetry bathygeom;
  ratcurves ratingcurves;
  bool is_q2d_clone_test = false; // adds minor losses at a bridge: see addminorloss2dbridge

  geom2dtype() = default;
  geom2dtype(const geom2dtype&) = delete;
  geom2dtype& operator=(const geom2dtype&) = delete;
};

namespace geometry2d {

// Takes in the host's mesh in place of what the region held; its bathymetry must be set up again. A faulty
// mesh gets one line that names the subbasin and the first fault, and leaves the geometry empty: the answer
// is false.
bool initgeometry2d(geom2dtype& geom2d, const hostmesh& mesh, std::string_view subbasinname);
void allocategeometry2d(geom2dtype& geom2d);
// Keeps the tolerance and the flag.
void deallocategeometry2d(geom2dtype& geom2d);
void rescalegeometry2d(geom2dtype& geom2d, double lengthmultiplier);

void setgridnormaltolerance(geom2dtype& geom2d, double normaltolerance);
// One Manning n for each face.
void setgeometry2dfacemanning(geom2dtype& geom2d, View1<const double> fbathmanning);
// Makes pipe junctions of the faces that lie more than 100 ft above the bottom of a cell beside them.
void flagplungingfaces(const bathymetry& bathy, const gridgeomtype& gridgeom, hydraulicsetuptype& setup);

} // namespace geometry2d
} // namespace surface
