// The latest time step of a subbasin in a few numbers, for the step logs and the status report.
#pragma once

#include "Common/src/Largest.h"

#include <string_view>

namespace surface {

struct solverregiontype;

namespace subbasinsummary {

// A value of a list, and its first place from 1. It is a NaN only when the list holds no number.
struct extreme {
  double value;
  int place;
};

// Of value(i), for i from 1 to n.
template <class Value>
extreme largest(int n, const Value& value)
{
  const int place = placeoflargest(n, value);
  return {value(place), place};
}
template <class Value>
extreme smallest(int n, const Value& value)
{
  const int place = placeoflargest(n, [&](int i) { return -value(i); });
  return {value(place), place};
}

// In feet and seconds.
struct flowsummary {
  extreme fastest;                 // face, with the sign of its velocity
  extreme lowest, highest;         // water level, boundary cells included
  double outercormax, innerresmax; // 0 before the first step
};
flowsummary summariseflow(solverregiontype& region);

// A log's row from position 3 on, as far as there is room. False, after a refusal, for a subbasin that has
// none.
bool fillflowrow(std::string_view subbasinname, View1<double> row);
bool fillsedimentrow(std::string_view subbasinname, View1<double> row);

} // namespace subbasinsummary
} // namespace surface
