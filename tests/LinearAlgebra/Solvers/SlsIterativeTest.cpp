/*
 * Runs relaxation, GMRES and conjugate gradients, with their preconditioners, on systems small or
 * regular enough to judge the outcome, and checks answers, convergence records and messages. The
 * fixture keeps settings, record and solver together: use() picks a solver and sets the record up
 * from the settings, solve() prepares and solves, and status() and measures() read the record at
 * the current outer iteration. Tests that change the iteration limit after use() call initslsconv
 * again, so that the record matches. Matrices and Array1 count from 1, the std::vectors from 0.
 */
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/Pcg.h"
#include "LinearAlgebra/src/Solvers/Pfgmres.h"
#include "LinearAlgebra/src/Solvers/SlsPreconditioner.h"
#include "LinearAlgebra/src/Solvers/SlsSolver.h"
#include "tests/support/Logs.h"
#include "tests/support/Matrices.h"
#include "tests/support/Stops.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <cmath>
#include <omp.h>
#include <vector>

using namespace surface;
using namespace surface::slscontrolmodule;
using namespace surface::slsconvergencemodule;

namespace {

struct SlsIterative : testing::Test {
  slscontroltype control;
  slsconvtype conv;
  slssolvertype solver;

  // The record is set up from control, so the solver, the preconditioner and any limits that a
  // test has set beforehand must be in place by then.
  void use(solvermethod solverid, int preconditionerid = nopreconditioner)
  {
    setslscontrolmatrixsolverid(control, solverid);
    control.preconditionerid = preconditionerid;
    initslsconv(conv, control, 1, "system");
  }
  // sol comes by value: it brings the first guess and takes the answer, while the caller's array
  // stays as it was. The matrix is prepared anew each time, so settings changed between two calls
  // take effect.
  std::vector<double> solve(const dmatrix& mat, const Array1<double>& rhs, Array1<double> sol)
  {
    slssolvermodule::prepareslssolver(solver, control, mat);
    slssolvermodule::solveslssolver(solver, conv, control, rhs, sol);
    return sparse::list(sol.view());
  }
  std::vector<double> solve(const dmatrix& mat, const Array1<double>& rhs)
  {
    return solve(mat, rhs, Array1<double>(rhs.size()));
  }
  int status() { return conv.ierr(conv.iterouter); }
  // Entry k belongs to inner iteration k, and entry 0 to the first guess. After a fresh setup an
  // iteration without a measurement reads 0.
  std::vector<double> measures()
  {
    return sparse::list(getslsconvresidualrmsiterouter(conv, conv.iterouter));
  }
  // z starts at 7 rather than 0, so a preconditioner that leaves it alone, or builds on what it
  // finds there, shows in the result. The id stays in control afterwards.
  std::vector<double> precondition(int id, const dmatrix& mat, const Array1<double>& v)
  {
    control.preconditionerid = id;
    slsprecontype precon;
    Array1<double> z(v.size(), 7);
    slspreconditionermodule::computeslsprecon(precon, control, mat);
    slspreconditionermodule::solveslsprecon(precon, control, v, z);
    return sparse::list(z.view());
  }
};

// expected may be shorter than values, and what lies beyond its end is not compared; so a test can
// check the first measures of a long record. A failed size check leaves this function but not the
// calling test.
void expectnear(const std::vector<double>& values, const std::vector<double>& expected, double tolerance,
                int label = 0)
{
  ASSERT_GE(values.size(), expected.size());
  for (std::size_t i = 0; i < expected.size(); ++i)
    EXPECT_NEAR(values[i], expected[i], tolerance) << label << ", entry " << i + 1;
}

// Flow to the right through a square of cells, with some spreading. Neighbours have numbers `stride` apart.
dmatrix transport(int side, int stride = 1)
{
  const int n = side * side;
  sparse::rowlist<double> rows(n);
  // stride must share no factor with n, or two cells would get the same row. For 73 * 73 = 5329
  // cells and a stride of 2000, cells 0 to 3 become rows 1, 2001, 4001 and 672.
  const auto number = [&](int cell) { return cell * stride % n; };
  for (int i = 0; i < n; ++i) {
    // The column is worked out for existing links alone, so a negative j at the edge of the square
    // never becomes a number.
    const auto link = [&](bool exists, int j, double value) {
      if (exists) rows[number(i)].emplace_back(number(j) + 1, value);
    };
    link(i >= side, i - side, -1);
    link(i % side > 0, i - 1, -3);
    // The diagonal, from 6 to 6.6, is at least as large as the neighbours together, 1 + 3 + 1 + 1
    // = 6. The 3 from the left against 1 from the right makes the matrix unsymmetric.
    link(true, i, 6 + i % 7 / 10.0);
    link(i % side < side - 1, i + 1, -1);
    link(i < n - side, i + side, -1);
  }
  dmatrix mat = sparse::fromrows(rows);
  // With a stride the columns of a row arrive out of order. The diagonal is located after the
  // sort, because sorting moves the entries.
  matrices::sortmatrix(mat);
  matrices::computediag(mat);
  return mat;
}

// The largest miss of a single row, worked out from the matrix itself and not from the solver's
// record. x must hold at least mat.n entries.
double largestresidual(const dmatrix& mat, const std::vector<double>& x, const Array1<double>& rhs)
{
  double largest = 0;
  for (int i = 1; i <= mat.n; ++i)
    largest = std::max(largest, std::abs(matrices::prodentry_mv(mat, {x.data(), mat.n}, i) - rhs(i)));
  return largest;
}

// Symmetric and diagonally dominant, so it suits each solver here. Being tridiagonal it fills no
// gaps when factorised, and an incomplete factorisation of it is exact.
const dmatrix chain = sparse::fromfull({{4, -1, 0}, {-1, 4, -1}, {0, -1, 4}});

} // namespace

