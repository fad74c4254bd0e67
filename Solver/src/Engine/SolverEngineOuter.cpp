// The end of an outer iteration: its correction, its convergence, and the best solution so far.
#include "Solver/src/Engine/SolverEngineStep.h"

#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface::solverengine {

namespace {

// Puts kept levels back.
void imposelevels(solverenginetype& engine, View1<const double> kept, const solvedcells& cells)
{
  foreachitem(cells.m, [&](int i) {
    const int j = cells(i);
    // The rise has to be corrected first, while cellh still holds the old level: a level of 10.0
    // with a rise of 0.5, put back to 9.8, leaves a rise of 0.3. Cells beyond the end of cellhrise
    // have a level only.
    if (j <= engine.cellhrise.size()) engine.cellhrise(j) += kept(j) - engine.cellh(j);
    engine.cellh(j) = kept(j);
  });
  // Areas and volumes still belong to the levels just replaced.
  engine.uptodatecellbath = false;
}

// The water that a cell below its bed gave and didn't have, negative.
double overdraft(const solverenginetype& engine, int j)
{
  // A residual of -3 in a cell below its bed gives -3; one of +3, or any in a cell at or above its
  // bed, gives 0.
  return engine.cellh(j) < engine.cellz(j) && engine.rhsnewton(j) < 0 ? engine.rhsnewton(j) : 0;
}

} // namespace

void copycellsdynamic(const solverenginetype& engine, View1<const double> cellarrayfrom,
                      View1<double> cellarrayto)
{
  const solvedcells cells(engine);
  // Cells that aren't being solved keep what the target held before.
  foreachitem(cells.m, [&](int i) { cellarrayto(cells(i)) = cellarrayfrom(cells(i)); });
}

// The levels after a solve count with the residual before it.
void updatebestinnersolution(solverenginetype& engine, const solverconvergencetype& conv)
{
  // Nothing is copied yet: while this flag is up, cellh itself is the best solution. If the next
  // solve is the best again, the copy is saved altogether.
  engine.isbestinner = true;
  engine.bestresmaxcell = conv.innerresmaxcell;
  engine.bestresmax = conv.innerresmax;
}

void keepbestinnersolution(solverenginetype& engine)
{
  // The last chance to save the best levels before a solve moves cellh. A second call finds the
  // flag down and leaves the saved levels alone.
  if (engine.isbestinner) copycellsdynamic(engine, engine.cellh, engine.cellhbestinner);
  engine.isbestinner = false;
}

void imposebestinnersolution(solverenginetype& engine, solverconvergencetype& conv)
{
  conv.bestsolused = true;
  conv.bestsoliter = conv.iter;
  conv.innerresmaxcell = engine.bestresmaxcell;
  conv.innerresmax = engine.bestresmax;
  // With the flag up, cellh is the best solution already, and cellhbestinner may hold older
  // levels.
  if (!engine.isbestinner) imposelevels(engine, engine.cellhbestinner, solvedcells(engine));
}

void updatebestoutersolution(solverenginetype& engine, const solverconvergencetype& conv)
{
  copyarray(engine.cellh, engine.cellhbestouter);
  solverconvergence::copysolverconvergence(conv, engine.bestconv);
}

void imposebestoutersolution(solverenginetype& engine, const solvercontroltype& control,
                             hydraulicsetuptype& setup, solverconvergencetype& conv)
{
  solverconvergencetype& best = engine.bestconv;
  best.bestsolused = true;
  // Must come before the counters are overwritten. If the best solution is from iteration 12 and
  // the present one is 20, conv ends with bestsoliter 12 and iter 20, so the counting goes on
  // while the residuals and corrections are those of the best.
  best.bestsoliter = best.iter;
  best.iter = conv.iter;
  best.iterouter = conv.iterouter;
  best.iterinner = conv.iterinner;
  solverconvergence::copysolverconvergence(best, conv);
  // Takes the cells of the whole grid even when a partial one is solved, since
  // updatebestoutersolution has kept all levels.
  imposelevels(engine, engine.cellhbestouter, solvedcells(*engine.gridgeom));
  if (const auto imposebest = getequationset(control)->imposebest) imposebest(engine, setup);
}

void post1solveinner(solverenginetype& engine, const solvercontroltype& control, solverconvergencetype& conv,
                     bool imposebestinner)
{
  // Comes first because the outer correction is measured from the levels in cellh.
  if (imposebestinner) imposebestinnersolution(engine, conv);
  if (conv.iterinner > 0) {
    computeoutercorrectiondynamic(engine, control, conv);
    return;
  }
  // No inner solve has moved the levels, so there is no correction, and the outer iteration is
  // taken off the count again.
  conv.outercormaxcell = 0;
  conv.outercormax = 0;
  conv.outercormaxtrimmed = 0;
  --conv.iterouter;
}

