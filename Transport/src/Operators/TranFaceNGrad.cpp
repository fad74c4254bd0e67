/*
 * Builds a matrix whose row for a face turns the cell values into the gradient along the face's
 * normal. inittranfacengrad stores method and tolerance in the record first, since
 * inittranfacengradcoeff reads them from there. The builders get their matrix through renewed,
 * which discards the wet copy; updatetranfacengradwet makes that copy again from the finished
 * matrix. The compute functions read the full matrix, so a wet update doesn't alter their results.
 */
#include "Transport/src/Operators/TranFaceNGrad.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "Solver/src/Operators/CrossGradient.h"
#include "Solver/src/Operators/FaceGradient.h"
#include "Solver/src/Operators/OperatorRows.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Operators/TranStencil.h"

#include <cmath>

namespace surface::transportfacenormalgradient {

using namespace transportmessengermodule;
using namespace transportstencil;

namespace {

// With (dx, dy) from the left to the right cell, the normal is along * (dx, dy) + across * (-dy, dx).
void addhybridrow(const gridgeomtype& gridgeom, int k, double tol, const auto& add)
{
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const double dx = gridgeom.cellx(right) - gridgeom.cellx(left),
               dy = gridgeom.celly(right) - gridgeom.celly(left);
  // The points of the two cells must differ, or this divides by 0.
  const double scale = 1 / (dx * dx + dy * dy);
  const double along = scale * (dx * gridgeom.facenormx(k) + dy * gridgeom.facenormy(k));
  // With (dx, dy) = (2, 0) and the normal (0.8, 0.6), scale is 0.25, along 0.4 and across 0.3; 0.4
  // * (2, 0) + 0.3 * (0, 2) gives the normal back.
  const double across = scale * (dx * gridgeom.facenormy(k) - dy * gridgeom.facenormx(k));
  // The cross gradient can fall on the left and right cells too, so their shares are summed here
  // first and each gets a single entry in the row.
  double ofleft = -along, ofright = along;
  // Both sides carry the same scale, so this compares the tangent of the angle between the normal
  // and the line of the cells with tol: 0.3 / 0.4 = 0.75 for the numbers above.
  if (std::abs(across) > tol * std::abs(along))
    crossgradient::addcrossgradient(gridgeom, k, dx, dy, across, [&](int cell, double weight) {
      if (cell != left && cell != right) return add(cell, weight);
      (cell == left ? ofleft : ofright) += weight;
    });
  add(left, ofleft);
  add(right, ofright);
}

// The matrix that is about to be built anew. The wet copy goes, since it shares the pattern.
dmatrix& renewed(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom)
{
  matrices::deallocatematrix(tranfacengrad.coeffwet);
  tranfacengrad.numfaces = gridgeom.e;
  return tranfacengrad.coeff;
}

} // namespace

void inittranfacengrad(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                       const bdrygeomtype& bdrygeom, double gridnormaltol, int methodid)
{
  tranfacengrad.methodid = methodid;
  settranfacengradgridnormaltol(tranfacengrad, gridnormaltol);
  inittranfacengradcoeff(tranfacengrad, gridgeom, bdrygeom);
}

void deallocatetranfacengrad(tranfacengradtype& tranfacengrad)
{
  // Method, tolerance and numfaces stay, so inittranfacengradcoeff can build the matrix again.
  matrices::deallocatematrix(tranfacengrad.coeff);
  matrices::deallocatematrix(tranfacengrad.coeffwet);
}

void settranfacengradgridnormaltol(tranfacengradtype& tranfacengrad, double gridnormaltol)
{
  if (gridnormaltol > 0) tranfacengrad.gridnormaltol = gridnormaltol;
}

void inittranfacengradcoeff(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                            const bdrygeomtype& bdrygeom)
{
  switch (tranfacengrad.methodid) {
  case nonormalgradient:
    // A matrix with a row per face but no entries, so that the products still run over the faces
    // and give 0.
    return buildoperator(renewed(tranfacengrad, gridgeom), gridgeom.e, [](int, const auto&) {});
  case centralgradient: return inittranfacengradcd(tranfacengrad, gridgeom, bdrygeom);
  case hybridgradient:
    return inittranfacengradhybrid(tranfacengrad, gridgeom, bdrygeom, tranfacengrad.gridnormaltol);
  default: errortranmsgint1("Invalid face gradient normal scheme: ", tranfacengrad.methodid);
  }
}

void inittranfacengradcd(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                         const bdrygeomtype& bdrygeom)
{
  facegradient::initmatrixgradncoeff(renewed(tranfacengrad, gridgeom), gridgeom, bdrygeom);
}

void inittranfacengradhybrid(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom, double tol)
{
  buildoperator(renewed(tranfacengrad, gridgeom), gridgeom.e, [&](int k, const auto& add) {
    const int right = gridgeom.facercell(k);
    if (!bdrygeom.iscellbdry(right)) return addhybridrow(gridgeom, k, tol, add);
    // With cellbdrydn at 4 the entries are -0.25 and 0.25, so values of 10 inside and 12 on the
    // boundary give 0.5. An oblique boundary face gets no cross part.
    add(gridgeom.facelcell(k), -1 / bdrygeom.cellbdrydn(right));
    add(right, 1 / bdrygeom.cellbdrydn(right));
  });
}

void inittranfacengradpack(tranfacengradtype& tranfacengrad)
{
  // Packing changes the pattern that the wet copy shares. With a tol of 0 just the exact zeros go.
  matrices::deallocatematrix(tranfacengrad.coeffwet);
  initfacengradmatrixpack(tranfacengrad.coeff, 0);
}

// Takes a bare matrix, so a wet copy made from it has to be discarded by the caller, as
// inittranfacengradpack does.
void initfacengradmatrixpack(dmatrix& coeff, double tol) { dropsmallcoefficients(coeff, tol); }

void computetranfacengradall(const tranfacengradtype& tranfacengrad, View1<const double> cellvar,
                             View1<double> dvardn)
{
  foreachitem(tranfacengrad.coeff.n,
              [&](int k) { dvardn(k) = computetranfacengradface(tranfacengrad, cellvar, k); });
}

double computetranfacengradface(const tranfacengradtype& tranfacengrad, View1<const double> cellvar, int k)
{
  return matrices::prodentry_mv(tranfacengrad.coeff, cellvar, k);
}

void updatetranfacengradwet(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                            const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                            View1<const double> faceareastate)
{
  if (tranfacengrad.methodid != centralgradient)
    errortranmsgint1("Invalide face normal gradient scheme: ", tranfacengrad.methodid);
  updatetranfacengradwetcd(tranfacengrad, gridgeom, bdrygeom, cellvolstate, faceareastate);
}

void updatetranfacengradwetcd(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                              View1<const double> faceareastate)
{
  matrices::softcopystr(tranfacengrad.coeffwet, tranfacengrad.coeff);
  const auto isdry = [&](int j) { return !bdrygeom.iscellbdry(j) && cellvolstate(j) < nowater; };
  // Every row is written, from the full matrix, so a face that was dry at the last update gets its
  // coefficients back.
  foreachitem(gridgeom.e, [&](int k) {
    // One dry side is enough to clear the row, unlike in the interpolation, where the wet side
    // still counts.
    if (faceareastate(k) < nowater || isdry(gridgeom.facelcell(k)) || isdry(gridgeom.facercell(k)))
      matrices::zeromatrixrow(tranfacengrad.coeffwet, k);
    else
      matrices::copymatrixrow(tranfacengrad.coeff, tranfacengrad.coeffwet, k);
  });
}

} // namespace surface::transportfacenormalgradient
