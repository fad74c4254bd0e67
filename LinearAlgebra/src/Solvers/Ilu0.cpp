/*
 * Factorises a matrix into incomplete L and U on its own pattern, and applies them as a
 * preconditioner. The factorisation runs row by row in bilu0 and answers a code, which computeilu0
 * hands on for reporting. Solving sweeps forward with L into trvec0 and then backward with U into
 * z. Both sweeps read ia and ja from the matrix, which must outlive the factors and keep its
 * pattern.
 */
#include "LinearAlgebra/src/Solvers/Ilu0.h"

#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::ilu0module {

using namespace sparsekernels;

namespace {

// A pivot below the first value gets the second.
constexpr double smallpivot = 1e-20;
constexpr double leastpivot = 1e-16;

enum fault : int { nodiagonal = -101, norows = -105, unsorted = -106 };
constexpr codetable::row faults[] = {{nodiagonal, "Missing Diagonal Element"},
                                     {-102, "Zero Diagonal Element"},
                                     {-103, "Near-zero Diagonal Element"},
                                     {-104, "Insufficient Memory"},
                                     {norows, "Zero Size"},
                                     {unsorted, "Non-ascending order"}};

// Answers 0, or the fault.
int factorise(ilu0type& ilu0, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  if (n < 1) return norows;
  const View1<const int> ia = mat.ia, ja = mat.ja;
  ilu0.mat = &mat;
  ilu0.bilu0 = mat.a;
  ilu0.trvec0.resize(n);
  const View1<double> b = ilu0.bilu0;
  for (int i = 1; i <= n; ++i) {
    const int end = ia(i + 1), diagonal = matrices::getidxrowcol(ia, ja, i, i);
    // The merge below needs strictly ascending columns, so a duplicate is refused too. This comes
    // before the test for the diagonal, so an unsorted row is reported as such.
    for (int k = ia(i) + 1; k < end; ++k)
      if (ja(k) <= ja(k - 1)) return unsorted;
    if (!diagonal) return nodiagonal;
    for (int k = ia(i); k < diagonal; ++k) {
      const int j = ja(k), pivot = matrices::getidxrowcol(ia, ja, j, j);
      // For the rows (4, 2) and (2, 5) the multiple is 2 / 4 = 0.5, and the second pivot becomes 5
      // - 0.5 * 2 = 4.
      b(k) /= b(pivot);
      // Takes that multiple of the finished row j out of row i, where both have entries.
      for (int p = k + 1, q = pivot + 1; p < end && q < ia(j + 1);) {
        const int column = ja(p), other = ja(q);
        if (column == other) b(p) -= b(k) * b(q);
        p += column <= other;
        q += other <= column;
      }
    }
    // Has to happen before the later rows divide by this pivot. The sign isn't kept: -1e-21
    // becomes +1e-16.
    if (std::abs(b(diagonal)) < smallpivot) b(diagonal) = leastpivot;
  }
  return 0;
}

} // namespace

void computeilu0(ilu0type& ilu0, const dmatrix& mat) { messageilu0(factorise(ilu0, mat)); }

void messageilu0(int ierr) { slsmessengermodule::reportcode("ILU0", {faults}, ierr); }

void solveilu0(ilu0type& ilu0, View1<const double> v, View1<double> z)
{
  solvelower(ilu0.mat->ia, ilu0.mat->ja, ilu0.bilu0, Diagonal::ones, v, ilu0.trvec0);
  solveupper(ilu0.mat->ia, ilu0.mat->ja, ilu0.bilu0, ilu0.trvec0, z);
}

} // namespace surface::ilu0module
