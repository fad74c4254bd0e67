/*
 * Turns cell values into face values. The weighted methods keep a matrix with a row per face and a
 * column per cell, filled in buildweights from a weighting function; the constant method keeps a
 * flag per face instead. inittranfaceinterp has to run first, since it stores the method and sizes
 * the flags, and updatetranfaceinterpwet picks the rebuild by that stored method. Of the compute
 * functions, the scalar ones multiply with the flags, the array and matrix ones with the weights.
 */
#include "Transport/src/Operators/TranFaceInterp.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Operators/OperatorRows.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Operators/TranStencil.h"

#include <cmath>

namespace surface::transportfaceinterpolation {

namespace {

// The weight of the right cell on a face between two internal cells.
using weighting = double(const gridgeomtype& gridgeom, int k);

double half(const gridgeomtype&, int) { return 0.5; }

// From the straight distances between the cells' points and the middle of the face.
double bydistance(const gridgeomtype& gridgeom, int k)
{
  const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
  const double x = 0.5 * (gridgeom.nodex(tail) + gridgeom.nodex(head));
  const double y = 0.5 * (gridgeom.nodey(tail) + gridgeom.nodey(head));
  const auto distance = [&](int j) { return std::hypot(gridgeom.cellx(j) - x, gridgeom.celly(j) - y); };
  const double left = distance(gridgeom.facelcell(k));
  // With the left cell 1 away and the right cell 3 away the right cell gets 1 / 4, so the nearer
  // left cell gets 3 / 4. If both distances are 0, the floor makes the result 0 instead of 0 / 0,
  // and the left cell takes the full weight.
  return left / std::max(left + distance(gridgeom.facercell(k)), 1e-20);
}

// Without volumes all cells are wet.
void buildweights(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                  weighting& weightof, View1<const double> cellvolstate = {})
{
  const auto iswet = [&](int j) { return cellvolstate.empty() || cellvolstate(j) > 0; };
  buildoperator(coeff, gridgeom.e, [&](int k, const auto& add) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    // Tested first, so the volume of a boundary cell isn't read. The test looks at the right cell
    // alone, so a boundary cell has to be on that side.
    if (bdrygeom.iscellbdry(right)) return add(right, 1);
    if (iswet(left) != iswet(right)) return add(iswet(left) ? left : right, 1);
    // Two dry cells share equally, which keeps the sum of the row at 1 without asking the method.
    const double weight = iswet(left) ? weightof(gridgeom, k) : 0.5;
    // A weight of 0.25 gives 0.75 left and 0.25 right. A zero weight gets no entry, so the pattern
    // changes with the wet cells and has to be rebuilt along with the values.
    if (weight != 1) add(left, 1 - weight);
    if (weight != 0) add(right, weight);
  });
}

} // namespace

void inittranfaceinterp(tranfaceinterptype& tranfaceinterp, const gridgeomtype& gridgeom,
                        const bdrygeomtype& bdrygeom, int faceinterpmethodid)
{
  // Without this a second call with another method would keep the weights or flags of the first
  // one.
  deallocatetranfaceinterp(tranfaceinterp);
  tranfaceinterp.numfaces = gridgeom.e;
  tranfaceinterp.method = faceinterpmethodid;
  switch (faceinterpmethodid) {
  case nointerpolation: return;
  case constantinterpolation: return tranfaceinterp.active.allocate(gridgeom.e, 1);
  case arithmeticinterpolation:
    return inittranfaceinterpcoeffarithmetic(tranfaceinterp.coeff, gridgeom, bdrygeom);
  case linearinterpolation: return inittranfaceinterpcoefflinear(tranfaceinterp.coeff, gridgeom, bdrygeom);
  default:
    transportmessengermodule::errortranmsgint1("Invalid face interpolation scheme: ", faceinterpmethodid);
  }
}

// The fresh record also sets the method back to nointerpolation, so a later wet update does
// nothing until the next init.
void deallocatetranfaceinterp(tranfaceinterptype& tranfaceinterp) { tranfaceinterp = {}; }

void inittranfaceinterppack(dmatrix& coeff, double tol)
{
  // The dropped weight isn't shared out among the rest: with 0.995 and 0.005 and a tol of 0.01 the
  // row keeps 0.995 and no longer sums to 1. A wet update builds the full rows again.
  transportstencil::dropsmallcoefficients(coeff, tol);
}

