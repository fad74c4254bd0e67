// The cards of a transport system's settings.
#include "InputOutput/src/InputLibraryBlocks.h"
#include "LinearAlgebra/src/Settings/SlsControlCards.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface::transportcontrol {

using namespace inputlibrary;

namespace {

using card = cardtype<trancontroltype>;

// The switch is not stored in the settings: it changes the shared messenger tranmsg, so it holds
// for every transport system that reports through it, whichever one has the card in its block.
void setscreenoutput(trancontroltype&, bool on) { transportmessengermodule::tranmsg.writestdout = on; }

// A function passed as a template argument loses its default arguments, so the table needs this
// form with two parameters. The blending factor is then 1, the default of
// settrancontroldiffusionschemename.
void setdiffusion(trancontroltype& trancontrol, std::string_view name)
{
  settrancontroldiffusionschemename(trancontrol, name);
}

// Reads straight into the array and so passes by the setters and their lower bounds. That suits
// the limits of the states, which have no bound; a tolerance read this way would miss its floor of
// 0.
template <auto field>
void cardstates(trancontroltype& trancontrol, int fileunit, const card&)
{
  readcardarraydouble(fileunit, "", "", trancontrol.*field);
}

// The solver has a block of cards of its own, read from the same file unit into the nested
// settings.
void cardsolver(trancontroltype& trancontrol, int fileunit, const card&)
{
  slscontrolmodule::readslscontrol(trancontrol.slscontrol, fileunit);
}

// Commas separate the spellings of one card. MIN_STATE and MAX_STATE give all states one value,
// MIN_STATES and MAX_STATES one for each.
constexpr card cards[] = {
    {"NUMBER_THREADS", cardinteger<settrancontrolnumthreads>},
    {"SCREEN_OUTPUT", cardswitch<setscreenoutput>},
    {"USE_VOLUME_CORRECTION", cardswitch<settrancontrolusecellvolcor>},
    {"NUMBER_SUBCYCLES", cardinteger<settrancontrolnumbersubcycles>},
    {"CRANK_NICOLSON_PARAMETER,IMPLICIT_WEIGHTING_FACTOR,IMPLICIT_FACTOR",
     cardnumber<settrancontrolcranknicolson>},
    {"TOL_OUTER_CORR_MAX_ABS,TOLERANCE_OUTER_CORRECTION_MAX_ABS",
     cardnumber<settrancontroloutercormaxabstolconst>},
    {"TOL_OUTER_CORR_RMS,TOLERANCE_OUTER_CORRECTION_RMS", cardnumber<settrancontroloutercorrmstolconst>},
    {"OUTER_ITERATIONS_MINIMUM,OUTER_ITERATIONS_MIN,MIN_ITERATIONS_OUTER,OUTER_ITER_MIN,OUTER_MIN_ITER",
     cardinteger<settrancontrolminouteriterations>},
    {"OUTER_ITERATIONS_MAXIMUM,OUTER_ITERATIONS_MAX,MAX_ITERATIONS_OUTER,OUTER_ITER_MAX,OUTER_MAX_ITER",
     cardcount<settrancontrolmaxouteriterations>},
    {"MIN_STATE", cardnumber<settrancontrolminstateconstant>},
    {"MIN_STATES", cardstates<&trancontroltype::minstate>},
    {"MAX_STATE", cardnumber<settrancontrolmaxstateconstant>},
    {"MAX_STATES", cardstates<&trancontroltype::maxstate>},
    {"CELL_GRADIENT_METHOD", cardtext<settrancontrolcellgradientmethodname>},
    {"CELL_SLOPE_LIMITER", cardtext<settrancontrolcellslopelimitername>},
    {"ADVECTION_SCHEME,Advection Scheme:", cardtext<settrancontroladvectionschemename>},
    {"ADVECTION_SWEBY_R_METHOD", cardtext<settrancontroladvectionswebyname>},
    {"DIFFUSION_SCHEME,Diffusion Scheme:", cardtext<setdiffusion>},
    {"BEGIN_MATRIX_SOLVER,MATRIX_SOLVER_BEGIN,Begin Matrix Solver:", cardsolver}};

} // namespace

// No card sets the number of states, and a card with a single value just fills the arrays as they
// stand, so allocate them before reading.
int readtrancontrol(trancontroltype& trancontrol, int fileunit)
{
  return readcards(trancontrol, fileunit, cards, {"READTranControl: Could not find card: "});
}

} // namespace surface::transportcontrol
