/*
 * Remixes the active layer of each active sub-region, in heights when densities are constant and
 * in masses when the layer's density varies too. Both entry points hand a sort for one sub-region
 * to sortactivecells, which runs it over the cells and passes the movements to recordmovements.
 * For each sub-region, movefloor first finds what crossed the floor of the active layer, and
 * balance then turns gains and exchange into the new make-up. The start record and the bed changes
 * are only read, so the new thicknesses and the bed changes must be in place before a call.
 */
#include "Sediment/src/Bed/SedBedSorting.h"

#include "Common/src/Largest.h"
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Setup/SedConvergence.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Terrain/SedBathy.h"

#include <atomic>

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;
using namespace sedmessengermodule;

namespace {

constexpr double thinnestsorted = 1e-5; // ft: a thinner active layer without a stratum keeps its make-up
constexpr double densestsolidity = 0.9; // of a bed whose voids hold mud

// The size of the target sets how much is copied, so the source must hold at least as many
// entries.
void assign(View1<const double> from, View1<double> to) { std::copy_n(from.begin(), to.size(), to.begin()); }

// Answers how far the floor of the active layer rose. Rising, it leaves material of the active layer behind;
// falling, it takes up that of the stratum. Without a stratum nothing crosses it.
double movefloor(View1<const double> active, View1<const double> stratum, View1<double> exchange, double dzb,
                 double db1, double db2, double db1ini)
{
  // The exchange is cleared rather than left alone, because callers pass a field of the bed record
  // that would still hold the make-up from an earlier call.
  if (db2 < leastthickness) {
    exchange.fill(0);
    return 0;
  }
  // The floor rises by whatever part of the bed change the layer's own growth does not use up.
  // With dzb = 0.03 and a layer growing from 0.10 to 0.12, the rise is 0.01 and active material is
  // left below; with dzb = -0.03 and no growth it is -0.03 and stratum material comes in.
  const double rise = dzb - (db1 - db1ini);
  assign(rise >= 0 ? active : stratum, exchange);
  return rise;
}

// What the layer had and gained, less what crossed its floor, for each unit of its new size. A class that
// would have less than nothing has nothing; a NaN stays. Answers the sum.
double balance(View1<double> result, View1<const double> start, double db1ini, View1<const double> gain,
               View1<const double> exchange, double rise, double size)
{
  // Example for a fraction: gain 0.02, start 0.5 in a layer of 0.1 that keeps its size, exchange
  // 0.5 and rise 0.02 give (0.02 + 0.05 - 0.01) / 0.1 = 0.6. The quotient must stay the first
  // argument of std::max: a comparison with NaN is false, so the first one is returned, and with
  // the two swapped a NaN would turn into 0 unseen.
  for (int k = 1; k <= result.size(); ++k)
    result(k) = std::max((gain(k) + start(k) * db1ini - exchange(k) * rise) / size, 0.0);
  return sum(result);
}

// Cutting at 1 comes before normalising, so an overshooting class weighs less in the result: {1.2,
// 0.3} is normalised as {1.0, 0.3}.
void makefractions(View1<double> shares)
{
  for (double& share : shares) share = std::min(share, 1.0);
  normalise(shares);
}

void scale(View1<const double> from, double factor, View1<double> to)
{
  for (int k = 1; k <= to.size(); ++k) to(k) = from(k) * factor;
}

void divide(View1<const double> from, double divisor, View1<double> to)
{
  for (int k = 1; k <= to.size(); ++k) to(k) = from(k) / divisor;
}

// For a step that has taken everything: the layer is made of what it was made of at the start.
void restoremasses(View1<const double> mk1ini, View1<double> mk1, View1<double> fk1, double& rd1)
{
  // By now balance has overwritten mk1, but fk1 and rd1 still hold what they had before the call,
  // so the masses can be rebuilt from them.
  if (sum(mk1ini) < leastdensity) return scale(fk1, rd1, mk1); // bare rock has no masses to speak of
  assign(mk1ini, mk1);
  rd1 = sum(mk1);
  divide(mk1, rd1, fk1);
}

void writeplace(int cell, int subregion)
{
  messagesedmsgint4("  Cell:        ", cell);
  messagesedmsgint4("  Subregion:   ", subregion);
}

// Runs after the parallel loop has ended and searches the cells again one by one, so that the
// messages of different sub-regions do not mix.
void reportlostdensities(const sedbedtype& sedbed, const sedsetuptype& sedsetup, const sedbathytype& sedbathy)
{
  for (const int j : sedbed.activecells())
    for (int i = 1; i <= sedbed.numsubregions(j); ++i) {
      const sedbedsubregiontype sub = sedbed.cells(j).subregions(i);
      if (!std::isnan(sub.layerdrydensity(1))) continue;
      const sedbathycelltype change = sedbathy.cells(j);
      messagesedmsggen("ERROR: COMPUTESedBedSubregionActiveLayerFractionsVarDens: ");
      writefractionsvardens(sub, sedsetup.cells(j).subregions(i), change.subcelldeltambk.column(i),
                            change.subcelldeltazb(i), j, i);
    }
}

} // namespace