// By hand: the least residuals are 0.5 / sqrt(1 + 4 + ... + 4^k).
TEST_F(SlsIterative, GmresFollowsItsResidual)
{
  // Each unknown is half of the one before, starting from 1 / 2. The guess 0 leaves the residual
  // (1, 0, 0, 0) with root mean square sqrt(1 / 4) = 0.5; one step brings it to 0.5 / sqrt(5) =
  // 0.2236068.
  const dmatrix mat = sparse::fromfull({{2, 0, 0, 0}, {-1, 2, 0, 0}, {0, -1, 2, 0}, {0, 0, -1, 2}});
  use(gmressolver);
  control.resrmsdiv = 1e9;
  expectnear(solve(mat, {1, 0, 0, 0}), {0.5, 0.25, 0.125, 0.0625}, 1e-14);
  expectnear(measures(), {0.5, 0.2236068, 0.1091089, 0.0542326}, 1e-7);
  // Four unknowns need at most four steps, after which the residual is mere rounding. Either way
  // of noticing that is accepted.
  EXPECT_TRUE(status() == converged || status() == smallnorm);
  EXPECT_EQ(conv.numiterinner, 4);
}

TEST_F(SlsIterative, GmresEndsWithAStatus)
{
  const dmatrix mat = transport(12);
  use(gmressolver);
  control.iterrestart = 2;
  control.resrmsrelchg = -1e9; // nothing counts as stalled
  control.resrmstol = 0;
  // A tolerance of 0 and a divergence bound this small deny the run an ordinary success. The
  // answer must be good nevertheless, and the status a definite one; 150 iterations show that the
  // limit of 400 did not end it.
  control.resrmsdiv = 1e-300;
  control.minstallediterinner = 1000;
  control.maxiterinner = 400;
  initslsconv(conv, control, 1, "system");
  const Array1<double> rhs(mat.n, 1);
  EXPECT_LT(largestresidual(mat, solve(mat, rhs), rhs), 1e-14);
  EXPECT_EQ(status(), divergent);
  EXPECT_EQ(conv.numiterinner, 150);
}

// No solution: the nearest one misses both rows by a half.
TEST_F(SlsIterative, GmresComesNearInASingularSystem)
{
  use(gmressolver);
  // With s as the sum of the unknowns the rows miss by 1 - s and s, and the squares are least at s
  // = 0.5. Nothing fixes the difference of the unknowns, so the bound on x[0] catches a solution
  // that runs off along (1, -1).
  const std::vector<double> x = solve(sparse::fromfull({{1, 1}, {1, 1}}), {1, 0});
  EXPECT_NEAR(x[0] + x[1], 0.5, 1e-12);
  EXPECT_LT(std::abs(x[0]), 10);
  EXPECT_EQ(status(), smallnorm);
  EXPECT_NEAR(copyslsconvresidualrmsiteration(conv), 0.5, 1e-12);
}

