// The fields of a line: blanks, tabs or a comma separate them. Quotes hold a text together, a slash outside
// quotes ends the list, nothing between two commas is an empty field, and 3*0.5 stands for three fields.
#pragma once

#include "Common/src/Log.h"
#include "Common/src/Process.h"

#include <cstddef>
#include <string>

namespace surface::inputlibrary {

enum class fieldkind { value, empty, listend, lineend };

struct linefields {
  std::string line;
  std::size_t next = 0; // where the rest of the line begins
  // The latest field
  fieldkind kind = fieldkind::empty;
  std::string text; // without its quotes; blank when the field has no value
  int copies = 0;   // that are still to come
};

// Steps on to the next field.
fieldkind nextfield(linefields& fields);
// The next field as a number, of type double or std::int8_t to std::int64_t; false when it isn't one.
template <class Number>
bool nextnumber(linefields& fields, Number& number);
// The next field as a text that may be missing; a comment in its place gives a blank one.
std::string nexttext(linefields& fields);

// The line that the unit has read last, with the card's name as latest field.
linefields lastcard(int unit);

// The end of the process over a card that makes no sense.
template <class... Items>
[[noreturn]] void stoponcard(const Items&... items)
{
  printline(items...);
  waitandstop();
}

} // namespace surface::inputlibrary
