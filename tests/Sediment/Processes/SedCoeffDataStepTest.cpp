/*
 * Exercises the sediment coefficients through a whole step, on small basins of water with a dry
 * half. Typically a test builds a basin, changes the control or the coefficients through their
 * setters, runs the check, which fills in, corrects or releases what was given, and then steps the
 * flow together with the transport. The results are read from the coefficient record that the
 * basin owns. Several tests alter settings after the check, because the next step has to cope with
 * them without a second check.
 */
#include "Sediment/src/Processes/SedCoeffDataStep.h"

#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Processes/SedCoeffDataResults.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "tests/support/Sediment.h"
#include "tests/support/Stops.h"

using namespace surface;
using namespace sedcoeffdatamodule;
using namespace sedcontrolmodule;

namespace {

using numbers = std::vector<double>;

// Cells of 10 ft whose water runs out at the left end. The upper half of them is dry.
std::unique_ptr<sediment::basin> shore(int nx, int ny, const sediment::options& options = {})
{
  numbers beds, levels;
  for (int j = 0; j < ny; ++j)
    for (int i = 0; i < nx; ++i) {
      // With nx = 4 the first row has beds at 0, 0.099, 5 and 6 and levels at 1, 1.01, 5 and 6. So
      // cells 1 and 2 hold about a foot of water, while 3 and 4 have their level on the bed and
      // are dry. The tests below rely on this split.
      beds.push_back(2 * i < nx ? 0.1 * std::sin(1.7 * i + 2.3 * j) : 3 + i);
      levels.push_back(std::max(beds.back(), 1 + 0.01 * i));
    }
  auto flow = regions::flat(meshes::rectangle(nx, ny, 10, 10), beds);
  regions::start(*flow, levels);
  hydraulicsetup::sethydraulicsextbdryfgrad(flow->setup, Array1<int>{regions::edgecell(*flow, 0, 5)});
  flow->setup.cellextbdryfgradval.fill(-0.001);
  return sediment::build(std::move(flow), options);
}

const sediment::options twosands = {.diameters = {0.25, 1}}, clayandsand = {.diameters = {0.002, 0.25}};

// The messenger is initialised before the capture begins, so the returned text holds just what the
// check itself prints.
std::string outputofcheck(sediment::basin& basin)
{
  sedmessengermodule::initsedmsg(true, 0);
  testing::internal::CaptureStdout();
  sediment::check(basin);
  return testing::internal::GetCapturedStdout();
}

// Cell 3 is dry in the first step and wet in the second, so a value kept from the first call would
// be missing or stale for it.
TEST(SedCoeffDataStep, ACellThatGetsWetLaterIsUpToDate)
{
  const auto basin = shore(4, 1, twosands);
  sedcoeffdatatype& coeff = basin->coeff;
  sedgrainsmodule::setsedgrainsdiameterlimitsall(basin->grains, Array1<double>{0.001, 0.002, 0.004});
  sedgrainsmodule::checksedgrains(basin->grains);
  setsedcontrolupdatebedgradation(basin->control, false);
  sediment::check(*basin);
  const auto step = [&] {
    sediment::step(*basin, 1);
    updatesedcoeffdatadstar50(coeff, basin->grains);
  };
  step();
  ASSERT_EQ(coeff.numcellsactive, 2);
  regions::inflow(*basin->flow, 3, 10); // beside a cell that is higher still
  step();
  EXPECT_NEAR(coeff.dstar50wet(3), 13.6409, 1e-4);

  // Cell 4 is the one cell still dry. Its fall velocity must follow the warmer water too, or it
  // would start with an old value once it gets wet. The new temperature has to pass through
  // updatewater and then the preprocessing before the coefficients show it.
  const double incoldwater = coeff.fallvel(1, 4);
  watermodule::setwatertemperatureconst_d(basin->flow->solver.cellwater, 80);
  watermodule::updatewater(basin->flow->solver.cellwater);
  preprocesssedcoeffdata(coeff, basin->grains, basin->control, basin->setup);
  ASSERT_EQ(coeff.numcellsinactive, 1);
  EXPECT_GT(coeff.fallvel(1, 4), 1.05 * incoldwater);
}

// Factors given by class are input, not results, so a step must leave them as they are. Class 2 is
// read in cell 4, which is dry, to see that the values don't depend on water.
TEST(SedCoeffDataStep, CorrectionFactorsGivenByClassOutlastTheFirstStep)
{
  const auto basin = shore(4, 1, twosands);
  setsedcontrolcorfactotgrain(basin->control, Array1<double>{0.5, 0.8});
  sediment::check(*basin);
  sediment::step(*basin, 1);
  EXPECT_EQ(basin->coeff.trancoeffdatatot.cellbeta(1, 1), 0.5);
  EXPECT_EQ(basin->coeff.trancoeffdatatot.cellbeta(4, 2), 0.8);
}

TEST(SedCoeffDataStep, CoefficientsGivenByClassReachTheFaces)
{
  const auto basin = shore(4, 1, twosands);
  setsedcontroladvcoefftotgrain(basin->control, Array1<double>{0.9, 0.6});
  setsedcontroldiffcoefftotgrain(basin->control, Array1<double>{3, 4});
  sediment::check(*basin);
  sediment::step(*basin, 1, 2);
  const trancoeffdatatype& transport = basin->coeff.trancoeffdatatot;
  EXPECT_EQ(basin->coeff.seddatatot.celladvcoeff(basin->coeff.numcells, 2), 0.6);
  // Without flow through the face the next line would compare 0 with 0 and prove nothing.
  EXPECT_NE(transport.faceflow(2), 0);
  EXPECT_EQ(transportcoeffdata::advectiveflow(transport, 2, 2), 0.6 * transport.faceflow(2));
  for (int k = 1; k <= transport.numfaces; ++k) EXPECT_EQ(transport.facediffcoeff(k, 2), 4); // dry ones too
  // A total load with coefficients of its own needs no separate bed load, so that record stays
  // without states. The weighted methods in the next test do need it.
  EXPECT_EQ(basin->coeff.trancoeffdatabed.numstates, 0);

  // With no method the grains move as fast as the water, so the check alone must put 1 in place of
  // the 0.6 given before.
  setsedcontroladvcoefftotmethodid(basin->control, advcoeff::none);
  sediment::check(*basin);
  EXPECT_EQ(basin->coeff.seddatatot.celladvcoeff(1, 2), 1);
}

// A weighted total is mixed from the bed and the suspended load, so the records of both must exist
// although the transport is solved for the total.
TEST(SedCoeffDataStep, AWeightedTotalFindsTheRecordsOfBothLoads)
{
  const auto basin = shore(4, 1, twosands);
  sedcoeffdatatype& coeff = basin->coeff;
  setsedcontroldiffcoefftotmethodid(basin->control, diffcoeff::weighted);
  setsedcontroldiffcoeffbedgrain(basin->control, Array1<double>{3, 4});
  setsedcontroldiffcoeffsusmethodid(basin->control, diffcoeff::schmidt);
  setsedcontroladvcoefftotmethodid(basin->control, advcoeff::weighted);
  EXPECT_NE(outputofcheck(*basin).find("Switching to CUSH."), std::string::npos);
  // The check replaces the method in the control itself, so the choice must be read again after
  // the check.
  EXPECT_EQ(basin->control.diffcoeffsusmethodid, diffcoeff::cush);
  sediment::step(*basin, 1);

  EXPECT_EQ(coeff.trancoeffdatabed.facediffcoeff(2, 2), 4);
  EXPECT_GT(coeff.trancoeffdatatot.facediffcoeff(2, 2), 0);
  const Array2<double>& advcoeff = coeff.seddatatot.celladvcoeff;
  EXPECT_GT(advcoeff(1, 1), 0);
  EXPECT_LT(advcoeff(1, 1), 1);
  // Where the water runs out, the cell outside takes the coefficient of its inner neighbour.
  // Beside the closed edge it stays 0.
  EXPECT_EQ(advcoeff(regions::edgecell(*basin->flow, 0, 5), 1), advcoeff(1, 1));
  EXPECT_EQ(advcoeff(regions::edgecell(*basin->flow, 5, 0), 1), 0);
}

TEST(SedCoeffDataStep, TheTransportFollowsAMultiplierThatIsSetLate)
{
  const auto basin = shore(4, 1);
  sediment::check(*basin);
  basin->control.periodmultiplier = 2;
  double sum = 0;
  bool isdue = false;
  // Two flow steps make one sediment period, so the transport has to carry the mean of both, sum /
  // 2. A period of any other length would fail the comparison as well.
  while (!isdue) {
    sediment::stepflow(*basin, 1);
    sum += basin->flow->solver.faceflow(2);
    sedregionmodule::computesedregionperiodaverage(basin->region, false, false, isdue);
  }
  sedregionmodule::solvesedregion(basin->region);
  EXPECT_DOUBLE_EQ(basin->coeff.trancoeffdatatot.faceflow(2), sum / 2);

  basin->control.periodmultiplier = 1;
  sediment::step(*basin, 1);
  EXPECT_EQ(basin->coeff.trancoeffdatatot.faceflow(2), basin->flow->solver.faceflow(2));
}

// The table gives the cell 80 ft3 in the first foot and only 50 in the second, so it narrows
// upwards. At a level of 2 the volume is 80 + 50 = 130, which neither of these areas gives when
// multiplied by the depth. The region is put together by hand because the table is.
TEST(SedCoeffDataStep, TheTransportSeesTheWaterOfACellThatNarrows)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 10, 10);
  tables::hostarrays rows = tables::flat(mesh, {0});
  rows.setcells({0}, {{0, 0}, {1, 80}, {2, 130}, {3, 230}});
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, rows);
  gridbathymetry::preprocessbathcellsnp(flow->geom2d.bathygeom);
  solverregion2d::initregionsolver(*flow, flow->idx);
  regions::start(*flow, numbers{2});
  const auto basin = sediment::checked(std::move(flow));
  sediment::step(*basin, 1);
  EXPECT_NEAR(basin->coeff.trancoeffdatatot.cellinivol(1), 130, 1e-6);
  EXPECT_NEAR(basin->coeff.trancoeffdatatot.cellvol(1), 130, 1e-6);
}

