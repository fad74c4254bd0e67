/*
 * Checks the table of one cell, which relates water level, area and volume. The tests build small
 * tables, look up levels and volumes in them, and compare with sums done by hand. A lookup leaves
 * its place in the cell's npoint and its level or volume in a key held by the caller, so several
 * tests ask whether that memory can alter an answer. The rest cover the repair of equal
 * elevations, the split of a table whose area falls, rescaling and copying.
 */
#include "Solver/src/Terrain/GridBathCell.h"

#include "Common/src/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

using namespace surface;

namespace {

// The area of a row holds from its elevation up to the next row, and vol is the volume stored up
// to its elevation.
struct row {
  double h, area, vol;
};

bathymetrycell makecell(const std::vector<row>& rows)
{
  bathymetrycell cell;
  gridbathcell::allocatebathcell(cell, int(rows.size()));
  // The columns of a cell count from 1, the vector from 0.
  for (int i = 1; i <= cell.num; ++i) {
    cell.cellh(i) = rows[i - 1].h;
    cell.cellarea(i) = rows[i - 1].area;
    cell.cellvol(i) = rows[i - 1].vol;
  }
  return cell;
}

template <class Column>
std::vector<double> values(const Column& column)
{
  std::vector<double> result;
  for (int i = 1; i <= column.size(); ++i) result.push_back(column(i));
  return result;
}

// Ten rows with steep and flat intervals, and one of them without area.
bathymetrycell makelongcell()
{
  const double heights[] = {0, 0.1, 0.5, 2, 2.5, 2.6, 4, 7, 7.01, 12};
  const double areas[] = {3, 50, 0, 120, 80, 300, 310, 500, 480, 600};
  std::vector<row> rows;
  double volume = 0;
  for (int i = 0; i < 10; ++i) {
    // The volume at a row is summed with the area of the row below. At 100.1 it is 3 * 0.1 = 0.3,
    // and at 100.5 it is 0.3 + 50 * 0.4 = 20.3.
    if (i > 0) volume += areas[i - 1] * (heights[i] - heights[i - 1]);
    rows.push_back({100 + heights[i], areas[i], volume});
  }
  return makecell(rows);
}

} // namespace

TEST(GridBathCell, AnswersAtEveryWaterLevel)
{
  // A level on a row belongs to the interval below it: 11 still has area 50, and npoint names the
  // upper row, 2. The wetted area is interpolated instead, so 10.5 gives 75. Above the top the
  // last area goes on: at 13 the volume is 150 + 120 * 1 = 270. Below the bottom the volume is 0,
  // though the first area is still reported.
  struct {
    double wsel, area, vol, areawet;
    int npoint;
  } const cases[] = {{9, 50, 0, 50, 1},     {10, 50, 0, 50, 1},       {10.5, 50, 25, 75, 2},
                     {11, 50, 50, 100, 2},  {11.5, 100, 100, 110, 3}, {12, 100, 150, 120, 3},
                     {13, 120, 270, 120, 3}};
  bathymetrycell cell = makecell({{10, 50, 0}, {11, 100, 50}, {12, 120, 150}});
  for (const auto& expected : cases) {
    EXPECT_DOUBLE_EQ(gridbathcell::computebathycellareawet(cell, expected.wsel), expected.areawet);
    // An unset key differs from the levels asked for, so the lookup is really made.
    double ch = unsetnumber, area = -1, vol = -1;
    gridbathcell::updatebathcell(cell, expected.wsel, ch, area, vol);
    EXPECT_EQ(ch, expected.wsel);
    EXPECT_DOUBLE_EQ(area, expected.area) << "at " << ch;
    EXPECT_DOUBLE_EQ(vol, expected.vol) << "at " << ch;
    EXPECT_EQ(cell.npoint, expected.npoint) << "at " << ch;
  }
}

TEST(GridBathCell, AnswersAtEveryVolume)
{
  bathymetrycell cell = makecell({{10, 50, 0}, {11, 100, 50}, {12, 120, 150}});
  // The inverse of the level lookup: 25 over an area of 50 raises the water by 0.5 to 10.5, and
  // 270 is 120 above the top volume, hence 1 ft over an area of 120. A negative volume gives the
  // bottom.
  const double cases[][3] = {{-1, 10, 50}, {0, 10, 50},      {25, 10.5, 50},
                             {50, 11, 50}, {100, 11.5, 100}, {270, 13, 120}};
  for (const auto& [vol, level, expectedarea] : cases) {
    double cvol = unsetnumber, area = -1, ch = -1;
    gridbathcell::updatebathcellvol(cell, vol, cvol, area, ch);
    EXPECT_DOUBLE_EQ(ch, level) << "at " << vol;
    EXPECT_DOUBLE_EQ(area, expectedarea) << "at " << vol;
  }
}

