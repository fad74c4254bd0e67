/*
 * Checks the driver around the solvers: reordering, filtering, scaling and relaxing a system,
 * checking a matrix, and writing, reading and plotting it. The fixture holds an unsymmetric system
 * of four unknowns with a known solution, and its solve() prepares the matrix and solves from a
 * guess of 0 with whatever control says at that moment. Tests change control or mat first and then
 * call solve(). Those on faults let a child process exit and compare the log file that it leaves
 * behind.
 */
#include "LinearAlgebra/src/Solvers/SlsSolver.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/Reorder.h"
#include "LinearAlgebra/src/Solvers/SlsInputOutput.h"
#include "tests/support/Logs.h"
#include "tests/support/Matrices.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <vector>

using namespace surface;
using namespace surface::slssolvermodule;

namespace {

struct SlsSolver : testing::Test {
  dmatrix mat = sparse::fromfull({{10, 0, -2, 0}, {0, 8, 0, -1}, {-3, 0, 9, -2}, {0, -2, -1, 7}});
  // The first row gives 10 * 1 - 2 * 3 = 4, the last -2 * 2 - 1 * 3 + 7 * 4 = 21.
  const Array1<double> load{4, 12, 16, 21}; // of the solution 1, 2, 3, 4
  slscontroltype control;
  slsconvtype conv;
  slssolvertype solver;

  SlsSolver()
  {
    slscontrolmodule::setslscontrolmatrixsolverid(control, 4);
    control.resrmsdiv = 1e9;
    slsconvergencemodule::initslsconv(conv, control, 1, "system");
  }
  std::vector<double> solve()
  {
    Array1<double> sol(4);
    prepareslssolver(solver, control, mat);
    solveslssolver(solver, conv, control, load, sol);
    return sparse::list(sol.view());
  }
};

// perm(k) is the row that comes k-th, and perminv leads back from a row to its place. Both
// orderings share one signature, so either can be passed in.
std::vector<int> ordered(decltype(reordermodule::computereordercm) order, const dmatrix& mat)
{
  Array1<int> perm(mat.n), perminv(mat.n);
  order(mat.ia, mat.ja, perm, perminv);
  for (int k = 1; k <= perm.size(); ++k) EXPECT_EQ(perminv(perm(k)), k);
  return sparse::list(perm.view());
}

} // namespace

// One driver meets them all, so that nothing of a former preparation may stay behind.
TEST_F(SlsSolver, PreparationsDoNotChangeTheAnswer)
{
  // 4 solvers, 3 orderings, 9 scalings and 2 filters make 216 preparations of the same solver
  // object. Whatever was permuted or scaled has to be undone in the answer.
  for (const int id : {1, 2, 3, 4})
    for (int reordering = 0; reordering <= 2; ++reordering)
      for (int scaling = 0; scaling <= 8; ++scaling)
        for (const int filter : {0, 3}) {
          slscontrolmodule::setslscontrolmatrixsolverid(control, id);
          slscontrolmodule::setslscontrolmatrixreorderingmethodid(control, reordering);
          slscontrolmodule::setslscontrolmatrixfiltermethodid(control, filter);
          slscontrolmodule::setslscontrolmatrixscalingmethodid(control, scaling);
          const std::vector<double> sol = solve();
          for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(sol[i], i + 1, 1e-8) << id << ' ' << reordering << ' ' << filter << ' ' << scaling;
        }
  // After its storage is released the solver must be able to start afresh, here with the last
  // settings of the loops.
  deallocateslssolver(solver);
  EXPECT_NEAR(solve()[3], 4, 1e-8);
}

