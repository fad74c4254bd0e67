/*
 * Runs blocks of grain cards through readsedgrains and looks at the record, the warnings and the
 * stops that follow. Each text becomes an input unit through cards::open, and the reader fills a
 * sedgrainstype from it. Diameters are given in mm in the lists and held in ft, and dry weights
 * are turned into densities on the way.
 */
#include "Sediment/src/Setup/SedGrainsCards.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "tests/support/Cards.h"

using namespace surface;
using namespace surface::sedgrainsmodule;

TEST(SedGrainsCards, ABlockSetsUpItsClasses)
{
  sedmessengermodule::initsedmsg(true, 0);
  sedgrainstype sedgrains;
  // The cards outside the block must have no effect: TIME_STEP is passed over, and the last
  // DIAMETERS would spoil the sizes checked below. Inside, the nested block belongs to the first
  // class and overrides what the lists gave it, such as 2.7 for 2.6.
  const int unit = cards::open("TIME_STEP 10\n"
                               "BEGIN_GRAIN_CLASSES\n"
                               "  NUMBER_GRAIN_CLASSES 3 ! fine to coarse\n"
                               "  DIAMETERS 0.002 0.03 0.5\n"
                               "  SPECIFIC_GRAVITY 2.6\n"
                               "  COREY_SHAPE_FACTORS 0.5 0.6 0.7\n"
                               "  DRY_WEIGHT_SILT 60\n"
                               "  DRY_DENSITY_SAND_GRAVEL 1500\n"
                               "  COLOUR grey\n"
                               "  BEGIN_GRAIN_CLASS\n"
                               "    NAME 'blue clay'\n"
                               "    DIAMETER 0.00001\n"
                               "    SPECIFIC_GRAVITY 2.7\n"
                               "    TASTE salty\n"
                               "  END_GRAIN_CLASS\n"
                               "  POWERS_ROUNDNESS 4\n"
                               "END_GRAIN_CLASSES\n"
                               "DIAMETERS 1 2 3\n");
  testing::internal::CaptureStdout();
  const int status = readsedgrains(sedgrains, unit);
  // Unknown cards only warn, in the block and in the nested one, and reading goes on behind them.
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "FONT= ORANGE\nWARNING: READSedGrains: Could not find card: COLOUR\n"
            " WARNING: READSedGrainsBlock: Card not found: TASTE\n");
  EXPECT_EQ(status, -1);
  ASSERT_EQ(sedgrains.numgrains, 3);
  EXPECT_TRUE(sedgrains.name(1) == "blue clay");
  EXPECT_EQ(sedgrains.diam(1), 1e-5); // ft here, mm in the list
  EXPECT_NEAR(sedgrains.diam(3), 0.5 / 304.8, 1e-12);
  EXPECT_NEAR(sedgrains.rhosed(1), 2.7 * waterdensity, 1e-12);
  EXPECT_NEAR(sedgrains.rhosed(2), 2.6 * waterdensity, 1e-12);
  EXPECT_EQ(sedgrains.coreyshape(2), 0.6);
  EXPECT_EQ(sedgrains.powersroundness(3), 4);
  // The size picks the card: 0.03 mm is silt and takes the weight of 60, while 0.5 mm is sand and
  // takes 1500 kg/m^3, about 2.91 in the units of the record.
  EXPECT_EQ(sedgrains.rhodry(2), 60 * massperweight);
  EXPECT_NEAR(sedgrains.rhodry(3), 1500 / 515.37882, 1e-4);
  // These cards write the shared defaults as well as the classes, so the values outlast this
  // record.
  EXPECT_EQ(sed_dry_weight_silt_default, 60);
  EXPECT_EQ(sed_powers_roundness_default, 4);
}

TEST(SedGrainsCards, AnotherBlockKeepsWhatItDoesNotSet)
{
  sedgrainstype sedgrains;
  // One call reads both blocks. The second names the same number of classes, so the diameters of
  // the first survive; limits of 4 and 16 mm give class 2 their geometric mean, sqrt(4 * 16) = 8
  // mm.
  const std::string text = "GRAIN_CLASSES_BEGIN\nNUMBER_GRAIN_CLASSES 2\nDIAMETER_LIMITS 1 4 16\nEND\n"
                           "GRAIN_CLASSES_BEGIN\nNUMBER_GRAIN_CLASSES 2\nDRY_WEIGHTS 80 90\nEND\n";
  readsedgrains(sedgrains, cards::open(text));
  EXPECT_NEAR(sedgrains.diam(2), 8 / 304.8, 1e-12);
  EXPECT_EQ(sedgrains.rhodry(2), 90 * massperweight);
}

TEST(SedGrainsCardsDeathTest, RejectsWhatTheRecordCannotHold)
{
  const auto read = [](int unit) {
    sedgrainstype sedgrains;
    readsedgrains(sedgrains, unit);
  };
  // None of the blocks is closed, since the process has to stop before the reader gets that far.
  // In the last case the second nested block is already one more than the single class announced.
  const struct {
    const char *block, *message;
  } cases[] = {{"DIAMETERS 1 2\n", "NUMBER_GRAIN_CLASSES must be specified before DIAMETERS\n"},
               {"DRY_WEIGHTS 1 2\n", "must be specified before DRY_DENSITIES\n"},
               {"NUMBER_GRAIN_CLASSES 0\n", "Invalid Card Specification"},
               {"NUMBER_GRAIN_CLASSES 32767\n", "Invalid Card Specification"},
               {"NUMBER_GRAIN_CLASSES 2\nDIAMETERS 1 2 3\n", "Invalid Card Specification"},
               {"NUMBER_GRAIN_CLASSES 1\nBEGIN_GRAIN_CLASS\nEND\nBEGIN_GRAIN_CLASS\n",
                "More classes than NUMBER_GRAIN_CLASSES:            2\n"}};
  for (const auto& [block, message] : cases)
    cards::expectstop(std::string("BEGIN_GRAIN_CLASSES\n") + block, read, message);
}
