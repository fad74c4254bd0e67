/*
 * Follows the convergence record through a series of solves: updateslsconv opens a solve, the
 * inner iteration count is set, computeslsconv judges the measure and stores a status, and the
 * tables print what was recorded. The system is diagonal with three rows, so residuals can be
 * worked out by hand. Judgements rest on the default limits: 2 to 30 iterations, convergence at
 * 1e-10, divergence at 1e-3 and a check for stalling after 5 iterations.
 */
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <vector>

using namespace surface;
using namespace surface::slsconvergencemodule;

namespace {

struct SlsConvergence : testing::Test {
  slscontroltype control;
  slsconvtype conv;
  dmatrix mat;
  Array1<double> rhs{4, 0, 2}, sol{0, 1, 0};

  SlsConvergence()
  {
    // A fresh control has a direct solver, whereas the limits examined here belong to an iterative
    // one.
    control.matrixsolverid = 1;
    control.isdirectsolver = false;
    matrices::hardbuildmatrix(mat, Array1<int>{1, 2, 3, 4}, Array1<int>{1, 2, 3}, Array1<double>{2, 4, 1});
    matrices::computediag(mat);
    initslsconv(conv, control, 3, "system");
  }
  // The accessor returns a reference, so the count is written through it before the judgement. The
  // status lands in the slot of the current solve, which updateslsconv must have opened.
  int judge(int iteration, double measure)
  {
    getslsconviterationinnercount(conv) = iteration;
    computeslsconv(conv, control, measure, mat, rhs, sol);
    return conv.ierr(conv.iterouter);
  }
  void solveonce(int iterations, double measure)
  {
    updateslsconv(conv);
    judge(1, 1e-4);
    judge(iterations, measure);
  }
  std::string table(int level, const std::function<void()>& print)
  {
    slsmessengermodule::initslsmsg(true, 0, {}, level);
    testing::internal::CaptureStdout();
    print();
    return testing::internal::GetCapturedStdout();
  }
};

} // namespace

TEST_F(SlsConvergence, JudgesEachIteration)
{
  struct judgement {
    int iteration;
    double measure;
    int status;
  };
  // A measure of 1e-30 converges even at iteration 0, but 1e-12 has to wait for the minimum of 2.
  // Beyond iteration 5 a measure above 1e-3 is divergent even while it falls, and at iteration 30
  // this goes before maximumiterations. An unchanged 4e-4 is stalled at iteration 6. NaN fails
  // every ordered comparison, so it runs on to the limit.
  const std::vector<std::vector<judgement>> solves = {
      {{0, 1e-30, converged}},
      {{1, 1e-12, iterating}, {2, 1e-12, converged}},
      {{1, 5e-4, iterating}, {2, 5e-3, iterating}, {5, 4e-4, iterating}, {6, 4e-4, stalled}},
      {{1, 1, iterating}, {5, 0.1, iterating}, {6, 0.01, divergent}},
      {{30, 5e-3, divergent}},
      {{30, 5e-4, maximumiterations}},
      {{7, std::nan(""), iterating}, {30, std::nan(""), maximumiterations}}};
  for (const auto& solve : solves) {
    updateslsconv(conv);
    for (const auto& [iteration, measure, status] : solve)
      EXPECT_EQ(judge(iteration, measure), status) << iteration << ' ' << measure;
  }
}

TEST_F(SlsConvergence, FindsTheFirstOfTheWorstRowsWithAnyThreads)
{
  // Scaled residuals -2, 1, -2.
  for (const int threads : {1, 3}) {
    const threadcount team(threads);
    updateslsconv(conv);
    computeslsconvresmaxabs(conv, mat, rhs, sol);
    // Rows 1 and 3 tie at magnitude 2, and the lower one must win however the rows are divided
    // among threads.
    EXPECT_EQ(getslsconvresidualmaxabsiteration(conv), 2);
    EXPECT_EQ(getslsconvindexresidualmaxabsiteration(conv), 1);
  }
}

