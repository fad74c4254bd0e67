/*
 * Sends lines through one shared record, slsmsg, which initslsmsg sets up. Notes, warnings and
 * errors differ in their prefix, and an error also ends the process. For a solver's return code,
 * reportcode looks up the text in that solver's table and picks silence, a warning or an error.
 */
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include "Common/src/FileUnits.h"
#include "Common/src/Process.h"

#include <algorithm>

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
  // A unit of 0 or less counts as no log, and so does one with neither a file name nor a
  // connection.
  const bool haslog = slsmsg.logunit > 0 && (!slsmsg.logfile.blank() || isconnected(slsmsg.logunit));
  if (!slsmsg.writestdout && (!haslog || slsmsg.ierr != 0)) messenger::writescreen(slsmsg);
  stopprocess();
}

void reportcode(std::string_view solver, const codetable& table, int ierr)
{
  // With lastsilent = 4, codes 0 to 4 print nothing, while 5 and -1 are looked up.
  if (ierr < 0 || ierr > table.lastsilent) {
    const auto row = std::ranges::find(table.rows, ierr, &codetable::row::code);
    const bool isknown = row != table.rows.end();
    const std::string text = std::string(solver).append(": ").append(isknown ? row->text : table.otherwise);
    // Doesn't return, so only silent codes and warnings are kept in slsmsg.ierr below.
    if (!isknown || !row->iswarning) errorslsmsggen(text);
    warningslsmsggen(text);
  }
  slsmsg.ierr = ierr;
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
