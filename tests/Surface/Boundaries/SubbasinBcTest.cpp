/*
 * Checks how boundaries are stored, found and handed to the solver, before any time step is taken.
 * A boundary is known by its name within a subbasin, and defining that name again replaces its
 * kind, faces and values in the same place. Starting the basin then sorts the cells of the
 * boundaries into the solver's lists for flows, gradients and stages. Faces given through the
 * methods of Strip count from 0, but those stored and reported count from 1.
 */
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "tests/support/Host.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::subbasinbcmodule;

namespace {

// Three cells of 10 ft in a row, on a bed at 10 ft. Faces 0, 1, 2, 3 are the first cell's bottom, right, top
// and left; 1 lies inside the mesh.
struct Strip : host::Subbasin {
  explicit Strip(std::string_view name)
      : Subbasin(name, meshes::rectangle(3, 1, 10, 10),
                 tables::flat(meshes::rectangle(3, 1, 10, 10), {10, 10, 10}))
  {
  }
  // The name is a field of fixed width, so the view takes its length from host::width. Blanks at
  // the end don't matter to the lookup.
  subbasinbctype& set() const { return *getsubbasinbc(std::string_view(name, host::width)); }
};

std::vector<int> list(const Array1<int>& values) { return {values.begin(), values.end()}; }

} // namespace

TEST(SubbasinBc, FindsSubbasinsByTheirWholeNameAndBoundariesWithinThem)
{
  // The first two names differ only after 16 characters, so a shorter comparison would mix them
  // up. A zero byte at the end is no part of a name, while a tab and a line end are.
  host::createbasin({"Upper Elm Creek East", "Upper Elm Creek West", std::string("Cut\0", 4), "Elm\tMill\n"});
  EXPECT_EQ(getsubbasinbcindex("Upper Elm Creek West"), 2);
  EXPECT_EQ(getsubbasinbcindex("Upper Elm Creek West            "), 2);
  EXPECT_EQ(getsubbasinbcindex("Cut"), 3);
  EXPECT_EQ(getsubbasinbcindex("Elm\tMill\n"), 4);
  for (const char* unknown : {"upper elm creek west", " Upper Elm Creek West", "Upper Elm Creek"})
    EXPECT_EQ(getsubbasinbcindex(unknown), 0) << unknown;

  const Strip west("Upper Elm Creek West");
  EXPECT_EQ(mod_q2d::getsolverregionindex("Upper Elm Creek West"), 2);
  west.normaldepth("Out", {0}, 0.001);
  EXPECT_TRUE(getsubbasinbcboundary("Upper Elm Creek West", "Out  "));
  EXPECT_FALSE(getsubbasinbcboundary("Upper Elm Creek West", "OUT"));
  EXPECT_FALSE(getsubbasinbcboundary("Upper Elm Creek East", "Out"));
  DEALLOCATESUBBASINS();
  EXPECT_EQ(getsubbasinbc("Upper Elm Creek West"), nullptr);
}

