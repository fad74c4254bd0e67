// Tables and series of points.
#pragma once

#include "Common/src/Arrays.h"
#include "Friction/src/FrictionLibraryInterpolation.h"

namespace surface::sedimentlibrarymodule {

// Drops the points that lie within epsilon of the line through their kept neighbours (Ramer, 1972; Douglas
// and Peucker, 1973). The outputs need room for as many points as there are, and for two at least. Answers
// how many points stay; a single point counts twice.
int ramer_douglas_peucker(View1<const double> px, View1<const double> py, double epsilon, View1<double> rx,
                          View1<double> ry);

// Value at xi on the straight lines through the points; constant beyond both ends.
inline double sed_interpolate_1d_irregular_linear(View1<const double> x, View1<const double> y, double xi)
{
  return frictionlibrarymodule::fric_interp_1d_irreg_lin(x, y, xi);
}

// Value at xi of a table of logarithms whose points have equal steps of ln x. Constant below the first point;
// the last interval goes on beyond the last.
inline double sed_interpolate_1d_regular_log(double logx0, double logdx, View1<const double> logy, double xi)
{
  return frictionlibrarymodule::fric_interp_1d_reg_log(logx0, logdx, logy, xi);
}

} // namespace surface::sedimentlibrarymodule
