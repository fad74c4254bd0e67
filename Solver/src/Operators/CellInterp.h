// Values of internal cells from values on their faces.
#pragma once

#include "Common/src/Numbers.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

struct gridprtgeomtype;

// One row for each internal cell, one column for each face. Either coeff is built, or coeffx and coeffy.
struct cellinterptype {
  dmatrix coeff;  // from a scalar
  dmatrix coeffx; // from the components along the face normals
  dmatrix coeffy;
};

namespace cellinterp {

// Perot's reconstruction (J. Comput. Phys. 159, 2000): a face counts by its length times its distance from
// the centroid. Three kinds: a scalar, a vector, or a scalar that is averaged by direction.
void initcellinterp2d(cellinterptype& interp, const gridgeomtype& gridgeom, bool isscalar,
                      bool iscomponents = false);
void deallocatecellinterp(cellinterptype& interp);
void allocatecellinterp(cellinterptype& interp, int numcellsint, int numnz, bool isscalar);
int getcellinterp2dnzbound(const gridgeomtype& gridgeom);
void initcellinterp2dcoeffstruct(dmatrix& coeff, const gridgeomtype& gridgeom);
void initcellinterp2dcoeffvalscalperot(dmatrix& coeff, const gridgeomtype& gridgeom);
void initcellinterp2dcoeffvalscalperotcell(dmatrix& coeff, const gridgeomtype& gridgeom, int j);
void initcellinterp2dcoeffvalvecperot(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom);
void initcellinterp2dcoeffvalcompperot(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom);

// All internal cells, or those of the partial grid; other entries keep what they hold.
void computecellinterp2dscalarall(const cellinterptype& interp, const gridgeomtype& gridgeom, bool useprt,
                                  const gridprtgeomtype* prtgrid, View1<const double> faceval,
                                  View1<double> cellval);
void computecellinterp2dvectorall(const cellinterptype& interp, const gridgeomtype& gridgeom, bool useprt,
                                  const gridprtgeomtype* prtgrid, View1<const double> facen,
                                  View1<double> cellx, View1<double> celly);
void computecellinterp2dscalarcell(const cellinterptype& interp, View1<const double> faceval,
                                   View1<double> cellval, int j);
void computecellinterp2dvectorcell(const cellinterptype& interp, View1<const double> facen,
                                   View1<double> cellx, View1<double> celly, int j);
void computecellinterp2dvectorone(const cellinterptype& interp, View1<const double> facen, double& cx,
                                  double& cy, int j);

// The vector whose normal components fit those of the faces best, each face weighted by its area. Where all
// wet faces are parallel it lies along their normal, and without any it is 0.
void computecellinterp2dvectorwlsall(const gridgeomtype& gridgeom, int numcellsint,
                                     View1<const double> faceareas, View1<const double> facevel,
                                     View1<double> cellu, View1<double> cellv);
void computecellinterp2dvectorwlscell(const gridgeomtype& gridgeom, View1<const double> faceareas,
                                      View1<const double> facevel, double& cellvecxj, double& cellvecyj,
                                      int j);
// The fit itself: weightof(k) and component(k) are those of face k. A component may be a record of several,
// and each then has its vector.
template <class Weights, class Components, class Value>
void fitvector(const gridgeomtype& gridgeom, const Weights& weightof, const Components& component,
               Value& cellvecxj, Value& cellvecyj, int j)
{
  double sxx = 0, sxy = 0, syy = 0;
  Value bx{}, by{};
  for (const int face : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const double faceweight = weightof(face);
    if (faceweight < 1.0e-20) continue;
    const double weight = faceweight * gridgeom.cellbathainv(j);
    const double nx = gridgeom.facenormx(face), ny = gridgeom.facenormy(face);
    const Value value = component(face);
    sxx += weight * nx * nx;
    sxy += weight * nx * ny;
    syy += weight * ny * ny;
    bx += weight * nx * value;
    by += weight * ny * value;
  }
  const double determinant = sxx * syy - sxy * sxy, trace = sxx + syy;
  if (determinant > 1.0e-12 * trace * trace) {
    const double divisor = atleast(determinant, 1.0e-20);
    cellvecxj = (syy * bx - sxy * by) / divisor;
    cellvecyj = (sxx * by - sxy * bx) / divisor;
    return;
  }
  // Between dry banks the wet faces are parallel, and tell only the velocity along their normal.
  cellvecxj = trace > 0 ? bx / trace : Value{};
  cellvecyj = trace > 0 ? by / trace : Value{};
}

} // namespace cellinterp
} // namespace surface
