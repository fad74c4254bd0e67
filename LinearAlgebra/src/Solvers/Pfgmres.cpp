/*
 * Solves a linear system by restarted flexible GMRES. Each cycle builds directions and their
 * preconditioned steps, estimates the residual as it goes, and corrects the solution only at its
 * end. Then the true residual is computed from the matrix; it starts the next cycle and can
 * overrule a success that the estimate claimed. The matrix belongs to the caller and must outlive
 * the solves, and a flag tells whether the preconditioner still has to be computed from it.
 */
#include "LinearAlgebra/src/Solvers/Pfgmres.h"

#include "Common/src/Log.h"
#include "Common/src/Sums.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::pfgmresmodule {

using namespace fgmresmodule;
using namespace slscontrolmodule;
using namespace slsconvergencemodule;
using namespace sparsekernels;

namespace {

// Bounds both the iterations of a solve and the length of a cycle.
constexpr int mostiterations = 150;
constexpr double leastnorm = 1e-20; // of a new direction
constexpr double rounding = 1e-10;  // share of the right-hand side that even a sound solve may leave

void checkpreconditioner(const slscontroltype& slscontrol)
{
  if (slscontrol.preconditionerid < nopreconditioner || slscontrol.preconditionerid > bysor)
    slsmessengermodule::errorslsmsggen("PFGMRES: Invalid Preconditioner ID");
}

// The solve in hand, as the convergence record sees it.
struct progress {
  slsconvtype& slsconv;
  const slscontroltype& slscontrol;
  View1<const double> rhs;
  // Both references are bound when the object is made, so it has to be made after updateslsconv,
  // and status stays with the outer iteration of that moment.
  int& count = getslsconviterationinnercount(slsconv);
  int& status = slsconv.ierr(slsconv.iterouter);

  // Root mean square from a norm: a norm of 6 over 9 rows gives 2. An empty system divides by 1.
  double measure(double norm) const { return norm / std::sqrt(std::max(rhs.size(), 1)); }
  bool goeson() const { return mayiterate(slsconv) && count < mostiterations; }
  void judge(double norm)
  {
    judgeslsconv(slsconv, slscontrol, measure(norm));
    setslsconvresidualerroriteration(slsconv, measure(norm));
  }
  // A cycle only estimates its residual. Where the preconditioner makes huge steps, their rounding errors may
  // leave a far greater one, of this norm.
  bool ismisled(double norm) const
  {
    // Only a claimed success can be misled; other states stand as they are.
    if (status != converged && status != smallnorm) return false;
    // The claim counts as no better than the tolerance. With a tolerance of 1e-6 and an estimate
    // of 1e-8, a true value up to 1e-5 is still accepted.
    const double claimed = std::max(slscontrol.resrmstol, copyslsconvresidualrmsiteration(slsconv));
    if (measure(norm) <= 10 * claimed) return false;
    // Written as a negation so that a norm that is NaN counts as misled; a plain greater-than
    // would let it pass.
    return !(norm <= rounding * std::sqrt(orderedsum(rhs.size(), [&](int i) { return square(rhs(i)); })));
  }
};

void precondition(pfgmrestype& pfgmres, const slscontroltype& slscontrol, View1<const double> v,
                  View1<double> z)
{
  if (pfgmres.slsprecon.preconditionerid)
    slspreconditionermodule::solveslsprecon(pfgmres.slsprecon, slscontrol, v, z);
  else
    std::copy(v.begin(), v.end(), z.begin());
}

// Leaves the residual in the first direction, and answers its norm.
double findresidual(pfgmrestype& pfgmres, View1<const double> rhs, View1<const double> sol)
{
  // The product takes the place of the first direction, where begincycle then turns it into the
  // residual with the help of rhs.
  multiply(*pfgmres.mat, sol, pfgmres.fgmres.directions.column(1));
  return begincycle(pfgmres.fgmres, rhs);
}

// Some iterations from the present solution and its residual's norm. They improve the solution in the end.
void runcycle(pfgmrestype& pfgmres, progress& solve, double norm, View1<double> sol)
{
  fgmrestype& fgmres = pfgmres.fgmres;
  if (norm < leastnorm) solve.status = smallnorm;
  // Counts the finished steps of this cycle, which endcycle needs to know; it may stay 0.
  int j = 0;
  while (solve.goeson() && j < fgmres.steps.columns()) {
    normalise(fgmres, ++j, norm);
    // The preconditioned steps are stored beside the directions, as flexible GMRES combines the
    // solution from them. That allows a preconditioner that differs from step to step.
    const View1<double> step = fgmres.steps.column(j);
    precondition(pfgmres, solve.slscontrol, fgmres.directions.column(j), step);
    // Step j writes direction j + 1, so there must be one direction more than steps.
    multiply(*pfgmres.mat, step, fgmres.directions.column(j + 1));
    // From here norm is the length of the new direction, not of the residual, whose estimate comes
    // from residualnorm. The next pass divides by it, so the tests below look at it after judge
    // has had its say.
    norm = addstep(fgmres, j);
    ++solve.count;
    solve.judge(residualnorm(fgmres, j));
    if (norm < leastnorm) solve.status = smallnorm;
    if (std::isinf(norm)) solve.status = divergent; // the next direction would be 0, as if all were solved
  }
  endcycle(fgmres, j, sol);
}

} // namespace

void initpfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, std::string_view name, int idx)
{
  checkpreconditioner(slscontrol);
  pfgmres.idx = idx;
  pfgmres.name = name;
  slspreconditionermodule::initslsprecon(pfgmres.slsprecon, slscontrol, name, idx);
}

void preparepfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, const dmatrix& mat)
{
  checkpreconditioner(slscontrol);
  pfgmres.mat = &mat;
  slspreconditionermodule::computeslsprecon(pfgmres.slsprecon, slscontrol, mat);
  pfgmres.uptodateprecon = true;
}

void solvepfgmres(pfgmrestype& pfgmres, slsconvtype& slsconv, const slscontroltype& slscontrol,
                  View1<const double> rhs, View1<double> sol)
{
  // True after setpfgmrespreconditionerid has changed the kind. The matrix is the one of the last
  // preparation, so there must have been one.
  if (!pfgmres.uptodateprecon) preparepfgmres(pfgmres, slscontrol, *pfgmres.mat);
  // A restart length of 0 becomes 1, and one of 200 becomes 150.
  allocatefgmres(pfgmres.fgmres, sol.size(), std::clamp(slscontrol.iterrestart, 1, mostiterations));
  updateslsconv(slsconv);
  progress solve{slsconv, slscontrol, rhs};
  double norm = findresidual(pfgmres, rhs, sol);
  solve.judge(norm);
  while (solve.goeson()) {
    runcycle(pfgmres, solve, norm, sol);
    norm = findresidual(pfgmres, rhs, sol);
    // Judging again with the true norm replaces the false success, so that another cycle can start
    // from the solution reached so far.
    if (solve.ismisled(norm)) solve.judge(norm);
  }
  finishslsconv(slsconv, slscontrol, *pfgmres.mat, rhs, sol);
}

void setpfgmrespreconditionerid(pfgmrestype& pfgmres, int preconditionerid)
{
  if (preconditionerid < nopreconditioner || preconditionerid > byilut)
    slsmessengermodule::errorslsmsgint4("PFGMRES: SETPFGMRESPreconditionerID: Invalid Preconditioner ID: ",
                                        preconditionerid);
  slsprecontype& slsprecon = pfgmres.slsprecon;
  // Relaxation has no factors.
  if (preconditionerid == nopreconditioner && slsprecon.preconditionerid == bysor) return;
  // The old factors go first, then the empty new ones come with their number; clearing the flag
  // makes the next solve compute them.
  slspreconditionermodule::deallocateslsprecon(slsprecon);
  if (preconditionerid == byilu0) slsprecon.method.emplace<ilu0type>();
  if (preconditionerid == byilut) slsprecon.method.emplace<iluttype>();
  slsprecon.preconditionerid = preconditionerid;
  pfgmres.uptodateprecon = false;
}

void printpfgmres(const pfgmrestype& pfgmres)
{
  using namespace slsmessengermodule;
  messageslsmsggen("");
  messageslsmsggen("Preconditioned FGMRES method:");
  messageslsmsggen("Automatic test for the maximal number of iterations: On");
  messageslsmsggen("Automatic residual test: Off");
  printline("User-defined stopping test: On");
  // Only this line depends on the solver; the others are fixed text.
  printline("Preconditioner: ", pfgmres.slsprecon.preconditionerid ? "On" : "Off");
  messageslsmsggen("Automatic test for near-zero norm of the next generated vector: Off");
  messageslsmsggen("");
}

} // namespace surface::pfgmresmodule
