// How the ground leads water through the cells and over the faces.
#include "Common/src/Loops.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>
#include <tuple>

namespace surface::gridbathymetry {

namespace {

groundpoint operator-(const groundpoint& a, const groundpoint& b)
{
  return {a.x - b.x, a.y - b.y, a.z - b.z};
}

// Centroid and mean height of the ground.
groundpoint groundof(const bathymetry& bathy, const gridgeomtype& gridgeom, int j)
{
  const bathymetrycell& table = bathy.bathcells(j);
  const double height = table.cellh(table.num) - table.cellvol(table.num) / gridgeom.cellbatha(j);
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

// By the slope of the plane through the ground on both sides and at both ends. At the edge there is one side,
// and a single row of cells doesn't tell: it counts as a valley.
double tiltofface(const bathymetry& bathy, const gridgeomtype& gridgeom, int k)
{
  constexpr double levelground = 1e-6; // ft
  const double own = bathy.facefall(k);
  if (own < levelground) return 1;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const double normx = gridgeom.facenormx(k), normy = gridgeom.facenormy(k);
  const groundpoint along = bathy.nodeground(gridgeom.facehnode(k)) - bathy.nodeground(gridgeom.facetnode(k));
  const groundpoint across = right > gridgeom.mi
                                 ? groundpoint{normx, normy, 0}
                                 : groundof(bathy, gridgeom, right) - groundof(bathy, gridgeom, left);
  const double slopex = along.z * across.y - across.z * along.y,
               slopey = across.z * along.x - along.z * across.x;
  const double fall =
      std::abs((slopey * normx - slopex * normy) / (along.x * across.y - along.y * across.x)) *
      gridgeom.facelength(k);
  return fall > 0 ? atmost(fall / own, 1.0) : 0;
}

double distance(const groundpoint& a, const groundpoint& b) { return std::hypot(a.x - b.x, a.y - b.y); }

groundpoint middleofface(const gridgeomtype& gridgeom, int k)
{
  const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
  return {0.5 * (gridgeom.nodex(tail) + gridgeom.nodex(head)),
          0.5 * (gridgeom.nodey(tail) + gridgeom.nodey(head))};
}

// The lowest face by which cell j lets water out, or 0. Where two begin at one corner, their places decide,
// and not the mesh's numbers.
int lowestwayout(const bathymetry& bathy, const gridgeomtype& gridgeom, int j)
{
  int lowest = 0;
  std::tuple<double, double, double> least;
  for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const int other = gridgeom.facelcell(k) + gridgeom.facercell(k) - j;
    if (other <= gridgeom.mi && bathy.cellz(other) >= bathy.cellz(j)) continue;
    const groundpoint middle = middleofface(gridgeom, k);
    const std::tuple rank(bathy.facez(k), middle.x, middle.y);
    if (lowest > 0 && rank >= least) continue;
    lowest = k;
    least = rank;
  }
  return lowest;
}

} // namespace

void findways(bathymetry& bathy, const gridgeomtype& gridgeom)
{
  const int mi = gridgeom.mi;
  // A creek leaves each cell by its lowest face, and comes from the farthest neighbour that it leaves to
  // here. Where it springs, the cell's middle lies halfway.
  const View1<int> outlets = bathy.celloutlet;
  foreachitem(mi, [&](int j) { outlets(j) = lowestwayout(bathy, gridgeom, j); });
  foreachitem(mi, [&](int j) {
    const groundpoint middle{gridgeom.cellcentroidx(j), gridgeom.cellcentroidy(j)};
    const groundpoint end = outlets(j) > 0 ? middleofface(gridgeom, outlets(j)) : middle;
    double way = 0, fall = largestnumber;
    for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
      const int other = gridgeom.facelcell(k) + gridgeom.facercell(k) - j;
      const double length = distance(middleofface(gridgeom, k), end);
      if (other > mi || outlets(other) != k || length < way) continue;
      const double step = std::abs(bathy.facedz(k));
      fall = length > way ? step : atmost(step, fall);
      way = length;
    }
    bathy.cellway(j) = way > 0 ? way : 2 * distance(middle, end);
    bathy.cellfall(j) = fall;
  });

  foreachitem(gridgeom.n, [&](int i) { bathy.nodeground(i) = groundaround(bathy, gridgeom, i); });
  foreachitem(gridgeom.e, [&](int k) { bathy.facetilt(k) = tiltofface(bathy, gridgeom, k); });
}

} // namespace surface::gridbathymetry
