/*
 * Checks where messages go and how they are laid out. initslsmsg sets one shared messenger with a
 * screen switch, a log unit and a file; later calls write through it, and an error also ends the
 * process. Reading the file back shows what was appended, cut or lost.
 */
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "Common/src/Log.h"
#include "tests/support/Logs.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::slsmessengermodule;

TEST(SlsMessengerDeathTest, WritesToTheLogAloneAndEndsTheProcessAfterAnError)
{
  const std::string file = logs::fresh("sls-messenger.log");
  initslsmsg(false, 17, file);
  testing::internal::CaptureStdout();
  messageslsmsgint4("Cells: ", 1234567);
  messageslsmsgint8("Cells: ", 1234567);
  warningslsmsgdble("r=", 0.001);
  // An exponent of three digits takes the place of the letter E, as in Fortran output: -2.000-100.
  messageslsmsgdblearray("r=", Array1<double>{1, -2e-100});
  // noteslsmsg takes no text and reports what the shared msg holds.
  slsmsg.msg = "composed elsewhere";
  noteslsmsg();
  // Text is cut to 256 characters.
  messageslsmsggen(std::string(300, 'x'));
  EXPECT_EXIT(errorslsmsgstr("no ", "way  "), testing::ExitedWithCode(1), "");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
  EXPECT_EQ(logs::contents(file), "Cells:      1234567\n"
                                  "Cells:                 1234567\n"
                                  "WARNING: r= 1.000E-03\n"
                                  "r= 1.000E+00-2.000-100\n"
                                  "NOTE: composed elsewhere\n" +
                                      std::string(256, 'x') + "\nERROR: no way\n");
  EXPECT_FALSE(isconnected(17));
}

TEST(SlsMessenger, JoinsALogThatSomebodyKeepsOpen)
{
  const std::string file = logs::fresh("sls-messenger-open.log");
  ASSERT_EQ(connectlog(18, file), 0);
  logline(18, "banner");
  // The file is already open on unit 18, so lines must join it there, after the banner, and leave
  // that unit connected.
  initslsmsg(false, 19, file);
  messageslsmsggen("line");
  EXPECT_TRUE(isconnected(18));
  initslsmsg(false, 0, file);
  messageslsmsggen("lost");
  EXPECT_EQ(logs::contents(file), " banner\nline\n");
  disconnectunit(18);
}

TEST(SlsMessenger, EmptiesTheLogOfAnOlderRunAndReportsAFailure)
{
  const std::string file = logs::fresh("sls-messenger-old.log");
  std::ofstream(file) << "older run\n";
  // The first call empties the older content, but the second must not wipe the line written since.
  for (const char* line : {"first", "second"}) {
    initslsmsg(false, 17, file);
    messageslsmsggen(line);
    EXPECT_EQ(slsmsg.ierr, 0);
  }
  EXPECT_EQ(logs::contents(file), "first\nsecond\n");
  // The directory does not exist; the failure shows in ierr and does not end the process.
  initslsmsg(false, 17, testing::TempDir() + "missing/x.log");
  messageslsmsggen("line");
  EXPECT_NE(slsmsg.ierr, 0);
}
