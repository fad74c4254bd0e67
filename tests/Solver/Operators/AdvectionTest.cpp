/*
 * Follows water backwards from the middle of a face through a mesh with uniform velocity and
 * compares where it came from with a straight line. Current sets up the mesh, its boundary and the
 * advection data in that order, then track returns a foot on the outline of a cell and place turns
 * it into coordinates.
 */
#include "Solver/src/Operators/Advection.h"
#include "Solver/src/Mesh/GridGeometryInterpolation.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface;
using gridgeometry::gridpoint;

namespace {

// A mesh with one velocity everywhere.
struct Current {
  gridgeomtype gridgeom;
  bdrygeomtype bdrygeom;
  Array1<double> u, v;
  advectiontype advect;

  Current(const meshes::hostarrays& mesh, double along, double across)
      : gridgeom(meshes::build(mesh)), u(gridgeom.n, along), v(gridgeom.n, across)
  {
    bdrygeometry::initbdrygeometry(bdrygeom, gridgeom);
    advection::initadvectiongeom(advect, gridgeom, bdrygeom);
    advection::initadvectionvels(advect, u, v);
  }
  gridpoint place(const outlinepoint& point) const
  {
    // Node numbers start at 1, so 0 means that the point lies on a face, at weight between its
    // ends.
    if (point.node) return {gridgeom.nodex(point.node), gridgeom.nodey(point.node)};
    return {gridgeometry::lininterpface(gridgeom, point.face, point.weight, gridgeom.nodex),
            gridgeometry::lininterpface(gridgeom, point.face, point.weight, gridgeom.nodey)};
  }
  gridpoint place(const trackfoot& foot) const
  {
    const gridpoint from = place(foot.point0), to = place(foot.point1);
    return {std::lerp(from.x, to.x, foot.weight01), std::lerp(from.y, to.y, foot.weight01)};
  }
  gridpoint middle(int face) const { return place(outlinepoint{.face = face, .weight = 0.5}); }
  int faceat(gridpoint point) const
  {
    // The comparison is exact and the search has no other end, so the point must be precisely the
    // middle of an existing face.
    int k = 1;
    while (middle(k).x != point.x || middle(k).y != point.y) ++k;
    return k;
  }
  trackfoot track(int face, double& time) const
  {
    // The velocity is negated to go back in time. time goes in as the time to travel and comes out
    // as what is left.
    return advection::advfromedge(advect, face, 0.5, time, -u(1), -v(1));
  }
};

} // namespace

TEST(Advection, TracksThroughNodesAlongFacesAndUpToTheBoundary)
{
  // The first case goes back 16 * (2, 1) from (50, 55) to (18, 39), through the node at (40, 50).
  // The last meets the boundary at the node (0, 50) after 20 / 4 = 5, which leaves 11.
  const struct {
    gridpoint start, velocity, foot;
    double timeleft;
  } cases[] = {{{50, 55}, {2, 1}, {18, 39}, 0}, {{50, 55}, {-2, -1}, {82, 71}, 0},
               {{55, 50}, {2, 0}, {23, 50}, 0}, {{55, 0}, {-2, 0}, {87, 0}, 0},
               {{20, 55}, {2, 0}, {0, 55}, 6},  {{20, 55}, {4, 1}, {0, 50}, 11}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "to " << c.foot.x << ", " << c.foot.y);
    const Current current(meshes::rectangle(10, 10, 10, 10), c.velocity.x, c.velocity.y);
    double time = 16;
    const trackfoot foot = current.track(current.faceat(c.start), time);
    EXPECT_NEAR(current.place(foot).x, c.foot.x, 1e-12);
    EXPECT_NEAR(current.place(foot).y, c.foot.y, 1e-12);
    EXPECT_NEAR(time, c.timeleft, 1e-12);
    // A track that stops early ends in a boundary cell, and those are numbered above mi.
    EXPECT_EQ(foot.celltrk > current.gridgeom.mi, c.timeleft > 0);
  }
}

TEST(Advection, RunsStraightThroughCellsOfAnyShape)
{
  for (const auto& mesh : {meshes::convex(8, 8), meshes::triangles(8, 8)}) {
    const Current current(mesh, 1, 1);
    for (int k = 1; k <= current.gridgeom.e; ++k) {
      const gridpoint start = current.middle(k);
      // Both coordinates shrink at speed 1, so the track ends after time 3 or at the first of the
      // sides x = 0 and y = 0.
      const double way = std::min({start.x, start.y, 3.0});
      double time = 3;
      const gridpoint foot = current.place(current.track(k, time));
      EXPECT_NEAR(foot.x, start.x - way, 1e-5) << k;
      EXPECT_NEAR(foot.y, start.y - way, 1e-5) << k;
    }
  }
}

TEST(Advection, WaterAtRestHasNoFoot)
{
  // A speed this small counts as rest, and so does one that is not a number. Cell 0 then says that
  // there is no foot.
  for (const double speed : {0.9e-6, std::nan("")}) {
    const Current current(meshes::twocells(), speed, 0);
    double time = 1;
    EXPECT_EQ(current.track(2, time).celltrk, 0);
  }
}
