/*
 * Gives each active cell a factor and a size for its ripples and its dunes, in two stages. The
 * factors come from the flow regime when both bedforms are predicted, and otherwise start at 1 for
 * the predicted one. The shares of mud and gravel in the wetted bed then scale them. Next the
 * formula chosen by the method id gives a size, whose height is multiplied by the factor. Each
 * stage reads arrays that an earlier one stored, so the order is fractions and medians, factors,
 * corrections, sizes.
 */
#include "Sediment/src/Processes/SedCoeffDataBedforms.h"

#include "Bedform/src/BedformLibraryEvolution.h"
#include "Common/src/Refresh.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

namespace surface::sedcoeffdatamodule {

namespace sedcoeffdatabedformsmodule {
namespace {

using namespace bedformlibrarymodule;
using sedimentlibrarymodule::sed_interp_per_diam_prop;

// In ft, like the class diameters it is compared with: 0.002 m times 3.28084 is 0.0065617. A class
// of exactly this diameter still counts as sand.
constexpr double coarsestsand = 0.00656167979002625; // 2 mm

template <class Factors>
void fillfactors(sedcoeffdatatype& sedcoeffdata, const Factors& factorsof)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    // Both factors are computed before either is stored, because the corrections read the same two
    // arrays that are overwritten here.
    const bedformfactors factors = factorsof(j);
    sedcoeffdata.cellfactorripplewet(j) = factors.ripple;
    sedcoeffdata.cellfactordunewet(j) = factors.dune;
  });
}

void computesedcoeffdatabedformregimewet(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  fillfactors(sedcoeffdata, [&](int j) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j);
    const sedflow flow = flowofcell(sedcoeffdata.sedhydro, j);
    // The regime takes the shear velocity of the total shear, whereas the dune formulas below work
    // with the skin shear.
    return bedform_regime(water, flow.vel, flow.depth, std::sqrt(flow.sheartotal / water.rho),
                          sedcoeffdata.d50wet(j));
  });
}

// Weakens both bedforms by the wetted bed's share of the classes first to last.
template <double (&reduction)(double fraction)>
void reducefactors(sedcoeffdatatype& sedcoeffdata, int first, int last)
{
  fillfactors(sedcoeffdata, [&](int j) {
    // One multiplier serves both bedforms, so their ratio stays the same. A reduction of 0.5 turns
    // factors of 0.8 and 0.2 into 0.4 and 0.1.
    const double left =
        reduction(sedimentlibrarymodule::sum(sedcoeffdata.cellfracgrainwet.column(j).part(first, last)));
    // The product replaces the stored factors, so the mud and gravel corrections accumulate. They
    // must follow a fresh fill of the factors, or the cut of an earlier call would be applied
    // again.
    return bedformfactors{left * sedcoeffdata.cellfactorripplewet(j),
                          left * sedcoeffdata.cellfactordunewet(j)};
  });
}

void computesedcoeffdatabedformmudcorrection(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  reducefactors<bedform_mud_factor>(sedcoeffdata, 1, sedgrains.numcohesive);
}

void computesedcoeffdatabedformgravelcorrection(sedcoeffdatatype& sedcoeffdata,
                                                const sedgrainstype& sedgrains, int kthgravel)
{
  // Everything from kthgravel to the last class counts as gravel, which requires the classes to be
  // sorted by rising diameter.
  reducefactors<bedform_gravel_factor>(sedcoeffdata, kthgravel, sedgrains.numgrains);
}

// The factor lowers a bedform and leaves its length.
template <class Size>
void fillsizes(const sedcoeffdatatype& sedcoeffdata, View1<const double> factors, View1<double> heights,
               View1<double> lengths, const Size& sizeat)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    const bool ispresent = isbedformpresent(factors(j));
    // The formula is not called for a cell without the bedform, so anything it does besides
    // returning a size is skipped there too.
    const bedformsize size = ispresent ? sizeat(j) : bedformsize{};
    // A formula height of 0.4 with a factor of 0.25 is stored as 0.1.
    heights(j) = ispresent ? size.hgt * factors(j) : 0;
    lengths(j) = size.len;
  });
}

template <class Size>
void fillripples(sedcoeffdatatype& sedcoeffdata, const Size& sizeat)
{
  fillsizes(sedcoeffdata, sedcoeffdata.cellfactorripplewet, sedcoeffdata.rippleheightwet,
            sedcoeffdata.ripplelengthwet, sizeat);
}

