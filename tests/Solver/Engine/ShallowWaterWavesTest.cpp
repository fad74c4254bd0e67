// Both forms of the shallow-water equations against exact solutions.
#include "Solver/src/Results/SolverEngineTerms.h"
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace flows;
using std::numbers::pi;

namespace {

constexpr double g = 32.174;

// Starts anew with this velocity along x on the inner faces.
void push(solverregiontype& of, const field& u)
{
  const gridgeomtype& gridgeom = of.geom2d.gridgeom;
  for (int k = 1; k <= gridgeom.e; ++k) {
    const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
    const double speed = u(gridgeom.nodex(tail), 0.5 * (gridgeom.nodey(tail) + gridgeom.nodey(head)));
    // The normal's x part turns the speed into a signed velocity through the face and leaves faces
    // that lie along x at 0. Outer faces, whose right cell is numbered after the inner cells, stay
    // closed.
    of.setup.faceinivel(k) = gridgeom.facercell(k) <= gridgeom.mi ? speed * gridgeom.facenormx(k) : 0;
  }
  // The start velocities must be in the setup before this call. The levels go in as a copy, so the
  // argument doesn't alias the solver's own array.
  regions::start(of, Array1<double>(of.solver.cellh));
}

// The velocity from cell j into the next one.
double velocity(const solverregiontype& of, int j)
{
  return of.solver.facevel(gridgeometry::getfacenexttocells(of.geom2d.gridgeom, j, j + 1));
}

// Depths some time after a dam at x = 0 has gone, with 10 ft of water behind it (Stoker, Water Waves, 1957).
struct dambreak {
  double tailwater;
  double plateau; // between the falling wave and the bore

  // Speed of the water on the plateau, from u + 2 sqrt(g h), which stays constant through the
  // falling wave: 5.29 ft/s for a plateau of 7.2692 ft.
  double current() const { return 2 * (std::sqrt(g * 10) - std::sqrt(g * plateau)); }
  double depth(double x, double t) const
  {
    const double wave = std::sqrt(g * 10);
    if (x < -wave * t) return 10;
    if (x < (current() - std::sqrt(g * plateau)) * t) return std::pow(2 * wave - x / t, 2) / (9 * g);
    // The bore moves at plateau * current / (plateau - tailwater), 16.94 ft/s over 5 ft of water,
    // so it is 169.4 ft on after 10 s. Multiplied out, the test needs no division, and a dry bed,
    // where both depths are 0, gives the tailwater.
    return x * (plateau - tailwater) < plateau * current() * t ? plateau : tailwater;
  }
};

} // namespace

// By hand: water that begins at rest feels no friction.
TEST(ShallowWater, OneSolveBetweenTwoCells)
{
  // In the first case 281.3692 ft3/s for 10 s takes 0.281369 ft from a cell of 10000 ft2. The
  // levels then differ by 0.437262 ft over 100 ft, and g * 10 s times that slope is 1.40685 ft/s.
  // With theta 0.5 the flow uses the mean of the old velocity, 0, and the new one.
  const struct {
    int set;
    double theta, level, velocity, flow;
  } cases[] = {{lagrangian, 1, 1.718631, 1.406846, 281.3692},
               {lagrangian, 0.5, 1.756578, 2.434216, 243.4216},
               {eulerian, 1, 1.684098, 1.579511, 315.9022},
               {eulerian, 0.5, 1.699797, 3.002034, 300.2034}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.set << ", theta " << c.theta);
    const region pair = make(c.set, {.mesh = meshes::twocells(),
                                     .level = [](double x, double) { return x < 100 ? 2 : 1; },
                                     .theta = c.theta});
    // A single iteration keeps the face at its first depth of 2 ft, on which the hand figures
    // rest.
    pair->control.maxiter = 1;
    regions::step(*pair, 10);
    solverengine::postprocessfaceflow(pair->solver, pair->control, pair->setup);
    EXPECT_NEAR(pair->solver.cellh(1), c.level, 1e-6);
    EXPECT_NEAR(pair->solver.cellh(2), 3 - c.level, 1e-6);
    EXPECT_NEAR(velocity(*pair, 1), c.velocity, 1e-6);
    EXPECT_NEAR(pair->solver.faceflow(2), c.flow, 1e-4);
  }
}

