/*
 * Reads cards, lines of a name and its values, from a file unit. readcard fetches a line and tells
 * what it is; the value readers then take that same line again through lastcard, so they must run
 * before the next line is read. Lists are gathered in full, checked, converted from the card's
 * unit or the default one, and only then copied to the caller. A card that doesn't fit ends the
 * run, so a reader that returns has filled its target.
 */
#include "InputOutput/src/InputLibraryCards.h"

#include "Common/src/FileUnits.h"
#include "Common/src/Text.h"
#include "InputOutput/src/InputLibraryFields.h"
#include "InputOutput/src/InputLibraryNames.h"
#include "UnitConversion/src/UnitConversion.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <vector>

namespace surface::inputlibrary {

namespace {

// Since this never returns, callers use a value right after the test that would have rejected it,
// without a second check.
[[noreturn]] void reject(const linefields& card, std::string_view reader = {},
                         std::string_view reason = "Missing Card Value")
{
  stoponcard("ERROR: ", reader, "Invalid Card Specification: ", trimmed(card.line), "  ", reason);
}

template <class Integer>
Integer readinteger(int inunit)
{
  linefields card = lastcard(inunit);
  Integer number;
  if (!nextnumber(card, number)) reject(card);
  return number;
}

template <class Number>
struct cardlist {
  std::vector<Number> values;
  std::string units; // blank without one
  int status = 0;    // -1 when the line ends behind the values
};

// Memory grows with the values that are there, so that a mistyped count can't ask for too much. A further
// value stands where the unit belongs, and isn't one.
template <class Number>
cardlist<Number> takelist(linefields& card, int count, std::string_view reader = {})
{
  cardlist<Number> list;
  // A number is appended only after the body has accepted it. With a count of zero or less no
  // value is read, and the next field is taken for the unit.
  for (Number number; int(list.values.size()) < count; list.values.push_back(number))
    if (!nextnumber(card, number)) reject(card, reader);
  list.units = nexttext(card);
  if (!unitconversionmodule::unitcodes(list.units)) reject(card, reader, "Unknown Unit: " + list.units);
  if (card.kind == fieldkind::lineend) list.status = -1;
  return list;
}

// Stores the list in the wanted unit, and answers its status.
template <class Number, class Entry>
int store(cardlist<Number> list, std::string_view defunits, std::string_view tounits, View1<Entry> array)
{
  // The list is this function's own copy, so it can be converted in place. Integers are copied as
  // they stand: a unit behind them is checked by takelist but changes nothing.
  if constexpr (std::floating_point<Number>)
    unitconversionmodule::unitconv_vec_d(list.units.empty() ? defunits : list.units, tounits,
                                         {list.values.data(), int(list.values.size())});
  std::copy(list.values.begin(), list.values.end(), array.begin());
  return list.status;
}

// A bare -9999 stands for a value that nobody knows.
bool isunknown(double value) { return std::abs(value + 9999) < 1e-5; }

template <class Real>
int readarray(int inunit, std::string_view defunits, std::string_view tounits, std::string_view reader,
              View1<Real> array)
{
  linefields card = lastcard(inunit);
  const cardlist<double> list = takelist<double>(card, array.size(), reader);
  // This has to look at the numbers before conversion, which would move -9999 elsewhere. One such
  // value among several rejects the card when no unit follows; with a unit behind the list, -9999
  // passes as an ordinary number.
  if (list.status == -1 && std::any_of(list.values.begin(), list.values.end(), isunknown))
    reject(card, reader);
  return store(list, defunits, tounits, array);
}

// The first number on the card is the count: 3 1.5 2.5 4 fills three entries. Without a count the
// array is left empty, and the answer is -1 if the line ends there and 1 if something else stands
// in its place.
template <class Number, class Entry>
int readallocatable(int inunit, std::string_view defunits, std::string_view tounits, Array1<Entry>& array)
{
  linefields card = lastcard(inunit);
  int count = 0;
  array.allocate(0);
  if (!nextnumber(card, count)) return card.kind == fieldkind::lineend ? -1 : 1;
  const cardlist<Number> list = takelist<Number>(card, count);
  // Comes after takelist, so that a count larger than the values on the line is rejected before
  // the array grows to it.
  array.allocate(count);
  return store(list, defunits, tounits, array.view());
}

} // namespace

int readcard(int iunit, std::string& cardname)
{
  cardname.clear();
  linefields card;
  if (!readline(iunit, card.line)) return endoffile;
  const std::size_t first = card.line.find_first_not_of(" \t");
  // The test for npos must come first, as a blank line has no character to look at.
  if (first == card.line.npos || card.line[first] == '!' || card.line[first] == '#') return nocard;
  nextfield(card);
  cardname = card.text;
  // Must precede the loop, whose END would match this name too and end just the block. The loop
  // compares beginnings, so a card named ENDING would also close a block.
  if (cardname.starts_with("END_PARAMETERS")) return endoffile;
  for (const char* end : {"END", "End", "end"})
    if (cardname.starts_with(end)) return endofblock;
  return acard;
}

double readcardscalardouble(int inunit, std::string_view defunits, std::string_view tounits)
{
  double scalar;
  // The single value is handled as an array of one, and its status is dropped.
  readarray<double>(inunit, defunits, tounits, "", {&scalar, 1});
  return scalar;
}

int readcardscalarsingle(int inunit, std::string_view defunits, std::string_view tounits, float& scalar)
{
  return readarray<float>(inunit, defunits, tounits, "", {&scalar, 1});
}

std::int8_t readcardinteger1(int inunit) { return readinteger<std::int8_t>(inunit); }
std::int16_t readcardinteger2(int inunit) { return readinteger<std::int16_t>(inunit); }
std::int32_t readcardinteger4(int inunit) { return readinteger<std::int32_t>(inunit); }
std::int64_t readcardinteger8(int inunit) { return readinteger<std::int64_t>(inunit); }

int readcardcount(int inunit)
{
  const int count = readcardinteger4(inunit);
  // A million itself still passes. The card is fetched again because readinteger keeps its own
  // copy of the line.
  if (count > 1000000) reject(lastcard(inunit), "", "More Than a Million");
  return count;
}

// The search for a comment starts at the second character, so metric!note gives metric, while a
// leading exclamation mark stays.
std::string readcardcharacter(int inunit)
{
  linefields card = lastcard(inunit);
  if (nextfield(card) != fieldkind::value) reject(card);
  // A comment may follow without a blank.
  return std::string(trimmed(std::string_view(card.text).substr(0, card.text.find('!', 1))));
}

bool readcardboolean(int inunit)
{
  linefields card = lastcard(inunit);
  // Copied now, because nextfield puts the value in the place of the name, which the messages
  // below still need.
  const std::string cardname = card.text;
  if (nextfield(card) != fieldkind::value) stoponcard("ERROR: Could not read Control file card: ", cardname);
  const std::string value = computestringuppercase(card.text);
  // Case doesn't matter, and only the beginning counts, so on!note is true as well.
  if (value.starts_with("ON")) return true;
  if (value.starts_with("OFF")) return false;
  printline("ERROR: Invalid value for card: ", cardname);
  stoponcard("  Value must be either ON or OFF");
}

int readcardarrayinteger4(int inunit, View1<std::int32_t> array)
{
  linefields card = lastcard(inunit);
  store(takelist<std::int32_t>(card, array.size(), "READCardArrayInteger4: "), "", "", array);
  return 0;
}

int readcardarraysingle(int inunit, std::string_view defunits, std::string_view tounits, View1<float> array)
{
  return readarray(inunit, defunits, tounits, "READCardArraySingle: ", array);
}

int readcardarraydouble(int inunit, std::string_view defunits, std::string_view tounits, View1<double> array)
{
  return readarray(inunit, defunits, tounits, "READCardArrayDouble: ", array);
}

int readcardallocatablearraysingle(int inunit, std::string_view defunits, std::string_view tounits,
                                   Array1<float>& array)
{
  // Read and converted in double precision, and narrowed to float only when stored.
  return readallocatable<double>(inunit, defunits, tounits, array);
}

int readcardallocatablearraydouble(int inunit, std::string_view defunits, std::string_view tounits,
                                   Array1<double>& array)
{
  return readallocatable<double>(inunit, defunits, tounits, array);
}

int readcardallocatablearrayinteger4(int inunit, std::string_view defunits, std::string_view tounits,
                                     Array1<std::int32_t>& array)
{
  return readallocatable<std::int32_t>(inunit, defunits, tounits, array);
}

void rejectcard(int inunit) { reject(lastcard(inunit)); }

// Each card is one row, its name and its value, and blank lines and comments take no row. If the
// block ends first, the answer is readcard's negative status; if the arrays fill up first it is 0,
// and the line that ends the block is still unread. With room for 3, two rows and an END answer
// endofblock and numrows 2.
int readtablenamevaluedouble(int inunit, int& numrows, View1<std::string> namearray, View1<double> valuearray,
                             std::string_view defunits, std::string_view tounits)
{
  const int room = std::min(namearray.size(), valuearray.size());
  std::string cardname;
  numrows = 0;
  while (numrows < room) {
    const int status = readcard(inunit, cardname);
    if (status < 0) return status;
    if (status == nocard) continue;
    // Raised before the row is stored, as the arrays count from 1.
    ++numrows;
    namearray(numrows) = cardname;
    valuearray(numrows) = readcardscalardouble(inunit, defunits, tounits);
  }
  return 0;
}

} // namespace surface::inputlibrary
