// The roughness that the sediment sees: of the grains alone, and of the whole bed with its forms. Manning
// coefficients are those for ft, as in the flow's tables.
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;

namespace sedcoeffdatamodule {

// Grain coefficient, roughness heights and total coefficient of the active cells, in this order. Methods that
// read a velocity or a shear get that of the step before.
void computesedcoeffdatabedroughness(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol);

namespace sedcoeffdatabedroughnessmodule {

// Gives each active face between internal cells the mean of their total coefficients, at all its levels.
void setsedbedroughnessgeom2d(sedcoeffdatatype& sedcoeffdata);
// Keeps both coefficients of the active cells at or below the flow's.
void computesedbedroughnesslimit(sedcoeffdatatype& sedcoeffdata);

} // namespace sedcoeffdatabedroughnessmodule
} // namespace sedcoeffdatamodule
} // namespace surface
