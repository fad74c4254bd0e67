// The neighbourhoods of all cells of a mesh.
#pragma once

#include "Common/src/Arrays.h"

#include <cstdint>

namespace surface {

// Row i of an array that runs beside the items of some lists.
template <class T, class U>
View1<const T> besidelist(const Array1<T>& items, const Lists<U>& lists, int i)
{
  return items.view().part(lists.start(i), lists.start(i + 1) - 1);
}

// All lists run counter-clockwise. Face k of a cell leads from its node k to its node k + 1, and cell k lies
// across it. An internal cell has as many nodes as faces; a boundary cell has one face.
struct celldatatype {
  Lists<int> ccwfaces;
  Lists<int> ccwnodes;

  // One item for each item of ccwfaces.
  Array1<int> ccwcells;
  Array1<std::int8_t> ccwfaceoriens;    // 1: the cell is the face's left cell, -1: its right cell
  Array1<std::int8_t> ccwfaceleftright; // the side of the face on which the cell lies: 1 left, 2 right

  // One item for each item of ccwnodes: the cell's place among the cells around the node.
  Array1<std::uint16_t> cellccwidxaroundccwnodes;

  // Positions in the flow matrix, one row longer than ccwfaces for each internal cell: first its own entry.
  Array1<int> ccwindices;
};

// Positions in the flow matrix: at 0 the cell's own entry, at k that of the cell across face k. 0: no entry.
struct matrixpositions {
  View1<const int> entries;

  int operator()(int k) const { return entries(k + 1); }
  int size() const { return entries.size() - 1; } // without the cell's own
};

namespace gridcelldata {

// Room for cells with so many faces and nodes each.
void allocatecelldata(celldatatype& celldata, View1<const int> numfaces, View1<const int> numnodes);
void deallocatecelldata(celldatatype& celldata);

// The cells across the faces of every cell, or of one.
void initcelldatacwwcellsall(celldatatype& celldata, View1<const int> facelcell, View1<const int> facercell);
void initcelldatacwwcellsone(celldatatype& celldata, View1<const int> facelcell, View1<const int> facercell,
                             int cell);

} // namespace gridcelldata
} // namespace surface
