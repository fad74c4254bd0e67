/*
 * Keeps the history of an iterative solve and decides after each inner iteration whether to go on.
 * A solver begins an outer iteration with updateslsconv, raises the inner count, and passes its
 * measure to computeslsconv, which records it, judges it and, at the end, closes the solve. The
 * measures come from residuals or corrections, scaled by the size of the solution and of the
 * system. Histories must be allocated for the limits in the settings before any of this, which
 * initslsconv and checkslsconv see to.
 */
#include "LinearAlgebra/src/Settings/SlsConvergence.h"

#include "Common/src/Sums.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include <cmath>
#include <numeric>

namespace surface::slsconvergencemodule {

namespace {

// Compares for equality, not for enough room, so smaller limits also lead to a new allocation and
// the stored limits always match the settings afterwards.
bool fits(const slsconvtype& slsconv, const slscontroltype& slscontrol)
{
  return slsconv.maxiterinner == slscontrol.maxiterinner && slsconv.maxiterouter == slscontrol.maxiterouter;
}

// Either way the histories end up cleared; memory is only requested again when a limit has
// changed.
void fit(slsconvtype& slsconv, const slscontroltype& slscontrol)
{
  if (fits(slsconv, slscontrol))
    resetslsconv(slsconv);
  else
    allocateslsconv(slsconv, slscontrol.maxiterinner, slscontrol.maxiterouter);
}

// Tells a solve that merely ran out of iterations from one whose measure is at or above the
// divergence limit. A measure that is no number fails the comparison and counts as
// maximumiterations.
int laststatus(const slscontroltype& slscontrol, double measure)
{
  return measure >= slscontrol.resrmsdiv ? divergent : maximumiterations;
}

// Comparisons are written so that a measure that is no number goes on until the last iteration.
int judge(const slsconvtype& slsconv, const slscontroltype& slscontrol, double measure)
{
  const int count = currentinner(slsconv);
  // A measure above resrmshard must sit out the minimum number of iterations even if it meets the
  // tolerance. One at or below it may converge at once by the next test.
  if (measure > slscontrol.resrmshard && count < slscontrol.miniterinner) return iterating;
  if (measure < slscontrol.resrmstol) return converged;
  if (count < slscontrol.miniterinner) return iterating;
  if (count == slscontrol.maxiterinner) return laststatus(slscontrol, measure);
  // Divergence and stalling are judged only after this many iterations, so an early rise of the
  // measure doesn't end the solve.
  if (count <= slscontrol.minstallediterinner) return iterating;
  if (measure >= slscontrol.resrmsdiv) return divergent;

  const View1<const double> measures = getslsconvresidualrmsiterouter(slsconv, currentouter(slsconv));
  // Row k + 1 holds iteration k. With count 20 and an interval of 5 this reads row 16, iteration
  // 15; with count 3 the lower bound gives row 2, iteration 1, so the first guess is never used.
  const double before = measures(std::max(count - slscontrol.intcheckconv, 1) + 1);
  const double first = measures(2);
  // The share of the whole gain since iteration 1 that fell in the last interval. With first 1.0,
  // before 0.11 and measure 0.10 it is 0.01 / 0.9, about 0.011, which is stalled for a limit of
  // 0.05. If all three are equal, 0 / 0 compares false and the solve goes on.
  return (before - measure) / (first - measure) < slscontrol.resrmsrelchg ? stalled : iterating;
}

// Takes anything callable with an index, so scaled residuals can be summed as they are computed,
// without a temporary array.
template <class Value>
double norm(int n, const Value& value)
{
  return std::sqrt(orderedsum(n, [&](int i) { return square(value(i)); }));
}

double measure(double change, int n, double alpha, double beta, View1<const double> sol)
{
  // Must come before the division: with no weight and a zero solution the divisor would be 0 as
  // well, and the result no number.
  if (change == 0) return 0;
  const double weight = beta * std::sqrt(double(n));
  // With change 2, n 4, beta 1 and no alpha this is 2 / 2 = 1, the root mean square. With alpha 1
  // and a solution of norm 3 it is 2 / (3 + 2) = 0.4. The norm of the solution is computed only if
  // alpha counts.
  return change / (alpha > 1e-20 ? alpha * norm(sol.size(), sol) + weight : weight);
}

// Without alpha, beta has no say.
double residualmeasure(double residual, int n, double alpha, double beta, View1<const double> sol)
{
  return measure(residual, n, alpha, alpha > 1e-20 ? beta : 1, sol);
}

} // namespace

std::string_view computeslsconvmsg(int ierr)
{
  switch (ierr) {
  case converged: return "Converged";
  case stalled: return "Stalled";
  case iterating: return "Iterating";
  case smallnorm: return "Small Norm";
  case maximumiterations: return "Maximum Iterations";
  case divergent: return "Divergent";
  default: return "Unspecified Error";
  }
}

// Restarts the counts of the last solve but leaves sumiterinner and sumiterouter alone, so the
// totals carry on over a repeated call.
void initslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, int idx, std::string_view name)
{
  slsconv.idx = idx;
  slsconv.name = name;
  slsconv.numiterinner = 0;
  slsconv.numiterouter = 0;
  fit(slsconv, slscontrol);
}

