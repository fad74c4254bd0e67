/*
 * Drives the flow solver through its exported entry points as a host program does, and checks
 * water balance, levels, boundary flows, messages and log. A host::Subbasin handle passes the
 * subbasin's name, under which the solver keeps the state, so createbasin has to come first. From
 * there the order is mesh, tables and boundaries, run parameters, start, then boundary values and
 * solve for period after period. Many expected numbers follow by hand from inflow times seconds,
 * spread over cells of 10000 ft2.
 */
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Common/src/FileUnits.h"
#include "Common/src/SystemInfo.h"
#include "Surface/src/Registry/ModLog.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/SubbasinControl.h"
#include "tests/support/Host.h"
#include "tests/support/Logs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <functional>
#include <numeric>

using namespace surface;

namespace {

// A name of more than 16 characters, like its neighbour's.
constexpr const char* title = "Upper Elm Creek West";

const meshes::hostarrays mesh = meshes::twocells();
const tables::hostarrays flatbed = tables::flat(mesh, {0, 0}, 0.05);
const std::vector<int> east = host::outerfaces(mesh, 1, 0);

// Two cells of 100 ft side by side, with time steps of one minute.
host::Subbasin twocells(const std::vector<int>& outlet = {})
{
  // The two names agree in their first 16 characters, and the one under test comes second, so a
  // lookup that compared no more than those would find the wrong subbasin.
  host::createbasin({"Upper Elm Creek East", title});
  const host::Subbasin basin(title, mesh, flatbed);
  if (!outlet.empty()) basin.normaldepth("Out", outlet, 0.001);
  basin.threads(1);
  basin.control(-1, 60);
  basin.start();
  return basin;
}

// The start value has to be 0.0: with an int 0, accumulate would add in int and cut off the
// fractions.
double sum(const std::vector<double>& values) { return std::accumulate(values.begin(), values.end(), 0.0); }

int steps() { return subbasincontrolmodule::getsubbasincontrol(title)->step; }

} // namespace

TEST(EntryPoints, KeepTheWaterOfAClosedBasin)
{
  const host::Subbasin basin = twocells();
  basin.solve(0, 3600, {2});
  EXPECT_NEAR(sum(basin.volumes()), 7200, 1e-7);
  // The first hour brought 2 * 3600 = 7200 ft3. An hour without inflow lets the cells level out to
  // 3600 ft3 each, or 0.36 ft on 10000 ft2.
  basin.solve(1, 3600);
  const std::vector<double> volume = basin.volumes(), level = basin.levels();
  EXPECT_NEAR(sum(volume), 7200, 1e-7);
  for (int cell = 0; cell < basin.numcells; ++cell) {
    // The arrays also have entries beyond the two cells of the mesh; there the volume is 0 and the
    // level keeps the mark it had before the call.
    const bool inner = cell < 2;
    EXPECT_NEAR(volume[cell], inner ? 3600 : 0, 18) << cell;
    EXPECT_NEAR(level[cell], inner ? 0.36 : host::Subbasin::untouched, 0.002) << cell;
  }
}

TEST(EntryPoints, GiveTheSameFlowHoweverItIsAskedFor)
{
  const auto run = [](std::vector<double> periods) {
    const host::Subbasin basin = twocells(east);
    double hour = 0, outflow = 0;
    for (const double seconds : periods) {
      basin.solve(hour, seconds, {2});
      // The outflow is a mean over the period just solved, so times its length it gives a volume.
      // With what is left in the cells it must make up the 7200 ft3 that came in.
      outflow += seconds * basin.outflow("Out");
      hour += seconds / 3600;
    }
    EXPECT_NEAR(sum(basin.volumes()) + outflow, 7200, 1e-6);
    return basin.levels();
  };
  const std::vector<double> level = run({3600});
  const int metric = 1, customary = 0;
  // The unit system must not reach the solution, hence the exact comparison. It is set back
  // afterwards because it holds for the whole process.
  SETUNITSYSTEM(&metric);
  EXPECT_EQ(run({3600}), level);
  SETUNITSYSTEM(&customary);
  const std::vector<double> inhalves = run({1800, 1800});
  for (int cell = 0; cell < 2; ++cell) EXPECT_NEAR(inhalves[cell], level[cell], 1e-9);
}

