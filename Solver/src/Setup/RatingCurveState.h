// What one equation set last asked of a region's rating curves, and what they answered.
#pragma once

#include "Solver/src/Terrain/RatingCurves.h"

namespace surface {

struct ratcstatetype {
  Array1<double> rchstate;    // last level asked of each curve, ft
  Array1<double> rcflowstate; // its flow at that level, ft3/s
  ratcurves* ratcs = nullptr;
};

namespace ratingcurvestate {

void initratcstate(ratcstatetype& rcstate, ratcurves& ratcs);
void allocateratcstate(ratcstatetype& rcstate, int numcurves);
void deallocateratcstate(ratcstatetype& rcstate);

// Brings the flows to the levels, one for each curve.
void updateratcstate(ratcstatetype& rcstate, View1<const double> curveswsel);

} // namespace ratingcurvestate
} // namespace surface
