/*
 * Computes how fast the bed of each sub-region gives up each class. Wet potentials come from the
 * flow and dry ones from rain; the wet fraction blends them, and the share of the class in the
 * active layer turns the blend into a rate. Mud goes before sand, because the mixed limit compares
 * the two. On cells with a hard bottom the rates are then cut to what lies above it. The last step
 * raises the mud's depocoeff, so the deposition coefficients must be filled before the erosion
 * runs; filling them afterwards would undo it.
 */
#include "Sediment/src/Processes/SedCoeffDataEros.h"

#include "Sediment/src/Bed/SedBedMeasures.h"
#include "Sediment/src/Formulas/SedimentLibraryHillslope.h"
#include "Sediment/src/Processes/SedCoeffDataClasses.h"
#include "Sediment/src/Processes/SedCoeffDataDetachment.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetupGetters.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;

namespace sedcoeffdataerosmodule {

namespace {

// Rain moves nothing coarser than 2 mm.
constexpr double coarsestinrain = 0.00656167979002625;

// The potentials in the wet sub-regions of cell j: (grain, sub-region). In the dry ones these classes get 0.
[[gnu::always_inline]] inline View2<double> wetpotentials(sedcoeffdatatype& sedcoeffdata, int j,
                                                          classrange classes)
{
  const View2<double> potentials = sedcoeffdata.seddatatot.cells(j).erospotwet;
  // The dry columns are cleared here, so callers fill just the columns they get back. Only the
  // given classes are cleared, which leaves the other kind's potentials alone.
  const int numwet = sedcoeffdata.sedbathy->numsubregionswet(j);
  for (int s = numwet + 1; s <= potentials.columns(); ++s)
    potentials.column(s).part(classes.first, classes.last).fill(0);
  return potentials.part(1, numwet);
}

void fillconstant(sedcoeffdatatype& sedcoeffdata, classrange classes, double potential)
{
  // The same potential in all wet sub-regions, whatever the shear.
  foreachactivecell(sedcoeffdata, [&](int j) {
    const View2<double> potentials = wetpotentials(sedcoeffdata, j, classes);
    for (int s = 1; s <= potentials.columns(); ++s)
      potentials.column(s).part(classes.first, classes.last).fill(potential);
  });
}

// All cohesive classes erode alike. The linear and the nonlinear law count the shear in multiples of its
// critical value; a bed without one, or without a rate, doesn't erode.
void computesedcoeffdataerospottotwetcohlinearcell(sedcoeffdatatype& sedcoeffdata,
                                                   const sedgrainstype& sedgrains, int j)
{
  using namespace cohesivepairs;
  // Mind the index orders: this one is (sub-region, class), the potentials are (class,
  // sub-region).
  const View2<double> critshear = sedcoeffdata.cells(j).critshearcor;
  const View2<double> potentials = wetpotentials(sedcoeffdata, j, cohesive(sedgrains));
  for (int s = 1; s <= potentials.columns(); ++s) {
    // The density of the top layer sets all four parameters, so sub-regions of one cell can differ
    // although they share the cell's shear.
    const double density = sedcoeffdata.sedbed->cells(j).subregions(s).layerdrydensity(1);
    const double threshold = cohesivevalue(sedcoeffdata, sheareros, j, density);
    const double massthreshold = cohesivevalue(sedcoeffdata, shearmasseros, j, density);
    // A rate that comes out negative for this density counts as 0, so erosion can't turn into
    // deposition.
    const double rate = atleast(cohesivevalue(sedcoeffdata, erosratecoeff, j, density), 0.0);
    const double massrate = cohesivevalue(sedcoeffdata, masserosratecoeff, j, density);
    // Mass erosion can't start below the surface threshold or run at a lower rate. With a
    // threshold of 0.05 and a rate of 1e-4, mass values of 0 are raised to just these, so they
    // never weaken the law.
    const double potential =
        threshold > 0 ? sed_eros_pot_coh_linear(sedcoeffdata.sedhydro.cellbedsheartotal(j), threshold, rate,
                                                atleast(massthreshold, threshold), atleast(massrate, rate))
                      : 0;
    for (int k = 1; k <= sedgrains.numcohesive; ++k) {
      // The threshold is also kept for other readers of the corrected critical shear. The
      // nonlinear law doesn't write it.
      critshear(s, k) = threshold;
      potentials(k, s) = potential;
    }
  }
}

void computesedcoeffdataerospottotwetcohnonlincell(sedcoeffdatatype& sedcoeffdata,
                                                   const sedgrainstype& sedgrains, int j)
{
  using namespace cohesivepairs;
  const View2<double> potentials = wetpotentials(sedcoeffdata, j, cohesive(sedgrains));
  // One positive coefficient of the three is enough to make the law depend on the density, and
  // then each sub-region needs its own evaluation.
  const bool bydensity = sedcoeffdata.cellshearerosb(j) > 0 || sedcoeffdata.cellerosratecoeffb(j) > 0 ||
                         sedcoeffdata.cellerosexpb(j) > 0;
  // Declared outside the loop so that the value of sub-region 1 carries over to the others. With
  // four wet sub-regions and no dependence on density, the law is evaluated once and stored four
  // times.
  double potential = 0;
  for (int s = 1; s <= potentials.columns(); ++s) {
    if (s == 1 || bydensity) { // else the power is the same in all
      const double density = sedcoeffdata.sedbed->cells(j).subregions(s).layerdrydensity(1);
      const double threshold = cohesivevalue(sedcoeffdata, sheareros, j, density);
      const double rate = atleast(cohesivevalue(sedcoeffdata, erosratecoeff, j, density), 0.0);
      const double exponent = cohesivevalue(sedcoeffdata, erosexp, j, density);
      // Without a positive threshold the law isn't called, and the potential is 0.
      potential = threshold > 0 ? sed_eros_pot_coh_nonlinear(sedcoeffdata.sedhydro.cellbedsheartotal(j),
                                                             threshold, rate, exponent)
                                : 0;
    }
    potentials.column(s).part(1, sedgrains.numcohesive).fill(potential);
  }
}

void computesedcoeffdataerospottotwetcohconstant(sedcoeffdatatype& sedcoeffdata,
                                                 const sedgrainstype& sedgrains,
                                                 const sedcontroltype& sedcontrol)
{
  fillconstant(sedcoeffdata, cohesive(sedgrains), sedcontrol.erosrateconst);
}

void computesedcoeffdataerospottotwetcohlinear(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Without mud there is nothing to write, and the parameters needn't be looked up.
  if (cohesive(sedgrains).empty()) return;
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesedcoeffdataerospottotwetcohlinearcell(sedcoeffdata, sedgrains, j);
  });
}

