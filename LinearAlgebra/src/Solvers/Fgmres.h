// The vectors of flexible GMRES: Y. Saad, "A flexible inner-outer preconditioned GMRES algorithm" (1993).
// Their sums have the same bits for any number of threads.
#pragma once

#include "Common/src/Arrays.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface {

// A cycle takes steps z from a first approximation x, and keeps the products A z as combinations of
// orthonormal directions v. Each step adds a direction. The best multiples of the steps follow from a
// triangular system.
struct fgmrestype {
  Array2<double> directions; // one more than steps
  Array2<double> steps;
  Array2<double> triangle;
  Array1<double> load; // the triangle's right-hand side, and behind it what the steps leave of the residual
  Array2<double> rotations; // cosine and sine of each step
  Array2<double> shares;    // of the directions in the newest vector, as each pass found them
  Array2<double> sums;      // for each block of rows
};

namespace fgmresmodule {

// Does nothing if the sizes agree.
void allocatefgmres(fgmrestype& fgmres, int n, int iterrestart);

// Begins a cycle at x with the product A x in the first direction. Answers the norm of the residual.
double begincycle(fgmrestype& fgmres, View1<const double> rhs);
// Takes in step j, with its product A z in direction j + 1. Answers what the directions before it leave of
// the product; the next step needs it as a direction of length 1.
double addstep(fgmrestype& fgmres, int j);
void normalise(fgmrestype& fgmres, int j, double norm);
// The norm of the residual after j steps.
double residualnorm(const fgmrestype& fgmres, int j);
// Adds the best multiples of the first j steps to x.
void endcycle(fgmrestype& fgmres, int j, View1<double> x);

// Warns of the code of an iteration, or ends the process; 0 to 4 are no faults.
void messagefgmres(int ierr = slsmessengermodule::slsmsg.ierr);

} // namespace fgmresmodule

} // namespace surface
