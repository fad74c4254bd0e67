/*
 * Fills the hiding factors fachidexp by class and place, a place being a cell's bed or one of its
 * sub-regions, and later scales the critical values with them. The control record names the
 * method, which works out a factor from the class's diameter and some measure of the local
 * mixture, and fillfactors carries it to the places. The correction is a separate, later call: it
 * changes the critical values in place, so both they and the factors must be ready by then. The
 * output routines only average the factors over a cell.
 */
#include "Sediment/src/Processes/SedCoeffDataHidExp.h"

#include "Sediment/src/Formulas/SedimentLibraryHiding.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

namespace sedcoeffdatahidexpmodule {
namespace {

using namespace sedimentlibrarymodule;

template <class Fill>
void fillfactors(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                 const sedcontroltype& sedcontrol, const Fill& fill)
{
  // The bed's resolution decides the places, not the flow's, because a factor describes the local
  // mixture.
  fillplaces<hidingfactors>(sedcoeffdata, sedgrains, isbedbysubregion(sedcontrol), fill);
}

// For a factor of the class's diameter and the median.
template <class Factor>
void fillbymedian(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                  const sedcontroltype& sedcontrol, const Factor& factor)
{
  // The median is read inside the fill, so it has to be renewed before. Both calls get the same
  // flag, so that the places read are the ones renewed.
  updatediameters<50>(sedcoeffdata, sedgrains, isbedbysubregion(sedcontrol));
  fillfactors(sedcoeffdata, sedgrains, sedcontrol, [&](int j, int s, TableColumn<double> factors) {
    const double dm = diameterofplace<50>(sedcoeffdata, j, s);
    // Cohesive classes come first in the numbering and are passed over, so their entries keep what
    // they held.
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      factors(k) = factor(sedgrains.diam(k), dm);
  });
}

template <double (&factor)(double dk, double dm)>
void bymedian(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
              const sedcontroltype& sedcontrol)
{
  fillbymedian(sedcoeffdata, sedgrains, sedcontrol, factor);
}

// The curve has a pole at 1/19 of the median.
double egiazaroff(double dk, double dm) { return sed_hidexp_egiazaroff(atleast(dk, 0.1 * dm), dm); }

constexpr auto& computesedcoeffdatahidexpashidamichiue = bymedian<sed_hidexp_ashida_michiue>;
// Grains finer than a tenth of the median get the factor of that tenth. With a median of 0.01 and
// a class of 0.0005 the formula sees 0.001, so 19 * dk / dm is 1.9 and its logarithm stays clear
// of zero.
constexpr auto& computesedcoeffdatahidexpegiazaroff = bymedian<egiazaroff>;
constexpr auto& computesedcoeffdatahidexphayashi = bymedian<sed_hidexp_hayashi>;

void computesedcoeffdatahidexpparker(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol)
{
  // The formula also needs cmhidexp from the control record, which a plain function as template
  // argument couldn't carry, hence the capturing lambda.
  fillbymedian(sedcoeffdata, sedgrains, sedcontrol,
               [&](double dk, double dm) { return sed_hidexp_parker(dk, dm, sedcontrol.cmhidexp); });
}

void computesedcoeffdatahidexpday(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol)
{
  const bool bysubregion = isbedbysubregion(sedcontrol);
  // The spread of the mixture counts as well as its middle, so all three percentiles are renewed,
  // at the same resolution, before the fill reads them.
  updatediameters<16>(sedcoeffdata, sedgrains, bysubregion);
  updatediameters<50>(sedcoeffdata, sedgrains, bysubregion);
  updatediameters<84>(sedcoeffdata, sedgrains, bysubregion);
  fillfactors(sedcoeffdata, sedgrains, sedcontrol, [&](int j, int s, TableColumn<double> factors) {
    const double d16 = diameterofplace<16>(sedcoeffdata, j, s);
    const double d50 = diameterofplace<50>(sedcoeffdata, j, s);
    const double d84 = diameterofplace<84>(sedcoeffdata, j, s);
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      factors(k) = sed_hidexp_day(d16, d50, d84, sedgrains.diam(k));
  });
}

// With the Shields number of the class itself. A dry sub-region that would take its own shear keeps its
// factor.
void computesedcoeffdatahidexpproffittsutherland(sedcoeffdatatype& sedcoeffdata,
                                                 const sedgrainstype& sedgrains,
                                                 const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // Bed and flow are resolved independently. The median follows the bed's setting and the shear
  // the flow's, so sub-regions with different beds may share the shear of the wet part.
  const bool ownshear = isflowbysubregion(sedcontrol);
  updatediameters<50>(sedcoeffdata, sedgrains, isbedbysubregion(sedcontrol));
  fillfactors(sedcoeffdata, sedgrains, sedcontrol, [&](int j, int s, TableColumn<double> factors) {
    // The wet sub-regions are numbered first, so a higher number means there is no shear of its
    // own to read.
    if (ownshear && s > sedcoeffdata.sedbathy->numsubregionswet(j)) return;
    const double d50 = diameterofplace<50>(sedcoeffdata, j, s);
    const double shear = flowofplace(sedhydro, j, ownshear ? s : wetpart).sheartotal;
    const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) {
      const sedgrain grain = grainofclass(sedgrains, k);
      // The Shields number is formed anew for each class, as it falls with diameter: under the
      // same shear and at equal density, a grain half as large has twice the number.
      const double shields = sed_shear_to_shields(water, grain, shear);
      factors(k) = sed_hidexp_proffitt_sutherland(grain.d, d50, shields);
    }
  });
}

// The published ratio is one to the reference stress of the mean size. The stress that gets the factor is
// formed with the class's own diameter.
double wilcockcrowe(double dk, double dm) { return dm > 0 ? sed_hidexp_wilcock_crowe(dk, dm) * dm / dk : 1; }

// A sub-region has a mean diameter in place of the median, which cohesive material lowers.
void computesedcoeffdatahidexpwilcockcrowe(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                           const sedcontroltype& sedcontrol)
{
  // Without sub-regions in the bed the median stands in for the mean diameter, and the common
  // route by median serves.
  if (!isbedbysubregion(sedcontrol)) return bymedian<wilcockcrowe>(sedcoeffdata, sedgrains, sedcontrol);
  const int first = sedgrains.numcohesive + 1, last = sedgrains.numgrains;
  fillfactors(sedcoeffdata, sedgrains, sedcontrol, [&](int j, int s, TableColumn<double> factors) {
    // The fractions aren't rescaled to the noncohesive part. With 0.3 cohesive, 0.4 of diameter 1
    // and 0.3 of diameter 2, dm is 0.4 + 0.6 = 1.0, where the grains alone would average 1.43.
    const double dm =
        dot(fractionsofplace(sedcoeffdata, j, s).part(first, last), sedgrains.diam.view().part(first, last));
    // With dm 2 and dk 1 the published ratio is doubled, because the stress it will scale was
    // formed with dk and is half that of the mean size. A bed without noncohesive grains has dm 0
    // and gets the neutral factor 1.
    for (int k = first; k <= last; ++k) factors(k) = wilcockcrowe(sedgrains.diam(k), dm);
  });
}

// The cohesive classes count among those that a grain hides behind or stands out from.
void computesedcoeffdatahidexpwu(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                 const sedcontroltype& sedcontrol)
{
  const View2<double> exposure = sedcoeffdata.hidexpexposure, hiding = sedcoeffdata.hidexphiding;
  // These tables relate the classes to each other by diameter and density alone, so one filling
  // before the loop serves all places.
  sed_hidexp_wu_by_weight_pre(sedgrains.diam, sedgrains.rhosed, exposure, hiding);
  updatefractions(sedcoeffdata, sedgrains, isbedbysubregion(sedcontrol));
  fillfactors(sedcoeffdata, sedgrains, sedcontrol, [&](int j, int s, TableColumn<double> factors) {
    const View1<const double> f = fractionsofplace(sedcoeffdata, j, s);
    // An empty bed has no mixture to hide in, so its classes get 1 and their critical values stay
    // unchanged.
    const bool hasgrains = sum(f) > 0;
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      factors(k) =
          hasgrains ? sed_hidexp_wu_eval_grain(f, exposure.column(k), hiding.column(k), sedcontrol.cmhidexp)
                    : 1;
  });
}

auto& methodof(int id)
{
  // The id for no hiding isn't listed, because the caller returns before it gets here.
  switch (id) {
  case hidexp::ashidamichiue: return computesedcoeffdatahidexpashidamichiue;
  case hidexp::egiazaroff: return computesedcoeffdatahidexpegiazaroff;
  case hidexp::hayashi: return computesedcoeffdatahidexphayashi;
  case hidexp::parker: return computesedcoeffdatahidexpparker;
  case hidexp::wu: return computesedcoeffdatahidexpwu;
  case hidexp::day: return computesedcoeffdatahidexpday;
  case hidexp::proffittsutherland: return computesedcoeffdatahidexpproffittsutherland;
  case hidexp::wilcockcrowe: return computesedcoeffdatahidexpwilcockcrowe;
  }
  sedmessengermodule::errorsedmsgint1("COMPUTESedCoeffDataHidExp: Invalid hiding and exposure method ID: ",
                                      id);
}

template <classvalues values>
void correctforhiding(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // The scaling works on the stored values themselves: a threshold of 0.05 with factor 1.2 becomes
  // 0.06, and a second call without renewal would make it 0.072.
  scalecriticalvalues<values>(sedcoeffdata, sedgrains,
                              [&](int j, int s, int k) { return sedcoeffdata.cells(j).fachidexp(s, k); });
}
constexpr auto& computesedcoeffdatahidexpcorcritshear = correctforhiding<criticalshears>;
constexpr auto& computesedcoeffdatahidexpcorcritshields = correctforhiding<criticalshields>;
constexpr auto& computesedcoeffdatahidexpcorcritcurvel = correctforhiding<criticalvelocities>;

template <class T>
void copyfactors(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result)
{
  // Sub-regions may differ in their factors, so the output has one mean for each cell.
  const auto factor = [&](int j) { return meanovercell<hidingfactors>(sedcoeffdata, j, grain); };
  copyclassresult(sedcoeffdata, factor, result);
}

} // namespace
} // namespace sedcoeffdatahidexpmodule

