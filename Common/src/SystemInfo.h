// The processors that this process may use.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

namespace surface::systeminfomodule {

// The threads to use for a request, where 0 or less asks for all processors. Work of fewer items than
// threads, or than minserial, gets one thread.
int getnumberthreads(int numthreads);
int getnumberthreads(int numthreads, int numsize, int minserial = 0);

int getnumbercores();
int getnumberlogicalprocessors();
int getnumbersockets();
int getnumberdevices();
// One name for each socket; the names that remain are blank.
void getdevicenames(View1<Text<64>> names);

} // namespace surface::systeminfomodule
