#include "Solver/src/SolverCoeffDwFaces.h"
#include "Solver/src/SolverEngineEquations.h"
#include "Solver/src/SolverEngineResults.h"
#include "Solver/src/SolverEngineStep.h"

namespace surface::solverengine {

namespace {

void init(solverenginetype& engine, geom2dtype& geom2d)
{
  solvercoeffdw::initcoeffdwdata(engine.dwdata, geom2d, engine.cellbathstate);
}

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype&)
{
  solvercoeffdw::preprocessdw(engine.dwdata, control);
}

void assemble(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
              bool isfirstouter)
{
  // Some ways to take a face's level and its friction look at the velocity.
  if (isfirstouter) postprocessfacevel(engine, control, setup);
  solvercoeffdw::precoeffdw(engine.dwdata, control, setup, engine.facewater, setup.cellinih,
                            engine.cellhguess, engine.cellz, engine.cellbathstate.cellvolstate,
                            engine.facevel, engine.solverprtgrid, engine.q2dpt, !isfirstouter);
  // The pre-step has asked the rating curves for new flows.
  if (isfirstouter)
    limitsolverextflowbcbdry(engine, control, setup, setup.cellextbdryratccell, setup.cellextbdryratcinival,
                             setup.cellextbdryratcval);
  solvercoeffdw::computecoeffrhsdw(engine.dwdata, engine.coeff, engine.rhs, engine.cellinivol, control, setup,
                                   engine.solverprtgrid);
}

// Calls take(j, flow, cut) for each outlet with uniform flow: its inner cell, the flow and what was cut from
// it.
template <class Take>
void eachoutlet(solverenginetype& engine, const hydraulicsetuptype& setup, const Take& take)
{
  solvercoeffdw::eachuniformflow(engine.dwdata, setup, [&](int bdrycell, double flow) {
    double& cut = engine.dwdata.cellflowcut(bdrycell);
    if (flow + cut > 0) take(engine.cellbdryicell(bdrycell), flow, cut);
  });
}

bool arelimited(solverenginetype& engine, const hydraulicsetuptype& setup)
{
  bool limited = false;
  eachoutlet(engine, setup, [&](int, double, double& cut) { limited = limited || cut != 0; });
  return limited;
}

// An outlet keeps its uniform flow as long as the cell has the water. Once it has drained the cell, its flow
// is in proportion to the water in there, for the rest of the step. That works like storage, so Newton's
// method converges as in a closed region. A cut other than 0 marks such an outlet.
bool limitoutlets(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(engine.solverprtgrid);
  dmatrix& matrix = prtgrid ? engine.prtcoeffnewton : engine.coeffnewton;
  const View1<double> lack = prtgrid ? engine.prtrhsnewton : engine.rhsnewton;
  const auto isdrained = [&](int j) { return engine.cellh(j) < engine.cellz(j); };
  bool hasdrained = false;
  eachoutlet(engine, setup,
             [&](int j, double, double& cut) { hasdrained = hasdrained || (cut == 0 && isdrained(j)); });
  // When they drain their cells one after the other, all that could are limited at once.
  const bool again = hasdrained && arelimited(engine, setup);

  eachoutlet(engine, setup, [&](int j, double flow, double& cut) {
    const int row = prtgrid ? prtgrid->prtcellfromcell(j) : j;
    const bool begins = hasdrained && (isdrained(j) || (again && control.dt * flow > engine.cellinivol(j)));
    if (row < 1 || (cut == 0 && !begins)) return;
    const double uniform = flow + cut;
    const double rate = uniform / atleast(engine.cellinivol(j), 1e-10);
    const double next = rate * engine.cellbathstate.cellvolstate(j);
    cut = next == uniform ? 1e-12 * uniform : uniform - next;
    lack(row) += control.dt * (flow - next);
    engine.rhs(j) += control.dt * (flow - next);
    if (next > 0)
      matrices::addtodiagentry(matrix, row, control.dt * rate * engine.cellbathstate.cellareastate(j));
  });
  return hasdrained;
}

void settleoutlets(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  if (arelimited(engine, setup)) {
    computecoeffnewtondynamic(engine, false, false);
    eachoutlet(engine, setup, [&](int j, double flow, double& cut) {
      if (cut == 0) return;
      const double settled = atleast(flow + engine.rhsnewton(j) / control.dt, 0.0);
      cut += flow - settled;
      engine.rhs(j) += control.dt * (flow - settled);
      engine.rhsnewton(j) += control.dt * (flow - settled);
    });
  }
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(engine.solverprtgrid);
  solvercoeffdw::postcoeffdw(engine.dwdata, control, setup, engine.rhs, engine.cellhrise, prtgrid, prtgrid);
}

// Velocities follow from the levels on request.
void postprocess(solverenginetype&, const solvercontroltype&, const hydraulicsetuptype&) {}

void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffdw::computeiniveldw(engine.dwdata, control, setup.faceinivel, engine.facevel, engine.faceulr,
                                 engine.facevlr, engine.nodeu, engine.nodev);
}

} // namespace

constinit const equationset diffusionwave{.init = init,
                                          .preprocess = preprocess,
                                          .assemble = assemble,
                                          .limitoutlets = limitoutlets,
                                          .postprocess = postprocess,
                                          .settleoutlets = settleoutlets,
                                          .inivelocities = inivelocities,
                                          .thresholdfraction = &solvercontroltype::thresholdfractiondw,
                                          .solvesfacevel = false,
                                          .solvesfaceuv = false,
                                          .solvesnodeuv = false};

} // namespace surface::solverengine