template <class Size>
void filldunes(sedcoeffdatatype& sedcoeffdata, const Size& sizeat)
{
  fillsizes(sedcoeffdata, sedcoeffdata.cellfactordunewet, sedcoeffdata.duneheightwet,
            sedcoeffdata.dunelengthwet, sizeat);
}

// A value by class and water, at the median diameter of cell j.
double atmedian(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                View2<const double> byclass, int j)
{
  // Only the column of the cell's own water is interpolated, over the class diameters, so the
  // result fits both the cell's water and its median grain.
  return sed_interp_per_diam_prop(sedgrains.diam, byclass.column(waterindex(sedcoeffdata.sedhydro, j)),
                                  sedcoeffdata.d50wet(j));
}

bedformsize infeet(const bedformsize& metres)
{
  return {feetpermetre * metres.hgt, feetpermetre * metres.len};
}

// For formulas that need the median diameter alone. The formula is a template argument, so each
// one gives a function with the same signature.
template <bedformsize (&ripple)(double d50)>
void ripplesbymedian(sedcoeffdatatype& sedcoeffdata)
{
  fillripples(sedcoeffdata, [&](int j) { return ripple(sedcoeffdata.d50wet(j)); });
}

// This formula works in metres, so the diameter is converted on the way in and the size on the way
// out.
bedformsize yalinripple(double d50) { return infeet(bedform_ripple_max_yalin(metresperfoot * d50)); }

constexpr auto& computesedcoeffdatarippleswetbaas = ripplesbymedian<bedform_ripple_max_baas_us>;
constexpr auto& computesedcoeffdatarippleswetraudkivi = ripplesbymedian<bedform_ripple_max_raudkivi_us>;
constexpr auto& computesedcoeffdatarippleswetsoulsby = ripplesbymedian<bedform_ripple_max_soulsby>;
constexpr auto& computesedcoeffdatarippleswetyalin = ripplesbymedian<yalinripple>;

// Ripples that grow from step to step. Their height is carried without the factor, which would else act again
// in every step.
void computesedcoeffdatarippleswetsoulsbyw(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                           const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const bioturbation animals{sedcontrol.ripplebiodegradhalflife, sedcontrol.rippleresbioroughness};
  // Must precede the pass below, which reads dstar50wet.
  updatesedcoeffdatadstar50(sedcoeffdata, sedgrains);
  foreachactivecell(sedcoeffdata, [&](int j) {
    // fillsizes skips the growth formula in cells without ripples, so their carried height has to
    // be cleared here. Otherwise ripples that return would resume from their old height.
    if (!isbedformpresent(sedcoeffdata.cellfactorripplewet(j))) sedcoeffdata.rippleheightfull(j) = 0;
  });
  fillripples(sedcoeffdata, [&](int j) {
    const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
    // The length can be carried in the output array itself, since the factor never changes it; the
    // height needs its own array.
    ripplestate state{sedcoeffdata.rippleheightfull(j), sedcoeffdata.ripplelengthwet(j)};
    bedform_ripple_soulsby_whitehouse(
        water, quartzgrain(water, sedcoeffdata.d50wet(j)), sedcoeffdata.dstar50wet(j),
        atmedian(sedcoeffdata, sedgrains, sedcoeffdata.thetacr, j),
        {flowdepthofcell(sedhydro, j), sedhydro.cellvel(j)}, animals, state, sedcontrol.dt);
    // With a factor of 0.5, a height of 0.06 is kept here while fillsizes stores 0.03 in
    // rippleheightwet. The next step grows from 0.06.
    sedcoeffdata.rippleheightfull(j) = state.hgt;
    return bedformsize{state.hgt, state.len};
  });
}

void computesedcoeffdataduneswetkarim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  filldunes(sedcoeffdata, [&](int j) {
    // Shear velocity of the grains' share of the shear, with the density of the cell's own water.
    const double ustarskin =
        std::sqrt(sedhydro.cellbedshearskin(j) / sedhydro.waterdensity(waterindex(sedhydro, j)));
    return bedform_dune_equil_karim(flowdepthofcell(sedhydro, j),
                                    atmedian(sedcoeffdata, sedgrains, sedcoeffdata.fallvelgrain, j),
                                    ustarskin);
  });
}

// For dune formulas driven by the skin shear and the critical shear at the median diameter.
// Formulas with other arguments or units are wrapped to fit this signature.
template <bedformsize (&dune)(double h, double d50, double taubp, double taucr50)>
void dunesbyshear(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // Must precede the pass, which reads taucr50wet in each cell with dunes.
  updatesedcoeffdatataucr50wet(sedcoeffdata, sedgrains);
  filldunes(sedcoeffdata, [&](int j) {
    return dune(flowdepthofcell(sedhydro, j), sedcoeffdata.d50wet(j), sedhydro.cellbedshearskin(j),
                sedcoeffdata.taucr50wet(j));
  });
}

