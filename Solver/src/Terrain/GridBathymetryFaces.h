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

// Thin water runs down a slope as a sheet along the whole face, but the table of a sloping cell holds it at
// the low end. Answers how deep it has to stand there to pass as much as a sheet of the cell's mean depth. By
// Manning's formula, a triangular section of depth d passes as much as a sheet of d^(8/5) / 2 / fall^(3/5).
inline double computesheetdepth(const bathymetry& bathy, int upper, int k)
{
  const double sheet = bathy.cellmeandepth(upper), fall = bathy.facefall(k);
  if (!(2 * sheet < fall)) return sheet + 0.5 * fall;
  // To the power of 5/8. Single precision does for a depth, and has the faster roots.
  const float share = float(2 * sheet / fall), root = std::sqrt(share);
  return fall * double(root * std::sqrt(std::sqrt(root)));
}

// The higher level, but less where the water runs down a step that is high beside its depth. Over such a
// step, deep water has the higher level too, or the mean of both. An inner face lets out at least the sheet.
template <bool deepmean>
double computelimitedlevel(const bathymetry& bathy, View1<const double> cellwsel, int k)
{
  const waterbeside water = findwaterbeside(bathy, cellwsel, k);
  const auto [left, right, high, upper, bed, depth, step] = water;
  if ((right - left) * bathy.facedz(k) <= 0 || high <= bathy.facez(k)) return high;
  if (depth >= 2 * step) return deepmean ? 0.5 * (left + right) : high;
  double level = computesteplevel(bathy, water, k);
  if (depth > step) level = ((2 * step - depth) * level + (depth - step) * high) / step;
  if (!bathy.iscellbdry(bathy.facercell(k))) {
    // A face above the cell's bottom takes part as the water rises above it.
    const double share = atmost((high - bathy.facez(k)) / depth, 1.0);
    level = atleast(level, bathy.facez(k) + share * computesheetdepth(bathy, upper, k));
  }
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
