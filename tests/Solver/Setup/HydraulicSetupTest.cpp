/*
 * Checks how boundary conditions are assigned to cells and faces, and how their values reach the
 * flow solver. Each kind keeps a list of its cells or faces, and each cell or face keeps the type
 * and the place in that list, which starts at 1. The setters must keep both sides in step when
 * lists are replaced, shared or emptied. Later tests fill in values and run the updates that
 * derive flags, water levels and flows from them. The fixture starts each test with a fresh setup
 * without any conditions.
 */
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Common/src/Numbers.h"
#include "Solver/src/Setup/RatingCurveState.h"
#include "Solver/src/Terrain/GridBathState.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace surface;
using namespace surface::hydraulicsetup;

namespace {

// Ten cells, of which 4 to 10 are boundary cells, and ten faces; face k joins boundary cell k to the mesh.
struct HydraulicSetup : testing::Test {
  // The two arrays are declared with their values, so they are ready before this body reads them.
  HydraulicSetup() { inithydraulicsetup(setup, facefrombdrycell, iscellbdry, 10, 10, 0, true, true, true); }
  // Gives type and index of each cell in turn, so {3, 1} means the first cell of the kind 3.
  // Without a condition it is {1, 0} for a boundary cell and {-1, 0} for an inner one.
  std::vector<int> cells(std::initializer_list<int> asked) const
  {
    std::vector<int> found;
    for (const int cell : asked)
      found.insert(found.end(), {setup.cellbdrytype(cell), setup.cellbdryidx(cell)});
    return found;
  }
  std::vector<int> faces(std::initializer_list<int> asked) const
  {
    std::vector<int> found;
    for (const int face : asked)
      found.insert(found.end(), {setup.facebdrytype(face), setup.facebdryidx(face)});
    return found;
  }

  const Array1<int> facefrombdrycell{0, 0, 0, 4, 5, 6, 7, 8, 9, 10};
  const Array1<std::uint8_t> iscellbdry{0, 0, 0, 1, 1, 1, 1, 1, 1, 1};
  hydraulicsetuptype setup;
};

using Pairs = std::vector<int>;

} // namespace

TEST_F(HydraulicSetup, AKindHasTheCellsOfItsLatestList)
{
  sethydraulicsextbdryflow(setup, Array1<int>{4, 7});
  gethydraulicsextbdryflowval(setup).fill(8);
  sethydraulicsextbdryflow(setup, Array1<int>{7, 9});
  EXPECT_EQ(cells({4, 7, 9}), (Pairs{1, 0, 3, 1, 3, 2}));
  EXPECT_EQ(gethydraulicsextbdryflowval(setup).size(), 2);
  // Values don't follow a cell into a new list: cell 7 was in both, but its 8 is gone.
  EXPECT_EQ(gethydraulicsextbdryflowval(setup)(1), 0);

  // Its own list is a fair argument, too.
  sethydraulicsextbdryflow(setup, setup.cellextbdryflowcell);
  // The setter has to finish reading the list before it clears it, or this call would lose both
  // cells.
  EXPECT_EQ(cells({7, 9}), (Pairs{3, 1, 3, 2}));
  sethydraulicsextbdryflow(setup);
  EXPECT_EQ(cells({7, 9}), (Pairs{1, 0, 1, 0}));
}

TEST_F(HydraulicSetup, AKindThatIsSetAgainLosesCellsThatAnotherHasTaken)
{
  sethydraulicsextbdryh(setup, Array1<int>{5, 6});
  sethydraulicsextbdryflow(setup, Array1<int>{6});
  EXPECT_EQ(cells({5, 6}), (Pairs{2, 1, 3, 1}));
  // Setting the stage kind again first frees the cells of its old list, 5 and 6. Cell 6 becomes a
  // plain boundary cell even though the flow kind took it in between, so the order of calls
  // matters.
  sethydraulicsextbdryh(setup, Array1<int>{5});
  EXPECT_EQ(cells({5, 6}), (Pairs{2, 1, 1, 0}));
}

TEST_F(HydraulicSetup, InnerKindsReturnToInnerCellsAndFacesToPlainOnes)
{
  sethydraulicsintbdryflow(setup, Array1<int>{2, 3});
  sethydraulicsfacebdryinln(setup, Array1<int>{1, 2});
  EXPECT_EQ(cells({2, 3}), (Pairs{-3, 1, -3, 2}));
  EXPECT_EQ(faces({1, 2}), (Pairs{-10, 1, -10, 2}));
  sethydraulicsintbdryflow(setup, Array1<int>{3});
  sethydraulicsfacebdryinln(setup, Array1<int>{2});
  EXPECT_EQ(cells({2, 3}), (Pairs{-1, 0, -3, 1}));
  EXPECT_EQ(faces({1, 2}), (Pairs{-1, 0, -10, 1}));
}

