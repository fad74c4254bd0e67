/*
 * Checks how a solvercontroltype turns its settings into derived numbers and flags. The tests set
 * values through the init functions and read the fields that follow from them. Some follow at
 * once, such as the complement of the implicit factor, while the products of time step, gravity
 * and factor are read after updatesolvercontrol. Two tests print a control to a numbered file unit
 * and compare the whole text, once in feet and once in metres.
 */
#include "Solver/src/Setup/SolverControl.h"
#include "Common/src/FileUnits.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

using namespace surface;
using namespace surface::solvercontrol;

namespace {

// Sends the printout through unit 21 to a file and gives back its text. Overwriting matters
// because two tests share the file name, and the unit is disconnected before reading so that the
// file holds all that was written.
std::string summary(const solvercontroltype& control, bool issi)
{
  const std::string file = testing::TempDir() + "summary-of-control-test.txt";
  connectunit(21, file, Opening::overwrite);
  printcontrol(control, issi, 21);
  disconnectunit(21);
  std::ifstream stream(file);
  return {std::istreambuf_iterator<char>(stream), {}};
}

} // namespace

TEST(SolverControl, TakesTheImplicitFactorAsOneJustBelowIt)
{
  // 0.99995 becomes exactly 1, while 0.9999 is kept as given. The ratio is complement over factor,
  // so 0.5 / 0.5 = 1. A factor of 0 has no such quotient and gets 1 instead of infinity.
  struct {
    double given, kept, complement, ratio;
  } const cases[] = {{0.99995, 1, 0, 0},
                     {0.9999, 0.9999, 1 - 0.9999, (1 - 0.9999) / 0.9999},
                     {0.5, 0.5, 0.5, 1},
                     {0, 0, 1, 1}};
  for (const auto& expected : cases) {
    solvercontroltype control;
    initsolvercontrolcn(control, expected.given);
    EXPECT_EQ(control.cn, expected.kept);
    EXPECT_EQ(control.isfullyimplicit, expected.kept == 1);
    EXPECT_EQ(control.cncomplement, expected.complement);
    EXPECT_EQ(control.cncompcninv, expected.ratio);
  }
}

TEST(SolverControl, ProductsFollowTheSettingsAtTheNextUpdate)
{
  solvercontroltype control;
  initsolvercontroldt(control, 10);
  initsolvercontrolcn(control, 0.75);
  updatesolvercontrol(control);
  // Gravity starts at 32.174 ft/s^2, so a step of 10 gives -321.74. The implicit share is 0.75 *
  // 321.74 = 241.305 and the remaining quarter is 80.435.
  EXPECT_DOUBLE_EQ(control.negdtgrav, -321.74);
  EXPECT_DOUBLE_EQ(control.dtcncomplement, 2.5);
  EXPECT_DOUBLE_EQ(control.gravdtcn, 241.305);
  EXPECT_DOUBLE_EQ(control.gravdtcncomplement, 80.435);
}

TEST(SolverControl, LatitudeGivesCoriolisAndGravity)
{
  solvercontroltype control;
  initsolvercontrollat(control, -30);
  // The Coriolis parameter is twice the rotation rate times the sine of the latitude. At -30
  // degrees the sine is -0.5, which leaves the rate itself with a minus sign for the south.
  EXPECT_NEAR(control.flat, -7.292115855306586e-5, 1e-19); // the earth turns at this rate, 1/s
  initsolvercontrollat(control, 90.5);
  // 90.5 lies beyond the pole, so it is refused and the earlier latitude stays.
  EXPECT_EQ(control.lat, -30);
  initsolvercontrolglat_d(control, 90);
  // Gravity is held in ft/s^2, hence the factor 0.3048.
  EXPECT_NEAR(control.grav * 0.3048, 9.8321849379, 1e-9); // at the pole, m/s2 (WGS 84)
}

