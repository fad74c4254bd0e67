// Solver 5 of the linear-system driver: conjugate gradients, preconditioned by nothing, SSOR, Jacobi or
// incomplete Cholesky.
#pragma once

#include "Common/src/Text.h"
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

namespace pcgmodule {

void initpcg(pcgtype& pcg, const slscontroltype& slscontrol, std::string_view name, int idx);
void preparepcg(pcgtype& pcg, const slscontroltype& slscontrol, const dmatrix& mat);
// `sol` holds the first guess, and then the solution.
void solvepcg(pcgtype& pcg, slsconvtype& slsconv, const slscontroltype& slscontrol, View1<const double> rhs,
              View1<double> sol);

} // namespace pcgmodule

} // namespace surface
