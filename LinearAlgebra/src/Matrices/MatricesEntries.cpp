// Single entries and rows of a matrix: finding, setting and inserting them.
#include "LinearAlgebra/src/Matrices/Matrices.h"

#include "Common/src/Loops.h"

#include <algorithm>

namespace surface::matrices {

namespace {

// Moves all entries towards the front, or towards the end by a shift below 0. Places that fall free hold 0.
template <class T>
void shift(View1<T> entries, int by)
{
  // Both standard shifts return the border of what they moved. A shift by the whole length or more
  // moves nothing, and the fill then clears the entire view.
  if (by > 0)
    std::fill(std::shift_left(entries.begin(), entries.end(), by), entries.end(), T(0));
  else
    std::fill(entries.begin(), std::shift_right(entries.begin(), entries.end(), -by), T(0));
}

// Gives the row more positions, or takes some of them, at this one. Later entries move.
template <class T>
void growrow(matrix<T>& a, int row, int position, int growth)
{
  // The last row start is one past the last used position, so this is the number of positions in
  // use after the change.
  const int needed = a.ia(a.ia.size()) - 1 + growth;
  // Enlarging by at least half keeps repeated single insertions from copying the arrays each time:
  // 100 full positions become 150, not 101.
  if (needed > a.ja.size()) a.ja.resize(std::max(needed, a.ja.size() + a.ja.size() / 2));
  a.m = a.ja.size();
  a.a.resize(a.m); // a sharer may have enlarged the pattern
  if (growth == 0) return;
  // Includes the end mark behind the last row. The row's own start stays, so the change falls to
  // this row.
  for (int i = row + 1; i <= a.ia.size(); ++i) a.ia(i) += growth;
  // Runs to the end of the storage, after the resize, so that what drops out on growth is spare.
  // With growth 1 at position 5, old entry 5 moves to 6 and position 5 holds 0.
  shift(a.ja.view().part(position, a.ja.size()), -growth);
  shift(a.a.view().part(position, a.a.size()), -growth);
}

// Positions count from 1, so 0 can mean that nothing was found, which is also the answer for an
// empty range.
template <class Wanted>
int firstposition(View1<const int> ja, int iniidx, int endidx, Wanted wanted)
{
  for (int k = iniidx; k <= endidx; ++k)
    if (wanted(ja(k))) return k;
  return 0;
}

} // namespace

// Sets the column only. The coefficient is the 0 that growrow leaves there, and the caller can
// fill it in at the returned position.
template <class T>
int insertentry(matrix<T>& a, int row, int col)
{
  const int k = getidxgeval(a.ja, a.ia(row), a.ia(row + 1) - 1, col);
  growrow(a, row, k, 1);
  a.ja(k) = col;
  return k;
}

template <class T>
void app2row(matrix<T>& a, int row, int jaentry, scalar<T> aentry)
{
  // Taken before growrow, which moves this row start on by one. The entry goes behind the row's
  // others, whatever its column.
  const int k = a.ia(row + 1);
  growrow(a, row, k, 1);
  a.ja(k) = jaentry;
  a.a(k) = aentry;
}

// The row grows or shrinks at its front. If only columns are given and 3 entries become 5, the old
// coefficients end up in the last 3 places, behind two zeros.
template <class T>
void setrow(matrix<T>& a, int row, std::optional<View1<const int>> jarow, std::optional<invector<T>> arow)
{
  if (!jarow && !arow) return;
  // With both given, the columns decide the length, and arow must hold at least as many values.
  const int length = jarow ? jarow->size() : arow->size();
  const int first = a.ia(row);
  growrow(a, row, first, length - rownzlength(a, row));
  for (int k = 1; k <= length; ++k) {
    if (jarow) a.ja(first + k - 1) = (*jarow)(k);
    if (arow) a.a(first + k - 1) = (*arow)(k);
  }
}

template <class T>
void zeromatrix(matrix<T>& a)
{
  foreachblock(a.a.size(), [&](int, int first, int last) { a.a.view().part(first, last).fill(0); });
}

template <class T>
int computediag(matrix<T>& a)
{
  const int rows = numrows(a);
  // A soft matrix without diagonal positions is refused with -1; only a matrix with its own
  // pattern gets a new array here.
  if (!a.idiag.allocated()) {
    if (!a.ishardallocated) return -1;
    a.idiag.allocate(rows);
  }
  if (a.idiag.size() < rows) a.idiag.resize(rows);
  computestrdiag(rows, a.ia, a.ja, a.idiag);
  return 0;
}

void computestrdiag(int rows, View1<const int> ia, View1<const int> ja, View1<int> idiag)
{
  foreachitem(rows, [&](int i) { idiag(i) = computestrdiag_row(ia, ja, i); });
}

// Scans the row from its start, so the columns need not be sorted. A row without a diagonal entry
// gives 0.
int computestrdiag_row(View1<const int> ia, View1<const int> ja, int i)
{
  return getidxeqvalunsorted(ja, ia(i), ia(i + 1) - 1, i);
}

int getidxzevalunsorted(View1<const int> ja, int iniidx, int endidx)
{
  return getidxeqvalunsorted(ja, iniidx, endidx, 0);
}

int getidxeqvalunsorted(View1<const int> ja, int iniidx, int endidx, int val)
{
  return firstposition(ja, iniidx, endidx, [val](int column) { return column == val; });
}

// Whichever comes first wins, so val is found only if no free position lies before it in the
// range.
int getidxzeoreqvalunsorted(View1<const int> ja, int iniidx, int endidx, int val)
{
  return firstposition(ja, iniidx, endidx, [val](int column) { return column == 0 || column == val; });
}

// One pass serves all values, so they must come in the order in which the range holds them.
// Columns 2 5 7 9 with values 5 9 give positions 2 and 4 when the range starts at 1; a missing
// value also stops the search for those after it.
Array1<int> getidxeqvals(View1<const int> ja, int iniidx, int endidx, View1<const int> vals)
{
  Array1<int> positions(vals.size());
  int found = 0;
  for (int k = iniidx; k <= endidx && found < vals.size(); ++k)
    if (ja(k) == vals(found + 1)) positions(++found) = k;
  return positions;
}

// The templates are defined in this file, so other files can link only to the types instantiated
// here.
#define INSTANTIATE(T)                                                                                       \
  template int insertentry(matrix<T>&, int, int);                                                            \
  template void app2row(matrix<T>&, int, int, scalar<T>);                                                    \
  template void setrow(matrix<T>&, int, std::optional<View1<const int>>, std::optional<invector<T>>);        \
  template void zeromatrix(matrix<T>&);                                                                      \
  template int computediag(matrix<T>&);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

} // namespace surface::matrices