TEST(EntryPoints, StartDryAgainAndRepeatTheRun)
{
  const host::Subbasin basin = twocells(east);
  basin.flow("Head", host::outerfaces(mesh, -1, 0), 0.001);
  basin.stage("Lake", {0}, 0.001); // below the first cell
  const auto run = [&basin] {
    // On the second call the basin still holds the water of the first, so the dry state and the
    // equal levels both depend on start clearing what the solver remembers.
    basin.start();
    EXPECT_EQ(sum(basin.volumes()), 0);
    for (int hour = 0; hour < 2; ++hour) {
      basin.setflow("Head", 3);
      basin.setstage("Lake", hour ? 0.3 : 0.5);
      basin.solve(hour, 3600, {0, 1});
    }
    return basin.levels();
  };
  const std::vector<double> first = run();
  EXPECT_EQ(run(), first);
}

TEST(EntryPoints, KeepSubbasinsApart)
{
  const auto prepare = [](const char* subbasinname) {
    const host::Subbasin basin(subbasinname, mesh, flatbed);
    basin.normaldepth("Out", east, 0.001);
    basin.control(-1, 60);
    basin.start();
    return basin;
  };
  host::createbasin({title});
  const host::Subbasin alone = prepare(title);
  for (int hour = 0; hour < 2; ++hour) alone.solve(hour, 3600, {2});
  const std::vector<double> level = alone.levels();

  testing::internal::CaptureStdout();
  // Brook now comes first, so the tested basin has another place than in the run alone. Its name
  // given twice draws an error, but the work goes on.
  host::createbasin({"Brook", title, title});
  const std::string said = testing::internal::GetCapturedStdout();
  EXPECT_NE(said.find("ERROR: INITBasinFlow: Two subbasins have the name: Upper Elm"), said.npos);
  const host::Subbasin brook = prepare("Brook"), creek = prepare(title);
  // The two take turns hour by hour, so state kept for one and used for the other would shift the
  // creek's levels away from the lone run.
  for (int hour = 0; hour < 2; ++hour) {
    brook.solve(hour, 3600, {5, 1});
    creek.solve(hour, 3600, {2});
  }
  EXPECT_EQ(creek.levels(), level);
  EXPECT_GT(brook.outflow("Out"), creek.outflow("Out"));
}

// In a minute the curve lets out half as much again as brought the pool to its level: it may not lag.
TEST(EntryPoints, APoolSettlesOverARatingCurve)
{
  const host::Subbasin basin = twocells();
  // The flow rises from 0 at 5 ft to 5000 ft3/s at 15 ft, so 100 ft3/s pass at 5 + 10 * 100 / 5000
  // = 5.2 ft. A foot more lets out 500 ft3/s, or 30000 ft3 in a step of 60 s, against the 20000
  // ft3 that a foot of the pool holds.
  basin.ratingcurve("Weir", east, {5, 15}, {0, 5000});
  basin.start();
  // One second of 50000 ft3/s fills each cell of 10000 ft2 to 5 ft, where the curve begins.
  basin.solve(0, 1, {5e4, 5e4});
  for (int hour = 0; hour < 2; ++hour) basin.solve(hour, 3600, {100});
  EXPECT_NEAR(basin.outflow("Weir"), 100, 0.1);
  EXPECT_NEAR(basin.levels()[1], 5.2, 0.01);
}

// The upper one's outlet takes the stage of the inlet below, which must not follow the flow at once.
TEST(EntryPoints, JoinTwoReachesByTheirStages)
{
  constexpr double length = 1000, fall = 0.5, slope = fall / length, river = 2000;
  const meshes::hostarrays reach = meshes::rectangle(4, 1, length, 100);
  const std::vector<int> head = host::outerfaces(reach, -1, 0), foot = host::outerfaces(reach, 1, 0);
  host::createbasin({"Upper", "Lower"});
  const host::Subbasin upper("Upper", reach, tables::slope(reach, 8 * fall, fall));
  const host::Subbasin lower("Lower", reach, tables::slope(reach, 4 * fall, fall));
  upper.stage("Foot", foot, slope);
  lower.normaldepth("Foot", foot, slope);
  for (const host::Subbasin& basin : {upper, lower}) {
    basin.flow("Head", head, slope);
    basin.control(0.4, 60);
    basin.start();
  }
  double level = 4 * fall;
  for (int minute = 0; minute < 600; ++minute) {
    // The order matters: the upper reach solves against the stage that the lower one reached a
    // minute ago, then its outflow feeds the lower one, whose new level serves the next minute.
    upper.setflow("Head", river);
    upper.setstage("Foot", level);
    upper.solve(minute / 60.0, 60);
    const double flow = upper.outflow("Foot");
    // The first 500 minutes are left for the flow to settle; after that it must stay between 1980
    // and 2020 ft3/s, so a swing between the reaches would show.
    if (minute > 500) {
      ASSERT_NEAR(flow / river, 1, 0.01) << minute;
    }
    lower.setflow("Head", flow);
    lower.solve(minute / 60.0, 60);
    level = lower.waterlevel("Head");
  }
}

