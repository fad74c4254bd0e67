// The flow regions of all subbasins, found by name.
#pragma once

#include "Solver/src/Regions/SolverMultiple2d.h"

#include <cstdint>
#include <string_view>

namespace surface::mod_q2d {

// Results and settings are printed in metres.
extern constinit bool is_metric;

solvermultipletype& solvermulti();

// Position of the subbasin's region, or 0 after a line in the log.
int getsolverregionindex(std::string_view subbasinname);
solverregiontype* getsolverregion(std::string_view subbasinname);

} // namespace surface::mod_q2d

// For callers outside: the region, or null.
extern "C" surface::solverregiontype* GETSolverRegion(const char* subbasinname, std::int64_t length);
