/*
 * Drives sediment transport through the calls a host program makes, mostly on small meshes whose
 * answers can be worked out by hand. A basin has to exist before a builder makes its subbasin and
 * boundaries; startwithsediment then runs a setup action and starts the run, and solvesediment
 * advances it period by period. The library finds subbasins by name in registries that outlive the
 * handles used here, so the fixture empties them after each test. The checks are hand
 * calculations, mass balances, exact equality between runs, and counts of error lines.
 */
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/Registry/ModS2d.h"
#include "tests/support/Host.h"
#include "tests/support/Logs.h"
#include "tests/support/Stops.h"

#include <cmath>
#include <functional>
#include <numeric>

using namespace surface;
using host::Subbasin;
using host::width;

namespace {

using values = std::vector<double>;

// About 6.243e-5. The 825.2 mg/L of the hand calculation below make 0.05152 lb in a cubic foot, so
// 100 ft3/s carry 18546 lb or 9.273 tons in an hour.
constexpr double poundspermgl = 32.17404855643044 / 515378.82; // in a cubic foot
// Bounds in millimetres, from fine to coarse; six of them make five classes.
const values fivelimits = {0.002, 0.004, 0.0625, 0.25, 2, 16};

double sum(const values& all) { return std::accumulate(all.begin(), all.end(), 0.0); }

class HostSediment : public testing::Test {
protected:
  void SetUp() override
  {
    const std::string log = logs::fresh("hostsediment.log");
    SETLOGFILE(log.data(), std::int64_t(log.size()));
  }
  // Runs after a failed assertion too, so no subbasin stays registered for the next test.
  void TearDown() override { DEALLOCATESUBBASINS(); }
};

// 20 ft wide on a slope of 0.001: 100 ft3/s run 2.00659 ft deep.
Subbasin channel(const char* name = "Channel", int cells = 20)
{
  const meshes::hostarrays mesh = meshes::rectangle(cells, 1, 100, 20);
  values beds;
  for (int j = 0; j < cells; ++j) beds.push_back(100 - 0.1 * j);
  // The basin that holds this name has to exist already. A second call for the same name replaces
  // the subbasin, and its sediment state goes with the old one.
  const Subbasin subbasin(name, mesh, tables::flat(mesh, beds));
  subbasin.flow("Head", host::outerfaces(mesh, -1, 0), 0.001);
  subbasin.normaldepth("Foot", host::outerfaces(mesh, 1, 0), 0.001);
  subbasin.control(-1, 60, 1e-8);
  return subbasin;
}

Subbasin sandchannel()
{
  host::createbasin({"Channel"}, true);
  host::defineclasses({0.25, 0.5});
  return channel();
}

std::string output(const std::function<void()>& action)
{
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

void setmobility(const Subbasin& subbasin, double factor)
{
  SETSUBBASINMOBILITYFACTOR(subbasin.name, &factor, width);
}

int count(const std::string& text, const std::string& part)
{
  int found = 0;
  for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++found;
  return found;
}

// A bumpy slope of cells of 30 ft, with an outlet along its foot.
Subbasin hillside(int nx, int ny, bool eastward = true)
{
  const meshes::hostarrays mesh = meshes::rectangle(nx, ny, 30, 30);
  values beds;
  // The sine of j squared gives bumps that look irregular but are the same in each run. The fall
  // of 0.6 ft in 30 matches the 0.02 of the outlet. Without eastward the ground falls to the west,
  // against the numbering of the cells.
  for (int j = 0; j < nx * ny; ++j)
    beds.push_back((eastward ? -0.6 : 0.6) * (j % nx) + 0.2 * std::sin(j * 1.0 * j));
  const Subbasin slope("Slope", mesh, tables::hollow(mesh, beds, 0.2));
  slope.normaldepth("Foot", host::outerfaces(mesh, eastward ? 1 : -1, 0), 0.02);
  return slope;
}

// Rain on a hillside, which then soaks away. Every class's load, suspension and bed change must add up;
// answers the bed changes.
values storm(int nx, int ny, bool eastward, int threads, double timestep)
{
  host::createbasin({"Slope"}, true);
  host::defineclasses(fivelimits);
  const Subbasin slope = hillside(nx, ny, eastward);
  slope.control(-1, timestep);
  slope.threads(threads);
  slope.startwithsediment([&] {
    slope.fractions({10, 20, 40, 20, 10});
    slope.formula("Wu");
    slope.cohesive("Linear", 0.005, 0.1);
    slope.parameters(1000, 0.5);
  });

  // The rain is 2 inches an hour. The dry density weighs the bed shares: 0.1 for the first class,
  // 0.2 for the second and 0.7 for the other three together.
  constexpr double rain = 2 / 43200.0,
                   drydensity = 71.75074; // ft/s, and 1 / (0.1 / 30 + 0.2 / 65 + 0.7 / 93)
  values pounds(5);
  for (const int period : {0, 1, 2}) {
    // Half an hour of rain, then a quarter of an hour that takes water away at twice the rate. A
    // cell gets the rate times its 900 ft2 as flow, and the sediment side gets the rate itself.
    const double rate = period < 2 ? rain : -2 * rain;
    slope.solvesediment(period / 4.0, 900, slope.everywhere(900 * rate), rate);
    // Loads are tons over the period just solved, so they have to be summed here, while the bed
    // changes read below run on from the start.
    for (int g = 0; g < 5; ++g) pounds[g] += 2000 * slope.load("Foot", g);
  }
  const values volumes = slope.volumes();
  EXPECT_GT(std::count(volumes.begin(), volumes.begin() + nx * ny, 0.0), 0);
  for (int g = 0; g < 4; ++g) {
    const values concentrations = slope.concentrations(g);
    const double held =
        poundspermgl * std::inner_product(concentrations.begin(), concentrations.end(), volumes.begin(), 0.0);
    // A bed change is in feet and negative where the bed erodes. What left the bed must have gone
    // out at the foot or still be in the water.
    const double eroded = -sum(slope.bedchanges(g)) * 900 * drydensity;
    EXPECT_GT(eroded, 0) << g;
    EXPECT_NEAR((pounds[g] + held) / eroded, 1, 1e-6) << g;
  }
  return slope.bedchanges();
}

} // namespace

// By hand from the formula: the channel carries 825.2 mg/L, or 9.273 tons an hour.
TEST_F(HostSediment, ClearWaterTakesUpWhatItCanCarry)
{
  const Subbasin river = sandchannel();
  river.startwithsediment([&] { river.formula("Engelund-Hansen"); });
  // The water enters the first cell as an inflow without sediment, so the whole load has to come
  // from the bed on the way down.
  for (int hour = 0; hour < 4; ++hour) river.solvesediment(hour, 3600, {100});
  EXPECT_NEAR(river.concentrations()[18], 825.2, 0.1);
  EXPECT_NEAR(river.concentration("Foot"), 825.2, 0.1);
  EXPECT_NEAR(river.load("Foot"), 9.273, 0.001);
  EXPECT_LT(river.bedchanges()[1], 0);

  values rates(20);
  GETSUBBASINCELLTOTALTRANSPORTRATE(river.name, rates.data(), &river.numcellsint);
  // The rate for a foot of width: 825.2 mg/L times the 5 ft2/s that 100 ft3/s make over 20 ft.
  EXPECT_NEAR(rates[18], 825.2 * 5, 0.5);
  const subbasinbctype& set = *subbasinbcmodule::getsubbasinbc("Channel");
  // Boundaries count from 1 in the order in which channel defines them, so 2 is the foot. These
  // results are in tons a day, hence the 24.
  EXPECT_NEAR(subbasinbcmodule::computeboundarysedimentdischargetotal(set.bc(2), set), 24 * 9.273, 0.02);
  EXPECT_NEAR(subbasinbcmodule::computeboundaryaveragesedimentdischargetotal(set.bc(2), set), 24 * 9.273,
              0.02);
}

TEST_F(HostSediment, TheFirstStepAfterFlowAloneKnowsTheFlow)
{
  const Subbasin river = sandchannel();
  river.startwithsediment([&] { river.formula("Laursen-Copeland"); });
  river.solve(0, 7200, {100});
  // The flow has had two hours to settle without sediment, so a single minute must already reach
  // most of the load that two more hours give.
  river.solvesediment(2, 60, {100});
  const double first = river.concentrations()[18];
  river.solvesediment(2 + 1 / 60.0, 7200, {100});
  EXPECT_GT(first, 0.8 * river.concentrations()[18]);
}

TEST_F(HostSediment, WaterFromABoundaryBringsItsLoadAndLeavesTheBedAlone)
{
  const Subbasin river = sandchannel();
  river.startwithsediment([&] { river.formula("Engelund-Hansen"); });
  river.setflow("Head", 100);
  // Five hours let flow and load settle. In the sixth, what enters at the head leaves at the foot,
  // and the sum of the bed changes may not move. Loads are negative where sediment comes in.
  for (const int hour : {0, 1, 2, 3, 4}) river.solvesediment(hour, 3600);
  const double before = sum(river.bedchanges());
  river.solvesediment(5, 3600);
  EXPECT_NEAR(river.load("Head"), -9.273, 0.001);
  EXPECT_NEAR(river.load("Foot"), 9.273, 0.001);
  EXPECT_NEAR(sum(river.bedchanges()), before, 1e-6);
  const subbasinbctype& set = *subbasinbcmodule::getsubbasinbc("Channel");
  EXPECT_NEAR(subbasinbcmodule::computeboundarysedimentconcentrationgrain(set.bc(1), set, 1), 825.2, 0.1);

  // A second initial state starts with clear water and no bed change.
  INITSUBBASINFLOWSTATE(river.name, width);
  EXPECT_EQ(sum(river.concentrations()), 0);
  EXPECT_EQ(river.bedchanges(), river.everywhere(0));
}

// The ground falls evenly, so the pool of the first cell lies below the inlet, or only covers its foot. By
// hand the load grows with v^2 (h S)^1.5 from that of the channel above.
TEST_F(HostSediment, EvenSlopesCarryTheirSandFromTheInletOnThroughCellsOfAnyShape)
{
  const struct {
    double slope, length, width, unitflow; // ft and ft2/s
  } cases[] = {{0.005, 100, 100, 0.2}, {0.02, 50, 50, 2}, {0.05, 100, 100, 20}, {0.03, 200, 20, 0.5}};
  for (const auto& [slope, length, width, unitflow] : cases) {
    SCOPED_TRACE(slope);
    const meshes::hostarrays mesh = meshes::rectangle(8, 1, length, width);
    const std::vector<int> inlet = host::outerfaces(mesh, -1, 0);

    host::createbasin({"Slope"}, true);
    host::defineclasses({0.25, 0.5});
    const Subbasin river("Slope", mesh, tables::slope(mesh, 100, slope * length));
    river.flow("Head", inlet, slope);
    river.normaldepth("Foot", host::outerfaces(mesh, 1, 0), slope);
    river.control(0.4, 60);
    river.startwithsediment([&] { river.formula("Engelund-Hansen"); });
    for (int hour = 0; hour < 4; ++hour) {
      river.setflow("Head", unitflow * width);
      river.solvesediment(hour, 3600);
    }
    // Manning's formula for a wide channel with n 0.03, where 0.02018953 is 0.03 / 1.4859. The
    // second case gives (2 * 0.02018953 / sqrt(0.02))^0.6 = 0.471 ft and 2 / 0.471 = 4.24 ft/s.
    const double depth = std::pow(unitflow * 0.02018953 / std::sqrt(slope), 0.6), velocity = unitflow / depth;
    EXPECT_NEAR(river.facevelocities()[inlet[0]] / -velocity, 1, 0.02);
    // Scales the 9.273 tons an hour of the channel, which is 20 ft wide, 2.00659 ft deep and runs
    // at 2.4918 ft/s. The second case makes 23.18 * 2.90 * 10.18, about 684 tons an hour.
    const double load =
        9.273 / 20 * width * std::pow(velocity / 2.4918, 2) * std::pow(depth * slope / 0.00200659, 1.5);
    EXPECT_NEAR(river.load("Head") / -load, 1, 0.03);
    EXPECT_NEAR(river.load("Foot") / load, 1, 0.03);
  }
}

TEST_F(HostSediment, RainOnMudThatNothingElseErodesLoadsNoInlet)
{
  host::createbasin({"Valley"}, true);
  host::defineclasses(fivelimits);
  const meshes::hostarrays mesh = meshes::rectangle(3, 1, 50, 50);
  const Subbasin valley("Valley", mesh, tables::hollow(mesh, {0.2, 0.1, 0}, 2)); // with dry sides
  valley.flow("Head", host::outerfaces(mesh, -1, 0), 0.002);
  valley.normaldepth("Foot", host::outerfaces(mesh, 1, 0), 0.002);
  valley.startwithsediment([&] {
    valley.fractions({10, 20, 40, 20, 10});
    valley.formula("Wu");
    valley.cohesive("None", 0, 0);
    valley.parameters(1000, 0.5);
  });
  valley.setflow("Head", 1);
  constexpr double rain = 2 / 43200.0; // ft/s
  valley.solvesediment(0, 3600, valley.everywhere(2500 * rain), rain);
  EXPECT_GT(valley.load("Foot", 0), 0);
  // The rain frees the finest class inside the valley, as the load at the foot shows, but the
  // water that comes in at the head must bring exactly none of it.
  EXPECT_EQ(valley.load("Head", 0), 0);
}

TEST_F(HostSediment, EveryClassIsAccountedForWhicheverWayTheCellsAreNumbered)
{
  for (const bool eastward : {true, false}) storm(12, 6, eastward, 1, 60);
}

TEST_F(HostSediment, ThreadsChangeNoBit)
{
  // The comparison is exact, so no sum over cells or faces may depend on how the 2200 cells are
  // split among threads.
  EXPECT_EQ(storm(40, 55, true, 1, 300), storm(40, 55, true, 8, 300));
}

TEST_F(HostSediment, TheFourthClassIsGravelOnlyWhereThatKeepsTheOrder)
{
  // The fourth class gets 11.3 mm instead of the geometric mean of its limits where that fits
  // between its neighbours. In the first case the fifth class has sqrt(0.25 * 2) = 0.71 mm and
  // would be finer, so the mean stays. In the last, the third class has sqrt(8 * 16) = 11.31 mm,
  // just above 11.3, so the fourth gets sqrt(16 * 64) = 32. The third case has no fifth class to
  // stay below.
  const struct {
    values limits;
    double fourth;
  } cases[] = {{{0.002, 0.004, 0.0625, 0.125, 0.25, 2}, std::sqrt(0.125 * 0.25)},
               {{0.002, 0.004, 0.0625, 2, 64, 128}, 11.3},
               {{0.002, 0.004, 0.0625, 1, 2}, 11.3},
               {{1, 2, 8, 16, 64}, 32}};
  for (const auto& given : cases) {
    host::createbasin({"Channel"}, true);
    host::defineclasses(given.limits);
    const Subbasin river = channel();
    values shares(given.limits.size() - 1);
    // Shares of 1, 2, 3 and so on tell the classes apart: the fourth gets 4 / 15 among five
    // classes or 4 / 10 among four. It is number 4 in the grain table but 3 in the host's queries,
    // which count from 0.
    std::iota(shares.begin(), shares.end(), 1);
    river.startwithsediment([&] { river.fractions(shares); });
    EXPECT_NEAR(304.8 * mod_s2d::sedgrains().diam(4), given.fourth, 1e-6);
    EXPECT_NEAR(river.activefractions(3)[0], 4 / sum(shares), 1e-14);
  }
}

TEST_F(HostSediment, ALoadEntersWholeInAnyNumberOfSteps)
{
  for (const double timestep : {600, 60}) {
    host::createbasin({"Channel"}, true);
    const Subbasin river = channel();
    river.loadboundary("Head", host::outerfaces(meshes::rectangle(20, 1, 100, 20), -1, 0));
    river.control(-1, timestep);
    host::defineclasses({0.25, 0.5, 1});
    river.startwithsediment([&] { river.fractions({3, 7}); });
    const double tons = 10;
    // The 10 tons belong to the whole solve of an hour, which takes 6 steps or 60, and split 3 to
    // 7 between the two classes.
    SETBOUNDARYVALUETOTALLOAD(river.name, host::field("Head"), &tons, width, width);
    river.setflow("Head", 100);
    river.solvesediment(0, 3600);
    EXPECT_NEAR(river.load("Head"), -10, 1e-6);
    EXPECT_NEAR(river.load("Head", 0), -3, 1e-6);
    // A ton in an acre-foot is 735.467 mg/L.
    EXPECT_NEAR(river.concentration("Head"), 735.467 * 10 * 43560 / (-3600 * river.outflow("Head")), 0.01);

    // Without inflow it can't, and the host hears of that once.
    river.setflow("Head", 0);
    river.solvesediment(1, 3600);
    // The count covers a solve of many steps, so the line may not come once a step.
    EXPECT_EQ(count(output([&] { river.solvesediment(2, 3600); }), "ERROR: SETUPSubbasinBCSedimentExternal"),
              1);
    EXPECT_EQ(river.load("Head"), 0);
  }
}

TEST_F(HostSediment, ALoadIsSharedAmongTheFacesThatLetWaterIn)
{
  host::createbasin({"Plain"}, true);
  host::defineclasses({0.25, 0.5});
  const meshes::hostarrays mesh = meshes::rectangle(1, 3, 10, 10);
  const Subbasin plain("Plain", mesh, tables::flat(mesh, {0, 0, 0}));
  plain.loadboundary("Head", host::outerfaces(mesh, -1, 0));
  plain.startwithsediment([] {});
  const double tons = 10;
  const int first = 1;
  SETBOUNDARYVALUETOTALLOADGRAIN(plain.name, host::field("Head"), &tons, &first, width, width);

  subbasinbctype& set = *subbasinbcmodule::getsubbasinbc("Plain");
  sedregiontype& region = *mod_s2d::getsedregion("Plain");
  // Inflow is negative, so two faces let in 1 and 3 and the last lets out 2. The load goes by
  // share of the inflow alone, 1 / 4 and 3 / 4, and the outflow doesn't enter the sum.
  const double outflows[] = {-1, -3, 2};
  // Writes the flows straight into the engine, which offers them read-only, so that the split can
  // be checked without solving for them.
  for (int k = 1; k <= 3; ++k)
    const_cast<double&>(region.sedengine.sedcoeffdata.sedhydro.faceflow(set.bc(1).boundaryfaces(k))) =
        outflows[k - 1];
  region.sedcontrol.periodlength = 3600;
  subbasinbcmodule::setupsubbasinbcsediment(set, region, Array1<double>(3), Array1<double>(3));
  const Array2<double>& rates = region.sedsetup.transetuptot.cellbdryextflux.bdryvals;
  EXPECT_NEAR(rates(1, 1), 0.172672 / 4, 1e-7); // 10 tons an hour are 0.172672 slug/s
  EXPECT_NEAR(rates(2, 1), 0.172672 * 3 / 4, 1e-7);
  EXPECT_EQ(rates(3, 1), 0);
}

TEST_F(HostSediment, TheFlowIsTheSameWithAndWithoutItAndARunRepeats)
{
  // Alike but for the last word, so a name cut short or compared by its beginning would mix the
  // two up.
  const char* names[] = {"Upper Elm Creek at the mill", "Upper Elm Creek at the ford"};
  struct answers {
    values levels, concentrations, changes, fractions;
  };
  const auto run = [&](bool withsediment, int metric) {
    SETUNITSYSTEM(&metric);
    host::createbasin({names[0], names[1]}, withsediment);
    std::vector<answers> all;
    for (const char* name : names) {
      const Subbasin river = channel(name);
      host::defineclasses(fivelimits);
      if (!withsediment) river.start();
      if (withsediment)
        river.startwithsediment([&] {
          river.fractions({1, 1, 6, 1, 1});
          river.formula("Laursen-Copeland");
          river.cohesive("None", 0, 0);
        });
      river.setflow("Head", 100);
      river.warmup(60, 0.5);
      // The condition is withsediment and all.empty() together, so only the first river of a
      // sediment run solves with sediment after its warm-up. The second solves the flow alone and
      // keeps the sediment its warm-up left.
      withsediment&& all.empty() ? river.solvesediment(0, 3600, {20}) : river.solve(0, 3600, {20});
      all.push_back({river.levels(), river.concentrations(), river.bedchanges(), river.activefractions(2)});
    }
    DEALLOCATESUBBASINS();
    return all;
  };
  // The repeat runs in the other unit system and must still give the same bits.
  const auto again = run(true, 1), plain = run(false, 0), first = run(true, 0);
  for (const int i : {0, 1}) {
    EXPECT_EQ(first[i].levels, plain[i].levels);
    EXPECT_EQ(first[i].concentrations, again[i].concentrations);
    EXPECT_EQ(first[i].changes, again[i].changes);
    EXPECT_GT(first[i].concentrations[10], 0);
    EXPECT_EQ(plain[i].concentrations, values(20, -1));
    EXPECT_EQ(plain[i].changes, values(20, unsetnumber));
  }
  // The bed sorts in the warm-up alone, whose bed change isn't reported.
  EXPECT_NE(first[0].fractions, values(20, 0.6));
  // The second river had sediment in its warm-up only, so equal fractions show that the sediment
  // solve of the first one sorted nothing further.
  EXPECT_EQ(first[0].fractions, first[1].fractions);
  EXPECT_NE(first[0].changes, values(20, 0));
  EXPECT_EQ(first[1].changes, values(20, 0));
}

TEST_F(HostSediment, MisuseGetsOneErrorLineAndLeavesASoundRun)
{
  constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  // In the order of the calls in the loop below; a case does its misuse at just one of these
  // points.
  enum moment { beforeflow, beforefractions, beforecheck, aftercheck, running };
  // Works on a copy, as the parameter is passed by value, so the river itself keeps its count.
  const auto fewer = [](Subbasin river) { return --river.numcellsint, river; };
  const auto redefineclasses = [](double specificgravity, double weightofsand) {
    const double limits[] = {0.01 / 304.8, 0.1 / 304.8, 1 / 304.8}, usual = 0;
    const int number = 3;
    SETSEDIMENTPROPERTIES(&number, limits, &specificgravity, &usual, &usual, &weightofsand);
  };
  using call = std::function<void(const Subbasin&)>;
  const struct {
    moment when;
    call misuse;
    // Zero marks calls that must pass without a line, such as new fractions after the check or a
    // query for a class that doesn't exist.
    int errors = 1;
  } cases[] = {
      {beforeflow, [](auto& r) { INITSUBBASINSEDIMENT(r.name, width); }},
      {beforeflow, [](auto&) { INITSUBBASINSEDIMENT(host::field("Elsewhere"), width); }},
      {beforeflow,
       [](auto& r) {
         r.fractions({1, 1});
       }},
      {beforeflow, [](auto& r) { r.formula("Wu"); }},
      {beforeflow, [](auto& r) { setmobility(r, 2); }},
      {beforeflow, [](auto& r) { CHECKSEDIMENTSETUP(r.name, width); }},
      {beforefractions, [](auto& r) { CHECKSEDIMENTSETUP(r.name, width); }},
      {beforecheck, [](auto&) { host::defineclasses({1}); }},
      {beforecheck,
       [](auto&) {
         host::defineclasses({1, 1});
       }},
      {beforecheck,
       [](auto&) {
         host::defineclasses({0, 1});
       }},
      {beforecheck,
       [](auto&) {
         host::defineclasses({1, nan});
       }},
      {beforecheck,
       [](auto& r) {
         r.fractions({0, 0});
       }},
      {beforecheck,
       [](auto& r) {
         r.fractions({1, nan});
       }},
      {beforecheck, [&](auto& r) { fewer(r).cohesive("Linear", 1, 1); }},
      {beforecheck, [&](auto& r) { fewer(r).parameters(1, 1); }},
      {beforecheck, [&](auto&) { redefineclasses(2650, 0); }}, // kg/m3
      {beforecheck, [&](auto&) { redefineclasses(0, 1490); }},
      {beforecheck, [](auto& r) { r.parameters(nan, 1); }},
      {beforecheck, [](auto& r) { r.parameters(1, nan); }},
      {beforecheck,
       [](auto& r) { INITSUBBASINFLOWSTATE(r.name, width), r.warmup(10, 0), r.solvesediment(0, 60, {1}); }},
      {beforecheck, [](auto& r) { EXPECT_EQ(r.load("Foot"), 0); }},
      {aftercheck, [](auto& r) { CHECKSEDIMENTSETUP(r.name, width); }},
      {aftercheck, [](auto& r) { r.formula("Yang"); }},
      {aftercheck, [](auto& r) { r.cohesive("Linear", 1, 1); }},
      {aftercheck, [](auto& r) { SETFALLVELOCITYMETHOD(r.name, host::field("Rubey"), width, width); }},
      {aftercheck, [](auto& r) { r.solvesediment(0, 60, {1}); }},
      {aftercheck, [](auto& r) { r.parameters(1000, 0.5); }, 0},
      {aftercheck,
       [](auto& r) {
         r.fractions({1, 9});
       },
       0},
      {running, [&](auto& r) { fewer(r).solvesediment(0, 60, {1}); }},
      {running, [](auto& r) { r.solvesediment(0, 60, {1}, nan); }},
      {running, [](auto& r) { EXPECT_EQ(r.load("Foot", -1), 0); }},
      {running, [](auto& r) { EXPECT_EQ(r.load("Foot", 2), 0); }},
      {running, [](auto& r) { EXPECT_EQ(r.load("Mouth"), 0); }},
      {running, [](auto& r) { EXPECT_EQ(r.concentrations(2)[19], -1); }, 0},
      {running, [](auto& r) { EXPECT_EQ(r.bedchanges(-1)[19], unsetnumber); }, 0},
      {running, [&](auto& r) { EXPECT_EQ(fewer(r).activefractions(1), values(19, 0.9)); }, 0}};
  for (const auto& given : cases) {
    SCOPED_TRACE(&given - cases);
    host::createbasin({"Channel"}, true);
    host::defineclasses({0.01, 0.1, 1});
    const Subbasin river = channel();
    const auto at = [&](moment now) {
      if (now != given.when) return;
      const std::string said = output([&] { given.misuse(river); });
      EXPECT_EQ(count(said, "ERROR: "), given.errors) << said;
    };
    at(beforeflow);
    INITSUBBASINFLOW(river.name, width);
    INITSUBBASINSEDIMENT(river.name, width);
    at(beforefractions);
    river.fractions({1, 9});
    river.formula("Wu");
    at(beforecheck);
    CHECKSEDIMENTSETUP(river.name, width);
    at(aftercheck);
    INITSUBBASINFLOWSTATE(river.name, width);
    at(running);
    // Whatever was refused before, the run must still erode the bed and carry sand out, so a bad
    // call may not leave a half-changed setup.
    river.solvesediment(0, 3600, {100}, 1e-5);
    EXPECT_GT(river.load("Foot"), 0);
    EXPECT_LT(sum(river.bedchanges()), 0);
  }
}

TEST_F(HostSediment, AShareMayBeARoundedRemainderAndAWrongOneNamesItsCell)
{
  host::createbasin({"Channel"}, true);
  host::defineclasses({0.25, 0.5, 1});
  const Subbasin river = channel();
  const auto give = [&river](double share) { // the second one of cell 7
    const int classes = 2;
    values shares;
    for (int cell = 0; cell < river.numcellsint; ++cell) shares.insert(shares.end(), {1, 0});
    // Shares lie cell by cell with both classes of a cell together, so 2 * 7 + 1 = 15 is the
    // second class of cell 7, counted from 0 as in the message.
    shares[classes * 7 + 1] = share;
    return output(
        [&] { SETGRAINSIZEFRACTIONS(river.name, &river.numcellsint, &classes, shares.data(), width); });
  };
  river.startwithsediment([&] {
    // Zero on paper, but the subtractions round, so a host may send a tiny value on either side of
    // it.
    EXPECT_EQ(give(1 - 0.05 - 0.15 - 0.7 - 0.1).find("WARNING"), std::string::npos);
    for (const double wrong : {-0.1, HUGE_VAL}) {
      const std::string said = give(wrong);
      EXPECT_NE(said.find("ERROR: SETGrainSizeFractions: Subbasin Channel: "), said.npos) << said;
      EXPECT_NE(said.find(" cell 7 "), said.npos) << said;
    }
  });
  EXPECT_EQ(river.activefractions(0), river.everywhere(1));
}

TEST_F(HostSediment, GoesWithWhatItPointsInto)
{
  // Each of these replaces something the sediment state refers to: the subbasin, its tables, its
  // flow or the classes. The state must go too, after which concentrations answer -1 and a
  // sediment solve stops.
  const std::function<void(Subbasin&)> changes[] = {
      [](Subbasin&) { channel("Channel", 5); },
      [](Subbasin& river) { river.settables(tables::flat(meshes::rectangle(20, 1, 100, 20), values(20))); },
      [](Subbasin& river) { INITSUBBASINFLOW(river.name, width); },
      [](Subbasin&) {
        host::defineclasses({0.25, 0.5, 1});
      }};
  for (const auto& change : changes) {
    Subbasin river = sandchannel();
    river.startwithsediment([&] { river.formula("Wu"); });
    river.solvesediment(0, 600, {100});
    change(river);
    EXPECT_EQ(river.concentrations()[0], -1);
    stops::expectstop([&] { river.solvesediment(1, 600); },
                      "SOLVESubbasinFlowSediment: Could not find subbasin");
  }
  // The basin was created with sediment, but this new subbasin never went through the sediment
  // setup, so its start has to stop.
  const Subbasin river = channel();
  stops::expectstop([&] { river.start(); }, "INITSubbasinSedimentState: Could not find SedRegion");
}

// After the next initial state, the run is that of a host which had the value from the start.
TEST_F(HostSediment, AValueActsInFullWheneverItComes)
{
  enum moment { beforecheck, aftercheck, afterwarmup, afterrun };
  // The first one changes nothing, so it shows that a new initial state alone wipes out an earlier
  // run.
  const std::function<void(const Subbasin&)> changes[] = {[](auto&) {},
                                                          [](auto& s) {
                                                            s.fractions({30, 20, 50, 0, 0});
                                                          },
                                                          [](auto& s) { s.parameters(3000, 0.1, 0.3, 2); },
                                                          [](auto& s) { setmobility(s, 3); }};
  // A channel that is dry at first, or rain on a hillside after a warm-up.
  const auto play = [](const Subbasin& s, bool israiny) {
    s.setflow("Head", israiny ? 5 : 100);
    if (israiny) s.warmup(10, 0.5);
    values results;
    for (const int period : {0, 1}) {
      s.solvesediment(period / 3.0, 1200, s.everywhere(israiny ? 0.05 : 0), israiny ? 5e-5 : 0);
      results.push_back(s.load("Foot"));
      for (const values& cells : {s.concentrations(), s.bedchanges(), s.activefractions(2)})
        results.insert(results.end(), cells.begin(), cells.end());
    }
    return results;
  };
  const auto live = [&](const char* formula, bool israiny, const auto& change, moment when) {
    host::createbasin({israiny ? "Slope" : "Channel"}, true);
    host::defineclasses(fivelimits);
    const Subbasin s = israiny ? hillside(5, 2) : channel("Channel", 10);
    if (israiny) s.flow("Head", host::outerfaces(meshes::rectangle(5, 2, 30, 30), -1, 0), 0.02);
    s.startwithsediment([&] {
      s.fractions({1, 2, 47, 40, 10});
      s.formula(formula);
      s.cohesive("Linear", 0.005, 0.1);
      s.parameters(500, 0.5);
      if (when == beforecheck) change(s);
    });
    // A warm-up or a whole earlier run leaves water, load and a changed bed behind, which the new
    // initial state must clear. A value given right after the start gets no new state and must
    // still count in full.
    if (when == afterwarmup) s.setflow("Head", 5), s.warmup(20, 0.5);
    if (when == afterrun) play(s, israiny);
    if (when != beforecheck) change(s);
    if (when > aftercheck) INITSUBBASINFLOWSTATE(s.name, width);
    return play(s, israiny);
  };
  for (const char* formula : {"Wu", "Ackers-White", "Laursen-Copeland"})
    for (const bool israiny : {false, true})
      for (const auto& change : changes) {
        const values expected = live(formula, israiny, change, beforecheck);
        // Keeps the comparison from passing on runs that move nothing.
        EXPECT_GT(expected[0], 0);
        for (const moment when : {aftercheck, afterwarmup, afterrun})
          EXPECT_EQ(live(formula, israiny, change, when), expected)
              << formula << (israiny ? ", rain" : "") << ", change " << &change - changes << " at " << when;
      }
}

TEST_F(HostSediment, AValueThatIsPassedOverDrawsOneLine)
{
  constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  // One call can spoil two settings, as a rate of -1 does, and both then share a line. A rate of
  // 6e5 is passed over as a mass rate only.
  const struct {
    std::function<void(const Subbasin&)> give;
    const char* quantity;
  } cases[] = {{[](auto& r) { r.cohesive("Linear", 1, -1); }, ": rate, mass rate"},
               {[](auto& r) { r.cohesive("Linear", 6e5, 1); }, ": mass threshold"},
               {[](auto& r) { r.cohesive("Linear", 1, 6e5); }, ": mass rate"},
               {[](auto& r) { setmobility(r, 1e6); }, ": mobility factor"},
               {[](auto& r) { setmobility(r, nan); }, ": mobility factor"},
               {[](auto& r) { r.parameters(0, 1, 1, -0.5); }, ": load factor"},
               {[](auto& r) { r.parameters(0, 1e6); }, ": adaptation coefficient"}};
  const Subbasin river = sandchannel();
  river.startwithsediment([&] {
    for (const auto& given : cases) {
      const std::string said = output([&] { given.give(river); });
      EXPECT_EQ(count(said, "WARNING: "), 1) << given.quantity;
      EXPECT_EQ(count(said, "Subbasin Channel"), 1) << given.quantity;
      // The line break ties the quantity to the end of the line, so a further name after it fails
      // the test.
      EXPECT_EQ(count(said, given.quantity + std::string("\n")), 1) << said;
    }
  });
}

TEST_F(HostSediment, ANameWithNothingBehindItEndsTheCheck)
{
  const Subbasin river = sandchannel();
  for (const char* name : {"None", "User", "Report12"})
    stops::expectstop(
        [&] {
          river.startwithsediment(
              [&] { SETFALLVELOCITYMETHOD(river.name, host::field(name), width, width); });
        },
        "ERROR: .*[Ff]all ?[Vv]el");
  stops::expectstop([&] { river.startwithsediment([&] { river.formula("Unassigned"); }); }, "UNASSIGNED");
  // Two bounds make one class, so two shares are one too many.
  stops::expectstop([&] { river.startwithsediment([&] { river.fractions({1, 1}); }); }, "Invalid number");
}