// A threshold or rate for mass erosion may not lie below that for surface erosion. In cell 1 the
// threshold given as 0.1 is raised to 0.2, and the rate given as 2 must equal the surface rate of
// 3. Cell 2 keeps its 0.1, cell 3 has no surface threshold and gets 0, and the rill spacing is
// raised from 0.001 to 0.01.
TEST(SedCoeffDataStep, TheCheckPutsCohesiveParametersInOrder)
{
  const auto basin = shore(4, 1, clayandsand);
  sedcoeffdatatype& coeff = basin->coeff;
  setsedcoeffdatacritsheareroscell(coeff, 1, 0.2);
  setsedcoeffdatacritshearerosparamcell(coeff, 2, 0.2, 1);
  setsedcoeffdatacritshearmasserosconst(coeff, 0.1);
  setsedcoeffdataerosratecoeffcell(coeff, 1, 3);
  setsedcoeffdatamasserosratecoeffconst(coeff, 2);
  setsedcoeffdatarillspacingconst(coeff, 0.001);
  const std::string output = outputofcheck(*basin);
  EXPECT_NE(output.find("whose cohesives will not erode:            2\n"), std::string::npos) << output;
  EXPECT_EQ(coeff.cellshearmasserosa(1), 0.2);
  EXPECT_EQ(coeff.cellshearmasserosa(2), 0.1);
  EXPECT_EQ(coeff.cellshearerosa(3), 0);
  EXPECT_EQ(coeff.cellmasserosratecoeffa(1), coeff.cellerosratecoeffa(1));
  EXPECT_EQ(coeff.rillspacing(1), 0.01);
  // No exponent was given, so the check releases that pair of arrays.
  EXPECT_FALSE(coeff.cellerosexpa.allocated());
}