// Down a fast river over-relaxation grows from cell to cell, until rounding hides the residual or its square
// overflows. Such a solve may fail, but must say so.
TEST_F(SlsIterative, GmresClaimsNoSolutionThatItLacks)
{
  const struct {
    int cells;
    double flow, mixing;
  } rivers[] = {{180, 177, 50}, {2000, 400, 2}};
  use(gmressolver, bysor);
  control.resrmstol = 1e-11;
  control.resrmsdiv = 1e-2;
  for (const auto [cells, flow, mixing] : rivers) {
    sparse::rowlist<double> rows(cells);
    Array1<double> rhs(cells);
    for (int i = 1; i <= cells; ++i) {
      if (i > 1) rows[i - 1].emplace_back(i - 1, -flow - mixing);
      // The two comparisons count the neighbours, 1 at the ends and 2 between. An inner row of the
      // first river reads -227, 278, -50: the diagonal exceeds the others together by 1.
      rows[i - 1].emplace_back(i, 1 + flow + mixing * ((i > 1) + (i < cells)));
      if (i < cells) rows[i - 1].emplace_back(i + 1, -mixing);
      rhs(i) = 1e-4 * (1 + std::sin(i));
    }
    dmatrix mat = sparse::fromrows(rows);
    matrices::computediag(mat);
    control.maxitersor = cells < 1000 ? 4 : 6;
    const double residual = largestresidual(mat, solve(mat, rhs), rhs);
    EXPECT_TRUE(residual < 1e-9 || (status() != converged && status() != smallnorm))
        << cells << " cells, residual " << residual << ", status " << status();
  }
}

// Cards may allow fewer iterations than the least that are asked for.
TEST_F(SlsIterative, NoSolveEndsAsIterating)
{
  // Set before use(), so that the record is already set up with this limit. One iteration is too
  // few for the chain, and the solve has to end by the limit.
  control.maxiterinner = 1;
  control.resrmsdiv = 1e9;
  for (const solvermethod solverid : {sorsolver, gmressolver, cgsolver}) {
    use(solverid);
    solve(chain, {1, 2, 3});
    EXPECT_EQ(status(), maximumiterations) << solverid;
    EXPECT_EQ(conv.numiterinner, 1) << solverid;
  }
}

// An absent grain class has neither load nor guess.
TEST_F(SlsIterative, SolvesTheSmallestSystems)
{
  const dmatrix one = sparse::fromfull({{4}});
  for (const auto& [solverid, preconditionerid] :
       std::vector<std::pair<solvermethod, int>>{{sorsolver, nopreconditioner},
                                                 {ssorsolver, nopreconditioner},
                                                 {gmressolver, nopreconditioner},
                                                 {gmressolver, bysor},
                                                 {gmressolver, byilut},
                                                 {cgsolver, nopreconditioner},
                                                 {cgsolver, bycholesky}}) {
    use(solverid, preconditionerid);
    expectnear(solve(one, {8}), {2}, 1e-15, solverid);
    // The guess 0 already solves a system without load, so no iteration may be counted and the
    // zeros are compared exactly.
    EXPECT_EQ(solve(chain, {0, 0, 0}), (std::vector<double>{0, 0, 0}));
    EXPECT_EQ(status(), converged);
    EXPECT_EQ(getslsconviterationinnercount(conv), 0);
    // Reordering has to cope with zero rows as well. The flag is cleared again because the next
    // solver in the list shares control.
    control.reordermatrix = true;
    EXPECT_TRUE(solve(sparse::fromfull({}), {}).empty());
    control.reordermatrix = false;
  }
}

// The measures, worked out by hand, are root mean squares of the corrections.
TEST_F(SlsIterative, RelaxationRepeatsWithoutAReset)
{
  // The first sweep gives 3 / 4 = 0.75 and (3 + 0.75) / 4 = 0.9375, with root mean square
  // 0.848942. The next corrections are 0.234375 and 0.05859375, hence 0.170829; after that each
  // sweep divides them by 16. Entry 0 is the load over the diagonal, 0.75.
  const dmatrix mat = sparse::fromfull({{4, -1}, {-1, 4}});
  use(sorsolver);
  // Solver, settings and record are those of the pass before, so a count or a measure carried over
  // would upset the expected numbers.
  for (int i = 1; i <= 25; ++i) {
    expectnear(solve(mat, {3, 3}), {1, 1}, 1e-11);
    expectnear(measures(), {0.75, 0.848942, 0.170829, 0.0106768}, 1e-6);
    EXPECT_EQ(status(), converged);
    EXPECT_EQ(getslsconviterationinnercount(conv), 10);
  }
}