bedformsize yalindune(double h, double, double taubp, double taucr50)
{
  return bedform_dune_equil_yalin(h, taubp, taucr50);
}

// The shears enter only as a ratio.
bedformsize allendune(double h, double d50, double taubp, double taucr50)
{
  // Depth and diameter go in as metres and the size comes back in ft.
  return infeet(bedform_dune_equil_allen(metresperfoot * h, taubp, taucr50, metresperfoot * d50));
}

constexpr auto& computesedcoeffdataduneswetvanrijn = dunesbyshear<bedform_dune_equil_vanrijn>;
constexpr auto& computesedcoeffdataduneswetyalin = dunesbyshear<yalindune>;
constexpr auto& computesedcoeffdataduneswetallen = dunesbyshear<allendune>;

void updatesedcoeffdatarippleswet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol)
{
  // The method soulsbywhitehouse advances its ripples by dt in each run, so running it twice in a
  // step would grow them twice.
  refresh(sedcoeffdata.uptodateripplegeom, [&] {
    switch (sedcontrol.ripplemethodid) {
    case ripple::baas: return computesedcoeffdatarippleswetbaas(sedcoeffdata);
    case ripple::raudkivi: return computesedcoeffdatarippleswetraudkivi(sedcoeffdata);
    case ripple::soulsby: return computesedcoeffdatarippleswetsoulsby(sedcoeffdata);
    case ripple::soulsbywhitehouse:
      return computesedcoeffdatarippleswetsoulsbyw(sedcoeffdata, sedgrains, sedcontrol);
    case ripple::yalin: return computesedcoeffdatarippleswetyalin(sedcoeffdata);
    }
  });
}

void updatesedcoeffdataduneswet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                const sedcontroltype& sedcontrol)
{
  // With dune::none no case matches, and the stored dune sizes stay as they were.
  refresh(sedcoeffdata.uptodatedunegeom, [&] {
    switch (sedcontrol.dunemethodid) {
    case dune::karim: return computesedcoeffdataduneswetkarim(sedcoeffdata, sedgrains);
    case dune::vanrijn: return computesedcoeffdataduneswetvanrijn(sedcoeffdata, sedgrains);
    case dune::yalin: return computesedcoeffdataduneswetyalin(sedcoeffdata, sedgrains);
    case dune::allen: return computesedcoeffdataduneswetallen(sedcoeffdata, sedgrains);
    }
  });
}

} // namespace
} // namespace sedcoeffdatabedformsmodule

void updatesedcoeffdatabedformswet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol)
{
  using namespace sedcoeffdatabedformsmodule;
  const bool hasripples = sedcontrol.ripplemethodid != ripple::none;
  const bool hasdunes = sedcontrol.dunemethodid != dune::none;
  if (!hasripples && !hasdunes) return;
  // The corrections read these fractions, while the regime and the sizes read the medians, so both
  // are brought up to date first.
  updatesedcoeffdatafracgrainwet(sedcoeffdata, *sedcoeffdata.sedbathy, *sedcoeffdata.sedbed, sedgrains);
  updatesedcoeffdatad50wet(sedcoeffdata, sedgrains);

  // The regime is consulted only when there are two bedforms to choose between. A single predicted
  // bedform starts at full strength in every active cell.
  if (hasripples && hasdunes)
    computesedcoeffdatabedformregimewet(sedcoeffdata, sedcontrol);
  else
    fillfactors(sedcoeffdata,
                [&](int) { return hasripples ? bedformfactors{.ripple = 1} : bedformfactors{.dune = 1}; });
  if (sedgrains.numcohesive > 0) computesedcoeffdatabedformmudcorrection(sedcoeffdata, sedgrains);
  // Finds the first class coarser than sand. Diameters of 0.001, 0.005 and 0.01 ft give 3; without
  // gravel the search ends at numgrains + 1 and the correction is skipped.
  int kthgravel = 1;
  while (kthgravel <= sedgrains.numgrains && sedgrains.diam(kthgravel) <= coarsestsand) ++kthgravel;
  if (kthgravel <= sedgrains.numgrains)
    computesedcoeffdatabedformgravelcorrection(sedcoeffdata, sedgrains, kthgravel);

  updatesedcoeffdatarippleswet(sedcoeffdata, sedgrains, sedcontrol);
  updatesedcoeffdataduneswet(sedcoeffdata, sedgrains, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule
