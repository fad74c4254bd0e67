/*
 * Checks how the tables of a host become the bathymetry of a mesh, and how the level at a face
 * follows from those of its two cells. The first part changes single tables of a sound host,
 * builds, and looks at the rows left, the beds and the widths, or at the message when the host is
 * refused. The second part skips the build and fills a bathymetry by hand for one face between two
 * cells. With it the face level methods are compared with hand calculations for steps, banks and
 * boundaries.
 */
#include "Solver/src/Terrain/GridBathymetry.h"

#include "tests/support/Tables.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <string>
#include <vector>

using namespace surface;
using namespace surface::gridbathymetry;

namespace {

// Two squares of 100 ft. Cells 1 and 2 are internal, face 2 lies between them, face 1 leads to boundary
// cell 3.
class GridBathymetry : public testing::Test {
protected:
  // Members are initialised in the order they stand in, and both gridgeom and host read the mesh.
  meshes::hostarrays mesh = meshes::twocells();
  gridgeomtype gridgeom = meshes::build(mesh);
  bdrygeomtype bdrygeom;
  bathymetry bathy;
  tables::hostarrays host = tables::flat(mesh, {10, 11.5});
  std::string output;

  GridBathymetry() { bdrygeometry::initbdrygeometry(bdrygeom, gridgeom); }
  bool build()
  {
    // What a build prints is kept for the test to judge. The capture has to end on refusal too,
    // because gtest allows one capture of stdout at a time.
    testing::internal::CaptureStdout();
    const bool built = tables::build(bathy, gridgeom, bdrygeom, host);
    output = testing::internal::GetCapturedStdout();
    return built;
  }
  // Gives a cell or face, counted from 0, other rows.
  void setcell(int cell, const std::vector<tables::cellrow>& rows)
  {
    tables::hostarrays part;
    part.addcell(rows);
    // An info pair holds the first row, counted from 0, and the number of rows. The new rows go to
    // the end of the list, so the start has to be taken before they are inserted. The old rows
    // stay in the list without being used.
    host.cellvolelevinfo[2 * cell] = host.numcellbathy();
    host.cellvolelevinfo[2 * cell + 1] = int(rows.size());
    host.cellvolelevval.insert(host.cellvolelevval.end(), part.cellvolelevval.begin(),
                               part.cellvolelevval.end());
  }
  void setface(int face, const std::vector<tables::facerow>& rows)
  {
    tables::hostarrays part;
    part.addface(rows);
    host.faceareaelevinfo[2 * face] = host.numfacebathy();
    host.faceareaelevinfo[2 * face + 1] = int(rows.size());
    host.faceareaelevval.insert(host.faceareaelevval.end(), part.faceareaelevval.begin(),
                                part.faceareaelevval.end());
  }
};

// One face between two cells of 10 by 10 ft. Through each runs a channel as wide as the face, whose bed falls
// by the step, unless the cells are level.
struct oneface {
  // The members that the lookup reads are set here by hand in place of a build: one entry for the
  // face, two for the cells.
  Array1<int> lcell{1}, rcell{2};
  Array1<double> length{10}, planarea{100, 100}, wsel{0, 0}, vel{0};
  Array1<std::uint8_t> isbdry{0, 0};
  bathymetry bathy;