void allocateslsconv(slsconvtype& slsconv, int maxiterinner, int maxiterouter)
{
  constexpr double longesthistory = 1.0e8; // iterations; the two histories then take 1.6 GB
  // Adding 1.0 makes the product a double, so large limits can't overflow an int. The check stands
  // before any allocation or change of the stored limits.
  if ((std::max(maxiterinner, 0) + 1.0) * std::max(maxiterouter, 1) > longesthistory)
    slsmessengermodule::errorslsmsggen("ALLOCATESLSConv: No room for the history of " +
                                       integer(maxiterinner, 0) + " inner in each of " +
                                       integer(maxiterouter, 0) + " outer iterations");
  slsconv.maxiterinner = maxiterinner;
  slsconv.maxiterouter = maxiterouter;
  slsconv.iterinner.allocate(maxiterouter);
  slsconv.ierr.allocate(maxiterouter);
  slsconv.indexresmaxabs.allocate(maxiterouter);
  slsconv.resmaxabs.allocate(maxiterouter);
  // The extra row holds the measure of the first guess, iteration 0.
  slsconv.resrms.allocate(maxiterinner + 1, maxiterouter);
  slsconv.reserror.allocate(maxiterinner + 1, maxiterouter);
  resetslsconv(slsconv);
}

// The limits go to 0 with the arrays, so a later fit with other limits allocates again. Accessors
// to the current iteration need the arrays and must not be used in between.
void deallocateslsconv(slsconvtype& slsconv)
{
  slsconv.maxiterinner = 0;
  slsconv.maxiterouter = 0;
  slsconv.iterouter = 0;
  slsconv.iterinner.release();
  slsconv.ierr.release();
  slsconv.indexresmaxabs.release();
  slsconv.resmaxabs.release();
  slsconv.resrms.release();
  slsconv.reserror.release();
}

void checkslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol)
{
  if (!slscontrol.isdirectsolver) fit(slsconv, slscontrol);
}

// Clears the histories but keeps their memory, and leaves the totals of finished solves untouched.
void resetslsconv(slsconvtype& slsconv)
{
  slsconv.iterouter = 0;
  slsconv.iterinner.fill(0);
  slsconv.ierr.fill(iterating);
  slsconv.indexresmaxabs.fill(0);
  slsconv.resmaxabs.fill(0);
  slsconv.resrms.fill(0);
  slsconv.reserror.fill(0);
}

void updateslsconv(slsconvtype& slsconv)
{
  // Once the limit is reached the last entry is used again: with maxiterouter 3, four calls give
  // 1, 2, 3, 3.
  slsconv.iterouter = std::min(slsconv.iterouter + 1, slsconv.maxiterouter);
  if (slsconv.iterouter < 1) return;
  // Only the count and status are cleared. In a reused entry older measures stay in their rows
  // until overwritten, so only rows up to the count + 1 belong to this solve.
  slsconv.iterinner(slsconv.iterouter) = 0;
  slsconv.ierr(slsconv.iterouter) = iterating;
}

int computeslsconviterationinnersum(const slsconvtype& slsconv)
{
  return std::accumulate(slsconv.iterinner.begin(), slsconv.iterinner.end(), 0);
}

void computeslsconviterations(slsconvtype& slsconv)
{
  slsconv.numiterinner = computeslsconviterationinnersum(slsconv);
  slsconv.numiterouter = slsconv.iterouter;
  slsconv.sumiterinner += slsconv.numiterinner + 1;
  slsconv.sumiterouter += slsconv.numiterouter;
}

void computeslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, double resrmsiter,
                    const dmatrix& mat, View1<const double> rhs, View1<const double> sol)
{
  // A direct solver leaves before the histories are touched, as checkslsconv doesn't size them for
  // it.
  if (slscontrol.isdirectsolver) return;
  judgeslsconv(slsconv, slscontrol, resrmsiter);
  if (!isslsconviterating(slsconv)) finishslsconv(slsconv, slscontrol, mat, rhs, sol);
}

void judgeslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, double resrmsiter)
{
  // The measure is stored at the current inner count, so the solver must raise the count
  // beforehand. It is stored before judging because judge reads the history, and at count 1 the
  // entry it reads is this one.
  setslsconvresidualrmsiteration(slsconv, resrmsiter);
  slsconv.ierr(currentouter(slsconv)) = judge(slsconv, slscontrol, resrmsiter);
}

void finishslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, const dmatrix& mat,
                   View1<const double> rhs, View1<const double> sol)
{
  // A reference, so the assignment below changes the stored status itself.
  int& status = slsconv.ierr(currentouter(slsconv));
  if (status == iterating) status = laststatus(slscontrol, copyslsconvresidualrmsiteration(slsconv));
  const bool islast = currentinner(slsconv) == slscontrol.maxiterinner;
  if (status == stalled || (status == divergent && !islast)) computeslsconvresmaxabs(slsconv, mat, rhs, sol);
  computeslsconviterations(slsconv);
}

// Among equals the first row wins.
void computeslsconvresmaxabs(slsconvtype& slsconv, const dmatrix& mat, View1<const double> rhs,
                             View1<const double> sol)
{
  double largest = 0;
  int row = 0;
#pragma omp parallel if (sol.size() > serialitems)
  {
    double ownlargest = 0;
    int ownrow = 0;
#pragma omp for schedule(static) nowait
    for (int i = 1; i <= sol.size(); ++i) {
      const double residual = std::abs(computeslsconvresdiagrow(mat, rhs, sol, i));
      // Written as a negation so that a residual that is no number is skipped too. The strict
      // comparison keeps the first of equal rows within a thread.
      if (!(residual > ownlargest)) continue;
      ownlargest = residual;
      ownrow = i;
    }
#pragma omp critical
    // Threads arrive in any order, so ties are settled by row number: 5.0 in row 40 and 5.0 in row
    // 7 give row 7 whichever comes first. If no residual exceeds 0, the row stays 0.
    if (ownlargest > largest || (ownlargest == largest && ownrow < row)) {
      largest = ownlargest;
      row = ownrow;
    }
  }
  getslsconvresidualmaxabsiteration(slsconv) = largest;
  getslsconvindexresidualmaxabsiteration(slsconv) = row;
}

double computeslsconvresdiagrow(const dmatrix& mat, View1<const double> rhs, View1<const double> sol, int i)
{
  return (matrices::prodentry_mv(mat, sol, i) - rhs(i)) / matrices::getdiagentry(mat, i);
}

// The results already carry apinv, which computeslsconvresrmsiterfromres would apply a second
// time; that function takes unscaled residuals.
void computeslsconvnormalizedresiduals(View1<double> res, View1<const double> apinv, const dmatrix& mat,
                                       View1<const double> rhs, View1<const double> sol)
{
  foreachitem(res.size(), [&](int i) { res(i) = apinv(i) * (matrices::prodentry_mv(mat, sol, i) - rhs(i)); });
}

double computeslsconvresrmsiterfromres(View1<const double> res, View1<const double> apinv,
                                       View1<const double> sol, double alpha, double beta)
{
  const auto scaled = [&](int i) { return res(i) * apinv(i); };
  return residualmeasure(norm(res.size(), scaled), res.size(), alpha, beta, sol);
}

// Gives the measure of computeslsconvresrmsiterfromres without a stored residual, at the price of
// one product with the matrix.
double computeslsconvresrmsiterfromsls(View1<const double> apinv, const dmatrix& mat, View1<const double> rhs,
                                       View1<const double> sol, double alpha, double beta)
{
  const auto scaled = [&](int i) { return (matrices::prodentry_mv(mat, sol, i) - rhs(i)) * apinv(i); };
  return residualmeasure(norm(rhs.size(), scaled), rhs.size(), alpha, beta, sol);
}

// Multiplying by relaxexpinv undoes the damping of the corrections: for a relaxation of 0.5 it is
// 2. Unlike the residual measures, beta counts here even without alpha, so the two must not both
// be 0.
double computeslsconvresrmsiterfromcor(int n, double relaxexpinv, double alpha, double beta,
                                       View1<const double> del, View1<const double> sol)
{
  return measure(relaxexpinv * norm(del.size(), del), n, alpha, beta, sol);
}

} // namespace surface::slsconvergencemodule
