// The blocks of a card file that describe sediment regions.
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Coefficients/SedCoeffDataCards.h"
#include "Sediment/src/Regions/SedMultiple.h"
#include "Sediment/src/Setup/SedControlCards.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedmultimodule {

using namespace inputlibrary;
using namespace sedmessengermodule;

namespace {

// A block is about the first region until it names another.
struct regionblock {
  sedmultitype& sedmulti;
  // This initialiser uses sedmulti, which must therefore stay declared before it. The target is
  // null when the set is empty.
  sedregiontype* target = getsedmultiregionidx(sedmulti, 1);
};

// The only region answers to any name.
void choosetarget(regionblock& block, std::string_view name)
{
  // With one region the target from the start stays, whatever the name. With none it stays null,
  // and the first block card then raises the error in takeblock.
  if (block.sedmulti.numsedregions <= 1) return;
  block.target = getsedmultiregionname(block.sedmulti, name);
  if (!block.target) errorsedmsgstr("READSedMultiRegion: Could not find region: ", name);
}

// The reader is a template argument, so each instance is a plain function with the signature that
// the card table needs, and the check of the target is written once.
template <void (*read)(sedregiontype&, int)>
void takeblock(regionblock& block, int fileunit, const cardtype<regionblock>& card)
{
  // The message shows only the first of a card's names:
  // "BEGIN_SETUP,BEGIN_INITIAL_CONDITIONS,SETUP_BEGIN" gives BEGIN_SETUP. A list without a comma
  // would be shown whole.
  if (!block.target || !sedregionmodule::isinitialised(*block.target))
    errorsedmsgstr("READSedMultiRegion: No initialized region for card: ",
                   card.names.substr(0, card.names.find(',')));
  read(*block.target, fileunit);
}

void readcontrol(sedregiontype& sedregion, int fileunit)
{
  sedcontrolmodule::readsedcontrol(sedregion.sedcontrol, fileunit);
}
void readsetup(sedregiontype& sedregion, int fileunit)
{
  sedsetupmodule::readsedsetup(sedregion.sedsetup, sedregion.sedcontrol, fileunit);
}
void readbed(sedregiontype& sedregion, int fileunit)
{
  sedbedmodule::readsedbed(sedregion.sedengine.sedbed, fileunit);
}
void readbathy(sedregiontype& sedregion, int fileunit)
{
  sedbathymodule::readsedbathy(sedregion.sedengine.sedbathy, fileunit);
}
void readcoefficients(sedregiontype& sedregion, int fileunit)
{
  sedcoeffdatamodule::readsedcoeffdata(sedregion.sedengine.sedcoeffdata, sedregion.sedcontrol, fileunit);
}

// A name card changes the target only for the blocks after it, so in a set of several regions it
// has to stand ahead of the blocks it is meant for.
constexpr cardtype<regionblock> regioncards[] = {
    {"NAME,Name:", cardtext<choosetarget>},
    {"BEGIN_CONTROL,BEGIN_SEDIMENT_CONTROL,SEDIMENT_CONTROL_BEGIN,CONTROL_BEGIN", takeblock<readcontrol>},
    {"BEGIN_SETUP,BEGIN_INITIAL_CONDITIONS,SETUP_BEGIN", takeblock<readsetup>},
    {"BEGIN_BED,BEGIN_BED_LAYERS,BED_LAYERS_BEGIN", takeblock<readbed>},
    {"BEGIN_BATHYMETRY,BEGIN_BATHY,BATHYMETRY_BEGIN,BATHY_BEGIN", takeblock<readbathy>},
    {"BEGIN_COEFFICIENT_DATA,COEFFICIENT_DATA_BEGIN", takeblock<readcoefficients>}};

void takeregion(sedmultitype& sedmulti, int fileunit, const cardtype<sedmultitype>&)
{
  readsedmultiregion(sedmulti, fileunit);
}

constexpr cardtype<sedmultitype> filecards[] = {
    {"BEGIN_SEDIMENT_REGION,SEDIMENT_REGION_BEGIN,BEGIN_SEDIMENT_2D_REGION,SEDIMENT_2D_REGION_BEGIN",
     takeregion}};

} // namespace

int readsedmulti(sedmultitype& sedmulti, int fileunit)
{
  // Rewinding makes the search cover the whole file, wherever an earlier reader left it. A status
  // other than 0 is an error.
  if (const int ierr = rewindunit(fileunit))
    errorsedmsgint4("READSedMulti: rewind(fileUnit,iostat=ierr): ierr: ", ierr);
  return findcards(sedmulti, fileunit, filecards);
}

int readsedmultiregion(sedmultitype& sedmulti, int fileunit)
{
  // A new block record for each call puts the target back to the first region, so a name given in
  // one region block doesn't carry over to the next.
  regionblock block{sedmulti};
  return readcards(block, fileunit, regioncards, {"READSedMultiRegion: Could not find card: "},
                   warningsedmsgstr);
}

} // namespace surface::sedmultimodule
