/*
 * Fits the direct solver into the driver's sequence of init, prepare, solve and deallocate.
 * Preparing only records the matrix. The solve then checks whether its pattern is still the one
 * analysed, runs the solver, reports its error code and fills in the convergence record.
 */
#include "LinearAlgebra/src/Solvers/MklPardiso.h"

#include "Common/src/Copies.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include <algorithm>
#include <string>

namespace surface::mklpardisomodule {
namespace {

constexpr codetable::row faults[] = {{-2, "Not enough memory"}, {-3, "Reordering problem"},
                                     {-4, "Zero Pivot"},        {-5, "Internal Error"},
                                     {-6, "Reordering Failed"}, {-7, "Singular Diagonal Matrix"}};

// Filters leave another pattern in each matrix.
void noticepattern(mklpardisotype& mklpardiso)
{
  const dmatrix& mat = *mklpardiso.mat;
  const View1<const int> columns = mat.ja.view().part(1, matrices::numnz(mat));
  Lists<int>& known = mklpardiso.pattern;
  // Only the pattern counts: new coefficients in the same places don't ask for a new analysis.
  // Before the first solve the known lists are empty, so the pattern is taken as new.
  if (std::ranges::equal(mat.ia.view(), known.start) && std::ranges::equal(columns, known.items)) return;
  // Keeps the contents rather than a pointer, since the caller may change the matrix in place.
  known.start = copyof(mat.ia.view());
  known.items = copyof(columns);
  resetmklpardiso(mklpardiso);
}

} // namespace

void initmklpardiso(mklpardisotype& mklpardiso, const slscontroltype& slscontrol, std::string_view name,
                    int idx)
{
  matrixsolver::initmatrixsolver(mklpardiso.solver, slscontrol.numthreads, slscontrol.parallelreordering,
                                 slscontrol.issymposdef);
  mklpardiso.idx = idx;
  mklpardiso.name = name;
}

void preparemklpardiso(mklpardisotype& mklpardiso, const slscontroltype&, const dmatrix& mat)
{
  // Must come before the first solve, which reads the matrix through this pointer; the matrix has
  // to live until the last one.
  mklpardiso.mat = &mat;
}

// PARDISO's phase 13 runs from the analysis through the factorisation to the solution.
void resetmklpardiso(mklpardisotype& mklpardiso) { mklpardiso.solver.phase = 13; }

void solvemklpardiso(mklpardisotype& mklpardiso, slsconvtype& slsconv, const slscontroltype&,
                     View1<const double> rhs, View1<double> sol)
{
  // Goes before solvematrix, as it may set the phase for that call.
  noticepattern(mklpardiso);
  slsconvergencemodule::updateslsconv(slsconv);
  matrixsolver::solvematrix(mklpardiso.solver, *mklpardiso.mat, rhs, sol);
  // Any code but 0 ends the process here, so the zeros below are recorded for successful solves
  // alone.
  messagemklpardiso(mklpardiso);
  slsconv.iterinner.fill(0); // steps of refinement, which this solver does without
  slsconv.ierr.fill(0);
  slsconvergencemodule::computeslsconviterations(slsconv);
}

void deallocatemklpardiso(mklpardisotype& mklpardiso)
{
  matrixsolver::deallocatematrixsolver(mklpardiso.solver);
  messagemklpardiso(mklpardiso);
}

void messagemklpardiso(const mklpardisotype& mklpardiso)
{
  // Codes without a row, such as -1 or a positive one, get the general text.
  slsmessengermodule::reportcode("MKL PARDISO Solver: " + std::string(mklpardiso.name.trim()),
                                 {faults, "Problem computing PARDISO solver"}, mklpardiso.solver.error);
}

} // namespace surface::mklpardisomodule
