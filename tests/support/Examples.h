// Tables of worked numbers.
#pragma once

#include <gtest/gtest.h>

#include <vector>

struct example {
  const char* name;
  double value;
  double expected;
};

// The tolerance is relative.
inline void expectall(const std::vector<example>& examples, double tolerance = 5e-7)
{
  for (const auto& [name, value, expected] : examples)
    EXPECT_NEAR(value, expected, tolerance * std::abs(expected)) << name;
}
