// Reports on how the linear solves converged.
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface::slsconvergencemodule {

using namespace slsmessengermodule;

namespace {

// These are the statuses for which finishslsconv looks for the worst row; for others the columns
// stay out of the table.
bool isworstrowknown(int ierr) { return ierr == stalled || ierr == divergent; }

bool isworstrowknown(const slsconvtype& slsconv)
{
  // Only outer iterations begun so far are looked at, as later entries hold just their starting
  // values.
  const View1<const int> ierr = slsconv.ierr.view().part(1, slsconv.iterouter);
  return std::any_of(ierr.begin(), ierr.end(), [](int status) { return isworstrowknown(status); });
}

// `start` goes before the number of the outer iteration, which counts from `first`.
void printrows(const slsconvtype& slsconv, const std::string& start, int first)
{
  // Below level 5 only the current outer iteration is shown. Before the first one, currentouter
  // gives 1 while iterouter is 0, so the loop prints nothing.
  for (int outer = slsmsg.msglevel < 5 ? currentouter(slsconv) : 1; outer <= slsconv.iterouter; ++outer) {
    const int last = slsconv.iterinner(outer);
    const int ierr = slsconv.ierr(outer);
    // Below level 6 only the last inner iteration is shown; from 6 on the rows start at 0, the
    // first guess.
    for (int inner = slsmsg.msglevel < 6 ? last : 0; inner <= last; ++inner) {
      const double measure = getslsconvresidualrmsiterinnerouter(slsconv, inner, outer);
      // A measure this small before the last row is taken as not recorded, since resets fill the
      // history with 0. The last row is printed whatever its value.
      if (inner < last && measure < 1e-30) continue;
      std::string row = start + integer(outer - 1 + first, 2) + "    " + integer(inner, 2) + "   " +
                        scientific(measure, 10, 3) + "  ";
      // The history keeps one status per outer iteration, its final one, so earlier rows are shown
      // as iterating.
      row += computeslsconvmsg(inner < last ? iterating : ierr);
      if (inner == last && isworstrowknown(ierr))
        row += "   " + scientific(slsconv.resmaxabs(outer), 10, 3) + "   " +
               integer(slsconv.indexresmaxabs(outer), 7);
      messageslsmsggen(row);
    }
  }
}

} // namespace

void statusslsconvsingle(const slsconvtype& slsconv)
{
  // Without histories, or without room for an inner iteration, there is nothing to report, not
  // even a heading.
  if (!slsconv.iterinner.allocated() || slsconv.maxiterinner < 1) return;
  messageslsmsgstr("  Sparse Matrix Solver Convergence: ", slsconv.name);
  if (slsmsg.msglevel >= 6) {
    messageslsmsgint8("    Total Number of Inner Iterations: ", slsconv.sumiterinner);
    if (slsconv.maxiterouter >= 1)
      messageslsmsgint8("    Total Number of Outer Iterations: ", slsconv.sumiterouter);
  }
  // The wider heading is chosen before the rows are printed, so one stalled or divergent outer
  // iteration widens it for the whole table.
  if (isworstrowknown(slsconv)) {
    messageslsmsggen("                                       Max Abs of   Index of Max Abs ");
    messageslsmsggen("    Outer Inner    Error     Status    Residuals      of Residuals");
  } else {
    messageslsmsggen("    Outer Inner    Error     Status");
  }
  // Outer iterations count from 1 here and from 0 in the table of states, so the third is shown as
  // 3 here and as 2 there.
  printrows(slsconv, "     ", 1);
}

void statusslsconvarray(View1<const slsconvtype> slsconvarray)
{
  messageslsmsggen("  Sparse Matrix Solver Convergence: ");
  // All states share one heading, so a worst row known in a single state is enough for the wide
  // form.
  if (std::any_of(slsconvarray.begin(), slsconvarray.end(),
                  [](const slsconvtype& slsconv) { return isworstrowknown(slsconv); })) {
    messageslsmsggen("                                            Max Abs of    Index of Max Abs ");
    messageslsmsggen("    State Outer  Inner   Error     Status    Residuals      of Residuals");
  } else {
    messageslsmsggen("    State Outer  Inner   Error     Status");
  }
  // The state's number leads each of its rows; a state whose solves haven't begun adds no row.
  for (int state = 1; state <= slsconvarray.size(); ++state)
    printrows(slsconvarray(state), "     " + integer(state, 2) + "    ", 0);
}

} // namespace surface::slsconvergencemodule
