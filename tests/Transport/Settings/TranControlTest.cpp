/*
 * Checks how transport settings are read, corrected and printed, what the advection and diffusion
 * schemes compute, and when the outer iterations end. checked() takes a control through init, card
 * reading and check, so the tests see the settings as the check leaves them. Iterations builds on
 * it and feeds changed states to the convergence test one iteration at a time. Scheme functions
 * are tested both through the control that selects them and directly.
 */
#include "InputOutput/src/InputLibraryCards.h"
#include "Transport/src/Settings/TranSchemes.h"
#include "tests/support/Cards.h"
#include "tests/support/Transport.h"

namespace surface {
namespace {

using namespace transportcontrol;
using namespace transportconvergence;
using namespace transportschemes;
using transports::output;

trancontroltype checked(const std::string& text, int numstates = 2)
{
  trancontroltype control;
  inittrancontrol(control, numstates, 10, 1, 1, 1, 1e-6, 1e-10, 1, 2, false, 0, 0, 2, 1, 1);
  // END closes the block, and any card that stops the reading earlier fails here.
  EXPECT_EQ(readtrancontrol(control, cards::open(text + "\nEND\n")), inputlibrary::endofblock);
  checktrancontrol(control);
  return control;
}

TEST(TranControl, TheCheckKeepsWhatTheSchemeNeeds)
{
  const struct {
    // Expected after the check. A gradient is kept only where a scheme uses it: koren needs one
    // with the darwish ratio but not without, and SOU always does in these cases. The limiter goes
    // with the gradient. Plain advection needs 1 iteration, deferred corrections more, and a fully
    // explicit step again just 1, even with a minimum of 4 asked for.
    const char* cards;
    int gradient, limiter, iterations;
  } cases[] = {{"ADVECTION_SWEBY_R_METHOD darwish", 0, 0, 1},
               {"ADVECTION_SCHEME koren\nCELL_SLOPE_LIMITER BJ", 0, 0, 3},
               {"ADVECTION_SCHEME koren\nADVECTION_SWEBY_R_METHOD darwish\nCELL_SLOPE_LIMITER BJ", 3, 1, 3},
               {"ADVECTION_SCHEME SOU\nOUTER_ITER_MAX 7", 3, 2, 7},
               {"DIFFUSION_SCHEME wls2", 0, 0, 3},
               {"DIFFUSION_SCHEME wls2\nIMPLICIT_FACTOR 0\nOUTER_ITER_MIN 4", 0, 0, 1}};
  for (const auto& [cards, gradient, limiter, iterations] : cases) {
    SCOPED_TRACE(cards);
    const trancontroltype control = checked(cards);
    EXPECT_EQ(control.cellgradmethodid, gradient);
    EXPECT_EQ(control.calccellgradwet, gradient != 0);
    EXPECT_EQ(control.celllimmethodid, limiter);
    EXPECT_EQ(control.minouteriter, 1);
    EXPECT_EQ(control.maxouteriter, iterations);
    EXPECT_EQ(control.slscontrol.maxiterouter, iterations);
  }
  // With the subcycles forced back from 4 to 1, the substep is the whole time step of 10.
  EXPECT_EQ(output([] { EXPECT_EQ(checked("NUMBER_SUBCYCLES 4").dtsub, 10); }),
            "WARNING: CHECKTranControl: Number of subcycles set to 1\n");
  // A factor of 0.99 still counts as a blend, while 0.995 is taken as fully implicit and leaves no
  // explicit share.
  EXPECT_TRUE(checked("IMPLICIT_FACTOR 0.99").isgeneuler);
  EXPECT_EQ(checked("IMPLICIT_FACTOR 0.995").cncomplement, 0);
}

TEST(TranControl, AChangedSchemeHasTheMethodsThatItNeeds)
{
  const struct {
    const char* scheme;
    int sweby, gradient;
  } changes[] = {{"SOU", nosweby, 3}, {"UPWIND", nosweby, 0}, {"SUPERBEE", darwishsweby, 3}};
  trancontroltype control = checked("ADVECTION_SWEBY_R_METHOD DARWISH");
  // All three changes act on the same control, so SUPERBEE has to get its ratio method back after
  // two schemes that had cleared it.
  for (const auto& [scheme, sweby, gradient] : changes) {
    SCOPED_TRACE(scheme);
    settrancontroladvectionschemename(control, scheme);
    checktrancontrol(control);
    EXPECT_EQ(control.advswebyid, sweby);
    EXPECT_EQ(control.cellgradmethodid, gradient);
    EXPECT_EQ(control.calccellgradwet, gradient != 0);
  }
}

TEST(TranControl, CardsAndPrint)
{
  // The solver block has an END of its own, after which the transport cards go on. A quoted name
  // in the printed form is accepted as a card as well.
  trancontroltype control =
      checked("MIN_STATE 0\nMATRIX_SOLVER_BEGIN\nSOLVER FGMRES\nEND\nMAX_STATES 1 2\nIMPLICIT_FACTOR 0.5\n"
              "\"Advection Scheme:\" Cubista\nDIFFUSION_SCHEME LS\nTOL_OUTER_CORR_RMS -1");
  EXPECT_EQ(control.slscontrol.matrixsolverid, 3);
  settrancontrolunitsall(control, "slug/ft^3", "mg/L", 1000, 0);
  const std::string text = output([&] { printtrancontrol(control); });
  // Limits are printed in output units, so the maximum of 2 for state 2 shows as 2 * 1000. The
  // negative RMS tolerance shows as 0.
  for (const char* lines :
       {"GENERALIZED_EULER\n        Implicit Weighting Factor:     0.5000\n",
        "Advection Scheme: CUBISTA\n        Deferred Correction:  ON\n        Sweby-R Method: SANCHEZ\n",
        "LEAST-SQUARES\n        Deferred Correction:  ON\n        Blending factor:     1.0000\n",
        "\n        2   0.000E+00   2.000E+03  mg/L\n", "Maximum Number of Outer Iterations:            2\n",
        "\n        1   1.000E-03   0.000E+00  mg/L\n"})
    EXPECT_NE(text.find(lines), text.npos) << lines << text;

  const auto read = [&](int unit) { readtrancontrol(control, unit); };
  cards::expectstop("CELL_GRADIENT_METHOD gg\n", read, "Invalid Cell Gradient Method Name: gg");
  cards::expectstop("DIFFUSION_SCHEME off\n", read, "Invalid Diffusion scheme name: off");
  stops::expectstop([] { gettranadvectionschemename(20); }, "Invalid advection scheme ID:      20");
}

TEST(TranSchemes, EachNameHasItsLimiter)
{
  const struct {
    const char* name;
    double athalf, atthree;
  } cases[] = {{"CHARM", 5.0 / 9, 1.875}, {"HARMONIC", 2.0 / 3, 1.5}, {"HCUI", 0.6, 1.8},
               {"HQUICK", 4.0 / 7, 2},    {"KOREN", 2.0 / 3, 2},      {"MINMOD", 0.5, 1},
               {"MUSCL", 0.75, 2},        {"OSHER", 0.5, 2},          {"OSPRE", 9.0 / 14, 18.0 / 13},
               {"SMART", 0.625, 2.5},     {"SUPERBEE", 1, 2},         {"UMIST", 0.625, 1.5},
               {"VANALBADA", 0.6, 1.2},   {"WACEB", 0.625, 2},        {"CUBISTA", 0.625, 1.5}};
  for (const auto& [name, athalf, atthree] : cases) {
    trancontroltype control;
    settrancontroladvectionschemename(control, name);
    // Every limiter is 0 for a ratio of 0 or less and 1 at a ratio of 1; the table holds only the
    // two points where they differ.
    for (const auto& [r, expected] : {std::pair{-3.0, 0.0}, {0, 0}, {0.5, athalf}, {1, 1}, {3, atthree}})
      EXPECT_NEAR(control.fluxlimscheme(r), expected, 1e-8) << name << ' ' << r;
  }
}

TEST(TranSchemes, TheFlowTakesItsShareOfDiffusion)
{
  const struct {
    const char* name;
    double (&whole)(double, double);
    // The part of the diffusion that remains at this ratio of flow to diffusion. Hybrid leaves 1 -
    // 0.5 * 1 = 0.5 and power law (1 - 0.1 * 5)^5 = 0.03125, both cut off at 0. The exponential
    // form would be 0 / 0 at a ratio of 0, where 1 is due.
    double peclet, share;
  } cases[] = {{"UPWIND", coef_upwind, 5, 1},
               {"HYBRID", coef_hybrid, 1, 0.5},
               {"HYBRID", coef_hybrid, 3, 0},
               {"POWERLAW", coef_powerlaw, 5, 0.03125},
               {"POWERLAW", coef_powerlaw, 30, 0},
               {"EXPONENTIAL", coef_exponential, 0, 1},
               {"EXPONENTIAL", coef_exponential, 1e-14, 1},
               {"EXPONENTIAL", coef_exponential, 9, 1 / std::expm1(1)}};
  for (const auto& [name, whole, peclet, share] : cases) {
    const trancontroltype control =
        checked(std::string("DIFFUSION_SCHEME CENTRAL\nADVECTION_SCHEME ") + name);
    // The diffusion is 2, so this flow gives the wanted ratio. Negative, it runs into the cell and
    // adds to the coefficient in full: hybrid at 1 gives 2 * 0.5 + 2 = 3. Positive, it adds
    // nothing and only the 1 is left.
    const double inflow = 2 * peclet;
    EXPECT_NEAR(control.coeffscheme(2 * control.lambdascheme(2, -inflow), -inflow), 2 * share + inflow, 1e-7)
        << name;
    EXPECT_NEAR(whole(2, inflow), 2 * share, 1e-7) << name;
  }
}

TEST(TranSchemes, LimitersOfValuesAndSlopes)
{
  for (const auto gamma : {gamma_gamma, gamma_cubista, gamma_alvsmart, gamma_hoab}) {
    // Values at which one branch of a limiter may hand over to the next; a jump there would exceed
    // the tolerance.
    for (const double joint : {1.0 / 6, 0.25, 0.375, 0.5, 0.75})
      EXPECT_NEAR(gamma(joint - 1e-7), gamma(joint + 1e-7), 1e-5);
    EXPECT_EQ(gamma(0.5), 1);
    EXPECT_EQ(gamma(1.01), 0);
  }
  EXPECT_EQ(limslope_superbee(-1, -3), -2);
  EXPECT_EQ(limslope_dbleminmod(1, 2), 1.5);
  EXPECT_EQ(limslope_vanleer(1, -1), 0);
  // These equal the flux limiter times 2 / (1 + r): van Leer has 1.5 at 3, and 1.5 * 2 / 4 = 0.75.
  EXPECT_DOUBLE_EQ(slopelim_vanleer(3), 0.75);
  EXPECT_DOUBLE_EQ(slopelim_vanalbada(3), 0.6);
  EXPECT_DOUBLE_EQ(slopelim_muscl(7), 0.5);
  EXPECT_EQ(slopelim_minmod(-5), 0);
}

// Three states in four cells, of which the last is dry.
struct Iterations {
  trancontroltype control;
  tranconvtype conv;
  Array2<double> states{4, 3};
  // Given to inittranconv in the constructor and raised before each evaluation, so the first one
  // runs as iteration 1.
  int count = 0;

