// The settings of a linear solver, as the log shows them.
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface::slscontrolmodule {

using namespace slsmessengermodule;

namespace {

// Prints the limits that judge in the convergence module works with, so this block explains why a
// solve went on or ended.
void printiterations(const slscontroltype& slscontrol)
{
  messageslsmsggen("        Iterations:");
  messageslsmsgint4("          Minimum Number: ", slscontrol.miniterinner);
  messageslsmsgint4("          Maximum Number: ", slscontrol.maxiterinner);
  // The restart length is shown for gmressolver alone.
  if (slscontrol.matrixsolverid == gmressolver)
    messageslsmsgint4("          Restart: ", slscontrol.iterrestart);
  messageslsmsgint4("        Minimum Iterations for Stalled Condition: ", slscontrol.minstallediterinner);
  // This is how many iterations judge looks back when it measures recent progress for the stalled
  // condition.
  messageslsmsgint4("        Interval for Convergence Stats: ", slscontrol.intcheckconv);
  messageslsmsggen("        Tolerances:");
  messageslsmsgdble("          Divergence:              ", slscontrol.resrmsdiv);
  messageslsmsgdble("          Convergence:             ", slscontrol.resrmstol);
  messageslsmsgdble("          Stalled Relative Change: ", slscontrol.resrmsrelchg);
  // While the measure is above this value, judge enforces the minimum number of iterations; at or
  // below it, a solve may converge sooner.
  messageslsmsgdble("          Non-Trivial Solution:    ", slscontrol.resrmshard);
  messageslsmsggen("        Convergence Statistic Parameters: ");
  messageslsmsgdble("          Alpha: ", slscontrol.alphaconv);
  messageslsmsgdble("          Beta:  ", slscontrol.betaconv);
}

// Called for gmressolver and cgsolver only. The caller passes the name in because it has already
// looked it up.
void printpreconditioner(const slscontroltype& slscontrol, std::string_view name)
{
  const bool isgmres = slscontrol.matrixsolverid == gmressolver;
  messageslsmsgstr("        Preconditioner Name: ", name);
  // The fill settings are shown only when gmressolver is paired with byilut.
  if (isgmres && slscontrol.preconditionerid == byilut) {
    messageslsmsgint4("          Max Fill: ", slscontrol.maxfillilut);
    messageslsmsgdble("          Fill Tolerance: ", slscontrol.tolilut);
  }
  // The relaxation settings belong to a different preconditioner for each solver: bysor under
  // gmressolver, byssor under cgsolver. A cgsolver with bysor therefore prints the name without
  // these two lines.
  if (slscontrol.preconditionerid == (isgmres ? bysor : byssor)) {
    messageslsmsgdble("          Relaxation Coefficient: ", slscontrol.omegasor);
    messageslsmsgint4("          Number of Iterations: ", slscontrol.maxitersor);
  }
}

} // namespace

// Prints general settings first, then those of the chosen solver, then the treatment of the
// matrix. Nothing is changed, but the name lookups can end the process on an unknown identifier.
void printslscontrol(const slscontroltype& slscontrol)
{
  const int solver = slscontrol.matrixsolverid;
  messageslsmsggen("      Sparse Linear System Solver Control:");
  messageslsmsgint4("        Number of Threads: ", slscontrol.numthreads);
  messageslsmsgstr("        Matrix Solver Name: ", getslscontrolmatrixsolvername(slscontrol));
  if (solver == driversdirectsolver)
    messageslsmsgstr("        Parallel Reordering: ", slscontrol.parallelreordering ? "ON" : "OFF");
  if (solver == sorsolver || solver == ssorsolver) {
    messageslsmsgstr("        Explicit Relaxation: ", slscontrol.calcexprelax ? "ON" : "OFF");
    // The coefficient appears only while explicit relaxation is on.
    if (slscontrol.calcexprelax) messageslsmsgdble("          Relaxation Coefficient: ", slscontrol.relaxexp);
  }
  // Iteration limits and tolerances are left out for a direct solver, whose solves computeslsconv
  // doesn't judge either.
  if (!slscontrol.isdirectsolver) printiterations(slscontrol);
  // Looked up for every solver though printed for two, so preconditionerid must be a listed value
  // even with a direct solver.
  const std::string_view preconditioner = getslscontrolpreconditionername(slscontrol);
  if (solver == gmressolver || solver == cgsolver) printpreconditioner(slscontrol, preconditioner);

  messageslsmsgstr("        Reorder Matrix:    ", slscontrol.reordermatrix ? "ON" : "OFF");
  if (slscontrol.reordermatrix)
    messageslsmsgstr("          Method:     ", getslscontrolmatrixreorderingmethodname(slscontrol));
  messageslsmsgstr("        Filter Matrix:    ", slscontrol.filtermatrix ? "ON" : "OFF");
  // The method is looked up only when filtering is on; an unknown filter identifier ends the
  // process here and goes unnoticed otherwise.
  if (slscontrol.filtermatrix) {
    messageslsmsgstr("          Method:     ", getslscontrolmatrixfiltermethodname(slscontrol));
    messageslsmsgdble("          Tolerance:  ", slscontrol.tolfilt);
  }
  messageslsmsgstr("        Scale Matrix:    ", slscontrol.scalematrix ? "ON" : "OFF");
  if (slscontrol.scalematrix)
    messageslsmsgstr("          Method:     ", getslscontrolmatrixscalingmethodname(slscontrol));
}

} // namespace surface::slscontrolmodule
