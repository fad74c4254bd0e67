// Sorts the rows of a matrix, and packs its storage.
#include "LinearAlgebra/src/Matrices/Matrices.h"

#include "Common/src/Loops.h"
#include "Common/src/Sorting.h"

namespace surface::matrices {

// Moves columns without their coefficients, so it suits a pattern whose coefficients are yet to be
// filled in.
template <class T>
void sortja(matrix<T>& a)
{
  foreachitem(numrows(a), [&](int i) { sortarray(getrowidx(a, i)); });
}

template <class T>
void sortmatrix(matrix<T>& a)
{
  foreachitem(numrows(a), [&](int i) { sortmatrixrow(a, i); });
}

// The columns are the keys and the coefficients move with them. Diagonal positions found earlier
// may no longer fit.
template <class T>
void sortmatrixrow(matrix<T>& a, int row)
{
  sortbykeys(getrowidx(a, row), getrowval(a, row));
}

template <class T>
void packmatrix(matrix<T>& a)
{
  const int entries = numnz(a);
  // Both lengths are tested, because a matrix that shares the pattern may have shortened ja
  // already while this one's coefficients are still long.
  if (entries == a.ja.size() && entries == a.a.size()) return;
  // Cuts the columns for all matrices that share them. Their coefficients keep their length until
  // they are packed too.
  a.ja.resize(entries);
  a.a.resize(entries);
  a.n = a.ia.size() - 1;
  a.m = entries;
}

#define INSTANTIATE(T)                                                                                       \
  template void sortja(matrix<T>&);                                                                          \
  template void sortmatrix(matrix<T>&);                                                                      \
  template void sortmatrixrow(matrix<T>&, int);                                                              \
  template void packmatrix(matrix<T>&);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

} // namespace surface::matrices
