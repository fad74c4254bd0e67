/*
 * Tests arrays that count from one, padded texts, number formats, numbered file units and the exit
 * of the process. Units, the locale and the environment belong to the whole process, so tests that
 * change them put them back: units are disconnected, the locale returns to "C".
 */
#include "Common/src/Arrays.h"
#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Common/src/Process.h"
#include "Common/src/Text.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <vector>

using namespace surface;

namespace {

std::string contents(const std::string& file)
{
  std::ifstream stream(file);
  return {std::istreambuf_iterator<char>(stream), {}};
}

} // namespace

TEST(Arrays, CountFromOneFirstIndexFastest)
{
  Array2<int> table(2, 3);
  for (int j = 1; j <= 3; ++j)
    for (int i = 1; i <= 2; ++i) table(i, j) = 10 * i + j;
  // The table lies in memory column by column, so 21 (row 2, column 1) follows 11.
  EXPECT_EQ(std::vector<int>(table.data(), table.data() + 6), (std::vector<int>{11, 21, 12, 22, 13, 23}));
  EXPECT_EQ(table.column(2)(1), 12);
}

TEST(Arrays, CopiesOfOneSizeKeepTheMemory)
{
  const Array1<double> source{4, 5, 6};
  Array1<double> target{1, 2, 3};
  // The view keeps pointing at the memory of target. It sees the 6 only because an assignment of
  // equal size copies in place; a new allocation would leave it dangling.
  const View1<const double> seen = target;
  target = source;
  EXPECT_EQ(seen(3), 6);
  target.resize(5, -1);
  EXPECT_EQ(std::vector<double>(target.begin(), target.end()), (std::vector<double>{4, 5, 6, -1, -1}));
}

TEST(Arrays, AbsentDiffersFromEmpty)
{
  Array1<int> array(0);
  EXPECT_TRUE(array.allocated());
  array.release();
  EXPECT_FALSE(array.allocated());
}

TEST(Lists, HoldTheirItemsInOneArray)
{
  Lists<int> lists(Array1<int>{2, 0, 3});
  // The lists of 2, 0 and 3 items lie end to end, so the first item of list 3 is item 2 + 0 + 1 =
  // 3.
  lists(3)(1) = 7;
  EXPECT_EQ(lists.size(), 3);
  EXPECT_EQ(lists(2).size(), 0);
  EXPECT_EQ(lists.items(3), 7);
}

#ifdef SURFACE_CHECKED
TEST(ArraysDeathTest, ReportsAnIndexOutsideTheArray)
{
  const Array1<int> three(3);
  EXPECT_DEATH(three(4), "Index 4 lies outside 1 to 3");
  EXPECT_DEATH(three(0), "Index 0 lies outside 1 to 3");
}
#endif

TEST(Text, PadsCutsAndIgnoresTrailingBlanks)
{
  const Text<8> name("abc");
  EXPECT_EQ(name.field(), "abc     ");
  EXPECT_TRUE(name == "abc  ");
  EXPECT_FALSE(name == " abc");
  EXPECT_EQ(Text<4>("abcdef").field(), "abcd");
}

TEST(Format, WritesNumbersInFields)
{
  EXPECT_EQ(scientific(0.001, 10, 3), " 1.000E-03");
  // An exponent of three digits drops the E to stay within the field of ten.
  EXPECT_EQ(scientific(-1e-100, 10, 3), "-1.000-100");
  EXPECT_EQ(decimal(12.345, 8, 2), "   12.35");
  // A number too long for its field is written whole.
  EXPECT_EQ(integer(1234567, 4), "1234567");
  EXPECT_EQ(scientific(std::nan(""), 10, 3), "       NaN");
  EXPECT_EQ(decimal(-INFINITY, 10, 3), " -Infinity");
  EXPECT_EQ(freeline("t = ", 0.5, ", n = ", 3), " t = 0.5, n = 3");
}

TEST(Numbers, NaNTakesTheBound)
{
  EXPECT_EQ(atleast(std::nan(""), 1.0), 1.0);
  EXPECT_EQ(atmost(std::nan(""), 1.0), 1.0);
}

TEST(Units, NamingTheLogEmptiesAnOlderFileOnce)
{
  const std::string file = testing::TempDir() + "log-of-common-test.txt";
  std::ofstream(file) << "an older run\n";
  ASSERT_EQ(connectlog(logunit, file), 0);
  logline(logunit, "first");
  // Only the first connection under this name empties the file; this second one appends, or
  // "first" would be lost.
  ASSERT_EQ(connectlog(logunit, file), 0);
  logline(logunit, "second");
  EXPECT_EQ(connectedunit(file + "  "), logunit);
  disconnectunit(logunit);
  logline(logunit, "nowhere");
  EXPECT_EQ(contents(file), " first\n second\n");
  EXPECT_NE(connectunit(logunit, testing::TempDir() + "missing/log.txt", Opening::append), 0);
}

TEST(Units, ReadsLinesAndStepsBack)
{
  const std::string file = testing::TempDir() + "cards-of-common-test.txt";
  // Covers a carriage return, an empty line and a last line without its end.
  std::ofstream(file) << "one\r\n\nlast";
  ASSERT_EQ(connectunit(20, file, Opening::read), 0);
  std::string line;
  ASSERT_TRUE(readline(20, line));
  stepback(20);
  ASSERT_TRUE(readline(20, line));
  EXPECT_EQ(line, "one");
  ASSERT_TRUE(readline(20, line));
  EXPECT_EQ(line, "");
  ASSERT_TRUE(readline(20, line));
  EXPECT_EQ(line, "last");
  EXPECT_FALSE(readline(20, line));
  ASSERT_EQ(rewindunit(20), 0);
  ASSERT_TRUE(readline(20, line));
  EXPECT_EQ(line, "one");
  disconnectunit(20);
}

TEST(ProcessDeathTest, StopFlushesAndFails)
{
  // The statement runs in a child process, so its exit spares the test run.
  EXPECT_EXIT(
      {
        std::printf("last words");
        stopprocess();
      },
      testing::ExitedWithCode(1), "");
}

// A Java machine sets the locale of its user. Few machines have one with a decimal comma, so one is made
// here.
TEST(Format, KnowsNoLocale)
{
  const std::string folder = testing::TempDir();
  std::ofstream(folder + "comma.txt")
      << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3\nEND LC_NUMERIC\n";
  const std::string command = "localedef -c -i '" + folder + "comma.txt' '" + folder + "comma' 2>/dev/null";
  [[maybe_unused]] const int status = std::system(command.c_str()); // it warns of the other categories
  setenv("LOCPATH", folder.c_str(), 1);
  const bool hascomma = std::setlocale(LC_NUMERIC, "comma");
  // Everything is formatted while the comma rules; the locale and LOCPATH are put back before the
  // skip, which leaves the function, so later tests don't inherit them.
  const std::string line = freeline(decimal(1234.5, 0, 2), scientific(1.5, 10, 3), " ", 1.5);
  std::setlocale(LC_NUMERIC, "C");
  unsetenv("LOCPATH");
  if (!hascomma) GTEST_SKIP() << "this machine can't make locales";
  EXPECT_EQ(line, " 1234.50 1.500E+00 1.5");
}
