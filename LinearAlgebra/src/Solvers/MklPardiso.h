// Solver 4 of the linear-system driver: the direct solver, with the driver's convergence record and messages.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Direct/MatrixSolver.h"

namespace surface {

struct slscontroltype;
struct slsconvtype;

struct mklpardisotype {
  int idx = 0;
  Text<64> name;                // of the driver, for messages
  const dmatrix* mat = nullptr; // prepared last; belongs to the caller
  matrixsolvertype solver;
  Lists<int> pattern; // columns by row, as analysed
};

namespace mklpardisomodule {

void initmklpardiso(mklpardisotype& mklpardiso, const slscontroltype& slscontrol, std::string_view name,
                    int idx);
void preparemklpardiso(mklpardisotype& mklpardiso, const slscontroltype& slscontrol, const dmatrix& mat);
// The next solve analyses the pattern afresh, as it does by itself when it meets another one.
void resetmklpardiso(mklpardisotype& mklpardiso);
void solvemklpardiso(mklpardisotype& mklpardiso, slsconvtype& slsconv, const slscontroltype& slscontrol,
                     View1<const double> rhs, View1<double> sol);
void deallocatemklpardiso(mklpardisotype& mklpardiso);
// Stops the process when the latest call failed.
void messagemklpardiso(const mklpardisotype& mklpardiso);

} // namespace mklpardisomodule
} // namespace surface