TEST(SubbasinBc, DefinesABoundaryAnewUnderItsName)
{
  host::createbasin({"Strip"});
  const Strip basin("Strip");
  basin.flow("Out", {0, 2}, 0.001);
  basin.normaldepth("OUT", {3}, 0.001);
  bctype& out = basin.set().bc(1);
  out.boundarycumvolumes.fill(5);
  EXPECT_EQ(list(basin.set().indexflowbc), std::vector{1});

  // The boundary keeps its place, so the reference out stays valid. Its kind moves from one index
  // list to the other, and its arrays grow from two faces to three, with the fives gone.
  basin.stage("Out", {3, 1, 2}, 0.001);
  EXPECT_EQ(basin.set().numbc(), 2);
  EXPECT_EQ(&basin.set().bc(1), &out);
  EXPECT_TRUE(basin.set().indexflowbc.empty());
  EXPECT_EQ(list(basin.set().indexstagebc), std::vector{1});
  EXPECT_EQ(list(out.boundaryfaces), (std::vector{4, 2, 3}));
  EXPECT_EQ(list(out.boundaryinternalcells), (std::vector{1, 1, 1}));
  EXPECT_EQ(out.boundarycells(2), 0); // a face inside the mesh
  for (const auto* values : {&out.boundarycumvolumes, &out.boundaryconveyances, &out.boundarystages})
    EXPECT_EQ(std::vector(values->begin(), values->end()), std::vector(3, 0.0));

  // A face that doesn't exist leaves everything as it was.
  testing::internal::CaptureStdout();
  // The strip has 10 faces, 0 to 9 here, so 10 is just past the end and -1 just before the start.
  // Neither New nor Weir may add to the two boundaries.
  basin.stage("Out", {3, 10}, 0.001);
  basin.stage("New", {-1}, 0.001);
  basin.ratingcurve("Weir", {3}, {10, 20, 15}, {0, 1, 2}); // nor does a table out of order
  const std::string said = testing::internal::GetCapturedStdout();
  for (const char* fault : {"Boundary Out of subbasin Strip has face 11 of 10",
                            "The table of boundary Weir of subbasin Strip goes from 20 to 15"})
    EXPECT_NE(said.find(fault), said.npos) << said;
  EXPECT_EQ(out.numboundarycells, 3);
  EXPECT_EQ(basin.set().numbc(), 2);
}

TEST(SubbasinBc, HandsEveryKindToTheSolver)
{
  host::createbasin({"Strip"});
  const Strip basin("Strip");
  basin.ratingcurve("Weir", {3}, {10, 20}, {0, 1});
  basin.normaldepth("Foot", {0}, 0.0005);
  basin.flow("Head", {2}, 0.001);
  basin.stage("Lake", {4, 1}, 0.001);
  basin.start();
  const hydraulicsetuptype& setup = mod_q2d::getsolverregion("Strip")->setup;
  const auto cell = [&](int boundary) { return basin.set().bc(boundary).boundarycells(1); };
  // A rating curve yields a flow, so Weir shares this list with Head, yet comes after it although
  // it was defined first. Slopes are handed over as negative gradients. Face 1 of Lake lies inside
  // the mesh and adds no cell to the stages.
  EXPECT_EQ(list(setup.cellextbdryflowcell), (std::vector{cell(3), cell(1)}));
  EXPECT_EQ(list(setup.cellextbdryfgradcell), std::vector{cell(2)});
  EXPECT_EQ(setup.cellextbdryfgradval(1), -0.0005);
  EXPECT_EQ(list(setup.cellextbdryhcell), std::vector{cell(4)});

  // The weir becomes another outlet, and the lake a head flow.
  basin.normaldepth("Weir", {3}, 0.002);
  basin.flow("Lake", {4}, 0.001);
  basin.start();
  // A new start builds the lists afresh: Weir has left the flows for the gradients, where it
  // precedes Foot by its boundary number.
  EXPECT_EQ(list(setup.cellextbdryflowcell), (std::vector{cell(3), cell(4)}));
  EXPECT_EQ(list(setup.cellextbdryfgradcell), (std::vector{cell(1), cell(2)}));
  EXPECT_EQ(setup.cellextbdryfgradval(1), -0.002);
  EXPECT_TRUE(setup.cellextbdryhcell.empty());

  testing::internal::CaptureStdout();
  basin.flow("Spring", {5, 2, 4}, 0.001);
  basin.start();
  const std::string said = testing::internal::GetCapturedStdout();
  EXPECT_NE(said.find("ERROR: Boundaries Head and Spring of subbasin Strip share face 3"), said.npos);
  // Spring also shares a face with Lake, but only the first clash is reported.
  EXPECT_EQ(said.find("share face 5"), said.npos);
}

