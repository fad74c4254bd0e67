// The two forms of the shallow-water equations as equation sets of the engine.
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Equations/SolverCoeffSvAlt.h"

namespace surface::solverengine {

namespace {

coeffsvcommon& common(const solverenginetype& engine)
{
  return static_cast<coeffsvcommon&>(*engine.coeffdata);
}

template <auto record, auto initrecord>
void init(solverenginetype& engine, geom2dtype& geom2d)
{
  auto& coeffdata = engine.*record;
  coeffdata = std::make_shared<std::remove_reference_t<decltype(*coeffdata)>>();
  engine.coeffdata = coeffdata.get();
  initrecord(*coeffdata, geom2d, engine.cellbathstate);
  engine.countsdrycells = true; // momentum empties cells all the time
}

// The velocities in the cells and beside the faces follow from the faces' areas. At a new start no step has
// left these, and setting up the sediment dries all faces.
void restorefacestate(solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup)
{
  const View1<const double> areas = engine.coeffdata->facebathstate.faceareastate;
  if (control.inittype != 2 || !anyitem(areas.size(), [&](int k) { return areas(k) > 0; }))
    solvercoeffsv::updatefacestatesv(common(engine), control, setup.cellinih, setup.faceinivel);
}

template <auto record, auto precoeff>
void assemble(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
              bool isfirstouter)
{
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  // Around the first partial grid the ground is dry. Within it, the solution brings new velocities.
  if (isfirstouter && prtgrid) {
    cleararray(engine.facevel);
    for (Array2<double>* components : {&engine.faceulr, &engine.facevlr, &engine.nodeu, &engine.nodev})
      cleararray(*components);
  }
  precoeff(*(engine.*record), control, setup,
           {.cellwater = engine.cellwater,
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
            .updateinterp = !isfirstouter});
  solvercoeffsv::computecoeffrhssv(common(engine), engine.coeff, engine.rhs, engine.cellinivol, control,
                                   setup, engine.solverprtgrid);
}

// What the outlets have taken follows from the volumes.
template <enginework* postcoeff>
void postprocess(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup)
{
  updatesolvercellstate(engine);
  boundoutflows(engine, control, setup);
  postcoeff(engine, control, setup);
  solvercoeffsv::repayoverdrafts(common(engine), control, setup, engine.coeff, engine.isupper, engine.rhs,
                                 engine.cellhrise, partialgrid(engine));
}

void keepbest(solverenginetype& engine) { solvercoeffsv::keepbestflows(common(engine), engine.facevel); }

template <bool withnodes>
void imposebest(solverenginetype& engine, hydraulicsetuptype& setup)
{
  solvercoeffsv::imposebestflows(common(engine), setup, engine.facevel);
  solvercoeff::computefaceuv(common(engine), engine.facevel, engine.faceulr, engine.facevlr);
  if (withnodes)
    solvercoeff::computenodeuv(common(engine), engine.faceulr, engine.facevlr, engine.nodeu, engine.nodev);
}

// All other outflows tell what they really took.
void recordunmetlosses(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup)
{
  engine.totvolimbalance = 0;
  foreachitem(engine.gridgeom->m, [&](int j) {
    const bool maylose = setup.hasintbdryflow && j <= engine.gridgeom->mi;
    engine.cellvolimbalance(j) =
        maylose ? -solvercoeffsv::unmetloss(control, setup, engine.cellinivol, j) : 0;
  });
}

// --- Results

void updatefacestate(solverenginetype& engine, const solvercontroltype& control)
{
  solvercoeffsv::updatefacestatesv(common(engine), control, engine.cellh, engine.facevel);
  if (control.fricmethod == solvercontrol::nonnewtonianfriction)
    solvercoeffsv::computefacefrictionsvnn(common(engine), engine.facewater, control, engine.cellh, false,
                                           nullptr);
}

void facevel(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  solvercoeffsv::postprocessfacevelsv(common(engine), control, setup);
}

void facevelmag(solverenginetype& engine) { copyarray(common(engine).facevelnfrict, engine.facevelmag); }

void mudshear(solverenginetype& engine, const solvercontroltype& control)
{
  solvercoeffsv::computecoeffsvfaceshearnn(common(engine), control.grav, engine.facevelmag, engine.facevel,
                                           engine.faceshear);
}

void faceflows(solverenginetype& engine, const solvercontroltype&, const hydraulicsetuptype&)
{
  solvercoeffsv::computecoeffsvfaceflow(common(engine), engine.faceflow);
}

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

constexpr equationresults results{.updatefacestate = updatefacestate,
                                  .facevel = facevel,
                                  .facevelmag = facevelmag,
                                  .mudshear = mudshear,
                                  .faceflows = faceflows,
                                  .faceflow = faceflow,
                                  .bcflows = bcflows};

namespace lagrangian {

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  restorefacestate(engine, control, setup);
  solvercoeffsv::preprocesssv(*engine.svdata, control, setup.faceinivel, engine.faceulr, engine.facevlr,
                              engine.nodeu, engine.nodev);
}

void postcoeff(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  solvercoeffsv::postcoeffsv(*engine.svdata, control, setup, engine.facevel, engine.faceulr, engine.facevlr,
                             engine.nodeu, engine.nodev, engine.cellhrise, prtgrid, prtgrid);
}

void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffsv::computeinivelsv(*engine.svdata, control, setup.faceinivel, engine.facevel, engine.faceulr,
                                 engine.facevlr, engine.nodeu, engine.nodev);
}

} // namespace lagrangian

