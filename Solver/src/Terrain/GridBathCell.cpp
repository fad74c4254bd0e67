/*
 * Builds the elevation tables of cells and answers lookups in them. Levels and areas are the
 * input, and integratevolumes derives the volumes from them, so code that moves a level or an area
 * has to integrate again. A lookup that updates stores the interval it found in the table, and the
 * get functions then answer from that interval without a search. The compute functions leave the
 * table as it is. A cell whose area falls somewhere can be split into rises and falls, and net
 * values are then differences of the two.
 */
#include "Solver/src/Terrain/GridBathCell.h"

#include "Common/src/Log.h"

namespace surface::gridbathcell {

namespace {

// Five columns instead of three are what makes numsecond answer, as it goes by the size of the
// memory. A negative num gives a table without rows.
void allocaterows(bathymetrycell& bathycell, int num, int columns)
{
  bathycell.num = std::max(num, 0);
  bathycell.memory = TableMemory(columns * bathycell.num);
}

// The next area above row i that isn't the quotient of two differences near zero.
double properareaabove(const bathymetrycell& bathycell, int i)
{
  // Starts above row i, so it doesn't matter that the caller has already moved that row. If rows
  // coincide up to the top, the last row's area is taken.
  int above = i + 1;
  while (above < bathycell.num && bathycell.cellh(above + 1) - bathycell.cellh(above) < leastheight) ++above;
  return bathycell.cellarea(above);
}

} // namespace

void allocatebathcell(bathymetrycell& bathycell, int num, bool hascellvoldecomp)
{
  deallocatebathcell(bathycell);
  bathycell.hasvd = hascellvoldecomp;
  allocaterows(bathycell, num, hascellvoldecomp ? 5 : 3);
}

// Everything returns to its default, the remembered intervals too, except hasvd.
void deallocatebathcell(bathymetrycell& bathycell)
{
  const bool hasvd = bathycell.hasvd;
  bathycell = {};
  bathycell.hasvd = hasvd;
}

void rescalebathcell(bathymetrycell& bathycell, double lengthmultiplier)
{
  const double square = lengthmultiplier * lengthmultiplier;
  const double cube = square * lengthmultiplier;
  for (int i = 1; i <= bathycell.num; ++i) {
    bathycell.cellh(i) *= lengthmultiplier;
    bathycell.cellarea(i) *= square;
    bathycell.cellvol(i) *= cube;
    // A table of three columns has no second areas and volumes to scale.
    if (bathycell.numsecond() == 0) continue;
    bathycell.cellarean(i) *= square;
    bathycell.cellvoln(i) *= cube;
  }
}

void updatebathcellvol(bathymetrycell& bathycell, double vol, double& cvol, double& carea, double& ch)
{
  const int num = bathycell.num;
  if (num == 0 || vol == cvol) return;
  cvol = vol;
  const int j = findinterval(bathycell.cellvol(), num, vol, bathycell.npoint);
  if (j == 0) return;
  keepinterval(bathycell.npoint, j, num);
  // The area is that of the interval's lower row. With 4 rows, j = 3 takes row 2, j = 1 takes row
  // 1, and a volume above the table takes row 4.
  carea = bathycell.cellarea(j > num ? num : std::max(j - 1, 1));
  ch = computebathycelllevel(bathycell, vol);
}

// Needs npoint of at least 2, because the area is read from row npoint - 1. A lookup at or below
// the first row leaves it at 1.
void bathcellget(const bathymetrycell& bathycell, double wsel, double& carea, double& cvol)
{
  getinterval(bathycell.cellh(), bathycell.cellarea(), bathycell.cellvol(), bathycell.npoint, wsel, carea,
              cvol);
}

void bathcellgetn(const bathymetrycell& bathycell, double wsel, double& carean, double& cvoln)
{
  getinterval(bathycell.cellh(), bathycell.cellarean(), bathycell.cellvoln(), bathycell.npointn, wsel, carean,
              cvoln);
}

void bathcellvolget(const bathymetrycell& bathycell, double vol, double& carea, double& ch)
{
  getinterval(bathycell.cellvol(), bathycell.cellarea(), bathycell.cellh(), bathycell.npoint, vol, carea, ch);
}

double getbathcellvolwet(const bathymetrycell& bathycell)
{
  return bathycell.num > 0 ? rowvolume(bathycell, bathycell.num) : 0.0;
}

double computebathycellareawet(const bathymetrycell& bathycell, double wsel)
{
  const int num = bathycell.num;
  const int j = num > 0 ? findinterval(bathycell.cellh(), num, wsel, bathycell.npoint) : 0;
  if (j == 0) return 0;
  const auto areas = [&](int i) { return rowarea(bathycell, i); };
  if (j == 1) return areas(1);
  const double plan = areas(num);
  if (wsel >= bathycell.cellh(num)) return plan;
  // Where the area falls towards the top, a row in between can exceed the plan area. With areas
  // 10, 40 and 30 at levels 0, 1 and 2, level 0.9 interpolates to 37 and is cut to 30.
  return std::min(interpolate(areas, j, intervalshare(bathycell.cellh(), j, wsel)), plan);
}

double computebathycelllevel(const bathymetrycell& bathycell, double vol)
{
  const int num = bathycell.num;
  const int j = findinterval(bathycell.cellvol(), num, vol, bathycell.npoint);
  if (j <= 1) return bathycell.cellh(1);
  // Above the table the cell has vertical walls. With level 10, volume 500 and area 100 at the
  // last row, a volume of 700 stands at 12.
  if (j > num) return bathycell.cellh(num) + (vol - bathycell.cellvol(num)) / bathycell.cellarea(num);
  return interpolate(bathycell.cellh(), j, intervalshare(bathycell.cellvol(), j, vol));
}

bool cellhasconvexvolbathy(const bathymetrycell& bathycell, double harmlessfall)
{
  double widest = 0;
  for (int i = 1; i <= bathycell.num; ++i) {
    const double area = bathycell.cellarea(i);
    // Compares with the widest row so far, not with the row before, so small falls can't add up
    // unnoticed. With harmlessfall 0.05, areas 100, 96 and 92 fail at 92, which is below 95.
    if (area < (1 - harmlessfall) * widest) return false;
    widest = std::max(widest, area);
  }
  return true;
}

void integratevolumes(TableColumn<const double> levels, TableColumn<const double> areas,
                      TableColumn<double> volumes)
{
  // The first volume is the caller's and stays. From 0, levels 0, 1, 3 with areas 10, 20 below the
  // upper two give volumes 0, 10, 50.
  for (int i = 2; i <= volumes.size(); ++i)
    volumes(i) = volumes(i - 1) + areas(i - 1) * (levels(i) - levels(i - 1));
}

void removebathcellduplicateelevation(bathymetrycell& bathycell, int j)
{
  bool repaired = false;
  for (int i = 2; i < bathycell.num; ++i) {
    const double next = bathycell.cellh(i + 1);
    if (!(next - bathycell.cellh(i) < leastheight)) continue;
    printline("WARNING: Found duplicate elevations at cell: ", j, ", i: ", i);
    printline("cellH(i:i+1): ", bathycell.cellh(i), " ", next);
    // Going upwards, each move builds on the row moved before it: levels 1, 2, 2, 2, 3 become 1,
    // 1.5, 1.75, 2, 3. The first and last rows stay where they are.
    bathycell.cellh(i) = 0.5 * (next + bathycell.cellh(i - 1));
    bathycell.cellarea(i) = 0.5 * (properareaabove(bathycell, i) + bathycell.cellarea(i - 1));
    repaired = true;
  }
  if (!repaired) return;
  integratevolumes(bathycell.cellh(), bathycell.cellarea(), bathycell.cellvol());
  printline("Elevation(ft)      Area(ft^2)       Volume(ft^3)");
  for (int i = 2; i <= bathycell.num; ++i)
    printline(aligned(shortest(bathycell.cellh(i)), 13), " ", aligned(shortest(bathycell.cellarea(i)), 15),
              " ", aligned(shortest(bathycell.cellvol(i)), 18));
}

void preprocessbathycellnp(bathymetrycell& bathycell)
{
  if (bathycell.num == 0) return;
  // The copy keeps the old rows readable, since allocaterows replaces the memory. Only the first
  // areas are read from it, so the table must not be split yet.
  const bathymetrycell whole = bathycell;
  allocaterows(bathycell, whole.num, 5);
  bathycell.hasvd = true;
  bathycell.cellh(1) = whole.cellh(1);
  bathycell.cellarea(1) = whole.cellarea(1);
  for (int i = 2; i <= whole.num; ++i) {
    const double growth = whole.cellarea(i) - whole.cellarea(i - 1);
    bathycell.cellh(i) = whole.cellh(i);
    // Both sums never fall, and their difference is the old area. Areas 10, 30, 25, 40 give rises
    // 10, 30, 30, 45 and falls 0, 0, 5, 5.
    bathycell.cellarea(i) = bathycell.cellarea(i - 1) + std::max(growth, 0.0);
    bathycell.cellarean(i) = bathycell.cellarean(i - 1) - std::min(growth, 0.0);
  }
  // Volumes start from the zero of the new memory at the first row, not from the old volumes.
  integratevolumes(bathycell.cellh(), bathycell.cellarea(), bathycell.cellvol());
  integratevolumes(bathycell.cellh(), bathycell.cellarean(), bathycell.cellvoln());
}

} // namespace surface::gridbathcell
