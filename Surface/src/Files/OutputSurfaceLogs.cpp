/*
 * Writes the step logs of flow and sediment through one pair of functions, with a constant record
 * for each log that holds its columns, messages and the members of the set it uses. The set-up
 * claims a name, creates the file with its header and only then stores name and interval in the
 * set. Each step then tests whether a row is due, has the summary fill the numbers by position,
 * and formats them column by column. An empty file name means that the log is off, so the set-up
 * must come first.
 */
#include "Surface/src/Files/OutputSurfaceLogs.h"

#include "Common/src/Factors.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/OutputSurfaceFiles.h"
#include "Surface/src/Files/OutputSurfaceNames.h"
#include "Surface/src/Files/SubbasinSummary.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <span>

namespace surface::outputsurfacemodule {

namespace {

using form = std::string (*)(double value);

// For counts and cell numbers, which travel as doubles like the rest of the row. The point takes
// one character of the width, so whole<6> asks for a number of 5.
template <int width>
std::string whole(double value)
{
  return decimal(value, width - 1, 0) + '.';
}
template <int width>
std::string fixed(double value)
{
  return decimal(value, width, 3);
}
std::string power(double value) { return scientific(value, 10, 3); }
// Of a length that comes in feet, whatever the units of the output.
std::string fromfeet(double value) { return fixed<12>(mod_q2d::is_metric ? value * metresperfoot : value); }

// The name goes into the header as it is, leading blanks included. A column without a format of
// its own is a whole number.
struct column {
  std::string_view name;
  form format = whole<6>;
};

// The order is shared with fillflowrow: the number at position n of the row is printed under the
// nth column. A column added or moved here needs the same change there. Positions 1 and 2 are the
// exception, as writerow sets them itself.
constexpr column flowcolumns[] = {
    {"  Step", whole<8>},
    {"    TimeHrs", fixed<10>},
    {"TimeStepSec", fixed<10>},
    {"IterTotal"},
    {"IterOuter"},
    {"IterInner"},
    {"MaxAbsFaceVel", power},
    {"FaceMaxAbsVel"},
    {"MinCellDepth", power},
    {"CellMinDepth"},
    {"MaxCellDepth", power},
    {"CellMaxDepth"},
    {"MaxCellWSE", power},
    {"CellMaxWSE"},
    {"MinCellWSE", power},
    {"CellMinWSE"},
    {"MaxOuterCorr", power},
    {"MaxOuterCorrCell"},
    {"MaxInnerRes", power},
    {"MaxOuterResCell"},
};

// The same bond by position holds with fillsedimentrow. Only the two bed changes are converted
// here: 0.1 ft is printed as 0.030 in metric output and as 0.100 otherwise.
constexpr column sedimentcolumns[] = {
    {"        Step", fixed<12>},
    {"     TimeBeg", fixed<12>},
    {"Status"},
    {"StatusTran"},
    {"StatusBed"},
    {"IterOuter"},
    {"CtMax", fixed<12>},
    {"CellCtMax"},
    {"CtkMax", fixed<12>},
    {"CellCtkMax"},
    {"GrainCtkMax"},
    {"BedChgMax", fromfeet},
    {"CellBedChgMax"},
    {"BedChgMin", fromfeet},
    {"CellBedChgMin"},
    {"OuterCorMaxAbs", fixed<12>},
    {"CellOuterCorMaxAbs"},
    {"GrainOuterCorMaxAbs"},
    {"ErrF1", fixed<12>},
    {"CellMaxErrFk1"},
    {"GrainMaxErrFk1"},
    {"MaxResRMS", fixed<12>},
    {"GrainMaxResRMS"},
    {"IterInnerMin"},
    {"GrainIterInnerMin"},
    {"IterInnerMax"},
    {"GrainIterInnerMax"},
};

// All that differs between the two logs. The pointers to members pick the fields of a set that
// belong to the log, so setup and writerow need no branch for flow or sediment.
struct steplog {
  std::string_view ending; // of the file's name
  std::span<const column> columns;
  std::string_view headerend, rowend;
  // False means that there is nothing to report, and the step gets no row.
  bool (*fill)(std::string_view subbasinname, View1<double> row);
  std::string_view notopened, notwritten;

