/*
 * Turns the bed's state by sub-region into one value per cell. Most results hand a small function
 * of one sub-region to cellmean, which weights it by area and divides by the cell's plan area;
 * fillmeans and filldepositmeans carry this over the cells and convert units. Deposit results
 * first bring the deposits up to date, so they take an engine that they may change, and fall back
 * on the active layer where a deposit can't be used. Percentiles can't be averaged in this way:
 * they mix the grain fractions first and then read the diameter off the mixture. The last function
 * goes from the bed shear to a grain size instead.
 */
#include "Sediment/src/Results/SedEngineResultsBed.h"

#include "Common/src/Copies.h"
#include "Sediment/src/Engine/SedEngineDeposits.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedenginemodule {

using namespace sedimentlibrarymodule;

namespace {

// Without a unit flag the factor is 1, and densities stay in slug/ft3.
constexpr outputunits densityunits{kilogramsperm3, poundsperslug};

// Of value(sedbedsubregion), over the cell's plan area.
template <class T = double, class Value>
T cellmean(const sedenginetype& sedengine, int j, const Value& value)
{
  const sedbedcelltype cell = sedengine.sedbed.cells(j);
  // Areas and sub-regions are paired by the same index s.
  const View1<const double> areas = sedengine.sedbathy.cells(j).subcelldiffarea;
  T total = 0;
  // Each term is rounded to T before it is added. With the default T the whole sum runs in double,
  // and only the caller rounds.
  for (int s = 1; s <= cell.numsubregions; ++s) total += T(areas(s) * value(cell.subregions(s)));
  // Sub-regions of 30 and 10 ft2 with values 0.2 and 0.6 in a cell of 40 ft2 give (6 + 6) / 40 =
  // 0.3.
  return total * T(sedengine.sedbathy.geom2d->gridgeom.cellbathainv(j));
}

// The mean is formed in double whatever T is; factor converts it on the way into the result.
template <class T, class Value>
void fillmeans(const sedenginetype& sedengine, View1<T> result, const Value& value, double factor = 1)
{
  const auto mean = [&](int j) { return cellmean(sedengine, j, value); };
  copyresult<rounded::afterproduct>(sedengine.numcellsint, mean, result, factor);
}

// Layer 1 is the active layer. The class is captured by value, because the returned function
// outlives this call.
auto activefraction(int grain)
{
  return [grain](const sedbedsubregiontype& bed) { return bed.fracgrain(grain, 1); };
}

double meanexchangedensity(const sedbedsubregiontype& bed)
{
  return sum(bed.drydensityexch) * (1.0 / bed.drydensityexch.size());
}

// The fractions are a view into the bed record, so a deposit must not outlive the sub-region that
// it was made from.
struct deposit {
  View1<const double> fractions;
  double solidity;
};

// The active layer stands in for what is out of date, or was never set.
deposit depositon(const sedbedsubregiontype& bed, bool isactive)
{
  // The limit lies above 1 so that a fraction which rounding has pushed slightly over 1 still
  // counts as set.
  constexpr double largestfraction = 1.1;
  // The two tests are independent: a sub-region may take its fractions from the deposit and its
  // solidity from the active layer. In an inactive cell neither deposit value is looked at.
  const bool hasfractions = isactive && std::ranges::max(bed.fracgraindepo) <= largestfraction;
  const bool hassolidity = isactive && bed.soliditydepo <= 1;
  return {hasfractions ? bed.fracgraindepo : bed.fracgrain.column(1),
          hassolidity ? bed.soliditydepo : bed.solidityactive};
}

// At variable density the steps keep the deposits and build on them. Otherwise no step reads or writes them.
void updatedeposits(sedenginetype& sedengine, const sedcontroltype& sedcontrol)
{
  // In the other methods the deposits are computed anew at each call, so two deposit results in a
  // row do this work twice.
  if (sedcontrol.drydensitymethodid == drydensitybulk::variable) return;
  computesedenginefracdepotot(sedengine, sedengine.sedbed, sedengine.sedcoeffdata, *sedengine.sedgrains);
  computesedengineporositydepo(sedengine, sedengine.sedcoeffdata, sedengine.sedbed, sedcontrol);
}

// The means of value(sedbedsubregion, deposit).
template <class T, class Value>
void filldepositmeans(sedenginetype& sedengine, const sedcontroltype& sedcontrol, View1<T> result,
                      const Value& value, double factor = 1)
{
  // Has to come before the means, since depositon reads what is computed here.
  updatedeposits(sedengine, sedcontrol);
  const auto fill = [&](View1<const int> cells, bool isactive) {
    const auto ofsubregion = [&](const sedbedsubregiontype& bed) {
      return value(bed, depositon(bed, isactive));
    };
    // Mean and factor are multiplied in double and rounded to T once.
    foreachlisted(cells, [&](int j) { result(j) = T(cellmean(sedengine, j, ofsubregion) * factor); });
  };
  fill(sedengine.sedcoeffdata.activecells(), true);
  fill(sedengine.sedcoeffdata.inactivecells(), false);
}

double percentileof(const sedgrainstype& sedgrains, View1<const double> fractions, int iper)
{
  return sed_perdiam(sedgrains.diam, sedgrains.diamlim, sedgrains.logdiamlim, fractions, iper);
}

// In ft, of the mixture of the sub-regions. The fractions are scratch.
double postprocessactivelayercellavgdpercell(const sedenginetype& sedengine, View1<double> fractions,
                                             int iper, int j)
{
  const sedbedcelltype cell = sedengine.sedbed.cells(j);
  const View1<const double> areas = sedengine.sedbathy.cells(j).subcelldiffarea;
  // The array is shared by successive cells, so what the last cell left must go first.
  fractions.fill(0);
  for (int s = 1; s <= cell.numsubregions; ++s) {
    const View1<const double> own = cell.subregions(s).fracgrain.column(1);
    // Areas of 30 and 10 ft2 with fractions (0.2, 0.8) and (0.6, 0.4) give sums of 12 and 28;
    // divided by their total of 40, the mixture is (0.3, 0.7).
    for (int g = 1; g <= fractions.size(); ++g) fractions(g) += own(g) * areas(s);
  }
  const double total = sum(fractions);
  // Without area or grains there is no mixture to divide by, and the first class limit is
  // returned.
  if (total == 0) return sedengine.sedgrains->diamlim(1);
  for (double& fraction : fractions) fraction /= total;
  return percentileof(*sedengine.sedgrains, fractions, iper);
}

double criticalshields(const sedcontroltype& sedcontrol)
{
  // With a scalemobility of 1.5 this becomes 0.045. The scale isn't applied to the user's own
  // values above.
  constexpr double usualshields = 0.03;
  if (sedcontrol.incipmotionnoncohmethodid == incipmotion::shields && !sedcontrol.thetacruser.empty())
    return std::ranges::max(sedcontrol.thetacruser);
  return usualshields * sedcontrol.scalemobility;
}

} // namespace

