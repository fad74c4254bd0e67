#include "LinearAlgebra/src/Solvers/Fgmres.h"

#include "Common/src/Sums.h"

#include <algorithm>
#include <cmath>

namespace surface::fgmresmodule {

namespace {

constexpr int mostblocks = 64;
constexpr int blockrows = 128; // at least
constexpr int tilerows = 512;  // of which all directions fit into the nearest cache

int numblocks(int n) { return std::clamp(n / blockrows, 1, mostblocks); }

// Calls use(block, first, last) for tiles that cover the rows; those of one block follow each other. The
// blocks depend on the rows alone, so that sums do too.
template <class Use>
void fortiles(int n, const Use& use)
{
  const std::int64_t blocks = numblocks(n);
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int block = 1; block <= blocks; ++block) {
    const int end = int(n * block / blocks);
    for (int first = int(n * (block - 1) / blocks) + 1; first <= end; first += tilerows)
      use(block, first, std::min(first + tilerows - 1, end));
  }
}

// In several running sums, since each addition would have to wait for the one before.
double product(View1<const double> a, View1<const double> b)
{
  constexpr int lanes = 8;
  double sums[lanes] = {};
  int i = 1;
  for (; i + lanes - 1 <= a.size(); i += lanes)
    for (int lane = 0; lane < lanes; ++lane) sums[lane] += a(i + lane) * b(i + lane);
  for (; i <= a.size(); ++i) sums[0] += a(i) * b(i);
  return ((sums[0] + sums[1]) + (sums[2] + sums[3])) + ((sums[4] + sums[5]) + (sums[6] + sums[7]));
}

void add(double factor, View1<const double> a, View1<double> b)
{
  for (int i = 1; i <= a.size(); ++i) b(i) += factor * a(i);
}

// Takes the given shares of the directions before it out of direction j + 1, and then finds its products with
// them and with itself.
void project(fgmrestype& fgmres, int j, View1<const double> taken, View1<double> found)
{
  const View2<double> directions = fgmres.directions, sums = fgmres.sums;
  const int n = directions.rows();
  sums.fill(0);
  fortiles(n, [&](int block, int first, int last) {
    const auto tile = [&](int k) { return directions.column(k).part(first, last); };
    for (int k = 1; k <= taken.size(); ++k) add(-taken(k), tile(k), tile(j + 1));
    for (int k = 1; k <= j + 1; ++k) sums(k, block) += product(tile(k), tile(j + 1));
  });
  for (int k = 1; k <= j + 1; ++k) {
    found(k) = 0;
    for (int block = 1; block <= numblocks(n); ++block) found(k) += sums(k, block);
  }
}

struct lengths {
  double before;
  double after;
};

// Classical Gram-Schmidt, since the modified form needs many more sums one after the other. It goes on until
// the newest direction stands upright on the others. Their shares in it become column j of the triangle.
lengths orthogonalise(fgmrestype& fgmres, int j)
{
  const View1<double> shares = fgmres.shares.column(1), rest = fgmres.shares.column(2),
                      column = fgmres.triangle.column(j);
  project(fgmres, j, {}, shares);
  const double before = std::sqrt(shares(j + 1));
  for (int k = 1; k <= j; ++k) column(k) = 0;
  for (int pass = 1; pass <= 2; ++pass) {
    for (int k = 1; k <= j; ++k) column(k) += shares(k);
    project(fgmres, j, shares.part(1, j), rest);
    std::copy(rest.begin(), rest.end(), shares.begin());
    const double largest = 1e-10 * std::sqrt(rest(j + 1));
    if (std::all_of(rest.begin(), rest.begin() + j, [&](double share) { return std::abs(share) <= largest; }))
      break;
  }
  return {before, std::sqrt(shares(j + 1))};
}

} // namespace

void allocatefgmres(fgmrestype& fgmres, int n, int iterrestart)
{
  if (fgmres.steps.rows() == n && fgmres.steps.columns() == iterrestart) return;
  fgmres.directions.allocate(n, iterrestart + 1);
  fgmres.steps.allocate(n, iterrestart);
  fgmres.triangle.allocate(iterrestart, iterrestart);
  fgmres.load.allocate(iterrestart + 1);
  fgmres.rotations.allocate(2, iterrestart);
  fgmres.shares.allocate(iterrestart + 1, 2);
  fgmres.sums.allocate(iterrestart + 1, mostblocks);
}

double begincycle(fgmrestype& fgmres, View1<const double> rhs)
{
  const View1<double> residual = fgmres.directions.column(1);
  fgmres.load(1) = std::sqrt(orderedsum(residual.size(), [&](int i) {
    residual(i) = rhs(i) - residual(i);
    return residual(i) * residual(i);
  }));
  return fgmres.load(1);
}

double addstep(fgmrestype& fgmres, int j)
{
  const auto [length, norm] = orthogonalise(fgmres, j);
  const View1<double> column = fgmres.triangle.column(j), load = fgmres.load;
  for (int k = 1; k < j; ++k) {
    const double cosine = fgmres.rotations(1, k), sine = fgmres.rotations(2, k), upper = column(k);
    column(k) = cosine * upper + sine * column(k + 1);
    column(k + 1) = cosine * column(k + 1) - sine * upper;
  }
  const double pivot = std::hypot(column(j), norm);
  // A step whose product is a mere combination of the others' can't reduce the residual.
  const bool isuseful = !(pivot <= 1e-15 * length);
  const double cosine = isuseful ? column(j) / pivot : 0, sine = isuseful ? norm / pivot : 1;
  column(j) = isuseful ? pivot : 0;
  fgmres.rotations(1, j) = cosine;
  fgmres.rotations(2, j) = sine;
  load(j + 1) = -sine * load(j);
  load(j) *= cosine;
  return norm;
}

void normalise(fgmrestype& fgmres, int j, double norm)
{
  const View1<double> direction = fgmres.directions.column(j);
  foreachitem(direction.size(), [&](int i) { direction(i) /= norm; });
}

double residualnorm(const fgmrestype& fgmres, int j) { return std::abs(fgmres.load(j + 1)); }

void endcycle(fgmrestype& fgmres, int j, View1<double> x)
{
  const View1<double> multiples = fgmres.load;
  for (int k = j; k >= 1; --k) {
    const double pivot = fgmres.triangle(k, k);
    for (int l = k + 1; l <= j; ++l) multiples(k) -= fgmres.triangle(k, l) * multiples(l);
    multiples(k) = pivot == 0 ? 0 : multiples(k) / pivot;
  }
  fortiles(x.size(), [&](int, int first, int last) {
    for (int k = 1; k <= j; ++k)
      add(multiples(k), fgmres.steps.column(k).part(first, last), x.part(first, last));
  });
}

void messagefgmres(int ierr)
{
  static constexpr codetable::row faults[] = {
      {-1000, "Missing Diagonal Element"},
      {-1100, "Check Failed"},
      {-1001, "Check Produced Warnings", true},
      {-1010, "Check Changed Setup Parameters", true},
      {-1011, "Warnings Produced and Setup Parameters Changed", true}};
  slsmessengermodule::reportcode("FGMRES", {.rows = faults, .lastsilent = 4}, ierr);
}

} // namespace surface::fgmresmodule
