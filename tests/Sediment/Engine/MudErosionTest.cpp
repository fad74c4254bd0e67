// Mud in strong flow: what the water takes up, and that it never holds more than the largest concentration.
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Engine/SedEngineBalance.h"
#include "tests/support/Sediment.h"

#include <gtest/gtest.h>

using namespace surface;
using sediment::basin;

namespace {

using values = std::vector<double>;

constexpr double side = 50, slope = 0.002, manning = 0.04;

// Manning's equation in US units for a channel so wide that the depth stands for the hydraulic
// radius, so the answer is the flow per foot of width. For 8 ft it is 37.15 * 32 * 0.0447, about
// 53.2 ft2/s.
double unitflow(double depth) { return 1.486 / manning * std::pow(depth, 5.0 / 3) * std::sqrt(slope); }

// Erodes by `rate` for each multiple of a threshold of 0.01 lb/ft2, in lb/(ft2 h).
void givemud(basin& subbasin, double rate)
{
  using namespace sedcoeffdatamodule;
  setsedcoeffdatacritshearerosconst(subbasin.coeff, 0.01);
  // The shear of the deepest river, 62.4 * 32 * 0.002 = 4.0 lb/ft2, stays far below this second
  // threshold, so one linear law holds and can be worked out by hand.
  setsedcoeffdatacritshearmasserosconst(subbasin.coeff, 100);
  setsedcoeffdataerosratecoeffconst(subbasin.coeff, rate);
  setsedcoeffdatamasserosratecoeffconst(subbasin.coeff, rate);
}

int edgeat(const solverregiontype& flow, double x) { return regions::edgecell(flow, x, side / 2); }

// The end of a row of cells, at normal depth.
void open(solverregiontype& flow, int cells, double fall)
{
  hydraulicsetup::sethydraulicsextbdryfgrad(flow.setup, Array1<int>{edgeat(flow, side * cells)});
  flow.setup.cellextbdryfgradval.fill(-fall);
}

// Loam under a river at its normal depth. The water comes in through the first cell, where it is clear, or
// through an inlet with all it can carry.
std::unique_ptr<basin> river(double depth, double rate, const values& diameters, bool isclear)
{
  constexpr int cells = 22;
  values beds, levels;
  for (int j = cells; j > 0; --j) {
    // The bed falls from 2.2 ft to 0.1 ft and the levels run parallel to it, so the river starts
    // out uniform.
    beds.push_back(slope * side * j);
    levels.push_back(beds.back() + depth);
  }
  auto flow = regions::flat(meshes::rectangle(cells, 1, side, side), beds, 1, manning);
  regions::start(*flow, levels);
  open(*flow, cells, slope);
  if (isclear) {
    regions::inflow(*flow, 1, side * unitflow(depth));
  } else {
    hydraulicsetup::sethydraulicsextbdryflow(flow->setup, Array1<int>{edgeat(*flow, 0)});
    // Flow out of the region counts as positive, so an inlet takes a minus sign.
    flow->setup.cellextbdryflowval.fill(-side * unitflow(depth));
  }
  auto made = sediment::build(std::move(flow), {.diameters = diameters, .formula = "ENGELUNDHANSEN"});
  made->control.erostotwetnoncohmixedmethodid = erosmixed::none;
  // The fractions of the bed stay as they are however much is eroded; the third per class in the
  // hand calculation rests on this.
  sedcontrolmodule::setsedcontrolupdatebedgradation(made->control, false);
  givemud(*made, rate);
  sediment::check(*made);
  return made;
}

} // namespace

TEST(MudErosion, AFloodTakesUpAllThatItsShearErodesAndAsMuchSandAsWithoutMud)
{
  const values loam = {0.003, 0.02, 0.2};
  for (const double depth : {8.0, 16.0, 32.0}) {
    const auto muddy = river(depth, 1, loam, true), sandy = river(depth, 0, loam, true);
    // In 1000 s water at 53.2 / 8 = 6.6 ft/s travels six times the 1100 ft of the river, so the
    // concentrations compared below are steady.
    for (basin* subbasin : {muddy.get(), sandy.get()}) sediment::step(*subbasin, 5, 200);
    const Array2<double>& state = muddy->engine.tranenginetot.cellstate;
    const double rate = (62.4 * depth * slope / 0.01 - 1) / 3600 * sedgrainsmodule::massperweight;
    // The middles of cells 1 and 21 lie 20 * 50 = 1000 ft apart. What a foot of width gives off
    // over that stretch, divided by the flow through it, is the rise in concentration; class 1 has
    // a third of the bed.
    const double byhand = rate / 3 * 1000 / unitflow(depth);
    EXPECT_NEAR(state(21, 1) - state(1, 1), byhand, 0.01 * byhand) << depth;
    EXPECT_NEAR(state(21, 3) / sandy->engine.tranenginetot.cellstate(21, 3), 1, 1e-3) << depth;
  }
}

