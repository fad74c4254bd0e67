/*
 * Sizes and clears the mesh record, looks up faces between cells, links cells to their matrix
 * entries and changes the unit of length. The matrix positions are found once per cell and stored,
 * so that later readers need no search; they hold only for a matrix with the same ia and ja.
 */
#include "Solver/src/Mesh/GridGeometry.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

namespace surface::gridgeometry {

void allocategridgeometry(gridgeomtype& gridgeom, int mm, int mmi, int nn, int ee)
{
  deallocategridgeometry(gridgeom);
  gridgeom.m = mm;
  gridgeom.mi = mmi;
  gridgeom.n = nn;
  gridgeom.e = ee;
  for (Array1<double>* cells :
       {&gridgeom.cellx, &gridgeom.celly, &gridgeom.cellbatha, &gridgeom.cellbathainv, &gridgeom.cella,
        &gridgeom.cellainv, &gridgeom.cellcentroidx, &gridgeom.cellcentroidy})
    cells->allocate(mm);
  for (Array1<double>* nodes : {&gridgeom.nodex, &gridgeom.nodey, &gridgeom.nodeainv}) nodes->allocate(nn);
  for (Array1<int>* faces :
       {&gridgeom.facetnode, &gridgeom.facehnode, &gridgeom.facelcell, &gridgeom.facercell})
    faces->allocate(ee);
  for (Array1<double>* faces :
       {&gridgeom.facenormx, &gridgeom.facenormy, &gridgeom.facelength, &gridgeom.facelengthinv,
        &gridgeom.facedistcentroids, &gridgeom.faceleftshare})
    faces->allocate(ee);
}

void deallocategridgeometry(gridgeomtype& gridgeom) { gridgeom = {}; }

int getfacenexttocells(const gridgeomtype& gridgeom, int j, int jn)
{
  // The lists of cells and faces run side by side, so the place of jn in one gives the face in the
  // other. If the cells share several faces, the first in the list is returned.
  const auto cells = getccwcellsaroundcell(gridgeom, j);
  for (int k = 1; k <= cells.size(); ++k)
    if (cells(k) == jn) return getccwfacesaroundcell(gridgeom, j)(k);
  return 0;
}

void initcelldatacwwindicesall(gridgeomtype& gridgeom, const dmatrix& coeff, bool isupper)
{
  foreachitem(gridgeom.mi, [&](int j) {
    const auto cells = getccwcellsaroundcell(gridgeom, j);
    // Earlier rows are each one longer than their face lists, which adds j - 1 to the start. If
    // cell 1 has 4 faces, its row fills 1 to 5 and the row of cell 2 starts at 5 + 2 - 1 = 6.
    int* positions = &gridgeom.celldata.ccwindices(gridgeom.celldata.ccwfaces.start(j) + j - 1);
    positions[0] = matrices::getidxrowcol(coeff.ia, coeff.ja, j, j);
    for (int k = 1; k <= cells.size(); ++k) {
      const int jn = cells(k);
      // Boundary cells are numbered above mi and get 0. In an upper triangle cell 5 also gets 0
      // for neighbour 3, but a position for neighbour 8.
      const bool inmatrix = jn <= gridgeom.mi && (!isupper || jn > j);
      positions[k] = inmatrix ? matrices::getidxrowcol(coeff.ia, coeff.ja, j, jn) : 0;
    }
  });
}

void rescalegridgeometry(gridgeomtype& gridgeom, double lengthmultiplier)
{
  // Areas grow with the square of the lengths and their inverses shrink by it: a multiplier of 2
  // gives 4 times the area and a quarter of the inverse. Normals and faceleftshare have no length
  // unit and stay as they are.
  const double areamultiplier = lengthmultiplier * lengthmultiplier;
  for (Array1<double>* lengths :
       {&gridgeom.cellx, &gridgeom.celly, &gridgeom.cellcentroidx, &gridgeom.cellcentroidy, &gridgeom.nodex,
        &gridgeom.nodey, &gridgeom.facelength, &gridgeom.facedistcentroids})
    for (double& length : *lengths) length *= lengthmultiplier;
  for (Array1<double>* areas : {&gridgeom.cellbatha, &gridgeom.cella})
    for (double& cellarea : *areas) cellarea = cellarea * lengthmultiplier * lengthmultiplier;
  for (Array1<double>* inverses : {&gridgeom.cellbathainv, &gridgeom.cellainv, &gridgeom.nodeainv})
    for (double& inverse : *inverses) inverse /= areamultiplier;
  // This has to follow the scaling of facelength, from which it is computed afresh.
  for (int k = 1; k <= gridgeom.e; ++k) gridgeom.facelengthinv(k) = 1 / gridgeom.facelength(k);
}

} // namespace surface::gridgeometry
