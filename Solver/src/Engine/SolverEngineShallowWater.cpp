// The two forms of the shallow-water equations as equation sets of the engine.
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Equations/SolverCoeffSvAlt.h"

namespace surface::solverengine {

namespace {

// The cast is unchecked. It holds because linkrecord has pointed coeffdata at a record derived
// from coeffsvcommon; with the record of other equations it would be undefined behaviour.
coeffsvcommon& common(const solverenginetype& engine)
{
  return static_cast<coeffsvcommon&>(*engine.coeffdata);
}

// Points the engine at the parts that both forms share. The pointers own nothing: the record lives
// in svdata or svaltdata, so it must be created before this call and outlive the use of these
// pointers.
void linkrecord(solverenginetype& engine, coeffsvcommon& coeffdata)
{
  engine.coeffdata = &coeffdata;
  engine.turb = &coeffdata.turb;
  engine.countsdrycells = true; // momentum empties cells all the time
}

// The velocities in the cells and beside the faces follow from the faces' areas. At a new start no step has
// left these, and setting up the sediment dries all faces.
void restorefacestate(solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup)
{
  // For a next step with at least one wet face, the areas of the last step are kept. Otherwise
  // they are rebuilt from the levels and velocities in the set-up, which presolvetimestep has
  // filled in before preprocess runs.
  const View1<const double> areas = engine.coeffdata->facebathstate.faceareastate;
  if (control.inittype != solvercontrol::nextstep ||
      !anyitem(areas.size(), [&](int k) { return areas(k) > 0; }))
    solvercoeffsv::updatefacestatesv(common(engine), control, setup.cellinih, setup.faceinivel);
}

// What the face terms of an outer iteration are made of.
outeriteration beginiteration(solverenginetype& engine, bool isfirstouter)
{
  // Null when the whole grid is solved; then no velocities are cleared and the face terms cover
  // the full grid.
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  // Around the first partial grid the ground is dry. Within it, the solution brings new velocities.
  if (isfirstouter && prtgrid) {
    cleararray(engine.facevel);
    for (Array2<double>* components : {&engine.faceulr, &engine.facevlr, &engine.nodeu, &engine.nodev})
      cleararray(*components);
  }
  // cellhguess holds the levels that presolveinner copied from cellh just before assembling.
  // updateinterp is false in the first outer iteration and true from the second on.
  return {.cellwater = engine.cellwater,
          .facewater = engine.facewater,
          .cellhguess = engine.cellhguess,
          .cellz = engine.cellz,
          .cellinivol = engine.cellinivol,
          .facevel = engine.facevel,
          .faceulr = engine.faceulr,
          .facevlr = engine.facevlr,
          .solverprtgrid = engine.solverprtgrid,
          .prtgrid = prtgrid,
          .q2dpt = engine.q2dpt,
          .updateinterp = !isfirstouter};
}

// Builds matrix and right-hand side from the face terms in the shared record, so it must run after
// the precoeff call of the same outer iteration.
void assemblerows(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  solvercoeffsv::computecoeffrhssv(common(engine), engine.coeff, engine.rhs, engine.cellinivol, control,
                                   setup, engine.solverprtgrid);
}

// What the outlets have taken follows from the volumes.
void boundoutlets(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  // The inner iterations have moved the levels, so the volumes must be read anew before the
  // outflows are bounded by them.
  updatesolvercellstate(engine);
  boundoutflows(engine, control, setup);
}

// Last step of postprocess in both forms, after the new face velocities are in place. It gets the
// assembled rows as well as the level rises of the step.
void repayoverdrafts(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup)
{
  solvercoeffsv::repayoverdrafts(common(engine), control, setup, engine.coeff, engine.isupper, engine.rhs,
                                 engine.cellhrise, partialgrid(engine));
}

// Stores the face velocities in the shared record, where imposebest finds them when the step has
// to go back to its best iteration.
void keepbest(solverenginetype& engine) { solvercoeffsv::keepbestflows(common(engine), engine.facevel); }

void imposebest(solverenginetype& engine, hydraulicsetuptype& setup)
{
  solvercoeffsv::imposebestflows(common(engine), setup, engine.facevel);
  // The components follow from facevel, which has just been replaced. They count as up to date in
  // these equation sets, so no later request would rebuild them and they must be recomputed here.
  solvercoeff::computefaceuv(common(engine), engine.facevel, engine.faceulr, engine.facevlr);
}

// All other outflows tell what they really took.
void recordunmetlosses(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup)
{
  engine.totvolimbalance = 0;
  foreachitem(engine.gridgeom->m, [&](int j) {
    // Boundary cells beyond mi get 0, and so does the whole grid when there is no internal
    // boundary flow.
    const bool maylose = setup.hasintbdryflow && j <= engine.gridgeom->mi;
    // The sign turns what could not be taken into a negative imbalance: an unmet loss of 5 is
    // recorded as -5.
    engine.cellvolimbalance(j) =
        maylose ? -solvercoeffsv::unmetloss(control, setup, engine.cellinivol, j) : 0;
  });
}

// --- Results

void updatefacestate(solverenginetype& engine, const solvercontroltype& control)
{
  // The face state is rebuilt from the present levels and velocities before the non-Newtonian
  // friction, which is added to the same record.
  solvercoeffsv::updatefacestatesv(common(engine), control, engine.cellh, engine.facevel);
  if (control.fricmethod == solvercontrol::nonnewtonianfriction)
    solvercoeffsv::computefacefrictionsvnn(common(engine), engine.facewater, control, engine.cellh, false,
                                           nullptr);
}

// These equation sets solve for facevel, and clearresults marks it as current when a step begins.
// From then on a request passes over this function until the flag is cleared.
void facevel(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  solvercoeffsv::postprocessfacevelsv(common(engine), control, setup);
}

// Hands out the magnitudes kept in the shared record and does not work them out again from
// facevel.
void facevelmag(solverenginetype& engine) { copyarray(common(engine).facevelnfrict, engine.facevelmag); }

// Reads facevelmag and facevel from the engine. postprocessfaceshear brings both up to date before
// it calls this.
void mudshear(solverenginetype& engine, const solvercontroltype& control)
{
  solvercoeffsv::computecoeffsvfaceshearnn(common(engine), control.grav, engine.facevelmag, engine.facevel,
                                           engine.faceshear);
}

void faceflows(solverenginetype& engine, const solvercontroltype&, const hydraulicsetuptype&)
{
  solvercoeffsv::computecoeffsvfaceflow(common(engine), engine.faceflow);
}

// Works from the engine's present facevel for a single face and leaves the faceflow array alone,
// so it fits a const engine.
double faceflow(const solverenginetype& engine, const solvercontroltype& control,
                const hydraulicsetuptype& setup, int face)
{
  return solvercoeffsv::computecoeffsvfaceflowface(common(engine), control, setup.faceinivel, engine.facevel,
                                                   face);
}

void bcflows(const solverenginetype& engine, const solvercontroltype&, const hydraulicsetuptype& setup,
             View1<double> cellbcflow)
{
  solvercoeffsv::postprocessbcflowsv(common(engine), setup, cellbcflow);
}

// One table serves both forms, because its functions touch the shared record through common() and
// nothing that belongs to one form alone.
constexpr equationresults results{.updatefacestate = updatefacestate,
                                  .facevel = facevel,
                                  .facevelmag = facevelmag,
                                  .mudshear = mudshear,
                                  .faceflows = faceflows,
                                  .faceflow = faceflow,
                                  .bcflows = bcflows};

namespace lagrangian {

// The record must exist before linkrecord takes its address. Assigning svdata drops the engine's
// hold on an earlier record, so pointers taken from that one must not be used afterwards.
void init(solverenginetype& engine, geom2dtype& geom2d)
{
  engine.svdata = std::make_shared<coeffsvdata>();
  linkrecord(engine, *engine.svdata);
  solvercoeffsv::initcoeffsvdata(*engine.svdata, geom2d, engine.cellbathstate);
}

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  // The face areas must stand before the preprocessing derives velocities beside the faces and at
  // the nodes from them.
  restorefacestate(engine, control, setup);
  solvercoeffsv::preprocesssv(*engine.svdata, control, setup.faceinivel, engine.faceulr, engine.facevlr,
                              engine.nodeu, engine.nodev);
}

void assemble(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
              bool isfirstouter)
{
  // beginiteration is an argument, so it has finished, with any clearing of old velocities, before
  // precoeffsv starts. The rows are assembled last, from the face terms made here.
  solvercoeffsv::precoeffsv(*engine.svdata, control, setup, beginiteration(engine, isfirstouter));
  assemblerows(engine, control, setup);
}

// The outlets are bounded first, then the velocities follow from the solved level rises, and the
// overdrafts are settled at the end. Swapping these would let the velocities be computed with
// unbounded outlets.
void postprocess(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup)
{
  boundoutlets(engine, control, setup);
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  solvercoeffsv::postcoeffsv(*engine.svdata, control, setup, engine.facevel, engine.faceulr, engine.facevlr,
                             engine.nodeu, engine.nodev, engine.cellhrise, prtgrid, prtgrid);
  repayoverdrafts(engine, control, setup);
}

// Differs from imposebest in that this form also solves the node velocities. They count as
// current, so they have to be rebuilt together with the face components.
void imposebestwithnodes(solverenginetype& engine, hydraulicsetuptype& setup)
{
  solvercoeffsv::imposebestflows(*engine.svdata, setup, engine.facevel);
  updatesolvercellstate(engine); // the levels tell the banks
  solvercoeffsv::computeuvsv(*engine.svdata, engine.facevel, engine.faceulr, engine.facevlr, engine.nodeu,
                             engine.nodev, false, nullptr, true);
}

// Starts from the velocities in the set-up and fills facevel, the components beside the faces and
// the node velocities in one go.
void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffsv::computeinivelsv(*engine.svdata, control, setup.faceinivel, engine.facevel, engine.faceulr,
                                 engine.facevlr, engine.nodeu, engine.nodev);
}

// Writes one term of the momentum balance into the caller's view and leaves the engine unchanged.
void advection(const solverenginetype& engine, const solvercontroltype& control,
               const hydraulicsetuptype& setup, View1<float> term)
{
  solvercoeffsv::computefaceadvectiontermsv_r(*engine.svdata, control, setup, term);
}

void coriolis(const solverenginetype& engine, const solvercontroltype& control,
              const hydraulicsetuptype& setup, View1<float> term)
{
  solvercoeffsv::computefacecoriolistermsv_r(*engine.svdata, control, setup, term);
}

} // namespace lagrangian