  oneface(double leftbed, double rightbed, double invert, double step, bool islevel = false)
  {
    bathy.bathcells.allocate(2);
    bathy.cellmeandepth.allocate(2);
    const double fall = islevel ? 0 : std::abs(step);
    for (int j = 1; j <= 2; ++j) {
      bathymetrycell& table = bathy.bathcells(j);
      gridbathcell::allocatebathcell(table, 401);
      for (int i = 1; i <= table.num; ++i) {
        const double height = 0.025 * (i - 1);
        table.cellh(i) = (j == 1 ? leftbed : rightbed) + height;
        // Over a tilted bed the water is a wedge at first and then a full layer. With a fall of
        // 1.5, a height of 0.5 gives a mean depth of 0.25 / 3 = 0.0833, and from 1.5 on it is the
        // height less 0.75, so both forms meet at 0.75. A fall of 0 takes the second form and
        // never divides by it.
        table.cellvol(i) = 100 * (height < fall ? height * height / (2 * fall) : height - fall / 2);
        table.cellarea(i) = 100;
        // The area of a row is the slope of the volume up to the next row, so it can be set once
        // that next volume is known. The top row keeps 100.
        if (i > 1) table.cellarea(i - 1) = (table.cellvol(i) - table.cellvol(i - 1)) / 0.025;
      }
    }
    bathy.bathfaces.allocate(1);
    bathymetryface& table = bathy.bathfaces(1);
    gridbathface::allocatebathface(table, 2);
    table.faceh(1) = invert;
    table.faceh(2) = invert + 10;
    table.facearea(2) = 100;
    table.length = 10;
    bathy.cellfall = {fall, fall};
    bathy.facetilt = {0};
    bathy.facecrest = {0};
    bathy.cellz = {leftbed, rightbed};
    bathy.facez = {invert};
    bathy.facedz = {step};
    bathy.facefall = {0};
    bathy.cellbatha = planarea;
    bathy.facelcell = lcell;
    bathy.facercell = rcell;
    bathy.facelength = length;
    bathy.iscellbdry = isbdry;
  }
  double level(int method, double left, double right)
  {
    wsel = {left, right};
    return computefacewsel(bathy, method, wsel, vel, 1);
  }
};

} // namespace

TEST_F(GridBathymetry, BuildsTheTablesOfTheHost)
{
  setcell(0, {{10, 0}, {11, 50}, {12, 150}});
  setface(1, {{2, 0, 0, 0}, {3, 4, 6, 0.03}, {4, 10, 8, 0.035}});
  ASSERT_TRUE(build());
  EXPECT_EQ(output, "");
  const bathymetrycell& cell = bathy.bathcells(1);
  // Areas are volume differences over height, 50 / 1 and (150 - 50) / 1. The top row has no
  // interval above and takes the plan area, 100 * 100.
  EXPECT_EQ(cell.cellarea(1), 50);
  EXPECT_EQ(cell.cellarea(2), 100);
  EXPECT_EQ(cell.cellarea(3), 10000);
  EXPECT_EQ(bathy.cellz(1), 10);
  const bathymetryface& face = bathy.bathfaces(2);
  // Widths come from the areas in the same way, and the top one is the length of the face.
  EXPECT_EQ(face.facewidth(1), 4);
  EXPECT_EQ(face.facewidth(2), 6);
  EXPECT_EQ(face.facewidth(3), 100);
  EXPECT_EQ(face.facehydrad(1), 0);
  EXPECT_EQ(face.facehydrad(3), 1.25);
  // The first row came with an n of 0 and takes that of the row above, 0.03 / 1.486.
  EXPECT_NEAR(face.facemanning(1), 0.0201895, 1e-7);
  EXPECT_NEAR(face.facemanning(3), 0.0235545, 1e-7);
  EXPECT_EQ(bathy.facez(2), 2);
  // The bed of cell 2 less that of cell 1, 11.5 - 10.
  EXPECT_EQ(bathy.facedz(2), 1.5);

  const bathymetrycell copy = cell;
  ASSERT_TRUE(build());
  deallocatebath(bathy);
  deallocatebath(bathy);
  // The copy owns its rows: neither the rebuild nor the two releases may reach it.
  EXPECT_EQ(copy.cellvol(3), 150);
}

TEST_F(GridBathymetry, ABoundaryCellLiesAsLowAsItsFace)
{
  setcell(0, {{9, 0}, {15, 600}});
  setcell(2, {{3, 0}});
  setface(0, {{12, 0, 0, 0.03}, {13, 100, 100, 0.03}});
  ASSERT_TRUE(build());
  // The host's own elevation of 3 for the boundary cell gives way to the bottom of its face. The
  // step of face 1 is then 9 - 12 = -3.
  EXPECT_EQ(bathy.cellz(3), 12);
  EXPECT_EQ(bathy.facedz(1), -3);
}