// The exact period is 2 L / sqrt(g h) = 111.501 s. The periods below are from a run; the scheme's dispersion
// relation gives them, too, within 0.02 s.
TEST(ShallowWater, SeicheKeepsItsPeriodAndWithCentredStepsItsHeight)
{
  // With theta 1 each step damps the wave by 1 / sqrt(1 + (2 pi dt / period)^2), which leaves
  // 0.413 after five periods in steps of 1 s.
  const struct {
    double theta, dt, period, left;
  } cases[] = {{0.5, 1, 111.545, 1}, {0.5, 4, 111.97, 1}, {1, 1, 111.63, 0.413}};
  for (const int set : bothsets)
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << set << ", theta " << c.theta << ", dt " << c.dt);
      const region lake =
          make(set, {.mesh = meshes::rectangle(50, 1, 20, 20),
                     .level = [](double x, double) { return 10 + 0.01 * std::cos(pi * x / 1000); },
                     .manning = nofriction,
                     .theta = c.theta,
                     .tolerance = 1e-7});
      const double first = lake->solver.cellh(1) - 10;
      std::vector<double> falls; // the times at which the first cell passes the mean level
      double last = first, highest = 0;
      for (double t = 0; falls.size() < 6; t += c.dt) {
        // A wave that died out would never give six falls, and the loop would not end. The sixth
        // is due near 586 s.
        ASSERT_LT(t, 700);
        regions::step(*lake, c.dt);
        const double height = lake->solver.cellh(1) - 10;
        // Between the fifth and the sixth fall lies the crest at five periods, about 558 s.
        if (falls.size() == 5 && t > 500) highest = std::max(highest, height);
        // The crossing is interpolated within the step: on the way from 2 down to -1 it lies two
        // thirds of dt after t.
        if (last > 0 && height <= 0) falls.push_back(t + c.dt * last / (last - height));
        last = height;
      }
      EXPECT_NEAR((falls[5] - falls[0]) / 5, c.period, 0.02);
      EXPECT_NEAR(highest / first, c.left, 0.01);
    }
}

// Back-tracking doesn't conserve momentum: only a weak bore is right with it.
TEST(ShallowWater, DamBreaks)
{
  const struct {
    int set;
    dambreak exact;
    double probe, share; // of the depth there
    double front, reach; // exact, and how far off, ft
    double meanerror;
  } cases[] = {{lagrangian, {5, 7.2692}, 532.5, 0.01, 669.4, 10, 0.06},
               {lagrangian, {0, 0}, 2.5, 1e-6, 640, 10, 1}, // this front is from a run
               {eulerian, {5, 7.2692}, 532.5, 0.005, 669.4, 10, 0.05},
               {eulerian, {1, 3.9617}, 597.5, 0.05, 677.8, 15, 0.11},
               {eulerian, {0, 0}, 502.5, 0.02, 804.9, 30, 0.11}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.set << ", tailwater " << c.exact.tailwater);
    const region flume =
        make(c.set, {.mesh = meshes::rectangle(200, 1, 5, 5),
                     .level = [&](double x, double) { return x < 500 ? 10 : c.exact.tailwater; },
                     .manning = nofriction});
    const ledger account{*flume};
    regions::step(*flume, 0.05, 200);
    EXPECT_LT(account.missing(), 1e-11 * account.volume);

    // Halfway between plateau and tailwater, 6.13 ft in the first case. Over a dry bed the depth
    // tapers to 0, so 0.1 ft marks the front, which the exact wave has at 804.9 ft.
    const double atfront = std::max(0.5 * (c.exact.plateau + c.exact.tailwater), 0.1);
    double front = 0, error = 0;
    for (int j = 1; j <= 200; ++j) {
      if (depth(*flume, j) > atfront) front = 5 * j;
      error += std::abs(depth(*flume, j) - c.exact.depth(5 * j - 502.5, 10)) / 200;
    }
    // The probe is the centre of a cell: 532.5 ft belongs to cell 107, and 5 * 107 - 2.5 is 532.5
    // again.
    EXPECT_NEAR(depth(*flume, int(c.probe / 5) + 1) / c.exact.depth(c.probe - 500, 10), 1, c.share);
    EXPECT_NEAR(front, c.front, c.reach);
    EXPECT_LT(error, c.meanerror);
  }
}

