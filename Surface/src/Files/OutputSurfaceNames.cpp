/*
 * Builds the names of result files and keeps the set of those in use, so that two results can't
 * share a file. startfilenames has to run first, since folder and run name are empty until then. A
 * user builds a name, claims it before creating the file and frees it afterwards; names are
 * compared as exact text.
 */
#include "Surface/src/Files/OutputSurfaceNames.h"

#include "InputOutput/src/InputLibraryFiles.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/OutputSurface.h"
#include "Surface/src/Registry/ModLog.h"

#include <set>

namespace surface::outputsurfacemodule {

namespace {

struct filenames {
  Text<512> folder;
  Text<64> run;
  std::set<std::string> taken;
};

filenames& files()
{
  // Never destroyed, so names can still be freed while other static objects are torn down at exit.
  static auto& only = *new filenames;
  return only;
}

// Without the characters that would lead to another folder, or cut the path short.
std::string harmless(std::string_view name)
{
  std::string clean(trimmed(name));
  // The cast keeps bytes above 127 from counting as negative, and so as control characters.
  for (char& character : clean)
    if (character == '/' || character == '\\' || static_cast<unsigned char>(character) < ' ') character = '_';
  return clean;
}

} // namespace

std::string_view outpathname() { return files().folder; }
std::string_view outrunname() { return files().run; }

void startfilenames()
{
  const inputlibrary::fileparts parts = inputlibrary::computefileparts(mod_log::logfilename);
  // Replaces the whole record, which also empties the set of taken names.
  files() = {parts.path, parts.name, {}};
}

std::string resultfilename(std::initializer_list<std::string_view> names, std::string_view ending)
{
  // Where a backslash separates no folders, this is the beginning of the file's own name.
  std::string filename = std::string(outpathname()) + "results\\" + harmless(outrunname());
  // Run "R", name "A" and ending "_x.csv" give "results\R-A_x.csv" after the folder.
  for (const std::string_view name : names) filename += '-' + harmless(name);
  return filename.append(ending);
}

bool claimfilename(std::string_view procedure, std::string_view subbasinname, const std::string& filename)
{
  const bool isfree = files().taken.insert(filename).second;
  if (!isfree) refuse(procedure, subbasinname, "Another result is written to the file ", filename);
  return isfree;
}

// A name that isn't in the set is no error, which setup relies on when it frees an empty one.
void freefilename(const std::string& filename) { files().taken.erase(filename); }
void freefilenames() { files().taken.clear(); }

} // namespace surface::outputsurfacemodule
