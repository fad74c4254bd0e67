/*
 * Computes the means of bed elevation and bed change over cells and faces, weighting each
 * sub-region by its own plan area and each sub-segment by its own length. The update routines work
 * on the whole region and are guarded by the flags in sedbathyflags, so repeated requests within a
 * step cost nothing until forgetaverages lowers the flags. The routines for one cell or face
 * compute at once, whatever the flags say, and leave them alone. What concerns faces or slopes
 * first makes sure that the record is complete.
 */
#include "Sediment/src/Terrain/SedBathyAverages.h"

#include "Common/src/Loops.h"
#include "Common/src/Refresh.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedbathymodule {

namespace {

// With less water than this the quotient of two tiny numbers would mean nothing, so the cell takes
// the elevation of its lowest sub-region.
constexpr double leastwetarea = 1.0e-10; // ft²

// The weights set the length of the sum, so values needs at least as many entries; no weights give
// 0. The values may be a plain list or one class's row of a (grain, sub-region) table.
double weightedsum(View1<const double> weights, TableColumn<const double> values)
{
  double sum = 0;
  for (int i = 1; i <= weights.size(); ++i) sum += weights(i) * values(i);
  return sum;
}

// One mean for each grain class. Weights of 40 and 60 with totalinv 0.01 turn a class's changes of
// 0.1 and 0.2 into 0.01 * (4 + 12) = 0.16.
void averageclasses(View1<const double> weights, double totalinv, View2<const double> values,
                    View1<double> means)
{
  for (int g = 1; g <= means.size(); ++g) means(g) = totalinv * weightedsum(weights, values.row(g));
}

double meanelevation(const sedbathycelltype& cell, double areainv)
{
  // Takes subcelldiffarea and not subcellarea, which includes the sub-regions below and would
  // count them several times.
  return areainv * weightedsum(cell.subcelldiffarea, cell.subcellzb);
}

using cellaverage = void(sedbathytype&, View1<const double>, int);
// The average for one cell is passed in as a function, so the whole-region and the single-cell
// routines share one formula. Each cell writes only its own mean.
void refreshcells(sedbathytype& sedbathy, bool& uptodate, cellaverage& average)
{
  const View1<const double> areainv = sedbathy.geom2d->gridgeom.cellbathainv;
  refresh(uptodate,
          [&] { foreachitem(sedbathy.numcellsint, [&](int j) { average(sedbathy, areainv, j); }); });
}

template <class Average>
void refreshfaces(sedbathytype& sedbathy, bool& uptodate, const Average& average)
{
  // Done here, ahead of the loop, because completing the record is work for serial code.
  completesedbathy(sedbathy);
  refresh(uptodate, [&] { foreachitem(sedbathy.numfaces, average); });
}

} // namespace

void updatesedbathycellaveragebedelevation(sedbathytype& sedbathy)
{
  refreshcells(sedbathy, sedbathy.isuptodatecellzb, computesedbathycellaveragebedelevationcell);
}

// Returns a view of the record's own array, which shows later refreshes too and ends with the next
// allocation. It doesn't use refreshcells, because it divides by the wet area and not by the plan
// area.
View1<double> updatesedbathycellaveragebedelevationwet(sedbathytype& sedbathy)
{
  refresh(sedbathy.isuptodatecellzbwet, [&] {
    foreachitem(sedbathy.numcellsint,
                [&](int j) { computesedbathycellaveragebedelevationwetcell(sedbathy, j); });
  });
  return sedbathy.cellzbwet;
}

void updatesedbathycellaveragebedchange(sedbathytype& sedbathy)
{
  refreshcells(sedbathy, sedbathy.isuptodatecelldeltazb, computesedbathycellaveragebedchangecell);
}

void updatesedbathycellgrainmorphchange(sedbathytype& sedbathy)
{
  refreshcells(sedbathy, sedbathy.isuptodatecelldelzbk, computesedbathycellgrainmorphchangecell);
}

// What this refreshes is facezb, the mean elevation, under isuptodatefacezb; the change by class
// has its own routine below.
void updatesedbathyfaceaveragemorphchange(sedbathytype& sedbathy)
{
  const geom2dtype& geom2d = *sedbathy.geom2d;
  refreshfaces(sedbathy, sedbathy.isuptodatefacezb, [&](int k) {
    const sedbathyfacetype face = sedbathy.faces(k);
    // A wall has no sub-segments and its weighted sum would be 0, so it takes the elevation that
    // the flow's geometry gives it.
    sedbathy.facezb(k) = face.numsubregions == 0
                             ? geom2d.bathygeom.facez(k)
                             : computesedbathyfaceaveragebedelevation(face, geom2d.gridgeom.facelengthinv(k));
  });
}

void updatesedbathyfacegrainmorphchange(sedbathytype& sedbathy)
{
  refreshfaces(sedbathy, sedbathy.isuptodatefacedelzbk, [&](int k) {
    computesedbathyfacegrainmorphchangeface(sedbathy, sedbathy.geom2d->gridgeom.facelengthinv, k);
  });
}

