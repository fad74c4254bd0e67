// What a test finds in a log file.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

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

} // namespace surface::logs