TEST(EntryPoints, HandTheRunParametersToTheSolver)
{
  const host::Subbasin basin = twocells();
  const solvercontroltype& control = mod_q2d::getsolverregion(title)->control;
  basin.threads(0); // all processors for the flow
  EXPECT_EQ(subbasincontrolmodule::getsubbasincontrol(title)->numthreads, 1);
  EXPECT_EQ(control.numthreads, systeminfomodule::getnumberthreads(0));
  // The 0.3 ends as 0.5 in the solver, and not before the next start; until then the 1 given to
  // control holds.
  basin.implicitfactor(0.3);
  basin.control(1, 60, 1e-3, 200);
  EXPECT_EQ(control.cn, 1); // until the flow is initialised again
  basin.start();
  EXPECT_EQ(control.cn, 0.5);
  EXPECT_EQ(control.tolinnerresmaxconv, 1e-3);
  EXPECT_EQ(control.toloutercormaxconv, 1e-3);
  EXPECT_EQ(control.maxiter, 100);
}

TEST(EntryPoints, CutAPeriodIntoStepsAndRampTheWarmUp)
{
  const host::Subbasin basin = twocells();
  basin.flow("Head", east, 0.001);
  basin.start();
  basin.setflow("Head", 1);
  basin.warmup(10, 0.5); // factors 0, 0.2 ... 0.8, then 1
  EXPECT_EQ(steps(), 11);
  // The factors add up to 0 + 0.2 + 0.4 + 0.6 + 0.8 + 5 * 1 = 7, each for 60 s at 1 ft3/s. The
  // mean is 420 / 600 = 0.7, negative as an outflow because it enters.
  EXPECT_NEAR(sum(basin.volumes()), 60 * 7, 1e-7);
  EXPECT_NEAR(basin.outflow("Head"), -0.7, 1e-9);
  basin.warmup(-1, 0.5);
  EXPECT_EQ(steps(), 11);

  basin.start();
  basin.warmup(10, -2); // no ramp
  EXPECT_NEAR(sum(basin.volumes()), 60 * 10, 1e-7);
  // 150 s need three steps, as two of 60 s leave 30 s over. The start above set the count back, so
  // it stands one past 10 + 3.
  basin.solve(0, 150, {1});
  EXPECT_EQ(steps(), 14);
}

TEST(EntryPoints, LeaveTheInflowsOfAPeriodOutOfALaterWarmUp)
{
  const host::Subbasin basin = twocells();
  basin.solve(0, 600, {1});
  // Had the warm-up kept the inflow of 1 ft3/s, its ramp would have added 420 ft3.
  basin.warmup(10, 0.5);
  EXPECT_NEAR(sum(basin.volumes()), 600, 1e-7);
}

// The boundary lies on a face that the second mesh doesn't have.
TEST(EntryPoints, TakeAnotherMesh)
{
  host::Subbasin basin = twocells(east);
  basin.solve(0, 600, {1});
  const auto square = meshes::rectangle(1, 1, 100, 100);
  // The flow state belonged to the old mesh, so solve reports that there is none, and the volumes
  // come back as unset until tables and start follow.
  basin.setmesh(square);
  testing::internal::CaptureStdout();
  basin.solve(0, 600, {1});
  EXPECT_EQ(basin.volumes(), std::vector<double>(basin.numcells, unsetnumber));
  const std::string said = testing::internal::GetCapturedStdout();
  EXPECT_NE(said.find("ERROR: SOLVESubbasinFlow: No initial flow state for subbasin: Upper"), said.npos);

  basin.settables(tables::flat(square, {0}));
  basin.start();
  basin.solve(0, 600, {1});
  EXPECT_NEAR(sum(basin.volumes()), 600, 1e-9);
  EXPECT_EQ(basin.outflow("Out"), 0);
}

