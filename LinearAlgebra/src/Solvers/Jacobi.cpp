/*
 * Stores the reciprocals of a matrix's diagonal, so that applying the preconditioner takes one
 * multiplication per row. The matrix isn't needed again after computejacobi.
 */
#include "LinearAlgebra/src/Solvers/Jacobi.h"

#include "Common/src/Loops.h"

namespace surface::jacobimodule {

void computejacobi(jacobitype& jacobi, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  jacobi.apinv.resize(n);
  foreachitem(n, [&](int i) { jacobi.apinv(i) = 1 / matrices::getdiagentry(mat, i); });
}

void solvejacobi(const jacobitype& jacobi, View1<const double> v, View1<double> z)
{
  foreachitem(z.size(), [&](int i) { z(i) = jacobi.apinv(i) * v(i); });
}

} // namespace surface::jacobimodule
