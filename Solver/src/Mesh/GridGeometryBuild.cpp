/*
 * Turns the host's packed tables into a complete mesh record through a chain of passes, each
 * resting on what earlier ones wrote. Coordinates, normals and face ends are copied first, then
 * the lists around cells and nodes are unpacked, and last come areas, centroids and the distances
 * across faces. Unpacking the cells also yields the two cells of each face and the number of
 * closed cells, which the area pass needs. Within a pass the items may run in parallel, so none
 * may read what another item of the same pass writes.
 */
#include "Solver/src/Mesh/GridGeometryBuild.h"

#include "Common/src/Loops.h"
#include "Solver/src/Mesh/GridGeometryPolygon.h"

#include <algorithm>
#include <cmath>

namespace surface::gridgeometry {
namespace {

// Each column of pairs is one item: row 1 goes to first, row 2 to second. Both targets must
// already have room for all columns.
template <class T>
void splitpairs(View2<const T> pairs, View1<T> first, View1<T> second)
{
  foreachitem(pairs.columns(), [&](int i) {
    first(i) = pairs(1, i);
    second(i) = pairs(2, i);
  });
}

void copylengths(gridgeomtype& gridgeom, View1<const double> facelength)
{
  foreachitem(gridgeom.e, [&](int k) {
    gridgeom.facelength(k) = facelength(k);
    gridgeom.facelengthinv(k) = 1 / facelength(k);
  });
}

// The lengths of the lists, from their info columns.
Array1<int> listlengths(View2<const int> info)
{
  // In an info column, row 1 is where the list starts among the host's values and row 2 is its
  // length.
  Array1<int> lengths(info.columns());
  for (int i = 1; i <= info.columns(); ++i) lengths(i) = info(2, i);
  return lengths;
}

// Faces that belong to list i, with their signs, from the host's list.
void copyfaces(View2<const int> info, View2<const int> values, Lists<int>& faces, Array1<std::int8_t>& signs,
               Array1<std::int8_t>& sides, int i)
{
  for (int k = 0; k < info(2, i); ++k) {
    // Both starts count from 1 while k counts from 0. With a row starting at 5 and a host list
    // starting at 9, k = 2 copies position 11 to item 7.
    const int item = faces.start(i) + k, position = info(1, i) + k;
    faces.items(item) = values(1, position);
    signs(item) = std::int8_t(values(2, position));
    // Maps the sign to the side: 1 gives (3 - 1) / 2 = 1, left, and -1 gives (3 + 1) / 2 = 2,
    // right.
    sides(item) = std::int8_t((3 - values(2, position)) / 2);
  }
}

// The vertices of a polygon whose corners are nodes or cells with these coordinates.
auto vertices(View1<const int> corners, const Array1<double>& x, const Array1<double>& y)
{
  // The function returned holds x and y by reference, so both arrays must outlive it.
  return [corners, &x, &y](int i) { return gridpoint{x(corners(i)), y(corners(i))}; };
}

} // namespace

void initgridgeometry2d(gridgeomtype& gridgeom, const hostmesh& mesh)
{
  // This discards any earlier mesh in the record. The mi set here is replaced by a count when the
  // cell lists are unpacked.
  allocategridgeometry(gridgeom, mesh.cellcoord.columns(), mesh.numcellsint, mesh.nodecoord.columns(),
                       mesh.facelength.size());
  splitpairs<double>(mesh.cellcoord, gridgeom.cellx, gridgeom.celly);
  std::copy(mesh.cellbatha.begin(), mesh.cellbatha.end(), gridgeom.cellbatha.begin());
  splitpairs<double>(mesh.nodecoord, gridgeom.nodex, gridgeom.nodey);
  splitpairs<double>(mesh.facenormal, gridgeom.facenormx, gridgeom.facenormy);
  splitpairs<int>(mesh.facenodeidx, gridgeom.facetnode, gridgeom.facehnode);
  copylengths(gridgeom, mesh.facelength);

  // The node pass computes dual areas from cellx and celly, so the coordinates have to be copied
  // before it.
  initgridgeomcelldata(gridgeom, mesh.cellfaceorieninfo, mesh.cellfaceorienval, mesh.cellnodeidx);
  initgridgeomnodedata(gridgeom, mesh.nodecellinfo, mesh.nodecellval, mesh.nodefaceorieninfo,
                       mesh.nodefaceorienval);
  // Needs the lists of both cells and nodes. The areas then need mi, and the face distances come
  // last because they read the centroids of both neighbours.
  computecellccwindexaroundccwnodesall(gridgeom);
  computecellareaall(gridgeom);
  computecellcentroidall(gridgeom);
  computefacedistcentroidsandalphasall(gridgeom);
}

void initgridgeomcelldata(gridgeomtype& gridgeom, View2<const int> cellfaceorieninfo,
                          View2<const int> cellfaceorienval, View2<const int> cellnodeidx)
{
  Array1<int> numnodes(gridgeom.m);
  foreachitem(gridgeom.m, [&](int j) {
    // Entries below 1 are padding: a column 7, 8, 9, 0 counts 3 nodes. The copy below takes that
    // many from the top, so padding must come after the nodes.
    for (int node : cellnodeidx.column(j)) numnodes(j) += node >= 1;
  });

  celldatatype& cells = gridgeom.celldata;
  gridcelldata::allocatecelldata(cells, listlengths(cellfaceorieninfo), numnodes);
  int closed = 0;
#pragma omp parallel for schedule(static) reduction(+ : closed) if (gridgeom.m > serialitems)
  for (int j = 1; j <= gridgeom.m; ++j) {
    const auto nodes = cells.ccwnodes(j);
    std::copy_n(cellnodeidx.column(j).begin(), nodes.size(), nodes.begin());
    copyfaces(cellfaceorieninfo, cellfaceorienval, cells.ccwfaces, cells.ccwfaceoriens,
              cells.ccwfaceleftright, j);
    // Each cell enters itself on its own side of its faces. As a side has only one cell, no two
    // threads write the same place.
    for (int k = cells.ccwfaces.start(j); k < cells.ccwfaces.start(j + 1); ++k)
      (cells.ccwfaceoriens(k) > 0 ? gridgeom.facelcell : gridgeom.facercell)(cells.ccwfaces.items(k)) = j;
    // A quadrilateral has 4 nodes and 4 faces and counts as closed; a boundary cell with one face
    // and no nodes does not.
    closed += nodes.size() == cells.ccwfaces.length(j);
  }
  gridgeom.mi = closed;
  // Has to wait until the whole loop is done, since a face gets its left and right cell from two
  // different turns.
  gridcelldata::initcelldatacwwcellsall(cells, gridgeom.facelcell, gridgeom.facercell);
}

void initgridgeomnodedata(gridgeomtype& gridgeom, View2<const int> nodecellinfo, View1<const int> nodecellval,
                          View2<const int> nodefaceorieninfo, View2<const int> nodefaceorienval)
{
  nodedatatype& nodes = gridgeom.nodedata;
  gridnodedata::allocatenodedata(nodes, listlengths(nodefaceorieninfo), listlengths(nodecellinfo));
  int maxcn = 0;
#pragma omp parallel for schedule(static) reduction(max : maxcn) if (gridgeom.n > serialitems)
  for (int i = 1; i <= gridgeom.n; ++i) {
    const auto cells = nodes.ccwcells(i);
    for (int k = 1; k <= cells.size(); ++k) cells(k) = nodecellval(nodecellinfo(1, i) + k - 1);
    copyfaces(nodefaceorieninfo, nodefaceorienval, nodes.ccwfaces, nodes.ccwfaceoriens,
              nodes.ccwfaceleftright, i);
    // The corners here are the points of the surrounding cells, not mesh nodes, and boundary cells
    // take part too.
    gridgeom.nodeainv(i) = 1 / polygonarea(cells.size(), vertices(cells, gridgeom.cellx, gridgeom.celly));
    maxcn = std::max(maxcn, cells.size());
  }
  gridgeom.maxcn = maxcn;
}

void computecellccwindexaroundccwnodesall(gridgeomtype& gridgeom)
{
  // Stores where cell j stands in the ring of each of its nodes, so later code need not search. A
  // cell missing from a node's ring gets 0.
  celldatatype& cells = gridgeom.celldata;
  foreachitem(gridgeom.m, [&](int j) {
    for (int k = cells.ccwnodes.start(j); k < cells.ccwnodes.start(j + 1); ++k)
      cells.cellccwidxaroundccwnodes(k) =
          std::uint16_t(placearoundnode(gridgeom, j, cells.ccwnodes.items(k)));
  });
}

void computecellareaall(gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.m, [&](int j) {
    // Boundary cells have area 0, so their inverses are set to the largest number instead of
    // dividing by zero.
    const bool internal = j <= gridgeom.mi;
    gridgeom.cella(j) = internal ? computecellarea(gridgeom, j) : 0;
    gridgeom.cellainv(j) = internal ? 1 / gridgeom.cella(j) : largestnumber;
    gridgeom.cellbathainv(j) = internal ? 1 / gridgeom.cellbatha(j) : largestnumber;
  });
}

