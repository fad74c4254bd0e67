// Crests, such as levees and spillways: inner faces that begin above the bottom on both sides.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Equations/SolverCoeffFaces.h"

namespace surface::solvercoeff {

// Lists them anew when the tables have changed.
void updatecrests(coeffdatatype& coeffdata);

// The fastest flow over a crest between these levels, ft/s: that over a broad-crested weir, free or drowned.
double fastestovercrest(const coeffdatatype& coeffdata, double grav, View1<const double> cellh, int k);

// Lowers the factor of the velocity at crests that would pass more; speedof(k) is what it gives there.
template <class Speed>
void limitcrests(coeffdatatype& coeffdata, double grav, View1<const double> cellh, const Speed& speedof,
                 View1<double> factor)
{
  updatecrests(coeffdata);
  foreachlisted(coeffdata.crests.view().part(1, coeffdata.numcrests), [&](int k) {
    if (!iswet(coeffdata.facebathstate, k)) return;
    const double speed = std::abs(speedof(k)), fastest = fastestovercrest(coeffdata, grav, cellh, k);
    if (speed > fastest && fastest > 0) factor(k) *= fastest / speed;
  });
}

} // namespace surface::solvercoeff
