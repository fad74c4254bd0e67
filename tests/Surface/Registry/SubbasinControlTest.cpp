/*
 * Checks how the time step is picked from the limits of a subbasin, and how the setters pull a
 * value outside its range back to the nearest end. The first test compares steps exactly, as they
 * must be entries of a list or one of the limits themselves. The second sets values on fresh
 * controls and on the shared array that is looked up by name.
 */
#include "Surface/src/Registry/SubbasinControl.h"
#include "Common/src/Numbers.h"
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::subbasincontrolmodule;

// Two cells 10 ft apart. The speed of their common face allows a time step of 10 / speed.
TEST(SubbasinControl, ChoosesATimeStepFromTheList)
{
  const auto region = regions::flat(meshes::rectangle(2, 1, 10, 10), {0, 0});
  const double still = 0;
  // The step is the largest in the list that neither the longest step nor courant * 10 / speed
  // forbids: a speed of -2 gives 10 / 2 = 5. A hair below 20 still counts as 20, but 19.9 falls to
  // 15. At 25000 the limit of 0.0004 lies below the list, and its least step 0.001 is used.
  const struct {
    double courant, longest, speed, remaining, step;
  } cases[] = {
      {1, 50, still, 1000, 30},      {1, 20, still, 1000, 20},     {1, 19.99999999995, still, 1000, 20},
      {1, 19.9, still, 1000, 15},    {1, 60, -2, 1000, 5},         {1, 60, 25000, 1000, 0.001},
      {1, 10, still, 7.5, 7.5},      {0.01, 3600, still, 1e5, 10}, // a still face counts 0.01 ft/s
      {-1, 45.3, 25000, 1000, 45.3}, {-1, 60, still, 30, 30}};
  for (const auto& [courant, longest, speed, remaining, step] : cases) {
    subbasincontroltype control;
    control.courantmax = courant;
    control.timestepmaxsec = longest;
    region->solver.facevel.fill(1e9); // outer faces don't count
    region->solver.facevel(2) = speed;
    EXPECT_EQ(computesubbasintimestep(control, *region, remaining, largestnumber), step)
        << longest << " s, " << speed << " ft/s";
  }
}

TEST(SubbasinControl, KeepsSettingsInTheirRange)
{
  // The names come as one text cut into pieces of 6 characters, so "South" needs its trailing
  // blank.
  initsubbasincontrolarray(2, "North South ", 6);
  subbasincontroltype& south = *getsubbasincontrol("South");
  EXPECT_EQ(south.idx, 2);
  const auto expectvalues = [](void (*setter)(subbasincontroltype&, double),
                               double subbasincontroltype::*value,
                               std::initializer_list<std::pair<double, double>> cases) {
    for (const auto& [given, kept] : cases) {
      subbasincontroltype control;
      setter(control, given);
      EXPECT_EQ(control.*value, kept) << given;
    }
  };
  expectvalues(setsubbasincontrolimplicitfactor, &subbasincontroltype::theta,
               {{0.3, 0.5}, {2, 1}, {0.6, 0.6}});
  // Zero is raised to 1e-6, but -1 passes unchanged, because it is the setting that switches the
  // limit off.
  expectvalues(setsubbasincontrolmaximumcourant, &subbasincontroltype::courantmax,
               {{0, 1e-6}, {-1, -1}, {1e9, 1e5}});
  expectvalues(setsubbasincontrolmaximumtimestep, &subbasincontroltype::timestepmaxsec,
               {{0, 0.001}, {7200, 3600}});
  expectvalues(setsubbasincontroltolerance, &subbasincontroltype::tolerance, {{1e-9, 1e-5}, {0.5, 0.01}});
  setsubbasincontrolnumberthreads(south, -4);
  EXPECT_EQ(south.numthreads, 1);
  // This setter takes no control and reaches all subbasins, hence the look at both.
  setsubbasinscontrolmaximumiterations(500);
  EXPECT_EQ(south.maxiterations, 100);
  EXPECT_EQ(getsubbasincontrol("North")->maxiterations, 100);
  EXPECT_EQ(getsubbasincontrol("north"), nullptr);
}
