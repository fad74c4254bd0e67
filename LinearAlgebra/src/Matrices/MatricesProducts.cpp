/*
 * Runs the sparse products over all rows, over a list of rows, or over several vectors for one
 * row. The loops over rows take a function of the row number, which holds views of the matrix
 * arrays and writes only the results of its own row. Rows can therefore be computed in any order,
 * provided that the results do not overlap the vectors being read. The arrays must keep their size
 * and place while a loop runs.
 */
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"

#include "Common/src/Loops.h"

namespace surface::matrices {

namespace {

// Captures by value, because the function outlives this call. It holds views, not copies of the
// entries, so the matrix must stay alive until the loop ends.
template <class T>
auto rowproduct(const matrix<T>& a, View1<const T> b, View1<T> y)
{
  return [rows = rowsof(a), b, y](int i) { y(i) = rows.times(b, i); };
}

template <class T>
auto tworowproducts(const matrix<T>& a1, const matrix<T>& a2, View1<const T> b1, View1<const T> b2,
                    View1<T> v1, View1<T> v2)
{
  // Both rows are done in one step, so that one pass over the row numbers yields both products.
  return [rows1 = rowsof(a1), rows2 = rowsof(a2), b1, b2, v1, v2](int i) {
    v1(i) = rows1.times(b1, i);
    v2(i) = rows2.times(b2, i);
  };
}

} // namespace

template <class T>
void prod_mv(const matrix<T>& a, invector<T> b, outvector<T> y)
{
  foreachitem(numrows(a), rowproduct(a, b, y));
}

template <class T>
void prodentries_mv(const matrix<T>& a, invector<T> b, View1<const int> idx, int n, outvector<T> y)
{
  // Only the first n numbers of idx count. y is indexed by row number, so it must reach the
  // largest row listed.
  foreachlisted(idx.part(1, n), rowproduct(a, b, y));
}

template <class T>
void prodentries_mmvv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b1, invector<T> b2,
                      View1<const int> idx, int n, outvector<T> v1, outvector<T> v2)
{
  foreachlisted(idx.part(1, n), tworowproducts(a1, a2, b1, b2, v1, v2));
}

template <class T>
void prod_mmvv(const matrix<T>& a1, const matrix<T>& a2, invector<T> b1, invector<T> b2, outvector<T> v1,
               outvector<T> v2)
{
  // The first matrix sets the number of rows for both. Later rows of a2 are left out, and a2 must
  // have row starts for all rows of a1 that are visited.
  foreachitem(numrows(a1), tworowproducts(a1, a2, b1, b2, v1, v2));
}

template <class T>
void prod_mu(const matrix<T>& a, invectors<T> b, outvectors<T> y)
{
  // The vectors form the inner loop, so a row's entries are reused for each of them before the
  // next row is read.
  foreachitem(numrows(a), [rows = rowsof(a), b, y](int i) {
    for (int j = 1; j <= b.columns(); ++j) y(i, j) = rows.times(b.column(j), i);
  });
}

template <class T>
void prod2entry_muu(const matrix<T>& a, invectors<T> b1, invectors<T> b2, int idx, outvector<T> y1,
                    outvector<T> y2)
{
  // b1 sets the number of vectors, and b2 must have at least as many columns.
  for (int j = 1; j <= b1.columns(); ++j) prod2entry_mvv(a, b1.column(j), b2.column(j), idx, y1(j), y2(j));
}

// The one product whose sums are doubles in all three types.
template <class T>
void prod_mmu(const matrix<T>& a1, const matrix<T>& a2, invectors<T> b, outvectors<T> v1, outvectors<T> v2)
{
  foreachitem(numrows(a1), [rows1 = rowsof(a1), rows2 = rowsof(a2), b, v1, v2](int i) {
    for (int j = 1; j <= b.columns(); ++j) {
      // The start value 0.0 makes addrow sum in double, where times would start from T(0). Only
      // the finished sum is converted to T.
      v1(i, j) = T(rows1.addrow(i, b.column(j), 0.0));
      v2(i, j) = T(rows2.addrow(i, b.column(j), 0.0));
    }
  });
}

// Goes through times and so sums in T. For floats, the last digits may differ from those of
// prod_mmu.
template <class T>
void prod2entry_mmu(const matrix<T>& a1, const matrix<T>& a2, invectors<T> b, int idx, outvector<T> y1,
                    outvector<T> y2)
{
  for (int j = 1; j <= b.columns(); ++j) prod2entry_mmv(a1, a2, b.column(j), idx, y1(j), y2(j));
}

#define INSTANTIATE(T)                                                                                       \
  template void prod_mv(const matrix<T>&, invector<T>, outvector<T>);                                        \
  template void prodentries_mv(const matrix<T>&, invector<T>, View1<const int>, int, outvector<T>);          \
  template void prodentries_mmvv(const matrix<T>&, const matrix<T>&, invector<T>, invector<T>,               \
                                 View1<const int>, int, outvector<T>, outvector<T>);                         \
  template void prod_mmvv(const matrix<T>&, const matrix<T>&, invector<T>, invector<T>, outvector<T>,        \
                          outvector<T>);                                                                     \
  template void prod_mu(const matrix<T>&, invectors<T>, outvectors<T>);                                      \
  template void prod2entry_muu(const matrix<T>&, invectors<T>, invectors<T>, int, outvector<T>,              \
                               outvector<T>);                                                                \
  template void prod_mmu(const matrix<T>&, const matrix<T>&, invectors<T>, outvectors<T>, outvectors<T>);    \
  template void prod2entry_mmu(const matrix<T>&, const matrix<T>&, invectors<T>, int, outvector<T>,          \
                               outvector<T>);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

} // namespace surface::matrices
