/*
 * Computes areas, centroids, crossings and differences for vertices held in arrays. Area and
 * centroid hand the arrays to the templates as a function of the vertex number.
 */
#include "Solver/src/Mesh/GridGeometryPolygon.h"

namespace surface::gridgeometry {

double area(View1<const double> arrayx, View1<const double> arrayy)
{
  return polygonarea(arrayx.size(), [&](int i) { return gridpoint{arrayx(i), arrayy(i)}; });
}

gridpoint computepolycentroid(View1<const double> arrayx, View1<const double> arrayy)
{
  return polygoncentroid(arrayx.size(), [&](int i) { return gridpoint{arrayx(i), arrayy(i)}; });
}

gridpoint lineintersection(double p1x, double p1y, double p2x, double p2y, double p3x, double p3y, double p4x,
                           double p4y)
{
  const double s1x = p2x - p1x, s1y = p2y - p1y;
  const double s2x = p4x - p3x, s2y = p4y - p3y;
  // How far along the first line the crossing lies: 0 at point 1, 1 at point 2, and beyond them
  // without limit. Parallel lines make the divisor 0, so the result isn't finite.
  const double t = (s2x * (p1y - p3y) - s2y * (p1x - p3x)) / (s1x * s2y - s2x * s1y);
  return {p1x + t * s1x, p1y + t * s1y};
}

void edged(View1<const double> array, View1<double> darray)
{
  const int num = array.size();
  for (int i = 1; i <= num; ++i) {
    const double next = array(i < num ? i + 1 : 1), last = array(i > 1 ? i - 1 : num);
    // In a ring of 1, 4, 9 the first entry is 0.5 * (4 - 9) = -2.5.
    darray(i) = num < 3 ? 0 : 0.5 * (next - last);
  }
}

double avgarray(View1<const double> array)
{
  double sum = 0;
  for (double value : array) sum += value;
  return sum / array.size();
}

} // namespace surface::gridgeometry
