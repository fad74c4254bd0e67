// The vector at a node or in a cell whose normal components fit those of the faces around it best.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Mesh/GridGeometry.h"

namespace surface {

struct gridprtgeomtype;

// Faces weigh by their inverse length around a node, and by their length around a cell; dry ones too. Where
// all are parallel, the vector has nothing across their normal.
struct fitinterptype {
  // The matrix of the normal equations over its determinant, for each node or cell.
  Array1<double> coeffa11;
  Array1<double> coeffa12;
  Array1<double> coeffa22;
  // Of nodes only: the components as sums over the faces.
  dmatrix coeffu;
  dmatrix coeffv;
};

namespace fitinterp {

void initfitinterpnodes(fitinterptype& interp, const gridgeomtype& gridgeom);
void initfitinterponenode(fitinterptype& interp, const gridgeomtype& gridgeom, int i);
void initfitinterponenodedev(const fitinterptype& interp, const gridgeomtype& gridgeom, dmatrix& coeffu,
                             dmatrix& coeffv);
void initfitinterpcells(fitinterptype& interp, const gridgeomtype& gridgeom);
void initfitinterponecell(fitinterptype& interp, const gridgeomtype& gridgeom, int j);
void allocatefitinterp(fitinterptype& interp, int num);
void deallocatefitinterp(fitinterptype& interp, bool inclhardpntrs = true);

// All nodes, or those of the partial grid; other entries stay.
void computefitinterpnodes(const fitinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> nvalfaces, View1<double> nodeu, View1<double> nodev,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computefitinterponenode(const fitinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> nvalfaces, View1<double> nodeu, View1<double> nodev, int i);
void computefitinterponenodedev(const fitinterptype& interp, View1<const double> nvalfaces, double& nodeu,
                                double& nodev, int i);
// One node without coeffu and coeffv.
void computefitinterponenodeold(const fitinterptype& interp, const gridgeomtype& gridgeom,
                                View1<const double> nvalfaces, View1<double> nodeu, View1<double> nodev,
                                int i);

// Boundary cells are included.
void computefitinterpcells(const fitinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> nvalfaces, View1<double> cellu, View1<double> cellv,
                           bool useprt, const gridprtgeomtype* prtgrid);
void computefitinterponecell(const fitinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> nvalfaces, View1<double> cellu, View1<double> cellv, int j);

} // namespace fitinterp
} // namespace surface
