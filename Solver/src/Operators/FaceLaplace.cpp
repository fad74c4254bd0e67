/*
 * Computes the Laplacian of a cell field at the faces as the net flux of its gradient out of a
 * four-cornered area around each face, divided by that area. Two corners belong to the cells on
 * either side and two to the nodes at the ends. initfacelaplace stores the diagonals and inverse
 * areas once; each evaluation then fills the node gradients from the face values and combines them
 * with the cell gradients given by the caller.
 */
#include "Solver/src/Operators/FaceLaplace.h"

#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Mesh/GridGeometryInterpolation.h"
#include "Solver/src/Operators/GridGradient.h"
#include "Solver/src/Operators/NodeInterp.h"

namespace surface::facelaplace {

namespace {

using gridgeometry::gridpoint;

// The list must not be empty, since its size is the divisor.
gridpoint meanpoint(View1<const int> points, View1<const double> x, View1<const double> y)
{
  gridpoint sum;
  for (const int i : points) {
    sum.x += x(i);
    sum.y += y(i);
  }
  return {sum.x / points.size(), sum.y / points.size()};
}

// The corner is the mean of the surrounding cell centres, not the node itself, so facedx and
// facedy generally differ from the edge of the face.
gridpoint nodecorner(const gridgeomtype& gridgeom, int i)
{
  return meanpoint(gridgeometry::getccwcellsaroundnode(gridgeom, i), gridgeom.cellx, gridgeom.celly);
}

// A boundary cell has its corner in the middle of its face k.
gridpoint cellcorner(const gridgeomtype& gridgeom, int j, int k)
{
  // Cells numbered up to mi are inner ones with nodes of their own; those above it lie behind the
  // boundary.
  if (j <= gridgeom.mi)
    return meanpoint(gridgeometry::getccwnodesaroundcell(gridgeom, j), gridgeom.nodex, gridgeom.nodey);
  gridpoint middle;
  gridgeometry::computefacecoordinate(gridgeom, k, middle.x, middle.y);
  return middle;
}

} // namespace

void initfacelaplace(facelaplacetype& facelapl, const gridgeomtype& gridgeom, const fitinterptype& interpnode)
{
  // The face loop writes into these arrays, so they need their size first.
  allocatefacelaplace(facelapl, gridgeom.e, gridgeom.m, gridgeom.n);
  initfacelaplacefv(facelapl, gridgeom);
  // Only the addresses are kept: the grid and the node interpolation must outlive facelapl.
  facelapl.gridgeom = &gridgeom;
  facelapl.interpnode = &interpnode;
}

void initfacelaplacefv(facelaplacetype& facelapl, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.e, [&](int k) { initonefacelaplacefv(facelapl, gridgeom, k); });
}

void initonefacelaplacefv(facelaplacetype& facelapl, const gridgeomtype& gridgeom, int k)
{
  const gridpoint tail = nodecorner(gridgeom, gridgeom.facetnode(k));
  const gridpoint head = nodecorner(gridgeom, gridgeom.facehnode(k));
  const gridpoint left = cellcorner(gridgeom, gridgeom.facelcell(k), k);
  const gridpoint right = cellcorner(gridgeom, gridgeom.facercell(k), k);
  facelapl.facedx(k) = head.x - tail.x;
  facelapl.facedy(k) = head.y - tail.y;
  facelapl.dualdx(k) = right.x - left.x;
  facelapl.dualdy(k) = right.y - left.y;
  // Half the cross product of the diagonals. Both nodes may have the same cells, and then no area lies
  // between.
  const double area =
      0.5 * (facelapl.dualdx(k) * facelapl.facedy(k) - facelapl.dualdy(k) * facelapl.facedx(k));
  // The 0 makes computelaplacianface answer 0 for such a face instead of dividing by zero. The
  // area is positive when the right cell lies to the right of the way from tail to head.
  facelapl.fvinva(k) = area != 0 ? 1 / area : 0;
}

