// The bed in card files and in restart files.
#include "Common/src/Records.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Bed/SedBedSetters.h"
#include "Sediment/src/Formulas/SedimentLibrary.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedbedmodule {

using namespace inputlibrary;
using namespace records;
using namespace sedmessengermodule;

namespace {

// They may be in percent.
void takefractions(sedbedtype& sedbed, int fileunit, const cardtype<sedbedtype>&)
{
  Array1<double> fractions(sedbed.numgrains);
  readcardarraydouble(fileunit, "", "", fractions);
  // Dividing by the total brings percentages and fractions to the same values: 20, 30 and 50 sum
  // to 100 and become 0.2, 0.3 and 0.5.
  const double total = sedimentlibrarymodule::sum(fractions);
  // Negated so that NaN is rejected along with zero, before anything is divided.
  if (!(total > 0)) rejectcard(fileunit);
  for (double& fraction : fractions) fraction /= total;
  setsedbedfractionsconst(sedbed, fractions);
}

constexpr cardtype<sedbedtype> bedcards[] = {
    {"BED_GRAIN_CLASS_FRACTIONS,BED_FRACTIONS,FRACTIONS,"
     "INITIAL_BED_GRAIN_CLASS_FRACTIONS,INITIAL_BED_FRACTIONS",
     takefractions},
    {"BED_LAYER_THICKNESS_INIT,BED_LAYER_THICKNESS_INITIAL", cardnumber<setsedbedlayerthicknessconst>, "ft"}};

// A bed of one class is never sorted, and its layers are not saved.
bool haslayerrecords(const sedbedtype& sedbed) { return sedbed.numgrains > 1; }

// restartcell reads these items in the same order and widths, so the two must change together.
// After a failed write the remaining sub-regions are still visited, but && keeps them from
// writing.
bool writecell(const sedbedcelltype& cell, int fid)
{
  bool isgood =
      writenumber<std::int32_t>(fid, cell.cell) && writenumber<std::int8_t>(fid, cell.numsubregions);
  foreachsubregion(cell, [&](const sedbedsubregiontype& sub) {
    isgood = isgood && writenumber<std::int8_t>(fid, sub.numlayers) && writevalues(fid, sub.layerthickness) &&
             writevalues(fid, sub.layerdrydensity) && writevalues(fid, sub.fracmass) &&
             writevalues(fid, sub.fracgrain);
  });
  return isgood;
}

// The counts and the cell number are compared with the bed's own, never taken over, since the
// bed's shape decides how many values are read. The layers go straight into the bed through the
// views.
void restartcell(const sedbedcelltype& cell, int fid)
{
  // The file holds the cell number counted from 1, the message gives it from 0.
  const auto require = [&](bool isgood, std::string_view complaint) {
    if (!isgood) errorsedmsgint4(complaint, cell.cell - 1);
  };
  require(expectnumber<std::int32_t>(fid, cell.cell), "RESTARTSedBed: Invalid cell ID at cell: ");
  require(expectnumber<std::int8_t>(fid, cell.numsubregions),
          "RESTARTSedBed: Invalid number of sediment subregions at cell: ");
  foreachsubregion(cell, [&](const sedbedsubregiontype& sub) {
    require(expectnumber<std::int8_t>(fid, sub.numlayers),
            "RESTARTSedBed: Invalid number of sediment bed layers at cell: ");
    require(readvalues(fid, sub.layerthickness, 0) && readvalues(fid, sub.layerdrydensity, 0) &&
                readvalues(fid, sub.fracmass, 0) && readvalues(fid, sub.fracgrain, 0),
            "RESTARTSedBed: Invalid bed layer data at cell: ");
  });
}

} // namespace

int readsedbed(sedbedtype& sedbed, int fileunit)
{
  return readcards(sedbed, fileunit, bedcards,
                   {"READSedBed: Could not find card: ", "READSedBed: Unexpected end of file reading card: "},
                   warningsedmsgstr);
}

void writesedbed(const sedbedtype& sedbed, int fid)
{
  // The head is written for a single class too, so that a restart can compare the shape.
  bool isgood =
      writenumber<std::int16_t>(fid, sedbed.numgrains) && writenumber<std::int32_t>(fid, sedbed.numcellsint);
  if (haslayerrecords(sedbed))
    for (int j = 1; j <= sedbed.numcellsint && isgood; ++j) isgood = writecell(sedbed.cells(j), fid);
  // Flushing pushes out buffered output, so that a failure there is still noticed here.
  if (!isgood || flushunit(fid) != 0) errorsedmsggen("WRITESedBed: Problem writing restart file");
}

void restartsedbed(sedbedtype& sedbed, int fid)
{
  if (!expectnumber<std::int16_t>(fid, sedbed.numgrains))
    errorsedmsggen("RESTARTSedBed: Invalid number of grain classes");
  if (!expectnumber<std::int32_t>(fid, sedbed.numcellsint))
    errorsedmsggen("RESTARTSedBed: Invalid number of cells");
  // A single class has no layers on file, so the bed keeps its values and its counter.
  if (!haslayerrecords(sedbed)) return;
  for (int j = 1; j <= sedbed.numcellsint; ++j) restartcell(sedbed.cells(j), fid);
  // The layers just read bring their own fractions, so diameters derived from the earlier ones no
  // longer hold.
  ++sedbed.bedgradstateid;
}

} // namespace surface::sedbedmodule
