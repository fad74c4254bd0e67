/*
 * Finds the thresholds at which grains begin to move, in two stages. The first fills taucr and
 * thetacr by class and water, from the user's values or from a formula. The second gives the
 * sub-regions of the active cells their critical shears, Shields numbers and velocities, either
 * from a method that looks at the local bed or flow or by spreading the results of the first
 * stage, which must therefore run before it. Hiding is applied later and to the sub-region values
 * only, so taucr and thetacr stay free of it, and the output routines choose between the two sets.
 */
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"

#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

namespace sedcoeffdataincipmotionmodule {
namespace {

using namespace sedimentlibrarymodule;

// Calls work(water, grain, k, w) for every class k, the cohesive ones too, in every water w.
template <class Work>
void foreachclassandwater(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                          const sedcontroltype& sedcontrol, const Work& work)
{
  // The properties of a water don't depend on the class, so they are read once outside the class
  // loop.
  for (int w = 1; w <= sedcoeffdata.numwater; ++w) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, w);
    for (int k = 1; k <= sedgrains.numgrains; ++k) work(water, grainofclass(sedgrains, k), k, w);
  }
}

template <class Shields>
void fillbyshields(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                   const sedcontroltype& sedcontrol, const Shields& shields)
{
  foreachclassandwater(
      sedcoeffdata, sedgrains, sedcontrol, [&](const sedwater& water, const sedgrain& grain, int k, int w) {
        // The Shields number is the primary value and the shear follows from it: 0.047 for a grain
        // of 0.01 ft with a submerged weight of 103 lb/ft3 gives 0.047 * 103 * 0.01 = 0.048
        // lb/ft2.
        sedcoeffdata.thetacr(k, w) = shields(k, w);
        sedcoeffdata.taucr(k, w) = sed_shields_to_shear(water, grain, sedcoeffdata.thetacr(k, w));
      });
}

// The user's values stand as they are, without the mobility factor.
void updatesedcoeffdataincipmotionshields(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                          const sedcontroltype& sedcontrol)
{
  // The Shields number is the same in all waters, but the shear derived from it still varies with
  // the water's density.
  fillbyshields(sedcoeffdata, sedgrains, sedcontrol, [&](int k, int) { return sedcontrol.thetacruser(k); });
}

void updatesedcoeffdataincipmotionshear(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol)
{
  foreachclassandwater(
      sedcoeffdata, sedgrains, sedcontrol, [&](const sedwater& water, const sedgrain& grain, int k, int w) {
        // Here the shear is the given value and the Shields number follows, the reverse of
        // fillbyshields. The mobility factor is left out here too.
        sedcoeffdata.taucr(k, w) = sedcontrol.taucruser(k);
        sedcoeffdata.thetacr(k, w) = sed_shear_to_shields(water, grain, sedcontrol.taucruser(k));
      });
}

template <double (&shields)(double dstar)>
void bysize(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol)
{
  // Needs dstar to be up to date for all classes and waters. The mobility factor goes on the
  // Shields number before the conversion, so the shear carries it as well: 0.047 with a factor of
  // 1.2 becomes 0.0564, and taucr rises by the same fifth.
  fillbyshields(sedcoeffdata, sedgrains, sedcontrol,
                [&](int k, int w) { return shields(sedcoeffdata.dstar(k, w)) * sedcontrol.scalemobility; });
}

template <double (&shields)()>
double forallsizes(double)
{
  // Gives a formula with one value for all sizes the signature that bysize expects. The dstar
  // passed in is ignored.
  return shields();
}

constexpr auto& updatesedcoeffdataincipmotionwuwang = bysize<sed_crit_shields_wu_wang>;
constexpr auto& updatesedcoeffdataincipmotionsoulsby = bysize<sed_crit_shields_soulsby>;
constexpr auto& updatesedcoeffdataincipmotionlaursen = bysize<forallsizes<sed_crit_shields_laursen_copeland>>;
constexpr auto& updatesedcoeffdataincipmotionmpm = bysize<forallsizes<sed_crit_shields_meyer_peter_muller>>;
constexpr auto& updatesedcoeffdataincipmotionwongparker = bysize<forallsizes<sed_crit_shields_wong_parker>>;
constexpr auto& updatesedcoeffdataincipmotionwu = bysize<forallsizes<sed_crit_shields_wu>>;

