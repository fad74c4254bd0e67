/*
 * Takes dates and times from the latest card of a unit, in two ways. Texts with separators are cut
 * at fixed distances from a dash or colon, while a date with a month's name goes through the field
 * reader. Both ways begin with lastcard, so a card must have been read from the unit first.
 */
#include "InputOutput/src/InputLibraryDates.h"

#include "Common/src/Text.h"
#include "InputOutput/src/InputLibraryFields.h"
#include "InputOutput/src/InputLibraryNames.h"

#include <array>
#include <optional>

namespace surface::inputlibrary {

namespace {

// The print names stay blank because the table is searched just from name to number.
constexpr methodnames months[] = {
    {1, "", "January,Jan"},  {2, "", "February,Feb"},  {3, "", "March,Mar"},
    {4, "", "April,Apr"},    {5, "", "May"},           {6, "", "June,Jun"},
    {7, "", "July,Jul"},     {8, "", "August,Aug"},    {9, "", "September,Sep,Sept"},
    {10, "", "October,Oct"}, {11, "", "November,Nov"}, {12, "", "December,Dec"}};

// What the card says behind its name, without a comment. The blank before it may be part of a field.
std::string valueof(const linefields& card)
{
  const std::string_view rest = std::string_view(card.line).substr(card.next);
  return std::string(" ").append(rest.substr(0, rest.find_first_of("!#")));
}

// Numbers of fixed widths with the separator between them; blanks in them count for nothing. A place before
// the start of the text wraps round to one behind its end, where there are none.
template <std::size_t count>
std::optional<std::array<int, count>> readfixed(std::string_view text, std::size_t at, char separator,
                                                const std::array<int, count>& widths)
{
  std::array<int, count> numbers{};
  for (std::size_t i = 0; i < count; ++i) {
    // Every number but the first must have its separator right before it, which is stepped over
    // here.
    if (at >= text.size() || (i > 0 && text[at++] != separator)) return {};
    for (const char digit : text.substr(at, widths[i])) {
      if (digit == ' ') continue;
      if (digit < '0' || digit > '9') return {};
      numbers[i] = 10 * numbers[i] + digit - '0';
    }
    at += widths[i];
  }
  return numbers;
}

} // namespace

void readcarddatetime(int inunit, int& iyr, int& imo, int& iday, int& ihr, int& imin, int& isec)
{
  const linefields card = lastcard(inunit);
  const std::string value = valueof(card);
  // In " 2021-03-07" the first dash is at 5, so the year begins at 1. The three results change
  // together or not at all.
  if (const auto date = readfixed<3>(value, value.find('-') - 4, '-', {4, 2, 2})) {
    iyr = date->at(0);
    imo = date->at(1);
    iday = date->at(2);
  } else {
    printline("WARNING: Could not read date: ", trimmed(card.line));
  }
  // Counted from the last colon, as the date stands before the time: in " 2021-03-07 14:05:00"
  // it's at 17 and the hour begins at 12.
  const auto time = readfixed<3>(value, value.rfind(':') - 5, ':', {2, 2, 2});
  if (!time) stoponcard("ERROR: Could not read time: ", trimmed(card.line));
  ihr = time->at(0);
  imin = time->at(1);
  isec = time->at(2);
}

void readcarddate(int inunit, int& iyr, int& imo, int& iday)
{
  linefields card = lastcard(inunit);
  const bool hasday = nextnumber(card, iday);
  nextfield(card);
  // Looked up before the day is checked, so a bad month ends the process with its own message.
  imo = computemonthnumber(card.text);
  if (!hasday || !nextnumber(card, iyr)) stoponcard("ERROR: Could not read date: ", trimmed(card.line));
}

void readcardtime(int inunit, int& ihr, int& imin)
{
  const linefields card = lastcard(inunit);
  const std::string value = valueof(card);
  // For 9:05 the value is " 9:05" with its colon at 2, so the hour is read from place 0, as a
  // blank and a 9.
  const auto time = readfixed<2>(value, value.find(':') - 2, ':', {2, 2});
  if (!time) stoponcard("ERROR: Could not read date: ", trimmed(card.line));
  ihr = time->at(0);
  imin = time->at(1);
}

int computemonthnumber(std::string_view monthname)
{
  const std::optional<int> month = findmethodid(months, monthname);
  if (!month) stoponcard("ERROR: Invalid date format");
  return *month;
}

} // namespace surface::inputlibrary
