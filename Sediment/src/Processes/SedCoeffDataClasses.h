// Passes over some grain classes of all active cells.
#pragma once

#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedcoeffdatamodule {

struct classrange {
  int first, last;
  bool empty() const { return last < first; }
};
inline classrange allclasses(const sedgrainstype& sedgrains) { return {1, sedgrains.numgrains}; }
inline classrange cohesive(const sedgrainstype& sedgrains) { return {1, sedgrains.numcohesive}; }
inline classrange noncohesive(const sedgrainstype& sedgrains)
{
  return {sedgrains.numcohesive + 1, sedgrains.numgrains};
}

// Writes values(j, k). atcell(j) does the work that a cell's classes share, and answers the value as a
// function of the class.
template <class AtCell>
void fillactivecells(const sedcoeffdatatype& sedcoeffdata, View2<double> values, classrange classes,
                     const AtCell& atcell)
{
  if (classes.empty()) return;
  foreachactivecell(sedcoeffdata, [&](int j) {
    const auto valueof = atcell(j);
    for (int k = classes.first; k <= classes.last; ++k) values(j, k) = valueof(k);
  });
}

// The same from value(j, k).
template <class Value>
void setactivecells(const sedcoeffdatatype& sedcoeffdata, View2<double> values, classrange classes,
                    const Value& value)
{
  fillactivecells(sedcoeffdata, values, classes,
                  [&](int j) { return [&, j](int k) { return value(j, k); }; });
}

} // namespace surface::sedcoeffdatamodule
