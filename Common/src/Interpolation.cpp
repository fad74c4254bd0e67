/*
 * Splits each interpolation in two: a fit finds the place inc and the weights for one xi, and an
 * evaluation applies them to a series. The fits look only at x, so one fit serves all columns of
 * y. The search for the place walks on from the last inc, and bisects if that fails or no place is
 * known. Queries beyond the ends put the whole weight on the end point without a search.
 */
#include "Common/src/Interpolation.h"

#include "Common/src/Log.h"
#include "Common/src/Numbers.h"

#include <algorithm>

namespace surface::interpolationmodule {

namespace {

bool holds(View1<const double> x, double xi, int inc, int np) { return x(inc) <= xi && xi <= x(inc + np); }

void complain(std::string_view kind, View1<const double> x, double xi, int inc, int np)
{
  printline(kind, "Problem calculating starting location of time series");
  printline(" m:   ", x.size());
  printline(" np:  ", np);
  printlist(" x:   ", x);
  printline(" xi:  ", xi);
  printline(" inc: ", inc);
  printline(" x(inc):    ", x(inc));
  printline(" x(inc+np): ", x(inc + np));
}

// One series as a set of series.
template <class T>
View2<T> onecolumn(View1<T> values)
{
  return {values.data(), values.size(), 1};
}

} // namespace

// x must have at least np + 1 points. With np above 1 several places can hold xi, and the one
// found depends on the start: for x = 1, 2, 3, 4, 5 with np = 2 and xi = 3.5, a walk from 1 stops
// at 2, while bisection gives 3.
void computeinterp1dincrement(View1<const double> x, double xi, int& inc, int np)
{
  const int last = x.size() - np;
  const bool isplaceknown = inc >= 1;
  if (isplaceknown) {
    // A place kept from a longer series or a lower order could otherwise reach past the end of x.
    inc = std::min(inc, last);
    while (inc < last && xi > x(inc + np)) ++inc;
    if (holds(x, xi, inc, np)) return;
  }
  inc = 1;
  for (int end = last + 1; end > inc + 1;) {
    const int middle = (inc + end) / 2;
    (xi >= x(middle) ? inc : end) = middle;
  }
  if (holds(x, xi, inc, np)) return;
  if (isplaceknown) complain("WARNING: ", x, xi, inc, np);
  complain("ERROR: ", x, xi, inc, np);
}

void fitinterp1dlinear(View1<const double> x, double xi, int& inc, double& fac1, double& fac2)
{
  const int m = x.size();
  if (xi > x(m)) {
    inc = std::max(m, 2) - 1;
    fac2 = 1;
  } else if (xi < x(1) || m == 1) {
    inc = 1;
    fac2 = 0;
  } else {
    computeinterp1dincrement(x, xi, inc, 1);
    // Between equal points the quotient is no number: the later point counts.
    fac2 = std::max(atmost((xi - x(inc)) / (x(inc + 1) - x(inc)), 1.0), 0.0);
  }
  // For points 10 and 20 and xi = 12.5, fac2 is 0.25 and fac1 is 0.75, so the values 4 and 8 give
  // 5.
  fac1 = 1 - fac2;
}

double evalinterp1dlinear(View1<const double> y, int inc, double fac1, double fac2)
{
  // A series of one point has no inc + 1; its only value then takes both weights.
  return fac1 * y(inc) + fac2 * y(std::min(inc + 1, y.size()));
}

double computeinterp1dlinearsingle(View1<const double> x, View1<const double> y, int& inc, double xi)
{
  double fac1, fac2;
  fitinterp1dlinear(x, xi, inc, fac1, fac2);
  return evalinterp1dlinear(y, inc, fac1, fac2);
}

void computeinterp1dlineararray1d(View1<const double> x, View1<const double> y, View1<const double> xi,
                                  View1<double> yi)
{
  computeinterp1dlineararray2d(x, onecolumn(y), xi, onecolumn(yi));
}

void computeinterp1dlineararray2d(View1<const double> x, View2<const double> y, View1<const double> xi,
                                  View2<double> yi)
{
  double fac1, fac2;
  for (int i = 1, inc = 0; i <= xi.size(); ++i) {
    fitinterp1dlinear(x, xi(i), inc, fac1, fac2);
    for (int j = 1; j <= y.columns(); ++j) yi(i, j) = evalinterp1dlinear(y.column(j), inc, fac1, fac2);
  }
}

void fitinterp1dlagrange(View1<const double> x, double xi, View1<double> lb, int ni, int& np, int& k)
{
  const int m = x.size();
  np = std::min({ni, m - 1, lb.size() - 1});
  lb.fill(0);
  if (xi < x(1)) {
    k = 1;
    lb(1) = 1;
    return;
  }
  if (xi > x(m)) {
    // The last np + 1 points begin here, so weight np + 1 falls on the last value of y.
    k = m - np;
    lb(np + 1) = 1;
    return;
  }
  computeinterp1dincrement(x, xi, k, np);
  const View1<const double> points = x.part(k, k + np);
  if (std::adjacent_find(points.begin(), points.end()) != points.end()) {
    // No polynomial passes through equal points.
    np = 1;
    // The search runs again, since a single interval must now hold xi. With np = 1 the evaluation
    // stops after these two weights.
    fitinterp1dlinear(x, xi, k, lb(1), lb(2));
    return;
  }
  double sum = 0;
  for (int n = 1; n <= np + 1; ++n) {
    // Weight n is 1 at its own point and 0 at the others: points 0, 1, 2 and xi = 0.5 give 0.375,
    // 0.75 and -0.125.
    lb(n) = 1;
    for (int j = 1; j <= np + 1; ++j)
      if (j != n) lb(n) *= (xi - points(j)) / (points(n) - points(j));
    sum += lb(n);
  }
  // The weights add up to 1 but for rounding; the division keeps that error from scaling the
  // result.
  for (double& weight : lb) weight /= sum;
}

double evalinterp1dlagrange(View1<const double> y, int inc, View1<const double> lb, int np)
{
  double sum = 0;
  for (int j = 1; j <= np + 1; ++j) sum += lb(j) * y(inc + j - 1);
  return sum;
}

double computeinterp1dlagrangesingle(View1<const double> x, View1<const double> y, int& inc, double xi,
                                     int nb, int ni)
{
  Array1<double> lb(nb);
  int np;
  fitinterp1dlagrange(x, xi, lb, ni, np, inc);
  return evalinterp1dlagrange(y, inc, lb, np);
}

void computeinterp1dlagrangearray1d(View1<const double> x, View1<const double> y, View1<const double> xi,
                                    View1<double> yi, int nb, int ni)
{
  computeinterp1dlagrangearray2d(x, onecolumn(y), xi, onecolumn(yi), nb, ni);
}

void computeinterp1dlagrangearray2d(View1<const double> x, View2<const double> y, View1<const double> xi,
                                    View2<double> yi, int nb, int ni)
{
  Array1<double> lb(nb);
  int np;
  for (int i = 1, inc = 0; i <= xi.size(); ++i) {
    fitinterp1dlagrange(x, xi(i), lb, ni, np, inc);
    for (int j = 1; j <= y.columns(); ++j) yi(i, j) = evalinterp1dlagrange(y.column(j), inc, lb, np);
  }
}

} // namespace surface::interpolationmodule
