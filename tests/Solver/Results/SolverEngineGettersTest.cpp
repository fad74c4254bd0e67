/*
 * Puts levels, velocities and stresses into a solver and checks the procedures that copy them out
 * as results for cells, faces and nodes. A flag switches the copies between feet and metres. Where
 * a result would be derived first, a test sets its mark for being up to date, so that the value it
 * wrote is used. The tests also pin down how dry cells, boundary cells, ties and arrays of
 * different lengths are treated.
 */
#include "Solver/src/Results/SolverEngineGetters.h"

#include "tests/support/Regions.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::solverengine;

namespace {

using levels = std::vector<double>; // of the internal cells

constexpr float untouched = 7;

// A lake of three squares of 10 ft, whose beds lie at 0, 1 and 4 ft.
struct Getters : testing::Test {
  std::unique_ptr<solverregiontype> region = regions::flat(meshes::rectangle(3, 1, 10, 10), {0, 1, 4});
  solverenginetype& engine = region->solver;
  solvercontroltype& control = region->control;
  hydraulicsetuptype& setup = region->setup;
  // The sizes stand before the arrays that use them, since members are built in the order of their
  // declaration.
  const int m = region->geom2d.gridgeom.m, mi = region->geom2d.gridgeom.mi, e = region->geom2d.gridgeom.e;
  Array1<float> cells{Array1<float>(m, untouched)};
  // The entry beyond the last face shows whether a procedure writes the faces alone or fills the
  // whole array.
  Array1<float> faces{Array1<float>(e + 1, untouched)};

  void expectextremes(double low, int lowcell, double high, int highcell)
  {
    double minh = 0, maxh = 0;
    // The cells start at -1, so the 0 expected of a dry lake has to be written.
    int minhcell = -1, maxhcell = -1;
    postprocesssolvercellwaterlevelminmax(engine, minh, minhcell, maxh, maxhcell);
    EXPECT_EQ(minh, low);
    EXPECT_EQ(minhcell, lowcell);
    EXPECT_EQ(maxh, high);
    EXPECT_EQ(maxhcell, highcell);
    EXPECT_EQ(computesolvercellwaterlevelmin(engine), low);
    EXPECT_EQ(computesolvercellwaterlevelmax(engine), high);
  }
};

} // namespace

TEST_F(Getters, ExtremesAreThoseOfTheWetCells)
{
  regions::start(*region, levels{3.0, 3.0, 4.0});
  // The level of cell 3 is at its bed, 4 ft, so the cell is dry and the highest level is 3. Cells
  // 1 and 2 tie, and the first is reported.
  expectextremes(3, 1, 3, 1);
  regions::start(*region, levels{3.0, 2.0, 4.5});
  expectextremes(2, 2, 4.5, 3);
  regions::start(*region, levels{0.0, 1.0, 4.0});
  expectextremes(0, 0, 0, 0);
}

TEST_F(Getters, LevelsDepthsAndVolumesOfTheCells)
{
  regions::start(*region, levels{3.0, 3.0, 4.0});
  float low = 0, high = 0;
  copysolvercellwaterlevelall_r(engine, cells, true, &low, &high);
  // The level of the dry cell is copied too, but it does not count for the extremes.
  EXPECT_EQ(cells(3), float(4 * 0.3048));
  EXPECT_EQ(low, float(3 * 0.3048));
  EXPECT_EQ(high, low);

  float greatest = 0;
  cells.fill(untouched);
  copysolvercellvolumeall_r(engine, cells, false, &greatest);
  EXPECT_FLOAT_EQ(cells(1), 300);
  EXPECT_EQ(cells(3), 0);
  EXPECT_EQ(cells(mi + 1), untouched) << "boundary cells hold no water";
  EXPECT_FLOAT_EQ(greatest, 300);
  // Cell 2 has 2 ft of water above its bed on 100 ft2, which makes 200 ft3.
  EXPECT_FLOAT_EQ(copysolvercellvolumecell_r(engine, 2, true), 200 * 0.028316846592F);
  EXPECT_EQ(copysolvercellvolumecell_r(engine, m, false), 0);

  engine.cellh(2) = 0.5;
  copysolvercellinvdepthall_r(engine, cells, false);
  // This depth is not cut off at zero: the level 0.5 lies half a foot below the bed at 1.
  EXPECT_EQ(cells(2), -0.5F);
}

TEST_F(Getters, DepthsReachTheBoundaryWhereThereIsRoom)
{
  regions::start(*region, levels{3.0, 3.0, 4.0});
  const int left = regions::edgecell(*region, 0, 5);
  float greatest = 0;
  // This view ends with the last inner cell and has no room for boundary cells, so the left one
  // must keep its marker.
  copysolvercelldepthall_r(engine, control, cells.view().part(1, mi), false, &greatest);
  EXPECT_FLOAT_EQ(cells(1), 3);
  EXPECT_FLOAT_EQ(cells(2), 2);
  EXPECT_EQ(cells(3), 0);
  EXPECT_EQ(cells(left), untouched);
  copysolvercelldepthall_r(engine, control, cells, true, &greatest);
  // Given the whole array, the boundary cell shows the same 3 ft as cell 1 beside it.
  EXPECT_FLOAT_EQ(cells(left), 3 * 0.3048F);
  EXPECT_FLOAT_EQ(greatest, 3 * 0.3048F);
}

