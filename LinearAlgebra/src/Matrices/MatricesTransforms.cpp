/*
 * Derives one matrix from another by dropping small entries, scaling or permuting, and also makes
 * dense copies and checks array sizes. The variants of scaling differ only in the measure of a row
 * that they hand to a shared helper, which also returns the factors used. Results go into b, whose
 * arrays must be large enough beforehand, since nothing here enlarges them. Scaling writes
 * coefficients only, so b needs the pattern of a already, while filtering and permuting write the
 * pattern as well.
 */
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"

#include "Common/src/Loops.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace surface::matrices {

namespace {

template <class T>
T sumofmagnitudes(View1<const T> coeff)
{
  T total = 0;
  for (const T c : coeff) total += std::abs(c);
  return total;
}

template <class T>
T sumofsquares(View1<const T> coeff)
{
  T total = 0;
  for (const T c : coeff) total += c * c;
  return total;
}

template <class T>
T largestmagnitude(View1<const T> coeff)
{
  T largest = 0;
  for (const T c : coeff) largest = std::max(largest, std::abs(c));
  return largest;
}

template <class T>
T largestvalue(View1<const T> coeff)
{
  // Starts from lowest(), since min() is the smallest positive number for floating types and would
  // hide negative values.
  T largest = std::numeric_limits<T>::lowest();
  for (const T c : coeff) largest = std::max(largest, c);
  return largest;
}

// Sums below this count as this much, so that no factor gets out of hand.
constexpr double smallestnorm = 1.0e-5;

template <class T, class Divisor>
void scalerows(const matrix<T>& a, matrix<T>& b, View1<T> rinv, Divisor divisor)
{
  foreachitem(numrows(a), [&](int i) {
    const T by = divisor(i);
    // A divisor of 0 leaves the row unscaled. Otherwise a row 3, -1 with divisor 4 gets the factor
    // 0.25 and becomes 0.75, -0.25.
    rinv(i) = by == 0 ? 1 : 1 / by;
    scalarprodrow_row(a, b, i, rinv(i));
  });
}

template <class T, class Measure>
void scalerowscolumns(const matrix<T>& a, matrix<T>& b, View1<T> r, View1<T> rinv, Measure measure)
{
  const int rows = numrows(a);
  foreachitem(rows, [&](int i) {
    const double size = measure(i);
    // The root is taken because an entry is scaled by its row and by its column. A diagonal entry
    // of 4 with measure 4 gets 0.5 twice and becomes 1.
    r(i) = size == 0 ? T(1) : T(std::sqrt(size));
    rinv(i) = 1 / r(i);
  });
  // A second loop, because an entry needs the factor of its column, which the first loop may
  // compute later than that of its row.
  foreachitem(rows, [&](int i) {
    for (int k = a.ia(i); k < a.ia(i + 1); ++k) b.a(k) = rinv(a.ja(k)) * a.a(k) * rinv(i);
  });
}

// Row i of a becomes row perm(i) of b. perm must name each row once, or some starts in b would
// stay unset. b needs arrays of its own, as its row starts are written before a is read for the
// last time.
template <class T, class Column>
void permuterows(const matrix<T>& a, matrix<T>& b, View1<const int> perm, Column column)
{
  // Counts empty rows at the end too, unlike numrows, since the permutation may move them between
  // others.
  const int rows = a.ia.size() - 1;
  b.ia(1) = 1;
  // Each length is stored one place behind its new row, and the sums then turn lengths into
  // starts. Lengths 2, 1, 3 with perm 3, 1, 2 give starts 1, 2, 5, 7, so old row 1 fills positions
  // 5 and 6.
  for (int i = 1; i <= rows; ++i) b.ia(perm(i) + 1) = rownzlength(a, i);
  for (int i = 1; i <= rows; ++i) b.ia(i + 1) += b.ia(i);
  foreachitem(rows, [&](int i) {
    int l = b.ia(perm(i));
    for (int k = a.ia(i); k < a.ia(i + 1); ++k, ++l) {
      b.ja(l) = column(a.ja(k));
      b.a(l) = a.a(k);
    }
  });
}

} // namespace

// Leaves the tolerance alone, so a value set before the loop over the rows holds for all of them.
template <class T>
void computelocaldroptolerancenull(View1<const T>, scalar<T>, scalar<T>&)
{
}

template <class T>
void computelocaldroptolerancerms(View1<const T> coeff, scalar<T> droptol, scalar<T>& loctol)
{
  // Row 3, 4 has the mean square 12.5 and the root 3.54, so droptol 0.1 gives about 0.35.
  loctol = T(droptol * std::sqrt(double(sumofsquares(coeff)) / coeff.size()));
}

