/*
 * Builds, rescales and empties the geometry of a flow region by handing each step to the code of
 * its four parts. The host's mesh fills only the grid and then the boundaries, which are derived
 * from the grid; bathymetry and rating curves are left empty. The search for plunging faces needs
 * grid and bathymetry to be complete, and passes its list on to the hydraulic setup.
 */
#include "Solver/src/Setup/Geometry2d.h"

#include "Common/src/Log.h"
#include "Common/src/Text.h"
#include "Solver/src/Mesh/GridGeometryBuild.h"
#include "Solver/src/Setup/HydraulicSetup.h"

namespace surface::geometry2d {

bool initgeometry2d(geom2dtype& geom2d, const hostmesh& mesh, std::string_view subbasinname)
{
  printline("DEBUG: INITGeometry2D");
  allocategeometry2d(geom2d);
  printline("DEBUG: ALLOCATEGeometry2D: Pass");
  // The mesh is checked before anything is built from it, and the finished grid once more.
  std::string fault = gridgeometry::meshfault(mesh);
  if (fault.empty()) {
    gridgeometry::initgridgeometry2d(geom2d.gridgeom, mesh);
    fault = gridgeometry::meshfault(geom2d.gridgeom);
  }
  if (!fault.empty()) {
    deallocategeometry2d(geom2d);
    printline("ERROR: INITGeometry2D: The mesh of subbasin ", trimmed(subbasinname),
              " is refused (numbers count from 1):", fault);
    return false;
  }
  printline("DEBUG: INITGridGeometry2D: Pass");
  bdrygeometry::initbdrygeometry(geom2d.bdrygeom, geom2d.gridgeom);
  printline("DEBUG: INITBdryGeometry: Pass");
  return true;
}

void allocategeometry2d(geom2dtype& geom2d) { deallocategeometry2d(geom2d); }

void deallocategeometry2d(geom2dtype& geom2d)
{
  gridgeometry::deallocategridgeometry(geom2d.gridgeom);
  bdrygeometry::deallocatebdrygeometry(geom2d.bdrygeom);
  gridbathymetry::deallocatebath(geom2d.bathygeom);
  ratingcurves::deallocateratingcurves(geom2d.ratingcurves);
}

void rescalegeometry2d(geom2dtype& geom2d, double lengthmultiplier)
{
  // One multiplier must reach all four parts, or their lengths would be in different units.
  gridgeometry::rescalegridgeometry(geom2d.gridgeom, lengthmultiplier);
  bdrygeometry::rescalebdrygeometry(geom2d.bdrygeom, lengthmultiplier);
  gridbathymetry::rescalebath(geom2d.bathygeom, lengthmultiplier);
  ratingcurves::rescaleratingcurves(geom2d.ratingcurves, lengthmultiplier);
}

void setgridnormaltolerance(geom2dtype& geom2d, double normaltolerance)
{
  geom2d.gridnormaltol = normaltolerance;
}

void setgeometry2dfacemanning(geom2dtype& geom2d, View1<const double> fbathmanning)
{
  gridbathymetry::setbathfacemanningall(geom2d.bathygeom, fbathmanning);
}

void flagplungingfaces(const bathymetry& bathy, const gridgeomtype& gridgeom, hydraulicsetuptype& setup)
{
  constexpr double plunge = 100; // ft from the face down to the bottom of a cell
  Array1<int> plungefaces(gridgeom.e);
  int num = 0;
  for (int j = 1; j <= gridgeom.e; ++j) {
    const int left = gridgeom.facelcell(j), right = gridgeom.facercell(j);
    // One deep side is enough: a face at 250 between bottoms at 240 and 145 drops 105 on the right
    // and is listed, once. A drop of exactly 100 is not.
    if (bathy.facez(j) - bathy.cellz(left) > plunge || bathy.facez(j) - bathy.cellz(right) > plunge)
      plungefaces(++num) = j;
  }
  // An empty list is passed on too, since it clears the junctions of an earlier call.
  hydraulicsetup::sethydraulicsfacebdrypnjnct(setup, plungefaces.view().part(1, num));
}

} // namespace surface::geometry2d