// Turns the mesh and the dam together by the angle of a 3-4-5 triangle. Lengths and areas stay the
// same, so the depths must too, cell by cell and up to rounding.
TEST(ShallowWater, ADamBreaksAlikeInEveryDirection)
{
  for (const int set : bothsets) {
    const auto run = [&](double cosine, double sine) {
      meshes::hostarrays mesh = meshes::rectangle(40, 2, 5, 5);
      for (std::vector<double>* pairs : {&mesh.nodecoord, &mesh.cellcoord, &mesh.facenormal})
        for (std::size_t i = 0; i < pairs->size(); i += 2) {
          // Both are read before either is written, since the turned y still needs the old x.
          const double x = (*pairs)[i], y = (*pairs)[i + 1];
          (*pairs)[i] = cosine * x - sine * y;
          (*pairs)[i + 1] = sine * x + cosine * y;
        }
      // The level turns each point back to its first x, so the same cells lie behind the dam.
      // Centres at 97.5 and 102.5 ft keep rounding from moving a cell across 100.
      region flume =
          make(set, {.mesh = mesh,
                     .level = [&](double x, double y) { return cosine * x + sine * y < 100 ? 10 : 5; },
                     .manning = nofriction});
      regions::step(*flume, 0.05, 60);
      return flume;
    };
    const region straight = run(1, 0), turned = run(0.6, 0.8);
    for (int j = 1; j <= 80; ++j)
      ASSERT_NEAR(depth(*turned, j), depth(*straight, j), 1e-9) << set << ", " << j;
  }
}

// Across a river the surface tilts by f U / g.
TEST(ShallowWater, TheEarthsRotationLiftsTheRightBank)
{
  for (const int set : bothsets)
    for (const bool advection : {true, false}) {
      SCOPED_TRACE(testing::Message() << set << ", advection " << advection);
      const region river =
          make(set, {.mesh = meshes::rectangle(40, 5, 500, 200), .level = everywhere(10), .manning = 0.02});
      solvercontrol::initsolvercontrollat(river->control, 45);
      river->control.useadvection = advection;
      letin(*river, edge(*river, 0), 4000);
      hydraulicsetup::sethydraulicsextbdryh(river->setup, edge(*river, 20000));
      river->setup.cellextbdryhval.fill(10);
      ledger account{*river};
      account.step(60, 400);
      // Cells 20 and 180 share a column, four rows of 200 ft apart. At latitude 45 f is 1.031e-4
      // per second, so 0.00496 ft over 800 ft belongs to a current of 1.93 ft/s. With the flow
      // along x, the right bank is the one at y = 0.
      EXPECT_NEAR(river->solver.cellh(20) - river->solver.cellh(180), 0.00496, 0.005 * 0.00496);
      EXPECT_LT(account.missing(), 1e-9 * account.inflow);
      const int bank = regions::edgecell(*river, 9750, 0);
      EXPECT_EQ(river->solver.facevel(river->geom2d.bdrygeom.facefrombdrycell(bank)), 0);

      // Across the river the force and the slope hold each other.
      const gridgeomtype& gridgeom = river->geom2d.gridgeom;
      const int across = gridgeometry::getfacenexttocells(gridgeom, 60, 100);
      Array1<float> coriolis(gridgeom.e), pressure(gridgeom.e);
      solverengine::computesolverfacecoriolisterm(river->solver, river->control, river->setup, coriolis,
                                                  false);
      solverengine::computesolverfacepresgradterm_r(river->solver, river->control, river->setup, pressure,
                                                    false);
      // The pressure term has the step of 60 s in it and the Coriolis term doesn't, hence the
      // factor.
      EXPECT_NEAR(60 * coriolis(across) / pressure(across), 1, 0.005);
    }
}