void computesedcoeffdataerospottotwetcohnonlinear(sedcoeffdatatype& sedcoeffdata,
                                                  const sedgrainstype& sedgrains)
{
  if (cohesive(sedgrains).empty()) return;
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesedcoeffdataerospottotwetcohnonlincell(sedcoeffdata, sedgrains, j);
  });
}

// For the cohesive classes too.
void computesedcoeffdataerospottotwetconstant(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                              const sedcontroltype& sedcontrol)
{
  if (noncohesive(sedgrains).empty()) return;
  // Runs after the cohesive switch, so it replaces the potentials that the mud's own law has just
  // written.
  fillconstant(sedcoeffdata, allclasses(sedgrains), sedcontrol.erosrateconst);
}

// The bed gives what would settle from water at its capacity.
void computesedcoeffdataerospottotwetadaptcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                               int j)
{
  const seddataloadtype& load = sedcoeffdata.seddatatot;
  const View2<const double> tranpot = load.cells(j).tranpotwet;
  const double q = sedcoeffdata.sedhydro.cellq(j);
  // Fall velocities are stored by water here, not by cell; the column holds all classes of the
  // water in this cell.
  const View1<const double> fallvel = sedcoeffdata.fallvelgrain.column(waterindex(sedcoeffdata.sedhydro, j));
  const View2<double> potentials = wetpotentials(sedcoeffdata, j, noncohesive(sedgrains));
  // The capacity belongs to the sub-region, while the unit flow, the fall velocity and the
  // adaptation coefficient are the cell's. Differences between sub-regions thus come from the
  // capacity alone.
  for (int s = 1; s <= potentials.columns(); ++s)
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      potentials(k, s) = sed_eros_pot_adapt(load.celladaptcoeff(j, k), fallvel(k), tranpot(k, s), q);
}

