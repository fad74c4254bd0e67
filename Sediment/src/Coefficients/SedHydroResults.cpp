/*
 * Reports the range of the total and the skin Manning's n over the sediment cells. Each is printed
 * when its own roughness method is manning, so a run may print both, one or neither.
 */
#include "Sediment/src/Coefficients/SedHydroResults.h"

#include "Common/src/Format.h"
#include "Sediment/src/Coefficients/SedRanges.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedhydromodule {

namespace {

void printmanning(std::string_view title, View1<const double> cellmanning)
{
  using sedmessengermodule::messagesedmsggen;
  messagesedmsggen(title);
  messagesedmsggen("       Minimum     Maximum     Average");
  std::string row = "   ";
  // rangeof answers smallest, largest and mean in that order, which the headings above must match.
  // The factor undoes the foot scaling that the record holds.
  for (const double value : rangeof(cellmanning.size(), cellmanning, manningtometres))
    row += "  " + scientific(value, 10, 3);
  messagesedmsggen(row);
}

} // namespace

void printsedhydro(const sedhydrotype& sedhydro, const sedcontroltype& sedcontrol, bool)
{
  if (sedcontrol.roughtotalmethodid == roughtotal::manning)
    printmanning("    Manning's Total Roughness Coefficient (s/m^(1/3)): ", sedhydro.cellmanningtotal);
  if (sedcontrol.roughgrainmethodid == roughgrain::manning)
    printmanning("    Manning's Skin Roughness Coefficient (s/m^(1/3)): ", sedhydro.cellmanningskin);
}

} // namespace surface::sedhydromodule
