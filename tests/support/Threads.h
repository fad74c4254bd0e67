// The number of threads, set for one scope of a test.
#pragma once

#include <omp.h>

namespace surface {

struct threadcount {
  const int before = omp_get_max_threads();
  explicit threadcount(int count) { omp_set_num_threads(count); }
  ~threadcount() { omp_set_num_threads(before); }
};

} // namespace surface
