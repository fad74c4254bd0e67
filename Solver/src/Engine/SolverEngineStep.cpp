/*
 * Carries a region through one time step. solvetimestep sets the starting levels and then runs
 * outer iterations, each of which assembles the rows through the equation set and solves them in
 * inner Newton iterations until the residual is small enough. The smallest inner residual and the
 * best outer correction so far are kept in the engine, so that a loop that ends badly can fall
 * back on them. presolvetimestep must come before anything else in a step, because it brings
 * levels, volumes and result flags to a common start.
 */
#include "Solver/src/Engine/SolverEngineStep.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface::solverengine {

namespace {

// The diffusion wave may end on its second solve with the same tangents, since its next outer iteration
// goes on with the same rows. Shallow water has other rows then, and each of its inner loops must close the
// balance.
bool solvestwicepertangent(const solverenginetype& engine)
{
  return engine.cellbathstate.bathy->hasbathcellsnp && engine.solvertype == solvercontrol::diffusionwave;
}

// Does the face state depend on the velocities, or its friction?
bool needsfacevel(const solvercontroltype& control)
{
  // Upwind interpolation takes its value from the side the water comes from, so it needs the
  // direction of flow.
  return control.faceinterpmethod == gridbathymetry::upwind ||
         control.fricmethod == solvercontrol::nonnewtonianfriction;
}

// Where no velocity was given, the water is at rest.
void initvelocities(solverenginetype& engine, hydraulicsetuptype& setup)
{
  foreachitem(setup.faceinivel.size(), [&](int k) {
    // largestnumber marks a velocity that was not given. The 0 is written into the set-up too, so
    // that later readers of faceinivel find a usable number.
    if (setup.faceinivel(k) == largestnumber) setup.faceinivel(k) = 0;
    engine.facevel(k) = setup.faceinivel(k);
  });
}

// The step begins at the levels where the last one ended (nextstep), or at those of the set-up. Of what
// is imposed on a first step only the levels of the boundaries' faces stay.
void initlevels(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                bool solvesfacevel)
{
  // In a repeated step the engine's levels have already moved, while the set-up still holds those
  // of the start.
  const View1<double> imposed =
      control.inittype == solvercontrol::repeatedstep ? setup.cellinih.view() : engine.cellh.view();
  solvercoeff::imposeboundarylevels(*engine.coeffdata, setup, imposed, engine.cellz);
  if (control.inittype == solvercontrol::nextstep) {
    copyarray(engine.cellh, setup.cellinih);
    if (solvesfacevel) copyarray(engine.facevel, setup.faceinivel);
  } else {
    copyarray(setup.cellinih, engine.cellh);
    if (solvesfacevel) initvelocities(engine, setup);
    // The levels have been replaced, so the volumes and areas that belonged to the old ones must
    // be rebuilt below.
    engine.uptodatecellbath = false;
  }
  if (!engine.uptodatecellbath) updatecellstates(engine);
}

} // namespace

void presolvetimestep(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup)
{
  const equationset* equations = getequationset(control);
  if (!equations) return;
  // The coefficient record was built for one set of equations, and another set would read it as
  // the wrong type.
  if (engine.solvertype != control.solvertype) {
    printline("ERROR: SolverEngine: The equation set has changed, and the region must be initialised again: ",
              "region: ", engine.name.trim());
    stopprocess();
  }
  solverpartialgrid::resetprtgrid(engine.solverprtgrid);
  watermodule::updatewater(engine.cellwater);
  watermodule::updatewater(engine.facewater);
  solvercontrol::updatesolvercontrol(control);
  if (control.fricmethod == solvercontrol::nonnewtonianfriction)
    getsolverfacebathstate(engine, control)->computefacedepth = true;
  // The last step's levels tell these velocities, and are about to move.
  if (control.inittype == solvercontrol::nextstep && needsfacevel(control))
    postprocessfacevel(engine, control, setup);
  solvercoeff::setoutletbeds(*engine.coeffdata, setup);
  // Relies on the order of the enumeration. With a value outside this range the levels stay as
  // they are.
  if (control.inittype >= solvercontrol::firststep && control.inittype <= solvercontrol::repeatedstep)
    initlevels(engine, control, setup, equations->solvesfacevel);
  // A repeated step skips this, so it keeps the starting volumes of the attempt before. The
  // volumes are read after initlevels has brought the cell state to the starting levels.
  if (control.inittype == solvercontrol::firststep || control.inittype == solvercontrol::nextstep) {
    foreachitem(engine.cellinivol.size(),
                [&](int j) { engine.cellinivol(j) = gridbathstate::cellvolume(engine.cellbathstate, j); });
    hydraulicsetup::updatehydraulicsetup(setup);
  }
  // Rise since the start of the step: a cell at 12.5 that began at 12 has 0.5. Where the levels
  // have just been copied it is 0.
  foreachitem(engine.cellhrise.size(),
              [&](int j) { engine.cellhrise(j) = engine.cellh(j) - setup.cellinih(j); });
  limitsolverflowbc(engine, control, setup, true);
  equations->preprocess(engine, control, setup);
  // Comes last, since the calls above still use the old flags and fill in the starting velocities.
  clearresults(engine, control);
}

void updatecellstates(solverenginetype& engine)
{
  gridbathstate::updatecellstate(engine.cellbathstate, engine.cellh);
  gridbathstate::updatecellnstate(engine.cellbathstate, engine.cellh);
  engine.uptodatecellbath = true;
}

