// The sediment regions of all subbasins, and the grain classes that they share.
#pragma once

#include "Sediment/src/Regions/SedMultiple.h"
#include "Sediment/src/Setup/SedGrains.h"

#include <string_view>

namespace surface::mod_s2d {

// What a cell may have.
inline constexpr int maxsedsubregion = 1;
inline constexpr int maxsedbedlayer = 5;

// The basin has sediment: a region and a size record for each subbasin, at that subbasin's position.
extern constinit bool is_s2d;
sedmultitype& sedmulti();
Array1<sedsizetype>& sedsizearray();
inline int numsedregions() { return sedmulti().sedregionarray.size(); }

sedgrainstype& sedgrains();
inline int numgrains() { return sedgrains().numgrains; }
// The numbers from which the host made the classes.
Array1<double>& grainproperties();

// Position of the subbasin's region, or 0 after a line in the log if it has none that is initialised.
int getsedregionindex(std::string_view subbasinname);
sedregiontype* getsedregion(std::string_view subbasinname);
// The subbasin's region, or none while its set-up hasn't been checked.
sedregiontype* getcheckedsedregion(std::string_view subbasinname);

// Leaves a new record at this position, if the basin has sediment. A region must go before what it points
// into.
void releasesedregion(int idx);
void releasesedregions();
// With the default weights that the host's classes have changed.
void releasesedgrains();

// Layers of 1 ft, all as dense as this mixture.
void laybed(sedbedtype& sedbed, View1<const double> fractions, const sedgrainstype& sedgrains);
// Of the total load on so many cells. It only finishes what the sweeps along the flow leave.
void chooselinearsolver(sedcontroltype& sedcontrol, int cells);

} // namespace surface::mod_s2d
