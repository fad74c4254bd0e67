/*
 * Writes records to a file and reads them back, whole, cut short or damaged. The helpers share one
 * unit, and each connects it to its own file before use.
 */
#include "Common/src/Records.h"
#include "tests/support/Logs.h"

#include <cstdint>

using namespace surface;

namespace {

constexpr int unit = 33;

bool readsback(const std::string& bytes)
{
  const std::string file = logs::fresh("records.read");
  std::ofstream(file) << bytes;
  connectunit(unit, file, Opening::read);
  Array1<double> values(2);
  return records::expectnumber<std::int16_t>(unit, 5) && records::readvalues(unit, values, 0) &&
         values(2) == 0.1;
}

std::string written(const Array1<double>& values)
{
  const std::string file = logs::fresh("records.written");
  connectunit(unit, file, Opening::overwrite);
  EXPECT_TRUE(records::writenumber<std::int16_t>(unit, 5) && records::writevalues(unit, values));
  // The unit stays open, so its buffer must reach the file before the file is read.
  EXPECT_EQ(flushunit(unit), 0);
  return logs::contents(file);
}

} // namespace

TEST(Records, ComeBackOnlyWholeAndWithinTheirBounds)
{
  const std::string bytes = written({3, 0.1});
  // Each record lies between two lengths of 4 bytes: 4 + 2 + 4 for the number and 4 + 16 + 4 for
  // the two values.
  ASSERT_EQ(bytes.size(), 34u);
  EXPECT_TRUE(readsback(bytes));
  for (std::size_t length = 0; length < bytes.size(); ++length)
    EXPECT_FALSE(readsback(bytes.substr(0, length)));
  // These bytes belong to the four lengths, at 0, 6, 10 and 30.
  for (const int lengthbyte : {0, 3, 6, 10, 13, 30, 33}) {
    std::string damaged = bytes;
    damaged[lengthbyte] ^= '\x80';
    EXPECT_FALSE(readsback(damaged)) << lengthbyte;
  }
  for (const double bad :
       {-1.0, std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::infinity()})
    EXPECT_FALSE(readsback(written({bad, 0.1}))) << bad;
}

TEST(Records, AFailedWriteIsReported)
{
  connectunit(unit, "/dev/full", Opening::overwrite);
  // /dev/full takes no data, so the buffered number fails at the flush.
  records::writenumber<int>(unit, 1);
  EXPECT_NE(flushunit(unit), 0);
  disconnectunit(unit);
  EXPECT_FALSE(records::writenumber<int>(unit, 1));
}
