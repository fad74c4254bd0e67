/*
 * Sums face values times outward normals around a polygon and divides by its area, for cells over
 * their own sides and for nodes over the ring that joins the points of the surrounding cells. The
 * procedures for one cell or node do the work; those for all only choose which ones to visit, and
 * those for two components run the scalar one twice. The limited variants first take the plain
 * cell gradient, then shrink it by a single factor found from the neighbours' cell values. Nothing
 * is kept between calls: results go straight into the caller's arrays.
 */
#include "Solver/src/Operators/GridGradient.h"

#include "Common/src/Numbers.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::gridgradient {

namespace {

// Serves first as the running sum over the edges, then as the gradient once that sum is divided by
// the area.
struct gradient {
  double x = 0;
  double y = 0;
};

// Adds what an edge from one corner to the next carries; (dy, -dx) is its outward normal times its length.
void addedge(gradient& sum, double value, double dx, double dy)
{
  // The signs hold for a ring run counterclockwise: the bottom edge of a unit square has dx = 1
  // and dy = 0, and its outward normal is (0, -1).
  sum.x += value * dy;
  sum.y -= value * dx;
}

// Of a cell with water.
gradient cellgradient(const gridgeomtype& gridgeom, View2<const double> facevalslr, int j)
{
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto sides = gridgeometry::getccwfaceleftrightaroundcell(gridgeom, j);
  const auto dxs = gridgeometry::getccwfacedxsaroundcell(gridgeom, j);
  const auto dys = gridgeometry::getccwfacedysaroundcell(gridgeom, j);
  gradient sum;
  // The four lists run in step from 1, so entry i of each belongs to the same face. For the field
  // x on a unit square, the right edge adds 1 * 1 to sum.x and the left one 0 * -1, while top and
  // bottom, both 0.5, cancel in sum.y: the gradient is (1, 0).
  for (int i = 1; i <= faces.size(); ++i) addedge(sum, facevalslr(sides(i), faces(i)), dxs(i), dys(i));
  return {sum.x * gridgeom.cellainv(j), sum.y * gridgeom.cellainv(j)};
}

bool hasgradient(const gridgeomtype& gridgeom, View1<const double> cellvol, int j)
{
  // Fewer than three sides enclose no polygon, so such a cell gets zero, as a dry one does.
  return gridgeometry::getnumfacesaroundcell(gridgeom, j) > 2 && cellvol(j) > 0;
}

// The greatest factor up to 1 that keeps the gradient between the values of the cells.
double limit(const gridgeomtype& gridgeom, View1<const double> cellvol, View1<const double> facearea,
             View1<const double> cellvar, gradient slope, int j)
{
  constexpr double closedfacearea = 1.0e-10;
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
  double factor = 1;
  for (int i = 1; i <= faces.size(); ++i) {
    const int jn = cells(i);
    // A neighbour that is dry or behind a closed face sets no bound; if that holds for all of
    // them, the factor stays 1.
    if (!(cellvol(jn) > 0 && facearea(faces(i)) > closedfacearea)) continue;
    // Only half the way to the neighbour's centroid. On a linear field the prediction is thus half
    // the rise, and limiting sets in only beyond twice that slope.
    const double rx = 0.5 * (gridgeom.cellcentroidx(jn) - gridgeom.cellcentroidx(j));
    const double ry = 0.5 * (gridgeom.cellcentroidy(jn) - gridgeom.cellcentroidy(j));
    const double predicted = rx * slope.x + ry * slope.y;
    const double rise = cellvar(jn) - cellvar(j);
    // The rise counts only if it has the sign of the prediction; otherwise the bound is 0 and the
    // gradient vanishes. With cell values 2 here and 3 next door, a prediction of 4 has bound 1
    // and gives the factor 0.25; with 1 next door, the factor is 0.
    const double bound = predicted > 0 ? atleast(rise, 0.0) : atmost(rise, 0.0);
    // The division is never by zero, since predicted is larger in size than bound. Both point the
    // same way, so the ratio lies between 0 and 1, and the strictest neighbour decides.
    if (std::abs(predicted) > std::abs(bound)) factor = atmost(bound / predicted, factor);
  }
  return factor;
}

} // namespace

void computecellgradone(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                        View1<const double> cellvol, View1<double> cellgradx, View1<double> cellgrady, int j)
{
  // Starts at zero and is stored in either case, so a cell that has fallen dry loses the gradient
  // of an earlier call.
  gradient slope;
  if (hasgradient(gridgeom, cellvol, j)) slope = cellgradient(gridgeom, facevalslr, j);
  cellgradx(j) = slope.x;
  cellgrady(j) = slope.y;
}

void computecellgradall(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                        View1<const double> cellvol, View1<double> cellgradx, View1<double> cellgrady,
                        bool useprt, const gridprtgeomtype* prtgrid)
{
  // Each visit writes entry j of the results and reads none of them, so the order of the cells
  // does not matter.
  foreachinternalcell(gridgeom, useprt, prtgrid, [&](int j) {
    computecellgradone(gridgeom, facevalslr, cellvol, cellgradx, cellgrady, j);
  });
}

