// Building the tables of a region from those of the host.
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometryHost.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>
#include <string>

namespace surface::gridbathymetry {

namespace {

using gridgeometry::islist;

bool isamount(double value) { return value >= 0 && value <= largestnumber; }

std::string cellfault(const gridgeomtype& gridgeom, View2<const int> info, View2<const double> rows)
{
  if (info.columns() < gridgeom.m) return freeline(info.columns(), " cells for a mesh of ", gridgeom.m);
  for (int j = 1; j <= gridgeom.m; ++j) {
    if (!islist(info, j, rows.columns()))
      return freeline("cell ", j, " has rows outside the list of ", rows.columns());
    if (info(2, j) == 0 && j <= gridgeom.mi) return freeline("internal cell ", j, " has no rows");
    for (int i = info(1, j); i < info(1, j) + info(2, j); ++i)
      if (!std::isfinite(rows(1, i)) || !isamount(rows(2, i)))
        return freeline("cell ", j, " has volume ", rows(2, i), " at elevation ", rows(1, i));
  }
  return {};
}

// A wet cross-section has a perimeter and a roughness.
std::string facefault(const gridgeomtype& gridgeom, View2<const int> info, View2<const double> rows)
{
  if (info.columns() < gridgeom.e) return freeline(info.columns(), " faces for a mesh of ", gridgeom.e);
  for (int k = 1; k <= gridgeom.e; ++k) {
    if (!islist(info, k, rows.columns()))
      return freeline("face ", k, " has rows outside the list of ", rows.columns());
    for (int i = info(1, k); i < info(1, k) + info(2, k); ++i) {
      const double area = rows(2, i), perimeter = rows(3, i), manning = rows(4, i);
      if (!std::isfinite(rows(1, i)) || !isamount(area) || !isamount(perimeter) || !isamount(manning) ||
          (area > 0 && (perimeter == 0 || manning == 0)))
        return freeline("face ", k, " has area ", area, ", wetted perimeter ", perimeter, " and Manning's n ",
                        manning, " at elevation ", rows(1, i));
    }
  }
  return {};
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
  allocatebathymetry(bathy, gridgeom.m, 0, gridgeom.e);
  bathy.facelcell = gridgeom.facelcell;
  bathy.facercell = gridgeom.facercell;
  bathy.facelength = gridgeom.facelength;
  bathy.iscellbdry = bdrygeom.iscellbdry;
  initbathcellinfo(bathy, gridgeom, cellvolelevinfo, cellvolelevval);
  initbathfaceinfo(bathy, gridgeom, faceareaelevinfo, faceareaelevval);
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
      table.cellh(i) = cellvolelevval(1, before + i);
      table.cellvol(i) = cellvolelevval(2, before + i);
    }
    // The volume's slope from each row to the next; between rows at one elevation, that of the next interval
    // with a height of its own.
    double areaabove = table.cellarea(table.num) = gridgeom.cellbatha(j);
    for (int i = table.num - 1; i >= 1; --i) {
      const double height = table.cellh(i + 1) - table.cellh(i);
      table.cellarea(i) = height == 0 ? areaabove : (table.cellvol(i + 1) - table.cellvol(i)) / height;
      if (height >= gridbathcell::leastheight) areaabove = table.cellarea(i);
    }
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
    for (int i = 1; i <= table.num; ++i) {
      const auto row = faceareaelevval.column(faceareaelevinfo(1, k) + i - 1);
      const double area = row(2), perimeter = row(3);
      table.faceh(i) = row(1);
      table.facearea(i) = area;
      table.facehydrad(i) = area == 0 ? 0.0 : area / perimeter;
      table.facemanning(i) = row(4);
    }
    table.length = bathy.facelength(k);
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

void allocatebathymetry(bathymetry& bathy, int numcell, int, int numface)
{
  allocatebathcells(bathy, numcell);
  allocatebathfaces(bathy, numface);
}

void allocatebathcells(bathymetry& bathy, int num)
{
  deallocatebathcells(bathy);
  bathy.cellz.allocate(num);
  bathy.bathcells.allocate(num);
}

void allocatebathfaces(bathymetry& bathy, int num)
{
  deallocatebathfaces(bathy);
  bathy.facez.allocate(num);
  bathy.facedz.allocate(num);
  bathy.bathfaces.allocate(num);
}

void deallocatebath(bathymetry& bathy) { bathy = {}; }

void deallocatebathcells(bathymetry& bathy)
{
  bathy.cellz.release();
  bathy.bathcells.release();
  bathy.cellmemory = {};
  bathy.hasbathcellsnp = false;
}

void deallocatebathfaces(bathymetry& bathy)
{
  bathy.facez.release();
  bathy.facedz.release();
  bathy.bathfaces.release();
  bathy.facememory = {};
  bathy.facelcell = {};
  bathy.facercell = {};
  bathy.facelength = {};
  bathy.iscellbdry = {};
}

void rescalebath(bathymetry& bathy, double lengthmultiplier)
{
  for (Array1<double>* lengths : {&bathy.cellz, &bathy.facez, &bathy.facedz})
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
  constexpr double harmlessfall = 0.1; // of the greatest area below
  const auto narrows = [&](int j) {
    const bathymetrycell& table = bathy.bathcells(j);
    double widest = 0;
    for (int i = 1; i <= table.num; ++i) {
      if (table.cellarea(i) < (1 - harmlessfall) * widest) return true;
      widest = std::max(widest, table.cellarea(i));
    }
    return false;
  };
  if (anyitem(numinternal, narrows)) preprocessbathcellsnp(bathy);
}

} // namespace surface::gridbathymetry