  // Set anew by writerow at each step: whether this step is due for a row.
  bool outsurfacetype::*iswrite;
  double outsurfacetype::*interval;
  double outsurfacetype::*elapsed;
  // Number of the latest row. The set-up leaves it alone.
  int outsurfacetype::*inc;
  // Empty while the log has no file, which keeps writerow from doing anything.
  std::string outsurfacetype::*filename;
};

// One text serves both failures of the flow log, so its message doesn't tell whether the file was
// opened.
constexpr std::string_view flowfailure = "ERROR: WRITEOutSurfaceFlowLog: Could not append flow log file ";
constexpr steplog flowlog{
    .ending = "_2D-Flow_log.csv",
    .columns = flowcolumns,
    .headerend = ",",
    .rowend = ",",
    .fill = subbasinsummary::fillflowrow,
    .notopened = flowfailure,
    .notwritten = flowfailure,
    .iswrite = &outsurfacetype::iswritelogflow,
    .interval = &outsurfacetype::outintlogflow,
    .elapsed = &outsurfacetype::timeelaplogflow,
    .inc = &outsurfacetype::inclogflow,
    .filename = &outsurfacetype::logfileflow,
};
constexpr steplog sedimentlog{
    .ending = "_2D-Sediment_log.csv",
    .columns = sedimentcolumns,
    .headerend = "",
    .rowend = ", ",
    .fill = subbasinsummary::fillsedimentrow,
    .notopened = "WARNING: WRITEOutSurfaceSedimentLog: Could not append sediment log file",
    .notwritten = "WARNING: WRITEOutSurfaceSedimentLog: Problem writing log file",
    .iswrite = &outsurfacetype::iswritelogsed,
    .interval = &outsurfacetype::outintlogsed,
    .elapsed = &outsurfacetype::timeelaplogsed,
    .inc = &outsurfacetype::inclogsediment,
    .filename = &outsurfacetype::logfilesediment,
};

// A line with field(column, position) for each column.
template <class Field>
std::string joined(const steplog& log, const Field& field, std::string_view end)
{
  std::string line;
  int position = 0;
  for (const column& one : log.columns) {
    // The separator goes before each column but the first, and the end is added by the caller's
    // choice: columns a, b and c with the end "," give "a, b, c,".
    if (++position > 1) line += ", ";
    line += field(one, position);
  }
  return line.append(end);
}

bool setup(std::string_view procedure, const steplog& log, outsurfacetype& outsurface, double interval)
{
  // Frees the log's earlier name and empties the field in one go. Without this a second set-up
  // would find its own name taken and be refused. It also means that a set-up that fails leaves
  // the log off, even if it had a file before.
  freefilename(std::exchange(outsurface.*log.filename, {}));
  const std::string filename = resultfilename({outsurface.subbasinname}, log.ending);
  if (!claimfilename(procedure, outsurface.subbasinname, filename)) return false;
  const auto name = [](const column& one, int) { return one.name; };
  if (const filefault fault = createfile(filename, joined(log, name, log.headerend))) {
    // The claim is given back, so that a later attempt can have the name.
    freefilename(filename);
    refuse(procedure, outsurface.subbasinname, "Could not create the file ", describe(filename, fault));
    return false;
  }
  // Stored only now that the file exists with its header, because a name in the set is what lets
  // writerow append.
  outsurface.*log.interval = interval;
  outsurface.*log.filename = filename;
  return true;
}

void writerow(const steplog& log, outsurfacetype& outsurface)
{
  const std::string& filename = outsurface.*log.filename;
  // The name is tested first, so a log without a file never reaches isdue and its elapsed time
  // isn't touched.
  outsurface.*log.iswrite =
      !filename.empty() && isdue(outsurface.*log.elapsed, outsurface.dt, outsurface.*log.interval);
  if (!(outsurface.*log.iswrite)) return;

  Array1<double> row(int(log.columns.size()));
  // Leaves before the row is counted, so a step without a summary makes no gap in the numbers.
  if (!log.fill(outsurface.subbasinname, row)) return;
  // Set after the fill, so these two replace whatever it put there. The number rises before the
  // line is written: if row 5 is lost to a failure, the next one is still 6.
  row(1) = ++(outsurface.*log.inc);
  row(2) = outsurface.timehrs;
  const auto number = [&](const column& one, int position) { return one.format(row(position)); };
  if (const filefault fault = appendtofile(filename, joined(log, number, log.rowend))) {
    // Tells a file that couldn't be opened from one that opened but didn't take the line.
    printline(fault.isopened ? log.notwritten : log.notopened);
    printline("  File: ", describe(filename, fault));
  }
}

} // namespace

void initoutputsurfacearraylogflow(double outintlogflow)
{
  // Each set is tried by itself; one that is refused doesn't keep the others from getting their
  // logs.
  for (outsurfacetype& outsurface : outsurfacearray()) initoutputsurfacelogflow(outsurface, outintlogflow);
}

void initoutputsurfacelogflow(outsurfacetype& outsurface, double outintlogflow)
{
  // The refusal has been reported by then, so the messages below appear only for a log that is
  // ready.
  if (!setup("INITOutputSurfaceLogFlow", flowlog, outsurface, outintlogflow)) return;
  printline("DEBUG: INITOutputSurfaceLogFlow: outPathName: ", outpathname());
  printline("DEBUG: INITOutputSurfaceLogFlow: outRunName: ", outrunname());
  printline("DEBUG: INITOutputSurfaceLogFlow: subbasinName: ", outsurface.subbasinname.trim());
  printline("DEBUG: INITOutputSurfaceLogFlow: logFileFlow: ");
  printline("  ", outsurface.logfileflow);
}

void initoutputsurfacearraylogsediment(double outintlogsed)
{
  for (outsurfacetype& outsurface : outsurfacearray()) initoutputsurfacelogsediment(outsurface, outintlogsed);
}

void initoutputsurfacelogsediment(outsurfacetype& outsurface, double outintlogsed)
{
  if (!setup("INITOutputSurfaceLogSediment", sedimentlog, outsurface, outintlogsed)) return;
  printline("DEBUG: INITOutputSurfaceLogSediment: logFileSediment: ");
  printline("  ", outsurface.logfilesediment);
}

void writeoutsurfaceflowlog(outsurfacetype& outsurface) { writerow(flowlog, outsurface); }
void writeoutsurfacesedimentlog(outsurfacetype& outsurface) { writerow(sedimentlog, outsurface); }

} // namespace surface::outputsurfacemodule
