/*
 * Shifts the host's mesh arrays to counting from 1 and looks for faults in them, and later in the
 * mesh built from them. countfromone changes the arrays in place, so it must run once and before
 * the checks, which take all numbers to count from 1. The check of the host's mesh goes through
 * cells and faces first and nodes after, and tests a list's bounds before it reads the entries.
 * Each check stops at its first fault.
 */
#include "Solver/src/Mesh/GridGeometryHost.h"

#include "Common/src/Log.h"
#include "Common/src/Loops.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

namespace surface::gridgeometry {
namespace {

// Rows after the given number stay as they are: the second row of an info array is a length and
// that of a face list an orientation, which must not shift.
void addone(View2<int> values, int rows)
{
  foreachitem(values.columns(), [&](int i) {
    for (int row = 1; row <= rows; ++row) values(row, i) = countedfromone(values(row, i));
  });
}

bool isnumber(int number, int count) { return number >= 1 && number <= count; }
bool isorientation(int sign) { return sign == 1 || sign == -1; }

// The nodes of cell j stand before the empty slots. Answers how many there are, or -1.
int countnodes(const hostmesh& mesh, int j)
{
  const auto slots = mesh.cellnodeidx.column(j);
  int nodes = 0;
  while (nodes < slots.size() && slots(nodes + 1) >= 1) ++nodes;
  // A gap makes the column invalid: 3, 7, 0, 5 counts 2 nodes, but the 5 after the empty slot
  // answers -1. So does a number above that of the last node.
  for (int k = 1; k <= slots.size(); ++k)
    if (k <= nodes ? slots(k) > mesh.nodecoord.columns() : slots(k) >= 1) return -1;
  return nodes;
}

// Internal cells come first: closed polygons. A boundary cell has one face and lies on its right.
std::string cellfault(const hostmesh& mesh)
{
  const int faces = mesh.facelength.size();
  // Row 1 is for the left cell of a face and row 2 for the right one; 0 means that no cell has
  // claimed the side yet.
  Array2<int> cells(2, faces); // on both sides of each face
  bool internal = true;
  for (int j = 1; j <= mesh.cellcoord.columns(); ++j) {
    // Must come before the loop over k, which reads the list without further bounds.
    if (!islist(mesh.cellfaceorieninfo, j, mesh.cellfaceorienval.columns()))
      return freeline("cell ", j, " has faces outside the list of ", mesh.cellfaceorienval.columns());
    const int start = mesh.cellfaceorieninfo(1, j), numfaces = mesh.cellfaceorieninfo(2, j);
    const int numnodes = countnodes(mesh, j);
    if (numnodes < 0) return freeline("cell ", j, " has a node that isn't one of ", mesh.nodecoord.columns());
    const bool closed = numfaces >= 3 && numnodes == numfaces;
    // An open cell passes with exactly one face, and with no nodes or at least two. A cell with 4
    // faces and 3 nodes is neither kind.
    if (!closed && (numfaces != 1 || numnodes == 1))
      return freeline("cell ", j, " has ", numfaces, " faces and ", numnodes, " nodes");
    if (closed && !internal) return freeline("internal cell ", j, " follows a boundary cell");
    internal = closed;

    for (int k = start; k < start + numfaces; ++k) {
      const int face = mesh.cellfaceorienval(1, k), orientation = mesh.cellfaceorienval(2, k);
      if (!isnumber(face, faces)) return freeline("cell ", j, " has face ", face, " of ", faces);
      if (!isorientation(orientation))
        return freeline("cell ", j, " has face ", face, " with orientation ", orientation);
      if (!closed && orientation == 1) return freeline("boundary cell ", j, " is on the left of face ", face);
      int& claimed = cells(orientation == 1 ? 1 : 2, face);
      if (claimed) return freeline("cells ", claimed, " and ", j, " are on the same side of face ", face);
      claimed = j;
    }
  }
  // Second claims on a side were refused above, so what remains is a side without a cell, or one
  // cell on both.
  for (int k = 1; k <= faces; ++k) {
    if (!cells(1, k) || !cells(2, k)) return freeline("face ", k, " lacks a cell on one side");
    if (cells(1, k) == cells(2, k)) return freeline("face ", k, " has cell ", cells(1, k), " on both sides");
    for (int end = 1; end <= 2; ++end)
      if (!isnumber(mesh.facenodeidx(end, k), mesh.nodecoord.columns()))
        return freeline("face ", k, " has node ", mesh.facenodeidx(end, k), " of ", mesh.nodecoord.columns());
  }
  return {};
}

// A node has as many cells as faces, or more at the boundary.
std::string nodefault(const hostmesh& mesh)
{
  long long allcells = 0, allfaces = 0;
  for (int i = 1; i <= mesh.nodecoord.columns(); ++i) {
    if (!islist(mesh.nodecellinfo, i, mesh.nodecellval.size()))
      return freeline("node ", i, " has cells outside the list of ", mesh.nodecellval.size());
    if (!islist(mesh.nodefaceorieninfo, i, mesh.nodefaceorienval.columns()))
      return freeline("node ", i, " has faces outside the list of ", mesh.nodefaceorienval.columns());
    const int numcells = mesh.nodecellinfo(2, i), numfaces = mesh.nodefaceorieninfo(2, i);
    allcells += numcells;
    allfaces += numfaces;
    // Each list may fit by itself and the sum still be too long: with 10 entries, two nodes of 6
    // cells each pass islist but make 12. The 16-bit limit matches the places that
    // baryinterpnodesindexed takes.
    if (numfaces > numcells || numcells > std::numeric_limits<std::uint16_t>::max() ||
        allcells > mesh.nodecellval.size() || allfaces > mesh.nodefaceorienval.columns())
      return freeline("node ", i, " has ", numfaces, " faces and ", numcells, " cells");

    for (int k = mesh.nodecellinfo(1, i); k < mesh.nodecellinfo(1, i) + numcells; ++k)
      if (!isnumber(mesh.nodecellval(k), mesh.cellcoord.columns()))
        return freeline("node ", i, " has cell ", mesh.nodecellval(k), " of ", mesh.cellcoord.columns());
    for (int k = mesh.nodefaceorieninfo(1, i); k < mesh.nodefaceorieninfo(1, i) + numfaces; ++k) {
      const int face = mesh.nodefaceorienval(1, k), orientation = mesh.nodefaceorienval(2, k);
      if (!isnumber(face, mesh.facelength.size()))
        return freeline("node ", i, " has face ", face, " of ", mesh.facelength.size());
      if (!isorientation(orientation))
        return freeline("node ", i, " has face ", face, " with orientation ", orientation);
    }
  }
  return {};
}

// NaN fails both comparisons, so it counts as a fault.
bool ispositive(double value) { return value > 0 && value <= largestnumber; }

} // namespace

void countfromone(const hostmesh& mesh)
{
  addone(mesh.cellfaceorieninfo, 1);
  addone(mesh.cellfaceorienval, 1);
  // All rows shift, as each holds a node number. Slots filled with numbers below 0 come to at most
  // 0 and so stay empty.
  addone(mesh.cellnodeidx, mesh.cellnodeidx.rows());
  addone(mesh.nodecellinfo, 1);
  addone({mesh.nodecellval.data(), 1, mesh.nodecellval.size()}, 1);
  addone(mesh.nodefaceorieninfo, 1);
  addone(mesh.nodefaceorienval, 1);
  addone(mesh.facenodeidx, 2);
}

bool islist(View2<const int> info, int i, int entries)
{
  const int start = info(1, i), num = info(2, i);
  // Written with subtractions because start + num might overflow. With 10 entries and a length of
  // 4, start may be at most 7, as 6 <= 10 - 4.
  return num == 0 || (num > 0 && num <= entries && start >= 1 && start - 1 <= entries - num);
}

std::string meshfault(const hostmesh& mesh)
{
  const int counts[] = {mesh.cellcoord.columns(), mesh.cellfaceorienval.columns(), mesh.cellnodeidx.rows(),
                        mesh.nodecoord.columns(), mesh.nodecellval.size(),         mesh.facelength.size()};
  // cellfault sizes an array by the number of faces, so counts below 0 must be ruled out first.
  if (*std::min_element(std::begin(counts), std::end(counts)) < 0) return " a count is below 0";
  const std::string fault = cellfault(mesh);
  return fault.empty() ? nodefault(mesh) : fault;
}

std::string meshfault(const gridgeomtype& gridgeom)
{
  for (int j = 1; j <= gridgeom.mi; ++j)
    if (!ispositive(std::abs(gridgeom.cella(j))) || !ispositive(gridgeom.cellbatha(j)))
      return freeline("cell ", j, " has area ", gridgeom.cella(j), " and plan area ", gridgeom.cellbatha(j));
  for (int k = 1; k <= gridgeom.e; ++k) {
    if (!ispositive(gridgeom.facelength(k)) || !ispositive(gridgeom.facedistcentroids(k)))
      return freeline("face ", k, " has length ", gridgeom.facelength(k), " and ",
                      gridgeom.facedistcentroids(k), " between the centroids of its cells");
    // It may wind, but not be far shorter than the way between its nodes, which the host may have rounded.
    const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
    const double way =
        std::hypot(gridgeom.nodex(head) - gridgeom.nodex(tail), gridgeom.nodey(head) - gridgeom.nodey(tail));
    constexpr double rounding = 0.5; // ft, of both nodes in single precision
    // With nodes 10 ft apart the length must be at least 4.5 ft; up to 1 ft apart the bound is 0
    // or less and any positive length passes. The negated test also catches NaN.
    if (!(gridgeom.facelength(k) >= 0.5 * way - rounding))
      return freeline("face ", k, " has length ", gridgeom.facelength(k), " between nodes that are ", way,
                      " apart");
    const double normal = std::hypot(gridgeom.facenormx(k), gridgeom.facenormy(k));
    if (!(std::abs(normal - 1) <= 0.01)) return freeline("face ", k, " has a normal of length ", normal);
  }
  return {};
}

} // namespace surface::gridgeometry