TEST(EntryPoints, WriteNoMoreThanTheCallerHasRoomFor)
{
  const host::Subbasin basin = twocells();
  basin.solve(0, 600, {1, 1});
  const host::field unknown("upper elm creek west");
  const struct {
    void (*getter)(const char*, double*, const std::int32_t*);
    double value, behind; // of the second cell or face, and behind all of them
  } getters[] = {{GETSUBBASINCELLAREAWET, 10000, -7},
                 {GETSUBBASINCELLVOLUME, 600, 0},
                 {GETSUBBASINCELLWATERLEVEL, 0.06, -7},
                 {GETSUBBASINCELLVELOCITY, 0, 0},
                 {GETSUBBASINFACEVELOCITY, 0, 0}};
  for (const auto& [getter, value, behind] : getters) {
    // 20 is more than there are cells or faces, so the last entry shows what a getter does with
    // surplus room: volume and velocities are filled up with 0, the others leave the -7.
    const int all = 20, one = 1;
    std::vector<double> values(all, -7);
    getter(basin.name, values.data(), &one);
    EXPECT_EQ(values[1], -7);
    getter(basin.name, values.data(), &all);
    EXPECT_NEAR(values[1], value, 1e-9);
    EXPECT_EQ(values[all - 1], behind);
    getter(unknown, values.data(), &one);
    EXPECT_EQ(values[0], unsetnumber);
    EXPECT_NEAR(values[1], value, 1e-9);
  }
  EXPECT_EQ(basin.waterlevel("Out"), -9999);
  EXPECT_EQ(basin.outflow("Out"), 0);
}

// An inflow or a length that isn't a number would end the host's process, or never end.
TEST(EntryPoints, LeaveOutAPeriodThatMakesNoSense)
{
  const host::Subbasin basin = twocells();
  const double nan = std::nan(""), endless = HUGE_VAL;
  // One bad value drops the period for the whole subbasin: the first cell's inflow of 1 doesn't
  // arrive either.
  basin.solve(0, 600, {1, nan});
  basin.solve(0, endless, {1, 1});
  testing::internal::CaptureStdout();
  basin.warmup(endless, 0.5);
  const std::string said = testing::internal::GetCapturedStdout();
  EXPECT_NE(said.find("ERROR: INITSubbasinWarmUp: Subbasin Upper Elm Creek West: "), said.npos);
  EXPECT_EQ(sum(basin.volumes()), 0);
  basin.solve(0, 600, {1, 1});
  EXPECT_NEAR(sum(basin.volumes()), 1200, 1e-9);
}

