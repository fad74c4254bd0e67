/*
 * Connects the shared log unit to a named file, or to standard output when the name is blank, and
 * frames the run with dated banners. The name has to be set before the unit is opened.
 */
#include "Surface/src/Registry/ModLog.h"

#include "Common/src/Log.h"

#include <cstdio>
#include <ctime>
#include <initializer_list>

namespace surface::mod_log {

constinit Text<256> logfilename("log.txt");

void setlogfilename(std::string_view filename) { logfilename = filename; }

int openlogfile()
{
  if (logfilename.blank()) return connectunit(logunit, "stdout", Opening::append);
  // The status is kept for the answer; the banner is written whatever it is.
  const int status = connectlog(logunit, logfilename);
  logline(logunit, " >>> Begin 2-D Surface <<<");
  writelogfiledatetime(logunit);
  writeline(logunit, "");
  return status;
}

void joinlogfile()
{
  if (!isconnected(logunit)) connectunit(logunit, logfilename, Opening::append);
}

void closelogfile()
{
  logline(logunit, " >>> END 2-D Surface <<<");
  writelogfiledatetime(logunit);
  writeline(logunit, "");
  // Standard output is left connected, so later lines still have somewhere to go.
  if (!logfilename.blank()) disconnectunit(logunit);
}

void writelogfiledatetime(int unit)
{
  const std::time_t seconds = std::time(nullptr);
  std::tm now{};
  localtime_r(&seconds, &now);
  // Afternoon hours lose 12, so 15:04:05 prints as 3:04:05 pm; noon stays 12.
  const int hour = now.tm_hour > 12 ? now.tm_hour - 12 : now.tm_hour;
  char date[64], time[64];
  std::snprintf(date, sizeof date, "    Run Date is:  %2d/%02d/%4d", now.tm_mon + 1, now.tm_mday,
                now.tm_year + 1900);
  std::snprintf(time, sizeof time, "    Run Time is:  %2d:%02d:%02d %cm", hour, now.tm_min, now.tm_sec,
                now.tm_hour < 12 ? 'a' : 'p');
  for (const std::string_view line : std::initializer_list<std::string_view>{"", date, time, ""})
    writeline(unit, line);
}

} // namespace surface::mod_log
