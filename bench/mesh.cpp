// How fast a mesh is taken in, and what it weighs.
#include "Solver/src/Mesh/BdryGeometry.h"
#include "tests/support/Meshes.h"

#include <chrono>
#include <cstdio>
#include <malloc.h>

namespace {

// The clock's starting point is arbitrary, so only differences between two calls mean anything.
double seconds()
{
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Large blocks that malloc maps on their own aren't in the first count, so the second is added.
double usedbytes()
{
  const struct mallinfo2 memory = mallinfo2();
  return double(memory.uordblks) + double(memory.hblkhd);
}

void measure(const char* name, meshes::hostarrays arrays)
{
  // The arrays came by value and must outlive these views. They exist before memory is first read,
  // so the bytes per cell leave them out.
  const surface::hostmesh mesh = arrays.views();
  const double memory = usedbytes(), start = seconds();
  surface::gridgeometry::countfromone(mesh);
  const bool sound = surface::gridgeometry::meshfault(mesh).empty();
  const double checked = seconds();
  surface::gridgeomtype gridgeom;
  surface::gridgeometry::initgridgeometry2d(gridgeom, mesh);
  surface::bdrygeomtype bdrygeom;
  // Reads the grid geometry, so that has to be built first.
  surface::bdrygeometry::initbdrygeometry(bdrygeom, gridgeom);
  const double built = seconds();
  std::printf("%-10s %9d cells%s: checked in %.2f s, built in %.2f s, %.0f bytes per cell\n", name,
              gridgeom.mi, sound ? "" : " (faulty)", checked - start, built - checked,
              (usedbytes() - memory) / gridgeom.mi);
}

} // namespace

int main()
{
  measure("squares", meshes::rectangle(1000, 1000));
  measure("triangles", meshes::triangles(700, 700));
  measure("convex", meshes::convex(700, 700));
}