void computesedbedactivelayerfractionsconstdens(sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                                const sedbathytype& sedbathy, sedconvtype& sedconv)
{
  // The sort runs for several cells at once, so it may write only to its own sub-region. The
  // answer, the class that moved most, is stored for the present outer iteration.
  sedconv.grainmaxerrfk1(sedconv.iterouter) = sortactivecells(sedbed, sedconv, [&](int j, int i) {
    const sedbathycelltype change = sedbathy.cells(j);
    computesedbedsubregionactivelayerfractionsconstdens(
        sedbed.cells(j).subregions(i), sedsetup.cells(j).subregions(i), change.subcelldeltazbk.column(i),
        change.subcelldeltazb(i));
  });
}

void computesedbedactivelayerfractionsvardens(sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                              const sedbathytype& sedbathy, sedconvtype& sedconv,
                                              const sedgrainstype& sedgrains)
{
  // The bounds depend on the classes alone, so they are found once before the loop and only read
  // inside it.
  const densitybounds bounds = drydensitybounds(sedgrains);
  // Atomic because several threads may set it. It only ever goes from false to true, so the order
  // in which they do so does not matter.
  std::atomic<bool> islost = false;
  sedconv.grainmaxerrfk1(sedconv.iterouter) = sortactivecells(sedbed, sedconv, [&](int j, int i) {
    const sedbedsubregiontype sub = sedbed.cells(j).subregions(i);
    const sedbathycelltype change = sedbathy.cells(j);
    computesedbedsubregionactivelayerfractionsvardens(sub, sedsetup.cells(j).subregions(i),
                                                      change.subcelldeltambk.column(i),
                                                      change.subcelldeltazb(i), sedgrains.rhosed, bounds);
    if (std::isnan(sub.layerdrydensity(1))) islost = true;
  });
  if (islost) reportlostdensities(sedbed, sedsetup, sedbathy);
}

// The lower bound is the smallest rhodry. The upper one is the largest rhodry if there are no
// cohesive classes, and otherwise 0.9 of the largest rhosed: 5.0 gives 4.5. There must be at least
// one class, since the extremes of an empty range are undefined.
densitybounds drydensitybounds(const sedgrainstype& sedgrains)
{
  const auto [loosest, densest] = std::ranges::minmax(sedgrains.rhodry);
  return {loosest,
          sedgrains.numcohesive == 0 ? densest : densestsolidity * std::ranges::max(sedgrains.rhosed)};
}

// Column 1 is the active layer and column 2 the stratum. The stratum's make-up comes from the bed
// record, not from the start record, yet it serves as fk2ini; it must therefore not have changed
// since the step began.
void computesedbedsubregionactivelayerfractionsconstdens(const sedbedsubregiontype& sub,
                                                         const sedsetupsubregiontype& start,
                                                         View1<const double> deltazbk, double deltazb)
{
  computesedbedactivelayerconstdens(sub.fracgrain.column(1), start.fracgrain1ini, sub.fracgrain.column(2),
                                    sub.fracgrainstar, deltazbk, deltazb, sub.deltazstratum,
                                    sub.layerthickness(1), sub.layerthickness(2), start.layerthicknessini(1));
}

