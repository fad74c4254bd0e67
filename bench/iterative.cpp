// The parts of flexible GMRES with SOR on the matrices of sediment transport: the time of each part, and the
// speed of the memory behind it.
#include "LinearAlgebra/src/Solvers/Fgmres.h"
#include "LinearAlgebra/src/Solvers/Relaxation.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <chrono>
#include <cstdio>

using namespace surface;

namespace {

// Flow to the right and a little spreading, on a square of cells.
dmatrix transport(int side)
{
  const int n = side * side;
  dmatrix a;
  matrices::hardallocatematrix(a, n, 5 * n);
  for (int i = 1, k = 1; i <= n; ++i) {
    for (const int j : {i - side, i - 1, i, i + 1, i + side}) {
      if (j < 1 || j > n) continue;
      a.ja(k) = j;
      a.a(k++) = j == i ? 6.5 : j == i - 1 ? -3 : -1;
    }
    a.ia(i + 1) = k;
  }
  matrices::computediag(a);
  return a;
}

// The best of several runs, given the bytes that one run must move.
template <class Run>
void report(const char* name, int n, double bytes, Run run)
{
  double best = 1e9;
  for (int i = 0; i < 30; ++i) {
    const auto start = std::chrono::steady_clock::now();
    run();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  std::printf("%8d rows  %-24s %9.3f ms %7.1f GB/s\n", n, name, 1e3 * best, 1e-9 * bytes / best);
}

} // namespace

int main()
{
  constexpr int sweeps = 10, steps = 8;
  for (const int side : {100, 300, 1000}) {
    const dmatrix a = transport(side);
    const int n = a.n;
    const double vector = 8.0 * n, matrix = 12.0 * a.m + 4.0 * n;
    Array1<double> x(n, 1), y(n, 1);
    report("copy", n, 2 * vector, [&] {
#pragma omp parallel for schedule(static)
      for (int i = 1; i <= n; ++i) y(i) = x(i);
    });
    report("A x", n, matrix + 2 * vector, [&] { sparsekernels::multiply(a, x, y); });

    relaxationtype sor;
    relaxation::prepare(sor, a, 1.3);
    report("10 sweeps of SOR", n, sweeps * (matrix + 4 * vector),
           [&] { relaxation::precondition(sor, relaxation::Sweeps::forward, sweeps, x, y); });

    fgmrestype fgmres;
    fgmresmodule::allocatefgmres(fgmres, n, steps);
    for (int j = 1; j <= steps + 1; ++j)
      for (int i = 1; i <= n; ++i) fgmres.directions(i, j) = (i + j) % 7;
    report("8 directions taken out", n, 3 * (steps + 2) * vector,
           [&] { fgmresmodule::addstep(fgmres, steps); });
  }
}
