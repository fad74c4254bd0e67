#include "LinearAlgebra/src/Direct/DirectKernels.h"

#pragma GCC diagnostic ignored "-Wpsabi" // vectors pass between procedures for one processor only

// A product and a sum may be rounded once here: that is faster and a little more exact.
#pragma GCC push_options
#pragma GCC optimize("fp-contract=fast")

namespace surface::direct {
namespace {

namespace anyprocessor {
constexpr int lanes = 2;
#include "LinearAlgebra/src/Direct/DirectKernelsBody.h"
} // namespace anyprocessor

#pragma GCC target("avx2,fma")
namespace avx2 {
constexpr int lanes = 4;
#include "LinearAlgebra/src/Direct/DirectKernelsBody.h"
} // namespace avx2

#pragma GCC target("avx512f,avx512dq,avx512vl")
namespace avx512 {
constexpr int lanes = 8;
#include "LinearAlgebra/src/Direct/DirectKernelsBody.h"
} // namespace avx512

} // namespace
} // namespace surface::direct
#pragma GCC pop_options

namespace surface::direct {

const kernels* kernelsfor(Processor processor)
{
  const bool hasavx2 = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma");
  const bool hasavx512 = hasavx2 && __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vl");
  switch (processor) {
  case Processor::avx512: return hasavx512 ? &avx512::procedures : nullptr;
  case Processor::avx2: return hasavx2 ? &avx2::procedures : nullptr;
  default: return &anyprocessor::procedures;
  }
}

const kernels& fastestkernels()
{
  if (const kernels* found = kernelsfor(Processor::avx512)) return *found;
  if (const kernels* found = kernelsfor(Processor::avx2)) return *found;
  return anyprocessor::procedures;
}

} // namespace surface::direct
