/*
 * Covers the control of the linear solver: names are translated to ids and back, setters also
 * adjust the switches that depend on a choice, checkslscontrol reconciles the limits, and
 * printslscontrol lists what the chosen solver uses. Setters act on the control they are given,
 * whereas messages go through one shared messenger, which reported turns to the screen before it
 * captures them. Warnings let the run go on; errors end the process and are therefore provoked in
 * death tests.
 */
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "tests/support/Logs.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::slscontrolmodule;

namespace {

// What the linear algebra reports while the test runs.
template <class Action>
std::string reported(const Action& action)
{
  // Unit 0 means that no log is written. The setting is global and stays in force after the helper
  // returns.
  slsmessengermodule::initslsmsg(true, 0);
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

} // namespace

TEST(SlsControl, NamesChooseSolversAndPreconditioners)
{
  // Case does not matter in these names. A suffix picks the preconditioner, so PFGMRES_ILU0 gives
  // 1, but the form in parentheses leaves it at 0. Solver 5 marks the system as symmetric positive
  // definite, and 4 and 7 are the direct solvers.
  const struct {
    const char* name;
    int solver, preconditioner;
    bool isdirect, issymposdef;
  } cases[] = {{"fgmres (ilu0)", 3, 0, false, false},
               {"PFGMRES_ILU0", 3, 1, false, false},
               {"Gauss-Seidel", 1, 0, false, false},
               {"SSOR", 2, 4, false, false},
               {"mkl_pardiso", 4, 0, true, false},
               {"ICCG", 5, 6, false, true},
               {"CG", 5, 0, false, true},
               {"Pardiso", 7, 0, true, false}};
  for (const auto& [name, solver, preconditioner, isdirect, issymposdef] : cases) {
    slscontroltype control;
    setslscontrolmatrixsolvername(control, name);
    EXPECT_EQ(control.matrixsolverid, solver) << name;
    EXPECT_EQ(control.preconditionerid, preconditioner) << name;
    EXPECT_EQ(control.isdirectsolver, isdirect) << name;
    EXPECT_EQ(control.issymposdef, issymposdef) << name;
  }
}

TEST(SlsControl, EveryCanonicalNameReadsBack)
{
  // The id 6 is left out because it has no name: asking for one ends the process, as the death
  // test below expects.
  for (const int id : {1, 2, 3, 4, 5, 7})
    EXPECT_EQ(computeslscontrolmatrixsolverid(computeslscontrolmatrixsolvername(id)), id);
  for (int id = 0; id <= 6; ++id)
    EXPECT_EQ(computeslscontrolpreconditionerid(computeslscontrolpreconditionername(id)), id);
  for (int id = 0; id <= 3; ++id)
    EXPECT_EQ(computeslscontrolmatrixfiltermethodid(computeslscontrolmatrixfiltermethodname(id)), id);
  for (int id = 0; id <= 8; ++id)
    EXPECT_EQ(computeslscontrolmatrixscalingmethodid(computeslscontrolmatrixscalingmethodname(id)), id);
  for (int id = 0; id <= 2; ++id)
    EXPECT_EQ(computeslscontrolmatrixreorderingmethodid(computeslscontrolmatrixreorderingmethodname(id)), id);
}

TEST(SlsControl, SwitchesPreparationsOnAndOff)
{
  slscontroltype control;
  setslscontrolmatrixscalingmethodname(control, "ROW_COL_L2");
  EXPECT_TRUE(control.scalematrix && control.isscalecolumns);
  setslscontrolmatrixfiltermethodname(control, "RMS");
  EXPECT_TRUE(control.filtermatrix);
  // A tolerance of 0 switches the filter off again and is stored as 1e-20 rather than 0.
  setslscontrolmatrixfiltertolerance(control, 0);
  EXPECT_FALSE(control.filtermatrix);
  EXPECT_EQ(control.tolfilt, 1e-20);
  // Unlike solver names, scaling names must match in case. An unknown one gives a warning and
  // clears both flags that ROW_COL_L2 had set.
  EXPECT_EQ(reported([&] { setslscontrolmatrixscalingmethodname(control, "row_l1"); }),
            "WARNING: COMPUTESLSControlMatrixScalingMethodID: Inalid matrix scaling method: row_l1\n");
  EXPECT_FALSE(control.scalematrix || control.isscalecolumns);
  setslscontrolmatrixreorderingmethodname(control, "RCM");
  EXPECT_TRUE(control.reordermatrix);
}

TEST(SlsControl, CheckBringsTheLimitsIntoAgreement)
{
  slscontroltype control;
  // A fresh control has a direct solver, for which both limits of inner iterations come down to 1.
  checkslscontrol(control);
  EXPECT_EQ(control.maxiterinner, 1);
  EXPECT_EQ(control.miniterinner, 1);
  EXPECT_EQ(control.minstallediterinner, 5);

  // Starting afresh drops the limits adjusted above. The minimum for stalling, 5 by default, must
  // then rise to 7, so that it does not lie below the minimum of inner iterations.
  control = {};
  setslscontrolmatrixsolvername(control, "FGMRES");
  setslscontroliterationsmininner(control, 7);
  setslscontrolintervalcheck(control, 5);
  EXPECT_EQ(reported([&] { checkslscontrol(control); }),
            "WARNING: CHECKSLSControl: Interval for Convergence Stats Set to 1 for FGMRES\n");
  EXPECT_EQ(control.intcheckconv, 1);
  EXPECT_EQ(control.minstallediterinner, 7);
}

TEST(SlsControlDeathTest, ContradictionsEndTheProcess)
{
  const std::string file = logs::fresh("sls-control.log");
  slsmessengermodule::initslsmsg(false, 17, file);
  slscontroltype control;
  // The statement runs in a child process, so control stays unchanged here while the child's
  // message still reaches the log file.
  EXPECT_EXIT(setslscontrolmatrixsolvername(control, "flexible GMRES"), testing::ExitedWithCode(1), "");
  EXPECT_EXIT(computeslscontrolmatrixsolvername(6), testing::ExitedWithCode(1), "");
  setslscontrolmatrixsolvername(control, "PCG");
  // A fresh control names ROW_L1 as its scaling method. Scaling rows alone would spoil the
  // symmetry that the conjugate gradient method depends on, so the check rejects it.
  EXPECT_EXIT(checkslscontrol(control), testing::ExitedWithCode(1), "");
  EXPECT_EQ(logs::contents(file),
            "ERROR: COMPUTESLSControlMatrixSolverID: Inalid matrix solver name: flexible GMRES\n"
            "ERROR: COMPUTESLSControlMatrixSolverName: Inalid matrix solver ID:            6\n"
            "CHECKSLSControl: PCG solver requires row and column scaling\n"
            "ERROR: CHECKSLSControl: Invalid martix scaling methodROW_L1\n");
}

TEST(SlsControl, PrintsWhatTheSolverUses)
{
  slscontroltype control;
  // With a direct solver the list goes straight from the name to the three switches, without
  // iterations or tolerances.
  EXPECT_EQ(reported([&] { printslscontrol(control); }), "      Sparse Linear System Solver Control:\n"
                                                         "        Number of Threads:            1\n"
                                                         "        Matrix Solver Name: PARDISO\n"
                                                         "        Reorder Matrix:    OFF\n"
                                                         "        Filter Matrix:    OFF\n"
                                                         "        Scale Matrix:    OFF\n");
  setslscontrolmatrixsolvername(control, "FGMRES_SOR");
  // Setting the method by its id turns the filter on just as setting it by name does, here with
  // the default tolerance.
  setslscontrolmatrixfiltermethodid(control, 3);
  // FGMRES_SOR is reported as two choices, the solver PFGMRES and the preconditioner SOR, and the
  // latter brings two parameters of its own.
  EXPECT_EQ(reported([&] { printslscontrol(control); }),
            "      Sparse Linear System Solver Control:\n"
            "        Number of Threads:            1\n"
            "        Matrix Solver Name: PFGMRES\n"
            "        Iterations:\n"
            "          Minimum Number:            2\n"
            "          Maximum Number:           30\n"
            "          Restart:           10\n"
            "        Minimum Iterations for Stalled Condition:            5\n"
            "        Interval for Convergence Stats:            1\n"
            "        Tolerances:\n"
            "          Divergence:               1.000E-03\n"
            "          Convergence:              1.000E-10\n"
            "          Stalled Relative Change:  1.000E-12\n"
            "          Non-Trivial Solution:     1.000E-25\n"
            "        Convergence Statistic Parameters:\n"
            "          Alpha:  0.000E+00\n"
            "          Beta:   1.000E+00\n"
            "        Preconditioner Name: SOR\n"
            "          Relaxation Coefficient:  1.300E+00\n"
            "          Number of Iterations:           10\n"
            "        Reorder Matrix:    OFF\n"
            "        Filter Matrix:    ON\n"
            "          Method:     ROW_MAX\n"
            "          Tolerance:   1.000E-20\n"
            "        Scale Matrix:    OFF\n");
}
