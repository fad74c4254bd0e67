/*
 * Derives sub-regions and sub-segments from the flow's elevation tables, and rebuilds those tables
 * when their elevations move. On the way in, rows are gathered into mean elevations and areas, and
 * each face gets shape factors that the way back needs. On the way back, replacecellelevations
 * finishes a cell's table and marks its faces as stale; finishfacetable then relies on finished
 * cells. A call of announcetablechange closes a set of changes, so that it is made once and not
 * for each table.
 */
#include "Sediment/src/Terrain/SedBathyTables.h"

#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedbathymodule {

namespace {

// A sub-segment as a straight bank from the row below up to its own.
double slopedlength(const bathymetryface& table, View1<const double> subfacedifflength, int i)
{
  // Row i - 1 is read, so i must be at least 2. A run of 3 and a rise of 4 give a length of 5.
  const double run = subfacedifflength(i), rise = table.faceh(i) - table.faceh(i - 1);
  return std::sqrt(run * run + rise * rise);
}

double wettedperimeter(const bathymetryface& table, int i)
{
  // Hydraulic radius is area over wetted perimeter, so the division gives the perimeter back. The
  // first row and a row without a radius count as 0.
  return i > 1 && table.facehydrad(i) > 0 ? table.facearea(i) / table.facehydrad(i) : 0.0;
}

} // namespace

double getsedbathwetareacell(const bathymetrycell& bathcell, double wsel)
{
  const int p = bathcell.npoint;
  // The first row has none below it, and two rows at one elevation leave no interval to divide by.
  // The row's own area is the answer then.
  if (p == 1 || bathcell.cellh(p) == bathcell.cellh(p - 1)) return rowarea(bathcell, p);
  const auto areas = [&](int row) { return rowarea(bathcell, row); };
  return interpolate(areas, p, intervalshare(bathcell.cellh(), p, wsel));
}

void computesedbathyfromgeom(sedbathytype& sedbathy)
{
  const bathymetry& bathy = sedbathy.geom2d->bathygeom;
  // Tested for all cells beforehand, because computesedbathyfromgeomcell divides by this number.
  if (anyitem(sedbathy.numcellsint, [&](int j) { return sedbathy.cells(j).numsubregions < 1; }))
    sedmessengermodule::errorsedmsggen("COMPUTESedBathyFromGeomCell: numSedSubregions = 0");
  foreachitem(sedbathy.numcellsint, [&](int j) {
    computesedbathyfromgeomcell(sedbathy.cells(j), bathy.bathcells(j));
    sedbathy.cellzb(j) = computebathycellaveragebedelevation(bathy.bathcells(j));
  });
  sedbathy.isuptodatecellzb = true;
  foreachitem(sedbathy.numfaces, [&](int k) {
    const bathymetryface& table = bathy.bathfaces(k);
    sedbathy.facezb(k) =
        table.num == 0
            ? bathy.facez(k)
            : computebathyfaceaveragebedelevation(table, sedbathy.geom2d->gridgeom.facelengthinv(k));
  });
}

void computesedbathyfromgeomcell(const sedbathycelltype& sedbathycell, const bathymetrycell& bathcell)
{
  // The division drops the remainder, which goes to the last sub-region: 10 rows for 3 sub-regions
  // give rows 1 to 3, 4 to 6 and 7 to 10.
  const int count = sedbathycell.numsubregions, rows = bathcell.num / count;
  for (int i = 1; i <= count; ++i) {
    sedbathycell.subflowstart(i) = (i - 1) * rows + 1;
    sedbathycell.subflowend(i) = i < count ? i * rows : bathcell.num;
  }
  int i = 1;
  double moment = 0, total = 0; // about the sub-region's first row
  foreachrow(bathcell, [&](int p, double area, double weight) {
    const double lowest = bathcell.cellh(sedbathycell.subflowstart(i));
    // Rows at 10 and 12 with weights 100 and 300 give a moment of 600 and a total of 400, so the
    // mean is 10 + 1.5 = 11.5.
    moment += weight * (bathcell.cellh(p) - lowest);
    total += weight;
    // Only the last row of a sub-region goes on. The area there is that of all rows so far, which
    // is why the differences are taken at the end.
    if (p < sedbathycell.subflowend(i)) return;
    sedbathycell.subcellarea(i) = area;
    sedbathycell.subcellzb(i++) = lowest + moment / total;
    moment = total = 0;
  });
  computesedbathycelldiffarea(sedbathycell.subcellarea, sedbathycell.subcelldiffarea);
}