void computesedbedsubregionactivelayerfractionsvardens(const sedbedsubregiontype& sub,
                                                       const sedsetupsubregiontype& start,
                                                       View1<const double> deltambk, double deltazb,
                                                       View1<const double> rhosed, densitybounds bounds)
{
  computesedbedactivelayervardens(sub.layerdrydensity(1), bounds, sub.fracgrain.column(1),
                                  sub.fracmass.column(1), start.fracmass1ini, sub.fracmass.column(2),
                                  sub.fracmassstar, deltambk, deltazb, sub.deltazstratum,
                                  sub.layerthickness(1), sub.layerthickness(2), start.layerthicknessini(1));
  // Has to follow the balance, since it reads the density and the fractions that the balance has
  // just written.
  sub.solidityactive =
      sed_solidity_from_dry_density_fractions_weight(sub.layerdrydensity(1), rhosed, sub.fracgrain.column(1));
}

void computesedbedactivelayerconstdens(View1<double> fk1, View1<const double> fk1ini,
                                       View1<const double> fk2ini, View1<double> fks,
                                       View1<const double> dzbk, double dzb, double& dbdz, double db1,
                                       double db2, double db1ini)
{
  dbdz = movefloor(fk1ini, fk2ini, fks, dzb, db1, db2, db1ini);
  // With db1 and db1ini both 0 and no gain, each class then comes to fk1ini * leastthickness /
  // leastthickness, which is fk1ini again.
  if (db2 < leastthickness)
    db1ini = std::max(db1ini, leastthickness); // so that bare rock keeps its fractions
  // The divisor is kept from falling below leastthickness, so a vanished layer does not divide by
  // zero. A sum of exactly 0 means that every class was used up or cut off at 0; there is then
  // nothing to normalise, and the fractions of the start return.
  if (balance(fk1, fk1ini, db1ini, dzbk, fks, dbdz, std::max(db1, leastthickness)) == 0)
    return assign(fk1ini, fk1);
  makefractions(fk1);
}

void computesedbedactivelayervardens(double& rd1, densitybounds bounds, View1<double> fk1, View1<double> mk1,
                                     View1<const double> mk1ini, View1<const double> mk2ini,
                                     View1<double> mks, View1<const double> dmbk, double dzb, double& dbdz,
                                     double db1, double db2, double db1ini)
{
  dbdz = movefloor(mk1ini, mk2ini, mks, dzb, db1, db2, db1ini);
  const bool isalone = db2 < leastthickness;
  // Only the masses go back to the start here; fk1 and rd1 stay as the caller passed them.
  if (isalone && db1 < thinnestsorted) return assign(mk1ini, mk1);

  // Masses per area over a thickness give masses per volume, so the sum is the new dry density.
  // Without a stratum, a layer of 0.10 ft at 3.0 slug/ft3 that gains 0.06 slug/ft2 and grows to
  // 0.12 ft has (0.30 + 0.06) / 0.12 = 3.0.
  const double total = balance(mk1, mk1ini, db1ini, dmbk, mks, dbdz, std::max(db1, leastthickness));
  // Must stand before the divisions by total below. A NaN total is not caught here, since its
  // comparison is false.
  if (total < leastdensity || db1 < leastthickness) return restoremasses(mk1ini, mk1, fk1, rd1);
  // Here rd1 is the divisor and is not changed. With rd1 = 3.0, masses {1.0, 2.2} give {0.33,
  // 0.73}, which makefractions then normalises.
  if (isalone && dzb < 0 && db1ini > leastthickness) { // erosion leaves the rest as dense as it was
    divide(mk1, rd1, fk1);
    makefractions(fk1);
  } else {
    divide(mk1, total, fk1);
    // With a stratum the sum is taken as it is; without one it is held within the bounds. The
    // order of the arguments lets a NaN through both std::max and std::min, so that the caller can
    // find it in the density.
    rd1 = isalone ? std::min(std::max(total, bounds.rhodrymin), bounds.rhodrymax) : total;
  }
  // Brings the masses back in line with a density that may differ from their sum. Masses {1, 3}
  // with an upper bound of 3.5 give fractions {0.25, 0.75} and then masses {0.875, 2.625}.
  if (isalone) scale(fk1, rd1, mk1);
}