TEST(SolverControl, OnlyShallowWaterMixes)
{
  solvercontroltype control;
  initsolvercontrollongmix(control, 5);
  initsolvercontroluseconservativemixing(control, false);
  // One control passes through the three types, so each call has to set both flags anew.
  // Conservative mixing comes on for the Eulerian scheme although it was switched off above.
  for (const int equations : {diffusionwave, shallowwaterlagrangian, shallowwatereulerian}) {
    initsolvercontrolsolvertype(control, equations);
    EXPECT_EQ(control.usemixing, equations != diffusionwave);
    EXPECT_EQ(control.useconservativemixing, equations == shallowwatereulerian);
  }
}

TEST(SolverControl, PrintsItsSummary)
{
  solvercontroltype control;
  control.name = "Upper Basin";
  control.numthreads = 4;
  initsolvercontrolcn(control, 0.6);
  initsolvercontrolusepartialgrid(control, false);
  initsolvercontroltoloutercormaxconv(control, 0.001);
  initsolvercontroltolinnerresmaxconv(control, 0.001);
  // The diffusion wave has no lines on latitude, turbulence or advection, and without a partial
  // grid the threshold line is missing too.
  EXPECT_EQ(summary(control, false), "\n"
                                     " Control Setup: Upper Basin\n"
                                     "   Number of threads:                  4\n"
                                     "   Governing Equations: Diffusion Wave\n"
                                     "   Implicit Weighting Factor:              0.600\n"
                                     "   Gravitational acceleration (ft/s^2):  32.1740\n"
                                     "   Friction Method:  MANNINGS\n"
                                     "   Face Water Level Interpolation Method:  VERLIM\n"
                                     "   Partial Grid Solution:         OFF\n"
                                     "   Maximum number of iterations:    19\n"
                                     "   Outer-loop Max Error Tolerance (ft):   0.00100\n"
                                     "   Inner-loop Max Error Tolerance (ft):   0.00100\n");
}

TEST(SolverControl, PrintsShallowWaterInMetres)
{
  solvercontroltype control;
  initsolvercontrolbaseeddyvis(control, 0.25);
  // This setting is the square of the Smagorinsky coefficient: 0.04 is printed as 0.2000.
  initsolvercontrolhorizmix(control, 0.04);
  initsolvercontrolsolvertype(control, shallowwatereulerian);
  initsolvercontrolgamma(control, 0.02);
  // Lengths held in feet are converted for this printout: 32.174 * 0.3048 gives 9.8066, and a
  // tolerance of 0.01 ft gives 0.003048, rounded to 0.00305. No name was set, so that line ends in
  // a blank.
  EXPECT_EQ(summary(control, true), "\n"
                                    " Control Setup: \n"
                                    "   Number of threads:                  1\n"
                                    "   Governing Equations: Shallow Water\n"
                                    "     Numerical Scheme: Eulerian Method\n"
                                    "   Implicit Weighting Factor:              1.000\n"
                                    "   Gravitational acceleration (m/s^2):    9.8066\n"
                                    "   Latitude (deg):                       0.0000\n"
                                    "   Turbulence:                        ON\n"
                                    "     Formulation:                     CONSERVATIVE\n"
                                    "     Base Eddy Viscosity:               0.2500\n"
                                    "     Longitudinal Mixing Coefficient:   0.0000\n"
                                    "     Transverse Mixing Coefficient:     0.0000\n"
                                    "     Smagorinsky Coefficient:           0.2000\n"
                                    "   Linear Bottom Friction Coefficient:   0.0200\n"
                                    "   Advection:                     ON\n"
                                    "   Cell Velocity Method:          WLS\n"
                                    "   Face Water Level Interpolation Method:  VERLIM\n"
                                    "   Partial Grid Solution:         ON\n"
                                    "     Threshold:   0.4000\n"
                                    "   Maximum number of iterations:    19\n"
                                    "   Outer-loop Max Error Tolerance (m):   0.00305\n"
                                    "   Inner-loop Max Error Tolerance (m):   0.00305\n");
}
