// Preconditioner 5: division by the diagonal.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

struct jacobitype {
  Array1<double> apinv; // 1 / each diagonal coefficient
};

namespace jacobimodule {

void computejacobi(jacobitype& jacobi, const dmatrix& mat);
// Approximates the solution z of A z = v.
void solvejacobi(const jacobitype& jacobi, View1<const double> v, View1<double> z);

} // namespace jacobimodule

} // namespace surface
