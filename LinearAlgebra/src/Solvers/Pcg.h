// Solver 5 of the linear-system driver: conjugate gradients, preconditioned by nothing, SSOR, Jacobi or
// incomplete Cholesky.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/SlsPreconditioner.h"

namespace surface {

struct slsconvtype;

struct pcgtype {
  int idx = 0;
  Text<64> name;
  const dmatrix* mat = nullptr; // prepared; belongs to the caller
  jacobitype diagonal;          // its inverse weights the residuals
  Array2<double> tmp;           // direction, its product with the matrix, residual, preconditioned residual
  slsprecontype slsprecon;
};

namespace cgmodule {

// Warns of the code of an iteration, or ends the process; 0 to 3 are no faults.
void messagecg(int ierr = slsmessengermodule::slsmsg.ierr);
// Has nothing to do: solvepcg iterates, with or without a preconditioner.
inline void solvecg(const pcgtype&) {}

} // namespace cgmodule

namespace pcgmodule {

void initpcg(pcgtype& pcg, const slscontroltype& slscontrol, std::string_view name, int idx);
void preparepcg(pcgtype& pcg, const slscontroltype& slscontrol, const dmatrix& mat);
// `sol` holds the first guess, and then the solution.
void solvepcg(pcgtype& pcg, slsconvtype& slsconv, const slscontroltype& slscontrol, View1<const double> rhs,
              View1<double> sol);
inline void messagepcg(int ierr = slsmessengermodule::slsmsg.ierr) { cgmodule::messagecg(ierr); }

} // namespace pcgmodule

} // namespace surface
