/*
 * Builds the matrices that turn face values into values of internal cells, and applies them. A
 * scalar row holds plain shares of the faces; the two rows of a vector also carry the face
 * normals. An init call must come before the products, which run over the mesh, the partial grid
 * or one cell. The least-squares versions need no matrix: they fit each cell afresh from the areas
 * and velocities they are given.
 */
#include "Solver/src/Operators/CellInterp.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"
#include "Solver/src/Operators/OperatorRows.h"

#include <cmath>

namespace surface::cellinterp {

namespace {

// Distance of the centroid of cell j from its face i, times the face's length, over the cell's area.
double faceshare(const gridgeomtype& gridgeom, int j, int i)
{
  const int face = gridgeometry::getccwfacesaroundcell(gridgeom, j)(i);
  // Two cells share a face, so side picks the part of the centroid distance that belongs to cell
  // j. In a unit square among its like that part is 0.5 and the share 0.5 * 1 / 1 = 0.5; the four
  // faces add up to 2.
  const int side = gridgeometry::getcelllrindexaroundccwfaces(gridgeom, j)(i);
  return gridgeom.facealpha(side, face) * gridgeom.facedistcentroids(face) * gridgeom.facelength(face) *
         gridgeom.cellainv(j);
}

// The operator of one direction: each face counts by what its normal has of it.
template <class Direction>
void initdirection(dmatrix& coeff, const gridgeomtype& gridgeom, const Direction& direction)
{
  buildoperator(coeff, gridgeom.mi, [&](int j, const auto& add) {
    const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
    for (int i = 1; i <= faces.size(); ++i) {
      const double weight = faceshare(gridgeom, j, i) * direction(faces(i));
      // Drops faces whose normal has nothing of this direction: of an axis-aligned square each
      // matrix keeps two faces out of four.
      if (std::abs(weight) > 1.0e-15) add(faces(i), weight);
    }
  });
}

} // namespace

// isscalar decides first, and iscomponents then has no effect. The scalar steps must keep their
// order, since values are set into rows whose columns are already laid out.
void initcellinterp2d(cellinterptype& interp, const gridgeomtype& gridgeom, bool isscalar, bool iscomponents)
{
  if (isscalar) {
    allocatecellinterp(interp, gridgeom.mi, getcellinterp2dnzbound(gridgeom), isscalar);
    initcellinterp2dcoeffstruct(interp.coeff, gridgeom);
    initcellinterp2dcoeffvalscalperot(interp.coeff, gridgeom);
  } else if (iscomponents)
    initcellinterp2dcoeffvalcompperot(interp.coeffx, interp.coeffy, gridgeom);
  else
    initcellinterp2dcoeffvalvecperot(interp.coeffx, interp.coeffy, gridgeom);
}

void deallocatecellinterp(cellinterptype& interp) { interp = cellinterptype(); }

void allocatecellinterp(cellinterptype& interp, int numcellsint, int numnz, bool isscalar)
{
  if (isscalar)
    matrices::hardallocatematrix(interp.coeff, numcellsint, numnz);
  else
    for (dmatrix* coeff : {&interp.coeffx, &interp.coeffy})
      matrices::hardallocatematrix(*coeff, numcellsint, numnz);
}

int getcellinterp2dnzbound(const gridgeomtype& gridgeom)
{
  // Internal cells come first and starts count from 1, so the start after their last list, less 1,
  // is the number of their items. Cells with 3, 4 and 3 faces have starts 1, 4, 8 and 11, which
  // gives 10.
  return gridgeom.celldata.ccwfaces.start(gridgeom.mi + 1) - 1;
}

void initcellinterp2dcoeffstruct(dmatrix& coeff, const gridgeomtype& gridgeom)
{
  const Lists<int>& faces = gridgeom.celldata.ccwfaces;
  for (int j = 1; j <= gridgeom.mi + 1; ++j) coeff.ia(j) = faces.start(j);
  for (int i = 1; i < faces.start(gridgeom.mi + 1); ++i) coeff.ja(i) = faces.items(i);
  matrices::sortja(coeff);
}

void initcellinterp2dcoeffvalscalperot(dmatrix& coeff, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.mi, [&](int j) { initcellinterp2dcoeffvalscalperotcell(coeff, gridgeom, j); });
}

