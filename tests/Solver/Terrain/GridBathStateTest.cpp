/*
 * Checks the arrays that hold the current state of many cells and faces, looked up from the tables
 * of a bathymetry. Single faces are first set to a level and compared with hand calculations of
 * area, radius, depth and conveyance. Then whole meshes are updated from cell levels, where the
 * state must notice that conveyances were overwritten or tables changed although the water stands
 * still. The last test compares results from one thread and four.
 */
#include "Solver/src/Terrain/GridBathState.h"

#include "Common/src/Numbers.h"
#include "tests/support/Tables.h"
#include "tests/support/Threads.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

using namespace surface;
using namespace surface::gridbathstate;

namespace {

struct region {
  gridgeomtype gridgeom;
  bdrygeomtype bdrygeom;
  bathymetry bathy;

  // The boundary geometry needs the finished grid, and the tables need both. EXPECT is used since
  // gtest's fatal assertions return from the function, which a constructor doesn't allow.
  region(const meshes::hostarrays& mesh, const tables::hostarrays& host) : gridgeom(meshes::build(mesh))
  {
    bdrygeometry::initbdrygeometry(bdrygeom, gridgeom);
    EXPECT_TRUE(tables::build(bathy, gridgeom, bdrygeom, host));
  }
};

// One cell of 7 by 100 ft whose faces all have the given table; face 1 is 7 ft long. What the tests expect of
// it is calculated by hand, the conveyance by Manning's formula in feet.
region onecell(const std::vector<tables::facerow>& rows, double length = 7, double volume = 10)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, length, 100);
  tables::hostarrays host;
  // Boundary cells get a table as well, since numcells counts them too.
  for (int cell = 0; cell < mesh.numcells; ++cell) host.addcell({{0, 0}, {10, volume}});
  for (int face = 0; face < mesh.numfaces; ++face) host.addface(rows);
  return {mesh, host};
}

std::vector<double> all(const Array1<double>& array) { return {array.begin(), array.end()}; }

} // namespace

TEST(GridBathState, FollowsTheLevelOfOneFace)
{
  region one = onecell({{2, 0, 0, 0.03}, {3, 4, 6, 0.03}, {4, 10, 8, 0.035}});
  // The n of 0.03 is held as 0.0201895, that is divided by 1.486, so that conveyance is simply A *
  // R^(2/3) / n in feet. At level 4 this is 10 * 1.25^(2/3) / 0.0235545 = 492.645. The radius is
  // interpolated between rows, (4 / 6 + 10 / 8) / 2 = 0.958333 at 3.5, and the depth is area over
  // width, 7 / 6.5 = 1.076923.
  const struct {
    double level, area, hydrad, manning, depth, conveyance;
  } cases[] = {{1, 0, 0, 0.0201895, 0, 0},
               {2, 0, 0, 0.0201895, 0, 0},
               {3.5, 7, 0.958333, 0.0218720, 1.076923, 311.091},
               {4, 10, 1.25, 0.0235545, 1.428571, 492.645},
               {5, 17, 2.125, 0.0235545, 2.428571, 1192.93}};
  // The getters must give the same conveyances with both settings of the last two arguments.
  for (const bool stored : {false, true}) {
    bathstatetype state;
    initbathstatefaces(state, one.bathy, one.gridgeom.e, stored, stored);
    EXPECT_EQ(getfacehstate(state, 1), unsetnumber);
    state.computefacedepth = true;
    for (const auto& expected : cases) {
      setbathfacewsel(state, expected.level, 1);
      EXPECT_EQ(getfacehstate(state, 1), expected.level);
      EXPECT_NEAR(state.faceareastate(1), expected.area, 1e-12);
      EXPECT_NEAR(state.facehydradstate(1), expected.hydrad, 1e-6);
      EXPECT_NEAR(state.facemanningstate(1), expected.manning, 1e-7);
      EXPECT_NEAR(state.facedepthstate(1), expected.depth, 1e-6);
      EXPECT_NEAR(getfaceconveyancestate(state, 1), expected.conveyance, 1e-5 * expected.conveyance);
      // Multiplied by the area instead of dividing, because the area is 0 in the first two cases.
      EXPECT_NEAR(getfaceconvbyareastate(state, 1) * expected.area, expected.conveyance,
                  1e-5 * expected.conveyance);
    }
  }
}

// Chow, Open-Channel Hydraulics: Q = 1.486 / n A R^(2/3) S^(1/2) in feet.
TEST(GridBathState, GivesManningsFlowInFeet)
{
  region one = onecell({{0, 0, 100, 0.03}, {5, 500, 110, 0.03}}, 100);
  bathstatetype state;
  initbathstatefaces(state, one.bathy, one.gridgeom.e, true, true);
  setbathfacewsel(state, 5, 1);
  // The area is 500 and the perimeter 110, so R = 4.5455 and R^(2/3) = 2.744. Then 1.486 / 0.03 *
  // 500 * 2.744 * 0.031623 comes to about 2149.
  EXPECT_NEAR(getfaceconveyancestate(state, 1) * std::sqrt(0.001), 2149.1, 0.2);
}

TEST(GridBathState, NothingFlowsOverAWallWithoutRoughness)
{
  region one = onecell({{2, 0, 0, 0}});
  bathstatetype state;
  initbathstatefaces(state, one.bathy, one.gridgeom.e, true, true);
  setbathfacewsel(state, 3, 1);
  // One foot of water over 7 ft of length gives an area, but an n of 0 would make the conveyance
  // infinite. It has to be 0.
  EXPECT_EQ(state.faceareastate(1), 7);
  EXPECT_EQ(state.faceconvbyareastate(1), 0);
  EXPECT_EQ(state.faceconveyancestate(1), 0);
}

