/*
 * Fills a region's solver settings from the cards of an input file. A table pairs the names of
 * each card with a setter or a field, and the shared card reader applies it to the control. Two of
 * the cards open nested blocks, for mud flow and for the matrix solver, and pass the same file
 * unit on to readers of their own. Nothing here calls updatesolvercontrol, which works out the
 * derived values.
 */
#include "Solver/src/Setup/SolverControlCards.h"

#include "Common/src/Numbers.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "LinearAlgebra/src/Settings/SlsControlCards.h"
#include "Solver/src/Setup/SolverControlNnCards.h"

namespace surface::solvercontrol {

using namespace inputlibrary;

namespace {

using cardrow = cardtype<solvercontroltype>;

// SWE stands for the Lagrangian form of the shallow-water equations and ALT for the Eulerian one.
constexpr methodnames equationsets[] = {
    {diffusionwave, "", "DWE"}, {shallowwaterlagrangian, "", "SWE"}, {shallowwatereulerian, "", "ALT"}};

void setsolvertype(solvercontroltype& control, std::string_view name)
{
  // An unknown name only warns: the solver type chosen before stays.
  if (const auto solvertype = findmethodid(equationsets, name))
    initsolvercontrolsolvertype(control, *solvertype);
  else
    printline("WARNING: READSolverControl: Invalid Solver Type: ", trimmed(name));
}

// Below 0.5 long time steps are unstable.
void settheta(solvercontroltype& control, double theta)
{
  // The clamp comes before the setter, which drops what is out of range: 0.3 is taken as 0.5, and
  // 1.2 as 1.
  initsolvercontrolcn(control, clamped(theta, 0.5, 1));
}

void takenonnewtonian(solvercontroltype& control, int fileunit, const cardrow&)
{
  solvercontrolnn::readsolvercontrolnn(control.controlnn, fileunit);
  // The friction law changes only when the block leaves a stress law chosen; with NONE it stays as
  // it was.
  if (solvercontrolnn::isnonnewtonian(control.controlnn)) control.fricmethod = nonnewtonianfriction;
}

void takematrixsolver(solvercontroltype& control, int fileunit, const cardrow&)
{
  slscontrolmodule::readslscontrol(control.slscontrol, fileunit);
}

// Commas part the names of one card. A mixing coefficient above 0 also switches the turbulence on,
// and a later 0 doesn't switch it off. The two partial-grid fractions and the advection switch go
// straight into their fields, with no setter between.
constexpr cardrow cards[] = {
    {"TIME_STEP", cardnumber<initsolvercontroldt>, "s"},
    {"NUMBER_THREADS,NUM_THREADS", cardinteger<initsolvercontrolnumthreads>},
    {"SOLVER,SOLVER_TYPE", cardtext<setsolvertype>},
    {"IMPLICIT_FACTOR,IMPLICIT_WEIGHTING_FACTOR,THETA", cardnumber<settheta>},
    {"TOLERANCE_INNER,TOLERANCE_MAX_INNER,TOLERANCE_INNER_MAX",
     cardnumber<initsolvercontroltolinnerresmaxconv>, "ft"},
    {"TOLERANCE_RMS_INNER,TOLERANCE_INNER_RESIDUAL_RMS", cardnumber<initsolvercontroltolinnerresrms>, "ft"},
    {"TOLERANCE_OUTER_CORRECTION_MAX", cardnumber<initsolvercontroltoloutercormaxconv>, "ft"},
    {"MAXIMUM_ITERATIONS,ITERATIONS_MAX,ITERATIONS_MAXIMUM", cardinteger<initsolvercontrolmaxiter>},
    {"USE_PARTIAL_GRID,PARTIAL_GRID", cardswitch<initsolvercontrolusepartialgrid>},
    {"USE_ADVECTION", cardswitch<&solvercontroltype::useadvection>},
    {"LATITUDE", cardnumber<initsolvercontrollat>, "deg"},
    {"LONGITUDINAL_MIXING_COEFFICIENT,LONG_MIX_COEFF,LONG_MIX_COEF", cardnumber<initsolvercontrollongmix>},
    {"TRANSVERSE_MIXING_COEFFICIENT,TRANS_MIX_COEFF,TRANS_MIX_COEF", cardnumber<initsolvercontroltranmix>},
    {"HORIZONTAL_MIXING_COEFFICIENT,HORIZ_MIX_COEFF,HORIZ_MIX_COEF", cardnumber<initsolvercontrolhorizmix>},
    {"LINEAR_FRICTION_COEFFICIENT", cardnumber<initsolvercontrolgamma>},
    {"PARTIAL_GRID_FRACTION_DWE,PARTIAL_GRID_FRACTION_DW",
     cardnumber<&solvercontroltype::thresholdfractiondw>},
    {"PARTIAL_GRID_FRACTION_SWE,PARTIAL_GRID_FRACTION_SV",
     cardnumber<&solvercontroltype::thresholdfractionsv>},
    {"NON_NEWTONIAN_BEGIN", takenonnewtonian},
    {"BEGIN_MATRIX_SOLVER,MATRIX_SOLVER_BEGIN,Begin Matrix Solver:", takematrixsolver}};

} // namespace

int readsolvercontrol(solvercontroltype& control, int fileunit)
{
  return readcards(control, fileunit, cards, {"READSolverControl: Could not find card: "});
}

} // namespace surface::solvercontrol
