// The reporting channel of the linear algebra, shared by both libraries. Its writers are for serial code.
#pragma once

#include "Common/src/Messenger.h"

#include <cstdint>
#include <span>

namespace surface {

using slsmsgtype = messengertype;

// What the return codes of a solver mean.
struct codetable {
  struct row {
    int code;
    std::string_view text;
    bool iswarning = false;
  };
  std::span<const row> rows;
  std::string_view otherwise = "Invalid Error ID";
  int lastsilent = 0; // the codes from 0 up to this one are no faults
};

namespace slsmessengermodule {

extern constinit slsmsgtype slsmsg;

void initslsmsg(bool writestdout, int logunit, std::string_view logfile = {}, int msglevel = slsmsg.msglevel);

// Without a text these write the line composed in slsmsg.msg.
void messageslsmsggen(std::string_view msg = slsmsg.msg);
void noteslsmsg(std::string_view msg = slsmsg.msg);
void warningslsmsggen(std::string_view msg = slsmsg.msg);
// An error that reaches no log goes to standard output, even when that is off.
[[noreturn]] void errorslsmsggen(std::string_view msg = slsmsg.msg);
// Keeps the code in slsmsg.ierr, and reports its text behind the solver's name.
void reportcode(std::string_view solver, const codetable& table, int ierr);

void printslsmsg();
// A unit number from 10 to 1000 that nobody uses, or 1001.
int getslsmessengerfreefileunit();

// A text with a value behind it.
template <class Value>
using message = messenger::writer<Value, messageslsmsggen>;
template <class Value>
using warning = messenger::writer<Value, warningslsmsggen>;
template <class Value>
using error = messenger::stopper<Value, errorslsmsggen>;

inline constexpr message<std::string_view> messageslsmsgstr;
inline constexpr message<std::int8_t> messageslsmsgint1;
inline constexpr message<std::int16_t> messageslsmsgint2;
inline constexpr message<std::int32_t> messageslsmsgint4;
inline constexpr message<std::int64_t> messageslsmsgint8;
inline constexpr message<double> messageslsmsgdble;
inline constexpr message<View1<const double>> messageslsmsgdblearray;

inline constexpr warning<std::string_view> warningslsmsgstr;
inline constexpr warning<std::int8_t> warningslsmsgint1;
inline constexpr warning<std::int16_t> warningslsmsgint2;
inline constexpr warning<std::int32_t> warningslsmsgint4;
inline constexpr warning<std::int64_t> warningslsmsgint8;
inline constexpr warning<double> warningslsmsgdble;
inline constexpr warning<View1<const double>> warningslsmsgdblearray;

inline constexpr error<std::string_view> errorslsmsgstr;
inline constexpr error<std::int8_t> errorslsmsgint1;
inline constexpr error<std::int16_t> errorslsmsgint2;
inline constexpr error<std::int32_t> errorslsmsgint4;
inline constexpr error<std::int64_t> errorslsmsgint8;
inline constexpr error<double> errorslsmsgdble;
inline constexpr error<View1<const double>> errorslsmsgdblearray;

} // namespace slsmessengermodule

} // namespace surface