TEST(GridBathState, KeepsConveyancesAndDepthsInStep)
{
  region one = onecell({{2, 0, 0, 0.03}, {3, 4, 6, 0.03}, {4, 10, 8, 0.035}}, 7, 7000);
  bathstatetype state;
  initbathstatefaces(state, one.bathy, one.gridgeom.e, true, true);
  const Array1<double> vel(one.gridgeom.e), friction(one.gridgeom.e, 0.25);
  // Equal levels on both sides put the face at that level too, so the numbers for level 4 above
  // apply.
  Array1<double> wsel(one.gridgeom.m, 4);
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);
  const std::vector<double> manning = all(state.faceconveyancestate);
  EXPECT_NEAR(manning[0], 492.645, 0.005);
  updatefacedepthall(state);
  EXPECT_NEAR(state.facedepthstate(1), 10.0 / 7, 1e-12);

  updatefacestategamma(state, gridbathymetry::verlim, wsel, vel, friction, 32, 2);
  EXPECT_DOUBLE_EQ(state.faceconvbyareastate(1), 2);
  // The conveyance is the value per area times the area, 2 * 10.
  EXPECT_DOUBLE_EQ(state.faceconveyancestate(1), 20);
  // The level has not moved since the friction update overwrote the conveyances. An update that
  // skipped faces with unchanged levels would leave 20 here.
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);
  EXPECT_EQ(all(state.faceconveyancestate), manning);

  wsel.fill(5);
  updatefacestatennwsel(state, gridbathymetry::verlim, wsel, vel);
  EXPECT_NEAR(state.facedepthstate(1), 17.0 / 7, 1e-12);
  // The call before has already moved the faces to level 5, so this one must not take the
  // unchanged level as proof that the conveyance is current.
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);
  EXPECT_NEAR(state.faceconveyancestate(1), 1192.93, 0.01);
}

TEST(GridBathState, StandingWaterSeesChangedTables)
{
  region one = onecell({{2, 0, 0, 0.03}, {3, 4, 6, 0.03}, {4, 10, 8, 0.035}}, 7, 7000);
  bathstatetype state;
  initbathstatefaces(state, one.bathy, one.gridgeom.e, true, true);
  const Array1<double> wsel(one.gridgeom.m, 3), vel(one.gridgeom.e);
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);

  gridbathymetry::setbathfacemanningall(one.bathy, Array1<double>(one.gridgeom.e, 0.1));
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);
  // 4 * (4 / 6)^(2/3) / 0.1 = 30.5257. The setter takes n in the form the tables hold, without the
  // factor 1.486.
  EXPECT_NEAR(state.faceconveyancestate(1), 30.5257, 1e-4);

  gridbathymetry::rescalebath(one.bathy, 2);
  updatefacestate(state, gridbathymetry::verlim, wsel, vel);
  // Doubling lifts the bottom row from 2 to 4, above the water at 3.
  EXPECT_EQ(state.faceareastate(1), 0);
}

TEST(GridBathState, AVolumeGivesTheLevelBack)
{
  region one = onecell({{0, 0, 0, 0.03}, {10, 10, 10, 0.03}});
  bathstatetype state;
  initbathstatecells(state, one.bathy, 1);
  updatecellstatevol(state, Array1<double>{0});
  EXPECT_EQ(state.cellhstate(1), 0);
  // The table has 10 of volume in 10 ft, hence an area of 1 and a level equal to the volume. Above
  // its top the plan area of 7 * 100 applies.
  updatecellstatevol(state, Array1<double>{5});
  EXPECT_EQ(state.cellhstate(1), 5);
  updatecellstate(state, Array1<double>{15});
  EXPECT_EQ(state.cellvolstate(1), 10 + 5 * 700.0);
  updatecellnstate(state, Array1<double>{15});
  // The tables were not split, so there is no second part and the update has nothing to store.
  EXPECT_FALSE(state.cellvolnstate.allocated());
}

TEST(GridBathState, DoesNotDependOnTheNumberOfThreads)
{
  const meshes::hostarrays mesh = meshes::rectangle(50, 40);
  std::mt19937 random(1);
  std::vector<double> beds(mesh.numcellsint);
  for (double& bed : beds) bed = random() % 1000 * 0.004;
  region square(mesh, tables::flat(mesh, beds));
  Array1<double> wsel(square.gridgeom.m), vel(square.gridgeom.e);
  std::vector<std::vector<double>> results[2];
  for (int run = 0; run < 2; ++run) {
    const threadcount team(run == 0 ? 1 : 4);
    // The same seed gives both runs the same levels, which lie between 0 and 6 over beds between 0
    // and 4, so that dry and wet places mix.
    random.seed(2);
    bathstatetype cells, faces;
    initbathstatecells(cells, square.bathy, square.gridgeom.mi);
    initbathstatefaces(faces, square.bathy, square.gridgeom.e, true, true);
    // The loop relies on the method constants being consecutive integers from average to
    // verlimaverage.
    for (int method = gridbathymetry::average; method <= gridbathymetry::verlimaverage; ++method) {
      for (double& level : wsel) level = random() % 1000 * 0.006;
      updatecellstate(cells, wsel);
      updatefacestate(faces, method, wsel, vel);
      updatefacedepthall(faces);
      for (const Array1<double>* array :
           {&cells.cellareastate, &cells.cellvolstate, &faces.facehstate, &faces.faceareastate,
            &faces.faceconveyancestate, &faces.facedepthstate})
        results[run].push_back(all(*array));
    }
  }
  // Compared exactly, so results may not depend on how the work is divided, not even in the last
  // bit.
  EXPECT_EQ(results[0], results[1]);
}