void computesedbathyfromgeomface(const sedbathyfacetype& sedbathyface, const bathymetryface& bathface)
{
  for (int i = 1; i <= bathface.num; ++i) sedbathyface.subfacezb(i) = bathface.faceh(i);
  // Each of these three calls uses what the one before has filled in, so their order matters.
  computesedbathyfacelength(bathface, sedbathyface.subfacelength);
  computesedbathyfacedifflength(sedbathyface.subfacelength, sedbathyface.subfacedifflength);
  computesedbathyfaceshapefactor(bathface, sedbathyface.subfacedifflength, sedbathyface.subfaceshapefactor);
}

double computebathycellaveragebedelevation(const bathymetrycell& bathcell)
{
  const int top = bathcell.num;
  // A top at 20, a volume of 500 and an area of 100 give a mean depth of 5 and a bed at 15.
  return bathcell.cellh(top) - rowvolume(bathcell, top) / rowarea(bathcell, top);
}

double computebathyfaceaveragebedelevation(const bathymetryface& bathface, double flengthinv)
{
  return bathface.faceh(bathface.num) - bathface.facearea(bathface.num) * flengthinv;
}

void computesedbathyfacelength(const bathymetryface& bathface, View1<double> subfacelength)
{
  for (int i = 1; i <= bathface.num; ++i) subfacelength(i) = bathface.facewidth(i);
}

void computeincrements(View1<const double> totals, View1<double> increments)
{
  // The totals 4, 10 and 13 become 4, 6 and 3. The two views must not be the same array, since
  // each total is read again for the next entry.
  for (int i = 1; i <= totals.size(); ++i) increments(i) = i > 1 ? totals(i) - totals(i - 1) : totals(1);
}

void computesedbathyfaceshapefactor(const bathymetryface& bathface, View1<const double> subfacedifflength,
                                    View1<double> subfaceshapefactor)
{
  for (int i = 1; i <= bathface.num; ++i) {
    const double length = i > 1 ? slopedlength(bathface, subfacedifflength, i) : 0.0;
    // The perimeter gained per length of straight bank: from 12 to 18 over a bank of 5 is 1.2. A
    // bank without length gets 0, and so adds nothing later.
    subfaceshapefactor(i) =
        length > 0 ? (wettedperimeter(bathface, i) - wettedperimeter(bathface, i - 1)) / length : 0.0;
  }
}

void computesedbathycellvol(TableColumn<const double> cellh, TableColumn<const double> cellarea,
                            TableColumn<double> cellvol)
{
  // A table may lack this column; there is then no first row to set.
  if (cellvol.empty()) return;
  cellvol(1) = 0;
  gridbathcell::integratevolumes(cellh, cellarea, cellvol);
}

void computesedbathyfacehydrad(bathymetryface& bathface, View1<const double> subfacedifflength,
                               View1<const double> subfaceshapefactor)
{
  double perimeter = 0;
  for (int i = 1; i <= bathface.num; ++i) {
    // Undoes the shape factor with the present elevations: 1.2 times a bank of 5 adds 6 to the
    // perimeter, and an area of 30 over 6 is a radius of 5. If no perimeter has gathered, the
    // depth above the first row stands in for the radius.
    if (i > 1) perimeter += subfaceshapefactor(i) * slopedlength(bathface, subfacedifflength, i);
    const double area = bathface.facearea(i);
    if (i == 1 || !(area > 0))
      bathface.facehydrad(i) = 0;
    else
      bathface.facehydrad(i) = perimeter > 0 ? area / perimeter : bathface.faceh(i) - bathface.faceh(1);
  }
}

