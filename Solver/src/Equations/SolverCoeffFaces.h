// What all equation sets do alike with their record and its faces.
#pragma once

#include "Solver/src/Equations/SolverCoeff.h"
#include "Solver/src/Operators/CellInterp.h"

namespace surface::solvercoeff {

// A set with slopes of the water surface of its own hands them in, for the friction of mud and debris.
void initcoeffdata(coeffdatatype& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate,
                   bool keepsconveyances, View1<const double> facegradhn = {},
                   View1<const double> facegradht = {});
void deallocatecoeffdata(coeffdatatype& coeffdata, bool inclhardpntrs);

// A film of water does not flow. A radius that is not a number counts as dry.
inline constexpr double dryhydraulicradius = 1.0e-6; // ft
inline bool iswet(const bathstatetype& facebathstate, int k)
{
  return facebathstate.facehydradstate(k) > dryhydraulicradius;
}

// Does the flow between a cell and its neighbour follow from their levels? A boundary cell counts when its
// level is given.
inline bool exchanges(const gridgeomtype& gridgeom, const hydraulicsetuptype& setup, int neighbour)
{
  return neighbour <= gridgeom.mi || setup.cellbdrytype(neighbour) == hydraulicsetup::stagecell;
}

// How much higher the water stood on the right of face k than on its left at the start of the step,
inline double initialstep(const gridgeomtype& gridgeom, const hydraulicsetuptype& setup, int k)
{
  return setup.cellinih(gridgeom.facercell(k)) - setup.cellinih(gridgeom.facelcell(k));
}
// and with a share of what the levels rose since. A given stage does not rise.
inline double levelstep(const gridgeomtype& gridgeom, const hydraulicsetuptype& setup,
                        View1<const double> cellhrise, double share, int k)
{
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const double rise = (right <= gridgeom.mi ? cellhrise(right) : 0) - cellhrise(left);
  return initialstep(gridgeom, setup, k) + share * rise;
}

// The velocity head u^2/2g, ft, of the water that runs through cell j towards its face k. It follows from the
// faces of the cell: their velocities along their normals, speedof(face), and what each counts for,
// weightof(face).
template <class Speeds, class Weights>
double headtowards(const coeffdatatype& coeffdata, double grav, const Speeds& speedof,
                   const Weights& weightof, int j, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  double u, v;
  cellinterp::fitvector(gridgeom, weightof, speedof, u, v, j);
  const double along = gridgeom.facenormx(k) * u + gridgeom.facenormy(k) * v;
  return square(atleast(gridgeom.facelcell(k) == j ? along : -along, 0.0)) / (2 * grav);
}

// How high the water in cell j stands above its face k. A face can begin below the bottom of its cell, and
// mustn't let out what isn't there: a film counts with twice its depth, and a dry cell has none.
inline double heightbefore(const coeffdatatype& coeffdata, View1<const double> cellh, int j, int k)
{
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  return atmost(cellh(j) - bathy.facez(k), 2 * (cellh(j) - bathy.cellz(j)));
}

// Water runs over an edge at critical depth: two thirds of the head before it, which is its height above the
// invert and its velocity head. A steep stream, which comes faster than waves run, keeps its depth.
inline double edgedepth(double height, double velocityhead)
{
  return atmost((height + velocityhead) * 2 / 3, height);
}

// Imposes the levels of the boundaries. However low a stage lies, the water before it leaves the mesh at
// critical depth. Over an edge comes back only what stands beyond it: once the last outer iteration of the
// step, if given, had no outflow there, the edge keeps to the stage.
void imposeboundarylevels(coeffdatatype& coeffdata, hydraulicsetuptype& setup, View1<double> cellh,
                          View1<const double> cellz, View1<const double> lastfaceflow = {});

// The velocities on both sides of the faces, and from them those around the nodes.
void computefaceuv(const coeffdatatype& coeffdata, View1<const double> facevel, View2<double> faceulr,
                   View2<double> facevlr, bool useprt = false, const gridprtgeomtype* prtgrid = nullptr);
void computenodeuv(const coeffdatatype& coeffdata, View2<const double> faceulr, View2<const double> facevlr,
                   View2<double> nodeu, View2<double> nodev, bool useprt = false,
                   const gridprtgeomtype* prtgrid = nullptr);

// Bed shear stress by Manning's formula, lb/ft2. Faces beyond the last density take that one.
void computefaceshear(const coeffdatatype& coeffdata, double grav, View1<const double> facevelmag,
                      View1<const double> facevel, View1<const double> waterdensity, View1<double> faceshear);
double computefaceshearface(double grav, double waterdensity, View1<const double> facemanning,
                            View1<const double> facehydrad, View1<const double> facevelmag,
                            View1<const double> facevel, View1<double> faceshear, int k);

// Gravity's part in a face's change of velocity over the step, ft/s.
void computefacepresgradterm(const coeffdatatype& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellh, View1<float> term);

} // namespace surface::solvercoeff
