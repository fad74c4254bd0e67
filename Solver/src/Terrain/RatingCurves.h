// Rating curves: the flow through a boundary as a function of its water level.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct ratcurve {
  Array1<double> rath;    // water level of each point, ascending, ft
  Array1<double> ratflow; // flow at each point, ft3/s
  int num = 0;            // points
  int npoint = 0;         // upper point of the interval that the last lookup used
};

// The rating curves of one region.
struct ratcurves {
  Array1<ratcurve> rats;
  int numrcs = 0;
};

namespace ratingcurves {

void allocateratingcurves(ratcurves& ratcs, int numcurves);
void allocateratingcurve(ratcurve& ratc, int num);
void deallocateratingcurves(ratcurves& ratcs);
void deallocateratingcurve(ratcurve& ratc);

void rescaleratingcurves(ratcurves& ratcs, double lengthmultiplier);
void rescaleratingcurve(ratcurve& ratc, double lengthmultiplier);

// The flow of each curve at its level. Callers keep the last level asked (rch) and the flow answered, and a
// level that stays costs one comparison.
void updateratingcurves(ratcurves& ratcs, View1<const double> wsels, View1<double> rchs,
                        View1<double> rcflows);
void updateratingcurve(ratcurve& ratc, double wsel, double& rch, double& rcflow);

// The flow at a level within the interval that ends at the curve's npoint.
void ratcurveget(const ratcurve& ratc, double wsel, double& rcflow);

} // namespace ratingcurves
} // namespace surface
