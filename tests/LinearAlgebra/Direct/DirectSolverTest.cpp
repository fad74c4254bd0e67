#include "LinearAlgebra/src/Direct/DirectSolver.h"
#include "LinearAlgebra/src/Direct/DirectKernels.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <random>
#include <utility>
#include <vector>

using namespace surface;

namespace {

using pairs = std::vector<std::pair<int, int>>;

struct testsystem {
  int n;
  Array1<int> ia, ja;
  Array1<double> a, b;
};

// Cells of a box, linked to their neighbours and numbered at random.
pairs box(int nx, int ny, int nz)
{
  std::vector<int> number(nx * ny * nz);
  std::iota(number.begin(), number.end(), 1);
  std::shuffle(number.begin(), number.end(), std::mt19937(5));
  const auto cell = [&](int i, int j, int k) { return number[(k * ny + j) * nx + i]; };
  pairs links;
  for (int k = 0; k < nz; ++k)
    for (int j = 0; j < ny; ++j)
      for (int i = 0; i < nx; ++i) {
        if (i > 0) links.push_back({cell(i, j, k), cell(i - 1, j, k)});
        if (j > 0) links.push_back({cell(i, j, k), cell(i, j - 1, k)});
        if (k > 0) links.push_back({cell(i, j, k), cell(i, j, k - 1)});
      }
  return links;
}

// Two crowds that hardly know each other. Whoever cuts a crowd in two must take out a good part of it.
pairs crowds(int n)
{
  std::mt19937 random(5);
  pairs links;
  for (int i = 3; i <= n; ++i)
    for (int link = 1; link <= 3; ++link) links.push_back({i, i - 2 * int(1 + random() % ((i - 1) / 2))});
  for (int i = 2; i <= 200; i += 2) links.push_back({i, i - 1});
  return links;
}

// Links of very different strength, and a diagonal that hardly exceeds them.
testsystem systemof(int n, const pairs& links)
{
  std::mt19937 random(7);
  std::uniform_real_distribution<double> exponent(-6, 6), value(-1, 1);
  std::vector<std::vector<std::pair<int, double>>> rows(n + 1);
  std::vector<double> diagonal(n + 1, 1e-3);
  for (const auto& [i, j] : links) {
    const double strength = std::pow(10, exponent(random));
    rows[std::min(i, j)].push_back({std::max(i, j), -strength});
    diagonal[i] += strength;
    diagonal[j] += strength;
  }
  const int entries = n + int(links.size());
  testsystem system{n, Array1<int>(n + 1, 1), Array1<int>(entries), Array1<double>(entries),
                    Array1<double>(n)};
  for (int i = 1, k = 1; i <= n; ++i) {
    system.b(i) = value(random);
    system.ja(k) = i;
    system.a(k++) = diagonal[i];
    for (const auto& [j, strength] : rows[i]) {
      system.ja(k) = j;
      system.a(k++) = strength;
    }
    system.ia(i + 1) = k;
  }
  return system;
}

// The largest residual of a row against the size of its terms.
double rowerror(const testsystem& system, const Array1<double>& x)
{
  Array1<double> residual = system.b, size(system.n);
  for (int i = 1; i <= system.n; ++i) size(i) = std::abs(system.b(i));
  const auto subtract = [&](int i, int j, double a) {
    residual(i) -= a * x(j);
    size(i) += std::abs(a * x(j));
  };
  for (int i = 1; i <= system.n; ++i)
    for (int k = system.ia(i); k < system.ia(i + 1); ++k) {
      subtract(i, system.ja(k), system.a(k));
      if (system.ja(k) != i) subtract(system.ja(k), i, system.a(k));
    }
  double worst = 0;
  for (int i = 1; i <= system.n; ++i)
    if (const double error = std::abs(residual(i)) / size(i); !(error <= worst)) worst = error;
  return worst;
}

} // namespace

TEST(DirectSolver, SolvesMeshesExactlyWithAnyNumberOfThreads)
{
  pairs star, twins;
  for (int i = 2; i <= 300; ++i) star.push_back({1, i});
  for (int i = 1; i < 900; i += 3) twins.push_back({i, i + 1}); // every third cell is alone
  const struct {
    const char* name;
    int n;
    pairs links;
  } cases[] = {{"one cell", 1, {}},
               {"two cells", 2, {{1, 2}}},
               {"row", 500, box(500, 1, 1)},
               {"star", 300, star},
               {"pairs and single cells", 900, twins},
               {"squares", 61 * 47, box(61, 47, 1)},
               {"cubes", 17 * 17 * 16, box(17, 17, 16)}, // with fronts that all threads share
               {"crowds", 4000, crowds(4000)}};          // with panels that all threads read, too
  for (const auto& [name, n, links] : cases) {
    const testsystem system = systemof(n, links);
    Array1<double> expected;
    for (const int count : {1, 2, 3, 8}) {
      const threadcount team(count);
      directsolver solver;
      direct::analyse(solver, direct::Kind::symmetric, n, system.ia, system.ja);
      Array1<double> x(n), again(n);
      EXPECT_EQ(direct::factoriseandsolve(solver, system.a, system.b, x), 0) << name;
      EXPECT_LT(rowerror(system, x), 1e-14) << name << ", threads: " << count;
      if (count == 1) expected = x;
      EXPECT_TRUE(std::equal(x.begin(), x.end(), expected.begin())) << name << ", threads: " << count;
      direct::solve(solver, system.b, again);
      EXPECT_LT(rowerror(system, again), 1e-14) << name << ", threads: " << count;
    }
  }
}

