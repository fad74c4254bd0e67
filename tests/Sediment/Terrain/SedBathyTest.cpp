/*
 * Checks the bed bookkeeping of a small row of cells: how elevation tables are cut into
 * subregions, and how wetness, bed change, rock, new elevations and restart files act on them.
 * Most tests build a basin from the elevation tables in Terrains.h, change the bed state directly
 * or through setters, run the update routines in the order a time step would, and compare with
 * numbers worked out by hand. Cells, faces and subregions count from 1. The restart tests share
 * one file unit, which has to be disconnected before the written file is read back.
 */
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"
#include "Sediment/src/Terrain/SedBathyGetters.h"
#include "Sediment/src/Terrain/SedBathySetters.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "tests/Sediment/Terrain/Terrains.h"
#include "tests/support/Cards.h"
#include "tests/support/Logs.h"

#include <functional>

using namespace terrains;
using namespace sedbathymodule;

namespace {

constexpr int unit = 32;

// What the action writes through the messenger.
std::string reportof(const std::function<void()>& action)
{
  // The running test's name goes into the file name, so that tests do not write into each other's
  // report.
  const std::string file =
      logs::fresh(std::string("sed-bathy-") + testing::UnitTest::GetInstance()->current_test_info()->name());
  sedmessengermodule::initsedmsg(false, 17, file, 5);
  action();
  // The messenger is set up again without the file before the report is read, so later messages do
  // not go there.
  sedmessengermodule::initsedmsg(true, 0, {}, 1);
  return logs::contents(file);
}

// Two cells whose beds have moved apart, the second over rock.
std::unique_ptr<sediment::basin> movedrow()
{
  auto basin = row({stepped, stepped}, {.subregions = 2});
  setsedbathycellhardbottomdepth(basin->bathy, 2, 1);
  setsedbathyfacehardbottomdepth(basin->bathy, 2, 1);
  checksedbathy(basin->bathy, basin->control);
  // The present bed is recorded as the step's starting bed before the changes are entered; movebed
  // works from that record.
  beginstep(*basin);
  // One flat list, cell after cell: 0.4 and 0.1 belong to cell 1, -0.3 and 0.2 to cell 2.
  basin->bathy.subcelldeltazb = {0.4, 0.1, -0.3, 0.2};
  basin->bathy.subcelldelzbk(2, 3) = -0.3;
  movebed(*basin);
  return basin;
}

std::string saved(sedbathytype& bathy, const std::string& name)
{
  const std::string file = logs::fresh(name);
  connectunit(unit, file, Opening::overwrite);
  writesedbathy(bathy, unit);
  disconnectunit(unit);
  return file;
}

void restore(sedbathytype& bathy, const std::string& file)
{
  connectunit(unit, file, Opening::read);
  restartsedbathy(bathy, unit);
  disconnectunit(unit);
}

// Copies a 1-based column into a vector, so that EXPECT_EQ can demand exactly equal values where
// expectvalues would allow a tolerance.
std::vector<double> listof(TableColumn<const double> values)
{
  std::vector<double> list;
  for (int i = 1; i <= values.size(); ++i) list.push_back(values(i));
  return list;
}

} // namespace

