/*
 * Checks the routines that rewrite a sparse matrix by scaling, filtering or permuting it, along
 * with the small dense and diagonal solvers. A scaled matrix is turned dense by full, so that its
 * system can be solved directly and compared with the known solution. Target matrices get their
 * structure from a soft or hard copy first, and the diagonal has to be computed before a routine
 * that relies on it.
 */
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "LinearAlgebra/src/Matrices/MatricesDense.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "tests/support/Matrices.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface;
using sparse::list;
using ints = std::vector<int>;
using doubles = std::vector<double>;

namespace {

template <int size>
smallmatrix<double, size> full(const dmatrix& a)
{
  smallmatrix<double, size> result;
  matrices::copymatrixcsrtodense(a, View2<double>(result.entries, size, size));
  return result;
}

void expectnear(View1<const double> found, const doubles& expected, double tolerance)
{
  // A failed assertion leaves this helper before the loop could read past expected, whose indices
  // start at 0 while those of found start at 1.
  ASSERT_EQ(found.size(), int(expected.size()));
  for (int i = 1; i <= found.size(); ++i) EXPECT_NEAR(found(i), expected[i - 1], tolerance);
}

} // namespace

TEST(MatrixScaling, ChangesNoSolution)
{
  // The nonzeros row by row. They must survive when the scaled matrix goes into the soft copy,
  // which has coefficients of its own.
  const doubles rowscoefficients{4, -1, -2, 5, 1, 12, 8};
  const auto fourthroot = [](double x) { return std::sqrt(std::sqrt(x)); };
  struct scaling {
    void (*rows)(const dmatrix&, dmatrix&, View1<double>);
    void (*both)(const dmatrix&, dmatrix&, View1<double>, View1<double>);
    doubles scale; // what rows are divided by
  };
  // Rows are divided by a norm or their diagonal, while the variants for rows and columns apply
  // the square root on both sides. Row 2, {-2, 5, 1}, has the l1 norm 8, so rinv(2) is 1/8 for
  // scalerowsl1 and 1/sqrt(8) for scalerowscolumnsl1.
  const scaling scalings[] = {
      {matrices::scalerowsl1<double>, nullptr, {5, 8, 20}},
      {matrices::scalerowsl2<double>, nullptr, {std::sqrt(17), std::sqrt(30), std::sqrt(208)}},
      {matrices::scalerowslinf<double>, nullptr, {4, 5, 12}},
      {matrices::scalerowsdiag<double>, nullptr, {4, 5, 8}},
      {nullptr, matrices::scalerowscolumnsl1<double>, {std::sqrt(5), std::sqrt(8), std::sqrt(20)}},
      {nullptr, matrices::scalerowscolumnsl2<double>, {fourthroot(17), fourthroot(30), fourthroot(208)}},
      {nullptr, matrices::scalerowscolumnslinf<double>, {2, std::sqrt(5), std::sqrt(12)}},
      {nullptr, matrices::scalerowscolumnsdiag<double>, {2, std::sqrt(5), std::sqrt(8)}},
  };
  for (const scaling& s : scalings)
    for (const bool inplace : {false, true}) {
      dmatrix a = sparse::fromfull({{4, -1, 0}, {-2, 5, 1}, {0, 12, 8}}), soft;
      matrices::softcopystr(soft, a);
      dmatrix& b = inplace ? a : soft;
      Array1<double> r(3, 1), rinv(3), x(3), rhs{7, 7, 60};
      if (s.rows)
        s.rows(a, b, rinv);
      else
        s.both(a, b, r, rinv);
      for (int i = 1; i <= 3; ++i) {
        EXPECT_NEAR(rinv(i), 1 / s.scale[i - 1], 1e-15);
        rhs(i) *= rinv(i);
      }
      matrices::solvematrix(full<3>(b), x, rhs);
      // Column scaling makes the unknown y = x / rinv, so the solution found has to be multiplied
      // by rinv to give {2, 1, 6}.
      if (s.both)
        for (int i = 1; i <= 3; ++i) x(i) *= rinv(i);
      expectnear(x, {2, 1, 6}, 1e-12);
      if (!inplace) {
        EXPECT_EQ(list(a.a.view()), rowscoefficients);
      }
    }
}

