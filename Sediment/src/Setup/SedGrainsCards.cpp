/*
 * Reads grain classes from cards by matching them against tables that pair card names with
 * handlers. There are three levels: the file is searched for the begin of a block, the block's
 * cards set the count and lists or constants for the classes, and a nested block sets one class.
 * Handlers pass values on to the setters of the record, and some also change the defaults shared
 * by the process. NUMBER_GRAIN_CLASSES has to come before any list, because it tells how many
 * values to read. The code here doesn't call checksedgrains itself.
 */
#include "Sediment/src/Setup/SedGrainsCards.h"

#include "Common/src/FileUnits.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Setup/SedGrainsSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <limits>

namespace surface::sedgrainsmodule {

using namespace inputlibrary;

namespace {

// What the cards of one class work on. It refers to the caller's record, so values land there
// directly; grain counts from 1.
struct grainclass {
  sedgrainstype& sedgrains;
  int grain;
};

// Fits a setter that wants record, class and value to a card handler that gets only a target and a
// value. The setter is a template argument, so each table row gets a function of its own.
template <auto set>
void setclass(grainclass& record, double value)
{
  set(record.sedgrains, record.grain, value);
}

void setclassname(grainclass& record, std::string_view name)
{
  setsedgrainsname(record.sedgrains, record.grain, name);
}

void takeclasslimits(grainclass& record, int fileunit, const cardtype<grainclass>& card)
{
  Array1<double> limits(2);
  // The card's single unit is passed twice here, whereas takelist passes a default unit and a unit
  // that can differ.
  readcardarraydouble(fileunit, card.units, card.units, limits);
  setsedgrainsdiameterlimitsgrain(record.sedgrains, record.grain, limits);
}

// Alternative names of a card are separated by commas within one string.
constexpr cardtype<grainclass> classcards[] = {
    {"Name:,NAME", cardtext<setclassname>},
    {"Diameter:,DIAMETER", cardnumber<setclass<setsedgrainsdiametergrain>>, "ft"},
    {"Diameter Limits:,DIAMETER_LIMITS", takeclasslimits, "ft"},
    {"Specific Gravity:,SPECIFIC_GRAVITY", cardnumber<setclass<setsedgrainsspecificgravitygrain>>},
    {"Corey Shape Factor:,COREY_SHAPE_FACTOR", cardnumber<setclass<setsedgrainscoreyshapegrain>>},
    {"Powers Roundness:,POWERS_ROUNDNESS", cardnumber<setclass<setsedgrainspowersroundnessgrain>>},
    {"Dry Specific Weight:,Dry Weight:,DRY_WEIGHT,DRY_SPECIFIC_WEIGHT",
     cardnumber<setclass<setsedgrainsdryweightgrain>>, "lb/ft^3"},
    {"Dry Density:,DRY_DENSITY", cardnumber<setclass<setsedgrainsdrydensitygrain>>, "slug/ft^3", "kg/m^3"}};

struct grainsblock {
  sedgrainstype& sedgrains;
  // Kept apart from the record's own count, which may stem from an earlier block: lists are
  // accepted only after this block has given its number.
  int numgrains = 0; // once the block has told
  int grain = 0;     // the latest class with a block of its own
};

void takenumber(grainsblock& block, int fileunit, const cardtype<grainsblock>&)
{
  const int numgrains = readcardinteger2(fileunit);
  // Accepts 1 to 32766; the largest 16-bit value itself is already refused.
  if (numgrains < 1 || numgrains >= std::numeric_limits<std::int16_t>::max()) rejectcard(fileunit);
  block.numgrains = numgrains;
  // If the record already has this many classes it keeps their values, so a second block can add
  // to the first. Another number starts again from defaults.
  initsedgrains(block.sedgrains, numgrains);
}

// Class blocks carry no number; the first is class 1, the next class 2. The check uses the
// record's count, so a record that was sized before needs no number card. With 3 classes, a fourth
// block raises grain to 4 and is an error.
void takeclass(grainsblock& block, int fileunit, const cardtype<grainsblock>&)
{
  if (++block.grain > block.sedgrains.numgrains)
    sedmessengermodule::errorsedmsgint4("READSedGrains: More classes than NUMBER_GRAIN_CLASSES: ",
                                        block.grain);
  readsedgrainclassblock(block.sedgrains, block.grain, fileunit);
}

// One value for each class, or for each limit between and around them.
template <auto set, int more = 0>
void takelist(grainsblock& block, int fileunit, const cardtype<grainsblock>& card)
{
  if (block.numgrains == 0) {
    // The first of the alternative names stands for the card in the message:
    // "DIAMETERS,DIAMETER,GRAIN_CLASS_DIAMETERS" gives DIAMETERS. Without a comma the whole string
    // is taken.
    const std::string_view name = card.names.substr(0, card.names.find(','));
    sedmessengermodule::errorsedmsgstr("READSedGrains: NUMBER_GRAIN_CLASSES must be specified before ",
                                       name == "DRY_WEIGHTS" ? "DRY_DENSITIES" : name);
  }
  // With 5 classes a list has 5 values, but the limits, where more is 1, have 6.
  Array1<double> values(block.numgrains + more);
  readcardarraydouble(fileunit, card.defunits, card.units, values);
  set(block.sedgrains, values);
}

// Sets the classes and leaves the defaults of the process alone, unlike setstandard and setweight.
template <auto set>
void setall(grainsblock& block, double value)
{
  set(block.sedgrains, value);
}

// The value becomes the default too.
template <auto set, double& standard>
void setstandard(grainsblock& block, double value)
{
  // standard refers to the global default itself, so records set up later in the process start
  // with this value too.
  standard = value;
  set(block.sedgrains, value);
}

void setgravity(grainsblock& block, double specgrav)
{
  // Only a positive gravity changes the default: 2.65 becomes 2.65 * 1.94032 = 5.1418 slug/ft3.
  // The setter gets the gravity as read, not the density.
  if (specgrav > 0) sed_grain_density_default = specgrav * waterdensity;
  setsedgrainsspecificgravityconst(block.sedgrains, specgrav);
}

template <auto set, double& standard>
void setweight(grainsblock& block, double dryweight)
{
  // The default is kept in lb/ft3 while the setter takes slug/ft3: 93 is stored as 93 and passed
  // on as 2.8905. Through the default the weight also reaches classes whose diameter comes later,
  // when checksedgrains fills in missing dry densities.
  if (dryweight > 0) standard = dryweight;
  set(block.sedgrains, dryweight * massperweight);
}

// The DRY_WEIGHT cards for sand and gravel, silt and clay also change the defaults; their
// DRY_DENSITY counterparts touch only the record.
constexpr cardtype<grainsblock> blockcards[] = {
    {"NUMBER_GRAIN_CLASSES,Number of Grain Classes:", takenumber},
    {"BEGIN_GRAIN_CLASS,GRAIN_CLASS_BEGIN", takeclass},
    {"DIAMETERS,DIAMETER,GRAIN_CLASS_DIAMETERS", takelist<setsedgrainsdiameterall>, "ft", "mm"},
    {"DIAMETER_LIMITS,GRAIN_CLASS_LIMITS", takelist<setsedgrainsdiameterlimitsall, 1>, "ft", "mm"},
    {"SPECIFIC_GRAVITY", cardnumber<setgravity>},
    {"SPECIFIC_GRAVITIES", takelist<setsedgrainsspecificgravityvar>},
    {"COREY_SHAPE_FACTOR", cardnumber<setstandard<setsedgrainscoreyshapeconst, sed_corey_shape_default>>},
    {"COREY_SHAPE_FACTORS", takelist<setsedgrainscoreyshapevar>},
    {"POWERS_ROUNDNESS",
     cardnumber<setstandard<setsedgrainspowersroundnessconst, sed_powers_roundness_default>>},
    {"POWERS_ROUNDNESSES", takelist<setsedgrainspowersroundnessvar>},
    {"DRY_DENSITY", cardnumber<setall<setsedgrainsdrydensityconst>>, "slug/ft^3", "kg/m^3"},
    {"DRY_DENSITIES", takelist<setsedgrainsdrydensityvar>, "slug/ft^3", "kg/m^3"},
    {"DRY_WEIGHTS", takelist<setsedgrainsdryweightvar>, "lb/ft^3", "lb/ft^3"},
    {"DRY_WEIGHT_SAND_GRAVEL",
     cardnumber<setweight<setsedgrainsdrydensitysandgravel, sed_dry_weight_sand_gravel_default>>, "lb/ft^3"},
    {"DRY_WEIGHT_SILT", cardnumber<setweight<setsedgrainsdrydensitysilt, sed_dry_weight_silt_default>>,
     "lb/ft^3"},
    {"DRY_WEIGHT_CLAY", cardnumber<setweight<setsedgrainsdrydensityclay, sed_dry_weight_clay_default>>,
     "lb/ft^3"},
    {"DRY_DENSITY_SAND_GRAVEL", cardnumber<setall<setsedgrainsdrydensitysandgravel>>, "slug/ft^3", "kg/m^3"},
    {"DRY_DENSITY_SILT", cardnumber<setall<setsedgrainsdrydensitysilt>>, "slug/ft^3", "kg/m^3"},
    {"DRY_DENSITY_CLAY", cardnumber<setall<setsedgrainsdrydensityclay>>, "slug/ft^3", "kg/m^3"}};

// Bridges the file level and the block level: by now the begin card has been read, which is where
// readsedgrainsblock expects to start.
void takeblock(sedgrainstype& sedgrains, int fileunit, const cardtype<sedgrainstype>&)
{
  readsedgrainsblock(sedgrains, fileunit);
}

constexpr cardtype<sedgrainstype> filecards[] = {
    {"BEGIN_SEDIMENT_GRAIN_CLASSES,BEGIN_GRAIN_CLASSES,SEDIMENT_GRAIN_CLASSES_BEGIN,GRAIN_CLASSES_BEGIN",
     takeblock}};

} // namespace

int readsedgrains(sedgrainstype& sedgrains, int fileunit)
{
  // The search has to begin at the top of the file wherever earlier reading stopped; a status
  // other than 0 from the rewind is reported as an error.
  if (const int ierr = rewindunit(fileunit))
    sedmessengermodule::errorsedmsgint4("READSedGrains: rewind(fileUnit,iostat=ierr): ierr: ", ierr);
  return findcards(sedgrains, fileunit, filecards);
}

int readsedgrainsblock(sedgrainstype& sedgrains, int fileunit)
{
  // Fresh for each block, so its number must be given again before lists, and its class blocks
  // count from 1 again.
  grainsblock block{sedgrains};
  return readcards(
      block, fileunit, blockcards,
      {"READSedGrains: Could not find card: ", "READSedGrains: Unexpected end of file reading card: "},
      sedmessengermodule::warningsedmsgstr);
}

int readsedgrainclassblock(sedgrainstype& sedgrains, int grain, int fileunit)
{
  // Lives only for this call; what the cards set stays in sedgrains, which it refers to.
  grainclass record{sedgrains, grain};
  return readcards(record, fileunit, classcards, {"READSedGrainsBlock: Card not found: "});
}

} // namespace surface::sedgrainsmodule