void inittranfaceinterpcoeffarithmetic(dmatrix& coeff, const gridgeomtype& gridgeom,
                                       const bdrygeomtype& bdrygeom)
{
  buildweights(coeff, gridgeom, bdrygeom, half);
}

void inittranfaceinterpcoefflinear(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  buildweights(coeff, gridgeom, bdrygeom, bydistance);
}

void updatetranfaceinterpwet(tranfaceinterptype& tranfaceinterp, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom, View1<const double> cellvolstate)
{
  // With nointerpolation no branch applies, and the record stays as it is.
  if (tranfaceinterp.method == constantinterpolation)
    updatetranfaceinterpwetconst(tranfaceinterp.active, gridgeom, bdrygeom, cellvolstate);
  else if (tranfaceinterp.method == arithmeticinterpolation)
    updatetranfaceinterpwetarithmetic(tranfaceinterp.coeff, gridgeom, bdrygeom, cellvolstate);
  else if (tranfaceinterp.method == linearinterpolation)
    updatetranfaceinterpwetlinear(tranfaceinterp.coeff, gridgeom, bdrygeom, cellvolstate);
}

void updatetranfaceinterpwetconst(View1<int> active, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate)
{
  foreachitem(gridgeom.e,
              [&](int k) { updatefaceinterpwetconstface(active, gridgeom, bdrygeom, cellvolstate, k); });
}

void updatefaceinterpwetconstface(View1<int> active, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate, int k)
{
  const int right = gridgeom.facercell(k);
  // The order of the tests keeps the volume of a boundary cell from being read. A boundary face
  // gets 0 here, while the weighted methods give it the value of its boundary cell.
  active(k) =
      !bdrygeom.iscellbdry(right) && cellvolstate(right) > 0 && cellvolstate(gridgeom.facelcell(k)) > 0;
}

void updatetranfaceinterpwetarithmetic(dmatrix& coeff, const gridgeomtype& gridgeom,
                                       const bdrygeomtype& bdrygeom, View1<const double> cellvolstate)
{
  buildweights(coeff, gridgeom, bdrygeom, half, cellvolstate);
}

void updatetranfaceinterpwetlinear(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                   View1<const double> cellvolstate)
{
  buildweights(coeff, gridgeom, bdrygeom, bydistance, cellvolstate);
}

void computetranfaceinterpscalarall(const tranfaceinterptype& tranfaceinterp, double valconst,
                                    View1<double> faceval)
{
  // The length of faceval sets the range, so it must not exceed the number of flags.
  foreachitem(faceval.size(),
              [&](int k) { computetranfaceinterpscalarface(tranfaceinterp, valconst, k, faceval(k)); });
}

void computetranfaceinterpscalarface(const tranfaceinterptype& tranfaceinterp, double valconst, int k,
                                     double& faceval)
{
  faceval = tranfaceinterp.active(k) * valconst;
}

void computetranfaceinterparrayall(const tranfaceinterptype& tranfaceinterp, View1<const double> cellval,
                                   View1<double> faceval)
{
  matrices::prod_mv(tranfaceinterp.coeff, cellval, faceval);
}

void computetranfaceinterparrayface(const tranfaceinterptype& tranfaceinterp, View1<const double> cellval,
                                    int k, double& faceval)
{
  // Without weights the matrix has no rows, so the test fails and faceval keeps what the caller
  // put there.
  if (k <= tranfaceinterp.coeff.n) faceval = matrices::prodentry_mv(tranfaceinterp.coeff, cellval, k);
}

void computetranfaceinterpmatrixall(const tranfaceinterptype& tranfaceinterp, View2<const double> cellval,
                                    View2<double> faceval)
{
  matrices::prod_mu(tranfaceinterp.coeff, cellval, faceval);
}

void computetranfaceinterpmatrixface(const tranfaceinterptype& tranfaceinterp, View2<const double> cellval,
                                     int k, View1<double> faceval)
{
  // Quantity s goes to faceval(s), so faceval needs at least as many entries as cellval has
  // columns.
  for (int s = 1; s <= cellval.columns(); ++s)
    computetranfaceinterparrayface(tranfaceinterp, cellval.column(s), k, faceval(s));
}

} // namespace surface::transportfaceinterpolation
