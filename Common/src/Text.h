// Texts: blanks, case, lists of names, and fields of fixed width.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace surface {

// The text without its trailing blanks.
constexpr std::string_view trimmed(std::string_view text)
{
  return text.substr(0, text.find_last_not_of(' ') + 1);
}

// Trailing blanks never matter.
constexpr bool sametext(std::string_view a, std::string_view b) { return trimmed(a) == trimmed(b); }

// Is the name one of these, separated by commas?
constexpr bool islisted(std::string_view names, std::string_view name)
{
  name = trimmed(name);
  if (names.empty()) return false;
  for (std::size_t comma; (comma = names.find(',')) != names.npos; names.remove_prefix(comma + 1))
    if (names.substr(0, comma) == name) return true;
  return names == name;
}

// Only the letters of ASCII have case.
inline std::string shiftletters(std::string_view text, char from, char to)
{
  std::string result(text);
  for (char& letter : result)
    if (letter >= from && letter <= from + ('z' - 'a')) letter = char(letter - from + to);
  return result;
}
inline std::string inuppercase(std::string_view text) { return shiftletters(text, 'a', 'A'); }
inline std::string inlowercase(std::string_view text) { return shiftletters(text, 'A', 'a'); }

template <int width>
class Text {
public:
  constexpr Text() { std::fill_n(characters, width, ' '); }
  // Cuts a longer text, pads a shorter one.
  constexpr Text(std::string_view text) : Text()
  {
    std::copy_n(text.begin(), std::min<std::size_t>(text.size(), width), characters);
  }
  constexpr Text(const char* text) : Text(std::string_view(text)) {}
  Text(const std::string& text) : Text(std::string_view(text)) {}

  constexpr std::string_view field() const { return {characters, width}; }
  constexpr std::string_view trim() const { return trimmed(field()); }
  constexpr operator std::string_view() const { return trim(); }
  constexpr bool blank() const { return trim().empty(); }
  friend constexpr bool operator==(const Text& a, std::string_view b) { return sametext(a.field(), b); }

private:
  char characters[width];
};

} // namespace surface
