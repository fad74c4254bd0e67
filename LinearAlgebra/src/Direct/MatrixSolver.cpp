/*
 * Keeps a direct solver behind a handle whose phase decides whether a solve analyses the pattern
 * first, reuses the last analysis or is refused, and turns a lack of memory or of a usable pivot
 * into an error code.
 */
#include "LinearAlgebra/src/Direct/MatrixSolver.h"

#include <new>
#include <omp.h>

namespace surface::matrixsolver {
namespace {

constexpr int released = -1;
constexpr int outofmemory = -2;
constexpr int zeropivot = -4;

void analyse(matrixsolvertype& matsolver, const dmatrix& coeff, int n)
{
  const direct::Kind kind = matsolver.mtype == 2 ? direct::Kind::symmetric : direct::Kind::general;
  direct::analyse(matsolver.solver, kind, n, coeff.ia, coeff.ja);
  // Set only once the analysis has returned, so one that throws isn't taken for finished.
  matsolver.n = n;
  matsolver.phase = 23;
}

} // namespace

void initmatrixsolver(matrixsolvertype& matsolver, int, bool, bool isupper)
{
  matsolver = {};
  matsolver.mtype = isupper ? 2 : 11;
}

void solvematrix(matrixsolvertype& matsolver, const dmatrix& coeff, View1<const double> rhs,
                 View1<double> sol)
{
  const int n = sol.size();
  matsolver.error = matsolver.phase == -1 ? released : 0;
  if (matsolver.error != 0 || n == 0) return;
  try {
    // A changed size forces a new analysis even in phase 23: after 100 rows, a solve for 120 can't
    // use the old one.
    if (matsolver.phase == 13 || matsolver.n != n) analyse(matsolver, coeff, n);
    const double start = omp_get_wtime();
    if (direct::factoriseandsolve(matsolver.solver, coeff.a, rhs, sol, matsolver.negligible) != 0)
      matsolver.error = zeropivot;
    matsolver.seconds += omp_get_wtime() - start;
  } catch (const std::bad_alloc&) {
    matsolver.error = outofmemory;
    // Memory may have run out halfway, so the next solve starts again from the analysis.
    matsolver.phase = 13;
  }
}

void deallocatematrixsolver(matrixsolvertype& matsolver)
{
  matsolver.solver.factors.reset();
  matsolver.n = 0;
  // Further solves are refused until initmatrixsolver resets the handle.
  matsolver.phase = -1;
  matsolver.error = 0;
}

} // namespace surface::matrixsolver
