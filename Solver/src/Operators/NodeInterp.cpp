/*
 * Takes values from cells or faces to nodes as weighted means. The simple procedures give one
 * value for each node. The others give one velocity for each cell around the node, stored by the
 * cell's place in the counterclockwise ring: averageregions walks the faces, cuts the ring where a
 * rule says so and gives all cells of a region the same mean. The three rules differ only in the
 * weight of a face and in which faces cut, and averageall runs any of them over the nodes.
 */
#include "Solver/src/Operators/NodeInterp.h"

#include "Solver/src/Mesh/FaceLoops.h"

namespace surface::nodeinterp {

namespace {

// Gathers the weighted sums of one region. The order is add, then finish once, then store; before
// finish, u and v are sums and not means.
struct weightedmean {
  View2<const double> faceulr;
  View2<const double> facevlr;
  double weight = 0;
  double u = 0;
  double v = 0;

  void add(int face, int side, double share)
  {
    weight += share;
    u += share * faceulr(side, face);
    v += share * facevlr(side, face);
  }
  // Halves the share, so that a face inside a region weighs as much in total as a face at its
  // edge, of which only one side is added.
  void addboth(int face, double share)
  {
    add(face, 1, 0.5 * share);
    add(face, 2, 0.5 * share);
  }
  void finish()
  {
    // Without weight the sums are not divided, so a region whose shares are all 0 gets zero
    // velocity and not NaN.
    if (!(weight > 0)) return;
    u /= weight;
    v /= weight;
  }
  void store(View2<double> nodeu, View2<double> nodev, int slot, int i) const
  {
    nodeu(slot, i) = u;
    nodev(slot, i) = v;
  }
};

// The faces that divide, and the two outer faces of an open fan, cut the cells around node i into regions.
// The cells of a region share its mean. Face p lies between the cells p and p + 1.
template <class Weight, class Divides>
void averageregions(const gridgeomtype& gridgeom, bool open, const weightedmean& none, View2<double> nodeu,
                    View2<double> nodev, int i, const Weight& weight, const Divides& divides)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundnode(gridgeom, i);
  const View1<const int> cells = gridgeometry::getccwcellsaroundnode(gridgeom, i);
  const int count = faces.size();
  // A node with fewer than two faces keeps the entries it had.
  if (count < 2) return;
  // Wraps from the last face to the first, which matters for closed rings; an open fan stops at
  // its last face before wrapping.
  const auto next = [&](int p) { return p < count ? p + 1 : 1; };
  const auto cuts = [&](int p) { return divides(faces(p)) || (open && (p == 1 || p == count)); };
  const auto addside = [&](weightedmean& mean, int face, int cell) {
    // Picks the side of the face that looks into the given cell, so nothing from across a cut
    // enters the mean.
    mean.add(face, gridgeom.facelcell(face) == cell ? 1 : 2, weight(face));
  };

  // An open fan is cut at face 1, so first is 1 there. Finding no cut means a closed ring in one
  // region, with as many cells as faces.
  int first = 1;
  while (first <= count && !cuts(first)) ++first;
  if (first > count) {
    weightedmean mean = none;
    for (const int face : faces) mean.addboth(face, weight(face));
    mean.finish();
    for (int slot = 1; slot <= count; ++slot) mean.store(nodeu, nodev, slot, i);
    return;
  }

  // Each pass handles the cells from start + 1 to end, between two cutting faces. In a closed ring
  // of four with cuts at 2 and 4, the first pass takes cells 3 and 4 from one side of face 2, both
  // sides of face 3 and one side of face 4; the second takes cells 1 and 2.
  int start = first;
  do {
    weightedmean mean = none;
    int end = next(start);
    // Cell end is the first one past face start. At the second addside, end has moved on to the
    // closing cut, and its cell is the last one before that face.
    addside(mean, faces(start), cells(end));
    for (; !cuts(end); end = next(end)) mean.addboth(faces(end), weight(faces(end)));
    addside(mean, faces(end), cells(end));
    mean.finish();

    // The boundary cells at both ends of a fan take after their neighbours.
    if (open && start == 1) mean.store(nodeu, nodev, 1, i);
    // An open fan has one cell more than faces, hence the slot count + 1.
    if (open && end == count) mean.store(nodeu, nodev, count + 1, i);
    // Tests at the end, because with a single cut in a closed ring start equals end from the
    // outset and still every cell must be filled. With the cut at 2 of 4, the slots run 3, 4, 1,
    // 2. It leaves start at the cut where the next region begins.
    do {
      start = next(start);
      mean.store(nodeu, nodev, start, i);
    } while (start != end);
  } while (start != (open ? count : first));
}

// The rule is a template argument of one function type, so the three rules must keep the same
// parameters, even where one does not read them all.
template <nodeaverage* average, class... Arguments>
void averageall(bool useprt, const gridprtgeomtype* prtgrid, const gridgeomtype& gridgeom,
                Arguments... arguments)
{
  foreachnode(gridgeom, useprt, prtgrid, [&](int i) { average(gridgeom, arguments..., i); });
}

} // namespace

void computenodeinterpfromwetcellsall(const gridgeomtype& gridgeom, View1<const double> cellval,
                                      View1<const double> cellvol, View1<double> nodeval, bool useprt,
                                      const gridprtgeomtype* prtgrid)
{
  foreachnode(gridgeom, useprt, prtgrid,
              [&](int i) { computenodeinterpfromwetcellsnode(gridgeom, cellval, cellvol, nodeval, i); });
}