TEST_F(SlsIterative, RelaxationMeasuresAtItsInterval)
{
  use(ssorsolver);
  control.intcheckconv = 3;
  control.maxiterinner = 7;
  // No tolerance to meet, no divergence and a stall count above the limit: all seven sweeps are
  // made. With an interval of 3 the measures fall on the guess, the first sweep, 3, 6 and the
  // last.
  control.resrmstol = 0;
  control.resrmsdiv = 1e9;
  control.minstallediterinner = 9;
  initslsconv(conv, control, 1, "system");
  solve(chain, {1, 2, 3});
  std::vector<int> measured;
  for (int k = 0; k <= 7; ++k)
    if (measures()[k] != 0) measured.push_back(k);
  EXPECT_EQ(measured, (std::vector<int>{0, 1, 3, 6, 7}));
  EXPECT_EQ(getslsconviterationinnercount(conv), 7);
  EXPECT_EQ(status(), maximumiterations);
}

TEST_F(SlsIterative, ConjugateGradients)
{
  // The solution is (1/11, 7/11), since 4/11 + 7/11 = 1 and 1/11 + 21/11 = 2. Two unknowns take at
  // most two steps, with any of the preconditioners.
  const dmatrix mat = sparse::fromfull({{4, 1}, {1, 3}});
  for (const int preconditionerid : {nopreconditioner, byssor, byjacobi, bycholesky}) {
    use(cgsolver, preconditionerid);
    expectnear(solve(mat, {1, 2}, {2, 1}), {1.0 / 11, 7.0 / 11}, 1e-14, preconditionerid);
    EXPECT_EQ(status(), converged);
  }
  use(cgsolver);
  control.resrmstol = 0;
  expectnear(solve(sparse::fromfull({{4}}), {8}), {2}, 0);
  EXPECT_EQ(status(), smallnorm);
  // From (2, 1) the residual is (-8, -3), which is also the first direction. The step is 73 / 331
  // = 0.2205438, so the first unknown becomes 2 - 8 * 0.2205438 = 0.2356495.
  control.maxiterinner = 1;
  initslsconv(conv, control, 1, "system");
  expectnear(solve(mat, {1, 2}, {2, 1}), {0.2356495, 0.3383686}, 1e-7); // by hand
}

// The results are worked out by hand.
TEST_F(SlsIterative, Preconditions)
{
  // Eliminating the first unknown of star would put -1 at (2, 3). The incomplete factorisations
  // drop it and have the pivots 4, 4, 4, so (8, 7, 7) gives 3 / 4 = 0.75 twice and then (8 - 1.5 -
  // 1.5) / 4 = 1.25. The exact solution would be (1, 1, 1).
  const dmatrix star = sparse::fromfull({{4, 2, 2}, {2, 5, 0}, {2, 0, 5}}), empty = sparse::fromfull({});
  const struct {
    int id;
    int sweeps;
    double omega;
    // A reference, so star and empty must be declared before the table and outlive it.
    const dmatrix& mat;
    Array1<double> v;
    std::vector<double> z;
  } cases[] = {
      {nopreconditioner, 1, 1, chain, {1, 2, 3}, {7, 7, 7}},
      {bysor, 0, 1, chain, {4, 8, 16}, {0, 0, 0}},
      {bysor, 1, 1, empty, {}, {}},
      {bysor, 1, 1, chain, {4, 8, 16}, {1, 2.25, 4.5625}},
      {bysor, 2, 1, chain, {4, 8, 16}, {1.5625, 3.53125, 4.8828125}},
      {bysor, 1, 1.3, chain, {1, 2, 3}, {0.325, 0.755625, 1.220578125}},
      {byssor, 1, 1, chain, {4, 8, 16}, {1.84765625, 3.390625, 4.5625}},
      {byilu0, 0, 0, chain, {3, 2, 3}, {1, 1, 1}},
      {byjacobi, 0, 0, chain, {4, -8, 2}, {1, -2, 0.5}},
      {byilu0, 0, 0, star, {8, 7, 7}, {1.25, 0.75, 0.75}},
      {bycholesky, 0, 0, star, {8, 7, 7}, {1.25, 0.75, 0.75}},
  };
  // One sweep for (4, 8, 16) gives 4 / 4 = 1, (8 + 1) / 4 = 2.25 and (16 + 2.25) / 4 = 4.5625. The
  // symmetric kind then goes back: (8 + 1 + 4.5625) / 4 = 3.390625 and (4 + 3.390625) / 4 =
  // 1.84765625. With omega 1.3 and load 1 the first entry is 1.3 / 4 = 0.325.
  for (const auto& [id, sweeps, omega, mat, v, z] : cases) {
    control.maxitersor = sweeps;
    control.omegasor = omega;
    expectnear(precondition(id, mat, v), z, 1e-14, id);
  }
}

