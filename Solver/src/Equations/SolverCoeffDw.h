// The diffusion-wave equations of one region: water moves down its own surface, and friction balances
// gravity.
#pragma once

#include "Solver/src/Equations/SolverCoeffBoundaries.h"

namespace surface {

// The terms of a time step, from the levels at its start. Flows and slopes count from a face's left cell to
// its right cell.
struct coeffdwdata : coeffdatatype {
  Array1<double> cellhinterm; // rhs of the rows before their boundaries, ft3
  Array1<double> facegradhn;  // slope of the water surface along the normal
  Array1<double> facegradht;  // slope along the face: that of its neighbours, weighted by their depths
  // G = -1 / sqrt(slope): conveyance x G x normal slope is the flow. Weirs scale it down; 0 where dry
  Array1<double> facegterm;
  Array1<double> faceweight;  // how much the normal slope of a wet face counts along its neighbours, ft4
  Array1<double> facevelt;    // tangential velocity, for the friction of mud and debris
  Array1<double> facecoeff;   // dt x conveyance x G / distance: what a difference of levels moves, ft2
  bool uptodatecoeff = false; // the matrix holds the present face terms
  bool hasnewflows = false;   // the last pre-step has changed what boundaries take at the same levels
};

namespace solvercoeffdw {

void initcoeffdwdata(coeffdwdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate);
void allocatecoeffdwdata(coeffdwdata& coeffdata, int mm, int ee);
void deallocatecoeffdwdata(coeffdwdata& coeffdata, bool inclhardpntrs = true);

// At the start of a time step.
void preprocessdw(coeffdwdata& coeffdata, const solvercontroltype& control);
// The equations know no velocities of their own: a run starts with 0.
void computeiniveldw(coeffdwdata& coeffdata, const solvercontroltype& control, View1<const double> faceinivel,
                     View1<double> facevel, View2<double> faceulr, View2<double> facevlr, View2<double> nodeu,
                     View2<double> nodev);

// Before each outer iteration. The first of a step (updateinterp false) takes the face terms from the levels
// at its start; they hold for the whole step, but for outlets and edges that turn out to have other flows.
void precoeffdw(coeffdwdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                const watertype& facewater, View1<double> cellinih, View1<const double> cellhguess,
                View1<const double> cellhrise, View1<const double> cellz, View1<const double> cellvolstate,
                View1<const double> facevel, solverprtgridtype& solverprtgrid, int q2dpt, bool updateinterp);
// The faces around a new partial grid keep the flows that they have now.
void computebcfaceprtflowsdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellhrise,
                             solverprtgridtype& solverprtgrid);
void computefacegtermall(coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellinih, bool useprt,
                         const gridprtgeomtype* prtgrid);
double computefacegtermone(const coeffdwdata& coeffdata, int k);
// The conveyances of mud and debris at these velocities, in place of Manning's.
void computefacefrictiondwnn(coeffdwdata& coeffdata, const watertype& facewater,
                             const solvercontroltype& control, View1<const double> facevel, bool useprt,
                             const gridprtgeomtype* prtgrid);
// More friction, or less, in the zones of rating curves.
void overridefacegterm65all(coeffdwdata& coeffdata, const hydraulicsetuptype& setup);

// The system of an outer iteration: V(h) + coeff (h - cellinih) = rhs for every internal cell, in ft3. Levels
// count from the start of the step, for large coefficients times high levels would lose what moves the water.
void computecoeffrhsdw(coeffdwdata& coeffdata, dmatrix& coeff, View1<double> rhs,
                       View1<const double> cellinivol, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, const solverprtgridtype& solverprtgrid);
// Takes the flows of the boundaries from rhs. A stage is not among them: its boundary cell is a neighbour
// like any other, whose level is known.
inline constexpr auto& computecoeffrhsdwbdry = solvercoeff::subtractgivenflows;

// Flow through the faces, ft3/s, weighted between the start of the step and its end. cellhrise is what the
// level of every internal cell rose over the step, also below its bed: so the flows account for every change
// of volume.
void computecoeffdwfaceflow(const coeffdwdata& coeffdata, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<double> faceflow,
                            View1<const double> cellhrise);
double computefaceflowwfrc(const coeffdwdata& coeffdata, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<const double> cellhrise, int k);
// Flow through one face from levels, without wind.
double postprocessthetaflowdwintface(const coeffdwdata& coeffdata, const solvercontroltype& control,
                                     View1<const double> cellinih, View1<const double> cellhguess, int face);

// What goes out through every boundary cell, ft3/s; other entries stay.
void postprocessbcflowdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellhrise,
                         View1<double> cellbcflow);
