/*
 * Judges whether the outer iterations of a 2D sediment solution have converged, and reports the
 * result as text. The state sits in one sedconvtype, whose tables have a row per outer iteration
 * and, for the bed, a column per grain class; iterouter picks the current row. After initsedconv
 * or resetsedconv, the errors of an iteration must be in its row before computesedconv combines a
 * transport status and a bed status into the overall one. The status and message functions then
 * only read that state.
 */
#include "Sediment/src/Setup/SedConvergence.h"

#include "Common/src/Format.h"
#include "Common/src/Largest.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedconvmodule {

using namespace sedmessengermodule;
using namespace sedstatus;
using namespace transportconvergence;

namespace {

// The status that prevails where two meet.
int graver(int a, int b)
{
  // The order of this list is the ranking, so divergent beats continuing and continuing beats
  // iterating. Converged results only when neither argument is one of the three.
  for (const int status : {divergent, continuing, iterating})
    if (a == status || b == status) return status;
  return converged;
}

// Of one class, by the largest change of its fraction.
int judgeclass(double change, int iteration, const sedcontroltype& sedcontrol)
{
  // The last iteration takes precedence over the early ones: if minouteriter exceeds maxouteriter,
  // the final iteration is still judged by the tolerance.
  const bool islast = iteration >= sedcontrol.maxouteriter;
  const bool isearly = !islast && iteration < sedcontrol.minouteriter;
  // A class fraction lies between 0 and 1, so a change of 0.9 means the bed has nearly swapped its
  // composition. With minouteriter 3, maxouteriter 20 and a small tolerance, a change of 0.95
  // gives iterating at iteration 2, divergent at 5 and continuing at 20.
  if (change > (islast || isearly ? 1.0 : 0.9)) return divergent;
  // Even a change of zero does not count as converged before minouteriter is reached.
  if (isearly) return iterating;
  if (change > sedcontrol.tolfracgrain) return islast ? continuing : iterating;
  return converged;
}

// Without any of these the transport is linear, and solved after one iteration.
bool hasfeedback(const sedcontroltype& sedcontrol, int numhardcells)
{
  return sedcontrol.updatebedgradation || sedcontrol.updatebedelevation || numhardcells != 0 ||
         sedcontrol.trancontroltot.advdefcor || sedcontrol.trancontroltot.diffdefcor;
}

// Needs the tables allocated, as it fills them at their present size. It leaves grainmaxerrfk1
// alone, which resetsedconv fills itself.
void clearerrors(sedconvtype& sedconv)
{
  sedconv.status = iterating;
  sedconv.iterouter = 0;
  sedconv.errfk1.fill(0);
  sedconv.errf1.fill(0);
  // Cell and subarea numbers start at 1 here and are printed less 1, so this default shows as 0.
  sedconv.cellmaxerrfk1.fill(1);
  sedconv.submaxerrfk1.fill(1);
  sedconv.statusouterfk1.fill(iterating);
}

std::string bedrow(const sedconvtype& sedconv, int i, int k, bool hassubregions)
{
  std::string row = "      " + integer(i - 1, 3) + "    " + integer(k, 3) + "    " +
                    scientific(100 * sedconv.errfk1(i, k), 10, 3) + "(" +
                    integer(sedconv.cellmaxerrfk1(i, k) - 1, 6);
  if (hassubregions) row.append(",").append(integer(sedconv.submaxerrfk1(i, k) - 1, 8));
  return row.append(hassubregions ? ")  " : ")   ")
      .append(computesedconvstatusname(sedconv.statusouterfk1(i, k)));
}

std::string bederror(const sedconvtype& sedconv)
{
  // Requires iterouter to be at least 1; messagesedconv returns earlier when it is 0. The grain
  // with the largest error in the row also selects which cell is named.
  const int i = sedconv.iterouter, grain = placeoflargest(sedconv.errfk1.row(i));
  return "  Active layer max % error: " + decimal(100 * sedconv.errf1(i), 7, 4) + " at cell " +
         integer(sedconv.cellmaxerrfk1(i, grain) - 1, 6) + " and grain " + integer(grain, 2);
}

std::string transporterror(const sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  // Only the first solved load is described, even if another one is holding up convergence.
  const loadkind kind = firstsolvedload(sedcontrol);
  double correction = 0;
  int cell = 0, grain = 0;
  gettranconvmaxlastoutercormaxabs(sedconv.tranconv(kind), sedcontrol.trancontrol(kind), correction, cell,
                                   grain);
  return "  Concentration max error: " + scientific(correction, 10, 3) + " mg/l at cell " + integer(cell, 6) +
         " and grain " + integer(grain, 2);
}

} // namespace

void initsedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol, int regionindex,
                 std::string_view regionname, View1<const Text<32>> grainnames, int numcells, int numcellsint)
{
  // Allocation comes first because clearerrors fills the tables, and it also sets the iterouter
  // that is passed to the transport parts below.
  allocatesedconv(sedconv, sedcontrol);
  sedconv.idx = regionindex;
  sedconv.name = regionname;
  sedconv.numcells = numcells;
  sedconv.numcellsint = numcellsint;
  clearerrors(sedconv);
  for (const loadkind kind : loadkinds)
    inittranconv(sedconv.tranconv(kind), sedcontrol.trancontrol(kind), regionindex, regionname, grainnames,
                 numcells, numcellsint, sedconv.iterouter);
}

void allocatesedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  const int rows = sedconv.maxouteriter = sedcontrol.maxouteriter;
  const int columns = sedconv.numgrains = sedcontrol.numgrains;
  sedconv.iterouter = 0; // no row holds an iteration
  sedconv.errfk1.allocate(rows, columns);
  sedconv.errf1.allocate(rows);
  sedconv.grainmaxerrfk1.allocate(rows);
  sedconv.cellmaxerrfk1.allocate(rows, columns);
  sedconv.submaxerrfk1.allocate(rows, columns);
  sedconv.statusouterfk1.allocate(rows, columns);
}

void deallocatesedconv(sedconvtype& sedconv)
{
  sedconv.numgrains = sedconv.maxouteriter = sedconv.iterouter = 0;
  sedconv.errfk1.release();
  sedconv.errf1.release();
  sedconv.grainmaxerrfk1.release();
  sedconv.cellmaxerrfk1.release();
  sedconv.submaxerrfk1.release();
  sedconv.statusouterfk1.release();
}

void checksedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  if (sedconv.numcells == 0) errorsedmsggen("CHECKSedConv: SedConv has not been initialized");
  // The tables have one row per outer iteration, so a changed limit needs new ones. This also puts
  // iterouter back to 0.
  if (sedconv.maxouteriter != sedcontrol.maxouteriter) allocatesedconv(sedconv, sedcontrol);
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    checktranconv(sedconv.tranconv(kind), sedcontrol.trancontrol(kind));
  });
}

void resetsedconv(sedconvtype& sedconv)
{
  clearerrors(sedconv);
  sedconv.grainmaxerrfk1.fill(1);
  sedconv.iteraval = sedconv.numaval = sedconv.cellmaxdeltazbaval = 0;
  sedconv.deltazbavalmax = 0;
}

void computesedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol, int numhardcells)
{
  // Stays converged when there is no feedback, so a linear transport never asks for another
  // iteration.
  sedconv.statustran = converged;
  if (hasfeedback(sedcontrol, numhardcells))
    foreachsolvedload(sedcontrol, [&](loadkind kind) {
      updatesedconvstatustran(sedconv, sedconv.tranconv(kind).statusouterall);
    });
  if (sedcontrol.updatebedgradation) {
    updatesedconvstatusbed(sedconv, sedcontrol);
  } else {
    sedconv.statusbed = converged;
    // Fills the whole table, not just the current row, so no class is left marked iterating when
    // gradation is not updated.
    sedconv.statusouterfk1.fill(converged);
  }
  sedconv.status = graver(sedconv.statustran, sedconv.statusbed);
  // A transport status can still be iterating when the limit is reached. With maxouteriter 20,
  // iterating at iteration 20 becomes continuing, so the caller is not told to iterate again.
  if (sedconv.status == iterating && sedconv.iterouter >= sedconv.maxouteriter) sedconv.status = continuing;
}

