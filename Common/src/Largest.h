// Where a list has its largest value.
#pragma once

#include "Common/src/Arrays.h"

#include <limits>

namespace surface {

// The first of equal ones. A NaN is never chosen; 1 if there is nothing to choose.
template <class Value>
int placeoflargest(int n, const Value& values)
{
  int place = 1;
  double largest = -std::numeric_limits<double>::infinity();
  for (int i = 1; i <= n; ++i)
    if (values(i) > largest) largest = values(place = i);
  return place;
}
inline int placeoflargest(TableColumn<const double> values) { return placeoflargest(values.size(), values); }

} // namespace surface
