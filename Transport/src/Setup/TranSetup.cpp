/*
 * Builds, clears, saves and restores the starting states and boundary conditions of a transport
 * system. A cell's condition is held from two sides: its kind and row number in the arrays over
 * cells, and its number and values in the list of that kind; append writes both. inittransetup
 * sizes the arrays, keeps the flow's set-up, takes the initial states and then resets the kinds.
 * The lists are filled after that, and checktransetup comes last, because it gives a condition to
 * the open boundary cells that still have none.
 */
#include "Transport/src/Setup/TranSetup.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Transport/src/Setup/TranRestart.h"

#include <vector>

namespace surface::transportsetup {

using transporttables::copyentries;

namespace {

// Its earlier rows stay as they are, whether they count or not.
void append(transetuptype& transetup, trancellbdrytype& list, trancellkind kind, View1<const int> cells,
            double value)
{
  // New rows go behind the old ones: with 3 rows present, two more cells get rows 4 and 5. A cell
  // that had another kind is taken over by this one, and its row in the other list stops counting.
  // A cell that is listed twice ends up with the number of its later row.
  const int before = list.numbdrycells;
  list.numbdrycells += cells.size();
  Array2<double> values(list.numbdrycells, transetup.numstates, value);
  for (int row = 1; row <= before; ++row) copyentries(list.bdryvals.row(row), values.row(row));
  list.bdryvals = std::move(values);
  list.bdrycells.resize(list.numbdrycells);
  for (int i = 1; i <= cells.size(); ++i) {
    list.bdrycells(before + i) = cells(i);
    transetup.cellbdrytype(cells(i)) = kind;
    transetup.cellbdryidx(cells(i)) = before + i;
  }
}

// Of a cell that is listed twice, the row that counts.
TableColumn<double> innerstatesof(transetuptype& transetup, int cell, std::string_view caller)
{
  trancellbdrytype& list = transetup.cellbdryintstate;
  // The search runs backwards because append leaves the cell's index at its last row.
  for (int row = list.numbdrycells; row >= 1; --row)
    if (list.bdrycells(row) == cell) return list.bdryvals.row(row);
  printline("ERROR: ", caller, ": Did not find internal boundary cell: ", cell);
  stopprocess();
}

} // namespace

void inittransetup(transetuptype& transetup, const hydraulicsetuptype& setup,
                   View1<const std::uint8_t> iscellbdry, int numcells, int numcellsint, int numfaces,
                   int numstates, View2<const double> cellstateini)
{
  allocatetransetup(transetup, numcells, numcellsint, numfaces, numstates);
  // Only the address is kept, so the flow's set-up must outlive this record.
  transetup.setup = &setup;
  if (cellstateini.data()) settransetupstateiniall(transetup, cellstateini);
  resettranindexedbc(transetup, iscellbdry);
}

void allocatetransetup(transetuptype& transetup, int numcells, int numcellsint, int numfaces, int numstates)
{
  // Clearing first also empties the condition lists, whose rows would otherwise name cells of the
  // former grid.
  deallocatetransetup(transetup);
  transetup.numcells = numcells;
  transetup.numcellsint = numcellsint;
  transetup.numfaces = numfaces;
  transetup.numstates = numstates;
  transetup.cellstateini.allocate(numcells, numstates);
  transetup.cellgradinix.allocate(numcellsint, numstates);
  transetup.cellgradiniy.allocate(numcellsint, numstates);
  transetup.cellbdrytype.allocate(numcells);
  transetup.cellbdryidx.allocate(numcells);
}

void deallocatetransetup(transetuptype& transetup)
{
  for (Array2<double>* table : {&transetup.cellstateini, &transetup.cellgradinix, &transetup.cellgradiniy})
    table->release();
  transetup.cellbdrytype.release();
  transetup.cellbdryidx.release();
  for (trancellbdrytype* list :
       {&transetup.cellbdryintstate, &transetup.cellbdryintflux, &transetup.cellbdryextstate,
        &transetup.cellbdryexteqstate, &transetup.cellbdryextflux, &transetup.cellbdryextgrad})
    *list = {};
}

void defaultstransetup(transetuptype& transetup)
{
  for (Array2<double>* table : {&transetup.cellstateini, &transetup.cellgradinix, &transetup.cellgradiniy})
    table->fill(0);
}

void checktransetup(transetuptype& transetup)
{
  // The cells are gathered first and appended in one go, since append rebuilds the whole value
  // table at each call. The value 1 means the equilibrium state itself. A second call finds
  // nothing to add, because these cells are no longer plain boundary cells. The flow's set-up must
  // be in place.
  std::vector<int> open;
  for (int j = 1; j <= transetup.numcells; ++j)
    if (transetup.cellbdrytype(j) == plainboundarycell &&
        transetup.setup->cellbdrytype(j) != hydraulicsetup::closedcell)
      open.push_back(j);
  if (!open.empty())
    append(transetup, transetup.cellbdryexteqstate, equilibriumcell, {open.data(), int(open.size())}, 1);
}

void resettranindexedbc(transetuptype& transetup, View1<const std::uint8_t> iscellbdry)
{
  for (int j = 1; j <= transetup.cellbdrytype.size(); ++j) {
    // Cells beyond the flags go by the sign of their present kind: -2 becomes -1, and 3 becomes 1.
    const bool isboundary = j <= iscellbdry.size() ? iscellbdry(j) : transetup.cellbdrytype(j) >= 0;
    transetup.cellbdrytype(j) = isboundary ? plainboundarycell : plaininnercell;
  }
  // With place 0 no list row counts any more, though the rows themselves stay.
  transetup.cellbdryidx.fill(0);
}

void writetransetup(const transetuptype& transetup, int fid)
{
  // The number of states is written in two bytes; restarttransetup must read it with the same
  // width.
  transportrestart::writestates<std::int16_t>(fid, "WRITETranSetup", transetup.numcellsint,
                                              transetup.cellstateini);
}

void restarttransetup(transetuptype& transetup, int fid)
{
  transportrestart::readstates<std::int16_t>(fid, "RESTARTTranSetup", transetup.numcellsint,
                                             transetup.cellstateini);
}

void settransetupstateiniall(transetuptype& transetup, View2<const double> stateini)
{
  Array2<double>& table = transetup.cellstateini;
  // A table that already has the right shape is kept, so views into it stay good.
  if (table.rows() != stateini.rows() || table.columns() != stateini.columns())
    table.allocate(stateini.rows(), stateini.columns());
  transporttables::setall<&transetuptype::cellstateini>()(transetup, stateini);
}

void computetransetupstateinisumall(const transetuptype& transetup, View1<double> stateinisum)
{
  // The caller's array may be shorter than the table; then only its leading cells are summed.
  foreachitem(std::min(stateinisum.size(), transetup.cellstateini.rows()),
              [&](int j) { computetransetupstateinisumcell(transetup, stateinisum(j), j); });
}

// The cells and values may be views of the list that they replace.
template <trancellbdrytype transetuptype::*list, trancellkind kind>
void initlist<list, kind>::operator()(transetuptype& transetup, View1<const int> bdrycells,
                                      View2<const double> bdryvals) const
{
  // The new list is built aside and moved in at the end, so the arguments are still readable while
  // they are copied. A cell that was only in the old list keeps its kind and row number, but
  // rowinlist answers 0 for it, as that row is now out of range or names another cell.
  trancellbdrytype fresh;
  append(transetup, fresh, kind, bdrycells, 0);
  for (int row = 1; row <= fresh.numbdrycells; ++row) copyentries(bdryvals.row(row), fresh.bdryvals.row(row));
  transetup.*list = std::move(fresh);
}

template <trancellbdrytype transetuptype::*list, trancellkind kind>
void initlist<list, kind>::operator()(transetuptype& transetup, View1<const int> bdrycells,
                                      double bdryval) const
{
  (*this)(transetup, bdrycells, Array2<double>(bdrycells.size(), transetup.numstates, bdryval));
}

// The bodies of initlist are only in this source file, so each pair of list and kind that the
// header offers must be instantiated here. A new pair without its line fails to link.
template struct initlist<&transetuptype::cellbdryintstate, innerstatecell>;
template struct initlist<&transetuptype::cellbdryintflux, innerfluxcell>;
template struct initlist<&transetuptype::cellbdryextstate, statecell>;
template struct initlist<&transetuptype::cellbdryexteqstate, equilibriumcell>;
template struct initlist<&transetuptype::cellbdryextflux, loadcell>;
template struct initlist<&transetuptype::cellbdryextgrad, stategradientcell>;

void settransetupbdryintstatecell(transetuptype& transetup, int cell, View1<const double> bdryvals)
{
  // Fills the whole row, so bdryvals needs an entry for each state.
  copyentries(bdryvals, innerstatesof(transetup, cell, "SETTranSetupBdryIntStateCell"));
}

void settransetupbdryintstatecellindex(transetuptype& transetup, int cell, int index, double bdryval)
{
  innerstatesof(transetup, cell, "SETTranSetupBdryIntStateCellIndex")(index) = bdryval;
}

} // namespace surface::transportsetup
