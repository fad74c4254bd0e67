/*
 * Checks how the outer iterations of the sediment solver are judged and reported. The fixture
 * pairs one control with one convergence record; after() plants a change and a transport status in
 * the record, runs computesedconv and returns the verdict. Control flags and the separate bed and
 * suspended statuses are set by the tests beforehand and hold from one call of after() to the
 * next. The last test reads the message and the table made from the same record.
 */
#include "Sediment/src/Setup/SedConvergence.h"
#include "tests/Sediment/Setup/Settings.h"

using namespace surface;
using namespace surface::sedconvmodule;
using namespace surface::sedstatus;

namespace {

// Two classes, and from two to four iterations.
struct SedConvergence : testing::Test {
  settings control{2};
  sedconvtype conv;

  SedConvergence()
  {
    control.minouteriter = 2;
    control.maxouteriter = 4;
    initsedconv(conv, control, 1, "Elm Creek", Array1<Text<32>>{"fine", "coarse"}, 9, 9);
  }

  // The status after an iteration in which the first class has changed by so much, in cell 8.
  int after(int iteration, double change, int transport = converged, int hardcells = 0)
  {
    resetsedconv(conv);
    conv.iterouter = iteration;
    conv.errf1(iteration) = conv.errfk1(iteration, 1) = change;
    conv.cellmaxerrfk1(iteration, 1) = 8;
    conv.tranconvtot.statusouterall = transport;
    computesedconv(conv, control, hardcells);
    return conv.status;
  }
};

} // namespace

TEST_F(SedConvergence, TheBedIsJudgedByItsChangeAndTheIteration)
{
  // Iterations 1, 2 and 4 stand for below the minimum, between the limits and at the maximum. A
  // change of 0.95 diverges only in between, while 1.05 diverges at once, even in iteration 1 and
  // in the last.
  const struct {
    double change;
    int early, between, last;
  } cases[] = {{0, iterating, converged, converged},
               {0.01, iterating, iterating, continuing},
               {0.95, iterating, divergent, continuing},
               {1.05, divergent, divergent, divergent}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.change);
    EXPECT_EQ(after(1, c.change), c.early);
    EXPECT_EQ(after(2, c.change), c.between);
    EXPECT_EQ(after(4, c.change), c.last);
  }
}

TEST_F(SedConvergence, TheTransportIsAskedOnlyWhereSomethingActsBackOnIt)
{
  EXPECT_EQ(after(2, 0, divergent), divergent);
  control.updatebedgradation = false;
  // With gradation off, iteration 1 converges although the minimum is 2 and the transport still
  // iterates; three hard cells bring the transport back into the verdict.
  EXPECT_EQ(after(1, 0, iterating), converged);
  EXPECT_EQ(after(1, 0, iterating, 3), iterating);

  control.sedtranmodel = tranmodel::bedsuspended;
  sedcontrolmodule::updatesedcontrol(control);
  // after() sets the total status alone, so the divergent verdict comes from these two, where
  // divergent outranks continuing.
  conv.tranconvbed.statusouterall = divergent;
  conv.tranconvsus.statusouterall = continuing;
  EXPECT_EQ(after(1, 0, converged, 3), divergent);
}

TEST_F(SedConvergence, TheLastRowEndsTheIterations)
{
  control.maxouteriter = 1;
  control.trancontroltot.advdefcor = true;
  checksedconv(conv, control);
  EXPECT_EQ(after(1, 0, iterating), continuing);
}

TEST_F(SedConvergence, ReportsNameTheWorstClassAndItsCell)
{
  control.updatebedelevation = true;
  const auto table = [&](int subcells) { return screen([&] { statussedconvbed(conv, control, subcells); }); };
  std::string message = "as it was";
  messagesedconv(conv, control, message);
  EXPECT_EQ(message, "as it was");
  EXPECT_EQ(occurrences(table(1), "\n"), 2);

  // Reports count from zero and in percent: iteration 4 shows as 3, cell 8 as 7, class 2 as 1, and
  // 0.01234 as 1.2340.
  after(4, 0.01234);
  conv.grainmaxerrfk1(4) = 2; // not every way of sorting keeps this
  messagesedconv(conv, control, message);
  EXPECT_EQ(message,
            "2D Sediment: Max iterations:  Active layer max % error:  1.2340 at cell      7 and grain  1");
  expectlines(table(1), {"        3      1     1.234E+00(     7)   Continue"});
  expectlines(table(2), {"        3      2     0.000E+00(     0,       0)  Converged"});
}
