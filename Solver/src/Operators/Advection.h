// Follows a point back along the velocities of the nodes, in one straight piece for each cell.
#pragma once

#include "Solver/src/Mesh/BdryGeometry.h"

namespace surface {

// Only links; many tracks may run on one record at once.
struct advectiontype {
  const gridgeomtype* gridgeom = nullptr;
  View1<const double> nodeutrk; // ft/s
  View1<const double> nodevtrk;
  View1<const std::uint8_t> iscellbdry;
};

// A node, or where that is 0, a point on a face: its weight is 0 at the tail and 1 at the head.
struct outlinepoint {
  int node = 0;
  int face = 0;
  double weight = 0;
};

// Where a track ends: so far along its last piece, which leads through a cell from one point to another.
struct trackfoot {
  int celltrk = 0; // 0: the track met water at rest
  outlinepoint point0;
  outlinepoint point1;
  double weight01 = 0;
};

namespace advection {

inline void deallocateadvection(advectiontype& advect) { advect = {}; }
inline void allocateadvection(advectiontype& advect) { deallocateadvection(advect); }
void initadvectiongeom(advectiontype& advect, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom);
void initadvectionvels(advectiontype& advect, View1<const double> nodeutrk, View1<const double> nodevtrk);

// The first piece runs with (nu, nv), each later one against the velocity at its start. A track that reaches
// the boundary ends there, in the boundary cell, and keeps the time that is left.
trackfoot advfromedge(const advectiontype& advect, int face, double weight, double& timeleft, double nu,
                      double nv);
trackfoot advfromnode(const advectiontype& advect, int node, double& timeleft, double nu, double nv);

} // namespace advection
} // namespace surface
