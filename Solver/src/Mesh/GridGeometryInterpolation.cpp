/*
 * Turns values at faces and nodes into values at a point, either on a face or inside a cell. On a
 * face, the weight picks the half and its node, and a cell's place around that node picks the
 * cell's own value. Inside a cell, the shares are computed first, from one walk over the cell's
 * triangles, and then passed to an interpolating function that sums share times value. Shares and
 * values must follow the same counter-clockwise order, so shares belong to the cell and point they
 * were computed for.
 */
#include "Solver/src/Mesh/GridGeometryInterpolation.h"

#include <algorithm>
#include <cmath>

namespace surface::gridgeometry {

namespace {

// The half of a face that holds the point; exactly in the middle, no node counts.
struct halfface {
  int node = 0;
  double tonode = 0; // how far the point lies from there, as a share of the face
  double tomiddle = 0;

  // The two distances add up to 0.5, so twice them are weights with a sum of 1. At weight 0.2 the
  // tail is 0.2 away and the middle 0.3, which gives 0.4 of the middle's value and 0.6 of the
  // tail's.
  double operator()(double middle, double atnode) const { return 2 * (tonode * middle + tomiddle * atnode); }
};

halfface gethalfface(const gridgeomtype& gridgeom, int face, double weight)
{
  if (weight == 0.5) return {};
  if (weight < 0.5) return {gridgeom.facetnode(face), weight, 0.5 - weight};
  return {gridgeom.facehnode(face), 1 - weight, weight - 0.5};
}

// A point on a face as one cell sees it.
struct sidepoint {
  int side, face, place;
  halfface half;

  sidepoint(const gridgeomtype& gridgeom, int cell, int face, double weight)
      : side(gridgeom.facelcell(face) == cell ? 1 : 2), face(face), half(gethalfface(gridgeom, face, weight))
  {
    place = half.node > 0 ? placearoundnode(gridgeom, cell, half.node) : 0;
  }
  double operator()(View2<const double> facevalues, View2<const double> nodevalues) const
  {
    const double middle = facevalues(side, face);
    // Without a place the cell has no value of its own at the node, so the whole half takes the
    // value of the middle.
    return place > 0 ? half(middle, nodevalues(place, half.node)) : middle;
  }
};

// Sum of value(i) with these shares.
template <class Value>
double weightedsum(int num, View1<const double> coords, const Value& value)
{
  double sum = 0;
  for (int i = 1; i <= num; ++i) sum += coords(i) * value(i);
  return sum;
}

// Calls take(i, area) for every face of the cell, with twice the area of the triangle between face and point:
// positive for a point on the inner side.
template <class Take>
void eachtriangle(const gridgeomtype& gridgeom, int cell, double locx, double locy, const Take& take)
{
  const auto dxs = getccwfacedxsaroundcell(gridgeom, cell);
  const auto dys = getccwfacedysaroundcell(gridgeom, cell);
  // The point is kept relative to the start of face i, so it moves back by one edge in each step.
  // In a unit square with the point at (0.25, 0.5) the areas are 0.5, 0.75, 0.5 and 0.25, together
  // twice that of the square.
  for (int i = 1; i <= dys.size(); ++i) {
    take(i, dxs(i) * locy - locx * dys(i));
    locx -= dxs(i);
    locy -= dys(i);
  }
}

void normalise(View1<double> coords)
{
  double total = 0;
  for (const double share : coords) total += share;
  // A total of 0 or less leaves the shares as they were, since dividing by it would give no finite
  // result or turn their signs.
  if (total > 0)
    for (double& share : coords) share /= total;
}

} // namespace

double lininterpface(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues)
{
  return (1 - weight) * nodevalues(gridgeom.facetnode(face)) + weight * nodevalues(gridgeom.facehnode(face));
}

void lininterpface2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues1,
                    View1<const double> nodevalues2, double& faceval1, double& faceval2)
{
  faceval1 = lininterpface(gridgeom, face, weight, nodevalues1);
  faceval2 = lininterpface(gridgeom, face, weight, nodevalues2);
}

