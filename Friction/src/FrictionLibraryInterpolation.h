// Values between the points of a table.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Interval.h"
#include "Common/src/Numbers.h"

#include <cmath>

namespace surface::frictionlibrarymodule {

// On the straight lines through the points, whose x rise; constant beyond both ends.
inline double fric_interp_1d_irreg_lin(View1<const double> x, View1<const double> y, double xi)
{
  const int j = findinterval(x, x.size(), xi, 1);
  if (j == 1) return y(1);
  return j >= 2 && j <= x.size() ? interpolate(y, j, intervalshare(x, j, xi)) : y(x.size());
}

// In a table of two or more logarithms whose points have equal steps of ln x. Constant below the first point;
// the last interval goes on beyond the last.
inline double fric_interp_1d_reg_log(double logx0, double logdx, View1<const double> logy, double xi)
{
  const double logx = xi > std::exp(logx0) ? std::log(xi) : logx0;
  const double steps = (logx - logx0) / logdx; // infinite when xi is
  const int i = int(clamped(std::floor(steps) + 1, 1, logy.size() - 1));
  const double share = steps - (i - 1);
  return std::exp((1 - share) * logy(i) + share * logy(i + 1));
}

} // namespace surface::frictionlibrarymodule