auto& watermethodof(int id)
{
  switch (id) {
  case incipmotion::shields: return updatesedcoeffdataincipmotionshields;
  case incipmotion::shear: return updatesedcoeffdataincipmotionshear;
  case incipmotion::wuwang: return updatesedcoeffdataincipmotionwuwang;
  case incipmotion::laursencopeland: return updatesedcoeffdataincipmotionlaursen;
  case incipmotion::meyerpetermuller: return updatesedcoeffdataincipmotionmpm;
  case incipmotion::wongparker: return updatesedcoeffdataincipmotionwongparker;
  case incipmotion::wu: return updatesedcoeffdataincipmotionwu;
  // Yang, Wilcock and Crowe, and van Rijn need the local bed or flow, which isn't known by class
  // and water. Soulsby's curve fills taucr and thetacr for them, and
  // updatesedcoeffdataincipmotionhydro brings in their own values afterwards.
  case incipmotion::soulsby:
  case incipmotion::yang:
  case incipmotion::wilcockcrowe:
  case incipmotion::vanrijn:
  case incipmotion::qin: return updatesedcoeffdataincipmotionsoulsby;
  }
  sedmessengermodule::errorsedmsgint1("UPDATESedCoeffDataIncipMotionWater: UPDATESedCoeffDataIncipMotion: "
                                      "Undefined Incipient Motion Method: ",
                                      id);
}

// Wilcock and Crowe's reference shear, which falls as the bed's share of sand rises.
void updatesedcoeffdataincipmotionwc(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol)
{
  // The share of sand is a property of the bed, so the bed's resolution decides the places. The
  // fractions must be current before they are summed.
  const bool bysubregion = isbedbysubregion(sedcontrol);
  updatefractions(sedcoeffdata, sedgrains, bysubregion);
  fillplaces<criticalshears>(
      sedcoeffdata, sedgrains, bysubregion, [&](int j, int s, TableColumn<double> shears) {
        const View1<const double> f = fractionsofplace(sedcoeffdata, j, s);
        double sand = 0;
        // The sum runs over all classes and picks by the sand mark, so the rest still count in the
        // whole: 0.1 clay, 0.3 and 0.2 of two sands and 0.4 gravel give 0.5.
        for (int k = 1; k <= sedgrains.numgrains; ++k)
          if (sedgrains.issand(k)) sand += f(k);
        // One reference number serves all classes of the place. Size enters only in the conversion
        // to shear, with the class's own diameter, and the Wilcock and Crowe hiding factor is
        // built to match that.
        const double shields = sed_ref_shields_wilcock_crowe(sand);
        const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j);
        for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
          shears(k) =
              sed_shields_to_shear(water, grainofclass(sedgrains, k), shields) * sedcontrol.scalemobility;
      });
}

// With the shear of the step before.
void updatesedcoeffdataincipmotionyang(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                       const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // Yang's velocity depends on the shear, so here the flow's resolution decides the places and not
  // the bed's.
  const bool bysubregion = isflowbysubregion(sedcontrol);
  fillplaces<criticalvelocities>(
      sedcoeffdata, sedgrains, bysubregion, [&](int j, int s, TableColumn<double> velocities) {
        const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
        // A shear of 0.0776 lb/ft2 in water of density 1.94 gives sqrt(0.04) = 0.2 ft/s.
        const double ustar = std::sqrt(flowofplace(sedhydro, j, s).sheartotal / water.rho);
        // The fall velocity is that of a single grain in clear water, held by water and not by
        // cell. It must have been filled before this call.
        const View1<const double> fallvel = sedcoeffdata.fallvelgrain.column(waterindex(sedhydro, j));
        for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
          velocities(k) = sed_crit_vel_yang(water, grainofclass(sedgrains, k), ustar, fallvel(k)) *
                          sedcontrol.scalemobility;
      });
}

// Gives all sub-regions of an active cell value(j, k).
template <classvalues values, class Value>
void filluniformly(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, const Value& value)
{
  // The value depends on cell and class alone, so it is worked out once and copied down the
  // class's column, one entry for each sub-region.
  foreachactivecell(sedcoeffdata, [&](int j) {
    const View2<double> entries = sedcoeffdata.cells(j).*values;
    // Starting behind the cohesive classes matters for the shears: their columns may hold the
    // threshold that the erosion left there, which cohesivethreshold reads later.
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      entries.column(k).fill(value(j, k));
  });
}

// The class's diameter stands for both percentiles.
void updatesedcoeffdataincipmotionvanrijn(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                          const sedcontroltype& sedcontrol)
{
  filluniformly<criticalvelocities>(sedcoeffdata, sedgrains, [&](int j, int k) {
    // The formula takes the depth of the cell, so its result can't be kept by class and water like
    // the others.
    return sed_crit_vel_vanrijn_us(flowdepthofcell(sedcoeffdata.sedhydro, j), sedgrains.diam(k),
                                   sedgrains.diam(k)) *
           sedcontrol.scalemobility;
  });
}

