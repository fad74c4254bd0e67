// The method of Gilbert and Peierls (SIAM J. Sci. Stat. Comput. 9, 1988), by rows.
#include "LinearAlgebra/src/Direct/DirectGeneral.h"

#include "LinearAlgebra/src/Direct/DirectOrdering.h"

#include <algorithm>
#include <cmath>

namespace surface::direct {
namespace {

// The diagonal entry is the pivot, which keeps the factors small, unless another in its row is so many times
// as large.
constexpr double pivottolerance = 10;

// One row of A while its earlier rows are subtracted.
struct workrow {
  Array1<double> values;    // by column
  Array1<int> step;         // whose pivot each column holds; 0: none yet
  Array1<int> lastmet;      // row that met each column last
  std::vector<int> met;     // columns of this row
  std::vector<int> earlier; // steps to subtract
};

void clear(growingrows& rows)
{
  rows.start = {0};
  rows.items.clear();
  rows.values.clear();
}

void append(growingrows& rows, int item, double value)
{
  rows.items.push_back(item);
  rows.values.push_back(value);
}

// Calls use(item, value) for the entries of a step.
template <class Use>
void foreachentry(const growingrows& rows, int step, Use&& use)
{
  for (int k = rows.start[step - 1]; k < rows.start[step]; ++k) use(rows.items[k], rows.values[k]);
}

// Finds all columns that the row will fill, and the steps to subtract from it.
void scatter(const generalfactors& factors, View1<const double> a, int row, workrow& work)
{
  work.met.clear();
  work.earlier.clear();
  const auto meet = [&](int column) {
    if (std::exchange(work.lastmet(column), row) == row) return;
    work.met.push_back(column);
    work.values(column) = 0;
  };
  for (int k = factors.columns.start(row); k < factors.columns.start(row + 1); ++k) {
    meet(factors.columns.items(k));
    work.values(factors.columns.items(k)) += a(k);
  }
  for (std::size_t next = 0; next < work.met.size(); ++next) {
    const int step = work.step(work.met[next]);
    if (step == 0) continue;
    work.earlier.push_back(step);
    foreachentry(factors.upper, step, [&](int column, double) { meet(column); });
  }
  std::sort(work.earlier.begin(), work.earlier.end());
}

// The column of the row's pivot, or 0 when there is none to use.
int findpivot(const workrow& work, int row)
{
  int best = 0;
  double largest = 0;
  for (const int column : work.met) {
    if (work.step(column) != 0) continue;
    const double size = std::abs(work.values(column));
    if (!(size < 1e300)) return 0;
    if (size > largest) {
      largest = size;
      best = column;
    }
  }
  const bool hasdiagonal = work.lastmet(row) == row && work.step(row) == 0;
  return hasdiagonal && best != 0 && std::abs(work.values(row)) * pivottolerance >= largest ? row : best;
}

} // namespace

void analysegeneral(generalfactors& factors, int n, View1<const int> ia, View1<const int> ja)
{
  factors.columns.start.allocate(n + 1);
  std::copy(ia.begin(), ia.begin() + n + 1, factors.columns.start.begin());
  factors.columns.items.allocate(ia(n + 1) - 1);
  std::copy(ja.begin(), ja.begin() + ia(n + 1) - 1, factors.columns.items.begin());
  factors.rows = eliminationorder(patterngraph(n, ia, ja, false));
  factors.pivotcolumns.allocate(n);
  factors.pivots.allocate(n);
}

int factorisegeneral(generalfactors& factors, View1<const double> a)
{
  const int n = factors.rows.size();
  clear(factors.lower);
  clear(factors.upper);
  workrow work{Array1<double>(n), Array1<int>(n), Array1<int>(n), {}, {}};
  for (int step = 1; step <= n; ++step) {
    const int row = factors.rows(step);
    scatter(factors, a, row, work);
    for (const int earlier : work.earlier) {
      const double factor = work.values(factors.pivotcolumns(earlier));
      append(factors.lower, earlier, factor);
      foreachentry(factors.upper, earlier,
                   [&](int column, double value) { work.values(column) -= factor * value; });
    }
    const int pivotcolumn = findpivot(work, row);
    if (pivotcolumn == 0) return row;
    const double pivot = work.values(pivotcolumn);
    for (const int column : work.met)
      if (work.step(column) == 0 && column != pivotcolumn)
        append(factors.upper, column, work.values(column) / pivot);
    work.step(pivotcolumn) = step;
    factors.pivotcolumns(step) = pivotcolumn;
    factors.pivots(step) = pivot;
    factors.lower.start.push_back(int(factors.lower.items.size()));
    factors.upper.start.push_back(int(factors.upper.items.size()));
  }
  return 0;
}

void solvegeneral(const generalfactors& factors, View1<const double> b, View1<double> x)
{
  const int n = factors.rows.size();
  Array1<double> y(n);
  for (int step = 1; step <= n; ++step) {
    double rest = b(factors.rows(step));
    foreachentry(factors.lower, step, [&](int earlier, double value) { rest -= value * y(earlier); });
    y(step) = rest / factors.pivots(step);
  }
  for (int step = n; step >= 1; --step) {
    double rest = y(step);
    foreachentry(factors.upper, step, [&](int column, double value) { rest -= value * x(column); });
    x(factors.pivotcolumns(step)) = rest;
  }
}

} // namespace surface::direct
