/*
 * Checks the initial state of the sediment bed: copying values to boundary cells, and writing and
 * reading the restart records. The fixture is itself the setup and also owns the control and flow
 * setup that initsedsetup takes. saved() turns the state into bytes and restore() reads such bytes
 * back, so a test can compare two states or damage one. Both use the same unit and disconnect it
 * before they return.
 */
#include "Common/src/FileUnits.h"
#include "Sediment/src/Setup/SedSetupGetters.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "tests/Sediment/Setup/Settings.h"
#include "tests/support/Logs.h"
#include "tests/support/Stops.h"

#include <cmath>

using namespace surface;
using namespace surface::sedsetupmodule;

namespace {

constexpr int unit = 32;

// One internal cell with five layers, between a closed and an open boundary cell.
struct onecell : sedsetuptype {
  settings control;
  hydraulicsetuptype flow;
  // Cell 1 is internal and has no inner cell; cells 2 and 3 both refer to cell 1.
  Array1<int> inner{0, 1, 1};
  Array1<std::uint8_t> isboundary{0, 1, 1};

  explicit onecell(int classes = 2) : control(classes)
  {
    // A reference into the control, so the counts filled in here are the ones that control.size
    // holds. They are set by hand in place of a mesh, and have to be complete before initsedsetup
    // runs.
    sedsizetype& size = control.size;
    sedsizemodule::allocatesedsize(size, 1, 2);
    size.numgrains = classes;
    size.numcells = 3;
    size.subregionstart(2) = 2;
    size.numsedsubcelltotal = 1;
    size.maxsedbedlayers = size.cellnumbedlayer(1) = 5;
    flow.cellbdrytype = {hydraulicsetup::innercell, hydraulicsetup::closedcell, hydraulicsetup::stagecell};
    initsedsetup(*this, size, control, flow, inner, isboundary);
  }

  // The bytes of its restart records.
  std::string saved() const
  {
    const std::string file = scratch();
    connectunit(unit, file, Opening::overwrite);
    writesedsetup(*this, control, unit);
    disconnectunit(unit);
    return logs::contents(file);
  }
  void restore(const std::string& bytes)
  {
    const std::string file = scratch();
    std::ofstream(file) << bytes;
    connectunit(unit, file, Opening::read);
    restartsedsetup(*this, control, unit);
    disconnectunit(unit);
  }
  static std::string scratch()
  {
    // Named after the running test, so that tests running side by side do not overwrite each
    // other's file.
    return logs::fresh(std::string("SedSetup-") +
                       testing::UnitTest::GetInstance()->current_test_info()->name());
  }
};

} // namespace

TEST(SedSetup, BoundaryCellsTakeTheValueOfTheirInnerCell)
{
  const onecell setup;
  Array1<float> single{4, 0, 0};
  postprocesssedsetupcopytobdry1_r(setup, single);
  EXPECT_TRUE(std::ranges::equal(single, Array1<float>{4, 4, 4}));

  Array2<double> table(3, 4);
  table(1, 4) = 7;
  // The closed cell takes the given -1, while the open one takes 7 from the inner cell.
  postprocesssedsetupcopytobdry2_d(setup, table, -1);
  EXPECT_TRUE(std::ranges::equal(table.column(4), Array1<double>{7, -1, 7}));
}

TEST(SedSetup, TheInitialStateComesBackBitForBit)
{
  onecell setup, copy;
  // Values such as -1/3 and sqrt(2) have no short decimal form, so any rounding on the way through
  // the file would break the exact comparisons below.
  getsedsetupsubbedelevationinicellsubregion(setup, 1, 1) = -1.0 / 3;
  getsedsetuplayerthicknessinicellsubregionsubsurface(setup, 1, 1) = 0.7;
  getsedsetupactivelayerfracmass1inicellsubregiongrain(setup, 1, 1, 2) = std::sqrt(2);
  setsedsetupcontotinicell(setup, 1, Array1<double>{0.25, 0.5});
  copy.restore(setup.saved());
  EXPECT_EQ(copy.saved(), setup.saved());
  EXPECT_EQ(copy.subcellzbini(1), -1.0 / 3);
  // Subsurface layers are counted from below the active layer, so the first of them is layer 2
  // here.
  EXPECT_EQ(copy.layerthicknessini(2, 1), 0.7);
  EXPECT_EQ(copy.fracmass1ini(2, 1), std::sqrt(2));
  EXPECT_EQ(computesedconinitotcellsum(copy, 1), 0.75);
}

TEST(SedSetup, ADamagedFileEndsTheProcess)
{
  onecell setup;
  setup.control.calctrantot = false; // the bed's records alone
  const std::string bytes = setup.saved();
  ASSERT_EQ(bytes.size(), 164u);
  const auto withlastmass = [&](double mass) {
    // Bytes 152 to 159 hold the last mass, and four more follow to make 164. Changing the first of
    // those four or cutting off the last must be refused as well, even though the masses
    // themselves are complete.
    return std::string(bytes).replace(152, 8, reinterpret_cast<const char*>(&mass), 8);
  };
  const auto withbyte = [&](int place, char value) { return std::string(bytes).replace(place, 1, 1, value); };
  // The texts are regular expressions: a space and a plus stand for one or more blanks, then comes
  // cell 1 counted from zero.
  const std::string badbed = "RESTARTSedSetup: Invalid initial bed at cell: +0";
  // The first cases break the bed itself, by cutting it short or by a mass that is negative or not
  // a number. The others come from a setup with three classes or change a single byte of a count
  // or cell number.
  const std::pair<std::string, std::string> cases[] = {{bytes.substr(0, 150), badbed},
                                                       {bytes.substr(0, 163), badbed},
                                                       {withlastmass(NAN), badbed},
                                                       {withlastmass(-1), badbed},
                                                       {withbyte(160, 17), badbed},
                                                       {onecell(3).saved(), "Invaid number of grain classes"},
                                                       {withbyte(14, 2), "Invaid number of cells"},
                                                       {withbyte(26, 2), "Invaid cell id at cell: +0"},
                                                       {withbyte(38, 2), "Invaid number of subregions"},
                                                       {withbyte(63, 4), "Invaid number of bed layers"}};
  for (const auto& fault : cases) stops::expectstop([&] { setup.restore(fault.first); }, fault.second);
}

TEST(SedSetup, AFullDiskEndsTheProcess)
{
  const onecell setup;
  stops::expectstop(
      [&] {
        // On Linux this device opens normally but fails each write for lack of space, so the error
        // has to be noticed by the writer itself.
        connectunit(unit, "/dev/full", Opening::overwrite);
        writesedsetup(setup, setup.control, unit);
      },
      "WRITESedSetup: Problem writing restart file");
}