namespace eulerian {

// Same order as in the other form, but the record goes into svaltdata.
void init(solverenginetype& engine, geom2dtype& geom2d)
{
  engine.svaltdata = std::make_shared<coeffsvaltdata>();
  linkrecord(engine, *engine.svaltdata);
  solvercoeffsvalt::initcoeffsvaltdata(*engine.svaltdata, geom2d, engine.cellbathstate);
}

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  restorefacestate(engine, control, setup);
  // Reads the starting volumes and the cell areas, so it relies on presolvetimestep having updated
  // the cell state. In a repeated step cellinivol still holds the volumes from before the first
  // attempt.
  solvercoeffsvalt::preprocesssvalt(*engine.svaltdata, control, setup.faceinivel, engine.faceulr,
                                    engine.facevlr, engine.cellinivol, engine.cellbathstate.cellareastate);
}

void assemble(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
              bool isfirstouter)
{
  // As in the other form, old velocities are cleared, where needed, before the face terms are
  // made, and the rows come last.
  solvercoeffsvalt::precoeffsvalt(*engine.svaltdata, control, setup, beginiteration(engine, isfirstouter));
  assemblerows(engine, control, setup);
}

// Keeps the order of the other form: outlets, velocities, overdrafts. No node velocities are
// written, as this form does not solve for them.
void postprocess(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup)
{
  boundoutlets(engine, control, setup);
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  solvercoeffsvalt::postcoeffsvalt(*engine.svaltdata, control, setup, engine.facevel, engine.faceulr,
                                   engine.facevlr, engine.cellhrise, prtgrid, prtgrid);
  repayoverdrafts(engine, control, setup);
}

