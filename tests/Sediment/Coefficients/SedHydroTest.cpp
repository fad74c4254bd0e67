#include "tests/support/Sediment.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace sedhydromodule;

namespace {

// Twenty cells of 10 ft that fall by 0.001, fed with 20 ft3/s.
enum class banks {
  withtables,
  withoutrows,
  withoutdrymanning,
  withlowoutlet,
  withslopingcells,
  withinlet,
  withhollow
};
std::unique_ptr<sediment::basin> channel(banks kind, double slope = 0.001)
{
  const meshes::hostarrays mesh = meshes::rectangle(20, 1, 10, 10);
  const double fall = 10 * slope;
  std::vector<double> beds;
  for (int i = 0; i < 20; ++i) beds.push_back(-fall * i);
  if (kind == banks::withhollow) beds[9] -= 1;
  tables::hostarrays rows = tables::flat(mesh, beds);
  for (int face = 0; face < mesh.numfaces; ++face) {
    if (kind == banks::withoutrows && mesh.facenormal[2 * face] == 0) rows.faceareaelevinfo[2 * face + 1] = 0;
    if (kind == banks::withoutdrymanning) rows.faceareaelevval[8 * face + 3] = 0;
    const bool isoutlet =
        mesh.nodecoord[2 * mesh.facenodeidx[2 * face]] == 200 && mesh.facenormal[2 * face] == 1;
    if (kind == banks::withlowoutlet && isoutlet)
      for (const int row : {0, 4}) rows.faceareaelevval[8 * face + row] -= 1;
  }
  // Each falls from the face above it, which stands as high as its neighbour's foot, to the one below.
  if (kind == banks::withslopingcells || kind == banks::withinlet)
    rows.setcells(beds, {{0, 0},
                         {fall / 8, 50 * fall / 64},
                         {fall / 4, 50 * fall / 16},
                         {fall / 2, 50 * fall / 4},
                         {fall, 50 * fall},
                         {10, 1000 - 50 * fall}});
  if (kind == banks::withinlet) // at the first face
    for (const int row : {0, 4}) rows.faceareaelevval[row] += fall;
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, rows);
  hydraulicsetup::sethydraulicsextbdryfgrad(flow->setup, Array1<int>{regions::edgecell(*flow, 200, 5)});
  flow->setup.cellextbdryfgradval.fill(-slope);
  if (kind == banks::withinlet) {
    hydraulicsetup::sethydraulicsextbdryflow(flow->setup, Array1<int>{regions::edgecell(*flow, 0, 5)});
    flow->setup.cellextbdryflowval.fill(-20);
  } else
    regions::inflow(*flow, 1, 20);
  return sediment::checked(std::move(flow));
}

void computeshear(sediment::basin& basin)
{
  sedcoeffdatamodule::computesedcoeffdataactive(basin.coeff);
  preprocesssedhydro(basin.coeff.sedhydro);
  computesedhydrocellbedshear(basin.coeff.sedhydro, *basin.control.grav, basin.coeff.activecells(),
                              basin.coeff.inactivecells());
}

// By Manning's formula for 2 ft2/s, with n = 0.03 s/m^(1/3).
TEST(SedHydro, UniformFlowShearsItsBedWithItsWeightAlongTheSlope)
{
  for (const banks kind : {banks::withtables, banks::withoutrows}) {
    const auto basin = channel(kind);
    for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
    computeshear(*basin);
    const sedhydrotype& hydro = basin->coeff.sedhydro;
    EXPECT_NEAR(hydro.celldepth(10), 1.1579605, 1e-6);
    EXPECT_NEAR(hydro.cellvel(10), 1.7271746, 1e-6);
    EXPECT_NEAR(hydro.cellq(10), 2, 1e-6);
    EXPECT_NEAR(hydro.cellbedsheartotal(10), 0.0722771, 1e-7);
    EXPECT_NEAR(hydro.cellbedshearskin(10) / hydro.cellbedsheartotal(10),
                std::pow(hydro.cellmanningskin(10) / 0.02018953, 2), 1e-6);
    EXPECT_NEAR(hydro.cellvel(1), 1.7271746 / 2, 1e-6); // beside the closed end
  }
}

