/*
 * Follows the outer iterations of a transport step and decides when they may stop. Its tables have
 * a row for each iteration and a column for each state, with the largest change in a cell, the
 * root mean square change and a status. After inittranconv has sized them and tied them to the
 * caller's iteration counter, resettranconv clears them before a step and keeps the starting
 * states. computetranconv then compares the states with the kept ones after an iteration, keeps
 * the new ones in their place and judges each state against its tolerances. statustranconv reports
 * the result.
 */
#include "Transport/src/Settings/TranConv.h"

#include "Common/src/Largest.h"
#include "Common/src/WholeArrays.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"

#include <cmath>

namespace surface::transportconvergence {

using namespace slsconvergencemodule;
using namespace transportmessengermodule;
using transportcontrol::inoutputunits;

namespace {

// Sizes all that has a row for each outer iteration. It reads numstates, which must be set before.
void allocatetables(tranconvtype& tranconv, int maxouteriter)
{
  tranconv.maxouteriter = maxouteriter;
  tranconv.statusouter.allocate(maxouteriter, tranconv.numstates, outeriterating);
  tranconv.outercormaxabscell.allocate(maxouteriter, tranconv.numstates);
  tranconv.outercormaxabs.allocate(maxouteriter, tranconv.numstates);
  tranconv.outercorrms.allocate(maxouteriter, tranconv.numstates);
}

// What is gathered over a set of cells. Cell 0 means that no change above zero was found.
struct corrections {
  double largest = 0;
  int cell = 0; // the first that has it
  double squares = 0;