TEST(MatrixScaling, RowsWithoutMagnitudeKeepTheFactorOne)
{
  // Row 1 stores zeros and row 2 nothing; dividing by their magnitude would bring infinities or
  // NaN into the factors.
  dmatrix a = sparse::fromrows<double>({{{1, 0.0}, {2, 0.0}}, {}, {{1, 4.0}}});
  matrices::computediag(a);
  for (const auto scale : {matrices::scalerowslinf<double>, matrices::scalerowsdiag<double>}) {
    Array1<double> rinv(3);
    dmatrix b;
    matrices::softcopystr(b, a);
    scale(a, b, rinv);
    EXPECT_EQ(rinv(1), 1);
    EXPECT_EQ(rinv(2), 1);
    EXPECT_EQ(b.a(1), 0);
  }
}

TEST(MatrixFilter, DropsWhatIsNotAboveTheTolerance)
{
  struct filter {
    int method;
    matrices::Diagonal diagonal;
    ints ia;
  };
  using matrices::Diagonal;
  dmatrix a = sparse::fromrows<double>({{{1, 10}, {2, 0.1}, {3, -1.5}}, {{2, -20}, {3, 5}}, {{3, 0.5}}});
  matrices::app2row(a, 3); // a free position
  matrices::packmatrix(a);
  dmatrix b;
  matrices::hardcopystr(b, a);
  matrices::computediag(b);
  // The source needs its diagonal before it can be filtered. That of the target does not help, and
  // -1 reports the lack.
  EXPECT_EQ(matrices::filtercoeff(a, b, 1, 0.3, Diagonal::keep), -1);
  matrices::computediag(a);
  // Method 1 compares with 0.3 itself and drops 0.1. Method 2 fits 0.3 of the row's root mean
  // square, about 1.75 in row 1, which also drops -1.5. Method 3 fits 0.3 of the row's largest
  // magnitude, 0.3 * 20 = 6 in row 2, which drops 5. Method 4 drops the diagonal 0.5 of row 3
  // unless Diagonal::keep holds it.
  for (const filter& f : {filter{1, Diagonal::filter, {1, 3, 5, 6}},
                          {2, Diagonal::filter, {1, 2, 4, 5}},
                          {3, Diagonal::filter, {1, 2, 3, 4}},
                          {4, Diagonal::filter, {1, 2, 4, 4}},
                          {4, Diagonal::keep, {1, 2, 4, 5}}}) {
    SCOPED_TRACE(f.method);
    EXPECT_EQ(matrices::filtercoeff(a, b, f.method, 0.3, f.diagonal), 0);
    EXPECT_EQ(list(b.ia.view()), f.ia);
    EXPECT_EQ(b.idiag(2), f.ia[1]);
    EXPECT_EQ(matrices::getdiagentry(b, 2), -20);
  }
  // Kept entries close up over the dropped ones, and the positions left over at the end read zero.
  EXPECT_EQ(list(b.a.view()), (doubles{10, -20, 5, 0.5, 0, 0, 0}));
}