// Only the factors that depend on new coefficients are computed again, and parts without a right-hand side
// are passed over, until they have one again.
TEST(DirectSolver, FollowsAMatrixThatChangesHereAndThere)
{
  const int n = 260 * 200;
  testsystem system = systemof(n, box(260, 200, 1));
  Array1<double> corner(n), ofcorner(n);
  corner(1) = 1;
  Array1<double> x[2] = {Array1<double>(n), Array1<double>(n)};
  directsolver solvers[2];
  for (directsolver& solver : solvers)
    direct::analyse(solver, direct::Kind::symmetric, n, system.ia, system.ja);
  for (const int newrows : {n, 1, 0, 7, 1, 300}) {
    for (int i = 0; i < newrows; ++i) system.a(system.ia(1 + i * 97 % n)) *= 1.5;
    system.b(1 + newrows % n) += 1;
    for (const int count : {1, 8}) {
      const threadcount team(count);
      Array1<double>& solution = x[count == 8];
      ASSERT_EQ(direct::factoriseandsolve(solvers[count == 8], system.a, system.b, solution), 0);
      EXPECT_LT(rowerror(system, solution), 1e-14) << newrows << ", threads: " << count;
      direct::solve(solvers[count == 8], corner, ofcorner);
    }
    EXPECT_TRUE(std::equal(x[0].begin(), x[0].end(), x[1].begin())) << newrows;
  }
  system.a(system.ia(5)) = -1;
  for (int again = 0; again < 2; ++again)
    EXPECT_EQ(direct::factoriseandsolve(solvers[0], system.a, system.b, x[0]), 5);
}

// What an older right-hand side left behind must not come back, not even what isn't a number.
TEST(DirectSolver, PassesOverPartsWithoutARightHandSide)
{
  constexpr double negligible = 1e-18;
  const int n = 200 * 150;
  testsystem system = systemof(n, box(200, 150, 1));
  for (int i = 1; i <= n; ++i) system.a(system.ia(i)) *= 4;
  Array1<double> x(n), first(n), expected(n);
  directsolver solver, fresh;
  for (directsolver* one : {&solver, &fresh})
    direct::analyse(*one, direct::Kind::symmetric, n, system.ia, system.ja);
  for (const int cell : {1, 17, n / 2, n}) {
    for (const int count : {1, 8}) {
      const threadcount team(count);
      for (const double old : {1.0, std::nan("")}) {
        system.b.fill(old);
        direct::factoriseandsolve(solver, system.a, system.b, x);
        system.b.fill(0);
        system.b(cell) = system.a(system.ia(cell));
        direct::factoriseandsolve(solver, system.a, system.b, x, negligible);
        if (count == 1 && old == 1) first = x;
        EXPECT_TRUE(std::equal(x.begin(), x.end(), first.begin())) << cell << ", threads: " << count;
      }
    }
    system.a(system.ia(cell)) *= 1.5; // the next matrix is new in one part
    system.b(cell) *= 1.5;
    direct::factoriseandsolve(solver, system.a, system.b, x, negligible);
    direct::factoriseandsolve(fresh, system.a, system.b, expected);
    for (int i = 1; i <= n; ++i) EXPECT_NEAR(x(i), expected(i), 1e-15) << cell << ": " << i;
    EXPECT_GT(std::count(x.begin(), x.end(), 0.0), n / 2) << cell;
  }
}

TEST(DirectSolver, NamesTheCellWithABadDiagonal)
{
  testsystem system = systemof(40 * 40, box(40, 40, 1));
  directsolver solver;
  direct::analyse(solver, direct::Kind::symmetric, system.n, system.ia, system.ja);
  Array1<double> x(system.n);
  const double infinity = std::numeric_limits<double>::infinity();
  for (const double bad : {-1e9, std::nan(""), infinity, -infinity})
    for (int cell = 3; cell <= system.n; cell += 97) {
      const double good = std::exchange(system.a(system.ia(cell)), bad);
      EXPECT_EQ(direct::factoriseandsolve(solver, system.a, system.b, x), cell) << bad;
      system.a(system.ia(cell)) = good;
    }
  EXPECT_EQ(direct::factoriseandsolve(solver, system.a, system.b, x), 0);
  EXPECT_LT(rowerror(system, x), 1e-14);
}

