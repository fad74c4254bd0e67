// Results of a region in the caller's arrays, in feet, or with issi in metres. An array has room for every
// cell, face or node that the result covers; what lies behind stays. Of pairs, _r writes single and _d double
// precision.
#pragma once

#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface::solverengine {

// Cells; the extremes are optional.

void copysolvercellwaterlevelall_r(const solverenginetype& engine, View1<float> cellh, bool issi,
                                   float* minh = nullptr, float* maxh = nullptr);
float copysolvercellwaterlevelcell_r(const solverenginetype& engine, int cell, bool issi);
// Lowest and highest water level of the wet internal cells, ft. Where all are dry, both are the lowest level.
double computesolvercellwaterlevelmin(const solverenginetype& engine);
double computesolvercellwaterlevelmax(const solverenginetype& engine);
// Lowest and highest water level with their cells: the first ones, or 0 where all are dry.
void postprocesssolvercellwaterlevelminmax(const solverenginetype& engine, double& minhval, int& minhcell,
                                           double& maxhval, int& maxhcell);

// Level above the lowest point of the bed, which may be negative.
void copysolvercellinvdepthall_r(const solverenginetype& engine, View1<float> cellinvdepth, bool issi,
                                 float* maxinvdepth = nullptr);
// Mean depth of the internal cells. Where there is room for all cells, boundary cells get that of their face.
void copysolvercelldepthall_r(solverenginetype& engine, const solvercontroltype& control,
                              View1<float> celldepth, bool issi, float* maxdepth = nullptr);
// Water in the internal cells; a boundary cell holds none.
void copysolvercellvolumeall_r(solverenginetype& engine, View1<float> cellvolume, bool issi,
                               float* maxvolume = nullptr);
float copysolvercellvolumecell_r(solverenginetype& engine, int cell, bool issi);

// Internal cells: speed, its components, and their gradients, 1/s.
void copysolvercellvelall_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<float> cellvel, bool issi);
void copysolvercelluvall_r(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<float> cellu, View1<float> cellv,
                           bool issi);
void copysolvercellugradall_r(solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<float> cellugradx,
                              View1<float> cellugrady);
void copysolvercellvgradall_r(solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<float> cellvgradx,
                              View1<float> cellvgrady);
void copysolvercellcourant_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> cellcourant);
void copysolvercellcourant_d(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<double> cellcourant);

// How far the last outer iteration moved the levels of the internal cells, ft. Trimmed, the way below the bed
// doesn't count, nor does its direction.
void getsolveroutercorrection_r(const solverenginetype& engine, View1<float> cellhcorrouter);
void getsolveroutercorrectiontrimmed_r(const solverenginetype& engine, View1<float> cellhcorroutertrimmed);
float getsolveroutercorrectiontrimmedcell_r(const solverenginetype& engine, int cell);

// Nodes: the fastest of the velocities around each.

void copysolvernodevel_r(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<float> nodeu, View1<float> nodev, bool issi);

// Faces. Velocities, flows and stresses count from the left to the right cell; the tangent is the normal
// turned a quarter turn counter-clockwise.

void copysolverfacevel_r(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<float> facevel, bool issi);
void copysolverfaceveltan_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<float> faceveltan, bool issi);
// The greatest speed along a normal, ft/s, and the first face that has it.
void postprocesssolverfacevelabsmax(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, double& facevelabsmaxval,
                                    int& facevelabsmaxface);
void copysolverfaceflow_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<float> faceflow, bool issi);
void copysolverfacecourant_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> facecourant);
void copysolverfacecourant_d(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<double> facecourant);

// The engine's own water levels and flow areas, ft and ft2, and those of one face; without an equation set,
// nothing and 0.
void copysolverfacewaterlevel_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> faceh, bool issi);
View1<const double> getsolverfacewaterlevel(solverenginetype& engine, const solvercontroltype& control);
double getsolverfacewaterlevelface(solverenginetype& engine, const solvercontroltype& control, int face);
View1<const double> copysolverfacearea(solverenginetype& engine, const solvercontroltype& control);
double copysolverfaceareaface(solverenginetype& engine, const solvercontroltype& control, int face);

// Shear stress at the bed, and its parts in mud and debris: lb/ft2 or Pa. Where a part doesn't exist, the
// whole array becomes 0.
void copysolverfaceshear_r(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<float> faceshear, bool issi);
void copysolverfaceshearyield_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> faceshear, bool issi);
void copysolverfaceshearviscous_r(solverenginetype& engine, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> faceshear, bool issi);
void copysolverfaceshearturbulent_r(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, View1<float> faceshear, bool issi);
void copysolverfacesheardispersive_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> faceshear, bool issi);
// Dynamic viscosity of the mixture, lb s/ft2 or Pa s.
void copysolverfacemixdynvis_r(solverenginetype& engine, const solvercontroltype& control,
                               View1<float> facemixdynvisc, bool issi);
void copysolverfacemixdynvis_d(solverenginetype& engine, const solvercontroltype& control,
                               View1<double> facemixdynvisc, bool issi);
// Eddy viscosity with the sign of the velocity, ft2/s or m2/s; the whole array becomes 0 without mixing.
void copysolverfaceeddyvis_r(solverenginetype& engine, const solvercontroltype& control,
                             View1<float> faceeddyvis, bool issi);
void copysolverfaceeddyvis_d(solverenginetype& engine, const solvercontroltype& control,
                             View1<double> faceeddyvis, bool issi);

} // namespace surface::solverengine
