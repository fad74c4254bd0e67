/*
 * Turns a host's subbasin name into the records that an entry point works on, and refuses names
 * whose flow can't run yet. findsubbasin relies on findflow for that test and adds the control,
 * boundary and sediment records. Callers check the result before they use it.
 */
#include "Surface/src/EntryPoints/Subbasin.h"

#include "Common/src/Log.h"
#include "Common/src/Loops.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

namespace surface {

void printnames(std::string_view caller, std::int32_t count, const char* names)
{
  printline("DEBUG: ", caller, ": numSubbasins: ", count);
  // Fields lie end to end without terminators: name 2 starts at character 64.
  for (std::ptrdiff_t i = 0; i < count; ++i)
    printline("DEBUG: ", caller, ": subbasinNames(idx): ", trimmed(namefield(names + i * namewidth)));
}

bool allfinite(View1<const double> values)
{
  // Infinities fail as well as NaN; an empty array passes.
  return !anyitem(values.size(), [&](int i) { return !std::isfinite(values(i)); });
}

subbasin findsubbasin(std::string_view caller, std::string_view subbasinname)
{
  solverregiontype* region = findflow(caller, subbasinname);
  if (!region) return {};
  return {region, subbasincontrolmodule::getsubbasincontrol(subbasinname),
          subbasinbcmodule::getsubbasinbc(subbasinname),
          mod_s2d::is_s2d ? mod_s2d::getcheckedsedregion(subbasinname) : nullptr};
}

solverregiontype* findflow(std::string_view caller, std::string_view subbasinname)
{
  // Emptiness is tested before element 1 is read.
  solverregiontype* region = mod_q2d::getsolverregion(subbasinname);
  // The initial state replaces the largest number.
  if (region && !region->setup.cellinih.empty() && region->setup.cellinih(1) < largestnumber) return region;
  printline("ERROR: ", caller, ": No initial flow state for subbasin: ", trimmed(subbasinname));
  return nullptr;
}

bool hassums(std::string_view caller, const subbasinbctype& subbasinbc)
{
  if (!subbasinbc.hassedimentsums()) refuse(caller, subbasinbc.name, "It has no sums of a host's periods");
  return subbasinbc.hassedimentsums();
}

bool hasgeometry(const solverregiontype& region)
{
  // Needs both INITSUBBASINGEOMETRY and INITSUBBASINBATHYMETRY.
  return region.geom2d.gridgeom.m > 0 && !region.geom2d.bathygeom.cellz.empty();
}

} // namespace surface
