// Manning's n of the cells.
#include "Common/src/Factors.h"
#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Common/src/Process.h"
#include "Sediment/src/Coefficients/SedHydro.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedhydromodule {

namespace {

// A given n must be above this, s/m^(1/3).
constexpr double leastmanning = 1e-5;

void setall(Array1<double>& cellmanning, double given)
{
  if (given > leastmanning) cellmanning.fill(given * manningtofeet);
}

// Answers whether the values were taken.
template <class T>
bool seteach(Array1<double>& cellmanning, View1<const T> given)
{
  if (std::any_of(given.begin(), given.end(), [](T n) { return n <= T(leastmanning); })) return false;
  for (int j = 1; j <= cellmanning.size(); ++j) cellmanning(j) = double(given(j)) * manningtofeet;
  return true;
}

template <class T>
bool settotals(sedhydrotype& sedhydro, View1<const T> given)
{
  if (given.size() < sedhydro.numcellsint)
    sedmessengermodule::errorsedmsggen(
        "SETSedHydroCellManningTotal: Invalid array size for sediment Mannings roughness coefficient");
  return seteach(sedhydro.cellmanningtotal, given);
}

// A table may leave n at 0 in its dry rows. A wall has no rows, and no n.
double manningofface(const sedhydrotype& sedhydro, int k)
{
  const bathymetryface& table = sedhydro.geom2d->bathygeom.bathfaces(k);
  double manning = sedhydro.facemanning(k);
  for (int row = 1; !(manning > 0) && row <= table.num; ++row) manning = table.facemanning(row);
  return manning;
}

} // namespace

void setsedhydrocellmanningtotalconst(sedhydrotype& sedhydro, double cellmansedconst)
{
  setall(sedhydro.cellmanningtotal, cellmansedconst);
}

void setsedhydrocellmanningskinconst(sedhydrotype& sedhydro, double cellmanskinconst)
{
  setall(sedhydro.cellmanningskin, cellmanskinconst);
}

void setsedhydrocellmanningtotalvar_d(sedhydrotype& sedhydro, View1<const double> cellmansed)
{
  settotals(sedhydro, cellmansed);
}

void setsedhydrocellmanningtotalvar_r(sedhydrotype& sedhydro, View1<const float> cellmansed)
{
  if (!settotals(sedhydro, cellmansed)) return;
  sedhydro.cellmanningflow = sedhydro.cellmanningtotal;
  sedhydro.ismanningflowgiven = true;
}

void setsedhydrocellmanningskinvar(sedhydrotype& sedhydro, View1<const double> cellmanskin)
{
  if (cellmanskin.size() != sedhydro.numcellsint) {
    printline("ERROR: Invalid array size for Cell Skin Mannings roughness coefficient");
    waitandstop();
  }
  seteach(sedhydro.cellmanningskin, cellmanskin);
}

void computesedhydrocellmanningflow(sedhydrotype& sedhydro)
{
  foreachitem(sedhydro.numcellsint, [&](int j) {
    if (sedhydro.cellmanningflow(j) <= 0) computesedhydrocellmanningflowcell(sedhydro, j);
  });
}

// The water meets the roughness of the faces that it runs through, and not that of the banks, even where it
// spills over them: each face counts by its flow along the cell's velocity. Where nothing flows, it counts by
// its length.
void computesedhydrocellmanningflowcell(sedhydrotype& sedhydro, int j)
{
  constexpr double stillflow = 1e-15; // ft3/s2
  const gridgeomtype& gridgeom = sedhydro.geom2d->gridgeom;
  const double u = sedhydro.cellvx(j), v = sedhydro.cellvy(j);
  double total = 0, weighted = 0;
  for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const double manning = manningofface(sedhydro, k);
    if (!(manning > 0)) continue;
    const double along = u * gridgeom.facenormx(k) + v * gridgeom.facenormy(k);
    const double weight = std::abs(sedhydro.faceflow(k) * along) + stillflow * gridgeom.facelength(k);
    total += weight;
    weighted += weight * manning;
  }
  sedhydro.cellmanningflow(j) = weighted / atleast(total, 1e-20);
}

void followsedhydrocellmanningflow(sedhydrotype& sedhydro, View1<const int> indexcellactive)
{
  if (sedhydro.ismanningflowgiven) return;
  foreachlisted(indexcellactive, [&](int j) { computesedhydrocellmanningflowcell(sedhydro, j); });
}

void computesedhydrocellmanningtotalfromflow(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  foreachitem(sedhydro.numcellsint, [&](int j) {
    sedhydro.cellmanningtotal(j) =
        atleast(sedhydro.cellmanningflow(j) * sedcontrol.roughscaletotal, sedhydro.cellmanningskin(j));
  });
}

void computesedhydrocellmanningtotalfromgrain(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  foreachitem(sedhydro.numcellsint, [&](int j) {
    sedhydro.cellmanningtotal(j) = sedhydro.cellmanningskin(j) * sedcontrol.roughscaletotal;
  });
}

} // namespace surface::sedhydromodule
