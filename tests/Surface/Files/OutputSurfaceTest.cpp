/*
 * Runs a two-cell pond and a river and compares the text that the output code writes with exact
 * rows or with values in feet and metres. A test creates a basin, asks for maps, boundary series
 * or the flow log, lets the basin solve, and calls writeoutsurface with the set's position, the
 * step in seconds, the time in hours and a sediment flag. The rows are then read back from the
 * folder by result name. Basins, output sets and the choice of units are shared global state, so a
 * result has to be asked for before the write that should hold it.
 */
#include "Surface/src/Files/OutputSurfaceFiles.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/SubbasinControl.h"
#include "tests/Surface/Files/Output.h"
#include "tests/support/Stops.h"

#include <cmath>

using namespace output;
namespace fs = std::filesystem;

namespace {

using Maps = Folder;
using Series = Folder;
using FlowLog = Folder;
using Status = Folder;
using Files = Folder;

constexpr int innerface = 1; // of the pond, counted from 0

// The values 200 and 100 end up as depths of 2 and 1 ft, so the surface stands at 102 and 101 ft.
// This unevenness is what drives water through the common face in the next step.
void fillpond(const host::Subbasin& basin) { basin.solve(0, 1, {200, 100}); }
// Needs fillpond before it. One more second lets the water run: the levels 102 and 101 become
// 101.54568 and 101.45432, and their sum stays 203.
void settlepond(const host::Subbasin& basin) { basin.solve(1 / 3600.0, 1); }

// Asks for the latest log row as a host program would, by a blank-padded name and pointers. The
// row has one place more than the default room, so a write past the end shows up as a changed last
// value.
values flowrow(int room = 20, const char* name = "Pond")
{
  values row(21, host::Subbasin::untouched);
  GETSUBBASINLOGFLOW(host::field(name), &room, row.data());
  return row;
}

std::string status(const char* name = "Pond")
{
  // The call takes addresses, so the numbers need variables that outlive it.
  const double hours = 1.5, remaining = 1200;
  const int substep = 123456789;
  return printed([&] { statussubbasin(host::field(name), &hours, &substep, &remaining, host::width); });
}

} // namespace

// The flow is worked out by hand in SolverRegion2dTest.cpp.
TEST_F(Maps, HoldThePondInBothSystemsOfUnits)
{
  create({"Pond"});
  const host::Subbasin basin = pond();
  for (const char* name : {"Cell Water Level", "Cell Hydraulic Depth", "Cell Velocity", "Face Velocity",
                           "Face Hydraulic Depth", "Face Flow", "Face Area"})
    addoutsurfacearraymapvariable(name, 0);
  // A leftover file must be replaced by the first row. Were it appended to, the exact text below
  // would start with this line.
  std::ofstream(path("Pond-Cell Water Level")) << "an earlier run\n";
  fillpond(basin);
  settlepond(basin);
  // Nothing is solved between the two writes, so the second row is the first one converted to
  // metres, and any difference beyond the factor is an error of the conversion.
  for (const int ismetric : {0, 1}) {
    setmetric(ismetric);
    EXPECT_EQ(printed([] { writeoutsurface(1, 1, 2 / 3600.0, false); }), "");
  }

  // Stored values stay in feet and are converted on writing: 101.54568 * 0.3048 = 30.95112. The
  // header comes once, with row 0, and counts the cells from 0.
  EXPECT_EQ(text("Pond-Cell Water Level"), "  Step,      TimeHrs,          0,            1,\n"
                                           "     0,      0.00056,    101.54568,    101.45432,\n"
                                           "     1,      0.00056,     30.95112,     30.92328,\n");
  expectnear(column("Pond-Cell Hydraulic Depth", 2), {1.54568, 0.47112});
  // This speed is taken from the solver instead of a worked number. The check that it exceeds 1
  // keeps two zeros from passing as agreement.
  const double speed = basin.velocities()[1];
  EXPECT_GT(speed, 1);
  expectnear(column("Pond-Cell Velocity", 3), {speed, speed * 0.3048});
  // Columns 0 and 1 hold the row number and the time, so face n is found in column 2 + n.
  expectnear(column("Pond-Face Velocity", 2 + innerface), {2.27159, 0.69238});
  expectnear(column("Pond-Face Hydraulic Depth", 2 + innerface), {2, 0.6096});
  // Each quantity has its own power of 0.3048: a flow takes the third, 45.43185 * 0.0283168 =
  // 1.28649, and an area the second, 20 * 0.092903 = 1.85806.
  expectnear(column("Pond-Face Flow", 2 + innerface), {45.43185, 1.28649});
  expectnear(column("Pond-Face Area", 2 + innerface), {20, 1.85806});
  EXPECT_EQ(lastrow("Pond-Face Area").size(), 7U);
}

