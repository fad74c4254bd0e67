/*
 * Fills the wet transport potentials of a step by the formula that the settings choose, then holds
 * them to limits if asked. A table pairs each formula id with a routine that computes and one that
 * limits, and computesedcoeffdatatranpotwet runs the pair. The limits change the potentials in
 * place, so they must come after the formula. The depth weighting serves the formulas' one-cell
 * templates, which put a cell's value in its first sub-region and have it spread from there.
 */
#include "Sediment/src/Processes/SedCoeffDataTranPot.h"

#include "Sediment/src/Formulas/SedimentLibraryLimiters.h"
#include "Sediment/src/Processes/SedCoeffDataTranPotFormulas.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

namespace sedcoeffdatatranpotmodule {

// Each share is the sub-region's weight over the area-weighted mean weight. Two sub-regions of
// area 1 with depths 1 and 2 and an exponent of 1 have a weighted area of 3 and a factor of 2/3,
// so their shares are 2/3 and 4/3, whose mean is 1.
void computesedcoeffdatatranpotdepthweighting(int numsubregionswet, View1<const double> subcelldiffareawet,
                                              double areawet, View1<const double> subcelldepth,
                                              double erossubcellexp, View2<double> tranpotwettot,
                                              View2<double> tranpotwetbed, View2<double> tranpotwetsus)
{
  const auto weight = [&](int s) { return std::pow(subcelldepth(s), erossubcellexp); };
  double weightedarea = 0;
  for (int s = 1; s <= numsubregionswet; ++s) weightedarea += subcelldiffareawet(s) * weight(s);
  // The floor keeps the division defined when the weighted area is 0; below it the mean is no
  // longer kept.
  const double factor = areawet / atleast(weightedarea, 1e-10);

  // Formulas that give only a total leave the bed and suspended views empty.
  const View2<double> loads[] = {tranpotwettot, tranpotwetbed, tranpotwetsus};
  for (int s = numsubregionswet; s >= 1; --s) { // the first holds the cell's value to the last
    const double share = weight(s) * factor;
    for (const View2<double>& load : loads)
      for (int k = 1; k <= load.rows(); ++k) load(k, s) = share * load(k, 1);
  }
  for (const View2<double>& load : loads) cleardrysubregions(load, numsubregionswet);
}

namespace {

constexpr double layerdiameters = 10; // the thickness of the layer of bed load

// Calls limit(fractions, j, s) for the wet sub-regions of the active cells.
template <class Limit>
void foreachwetsubregion(const sedcoeffdatatype& sedcoeffdata, const Limit& limit)
{
  // The fractions are those of the active layer in the sub-region's own bed, even where the flow
  // is the whole cell's.
  foreachactivecell(sedcoeffdata, [&](int j) {
    for (int s = 1; s <= sedcoeffdata.sedbathy->numsubregionswet(j); ++s)
      limit(sedbedmodule::getsedbedactivelayerfraccellsubregion(*sedcoeffdata.sedbed, j, s), j, s);
  });
}

// The cell's unit flow carries at most the largest concentration, and less where it is shallower than the
// layer of the coarsest class.
void computesedcoeffdatatranpottotlim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol)
{
  // Takes the last class for the coarsest, so the classes must run from fine to coarse. A last
  // diameter of 0.02 gives a depth of 0.2.
  const double fulldepth = layerdiameters * sedgrains.diam(sedgrains.numgrains);
  const View1<const double> cellq = sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  foreachwetsubregion(sedcoeffdata, [&](View1<const double> fractions, int j, int s) {
    // The column is a view, so the limiter works on the stored total; the bed and suspended loads
    // are not passed and keep their values.
    sed_tran_pot_tot_lim_qhhlim(fractions, sedcoeffdata.seddatatot.cells(j).tranpotwet.column(s),
                                sedcontrol.maxconctot, cellq(j), flowdepthofcell(sedcoeffdata.sedhydro, j),
                                fulldepth);
  });
}

// The layer of bed load, which moves as fast as the water, and the water above it have a limit each.
void computesedcoeffdatatranpotbedsustotlim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                            const sedcontroltype& sedcontrol)
{
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // Here each class has a layer of its own thickness, where the limit of the total has one depth
  // for all.
  for (int k = 1; k <= sedgrains.numgrains; ++k)
    sedcoeffdata.bedloadlayer(k) = layerdiameters * sedgrains.diam(k);
  const bool ownflows = isflowbysubregion(sedcontrol);
  // Called for its update alone: the unit flows are picked place by place in the loop below.
  if (!ownflows) sedhydromodule::updatesedhydrocellunitflow(sedhydro);
  foreachwetsubregion(sedcoeffdata, [&](View1<const double> fractions, int j, int s) {
    const int place = ownflows ? s : wetpart;
    const sedflow flow = flowofplace(sedhydro, j, place);
    const double unitflow = unitflowofplace(sedhydro, j, place);
    const auto potentials = [&](const seddataloadtype& load) { return load.cells(j).tranpotwet.column(s); };
    // The bound on suspension goes in as a finished product with the unit flow, while the bed's
    // concentration goes in beside the velocity and layers it is to be combined with.
    sed_tran_pot_tot_lim_load_lim(fractions, potentials(sedcoeffdata.seddatabed),
                                  potentials(sedcoeffdata.seddatasus), potentials(sedcoeffdata.seddatatot),
                                  sedcontrol.maxconcbed, sedcontrol.maxconcsus * unitflow, flow.depth,
                                  flow.vel, sedcoeffdata.bedloadlayer);
  });
}

