// The end of the process, tried in a child.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <unistd.h>

namespace surface::stops {

// The action must end the process with status 1, and with this message on the screen.
template <class Action>
void expectstop(const Action& action, const std::string& message)
{
  const auto run = [&] {
    dup2(STDERR_FILENO, STDOUT_FILENO);                 // where the test looks for the message
    ASSERT_TRUE(std::freopen("/dev/null", "r", stdin)); // nobody is there to press a key
    action();
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(1), message);
}

} // namespace surface::stops
