// Small full matrices, solved in closed form without pivoting, and the diagonal solve.
#pragma once

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

// Rows and columns count from 1; stored by columns.
template <class T, int size>
struct smallmatrix {
  // Example: in a matrix of size 3, entry (2, 3) lies at index (3 - 1) * 3 + 2 - 1 = 7.
  T entries[size * size] = {};
  constexpr T& operator()(int i, int j) { return entries[(j - 1) * size + i - 1]; }
  constexpr const T& operator()(int i, int j) const { return entries[(j - 1) * size + i - 1]; }
};

namespace matrices {

template <class T, int size>
constexpr smallmatrix<T, size - 1> without(const smallmatrix<T, size>& a, int row, int column)
{
  smallmatrix<T, size - 1> rest;
  // The comparisons add 1 from the removed row or column on. With size 3 and row 2, i = 1 reads
  // row 1 and i = 2 reads row 3.
  for (int j = 1; j < size; ++j)
    for (int i = 1; i < size; ++i) rest(i, j) = a(i + (i >= row), j + (j >= column));
  return rest;
}

template <class T, int size>
constexpr T detmatrix(const smallmatrix<T, size>& a)
{
  if constexpr (size == 1)
    return a(1, 1);
  else {
    // Expands along the first row, with signs that alternate from plus. The sum stays in
    // arithmetic<T> and is converted to T once, at the end.
    arithmetic<T> det = 0;
    for (int j = 1; j <= size; ++j) {
      const arithmetic<T> term = product(a(1, j), detmatrix(without(a, 1, j)));
      det = j % 2 ? det + term : det - term;
    }
    return T(det);
  }
}

// a x = b
template <class T, int size>
constexpr void solvematrix(const smallmatrix<T, size>& a, outvector<T> x, invector<T> b)
{
  const T detinv = 1 / detmatrix(a);
  for (int j = 1; j <= size; ++j) {
    // Cramer's rule: each unknown needs a fresh copy with only its own column replaced. b is read
    // again after x(j) is written, so the two must not overlap.
    smallmatrix<T, size> replaced = a;
    for (int i = 1; i <= size; ++i) replaced(i, j) = b(i);
    x(j) = detmatrix(replaced) * detinv;
  }
}

template <class T, int size>
constexpr smallmatrix<T, size> invmatrix(const smallmatrix<T, size>& a)
{
  const T detinv = 1 / detmatrix(a);
  smallmatrix<T, size> inverse;
  // Cofactors go in transposed, hence without(a, j, i). For size 2, inverse(1, 2) is -a(1, 2) *
  // detinv.
  for (int j = 1; j <= size; ++j)
    for (int i = 1; i <= size; ++i)
      inverse(i, j) = ((i + j) % 2 ? -detinv : detinv) * detmatrix(without(a, j, i));
  return inverse;
}

// x = b divided by the diagonal of a
template <class T>
void solvematrixdiag(const matrix<T>& a, outvector<T> x, invector<T> b)
{
  // Each row reads b(i) alone before it writes x(i), so x may be b itself.
  foreachitem(numrows(a), [&](int i) { x(i) = b(i) / getdiagentry(a, i); });
}

} // namespace matrices
} // namespace surface