void computenodeinterpfromwetcellsnode(const gridgeomtype& gridgeom, View1<const double> cellval,
                                       View1<const double> cellvol, View1<double> nodeval, int i)
{
  // Small enough to vanish beside a wet cell: with an area of 100 that one weighs 0.01, and the
  // dry share is lost in rounding. If all are dry, the equal weights give the plain mean, so 2 and
  // 4 yield 3.
  constexpr double dryweight = 1.0e-20;
  double sum = 0, weights = 0;
  for (const int j : gridgeometry::getccwcellsaroundnode(gridgeom, i)) {
    // Cells numbered above mi take no part.
    if (j > gridgeom.mi) continue;
    const double weight = cellvol(j) > 1.0e-30 ? gridgeom.cellainv(j) : dryweight;
    sum += weight * cellval(j);
    weights += weight;
  }
  // The lower limit keeps a node without any such cell at 0 instead of dividing 0 by 0.
  nodeval(i) = sum / atleast(weights, dryweight);
}

void computenodeinterpfromfacesavgall(const gridgeomtype& gridgeom, View1<const double> faceval,
                                      View1<double> nodeval, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachnode(gridgeom, useprt, prtgrid,
              [&](int i) { computenodeinterpfromfacesavgnode(gridgeom, faceval, nodeval, i); });
}

void computenodeinterpfromfacesavgnode(const gridgeomtype& gridgeom, View1<const double> faceval,
                                       View1<double> nodeval, int i)
{
  double sum = 0, weights = 0;
  for (const int k : gridgeometry::getccwfacesaroundnode(gridgeom, i)) {
    // Short faces count more: with lengths 10 and 20 and values 3 and 6, the result is (0.3 + 0.3)
    // / 0.15 = 4.
    sum += gridgeom.facelengthinv(k) * faceval(k);
    weights += gridgeom.facelengthinv(k);
  }
  nodeval(i) = sum / atleast(weights, 1.0e-20);
}

void computenodeinterpfromfacesimple(const gridgeomtype& gridgeom, View1<const double> faceu,
                                     View1<const double> facev, View1<double> nodeu, View1<double> nodev,
                                     bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachnode(gridgeom, useprt, prtgrid,
              [&](int i) { avgonesimplenode(gridgeom, faceu, facev, nodeu, nodev, i); });
}

void avgonesimplenode(const gridgeomtype& gridgeom, View1<const double> faceu, View1<const double> facev,
                      View1<double> nodeu, View1<double> nodev, int i)
{
  // Both components use the same weights, so together they are the mean of the face vectors.
  computenodeinterpfromfacesavgnode(gridgeom, faceu, nodeu, i);
  computenodeinterpfromfacesavgnode(gridgeom, facev, nodev, i);
}

void avgonewetnode(const gridgeomtype& gridgeom, View1<const double> areafaces,
                   View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                   View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, int i)
{
  // Only faces without area cut the ring. They still weigh by inverse length, so a cell between
  // two of them takes the mean of their values on its own side.
  averageregions(gridgeom, isnodebdry(i), {faceulr, facevlr}, nodeu, nodev, i, gridgeom.facelengthinv,
                 [&](int k) { return areafaces(k) <= 0; });
}

void avgonewetareanode(const gridgeomtype& gridgeom, View1<const double> areafaces,
                       View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                       View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, int i)
{
  // Area over length, so deep faces lead the mean. A face of area 0 cuts and also weighs nothing,
  // which leaves a cell between two such faces with zero velocity.
  const auto depth = [&](int k) { return areafaces(k) * gridgeom.facelengthinv(k); };
  averageregions(gridgeom, isnodebdry(i), {faceulr, facevlr}, nodeu, nodev, i, depth,
                 [&](int k) { return areafaces(k) <= 0; });
}

void avgonenode(const gridgeomtype& gridgeom, View1<const double>, View1<const std::uint8_t> isnodebdry,
                View2<const double> faceulr, View2<const double> facevlr, View2<double> nodeu,
                View2<double> nodev, int i)
{
  // With a cut at each face every region is a single cell, which takes the mean of its two faces
  // at the node, each on the cell's own side.
  averageregions(gridgeom, isnodebdry(i), {faceulr, facevlr}, nodeu, nodev, i, gridgeom.facelengthinv,
                 [](int) { return true; });
}

void computeinterpwetnodes(const gridgeomtype& gridgeom, View1<const double> areafaces,
                           View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                           View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                           const gridprtgeomtype* prtgrid)
{
  averageall<avgonewetnode>(useprt, prtgrid, gridgeom, areafaces, isnodebdry, faceulr, facevlr, nodeu, nodev);
}

void computeinterpwetareanodes(const gridgeomtype& gridgeom, View1<const double> areafaces,
                               View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                               View2<const double> facevlr, View2<double> nodeu, View2<double> nodev,
                               bool useprt, const gridprtgeomtype* prtgrid)
{
  averageall<avgonewetareanode>(useprt, prtgrid, gridgeom, areafaces, isnodebdry, faceulr, facevlr, nodeu,
                                nodev);
}

void computenodeinterpfromfacevellr(const gridgeomtype& gridgeom, View1<const double> areafaces,
                                    View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                                    View2<const double> facevlr, View2<double> nodeu, View2<double> nodev,
                                    bool useprt, const gridprtgeomtype* prtgrid)
{
  averageall<avgonenode>(useprt, prtgrid, gridgeom, areafaces, isnodebdry, faceulr, facevlr, nodeu, nodev);
}

} // namespace surface::nodeinterp
