/*
 * Keeps the last levels and flows of a region's rating curves, and has the curves themselves
 * compute new flows.
 */
#include "Solver/src/Setup/RatingCurveState.h"

#include "Common/src/Numbers.h"

namespace surface::ratingcurvestate {

void initratcstate(ratcstatetype& rcstate, ratcurves& ratcs)
{
  allocateratcstate(rcstate, ratcs.numrcs);
  rcstate.rchstate.fill(unsetnumber);
  // Set after the allocation, which resets this pointer too. The state doesn't own the curves, so
  // they must outlive it.
  rcstate.ratcs = &ratcs;
}

void allocateratcstate(ratcstatetype& rcstate, int numcurves)
{
  deallocateratcstate(rcstate);
  rcstate.rchstate.allocate(numcurves);
  rcstate.rcflowstate.allocate(numcurves);
}

void deallocateratcstate(ratcstatetype& rcstate) { rcstate = {}; }

void updateratcstate(ratcstatetype& rcstate, View1<const double> curveswsel)
{
  ratingcurves::updateratingcurves(*rcstate.ratcs, curveswsel, rcstate.rchstate, rcstate.rcflowstate);
}

} // namespace surface::ratingcurvestate
