/*
 * Prints the coefficient section of the sediment report through the messenger, mostly as a heading
 * with rows of minimum, maximum and average. Control starts in printsedcoeffdata, which hands the
 * record and the chosen method numbers to one printer per group. A printer picks its headings by
 * issi, has rangeof reduce the values and leaves the line to printrow. The record isn't changed;
 * conversions touch the printed numbers alone.
 */
#include "Sediment/src/Coefficients/SedCoeffDataReport.h"

#include "Common/src/Format.h"
#include "Sediment/src/Bed/SedBed.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Coefficients/SedHydroResults.h"
#include "Sediment/src/Coefficients/SedRanges.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

using sedmessengermodule::messagesedmsggen;

namespace {

std::string inscientific(double value) { return scientific(value, 10, 3); }
std::string indecimal(double value) { return decimal(value, 10, 4); }

void printrow(std::string row, const std::array<double, 3>& range,
              std::string (*format)(double) = inscientific)
{
  for (const double value : range) row.append(" ").append(format(value));
  messagesedmsggen(row);
}

// Of values by class and water.
void printclasses(std::string_view title, std::string_view columns, View2<const double> values, double factor,
                  std::string (*format)(double) = inscientific)
{
  messagesedmsggen(title);
  messagesedmsggen(columns);
  // Row g of the table belongs to class g, and the column count tells rangeof how many values to
  // reduce. A table without rows leaves the two heading lines alone.
  for (int g = 1; g <= values.rows(); ++g)
    printrow(integer(g, 12) + "   ", rangeof(values.columns(), values.row(g), factor), format);
}

// With a method other than the two tested here, the function returns before printrow, so no
// numbers appear without a heading.
void printerodibility(const sedcoeffdatatype& sedcoeffdata, int method, bool issi)
{
  if (method == eros::wei) {
    messagesedmsggen("      Sheet and Splash Erodibility Coefficient:");
    messagesedmsggen("        Min       Max         Avg");
  } else if (method == eros::momentum) {
    messagesedmsggen(issi ? "      Sheet and Splash Erodibility Coefficient (s^2/kg/m^2):"
                          : "      Sheet and Splash Erodibility Coefficient (s^2/lb/ft^2):");
    messagesedmsggen("        Min     Max      Avg");
  } else
    return;
  printrow("      ", rangeof(sedcoeffdata.numcellsint, sedcoeffdata.kss));
}

// The second test takes a run of method numbers from shields to wu, so it depends on their order.
// Shields parameters have no unit, hence factor 1 and plain decimals; a method outside both tests
// prints nothing.
void printthresholds(const sedcoeffdatatype& sedcoeffdata, int method, bool issi)
{
  if (method == incipmotion::shear)
    printclasses(issi ? "      Critical Shear Stress (Pa):" : "      Critical Shear Stress (lb/ft^2):",
                 "         Grain      Min     Max     Avg", sedcoeffdata.taucr, issi ? pascals : 1);
  else if (method >= incipmotion::shields && method <= incipmotion::wu)
    printclasses("      Critical Shields Parameter (-):", "         Grain     Minimum    Maximum    Average",
                 sedcoeffdata.thetacr, 1, indecimal);
}

void printcohesives(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, bool issi)
{
  messagesedmsggen(issi ? "      Cohesives:                               Minimum    Maximum    Average"
                        : "      Cohesives:                                  Minimum    Maximum    Average");
  if (!readscohesivepairs(sedcontrol)) return;

  // Rates are printed as the weight that an hour takes.
  const double toshear = issi ? pascals : 1;
  // Turns slug/(ft2 s) into weight per area and hour: a stored 1/3600 prints in US units as 1/3600
  // * poundsperslug * 3600, one slug's weight in pounds. The SI factor goes through mass per
  // square metre and standard gravity to pascals.
  const double torate = issi ? 10.76391041670972 * kilogramsperslug * 9.80665 * 3600 : poundsperslug * 3600;
  const auto print = [&](std::string_view si, std::string_view us, const auto& values, double factor) {
    printrow(std::string(8, ' ').append(issi ? si : us), rangeof(sedcoeffdata.numcellsint, values, factor));
  };
  // The value of a pair is asked for at a dry density, so layer 1 of sub-region 1 stands for the
  // whole cell. The sedbed pointer must be set by then.
  const auto inlowestsubregion = [&](const cohesivepair& pair) {
    return [&](int j) {
      return cohesivevalue(sedcoeffdata, pair, j,
                           sedcoeffdata.sedbed->cells(j).subregions(1).layerdrydensity(1));
    };
  };
  print("Critical Shear for Erosion (Pa):    ", "Critical Shear for Erosion (lb/ft^2):  ",
        inlowestsubregion(cohesivepairs::sheareros), toshear);
  print("Erosion Rate Coefficient (Pa/hr):   ", "Erosion Rate Coefficient (lb/ft^2/hr): ",
        inlowestsubregion(cohesivepairs::erosratecoeff), torate);
  // At most one of the two methods adds its rows. They show the arrays as stored, with no density
  // involved.
  if (sedcontrol.erostotwetcohmethodid == eros::linear) {
    print("Mass Erosion Critical Shear (Pa):   ", "Mass Erosion Critical Shear (lb/ft^2): ",
          sedcoeffdata.cellshearmasserosa, toshear);
    print("Mass Erosion Rate Coeff. (Pa/hr):   ", "Mass Erosion Rate Coeff. (lb/ft^2/hr): ",
          sedcoeffdata.cellmasserosratecoeffa, torate);
  } else if (sedcontrol.erostotwetcohmethodid == eros::nonlinear) {
    constexpr std::string_view label = "Nonlinear Erosion Exponent (-):        ";
    print(label, label, sedcoeffdata.cellerosexpa, 1);
  }
}

} // namespace

void printsedcoeffdata(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, bool issi)
{
  messagesedmsggen("    Sediment Coefficient Data:");
  printerodibility(sedcoeffdata, sedcontrol.erostotdrymethodid, issi);
  printclasses(issi ? "      Particle Fall Velocity (m/s):" : "      Particle Fall Velocity (ft/s):",
               "         Grain    Minimum    Maximum    Average", sedcoeffdata.fallvelgrain,
               issi ? metresperfoot : 1);
  printthresholds(sedcoeffdata, sedcontrol.incipmotionnoncohmethodid, issi);
  if (sedcontrol.calccohesives) printcohesives(sedcoeffdata, sedcontrol, issi);
  sedhydromodule::printsedhydro(sedcoeffdata.sedhydro, sedcontrol, issi);
}

} // namespace surface::sedcoeffdatamodule