// By hand, 2 ft2/s are 0.471395 and 0.290862 ft deep, and 0.3 ft2/s 0.067020 ft. The tables of the steeper
// cells hold that as a pool at their low end, which is deeper, and five times as deep in the steepest. So
// they do with the sheet of a hillside, 0.02 ft2/s, and it hardly shears.
TEST(SedHydro, SlopingCellsShearTheirBedAsTheWaterAtTheirFacesDoes)
{
  const auto shear = [](double slope, double inflow) {
    const auto basin = channel(banks::withslopingcells, slope);
    regions::inflow(*basin->flow, 1, inflow);
    for (int step = 1; step <= 1000; ++step) sediment::stepflow(*basin, 2);
    computeshear(*basin);
    return basin->coeff.sedhydro.cellbedsheartotal(10);
  };
  EXPECT_NEAR(shear(0.02, 20), 0.58847, 1e-4);
  EXPECT_NEAR(shear(0.1, 20), 1.8155, 1e-3);
  EXPECT_NEAR(shear(0.3, 3), 1.2550, 1e-3);
  EXPECT_LT(shear(0.1, 0.2), 0.2 * 0.1146);
}

// From 5 % on the inlet lies above the pool of its cell, and has no section.
TEST(SedHydro, BehindAnInletOnASlopeTheBedIsShearedByTheWeightOfTheWater)
{
  for (const double slope : {0.02, 0.05, 0.1}) {
    const auto basin = channel(banks::withinlet, slope);
    for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 2);
    computeshear(*basin);
    const double depth = std::pow(2 * 0.02018953 / std::sqrt(slope), 0.6);
    EXPECT_NEAR(basin->coeff.sedhydro.cellbedsheartotal(1) / (62.4 * depth * slope), 1, 0.01) << slope;
  }
}

// Cells of 100 ft that fall by 3 %, in four rows. 0.05 ft2/s run down the two in the middle, towards which
// the others may fall too.
TEST(SedHydro, ACreekBetweenTwoRowsOfCellsShearsItsBedUnlikeASheet)
{
  const auto shear = [](double side) {
    const meshes::hostarrays mesh = meshes::rectangle(12, 4, 100, 100);
    std::vector<double> beds;
    for (const double height : {side, 0.0, 0.0, side})
      for (int i = 0; i < 12; ++i) beds.push_back(height - 3 * i);
    const double relief = 3 + side;
    tables::hostarrays rows = tables::flat(mesh, beds);
    rows.setcells(beds,
                  {{0, 0}, {relief / 2, 1250 * relief}, {relief, 5000 * relief}, {50, 5e5 - 5000 * relief}});
    for (int face = 0; face < mesh.numfaces; ++face)
      if (mesh.facenormal[2 * face] != 0) rows.faceareaelevval[8 * face + 5] -= 50 * side;
    auto flow = std::make_unique<solverregiontype>();
    regions::build(*flow, mesh, rows);
    for (const int cell : {13, 25}) regions::inflow(*flow, cell, 5);
    const auto basin = sediment::checked(std::move(flow));
    for (int step = 1; step <= 200; ++step) sediment::stepflow(*basin, 30);
    computeshear(*basin);
    return basin->coeff.sedhydro.cellbedsheartotal(18);
  };
  EXPECT_GT(shear(8), 0.05);
  EXPECT_LT(shear(0), 0.01);
}

// The faces have their sections from the step's start, before the water came. By Manning's formula 2 ft2/s
// shear with 0.58847.
TEST(SedHydro, ASuddenRiseShearsNoMoreThanTheFlowThatItBecomes)
{
  const auto basin = channel(banks::withslopingcells, 0.02);
  regions::inflow(*basin->flow, 1, 2);
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  regions::inflow(*basin->flow, 1, 20);
  sediment::stepflow(*basin, 20);
  computeshear(*basin);
  EXPECT_LT(basin->coeff.sedhydro.cellbedsheartotal(2), 0.58847);
}

TEST(SedHydro, OverAHollowTheWaterIsSlower)
{
  const auto basin = channel(banks::withhollow);
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  computeshear(*basin);
  EXPECT_NEAR(basin->coeff.sedhydro.cellvel(10), 2 / 2.15796, 1e-3);
}

TEST(SedHydro, BeforeALowOutletTheWaterIsNoFasterThanAtItsFaces)
{
  const auto basin = channel(banks::withlowoutlet);
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  computeshear(*basin);
  const sedhydrotype& hydro = basin->coeff.sedhydro;
  EXPECT_NEAR(hydro.cellq(20), 2, 1e-6);
  EXPECT_LE(hydro.cellvel(20), *std::ranges::max_element(hydro.facevel) + 1e-9);
}

