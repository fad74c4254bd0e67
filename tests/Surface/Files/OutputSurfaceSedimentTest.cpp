/*
 * Checks the sediment result files of a three-cell river against values taken from the engine and
 * from the subbasin's getters. The fixture's start sets up river, grain classes and load; run then
 * brings the flow up and solves one sediment step. The expected maps and series are read from the
 * live state, so they hold the step's values only when built after run. The tests add file
 * variables by name, write a row with writeoutsurface and read it back through Folder. The log's
 * row is checked against a state filled in by hand.
 */
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Results/SedEngineResultsCells.h"
#include "Surface/src/Registry/ModS2d.h"
#include "tests/Surface/Files/Output.h"

#include <map>
#include <set>

using namespace output;

namespace {

const texts classes = {"Clay", "Silt", "Sand", "Gravel"};

class SedimentFiles : public Folder {
protected:
  // A river that rain falls on and a load enters.
  host::Subbasin start(const values& limits, const values& shares)
  {
    create({"River"}, true);
    host::defineclasses(limits);
    const host::Subbasin basin = river();
    basin.loadboundary("Inlet", host::outerfaces(meshes::rectangle(3, 1, 100, 20), -1, 0));
    basin.startwithsediment([&] {
      basin.fractions(shares);
      basin.formula("Wu");
    });
    addboundaries();
    return basin;
  }
  // Six limits bound five classes, whose shares add up to 100. That is one class more than there
  // are names above, so the fifth gets no file of its own.
  host::Subbasin fiveclasses() { return start({0.1, 0.2, 0.4, 0.8, 1.6, 3.2}, {10, 15, 20, 25, 30}); }

  static void run(const host::Subbasin& basin)
  {
    basin.setflow("Inlet", 100);
    basin.warmup(120, 0.1);
    // This is 100 lb in the 60 s of the period, or 0.05 * 1440 = 72 tons a day. At 100 ft3/s they
    // meet 6000 ft3 of water.
    const double tons = 0.05;
    SETBOUNDARYVALUETOTALLOAD(basin.name, host::field("Inlet"), &tons, host::width, host::width);
    // A rain of 1e-6 ft/s on a cell of 2000 ft2 brings 0.002 ft3/s.
    basin.solvesediment(0, 60, basin.everywhere(2000 * 1e-6), 1e-6); // one step
  }

