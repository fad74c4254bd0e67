#include "LinearAlgebra/src/Direct/MatrixSolver.h"
#include "tests/support/Matrices.h"

#include <gtest/gtest.h>

#include <vector>

using namespace surface;

namespace {

const dmatrix upper = sparse::fromfull({{4, -1, 0}, {0, 4, -1}, {0, 0, 3}});
const dmatrix whole = sparse::fromfull({{4, -1, 0}, {-1, 4, -1}, {0, -1, 3}});

Array1<double> solve(matrixsolvertype& solver, const dmatrix& matrix, const Array1<double>& rhs)
{
  Array1<double> solution(rhs.size());
  matrixsolver::solvematrix(solver, matrix, rhs, solution);
  return solution;
}

void expectnear(const Array1<double>& found, const std::vector<double>& expected)
{
  ASSERT_EQ(found.size(), int(expected.size()));
  for (int i = 1; i <= found.size(); ++i) EXPECT_NEAR(found(i), expected[i - 1], 1e-15);
}

} // namespace

TEST(MatrixSolver, SolvesBothKindsAgainWithNewCoefficients)
{
  for (const bool isupper : {true, false}) {
    matrixsolvertype solver;
    matrixsolver::initmatrixsolver(solver, 4, false, isupper);
    dmatrix matrix;
    matrices::hardcopy(matrix, isupper ? upper : whole);
    expectnear(solve(solver, matrix, {2, 4, 7}), {1, 2, 3});
    for (double& entry : matrix.a) entry *= 2;
    expectnear(solve(solver, matrix, {2, 4, 7}), {0.5, 1, 1.5});
    EXPECT_EQ(solver.error, 0);
    EXPECT_EQ(solver.phase, 23);
  }
}

TEST(MatrixSolver, ReportsASystemWithoutASolutionAndGoesOn)
{
  for (const bool isupper : {true, false}) {
    matrixsolvertype solver;
    matrixsolver::initmatrixsolver(solver, 1, false, isupper);
    dmatrix singular = sparse::fromfull({{1, 1}, {isupper ? 0.0 : 1.0, 1}});
    solve(solver, singular, {1, 1});
    EXPECT_EQ(solver.error, -4);
    singular.a(1) = 2;
    expectnear(solve(solver, singular, {3, 2}), {1, 1});
    EXPECT_EQ(solver.error, 0);
  }
}

TEST(MatrixSolver, AnalysesAnewForAnotherPattern)
{
  matrixsolvertype solver;
  matrixsolver::initmatrixsolver(solver, 1, true, true);
  solve(solver, upper, {2, 4, 7});
  solver.phase = 13;
  expectnear(solve(solver, sparse::fromfull({{2, 0, 1}, {0, 4, 0}, {0, 0, 2}}), {3, 4, 3}), {1, 1, 1});
  expectnear(solve(solver, sparse::fromfull({{4}}), {8}), {2}); // another number of rows shows by itself
}

TEST(MatrixSolver, TakesEmptySystemsAndUnusedHandles)
{
  matrixsolvertype solver;
  solve(solver, sparse::fromfull({}), {});
  EXPECT_EQ(solver.error, 0);
  expectnear(solve(solver, upper, {2, 4, 7}), {1, 2, 3});
  matrixsolver::deallocatematrixsolver(solver);
  matrixsolver::deallocatematrixsolver(solver);
  EXPECT_EQ(solver.phase, -1);
  solve(solver, upper, {2, 4, 7});
  EXPECT_NE(solver.error, 0); // no answer comes from a released handle
}