TEST(SedHydro, ACellFindsItsRoughnessAboveDryRowsWithoutOne)
{
  EXPECT_NEAR(channel(banks::withoutdrymanning)->coeff.sedhydro.cellmanningflow(10), 0.02018953, 1e-8);
}

TEST(SedHydro, TheVelocityStaysWithinHalfAndTwiceThatOfTheFlow)
{
  const double cases[][3] = {{3, 1, 2},     {1.5, 1.0, 1.5}, {0.2, 1, 0.5}, {-1, 1, 0},
                             {0, 0.6, 0.3}, {5, 0, 0},       {-3, -1, -2},  {-0.2, -1, -0.5}};
  for (const auto& [fitted, flow, limited] : cases) EXPECT_EQ(computevelocitylimiter(fitted, flow), limited);
}

TEST(SedHydro, ThinWaterAndNoWater)
{
  const auto basin = sediment::checked(regions::flat(meshes::rectangle(1, 1, 10, 10), {0}));
  solverenginetype& flow = basin->flow->solver;
  sedhydrotype& hydro = basin->coeff.sedhydro;
  flow.cellbathstate.cellvolstate(1) = 1;
  flow.celldepth(1) = 0.01;
  flow.cellu(1) = 0.3;
  flow.facedepth.fill(0.01);
  flow.facevel(2) = 0.2; // in at the left, out at the right
  flow.facevel(4) = -0.2;
  computeshear(*basin);
  EXPECT_DOUBLE_EQ(hydro.cellu(1), 0.2);
  EXPECT_DOUBLE_EQ(hydro.cellq(1), 0.002);

  hydro.cellmanningtotal(1) = 0.2; // a drag coefficient of 6
  computeshear(*basin);
  EXPECT_NEAR(hydro.cellbedsheartotal(1), hydro.waterdensity(1) * 0.1 * 0.2 * 0.2, 1e-15);

  flow.cellbathstate.cellvolstate(1) = 0;
  computeshear(*basin);
  EXPECT_EQ(hydro.cellvel(1) + hydro.cellq(1) + hydro.cellbedsheartotal(1) + hydro.cellbedshearskin(1), 0);

  flow.cellbathstate.cellvolstate(1) = 1;
  hydro.cellmanningtotal(1) = hydro.cellmanningskin(1) = 0;
  computeshear(*basin);
  EXPECT_EQ(hydro.cellbedsheartotal(1), 0);
  EXPECT_EQ(hydro.cellbedshearskin(1), 0);
}

// Water passes two neighbouring sides with 1 ft/s each: askew through a narrow channel, which touches no
// other side, or round a corner between walls.
TEST(SedHydro, ARiverKeepsItsSpeedAskewToItsCellsAndInABend)
{
  const auto basin = sediment::checked(regions::flat(meshes::rectangle(1, 1, 10, 10), {0}));
  solverenginetype& flow = basin->flow->solver;
  const gridgeomtype& gridgeom = basin->flow->geom2d.gridgeom;
  flow.cellbathstate.cellvolstate(1) = flow.celldepth(1) = 1;
  for (const int face : {1, 2}) {
    flow.facevel(face) = gridgeom.facenormx(face) + gridgeom.facenormy(face);
    flow.facedepth(face) = 1;
    basin->coeff.facebathstate->faceareastate(face) = 2;
  }
  for (const auto& [wetarea, speed] : {std::pair(20, std::sqrt(2)), std::pair(100, 1.0)}) {
    flow.cellareawet(1) = wetarea;
    computeshear(*basin);
    EXPECT_NEAR(basin->coeff.sedhydro.cellvel(1), speed, 0.02);
  }
}

// A river of 1 ft cuts a corner of its first cell, over whose plain the water is thin.
TEST(SedHydro, ARiverThatComesInAskewIsNoFasterThanItsInlet)
{
  const auto basin = sediment::checked(regions::flat(meshes::rectangle(1, 1, 10, 10), {0}));
  solverenginetype& flow = basin->flow->solver;
  flow.cellbathstate.cellvolstate(1) = 10;
  flow.celldepth(1) = 0.1;
  for (const auto& [face, speed] : {std::pair(1, 2.0), {4, -2.0}}) {
    flow.facevel(face) = flow.faceflow(face) = speed;
    flow.facedepth(face) = basin->coeff.facebathstate->faceareastate(face) = 1;
  }
  computeshear(*basin);
  EXPECT_NEAR(basin->coeff.sedhydro.cellvel(1), 2 * std::sqrt(2), 0.1);
}

