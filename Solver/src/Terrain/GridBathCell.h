// Elevation tables of cells: how much water a cell holds, and over which area, at each water level.
#pragma once

#include "Solver/src/Terrain/GridBathymetryRows.h"

namespace surface {

// Columns: elevation; wet area from the row to the next, at the last row the cell's plan area; volume of
// water up to the row. Where the area falls somewhere, these columns can hold the sum of its rises, and the
// second ones (cellarean, cellvoln) that of its falls: the cell's area and volume are then the difference.
struct bathymetrycell {
  int num = 0;     // rows, by rising elevation
  int npoint = 1;  // upper row of the last lookup's interval: 1 at or below the first row, num above the last
  int npointn = 1; // the same for the second columns
  bool hasvd = false; // lookups in the second columns answer
  TableMemory memory;

  double& cellh(int i) { return cellh()(i); }
  double& cellarea(int i) { return cellarea()(i); }
  double& cellvol(int i) { return cellvol()(i); }
  double& cellarean(int i) { return cellarean()(i); }
  double& cellvoln(int i) { return cellvoln()(i); }
  double cellh(int i) const { return cellh()(i); }
  double cellarea(int i) const { return cellarea()(i); }
  double cellvol(int i) const { return cellvol()(i); }
  double cellarean(int i) const { return cellarean()(i); }
  double cellvoln(int i) const { return cellvoln()(i); }

  TableColumn<double> cellh() { return memory.column(0, num, rowsize); }
  TableColumn<double> cellarea() { return memory.column(1, num, rowsize); }
  TableColumn<double> cellvol() { return memory.column(2, num, rowsize); }
  TableColumn<double> cellarean() { return memory.column(numbers(num), numsecond(), 2); }
  TableColumn<double> cellvoln() { return memory.column(numbers(num) + 1, numsecond(), 2); }
  TableColumn<const double> cellh() const { return memory.column(0, num, rowsize); }
  TableColumn<const double> cellarea() const { return memory.column(1, num, rowsize); }
  TableColumn<const double> cellvol() const { return memory.column(2, num, rowsize); }
  TableColumn<const double> cellarean() const { return memory.column(numbers(num), numsecond(), 2); }
  TableColumn<const double> cellvoln() const { return memory.column(numbers(num) + 1, numsecond(), 2); }
  // Rows of the second columns; they stand behind those of the first.
  int numsecond() const { return memory.size() > numbers(num) ? num : 0; }

  static constexpr int rowsize = 3;
  static constexpr int numbers(int rows) { return rowsize * rows; }
};

// Area and volume at a row, of a split table too.
inline double rowarea(const bathymetrycell& table, int p)
{
  return table.numsecond() > 0 ? table.cellarea(p) - table.cellarean(p) : table.cellarea(p);
}
inline double rowvolume(const bathymetrycell& table, int p)
{
  return table.numsecond() > 0 ? table.cellvol(p) - table.cellvoln(p) : table.cellvol(p);
}

namespace gridbathcell {

// Rows closer than this count as one, ft.
inline constexpr double leastheight = 1.0e-5;

// All rows zero; the second columns exist on request.
void allocatebathcell(bathymetrycell& bathycell, int num, bool hascellvoldecomp = false);
void deallocatebathcell(bathymetrycell& bathycell);
void rescalebathcell(bathymetrycell& bathycell, double lengthmultiplier);

// Area and volume at a water level. Callers keep the last level asked (ch) beside the answer, and a level
// that stays costs one comparison.
inline void updatebathcell(bathymetrycell& bathycell, double wsel, double& ch, double& carea, double& cvol);
// Area and volume in the second columns; a table without them answers nothing.
inline void updatebathcelln(bathymetrycell& bathycell, double wsel, double& chn, double& carean,
                            double& cvoln);
// Water level and area at a volume; here the volume (cvol) is what callers keep.
void updatebathcellvol(bathymetrycell& bathycell, double vol, double& cvol, double& carea, double& ch);

// The answers within the interval that the last lookup found.
void bathcellget(const bathymetrycell& bathycell, double wsel, double& carea, double& cvol);
void bathcellgetn(const bathymetrycell& bathycell, double wsel, double& carean, double& cvoln);
void bathcellvolget(const bathymetrycell& bathycell, double vol, double& carea, double& ch);

// Volume at the last row.
double getbathcellvolwet(const bathymetrycell& bathycell);
// Wet area at a water level, without steps: interpolated between the rows, at most that of the last one.
double computebathycellareawet(const bathymetrycell& bathycell, double wsel);
// Volume at a water level, without a trace in the table.
inline double computebathycellvolume(const bathymetrycell& bathycell, double wsel);
// Water level at a volume, without a trace in the table.
double computebathycelllevel(const bathymetrycell& bathycell, double vol);
// Does the area never fall from one row to the next, but for a harmless share of the greatest area below?
bool cellhasconvexvolbathy(const bathymetrycell& bathycell, double harmlessfall = 0);

// The volumes from the first row's upwards, each slice with the area of its lower row.
void integratevolumes(TableColumn<const double> levels, TableColumn<const double> areas,
                      TableColumn<double> volumes);
// Moves rows that coincide with the next one halfway down to the row below, and says so; j is the cell.
void removebathcellduplicateelevation(bathymetrycell& bathycell, int j);
// Splits the area into what rises (first columns) and what falls (second columns).
void preprocessbathycellnp(bathymetrycell& bathycell);

// Two columns of a table within interval j: the area of its lower row, and a point between the rows.
inline void getinterval(TableColumn<const double> keys, TableColumn<const double> areas,
                        TableColumn<const double> values, int j, double key, double& area, double& value)
{
  area = areas(j - 1);
  value = interpolate(values, j, intervalshare(keys, j, key));
}

// Area and volume at a level: an empty cell up to the first row, a prism above the last.
inline void lookuplevel(TableColumn<const double> levels, TableColumn<const double> areas,
                        TableColumn<const double> volumes, int& npoint, double wsel, double& area,
                        double& volume)
{
  const int num = levels.size();
  const int j = findinterval(levels, num, wsel, npoint);
  if (j == 0) return;
  keepinterval(npoint, j, num);
  if (j == 1) {
    area = areas(1);
    volume = 0;
  } else if (j > num) {
    area = areas(num);
    volume = volumes(num) + area * (wsel - levels(num));
  } else
    getinterval(levels, areas, volumes, j, wsel, area, volume);
}

inline void updatebathcell(bathymetrycell& bathycell, double wsel, double& ch, double& carea, double& cvol)
{
  if (bathycell.num == 0 || wsel == ch) return;
  ch = wsel;
  const bathymetrycell& table = bathycell;
  lookuplevel(table.cellh(), table.cellarea(), table.cellvol(), bathycell.npoint, wsel, carea, cvol);
}

inline void updatebathcelln(bathymetrycell& bathycell, double wsel, double& chn, double& carean,
                            double& cvoln)
{
  if (bathycell.num == 0 || wsel == chn || !bathycell.hasvd) return;
  chn = wsel;
  const bathymetrycell& table = bathycell;
  lookuplevel(table.cellh(), table.cellarean(), table.cellvoln(), bathycell.npointn, wsel, carean, cvoln);
}

inline double computebathycellvolume(const bathymetrycell& bathycell, double wsel)
{
  const int j = findinterval(bathycell.cellh(), bathycell.num, wsel, bathycell.npoint) - 1;
  return j < 1 ? 0 : rowvolume(bathycell, j) + rowarea(bathycell, j) * (wsel - bathycell.cellh(j));
}

} // namespace gridbathcell
} // namespace surface
