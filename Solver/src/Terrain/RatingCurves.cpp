/*
 * Turns a water level into a flow by linear interpolation in a table of points. An update finds
 * the interval, stores it in the curve, and only then interpolates, since that step reads the
 * stored interval.
 */
#include "Solver/src/Terrain/RatingCurves.h"

#include "Common/src/Interval.h"

namespace surface::ratingcurves {

void allocateratingcurves(ratcurves& ratcs, int numcurves)
{
  ratcs.rats.allocate(numcurves);
  ratcs.numrcs = ratcs.rats.size();
}

void allocateratingcurve(ratcurve& ratc, int num)
{
  ratc.rath.allocate(num);
  ratc.ratflow.allocate(num);
  ratc.num = ratc.rath.size();
  ratc.npoint = 1;
}

void deallocateratingcurves(ratcurves& ratcs) { ratcs = {}; }

void deallocateratingcurve(ratcurve& ratc) { ratc = {}; }

void rescaleratingcurves(ratcurves& ratcs, double lengthmultiplier)
{
  for (ratcurve& ratc : ratcs.rats) rescaleratingcurve(ratc, lengthmultiplier);
}

void rescaleratingcurve(ratcurve& ratc, double lengthmultiplier)
{
  // Flow is volume per time, so it grows with the cube: a multiplier of 2 turns level 3 into 6 and
  // flow 5 into 40.
  const double cube = lengthmultiplier * lengthmultiplier * lengthmultiplier;
  for (double& level : ratc.rath) level *= lengthmultiplier;
  for (double& flow : ratc.ratflow) flow *= cube;
}

void updateratingcurves(ratcurves& ratcs, View1<const double> wsels, View1<double> rchs,
                        View1<double> rcflows)
{
  for (int i = 1; i <= ratcs.numrcs; ++i) updateratingcurve(ratcs.rats(i), wsels(i), rchs(i), rcflows(i));
}

void updateratingcurve(ratcurve& ratc, double wsel, double& rch, double& rcflow)
{
  if (ratc.num == 0 || wsel == rch) return;
  // Kept even when no interval is found; the old flow then stands.
  rch = wsel;
  const auto& [rath, ratflow, num, npoint] = ratc;
  const int interval = findinterval(rath, num, wsel, npoint);
  if (interval == 0) return;
  ratc.npoint = std::min(interval, num);
  // Below the curve the first flow holds. Above it the last segment is extended: points (1, 10)
  // and (2, 30) give 50 at level 3. A single point has no segment, so its flow holds everywhere.
  if (interval == 1 || num == 1)
    rcflow = ratflow(1);
  else if (interval <= num)
    ratcurveget(ratc, wsel, rcflow);
  else
    rcflow = (ratflow(num) * (wsel - rath(num - 1)) - ratflow(num - 1) * (wsel - rath(num))) /
             (rath(num) - rath(num - 1));
}

void ratcurveget(const ratcurve& ratc, double wsel, double& rcflow)
{
  const int i = ratc.npoint;
  rcflow = interpolate(ratc.ratflow, i, intervalshare(ratc.rath, i, wsel));
}

} // namespace surface::ratingcurves
