/*
 * Reads solver settings from text cards and checks the values, units and complaints that result.
 * readcontrol starts from a default control, so a setting without a valid card shows its default.
 * Cards within a NON_NEWTONIAN or MATRIX_SOLVER block belong to that block until its own end card.
 * The later tests compare the printed lines as a whole, so an additional warning fails them as
 * well.
 */
#include "Solver/src/Setup/SolverControlCards.h"
#include "tests/support/Cards.h"
#include "tests/support/Logs.h"

#include <numbers>

using namespace surface;

namespace {

solvercontroltype readcontrol(const std::string& text)
{
  solvercontroltype control;
  solvercontrol::readsolvercontrol(control, cards::open(text));
  return control;
}

} // namespace

TEST(SolverControlCards, SetTheFlowSolver)
{
  const solvercontroltype control = readcontrol("SOLVER SWE\n"
                                                "THETA 0.75\n"
                                                "TIME_STEP 0.5 min\n"
                                                "TOLERANCE_INNER 3.048 mm\n"
                                                "TOLERANCE_RMS_INNER 0.002\n"
                                                "LATITUDE 95\n"
                                                "USE_ADVECTION OFF\n"
                                                "MATRIX_SOLVER_BEGIN\n"
                                                "  SOLVER SOR\n"
                                                "END_MATRIX_SOLVER\n"
                                                "LONG_MIX_COEFF 0.5\n"
                                                "END\n"
                                                "THETA 1\n");
  // The card SOLVER SOR stands inside the matrix block, so it sets matrixsolverid and leaves the
  // flow solver alone.
  EXPECT_EQ(control.solvertype, solvercontrol::shallowwaterlagrangian);
  // END stops the reading, so THETA 1 after it has no effect.
  EXPECT_EQ(control.cn, 0.75);
  EXPECT_EQ(control.dt, 30);
  // The tolerance is kept in feet: 3.048 mm are 0.01 ft.
  EXPECT_DOUBLE_EQ(control.tolinnerresmaxconv, 0.01);
  EXPECT_EQ(control.tolinnerresrms, 0.002);
  // A latitude of 95 is out of range and leaves 0.
  EXPECT_EQ(control.lat, 0);
  EXPECT_FALSE(control.useadvection);
  EXPECT_EQ(control.slscontrol.matrixsolverid, 1);
  EXPECT_EQ(control.longmixcoeff, 0.5);
}

TEST(SolverControlCards, ThetaStaysInItsRange)
{
  // Values outside 0.5 to 1 move to the nearer end. The second card is another name for the same
  // setting.
  EXPECT_EQ(readcontrol("THETA 0.2").cn, 0.5);
  EXPECT_EQ(readcontrol("IMPLICIT_FACTOR 7").cn, 1);
}

TEST(SolverControlCards, MudHasItsOwnFriction)
{
  const solvercontroltype mud = readcontrol("NON_NEWTONIAN_BEGIN\n"
                                            "NON_NEWTONIAN_METHOD bingham\n"
                                            "YIELD_STRESS_CONSTANT 0.1 kPa\n"
                                            "GRAIN_DIAMETER 2\n"
                                            "FRICTION_ANGLE 30\n"
                                            "CONCENTRATION_CONSTANT 35 %\n"
                                            "SLOPE_CORRECTIONS off\n"
                                            "END\n");
  EXPECT_EQ(mud.fricmethod, solvercontrol::nonnewtonianfriction);
  EXPECT_EQ(mud.controlnn.nonnewtonstresses, solvercontrolnn::bingham);
  // No card names the yield law; giving a constant yield stress selects it.
  EXPECT_EQ(mud.controlnn.nonnewtonyield, solvercontrolnn::constantyield);
  EXPECT_DOUBLE_EQ(mud.controlnn.yieldstress, 100);
  // A grain diameter without a unit is read in millimetres and kept in metres.
  EXPECT_EQ(mud.controlnn.graindiam, 0.002);
  // The angle is kept as its tangent, and that of 30 degrees is 1 / √3.
  EXPECT_DOUBLE_EQ(mud.controlnn.mucoulomb, 1 / std::numbers::sqrt3);
  EXPECT_DOUBLE_EQ(mud.controlnn.bulkconcvol, 0.35);
  EXPECT_FALSE(mud.controlnn.slopecorrections);

  // A parameter alone doesn't make mud: without a method, the friction stays Manning's.
  const solvercontroltype water = readcontrol("NON_NEWTONIAN_BEGIN\nOBRIEN_BETA 0.3\nEND\n");
  EXPECT_EQ(water.fricmethod, solvercontrol::manningfriction);
}

TEST(SolverControlCards, AMistypedMethodDrawsAWarning)
{
  testing::internal::CaptureStdout();
  const solvercontroltype control = readcontrol("SOLVER swe\n"
                                                "NON_NEWTONIAN_BEGIN\n"
                                                "YIELD_STRESS_METHOD COLOUMB\n"
                                                "END\n");
  // The solver's name must be in capitals, as swe is refused where SWE is taken. Both settings
  // keep their defaults.
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            " WARNING: READSolverControl: Invalid Solver Type: swe\n"
            " WARNING: SETControlNNYieldMethodName: Invalid Yield Stress Method: COLOUMB\n");
  EXPECT_EQ(control.solvertype, solvercontrol::diffusionwave);
  EXPECT_EQ(control.controlnn.yieldmethod, solvercontrolnn::noyield);
}

TEST(SolverControlCards, MudThatIsGivenWronglyDrawsOneLine)
{
  // This line appears when mud is described but no method is given. The card counts, not its
  // value: a concentration of 0.4 equals the default and still draws it, while METHOD NONE states
  // the choice and keeps quiet.
  const std::string clear =
      " WARNING: READSolverControlNN: Without the card METHOD, mud flows as clear water";
  // A share is a fraction unless it has a percent sign, so a bare 30 is refused. The greatest
  // share must also be above 0, which has its own message.
  const std::string share = ": A share by volume is from 0 to below 1, not ";
  const struct {
    std::string cards;
    std::vector<std::string> lines;
  } cases[] = {
      {"YIELD_STRESS_CONSTANT 100\n", {clear}},
      {"CONCENTRATION_CONSTANT 0.4\n", {clear}},
      {"METHOD NONE\nYIELD_STRESS_CONSTANT 100\n", {}},
      {"METHOD BINGHAM\nCONCENTRATION_CONSTANT 30\n", {" ERROR: SETControlNNConcVolConstant" + share + "30"}},
      {"METHOD BINGHAM\nCONCENTRATION_CONSTANT -0.1\n",
       {" ERROR: SETControlNNConcVolConstant" + share + "-0.1"}},
      {"METHOD BINGHAM\nCONCENTRATION_MAXIMUM 1\n",
       {" ERROR: SETControlNNMaximumConcentration" + share + "1"}},
      {"METHOD BINGHAM\nCONCENTRATION_MAXIMUM 0\n",
       {" ERROR: SETControlNNMaximumConcentration: The greatest share by volume is above 0"}}};
  for (const auto& given : cases) {
    solvercontroltype control;
    const auto read = [&] { control = readcontrol("NON_NEWTONIAN_BEGIN\n" + given.cards + "END\n"); };
    EXPECT_EQ(logs::complaintsof(read), given.lines) << given.cards;
    // A refused value leaves the default in place, and reading goes on.
    EXPECT_EQ(control.controlnn.bulkconcvol, 0.4) << given.cards;
    EXPECT_EQ(control.controlnn.concmax, 0.615) << given.cards;
  }
}
