// Card files for tests.
#pragma once

#include "Common/src/FileUnits.h"
#include "tests/support/Stops.h"

#include <fstream>

namespace surface::cards {

// Opens a file with this text, and answers its unit.
inline int open(const std::string& text)
{
  constexpr int unit = 31;
  const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
  const std::string file = testing::TempDir() + test->test_suite_name() + "-" + test->name() + ".cards";
  std::ofstream(file) << text;
  EXPECT_EQ(connectunit(unit, file, Opening::read), 0);
  return unit;
}

// What the reader makes of the file must end the process, with this message on the screen.
template <class Reader>
void expectstop(const std::string& text, const Reader& reader, const std::string& message)
{
  SCOPED_TRACE(text);
  stops::expectstop([&] { reader(open(text)); }, message);
}

} // namespace surface::cards
