/*
 * Holds the flow regions of the basin and finds one by its subbasin's name. The index in the
 * control records serves as the position of the region, so both lists must have the same order.
 */
#include "Surface/src/Registry/ModQ2d.h"

#include "Common/src/Log.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <algorithm>

namespace surface::mod_q2d {

constinit bool is_metric = false;

solvermultipletype& solvermulti()
{
  // Allocated on first use and never destroyed, so it outlives other static objects at exit.
  static auto& only = *new solvermultipletype;
  return only;
}

int getsolverregionindex(std::string_view subbasinname)
{
  const int idx = subbasincontrolmodule::getsubbasincontrolindex(subbasinname);
  // A subbasin may be registered before its region exists.
  if (idx > 0 && idx <= solvermulti().solverregions.size()) return idx;
  logline(logunit, "GETSolverRegion: Failed to find solver region for name: ", trimmed(subbasinname));
  return 0;
}

solverregiontype* getsolverregion(std::string_view subbasinname)
{
  const int idx = getsolverregionindex(subbasinname);
  return idx > 0 ? &solvermulti().solverregions(idx) : nullptr;
}

} // namespace surface::mod_q2d

surface::solverregiontype* GETSolverRegion(const char* subbasinname, std::int64_t length)
{
  return surface::mod_q2d::getsolverregion({subbasinname, std::size_t(std::min<std::int64_t>(length, 32))});
}
