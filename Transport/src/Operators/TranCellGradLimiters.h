// Slope limiters: they shrink a cell's gradient until it leads to no new extreme halfway to any neighbour.
#pragma once

#include "Transport/src/Operators/TranCellGrad.h"

namespace surface::transportcellgradient {

using transportcontrol::slopelimiter;
using enum slopelimiter;

// One limiter: on all internal cells, or on cell j. With volumes and areas only wet neighbours count, and a
// dry cell gets no gradient.
template <slopelimiter limiter>
struct limitslopes {
  // The gradient of cell j goes in unlimited and comes out limited; other entries are not written.
  // Pass volumes and areas together or leave both empty: once there are volumes, the areas are
  // read as well.
  void operator()(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                  View1<const double> cellvolstate, View1<const double> faceareastate,
                  View1<const double> cellvar, View1<double> cellgradx, View1<double> cellgrady, int j) const;
  // Takes only the number of internal cells from trancellgrad. Its limmethodid is not consulted,
  // since the template argument has already fixed the limiter.
  void operator()(const trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                  View1<const double> faceareastate, View1<const double> cellvar, View1<double> cellgradx,
                  View1<double> cellgrady) const;
  // The empty views stand for an all-wet mesh: each neighbour that is not a boundary cell counts,
  // and cell j is never taken as dry.
  void operator()(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom, View1<const double> cellvar,
                  View1<double> cellgradx, View1<double> cellgrady, int j) const
  {
    (*this)(gridgeom, bdrygeom, {}, {}, cellvar, cellgradx, cellgrady, j);
  }
  // The same all-wet convention for all internal cells; the empty views are handed on to the
  // routine for one cell.
  void operator()(const trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                  const bdrygeomtype& bdrygeom, View1<const double> cellvar, View1<double> cellgradx,
                  View1<double> cellgrady) const
  {
    (*this)(trancellgrad, gridgeom, bdrygeom, {}, {}, cellvar, cellgradx, cellgrady);
  }
};
// These names are objects of one type without state. The arguments choose the overload, not the
// name: the one ending in bj, called with volumes and areas, does the same as the one ending in
// bjwet.
inline constexpr limitslopes<barthjespersen> computetrancellgradslopelimiterscalarbj,
    computetrancellgradslopelimiterscalarbjcell, computetrancellgradslopelimiterscalarbjwet,
    computetrancellgradslopelimiterscalarbjwetcell;
// Here too the names are interchangeable. This limiter is the stricter one, since each neighbour's
// own difference bounds the slope towards it, and not the extremes of all neighbours.
inline constexpr limitslopes<centraldifference> computetrancellgradslopelimiterscalarlcd,
    computetrancellgradslopelimiterscalarlcdcell, computetrancellgradslopelimiterscalarlcdwet,
    computetrancellgradslopelimiterscalarlcdwetcell, computetrancellgradslopelimiterscalarlcdwetcelltest;

// The operator's own limiter, on one quantity or on one in each column.
void computetrancellgradslopelimiterwetscalar(const trancellgradtype& trancellgrad,
                                              const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                              View1<const double> cellvolstate,
                                              View1<const double> faceareastate, View1<const double> cellvar,
                                              View1<double> cellgradx, View1<double> cellgrady);
// Both gradient fields need a column for each column of cellvar, as column s of all three is
// handled together.
void computetrancellgradslopelimiterwetfield(const trancellgradtype& trancellgrad,
                                             const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                             View1<const double> cellvolstate,
                                             View1<const double> faceareastate, View2<const double> cellvar,
                                             View2<double> cellgradx, View2<double> cellgrady);
// For an all-wet mesh. Unlike the objects above, it follows limmethodid, so with nolimiter the
// gradients stay unchanged.
inline void computetrancellgradslopelimiterscalar(const trancellgradtype& trancellgrad,
                                                  const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                                  View1<const double> cellvar, View1<double> cellgradx,
                                                  View1<double> cellgrady)
{
  computetrancellgradslopelimiterwetscalar(trancellgrad, gridgeom, bdrygeom, {}, {}, cellvar, cellgradx,
                                           cellgrady);
}
// The all-wet form for a field. Each column is limited separately, with the one limiter that
// limmethodid names.
inline void computetrancellgradslopelimiterfield(const trancellgradtype& trancellgrad,
                                                 const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                                 View2<const double> cellvar, View2<double> cellgradx,
                                                 View2<double> cellgrady)
{
  computetrancellgradslopelimiterwetfield(trancellgrad, gridgeom, bdrygeom, {}, {}, cellvar, cellgradx,
                                          cellgrady);
}

} // namespace surface::transportcellgradient
