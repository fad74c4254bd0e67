// Preconditioner 3: some sweeps of successive over-relaxation from zero.
#pragma once

#include "LinearAlgebra/src/Solvers/Relaxation.h"

namespace surface {

struct sortype {
  relaxationtype relaxation;
};

namespace sormodule {

inline void computesor(sortype& sor, const dmatrix& mat, double omega)
{
  relaxation::prepare(sor.relaxation, mat, omega);
}
// Approximates the solution z of A z = v.
inline void solvesor(sortype& sor, int maxitersor, View1<const double> v, View1<double> z)
{
  relaxation::precondition(sor.relaxation, relaxation::Sweeps::forward, maxitersor, v, z);
}

} // namespace sormodule

} // namespace surface
