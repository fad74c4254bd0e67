/*
 * Writes result files as comma-separated text, one row for each call, in three layouts: maps,
 * boundary arrays and boundary scalars. The first row of a variable creates its file with a
 * header, and later ones are appended. The variable's inc counts the rows and so tells which case
 * applies. The file is opened and closed around each line. A file error ends the process, whereas
 * a row of the wrong length is only refused.
 */
#include "Surface/src/Files/OutputSurfaceFiles.h"

#include "Common/src/Process.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModLog.h"

#include <cstring>
#include <numeric>
#include <unistd.h>

namespace surface::outputsurfacemodule {

namespace {

// One unit serves all files, because it is disconnected again after every line.
constexpr int resultunit = 948;
constexpr int stepwidth = 6, valuewidth = 13, valuedecimals = 5;

// What differs between the layouts; create and append read it and are otherwise the same for all
// three.
struct filekind {
  std::string_view header;
  int firstwidth; // of the header's first number
  int timewidth, timedecimals;
  bool haslastcomma;
  std::string_view procedure; // that its messages name
  bool closeslog;             // before a failure ends the process
};
// The wider lead of a map's header is balanced by a narrower first number: 22 + 10 characters here
// and 21 + 11 for boundary arrays both make 32.
constexpr filekind maparray{"  Step,      TimeHrs, ", 10, 13, 5, true, "APPENDOutVar", true};
constexpr filekind boundaryarray{"  Step,     TimeHrs, ", 11, 13, 5, true, "APPENDOutVarBCArray", false};
constexpr filekind boundaryscalar{
    "  Step,     TimeHrs,      Value", 0, 12, 4, false, "APPENDOutVarBCScalar", false};

filefault writetofile(const std::string& filename, std::string_view line, Opening how)
{
  if (const int code = connectunit(resultunit, filename, how)) return {code, false};
  // The code is kept while the unit is disconnected, so a failed write doesn't leave the file
  // open. The second member tells whether the file could be opened at all.
  const int code = writeline(resultunit, line);
  disconnectunit(resultunit);
  return {code, true};
}

// The log lies in the same folder and may have failed too, so standard output gets the same lines.
[[noreturn]] void stopat(const filekind& kind, const outvartype& variable, filefault fault)
{
  for (const std::string& line :
       {freeline("ERROR: ", kind.procedure, ": Name: ", variable.varname.trim(), ", inc: ", variable.inc),
        freeline("  Make sure the output file is closed. "),
        freeline("  File: ", describe(variable.filename, fault))}) {
    writeline(logunit, line);
    writeoutput(line);
  }
  // Only after the lines above have gone to the log.
  if (kind.closeslog) mod_log::closelogfile();
  stopprocess();
}

void create(const filekind& kind, outvartype& variable, View1<const int> items, int num)
{
  std::string header(kind.header);
  for (int i = 1; i <= items.size(); ++i)
    header += integer(items(i) - 1, i == 1 ? kind.firstwidth : valuewidth) + ',';
  // Fixes the number of columns for the life of the file; append compares each row with it. The
  // header shows items less one, so 1, 2, 3 become 0, 1, 2 as the host counts.
  variable.num = num;
  variable.inc = 0;
  if (const filefault fault = createfile(variable.filename, header)) stopat(kind, variable, fault);
}

void append(const filekind& kind, outvartype& variable, View1<const double> values)
{
  // The row is dropped and inc stays, so the columns and row numbers of the file remain
  // consistent.
  if (values.size() != variable.num)
    return refuse(kind.procedure, variable.subbasinname, "A row of ", values.size(),
                  " values doesn't fit the ", variable.num, " columns of the file ", variable.filename);
  std::string row = integer(variable.inc, stepwidth) + ',';
  // Room for step, time and all values at 14 characters each: 3 values reserve 70 and need 63,
  // unless a number outgrows its width.
  row.reserve((std::size_t(values.size()) + 2) * (valuewidth + 1));
  row += decimal(variable.timehrs, kind.timewidth, kind.timedecimals) + ',';
  for (const double value : values) row += decimal(value, valuewidth, valuedecimals) + ',';
  if (!kind.haslastcomma) row.pop_back();
  if (const filefault fault = appendtofile(variable.filename, row)) stopat(kind, variable, fault);
  // Counted only once the row is in the file, so numbering starts at 0 and has no gaps.
  ++variable.inc;
}

} // namespace

void writeoutvar(outvartype& outvar, View1<const double> values)
{
  if (outvar.inc == 0) openoutvar(outvar, values.size());
  appendoutvar(outvar, values);
}

void writeoutvarbcarray(outvarbctype& outvarbc, View1<const int> indeces, View1<const double> values)
{
  if (outvarbc.inc == 0) openoutvarbcarray(outvarbc, indeces);
  appendoutvarbcarray(outvarbc, values);
}

void writeoutvarbcscalar(outvarbctype& outvarbc, double value)
{
  if (outvarbc.inc == 0) openoutvarbcscalar(outvarbc);
  appendoutvarbcscalar(outvarbc, value);
}

void openoutvar(outvartype& outvar, int num)
{
  Array1<int> items(num);
  // Counts from 1 because create takes one off: a map of 3 values is headed 0, 1, 2.
  std::iota(items.begin(), items.end(), 1);
  create(maparray, outvar, items, items.size());
}

void openoutvarbcarray(outvarbctype& outvarbc, View1<const int> indeces)
{
  create(boundaryarray, outvarbc, indeces, indeces.size());
}

// Without items the header stays as it is, and the 1 matches the single value of each row.
void openoutvarbcscalar(outvarbctype& outvarbc) { create(boundaryscalar, outvarbc, {}, 1); }

void appendoutvar(outvartype& outvar, View1<const double> values) { append(maparray, outvar, values); }

void appendoutvarbcarray(outvarbctype& outvarbc, View1<const double> values)
{
  append(boundaryarray, outvarbc, values);
}

void appendoutvarbcscalar(outvarbctype& outvarbc, double value)
{
  append(boundaryscalar, outvarbc, {&value, 1});
}

filefault createfile(const std::string& filename, std::string_view header)
{
  unlink(filename.c_str()); // an old file that can't be deleted is overwritten
  return writetofile(filename, header, Opening::overwrite);
}

filefault appendtofile(const std::string& filename, std::string_view row)
{
  return writetofile(filename, row, Opening::append);
}

std::string describe(const std::string& filename, filefault fault)
{
  return filename + ": " + std::strerror(fault.code);
}

} // namespace surface::outputsurfacemodule
