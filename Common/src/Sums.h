// Parallel sums.
#pragma once

#include "Common/src/Numbers.h"

#include <cstdint>

namespace surface {

// Sum of term(i) for i from 1 to n, added up in an order that does not depend on the number of threads.
template <class Term>
double orderedsum(int n, const Term& term)
{
  constexpr int blocks = 64;
  double sums[blocks];
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int block = 0; block < blocks; ++block) {
    const int last = int(std::int64_t(n) * (block + 1) / blocks);
    double sum = 0;
    for (int i = int(std::int64_t(n) * block / blocks) + 1; i <= last; ++i) sum += term(i);
    sums[block] = sum;
  }
  double total = 0;
  for (const double sum : sums) total += sum;
  return total;
}

} // namespace surface
