// Loops over many items by all threads.
#pragma once

#include "Common/src/Numbers.h"

namespace surface {

// Calls work(i) for i from 1 to n, side by side with others. In long loops the threads take a bunch at a
// time, because cores that share their memory with others run behind. In short ones each thread has the same
// items every time, which may still be in its cache.
template <class Work>
void foreachitem(int n, const Work& work)
{
  constexpr int longloop = 50'000, bunches = 64;
  if (n > longloop) {
#pragma omp parallel for schedule(dynamic, n / bunches)
    for (int i = 1; i <= n; ++i) work(i);
  } else {
#pragma omp parallel for schedule(static) if (n > serialitems)
    for (int i = 1; i <= n; ++i) work(i);
  }
}

// Whether test(i) holds for any i from 1 to n.
template <class Test>
bool anyitem(int n, const Test& test)
{
  bool found = false;
#pragma omp parallel for schedule(static) reduction(|| : found) if (n > serialitems)
  for (int i = 1; i <= n; ++i) found = found || test(i);
  return found;
}

} // namespace surface