void clearresults(solverenginetype& engine, const solvercontroltype& control)
{
  // Dereferenced without a test, so the control must name an equation set; presolvetimestep has
  // returned earlier without one.
  const equationset& equations = *getequationset(control);
  // Assigning the whole base part also resets the flags not named here to their defaults, so those
  // results are computed again on request.
  static_cast<solverresultflags&>(engine) = {.uptodatefacevel = equations.solvesfacevel,
                                             .uptodatefaceuv = equations.solvesfaceuv,
                                             .uptodatenodeuv = equations.solvesnodeuv};
}

void computeinivelocities(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup)
{
  if (const equationset* equations = getbuiltequationset(engine, control))
    equations->inivelocities(engine, control, setup);
}

void solvetimestep(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv)
{
  if (control.solvertype == solvercontrol::noequations) return;
  presolveouter(engine, control, setup, conv);
  while (continuesolveouter(control, conv)) {
    presolveinner(engine, control, setup, conv);
    // With residuals 0.5, 0.2 and 0.3 the second solve gets true as the best so far and the third
    // gets false. If the loop ends there without passing, 0.2 < 0.3 tells post1solveinner that an
    // earlier solution was better.
    while (continuesolveinner(engine, control, conv))
      if (shouldsolvematrix(engine, control, setup, conv))
        computeinnersolutiondynamic(engine, control, setup, conv, conv.innerresmax < engine.bestresmax);
    post1solveinner(engine, control, conv,
                    !testsolveinner(control, conv) && engine.bestresmax < conv.innerresmax);
    // The last solution of a step that converges is the best.
    post2solveinner(engine, control, setup, conv,
                    !testsolveouterconv(control, conv) && conv.outercormax < engine.bestconv.outercormax);
  }
  postsolveouter(engine, control, setup, conv,
                 testsolveouterdiv(control, conv) && engine.bestconv.outercormax < conv.outercormax);
}

void presolveouter(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv)
{
  // Comes first because it may still update the control that both convergence records are then set
  // up with.
  presolvetimestep(engine, control, setup);
  solverconvergence::initsolverconvergence(conv, control, engine.name);
  solverconvergence::initsolverconvergence(engine.bestconv, control, engine.name);
}

bool continuesolveouter(const solvercontroltype& control, const solverconvergencetype& conv)
{
  // A largest correction of exactly 0 means that the last iteration changed nothing, so another
  // would not help.
  return !testsolveouterconv(control, conv) && conv.iter < control.maxiter && conv.outercormax != 0;
}

void presolveinner(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv)
{
  copycellsdynamic(engine, engine.cellh, engine.cellhguess);
  const equationset& equations = *getequationset(control);
  const bool isfirstouter = conv.iter == 0;
  // The partial grid is chosen before assembling, because the face terms and the cleared
  // velocities depend on it. Its matrix is rebuilt only when the evaluation asks for it.
  if (control.usepartialgrid &&
      solverpartialgrid::evaluateprtgrid(engine.solverprtgrid, *engine.gridgeom, *engine.cellbathstate.bathy,
                                         engine.iscellbdry, setup, engine.cellh, engine.cellz,
                                         engine.cellhcorrouter, control.toloutercormaxconv,
                                         control.*equations.thresholdfraction, isfirstouter))
    initprtsolverenginedynamic(engine, control);
  limitsolverflowbc(engine, control, setup, false);
  equations.assemble(engine, control, setup, isfirstouter);

  ++conv.iterouter;
  conv.iterinner = conv.iterinnerinner = 0;
  // Starting from largestnumber makes the first real residual the best one so far.
  conv.innerresmax = conv.innercormax = engine.bestresmax = largestnumber;
  engine.bestresmaxcell = 0;
}

bool testsolveinner(const solvercontroltype& control, const solverconvergencetype& conv)
{
  return conv.innerresmax < control.tolinnerresmaxconv;
}

bool continuesolveinner(const solverenginetype& engine, const solvercontroltype& control,
                        const solverconvergencetype& conv)
{
  // The second condition holds regardless of the residual and of maxiter, so the diffusion wave
  // gets its second solve with the same tangents.
  return (!testsolveinner(control, conv) && conv.iterinner < control.maxiter) ||
         (conv.iterinnerinner < 2 && solvestwicepertangent(engine));
}

// The first inner iteration always solves. With falling cell tables, a residual that passes is tested again
// with new tangents.
bool shouldsolvematrix(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, solverconvergencetype& conv)
{
  // The outflows must be in the system before the residual is taken, or the balance would be
  // tested without them.
  const auto passes = [&](bool firstinneriter, bool startvdloopiter) {
    computecoeffnewtondynamic(engine, firstinneriter, startvdloopiter);
    addoutflows(engine, control, setup);
    computeinnerresidualdynamic(engine, conv, control);
    return testsolveinner(control, conv);
  };

  const bool isfirst = conv.iterinner == 0;
  const bool hastangents = engine.cellbathstate.bathy->hasbathcellsnp;
  // passes stands first so that it runs in each case: even when a solve is certain, it needs fresh
  // coefficients and a fresh residual.
  if (!passes(isfirst, isfirst) || isfirst || (conv.iterinnerinner == 1 && solvestwicepertangent(engine)))
    return true;
  // The residual has passed here. Without falling tables that ends the loop; with them it must
  // pass once more with new tangents. If it fails, the count of solves per tangent starts again
  // from 0 and the matrix is solved.
  if (!hastangents || passes(false, true)) return false;
  conv.iterinnerinner = 0;
  return true;
}

} // namespace surface::solverengine
