// A cell's part of an array that holds the sub-regions of all cells, one cell after the other.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

// The views are writable, whoever owns the array: one kind of cell record serves readers and writers.
struct subregionrange {
  int first = 1, count = 0;

  subregionrange(View1<const int> subregionstart, int j)
      : first(subregionstart(j)), count(subregionstart(j + 1) - first)
  {
  }
  template <class T>
  View1<T> of(const Array1<T>& values) const
  {
    return {const_cast<T*>(values.data()) + (first - 1), count};
  }
  // Of an array with a column of classes for each sub-region: (grain, sub-region).
  View2<double> of(const Array2<double>& values) const { return {block(values), values.rows(), count}; }
  // Of an array that keeps the values of each cell as (sub-region, grain).
  View2<double> turned(const Array2<double>& values) const { return {block(values), count, values.rows()}; }

private:
  double* block(const Array2<double>& values) const
  {
    return const_cast<double*>(values.data()) + std::ptrdiff_t(first - 1) * values.rows();
  }
};

inline int countsubregions(View1<const int> subregionstart, int numcellsint)
{
  return numcellsint > 0 ? subregionstart(numcellsint + 1) - 1 : 0;
}

} // namespace surface
