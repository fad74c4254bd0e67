#include "Sediment/src/Formulas/SedimentLibraryInterpolation.h"

#include "Common/src/Numbers.h"

#include <cmath>
#include <vector>

namespace surface::sedimentlibrarymodule {

namespace {

// Distance of a point from the line through two others, or from the point where these coincide.
double perpendicular_distance(double ppx, double ppy, double p1x, double p1y, double p2x, double p2y)
{
  const double dx = p2x - p1x;
  const double dy = p2y - p1y;
  const double length = std::hypot(dx, dy);
  if (length == 0) return std::hypot(ppx - p1x, ppy - p1y);
  return std::abs(dy * (ppx - p1x) - dx * (ppy - p1y)) / length;
}

// The point between the two that lies farthest from their line, or 0 if all lie within epsilon.
int farthestpoint(View1<const double> px, View1<const double> py, int first, int last, double epsilon)
{
  int index = 0;
  double farthest = atleast(epsilon, 0.0);
  for (int i = first + 1; i < last; ++i) {
    const double distance = perpendicular_distance(px(i), py(i), px(first), py(first), px(last), py(last));
    if (distance > farthest) {
      index = i;
      farthest = distance;
    }
  }
  return index;
}

} // namespace

int ramer_douglas_peucker(View1<const double> px, View1<const double> py, double epsilon, View1<double> rx,
                          View1<double> ry)
{
  if (px.empty()) return 0;
  int m = 0;
  const auto keep = [&](int i) {
    ++m;
    rx(m) = px(i);
    ry(m) = py(i);
  };
  keep(1);
  int first = 1;
  std::vector<int> ends{px.size()}; // of the parts that are still to be looked at, the nearest one last
  while (!ends.empty()) {
    if (const int index = farthestpoint(px, py, first, ends.back(), epsilon)) {
      ends.push_back(index);
      continue;
    }
    first = ends.back();
    ends.pop_back();
    keep(first);
  }
  return m;
}

} // namespace surface::sedimentlibrarymodule
