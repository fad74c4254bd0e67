/*
 * Sends messages through one shared record, tranmsg, which holds their destinations and level.
 * Notes, warnings and errors put a word in front and pass through messagetranmsggen; an error then
 * ends the process. inittranmsg sets the record and gives the linear solvers' messenger the same
 * settings.
 */
#include "Transport/src/Messenger/TranMessenger.h"

#include "Common/src/Process.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface::transportmessengermodule {

constinit tranmsgtype tranmsg{.pauseaftererror = true};

void inittranmsg(bool writestdout, int logunit, std::string_view logfile, int msglevel)
{
  tranmsg.writestdout = writestdout;
  tranmsg.logunit = logunit;
  tranmsg.logfile = logfile;
  tranmsg.msglevel = msglevel;
  slsmessengermodule::initslsmsg(writestdout, logunit, logfile, msglevel);
}

void messagetranmsggen(std::string_view msg)
{
  tranmsg.msg = msg;
  // The text stays in the record if write answers false.
  if (messenger::write(tranmsg)) tranmsg.msg = "";
}

void notetranmsg(std::string_view msg) { messagetranmsggen(messenger::line("NOTE: ", msg)); }

void warningtranmsggen(std::string_view msg) { messagetranmsggen(messenger::line("WARNING: ", msg)); }

void errortranmsggen(std::string_view msg)
{
  // An error goes to standard output even if messages were kept from it.
  tranmsg.writestdout = true;
  messagetranmsggen(messenger::line("ERROR: ", msg));
  if (tranmsg.pauseaftererror) waitforline();
  stopprocess();
}

void printtranmsg()
{
  for (const std::string& line : messenger::settings(tranmsg, " Transport Messenger: "))
    messagetranmsggen(line);
  messagetranmsgstr("    Log Unit: ", tranmsg.logfile);
}

} // namespace surface::transportmessengermodule
