/*
 * Keeps the table of grain classes consistent: sizes its arrays, fills in what wasn't given,
 * orders the classes by diameter and derives flags, solidity and logarithms. Lists of member
 * pointers drive allocation, defaults and reordering, so that these steps agree on the arrays they
 * cover. A record is sized first, then takes its input, and checksedgrains completes it, going
 * from sizes to order, densities and derived values. The compute functions also work alone after a
 * change, but those for cohesion and flocculation count from the finest class and need ascending
 * diameters. The defaults are shared by the whole process.
 */
#include "Sediment/src/Setup/SedGrains.h"

#include "Common/src/Format.h"
#include "Math/src/MathLibrary.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <algorithm>
#include <cmath>

namespace surface::sedgrainsmodule {

// Equals a specific gravity of 2.65 times waterdensity: 2.65 * 1.9403203259304 = 5.14184886371556
// slug/ft3.
constinit double sed_grain_density_default = 5.14184886371556; // 2650 kg/m3
constinit double sed_corey_shape_default = 0.6;
constinit double sed_powers_roundness_default = 3.5;
// Constants apart from the variables below, so that restoredryweightdefaults still has the first
// values after a card has changed the defaults.
constexpr double clayweight = 30, siltweight = 65, sandweight = 93; // lb/ft3
constinit double sed_dry_weight_clay_default = clayweight;
constinit double sed_dry_weight_silt_default = siltweight;
constinit double sed_dry_weight_sand_gravel_default = sandweight;

// Only the dry weights go back. Changed defaults of grain density, Corey shape and roundness stay
// as they are.
void restoredryweightdefaults()
{
  sed_dry_weight_clay_default = clayweight;
  sed_dry_weight_silt_default = siltweight;
  sed_dry_weight_sand_gravel_default = sandweight;
}

namespace {

using values = Array1<double> sedgrainstype::*;
using flags = Array1<std::uint8_t> sedgrainstype::*;

// Arrays with one entry per class. A new one has to be listed here, or it gets no room in
// allocatesedgrains and doesn't move with its class in sortsedgrains.
constexpr values classvalues[] = {&sedgrainstype::diam,       &sedgrainstype::logdiam,
                                  &sedgrainstype::rhosed,     &sedgrainstype::rhosedinv,
                                  &sedgrainstype::rhodry,     &sedgrainstype::porosity,
                                  &sedgrainstype::solidity,   &sedgrainstype::solidityinv,
                                  &sedgrainstype::coreyshape, &sedgrainstype::powersroundness};
// Kept apart from the list above because limits have numgrains + 1 entries and don't belong to a
// single class, so sorting can't permute them with the classes.
constexpr values limitvalues[] = {&sedgrainstype::diamlim, &sedgrainstype::logdiamlim};

// The Wentworth scale.
struct aggregateclass {
  std::string_view name;
  flags isaggregate;
  // The limit itself still belongs to the aggregate: a diameter of exactly 2 mm is sand.
  double coarsest;
};
// The order must match the enum aggregate, since type t is found at index t - 1, and the limits
// must ascend for the search to stop at the right row. The infinite last limit takes whatever is
// coarser than cobbles.
constexpr aggregateclass aggregates[] = {
    {"Clay", &sedgrainstype::isclay, claydiameter},           {"Silt", &sedgrainstype::issilt, siltdiameter},
    {"Sand", &sedgrainstype::issand, 0.00656167979002625},    // 2 mm
    {"Gravel", &sedgrainstype::isgravel, 0.2099737532808399}, // 64 mm
    {"Coble", &sedgrainstype::iscobble, 0.8398950131233595},  // 256 mm
    {"Boulder", &sedgrainstype::isboulder, INFINITY},
};
constexpr flags cohesionflags[] = {&sedgrainstype::isnoncohesive, &sedgrainstype::iscohesive,
                                   &sedgrainstype::isfloccable};

} // namespace

void initsedgrains(sedgrainstype& sedgrains, int numgrains)
{
  // The size of diam is compared too, so a record whose count was set without allocating its
  // arrays is still set up.
  if (sedgrains.numgrains == numgrains && sedgrains.diam.size() == numgrains) return;
  allocatesedgrains(sedgrains, numgrains);
  defaultsedgrains(sedgrains);
}

void allocatesedgrains(sedgrainstype& sedgrains, int numgrains)
{
  // Starts from an empty record, so nothing of the former classes survives, whether the count
  // grows or shrinks.
  deallocatesedgrains(sedgrains);
  sedgrains.numgrains = numgrains;
  sedgrains.name.allocate(numgrains);
  sedgrains.aggregatetype.allocate(numgrains);
  sedgrains.aggregatename.allocate(numgrains);
  for (const values array : classvalues) (sedgrains.*array).allocate(numgrains);
  for (const values array : limitvalues) (sedgrains.*array).allocate(numgrains + 1);
  for (const aggregateclass& aggregate : aggregates) (sedgrains.*aggregate.isaggregate).allocate(numgrains);
  for (const flags array : cohesionflags) (sedgrains.*array).allocate(numgrains);
}

void deallocatesedgrains(sedgrainstype& sedgrains)
{
  // Assigning a fresh record clears every array and sets numgrains to 0. The cohesion settings are
  // carried across because they are set for the record, not per class.
  sedgrainstype empty;
  empty.numcohesive = sedgrains.numcohesive;
  empty.numfloccable = sedgrains.numfloccable;
  empty.diamcohlim = sedgrains.diamcohlim;
  empty.diamfloclim = sedgrains.diamfloclim;
  sedgrains = std::move(empty);
}

void defaultsedgrains(sedgrainstype& sedgrains)
{
  // Names have room for two digits: from class 100 on they all read "Grain **" and no longer tell
  // classes apart.
  for (int k = 1; k <= sedgrains.numgrains; ++k)
    sedgrains.name(k) = "Grain " + (k < 100 ? integer(k, 2) : "**");
  for (const values array : classvalues) (sedgrains.*array).fill(unsetnumber);
  for (const values array : limitvalues) (sedgrains.*array).fill(unsetnumber);
  // Must follow the loop over classvalues, which has just marked these two arrays as not given.
  sedgrains.coreyshape.fill(sed_corey_shape_default);
  sedgrains.powersroundness.fill(sed_powers_roundness_default);
  // -1 lies outside the enum, whose values run from 1 to 6, and so marks a class not yet assigned.
  sedgrains.aggregatetype.fill(-1);
  sedgrains.aggregatename.fill({});
  for (const aggregateclass& aggregate : aggregates) (sedgrains.*aggregate.isaggregate).fill(false);
  for (const flags array : cohesionflags) (sedgrains.*array).fill(false);
  // Comes after the loop that cleared it: until the diameters are looked at, each class counts as
  // noncohesive.
  sedgrains.isnoncohesive.fill(true);
}

namespace {

// How many classes there are before the first that isn't finer than the limit.
int countfiner(const sedgrainstype& sedgrains, double limit)
{
  // Stops at the first class that reaches the limit, so the diameters must ascend. With 0.0001,
  // 0.0002 and 0.001 ft and a limit of 0.000205 ft the answer is 2. A diameter equal to the limit
  // isn't counted.
  int k = 0;
  while (k < sedgrains.numgrains && sedgrains.diam(k + 1) < limit) ++k;
  return k;
}

} // namespace

// Because the classes ascend, the cohesive ones are a leading run, and the count alone decides
// each flag. With a count of 2, classes 1 and 2 are cohesive and class 3 is not.
void computesedgrainsiscohesive(sedgrainstype& sedgrains)
{
  sedgrains.numcohesive = countfiner(sedgrains, sedgrains.diamcohlim);
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    sedgrains.iscohesive(k) = k <= sedgrains.numcohesive;
    sedgrains.isnoncohesive(k) = !sedgrains.iscohesive(k);
  }
}

