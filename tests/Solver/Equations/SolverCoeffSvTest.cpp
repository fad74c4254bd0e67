#include "Solver/src/Equations/SolverCoeffSv.h"
#include "Solver/src/Equations/SolverCoeffSvAlt.h"
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

using namespace flows;

// By hand: the face between two cells of 10 ft, 2 ft deep, with n 0.02 in feet and the velocity (3, 4).
TEST(Turbulence, AddsUpTheViscosityOfAFace)
{
  const region pair = make(
      lagrangian,
      {.mesh = meshes::rectangle(2, 1, 10, 10), .level = everywhere(2), .manning = 0.02 / 0.672984384975506});
  solvercontrol::initsolvercontrolphysics(pair->control, 0, 0.1, 0.3, 0.1, 0.2);
  coeffsvdata& data = *pair->solver.svdata;
  const int between = 2, wall = 1;
  data.faceiniulr.fill(3);
  data.faceinivlr.fill(4);
  data.turb.cellugrady.fill(0.01);
  solvercoeffsv::computefacefrictionvelocityini(data, false, nullptr);
  solvercoeffsv::computefaceshearflux(data, 32.174, false, nullptr);
  EXPECT_NEAR(data.faceshearflux(between), 1.010673, 1e-6);

  for (const double depth : {0.001, 0.00099}) {
    data.facehbar.fill(depth);
    turbulence::computeturbeddyvisall(data.turb, pair->control, data.faceufrict, data.facevfrict,
                                      data.faceshearflux, data.facehbar, false, nullptr);
    EXPECT_NEAR(data.turb.faceeddyvis(between), depth < 0.001 ? 0 : 0.313836, 1e-6);
    EXPECT_EQ(data.turb.faceeddyvis(wall), 0);
  }
}

// It comes in steps within the limit, and then flows on in longer ones. The dip of 0.148 ft over the hump is
// from a run in short steps; with ever smaller cells it comes to 0.183 ft.
TEST(SolverCoeffSvAlt, AFloodRunsOverAHump)
{
  const region river = make(eulerian, {.mesh = meshes::rectangle(100, 1, 4, 4), .bed = [](double x, double) {
                                         return 0.002 * (400 - x) + 0.6 * std::exp(-square((x - 200) / 20));
                                       }});
  letin(*river, edge(*river, 0), 72);
  hydraulicsetup::sethydraulicsextbdryh(river->setup, edge(*river, 400));
  river->setup.cellextbdryhval.fill(4);
  const auto run = [&](double dt, int steps) {
    testing::internal::CaptureStdout();
    double speed = 0;
    for (int i = 1; i <= steps; ++i) {
      regions::step(*river, dt);
      speed = std::max(speed, fastest(*river));
    }
    return std::pair(speed, testing::internal::GetCapturedStdout());
  };
  const auto [speed, nothing] = run(0.2, 40);
  EXPECT_LT(speed, 20.5); // that of the shortest steps
  EXPECT_EQ(nothing, "");
  EXPECT_EQ(run(2, 800).second, " WARNING: Water crosses more than 2 cells in a step of 2 s, and the flow "
                                "can become wrong: region: Elm Creek\n");
  const View1<const double> levels = river->solver.cellh;
  EXPECT_NEAR(0.5 * (levels(35) + levels(66)) - levels(50), 0.148, 0.001);
}

// Inside, and at its end, where the stage is given.
TEST(SolverCoeff, SingleFacesTellTheFlowOfASteadyChannel)
{
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
    const region river = make(set, {.mesh = meshes::rectangle(20, 1, 20, 20),
                                    .bed = [](double x, double) { return 0.002 * (400 - x); },
                                    .theta = 0.6});
    const int end = edge(*river, 400)(1);
    letin(*river, edge(*river, 0), 60);
    hydraulicsetup::sethydraulicsextbdryh(river->setup, Array1<int>{end});
    river->setup.cellextbdryhval.fill(1.5);
    regions::step(*river, 2, 1000);
    const solverenginetype& engine = river->solver;
    const solvercontroltype& control = river->control;
    const hydraulicsetuptype& setup = river->setup;
    const int inside = gridgeometry::getfacenexttocells(*engine.gridgeom, 10, 11);
    for (const int k : {inside, setup.facefrombdrycell(end)}) {
      const auto expectflow = [&](double flow) { EXPECT_NEAR(flow, 60, 1e-4) << set << ", face " << k; };
      if (set == solvercontrol::diffusionwave) {
        expectflow(solvercoeffdw::postprocessthetaflowdwintface(engine.dwdata, control, setup.cellinih,
                                                                engine.cellh, k));
        continue;
      }
      const auto& data = static_cast<const coeffsvcommon&>(*engine.coeffdata);
      expectflow(data.flows.faceflow(k));
      expectflow(solvercoeffsv::postprocessthetaflowsvintface(setup, k, data, control, engine.cellhrise));
      expectflow(solvercoeffsv::postprocessbcflowsvcellh(setup, end, 1, data, control, engine.cellhrise));
      expectflow(
          solvercoeffsv::postprocessbcflowsvfmrc(data, setup, control, setup.cellinih, engine.cellh, k));
    }
  }
}

