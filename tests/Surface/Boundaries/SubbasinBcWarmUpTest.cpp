#include "Solver/src/Engine/SolverEngineResults.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "tests/support/Host.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::subbasinbcmodule;

// Two rows of three cells. A lake at 2 ft touches the first cell; a dam to 5 ft stands before the second,
// which the water reaches from behind. The third column lies behind a ridge.
TEST(SubbasinBcWarmUp, FillsCellsToTheStageOfTheLake)
{
  const auto mesh = meshes::rectangle(3, 2, 10, 10);
  const std::vector<double> beds{0, 1, 3, 0, 0, 3};
  tables::hostarrays rows = tables::flat(mesh, beds);
  const int dam = mesh.cellfaceorienval[2 * 1]; // the second face of the first cell
  for (int row = 0; row < 2; ++row) rows.faceareaelevval[4 * (rows.faceareaelevinfo[2 * dam] + row)] += 5;

  host::createbasin({"Basin"});
  const host::Subbasin basin("Basin", mesh, rows);
  basin.stage("Sea", {host::outerfaces(mesh, 1, 0)[0]}, 0.001);
  basin.stage("Lake", {host::outerfaces(mesh, -1, 0)[0]}, 0.001);
  basin.start();
  basin.setstage("Sea", 1.5);
  basin.setstage("Lake", 2);
  const subbasinbctype& set = *getsubbasinbc("Basin");
  solverregiontype& region = *mod_q2d::getsolverregion("Basin");
  const auto expectlevels = [&region](std::vector<double> levels) {
    for (int cell = 0; cell < 6; ++cell) EXPECT_EQ(region.solver.cellh(cell + 1), levels[cell]) << cell;
  };
  initsubbasinbcwarmupstagefront(set, region);
  expectlevels({2, 2, 3, 2, 2, 3});
  EXPECT_DOUBLE_EQ(solverengine::getvolume(region.solver), 700);

  // The simple rule takes the last boundary, wherever the bed lies lower.
  basin.setstage("Lake", 3.5);
  initsubbasinbcwarmupstage(set, region);
  expectlevels({3.5, 3.5, 3.5, 3.5, 3.5, 3.5});
  basin.setstage("Lake", 0.5);
  initsubbasinbcwarmupstage(set, region);
  expectlevels({0.5, 1, 3, 0.5, 0.5, 3});
  EXPECT_DOUBLE_EQ(solverengine::getvolume(region.solver), 150);
}