  static sedregiontype& region() { return *mod_s2d::getsedregion("River"); }
  // The row has one entry more than the log has columns, and all start with the mark, so a write
  // beyond the room shows.
  static values logrow(int room = 27)
  {
    values row(28, host::Subbasin::untouched);
    GETSUBBASINLOGSEDIMENT(host::field("River"), &room, row.data());
    return row;
  }
};

values times(const auto& all, double factor)
{
  values scaled;
  for (int j = 0; j < 3; ++j) scaled.push_back(all.data()[j] * factor);
  return scaled;
}

std::map<std::string, values> expectedmaps(const host::Subbasin& basin, sedregiontype& region, bool ismetric)
{
  // Feet to metres, and lb/ft2 to pascals. The rain of 1e-6 ft/s is 1e-6 * 12 * 3600 = 0.0432
  // in/h, or 1.09728 mm/h.
  const double length = ismetric ? 0.3048 : 1, stress = ismetric ? 47.88025 : 1;
  const sedhydrotype& hydro = region.sedengine.sedcoeffdata.sedhydro;
  std::map<std::string, values> maps = {
      {"Cell Precip Rate", values(3, ismetric ? 1.09728 : 0.0432)},
      {"Cell Excess Rate", values(3, ismetric ? 0.54864 : 0.0216)},
      {"Cell Concentration-Total", basin.concentrations()},
      {"Cell Velocity-Sed", times(hydro.cellvm, length)},
      {"Cell Shear-Total", times(hydro.cellbedsheartotal, stress)},
      {"Cell Shear-Grain", times(hydro.cellbedshearskin, stress)},
      {"Cell Bed Change-Total", times(basin.bedchanges(), length)},
  };
  Array1<double> cells(3);
  sedenginemodule::postprocesssedenginecellcapacitytotsum_d(region.sedengine, cells, true);
  maps["Cell Capacity-Total"] = times(cells, 1);
  // The getters count classes from 0, the engine's functions from 1. The calls overwrite cells, so
  // times copies it out before the next one.
  for (int g = 0; g < 4; ++g) {
    sedenginemodule::postprocesssedenginecellcapacitytotgrain_d(region.sedengine, cells, g + 1, true);
    maps["Cell Capacity-" + classes[g]] = times(cells, 1);
    sedcoeffdatamodule::postprocesssedcoeffdatacellcritshear_d(
        region.sedengine.sedcoeffdata, mod_s2d::sedgrains(), region.sedcontrol, g + 1, cells, false);
    maps["Cell Critical Shear-" + classes[g]] = times(cells, stress);
    maps["Cell Concentration-" + classes[g]] = basin.concentrations(g);
    maps["Cell Bed Change-" + classes[g]] = times(basin.bedchanges(g), length);
    maps["Cell Fraction-" + classes[g]] = basin.activefractions(g);
  }
  return maps;
}

// After a period of one step, its means are the step's values.
std::map<std::string, values> expectedseries(const host::Subbasin& basin)
{
  std::map<std::string, values> series;
  // The Outlet has a single face, so the face's values must equal those of the whole boundary.
  for (const std::string face : {"", "Face "}) {
    series[face + "Discharge-Total"] = {basin.load("Outlet") * 1440};
    series[face + "Concentration-Total"] = {basin.concentration("Outlet")};
    // The classes share the same water, so each has the part of the concentration that it has of
    // the load.
    for (int g = 0; g < 4; ++g)
      series[face + "Concentration-" + classes[g]] = {basin.concentration("Outlet") *
                                                      basin.load("Outlet", g) / basin.load("Outlet")};
  }
  return series;
}

} // namespace

TEST_F(SedimentFiles, HoldWhatTheGettersAnswer)
{
  const host::Subbasin basin = fiveclasses();
  for (const auto& [name, row] : expectedmaps(basin, region(), false)) addoutsurfacearraymapvariable(name, 0);
  for (const auto& [name, row] : expectedseries(basin)) addoutsurfacebcvariable(1, name, 0);
  initoutputsurfacearraylogsediment(0);
  writeoutsurface(1, 0, 0, true);
  // 28 maps, twelve series at each of the two boundaries, and the log.
  ASSERT_EQ(numresultfiles(), 28 + 2 * 12 + 1);
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    if (file.path().extension() != ".csv") continue;
    // Nothing has been solved yet, so a marker such as -9999 that slipped into a row would fail
    // here.
    for (const double value : numbers(split(logs::contents(file.path()), '\n').at(1)))
      EXPECT_LT(std::abs(value), 1000) << "before the first step, in " << file;
  }

  run(basin);
  // Gives the excess another value than the rain's 1e-6, since all 28 rows must differ below to
  // show that no two files were mixed up.
  subbasinbcmodule::subbasinbcarray()(1).cellexcess.fill(5e-7);
  for (const int ismetric : {0, 1}) {
    setmetric(ismetric);
    writeoutsurface(1, 60, 1, true);
    std::set<values> different;
    for (const auto& [name, row] : expectedmaps(basin, region(), ismetric)) {
      SCOPED_TRACE(name);
      expectnear(lastrow("River-" + name), row);
      different.insert(lastrow("River-" + name));
    }
    EXPECT_EQ(different.size(), 28U);
    for (const auto& [name, row] : expectedseries(basin)) {
      SCOPED_TRACE(name);
      EXPECT_GT(row[0], 0.1);
      expectnear(lastrow("River-Outlet-" + name), row);
    }
    expectnear(lastrow("River-Inlet-Discharge-Total"), {-72}, 1e-4);
    expectnear(lastrow("River-Inlet-Concentration-Total"), {266.9744}, 1e-3); // 100 lb in 6000 ft3
  }
}