TEST(ShallowWater, WindPilesTheWaterUp)
{
  for (const int set : bothsets) {
    const region lake = make(set, {.mesh = meshes::rectangle(20, 2, 50, 50), .level = everywhere(10)});
    const gridgeomtype& gridgeom = lake->geom2d.gridgeom;
    // The wind acts as an acceleration, so at rest it equals g times the slope and the depth drops
    // out. The centres of cells 1 and 20 are 950 ft apart, which makes 0.00295 ft.
    for (int k = 1; k <= gridgeom.e; ++k) lake->setup.facebdrywfrc(k) = 1e-4 * gridgeom.facenormx(k);
    regions::step(*lake, 30, 200);
    EXPECT_NEAR(lake->solver.cellh(20) - lake->solver.cellh(1), 1e-4 * 950 / g, 5e-8) << set;
  }
}

// The exact decay is exp(-2 (pi / 100)^2 500) = 0.37271, and over cells of 5 ft 0.37310. What the
// other form of mixing leaves is from a run.
TEST(ShallowWater, ViscosityEvensOutAShearFlow)
{
  // Half a cosine between the walls keeps its shape as it decays. Over cells of 5 ft an explicit
  // step of 1 s leaves 1 - 2 * (4 / 25) * sin(pi / 40)^2 = 0.99803 of it, and 500 such steps leave
  // 0.3731.
  const struct {
    int set;
    bool advection, conservative;
    double atwall, sixthrow, within;
  } cases[] = {{lagrangian, true, true, 0.37310, 0.37310, 2e-5},
               {lagrangian, false, true, 0.37310, 0.37310, 2e-5},
               {lagrangian, true, false, 0.348, 0.356, 1e-3},
               {lagrangian, false, false, 0.348, 0.356, 1e-3},
               {eulerian, true, false, 0.37310, 0.37310, 2e-5}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.set << ", advection " << c.advection << ", form " << c.conservative);
    const region sea = make(
        c.set, {.mesh = meshes::rectangle(21, 20, 1e5, 5), .level = everywhere(5), .manning = nofriction});
    solvercontrol::initsolvercontrolbaseeddyvis(sea->control, 2);
    sea->control.useconservativemixing = c.conservative;
    sea->control.useadvection = c.advection;
    push(*sea, [](double, double y) { return 0.1 * std::cos(pi * y / 100); });
    // Middle cells of the first and the sixth row, with 21 cells to a row: 5 * 21 + 11 = 116.
    const double atwall = velocity(*sea, 11), sixthrow = velocity(*sea, 116);
    regions::step(*sea, 1, 500);
    EXPECT_NEAR(velocity(*sea, 11) / atwall, c.atwall, c.within);
    EXPECT_NEAR(velocity(*sea, 116) / sixthrow, c.sixthrow, c.within);
    const int face = gridgeometry::getfacenexttocells(sea->geom2d.gridgeom, 11, 12);
    EXPECT_EQ(solverengine::getsolverfaceeddyvis(sea->solver)(face), 2);
    EXPECT_LT(solverengine::getsolvermixing(sea->solver, sea->control).faceeddydiff(face), 0);
  }
}