double neglininterpface(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues)
{
  return -lininterpface(gridgeom, face, weight, nodevalues);
}

void neglininterpface2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues1,
                       View1<const double> nodevalues2, double& faceval1, double& faceval2)
{
  faceval1 = neglininterpface(gridgeom, face, weight, nodevalues1);
  faceval2 = neglininterpface(gridgeom, face, weight, nodevalues2);
}

double pwlininterpfacel(const gridgeomtype& gridgeom, int face, double weight, View1<const double> facevalues,
                        View1<const double> nodevalues)
{
  const halfface half = gethalfface(gridgeom, face, weight);
  return half.node > 0 ? half(facevalues(face), nodevalues(half.node)) : facevalues(face);
}

void pwlininterpfacel2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> facevalues1,
                       View1<const double> facevalues2, View1<const double> nodevalues1,
                       View1<const double> nodevalues2, double& faceval1, double& faceval2)
{
  faceval1 = pwlininterpfacel(gridgeom, face, weight, facevalues1, nodevalues1);
  faceval2 = pwlininterpfacel(gridgeom, face, weight, facevalues2, nodevalues2);
}

double pwlininterpface(const gridgeomtype& gridgeom, int cell, int face, double weight,
                       View2<const double> facevalues, View2<const double> nodevalues)
{
  return sidepoint(gridgeom, cell, face, weight)(facevalues, nodevalues);
}

void pwlininterpface2(const gridgeomtype& gridgeom, int cell, int face, double weight,
                      View2<const double> facevalues1, View2<const double> facevalues2,
                      View2<const double> nodevalues1, View2<const double> nodevalues2, double& faceval1,
                      double& faceval2)
{
  // Built once for both fields, so that the cell's place around the node is looked up once.
  const sidepoint point(gridgeom, cell, face, weight);
  faceval1 = point(facevalues1, nodevalues1);
  faceval2 = point(facevalues2, nodevalues2);
}

double pwlininterpnode(const gridgeomtype& gridgeom, int cell, int node, View2<const double> nodevalues)
{
  const int place = placearoundnode(gridgeom, cell, node);
  return place > 0 ? nodevalues(place, node) : 0;
}

void pwlininterpnode2(const gridgeomtype& gridgeom, int cell, int node, View2<const double> nodevalues1,
                      View2<const double> nodevalues2, double& nodeval1, double& nodeval2)
{
  const int place = placearoundnode(gridgeom, cell, node);
  // The outputs keep what they held, so a caller must set them beforehand if the cell may not be
  // around the node.
  if (place == 0) return;
  nodeval1 = nodevalues1(place, node);
  nodeval2 = nodevalues2(place, node);
}

double avgnodefromfaces(const gridgeomtype& gridgeom, int node, View1<const double> facevalues)
{
  const auto faces = getccwfacesaroundnode(gridgeom, node);
  double sum = 0;
  for (const int face : faces) sum += facevalues(face);
  // Needs at least one face: a node without faces gives 0 / 0.
  return sum / faces.size();
}

void avgnodefromfaces2(const gridgeomtype& gridgeom, int node, View1<const double> facevalues1,
                       View1<const double> facevalues2, double& nodeavg1, double& nodeavg2)
{
  nodeavg1 = avgnodefromfaces(gridgeom, node, facevalues1);
  nodeavg2 = avgnodefromfaces(gridgeom, node, facevalues2);
}

Array1<double> barycoords(const gridgeomtype& gridgeom, int cell, double locx, double locy)
{
  Array1<double> coords(getnumfacesaroundcell(gridgeom, cell));
  computebarycoords(gridgeom, cell, locx, locy, coords);
  return coords;
}

