// Avalanching: sweep after sweep, the bed slides across the faces that are steeper than the angle of repose.
// All faces of a sweep see the same bed, and each cell gathers its own change.
#include "Common/src/Format.h"
#include "Common/src/Sums.h"
#include "Sediment/src/Setup/SedConvergence.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"
#include "Sediment/src/Terrain/SedBathyChange.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedbathymodule {

namespace {

constexpr double slopetolerance = 1.0e-4;
constexpr double leastcover = 1.0e-6;      // over the rock, ft: less doesn't slide
constexpr double fixedbed = largestnumber; // as the floor of a cell that neither gives nor takes
constexpr int headerlines = 3, sweepsperline = 5;

// How low the cell's mean may sink before one of its sub-regions meets the rock.
double floorofcell(const sedbathycelltype& cell, double zb)
{
  double floor = nohardbottom;
  for (int i = 1; i <= cell.numsubregions; ++i)
    if (ishardbottom(cell.subcellhardzb(i)))
      floor = atleast(zb - (cell.subcellzb(i) - cell.subcellhardzb(i)), floor);
  return floor;
}

struct avalanche {
  const gridgeomtype& gridgeom;
  double sloperepose, relaxaval;
  View1<double> zb, floor, change;
  View1<double> share; // of its slides that a cell can supply

  struct slide {
    int giver = 0;    // none
    double depth = 0; // by which it sinks
  };

  slide across(int k) const
  {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    if (right > zb.size()) return {};
    const double slope = (zb(right) - zb(left)) * gridgeom.facedistcentinv(k);
    const int giver = slope > 0 ? right : left, taker = slope > 0 ? left : right;
    if (!(std::abs(slope) > sloperepose + slopetolerance) || !(zb(giver) > floor(giver) + leastcover))
      return {};
    if (floor(taker) == fixedbed) return {};
    const double excess = gridgeom.facedistcentroids(k) * (std::abs(slope) - sloperepose);
    const double depth =
        excess * gridgeom.cellbatha(taker) / (gridgeom.cellbatha(left) + gridgeom.cellbatha(right));
    return {giver, relaxaval * atmost(depth, zb(giver) - floor(giver))};
  }

  // Answers the number of faces across which the cell gives.
  int rationslides(int j) const
  {
    int count = 0;
    double demand = 0;
    for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j))
      if (const slide moved = across(k); moved.giver == j) {
        ++count;
        demand += moved.depth;
      }
    const double supply = zb(j) - floor(j);
    share(j) = count > 0 && demand > supply ? supply / demand : 1;
    return count;
  }

  double gatherchange(int j) const
  {
    double sum = 0;
    for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
      const auto [giver, depth] = across(k);
      if (giver == j)
        sum -= share(j) * depth;
      else if (giver != 0)
        sum += share(giver) * depth * gridgeom.cellbatha(giver) * gridgeom.cellbathainv(j);
    }
    return sum;
  }

  // Answers the number of faces that slid.
  int sweep() const
  {
    const int count = int(orderedsum(zb.size(), [&](int j) { return rationslides(j); }));
    if (count == 0) return 0;
    foreachitem(zb.size(), [&](int j) { change(j) = gatherchange(j); });
    foreachitem(zb.size(), [&](int j) { zb(j) = atleast(zb(j) + change(j), atmost(floor(j), zb(j))); });
    return count;
  }
};

// Asterisks for a number that is too wide.
std::string fitted(const std::string& number, int width)
{
  return int(number.size()) > width ? std::string(width, '*') : aligned(number, width);
}

std::string sweepline(int sweep, int count)
{
  return std::string(13, ' ') + fitted(integer(sweep, 0), 8) + "   " + fitted(integer(count, 0), 9);
}

// The last line is kept for the largest change.
void reportsweep(sedbathytype& sedbathy, int sweep, int count)
{
  if (sedbathy.nummsg + 1 < sedbathy.statusmsg.size())
    sedbathy.statusmsg(++sedbathy.nummsg) = sweepline(sweep, count);
}

// All sub-regions of a cell move with its mean.
void applyslides(sedbathytype& sedbathy, sedconvtype& sedconv)
{
  for (int j = 1; j <= sedbathy.numcellsint; ++j) {
    const double change = sedbathy.cellzbaval(j) - sedbathy.cellzb(j);
    if (change == 0) continue;
    const sedbathycelltype cell = sedbathy.cells(j);
    for (double& zb : cell.subcellzb) zb += change;
    for (double& deltazb : cell.subcelldeltazb) deltazb += change;
    sedbathy.cellzb(j) = sedbathy.cellzbaval(j);
    if (!(std::abs(change) > std::abs(sedconv.deltazbavalmax))) continue;
    sedconv.deltazbavalmax = change;
    sedconv.cellmaxdeltazbaval = j;
  }
  sedbathy.statusmsg(++sedbathy.nummsg) = "    dzbAval(" + fitted(integer(sedconv.cellmaxdeltazbaval, 0), 6) +
                                          ") = " + fitted(decimal(sedconv.deltazbavalmax, 0, 5), 9);
}

} // namespace

void computesedbathyavalanche(sedbathytype& sedbathy, sedconvtype& sedconv, const gridgeomtype& gridgeom,
                              int maxiteraval, double sloperepose, double relaxaval)
{
  updatesedbathycellaveragebedelevation(sedbathy);
  const avalanche banks = {gridgeom,
                           sloperepose,
                           relaxaval,
                           sedbathy.cellzbaval,
                           sedbathy.cellhardzbaval,
                           sedbathy.celldeltazbaval,
                           sedbathy.cellshareaval};
  foreachitem(sedbathy.numcellsint, [&](int j) {
    banks.zb(j) = sedbathy.cellzb(j);
    banks.floor(j) = floorofcell(sedbathy.cells(j), sedbathy.cellzb(j));
  });
  for (const int j : sedbathy.idpasscell) banks.floor(j) = fixedbed;

  const int interval = std::min(maxiteraval, sweepsperline);
  sedbathy.nummsg = headerlines;
  int sweep = 1, count = 0;
  for (; sweep <= maxiteraval && (count = banks.sweep()) > 0; ++sweep) {
    if (sweep == 1) {
      sedbathy.statusmsg(1) = "";
      sedbathy.statusmsg(2) = "  Avalanching:  Iteration    Number";
      sedbathy.statusmsg(3) = sweepline(sweep, count);
    }
    if (sweep % interval == 0) reportsweep(sedbathy, sweep, count);
  }
  sedconv.iteraval = sweep;
  sedconv.numaval = count;
  sedconv.cellmaxdeltazbaval = 0;
  sedconv.deltazbavalmax = 0;
  if (sweep == 1) return;
  if (sweep % interval != 0 && sweep < maxiteraval) reportsweep(sedbathy, sweep, count);
  applyslides(sedbathy, sedconv);
}

} // namespace surface::sedbathymodule
