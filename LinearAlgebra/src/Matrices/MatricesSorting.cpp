// Sorts arrays and the rows of a matrix, and packs its storage.
#include "LinearAlgebra/src/Matrices/Matrices.h"

#include <algorithm>

namespace surface::matrices {

namespace {

// Straight insertion: item i passes the earlier ones that are not smaller, so equal keys come out reversed
// and a NaN comes first. Answers its new place among the first i.
template <class Smaller>
int placeofitem(int i, Smaller smaller)
{
  int j = i;
  while (j > 1 && !smaller(j - 1)) --j;
  return j;
}

template <class T>
void moveitem(View1<T> array, int from, int to)
{
  std::rotate(array.begin() + (to - 1), array.begin() + (from - 1), array.begin() + from);
}

template <class Key, class... Companion>
void insertionsort(View1<Key> keys, View1<Companion>... companions)
{
  for (int i = 2; i <= keys.size(); ++i) {
    const int place = placeofitem(i, [&](int j) { return keys(j) < keys(i); });
    moveitem(keys, i, place);
    (moveitem(companions, i, place), ...);
  }
}

} // namespace

template <class T>
void sortarray(View1<T> array)
{
  insertionsort(array);
}

template <class T>
void sortarray(View1<int> keys, View1<T> companions)
{
  insertionsort(keys, companions);
}

template <class T>
void rankarray(View1<const T> array, View1<int> rank)
{
  for (int i = 1; i <= array.size(); ++i) {
    rank(i) = i;
    moveitem(rank, i, placeofitem(i, [&](int j) { return array(rank(j)) < array(i); }));
  }
}

template <class T>
void sortja(matrix<T>& a)
{
  const int rows = numrows(a);
#pragma omp parallel for schedule(static) if (rows > serialitems)
  for (int i = 1; i <= rows; ++i) sortarray(getrowidx(a, i));
}

template <class T>
void sortmatrix(matrix<T>& a)
{
  const int rows = numrows(a);
#pragma omp parallel for schedule(static) if (rows > serialitems)
  for (int i = 1; i <= rows; ++i) sortmatrixrow(a, i);
}

template <class T>
void sortmatrixrow(matrix<T>& a, int row)
{
  sortarray(getrowidx(a, row), getrowval(a, row));
}

template <class T>
void packmatrix(matrix<T>& a)
{
  const int entries = numnz(a);
  if (entries == a.ja.size() && entries == a.a.size()) return;
  a.ja.resize(entries);
  a.a.resize(entries);
  a.n = a.ia.size() - 1;
  a.m = entries;
}

#define INSTANTIATE(T)                                                                                       \
  template void sortarray(View1<T>);                                                                         \
  template void sortarray(View1<int>, View1<T>);                                                             \
  template void rankarray(View1<const T>, View1<int>);                                                       \
  template void sortja(matrix<T>&);                                                                          \
  template void sortmatrix(matrix<T>&);                                                                      \
  template void sortmatrixrow(matrix<T>&, int);                                                              \
  template void packmatrix(matrix<T>&);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

} // namespace surface::matrices
