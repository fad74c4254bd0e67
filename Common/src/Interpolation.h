// Interpolation of series given at ascending points: piecewise linear, or by Lagrange polynomials. Outside
// the points a series keeps its end value.
#pragma once

#include "Common/src/Arrays.h"

namespace surface::interpolationmodule {

// Each fit finds the weights of the points from `inc` on. The caller keeps `inc` from one query to the next,
// so that rising queries find their place at once; 0 means that no place is known yet.

// The place where np intervals, from point inc on, hold xi.
void computeinterp1dincrement(View1<const double> x, double xi, int& inc, int np);

void fitinterp1dlinear(View1<const double> x, double xi, int& inc, double& fac1, double& fac2);
double evalinterp1dlinear(View1<const double> y, int inc, double fac1, double fac2);
double computeinterp1dlinearsingle(View1<const double> x, View1<const double> y, int& inc, double xi);
void computeinterp1dlineararray1d(View1<const double> x, View1<const double> y, View1<const double> xi,
                                  View1<double> yi);
// Each column of y is a series.
void computeinterp1dlineararray2d(View1<const double> x, View2<const double> y, View1<const double> xi,
                                  View2<double> yi);

// `ni` is the order asked for, `np` the order that the points and the room for the weights `lb` allow.
void fitinterp1dlagrange(View1<const double> x, double xi, View1<double> lb, int ni, int& np, int& k);
double evalinterp1dlagrange(View1<const double> y, int inc, View1<const double> lb, int np);
double computeinterp1dlagrangesingle(View1<const double> x, View1<const double> y, int& inc, double xi,
                                     int nb, int ni);
void computeinterp1dlagrangearray1d(View1<const double> x, View1<const double> y, View1<const double> xi,
                                    View1<double> yi, int nb, int ni);
void computeinterp1dlagrangearray2d(View1<const double> x, View2<const double> y, View1<const double> xi,
                                    View2<double> yi, int nb, int ni);

} // namespace surface::interpolationmodule
