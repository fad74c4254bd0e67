// The sparse matrix record, and its life: allocation, copies, release.
#pragma once

#include "Common/src/Arrays.h"

#include <cstdint>
#include <memory>
#include <type_traits>

namespace surface {

// Row starts, columns or diagonal positions. Matrices of one pattern refer to the same array: each sees what
// another does to it, a new length included, and the last one releases it.
class IndexArray {
public:
  IndexArray() = default;
  // Refers to the caller's array, which must outlive the reference.
  IndexArray(Array1<int>& array) : shared(std::shared_ptr<void>(), &array) {}
  IndexArray(IndexArray&&) = default;
  IndexArray& operator=(IndexArray&&) = default;

  // A new array, which no other matrix sees.
  void allocate(int size, int value = 0) { shared = std::make_shared<Array1<int>>(size, value); }
  void refer(const IndexArray& other) { shared = other.shared; }
  void release() { shared.reset(); }
  // For all who refer to it; keeps the entries that fit.
  void resize(int size) { shared->resize(size); }

  bool allocated() const { return shared && shared->allocated(); }
  int size() const { return shared ? shared->size() : 0; }
  int& operator()(int i) { return (*shared)(i); }
  const int& operator()(int i) const { return (*shared)(i); }
  View1<int> view() { return shared ? shared->view() : View1<int>(); }
  View1<const int> view() const { return shared ? shared->view() : View1<int>(); }
  operator View1<int>() { return view(); }
  operator View1<const int>() const { return view(); }

private:
  std::shared_ptr<Array1<int>> shared;
};

struct matrixplace {
  int row = 0;
  int position = 0;
};

// The entries of each column, in the order of their rows.
struct matrixcolumns {
  std::uint64_t pattern = 0; // signature of the pattern that they belong to
  Lists<matrixplace> entries;
};

// Row i holds the positions ia(i) to ia(i + 1) - 1 of ja and a; the positions after the last row are spare.
// A soft matrix refers to the pattern of another and owns its coefficients alone. Matrices move, but are
// copied by matrices::hardcopy and matrices::softcopy only.
template <class T>
struct matrix {
  int n = 0;                    // rows
  int m = 0;                    // capacity, in positions
  bool ishardallocated = false; // whether the pattern is its own
  IndexArray ia;                // row starts, n + 1 of them
  IndexArray ja;                // columns, ascending in each row; 0 marks a free position
  IndexArray idiag;             // position of each row's diagonal entry, 0 for none; stale once entries move
  Array1<T> a;                  // coefficients
  mutable matrixcolumns mirror; // kept by the symmetric product
};

using dmatrix = matrix<double>;
using rmatrix = matrix<float>;
using imatrix = matrix<int>;

namespace matrices {

// Arguments that follow the matrix's type, so that arrays and views are both welcome.
template <class T>
using scalar = std::type_identity_t<T>;
template <class T>
using invector = std::type_identity_t<View1<const T>>;
template <class T>
using outvector = std::type_identity_t<View1<T>>;

// The last row that holds an entry, which ends every loop over rows.
template <class T>
int numrows(const matrix<T>& a)
{
  int row = a.ia.size() - 1;
  while (row > 0 && a.ia(row) == a.ia(row + 1)) --row;
  return row;
}

// A new pattern without entries.
template <class T>
void allocatestr(matrix<T>& a, int rows, int nzcapacity)
{
  a.n = std::max(rows, 0);
  a.m = std::max(nzcapacity, 0);
  a.ishardallocated = true;
  a.ia.allocate(a.n + 1, 1);
  a.ja.allocate(a.m);
}
template <class T>
void allocatediag(matrix<T>& a, int rows)
{
  a.idiag.allocate(rows);
}
template <class T>
void allocatediag(matrix<T>& a)
{
  a.idiag.allocate(numrows(a));
}
template <class T>
void allocatecoeff(matrix<T>& a, int nzcapacity)
{
  a.a.allocate(nzcapacity);
}

// All releases may be repeated, in any order among an owner and its copies.
template <class T>
void deallocatestr(matrix<T>& a)
{
  a.ia.release();
  a.ja.release();
}
template <class T>
void deallocatediag(matrix<T>& a)
{
  a.idiag.release();
}
template <class T>
void deallocatecoeff(matrix<T>& a)
{
  a.a.release();
}
template <class T>
void deallocatematrix(matrix<T>& a)
{
  a = matrix<T>();
}
template <class T>
void harddeallocatematrix(matrix<T>& a)
{
  deallocatematrix(a);
}
template <class T>
void softdeallocatematrix(matrix<T>& a)
{
  deallocatematrix(a);
}

// A matrix without entries, coefficients 0.
template <class T>
void hardallocatematrix(matrix<T>& a, int rows, int nzcapacity)
{
  deallocatematrix(a);
  allocatestr(a, rows, nzcapacity);
  allocatecoeff(a, nzcapacity);
}
template <class T>
void emptymatrix(matrix<T>& a)
{
  a.ia.view().fill(1);
}

// Soft builds and copies refer to the pattern given, hard ones have their own.
template <class T>
void associatestr(matrix<T>& a, const IndexArray& ia, const IndexArray& ja)
{
  a.ia.refer(ia);
  a.ja.refer(ja);
}
template <class T>
void associatediag(matrix<T>& a, const IndexArray& idiag)
{
  a.idiag.refer(idiag);
}
template <class T>
void softbuildmatrix(matrix<T>& a, const IndexArray& ia, const IndexArray& ja)
{
  a.ishardallocated = false;
  associatestr(a, ia, ja);
  if (!a.a.allocated() || a.a.size() != ja.size()) allocatecoeff(a, ja.size());
}
template <class T>
void hardbuildmatrix(matrix<T>& a, View1<const int> ia, View1<const int> ja)
{
  hardallocatematrix(a, ia.size() - 1, ja.size());
  std::copy(ia.begin(), ia.end(), a.ia.view().begin());
  std::copy(ja.begin(), ja.end(), a.ja.view().begin());
}
template <class T>
void softbuildmatrix(matrix<T>& a, const IndexArray& ia, const IndexArray& ja, const Array1<T>& aa)
{
  softbuildmatrix(a, ia, ja);
  a.a = aa;
}
template <class T>
void hardbuildmatrix(matrix<T>& a, View1<const int> ia, View1<const int> ja, const Array1<T>& aa)
{
  hardbuildmatrix(a, ia, ja);
  a.a = aa;
}

// Copies of the pattern, without coefficients.
template <class T>
void softcopystr(matrix<T>& a, const matrix<T>& froma)
{
  a.n = froma.n;
  a.m = froma.m;
  softbuildmatrix(a, froma.ia, froma.ja);
  associatediag(a, froma.idiag);
}
template <class T>
void hardcopystr(matrix<T>& a, const matrix<T>& froma)
{
  hardbuildmatrix(a, froma.ia, froma.ja);
  if (!froma.idiag.allocated()) return;
  allocatediag(a);
  for (int i = 1; i <= std::min(a.idiag.size(), froma.idiag.size()); ++i) a.idiag(i) = froma.idiag(i);
}

template <class T>
void softcopy(matrix<T>& a, const matrix<T>& froma)
{
  softcopystr(a, froma);
  if (froma.a.allocated()) a.a = froma.a;
}
template <class T>
void hardcopy(matrix<T>& a, const matrix<T>& froma)
{
  hardcopystr(a, froma);
  if (froma.a.allocated()) a.a = froma.a;
}

} // namespace matrices
} // namespace surface