TEST_F(HydraulicSetup, ListsThatDoNotFitEachOtherEmptyTheKind)
{
  sethydraulicsextbdryratc(setup, Array1<int>{4, 5}, Array1<int>{1, 1});
  // Two cells with one curve don't match. The kind ends up empty and doesn't fall back on the
  // valid list from the line above.
  sethydraulicsextbdryratc(setup, Array1<int>{4, 5}, Array1<int>{1});
  sethydraulicsfacebdrylatr(setup, Array1<int>{1, 2, 3}, Array1<int>{1, 2});
  EXPECT_EQ(cells({4, 5}), (Pairs{1, 0, 1, 0}));
  EXPECT_EQ(faces({1, 2, 3}), (Pairs{-1, 0, -1, 0, -1, 0}));
}

TEST_F(HydraulicSetup, FlowVelocityBoundariesHaveAColumnEach)
{
  sethydraulicsextbdryflowvel(setup, Array1<int>{4, 8}, Array1<int>{4, 8, 9});
  EXPECT_EQ(cells({4, 8}), (Pairs{107, 1, 107, 2}));
  // The column is the boundary and the row is the face: face 8 stands in row 2 of column 2.
  EXPECT_EQ(setup.cellextbdryflowvelcellface(2, 2), 8);
  EXPECT_EQ(gethydraulicsextbdryflowvelvalonlyh(setup)(2), unsetnumber);
  // With neither flow nor velocity given, the area has no limit.
  EXPECT_EQ(gethydraulicsextbdryflowvelonlyarea(setup, 2), largestnumber);
  gethydraulicsextbdryflowvelvalonlyflow(setup)(2) = 6;
  gethydraulicsextbdryflowvelvalonlyvel(setup)(2) = -2;
  // The area is flow over velocity, 6 / -2, and keeps its sign.
  EXPECT_EQ(gethydraulicsextbdryflowvelonlyarea(setup, 2), -3);
  sethydraulicsextbdryflowvel(setup, Array1<int>{8}, Array1<int>{8});
  EXPECT_EQ(cells({4, 8}), (Pairs{1, 0, 107, 1}));
}

TEST_F(HydraulicSetup, AResetLeavesEachCellOnItsSide)
{
  sethydraulicsextbdryh(setup, Array1<int>{4});
  sethydraulicsextbdryflowvel(setup, Array1<int>{5}, Array1<int>{5});
  sethydraulicsextbdrypipeoutlet(setup, Array1<int>{6});
  sethydraulicsintbdrypump(setup, Array1<int>{1});
  sethydraulicsfacebdryfmrc(setup, {}, {}, Array1<int>{1, 2}, {}, Array1<int>{2});
  EXPECT_EQ(cells({1, 2, 6}), (Pairs{-11, 1, -19, 1, 9, 1}));
  EXPECT_EQ(gethydraulicsfacebdryfmrcval(setup)(2), 1); // friction is multiplied and divided by it
  resethydraulicindexedbc(setup);
  // iscellbdry decides the side: cells 1 to 3 return to -1 and the others to 1, whatever kind they
  // had.
  EXPECT_EQ(cells({1, 2, 3, 4, 5, 6, 7}), (Pairs{-1, 0, -1, 0, -1, 0, 1, 0, 1, 0, 1, 0, 1, 0}));
  EXPECT_EQ(faces({1, 2}), (Pairs{-1, 0, -1, 0}));
}

TEST_F(HydraulicSetup, CurveZonesKeepARowForEachBoundary)
{
  const Array2<int> two(2, 2, 5), three(3, 2), wide(2, 3);
  const Array1<int> faces{1, 2};
  sethydraulicsfacebdryfmrc(setup, {}, two, faces, two);
  EXPECT_EQ(setup.numbdryfmrc, 2);
  EXPECT_EQ(setup.infofacesbdryfmrcall(2, 2), 5);
  // A table with three columns, or two tables with different numbers of rows, ends the process
  // with status 1.
  EXPECT_EXIT(sethydraulicsfacebdryfmrc(setup, {}, wide), testing::ExitedWithCode(1), "");
  EXPECT_EXIT(sethydraulicsfacebdryfmrc(setup, {}, two, faces, three), testing::ExitedWithCode(1), "");
}