template <classvalues values, Array2<double> sedcoeffdataarrays::*bywater>
void copyfromwater(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  filluniformly<values>(sedcoeffdata, sedgrains, [&](int j, int k) {
    // Cells that share a water get the same value. The member pointer selects which array is
    // spread, so shears and Shields numbers share this code.
    return (sedcoeffdata.*bywater)(k, waterindex(sedcoeffdata.sedhydro, j));
  });
}
constexpr auto& computesedcoeffdatacritshearuncor = copyfromwater<criticalshears, &sedcoeffdatatype::taucr>;
constexpr auto& computesedcoeffdatacritshieldsuncor =
    copyfromwater<criticalshields, &sedcoeffdatatype::thetacr>;

// The velocity at which the water of cell j exerts this shear on a bed of class k.
double velocityofshear(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       const sedcontroltype& sedcontrol, int j, int k, double shear)
{
  constexpr double profile = 7; // the velocity rises with the seventh root of the height
  // Depth enters besides the shear, so one threshold shear can mean different velocities in cells
  // of different depth.
  return sed_crit_vel_soulsby_shear(waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j),
                                    grainofclass(sedgrains, k), flowdepthofcell(sedcoeffdata.sedhydro, j),
                                    profile, shear);
}

double uncorrectedshear(const sedcoeffdatatype& sedcoeffdata, int j, int k)
{
  // Comes from the values by class and water, and so never contains a hiding factor.
  return sedcoeffdata.taucr(k, waterindex(sedcoeffdata.sedhydro, j));
}

void fillvelocitiesbyshear(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                           const sedcontroltype& sedcontrol)
{
  // Starts from taucr and not from the sub-region shears, so it works whether or not those are in
  // use. The velocities are free of hiding at this point, and computesedcoeffdatahidexpcor scales
  // them later.
  filluniformly<criticalvelocities>(sedcoeffdata, sedgrains, [&](int j, int k) {
    return velocityofshear(sedcoeffdata, sedgrains, sedcontrol, j, k, uncorrectedshear(sedcoeffdata, j, k));
  });
}

bool hascohesivethreshold(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, int k)
{
  // Also guards the reads in cohesivethreshold: without the allocated array a cohesive class is
  // treated like the others.
  return sedgrains.iscohesive(k) && sedcoeffdata.cellshearerosb.allocated();
}

// Where it is a power of the dry density, the erosion has left it in the sub-regions.
double cohesivethreshold(const sedcoeffdatatype& sedcoeffdata, int j, int k)
{
  // The second coefficient is the exponent. With a first one of 0.05 and an exponent of 0 the
  // threshold is 0.05 whatever the density. With a positive exponent it varies with the bed, and
  // the cell's mean is reported.
  return sedcoeffdata.cellshearerosb(j) <= 0 ? sedcoeffdata.cellshearerosa(j)
                                             : meanovercell<criticalshears>(sedcoeffdata, j, k);
}

template <class T>
void copycriticalshears(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol, int k, View1<T> result, bool issi)
{
  const auto shear = [&](int j) {
    // Comes before the test for corrected shears, because the filling and the hiding correction
    // here deal with noncohesive classes only.
    if (hascohesivethreshold(sedcoeffdata, sedgrains, k)) return cohesivethreshold(sedcoeffdata, j, k);
    return sedcontrol.calccritshearcor ? meanovercell<criticalshears>(sedcoeffdata, j, k)
                                       : uncorrectedshear(sedcoeffdata, j, k);
  };
  // The factor 1 leaves the shear in lb/ft2. In SI units 0.05 lb/ft2 comes out as about 2.4 Pa.
  copyclassresult(sedcoeffdata, shear, result, issi ? pascals : 1);
}

template <class T>
void copycriticalvelocities(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                            const sedcontroltype& sedcontrol, int k, View1<T> result, bool issi)
{
  const auto velocity = [&](int j) {
    const bool iscohesive = hascohesivethreshold(sedcoeffdata, sedgrains, k);
    // A cohesive class has no entries of its own among the critical velocities filled here, so it
    // is kept out of this branch and its velocity is derived from its threshold shear below.
    if (!iscohesive && sedcontrol.calccritcurvelcor)
      return meanovercell<criticalvelocities>(sedcoeffdata, j, k);
    const double shear =
        iscohesive ? cohesivethreshold(sedcoeffdata, j, k) : uncorrectedshear(sedcoeffdata, j, k);
    // Reached by cohesive classes, and by the others when no sub-region velocities are kept. In
    // the latter case hiding isn't included.
    return velocityofshear(sedcoeffdata, sedgrains, sedcontrol, j, k, shear);
  };
  // In SI units 2 ft/s comes out as about 0.61 m/s.
  copyclassresult(sedcoeffdata, velocity, result, issi ? metresperfoot : 1);
}

} // namespace
} // namespace sedcoeffdataincipmotionmodule

