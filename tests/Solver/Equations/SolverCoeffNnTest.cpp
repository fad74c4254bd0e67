/*
 * Checks the slopes that the mud's friction takes from the bed, the life of the arrays that hold
 * them, and two slope limiters, against values that can be worked out by hand.
 */
#include "tests/support/Regions.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::solvercoeffnn;

// A plane bed that rises 3 in 4 along x and 1 in 1 along y.
TEST(SolverCoeffNn, MeasuresTheSlopeOfTheBed)
{
  std::vector<double> beds(16);
  for (int i = 0; i < 16; ++i) beds[i] = 7.5 * (i % 4) + 10 * (i / 4);
  const auto region = regions::flat(meshes::rectangle(4, 4, 10, 10), beds);
  coeffdatanntype& data = region->solver.dwdata.coeffdatann;
  allocatecoeffdatann(data, false);
  computecoeffnnbedslopes(data, false, nullptr);
  const auto face = [&](int j, int nb) {
    return gridgeometry::getfacenexttocells(region->geom2d.gridgeom, j, nb);
  };

  // Cells 1 to 16 lie in the mesh, so 17 is the first one of the boundary.
  const int inside = face(6, 7), ashore = face(2, 3), edge = region->geom2d.bdrygeom.facefrombdrycell(17);
  // The whole slope is sqrt(0.75^2 + 1^2) = 1.25. The coefficient fits the slope across the face
  // alone, 1 / sqrt(1 + 0.75^2) = 0.8.
  EXPECT_NEAR(data.faceslopez(inside), 1.25, 1e-12);
  EXPECT_NEAR(data.facebedslopecoeffinv(inside), 0.8, 1e-12);
  EXPECT_NEAR(data.faceslopez(ashore), 0.75, 1e-12)
      << "a face that touches the boundary has no slope along itself";
  EXPECT_EQ(data.facegradzt(ashore), 0);
  EXPECT_EQ(data.faceslopez(edge), 0);
  EXPECT_EQ(data.facebedslopecoeffinv(edge), 1);

  data.faceconcvol(inside) = 0.4;
  allocatecoeffdatann(data, true);
  EXPECT_EQ(data.faceconcvol(inside), 0.4) << "arrays that fit stay";
  deallocatecoeffdatann(data);
  EXPECT_EQ(data.numfaces, 0);
  EXPECT_FALSE(data.faceconcvol.allocated());
}

TEST(SolverCoeffNn, LimitsSlopes)
{
  const struct {
    double s1, s2, minmod, vanleer;
  } cases[] = {{2, 3, 2, 2.4}, {-2, -3, -2, -2.4}, {3, -2, 0, 0}, {0, -3, 0, 0}, {1e-11, 1e-11, 1e-11, 0}};
  // Van Leer gives 2 x 2 x 3 / (2 + 3) = 2.4, and takes slopes as small as 1e-11 for none.
  for (const auto& [s1, s2, minmod, vanleer] : cases) {
    EXPECT_EQ(computeslopelimiterminmod(s1, s2), minmod);
    EXPECT_DOUBLE_EQ(computeslopelimitervanleer(s1, s2), vanleer);
  }
}
