// The set-up of a transport system as text: its cards, and its printed block.
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranSetup.h"

namespace surface::transportsetup {

using namespace inputlibrary;
using namespace transportmessengermodule;

namespace {

// Values are kept in the unit of the first state.
struct reading {
  transetuptype& transetup;
  std::string_view units;
};
using card = cardtype<reading>;

void cardinflow(reading& block, int fileunit, const card&)
{
  // Only stored here. Boundary cells get it when inittransetupbdryextstateinflow builds their
  // list.
  block.transetup.stateinflow = readcardscalardouble(fileunit, block.units, block.units);
}

void cardinitialstate(reading& block, int fileunit, const card&)
{
  // One value for all states of all cells, boundary cells included. It overwrites what an earlier
  // card set, so the order of the cards matters.
  settransetupstateiniconstant(block.transetup, readcardscalardouble(fileunit, block.units, block.units));
}

void cardinitialstates(reading& block, int fileunit, const card&)
{
  // The array's size tells the reader how many values to expect. Each then fills one column: with
  // two states, 5 and 8 give every cell 5 for the first and 8 for the second.
  Array1<double> states(block.transetup.numstates);
  readcardarraydouble(fileunit, block.units, block.units, states);
  settransetupstateinistates(block.transetup, states);
}

// Only its own end card ends a series, or the end of the file, which has no name.
void skipseries(reading&, int fileunit, const card&)
{
  std::string cardname;
  int status;
  // Lines of the series are read as cards and dropped. An end of file that still brings a name is
  // a last line without a line break behind it, so the loop reads once more and stops at the empty
  // name.
  do status = readcard(fileunit, cardname);
  while (status != endofblock && !(status == endoffile && cardname.empty()));
}

// Names parted by commas share one handler. Time series are passed over, not stored.
constexpr card cards[] = {{"INFLOW_STATE", cardinflow},
                          {"INITIAL_STATE", cardinitialstate},
                          {"INITIAL_STATES", cardinitialstates},
                          {"CONCENTRATION_BEGIN,CONC_BEGIN,CONC_SERIES_BEGIN,CONCENTRATION_TIME_SERIES_BEGIN,"
                           "FRACTIONAL_LOAD_TIME_SERIES_BEGIN,LOAD_TIME_SERIES_BEGIN,LOAD_SERIES_BEGIN",
                           skipseries}};

void printcount(const trancellbdrytype& list, std::string_view kind)
{
  // An empty list leaves no trace in the printout.
  if (list.numbdrycells < 1) return;
  messagetranmsggen("      " + std::string(kind) + " Boundary Condition:");
  messagetranmsgint4("        Number of cells: ", list.numbdrycells);
}

// Cells count from 0, as the host's do.
void printvalues(const trancellbdrytype& list, const trancontroltype& trancontrol, std::string_view heading)
{
  // Goes through the rows as they stand, including one whose cell has since been taken over by
  // another condition. Cell 1 is printed as 0.
  for (int row = 1; row <= list.numbdrycells; ++row) {
    messagetranmsggen(heading);
    for (int s = 1; s <= list.bdryvals.columns(); ++s)
      messagetranmsgstr("          " + integer(list.bdrycells(row) - 1, 6) + " " +
                            decimal(list.bdryvals(row, s), 10, 3),
                        trancontrol.unitsstate(s));
  }
}

} // namespace

int readtransetup(transetuptype& transetup, const trancontroltype& trancontrol, int fileunit)
{
  // The record must be allocated before this, because the handlers fill its state table and rely
  // on numstates.
  reading block{transetup, trancontrol.unitsstate(1)};
  return readcards(block, fileunit, cards, {"READTranSetup: Could not find card: "});
}

void printtransetup(const transetuptype& transetup, const trancontroltype& trancontrol)
{
  // The internal lists are printed with their values, the external ones only with their number of
  // cells.
  messagetranmsggen("    Transport Setup:");
  printcount(transetup.cellbdryintstate, "Internal State (Dirichlet)");
  printvalues(transetup.cellbdryintstate, trancontrol, "        Cell      State     Units");
  printcount(transetup.cellbdryintflux, "Internal Flux");
  printvalues(transetup.cellbdryintflux, trancontrol, "        Cell     Flux    Units (x ft^3/s)");
  printcount(transetup.cellbdryexteqstate, "External Equilibrium");
  printcount(transetup.cellbdryextstate, "External State (Dirichlet)");
  printcount(transetup.cellbdryextflux, "External Flux");
}

} // namespace surface::transportsetup
