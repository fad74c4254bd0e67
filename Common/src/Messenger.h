// One reporting channel: lines for standard output and the log file. The linear algebra, the transport and
// the sediment code keep one each.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Format.h"
#include "Common/src/Text.h"

#include <array>
#include <concepts>
#include <string>
#include <string_view>

namespace surface {

struct messengertype {
  int ierr = 0; // 0, or the system's error code of the output step that failed last
  bool writestdout = true;
  int logunit = -1;             // 0 or less: no log
  Text<256> logfile = {};       // blank: whatever the log unit holds
  int msglevel = 1;             // detail of the status tables
  Text<256> msg = {};           // the line in hand; callers may compose it here
  bool pauseaftererror = false; // an error waits for a line of input before the process ends
};

namespace messenger {

// Naming a log file empties an older file of that name, once in a process.
void init(messengertype& messenger, bool writestdout, int logunit, std::string_view logfile, int msglevel);

// These write the line in hand and answer whether that went well.
bool writescreen(messengertype& messenger);
bool writelog(messengertype& messenger);
// To standard output if that is on, then to the log.
bool write(messengertype& messenger);

// The lines that show the settings.
std::array<std::string, 4> settings(const messengertype& messenger, std::string_view title);

// A value in the field that it takes behind the text of a message.
inline std::string field(std::string_view value) { return std::string(value); }
inline std::string field(std::integral auto value)
{
  return integer(value, sizeof value < 4 ? 7 : sizeof value == 4 ? 12 : 23);
}
inline std::string field(double value) { return scientific(value, 10, 3); }
std::string field(View1<const double> values);

// Real numbers as people like to read them: with four decimals from 1e-4 up to the limit, else scientific.
std::string readable(double value, int width, double limit);
std::string readable(View1<const double> values, double limit);

// The text at its full length, then the value.
std::string line(std::string_view text, const auto& value) { return std::string(text) + field(value); }

// Writers of a text with a value behind it.
template <class Value, void (*write)(std::string_view)>
struct writer {
  void operator()(std::string_view msg, const Value& value) const { write(line(msg, value)); }
};
template <class Value, void (*stop)(std::string_view)>
struct stopper {
  [[noreturn]] void operator()(std::string_view msg, const Value& value) const
  {
    stop(line(msg, value));
    __builtin_unreachable();
  }
};

} // namespace messenger

} // namespace surface