template <class T>
void computelocaldroptolerancemax(View1<const T> coeff, scalar<T> droptol, scalar<T>& loctol)
{
  loctol = droptol * largestmagnitude(coeff);
}

template <class T>
int filtercoeff(const matrix<T>& a, matrix<T>& b, int methodid, scalar<T> droptol, Diagonal keepdiag)
{
  const bool keep = keepdiag == Diagonal::keep, keepbycolumn = keepdiag == Diagonal::keepbycolumn;
  // This mode relies on stored diagonal positions; keepbycolumn compares columns with the row
  // number and needs none.
  if (keep && !a.idiag.allocated()) return -1;

  T loctol = -1; // which every number passes
  auto computelocaldroptolerance = computelocaldroptolerancenull<T>;
  if (methodid == filterabsolute) loctol = droptol;
  if (methodid == filterrowrms) computelocaldroptolerance = computelocaldroptolerancerms<T>;
  if (methodid == filterrowmax) computelocaldroptolerance = computelocaldroptolerancemax<T>;
  if (methodid == filtermatrixmax) loctol = droptol * largestvalue(a.a.view());

  // The rows are taken in order, because each starts where the kept entries of the one before end.
  // index does not overtake k, so b may be a itself.
  int index = 1;
  for (int i = 1; i <= a.n; ++i) {
    // The bounds, the diagonal and the tolerance are taken before b.ia(i) is overwritten, which
    // matters when b is a.
    const int first = a.ia(i), end = a.ia(i + 1);
    const int diagonal = keep ? getidxdiag(a, i) : 0;
    computelocaldroptolerance(getrowval(a, i), droptol, loctol);
    b.ia(i) = index;
    // An entry equal to the tolerance is dropped, so an absolute tolerance of 0 removes stored
    // zeros. A diagonal of 0 matches no position, as these count from 1.
    for (int k = first; k < end; ++k)
      if (std::abs(a.a(k)) > loctol || k == diagonal || (keepbycolumn && a.ja(k) == i)) {
        b.ja(index) = a.ja(k);
        b.a(index++) = a.a(k);
      }
  }
  b.ia(a.n + 1) = index;
  // Clears the coefficients left behind the last kept entry.
  b.a.view().part(index, b.a.size()).fill(0);
  // The kept entries have moved, so the old diagonal positions no longer hold. They are renewed
  // only after the loop, which may still read them when b is a.
  return b.idiag.allocated() ? computediag(b) : 0;
}

template <class T>
void scalerowsl1(const matrix<T>& a, matrix<T>& b, outvector<T> rinv)
{
  scalerows(a, b, rinv, [&](int i) { return atleast(sumofmagnitudes(getrowval(a, i)), T(smallestnorm)); });
}

template <class T>
void scalerowsl2(const matrix<T>& a, matrix<T>& b, outvector<T> rinv)
{
  // The bound applies to the sum before the root, so the divisor does not fall below about
  // 0.00316.
  scalerows(a, b, rinv,
            [&](int i) { return std::sqrt(atleast(sumofsquares(getrowval(a, i)), T(smallestnorm))); });
}

template <class T>
void scalerowslinf(const matrix<T>& a, matrix<T>& b, outvector<T> rinv)
{
  // Needs no lower bound: a row of zeros has the measure 0, for which scalerows uses the factor 1.
  scalerows(a, b, rinv, [&](int i) { return largestmagnitude(getrowval(a, i)); });
}

template <class T>
void scalerowsdiag(const matrix<T>& a, matrix<T>& b, outvector<T> rinv)
{
  // The divisor keeps its sign, so a negative diagonal entry becomes 1 as well.
  scalerows(a, b, rinv, [&](int i) { return T(getdiagentry(a, i)); });
}

template <class T>
void scalerowscolumnsl1(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv)
{
  scalerowscolumns(a, b, r, rinv,
                   [&](int i) { return atleast<double>(sumofmagnitudes(getrowval(a, i)), smallestnorm); });
}

template <class T>
void scalerowscolumnsl2(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv)
{
  scalerowscolumns(a, b, r, rinv, [&](int i) {
    // Here the bound applies after the root, to the norm itself, unlike in scalerowsl2.
    return atleast<double>(std::sqrt(sumofsquares(getrowval(a, i))), smallestnorm);
  });
}

template <class T>
void scalerowscolumnslinf(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv)
{
  scalerowscolumns(a, b, r, rinv, [&](int i) { return largestmagnitude(getrowval(a, i)); });
}

