// The states of a transport system as three restart records: their number, that of the internal cells, and
// the values of all cells. A failure ends the process, with a message that begins with the caller's name.
#pragma once

#include "Common/src/Records.h"
#include "Transport/src/Messenger/TranMessenger.h"

namespace surface::transportrestart {

// Count is the width of the first record.
template <class Count>
void writestates(int fid, std::string_view caller, int numcellsint, View2<const double> cellstate)
{
  if (!records::writenumber<Count>(fid, cellstate.columns()) ||
      !records::writenumber<std::int32_t>(fid, numcellsint) || !records::writevalues(fid, cellstate) ||
      flushunit(fid) != 0)
    transportmessengermodule::errortranmsgstr(caller, ": Problem writing state variables");
}

template <class Count>
void readstates(int fid, std::string_view caller, int numcellsint, Array2<double>& cellstate)
{
  const auto require = [&](bool isgood, std::string_view fault) {
    if (!isgood) transportmessengermodule::errortranmsgstr(caller, fault);
  };
  require(records::expectnumber<Count>(fid, cellstate.columns()), ": Invalid number of state variables");
  require(records::expectnumber<std::int32_t>(fid, numcellsint), ": Invalid number of cells");
  Array2<double> values(cellstate.rows(), cellstate.columns());
  require(records::readvalues(fid, values), ": Problem reading state variables");
  cellstate = values; // a copy, so that views stay good
}

} // namespace surface::transportrestart
