// What the Krylov solvers and the incomplete factorisations do with a sparse matrix.
#pragma once

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"

namespace surface::sparsekernels {

// y = A x, in rows without entries too.
inline void multiply(const dmatrix& mat, View1<const double> x, View1<double> y)
{
  foreachitem(y.size(), [rows = matrices::rowsof<double>(mat), x, y](int i) { y(i) = rows.times(x, i); });
}

enum class Diagonal { stored, ones };

// x = L^-1 b with the entries left of the diagonal; those right of it are ignored. Without a stored diagonal
// entry the row's result is infinite.
inline void solvelower(View1<const int> ia, View1<const int> ja, View1<const double> a, Diagonal diagonal,
                       View1<const double> b, View1<double> x)
{
  for (int i = 1; i <= x.size(); ++i) {
    const int end = ia(i + 1);
    int k = ia(i);
    double value = b(i);
    for (; k < end && ja(k) < i; ++k) value -= a(k) * x(ja(k));
    if (diagonal == Diagonal::stored) value /= k < end && ja(k) == i ? a(k) : 0;
    x(i) = value;
  }
}

// x = U^-1 b with the stored diagonal and the entries right of it.
inline void solveupper(View1<const int> ia, View1<const int> ja, View1<const double> a, View1<const double> b,
                       View1<double> x)
{
  for (int i = x.size(); i >= 1; --i) {
    const int begin = ia(i);
    int k = ia(i + 1) - 1;
    double value = b(i);
    for (; k >= begin && ja(k) > i; --k) value -= a(k) * x(ja(k));
    x(i) = value / (k >= begin && ja(k) == i ? a(k) : 0);
  }
}

} // namespace surface::sparsekernels
