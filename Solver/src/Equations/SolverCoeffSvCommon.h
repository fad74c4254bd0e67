// What the two forms of the shallow-water equations share. Both are semi-implicit (Casulli, J. Comput. Phys.
// 86, 1990): a face's new velocity is facefrictcoeff x (facebterm - g dt x slope), and with it the cells'
// balances become one symmetric system for the levels.
#pragma once

#include "Common/src/Numbers.h"
#include "Solver/src/Equations/SolverCoeffBoundaries.h"
#include "Solver/src/Equations/Turbulence.h"
#include "Solver/src/Operators/CellInterp.h"
#include "Solver/src/Operators/FitInterp.h"

namespace surface {

// What moved in an outer iteration, ft3/s.
struct solvedflows {
  Array1<double> faceflow;
  Array1<double> innerflow; // the limited flows of cellintbdryflowcell
};

// For the rest of a step, a released outlet takes all that it asks for, unless its cell turns out not to have
// that after all.
enum class outletstate : std::uint8_t { undecided, released, overdrawn };

// Velocities in ft/s, from a face's left cell to its right cell. "ini" is the start of the step.
struct coeffsvcommon : coeffdatatype {
  // The Eulerian form has the old levels' share of the slope in facebterm, the other one in its rows.
  bool iseulerian = false;

  Array1<double> cellhinterm;  // half way between the start of the step and the last levels
  Array1<double> cellinidepth; // volume over wet area
  Array1<double> celliniu;
  Array1<double> celliniv;
  Array2<double> faceiniulr;
  Array2<double> faceinivlr;
  Array1<double> facevelinterm;
  Array1<double> faceufrict; // the velocity on which friction acts
  Array1<double> facevfrict;
  Array1<double> facevelnfrict;  // the speed on which friction acts
  Array1<double> facehbar;       // mean depth of the two cells
  Array1<double> faceshearflux;  // shear velocity x hydraulic radius, ft2/s
  Array1<double> facefrictcoeff; // the share of its velocity that a face keeps over the step; 0 where dry
  Array1<double> facefactor;     // of the slope; empty means 1
  Array1<double> facebterm;      // the new velocity without friction and the slope
  Array1<double> facecoeff;      // what a rise of the right cell over the left one takes from the left, ft2
  Array1<double> facerhs;        // what the left cell gains without that, ft3
  fitinterptype velinterpnode;
  cellinterptype cellinterp;
  turbulencetype turb;