void computesedcoeffdataerospottotwetadapt(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  if (noncohesive(sedgrains).empty()) return;
  // The cells read the unit flow, so it has to be renewed before the loop.
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  foreachactivecell(sedcoeffdata,
                    [&](int j) { computesedcoeffdataerospottotwetadaptcell(sedcoeffdata, sedgrains, j); });
}

// A potential is that of a bed of one class, so the load counts as if it came from such a bed.
template <detachment law>
void fillbydetachment(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  if (noncohesive(sedgrains).empty()) return;
  // Decides what a place is: each wet sub-region with its own flow, or the wet part as a whole.
  const bool bysubregion = isflowbysubregion(sedcontrol);
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  // The fractions must be made for the same kind of place that placeof asks for below, hence the
  // same flag.
  updatefractions(sedcoeffdata, sedgrains, bysubregion);
  foreachactivecell(sedcoeffdata, [&](int j) {
    const View2<double> potentials = wetpotentials(sedcoeffdata, j, noncohesive(sedgrains));
    // With three wet sub-regions this gives 3 places by sub-region and 1 otherwise. With none it
    // gives 0 either way, so no law is evaluated in a cell without wet sub-regions.
    const int places = bysubregion ? potentials.columns() : std::min(potentials.columns(), 1);
    for (int s = 1; s <= places; ++s) {
      const detachmentplace place = placeof<law>(sedcoeffdata, sedcontrol, j, bysubregion ? s : wetpart);
      for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) {
        // Not multiplied by the fraction, unlike in the deposition: the fractions enter later,
        // when the potentials become rates.
        const double detaching = detachmentcapacity<law>(sedcoeffdata, sedcontrol, place, k);
        const double tranpot = transportcapacity(sedcoeffdata, place, k);
        const double concentration = sedsetupmodule::getsedsetupcontotinicellgrain(sedsetup, j, k);
        // The concentration is scaled up to that of a bed of this class alone: 0.002 at a fraction
        // of 0.2 counts as 0.01. The floor covers a class that the bed doesn't hold.
        potentials(k, s) = sed_eros_pot_foster(fosteralpha, place.q, detaching, sedcoeffdata.fallvel(k, j),
                                               tranpot, concentration / atleast(place.fractions(k), 1e-10));
      }
    }
    // One place served the whole wet part, so its result in column 1 is copied to the other wet
    // sub-regions. By sub-region this loop is empty.
    for (int s = places + 1; s <= potentials.columns(); ++s)
      for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
        potentials(k, s) = potentials(k, 1);
  });
}
constexpr auto& computesedcoeffdataerospottotwetfoster = fillbydetachment<detachment::byshear>;
constexpr auto& computesedcoeffdataerospottotwetalhamdan = fillbydetachment<detachment::bystreampower>;

// Grains that mud holds go no faster than the mud.
void computesederospottotwetnoncohmixlimcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                             const sedcontroltype& sedcontrol, int j)
{
  const View2<double> potentials = sedcoeffdata.seddatatot.cells(j).erospotwet;
  // Also the index of the last mud class, whose potential stands for all mud below. It must be at
  // least 1, which the caller makes sure of.
  const int mud = sedgrains.numcohesive;
  for (int s = 1; s <= sedcoeffdata.sedbathy->numsubregionswet(j); ++s) {
    const double fraccoh = sedbedmodule::computesedbedfraccoh(*sedcoeffdata.sedbed, mud, j, s, 1);
    // Overwrites the potentials in place, so both wet laws must have run, and this may run just
    // once after them.
    for (int k = mud + 1; k <= sedgrains.numgrains; ++k)
      potentials(k, s) =
          sed_eros_pot_noncoh_mixed_limited(potentials(k, s), potentials(mud, s), fraccoh,
                                            sedcontrol.fraccohminerosmixed, sedcontrol.fraccohmaxerosmixed);
  }
}

void computesedcoeffdataerospottotwetnoncohmixlim(sedcoeffdatatype& sedcoeffdata,
                                                  const sedgrainstype& sedgrains,
                                                  const sedcontroltype& sedcontrol)
{
  // Needs both kinds: without mud there is no potential to compare with, without sand nothing to
  // limit.
  if (cohesive(sedgrains).empty() || noncohesive(sedgrains).empty()) return;
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesederospottotwetnoncohmixlimcell(sedcoeffdata, sedgrains, sedcontrol, j);
  });
}