// A node's share is the area of the corner there times those of the triangles over all faces that don't meet
// in it. Areas are taken over that of the cell.
void computebarycoords(const gridgeomtype& gridgeom, int cell, double locx, double locy, View1<double> coords)
{
  const auto dxs = getccwfacedxsaroundcell(gridgeom, cell);
  const auto dys = getccwfacedysaroundcell(gridgeom, cell);
  // Keeps the products free of units. It enters all shares equally often and so cancels when they
  // are normalised.
  const double areainv = gridgeom.cellainv(cell);
  const int num = dys.size();
  // Face i starts at node i, so the corner there lies between face i and the one before, which for
  // the first node is the last face. The cross product is negative where the cell bends inwards.
  for (int i = 1, before = num; i <= num; before = i++)
    coords(i) = (dxs(before) * dys(i) - dxs(i) * dys(before)) * areainv;
  // Multiplying by the areas away from a node, rather than dividing by those next to it, keeps the
  // shares finite on a face: its area is 0 there, which leaves just its two end nodes. In a unit
  // square at (0.25, 0.5) the shares come to 0.375, 0.125, 0.125 and 0.375.
  eachtriangle(gridgeom, cell, locx, locy, [&](int face, double area) {
    const int next = face < num ? face + 1 : 1;
    for (int i = 1; i <= num; ++i)
      if (i != face && i != next) coords(i) *= area * areainv;
  });
  normalise(coords.part(1, num));
}

double baryinterpcell(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                      View1<const double> nodevalues)
{
  return baryinterpnodes(gridgeom, getccwnodesaroundcell(gridgeom, cell), coords, nodevalues);
}

double baryinterpnodes(const gridgeomtype&, View1<const int> nodes, View1<const double> coords,
                       View1<const double> nodevalues)
{
  return weightedsum(nodes.size(), coords, [&](int i) { return nodevalues(nodes(i)); });
}

double baryinterpnodesindexed(const gridgeomtype&, View1<const int> nodes,
                              View1<const std::uint16_t> ccwindices, View1<const double> coords,
                              View2<const double> nodevalues)
{
  return weightedsum(nodes.size(), coords, [&](int i) { return nodevalues(ccwindices(i), nodes(i)); });
}

// Needs at least two nodes, and results that don't overlap the input, which spare still reads
// after nodes have given. The sum is kept, as a face takes what its two nodes lose. Two nodes with
// 0.3 and 0.7 end with 0 and 0.4, and their face with 0.6, just as pwlininterpfacel weighs them at
// 0.7.
void combinedcoords(View1<const double> ininodecoords, View1<double> resnodecoords,
                    View1<double> resfacecoords)
{
  const int num = ininodecoords.size();
  const bool isring = num > 2;
  // What node i can spare for the face to its neighbour: it shares between its two faces as the neighbours'
  // weights tell.
  const auto spare = [&](int i, int neighbour, int other) {
    if (!isring) return ininodecoords(i);
    const double both = ininodecoords(neighbour) + ininodecoords(other);
    // The parts for the two neighbours add up to the node's whole share, so giving both away takes
    // it down to 0 and, but for rounding, no further.
    return both > 0 ? ininodecoords(i) * ininodecoords(neighbour) / both : 0;
  };
  const auto around = [&](int i) { return i < 1 ? i + num : i > num ? i - num : i; };

  std::copy(ininodecoords.begin(), ininodecoords.end(), resnodecoords.begin());
  // Two nodes have one face between them; a second pass would give away the same shares twice.
  for (int j = 1; j <= (isring ? num : 1); ++j) {
    const int k = around(j + 1);
    // The smaller of the two offers, so that both ends can afford it. Three equal shares of 1/3
    // offer 1/6 each way: the nodes end at 0 and each face at 1/3.
    const double given = std::min(spare(j, k, around(j - 1)), spare(k, j, around(k + 1)));
    resnodecoords(j) -= given;
    resnodecoords(k) -= given;
    resfacecoords(j) = 2 * given;
  }
}