TEST_F(Getters, VelocitiesOfTheFaces)
{
  engine.facevel.fill(1);
  engine.facevel(2) = engine.facevel(3) = -2;
  engine.uptodatefacevel = true;
  copysolverfacevel_r(engine, control, setup, faces, true);
  EXPECT_EQ(faces(1), 0.3048F);
  EXPECT_EQ(faces(e + 1), untouched);
  double speed = 0;
  int face = 0;
  postprocesssolverfacevelabsmax(engine, control, setup, speed, face);
  EXPECT_EQ(speed, 2);
  // Faces 2 and 3 tie by size; the first is reported, and the speed comes without its sign.
  EXPECT_EQ(face, 2);
}

TEST_F(Getters, NodesShowTheirFastestVelocity)
{
  const int node = 2; // three faces meet there
  engine.nodeu.fill(0);
  engine.nodev.fill(0);
  // The second and third velocities are both 3 in size. The second is kept, and its two components
  // are copied together, not the greatest of each.
  engine.nodeu(1, node) = 1;
  engine.nodev(2, node) = -3;
  engine.nodeu(3, node) = 3;
  engine.uptodatenodeuv = true;
  Array1<float> u(region->geom2d.gridgeom.n), v(u);
  copysolvernodevel_r(engine, control, setup, u, v, false);
  EXPECT_EQ(u(node), 0);
  EXPECT_EQ(v(node), -3);
}

TEST_F(Getters, CorrectionsBelowTheBedDontCount)
{
  // Both levels are raised to the bed before they are subtracted: 1.5 - 1 in cell 2, and 4 - 4 in
  // cell 3.
  engine.cellhguess(2) = 0;
  engine.cellh(2) = 1.5;
  engine.cellhguess(3) = 0;
  engine.cellh(3) = 3;
  getsolveroutercorrectiontrimmed_r(engine, cells);
  EXPECT_EQ(cells(2), 0.5F);
  EXPECT_EQ(cells(3), 0);
}

TEST_F(Getters, ShearStressesOfTheFaces)
{
  regions::start(*region, levels{3.0, 2.0, 4.0});
  // The step makes water flow from the level of 3 ft to that of 2 ft; without flow there would be
  // no shear to compare.
  regions::step(*region, 1);
  copysolverfaceshear_r(engine, control, setup, faces, false);
  const int between = gridgeometry::getfacenexttocells(region->geom2d.gridgeom, 1, 2);
  const float shear = faces(between);
  EXPECT_GT(shear, 0);
  copysolverfaceshear_r(engine, control, setup, faces, true);
  EXPECT_EQ(faces(between), shear * 47.88025F); // Pa for each lb/ft2
  copysolverfaceshearturbulent_r(engine, control, setup, faces, false);
  EXPECT_EQ(faces(between), shear) << "clear water has no other";
  copysolverfaceshearviscous_r(engine, control, setup, faces, false);
  EXPECT_EQ(faces(between), 0);
  EXPECT_EQ(faces(e + 1), 0) << "the whole array";
}

TEST_F(Getters, StressesOfAMixtureComeInPascals)
{
  constexpr double pascal = 0.02088543815038; // lb/ft2
  control.controlnn.yieldmethod = solvercontrolnn::constantyield;
  control.controlnn.yieldstress = 100;
  copysolverfaceshearyield_r(engine, control, faces, false);
  // The yield stress is set in pascals, so here it is the output in feet and pounds that needs
  // converting.
  EXPECT_EQ(faces(e + 1), float(100 * pascal));

  coeffdatanntype& mixture = *getsolvercoeffdatann(engine, control);
  mixture.facestressdisp.allocate(e, 6);
  mixture.facemixdynvisc.allocate(e, 0.5);
  engine.facevel.fill(-1);
  engine.facevelmag.fill(2);
  engine.uptodatefacevel = engine.uptodatefacevelmag = true;
  copysolverfacesheardispersive_r(engine, control, setup, faces, true);
  // The velocity along the normal is -1 at a speed of 2, so the stress of 6 gives 6 * -1 / 2 = -3,
  // with no conversion for metric output.
  EXPECT_EQ(faces(1), -3) << "its part along the normal";
  Array1<double> viscosity(e);
  copysolverfacemixdynvis_d(engine, control, viscosity, false);
  EXPECT_EQ(viscosity(1), 0.5 * pascal);
}