// Merges one load's status into statustran, which computesedconv sets to converged beforehand.
// Divergence sticks; otherwise the latest load that has not converged decides, and a converged
// load changes nothing.
void updatesedconvstatustran(sedconvtype& sedconv, int statusouterall)
{
  const bool counts =
      statusouterall == divergent || statusouterall == iterating || statusouterall == continuing;
  if (counts && sedconv.statustran != divergent) sedconv.statustran = statusouterall;
}

// Judges each grain class from row iterouter of errfk1, so that row must be filled and iterouter
// must be at least 1. One class that has not converged is enough to keep the bed from converging.
void updatesedconvstatusbed(sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  const int i = sedconv.iterouter;
  sedconv.statusbed = converged;
  for (int k = 1; k <= sedconv.numgrains; ++k) {
    sedconv.statusouterfk1(i, k) = judgeclass(sedconv.errfk1(i, k), i, sedcontrol);
    sedconv.statusbed = graver(sedconv.statusbed, sedconv.statusouterfk1(i, k));
  }
}

std::string_view computesedconvstatusname(int status)
{
  switch (status) {
  case iterating: return "Iterating";
  case converged: return "Converged";
  case continuing: return "Continue";
  case divergent: return "Divergent";
  default: errorsedmsgint4("COMPUTESedConvStatusName: Invalid Convergence Status: ", status);
  }
}

void statussedconvtran(const sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    statustranconv(sedconv.tranconv(kind), sedcontrol.trancontrol(kind));
  });
}

void statussedconvbed(const sedconvtype& sedconv, const sedcontroltype& sedcontrol, int maxsedsubcells)
{
  // With a single grain class its fraction cannot change, so there is nothing to tabulate.
  if (sedcontrol.numgrains == 1 || !sedcontrol.updatebedelevation || sedcontrol.scalemorph < 1e-20) return;
  const bool hassubregions = maxsedsubcells > 1;
  messagesedmsggen("  Active Layer Grain Class Fractions (%): ");
  messagesedmsggen(hassubregions ? "      Iter   Grain   MaxAbsCor(  cell, subarea)   Status"
                                 : "      Iter   Grain   MaxAbsCor(  cell)    Status");
  // Above message level 4 the whole history is listed, otherwise just the current iteration.
  // Starting at 1 or later means nothing is printed while iterouter is 0.
  for (int i = sedmsg.msglevel > 4 ? 1 : std::max(sedconv.iterouter, 1); i <= sedconv.iterouter; ++i)
    for (int k = 1; k <= sedconv.numgrains; ++k) messagesedmsggen(bedrow(sedconv, i, k, hassubregions));
}

// While the status is iterating, msg keeps the caller's text as its beginning. A bed that has not
// converged is reported ahead of the transport, so the transport error appears only once the bed
// has converged.
void messagesedconv(const sedconvtype& sedconv, const sedcontroltype& sedcontrol, std::string& msg)
{
  if (sedconv.status == converged) msg = "2D Sediment: Converged";
  if (sedconv.status == divergent) msg = "2D Sediment: Diverged: ";
  if (sedconv.status == continuing) msg = "2D Sediment: Max iterations: ";
  // Without an iteration there is no row of errors to quote.
  if (sedconv.iterouter == 0) return;
  if (sedconv.statusbed != converged)
    msg = std::string(trimmed(msg)) + bederror(sedconv);
  else if (sedconv.statustran != converged)
    msg = std::string(trimmed(msg)) + transporterror(sedconv, sedcontrol);
}

} // namespace surface::sedconvmodule
