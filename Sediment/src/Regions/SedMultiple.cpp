/*
 * Runs the sediment regions of a set together: it creates them over the flow regions, then checks,
 * prints, solves, reports, writes and restarts them. Work on the whole set goes through one loop
 * that passes over uninitialised regions and hands the others to the matching region function.
 * Solving also needs the set's own calc switch, which initialisation turns on. Writing and
 * restarting must visit the regions in the same order, behind the same header.
 */
#include "Sediment/src/Regions/SedMultiple.h"

#include "Common/src/Records.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Regions/SolverMultiple2d.h"

namespace surface::sedmultimodule {

using namespace sedmessengermodule;
using namespace sedregionmodule;

namespace {

using tagtype = std::array<char, 8>;
// These are exactly eight characters, so the array is full and holds no closing null.
constexpr tagtype restarttag{'S', 'e', 'd', 'M', 'u', 'l', 't', 'i'};
constexpr std::int32_t restartversion = 1;

void foreachregion(sedmultitype& sedmulti, const auto& work, auto... arguments)
{
  for (sedregiontype& sedregion : sedmulti.sedregionarray)
    if (isinitialised(sedregion)) work(sedregion, arguments...);
}

} // namespace

void initsedmulti(sedmultitype& sedmulti, sedgrainstype& sedgrains, View1<sedsizetype> sedsizearray,
                  solvermultipletype& solvermulti)
{
  sedmulti.calc = true;
  allocatesedmulti(sedmulti, solvermulti.solverregions.size());
  for (int i = 1; i <= sedmulti.numsedregions; ++i)
    initsedregion(sedmulti.sedregionarray(i), i, sedsizearray(i), sedgrains, solvermulti.solverregions(i));
}

void allocatesedmulti(sedmultitype& sedmulti, int numsedregions)
{
  // Releasing first lets a set be initialised again without regions of the earlier set-up staying
  // behind.
  deallocatesedmulti(sedmulti);
  sedmulti.numsedregions = numsedregions;
  sedmulti.sedregionarray.allocate(numsedregions);
}

void deallocatesedmulti(sedmultitype& sedmulti)
{
  sedmulti.sedregionarray.release();
  sedmulti.numsedregions = 0;
}

void checksedmulti(sedmultitype& sedmulti) { foreachregion(sedmulti, checksedregion); }

void printsedmulti(sedmultitype& sedmulti, bool issi) { foreachregion(sedmulti, printsedregion, issi); }

void solvesedmulti(sedmultitype& sedmulti)
{
  if (sedmulti.calc) foreachregion(sedmulti, solvesedregion);
}

void statussedmulti(sedmultitype& sedmulti, double timebeghrs, bool issi)
{
  foreachregion(sedmulti, statussedregion, timebeghrs, issi);
}

sedregiontype* getsedmultiregionname(sedmultitype& sedmulti, std::string_view regionname)
{
  for (sedregiontype& sedregion : sedmulti.sedregionarray)
    if (sedregion.name == regionname) return &sedregion;
  return nullptr;
}

sedregiontype* getsedmultiregionidx(sedmultitype& sedmulti, int idx)
{
  // Indices count from 1, so in an empty set even index 1 gives null.
  return idx >= 1 && idx <= sedmulti.numsedregions ? &sedmulti.sedregionarray(idx) : nullptr;
}

void writesedmulti(sedmultitype& sedmulti, int fid)
{
  // The tests stop at the first failure. The flush comes before the region blocks, so a header
  // that can't be written is reported ahead of them.
  if (!records::writenumber<tagtype>(fid, restarttag) ||
      !records::writenumber<std::int32_t>(fid, restartversion) || flushunit(fid) != 0)
    errorsedmsggen("WRITESedMulti: Problem writing restart file");
  foreachregion(sedmulti, writesedregion, fid);
}

void restartsedmulti(sedmultitype& sedmulti, int fid)
{
  // A missing tag only warns and leaves the regions as their set-up made them, while a version
  // that can't be read after a good tag is an error.
  if (!records::expectnumber<tagtype>(fid, restarttag))
    return warningsedmsggen("Restarting a 2D sediment simulation from a simulation without 2D sediment");
  std::int32_t version = 0;
  if (!records::readnumber(fid, version)) errorsedmsggen("RESTARTSedMulti: Problem reading restart file");
  if (version != restartversion)
    return warningsedmsggen(
        "2D Sediment restart file version different. Skipping 2D Sediment setup information.");
  // No index is read between the blocks, so the same regions must be initialised as when the file
  // was written.
  foreachregion(sedmulti, restartsedregion, fid);
}

} // namespace surface::sedmultimodule
