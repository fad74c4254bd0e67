// Products on the matrix of a large mesh beside a plain copy: both should run at the speed of the memory.
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace surface;

namespace {

constexpr int side = 1500; // cells in each direction

// The five-point pattern, or its upper triangle.
dmatrix meshmatrix(bool upper)
{
  const int n = side * side;
  dmatrix a;
  matrices::hardallocatematrix(a, n, 5 * n);
  for (int i = 1, k = 1; i <= n; ++i) {
    for (const int j : {i - side, i - 1, i, i + 1, i + side})
      if (j >= (upper ? i : 1) && j <= n) a.ja(k++) = j;
    a.ia(i + 1) = k;
  }
  matrices::packmatrix(a);
  a.a.fill(0.5);
  return a;
}

// The best of several runs, given the bytes that one run must move.
template <class Run>
void report(const char* name, double bytes, Run run)
{
  double best = 1e9;
  for (int i = 0; i < 20; ++i) {
    const auto start = std::chrono::steady_clock::now();
    run();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  std::printf("%-28s %7.2f ms %7.1f GB/s\n", name, 1e3 * best, 1e-9 * bytes / best);
}

double bytesof(const dmatrix& a) { return 12.0 * a.m + 4.0 * a.n; }

} // namespace

int main()
{
  const dmatrix a = meshmatrix(false), upper = meshmatrix(true);
  dmatrix copy;
  matrices::softcopy(copy, a);
  const int n = a.n;
  Array1<double> x(n, 1), y(n), z(n);
  const double vector = 8.0 * n;

  report("copy", 16.0 * a.m, [&] {
    const View1<const double> from = a.a;
    const View1<double> to = copy.a;
#pragma omp parallel for schedule(static)
    for (int k = 1; k <= a.m; ++k) to(k) = from(k);
  });
  report("prod_mv", bytesof(a) + 2 * vector, [&] { matrices::prod_mv(a, x, y); });
  report("prod_mmv", bytesof(a) + 8.0 * a.m + 3 * vector, [&] { matrices::prod_mmv(a, copy, x, y, z); });
  // It also reads the place of each entry above the diagonal, and its coefficient again.
  const double mirrored = 16.0 * (upper.m - n) + 4.0 * n + 3 * vector;
  report("produppertri_mv", bytesof(upper) + 2 * vector + mirrored,
         [&] { matrices::produppertri_mv(upper, x, y); });
  report("zeromatrix", 8.0 * a.m, [&] { matrices::zeromatrix(copy); });
}
