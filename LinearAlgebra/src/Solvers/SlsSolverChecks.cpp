// Checks of an assembled system, and its implicit under-relaxation.
#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/SlsInputOutput.h"
#include "LinearAlgebra/src/Solvers/SlsSolver.h"

#include <cmath>

namespace surface::slssolvermodule {

using namespace slsmessengermodule;

namespace {

[[noreturn]] void fail(std::string_view fault, std::string_view name, std::string_view place, int row)
{
  errorslsmsggen(std::string(fault).append(trimmed(name)).append(place) + std::to_string(row));
}

// Has to run before fail, which does not return.
void dump(const dmatrix& mat)
{
  slsinputoutputmodule::writesls("SLS.txt", mat);
  slsinputoutputmodule::plotmatrix("Matrix.ps", mat);
  messageslsmsggen(
      "CHECKSLSSolverMatrixROW: Writing Sparse Linear System to SLS.txt and matrix to Matrix.ps");
}

} // namespace

void computeimpunderrelax(double relaximp, dmatrix& mat, View1<double> rhs, View1<const double> sol)
{
  // Nearly 1 means no relaxation, and the system stays as it is. Smaller factors must be above 0,
  // as the diagonal is divided by them.
  if (relaximp > 0.9999) return;
  foreachitem(sol.size(),
              [&](int j) { computeimpunderrelaxcell(1 - relaximp, 1 / relaximp, mat, rhs, sol, j); });
}

// With a factor of 0.8, a diagonal of 4 and sol = 10, the diagonal becomes 4 * 1.25 = 5 and the
// right-hand side grows by 0.2 * 5 * 10 = 10. Both sides grow by the same amount at x = sol, so a
// converged solution is not shifted. A second call on the same matrix would relax it again.
void computeimpunderrelaxcell(double cmrelaximp, double relaxinvimp, dmatrix& mat, View1<double> rhs,
                              View1<const double> sol, int j)
{
  const double ap = matrices::getdiagentry(mat, j) * relaxinvimp;
  rhs(j) += cmrelaximp * ap * sol(j);
  matrices::setdiagentry(mat, j, ap);
}

void checkslssolvermatrix(std::string_view name, const dmatrix& mat, bool isdiagdominant, bool issymmetric)
{
  // Comes first, because the later checks read these arrays.
  if (!mat.a.allocated() || !mat.ia.allocated() || !mat.ja.allocated())
    errorslsmsggen("SOLVESLSSolver: Sparse matrix not initialized properly");
  if (const int ierr = matrices::checkmatrix(mat))
    errorslsmsgint4("SOLVESLSSolver: Sparse matrix not initialized properly. Error code: ", ierr);
  if (isdiagdominant)
    for (int j = 1; j <= mat.n; ++j) checkslssolvermatrixdiagdominantrow(name, mat, j);
  if (issymmetric)
    for (int j = 1; j <= mat.n; ++j) checkslssolvermatrixsymmetryrow(name, mat, j);
}

void checkslssolvermatrixdiagdominantrow(std::string_view name, const dmatrix& mat, int j)
{
  // The stored position is optional, but if present it must point at column j; 0 means that none
  // was found.
  if (mat.idiag.allocated()) {
    const int k = matrices::getidxdiag(mat, j);
    if (k == 0 || mat.ja(k) != j)
      fail("CHECKSLSSolverMatrixROW: Diagonal pointer incorrect in region: ", name, ", at cell: ", j);
  }
  const double diagonal = matrices::getentry(mat, j, j);
  if (diagonal < 0) {
    dump(mat);
    fail("CHECKSLSSolverMatrixROW: Diagonal coefficient not positive at region: ", name, ", at cell: ", j);
  }
  if (diagonal > 1e25) {
    dump(mat);
    fail("CHECKmatrix: Diagonal coefficient > 1d25: ", name, ", at cell: ", j);
  }
  // The sum includes the diagonal, which is taken off again in the test. A row of 4, -1 and -2
  // sums to 7, and 4 is not below 7 - 4 = 3, so it passes. Equality passes too.
  double magnitudes = 0;
  for (const double entry : matrices::getrowval(mat, j)) magnitudes += std::abs(entry);
  if (diagonal < magnitudes - diagonal)
    fail("CHECKSLSSolverMatrixROW: Matrix is not diagonally dominant violation in region: ", name,
         ", at cell: ", j);
}

void checkslssolvermatrixsymmetryrow(std::string_view name, const dmatrix& mat, int j)
{
  for (int k = mat.ia(j); k < mat.ia(j + 1); ++k) {
    const int i = mat.ja(k);
    // The range is tested first, since a column outside it has no row to search; it counts as
    // having no mirror entry.
    const int mirrored = i >= 1 && i <= mat.n ? matrices::getidxrowcol(mat.ia, mat.ja, i, j) : 0;
    if (!mirrored) {
      dump(mat);
      fail("CHECKSLSSolverMatrixSymmetryROW: Structure not symmetric for: ", name, ", at row: ", j);
    }
    // Every entry needs a mirror, but values are compared only from the entry right of the
    // diagonal, once per pair. The tolerance is absolute, so large coefficients must agree almost
    // to the last digit.
    if (i > j && std::abs(mat.a(k) - mat.a(mirrored)) > 1e-15) {
      dump(mat);
      fail("CHECKSLSSolverMatrixSymmetryROW: Coefficients not symmetry for: ", name, ", at row: ", j);
    }
  }
}

} // namespace surface::slssolvermodule
