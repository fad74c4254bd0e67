/*
 * Writes grain names, sizes, densities and shape factors into a sedgrainstype record and keeps the
 * values derived from them in step. Diameters and limits fill in for each other and renew their
 * logarithms; the other properties are described by grainproperty constants, which the setproperty
 * overloads carry out through store and followdensities. A negative diameter or particle density
 * counts as not given. Order matters: particle densities come before porosities, and diameters
 * before the setters that pick classes by size.
 */
#include "Sediment/src/Setup/SedGrainsSetters.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <algorithm>
#include <cmath>

namespace surface::sedgrainsmodule {

namespace {

// One negative entry makes the whole list count as not given, while 0 passes. An empty list has no
// such entry and so counts as given.
bool isunset(View1<const double> sizes)
{
  return std::any_of(sizes.begin(), sizes.end(), [](double size) { return size < 0; });
}

} // namespace

void setsedgrainsnames(sedgrainstype& sedgrains, View1<const Text<32>> names)
{
  if (names.empty()) return;
  if (names.size() != sedgrains.numgrains) {
    printline("ERROR: Number of grain sizes does not match");
    waitandstop();
  }
  for (int k = 1; k <= names.size(); ++k) setsedgrainsname(sedgrains, k, names(k));
}

void setsedgrainsname(sedgrainstype& sedgrains, int grain, std::string_view name)
{
  sedgrains.name(grain) = name;
}

void setsedgrainsdiameterall(sedgrainstype& sedgrains, View1<const double> diam)
{
  if (diam.empty()) return;
  if (diam.size() != sedgrains.numgrains) {
    printline("ERROR: SETSedGrainsDiameter: Number of grain sizes does not match grain classes");
    waitandstop();
  }
  // Checked before the copy, so a list with a negative size leaves the old diameters, limits and
  // logarithms as they were.
  if (isunset(diam))
    return printline("WARNING: SETSedGrainsDiameter: Grain sizes not specified in card file");
  std::copy(diam.begin(), diam.end(), sedgrains.diam.begin());
  // Limits given earlier are kept; they are derived only while at least one is still negative. The
  // work goes through a sorted copy, so sedgrains.diam itself stays in the order the caller gave.
  if (isunset(sedgrains.diamlim)) {
    Array1<double> ascending = sedgrains.diam; // as the check will have them
    std::ranges::sort(ascending);
    sedimentlibrarymodule::sed_diam_to_diamlim(ascending, sedgrains.diamlim);
  }
  computesedgrainslogarithms(sedgrains);
}

void setsedgrainsdiameterlimitsall(sedgrainstype& sedgrains, View1<const double> diamlim)
{
  if (diamlim.empty()) return;
  if (diamlim.size() != sedgrains.numgrains + 1) {
    printline("ERROR: Number of grain size limits does not match grain classes");
    printline("nd: ", diamlim.size());
    printline("SedGrains%numGrains: ", sedgrains.numgrains);
    waitandstop();
  }
  std::copy(diamlim.begin(), diamlim.end(), sedgrains.diamlim.begin());
  if (isunset(sedgrains.diam)) sedimentlibrarymodule::sed_diamlim_to_diam(sedgrains.diamlim, sedgrains.diam);
  computesedgrainslogarithms(sedgrains);
}

// Changes one diameter and its logarithm and, unlike the setter for the whole list, leaves the
// limits alone.
void setsedgrainsdiametergrain(sedgrainstype& sedgrains, int grain, double diam)
{
  sedgrains.diam(grain) = diam;
  sedgrains.logdiam(grain) = std::log(diam);
}

void setsedgrainsdiameterlimitsgrain(sedgrainstype& sedgrains, int grain, View1<const double> diamlim)
{
  // Class k lies between limits k and k + 1. For class 1 both entries are stored, at 1 and 2; for
  // class 3 the loop starts at 2 and stores diamlim(2) at 3 + 2 - 1 = 4, leaving limit 3 to class
  // 2.
  for (int i = grain == 1 ? 1 : 2; i <= 2; ++i) {
    sedgrains.diamlim(grain + i - 1) = diamlim(i);
    sedgrains.logdiamlim(grain + i - 1) = std::log(diamlim(i));
  }
}

void setsedgrainsdiametercohesivelimit(sedgrainstype& sedgrains, double diamcohlim)
{
  sedgrains.diamcohlim = diamcohlim;
}

void setsedgrainsdiameterflocculationlimit(sedgrainstype& sedgrains, double diamfloclim)
{
  sedgrains.diamfloclim = diamfloclim;
}

namespace {

double asgiven(const sedgrainstype&, int, double given) { return given; }

} // namespace

// The extern declarations in the header give these constants external linkage, which constexpr
// alone would not, so other files can use them as template arguments.
constexpr grainproperty particledensity{&sedgrainstype::rhosed, asgiven,
                                        "ERROR: Number of grain densities does not match grain classes"};
constexpr grainproperty specificgravity{
    &sedgrainstype::rhosed, [](const sedgrainstype&, int, double given) { return given * waterdensity; },
    "ERROR: Number of grain specific gravities does not match grain classes"};
constexpr grainproperty porosity{&sedgrainstype::rhodry,
                                 [](const sedgrainstype& sedgrains, int grain, double given) {
                                   // The solid share of the volume times the particle density:
                                   // with 2650 and a porosity of 0.4 the dry density is 2650 * 0.6
                                   // = 1590. So rhosed must be set first.
                                   return sedgrains.rhosed(grain) * (1 - given);
                                 },
                                 "ERROR: Number of grain porosities does not match grain classes"};
constexpr grainproperty drydensity{&sedgrainstype::rhodry, asgiven,
                                   "WARNING: Number of grain dry densities does not match grain classes",
                                   " size(rhodry): ", false};
constexpr grainproperty dryweight{
    &sedgrainstype::rhodry, [](const sedgrainstype&, int, double given) { return given * massperweight; },
    "ERROR: SETSedGrainsDryWeight: Number of grain dry weights does not match grain classes"};
constexpr grainproperty coreyshape{
    &sedgrainstype::coreyshape, asgiven,
    "WARNING: Number of grain Corey Shape Factors does not match grain classes", " size(coreyShape): "};
constexpr grainproperty powersroundness{
    &sedgrainstype::powersroundness, asgiven,
    "WARNING: Number of grain Powers Roundness does not match grain classes", " size(powersRoundness): "};

namespace {

// Writes one class without renewing the porosities, so that setters of many classes can loop over
// it and do that once at the end. A new particle density also renews its reciprocal, which must
// agree with it.
void store(sedgrainstype& sedgrains, const grainproperty& property, int grain, double value)
{
  (sedgrains.*property.values)(grain) = property.stored(sedgrains, grain, value);
  if (property.values == &sedgrainstype::rhosed) sedgrains.rhosedinv(grain) = 1 / sedgrains.rhosed(grain);
}

void followdensities(sedgrainstype& sedgrains, const grainproperty& property)
{
  // The arrays are compared, not the properties, so specific gravity, porosity and dry weight
  // count here too.
  if (property.values == &sedgrainstype::rhosed || property.values == &sedgrainstype::rhodry)
    computesedgrainsporosity(sedgrains);
}

} // namespace

void setproperty(sedgrainstype& sedgrains, const grainproperty& property, int grain, double value)
{
  store(sedgrains, property, grain, value);
  followdensities(sedgrains, property);
}

void setproperty(sedgrainstype& sedgrains, const grainproperty& property, double value)
{
  for (int k = 1; k <= sedgrains.numgrains; ++k) store(sedgrains, property, k, value);
  followdensities(sedgrains, property);
}

void setproperty(sedgrainstype& sedgrains, const grainproperty& property, View1<const double> values)
{
  if (values.empty()) return;
  if (values.size() != sedgrains.numgrains) {
    printline(property.mismatch);
    if (property.length.empty()) waitandstop();
    printline(property.length, values.size());
    if (property.iswaiting) waitforline();
    return;
  }
  for (int k = 1; k <= values.size(); ++k) store(sedgrains, property, k, values(k));
  followdensities(sedgrains, property);
}

void setsedgrainsporositygrain(sedgrainstype& sedgrains, int grain, double poros)
{
  // The dry density is worked out from rhosed, and a negative one would turn its sign, so the
  // class is checked before the general setter runs.
  if (sedgrains.rhosed(grain) < 0)
    sedmessengermodule::errorsedmsgint2(
        "SETSedGrainsPorosityGrain: Particle density not specified for grain: ", grain);
  setproperty(sedgrains, porosity, grain, poros);
}

namespace {

template <class Range>
void setdensities(sedgrainstype& sedgrains, double rhodry, const Range& isinrange)
{
  for (int k = 1; k <= sedgrains.numgrains; ++k)
    if (isinrange(sedgrains.diam(k))) sedgrains.rhodry(k) = rhodry;
  computesedgrainsporosity(sedgrains);
}

// A weight of 0 or less is none: the default stays, and the check gives it to the classes.
template <class Range>
void setweights(sedgrainstype& sedgrains, double dryweight, double& dryweightdefault,
                std::string_view warning, const Range& isinrange)
{
  // Stored before the diameters are checked, so the new default is kept even when the call then
  // returns with the warning.
  if (dryweight > 0) dryweightdefault = dryweight;
  if (sedgrains.diam.empty() || sedgrains.diam(1) < 0) {
    printline(warning);
    return printline(" setting gain-size dependent dry densities.");
  }
  // Reached for a weight of 0 or less as well, which then replaces the old densities of these
  // classes in scaled form.
  setdensities(sedgrains, dryweight * massperweight, isinrange);
}

bool iscoarse(double diam) { return diam > siltdiameter; }

} // namespace

void setsedgrainsdrydensityclay(sedgrainstype& sedgrains, double rhodryclay)
{
  // The lower bound leaves out classes whose diameter is still negative.
  setdensities(sedgrains, rhodryclay, [](double diam) { return diam > 0 && diam <= claydiameter; });
}

void setsedgrainsdrydensitysilt(sedgrainstype& sedgrains, double rhodrysilt)
{
  setdensities(sedgrains, rhodrysilt,
               [](double diam) { return diam > claydiameter && diam <= siltdiameter; });
}

void setsedgrainsdrydensitysandgravel(sedgrainstype& sedgrains, double rhodrysandgravel)
{
  setdensities(sedgrains, rhodrysandgravel, iscoarse);
}

void setsedgrainsdrydensityclaysiltsandgravel(sedgrainstype& sedgrains, double rhodryclay, double rhodrysilt,
                                              double rhodrysandgravel)
{
  // The three ranges do not overlap: a diameter equal to claydiameter is clay, one equal to
  // siltdiameter is silt. The order of these calls thus has no effect on the dry densities.
  setsedgrainsdrydensityclay(sedgrains, rhodryclay);
  setsedgrainsdrydensitysilt(sedgrains, rhodrysilt);
  setsedgrainsdrydensitysandgravel(sedgrains, rhodrysandgravel);
}

void setsedgrainsdryweightclay(sedgrainstype& sedgrains, double dryweightclay)
{
  setweights(sedgrains, dryweightclay, sed_dry_weight_clay_default,
             "warning: SETSedGrainsDryWeightClay: Grain size diameters must be set before ",
             [](double diam) { return diam <= claydiameter; });
}

// Takes the coarsest clay too, so that of clay and silt the later call wins there.
void setsedgrainsdryweightsilt(sedgrainstype& sedgrains, double dryweightsilt)
{
  setweights(sedgrains, dryweightsilt, sed_dry_weight_silt_default,
             "WARNING: SETSedGrainsDryWeightSilt: Grain Size Diameters must be set before ",
             [](double diam) { return diam >= claydiameter && diam <= siltdiameter; });
}

void setsedgrainsdryweightsandgravel(sedgrainstype& sedgrains, double dryweightsandgravel)
{
  setweights(sedgrains, dryweightsandgravel, sed_dry_weight_sand_gravel_default,
             "WARNING: SETSedGrainsDryWeightClay: Grain size diameters should be set before ", iscoarse);
}

} // namespace surface::sedgrainsmodule
