// Places of the bed at which a method is evaluated: sub-region s of cell j, or all of the cell's wetted part.
#pragma once

#include "Common/src/Copies.h"
#include "Sediment/src/Bed/SedBedAccessors.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMethods.h"
#include "Sediment/src/Terrain/SedBathy.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedcoeffdatamodule {

inline constexpr int wetpart = 0; // in place of a sub-region's number

// Whether the settings name any way to share a cell's erosion, and whether that way gives each sub-region a
// bed of its own, and a flow of its own.
inline bool hassubcellerosion(const sedcontroltype& sedcontrol)
{
  return sedcontrol.erossubcellmethodid >= erossubcell::constant &&
         sedcontrol.erossubcellmethodid <= erossubcell::fullsubgrid;
}
inline bool isbedbysubregion(const sedcontroltype& sedcontrol)
{
  return sedcontrol.erossubcellmethodid == erossubcell::variablebed ||
         sedcontrol.erossubcellmethodid == erossubcell::fullsubgrid;
}
inline bool isflowbysubregion(const sedcontroltype& sedcontrol)
{
  return sedcontrol.erossubcellmethodid == erossubcell::fullsubgrid;
}

[[gnu::always_inline]] inline sedflow flowofplace(const sedhydrotype& sedhydro, int j, int s)
{
  return s == wetpart ? flowofcell(sedhydro, j) : flowofsubregion(sedhydro, j, s);
}
// ft2/s. That of the cells has to be brought up to date first.
inline double unitflowofplace(const sedhydrotype& sedhydro, int j, int s)
{
  if (s == wetpart) return sedhydro.cellq(j);
  return sedhydro.cells(j).subcellvel(s) * sedhydro.cells(j).subcelldepth(s);
}

// For formulas that have the specific gravity built in.
inline sedgrain quartzgrain(const sedwater& water, double diameter) { return {diameter, 2.65 * water.rho}; }

template <int percent>
inline constexpr const percentile& percentileof =
    *std::find_if(percentiles, std::end(percentiles), [](auto& row) { return row.percent == percent; });

// To be called before a loop that asks for diameterofplace.
template <int percent>
void updatediameters(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, bool bysubregion)
{
  if (bysubregion)
    updatediameter{percentileof<percent>}(sedcoeffdata, sedgrains);
  else
    updatewetdiameter{percentileof<percent>}(sedcoeffdata, sedgrains);
}

// The diameter of each cell's wetted part that so many percent are finer than, brought up to date.
template <int percent>
View1<const double> wetdiameters(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  updatewetdiameter{percentileof<percent>}(sedcoeffdata, sedgrains);
  return sedcoeffdata.*percentileof<percent>.wet;
}

template <int percent>
double diameterofplace(const sedcoeffdatatype& sedcoeffdata, int j, int s)
{
  if (s == wetpart) return (sedcoeffdata.*percentileof<percent>.wet)(j);
  return subregionrange(sedcoeffdata.subregionstart, j)
      .of(sedcoeffdata.*percentileof<percent>.ofsubregions)(s);
}

// To be called before a loop that asks for fractionsofplace.
inline void updatefractions(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, bool bysubregion)
{
  if (!bysubregion)
    updatesedcoeffdatafracgrainwet(sedcoeffdata, *sedcoeffdata.sedbathy, *sedcoeffdata.sedbed, sedgrains);
}
inline View1<const double> fractionsofplace(const sedcoeffdatatype& sedcoeffdata, int j, int s)
{
  if (s == wetpart) return sedcoeffdata.cellfracgrainwet.column(j);
  return sedbedmodule::getsedbedactivelayerfraccellsubregion(*sedcoeffdata.sedbed, j, s);
}

// The hiding factors, or a critical value: (sub-region, grain).
using classvalues = View2<double> sedcoeffdatacelltype::*;
inline constexpr classvalues hidingfactors = &sedcoeffdatacelltype::fachidexp;
inline constexpr classvalues criticalshears = &sedcoeffdatacelltype::critshearcor;
inline constexpr classvalues criticalshields = &sedcoeffdatacelltype::critshieldscor;
inline constexpr classvalues criticalvelocities = &sedcoeffdatacelltype::critcurvelcor;

// Rewrites the noncohesive classes in all sub-regions of the active cells. fill(j, s, classes) writes those
// of a place; what it gives for the wetted part goes to all sub-regions.
template <classvalues values, class Fill>
void fillplaces(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, bool bysubregion,
                const Fill& fill)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    const View2<double> entries = sedcoeffdata.cells(j).*values;
    const int places = bysubregion ? entries.rows() : 1;
    for (int s = 1; s <= places; ++s) fill(j, bysubregion ? s : wetpart, entries.row(s));
    for (int s = places + 1; s <= entries.rows(); ++s)
      for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) entries(s, k) = entries(1, k);
  });
}

// Raises a critical value as factor(j, s, k) raises the critical shear: a velocity by the root.
template <classvalues values, class Factor>
void scalecriticalvalues(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, const Factor& factor)
{
  constexpr bool isvelocity = values == criticalvelocities;
  foreachactivecell(sedcoeffdata, [&](int j) {
    const View2<double> entries = sedcoeffdata.cells(j).*values;
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      for (int s = 1; s <= entries.rows(); ++s)
        entries(s, k) *= isvelocity ? std::sqrt(factor(j, s, k)) : factor(j, s, k);
  });
}

// The mean of class k over the plan area of cell j, wet or dry.
template <classvalues values>
double meanovercell(const sedcoeffdatatype& sedcoeffdata, int j, int k)
{
  const View2<double> entries = sedcoeffdata.cells(j).*values;
  const View1<double> areas = sedcoeffdata.sedbathy->cells(j).subcelldiffarea;
  double total = 0;
  for (int s = 1; s <= entries.rows(); ++s) total += areas(s) * entries(s, k);
  return total * sedcoeffdata.geom2d->gridgeom.cellbathainv(j);
}

// Writes value(j) times the factor for all internal cells. A single-precision result has zeros behind them.
template <class Value, class T>
void copyclassresult(const sedcoeffdatatype& sedcoeffdata, const Value& value, View1<T> result,
                     double factor = 1)
{
  copyresult<rounded::afterproduct>(sedcoeffdata.numcellsint, value, result, factor);
  if constexpr (std::is_same_v<T, float>) result.part(sedcoeffdata.numcellsint + 1, result.size()).fill(0);
}

} // namespace surface::sedcoeffdatamodule
