// Values at the nodes from those of the cells or faces around them. The procedures for all nodes visit those
// of the mesh or of its partial grid, and leave other entries as they are.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

#include <cstdint>

namespace surface {

struct gridprtgeomtype;

namespace nodeinterp {

// The mean of the internal cells with water, weighted by their inverse area; without one, of the dry cells.
void computenodeinterpfromwetcellsall(const gridgeomtype& gridgeom, View1<const double> cellval,
                                      View1<const double> cellvol, View1<double> nodeval, bool useprt,
                                      const gridprtgeomtype* prtgrid);
void computenodeinterpfromwetcellsnode(const gridgeomtype& gridgeom, View1<const double> cellval,
                                       View1<const double> cellvol, View1<double> nodeval, int i);

// The mean of all faces, weighted by their inverse length: of one field, and of two.
void computenodeinterpfromfacesavgall(const gridgeomtype& gridgeom, View1<const double> faceval,
                                      View1<double> nodeval, bool useprt, const gridprtgeomtype* prtgrid);
void computenodeinterpfromfacesavgnode(const gridgeomtype& gridgeom, View1<const double> faceval,
                                       View1<double> nodeval, int i);
void computenodeinterpfromfacesimple(const gridgeomtype& gridgeom, View1<const double> faceu,
                                     View1<const double> facev, View1<double> nodeu, View1<double> nodev,
                                     bool useprt, const gridprtgeomtype* prtgrid);
void avgonesimplenode(const gridgeomtype& gridgeom, View1<const double> faceu, View1<const double> facev,
                      View1<double> nodeu, View1<double> nodev, int i);

// One velocity for each cell around a node, from those on both sides of the faces.
using nodeaverage = void(const gridgeomtype& gridgeom, View1<const double> areafaces,
                         View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                         View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, int i);
using nodeaverages = void(const gridgeomtype& gridgeom, View1<const double> areafaces,
                          View1<const std::uint8_t> isnodebdry, View2<const double> faceulr,
                          View2<const double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                          const gridprtgeomtype* prtgrid);

// The mean over the faces that water joins, weighted by their inverse length. It never reaches across a dry
// face, which counts with the side that looks into the water.
nodeaverage avgonewetnode;
nodeaverages computeinterpwetnodes;
// The mean over the faces that water joins, weighted by their flow area over their length.
nodeaverage avgonewetareanode;
nodeaverages computeinterpwetareanodes;
// The mean over the cell's own two faces, wet or dry.
nodeaverage avgonenode;
nodeaverages computenodeinterpfromfacevellr;

} // namespace nodeinterp
} // namespace surface
