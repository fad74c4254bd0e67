#include "Solver/src/Operators/NodeInterp.h"

#include "Common/src/Numbers.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"

namespace surface::nodeinterp {

namespace {

struct weightedmean {
  View1<const double> weights;
  View2<const double> faceulr;
  View2<const double> facevlr;
  double weight = 0;
  double u = 0;
  double v = 0;

  void add(int face, int side, double share = 1)
  {
    weight += share * weights(face);
    u += share * weights(face) * faceulr(side, face);
    v += share * weights(face) * facevlr(side, face);
  }
  void addboth(int face)
  {
    add(face, 1, 0.5);
    add(face, 2, 0.5);
  }
  void store(View2<double> nodeu, View2<double> nodev, int slot, int i) const
  {
    nodeu(slot, i) = weight > 0 ? u / weight : u;
    nodev(slot, i) = weight > 0 ? v / weight : v;
  }
};

} // namespace

void computeinterpwetnodes(const gridgeomtype& gridgeom, View1<const double> areafaces,
                           View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                           View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                           const gridprtgeomtype* prtgrid)
{
  const int count = useprt ? prtgrid->prtn : gridgeom.n;
#pragma omp parallel for schedule(static) if (count > serialitems)
  for (int k = 1; k <= count; ++k)
    avgonewetnode(gridgeom, areafaces, isnodebdry, faceulr, facevlr, nodeu, nodev,
                  useprt ? prtgrid->nodefromprtnode(k) : k);
}

// Dry faces, and the two outer faces of a boundary node, cut the faces around the node into regions.
void avgonewetnode(const gridgeomtype& gridgeom, View1<const double> areafaces,
                   View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                   View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, int i)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundnode(gridgeom, i);
  const View1<const std::int8_t> orientations = gridgeometry::getccwfaceoriensaroundnode(gridgeom, i);
  const bool open = isnodebdry(i);
  const int count = faces.size();
  const auto next = [&](int p) { return p < count ? p + 1 : 1; };
  const auto cuts = [&](int p) { return areafaces(faces(p)) <= 0 || (open && (p == 1 || p == count)); };

  int first = 1;
  while (first <= count && !cuts(first)) ++first;
  if (first > count) {
    weightedmean mean{gridgeom.facelengthinv, faceulr, facevlr};
    for (const int face : faces) mean.addboth(face);
    for (int slot = 1; slot <= count; ++slot) mean.store(nodeu, nodev, slot, i);
    return;
  }

  int start = first;
  do {
    weightedmean mean{gridgeom.facelengthinv, faceulr, facevlr};
    mean.add(faces(start), (3 + orientations(start)) / 2);
    int end = next(start);
    for (; !cuts(end); end = next(end)) mean.addboth(faces(end));
    mean.add(faces(end), (3 - orientations(end)) / 2);

    // The cell behind face p comes p-th around an inner node; an open fan begins with a boundary cell.
    int p = start;
    do {
      mean.store(nodeu, nodev, open ? p + 1 : p, i);
      p = next(p);
    } while (p != end);
    if (open && start == 1) mean.store(nodeu, nodev, 1, i);
    if (open && end == count) mean.store(nodeu, nodev, count + 1, i);
    start = end;
  } while (start != (open ? count : first));
}

} // namespace surface::nodeinterp
