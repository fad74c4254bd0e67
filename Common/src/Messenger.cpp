/*
 * Sends the line in msg to standard output and to a log, and formats the values that go into such
 * lines. Callers run init first, then fill msg and call write. Each output step leaves its code in
 * ierr, and the answer is whether that is 0. A log file that nobody else has open isn't held open
 * here: init connects it once and lets it go, and writelog opens it again to append.
 */
#include "Common/src/Messenger.h"

#include "Common/src/Log.h"
#include "Common/src/Numbers.h"

namespace surface::messenger {

namespace {

// A value within `zero` of 0 shows as 0.
std::string readable(double value, double low, double high, double zero, int width, double limit)
{
  if (low > -zero && high < zero) return decimal(value, 10, 2);
  // A negative low also counts as below 1e-4, and one small value decides for the whole list: 0.5
  // beside 2e-5 shows as 5.000E-01.
  if (low < 1e-4 || high > limit) return scientific(value, 10, 3);
  return decimal(value, width, 4);
}

} // namespace

void init(messengertype& messenger, bool writestdout, int logunit, std::string_view logfile, int msglevel)
{
  messenger.ierr = 0;
  messenger.writestdout = writestdout;
  messenger.logunit = logunit;
  messenger.logfile = logfile;
  messenger.msglevel = msglevel;
  if (logunit <= 0 || messenger.logfile.blank() || connectedunit(messenger.logfile)) return;
  messenger.ierr = connectlog(logunit, messenger.logfile);
  disconnectunit(logunit);
}

bool writescreen(messengertype& messenger)
{
  messenger.ierr = writeoutput(messenger.msg);
  return messenger.ierr == 0;
}

// A log that somebody keeps open stays open; any other is opened for this one line.
bool writelog(messengertype& messenger)
{
  if (messenger.logunit <= 0) return true;
  const std::string_view file = messenger.logfile;
  // Without a file name, the unit itself is taken to be open.
  const int open = file.empty() ? messenger.logunit : connectedunit(file);
  if (open) {
    messenger.ierr = writeline(open, messenger.msg);
  } else {
    messenger.ierr = connectunit(messenger.logunit, file, Opening::append);
    if (messenger.ierr == 0) messenger.ierr = writeline(messenger.logunit, messenger.msg);
    disconnectunit(messenger.logunit);
  }
  return messenger.ierr == 0;
}

bool write(messengertype& messenger)
{
  // If standard output fails, the log is skipped, so ierr keeps the code of that failure.
  return (!messenger.writestdout || writescreen(messenger)) && writelog(messenger);
}

std::array<std::string, 4> settings(const messengertype& messenger, std::string_view title)
{
  return {"", std::string(title),
          std::string("   Write Standard Output: ") + (messenger.writestdout ? "On" : "Off"),
          "    Log Unit: " + integer(messenger.logunit, 4)};
}

std::string field(View1<const double> values)
{
  std::string text;
  for (double value : values) text += field(value);
  return text;
}

std::string readable(double value, int width, double limit)
{
  return readable(value, value, value, 1e-20, width, limit);
}

std::string readable(View1<const double> values, double limit)
{
  double low = largestnumber, high = -largestnumber;
  for (double value : values) {
    // A NaN leaves both bounds as they are, so it has no say in the form of the others.
    low = atmost(value, low);
    high = atleast(value, high);
  }
  std::string text;
  for (double value : values) text += readable(value, low, high, 1e-25, 10, limit);
  return text;
}

} // namespace surface::messenger