TEST(MudErosion, WaterOnDryGroundTakesItUpInItsFirstStep)
{
  constexpr double rate = 3e-6, dt = 900;
  auto flow = regions::flat(meshes::rectangle(1, 1, 10, 10), {0});
  // Rain of 10 in/h on 100 ft2, where 43200 turns in/h into ft/s. After 900 s it stands 0.21 ft
  // deep on ground that began dry, and the bed must have lost 3e-6 * 900 = 0.0027 slug/ft2 by
  // then.
  regions::inflow(*flow, 1, 100 * 10 / 43200.0);
  const auto field = sediment::build(std::move(flow), {.diameters = {0.0003}});
  sedcontrolmodule::setsedcontrolerosratetotconst(field->control, rate);
  sediment::check(*field);
  sediment::step(*field, dt);
  EXPECT_NEAR(field->bathy.subcelldeltambk(1, 1), -rate * dt, 0.01 * rate * dt);
}

TEST(MudErosion, AnInletBringsNoMoreThanTheWaterCanHoldAndKeepsTheSand)
{
  const values classes = {0.002, 0.004, 0.008, 0.2};
  double sand = 0;
  // The rate of 0 has to come first: it yields the sand load that the muddy run is divided by.
  for (const double rate : {0.0, 1000.0}) {
    const auto subbasin = river(8, rate, classes, false);
    sediment::step(*subbasin, 5, 20);
    Array2<double> leaving(subbasin->size.numcells, 4);
    sedenginemodule::postprocesssedenginebdrydischargetot(subbasin->engine, subbasin->control,
                                                          subbasin->setup, leaving);
    const TableColumn<double> load = leaving.row(edgeat(*subbasin->flow, 0));
    if (rate == 0) sand = load(4);
    double together = 0;
    // Load that enters has a negative sign in `leaving`, hence the subtraction. Dividing by the
    // inflow of 50 * 53.2 ft3/s turns it into a concentration.
    for (const int g : {1, 2, 3, 4}) together -= load(g) / (side * unitflow(8));
    EXPECT_LE(together, subbasin->control.maxconctot * (1 + 1e-12));
    EXPECT_NEAR(load(4) / sand, 1, 0.02);
  }
}

// In long steps the same water passes many cells that were dry, and each of them could fill it.
TEST(MudErosion, RainOnDryGroundThickensToTheLargestConcentrationAndLosesNothing)
{
  constexpr int cells = 10, classes = 5;
  constexpr double dt = 900, rain = 2 / 43200.0;
  values beds;
  for (int j = cells; j > 0; --j) beds.push_back(0.01 * side * j);
  auto flow = regions::flat(meshes::rectangle(cells, 1, side, side), beds);
  open(*flow, cells, 0.01);
  const auto subbasin = sediment::build(std::move(flow), {.diameters = {0.001, 0.002, 0.004, 0.1, 0.4}});
  sedcontrolmodule::setsedcontrolminouteriterations(subbasin->control, 3);
  sedcontrolmodule::setsedcontrolmaxouteriterations(subbasin->control, 3);
  sedcontrolmodule::setsedcontrolerosratetotconst(subbasin->control, 0.001);
  sediment::check(*subbasin);

  const Array2<double>& state = subbasin->engine.tranenginetot.cellstate;
  Array2<double> leaving(subbasin->size.numcells, classes);
  values balance(classes), left(classes);
  double thickest = 0;
  for (int step = 1; step <= 20; ++step) {
    // Ten steps of rain and ten without. The inflow has to be set to 0 explicitly, or the last
    // value would go on.
    for (int j = 1; j <= cells; ++j) regions::inflow(*subbasin->flow, j, step <= 10 ? side * side * rain : 0);
    sediment::step(*subbasin, dt);
    sedenginemodule::postprocesssedenginebdrydischargetot(subbasin->engine, subbasin->control,
                                                          subbasin->setup, leaving);
    for (int g = 1; g <= classes; ++g) {
      left[g - 1] += dt * sedimentlibrarymodule::sum(leaving.column(g));
      // With one sub-region in a cell, j numbers both. Erosion makes this term negative.
      for (int j = 1; j <= cells; ++j) balance[g - 1] += side * side * subbasin->bathy.subcelldeltambk(g, j);
    }
    // Just the three mud classes are added up; the two sand classes are left out of the comparison
    // with the limit.
    for (int j = 1; j <= cells; ++j) thickest = std::max(thickest, state(j, 1) + state(j, 2) + state(j, 3));
  }
  EXPECT_NEAR(thickest / subbasin->control.maxconctot, 1, 0.05);
  for (int g = 1; g <= classes; ++g) {
    for (int j = 1; j <= cells; ++j)
      balance[g - 1] += solverengine::getcellvolume(subbasin->flow->solver, j) * state(j, g);
    // Bed change plus what is still in the water must equal minus what went out, so the ratio is
    // -1. A ratio keeps the tolerance relative for classes of very different load.
    EXPECT_NEAR(balance[g - 1] / left[g - 1], -1, 1e-10) << g;
  }
}