TEST(MatrixPermutation, MovesRowsAndColumnsThereAndBack)
{
  const dmatrix a = sparse::fromrows<double>({{{1, 10}, {2, 12}}, {{2, 22}}, {{1, 31}, {3, 33}}});
  // perm(i) is the new place of row or column i: 1 goes to 3, 2 to 1 and 3 to 2. The inverse leads
  // back, as inverse(perm(1)) = inverse(3) = 1.
  const Array1<int> perm{3, 1, 2}, inverse{2, 3, 1}, same{1, 2, 3};
  dmatrix b, c;
  matrices::hardcopystr(b, a);
  matrices::hardcopystr(c, a);
  matrices::permutematrixrowscolumns(a, b, perm, perm);
  // Renumbering keeps the old order within a row, so old row 3 arrives with the columns {3, 2} and
  // needs sorting to become {2, 3}.
  matrices::sortmatrix(b);
  matrices::computediag(b);
  EXPECT_EQ(list(b.ia.view()), (ints{1, 2, 4, 6}));
  EXPECT_EQ(list(b.ja.view()), (ints{1, 2, 3, 1, 3}));
  EXPECT_EQ(list(b.a.view()), (doubles{22, 33, 31, 12, 10}));
  EXPECT_EQ(list(b.idiag.view()), (ints{1, 2, 5}));

  matrices::permutematrixrowscolumns(b, c, inverse, inverse);
  matrices::sortmatrix(c);
  EXPECT_EQ(list(c.ja.view()), list(a.ja.view()));
  EXPECT_EQ(list(c.a.view()), list(a.a.view()));

  matrices::permutematrixrows(a, b, perm);
  EXPECT_EQ(list(b.ja.view()), (ints{2, 1, 3, 1, 2}));
  EXPECT_EQ(list(b.a.view()), (doubles{22, 31, 33, 10, 12}));
  matrices::permutematrixcolumns(a, b, perm);
  EXPECT_EQ(list(b.ia.view()), list(a.ia.view()));
  EXPECT_EQ(list(b.ja.view()), (ints{3, 1, 1, 3, 2}));
  matrices::permutematrixrowscolumns(a, b, same, perm);
  EXPECT_EQ(list(b.ja.view()), (ints{3, 1, 1, 3, 2}));
}

TEST(SmallMatrices, AreSolvedAndInvertedExactly)
{
  const auto four = full<4>(sparse::fromfull({{1, 2, 3, 4}, {2, 3, 1, 2}, {1, 1, 1, -1}, {1, 0, -2, -6}}));
  const auto fourinverse =
      full<4>(sparse::fromfull({{22, -6, -26, 17}, {-17, 5, 20, -13}, {-1, 0, 2, -1}, {4, -1, -5, 3}}));
  const auto three = full<3>(sparse::fromfull({{1, 2, 3}, {0, 1, 4}, {5, 6, 0}}));
  const auto threeinverse = full<3>(sparse::fromfull({{-24, 18, 5}, {20, -15, -4}, {-5, 4, 1}}));
  const auto two = full<2>(sparse::fromfull({{1, 2}, {3, 4}}));
  const auto twoinverse = full<2>(sparse::fromfull({{-2, 1}, {1.5, -0.5}}));
  const auto entries = [](const auto& a) { return doubles(std::begin(a.entries), std::end(a.entries)); };

  // Exact comparison is possible because the expected numbers are integers or multiples of a half,
  // which binary doubles hold without rounding.
  EXPECT_EQ(matrices::detmatrix(four), -1);
  EXPECT_EQ(matrices::detmatrix(three), 1);
  EXPECT_EQ(matrices::detmatrix(two), -2);
  EXPECT_EQ(entries(matrices::invmatrix(four)), entries(fourinverse));
  EXPECT_EQ(entries(matrices::invmatrix(three)), entries(threeinverse));
  EXPECT_EQ(entries(matrices::invmatrix(two)), entries(twoinverse));

  Array1<double> x(3);
  matrices::solvematrix(three, x, Array1<double>{32, 29, 50});
  EXPECT_EQ(list(x.view()), (doubles{4, 5, 6}));
}

TEST(MatrixDiagonal, SolvesRowsThatHoldEntries)
{
  const dmatrix a = sparse::fromfull({{3, 1, 0}, {1, -4, 0}, {0, 0, 0}});
  // Off-diagonal entries are ignored, as in 2 / -4 = -0.5. Row 3 is empty, so its -99 must stay.
  Array1<double> x{0, 0, -99};
  matrices::solvematrixdiag(a, x, Array1<double>{1, 2, 3});
  EXPECT_EQ(list(x.view()), (doubles{1.0 / 3, -0.5, -99}));
}
