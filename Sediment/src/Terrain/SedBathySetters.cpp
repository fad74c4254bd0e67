/*
 * Checks what a caller passes in and writes it into the sediment bed: elevations, hard bottoms and
 * the list of pass-through cells. A public function usually makes a setter with its own name,
 * which tests numbers and lengths and hands back views of a cell or face; what is written through
 * these lands in the arrays of sedbathy. Only setsedbathybathcellbedelevationarray_r goes on to
 * the flow's tables, and there all cells must be done before the faces. Input cards lead to two of
 * the same setters by way of readsedbathy.
 */
#include "Sediment/src/Terrain/SedBathySetters.h"

#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyChange.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedbathymodule {

namespace {

// The tests of one setter's arguments; a failed one stops the run in that setter's name.
struct setter {
  std::string_view name;

  void expect(bool holds, std::string_view what, int value) const
  {
    if (!holds)
      sedmessengermodule::errorsedmsgint4(std::string(name) + ": Invalid " + std::string(what) + ": ", value);
  }
  // Answers the number it has tested, so that a call can stand as the index itself and the test
  // comes before the access. With a count of 5, both 0 and 6 fail.
  int number(std::string_view what, int i, int count) const
  {
    expect(i >= 1 && i <= count, what, i);
    return i;
  }
  void length(bool fits, int size) const { expect(fits, "array length", size); }

  // The result is a copy, but a copy of views: callers change the bed through it.
  sedbathycelltype cell(const sedbathytype& sedbathy, int j) const
  {
    return sedbathy.cells(number("cell", j, sedbathy.numcellsint));
  }
  sedbathyfacetype face(sedbathytype& sedbathy, int k) const
  {
    // This comes before the number of faces is used as a limit, and it is why sedbathy cannot be
    // constant here as it is in cell().
    completesedbathy(sedbathy);
    return sedbathy.faces(number("face", k, sedbathy.numfaces));
  }

  void setone(View1<double> target, double value, int i) const
  {
    target(number("subregion", i, target.size())) = value;
  }
  void setall(View1<double> target, View1<const double> values) const
  {
    // The copy below runs to the end of the values without a look at the target, so the two
    // lengths must agree first.
    length(values.size() == target.size(), values.size());
    std::copy(values.begin(), values.end(), target.begin());
  }
  // The array must reach the last place of the numbering.
  void expectplaces(View1<const float> values, View1<const int> start) const
  {
    // The last entry of start is one past the last place. With starts 1, 4 and 6 there are five
    // places, so an array of five or more values will do, and what lies beyond the fifth is not
    // used.
    length(values.size() >= start(start.size()) - 1, values.size());
  }
};

void takeplaces(View1<double> target, bathyindextype places, View1<const float> values)
{
  // The target counts from 1 within its cell, while idx gives the place of that entry in the array
  // of the whole region.
  for (int i = 1; i <= target.size(); ++i) target(i) = values(places.idx(i));
}

// What the hard-bottom setters need of a cell or a face.
struct ground {
  View1<const double> zb;
  View1<double> hardzb;
  // Neither constructor is explicit, so a cell or a face can be passed straight to the functions
  // below, which then serve both.
  ground(const sedbathycelltype& cell) : zb(cell.subcellzb), hardzb(cell.subcellhardzb) {}
  ground(const sedbathyfacetype& face) : zb(face.subfacezb), hardzb(face.subfacehardzb) {}
};

void sethardbottom(ground place, double zbhard)
{
  // A value that is no hard bottom leaves the former one in place; it does not clear it.
  if (ishardbottom(zbhard)) place.hardzb.fill(zbhard);
}

void sethardbottoms(setter caller, ground place, View1<const double> hardzb)
{
  caller.length(hardzb.size() == place.hardzb.size(), hardzb.size());
  // One hard bottom among the values is enough for all to be copied, with those that are none. If
  // there is not one, the place keeps what it had. The length is tested in both cases.
  if (std::any_of(hardzb.begin(), hardzb.end(), ishardbottom)) caller.setall(place.hardzb, hardzb);
}

void sethardbottomdepth(ground place, double depth)
{
  // Measured from the bed as it is at this call: a bed at 12 and a depth of 3 give 9. If the bed
  // moves later, the hard bottom does not follow.
  for (int i = 1; i <= place.zb.size(); ++i) place.hardzb(i) = place.zb(i) - depth;
}

// Hands take() each cell or face that is given a hard bottom, lists these, and answers their number.
template <class Take>
int takehardbottoms(setter caller, View1<const double> hardzb, View1<int> list, const Take& take)
{
  // Fewer values than places are allowed; the cells or faces beyond them are then neither changed
  // nor listed.
  caller.length(hardzb.size() <= list.size(), hardzb.size());
  int count = 0;
  for (int i = 1; i <= hardzb.size(); ++i) {
    if (!ishardbottom(hardzb(i))) continue;
    // The list is written from its start. Hard bottoms at 2 and 5 alone give the entries 2 and 5
    // and the answer 2; entries after these are left over and do not count.
    list(++count) = i;
    take(i);
  }
  return count;
}

int listall(View1<int> list)
{
  for (int i = 1; i <= list.size(); ++i) list(i) = i;
  return list.size();
}

// Shared by the card and the setter, so that a wrong number is reported under one name whichever
// way it came.
constexpr setter passthroughsetter = {"SETSedBathyPassThroughCells"};

// The card gives the number of cells, then the cells.
void cardpassthrough(sedbathytype& sedbathy, int fileunit, const cardtype<sedbathytype>&)
{
  const int numpass = inputlibrary::readcardinteger4(fileunit);
  // Tested before the number sets the size of an array.
  passthroughsetter.expect(numpass >= 0 && numpass <= sedbathy.numcellsint, "number of cells", numpass);
  // The array has room for the count as well, since it comes first on the card. For 2, 7, 9 the
  // cells are entries 2 to 3, which are 7 and 9.
  Array1<int> numbers(numpass + 1);
  inputlibrary::readcardarrayinteger4(fileunit, numbers);
  setsedbathypassthroughcells(sedbathy, numpass, numbers.view().part(2, numpass + 1));
}

constexpr cardtype<sedbathytype> cards[] = {
    {"HARD_BOTTOM_CONSTANT,HARD_BOTTOM", inputlibrary::cardnumber<setsedbathyhardbottomelevationconst>, "ft"},
    {"PASS_THROUGH_CELLS", cardpassthrough}};

} // namespace

