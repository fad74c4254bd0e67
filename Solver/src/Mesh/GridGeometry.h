// The mesh of a flow region.
#pragma once

#include "Common/src/Arrays.h"
#include "Solver/src/Mesh/GridCellData.h"
#include "Solver/src/Mesh/GridNodeData.h"

#include <cstdint>

namespace surface {

template <class T>
struct matrix;

// Cells 1 to mi are internal, closed polygons; then follow the boundary cells, one behind each boundary face
// and on its right. A face's normal points from its left cell to its right cell. Lengths in ft.
struct gridgeomtype {
  int m = 0;     // cells
  int mi = 0;    // internal cells
  int n = 0;     // nodes
  int e = 0;     // faces
  int maxcn = 0; // the most cells around one node, boundary cells included

  Array1<double> cellx; // the cell's point, as the host gives it
  Array1<double> celly;
  Array1<double> cellbatha;    // plan area, as the host gives it
  Array1<double> cellbathainv; // boundary cells: the largest number
  Array1<double> cella;        // area of the polygon; boundary cells: 0
  Array1<double> cellainv;     // boundary cells: the largest number
  Array1<double> cellcentroidx;
  Array1<double> cellcentroidy;
  celldatatype celldata;

  Array1<double> nodex;
  Array1<double> nodey;
  Array1<double> nodeainv; // 1 / area of the polygon through the points of the cells around the node
  nodedatatype nodedata;

  Array1<int> facetnode; // tail
  Array1<int> facehnode; // head
  Array1<int> facelcell;
  Array1<int> facercell;
  Array1<double> facenormx;
  Array1<double> facenormy;
  Array1<double> facelength;
  Array1<double> facelengthinv;
  Array1<double> facedistcentroids; // between the centroids of the two cells, along the normal
  Array1<double> faceleftshare;     // the left cell's share of facedistcentroids

  double facedistcentinv(int k) const { return 1 / facedistcentroids(k); }
  // Side 1 is left, 2 right. A side has its own share of the distance: the nearer cell has the smaller one.
  double facealpha(int side, int k) const { return side == 1 ? faceleftshare(k) : 1 - faceleftshare(k); }
  // Over the area of the cell there; a boundary cell counts nothing.
  double facealphacellainv(int side, int k) const
  {
    const int cell = side == 1 ? facelcell(k) : facercell(k);
    return cell <= mi ? facealpha(side, k) * cellainv(cell) : 0;
  }
  double facealphacellbathainv(int side, int k) const
  {
    const int cell = side == 1 ? facelcell(k) : facercell(k);
    return cell <= mi ? facealpha(side, k) * cellbathainv(cell) : 0;
  }

  // A mesh is too large to be copied by accident.
  gridgeomtype() = default;
  gridgeomtype(gridgeomtype&&) = default;
  gridgeomtype& operator=(gridgeomtype&&) = default;
};

namespace gridgeometry {

struct gridpoint {
  double x = 0;
  double y = 0;
};

// One coordinate of the edges around a cell or node, each from a corner to the next. A ring is closed when it
// has as many faces as corners; an open one lacks the edge from the last corner to the first.
struct ringedges {
  View1<const int> corners;
  View1<const double> coordinates;
  int faces;