// Fills the face velocities and their components from the set-up; the node velocities are left to
// postprocessnodeuv.
void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffsvalt::computeinivelsvalt(*engine.svaltdata, control, setup.faceinivel, engine.facevel,
                                       engine.faceulr, engine.facevlr);
}

void advection(const solverenginetype& engine, const solvercontroltype& control,
               const hydraulicsetuptype& setup, View1<float> term)
{
  solvercoeffsvalt::computefaceadvectiontermsvalt(*engine.svaltdata, control, setup, term);
}

void coriolis(const solverenginetype& engine, const solvercontroltype& control,
              const hydraulicsetuptype& setup, View1<float> term)
{
  solvercoeffsvalt::computefacecoriolistermsvalt(*engine.svaltdata, control, setup, term);
}

} // namespace eulerian
} // namespace

// constinit has the table ready before any code runs at start-up. The solves flags must match what
// postprocess writes: clearresults takes them as proof that a velocity is current, so a wrong true
// would leave old values in use. thresholdfraction names a member of the control, read when the
// partial grid is evaluated.
constinit const equationset shallowwaterlagrangian{.init = lagrangian::init,
                                                   .preprocess = lagrangian::preprocess,
                                                   .assemble = lagrangian::assemble,
                                                   .postprocess = lagrangian::postprocess,
                                                   .keepbest = keepbest,
                                                   .imposebest = lagrangian::imposebestwithnodes,
                                                   .finish = recordunmetlosses,
                                                   .inivelocities = lagrangian::inivelocities,
                                                   .results = results,
                                                   .thresholdfraction =
                                                       &solvercontroltype::thresholdfractionsv,
                                                   .solvesfacevel = true,
                                                   .solvesfaceuv = true,
                                                   .solvesnodeuv = true,
                                                   .advection = lagrangian::advection,
                                                   .coriolis = lagrangian::coriolis};

// Shares keepbest, finish and the results with the other form. solvesnodeuv keeps its default, so
// the node velocities are derived from the face components when they are requested.
constinit const equationset shallowwatereulerian{.init = eulerian::init,
                                                 .preprocess = eulerian::preprocess,
                                                 .assemble = eulerian::assemble,
                                                 .postprocess = eulerian::postprocess,
                                                 .keepbest = keepbest,
                                                 .imposebest = imposebest,
                                                 .finish = recordunmetlosses,
                                                 .inivelocities = eulerian::inivelocities,
                                                 .results = results,
                                                 .thresholdfraction = &solvercontroltype::thresholdfractionsv,
                                                 .solvesfacevel = true,
                                                 .solvesfaceuv = true,
                                                 .advection = eulerian::advection,
                                                 .coriolis = eulerian::coriolis};

} // namespace surface::solverengine
