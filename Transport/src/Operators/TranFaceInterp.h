// Values of a transported quantity on the faces, from those of the cells.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesStorage.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface {

struct gridgeomtype;
struct bdrygeomtype;

struct tranfaceinterptype {
  int numfaces = 0;
  int method = transportcontrol::nointerpolation;
  dmatrix coeff;      // faces x all cells; a boundary face takes the value of its boundary cell
  Array1<int> active; // of the constant method: 1 where a face takes the constant, else 0
};

namespace transportfaceinterpolation {

using enum transportcontrol::interpolation;

// An unknown method ends the process.
void inittranfaceinterp(tranfaceinterptype& tranfaceinterp, const gridgeomtype& gridgeom,
                        const bdrygeomtype& bdrygeom, int faceinterpmethodid);
void deallocatetranfaceinterp(tranfaceinterptype& tranfaceinterp);
// Drops the weights that are at most tol times the sum of their row.
void inittranfaceinterppack(dmatrix& coeff, double tol);

// The weights of all faces, built anew.
inline void inittranfaceinterpconst(View1<int> active) { active.fill(1); }
void inittranfaceinterpcoeffarithmetic(dmatrix& coeff, const gridgeomtype& gridgeom,
                                       const bdrygeomtype& bdrygeom);
void inittranfaceinterpcoefflinear(dmatrix& coeff, const gridgeomtype& gridgeom,
                                   const bdrygeomtype& bdrygeom);

// The weights where cells may be dry: a face between a wet and a dry cell takes the value of the wet one. The
// constant is left to faces between two wet cells.
void updatetranfaceinterpwet(tranfaceinterptype& tranfaceinterp, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom, View1<const double> cellvolstate);
void updatetranfaceinterpwetconst(View1<int> active, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate);
void updatefaceinterpwetconstface(View1<int> active, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate, int k);
void updatetranfaceinterpwetarithmetic(dmatrix& coeff, const gridgeomtype& gridgeom,
                                       const bdrygeomtype& bdrygeom, View1<const double> cellvolstate);
void updatetranfaceinterpwetlinear(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                                   View1<const double> cellvolstate);

// Of the constant method.
void computetranfaceinterpscalarall(const tranfaceinterptype& tranfaceinterp, double valconst,
                                    View1<double> faceval);
void computetranfaceinterpscalarface(const tranfaceinterptype& tranfaceinterp, double valconst, int k,
                                     double& faceval);
// Of the methods with weights, from the values of all cells: one quantity, or one in each column. An operator
// without weights leaves all faces as they are.
void computetranfaceinterparrayall(const tranfaceinterptype& tranfaceinterp, View1<const double> cellval,
                                   View1<double> faceval);
void computetranfaceinterparrayface(const tranfaceinterptype& tranfaceinterp, View1<const double> cellval,
                                    int k, double& faceval);
void computetranfaceinterpmatrixall(const tranfaceinterptype& tranfaceinterp, View2<const double> cellval,
                                    View2<double> faceval);
void computetranfaceinterpmatrixface(const tranfaceinterptype& tranfaceinterp, View2<const double> cellval,
                                     int k, View1<double> faceval);

} // namespace transportfaceinterpolation
} // namespace surface
