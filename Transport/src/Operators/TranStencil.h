// What the matrices and operators of the transport have in common: a cell's neighbours, and when a cell is
// dry.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesStorage.h"
#include "Solver/src/Mesh/GridGeometry.h"

namespace surface::transportstencil {

// A volume, wet area or flow up to this is no water.
inline constexpr double nowater = 1e-30;

// Calls work(face, cell, orientation) for each face of cell j and the cell across it. The orientation times a
// face's flow leaves the cell.
inline void foreachneighbour(const gridgeomtype& gridgeom, int j, const auto& work)
{
  using namespace gridgeometry;
  const View1<const int> faces = getccwfacesaroundcell(gridgeom, j),
                         cells = getccwcellsaroundcell(gridgeom, j);
  const View1<const std::int8_t> orientations = getccwfaceoriensaroundcell(gridgeom, j);
  for (int i = 1; i <= faces.size(); ++i) work(faces(i), cells(i), orientations(i));
}

// A matrix of zeros with a row for each internal cell, and in it one entry for the cell itself and one for
// each neighbour up to the last column, however many faces the two share.
void buildneighbourpattern(dmatrix& coeff, const gridgeomtype& gridgeom, int lastcolumn);

// Keeps the coefficients whose size exceeds tol times the sum of the sizes in their row.
void dropsmallcoefficients(dmatrix& coeff, double tol);

} // namespace surface::transportstencil
