// Results by cell: what the water carries and could carry, and how fast it trades with the bed.
#pragma once

#include "Sediment/src/Results/SedEngineResults.h"

namespace surface::sedenginemodule {

// Each rounds where the last digit of its single-precision results requires.
template <class T>
struct cellresults {
  // Concentrations, in mg/L or lb/ft3. A cell that has just run dry may hold that of the water that left it.
  static void concentrationsum(const sedenginetype& sedengine, View1<T> result, unitflag issi);
  // The range includes both ends and counts from 1, so {g, g} is a single class. The numbers
  // aren't checked against the engine's classes.
  static void concentration(const sedenginetype& sedengine, View1<T> result, classrange classes,
                            unitflag issi);
  // Boundary cells have one too.
  static T concentrationat(const sedenginetype& sedengine, int cell, classrange classes, unitflag issi);
  // Over the correction factor, so it may exceed the total; 0 in a dry cell.
  static void suspended(sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi,
                        const sedcontroltype& sedcontrol);
  // The concentration at which erosion and deposition would balance.
  static void capacitysum(sedenginetype& sedengine, View1<T> result, unitflag issi);
  // Refreshes the engine's capacities before reading them, so the engine can't be constant. The
  // same goes for the other three capacity functions.
  static void capacity(sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi);
  // Each call refreshes the capacities of the whole engine for the sake of one cell. For many
  // cells, the functions that fill a whole field are cheaper.
  static T capacitysumat(sedenginetype& sedengine, int cell, classrange classes, unitflag issi);
  // Takes the same sum as capacitysumat and differs only in where it rounds. The names below use
  // this one for a single class and the other for the sum of the classes.
  static T capacityat(sedenginetype& sedengine, int cell, classrange classes, unitflag issi);

  // Per plan area, in kg/(m2 day) or lb/(ft2 day); both are positive.
  static void erosion(const sedenginetype& sedengine, View1<T> result, unitflag issi);
  // Depends on the concentrations as well as on the coefficients, so it is 0 throughout without a
  // total load's engine. Dry cells get 0 too.
  static void deposition(const sedenginetype& sedengine, View1<T> result, unitflag issi);
  // How fast the bed would rise if every face carried its capacity, in mm/day or in/day.
  static void bedchangerate(sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi,
                            const sedsetuptype& sedsetup);

  // In m/s or ft/s. The mean is weighted by the concentrations; clear water has that of the first class.
  static void fallvelocity(const sedenginetype& sedengine, int grain, View1<T> result, bool issi);
  // Both fall velocities take a plain bool, so the caller has to choose a system of units; there
  // is no way to ask for none.
  static void meanfallvelocity(const sedenginetype& sedengine, View1<T> result, bool issi);
  // In Pa or lb/ft2, without hiding and exposure.
  static void criticalshear(const sedenginetype& sedengine, int grain, View1<T> result, bool issi);
};

// Each load has its own coefficients: a formula for the total load leaves the other two potentials 0.
template <class T, loadkind kind>
struct loadresults {
  // The mean over the wet area, in kg/(m s) or lb/(ft s), and the concentration that would carry it.
  static void potential(const sedenginetype& sedengine, View1<T> result, classrange classes, unitflag issi);
  // Divides the potential by the cell's flow per unit width, with a tiny floor under the flow. Dry
  // cells have no potential and so get 0.
  static void concpotential(const sedenginetype& sedengine, View1<T> result, classrange classes,
                            unitflag issi);

