// What follows from the states of the transport engine, and its reports.
#include "Common/src/Largest.h"
#include "Common/src/Refresh.h"
#include "LinearAlgebra/src/Solvers/SlsInputOutput.h"
#include "Transport/src/Assembly/TranCoeffDataBoundaries.h"
#include "Transport/src/Assembly/TranCoeffDataFluxes.h"
#include "Transport/src/Engine/TranEngine.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranSetup.h"

#include <numeric>

namespace surface::transportengine {

using namespace transportcoeffdata;
using namespace transportmessengermodule;

namespace {

// Adds up the states of each row. The size of sums sets how many rows are read, so a sum kept for
// internal cells stops before the boundary cells, even where the table has rows for these too.
void sumstates(View2<const double> table, View1<double> sums)
{
  foreachitem(sums.size(), [&](int i) { sums(i) = transporttables::rowsum(table, i); });
}

// The defaults stand for a system without internal cells: the minimum then lies above the maximum,
// which no real state can bring about.
struct statistics {
  int cellmin = 1, cellmax = 1; // the first among equals
  double min = largestnumber, max = -largestnumber, mean = 0;
};

// Of the internal cells, each of which counts the same. The extremes pass over what is no number.
statistics statisticsof(const tranenginetype& tranengine, int s)
{
  // Internal cells come first in each column and boundary cells behind them, so the first
  // numcellsint entries are the ones to look at.
  const View1<const double> state = tranengine.cellstate.column(s).part(1, tranengine.numcellsint);
  statistics found;
  // One value that is no number makes the mean no number as well, although the extremes pass over
  // it.
  found.mean = std::accumulate(state.begin(), state.end(), 0.0) * (1.0 / state.size());
  if (state.empty()) return found;
  // The smallest state is the largest of the negated ones. States 3, 1, 1 are compared as -3, -1,
  // -1, and the first -1 gives cell 2.
  found.cellmin = placeoflargest(state.size(), [&](int j) { return -state(j); });
  found.cellmax = placeoflargest(state);
  found.min = state(found.cellmin);
  found.max = state(found.cellmax);
  return found;
}

// Converts for printing alone; the statistics themselves stay in the units that the engine
// calculates with.
std::string field(const trancontroltype& trancontrol, int s, double value)
{
  return scientific(transportcontrol::inoutputunits(trancontrol, s, value), 10, 3);
}

} // namespace

// All five figures of every state are set under one flag, so that the extremes, their cells and
// the mean always belong to the same states.
void postprocesstranenginestats(tranenginetype& tranengine)
{
  refresh(tranengine.isuptodatestats, [&] {
    for (int s = 1; s <= tranengine.numstates; ++s) {
      const statistics found = statisticsof(tranengine, s);
      tranengine.cellstatemin(s) = found.cellmin;
      tranengine.cellstatemax(s) = found.cellmax;
      tranengine.statemin(s) = found.min;
      tranengine.statemax(s) = found.max;
      tranengine.stateavg(s) = found.mean;
    }
  });
}

void postprocesstranenginecellstatesumall(tranenginetype& tranengine)
{
  refresh(tranengine.isuptodatecellstatesum,
          [&] { sumstates(tranengine.cellstate, tranengine.cellstatesum); });
}

// Hands over the whole table of states, because a boundary face has a boundary cell on its right.
void postprocesstranenginefaceflux(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                   const trancontroltype& trancontrol)
{
  refresh(tranengine.isuptodatefaceflux, [&] {
    computetrancoeffdatafacefluxall_d(trancoeffdata, trancontrol, tranengine.cellstate, tranengine.faceflux);
  });
}

// Asks for the fluxes first, so that the sums can't be taken from those of earlier states. If the
// fluxes are already up to date, just the summing is left.
void postprocesstranenginefacefluxsum(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                      const trancontroltype& trancontrol)
{
  refresh(tranengine.isuptodatefacefluxsum, [&] {
    postprocesstranenginefaceflux(tranengine, trancoeffdata, trancontrol);
    sumstates(tranengine.faceflux, tranengine.facefluxsum);
  });
}

// Fills the rows of the internal cells and leaves those of the boundary cells as they are. Each
// cell writes to its own row, so the order of the cells doesn't matter.
void postprocesstranenginecelleqstateall(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata)
{
  refresh(tranengine.isuptodatecelleqstate, [&] {
    foreachitem(tranengine.numcellsint,
                [&](int j) { postprocesstranenginecelleqstatecell(tranengine, trancoeffdata, j); });
  });
}

void postprocesstranenginecelleqstatesumall(tranenginetype& tranengine,
                                            const trancoeffdatatype& trancoeffdata)
{
  refresh(tranengine.isuptodatecelleqstatesum, [&] {
    postprocesstranenginecelleqstateall(tranengine, trancoeffdata);
    sumstates(tranengine.celleqstate, tranengine.celleqstatesum);
  });
}

// The equilibrium states have to come first, since the flux is computed from their table. A
// request for the sums thus runs down the chain from sums to fluxes to cell states, and stops at
// the first that is up to date.
void postprocesstranenginefaceeqflux(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata)
{
  refresh(tranengine.isuptodatefaceeqflux, [&] {
    postprocesstranenginecelleqstateall(tranengine, trancoeffdata);
    computetrancoeffdatafacefluxadvupwindall(trancoeffdata, tranengine.celleqstate, tranengine.faceeqflux);
  });
}

void postprocesstranenginefaceeqfluxsum(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata)
{
  refresh(tranengine.isuptodatefaceeqfluxsum, [&] {
    postprocesstranenginefaceeqflux(tranengine, trancoeffdata);
    sumstates(tranengine.faceeqflux, tranengine.faceeqfluxsum);
  });
}

// Writes into the same two tables that the equilibrium states and fluxes were computed into. It
// therefore has to run after them: a later computation would replace what the boundaries have set.
// Its own flag keeps it from being repeated for the same states.
void postprocesstranengineeqoverride(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                     const transetuptype& transetup)
{
  refresh(tranengine.isuptodateoverrideeq, [&] {
    overridetrancoeffeqbdry(trancoeffdata, transetup, tranengine.celleqstate, tranengine.faceeqflux);
  });
}

// Neither reads nor sets a flag, so that a caller can renew one cell while the rest of the table
// stays stale.
void postprocesstranenginecelleqstatecell(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                          int j)
{
  for (int s = 1; s <= tranengine.numstates; ++s)
    tranengine.celleqstate(j, s) = computetrancoeffdataeqstatecellstate(trancoeffdata, j, s);
}

void postprocesstranenginefaceeqfluxface(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                         const transetuptype& transetup, int k)
{
  // The equilibrium states on both sides must be in place before the flux of the face is computed.
  // With 100 internal cells, a right cell 100 is computed like the left one. A right cell 103 lies
  // on the boundary: if it is open, it gets a copy of the left cell's row, and otherwise it keeps
  // the row it has.
  const int left = trancoeffdata.gridgeom->facelcell(k), right = trancoeffdata.gridgeom->facercell(k);
  postprocesstranenginecelleqstatecell(tranengine, trancoeffdata, left);
  if (right <= trancoeffdata.numcellsint)
    postprocesstranenginecelleqstatecell(tranengine, trancoeffdata, right);
  else if (transportsetup::istransetupopenboundarycell(transetup, right))
    transporttables::copyentries(tranengine.celleqstate.row(left), tranengine.celleqstate.row(right));
  computetrancoeffdatafacefluxadvupwindface(trancoeffdata, tranengine.celleqstate, tranengine.faceeqflux, k);
}

void printtranengine(const tranenginetype& tranengine, const trancontroltype& trancontrol)
{
  messagetranmsggen("    Transport Engine:");
  messagetranmsgint4("      Index: ", tranengine.idx);
  messagetranmsgstr("      Name:  ", tranengine.name);
  messagetranmsgint4("      Number of States:         ", tranengine.numstates);
  messagetranmsgint4("      Number of Cells:          ", tranengine.numcells);
  messagetranmsgint4("      Number of Internal Cells: ", tranengine.numcellsint);
  messagetranmsgint4("      Number of Faces:          ", tranengine.numfaces);
  messagetranmsggen("        State   Minimum   Maximum   Average   Units");
  for (int s = 1; s <= tranengine.numstates; ++s) {
    // Computed afresh and not stored, as the engine is constant here; its flags and kept
    // statistics stay untouched.
    const statistics found = statisticsof(tranengine, s);
    std::string line = "      " + integer(s, 4) + "    ";
    for (const double value : {found.min, found.max, found.mean}) line += field(trancontrol, s, value);
    messagetranmsgstr(line + "  ", trancontrol.unitsoutput(s));
  }
}

// Cells count from 0, as the host's do.
void statustranengine(tranenginetype& tranengine, const trancontroltype& trancontrol)
{
  // Leaves before the statistics are requested, so a quiet run doesn't spend time on them.
  if (tranmsg.msglevel <= 4) return;
  postprocesstranenginestats(tranengine);
  messagetranmsggen("  Transport Engine:");
  messagetranmsggen("            Min                 Max                Avg");
  messagetranmsggen("    ID     State  (  cell)     State  (  cell)    State     Units");
  for (int s = 1; s <= tranengine.numstates; ++s) {
    const auto extreme = [&](double value, int cell) {
      return field(trancontrol, s, value) + "(" + integer(cell - 1, 6) + ")  ";
    };
    messagetranmsgstr("   " + integer(s, 2) + "   " +
                          extreme(tranengine.statemin(s), tranengine.cellstatemin(s)) +
                          extreme(tranengine.statemax(s), tranengine.cellstatemax(s)) +
                          field(trancontrol, s, tranengine.stateavg(s)) + "   ",
                      trancontrol.unitsoutput(s));
  }
}

void writetranenginelinearsystem(const tranenginetype& tranengine, const trancontroltype& trancontrol)
{
  // The number of states comes from the settings and must not exceed the engine's, whose matrices
  // and right-hand sides it indexes. State 9 goes to SLS_09.txt and state 10 to SLS_10.txt.
  for (int s = 1; s <= trancontrol.numstates; ++s)
    slsinputoutputmodule::writesls((s < 10 ? "SLS_0" : "SLS_") + std::to_string(s) + ".txt",
                                   tranengine.coeff(s), tranengine.rhs.column(s));
}

} // namespace surface::transportengine
