// What prepares a sparse matrix for a solve: filter, scalings, permutations, check; and copies out of it.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface::matrices {

// Which entries a filter drops: those not greater than a tolerance that is absolute, or relative to the row's
// root mean square, to its largest magnitude, or to the largest coefficient of the whole matrix.
enum filtermethod { filterabsolute = 1, filterrowrms = 2, filterrowmax = 3, filtermatrixmax = 4 };
enum class Diagonal { filter, keep, keepbycolumn }; // keepbycolumn needs none located

// Writes the entries of a that pass into b, which has the rows and room for them, and locates the diagonal of
// b again if it had been located. Answers -1 if the diagonal of a is to be kept, but was never located.
template <class T>
int filtercoeff(const matrix<T>& a, matrix<T>& b, int methodid, scalar<T> droptol,
                Diagonal keepdiag = Diagonal::filter);

// Tolerance loctol for one row's coefficients; "null" leaves it as it is.
template <class T>
void computelocaldroptolerancenull(View1<const T> coeff, scalar<T> droptol, scalar<T>& loctol);
template <class T>
void computelocaldroptolerancerms(View1<const T> coeff, scalar<T> droptol, scalar<T>& loctol);
template <class T>
void computelocaldroptolerancemax(View1<const T> coeff, scalar<T> droptol, scalar<T>& loctol);

// B = R A with R = diag(rinv): rows divided by their sum of magnitudes, their length, their largest magnitude
// or their diagonal entry. b has the pattern of a, or is a. Sums have a lower bound; a row whose largest
// magnitude or diagonal entry is 0 stays as it is.
template <class T>
void scalerowsl1(const matrix<T>& a, matrix<T>& b, outvector<T> rinv);
template <class T>
void scalerowsl2(const matrix<T>& a, matrix<T>& b, outvector<T> rinv);
template <class T>
void scalerowslinf(const matrix<T>& a, matrix<T>& b, outvector<T> rinv);
template <class T>
void scalerowsdiag(const matrix<T>& a, matrix<T>& b, outvector<T> rinv);

// B = R A R with R = diag(rinv), rinv = 1 / r and r the square roots of the same measures. With x = R y, the
// system A x = f becomes B y = R f.
template <class T>
void scalerowscolumnsl1(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv);
template <class T>
void scalerowscolumnsl2(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv);
template <class T>
void scalerowscolumnslinf(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv);
template <class T>
void scalerowscolumnsdiag(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv);

// Row i of a becomes row perm(i) of b, column j becomes qperm(j) (perm(j) when columns alone move). b has
// room for it. Its rows need sorting afterwards, and its diagonal locating.
template <class T>
void permutematrixrows(const matrix<T>& a, matrix<T>& b, View1<const int> perm);
template <class T>
void permutematrixcolumns(const matrix<T>& a, matrix<T>& b, View1<const int> perm);
template <class T>
void permutematrixrowscolumns(const matrix<T>& a, matrix<T>& b, View1<const int> perm,
                              View1<const int> qperm);

// The leading rows as a full array.
template <class T>
void copymatrixcsrtodense(const matrix<T>& mat, std::type_identity_t<View2<T>> a);
// One row's coefficients, between matrices of one pattern.
template <class T>
void copymatrixrow(const matrix<T>& a, matrix<T>& b, int row)
{
  for (int k = a.ia(row); k < a.ia(row + 1); ++k) b.a(k) = a.a(k);
}

// Do the sizes agree? 0, or the first fault: fewer coefficients (-1) or columns (-2) than the capacity, fewer
// row starts than rows (-3), fewer columns (-4) or coefficients (-5) than entries.
template <class T>
int checkmatrix(const matrix<T>& a);

} // namespace surface::matrices
