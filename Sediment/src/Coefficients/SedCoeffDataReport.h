// The coefficients' section in the report of a region's settings.
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;

namespace sedcoeffdatamodule {

// The range of each coefficient that the chosen methods read, once the record has been checked.
void printsedcoeffdata(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, bool issi);

} // namespace sedcoeffdatamodule
} // namespace surface