TEST(SedBathy, SubregionsHoldTheBedAndTheWaterOfTheirTable)
{
  const auto basin = row({stepped}, {.subregions = 2});
  const sedbathycelltype cell = basin->bathy.cells(1);
  // The wet area of 4 is made of 2 at level 0 and 2 at level 1, mean 0.5. The other 6 is made of 4
  // at level 2 and 2 at level 3, mean 14/6. Weighted by area this gives (4 x 0.5 + 6 x 2.3333) /
  // 10 = 1.6.
  expectvalues(cell.subcellzb, {0.5, 2.333333});
  expectvalues(cell.subcelldiffarea, {4, 6});
  EXPECT_DOUBLE_EQ(basin->bathy.cellzb(1), 1.6);

  bathymetrycell& table = basin->flow->geom2d.bathygeom.bathcells(1);
  // The levels run from below the bed to above the table, and the subregions together must hold
  // what the table holds. At 2.25 the table gives 6 + 0.25 x 8 = 8; the subregions hold 4 x 1.75 =
  // 7 and 4 x 0.25 = 1.
  for (const double level : {-1.0, 0.5, 1.0, 2.25, 7.0}) {
    double asked = unsetnumber, area, volume;
    gridbathcell::updatebathcell(table, level, asked, area, volume);
    EXPECT_NEAR(computesedbathycellsubregionvolume(cell, table, 1, level) +
                    computesedbathycellsubregionvolume(cell, table, 2, level),
                volume, 1e-12);
  }
  // This shortens the basin's own table, so it comes last. At 1.5 the answer lies halfway between
  // the areas 4 and 8 of the neighbouring rows. With a single row, its area 2 is the answer even
  // below the bed.
  table.npoint = 3;
  EXPECT_DOUBLE_EQ(getsedbathwetareacell(table, 1.5), 6);
  table.npoint = 1;
  EXPECT_EQ(getsedbathwetareacell(table, -1), 2);
}

TEST(SedBathy, TakesOddTables)
{
  cellrows tall;
  for (int i = 0; i < 500; ++i) tall.push_back({0.01 * i, 0.0001 * i * i});
  // The volumes of the second table grow by 6, 3, 12 and 7 per foot, so its wet area would shrink
  // in places and exceed the cell's 10. The expected subregions are 6 at level 0 and the remaining
  // 4 at level 2, whose mean is 8 / 10 = 0.8 from the upper part plus whatever the lower adds.
  const cellrows flat = {{4, 0}, {5, 10}}, falling = {{0, 0}, {1, 6}, {2, 9}, {3, 21}, {4, 28}};
  // Repeated rows have no height between them, so a quotient over that height would not be finite;
  // the shape factors are checked for this below. The lengths 2 and 4 are the growth of area per
  // foot, and 5 is the full face.
  const facerows doubled = {
      {0, 0, 0, 0.03}, {0, 0, 0, 0.03}, {1, 2, 4, 0.03}, {1, 2, 4, 0.03}, {2, 6, 6, 0.03}};
  for (const bool split : {false, true}) {
    const auto basin = row({flat, falling, tall}, {.subregions = 3}, doubled, split);
    sedbathytype& bathy = basin->bathy;
    completesedbathy(bathy);
    for (int j = 1; j <= 3; ++j) {
      const View1<double> areas = bathy.cells(j).subcelldiffarea;
      EXPECT_GE(*std::min_element(areas.begin(), areas.end()), 0);
      EXPECT_NEAR(std::accumulate(areas.begin(), areas.end(), 0.0), 10, 1e-12);
    }
    expectvalues(bathy.cells(1).subcellzb, {4, 5});
    expectvalues(bathy.cells(2).subcellzb, {0, 2});
    expectvalues(bathy.cells(2).subcelldiffarea, {6, 4});
    EXPECT_NEAR(bathy.cellzb(2), 1.2, 1e-12);
    expectvalues(bathy.faces(2).subfacelength, {2, 4, 5});
    for (const double factor : bathy.subfaceshapefactor) EXPECT_TRUE(std::isfinite(factor));

    // A wall has no table and so no subregions. Averaging must leave its bed at 4, and its change
    // must be 0 instead of a quotient over no length.
    EXPECT_EQ(bathy.faces(1).numsubregions, 0);
    updatesedbathyfaceaveragemorphchange(bathy);
    EXPECT_EQ(bathy.facezb(1), 4);
    EXPECT_EQ(computesedbathybedchangewetface(bathy, 1), 0);
  }
}

