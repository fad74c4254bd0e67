// Sediment settings on their own, without a mesh.
#pragma once

#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedParallel.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Setup/SolverControl.h"

#include <gtest/gtest.h>

#include <string>

namespace surface {

// Initialised, with a bed that sorts. The first classes are cohesive.
struct settings : sedcontroltype {
  sedgrainstype grains;
  sedsizetype size;
  sedparalleltype parallel;
  solvercontroltype flow;

  explicit settings(int classes = 3, int cohesive = 0)
  {
    using namespace sedcontrolmodule;
    // Both records need the same number of classes, and before the calls below, which are given
    // the size.
    size.numgrains = grains.numgrains = classes;
    grains.numcohesive = cohesive;
    flow.dt = 10;
    sedparallelmodule::initsedparallel(parallel, size, 1);
    initsedcontrol(*this, size, parallel, flow);
    setsedcontrolupdatebedgradation(*this, true);
    setsedcontrolbedsortingmethodname(*this, "ACTIVE_LAYER");
    setsedcontrolactivelayerthicknessconst(*this, 0.2);
  }
  void check(int maxsedsubcells = 1) { sedcontrolmodule::checksedcontrol(*this, grains, maxsedsubcells); }
};

// What the action writes to the screen.
std::string screen(const auto& action)
{
  // GoogleTest allows one capture of standard output at a time, so the action must not start its
  // own.
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

inline int occurrences(const std::string& text, std::string_view part)
{
  int count = 0;
  // Moves on by one character after a match, so overlapping matches count: "aa" occurs twice in
  // "aaa".
  for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; ++at) ++count;
  return count;
}

inline void expectlines(const std::string& text, std::initializer_list<std::string> lines)
{
  // The added line break ties each text to the end of a line, but it may start anywhere within it.
  // It must occur exactly once.
  for (const std::string& line : lines)
    EXPECT_EQ(occurrences(text, line + "\n"), 1) << line << "\nin\n" << text;
}

} // namespace surface
