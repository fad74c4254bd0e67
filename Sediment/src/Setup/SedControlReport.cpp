// The settings as people read them: only those that matter to the chosen methods.
#include "Common/src/Factors.h"
#include "Common/src/Format.h"
#include "Sediment/src/Setup/SedControlNames.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <cmath>
#include <numbers>

namespace surface::sedcontrolmodule {

using namespace sedmessengermodule;

namespace {

// Writes the sediment settings as labelled lines and leaves out many values that the chosen
// methods don't use. printsedcontrol calls one printer for each section, and these test the flags
// and method identifiers of the same settings object, which they take as const. Names come from
// the functors of the names header, and text goes to the messenger through the overloads of line,
// chosen by the type of the value. Lengths, rates and stresses are held in units of feet, slugs
// and seconds and are converted only while printing, when issi asks for metric units.
// Concentrations mostly appear in mg/L in both systems.
void line(std::string_view text) { messagesedmsggen(text); }
// The name has to arrive as a string_view. A bare literal would convert to bool by a standard
// conversion, which beats the conversion to a class, and so would end up in the bool overload.
void line(std::string_view label, std::string_view name) { messagesedmsgstr(label, name); }
// A float also comes here, by promotion. An unsigned or long value fits double, int and bool
// equally well, so such a call is ambiguous and doesn't compile without a cast.
void line(std::string_view label, double value) { messagesedmsgdble(label, value); }
void line(std::string_view label, int value) { messagesedmsgint4(label, value); }
// An exact match for flags. Without it a bool would be promoted to int and go out as an integer
// message.
void line(std::string_view label, bool value) { messagesedmsgbool(label, value); }

// The unit follows the name. Blanks fill the label up to its width, and there is one at least.
void length(bool issi, std::string_view name, double feet, std::size_t width = 0)
{
  // The length without padding depends on the unit, as " (ft): " is one character longer than "
  // (m): ". The adaptation length of the bed load has a name of 25 characters, which gives 31 in
  // metres and 32 in feet.
  std::string label = std::string(name) + (issi ? " (m): " : " (ft): ");
  // Taking the larger of the two sizes means resize can only add blanks and never cuts a label.
  // With a width of 32, the label of 31 characters gets one blank and the one of 32 stays as it
  // is. The default width of 0 adds nothing.
  label.resize(std::max(label.size(), width), ' ');
  // The argument is in feet in either case: 10 prints as 10 in feet and as about 3.048 in metres.
  line(label, issi ? feet * metresperfoot : feet);
}

// Prints a heading and then one row for each value, multiplied by the factor. The default factor
// of 1 suits values without a unit. With no values the heading stands alone.
void byclass(std::string_view heading, View1<const double> values, double factor = 1,
             std::string_view indent = "        ", std::string_view gap = "   ")
{
  line(heading);
  // The view is indexed from 1 up to and including its size, so the number printed in a row is
  // also the index of its value.
  for (int k = 1; k <= values.size(); ++k)
    line(std::string(indent) + integer(k, 4) + std::string(gap) + decimal(values(k) * factor, 9, 5));
}

void printrun(const sedcontroltype& sedcontrol)
{
  // A table of its own, so the wording here doesn't depend on tranmodelnames. The third entry of
  // each row stays empty, as the rows are used only to get from an identifier to a name.
  constexpr methodnames models[] = {{tranmodel::total, "Total-load", ""},
                                    {tranmodel::bed, "Bed-load Only", ""},
                                    {tranmodel::suspended, "Suspended-load Only", ""},
                                    {tranmodel::bedsuspended, "Bed- and Suspended-load", ""}};
  line("    Number of threads: ", sedcontrol.numthreads);
  // An identifier that isn't in the table gives an empty name, and the line is then dropped while
  // the report goes on.
  if (const auto model = inputlibrary::findmethodname(models, sedcontrol.sedtranmodel); !model.empty())
    line("    Transport Model:  ", model);
  line("    Computation Multiplier:        ", sedcontrol.periodmultiplier);
  line("    Computation Period Length (s): ", sedcontrol.periodlength);
  line("    Scaling Factors: ");
  line("      Total-load:     ", sedcontrol.scaletot);
  line("      Bed-load:       ", sedcontrol.scalebed);
  line("      Suspended-load: ", sedcontrol.scalesus);
  line("      Morphologic:    ", sedcontrol.scalemorph);
  line("      Mobility:       ", sedcontrol.scalemobility);
  line("    Depth Change Concentration Correction:  ", sedcontrol.depthchangeconccorr);
  line("    Transport Limiter:    ", sedcontrol.tranpotlim);
  line("    Maximum Concentrations: ");
  // A limit is shown only for a load that is being solved. The unit is mg/L in both systems, which
  // is why this printer needs no issi.
  if (issolvedload(sedcontrol, loadkind::total))
    line("      Total-load (mg/L):  ", sedcontrol.maxconctot * milligramsperlitre);
  if (issolvedload(sedcontrol, loadkind::bed))
    line("      Bed-load (mg/L):  ", sedcontrol.maxconcbed * milligramsperlitre);
  if (issolvedload(sedcontrol, loadkind::suspended))
    line("      Suspended-load (mg/L):  ", sedcontrol.maxconcsus * milligramsperlitre);
}

// Of one kind of sediment, whose deposition has a critical shear with one of its methods.
void printwetbed(const sedcontroltype& sedcontrol, bool issi, int erosion, int deposition, int withshear)
{
  // Divided by the area because the square foot is below the line: about 14.594 kg in a slug over
  // 0.0929 square metres in a square foot gives about 157.1.
  constexpr double kilogramsperm2 = kilogramsperslug / squaremetres; // in a slug per square foot
  line("        Wet Erosion Method:    ", computesedcontrolerosmethodname(erosion));
  // The rate belongs to the constant method alone. There is one erosrateconst for both kinds of
  // sediment, so when both use this method the same number appears under each. In pounds only the
  // mass is converted, as the area is already in square feet.
  if (erosion == eros::constant)
    line(issi ? "        Erosion Rate (kg/m^2/s):    " : "        Erosion Rate (lb/ft^2/s):   ",
         sedcontrol.erosrateconst * (issi ? kilogramsperm2 : poundsperslug));
  line("        Wet Deposition Method: ", computesedcontroldepomethodname(deposition));
  // The caller says which method has the critical shear: depo::criticalshear for noncohesives,
  // depo::krone for cohesives. Both read the same depocritshear, held in pounds per square foot.
  if (deposition == withshear)
    line(issi ? "          Global Critical Shear for Deposition (Pa): "
              : "          Global Critical Shear for Deposition (lb/ft^2): ",
         sedcontrol.depocritshear * (issi ? pascals : 1));
}

// The two kinds of sediment are tested separately, so a mixed run prints both blocks and a run
// with one kind prints one.
void printerosion(const sedcontroltype& sedcontrol, bool issi)
{
  line("    Erosion and Deposition Formulations: ");
  if (sedcontrol.calcnoncohesives) {
    line("      Noncohesives:");
    printwetbed(sedcontrol, issi, sedcontrol.erostotwetnoncohmethodid, sedcontrol.depototwetnoncohmethodid,
                depo::criticalshear);
    line("        Cohesive Correction Method:   ", getsedcontrolerostotwetnoncohmixedmethodname(sedcontrol));
    // The two cohesive fractions are limits of this one correction method and are left out for the
    // others.
    if (sedcontrol.erostotwetnoncohmixedmethodid == erosmixed::limited) {
      line("        Minimum Cohesive Fraction: ", sedcontrol.fraccohminerosmixed);
      line("        Maximum Cohesive Fraction: ", sedcontrol.fraccohmaxerosmixed);
    }
  }
  if (sedcontrol.calccohesives) {
    line("      Cohesives:");
    printwetbed(sedcontrol, issi, sedcontrol.erostotwetcohmethodid, sedcontrol.depototwetcohmethodid,
                depo::krone);
  }
  // Stands outside the blocks of the two kinds, as there is a single dry method for both. It is
  // shown whenever that method isn't none.
  if (sedcontrol.erostotdrymethodid != eros::none) {
    line("        Dry Erosion Method:    ", computesedcontrolerosmethodname(sedcontrol.erostotdrymethodid));
    line("          Grain size function exponent: ", sedcontrol.expenrichment);
  }
}

// The numbers go out as they are held, so the output is the same in both systems of units.
void printpowerlaw(double coefficient, double power)
{
  line("        Coefficient: ", coefficient);
  line("        Power:       ", power);
}

// The three flags are tested one by one, and a run with both bed and suspended load prints a
// formula for each.
void printpotentials(const sedcontroltype& sedcontrol)
{
  line("    Transport Potentials:");
  if (sedcontrol.calctrantot) {
    const int formula = sedcontrol.tranpottotwetmethodid;
    line("      Total-load Method:      ", computesedcontroltranpotmethodname(formula));
    // The formula is one identifier, so at most one of the two pairs of numbers is printed. The
    // coefficient and power for meyerpetermuller are shared with the bed load below.
    if (formula == tranpot::meyerpetermuller) printpowerlaw(sedcontrol.coeffmpm, sedcontrol.expmpm);
    if (formula == tranpot::laursen || formula == tranpot::laursencopeland)
      printpowerlaw(sedcontrol.coefflc, sedcontrol.explc);
  }
  if (sedcontrol.calctranbed) {
    const int formula = sedcontrol.tranpotbedwetmethodid;
    line("      Bed-load Method:       ", computesedcontroltranpotmethodname(formula));
    if (formula == tranpot::meyerpetermuller) printpowerlaw(sedcontrol.coeffmpm, sedcontrol.expmpm);
  }
  if (sedcontrol.calctransus)
    line("      Suspended-load Method: ",
         computesedcontroltranpotmethodname(sedcontrol.tranpotsuswetmethodid));
}

// Both labels get the same width so that the two values line up. The deposition label is the
// longer one by three characters and decides how small the width may be.
void printtwolengths(bool issi, double erosion, double deposition, std::size_t width)
{
  length(issi, "       Erosion Adaptation Length", erosion, width);
  length(issi, "       Deposition Adaptation Length", deposition, width);
}

void printbedadaptation(const sedcontroltype& sedcontrol, bool issi)
{
  line("      Bed-load: ");
  line("        Method:                  ", getsedcontroladaptbedmethodname(sedcontrol));
  // Each method has its own parameter, and the return in each case keeps it from running on into
  // the next. There is no default: for another identifier the name of the method is all that is
  // printed.
  switch (sedcontrol.adaptbedmethodid) {
  case adaptbed::length: return length(issi, "        Adaptation Length", sedcontrol.adaptlengthbed, 32);
  case adaptbed::erosdepolength:
    // These widths are exactly the length of the deposition label: 35 characters of name plus 6
    // for the metre suffix or 7 for the foot suffix. The erosion label gets three blanks.
    return printtwolengths(issi, sedcontrol.adapteroslengthbed, sedcontrol.adaptdepolengthbed,
                           issi ? 41 : 42);
  case adaptbed::time: return line("        Adaptation Time (s):            ", sedcontrol.adapttimebed);
  case adaptbed::depthdependentlength:
    return line("        Adaptation Depth Factor:      ", sedcontrol.adaptdepthfactorbed);
  }
}

void printsuspendedadaptation(const sedcontroltype& sedcontrol, bool issi)
{
  line("      Suspended-Load: ");
  line("        Method:                  ", getsedcontroladaptsusmethodname(sedcontrol));
  switch (sedcontrol.adaptsusmethodid) {
  case adaptsus::length:
    // The name has 24 characters, so the label is 30 long in metres and 31 in feet. It is filled
    // to 36 and 34, which puts the metric value two columns further right than the one in feet.
    return length(issi, "       Adaptation Length", sedcontrol.adaptlengthsus, issi ? 36 : 34);
  case adaptsus::erosdepolength:
    return printtwolengths(issi, sedcontrol.adapteroslengthsus, sedcontrol.adaptdepolengthsus, 42);
  case adaptsus::time: return line("       Adaptation Time (s):           ", sedcontrol.adapttimesus);
  case adaptsus::coefficient: return line("       Adaptation Coefficient:        ", sedcontrol.adaptcoeffsus);
  }
}

void printadaptation(const sedcontroltype& sedcontrol, bool issi)
{
  line("    Adaptation Coefficient Parameters: ");
  line("      Limiter: ", sedcontrol.adaptcoefflim);
  line("      Total-load: ");
  line("        Method:               ", getsedcontroladapttotmethodname(sedcontrol));
  // The direct methods return with their own parameters and never reach those of the bed and
  // suspended loads.
  switch (sedcontrol.adapttotmethodid) {
  case adapttot::length: return length(issi, "        Adaptation Length", sedcontrol.adaptlengthtot, 32);
  case adapttot::erosdepolength:
    return printtwolengths(issi, sedcontrol.adapteroslengthtot, sedcontrol.adaptdepolengthtot,
                           issi ? 41 : 42);
  case adapttot::time: return line("       Adaptation Time (s): ", sedcontrol.adapttimetot);
  case adapttot::coefficient: return line("       Adaptation Coefficient: ", sedcontrol.adaptcoefftot);
  // Both methods draw on the bed and suspended loads, so they share one body and print the
  // parameters of the two. This is the only place that calls those two printers.
  case adapttot::maxbedsuslength:
  case adapttot::weighted: printbedadaptation(sedcontrol, issi); printsuspendedadaptation(sedcontrol, issi);
  }
}

void printslopeanddensity(const sedcontroltype& sedcontrol)
{
  line("    Bed-Slope Term:          ", sedcontrol.calcbedslopeterm);
  if (sedcontrol.calcbedslopeterm) line("      Base Bed-Slope Coefficient: ", sedcontrol.coeffbedslopebase);
  line("    Dry Density Method:       ",
       computesedcontroldrydensitymethodname(sedcontrol.drydensitymethodid));
  // The methods for the density of deposits matter only with the variable bulk method. Anything
  // added below this return is skipped for the other methods as well.
  if (sedcontrol.drydensitymethodid != drydensitybulk::variable) return;
  if (sedcontrol.calcnoncohesives)
    line("      Noncohesives Method:    ",
         computesedcontroldrydensitydepononcohmethodname(sedcontrol.drydensitydepononcohmethodid));
  if (sedcontrol.calccohesives)
    line("      Cohesives Method:       ",
         computesedcontroldrydensitydepocohmethodname(sedcontrol.drydensitydepocohmethodid));
  // A method for mixtures needs both kinds of sediment to be present, so this line never appears
  // without the two above it.
  if (sedcontrol.calcnoncohesives && sedcontrol.calccohesives)
    line("      Mixed Sediments Method: ",
         computesedcontroldrydensitydepomixedmethodname(sedcontrol.drydensitydepomixedmethodid));
}

void printcorrection(const sedcontroltype& sedcontrol)
{
  // Shared by the three loads, as they use the same identifiers. The values exist for each grain
  // class and have no unit, so no factor is passed.
  const auto factors = [](int methodid, View1<const double> values) {
    if (methodid == corfac::grain) byclass("        Grain    Value", values);
  };
  line("    Load Correction Factor:");
  line("      Total-load Method:      ", getsedcontrolcorfactotmethodname(sedcontrol));
  factors(sedcontrol.corfactotmethodid, sedcontrol.corfactot);
  // The methods of the bed and suspended loads count only when the factor of the total load is
  // weighted from them. With another method, their settings stay out of the report even if they
  // are filled in.
  if (sedcontrol.corfactotmethodid == corfac::weighted) {
    line("      Bed-load Method:       ", getsedcontrolcorfacbedmethodname(sedcontrol));
    factors(sedcontrol.corfacbedmethodid, sedcontrol.corfacbed);
    line("      Suspended-load Method: ", getsedcontrolcorfacsusmethodname(sedcontrol));
    factors(sedcontrol.corfacsusmethodid, sedcontrol.corfacsus);
  }
  line("    Bed-load Velocity Method: ", getsedcontrolbedloadvelocitymethodname(sedcontrol));
}

void printdiffusion(const sedcontroltype& sedcontrol, bool issi)
{
  line("    Diffusion Coefficient: ");
  line("      Total-load Method:     ", getsedcontroldiffcoefftotmethodname(sedcontrol));
  // The values are held in square feet per second, so metric output needs the factor for an area
  // and not the one for a length.
  if (sedcontrol.diffcoefftotmethodid == diffcoeff::grain)
    byclass(issi ? "       Grain    Value (m^2/s)" : "       Grain    Value (ft^2/s)",
            sedcontrol.diffcoefftot, issi ? squaremetres : 1);
  // The same rule as for the correction factors: what follows describes the two parts of a
  // weighted coefficient and means nothing for the other methods.
  if (sedcontrol.diffcoefftotmethodid != diffcoeff::weighted) return;
  line("      Bed-Load Method:       ", getsedcontroldiffcoeffbedmethodname(sedcontrol));
  if (sedcontrol.diffcoeffbedmethodid == diffcoeff::cusd)
    line("        Coefficient: ", sedcontrol.coeffdiffbed);
  line("      Suspended-Load Method: ", getsedcontroldiffcoeffsusmethodname(sedcontrol));
  // Both tests are needed. The constant is used only if the suspended load takes its coefficient
  // from a Schmidt number and that number is itself the constant one.
  if (sedcontrol.diffcoeffsusmethodid == diffcoeff::schmidt &&
      sedcontrol.schmidtmethodid == schmidt::constant)
    line("        Constant Value: ", sedcontrol.schmidtconst);
  if (sedcontrol.diffcoeffsusmethodid == diffcoeff::cush)
    line("        Coefficient: ", sedcontrol.coeffdiffsus);
}

void printincipientmotion(const sedcontroltype& sedcontrol, bool issi)
{
  // Twelve blanks before the class number and, in the calls below, one after it, in place of the
  // eight and three of byclass. The values thus start two columns further right than in the grain
  // tables.
  constexpr std::string_view indent = "            ";
  const int methodid = sedcontrol.incipmotionnoncohmethodid;
  line("    Incipient Motion:");
  line("      Noncohesives Method:     ", computesedcontrolincipmotionmethodname(methodid));
  // Shields numbers have no unit. The factor of 1 is spelt out only because the indent and the gap
  // come after it in the argument list.
  if (methodid == incipmotion::shields)
    byclass("         Class    Shields (-)", sedcontrol.thetacruser, 1, indent, " ");
  // Held in pounds per square foot, the stress of 0.02 prints as 0.02 or as about 0.958 Pa.
  if (methodid == incipmotion::shear)
    byclass(issi ? "         Class    Shear (Pa)" : "         Class    Shear (PSF)", sedcontrol.taucruser,
            issi ? pascals : 1, indent, " ");
}

void printhiding(const sedcontroltype& sedcontrol)
{
  line("    Hiding and Exposure Method:     ", getsedcontrolhidingexposuremethodname(sedcontrol));
  // Only these two methods have an exponent, while the limits further down apply to every method
  // but none. That is why the exponent has a test of its own before the return.
  if (sedcontrol.hidexpmethodid == hidexp::parker || sedcontrol.hidexpmethodid == hidexp::wu)
    line("      Hiding and Exposure Exponent: ", sedcontrol.cmhidexp);
  if (sedcontrol.hidexpmethodid == hidexp::none) return;
  line("      Minimum Correction Value: ", sedcontrol.varsigmamin);
  line("      Maximum Correction Value: ", sedcontrol.varsigmamax);
}

void printmixtures(const sedcontroltype& sedcontrol)
{
  line("    Mixed Sediments Incipient Motion Method: ",
       getsedcontrolincipientmotionmixedmethodname(sedcontrol));
  // The fractions bound the range in which this one method changes the critical shear, and the
  // other methods have no use for them.
  if (sedcontrol.incipmotionmixedmethodid != incipmotionmixed::lin) return;
  line("       Minimum cohesive fraction for modifying critical shear of noncohesvies: ",
       sedcontrol.fraccohmin);
  line("       Maximum cohesive fraction for modifying critical shear of noncohesvies: ",
       sedcontrol.fraccohmax);
}

void printhwang(const sedcontroltype& sedcontrol, bool issi)
{
  line("        Hwang Settling Method Coefficients: ");
  // The first coefficient is a velocity and is converted like a length, since seconds are the same
  // in both systems.
  line(issi ? "          a (m/s): " : "          a (ft/s): ", sedcontrol.afloc * (issi ? metresperfoot : 1));
  // The second is a concentration held in slugs per cubic foot: 0.001 prints as about 515 mg/L or
  // as about 0.0322 lb/ft^3. This is a concentration whose unit does follow issi.
  line(issi ? "          b (mg/L): " : "          b (lb/ft^3): ",
       sedcontrol.bfloc * (issi ? milligramsperlitre : poundsperslug));
  line("          m : ", sedcontrol.cmfloc);
  line("          n : ", sedcontrol.cnfloc);
}

void printfloctable(const sedcontroltype& sedcontrol, bool issi)
{
  line("        Concentration      Settling    ");
  // Only the velocity changes its unit; the concentration stays in mg/L under both headings.
  line(issi ? "           (mg/L)        Velocity (mm/s)" : "           (mg/L)        Velocity (in/s)");
  // The count comes from numfloc and not from the arrays, so both must hold at least that many
  // entries. Velocities are in feet per second and come out per second in millimetres or inches:
  // 0.001 prints as 0.3048 or 0.012.
  for (int i = 1; i <= sedcontrol.numfloc; ++i)
    line("     " + decimal(sedcontrol.concfloc(i) * milligramsperlitre, 13, 3) + "       " +
         scientific(sedcontrol.fallvelfloc(i) * (issi ? 304.8 : 12), 10, 4));
}

void printsettling(const sedcontroltype& sedcontrol, bool issi)
{
  line("    Settling Velocity: ");
  line("      Grain Settling Velocity Method:      ", getsedcontrolfallvelocitygrainmethodname(sedcontrol));
  line("      Floc Settling Velocity Method:       ", getsedcontrolfallvelflocmethodname(sedcontrol));
  // One identifier decides, so either the coefficients or the table follow, or neither does.
  if (sedcontrol.fallvelflocmethodid == fallvelfloc::hwang) printhwang(sedcontrol, issi);
  if (sedcontrol.fallvelflocmethodid == fallvelfloc::table) printfloctable(sedcontrol, issi);
  line("      Hindered Settling Correction Method: ",
       computesedcontrolfallvelhindmethodname(sedcontrol.fallvelhindmethodid));
  if (sedcontrol.fallvelhindmethodid == fallvelhind::richardsonzaki)
    line("        Richard and Zaki Exponent: ", sedcontrol.enrz);
}

void printconsolidation(const sedcontroltype& sedcontrol, bool issi)
{
  // Seconds in a day, as the times of the table are kept in seconds but shown in days.
  constexpr double day = 86400;
  line("    Consolidation: ", sedcontrol.calcconsol);
  // The flag itself is printed in any case. The curve follows only if consolidation is on and its
  // method is the table.
  if (!sedcontrol.calcconsol || sedcontrol.consolmethodid != consol::table) return;
  line("      Consolidation Cuve:");
  line(issi ? "         Time       Dry Bulk Density" : "         Time       Dry Unit Weight");
  line(issi ? "         (days)        (kg/m^3)" : "       (days)        (lb/ft^3)");
  // Times and densities are held as natural logarithms, and exp brings them back before the units
  // are converted. A stored time of 12.06 is about 172800 seconds and prints as 2 days. Both
  // arrays need at least numconsol entries.
  for (int i = 1; i <= sedcontrol.numconsol; ++i)
    line(
        "     " + decimal(std::exp(sedcontrol.logtimetable(i)) / day, 10, 3) + "    " +
        decimal(std::exp(sedcontrol.logdrydensitytable(i)) * (issi ? kilogramsperm3 : poundsperslug), 12, 2));
}

void printlayers(const sedcontroltype& sedcontrol, bool issi)
{
  // The length of the longest label in feet: 40 characters for the initial or minimum subsurface
  // layer, plus 7 for the suffix. A longer name would push its value out of the column.
  constexpr int width = 47;
  line("      Active Layer Thickness Method:    ", getsedcontrolactivelayerthicknessmethodname(sedcontrol));
  if (sedcontrol.activelayerthicknessmethodid == activelayer::constant)
    length(issi, "        Constant active layer thickness", sedcontrol.db1const, width);
  // The thickness follows from the grain size here, so its scaling factor and both bounds are
  // shown in place of a single constant.
  if (sedcontrol.activelayerthicknessmethodid == activelayer::d90) {
    line("      Active layer scaling factor for d90:     ", sedcontrol.f1d90);
    length(issi, "      Minimum active layer thickness", sedcontrol.db1min, width);
    length(issi, "      Maximum active layer thickness", sedcontrol.db1max, width);
  }
  // The subsurface layers and the exchange parameter are printed whatever method sets the active
  // layer.
  length(issi, "      Initial subsurface layer thickness", sedcontrol.dbini, width);
  length(issi, "      Minimum subsurface layer thickness", sedcontrol.dbmin, width);
  length(issi, "      Maximum subsurface thickness", sedcontrol.dbmax, width);
  line("      Toro-Escobar Exchange Parameter (-):     ", sedcontrol.depoexchparam);
}

void printsorting(const sedcontroltype& sedcontrol, bool issi)
{
  line("    Bed Sorting Method:               ", getsedcontrolbedsortingmethodname(sedcontrol));
  if (sedcontrol.bedsortingmethodid != bedsorting::none) printlayers(sedcontrol, issi);
  // With at most one outer iteration there is nothing to repeat, so the coupling counts as
  // decoupled whatever isbedchangesortsemicoupled says. That switch is read from outside the
  // settings object and only matters from two iterations on.
  if (sedcontrol.maxouteriter <= 1)
    line("      Coupling Method: Decoupled");
  else
    line(isbedchangesortsemicoupled ? "      Coupling Method: Semi-Coupled "
                                    : "      Coupling Method: Picard");
}

void printsubcells(const sedcontroltype& sedcontrol)
{
  line("    Subcell Erosion Method:    ", getsedcontrolerossubcellmethodname(sedcontrol));
  // The exponent is a parameter of depth weighting alone. Erosion and deposition choose their
  // methods separately and have an exponent each.
  if (sedcontrol.erossubcellmethodid == erossubcell::depthweighted)
    line("      Depth-Weighting Exponent m:     ", sedcontrol.erossubcellexp);
  line("    Subcell Deposition Method: ", getsedcontroldeposubcellmethodname(sedcontrol));
  if (sedcontrol.deposubcellmethodid == deposubcell::depthweighted)
    line("      Depth-Weighting Exponent: ", sedcontrol.deposubcellexp);
}

void printavalanching(const sedcontroltype& sedcontrol)
{
  line("    Avalanching:            ", bankscanslide(sedcontrol));
  // The same question decides the flag shown above and whether the details follow, so the two
  // can't disagree as long as the settings stay unchanged.
  if (!bankscanslide(sedcontrol)) return;
  line("      Max iterations:       ", sedcontrol.maxiteraval);
  line("      Relaxation factor:    ", sedcontrol.relaxaval);
  // The slope is held as a tangent, a rise over a run, and is turned into an angle: 0.625 prints
  // as about 32 degrees and 1 as 45.
  line("      Critical Slope (deg): ", std::atan(sedcontrol.sloperepose) * 180 / std::numbers::pi);
}

// Each scale factor is printed whatever its method is, and none is converted, as a factor has no
// unit.
void printroughness(const sedcontroltype& sedcontrol)
{
  line("    Sediment Bottom Roughness: ");
  line("      Total Roughness Method:           ", getsedcontrolroughtotalmethodname(sedcontrol));
  line("      Total Roughness Scale Factor:     ", sedcontrol.roughscaletotal);
  line("      Grain Roughness Method:           ", getsedcontrolroughgrainmethodname(sedcontrol));
  line("      Grain Roughness Scale Factor:     ", sedcontrol.roughscalegrain);
  line("      Transport Roughness Method:       ", getsedcontrolroughtransportmethodname(sedcontrol));
  line("      Transport Roughness Scale Factor: ", sedcontrol.roughscaletransport);
  line("      Ripple Roughness Method:          ", getsedcontrolroughripplemethodname(sedcontrol));
  line("      Ripple Roughness Scale Factor:    ", sedcontrol.roughscaleripple);
  line("      Dune Roughness Method:            ", getsedcontrolroughdunemethodname(sedcontrol));
  line("      Dune Roughness Scale Factor:      ", sedcontrol.roughscaledune);
}

void printbedforms(const sedcontroltype& sedcontrol)
{
  line("    Bed Forms: ");
  line("      Ripple Method:                      ", getsedcontrolripplemethodname(sedcontrol));
  // The half-life is an input of this ripple method only. It goes out in the unit it is held in.
  if (sedcontrol.ripplemethodid == ripple::soulsbywhitehouse)
    line("      Ripple biodegradation half-life:    ", sedcontrol.ripplebiodegradhalflife);
  line("      Dune Method:                        ", getsedcontroldunemethodname(sedcontrol));
}

void printconvergence(const sedcontroltype& sedcontrol)
{
  line("    Convergence Parameters (Outer Loop): ");
  line("      Minimum Iterations: ", sedcontrol.minouteriter);
  line("      Maximum Iterations: ", sedcontrol.maxouteriter);
  // Tolerances for concentrations use the same conversion as the concentrations, so they can be
  // compared directly with the limits printed at the start.
  line("      Concentration Corrections MaxAbsCor (mg/L):  ",
       sedcontrol.tolconccormaxabs * milligramsperlitre);
  line("      Concentration Corrections RMS (mg/L):        ", sedcontrol.tolconccorrms * milligramsperlitre);
  // Held as a fraction but shown in percent: 0.001 prints as 0.1.
  line("      Grain Class Fractions MaxAbsCor (%):         ", sedcontrol.tolfracgrain * 100);
}

} // namespace

// The order of the calls is the order of the report and nothing else depends on it. Printers
// without an issi argument either print nothing that has a second unit or use the same unit in
// both systems.
void printsedcontrol(const sedcontroltype& sedcontrol, bool issi)
{
  line("  Sediment Control:");
  printrun(sedcontrol);
  printerosion(sedcontrol, issi);
  printpotentials(sedcontrol);
  printadaptation(sedcontrol, issi);
  printslopeanddensity(sedcontrol);
  printcorrection(sedcontrol);
  printdiffusion(sedcontrol, issi);
  // Critical stresses of noncohesives have no meaning in a run without them. In the same way, the
  // mixture settings below need cohesives to be present.
  if (sedcontrol.calcnoncohesives) printincipientmotion(sedcontrol, issi);
  // Hiding and exposure act through the transport formula, so the test is on the formula for the
  // total load and not on a kind of sediment.
  if (sedcontrol.tranpottotwetmethodid != tranpot::none) printhiding(sedcontrol);
  if (sedcontrol.calccohesives) printmixtures(sedcontrol);
  line("    Incipient Motion Bed-slope Correction Method: ",
       getsedcontrolincipientmotionslopemethodname(sedcontrol));
  printsettling(sedcontrol, issi);
  printconsolidation(sedcontrol, issi);
  // Splitting a load into bed and suspended parts is a question only when the total load is what
  // gets computed.
  if (sedcontrol.calctrantot)
    line("    Fraction of Suspended Sediments Method: ",
         getsedcontrolfractionsuspendedmethodname(sedcontrol));
  printsorting(sedcontrol, issi);
  printsubcells(sedcontrol);
  printavalanching(sedcontrol);
  printroughness(sedcontrol);
  printbedforms(sedcontrol);
  printconvergence(sedcontrol);
  // Comes last because it repeats for each solved load, after the settings that hold for the
  // sediment as a whole. The lines for a load come from the printer of the transport control,
  // which is given no issi.
  foreachsolvedload(sedcontrol,
                    [&](loadkind kind) { transportcontrol::printtrancontrol(sedcontrol.trancontrol(kind)); });
}

} // namespace surface::sedcontrolmodule
