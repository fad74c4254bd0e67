/*
 * Fills results by cell from the total load's engine, the coefficients and the flow of the last
 * step. Most results build a function of the cell that adds up a range of classes, and then write
 * it to the internal cells with a unit factor, either to each cell alike or to the wet ones with a
 * fixed value for the dry. Capacities, equilibrium fluxes and suspended fractions are refreshed
 * inside the engine before they are read, which is why those results take an engine that they may
 * change. Where the total load's engine has no states, its tables aren't read.
 */
#include "Sediment/src/Results/SedEngineResultsCells.h"

#include "Common/src/Copies.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Transport/src/Assembly/TranCoeffDataBalances.h"

namespace surface::sedenginemodule {

namespace {

template <class T>
constexpr bool issingle = std::is_same_v<T, float>;

// Without a unit flag the factor is 1, and results stay in slug/ft3.
constexpr outputunits concentrationunits{milligramsperlitre, poundsperslug};
// From slug/(ft2 s) to kg/(m2 day) or lb/(ft2 day); both factors contain the 86400 seconds of a
// day.
constexpr outputunits exchangeunits{13572356.934713867, 2779837.7952755904};
// From ft/s to mm/day or in/day: 304.8 * 86400 and 12 * 86400.
constexpr outputunits bedchangeunits{26334720, 1036800};
constexpr outputunits velocityunits{metresperfoot, 1};
constexpr outputunits shearunits{pascals, 1};
// The SI factor itself depends on the precision, so the single-precision result isn't just the
// rounded double one.
template <class T>
constexpr outputunits potentialunits{issingle<T> ? 47.880257f : 47.8802591863517, poundsperslug};

const gridgeomtype& meshof(const sedenginetype& sedengine) { return sedengine.sedcoeffdata.geom2d->gridgeom; }

// Entries behind the internal cells keep what they had.
template <class T>
void fillcells(const sedenginetype& sedengine, View1<T> result, double value)
{
  result.part(1, sedengine.numcellsint).fill(T(value));
}

// Writes value(j) to the cells that had water in the last step.
template <class T, class Value>
void fillwetcells(const sedenginetype& sedengine, View1<T> result, const Value& value, double whendry = 0)
{
  // A dry cell never reaches value, which may therefore rely on data that only a wet cell has.
  foreachactivecell(sedengine.sedcoeffdata, [&](int j) { result(j) = T(value(j)); });
  foreachinactivecell(sedengine.sedcoeffdata, [&](int j) { result(j) = T(whendry); });
}

// Some classes of a table of the total load's engine, as a function of the cell.
auto statesof(const sedenginetype& sedengine, View2<const double> table, classrange classes)
{
  // From 1 to 0 is an empty range: the sum is 0, and the table, which may have no entries, isn't
  // touched.
  if (!hastotalload(sedengine)) classes = {1, 0};
  // Captures the view and the range by value, since the function is used after this call has
  // returned. The numbers themselves are read from the engine only when it is called.
  return [=](int j) { return sumofclasses(classes, [&](int g) { return table(j, g); }); };
}

auto concentrations(const sedenginetype& sedengine, classrange classes)
{
  return statesof(sedengine, sedengine.tranenginetot.cellstate, classes);
}

auto capacities(sedenginetype& sedengine, classrange classes)
{
  // The engine doesn't keep its capacities current, so they are refreshed before the table is
  // read. The refresh isn't limited to the classes asked for. A whole field costs one refresh, but
  // a list of cells costs one for each cell in it.
  if (hastotalload(sedengine))
    transportengine::postprocesstranenginecelleqstateall(sedengine.tranenginetot,
                                                         sedengine.sedcoeffdata.trancoeffdatatot);
  return statesof(sedengine, sedengine.tranenginetot.celleqstate, classes);
}

// From slug/s in a cell to the rate on its plan area.
template <class T>
T perplanarea(const sedenginetype& sedengine, int j, T rate, unitflag issi)
{
  // Both factors are rounded to T first, so single-precision results are computed in single
  // precision throughout.
  return rate * T(exchangeunits(issi)) * T(meshof(sedengine).cellbathainv(j));
}

// The net inflow of each class through the cell's faces, turned into bed volume by its dry density
// and spread over the plan area, in ft/s. It only reads the face fluxes; refreshing them is up to
// the caller.
double equilibriumrise(const sedenginetype& sedengine, int j, classrange classes)
{
  if (!hastotalload(sedengine)) return 0;
  const gridgeomtype& mesh = meshof(sedengine);
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(mesh, j);
  const View1<const std::int8_t> outwards = gridgeometry::getccwfaceoriensaroundcell(mesh, j);
  // The first sub-region's exchange densities stand for the whole cell.
  const View1<const double> drydensity = sedengine.sedbed.cells(j).subregions(1).drydensityexch;
  const auto volumegain = [&](int g) {
    double gain = 0;
    for (int i = 1; i <= faces.size(); ++i)
      gain -= outwards(i) * sedengine.tranenginetot.faceeqflux(faces(i), g);
    return gain / drydensity(g);
  };
  return sumofclasses(classes, volumegain) * mesh.cellbathainv(j);
}

// Absent only in a record that isn't set up.
const Array2<double>& corfacsof(const sedenginetype& sedengine, loadkind kind)
{
  // A reference to the engine's own array. Callers test allocated() before they read it, and take
  // a factor of 1 where it is absent.
  return trancoeffdataof(sedengine.sedcoeffdata, kind).cellbeta;
}

constexpr double drycorfac(loadkind kind) { return kind == loadkind::suspended ? 0.4 : 0.1; }

} // namespace

template <class T>
void cellresults<T>::concentrationsum(const sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  // The factor has single precision in both twins.
  copyresult<rounded::afterproduct>(sedengine.numcellsint, concentrations(sedengine, everyclass(sedengine)),
                                    result, float(concentrationunits(issi)));
}

template <class T>
void cellresults<T>::concentration(const sedenginetype& sedengine, View1<T> result, classrange classes,
                                   unitflag issi)
{
  // The factor keeps double precision here, unlike in concentrationsum, so converted values of the
  // two can differ in the last digits even for the same classes.
  copyresult(sedengine.numcellsint, concentrations(sedengine, classes), result, concentrationunits(issi));
}

template <class T>
T cellresults<T>::concentrationat(const sedenginetype& sedengine, int cell, classrange classes, unitflag issi)
{
  return converted<T, rounded::beforeproduct>(concentrations(sedengine, classes)(cell),
                                              concentrationunits(issi));
}

// A dry cell's fractions are those of the last time that somebody asked while it was wet, so they aren't
// read.
template <class T>
void cellresults<T>::suspended(sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi,
                               const sedcontroltype& sedcontrol)
{
  // Leaves before the fractions are refreshed, as there is no load to split.
  if (!hastotalload(sedengine)) return fillcells(sedengine, result, 0);
  // Refreshes the fractions in the engine's coefficients and returns them, so it has to run before
  // the loop.
  const View2<const double> fracsus =
      sedcoeffdatamodule::updatesedcoeffdatacellfracsus(sedengine.sedcoeffdata, sedcontrol);
  const Array2<double>& corfac = corfacsof(sedengine, loadkind::suspended);
  fillwetcells(sedengine, result, [&](int j) {
    const auto ofclass = [&](int g) {
      // A total of 0.002 slug/ft3 with a suspended share of 0.6 and a factor of 0.5 gives 0.0024.
      return sedengine.tranenginetot.cellstate(j, g) * fracsus(j, g) /
             (corfac.allocated() ? corfac(j, g) : 1);
    };
    // Each class is rounded to T before it is added, and the unit factor too.
    return sumofclasses<T>(classes, ofclass) * T(concentrationunits(issi));
  });
}

template <class T>
void cellresults<T>::capacitysum(sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  copyresult(sedengine.numcellsint, capacities(sedengine, everyclass(sedengine)), result,
             concentrationunits(issi));
}

template <class T>
void cellresults<T>::capacity(sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi)
{
  copyresult<rounded::afterproduct>(sedengine.numcellsint, capacities(sedengine, classes), result,
                                    T(concentrationunits(issi)));
}

template <class T>
T cellresults<T>::capacitysumat(sedenginetype& sedengine, int cell, classrange classes, unitflag issi)
{
  return converted<T, rounded::beforeproduct>(capacities(sedengine, classes)(cell), concentrationunits(issi));
}

template <class T>
T cellresults<T>::capacityat(sedenginetype& sedengine, int cell, classrange classes, unitflag issi)
{
  return converted<T, rounded::afterproduct>(capacities(sedengine, classes)(cell),
                                             T(concentrationunits(issi)));
}

template <class T>
void cellresults<T>::erosion(const sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  // Dry cells get 0, whatever source their coefficients still hold.
  fillwetcells(sedengine, result, [&](int j) {
    T source;
    transportcoeffdata::computetransourcesumcell(sedengine.sedcoeffdata.trancoeffdatatot, source, j);
    return perplanarea(sedengine, j, source, issi);
  });
}

template <class T>
void cellresults<T>::deposition(const sedenginetype& sedengine, View1<T> result, unitflag issi)
{
  if (!hastotalload(sedengine)) return fillcells(sedengine, result, 0);
  fillwetcells(sedengine, result, [&](int j) {
    T sink;
    transportcoeffdata::computetransinksumcell(sedengine.sedcoeffdata.trancoeffdatatot,
                                               sedengine.tranenginetot.cellstate, sink, j);
    // The sink comes out negative for a loss from the water; the minus makes deposition positive.
    return -perplanarea(sedengine, j, sink, issi);
  });
}

template <class T>
void cellresults<T>::bedchangerate(sedenginetype& sedengine, View1<T> result, classrange classes,
                                   unitflag issi, const sedsetuptype& sedsetup)
{
  if (!hastotalload(sedengine)) return fillcells(sedengine, result, 0);
  const trancoeffdatatype& coeffdata = sedengine.sedcoeffdata.trancoeffdatatot;
  // Both calls prepare the equilibrium fluxes that rise reads, so they must stay ahead of it. They
  // work on the engine as a whole, even if one class is asked for.
  transportengine::postprocesstranenginefaceeqflux(sedengine.tranenginetot, coeffdata);
  transportengine::postprocesstranengineeqoverride(sedengine.tranenginetot, coeffdata, sedsetup.transetuptot);
  const auto rise = [&](int j) { return equilibriumrise(sedengine, j, classes); };
  // A rise of 0.000001 ft/s comes out as about 26.3 mm/day or 1.04 in/day.
  copyresult<rounded::afterproduct>(sedengine.numcellsint, rise, result, bedchangeunits(issi));
}

// Takes a constant engine, so it can't refresh the fluxes as bedchangerate does.
double computesedenginecellbedchangerateeqcell(const sedenginetype& sedengine, int j)
{
  return equilibriumrise(sedengine, j, everyclass(sedengine));
}

double computesedenginecellbedchangerateeqgraincell(const sedenginetype& sedengine, int grain, int j)
{
  return equilibriumrise(sedengine, j, {grain, grain});
}

template <class T>
void cellresults<T>::fallvelocity(const sedenginetype& sedengine, int grain, View1<T> result, bool issi)
{
  // The table is (class, cell), so a row holds one class in each cell.
  copyresult(sedengine.numcellsint, sedengine.sedcoeffdata.fallvel.row(grain), result, velocityunits(issi));
}

template <class T>
void cellresults<T>::meanfallvelocity(const sedenginetype& sedengine, View1<T> result, bool issi)
{
  // Gives the first class a little weight even in clear water, so that the weights don't add up to
  // 0. It hardly shows otherwise: with concentrations of 0 and 0.001 and velocities of 0.01 and
  // 0.1 ft/s, the mean is 0.0999.
  constexpr double leastfirstweight = 1e-6; // slug/ft3
  if (!hastotalload(sedengine)) return fillcells(sedengine, result, 0);
  foreachitem(sedengine.numcellsint, [&](int j) {
    double sum = 0, weights = 0;
    for (int g = 1; g <= sedengine.numgrains; ++g) {
      const double state = sedengine.tranenginetot.cellstate(j, g);
      const double weight = g == 1 ? atleast(state, leastfirstweight) : state;
      sum += weight * sedengine.sedcoeffdata.fallvel(g, j);
      weights += weight;
    }
    result(j) = T(velocityunits(issi) * sum / weights);
  });
}

template <class T>
void cellresults<T>::criticalshear(const sedenginetype& sedengine, int grain, View1<T> result, bool issi)
{
  const sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  // The table may have fewer columns than there are cells. With numwater at 1 every cell reads
  // column 1; in general, cells past the last column use that one.
  const auto shear = [&](int j) { return sedcoeffdata.taucr(grain, std::min(j, sedcoeffdata.numwater)); };
  copyresult(sedengine.numcellsint, shear, result, shearunits(issi));
}

// The wet area is that of the last sediment step: the flow's own may have moved on.
template <class T, loadkind kind>
void loadresults<T, kind>::potential(const sedenginetype& sedengine, View1<T> result, classrange classes,
                                     unitflag issi)
{
  // Keeps the division defined in a cell without wet area, where the sum is 0 and so is the
  // result.
  constexpr double leastarea = 1e-10; // ft2
  const seddataloadtype& load = seddataof(sedengine.sedcoeffdata, kind);
  fillwetcells(sedengine, result, [&](int j) {
    const sedbathycelltype cell = sedengine.sedbathy.cells(j);
    const View2<const double> tranpotwet = load.cells(j).tranpotwet;
    double sum = 0, area = 0;
    // The wet sub-regions are the first ones of a cell, so the loop needs no test. Wet areas of 30
    // and 10 ft2 with potentials of 0.02 and 0.06 give (0.6 + 0.6) / 40 = 0.03.
    for (int s = 1; s <= cell.numsubregionswet; ++s) {
      area += cell.subcelldiffareawet(s);
      for (int g = classes.first; g <= classes.last; ++g)
        sum += cell.subcelldiffareawet(s) * tranpotwet(g, s);
    }
    return converted<T, rounded::beforeproduct>(sum, potentialunits<T>(issi)) / atleast(area, leastarea);
  });
}

template <class T, loadkind kind>
void loadresults<T, kind>::concpotential(const sedenginetype& sedengine, View1<T> result, classrange classes,
                                         unitflag issi)
{
  constexpr T leastunitflow = T(issingle<T> ? 1e-15 : 1e-20); // ft2/s
  // The result holds the potential for a moment. It must be in slug/(ft s) here, hence the empty
  // unit flag; the units asked for are applied below.
  potential(sedengine, result, classes, {});
  foreachitem(sedengine.numcellsint, [&](int j) {
    // The floor avoids a division by 0 in still water. A potential of 0.003 slug/(ft s) over a
    // flow of 2 ft2/s gives 0.0015 slug/ft3.
    const T unitflow = atleast(T(sedengine.sedcoeffdata.sedhydro.cellq(j)), leastunitflow);
    result(j) = result(j) / unitflow * T(concentrationunits(issi));
  });
}

template <class T, loadkind kind>
void loadresults<T, kind>::corfac(const sedenginetype& sedengine, int grain, View1<T> result)
{
  const Array2<double>& factors = corfacsof(sedengine, kind);
  // Without factors there is no correction, so dry cells get 1 as well, not the value for dry
  // cells below.
  if (!factors.allocated()) return fillcells(sedengine, result, 1);
  fillwetcells(sedengine, result, factors.column(grain), drycorfac(kind));
}

template <class T, loadkind kind>
void loadresults<T, kind>::meancorfacwith(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                          View1<T> result)
{
  // In clear water the weighted sum is 0, and this floor turns 0 / 0 into 0.
  constexpr double leastweight = 1e-10; // slug/ft3
  using quotient = std::conditional_t<kind == loadkind::bed, T, double>;
  const Array2<double>& factors = corfacsof(sedengine, kind);
  if (!factors.allocated()) return fillcells(sedengine, result, 1);
  if (!hastotalload(sedengine)) return fillcells(sedengine, result, 0);
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  // The total load needs no refresh, because its share is 1 whatever the fractions are.
  if (kind != loadkind::total) sedcoeffdatamodule::updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);

