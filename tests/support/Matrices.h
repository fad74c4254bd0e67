// Sparse matrices written down row by row, for tests.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

#include <utility>
#include <vector>

namespace sparse {

template <class T>
using rowlist = std::vector<std::vector<std::pair<int, T>>>; // (column, coefficient)

// Stores the entries as they come, without spare capacity and without diagonal positions.
template <class T = double>
surface::matrix<T> fromrows(const rowlist<T>& rows)
{
  std::vector<int> lengths;
  for (const auto& row : rows) lengths.push_back(int(row.size()));
  surface::Lists<int> columns(surface::View1<const int>(lengths.data(), int(lengths.size())));
  surface::Array1<T> coefficients(columns.items.size());
  int k = 0;
  for (const auto& row : rows)
    for (const auto& [column, value] : row) {
      columns.items(++k) = column;
      coefficients(k) = value;
    }
  surface::matrix<T> mat;
  surface::matrices::hardbuildmatrix(mat, columns.start, columns.items, coefficients);
  return mat;
}

// A matrix from all its coefficients; zeros are not stored. The diagonal is located.
inline surface::dmatrix fromfull(const std::vector<std::vector<double>>& rows)
{
  rowlist<double> entries(rows.size());
  for (std::size_t i = 0; i < rows.size(); ++i)
    for (std::size_t j = 0; j < rows[i].size(); ++j)
      if (rows[i][j] != 0) entries[i].emplace_back(int(j + 1), rows[i][j]);
  surface::dmatrix mat = fromrows(entries);
  surface::matrices::computediag(mat);
  return mat;
}

template <class T>
std::vector<std::remove_const_t<T>> list(surface::View1<T> view)
{
  return {view.begin(), view.end()};
}

} // namespace sparse
