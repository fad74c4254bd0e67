/*
 * Takes the bed change of a step from the cells' sub-regions to the sub-segments of the faces, and
 * then into the tables that the flow reads. Cells are set to their elevation at the start of the
 * step plus the change, while faces add the change to the elevation they have, so a second call
 * moves a face again. The changes by grain class are summed apart and fitted to the elevations
 * afterwards. In the tables the cells come before the faces, because a face is limited by the beds
 * on both sides. Stale flags carry the faces of moved cells from one step to the next.
 */
#include "Sediment/src/Terrain/SedBathyChange.h"

#include "Common/src/Interpolation.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Setup/HydraulicSetup.h"

#include <cmath>

namespace surface::sedbathymodule {

namespace {

// Rows are grain classes and columns are sub-regions. The step is added, not stored, so a second
// call in one step counts it twice.
void accumulate(View2<double> sincestart, View2<const double> step)
{
  for (int i = 1; i <= step.columns(); ++i)
    for (int g = 1; g <= step.rows(); ++g) sincestart(g, i) += step(g, i);
}

// Scales the parts so that they add up to the whole. Parts that cancel share out the difference instead.
void reconcile(View1<double> parts, double whole, double tolerance)
{
  // The magnitude tells parts that cancel from parts that are all zero, which the sum alone can't
  // do.
  double sum = 0, magnitude = 0;
  for (const double part : parts) {
    sum += part;
    magnitude += std::abs(part);
  }
  // Written as a negation so that NaN in the sum or the whole also returns and leaves the parts
  // alone. Parts that are all zero stay zero, since they give no shares by which to split the
  // difference.
  if (!(std::abs(sum - whole) > tolerance * std::abs(whole)) || magnitude == 0) return;
  // Parts 1 and 3 with a whole of 5 are scaled by 5/4 to 1.25 and 3.75. Parts 3 and -3 with a
  // whole of 1 have no usable ratio, so each takes half of the missing 1 and they become 3.5 and
  // -2.5.
  const bool cancel = std::abs(sum) <= 1.0e-10 * magnitude;
  const double ratio = whole / std::copysign(atleast(std::abs(sum), 1.0e-20), sum);
  for (double& part : parts)
    part = cancel ? part + (whole - sum) * (std::abs(part) / magnitude) : part * ratio;
}

// Settlement and levelling move the elevation but no class, so the classes drift from it. Each
// column is fitted to its own sub-region's whole change since the start.
void reconcile(View2<double> parts, View1<const double> zb, View1<const double> zbstart, double tolerance)
{
  for (int i = 1; i <= zb.size(); ++i) reconcile(parts.column(i), zb(i) - zbstart(i), tolerance);
}

enum class matching { height, elevation };

// The cell's change where it is as high as each sub-segment.
void interpolatechange(const sedbathycelltype& cell, View1<const double> subfacezb, matching axis,
                       View1<double> change)
{
  for (int i = 1, place = 0; i <= subfacezb.size(); ++i) {
    // With the cell's lowest sub-region at 10 and the face's lowest point at 12, a sub-segment at
    // 15 takes the cell's change at 13 when heights are matched, and at 15 when elevations are.
    const double zb =
        axis == matching::height ? cell.subcellzb(1) + (subfacezb(i) - subfacezb(1)) : subfacezb(i);
    change(i) =
        interpolationmodule::computeinterp1dlinearsingle(cell.subcellzb, cell.subcelldeltazb, place, zb);
  }
}

// No sub-segment ends below the one before it, nor, when heights are matched, below its hard bottom.
void moveface(sedbathytype& sedbathy, int k, matching axis, bool stays)
{
  completesedbathy(sedbathy);
  const sedbathyfacetype face = sedbathy.faces(k);
  // The elevations stay as they are, and the changes taken from the left and right cells keep
  // their former values.
  if (stays) return face.subfacedeltazb.fill(0);
  const int left = sedbathy.geom2d->gridgeom.facelcell(k), right = sedbathy.geom2d->gridgeom.facercell(k);
  // Cells numbered above numcellsint lie outside the boundary, so there the left cell alone gives
  // the change.
  const bool isinner = right <= sedbathy.numcellsint;
  interpolatechange(sedbathy.cells(left), face.subfacezb, axis, face.subfacedeltazbl);
  if (isinner) interpolatechange(sedbathy.cells(right), face.subfacezb, axis, face.subfacedeltazbr);
  for (int i = 1; i <= face.numsubregions; ++i) {
    const double change =
        isinner ? 0.5 * (face.subfacedeltazbl(i) + face.subfacedeltazbr(i)) : face.subfacedeltazbl(i);
    // The sub-segment below has already moved, so the loop has to run upward. If that one now ends
    // at 10.0, a sub-segment at 10.2 with a change of -0.5 stops at 10.0.
    double lowest = i > 1 ? face.subfacezb(i - 1) : -largestnumber;
    if (axis == matching::height) lowest = atleast(face.subfacehardzb(i), lowest);
    const double zb = face.subfacezb(i) + change;
    // The change is cut along with the elevation, here to -0.2, so that both still agree. It needs
    // the old elevation and therefore comes before the next line.
    face.subfacedeltazb(i) = zb < lowest ? lowest - face.subfacezb(i) : change;
    face.subfacezb(i) = zb < lowest ? lowest : zb;
  }
}

void movesubregionrows(bathymetrycell& table, View1<const double> weights, const sedbathycelltype& cell,
                       int i, double level)
{
  const int first = cell.subflowstart(i), last = cell.subflowend(i);
  // Without a wet part, the wet change is a quotient by the tiny least fraction and can be
  // enormous, so all rows then take the dry change.
  const bool iswet = cell.subcellfracwet(i) > leastwetfraction;
  double lag = 0, total = 0;
  for (int p = first; p <= last; ++p) {
    // The row is compared with the level before it moves. A row exactly at the level counts as
    // dry.
    table.cellh(p) += iswet && table.cellh(p) < level ? cell.subcelldeltazbwet(i) : cell.subcelldeltazbdry(i);
    lag += weights(p) * (cell.subcellzb(i) - table.cellh(p));
    total += weights(p);
  }
  // Rows at 4 and 6 with equal weights have a mean of 5. If the sub-region is at 5.5, both rise by
  // 0.5, which keeps their shape. The weights must not add up to zero.
  for (int p = first; p <= last; ++p) table.cellh(p) += lag / total;
}

// A dry cell stays dry, and a wet one keeps its level until the bed reaches it.
double levelovernewbed(double level, double oldbed, double newbed)
{
  // A level of 6 over a bed of 5 stays at 6 when the bed rises to 5.4, but becomes 6.2 when the
  // bed rises to 6.2. A dry level of 5 follows its bed down to 4.8.
  return level <= oldbed ? newbed : atleast(level, newbed);
}

// Where a hole fills or a crest is cut, the mean change of both cells leaves their face behind, as a wall
// that dams the water: by so much it stands higher above both beds than at first.
double heightofwall(const bathymetry& bathygeom, const sedbathytype& sedbathy, int k)
{
  const View1<const double> facezb = sedbathy.faces(k).subfacezb;
  if (facezb.empty() || bathygeom.iscellbdry(bathygeom.facercell(k))) return 0;
  // With the higher bed at 10, a first crest of 0.5 and the face's lowest point at 11.2, the wall
  // is 0.7. A face below that limit gives 0 and is not raised.
  return atleast(facezb(1) - (higherbed(bathygeom, k) + sedbathy.facecrest(k)), 0.0);
}

// Marks the listed faces, and makes sure that all stale ones still fit their tables.
void markfaces(const bathymetry& bathygeom, sedbathytype& sedbathy, View1<const int> faces)
{
  for (const int k : faces) sedbathy.isfacestale(k) = true;
  // Faces marked earlier are checked too, since the callers go on to rewrite each stale face row
  // by row from its sub-segments.
  if (anyitem(sedbathy.numfaces, [&](int k) {
        return sedbathy.isfacestale(k) && bathygeom.bathfaces(k).num != sedbathy.faces(k).numsubregions;
      }))
    sedmessengermodule::errorsedmsggen(
        "UPDATEHydroBathyFromSedBathyFACE:  Invalid number of face subregions in sediment model: ");
}

} // namespace

void computesedbathysubcellfracmorphchange(sedbathytype& sedbathy, View1<const int> indexcellactive)
{
  foreachlisted(indexcellactive, [&](int j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    accumulate(cell.subcelldelzbk, cell.subcelldeltazbk);
  });
}

void computesedbathysubfacefracmorphchange(sedbathytype& sedbathy, View1<const int> indexfaceactive)
{
  foreachlisted(indexfaceactive, [&](int k) {
    const sedbathyfacetype face = sedbathy.faces(k);
    accumulate(face.subfacedelzbk, face.subfacedeltazbk);
  });
}

void checksedbathysubcellfracmorphchange(sedbathytype& sedbathy)
{
  foreachitem(sedbathy.numcellsint, [&](int j) { checksedbathycellfracmorphchange(sedbathy.cells(j)); });
}

void checksedbathysubfacefracmorphchange(sedbathytype& sedbathy)
{
  completesedbathy(sedbathy);
  foreachitem(sedbathy.numfaces, [&](int k) { checksedbathyfacefracmorphchange(sedbathy.faces(k)); });
}

void checksedbathycellfracmorphchange(const sedbathycelltype& sedbathycell)
{
  reconcile(sedbathycell.subcelldelzbk, sedbathycell.subcellzb, sedbathycell.subcellzbstart, 1.0e-10);
}

void checksedbathyfacefracmorphchange(const sedbathyfacetype& sedbathyface)
{
  // Faces may differ by a larger share than cells: for a change of 0.5, up to 5e-7 is let pass
  // here against 5e-11 there.
  reconcile(sedbathyface.subfacedelzbk, sedbathyface.subfacezb, sedbathyface.subfacezbstart, 1.0e-6);
}

void udpatesedbathysubcellbedelevation(sedbathytype& sedbathy, const sedsetuptype& sedsetup,
                                       View1<const int> indexcellactive)
{
  // This must come before the elevations are computed, so that a listed pass-through cell returns
  // to its elevation at the start of the step.
  for (const int j : sedbathy.idpasscell) {
    const sedbathycelltype cell = sedbathy.cells(j);
    for (const View1<double> change : {cell.subcelldeltazb, cell.subcelldeltazbwet, cell.subcelldeltazbdry})
      change.fill(0);
  }
  // Starts from the elevation at the start of the step, not the present one, so repeating the call
  // does not add the change twice.
  const auto newelevation = [&](int j, int i) {
    const int number = sedbathy.subregionstart(j) + i - 1;
    return sedsetup.subcellzbini(number) + sedbathy.subcelldeltazb(number);
  };
  const auto isabsurd = [&](int listed) {
    const int j = indexcellactive(listed);
    // The negated comparison also catches NaN, which no plain test for too large a value would.
    for (int i = 1; i <= sedbathy.cells(j).numsubregions; ++i)
      if (!(std::abs(newelevation(j, i)) <= highestelevation)) return true;
    return false;
  };
  // All listed cells are tested before the first elevation is written.
  if (anyitem(indexcellactive.size(), isabsurd)) s2d_solve_is_unstable();
  foreachlisted(indexcellactive, [&](int j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    for (int i = 1; i <= cell.numsubregions; ++i) cell.subcellzb(i) = newelevation(j, i);
    checksedbathysubcellmonotonicelevations(cell);
  });
}

void checksedbathysubcellmonotonicelevations(const sedbathycelltype& cell)
{
  // The shift also goes into the step's change, so that start plus change still gives the
  // elevation. Sub-regions at 3 and 2 with areas of 1 and 3 both end at 2.25, with shifts of -0.75
  // and 0.25.
  poolascending(
      cell.subcellzb,
      [&](int i) { return weightofarea(cell.subcelldiffarea(i), cell.subcellarea(cell.numsubregions)); },
      [&](int i, double shift) { cell.subcelldeltazb(i) += shift; });
}

void updatesedbathyfacesinterp(sedbathytype& sedbathy, View1<const int> indexfaceactive)
{
  completesedbathy(sedbathy);
  foreachlisted(indexfaceactive, [&](int k) { updatesedbathyfacesinterpfacenew(sedbathy, k); });
}

void updatesedbathyfacesinterpfacenew(sedbathytype& sedbathy, int k)
{
  moveface(sedbathy, k, matching::height, sedbathy.geom2d->gridgeom.facercell(k) > sedbathy.numcellsint);
}

void updatesedbathyfacesinterpface(sedbathytype& sedbathy, int k, View1<const std::int8_t> cellbdrytype)
{
  // Only a closed boundary cell holds its face still. The type is looked up for the right cell of
  // inner faces too, so the array must cover all cells.
  moveface(sedbathy, k, matching::elevation,
           cellbdrytype(sedbathy.geom2d->gridgeom.facercell(k)) == hydraulicsetup::closedcell);
}

void udatehydrobathy(bathymetry& bathygeom, sedbathytype& sedbathy, View1<double> cellhstate,
                     View1<double> cellh, View1<const int> indexcellactive, View1<const int> indexfaceactive)
{
  // No bed moves in this case, so the levels and cellhstate are left alone.
  if (indexcellactive.empty()) return updatehydrobathyfaces(bathygeom, sedbathy, indexfaceactive);
  completesedbathy(sedbathy);
  const auto movebed = [&](int j, const auto& move) {
    // The old bed is read before the move replaces it, as it decides whether the cell was dry.
    const double oldbed = bathygeom.cellz(j);
    move();
    cellh(j) = levelovernewbed(cellh(j), oldbed, bathygeom.cellz(j));
  };
  foreachlisted(indexcellactive, [&](int j) {
    cellhstate(j) = unsetnumber;
    // The rows are sorted into wet and dry by the level from before the move; movebed adjusts the
    // level only afterwards.
    movebed(j, [&] { updatehydrobathyfromsedbathycell(bathygeom, sedbathy, cellh(j), j); });
  });
  // A face's limit depends on the beds of both its cells, so moving either one makes it stale.
  for (const int j : indexcellactive) markfacesofcell(sedbathy, j);
  markfaces(bathygeom, sedbathy, indexfaceactive);
  // Runs after all cells are written, because the wall is measured from their new beds.
  foreachstaleface(sedbathy, [&](int k) {
    const auto move = [&] { updatehydrobathyfromsedbathyface(bathygeom, sedbathy, k); };
    // A boundary cell's bed is that of its face.
    const int right = bathygeom.facercell(k);
    if (right > sedbathy.numcellsint)
      movebed(right, move);
    else
      move();
  });
  announcetablechange(bathygeom, sedbathy);
}

void updatehydrobathycells(bathymetry& bathygeom, sedbathytype& sedbathy, View1<double> cellhstate,
                           View1<double> cellh, View1<const int> indexcellactive)
{
  udatehydrobathy(bathygeom, sedbathy, cellhstate, cellh, indexcellactive, {});
}

void updatehydrobathyfaces(bathymetry& bathygeom, sedbathytype& sedbathy, View1<const int> indexfaceactive)
{
  // With an empty list even faces that are already stale wait for a later call.
  if (indexfaceactive.empty()) return;
  completesedbathy(sedbathy);
  markfaces(bathygeom, sedbathy, indexfaceactive);
  foreachstaleface(sedbathy, [&](int k) { updatehydrobathyfromsedbathyface(bathygeom, sedbathy, k); });
  announcetablechange(bathygeom, sedbathy);
}

void updatehydrobathyfromsedbathycell(bathymetry& bathygeom, const sedbathytype& sedbathy, double level,
                                      int j)
{
  const sedbathycelltype cell = sedbathy.cells(j);
  bathymetrycell& table = bathygeom.bathcells(j);
  // Starts of 11 and 16 give this cell rows 11 to 15. The last cell needs one more start after its
  // own.
  const View1<const double> weights =
      sedbathy.rowweights.view().part(sedbathy.rowstart(j), sedbathy.rowstart(j + 1) - 1);
  // With one row for each sub-region the elevations are copied as they are, and the water level
  // plays no part.
  if (table.num == cell.numsubregions)
    replacecolumn(table.cellh(), cell.subcellzb);
  else
    for (int i = 1; i <= cell.numsubregions; ++i) movesubregionrows(table, weights, cell, i, level);
  finishcelltable(bathygeom, sedbathy, j);
}

void updatehydrobathyfromsedbathyface(bathymetry& bathygeom, const sedbathytype& sedbathy, int k)
{
  const sedbathyfacetype face = sedbathy.faces(k);
  const TableColumn<double> faceh = bathygeom.bathfaces(k).faceh();
  const double wall = heightofwall(bathygeom, sedbathy, k);
  // Only the table is lowered, not the record, so the wall is found anew each time. A point at
  // 11.2 with a wall of 0.7 goes to 10.5, or stops at 10.8 if its hard bottom is there.
  for (int i = 1; i <= faceh.size(); ++i) faceh(i) = atleast(face.subfacezb(i) - wall, face.subfacehardzb(i));
  finishfacetable(bathygeom, sedbathy, k);
}

} // namespace surface::sedbathymodule
