#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"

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
  if (isfirstouter && control.faceinterpmethod == gridbathymetry::upwind)
    postprocessfacevel(engine, control, setup);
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

void addoutflows(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const gridprtgeomtype* prtgrid = solverpartialgrid::getcurrentprtgrid(engine.solverprtgrid);
  solvercoeffdw::addoutletstorage(engine.dwdata, control, setup,
                                  prtgrid ? engine.prtcoeffnewton : engine.coeffnewton,
                                  prtgrid ? engine.prtrhsnewton : engine.rhsnewton, prtgrid);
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
                                          .addoutflows = addoutflows,
                                          .postprocess = postprocess,
                                          .inivelocities = inivelocities,
                                          .thresholdfraction = &solvercontroltype::thresholdfractiondw,
                                          .solvesfacevel = false,
                                          .solvesfaceuv = false,
                                          .solvesnodeuv = false};

} // namespace surface::solverengine
