/*
 * Solves a linear system by preconditioned conjugate gradients. preparepcg must run before
 * solvepcg: it keeps a pointer to the caller's matrix, which has to outlive the solves, and
 * computes the diagonal and the preconditioner from it. Each iteration preconditions the residual,
 * mixes it with the last direction, multiplies that by the matrix and moves solution and residual
 * along it. The convergence record decides when to stop, and the work vectors are columns of tmp.
 */
#include "LinearAlgebra/src/Solvers/Pcg.h"

#include "Common/src/Sums.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::cgmodule {

constexpr int dividebyzero = -2;

void messagecg(int ierr)
{
  static constexpr codetable::row faults[] = {{-11, "Infinite Cycle", true},
                                              {-10, "Residual Norm Invalid", true},
                                              {dividebyzero, "Divide by Zero"},
                                              {-1, "Maximum number of iterations reached", true}};
  slsmessengermodule::reportcode("CG", {.rows = faults, .lastsilent = 3}, ierr);
}

} // namespace surface::cgmodule

namespace surface::pcgmodule {

using namespace slscontrolmodule;
using namespace slsconvergencemodule;
using namespace slsmessengermodule;

void initpcg(pcgtype& pcg, const slscontroltype& slscontrol, std::string_view name, int idx)
{
  pcg.idx = idx;
  pcg.name = name;
  slspreconditionermodule::initslsprecon(pcg.slsprecon, slscontrol, name, idx);
}

void preparepcg(pcgtype& pcg, const slscontroltype& slscontrol, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  pcg.mat = &mat;
  // The work columns are kept while the number of rows stays, so repeated preparations for one
  // size allocate nothing. ia has one entry more than there are rows.
  if (!pcg.tmp.allocated() || pcg.tmp.rows() != n) pcg.tmp.allocate(n, 4);
  jacobimodule::computejacobi(pcg.diagonal, mat);
  slspreconditionermodule::computeslsprecon(pcg.slsprecon, slscontrol, mat);
}

void solvepcg(pcgtype& pcg, slsconvtype& slsconv, const slscontroltype& slscontrol, View1<const double> rhs,
              View1<double> sol)
{
  const int n = sol.size(), preconditionerid = pcg.slsprecon.preconditionerid;
  if (preconditionerid != nopreconditioner && (preconditionerid < byssor || preconditionerid > bycholesky))
    errorslsmsgstr("PCG: Invalid Preconditioner:  ", computeslscontrolpreconditionername(preconditionerid));
  // With preconditioner 0 the name scaled is the residual itself, so that gain becomes the plain
  // sum of its squares.
  const View1<double> direction = pcg.tmp.column(1), product = pcg.tmp.column(2),
                      residual = pcg.tmp.column(3), scaled = preconditionerid ? pcg.tmp.column(4) : residual;
  updateslsconv(slsconv);
  int& count = getslsconviterationinnercount(slsconv);
  // Takes the sum of the squared residuals, not its root. A sum of 16 over 4 rows is recorded as
  // 2; max keeps an empty system from dividing by 0.
  const auto judge = [&](double square) {
    const double measure = computeslsconvresrmsiterfromres(residual, pcg.diagonal.apinv, sol,
                                                           slscontrol.alphaconv, slscontrol.betaconv);
    judgeslsconv(slsconv, slscontrol, measure);
    setslsconvresidualerroriteration(slsconv, std::sqrt(square / std::max(n, 1)));
  };

  sparsekernels::multiply(*pcg.mat, sol, product);
  judge(orderedsum(n, [&](int i) {
    residual(i) = rhs(i) - product(i);
    return residual(i) * residual(i);
  }));
  // The column still holds the direction of an earlier solve. Cleared, it makes the first
  // direction the preconditioned residual alone, whatever share is.
  direction.fill(0);
  for (double before = 1; mayiterate(slsconv);) {
    slspreconditionermodule::solveslsprecon(pcg.slsprecon, slscontrol, residual, scaled);
    const double gain = orderedsum(n, [&](int i) { return residual(i) * scaled(i); });
    if (gain == 0) { // nothing is left, though the tolerance asks for less
      slsconv.ierr(currentouter(slsconv)) = smallnorm;
      break;
    }
    // A gain of 2 after one of 8 keeps a quarter of the old direction.
    const double share = gain / before;
    before = gain;
    foreachitem(n, [&](int i) { direction(i) = scaled(i) + share * direction(i); });
    sparsekernels::multiply(*pcg.mat, direction, product);
    const double curvature = orderedsum(n, [&](int i) { return direction(i) * product(i); });
    if (curvature == 0) messagepcg(cgmodule::dividebyzero);
    const double length = gain / curvature;
    ++count;
    // The residual follows by recurrence from the product at hand, which saves a second
    // multiplication per iteration.
    judge(orderedsum(n, [&](int i) {
      sol(i) += length * direction(i);
      residual(i) -= length * product(i);
      return residual(i) * residual(i);
    }));
  }
  finishslsconv(slsconv, slscontrol, *pcg.mat, rhs, sol);
}

} // namespace surface::pcgmodule
