/*
 * Lays out the neighbour lists of the cells and works out which cell lies across each face.
 * Allocation only fixes the row lengths; ccwfaces and the two cells of each face must be filled in
 * before the cells across them can be found.
 */
#include "Solver/src/Mesh/GridCellData.h"

#include "Common/src/Loops.h"

namespace surface::gridcelldata {

void allocatecelldata(celldatatype& celldata, View1<const int> numfaces, View1<const int> numnodes)
{
  deallocatecelldata(celldata);
  celldata.ccwfaces = Lists<int>(numfaces);
  const int faces = celldata.ccwfaces.items.size();
  celldata.ccwcells.allocate(faces);
  celldata.ccwfaceoriens.allocate(faces);
  celldata.ccwfaceleftright.allocate(faces);
  // Each cell needs one place more than it has faces, for its own matrix entry: two cells with 4
  // and 3 faces take 7 + 2 = 9.
  celldata.ccwindices.allocate(faces + numfaces.size());

  celldata.ccwnodes = Lists<int>(numnodes);
  celldata.cellccwidxaroundccwnodes.allocate(celldata.ccwnodes.items.size());
}

void deallocatecelldata(celldatatype& celldata) { celldata = {}; }

void initcelldatacwwcellsall(celldatatype& celldata, View1<const int> facelcell, View1<const int> facercell)
{
  foreachitem(celldata.ccwfaces.size(),
              [&](int j) { initcelldatacwwcellsone(celldata, facelcell, facercell, j); });
}

void initcelldatacwwcellsone(celldatatype& celldata, View1<const int> facelcell, View1<const int> facercell,
                             int cell)
{
  const Lists<int>& faces = celldata.ccwfaces;
  for (int k = faces.start(cell); k < faces.start(cell + 1); ++k) {
    const int face = faces.items(k);
    // A face knows both its cells, so whichever is not this cell is the neighbour.
    celldata.ccwcells(k) = facelcell(face) == cell ? facercell(face) : facelcell(face);
  }
}

} // namespace surface::gridcelldata
