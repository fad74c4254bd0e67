// What a symmetric factorisation can know before it sees a value: the order of the cells and the fronts.
#pragma once

#include "Common/src/Arrays.h"
#include "LinearAlgebra/src/Direct/DirectKernels.h"

namespace surface::direct {

// Fronts stand after their children, and a last one without pivots closes the list.
struct analysis {
  Array1<int> cells; // in the order in which they are eliminated
  Array1<front> fronts;
  Array1<entry> entries;
  Array1<int> places;
  Array1<int> runs;
};

// Reads the pattern's entries on and above the diagonal.
analysis analysepattern(int n, View1<const int> ia, View1<const int> ja);

// About the time that one thread needs for a front, in nanoseconds.
double fronttime(double pivots, double rows);

} // namespace surface::direct
