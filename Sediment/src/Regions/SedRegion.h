// One subbasin's sediment: its settings, initial state, engine and convergence.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedConvergence.h"
#include "Sediment/src/Setup/SedParallel.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Setup/SedSize.h"

#include <string>

namespace surface {

struct solverregiontype;

// The parts point into each other, so a region never moves. They also point into the flow region, the size
// record and the grain classes, which must be there for all but the release.
struct sedregiontype {
  int idx = 0; // place in the region set
  Text<16> name;
  geom2dtype* geom2d = nullptr;
  sedsizetype* sedsize = nullptr;
  sedcontroltype sedcontrol;
  sedsetuptype sedsetup;
  sedconvtype sedconv; // of the latest time step
  sedenginetype sedengine;
  sedparalleltype sedparallel;
  Array2<double> givenfractions; // (class, cell): from which a new initial state lays the bed

  sedregiontype() = default;
  sedregiontype(const sedregiontype&) = delete;
  sedregiontype& operator=(const sedregiontype&) = delete;
};

namespace sedregionmodule {

// Methods and single numbers that were set before stay. Steps run once sedcontrol.calcsed is switched on.
void initsedregion(sedregiontype& sedregion, int idx, sedsizetype& sedsize, sedgrainstype& sedgrains,
                   solverregiontype& solverregion);
// These empty the region; its index and name stay.
void allocatesedregion(sedregiontype& sedregion);
void deallocatesedregion(sedregiontype& sedregion);
inline bool isinitialised(const sedregiontype& sedregion) { return sedregion.sedsize != nullptr; }

// Closes the set-up. The bed as it then stands is what the first step starts from.
void checksedregion(sedregiontype& sedregion);
void printsedregion(sedregiontype& sedregion, bool issi);

// Also hands the count to the parallel runtime. A request of 0 or less is for all processors.
void setsedregionnumthreads(sedregiontype& sedregion, int numthreads);
// One time step, after that of the flow.
void solvesedregion(sedregiontype& sedregion);
// Adds the flow's latest step to the averages of a period of several.
void computesedregionperiodaverage(sedregiontype& sedregion, bool isinwarmup, bool isendwarmup,
                                   bool& isendofperiod);

inline bool issedregionconverged(const sedregiontype& sedregion)
{
  return sedregion.sedconv.status == sedstatus::converged;
}
inline bool issedregioncontinue(const sedregiontype& sedregion)
{
  return sedregion.sedconv.status == sedstatus::continuing;
}
inline bool issedregiondivergent(const sedregiontype& sedregion)
{
  return sedregion.sedconv.status == sedstatus::divergent;
}
void messagesedregion(const sedregiontype& sedregion, std::string& msg);
// Below the messenger's level 4 only a step that went wrong is reported.
void statussedregion(sedregiontype& sedregion, double timebeghrs, bool issi);
void writesedregionlinearsystem(sedregiontype& sedregion);

// The latest step in 13 numbers about the bed, and in 18 about the transport, with concentrations in mg/L.
// All are 0 before the first step. A shorter array ends the process.
void postprocesssedregionlogrecordarraybed_r(const sedregiontype& sedregion, View1<float> array);
void postprocesssedregionlogrecordarraytrans_r(sedregiontype& sedregion, View1<float> array);

// The region's block of a restart file.
void writesedregion(sedregiontype& sedregion, int fid);
void restartsedregion(sedregiontype& sedregion, int fid);

inline sedcoeffdatatype& getsedregionsedcoeffdata(sedregiontype& sedregion)
{
  return sedregion.sedengine.sedcoeffdata;
}
inline sedhydrotype& getsedregionsedhydro(sedregiontype& sedregion)
{
  return sedregion.sedengine.sedcoeffdata.sedhydro;
}

} // namespace sedregionmodule
} // namespace surface
