// Copies: of a list to keep, and of results for the caller in the precision and units asked for.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Factors.h"
#include "Common/src/Loops.h"

namespace surface {

template <class T>
Array1<T> copyof(View1<const T> values)
{
  Array1<T> copy(values.size());
  std::copy(values.begin(), values.end(), copy.begin());
  return copy;
}

// What is rounded on the way to a single-precision result decides its last digit. Hosts may compare results
// with those of earlier runs bit by bit, so each getter keeps its way; a new one takes copyresult's default.
enum class rounded {
  beforeproduct, // value and factor, and thus their product
  afterproduct,  // the product alone
  twice          // the value, and its product with the exact factor
};

template <class T, rounded place>
T converted(double value, double factor)
{
  if constexpr (place == rounded::beforeproduct) return T(value) * T(factor);
  if constexpr (place == rounded::afterproduct) return T(value * factor);
  return T(double(T(value)) * factor);
}

// Writes source(i) times the factor for i from 1 to num, and leaves what lies behind.
template <rounded place = rounded::beforeproduct, class Source, class T>
void copyresult(int num, const Source& source, View1<T> result, double factor = 1)
{
  foreachitem(num, [&](int i) { result(i) = converted<T, place>(source(i), factor); });
}

} // namespace surface
