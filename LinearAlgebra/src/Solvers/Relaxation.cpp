/*
 * Relaxes the rows of a linear system, either as a solver or as a preconditioner. prepare comes
 * first and decides whether the matrix is renumbered for several threads; the later calls follow
 * that decision through matperm. enter then brings right-hand side and solution into the order of
 * the rows, relax sweeps over them, and leave brings the solution back. The factors and the last
 * corrections are kept in the order of relaxation, too.
 */
#include "LinearAlgebra/src/Solvers/Relaxation.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Solvers/Reorder.h"

#include <omp.h>

namespace surface::relaxation {

namespace {

// One thread relaxes fewer rows sooner than several, which have to wait for each other.
constexpr int sharedrows = 5000;
constexpr int mostblocks = 256;

// The greatest distance between a row and a column that it refers to.
int bandwidth(const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  int widest = 0;
#pragma omp parallel for schedule(static) reduction(max : widest)
  for (int i = 1; i <= n; ++i)
    for (const int j : matrices::getrowidx(mat, i)) widest = std::max(widest, std::abs(i - j));
  return widest;
}

// The size of matperm serves as the flag, so prepare has to empty it when it chooses the natural
// order.
bool isrenumbered(const relaxationtype& relaxation) { return relaxation.matperm.n > 0; }

const dmatrix& relaxed(const relaxationtype& relaxation)
{
  return isrenumbered(relaxation) ? relaxation.matperm : *relaxation.mat;
}

// Blocks are so long that a row's neighbours lie in the next ones at most. The numbers stay while the size
// does.
void renumber(relaxationtype& relaxation, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  dmatrix& matperm = relaxation.matperm;
  // Only a new size calls for a new order. A changed pattern of the same size keeps the old one,
  // which is still a valid numbering, if perhaps a wider one; the bandwidth is measured anew below
  // in either case.
  if (matperm.n != n || matperm.m != mat.ja.size()) {
    matrices::hardallocatematrix(matperm, n, mat.ja.size());
    relaxation.perm.resize(n);
    relaxation.perminv.resize(n);
    relaxation.rhsperm.resize(n);
    relaxation.solperm.resize(n);
    reordermodule::computereordercm(mat.ia, mat.ja, relaxation.perm, relaxation.perminv);
  }
  matrices::permutematrixrowscolumns(mat, matperm, relaxation.perminv, relaxation.perminv);
  // No row refers further than one block away, so blocks with another between them never touch the
  // same values. The second term limits the number of blocks, and as renumbering needs more than
  // 5000 rows, it also keeps the length above 0 for a diagonal matrix.
  relaxation.blockrows = std::max(bandwidth(matperm), n / mostblocks);
}

// The last entries of a row go first into its sum (the first ones on the way back), so that little of it has
// to wait for the row just done.
template <int step>
void sweep(relaxationtype& relaxation, View1<const double> rhs, View1<double> sol)
{
  const matrices::rowsof<double> rows(relaxed(relaxation));
  const View1<const double> factors = relaxation.apinvrelax;
  const View1<double> del = relaxation.del;
  const int n = sol.size(), blockrows = relaxation.blockrows;
  // Takes every second block, then those between; the way back swaps the two groups. With 10 rows
  // in blocks of 3, rows 1-3 and 7-9 go first, then 4-6 and 10. The wait at the end of each shared
  // loop keeps the groups apart. In natural order one block holds all rows and the other group is
  // empty.
  for (const int first : {step > 0 ? 0 : blockrows, step > 0 ? blockrows : 0})
#pragma omp for schedule(static)
    for (int before = first; before < n; before += 2 * blockrows) {
      const int count = std::min(blockrows, n - before);
      for (int done = 0, i = step > 0 ? before + 1 : before + count; done < count; ++done, i += step) {
        // The sum runs over the whole row with its diagonal, so value is the old one plus factor
        // times the row's residual. With factor 0.25, right-hand side 8, diagonal 4 and old value
        // 1, it is 1 + 2 - 1 = 2.
        const double factor = factors(i);
        double value = sol(i) + factor * rhs(i);
        const int begin = rows.ia(i), end = rows.ia(i + 1);
        for (int left = end - begin, k = step > 0 ? end - 1 : begin; left > 0; --left, k -= step)
          value -= factor * rows.a(k) * sol(rows.ja(k));
        // Has to precede the assignment. After a symmetric iteration it holds the change of the
        // way back alone.
        del(i) = value - sol(i);
        sol(i) = value;
      }
    }
}

void relax(relaxationtype& relaxation, Sweeps sweeps, int iterations, View1<const double> rhs,
           View1<double> sol)
{
#pragma omp parallel if (isrenumbered(relaxation))
  for (int k = 1; k <= iterations; ++k) {
    sweep<1>(relaxation, rhs, sol);
    if (sweeps == Sweeps::symmetric) sweep<-1>(relaxation, rhs, sol);
  }
}

struct system {
  View1<const double> rhs;
  View1<double> sol;
};

// The right-hand side and the solution in the order in which they are relaxed.
system enter(relaxationtype& relaxation, View1<const double> rhs, View1<double> sol)
{
  // In natural order the caller's own vectors are relaxed in place, and leave has nothing to copy.
  if (!isrenumbered(relaxation)) return {rhs, sol};
  reordermodule::gather(rhs, relaxation.perm, relaxation.rhsperm);
  reordermodule::gather(sol, relaxation.perm, relaxation.solperm);
  return {relaxation.rhsperm, relaxation.solperm};
}

void leave(const relaxationtype& relaxation, View1<double> sol)
{
  if (isrenumbered(relaxation)) reordermodule::gather(relaxation.solperm, relaxation.perminv, sol);
}

} // namespace

void prepare(relaxationtype& relaxation, const dmatrix& mat, double omega)
{
  const int n = mat.ia.size() - 1;
  relaxation.mat = &mat;
  relaxation.apinvrelax.resize(n);
  relaxation.del.resize(n);
  const bool isshared = n > sharedrows && omp_get_max_threads() > 1;
  if (isshared) {
    renumber(relaxation, mat);
  } else {
    matrices::deallocatematrix(relaxation.matperm);
    // At least 1, because sweep advances by twice this length.
    relaxation.blockrows = std::max(n, 1);
  }
  foreachitem(n, [&](int i) {
    // The factors belong to the new rows, but the diagonal is read from the old matrix, hence the
    // old number. It must not be 0.
    relaxation.apinvrelax(i) = omega / matrices::getdiagentry(mat, isshared ? relaxation.perm(i) : i);
  });
}

void precondition(relaxationtype& relaxation, Sweeps sweeps, int iterations, View1<const double> v,
                  View1<double> z)
{
  // Before enter, which copies these zeros into the renumbered solution.
  z.fill(0);
  const auto [b, x] = enter(relaxation, v, z);
  relax(relaxation, sweeps, iterations, b, x);
  leave(relaxation, z);
}

void solve(relaxationtype& relaxation, Sweeps sweeps, slsconvtype& slsconv, const slscontroltype& slscontrol,
           View1<const double> rhs, View1<double> sol)
{
  using namespace slsconvergencemodule;
  const auto [b, x] = enter(relaxation, rhs, sol);
  const auto judge = [&, x = x] {
    judgeslsconv(slsconv, slscontrol,
                 computeslsconvresrmsiterfromcor(x.size(), 1 / slscontrol.relaxexp, slscontrol.alphaconv,
                                                 slscontrol.betaconv, relaxation.del, x));
  };

  updateslsconv(slsconv);
  int& count = getslsconviterationinnercount(slsconv);
  const int last = std::min(slscontrol.maxiterinner, slsconv.maxiterinner);
  // No sweep has made a correction yet, so the scaled residuals stand in for it in the first
  // judgement.
  computeslsconvnormalizedresiduals(relaxation.del, relaxation.apinvrelax, relaxed(relaxation), b, x);
  judge();
  while (mayiterate(slsconv)) {
    ++count;
    relax(relaxation, sweeps, 1, b, x);
    // Between checks the last judgement holds. With an interval of 10 and a limit of 25,
    // iterations 1, 10, 20 and 25 are judged.
    if (count == 1 || count == last || count % slscontrol.intcheckconv == 0) judge();
  }
  // The solution must be back in the caller's order first, as the finish uses the original matrix
  // and right-hand side.
  leave(relaxation, sol);
  finishslsconv(slsconv, slscontrol, *relaxation.mat, rhs, sol);
}

} // namespace surface::relaxation
