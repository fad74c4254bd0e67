// Water levels of faces, inline for the passes over all faces.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Terrain/GridBathymetry.h"

#include <cmath>
#include <numbers>
#include <type_traits>

namespace surface::gridbathymetry {

// The water on both sides of a face. The higher side counts as upstream, the left one when they are level.
struct waterbeside {
  double left;
  double right;
  double high;
  int upper;    // the cell upstream
  double depth; // there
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
  return {left, right, high, upper, high - bathy.cellz(upper), std::abs(bathy.facedz(k))};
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
  const double height = base - bathy.cellz(water.upper);
  if (height < 0 && !isouter)
    return atmost(base + water.depth * water.depth / (2 * water.step), bathy.facez(k) + water.depth);
  return base + (water.depth * water.depth - height * height) / (2 * water.step);
}

// How high a crest on face k stands above the bottom of the cell before it.
inline double crestbefore(const bathymetry& bathy, int cell, int k)
{
  return clamped(bathy.facez(k) - bathy.cellz(cell), 0, bathy.facecrest(k));
}

// A creek's section at a face, ft2. On its way through a cell the bed falls, but the cell's table holds the
// water as a pool at the low end. So the section of an even flow is the mean of the face's areas while the
// level sinks from the pool's by as much.
inline double creeksection(const bathymetryface& table, double pool, double depth, double fall, double drop)
{
  constexpr double gausspoints[] = {0.2113248654051871, 0.7886751345948129};
  constexpr double meancosine = std::numbers::pi / 4; // of the angles at which random lines cross a face
  const double sinking = atmost(fall, depth);
  double mean = 0;
  for (const double point : gausspoints)
    mean += 0.5 * gridbathface::computebathfacearea(table, pool - point * sinking, table.length);
  // A creek winds, and is narrower than where the faces cut it. A river as wide as they are runs straight on,
  // and so does a canal, whose surface falls many times as far as its bed.
  const double winding = (1 - meancosine) * atmost(5 * fall / drop, 1.0);
  const double widthshare = atmost(mean / (table.length * (depth - 0.5 * sinking)), 1.0);
  return mean * (1 - winding * (1 - widthshare)) * sinking / fall;
}

// That of a sheet on a hillside, which the face's table gathers in a triangle. By Manning's formula that
// passes as much with less area.
inline double sheetsection(const bathymetryface& table, double sheet, double fallalong)
{
  const double gathered = 2 * sheet < fallalong ? std::sqrt(std::sqrt(2 * sheet / fallalong)) : 1;
  return sheet * table.length * gathered;
}

// The level at face k of water that runs down evenly, while its bed falls by `fall` within the cell and its
// surface by `drop`. RiverTest.cpp and RainTest.cpp hold the numbers to Manning's formula in rivers, canals
// and brooks and on hillsides, and behind roads to that of a weir.
inline double computeevenlevel(const bathymetry& bathy, const waterbeside& water, double fall, double drop,
                               int k)
{
  const bathymetryface& table = bathy.bathfaces(k);
  // A face that begins below the cell's bottom is no deeper than the water there.
  const double depth = atmost(water.high - bathy.facez(k), water.depth), pool = bathy.facez(k) + depth;
  if (!(fall > 0 && depth > 0) || table.num == 0) return pool;
  // Only thin water comes down a hillside as a sheet.
  const double share = bathy.facetilt(k) * clamped(2 - water.depth / fall, 0, 1);
  double section = 0;
  if (share < 1) section += (1 - share) * creeksection(table, pool, depth, fall, drop);
  if (share > 0) section += share * sheetsection(table, bathy.cellmeandepth(water.upper), bathy.facefall(k));
  // Behind a crest the water stands until it is as deep over it as the crest is high.
  const double standing = bathy.facez(k) + (1 - share) * crestbefore(bathy, water.upper, k);
  return atmost(atleast(gridbathface::computebathfacelevel(table, section), standing), pool);
}

// The higher level where the water stands or runs up a step of the bed, and that of an even flow where it
// runs down. Beside a given stage it is less over a step that is high beside the water's depth. Over a low
// step the level can be the mean of both.
template <bool deepmean>
double computelimitedlevel(const bathymetry& bathy, View1<const double> cellwsel, int k)
{
  const waterbeside water = findwaterbeside(bathy, cellwsel, k);
  const auto [left, right, high, upper, depth, step] = water;
  if (high <= bathy.facez(k)) return high;
  const int rightcell = bathy.facercell(k);
  const bool isouter = bathy.iscellbdry(rightcell);
  if (isouter && left == right) { // an outlet, beyond which nobody gives a stage
    const double drop = bathy.cellfall(rightcell);
    return computeevenlevel(bathy, water, atmost(drop, bathy.cellfall(upper)), drop, k);
  }
  if ((right - left) * bathy.facedz(k) <= 0) return high;
  if (deepmean && depth >= 2 * step) return 0.5 * (left + right);
  if (!isouter) {
    // The bed may fall at the face alone. Where the levels meet, the water stands: in full if it is deeper
    // than the face lies below its cell, and a dry cell has none.
    const double fall = atmost(step, bathy.cellfall(upper)), drop = std::abs(left - right);
    const double pool = atmost(high, bathy.facez(k) + 2 * depth);
    return pool + atmost(2 * drop / fall, 1.0) * (computeevenlevel(bathy, water, fall, drop, k) - pool);
  }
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
