/*
 * Turns a block of input cards into settings of one linear solver. Each row of a constant table
 * pairs the accepted spellings of a card with a handler built at compile time around one setter,
 * and readslscontrol hands that table to the shared card reader. Values pass through the setters
 * of slscontroltype, except for two switches: one goes straight to a data member, the other to the
 * messenger, which all solvers share.
 */
#include "LinearAlgebra/src/Settings/SlsControlCards.h"

#include "InputOutput/src/InputLibraryBlocks.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface::slscontrolmodule {

using namespace inputlibrary;

namespace {

// The settings argument goes unused because the switch sits in the global slsmsg: the card of one
// solver changes the output of all that log through it.
void setscreenoutput(slscontroltype&, bool on) { slsmessengermodule::slsmsg.writestdout = on; }

// Spellings of one card are separated by commas and lead to the same handler, so THREADS and
// NUMBER_THREADS both end in setslscontrolnumthreads. The handler's kind fixes how the value is
// read: text, integer, number or switch. A new setting needs a row here, or its card counts as
// unknown.
constexpr cardtype<slscontroltype> cards[] = {
    {"SOLVER_NAME,SOLVER,MATRIX_SOLVER_NAME", cardtext<setslscontrolmatrixsolvername>},
    {"MAX_ITERATIONS_OUTER", cardinteger<setslscontroliterationsmaxouter>},
    {"MIN_ITERATIONS,MIN_ITERATIONS_INNER", cardinteger<setslscontroliterationsmininner>},
    {"MAX_ITERATIONS,MAX_ITERATIONS_INNER", cardinteger<setslscontroliterationsmaxinner>},
    {"STALLED_ITERATIONS,STALLED_ITERATIONS_INNER,MIN_STALLED_ITERATIONS,STALLED_MIN_ITERATIONS",
     cardinteger<setslscontroliterationsstalledinner>},
    {"PRECONDITIONER_NAME,PRECONDITIONER", cardtext<setslscontrolpreconditionername>},
    {"SOR_MAX_ITERATIONS", cardinteger<setslscontrolsoriterationsmax>},
    {"SOR_RELAX_FACTOR", cardnumber<setslscontrolsorrelaxationexplicit>},
    {"ILUT_MAX_FILL", cardinteger<setslscontrolilutmaxfill>},
    {"ILUT_THRESHOLD,ILUT_TOLERANCE", cardnumber<setslscontroliluttolerance>},
    {"CONV_INTERVAL,CONVERGENCE_INTERVAL", cardinteger<setslscontrolintervalcheck>},
    {"RMS_TOLERANCE", cardnumber<setslscontrolresidualrmstolerance>},
    {"RMS_RELATIVE_CHANGE,RMS_CHANGE", cardnumber<setslscontrolresidualrmsrelativechange>},
    {"RMS_DIVERGENCE", cardnumber<setslscontrolresidualrmsdivergence>},
    {"RELAXATION_EXPLICIT", cardnumber<setslscontrolrelaxationexplicit>},
    {"CONVERGENCE_ALPHA", cardnumber<setslscontrolconvergencealpha>},
    {"CONVERGENCE_BETA", cardnumber<setslscontrolconvergencebeta>},
    {"FILTER_MATRIX_METHOD,MATRIX_FILTER_METHOD,FILTER_METHOD,FILTER",
     cardtext<setslscontrolmatrixfiltermethodname>},
    {"MATRIX_FILTER_TOLERANCE,FILTER_TOLERANCE", cardnumber<setslscontrolmatrixfiltertolerance>},
    {"MATRIX_SCALING_METHOD,SCALING_METHOD", cardtext<setslscontrolmatrixscalingmethodname>},
    {"MATRIX_ORDERING_METHOD,ORDERING_METHOD", cardtext<setslscontrolmatrixreorderingmethodname>},
    {"PARDISO_PARALLEL_REORDERING", cardswitch<&slscontroltype::parallelreordering>},
    {"NUMBER_THREADS,THREADS", cardinteger<setslscontrolnumthreads>},
    {"SCREEN_OUTPUT", cardswitch<setscreenoutput>}};

} // namespace

int readslscontrol(slscontroltype& slscontrol, int fileunit)
{
  // The reader gets the two message beginnings and the warning routine from here, so its
  // complaints appear under the solver's name.
  return readcards(
      slscontrol, fileunit, cards,
      {"READSLSControl: Could not find card: ", "SLSControl: Unexpected end of file reading card: "},
      slsmessengermodule::warningslsmsgstr);
}

} // namespace surface::slscontrolmodule
