// Blocks of cards. A record that cards can fill has one table: a row for each card says how its value is read
// and where it goes.
//
//   constexpr cardtype<solvercontroltype> cards[] = {
//       {"TIME_STEP", cardnumber<initsolvercontroldt>, "s"},
//       {"TOLERANCE_INNER,TOLERANCE_MAX_INNER", cardnumber<initsolvercontroltolinnerresmaxconv>, "ft"},
//       {"USE_ADVECTION", cardswitch<&solvercontroltype::useadvection>}};
#pragma once

#include "Common/src/Log.h"
#include "InputOutput/src/InputLibraryCards.h"
#include "InputOutput/src/InputLibraryNames.h"

#include <cstddef>
#include <type_traits>

namespace surface {

template <class Record>
struct cardtype {
  std::string_view names; // separated by commas, as they stand
  void (*take)(Record& record, int fileunit, const cardtype& card);
  std::string_view units = {};    // that the record keeps; blank for a plain number
  std::string_view defunits = {}; // of a number without a unit; blank when it's the same
};

namespace inputlibrary {

// Where a value goes: to a field, or through a setter.
template <auto target, class Record, class Value>
void storecard(Record& record, const Value& value)
{
  if constexpr (std::is_member_object_pointer_v<decltype(target)>)
    record.*target = value;
  else
    target(record, value);
}

template <auto target, class Record>
void cardnumber(Record& record, int fileunit, const cardtype<Record>& card)
{
  storecard<target>(record, readcardscalardouble(fileunit, card.defunits, card.units));
}
template <auto target, class Record>
void cardinteger(Record& record, int fileunit, const cardtype<Record>&)
{
  storecard<target>(record, readcardinteger4(fileunit));
}
template <auto target, class Record>
void cardcount(Record& record, int fileunit, const cardtype<Record>&)
{
  storecard<target>(record, readcardcount(fileunit));
}
template <auto target, class Record>
void cardtext(Record& record, int fileunit, const cardtype<Record>&)
{
  storecard<target>(record, readcardcharacter(fileunit));
}
template <auto target, class Record>
void cardswitch(Record& record, int fileunit, const cardtype<Record>&)
{
  storecard<target>(record, readcardboolean(fileunit));
}

// Answers whether the table has the card.
template <class Record, std::size_t count>
bool takecard(Record& record, int fileunit, const cardtype<Record> (&cards)[count], std::string_view cardname)
{
  for (const cardtype<Record>& card : cards) {
    if (!islisted(card.names, cardname)) continue;
    card.take(record, fileunit, card);
    return true;
  }
  return false;
}

inline void warncard(std::string_view text, std::string_view cardname)
{
  printline("WARNING: ", text, cardname);
}

// What stands before the name of a card that the table doesn't have, and of the one at which the file ended.
struct cardwarnings {
  std::string_view unknowncard;
  std::string_view fileend = {}; // blank: the end of the file may end the block
};

// Reads a block to its end, and answers endofblock or endoffile.
template <class Record, std::size_t count, class Warning = decltype(&warncard)>
int readcards(Record& record, int fileunit, const cardtype<Record> (&cards)[count], cardwarnings warnings,
              const Warning& warn = warncard)
{
  std::string cardname;
  int status;
  while ((status = readcard(fileunit, cardname)) >= 0)
    if (status == acard && !takecard(record, fileunit, cards, cardname)) warn(warnings.unknowncard, cardname);
  if (status == endoffile && !warnings.fileend.empty()) warn(warnings.fileend, cardname);
  return status;
}

// Reads to the end of the file for cards that open a block; all others pass without a word.
template <class Record, std::size_t count>
int findcards(Record& record, int fileunit, const cardtype<Record> (&cards)[count])
{
  std::string cardname;
  int status;
  while ((status = readcard(fileunit, cardname)) != endoffile)
    if (status == acard) takecard(record, fileunit, cards, cardname);
  return status;
}

} // namespace inputlibrary
} // namespace surface