// Each draws one line, which names the subbasin, and changes nothing.
TEST(EntryPoints, SayWhatIsWrongWithACall)
{
  enum moment { withoutmesh, withouttables, beforeflow, running, never };
  struct mistake {
    moment when;
    const char* line;
    std::function<void(const host::Subbasin&)> make;
  };
  const auto run = [](const mistake& given) {
    host::Subbasin basin = twocells();
    // Registering the name anew drops the mesh, tables and flow state that twocells gave it, so
    // the stages below start from nothing.
    host::createbasin({title});
    const auto at = [&](moment now) {
      if (now == given.when) given.make(basin);
    };
    const std::vector<std::string> lines = logs::complaintsof([&] {
      at(withoutmesh);
      basin.setmesh(mesh);
      at(withouttables);
      basin.settables(flatbed);
      basin.normaldepth("Out", east, 0.001);
      at(beforeflow);
      basin.start();
      basin.solve(0, 600, {2});
      at(running);
      basin.solve(1, 600, {2});
    });
    std::vector<double> results = basin.levels();
    results.push_back(basin.outflow("Out"));
    return std::pair(lines, results);
  };

  const auto initialise = [](auto& basin) { INITSUBBASINFLOW(basin.name, host::width); };
  const auto begin = [](auto& basin) { INITSUBBASINFLOWSTATE(basin.name, host::width); };
  // Turns an entry point into a mistake that ignores the basin handed in and names one that
  // doesn't exist.
  const auto elsewhere = [](auto call) { return [call](auto&) { call(host::field("Ford"), host::width); }; };
  const mistake mistakes[] = {
      {withoutmesh, "ERROR: INITSubbasinFlow: Subbasin Upper Elm Creek West: ", initialise},
      {withouttables, "ERROR: INITSubbasinFlow: Subbasin Upper Elm Creek West: ", initialise},
      {beforeflow, "ERROR: INITSubbasinFlowState: Subbasin Upper Elm Creek West: ", begin},
      {running, "ERROR: INITSubbasinFlow: Subbasin Ford: ", elsewhere(INITSUBBASINFLOW)},
      {running, "ERROR: INITSubbasinFlowState: Subbasin Ford: ", elsewhere(INITSUBBASINFLOWSTATE)},
      {running, "ERROR: INITSubbasinWarmUp: Subbasin Upper Elm Creek West: ",
       [](auto& basin) { basin.warmup(NAN, 0.5); }},
      {running, "ERROR: SOLVESubbasinFlow: The period is -600 s long for subbasin Upper Elm Creek West",
       [](auto& basin) { basin.solve(1, -600, {2}); }},
      {beforeflow, "WARNING: Boundary Lake of subbasin Upper Elm Creek West has no effect without faces",
       [](auto& basin) { basin.stage("Lake", {}, 0.001); }},
      {beforeflow, "WARNING: Boundary Head of subbasin Upper Elm Creek West has no effect at face 2",
       [](auto& basin) { basin.flow("Head", {1}, 0.001); }},
      {beforeflow,
       "WARNING: Boundary Inflow from the subbasin Upper E of subbasin Upper Elm Creek West has no effect "
       "any more at face 4",
       [](auto& basin) {
         // Both names are cut to the same 32 characters, "Inflow from the subbasin Upper E", so
         // the second call takes the place of the first one's boundary.
         basin.flow("Inflow from the subbasin Upper Elm Creek", host::outerfaces(mesh, -1, 0), 0.001);
         basin.flow("Inflow from the subbasin Upper Elm Brook", host::outerfaces(mesh, 0, 1), 0.001);
       }},
      {beforeflow, "ERROR: Boundary Out of subbasin Upper Elm Creek West needs a slope above 0",
       [](auto& basin) { basin.normaldepth("Out", east, 0); }},
      {beforeflow, "ERROR: Boundary Foot of subbasin Upper Elm Creek West needs a slope above 0",
       [](auto& basin) { basin.normaldepth("Foot", {0}, -0.001); }},
      {beforeflow, "ERROR: Boundary Out of subbasin Upper Elm Creek West needs a rating curve",
       [](auto& basin) {
         // The curve starts with a flow of -1 and is refused; the normal depth that Out already
         // had stays in force, or the results would differ.
         basin.ratingcurve("Out", east, {0, 1}, {-1, 5});
       }}};
  const auto undisturbed = run({never, "", {}});
  EXPECT_TRUE(undisturbed.first.empty());
  for (const mistake& given : mistakes) {
    const auto [lines, results] = run(given);
    EXPECT_EQ(results, undisturbed.second) << given.line;
    EXPECT_EQ(lines.size(), 1u) << given.line;
    EXPECT_TRUE(!lines.empty() && lines[0].starts_with(std::string(" ") + given.line)) << given.line;
  }
}

// A host that never names a log may have a file of its own under the usual name.
TEST(EntryPoints, KeepAFileThatNobodyNamedAsTheLog)
{
  const std::string file = logs::fresh("host.txt");
  std::ofstream(file) << "mine\n";
  // A log still connected from before is let go first, so the next message has to open the file by
  // the name set here.
  disconnectunit(logunit);
  mod_log::setlogfilename(file);
  host::createbasin({title}, true);
  disconnectunit(logunit);
  twocells();
  disconnectunit(logunit);
  EXPECT_TRUE(logs::contents(file).starts_with("mine\n"));
}

// Naming the log empties an older file once; what is written from then on stays.
TEST(EntryPoints, KeepTheLog)
{
  const std::string file = logs::fresh("entry-points.log");
  std::ofstream(file) << "last year\n";
  const auto name = [](std::string path, std::size_t width) {
    path.resize(std::max(path.size(), width), ' ');
    SETLOGFILE(path.data(), std::int64_t(path.size()));
  };
  name(file, 256);
  twocells();
  EXPECT_EQ(mod_q2d::getsolverregionindex("Nowhere"), 0);
  name(file, 300); // padded further than the field
  // One character too many for the field, so the call must leave the name as it is.
  name(std::string(257, 'x'), 257);
  EXPECT_EQ(mod_log::logfilename.trim(), file);
  mod_log::closelogfile();
  EXPECT_FALSE(isconnected(logunit));

  const std::string log = logs::contents(file);
  // Found at 0, so the header comes first and "last year" is gone. The Nowhere line, written
  // before the file was named a second time, must still be there.
  EXPECT_EQ(log.find("  >>> Begin 2-D Surface <<<\n\n    Run Date is:  "), 0);
  for (const char* line : {"Diffusion Wave", "Failed to find solver region for name: Nowhere\n", ">>> END"})
    EXPECT_NE(log.find(line), log.npos) << line;
}
