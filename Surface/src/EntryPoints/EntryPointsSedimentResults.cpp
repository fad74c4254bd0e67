// Sediment results of the last period. A getter writes no more values than the caller has room for.
#include "Common/src/Log.h"
#include "Sediment/src/Results/SedEngineResultsBed.h"
#include "Sediment/src/Results/SedEngineResultsCells.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModS2d.h"

#include <optional>

using namespace surface;

namespace {

// One class, counted from 1, or without a value all of them.
using choiceofclass = std::optional<int>;
// An empty optional stands for the sum over the classes. As the default argument of getcells and
// getboundary, it lets the entries without a grain index leave the choice out.
constexpr choiceofclass allclasses;
// Reads through the pointer before any check is made, so the caller must pass a valid one. The
// result always holds a value, and its range is tested later by exists.
choiceofclass oneclass(const std::int32_t* grainindex) { return countedfromone(*grainindex); }

// The sum over the classes always passes. With 3 classes, 1 to 3 pass while 0 and 4 fail. This
// must run before grain is used as a column number, since the code after it indexes without a
// further test.
bool exists(choiceofclass grain) { return !grain || (*grain >= 1 && *grain <= mod_s2d::numgrains()); }

// How the internal cells get their values, and what all entries get when there are none.
struct cellresult {
  // Called only after the subbasin and the class have been checked. The view it gets spans exactly
  // the internal cells, 1 to numcellsint, never the caller's own count.
  void (*fill)(sedregiontype& sedregion, choiceofclass grain, View1<double> values);
  double none;
};

// The engine has separate routines for one class and for the sum, so the choice is made here and
// filltransportrate can reuse it for both.
void fillconcentration(sedregiontype& sedregion, choiceofclass grain, View1<double> values)
{
  if (grain)
    sedenginemodule::postprocesssedenginecellconctotgrain_d(sedregion.sedengine, values, *grain, true);
  else
    sedenginemodule::postprocesssedenginecellconctotsum_d(sedregion.sedengine, values, true);
}

// Works in two steps within the same array: first the concentrations, then each is multiplied by
// the unit flow of its cell. A concentration of 0.5 in a cell with unit flow 4 ends as 2.
void filltransportrate(sedregiontype& sedregion, choiceofclass grain, View1<double> values)
{
  fillconcentration(sedregion, grain, values);
  const View1<const double> cellq =
      sedhydromodule::updatesedhydrocellunitflow(sedregionmodule::getsedregionsedhydro(sedregion));
  // Views count from 1, hence the start at 1 and the inclusive end.
  for (int j = 1; j <= values.size(); ++j) values(j) *= cellq(j);
}

// Needs a class: grain is dereferenced without a test, and the one entry that uses this filler
// always passes one. An entry for the sum could not share it.
void fillactivefraction(sedregiontype& sedregion, choiceofclass grain, View1<double> values)
{
  sedenginemodule::postprocesssedenginecellactivefractionsgrain_d(sedregion.sedengine, values, *grain);
}

// Copies sums already kept with the subbasin's boundary data, found by the region's idx, instead
// of asking the engine to work them out.
void fillbedchange(sedregiontype& sedregion, choiceofclass grain, View1<double> values)
{
  const subbasinbctype& subbasinbc = subbasinbcmodule::subbasinbcarray()(sedregion.idx);
  // Without sums the cells get unsetnumber, the same value getcells writes for an unknown subbasin
  // or class, so the caller sees one marker for all three cases.
  if (!hassums("GETSubbasinCellBedChange", subbasinbc)) return values.fill(unsetnumber);
  const View1<const double> sums =
      grain ? subbasinbc.cellbedchange.column(*grain) : subbasinbc.cellbedchangetotal;
  std::copy_n(sums.begin(), values.size(), values.begin());
}

// Bed change can be negative by nature, so -1 would be ambiguous there and unsetnumber marks a
// missing result instead. The other three use -1.
constexpr cellresult concentration{fillconcentration, -1}, transportrate{filltransportrate, -1},
    activefraction{fillactivefraction, -1}, bedchange{fillbedchange, unsetnumber};

// Shared path of the cell entries. On an unknown subbasin or class the whole of the caller's array
// gets the result's none value, so no element is left unwritten in that case.
void getcells(const cellresult& result, const char* subbasinname, double* values,
              const std::int32_t* numcells, choiceofclass grain = allclasses)
{
  const View1<double> answers = hostarray(values, *numcells);
  sedregiontype* sedregion = mod_s2d::getcheckedsedregion(namefield(subbasinname));
  if (!sedregion || !exists(grain)) return answers.fill(result.none);
  const int cells = sedregion->sedsize->numcellsint;
  // With room for 150 values and 100 cells, the filler writes straight into the first 100 and the
  // last 50 keep what the caller had there.
  if (answers.size() >= cells) return result.fill(*sedregion, grain, answers.part(1, cells));
  // With room for only 40 of 100 cells, the filler still needs a full-length array, so it works in
  // a temporary one and the first 40 values are copied out.
  Array1<double> all(cells);
  result.fill(*sedregion, grain, all);
  std::copy_n(all.begin(), answers.size(), answers.begin());
}

// The tons that passed, or with a factor the concentration of the water that carried them.
struct boundaryresult {
  // A pointer to member, so one getboundary serves both load tables and picks the table only once
  // the boundary is known.
  Array2<double> bctype::*loads;
  std::optional<double> factor = {};
};
constexpr boundaryresult totalload{&bctype::boundarycumtotalloads};
// Turns tons per cubic foot into mg/L. It is the g/ft3 factor below times 1000 mg per gram,
// divided by about 28.3168 litres per cubic foot.
constexpr boundaryresult totalconcentration{&bctype::boundarycumtotalloads, 32036926.61248799}; // mg/L
constexpr boundaryresult suspendedconcentration{&bctype::boundarycumsuspendedloads, 907184.74}; // g/ft3

// Returns 0 on every failure, so a caller can't tell a failed lookup from a load that is really
// zero except by the log.
double getboundary(std::string_view getter, const boundaryresult& result, const char* subbasinname,
                   const char* boundaryname, choiceofclass grain = allclasses)
{
  // Logs the reason and yields the 0.0 to return, so each check below fits in a single return
  // statement.
  const auto nothing = [getter](const auto&... reason) {
    printline("ERROR: ", getter, ": ", reason...);
    return 0.0;
  };
  const std::string_view name = namefield(subbasinname);
  // Must come before the hassums line, which dereferences the subbasin's boundary data without a
  // null test of its own.
  if (!mod_s2d::getcheckedsedregion(name)) return nothing("Could not find subbasin: ", trimmed(name));
  const bctype* bc = subbasinbcmodule::getsubbasinbcboundary(name, namefield(boundaryname));
  if (!bc) return nothing("Boundary not found: ", trimmed(namefield(boundaryname)));
  if (!exists(grain)) return nothing("Subbasin ", trimmed(name), " has no such grain class");
  if (!hassums(getter, *subbasinbcmodule::getsubbasinbc(name))) return 0;

  const View2<const double> loads = bc->*result.loads;
  // Asking for part(2, 2) keeps a two-dimensional view holding class 2 alone, so sumofloads
  // handles one class and the full table alike.
  const double tons = subbasinbcmodule::sumofloads(grain ? loads.part(*grain, *grain) : loads);
  // Without a factor the tons go out as they are. With one, they are first divided over the
  // boundary's water volume and then converted to the unit of the factor.
  return result.factor ? subbasinbcmodule::loadpervolume(*bc, tons) * *result.factor : tons;
}

} // namespace

