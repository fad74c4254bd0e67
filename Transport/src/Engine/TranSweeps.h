// Gauss-Seidel sweeps in the order of the flow. Upwind rows of water that runs downhill are triangular in
// that order, so that one sweep solves them, at any Courant number.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesStorage.h"

#include <cstdint>

namespace surface {

struct transweeptype {
  Array1<int> order;     // every row stands behind those that it reads,
  bool hascycle = false; // unless eddies or diffusion rule that out

  // Room for the search
  Array1<std::uint8_t> iscoupled; // for each position: some state's coefficient isn't 0
  Array1<std::uint8_t> visit;     // for each row
  Array1<int> pathrows;
  Array1<int> pathpositions;
};

namespace transportsweeps {

// One order for all these matrices, which share their pattern.
void orderrows(transweeptype& sweeps, View1<const dmatrix> coeff);
// Improves the solution, and answers whether it is final. The result doesn't depend on any thread.
bool solvebysweeps(const transweeptype& sweeps, const dmatrix& coeff, View1<const double> rhs,
                   View1<double> sol);

} // namespace transportsweeps
} // namespace surface