  explicit Iterations(const std::string& cards) : control(checked(cards, 3))
  {
    inittranconv(conv, control, 1, "Elm Creek ", Array1<Text<16>>{"Clay", "Silt", "Sand"}, 4, 4, count);
    resettranconv(conv, control, states);
  }
  int next()
  {
    ++count;
    // The volumes make cell 4 dry, so that changes in it should not hold up convergence.
    computetranconv(conv, control, states, Array1<double>{1, 1, 1, 0});
    return conv.statusouterall;
  }
};

TEST(TranConv, IterationsEndWhenTheWetCellsRest)
{
  Iterations run("OUTER_ITER_MAX 5");
  EXPECT_TRUE(run.conv.slsconv(2).name == "Elm Creek - Silt");
  settrancontrolunitsall(run.control, "", "mg/L", 1000, 0);
  // Two equal corrections, of which the first cell, 2, is reported. In output units the largest is
  // 2e-6 * 1000, and the RMS is sqrt(2 * (2e-6)^2 / 4) * 1000 = 1.414E-03, taken over all four
  // cells. The 9 in dry cell 4 is left out.
  run.states(2, 3) = run.states(3, 3) = 2e-6;
  run.states(4, 1) = 9;
  EXPECT_EQ(run.next(), outeriterating);
  double correction;
  int cell, state;
  gettranconvmaxlastoutercormaxabs(run.conv, run.control, correction, cell, state);
  EXPECT_EQ(std::tuple(correction, cell, state), std::tuple(2e-6 * 1000, 2, 3));
  EXPECT_TRUE(output([&] {
                statustranconv(run.conv, run.control);
              }).ends_with("\n       0     3     2.000E-03(     2)    1.414E-03      mg/L     Iterating\n"));
  // No state has changed since the last call, so all corrections are 0.
  EXPECT_EQ(run.next(), outerconverged);
}

TEST(TranConv, TheLastRowServesAllLaterIterations)
{
  Iterations run("OUTER_ITER_MIN 5\nOUTER_ITER_MAX 2");
  for (const int expected : {outeriterating, outerconverged, outerconverged, outerconverged}) {
    // A correction of 1 never meets the tolerance, so only the limit of 2 iterations ends the run;
    // the one state is then marked to continue while the whole counts as converged.
    run.states(1, 1) += 1;
    EXPECT_EQ(run.next(), expected);
  }
  EXPECT_EQ(copytranconvstatusouterlastone(run.conv), outercontinue);
  EXPECT_NE(output([&] { statustranconv(run.conv, run.control); }).find("Continue"), std::string::npos);

  run.states.row(1).fill(-1);
  run.states(1, 2) = 1e21;
  // One divergent state makes the whole result divergent, while the other states keep a status of
  // their own.
  EXPECT_EQ(run.next(), outerdivergent);
  for (const auto& [state, status] : {std::pair{1, outercontinue}, {2, outerdivergent}, {3, outeriterating}})
    EXPECT_EQ(copytranconvstatusouterlaststate(run.conv, state), status);

  deallocatetranconv(run.conv);
  stops::expectstop([&] { checktranconv(run.conv, run.control); }, "Transport convergence not initialized");
}

} // namespace
} // namespace surface
