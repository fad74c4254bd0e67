/*
 * Solves the bed change of each class and, in the sorting variants, the active layer's new
 * make-up, one sub-region at a time. A balance gathers the live bed, its state at the step's start
 * and the terrain's change records, and its helpers write straight through to them. In general the
 * layer's floor is set first, then the classes are solved, the masses filled in and the layer
 * mixed. Over a stratum the classes are coupled through the total change, and the total left by
 * the last call is read on entry, so a repeated call starts from the last result.
 */
#include "Sediment/src/Engine/SedEngineSemiCoupled.h"

#include "Sediment/src/Engine/SedEngineBedChange.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyChange.h"

#include <set>

namespace surface::sedenginebedchangesortmodule {

using namespace sedmessengermodule;
using sedbedmodule::leastdensity;
using sedbedmodule::leastthickness;

namespace {

// The balance of one sub-region. A layer's "content" is its fractions at constant dry density, and its masses
// per volume at variable density.
struct balance {
  // Held by reference, so the cell must outlive the balance. The members below are initialised in
  // this order, and each uses only those above it.
  const exchangingcell& cell;
  int i;
  bool isvariable;
  sedbedsubregiontype bed = cell.bed.subregions(i);
  sedsetupsubregiontype start = cell.start.subregions(i);

  View1<const double> startcontent = isvariable ? start.fracmass1ini : start.fracgrain1ini;
  View2<double> content = isvariable ? bed.fracmass : bed.fracgrain;
  View1<double> crossing = isvariable ? bed.fracmassstar : bed.fracgrainstar; // the active layer's floor
  View1<double> dzbk = cell.bathy.subcelldeltazbk.column(i), dmbk = cell.bathy.subcelldeltambk.column(i);
  double& dzb = cell.bathy.subcelldeltazb(i);
  double& db1 = bed.layerthickness(1);
  double db1ini = start.layerthicknessini(1);
  // Settled once, when the balance is built. A second layer of just leastthickness still counts as
  // a stratum.
  bool hasstratum = !(bed.layerthickness(2) < leastthickness);
};

double thickening(const balance& b) { return b.db1 - b.db1ini; }

// Class k changes the bed by (gain - erosion × what the layer would hold of it without that change) ×
// inverse.
struct classterms {
  double gain, erosion, inverse;
};

// Follows from exchanged × change / dtmorph = gain - erosion × what the layer holds, where the
// change itself is part of what it holds. At variable density the layer holds masses, so the
// change enters there times the exchanged density. With an exchanged density of 3, a dtmorph of
// 600 and an erosion of 0.005, the inverse is 1 / (0.005 + 0.005) = 100 at constant density and 1
// / (0.005 + 0.015) = 50 at variable.
classterms termsof(const balance& b, int k, double thinnest)
{
  const double density = b.isvariable ? atleast(b.bed.layerdrydensity(1), leastdensity) : 1;
  // The lower limits on thickness and density keep a vanished layer from dividing by zero.
  const double erosion = b.cell.load.erospot(k, b.i) / (density * atleast(b.db1, thinnest));
  const double exchanged = b.bed.drydensityexch(k);
  return {b.cell.load.deporate(k, b.i) + b.cell.coeffs.bedslopeterm(k, b.i), erosion,
          1 / (exchanged / b.cell.dtmorph + (b.isvariable ? exchanged : 1) * erosion)};
}

void cutatrock(const balance& b)
{
  sedenginemodule::cutathardbottom(b.cell.bathy, b.i, b.cell.bathy.subcellzb(b.i));
}

// A floor that rises leaves the active layer's content behind, one that sinks takes up the stratum's.
void movefloor(const balance& b, double rise)
{
  b.bed.deltazstratum = rise;
  std::ranges::copy(rise >= 0 ? b.startcontent : b.content.column(2), b.crossing.begin());
}

// Each class's change is a part of its own plus a share of the total.
void solvecoupled(const balance& b)
{
  // Both parts borrow the result arrays: dzbk is overwritten with the finished change below, and
  // dmbk holds no masses until complete has run.
  const View1<double> own = b.dzbk, share = b.dmbk;
  for (int k = 1; k <= own.size(); ++k) {
    const auto [gain, erosion, inverse] = termsof(b, k, leastthickness);
    // The floor rises by the total less the thickening. The thickening is known and goes in here,
    // while the total is not and goes into the share.
    own(k) = (gain - (b.startcontent(k) * b.db1ini + b.crossing(k) * thickening(b)) * erosion) * inverse;
    share(k) = b.crossing(k) * erosion * inverse;
  }
  // A stratum that is denser than the exchanged material can leave a long step without a solution.
  const double rest = 1 - sedimentlibrarymodule::sum(share);
  const bool solvable = rest > 1e-10;
  // The total occurs on both sides of the sum over the classes: with shares of 0.3 and 0.5 and own
  // parts adding up to 0.01, it is 0.01 / 0.2 = 0.05.
  if (solvable) b.dzb = sedimentlibrarymodule::sum(own) / rest;
  for (int k = 1; k <= own.size(); ++k) b.dzbk(k) = own(k) + b.dzb * share(k);
  // Here the shares were taken of the total held on entry, so the classes are added up again to
  // make the total agree with them.
  if (!solvable) b.dzb = sedimentlibrarymodule::sum(b.dzbk);
  cutatrock(b);
}

// Without a stratum nothing crosses the floor, and each class stands alone.
void solveapart(const balance& b, double thinnest)
{
  // termsof divides by the active layer's thickness, so the caller must have set db1 to its latest
  // estimate.
  for (int k = 1; k <= b.dzbk.size(); ++k) {
    const auto [gain, erosion, inverse] = termsof(b, k, thinnest);
    b.dzbk(k) = (gain - b.startcontent(k) * b.db1ini * erosion) * inverse;
  }
  b.dzb = sedimentlibrarymodule::sum(b.dzbk);
  cutatrock(b);
}

// Thins the active layer to what the change leaves on the rock; answers whether it had to.
bool thintorock(const balance& b)
{
  // The elevation is still the one before this change. A bed at 10.0 that falls by 0.3 over rock
  // at 9.5 keeps a cover of 0.2, and a layer of 0.5 shrinks to that.
  const double cover = atleast(b.cell.bathy.subcellzb(b.i) + b.dzb - b.cell.bathy.subcellhardzb(b.i), 0.0);
  if (!(b.db1 > cover)) return false;
  b.db1 = cover;
  return true;
}

// After solveapart: the active layer takes the whole change.
void followbed(const balance& b, double thinnest)
{
  // Built from the start's thickness, not the live one, so that repeated calls don't add the
  // change twice.
  b.db1 = atleast(b.db1ini + b.dzb, 0.0);
  // The erosion terms depend on the layer's thickness, so a layer that had to be thinned is solved
  // again.
  if (thintorock(b)) solveapart(b, thinnest);
}

void solveoverstratum(const balance& b)
{
  movefloor(b, b.dzb - thickening(b));
  solvecoupled(b);
  if (!b.isvariable || !thintorock(b)) return;
  // Reached only at variable density. The thinner layer alters the thickening, and with it the
  // floor's movement and perhaps its direction.
  movefloor(b, b.dzb - thickening(b));
  solvecoupled(b);
}

// The masses, and the changes of the wet and the dry part.
void complete(const balance& b)
{
  for (int k = 1; k <= b.dmbk.size(); ++k) b.dmbk(k) = b.bed.drydensityexch(k) * b.dzbk(k);
  const sedbathycelltype& bathy = b.cell.bathy;
  const double dry =
      sedbathymodule::drybedchange(b.cell.dtmorph, b.bed.drydensityexch, b.cell.load.erosratedry.column(b.i));
  bathy.subcelldeltazbdry(b.i) = dry;
  bathy.subcelldeltazbwet(b.i) = sedbathymodule::wetbedchange(b.dzb, dry, bathy.subcellfracwet(b.i));
}

// The active layer's new content, each entry between 0 and the limit; answers their sum before that clip.
double mixactivelayer(const balance& b, double limit)
{
  const View1<double> active = b.content.column(1);
  const View1<const double> added = b.isvariable ? b.dmbk : b.dzbk;
  double total = 0;
  for (int k = 1; k <= active.size(); ++k) {
    // A class with 0.4 of a layer 0.5 thick starts with 0.2. It gains 0.05, and a floor rising by
    // 0.05 leaves 0.4 × 0.05 = 0.02 behind, so 0.23 remains, or 0.46 of a layer that is still 0.5
    // thick.
    const double held = added(k) + b.startcontent(k) * b.db1ini - b.crossing(k) * b.bed.deltazstratum;
    const double content = held / atleast(b.db1, leastthickness);
    total += content;
    active(k) = clamped(content, 0, limit);
  }
  // A layer in which nothing is left would have no make-up at all, so it keeps the start's.
  if (sedimentlibrarymodule::sum(active) == 0) std::ranges::copy(b.startcontent, active.begin());
  return total;
}

// Answers the records of a cell by its number.
auto cellsof(const sedcoeffdatatype& sedcoeffdata, const seddataloadtype& seddatatot,
             const sedbathytype& sedbathy, const sedbedtype& sedbed, const sedsetuptype& sedsetup,
             const sedcontroltype& sedcontrol)
{
  return [&](int j) -> exchangingcell {
    return {sedcoeffdata.cells(j), seddatatot.cells(j), sedbathy.cells(j),
            sedbed.cells(j),       sedsetup.cells(j),   sedcontrol.dtmorph};
  };
}

} // namespace

void computesedenginebedchangetotconstdens(const sedcoeffdatatype& sedcoeffdata,
                                           const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                           sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                           const sedcontroltype& sedcontrol)
{
  const auto cells = cellsof(sedcoeffdata, seddatatot, sedbathy, sedbed, sedsetup, sedcontrol);
  foreachactivecell(sedcoeffdata, [&](int j) { computesedenginecellbedchangetotconstdens(cells(j)); });
  sedenginemodule::clearbedchange(sedbathy, sedcoeffdata.inactivecells());
}

void computesedenginebedchangetotvardens(const sedcoeffdatatype& sedcoeffdata,
                                         const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                         sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                         const sedcontroltype& sedcontrol)
{
  const auto cells = cellsof(sedcoeffdata, seddatatot, sedbathy, sedbed, sedsetup, sedcontrol);
  foreachactivecell(sedcoeffdata, [&](int j) { computesedenginecellbedchangetotvardens(cells(j)); });
  sedenginemodule::clearbedchange(sedbathy, sedcoeffdata.inactivecells());
}

void computesedenginecellbedchangetotconstdens(const exchangingcell& cell)
{
  for (int i = 1; i <= cell.bed.numsubregions; ++i) computesedbedchangetotconstdens(cell, i);
}

void computesedenginecellbedchangetotvardens(const exchangingcell& cell)
{
  for (int i = 1; i <= cell.bed.numsubregions; ++i) computesedbedchangetotvardens(cell, i);
}

void computesedbedchangetotconstdens(const exchangingcell& cell, int i)
{
  const balance b{cell, i, false};
  movefloor(b, b.hasstratum ? b.dzb - thickening(b) : 0);
  solvecoupled(b);
  complete(b);
}

void computesedbedchangetotvardens(const exchangingcell& cell, int i)
{
  const balance b{cell, i, true};
  if (b.hasstratum) {
    solveoverstratum(b);
  } else {
    // A first estimate from the total held on entry; followbed replaces it with the one that fits
    // the new total.
    b.db1 = b.db1ini + b.dzb;
    movefloor(b, 0);
    solveapart(b, leastthickness);
    followbed(b, leastthickness);
  }
  complete(b);
}

void computesedenginebedchangesorttotconstdens(const sedcoeffdatatype& sedcoeffdata,
                                               const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                               sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                               sedconvtype& sedconv, const sedcontroltype& sedcontrol)
{
  const auto cells = cellsof(sedcoeffdata, seddatatot, sedbathy, sedbed, sedsetup, sedcontrol);
  // Ordered by cell and sub-region, so the warnings come out in the same order however the loop is
  // shared among threads.
  std::set<std::pair<int, int>> doubtful;
  sedbedmodule::sortactivecells(sedbed, sedconv, [&](int j, int i) {
    if (!computesedenginesubregionbedchangesorttotconstdens(cells(j), i)) return;
#pragma omp critical(doubtfulsubregions)
    doubtful.emplace(j, i);
  });
  sedenginemodule::clearbedchange(sedbathy, sedcoeffdata.inactivecells());

  for (const auto& [j, i] : doubtful) {
    const exchangingcell cell = cells(j);
    messagesedmsggen("WARNING: COMPUTESedEngineSubregionBedChangeSortTotConstDens: ");
    writesedconstdens(cell.bed.subregions(i), cell.start.subregions(i), cell.bathy.subcelldeltazbk.column(i),
                      cell.bathy.subcelldeltazb(i), j, i);
  }
}

void computesedenginebedchangesorttotvardens(const sedcoeffdatatype& sedcoeffdata,
                                             const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                             sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                             sedconvtype& sedconv, const sedcontroltype& sedcontrol,
                                             const sedgrainstype& sedgrains)
{
  const auto cells = cellsof(sedcoeffdata, seddatatot, sedbathy, sedbed, sedsetup, sedcontrol);
  const sedbedmodule::densitybounds bounds = sedbedmodule::drydensitybounds(sedgrains);
  sedbedmodule::sortactivecells(sedbed, sedconv, [&](int j, int i) {
    computesedenginesubregionbedchangesorttotvardens(cells(j), i, sedgrains.rhosed, bounds);
  });
  sedenginemodule::clearbedchange(sedbathy, sedcoeffdata.inactivecells());
}

double computesedbedchangesorttotconstdens(const exchangingcell& cell, int i)
{
  // Only a guard against division by zero, so that a very thin layer keeps its real thickness.
  constexpr double thinnest = 1e-20;
  const balance b{cell, i, false};
  if (b.hasstratum) {
    solveoverstratum(b);
  } else {
    movefloor(b, 0);
    solveapart(b, thinnest);
  }
  b.bed.deltazstratum = b.dzb - thickening(b);
  if (!b.hasstratum) followbed(b, thinnest);
  complete(b);
  const double sumfrac = mixactivelayer(b, 1);
  // Clipping can leave a sum other than one: 0.7 and 0.35 become 0.667 and 0.333, while the caller
  // still gets 1.05.
  sedimentlibrarymodule::normalise(b.content.column(1));
  return sumfrac;
}

bool computesedenginesubregionbedchangesorttotconstdens(const exchangingcell& cell, int i)
{
  const double sumfrac = computesedbedchangesorttotconstdens(cell, i);
  // Sums of 0.98 to 1.02 pass, and so does each sub-region with a stratum, whatever its sum.
  return cell.bed.subregions(i).layerthickness(2) < leastthickness && (sumfrac > 1.02 || sumfrac < 0.98);
}

void computesedbedchangesorttotvardens(const exchangingcell& cell, int i, sedbedmodule::densitybounds bounds)
{
  const balance b{cell, i, true};
  if (b.hasstratum) {
    solveoverstratum(b);
    // The solver set the floor by an earlier total; the mixing needs the movement that goes with
    // the final one.
    b.bed.deltazstratum = b.dzb - thickening(b);
  } else {
    movefloor(b, 0);
    solveapart(b, leastthickness);
    followbed(b, leastthickness);
  }
  complete(b);
  mixactivelayer(b, largestnumber);

  const View1<double> masses = b.content.column(1), fractions = b.bed.fracgrain.column(1);
  const double density = sedimentlibrarymodule::sum(masses);
  b.bed.layerdrydensity(1) = clamped(density, bounds.rhodrymin, bounds.rhodrymax);
  // Fractions use the density before the bounds, so they add up to one. Masses of 2 and 1 give 2/3
  // and 1/3; if the upper bound is 2.7, the masses become 1.8 and 0.9.
  for (int k = 1; k <= masses.size(); ++k) {
    if (!(density < leastdensity)) fractions(k) = masses(k) / density; // bare rock keeps its fractions
    masses(k) = fractions(k) * b.bed.layerdrydensity(1);
  }
}

void computesedenginesubregionbedchangesorttotvardens(const exchangingcell& cell, int i,
                                                      View1<const double> rhosed,
                                                      sedbedmodule::densitybounds bounds)
{
  computesedbedchangesorttotvardens(cell, i, bounds);
  const sedbedsubregiontype bed = cell.bed.subregions(i);
  bed.solidityactive = sedimentlibrarymodule::sed_solidity_from_dry_density_fractions_weight(
      bed.layerdrydensity(1), rhosed, bed.fracgrain.column(1));
}

void writesedconstdens(const sedbedsubregiontype& sedbedsubregion,
                       const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltazbk,
                       double deltazb, int cell, int subregion)
{
  sedsetupsubregiontype shown = sedsetupsubregion; // with the stratum's fractions as the initial ones
  shown.fracgrain1ini = sedbedsubregion.fracgrain.column(2);
  sedbedmodule::writefractionsconstdens(sedbedsubregion, shown, deltazbk, deltazb, cell, subregion);
}

void writesedvardens(const sedbedsubregiontype& sedbedsubregion,
                     const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltambk,
                     double deltazb, int cell, int subregion)
{
  sedbedmodule::writefractionsvardens(sedbedsubregion, sedsetupsubregion, deltambk, deltazb, cell, subregion,
                                      false);
}

} // namespace surface::sedenginebedchangesortmodule
