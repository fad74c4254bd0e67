// Polygons by their vertices in order, the last joined to the first: vertex(i) answers the i-th, from 1 to
// num.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

namespace surface::gridgeometry {

// Visits the triangles between the first vertex and every edge, with twice the signed area and, seen from the
// first vertex, the centroid of each.
template <class Vertex, class Visitor>
void visittriangles(int num, Vertex vertex, Visitor visit)
{
  if (num < 3) return;
  const gridpoint first = vertex(1);
  const auto fromfirst = [&](int i) {
    const gridpoint point = vertex(i);
    return gridpoint{point.x - first.x, point.y - first.y};
  };
  gridpoint last = fromfirst(2);
  for (int i = 3; i <= num; ++i) {
    const gridpoint next = fromfirst(i);
    visit(last.x * next.y - last.y * next.x, gridpoint{(last.x + next.x) / 3, (last.y + next.y) / 3});
    last = next;
  }
}

// Positive counter-clockwise.
template <class Vertex>
double polygonarea(int num, Vertex vertex)
{
  double sum = 0;
  visittriangles(num, vertex, [&](double area, gridpoint) { sum += area; });
  return 0.5 * sum;
}

// The mean of the vertices when there are fewer than three.
template <class Vertex>
gridpoint polygoncentroid(int num, Vertex vertex)
{
  gridpoint sum;
  if (num < 3) {
    for (int i = 1; i <= num; ++i) sum = {sum.x + vertex(i).x, sum.y + vertex(i).y};
    return {sum.x / num, sum.y / num};
  }
  double total = 0;
  visittriangles(num, vertex, [&](double area, gridpoint centroid) {
    sum = {sum.x + centroid.x * area, sum.y + centroid.y * area};
    total += area;
  });
  return {vertex(1).x + sum.x / total, vertex(1).y + sum.y / total};
}

// polygonarea and polygoncentroid for vertices in arrays.
double area(View1<const double> arrayx, View1<const double> arrayy);
gridpoint computepolycentroid(View1<const double> arrayx, View1<const double> arrayy);

// Where the line through points 1 and 2 crosses the line through points 3 and 4.
gridpoint lineintersection(double p1x, double p1y, double p2x, double p2y, double p3x, double p3y, double p4x,
                           double p4y);
// Half the difference between the next and the last value of a closed ring; 0 with fewer than three.
void edged(View1<const double> array, View1<double> darray);
double avgarray(View1<const double> array);

} // namespace surface::gridgeometry
