// The reporting channel of the transport code, shared by both libraries. Its writers are for serial code.
#pragma once

#include "Common/src/Messenger.h"

#include <cstdint>

namespace surface {

using tranmsgtype = messengertype;

namespace transportmessengermodule {

extern constinit tranmsgtype tranmsg;

// The linear algebra reports the same way from then on.
void inittranmsg(bool writestdout, int logunit, std::string_view logfile, int msglevel);

// Without a text these write the line composed in tranmsg.msg.
void messagetranmsggen(std::string_view msg = tranmsg.msg);
void notetranmsg(std::string_view msg = tranmsg.msg);
void warningtranmsggen(std::string_view msg = tranmsg.msg);
// Always shows on standard output.
[[noreturn]] void errortranmsggen(std::string_view msg = tranmsg.msg);

void printtranmsg();

// A text with a value behind it.
template <class Value>
using message = messenger::writer<Value, messagetranmsggen>;
template <class Value>
using warning = messenger::writer<Value, warningtranmsggen>;
template <class Value>
using error = messenger::stopper<Value, errortranmsggen>;

inline constexpr message<std::string_view> messagetranmsgstr;
inline constexpr message<std::int8_t> messagetranmsgint1;
inline constexpr message<std::int16_t> messagetranmsgint2;
inline constexpr message<std::int32_t> messagetranmsgint4;
inline constexpr message<std::int64_t> messagetranmsgint8;
inline void messagetranmsgdble(std::string_view msg, double value)
{
  messagetranmsggen(messenger::line(msg, messenger::readable(value, 10, 1e6)));
}
inline void messagetranmsgdblearray(std::string_view msg, View1<const double> value)
{
  messagetranmsggen(messenger::line(msg, messenger::readable(value, 1e6)));
}

inline constexpr warning<std::string_view> warningtranmsgstr;
inline constexpr warning<std::int8_t> warningtranmsgint1;
inline constexpr warning<std::int16_t> warningtranmsgint2;
inline constexpr warning<std::int32_t> warningtranmsgint4;
inline constexpr warning<std::int64_t> warningtranmsgint8;
inline constexpr warning<double> warningtranmsgdble;
inline constexpr warning<View1<const double>> warningtranmsgdblearray;

inline constexpr error<std::string_view> errortranmsgstr;
inline constexpr error<std::int8_t> errortranmsgint1;
inline constexpr error<std::int16_t> errortranmsgint2;
inline constexpr error<std::int32_t> errortranmsgint4;
inline constexpr error<std::int64_t> errortranmsgint8;
inline constexpr error<double> errortranmsgdble;
inline constexpr error<View1<const double>> errortranmsgdblearray;

} // namespace transportmessengermodule

} // namespace surface