TEST_F(GridBathymetry, RowsAtOneElevationTakeTheIntervalAbove)
{
  setcell(0, {{10, 0}, {10, 0}, {11, 50}});
  setcell(1, {{10, 0}, {10, 0}, {10 + 1e-9, 0}, {11, 50}});
  setface(1, {{2, 0, 0, 0.03}, {2, 0, 0, 0.03}, {3, 4, 6, 0.03}, {3, 4, 6, 0.03}});
  ASSERT_TRUE(build());
  // Between two rows at 10 a slope would be 0 / 0. The interval above gives 50 over 1 ft.
  EXPECT_EQ(bathy.bathcells(1).cellarea(1), 50);
  // A gap of 1e-9 without volume must not make an interval of its own with area 0.
  EXPECT_NEAR(bathy.bathcells(2).cellarea(1), 50, 1e-6);
  EXPECT_EQ(bathy.bathfaces(2).facewidth(1), 4);
  EXPECT_EQ(bathy.bathfaces(2).facewidth(3), 100);
}

// The repair of the second row comes to lie above the fourth.
TEST_F(GridBathymetry, RowsThatFallByARoundingErrorAreTakenInOrder)
{
  setcell(0, {{10, 0}, {10.00002, 1}, {10.000012, 1}, {10.000004, 1}, {11, 5000}});
  setface(1, {{12, 0, 0, 0.03}, {13, 100, 100, 0.03}, {13 - 1e-12, 100, 100, 0.03}, {14, 200, 100, 0.03}});
  ASSERT_TRUE(build());
  const bathymetrycell& cell = bathy.bathcells(1);
  // Cells have to rise strictly, whereas rows of a face may share an elevation.
  for (int i = 2; i <= cell.num; ++i) EXPECT_GT(cell.cellh(i), cell.cellh(i - 1));
  const bathymetryface& face = bathy.bathfaces(2);
  for (int i = 2; i <= face.num; ++i) EXPECT_GE(face.faceh(i), face.faceh(i - 1));
}

// Of rows each half foot, with elevations rounded to feet.
TEST_F(GridBathymetry, RowsThatRoundingBringsTogetherBecomeOne)
{
  setcell(0, {{10, 0}, {10, 25}, {11, 75}, {11, 125}, {12, 175}, {12, 225}, {13, 300}});
  setface(1, {{12, 0, 0, 0.03},
              {12, 25, 100, 0.03},
              {13, 75, 100, 0.03},
              {13, 125, 100, 0.03},
              {14, 200, 100, 0.03}});
  ASSERT_TRUE(build());
  EXPECT_EQ(output, "");
  const bathymetrycell& cell = bathy.bathcells(1);
  ASSERT_EQ(cell.num, 4);
  // Rows at one elevation merge to their mean volume, (75 + 125) / 2 = 100 at 11, while the bottom
  // keeps its 0. The face areas follow the same rule.
  for (int i = 1; i <= 4; ++i) EXPECT_EQ(cell.cellvol(i), 100 * (cell.cellh(i) - 10));
  const bathymetryface& face = bathy.bathfaces(2);
  ASSERT_EQ(face.num, 3);
  for (int i = 1; i <= 3; ++i) EXPECT_EQ(face.facearea(i), 100 * (face.faceh(i) - 12));
}

// There the perimeter and n leap to those of the land beside it. Its area was summed in another order.
TEST_F(GridBathymetry, ABanksTopThatIsNamedTwiceBelongsToTheCanal)
{
  setface(1, {{12, 0, 0, 0.03}, {16, 160, 40, 0.03}, {16, 160 + 1e-12, 100, 0.08}, {17, 260, 100, 0.08}});
  ASSERT_TRUE(build());
  const bathymetryface& face = bathy.bathfaces(2);
  ASSERT_EQ(face.num, 3);
  // 160 / 40 = 4 from the first row of the pair. The perimeter of 100 in the second would give 1.6
  // at the top of the canal.
  EXPECT_EQ(face.facehydrad(2), 4);
  EXPECT_EQ(face.facemanning(2), face.facemanning(1));
}