using pass = void(sedcoeffdatatype&, const sedgrainstype&, const sedcontroltype&);

// A row that names only a formula gets the limit of the total; a null compute means that nothing
// is calculated.
struct methodtype {
  pass* compute = nullptr;
  pass* limit = computesedcoeffdatatranpottotlim;
};

methodtype methodof(int id)
{
  constexpr pass* splitlimit = computesedcoeffdatatranpotbedsustotlim;
  switch (id) {
  // Nothing is computed or cleared, yet the limit of the total still runs if the settings ask for
  // limits.
  case tranpot::none: return {};
  case tranpot::ackerswhite: return {computesedtranpottotwetackerswhite};
  case tranpot::engelundhansen: return {computesedtranpottotwetengelundhansen};
  case tranpot::laursen: return {computesedtranpottotwetlaursen}; // its two parts stay unlimited
  case tranpot::laursencopeland: return {computesedtranpottotwetlaursencopenland};
  case tranpot::meyerpetermuller: return {computesedtranpottotwetmeyerpetermuller};
  case tranpot::toffaleti: return {computesedtranpottotwettoffaleti, splitlimit};
  case tranpot::toffaletimpm: return {computesedtranpottotwettoffaletimpm, splitlimit};
  case tranpot::yang: return {computesedtranpottotwetyang};
  case tranpot::wilcockcrowe: return {computesedtranpottotwetwilockcrowe};
  // Active cells keep the potentials they already hold, and these are then limited as split loads.
  case tranpot::lundcirp: return {nullptr, splitlimit}; // a name without a formula
  case tranpot::soulsbyvanrijn: return {computesedtranpottotwetsoulsbyvanrijn, splitlimit};
  case tranpot::vanrijn: return {computesedtranpottotwetvanrijn, splitlimit};
  case tranpot::yalin: return {computesedtranpottotwetyalin};
  case tranpot::kilincrichardson: return {computesedtranpottotwetkilincrichardson};
  case tranpot::wu: return {computesedtranpottotwetwu, splitlimit};
  default:
    sedmessengermodule::errorsedmsgint1(
        "COMPUTESedCoeffDataTranPotWet: Unknown transport potential formula ID: ", std::int8_t(id));
  }
}

} // namespace
} // namespace sedcoeffdatatranpotmodule

void computesedcoeffdatatranpotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol)
{
  const auto [compute, limit] = sedcoeffdatatranpotmodule::methodof(sedcontrol.tranpottotwetmethodid);
  if (compute) compute(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.tranpottotwetmethodid != tranpot::none)
    foreachinactivecell(sedcoeffdata, [&](int j) {
      // Clears all three loads, also for a formula that gives only the total.
      for (const loadkind kind : loadkinds) seddataof(sedcoeffdata, kind).cells(j).tranpotwet.fill(0);
    });
  // No null test is needed, since every row names a limit or keeps the default.
  if (sedcontrol.tranpotlim) limit(sedcoeffdata, sedgrains, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule
