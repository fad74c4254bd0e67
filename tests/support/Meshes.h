// Small meshes for tests, and large ones for benchmarks, as a host describes them: everything counts from 0.
#pragma once

#include "Solver/src/Mesh/GridGeometryBuild.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>
#include <vector>

namespace meshes {

// The arrays in the order in which the host hands them over; pairs stand side by side.
struct hostarrays {
  int numcells = 0;
  int numcellsint = 0;
  int numcellfaces = 0;
  int maxnodespercell = 2;
  std::vector<double> cellcoord;
  std::vector<double> cellbatha;
  std::vector<int> cellfaceorieninfo;
  std::vector<int> cellfaceorienval;
  std::vector<int> cellnodeidx;
  int numnodes = 0;
  int numnodecells = 0;
  std::vector<double> nodecoord;
  std::vector<int> nodecellinfo;
  std::vector<int> nodecellval;
  std::vector<int> nodefaceorieninfo;
  std::vector<int> nodefaceorienval;
  int numfaces = 0;
  std::vector<double> facenormal;
  std::vector<double> facelength;
  std::vector<int> facenodeidx;

  surface::hostmesh views()
  {
    surface::hostmesh mesh;
    mesh.numcellsint = numcellsint;
    mesh.cellcoord = {cellcoord.data(), 2, numcells};
    mesh.cellbatha = {cellbatha.data(), numcells};
    mesh.cellfaceorieninfo = {cellfaceorieninfo.data(), 2, numcells};
    mesh.cellfaceorienval = {cellfaceorienval.data(), 2, numcellfaces};
    mesh.cellnodeidx = {cellnodeidx.data(), maxnodespercell, numcells};
    mesh.nodecoord = {nodecoord.data(), 2, numnodes};
    mesh.nodecellinfo = {nodecellinfo.data(), 2, numnodes};
    mesh.nodecellval = {nodecellval.data(), numnodecells};
    mesh.nodefaceorieninfo = {nodefaceorieninfo.data(), 2, numnodes};
    mesh.nodefaceorienval = {nodefaceorienval.data(), 2, numcellfaces};
    mesh.facenormal = {facenormal.data(), 2, numfaces};
    mesh.facelength = {facelength.data(), numfaces};
    mesh.facenodeidx = {facenodeidx.data(), 2, numfaces};
    return mesh;
  }
};

// The mesh as the solver keeps it.
inline surface::gridgeomtype build(hostarrays arrays)
{
  surface::gridgeomtype gridgeom;
  surface::gridgeometry::countfromone(arrays.views());
  surface::gridgeometry::initgridgeometry2d(gridgeom, arrays.views());
  return gridgeom;
}

// A cell by its nodes, counter-clockwise.
using polygon = std::vector<int>;

// Turns polygons into a mesh. Faces are numbered as the cells meet them, each with the first of its cells on
// the left; boundary cells follow in the order of their faces, their points in the middle of the face.
class Builder {
public:
  Builder(std::vector<double> points, const std::vector<polygon>& polygons) : cells(polygons)
  {
    mesh.nodecoord = std::move(points);
    mesh.numnodes = int(mesh.nodecoord.size() / 2);
    mesh.numcellsint = int(cells.size());
    findfaces();
    addboundarycells();
    addpoints();
    for (int node = 0; node < mesh.numnodes; ++node) addnode(node);
    mesh.numnodecells = int(mesh.nodecellval.size());
  }
  hostarrays mesh;

private:
  const std::vector<polygon>& cells;
  std::vector<int> leftcell, rightcell;
  std::vector<int> firstcell; // around each node, then the next ones, as places in cellsofnodes
  std::vector<int> cellsofnodes;

  // The face that an earlier cell has walked the other way, or -1.
  int findface(const std::vector<int>& firstface, const std::vector<int>& nextface, int tail, int head) const
  {
    int face = firstface[tail];
    while (face >= 0 && mesh.facenodeidx[2 * face + 1] != head) face = nextface[face];
    return face;
  }

  void findfaces()
  {
    std::vector<int> firstface(mesh.numnodes, -1), nextface; // by tail
    for (int cell = 0; cell < mesh.numcellsint; ++cell) {
      const polygon& nodes = cells[cell];
      mesh.maxnodespercell = std::max(mesh.maxnodespercell, int(nodes.size()));
      mesh.cellfaceorieninfo.insert(mesh.cellfaceorieninfo.end(),
                                    {int(mesh.cellfaceorienval.size() / 2), int(nodes.size())});
      for (std::size_t k = 0; k < nodes.size(); ++k) {
        const int tail = nodes[k], head = nodes[k + 1 < nodes.size() ? k + 1 : 0];
        int face = findface(firstface, nextface, head, tail);
        const bool known = face >= 0;
        if (known)
          rightcell[face] = cell;
        else {
          face = addface(tail, head, cell);
          nextface.push_back(firstface[tail]);
          firstface[tail] = face;
        }
        mesh.cellfaceorienval.insert(mesh.cellfaceorienval.end(), {face, known ? -1 : 1});
      }
    }
  }

  int addface(int tail, int head, int left)
  {
    const double dx = mesh.nodecoord[2 * head] - mesh.nodecoord[2 * tail];
    const double dy = mesh.nodecoord[2 * head + 1] - mesh.nodecoord[2 * tail + 1];
    const double length = std::hypot(dx, dy);
    mesh.facenodeidx.insert(mesh.facenodeidx.end(), {tail, head});
    mesh.facenormal.insert(mesh.facenormal.end(), {dy / length, -dx / length});
    mesh.facelength.push_back(length);
    leftcell.push_back(left);
    rightcell.push_back(-1);
    return mesh.numfaces++;
  }

  void addboundarycells()
  {
    mesh.numcells = mesh.numcellsint;
    for (int face = 0; face < mesh.numfaces; ++face) {
      if (rightcell[face] >= 0) continue;
      rightcell[face] = mesh.numcells++;
      mesh.cellfaceorieninfo.insert(mesh.cellfaceorieninfo.end(), {int(mesh.cellfaceorienval.size() / 2), 1});
      mesh.cellfaceorienval.insert(mesh.cellfaceorienval.end(), {face, -1});
    }
    mesh.numcellfaces = int(mesh.cellfaceorienval.size() / 2);
  }

  void addpoints()
  {
    mesh.cellnodeidx.assign(std::size_t(mesh.numcells) * mesh.maxnodespercell, -1);
    mesh.cellcoord.resize(2 * std::size_t(mesh.numcells));
    mesh.cellbatha.resize(mesh.numcells);
    for (int cell = 0; cell < mesh.numcellsint; ++cell) {
      std::copy(cells[cell].begin(), cells[cell].end(), slots(cell));
      addcentroid(cell);
    }
    for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) {
      const int face = mesh.cellfaceorienval[2 * mesh.cellfaceorieninfo[2 * cell]];
      const int tail = mesh.facenodeidx[2 * face], head = mesh.facenodeidx[2 * face + 1];
      slots(cell)[0] = head;
      slots(cell)[1] = tail;
      for (int axis = 0; axis < 2; ++axis)
        mesh.cellcoord[2 * cell + axis] =
            0.5 * (mesh.nodecoord[2 * tail + axis] + mesh.nodecoord[2 * head + axis]);
    }
  }
  std::vector<int>::iterator slots(int cell)
  {
    return mesh.cellnodeidx.begin() + std::ptrdiff_t(cell) * mesh.maxnodespercell;
  }

  void addcentroid(int cell)
  {
    const polygon& nodes = cells[cell];
    const double* origin = &mesh.nodecoord[2 * nodes[0]];
    double area = 0, x = 0, y = 0;
    for (std::size_t k = 1; k + 1 < nodes.size(); ++k) {
      const double *a = &mesh.nodecoord[2 * nodes[k]], *b = &mesh.nodecoord[2 * nodes[k + 1]];
      const double ax = a[0] - origin[0], ay = a[1] - origin[1], bx = b[0] - origin[0], by = b[1] - origin[1];
      const double triangle = 0.5 * (ax * by - ay * bx);
      area += triangle;
      x += triangle * (ax + bx) / 3;
      y += triangle * (ay + by) / 3;
    }
    mesh.cellbatha[cell] = area;
    mesh.cellcoord[2 * cell] = origin[0] + x / area;
    mesh.cellcoord[2 * cell + 1] = origin[1] + y / area;
  }

  void sortcells()
  {
    firstcell.assign(mesh.numnodes + 1, 0);
    for (const polygon& nodes : cells)
      for (int node : nodes) ++firstcell[node + 1];
    for (int node = 0; node < mesh.numnodes; ++node) firstcell[node + 1] += firstcell[node];
    cellsofnodes.resize(firstcell[mesh.numnodes]);
    std::vector<int> place(firstcell.begin(), firstcell.end() - 1);
    for (int cell = 0; cell < mesh.numcellsint; ++cell)
      for (int node : cells[cell]) cellsofnodes[place[node]++] = cell;
  }

  // The face by which the cell's outline leaves the node, or reaches it.
  int leavingface(int cell, int node) const { return faceatnode(cell, node, 0); }
  int reachingface(int cell, int node) const { return faceatnode(cell, node, int(cells[cell].size()) - 1); }
  int faceatnode(int cell, int node, int further) const
  {
    const polygon& nodes = cells[cell];
    const int k = int(std::find(nodes.begin(), nodes.end(), node) - nodes.begin());
    return mesh.cellfaceorienval[2 * (mesh.cellfaceorieninfo[2 * cell] + (k + further) % int(nodes.size()))];
  }

  void addnode(int node)
  {
    if (firstcell.empty()) sortcells();
    const int cellstart = int(mesh.nodecellval.size()), facestart = int(mesh.nodefaceorienval.size() / 2);
    const auto first = cellsofnodes.begin() + firstcell[node],
               last = cellsofnodes.begin() + firstcell[node + 1];
    for (auto cell = first; cell != last; ++cell) {
      const int face = leavingface(*cell, node);
      if (rightcell[face] < mesh.numcellsint) continue;
      mesh.nodecellval.push_back(rightcell[face]);
      addnodeface(face, node);
      walkaround(*cell, node);
    }
    if (first != last && int(mesh.nodecellval.size()) == cellstart) walkaround(*first, node);
    mesh.nodecellinfo.insert(mesh.nodecellinfo.end(), {cellstart, int(mesh.nodecellval.size()) - cellstart});
    mesh.nodefaceorieninfo.insert(mesh.nodefaceorieninfo.end(),
                                  {facestart, int(mesh.nodefaceorienval.size() / 2) - facestart});
  }
  // Up to the boundary, or back to the first cell.
  void walkaround(int start, int node)
  {
    int cell = start;
    do {
      mesh.nodecellval.push_back(cell);
      const int face = reachingface(cell, node);
      addnodeface(face, node);
      cell = leftcell[face] == cell ? rightcell[face] : leftcell[face];
    } while (cell != start && cell < mesh.numcellsint);
    if (cell != start) mesh.nodecellval.push_back(cell);
  }
  void addnodeface(int face, int node)
  {
    mesh.nodefaceorienval.insert(mesh.nodefaceorienval.end(),
                                 {face, mesh.facenodeidx[2 * face] == node ? -1 : 1});
  }
};

inline hostarrays frompolygons(std::vector<double> points, const std::vector<polygon>& polygons)
{
  return std::move(Builder(std::move(points), polygons).mesh);
}

inline std::vector<double> gridpoints(int nx, int ny, double dx, double dy)
{
  std::vector<double> points;
  points.reserve(2 * std::size_t(nx + 1) * (ny + 1));
  for (int j = 0; j <= ny; ++j)
    for (int i = 0; i <= nx; ++i) points.insert(points.end(), {i * dx, j * dy});
  return points;
}

// nx by ny cells, row by row from below; the faces of a cell are bottom, right, top and left.
inline hostarrays rectangle(int nx, int ny, double dx = 1, double dy = 1)
{
  std::vector<polygon> cells;
  cells.reserve(std::size_t(nx) * ny);
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i) {
      const int corner = j * (nx + 1) + i, above = corner + nx + 1;
      cells.push_back({corner, corner + 1, above + 1, above});
    }
  return frompolygons(gridpoints(nx, ny, dx, dy), cells);
}

// nx by ny rectangles, each cut into two triangles from its lower left to its upper right corner.
inline hostarrays triangles(int nx, int ny, double dx = 1, double dy = 1)
{
  std::vector<polygon> cells;
  cells.reserve(2 * std::size_t(nx) * ny);
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i) {
      const int corner = j * (nx + 1) + i, above = corner + nx + 1;
      cells.push_back({corner, corner + 1, above + 1});
      cells.push_back({corner, above + 1, above});
    }
  return frompolygons(gridpoints(nx, ny, dx, dy), cells);
}

// Convex cells with 4 to 8 nodes: a grid with its inner nodes moved at random, and every other one, by
// chance, opened into a small cell.
inline hostarrays convex(int nx, int ny, unsigned seed = 1)
{
  std::mt19937 random(seed);
  const auto chance = [&] { return random() / 4294967296.0; };
  std::vector<double> points = gridpoints(nx, ny, 1, 1);
  const auto inner = [&](int i, int j) { return i > 0 && j > 0 && i < nx && j < ny; };
  for (int j = 1; j < ny; ++j)
    for (int i = 1; i < nx; ++i)
      for (int axis = 0; axis < 2; ++axis) points[2 * (j * (nx + 1) + i) + axis] += 0.4 * (chance() - 0.5);

  // An opened node gives way to four, on its edges to the right, up, left and down.
  const int steps[4][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  const int numgridnodes = int(points.size() / 2);
  std::vector<int> opened(numgridnodes, -1);
  std::vector<polygon> cells;
  for (int j = 0; j <= ny; ++j)
    for (int i = 0; i <= nx; ++i) {
      if (!inner(i, j) || chance() < 0.5) continue;
      const int node = j * (nx + 1) + i, added = int(points.size() / 2);
      opened[node] = added;
      for (const auto& step : steps) {
        const int next = node + step[1] * (nx + 1) + step[0];
        const double x = points[2 * node], y = points[2 * node + 1];
        const double dx = points[2 * next] - x, dy = points[2 * next + 1] - y, length = std::hypot(dx, dy);
        points.insert(points.end(), {x + 0.2 * dx / length, y + 0.2 * dy / length});
      }
      cells.push_back({added, added + 1, added + 2, added + 3});
    }
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i) {
      const int corner = j * (nx + 1) + i, above = corner + nx + 1;
      const int corners[4] = {corner, corner + 1, above + 1, above};
      polygon cell;
      for (int k = 0; k < 4; ++k) {
        const int first = opened[corners[k]];
        if (first < 0)
          cell.push_back(corners[k]);
        else // from the edge on which the outline comes to the edge on which it goes on
          cell.insert(cell.end(), {first + (k + 1) % 4, first + k});
      }
      cells.push_back(cell);
    }
  return frompolygons(std::move(points), cells);
}

// A unit square and a triangle beside it.
inline hostarrays squareandtriangle()
{
  return frompolygons({0, 0, 1, 0, 1, 1, 0, 1, 3, 0}, {{0, 1, 2, 3}, {1, 4, 2}});
}

// Two squares of 100 ft side by side.
inline hostarrays twocells()
{
  return frompolygons({0, 0, 100, 0, 200, 0, 200, 100, 100, 100, 0, 100}, {{0, 1, 4, 5}, {1, 2, 3, 4}});
}

} // namespace meshes