double computecellarea(const gridgeomtype& gridgeom, int cell)
{
  const auto nodes = getccwnodesaroundcell(gridgeom, cell);
  return polygonarea(nodes.size(), vertices(nodes, gridgeom.nodex, gridgeom.nodey));
}

void computecellcentroidall(gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.m, [&](int j) { computecellcentroid(gridgeom, j); });
}

void computecellcentroid(gridgeomtype& gridgeom, int j)
{
  auto nodes = getccwnodesaroundcell(gridgeom, j);
  // A boundary cell without nodes of its own lies on its face.
  int ends[2];
  // The view is pointed at ends, which is why that array is declared outside this block: it must
  // live until the centroid is computed.
  if (nodes.empty()) {
    const int face = getccwfacesaroundcell(gridgeom, j)(1);
    ends[0] = gridgeom.facetnode(face);
    ends[1] = gridgeom.facehnode(face);
    nodes = {ends, 2};
  }
  const gridpoint centroid = polygoncentroid(nodes.size(), vertices(nodes, gridgeom.nodex, gridgeom.nodey));
  gridgeom.cellcentroidx(j) = centroid.x;
  gridgeom.cellcentroidy(j) = centroid.y;
}

void computefacedistcentroidsandalphasall(gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.e, [&](int k) { computefacedistcentroidsandalphas(gridgeom, k); });
}