TEST(SedBathy, WaterFillsTheSubregionsFromBelow)
{
  const auto basin = row({stepped}, {.subregions = 2});
  // The lowest subregion fills first. Of a wet area of 7 it takes its 4, and the remaining 3 wet
  // half of the upper 6, so the mean wet bed is (4 x 0.5 + 3 x 2.3333) / 7 = 9/7. A dry cell still
  // counts one wet subregion and reports the lowest bed, so there is a bed to work with.
  const struct {
    double wetarea, lower, upper;
    int numwet;
    double meanbed;
  } cases[] = {{10, 1, 1, 2, 1.6},
               {7, 1, 0.5, 2, 9.0 / 7},
               {4, 1, 0, 1, 0.5},
               {1, 0.25, 0, 1, 0.5},
               {0, 0, 0, 1, 0.5}};
  for (const auto& [wetarea, lower, upper, numwet, meanbed] : cases) {
    basin->flow->solver.cellareawet(1) = wetarea;
    // The wet fractions follow from the wet area only when this runs, so it has to come after each
    // new area.
    preprocesssedbathy(basin->bathy);
    expectvalues(getsedbathysubcellfracwetcell(basin->bathy, 1), {lower, upper});
    expectvalues(getsedbathysubcelldiffareawetcell(basin->bathy, 1), {4 * lower, 6 * upper});
    EXPECT_EQ(basin->bathy.cells(1).numsubregionswet, numwet);
    EXPECT_NEAR(updatesedbathycellaveragebedelevationwet(basin->bathy)(1), meanbed, 1e-12);
  }
}

TEST(SedBathy, MeansStayForTheRestOfAStep)
{
  const auto basin = row({stepped}, {.subregions = 2});
  sedbathytype& bathy = basin->bathy;
  // Raising 4 of the 10 ft2 by 1 ft lifts the true mean by 0.4 to 2. The stored mean nevertheless
  // stays at 1.6 until preprocesssedbathy opens a new step, while the change is worked out from
  // the subregions at once.
  setsedbathysubcellbedelevationcellsubregion(bathy, 1.5, 1, 1);
  updatesedbathycellaveragebedelevation(bathy);
  EXPECT_DOUBLE_EQ(getsedbathyavgcellbedelevationcell(bathy, 1), 1.6);
  EXPECT_NEAR(computesedbathycellaveragebedelevationchange(bathy, 1), 0.4, 1e-12);

  preprocesssedbathy(bathy);
  // The getter returns a reference, so it can be assigned to. The 0.5 of grain class 3 lies on 6
  // of the 10 ft2, which makes 0.3 over the whole cell.
  getsedbathysubcellfractionalbedchangecellsubregiongrain(bathy, 1, 2, 3) = 0.5;
  computesedbathysubcellfracmorphchange(bathy, upto(1));
  updatesedbathycellaveragebedelevation(bathy);
  updatesedbathycellgrainmorphchange(bathy);
  EXPECT_NEAR(bathy.cellzb(1), 2, 1e-12);
  expectvalues(bathy.celldelzbk.column(1), {0, 0, 0.3});
}

TEST(SedBathy, ANewStartMeasuresChangeFromThePresentBed)
{
  const auto basin = movedrow();
  sedbathytype& bathy = basin->bathy;
  // The start tables become those of the flow as it is now, and the change by grain class goes
  // back to zero. Otherwise cell 1 would still carry 0.4 x 0.4 + 0.1 x 0.6 = 0.22 from the earlier
  // move.
  initsedbathystart(bathy);
  expectvalues(bathy.bathstartcells(1).cellh(), listof(basin->flow->geom2d.bathygeom.bathcells(1).cellh()));
  EXPECT_EQ(bathy.subcelldelzbk(2, 3), 0);
  beginstep(*basin);
  bathy.subcelldeltazb = {0.1, 0.1, 0.2, 0.2};
  movebed(*basin);
  EXPECT_NEAR(computesedbathycellaveragebedelevationchange(bathy, 1), 0.1, 1e-12);
  EXPECT_NEAR(computesedbathycellaveragebedelevationchange(bathy, 2), 0.2, 1e-12);
  updatesedbathyfaceaveragemorphchange(bathy);
  // Face 2 takes the mean of its neighbours' changes, (0.1 + 0.2) / 2.
  EXPECT_NEAR(bathy.facezb(2) - bathy.facezbstart(2), 0.15, 1e-12);
}

