// Who does what in a factorisation: many subtrees of fronts for single threads, and a few fronts above them.
#pragma once

#include "LinearAlgebra/src/Direct/DirectAnalysis.h"

namespace surface::direct {

// Neighbouring fronts that one thread does in a row: a subtree, the root last, or a single front above the
// subtrees.
struct part {
  int first, root;
};

// One without fronts closes the list.
struct subtree {
  part fronts;
  double start; // the time of all subtrees before it
};

struct upperfront {
  int front;
  int children;
};

struct schedule {
  double time = 0;    // of one thread for everything, in nanoseconds
  Array1<part> parts; // all, children first
  Array1<subtree> subtrees;
  Array1<upperfront> upper; // the fronts above them, children first
  Array1<int> shared;       // those of them that several threads factorise together,
  Array1<int> wide;         // and those that all threads substitute together: never without the parent
  Array1<std::uint8_t> isshared, iswide;
  std::int64_t stacksize[2] = {}; // update matrices need two stacks for each thread,
  std::int64_t commonsize = 0;    // and memory that all threads see
};

// Which memory holds an update matrix.
enum store { evenstack, oddstack, common };

// Also gives every update matrix its place.
schedule makeschedule(Array1<front>& fronts);

} // namespace surface::direct
