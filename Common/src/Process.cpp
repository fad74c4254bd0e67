/*
 * Ends the process, on request or after a bad index, and can wait for input first.
 */
#include "Common/src/Process.h"

#include "Common/src/Arrays.h"

#include <cstdio>
#include <cstdlib>

namespace surface {

void stopprocess()
{
  // _Exit need not flush the streams, so buffered output could be lost.
  std::fflush(nullptr);
  std::_Exit(1);
}

void waitforline()
{
  for (int character = 0; character != '\n' && character != EOF;) character = std::getchar();
}

void waitandstop()
{
  waitforline();
  stopprocess();
}

void indexfault(int index, int size)
{
  std::fprintf(stderr, "Index %d lies outside 1 to %d\n", index, size);
  std::abort();
}

} // namespace surface