// As a dump delivers it. The first diagonal entry is below what the filter passes.
TEST_F(SlsSolver, FiltersAMatrixWhoseDiagonalWasNeverLocated)
{
  // Built from rows without computediag, so the filter cannot rely on a known place of the
  // diagonal. Were 0.25 dropped, the first row would give x2 = 3 and the second x1 = 3, instead of
  // 2 and 4.
  mat = sparse::fromrows<double>({{{1, 0.25}, {2, 1}}, {{1, 1}, {2, 1}}});
  slscontrolmodule::setslscontrolmatrixreorderingmethodid(control, 0);
  slscontrolmodule::setslscontrolmatrixfiltermethodid(control, 3);
  control.tolfilt = 0.5;
  Array1<double> sol(2);
  prepareslssolver(solver, control, mat);
  solveslssolver(solver, conv, control, Array1<double>{3, 6}, sol);
  EXPECT_NEAR(sol(1), 4, 1e-12);
  EXPECT_NEAR(sol(2), 2, 1e-12);
}

TEST_F(SlsSolver, ScalingSuitsASymmetricMatrix)
{
  // load no longer belongs to the solution 1, 2, 3, 4 with this matrix, so the unscaled answer
  // serves as the reference for the other scalings.
  mat = sparse::fromfull({{10, 0, -3, 0}, {0, 8, 0, -1}, {-3, 0, 9, -2}, {0, -1, -2, 7}});
  control.issymposdef = true;
  std::vector<double> expected;
  for (int scaling = 0; scaling <= 8; ++scaling) {
    slscontrolmodule::setslscontrolmatrixscalingmethodid(control, scaling);
    const std::vector<double> sol = solve();
    if (scaling == 0) expected = sol;
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(sol[i], expected[i], 1e-12) << scaling;
  }
}

TEST_F(SlsSolver, FilterKeepsTheDiagonal)
{
  slscontrolmodule::setslscontrolmatrixfiltermethodid(control, 1);
  // 7.5 exceeds the entries off the diagonal and also the last diagonal entry, 7. That one has to
  // stay all the same, so each unknown is its load over its diagonal, the last 21 / 7 = 3.
  slscontrolmodule::setslscontrolmatrixfiltertolerance(control, 7.5);
  EXPECT_EQ(solve(), (std::vector<double>{4.0 / 10, 12.0 / 8, 16.0 / 9, 21.0 / 7}));
}

TEST_F(SlsSolver, OrderingIsRenewedOnRequest)
{
  slscontrolmodule::setslscontrolmatrixreorderingmethodid(control, 1);
  solve();
  // The rows are linked as 1 - 3 - 4 - 2, so row 3 comes second. In the other matrix row 1 is
  // followed by its neighbours 2 and 4, and then by 3, the neighbour of 2.
  EXPECT_EQ(solver.perm(2), 3);
  const dmatrix other = sparse::fromfull({{1, 1, 0, 1}, {1, 1, 1, 0}, {0, 1, 1, 0}, {1, 0, 0, 1}});
  computeslssolvermatrixordering(solver, control, other);
  EXPECT_EQ(sparse::list(solver.perm.view()), (std::vector<int>{1, 2, 4, 3}));
}

using SlsSolverDeathTest = SlsSolver;