TEST(SubbasinBc, ALoadRatingCurveKeepsItsTableAndGivesItsCellsALoad)
{
  host::createbasin({"Strip"}, true);
  host::defineclasses({0.25, 0.5});
  const Strip basin("Strip");
  const Array1<double> stages{10, 11, 12}, loads{1, 2, 3, 4, 5, 6}; // class by class
  // The stage runs fastest in the table: the first three loads belong to class 1, and the fourth
  // is class 2 at the first stage.
  initsubbasinbcloadratingcurve("Strip", "Gauge", Array1<int>{4}, Array1<double>{1}, stages,
                                {loads.data(), 3, 2});
  testing::internal::CaptureStdout();
  basin.startwithsediment([] {});
  const std::string said = testing::internal::GetCapturedStdout();
  EXPECT_NE(said.find("Sed Boundary Type: Load Rating Curve"), said.npos);

  const bctype& gauge = basin.set().bc(1);
  EXPECT_EQ(gauge.stagevals(3), 12);
  EXPECT_EQ(gauge.stageloads(3, 1), 3);
  EXPECT_EQ(gauge.stageloads(1, 2), 4);
  EXPECT_EQ(list(mod_s2d::getsedregion("Strip")->sedsetup.transetuptot.cellbdryextflux.bdrycells),
            list(gauge.boundarycells));
}

// The outer cells of the strip are inner cells of the larger mesh, and most lie beyond the smaller one.
TEST(SubbasinBc, HandsOverNoCellThatANewMeshLacks)
{
  for (const auto& mesh : {meshes::rectangle(4, 4, 10, 10), meshes::rectangle(1, 1, 10, 10)}) {
    host::createbasin({"Strip"});
    Strip basin("Strip");
    basin.flow("Head", host::outerfaces(meshes::rectangle(3, 1, 10, 10), 1, 0), 0.001);
    // The boundary was defined on the strip's faces, and now the mesh changes under it. Mesh,
    // tables and flow are renewed before initsubbasinbc, which then has to leave out a cell that
    // no longer fits.
    basin.setmesh(mesh);
    basin.settables(tables::flat(mesh, basin.everywhere(10)));
    INITSUBBASINFLOW(basin.name, host::width);
    initsubbasinbc(basin.name, host::width);
    EXPECT_TRUE(mod_q2d::getsolverregion("Strip")->setup.cellextbdryflowcell.empty());
  }
}

TEST(SubbasinBc, ReadsExcessRainFromAHyetograph)
{
  host::createbasin({"Strip"});
  const std::vector<double> hours{0, 1, 2, 3}, depths{9, 0.5, 0, 0.25}; // the first depth has no interval
  const int count = 4;
  INITSubbasinBCPrecipHyetograph(host::field("Strip"), &count, hours.data(), depths.data(), host::width);
  // A depth belongs to the interval that ends at its hour, so half of the first hour's 0.5 gives
  // 0.25.
  EXPECT_DOUBLE_EQ(getsubbasinexcessdepth("Strip", 0.5, 1), 0.25);
  EXPECT_EQ(getsubbasinexcessdepth("Strip", 1, 1), 0);
  // A span wider than the table takes all its intervals, 0.5 + 0 + 0.25, and still leaves out the
  // 9.
  EXPECT_DOUBLE_EQ(getsubbasinexcessdepth("Strip", -2, 9), 0.75);
  EXPECT_EQ(getsubbasinexcessdepth("Pond", 0, 1), 0);
}

TEST(SubbasinBcDeathTest, AnUnknownKindEndsTheProcess)
{
  EXPECT_EQ(computeboundarytypename(7), "Equilibrium Load");
  EXPECT_EQ(computeboundarytypename(0), "None");
  // EXPECT_EXIT runs the call in a child process, so the exit doesn't end the test program itself.
  for (const int kind : {-1, 10}) EXPECT_EXIT(computeboundarytypename(kind), testing::ExitedWithCode(1), "");
}
