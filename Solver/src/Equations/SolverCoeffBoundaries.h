// The boundaries with a given flow, in all equation sets, and the rule that lets no outlet take more than
// there is. Flows count outwards, ft3/s.
#pragma once

#include "Solver/src/Equations/SolverCoeffFaces.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"

namespace surface::solvercoeff {

inline int innercell(const coeffdatatype& coeffdata, int b)
{
  return coeffdata.gridgeom->facelcell(coeffdata.facefrombdrycell(b));
}

// Without a partial grid every cell is.
inline bool iscellinpartialgrid(const gridprtgeomtype* prtgrid, int j)
{
  return !prtgrid || prtgrid->prtcellfromcell(j) >= 1;
}

// What boundary cell b takes in place of the flow that it asks for. A cap at that flow would bend against the
// volume tables, and Newton's method would cycle around it.
inline double outletflow(const coeffdatatype& coeffdata, int b, double flow)
{
  const double rate = coeffdata.outletrate(b);
  return rate == 0 ? flow : rate * coeffdata.cellbathstate->cellvolstate(innercell(coeffdata, b));
}

// Uniform flow through boundary cell b, as far as the outlet takes it. The slope is that of the water surface
// along the outward normal.
double uniformflow(const coeffdatatype& coeffdata, int b, double slope);

// --- Boundary cell j, at place cnt in the list of its kind

// A flow that a boundary asks for counts before the engine's caps: those change from one outer iteration to
// the next, and know inflows from levels below the bed.
inline double askedflow(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryflowinival(cnt);
}
inline double ratingcurveflow(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryratcinival(cnt);
}
inline double flowwithvelocity(const hydraulicsetuptype& setup, int, int cnt)
{
  return setup.cellextbdryflowvelinival(1, cnt);
}
template <Array1<double> hydraulicsetuptype::*slopes>
double slopeflow(const hydraulicsetuptype& setup, int j, int cnt, const coeffdatatype& coeffdata)
{
  return uniformflow(coeffdata, j, (setup.*slopes)(cnt));
}
inline constexpr auto& gradientflow = slopeflow<&hydraulicsetuptype::cellextbdrygradval>;
inline constexpr auto& normaldepthflow = slopeflow<&hydraulicsetuptype::cellextbdryfgradval>;
inline constexpr auto& igradientflow = slopeflow<&hydraulicsetuptype::cellextbdryigradval>;

// --- Walks that call take(cell, flow)

template <class Take>
void eachlisted(View1<const int> cells, View1<const double> values, const Take& take)
{
  for (int i = 1; i <= cells.size(); ++i) take(cells(i), values(i));
}

// The boundaries with uniform flow: take(cell, slope),
template <class Take>
void eachgivenslope(const hydraulicsetuptype& setup, const Take& take)
{
  eachlisted(setup.cellextbdrygradcell, setup.cellextbdrygradval, take);
  eachlisted(setup.cellextbdryfgradcell, setup.cellextbdryfgradval, take);
  eachlisted(setup.cellextbdryigradcell, setup.cellextbdryigradval, take);
}
// and with their flows.
template <class Take>
void eachuniformflow(const coeffdatatype& coeffdata, const hydraulicsetuptype& setup, const Take& take)
{
  eachgivenslope(setup, [&](int b, double slope) { take(b, uniformflow(coeffdata, b, slope)); });
}

// The boundaries that ask for a flow, whatever there is.
template <class Take>
void eachaskedflow(const hydraulicsetuptype& setup, const Take& take)
{
  eachlisted(setup.cellextbdryflowcell, setup.cellextbdryflowinival, take);
  eachlisted(setup.cellextbdryratccell, setup.cellextbdryratcinival, take);
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i)
    take(setup.cellextbdryflowvelcellface(1, i), setup.cellextbdryflowvelinival(1, i));
}

// All boundaries whose flow does not follow from the levels: every kind but the stage. A cell of two kinds
// comes twice.
template <class Take>
void eachgivenflow(const coeffdatatype& coeffdata, const hydraulicsetuptype& setup, const Take& take)
{
  eachaskedflow(setup, [&](int b, double flow) { take(b, outletflow(coeffdata, b, flow)); });
  eachuniformflow(coeffdata, setup, take);
}

// What is taken out within cells.
template <class Take>
void eachinnerflow(const hydraulicsetuptype& setup, const Take& take)
{
  eachlisted(setup.cellintbdryflowcell, setup.cellintbdryflowval, take);
  eachlisted(setup.cellintbdryflowdropcell, setup.cellintbdryflowdropval, take);
  eachlisted(setup.cellextbdrypipeoutletcell, setup.cellextbdrypipeoutletval, take);
}

// Takes the flows of eachgivenflow and eachinnerflow from the right-hand side, ft3, but for outlets with a
// rate.
void subtractgivenflows(const coeffdatatype& coeffdata, View1<double> rhs, const solvercontroltype& control,
                        const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid);

// A given velocity belongs to the whole of its flow, of which taken(b, flow) has gone out.
template <class Taken>
void imposegivenvelocities(const coeffdatatype& coeffdata, const hydraulicsetuptype& setup,
                           View1<double> facevel, const Taken& taken)
{
  hydraulicsetup::overridehydraulicsfacebcvelfromflowvel(setup, facevel);
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i) {
    const int b = setup.cellextbdryflowvelcellface(1, i);
    const double flow = setup.cellextbdryflowvelinival(1, i), velocity = setup.cellextbdryflowvelinival(2, i);
    if (flow > 0) facevel(coeffdata.facefrombdrycell(b)) = velocity * taken(b, flow) / flow;
  }
}

// --- Outlets

// At the start of a step: the beds before the outlets, see gridbathymetry::setoutletbed.
void setoutletbeds(coeffdatatype& coeffdata, const hydraulicsetuptype& setup);
// Boundaries don't ask what there is. Where the outlets of a cell could take more in the step than it
// held, their flow follows the water that is still there. The states belong to the start of the step, or to
// its middle if the volumes at its start are given.
void updateoutletrates(coeffdatatype& coeffdata, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, View1<const double> cellinivol = {});
// Calls release(b) for the outlets whose cells turn out to have enough. For the rest of the step they should
// take what they ask for.
template <class Release>
void eachsatisfiedoutlet(const coeffdatatype& coeffdata, const hydraulicsetuptype& setup,
                         const Release& release)
{
  eachaskedflow(setup, [&](int b, double flow) {
    if (outletflow(coeffdata, b, flow) > flow) release(b);
  });
}
// In each Newton system, of the partial grid if there is one: an outlet whose flow follows the water in its
// cell works like further storage there.
void addoutletstorage(const coeffdatatype& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, dmatrix& coeffnewton, View1<double> rhsnewton,
                      const gridprtgeomtype* prtgrid);
// The water that the solved row of cell j leaves to the cell and its outlets with a rate, ft3.
double cellsupply(const dmatrix& coeff, bool isupper, View1<const double> rhs, View1<const double> cellhrise,
                  int j);
// Before the flows are told. A solution that has not converged may leave too much in the cell of such an
// outlet, which still takes no more than the cell held and received.
void boundoutletrates(coeffdatatype& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, const dmatrix& coeff, bool isupper,
                      View1<const double> rhs, View1<const double> cellhrise, const gridprtgeomtype* prtgrid);

} // namespace surface::solvercoeff