  Array1<outletstate> outlets; // by boundary cell
  solvedflows flows;
  solvedflows bestflows; // with the levels of the best outer iteration
  Array1<double> bestfacevel;
};

// What the engine knows before an outer iteration.
struct outeriteration {
  const watertype& cellwater;
  const watertype& facewater;
  View1<const double> cellhguess;
  View1<const double> cellz;
  View1<const double> cellinivol;
  View1<const double> facevel;
  View2<const double> faceulr;
  View2<const double> facevlr;
  solverprtgridtype& solverprtgrid;
  const gridprtgeomtype* prtgrid; // the one in use, if any
  int q2dpt;
  bool updateinterp; // false for the first of a step
};

namespace solvercoeffsv {

// --- For the two sets' own procedures

void initcommon(coeffsvcommon& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate);
void allocatecommon(coeffsvcommon& coeffdata, int mm, int mi, int ee);
void deallocatecommon(coeffsvcommon& coeffdata, bool inclhardpntrs);
// No water has moved yet. The components are the engine's, or in a first step those of faceinivel.
void preprocesscommon(coeffsvcommon& coeffdata, const solvercontroltype& control,
                      View1<const double> faceinivel, View2<const double> faceulr,
                      View2<const double> facevlr);
void computeinivelcommon(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                         View1<const double> faceinivel, View1<double> facevel, View2<double> faceulr,
                         View2<double> facevlr);
// Before a set's own terms: face state, friction and boundaries. The first outer iteration takes them from
// the start of the step, later ones from the plain mean of that and the last solution.
void beginprestep(coeffsvcommon& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                  const outeriteration& iteration);
// After a set's own terms: density, the coupled model, friction that the set-up scales, and crests.
void endprestep(coeffsvcommon& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup,
                const outeriteration& iteration);
void computecellinidepth(coeffsvcommon& coeffdata, View1<const double> cellinivol,
                         View1<const double> cellinih, const gridprtgeomtype* prtgrid);
// Of an inner face. Each cell weighs by its own share of the distance.
inline double meandepth(const coeffsvcommon& coeffdata, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  return gridgeom.facealpha(1, k) * coeffdata.cellinidepth(gridgeom.facelcell(k)) +
         gridgeom.facealpha(2, k) * coeffdata.cellinidepth(gridgeom.facercell(k));
}
void computemixing(coeffsvcommon& coeffdata, const solvercontroltype& control, View1<const double> facearea,
                   const outeriteration& iteration);
inline bool iswall(const coeffsvcommon& coeffdata, const hydraulicsetuptype& setup, int k)
{
  const int b = coeffdata.bdrycellfromface(k);
  return b > 0 && setup.cellbdrytype(b) == hydraulicsetup::closedcell;
}
inline double slopefactor(const coeffsvcommon& coeffdata, int k)
{
  return coeffdata.facefactor.empty() ? 1 : coeffdata.facefactor(k);
}
// That of face k, on whose right the water stands higher by `step`. The Lagrangian form weights it between
// the old levels and the new; the Eulerian one takes the share of the new.
inline double newvelocity(const coeffsvcommon& coeffdata, const solvercontroltype& control, double step,
                          int k)
{
  const double slope = slopefactor(coeffdata, k) * step * coeffdata.gridgeom->facedistcentinv(k);
  return coeffdata.facefrictcoeff(k) * (coeffdata.facebterm(k) - control.dtgrav * slope);
}
// By turbulence and wind, ft/s2. In a lake at rest the wind balances the slope, so it has the same factor.
inline double faceacceleration(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, int k)
{
  const bool blows = setup.hasfacebdrywfrc && !iswall(coeffdata, setup, k);
  const double wind = blows ? slopefactor(coeffdata, k) * setup.facebdrywfrc(k) : 0;
  return control.usemixing ? coeffdata.turb.faceeddydiff(k) + wind : wind;
}

// Perot's velocities of the cells.
void computevelperot(coeffsvcommon& coeffdata, View1<const double> faceinivel, bool useprt,
                     const gridprtgeomtype* prtgrid);
// Faces that have left the partial grid keep the flow with which they left it.
void computebcfaceprtflowssv(const coeffsvcommon& coeffdata, solverprtgridtype& solverprtgrid);

// --- Friction, of all faces or those of the partial grid

// The mean of both sides at the start of the step and now; 0 where dry.
void computefacefrictionvelocity(coeffsvcommon& coeffdata, View2<const double> faceulr,
                                 View2<const double> facevlr, bool useprt, const gridprtgeomtype* prtgrid);
void computefacefrictionvelocityini(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid);
// Manning's, with that velocity. With the levels of the cells, films run at the speed that their fall allows.
void computefacefrictionall(coeffsvcommon& coeffdata, View2<const double> faceulr,
                            View2<const double> facevlr, bool useprt, const gridprtgeomtype* prtgrid,
                            double dtgrav, View1<const double> cellh = {});
void computefacefrictioniniall(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid,
                               double dtgrav);
// Linear, at the rate gamma, 1/s.
void computefacefrictiongammasv(coeffsvcommon& coeffdata, bool useprt, const gridprtgeomtype* prtgrid,
                                double dt, double gamma);
// Of mud and debris.
void computefacefrictionsvnn(coeffsvcommon& coeffdata, const watertype& facewater,
                             const solvercontroltype& control, View1<const double> cellh, bool useprt,
                             const gridprtgeomtype* prtgrid);
// Only the friction of the bed follows the new speeds; that of the mixture stays.
void updatefacefrictionsvnn(coeffsvcommon& coeffdata, const solvercontroltype& control, bool useprt,
                            const gridprtgeomtype* prtgrid);
// The faces of facebdryfmrcfaceall have so many times their friction.
void overridefacefrictionsv65all(coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                                 const gridprtgeomtype* prtgrid);
void computefaceshearflux(coeffsvcommon& coeffdata, double grav, bool useprt, const gridprtgeomtype* prtgrid);
// The face state that goes with the friction method.
void updatefacestatesv(coeffsvcommon& coeffdata, const solvercontroltype& control, View1<const double> cellh,
                       View1<const double> facevel);

// --- The system of an outer iteration: V(h) + coeff (h - cellinih) = rhs for every internal cell, in ft3

void computecoeffrhssv(coeffsvcommon& coeffdata, dmatrix& coeff, View1<double> rhs,
                       View1<const double> cellinivol, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, const solverprtgridtype& solverprtgrid);
// A stage is no part of it: its boundary cell is a neighbour like any other, whose level is known.
inline constexpr auto& computecoeffrhssvbdry = solvercoeff::subtractgivenflows;
// What a loss asks of cell j beyond the water that it had at the start of the step, ft3. It isn't taken.
inline double unmetloss(const solvercontroltype& control, const hydraulicsetuptype& setup,
                        View1<const double> cellinivol, int j)
{
  return atleast(control.dt * setup.cellintbdryflow(j) - atleast(cellinivol(j), 0.0), 0.0);
}

// --- After its solution. cellhrise is what the levels rose in the step, also below their beds.

// The new velocities, and the flows that the rows have used.
void computecoeffsvfacevel(coeffsvcommon& coeffdata, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<double> facevel,
                           View1<const double> cellhrise, bool useprt, const gridprtgeomtype* prtgrid);
// Faces may run dry between two outer iterations, and leave a cell without the inflow that its outflows have
// counted on. These give back what an empty cell didn't have.
void repayoverdrafts(coeffsvcommon& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                     const dmatrix& coeff, bool isupper, View1<double> rhs, View1<const double> cellhrise,
                     const gridprtgeomtype* prtgrid);
void keepbestflows(coeffsvcommon& coeffdata, View1<const double> facevel);
void imposebestflows(coeffsvcommon& coeffdata, hydraulicsetuptype& setup, View1<double> facevel);

// The flows of the step, ft3/s: through the faces, and out through every listed cell; other entries stay.
void computecoeffsvfaceflow(const coeffsvcommon& coeffdata, View1<double> faceflow);
void postprocessbcflowsv(const coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                         View1<double> cellbcflow);

// The flow through one face with its present area, weighted between the start of the step and its end: from
// velocities, and from levels.
double computecoeffsvfaceflowface(const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                  View1<const double> faceinivel, View1<const double> facevel, int k);
double postprocessthetaflowsvintface(const hydraulicsetuptype& setup, int face,
                                     const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                     View1<const double> cellhrise);
// The flow through one face at the end of the step alone.
double postprocessbcflowsvfmrc(const coeffsvcommon& coeffdata, const hydraulicsetuptype& setup,
                               const solvercontroltype& control, View1<const double> cellinih,
                               View1<const double> cellhguess, int face);
// Of boundary cell j, at place cnt in the list of its kind.
double postprocessbcflowsvcellh(const hydraulicsetuptype& setup, int j, int cnt,
                                const coeffsvcommon& coeffdata, const solvercontroltype& control,
                                View1<const double> cellhrise);
inline constexpr auto& postprocessbcflowsvcellflow = solvercoeff::askedflow;
inline constexpr auto& postprocessbcflowsvcellratc = solvercoeff::ratingcurveflow;
inline constexpr auto& postprocessbcflowsvcellflowvel = solvercoeff::flowwithvelocity;
inline constexpr auto& postprocessbcflowsvcellgrad = solvercoeff::gradientflow;
inline constexpr auto& postprocessbcflowsvcellfgrad = solvercoeff::normaldepthflow;
inline constexpr auto& postprocessbcflowsvcelligrad = solvercoeff::igradientflow;
inline double postprocessbcflowsvintcellflow(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellintbdryflowval(cnt);
}

// Bed shear stress by Manning's formula, lb/ft2: under water, and under the mixture.
inline constexpr auto& computecoeffsvfaceshear = solvercoeff::computefaceshear;
inline constexpr auto& computecoeffsvfaceshearface = solvercoeff::computefaceshearface;
void computecoeffsvfaceshearnn(const coeffsvcommon& coeffdata, double grav, View1<const double> facevelmag,
                               View1<const double> facevel, View1<double> faceshear);
double computecoeffsvfaceshearnnface(double grav, double fmixdensity, View1<const double> facehydrad,
                                     View1<const double> facemanning, View1<const double> facevelmag,
                                     View1<const double> facevel, View1<double> faceshear, int k);
inline constexpr auto& computefacepresgradtermsv_r = solvercoeff::computefacepresgradterm;

// Every outer iteration leaves the velocities current: nothing remains to be done on request.
inline void postprocessfacevelsv(const coeffsvcommon&, const solvercontroltype&, const hydraulicsetuptype&) {}
inline constexpr auto& postprocessfaceuvsv = postprocessfacevelsv;
inline constexpr auto& postprocessnodeuvsv = postprocessfacevelsv;

} // namespace solvercoeffsv
} // namespace surface