void updatebathcellvol(bathymetrycell& bathcell)
{
  computesedbathycellvol(bathcell.cellh(), bathcell.cellarea(), bathcell.cellvol());
  computesedbathycellvol(bathcell.cellh(), bathcell.cellarean(), bathcell.cellvoln());
}

void finishcelltable(bathymetry& bathygeom, const sedbathytype& sedbathy, int j)
{
  bathymetrycell& table = bathygeom.bathcells(j);
  const bathyindextype rows = sedbathy.bathyindexcells(j);
  // Elevations first, since the volumes and the cell's bed below follow from them. The moves are
  // of no interest here, so the last argument does nothing.
  poolascending(
      table.cellh(), [&](int p) { return sedbathy.rowweights(rows.idx(p)); }, [](int, double) {});
  updatebathcellvol(table);
  bathygeom.cellz(j) = table.cellh(1);
}

double higherbed(const bathymetry& bathygeom, int k)
{
  const int left = bathygeom.facelcell(k), right = bathygeom.facercell(k);
  const double bed = bathygeom.cellz(left);
  // A boundary cell on the right has no say, so the left cell must be a real one.
  return bathygeom.iscellbdry(right) ? bed : atleast(bed, bathygeom.cellz(right));
}

void finishfacetable(bathymetry& bathygeom, const sedbathytype& sedbathy, int k)
{
  bathymetryface& table = bathygeom.bathfaces(k);
  const sedbathyfacetype face = sedbathy.faces(k);
  double lowest = higherbed(bathygeom, k);
  // Rows are raised here, not averaged as in a cell: over a bed at 5, the rows 4, 7 and 6 become
  // 5, 7 and 7.
  for (int i = 1; i <= table.num; ++i) lowest = table.faceh(i) = atleast(table.faceh(i), lowest);
  // The area must be renewed before the hydraulic radius, which divides it.
  computesedbathyfacearea(table.faceh(), face.subfacelength, table.facearea());
  computesedbathyfacehydrad(table, face.subfacedifflength, face.subfaceshapefactor);
  gridbathymetry::setfacebed(bathygeom, k);
}

void replacecellelevations(sedbathytype& sedbathy, int j, View1<const double> elevations)
{
  bathymetry& bathygeom = sedbathy.geom2d->bathygeom;
  // Equal elevations end the work here, so an unchanged cell keeps its volumes as they are and
  // makes no face stale.
  if (!replacecolumn(bathygeom.bathcells(j).cellh(), elevations)) return;
  finishcelltable(bathygeom, sedbathy, j);
  markfacesofcell(sedbathy, j);
}

bool replacecolumn(TableColumn<double> column, TableColumn<const double> values)
{
  bool differs = false;
  for (int i = 1; i <= column.size(); ++i) {
    // Once a difference is found the comparison is skipped, but the copying goes on to the last
    // row.
    differs = differs || column(i) != values(i);
    column(i) = values(i);
  }
  return differs;
}

void markfacesofcell(sedbathytype& sedbathy, int j)
{
  // Two cells share a face and may both set its flag, which is why this is kept out of loops that
  // run side by side.
  for (const int k : gridgeometry::getccwfacesaroundcell(sedbathy.geom2d->gridgeom, j))
    sedbathy.isfacestale(k) = true;
}

void announcetablechange(bathymetry& bathygeom, sedbathytype& sedbathy)
{
  // The slopes are taken from the tables, so all cells and faces must be finished by now.
  gridbathymetry::findslopes(bathygeom, sedbathy.geom2d->gridgeom);
  ++bathygeom.tablechanges;
  sedbathy.hasmovedtables = true;
  *sedbathy.uptodatecellbath = false;
}

} // namespace surface::sedbathymodule