TEST(SedCoeffDataStep, ASetterBringsBackAPairThatTheCheckReleased)
{
  const auto basin = shore(4, 1, {.diameters = {0.25}});
  sediment::check(*basin);
  sedcoeffdatatype& coeff = basin->coeff;
  EXPECT_FALSE(coeff.cellshearerosa.allocated());
  setsedcoeffdatacritsheareroscell(coeff, 2, 0.1);
  sediment::step(*basin, 1);
  // The setter allocates the pair again and marks cells without a value with -1, which the step
  // has to accept.
  EXPECT_EQ(coeff.cellshearerosa(1), -1);
  EXPECT_EQ(coeff.cellshearerosa(2), 0.1);
  EXPECT_EQ(coeff.d90wet(1), basin->grains.diam(1));
}

// A constant rate needs no thresholds by cell, but the nonlinear method does. It is chosen after
// the check, so the setter and the step have to provide the arrays it reads.
TEST(SedCoeffDataStep, ACohesiveMethodChosenAfterTheCheckFindsItsPairs)
{
  const auto basin = shore(4, 1, clayandsand);
  basin->control.erostotwetcohmethodid = eros::constant;
  basin->control.erosrateconst = 1e-6;
  sediment::check(*basin);
  basin->control.erostotwetcohmethodid = eros::nonlinear;
  setsedcoeffdatacritshearerosconst(basin->coeff, 1e-6);
  sediment::step(*basin, 1);
  EXPECT_EQ(basin->coeff.seddatatot.cells(1).erosrate(1, 1), 0); // no rate was given
}