TEST_F(SlsSolverDeathTest, SaysWhichSystemHasNoSolver)
{
  const std::string file = logs::fresh("sls-solver.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  control.matrixsolverid = 7;
  initslssolver(solver, control, "FlowFullGrid", 1);
  EXPECT_EXIT(solve(), testing::ExitedWithCode(1), "");
  EXPECT_EQ(logs::contents(file), "ERROR: SOLVESLSSolver: No matrix solver for system: FlowFullGrid\n");
}

TEST_F(SlsSolverDeathTest, ReportsTheFirstFaultOfAMatrix)
{
  // The check writes SLS.txt and Matrix.ps into the working directory, so that is moved to a
  // temporary one.
  std::filesystem::current_path(testing::TempDir());
  const std::string file = logs::fresh("sls-checks.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  checkslssolvermatrix("Creek", mat, true, false);
  // Entry (1, 3) is -2 but (3, 1) is -3, which matters just when symmetry is asked for. The blanks
  // after the name must not reach the message.
  EXPECT_EXIT(checkslssolvermatrix("Creek  ", mat, true, true), testing::ExitedWithCode(1), "");
  // Row 3 now has 3 + 7 = 10 beside a diagonal of 9. The change is made outside the child process
  // and stays, so the next check finds both this and the broken pointer, and reports the pointer.
  matrices::setentry(mat, 3, 4, -7.0);
  EXPECT_EXIT(checkslssolvermatrix("Creek", mat, true, false), testing::ExitedWithCode(1), "");
  mat.idiag(2) = 0;
  EXPECT_EXIT(checkslssolvermatrix("Creek", mat, true, false), testing::ExitedWithCode(1), "");
  EXPECT_EQ(logs::contents(file),
            "CHECKSLSSolverMatrixROW: Writing Sparse Linear System to SLS.txt and matrix to Matrix.ps\n"
            "ERROR: CHECKSLSSolverMatrixSymmetryROW: Coefficients not symmetry for: Creek, at row: 1\n"
            "ERROR: CHECKSLSSolverMatrixROW: Matrix is not diagonally dominant violation in region: Creek, "
            "at cell: 3\n"
            "ERROR: CHECKSLSSolverMatrixROW: Diagonal pointer incorrect in region: Creek, at cell: 2\n");
  EXPECT_TRUE(std::filesystem::exists("Matrix.ps"));
}

TEST_F(SlsSolver, ImplicitRelaxationMovesTheSolutionPartOfTheWay)
{
  // A step of half the way from 0 in a diagonal system.
  Array1<double> rhs(load), old(4);
  dmatrix diagonal = sparse::fromfull({{2, 0, 0, 0}, {0, 4, 0, 0}, {0, 0, 8, 0}, {0, 0, 0, 1}});
  old(2) = 1;
  // The quotient of load and diagonal is what counts, for both may be changed. In the second row
  // 12 / 4 = 3 is the full solution, and half the way from 1 is 2.
  computeimpunderrelax(0.5, diagonal, rhs, old);
  EXPECT_EQ(rhs(1) / matrices::getdiagentry(diagonal, 1), 1); // 0 on the way to 2
  EXPECT_EQ(rhs(2) / matrices::getdiagentry(diagonal, 2), 2); // 1 on the way to 3
}

TEST(Reorder, NumbersNeighboursTogether)
{
  using namespace reordermodule;
  const dmatrix chain = sparse::fromfull({{1, 0, 1, 0}, {0, 1, 0, 1}, {1, 0, 1, 1}, {0, 1, 1, 1}});
  // From row 1 the links lead to 3, 4 and 2; the reverse ordering reads the same list backwards.
  // In pairs nothing leads on from 3, so the numbering starts again at row 2, the first one left.
  EXPECT_EQ(ordered(computereordercm, chain), (std::vector<int>{1, 3, 4, 2}));
  EXPECT_EQ(ordered(computereorderrcm, chain), (std::vector<int>{2, 4, 3, 1}));
  const dmatrix pairs = sparse::fromfull({{1, 0, 1, 0}, {0, 1, 0, 1}, {1, 0, 1, 0}, {0, 1, 0, 1}});
  EXPECT_EQ(ordered(computereordercm, pairs), (std::vector<int>{1, 3, 2, 4}));
  const dmatrix alone = sparse::fromfull({{1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  EXPECT_EQ(ordered(computereorderrcm, alone), (std::vector<int>{3, 2, 1}));
}

TEST_F(SlsSolver, DumpsAndReadsASystem)
{
  using namespace slsinputoutputmodule;
  const std::string file = testing::TempDir() + "dump.txt";
  const Array1<double> first{1e100, -2.5e-100, 0, 1};
  writesls(file, mat, load, first);
  dmatrix read;
  Array1<double> rhs(4), x0;
  // rhs has its full size already and must be filled where it lies, which the unchanged address
  // proves. x0 has no size yet and gets it from the reader.
  const View1<const double> kept = rhs;
  readsls(file, read, rhs, &x0);
  EXPECT_EQ(rhs.data(), kept.data());
  for (int i = 1; i <= 4; ++i) {
    EXPECT_EQ(rhs(i), load(i));
    EXPECT_EQ(x0(i), first(i));
    for (int j = 1; j <= 4; ++j) EXPECT_EQ(matrices::getentry(read, i, j), matrices::getentry(mat, i, j));
  }
  EXPECT_EQ(logs::contents(file).substr(0, 48), "numRows:\n      4\nNZcapacity:\n     10\niA:\n      1");

  // Titles may differ and words after a number are skipped; a tab, an exponent written with D and
  // an infinity are understood. The temporary stream closes at the end of the statement, so the
  // file is complete before it is read.
  std::ofstream(file) << "rows\n1\ncapacity\n1 entry\niA\n1\n\t2\njA\n1\nA\n1.5D+03\nRHS\n -Infinity\n";
  readsls(file, read, rhs);
  EXPECT_EQ(read.a(1), 1500);
  EXPECT_EQ(rhs(1), -INFINITY);
}

TEST_F(SlsSolverDeathTest, RefusesADamagedDump)
{
  const std::string log = logs::fresh("sls-dump.log"), file = testing::TempDir() + "damaged.txt";
  slsmessengermodule::initslsmsg(false, 17, log);
  const auto refuse = [&](const std::string& text) {
    std::ofstream(file) << text;
    dmatrix read;
    Array1<double> rhs;
    slsinputoutputmodule::readsls(file, read, rhs);
  };
  // Each text breaks off or goes wrong in the block named beside it: a row end of 9 where one
  // entry fits, column 5 of 1, a malformed number, a missing load. 2147483647 rows would need one
  // more row start than an int can count.
  const struct {
    const char *text, *block;
  } cases[] = {{"-3\n", "numRows"},
               {"1\nNZcapacity:\n1\niA:\n1\n9\njA:\n1\n", "iA"},
               {"1\nNZcapacity:\n1\niA:\n1\n-2147483648\njA:\n1\n", "iA"},
               {"2000000000\nNZcapacity:\n1\niA:\n1\n2\njA:\n1\n", "iA"},
               {"2147483647\nNZcapacity:\n1\niA:\n1\n2\njA:\n1\n", "iA"},
               {"1\nNZcapacity:\n2147483647\niA:\n1\n2\njA:\n1\n", "jA"},
               {"1\nNZcapacity:\n1\niA:\n1\n2\njA:\n5\nA:\n1\nRHS:\n1\n", "jA"},
               {"1\nNZcapacity:\n1\niA:\n1\n2\njA:\n1\nA:\n26x0\nRHS:\n1\n", "A"},
               {"1\nNZcapacity:\n1\niA:\n1\n2\njA:\n1\nA:\n1\n", "rhs"}};
  std::string lines;
  for (const auto& damaged : cases) {
    EXPECT_EXIT(refuse(std::string("numRows:\n") + damaged.text), testing::ExitedWithCode(1), "");
    lines += std::string("ERROR: READSLS: Problem reading ") + damaged.block + " in SLS File: " + file + "\n";
  }
  EXPECT_EQ(logs::contents(log), lines);
}

TEST_F(SlsSolver, PlotsThePattern)
{
  const std::string file = testing::TempDir() + "pattern.ps";
  const dmatrix one = sparse::fromfull({{0, 0, 1}, {0, 0, 0}, {0, 0, 0}});
  slsinputoutputmodule::plotmatrix(file, one);
  const std::string text = logs::contents(file);
  // The single entry stands in row 1, column 3 of three. Columns count from 0 and the height runs
  // upwards, so it is drawn at 3 - 1 = 2 across and 3 - 1 = 2 up.
  EXPECT_TRUE(text.starts_with(" %!PS\n  gsave 50 50 translate\n 100.8 100.8 scale\n"));
  EXPECT_TRUE(text.ends_with(" stroke} def\n 2 2 p\n  showpage grestore\n"));
}