// Shares a rate among the classes, each up to the cap, in the sub-regions that aren't all under water.
void filldrypotentials(sedcoeffdatatype& sedcoeffdata, int j, double rate, double cap)
{
  const View2<double> potentials = sedcoeffdata.seddatatot.cells(j).erospotdry;
  // Shares by water, which fillbyrain has to prepare before any cell comes here.
  const View1<const double> shares =
      sedcoeffdata.enrichmentshares.column(waterindex(sedcoeffdata.sedhydro, j));
  // The last wet sub-region may be only partly covered, so rain still reaches it. With 3 of 5 wet,
  // sub-regions 1 and 2 get 0 and 3 to 5 get the rate; with none wet, all five do.
  const int numwet = sedcoeffdata.sedbathy->numsubregionswet(j);
  for (int s = 1; s <= potentials.columns(); ++s)
    for (int k = 1; k <= shares.size(); ++k)
      potentials(k, s) = s < numwet ? 0 : atmost(rate * shares(k), cap);
}

// The runoff carries no more than the largest concentration.
void computesedcoeffdataerospottotdryweicell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                             int j)
{
  const double kss = sedcoeffdata.kss(j);
  // Negative velocities count as none, so neither the rate nor the cap below can turn negative
  // through them.
  const double rain = atleast(sedcoeffdata.precipvel(j), 0.0),
               runoff = atleast(sedcoeffdata.excessvel(j), 0.0);
  // All three are needed. If one is missing the formula is skipped, but the potentials are still
  // written, as 0, so that none stay from an earlier step.
  const bool erodes = kss > 0 && rain > 0 && runoff > 0;
  filldrypotentials(sedcoeffdata, j, erodes ? sed_eros_rate_interrill_wei_us(kss, rain, runoff) : 0,
                    runoff * sedcontrol.maxconctot);
}

// On bare ground under the open sky.
void computesedcoeffdataerospottotdrymomentumcell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype&,
                                                  int j)
{
  const double kss = sedcoeffdata.kss(j), rain = atleast(sedcoeffdata.precipvel(j), 0.0);
  // Runoff isn't asked for here: the drops alone detach.
  const bool erodes = kss > 0 && rain > 0;
  // The largest number serves as the cap, so in effect there is none.
  filldrypotentials(sedcoeffdata, j,
                    erodes ? sed_eros_rate_interrill_foster_us(kss, 0, 0, 0, rain, 0, 0, 0) : 0,
                    largestnumber);
}

template <auto ofcell>
void fillbyrain(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                const sedcontroltype& sedcontrol)
{
  // The shares depend on the grains and on their fall velocities in a water, not on the cell, so
  // they are found once per water and come before the cells that read them.
  foreachitem(sedcoeffdata.numwater, [&](int w) {
    sed_eros_pot_dry_enrichment(sedgrains.diam, coarsestinrain, sedcoeffdata.fallvelgrain.column(w),
                                sedcontrol.expenrichment, 1, sedcoeffdata.enrichmentshares.column(w));
  });
  // Goes over all inner cells, not just the active ones, because rain also falls on cells without
  // water.
  foreachitem(sedcoeffdata.numcellsint, [&](int j) { ofcell(sedcoeffdata, sedcontrol, j); });
}
constexpr auto& computesedcoeffdataerospottotdrywei = fillbyrain<computesedcoeffdataerospottotdryweicell>;
constexpr auto& computesedcoeffdataerospottotdrymomentum =
    fillbyrain<computesedcoeffdataerospottotdrymomentumcell>;

void computesedcoeffdataerospottotcell(sedcoeffdatatype& sedcoeffdata, int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  const View1<const double> fracwet = sedcoeffdata.sedbathy->cells(j).subcellfracwet;
  for (int s = 1; s <= load.numsubregions; ++s) {
    const double wet = fracwet(s);
    // Weighted by area: with a quarter wet, a wet potential of 4e-5 and a dry one of 1.2e-4 give
    // 1e-5 + 9e-5 = 1e-4.
    for (int k = 1; k <= sedcoeffdata.numgrains; ++k)
      load.erospot(k, s) = wet * load.erospotwet(k, s) + (1 - wet) * load.erospotdry(k, s);
  }
}

