// The diffusion wave as an equation set of the engine.
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"

namespace surface::solverengine {

namespace {

void init(solverenginetype& engine, geom2dtype& geom2d)
{
  solvercoeffdw::initcoeffdwdata(engine.dwdata, geom2d, engine.cellbathstate);
}

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  solvercoeffdw::preprocessdw(engine.dwdata, control);
  // Losses and withdrawals may ask a dry cell for water that nobody has.
  const auto takesany = [](View1<const double> flows) {
    // A positive flow takes water out of its cell and a negative one brings water in, as the cuts
    // in SolverEngineOutflow.cpp have it. So a list of -2 and 0 asks for nothing, and neither does
    // an empty one.
    return anyitem(flows.size(), [&](int i) { return flows(i) > 0; });
  };
  // One positive flow, say 0.5, is enough to make this false. While it is true,
  // computeinnerresidualdynamic divides the negative residual of an emptied cell by filmshare,
  // which makes it a thousand times greater, and such a cell keeps the iterations going. With a
  // withdrawal that no water can meet, that residual might not come down. The flows by cell are
  // read only if the setup has them, and only for cells of the grid, not for boundary cells.
  engine.countsdrycells =
      !(setup.hasintbdryflow && takesany(setup.cellintbdryflow.view().part(1, engine.gridgeom->mi))) &&
      !takesany(setup.cellintbdryflowval);
}

void assemble(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
              bool isfirstouter)
{
  // The order of the three calls matters. This one may give the rating curves new flows, the cut
  // below brings these down to what the cells can give, and only then do coeff and rhs take them
  // up.
  solvercoeffdw::precoeffdw(engine.dwdata, control, setup, engine.facewater, setup.cellinih,
                            engine.cellhguess, engine.cellhrise, engine.cellz,
                            engine.cellbathstate.cellvolstate, engine.facevel, engine.solverprtgrid,
                            engine.q2dpt, !isfirstouter);
  // The flows no longer account for the levels of earlier iterations.
  if (engine.dwdata.hasnewflows) engine.bestconv.outercormax = largestnumber;
  // The pre-step has asked the rating curves for new flows.
  if (isfirstouter)
    limitsolverextflowbcbdry(engine, control, setup, setup.cellextbdryratccell, setup.cellextbdryratcinival,
                             setup.cellextbdryratcval);
  solvercoeffdw::computecoeffrhsdw(engine.dwdata, engine.coeff, engine.rhs, engine.cellinivol, control, setup,
                                   engine.solverprtgrid);
}

void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffdw::computeiniveldw(engine.dwdata, control, setup.faceinivel, engine.facevel, engine.faceulr,
                                 engine.facevlr, engine.nodeu, engine.nodev);
}

void updatefacestate(solverenginetype& engine, const solvercontroltype& control)
{
  bathstatetype& state = engine.dwdata.facebathstate;
  // The state of the faces lives in the set's own record, not in the engine's arrays. It follows
  // from cellh and facevel, so both must be current. Any friction but the non-Newtonian is done
  // after this one call.
  if (control.fricmethod != solvercontrol::nonnewtonianfriction)
    return gridbathstate::updatefacestate(state, control.faceinterpmethod, engine.cellh, engine.facevel);
  gridbathstate::updatefacestatennwsel(state, control.faceinterpmethod, engine.cellh, engine.facevel);
  // Has to follow the update above, as it works on the record that now holds the new face state.
  solvercoeffdw::computefacefrictiondwnn(engine.dwdata, engine.facewater, control, engine.facevel, false,
                                         nullptr);
}

void facevel(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  // The velocities come from the rises in cellhrise, and cellh itself isn't passed. Whoever
  // changes a level must therefore change its rise by as much, as movelevels and imposelevels do.
  solvercoeffdw::postprocessfaceveldw(engine.dwdata, control, setup, engine.facevel, engine.cellhrise);
}

void facevelmag(solverenginetype& engine)
{
  solvercoeffdw::computecoeffdwfacevelmag(engine.dwdata, engine.facevelmag);
}

void mudshear(solverenginetype& engine, const solvercontroltype& control)
{
  // Reads facevelmag and facevel as they stand in the engine, so both must have been computed for
  // the same levels before.
  solvercoeffdw::computecoeffdwfaceshearnn(engine.dwdata, control.grav, engine.facevelmag, engine.facevel,
                                           engine.faceshear);
}

void faceflows(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  solvercoeffdw::computecoeffdwfaceflow(engine.dwdata, control, setup, engine.faceflow, engine.cellhrise);
}

double faceflow(const solverenginetype& engine, const solvercontroltype& control,
                const hydraulicsetuptype& setup, int face)
{
  // Gives the flow of a single face and leaves engine.faceflow as it is, for callers that need a
  // few faces between solves.
  return solvercoeffdw::computefaceflowwfrc(engine.dwdata, control, setup, engine.cellhrise, face);
}

void bcflows(const solverenginetype& engine, const solvercontroltype& control,
             const hydraulicsetuptype& setup, View1<double> cellbcflow)
{
  solvercoeffdw::postprocessbcflowdw(engine.dwdata, control, setup, engine.cellhrise, cellbcflow);
}

constexpr equationresults results{.updatefacestate = updatefacestate,
                                  .facevel = facevel,
                                  .facevelmag = facevelmag,
                                  .mudshear = mudshear,
                                  .faceflows = faceflows,
                                  .faceflow = faceflow,
                                  .bcflows = bcflows};

} // namespace

// All follows from the levels on request, so the iterations leave nothing else to be kept.
constinit const equationset diffusionwave{.init = init,
                                          .preprocess = preprocess,
                                          .assemble = assemble,
                                          .finish = boundoutflows,
                                          .inivelocities = inivelocities,
                                          .results = results,
                                          .thresholdfraction = &solvercontroltype::thresholdfractiondw};

} // namespace surface::solverengine
