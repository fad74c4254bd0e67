// Keyword cards: a file with one setting in a line, its name first, then its value, and perhaps a unit. Lines
// that begin with ! or # are comments.
#pragma once

#include "Common/src/Arrays.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace surface::inputlibrary {

enum cardstatus : int {
  endofblock = -2, // a name that begins with END, End or end
  endoffile = -1,  // also a name that begins with END_PARAMETERS
  acard = 0,
  nocard = 1 // a comment, or nothing
};

// Reads the next line, and answers what it is.
int readcard(int iunit, std::string& cardname);

// The value of the card that was read last. A number is converted from the unit on the card, or from the
// default unit when the card has none. Without a readable value, with an unknown unit or with more values
// than the list has places, the process ends.
double readcardscalardouble(int inunit, std::string_view defunits, std::string_view tounits);
std::int8_t readcardinteger1(int inunit);
std::int16_t readcardinteger2(int inunit);
std::int32_t readcardinteger4(int inunit);
std::int64_t readcardinteger8(int inunit);
// The number of items that will take memory. More than a million are a slip, which ends the process too.
int readcardcount(int inunit);
// One word, or a quoted text.
std::string readcardcharacter(int inunit);
// ON or OFF.
bool readcardboolean(int inunit);

// These answer -1 when the card has no unit, which is no error, and 0 when it has one.
int readcardscalarsingle(int inunit, std::string_view defunits, std::string_view tounits, float& scalar);
int readcardarraysingle(int inunit, std::string_view defunits, std::string_view tounits, View1<float> array);
int readcardarraydouble(int inunit, std::string_view defunits, std::string_view tounits, View1<double> array);
int readcardarrayinteger4(int inunit, View1<std::int32_t> array); // always 0
// The card gives the number of values first. Without a number the array is empty.
int readcardallocatablearraysingle(int inunit, std::string_view defunits, std::string_view tounits,
                                   Array1<float>& array);
int readcardallocatablearraydouble(int inunit, std::string_view defunits, std::string_view tounits,
                                   Array1<double>& array);
int readcardallocatablearrayinteger4(int inunit, std::string_view defunits, std::string_view tounits,
                                     Array1<std::int32_t>& array);

// A table of cards, up to its end or as far as there is room. Answers endofblock, endoffile, or 0 when it's
// full.
int readtablenamevaluedouble(int inunit, int& numrows, View1<std::string> namearray, View1<double> valuearray,
                             std::string_view defunits, std::string_view tounits);

// Shows the card that was read last as an invalid one, and ends the process.
[[noreturn]] void rejectcard(int inunit);

} // namespace surface::inputlibrary