Array1<double> facecoords(const gridgeomtype& gridgeom, int cell, double locx, double locy)
{
  Array1<double> coords(getnumfacesaroundcell(gridgeom, cell));
  computefacecoords(gridgeom, cell, locx, locy, coords);
  return coords;
}

void computefacecoords(const gridgeomtype& gridgeom, int cell, double locx, double locy, View1<double> coords)
{
  constexpr double onface = 1.0e-10;
  const auto dxs = getccwfacedxsaroundcell(gridgeom, cell);
  const auto dys = getccwfacedysaroundcell(gridgeom, cell);
  const View1<double> shares = coords.part(1, dys.size());
  int touched = 0;
  eachtriangle(gridgeom, cell, locx, locy, [&](int i, double area) {
    shares(i) = area;
    touched += area < onface;
  });
  // Close to a face the division below would run towards infinity, so the touched faces split the
  // whole evenly. At a corner of a square, two faces are touched and get 0.5 each.
  if (touched > 0) {
    for (double& share : shares) share = share < onface ? 1.0 / touched : 0;
    return;
  }
  // Twice the area is length times distance, so the squared length over it is length over
  // distance. In a unit square at (0.25, 0.5) this gives 2, 1.33, 2 and 4 before they are
  // normalised.
  for (int i = 1; i <= shares.size(); ++i) shares(i) = (dxs(i) * dxs(i) + dys(i) * dys(i)) / shares(i);
  normalise(shares);
}

double faceinterpcell(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                      View1<const double> facevalues)
{
  return faceinterpfaces(gridgeom, getccwfacesaroundcell(gridgeom, cell), coords, facevalues);
}

double faceinterpfaces(const gridgeomtype&, View1<const int> faces, View1<const double> coords,
                       View1<const double> facevalues)
{
  return weightedsum(faces.size(), coords, [&](int i) { return facevalues(faces(i)); });
}

double faceinterpcelloriented(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                              View2<const double> facevalueslr)
{
  return faceinterpfacesoriented(gridgeom, getccwfacesaroundcell(gridgeom, cell),
                                 getccwfaceoriensaroundcell(gridgeom, cell), coords, facevalueslr);
}

double faceinterpfacesoriented(const gridgeomtype&, View1<const int> faces, View1<const std::int8_t> oriens,
                               View1<const double> coords, View2<const double> facevalueslr)
{
  return weightedsum(faces.size(), coords,
                     [&](int i) { return facevalueslr(oriens(i) > 0 ? 1 : 2, faces(i)); });
}

double faceinterpfacesindexed(const gridgeomtype&, View1<const int> faces, View1<const std::int8_t> lrindices,
                              View1<const double> coords, View2<const double> facevalueslr)
{
  return weightedsum(faces.size(), coords, [&](int i) { return facevalueslr(lrindices(i), faces(i)); });
}

void computefacecoordinate(const gridgeomtype& gridgeom, int k, double& fx, double& fy)
{
  // Taken on the straight line between the nodes, even where facelength is greater because the
  // face winds.
  fx = 0.5 * (gridgeom.nodex(gridgeom.facetnode(k)) + gridgeom.nodex(gridgeom.facehnode(k)));
  fy = 0.5 * (gridgeom.nodey(gridgeom.facetnode(k)) + gridgeom.nodey(gridgeom.facehnode(k)));
}

double computefacedistancetoface(const gridgeomtype& gridgeom, int k1, int k2)
{
  double fx1, fy1, fx2, fy2;
  computefacecoordinate(gridgeom, k1, fx1, fy1);
  computefacecoordinate(gridgeom, k2, fx2, fy2);
  return std::sqrt((fx2 - fx1) * (fx2 - fx1) + (fy2 - fy1) * (fy2 - fy1));
}

} // namespace surface::gridgeometry