TEST_F(Maps, LimitTheFaceVelocityAndWarnOfMissingNames)
{
  create({"Pond"});
  fillpond(pond());
  // Trailing blanks are dropped from a name, but capitals count: this one is found, while "face
  // flow" below doesn't answer to "Face Flow".
  addoutsurfacearraymapvariable("Face Velocity  ", 0);
  addoutsurfacearraymapvariable("face flow", 0);
  // Set by hand after the solve, so that the write meets an enormous speed, a large negative one
  // and a NaN.
  mod_q2d::getsolverregion("Pond")->solver.facevel = {1e9, -2e4, 5, NAN, 0, 0, 0};
  setmetric(1);
  const std::string said = printed([] { writeoutsurface(1, 1, 0, false); });
  EXPECT_EQ(count(said, " WARNING: GETOutVarByName: Variable Not found: "), 6);
  EXPECT_EQ(count(said, "Not found: Face Flow\n"), 1);
  // The limit of 10000 applies after the conversion: 1e9 ft/s is cut to 10000, while -2e4 becomes
  // -6096 and passes. Cut before it, the first would read 3048. The NaN is written as it is.
  EXPECT_EQ(
      count(text("Pond-Face Velocity"), "0.00000,  10000.00000,  -6096.00000,      1.52400,          NaN,"),
      1);
}

TEST_F(Series, ShowARiverAfterItsWarmUp)
{
  create({"River"});
  const host::Subbasin basin = river();
  basin.start();
  basin.setflow("Inlet", 100);
  basin.warmup(120, 0.1);
  // With the speeds wiped and marked as out of date, the writer must work them out itself, or the
  // velocity and flow rows would be zero.
  solverregiontype& region = *mod_q2d::getsolverregion("River");
  region.solver.facevel.fill(0); // nobody has asked for them
  region.solver.uptodatefacevel = false;

  // Each quantity is asked for under a plain name, giving one value per boundary, and under a face
  // name, giving one per face. The dimension is the power of 0.3048 that turns feet into metres.
  // The numbers belong together: 2.4918 * 40.1317 = 100 and 20 * 2.0066 = 40.13.
  const struct {
    std::string name, facename;
    double value;
    int dimension;
  } outlet[] = {{"Velocity", "Face Velocity", 2.4918, 1},
                {"Area", "Face Area", 40.1317, 2},
                {"Width", "Face Width", 20, 1},
                {"Flow", "Face Flow", 100, 3},
                {"Hydraulic Depth", "Face Hydraulic Depth", 2.0066, 1},
                {"Stage", "Face Water Level", 102.0066, 1}};
  // Comes before the variables, because these are added to the boundaries that the set holds at
  // that moment.
  addboundaries();
  for (const auto& row : outlet)
    for (const std::string& name : {row.name, row.facename}) addoutsurfacebcvariable(1, name, 0);
  writeoutsurface(1, 60, 1.5, false);
  // Flow into the basin counts as negative, so the inlet given 100 shows -100 and the outlet shows
  // +100.
  EXPECT_EQ(text("River-Inlet-Flow"), "  Step,     TimeHrs,      Value\n"
                                      "     0,      1.5000,   -100.00000\n");
  // Stored face numbers start at 1 and the header's at 0, hence 9 here and 8 below.
  ASSERT_EQ(subbasinbcmodule::subbasinbcarray()(1).bc(2).boundaryfaces(1), 9);
  EXPECT_EQ(text("River-Outlet-Face Width"), "  Step,     TimeHrs,           8,\n"
                                             "     0,      1.50000,     20.00000,\n");
  // The second write adds a metric row under the one in feet, so each column read below holds the
  // same value in both units.
  setmetric(1);
  writeoutsurface(1, 60, 1.5, false);
  for (const auto& row : outlet)
    for (const std::string& name : {row.name, row.facename}) {
      SCOPED_TRACE(name);
      expectnear(column("River-Outlet-" + name, 2), {row.value, row.value * std::pow(0.3048, row.dimension)},
                 1e-4);
    }

  addoutsurfacearraymapvariable("Face Area", 0);
  // With a solver type of 0 there is no flow to describe: the areas turn to zero but the rows keep
  // their length, one value for the outlet and ten for the map.
  region.control.solvertype = 0;
  writeoutsurface(1, 60, 1.5, false);
  EXPECT_EQ(lastrow("River-Outlet-Area"), values{0});
  EXPECT_EQ(lastrow("River-Face Area"), values(10, 0));
}

