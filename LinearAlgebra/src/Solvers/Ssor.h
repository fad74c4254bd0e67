// Preconditioner 4: some symmetric sweeps of successive over-relaxation from zero.
#pragma once

#include "LinearAlgebra/src/Solvers/Relaxation.h"

namespace surface {

struct ssortype {
  relaxationtype relaxation;
};

namespace ssormodule {

inline void computessor(ssortype& ssor, const dmatrix& mat, double omega)
{
  relaxation::prepare(ssor.relaxation, mat, omega);
}
// Approximates the solution z of A z = v.
inline void solvessor(ssortype& ssor, int maxitersor, View1<const double> v, View1<double> z)
{
  relaxation::precondition(ssor.relaxation, relaxation::Sweeps::symmetric, maxitersor, v, z);
}

} // namespace ssormodule

} // namespace surface