void post2solveinner(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                     solverconvergencetype& conv, bool updatebestouter)
{
  const equationset& equations = *getequationset(control);
  // Has to run before keepbest, which would otherwise keep the rest of the solution from before
  // this step. The diffusion wave has neither function.
  if (equations.postprocess) equations.postprocess(engine, control, setup);
  if (!updatebestouter) return;
  updatebestoutersolution(engine, conv);
  if (equations.keepbest) equations.keepbest(engine);
}

void computeoutercorrectiondynamic(solverenginetype& engine, const solvercontroltype& control,
                                   solverconvergencetype& conv)
{
  const solvedcells cells(engine);
  const View1<double> corrections = partialgrid(engine) ? engine.prtcellhcorrouter : engine.cellhcorrouter;
  foreachitem(cells.m, [&](int i) {
    const int j = cells(i);
    // Stored twice on a partial grid: if cell 57 is its third cell, the value goes to
    // prtcellhcorrouter(3) for the measures and to cellhcorrouter(57). On the whole grid both
    // names mean the same array.
    corrections(i) = engine.cellhcorrouter(j) = engine.cellh(j) - engine.cellhguess(j);
    // Boundary cells and cells that end at or below their bed have no say in the convergence.
    engine.maskarray(i) = engine.cellh(j) > engine.cellz(j) && !engine.iscellbdry(j);
  });

  const View1<const std::uint8_t> counts = engine.maskarray.view().part(1, cells.m);
  solverconvergence::computeoutercorrectionmax(conv, corrections, counts, cells.cellfromprtcell);
  if (control.toloutercorrms > 0) solverconvergence::computeoutercorrectionrms(conv, corrections, counts);
  solverconvergence::loginneriternumber(conv);
  solverconvergence::computeoutercorrectionmaxtrimmed(conv, engine.cellh, engine.cellhguess, engine.cellz);
}

void postsolveouter(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                    solverconvergencetype& conv, bool imposebestouter)
{
  if (imposebestouter) imposebestoutersolution(engine, control, setup, conv);
  if (testsolveouterdiv(control, conv)) conv.maxiterdiverge = true;
  // Must precede the lifting of the levels to the bed, after which overdraft would find no cell
  // below it. The cell states are then brought up to the lifted levels before finish uses them.
  computecellvolimbalance(engine, setup);
  foreachitem(engine.cellh.size(),
              [&](int j) { engine.cellh(j) = atleast(engine.cellh(j), engine.cellz(j)); });
  updatecellstates(engine);
  getequationset(control)->finish(engine, control, setup);
  clearresults(engine, control);
}

bool testsolveouterconv(const solvercontroltype& control, const solverconvergencetype& conv)
{
  // A correction equal to the tolerance isn't converged yet. With checkouterconv off, neither this
  // test nor testsolveouterdiv holds.
  return control.checkouterconv && conv.outercormax < control.toloutercormaxconv;
}

bool testsolveouterdiv(const solvercontroltype& control, const solverconvergencetype& conv)
{
  return control.checkouterconv && conv.outercormax >= control.toloutercormaxconv;
}

// A flow into cells may run any of them dry; otherwise only outflows through the boundary take more than
// there is, and the boundary cell answers for that.
void computecellvolimbalance(solverenginetype& engine, const hydraulicsetuptype& setup)
{
  // Without internal flows inner is 0, so the loop below clears all cells.
  const int inner = setup.hasintbdryflow ? engine.gridgeom->mi : 0, all = engine.cellvolimbalance.size();
  foreachitem(all, [&](int j) { engine.cellvolimbalance(j) = j <= inner ? overdraft(engine, j) : 0; });
  engine.totvolimbalance = 0;
  if (setup.hasintbdryflow) return;
  for (int k = 1; k <= setup.cellextbdryflowcell.size(); ++k) {
    if (!(setup.cellextbdryflowval(k) > 0)) continue;
    const int bdrycell = setup.cellextbdryflowcell(k);
    const double missing = overdraft(engine, engine.cellbdryicell(bdrycell));
    // If the cell inside lacks 4 ft3, its boundary cell is charged with -4.
    engine.cellvolimbalance(bdrycell) += missing;
    engine.totvolimbalance += missing;
  }
}

} // namespace surface::solverengine
