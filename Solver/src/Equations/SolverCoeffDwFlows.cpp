// The flows of the diffusion wave through faces and boundaries.
#include "Common/src/Loops.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"

namespace surface::solvercoeffdw {

void computecoeffdwfaceflow(const coeffdwdata& coeffdata, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<double> faceflow,
                            View1<const double> cellhrise)
{
  foreachitem(coeffdata.gridgeom->e,
              [&](int k) { faceflow(k) = computefaceflowwfrc(coeffdata, control, setup, cellhrise, k); });
  // Comes second, to replace what the slopes gave at faces whose boundary has a flow of its own.
  eachgivenflow(coeffdata, setup,
                [&](int b, double flow) { faceflow(coeffdata.facefrombdrycell(b)) = flow; });
}

double computefaceflowwfrc(const coeffdwdata& coeffdata, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<const double> cellhrise, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  // A wet face passes nothing either if its right cell doesn't exchange water with the left one.
  if (!iswet(coeffdata.facebathstate, k) || !exchanges(gridgeom, setup, gridgeom.facercell(k))) return 0;
  const double slope = levelstep(gridgeom, setup, cellhrise, control.cn, k) * gridgeom.facedistcentinv(k) -
                       windslope(control, setup, k);
  // Both G and a slope down to the right are negative, so such a flow is positive: a fall of 0.5
  // ft over 50 ft is a slope of -0.01, which makes G -10, and a conveyance of 1000 then passes 100
  // ft3/s.
  return coeffdata.facebathstate.faceconveyancestate(k) * coeffdata.facegterm(k) * slope;
}

double postprocessthetaflowdwintface(const coeffdwdata& coeffdata, const solvercontroltype& control,
                                     View1<const double> cellinih, View1<const double> cellhguess, int face)
{
  if (!iswet(coeffdata.facebathstate, face)) return 0;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const int left = gridgeom.facelcell(face), right = gridgeom.facercell(face);
  // Weights the differences at the start and at the end: with 0.4 and 0.6, differences of -1 and
  // -0.5 ft make -0.7 ft. Both views need a level for the right cell too, as it is read without
  // asking whether it is a boundary.
  const double slope = (control.cncomplement * (cellinih(right) - cellinih(left)) +
                        control.cn * (cellhguess(right) - cellhguess(left))) *
                       gridgeom.facedistcentinv(face);
  return coeffdata.facebathstate.faceconveyancestate(face) * coeffdata.facegterm(face) * slope;
}

void postprocessbcflowdw(const coeffdwdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<const double> cellhrise,
                         View1<double> cellbcflow)
{
  const auto take = [&](int cell, double flow) { cellbcflow(cell) = flow; };
  eachstageflow(coeffdata, control, setup, cellhrise, take);
  eachgivenflow(coeffdata, setup, take);
  // A cell may have several.
  eachinnerflow(setup, [&](int cell, double) { cellbcflow(cell) = 0; });
  // Flows of 3 and 5 in one cell add up to 8. The pass before has to end first, for setting the
  // cell to 0 at its second entry would lose the 3.
  eachinnerflow(setup, [&](int cell, double flow) { cellbcflow(cell) += flow; });
}

// The place in the list isn't needed, since facefrombdrycell leads from the cell to its face.
double postprocessbcflowdwcellh(const hydraulicsetuptype& setup, int j, int, const coeffdwdata& coeffdata,
                                const solvercontroltype& control, View1<const double> cellhrise)
{
  return computefaceflowwfrc(coeffdata, control, setup, cellhrise, coeffdata.facefrombdrycell(j));
}
// Here cnt is a place in the list of inner flows, not the number of a cell.
double postprocessbcflowdwintcellflow(const hydraulicsetuptype& setup, int cnt)
{
  return setup.cellintbdryflowval(cnt);
}
double postprocessbcflowdwintcellflowdrop(const hydraulicsetuptype& setup, int cnt)
{
  return setup.cellintbdryflowdropval(cnt);
}

} // namespace surface::solvercoeffdw