// A river of 20 ft2/s, whose critical depth is 2.32 ft. The depths follow from that at the edge by the
// equation of gradually varied flow; the steep stream has its normal depth.
TEST(SolverCoeff, ARiverKeepsItsDepthUpToAnEdge)
{
  const struct {
    double slope, length, dt, stage, depth, tolerance; // the length is that of a cell
  } cases[] = {{0.002, 20, 1, 0, 2.63, 0.12},
               {0.002, 5, 0.5, 0, 2.48, 0.12},
               {0.002, 5, 0.5, 2, 2.48, 0.12},
               {0.1, 10, 0.3, 0, 1.16, 0.35}};
  for (const auto& c : cases)
    for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
      const double reach = 20 * c.length;
      const field bed = [&](double x, double) { return c.slope * (reach - x); };
      const region river = make(set, {.mesh = meshes::rectangle(20, 1, c.length, 10),
                                      .bed = bed,
                                      .level = [&](double x, double y) { return bed(x, y) + c.depth; }});
      letin(*river, edge(*river, 0), 200);
      hydraulicsetup::sethydraulicsextbdryh(river->setup, edge(*river, reach));
      river->setup.cellextbdryhval.fill(c.stage);
      regions::step(*river, c.dt, 400);
      for (int i = 1; i <= 2; ++i) { // nor does it flicker
        EXPECT_NEAR(depth(*river, 20), c.depth, c.tolerance) << set << ", slope " << c.slope;
        regions::step(*river, c.dt);
      }
    }
}

// The same river over falls within the mesh, and onto a chute, where it reaches the normal depth.
TEST(SolverCoeff, ARiverRunsOverAFallAtCriticalDepth)
{
  const struct {
    double fall, slope, normal; // below
  } cases[] = {{3, 0.002, 3.74}, {10, 0.002, 3.74}, {0, 0.1, 1.16}};
  for (const auto& c : cases)
    for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
      const field bed = [&](double x, double) {
        return x < 400 ? 0.002 * (400 - x) : c.slope * (400 - x) - c.fall;
      };
      const region river =
          make(set, {.mesh = meshes::rectangle(30, 1, 20, 10), .bed = bed, .level = [&](double x, double y) {
                       return bed(x, y) + 2.6;
                     }});
      letin(*river, edge(*river, 0), 200);
      normaldepth(*river, edge(*river, 600), c.slope);
      regions::step(*river, 0.5, 2000);
      if (c.fall > 0) {
        EXPECT_NEAR(depth(*river, 20), 2.32, 0.4) << set << ", fall " << c.fall;
      }
      EXPECT_NEAR(depth(*river, 30), c.normal, 0.1 * c.normal) << set << ", fall " << c.fall;
    }
}

// No face of a triangle looks the way of those before it, and yet the water comes as fast as it leaves.
TEST(SolverCoeff, ASwiftRiverKeepsItsDepthOnTriangles)
{
  const field bed = [](double x, double) { return 0.01 * (1000 - x); };
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
    const region river =
        make(set, {.mesh = meshes::triangles(20, 1, 50, 50), .bed = bed, .level = [&](double x, double y) {
                     return bed(x, y) + 2.31;
                   }});
    letin(*river, edge(*river, 0), 1000);
    normaldepth(*river, edge(*river, 1000), 0.01);
    regions::step(*river, 2, 400);
    for (const int j : {19, 20}) EXPECT_NEAR(depth(*river, j), 2.31, 0.1) << set;
  }
}

// A pond lets out what a broad-crested weir does, less what friction holds back.
TEST(SolverCoeff, WaterFallsOverTheEdgeHoweverLowTheStage)
{
  for (const double flow : {1, 20}) // ft2/s
    for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
      const region pond = make(set, {.mesh = meshes::rectangle(1, 1, 100, 20)});
      hydraulicsetup::sethydraulicsextbdryh(pond->setup, edge(*pond, 100));
      regions::inflow(*pond, 1, 20 * flow);
      ledger water{*pond};
      water.step(10, 360);
      const double head = 1.5 * std::cbrt(flow * flow / 32.174);
      EXPECT_GT(depth(*pond, 1), 0.99 * head) << set;
      EXPECT_LT(depth(*pond, 1), 1.7 * head) << set;
      EXPECT_LT(water.missing(), 1) << set;
    }
}