TEST(SedCoeffDataStep, ErosionByRainNeedsTheRain)
{
  const auto basin = shore(4, 1);
  basin->control.erostotdrymethodid = eros::momentum;
  stops::expectstop([&] { sediment::check(*basin); }, "Precip has not been linked correctly");
  const Array1<double> rain(4);
  linksedcoeffdatapreciprate(basin->coeff, rain);
  // Rain is linked by now, but this method wants the excess as well, so the check still stops.
  basin->control.erostotdrymethodid = eros::wei;
  stops::expectstop([&] { sediment::check(*basin); }, "Precip or Excess have not been linked correctly");
}

TEST(SedCoeffDataStep, ThreadsChangeNoBit)
{
  const auto run = [](int threads) {
    const auto basin = shore(80, 60);
    sediment::check(*basin);
    // The flow is stepped before the number of threads is set, so both runs prepare their
    // coefficients from the same water.
    sediment::stepflow(*basin, 1);
    sedregionmodule::setsedregionnumthreads(basin->region, threads);
    sedbathymodule::preprocesssedbathy(basin->bathy);
    sedcoeffdatatype& coeff = basin->coeff;
    preprocesssedcoeffdata(coeff, basin->grains, basin->control, basin->setup);
    // Half of the 80 x 60 cells are wet.
    EXPECT_EQ(coeff.numcellsactive, 2400);
    numbers all;
    const auto add = [&](const auto& values) { all.insert(all.end(), values.begin(), values.end()); };
    for (const auto list :
         {coeff.activecells(), coeff.inactivecells(), coeff.activefaces(), coeff.inactivefaces()}) {
      // No neighbours with a >= b means that the list rises strictly, so it has no duplicates and
      // its order doesn't depend on how the threads shared the work.
      EXPECT_TRUE(std::ranges::adjacent_find(list, std::greater_equal()) == list.end());
      add(list);
    }
    add(coeff.sedhydro.cellbedshearskin);
    add(coeff.trancoeffdatatot.cellsource.column(1));
    add(coeff.trancoeffdatatot.cellsinkcoeff.column(3));
    EXPECT_GT(coeff.trancoeffdatatot.cellsource(1, 1), 0);
    return all;
  };
  // Compared exactly, not within a tolerance: a sum taken in another order would already show.
  EXPECT_TRUE(run(1) == run(4));
}

TEST(SedCoeffDataStep, Results)
{
  const auto basin = shore(4, 1, twosands);
  sediment::check(*basin);
  sediment::step(*basin, 1);
  sedcoeffdatatype& coeff = basin->coeff;
  coeff.cellfracsus.column(1).fill(0.9);
  coeff.cellfracsus.column(2).fill(0.1);
  // Without this flag the fractions set by hand could be calculated anew.
  coeff.uptodatecellfracsus = true;
  sedsetupmodule::setsedsetupcontotiniconst(basin->setup, 0);
  sedsetupmodule::setsedsetupcontotinicellgrain(basin->setup, 1, 1, 2e-6);
  Array1<float> result(coeff.numfaces + 1, -1);
  postprocesssedcoeffdatacellfracsus_r(coeff, basin->setup, basin->control, result);
  // Cell 1 gets (3 * 0.9 + 1 * 0.1) / 4 = 0.7, the mean weighted by concentrations of 2e-6 and 0
  // after 1e-6 is added to both. In cell 2 the weights are equal and give 0.5. Dry cells get 0,
  // and the entry behind the last inner cell keeps its -1.
  EXPECT_EQ(numbers(result.begin(), result.begin() + 5), (numbers{0.7f, 0.5f, 0, 0, -1}));

  coeff.sedhydro.cellmanningtotal = {5, 3, 3, 3};
  coeff.sedhydro.cellmanningskin.fill(4);
  postprocesssedcoeffdatacellmaningbedform(coeff, basin->control);
  // The skin's part is taken off in squares: sqrt(5 * 5 - 4 * 4) = 3. In cell 2 the skin exceeds
  // the total, 4 against 3, and the result is 0 instead of the root of a negative number.
  EXPECT_EQ(coeff.sedhydro.cellmanningbedform(1), 3);
  EXPECT_EQ(coeff.sedhydro.cellmanningbedform(2), 0);

  postprocesssedcoeffdatafacebedslopeflux_r(coeff, result);
  // Before the flux is allocated, the whole result is cleared, even behind the last face.
  EXPECT_EQ(result(coeff.numfaces + 1), 0);
  coeff.facebedslopeflux.allocate(2, coeff.numfaces, 0.5);
  postprocesssedcoeffdatafacebedslopeflux_r(coeff, result, false);
  // The flux is summed over the two classes, 0.5 + 0.5 = 1. With false as third argument it comes
  // out 32.17405 times as large.
  EXPECT_EQ(result(1), 32.17405f);
  postprocesssedcoeffdatafacebedslopeflux_r(coeff, result);
  EXPECT_EQ(result(1), 1);
}

} // namespace
