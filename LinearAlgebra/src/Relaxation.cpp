/*
 * Improves a solution by sweeps that read one array and write another, the two changing roles
 * after each sweep. prepare has to run first: it stores the matrix's address and the factors that
 * the sweeps multiply by, and sizes the second array. precondition makes a fixed number of
 * iterations from zero, while solve goes on until the convergence record or the iteration limit
 * stops it. Both go through relax, which shares the rows among threads and tells its caller, by
 * swapping views, which array holds the newest values.
 */
#include "LinearAlgebra/src/Relaxation.h"

#include "LinearAlgebra/src/MatricesProducts.h"
#include "LinearAlgebra/src/SlsControl.h"
#include "LinearAlgebra/src/SlsConvergence.h"

#include <cstdint>
#include <omp.h>

namespace surface::relaxation {

namespace {

// Relaxes the rows from first to last, or back when step is -1. Entries of rows that are still to come go
// first into a row's sum, so that little of it has to wait for the row just done.
template <int step>
void sweep(const relaxationtype& relaxation, View1<const double> rhs, int first, int last,
           View1<const double> before, View1<double> after)
{
  // The diagonal needs no case of its own. With a factor of omega / a(i,i), subtracting its term
  // turns before(i) into (1 - omega) * before(i). For a diagonal of 4, omega 1, rhs 8, an old
  // value of 1 and no other entries: 1 + 0.25 * 8 - 0.25 * 4 * 1 = 2.
  const matrices::rowsof<double> rows(*relaxation.mat);
  const View1<const double> factors = relaxation.apinvrelax;
  const View1<const double> values[] = {before, after};
  const int start = step > 0 ? first : last;
  // An empty block has last = first - 1, so count starts at -1 and nothing is done.
  for (int count = last - first, i = start; count >= 0; --count, i += step) {
    const double factor = factors(i);
    double value = before(i) + factor * rhs(i);
    const int begin = rows.ia(i), end = rows.ia(i + 1);
    for (int left = end - begin, k = step > 0 ? end - 1 : begin; left > 0; --left, k -= step) {
      const int j = rows.ja(k);
      // New values are taken only from rows of this block that this sweep has passed; the row
      // itself and other blocks give old ones. No thread thus reads what another is writing. The
      // bool serves as index: 0 is before, 1 is after.
      const bool isdone = step > 0 ? j >= first && j < i : j > i && j <= last;
      value -= factor * rows.a(k) * values[isdone](j);
    }
    after(i) = value;
  }
}

// Afterwards `before` and `after` are the arrays with the values before and after the last sweep.
void relax(const relaxationtype& relaxation, Sweeps sweeps, int iterations, View1<const double> rhs,
           View1<double>& before, View1<double>& after)
{
  const int n = after.size();
  const int count = sweeps == Sweeps::forward ? iterations : 2 * iterations;
#pragma omp parallel if (n > serialitems)
  {
    const std::int64_t thread = omp_get_thread_num(), threads = omp_get_num_threads();
    // Blocks are contiguous and cover 1 to n: 10 rows on 3 threads give 1-3, 4-6 and 7-10. The
    // 64-bit operands keep n * thread from overflowing.
    const int first = int(n * thread / threads) + 1, last = int(n * (thread + 1) / threads);
    // Each thread swaps its own copies of the views, so the shared ones stay untouched until the
    // parallel region ends.
    View1<double> from = before, to = after;
    for (int k = 0; k < count; ++k) {
      // All blocks of the last sweep must be finished before any thread reads them as old values,
      // hence the barrier ahead of the swap.
      if (k > 0) {
#pragma omp barrier
        std::swap(from, to);
      }
      if (sweeps == Sweeps::symmetric && k % 2 == 1)
        sweep<-1>(relaxation, rhs, first, last, from, to);
      else
        sweep<1>(relaxation, rhs, first, last, from, to);
    }
  }
  // An even count wrote last into `before`. With a count of 0 the swap makes `after` the starting
  // values.
  if (count % 2 == 0) std::swap(before, after);
}

} // namespace

// Must be repeated when the coefficients, the size or omega change, since the factors are not
// updated elsewhere. The matrix has to outlive its use here.
void prepare(relaxationtype& relaxation, const dmatrix& mat, double omega)
{
  const int n = mat.ia.size() - 1;
  relaxation.mat = &mat;
  relaxation.apinvrelax.resize(n);
  relaxation.other.resize(n);
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int i = 1; i <= n; ++i) relaxation.apinvrelax(i) = omega / matrices::getdiagentry(mat, i);
}

void precondition(relaxationtype& relaxation, Sweeps sweeps, int iterations, View1<const double> v,
                  View1<double> z)
{
  iterations = std::max(iterations, 0);
  // The last sweep has to end in z.
  View1<double> before = z, after = relaxation.other;
  // Three forward sweeps write after, before, after, so z must start as `after`; an even number
  // ends in `before`. Symmetric iterations make an even number of sweeps and need no swap.
  if (sweeps == Sweeps::forward && iterations % 2 == 1) std::swap(before, after);
#pragma omp parallel for schedule(static) if (z.size() > serialitems)
  // Only the array read first needs zeros. With no iterations they are the answer.
  for (int i = 1; i <= z.size(); ++i) before(i) = 0;
  relax(relaxation, sweeps, iterations, v, before, after);
}

void solve(relaxationtype& relaxation, Sweeps sweeps, slsconvtype& slsconv, const slscontroltype& slscontrol,
           View1<const double> rhs, View1<double> sol)
{
  using namespace slsconvergencemodule;
  const int n = sol.size();
  const dmatrix& mat = *relaxation.mat;
  const auto judge = [&](View1<const double> corrections, View1<const double> x) {
    const double measure = computeslsconvresrmsiterfromcor(n, 1 / slscontrol.relaxexp, slscontrol.alphaconv,
                                                           slscontrol.betaconv, corrections, x);
    computeslsconv(slsconv, slscontrol, measure, mat, rhs, x);
  };

  updateslsconv(slsconv);
  // A reference into the record, so counting here also updates the record.
  int& count = getslsconviterationinnercount(slsconv);
  View1<double> before = relaxation.other, after = sol;
  // The starting values are judged too, so a good first guess costs no sweep. `before` is free to
  // hold the residuals until then.
  computeslsconvnormalizedresiduals(before, relaxation.apinvrelax, mat, rhs, sol);
  judge(before, after);
  while (isslsconviterating(slsconv) && count < slsconv.maxiterinner) {
    ++count;
    std::swap(before, after);
    relax(relaxation, sweeps, 1, rhs, before, after);
    // Tests the first iteration, the one numbered maxiterinner and multiples of the interval: 1,
    // 5, 10 and 12 for an interval of 5 and a limit of 12.
    if (count != 1 && count != slscontrol.maxiterinner && count % slscontrol.intcheckconv != 0) continue;
#pragma omp parallel for schedule(static) if (n > serialitems)
    // For symmetric iterations this is the change made by the sweep back alone, as `before` then
    // holds the values after the sweep there.
    for (int i = 1; i <= n; ++i) before(i) = after(i) - before(i); // the next sweep has no use for it
    judge(before, after);
  }
  // Forward iterations end in the other array when their number is odd; symmetric ones end in sol.
  if (after.data() != sol.data()) std::copy(after.begin(), after.end(), sol.begin());
}

} // namespace surface::relaxation
