#include "Solver/src/Results/SolverEngineTerms.h"

#include "Common/src/Copies.h"
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Equations/SolverCoeffSvAlt.h"

namespace surface::solverengine {

namespace {

void clearterm(const solverenginetype& engine, View1<float> term)
{
  term.part(1, engine.gridgeom->e).fill(0);
}

// What an equation set tells of its own momentum equation. It lacks the terms whose places are empty.
struct momentumequation {
  using faceterm = void (*)(const solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<float> term);
  faceterm pressuregradient = nullptr;
  faceterm advection = nullptr;
  faceterm coriolis = nullptr;
  facemixing (*mixing)(const solverenginetype& engine) = nullptr;
};

void pressuregradient(const solverenginetype& engine, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, View1<float> term)
{
  solvercoeff::computefacepresgradterm(*engine.coeffdata, control, setup, engine.cellh, term);
}

// Of the shallow-water set with this record.
template <auto record, auto compute>
void termof(const solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup,
            View1<float> term)
{
  compute(*(engine.*record), control, setup, term);
}
template <auto record>
facemixing mixingof(const solverenginetype& engine)
{
  const turbulencetype& turb = (engine.*record)->turb;
  return {turb.faceeddyvis, turb.faceeddydiff};
}

// In the order of their numbers.
constexpr momentumequation momentumequations[] = {
    {.pressuregradient = pressuregradient},
    {.pressuregradient = pressuregradient,
     .advection = termof<&solverenginetype::svdata, solvercoeffsv::computefaceadvectiontermsv_r>,
     .coriolis = termof<&solverenginetype::svdata, solvercoeffsv::computefacecoriolistermsv_r>,
     .mixing = mixingof<&solverenginetype::svdata>},
    {.pressuregradient = pressuregradient,
     .advection = termof<&solverenginetype::svaltdata, solvercoeffsvalt::computefaceadvectiontermsvalt>,
     .coriolis = termof<&solverenginetype::svaltdata, solvercoeffsvalt::computefacecoriolistermsvalt>,
     .mixing = mixingof<&solverenginetype::svaltdata>}};

const momentumequation* getmomentumequation(const solverenginetype& engine, const solvercontroltype& control)
{
  return getbuiltequationset(engine, control) ? &momentumequations[engine.solvertype - 1] : nullptr;
}

void takeownterm(const solverenginetype& engine, const solvercontroltype& control,
                 const hydraulicsetuptype& setup, momentumequation::faceterm momentumequation::*place,
                 View1<float> term, bool issi)
{
  const momentumequation* equation = getmomentumequation(engine, control);
  if (!equation) return;
  const auto compute = equation->*place;
  if (!compute) return clearterm(engine, term);
  compute(engine, control, setup, term);
  copyresult(engine.gridgeom->e, term, term, issi ? metresperfoot : 1);
}

} // namespace

void computesolvercellqnet_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> cellqnet, bool issi)
{
  postprocessfaceflow(engine, control, setup);
  const gridgeomtype& gridgeom = *engine.gridgeom;
  copyresult(
      gridgeom.m, [&](int j) { return computesolvercellqnetcell_r(gridgeom, engine.faceflow, j); }, cellqnet,
      issi ? cubicmetres : 1);
}

float computesolvercellqnetcell_r(const gridgeomtype& gridgeom, View1<const double> faceflow, int j)
{
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
  float inflow = 0;
  for (int i = 1; i <= faces.size(); ++i) inflow -= float(orientations(i) * faceflow(faces(i)));
  return inflow;
}

void computesolvercellstorageterm_r(solverenginetype& engine, const solvercontroltype& control,
                                    const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const auto rise = [&](int j) { return (engine.cellh(j) - setup.cellinih(j)) / control.dt; };
  copyresult<rounded::twice>(engine.gridgeom->mi, rise, term, issi ? metresperfoot : 1);
}

void computesolvercelldivergenceterm_r(solverenginetype& engine, const solvercontroltype& control,
                                       const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  computesolvercellqnet_r(engine, control, setup, term, false);
  const View1<const double> areainv = engine.gridgeom->cellbathainv;
  copyresult<rounded::twice>(
      engine.gridgeom->mi, [&](int j) { return term(j) * float(areainv(j)); }, term,
      issi ? metresperfoot : 1);
}