TEST(GridBathCell, AnswersDoNotDependOnEarlierLookups)
{
  bathymetrycell cell = makelongcell();
  std::mt19937 random(1);
  double ch = unsetnumber, area = 0, vol = 0;
  for (int times = 0; times < 10000; ++times) {
    const int place = int(random() % 10) + 1;
    // About a quarter of the levels hit a row exactly, where the choice of interval matters. The
    // others run from 99 to just under 114, past both ends of the table, which spans 100 to 112.
    const double level = random() % 4 == 0 ? cell.cellh(place) : 99 + random() % 15000 * 0.001;
    gridbathcell::updatebathcell(cell, level, ch, area, vol);
    // A new table has no earlier lookup behind it, so it serves as the reference for the one that
    // is used again and again.
    bathymetrycell fresh = makelongcell();
    double freshh = unsetnumber, fresharea = 0, freshvol = 0;
    gridbathcell::updatebathcell(fresh, level, freshh, fresharea, freshvol);
    ASSERT_EQ(area, fresharea);
    ASSERT_EQ(vol, freshvol);
    ASSERT_EQ(gridbathcell::computebathycellareawet(cell, level),
              gridbathcell::computebathycellareawet(fresh, level));

    // The way back is judged by volume and not by level, because the row without area makes the
    // level ambiguous: from 100.5 to 102 the volume stays at 20.3.
    double cvol = unsetnumber, volarea = 0, volh = 0, back = 0;
    gridbathcell::updatebathcellvol(cell, vol, cvol, volarea, volh);
    double key = unsetnumber;
    gridbathcell::updatebathcell(cell, volh, key, volarea, back);
    ASSERT_NEAR(back, vol, 1e-10 * std::max(vol, 1.0));
  }
}

TEST(GridBathCell, ALevelThatStaysOrIsNoNumberLeavesTheAnswer)
{
  bathymetrycell cell = makecell({{10, 50, 0}, {11, 100, 50}});
  double ch = unsetnumber, area = 0, vol = 0;
  gridbathcell::updatebathcell(cell, 10.5, ch, area, vol);
  // The table changes behind the lookup, yet the same level with the same key must still give the
  // stored 25.
  cell.cellvol(2) = 500;
  gridbathcell::updatebathcell(cell, 10.5, ch, area, vol);
  EXPECT_EQ(vol, 25);
  gridbathcell::updatebathcell(cell, std::nan(""), ch, area, vol);
  EXPECT_EQ(vol, 25);
  EXPECT_EQ(cell.npoint, 2);
  // After the NaN the key no longer matches 10.5, so the changed table is read: halfway between 0
  // and 500 is 250. The volume is thus interpolated between rows, not built from the area.
  gridbathcell::updatebathcell(cell, 10.5, ch, area, vol);
  EXPECT_EQ(vol, 250);
}