template <class T>
void bedresults<T>::fractions(const sedenginetype& sedengine, View2<T> result)
{
  // The sums run in T here but in double in fraction, so the single-precision results of the two
  // may differ in the last digit.
  foreachitem(sedengine.numcellsint, [&](int j) {
    for (int g = 1; g <= result.columns(); ++g) result(j, g) = cellmean<T>(sedengine, j, activefraction(g));
  });
}

template <class T>
void bedresults<T>::fraction(const sedenginetype& sedengine, View1<T> result, int grain)
{
  fillmeans(sedengine, result, activefraction(grain));
}

template <class T>
void bedresults<T>::fractionat(const sedenginetype& sedengine, T& result, int cell, int grain)
{
  result = T(cellmean(sedengine, cell, activefraction(grain)));
}

template <class T>
void bedresults<T>::activedensity(const sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  const auto density = [](const sedbedsubregiontype& bed) { return bed.layerdrydensity(1); };
  fillmeans(sedengine, result, density, densityunits(issi));
}

template <class T>
void bedresults<T>::activeporosity(const sedenginetype& sedengine, View1<T> result)
{
  // Porosity is formed in each sub-region before averaging: solidities of 0.6 and 0.7 on 30 and 10
  // ft2 of a 40 ft2 cell give (12 + 3) / 40 = 0.375.
  fillmeans(sedengine, result, [](const sedbedsubregiontype& bed) { return 1 - bed.solidityactive; });
}

template <class T>
void bedresults<T>::activethickness(const sedenginetype& sedengine, View1<T> result)
{
  fillmeans(sedengine, result, [](const sedbedsubregiontype& bed) { return bed.layerthickness(1); });
}

template <class T>
void bedresults<T>::exchangedensity(const sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  fillmeans(sedengine, result, meanexchangedensity, densityunits(issi));
}