using namespace sedcoeffdatahidexpmodule;

void computesedcoeffdatahidexp(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol)
{
  // Without a method fachidexp isn't written, and its earlier values stay.
  if (sedcontrol.hidexpmethodid == hidexp::none) return;
  // The id is looked up even when no factors are needed, so an invalid one is reported in either
  // case.
  auto& method = methodof(sedcontrol.hidexpmethodid);
  if (hassubcellerosion(sedcontrol)) method(sedcoeffdata, sedgrains, sedcontrol);
}

void computesedcoeffdatahidexpcor(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol)
{
  // The flags are independent, and each kind of critical value has its own entries. The same flags
  // make updatesedcoeffdataincipmotionhydro renew them, so that call belongs before this one in a
  // step.
  if (sedcontrol.calccritshearcor) computesedcoeffdatahidexpcorcritshear(sedcoeffdata, sedgrains);
  if (sedcontrol.calccritshieldscor) computesedcoeffdatahidexpcorcritshields(sedcoeffdata, sedgrains);
  if (sedcontrol.calccritcurvelcor) computesedcoeffdatahidexpcorcritcurvel(sedcoeffdata, sedgrains);
}

void postprocesssedcoeffdatacellhidexpfac_d(const sedcoeffdatatype& sedcoeffdata, int grain,
                                            View1<double> cellhidexpfac)
{
  copyfactors(sedcoeffdata, grain, cellhidexpfac);
}

void postprocesssedcoeffdatacellhidexpfac_r(const sedcoeffdatatype& sedcoeffdata, int grain,
                                            View1<float> cellhidexpfac)
{
  copyfactors(sedcoeffdata, grain, cellhidexpfac);
}

} // namespace surface::sedcoeffdatamodule
