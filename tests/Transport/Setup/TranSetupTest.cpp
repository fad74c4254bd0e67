/*
 * Feeds card files and direct calls to the transport set-up and the coefficient tables, then reads
 * the stored values back. Each test builds its own Channel, whose setup, control and data records
 * the calls fill. Card texts become a file and a unit through cards::open, and calls that must end
 * the process run inside an expectstop helper. Later steps of a test build on what earlier ones
 * stored.
 */
#include "InputOutput/src/InputLibraryCards.h"
#include "tests/support/Cards.h"
#include "tests/support/Transport.h"

namespace surface {
namespace {

using namespace transportcoeffdata;
using namespace transports;
using namespace transportsetup;

TEST(TranSetup, CardsGiveInitialStatesInTheUnitOfTheStates)
{
  Channel channel(2, 2);
  transportcontrol::settrancontrolunitsall(channel.control, "slug/ft^3", "mg/L", 515378.82, 0);
  // The block from LOAD_SERIES_BEGIN to END is passed over: END_PARAMETERS doesn't close it, and
  // INITIAL_STATE 9 has no effect. CONC_BEGIN has no END, so INFLOW_STATE 7 is passed over up to
  // the end of the file.
  const int unit = cards::open("INITIAL_STATE 2\nINITIAL_STATES 515.37882 0 \"kg/m^3\"\nLOAD_SERIES_BEGIN\n"
                               "END_PARAMETERS\nINITIAL_STATE 9\nEND\n"
                               "INFLOW_STATE 5\ninflow_state 6\nCONC_BEGIN\nINFLOW_STATE 7\n");
  EXPECT_EQ(output([&] {
              EXPECT_EQ(readtransetup(channel.setup, channel.control, unit), inputlibrary::endoffile);
            }),
            " WARNING: READTranSetup: Could not find card: inflow_state\n");
  // 515.37882 kg/m^3 is 1 slug/ft^3, the unit set above; it replaces the 2 from INITIAL_STATE.
  EXPECT_NEAR(gettransetupstateinicellindex(channel.setup, 2, 1), 1, 1e-5);
  EXPECT_EQ(gettransetupstateinicell(channel.setup, 2)(2), 0);
  inittransetupbdryextstateinflow(channel.setup, Array1<int>{channel.west()});
  EXPECT_EQ(gettransetupbdryextstatevals(channel.setup)(1, 2), 5);
}

TEST(TranSetup, TheCheckAddsToTheEquilibriumBoundaryOnce)
{
  Channel channel(2);
  inittransetupbdryexteqstate(channel.setup, Array1<int>{channel.east()}, 0.5);
  inittransetupbdryintstate(channel.setup, Array1<int>{1}, 2.5);
  // The first check appends the west cell with 1.0 behind the east cell's 0.5; the second must not
  // append it again.
  checktransetup(channel.setup);
  checktransetup(channel.setup);
  EXPECT_TRUE(std::ranges::equal(channel.setup.cellbdryexteqstate.bdryvals.column(1), std::vector{0.5, 1.0}));
  EXPECT_TRUE(istransetupopenboundarycell(channel.setup, channel.west()));
  EXPECT_FALSE(istransetupopenboundarycell(channel.setup, channel.edge(0, 1)(1)));
  transportcontrol::settrancontrolunitsall(channel.control, "slug/ft^3", "", 1, 0);
  // The listing counts cells from 0, so internal cell 1 appears as 0.
  EXPECT_EQ(output([&] { printtransetup(channel.setup, channel.control); }),
            "    Transport Setup:\n"
            "      Internal State (Dirichlet) Boundary Condition:\n"
            "        Number of cells:            1\n"
            "        Cell      State     Units\n"
            "               0      2.500slug/ft^3\n"
            "      External Equilibrium Boundary Condition:\n"
            "        Number of cells:            2\n");
  stops::expectstop([&] { settransetupbdryintstatecell(channel.setup, 2, Array1<double>{1}); },
                    "ERROR: SETTranSetupBdryIntStateCell: Did not find internal boundary cell: 2");

  resettranindexedbc(channel.setup);
  EXPECT_FALSE(istransetupopenboundarycell(channel.setup, channel.west()));
  EXPECT_EQ(channel.setup.cellbdrytype(1), plaininnercell);
}

TEST(TranCoeffData, Cards)
{
  Channel channel(2, 2);
  const auto read = [&](int unit) { return readtrancoeffdata(channel.data, channel.control, unit); };
  EXPECT_EQ(read(cards::open("CORRECTION_FACTOR 0.8\nADVECTION_COEFFICIENT 0.5\nDIFFUSION_COEFFICIENT "
                             "0.09290304 \"m^2/s\"\nEND\n")),
            inputlibrary::endofblock);
  EXPECT_EQ(channel.data.cellbetaini(2, 2), 0.8);
  EXPECT_EQ(channel.data.faceadvcoeff(7, 2), 0.5);
  EXPECT_NEAR(gettrancoeffdatafacediffcoefffacestate(channel.data, 7, 2), 1, 1e-6);
  // Unlike readtransetup, which answers endoffile, this reader ends the process when END is
  // lacking.
  cards::expectstop("CORRECTION_FACTOR 0\nEND\n", read, "ERROR: READTranCoeffData: Correction factor");
  cards::expectstop("CORRECTION_FACTOR 1\n", read, "ERROR: READTranCoeffData: Unexpected end of file");
}

TEST(TranCoeffData, SettersReachTheirStateAndRowAlone)
{
  Channel channel(2, 2);
  trancoeffdatatype& data = channel.data;
  Array1<double> cells(channel.mesh.m, 0.5);
  cells(1) = 0.25;
  // The face between cells 1 and 2 gets their mean, (0.25 + 0.5) / 2 = 0.375, in state 2; state 1
  // keeps its 1.
  settrancoeffdatacelladvcoeffstate(data, 2, cells);
  EXPECT_EQ(data.faceadvcoeff(channel.face(1, 2), 1), 1);
  EXPECT_EQ(data.faceadvcoeff(channel.face(1, 2), 2), 0.375);
  settrancoeffdatafaceadvcoeffone(data, channel.flows);
  EXPECT_EQ(data.faceadvcoeff(channel.face(1, 2), 1), 4);

  settrancoeffdatafacediffcoeffbystate(data, Array1<double>{1, 2});
  // The value comes first, then the face, then the state: face 5 gets 3 in both states, face 6
  // gets 4 in state 1 alone.
  settrancoeffdatafacediffcoeffface(data, 3, 5);
  settrancoeffdatafacediffcoefffacestate(data, 4, 6, 1);
  EXPECT_TRUE(std::ranges::equal(gettrancoeffdatafacediffcoeffstate(data, 1),
                                 std::vector{1.0, 1.0, 1.0, 1.0, 3.0, 4.0, 1.0}));
  EXPECT_TRUE(std::ranges::equal(gettrancoeffdatafacediffcoeffstate(data, 2),
                                 std::vector{2.0, 2.0, 2.0, 2.0, 3.0, 2.0, 2.0}));

  // A record may have one table alone, and no counts.
  trancoeffdatatype bare;
  bare.cellbeta.allocate(3, 2);
  settrancoeffdatacellbetastates(bare, Array1<double>{0.5, 0.8});
  EXPECT_EQ(gettrancoeffdatacellbetacell(bare, 3)(2), 0.8);
}

} // namespace
} // namespace surface
