// Loops over many items by all threads.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"

#include <cstdint>

namespace surface {

// Calls work(i) for i from 1 to n, side by side with others. In long loops the threads take a bunch at a
// time, because cores that share their memory with others run behind. In short ones each thread has the same
// items every time, which may still be in its cache. The shortest are plain loops: to enter a parallel region
// takes longer than they do, even with one thread.
template <class Work>
void foreachitem(int n, const Work& work)
{
  constexpr int longloop = 50'000, bunches = 64;
  if (n <= serialitems) {
    for (int i = 1; i <= n; ++i) work(i);
  } else if (n > longloop) {
#pragma omp parallel for schedule(dynamic, n / bunches)
    for (int i = 1; i <= n; ++i) work(i);
  } else {
#pragma omp parallel for schedule(static)
    for (int i = 1; i <= n; ++i) work(i);
  }
}

// Calls work for each item that a list names, side by side with others.
template <class Work>
void foreachlisted(View1<const int> list, const Work& work)
{
  foreachitem(list.size(), [&](int i) { work(list(i)); });
}

// Cuts the items 1 to n into the same blocks for every number of threads, and calls work(block, first, last).
// What the blocks find, merged in their order, is then the same too.
inline constexpr int fixedblocks = 64;
template <class Work>
void foreachblock(int n, const Work& work)
{
  const auto workon = [&](int block) {
    work(block, int(std::int64_t(n) * (block - 1) / fixedblocks) + 1,
         int(std::int64_t(n) * block / fixedblocks));
  };
  if (n <= serialitems) {
    for (int block = 1; block <= fixedblocks; ++block) workon(block);
  } else {
#pragma omp parallel for schedule(static)
    for (int block = 1; block <= fixedblocks; ++block) workon(block);
  }
}

// Whether test(i) holds for any i from 1 to n.
template <class Test>
bool anyitem(int n, const Test& test)
{
  bool found = false;
  if (n <= serialitems) {
    for (int i = 1; i <= n && !found; ++i) found = test(i);
  } else {
#pragma omp parallel for schedule(static) reduction(|| : found)
    for (int i = 1; i <= n; ++i) found = found || test(i);
  }
  return found;
}

} // namespace surface
