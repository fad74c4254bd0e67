// The gradient of a quantity along the normal of each face, from the values of the cells.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesStorage.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface {

struct gridgeomtype;
struct bdrygeomtype;

struct tranfacengradtype {
  int numfaces = 0;
  int methodid = transportcontrol::nonormalgradient;
  double gridnormaltol = 1e-10; // the hybrid method corrects a face that is more oblique than this
  dmatrix coeff;    // faces x all cells, 1/ft; positive where the quantity grows from left to right
  dmatrix coeffwet; // from the first wet update on: the same, with 0 in the rows of dry faces
};

namespace transportfacenormalgradient {

using enum transportcontrol::normalgradient;

// An unknown method ends the process.
void inittranfacengrad(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                       const bdrygeomtype& bdrygeom, double gridnormaltol, int methodid);
void deallocatetranfacengrad(tranfacengradtype& tranfacengrad);
// Ignores 0 and less.
void settranfacengradgridnormaltol(tranfacengradtype& tranfacengrad, double gridnormaltol);

// These build the matrix anew: by the record's method; from the two cells of a face; or with the gradient
// along an oblique face taken from the cells around its two nodes.
void inittranfacengradcoeff(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                            const bdrygeomtype& bdrygeom);
void inittranfacengradcd(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                         const bdrygeomtype& bdrygeom);
void inittranfacengradhybrid(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom, double tol);
// Drops the coefficients that are 0, or at most tol times the sum of their row's sizes.
void inittranfacengradpack(tranfacengradtype& tranfacengrad);
void initfacengradmatrixpack(dmatrix& coeff, double tol);

// From the values of all cells, wet or not.
void computetranfacengradall(const tranfacengradtype& tranfacengrad, View1<const double> cellvar,
                             View1<double> dvardn);
double computetranfacengradface(const tranfacengradtype& tranfacengrad, View1<const double> cellvar, int k);

// For the central method only. A boundary cell is as wet as its inner cell.
void updatetranfacengradwet(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                            const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                            View1<const double> faceareastate);
void updatetranfacengradwetcd(tranfacengradtype& tranfacengrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                              View1<const double> faceareastate);

} // namespace transportfacenormalgradient
} // namespace surface
