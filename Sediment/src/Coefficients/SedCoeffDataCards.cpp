/*
 * Reads a region's coefficient cards by matching them against tables that pair card names with
 * handlers. Cards with a plain number pass it to a setter, while the three load cards start a
 * nested read with a table of their own. That inner table knows one card, which prepares the
 * transport coefficients of the load and then reads them. One small record goes through all the
 * handlers and carries the coefficients, the control data and the kind of load.
 */
#include "Sediment/src/Coefficients/SedCoeffDataCards.h"

#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

using namespace inputlibrary;

namespace {

// It holds references, so the coefficients and the control data must outlive the read. The kind
// matters to the load table only; the region's handlers don't look at it.
struct block {
  sedcoeffdatatype& sedcoeffdata;
  const sedcontroltype& sedcontrol;
  loadkind kind = loadkind::total;
};

template <std::size_t count>
int readblock(block record, int fileunit, const cardtype<block> (&cards)[count], const std::string& reader)
{
  const std::string unknowncard = reader + ": Could not find card: ";
  const std::string fileend = reader + ": Unexpected end of file reading card: ";
  // Both texts are built before the read because the callback tells the two cases apart by
  // comparing against this one.
  return readcards(record, fileunit, cards, {unknowncard, fileend},
                   [&](std::string_view text, std::string_view cardname) {
                     // The end of the file is an error that stops the process, so the warning
                     // below is for unknown cards.
                     if (text == fileend) sedmessengermodule::errorsedmsgstr(text, cardname);
                     sedmessengermodule::warningsedmsgstr(text, cardname);
                   });
}

void taketransport(block& load, int fileunit, const cardtype<block>&)
{
  // Preparation must come first, since the next call reads into the data found for this kind of
  // load.
  preparetrancoeffdata(load.sedcoeffdata, load.sedcontrol, load.kind);
  transportcoeffdata::readtrancoeffdata(trancoeffdataof(load.sedcoeffdata, load.kind),
                                        load.sedcontrol.trancontrol(load.kind), fileunit);
}

constexpr cardtype<block> loadcards[] = {{"TRANSPORT_BEGIN", taketransport}};

// The setter is a template argument, so each card gets a plain function that fits the table
// without carrying any state.
template <auto setter>
void takevalue(block& record, int fileunit, const cardtype<block>& card)
{
  setter(record.sedcoeffdata, readcardscalardouble(fileunit, card.defunits, card.units));
}

template <auto reader>
void takeload(block& record, int fileunit, const cardtype<block>&)
{
  // The nested reader uses the same file unit and runs to its own end card, so the outer block
  // resumes after it.
  reader(record.sedcoeffdata, record.sedcontrol, fileunit);
}

// Commas part the alternative names of one entry. The two thresholds also state a unit, which
// takevalue hands to the number's reader through the card.
constexpr cardtype<block> coefficientcards[] = {
    {"SHEET_SPLASH_ERODIBILITY,SPLASH_SHEET_ERODIBILITY,KSS,Sheet and Splash Erodibility:,"
     "Splash and Sheet Erodibility:,Kss:",
     takevalue<setsedcoeffdatasheetsplasherodcoeffconst>},
    {"STREAM_POWER_ERODIBILITY,KOMEGA,Stream Power Erodibility:,Komega:",
     takevalue<setsedcoeffdatastreampowererodcoeffconst>},
    {"COHESIVE_EROSION_THRESHOLD,Cohesive Shear Threshold:", takevalue<setsedcoeffdatacritshearerosconst>,
     "lb/ft^2"},
    {"COHESIVE_WASTING_THRESHOLD,COHESIVE_MASS_EROSION_THRESHOLD,Cohesive Mass Erosion Threshold:",
     takevalue<setsedcoeffdatacritshearmasserosconst>, "lb/ft^2"},
    {"COHESIVE_EROSION_RATE,Cohesive Erosion Rate:", takevalue<setsedcoeffdataerosratecoeffconst>},
    {"COHESIVE_WASTING_RATE,COHESIVE_MASS_EROSION_RATE,Cohesive Mass Erosion Rate:",
     takevalue<setsedcoeffdatamasserosratecoeffconst>},
    {"TOTAL_LOAD_BEGIN", takeload<readsedcoeffdatatot>},
    {"BED_LOAD_BEGIN", takeload<readsedcoeffdatabed>},
    {"SUS_LOAD_BEGIN,SUSPENDED_LOAD_BEGIN", takeload<readsedcoeffdatasus>}};

} // namespace

int readsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit)
{
  return readblock({sedcoeffdata, sedcontrol}, fileunit, coefficientcards, "READSedCoeffData");
}

int readsedcoeffdatatot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit)
{
  return readblock({sedcoeffdata, sedcontrol, loadkind::total}, fileunit, loadcards, "READSedCoeffDataTot");
}

int readsedcoeffdatabed(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit)
{
  return readblock({sedcoeffdata, sedcontrol, loadkind::bed}, fileunit, loadcards, "READSedCoeffDataBed");
}

int readsedcoeffdatasus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit)
{
  return readblock({sedcoeffdata, sedcontrol, loadkind::suspended}, fileunit, loadcards,
                   "READSedCoeffDataSus");
}

} // namespace surface::sedcoeffdatamodule