// Through one side of each triangle the water runs askew, and the other two are open and a wall.
TEST(SedHydro, TrianglesBetweenWallsHaveTheSpeedOfTheRiver)
{
  const auto basin = sediment::checked(regions::flat(meshes::triangles(1, 1, 10, 10), {0, 0}));
  solverenginetype& flow = basin->flow->solver;
  const gridgeomtype& gridgeom = basin->flow->geom2d.gridgeom;
  flow.cellbathstate.cellvolstate.fill(50);
  flow.cellareawet.fill(50);
  // Sheets run as deep as their cell but for an error of rounding, which some speeds show. With a flow area
  // the river comes in through an inlet.
  for (const auto& [depth, speed, area] :
       {std::tuple(1.0, 1.0, 0), {1.0, 1.0, 10}, {0.01, 0.1, 0}, {0.01, 0.2, 0}, {0.01, 0.4, 0}}) {
    flow.celldepth.fill(depth);
    flow.facedepth.fill(depth);
    basin->coeff.facebathstate->faceareastate.fill(area);
    for (int face = 1; face <= gridgeom.e; ++face) {
      flow.facevel(face) = speed * gridgeom.facenormx(face);
      flow.faceflow(face) = area * flow.facevel(face);
    }
    computeshear(*basin);
    for (const int cell : {1, 2}) {
      EXPECT_NEAR(basin->coeff.sedhydro.cellvel(cell), speed, 1e-12);
      EXPECT_NEAR(basin->coeff.sedhydro.cellq(cell), depth * speed, 1e-12);
    }
  }
}

// 2 ft2/s that fall by 0.02 in cells of 10 ft, between dry plains with n = 0.08 s/m^(1/3). The creek comes in
// from the side, over a face as high as the ground there, and bends twice.
std::unique_ptr<sediment::basin> creek(int equations = solvercontrol::diffusionwave,
                                       const sediment::options& given = {})
{
  constexpr double slope = 0.02, fall = 10 * slope;
  const meshes::hostarrays mesh = meshes::rectangle(12, 2, 10, 10);
  std::vector<double> beds(24, 20);
  for (int i = 0; i <= 5; ++i) beds[i] = -fall * i;
  for (int i = 5; i <= 11; ++i) beds[12 + i] = -fall * (i + 1);
  tables::hostarrays rows = tables::flat(mesh, beds, 0.08);
  rows.setcells(beds, {{0, 0}, {fall, 50 * fall}, {10, 1000 - 50 * fall}});
  for (std::size_t row = 0; row < rows.faceareaelevval.size(); row += 8)
    if (rows.faceareaelevval[row] < 10) rows.faceareaelevval[row + 3] = rows.faceareaelevval[row + 7] = 0.03;
  for (const int row : {0, 4}) rows.faceareaelevval[row] += fall; // the first face is the inlet's
  auto flow = std::make_unique<solverregiontype>();
  flow->control.solvertype = equations;
  regions::build(*flow, mesh, rows);
  hydraulicsetup::sethydraulicsextbdryflow(flow->setup, Array1<int>{regions::edgecell(*flow, 5, 0)});
  flow->setup.cellextbdryflowval.fill(-20);
  hydraulicsetup::sethydraulicsextbdryfgrad(flow->setup, Array1<int>{regions::edgecell(*flow, 120, 15)});
  flow->setup.cellextbdryfgradval.fill(-slope);
  return sediment::checked(std::move(flow), given);
}