  // Merges in a single cell or a whole block. The strict comparison keeps the earlier cell on a
  // tie. A NaN is not larger than anything, so it does not reach `largest`, but it does turn
  // `squares` into NaN, and judge then cannot find the state converged.
  void add(const corrections& later)
  {
    squares += later.squares;
    if (!(later.largest > largest)) return;
    largest = later.largest;
    cell = later.cell;
  }
};

// Of one state in the wet cells, whose present values become the previous ones.
corrections measure(int numcellsint, View1<const double> state, View1<double> previous,
                    View1<const double> cellvol)
{
  // Each block writes its own entry, and the entries are merged afterwards in block order, so the
  // order in which blocks finish changes neither the sum nor the cell chosen on a tie.
  corrections blocks[fixedblocks];
  foreachblock(numcellsint, [&](int block, int first, int last) {
    corrections found;
    for (int j = first; j <= last; ++j) {
      // Dry cells are left out and keep their previous value.
      if (!(cellvol(j) > 0)) continue;
      const double correction = std::abs(state(j) - previous(j));
      found.add({correction, j, correction * correction});
      // Must follow the comparison. Because of it a second call with the same states would find no
      // change at all, so measure once for each iteration.
      previous(j) = state(j);
    }
    blocks[block - 1] = found;
  });
  corrections all;
  for (const corrections& found : blocks) all.add(found);
  return all;
}

// Divergence is tested first, so that no tolerance, however large, can hide it. Convergence needs
// both tolerances; as equality passes, a tolerance of 0 is met when nothing changes.
outerstatus judge(const tranconvtype& tranconv, const trancontroltype& trancontrol, int row, int s)
{
  constexpr double divergentcorrection = 1e20;
  const double largest = tranconv.outercormaxabs(row, s);
  if (largest > divergentcorrection) return outerdivergent;
  if (largest <= trancontrol.outercormaxabstol(s) &&
      tranconv.outercorrms(row, s) <= trancontrol.outercorrmstol(s))
    return outerconverged;
  // A state that misses its tolerances at the last iteration gets outercontinue, unless divergence
  // was found. statusouterall holds here what the states before s have given.
  const bool islast = *tranconv.iterouter >= trancontrol.maxouteriter;
  return islast && tranconv.statusouterall != outerdivergent ? outercontinue : outeriterating;
}

// Looks at all rows, not just the last. resettranconv clears them, so a change counts only if it
// came since then.
bool hasmoved(const tranconvtype& tranconv)
{
  for (int s = 1; s <= tranconv.outercormaxabs.columns(); ++s)
    for (const double correction : tranconv.outercormaxabs.column(s))
      if (correction > 1e-30) return true;
  return false;
}

void printtable(const tranconvtype& tranconv, const trancontroltype& trancontrol)
{
  messagetranmsggen("  Transport Convergence: ");
  messagetranmsgstr("    Outer Convergence: ", computetranconvstatusname(tranconv.statusouterall));
  messagetranmsggen("      Iter  State  MaxAbsCor(  cell)     RMSCor       Units      Status");
  const int last = currentrow(tranconv);
  // At message level 4 or below the last iteration alone is shown, above it the whole history.
  for (int row = tranmsg.msglevel <= 4 ? last : 1; row <= last; ++row)
    for (int s = 1; s <= trancontrol.numstates; ++s) {
      const auto field = [&](const Array2<double>& table) {
        return scientific(inoutputunits(trancontrol, s, table(row, s)), 10, 3);
      };
      // Row 1 is shown as iteration 0, in keeping with printtrancontrol, which counts the
      // iterations after the first.
      messagetranmsgstr(
          "     " + integer(row - 1, 3) + "   " + integer(s, 3) + "    " + field(tranconv.outercormaxabs) +
              "(" + integer(tranconv.outercormaxabscell(row, s), 6) + ")   " + field(tranconv.outercorrms) +
              "  " + aligned(trancontrol.unitsoutput(s), 8) + "     ",
          computetranconvstatusname(tranconv.statusouter(row, s)));
    }
}

} // namespace

void inittranconv(tranconvtype& tranconv, const trancontroltype& trancontrol, int regionindex,
                  std::string_view regionname, View1<const std::string_view> statenames, int numcells,
                  int numcellsint, const int& iterouter)
{
  allocatetranconv(tranconv, numcells, numcellsint, trancontrol.numstates, trancontrol.maxouteriter);
  tranconv.idx = regionindex;
  tranconv.name = regionname;
  // Keeps the address, not the value, so that the row follows the caller's loop. The counter must
  // outlive this object, and a literal must not be passed for it.
  tranconv.iterouter = &iterouter;
  const std::string prefix = std::string(trimmed(regionname)) + " - ";
  for (int s = 1; s <= tranconv.numstates; ++s)
    initslsconv(tranconv.slsconv(s), trancontrol.slscontrol, s, prefix + std::string(statenames(s)));
}

void allocatetranconv(tranconvtype& tranconv, int numcells, int numcellsint, int numstates, int maxouteriter)
{
  tranconv.numcells = numcells;
  tranconv.numcellsint = numcellsint;
  // Set before allocatetables, which takes the number of columns from it.
  tranconv.numstates = numstates;
  allocatetables(tranconv, maxouteriter);
  tranconv.cellcprev.allocate(numcells, numstates);
  tranconv.slsconv.allocate(numstates);
}

// The counts and the pointer to the counter stay. With slsconv released, checktranconv reports the
// object as not initialized.
void deallocatetranconv(tranconvtype& tranconv)
{
  tranconv.statusouter.release();
  tranconv.cellcprev.release();
  tranconv.outercormaxabscell.release();
  tranconv.outercormaxabs.release();
  tranconv.outercorrms.release();
  tranconv.slsconv.release();
}

// Resizes the solvers' tables as well, each with its own inner maximum. cellcprev has no row for
// each iteration and is left alone.
void reallocatetranconv(tranconvtype& tranconv, int maxouteriter)
{
  allocatetables(tranconv, maxouteriter);
  for (slsconvtype& slsconv : tranconv.slsconv) allocateslsconv(slsconv, slsconv.maxiterinner, maxouteriter);
}

// Adapts the outer tables alone; the solvers' tables are resized by reallocatetranconv.
void settranconvmaxouteriter(tranconvtype& tranconv, int maxouteriter)
{
  if (maxouteriter != tranconv.maxouteriter) allocatetables(tranconv, maxouteriter);
}

void checktranconv(tranconvtype& tranconv, const trancontroltype& trancontrol)
{
  if (!tranconv.slsconv.allocated()) errortranmsggen("CHECKTranConv: Transport convergence not initialized");
  // The columns and the solvers were laid out for a fixed number of states, so a different number
  // is an error, while a different maximum of iterations is simply adapted to below.
  if (tranconv.numstates != trancontrol.numstates)
    errortranmsggen("CHECKTranConv: Invalid number of state variables");
  if (tranconv.maxouteriter != trancontrol.maxouteriter)
    reallocatetranconv(tranconv, trancontrol.maxouteriter);
  for (slsconvtype& slsconv : tranconv.slsconv) checkslsconv(slsconv, trancontrol.slscontrol);
}

void resettranconv(tranconvtype& tranconv, const trancontroltype& trancontrol, View2<const double> cellstate)
{
  // Comes before the fills, since it may replace the tables.
  settranconvmaxouteriter(tranconv, trancontrol.maxouteriter);
  tranconv.statusouterall = outeriterating;
  tranconv.statusouter.fill(outeriterating);
  tranconv.outercormaxabscell.fill(0);
  tranconv.outercormaxabs.fill(0);
  tranconv.outercorrms.fill(0);
  for (slsconvtype& slsconv : tranconv.slsconv) resetslsconv(slsconv);
  // With a single iteration computetranconv compares nothing, so the copy of the states would be
  // wasted.
  if (!cellstate.data() || trancontrol.maxouteriter <= 1) return;

  Array2<double>& previous = tranconv.cellcprev;
  if (previous.rows() != cellstate.rows() || previous.columns() != cellstate.columns())
    previous.allocate(cellstate.rows(), cellstate.columns());
  // The first measured change is thus taken against the states at the reset.
  for (int s = 1; s <= cellstate.columns(); ++s) copyarray(cellstate.column(s), previous.column(s));
}

void computetranconv(tranconvtype& tranconv, const trancontroltype& trancontrol,
                     View2<const double> cellstate, View1<const double> cellvol)
{
  const int row = currentrow(tranconv);
  const bool issingle = trancontrol.maxouteriter == 1;
  // The smaller of the two limits counts: a minimum of 12 with a maximum of 10 still has iteration
  // 10 judged. Before that nothing is measured, and cellcprev stays as it was.
  if (issingle || *tranconv.iterouter < std::min(trancontrol.minouteriter, trancontrol.maxouteriter)) {
    tranconv.statusouterall = issingle ? outerconverged : outeriterating;
    tranconv.statusouter.row(row).fill(tranconv.statusouterall);
    return;
  }
  computetranconvouter(tranconv, cellstate, cellvol);
  // A reference, so that judge sees the overall status as it builds up from state to state.
  int& all = tranconv.statusouterall = outerconverged;
  for (int s = 1; s <= tranconv.numstates; ++s) {
    const int status = tranconv.statusouter(row, s) = judge(tranconv, trancontrol, row, s);
    // Divergence outweighs iterating, and iterating outweighs converged: converged, iterating,
    // converged gives iterating. A state with outercontinue leaves the overall status as it is.
    if (status == outerdivergent || (status == outeriterating && all != outerdivergent)) all = status;
  }
}

void computetranconvouter(tranconvtype& tranconv, View2<const double> cellstate, View1<const double> cellvol)
{
  const int row = currentrow(tranconv);
  for (int s = 1; s <= tranconv.numstates; ++s) {
    const corrections found =
        measure(tranconv.numcellsint, cellstate.column(s), tranconv.cellcprev.column(s), cellvol);
    tranconv.outercormaxabs(row, s) = found.largest;
    tranconv.outercormaxabscell(row, s) = found.cell;
    // The mean is over all numcellsint cells, dry ones included, and needs at least one. With 100
    // cells of which one changed by 0.5, it gives sqrt(0.25 / 100) = 0.05.
    tranconv.outercorrms(row, s) = std::sqrt(found.squares / tranconv.numcellsint);
  }
}

// The state is picked by its stored value, and only the chosen value is converted for reading. The
// cell is 0 if nothing has changed.
void gettranconvmaxlastoutercormaxabs(const tranconvtype& tranconv, const trancontroltype& trancontrol,
                                      double& outercormaxabs, int& cell, int& index)
{
  index = placeoflargest(tranconv.outercormaxabs.row(currentrow(tranconv)));
  outercormaxabs = inoutputunits(trancontrol, index, tranconv.outercormaxabs(currentrow(tranconv), index));
  cell = tranconv.outercormaxabscell(currentrow(tranconv), index);
}

void gettranconvmaxlastoutercorrms(const tranconvtype& tranconv, const trancontroltype& trancontrol,
                                   double& outercorrms, int& index)
{
  index = placeoflargest(tranconv.outercorrms.row(currentrow(tranconv)));
  outercorrms = inoutputunits(trancontrol, index, tranconv.outercorrms(currentrow(tranconv), index));
}

std::string_view computetranconvstatusname(int convstatus)
{
  switch (convstatus) {
  case outeriterating: return "Iterating";
  case outerconverged: return "Converged";
  case outercontinue: return "Continue";
  case outerdivergent: return "Divergent";
  default: errortranmsgint4("COMPUTETranConvStatusName: Invalid Convergence Status: ", convstatus);
  }
}

void statustranconv(const tranconvtype& tranconv, const trancontroltype& trancontrol)
{
  // There is no table for forward Euler, before the first iteration or when no change was
  // recorded.
  if (!trancontrol.isforweuler && *tranconv.iterouter != 0 && hasmoved(tranconv))
    printtable(tranconv, trancontrol);
  // Reported even where the outer table is left out; a direct solver has no iterations to tell of.
  if (!trancontrol.slscontrol.isdirectsolver) statusslsconvarray(tranconv.slsconv);
}

} // namespace surface::transportconvergence
