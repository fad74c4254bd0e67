// The set-up in card files and in restart files.
#include "Common/src/Records.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetup.h"

namespace surface::sedsetupmodule {

using namespace inputlibrary;
using namespace records;
using namespace sedmessengermodule;

namespace {

// The context that readcards passes to its handlers. It holds references, so handlers fill the
// caller's records directly, and kind tells a shared handler which load it is reading.
struct setupblock {
  sedsetuptype& sedsetup;
  sedcontroltype& sedcontrol;
  loadkind kind = loadkind::total;
};

constexpr cardwarnings warnings{"READSedSetup: Could not find card: "};

// kind picks both the set-up and its matching control, so this one handler serves the inner block
// of all three loads.
void taketransport(setupblock& block, int fileunit, const cardtype<setupblock>&)
{
  transportsetup::readtransetup(block.sedsetup.transetup(block.kind),
                                block.sedcontrol.trancontrol(block.kind), fileunit);
}

// Takes the block by value, so callers can pass a braced temporary while readcards still gets a
// named object to work on.
int readload(setupblock block, int fileunit)
{
  constexpr cardtype<setupblock> cards[] = {{"TRANSPORT_BEGIN", taketransport}};
  return readcards(block, fileunit, cards, warnings, warningsedmsgstr);
}

// The reader is a template argument, which gives each instance the plain handler signature that
// the card table needs. The kind in the block is not used here, as each reader sets its own.
template <auto read>
void takeload(setupblock& block, int fileunit, const cardtype<setupblock>&)
{
  read(block.sedsetup, block.sedcontrol, fileunit);
}

// A bed of one class has no layers to save.
int savedsubregions(const sedsetuptype& sedsetup, const sedsetupcelltype& cell)
{
  return sedsetup.numgrains == 1 ? 0 : cell.numsubregions;
}

// The order of the fields must match restartcell exactly. With 3 sub-regions, 2 layers and 4
// classes, a cell gives its number, the count 3 and 3 elevations, then for each sub-region the
// count 2 and 2 + 4 + 4 = 10 values.
bool writecell(const sedsetuptype& sedsetup, int j, int fid)
{
  const sedsetupcelltype cell = sedsetup.cells(j);
  // The chain stops at the first failed write. One byte is enough for the count because the size
  // record holds it to at most 127.
  bool iswritten = writenumber<std::int32_t>(fid, j) &&
                   writenumber<std::int8_t>(fid, std::int8_t(cell.numsubregions)) &&
                   writevalues(fid, cell.subcellzbini);
  for (int i = 1; i <= savedsubregions(sedsetup, cell) && iswritten; ++i) {
    const sedsetupsubregiontype subregion = cell.subregions(i);
    iswritten = writenumber<std::int8_t>(fid, std::int8_t(subregion.numlayers)) &&
                writevalues(fid, subregion.layerthicknessini) && writevalues(fid, subregion.fracgrain1ini) &&
                writevalues(fid, subregion.fracmass1ini);
  }
  return iswritten;
}

// Numbers that the set-up already knows are compared with the file, not taken from it. Only
// elevations, thicknesses, fractions and masses are read in.
void restartcell(sedsetuptype& sedsetup, int j, int fid)
{
  // Messages count cells from 0, so cell 1 is reported as 0.
  const auto require = [j](bool isgood, std::string_view message) {
    if (!isgood) errorsedmsgint4(message, j - 1);
  };
  constexpr std::string_view badvalues = "RESTARTSedSetup: Invalid initial bed at cell: ";
  // The record is const, but its views point into the set-up's arrays, so reading into them fills
  // the set-up.
  const sedsetupcelltype cell = sedsetup.cells(j);
  require(expectnumber<std::int32_t>(fid, j), "RESTARTSedSetup: Invaid cell id at cell: ");
  require(expectnumber<std::int8_t>(fid, std::int8_t(cell.numsubregions)),
          "RESTARTSedSetup: Invaid number of subregions at cell: ");
  require(readvalues(fid, cell.subcellzbini), badvalues);
  // Whether sub-region records follow depends on the number of classes, so restartsedsetup has to
  // match that number before any cell is read.
  for (int i = 1; i <= savedsubregions(sedsetup, cell); ++i) {
    const sedsetupsubregiontype subregion = cell.subregions(i);
    require(expectnumber<std::int8_t>(fid, std::int8_t(subregion.numlayers)),
            "RESTARTSedSetup: Invaid number of bed layers at cell: ");
    for (const View1<double> values :
         {subregion.layerthicknessini, subregion.fracgrain1ini, subregion.fracmass1ini})
      require(readvalues(fid, values, 0), badvalues);
  }
}

} // namespace

// Each card opens the block of one load, whose own reader then looks for the transport block
// inside it.
int readsedsetup(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit)
{
  constexpr cardtype<setupblock> cards[] = {{"TOTAL_LOAD_BEGIN", takeload<readsedsetuptot>},
                                            {"BED_LOAD_BEGIN", takeload<readsedsetupbed>},
                                            {"SUSPENDED_LOAD_BEGIN", takeload<readsedsetupsus>}};
  setupblock block{sedsetup, sedcontrol};
  return readcards(block, fileunit, cards, warnings, warningsedmsgstr);
}

int readsedsetuptot(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit)
{
  return readload({sedsetup, sedcontrol, loadkind::total}, fileunit);
}

int readsedsetupbed(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit)
{
  return readload({sedsetup, sedcontrol, loadkind::bed}, fileunit);
}

int readsedsetupsus(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit)
{
  return readload({sedsetup, sedcontrol, loadkind::suspended}, fileunit);
}

void writesedsetup(const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, int fid)
{
  // The two counts lead the file so that a restart can reject a set-up of another size before it
  // touches the cells.
  bool iswritten = writenumber<std::int16_t>(fid, std::int16_t(sedsetup.numgrains)) &&
                   writenumber<std::int32_t>(fid, sedsetup.numcellsint);
  for (int j = 1; j <= sedsetup.numcellsint && iswritten; ++j) iswritten = writecell(sedsetup, j, fid);
  // Flushing brings out errors of buffered writes, so a failure in the bed is reported before the
  // loads are written.
  if (!iswritten || flushunit(fid) != 0) errorsedmsggen("WRITESedSetup: Problem writing restart file");
  // Only solved loads are written, in the order of foreachsolvedload. A restart needs the same
  // loads solved, or its reads no longer line up with the file.
  foreachsolvedload(sedcontrol,
                    [&](loadkind kind) { transportsetup::writetransetup(sedsetup.transetup(kind), fid); });
}

void restartsedsetup(sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, int fid)
{
  if (!expectnumber<std::int16_t>(fid, std::int16_t(sedsetup.numgrains)))
    errorsedmsggen("RESTARTSedSetup: Invaid number of grain classes");
  if (!expectnumber<std::int32_t>(fid, sedsetup.numcellsint))
    errorsedmsggen("RESTARTSedSetup: Invaid number of cells");
  // The set-up must already be allocated, since each cell's sub-region and layer counts come from
  // it and decide how much is read.
  for (int j = 1; j <= sedsetup.numcellsint; ++j) restartcell(sedsetup, j, fid);
  foreachsolvedload(sedcontrol,
                    [&](loadkind kind) { transportsetup::restarttransetup(sedsetup.transetup(kind), fid); });
}

} // namespace surface::sedsetupmodule
