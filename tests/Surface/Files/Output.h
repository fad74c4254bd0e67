// A fresh folder for a test's result files, and the subbasins that write into it.
#pragma once

#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Files/OutputSurfaceLogs.h"
#include "tests/support/Host.h"
#include "tests/support/Logs.h"

#include <filesystem>
#include <functional>
#include <sstream>

namespace output {

using namespace surface;
using namespace outputsurfacemodule;
using values = std::vector<double>;
using texts = std::vector<std::string>;

// Returns what the action prints to stdout. Captures can't be nested, so the action must not start
// one.
inline std::string printed(const std::function<void()>& action)
{
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

inline int count(const std::string& text, const std::string& part)
{
  int found = 0;
  // Moves on by one character, so overlapping finds count too.
  for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++found;
  return found;
}

// Blank parts are dropped, so "a,,b" gives two parts and a line break at the end adds none; the
// parts kept aren't trimmed.
inline texts split(const std::string& text, char separator)
{
  texts parts;
  std::istringstream stream(text);
  for (std::string part; std::getline(stream, part, separator);)
    if (!trimmed(part).empty()) parts.push_back(part);
  return parts;
}

inline values numbers(const std::string& row)
{
  values all;
  for (const std::string& field : split(row, ',')) all.push_back(std::stod(field));
  return all;
}

// The default lets pass a value rounded to five decimals, which is off by 0.5e-5 at most. A wrong
// size ends just this check, not the calling test.
inline void expectnear(const values& found, const values& expected, double tolerance = 0.6e-5)
{
  ASSERT_EQ(found.size(), expected.size());
  for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], tolerance) << "at " << i;
}

inline void setmetric(int ismetric) { SETUNITSYSTEM(&ismetric); }

// Joins the names into one block in which each takes up host::width characters.
inline void createsets(const texts& names)
{
  std::string block;
  for (const std::string& name : names) block.append(host::field(name), host::width);
  initoutputsurfacearray(int(names.size()), block);
}

inline outsurfacetype& firstset() { return outsurfacearray()(1); }
inline void addboundaries(int idx = 1) { initoutsurfacebc(subbasinbcmodule::subbasinbcarray()(idx)); }

// Cells of 10 by 10 ft in a row, dry on a flat bed at 100 ft, with steps of one second.
inline host::Subbasin pond(std::string_view name = "Pond", int cells = 2)
{
  const meshes::hostarrays mesh = meshes::rectangle(cells, 1, 10, 10);
  const host::Subbasin basin(name, mesh, tables::flat(mesh, values(cells, 100)));
  basin.control(-1, 1, 1e-9);
  basin.start();
  return basin;
}

// Three cells, 20 ft wide on a slope of 0.001, not yet started: 100 ft3/s run 2.00659 ft deep.
inline host::Subbasin river(std::string_view name = "River")
{
  // The caller starts it, so it can still add boundaries, as the sediment tests do with their
  // load.
  const meshes::hostarrays mesh = meshes::rectangle(3, 1, 100, 20);
  const host::Subbasin basin(name, mesh, tables::flat(mesh, {100.2, 100.1, 100}));
  basin.flow("Inlet", host::outerfaces(mesh, -1, 0), 0.001);
  basin.normaldepth("Outlet", host::outerfaces(mesh, 1, 0), 0.001);
  basin.control(-1, 60, 1e-8);
  return basin;
}

// The run is called "run".
class Folder : public testing::Test {
protected:
  void SetUp() override
  {
    // mkdtemp writes the folder's real name over the six X in place. If it fails, gtest skips the
    // test's body.
    folder = testing::TempDir() + "resultsXXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    logto(folder + "/run.log");
  }
  void TearDown() override
  {
    // Clears what the tests share in the process, sets before subbasins, and goes back to
    // customary units for the next test.
    deallocateoutputsurface();
    DEALLOCATESUBBASINS();
    setmetric(0);
    std::filesystem::remove_all(folder);
  }

  static void logto(const std::string& log) { SETLOGFILE(log.data(), std::int64_t(log.size())); }
  // Gives each subbasin a result set of the same name and place.
  static void create(const texts& names, bool withsediment = false)
  {
    host::createbasin(names, withsediment);
    createsets(names);
  }

  // The backslash is a plain character of the file's name here, so the file lies in the folder
  // itself, beside run.log.
  std::string path(const std::string& name) const { return folder + "/results\\run-" + name + ".csv"; }
  std::string text(const std::string& name) const { return logs::contents(path(name)); }
  texts lines(const std::string& name) const { return split(text(name), '\n'); }
  // Without step and time.
  values lastrow(const std::string& name) const
  {
    const texts all = lines(name);
    // A file with just its header gives an empty row, which expectnear then reports as a wrong
    // size.
    if (all.size() < 2) return {};
    const values row = numbers(all.back());
    return {row.begin() + 2, row.end()};
  }
  // Of all rows, counted from 0.
  values column(const std::string& name, int place) const
  {
    const texts all = lines(name);
    values found;
    for (std::size_t i = 1; i < all.size(); ++i) found.push_back(numbers(all[i]).at(place));
    return found;
  }
  int numresultfiles() const
  {
    // One less for run.log, which lies in the same folder.
    return int(std::distance(std::filesystem::directory_iterator(folder), {})) - 1;
  }

  std::string folder;
};

} // namespace output
