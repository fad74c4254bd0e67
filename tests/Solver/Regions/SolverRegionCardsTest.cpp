/*
 * Reads input text with blocks for regions and checks that the settings in a block reach the
 * region it means. A NAME inside the block picks the region; without one, the outcome depends on
 * the block before and on how many regions there are.
 */
#include "Solver/src/Regions/SolverRegionCards.h"
#include "tests/support/Cards.h"

using namespace surface;

TEST(SolverRegionCards, GoToTheRegionThatTheyName)
{
  solvermultipletype solvermulti;
  solvermultiple2d::allocatemultiplegeometries(solvermulti, 2);
  solvermulti.solverregions(1).name = "Upper";
  solvermulti.solverregions(2).name = "Lower Basin";
  // The second block has no name and goes on with Lower Basin, the region of the block before. The
  // extra END is passed over, BEGIN_REGION works like REGION_BEGIN, and the text may stop inside a
  // block.
  const std::string text = "TITLE of the project\n"
                           "REGION_BEGIN\n"
                           "  NAME 'Lower Basin'\n"
                           "  CONTROL_BEGIN\n"
                           "    TIME_STEP 5\n"
                           "  END\n"
                           "END\n"
                           "REGION_BEGIN\n"
                           "  CONTROL_BEGIN\n"
                           "    THETA 0.6\n"
                           "  END\n"
                           "END\n"
                           "END\n"
                           "BEGIN_REGION\n"
                           "  NAME Upper\n"
                           "  CONTROL_BEGIN\n"
                           "    TIME_STEP 7\n";
  EXPECT_EQ(solvermultiple2d::readmultiple(solvermulti, cards::open(text)), -1);
  EXPECT_EQ(solvermulti.solverregions(1).control.dt, 7);
  // The THETA of the nameless block must not land in the first region.
  EXPECT_EQ(solvermulti.solverregions(1).control.cn, 1);
  EXPECT_EQ(solvermulti.solverregions(2).control.dt, 5);
  EXPECT_EQ(solvermulti.solverregions(2).control.cn, 0.6);
}

TEST(SolverRegionCardsDeathTest, NeedANameAmongSeveralRegions)
{
  solvermultipletype solvermulti;
  const auto read = [&](int unit) { solvermultiple2d::readmultiple(solvermulti, unit); };
  const std::string text = "REGION_BEGIN\nCONTROL_BEGIN\nTIME_STEP 5\nEND\nEND\n";
  solvermultiple2d::allocatemultiplegeometries(solvermulti, 2);
  cards::expectstop(text, read, " WARNING: READRegionArray: Solver 2D region name not specified\n");
  // A name that fits no region is treated like a missing one.
  cards::expectstop("REGION_BEGIN\nNAME Uper\nCONTROL_BEGIN\n", read, "region name not specified\n");
  // With a single region there is no doubt which is meant, so the text that failed above is now
  // accepted.
  solvermultiple2d::allocatemultiplegeometries(solvermulti, 1);
  read(cards::open(text));
  EXPECT_EQ(solvermulti.solverregions(1).control.dt, 5);
}
