// The reporting channel of the sediment code. Its writers are for serial code.
#pragma once

#include "Common/src/Messenger.h"

#include <cstdint>

namespace surface {

using sedmsgtype = messengertype;

namespace sedmessengermodule {

extern constinit sedmsgtype sedmsg;

// The transport code and the linear algebra report the same way from then on.
void initsedmsg(bool writestdout, int logunit, std::string_view logfile = {}, int msglevel = sedmsg.msglevel);
// A blank name changes nothing.
void setsedmsglogfilename(std::string_view logfilename);

// Without a text these write the line composed in sedmsg.msg. Warnings and errors always show on standard
// output, each behind a line that colours it.
void messagesedmsggen(std::string_view msg = sedmsg.msg);
void notesedmsg(std::string_view msg = sedmsg.msg);
void warningsedmsggen(std::string_view msg = sedmsg.msg);
// Without the word WARNING if `iswarn` is false.
void warningsedmsggen(std::string_view msg, bool iswarn);
[[noreturn]] void errorsedmsggen(std::string_view msg = sedmsg.msg);

void printsedmsg();

// A text with a value behind it.
template <class Value>
using message = messenger::writer<Value, messagesedmsggen>;
template <class Value>
using warning = messenger::writer<Value, warningsedmsggen>;
template <class Value>
using error = messenger::stopper<Value, errorsedmsggen>;

inline constexpr message<std::string_view> messagesedmsgstr;
inline constexpr message<std::int8_t> messagesedmsgint1;
inline constexpr message<std::int16_t> messagesedmsgint2;
inline constexpr message<std::int32_t> messagesedmsgint4;
inline constexpr message<std::int64_t> messagesedmsgint8;
inline void messagesedmsgbool(std::string_view msg, bool value)
{
  messagesedmsgstr(msg, value ? " ON" : " OFF");
}
inline void messagesedmsgdble(std::string_view msg, double value)
{
  messagesedmsggen(messenger::line(msg, messenger::readable(value, 12, 1e5)));
}
inline void messagesedmsgdblearray(std::string_view msg, View1<const double> value)
{
  messagesedmsggen(messenger::line(msg, messenger::readable(value, 1e5)));
}

inline constexpr warning<std::string_view> warningsedmsgstr;
inline constexpr warning<std::int8_t> warningsedmsgint1;
inline constexpr warning<std::int16_t> warningsedmsgint2;
inline constexpr warning<std::int32_t> warningsedmsgint4;
inline constexpr warning<std::int64_t> warningsedmsgint8;
inline constexpr warning<double> warningsedmsgdble;
inline constexpr warning<View1<const double>> warningsedmsgdblearray;

inline constexpr error<std::string_view> errorsedmsgstr;
inline constexpr error<std::int8_t> errorsedmsgint1;
inline constexpr error<std::int16_t> errorsedmsgint2;
inline constexpr error<std::int32_t> errorsedmsgint4;
inline constexpr error<std::int64_t> errorsedmsgint8;
inline constexpr error<double> errorsedmsgdble;
inline constexpr error<View1<const double>> errorsedmsgdblearray;

} // namespace sedmessengermodule

// Ends the process because the bed or its transport has lost all sense.
[[noreturn]] void s2d_solve_is_unstable();

} // namespace surface