int readsedbathy(sedbathytype& sedbathy, int fileunit)
{
  return inputlibrary::readcards(
      sedbathy, fileunit, cards,
      {"READSedBathy: Could not find card: ", "READSedBathy: Unexpected end of file reading card: "},
      sedmessengermodule::warningsedmsgstr);
}

void setsedbathysubcellbedelevationcellsubregion(sedbathytype& sedbathy, double subcellzb, int cell,
                                                 int subregion)
{
  // Changes the sub-region's elevation alone. The mean of the cell and the flow's tables are not
  // renewed here.
  const setter caller = {"SETSedBathySubcellBedElevationCellSubregion"};
  caller.setone(caller.cell(sedbathy, cell).subcellzb, subcellzb, subregion);
}

void setsedbathycellsubbedelevationsubregion(const sedbathycelltype& sedbathycell, double subcellzb,
                                             int subregion)
{
  // The caller already holds the cell's views, so only the sub-region's number is left to test.
  setter{"SETSedBathyCellSubBedElevationSubregion"}.setone(sedbathycell.subcellzb, subcellzb, subregion);
}

void setsedbathysubcellbedelevationcell(sedbathytype& sedbathy, View1<const double> subcellzb, int cell)
{
  const setter caller = {"SETSedBathySubcellBedElevationCell"};
  caller.setall(caller.cell(sedbathy, cell).subcellzb, subcellzb);
}

void setsedbathycellsubbedelevation(const sedbathycelltype& sedbathycell, View1<const double> subcellzb)
{
  setter{"SETSedBathyCellSubBedElevation"}.setall(sedbathycell.subcellzb, subcellzb);
}

void setsedbathysubcellbedelevationarray_r(sedbathytype& sedbathy, View1<const float> subcellzbarray)
{
  setter{"SETSedBathySubcellBedElevationArray"}.expectplaces(subcellzbarray, sedbathy.slotstart);
  for (int j = 1; j <= sedbathy.numcellsint; ++j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    takeplaces(cell.subcellzb, cell.slots, subcellzbarray);
  }
}

void setsedbathysubfacebedelevationarray_r(sedbathytype& sedbathy, View1<const float> subfacezbarray)
{
  completesedbathy(sedbathy);
  setter{"SETSedBathySubfaceBedElevationArray"}.expectplaces(subfacezbarray, sedbathy.subsegmentstart);
  // The sub-segments are stored in the order of their numbering, so one copy serves all faces and
  // no idx is needed.
  std::copy_n(subfacezbarray.begin(), sedbathy.subfacezb.size(), sedbathy.subfacezb.begin());
}

void setsedbathybathcellbedelevationarray_r(sedbathytype& sedbathy, View1<const float> bathcellbedchange)
{
  completesedbathy(sedbathy);
  const setter caller = {"SETSedBathyBathCellBedElevationArray"};
  // Despite the argument's name, its values are used as elevations and not added to the old ones.
  caller.expectplaces(bathcellbedchange, sedbathy.rowstart);
  for (int j = 1; j <= sedbathy.numcellsint; ++j) {
    const bathyindextype rows = sedbathy.bathyindexcells(j);
    Array1<double> elevations(rows.num);
    takeplaces(elevations, rows, bathcellbedchange);
    // Every comparison with a NaN is false, so poolascending would pass over it and it would
    // spread to the volumes. The whole cell is tested before its table is touched.
    for (const double elevation : elevations) caller.expect(std::isfinite(elevation), "elevation at cell", j);
    replacecellelevations(sedbathy, j, elevations);
  }
  bathymetry& bathygeom = sedbathy.geom2d->bathygeom;
  // A face must not lie below either of its cells, so no face is rebuilt until the last cell has
  // its elevations.
  foreachstaleface(sedbathy, [&](int k) { updatehydrobathyfromsedbathyface(bathygeom, sedbathy, k); });
  announcetablechange(bathygeom, sedbathy);
}

