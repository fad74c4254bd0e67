#include "LinearAlgebra/src/Matrices/MatricesTwins.h"
#include "tests/support/Matrices.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

using namespace surface;
using sparse::list;
using ints = std::vector<int>;
using doubles = std::vector<double>;

namespace {

// Rows (-1, 2, -1), or their upper triangle.
dmatrix seconddifference(int n, bool upper)
{
  dmatrix a;
  matrices::hardallocatematrix(a, n, 3 * n);
  for (int i = 1, k = 1; i <= n; ++i) {
    for (int j = std::max(upper ? i : i - 1, 1); j <= std::min(i + 1, n); ++j, ++k) {
      a.ja(k) = j;
      a.a(k) = i == j ? 2 : -1;
    }
    a.ia(i + 1) = k;
  }
  return a;
}

template <class Body>
void withthreads(Body body)
{
  for (const int threads : {1, 2, 8}) {
    const threadcount team(threads);
    SCOPED_TRACE(threads);
    body();
  }
}

} // namespace

TEST(MatrixProducts, AgreeOnTheSecondDifference)
{
  const int n = 3000;
  const dmatrix a = seconddifference(n, false), upper = seconddifference(n, true);
  Array1<double> x(n), expected(n, -2);
  Array1<int> reversed(n);
  for (int i = 1; i <= n; ++i) {
    x(i) = double(i) * i;
    reversed(i) = n + 1 - i;
  }
  expected(n) = 2 * x(n) - x(n - 1);
  withthreads([&] {
    Array1<double> whole(n), listed(n), rows(n), symmetric(n);
    matrices::prod_mv(a, x, whole);
    matrices::prodentries_mv(a, x, reversed, n, listed);
    matrices::produppertri_mv(upper, x, symmetric);
    for (int i = 1; i <= n; ++i) rows(i) = matrices::prodentry_mv_d(a, x, i);
    for (const auto* y : {&whole, &listed, &rows, &symmetric})
      EXPECT_EQ(list(y->view()), list(expected.view()));
  });
}

TEST(SymmetricProduct, FollowsThePattern)
{
  dmatrix a = sparse::fromfull({{4, -1, 0, 2}, {0, 5, 3, 0}, {0, 0, 6, -2}, {0, 0, 0, 7}});
  const Array1<double> x{1, 2, 3, 4};
  Array1<double> y(4);
  matrices::produppertri_mv(a, x, y);
  EXPECT_EQ(list(y.view()), (doubles{10, 18, 16, 24}));
  a.ja(5) = 4; // the 3 moves from row 2, column 3 to column 4
  matrices::produppertri_mv(a, x, y);
  EXPECT_EQ(list(y.view()), (doubles{10, 21, 10, 30}));
}

TEST(SymmetricProduct, AddsToRowsBehindTheLastStoredOne)
{
  const dmatrix a = sparse::fromfull({{4, 0, 2, 0}, {0, 5, 3, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}});
  Array1<double> y(4, 100);
  matrices::produppertri_mv(a, Array1<double>{1, 2, 3, 4}, y);
  EXPECT_EQ(list(y.view()), (doubles{10, 19, 108, 100}));
}

TEST(SymmetricProduct, LosesNothingInACrowdedColumn)
{
  const int n = 100000;
  dmatrix a;
  matrices::hardallocatematrix(a, n, 2 * n - 1);
  for (int i = 1; i <= n; ++i) {
    a.ja(2 * i - 1) = i;
    if (i < n) a.ja(2 * i) = n;
    a.ia(i + 1) = std::min(2 * i + 1, 2 * n);
  }
  a.a.fill(1);
  Array1<double> y(n), expected(n, 2);
  expected(n) = n;
  withthreads([&] {
    matrices::produppertri_mv(a, Array1<double>(n, 1), y);
    EXPECT_EQ(list(y.view()), list(expected.view()));
  });
}

TEST(TwoMatrixProducts, StopWithTheFirstMatrix)
{
  // Gradients of f = 3x - 2y + 7 on 3 x 3 unit cells
  const dmatrix gx = sparse::fromrows<double>({{}, {}, {}, {}, {{4, -0.5}, {6, 0.5}}, {}, {}, {}, {}});
  const dmatrix gy = sparse::fromrows<double>({{}, {}, {}, {}, {{2, -0.5}, {8, 0.5}}, {}, {{1, 1}}, {}, {}});
  Array1<double> f(9);
  for (int y = 1; y <= 3; ++y)
    for (int x = 1; x <= 3; ++x) f(3 * (y - 1) + x) = 3 * x - 2 * y + 7;

  Array1<double> v1(9, -99), v2(9, -99);
  matrices::prod_mmv(gx, gy, f, v1, v2);
  EXPECT_EQ(list(v1.view()), (doubles{0, 0, 0, 0, 3, -99, -99, -99, -99}));
  EXPECT_EQ(list(v2.view()), (doubles{0, 0, 0, 0, -2, -99, -99, -99, -99}));

  v1.fill(-99);
  v2.fill(-99);
  matrices::prodentries_mmv(gx, gy, f, Array1<int>{7, 5}, 1, v1, v2);
  EXPECT_EQ(list(v1.view()), (doubles{-99, -99, -99, -99, -99, -99, 0, -99, -99}));
  EXPECT_EQ(list(v2.view()), (doubles{-99, -99, -99, -99, -99, -99, 8, -99, -99}));
}

