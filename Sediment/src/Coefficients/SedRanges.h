// The range of some values, for the reports.
#pragma once

#include "Common/src/Numbers.h"

#include <algorithm>
#include <array>

namespace surface {

// The smallest, the largest and the mean of value(i) for i from 1 to num, each times the factor.
template <class Values>
std::array<double, 3> rangeof(int num, const Values& value, double factor = 1)
{
  double least = largestnumber, most = -largestnumber, sum = 0;
  for (int i = 1; i <= num; ++i) {
    const double x = value(i);
    least = std::min(least, x);
    most = std::max(most, x);
    sum += x;
  }
  return {least * factor, most * factor, sum / num * factor};
}

} // namespace surface