// By Manning's formula; the flow itself strays by 2 % in the bends. At the inlet, in a straight reach, in
// both bends, and below them.
TEST(SedHydro, FormulasGetTheWaterThatRunsThroughTheirCell)
{
  const auto basin = creek();
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  sediment::step(*basin, 5);
  for (const int cell : {1, 4, 6, 18, 21}) {
    SCOPED_TRACE(cell);
    const sedflow flow = flowofcell(basin->coeff.sedhydro, cell);
    EXPECT_NEAR(flow.manningtotal, 0.0201895, 1e-7);
    EXPECT_NEAR(flow.depth, 0.4714, 0.01);
    EXPECT_NEAR(flow.hydrad, 0.4714, 0.01);
    EXPECT_NEAR(flow.vel, 4.243, 0.1);
  }
  const int bank = gridgeometry::getfacenexttocells(basin->flow->geom2d.gridgeom, 4, 16);
  basin->flow->solver.faceflow(bank) = 5; // as if some of it spilt over the rough bank
  computesedhydrocellmanningflowcell(basin->coeff.sedhydro, 4);
  EXPECT_NEAR(basin->coeff.sedhydro.cellmanningflow(4), 0.0201895, 1e-7);
}

// Also the thresholds of the first step, which come before its shear.
TEST(SedHydro, TheFirstStepInARiverFindsTheLoadOfTheNext)
{
  const auto basin = creek(solvercontrol::diffusionwave, {.diameters = {0.5}, .formula = "van Rijn"});
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  const auto potential = [&] {
    sediment::step(*basin, 5);
    return basin->coeff.seddatatot.cells(4).tranpotwet(1, 1);
  };
  const double first = potential();
  EXPECT_NEAR(first / potential(), 1, 1e-9);
}

TEST(SedHydro, RipplesAgeByOneStepAlsoAfterFlowAlone)
{
  const auto basin = channel(banks::withtables);
  basin->control.ripplemethodid = ripple::soulsbywhitehouse;
  basin->control.ripplebiodegradhalflife = 0; // no animals, which leave ripples of their own
  sediment::check(*basin);
  for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 5);
  basin->coeff.sedhydro.hasmissedflow = true;
  const auto height = [&] {
    sediment::step(*basin, 0.01);
    return basin->coeff.rippleheightwet(10);
  };
  const double first = height();
  EXPECT_GT(first, 0);
  EXPECT_NEAR(height() / first, 2, 0.05);
}

TEST(SedHydro, AtAnInletTheWaterIsAsFastAsItGoesOn)
{
  using namespace solvercontrol;
  for (const int equations : {int(diffusionwave), int(shallowwaterlagrangian), int(shallowwatereulerian)}) {
    const auto basin = creek(equations);
    for (int step = 1; step <= 600; ++step) sediment::stepflow(*basin, 1);
    const gridgeomtype& gridgeom = basin->flow->geom2d.gridgeom;
    solverenginetype& flow = basin->flow->solver;
    // Over a bank that is deep under water, no more leaves than an error of rounding.
    const int bank = gridgeometry::getfacenexttocells(gridgeom, 1, 13);
    flow.facedepth(bank) = 3;
    flow.faceflow(bank) = gridgeom.facelcell(bank) == 1 ? 1e-15 : -1e-15;
    computeshear(*basin);
    const double speed = std::abs(flow.facevel(gridgeometry::getfacenexttocells(gridgeom, 1, 2)));
    EXPECT_NEAR(basin->coeff.sedhydro.cellvel(1) / speed, 1, 0.01) << equations;
  }
}

// A cell of 100 ft2 whose area grows in steps of 1 ft, with water that moves at 2 ft/s and shears with 0.1.
std::unique_ptr<sediment::basin> terraces(const std::vector<double>& areas, int subregions, double level)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 10, 10);
  tables::hostarrays rows = tables::flat(mesh, {0});
  std::vector<tables::cellrow> table = {{0, 0}};
  for (const double area : areas) table.push_back({table.back()[0] + 1, table.back()[1] + area});
  rows.setcells({0}, table);
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, rows);
  regions::start(*flow, std::vector{level});
  auto basin = sediment::checked(std::move(flow), {.subregions = subregions});
  sediment::stepflow(*basin, 1);
  sedbathymodule::preprocesssedbathy(basin->bathy);
  sedhydrotype& hydro = basin->coeff.sedhydro;
  hydro.cellvel(1) = 2;
  hydro.cellbedsheartotal(1) = 0.1;
  computesedhydrosubcellall(hydro, basin->bathy, Array1<int>{1}, {});
  return basin;
}

TEST(SedHydro, APartlyWetOnlySubRegionHasTheFlowOfItsCell)
{
  const auto basin = terraces({10, 40}, 1, 0.5);
  const sedflow flow = flowofsubregion(basin->coeff.sedhydro, 1, 1);
  EXPECT_NEAR(flow.depth, 0.2, 1e-9);
  EXPECT_NEAR(flow.vel, 2, 1e-9);
  EXPECT_NEAR(flow.sheartotal, 0.1, 1e-9);
}

