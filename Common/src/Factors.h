// Factors between the feet, slugs and seconds of the computation and the units that people read.
#pragma once

namespace surface {

inline constexpr double metresperfoot = 0.3048;
inline constexpr double millimetresperfoot = 304.8;
inline constexpr double feetpermetre = 3.280839895013123;
inline constexpr double squaremetres = 0.09290304;       // in a square foot
inline constexpr double cubicmetres = 0.028316846592;    // in a cubic foot
inline constexpr double pascals = 47.88025;              // in a pound per square foot
inline constexpr double poundsperft2 = 0.02088543815038; // in a pascal
inline constexpr double kilogramsperm3 = 515.37882;      // in a slug per cubic foot
inline constexpr double milligramsperlitre = 515378.82;  // in a slug per cubic foot
inline constexpr double kilogramsperslug = 14.593903;
inline constexpr double poundsperslug = 32.17404855643044;
// Manning's n between s/m^(1/3) and s/ft^(1/3): by the cube root of 0.3048. With the latter, no formula in
// feet needs the factor 1.486.
inline constexpr double manningtofeet = 0.672984384975506;
inline constexpr double manningtometres = 1.485918577496261;

} // namespace surface