// A pond of one cell behind a levee, with a stage beyond it: far below, and 3 ft above the crest. The
// friction of the crest doesn't matter, and the results tell how fast the water runs there.
TEST(SolverCoeff, ALeveeLetsOverWhatAWeirDoes)
{
  const double flow = 20, grav = 32.174; // ft2/s
  const double free = 1.5 * std::cbrt(flow * flow / grav), drowned = 3 + flow * flow / (2 * grav * 3 * 3);
  const struct {
    double levee, stage, head;
  } cases[] = {{5, -4, free}, {5, 8, drowned}, {1, 4, drowned}};
  for (const auto& [levee, stage, head] : cases) {
    const meshes::hostarrays mesh = meshes::rectangle(3, 1, 100, 20);
    tables::hostarrays rows = tables::flat(mesh, {0, -8, -8});
    for (std::size_t i = 0; i < rows.faceareaelevval.size(); i += 4)
      if (rows.faceareaelevval[i] >= 0) rows.faceareaelevval[i] += levee; // the lower faces end at 2 ft
    for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
      const region pond = make(set, {.mesh = mesh, .level = everywhere(std::max(stage, 0.0))}, rows);
      hydraulicsetup::sethydraulicsextbdryh(pond->setup, edge(*pond, 300));
      pond->setup.cellextbdryhval.fill(stage);
      regions::inflow(*pond, 1, 20 * flow);
      const int crest = gridgeometry::getfacenexttocells(pond->geom2d.gridgeom, 1, 2);
      pond->setup.facebdryfmrcfaceall = {crest};
      pond->setup.facebdryfmrcval = {0.5};
      regions::step(*pond, 10, 720);
      EXPECT_NEAR(depth(*pond, 1), levee + head, 0.05 * head) << set << ", stage " << stage;
      solverengine::postprocessfaceshear(pond->solver, pond->control, pond->setup);
      EXPECT_NEAR(pond->solver.facevelmag(crest) / pond->solver.facevel(crest), 1, 0.01) << set;
    }
  }
}

// The river runs on along its levee at 6 ft/s, over which it is half a foot deep. The plain lies far below.
TEST(SolverCoeff, ARiverDoesNotRushOverItsLevee)
{
  const meshes::hostarrays mesh = meshes::rectangle(20, 2, 50, 50);
  const field bed = [](double x, double y) { return 0.001 * (1000 - x) - (y < 50 ? 0 : 50); };
  tables::hostarrays rows = tables::flat(mesh, sample(mesh, bed));
  for (int k = 0; k < mesh.numfaces; ++k) {
    const int *ends = &mesh.facenodeidx[2 * k], row = 2 * k;
    if (mesh.nodecoord[2 * ends[0] + 1] != 50 || mesh.nodecoord[2 * ends[1] + 1] != 50) continue;
    rows.faceareaelevval[4 * row] += 4;
    rows.faceareaelevval[4 * row + 4] += 4;
  }
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
    const region river = make(set,
                              {.mesh = mesh,
                               .bed = bed,
                               .level = [&](double x, double y) { return bed(x, y) + (y < 50 ? 4.5 : 0); }},
                              rows);
    letin(*river, edge(*river, 0, 0, 50), 1370);
    normaldepth(*river, edge(*river, 1000, 0, 50), 0.001);
    regions::step(*river, 2, 300);
    double weirs = 0, over = 0;
    for (int j = 21; j <= 40; ++j) over -= solverengine::getcellvolume(river->solver, j);
    for (int j = 1; j <= 20; ++j) weirs += 50 * 3.09 * std::pow(std::max(depth(*river, j) - 4, 0.0), 1.5);
    regions::step(*river, 2);
    for (int j = 21; j <= 40; ++j) over += solverengine::getcellvolume(river->solver, j);
    EXPECT_NEAR(over / 2, weirs, 0.15 * weirs) << set;
  }
}

// The faces begin above the lowest points of their cells, as on any rough ground, and are no dams. The cells
// are longer across than along the river, and the outer ones lead towards the middle. Cells and faces have
// their mean ground at 0.5 ft.
TEST(SolverCoeff, ARiverRunsAtNormalDepthOverRoughGround)
{
  const meshes::hostarrays mesh = meshes::rectangle(20, 3, 50, 100);
  for (const double slope : {0.0005, 0.005}) {
    const field bed = [&](double x, double y) {
      return slope * (1000 - x) + (std::abs(y - 150) < 50 ? 0 : 0.1);
    };
    tables::hostarrays rows = tables::hollow(mesh, sample(mesh, bed), 1);
    const std::vector<double> flat = rows.faceareaelevval;
    rows.faceareaelevinfo.clear();
    rows.faceareaelevval.clear();
    for (int k = 0; k < mesh.numfaces; ++k) {
      const double low = flat[8 * k] + 0.3, length = mesh.facelength[k];
      rows.addface({{low, 0, 0, 0.03},
                    {low + 0.4, 0.2 * length, length, 0.03},
                    {low + 10.4, 10.2 * length, length, 0.03}});
    }
    const double normal = std::pow(20 * 0.03 / 1.486 / std::sqrt(slope), 0.6);
    const field level = [&](double x, double y) { return bed(x, y) + normal; };
    for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
      const region river = make(set, {.mesh = mesh, .bed = bed, .level = level}, rows);
      letin(*river, edge(*river, 0), 2000);
      normaldepth(*river, edge(*river, 1000), slope);
      regions::step(*river, 2, 1800);
      for (const int j : {1, 10, 20})
        EXPECT_NEAR(depth(*river, j), 0.5 + normal, 0.15 * normal) << set << ", slope " << slope << ", " << j;
    }
  }
}