TEST_F(HydraulicSetup, KnowsWhetherThereIsAnyFlowOrWind)
{
  updatehydraulicsetup(setup);
  EXPECT_FALSE(setup.hasintbdryflow || setup.hasfacebdrywfrc);
  // Neither a negative flow nor NaN is greater than 0, yet both must raise their flag.
  gethydraulicsintbdryflow(setup)(3) = -0.5;
  gethydraulicsfacebdrywfrc(setup)(10) = std::nan("");
  updatehydraulicsetup(setup);
  EXPECT_TRUE(setup.hasintbdryflow && setup.hasfacebdrywfrc);
}

TEST_F(HydraulicSetup, NoStageFallsBelowTheBottom)
{
  bathymetry walls; // faces without a table keep the level they are given
  gridbathymetry::allocatebathymetry(walls, 10, 0, 10);
  const Array1<double> facelength(10, 1);
  walls.facelength = facelength;
  bathstatetype state;
  gridbathstate::initbathstatefaces(state, walls, 10, false, false);
  Array1<double> cellh(10, 7);
  const Array1<double> cellz(10, 5);
  sethydraulicsextbdryh(setup, Array1<int>{4, 5, 6});
  // With the bottom at 5, a stage of 6 stays, while 4 and NaN both become 5.
  setup.cellextbdryhval = {6, 4, std::nan("")};
  sethydraulicsextbdryflowvel(setup, Array1<int>{8, 9}, Array1<int>{8, 9});
  gethydraulicsextbdryflowvelvalonlyh(setup)(1) = 5.5;

  overridehydraulicsbdryh(setup, state, cellh, cellz);
  // The stage kind sets cells 4 to 6. Cell 8 keeps its 7, because a flow and velocity boundary
  // passes its level of 5.5 only to the face.
  EXPECT_EQ(std::vector<double>(cellh.begin(), cellh.end()),
            (std::vector<double>{7, 7, 7, 6, 5, 5, 7, 7, 7, 7}));
  EXPECT_EQ(std::vector<double>(&state.facehstate(4), &state.facehstate(9) + 1),
            (std::vector<double>{6, 5, 5, unsetnumber, 5.5, unsetnumber}));
}

TEST_F(HydraulicSetup, ARatingCurveSharesItsFlowByConveyance)
{
  ratcurves curves;
  ratingcurves::allocateratingcurves(curves, 2);
  for (ratcurve& curve : curves.rats) {
    ratingcurves::allocateratingcurve(curve, 2);
    // The curve is a straight line that gives a flow of 4 for each unit of stage.
    curve.rath = {0, 10};
    curve.ratflow = {0, 40};
  }
  ratcstatetype ratings;
  ratingcurvestate::initratcstate(ratings, curves);
  bathymetry bathy;
  bathy.facez = {0, 0, 0, 5, 4, 4, 0, 0, 0, 0};
  bathstatetype state;
  state.bathy = &bathy;
  state.computefaceconveyance = true;
  state.faceconveyancestate = {0, 0, 0, 1, 3, 0, 0, 0, 0, 0};
  state.facehstate = {0, 0, 0, 9, 2, 1, 8, 0, 0, 0};

  // The lowest face, and the first of equals, gives the level; a curve with dry faces gives nothing.
  sethydraulicsextbdryratc(setup, Array1<int>{4, 5, 6, 7}, Array1<int>{1, 1, 1, 2});
  // Faces 5 and 6 are lowest, both at 4, and the first of them has the level 2, which gives a flow
  // of 8. Conveyances of 1, 3 and 0 split it into 2, 6 and 0. The face of curve 2 has no
  // conveyance, so its share must be 0 and not 0 / 0.
  updatehydraulicsetupbcratingcurves(setup, ratings, state, facefrombdrycell);
  const View1<double> flows = gethydraulicsextbdryratcval(setup);
  EXPECT_EQ(std::vector<double>(flows.begin(), flows.end()), (std::vector<double>{2, 6, 0, 0}));
  EXPECT_EQ(setup.cellextbdryratcinival(2), 6);
}

TEST_F(HydraulicSetup, CopiesInnerFlowsInMetres)
{
  sethydraulicsintbdryflow(setup, Array1<int>{1, 2});
  setup.cellintbdryflowval = {100, -100};
  Array1<float> copy(3, 9);
  copyhydraulicsintbdryflowval_r(setup, copy, true);
  // 100 cubic feet are 2.8316846 cubic metres. The copy is longer than the list, and its spare
  // entry turns from 9 to 0.
  EXPECT_EQ(std::vector<float>(copy.begin(), copy.end()), (std::vector<float>{2.8316846f, -2.8316846f, 0}));
}