// By hand: the wetted 40 and 45 ft2 share the cell's 170 ft4/s, with velocities that go by depth^(2/3).
TEST(SedHydro, DeepSubRegionsAreFasterAndShearMore)
{
  const auto basin = terraces({10, 40, 70}, 2, 2.5);
  sedhydrotype& hydro = basin->coeff.sedhydro;
  const sedhydrocelltype cell = hydro.cells(1);
  ASSERT_EQ(cell.numsubregions, 2);
  EXPECT_NEAR(cell.subcelldepth(1), 1.75, 1e-6);
  EXPECT_NEAR(cell.subcelldepth(2), 0.333333, 1e-6);
  EXPECT_NEAR(cell.subcellvel(1), 2.267702, 1e-6);
  EXPECT_NEAR(cell.subcellvel(2), 0.750723, 1e-6);
  EXPECT_NEAR(cell.subcellsheartotal(1), 0.1 * 1.75, 1e-6); // the cell is 1 ft deep

  computesedhydrosubcellall(hydro, basin->bathy, {}, Array1<int>{1});
  EXPECT_EQ(cell.subcelldepth(1) + cell.subcellvel(1) + cell.subcellsheartotal(1), 0);
}

TEST(SedHydro, ATableWhoseAreasFallGivesNoNegativeDepth)
{
  const auto basin = terraces({20, 80, 80, 20, 95}, 2, 4.5);
  const sedhydrocelltype cell = basin->coeff.sedhydro.cells(1);
  ASSERT_EQ(cell.numsubregions, 2);
  EXPECT_GE(cell.subcelldepth(2), 0);
}

// One cell and one face, whose flow and starting volume are the number of the step.
struct SedHydroPeriod : testing::Test {
  sedhydrotype hydro;
  sedcontroltype control;
  std::int64_t waterstateid = 0;
  Array1<int> subregionstart = {1, 2};
  Array1<double> steps = {0};

  SedHydroPeriod()
  {
    initialise();
    control.periodmultiplier = 3;
    control.periodlength = 100;
  }
  void initialise()
  {
    geom2dtype geom2d;
    geom2d.gridgeom.m = 2;
    geom2d.gridgeom.mi = geom2d.gridgeom.e = 1;
    initsedhydro(hydro, geom2d, 1, waterstateid, subregionstart, Array1<int>{1});
    hydro.cellinivol = hydro.faceflow = hydro.facearea = steps;
  }
  bool isdue(double dt, bool isinwarmup = false, bool isendwarmup = false)
  {
    ++steps(1);
    control.dtstep = dt;
    bool isendofperiod;
    computesedhydrperiodaverage(hydro, control, isinwarmup, isendwarmup, isendofperiod);
    return isendofperiod;
  }
};

TEST_F(SedHydroPeriod, MeansAreWeightedByTimeAndEndWithTheHostsPeriod)
{
  EXPECT_FALSE(isdue(10));
  EXPECT_FALSE(isdue(20));
  EXPECT_TRUE(isdue(30));
  EXPECT_EQ(control.dt, 60);
  EXPECT_DOUBLE_EQ(hydro.faceflowperavg(1), (10 + 2 * 20 + 3 * 30) / 60.0);
  EXPECT_EQ(hydro.cellvoliniper(1), 1);

  EXPECT_TRUE(isdue(40));
  EXPECT_DOUBLE_EQ(hydro.faceareaperavg(1), 4);
  EXPECT_TRUE(isdue(100 + 5e-7));
  EXPECT_EQ(control.dt, 100);
}

TEST_F(SedHydroPeriod, ARecordThatIsInitialisedAgainBeginsItsOwn)
{
  EXPECT_FALSE(isdue(10));
  EXPECT_FALSE(isdue(80));
  initialise();
  EXPECT_FALSE(isdue(10));
}

TEST_F(SedHydroPeriod, TheWarmUpIgnoresTheHostsPeriod)
{
  EXPECT_TRUE(isdue(0, true, true));
  EXPECT_EQ(hydro.faceflowperavg(1), 0);
  EXPECT_FALSE(isdue(100, true));
  EXPECT_TRUE(isdue(10, true, true));
  EXPECT_EQ(hydro.periodelapsed, 0);
}

} // namespace
