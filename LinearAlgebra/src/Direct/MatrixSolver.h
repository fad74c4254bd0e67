// A handle of the direct solver: the flow engine keeps one for each sparsity pattern that it solves with.
#pragma once

#include "LinearAlgebra/src/Direct/DirectSolver.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

struct matrixsolvertype {
  int mtype = 2;  // 2: symmetric positive definite, read from its upper triangle; 11: any other
  int phase = 13; // of the next solve. 13: with a new analysis; 23: with the last one; -1: released
  int error = 0;  // of the latest call. -1: released before; -2: not enough memory; -4: no usable pivot
  int n = 0;      // rows analysed
  double negligible = 0; // solution, far from rows with a right-hand side
  double seconds = 0;    // that all solves took so far, without the analysis
  directsolver solver;
};

namespace matrixsolver {

// The solver always takes all threads in force, also to order the cells, so the thread count and the parallel
// reordering leave nothing to choose.
void initmatrixsolver(matrixsolvertype& matsolver, int thrds, bool parallelreordering, bool isupper);

// Solves coeff * sol = rhs. The pattern must stay the same until the owner sets the phase to 13 again. After
// an error sol means nothing.
void solvematrix(matrixsolvertype& matsolver, const dmatrix& coeff, View1<const double> rhs,
                 View1<double> sol);

void deallocatematrixsolver(matrixsolvertype& matsolver);

} // namespace matrixsolver
} // namespace surface