TEST(GridBathCell, RepairsDuplicateElevations)
{
  const double nan = std::nan("");
  // The lower of two equal rows moves halfway down to the row before it and takes the mean of the
  // areas around it, which also removes the NaN. In the first case that is elevation 0.5 and area
  // (10 + 20) / 2 = 15. The volumes above are summed again: 10 * 0.5 = 5, then 5 + 15 * 0.5 =
  // 12.5. With three equal rows the second moves to 0.5 and the third to 0.75. The field warnings
  // counts lines, two for each moved row.
  struct {
    std::vector<row> rows;
    std::vector<double> h, area, vol;
    int warnings;
  } const cases[] = {
      {{{0, 10, 0}, {1, nan, 10}, {1, 20, 10}, {2, 25, 30}},
       {0, 0.5, 1, 2},
       {10, 15, 20, 25},
       {0, 5, 12.5, 32.5},
       2},
      {{{0, 10, 0}, {1, nan, 10}, {1, nan, 10}, {1, 20, 10}, {2, 25, 30}},
       {0, 0.5, 0.75, 1, 2},
       {10, 15, 17.5, 20, 25},
       {0, 5, 8.75, 13.125, 33.125},
       4},
      // The gap is wide enough, and the first two rows never move.
      {{{0, 10, 0}, {0, 10, 0}, {1.0e-5, 10, 1e-4}, {1, 10, 10}},
       {0, 0, 1.0e-5, 1},
       {10, 10, 10, 10},
       {0, 0, 1e-4, 10},
       0},
  };
  for (const auto& expected : cases) {
    bathymetrycell cell = makecell(expected.rows);
    testing::internal::CaptureStdout();
    gridbathcell::removebathcellduplicateelevation(cell, 7);
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_EQ(values(cell.cellh()), expected.h);
    EXPECT_EQ(values(cell.cellarea()), expected.area);
    EXPECT_EQ(values(cell.cellvol()), expected.vol);
    int lines = 0;
    for (char character : output) lines += character == '\n';
    EXPECT_EQ(lines, expected.warnings == 0 ? 0 : expected.warnings + cell.num);
    if (lines > 0) {
      EXPECT_EQ(output.find(" WARNING: Found duplicate elevations at cell: 7, i: 2\n cellH(i:i+1): 1 1\n"),
                0u)
          << output;
      EXPECT_NE(output.find("\n Elevation(ft)      Area(ft^2)       Volume(ft^3)\n"), output.npos);
    }
  }
}

TEST(GridBathCell, SplitsFallingAreas)
{
  bathymetrycell cell = makecell({{0, 10, 0}, {1, 20, 10}, {2, 15, 30}, {3, 30, 45}});
  EXPECT_FALSE(gridbathcell::cellhasconvexvolbathy(cell));
  double chn = unsetnumber, arean = -1, voln = -1;
  gridbathcell::updatebathcelln(cell, 2.5, chn, arean, voln);
  // Before the split there is no second part to look up, so even the key stays untouched.
  EXPECT_EQ(chn, unsetnumber);

  gridbathcell::preprocessbathycellnp(cell);
  EXPECT_TRUE(gridbathcell::cellhasconvexvolbathy(cell));
  // The wetted area is the first part minus the second, and neither part falls with height. The
  // drop from 20 to 15 goes into the second part as 5, and the later rise of 15 lifts the first
  // from 20 to 35. The volumes split likewise: 50 - 5 = 45 at the top.
  EXPECT_EQ(values(cell.cellarea()), (std::vector<double>{10, 20, 20, 35}));
  EXPECT_EQ(values(cell.cellarean()), (std::vector<double>{0, 0, 5, 5}));
  EXPECT_EQ(values(cell.cellvol()), (std::vector<double>{0, 10, 30, 50}));
  EXPECT_EQ(values(cell.cellvoln()), (std::vector<double>{0, 0, 0, 5}));
  gridbathcell::updatebathcelln(cell, 2.5, chn, arean, voln);
  EXPECT_EQ(arean, 5);
  EXPECT_EQ(voln, 2.5);
  // Halfway between the differences 20 and 15. The first part alone would give 20.
  EXPECT_EQ(gridbathcell::computebathycellareawet(cell, 1.5), 17.5);
  EXPECT_EQ(gridbathcell::computebathycellareawet(cell, 4), 30);
  EXPECT_EQ(gridbathcell::getbathcellvolwet(cell), 45);

  gridbathcell::rescalebathcell(cell, 2);
  // Elevations grow with the scale, areas with its square and volumes with its cube: 3 * 2, 5 * 4
  // and 5 * 8.
  EXPECT_EQ(cell.cellh(4), 6);
  EXPECT_EQ(cell.cellarean(4), 20);
  EXPECT_EQ(cell.cellvoln(4), 40);
}

TEST(GridBathCell, CopiesStandAlone)
{
  bathymetrycell cell = makecell({{10, 50, 0}, {11, 100, 50}});
  bathymetrycell copy = cell;
  cell.cellh(1) = 9;
  EXPECT_EQ(copy.cellh(1), 10);
  const double* place = cell.memory.data();
  cell = copy;
  EXPECT_EQ(cell.cellh(1), 10);
  // Assigning a table with as many rows reuses the storage, so its address stays.
  EXPECT_EQ(cell.memory.data(), place);
  gridbathcell::deallocatebathcell(cell);
  // A second release must do no harm, and the empty cell still answers with 0.
  gridbathcell::deallocatebathcell(cell);
  EXPECT_EQ(cell.num, 0);
  EXPECT_EQ(gridbathcell::computebathycellareawet(cell, 1), 0);
}
