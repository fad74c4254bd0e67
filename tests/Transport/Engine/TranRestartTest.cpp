/*
 * Writes transport states to a restart file, reads them back and damages the file in several ways.
 * The setup's record and the engine's go through one unit in the same order both times.
 * Reconnecting the unit for reading takes it back to the start of the file.
 */
#include "Common/src/Records.h"
#include "tests/support/Logs.h"
#include "tests/support/Stops.h"
#include "tests/support/Transport.h"

#include <filesystem>

namespace surface {
namespace {

using namespace transportengine;
using transports::Channel;

constexpr int unit = 33;

TEST(TranRestart, BringsBackEveryBit)
{
  const std::string file = logs::fresh("TranRestart-whole");
  Channel first(3, 2), second(3, 2);
  first.start({1, 0.3, 0.7}, 2);
  first.step();
  connectunit(unit, file, Opening::overwrite);
  transportsetup::writetransetup(first.setup, unit);
  writetranengine(first.engine, unit);
  // Six records with 8 bytes of length marks each: one of 2 bytes, three 4-byte numbers, and two
  // arrays of 8-byte values for 2 states in all m cells, one from the setup and one from the
  // engine.
  EXPECT_EQ(std::filesystem::file_size(file), 6 * 8 + 2 + 3 * 4 + 2 * 8 * 2 * std::size_t(first.mesh.m));

  // Sums the states before the restart, so that a sum kept from then would show in the last check.
  postprocesstranenginecellstatesumall(second.engine);
  connectunit(unit, file, Opening::read);
  transportsetup::restarttransetup(second.setup, unit);
  restarttranengine(second.engine, unit);
  EXPECT_EQ(second.setup.cellstateini(2, 2), 0.3);
  EXPECT_TRUE(std::ranges::equal(second.engine.cellstate.column(2), first.engine.cellstate.column(2)));
  postprocesstranenginecellstatesumall(second.engine);
  EXPECT_EQ(second.engine.cellstatesum(1), first.engine.cellstate(1, 2));
}

TEST(TranRestart, ABadFileEndsTheProcess)
{
  const std::string file = logs::fresh("TranRestart-bad");
  Channel channel(3);
  const int cells = channel.mesh.m;
  const auto write = [&](int numstates, int numcellsint, const Array1<double>& values) {
    connectunit(unit, file, Opening::overwrite);
    records::writenumber<std::int32_t>(unit, numstates);
    records::writenumber<std::int32_t>(unit, numcellsint);
    records::writevalues(unit, values.view());
    connectunit(unit, file, Opening::read);
  };
  const auto expectstop = [&](const std::string& fault) {
    stops::expectstop([&] { restarttranengine(channel.engine, unit); }, "ERROR: RESTARTTranEngine: " + fault);
  };
  write(2, 3, Array1<double>(cells));
  expectstop("Invalid number of state variables");
  write(1, 4, Array1<double>(cells));
  expectstop("Invalid number of cells");
  // The numbers fit the engine here, but there is one value too many, or the values are NAN.
  for (const Array1<double>& values : {Array1<double>(cells + 1), Array1<double>(cells, NAN)}) {
    write(1, 3, values);
    expectstop("Problem reading state variables");
  }
  write(1, 3, Array1<double>(cells));
  // Leaves the two numbers, 12 bytes each with their marks, then the mark of the values and only
  // 32 bytes of them.
  std::filesystem::resize_file(file, 60);
  expectstop("Problem reading state variables");
  write(1, 3, Array1<double>(cells));
  // Byte 24 begins the length mark of the third record, which now claims 2147483647 bytes.
  std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(24).write("\xff\xff\xff\x7f", 4);
  expectstop("Problem reading state variables");

  // On Linux this device opens normally but fails each write for lack of space.
  connectunit(unit, "/dev/full", Opening::overwrite);
  stops::expectstop([&] { writetranengine(channel.engine, unit); },
                    "ERROR: WRITETranEngine: Problem writing");
}

} // namespace
} // namespace surface