// Between the middle rows the volume falls by a rounding error.
TEST_F(GridBathymetry, RowsCountWhereThereIsRoomForWater)
{
  setcell(0, {{10, 5}, {10.5, 5}, {11, 55.0001}, {11.25, 55}, {12, 155}, {13, 155}});
  ASSERT_TRUE(build());
  const bathymetrycell& cell = bathy.bathcells(1);
  ASSERT_EQ(cell.num, 3);
  // The volume is flat from 10 to 10.5, so the bed is 10.5 and the 5 already there is subtracted.
  // The row at 11 goes because its volume exceeds the next one by 0.0001, and the row at 13
  // because it adds nothing: 55 - 5 = 50 and 155 - 5 = 150 remain.
  const double expected[][2] = {{10.5, 0}, {11.25, 50}, {12, 150}};
  for (int i = 1; i <= 3; ++i)
    EXPECT_EQ(std::pair(cell.cellh(i), cell.cellvol(i)), std::pair(expected[i - 1][0], expected[i - 1][1]));
  EXPECT_EQ(bathy.cellz(1), 10.5);
}

// Hosts may begin all tables at one elevation. A wall begins at its top.
TEST_F(GridBathymetry, AFaceBeginsAtItsHighestDryRow)
{
  setface(0, {{2, 0, 0, 0}, {16, 0, 0, 0.03}});
  setface(1, {{2, 0, 0, 0}, {9, 0, 0, 0}, {10.5, 0, 0, 0}, {12, 150, 100, 0.03}});
  ASSERT_TRUE(build());
  // Face 1 has no area in either row and so counts as a wall up to 16, which also raises its
  // boundary cell.
  EXPECT_EQ(bathy.facez(1), 16);
  EXPECT_EQ(bathy.cellz(3), 16);
  EXPECT_EQ(bathy.facez(2), 10.5);
  EXPECT_EQ(bathy.bathfaces(2).num, 2);
  // 150 of area over the 1.5 ft from the dry row at 10.5. From the row at 2 the face would seem
  // only 15 wide.
  EXPECT_EQ(bathy.bathfaces(2).facewidth(1), 100);
}

TEST_F(GridBathymetry, ATraceOfAreaIsDryGround)
{
  setface(1, {{11, 0, 0, 0}, {12, 1e-12, 0, 0}, {13, 100, 100, 0.03}});
  ASSERT_TRUE(build());
  EXPECT_EQ(bathy.facez(2), 12);
  // The trace is set to exactly 0, so the row counts as the dry bottom.
  EXPECT_EQ(bathy.bathfaces(2).facearea(1), 0);
}

TEST_F(GridBathymetry, AFaceWithoutRowsIsAWallOnTheHigherBed)
{
  setface(1, {});
  ASSERT_TRUE(build());
  EXPECT_EQ(bathy.facez(2), 11.5);
  const Array1<double> wsel(gridgeom.m, 20), vel(gridgeom.e);
  Array1<double> level(gridgeom.e), area(gridgeom.e, -1), hydrad(gridgeom.e, -1), manning(gridgeom.e);
  updatefacewselall(bathy, verlim, wsel, vel, level, area, hydrad, manning);
  // The wall must write zeros over the -1 values. Face 1 shows that the others still carry water:
  // 10 ft over the bed at 10 times 100 ft.
  EXPECT_EQ(area(2), 0);
  EXPECT_EQ(hydrad(2), 0);
  EXPECT_EQ(area(1), 1000);
}

