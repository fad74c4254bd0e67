// Products of sparse matrices with vectors, and matrix algebra. The letters of a name say what is multiplied:
// m one matrix, mm two; v one vector, vv two; u one set of vectors (a column each), uu two. Products of all
// rows stop at the last row of the first matrix that holds an entry; results behind it, or of rows not
// listed, stay as they are.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface::matrices {

template <class T>
using invectors = std::type_identity_t<View2<const T>>;
template <class T>
using outvectors = std::type_identity_t<View2<T>>;

// The arrays of a matrix, taken once before a loop over its rows.
template <class T>
struct rowsof {
  View1<const int> ia;
  View1<const int> ja;
  View1<const T> a;
  explicit rowsof(const matrix<T>& mat) : ia(mat.ia), ja(mat.ja), a(mat.a) {}

  // Adds the products of a row's coefficients with the vector, in the order of the positions.
  template <class Total>
  Total addrow(int row, View1<const T> b, Total total) const
  {
    const int end = ia(row + 1);
    for (int k = ia(row); k < end; ++k) total = sum(total, Total(product(a(k), b(ja(k)))));
    return total;
  }
  T times(View1<const T> b, int row) const { return addrow(row, b, T(0)); }
};

// One row times the vector.
template <class T>
T prodentry_mv(const matrix<T>& a, invector<T> b, int idx)
{
  return rowsof<T>(a).times(b, idx);
}

// y = A b: all rows, or the n rows listed first in idx, each stored under its row number.
template <class T>
void prod_mv(const matrix<T>& a, invector<T> b, outvector<T> y);
template <class T>
void prodentries_mv(const matrix<T>& a, invector<T> b, View1<const int> idx, int n, outvector<T> y);

// y = S b for a symmetric S of which the matrix holds the upper triangle, each row's diagonal entry first.
// Behind its last row with entries, what the columns give is added to y. One call at a time: the matrix keeps
// lists for the next one.
template <class T>
void produppertri_mv(const matrix<T>& a, invector<T> b, outvector<T> y);
// Lists the entries above each row's in its column, unless they are known for this pattern.
template <class T>
void findmirror(const matrix<T>& a);
// The rows of S, once that is done.
template <class T>
struct symmetricrows {
  rowsof<T> upper;
  const Lists<matrixplace>& above;
  explicit symmetricrows(const matrix<T>& mat) : upper(mat), above(mat.mirror.entries) {}

  // Adds what the entries above the row in its column give.
  T addcolumn(int row, View1<const T> b, T total) const
  {
    if (row > above.size()) return total;
    for (const auto [column, position] : above(row))
      total = sum(total, product(upper.a(position), b(column)));
    return total;
  }
  T times(View1<const T> b, int row) const { return addcolumn(row, b, upper.times(b, row)); }
};

// Two products at once: v1 = A1 b1 and v2 = A2 b2
template <class T>
void prod2entry_mmvv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b1, invector<T> b2, int idx,
                     scalar<T>& y1, scalar<T>& y2)
{
  y1 = prodentry_mv(a1, b1, idx);
  y2 = prodentry_mv(a2, b2, idx);
}
template <class T>
void prodentries_mmvv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b1, invector<T> b2,
                      View1<const int> idx, int n, outvector<T> v1, outvector<T> v2);
template <class T>
void prod_mmvv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b1, invector<T> b2, outvector<T> v1,
               outvector<T> v2);

// v1 = A1 b and v2 = A2 b
template <class T>
void prod2entry_mmv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b, int idx, scalar<T>& y1,
                    scalar<T>& y2)
{
  prod2entry_mmvv(a1, a2, b, b, idx, y1, y2);
}
template <class T>
void prodentries_mmv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b, View1<const int> idx, int n,
                     outvector<T> v1, outvector<T> v2)
{
  prodentries_mmvv(a1, a2, b, b, idx, n, v1, v2);
}
template <class T>
void prod_mmv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b, outvector<T> v1, outvector<T> v2)
{
  prod_mmvv(a1, a2, b, b, v1, v2);
}

// v1 = A b1 and v2 = A b2
template <class T>
void prod2entry_mvv(const matrix<T>& a, invector<T> b1, invector<T> b2, int idx, scalar<T>& y1, scalar<T>& y2)
{
  prod2entry_mmvv(a, a, b1, b2, idx, y1, y2);
}
template <class T>
void prodentries_mvv(const matrix<T>& a, invector<T> b1, invector<T> b2, View1<const int> idx, int n,
                     outvector<T> v1, outvector<T> v2)
{
  prodentries_mmvv(a, a, b1, b2, idx, n, v1, v2);
}
template <class T>
void prod_mvv(const matrix<T>& a, invector<T> b1, invector<T> b2, outvector<T> v1, outvector<T> v2)
{
  prod_mmvv(a, a, b1, b2, v1, v2);
}

// Sets of vectors; results of one row are numbered like the vectors.
template <class T>
void prod_mu(const matrix<T>& a, invectors<T> b, outvectors<T> y);
template <class T>
void prod2entry_muu(const matrix<T>& a, invectors<T> b1, invectors<T> b2, int idx, outvector<T> y1,
                    outvector<T> y2);
template <class T>
void prod_mmu(const matrix<T>& a1, const matrix<T>& a2, invectors<T> b, outvectors<T> v1, outvectors<T> v2);
template <class T>
void prod2entry_mmu(const matrix<T>& a1, const matrix<T>& a2, invectors<T> b, int idx, outvector<T> y1,
                    outvector<T> y2);

// One entry of the product of two matrices; b has sorted rows.
template <class T>
T prodentry_mm(const matrix<T>& a, const matrix<T>& b, int row, int col);
// Leaves the three matrices as they are.
template <class T>
void prod_mm(const matrix<T>& a, const matrix<T>& b, matrix<T>& c);

// The identity on the matrix's own pattern; other entries stay stored as 0.
template <class T>
void eyematrix(matrix<T>& a);
// New matrices without sizes or diagonal positions; "str" leaves the coefficients out.
template <class T>
matrix<T> transpstrmatrix(const matrix<T>& a);
template <class T>
matrix<T> transpmatrix(const matrix<T>& a);

// Coefficients combined position by position, on the pattern of a, which the result shares.
template <class T>
matrix<T> summatrix(const matrix<T>& a, const matrix<T>& b);
template <class T>
matrix<T> subtrmatrix(const matrix<T>& a, const matrix<T>& b);
template <class T>
matrix<T> prod1(const matrix<T>& a, const matrix<T>& b);

} // namespace surface::matrices