void computesedcoeffdataerosratetotcell(sedcoeffdatatype& sedcoeffdata, int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  for (int s = 1; s <= load.numsubregions; ++s) {
    const View1<const double> fractions =
        sedbedmodule::getsedbedactivelayerfraccellsubregion(*sedcoeffdata.sedbed, j, s);
    for (int k = 1; k <= sedcoeffdata.numgrains; ++k) {
      // The potential is that of a bed of this class alone; the fraction makes it the real bed's,
      // so 1e-4 at a fraction of 0.3 gives 3e-5.
      load.erosrate(k, s) = fractions(k) * load.erospot(k, s);
      // Per dry area: the dry fraction isn't applied here, though it is part of the total rate
      // above.
      load.erosratedry(k, s) = fractions(k) * load.erospotdry(k, s);
    }
  }
}

// A step takes at most what covers the rock; with sorting, at most the active layer too. Where that layer is
// thinner than it would like to be, the rock shelters the grains in proportion.
void limiterosionrates(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                       const sedsetuptype& sedsetup, int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(j);
  for (int s = 1; s <= load.numsubregions; ++s) {
    const sedbedsubregiontype bed = sedcoeffdata.sedbed->cells(j).subregions(s);
    const sedsetupsubregiontype start = sedsetup.cells(j).subregions(s);
    // A bed at or below the hard bottom has a cover of 0. Supply and limit are then 0 too, and any
    // positive rate is cut to nothing.
    const double cover = atleast(terrain.subcellzb(s) - terrain.subcellhardzb(s), 0.0);
    // With sorting a step can take only from the first layer as the setup holds it, so the thinner
    // of that layer and the cover counts.
    const double supply =
        sedcontrol.bedsortingmethodid == bedsorting::none ? cover : atmost(start.layerthicknessini(1), cover);
    // A supply of 0.05 ft under a potential thickness of 0.2 ft gives 0.25; a supply as thick as
    // that or thicker gives 1 and doesn't reduce the limit.
    const double exposure = atmost(supply / bed.activethicknesspotential, 1.0);
    for (int k = 1; k <= sedcoeffdata.numgrains; ++k) {
      // The mass of the class in the supply, spread over the step. Exposure 0.25, fraction 0.4, a
      // step of 100 s (inverse 0.01), density 3 slug/ft3 and supply 0.05 ft give 0.1 * 0.0015 =
      // 1.5e-4 slug/(ft2 s).
      const double most =
          (exposure * start.fracgrain1ini(k)) * ((sedcontrol.dtmorphinv * bed.drydensityexch(k)) * supply);
      // Rates within the limit stay untouched, and so do those where a NaN makes the comparison
      // fail.
      if (!(load.erosrate(k, s) > most)) continue;
      const double scale = most / atleast(load.erosrate(k, s), 1e-10);
      // The potentials shrink along with the rate, so that later readers of either see the same
      // limit. A rate of 6e-4 against a limit of 1.5e-4 scales them by 0.25. The views are copies,
      // but they write to the load's own arrays.
      for (const View2<double> values : {load.erospotwet, load.erospotdry, load.erospot, load.erosratedry})
        values(k, s) *= scale;
      // Set directly rather than scaled, so rounding can't leave it above the limit.
      load.erosrate(k, s) = most;
    }
  }
}

// Mud erodes until the water is full of it, however slowly it settles: the fuller the water, the more of what
// erodes settles again, and at the largest concentration all of it does. Where mud neither erodes under water
// nor settles, as its finest class tells, that of the rain just passes through.
void settlefromfullwater(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                         const sedcontroltype& sedcontrol, int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  for (int s = 1; s <= load.numsubregions; ++s) {
    // Class 1 speaks for all mud here, both for its wet potential and for its settling.
    if (!(load.erospotwet(1, s) + load.depocoeff(1, s) > 0)) continue;
    // The mud classes are added up, because the largest concentration is one for all of them
    // together.
    const double eroding = sum(load.erosrate.column(s).part(1, sedgrains.numcohesive));
    for (double& settling : load.depocoeff.column(s).part(1, sedgrains.numcohesive))
      settling = atleast(settling, eroding / sedcontrol.maxconctot);
  }
}

} // namespace

void computesedcoeffdataerospottotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Cohesive first: the constant noncohesive method writes over the mud, and the mixed limit reads
  // it. With none, the potentials keep their values.
  switch (const int method = sedcontrol.erostotwetcohmethodid) {
  case eros::none: break;
  case eros::constant:
    computesedcoeffdataerospottotwetcohconstant(sedcoeffdata, sedgrains, sedcontrol);
    break;
  case eros::linear: computesedcoeffdataerospottotwetcohlinear(sedcoeffdata, sedgrains); break;
  case eros::nonlinear: computesedcoeffdataerospottotwetcohnonlinear(sedcoeffdata, sedgrains); break;
  default:
    sedmessengermodule::errorsedmsgint1(
        "COMPUTESedCoeffDataErosPotTotWet: Invalid Total-load Wet Cohesive Erosion Method ID: ", method);
  }
  switch (const int method = sedcontrol.erostotwetnoncohmethodid) {
  case eros::none: break;
  case eros::adaptation: computesedcoeffdataerospottotwetadapt(sedcoeffdata, sedgrains); break;
  case eros::foster:
    computesedcoeffdataerospottotwetfoster(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    break;
  case eros::alhamdan:
    computesedcoeffdataerospottotwetalhamdan(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    break;
  case eros::constant: computesedcoeffdataerospottotwetconstant(sedcoeffdata, sedgrains, sedcontrol); break;
  default:
    sedmessengermodule::errorsedmsgint1(
        "COMPUTESedCoeffDataErosPotTotWet: Invalid Total-load Wet Noncohesive Erosion Method ID: ", method);
  }
  // Last, since it limits what both switches have written.
  if (sedcontrol.erostotwetnoncohmixedmethodid == erosmixed::limited)
    computesedcoeffdataerospottotwetnoncohmixlim(sedcoeffdata, sedgrains, sedcontrol);
}

void computesedcoeffdataerospottotdry(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol)
{
  // With neither method the dry potentials aren't written, and the blend takes them as they are.
  if (sedcontrol.erostotdrymethodid == eros::wei)
    computesedcoeffdataerospottotdrywei(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.erostotdrymethodid == eros::momentum)
    computesedcoeffdataerospottotdrymomentum(sedcoeffdata, sedgrains, sedcontrol);
}

void computesedcoeffdataerospottot(sedcoeffdatatype& sedcoeffdata)
{
  // Covers active cells only, whereas the dry potentials were filled for all inner cells.
  foreachactivecell(sedcoeffdata, [&](int j) { computesedcoeffdataerospottotcell(sedcoeffdata, j); });
}

} // namespace sedcoeffdataerosmodule

using namespace sedcoeffdataerosmodule;

void computesedcoeffdataerostot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The order is fixed: the blend needs the wet and dry potentials, and the rates need the blend.
  computesedcoeffdataerospottotwet(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  computesedcoeffdataerospottotdry(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdataerospottot(sedcoeffdata);
  computesedcoeffdataerosratetot(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  // Comes after the limits, so the settling balances what really erodes. Without mud it has
  // nothing to raise, and a largest concentration of 0 couldn't be divided by.
  if (!cohesive(sedgrains).empty() && sedcontrol.maxconctot > 0)
    foreachactivecell(sedcoeffdata,
                      [&](int j) { settlefromfullwater(sedcoeffdata, sedgrains, sedcontrol, j); });
}

void computesedcoeffdataerosratetot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype&,
                                    const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The rates are rebuilt from the potentials first and limited afterwards; the other way round
  // the limit would be overwritten.
  foreachactivecell(sedcoeffdata, [&](int j) { computesedcoeffdataerosratetotcell(sedcoeffdata, j); });
  const sedbathytype& sedbathy = *sedcoeffdata.sedbathy;
  // Only the listed cells have a hard bottom to respect; elsewhere the rates stay unlimited.
  foreachlisted(sedbathy.idhardcell.view().part(1, sedbathy.numhardcells),
                [&](int j) { limiterosionrates(sedcoeffdata, sedcontrol, sedsetup, j); });
}

} // namespace surface::sedcoeffdatamodule