TEST(SedBathy, ADryCellIsNoCliffInTheSlope)
{
  std::vector<double> beds;
  // The bed rises 0.3 per 10 ft eastward and falls 0.4 per 10 ft from row to row, so the slopes
  // are 0.03 and 0.04 and their size is 0.05. It lies near 500 so that a dry cell counted as
  // elevation 0 would show up as a huge slope.
  for (int j = 0; j < 9; ++j) beds.push_back(500 + 0.3 * (j % 3) - 0.4 * (j / 3));
  const auto basin = sediment::build(regions::flat(meshes::rectangle(3, 3, 10, 10), beds));
  basin->flow->solver.cellareawet.fill(100);
  // Cell 4 is the western neighbour of cell 5, the middle cell whose slope is checked.
  basin->flow->solver.cellareawet(4) = 0;
  preprocesssedbathy(basin->bathy);
  updatesedbathycellbedslopewet(basin->bathy);
  Array1<float> x(9), size(9);
  postprocesssedbathybedslopewetx_r(basin->bathy, x);
  postprocesssedbathybedslopewet_r(basin->bathy, size);
  EXPECT_FLOAT_EQ(x(5), 0.03);
  EXPECT_FLOAT_EQ(size(5), 0.05);
}

TEST(SedBathy, CardsGiveRockAndCellsThatStay)
{
  const auto basin = row({stepped, stepped}, {.subregions = 2});
  sedbathytype& bathy = basin->bathy;
  // 0.3048 m is 1 ft, and beds below the rock are lifted onto it: 0.5 becomes 1 in the cells, 0
  // becomes 1 on the faces. The pass-through card gives first a count, then that many cell
  // numbers.
  EXPECT_EQ(readsedbathy(bathy, cards::open("! rock\nHARD_BOTTOM 0.3048 m\nPASS_THROUGH_CELLS 1 2\nEND\n")),
            -2);
  checksedbathy(bathy, basin->control);
  expectvalues(bathy.cells(2).subcellzb, {1, 2.333333});
  expectvalues(bathy.cellhardzb.view(), {1, 1});
  expectvalues(bathy.faces(2).subfacezb, {1, 1, 2});
  EXPECT_EQ(bathy.numhardcells, 2);
  EXPECT_EQ(bathy.numhardfaces, 3); // no wall
  ASSERT_EQ(getsedbathypassthrough(bathy).size(), 1);
  EXPECT_EQ(getsedbathypassthrough(bathy)(1), 2);

  // A cell number below or above the range, a negative count and a count far beyond the number of
  // cells all have to stop the reading.
  for (const char* numbers : {"1 0", "1 3", "-1", "2000000000 1"})
    cards::expectstop(
        std::string("PASS_THROUGH_CELLS ") + numbers + "\nEND\n",
        [&](int file) { readsedbathy(bathy, file); }, "SETSedBathyPassThroughCells: Invalid");
}

TEST(SedBathy, RockUnderOneSubregionMakesAHardCell)
{
  const auto basin = row({stepped, stepped, stepped}, {.subregions = 2});
  sedbathytype& bathy = basin->bathy;
  // One value per cell, and the list may be shorter than the row; cell 3 gets none. Very low
  // values such as -1e20 count as no rock. Cell 2 keeps its -3 although its subregions have none,
  // and cell 3 is hard through its first subregion alone, whose bed rises from 0.5 to 0.75.
  setsedbathycellhardbottomelevationall(bathy, Array1<double>{-1e20, -3});
  setsedbathycellhardbottomelevationsubcell(bathy, 2, Array1<double>{-1e30, -1e30});
  setsedbathycellhardbottomelevationsubcell(bathy, 3, Array1<double>{0.75, nohardbottom});
  checksedbathy(bathy, basin->control);
  ASSERT_EQ(bathy.numhardcells, 2);
  EXPECT_EQ(bathy.idhardcell(1), 2);
  EXPECT_EQ(listof(bathy.cellhardzb.view()), (std::vector{nohardbottom, -3.0, nohardbottom}));
  expectvalues(bathy.cells(3).subcellzb, {0.75, 2.333333});
  EXPECT_EQ(bathy.numhardfaces, 0);
  EXPECT_EQ(getsedbathyfacehardbottomfacesubsegment(bathy, 2, 1), nohardbottom);
}

