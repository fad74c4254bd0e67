/*
 * Sends the messages, warnings and errors of the sediment code through one shared messenger,
 * sedmsg. Each writer puts its text into sedmsg.msg and hands the whole record to the messenger
 * functions, so calls share that buffer and must not overlap. Warnings and errors go through
 * writecoloured, and an error then ends the process.
 */
#include "Sediment/src/Setup/SedMessenger.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Transport/src/Messenger/TranMessenger.h"

namespace surface {

namespace sedmessengermodule {

constinit sedmsgtype sedmsg{};

namespace {

// The first line colours the one that follows it.
bool writecoloured(std::string_view colour, std::string_view msg)
{
  sedmsg.msg = msg;
  writeoutput(colour);
  // A failed write to the screen skips the log and is reported to the caller.
  if (!messenger::writescreen(sedmsg)) return false;
  messenger::writelog(sedmsg);
  return true;
}

} // namespace

void initsedmsg(bool writestdout, int logunit, std::string_view logfile, int msglevel)
{
  messenger::init(sedmsg, writestdout, logunit, logfile, msglevel);
  transportmessengermodule::inittranmsg(writestdout, logunit, logfile, msglevel);
}

void setsedmsglogfilename(std::string_view logfilename)
{
  if (!trimmed(logfilename).empty()) sedmsg.logfile = logfilename;
}

void messagesedmsggen(std::string_view msg)
{
  sedmsg.msg = msg;
  // The text is cleared only after a successful write.
  if (messenger::write(sedmsg)) sedmsg.msg = "";
}

void notesedmsg(std::string_view msg) { messagesedmsggen(messenger::line("NOTE: ", msg)); }

void warningsedmsggen(std::string_view msg) { warningsedmsggen(msg, true); }

void warningsedmsggen(std::string_view msg, bool iswarn)
{
  writecoloured("FONT= ORANGE", messenger::line(iswarn ? "WARNING: " : "", msg));
}

void errorsedmsggen(std::string_view msg)
{
  const bool written = writecoloured("FONT= RED", messenger::line("ERROR: ", msg));
  if (sedmsg.pauseaftererror) waitforline();
  // Both ways end the process; a message that could not be written only adds the line about
  // instability.
  if (!written) s2d_solve_is_unstable();
  stopprocess();
}

void printsedmsg()
{
  for (const std::string& line : messenger::settings(sedmsg, " Sed Messenger: ")) messagesedmsggen(line);
  messagesedmsgstr("    Log Unit: ", sedmsg.logfile);
}

} // namespace sedmessengermodule

void s2d_solve_is_unstable()
{
  writeoutput("");
  printline("2D Sediment went unstable");
  stopprocess();
}

} // namespace surface
