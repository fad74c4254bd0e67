// Text fields of fixed width, padded with blanks.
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

// The text without blanks on either side.
constexpr std::string_view stripped(std::string_view text)
{
  text = trimmed(text);
  return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

// Trailing blanks never matter.
constexpr bool sametext(std::string_view a, std::string_view b) { return trimmed(a) == trimmed(b); }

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
