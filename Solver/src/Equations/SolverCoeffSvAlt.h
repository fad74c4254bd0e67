// The shallow-water equations in Eulerian form, with upwind advection that conserves momentum (Kramer and
// Stelling, Int. J. Numer. Meth. Fluids 58, 2008). Bores run a little too fast, and advection is explicit:
// in one step the water should not cross much more than one cell.
#pragma once

#include "Solver/src/Equations/SolverCoeffSvCommon.h"

namespace surface {

// What enters a cell through its inner faces, negative: the flow, and the flow times the velocity of the
// cells that it comes from.
struct cellinflow {
  double flow = 0;
  double u = 0;
  double v = 0;
};

// facefu, faceiniarea, inflows, facehbar and facefactor belong to the start of the step.
struct coeffsvaltdata : coeffsvcommon {
  Array1<double> facefu; // the velocity after advection and the old levels' share of the slope
  Array1<double> faceiniarea;
  Array1<cellinflow> inflows;
  bool haswarned = false; // of steps that are too long for advection
};

namespace solvercoeffsvalt {

void initcoeffsvaltdata(coeffsvaltdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate);
void allocatecoeffsvaltdata(coeffsvaltdata& coeffdata, int mm, int mi, int nn, int ee);
void deallocatecoeffsvaltdata(coeffsvaltdata& coeffdata, bool inclhardpntrs = true);

// At the start of a time step, with the engine's components.
void preprocesssvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                     View1<const double> faceinivel, View2<const double> faceulr, View2<const double> facevlr,
                     View1<const double> cellinivol, View1<const double> celliniarea);
// The velocities of the cells by Perot's method.
inline constexpr auto& computecellvelocityperot = solvercoeffsv::computevelperot;
// By Perot's method from the flow per width, with the flow areas that the last step has left.
void computecellvelocityperotuh(coeffsvaltdata& coeffdata, View1<const double> faceinivel,
                                View1<const double> cellinivol, View1<const double> celliniarea);
// By least squares, weighted by the flow areas that the last step has left.
void computecellvelocitywls(coeffsvaltdata& coeffdata, View1<const double> faceinivel);
// The flow of a flume that turns left by half a circle around (1 m, 1.2 m). vmag comes in m/s and leaves in
// ft/s.
void createinitvelocityfield(const coeffsvaltdata& coeffdata, double& vmag, View1<double> faceinivel);

// The face terms of an outer iteration.
void precoeffsvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                   const outeriteration& iteration);
// facehbar, faceiniarea, and facefactor: the face's own depth over facehbar, at most 2.
void computefacedepths(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                       View1<const double> cellinivol, View1<const double> cellinih, bool useprt,
                       const gridprtgeomtype* prtgrid);
void computefunoadv(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                    View1<const double> faceinivel, View1<const double> cellinih, bool useprt,
                    const gridprtgeomtype* prtgrid);
void computefuadv(coeffsvaltdata& coeffdata, const solvercontroltype& control, View1<const double> faceinivel,
                  View1<const double> cellinih, bool useprt, const gridprtgeomtype* prtgrid);
// What advection takes from the velocity of face k between the cells jl and jr, ft/s2, before a step bounds
// it; nothing at the boundary, or where facehbar is below dzminadv.
double computeadvectionface(const coeffsvaltdata& coeffdata, View1<const double> faceinivel, double dzminadv,
                            int jl, int jr, int k);
void computefacebtermall(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid);
// The velocity along face k of the cell upstream; 0 at the boundary.
double computefaceut(const coeffsvaltdata& coeffdata, double faceun, int k);

// The velocities of the solved levels, and their components.
void postcoeffsvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                    const hydraulicsetuptype& setup, View1<double> facevel, View2<double> faceulr,
                    View2<double> facevlr, View1<const double> cellhrise, bool useprt,
                    const gridprtgeomtype* prtgrid);

// Terms of the last step, ft/s2.
void computefaceadvectiontermsvalt(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term);
void computefacecoriolistermsvalt(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> term);

// All else is the same in both forms.
namespace sv = solvercoeffsv;
using sv::computefacefrictionvelocity, sv::computefacefrictionvelocityini, sv::computefaceshearflux;
using sv::postprocessbcflowsvcellflow, sv::postprocessbcflowsvcellratc, sv::postprocessbcflowsvcellfgrad;
using sv::postprocessbcflowsvcellflowvel, sv::postprocessbcflowsvintcellflow;
using sv::postprocessbcflowsvcellh, sv::postprocessthetaflowsvintface;
inline constexpr auto& computeinivelsvalt = sv::computeinivelcommon;
inline constexpr auto& computebcfaceprtflowssvalt = sv::computebcfaceprtflowssv;
inline constexpr auto& computefacefrictionsvaltall = sv::computefacefrictionall;
inline constexpr auto& computefacefrictionsvaltiniall = sv::computefacefrictioniniall;
inline constexpr auto& computefacefrictiongammasvalt = sv::computefacefrictiongammasv;
inline constexpr auto& computefacefrictionsvaltnn = sv::computefacefrictionsvnn;
inline constexpr auto& updatefacefrictionsvaltnn = sv::updatefacefrictionsvnn;
inline constexpr auto& overridefacefrictionsvalt65all = sv::overridefacefrictionsv65all;
inline constexpr auto& computecoeffrhssvalt = sv::computecoeffrhssv;
inline constexpr auto& computecoeffrhssvaltbdry = sv::computecoeffrhssvbdry;
inline constexpr auto& computecoeffsvaltfacevel = sv::computecoeffsvfacevel;
inline constexpr auto& computeuvsvalt = solvercoeff::computefaceuv;
inline constexpr auto& computecoeffsvaltfaceflow = sv::computecoeffsvfaceflow;
inline constexpr auto& computecoeffsvaltfaceflowface = sv::computecoeffsvfaceflowface;
inline constexpr auto& computecoeffsvaltfaceshear = sv::computecoeffsvfaceshear;
inline constexpr auto& computecoeffsvaltfaceshearnn = sv::computecoeffsvfaceshearnn;
inline constexpr auto& computefacepresgradtermsvalt = sv::computefacepresgradtermsv_r;
inline constexpr auto& postprocessbcflowsvalt = sv::postprocessbcflowsv;
inline constexpr auto& postprocessbcflowsvaltfmrc = sv::postprocessbcflowsvfmrc;
inline constexpr auto& postprocessfacevelsvalt = sv::postprocessfacevelsv;
inline constexpr auto& postprocessfaceuvsvalt = sv::postprocessfaceuvsv;
inline void postprocessnodeuvsvalt(const coeffsvaltdata& coeffdata, View2<const double> faceulr,
                                   View2<const double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  solvercoeff::computenodeuv(coeffdata, faceulr, facevlr, nodeu, nodev);
}

} // namespace solvercoeffsvalt
} // namespace surface