void computesedgrainsisfloccable(sedgrainstype& sedgrains)
{
  sedgrains.numfloccable = countfiner(sedgrains, sedgrains.diamfloclim);
  for (int k = 1; k <= sedgrains.numgrains; ++k) sedgrains.isfloccable(k) = k <= sedgrains.numfloccable;
}

// Goes from fine to coarse until a limit holds the diameter. For 0.001 ft, clay (0.0000131) and
// silt (0.000205) are too fine and sand (0.00656) fits, so the type is 3. Unlike the cohesion
// flags, this needs no order among the classes.
void computesedgrainsaggregatetype(sedgrainstype& sedgrains)
{
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    int type = sed_aggregate_type_clay;
    while (type < sed_aggregate_type_boulder && !(sedgrains.diam(k) <= aggregates[type - 1].coarsest)) ++type;
    // A class may have had another type before; clearing all six flags first leaves exactly one
    // set.
    for (const aggregateclass& aggregate : aggregates) (sedgrains.*aggregate.isaggregate)(k) = false;
    (sedgrains.*aggregates[type - 1].isaggregate)(k) = true;
    sedgrains.aggregatetype(k) = std::int8_t(type);
    sedgrains.aggregatename(k) = aggregates[type - 1].name;
  }
}

// Needs positive rhosed and rhodry, as both end up in a divisor. Sand at 93 lb/ft3 has 93 *
// 0.03108 = 2.8905 slug/ft3; over 5.1418 this gives a solidity of 0.562 and a porosity of 0.438.
void computesedgrainsporosity(sedgrainstype& sedgrains)
{
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    sedgrains.solidity(k) = sedgrains.rhodry(k) / sedgrains.rhosed(k);
    sedgrains.solidityinv(k) = 1 / sedgrains.solidity(k);
    sedgrains.porosity(k) = 1 - sedgrains.solidity(k);
  }
}

