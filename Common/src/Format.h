// Numbers as text. A number that needs more room than its field widens it.
#pragma once

#include <string>
#include <string_view>

namespace surface {

// Right-aligned in the width.
std::string aligned(std::string_view text, int width);
std::string integer(long long value, int width);
// With so many decimals: 12.50.
std::string decimal(double value, int width, int decimals);
// One digit before the point: 1.250E+01. An exponent of three digits takes the place of the letter E.
std::string scientific(double value, int width, int decimals);
// The shortest text that reads back as the same number.
std::string shortest(double value);

} // namespace surface
