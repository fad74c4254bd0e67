// Builds the sparse operators of a mesh.
#pragma once

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface {

// write(row, add) calls add(column, value) for every entry of a row. It runs twice, the first time to count,
// and for many rows at once. Columns ascend in the finished operator, and it has no spare room.
template <class Write>
void buildoperator(dmatrix& coeff, int rows, const Write& write)
{
  Array1<int> start(rows + 1, 1);
  foreachitem(rows, [&](int i) {
    int entries = 0;
    write(i, [&](int, double) { ++entries; });
    start(i + 1) = entries;
  });
  for (int i = 1; i <= rows; ++i) start(i + 1) += start(i);

  matrices::hardallocatematrix(coeff, rows, start(rows + 1) - 1);
  const View1<int> ia = coeff.ia, ja = coeff.ja;
  const View1<double> a = coeff.a;
  std::copy(start.begin(), start.end(), ia.begin());
  foreachitem(rows, [&](int i) {
    int next = start(i);
    write(i, [&](int column, double value) {
      ja(next) = column;
      a(next++) = value;
    });
  });
  matrices::sortmatrix(coeff);
}

} // namespace surface
