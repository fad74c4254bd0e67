/*
 * Feeds card text to readsedcontrol and compares the stored settings with expected numbers, mostly
 * after a change of units. cards::open turns the text into a unit, and the reader returns whether
 * it stopped at END or at the end of the file. Printed warnings are captured by screen so that
 * they can be counted, while input that must end the process goes through cards::expectstop with a
 * pattern for its message.
 */
#include "Sediment/src/Setup/SedControlCards.h"
#include "InputOutput/src/InputLibraryCards.h"
#include "tests/Sediment/Setup/Settings.h"
#include "tests/support/Cards.h"

#include <cmath>

using namespace surface;
using namespace surface::sedcontrolmodule;

TEST(SedControlCards, ABlockReachesItsSettersInTheirUnits)
{
  settings control;
  // Cleared first because a fresh settings object already has a slope of 32 degrees; without this
  // the tangent below would match even if the card were ignored.
  control.sloperepose = 0;
  const int unit = cards::open("OUTER_ITER_MAX 0\n"
                               "REPOSE_ANGLE 32\n"
                               "CRITICAL_SHIELDS 1 1 1\n"
                               "\"Critical Shear:\" 0.1 0.2 0.3\n"
                               "TOTAL_LOAD_BEGIN\n"
                               "  TRANSPORT_POTENTIAL 'Ackers and White (1973)'\n"
                               "  MAX_CONCENTRATION 1000\n"
                               "  ADAPTATION_TIME 2 min\n"
                               "  ADAPTATION_DEPTH_FACTOR 7\n"
                               "END\n"
                               "mobility_factor 2\n"
                               "END\n");
  const std::string warnings =
      screen([&] { EXPECT_EQ(readsedcontrol(control, unit), inputlibrary::endofblock); });
  // One warning comes from the nested total-load block and one from the outer block; neither stops
  // the reading.
  EXPECT_EQ(occurrences(warnings, "WARNING"), 2);
  expectlines(warnings, {"READSedControlTot: Could not find card: ADAPTATION_DEPTH_FACTOR",
                         "READSedControl: Could not find card: mobility_factor"});
  EXPECT_NEAR(control.sloperepose, 0.6248693519, 1e-10);
  // The card gives pascals and the setting holds pounds per square foot, so 0.1 becomes
  // 0.002088543.
  for (int k = 1; k <= 3; ++k) EXPECT_NEAR(control.taucruser(k), k * 0.002088543, 1e-8);
  // The shear card follows the Shields card and displaces its values, so the later of the two
  // decides.
  EXPECT_FALSE(control.thetacruser.allocated());
  EXPECT_EQ(control.tranpottotwetmethodid, tranpot::ackerswhite);
  EXPECT_NEAR(control.trancontroltot.maxstate(3), 0.00194032, 1e-8);
  EXPECT_EQ(control.adapttimetot, 120);
  EXPECT_EQ(control.adapttotmethodid, adapttot::time);
  control.check();
  EXPECT_EQ(control.maxouteriter, 1);
  EXPECT_EQ(control.incipmotionnoncohmethodid, incipmotion::shear); // which reads the given values
}

TEST(SedControlCards, ATableComesFromSingleCardsOrFromABlock)
{
  // Both texts must yield the same table. In the first, the later count of 3 and the three
  // concentrations replace the earlier 1 and 5.
  for (const char* text : {"FLOC_TABLE_CONCENTRATION 5\nFLOC_TABLE_NUMBER 1\nFLOC_TABLE_NUMBER 3\n"
                           "FLOC_TABLE_CONCENTRATION 0 1 2\nFLOC_CURVE_FALL_VELOCITY 1 3.048 3.048\nEND\n",
                           "FLOCCULATION_TABLE_BEGIN\nNUMBER 1\nNUMBER 3\n"
                           "CONCENTRATIONS 0 1 2\nFALL_VELOCITY 1 3.048 3.048\nEND\nEND\n"}) {
    settings control;
    readsedcontrol(control, cards::open(text));
    EXPECT_EQ(control.fallvelflocmethodid, fallvelfloc::table);
    ASSERT_EQ(control.numfloc, 3);
    // Zero has no logarithm, so a concentration of 0 is stored as the logarithm of 1e-20.
    EXPECT_EQ(control.logconcfloc(1), std::log(1e-20));
    EXPECT_NEAR(control.concfloc(2), 0.00194032, 1e-8);
    EXPECT_NEAR(control.logfallvelfloc(3), std::log(0.01), 1e-9);
    // Rows 2 and 3 share the largest fall velocity, and the first of them is kept.
    EXPECT_EQ(control.indmax, 2);
  }
}

TEST(SedControlCards, AFileThatEndsEarlyKeepsWhatWasRead)
{
  settings control;
  const int unit =
      cards::open("CONSOLIDATION_TABLE_BEGIN\nSIZE 2\nTIMES 1 10\nDRY_DENSITIES 32.174 64.348\n");
  const std::string warnings =
      screen([&] { EXPECT_EQ(readsedcontrol(control, unit), inputlibrary::endoffile); });
  // The table reader and the outer reader each report the missing END, yet the table is completed:
  // 10 days become 864000 s.
  EXPECT_EQ(occurrences(warnings, "Unexpected end of file"), 2);
  ASSERT_TRUE(control.calcconsol);
  EXPECT_NEAR(control.logtimetable(2), std::log(864000), 1e-9);
  EXPECT_NEAR(control.logdrydensitytable(2), std::log(2), 1e-5);
}

TEST(SedControlCards, IncompleteTablesEndTheProcess)
{
  const auto run = [](int unit) {
    settings control;
    readsedcontrol(control, unit);
    control.check();
  };
  cards::expectstop("CONSOLIDATION_TABLE_BEGIN\nTIMES 1 10\n", run, "NUMBER card must be first");
  cards::expectstop("CONSOLIDATION_TABLE_BEGIN\nNUMBER 2\nTIMES 1 10\nEND\nEND\n", run,
                    "Consolidation table needs");
  cards::expectstop("FLOC_TABLE_NUMBER 2\nEND\n", run, "Flocculation table needs");
}

TEST(SedControlCards, ACountForWhichThereIsNoMemoryEndsTheProcess)
{
  // One more than a million is the smallest count the message covers. check() is not called here,
  // so the stop has to come from the reading itself.
  for (const char* text : {"FLOC_TABLE_NUMBER 1000001", "FLOCCULATION_TABLE_BEGIN\nNUMBER 1000001",
                           "CONSOLIDATION_TABLE_BEGIN\nNUMBER 1000001", "OUTER_ITERATIONS_MAXIMUM 1000001",
                           "TOTAL_LOAD_BEGIN\nTRANSPORT_BEGIN\nOUTER_ITERATIONS_MAXIMUM 1000001"})
    cards::expectstop(
        text,
        [](int unit) {
          settings control;
          readsedcontrol(control, unit);
        },
        "ERROR: Invalid Card Specification: .* 1000001  More Than a Million");
}