TEST(SedBathy, SettersRefuseWhatDoesNotFit)
{
  const auto basin = row({stepped}, {.subregions = 2});
  sedbathytype& bathy = basin->bathy;
  const Array1<double> three(3);
  stops::expectstop([&] { setsedbathysubcellbedelevationcell(bathy, three, 1); },
                    "BedElevationCell: Invalid array length");
  stops::expectstop([&] { setsedbathysubcellbedelevationcellsubregion(bathy, 0, 1, 3); },
                    "Invalid subregion: +3");
  stops::expectstop([&] { setsedbathycellhardbottomelevationall(bathy, three); },
                    "ElevationAll: Invalid array length");
  // A single cell has four faces, so 5 is the first number out of range.
  stops::expectstop([&] { setsedbathyfacehardbottomsurface(bathy, 5); },
                    "FaceHardBottomSurface: Invalid face: +5");
  stops::expectstop([&] { setsedbathybathcellbedelevationarray_r(bathy, Array1<float>(3)); },
                    "Invalid array length");
}

TEST(SedBathy, FlatArraysHaveRoomForUnusedSubregions)
{
  const auto basin = row({{{0, 0}, {1, 10}}, stepped}, {.subregions = 3});
  // Each cell has three places, the largest number of subregions asked for, though both cells use
  // only two. The values 99 stand in unused places or past the end and must not reach the bed.
  setsedbathysubcellbedelevationarray_r(basin->bathy, Array1<float>{1, 2, 99, 4, 5, 99, 99});
  expectvalues(basin->bathy.subcellzb.view(), {1, 2, 4, 5});
}

TEST(SedBathy, NewElevationsRebuildTheFlowsTables)
{
  const auto basin = row({stepped, stepped});
  const bathymetry& tables = basin->flow->geom2d.bathygeom;
  // In cell 2 the first two elevations, 1 and 0, are out of order and both become their mean 0.5.
  // The volumes are then rebuilt with the old wet areas: 1.5 x 4 = 6, and 2 x 8 more makes 22. The
  // start tables keep the old elevations.
  setsedbathybathcellbedelevationarray_r(basin->bathy, Array1<float>{0, 1, 2, 3, 1, 0, 2, 4});
  expectvalues(tables.bathcells(2).cellh(), {0.5, 0.5, 2, 4});
  expectvalues(tables.bathcells(2).cellvol(), {0, 0, 6, 22});
  EXPECT_EQ(tables.facez(2), 0.5);
  EXPECT_EQ(tables.facedz(2), 0.5);
  EXPECT_FALSE(basin->flow->solver.uptodatecellbath);
  expectvalues(basin->bathy.bathstartcells(2).cellh(), {0, 1, 2, 3});
}

