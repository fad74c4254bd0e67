// The settings of a transport system as people read them.
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface::transportcontrol {

using namespace transportmessengermodule;

namespace {

void printswitch(std::string_view label, bool on) { messagetranmsgstr(label, on ? "ON" : "OFF"); }

// Two values of each state.
void printtable(const trancontroltype& trancontrol, View1<const double> first, View1<const double> second)
{
  for (int s = 1; s <= trancontrol.numstates; ++s) {
    // Both values are converted from stored units: 0.002 with a factor of 1000 and a constant of 0
    // is shown as 2. Each takes two blanks and a field of ten, and the headings written before the
    // table are spaced for that.
    const auto field = [&](double value) {
      return "  " + scientific(inoutputunits(trancontrol, s, value), 10, 3);
    };
    messagetranmsgstr("      " + integer(s, 3) + field(first(s)) + field(second(s)) + "  ",
                      trancontrol.unitsoutput(s));
  }
}

void printtimescheme(const trancontroltype& trancontrol)
{
  // Exactly one of the three flags holds, so two tests are enough to tell the schemes apart.
  messagetranmsgstr("      Temporal Scheme:  ", trancontrol.isbackeuler   ? "BACKWARD_EULER"
                                                : trancontrol.isforweuler ? "FORWARD_EULER"
                                                                          : "GENERALIZED_EULER");
  // The weight is worth a line only for the general scheme; the names of the other two already
  // tell it.
  if (trancontrol.isgeneuler) messagetranmsgdble("        Implicit Weighting Factor: ", trancontrol.cn);
  messagetranmsgint4("      Number of subcycles: ", trancontrol.numsubcycles);
}

void printfaceschemes(const trancontroltype& trancontrol)
{
  constexpr std::string_view correction = "        Deferred Correction:  ";
  messagetranmsgstr("      Advection Scheme: ", gettranadvectionschemename(trancontrol.advschemeid));
  // Without advection there is no family and nothing more to tell. Any other scheme gets both
  // lines, so upwind shows a Sweby method too, which may be NONE.
  if (trancontrol.advschemetype != nofamily) {
    printswitch(correction, trancontrol.advdefcor);
    messagetranmsgstr("        Sweby-R Method: ", gettranadvectionswebyname(trancontrol.advswebyid));
  }
  messagetranmsgstr("      Diffusion Scheme: ", gettrandiffusionschemename(trancontrol.diffschemeid));
  if (trancontrol.diffschemeid == nodiffusion) return;
  printswitch(correction, trancontrol.diffdefcor);
  // The factor is shown only where a deferred correction is in use.
  if (trancontrol.diffdefcor) messagetranmsgdble("        Blending factor: ", trancontrol.diffblendfac);
}

// People count the iterations that follow the first.
void printiterations(const trancontroltype& trancontrol)
{
  // The defaults of 1 and 10 are thus printed as 0 and 9.
  messagetranmsgint4("      Minimum Number of Outer Iterations: ", trancontrol.minouteriter - 1);
  messagetranmsgint4("      Maximum Number of Outer Iterations: ", trancontrol.maxouteriter - 1);
  // With a single iteration computetranconv does not look at the tolerances, so they are not
  // listed.
  if (trancontrol.maxouteriter <= 1) return;
  messagetranmsggen("    Tolerance for Outer Loop: ");
  messagetranmsggen("      State   MaxAbs      RMSE     Units ");
  printtable(trancontrol, trancontrol.outercormaxabstol, trancontrol.outercorrmstol);
}

} // namespace

// Shows the fields as they stand, so call it after checktrancontrol, when the switches agree with
// the schemes. The names are looked up on the way, and an identifier without a name ends the
// process even here.
void printtrancontrol(const trancontroltype& trancontrol)
{
  messagetranmsggen("    Transport Control:");
  messagetranmsgint4("      Number of Threads: ", trancontrol.numthreads);
  messagetranmsgint2("      Number of States:  ", trancontrol.numstates);
  printtimescheme(trancontrol);
  printfaceschemes(trancontrol);
  printswitch("      Beta Correction:  ", trancontrol.usebeta);
  messagetranmsggen("      States Limts: ");
  messagetranmsggen("        ID     Min        Max     Units");
  printtable(trancontrol, trancontrol.minstate, trancontrol.maxstate);
  messagetranmsgstr("      Cell Gradient Method: ", gettrancontrolcellgradientmethodname(trancontrol));
  messagetranmsgstr("      Cell Slope Limiter:  ", gettrancontrolcellslopelimitermethodname(trancontrol));
  printswitch("      Water Volume Correction:  ", trancontrol.usecellvolcor);
  // Forward Euler needs neither outer iterations nor a linear solver, so the report ends before
  // their settings. statustranconv leaves out its outer table for the same scheme.
  if (trancontrol.isforweuler) return;
  printiterations(trancontrol);
  slscontrolmodule::printslscontrol(trancontrol.slscontrol);
}

} // namespace surface::transportcontrol
