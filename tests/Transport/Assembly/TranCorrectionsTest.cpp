/*
 * Checks the corrections that higher-order advection and oblique diffusion add to the plain face
 * fluxes of the transport equations. Small channels give limiter values that can be worked out by
 * hand; longer runs and irregular meshes check what must hold for any scheme, such as conserved
 * mass and a closed balance in each cell. Corrections are stored per face and booked in the
 * right-hand sides of the two neighbours, so the tests look at both. Ghost cells behind the
 * boundary have numbers above mesh.mi.
 */
#include "Transport/src/Assembly/TranCoeffDataCorrections.h"
#include "Transport/src/Assembly/TranCoeffDataFluxes.h"
#include "tests/support/Transport.h"

#include <numeric>

namespace surface {
namespace {

using namespace transportcoeffdata;
using namespace transportcontrol;
using namespace transports;

TEST(TranCorrections, LimitersAtARatioOfOneHalf)
{
  // Between cells 2 and 3 the ratio is (1 - 0) / (3 - 1) = 0.5. The correction is flow * limiter /
  // 2 * difference = 4 * limiter: MINMOD gives 0.5 and so 2, HARMONIC 2/3 and so 8/3, SUPERBEE 1
  // and so 4.
  const std::pair<const char*, double> cases[] = {{"MINMOD", 2}, {"HARMONIC", 8.0 / 3}, {"SUPERBEE", 4}};
  for (const auto& [scheme, expected] : cases)
    for (const int direction : {1, -1}) {
      Channel channel(3);
      channel.floweast(4 * direction);
      // For a flow to the west the states are mirrored, so that cell 2 stays upwind with the same
      // ratio, and the correction changes nothing but its sign.
      channel.start(direction > 0 ? std::vector{0.0, 1.0, 3.0} : std::vector{3.0, 1.0, 0.0});
      settrancontroladvectionschemename(channel.control, scheme);
      const int face = channel.face(2, 2 + direction);
      const View2<const double> states = channel.setup.cellstateini;
      Array2<double> corrections(channel.mesh.e, 1), rhs(3, 1);
      computetranfacedefcoradv(channel.data, channel.control, channel.setup, states, {}, {}, corrections, rhs,
                               1);
      EXPECT_DOUBLE_EQ(corrections(face, 1), direction * expected) << scheme;
      EXPECT_DOUBLE_EQ(rhs(2 + direction, 1), expected);

      // Face by face, and with the ratio from the inflows or from the central gradient.
      const Array2<double> gradx(3, 1, 1.5 * direction), grady(3, 1);
      // The three calls below add to the right-hand side without clearing it, so their equal
      // shares pile up to three times the value, taken from cell 2 and given to its neighbour.
      rhs.fill(0);
      computetranfacedefcoradvsanchezface(channel.data, channel.control, states, corrections, rhs, 1, face);
      computetranfacedefcoradvsanchezfaceold(channel.data, channel.control, states, corrections, rhs, 1,
                                             face);
      computetranfacedefcoradvdarwishface(channel.data, channel.control, states, gradx, grady, corrections,
                                          rhs, 1, face);
      EXPECT_DOUBLE_EQ(rhs(2, 1), -3 * expected);
      EXPECT_DOUBLE_EQ(rhs(2 + direction, 1), 3 * expected);

      // Without an inflow the upwind cell has nothing behind it to form a ratio with, so the
      // correction must vanish.
      channel.flows(channel.face(2, 2 - direction)) = 0; // as behind a wall
      computetranfacedefcoradv(channel.data, channel.control, channel.setup, states, {}, {}, corrections, rhs,
                               1);
      EXPECT_EQ(corrections(face, 1), 0);
    }
}

TEST(TranCorrections, ATriangleLooksUpwindThroughItsInflow)
{
  System system(meshes::triangles(3, 1));
  system.floweast(4);
  for (int k = 1; k <= system.mesh.e; ++k) {
    // Faces without flow have no upwind side, and outer faces have a ghost cell on their right.
    if (system.flows(k) == 0 || system.mesh.facercell(k) > system.mesh.mi) continue;
    const int upwind = system.flows(k) > 0 ? system.mesh.facelcell(k) : system.mesh.facercell(k);
    int face, cell;
    computetrancoeffdatasecondupwind(system.data, k, upwind, face, cell);
    // The water runs east, so the cell two steps upwind has to lie west of the upwind cell, and
    // the returned face must be the one between them.
    EXPECT_LT(system.mesh.cellcentroidx(cell), system.mesh.cellcentroidx(upwind));
    EXPECT_EQ(face, system.face(upwind, cell));
  }
}

// A smooth hill travels 10 cells.
TEST(TranCorrections, HigherOrdersKeepAHillSharperAndItsMassWhole)
{
  // The bounds tell the sharp runs from the blunt ones: first-order upwind flattens the top of 1
  // to between 0.6 and 0.7, and MUSCL with the CASULLI ratio does no better here. The others keep
  // at least 0.85, and none may rise above 1.
  const struct {
    const char *scheme, *ratio;
    double theta, leasttop, mosttop;
  } cases[] = {{"UPWIND", "NONE", 0.5, 0.6, 0.7},  {"MUSCL", "CASULLI", 0.5, 0.6, 0.7},
               {"MUSCL", "SANCHEZ", 0.5, 0.85, 1}, {"MUSCL", "DARWISH", 0.5, 0.85, 1},
               {"SOU", "NONE", 0.5, 0.85, 1},      {"MINMOD", "SANCHEZ", 0, 0.85, 1}};
  for (const auto& [scheme, ratio, theta, leasttop, mosttop] : cases) {
    SCOPED_TRACE(std::string(scheme) + ratio);
    Channel channel(60);
    settrancontroladvectionschemename(channel.control, scheme);
    settrancontroladvectionswebyname(channel.control, ratio);
    settrancontrolcranknicolson(channel.control, theta);
    std::vector<double> hill;
    for (int j = 1; j <= 60; ++j) hill.push_back(std::exp(-(j - 15.0) * (j - 15.0) / 18));
    channel.start(hill);
    // A flow of 4 over 10 s moves 40 of the 100 in each cell, which is 0.4 cells a step and 10
    // cells in 25 steps, from cell 15 to 25.
    for (int step = 1; step <= 25; ++step) channel.step();
    const std::vector<double> states = channel.states();
    const auto top = std::max_element(states.begin(), states.end());
    EXPECT_EQ(top - states.begin() + 1, 25);
    EXPECT_GT(*top, leasttop);
    EXPECT_LT(*top, mosttop);
    EXPECT_NEAR(channel.mass(), 100 * std::accumulate(hill.begin(), hill.end(), 0.0), 1e-5);
  }
}

TEST(TranCorrections, ACellGivesNoMoreThanItHas)
{
  const struct {
    const char* scheme;
    // The middle cell holds next to nothing beside a rich neighbour, where a second-order
    // correction could draw more out than there is.
    std::vector<double> states;
  } cases[] = {{"SOU", {0, 0.1, 9}}, {"SMART", {9, 0.1, 0}}};
  for (const auto& [scheme, states] : cases) {
    Channel channel(3);
    settrancontroladvectionschemename(channel.control, scheme);
    settrancontroladvectionswebyname(channel.control, "DARWISH");
    // The least state of 0 makes the solver hold corrections back, which takes repeated outer
    // iterations; hence the 100.
    settrancontrolminstateconstant(channel.control, 0);
    settrancontrolmaxouteriterations(channel.control, 100);
    channel.start(states);
    channel.step();
    // Limiting must not create or lose anything: what remains plus what left in 10 s is the
    // initial 100 * (0 + 0.1 + 9) = 910.
    EXPECT_NEAR(channel.mass() + 10 * channel.reported(), 910, 1e-9) << scheme;
  }
}

// On cells of many shapes, one of them dry.
TEST(TranCorrections, TheFaceFluxesAccountForEveryCell)
{
  System system(meshes::convex(6, 6), 2, 3);
  const gridgeomtype& mesh = system.mesh;
  system.openeastandwest();
  system.floweast(2);
  system.diffuse(0.5);
  system.volumes(15) = 0;
  settrancontroladvectionschemename(system.control, "SOU");
  settrancontroldiffusionschemename(system.control, "WLS1");
  // An uneven start, so that both the advective and the diffusive corrections have differences to
  // work on.
  for (int j = 1; j <= mesh.mi; ++j)
    transportsetup::settransetupstateinicellconst(system.setup, j,
                                                  2 + std::sin(mesh.cellx(j) + mesh.celly(j)));
  for (const int j : system.edge(-1)) system.areas(system.face(j)) = 0;
  for (const int j : system.edge(1)) system.areas(system.face(j)) = 0;
  system.step();

  tranenginetype& engine = system.engine;
  const trancoeffdatatype& data = system.data;
  transportengine::postprocesstranenginefacefluxsum(engine, data, system.control);
  for (int j = 1; j <= mesh.mi; ++j) {
    // New storage less old storage plus the net outflow through the faces must be zero. The 10 is
    // the starting volume of 100 divided by the step of 10 s.
    double balance =
        data.cellvolbetadtinv(j, 2) * engine.cellstate(j, 2) - 10 * system.setup.cellstateini(j, 2);
    transportstencil::foreachneighbour(
        mesh, j, [&](int face, int, int orientation) { balance += orientation * engine.faceflux(face, 2); });
    EXPECT_NEAR(balance, 0, 1e-9) << j;
  }
  // Guards the balance above: if the diffusive correction were zero throughout, the test would
  // pass without having tried it.
  EXPECT_GT(std::ranges::max(data.facediffdefcor.column(1)), 1e-3);
  // No exchange may cross the faces of the dry cell, neither by diffusion nor by a correction.
  for (const int face : gridgeometry::getccwfacesaroundcell(mesh, 15))
    for (const Array2<double>* table : {&data.facediffterm, &data.faceadvdefcor, &data.facediffdefcor})
      EXPECT_EQ((*table)(face, 1), 0);

  // Term by term, and in single precision.
  Array1<double> sums(mesh.e, 7);
  Array1<float> singles(mesh.e);
  // The sums start at 7 to show that the upwind routine overwrites them. The three that follow add
  // their terms, so it has to come first.
  computetrancoeffdatafacefluxadvupwindsum(data, engine.cellstate, sums);
  computetrancoeffdatafacefluxadvdefcorsum(data, sums);
  computetrancoeffdatafacefluxdiffcentralsum(data, engine.cellstate, sums);
  computetrancoeffdatafacefluxdiffdefcorsum(data, sums);
  computetrancoeffdatafacefluxsum_r(data, system.control, engine.cellstate, singles);
  for (int k = 1; k <= mesh.e; ++k) {
    EXPECT_NEAR(sums(k), engine.facefluxsum(k), 1e-12);
    EXPECT_NEAR(singles(k), engine.facefluxsum(k), 1e-5);
  }
  Array2<double> rhs(mesh.mi, 2);
  // Sets the sources, to which the next call adds the corrections. The result must match the
  // engine's own right-hand side bit for bit.
  updatetranmatrixsource(data, system.control, system.setup, rhs);
  updatetranmatrixrhsadvdiff(data, rhs);
  EXPECT_TRUE(std::ranges::equal(rhs.column(2), engine.rhs.column(2)));
}

// The flux through a face is that of the true gradient, however oblique the face.
TEST(TranCorrections, DiffusionOfALinearFieldIsExact)
{
  System system(meshes::convex(5, 5), 1, 3);
  const gridgeomtype& mesh = system.mesh;
  system.flows.fill(1);
  system.diffuse(1);
  settrancontroldiffusionschemename(system.control, "LS");
  Array2<double> states(mesh.m, 1), rhs(mesh.mi, 1), fluxes(mesh.e, 1);
  // The ghost cells get the linear field too, so that gradients near the edge aren't bent by them.
  for (int j = 1; j <= mesh.m; ++j) states(j, 1) = 3 * mesh.cellx(j) - 2 * mesh.celly(j);
  preprocesstrancoeffdata(system.data, system.control, system.setup);
  // The direct term sees just the difference between two cell centres. On oblique faces the rest
  // comes from this correction, so the two are added up below.
  computetranfacedefcordiff(system.data, system.control, system.setup, states, system.data.facediffdefcor,
                            rhs, 1);
  computetrancoeffdatafacefluxdiffcentralall(system.data, states, fluxes);
  computetrancoeffdatafacefluxdiffdefcorall(system.data, fluxes);
  // The gradient is (3, -2), so the flux against it is 2 * ny - 3 * nx. Nothing diffuses through
  // the outer faces.
  for (int k = 1; k <= mesh.e; ++k)
    EXPECT_NEAR(fluxes(k, 1), mesh.facercell(k) > mesh.mi ? 0 : 2 * mesh.facenormy(k) - 3 * mesh.facenormx(k),
                1e-11)
        << k;
}

} // namespace
} // namespace surface