// All forms of the products against single rows, on two different patterns.
TEST(MatrixProducts, PairMatricesWithVectors)
{
  const dmatrix a1 = sparse::fromfull({{1, 2, 0}, {0, 3, 4}}), a2 = sparse::fromfull({{0, 0, 5}, {6, 7, 0}});
  const Array1<double> b1{1, 10, 100}, b2{2, 3, 4};
  Array2<double> b(3, 2), v1(2, 2), v2(2, 2);
  std::copy(b1.begin(), b1.end(), b.column(1).begin());
  std::copy(b2.begin(), b2.end(), b.column(2).begin());
  const auto expect = [](View1<const double> v, const doubles& expected) { EXPECT_EQ(list(v), expected); };
  const doubles a1b1{21, 430}, a1b2{8, 25}, a2b1{500, 76}, a2b2{20, 33};

  Array1<double> y1(2), y2(2);
  matrices::prod_mvv(a1, b1, b2, y1, y2);
  expect(y1, a1b1), expect(y2, a1b2);
  matrices::prod_mmvv(a1, a2, b1, b2, y1, y2);
  expect(y1, a1b1), expect(y2, a2b2);
  matrices::prodentries_mvv(a2, b1, b2, Array1<int>{2, 1}, 2, y1, y2);
  expect(y1, a2b1), expect(y2, a2b2);
  matrices::prod_mu(a2, b, v1);
  expect(v1.column(1), a2b1), expect(v1.column(2), a2b2);
  matrices::prod_mmu(a1, a2, b, v1, v2);
  expect(v1.column(1), a1b1), expect(v1.column(2), a1b2), expect(v2.column(1), a2b1),
      expect(v2.column(2), a2b2);
  matrices::prod2entry_mmu(a1, a2, b, 2, y1, y2);
  expect(y1, {430, 25}), expect(y2, {76, 33});
  matrices::prod2entry_muu(a1, b, b, 1, y1, y2);
  expect(y1, {21, 8}), expect(y2, {21, 8});
}

TEST(MatrixProducts, RoundEveryProduct)
{
  const double small = std::ldexp(1, -27);
  const dmatrix a = sparse::fromrows<double>({{{1, -(1 + 2 * small)}, {2, 1 + small}}});
  EXPECT_EQ(matrices::prodentry_mv(a, Array1<double>{1, 1 + small}, 1), 0);
}

TEST(MatrixProducts, SumInTheirOwnType)
{
  const rmatrix a = sparse::fromrows<float>({{{1, 1}, {2, 1}, {3, 1}}});
  const float large = 1 << 24;
  const Array1<float> b{large, 1, 1};
  const View2<const float> set(b.data(), 3, 1);
  Array1<float> y(1), z(1);
  const View2<float> y2(y.data(), 1, 1), z2(z.data(), 1, 1);
  matrices::prod_mv_r(a, b, y);
  EXPECT_EQ(y(1), large);
  matrices::prod_mu_r(a, set, y2);
  EXPECT_EQ(y(1), large);
  matrices::prod_mmv_r(a, a, b, y, z);
  EXPECT_EQ(z(1), large);
  matrices::prod2entry_mmu_r(a, a, set, 1, y, z);
  EXPECT_EQ(z(1), large);
  matrices::prod_mmu_r(a, a, set, y2, z2);
  EXPECT_EQ(z(1), large + 2);

  const imatrix c = sparse::fromrows<int>({{{1, 2}, {2, 1}}});
  EXPECT_EQ(matrices::prodentry_mv_i(c, Array1<int>{INT_MAX, 3}, 1), 1);
}

TEST(MatrixAlgebra, TransposesAndMultiplies)
{
  const dmatrix a = sparse::fromrows<double>({{{3, 13}, {1, 11}}, {}, {{3, 33}, {2, 32}}});
  const dmatrix t = matrices::transpmatrix(a);
  EXPECT_EQ(list(t.ia.view()), (ints{1, 2, 3, 5}));
  EXPECT_EQ(list(t.ja.view()), (ints{1, 3, 1, 3}));
  EXPECT_EQ(list(t.a.view()), (doubles{11, 32, 13, 33}));
  EXPECT_FALSE(matrices::transpstrmatrix(a).a.allocated());
  EXPECT_EQ(matrices::prodentry_mm(a, t, 1, 3), 13 * 33);

  const imatrix largest = sparse::fromrows<int>({{{1, INT_MAX}}}), two = sparse::fromrows<int>({{{1, 2}}});
  EXPECT_EQ(matrices::summatrix(largest, two).a(1), INT_MIN + 1);
  EXPECT_EQ(matrices::subtrmatrix(two, largest).a(1), 2 - INT_MAX);
  EXPECT_EQ(matrices::prod1(largest, two).a(1), -2);
}

TEST(MatrixAlgebra, IdentityKeepsThePatternAndAddsMissingDiagonals)
{
  dmatrix a = sparse::fromfull({{5, 6, 0}, {7, 0, 8}, {0, 0, 9}});
  matrices::eyematrix(a);
  EXPECT_EQ(list(matrices::getrowidx(a, 2)), (ints{1, 2, 3}));
  EXPECT_EQ(list(a.a.view().part(1, 6)), (doubles{1, 0, 0, 1, 0, 1}));
}