void updatesedbathycellbedslopewet(sedbathytype& sedbathy)
{
  refresh(sedbathy.isuptodatebedslopewet, [&] {
    // The gradient operator is set up only when the record is completed, so this has to come
    // before its use.
    completesedbathy(sedbathy);
    // Asking for the wet means here refreshes them if needed, so callers don't have to do it
    // first.
    transportcellgradient::computetrancellgradarrayall(sedbathy.trancellgrad,
                                                       updatesedbathycellaveragebedelevationwet(sedbathy),
                                                       sedbathy.cellbedslopewetx, sedbathy.cellbedslopewety);
    foreachitem(sedbathy.numcellsint, [&](int j) {
      const double x = sedbathy.cellbedslopewetx(j), y = sedbathy.cellbedslopewety(j);
      // The steepest slope, from both components: 0.03 and 0.04 give 0.05.
      sedbathy.cellbedslopewet(j) = std::sqrt(x * x + y * y);
    });
  });
}

void computesedbathycellaveragebedelevationcell(sedbathytype& sedbathy, View1<const double> cellbathainv,
                                                int j)
{
  sedbathy.cellzb(j) = meanelevation(sedbathy.cells(j), cellbathainv(j));
}

void computesedbathycellaveragebedelevationwetcell(sedbathytype& sedbathy, int j)
{
  const sedbathycelltype cell = sedbathy.cells(j);
  double moment = 0, area = 0;
  // Sub-regions above numsubregionswet have a fraction of 0 and can be left out. Areas of 40 and
  // 60, wet by 1 and 0.5, weigh 40 and 30; elevations of 1 and 8 then give 280 / 70 = 4. The
  // fractions must already belong to the present wet area.
  for (int i = 1; i <= cell.numsubregionswet; ++i) {
    const double wet = cell.subcelldiffarea(i) * cell.subcellfracwet(i);
    moment += cell.subcellzb(i) * wet;
    area += wet;
  }
  sedbathy.cellzbwet(j) = area > leastwetarea ? moment / area : cell.subcellzb(1);
}

// Spreads the change over the whole plan area, dry parts included, because subcelldeltazb is the
// change of the whole sub-region.
void computesedbathycellaveragebedchangecell(sedbathytype& sedbathy, View1<const double> cellbathainv, int j)
{
  const sedbathycelltype cell = sedbathy.cells(j);
  sedbathy.celldeltazb(j) = cellbathainv(j) * weightedsum(cell.subcelldiffarea, cell.subcelldeltazb);
}

void computesedbathycellgrainmorphchangecell(sedbathytype& sedbathy, View1<const double> cellbathainv, int j)
{
  const sedbathycelltype cell = sedbathy.cells(j);
  averageclasses(cell.subcelldiffarea, cellbathainv(j), cell.subcelldelzbk, sedbathy.celldelzbk.column(j));
}

void computesedbathyfacegrainmorphchangeface(sedbathytype& sedbathy, View1<const double> facelengthinv, int k)
{
  // Returns at once when called from the loop above; it matters to callers who ask for a single
  // face.
  completesedbathy(sedbathy);
  const sedbathyfacetype face = sedbathy.faces(k);
  averageclasses(face.subfacedifflength, facelengthinv(k), face.subfacedelzbk, sedbathy.facedelzbk.column(k));
}

// Computes the mean from the present sub-regions without reading or storing cellzb, so it is right
// even while that array is stale.
double computesedbathycellaveragebedelevation(const sedbathytype& sedbathy, int cell)
{
  return meanelevation(sedbathy.cells(cell), sedbathy.geom2d->gridgeom.cellbathainv(cell));
}

// Measured against cellzbstart, so the result starts again from zero after initsedbathystart.
double computesedbathycellaveragebedelevationchange(const sedbathytype& sedbathy, int cell)
{
  return computesedbathycellaveragebedelevation(sedbathy, cell) - sedbathy.cellzbstart(cell);
}

double computesedbathyfaceaveragebedelevation(const sedbathyfacetype& sedbathyface, double flengthinv)
{
  return flengthinv * weightedsum(sedbathyface.subfacedifflength, sedbathyface.subfacezb);
}

double computesedbathyfaceaveragebedchange(const sedbathyfacetype& sedbathyface)
{
  // Without this, a wall would ask for the last entry of an empty list below.
  if (sedbathyface.numsubregions == 0) return 0;
  // The length entry of the top sub-segment serves as the divisor, so no inverse length has to be
  // passed in.
  return weightedsum(sedbathyface.subfacedifflength, sedbathyface.subfacedeltazb) /
         sedbathyface.subfacelength(sedbathyface.numsubregions);
}

// Takes in all sub-segments of the face; the water level plays no part. The record can't be const
// here, since it may have to be completed first.
double computesedbathybedchangewetface(sedbathytype& sedbathy, int face)
{
  completesedbathy(sedbathy);
  return computesedbathyfaceaveragebedchange(sedbathy.faces(face));
}

} // namespace surface::sedbathymodule
