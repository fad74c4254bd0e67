/*
 * Scales the gradient of a cell in place by one factor from 0 to 1, to keep the value halfway to
 * each counted neighbour within bounds set by the neighbouring values. The gradients must be
 * computed beforehand. The calls for one quantity or for a field take the limiter from
 * limmethodid, run it over the internal cells and end in the routine for one cell. Empty views for
 * volumes and areas pass through all of these and mean that everything is wet.
 */
#include "Transport/src/Operators/TranCellGradLimiters.h"

#include "Common/src/Loops.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Transport/src/Operators/TranStencil.h"

#include <cmath>

namespace surface::transportcellgradient {

using transportstencil::nowater;

namespace {

// How far a value may lie below and above that of the cell.
struct room {
  // Both start at the cell's own value, so below <= 0 <= above holds throughout.
  double below = 0, above = 0;

  void widen(double difference)
  {
    below = std::min(below, difference);
    above = std::max(above, difference);
  }
  // Never divides by 0, as a rise past above is positive and one past below negative. With above =
  // 2 a rise of 5 gives 0.4; with above = 0 any positive rise gives 0.
  double shareof(double rise) const { return rise > above ? above / rise : rise < below ? below / rise : 1; }
};

} // namespace

template <slopelimiter limiter>
void limitslopes<limiter>::operator()(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                      View1<const double> cellvolstate, View1<const double> faceareastate,
                                      View1<const double> cellvar, View1<double> cellgradx,
                                      View1<double> cellgrady, int j) const
{
  // Empty volumes decide for the areas too, which are then not read.
  const bool isallwet = cellvolstate.empty();
  if (!isallwet && cellvolstate(j) <= nowater) {
    cellgradx(j) = cellgrady(j) = 0;
    return;
  }
  const auto foreachcounted = [&](const auto& work) {
    transportstencil::foreachneighbour(gridgeom, j, [&](int face, int cell, int) {
      if (bdrygeom.iscellbdry(cell)) return;
      if (isallwet || (cellvolstate(cell) > nowater && faceareastate(face) > nowater))
        work(cell, cellvar(cell) - cellvar(j));
    });
  };
  // For barthjespersen the extremes of all counted neighbours bound each one, so they must be
  // complete before the second pass. For centraldifference this stays at 0 and each neighbour is
  // bounded by its own difference alone.
  room ofall;
  if (limiter == barthjespersen) foreachcounted([&](int, double difference) { ofall.widen(difference); });
  double factor = 1;
  // Say the slope rises by 2 towards a neighbour that is 1 lower, while another is 4 higher.
  // barthjespersen allows it, as 2 <= 4; centraldifference has above = 0 there and cuts the factor
  // to 0.
  foreachcounted([&](int cell, double difference) {
    const double rise = 0.5 * ((gridgeom.cellcentroidx(cell) - gridgeom.cellcentroidx(j)) * cellgradx(j) +
                               (gridgeom.cellcentroidy(cell) - gridgeom.cellcentroidy(j)) * cellgrady(j));
    // Without this, a negligible rise would remove the whole slope where above or below is 0.
    if (limiter == barthjespersen && std::abs(rise) <= 1e-10) return;
    room allowed = ofall;
    allowed.widen(difference);
    factor = std::min(factor, allowed.shareof(rise));
  });
  // Applied after the loop because rise reads both components. One factor for both keeps the
  // gradient's direction.
  cellgradx(j) *= factor;
  cellgrady(j) *= factor;
}

template <slopelimiter limiter>
void limitslopes<limiter>::operator()(const trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                      const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                      View1<const double> faceareastate, View1<const double> cellvar,
                                      View1<double> cellgradx, View1<double> cellgrady) const
{
  foreachitem(trancellgrad.numcellsint, [&](int j) {
    (*this)(gridgeom, bdrygeom, cellvolstate, faceareastate, cellvar, cellgradx, cellgrady, j);
  });
}

// The header's objects need these instantiations, as the bodies are here.
template struct limitslopes<barthjespersen>;
template struct limitslopes<centraldifference>;

void computetrancellgradslopelimiterwetscalar(const trancellgradtype& trancellgrad,
                                              const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                              View1<const double> cellvolstate,
                                              View1<const double> faceareastate, View1<const double> cellvar,
                                              View1<double> cellgradx, View1<double> cellgrady)
{
  const auto apply = [&](const auto& limit) {
    limit(trancellgrad, gridgeom, bdrygeom, cellvolstate, faceareastate, cellvar, cellgradx, cellgrady);
  };
  // Any id but these two leaves the gradients as they are.
  if (trancellgrad.limmethodid == barthjespersen) apply(computetrancellgradslopelimiterscalarbjwet);
  if (trancellgrad.limmethodid == centraldifference) apply(computetrancellgradslopelimiterscalarlcdwet);
}

void computetrancellgradslopelimiterwetfield(const trancellgradtype& trancellgrad,
                                             const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                             View1<const double> cellvolstate,
                                             View1<const double> faceareastate, View2<const double> cellvar,
                                             View2<double> cellgradx, View2<double> cellgrady)
{
  // Each column gets its own factors, so one quantity does not limit another.
  for (int s = 1; s <= cellvar.columns(); ++s)
    computetrancellgradslopelimiterwetscalar(trancellgrad, gridgeom, bdrygeom, cellvolstate, faceareastate,
                                             cellvar.column(s), cellgradx.column(s), cellgrady.column(s));
}

} // namespace surface::transportcellgradient
