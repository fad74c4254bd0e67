/*
 * Keeps the boundary conditions of a region: for each cell and face a kind, and its place in the
 * list of that kind, which is also the place of its values. The setter of a kind makes the items
 * of its old list plain, copies the new list, marks its items and sizes the value arrays to match.
 * The arrays of kinds and places must be allocated before that. A cell or face holds one kind at a
 * time, so the setter called last wins.
 */
#include "Solver/src/Setup/HydraulicSetup.h"

#include "Common/src/Copies.h"
#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Common/src/Process.h"

namespace surface::hydraulicsetup {

namespace {

// The kind is only a tag here: its type picks the arrays of the cells or of the faces, so that the
// templates below serve both.
Array1<std::int8_t>& kinds(hydraulicsetuptype& setup, cellkind) { return setup.cellbdrytype; }
Array1<std::int8_t>& kinds(hydraulicsetuptype& setup, facekind) { return setup.facebdrytype; }
Array1<int>& places(hydraulicsetuptype& setup, cellkind) { return setup.cellbdryidx; }
Array1<int>& places(hydraulicsetuptype& setup, facekind) { return setup.facebdryidx; }

// What a cell or face of the kind is without its condition.
cellkind plain(cellkind kind) { return kind < 0 ? innercell : closedcell; }
facekind plain(facekind) { return plainface; }

template <class Kind>
void leave(hydraulicsetuptype& setup, Kind kind, View1<const int> items)
{
  for (const int item : items) {
    // The item turns plain whatever kind it holds by now, even one that another setter gave it
    // since.
    kinds(setup, kind)(item) = plain(kind);
    places(setup, kind)(item) = 0;
  }
}

template <class Kind>
void enter(hydraulicsetuptype& setup, Kind kind, View1<const int> items)
{
  for (int i = 1; i <= items.size(); ++i) {
    // Places count from 1, as 0 means none: the list {7, 3} gives 7 the place 1 and 3 the place 2.
    // An item listed twice keeps its later place.
    kinds(setup, kind)(items(i)) = kind;
    places(setup, kind)(items(i)) = i;
  }
}

template <class Kind>
void replace(hydraulicsetuptype& setup, Kind kind, Array1<int>& list, View1<const int> items)
{
  // The old items must leave while the list still names them. Going from {4, 9} to {9, 12} makes 4
  // plain, then enters 9 at place 1 and 12 at place 2.
  leave(setup, kind, list);
  list = copyof(items);
  enter(setup, kind, list);
}

void copytable(Array2<int>& copy, View2<const int> table, int boundaries, std::string_view fault)
{
  copy.release();
  if (!table.data()) return;
  // Having no table is allowed and leaves the copy empty, but one of another shape stops the
  // process, as the raw copy below counts on 2 x boundaries numbers.
  if (table.rows() != boundaries || table.columns() != 2) {
    printline("ERROR: SETHydraulicsFaceBdryFmRC: ", fault);
    stopprocess();
  }
  copy.allocate(boundaries, 2);
  std::copy_n(table.data(), 2 * boundaries, copy.data());
}

void emptykinds(hydraulicsetuptype& setup)
{
  sethydraulicsintbdryflow(setup);
  sethydraulicsintbdryflowdrop(setup);
  sethydraulicsextbdryh(setup);
  sethydraulicsextbdryflow(setup);
  sethydraulicsextbdrygrad(setup);
  sethydraulicsextbdryfgrad(setup);
  sethydraulicsextbdryigrad(setup);
  sethydraulicsextbdryflowvel(setup);
  sethydraulicsextbdryratc(setup);
  sethydraulicsextbdrypipeoutlet(setup);
  sethydraulicsfacebdryhdr(setup);
  sethydraulicsfacebdryhul(setup);
  sethydraulicsfacebdryflow(setup);
  sethydraulicsfacebdryratc(setup);
  sethydraulicsfacebdryfmrc(setup);
  sethydraulicsfacebdryinln(setup);
  sethydraulicsintbdrypump(setup);
  sethydraulicsfacebdrylatr(setup);
  sethydraulicsfacebdryec(setup);
  sethydraulicsfacebdryminorloss(setup);
  sethydraulicsfacebdrypnjnct(setup);
}

} // namespace

void inithydraulicsetup(hydraulicsetuptype& setup, View1<const int> facefrombdrycell,
                        View1<const std::uint8_t> iscellbdry, int numcells, int numfaces, int numsides,
                        bool allocateinivel, bool allocateintbdryflow, bool allocatefacebdrywfrc)
{
  allocatehydraulicsetup(setup, numcells, numfaces, numsides, allocateinivel, allocateintbdryflow,
                         allocatefacebdrywfrc);
  setup.cellinih.fill(largestnumber);
  setup.faceinivel.fill(largestnumber);
  setup.faceiniarea.fill(largestnumber);
  resethydraulicindexedbc(setup, iscellbdry);
  // Allocation starts the whole setup afresh, so this must come after it.
  setup.facefrombdrycell = facefrombdrycell;
}

void allocatehydraulicsetup(hydraulicsetuptype& setup, int numcells, int numfaces, int numsides,
                            bool allocateinivel, bool allocateintbdryflow, bool allocatefacebdrywfrc)
{
  deallocatehydraulicsetup(setup);
  setup.cellinih.allocate(numcells);
  setup.cellbdrytype.allocate(numcells);
  setup.cellbdryidx.allocate(numcells);
  setup.facebdrytype.allocate(numfaces + numsides);
  setup.facebdryidx.allocate(numfaces + numsides);
  if (allocateinivel) {
    setup.faceinivel.allocate(numfaces);
    setup.faceiniarea.allocate(numfaces);
  }
  if (allocateintbdryflow) setup.cellintbdryflow.allocate(numcells);
  if (allocatefacebdrywfrc) setup.facebdrywfrc.allocate(numfaces);
  emptykinds(setup);
}

void deallocatehydraulicsetup(hydraulicsetuptype& setup) { setup = {}; }

void resethydraulicindexedbc(hydraulicsetuptype& setup, View1<const std::uint8_t> iscellbdry)
{
  for (int j = 1; j <= setup.cellbdrytype.size(); ++j) {
    std::int8_t& kind = setup.cellbdrytype(j);
    // Without iscellbdry each cell stays on the side that its present kind shows. Arrays just
    // allocated are zero, so each cell then becomes closed.
    const bool external = iscellbdry.empty() ? kind >= 0 : iscellbdry(j) != 0;
    kind = external ? closedcell : innercell;
  }
  setup.facebdrytype.fill(plainface);
  // New arrays are zero, and weigh nothing until a boundary writes to them.
  setup.cellbdryidx.allocate(setup.cellbdryidx.size());
  setup.facebdryidx.allocate(setup.facebdryidx.size());
  // The lists still name their old items; left so, the next setter would make those plain again,
  // whatever they had become.
  emptykinds(setup);
}

void sethydraulicsintbdrynone(hydraulicsetuptype& setup, View1<const int> bccells)
{
  // Only the marks go: the lists and their values keep their length, so the places of other items
  // stay right.
  leave(setup, innercell, bccells);
}

void sethydraulicsextbdrynone(hydraulicsetuptype& setup, View1<const int> bccells)
{
  leave(setup, closedcell, bccells);
}

void sethydraulicsfacebdrynone(hydraulicsetuptype& setup, View1<const int> bcfaces)
{
  leave(setup, plainface, bcfaces);
}

template <class Kind>
void kindsetter<Kind>::operator()(hydraulicsetuptype& setup, View1<const int> items) const
{
  replace(setup, kind, setup.*list, items);
  // The list and the value arrays are given as pointers to members, so one body serves many kinds;
  // a null pointer is a slot without an array.
  for (const auto value : values)
    if (value) (setup.*value).allocate((setup.*list).size());
}
template struct kindsetter<cellkind>;
template struct kindsetter<facekind>;

void sethydraulicsextbdryflowvel(hydraulicsetuptype& setup, View1<const int> bccells,
                                 View1<const int> bcfaces)
{
  // Too few faces drop the whole condition, so the old cells still leave but none enter; spare
  // faces are ignored.
  if (bcfaces.size() < bccells.size()) bccells = {};
  const int num = bccells.size();
  Array2<int> columns(2, num);
  Array2<double> values(3, num);
  for (int i = 1; i <= num; ++i) {
    columns(1, i) = bccells(i);
    columns(2, i) = bcfaces(i);
    values(3, i) = unsetnumber;
  }
  const Array2<int>& old = setup.cellextbdryflowvelcellface;
  // The list is a table here, with the cell in row 1 and the face in row 2, so replace can't
  // serve. part(1, 1) takes the cell alone, and this must run before the member behind old is
  // overwritten below.
  for (int i = 1; i <= old.columns(); ++i) leave(setup, flowvelocitycell, old.column(i).part(1, 1));
  enter(setup, flowvelocitycell, bccells);
  setup.cellextbdryflowvelcellface = std::move(columns);
  // Copy first, then move: the other order would copy from an array already given away.
  setup.cellextbdryflowvelval = values;
  setup.cellextbdryflowvelinival = std::move(values);
}

void sethydraulicsextbdryratc(hydraulicsetuptype& setup, View1<const int> bccells, View1<const int> bccurves)
{
  // Lists of unequal length can't be paired, so both count as empty and the old condition is
  // cleared.
  if (bccurves.size() != bccells.size()) bccells = bccurves = {};
  replace(setup, ratingcurvecell, setup.cellextbdryratccell, bccells);
  setup.cellextbdryratccurve = copyof(bccurves);
  setup.cellextbdryratcval.allocate(bccurves.size());
  setup.cellextbdryratcinival.allocate(bccurves.size());
}

void sethydraulicsfacebdrylatr(hydraulicsetuptype& setup, View1<const int> bcfaces, View1<const int> bcstrucs)
{
  if (bcstrucs.size() != bcfaces.size()) bcfaces = bcstrucs = {};
  replace(setup, lateralface, setup.facebdrylatrface, bcfaces);
  setup.facebdrylatrstruc = copyof(bcstrucs);
  setup.facebdrylatrval.allocate(bcstrucs.size());
  setup.facebdrylatrgradvalup.allocate(bcstrucs.size());
  setup.facebdrylatrgradvaldn.allocate(bcstrucs.size());
}

void sethydraulicsextbdrypipeoutlet(hydraulicsetuptype& setup, View1<const int> bccells)
{
  replace(setup, pipeoutletcell, setup.cellextbdrypipeoutletcell, bccells);
  setup.cellextbdrypipeoutletval.allocate(bccells.size());
  setup.cellextbdrypipeoutlettype.allocate(bccells.size());
}

void sethydraulicsfacebdrypnjnct(hydraulicsetuptype& setup, View1<const int> bcfaces)
{
  replace(setup, junctionface, setup.facebdrypnjnctface, bcfaces);
  // The facebdryidx of a junction face is the index into these three.
  setup.facebdrypnjnctslope.allocate(bcfaces.size());
  setup.facebdrypnjnctval.allocate(bcfaces.size());
  setup.facebdrypnjnctflag.allocate(bcfaces.size());
}

void sethydraulicsfacebdryec(hydraulicsetuptype& setup, View1<const int> bcfaces)
{
  // These faces get no kind and no place, so they can carry another condition at the same time.
  setup.facebdryecfrcface = copyof(bcfaces);
  setup.facebdryecfrccoef.allocate(2, bcfaces.size());
}

void sethydraulicsfacebdryminorloss(hydraulicsetuptype& setup, View1<const int> bcfaces)
{
  setup.facebdryminorlossface = copyof(bcfaces);
  setup.facebdryminorlosscoef.allocate(bcfaces.size());
}

void sethydraulicsfacebdryfmrc(hydraulicsetuptype& setup, View1<const int> bcfaces,
                               View2<const int> bcfaceinfo, View1<const int> bcfacesall,
                               View2<const int> bcfaceinfoall, View1<const int> bccellsall,
                               View2<const int> bccellinfoall)
{
  const int boundaries = bcfaceinfo.rows();
  if (boundaries > 0)
    copytable(setup.infofacesbdryfmrc, bcfaceinfo, boundaries, "Problem setting infoFacesBdryFmRC");
  // A table with rows sets both table and count, and no table sets the count to 0; one that has
  // data but no rows leaves both as they were.
  if (boundaries > 0 || !bcfaceinfo.data()) setup.numbdryfmrc = boundaries;
  copytable(setup.infofacesbdryfmrcall, bcfaceinfoall, boundaries, "Invalid size for BC rating curve faces");
  copytable(setup.infocellsbdryfmrcall, bccellinfoall, boundaries, "Invalid size for BC rating curve cells");

  setup.facebdryfmrcface = copyof(bcfaces);
  // Kinds, places and values go by the full lists; bcfaces is only stored.
  replace(setup, curvezoneface, setup.facebdryfmrcfaceall, bcfacesall);
  replace(setup, curvezonecell, setup.cellbdryfmrccellall, bccellsall);
  const int num = bcfacesall.size();
  setup.facebdryfmrcval.allocate(num, 1);
  setup.facebdryfmrcgradvalup.allocate(num);
  setup.facebdryfmrcgradvaldn.allocate(num);
  setup.facebdryfmrcfrictcoeff.allocate(num, unsetnumber);
}

} // namespace surface::hydraulicsetup