void computefacedistcentroidsandalphas(gridgeomtype& gridgeom, int k)
{
  const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
  const int lcell = gridgeom.facelcell(k), rcell = gridgeom.facercell(k);
  const gridpoint left = {gridgeom.cellcentroidx(lcell), gridgeom.cellcentroidy(lcell)};
  const gridpoint right = {gridgeom.cellcentroidx(rcell), gridgeom.cellcentroidy(rcell)};
  // The nodes of a short face may be rounded to one place. It lies as far along the normal as the crossing.
  const gridpoint from = {gridgeom.nodex(tail), gridgeom.nodey(tail)};
  const gridpoint to = {gridgeom.nodex(head), gridgeom.nodey(head)};
  // Two equal points fix no line, so the intersection is only sought when the ends differ.
  const gridpoint crossing =
      from.x == to.x && from.y == to.y
          ? from
          : lineintersection(from.x, from.y, to.x, to.y, left.x, left.y, right.x, right.y);
  const double normx = gridgeom.facenormx(k), normy = gridgeom.facenormy(k);
  // Both parts are measured along the normal. With the left centroid at x = 0, the face at 1, the
  // right centroid at 4 and the normal along x, toface is 1 and beyond is 3, so the distance is 4
  // and the left share 0.25. A right centroid on the face itself gives a share of 1.
  const double toface = (crossing.x - left.x) * normx + (crossing.y - left.y) * normy;
  const double beyond = (right.x - crossing.x) * normx + (right.y - crossing.y) * normy;
  // A normal pointing the other way flips the sign of both parts: the absolute value keeps the
  // distance positive, and the share is unchanged because the signs cancel.
  gridgeom.facedistcentroids(k) = std::abs(toface + beyond);
  gridgeom.faceleftshare(k) = toface / (toface + beyond);
}

} // namespace surface::gridgeometry
