#include "LinearAlgebra/src/Solvers/Ilu0.h"

#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::ilu0module {

using namespace sparsekernels;

namespace {

// A pivot below the first value gets the second.
constexpr double smallpivot = 1e-20;
constexpr double leastpivot = 1e-16;

} // namespace

void computeilu0(ilu0type& ilu0, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  const View1<const int> ia = mat.ia, ja = mat.ja;
  ilu0.mat = &mat;
  ilu0.bilu0 = mat.a;
  ilu0.trvec0.resize(n);
  const View1<double> b = ilu0.bilu0;
  for (int i = 1; i <= n; ++i) {
    const int end = ia(i + 1), diagonal = matrices::getidxrowcol(ia, ja, i, i);
    if (!diagonal) slsmessengermodule::errorslsmsggen("ILU0: Missing Diagonal Element");
    for (int k = ia(i); k < diagonal; ++k) {
      const int j = ja(k), pivot = matrices::getidxrowcol(ia, ja, j, j);
      b(k) /= b(pivot);
      // Takes that multiple of the finished row j out of row i, where both have entries.
      for (int p = k + 1, q = pivot + 1; p < end && q < ia(j + 1);) {
        const int column = ja(p), other = ja(q);
        if (column == other) b(p) -= b(k) * b(q);
        p += column <= other;
        q += other <= column;
      }
    }
    if (std::abs(b(diagonal)) < smallpivot) b(diagonal) = leastpivot;
  }
}

void solveilu0(ilu0type& ilu0, View1<const double> v, View1<double> z)
{
  solvelower(ilu0.mat->ia, ilu0.mat->ja, ilu0.bilu0, Diagonal::ones, v, ilu0.trvec0);
  solveupper(ilu0.mat->ia, ilu0.mat->ja, ilu0.bilu0, ilu0.trvec0, z);
}

} // namespace surface::ilu0module