void computesedgrainslogarithms(sedgrainstype& sedgrains)
{
  // Natural logarithms. The target takes the size of its source. A size that wasn't given is
  // negative and yields NaN, so sizes have to be complete first.
  const auto takelogarithms = [](const Array1<double>& from, Array1<double>& to) {
    to.resize(from.size());
    std::transform(from.begin(), from.end(), to.begin(), [](double value) { return std::log(value); });
  };
  takelogarithms(sedgrains.diam, sedgrains.logdiam);
  takelogarithms(sedgrains.diamlim, sedgrains.logdiamlim);
}

bool sortsedgrains(sedgrainstype& sedgrains)
{
  // Equal neighbours count as sorted. On this early return nothing derived is computed anew.
  if (std::is_sorted(sedgrains.diam.begin(), sedgrains.diam.end())) return true;
  Array1<int> ind(sedgrains.numgrains);
  // ind(i) is the former place of the class that comes i-th: diameters 0.003, 0.001, 0.002 give 2,
  // 3, 1.
  mathlibrarymodule::rankarray_d(sedgrains.diam, ind);
  const auto reorder = [&](auto& array) {
    // The copy is needed because writing in place would overwrite entries that are still to be
    // read.
    const auto former = array;
    for (int i = 1; i <= ind.size(); ++i) array(i) = former(ind(i));
  };
  reorder(sedgrains.name);
  for (const values array : classvalues) reorder(sedgrains.*array);
  mathlibrarymodule::sortarray_d(sedgrains.diamlim);

  // Flags, types and aggregate names weren't moved with their classes, so they are worked out
  // again from the sorted diameters.
  computesedgrainsaggregatetype(sedgrains);
  computesedgrainsiscohesive(sedgrains);
  computesedgrainsisfloccable(sedgrains);
  computesedgrainsporosity(sedgrains);
  computesedgrainslogarithms(sedgrains);
  return false;
}

namespace {

// One entry of zero or more makes the whole list count as given. An empty list isn't given.
bool isgiven(const Array1<double>& sizes)
{
  return std::any_of(sizes.begin(), sizes.end(), [](double size) { return size >= 0; });
}

// In lb/ft3, so the caller converts. A diameter of 0.0001 ft lies between the clay and silt limits
// and gets the silt weight, by default 65 lb/ft3 or 2.02 slug/ft3.
double defaultdryweight(double diam)
{
  if (diam <= claydiameter) return sed_dry_weight_clay_default;
  return diam <= siltdiameter ? sed_dry_weight_silt_default : sed_dry_weight_sand_gravel_default;
}

} // namespace

void checksedgrains(sedgrainstype& sedgrains)
{
  if (sedgrains.numgrains < 1) return;
  sedgrains.diamlim.resize(sedgrains.numgrains + 1, unsetnumber);
  // Before sorting, which needs diameters. If both lists were given, neither is derived from the
  // other.
  if (!isgiven(sedgrains.diam) && isgiven(sedgrains.diamlim))
    sedimentlibrarymodule::sed_diamlim_to_diam(sedgrains.diamlim, sedgrains.diam);
  if (!sortsedgrains(sedgrains))
    sedmessengermodule::warningsedmsggen("CHECKSedGrains: The diameters weren't ascending; FRACTIONS and all "
                                         "later lists by class begin with the finest");
  // After sorting, so that the limits are derived from ascending diameters.
  if (!isgiven(sedgrains.diamlim) && isgiven(sedgrains.diam))
    sedimentlibrarymodule::sed_diam_to_diamlim(sedgrains.diam, sedgrains.diamlim);
  computesedgrainslogarithms(sedgrains);
  computesedgrainsiscohesive(sedgrains);
  computesedgrainsisfloccable(sedgrains);
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    // Written as a negation so that NaN is replaced as well as zero and negative values.
    if (!(sedgrains.rhosed(k) > 0)) sedgrains.rhosed(k) = sed_grain_density_default;
    sedgrains.rhosedinv(k) = 1 / sedgrains.rhosed(k);
    if (!(sedgrains.rhodry(k) > 0)) sedgrains.rhodry(k) = defaultdryweight(sedgrains.diam(k)) * massperweight;
  }
  // Waits for the loop above, which makes sure that both densities are set.
  computesedgrainsporosity(sedgrains);
  computesedgrainsaggregatetype(sedgrains);
}