TEST_F(FlowLog, SumsUpTheLatestStep)
{
  create({"Pond"});
  const host::Subbasin basin = pond();
  // A NaN fails this comparison too, so a row asked for before the first solve has to hold
  // ordinary numbers.
  for (const double value : flowrow()) EXPECT_LT(std::abs(value), 1000);
  initoutputsurfacearraylogflow(0);
  fillpond(basin);
  settlepond(basin);
  // Filled by hand to pin the formats. The log shows both counters less one and their difference
  // as the inner count: 7 and 3 give 6, 2 and 4.
  solverconvergencetype& conv = mod_q2d::getsolverregion("Pond")->convergence;
  conv.iter = 7, conv.iterouter = 3;
  // The cell is written less one, 1234567, while a cell of 0 further down stays 0 and doesn't
  // become -1. The tiny residual needs three digits of exponent, which push out the letter E:
  // 1.053-100.
  conv.outercormax = -1.25, conv.outercormaxcell = 1234568;
  conv.innerresmax = 1.053e-100, conv.innerresmaxcell = 0;
  writeoutsurface(1, 1, 1.5, false);
  // The extremes name their cells and faces from 1: the deeper first cell is 1 and the common face
  // 2. The status block counts the same things from 0.
  EXPECT_EQ(
      text("Pond_2D-Flow_log"),
      "  Step,     TimeHrs, TimeStepSec, IterTotal, IterOuter, IterInner, MaxAbsFaceVel, FaceMaxAbsVel, "
      "MinCellDepth, CellMinDepth, MaxCellDepth, CellMaxDepth, MaxCellWSE, CellMaxWSE, MinCellWSE, "
      "CellMinWSE, MaxOuterCorr, MaxOuterCorrCell, MaxInnerRes, MaxOuterResCell,\n"
      "      1.,      1.500,      1.000,     6.,     2.,     4.,  2.272E+00,     2.,  1.454E+00,     2., "
      " 1.546E+00,     1.,  1.015E+02,     1.,  1.015E+02,     2., -1.250E+00, 1234567.,  1.053-100,     "
      "0.,\n");

  setmetric(1);
  // The same row through the host's call, in metres. The first two places, step and time in the
  // file, are left as they were, and so is the 21st, which lies beyond the room of 20.
  expectnear(flowrow(), {-7, -7,       1, 6,        2, 4,      0.69238, 2, 0.44328, 2, 0.47112,
                         1,  30.95112, 1, 30.92328, 2, -0.381, 1234567, 0, 0,       -7});
  const values shortrow = flowrow(5);
  EXPECT_EQ(shortrow[4], 2);
  // With room for 5, places 2 to 4 are filled. The 2 at the front and the 16 behind stay
  // untouched, which makes 18.
  EXPECT_EQ(std::ranges::count(shortrow, host::Subbasin::untouched), 18);
}

