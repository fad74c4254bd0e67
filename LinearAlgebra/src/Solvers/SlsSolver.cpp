/*
 * Drives a linear solve through a chain of optional steps around one of five solvers. A
 * preparation renumbers, filters and scales the matrix, moving the pointer mat along to the latest
 * copy, and gives the result to the solver. A solve puts the right-hand side and the first guess
 * through the same changes, runs the solver and takes the solution back. Which arrays are
 * allocated records which steps the last preparation took, so a solve must follow a preparation.
 * Changed steps or another solver id make the preparation build the solver again.
 */
#include "LinearAlgebra/src/Solvers/SlsSolver.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/Gs.h"
#include "LinearAlgebra/src/Solvers/MklPardiso.h"
#include "LinearAlgebra/src/Solvers/Pcg.h"
#include "LinearAlgebra/src/Solvers/Pfgmres.h"
#include "LinearAlgebra/src/Solvers/Reorder.h"
#include "LinearAlgebra/src/Solvers/Sgs.h"

#include <variant>

namespace surface {

// A solver's record, and what the driver calls with it.
template <class Record, auto initrecord, auto preparerecord, auto solverecord>
struct slsmethod {
  Record record;
  static constexpr auto init = initrecord;
  static constexpr auto prepare = preparerecord;
  static constexpr auto solve = solverecord;
};
using sormethod = slsmethod<gstype, gsmodule::initgs, gsmodule::preparegs, gsmodule::solvegs>;
using ssormethod = slsmethod<sgstype, sgsmodule::initsgs, sgsmodule::preparesgs, sgsmodule::solvesgs>;
using gmresmethod = slsmethod<pfgmrestype, pfgmresmodule::initpfgmres, pfgmresmodule::preparepfgmres,
                              pfgmresmodule::solvepfgmres>;
using directmethod = slsmethod<mklpardisotype, mklpardisomodule::initmklpardiso,
                               mklpardisomodule::preparemklpardiso, mklpardisomodule::solvemklpardiso>;
using cgmethod = slsmethod<pcgtype, pcgmodule::initpcg, pcgmodule::preparepcg, pcgmodule::solvepcg>;

// The variant sits in a struct of its own so that the header can name it without including any
// solver.
struct slssubsolver {
  std::variant<sormethod, ssormethod, gmresmethod, directmethod, cgmethod> method;
};

// Defined here because delete needs the complete type, which the header only declares.
void slssubsolverrelease::operator()(slssubsolver* solver) const { delete solver; }

namespace slssolvermodule {

using namespace slscontrolmodule;
using namespace slsmessengermodule;

namespace {

// An id without a case leaves the pointer null: preparing then still makes the copies, but solving
// ends with an error.
void allocateslssolvermatrixsolver(slssolvertype& slssolver, int matrixsolverid)
{
  slssolver.solver.reset(new slssubsolver);
  auto& method = slssolver.solver->method;
  switch (matrixsolverid) {
  case sorsolver: method.emplace<sormethod>(); break;
  case ssorsolver: method.emplace<ssormethod>(); break;
  case gmressolver: method.emplace<gmresmethod>(); break;
  case driversdirectsolver: method.emplace<directmethod>(); break;
  case cgsolver: method.emplace<cgmethod>(); break;
  default: slssolver.solver.reset();
  }
}

// Otherwise neither the copies nor what the solver made of them are of use any more.
bool ispreparedalike(const slssolvertype& slssolver, const slscontroltype& slscontrol)
{
  // Each array exists only if its step was taken. If scaling was on and is now off, rinv is still
  // allocated, the flags differ and everything is released.
  return slscontrol.reordermatrix == slssolver.perm.allocated() &&
         slscontrol.filtermatrix == slssolver.matmod.ishardallocated &&
         slscontrol.scalematrix == slssolver.rinv.allocated() &&
         slscontrol.isscalecolumns == slssolver.r.allocated();
}

// Compares only the counts of rows and entries. A new pattern of the same size goes unnoticed,
// which is why the caller has to report it through resetslssolver.
bool hassizeof(const dmatrix& copy, const dmatrix& mat)
{
  return copy.ishardallocated && copy.n == mat.n && copy.m == mat.m;
}

// Rows and columns get the same new numbers, so diagonal entries stay on the diagonal. Renumbered
// columns are no longer in order within a row, hence the sort, and the diagonal positions are
// looked up only after it has moved the entries.
void computeslssolvermatrixpermutation(slssolvertype& slssolver)
{
  matrices::permutematrixrowscolumns(*slssolver.mat, slssolver.matperm, slssolver.perminv, slssolver.perminv);
  matrices::sortmatrix(slssolver.matperm);
  matrices::computediag(slssolver.matperm);
  slssolver.mat = &slssolver.matperm;
}

// Keeps every diagonal entry, since all solvers divide by it.
void computeslssolvermatrixfiltering(slssolvertype& slssolver, const slscontroltype& slscontrol)
{
  dmatrix& matmod = slssolver.matmod;
  if (!hassizeof(matmod, *slssolver.mat)) {
    // As many entries as the source has, which is enough even if the filter drops none.
    matrices::hardallocatematrix(matmod, slssolver.mat->n, slssolver.mat->m);
    matrices::allocatediag(matmod, slssolver.mat->n); // filled by the filter
  }
  if (matrices::filtercoeff(*slssolver.mat, matmod, slscontrol.filtermethodid, slscontrol.tolfilt,
                            matrices::Diagonal::keepbycolumn))
    errorslsmsggen("COMPUTESLSSolverMatrixFiltering: Problem Computing Matrix Digonal");
  slssolver.mat = &matmod;
  // What is dropped depends on the values, so the pattern can differ at each preparation, and a
  // direct solver can't keep what it made of the last one.
  resetslssolver(slssolver, slscontrol);
}

void computeslssolvermatrixscaling(slssolvertype& slssolver, const slscontroltype& slscontrol)
{
  using namespace matrices;
  // The order of these tables is that of the method ids: 1 to 4 scale rows only, 5 to 8 rows and
  // columns. With columns, id 6 gives index 1, the l2 norm. An id from the wrong group would index
  // outside the table.
  constexpr decltype(&scalerowsl1<double>) rows[] = {scalerowsl1, scalerowsl2, scalerowslinf, scalerowsdiag};
  constexpr decltype(&scalerowscolumnsl1<double>) rowscolumns[] = {
      scalerowscolumnsl1, scalerowscolumnsl2, scalerowscolumnslinf, scalerowscolumnsdiag};
  const dmatrix& mat = *slssolver.mat;
  dmatrix& matmod = slssolver.matmod;
  // After filtering the source is matmod itself, which is then scaled in place.
  if (&mat != &matmod) softcopystr(matmod, mat);
  slssolver.rinv.resize(mat.n);
  if (slscontrol.isscalecolumns) {
    slssolver.r.resize(mat.n);
    rowscolumns[slscontrol.scalemethodid - 5](mat, matmod, slssolver.r, slssolver.rinv);
  } else {
    rows[slscontrol.scalemethodid - 1](mat, matmod, slssolver.rinv);
  }
  slssolver.mat = &matmod;
}

// The product may be one of the factors, since each item depends only on its own index;
// solveslssolver relies on that.
void multiply(View1<const double> a, View1<const double> b, View1<double> product)
{
  foreachitem(a.size(), [&](int i) { product(i) = a(i) * b(i); });
}

} // namespace

void initslssolver(slssolvertype& slssolver, const slscontroltype& slscontrol, std::string_view name, int idx)
{
  slssolver.idx = idx;
  slssolver.name = name;
  slssolver.matrixsolverid = slscontrol.matrixsolverid;
  allocateslssolvermatrixsolver(slssolver, slscontrol.matrixsolverid);
  if (!slssolver.solver) return;
  // A copy, so that clearing the symmetry below reaches this solver's setup but not the caller's
  // settings.
  slscontroltype prepared = slscontrol;
  // Rows that are scaled without their columns lose the symmetry.
  if (slscontrol.scalematrix && !slscontrol.isscalecolumns) prepared.issymposdef = false;
  std::visit([&](auto& method) { method.init(method.record, prepared, slssolver.name, idx); },
             slssolver.solver->method);
}

void deallocateslssolver(slssolvertype& slssolver)
{
  slssolver.solver.reset();
  // This makes the next preparation see a different id and set up a solver again.
  slssolver.matrixsolverid = nosolver;
  matrices::deallocatematrix(slssolver.matperm);
  matrices::deallocatematrix(slssolver.matmod);
  slssolver.perm.release();
  slssolver.perminv.release();
  for (Array1<double>* values : {&slssolver.rhsmod, &slssolver.solmod, &slssolver.r, &slssolver.rinv})
    values->release();
}

void resetslssolver(slssolvertype& slssolver, const slscontroltype&)
{
  if (!slssolver.solver) return;
  // Only the direct solver is reset; the records of the others stay as they are.
  if (auto* direct = std::get_if<directmethod>(&slssolver.solver->method))
    mklpardisomodule::resetmklpardiso(direct->record);
}

void prepareslssolver(slssolvertype& slssolver, const slscontroltype& slscontrol, const dmatrix& mat)
{
  // Comes before the comparison of ids, because releasing clears the id and so forces a new setup
  // even when the same solver is wanted.
  if (!ispreparedalike(slssolver, slscontrol)) deallocateslssolver(slssolver);
  if (slscontrol.matrixsolverid != slssolver.matrixsolverid)
    initslssolver(slssolver, slscontrol, slssolver.name, slssolver.idx);
  slssolver.mat = slssolver.matin = &mat;
  if (slscontrol.reordermatrix) {
    if (!hassizeof(slssolver.matperm, mat)) computeslssolvermatrixordering(slssolver, slscontrol, mat);
    // Runs at every preparation to bring in the new values, while the numbering itself is kept as
    // long as the size stays the same.
    computeslssolvermatrixpermutation(slssolver);
  }
  // Filtering precedes scaling, so the tolerance applies to the unscaled coefficients.
  if (slscontrol.filtermatrix) computeslssolvermatrixfiltering(slssolver, slscontrol);
  if (slscontrol.scalematrix) computeslssolvermatrixscaling(slssolver, slscontrol);
  if (slssolver.solver)
    std::visit([&](auto& method) { method.prepare(method.record, slscontrol, *slssolver.mat); },
               slssolver.solver->method);
}

void solveslssolver(slssolvertype& slssolver, slsconvtype& slsconv, const slscontroltype& slscontrol,
                    View1<const double> rhs, View1<double> sol)
{
  if (!slssolver.solver) errorslsmsgstr("SOLVESLSSolver: No matrix solver for system: ", slssolver.name);
  // Asks the arrays and not the settings, so that the vectors match the matrix as it was prepared,
  // even if the settings have changed since.
  const bool isreordered = slssolver.perm.allocated();
  const bool isscaled = slssolver.rinv.allocated();
  const bool isscaledcolumns = slssolver.r.allocated();
  View1<const double> b = rhs;
  View1<double> x = sol;
  if (isreordered || isscaled) slssolver.rhsmod.resize(rhs.size());
  if (isreordered) {
    slssolver.solmod.resize(rhs.size());
    // If perm(1) is 7, the first new row takes the value of old row 7. The first guess has to move
    // along with the right-hand side.
    reordermodule::gather(rhs, slssolver.perm, slssolver.rhsmod);
    reordermodule::gather(sol, slssolver.perm, slssolver.solmod);
    b = slssolver.rhsmod;
    x = slssolver.solmod;
  }
  // With scaled columns the solver's unknown is x times r. For rinv = 0.5 and r = 2, a guess of 3
  // goes in as 6, and a result of 6 comes back as 3.
  if (isscaledcolumns) multiply(x, slssolver.r, x);
  if (isscaled) {
    // Writes to rhsmod, so the caller's right-hand side stays unchanged; after renumbering b is
    // already rhsmod and is scaled in place.
    multiply(b, slssolver.rinv, slssolver.rhsmod);
    b = slssolver.rhsmod;
  }
  std::visit([&](auto& method) { method.solve(method.record, slsconv, slscontrol, b, x); },
             slssolver.solver->method);
  // Undone in reverse order: rinv is indexed by the new rows, so the scaling must go before the
  // old numbering returns.
  if (isscaledcolumns) multiply(x, slssolver.rinv, x);
  if (isreordered) reordermodule::gather(x, slssolver.perminv, sol);
}

// Needs an earlier preparation, since it reads through mat. The counts are those of the matrix
// that the solver works on, not necessarily the caller's.
void statusslssolver(const slssolvertype& slssolver)
{
  messageslsmsggen("");
  messageslsmsggen("  Matrix Solver: ");
  messageslsmsgint4("  Number of rows:   ", slssolver.mat->n);
  messageslsmsgint4("  Non-zero entries: ", slssolver.mat->m);
}

void computeslssolvermatrixordering(slssolvertype& slssolver, const slscontroltype& slscontrol,
                                    const dmatrix& mat)
{
  if (!slscontrol.reordermatrix) return;
  if (!hassizeof(slssolver.matperm, mat)) {
    matrices::hardallocatematrix(slssolver.matperm, mat.n, mat.m);
    slssolver.perm.allocate(mat.n);
    slssolver.perminv.allocate(mat.n);
  }
  // Any id other than 1 selects the reverse ordering. Only the pattern is read, not the values.
  const auto order =
      slscontrol.reordermethodid == 1 ? reordermodule::computereordercm : reordermodule::computereorderrcm;
  order(mat.ia, mat.ja, slssolver.perm, slssolver.perminv);
  // A new numbering gives matperm another pattern, so what a direct solver made of the old one no
  // longer fits.
  resetslssolver(slssolver, slscontrol);
}

} // namespace slssolvermodule

} // namespace surface