void addsedgrains(sedgrainstype& sedgrains, double diam, double rhosed, double rhodry, double coreyshape,
                  double powersroundness)
{
  // A full copy, because allocating below empties the record.
  const sedgrainstype former = sedgrains;
  const int last = former.numgrains + 1;
  allocatesedgrains(sedgrains, last);
  defaultsedgrains(sedgrains);
  // Takes over the former classes' values and puts the new one behind them. Only the five arrays
  // passed here are kept; the others hold defaults until checksedgrains.
  const auto append = [&](values array, double value) {
    std::copy((former.*array).begin(), (former.*array).end(), (sedgrains.*array).begin());
    (sedgrains.*array)(last) = value;
  };
  append(&sedgrainstype::diam, diam);
  append(&sedgrainstype::rhosed, rhosed);
  append(&sedgrainstype::rhodry, rhodry);
  append(&sedgrainstype::coreyshape, coreyshape);
  append(&sedgrainstype::powersroundness, powersroundness);
  // Solidity and porosity need only the two densities, so they can be had at once, without waiting
  // for order or limits.
  computesedgrainsporosity(sedgrains);
}

void printsedgrains(const sedgrainstype& sedgrains, bool issi)
{
  using namespace sedmessengermodule;
  messagesedmsggen(" ");
  messagesedmsggen("Sediment Grain Classes: ");
  messagesedmsgint2("  Number of Grains:           ", sedgrains.numgrains);
  messagesedmsgint2("  Number of Cohesive Grains:  ", sedgrains.numcohesive);
  messagesedmsgint2("  Number of Floccable Grains: ", sedgrains.numfloccable);
  messagesedmsggen("  Upper Diameter Limits: ");
  messagesedmsgdble("    Cohesive (mm):             ", sedgrains.diamcohlim * millimetresperfoot);
  messagesedmsgdble("    Flocculation (mm):         ", sedgrains.diamfloclim * millimetresperfoot);
  messagesedmsggen("  Grain Classes: ");

  // Only the densities follow issi; diameters are printed in mm either way. The default 5.1418
  // slug/ft3 shows as 2650 kg/m3 or about 165.4 lb/ft3.
  const double density = issi ? kilogramsperm3 : poundsperslug;
  for (int k = 1; k <= sedgrains.numgrains; ++k) {
    messagesedmsgint2("    ID:                       ", k);
    messagesedmsgstr("    Name:                     ", sedgrains.name(k));
    messagesedmsgdble("    Diameter (mm):           ", sedgrains.diam(k) * millimetresperfoot);
    messagesedmsgdblearray("    Diameter limits (mm):    ",
                           Array1<double>{sedgrains.diamlim(k) * millimetresperfoot,
                                          sedgrains.diamlim(k + 1) * millimetresperfoot});
    messagesedmsgstr("    Aggregate Name:           ", sedgrains.aggregatename(k));
    messagesedmsgdble(issi ? "    Grain density (kg/m^3):  " : "    Grain density (lb/ft^3): ",
                      sedgrains.rhosed(k) * density);
    messagesedmsgdble(issi ? "    Dry density (kg/m^3):    " : "    Dry density (lb/ft^3):   ",
                      sedgrains.rhodry(k) * density);
    messagesedmsgdble("    Porosity:                ", sedgrains.porosity(k));
    messagesedmsgdble("    Corey Shape Factor:      ", sedgrains.coreyshape(k));
    messagesedmsgdble("    Powers Roundness:        ", sedgrains.powersroundness(k));
  }
}

} // namespace surface::sedgrainsmodule