TEST_F(GridBathymetry, RefusesFaultyTablesWithTheFirstFault)
{
  const double nan = std::nan("");
  const tables::hostarrays sound = host;
  // Each entry spoils the sound host in one place. The sound one has two rows for each of 2
  // internal cells and 7 faces, hence lists of 4 and 14. A start of 3 with 2 rows passes the end,
  // and with a count of 2147483647 start plus count would overflow an int. The n in the message is
  // already converted, 0.5 / 1.486. Volumes may fall by a rounding error, as shown above, but not
  // by 10.
  const struct {
    std::function<void()> spoil;
    std::string fault;
  } cases[] = {
      {[&] { host.cellvolelevinfo[0] = 3; }, "cell 1 has rows outside the list of 4"},
      {[&] { host.cellvolelevinfo[2] = -1; }, "cell 2 has rows outside the list of 4"},
      {[&] { host.cellvolelevinfo[3] = 2147483647; }, "cell 2 has rows outside the list of 4"},
      {[&] { host.cellvolelevinfo[3] = 0; }, "internal cell 2 has no rows"},
      {[&] { host.cellvolelevinfo.resize(4); }, "2 cells for a mesh of 8"},
      {[&] {
         setcell(1, {{10, 0}, {nan, 50}});
       },
       "cell 2 has volume 50 at elevation NaN"},
      {[&] {
         setcell(0, {{10, 0}, {11, 500}, {12, 490}, {13, 1500}});
       },
       "cell 1 has volume 490 at elevation 12 after 500"},
      {[&] { host.faceareaelevinfo[13] = 3; }, "face 7 has rows outside the list of 14"},
      {[&] {
         setface(6, {{10, 5, 0, 0.5}});
       },
       "face 7 has area 5, wetted perimeter 0 and Manning's n 0.336492192487753 at elevation 10"},
      {[&] {
         setcell(2, {{10, 0}, {10, 0}, {9.5, 50}});
       },
       "cell 3 has a row at elevation 9.5 after one at 10"},
      {[&] {
         setface(1, {{12, 0, 0, 0.03}, {11, 100, 100, 0.03}});
       },
       "face 2 has a row at elevation 11 after one at 12"},
  };
  for (const auto& fault : cases) {
    host = sound;
    // A sound build comes first, so that the refusal has tables to clear.
    ASSERT_TRUE(build());
    fault.spoil();
    EXPECT_FALSE(build());
    EXPECT_EQ(
        output,
        " ERROR: INITBathymetry: The bathymetry of subbasin Elm Creek is refused (numbers count from 1): " +
            fault.fault + "\n");
    // A refused host leaves nothing of the tables built before.
    EXPECT_EQ(bathy.bathcells.size() + bathy.bathfaces.size() + bathy.cellz.size(), 0);
  }
}

TEST_F(GridBathymetry, SplitsAllCellsWhenOneAreaFalls)
{
  // The areas are 20000, 15000 and then the plan area of 10000, so they fall. Cell 1 alone would
  // need no split.
  setcell(1, {{0, 0}, {1, 20000}, {2, 35000}});
  ASSERT_TRUE(build());
  preprocessbathcellsnp(bathy);
  ASSERT_TRUE(bathy.hasbathcellsnp);
  const Array1<double> wsel{15, 1.5};
  Array1<double> key(2, -1), area(2), vol(2), keyn(2, -1), arean(2), voln(2);
  for (int times = 1; times <= 2; ++times) {
    updatecellwselall(bathy, wsel, key, area, vol);
    updatecellwselnall(bathy, wsel, keyn, arean, voln);
    // The first part minus the second is the table's own answer: at 1.5 an area of 15000 and a
    // volume of 20000 + 0.5 * 15000 = 27500. Cell 1 stands 5 ft over its bed, 5 * 10000.
    EXPECT_EQ(area(2) - arean(2), 15000);
    EXPECT_EQ(vol(2) - voln(2), 27500);
    EXPECT_EQ(vol(1) - voln(1), 50000);
    preprocessbathcellsnp(bathy);
  }
}