// What goes out through boundary cell j, at place cnt in the list of its kind. Kinds that ask for a flow
// answer what they ask; solvercoeff::outletflow tells what they get.
double postprocessbcflowdwcellh(const hydraulicsetuptype& setup, int j, int cnt, const coeffdwdata& coeffdata,
                                const solvercontroltype& control, View1<const double> cellhrise);
inline constexpr auto& postprocessbcflowdwcellflow = solvercoeff::askedflow;
inline constexpr auto& postprocessbcflowdwcellratc = solvercoeff::ratingcurveflow;
inline constexpr auto& postprocessbcflowdwcellgrad = solvercoeff::gradientflow;
inline constexpr auto& postprocessbcflowdwcellfgrad = solvercoeff::normaldepthflow;
inline constexpr auto& postprocessbcflowdwcelligrad = solvercoeff::igradientflow;
inline constexpr auto& postprocessbcflowdwcellflowvel = solvercoeff::flowwithvelocity;
double postprocessbcflowdwintcellflow(const hydraulicsetuptype& setup, int cnt);
double postprocessbcflowdwintcellflowdrop(const hydraulicsetuptype& setup, int cnt);

// Velocities at the end of the step, ft/s: along the normal of each face, on both sides of it, and around
// each node.
void postprocessfaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, View1<double> facevel,
                          View1<const double> cellhrise);
void computefaceveldw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<double> facevel, View1<const double> cellhrise);
inline void computefaceuvdw(const coeffdwdata& coeffdata, View1<const double> facevel, View2<double> faceulr,
                            View2<double> facevlr)
{
  solvercoeff::computefaceuv(coeffdata, facevel, faceulr, facevlr);
}
inline void computenodeuvdw(const coeffdwdata& coeffdata, View2<const double> faceulr,
                            View2<const double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  solvercoeff::computenodeuv(coeffdata, faceulr, facevlr, nodeu, nodev);
}
inline constexpr auto& postprocessfaceuvdw = computefaceuvdw;
inline constexpr auto& postprocessnodeuvdw = computenodeuvdw;

// Speed of the uniform flow at the slope of the step's start, and bed shear stress, lb/ft2.
void computecoeffdwfacevelmag(const coeffdwdata& coeffdata, View1<double> facevelmag);
double computecoeffdwfacevelmagface(View1<const double> facehydrad, View1<const double> faceconvbyareastate,
                                    View1<const double> facegterm, View1<double> facevelmag, int k);
inline constexpr auto& computecoeffdwfaceshear = solvercoeff::computefaceshear;
inline constexpr auto& computecoeffdwfaceshearface = solvercoeff::computefaceshearface;
void computecoeffdwfaceshearnn(const coeffdwdata& coeffdata, double grav, View1<const double> facevelmag,
                               View1<const double> facevel, View1<double> faceshear);
double computecoeffdwfaceshearnnface(double grav, double fmixdensity, View1<const double> facehydrad,
                                     View1<const double> faceconvbyarea, View1<const double> facevelmag,
                                     View1<const double> facevel, View1<double> faceshear, int k);

inline constexpr auto& computefacepresgradtermdw = solvercoeff::computefacepresgradterm;

} // namespace solvercoeffdw
} // namespace surface