void allocatefacelaplace(facelaplacetype& facelapl, int ee, int mm, int nn)
{
  deallocatefacelaplace(facelapl);
  for (Array1<double>* faces :
       {&facelapl.facedx, &facelapl.facedy, &facelapl.dualdx, &facelapl.dualdy, &facelapl.fvinva})
    faces->allocate(ee);
  for (Array1<double>* cells : {&facelapl.cellgradx, &facelapl.cellgrady}) cells->allocate(mm);
  for (Array1<double>* nodes : {&facelapl.nodegradx, &facelapl.nodegrady}) nodes->allocate(nn);
}

double computelaplacianface(const facelaplacetype& facelapl, View1<const double> cellgradx,
                            View1<const double> cellgrady, View1<const double> nodegradx,
                            View1<const double> nodegrady, int k)
{
  const gridgeomtype& gridgeom = *facelapl.gridgeom;
  const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k), left = gridgeom.facelcell(k);
  // A boundary cell lends no gradient of its own. The left one stands in, the cell differences
  // vanish, and only the node terms remain.
  const int right = gridgeom.facercell(k) <= gridgeom.mi ? gridgeom.facercell(k) : left;
  // Sums gradx dy - grady dx around the four edges, with the mean of the end values on each. The
  // terms collect into differences between opposite corners times the other diagonal; the factor
  // 0.5 of those means follows below.
  const double flux = (cellgradx(right) - cellgradx(left)) * facelapl.facedy(k) +
                      (nodegradx(tail) - nodegradx(head)) * facelapl.dualdy(k) -
                      (cellgrady(right) - cellgrady(left)) * facelapl.facedx(k) -
                      (nodegrady(tail) - nodegrady(head)) * facelapl.dualdx(k);
  // With dual (1, 0) and face (0, 1) the area is 0.5 and fvinva 2. If gradx is 1 on the left and 3
  // on the right and all else is 0, the flux is 2 and the result 2 * 0.5 * 2 = 2.
  return flux * (0.5 * facelapl.fvinva(k));
}

void computelaplacianall(facelaplacetype& facelapl, View2<const double> facevarlr,
                         View1<const double> cellgradx, View1<const double> cellgrady,
                         View1<double> facelaplvar, bool useprt, const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *facelapl.gridgeom;
  // Must precede the loop, which reads these node gradients. They live in facelapl and are
  // overwritten on each call, so two fields cannot be handled at once with the same record.
  gridgradient::computenodegradall(gridgeom, facevarlr, facelapl.nodegradx, facelapl.nodegrady, useprt,
                                   prtgrid);
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    facelaplvar(k) =
        computelaplacianface(facelapl, cellgradx, cellgrady, facelapl.nodegradx, facelapl.nodegrady, k);
  });
}

void computelaplaciandoubleall(facelaplacetype& facelapl, View2<const double> faceulr,
                               View2<const double> facevlr, View1<const double> cellugradx,
                               View1<const double> cellugrady, View1<const double> cellvgradx,
                               View1<const double> cellvgrady, View1<double> facelaplu,
                               View1<double> facelaplv, View1<double> nodelaplu, View1<double> nodelaplv,
                               bool useprt, const gridprtgeomtype* prtgrid)
{
  computelaplacianall(facelapl, faceulr, cellugradx, cellugrady, facelaplu, useprt, prtgrid);
  // Reuses the node gradients of the first call, which is finished with them; afterwards they
  // belong to the second field.
  computelaplacianall(facelapl, facevlr, cellvgradx, cellvgrady, facelaplv, useprt, prtgrid);
  // Needs both face results complete, because the node values are interpolated from them.
  nodeinterp::computenodeinterpfromfacesimple(*facelapl.gridgeom, facelaplu, facelaplv, nodelaplu, nodelaplv,
                                              useprt, prtgrid);
}

} // namespace surface::facelaplace