void setsedbathypassthroughcells(sedbathytype& sedbathy, int numpass, View1<const int> idpasscell)
{
  passthroughsetter.expect(numpass >= 0 && numpass <= idpasscell.size(), "number of cells", numpass);
  Array1<int> cells(numpass);
  for (int i = 1; i <= numpass; ++i)
    cells(i) = passthroughsetter.number("cell", idpasscell(i), sedbathy.numcellsint);
  sedbathy.numpass = numpass;
  sedbathy.idpasscell = std::move(cells);
}

void setsedbathyhardbottomelevationconst(sedbathytype& sedbathy, double zbhard)
{
  completesedbathy(sedbathy);
  // No test for a hard bottom is made, and every cell and face is listed even if the value is
  // none.
  sedbathy.subcellhardzb.fill(zbhard);
  sedbathy.subfacehardzb.fill(zbhard);
  sedbathy.numhardcells = listall(sedbathy.idhardcell);
  sedbathy.numhardfaces = listall(sedbathy.idhardface);
}

void setsedbathycellhardbottomelevationall(sedbathytype& sedbathy, View1<const double> cellhardzb)
{
  // The list is made anew at each call. A cell that is given no hard bottom keeps its former
  // elevations but is not in the list that this leaves.
  sedbathy.numhardcells =
      takehardbottoms({"SETSedBathyCellHardBottomElevationAll"}, cellhardzb, sedbathy.idhardcell, [&](int j) {
        sedbathy.cellhardzb(j) = cellhardzb(j);
        sethardbottom(sedbathy.cells(j), cellhardzb(j));
      });
}

void setsedbathycellhardbottomelevationsubcell(sedbathytype& sedbathy, int cell,
                                               View1<const double> subcellhardzb)
{
  const setter caller = {"SETSedBathyCellHardBottomElevationSubcell"};
  // Neither the list of hard cells nor their number changes here; only the elevations do.
  sethardbottoms(caller, caller.cell(sedbathy, cell), subcellhardzb);
}

void setsedbathycellhardbottomelevationcell(sedbathytype& sedbathy, int cell, double zbhard)
{
  sethardbottom(setter{"SETSedBathyCellHardBottomElevationCell"}.cell(sedbathy, cell), zbhard);
}

void setsedbathycellhardbottomsurface(sedbathytype& sedbathy, int cell)
{
  // A depth of 0 puts the hard bottom at the bed itself, sub-region by sub-region, so nothing lies
  // above it at this moment.
  sethardbottomdepth(setter{"SETSedBathyCellHardBottomSurface"}.cell(sedbathy, cell), 0);
}

void setsedbathycellhardbottomdepth(sedbathytype& sedbathy, int cell, double depth)
{
  sethardbottomdepth(setter{"SETSedBathyCellHardBottomDepth"}.cell(sedbathy, cell), depth);
}

void setsedbathyfacehardbottomelevationall(sedbathytype& sedbathy, View1<const double> facehardzb)
{
  // Needed before the faces and their list are used, because this setter does not go through
  // setter::face.
  completesedbathy(sedbathy);
  sedbathy.numhardfaces =
      takehardbottoms({"SETSedBathyFaceHardBottomElevationAll"}, facehardzb, sedbathy.idhardface,
                      [&](int k) { sethardbottom(sedbathy.faces(k), facehardzb(k)); });
}

void setsedbathyfacehardbottomelevationsubface(sedbathytype& sedbathy, int face,
                                               View1<const double> subfacehardzb)
{
  const setter caller = {"SETSedBathyFaceHardBottomElevationSubface"};
  sethardbottoms(caller, caller.face(sedbathy, face), subfacehardzb);
}

void setsedbathyfacehardbottomelevationface(sedbathytype& sedbathy, int face, double zbhard)
{
  sethardbottom(setter{"SETSedBathyFaceHardBottomElevationFace"}.face(sedbathy, face), zbhard);
}

void setsedbathyfacehardbottomsurface(sedbathytype& sedbathy, int face)
{
  sethardbottomdepth(setter{"SETSedBathyFaceHardBottomSurface"}.face(sedbathy, face), 0);
}

void setsedbathyfacehardbottomdepth(sedbathytype& sedbathy, int face, double depth)
{
  // The face's sub-segments each keep their own elevation less the depth, so the hard bottom has
  // the shape of the bed.
  sethardbottomdepth(setter{"SETSedBathyFaceHardBottomDepth"}.face(sedbathy, face), depth);
}

} // namespace surface::sedbathymodule
