// Passes over some grain classes of all active cells.
#pragma once

#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedcoeffdatamodule {

// Class numbers start at 1 and both ends are included. A range without classes has last one below
// first, such as {1, 0} when nothing is cohesive.
struct classrange {
  int first, last;
  bool empty() const { return last < first; }
};
inline classrange allclasses(const sedgrainstype& sedgrains) { return {1, sedgrains.numgrains}; }
inline classrange cohesive(const sedgrainstype& sedgrains) { return {1, sedgrains.numcohesive}; }
inline classrange noncohesive(const sedgrainstype& sedgrains)
{
  // With 2 cohesive classes out of 5 this is {3, 5}; with all 5 cohesive it is {6, 5}, which is
  // empty.
  return {sedgrains.numcohesive + 1, sedgrains.numgrains};
}

// Writes value(j, k) to values(j, k).
template <class Value>
void setactivecells(const sedcoeffdatatype& sedcoeffdata, View2<double> values, classrange classes,
                    const Value& value)
{
  if (classes.empty()) return;
  foreachactivecell(sedcoeffdata, [&](int j) {
    for (int k = classes.first; k <= classes.last; ++k) values(j, k) = value(j, k);
  });
}

} // namespace surface::sedcoeffdatamodule
