// Water levels of faces, inline for the passes over all faces.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>
#include <type_traits>

namespace surface::gridbathymetry {

// The water on both sides of a face. The higher side counts as upstream, the left one when they are level.
struct waterbeside {
  double left;
  double right;
  double high;
  int upper;    // the cell upstream
  double bed;   // upstream
  double depth; // upstream
  double step;  // height of the step of the bed
};

inline waterbeside findwaterbeside(const bathymetry& bathy, View1<const double> cellwsel, int k)
{
  const int l = bathy.facelcell(k);
  const int r = bathy.facercell(k);
  const double left = cellwsel(l);
  const double right = cellwsel(r);
  const double high = left >= right ? left : right;
  const int upper = left >= right ? l : r;
  const double bed = bathy.cellz(upper);
  return {left, right, high, upper, bed, high - bed, std::abs(bathy.facedz(k))};
}

// The methods average, highest and upwind stay at or above the face's invert.
inline double computefacewselavg(const bathymetry& bathy, View1<const double> cellwsel, View1<const double>,
                                 int k)
{
  return atleast(0.5 * (cellwsel(bathy.facelcell(k)) + cellwsel(bathy.facercell(k))), bathy.facez(k));
}

inline double computefacewselmax(const bathymetry& bathy, View1<const double> cellwsel, View1<const double>,
                                 int k)
{
  return atleast(atleast(cellwsel(bathy.facelcell(k)), cellwsel(bathy.facercell(k))), bathy.facez(k));
}

// Velocities are positive from the left cell to the right one.
inline double computefacewselupwind(const bathymetry& bathy, View1<const double> cellwsel,
                                    View1<const double> facevel, int k)
{
  if (facevel(k) > 0) return atleast(cellwsel(bathy.facelcell(k)), bathy.facez(k));
  if (facevel(k) < 0) return atleast(cellwsel(bathy.facercell(k)), bathy.facez(k));
  return computefacewselmax(bathy, cellwsel, facevel, k);
}

// Level over a step of the bed. Beyond a boundary cell that lies lower, the water falls by as much again. An
// inner face that starts below the bottom upstream is no dam, but no deeper than the water there.
inline double computesteplevel(const bathymetry& bathy, const waterbeside& water, int k)
{
  const bool isouter = bathy.iscellbdry(bathy.facercell(k));
  double low = water.left < water.right ? water.left : water.right;
  if (isouter && water.right < water.left) low = water.right - (water.left - water.right);
  const double base = atleast(bathy.facez(k), low);
  const double height = base - water.bed;
  if (height < 0 && !isouter)
    return atmost(base + water.depth * water.depth / (2 * water.step), bathy.facez(k) + water.depth);
  return base + (water.depth * water.depth - height * height) / (2 * water.step);
}

// The level at which a face has this flow area.
inline double findfacelevel(const bathymetryface& table, double area)
{
  const int num = table.num, j = findinterval(table.facearea(), num, area, atleast(table.npoint, 1));
  if (j > num) return table.faceh(num) + (area - table.facearea(num)) / table.length;
  return j > 1 ? interpolate(table.faceh(), j, intervalshare(table.facearea(), j, area)) : table.faceh(1);
}

// Water that runs down evenly has one section all the way through its cell: its volume over that way. The
// cell's table holds it as a pool at the low end, and at the pool's level the face would pass far more.
// `step` is how far the bed falls within the cell, or the next one.
inline double computeevenlevel(const bathymetry& bathy, const waterbeside& water, double step, int k)
{
  const double sheet = bathy.cellmeandepth(water.upper);
  if (!(sheet > 0)) return bathy.facez(k);
  // A river that is far deeper than its bed falls is a pool that reaches through the cell. But a face that
  // begins below the cell's bottom is no deeper than the water there.
  const double pool = atmost(water.high, bathy.facez(k) + water.depth);
  const double reach = water.depth / (12 * step) - 1;
  if (reach >= 1 || bathy.bathfaces(k).num == 0) return pool;
  // A creek runs from face to face, but a sheet comes to each face from its own part of the hillside. By
  // Manning's formula, the triangle in which the face's table gathers a sheet passes as much with less area.
  const double area = bathy.cellbatha(water.upper), creek = bathy.cellway(water.upper);
  const double fall = bathy.facefall(k), tilt = bathy.facetilt(k);
  const double way = creek + tilt * (area / bathy.facelength(k) - creek);
  const double gathered = 2 * sheet < fall ? std::sqrt(std::sqrt(2 * sheet / fall)) : 1;
  const double section = sheet * area / way * (1 - tilt * (1 - gathered));
  const double level = atmost(findfacelevel(bathy.bathfaces(k), section), pool);
  return level + atleast(reach, 0.0) * (pool - level);
}

// The higher level where the water stands or runs up a step of the bed, and that of an even flow where it
// runs down. Beside a given stage it is less over a step that is high beside the water's depth. Over a low
// step the level can be the mean of both.
template <bool deepmean>
double computelimitedlevel(const bathymetry& bathy, View1<const double> cellwsel, int k)
{
  const waterbeside water = findwaterbeside(bathy, cellwsel, k);
  const auto [left, right, high, upper, bed, depth, step] = water;
  const bool isouter = bathy.iscellbdry(bathy.facercell(k)), isoutlet = isouter && left == right;
  if (high <= bathy.facez(k) || (!isoutlet && (right - left) * bathy.facedz(k) <= 0)) return high;
  if (deepmean && depth >= 2 * step) return 0.5 * (left + right);
  if (!isouter) return computeevenlevel(bathy, water, step, k);
  if (isoutlet) return computeevenlevel(bathy, water, bathy.cellfall(upper), k);
  if (depth >= 2 * step) return high;
  double level = computesteplevel(bathy, water, k);
  if (depth > step) level = ((2 * step - depth) * level + (depth - step) * high) / step;
  return atmost(level, high);
}

inline double computefacewseltov(const bathymetry& bathy, View1<const double> cellwsel, View1<const double>,
                                 int k)
{
  return computelimitedlevel<false>(bathy, cellwsel, k);
}

inline double computefacewseltovavg(const bathymetry& bathy, View1<const double> cellwsel,
                                    View1<const double>, int k)
{
  return computelimitedlevel<true>(bathy, cellwsel, k);
}

// The greatest of the mean level, two thirds of the higher water above the invert, and the level over the
// step.
inline double computefacewselquil(const bathymetry& bathy, View1<const double> cellwsel, View1<const double>,
                                  int k)
{
  const waterbeside water = findwaterbeside(bathy, cellwsel, k);
  const double invert = bathy.facez(k);
  double level = atleast(0.5 * (water.left + water.right), invert + (water.high - invert) * 0.666667);
  if (water.depth < 2 * water.step) level = atleast(level, computesteplevel(bathy, water, k));
  return atmost(level, water.high);
}

// Hands the method's function to the work as a constant, so that a pass over all faces takes it in line.
using facelevelfunction = double(const bathymetry&, View1<const double>, View1<const double>, int);
template <facelevelfunction* function>
using facelevelconstant = std::integral_constant<facelevelfunction*, function>;

template <class Work>
auto withfacemethod(int method, Work work)
{
  switch (method) {
  case average: return work(facelevelconstant<computefacewselavg>());
  case highest: return work(facelevelconstant<computefacewselmax>());
  case upwind: return work(facelevelconstant<computefacewselupwind>());
  case palori: return work(facelevelconstant<computefacewselquil>());
  case verlimaverage: return work(facelevelconstant<computefacewseltovavg>());
  default: return work(facelevelconstant<computefacewseltov>());
  }
}

// Of the water in cell j, for the level functions of its faces.
inline void updatemeandepth(bathymetry& bathy, View1<const double> cellwsel, int j)
{
  const double volume = gridbathcell::computebathycellvolume(bathy.bathcells(j), cellwsel(j));
  bathy.cellmeandepth(j) = volume / bathy.cellbatha(j);
}

// Looks all faces up at the levels of the method, then calls after(k, whether the level moved).
template <class After>
void updatefaces(bathymetry& bathy, int method, View1<const double> cellwsel, View1<const double> facevel,
                 View1<double> fbathh, View1<double> fbatharea, View1<double> fbathhydrad,
                 View1<double> fbathmanning, After after)
{
  foreachitem(bathy.cellmeandepth.size(), [&](int j) {
    fetchahead(bathy.bathcells, j);
    updatemeandepth(bathy, cellwsel, j);
  });
  withfacemethod(method, [&](auto facelevel) {
    foreachitem(bathy.bathfaces.size(), [&](int k) {
      fetchahead(bathy.bathfaces, k);
      const double level = facelevel(bathy, cellwsel, facevel, k);
      const bool moves = level != fbathh(k);
      gridbathface::updatebathface(bathy.bathfaces(k), level, bathy.facelength(k), fbathh(k), fbatharea(k),
                                   fbathhydrad(k), fbathmanning(k));
      after(k, moves);
    });
  });
}

} // namespace surface::gridbathymetry
