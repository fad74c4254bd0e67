/*
 * Checks the table of one face, which relates water level to flow area, hydraulic radius,
 * Manning's n and width. Lookups run through updatebathface, which writes its place to npoint and
 * compares the level with the caller's key, while computebathfacearea leaves the face as it was.
 * The tests cover levels within and outside the table, faces with one row or none, a table changed
 * between lookups, and rescaling.
 */
#include "Solver/src/Terrain/GridBathFace.h"

#include "Common/src/Numbers.h"

#include <gtest/gtest.h>

#include <vector>

using namespace surface;

namespace {

struct row {
  double h, area, hydrad, manning;
};

constexpr double length = 7;

bathymetryface makeface(const std::vector<row>& rows)
{
  bathymetryface face;
  gridbathface::allocatebathface(face, int(rows.size()));
  face.length = length;
  for (int i = 1; i <= face.num; ++i) {
    face.faceh(i) = rows[i - 1].h;
    face.facearea(i) = rows[i - 1].area;
    face.facehydrad(i) = rows[i - 1].hydrad;
    face.facemanning(i) = rows[i - 1].manning;
  }
  return face;
}

// A section that opens upwards
const std::vector<row> section{{2, 0, 0, 0.02}, {3, 4, 0.75, 0.02}, {4, 10, 1.25, 0.03}};

struct answer {
  // The unset key forces the first lookup, and the -1 values show whether an output was written.
  double h = unsetnumber, area = -1, hydrad = -1, manning = -1;
};

} // namespace

TEST(GridBathFace, AnswersAtEveryWaterLevel)
{
  // Widths follow from the areas: 4 for the lower interval, 6 for the upper and the face's length,
  // 7, at the top, with interpolation between rows. Above the top the area grows by that length,
  // 10 + 7 * 1 = 17, while the perimeter stays at 10 / 1.25 = 8, so the radius is 17 / 8 = 2.125.
  struct {
    double wsel, area, hydrad, manning, width;
    int npoint;
  } const cases[] = {{1, 0, 0, 0.02, 4, 1},     {2, 0, 0, 0.02, 4, 1},      {2.5, 2, 0.375, 0.02, 5, 2},
                     {3, 4, 0.75, 0.02, 6, 2},  {3.5, 7, 1, 0.025, 6.5, 3}, {4, 10, 1.25, 0.03, 7, 3},
                     {5, 17, 2.125, 0.03, 7, 3}};
  // The search must reach the same row from whichever place the last lookup left behind.
  for (int start = 1; start <= 3; ++start)
    for (const auto& expected : cases) {
      bathymetryface face = makeface(section);
      face.npoint = start;
      EXPECT_DOUBLE_EQ(gridbathface::computebathfacearea(face, expected.wsel, length), expected.area);
      EXPECT_EQ(face.npoint, start);
      answer got;
      gridbathface::updatebathface(face, expected.wsel, length, got.h, got.area, got.hydrad, got.manning);
      EXPECT_EQ(got.h, expected.wsel);
      EXPECT_DOUBLE_EQ(got.area, expected.area) << "at " << got.h;
      EXPECT_DOUBLE_EQ(got.hydrad, expected.hydrad) << "at " << got.h;
      EXPECT_DOUBLE_EQ(got.manning, expected.manning) << "at " << got.h;
      EXPECT_DOUBLE_EQ(gridbathface::bathfacegetwidth(face, got.h), expected.width) << "at " << got.h;
      EXPECT_EQ(face.npoint, expected.npoint) << "at " << got.h;
    }
}

TEST(GridBathFace, WithoutARadiusTheTopRowGivesTheHeightAbove)
{
  bathymetryface face = makeface({{100, 20, 0, 0.05}});
  answer got;
  gridbathface::updatebathface(face, 100.5, 10, got.h, got.area, got.hydrad, got.manning);
  // 20 + 10 * 0.5 = 25. A radius of 0 yields no perimeter to divide by, so the height above the
  // row, 0.5, stands in.
  EXPECT_EQ(got.area, 25);
  EXPECT_EQ(got.hydrad, 0.5);
}

TEST(GridBathFace, AWallCarriesNothing)
{
  bathymetryface wall;
  gridbathface::allocatebathface(wall, 0);
  answer got;
  gridbathface::updatebathface(wall, 100.5, 10, got.h, got.area, got.hydrad, got.manning);
  EXPECT_EQ(got.area, 0);
  EXPECT_EQ(got.hydrad, 0);
  EXPECT_EQ(gridbathface::computebathfacearea(wall, 100.5, 10), 0);
  EXPECT_EQ(gridbathface::bathfacegetwidth(wall, 100.5), 0);
}

TEST(GridBathFace, ALevelThatStaysKeepsTheOldAnswer)
{
  bathymetryface face = makeface(section);
  answer got;
  gridbathface::updatebathface(face, 3, length, got.h, got.area, got.hydrad, got.manning);
  gridbathface::setbathfacemanningvalue(face, 0.05);
  gridbathface::updatebathface(face, 3, length, got.h, got.area, got.hydrad, got.manning);
  EXPECT_EQ(got.manning, 0.02);
  // Clearing the key is what makes a changed table visible at an unchanged level.
  got.h = unsetnumber;
  gridbathface::updatebathface(face, 3, length, got.h, got.area, got.hydrad, got.manning);
  EXPECT_EQ(got.manning, 0.05);
}

// The width is read in the interval of the last lookup, which a rising bed may have closed since.
TEST(GridBathFace, HasAWidthInAnIntervalWithoutHeight)
{
  bathymetryface face = makeface(section);
  answer got;
  gridbathface::updatebathface(face, 2.5, length, got.h, got.area, got.hydrad, got.manning);
  // Both rows of the remembered interval now lie at 3, so interpolating would divide by zero. The
  // width of the upper row is expected.
  face.faceh(1) = face.faceh(2);
  EXPECT_EQ(gridbathface::bathfacegetwidth(face, got.h), 6);
}

TEST(GridBathFace, RescalesLengthsAndAreas)
{
  bathymetryface face = makeface(section);
  gridbathface::rescalebathface(face, 2);
  EXPECT_EQ(face.faceh(3), 8);
  EXPECT_EQ(face.facearea(3), 40);
  // The lower interval now holds 16 of area over 2 of height, and the top width is the doubled
  // length. Manning's n does not scale.
  EXPECT_EQ(face.facewidth(1), 8);
  EXPECT_EQ(face.facewidth(3), 14);
  EXPECT_EQ(face.facehydrad(3), 2.5);
  EXPECT_EQ(face.facemanning(3), 0.03);
}