TEST(SedBathy, RestartsIntoAFreshRegion)
{
  const auto before = movedrow(), after = row({stepped, stepped}, {.subregions = 2});
  restore(after->bathy, saved(before->bathy, "sed-bathy-whole.restart"));
  // The hard cells and faces counted below are looked at only after this check has run on the
  // restored bed.
  checksedbathy(after->bathy, after->control);

  const bathymetry &expected = before->flow->geom2d.bathygeom, &found = after->flow->geom2d.bathygeom;
  for (const auto values : {&bathymetry::cellz, &bathymetry::facez, &bathymetry::facedz})
    EXPECT_EQ(listof((found.*values).view()), listof((expected.*values).view()));
  for (int j = 1; j <= 2; ++j)
    EXPECT_EQ(listof(found.bathcells(j).cellvol()), listof(expected.bathcells(j).cellvol()));
  for (int k = 1; k <= found.bathfaces.size(); ++k)
    EXPECT_EQ(listof(found.bathfaces(k).facehydrad()), listof(expected.bathfaces(k).facehydrad()));
  for (const auto values : {&sedbathytype::subcellzb, &sedbathytype::subfacezb,
                            &sedbathytype::subfaceshapefactor, &sedbathytype::cellhardzb})
    EXPECT_EQ(listof((after->bathy.*values).view()), listof((before->bathy.*values).view()));
  EXPECT_EQ(after->bathy.numhardcells, 1);
  EXPECT_EQ(after->bathy.numhardfaces, 1);
  EXPECT_EQ(after->bathy.subcelldelzbk(2, 3), -0.3);
  // The restored bed becomes the new start for measuring change, while the change by grain class
  // is carried over from the file.
  EXPECT_EQ(listof(after->bathy.subcellzbstart.view()), listof(before->bathy.subcellzb.view()));
  EXPECT_EQ(listof(after->bathy.bathstartcells(1).cellh()), listof(expected.bathcells(1).cellh()));
}

TEST(SedBathy, RefusesADamagedRestart)
{
  const std::string whole = logs::contents(saved(movedrow()->bathy, "sed-bathy-sound.restart"));
  // The first elevation stands behind records of 2, 4, 4 and 1 bytes, each in a frame of 8.
  constexpr int elevation = 2 + 4 + 4 + 1 + 4 * 8 + 4;
  // Overwrites bytes in place, so that everything behind them keeps its position.
  const auto with = [&](int place, const std::string& bytes) {
    return std::string(whole).replace(place, bytes.size(), bytes);
  };
  // In turn: the last record is cut short; the length behind the first two 8-byte elevations says
  // 17 instead of 16; the first elevation is not a number; and the first byte after the opening
  // record length is changed.
  const struct {
    std::string bytes, message;
  } cases[] = {{whole.substr(0, whole.size() - 3), "Invalid bed elevations at face: +6"},
               {with(elevation + 16, "\x11"), "Invalid bed elevations at cell: +0"},
               {with(elevation, std::string(8, '\xff')), "Invalid bed elevations at cell: +0"},
               {with(4, "\x04"), "Invalid number of grain classes"}};
  const auto fresh = row({stepped, stepped}, {.subregions = 2});
  for (const auto& [bytes, message] : cases) {
    const std::string file = logs::fresh("sed-bathy-damaged.restart");
    std::ofstream(file) << bytes;
    stops::expectstop([&] { restore(fresh->bathy, file); }, "RESTARTSedBathy: " + message);
  }
  // The unit is not connected for writing here, so the write has to fail and stop.
  stops::expectstop([&] { writesedbathy(fresh->bathy, unit); }, "Problem writing restart file");
}

TEST(SedBathy, PrintsItsSummaryAndItsStatus)
{
  const auto basin = row({stepped, stepped, stepped}, {.subregions = 2});
  basin->control.updatebedelevation = true;
  // The cells change by 0.25, -0.5 and -0.5, with mean -0.25. The status numbers cells from 0 and
  // names the first of two equal ones, hence 1 for the lowest. It prints feet, while the summary
  // is metric: 1.6 ft is 0.4877 m, and 4 ft2 is 0.3716 m2.
  basin->bathy.subcelldeltazb = {0.25, 0.25, -0.5, -0.5, -0.5, -0.5};
  const std::string report = reportof([&] {
    printsedbathy(basin->bathy, true);
    statussedbathy(basin->bathy, basin->control, false);
  });
  for (const char* line : {"      Area Averaged cell bed elevation (m):       0.4877\n",
                           "      Minimum cell subregion area (m^2):          0.3716\n",
                           "      -5.000E-01(     1)   2.500E-01(     0)  -2.500E-01\n"})
    EXPECT_NE(report.find(line), report.npos) << report;
}