// Without losses a factorisation solves the system.
TEST_F(SlsIterative, IlutKeepsWhatItMay)
{
  const dmatrix mat = transport(6);
  const Array1<double> rhs(mat.n, 1);
  const auto residual = [&](double tolerance, int fill) {
    control.tolilut = tolerance;
    control.maxfillilut = fill;
    return largestresidual(mat, precondition(byilut, mat, rhs), rhs);
  };
  // A fill of 100 exceeds the 36 columns, so there the tolerance alone decides what is lost. The
  // lower bound of 1e-8 proves that 1e-3 does drop entries.
  EXPECT_LT(residual(0, 100), 1e-13);
  EXPECT_LT(residual(1e-3, 100), 0.03);
  EXPECT_GT(residual(1e-3, 100), 1e-8);
  EXPECT_LT(residual(0, 3), residual(0, 1));
}

TEST_F(SlsIterative, CholeskyAgreesWithFullMatrix)
{
  const dmatrix mat =
      sparse::fromfull({{5, 1, 0, 2, 1}, {1, 6, 2, 0, 0}, {0, 2, 7, 1, 0}, {2, 0, 1, 8, 3}, {1, 0, 0, 3, 9}});
  Array2<double> a(5, 5), l(5, 5);
  for (int i = 1; i <= 5; ++i)
    for (int j = 1; j <= 5; ++j) a(i, j) = matrices::getentry(mat, i, j);
  icmodule::computeic_dense(5, a, l);
  ictype ic;
  icmodule::computeic(ic, mat);
  // sl is laid out like the entries of mat, so k addresses both. Gaps in the pattern are not
  // compared.
  for (int i = 1; i <= 5; ++i)
    for (int k = mat.ia(i); k < mat.ia(i + 1); ++k) EXPECT_DOUBLE_EQ(ic.sl(k), l(i, mat.ja(k)));
}

// Large enough for several threads, and numbered as badly as can be.
TEST_F(SlsIterative, ThreadsDoNotMatter)
{
  const dmatrix mat = transport(73, 2000);
  Array1<double> rhs(mat.n);
  for (int i = 1; i <= mat.n; ++i) rhs(i) = std::sin(i);
  for (const auto& [solverid, preconditionerid] : std::vector<std::pair<solvermethod, int>>{
           {gmressolver, byilu0}, {gmressolver, bysor}, {ssorsolver, nopreconditioner}}) {
    SCOPED_TRACE(testing::Message() << solverid << ' ' << preconditionerid);
    use(solverid, preconditionerid);
    control.resrmsdiv = 1e9;
    control.maxiterinner = 150;
    initslsconv(conv, control, 1, "system");
    // One thread gives the reference. Two may come to a slightly different answer and take up to
    // half as many iterations again, but four must reproduce the answer of two exactly.
    const threadcount team(1);
    const std::vector<double> alone = solve(mat, rhs);
    const int iterations = conv.numiterinner;
    omp_set_num_threads(2);
    const std::vector<double> shared = solve(mat, rhs);
    EXPECT_EQ(status(), converged);
    EXPECT_LE(getslsconviterationinnercount(conv), 1.5 * iterations);
    expectnear(shared, alone, 1e-8);
    omp_set_num_threads(4);
    EXPECT_EQ(solve(mat, rhs), shared);
  }
}

using SlsIterativeDeathTest = SlsIterative;

