// Log file, units, and the life of the subbasins.
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModLog.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cstring>

using namespace surface;

namespace {

void releasesubbasins()
{
  // The sediment regions go first, because they were set up from the flow regions that the last
  // call here gives up.
  mod_s2d::releasesedregions();
  subbasincontrolmodule::deallocatesubbasincontrolarray();
  subbasinbcmodule::deallocatesubbasinbcarray();
  solvermultiple2d::deallocatemultiplegeometries(mod_q2d::solvermulti(), false);
}

} // namespace

void SETLOGFILE(const char* filename, std::int64_t length)
{
  // The name comes with a length and needn't end in a null character, so it is read as a view of
  // that length.
  const std::string_view name = trimmed({filename, std::size_t(length)});
  printline("DEBUG: SetLogFile: fileName: ", name);
  if (name.size() > 256) // cut short it could name, and empty, another file
    return printline("ERROR: SetLogFile: The name of the log file is longer than 256 characters");
  printline("DEBUG: SetLogFile: SETLogFileName");
  mod_log::setlogfilename(name);
  printline("DEBUG: SetLogFile: OPENLogFile");
  // The status is read as an errno value, and anything but 0 brings a warning and no more: the
  // messenger below is still set up with the same unit and name.
  if (const int status = mod_log::openlogfile())
    printline("WARNING: SetLogFile: The log file can't be opened: ", std::strerror(status));
  slsmessengermodule::initslsmsg(false, logunit, name);
  printline("DEBUG: SetLogFile: Pass ");
}

extern "C" void PRINTHDFError(const char* status, std::int64_t length)
{
  logline(logunit, "HDF Error: ", trimmed({status, std::size_t(length)}));
  waitandstop();
}

void SETUNITSYSTEM(const std::int32_t* ismetric)
{
  printline("DEBUG: SETUnitSystem: isMetric: ", *ismetric);
  // Metric is 1 alone; a host that passes -1 for true gets false.
  mod_q2d::is_metric = *ismetric == 1;
}

void INITBASINFLOW(const std::int32_t* numsubbasins, const char* subbasinnames, std::int64_t)
{
  const int count = atleast(*numsubbasins, 0);
  // The names lie one after another in fields of namewidth characters, so the text spans count
  // times that width. A negative number of subbasins has become 0 and reads nothing.
  const std::string_view names(subbasinnames, std::size_t(count) * namewidth);
  printnames("INITBasinFlow", *numsubbasins, subbasinnames);

  // What an earlier call has set up is released first, so the function can be called again for
  // another basin.
  releasesubbasins();
  subbasincontrolmodule::initsubbasincontrolarray(count, names, namewidth);
  subbasinbcmodule::initsubbasinbcarray(count, names, namewidth);
  solvermultipletype& regions = mod_q2d::solvermulti();
  solvermultiple2d::allocatemultiplegeometries(regions, count);
  for (int i = 1; i <= count; ++i) {
    const std::string_view name = subbasincontrolmodule::subbasincontrolarray()(i).name;
    // The search by name must lead back to position i. When two subbasins share a name, at least
    // one of them finds the other's index and is reported, but the set-up goes on.
    if (subbasincontrolmodule::getsubbasincontrolindex(name) != i)
      printline("ERROR: INITBasinFlow: Two subbasins have the name: ", name);
    regions.solverregions(i).idx = i;
    regions.solverregions(i).name = name;
  }
  solvermultiple2d::initmultiple2dparallel(regions, false);
  solvermultiple2d::initmultiple2dnumthreads(regions, 1);
  printline("DEBUG: INITBasinFlow: Pass ");
}

void DEALLOCATESUBBASINS()
{
  if (mod_s2d::is_s2d) printline("DEBUG: DEALLOCATESubbasins: DEALLOCATESedSizeArray");
  // The regions are released before the grain classes they were built with. INITBASINFLOW releases
  // the regions in the same way but leaves the classes alone.
  releasesubbasins();
  mod_s2d::releasesedgrains();
}