  double operator()(int k) const
  {
    return coordinates(corners(k < corners.size() ? k + 1 : 1)) - coordinates(corners(k));
  }
  int size() const { return corners.size() == faces ? faces : std::max(corners.size() - 1, 0); }
};

inline int getnumfacesaroundcell(const gridgeomtype& gridgeom, int j)
{
  return gridgeom.celldata.ccwfaces.length(j);
}
inline int getnumcellsaroundcell(const gridgeomtype& gridgeom, int j)
{
  return getnumfacesaroundcell(gridgeom, j);
}
inline int getnumnodesaroundcell(const gridgeomtype& gridgeom, int j)
{
  return gridgeom.celldata.ccwnodes.length(j);
}
inline View1<const int> getccwfacesaroundcell(const gridgeomtype& gridgeom, int j)
{
  return gridgeom.celldata.ccwfaces(j);
}
inline View1<const int> getccwnodesaroundcell(const gridgeomtype& gridgeom, int j)
{
  return gridgeom.celldata.ccwnodes(j);
}
inline View1<const int> getccwcellsaroundcell(const gridgeomtype& gridgeom, int j)
{
  return besidelist(gridgeom.celldata.ccwcells, gridgeom.celldata.ccwfaces, j);
}
inline View1<const std::int8_t> getccwfaceoriensaroundcell(const gridgeomtype& gridgeom, int j)
{
  return besidelist(gridgeom.celldata.ccwfaceoriens, gridgeom.celldata.ccwfaces, j);
}
inline View1<const std::int8_t> getccwfaceleftrightaroundcell(const gridgeomtype& gridgeom, int j)
{
  return besidelist(gridgeom.celldata.ccwfaceleftright, gridgeom.celldata.ccwfaces, j);
}
// The cell's place among the two of each face, which is its side: 1 left, 2 right.
inline View1<const std::int8_t> getcelllrindexaroundccwfaces(const gridgeomtype& gridgeom, int j)
{
  return getccwfaceleftrightaroundcell(gridgeom, j);
}
inline View1<const std::uint16_t> getcellccwindexaroundccwnodes(const gridgeomtype& gridgeom, int j)
{
  return besidelist(gridgeom.celldata.cellccwidxaroundccwnodes, gridgeom.celldata.ccwnodes, j);
}
// From each node of the cell to the next: for an internal cell (dy, -dx) is the outward normal of the face
// times its length.
inline ringedges getccwfacedxsaroundcell(const gridgeomtype& gridgeom, int j)
{
  return {getccwnodesaroundcell(gridgeom, j), gridgeom.nodex, getnumfacesaroundcell(gridgeom, j)};
}
inline ringedges getccwfacedysaroundcell(const gridgeomtype& gridgeom, int j)
{
  return {getccwnodesaroundcell(gridgeom, j), gridgeom.nodey, getnumfacesaroundcell(gridgeom, j)};
}
// Of an internal cell, once initcelldatacwwindicesall has met the matrix.
inline matrixpositions getccwindicesaroundcell(const gridgeomtype& gridgeom, int j)
{
  const Lists<int>& faces = gridgeom.celldata.ccwfaces;
  return {gridgeom.celldata.ccwindices.view().part(faces.start(j) + j - 1, faces.start(j + 1) + j - 1)};
}

inline int getnumfacesaroundnode(const gridgeomtype& gridgeom, int i)
{
  return gridgeom.nodedata.ccwfaces.length(i);
}
inline int getnumcellsaroundnode(const gridgeomtype& gridgeom, int i)
{
  return gridgeom.nodedata.ccwcells.length(i);
}
inline View1<const int> getccwfacesaroundnode(const gridgeomtype& gridgeom, int i)
{
  return gridgeom.nodedata.ccwfaces(i);
}
inline View1<const int> getccwcellsaroundnode(const gridgeomtype& gridgeom, int i)
{
  return gridgeom.nodedata.ccwcells(i);
}
inline View1<const std::int8_t> getccwfaceoriensaroundnode(const gridgeomtype& gridgeom, int i)
{
  return besidelist(gridgeom.nodedata.ccwfaceoriens, gridgeom.nodedata.ccwfaces, i);
}
inline View1<const std::int8_t> getccwfaceleftrightaroundnode(const gridgeomtype& gridgeom, int i)
{
  return besidelist(gridgeom.nodedata.ccwfaceleftright, gridgeom.nodedata.ccwfaces, i);
}
// From the point of each cell around the node to the next; a boundary node has one fewer than cells.
inline ringedges getccwdualdxsaroundnode(const gridgeomtype& gridgeom, int i)
{
  return {getccwcellsaroundnode(gridgeom, i), gridgeom.cellx, getnumfacesaroundnode(gridgeom, i)};
}
inline ringedges getccwdualdysaroundnode(const gridgeomtype& gridgeom, int i)
{
  return {getccwcellsaroundnode(gridgeom, i), gridgeom.celly, getnumfacesaroundnode(gridgeom, i)};
}

// The cell's place among those around the node, or 0.
inline int placearoundnode(const gridgeomtype& gridgeom, int cell, int node)
{
  const auto cells = getccwcellsaroundnode(gridgeom, node);
  const int place = int(std::find(cells.begin(), cells.end(), cell) - cells.begin()) + 1;
  return place <= cells.size() ? place : 0;
}
// The face between two cells, or 0.
int getfacenexttocells(const gridgeomtype& gridgeom, int j, int jn);

// Tells every internal cell where its entries lie in the flow matrix. In an upper triangle, a neighbour with
// a smaller number has none.
void initcelldatacwwindicesall(gridgeomtype& gridgeom, const matrix<double>& coeff, bool isupper);

void allocategridgeometry(gridgeomtype& gridgeom, int mm, int mmi, int nn, int ee);
void deallocategridgeometry(gridgeomtype& gridgeom);
void rescalegridgeometry(gridgeomtype& gridgeom, double lengthmultiplier);

} // namespace gridgeometry
} // namespace surface
