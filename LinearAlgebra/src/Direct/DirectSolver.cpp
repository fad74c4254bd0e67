/*
 * Sends each call to the symmetric or the general method, by the kind that analyse stored, so
 * analyse has to come first.
 */
#include "LinearAlgebra/src/Direct/DirectSolver.h"

#include "LinearAlgebra/src/Direct/DirectGeneral.h"
#include "LinearAlgebra/src/Direct/DirectSymmetric.h"

namespace surface {
namespace direct {

struct factorisation {
  Kind kind;
  symmetricfactors symmetric;
  generalfactors general;
};

void analyse(directsolver& solver, Kind kind, int n, View1<const int> ia, View1<const int> ja)
{
  // Drops an earlier analysis with its factors; of the two new records only the kind's own is
  // filled.
  solver.factors.reset(new factorisation{kind, {}, {}});
  if (kind == Kind::symmetric)
    analysesymmetric(solver.factors->symmetric, n, ia, ja);
  else
    analysegeneral(solver.factors->general, n, ia, ja);
}

int factorise(directsolver& solver, View1<const double> a)
{
  factorisation& factors = *solver.factors;
  // Without b the run ends after the elimination.
  if (factors.kind == Kind::symmetric) return runsymmetric(factors.symmetric, a.data(), nullptr, nullptr);
  return factorisegeneral(factors.general, a);
}

void solve(directsolver& solver, View1<const double> b, View1<double> x)
{
  factorisation& factors = *solver.factors;
  // Without a matrix no coefficient counts as new, so the run keeps its factors and only passes b
  // through them.
  if (factors.kind == Kind::symmetric)
    runsymmetric(factors.symmetric, nullptr, b.data(), x.data());
  else
    solvegeneral(factors.general, b, x);
}

int factoriseandsolve(directsolver& solver, View1<const double> a, View1<const double> b, View1<double> x,
                      double negligible)
{
  factorisation& factors = *solver.factors;
  if (factors.kind == Kind::symmetric)
    return runsymmetric(factors.symmetric, a.data(), b.data(), x.data(), negligible);
  // A bad row leaves x untouched here, and negligible has no effect.
  const int bad = factorisegeneral(factors.general, a);
  if (bad == 0) solvegeneral(factors.general, b, x);
  return bad;
}

} // namespace direct

// Stands here because delete needs the whole type, which the header only declares.
void directsolver::Release::operator()(direct::factorisation* factors) const { delete factors; }

} // namespace surface