using namespace sedcoeffdataincipmotionmodule;

void updatesedcoeffdataincipmotionwater(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol)
{
  // The lookup comes first, so an unknown method is reported before taucr or thetacr is touched.
  watermethodof(sedcontrol.incipmotionnoncohmethodid)(sedcoeffdata, sedgrains, sedcontrol);
}

void updatesedcoeffdataincipmotionhydro(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol)
{
  const int method = sedcontrol.incipmotionnoncohmethodid;
  // Wilcock and Crowe's shears are formed only with erosion by sub-cell. Otherwise the shears in
  // use are copied from taucr, which holds Soulsby's values for that method.
  const bool givesshears = method == incipmotion::wilcockcrowe && hassubcellerosion(sedcontrol);
  const bool givesvelocities = method == incipmotion::yang || method == incipmotion::vanrijn;
  if (givesshears) updatesedcoeffdataincipmotionwc(sedcoeffdata, sedgrains, sedcontrol);
  if (method == incipmotion::yang) updatesedcoeffdataincipmotionyang(sedcoeffdata, sedgrains, sedcontrol);
  if (method == incipmotion::vanrijn)
    updatesedcoeffdataincipmotionvanrijn(sedcoeffdata, sedgrains, sedcontrol);

  // Any method goes with any formula: what it doesn't give follows from the values by class and water.
  if (sedcontrol.calccritshearcor && !givesshears) computesedcoeffdatacritshearuncor(sedcoeffdata, sedgrains);
  // Has no exception like the other two, since none of the methods gives Shields numbers by place.
  // With Yang, for example, they come from Soulsby's curve while the velocities are Yang's own.
  if (sedcontrol.calccritshieldscor) computesedcoeffdatacritshieldsuncor(sedcoeffdata, sedgrains);
  // Skipped for Yang and van Rijn, whose velocities were filled above and would be overwritten
  // here.
  if (sedcontrol.calccritcurvelcor && !givesvelocities)
    fillvelocitiesbyshear(sedcoeffdata, sedgrains, sedcontrol);
}

void updatesedcoeffdatataucr50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Needs taucr by class and water, so the first stage must have run. The flag tells whether the
  // stored median value still holds.
  updatemedianvalue(sedcoeffdata, sedgrains, sedcoeffdata.uptodatetaucr50wet, sedcoeffdata.taucr,
                    sedcoeffdata.taucr50wet);
}

void updatesedcoeffdatathetacr50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  updatemedianvalue(sedcoeffdata, sedgrains, sedcoeffdata.uptodatethetacr50wet, sedcoeffdata.thetacr,
                    sedcoeffdata.thetacr50wet);
}

void postprocesssedcoeffdatacellcritshear_d(const sedcoeffdatatype& sedcoeffdata,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                            int grain, View1<double> cellcritshear, bool issi)
{
  // Both precisions go through one template, so they report the same thresholds and differ only in
  // the type stored.
  copycriticalshears(sedcoeffdata, sedgrains, sedcontrol, grain, cellcritshear, issi);
}

void postprocesssedcoeffdatacellcritshear_r(const sedcoeffdatatype& sedcoeffdata,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                            int grain, View1<float> cellcritshear, bool issi)
{
  copycriticalshears(sedcoeffdata, sedgrains, sedcontrol, grain, cellcritshear, issi);
}

void postprocesssedcoeffdatacellcritvel_d(const sedcoeffdatatype& sedcoeffdata,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                          int grain, View1<double> cellcritvel, bool issi)
{
  copycriticalvelocities(sedcoeffdata, sedgrains, sedcontrol, grain, cellcritvel, issi);
}

void postprocesssedcoeffdatacellcritvel_r(const sedcoeffdatatype& sedcoeffdata,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                          int grain, View1<float> cellcritvel, bool issi)
{
  copycriticalvelocities(sedcoeffdata, sedgrains, sedcontrol, grain, cellcritvel, issi);
}

} // namespace surface::sedcoeffdatamodule
