/*
 * Turns stored exchange rates, erosion potentials and coefficients of adaptation and diffusion
 * into result arrays, in US or metric units. A cell's rate is a sum of area times rate over
 * sub-regions and grain classes, divided by the wet, dry or whole area of the cell. copyrates runs
 * one such rate over the active cells, converts it and puts 0 in the inactive ones; the adaptation
 * results pass through the same copying, while diffusion is copied by face. The sediment data are
 * only read, so the step must have filled them before.
 */
#include "Sediment/src/Processes/SedCoeffDataExchangeResults.h"

#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

namespace surface::sedcoeffdatamodule {

namespace {

// In one slug/(ft2 s)
constexpr double kilogramsperm2hour = 565514.8722797445;
// A slug is 32.17405 lb and an hour 3600 s, which gives 115826.57; the metric factor is 14.5939 kg
// over 0.09290304 m2, times 3600.
constexpr double poundsperft2hour = 115826.57480314959;

// Keeps the divisions below defined: a cell without a wet part has an empty sum, and 0 / 1e-6
// gives 0 where 0 / 0 would give NaN.
constexpr double leastarea = 1e-6; // ft2

// Of term(k, s) over the sub-regions from first to last.
template <class Term>
double sumover(int first, int last, classrange classes, const Term& term)
{
  // Both ends are included, so a range such as 1 to 0, in a cell with no wet sub-region, leaves
  // the total at 0.
  double total = 0;
  for (int s = first; s <= last; ++s)
    for (int k = classes.first; k <= classes.last; ++k) total += term(k, s);
  return total;
}

// slug/s. The rates are per plan area, wet or not.
double deposition(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(cell);
  const View2<const double> rates = sedcoeffdata.seddatatot.cells(cell).deporate;
  return sumover(1, terrain.numsubregionswet, classes,
                 [&](int k, int s) { return terrain.subcelldiffarea(s) * rates(k, s); });
}

// Takes the sub-region before the class, the reverse of the (k, s) order of the rates and
// potentials.
double activefraction(const sedcoeffdatatype& sedcoeffdata, int cell, int s, int k)
{
  return sedbedmodule::getsedbedactivelayerfraccellsubregiongrain(*sedcoeffdata.sedbed, cell, s, k);
}

template <class T, class Value>
void copyactivecells(const sedcoeffdatatype& sedcoeffdata, View1<T> result, const Value& value)
{
  foreachactivecell(sedcoeffdata, [&](int j) { result(j) = T(value(j)); });
  foreachinactivecell(sedcoeffdata, [&](int j) { result(j) = 0; });
}

} // namespace

double wetdeposition(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  // The sum covers whole sub-regions but is spread over the wet area alone: 0.2 slug/s in a cell
  // of 200 ft2 with 40 ft2 wet gives 0.005 here and 0.001 in wholedeposition.
  return deposition(sedcoeffdata, cell, classes) /
         atleast(sedcoeffdata.sedbathy->cellareawet(cell), leastarea);
}

double wholedeposition(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  return deposition(sedcoeffdata, cell, classes) * sedcoeffdata.geom2d->gridgeom.cellbathainv(cell);
}

double weterosion(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(cell);
  // Rebuilt from the flow's own potentials, because erosrate no longer tells flow from rain. The
  // active-layer fractions are looked up at the time of the call.
  const View2<const double> potentials = sedcoeffdata.seddatatot.cells(cell).erospotwet;
  const double total = sumover(1, terrain.numsubregionswet, classes, [&](int k, int s) {
    return terrain.subcelldiffareawet(s) * activefraction(sedcoeffdata, cell, s, k) * potentials(k, s);
  });
  return total / atleast(sedcoeffdata.sedbathy->cellareawet(cell), leastarea);
}

double dryerosion(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(cell);
  const View2<const double> potentials = sedcoeffdata.seddatatot.cells(cell).erospotdry;
  // Starts at the last wet sub-region, since that one may be partly dry. With 3 of 5 sub-regions
  // wet it runs from 3 to 5; with none wet, max makes it run from 1 to 5.
  const double total =
      sumover(std::max(terrain.numsubregionswet, 1), terrain.numsubregions, classes, [&](int k, int s) {
        const double area = terrain.subcelldiffarea(s) - terrain.subcelldiffareawet(s);
        return area * activefraction(sedcoeffdata, cell, s, k) * potentials(k, s);
      });
  return total /
         atleast(sedcoeffdata.geom2d->gridgeom.cellbatha(cell) - sedcoeffdata.sedbathy->cellareawet(cell),
                 leastarea);
}

double wholeerosion(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes)
{
  const View1<const double> areas = sedcoeffdata.sedbathy->cells(cell).subcelldiffarea;
  const View2<const double> rates = sedcoeffdata.seddatatot.cells(cell).erosrate;
  return sumover(1, areas.size(), classes, [&](int k, int s) { return areas(s) * rates(k, s); }) *
         sedcoeffdata.geom2d->gridgeom.cellbathainv(cell);
}

template <class T>
void copyrates(const sedcoeffdatatype& sedcoeffdata, cellrate& rate, classrange classes, View1<T> result,
               std::optional<bool> issi)
{
  // The test !issi asks whether a unit was given at all, so a given false means pounds, not the
  // raw rate. T rounds the factor first, to 565514.875 for float; the product is then formed in
  // double and rounded in copyactivecells.
  const double factor = T(!issi ? 1 : *issi ? kilogramsperm2hour : poundsperft2hour);
  copyactivecells(sedcoeffdata, result, [&](int j) { return factor * rate(sedcoeffdata, j, classes); });
  // The rate is recognised by its address, so a wrapper that calls wetdeposition would not clear
  // these cells.
  if (&rate == &wetdeposition) result.part(sedcoeffdata.numcellsint + 1, sedcoeffdata.numcells).fill(0);
}
// The template's body stands only in this source file, so a further element type needs its own
// line here or its callers fail to link.
template void copyrates(const sedcoeffdatatype&, cellrate&, classrange, View1<double>, std::optional<bool>);
template void copyrates(const sedcoeffdatatype&, cellrate&, classrange, View1<float>, std::optional<bool>);

template <class T>
void adaptationresults<T>::coefftot(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result)
{
  // A column can stand in for a lambda, since copyactivecells only applies value to a cell number.
  copyactivecells(sedcoeffdata, result, sedcoeffdata.seddatatot.celladaptcoeff.column(grain));
}

template <class T>
void adaptationresults<T>::coeffsus(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result)
{
  copyactivecells(sedcoeffdata, result, sedcoeffdata.celladaptcoeffsus.column(grain));
}

template <class T>
void adaptationresults<T>::lengthbed(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result,
                                     bool issi)
{
  copyactivecells(sedcoeffdata, result, [&](int j) {
    return converted<T, rounded::beforeproduct>(sedcoeffdata.celladaptlengthbed(j, grain),
                                                issi ? metresperfoot : 1);
  });
}

template <class T>
void adaptationresults<T>::lengthtot(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result,
                                     bool issi)
{
  copyactivecells(sedcoeffdata, result, [&](int j) {
    // Flow per unit width over coefficient times fall velocity: 10 ft2/s over 0.5 * 0.05 ft/s is
    // 400 ft, or 121.92 m. The coefficients are indexed by cell and class, the velocities by class
    // and cell.
    return (issi ? metresperfoot : 1) * sedcoeffdata.sedhydro.cellq(j) /
           (sedcoeffdata.seddatatot.celladaptcoeff(j, grain) * sedcoeffdata.fallvel(grain, j));
  });
}
template struct adaptationresults<double>;
template struct adaptationresults<float>;

template <class T>
void diffusionresult<T>::operator()(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result,
                                    bool issi) const
{
  const Array2<double>& coefficients = trancoeffdataof(sedcoeffdata, kind).facediffcoeff;
  // Leaves before a column is taken from an array that was never allocated.
  if (!coefficients.allocated()) return result.fill(0);
  copyresult(sedcoeffdata.numfaces, coefficients.column(grain), result, issi ? squaremetres : 1);
}
template struct diffusionresult<double>;
template struct diffusionresult<float>;

} // namespace surface::sedcoeffdatamodule
