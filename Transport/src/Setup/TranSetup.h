// The problem that a transport system solves: its states at the start of the step, and its boundaries.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"
#include "Transport/src/Setup/TranTables.h"

#include <cstdint>

namespace surface {

struct hydraulicsetuptype;
struct trancontroltype;

// The cells of one kind of boundary. A row counts only while its cell's kind and place name it.
struct trancellbdrytype {
  int numbdrycells = 0;
  Array1<int> bdrycells;
  Array2<double> bdryvals; // rows x states
};

struct tranfacebdrytype {
  int numbdryfaces = 0;
  Array1<int> bdryfaces;
  Array2<double> bdryvals;
};

struct transetuptype {
  int idx = 0;
  Text<16> name;
  int numcells = 0;
  int numcellsint = 0;
  int numfaces = 0;
  int numstates = 0;

  // At the start of the step; before the first, the initial condition.
  Array2<double> cellstateini; // all cells x states
  Array2<double> cellgradinix; // internal cells x states
  Array2<double> cellgradiniy;

  Array1<std::int8_t> cellbdrytype; // see transportsetup::trancellkind
  Array1<int> cellbdryidx;          // row in the list of that kind, 0 without one
  double stateinflow = 0;

  trancellbdrytype cellbdryintstate;   // state of the water that an internal inflow brings
  trancellbdrytype cellbdryintflux;    // only reported
  trancellbdrytype cellbdryextstate;   // state of the water that enters
  trancellbdrytype cellbdryexteqstate; // the same as a multiple of the inner cell's equilibrium state
  trancellbdrytype cellbdryextflux;    // load that enters: state times ft3/s
  trancellbdrytype cellbdryextgrad;    // rise of the state from the boundary cell inwards, per ft
  tranfacebdrytype facebdrystate;
  tranfacebdrytype facebdryflux;

