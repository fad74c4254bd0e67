// Successive over-relaxation, which serves two solvers and two preconditioners. One thread relaxes the rows
// in the order of their numbers. Several threads renumber them first, so that neighbours stand near each
// other, and relax every second block of rows at the same time: no row depends on another that is just being
// changed. So any number of them gives the same bits, which differ by rounding from those of one thread.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

struct slscontroltype;
struct slsconvtype;

struct relaxationtype {
  const dmatrix* mat = nullptr; // belongs to the caller
  Array1<double> apinvrelax;    // relaxation factor over each diagonal coefficient
  Array1<double> del;           // what the last sweep added to each value
  int blockrows = 0;            // rows that are relaxed one after the other

  // The renumbered system; empty for one thread.
  dmatrix matperm;
  Array1<int> perm; // old number of each new row
  Array1<int> perminv;
  Array1<double> rhsperm;
  Array1<double> solperm;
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
