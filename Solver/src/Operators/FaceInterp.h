// The tangential part of a vector at the faces, of which only the normal components are known.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

struct gridprtgeomtype;

// From each of its two cells a face takes the vector that fits the normal components of three faces best: its
// own and those before and after it around the cell. Behind a boundary face there is nothing to fit. The
// tangent is the normal turned a quarter turn counter-clockwise.
struct faceinterptype {
  // Weights of the sums of nx v and ny v over the three faces.
  Array1<double> coeffl1;
  Array1<double> coeffl2;
  Array1<double> coeffr1;
  Array1<double> coeffr2;
  // Weights of the normal components themselves: left, right, and half of each.
  dmatrix coefftl;
  dmatrix coefftr;
  dmatrix coefft;
};

namespace faceinterp {

void initinterpfaces(faceinterptype& interp, const gridgeomtype& gridgeom);
void deallocateinterpfaces(faceinterptype& interp, bool inclhardpntrs = true);
void allocateinterpfaces(faceinterptype& interp, int num);
void initinterponeface(faceinterptype& interp, const gridgeomtype& gridgeom, int k);
void initinterponefacedev(faceinterptype& interp, const gridgeomtype& gridgeom);
void initinterponefacedevtanside(const gridgeomtype& gridgeom, dmatrix& coefftlr,
                                 View1<const int> facesidecell);
void initinterponefacedevtan(const gridgeomtype& gridgeom, const dmatrix& coefftl, const dmatrix& coefftr,
                             dmatrix& coefft);
// The faces around face k in cell j and their weights; 0 when there is nothing to fit.
void computefaceinterpcoeffindex(const gridgeomtype& gridgeom, int k, int j, double (&ct)[3], int (&idx)[3]);

// Tangential values of face k from both sides, and their mean: half the left one on a boundary face.
void computeinterptanonefacedev(const faceinterptype& interp, View1<const double> nvalfaces,
                                double& tvalfacel, double& tvalfacer, int k);
double computeinterptanfacedev(const faceinterptype& interp, View1<const double> nvalfaces, int k);
// Tangential values without the matrices; also the face's normal and its normal value.
void computeinterptanoneface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> nvalfaces, double& n1, double& n2, double& nvalface,
                             double& tvalfacel, double& tvalfacer, int k);

// Components of the vector on the left (1) and right (2) side of each face.
void computeinterpfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                        View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                        bool useprt, const gridprtgeomtype* prtgrid);
void computeinterponeface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                          View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr, int k);

// Water joins the two sides of a wet face: both take their mean. A boundary face has its left side only, and
// a dry one keeps both apart.
void computeinterpwetfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> areafaces, View1<const int> bdrycellfromface,
                           View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computeinterponewetface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> areafaces, View1<const int> bdrycellfromface,
                             View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                             int k);
void avgonetanwetface(View1<const double> areafaces, View1<const int> bdrycellfromface, double& tvalfacel,
                      double& tvalfacer, int k);
void avgonewetface(View1<const double> areafaces, View1<const int> bdrycellfromface, View2<double> faceulr,
                   View2<double> facevlr, int k);
void computeinterptanwetfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                              View1<const double> areafaces, View1<const int> bdrycellfromface,
                              View1<const double> nvalfaces, View1<double> tvalfaces, bool useprt,
                              const gridprtgeomtype* prtgrid);
void computeinterptanwetface(const faceinterptype& interp, View1<const double> areafaces,
                             View1<const int> bdrycellfromface, View1<const double> nvalfaces,
                             View1<double> tvalfaces, int k);

// Back from the components of both sides to the tangential velocity.
void computeinterptanfaces(const gridgeomtype& gridgeom, View1<const double> nvalfaces,
                           View2<const double> faceulr, View2<const double> facevlr, View1<double> facevelt,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computeinterptanface(const gridgeomtype& gridgeom, View1<const double> facevel,
                          View2<const double> faceulr, View2<const double> facevlr, double& tvelface, int k);

} // namespace faceinterp
} // namespace surface
