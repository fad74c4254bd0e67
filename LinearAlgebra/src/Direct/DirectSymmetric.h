// Factorisation A = L L^T of sparse symmetric positive definite matrices, by all threads.
#pragma once

#include "LinearAlgebra/src/Direct/DirectAnalysis.h"
#include "LinearAlgebra/src/Direct/DirectSchedule.h"

#include <atomic>
#include <cstdlib>
#include <memory>
#include <vector>

namespace surface::direct {

// Memory without values, in large pages where it is long.
class numbers {
public:
  numbers() = default;
  explicit numbers(std::int64_t size);
  double* get() const { return first.get(); }

private:
  struct Free {
    void operator()(double* memory) const { std::free(memory); }
  };
  std::unique_ptr<double[], Free> first;
};

// What the threads tell each other. The stages of all runs are numbered through: a run first eliminates, in
// an even stage, and then substitutes, in the next.
struct progress {
  int stage = 0;
  std::vector<std::atomic<int>> taken;   // the last stage that took each subtree
  std::vector<std::atomic<int>> done;    // the last stage through with each front that others wait for
  std::vector<std::atomic<int>> open;    // whether others can help with a front
  std::vector<std::atomic<int>> missing; // children that each front above the subtrees still waits for
  std::vector<std::uint8_t> renewed; // whether this run factorised each of these fronts and subtrees' roots,
  std::vector<std::uint8_t> quiet;   // or it kept the factors, and the right-hand side is 0 there and below
  std::atomic<int> left = 0;         // fronts above the subtrees that have to be eliminated
  std::atomic<int> substituted = 0;  // and those substituted, from the last
  std::atomic<int> badcolumn = 0;    // the first without a usable pivot, or 0

  // Work that several threads do together, in steps of many pieces.
  struct step {
    std::atomic<int> taken = 0, done = 0;
  };
  std::vector<step> steps;
  std::vector<int> firststep; // of each front that has any
};

// Whether threads are worth their while. In seconds.
struct rhythm {
  double alone = 0; // one thread's time for a run
  double lost = 0;  // by all threads against that; below 0: gained
  double pause = 0; // before they are tried again
};

struct symmetricfactors {
  analysis pattern;
  schedule plan;
  numbers panels, vectors, updates;
  std::vector<double> coefficients; // that the factors belong to, by matrix entry
  std::vector<numbers> stacks;      // two for each thread
  numbers products;                 // of the front that all threads substitute together
  progress now;
  rhythm pace;
};

void analysesymmetric(symmetricfactors& factors, int n, View1<const int> ia, View1<const int> ja);

// Factorises the matrix a, or keeps the factors where a is null. Solves for b, unless that is null. Answers
// 0, or the first row without a usable pivot. Far from any right-hand side the solution may be 0 instead of
// less than what is negligible.
int runsymmetric(symmetricfactors& factors, const double* a, const double* b, double* x,
                 double negligible = 0);

} // namespace surface::direct
