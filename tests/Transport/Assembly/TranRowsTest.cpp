/*
 * Checks single rows of the transport equations against states worked out by hand, from cells that
 * run dry to boundaries of several kinds and the balance check. Unless a test changes them, a cell
 * holds a volume of 100, a step lasts 10 s and the flow is 4, so a row starts from a storage of 10
 * against an outflow of 4. A test sets volumes, flows and boundaries first, then the starting
 * states, and then steps, since the step reads all of them. Reported boundary fluxes are positive
 * outwards.
 */
#include "Transport/src/Assembly/TranCoeffDataBalances.h"
#include "tests/support/Transport.h"

namespace surface {
namespace {

using namespace transportcoeffdata;
using namespace transportcontrol;
using namespace transports;
using namespace transportsetup;

// The middle one of three cells runs dry.
struct Draining : Channel {
  // Cell 1 sinks from 100 to 60 and so sends 4 a second for 10 s to cell 2, which starts with 20.
  // A second flow of 6 carries all 60 onwards; with 4, the other 20 vanish within the cell.
  Draining(double secondflow, double lastvolume) : Channel(3)
  {
    startvolumes(2) = 20, startvolumes(3) = 50;
    volumes(1) = 60, volumes(2) = 0, volumes(3) = lastvolume;
    flows(face(west())) = 0, flows(face(2, 3)) = secondflow, flows(face(east())) = 3;
    start({1, 0.5, 0.25});
  }
};

// The states are worked out by hand.
TEST(TranRows, MassPassesThroughACellThatRunsDry)
{
  Draining channel(6, 80);
  channel.step();
  // Cell 2 mixes 20 at 0.5 with 40 at 1, which gives 50 / 60 = 0.833333. Cell 3 gets 60 of that on
  // top of 12.5 and ends with 62.5 / (80 + 30) = 0.568182.
  channel.expectstates({1, 0.833333, 0.568182});
  // The start held 100 * 1 + 20 * 0.5 + 50 * 0.25 = 122.5, which must be found again in the cells
  // and in what left.
  EXPECT_NEAR(channel.mass() + 10 * channel.reported(), 122.5, 1e-12);

  Draining soaking(4, 60);
  soaking.step();
  // The lost 20 take their share along, so cell 2 still has 50 / 60, and cell 3 gets 40 of it:
  // (12.5 + 33.3333) / (60 + 30) = 0.509259.
  soaking.expectstates({1, 0.833333, 0.509259});

  Draining weighted(6, 80);
  settrancontrolcranknicolson(weighted.control, 0.5);
  weighted.diffuse(2);
  weighted.step();
  EXPECT_NEAR(weighted.mass() + 10 * weighted.reported(), 122.5, 1e-12);
}

TEST(TranRows, ADryCellHasNoStateUnlessWaterCanTakeItAway)
{
  Draining explicitly(6, 80);
  // With a factor of 0 the fluxes use the old states, so in a dry cell nothing depends on the new
  // one. Its row would be empty, and the state is set to 0.
  settrancontrolcranknicolson(explicitly.control, 0);
  explicitly.step();
  EXPECT_EQ(explicitly.states()[1], 0);

  // A load soaks away with its water.
  Channel sink(1);
  // Neither volume nor outflow is left, so the load of 2 that enters has no water to be dissolved
  // in.
  sink.volumes(1) = sink.flows(sink.face(sink.east())) = 0;
  inittransetupbdryextflux(sink.setup, Array1<int>{sink.west()}, 2);
  sink.start({1});
  sink.step();
  EXPECT_EQ(sink.states()[0], 0);

  // All water leaves where the transport has no boundary.
  System leak(meshes::rectangle(1, 1));
  leak.volumes(1) = 0;
  leak.flows(leak.face(leak.east())) = 10;
  leak.start({1});
  leak.step();
  EXPECT_EQ(leak.states()[0], 0);
}

// The balances of the cells, solved apart from this code.
TEST(TranRows, TimeSchemesWithAndWithoutDiffusion)
{
  // Fully implicit, the first cell gives 10 / 14 = 0.714286 and the next 4 * 0.714286 / 14 =
  // 0.204082. Half and half gives (10 - 2) / 12 = 0.666667, and explicit 1 - 0.4 = 0.6, from which
  // a conductance of 2 takes another 0.2.
  const struct {
    double theta, conductance;
    std::vector<double> states;
  } cases[] = {{1, 0, {0.714286, 0.204082, 0.058309}},
               {0.5, 0, {0.666667, 0.277778, 0.046296}},
               {0, 0, {0.6, 0.4, 0}},
               {1, 2, {0.653409, 0.227273, 0.085227}},
               {0.5, 2, {0.564685, 0.340909, 0.078671}},
               {0, 2, {0.4, 0.6, 0}}};
  // The first two cells share two faces.
  const meshes::hostarrays split =
      meshes::frompolygons({0, 0, 1, 0, 2, 0, 3, 0, 0, 1, 1, 1, 2, 1, 3, 1, 1, 0.25},
                           {{0, 1, 8, 5, 4}, {1, 2, 6, 5, 8}, {2, 3, 7, 6}});
  for (const meshes::hostarrays& mesh : {meshes::rectangle(3, 1), split})
    for (const auto& [theta, conductance, states] : cases) {
      SCOPED_TRACE(testing::Message() << theta << ' ' << conductance);
      Channel channel(mesh);
      settrancontrolcranknicolson(channel.control, theta);
      if (conductance > 0) channel.diffuse(conductance);
      channel.areas.fill(0); // a step with dry faces leaves no trace
      channel.step();
      // Reopens the inner faces. The outer ones keep an area of 0.
      for (int k = 1; k <= channel.mesh.e; ++k)
        if (channel.mesh.facercell(k) <= 3) channel.areas(k) = channel.mesh.facelength(k);
      channel.start({1, 0, 0});
      channel.step();
      channel.expectstates(states);
    }
}

TEST(TranRows, AConstantCorrectionFactorLastsAndDividesTheStorage)
{
  Channel channel(1, 2);
  settrancontrolusebeta(channel.control, true);
  // Set once and used by both steps. The storage is divided by the factor: 10 / 0.5 = 20 gives 20
  // / 24 a step for the first class, and 10 / 14 remains for the second, each squared after two
  // steps.
  settrancoeffdatacellbetastates(channel.data, Array1<double>{0.5, 1});
  settransetupstateiniconstant(channel.setup, 1);
  channel.step();
  channel.step();
  channel.expectstates({400.0 / 576}, 1e-14, 1);
  channel.expectstates({100.0 / 196}, 1e-14, 2);
}

TEST(TranRows, CorrectedVolumesKeepAUniformStateWhereTheFlowsMissTheVolumes)
{
  Channel channel(2);
  // The flow through the cell is the same on both sides, so it can't explain the extra 25.
  // Uncorrected, the uniform state would be thinned out to fill them.
  channel.volumes(2) = 125;
  settrancontrolusecellvolcor(channel.control, true);
  inittransetupbdryextstateconstant(channel.setup, Array1<int>{channel.west()}, 1);
  channel.start({1, 1});
  channel.step();
  channel.expectstates({1, 1}, 1e-14);
  // The missing 25 are 20% of the volume of 125. The message counts cells from 0.
  EXPECT_EQ(output([&] { computetranwatervolumebalance(channel.data, channel.control, channel.setup); }),
            "WARNING: Volume error:  2.00D+01%, at cell:    1\n");
}

TEST(TranRows, SubcyclesDivideTheChangeOfStorage)
{
  Channel channel(1);
  channel.volumes(1) = 200;
  settrancontrolnumbersubcycles(channel.control, 2);
  preprocesstrancoeffdataini(channel.data, channel.control);
  // The volume grows from 100 to 200 in two parts of 5 s: 100 / 5 = 20 to 150 / 5 = 30, then on to
  // 200 / 5 = 40. Each call moves one part further, so the order of calls counts.
  for (const double start : {20, 30}) {
    precoefftrancoeffdata(channel.data, channel.control, channel.setup);
    EXPECT_DOUBLE_EQ(channel.data.cellvolbetadtinvini(1, 1), start);
    EXPECT_DOUBLE_EQ(channel.data.cellvolbetadtinv(1, 1), start + 10);
  }
}

// One cell with a source of 0.6 and a sink of 2 per unit of state, which balance at 0.6 / 2 = 0.3.
// A sink of 0 has no such equilibrium.
struct Settling : Channel {
  explicit Settling(double sinkcoeff = -2) : Channel(1)
  {
    data.cellsource(1, 1) = 0.6;
    data.cellsinkcoeff(1, 1) = sinkcoeff;
  }
};

TEST(TranBoundaries, EquilibriumInflow)
{
  Settling channel;
  channel.step();
  // The inflow carries the equilibrium state: (0.6 + 4 * 0.3) / (10 + 4 + 2) = 0.1125.
  channel.expectstates({0.1125}, 1e-14);
  channel.data.cellsource(1, 1) = 9; // as a later iteration may have it
  // The boundary keeps the state it had in the step, 4 * 0.3 = 1.2 inwards. Worked out again from
  // the changed source, it would be far larger.
  EXPECT_DOUBLE_EQ(channel.reported(channel.west()), -1.2);
  EXPECT_DOUBLE_EQ(channel.engine.cellstate(channel.west(), 1), 0.3);
  EXPECT_DOUBLE_EQ(channel.engine.cellstate(channel.east(), 1), 0.1125);

  Settling washload(0);
  washload.step();
  // Without a sink the inflow brings nothing, and 0.6 / 14 is left.
  washload.expectstates({6.0 / 140});
  EXPECT_EQ(washload.engine.cellstate(washload.west(), 1), 0);
}

TEST(TranBoundaries, ALoadEntersAsGivenAndAllIsReported)
{
  for (const double diffusion : {0, 2})
    for (const double advcoeff : {1.0, 0.5}) {
      Settling channel;
      if (diffusion > 0) channel.diffuse(diffusion);
      settrancontroladvcoeffcalc(channel.control, advcoeff != 1);
      settrancoeffdatacelladvcoeffall(channel.data, Array2<double>(channel.mesh.m, 1, advcoeff));
      inittransetupbdryextflux(channel.setup, Array1<int>{channel.west()});
      gettransetupbdryextfluxvals(channel.setup)(1, 1) = 2;
      channel.step();
      // The load of 2 and the source of 0.6 face the storage of 10, the sink of 2 and the outflow.
      // Neither diffusion nor the advection factor may change the load itself.
      const double state = 2.6 / (12 + 4 * advcoeff);
      channel.expectstates({state}, 1e-14);
      EXPECT_EQ(channel.reported(channel.west()), -2);
      EXPECT_DOUBLE_EQ(channel.reported(channel.east()), 4 * advcoeff * state);

      Array1<double> fluxes(channel.mesh.m, 1), states(channel.mesh.m);
      postprocestranbdrycellfluxsum(channel.data, channel.control, channel.setup, channel.engine.cellstate,
                                    fluxes);
      postprocestranbdrycellstatesum(channel.data, channel.control, channel.setup, channel.engine.cellstate,
                                     states);
      // The fluxes are added to what the array holds, here 1, while the states are set: a load of
      // 2 in a flow of 4 is 0.5.
      EXPECT_EQ(fluxes(channel.west()), 1 - 2);
      EXPECT_EQ(states(channel.west()), 0.5);

      // A load needs water to carry it in, so without a flow nothing enters.
      channel.flows.fill(0);
      channel.step();
      EXPECT_EQ(channel.reported(channel.west()), 0);
    }
}

TEST(TranBoundaries, AGradientContinuesTheInnerState)
{
  Channel channel(3);
  channel.diffuse(2);
  settransetupbdryextgrad(channel.setup, Array1<int>{channel.west()});
  channel.start({1, 1, 1});
  channel.step();
  channel.expectstates({1, 1, 1}, 1e-11);

  Channel sloping(1);
  settransetupbdryextgrad(sloping.setup, Array1<int>{sloping.west()}, 0.5);
  sloping.start({1});
  sloping.step();
  const double drop = 0.5 * sloping.geom2d.bdrygeom.cellbdrydn(sloping.west());
  // The inflow has the inner state less the drop, so 14 * c = 10 + 4 * (c - drop), which gives c =
  // 1 - 0.4 * drop.
  sloping.expectstates({1 - 0.4 * drop}, 1e-14);
  EXPECT_DOUBLE_EQ(sloping.engine.cellstate(sloping.west(), 1), 1 - 1.4 * drop);
}

TEST(TranBoundaries, AnOutletCountsOnceHoweverItIsListed)
{
  for (const bool twice : {false, true}) {
    Settling channel; // the check finds the inlet
    const int outlet = channel.east();
    // The same cell is listed twice, and in the second round under another kind of boundary as
    // well. Its outflow of 4 * 0.1125 = 0.45 must still be counted once.
    inittransetupbdryexteqstate(channel.setup, Array1<int>{outlet, outlet});
    if (twice) inittransetupbdryextflux(channel.setup, Array1<int>{outlet});
    channel.step();
    channel.expectstates({0.1125}, 1e-14);
    EXPECT_DOUBLE_EQ(channel.reported(outlet), 0.45);
  }
}

TEST(TranBoundaries, InternalFlowsBringTheirStateAndTakeThatOfTheCell)
{
  System ponds(meshes::rectangle(3, 1));
  ponds.flowsetup.cellintbdryflowval = {5, -2};
  ponds.flowsetup.cellbdrytype(1) = ponds.flowsetup.cellbdrytype(2) = hydraulicsetup::innerflowcell;
  // The indices are crossed on purpose: cell 1 has the flow -2 and cell 2 the flow 5. A negative
  // flow enters, so cell 1 gains 2 * 10 = 20 and cell 2 loses 50, as the volumes below say.
  ponds.flowsetup.cellbdryidx(1) = 2, ponds.flowsetup.cellbdryidx(2) = 1;
  ponds.volumes(1) = 120, ponds.volumes(2) = 50;
  inittransetupbdryintstate(ponds.setup, Array1<int>{1, 2, 3}, 7); // the flow has no boundary in the third
  settransetupbdryintstatecellindex(ponds.setup, 1, 1, 4);
  ponds.start({1, 1, 1});
  ponds.step();
  // Cell 1 mixes 100 at 1 with 20 at its own inflow state of 4: 180 / 120 = 1.5. What leaves cell
  // 2 has that cell's state, so the 7 given there has no effect.
  ponds.expectstates({1.5, 1, 1}, 1e-14);
  EXPECT_EQ(
      output([&] { checktranstatebalance(ponds.data, ponds.control, ponds.setup, ponds.engine.cellstate); }),
      "");
}

TEST(TranBoundaries, EquilibriumFluxesFollowTheBoundariesOnRequest)
{
  Settling channel;
  inittransetupbdryextflux(channel.setup, Array1<int>{channel.west()}, 2);
  settransetupbdryextgrad(channel.setup, Array1<int>{channel.east()}, 0.1);
  channel.step();
  const int inlet = channel.face(channel.west()), outlet = channel.face(channel.east());
  const Array2<double>& fluxes = channel.engine.faceeqflux;
  transportengine::postprocesstranenginefaceeqflux(channel.engine, channel.data);
  EXPECT_EQ(fluxes(inlet, 1), 0);
  EXPECT_DOUBLE_EQ(fluxes(outlet, 1), 1.2);
  // The plain call above uses the equilibrium of 0.3 at the outlet. This one puts in what the
  // boundaries prescribe: the load of 2 inwards, and 0.3 less the gradient's drop at the outlet.
  transportengine::postprocesstranengineeqoverride(channel.engine, channel.data, channel.setup);
  EXPECT_DOUBLE_EQ(fluxes(inlet, 1), -2);
  EXPECT_DOUBLE_EQ(fluxes(outlet, 1), 4 * (0.3 - 0.1 * channel.geom2d.bdrygeom.cellbdrydn(channel.east())));
  // Works on one face and puts the equilibrium back there, 4 * 0.3 inwards, in place of the given
  // load.
  transportengine::postprocesstranenginefaceeqfluxface(channel.engine, channel.data, channel.setup, inlet);
  EXPECT_DOUBLE_EQ(fluxes(inlet, 1), -1.2);
}

TEST(TranBalances, AStateThatBreaksItsBalanceIsNamed)
{
  Channel channel(3);
  channel.start({1, 0, 0});
  channel.step();
  const auto check = [&] {
    checktranstatebalance(channel.data, channel.control, channel.setup, channel.engine.cellstate);
  };
  EXPECT_EQ(output(check), "");
  // Spoils the last cell, on which no other row depends, since the water flows away from it. The
  // message names it as cell 2, counted from 0, with its state of 0.058309 + 0.1.
  channel.engine.cellstate(3, 1) += 0.1;
  EXPECT_EQ(output(check),
            "WARNING: Conservation error:  1.96D+01% at cell:      2, ID:   1, state:  1.583E-01\n");
}

} // namespace
} // namespace surface
