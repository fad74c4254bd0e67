// Gradients of cells and nodes from values on the faces, by the rule of Green and Gauss: the values times the
// outward normals around a polygon, over its area. A field has a value on both sides of each face: row 1 on
// its left, row 2 on its right.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

struct gridprtgeomtype;

namespace gridgradient {

// A cell takes the values on its own side of its faces, dry ones too. Without water (cellvol) it has no
// gradient. The procedures for all cells visit the internal ones, or those of the partial grid, and leave
// other entries as they are.
void computecellgradone(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                        View1<const double> cellvol, View1<double> cellgradx, View1<double> cellgrady, int j);
void computecellgradall(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                        View1<const double> cellvol, View1<double> cellgradx, View1<double> cellgrady,
                        bool useprt, const gridprtgeomtype* prtgrid);
// Gradients of both components of a vector.
void computecellgraddoubleone(const gridgeomtype& gridgeom, View2<const double> faceulr,
                              View2<const double> facevlr, View1<const double> cellvol,
                              View1<double> cellugradx, View1<double> cellugrady, View1<double> cellvgradx,
                              View1<double> cellvgrady, int j);
void computecellgraddoubleall(const gridgeomtype& gridgeom, View2<const double> faceulr,
                              View2<const double> facevlr, View1<const double> cellvol,
                              View1<double> cellugradx, View1<double> cellugrady, View1<double> cellvgradx,
                              View1<double> cellvgrady, bool useprt, const gridprtgeomtype* prtgrid);

// Gradients that lead to no new extremes: half way to each wet neighbour behind an open face, the value lies
// between those of the two cells (cellvar). The components of a vector are limited apart.
void computecellgradlimone(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                           View1<const double> cellvol, View1<const double> facearea,
                           View1<const double> cellvar, View1<double> cellgradx, View1<double> cellgrady,
                           int j);
void computecellgradlimall(const gridgeomtype& gridgeom, View2<const double> facevalslr,
                           View1<const double> cellvol, View1<const double> facearea,
                           View1<const double> cellvar, View1<double> cellgradx, View1<double> cellgrady,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computecellgradlimdoubleone(const gridgeomtype& gridgeom, View2<const double> faceulr,
                                 View2<const double> facevlr, View1<const double> cellvol,
                                 View1<const double> facearea, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> cellugradx,
                                 View1<double> cellugrady, View1<double> cellvgradx, View1<double> cellvgrady,
                                 int j);
void computecellgradlimdoubleall(const gridgeomtype& gridgeom, View2<const double> faceulr,
                                 View2<const double> facevlr, View1<const double> cellvol,
                                 View1<const double> facearea, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> cellugradx,
                                 View1<double> cellugrady, View1<double> cellvgradx, View1<double> cellvgrady,
                                 bool useprt, const gridprtgeomtype* prtgrid);

// Around a node lie the points of its cells. The field must be the same on both sides of the faces: only the
// left one is read.
void computenodegradone(const gridgeomtype& gridgeom, View2<const double> facevalslr, View1<double> nodegradx,
                        View1<double> nodegrady, int i);
void computenodegradall(const gridgeomtype& gridgeom, View2<const double> facevalslr, View1<double> nodegradx,
                        View1<double> nodegrady, bool useprt, const gridprtgeomtype* prtgrid);

} // namespace gridgradient
} // namespace surface