  const hydraulicsetuptype* setup = nullptr; // the flow's boundaries
};

namespace transportsetup {

// Negative kinds are internal cells. Only -1 and 1 mean the same as the flow's kinds.
enum trancellkind : std::int8_t {
  innerfluxcell = -3,
  innerstatecell = -2,
  plaininnercell = -1,
  plainboundarycell = 1, // nothing passes
  statecell = 2,
  equilibriumcell = 3,
  loadcell = 4,
  stategradientcell = 5
};

// Without initial states they are 0.
void inittransetup(transetuptype& transetup, const hydraulicsetuptype& setup,
                   View1<const std::uint8_t> iscellbdry, int numcells, int numcellsint, int numfaces,
                   int numstates, View2<const double> cellstateini = {});
void allocatetransetup(transetuptype& transetup, int numcells, int numcellsint, int numfaces, int numstates);
// Of the arrays over cells and of the lists.
void deallocatetransetup(transetuptype& transetup);
void defaultstransetup(transetuptype& transetup);
// Cells that are open to the flow and have no condition join the equilibrium boundary.
void checktransetup(transetuptype& transetup);
// Takes the condition from every cell. Without flags, boundary cells stay boundary cells.
void resettranindexedbc(transetuptype& transetup, View1<const std::uint8_t> iscellbdry = {});

// Reads the block of cards that the file stands at. Answers as inputlibrary::readcard does at its last line.
int readtransetup(transetuptype& transetup, const trancontroltype& trancontrol, int fileunit);
void printtransetup(const transetuptype& transetup, const trancontroltype& trancontrol);
// The initial states as restart records. A failure ends the process.
void writetransetup(const transetuptype& transetup, int fid);
void restarttransetup(transetuptype& transetup, int fid);

// Initial states

inline constexpr transporttables::setall<&transetuptype::cellstateini> settransetupstateiniconstant,
    settransetupstateinistates;
inline constexpr transporttables::setstate<&transetuptype::cellstateini> settransetupstateiniindex;
// Takes the shape too.
void settransetupstateiniall(transetuptype& transetup, View2<const double> stateini);
inline void settransetupstateinicell(transetuptype& transetup, int cell, View1<const double> stateini)
{
  transporttables::copyentries(stateini, transetup.cellstateini.row(cell));
}
inline void settransetupstateinicellconst(transetuptype& transetup, int cell, double stateini)
{
  transetup.cellstateini.row(cell).fill(stateini);
}
inline void settransetupstateinicellindex(transetuptype& transetup, int cell, int index, double stateini)
{
  transetup.cellstateini(cell, index) = stateini;
}

inline constexpr transporttables::getall<&transetuptype::cellstateini> gettransetupstateiniall;
inline constexpr transporttables::getstate<&transetuptype::cellstateini> gettransetupstateiniindex;
inline constexpr transporttables::getrow<&transetuptype::cellstateini> gettransetupstateinicell,
    gettransetupstateinicellindex;

// Over the states.
inline void computetransetupstateinisumcell(const transetuptype& transetup, double& stateinisum, int cell)
{
  stateinisum = transporttables::rowsum(transetup.cellstateini, cell);
}
void computetransetupstateinisumall(const transetuptype& transetup, View1<double> stateinisum);

// Boundaries

// Replaces a whole list. The values have a row for each cell, or are one for all.
template <trancellbdrytype transetuptype::*list, trancellkind kind>
struct initlist {
  void operator()(transetuptype& transetup, View1<const int> bdrycells, View2<const double> bdryvals) const;
  void operator()(transetuptype& transetup, View1<const int> bdrycells,
                  double bdryval = kind == equilibriumcell ? 1 : 0) const;
};
inline constexpr initlist<&transetuptype::cellbdryintstate, innerstatecell> inittransetupbdryintstate;
inline constexpr initlist<&transetuptype::cellbdryintflux, innerfluxcell> inittransetupbdryintflux;
inline constexpr initlist<&transetuptype::cellbdryextstate, statecell> inittransetupbdryextstateconstant,
    inittransetupbdryextstatevariable;
inline constexpr initlist<&transetuptype::cellbdryexteqstate, equilibriumcell> inittransetupbdryexteqstate;
inline constexpr initlist<&transetuptype::cellbdryextflux, loadcell> inittransetupbdryextflux;
inline constexpr initlist<&transetuptype::cellbdryextgrad, stategradientcell> settransetupbdryextgrad;
inline void inittransetupbdryextstateinflow(transetuptype& transetup, View1<const int> bdrycells)
{
  inittransetupbdryextstateconstant(transetup, bdrycells, transetup.stateinflow);
}

// A cell that isn't in the list ends the process.
void settransetupbdryintstatecell(transetuptype& transetup, int cell, View1<const double> bdryvals);
void settransetupbdryintstatecellindex(transetuptype& transetup, int cell, int index, double bdryval);
inline void settransetupbdryinflowstateconstant(transetuptype& transetup, double bdryval)
{
  transetup.cellbdryextstate.bdryvals.fill(bdryval);
}

// Views that are good until their list is replaced or grows.
template <auto list, auto array>
struct oflist {
  auto operator()(auto& transetup) const { return (transetup.*list.*array).view(); }
};
template <auto list>
using cellsof = oflist<list, &trancellbdrytype::bdrycells>;
template <auto list>
using valuesof = oflist<list, &trancellbdrytype::bdryvals>;
inline constexpr valuesof<&transetuptype::cellbdryintstate> gettransetupbdryintstatevals;
inline constexpr valuesof<&transetuptype::cellbdryintflux> gettransetupbdryintfluxvals;
inline constexpr cellsof<&transetuptype::cellbdryextstate> gettransetupbdryextstatecells;
inline constexpr valuesof<&transetuptype::cellbdryextstate> gettransetupbdryextstatevals;
inline constexpr cellsof<&transetuptype::cellbdryextflux> gettransetupbdryextfluxcells;
inline constexpr valuesof<&transetuptype::cellbdryextflux> gettransetupbdryextfluxvals;
inline constexpr cellsof<&transetuptype::cellbdryextgrad> gettransetupbdryextgradcells;
inline constexpr valuesof<&transetuptype::cellbdryextgrad> gettransetupbdryextgradvals;

inline bool istransetupopenboundarycell(const transetuptype& transetup, int j)
{
  return j > transetup.numcellsint && transetup.cellbdrytype(j) != plainboundarycell;
}

// The cell's row in this list of this kind; 0 when it has none that counts.
inline int rowinlist(const transetuptype& transetup, const trancellbdrytype& list, trancellkind kind, int j)
{
  const int row = transetup.cellbdryidx(j);
  const bool isnamed = transetup.cellbdrytype(j) == kind && row >= 1 && row <= list.numbdrycells;
  return isnamed && list.bdrycells(row) == j ? row : 0;
}

} // namespace transportsetup
} // namespace surface
