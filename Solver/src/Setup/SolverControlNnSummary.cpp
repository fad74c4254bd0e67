// The settings of mud and debris, as the log shows them.
#include "Common/src/FileUnits.h"
#include "Common/src/Format.h"
#include "Solver/src/Setup/SolverControlNn.h"

#include <cmath>
#include <numbers>
#include <string>

namespace surface::solvercontrolnn {

namespace {

// The parameters are held in SI units, so conversion is needed only for a log in US units.
constexpr double poundspersquarefoot = 0.02088543815038; // in one Pa

// Carries the output unit and the choice of units through the printing functions, so that each can
// pick its labels and convert its values alike.
struct Summary {
  int fileunit;
  bool issi;
  void line(std::string_view label, std::string_view value = {}) const
  {
    // A string_view cannot simply be added to a std::string with + in C++20, hence the append.
    writeline(fileunit, std::string(label).append(value));
  }
  void number(std::string_view label, double value) const { line(label, decimal(value, 8, 3)); }
  void finenumber(std::string_view label, double value) const { line(label, decimal(value, 9, 5)); }
  // For US units 100 Pa becomes 2.089 PSF. The label is chosen separately by each caller and has
  // to follow the same issi.
  double stress(double value) const { return issi ? value : value * poundspersquarefoot; }
};

void printyield(const solvercontrolnntype& controlnn, Summary summary)
{
  summary.line("     Yield Method:  ", getcontrolnnyieldmethodmame(controlnn));
  if (controlnn.yieldmethod == constantyield)
    summary.number(summary.issi ? "       Yield Stress (Pa):  " : "       Yield Stress (PSF):  ",
                   summary.stress(controlnn.yieldstress));
  // Only a is a stress and gets converted. The coefficient b stands in the exponent and is the
  // same in both systems.
  if (controlnn.yieldmethod == exponentialyield) {
    summary.finenumber(summary.issi ? "         a (Pa): " : "         a (PSF): ",
                       summary.stress(controlnn.ayield));
    summary.finenumber("         b:      ", controlnn.byield);
  }
  if (controlnn.yieldmethod == coulombyield) {
    summary.number("         Cohesion (Pa):        ", controlnn.cohesion);
    // The parameter is the tangent of the angle, so 0.577 shows as about 30 degrees.
    summary.number("         Friction Angle (deg): ",
                   std::atan(controlnn.mucoulomb) * 180 / std::numbers::pi);
  }
}

void printstresslaw(const solvercontrolnntype& controlnn, Summary summary)
{
  if (controlnn.nonnewtonmethod == voellmy) {
    summary.line("     Voellmy Coefficients:");
    // A length per second squared, so one factor of 0.3048 is enough: 500 m/s^2 shows as 1640.4
    // ft/s^2.
    if (summary.issi)
      summary.finenumber("       Viscous/Turbulent Friction (m/s^2): ", controlnn.xivoellmy);
    else
      summary.finenumber("       Viscous/Turbulent Friction (ft/s^2): ", controlnn.xivoellmy / 0.3048);
  }
  if (controlnn.nonnewtonmethod == herschelbulkley) {
    summary.line("     Herschel-Bulkley Coefficients: ");
    summary.number("       Consistency Factor: ", controlnn.slopeherschel);
    summary.number("       Power-law Index:    ", controlnn.powerherschel);
  }
}

// Without a concentration method the whole block is left out, the grain properties included.
// Concentrations are held as fractions, so 0.35 shows as 35 percent.
void printsediment(const solvercontrolnntype& controlnn, Summary summary)
{
  if (controlnn.concmethod == noconcentration) return;
  summary.line("     Sediment:");
  summary.number("       Concentration (%):           ", controlnn.bulkconcvol * 100);
  // These two viscosity laws divide by the maximum concentration, so their result cannot be
  // understood without it.
  if (controlnn.mixdynviscmethod == maronpierce || controlnn.mixdynviscmethod == kriegerdougherty)
    summary.number("       Maximum Concentration (%):   ", controlnn.concmax * 100);
  // Of the stress laws only the quadratic one uses the grains, so the rest of the block is for it
  // alone.
  if (controlnn.nonnewtonmethod != quadratic) return;
  summary.number("       Grain Diameter (mm):         ", controlnn.graindiam * 1000);
  // A density of 2650 kg/m^3 shows as 165.434 lb/ft^3.
  if (summary.issi)
    summary.number("       Grain Density (kg/m^3):      ", controlnn.graindensity);
  else
    summary.number("       Grain Unit Weight (lb/ft^3): ", controlnn.graindensity * 0.06242796);
}

void printmixture(const solvercontrolnntype& controlnn, Summary summary)
{
  summary.line("     Mixture Viscosity Method:  ", getcontrolnnmixdynviscmethodname(controlnn));
  if (controlnn.mixdynviscmethod == exponentialviscosity)
    summary.number("       Beta:  ", controlnn.betaobrien);
  // A viscosity is a stress times seconds, so the factor for stresses converts it too.
  if (controlnn.mixdynviscmethod == constantviscosity)
    summary.number(summary.issi ? "       Value (Pa*s):  " : "       Value (PSF*s):  ",
                   summary.stress(controlnn.mixdynvisc));
  printsediment(controlnn, summary);
  // A shear rate method other than these two gets no line.
  if (controlnn.shearratemethod == noshearrate) summary.line("     Shear Rate Method:     NONE");
  if (controlnn.shearratemethod == generalshearrate) {
    summary.line("     Shear Rate Method:     GENERAL");
    summary.number("     Shear Rate Coefficient: ", controlnn.shearratecoeff);
  }
}

} // namespace

void printsolvercontrolnn(const solvercontrolnntype& controlnn, bool issi)
{
  if (!isnonnewtonian(controlnn)) return;
  constexpr int ownunit = 16;
  // If unit 16 is connected, the whole summary goes there and not to the log.
  const Summary summary{isconnected(ownunit) ? ownunit : logunit, issi};
  summary.line("   Non-Newtonian Method:  ", getcontrolnnmethodmame(controlnn));
  printyield(controlnn, summary);
  printstresslaw(controlnn, summary);
  // The Voellmy law works from the speed and reads neither viscosity nor shear rate, so those
  // settings, and the sediment block printed with them, are left out. The yield stress it does
  // read, which is why printyield runs for every law.
  if (controlnn.nonnewtonmethod != voellmy) printmixture(controlnn, summary);
  summary.line("     Slope Corrections:    ", controlnn.slopecorrections ? "ON" : "OFF");
}

} // namespace surface::solvercontrolnn
