#include "InputOutput/src/InputLibraryFiles.h"
#include "InputOutput/src/InputLibraryDates.h"
#include "tests/support/Cards.h"

#include <vector>

using namespace surface;
using namespace surface::inputlibrary;

namespace {

// The unit of a file whose only card has been read.
int opencard(const std::string& text)
{
  const int unit = cards::open(text);
  std::string line;
  EXPECT_TRUE(readline(unit, line));
  return unit;
}

} // namespace

TEST(Files, PartsOfANameAndItsFolder)
{
  const struct {
    const char *file, *path, *name, *extension;
  } cases[] = {{"C:\\runs\\basin\\model.final.cards  ", "C:\\runs\\basin\\", "model.final", "cards"},
               {"a\\b/c.txt", "a\\b/", "c", "txt"},
               {"release.1/data", "release.1/", "data", ""},
               {"dir/sub/", "dir/sub/", "", ""},
               {".profile", "", "", "profile"},
               {"", "", "", ""}};
  for (const auto& [file, path, name, extension] : cases) {
    const fileparts parts = computefileparts(file);
    EXPECT_EQ(parts.path, path) << file;
    EXPECT_EQ(parts.name, name) << file;
    EXPECT_EQ(parts.extension, extension) << file;
  }
}

TEST(Files, CardsCompleteNamesFromDefaults)
{
  const struct {
    const char *card, *file;
  } cases[] = {{"RAIN may", "data/may.csv"},
               {"RAIN may.txt ! dry", "data/may.txt"},
               {"RAIN 'wet/may'", "wet/may.csv"},
               {"RAIN 'wet/'", "wet/rain.csv"},
               {"RAIN C:\\wet\\may.txt", "C:\\wet\\may.txt"}};
  for (const auto& [card, file] : cases)
    EXPECT_EQ(readcarddatafilepath(opencard(card), "rain", "data/ ", ".csv"), file) << card;
}

TEST(Files, CardsPointIntoDataFiles)
{
  std::string file, place;
  EXPECT_EQ(readcardfilepath(opencard("RAIN may.h5 '/gauges/3'"), "", "data/", "", file, place), 0);
  EXPECT_EQ(file, "data/may.h5");
  EXPECT_EQ(place, "/gauges/3");
  for (const char* card : {"RAIN may.h5", "RAIN may.h5 ! dry", "RAIN may.h5 /gauges/3"}) {
    EXPECT_EQ(readcardfilepath(opencard(card), "", "", "", file, place), -1) << card;
    EXPECT_EQ(place, "");
  }
  EXPECT_EQ(readcardfilepath(opencard("RAIN may.csv 3"), "", "", "", file, place), 0);
  EXPECT_EQ(place, "");
}

TEST(Files, TablesOfNumbers)
{
  const struct {
    const char* text;
    int columns, status;
    std::vector<std::vector<double>> rows;
  } cases[] = {{"1,2,3\n4 5 6\n7,8,9\n", 3, 0, {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}}},
               {"1,2,3\n4 5 6\n7,8,9", 2, 0, {{1, 2}, {4, 5}, {7, 8}}},
               {"1,2\n\n3,4\n", 2, -1, {{1, 2}, {3, 4}, {0, 0}}},
               {"x,y\n1,2\n", 2, 1, {{0, 0}, {0, 0}}},
               {"", 2, -1, {}}};
  const std::string file = testing::TempDir() + "table-of-files-test.csv";
  for (const auto& [text, columns, status, rows] : cases) {
    std::ofstream(file) << text;
    Array2<double> table;
    EXPECT_EQ(readcsvdata(file, columns, table), status) << text;
    ASSERT_EQ(table.rows(), int(rows.size())) << text;
    for (int i = 1; i <= table.rows(); ++i)
      for (int j = 1; j <= columns; ++j) EXPECT_EQ(table(i, j), rows[i - 1][j - 1]) << text;
  }
}

TEST(Dates, InTheirThreeForms)
{
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  readcarddatetime(opencard("START-TIME 2021-03-07 04:05:06 ! not 10:11:12"), year, month, day, hour, minute,
                   second);
  EXPECT_EQ((std::vector{year, month, day, hour, minute, second}), (std::vector{2021, 3, 7, 4, 5, 6}));
  for (const char* card : {"DATE 9 Sept 1998", "DATE 9 September, 1998", "DATE\t9 Sep 1998 # or so"}) {
    year = 0;
    readcarddate(opencard(card), year, month, day);
    EXPECT_EQ((std::vector{year, month, day}), (std::vector{1998, 9, 9})) << card;
  }
  readcardtime(opencard("TIME 23:59"), hour, minute);
  EXPECT_EQ((std::vector{hour, minute}), (std::vector{23, 59}));
  readcardtime(opencard("START 9:05"), hour, minute);
  EXPECT_EQ((std::vector{hour, minute}), (std::vector{9, 5}));

  testing::internal::CaptureStdout();
  readcarddatetime(opencard("START 2021-3-8 12:00:00"), year, month, day, hour, minute, second);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            " WARNING: Could not read date: START 2021-3-8 12:00:00\n");
  EXPECT_EQ((std::vector{year, month, day, hour}), (std::vector{1998, 9, 9, 12}));
}

TEST(FilesDeathTest, TypingErrorsEndTheProcess)
{
  const auto file = [](int unit) { readcarddatafilepath(unit, "rain", "", ""); };
  const auto date = [](int unit) {
    int year, month, day;
    readcarddate(unit, year, month, day);
  };
  const auto time = [](int unit) {
    int hour, minute;
    readcardtime(unit, hour, minute);
  };
  const auto datetime = [](int unit) {
    int year, month, day, hour, minute, second;
    readcarddatetime(unit, year, month, day, hour, minute, second);
  };
  const struct {
    void (*read)(int unit);
    const char *card, *message;
  } cases[] = {{file, "RAIN", " ERROR: Could not read dataset card: RAIN\n"},
               {file, "RAIN /data/may.csv", "Could not read dataset card: RAIN\n"},
               {date, "DATE 7 MARCH 2021", " ERROR: Invalid date format\n"},
               {date, "DATE 7 March", " ERROR: Could not read date: DATE 7 March\n"},
               {time, "TIME noon", " ERROR: Could not read date: TIME noon\n"},
               {datetime, "START 2021-03-07 12:10", " ERROR: Could not read time: "}};
  for (const auto& expected : cases)
    cards::expectstop(
        expected.card,
        [&](int unit) {
          std::string line;
          readline(unit, line);
          expected.read(unit);
        },
        expected.message);
}