void GETSUBBASINCELLBEDCHANGE(const char* subbasinname, double* cellbedchange, const std::int32_t* numcells)
{
  getcells(bedchange, subbasinname, cellbedchange, numcells);
}

void GETSUBBASINCELLBEDCHANGEGRAIN(const char* subbasinname, double* cellbedchange,
                                   const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(bedchange, subbasinname, cellbedchange, numcells, oneclass(grainindex));
}

// Has no counterpart for the sum, because its filler works only with a given class.
void GETSUBBASINCELLACTIVEFRACTION(const char* subbasinname, double* cellfraction,
                                   const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(activefraction, subbasinname, cellfraction, numcells, oneclass(grainindex));
}

void GETSUBBASINCELLTOTALCONCENTRATION(const char* subbasinname, double* cellconcentration,
                                       const std::int32_t* numcells)
{
  getcells(concentration, subbasinname, cellconcentration, numcells);
}

void GETSUBBASINCELLTOTALCONCENTRATIONGRAIN(const char* subbasinname, double* cellconcentration,
                                            const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(concentration, subbasinname, cellconcentration, numcells, oneclass(grainindex));
}

void GETSUBBASINCELLTOTALTRANSPORTRATE(const char* subbasinname, double* celltransportrate,
                                       const std::int32_t* numcells)
{
  getcells(transportrate, subbasinname, celltransportrate, numcells);
}

