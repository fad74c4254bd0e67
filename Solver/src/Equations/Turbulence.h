// Horizontal turbulence: eddy viscosities, and the momentum that they spread. All of it is explicit, and
// boundaries are free of shear.
#pragma once

#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Operators/FaceLaplace.h"

namespace surface {

struct solvercontroltype;

struct turbulencetype {
  Array1<double> cellugradx; // internal cells, 1/s
  Array1<double> cellugrady;
  Array1<double> cellvgradx;
  Array1<double> cellvgrady;
  // Laplacians of the velocity. In the conservative form they hold the viscosity already.
  Array1<double> nodelaplu;
  Array1<double> nodelaplv;
  Array1<double> facelaplu;
  Array1<double> facelaplv;
  Array2<double> faceeddyvislt; // along (1) and across (2) the flow, ft2/s
  Array1<double> faceeddyvis;   // along the normal
  Array1<double> faceeddydiff;  // acceleration along the normal, ft/s2
  facelaplacetype facelaplace;

  const gridgeomtype* gridgeom = nullptr;
  View1<const int> bdrycellfromface;
};

namespace turbulence {

void initturbulence(turbulencetype& turb, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                    const fitinterptype& velinterpnode);
void allocateturbulence(turbulencetype& turb, int mmi, int nn, int ee);
inline void deallocateturbulence(turbulencetype& turb) { turb = {}; }

// Once in a time step, from the velocities at its start. Where velocities are tracked back, faceeddydiff is
// left to the tracks. Around a partial grid all is 0.
void preprocessturbulence(turbulencetype& turb, const solvercontroltype& control, View2<const double> faceulr,
                          View2<const double> facevlr, View1<const double> faceu, View1<const double> facev,
                          View1<const double> faceshearflux, View1<const double> facehbar,
                          View1<const double> faceharea, View1<const double> cellinivol,
                          View1<const double> cellu, View1<const double> cellv, bool useprt,
                          const gridprtgeomtype* prtgrid);

// A base value, a share of the shear velocity times the depth, and Smagorinsky's (Mon. Weather Rev. 91, 1963)
// from the cells' gradients. Boundary faces and those with less than 0.001 ft of water have none.
void computeturbeddyvisall(turbulencetype& turb, const solvercontroltype& control, View1<const double> faceu,
                           View1<const double> facev, View1<const double> faceshearflux,
                           View1<const double> facehbar, bool useprt, const gridprtgeomtype* prtgrid);
void computeturbeddyvisone(turbulencetype& turb, const solvercontroltype& control, View1<const double> faceu,
                           View1<const double> facev, View1<const double> faceshearflux,
                           View1<const double> facehbar, int k);
void computeturbeddyvislt(turbulencetype& turb, double faceshearflux, double baseeddyvis, double longmixcoeff,
                          double tranmixcoeff, double horizmixcoeff, int k);
void computeturbeddyvisnormal(turbulencetype& turb, double faceu, double facev, double faceeddyvisl,
                              double faceeddyvist, int k);

// The conservative form, div(h v grad u) / h: fluxes through the faces, their sum in each cell, and its mean
// at the faces. The forms with "test" leave the depth out.
void computeturbconslaplacianall(const turbulencetype& turb, View1<const double> cellu,
                                 View1<const double> cellv, View1<const double> facehbar,
                                 View1<const double> faceharea, View1<double> celldifftermu,
                                 View1<double> celldifftermv, View1<double> facelaplu,
                                 View1<double> facelaplv, bool useprt, const gridprtgeomtype* prtgrid);
void computeturbconsdifffluxface(const turbulencetype& turb, View1<const double> faceharea,
                                 View1<const double> facehbar, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> facedifffluxu,
                                 View1<double> facedifffluxv, int k);
void computeturbconsdifffluxtestface(const turbulencetype& turb, View1<const double> facehbar,
                                     View1<const double> cellu, View1<const double> cellv,
                                     View1<double> facedifffluxu, View1<double> facedifffluxv, int k);
void computeturbconslaplaciantermcell(const turbulencetype& turb, View1<const double> facedifffluxu,
                                      View1<const double> facedifffluxv, View1<double> celldifftermu,
                                      View1<double> celldifftermv, int j);
void computeturbconslaplacianinterpface(const turbulencetype& turb, View1<const double> facehbar,
                                        View1<const double> celldifftermu, View1<const double> celldifftermv,
                                        View1<double> facelaplu, View1<double> facelaplv, int k);
void computeturbconslaplacianinterptestface(const turbulencetype& turb, View1<const double> facehbar,
                                            View1<const double> celldifftermu,
                                            View1<const double> celldifftermv, View1<double> facelaplu,
                                            View1<double> facelaplv, int k);

// faceeddydiff in both forms: of face k from Laplacians taken anywhere, and of all faces from their own.
void computeturbconseddydiffadvone(turbulencetype& turb, double facelapluadv, double facelaplvadv, int k);
void computeturbnonconseddydiffone(turbulencetype& turb, double facelaplu, double facelaplv, int k);
void computeturbconsnontrackeddydiffall(turbulencetype& turb, bool useprt, const gridprtgeomtype* prtgrid);
void computenonconsnontrackeddydiffall(turbulencetype& turb, bool useprt, const gridprtgeomtype* prtgrid);

} // namespace turbulence
} // namespace surface
