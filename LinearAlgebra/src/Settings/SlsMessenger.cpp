#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include "Common/src/Process.h"
#include "Common/src/Units.h"

namespace surface::slsmessengermodule {

constinit slsmsgtype slsmsg{.writestdout = false, .logunit = 16};

void initslsmsg(bool writestdout, int logunit, std::string_view logfile, int msglevel)
{
  messenger::init(slsmsg, writestdout, logunit, logfile, msglevel);
}

void messageslsmsggen(std::string_view msg)
{
  slsmsg.msg = msg;
  messenger::write(slsmsg);
}

void noteslsmsg(std::string_view msg) { messageslsmsggen(messenger::line("NOTE: ", msg)); }

void warningslsmsggen(std::string_view msg) { messageslsmsggen(messenger::line("WARNING: ", msg)); }

void errorslsmsggen(std::string_view msg)
{
  messageslsmsggen(messenger::line("ERROR: ", msg));
  stopprocess();
}

void printslsmsg()
{
  for (const std::string& line : messenger::settings(slsmsg, " SLS Messenger: ")) messageslsmsggen(line);
}

int getslsmessengerfreefileunit()
{
  int unit = 10;
  while (unit <= 1000 && isconnected(unit)) ++unit;
  return unit;
}

} // namespace surface::slsmessengermodule
