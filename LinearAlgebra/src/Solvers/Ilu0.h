// Preconditioner 1: incomplete LU factors on the pattern of the matrix.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface {

struct ilu0type {
  const dmatrix* mat = nullptr; // belongs to the caller
  Array1<double> bilu0;         // U with its diagonal, and L left of it, whose own diagonal is 1
  Array1<double> trvec0;
};

namespace ilu0module {

void computeilu0(ilu0type& ilu0, const dmatrix& mat);
// Approximates the solution z of A z = v.
void solveilu0(ilu0type& ilu0, View1<const double> v, View1<double> z);
// Ends the process for every code of the factorisation but 0.
void messageilu0(int ierr = slsmessengermodule::slsmsg.ierr);
// The factors have nothing to report.
inline void printilu0(const ilu0type&) {}
inline void statusilu0(const ilu0type&) {}

} // namespace ilu0module

} // namespace surface
