// Values at points of a mesh, from values at its faces and nodes. Each rule for one field has a twin that
// serves two, such as the components of a vector.
#pragma once

#include "Solver/src/Mesh/GridGeometry.h"

namespace surface::gridgeometry {

// A point on a face lies at a weight: 0 at the face's tail, 1 at its head. Beyond them, the line goes on.

// Along the straight line between the two nodes.
double lininterpface(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues);
void lininterpface2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues1,
                    View1<const double> nodevalues2, double& faceval1, double& faceval2);
// The negative of that, to follow a velocity back.
double neglininterpface(const gridgeomtype& gridgeom, int face, double weight,
                        View1<const double> nodevalues);
void neglininterpface2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> nodevalues1,
                       View1<const double> nodevalues2, double& faceval1, double& faceval2);

// From the one node to the value in the middle of the face, and on to the other node.
double pwlininterpfacel(const gridgeomtype& gridgeom, int face, double weight, View1<const double> facevalues,
                        View1<const double> nodevalues);
void pwlininterpfacel2(const gridgeomtype& gridgeom, int face, double weight, View1<const double> facevalues1,
                       View1<const double> facevalues2, View1<const double> nodevalues1,
                       View1<const double> nodevalues2, double& faceval1, double& faceval2);

// From node to node over the middle of the face, as one cell sees it: faces have a value on the left (1) and
// right (2) side, and nodes one for each of the cells around them. A cell that doesn't touch the face takes
// its right side.
double pwlininterpface(const gridgeomtype& gridgeom, int cell, int face, double weight,
                       View2<const double> facevalues, View2<const double> nodevalues);
void pwlininterpface2(const gridgeomtype& gridgeom, int cell, int face, double weight,
                      View2<const double> facevalues1, View2<const double> facevalues2,
                      View2<const double> nodevalues1, View2<const double> nodevalues2, double& faceval1,
                      double& faceval2);
// The cell's own value at a node. A cell that isn't around the node has none: 0, and the twin writes nothing.
double pwlininterpnode(const gridgeomtype& gridgeom, int cell, int node, View2<const double> nodevalues);
void pwlininterpnode2(const gridgeomtype& gridgeom, int cell, int node, View2<const double> nodevalues1,
                      View2<const double> nodevalues2, double& nodeval1, double& nodeval2);

// Plain mean over the faces that meet at the node.
double avgnodefromfaces(const gridgeomtype& gridgeom, int node, View1<const double> facevalues);
void avgnodefromfaces2(const gridgeomtype& gridgeom, int node, View1<const double> facevalues1,
                       View1<const double> facevalues2, double& nodeavg1, double& nodeavg2);

// A point in a cell lies at (locx, locy) from the cell's first node. It takes a share of the value at each
// node or face of the cell, counter-clockwise.

// Shares of the nodes: the coordinates of Wachspress (A Rational Finite Element Basis, 1975). On the far side
// of a crooked cell they may cancel; then they come as they are, without a sum of 1.
Array1<double> barycoords(const gridgeomtype& gridgeom, int cell, double locx, double locy);
void computebarycoords(const gridgeomtype& gridgeom, int cell, double locx, double locy,
                       View1<double> coords);
double baryinterpcell(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                      View1<const double> nodevalues);
double baryinterpnodes(const gridgeomtype& gridgeom, View1<const int> nodes, View1<const double> coords,
                       View1<const double> nodevalues);
// Nodes with several values each: ccwindices says which.
double baryinterpnodesindexed(const gridgeomtype& gridgeom, View1<const int> nodes,
                              View1<const std::uint16_t> ccwindices, View1<const double> coords,
                              View2<const double> nodevalues);
// Hands as much as possible from the nodes to the faces between them. Two nodes are the ends of one face.
void combinedcoords(View1<const double> ininodecoords, View1<double> resnodecoords,
                    View1<double> resfacecoords);

// Shares of the faces: length over distance. A point on or behind some faces (within 1e-10 ft2 of twice the
// triangle's area) belongs to those alone.
Array1<double> facecoords(const gridgeomtype& gridgeom, int cell, double locx, double locy);
void computefacecoords(const gridgeomtype& gridgeom, int cell, double locx, double locy,
                       View1<double> coords);
double faceinterpcell(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                      View1<const double> facevalues);
double faceinterpfaces(const gridgeomtype& gridgeom, View1<const int> faces, View1<const double> coords,
                       View1<const double> facevalues);
// From faces with a value on each side: the cell takes its own side, or the one named by orientation (above 0
// left) or by row.
double faceinterpcelloriented(const gridgeomtype& gridgeom, int cell, View1<const double> coords,
                              View2<const double> facevalueslr);
double faceinterpfacesoriented(const gridgeomtype& gridgeom, View1<const int> faces,
                               View1<const std::int8_t> oriens, View1<const double> coords,
                               View2<const double> facevalueslr);
double faceinterpfacesindexed(const gridgeomtype& gridgeom, View1<const int> faces,
                              View1<const std::int8_t> lrindices, View1<const double> coords,
                              View2<const double> facevalueslr);

// The middle of a face, and how far apart two of them lie.
void computefacecoordinate(const gridgeomtype& gridgeom, int k, double& fx, double& fy);
double computefacedistancetoface(const gridgeomtype& gridgeom, int k1, int k2);

} // namespace surface::gridgeometry
