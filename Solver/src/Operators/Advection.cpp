#include "Solver/src/Operators/Advection.h"

#include "Solver/src/Mesh/GridGeometryInterpolation.h"

#include <cmath>

namespace surface::advection {

namespace {

constexpr double slowest = 1.0e-6; // ft/s
constexpr double nearby = 1.0e-6;  // as a share of a face's length, or as an angle

double signedsquare(double x) { return x * std::abs(x); }

// One straight piece of a track.
struct piece {
  outlinepoint start;
  double nu;
  double nv;
  int cell = 0;
  outlinepoint end = start;
  double time = 0; // from start to end; 0 when there is no way through the cell

  double speed2() const { return nu * nu + nv * nv; }
  // Does the piece cross a line with this normal, by more than rounding?
  bool crosses(double nx, double ny) const
  {
    return signedsquare(nx * nu + ny * nv) > nearby * nearby * speed2();
  }
};

// Along the face, the left cell.
int cellfromface(const gridgeomtype& gridgeom, const piece& way)
{
  const int k = way.start.face;
  return way.crosses(gridgeom.facenormx(k), gridgeom.facenormy(k)) ? gridgeom.facercell(k)
                                                                   : gridgeom.facelcell(k);
}

// The cell between the two faces that the piece doesn't cross outwards. Without one, the first cell of the
// node, which at the boundary lies outside.
int cellfromnode(const gridgeomtype& gridgeom, const piece& way)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundnode(gridgeom, way.start.node);
  const View1<const int> cells = gridgeometry::getccwcellsaroundnode(gridgeom, way.start.node);
  const auto leaves = [&](int cell, int k) {
    const double outward = gridgeom.facelcell(k) == cell ? 1 : -1;
    return way.crosses(outward * gridgeom.facenormx(k), outward * gridgeom.facenormy(k));
  };
  const int count = faces.size();
  for (int p = count < cells.size() ? count - 1 : count; p >= 1; --p) {
    const int next = p < count ? p + 1 : 1, cell = cells(next);
    if (!leaves(cell, faces(p)) && !leaves(cell, faces(next))) return cell;
  }
  return cells(1);
}

// Finds where and when the piece leaves its cell.
void advtrack(const gridgeomtype& gridgeom, piece& way)
{
  const View1<const int> nodes = gridgeometry::getccwnodesaroundcell(gridgeom, way.cell);
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, way.cell);
  const View1<const double> x = gridgeom.nodex, y = gridgeom.nodey;
  // The start counts from a node beside it: map coordinates have too few digits.
  const int origin = way.start.node ? way.start.node : gridgeom.facetnode(way.start.face);
  const int head = way.start.node ? origin : gridgeom.facehnode(way.start.face);
  const double locx = way.start.weight * (x(head) - x(origin));
  const double locy = way.start.weight * (y(head) - y(origin));
  const double speed2 = way.speed2();

  for (int i = 1; i <= nodes.size(); ++i) {
    const int from = nodes(i), to = nodes(i < nodes.size() ? i + 1 : 1);
    const double dx = x(to) - x(from), dy = y(to) - y(from), length2 = dx * dx + dy * dy;
    const double px = x(origin) - x(from) + locx, py = y(origin) - y(from) + locy;
    const double cross = dx * way.nv - dy * way.nu;
    double share, time; // where on the face, from 0 to 1, and when
    if (cross * cross > nearby * nearby * speed2 * length2) {
      share = (px * way.nv - py * way.nu) / cross;
      if (!(share > -nearby && share < 1 + nearby)) continue;
      time = (px * dy - py * dx) / cross;
    } else {
      const double along = dx * px + dy * py;
      if (along * along < (1 - nearby * nearby) * length2 * (px * px + py * py)) continue;
      const double wholeface = (dx * way.nu + dy * way.nv) / speed2;
      share = wholeface > 0 ? 1 : 0;
      time = (share - along / length2) * wholeface;
    }
    if (!(signedsquare(time) * speed2 > nearby * nearby * length2)) continue;

    if (share < nearby || share > 1 - nearby)
      way.end = {.node = share < 0.5 ? from : to};
    else
      way.end = {.face = faces(i), .weight = gridgeom.facelcell(faces(i)) == way.cell ? share : 1 - share};
    way.time = time;
    return;
  }
}

// The pieces that follow one which ends on a face, or at a node.
piece advtracktowardsedge(const advectiontype& advect, const outlinepoint& point)
{
  double nu, nv;
  gridgeometry::neglininterpface2(*advect.gridgeom, point.face, point.weight, advect.nodeutrk,
                                  advect.nodevtrk, nu, nv);
  return {point, nu, nv};
}
piece advtracktowardsnode(const advectiontype& advect, const outlinepoint& point)
{
  return {point, -advect.nodeutrk(point.node), -advect.nodevtrk(point.node)};
}

trackfoot follow(const advectiontype& advect, piece way, double& timeleft)
{
  const gridgeomtype& gridgeom = *advect.gridgeom;
  while (way.speed2() >= slowest * slowest) {
    way.cell = way.start.node ? cellfromnode(gridgeom, way) : cellfromface(gridgeom, way);
    if (!advect.iscellbdry(way.cell)) advtrack(gridgeom, way);
    if (way.time == 0) return {way.cell, way.start, way.start, 0};
    if (!(timeleft >= way.time)) return {way.cell, way.start, way.end, std::exchange(timeleft, 0) / way.time};
    timeleft -= way.time;
    way = way.end.node ? advtracktowardsnode(advect, way.end) : advtracktowardsedge(advect, way.end);
  }
  return {};
}

} // namespace

void initadvectiongeom(advectiontype& advect, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  allocateadvection(advect);
  advect.gridgeom = &gridgeom;
  advect.iscellbdry = bdrygeom.iscellbdry;
}

void initadvectionvels(advectiontype& advect, View1<const double> nodeutrk, View1<const double> nodevtrk)
{
  advect.nodeutrk = nodeutrk;
  advect.nodevtrk = nodevtrk;
}

trackfoot advfromedge(const advectiontype& advect, int face, double weight, double& timeleft, double nu,
                      double nv)
{
  return follow(advect, {{.face = face, .weight = weight}, nu, nv}, timeleft);
}

trackfoot advfromnode(const advectiontype& advect, int node, double& timeleft, double nu, double nv)
{
  return follow(advect, {{.node = node}, nu, nv}, timeleft);
}

} // namespace surface::advection