template <class T>
void scalerowscolumnsdiag(const matrix<T>& a, matrix<T>& b, outvector<T> r, outvector<T> rinv)
{
  // The magnitude allows the root to be taken, and the sign stays in the matrix: a diagonal entry
  // of -4 becomes -1.
  scalerowscolumns(a, b, r, rinv, [&](int i) { return std::abs(getdiagentry(a, i)); });
}

template <class T>
void permutematrixrows(const matrix<T>& a, matrix<T>& b, View1<const int> perm)
{
  // Columns pass through unchanged and in their old order, so sorted rows stay sorted.
  permuterows(a, b, perm, [](int column) { return column; });
}

template <class T>
void permutematrixrowscolumns(const matrix<T>& a, matrix<T>& b, View1<const int> perm, View1<const int> qperm)
{
  // qperm itself serves as the function that maps an old column to its new number. The entries of
  // a row keep their order, so the new columns need not ascend; sortmatrix restores that.
  permuterows(a, b, perm, qperm);
}

template <class T>
void permutematrixcolumns(const matrix<T>& a, matrix<T>& b, View1<const int> perm)
{
  // Only the column numbers change and each entry keeps its position, so the rows may need sorting
  // afterwards.
  foreachitem(numnz(a), [&](int k) { b.ja(k) = perm(a.ja(k)); });
  for (int i = 1; i <= a.ia.size(); ++i) b.ia(i) = a.ia(i);
  b.a = a.a;
}

template <class T>
void copymatrixcsrtodense(const matrix<T>& mat, std::type_identity_t<View2<T>> a)
{
  foreachitem(a.rows(), [&](int i) {
    // Clears the whole dense row first, as the sparse one names only its stored entries. If a
    // column occurs twice, the later entry stays.
    a.row(i).fill(0);
    for (int k = mat.ia(i); k < mat.ia(i + 1); ++k) a(i, mat.ja(k)) = mat.a(k);
  });
}

// Returns the number of the first test that fails, below 0, or 0 if all pass. It compares array
// sizes only and does not look at columns or at the order of row starts.
template <class T>
int checkmatrix(const matrix<T>& a)
{
  if (a.a.size() < a.m) return -1;
  if (a.ja.size() < a.m) return -2;
  if (a.ia.size() < a.n + 1) return -3;
  // Can be read only after the test above has shown that ia reaches this far.
  const int entries = a.ia(a.n + 1) - 1;
  if (a.ja.size() < entries) return -4;
  return a.a.size() < entries ? -5 : 0;
}

// Permuting needs no arithmetic on coefficients and is built for integers too. What follows in the
// second list is built for the two floating types only.
#define INSTANTIATE(T)                                                                                       \
  template void permutematrixrows(const matrix<T>&, matrix<T>&, View1<const int>);                           \
  template void permutematrixcolumns(const matrix<T>&, matrix<T>&, View1<const int>);                        \
  template void permutematrixrowscolumns(const matrix<T>&, matrix<T>&, View1<const int>, View1<const int>);
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(int)

#define INSTANTIATEREAL(T)                                                                                   \
  template void computelocaldroptolerancenull(View1<const T>, scalar<T>, scalar<T>&);                        \
  template void computelocaldroptolerancerms(View1<const T>, scalar<T>, scalar<T>&);                         \
  template void computelocaldroptolerancemax(View1<const T>, scalar<T>, scalar<T>&);                         \
  template int filtercoeff(const matrix<T>&, matrix<T>&, int, scalar<T>, Diagonal);                          \
  template void scalerowsl1(const matrix<T>&, matrix<T>&, outvector<T>);                                     \
  template void scalerowsl2(const matrix<T>&, matrix<T>&, outvector<T>);                                     \
  template void scalerowslinf(const matrix<T>&, matrix<T>&, outvector<T>);                                   \
  template void scalerowsdiag(const matrix<T>&, matrix<T>&, outvector<T>);                                   \
  template void scalerowscolumnsl1(const matrix<T>&, matrix<T>&, outvector<T>, outvector<T>);                \
  template void scalerowscolumnsl2(const matrix<T>&, matrix<T>&, outvector<T>, outvector<T>);                \
  template void scalerowscolumnslinf(const matrix<T>&, matrix<T>&, outvector<T>, outvector<T>);              \
  template void scalerowscolumnsdiag(const matrix<T>&, matrix<T>&, outvector<T>, outvector<T>);              \
  template void copymatrixcsrtodense(const matrix<T>&, std::type_identity_t<View2<T>>);                      \
  template int checkmatrix(const matrix<T>&);
INSTANTIATEREAL(double)
INSTANTIATEREAL(float)

} // namespace surface::matrices