  const auto mean = [&](int j) {
    double sum = 0, weights = 0;
    for (int g = 1; g <= sedengine.numgrains; ++g) {
      // With a concentration of 0.002 and a suspended share of 0.6, bed load weighs 0.0008 and
      // suspended load 0.0012.
      const double weight =
          shareofload(kind, sedcoeffdata.cellfracsus(j, g)) * sedengine.tranenginetot.cellstate(j, g);
      sum += weight * factors(j, g);
      weights += weight;
    }
    // Weights of 0.001 and 0.003 with factors of 0.5 and 0.9 give 0.0032 / 0.004 = 0.8. Bed load
    // divides in the precision of the result, the other two in double.
    return quotient(sum) / quotient(atleast(weights, leastweight));
  };
  fillwetcells(sedengine, result, mean, drycorfac(kind));
}

template <class T, loadkind kind>
void loadresults<T, kind>::meancorfac(sedenginetype& sedengine, View1<T> result)
{
  // Relies on the engine's own settings, which must be set.
  meancorfacwith(sedengine, *sedengine.sedcontrol, result);
}

// The header only declares the members, so each type and kind that is used elsewhere has to be
// listed here.
template struct cellresults<double>;
template struct cellresults<float>;
template struct loadresults<double, loadkind::total>;
template struct loadresults<float, loadkind::total>;
template struct loadresults<double, loadkind::bed>;
template struct loadresults<float, loadkind::bed>;
template struct loadresults<double, loadkind::suspended>;
template struct loadresults<float, loadkind::suspended>;

} // namespace surface::sedenginemodule
