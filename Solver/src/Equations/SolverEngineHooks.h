// What the flow engine calls on a higher floor.
#pragma once

#include "Common/src/Arrays.h"

#include <string_view>

namespace surface {

struct bathstatetype;
struct hydraulicsetuptype;
struct solvercontroltype;

// Names the region and ends the process.
[[noreturn]] void q2d_solve_is_unstable(std::string_view name, std::string_view ch_date_time_2d);

// Where a one-dimensional model may couple to the region, once for each pre-step of an equation set.
void q2d_compute1d(int q2d_pt, const solvercontroltype& control, const bathstatetype& bathstate,
                   const hydraulicsetuptype& setup, View1<const double> cellh, View1<const double> cellz,
                   View1<const double> cellvol);

} // namespace surface