TEST_F(SedimentFiles, OfAMissingClassAreWarnedOfOnce)
{
  // Four limits bound three classes, so Gravel, the fourth name, has no class.
  run(start({0.1, 0.2, 0.4, 0.8}, {20, 30, 50}));
  for (const char* name : {"Cell Bed Change-Gravel", "Cell Fraction-Sand"})
    addoutsurfacearraymapvariable(name, 0);
  addoutbcvariable(firstset().outbc.back(), "Face Concentration-Gravel", 0);
  // The Gravel map and the face series of the last boundary ask for class 4; the second write
  // stays silent. The one file left is that of Sand.
  for (const int warnings : {2, 0})
    EXPECT_EQ(count(printed([] { writeoutsurface(1, 60, 1, true); }), "has no grain class 4"), warnings);
  EXPECT_EQ(numresultfiles(), 1);
}

// A program that sets up its sediment by cards takes the time steps itself.
TEST_F(SedimentFiles, AreRefusedWithoutTheSumsOfAHostsPeriods)
{
  const host::Subbasin basin = fiveclasses();
  for (const auto& [name, row] : expectedmaps(basin, region(), false)) addoutsurfacearraymapvariable(name, 0);
  for (const auto& [name, row] : expectedseries(basin)) addoutsurfacebcvariable(1, name, 0);
  initoutputsurfacearraylogsediment(0);
  subbasinbctype& subbasinbc = subbasinbcmodule::subbasinbcarray()(1);
  subbasinbc.cellseddischarge.release(), subbasinbc.cellbedchange.release();
  subbasinbc.cellbedchangetotal.release(), subbasinbc.cellprecip.release(), subbasinbc.cellexcess.release();
  // Seven maps rest on the sums: rain, excess, total bed change and four bed changes by class. So
  // do the twelve series of each boundary. These warnings come once, the log's error at both
  // writes.
  for (const int warnings : {7 + 2 * 12, 0}) {
    const std::string said = printed([] { writeoutsurface(1, 60, 1, true); });
    EXPECT_EQ(count(said, "River has no sums of a host's periods for the file"), warnings);
    EXPECT_EQ(count(said, "ERROR: GETSubbasinLogSediment: Subbasin River: It has no sums"), 1);
  }
  EXPECT_EQ(numresultfiles(), 28 - 7 + 1);
  EXPECT_EQ(lines("River_2D-Sediment_log").size(), 1U);
  EXPECT_EQ(basin.bedchanges(), values(3, unsetnumber));
  EXPECT_EQ(basin.bedchanges(0), values(3, unsetnumber));
  EXPECT_EQ(count(printed([&] { basin.load("Outlet"); }), "ERROR: GETBoundaryTotalLoad: "), 1);
}