namespace eulerian {

void preprocess(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  restorefacestate(engine, control, setup);
  solvercoeffsvalt::preprocesssvalt(*engine.svaltdata, control, setup.faceinivel, engine.faceulr,
                                    engine.facevlr, engine.cellinivol, engine.cellbathstate.cellareastate);
}

void postcoeff(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  solvercoeffsvalt::postcoeffsvalt(*engine.svaltdata, control, setup, engine.facevel, engine.faceulr,
                                   engine.facevlr, engine.cellhrise, prtgrid, prtgrid);
}

void inivelocities(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup)
{
  solvercoeffsvalt::computeinivelsvalt(*engine.svaltdata, control, setup.faceinivel, engine.facevel,
                                       engine.faceulr, engine.facevlr);
}

} // namespace eulerian
} // namespace

constinit const equationset shallowwaterlagrangian{
    .init = init<&solverenginetype::svdata, solvercoeffsv::initcoeffsvdata>,
    .preprocess = lagrangian::preprocess,
    .assemble = assemble<&solverenginetype::svdata, solvercoeffsv::precoeffsv>,
    .postprocess = postprocess<lagrangian::postcoeff>,
    .keepbest = keepbest,
    .imposebest = imposebest<true>,
    .finish = recordunmetlosses,
    .inivelocities = lagrangian::inivelocities,
    .results = results,
    .thresholdfraction = &solvercontroltype::thresholdfractionsv,
    .solvesfacevel = true,
    .solvesfaceuv = true,
    .solvesnodeuv = true};

constinit const equationset shallowwatereulerian{
    .init = init<&solverenginetype::svaltdata, solvercoeffsvalt::initcoeffsvaltdata>,
    .preprocess = eulerian::preprocess,
    .assemble = assemble<&solverenginetype::svaltdata, solvercoeffsvalt::precoeffsvalt>,
    .postprocess = postprocess<eulerian::postcoeff>,
    .keepbest = keepbest,
    .imposebest = imposebest<false>,
    .finish = recordunmetlosses,
    .inivelocities = eulerian::inivelocities,
    .results = results,
    .thresholdfraction = &solvercontroltype::thresholdfractionsv,
    .solvesfacevel = true,
    .solvesfaceuv = true};

} // namespace surface::solverengine
