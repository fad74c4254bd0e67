// Gradients of a cell field at the faces: along the normal, from left to right, and along the face.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Operators/FaceInterp.h"

namespace surface {

// One row for each face, one column for each cell. The equation sets take tangential gradients from the
// normal ones through gradtfaceinterp; gradcoefft is only built on request.
struct facegradtype {
  dmatrix gradcoeffn;
  dmatrix gradcoefft;
  const faceinterptype* gradtfaceinterp = nullptr;
  const gridgeomtype* gridgeom = nullptr;
};

struct facegradientpair {
  double normal = 0;
  double tangential = 0;
};

namespace facegradient {

// No correction is made where the line between the centres leaves the normal, whatever the tolerance.
void initfacegrad(facegradtype& facegrad, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                  double gridnormaltol, bool initalsotangential, const faceinterptype* faceinterp = nullptr);
void initmatrixgradncoeff(dmatrix& gradmatrix, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom);
// Green-Gauss over the polygons through the cells around the face's two nodes. A boundary face has none.
void initmatrixgradtcoeff(dmatrix& gradmatrix, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom);
// Without inclhardpntrs the matrices stay.
void deallocatefacegrad(facegradtype& facegrad, bool includetangential, bool inclhardpntrs = true);

// At face k. The forms with "aux" take the tangential gradient from the normal ones of all faces. The "wet"
// forms answer 0 where the hydraulic radius is 1e-10 or less.
double computefacegradn(const facegradtype& facegrad, View1<const double> cellvar, int k);
double computefacegradt(const facegradtype& facegrad, View1<const double> cellvar, int k);
double computefacegradtaux(const facegradtype& facegrad, View1<const double> facegradn, int k);
facegradientpair computefacegrad(const facegradtype& facegrad, View1<const double> cellvar, int k);
double computefacewetgradn(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, int k);
double computefacewetgradt(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, int k);
double computefacewetgradtaux(const facegradtype& facegrad, View1<const double> facegradn,
                              View1<const double> facehydrad, int k);
facegradientpair computefacewetgrad(const facegradtype& facegrad, View1<const double> cellvar,
                                    View1<const double> facehydrad, int k);

// At all faces, or those of the partial grid; other entries stay.
void computefacegradnall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                         bool useprt, const gridprtgeomtype* prtgrid);
void computefacegradtall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradt,
                         bool useprt, const gridprtgeomtype* prtgrid);
void computefacegradtauxall(const facegradtype& facegrad, View1<const double> facegradn,
                            View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid);
void computefacegradall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                        View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid);
void computefacegradauxall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                           View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid);
void computefacewetgradnall(const facegradtype& facegrad, View1<const double> cellvar,
                            View1<const double> facehydrad, View1<double> facegradn, bool useprt,
                            const gridprtgeomtype* prtgrid);
void computefacewetgradtall(const facegradtype& facegrad, View1<const double> cellvar,
                            View1<const double> facehydrad, View1<double> facegradt, bool useprt,
                            const gridprtgeomtype* prtgrid);
void computefacewetgradtauxall(const facegradtype& facegrad, View1<const double> facegradn,
                               View1<const double> facehydrad, View1<double> facegradt, bool useprt,
                               const gridprtgeomtype* prtgrid);
void computefacewetgradall(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, View1<double> facegradn, View1<double> facegradt,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computefacewetgradauxall(const facegradtype& facegrad, View1<const double> cellvar,
                              View1<const double> facehydrad, View1<double> facegradn,
                              View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid);

} // namespace facegradient
} // namespace surface
