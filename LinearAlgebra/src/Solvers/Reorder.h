// Orders the rows of a sparse matrix by levels of neighbours, so that its entries lie close to the diagonal
// (Cuthill and McKee, 1969).
#pragma once

#include "Common/src/Arrays.h"

namespace surface::reordermodule {

// perm(k) is the old number of the new row k, perm_inv the new number of each old row. The search begins at
// row 1; neighbours follow in the order in which their row stores them.
void computereordercm(View1<const int> ia, View1<const int> ja, View1<int> perm, View1<int> perm_inv);
// The order of computereordercm backwards, which fills less in a factorisation.
void computereorderrcm(View1<const int> ia, View1<const int> ja, View1<int> perm, View1<int> perm_inv);

// Visits all rows whose mask is maskval, from the first nfirst rows in perm on, level after level: level l
// takes the positions levels(l) to levels(l + 1) - 1 of perm. Where no neighbour is left, the next free row
// begins a new level; iperm names the order of these rows, or begins with 0 for their natural order.
void bfs(View1<const int> ja, View1<const int> ia, int nfirst, View1<const int> iperm, View1<int> mask,
         int maskval, View1<int> perm, View1<int> levels, int& nlev);
inline constexpr auto& cmk = bfs;
// Appends the neighbours of the last level, positions istart + 1 to iend, and goes to their level.
void add_lvst(int& istart, int& iend, View1<int> perm, View1<const int> ja, View1<const int> ia,
              View1<int> mask, int maskval);

void invertpermutation(View1<const int> perm, View1<int> perm_inv);
void reversepermutation(View1<int> perm);
// to(k) = from(places(k))
void gather(View1<const double> from, View1<const int> places, View1<double> to);

} // namespace surface::reordermodule
