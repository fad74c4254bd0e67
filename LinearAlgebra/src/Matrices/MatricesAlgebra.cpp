// Whole matrices from others: transposes, sums and products.
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"

#include "Common/src/Loops.h"

#include <algorithm>

namespace surface::matrices {

namespace {

// Calls visit(row, position) for all entries but the first ones of each row that are to be skipped.
template <class T, class Visit>
void foreveryentry(const matrix<T>& a, int skip, Visit visit)
{
  const int rows = numrows(a);
  // Rows come in ascending order, which entriesbycolumn relies on. A row with no more than skip
  // entries isn't visited at all.
  for (int i = 1; i <= rows; ++i)
    for (int k = a.ia(i) + skip; k < a.ia(i + 1); ++k) visit(i, k);
}

// A counting sort by column: the first pass counts, the second places, and both must skip alike.
// Within a column the rows ascend.
template <class T>
Lists<matrixplace> entriesbycolumn(const matrix<T>& a, int skip = 0)
{
  Array1<int> lengths(numcols(a));
  foreveryentry(a, skip, [&](int, int k) { ++lengths(a.ja(k)); });
  Lists<matrixplace> columns(lengths);
  // The next free place of each column. If row 1 holds columns 1 and 3 and row 2 holds column 3,
  // the lengths are 1, 0, 2 and the starts 1, 2, 2, 4; the two entries of column 3 then go to
  // items 2 and 3.
  Array1<int> next = columns.start;
  foreveryentry(a, skip, [&](int i, int k) { columns.items(next(a.ja(k))++) = {i, k}; });
  return columns;
}

// A number that stands for the row and its columns.
template <class T>
std::uint64_t signature(const rowsof<T>& rows, int row)
{
  constexpr std::uint64_t odd = 0x9E3779B97F4A7C15;
  // Beginning with the row number makes equal columns in another row count differently.
  std::uint64_t result = row;
  for (int k = rows.ia(row); k < rows.ia(row + 1); ++k) result = result * odd + rows.ja(k);
  result = (result ^ result >> 32) * odd; // spreads the columns, so that rows can be added up
  return result ^ result >> 32;
}

// The lists by column serve as rows of the result, whose columns therefore ascend even if those of
// a don't. It gets as many rows as the largest column met in a, so empty columns behind that one
// are lost.
template <class T>
matrix<T> transpose(const matrix<T>& a, bool withcoefficients)
{
  const Lists<matrixplace> columns = entriesbycolumn(a);
  matrix<T> result;
  result.ia.allocate(columns.start.size());
  result.ja.allocate(columns.items.size());
  std::copy(columns.start.begin(), columns.start.end(), result.ia.view().begin());
  for (int k = 1; k <= columns.items.size(); ++k) result.ja(k) = columns.items(k).row;
  // Up to here only the pattern of a has been read, so it needs no coefficients yet.
  if (!withcoefficients) return result;
  result.a.allocate(columns.items.size());
  for (int k = 1; k <= columns.items.size(); ++k) result.a(k) = a.a(columns.items(k).position);
  return result;
}

// Works position by position and never compares columns: b must have the pattern of a, with its
// entries in the same order.
template <class T, class Combine>
matrix<T> combine(const matrix<T>& a, const matrix<T>& b, Combine two)
{
  matrix<T> result;
  associatestr(result, a.ia, a.ja);
  result.a.allocate(a.a.size());
  for (int k = 1; k <= a.a.size(); ++k) result.a(k) = two(a.a(k), b.a(k));
  return result;
}

} // namespace

// The signature of the pattern tells whether it is still the old one.
template <class T>
void findmirror(const matrix<T>& a)
{
  const rowsof<T> rows(a);
  const int n = numrows(a);
  // Unsigned sums wrap and don't depend on order, so any number of threads gets the same
  // signature.
  std::uint64_t pattern = 0;
#pragma omp parallel for schedule(static) reduction(+ : pattern) if (n > serialitems)
  for (int i = 1; i <= n; ++i) pattern += signature(rows, i);
  // The mirror holds positions, not coefficients, so new coefficients alone don't call for a new
  // one. It leaves out the first entry of each row, whatever its column.
  if (pattern != a.mirror.pattern) a.mirror = {pattern, entriesbycolumn(a, 1)};
}

template <class T>
void produppertri_mv(const matrix<T>& a, invector<T> b, outvector<T> y)
{
  // Has to precede the products, since the pattern may have changed since the last call.
  findmirror(a);
  const symmetricrows<T> rows(a);
  const int n = numrows(a);
  foreachitem(n, [&](int i) { y(i) = rows.times(b, i); });
  // The loop above overwrites y, whereas here the present y(i) is handed in. The maximum lets the
  // loop begin at 1 even if the number of rows is negative.
  for (int i = std::max(n, 0) + 1; i <= rows.above.size(); ++i) y(i) = rows.addcolumn(i, b, y(i));
}

// Looks up each column of the row of a as a row of b, whose columns must ascend for the search.
// With 2 and 3 in columns 1 and 4 of a, and 5 in row 1 of b but nothing in row 4, the result is 2
// * 5 = 10.
template <class T>
T prodentry_mm(const matrix<T>& a, const matrix<T>& b, int row, int col)
{
  T total = 0;
  for (int i = a.ia(row); i < a.ia(row + 1); ++i)
    if (const int j = getidxrowcol(b.ia, b.ja, a.ja(i), col)) total = sum(total, product(a.a(i), b.a(j)));
  return total;
}

template <class T>
void prod_mm(const matrix<T>&, const matrix<T>&, matrix<T>&)
{
}

template <class T>
void eyematrix(matrix<T>& a)
{
  zeromatrix(a);
  const int rows = numrows(a);
  // Inserts only if some row lacks its diagonal entry. Afterwards setentry finds every one and
  // moves nothing, so the rows below can be written independently.
  if (anyitem(rows, [&](int i) { return !getidxrowcol(a.ia, a.ja, i, i); }))
    for (int i = 1; i <= rows; ++i) setentry(a, i, i); // an insertion moves entries, so it runs alone
  foreachitem(rows, [&](int i) { setentry(a, i, i, 1); });
}

template <class T>
matrix<T> transpstrmatrix(const matrix<T>& a)
{
  return transpose(a, false);
}

template <class T>
matrix<T> transpmatrix(const matrix<T>& a)
{
  return transpose(a, true);
}

template <class T>
matrix<T> summatrix(const matrix<T>& a, const matrix<T>& b)
{
  return combine(a, b, sum<T>);
}

template <class T>
matrix<T> subtrmatrix(const matrix<T>& a, const matrix<T>& b)
{
  // Integers are subtracted unsigned, because signed overflow is undefined: 1 - 2 gives
  // 4294967295, which turns back into -1.
  return combine(a, b, [](T x, T y) { return T(arithmetic<T>(x) - arithmetic<T>(y)); });
}

// Multiplies entry by entry, unlike the row by column product in prodentry_mm.
template <class T>
matrix<T> prod1(const matrix<T>& a, const matrix<T>& b)
{
  return combine(a, b, product<T>);
}

// The template bodies stand in this source file, so other files can link only to the types
// instantiated here.
#define INSTANTIATE(T)                                                                                       \
  template void findmirror(const matrix<T>&);                                                                \
  template void produppertri_mv(const matrix<T>&, invector<T>, outvector<T>);                                \
  template T prodentry_mm(const matrix<T>&, const matrix<T>&, int, int);                                     \
  template void prod_mm(const matrix<T>&, const matrix<T>&, matrix<T>&);                                     \
  template void eyematrix(matrix<T>&);                                                                       \
  template matrix<T> transpstrmatrix(const matrix<T>&);                                                      \
  template matrix<T> transpmatrix(const matrix<T>&);                                                         \
  template matrix<T> summatrix(const matrix<T>&, const matrix<T>&);                                          \
  template matrix<T> subtrmatrix(const matrix<T>&, const matrix<T>&);                                        \
  template matrix<T> prod1(const matrix<T>&, const matrix<T>&);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

} // namespace surface::matrices
