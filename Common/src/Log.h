// Lines for people: standard output and the log.
#pragma once

#include "Common/src/FileUnits.h"
#include "Common/src/Format.h"

#include <concepts>
#include <string>
#include <string_view>

namespace surface {

// Writes the line to standard output as it stands, and flushes it. Answers 0, or the system's error code.
int writeoutput(std::string_view line);

inline void additem(std::string& line, std::string_view text) { line += text; }
inline void additem(std::string& line, std::floating_point auto value) { line += shortest(value); }
inline void additem(std::string& line, std::integral auto value) { line += std::to_string(value); }

// A line in free format: one blank, then the items without anything between them.
template <class... Items>
std::string freeline(const Items&... items)
{
  std::string line = " ";
  (additem(line, items), ...);
  return line;
}

template <class... Items>
void printline(const Items&... items)
{
  writeoutput(freeline(items...));
}

// All entries behind the label, with blanks between them; a full line goes on in the next.
template <class List>
void printlist(std::string_view label, const List& values)
{
  constexpr std::size_t width = 120;
  std::string line = freeline(label);
  for (const auto& value : values) {
    if (line.size() >= width) {
      writeoutput(line);
      line.clear();
    }
    line += ' ';
    additem(line, value);
  }
  writeoutput(line);
}

template <class... Items>
void logline(int unit, const Items&... items)
{
  writeline(unit, freeline(items...));
}

} // namespace surface
