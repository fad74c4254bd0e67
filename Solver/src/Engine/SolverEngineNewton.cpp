// The inner iterations: Newton's method on the cells' volumes.
#include "Solver/src/Engine/SolverEngineStep.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Equations/SolverEngineHooks.h"

#include <atomic>
#include <cmath>

namespace surface::solverengine {

namespace {

constexpr double leastwetshare = 0.1;  // of a cell's plan area, wherever something is divided by its wet area
constexpr double highestlevel = 1.0e6; // ft; nothing on earth is higher
constexpr double shortrise = 0.001;    // ft; Newton's method may lift a level so far in any cell
constexpr double rounding = 1.0e-12;   // ft; a smaller residual is an error of rounding
constexpr double filmshare = 1.0e-3;   // of the tolerance: what a cell may give and not have
constexpr std::string_view ch_date_time_2d; // the engine knows no date

// A solve can drain a cell far below the level of its tangent, where that would leave it a negative area.
void lowertangents(solverenginetype& engine)
{
  bathstatetype& state = engine.cellbathstate;
  foreachitem(engine.gridgeom->mi, [&](int j) {
    if (state.cellareanstate(j) > 0 &&
        (engine.cellh(j) < engine.cellz(j) || state.cellareastate(j) <= state.cellareanstate(j)))
      gridbathymetry::updatecellwseln(*state.bathy, engine.cellh, state.cellhnstate, state.cellareanstate,
                                      state.cellvolnstate, j);
  });
}

void updatecellstate(solverenginetype& engine, bool startvdloopiter)
{
  if (startvdloopiter) gridbathstate::updatecellnstate(engine.cellbathstate, engine.cellh);
  updatesolvercellstate(engine);
  if (engine.cellbathstate.bathy->hasbathcellsnp) lowertangents(engine);
}

// The area with which a cell takes up water when its level changes: the wet area, but for cells below their
// bed and those that would rise by more than shortrise, of which this is asked. Pure, or the loop over all
// cells would load its pointers anew for each.
[[gnu::pure]] double storagearea(const solverenginetype& engine, int j, double lack)
{
  constexpr double leastshare = 1.0e-6, longestfall = 1000, longestrise = 0.1 * highestlevel; // ft
  const bathstatetype& state = engine.cellbathstate;
  const double level = engine.cellh(j);
  double area = state.cellareastate(j);
  // Below its bed a cell holds no water, and an area near 0 lets its neighbours supply it. But a cell that
  // nobody can supply must not fall without end.
  if (level < engine.cellz(j)) area = std::max(leastshare * area, std::abs(lack) / longestfall);
  if (lack <= shortrise * area) return area;
  // From such an area, or a narrow bottom, Newton's method throws the level far up, and the next solve brings
  // it down to its aim. But a cell that narrows on the way, by more than the share that its bottom has of the
  // plan area, falls past its aim and back into the bottom, again and again.
  const bathymetrycell& table = state.bathy->bathcells(j);
  const double bottomshare = area / engine.gridgeom->cellbatha(j);
  if (lack < longestrise * area && gridbathcell::cellhasconvexvolbathy(table, bottomshare)) return area;
  const double aim = gridbathcell::computebathycelllevel(table, state.cellvolstate(j) + lack);
  return lack / atleast(aim - level, rounding);
}

// What the cells lack, ft3, and the storage on the diagonal of their rows. The part of a cell's area that
// falls with the level (cellarean) enters by its tangent at the level cellhn, or Newton's method might not
// converge.
template <class Rows>
void addstorage(solverenginetype& engine, dmatrix& matrix, const Rows& rows)
{
  const bathstatetype& state = engine.cellbathstate;
  const bool hastangents = state.bathy->hasbathcellsnp;
  const solvedcells cells(engine);
  foreachitem(cells.mi, [&](int i) {
    const int j = cells(i);
    double lack = engine.rhs(j) - state.cellvolstate(j) - rows.times(engine.cellhrise, j);
    const double area = state.cellareastate(j);
    const bool risesfar = lack > shortrise * area, isbelowbed = engine.cellh(j) < engine.cellz(j);
    double diagonal = matrices::getdiagentry(engine.coeff, j) +
                      (risesfar || isbelowbed ? storagearea(engine, j, lack) : area);
    if (hastangents) {
      lack += state.cellvolnstate(j) + state.cellareanstate(j) * (state.cellhstate(j) - state.cellhnstate(j));
      diagonal -= state.cellareanstate(j);
    }
    engine.rhsnewton(j) = lack;
    // A dry cell without neighbours in the water has nothing else to hold its level.
    matrices::setdiagentry(matrix, i,
                           diagonal > 0 ? diagonal : leastwetshare * engine.gridgeom->cellbatha(j));
  });
}

void addstorage(solverenginetype& engine, dmatrix& matrix)
{
  if (engine.isupper)
    addstorage(engine, matrix, matrices::symmetricrows<double>(engine.coeff));
  else
    addstorage(engine, matrix, matrices::rowsof<double>(engine.coeff));
}

// Whether no residual is left, also in cells that no measure counts.
bool issolved(const solverenginetype& engine, const solverconvergencetype& conv, int rows)
{
  return conv.innerresmax == 0 && !anyitem(rows, [&](int i) { return engine.cellresinner(i) != 0; });
}

void solvesystem(const solverenginetype& engine, const solvercontroltype& control,
                 solverconvergencetype& conv, matrixsolvertype& matsolver, slssolvertype& slssolver,
                 const dmatrix& matrix, View1<const double> rhs, View1<double> correction)
{
  if (issolved(engine, conv, rhs.size())) return correction.fill(0);
  // An upper triangle is for the direct solver, whatever the settings say by now.
  if (control.slscontrol.matrixsolverid == slscontrolmodule::flowsdirectsolver || engine.isupper) {
    matrixsolver::solvematrix(matsolver, matrix, rhs, correction);
    if (matsolver.error != 0) q2d_solve_is_unstable(engine.name, ch_date_time_2d);
    return;
  }
  correction.fill(0);
  slssolvermodule::prepareslssolver(slssolver, control.slscontrol, matrix);
  slssolvermodule::solveslssolver(slssolver, conv.slsconv, control.slscontrol, rhs, correction);
}

// Area and volume of the cells move along. False when a level has left all reason.
bool movelevels(solverenginetype& engine, View1<const double> correction)
{
  bathstatetype& state = engine.cellbathstate;
  std::atomic<bool> isunstable = false;
  const solvedcells cells(engine);
  foreachitem(cells.mi, [&](int i) {
    if (correction(i) == 0) return;
    const int j = cells(i);
    engine.cellhrise(j) += correction(i);
    engine.cellh(j) += correction(i);
    fetchahead(state.bathy->bathcells, j);
    gridbathymetry::updatecellwsel(*state.bathy, engine.cellh, state.cellhstate, state.cellareastate,
                                   state.cellvolstate, j);
    if (!(std::abs(engine.cellh(j)) <= highestlevel)) isunstable = true;
  });
  for (int i = cells.mi + 1; i <= cells.m; ++i) {
    const int j = cells(i);
    engine.cellh(j) = engine.cellh(engine.cellbdryicell(j));
  }
  return !isunstable;
}

} // namespace

void computecoeffnewtondynamic(solverenginetype& engine, bool firstinneriter, bool startvdloopiter)
{
  if (const gridprtgeomtype* prtgrid = partialgrid(engine))
    computeprtcoeffnewton(engine, *prtgrid, startvdloopiter);
  else
    computecoeffnewton(engine, firstinneriter, startvdloopiter);
}

void computecoeffnewton(solverenginetype& engine, bool firstinneriter, bool startvdloopiter)
{
  updatecellstate(engine, startvdloopiter);
  if (firstinneriter) copyarray(engine.coeff.a, engine.coeffnewton.a);
  addstorage(engine, engine.coeffnewton);
}

void computeprtcoeffnewton(solverenginetype& engine, const gridprtgeomtype& prtgrid, bool startvdloopiter)
{
  updatecellstate(engine, startvdloopiter);
  computeprtmatrixsolvercoefficients(engine.prtcoeffnewton, engine.coeff, prtgrid);
  addstorage(engine, engine.prtcoeffnewton);
  for (int i = 1; i <= prtgrid.prtmi; ++i)
    engine.prtrhsnewton(i) = engine.rhsnewton(prtgrid.cellfromprtcell(i));
}

void computeinnerresidualdynamic(solverenginetype& engine, solverconvergencetype& conv,
                                 const solvercontroltype& control)
{
  const solvedcells cells(engine);
  const View1<double> lack = partialgrid(engine) ? engine.prtrhsnewton : engine.rhsnewton;
  foreachitem(cells.mi, [&](int i) {
    const int j = cells(i);
    const double least = leastwetshare * engine.gridgeom->cellbatha(j);
    engine.cellresinner(i) = lack(i) / atleast(engine.cellbathstate.cellareastate(j), least);
    // Most cells are linear and solved after one iteration. The direct solver passes over zeros.
    if (std::abs(engine.cellresinner(i)) < rounding) engine.cellresinner(i) = lack(i) = 0;
    const bool isbelowbed = engine.cellh(j) < engine.cellz(j);
    // Water that an emptied cell gave and didn't have is made of nothing. Films are thinner than the
    // tolerance.
    if (engine.countsdrycells && isbelowbed && lack(i) < 0) engine.cellresinner(i) /= filmshare;
    // Water that is left over in a dry cell would be lost. So the first solve of dry land is tested too.
    engine.maskarray(i) = !(engine.cellh(j) <= engine.cellz(j)) || lack(i) > 0 ||
                          (engine.countsdrycells && matrices::getdiagentry(engine.coeff, j) > 0);
  });
  const View1<const double> residuals = engine.cellresinner.view().part(1, cells.mi);
  const View1<const std::uint8_t> counts = engine.maskarray.view().part(1, cells.mi);
  solverconvergence::computeinnerresidualmax(conv, residuals, counts, cells.cellfromprtcell);
  if (control.tolinnerresrms > 0) solverconvergence::computeinnerresidualrms(conv, residuals, counts);
}

void computeinnersolutiondynamic(solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, solverconvergencetype& conv,
                                 bool updatebestinner)
{
  ++conv.iter;
  ++conv.iterinner;
  ++conv.iterinnerinner;
  if (!updatebestinner) keepbestinnersolution(engine);
  const bool useprt = partialgrid(engine) != nullptr;
  Array1<double>& correction = useprt ? engine.prtcellhcorr : engine.cellhcorr;
  if (useprt)
    solvesystem(engine, control, conv, engine.prtmatsolver, engine.prtslssolver, engine.prtcoeffnewton,
                engine.prtrhsnewton, correction);
  else
    solvesystem(engine, control, conv, engine.matsolver, engine.slssolver, engine.coeffnewton,
                engine.rhsnewton, correction);

  if (!movelevels(engine, correction)) q2d_solve_is_unstable(engine.name, ch_date_time_2d);
  // A given stage stands, and its face stays as the rows have used it.
  for (const int b : setup.cellextbdryhcell) engine.cellh(b) = setup.cellinih(b);
  if (updatebestinner) updatebestinnersolution(engine, conv);
}

} // namespace surface::solverengine
