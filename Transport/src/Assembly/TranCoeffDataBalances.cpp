/*
 * Checks a finished transport step against the balances of mass and water, cell by cell, and only
 * warns: its inputs are all const. For mass, checkcell sets the change of what a cell stores
 * against its sources, its sinks and what leaves through faces or an inner boundary, then takes
 * the rest as a share of a reference mass common to all cells. The water check compares the change
 * of volume with the flows and uses the cell's own larger volume as its measure. Both share one
 * tolerance.
 */
#include "Transport/src/Assembly/TranCoeffDataBalances.h"

#include "Common/src/Log.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranSetup.h"

#include <cmath>

namespace surface::transportcoeffdata {

using namespace transportstencil;

namespace {

constexpr double toleratederror = 0.01;

// The exponent gets the letter D, as Fortran writes double precision; a share of 0.02 is shown as
// 2 in that notation, with the sign kept.
std::string percent(double share)
{
  std::string text = scientific(100 * share, 9, 2);
  std::replace(text.begin(), text.end(), 'E', 'D');
  return text + '%';
}

// Passes over what is no number.
double largest(View1<const double> values)
{
  double most = -largestnumber;
  // The order of the arguments matters: std::max returns its first one when the comparison fails,
  // as it does for NaN. Swapped, a NaN value would replace the maximum so far.
  for (const double value : values) most = std::max(most, value);
  return most;
}

// For each state, what the fullest cell would hold at its largest value.
Array1<double> referencemasses(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate)
{
  const double volume = largest(trancoeffdata.cellvol);
  Array1<double> masses(trancoeffdata.numstates);
  // The floor keeps the later division by masses(s) defined when a state is absent everywhere. A
  // fullest volume of 50 and a largest state of 0.2 give 10.
  for (int s = 1; s <= masses.size(); ++s) masses(s) = atleast(volume * largest(cellstate.column(s)), 1e-20);
  return masses;
}

// A rate, positive where the cell loses; the terms must mirror those of the solved equations, or
// sound cells would be reported.
double lossthroughfaces(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                        View1<const double> state, int j, int s)
{
  double loss = 0;
  foreachneighbour(*trancoeffdata.gridgeom, j, [&](int face, int cell, int orientation) {
    const double outflow = orientation * advectiveflow(trancoeffdata, face, s);
    // Upwind value: an outflow of 3 at an own state of 2 loses 6, an inflow of 3 from a neighbour
    // at 5 counts as -15.
    if (trancontrol.calcadv && std::abs(outflow) > 0) loss += outflow * state(outflow > 0 ? j : cell);
    if (trancontrol.calcdiff) loss -= diffusionterm(trancoeffdata, face, s) * (state(cell) - state(j));
    if (cell > trancoeffdata.numcellsint) return;
    // The stored corrections have opposite senses: the advective one is a loss of the face's left
    // cell, the diffusive one a gain.
    if (trancontrol.advdefcor) loss += orientation * trancoeffdata.faceadvdefcor(face, s);
    if (trancontrol.diffdefcor) loss -= orientation * trancoeffdata.facediffdefcor(face, s);
  });
  return loss;
}

// An inflow that the transport doesn't list is clear water.
double lossthroughinnerboundary(const transetuptype& transetup, double state, int j, int s)
{
  const hydraulicsetuptype& setup = *transetup.setup;
  if (setup.cellbdrytype(j) != hydraulicsetup::innerflowcell) return 0;
  const double flow = setup.cellintbdryflowval(setup.cellbdryidx(j));
  // Water that leaves carries the cell's own state; with an inflow the negative flow makes the
  // loss negative, so -2 at a listed 5 gives -10.
  if (!(flow < 0)) return flow * state;
  const int row =
      transportsetup::rowinlist(transetup, transetup.cellbdryintstate, transportsetup::innerstatecell, j);
  return row ? flow * transetup.cellbdryintstate.bdryvals(row, s) : 0;
}

void checkcell(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
               const transetuptype& transetup, View2<const double> cellstate, View1<const double> masses,
               int j)
{
  // The larger volume decides, so a cell that dried or was wetted during the step is still
  // checked.
  if (std::max(trancoeffdata.cellvol(j), trancoeffdata.cellinivol(j)) < nowater) return;
  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    const double state = cellstate(j, s);
    const double stored = trancoeffdata.cellvolbetadtinv(j, s) * state -
                          trancoeffdata.cellvolbetadtinvini(j, s) * transetup.cellstateini(j, s);
    // The sink coefficients are negative, hence the plus sign.
    const double produced = trancoeffdata.cellsource(j, s) + trancoeffdata.cellsinkcoeff(j, s) * state;
    const double lost = lossthroughfaces(trancoeffdata, trancontrol, cellstate.column(s), j, s) +
                        lossthroughinnerboundary(transetup, state, j, s);
    // The terms are rates, which dtsub turns into an amount: a rest of 0.5 over 10 s against a
    // mass of 100 is 0.05, and is reported.
    const double error = (stored - produced + lost) * trancontrol.dtsub / masses(s);
    if (std::abs(error) > toleratederror && state > trancontrol.outercormaxabstol(s))
      transportmessengermodule::warningtranmsggen(
          "Conservation error: " + percent(error) + " at cell: " + integer(j - 1, 6) +
          ", ID: " + integer(s, 3) + ", state: " + scientific(state, 10, 3));
  }
}

} // namespace

void checktranstatebalance(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype& transetup, View2<const double> cellstate)
{
  // checkcell takes the fluxes at the new states, whereas an explicit step takes them at the old
  // ones, so the two would not match.
  if (trancontrol.isforweuler) return;
  const Array1<double> masses = referencemasses(trancoeffdata, cellstate);
  for (int j = 1; j <= trancoeffdata.numcellsint; ++j)
    checkcell(trancoeffdata, trancontrol, transetup, cellstate, masses, j);
}

void checktranstatebalancecell(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View2<const double> cellstate, int j)
{
  // Each call scans the whole grid for the reference masses; for many cells the check above does
  // that once.
  checkcell(trancoeffdata, trancontrol, transetup, cellstate, referencemasses(trancoeffdata, cellstate), j);
}

void computetranwatervolumebalance(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup)
{
  for (int j = 1; j <= trancoeffdata.numcellsint; ++j)
    computetranwatervolumebalancecell(trancoeffdata, trancontrol, transetup, j);
}

void computetranwatervolumebalancecell(const trancoeffdatatype& trancoeffdata,
                                       const trancontroltype& trancontrol, const transetuptype& transetup,
                                       int j)
{
  if (transetup.cellbdrytype(j) >= 0) return;
  const double start = trancoeffdata.cellinivol(j), end = trancoeffdata.cellvolstate(j),
               volume = std::max(start, end);
  if (volume < nowater) return;
  const double left = volumethroughfaces(trancoeffdata, trancontrol.dt, j) +
                      volumewithdrawn(*transetup.setup, trancontrol.dt, j);
  // From 100 to 90 with 8 gone through faces and withdrawals gives (90 - 100 + 8) / 100 = -0.02,
  // which is reported.
  const double error = (end - start + left) / volume;
  if (std::abs(error) > toleratederror)
    writeoutput("WARNING: Volume error: " + percent(error) + ", at cell: " + integer(j - 1, 4));
}

} // namespace surface::transportcoeffdata
