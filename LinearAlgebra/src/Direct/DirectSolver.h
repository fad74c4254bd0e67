// Direct solution of sparse linear systems: one pattern is analysed once, then factorised and solved with new
// values as often as needed, by all threads that OpenMP offers. The answer has the same bits for every number
// of threads.
#pragma once

#include "Common/src/Arrays.h"

#include <memory>

namespace surface {

namespace direct {
struct factorisation;
}

// One pattern with its latest factors. An empty record owns nothing.
struct directsolver {
  struct Release {
    void operator()(direct::factorisation* factors) const;
  };
  std::unique_ptr<direct::factorisation, Release> factors;
};

namespace direct {

// A symmetric matrix is positive definite, and only its entries on and above the diagonal are read.
enum class Kind { symmetric, general };

// Prepares for matrices of n rows with this pattern: row i has its entries from ia(i) to ia(i + 1) - 1, in
// the columns ja. An entry may occur twice; its values add up.
void analyse(directsolver& solver, Kind kind, int n, View1<const int> ia, View1<const int> ja);

// Answers 0, or the number of the first row without a usable pivot; x then means nothing. Far from rows
// where b isn't 0, the x of a symmetric matrix may be 0 instead of less than what is negligible.
int factorise(directsolver& solver, View1<const double> a);
int factoriseandsolve(directsolver& solver, View1<const double> a, View1<const double> b, View1<double> x,
                      double negligible = 0);

// Solves with the latest factors. b and x may be the same array.
void solve(directsolver& solver, View1<const double> b, View1<double> x);

} // namespace direct
} // namespace surface
