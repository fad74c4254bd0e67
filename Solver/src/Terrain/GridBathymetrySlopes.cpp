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

// The plan area of a cell or the length of a face. High above the ground a small error of the given one would
// be a fall of feet, so a table that reaches so far tells its own.
template <class Amount>
double extentof(double lowest, double highest, double topextent, double given, const Amount& amountbelow)
{
  constexpr double harmless = 0.05; // ft, of the mean ground
  const double height = highest - lowest;
  if (std::abs(topextent - given) * height <= harmless * given) return given;
  const double lower = amountbelow(lowest + 0.5 * height), upper = amountbelow(highest) - lower;
  const bool reachesfar = lower > 0.5 * upper; // the ground ends in the lower half
  const double own = upper / (0.5 * height);
  return reachesfar && std::abs(own - given) < 0.1 * given ? own : given;
}

// Twice the mean height of an internal cell's ground above its lowest point.
double fallwithin(const bathymetrycell& table, double planarea)
{
  const double lowest = table.cellh(1), highest = table.cellh(table.num);
  const double area = extentof(lowest, highest, rowarea(table, std::max(table.num - 1, 1)), planarea,
                               [&](double h) { return gridbathcell::computebathycellvolume(table, h); });
  return 2 * atleast(highest - lowest - rowvolume(table, table.num) / area, 0.0);
}

// The same for the ground of a face.
double fallalong(const bathymetryface& table)
{
  if (table.num == 0) return 0;
  const double lowest = table.faceh(1), highest = table.faceh(table.num);
  const double length =
      extentof(lowest, highest, table.facewidth(std::max(table.num - 1, 1)), table.length,
               [&](double h) { return gridbathface::computebathfacearea(table, h, table.length); });
  const double mean = highest - table.facearea(table.num) / length;
  return atleast(2 * (mean - lowest), 0.0);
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

// A level face lies across a hillside, where the ground within the cells falls as far as the bed, or across a
// river between its banks, where that falls further.
double tiltoflevelface(double groundfall, double bedfall) { return clamped(2 - groundfall / bedfall, 0, 1); }

// The bed falls across the face to the cell below it. A level face goes by that cell, since the slope above
// may be another; the others by the slope of the plane through the ground on both sides and at both ends. At
// the edge there is one side, and a single row of cells doesn't tell: it counts as a valley. Where rounding
// may have tilted a level face, either sign of a hillside will do.
double tiltofface(const bathymetry& bathy, const gridgeomtype& gridgeom, double bedfall, int below, int k)
{
  constexpr double level = 1e-6, rounded = 0.05; // by how much a level face falls, exact and rounded, ft
  const double own = bathy.facefall(k);
  const double iflevel = own < rounded ? tiltoflevelface(bathy.cellfall(below), bedfall) : 0;
  if (own < level) return iflevel;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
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
  return atleast(fall > 0 ? atmost(fall / own, 1.0) : 0.0, iflevel);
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
    bathy.facefall(k) = fallalong(bathy.bathfaces(k));
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    const double step = bathy.facedz(k);
    if (right <= gridgeom.mi) // at the mesh's edge it comes with the outlet, below
      bathy.facetilt(k) = tiltofface(bathy, gridgeom, std::abs(step), step < 0 ? right : left, k);
    bathy.facecrest(k) = crestofface(bathy, gridgeom, k);
  });
}

void setoutletbed(bathymetry& bathy, const gridgeomtype& gridgeom, double slope, int k)
{
  const double fall = std::abs(slope) * 2 * gridgeom.facedistcentroids(k);
  bathy.cellfall(gridgeom.facercell(k)) = fall;
  bathy.facetilt(k) = tiltofface(bathy, gridgeom, fall, gridgeom.facelcell(k), k);
}

} // namespace surface::gridbathymetry
