/*
 * Runs the direct solver through its life cycle: init, then prepare with a matrix and solve with a
 * load, repeated on the same solver object, and finally release. Reusing the object shows whether
 * a new matrix replaces what was kept from the one before.
 */
#include "LinearAlgebra/src/Solvers/MklPardiso.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "tests/support/Logs.h"
#include "tests/support/Matrices.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::mklpardisomodule;

namespace {

struct MklPardiso : testing::Test {
  slscontroltype control;
  slsconvtype conv;
  mklpardisotype solver;

  void init(bool issymposdef)
  {
    control.issymposdef = issymposdef;
    slsconvergencemodule::initslsconv(conv, control, 1, "Creek");
    initmklpardiso(solver, control, "Creek", 1);
  }
  void expectsolution(const dmatrix& mat, const Array1<double>& rhs, const std::vector<double>& expected)
  {
    Array1<double> sol(rhs.size());
    // Preparing has to come first, since solvemklpardiso is not given the matrix.
    preparemklpardiso(solver, control, mat);
    solvemklpardiso(solver, conv, control, rhs, sol);
    for (int i = 1; i <= sol.size(); ++i) EXPECT_NEAR(sol(i), expected[i - 1], 1e-15);
  }
};

using MklPardisoDeathTest = MklPardiso;

} // namespace

TEST_F(MklPardiso, FollowsCoefficientsPatternAndSize)
{
  for (const bool issymposdef : {true, false}) {
    init(issymposdef);
    expectsolution(sparse::fromfull({{4, 1}, {1, 3}}), {1, 2}, {1.0 / 11, 7.0 / 11});
    // Same pattern with doubled coefficients, so the solution halves. Next the zeros drop out of
    // the pattern, and then the size grows to 3.
    expectsolution(sparse::fromfull({{8, 2}, {2, 6}}), {1, 2}, {0.5 / 11, 3.5 / 11});
    expectsolution(sparse::fromfull({{4, 0}, {0, 2}}), {1, 2}, {0.25, 1});
    expectsolution(sparse::fromfull({{2, 0, 1}, {0, 4, 0}, {1, 0, 2}}), {3, 4, 3}, {1, 1, 1});
    // One outer iteration is counted for each of the four solves; init starts the record anew for
    // the second pass.
    EXPECT_EQ(conv.iterouter, 4);
    deallocatemklpardiso(solver);
  }
}

TEST_F(MklPardisoDeathTest, StopsWhereThereIsNoSolution)
{
  const std::string file = logs::fresh("mklpardiso.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  init(true);
  // Eliminating the first row leaves 1 - 1 * 1 = 0 as the second pivot. The process ends before
  // the empty list of expected values would be read.
  EXPECT_EXIT(expectsolution(sparse::fromfull({{1, 1}, {1, 1}}), {1, 1}, {}), testing::ExitedWithCode(1), "");
  EXPECT_EQ(logs::contents(file), "ERROR: MKL PARDISO Solver: Creek: Zero Pivot\n");
}
