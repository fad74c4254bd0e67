// How the ground slopes within the cells and beside the faces.
#include "Common/src/Loops.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>

namespace surface::gridbathymetry {

namespace {

groundpoint operator-(const groundpoint& a, const groundpoint& b)
{
  return {a.x - b.x, a.y - b.y, a.z - b.z};
}

// Twice the mean height of an internal cell's ground above its lowest point.
double fallwithin(const bathymetrycell& table, double planarea)
{
  const double height = table.cellh(table.num) - table.cellh(1);
  return 2 * atleast(height - rowvolume(table, table.num) / planarea, 0.0);
}

// Centroid and mean height of the ground.
groundpoint groundof(const bathymetry& bathy, const gridgeomtype& gridgeom, int j)
{
  const double height = bathy.cellz(j) + 0.5 * bathy.cellfall(j);
  return {gridgeom.cellcentroidx(j), gridgeom.cellcentroidy(j), height};
}

// Mean of the internal cells around a node.
groundpoint groundaround(const bathymetry& bathy, const gridgeomtype& gridgeom, int node)
{
  groundpoint sum;
  int count = 0;
  for (const int j : gridgeometry::getccwcellsaroundnode(gridgeom, node)) {
    if (j > gridgeom.mi) continue;
    const groundpoint ground = groundof(bathy, gridgeom, j);
    sum = {sum.x + ground.x, sum.y + ground.y, sum.z + ground.z};
    ++count;
  }
  return {sum.x / count, sum.y / count, sum.z / count};
}

// Of a level face. It lies across a hillside, where the ground within the cells falls as far as the bed, or
// across a river between its banks, where that falls further.
constexpr double levelground = 1e-6; // facefall, ft
double tiltoflevelface(double groundfall, double bedfall) { return clamped(2 - groundfall / bedfall, 0, 1); }

// By the slope of the plane through the ground on both sides and at both ends. At the edge there is one side,
// and a single row of cells doesn't tell: it counts as a valley.
double tiltofface(const bathymetry& bathy, const gridgeomtype& gridgeom, int k)
{
  const double own = bathy.facefall(k);
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  if (own < levelground) // by the cell below it, since the slope above may be another
    return tiltoflevelface(bathy.cellfall(bathy.facedz(k) < 0 ? right : left), std::abs(bathy.facedz(k)));
  const double normx = gridgeom.facenormx(k), normy = gridgeom.facenormy(k);
  const groundpoint along = bathy.nodeground(gridgeom.facehnode(k)) - bathy.nodeground(gridgeom.facetnode(k));
  const groundpoint across = right > gridgeom.mi
                                 ? groundpoint{normx, normy, 0}
                                 : groundof(bathy, gridgeom, right) - groundof(bathy, gridgeom, left);
  // The plane's slopes are these, divided by the determinant.
  const double slopex = along.z * across.y - across.z * along.y;
  const double slopey = across.z * along.x - along.z * across.x;
  const double determinant = along.x * across.y - along.y * across.x;
  const double fall = std::abs((slopey * normx - slopex * normy) / determinant) * gridgeom.facelength(k);
  return fall > 0 ? atmost(fall / own, 1.0) : 0;
}

// By how much the ground of face k lies above the slope between its cells. Where a road crosses a valley,
// only the lowest part of the face is raised.
double crestofface(const bathymetry& bathy, const gridgeomtype& gridgeom, int k)
{
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const bathymetryface& table = bathy.bathfaces(k);
  if (right > gridgeom.mi || table.num == 0) return 0;
  const double slope = std::lerp(groundof(bathy, gridgeom, left).z, groundof(bathy, gridgeom, right).z,
                                 gridgeom.faceleftshare(k));
  const double raised = bathy.facez(k) + 0.5 * bathy.facefall(k) - slope;
  return raised > 0 ? raised * table.length / table.facewidth(1) : 0;
}

} // namespace

void findslopes(bathymetry& bathy, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.mi,
              [&](int j) { bathy.cellfall(j) = fallwithin(bathy.bathcells(j), gridgeom.cellbatha(j)); });
  foreachitem(gridgeom.n, [&](int i) { bathy.nodeground(i) = groundaround(bathy, gridgeom, i); });
  foreachitem(gridgeom.e, [&](int k) {
    // That of a level face at the mesh's edge comes with its outlet, below.
    if (gridgeom.facercell(k) <= gridgeom.mi || bathy.facefall(k) >= levelground)
      bathy.facetilt(k) = tiltofface(bathy, gridgeom, k);
    bathy.facecrest(k) = crestofface(bathy, gridgeom, k);
  });
}

void setoutletbed(bathymetry& bathy, const gridgeomtype& gridgeom, double slope, int k)
{
  const double fall = std::abs(slope) * 2 * gridgeom.facedistcentroids(k);
  bathy.cellfall(gridgeom.facercell(k)) = fall;
  if (bathy.facefall(k) < levelground)
    bathy.facetilt(k) = tiltoflevelface(bathy.cellfall(gridgeom.facelcell(k)), fall);
}

} // namespace surface::gridbathymetry