// A suite name ending in DeathTest makes GoogleTest run it ahead of the others. Each EXPECT_EXIT
// runs its solve in a child process, which ends there, while the log file gathers the messages of
// all five in order.
TEST_F(SlsIterativeDeathTest, RefusesUnsuitablePreconditioners)
{
  const std::string file = logs::fresh("sls-iterative.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  use(gmressolver, byssor);
  EXPECT_EXIT(solve(chain, {1, 2, 3}), testing::ExitedWithCode(1), "");
  use(cgsolver, bysor);
  EXPECT_EXIT(solve(chain, {1, 2, 3}), testing::ExitedWithCode(1), "");
  use(cgsolver, 7);
  EXPECT_EXIT(solve(chain, {1, 2, 3}), testing::ExitedWithCode(1), "");
  // The 0 at (2, 2) is not stored, so the second row has no diagonal entry to divide by.
  const dmatrix gap = sparse::fromfull({{1, 1}, {1, 0}});
  EXPECT_EXIT(precondition(byilu0, gap, {1, 1}), testing::ExitedWithCode(1), "");
  EXPECT_EXIT(precondition(byilut, gap, {1, 1}), testing::ExitedWithCode(1), "");
  EXPECT_EQ(logs::contents(file),
            "ERROR: PFGMRES: Invalid Preconditioner ID\n"
            "ERROR: PCG: Invalid Preconditioner:  SOR\n"
            "ERROR: COMPUTESLSControlPreconditionerName: Inalid preconditioner ID:            7\n"
            "ERROR: ILU0: Missing Diagonal Element\n"
            "ERROR: ILUT: Missing Diagonal Element\n");
}

TEST_F(SlsIterativeDeathTest, TellsWhatCodesMean)
{
  using slsmessengermodule::slsmsg;
  slsmessengermodule::initslsmsg(true, 0);
  const dmatrix unsorted = sparse::fromrows<double>({{{2, 1}, {1, 4}}, {{1, 1}, {2, 4}}});
  stops::expectstop([&] { precondition(byilu0, unsorted, {1, 1}); }, "^ERROR: ILU0: Non-ascending order\n");
  stops::expectstop([&] { precondition(byilu0, sparse::fromfull({}), {}); }, "^ERROR: ILU0: Zero Size\n");
  stops::expectstop([] { ilutmodule::messageilut(-102); }, "^ERROR: ILUT: Invalid Error ID\n");
  stops::expectstop([] { pcgmodule::messagepcg(-2); }, "^ERROR: CG: Divide by Zero\n");

  testing::internal::CaptureStdout();
  fgmresmodule::messagefgmres(4);
  fgmresmodule::messagefgmres(-1010);
  EXPECT_EQ(slsmsg.ierr, -1010);
  // messagecg() takes no code but reads the shared one, which is therefore planted by hand.
  slsmsg.ierr = -11;
  cgmodule::messagecg();
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "WARNING: FGMRES: Check Changed Setup Parameters\nWARNING: CG: Infinite Cycle\n");
  for (const int factors : {byilu0, byilut}) {
    // A stale code must not survive a successful factorisation, so each starts with one left over.
    slsmsg.ierr = -11;
    precondition(factors, chain, {1, 2, 3});
    EXPECT_EQ(slsmsg.ierr, 0);
  }
}

TEST_F(SlsIterativeDeathTest, SwitchesThePreconditionerUntilTheNextPreparation)
{
  using namespace pfgmresmodule;
  const std::string file = logs::fresh("sls-switch.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  use(gmressolver, byilu0);
  pfgmrestype record;
  initpfgmres(record, control, "system", 1);
  preparepfgmres(record, control, chain);
  setpfgmrespreconditionerid(record, 0);
  testing::internal::CaptureStdout();
  printpfgmres(record);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            " User-defined stopping test: On\n Preconditioner: Off\n");
  EXPECT_EQ(logs::contents(file).find("Preconditioner:"), std::string::npos);

  setpfgmrespreconditionerid(record, 2);
  EXPECT_TRUE(std::holds_alternative<iluttype>(record.slsprecon.method));
  Array1<double> sol(3);
  // The solve prepares again from control, which still names ILU0, so the ILUT set by hand lasts
  // no longer than this call and the answer equals that of an ordinary solve.
  solvepfgmres(record, conv, control, Array1<double>{1, 2, 3}, sol);
  EXPECT_TRUE(std::holds_alternative<ilu0type>(record.slsprecon.method));
  expectnear(sparse::list(sol.view()), solve(chain, {1, 2, 3}), 1e-12);
  slsmessengermodule::initslsmsg(true, 0);
  stops::expectstop([&] { setpfgmrespreconditionerid(record, 3); }, "Invalid Preconditioner ID: +3\n");
}
