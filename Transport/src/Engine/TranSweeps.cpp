/*
 * Puts the rows of the matrices in an order in which each follows those it reads, and solves by
 * sweeping through them. orderrows finds one order from the couplings of all states together and
 * notes whether a cycle stands in its way. solvebysweeps then handles one state at a time and just
 * reads that order, so several states can be solved at once. New coefficients need a new order
 * first.
 */
#include "Transport/src/Engine/TranSweeps.h"

#include "Common/src/Loops.h"

#include <cmath>

namespace surface::transportsweeps {

namespace {

// A row is onpath from its entry until all that it reads is placed; meeting it again in between
// closes a cycle.
enum visitstate : std::uint8_t { unseen, onpath, placed };

void findcouplings(transweeptype& sweeps, View1<const dmatrix> coeff)
{
  const View1<const int> ia = coeff(1).ia, idiag = coeff(1).idiag;
  foreachitem(coeff(1).n, [&](int row) {
    sweeps.visit(row) = unseen;
    for (int p = ia(row); p < ia(row + 1); ++p)
      sweeps.iscoupled(p) = p != idiag(row) && std::any_of(coeff.begin(), coeff.end(),
                                                           [&](const dmatrix& mat) { return mat.a(p) != 0; });
  });
}

// Answers whether no value has changed by more than rounding would, measured on the largest.
bool sweep(View1<const int> order, const dmatrix& coeff, View1<const double> rhs, View1<double> sol)
{
  constexpr double tolerance = 1e-12;
  const View1<const int> ia = coeff.ia, ja = coeff.ja, idiag = coeff.idiag;
  const View1<const double> a = coeff.a;
  double change = 0, largest = 0;
  for (const int row : order) {
    double rest = rhs(row);
    // A coefficient of 0 reads nothing: the value behind it may be stale, or no number.
    for (int p = ia(row); p < ia(row + 1); ++p)
      if (p != idiag(row) && a(p) != 0) rest -= a(p) * sol(ja(p));
    const double value = rest / a(idiag(row));
    change = std::max(change, std::abs(value - sol(row)));
    largest = std::max(largest, std::abs(value));
    sol(row) = value;
  }
  // With a largest value of 500, a change of up to 5e-10 passes as rounding.
  return change <= tolerance * largest;
}

} // namespace

// Depth first, with a path of its own: it may be as long as the mesh has cells.
void orderrows(transweeptype& sweeps, View1<const dmatrix> coeff)
{
  const int rows = coeff(1).n;
  const View1<const int> ia = coeff(1).ia, ja = coeff(1).ja;
  for (Array1<int>* list : {&sweeps.order, &sweeps.pathrows, &sweeps.pathpositions}) list->resize(rows);
  sweeps.visit.resize(rows);
  sweeps.iscoupled.resize(ja.size());
  findcouplings(sweeps, coeff);

  sweeps.hascycle = false;
  const View1<std::uint8_t> visit = sweeps.visit, iscoupled = sweeps.iscoupled;
  const View1<int> order = sweeps.order, pathrows = sweeps.pathrows, pathpositions = sweeps.pathpositions;
  int count = 0, depth = 0;
  const auto enter = [&](int row) {
    visit(row) = onpath;
    pathrows(++depth) = row;
    pathpositions(depth) = ia(row);
  };
  // If row 1 reads row 2, and row 2 reads row 3, the path grows to 1, 2, 3 and the order becomes
  // 3, 2, 1.
  for (int root = 1; root <= rows; ++root) {
    if (visit(root) == unseen) enter(root);
    while (depth > 0) {
      // The position moves on before a row is entered, so that the search later resumes behind it.
      const int row = pathrows(depth), p = pathpositions(depth)++;
      if (p == ia(row + 1)) {
        visit(row) = placed;
        order(++count) = row;
        --depth;
      } else if (iscoupled(p)) {
        if (visit(ja(p)) == onpath) sweeps.hascycle = true;
        if (visit(ja(p)) == unseen) enter(ja(p));
      }
    }
  }
}

bool solvebysweeps(const transweeptype& sweeps, const dmatrix& coeff, View1<const double> rhs,
                   View1<double> sol)
{
  constexpr int mostsweeps = 20;
  // Without a cycle the first sweep is exact. With one, up to 20 may follow each other, and a
  // failure leaves the last values in sol.
  for (int count = 1; count <= mostsweeps; ++count)
    if (sweep(sweeps.order, coeff, rhs, sol) || !sweeps.hascycle) return true;
  return false;
}

} // namespace surface::transportsweeps
