/*
 * Checks what the messengers write, and where. One call of initsedmsg sets up the sediment,
 * transport and linear algebra messengers together, so the tests call all three after it. Output
 * is captured from the screen, read back from the log, or matched at the end of a process.
 */
#include "Sediment/src/Setup/SedMessenger.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "tests/support/Logs.h"
#include "tests/support/Stops.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::sedmessengermodule;
using namespace surface::transportmessengermodule;

TEST(SedMessenger, SetsUpAllMessengersAndColoursWarnings)
{
  const std::string file = logs::fresh("sed-messenger.log");
  // With the screen off, ordinary messages reach the file alone, but warnings still show on the
  // screen, where a FONT line goes before each. The file gets no FONT lines.
  initsedmsg(false, 17, file, 6);
  testing::internal::CaptureStdout();
  messagesedmsgbool("Consolidation:", true);
  messagetranmsggen("transport");
  slsmessengermodule::messageslsmsggen("algebra");
  warningsedmsgint4("cell ", 5);
  warningsedmsggen("plain", false);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "FONT= ORANGE\nWARNING: cell            5\nFONT= ORANGE\nplain\n");
  EXPECT_EQ(logs::contents(file),
            "Consolidation: ON\ntransport\nalgebra\nWARNING: cell            5\nplain\n");
  EXPECT_EQ(tranmsg.msglevel, 6);
  EXPECT_EQ(slsmessengermodule::slsmsg.msglevel, 6);
}

TEST(SedMessenger, ShowsNumbersAsPeopleReadThem)
{
  initsedmsg(true, 0);
  testing::internal::CaptureStdout();
  // Sediment numbers keep four decimals up to 1e5 and turn to exponents above that, for negatives
  // and for tiny values; transport still writes 5e5 plainly.
  for (const double value : {0.0, 12.5, 1e5, 2e5, -3.0, 5e-5}) messagesedmsgdble("", value);
  for (const double value : {0.5, 5e5, 2e6}) messagetranmsgdble("", value);
  messagesedmsgdblearray("", Array1<double>{0.5, 100});
  // One value that needs an exponent puts the whole list into that form.
  messagesedmsgdblearray("", Array1<double>{0.5, -1});
  messagesedmsgdblearray("none", {});
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "      0.00\n     12.5000\n 100000.0000\n 2.000E+05\n-3.000E+00\n 5.000E-05\n"
            "    0.5000\n500000.0000\n 2.000E+06\n"
            "    0.5000  100.0000\n 5.000E-01-1.000E+00\nnone\n");
}

TEST(SedMessengerDeathTest, ErrorsShowOnStandardOutputAndEndTheProcess)
{
  initsedmsg(false, 0);
  // The anchors make sure that nothing else is printed.
  stops::expectstop([] { errorsedmsgint1("class ", 7); }, "^FONT= RED\nERROR: class       7\n$");
  stops::expectstop([] { errortranmsgstr("scheme ", "X"); }, "^ERROR: scheme X\n$");
  stops::expectstop(s2d_solve_is_unstable, "^\n 2D Sediment went unstable\n$");
}