void initcellinterp2dcoeffvalscalperotcell(dmatrix& coeff, const gridgeomtype& gridgeom, int j)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  // Sorting may have moved the columns out of their order around the cell, so an entry is
  // addressed by its face and not by i. The factor 0.5 turns the shares into a mean: 4 * 0.5 * 0.5
  // = 1 in the unit square.
  for (int i = 1; i <= faces.size(); ++i)
    matrices::setentry(coeff, j, faces(i), 0.5 * faceshare(gridgeom, j, i));
}

void initcellinterp2dcoeffvalvecperot(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom)
{
  initdirection(coeffx, gridgeom, [&](int face) { return gridgeom.facenormx(face); });
  initdirection(coeffy, gridgeom, [&](int face) { return gridgeom.facenormy(face); });
}

void initcellinterp2dcoeffvalcompperot(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom)
{
  initdirection(coeffx, gridgeom, [&](int face) { return std::abs(gridgeom.facenormx(face)); });
  initdirection(coeffy, gridgeom, [&](int face) { return std::abs(gridgeom.facenormy(face)); });
}

void computecellinterp2dscalarall(const cellinterptype& interp, const gridgeomtype&, bool useprt,
                                  const gridprtgeomtype* prtgrid, View1<const double> faceval,
                                  View1<double> cellval)
{
  // Without useprt, prtgrid is not read and may be null. Internal cells lead the partial list, so
  // its first prtmi items are all rows of the matrix.
  if (useprt)
    matrices::prodentries_mv(interp.coeff, faceval, prtgrid->cellfromprtcell, prtgrid->prtmi, cellval);
  else
    matrices::prod_mv(interp.coeff, faceval, cellval);
}

void computecellinterp2dvectorall(const cellinterptype& interp, const gridgeomtype&, bool useprt,
                                  const gridprtgeomtype* prtgrid, View1<const double> facen,
                                  View1<double> cellx, View1<double> celly)
{
  if (useprt)
    matrices::prodentries_mmv(interp.coeffx, interp.coeffy, facen, prtgrid->cellfromprtcell, prtgrid->prtmi,
                              cellx, celly);
  else
    matrices::prod_mmv(interp.coeffx, interp.coeffy, facen, cellx, celly);
}

void computecellinterp2dscalarcell(const cellinterptype& interp, View1<const double> faceval,
                                   View1<double> cellval, int j)
{
  cellval(j) = matrices::prodentry_mv(interp.coeff, faceval, j);
}

void computecellinterp2dvectorcell(const cellinterptype& interp, View1<const double> facen,
                                   View1<double> cellx, View1<double> celly, int j)
{
  computecellinterp2dvectorone(interp, facen, cellx(j), celly(j), j);
}

void computecellinterp2dvectorone(const cellinterptype& interp, View1<const double> facen, double& cx,
                                  double& cy, int j)
{
  cx = matrices::prodentry_mv(interp.coeffx, facen, j);
  cy = matrices::prodentry_mv(interp.coeffy, facen, j);
}

void computecellinterp2dvectorwlsall(const gridgeomtype& gridgeom, int numcellsint,
                                     View1<const double> faceareas, View1<const double> facevel,
                                     View1<double> cellu, View1<double> cellv)
{
  foreachitem(numcellsint, [&](int j) {
    computecellinterp2dvectorwlscell(gridgeom, faceareas, facevel, cellu(j), cellv(j), j);
  });
}

void computecellinterp2dvectorwlscell(const gridgeomtype& gridgeom, View1<const double> faceareas,
                                      View1<const double> facevel, double& cellvecxj, double& cellvecyj,
                                      int j)
{
  // The views serve as the functions of a face that the fit calls. With equal weights w at normals
  // (1, 0) and (-1, 0) only, and velocities 2 and -2, sxx is 2w, the determinant 0 and bx 4w, so
  // the vector is (2, 0).
  fitvector(gridgeom, faceareas, facevel, cellvecxj, cellvecyj, j);
}

} // namespace surface::cellinterp
