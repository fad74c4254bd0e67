#include "LinearAlgebra/src/Solvers/Jacobi.h"

namespace surface::jacobimodule {

void computejacobi(jacobitype& jacobi, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  jacobi.apinv.resize(n);
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int i = 1; i <= n; ++i) jacobi.apinv(i) = 1 / matrices::getdiagentry(mat, i);
}

void solvejacobi(const jacobitype& jacobi, View1<const double> v, View1<double> z)
{
#pragma omp parallel for schedule(static) if (z.size() > serialitems)
  for (int i = 1; i <= z.size(); ++i) z(i) = jacobi.apinv(i) * v(i);
}

} // namespace surface::jacobimodule
