/*
 * Finds the boundary of a finished mesh and stores it in tables that lead from a boundary cell to
 * its face and inner cell, and from a face back to its boundary cell. Cells are judged by their
 * number of faces, nodes by comparing the faces and cells around them, so the neighbour lists and
 * centroids must be complete first.
 */
#include "Solver/src/Mesh/BdryGeometry.h"

#include "Common/src/Numbers.h"

namespace surface::bdrygeometry {

void initbdrygeometry(bdrygeomtype& bdrygeom, const gridgeomtype& gridgeom)
{
  allocatebdrygeometry(bdrygeom, gridgeom.m, gridgeom.n, gridgeom.e);
  for (int i = 1; i <= gridgeom.m; ++i) {
    const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, i);
    if (faces.size() != 1) continue;
    // Boundary cells lie on the right of their face, so the left cell is the inner one and the
    // distance along the normal comes out positive.
    const int face = faces(1), incell = gridgeom.facelcell(face);
    bdrygeom.iscellbdry(i) = true;
    bdrygeom.facefrombdrycell(i) = face;
    bdrygeom.bdrycellfromface(face) = i;
    bdrygeom.cellbdryicell(i) = incell;
    const double dx = gridgeom.cellcentroidx(i) - gridgeom.cellcentroidx(incell);
    const double dy = gridgeom.cellcentroidy(i) - gridgeom.cellcentroidy(incell);
    bdrygeom.cellbdrydn(i) = dx * gridgeom.facenormx(face) + dy * gridgeom.facenormy(face);
  }
  for (int k = 1; k <= gridgeom.n; ++k) {
    // Around an inner node the ring is closed and both counts agree. A boundary node with 3 inner
    // cells has 2 boundary cells as well, which makes 5 cells but only 4 faces.
    const bool isbdry =
        gridgeometry::getnumfacesaroundnode(gridgeom, k) < gridgeometry::getnumcellsaroundnode(gridgeom, k);
    bdrygeom.isnodebdry(k) = isbdry;
    bdrygeom.b += isbdry;
  }
}

void allocatebdrygeometry(bdrygeomtype& bdrygeom, int mm, int nn, int ee)
{
  // Clearing the record also sets b to 0, so initbdrygeometry can count anew on a used record.
  deallocatebdrygeometry(bdrygeom);
  bdrygeom.bdrycellfromface.allocate(ee);
  bdrygeom.facefrombdrycell.allocate(mm);
  bdrygeom.isnodebdry.allocate(nn);
  bdrygeom.cellbdryicell.allocate(mm);
  bdrygeom.cellbdrydn.allocate(mm);
  bdrygeom.iscellbdry.allocate(mm);
}

void deallocatebdrygeometry(bdrygeomtype& bdrygeom) { bdrygeom = {}; }

void rescalebdrygeometry(bdrygeomtype& bdrygeom, double lengthmultiplier)
{
  for (double& distance : bdrygeom.cellbdrydn) distance *= lengthmultiplier;
}

} // namespace surface::bdrygeometry
