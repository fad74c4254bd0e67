// Successive over-relaxation, which serves two solvers and two preconditioners. Each thread relaxes a block
// of rows in turn. Of other blocks it sees the values from before the sweep, so that runs repeat; one thread
// makes it the plain method.
#pragma once

#include "LinearAlgebra/src/Matrices.h"

namespace surface {

struct slscontroltype;
struct slsconvtype;

struct relaxationtype {
  const dmatrix* mat = nullptr; // belongs to the caller
  Array1<double> apinvrelax;    // relaxation factor over each diagonal coefficient
  Array1<double> other;         // values before or after a sweep, in turn with the caller's array
};

namespace relaxation {

// An iteration is a sweep from the first row to the last, or one there and one back.
enum class Sweeps { forward, symmetric };

void prepare(relaxationtype& relaxation, const dmatrix& mat, double omega);
// Approximates the solution z of A z = v by some iterations from zero.
void precondition(relaxationtype& relaxation, Sweeps sweeps, int iterations, View1<const double> v,
                  View1<double> z);
// Iterates until the convergence record says that it is enough.
void solve(relaxationtype& relaxation, Sweeps sweeps, slsconvtype& slsconv, const slscontroltype& slscontrol,
           View1<const double> rhs, View1<double> sol);

} // namespace relaxation

} // namespace surface