// A single dense front of every shape, against the textbook's loops.
TEST(DirectKernels, FactoriseOneFrontOnEveryProcessor)
{
  using namespace direct;
  std::vector<std::pair<int, int>> shapes{{64, 31}, {70, 140}, {131, 0}};
  for (int pivots = 1; pivots <= 9; ++pivots)
    for (int updates = 0; updates <= 25; ++updates) shapes.push_back({pivots, updates});
  for (const auto& [pivots, updates] : shapes) {
    front fronts[2] = {};
    front& one = fronts[0];
    one.pivots = pivots;
    one.updates = updates;
    one.stride = (one.rows() + 3) / 4 * 4;
    one.updatestride = (updates + 4) / 4 * 4;
    const int rows = one.rows();
    std::mt19937 random(3);
    std::uniform_real_distribution<double> value(-1, 1);
    std::vector<double> matrix(rows * pivots), b(pivots), x(pivots);
    std::vector<entry> entries;
    std::vector<double> coefficients;
    std::vector<int> cells(pivots);
    std::iota(cells.begin(), cells.end(), 1);
    for (int j = 0; j < pivots; ++j) {
      for (int i = j; i < rows; ++i) {
        matrix[j * rows + i] = i == j ? rows : value(random);
        if (i == rows - 1) continue;
        entries.push_back({0, j * one.stride + i});
        coefficients.push_back(matrix[j * rows + i]);
      }
      b[j] = matrix[j * rows + rows - 1];
    }
    fronts[1].entry = int(entries.size());

    std::vector<double> expected = matrix, update((updates + 1) * (updates + 1));
    const auto factor = [&](int i, int k) { return expected[k * rows + i]; };
    for (int j = 0; j < pivots; ++j)
      for (int i = j; i < rows; ++i) {
        double rest = factor(i, j);
        for (int k = 0; k < j; ++k) rest -= factor(i, k) * factor(j, k);
        expected[j * rows + i] = i == j ? std::sqrt(rest) : rest / factor(j, j);
      }
    for (int j = 0; j < updates; ++j)
      for (int i = j; i <= updates; ++i)
        for (int k = 0; k < pivots; ++k)
          update[j * (updates + 1) + i] -= factor(pivots + i, k) * factor(pivots + j, k);

    // Pivots of one group of 4 keep a unit diagonal among themselves.
    const auto isunit = [&](int i, int j) { return i < pivots && i / 4 == j / 4; };
    for (const Processor processor : {Processor::any, Processor::avx2, Processor::avx512}) {
      const kernels* const use = kernelsfor(processor);
      if (!use) continue;
      std::vector<double> panel(one.stride * pivots + margin), found(one.updatestride * updates + margin);
      const workspace work{entries.data(), nullptr, nullptr,        cells.data(),
                           panel.data(),   nullptr, {found.data()}, coefficients.data(),
                           b.data(),       x.data()};
      const std::string name = std::to_string(pivots) + " pivots, " + std::to_string(updates) + " updates";
      ASSERT_EQ(use->factorise(work, fronts), 0) << name;
      for (int j = 0; j < pivots; ++j)
        for (int i = j; i < rows; ++i)
          ASSERT_NEAR(panel[j * one.stride + i],
                      i == j         ? 1 / factor(i, i)
                      : isunit(i, j) ? factor(i, j) / factor(j, j)
                                     : factor(i, j),
                      1e-14)
              << name;
      for (int j = 0; j < updates; ++j)
        for (int i = j; i <= updates; ++i)
          ASSERT_NEAR(found[j * one.updatestride + i], update[j * (updates + 1) + i], 1e-13) << name;
    }
  }
}

TEST(DirectSolver, SolvesGeneralMatricesWithoutAUsableDiagonal)
{
  std::mt19937 random(11);
  std::uniform_real_distribution<double> value(-1, 1);
  constexpr int n = 400;
  Array1<int> ia(n + 1, 1), ja(4 * n);
  Array1<double> a(4 * n), b(n), expected(n), x(n);
  for (double& one : expected) one = value(random);
  for (int i = 1, k = 1; i <= n; ++i) {
    for (const int j : {i, i % n + 1, (i + 20) % n + 1, (7 * i) % n + 1}) {
      ja(k) = j;
      a(k) = j == i ? 0 : value(random) + 2 * (j == i % n + 1);
      b(i) += a(k) * expected(j);
      ++k;
    }
    ia(i + 1) = k;
  }
  directsolver solver;
  direct::analyse(solver, direct::Kind::general, n, ia, ja);
  ASSERT_EQ(direct::factoriseandsolve(solver, a, b, x), 0);
  for (int i = 1; i <= n; ++i) EXPECT_NEAR(x(i), expected(i), 1e-11);
}
