/*
 * Passes a valid index through unchanged, or else raises an error that names the array, the
 * subscript, the index and the limit it broke.
 */
#include "Sediment/src/Coefficients/SedCoeffDataGetters.h"

#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

int inbounds(std::string_view array, int subscript, int index, int bound)
{
  using std::to_string;
  // An empty array has bound 0, so any index fails.
  if (index >= 1 && index <= bound) return index;
  sedmessengermodule::errorsedmsggen("GETSedCoeffData: Subscript " + to_string(subscript) + " of " +
                                     std::string(array) + " is " + to_string(index) +
                                     (index < 1 ? ", below 1" : ", above " + to_string(bound)));
}

} // namespace surface::sedcoeffdatamodule
