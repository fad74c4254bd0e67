// Preconditioner 6: incomplete Cholesky factors on the pattern of the matrix, which is symmetric.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

struct ictype {
  const dmatrix* mat = nullptr; // belongs to the caller
  Array1<double> sl;            // the factor, and its transpose in the upper triangle
  Array1<double> trvec0;
};

namespace icmodule {

void computeic(ictype& ic, const dmatrix& mat);
// Approximates the solution z of A z = v.
void solveic(ictype& ic, View1<const double> v, View1<double> z);
// The factor of a full matrix, whose zeros are outside the pattern.
void computeic_dense(int n, View2<const double> a, View2<double> l);
// The factors have nothing to report.
inline void printic(const ictype&) {}
inline void statusic(const ictype&) {}

} // namespace icmodule

} // namespace surface