  // Correction factors. The mean is weighted by what each class carries of this load, and is 0 in clear
  // water.
  static void corfac(const sedenginetype& sedengine, int grain, View1<T> result);
  // The settings decide how the suspended fractions are refreshed, which bed load and suspended
  // load need for their weights. The total load doesn't use them.
  static void meancorfacwith(sedenginetype& sedengine, const sedcontroltype& sedcontrol, View1<T> result);
  // The same with the engine's own settings.
  static void meancorfac(sedenginetype& sedengine, View1<T> result);
};

// The shapes for one cell, and for a list of cells.
template <class Engine, class T>
struct allclassesat {
  // The engine's type is deduced from this pointer. A function that takes a constant engine gives
  // a shape that accepts one; the capacities, which refresh the engine, don't.
  T (*value)(Engine&, int, classrange, unitflag);
  void operator()(Engine& sedengine, T& result, int cell, unitflag issi = {}) const
  {
    // The range covers the engine's classes, so a caller can't ask for part of them here.
    result = value(sedengine, cell, everyclass(sedengine), issi);
  }
  // Results follow the order of the list, not the cell numbers: for cells 7 and 3, result(1)
  // belongs to cell 7 and result(2) to cell 3. The result needs at least as many entries as the
  // list. An empty list writes nothing, and a cell listed twice is computed twice.
  void operator()(Engine& sedengine, View1<T> result, View1<const int> cells, unitflag issi = {}) const
  {
    for (int i = 1; i <= cells.size(); ++i) (*this)(sedengine, result(i), cells(i), issi);
  }
};

// Like allclassesat, for a class that the caller names. The class comes after the cell or the list
// of cells.
template <class Engine, class T>
struct oneclassat {
  T (*value)(Engine&, int, classrange, unitflag);
  void operator()(Engine& sedengine, T& result, int cell, int grain, unitflag issi = {}) const
  {
    // The range {grain, grain} makes the sum over classes a single term.
    result = value(sedengine, cell, {grain, grain}, issi);
  }
  void operator()(Engine& sedengine, View1<T> result, View1<const int> cells, int grain,
                  unitflag issi = {}) const
  {
    // One class serves for the whole list. Each pass calls the operator for one cell, so a value
    // that refreshes the engine does so once per cell.
    for (int i = 1; i <= cells.size(); ++i) (*this)(sedengine, result(i), cells(i), grain, issi);
  }
};

// As many classes as the result has entries.
template <class T>
struct concentrationbyclass {
  // The result must not have more entries than the engine has classes, as its length alone sets
  // the loop. A shorter one gets the first classes only. Without a total load's engine the entries
  // are 0.
  void operator()(const sedenginetype& sedengine, View1<T> result, int cell, unitflag issi = {}) const
  {
    for (int g = 1; g <= result.size(); ++g)
      result(g) = cellresults<T>::concentrationat(sedengine, cell, {g, g}, issi);
  }
};

// Names in _d and _r are the double and single twins of one template. The unit flag may be left
// out, which gives slug/ft3.
inline constexpr inunits postprocesssedenginecellconctotsum_d{cellresults<double>::concentrationsum};
inline constexpr inunits postprocesssedenginecellconctotsum_r{cellresults<float>::concentrationsum};
// The class follows the result here, whereas the copies further down take it first.
inline constexpr ofoneclass postprocesssedenginecellconctotgrain_d{cellresults<double>::concentration};
inline constexpr ofoneclass postprocesssedenginecellconctotgrain_r{cellresults<float>::concentration};
// Takes one cell or a list of cells; the types of the arguments decide which.
inline constexpr allclassesat postprocesssedenginecellconctotcellsum_d{cellresults<double>::concentrationat};
inline constexpr allclassesat postprocesssedenginecellconctotcellsum_r{cellresults<float>::concentrationat};
// Another name for the same object, not a second one: the list form is already part of it.
inline constexpr auto& postprocesssedenginecellconctotcellssum_d = postprocesssedenginecellconctotcellsum_d;
inline constexpr auto& postprocesssedenginecellconctotcellssum_r = postprocesssedenginecellconctotcellsum_r;
// For one cell the arguments are the result, the cell and the class. The last two are both plain
// integers, so the compiler won't notice if they are swapped.
inline constexpr oneclassat postprocesssedenginecellconctotcellgrain_d{cellresults<double>::concentrationat};
inline constexpr oneclassat postprocesssedenginecellconctotcellgrain_r{cellresults<float>::concentrationat};
inline constexpr auto& postprocesssedenginecellconctotcellsgrain_d =
    postprocesssedenginecellconctotcellgrain_d;
inline constexpr auto& postprocesssedenginecellconctotcellsgrain_r =
    postprocesssedenginecellconctotcellgrain_r;
// The length of the result tells how many classes are wanted, so neither a class nor a count is
// passed.
inline constexpr concentrationbyclass<double> postprocesssedenginecellconctotcell_d;
inline constexpr concentrationbyclass<float> postprocesssedenginecellconctotcell_r;

// Copies in slug/ft3.
template <class T>
void copyconcentrationsum(const sedenginetype& sedengine, int cell, T& ctk)
{
  // The empty braces are a unit flag without a value, so the factor is 1.
  ctk = cellresults<T>::concentrationat(sedengine, cell, everyclass(sedengine), {});
}
template <class T>
void copyconcentrationbyclass(const sedenginetype& sedengine, int cell, View1<T> ctk)
{
  // Leaves out the unit flag for the same reason; the length of ctk sets the number of classes.
  concentrationbyclass<T>()(sedengine, ctk, cell);
}
inline constexpr auto& copysedengineconctotcellsum_d = copyconcentrationsum<double>;
inline constexpr auto& copysedengineconctotcellsum_r = copyconcentrationsum<float>;
inline constexpr auto& copysedengineconctotcell_d = copyconcentrationbyclass<double>;
inline constexpr auto& copysedengineconctotcell_r = copyconcentrationbyclass<float>;
// The class comes before the result. These also accept a unit flag, but leave the values in
// slug/ft3 without one.
inline constexpr withclassfirst copysedengineconctotgrain_d{cellresults<double>::concentration};
inline constexpr withclassfirst copysedengineconctotgrain_r{cellresults<float>::concentration};

// The engine's own values.
inline TableColumn<double> getsedengineconctotcell(sedenginetype& sedengine, int cell)
{
  // Entry g belongs to class g. This refers to the engine's table, so a write through it changes
  // the state that later steps start from. Without a total load's engine it is empty, and the
  // caller has to check for that before reading an entry.
  return hastotalload(sedengine) ? sedengine.tranenginetot.cellstate.row(cell) : TableColumn<double>();
}

// The settings go between the engine and the result, since they are needed to refresh the
// suspended fractions. The engine can't be constant.
inline constexpr ofallclasses postprocesssedenginecellconcsussum_d{cellresults<double>::suspended};
inline constexpr ofallclasses postprocesssedenginecellconcsussum_r{cellresults<float>::suspended};
// Here the order is engine, settings, result, class and then the unit flag.
inline constexpr ofoneclass postprocesssedenginecellconcsusgrain_d{cellresults<double>::suspended};
inline constexpr ofoneclass postprocesssedenginecellconcsusgrain_r{cellresults<float>::suspended};

// These need an engine that isn't constant, unlike the concentrations above, although the calls
// look the same.
inline constexpr inunits postprocesssedenginecellcapacitytotsum_d{cellresults<double>::capacitysum};
inline constexpr inunits postprocesssedenginecellcapacitytotsum_r{cellresults<float>::capacitysum};
inline constexpr ofoneclass postprocesssedenginecellcapacitytotgrain_d{cellresults<double>::capacity};
inline constexpr ofoneclass postprocesssedenginecellcapacitytotgrain_r{cellresults<float>::capacity};
// The list form works here too, but refreshes the engine's capacities again for each cell in the
// list.
inline constexpr allclassesat postprocesssedenginecellcapacitytotsumcell_d{
    cellresults<double>::capacitysumat};
inline constexpr allclassesat postprocesssedenginecellcapacitytotsumcell_r{cellresults<float>::capacitysumat};
// Uses capacityat, which rounds at a different point from the sums above. With a single class in
// the engine, the two may therefore differ in the last digit.
inline constexpr oneclassat postprocesssedenginecellcapacitytotcellgrain_d{cellresults<double>::capacityat};
inline constexpr oneclassat postprocesssedenginecellcapacitytotcellgrain_r{cellresults<float>::capacityat};

// Covers the classes together; there is no form for one class.
inline constexpr inunits postprocesssedenginecellerosratetotsum_d{cellresults<double>::erosion};
inline constexpr inunits postprocesssedenginecellerosratetotsum_r{cellresults<float>::erosion};
inline constexpr inunits postprocesssedenginecelldeporatetotsum_d{cellresults<double>::deposition};
inline constexpr inunits postprocesssedenginecelldeporatetotsum_r{cellresults<float>::deposition};

// The setup goes between the engine and the result, because it supplies the overrides of the
// equilibrium fluxes.
inline constexpr ofallclasses postprocesssedenginecellbedchangerateeqsum_d{
    cellresults<double>::bedchangerate};
inline constexpr ofallclasses postprocesssedenginecellbedchangerateeqsum_r{cellresults<float>::bedchangerate};
// The order is engine, setup, class and result. The refresh still covers the whole engine, so
// going through the classes one by one repeats it each time.
inline constexpr withclassfirst postprocesssedenginecellbedchangerateeqgrain_d{
    cellresults<double>::bedchangerate};
inline constexpr withclassfirst postprocesssedenginecellbedchangerateeqgrain_r{
    cellresults<float>::bedchangerate};
// In ft/s, from the equilibrium fluxes as the engine holds them, up to date or not.
double computesedenginecellbedchangerateeqcell(const sedenginetype& sedengine, int j);
// The class comes before the cell, the reverse of the concentrations for one cell. Both are
// integers, so a swap compiles.
double computesedenginecellbedchangerateeqgraincell(const sedenginetype& sedengine, int grain, int j);

// A direct reference to the function, not one of the shapes: the class precedes the result, and
// the choice of units can't be left out.
inline constexpr auto& postprocesssedenginecellfallvelocitygrain_d = cellresults<double>::fallvelocity;
inline constexpr auto& postprocesssedenginecellfallvelocitygrain_r = cellresults<float>::fallvelocity;
// No class is passed, as the mean runs over those of the engine.
inline constexpr auto& postprocesssedenginecellfallvelocitysum_d = cellresults<double>::meanfallvelocity;
inline constexpr auto& postprocesssedenginecellfallvelocitysum_r = cellresults<float>::meanfallvelocity;
// The class precedes the result, and the unit choice is required, as for the fall velocities.
inline constexpr auto& copysedenginecellcriticalsheargrain_d = cellresults<double>::criticalshear;
inline constexpr auto& copysedenginecellcriticalsheargrain_r = cellresults<float>::criticalshear;

// These three only fix the kind of load, so that the names below differ in nothing but precision.
template <class T>
using totalload = loadresults<T, loadkind::total>;
template <class T>
using bedload = loadresults<T, loadkind::bed>;
template <class T>
using susload = loadresults<T, loadkind::suspended>;

// The sum adds up the classes' potentials before the mean over the wet area is taken. A constant
// engine will do, since nothing is refreshed.
inline constexpr ofallclasses postprocesssedenginecelltranpotwettotsum_d{totalload<double>::potential};
inline constexpr ofallclasses postprocesssedenginecelltranpotwettotsum_r{totalload<float>::potential};
// The class follows the result, and the unit flag may be left out, which gives slug/(ft s).
inline constexpr ofoneclass postprocesssedenginecelltranpotwettotgrain_d{totalload<double>::potential};
inline constexpr ofoneclass postprocesssedenginecelltranpotwettotgrain_r{totalload<float>::potential};
inline constexpr ofallclasses postprocesssedenginecelltranpotwetbedsum_d{bedload<double>::potential};
inline constexpr ofallclasses postprocesssedenginecelltranpotwetbedsum_r{bedload<float>::potential};
inline constexpr ofoneclass postprocesssedenginecelltranpotwetbedgrain_d{bedload<double>::potential};
inline constexpr ofoneclass postprocesssedenginecelltranpotwetbedgrain_r{bedload<float>::potential};
inline constexpr ofallclasses postprocesssedenginecelltranpotwetsussum_d{susload<double>::potential};
inline constexpr ofallclasses postprocesssedenginecelltranpotwetsussum_r{susload<float>::potential};
inline constexpr ofoneclass postprocesssedenginecelltranpotwetsusgrain_d{susload<double>::potential};
inline constexpr ofoneclass postprocesssedenginecelltranpotwetsusgrain_r{susload<float>::potential};

// Named for the total and the suspended load only. Without a unit flag the values are in slug/ft3.
inline constexpr ofallclasses postprocesssedenginecellconcpottotsum_d{totalload<double>::concpotential};
inline constexpr ofallclasses postprocesssedenginecellconcpottotsum_r{totalload<float>::concpotential};
inline constexpr ofoneclass postprocesssedenginecellconcpottotgrain_d{totalload<double>::concpotential};
inline constexpr ofoneclass postprocesssedenginecellconcpottotgrain_r{totalload<float>::concpotential};
inline constexpr ofallclasses postprocesssedenginecellconcpotsussum_d{susload<double>::concpotential};
inline constexpr ofallclasses postprocesssedenginecellconcpotsussum_r{susload<float>::concpotential};
inline constexpr ofoneclass postprocesssedenginecellconcpotsusgrain_d{susload<double>::concpotential};
inline constexpr ofoneclass postprocesssedenginecellconcpotsusgrain_r{susload<float>::concpotential};

// Takes just the engine and the result; the settings are the engine's own. Factors have no unit,
// so there is no unit flag.
inline constexpr auto& postprocesssedenginecorfactotsum_d = totalload<double>::meancorfac;
inline constexpr auto& postprocesssedenginecorfactotsum_r = totalload<float>::meancorfac;
// The class precedes the result. The factors are read as they stand, so a constant engine will do.
inline constexpr auto& postprocesssedenginecorfactotgrain_d = totalload<double>::corfac;
inline constexpr auto& postprocesssedenginecorfactotgrain_r = totalload<float>::corfac;
inline constexpr auto& postprocesssedenginecorfacbedsum_d = bedload<double>::meancorfac;
inline constexpr auto& postprocesssedenginecorfacbedsum_r = bedload<float>::meancorfac;
inline constexpr auto& postprocesssedenginecorfacbedgrain_d = bedload<double>::corfac;
inline constexpr auto& postprocesssedenginecorfacbedgrain_r = bedload<float>::corfac;
// Unlike the means for the total and the bed load, these take the settings from the caller,
// between the engine and the result.
inline constexpr auto& postprocesssedenginecorfacsussum_d = susload<double>::meancorfacwith;
inline constexpr auto& postprocesssedenginecorfacsussum_r = susload<float>::meancorfacwith;
inline constexpr auto& postprocesssedenginecorfacsusgrain_d = susload<double>::corfac;
inline constexpr auto& postprocesssedenginecorfacsusgrain_r = susload<float>::corfac;

} // namespace surface::sedenginemodule
