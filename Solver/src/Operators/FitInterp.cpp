/*
 * Turns normal components on faces into a vector at a node or cell by weighted least squares.
 * Set-up sums the products of the normals around each point into a 2 by 2 matrix and keeps it over
 * its determinant. Nodes go on to two sparse maps from face values to components, so that
 * evaluating a node takes two row products, while cells solve with the stored matrix each time.
 * One fitinterptype serves either nodes or cells, since its arrays are sized for one of them, and
 * set-up must come before evaluation.
 */
#include "Solver/src/Operators/FitInterp.h"

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/OperatorRows.h"

#include <cmath>

namespace surface::fitinterp {

namespace {

// The faces around a node or cell.
struct stencil {
  // A reference and views, so the mesh must outlive the stencil; here one lasts for a single
  // point.
  const gridgeomtype& gridgeom;
  View1<const int> faces;
  View1<const double> weights;

  // The weighted normal of face k: times the value on the face, it is the face's part in the
  // right-hand side.
  double x(int k) const { return weights(k) * gridgeom.facenormx(k); }
  double y(int k) const { return weights(k) * gridgeom.facenormy(k); }
};

stencil aroundnode(const gridgeomtype& gridgeom, int i)
{
  return {gridgeom, gridgeometry::getccwfacesaroundnode(gridgeom, i), gridgeom.facelengthinv};
}

stencil aroundcell(const gridgeomtype& gridgeom, int j)
{
  return {gridgeom, gridgeometry::getccwfacesaroundcell(gridgeom, j), gridgeom.facelength};
}

void initpoint(fitinterptype& interp, const stencil& around, int point)
{
  // Minimising the sum of weight * (u * nx + v * ny - value)^2 leads to a11 * u + a12 * v = b1 and
  // a12 * u + a22 * v = b2.
  double a11 = 0, a12 = 0, a22 = 0;
  for (const int k : around.faces) {
    a11 += around.x(k) * around.gridgeom.facenormx(k);
    a12 += around.x(k) * around.gridgeom.facenormy(k);
    a22 += around.y(k) * around.gridgeom.facenormy(k);
  }
  const double determinant = a11 * a22 - a12 * a12, trace = a11 + a22;
  // Set against the squared trace, the test does not depend on the scale of the weights. Normals
  // (1, 0) and (0, 1) of weight 1 give determinant 1 and trace 2, far above the limit; parallel
  // normals give determinant 0.
  if (determinant > 1.0e-12 * trace * trace) {
    interp.coeffa11(point) = a11 / determinant;
    interp.coeffa12(point) = a12 / determinant;
    interp.coeffa22(point) = a22 / determinant;
  } else {
    // For unit normals along one direction n, the right-hand side is trace * q * n, with q the
    // mean value along n, so dividing by the trace leaves q * n. A point without faces has trace 0
    // and gets the zero vector.
    interp.coeffa11(point) = interp.coeffa22(point) = trace > 0 ? 1 / trace : 0;
    interp.coeffa12(point) = 0;
  }
}

// The solution of the normal equations for the right-hand side (b1, b2).
double solveu(const fitinterptype& interp, int point, double b1, double b2)
{
  // In the inverse of a 2 by 2 matrix the diagonal entries change places, so a22 goes with b1 here
  // and a11 with b2 in solvev.
  return interp.coeffa22(point) * b1 - interp.coeffa12(point) * b2;
}
double solvev(const fitinterptype& interp, int point, double b1, double b2)
{
  return interp.coeffa11(point) * b2 - interp.coeffa12(point) * b1;
}

void initmap(const fitinterptype& interp, const gridgeomtype& gridgeom, dmatrix& map, decltype(solveu)* solve)
{
  buildoperator(map, gridgeom.n, [&](int i, const auto& add) {
    const stencil around = aroundnode(gridgeom, i);
    for (const int k : around.faces) {
      // The answer to a value of 1 on face k and 0 on the others. The fit is linear, so these
      // weights times the face values add up to the full solution.
      const double weight = solve(interp, i, around.x(k), around.y(k));
      // Leaves out faces that add nothing but rounding, such as one with normal (1, 0) in the map
      // for v where a12 is 0.
      if (std::abs(weight) > 1.0e-15) add(k, weight);
    }
  });
}

void fit(const fitinterptype& interp, const stencil& around, View1<const double> nvalfaces, View1<double> u,
         View1<double> v, int point)
{
  double b1 = 0, b2 = 0;
  for (const int k : around.faces) {
    b1 += around.x(k) * nvalfaces(k);
    b2 += around.y(k) * nvalfaces(k);
  }
  u(point) = solveu(interp, point, b1, b2);
  v(point) = solvev(interp, point, b1, b2);
}

} // namespace

void initfitinterpnodes(fitinterptype& interp, const gridgeomtype& gridgeom)
{
  // The order matters: allocation drops the old maps, and the new ones need the coefficients of
  // all nodes.
  allocatefitinterp(interp, gridgeom.n);
  foreachitem(gridgeom.n, [&](int i) { initfitinterponenode(interp, gridgeom, i); });
  initfitinterponenodedev(interp, gridgeom, interp.coeffu, interp.coeffv);
}

void initfitinterponenode(fitinterptype& interp, const gridgeomtype& gridgeom, int i)
{
  initpoint(interp, aroundnode(gridgeom, i), i);
}

void initfitinterponenodedev(const fitinterptype& interp, const gridgeomtype& gridgeom, dmatrix& coeffu,
                             dmatrix& coeffv)
{
  // Builds the rows of all n nodes. Only the three coefficient arrays of interp are read, so the
  // targets may be its own maps.
  initmap(interp, gridgeom, coeffu, solveu);
  initmap(interp, gridgeom, coeffv, solvev);
}

void initfitinterpcells(fitinterptype& interp, const gridgeomtype& gridgeom)
{
  allocatefitinterp(interp, gridgeom.m);
  foreachitem(gridgeom.m, [&](int j) { initfitinterponecell(interp, gridgeom, j); });
}

void initfitinterponecell(fitinterptype& interp, const gridgeomtype& gridgeom, int j)
{
  initpoint(interp, aroundcell(gridgeom, j), j);
}

void allocatefitinterp(fitinterptype& interp, int num)
{
  deallocatefitinterp(interp);
  for (Array1<double>* coeff : {&interp.coeffa11, &interp.coeffa12, &interp.coeffa22}) coeff->allocate(num);
}

void deallocatefitinterp(fitinterptype& interp, bool)
{
  for (Array1<double>* coeff : {&interp.coeffa11, &interp.coeffa12, &interp.coeffa22}) coeff->release();
  for (dmatrix* map : {&interp.coeffu, &interp.coeffv}) matrices::harddeallocatematrix(*map);
}

void computefitinterpnodes(const fitinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> nvalfaces, View1<double> nodeu, View1<double> nodev,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachnode(gridgeom, useprt, prtgrid,
              [&](int i) { computefitinterponenode(interp, gridgeom, nvalfaces, nodeu, nodev, i); });
}

void computefitinterponenode(const fitinterptype& interp, const gridgeomtype&, View1<const double> nvalfaces,
                             View1<double> nodeu, View1<double> nodev, int i)
{
  computefitinterponenodedev(interp, nvalfaces, nodeu(i), nodev(i), i);
}

void computefitinterponenodedev(const fitinterptype& interp, View1<const double> nvalfaces, double& nodeu,
                                double& nodev, int i)
{
  // Reads only the maps, which initfitinterpnodes must have built.
  nodeu = matrices::prodentry_mv(interp.coeffu, nvalfaces, i);
  nodev = matrices::prodentry_mv(interp.coeffv, nvalfaces, i);
}

void computefitinterponenodeold(const fitinterptype& interp, const gridgeomtype& gridgeom,
                                View1<const double> nvalfaces, View1<double> nodeu, View1<double> nodev,
                                int i)
{
  // Agrees with the maps up to rounding and the tiny weights that initmap leaves out.
  fit(interp, aroundnode(gridgeom, i), nvalfaces, nodeu, nodev, i);
}

void computefitinterpcells(const fitinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> nvalfaces, View1<double> cellu, View1<double> cellv,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachcell(gridgeom, useprt, prtgrid,
              [&](int j) { computefitinterponecell(interp, gridgeom, nvalfaces, cellu, cellv, j); });
}

void computefitinterponecell(const fitinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> nvalfaces, View1<double> cellu, View1<double> cellv, int j)
{
  fit(interp, aroundcell(gridgeom, j), nvalfaces, cellu, cellv, j);
}

} // namespace surface::fitinterp
