// The settings of the flow, as the log shows them.
#include "Common/src/Factors.h"
#include "Common/src/FileUnits.h"
#include "Common/src/Format.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "Solver/src/Setup/SolverControl.h"

#include <array>
#include <cmath>
#include <string>

namespace surface::solvercontrol {

namespace {

// The position is the meaning: method 1 is the first name, so cellvelmethod 2 shows as PEROT_UH. A
// new name belongs at the place of its number, or the log would name the wrong method.
constexpr std::array<std::string_view, 3> cellvelocities{"PEROT", "PEROT_UH", "WLS"};
// Numbered from 1 in the same way, so faceinterpmethod 4 shows as VERLIM.
constexpr std::array<std::string_view, 6> facelevels{"AVERAGE", "MAX",    "UPWIND",
                                                     "VERLIM",  "PALORI", "VERLIM_AVERAGE"};

// Binds the output unit to a few line formats, so that the functions below choose only labels and
// values.
struct Summary {
  int fileunit;
  void line(std::string_view label, std::string_view value = {}) const
  {
    writeline(fileunit, std::string(label).append(value));
  }
  void number(std::string_view label, double value) const { line(label, decimal(value, 8, 4)); }
  void onoff(std::string_view label, bool on) const { line(label, on ? "ON" : "OFF"); }
  // A method that has no name gets no line.
  template <std::size_t n>
  void method(std::string_view label, const std::array<std::string_view, n>& names, int id) const
  {
    // The numbers start at 1 and the array at 0. With six names, 0 and 7 both fail the test, which
    // also keeps the index within the array.
    if (id >= 1 && id <= int(n)) line(label, names[id - 1]);
  }
};

// Diffusion wave gets one line, and the two shallow water solvers get a second one for their
// scheme. Any other solver type prints nothing here.
void printequations(const solvercontroltype& control, Summary summary)
{
  if (control.solvertype == diffusionwave) summary.line("   Governing Equations: Diffusion Wave");
  if (control.solvertype != shallowwaterlagrangian && control.solvertype != shallowwatereulerian) return;
  summary.line("   Governing Equations: Shallow Water");
  summary.line("     Numerical Scheme: ",
               control.solvertype == shallowwatereulerian ? "Eulerian Method" : "Eulerian-Lagrangian Method");
}

void printturbulence(const solvercontroltype& control, Summary summary)
{
  // The same test as in printequations: rotation and mixing are shown for the shallow water
  // solvers only, so a diffusion wave log has not even the latitude.
  if (control.solvertype != shallowwaterlagrangian && control.solvertype != shallowwatereulerian) return;
  // No real latitude exceeds 90 degrees, so a larger value gets no line.
  if (control.lat <= 90) summary.number("   Latitude (deg):                     ", control.lat);
  summary.onoff("   Turbulence:                        ", control.usemixing);
  // The coefficients are listed only when mixing is on, so that the log shows none that have no
  // effect.
  if (!control.usemixing) return;
  summary.line("     Formulation:                     ",
               control.useconservativemixing ? "CONSERVATIVE" : "NONCONSERVATIVE");
  summary.number("     Base Eddy Viscosity:             ", control.baseeddyvis);
  summary.number("     Longitudinal Mixing Coefficient: ", control.longmixcoeff);
  summary.number("     Transverse Mixing Coefficient:   ", control.tranmixcoeff);
  // The control holds the square of the coefficient, so a stored 0.04 shows as 0.2.
  summary.number("     Smagorinsky Coefficient:         ", std::sqrt(control.horizmixcoeff));
}

// The mud settings choose their own output unit and do not follow the one in summary. They are
// held in SI units, unlike the values of this file, so there issi means no conversion, while here
// it means one.
void printfriction(const solvercontroltype& control, bool issi, Summary summary)
{
  if (control.fricmethod == manningfriction) summary.line("   Friction Method:  MANNINGS");
  if (control.fricmethod == linearfriction)
    summary.number("   Linear Bottom Friction Coefficient: ", control.gamma);
  if (control.fricmethod == nonnewtonianfriction)
    solvercontrolnn::printsolvercontrolnn(control.controlnn, issi);
}

void printpartialgrid(const solvercontroltype& control, Summary summary)
{
  summary.onoff("   Partial Grid Solution:         ", control.usepartialgrid);
  // Each family of solvers has its own threshold. The one shown is for diffusion wave if that is
  // the solver, and otherwise the one for shallow water.
  if (control.usepartialgrid)
    summary.number("     Threshold: ", control.solvertype == diffusionwave ? control.thresholdfractiondw
                                                                           : control.thresholdfractionsv);
}

void printtolerances(const solvercontroltype& control, bool issi, Summary summary)
{
  const std::string_view unit = issi ? "(m): " : "(ft): ";
  // The tolerances are held in feet. In SI units 0.01 ft shows as 0.00305 m, and in US units the
  // factor 1 leaves the number as it is.
  const double factor = issi ? metresperfoot : 1;
  // Joins the unit to the label, so that number and unit change together for both tolerances.
  const auto tolerance = [&](std::string_view label, double value) {
    summary.line(std::string(label).append(unit), decimal(value * factor, 9, 5));
  };
  tolerance("   Outer-loop Max Error Tolerance ", control.toloutercormaxconv);
  tolerance("   Inner-loop Max Error Tolerance ", control.tolinnerresmaxconv);
}

} // namespace

// Goes from the general settings to the equations, the physics, the methods and at last the
// iterations and the linear solver. Blocks that do not apply to the solver type drop out, so the
// number of lines varies.
void printcontrol(const solvercontroltype& control, bool issi, int fileunit)
{
  const Summary summary{fileunit};
  summary.line("");
  summary.line(" Control Setup: ", control.name);
  summary.line("   Number of threads:              ", integer(control.numthreads, 5));
  printequations(control, summary);
  summary.line("   Implicit Weighting Factor:           ", decimal(control.cn, 8, 3));
  // Held in ft/s^2: 32.2 shows as about 9.8146 m/s^2.
  if (issi)
    summary.number("   Gravitational acceleration (m/s^2):  ", control.grav * metresperfoot);
  else
    summary.number("   Gravitational acceleration (ft/s^2): ", control.grav);
  printturbulence(control, summary);
  printfriction(control, issi, summary);
  // The diffusion wave equations have no advection term, so the setting would mean nothing there.
  if (control.solvertype != diffusionwave)
    summary.onoff("   Advection:                     ", control.useadvection);
  // Shown for the Eulerian scheme only, and even then a number without a name gives no line.
  if (control.solvertype == shallowwatereulerian)
    summary.method("   Cell Velocity Method:          ", cellvelocities, control.cellvelmethod);
  summary.method("   Face Water Level Interpolation Method:  ", facelevels, control.faceinterpmethod);
  printpartialgrid(control, summary);
  // The last of the iterations only tests.
  summary.line("   Maximum number of iterations: ", integer(control.maxiter - 1LL, 5));
  printtolerances(control, issi, summary);
  // Only a positive RMS tolerance is reported. This line and the settings of the linear solver go
  // through the messenger and printer of that library, which are not given fileunit.
  if (control.tolinnerresrms > 0)
    slsmessengermodule::messageslsmsgdble("   RMS Error Inner Tolerance: ", control.tolinnerresrms);
  slscontrolmodule::printslscontrol(control.slscontrol);
}

} // namespace surface::solvercontrol
