/*
 * Computes an incomplete Cholesky factor of a symmetric matrix and solves with it. The factor and
 * its transpose share one array laid out like the matrix, so solveic can sweep forward and then
 * backward over the matrix's own ia and ja. The matrix must therefore outlive the factor and keep
 * its pattern.
 */
#include "LinearAlgebra/src/Solvers/Ic.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::icmodule {

using namespace sparsekernels;

// Row by row, from the lower triangle of the matrix alone.
void computeic(ictype& ic, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  const View1<const int> ia = mat.ia, ja = mat.ja;
  ic.mat = &mat;
  ic.sl.resize(mat.a.size());
  ic.trvec0.resize(n);
  const View1<double> l = ic.sl;
  const auto entry = [&](int i, int j) {
    const int k = matrices::getidxrowcol(ia, ja, i, j);
    return k ? l(k) : 0;
  };
  // Columns must ascend within each row: this loop stops at the first one beyond i, and the merge
  // below steps through two rows in that order.
  for (int i = 1; i <= n; ++i)
    for (int k = ia(i); k < ia(i + 1) && ja(k) <= i; ++k) {
      const int j = ja(k);
      double rest = mat.a(k);
      // Less the product of the rows i and j over the columns before j.
      for (int p = ia(i), q = ia(j); p < k && q < ia(j + 1) && ja(q) < j;) {
        const int column = ja(p), other = ja(q);
        if (column == other) rest -= l(p) * l(q);
        p += column <= other;
        q += other <= column;
      }
      // For the rows (4, 2) and (2, 5) this gives 2, then 2 / 2 = 1, then sqrt(5 - 1 * 1) = 2.
      l(k) = j == i ? std::sqrt(rest) : rest / entry(j, j);
    }
  // Writes right of the diagonal and reads left of it, so the order of the rows doesn't matter.
  foreachitem(n, [&](int i) {
    for (int k = ia(i + 1) - 1; k >= ia(i) && ja(k) > i; --k) l(k) = entry(ja(k), i);
  });
}

void solveic(ictype& ic, View1<const double> v, View1<double> z)
{
  solvelower(ic.mat->ia, ic.mat->ja, ic.sl, Diagonal::stored, v, ic.trvec0);
  solveupper(ic.mat->ia, ic.mat->ja, ic.sl, ic.trvec0, z);
}

void computeic_dense(int n, View2<const double> a, View2<double> l)
{
  for (int j = 1; j <= n; ++j)
    for (int i = j; i <= n; ++i) {
      double rest = a(i, j);
      // A zero off the diagonal stays zero, which drops the fill a complete factor would have
      // there.
      if (i == j || rest != 0) {
        for (int k = 1; k < j; ++k) rest -= l(i, k) * l(j, k);
        rest = i == j ? std::sqrt(rest) : rest / l(j, j);
      }
      l(i, j) = l(j, i) = rest;
    }
}

} // namespace surface::icmodule