void GETSUBBASINCELLTOTALTRANSPORTRATEGRAIN(const char* subbasinname, double* celltransportrate,
                                            const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(transportrate, subbasinname, celltransportrate, numcells, oneclass(grainindex));
}

void getsubbasincellbedtransportrate_(const char* subbasinname, double* values, const std::int32_t* numcells)
{
  getcells(concentration, subbasinname, values, numcells);
}

void getsubbasincellbedtransportrategrain_(const char* subbasinname, double* values,
                                           const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(concentration, subbasinname, values, numcells, oneclass(grainindex));
}

void getsubbasincellsuspendedconcentration_(const char* subbasinname, double* values,
                                            const std::int32_t* numcells)
{
  getcells(concentration, subbasinname, values, numcells);
}

void getsubbasincellsuspendedconcentrationgrain_(const char* subbasinname, double* values,
                                                 const std::int32_t* numcells, const std::int32_t* grainindex)
{
  getcells(concentration, subbasinname, values, numcells, oneclass(grainindex));
}

void GETBOUNDARYTOTALLOAD(const char* subbasinname, const char* boundaryname, double* load)
{
  *load = getboundary("GETBoundaryTotalLoad", totalload, subbasinname, boundaryname);
}

void GETBOUNDARYTOTALLOADGRAIN(const char* subbasinname, const char* boundaryname, double* load,
                               const std::int32_t* grainindex)
{
  *load = getboundary("GETBoundaryLoad", totalload, subbasinname, boundaryname, oneclass(grainindex));
}

void GETBOUNDARYTOTALCONCENTRATION(const char* subbasinname, const char* boundaryname, double* value)
{
  *value = getboundary("GETBoundaryTotalConcentration", totalconcentration, subbasinname, boundaryname);
}

void GETBOUNDARYTOTALCONCENTRATIONGRAIN(const char* subbasinname, const char* boundaryname, double* value,
                                        const std::int32_t* grainindex)
{
  *value = getboundary("GETBoundaryTotalConcentrationGrain", totalconcentration, subbasinname, boundaryname,
                       oneclass(grainindex));
}

// Reports in g/ft3, unlike the total concentration in mg/L. For equal tons and volume the number
// here is about 35.3 times smaller, so the two can't be compared directly.
void getboundarysuspendedconcentration_(const char* subbasinname, const char* boundaryname, double* value)
{
  *value =
      getboundary("GETBoundarySuspendedConcentration", suspendedconcentration, subbasinname, boundaryname);
}

void getboundarysuspendedconcentrationgrain_(const char* subbasinname, const char* boundaryname,
                                             double* value, const std::int32_t* grainindex)
{
  *value = getboundary("GETBoundarySuspendedConcentrationGrain", suspendedconcentration, subbasinname,
                       boundaryname, oneclass(grainindex));
}
