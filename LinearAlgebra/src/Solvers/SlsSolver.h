// The driver that solves assembled systems of linear equations with the solver of its user's choice.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

#include <memory>

namespace surface {

struct slscontroltype;
struct slsconvtype;

// One of the solvers; only the driver looks inside.
struct slssubsolver;
struct slssubsolverrelease {
  void operator()(slssubsolver* solver) const;
};

struct slssolvertype {
  int idx = 0;
  Text<64> name;
  int matrixsolverid = 0; // that `solver` was made for
  std::unique_ptr<slssubsolver, slssubsolverrelease> solver;

  // The system as the solver gets it: renumbered, without its small coefficients, scaled.
  dmatrix matperm;
  dmatrix matmod;
  Array1<double> rhsmod;
  Array1<double> solmod;
  Array1<double> r; // 1 / rinv, with scaled columns
  Array1<double> rinv;
  Array1<int> perm; // old number of each new row
  Array1<int> perminv;

  const dmatrix* mat = nullptr;   // what the solver works on: matperm, matmod or the caller's
  const dmatrix* matin = nullptr; // the caller's matrix

  slssolvertype() = default;
  slssolvertype(const slssolvertype&) = delete; // the solver points into its matrices
};

namespace slssolvermodule {

void initslssolver(slssolvertype& slssolver, const slscontroltype& slscontrol, std::string_view name,
                   int idx);
void deallocateslssolver(slssolvertype& slssolver);
// Call it after the pattern of the matrix has changed.
void resetslssolver(slssolvertype& slssolver, const slscontroltype& slscontrol);

// Takes a newly filled matrix, which stays in place, unchanged, until its last solve.
void prepareslssolver(slssolvertype& slssolver, const slscontroltype& slscontrol, const dmatrix& mat);
// `sol` holds the first guess, and then the solution.
void solveslssolver(slssolvertype& slssolver, slsconvtype& slsconv, const slscontroltype& slscontrol,
                    View1<const double> rhs, View1<double> sol);
void statusslssolver(const slssolvertype& slssolver);

// Numbers the rows anew, if the settings ask for that. A preparation does so by itself only when the size of
// the matrix has changed.
void computeslssolvermatrixordering(slssolvertype& slssolver, const slscontroltype& slscontrol,
                                    const dmatrix& mat);

// Moves the solution of a system only part of the way from `sol`, by a greater diagonal.
void computeimpunderrelax(double relaximp, dmatrix& mat, View1<double> rhs, View1<const double> sol);
void computeimpunderrelaxcell(double cmrelaximp, double relaxinvimp, dmatrix& mat, View1<double> rhs,
                              View1<const double> sol, int j);

// The first fault of a matrix ends the process; the name says whose matrix it is.
void checkslssolvermatrix(std::string_view name, const dmatrix& mat, bool isdiagdominant, bool issymmetric);
void checkslssolvermatrixdiagdominantrow(std::string_view name, const dmatrix& mat, int j);
void checkslssolvermatrixsymmetryrow(std::string_view name, const dmatrix& mat, int j);

} // namespace slssolvermodule

} // namespace surface
