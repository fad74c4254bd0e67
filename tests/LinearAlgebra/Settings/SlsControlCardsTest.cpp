/*
 * Feeds solver settings to the card reader as text and checks the resulting control, the return
 * code and the messages. Cards take effect in the order they are read; a plain END gives -2, and
 * input that runs out gives -1. The messenger is shared by the process, so SCREEN_OUTPUT changes
 * more than the control being read.
 */
#include "LinearAlgebra/src/Settings/SlsControlCards.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "tests/support/Cards.h"

using namespace surface;
using namespace surface::slscontrolmodule;

TEST(SlsControlCards, SetTheSolver)
{
  slsmessengermodule::initslsmsg(true, 0);
  // Solver names may be in lower case but keywords may not: "solver pcg" is reported and skipped,
  // which leaves fgmres_ilut with the ids 3 and 2. END_PARAMETERS does not count as END.
  const int unit = cards::open("SOLVER fgmres_ilut\n"
                               "MAX_ITERATIONS 60\n"
                               "STALLED_ITERATIONS 7\n"
                               "MIN_STALLED_ITERATIONS 8 ! the later card wins\n"
                               "ILUT_TOLERANCE 1d-4\n"
                               "RMS_TOLERANCE\t1E-9\n"
                               "FILTER ROW_RMS\n"
                               "solver pcg\n"
                               "PARDISO_PARALLEL_REORDERING on\n"
                               "END_PARAMETERS\n");
  slscontroltype control;
  testing::internal::CaptureStdout();
  EXPECT_EQ(readslscontrol(control, unit), -1);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "WARNING: READSLSControl: Could not find card: solver\n"
            "WARNING: SLSControl: Unexpected end of file reading card: END_PARAMETERS\n");
  EXPECT_EQ(control.matrixsolverid, 3);
  EXPECT_EQ(control.preconditionerid, 2);
  EXPECT_EQ(control.maxiterinner, 60);
  EXPECT_EQ(control.minstallediterinner, 8);
  EXPECT_EQ(control.tolilut, 1e-4);
  EXPECT_EQ(control.resrmstol, 1e-9);
  EXPECT_EQ(control.filtermethodid, 2);
  EXPECT_TRUE(control.filtermatrix);
  EXPECT_TRUE(control.parallelreordering);
}

TEST(SlsControlCards, SilenceTheScreen)
{
  slscontroltype control;
  EXPECT_EQ(readslscontrol(control, cards::open("SCREEN_OUTPUT OFF\nEND")), -2);
  EXPECT_FALSE(slsmessengermodule::slsmsg.writestdout);
}

TEST(SlsControlCardsDeathTest, ErrorsShowWithoutScreenOrLog)
{
  // Both stages are needed: a bad solver name stops the reader, while oversized limits get through
  // it and stop initslsconv.
  const auto setup = [](int unit) {
    slsmessengermodule::initslsmsg(false, 16);
    slscontroltype control;
    readslscontrol(control, unit);
    slsconvtype conv;
    slsconvergencemodule::initslsconv(conv, control, 1, "system");
  };
  cards::expectstop("SOLVER bogus\nEND", setup, "^ERROR: [^\n]*\n$");
  // The first limit is the largest int, which leaves no room for one more. In the second case both
  // limits fit an int, but their product, 4 * 10^18, does not.
  for (const char* limits :
       {"MAX_ITERATIONS 2147483647\nEND", "MAX_ITERATIONS 2000000000\nMAX_ITERATIONS_OUTER 2000000000\nEND"})
    cards::expectstop(limits, setup, "^ERROR: ALLOCATESLSConv: No room for the history of [^\n]*\n$");
}
