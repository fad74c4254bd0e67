/*
 * Numbers the rows of a sparse matrix by a breadth-first search over its pattern. bfs drives the
 * search and add_lvst adds one level at a time; both share perm as the queue and mask as the
 * record of free rows. The inverse and the reversed order are derived from the finished perm.
 */
#include "LinearAlgebra/src/Solvers/Reorder.h"

#include "Common/src/Loops.h"

namespace surface::reordermodule {

namespace {

void order(View1<const int> ia, View1<const int> ja, View1<int> perm)
{
  const int n = perm.size();
  if (n == 0) return;
  // Every row may form a level of its own, and one more entry closes the last level.
  Array1<int> mask(n, 1), levels(n + 1);
  const Array1<int> naturalorder(1);
  int nlev;
  perm(1) = 1;
  bfs(ja, ia, 1, naturalorder, mask, 1, perm, levels, nlev);
}

} // namespace

void computereordercm(View1<const int> ia, View1<const int> ja, View1<int> perm, View1<int> perm_inv)
{
  order(ia, ja, perm);
  invertpermutation(perm, perm_inv);
}

void computereorderrcm(View1<const int> ia, View1<const int> ja, View1<int> perm, View1<int> perm_inv)
{
  order(ia, ja, perm);
  reversepermutation(perm);
  invertpermutation(perm, perm_inv);
}

void bfs(View1<const int> ja, View1<const int> ia, int nfirst, View1<const int> iperm, View1<int> mask,
         int maskval, View1<int> perm, View1<int> levels, int& nlev)
{
  const auto candidate = [iperm](int i) { return iperm(1) ? iperm(i) : i; };
  const int n = mask.size();
  int istart = 0, iend = nfirst;
  nlev = 0;
  for (int j = 1; j <= nfirst; ++j) mask(perm(j)) = 0;
  // next never moves back, since a row once taken stays taken during the search.
  for (int next = 1;; ++next) {
    while (istart < iend) {
      levels(++nlev) = istart + 1;
      add_lvst(istart, iend, perm, ja, ia, mask, maskval);
    }
    while (next <= n && mask(candidate(next)) != maskval) ++next;
    if (next > n) break;
    perm(++iend) = candidate(next);
    mask(candidate(next)) = 0;
  }
  levels(nlev + 1) = iend + 1;
  // Gives the visited rows their mark back, so that the caller can search again with the same
  // mask.
  for (int j = 1; j <= iend; ++j) mask(perm(j)) = maskval;
}

void add_lvst(int& istart, int& iend, View1<int> perm, View1<const int> ja, View1<const int> ia,
              View1<int> mask, int maskval)
{
  // New rows go behind iend, which stays put during the loop, so they wait for the next level. If
  // none is found, istart meets iend and the level loop of bfs ends.
  int last = iend;
  for (int position = istart + 1; position <= iend; ++position) {
    const int row = perm(position);
    for (int k = ia(row); k < ia(row + 1); ++k) {
      if (mask(ja(k)) != maskval) continue;
      mask(ja(k)) = 0;
      perm(++last) = ja(k);
    }
  }
  istart = iend;
  iend = last;
}

void invertpermutation(View1<const int> perm, View1<int> perm_inv)
{
  // perm 3, 1, 2 gives 2, 3, 1. Each number must occur once, or entries stay unset.
  foreachitem(perm.size(), [&](int i) { perm_inv(perm(i)) = i; });
}

void reversepermutation(View1<int> perm) { std::reverse(perm.begin(), perm.end()); }

void gather(View1<const double> from, View1<const int> places, View1<double> to)
{
  foreachitem(places.size(), [&](int k) { to(k) = from(places(k)); });
}

} // namespace surface::reordermodule
