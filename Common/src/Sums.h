// Parallel sums.
#pragma once

#include "Common/src/Loops.h"

namespace surface {

// Sum of term(i) for i from 1 to n, added up in an order that does not depend on the number of threads.
template <class Term>
double orderedsum(int n, const Term& term)
{
  double sums[fixedblocks];
  foreachblock(n, [&](int block, int first, int last) {
    double sum = 0;
    for (int i = first; i <= last; ++i) sum += term(i);
    sums[block - 1] = sum;
  });
  double total = 0;
  for (const double sum : sums) total += sum;
  return total;
}

} // namespace surface