TEST_F(Status, IsABlockInFeet)
{
  create({"Pond"});
  const host::Subbasin basin = pond();
  // Before a solve the outflow can't be had, which gives a warning, but the block still prints,
  // with zeros for its extremes.
  const std::string before = status();
  EXPECT_TRUE(before.starts_with(" WARNING: GETSubbasinOutFlow"));
  EXPECT_EQ(count(before, "Depth (ft):         0.000D+00(     0)\n"), 4) << before;
  // 308 is the exponent of the largest double, which would show if a minimum were printed without
  // having met a cell.
  EXPECT_EQ(count(before, "308"), 0) << before;

  fillpond(basin);
  solverregiontype& region = *mod_q2d::getsolverregion("Pond");
  region.convergence.iter = 7, region.convergence.innerresmax = 2.1e-3,
  region.convergence.outercormax = -1e-5;
  // The NaN is passed over. Of -3 and 3, equal in size, the first is reported with its sign, at
  // face 2 counted from 0.
  region.solver.facevel = {NAN, 2.5, -3, 3, 0, 0, 0};
  // The units are switched to metres on purpose: the block must stay in feet all the same.
  setmetric(1);
  EXPECT_EQ(status(), "Subbasin:                   Pond\n"
                      "  Simulation:\n"
                      "    Time (hrs):             1.500D+00\n"
                      "    Step:                   2       \n"
                      "  Time Period:\n"
                      "    Substep:                123456789\n"
                      "    Remaining Time (s):     1.200D+03\n"
                      "  Time Step (s):            1.000D+00\n"
                      "  Convergence: \n"
                      "    Number of Iterations:   7       \n"
                      "    Inner Residual (ft):    2.100D-03\n"
                      "    Outer Correction (ft): -1.000D-05\n"
                      "  Excess Stats: \n"
                      "    Min Depth (ft):         1.000D+00(     1)\n"
                      "    Max Depth (ft):         2.000D+00(     0)\n"
                      "  Flow Stats: \n"
                      "    Max Face Vel (ft/s):   -3.000D+00(     2)\n"
                      "    Min WSE (ft):           1.010D+02(     1)\n"
                      "    Max WSE (ft):           1.020D+02(     0)\n"
                      "    Min Depth (ft):         1.000D+00(     1)\n"
                      "    Max Depth (ft):         2.000D+00(     0)\n"
                      "    Outflow (ft^3/s):       0.000D+00\n");

  // The block above shows step 2, which is no multiple of 3, so nothing is printed. The solve
  // below brings step 3 and the block returns.
  subbasincontrolmodule::setsubbasinscontrolstatusincrement(3);
  EXPECT_EQ(status(), "");
  settlepond(basin);
  EXPECT_EQ(count(status(), "\n"), 22);
}

