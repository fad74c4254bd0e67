/*
 * Turns numbers into text in two steps: printed lets std::to_chars write the digits, and aligned
 * puts blanks before them. NaN and the infinities become words before any digits are asked for.
 */
#include "Common/src/Format.h"

#include <charconv>
#include <cmath>

namespace surface {

namespace {

// Without the process's locale, which a Java machine takes from its user.
std::string printed(std::chars_format format, int decimals, double value)
{
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  // The largest double has 309 digits before the point, so 400 leaves room for a sign and the
  // point as well.
  std::string text(400 + decimals, ' ');
  char* const first = text.data();
  text.resize(std::to_chars(first, first + text.size(), value, format, decimals).ptr - first);
  return text;
}

} // namespace

std::string aligned(std::string_view text, int width)
{
  std::string result(text.size() < std::size_t(width) ? width - text.size() : 0, ' ');
  return result.append(text);
}

std::string integer(long long value, int width) { return aligned(std::to_string(value), width); }

std::string decimal(double value, int width, int decimals)
{
  return aligned(printed(std::chars_format::fixed, decimals, value), width);
}

std::string scientific(double value, int width, int decimals)
{
  std::string text = printed(std::chars_format::scientific, decimals, value);
  const std::size_t letter = text.find('e');
  if (letter != text.npos) text[letter] = 'E';
  // 1.250e+100 has five characters from the letter on and becomes 1.250+100, which is as wide as
  // 1.250E+01.
  if (letter != text.npos && text.size() - letter > 4) text.erase(letter, 1);
  return aligned(text, width);
}

std::string shortest(double value)
{
  if (!std::isfinite(value)) return printed(std::chars_format::fixed, 0, value);
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

} // namespace surface