void computecellgraddoubleone(const gridgeomtype& gridgeom, View2<const double> faceulr,
                              View2<const double> facevlr, View1<const double> cellvol,
                              View1<double> cellugradx, View1<double> cellugrady, View1<double> cellvgradx,
                              View1<double> cellvgrady, int j)
{
  computecellgradone(gridgeom, faceulr, cellvol, cellugradx, cellugrady, j);
  computecellgradone(gridgeom, facevlr, cellvol, cellvgradx, cellvgrady, j);
}

void computecellgraddoubleall(const gridgeomtype& gridgeom, View2<const double> faceulr,
                              View2<const double> facevlr, View1<const double> cellvol,
                              View1<double> cellugradx, View1<double> cellugrady, View1<double> cellvgradx,
                              View1<double> cellvgrady, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachinternalcell(gridgeom, useprt, prtgrid, [&](int j) {
    computecellgraddoubleone(gridgeom, faceulr, facevlr, cellvol, cellugradx, cellugrady, cellvgradx,
                             cellvgrady, j);
  });
}

void computecellgradlimone(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                           View1<const double> cellvol, View1<const double> facearea,
                           View1<const double> cellvar, View1<double> cellgradx, View1<double> cellgrady,
                           int j)
{
  gradient slope;
  if (hasgradient(gridgeom, cellvol, j)) {
    slope = cellgradient(gridgeom, facevalslr, j);
    // The faces give the slope and the cells its bounds, so cellvar must hold the same field as
    // facevalslr. One factor for x and y shortens the gradient without turning it.
    const double factor = limit(gridgeom, cellvol, facearea, cellvar, slope, j);
    slope = {factor * slope.x, factor * slope.y};
  }
  cellgradx(j) = slope.x;
  cellgrady(j) = slope.y;
}

void computecellgradlimall(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                           View1<const double> cellvol, View1<const double> facearea,
                           View1<const double> cellvar, View1<double> cellgradx, View1<double> cellgrady,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachinternalcell(gridgeom, useprt, prtgrid, [&](int j) {
    computecellgradlimone(gridgeom, facevalslr, cellvol, facearea, cellvar, cellgradx, cellgrady, j);
  });
}

void computecellgradlimdoubleone(const gridgeomtype& gridgeom, View2<const double> faceulr,
                                 View2<const double> facevlr, View1<const double> cellvol,
                                 View1<const double> facearea, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> cellugradx,
                                 View1<double> cellugrady, View1<double> cellvgradx, View1<double> cellvgrady,
                                 int j)
{
  // Each component finds its own factor, so the gradient of u may be cut while that of v stays
  // whole.
  computecellgradlimone(gridgeom, faceulr, cellvol, facearea, cellu, cellugradx, cellugrady, j);
  computecellgradlimone(gridgeom, facevlr, cellvol, facearea, cellv, cellvgradx, cellvgrady, j);
}

void computecellgradlimdoubleall(const gridgeomtype& gridgeom, View2<const double> faceulr,
                                 View2<const double> facevlr, View1<const double> cellvol,
                                 View1<const double> facearea, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> cellugradx,
                                 View1<double> cellugrady, View1<double> cellvgradx, View1<double> cellvgrady,
                                 bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachinternalcell(gridgeom, useprt, prtgrid, [&](int j) {
    computecellgradlimdoubleone(gridgeom, faceulr, facevlr, cellvol, facearea, cellu, cellv, cellugradx,
                                cellugrady, cellvgradx, cellvgrady, j);
  });
}

void computenodegradone(const gridgeomtype& gridgeom, View2<const double> facevalslr, View1<double> nodegradx,
                        View1<double> nodegrady, int i)
{
  const auto faces = gridgeometry::getccwfacesaroundnode(gridgeom, i);
  const auto dxs = gridgeometry::getccwdualdxsaroundnode(gridgeom, i);
  const auto dys = gridgeometry::getccwdualdysaroundnode(gridgeom, i);
  gradient sum;
  // Over a closed ring these add up to zero. Over an open one they give the missing edge, which
  // runs back by (-width, -height). With it a constant field c has gradient zero: the edges sum to
  // c * (height, -width), and the closing one, with the mean of the first and last face as its
  // value, takes that away.
  double width = 0, height = 0; // from the first point of the ring to the last
  for (int k = 1; k <= faces.size(); ++k) {
    // Edge k of the ring joins the cells on both sides of face k, so the value on that face stands
    // for the edge.
    addedge(sum, facevalslr(1, faces(k)), dxs(k), dys(k));
    width += dxs(k);
    height += dys(k);
  }
  // At the boundary the ring is open, and the edge back to its first point is missing.
  if (!faces.empty() && faces.size() < gridgeometry::getnumcellsaroundnode(gridgeom, i))
    addedge(sum, 0.5 * (facevalslr(1, faces(1)) + facevalslr(1, faces(faces.size()))), -width, -height);
  nodegradx(i) = sum.x * gridgeom.nodeainv(i);
  nodegrady(i) = sum.y * gridgeom.nodeainv(i);
}

void computenodegradall(const gridgeomtype& gridgeom, View2<const double> facevalslr, View1<double> nodegradx,
                        View1<double> nodegrady, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachnode(gridgeom, useprt, prtgrid,
              [&](int i) { computenodegradone(gridgeom, facevalslr, nodegradx, nodegrady, i); });
}

} // namespace surface::gridgradient