template <class T>
void bedresults<T>::exchangeporosity(sedenginetype& sedengine, const sedgrainstype& sedgrains,
                                     View1<T> result)
{
  const auto porosity = [&](const sedbedsubregiontype& bed, const deposit& fresh) {
    return sed_porosity_from_dry_density_fractions_weight(meanexchangedensity(bed), sedgrains.rhosed,
                                                          fresh.fractions);
  };
  filldepositmeans(sedengine, *sedengine.sedcontrol, result, porosity);
}

template <class T>
void bedresults<T>::depositdensity(sedenginetype& sedengine, View1<T> result, unitflag issi,
                                   const sedcontroltype& sedcontrol)
{
  // The settings come from the caller here, whereas the two porosities use the engine's own, which
  // must then be set.
  const auto density = [&](const sedbedsubregiontype&, const deposit& fresh) {
    return sed_dry_density_from_solidity_fractions_weight(fresh.solidity, sedengine.sedgrains->rhosed,
                                                          fresh.fractions);
  };
  filldepositmeans(sedengine, sedcontrol, result, density, densityunits(issi));
}

template <class T>
void bedresults<T>::depositporosity(sedenginetype& sedengine, View1<T> result)
{
  const auto porosity = [](const sedbedsubregiontype&, const deposit& fresh) { return 1 - fresh.solidity; };
  filldepositmeans(sedengine, *sedengine.sedcontrol, result, porosity);
}

template <class T>
void bedresults<T>::percentile(const sedenginetype& sedengine, View1<T> result, int iper)
{
  Array1<double> scratch(sedengine.numgrains);
  // All cells use the one scratch array, so this loop can't be split among threads as it stands.
  for (int j = 1; j <= sedengine.numcellsint; ++j)
    result(j) = T(postprocessactivelayercellavgdpercell(sedengine, scratch, iper, j) * millimetresperfoot);
  // With 100 internal cells, 108 in all and a result of 104 entries, this clears entries 101 to
  // 104.
  result.part(sedengine.numcellsint + 1, std::min(sedengine.numcells, result.size())).fill(0);
}

template <class T>
void bedresults<T>::subcellpercentile(const sedenginetype& sedengine, View1<T> result, int iper)
{
  constexpr bool isdouble = std::is_same_v<T, double>;
  constexpr T vacant = isdouble ? std::numeric_limits<T>::lowest() : -std::numeric_limits<T>::infinity();
  // Only double precision insists on the length. In single precision a shorter result is filled as
  // far as it reaches.
  if (isdouble && result.size() != sedengine.sedbathy.sedsize->maxsedsubcelltotal)
    sedmessengermodule::errorsedmsggen("POSTProcessSedEngineActiveLayerSubcellAverageDper_D: "
                                       "size(subcellPerDiam) /= maxSedSubcellTotal");
  foreachitem(sedengine.numcellsint, [&](int j) {
    const sedbedcelltype cell = sedengine.sedbed.cells(j);
    const bathyindextype slots = sedengine.sedbathy.cells(j).slots;
    const auto diameter = [&](int s) {
      return T(percentileof(*sedengine.sedgrains, cell.subregions(s).fracgrain.column(1), iper) *
               millimetresperfoot);
    };
    // The result is one flat list, and slots tells where each sub-region of the cell goes. With 4
    // slots and 2 sub-regions the first two get diameters and the others the vacant value. The
    // loop ends at the first slot past the end of the result.
    for (int s = 1; s <= slots.num && slots.idx(s) <= result.size(); ++s)
      result(slots.idx(s)) = s <= cell.numsubregions ? diameter(s) : vacant;
  });
}

// The members are defined in this source file, so other files can use them only for the types
// listed here.
template struct bedresults<double>;
template struct bedresults<float>;

void postprocesssedenginecompetence_r(const sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                      View1<float> cellsedcomp)
{
  const sedhydrotype& sedhydro = sedengine.sedcoeffdata.sedhydro;
  // The water of cell 1 serves for all cells.
  const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, 1);
  const double shields = criticalshields(sedcontrol);
  const auto diameter = [&](int j) {
    const double shear = sedhydro.cellbedsheartotal(j);
    // Without shear nothing moves, and the formula isn't called.
    return shear == 0
               ? 0
               : sed_shear_to_diameter(water, sedgrainsmodule::sed_grain_density_default, shear, shields);
  };
  copyresult<rounded::twice>(sedengine.numcellsint, diameter, cellsedcomp, millimetresperfoot);
}

} // namespace surface::sedenginemodule
