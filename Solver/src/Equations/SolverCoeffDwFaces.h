// What the diffusion-wave equations know of single faces and boundary cells, for their own sources.
#pragma once

#include "Common/src/Numbers.h"
#include "Solver/src/Equations/SolverCoeffDw.h"

#include <algorithm>

namespace surface::solvercoeffdw {

// A film of water does not flow. A radius that is not a number counts as dry.
inline bool iswet(const bathstatetype& facebathstate, int k)
{
  return facebathstate.facehydradstate(k) > 1.0e-6;
}

inline int innercell(const coeffdwdata& coeffdata, int b)
{
  return coeffdata.gridgeom->facelcell(coeffdata.facefrombdrycell(b));
}

// Does the flow between a cell and its neighbour follow from their levels? A boundary cell counts when its
// level is given.
inline bool exchanges(const gridgeomtype& gridgeom, const hydraulicsetuptype& setup, int neighbour)
{
  return neighbour <= gridgeom.mi || setup.cellbdrytype(neighbour) == hydraulicsetup::stagecell;
}

// How much higher the water stands on the right of face k than on its left: at the start of the step, and
// with a share of what the levels rose since. A given stage does not rise.
inline double levelstep(const gridgeomtype& gridgeom, const hydraulicsetuptype& setup,
                        View1<const double> cellhrise, double share, int k)
{
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const double rise = (right <= gridgeom.mi ? cellhrise(right) : 0) - cellhrise(left);
  return setup.cellinih(right) - setup.cellinih(left) + share * rise;
}

// The wind along a face as a slope of the water surface.
inline double windslope(const solvercontroltype& control, const hydraulicsetuptype& setup, int k)
{
  return setup.hasfacebdrywfrc ? setup.facebdrywfrc(k) / control.grav : 0;
}

// Calls take(b, flow) with the outflow of the boundary cells of one kind.
template <class Flow, class Take>
void eachofkind(View1<const int> cells, const Flow& flow, const Take& take)
{
  for (int i = 1; i <= cells.size(); ++i) take(cells(i), flow(cells(i), i));
}

// The boundaries with uniform flow under a given slope.
template <class Take>
void eachuniformflow(const coeffdwdata& coeffdata, const hydraulicsetuptype& setup, const Take& take)
{
  eachofkind(
      setup.cellextbdrygradcell,
      [&](int b, int i) { return postprocessbcflowdwcellgrad(setup, b, i, coeffdata); }, take);
  eachofkind(
      setup.cellextbdryfgradcell,
      [&](int b, int i) { return postprocessbcflowdwcellfgrad(setup, b, i, coeffdata); }, take);
  eachofkind(
      setup.cellextbdryigradcell,
      [&](int b, int i) { return postprocessbcflowdwcelligrad(setup, b, i, coeffdata); }, take);
}

// The boundaries that ask for a flow, whatever there is.
template <class Take>
void eachaskedflow(const hydraulicsetuptype& setup, const Take& take)
{
  eachofkind(
      setup.cellextbdryflowcell, [&](int b, int i) { return postprocessbcflowdwcellflow(setup, b, i); },
      take);
  eachofkind(
      setup.cellextbdryratccell, [&](int b, int i) { return postprocessbcflowdwcellratc(setup, b, i); },
      take);
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i) {
    const int b = setup.cellextbdryflowvelcellface(1, i);
    take(b, postprocessbcflowdwcellflowvel(setup, b, i));
  }
}

// What boundary cell b takes of the flow that it asks for.
inline double outletflow(const coeffdwdata& coeffdata, int b, double flow)
{
  const double rate = coeffdata.outletrate(b);
  if (rate == 0) return flow;
  return std::min(flow, rate * coeffdata.coeffdatann.cellbathstate->cellvolstate(innercell(coeffdata, b)));
}

// All boundaries whose flow does not follow from the levels: every kind but the stage. A cell of two kinds
// comes twice.
template <class Take>
void eachgivenflow(const coeffdwdata& coeffdata, const hydraulicsetuptype& setup, const Take& take)
{
  eachaskedflow(setup, [&](int b, double flow) { take(b, outletflow(coeffdata, b, flow)); });
  eachuniformflow(coeffdata, setup, take);
}

// The boundaries with a given stage.
template <class Take>
void eachstageflow(const coeffdwdata& coeffdata, const solvercontroltype& control,
                   const hydraulicsetuptype& setup, View1<const double> cellhrise, const Take& take)
{
  eachofkind(
      setup.cellextbdryhcell,
      [&](int b, int i) { return postprocessbcflowdwcellh(setup, b, i, coeffdata, control, cellhrise); },
      take);
}

// What is taken out within internal cells.
template <class Take>
void eachinnerflow(const hydraulicsetuptype& setup, const Take& take)
{
  eachofkind(
      setup.cellintbdryflowcell, [&](int, int i) { return postprocessbcflowdwintcellflow(setup, i); }, take);
  eachofkind(
      setup.cellintbdryflowdropcell, [&](int, int i) { return postprocessbcflowdwintcellflowdrop(setup, i); },
      take);
  eachofkind(
      setup.cellextbdrypipeoutletcell, [&](int, int i) { return setup.cellextbdrypipeoutletval(i); }, take);
}

} // namespace surface::solvercoeffdw