void writefractionsconstdens(const sedbedsubregiontype& sub, const sedsetupsubregiontype& start,
                             View1<const double> deltambk, double deltazb, int cell, int subregion)
{
  writeplace(cell, subregion);
  messagesedmsgdblearray("  Computed Fractions:      ", sub.fracgrain.column(1));
  messagesedmsgdblearray("  Initial Fractions:       ", start.fracgrain1ini);
  messagesedmsgdblearray("  Upwind Fractions:        ", sub.fracgrainstar);
  messagesedmsgdble("  Total bed change:        ", deltazb);
  messagesedmsgdblearray("  Fractional bed change:   ", deltambk);
  messagesedmsgdble("  Layer thickness:         ", sub.layerthickness(1));
  messagesedmsgdble("  Initial layer thickness: ", start.layerthicknessini(1));
}

void writefractionsvardens(const sedbedsubregiontype& sub, const sedsetupsubregiontype& start,
                           View1<const double> deltambk, double deltazb, int cell, int subregion,
                           bool withpresentstratum)
{
  writeplace(cell, subregion);
  messagesedmsgdble("  Total Bed Change:                 ", deltazb);
  messagesedmsgdblearray("  Fractional Mass Change:           ", deltambk);
  messagesedmsgdblearray("  Active Layer Fractions:           ", sub.fracgrain.column(1));
  messagesedmsgdblearray("  Active Layer Initial Masses:      ", start.fracmass1ini);
  messagesedmsgdblearray("  Active Layer Masses:              ", sub.fracmass.column(1));
  messagesedmsgdblearray("  Active Stratum Layer Masses:      ", sub.fracmass.column(2));
  messagesedmsgdblearray("  Upwind Masses:                    ", sub.fracmassstar);
  messagesedmsgdblearray("  Exchange Material Dry Density:    ", sub.drydensityexch);
  messagesedmsgdble("  Active Layer Dry Density:         ", sub.layerdrydensity(1));
  messagesedmsgdble("  Active Stratum Dry Density:       ", sub.layerdrydensity(2));
  messagesedmsgdble("  Active Layer Thickness:           ", sub.layerthickness(1));
  if (withpresentstratum) messagesedmsgdble("  Active Stratum Initial Thickness: ", sub.layerthickness(2));
  messagesedmsgdble("  Active Layer Initial Thickness:   ", start.layerthicknessini(1));
  messagesedmsgdble("  Active Stratum Initial Thickness: ", start.layerthicknessini(2));
}

// Takes the blocks in rising order and lets only a strictly larger movement replace the one held,
// so of two equal ones the earlier block's place stays. This does not depend on which thread
// finished first.
int recordmovements(const sedbedtype& sedbed, sedconvtype& sedconv)
{
  const int iteration = sedconv.iterouter;
  // The row serves as the running maximum and so has to start from 0. A class that moved nowhere
  // keeps this 0, and its cell and sub-region entries are not written.
  sedconv.errfk1.row(iteration).fill(0);
  for (int block = 1; block <= fixedblocks; ++block)
    for (int k = 1; k <= sedbed.numgrains; ++k) {
      const sedbedmovement& found = sedbed.movements(k, block);
      if (!(found.largest > sedconv.errfk1(iteration, k))) continue;
      sedconv.errfk1(iteration, k) = found.largest;
      sedconv.cellmaxerrfk1(iteration, k) = found.cell;
      sedconv.submaxerrfk1(iteration, k) = found.subregion;
    }
  // Needs the finished row, as the overall error is the largest of the classes' errors after all
  // blocks are merged.
  const int grain = placeoflargest(sedconv.errfk1.row(iteration));
  sedconv.errf1(iteration) = sedconv.errfk1(iteration, grain);
  return grain;
}

} // namespace surface::sedbedmodule
