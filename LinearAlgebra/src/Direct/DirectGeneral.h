// Sparse LU factorisation of any square matrix, by one thread.
#pragma once

#include "Common/src/Arrays.h"

#include <vector>

namespace surface::direct {

// Sparse rows that are written one after the other; the last start is the end.
struct growingrows {
  std::vector<int> start;
  std::vector<int> items;
  std::vector<double> values;
};

// A = L U with the rows of A in the order of the steps. Each step's pivot lies in a column of its own.
struct generalfactors {
  Lists<int> columns;       // of the matrix entries in each row
  Array1<int> rows;         // of A, by step
  Array1<int> pivotcolumns; // by step
  Array1<double> pivots;
  growingrows lower; // of L without the pivots, by step; items are earlier steps
  growingrows upper; // of U without its diagonal of 1, by step; items are columns
};

void analysegeneral(generalfactors& factors, int n, View1<const int> ia, View1<const int> ja);

// Answers 0, or the first row met that the rows before it determine.
int factorisegeneral(generalfactors& factors, View1<const double> a);

void solvegeneral(const generalfactors& factors, View1<const double> b, View1<double> x);

} // namespace surface::direct
