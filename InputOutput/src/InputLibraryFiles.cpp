/*
 * Works out file names from cards and loads tables of numbers. A name is split into path, name and
 * extension, and complete fills in what is lacking from the defaults. Tables take two passes over
 * one fixed unit: the first counts lines to size the array, the second fills it row by row through
 * the field reader.
 */
#include "InputOutput/src/InputLibraryFiles.h"

#include "Common/src/FileUnits.h"
#include "Common/src/Text.h"
#include "InputOutput/src/InputLibraryFields.h"

#include <cstring>

namespace surface::inputlibrary {

namespace {

constexpr int dataunit = 947;

int readrow(View2<double> dat, int row)
{
  linefields fields;
  for (int j = 1; j <= dat.columns(); ++j) {
    while (!nextnumber(fields, dat(row, j)) && fields.kind != fieldkind::empty) {
      if (fields.kind != fieldkind::lineend) return fields.kind == fieldkind::listend ? 0 : 1;
      fields = {};
      if (!readline(dataunit, fields.line)) return -1;
    }
  }
  return 0;
}

// The card, standing behind the file's name.
linefields filecard(int inunit)
{
  linefields card = lastcard(inunit);
  // Kept for the message, as the next field replaces the text.
  const std::string cardname = card.text;
  // A name with forward slashes needs quotes, since plain data/run would end at the slash.
  if (nextfield(card) != fieldkind::value) stoponcard("ERROR: Could not read dataset card: ", cardname);
  return card;
}

std::string complete(std::string_view filename, std::string_view defaultfile, std::string_view defaultpath,
                     std::string_view defaultext)
{
  const fileparts parts = computefileparts(filename);
  // Nothing is put between the pieces, so the default path must bring its last separator: run7
  // with out/ and .txt gives out/run7.txt.
  std::string whole = parts.path.empty() ? std::string(trimmed(defaultpath)) : parts.path;
  whole += parts.name.empty() ? trimmed(defaultfile) : trimmed(filename).substr(parts.path.size());
  if (parts.extension.empty()) whole += trimmed(defaultext);
  return whole;
}

} // namespace

fileparts computefileparts(std::string_view astr)
{
  fileparts parts{computefilepath(astr), {}, {}};
  // The dot is sought behind the path alone, so a.b/run has no extension.
  const std::string_view file = trimmed(astr).substr(parts.path.size());
  const std::size_t dot = file.rfind('.');
  parts.name = file.substr(0, dot);
  if (dot != file.npos) parts.extension = file.substr(dot + 1);
  return parts;
}

std::string computefilepath(std::string_view astr)
{
  return std::string(astr.substr(0, astr.find_last_of("/\\") + 1));
}

int readcsvdata(std::string_view filecsv, int numcols, Array2<double>& dat)
{
  const int error = connectunit(dataunit, filecsv, Opening::read);
  if (error) {
    printline("ERROR: Could not open data file: ", trimmed(filecsv), ": ", std::strerror(error));
    stopprocess();
  }
  int numrows = 0;
  for (std::string line; readline(dataunit, line);) ++numrows;
  dat.allocate(numrows, numcols);
  rewindunit(dataunit);
  int ierr = numrows > 0 ? 0 : -1;
  for (int i = 1; i <= numrows && ierr == 0; ++i) ierr = readrow(dat, i);
  disconnectunit(dataunit);
  return ierr;
}

std::string readcarddatafilepath(int inunit, std::string_view defaultfile, std::string_view defaultpath,
                                 std::string_view defaultext)
{
  return complete(filecard(inunit).text, defaultfile, defaultpath, defaultext);
}

int readcardfilepath(int inunit, std::string_view defaultfile, std::string_view defaultpath,
                     std::string_view defaultext, std::string& filename, std::string& datapath)
{
  linefields card = filecard(inunit);
  // Built before nexttext replaces the file's name in the card.
  filename = complete(card.text, defaultfile, defaultpath, defaultext);
  datapath.clear();
  const std::string extension = computefileparts(card.text).extension;
  // The beginning decides, so hdf5 passes as well as h5.
  if (!extension.starts_with("h5") && !extension.starts_with("hdf")) return 0;
  datapath = nexttext(card);
  return datapath.empty() ? -1 : 0;
}

} // namespace surface::inputlibrary