// Terrain is often sampled a little lower along the edge than within the cell behind it.
TEST(SolverCoeff, NothingLeavesADryCellOverALowerEdge)
{
  const meshes::hostarrays mesh = meshes::rectangle(1, 1, 100, 100);
  tables::hostarrays rows = tables::flat(mesh, {0});
  for (std::size_t i = 0; i < rows.faceareaelevval.size(); i += 4) rows.faceareaelevval[i] -= 0.5;
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
    const region plain = make(set, {.mesh = mesh, .tolerance = 0.01}, rows);
    hydraulicsetup::sethydraulicsextbdryh(plain->setup, edge(*plain, 100));
    plain->setup.cellextbdryhval.fill(-50);
    ledger water{*plain};
    water.step(1, 10);
    EXPECT_EQ(water.missing(), 0) << set;
  }
}

// The water falls over the edge of a terrace, and within the same step down to the cell below.
TEST(SolverCoeff, NothingComesBackOverADryEdge)
{
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian})
    for (const bool ismud : {false, true}) {
      const region terrace = make(set, {.mesh = meshes::rectangle(2, 1, 50, 50),
                                        .bed = [](double x, double) { return x < 50 ? 1 : 0; },
                                        .level = everywhere(2)});
      if (ismud) {
        solvercontrolnn::setcontrolnnmethodid(terrace->control.controlnn, solvercontrolnn::bingham);
        solvercontrolnn::setcontrolnnmixdynviscconstant(terrace->control.controlnn, 1);
        solvercontrol::initsolvercontrolnonnewtonian(terrace->control);
      }
      hydraulicsetup::sethydraulicsextbdryh(terrace->setup, edge(*terrace, 0));
      normaldepth(*terrace, edge(*terrace, 100), 0.1);
      ledger water{*terrace};
      water.step(60, 10);
      EXPECT_LT(water.inflow, 1e-3) << set << ' ' << ismud;
      EXPECT_LT(water.missing(), 1) << set << ' ' << ismud;
    }
}

// The terrace empties into a pit within the step. The water over its edge was 2 ft deep at first, but beyond
// it stand only 0.3 ft, which bring 0.5 ft2/s at critical depth.
TEST(SolverCoeff, OnlyWhatStandsBeyondAnEdgeComesBack)
{
  for (const int set : {int(solvercontrol::diffusionwave), lagrangian, eulerian}) {
    const region terrace = make(set, {.mesh = meshes::rectangle(2, 1, 50, 50),
                                      .bed = [](double x, double) { return x < 50 ? 1 : -4; },
                                      .level = [](double x, double) { return x < 50 ? 4 : -4; }});
    hydraulicsetup::sethydraulicsextbdryh(terrace->setup, edge(*terrace, 0));
    terrace->setup.cellextbdryhval.fill(1.3);
    ledger water{*terrace};
    water.step(20, 6);
    EXPECT_LT(water.inflow, 1.25 * 0.5 * 50 * 120) << set;
    EXPECT_LT(water.missing(), 1) << set;
  }
}

TEST(SolverCoeffSvAlt, TheFlumesCurrentTurnsAroundItsCentre)
{
  const double metre = 3.28083;
  const region flume = make(eulerian, {.mesh = meshes::rectangle(2, 3, metre, 0.8 * metre)});
  const gridgeomtype& gridgeom = flume->geom2d.gridgeom;
  Array1<double> velocity(gridgeom.e);
  double speed = 1;
  solvercoeffsvalt::createinitvelocityfield(*flume->solver.svaltdata, speed, velocity);
  EXPECT_EQ(speed, metre);
  const auto from = [&](int j, int to) {
    return velocity(gridgeometry::getfacenexttocells(gridgeom, j, to));
  };
  EXPECT_DOUBLE_EQ(from(1, 2), metre);
  EXPECT_DOUBLE_EQ(from(5, 6), -metre);
  EXPECT_NEAR(from(2, 4), metre * 0.5 / std::hypot(0.5, 0.4), 1e-12);
}
