// The Laplacian of a velocity component at the faces: the flux of its gradient out of a quadrilateral around
// each face, over the area. Two corners stand for the face's cells, two for its nodes.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

struct fitinterptype;
struct gridprtgeomtype;

struct facelaplacetype {
  Array1<double> facedx; // from the tail's corner to the head's, ft
  Array1<double> facedy;
  Array1<double> dualdx; // from the left cell's corner to the right one's
  Array1<double> dualdy;
  Array1<double> fvinva; // 1 / area
  const gridgeomtype* gridgeom = nullptr;
  const fitinterptype* interpnode = nullptr;

  // Room for work
  Array1<double> cellgradx;
  Array1<double> cellgrady;
  Array1<double> nodegradx;
  Array1<double> nodegrady;
};

namespace facelaplace {

void initfacelaplace(facelaplacetype& facelapl, const gridgeomtype& gridgeom,
                     const fitinterptype& interpnode);
void initfacelaplacefv(facelaplacetype& facelapl, const gridgeomtype& gridgeom);
void initonefacelaplacefv(facelaplacetype& facelapl, const gridgeomtype& gridgeom, int k);
void allocatefacelaplace(facelaplacetype& facelapl, int ee, int mm, int nn);
inline void deallocatefacelaplace(facelaplacetype& facelapl) { facelapl = {}; }

// A boundary cell has the gradients of the cell inside.
double computelaplacianface(const facelaplacetype& facelapl, View1<const double> cellgradx,
                            View1<const double> cellgrady, View1<const double> nodegradx,
                            View1<const double> nodegrady, int k);
// At all faces, or those of the partial grid; other entries stay.
void computelaplacianall(facelaplacetype& facelapl, View2<const double> facevarlr,
                         View1<const double> cellgradx, View1<const double> cellgrady,
                         View1<double> facelaplvar, bool useprt, const gridprtgeomtype* prtgrid);
// Of both components, and their means at the nodes.
void computelaplaciandoubleall(facelaplacetype& facelapl, View2<const double> faceulr,
                               View2<const double> facevlr, View1<const double> cellugradx,
                               View1<const double> cellugrady, View1<const double> cellvgradx,
                               View1<const double> cellvgrady, View1<double> facelaplu,
                               View1<double> facelaplv, View1<double> nodelaplu, View1<double> nodelaplv,
                               bool useprt, const gridprtgeomtype* prtgrid);

} // namespace facelaplace
} // namespace surface
