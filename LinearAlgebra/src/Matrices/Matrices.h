// Sparse matrices: rows, searches and entries. MatricesStorage.h holds the record, its allocation and copies;
// products stand in MatricesProducts.h, filters, scalings and permutations in MatricesTransforms.h, small
// full systems in MatricesDense.h.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesStorage.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <type_traits>

namespace surface::matrices {

// Integer matrices wrap at 32 bits.
template <class T>
using arithmetic = std::conditional_t<std::is_same_v<T, int>, std::uint32_t, T>;
template <class T>
T product(T a, T b)
{
  return T(arithmetic<T>(a) * arithmetic<T>(b));
}
template <class T>
T sum(T a, T b)
{
  return T(arithmetic<T>(a) + arithmetic<T>(b));
}

// Entries in use.
template <class T>
int numnz(const matrix<T>& a)
{
  const int rows = numrows(a);
  return rows > 0 ? a.ia(rows + 1) - 1 : 0;
}

// The largest column met, or the smallest integer.
template <class T>
int numcols(const matrix<T>& a)
{
  int largest = std::numeric_limits<int>::min();
  for (const int column : a.ja.view().part(1, numnz(a))) largest = std::max(largest, column);
  return largest;
}

template <class T>
int rownzlength(const matrix<T>& a, int row)
{
  return a.ia(row + 1) - a.ia(row);
}

// Columns and coefficients of one row, good until entries move.
template <class T>
View1<int> getrowidx(matrix<T>& a, int row)
{
  return a.ja.view().part(a.ia(row), a.ia(row + 1) - 1);
}
template <class T>
View1<const int> getrowidx(const matrix<T>& a, int row)
{
  return a.ja.view().part(a.ia(row), a.ia(row + 1) - 1);
}
template <class T>
View1<T> getrowval(matrix<T>& a, int row)
{
  return a.a.view().part(a.ia(row), a.ia(row + 1) - 1);
}
template <class T>
View1<const T> getrowval(const matrix<T>& a, int row)
{
  return a.a.view().part(a.ia(row), a.ia(row + 1) - 1);
}

// Row of b = factor times the same row of a; b has the pattern of a, or is a.
template <class T>
void scalarprodrow_row(const matrix<T>& a, matrix<T>& b, int row, scalar<T> factor)
{
  for (int k = a.ia(row); k < a.ia(row + 1); ++k) b.a(k) = product(factor, a.a(k));
}
template <class T>
void scalarprodrow(matrix<T>& a, int row, scalar<T> factor)
{
  scalarprodrow_row(a, a, row, factor);
}

// The row gets exactly these entries, in this order. Where one list is left out, its positions keep what the
// move of the later entries leaves there.
template <class T>
void setrow(matrix<T>& a, int row, std::optional<View1<const int>> jarow,
            std::optional<invector<T>> arow = std::nullopt);
// One more entry behind the row's last, whatever its column.
template <class T>
void app2row(matrix<T>& a, int row, int jaentry = 0, scalar<T> aentry = 0);

// Sorts bring the columns of a row in ascending order, and reverse equal ones.
template <class T>
void sortja(matrix<T>& a); // columns alone, before there are coefficients
template <class T>
void sortmatrix(matrix<T>& a);
template <class T>
void sortmatrixrow(matrix<T>& a, int row);
// Gives the spare capacity back. No entry moves.
template <class T>
void packmatrix(matrix<T>& a);

// Searches in ja, from one position to another. They answer 0 when nothing is found.

// First value that is not below val in an ascending range, or the position behind the range.
inline int getidxgeval(View1<const int> ja, int iniidx, int endidx, int val)
{
  for (int k = iniidx; k <= endidx; ++k)
    if (ja(k) >= val) return k;
  return endidx + 1;
}

inline int getidxeqval(View1<const int> ja, int iniidx, int endidx, int val)
{
  const int k = getidxgeval(ja, iniidx, endidx, val);
  return k <= endidx && ja(k) == val ? k : 0;
}

// Position of the entry in this row and column.
inline int getidxrowcol(View1<const int> ia, View1<const int> ja, int row, int col)
{
  return getidxeqval(ja, ia(row), ia(row + 1) - 1, col);
}

int getidxzevalunsorted(View1<const int> ja, int iniidx, int endidx);
int getidxeqvalunsorted(View1<const int> ja, int iniidx, int endidx, int val);
int getidxzeoreqvalunsorted(View1<const int> ja, int iniidx, int endidx, int val);
// Positions of ascending values in an ascending range; 0 from the first value on that does not occur.
Array1<int> getidxeqvals(View1<const int> ja, int iniidx, int endidx, View1<const int> vals);

// Writing to an entry that its row does not hold yet inserts it, which moves all later ones.

template <class T>
int insertentry(matrix<T>& a, int row, int col);

template <class T>
void setentry(matrix<T>& a, int row, int col)
{
  if (!getidxrowcol(a.ia, a.ja, row, col)) insertentry(a, row, col);
}
template <class T>
void setentry(matrix<T>& a, int row, int col, scalar<T> valentry)
{
  const int k = getidxrowcol(a.ia, a.ja, row, col);
  a.a(k ? k : insertentry(a, row, col)) = valentry;
}
template <class T>
void addtoentry(matrix<T>& a, int row, int col, scalar<T> valentry)
{
  const int k = getidxrowcol(a.ia, a.ja, row, col);
  T& entry = a.a(k ? k : insertentry(a, row, col));
  entry = sum(entry, valentry);
}
template <class T>
T getentry(const matrix<T>& a, int row, int col)
{
  const int k = getidxrowcol(a.ia, a.ja, row, col);
  return k ? a.a(k) : T(0);
}

template <class T>
void setentry_jaidx(matrix<T>& a, int idx, scalar<T> valentry)
{
  a.a(idx) = valentry;
}
template <class T>
void addtoentry_jaidx(matrix<T>& a, int idx, scalar<T> valentry)
{
  a.a(idx) = sum(a.a(idx), valentry);
}
template <class T>
T getentry_jaidx(const matrix<T>& a, int idx)
{
  return a.a(idx);
}

// Finds the diagonal entries, once the pattern is complete. Answers -1 for a soft matrix without places for
// them.
template <class T>
int computediag(matrix<T>& a);
void computestrdiag(int rows, View1<const int> ia, View1<const int> ja, View1<int> idiag);
int computestrdiag_row(View1<const int> ia, View1<const int> ja, int i);

// 0 for a row without a diagonal entry.
template <class T>
int getidxdiag(const matrix<T>& a, int row)
{
  return row <= a.idiag.size() ? a.idiag(row) : 0;
}

// A missing diagonal entry reads as 0, and writing to it does nothing.
template <class T>
double getdiagentry(const matrix<T>& a, int row)
{
  const int k = getidxdiag(a, row);
  return k ? a.a(k) : 0;
}
template <class T>
void setdiagentry(matrix<T>& a, int row, scalar<T> valentry)
{
  if (const int k = getidxdiag(a, row)) a.a(k) = valentry;
}
template <class T>
void addtodiagentry(matrix<T>& a, int row, scalar<T> valentry)
{
  if (const int k = getidxdiag(a, row)) addtoentry_jaidx(a, k, valentry);
}

template <class T>
void zeromatrix(matrix<T>& a);
template <class T>
void zeromatrixrow(matrix<T>& a, int row)
{
  getrowval(a, row).fill(0);
}

} // namespace surface::matrices