TEST_F(Files, GetARowWhenTheirIntervalIsFull)
{
  create({"Pond"});
  pond();
  addoutsurfacearraymapvariable("Cell Water Level", 3600);
  // Asking again for a map that the set already has leaves its interval alone: the rows below
  // still come by the 3600 s of the first request.
  addoutsurfacearraymapvariable("Cell Water Level", 0);
  // The first call gives the map its row at time 0 although no interval has passed. No log has
  // been asked for yet, so its row counter stays 0.
  writeoutsurface(1, 700, 0, false);
  EXPECT_EQ(firstset().inclogflow, 0);
  initoutputsurfacearraylogflow(3600);
  const auto run = [](int first, int last) {
    printed([&] {
      for (int call = first; call <= last; ++call) writeoutsurface(1, 700, call * 700 / 3600.0, false);
    });
  };
  run(1, 14);
  // Steps of 700 s fill 3600 s at the sixth call, 4200 s. The 600 s too many are dropped, so the
  // next row needs six more calls, 8400 s. Carried over, they would have brought it at 7700 s.
  expectnear(column("Pond-Cell Water Level", 1), {0, 4200 / 3600.0, 8400 / 3600.0});
  // The log has no row at the start: its first one comes when the interval is full.
  expectnear(column("Pond_2D-Flow_log", 1), {1.167, 2.333});

  // Asking for the log again empties the file down to its header but keeps the row number and the
  // time gathered so far.
  initoutputsurfacearraylogflow(3600);
  EXPECT_EQ(lines("Pond_2D-Flow_log").size(), 1U);
  fs::remove(path("Pond-Cell Water Level"));
  // Calls 13 and 14 had gathered 1400 s, and these four add 2800, so both files get a row at 4200
  // s, the time 12600 s. Had the log's time been reset, it would have none.
  run(15, 18);
  EXPECT_EQ(column("Pond_2D-Flow_log", 0), values{3});
  // A map that vanishes in mid-run is begun anew with the next row number and no header, since the
  // header goes with row 0.
  EXPECT_EQ(text("Pond-Cell Water Level"), "     3,      3.50000,    100.00000,    100.00000,\n");
}

TEST_F(Files, WidenTheirColumns)
{
  create({"Pond"});
  outvartype variable;
  initoutvar(variable, 1, "Pond", "Wide", 0);
  writeoutvar(variable, Array1<double>{1.5, 2.25, -0.123456});
  // Seven digits overrun the six of the row number. Columns grow instead of showing stars or
  // cutting digits, so a reader has to split at the commas.
  variable.inc = 1000000;
  writeoutvar(variable, Array1<double>{1e8, -1e6, INFINITY});
  EXPECT_EQ(text("Pond-Wide"), "  Step,      TimeHrs,          0,            1,            2,\n"
                               "     0,      0.00000,      1.50000,      2.25000,     -0.12346,\n"
                               "1000000,      0.00000,100000000.00000,-1000000.00000,     Infinity,\n");
}

TEST_F(Files, StayInTheirFolderAndApart)
{
  // Slashes, backslashes and a zero character become underscores, which keeps a name like ../../x
  // inside the folder; dots stay. The explicit length 3 keeps the text from ending at the zero
  // character.
  const std::pair<std::string, std::string> names[] = {
      {"Sub 1/2", "Sub 1_2"}, {"../../x", ".._.._x"}, {"a\\b", "a_b"}, {std::string("a\0c", 3), "a_c"}};
  // The first and last names differ, yet both turn into Sub 1_2, and so would their files.
  createsets({"Sub 1/2", "Upper", "Upper-Outlet", "Sub 1\\2"});
  outbctype boundary;
  for (const auto& [name, infile] : names) {
    addoutsurfacemapvariable(firstset(), name, 0);
    writeoutvar(*getoutvarbyname(firstset(), name), {});
    EXPECT_TRUE(fs::exists(path("Sub 1_2-" + infile))) << infile;
    initoutbc(boundary, 1, name, name);
    // The same boundary object serves each name in turn, so what the earlier one held is cleared
    // away.
    boundary.outvarbc.clear();
    addoutbcvariable(boundary, "Flow", 0);
    writeoutvarbcscalar(*getoutbcvarbyname(boundary, "Flow"), 1);
    EXPECT_TRUE(fs::exists(path(infile + "-" + infile + "-Flow"))) << infile;
  }
  // Three of the four logs are made. The fourth set would share a file with the first, so it is
  // refused and its log name stays empty.
  EXPECT_EQ(count(printed([] { initoutputsurfacearraylogflow(0); }), "ERROR: "), 1);
  EXPECT_EQ(outsurfacearray()(4).logfileflow, "");
  // Four names give a map and a boundary file each, which makes 8, and the logs add 3.
  EXPECT_EQ(numresultfiles(), 8 + 3);

  // A set "Upper-Outlet" and the boundary "Outlet" of "Upper" lead to one file name without any
  // replaced character. The first to ask keeps it, and the later variable isn't added.
  addoutsurfacemapvariable(*getoutsurfacebyname("Upper-Outlet"), "Face Flow", 0);
  initoutbc(boundary, 1, "Upper", "Outlet");
  EXPECT_EQ(printed([&] { addoutbcvariable(boundary, "Face Flow", 0); }),
            " ERROR: ADDOutBCVariable: Subbasin Upper: Another result is written to the file " +
                path("Upper-Outlet-Face Flow") + "\n");
  EXPECT_EQ(getoutbcvarbyname(boundary, "Face Flow"), nullptr);
}

