// Building the tables of a region from those of the host.
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometryHost.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>
#include <initializer_list>
#include <numeric>
#include <string>

namespace surface::gridbathymetry {

namespace {

using gridgeometry::islist;

constexpr Array1<double> bathymetry::*facearrays[] = {&bathymetry::facez, &bathymetry::facedz,
                                                      &bathymetry::facefall, &bathymetry::facetilt,
                                                      &bathymetry::facecrest};

bool isamount(double value) { return value >= 0 && value <= largestnumber; }

// Its rows lie within the list, and their elevations fall by no more than an error of rounding.
std::string tablefault(const char* kind, int number, View2<const int> info, View2<const double> rows)
{
  if (!islist(info, number, rows.columns()))
    return freeline(kind, number, " has rows outside the list of ", rows.columns());
  const int first = info(1, number), last = first + info(2, number) - 1;
  for (int i = first + 1; i <= last; ++i)
    if (rows(1, i) < rows(1, i - 1) - gridbathcell::leastheight)
      return freeline(kind, number, " has a row at elevation ", rows(1, i), " after one at ", rows(1, i - 1));
  return {};
}

std::string cellfault(const gridgeomtype& gridgeom, View2<const int> info, View2<const double> rows)
{
  // Rounded volumes stay in order. Differences of rounded ones may fall, in single precision by some
  // ten-millionths of what the cell holds; such intervals count as empty.
  constexpr double harmlessfall = 0.001; // of the volume in the last row
  if (info.columns() < gridgeom.m) return freeline(info.columns(), " cells for a mesh of ", gridgeom.m);
  for (int j = 1; j <= gridgeom.m; ++j) {
    if (std::string fault = tablefault("cell ", j, info, rows); !fault.empty()) return fault;
    if (info(2, j) == 0 && j <= gridgeom.mi) return freeline("internal cell ", j, " has no rows");
    const int first = info(1, j), last = first + info(2, j) - 1;
    for (int i = first; i <= last; ++i)
      if (!std::isfinite(rows(1, i)) || !isamount(rows(2, i)))
        return freeline("cell ", j, " has volume ", rows(2, i), " at elevation ", rows(1, i));
    for (int i = first + 1; i <= last; ++i)
      if (rows(2, i - 1) - rows(2, i) > harmlessfall * rows(2, last))
        return freeline("cell ", j, " has volume ", rows(2, i), " at elevation ", rows(1, i), " after ",
                        rows(2, i - 1));
  }
  return {};
}

// Rounding may leave a trace of area over dry ground.
bool isdry(double area, double length)
{
  constexpr double trace = 1.0e-6; // mean depth, ft
  return area <= trace * length;
}

// A wet cross-section has a perimeter and a roughness.
std::string facefault(const gridgeomtype& gridgeom, View2<const int> info, View2<const double> rows)
{
  if (info.columns() < gridgeom.e) return freeline(info.columns(), " faces for a mesh of ", gridgeom.e);
  for (int k = 1; k <= gridgeom.e; ++k) {
    if (std::string fault = tablefault("face ", k, info, rows); !fault.empty()) return fault;
    for (int i = info(1, k); i < info(1, k) + info(2, k); ++i) {
      const double area = rows(2, i), perimeter = rows(3, i), manning = rows(4, i);
      if (!std::isfinite(rows(1, i)) || !isamount(area) || !isamount(perimeter) || !isamount(manning) ||
          (!isdry(area, gridgeom.facelength(k)) && (perimeter == 0 || manning == 0)))
        return freeline("face ", k, " has area ", area, ", wetted perimeter ", perimeter, " and Manning's n ",
                        manning, " at elevation ", rows(1, i));
    }
  }
  return {};
}

// So many, from the first one on.
template <class Table>
void keeprows(Table& table, int first, int num)
{
  if (num == table.num) return;
  double& place = table.memory.column(0, table.num, Table::rowsize)(first);
  table.memory = TableMemory(&place, Table::numbers(num));
  table.num = num;
}

// Rounding can bring rows to one elevation, or a host names one twice. They become one row with the mean of
// the lowest and the highest. At the bottom the lowest alone counts, since the ground holds no water. It also
// gives a face's hydraulic radius and n where the highest holds hardly more, since the land beside a bank
// begins above its top.
template <class Table>
void mergerows(Table& table, TableColumn<double> levels, TableColumn<double> held,
               std::initializer_list<TableColumn<double>> others = {})
{
  constexpr double hardlymore = 1.02;
  int num = 0;
  for (int first = 1, last = 1; first <= table.num; first = ++last) {
    while (last < table.num && levels(last + 1) - levels(last) < gridbathcell::leastheight) ++last;
    levels(++num) = levels(last);
    const int highest = num > 1 ? last : first;
    const int other = held(highest) > hardlymore * held(first) ? highest : first;
    held(num) = std::midpoint(held(first), held(highest));
    for (const TableColumn<double>& column : others)
      column(num) = std::midpoint(column(first), column(other));
  }
  keeprows(table, 1, num);
}

// Cells at levels where their tables have no room for more water would leave the solver a singular matrix. Of
// rows that hold the same water only the highest counts, and at the top the lowest.
void removeemptyintervals(bathymetrycell& table, double planarea)
{
  constexpr double leastshare = 1.0e-8; // of the plan area
  const auto isempty = [&](int lower, int upper) {
    const double height = table.cellh(upper) - table.cellh(lower);
    return table.cellvol(upper) - table.cellvol(lower) <= leastshare * planarea * height;
  };
  int last = table.num;
  while (last > 1 && isempty(last - 1, last)) --last;
  int first = last;
  for (int i = last - 1; i >= 1; --i) {
    if (isempty(i, first)) continue;
    --first;
    table.cellh(first) = table.cellh(i);
    table.cellvol(first) = table.cellvol(i);
  }
  keeprows(table, first, last - first + 1);
}

// A face begins where its ground does, or it would be a dam to shallow water: of the dry rows at the bottom
// only the highest counts.
void removedryrows(bathymetryface& table)
{
  int first = 1;
  while (first < table.num && table.facearea(first + 1) == 0) ++first;
  keeprows(table, first, table.num - first + 1);
}

} // namespace

bool initbathymetry(bathymetry& bathy, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                    View2<const int> cellvolelevinfo, View2<const double> cellvolelevval,
                    View2<const int> faceareaelevinfo, View2<const double> faceareaelevval,
                    std::string_view subbasinname)
{
  deallocatebath(bathy);
  std::string fault =
      gridgeom.m == 0 ? freeline("there is no mesh") : cellfault(gridgeom, cellvolelevinfo, cellvolelevval);
  if (fault.empty()) fault = facefault(gridgeom, faceareaelevinfo, faceareaelevval);
  if (!fault.empty()) {
    printline("ERROR: INITBathymetry: The bathymetry of subbasin ", subbasinname,
              " is refused (numbers count from 1):", fault);
    return false;
  }
  allocatebathymetry(bathy, gridgeom.m, gridgeom.n, gridgeom.e);
  bathy.facelcell = gridgeom.facelcell;
  bathy.facercell = gridgeom.facercell;
  bathy.facelength = gridgeom.facelength;
  bathy.cellbatha = gridgeom.cellbatha;
  bathy.iscellbdry = bdrygeom.iscellbdry;
  bathy.cellmeandepth.allocate(gridgeom.mi);
  initbathcellinfo(bathy, gridgeom, cellvolelevinfo, cellvolelevval);
  initbathfaceinfo(bathy, gridgeom, faceareaelevinfo, faceareaelevval);
  findslopes(bathy, gridgeom);
  return true;
}

void initbathcellinfo(bathymetry& bathy, const gridgeomtype& gridgeom, View2<const int> cellvolelevinfo,
                      View2<const double> cellvolelevval)
{
  bathy.cellmemory = placetables(bathy.bathcells, cellvolelevinfo);
  for (int j = 1; j <= gridgeom.m; ++j) {
    bathymetrycell& table = bathy.bathcells(j);
    if (table.num == 0) continue;
    const int before = cellvolelevinfo(1, j) - 1;
    for (int i = 1; i <= table.num; ++i) {
      const double level = cellvolelevval(1, before + i);
      table.cellh(i) = i > 1 ? atleast(level, table.cellh(i - 1)) : level;
      table.cellvol(i) = cellvolelevval(2, before + i);
    }
    mergerows(table, table.cellh(), table.cellvol());
    removeemptyintervals(table, gridgeom.cellbatha(j));
    const double deadvolume = table.cellvol(1); // the first row is the empty cell
    for (int i = 1; i <= table.num; ++i) table.cellvol(i) -= deadvolume;
    for (int i = 1; i < table.num; ++i)
      table.cellarea(i) = (table.cellvol(i + 1) - table.cellvol(i)) / (table.cellh(i + 1) - table.cellh(i));
    table.cellarea(table.num) = gridgeom.cellbatha(j);
    bathy.cellz(j) = table.cellh(1);
    gridbathcell::removebathcellduplicateelevation(table, j);
  }
}

void initbathfaceinfo(bathymetry& bathy, const gridgeomtype& gridgeom, View2<const int> faceareaelevinfo,
                      View2<const double> faceareaelevval)
{
  bathy.facememory = placetables(bathy.bathfaces, faceareaelevinfo);
  foreachitem(gridgeom.e, [&](int k) {
    bathymetryface& table = bathy.bathfaces(k);
    table.length = bathy.facelength(k);
    double manning = 0; // a dry row that lacks it takes that of the row above
    for (int i = table.num; i >= 1; --i) {
      const auto row = faceareaelevval.column(faceareaelevinfo(1, k) + i - 1);
      const double area = isdry(row(2), table.length) ? 0 : row(2), perimeter = row(3);
      table.faceh(i) = i < table.num ? atmost(row(1), table.faceh(i + 1)) : row(1);
      table.facearea(i) = area;
      table.facehydrad(i) = area == 0 ? 0.0 : area / perimeter;
      if (row(4) > 0) manning = row(4);
      table.facemanning(i) = manning;
    }
    removedryrows(table);
    mergerows(table, table.faceh(), table.facearea(), {table.facehydrad(), table.facemanning()});
    setfacebed(bathy, k);
  });
}

void setfacebed(bathymetry& bathy, int k)
{
  const int left = bathy.facelcell(k), right = bathy.facercell(k);
  const bathymetryface& table = bathy.bathfaces(k);
  const bool outer = bathy.iscellbdry(right);
  if (table.num > 0)
    bathy.facez(k) = table.faceh(1);
  else
    bathy.facez(k) = outer ? bathy.cellz(left) : std::max(bathy.cellz(left), bathy.cellz(right));
  if (outer) bathy.cellz(right) = bathy.facez(k);
  const bathymetrycell& inner = bathy.bathcells(left);
  bathy.facedz(k) = bathy.cellz(right) - (outer ? inner.cellh(inner.num) : bathy.cellz(left));
}

void allocatebathymetry(bathymetry& bathy, int numcell, int numnode, int numface)
{
  allocatebathcells(bathy, numcell);
  bathy.nodeground.allocate(numnode);
  allocatebathfaces(bathy, numface);
}

void allocatebathcells(bathymetry& bathy, int num)
{
  deallocatebathcells(bathy);
  bathy.cellz.allocate(num);
  bathy.cellfall.allocate(num);
  bathy.bathcells.allocate(num);
}

void allocatebathfaces(bathymetry& bathy, int num)
{
  deallocatebathfaces(bathy);
  for (const auto array : facearrays) (bathy.*array).allocate(num);
  bathy.bathfaces.allocate(num);
}

void deallocatebath(bathymetry& bathy) { bathy = {}; }

void deallocatebathcells(bathymetry& bathy)
{
  bathy.cellz.release();
  bathy.bathcells.release();
  bathy.cellfall.release();
  bathy.nodeground.release();
  bathy.cellmeandepth.release();
  bathy.cellmemory = {};
  bathy.hasbathcellsnp = false;
}

void deallocatebathfaces(bathymetry& bathy)
{
  for (const auto array : facearrays) (bathy.*array).release();
  bathy.bathfaces.release();
  bathy.facememory = {};
  bathy.facelcell = {};
  bathy.facercell = {};
  bathy.facelength = {};
  bathy.cellbatha = {};
  bathy.iscellbdry = {};
}

void rescalebath(bathymetry& bathy, double lengthmultiplier)
{
  for (Array1<double>* lengths :
       {&bathy.cellz, &bathy.cellfall, &bathy.facez, &bathy.facedz, &bathy.facefall, &bathy.facecrest})
    for (double& length : *lengths) length *= lengthmultiplier;
  for (bathymetrycell& table : bathy.bathcells) gridbathcell::rescalebathcell(table, lengthmultiplier);
  for (bathymetryface& table : bathy.bathfaces) gridbathface::rescalebathface(table, lengthmultiplier);
  ++bathy.tablechanges;
}

void preprocessbathcellsnp(bathymetry& bathy)
{
  const int num = bathy.bathcells.size();
  if (!anyitem(num, [&](int j) { return !gridbathcell::cellhasconvexvolbathy(bathy.bathcells(j)); })) return;
  bathy.hasbathcellsnp = true;
  foreachitem(num, [&](int j) { gridbathcell::preprocessbathycellnp(bathy.bathcells(j)); });
}

// Split tables take twice the solves, and the areas of any real terrain fall a little by rounding.
void splitnarrowingcells(bathymetry& bathy, int numinternal)
{
  constexpr double harmlessfall = 0.1;
  const auto narrows = [&](int j) {
    return !gridbathcell::cellhasconvexvolbathy(bathy.bathcells(j), harmlessfall);
  };
  if (anyitem(numinternal, narrows)) preprocessbathcellsnp(bathy);
}

} // namespace surface::gridbathymetry