TEST_F(SlsConvergence, CountsSolvesBeyondItsCapacityAfresh)
{
  control.maxiterouter = 2;
  checkslsconv(conv, control);
  for (int solve = 1; solve <= 3; ++solve) {
    solveonce(7, 1e-11);
    EXPECT_EQ(getslsconviterationinnercount(conv), 7);
    EXPECT_TRUE(isslsconvconverged(conv));
  }
  // The third solve does not add to the counts: 7 + 7 = 14 inner iterations remain, not 21. The
  // sum does go on growing, by the same 15 as in the second solve.
  EXPECT_EQ(conv.numiterouter, 2);
  EXPECT_EQ(conv.numiterinner, 14);
  EXPECT_EQ(conv.sumiterinner, 8 + 15 + 15);
  updateslsconv(conv);
  EXPECT_TRUE(isslsconviterating(conv));
  EXPECT_EQ(getslsconviterationinnercount(conv), 0);
}

TEST_F(SlsConvergence, MeasuresWithItsWeights)
{
  const Array1<double> apinv{0.5, 0.25, 1}, zero(3);
  Array1<double> res(3);
  computeslsconvnormalizedresiduals(res, apinv, mat, rhs, sol);
  EXPECT_EQ(std::vector<double>(res.begin(), res.end()), (std::vector<double>{-2, 1, -2}));
  const Array1<double> ones(3, 1);
  // The squares add up to 4 + 1 + 4 = 9 over three rows, so the root mean square is sqrt(3).
  EXPECT_DOUBLE_EQ(computeslsconvresrmsiterfromres(res, ones, sol, 0, 2), std::sqrt(3.0));
  EXPECT_DOUBLE_EQ(computeslsconvresrmsiterfromcor(3, 1, 0, 2, res, sol), std::sqrt(3.0) / 2);
  EXPECT_DOUBLE_EQ(computeslsconvresrmsiterfromsls(apinv, mat, rhs, sol, 3, 0), 1);
  // A system without any load, and a failed one.
  EXPECT_EQ(computeslsconvresrmsiterfromcor(3, 1, 1, 0, zero, zero), 0);
  // NaN has to come through, since a measure that lost it could let a failed solve pass as
  // converged.
  EXPECT_TRUE(std::isnan(computeslsconvresrmsiterfromres(Array1<double>{1, NAN, 0}, ones, sol, 0, 1)));
}

TEST_F(SlsConvergence, PrintsItsIterations)
{
  solveonce(3, 1e-11);
  solveonce(4, 1.234e-11);
  EXPECT_EQ(table(1, [&] { statusslsconvsingle(conv); }), "  Sparse Matrix Solver Convergence: system\n"
                                                          "    Outer Inner    Error     Status\n"
                                                          "      2     4    1.234E-11  Converged\n");
  // A measure of 1 at iteration 6 is divergent, and that line alone shows the largest residual, 2
  // in row 1. This table counts solves from 0, so the one printed as 2 above appears as 1.
  solveonce(6, 1);
  EXPECT_EQ(table(6,
                  [&] {
                    statusslsconvarray({&conv, 1});
                  }),
            "  Sparse Matrix Solver Convergence:\n"
            "                                            Max Abs of    Index of Max Abs\n"
            "    State Outer  Inner   Error     Status    Residuals      of Residuals\n"
            "      1     0     1    1.000E-04  Iterating\n"
            "      1     0     3    1.000E-11  Converged\n"
            "      1     1     1    1.000E-04  Iterating\n"
            "      1     1     4    1.234E-11  Converged\n"
            "      1     2     1    1.000E-04  Iterating\n"
            "      1     2     6    1.000E+00  Divergent    2.000E+00         1\n");
  resetslsconv(conv);
  EXPECT_EQ(table(5, [&] { statusslsconvsingle(conv); }), "  Sparse Matrix Solver Convergence: system\n"
                                                          "    Outer Inner    Error     Status\n");
  solveonce(6, 1);
  // The table must still print its headings when the record is gone. Level 5 lacks the residual
  // columns of level 6.
  deallocateslsconv(conv);
  EXPECT_EQ(table(5,
                  [&] {
                    statusslsconvarray({&conv, 1});
                  }),
            "  Sparse Matrix Solver Convergence:\n"
            "    State Outer  Inner   Error     Status\n");
}