TEST_F(Files, ReportWhyTheyCannotBeWritten)
{
  const struct {
    std::string reason;
    int rowsbefore;
    std::function<void(const std::string& file)> spoil;
  } faults[] = {
      {"No such file or directory", 0, [&](const std::string&) { fs::remove_all(folder); }},
      {"Is a directory", 0, [](const std::string& file) { fs::remove(file), fs::create_directory(file); }},
      {"No space left on device", 1,
       [](const std::string& file) { fs::remove(file), fs::create_symlink("/dev/full", file); }},
  };
  const auto call = [] { writeoutsurface(1, 1, 0, false); };
  // Each fault leaves the folder missing or spoiled, so folder, basin and sets are made again
  // before each use.
  const auto begin = [&] {
    fs::remove_all(folder);
    fs::create_directory(folder);
    create({"Pond"});
    pond();
  };
  for (const auto& fault : faults) {
    SCOPED_TRACE(fault.reason);
    begin();
    addoutsurfacearraymapvariable("Face Flow", 0);
    if (fault.rowsbefore) call();
    fault.spoil(path("Pond-Face Flow"));
    // A map that can't be written stops the run, while a failing log below prints an error and
    // lets it go on.
    stops::expectstop(
        call, " ERROR: APPENDOutVar: Name: Face Flow, inc: " + std::to_string(fault.rowsbefore) +
                  "\n   Make sure the output file is closed. \n   File: .*Face Flow.csv: " + fault.reason);

    begin();
    const std::string log = path("Pond_2D-Flow_log");
    initoutputsurfacearraylogflow(0);
    fault.spoil(log);
    EXPECT_TRUE(printed(call).starts_with(
        " ERROR: WRITEOutSurfaceFlowLog: Could not append flow log file \n   File: " + log + ": " +
        fault.reason + "\n"));
    if (fault.rowsbefore) continue;
    EXPECT_EQ(printed([] { initoutputsurfacearraylogflow(0); }),
              " ERROR: INITOutputSurfaceLogFlow: Subbasin Pond: Could not create the file " + log + ": " +
                  fault.reason + "\n");
    // After the failed new start the log is switched off: the next write is silent, and the
    // counter stays at the 1 it got from the failed append.
    EXPECT_EQ(count(printed(call), "ERROR"), 0);
    EXPECT_EQ(firstset().inclogflow, 1);
  }
}

TEST_F(Files, HaveNoLimitOfBoundariesOrFaces)
{
  create({"Pond"});
  const host::Subbasin basin = pond();
  for (int i = 1; i <= 21; ++i)
    basin.normaldepth(host::field(std::to_string(i)), std::vector(9, innerface), 0.001);
  fillpond(basin);
  settlepond(basin);
  addboundaries();
  addoutsurfacebcvariable(1, "Face Flow", 0);
  writeoutsurface(1, 1, 0, false);
  EXPECT_EQ(numresultfiles(), 21);
  expectnear(lastrow("Pond-21-Face Flow"), values(9, 45.43185));
}

