/*
 * Splits a card's line into fields and turns them into numbers or texts. All of this goes through
 * nextfield, which moves the place in the line and keeps the field's kind, text and outstanding
 * copies in the same linefields. lastcard starts that state with the card's name, and each further
 * call takes what follows.
 */
#include "InputOutput/src/InputLibraryFields.h"

#include "Common/src/FileUnits.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <string_view>

namespace surface::inputlibrary {

namespace {

constexpr std::string_view blanks = " \t";
constexpr std::string_view separators = " \t,/";

bool isat(const linefields& fields, std::string_view characters)
{
  return fields.next < fields.line.size() && characters.find(fields.line[fields.next]) != characters.npos;
}

void skipblanks(linefields& fields)
{
  while (isat(fields, blanks)) ++fields.next;
}

// A doubled quote inside the text stands for one. Without a closing quote the text takes the whole line.
void takequoted(linefields& fields)
{
  const std::string& line = fields.line;
  const char quote = line[fields.next++];
  for (; fields.next < line.size(); ++fields.next) {
    // Two quotes in a row add one and go on; a single one ends the text, with the place just
    // behind it.
    if (line[fields.next] == quote && (++fields.next == line.size() || line[fields.next] != quote)) return;
    fields.text += line[fields.next];
  }
}

void takeplain(linefields& fields)
{
  const std::size_t end = std::min(fields.line.find_first_of(separators, fields.next), fields.line.size());
  fields.text = fields.line.substr(fields.next, end - fields.next);
  fields.next = end;
}

// The count before an asterisk, or 1.
int takerepeat(linefields& fields)
{
  const char* begin = fields.line.data() + fields.next;
  const char* end = fields.line.data() + fields.line.size();
  int repeat = 0;
  const auto [last, error] = std::from_chars(begin, end, repeat);
  // A count that overflows, is below 1 or has no asterisk right behind it stays part of the text,
  // so 0*5 is one field.
  if (error != std::errc() || last == end || *last != '*' || repeat < 1) return 1;
  fields.next += last + 1 - begin;
  return repeat;
}

} // namespace

fieldkind nextfield(linefields& fields)
{
  // 3*0.5 leaves two copies, which the next two calls answer without moving on.
  if (fields.copies > 0) {
    --fields.copies;
    return fields.kind;
  }
  fields.text.clear();
  skipblanks(fields);
  if (fields.next == fields.line.size()) return fields.kind = fieldkind::lineend;
  // The slash isn't passed, so later calls answer listend again.
  if (isat(fields, "/")) return fields.kind = fieldkind::listend;

  fields.copies = takerepeat(fields) - 1;
  // Settled before the text is taken, so that '' counts as a value although its text is empty.
  const bool isvalue = fields.next < fields.line.size() && !isat(fields, separators);
  if (isat(fields, "'\""))
    takequoted(fields);
  else
    takeplain(fields);
  skipblanks(fields);
  // One comma goes with the field before it: 1,,2 gives 1, an empty field and 2.
  if (isat(fields, ",")) ++fields.next;
  return fields.kind = isvalue ? fieldkind::value : fieldkind::empty;
}

template <class Number>
bool nextnumber(linefields& fields, Number& number)
{
  if (nextfield(fields) != fieldkind::value) return false;
  std::string text = fields.text;
  // from_chars takes no plus sign; +- keeps its plus and so fails.
  if (text.starts_with('+') && !text.starts_with("+-")) text.erase(0, 1);
  if constexpr (std::floating_point<Number>)
    for (char& letter : text)
      if (letter == 'D' || letter == 'd') letter = 'E';
  const auto [last, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be used up, and inf or nan don't count. For 12abc the number is already 12
  // when the answer is false.
  return error == std::errc() && last == text.data() + text.size() && std::isfinite(double(number));
}
template bool nextnumber(linefields&, double&);
template bool nextnumber(linefields&, std::int8_t&);
template bool nextnumber(linefields&, std::int16_t&);
template bool nextnumber(linefields&, std::int32_t&);
template bool nextnumber(linefields&, std::int64_t&);

std::string nexttext(linefields& fields)
{
  nextfield(fields);
  return fields.text.find_first_of(" !#") == 0 ? "" : fields.text;
}

linefields lastcard(int unit)
{
  linefields card;
  stepback(unit);
  readline(unit, card.line);
  nextfield(card);
  return card;
}

} // namespace surface::inputlibrary
