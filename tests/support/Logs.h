// What a test finds in a log file, and on the screen.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

namespace surface::logs {

inline std::string contents(const std::string& file)
{
  std::ifstream stream(file);
  return {std::istreambuf_iterator<char>(stream), {}};
}

// The name of a file that doesn't exist yet.
inline std::string fresh(const std::string& name)
{
  const std::string file = testing::TempDir() + name;
  std::remove(file.c_str());
  return file;
}

// The errors and warnings that the action prints, line by line.
inline std::vector<std::string> complaintsof(const std::function<void()>& action)
{
  testing::internal::CaptureStdout();
  action();
  std::istringstream output(testing::internal::GetCapturedStdout());
  std::vector<std::string> lines;
  for (std::string line; std::getline(output, line);)
    if (line.starts_with(" ERROR: ") || line.starts_with(" WARNING: ")) lines.push_back(line);
  return lines;
}

} // namespace surface::logs