// By hand: a step of 1.5 ft in the bed, over which a level of 9 ft stands on the lower side. A channel whose
// bed falls by so much within its cell runs d^2 / 3 deep where the cell's table has a depth of d, or d - 0.75
// from 1.5 ft on.
TEST(FaceLevel, FollowsTheMethod)
{
  const double left[] = {10, 11, 12, 12.5, 14};
  // For verlim, 10 on the left is 0.5 deep, which counts as 0.25 / 3 above the face at 9.5, and 12
  // is 2.5 deep, which counts as 1.75. The method verlimaverage agrees with verlim up to 12 and
  // with the average at 12.5 and 14. For palori, a depth of 1.5 gives about two thirds of it,
  // level 10.5.
  const struct {
    int method;
    double level[5];
  } cases[] = {{average, {9.5, 10, 10.5, 10.75, 11.5}},
               {highest, {10, 11, 12, 12.5, 14}},
               {verlim, {9.583333333, 10.25, 11.25, 11.75, 13.25}},
               {palori, {9.8333335, 10.5000005, 11.583333333, 11.5000010, 12.5000015}},
               {verlimaverage, {9.583333333, 10.25, 11.25, 10.75, 11.5}}};
  // The second face is the first one mirrored, and swapping the sides must give exactly the same
  // level.
  oneface down(9.5, 8, 9.5, -1.5), up(8, 9.5, 9.5, 1.5);
  for (const auto& expected : cases)
    for (int i = 0; i < 5; ++i) {
      EXPECT_NEAR(down.level(expected.method, left[i], 9), expected.level[i], 1e-8)
          << "method " << expected.method << " at " << left[i];
      EXPECT_EQ(up.level(expected.method, 9, left[i]), down.level(expected.method, left[i], 9));
    }
}

TEST(FaceLevel, UpwindFollowsTheVelocity)
{
  oneface face(8, 8, 8.5, 0);
  // Positive flow takes the left level and negative flow the right. Without flow the result is 10,
  // here both the left and the higher level.
  const double cases[][2] = {{1, 10}, {-1, 9}, {0, 10}};
  for (const auto& [velocity, level] : cases) {
    face.vel(1) = velocity;
    EXPECT_EQ(face.level(upwind, 10, 9), level);
  }
  face.vel(1) = -1;
  // The upstream level of 8 lies under the face, so the bottom of the face, 8.5, is given instead.
  EXPECT_EQ(face.level(upwind, 10, 8), 8.5);
}

TEST(FaceLevel, EqualLevelsStay)
{
  oneface face(9.5, 8, 9.5, -1.5);
  // 8.5 lies below the face and is still returned unchanged, so equal levels are not lifted to the
  // bottom of the face.
  for (int method : {verlim, palori, verlimaverage})
    for (double level : {8.5, 9.5, 10.1}) EXPECT_EQ(face.level(method, level, level), level);
  EXPECT_NEAR(face.level(verlim, 10.1 + 1e-9, 10.1), 10.1, 1e-8); // and don't jump as they meet
}

TEST(FaceLevel, AFaceBelowTheBottomUpstreamIsNoDam)
{
  oneface face(10, 9, 9.7, -1);
  // The bed upstream is 10 and falls by 1 within its cell, so 0.2 of water counts as 0.04 / 2 =
  // 0.02. That depth stands on the face at 9.7, not on the bed.
  EXPECT_NEAR(face.level(verlim, 10.2, 9), 9.72, 1e-12);
  // Upstream is dry at its bed of 10, so no depth is added, although the other side stands above
  // the face.
  EXPECT_EQ(face.level(verlim, 10, 9.95), 9.7); // nor a spring
  EXPECT_NEAR(face.level(verlim, 14, 14 - 1e-9), 14, 1e-6);
}

TEST(FaceLevel, ABankHoldsNoWaterBackOnLevelGround)
{
  oneface bank(10, 0, 10, -10, true);
  // The bed is level within each cell despite the step of 10, so the whole depth of 0.2 counts.
  // With a fall of 10 it would shrink to 0.04 / 20 = 0.002.
  EXPECT_DOUBLE_EQ(bank.level(verlim, 10.2, 1), 10.2);
}

TEST(FaceLevel, TheWaterFallsOnBehindABoundary)
{
  oneface face(9.5, 8, 8.5, -1.5);
  // A depth of 0.5 counts as 0.25 / 3 = 0.0833, here above a face at 8.5 that lies lower than the
  // bed of 9.5.
  EXPECT_NEAR(face.level(verlim, 10, 9), 8.583333333, 1e-8);
  // The levels and beds stay as they were, so the change in the result comes from this mark alone.
  face.isbdry(2) = 1;
  EXPECT_EQ(face.level(verlim, 10, 9), 8.25);
}
