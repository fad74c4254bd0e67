// Cuts the outflows of a cell to what it can give.
#include "Solver/src/Engine/SolverEngineStep.h"

#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface::solverengine {

void limitsolverflowbc(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                       bool ispretimestep)
{
  // The flows asked for are kept once, before the first cut, and each later cut starts from them.
  // So a flow of 10 that was cut to 4 can return to 7 when the cell can give 7. The call with
  // ispretimestep has to come first in a step.
  if (ispretimestep) {
    setup.cellintbdryflowinival = setup.cellintbdryflowval;
    setup.cellextbdryflowinival = setup.cellextbdryflowval;
    setup.cellextbdryflowvelinival = setup.cellextbdryflowvelval;
    setup.cellextbdryratcinival = setup.cellextbdryratcval;
  }
  limitsolverintflowbcbdry(engine, control, setup, setup.cellintbdryflowcell, setup.cellintbdryflowinival,
                           setup.cellintbdryflowval);
  limitsolverextflowbcbdry(engine, control, setup, setup.cellextbdryflowcell, setup.cellextbdryflowinival,
                           setup.cellextbdryflowval);
  limitsolverextflowvelbcbdry(engine, control, setup, setup.cellextbdryflowvelcellface,
                              setup.cellextbdryflowvelinival, setup.cellextbdryflowvelval);
  // The diffusion wave repeats this cut in its first outer iteration, when its pre-step may have
  // changed these flows.
  limitsolverextflowbcbdry(engine, control, setup, setup.cellextbdryratccell, setup.cellextbdryratcinival,
                           setup.cellextbdryratcval);
}

void limitsolverintflowbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<const int> cellbdry,
                              View1<const double> flowbdryini, View1<double> flowbdry)
{
  // Flows of 0 or less bring water in or do nothing, and their entries are left as they are.
  for (int k = 1; k <= cellbdry.size(); ++k)
    if (flowbdryini(k) > 0)
      flowbdry(k) =
          std::min(flowbdryini(k), computesolverintmaxoutflowcell(engine, control, setup, cellbdry(k)));
}

void limitsolverextflowbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<const int> cellbdry,
                              View1<const double> flowbdryini, View1<double> flowbdry)
{
  // The list names boundary cells, but the water comes from the cell inside, so that one sets the
  // limit.
  for (int k = 1; k <= cellbdry.size(); ++k)
    if (flowbdryini(k) > 0)
      flowbdry(k) =
          std::min(flowbdryini(k),
                   computesolverextmaxoutflowcell(engine, control, setup, engine.cellbdryicell(cellbdry(k))));
}

// The velocity is cut like the flow: the flow area stays.
void limitsolverextflowvelbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, View2<const int> cellfacebdry,
                                 View2<const double> flowvelbdryini, View2<double> flowvelbdry)
{
  for (int k = 1; k <= cellfacebdry.columns(); ++k) {
    const double flow = flowvelbdryini(1, k);
    // Also keeps the division below from a flow of 0.
    if (!(flow > 0)) continue;
    const int j = engine.cellbdryicell(cellfacebdry(1, k));
    flowvelbdry(1, k) = std::min(flow, computesolverextmaxoutflowcell(engine, control, setup, j));
    // With a flow of 8 at a velocity of 4 and a limit of 2, the velocity becomes 1.
    flowvelbdry(2, k) = flowvelbdryini(2, k) * (flowvelbdry(1, k) / flow);
  }
}

double computesolverintmaxoutflowcell(const solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, int j)
{
  // The inflow is negative, so subtracting it adds to the supply: a volume of 600, a dt of 60 and
  // an inflow of -2 allow 10 + 2 = 12.
  return engine.cellinivol(j) / control.dt - computesolvercellinflow(engine, control, setup, j);
}

double computesolverextmaxoutflowcell(const solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, int j)
{
  // Takes the greater of storage and inflow, not their sum: the numbers above allow 10 here, and a
  // cell that starts dry may pass on its inflow of 2.
  return std::max(engine.cellinivol(j) / control.dt, -computesolvercellinflow(engine, control, setup, j));
}

// Sums only what enters the cell, and returns it as a negative number or 0. Flows that leave
// through other faces don't reduce what the cell can give.
double computesolvercellinflow(const solverenginetype& engine, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, int j)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(*engine.gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(*engine.gridgeom, j);
  double inflow = 0;
  // The orientation turns the flow of a face so that positive means out of this cell. Flows of 3,
  // -2 and -1 give -3.
  for (int i = 1; i <= faces.size(); ++i)
    inflow += std::min(0.0, orientations(i) * computefaceflowface(engine, control, setup, faces(i)));
  // A source within the cell counts as inflow too; a withdrawal doesn't.
  if (setup.hasintbdryflow) inflow += std::min(0.0, setup.cellintbdryflow(j));
  return inflow;
}

void addoutflows(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  // Works on the system of the next Newton solve, so it belongs after computecoeffnewtondynamic,
  // which sets the diagonal and the right-hand side anew, and before computeinnersolutiondynamic.
  // The matrix and the right-hand side must be of the same grid, partial or whole.
  solvercoeff::addoutletstorage(*engine.coeffdata, control, setup,
                                prtgrid ? engine.prtcoeffnewton : engine.coeffnewton,
                                prtgrid ? engine.prtrhsnewton : engine.rhsnewton, prtgrid);
}

void boundoutflows(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  // Unlike addoutflows this gets coeff and rhs of the outer iteration, not Newton's system. As
  // finish of the diffusion wave it runs in postsolveouter, after the levels are final.
  solvercoeff::boundoutletrates(*engine.coeffdata, control, setup, engine.coeff, engine.isupper, engine.rhs,
                                engine.cellhrise, partialgrid(engine));
}

} // namespace surface::solverengine