TEST_F(SedimentFiles, LogTheLatestStep)
{
  run(fiveclasses());
  const values onhostspath = logrow();
  EXPECT_EQ(onhostspath[5], 0);
  EXPECT_EQ(onhostspath[16], -1);

  tranenginetype& engine = region().sedengine.tranenginetot;
  engine.cellstate.fill(0);
  // Summed over the classes, row 3 is greatest with 1.5e-4 + 1.5e-4 = 3e-4, while the greatest
  // single class is 2e-4 in row 2. The two maxima thus come from different cells, which the log
  // counts from 0: 2 and 1.
  engine.cellstate(2, 4) = 2e-4, engine.cellstate(3, 1) = engine.cellstate(3, 2) = 1.5e-4;
  transportengine::forgetresults(engine);
  Array1<double>& changes = subbasinbcmodule::subbasinbcarray()(1).cellbedchangetotal;
  changes(1) = changes(3) = 0.1, changes(2) = 0.5;
  sedconvtype& conv = region().sedconv;
  conv.status = -1, conv.statustran = 1, conv.statusbed = 2;
  conv.iterouter = 99; // beyond every history
  // As 99 lies past the end of the histories, the log has to read their last row, which is why the
  // values go there.
  const int last = conv.errfk1.rows();
  conv.errf1(last) = conv.errfk1(last, 3) = 0.25, conv.cellmaxerrfk1(last, 3) = 2;
  tranconvtype& tranconv = conv.tranconvtot;
  tranconv.outercormaxabs(tranconv.maxouteriter, 5) = 1e-4,
                                                 tranconv.outercormaxabscell(tranconv.maxouteriter, 5) = 3;
  region().sedcontrol.trancontroltot.slscontrol.isdirectsolver = false;
  for (int g = 1; g <= 5; ++g) {
    slsconvtype& solves = tranconv.slsconv(g);
    slsconvergencemodule::allocateslsconv(solves, 10, 1);
    solves.iterouter = 1;
    // Class 3 alone takes 8 and the rest 5, so the least falls to the first of the equals, class
    // 1.
    solves.iterinner(1) = g == 3 ? 8 : 5;
    slsconvergencemodule::setslsconvresidualrmsiteration(solves, g == 2 ? 0.75 : 0.5);
  }

  initoutputsurfacearraylogsediment(0);
  setmetric(1);
  writeoutsurface(1, 60, 1.5, true);
  // By hand from the numbers above; a slug/ft3 is 515378.82 mg/L.
  EXPECT_EQ(text("River_2D-Sediment_log"),
            "        Step,      TimeBeg, Status, StatusTran, StatusBed, IterOuter, CtMax, CellCtMax, CtkMax, "
            "CellCtkMax, GrainCtkMax, BedChgMax, CellBedChgMax, BedChgMin, CellBedChgMin, OuterCorMaxAbs, "
            "CellOuterCorMaxAbs, GrainOuterCorMaxAbs, ErrF1, CellMaxErrFk1, GrainMaxErrFk1, MaxResRMS, "
            "GrainMaxResRMS, IterInnerMin, GrainIterInnerMin, IterInnerMax, GrainIterInnerMax\n"
            "       1.000,        1.500,    -1.,     1.,     2.,    98.,      154.614,     2.,      103.076, "
            "    1., "
            "    4.,        0.152,     2.,        0.000,     4.,       51.538,     2.,     5.,       25.000, "
            "    1., "
            "    3.,        0.750,     2.,     5.,     1.,     8.,     3., \n");

  region().sedcontrol.calctrantot = false;
  conv.iterouter = 0;
  // With calctrantot off the concentrations are 0. The bed change stays 0.5 ft although metric
  // units are set, as the getter doesn't convert, and the entries for step and time are left
  // alone.
  EXPECT_EQ(logrow(), (values{-7, -7, -1, 1, 2, 0, 0, 0, 0, 0, 0, 0.5, 2, 0,
                              4,  0,  0,  0, 0, 1, 1, 0, 0, 0, 0, 0,   0, -7}));
  // Room for five lets it fill entries 2 to 4, so 28 - 3 = 25 keep the mark.
  EXPECT_EQ(std::ranges::count(logrow(5), host::Subbasin::untouched), 25);
  EXPECT_EQ(logrow(1), values(28, host::Subbasin::untouched));

  const std::string file = path("River_2D-Sediment_log");
  const auto call = [] { writeoutsurfacesedimentlog(firstset()); };
  // /dev/full can be opened for writing but refuses the data for lack of space; the folder put
  // there next can't be opened as a file at all.
  std::filesystem::remove(file), std::filesystem::create_symlink("/dev/full", file);
  EXPECT_EQ(printed(call), " WARNING: WRITEOutSurfaceSedimentLog: Problem writing log file\n   File: " +
                               file + ": No space left on device\n");
  std::filesystem::remove(file), std::filesystem::create_directory(file);
  EXPECT_EQ(count(printed(call), "Could not append sediment log file\n   File: "), 1);
}