// The set-up counts water that leaves.
void computesolvercellsourceterm_r(solverenginetype& engine, const solvercontroltype&,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const View1<const double> outflow = setup.cellintbdryflow, areainv = engine.gridgeom->cellbathainv;
  copyresult<rounded::twice>(
      engine.gridgeom->mi,
      [&](int j) { return outflow.empty() ? 0 : -float(outflow(j)) * float(areainv(j)); }, term,
      issi ? metresperfoot : 1);
}

void computesolverfacetemporalterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  const equationset* equations = getbuiltequationset(engine, control);
  if (!equations || !equations->solvesfacevel) return clearterm(engine, term);
  postprocessfacevel(engine, control, setup);
  copyresult<rounded::twice>(
      engine.gridgeom->e, [&](int k) { return (engine.facevel(k) - setup.faceinivel(k)) / control.dt; }, term,
      issi ? metresperfoot : 1);
}

void computesolverfaceadvectionterm_r(solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  takeownterm(engine, control, setup, &momentumequation::advection, term, issi);
}

void computesolverfacepresgradterm_r(solverenginetype& engine, const solvercontroltype& control,
                                     const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  takeownterm(engine, control, setup, &momentumequation::pressuregradient, term, issi);
}

void computesolverfacecoriolisterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  takeownterm(engine, control, setup, &momentumequation::coriolis, term, issi);
}

void computesolverfacefrictionterm(solverenginetype& engine, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  postprocessfaceshear(engine, control, setup);
  const bathstatetype* facestate = getsolverfacebathstate(engine, control);
  if (!facestate) return;
  const double density = engine.facewater.density(1);
  copyresult(
      engine.gridgeom->e,
      [&](int k) {
        return engine.faceshear(k) / (atleast(facestate->facehydradstate(k), 1.0e-10) * density);
      },
      term, issi ? metresperfoot : 1);
}

void computesolverfacewindterm(solverenginetype& engine, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, View1<float> term, bool issi)
{
  if (control.solvertype == solvercontrol::diffusionwave || !setup.hasfacebdrywfrc)
    return clearterm(engine, term);
  copyresult(engine.gridgeom->e, setup.facebdrywfrc, term, issi ? metresperfoot : 1);
}

void computesolverfaceturbulenceterm(solverenginetype& engine, const solvercontroltype& control,
                                     View1<float> term, bool issi)
{
  const View1<const double> diffusion = getsolvermixing(engine, control).faceeddydiff;
  if (diffusion.empty()) return clearterm(engine, term);
  copyresult(engine.gridgeom->e, diffusion, term, issi ? metresperfoot : 1);
}

facemixing getsolvermixing(const solverenginetype& engine, const solvercontroltype& control)
{
  const momentumequation* equation = getmomentumequation(engine, control);
  return control.usemixing && equation && equation->mixing ? equation->mixing(engine) : facemixing();
}

void computesolvercelleddyvis_d(solverenginetype& engine, const solvercontroltype& control,
                                View1<double> celleddyvisx, View1<double> celleddyvisy, bool issi)
{
  const View1<const double> viscosity = getsolvermixing(engine, control).faceeddyvis;
  for (const View1<double> all : {celleddyvisx, celleddyvisy}) all.part(1, engine.gridgeom->m).fill(0);
  if (viscosity.empty()) return;
  if (engine.cellinterpcomp.coeffx.n == 0)
    cellinterp::initcellinterp2d(engine.cellinterpcomp, *engine.gridgeom, false, true);
  cellinterp::computecellinterp2dvectorall(engine.cellinterpcomp, *engine.gridgeom, false, nullptr, viscosity,
                                           celleddyvisx, celleddyvisy);
  for (const View1<double> all : {celleddyvisx, celleddyvisy})
    copyresult(engine.gridgeom->mi, all, all, issi ? squaremetres : 1);
}

void computesolvercelleddyvis_r(solverenginetype& engine, const solvercontroltype& control,
                                View1<float> celleddyvisx, View1<float> celleddyvisy, bool issi)
{
  Array1<double> x(engine.gridgeom->m), y(engine.gridgeom->m);
  computesolvercelleddyvis_d(engine, control, x, y, issi);
  copyresult(x.size(), x, celleddyvisx);
  copyresult(y.size(), y, celleddyvisy);
}

} // namespace surface::solverengine