// By hand: the cells have the velocities 0.5, 1.5, 2.5 and 1.5, by every method.
TEST(ShallowWater, AdvectionAlongARow)
{
  // The faces have 1, 2 and 3 ft/s. Back-tracking for 1 s takes the third to where 2.7 ft/s was, a
  // loss of 0.3. The eulerian term multiplies the inflow of each cell beside a face by the face's
  // velocity less that of the cell the water comes from: for the second face, (1 * (2 - 0.5) + 2 *
  // (2 - 1.5)) / (2 * 10) = 0.125.
  const struct {
    int set, cellvelmethod;
    double terms[3];
  } cases[] = {{eulerian, 1, {0.025, 0.125, 0.225}},
               {eulerian, 2, {0.025, 0.125, 0.225}},
               {eulerian, 3, {0.025, 0.125, 0.225}},
               {lagrangian, 3, {0.1, 0.2, 0.3}}};
  for (const auto& c : cases) {
    const region row = make(c.set, {.mesh = meshes::rectangle(4, 1, 10, 10), .level = everywhere(2)});
    row->control.cellvelmethod = c.cellvelmethod;
    row->control.maxiter = 1;
    push(*row, [](double x, double) { return x / 10; });
    regions::step(*row, 1);
    Array1<float> term(row->geom2d.gridgeom.e);
    solverengine::computesolverfaceadvectionterm_r(row->solver, row->control, row->setup, term, false);
    for (int j = 1; j <= 3; ++j)
      EXPECT_NEAR(term(gridgeometry::getfacenexttocells(row->geom2d.gridgeom, j, j + 1)), c.terms[j - 1],
                  1e-7)
          << c.set << ", method " << c.cellvelmethod << ", face " << j;
  }
}

// Cells so long that no level moves: a step of 10 s at 2 ft/s in 5 ft of water.
TEST(ShallowWater, EachKindOfFrictionBrakes)
{
  // The implicit drag of one step, 0.0307, which brings 2 ft/s down to 2 / 1.0307 = 1.940.
  const double manning = 10 * g * std::pow(0.03 / 1.4859, 2) * 2 / std::pow(5, 4.0 / 3);
  const struct {
    const char* name;
    void (*choose)(solverregiontype&);
    // Velocities after the step. Linear friction takes the place of Manning's: 0.1 per second for
    // 10 s gives 2 / (1 + 1) = 1.
    double lagrangian, eulerian;
  } cases[] = {
      {"Manning", [](solverregiontype&) {}, 2 / (1 + manning), 2 / (1 + manning)},
      {"linear", [](solverregiontype& of) { solvercontrol::initsolvercontrolgamma(of.control, 0.1); }, 1, 1},
      {"threefold",
       [](solverregiontype& of) {
         of.setup.facebdryfmrcfaceall = {2};
         of.setup.facebdryfmrcval = {3};
       },
       2 / (1 + 3 * manning), 2 / (1 + 3 * manning)},
      {"minor loss",
       [](solverregiontype& of) {
         // A loss of 1e5 * u^2 / 2 over 1e7 ft takes 0.2 ft/s in 10 s, so the lagrangian form goes
         // on from 1.8. The eulerian figure is that of Manning's friction alone.
         hydraulicsetup::sethydraulicsfacebdryminorloss(of.setup, Array1<int>{2});
         of.setup.facebdryminorlosscoef.fill(1e5);
       },
       1.8 / (1 + manning), 2 / (1 + manning)}};
  for (const int set : bothsets)
    for (const auto& c : cases) {
      // A flow of 100 ft3/s for 10 s changes the level over 1e8 ft2 by just 1e-5 ft, so no slope
      // builds up beside the friction.
      const region pair = make(set, {.mesh = meshes::rectangle(2, 1, 1e7, 10), .level = everywhere(5)});
      pair->control.useadvection = false;
      pair->control.maxiter = 1;
      c.choose(*pair);
      push(*pair, everywhere(2));
      regions::step(*pair, 10);
      EXPECT_NEAR(velocity(*pair, 1), set == lagrangian ? c.lagrangian : c.eulerian, 1e-5)
          << set << ", " << c.name;
    }
}