TEST_F(Files, RefuseWhatTheyDoNotDescribe)
{
  const auto call = [] { writeoutsurface(1, 1, 0, false); };
  const auto anew = [](const char* name) {
    host::createbasin({name});
    river(name).start();
  };
  // Each action misuses the output in one way. The exact count of one error shows that the call
  // gives up there and doesn't fail again further on.
  const struct {
    std::string message;
    std::function<void()> action;
    int rows = 0; // that the map gains
  } cases[] = {
      {"WRITEOutSurface: No subbasin has an output set at position 0",
       [] { writeoutsurface(0, 1, 0, false); }},
      {"ADDOutSurfaceBCVariable: No subbasin", [] { addoutsurfacebcvariable(2, "Flow", 0); }},
      {"INITOutSurfaceBC: No subbasin",
       [] { deallocateoutputsurface(), deallocateoutputsurface(), addboundaries(); }},
      {"INITOutSurfaceBC: Subbasin River", [&] { anew("Other"), addboundaries(); }},
      {"WRITEOutSurface: Subbasin River", [&] { anew("Other"), call(); }},
      {"WRITEOutSurface: Subbasin River", [&] { DEALLOCATESUBBASINS(), call(); }},
      {"WRITEOutSurface: No initial flow state", [&] { river(), call(); }},
      {"WRITEOutSurface: Subbasin River: It has no sediment: its set-up hasn't been checked, or the card "
       "SEDIMENT_TRANSPORT isn't ON",
       [] { writeoutsurface(1, 1, 0, true); }, 1},
      {"APPENDOutVar: Subbasin River: A row of 2 values",
       [&] { firstset().outbc.clear(), host::createbasin({"River"}), pond("River"), call(); }},
      {"WRITEOutBCFlow: Subbasin River: Boundary Outlet",
       [&] { subbasinbcmodule::subbasinbcarray()(1).bc(2).boundaryname = "Weir", call(); }, 1},
      {"GETSubbasinLogFlow: ",
       [] { EXPECT_EQ(flowrow(20, "Other"), values(21, host::Subbasin::untouched)); }},
      {"GETSubbasinLogSediment: Subbasin River",
       [] {
         const int room = 27;
         // The null row shows that the refusal comes before any value is stored.
         GETSUBBASINLOGSEDIMENT(host::field("River"), &room, nullptr);
       }},
  };
  for (const auto& misuse : cases) {
    anew("River");
    createsets({"River"});
    addboundaries();
    addoutsurfacebcvariable(1, "Flow", 0);
    addoutsurfacearraymapvariable("Cell Water Level", 0);
    // Writes the header and row 0, the 2 lines to which the count below adds what the action
    // wrote.
    printed(call);
    const std::string said = printed(misuse.action);
    EXPECT_EQ(count(said, "ERROR: "), 1) << said;
    EXPECT_EQ(count(said, " ERROR: " + misuse.message), 1) << said;
    EXPECT_EQ(int(lines("River-Cell Water Level").size()), 2 + misuse.rows) << misuse.message;
  }
  EXPECT_EQ(status("Other"), " ERROR: STATUSSubbasin: No initial flow state for subbasin: Other\n");
}

TEST_F(Files, OfABoundaryThatHasGoneGetNoRowsOfAnother)
{
  create({"River"});
  river().start();
  addboundaries();
  addoutsurfacebcvariable(1, "Flow", 0);
  subbasinbcmodule::subbasinbcarray()(1).bc(2).boundaryname = "Weir";
  // Building the boundaries again drops the variable of the lost "Outlet". "Weir" doesn't inherit
  // it, so the inlet's file is the single one.
  addboundaries();
  writeoutsurface(1, 1, 0, false);
  EXPECT_TRUE(fs::exists(path("River-Inlet-Flow")));
  EXPECT_EQ(numresultfiles(), 1);
}
