// How fast a suspended load travels, over the mean speed of the water: 0.4 to 1, since most of it is near the
// bed. The velocity's profile is logarithmic; zap is its roughness length over the depth.
#pragma once

#include "Common/src/Arrays.h"

namespace surface::sedadvcoeffmodule {

// Both axes are uniform. The second holds the Peclet number phip of an exponential profile of the
// concentration, or the Rouse number r.
struct advectiontable {
  static constexpr double zap0 = 0.0001, dzap = 0.0001;
  static constexpr int nzap = 120;
  double s0, ds;
  int ns;
  Array2<double> betas_table;
};

// Each builds its table at the first call, and answers it.
const advectiontable& initsedadvcoeffsusexponential();
const advectiontable& initsedadvcoeffsusrouse();

// Bilinear; beyond an axis the edge's value goes on.
double interpsedadvcoefflogexp(double zap, double phip);
double interpsedadvcoefflogrouse(double zap, double r);

// With integrals in place of the table's sums, which lie up to 0.07 lower.
double computesedadvcoefflogexp(double zap, double phip);

} // namespace surface::sedadvcoeffmodule
