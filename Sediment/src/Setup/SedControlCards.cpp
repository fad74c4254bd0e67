/*
 * Reads the cards of a text input file into the sediment settings. Constant tables pair card names
 * with the action that takes the value, and readblock hands such a table, the record to fill and
 * two warning texts to readcards. A card that opens an inner block calls another reader on the
 * same file unit, which goes on from where the file stands. Cards of the outer, total, bed and
 * suspended blocks act on the settings directly, whereas the two table blocks are first gathered
 * in a local tableblock and passed on together. The number of grain classes must be known before a
 * list card is read.
 */
#include "Sediment/src/Setup/SedControlCards.h"

#include "InputOutput/src/InputLibraryBlocks.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Transport/src/Messenger/TranMessenger.h"

#include <cmath>

namespace surface::sedcontrolmodule {

using namespace inputlibrary;
using namespace sedmessengermodule;

namespace {

using card = cardtype<sedcontroltype>;

// One value for each class.
template <const auto& set>
void takelist(sedcontroltype& sedcontrol, int fileunit, const card& list)
{
  // The list is read into an array of its own and handed to the setter whole. Its length comes
  // from numgrains, so with three classes there are three places to fill, and the classes must be
  // settled before such a card is met. The setter is a template argument, so the tables can hold a
  // plain function for each list.
  Array1<double> values(sedcontrol.numgrains);
  readcardarraydouble(fileunit, list.defunits, list.units, values);
  set(sedcontrol, values);
}

// Lets a card open an inner block: the action takes no value itself but runs another reader on the
// same file unit, so the outer block resumes after whatever the inner reader has consumed. The
// tables name these readers ahead of their definitions, which works because the header declares
// them. Their return value is dropped here, so it does not reach the outer reader.
template <auto read>
void takeblock(sedcontroltype& sedcontrol, int fileunit, const card&)
{
  read(sedcontrol, fileunit);
}

// Hands a TRANSPORT_BEGIN block to the transport module. The card has the same name in the total,
// bed and suspended tables; the template argument decides which transport settings inside
// sedcontrol are filled.
template <loadkind kind>
void taketransport(sedcontroltype& sedcontrol, int fileunit, const card&)
{
  transportcontrol::readtrancontrol(sedcontrol.trancontrol(kind), fileunit);
}

// The switch lives in the two messengers and not in the settings, hence the unnamed first
// parameter. Sediment and transport messages are turned on or off together, and if several
// settings are read in turn, the last such card holds for them all.
void setscreenoutput(sedcontroltype&, bool ison)
{
  sedmsg.writestdout = transportmessengermodule::tranmsg.writestdout = ison;
}

void setreposeangle(sedcontroltype& sedcontrol, double degrees)
{
  // The settings keep the slope, not the angle: the factor is pi/180, and the tangent turns
  // radians into rise over run. An angle of 30 degrees becomes 0.5236 radians and a stored slope
  // of about 0.577.
  sedcontrol.sloperepose = std::tan(degrees * 0.0174532925199433);
}

// Critical shears and Shields numbers replace each other.
void setcriticalshears(sedcontroltype& sedcontrol, const Array1<double>& values)
{
  sedcontrol.taucruser = values;
  // Whichever of the two cards came last keeps its array. checkincipientmotion later picks a
  // method by which array it finds allocated, so an old array left in place would let an
  // overridden card take part in that choice.
  sedcontrol.thetacruser.release();
}
void setshieldsnumbers(sedcontroltype& sedcontrol, const Array1<double>& values)
{
  sedcontrol.thetacruser = values;
  sedcontrol.taucruser.release();
}

// The flocculation table, given by single cards: first its size, then its columns.
void startfloctable(sedcontroltype& sedcontrol, int rows)
{
  // Both columns get their size before any value is read, since takefloccolumn fills them in
  // place.
  sedcontrol.concfloc.allocate(rows);
  sedcontrol.fallvelfloc.allocate(rows);
  // What is derived from the table is computed at once and again after each column, so that it
  // does not lag behind the arrays.
  computesedcontrolfloctable(sedcontrol);
  // Giving the size also selects the table method, so checkflocculation will insist on a complete
  // table if this choice still stands, even when no column card follows.
  sedcontrol.fallvelflocmethodid = fallvelfloc::table;
}

// The member pointer says which column is filled, so concentrations and settling velocities share
// this code.
template <Array1<double> sedcontroltype::*column>
void takefloccolumn(sedcontroltype& sedcontrol, int fileunit, const card& list)
{
  // Without rows there is nowhere to put the values, so a column card ahead of the size card is
  // passed over here without reading its numbers and without a message.
  if (sedcontrol.numfloc == 0) return;
  readcardarraydouble(fileunit, list.defunits, list.units, sedcontrol.*column);
  computesedcontrolfloctable(sedcontrol);
}

// The commas inside a name string separate the spellings accepted for one card, and the strings
// after the action name its units. Long lists are built from adjacent literals that the language
// joins, so the comma at the end of a piece must stay, or two spellings would merge into one. The
// flocculation table can come in two ways: by the three FLOC_TABLE cards here, or by a block
// opened with FLOCCULATION_TABLE_BEGIN.
constexpr card controlcards[] = {
    {"SEDIMENT_TRANSPORT", cardswitch<&sedcontroltype::calcsed>},
    {"TRANSPORT_MODEL", cardtext<setsedcontroltransportmodelname>},
    {"NUMBER_THREADS", cardinteger<setsedcontrolnumthreads>},
    {"SCREEN_OUTPUT", cardswitch<setscreenoutput>},
    {"OUTER_ITERATIONS_MAXIMUM,OUTER_ITERATIONS_MAX,MAX_ITERATIONS_OUTER,OUTER_ITER_MAX,OUTER_MAX_ITER",
     cardcount<setsedcontrolmaxouteriterations>},
    {"OUTER_ITERATIONS_MINIMUM,OUTER_ITERATIONS_MIN,MIN_ITERATIONS_OUTER,OUTER_ITER_MIN,OUTER_MIN_ITER",
     cardinteger<setsedcontrolminouteriterations>},
    {"MORPH_ACCEL_FACTOR,Morphologic Acceleration Factor:", cardnumber<setsedcontrolscalemorph>},
    {"UPDATE_BED_ELEVATION,Update Bed Elevation:", cardswitch<setsedcontrolupdatebedelevation>},
    {"UPDATE_BED_GRADATION", cardswitch<setsedcontrolupdatebedgradation>},
    {"DEPTH_CHANGE_CORRECTION", cardswitch<setsedcontroldepthchangeconccorr>},
    {"TRANSPORT_LIMITER", cardswitch<&sedcontroltype::tranpotlim>},
    {"ADAPTATION_LIMITER", cardswitch<setsedcontroladaptcoefflimit>},
    {"BEDSLOPE_DIFFUSION_TERM", cardswitch<setsedcontrolcalcbedslopeterm>},
    {"BEDSLOPE_DIFFUSION_COEFF,BEDSLOPE_DIFFUSION_COEFFICIENT", cardnumber<setsedcontrolcoeffbedslopebase>},
    {"DEPOSITION_EXCHANGE_PARAMETER,EXCHANGE_PARAMETER",
     cardnumber<setsedcontroldepositionexchangeparameter>},
    {"BED_SORTING_METHOD", cardtext<setsedcontrolbedsortingmethodname>},
    {"ACTIVE_LAYER_THICKNESS_METHOD", cardtext<setsedcontrolactivelayerthicknessmethodname>},
    {"ACTIVE_LAYER_THICKNESS_MIN,ACTIVE_LAYER_THICKNESS_MINIMUM",
     cardnumber<setsedcontrolactivelayerthicknessmin>, "ft"},
    {"ACTIVE_LAYER_THICKNESS,ACTIVE_LAYER_THICKNESS_CONSTANT,ACTIVE_LAYER_THICKNESS_CONST",
     cardnumber<setsedcontrolactivelayerthicknessconst>, "ft"},
    {"ACTIVE_LAYER_THICKNESS_D90_FACTOR", cardnumber<setsedcontrolbedlayerthicknessd90factor>},
    {"BED_LAYER_THICKNESS_MIN,BED_LAYER_THICKNESS_MINIMUM", cardnumber<setsedcontrolbedlayerthicknessmin>,
     "ft"},
    {"BED_LAYER_THICKNESS_MAX,BED_LAYER_THICKNESS_MAXIMUM", cardnumber<setsedcontrolbedlayerthicknessmax>,
     "ft"},
    {"AVALANCHE_MAX_ITERATIONS,MAX_ITER_AVAL,AVAL_MAX_ITER,AVAL_ITER_MAX",
     cardinteger<setsedcontrolavalanchemaxiterations>},
    {"AVALANCHE_CRITICAL_ANGLE,REPOSE_ANGLE", cardnumber<setreposeangle>, "deg"},
    {"AVALANCHE_RELAXATION_FACTOR,AVAL_RELAX_FACTOR", cardnumber<setsedcontrolavalancherelaxationfactor>},
    {"MIXTURE_EROSION_NONCOHESIVES_LIMITER", cardtext<setsedcontrolerostotwetnoncohmixedmethodname>},
    {"FRACTION_COHESION_MIN,Fraction Cohesion Min:", cardnumber<setsedcontrolcohesivefractionmin>},
    {"FRACTION_COHESION_MAX,Fraction Cohesion Max:", cardnumber<setsedcontrolcohesivefractionmax>},
    {"SUBCELL_EROSION_METHOD", cardtext<setsedcontrolerossubcellmethodname>},
    {"SUBCELL_DEPOSITION_METHOD", cardtext<setsedcontroldeposubcellmethodname>},
    {"ENRICHMENT_EXPONENT", cardnumber<setsedcontrolexpenrichment>},
    {"DRY_DENSITY_METHOD", cardtext<setsedcontroldrydensitymethodname>},
    {"DRY_DENSITY_DEPO_NONCOH_METHOD", cardtext<setsedcontroldrydensitydepononcohmethodname>},
    {"DRY_DENSITY_DEPO_COH_METHOD", cardtext<setsedcontroldrydensitydepocohmethodname>},
    {"CRIT_SHEAR_DRY_DENSITY_METHOD", cardtext<setsedcontrolcritsheardrydensitymethodname>},
    {"INCIPIENT_MOTION_NONCOHESIVES,INCIPIENT_MOTION_METHOD,NONCOHESIVES_INCIPIENT_MOTION",
     cardtext<setsedcontrolincipientmotionnoncohmethodname>},
    {"CRITICAL_SHEAR_STRESS,CRITICAL_SHEAR,Critical Shear:,Critical Shear Stress:",
     takelist<setcriticalshears>, "psf", "Pa"},
    {"CRITICAL_SHIELDS,Critical Shields:", takelist<setshieldsnumbers>},
    {"INCIPIENT_MOTION_MIXED,INCIPIENT_MOTION_MIXED_METHOD,Incipient Motion Noncohesives Mixed:,"
     "Incipient Motion Mixed:",
     cardtext<setsedcontrolincipientmotionmixedmethodname>},
    {"INCIPIENT_MOTION_SLOPE_CORRECTION", cardtext<setsedcontrolincipientmotionslopemethodname>},
    {"MOBILITY_FACTOR", cardnumber<setsedcontrolscalemobility>},
    {"HIDING_EXPOSURE_METHOD,HIDING_AND_EXPOSURE_METHOD", cardtext<setsedcontrolhidingexposuremethodname>},
    {"HIDING_EXPOSURE_EXPONENT,HIDING_AND_EXPOSURE_EXPONENT,HIDING_EXPOSURE_COEFFICIENT,"
     "HIDING_AND_EXPOSURE_COEFFICIENT",
     cardnumber<setsedcontrolhidingexposureexponent>},
    {"FRACTION_SUSPENDED_METHOD", cardtext<setsedcontrolfractionsuspendedmethodname>},
    {"MANNINGS_SEDIMENT,MANNING_SEDIMENT,MANNINGS_SEDIMENT_TOTAL,MANNING_SEDIMENT_TOTAL,"
     "SEDIMENT_MANNINGS,SEDIMENT_MANNING",
     cardnumber<setsedcontrolmanningtotalconst>},
    {"MANNINGS_SEDIMENT_SKIN,MANNING_SEDIMENT_SKIN,MANNINGS_SEDIMENT_GRAIN,MANNING_SEDIMENT_GRAIN,"
     "SEDIMENT_MANNINGS_SKIN,SEDIMENT_MANNING_SKIN,SEDIMENT_MANNING_GRAIN,SEDIMENT_MANNINGS_GRAIN",
     cardnumber<setsedcontrolmanninggrainconst>},
    {"ROUGHNESS_TOTAL_METHOD", cardtext<setsedcontrolroughtotalmethodname>},
    {"ROUGHNESS_TOTAL_SCALE_FACTOR", cardnumber<setsedcontrolroughtotalscalefactor>},
    {"ROUGHNESS_GRAIN_METHOD", cardtext<setsedcontrolroughgrainmethodname>},
    {"ROUGHNESS_GRAIN_SCALE_FACTOR", cardnumber<setsedcontrolroughgrainscalefactor>},
    {"ROUGHNESS_RIPPLE_METHOD", cardtext<setsedcontrolroughripplemethodname>},
    {"ROUGHNESS_RIPPLE_SCALE_FACTOR", cardnumber<setsedcontrolroughripplescalefactor>},
    {"ROUGHNESS_MEGARIPPLE_METHOD", cardtext<setsedcontrolroughmegaripplemethodname>},
    {"ROUGHNESS_MEGARIPPLE_SCALE_FACTOR", cardnumber<setsedcontrolroughmegaripplescalefactor>},
    {"ROUGHNESS_DUNE_METHOD", cardtext<setsedcontrolroughdunemethodname>},
    {"ROUGHNESS_DUNE_SCALE_FACTOR", cardnumber<setsedcontrolroughdunescalefactor>},
    {"ROUGHNESS_TRANSPORT_METHOD", cardtext<setsedcontrolroughtransportmethodname>},
    {"ROUGHNESS_TRANSPORT_SCALE_FACTOR", cardnumber<setsedcontrolroughtransportscalefactor>},
    {"FALL_VELOCITY_GRAIN_METHOD,SETTLING_VELOCITY_GRAIN_METHOD",
     cardtext<setsedcontrolfallvelgrainmethodname>},
    {"FALL_VELOCITY_FLOC_METHOD,SETTLING_VELOCITY_FLOC_METHOD", cardtext<setsedcontrolfallvelflocmethodname>},
    {"FALL_VELOCITY_FLOC_HWANG_A", cardnumber<setsedcontrolfallvelflochwanga>, "ft/s"},
    {"FALL_VELOCITY_FLOC_HWANG_B", cardnumber<setsedcontrolfallvelflochwangb>, "lb/ft^3"},
    {"FALL_VELOCITY_FLOC_HWANG_M", cardnumber<setsedcontrolfallvelflochwangm>},
    {"FALL_VELOCITY_FLOC_HWANG_N", cardnumber<setsedcontrolfallvelflochwangn>},
    {"FALL_VELOCITY_HINDERED_METHOD,SETTLING_VELOCITY_HINDERED_METHOD,HINDERED_SETTLING_METHOD",
     cardtext<setsedcontrolfallvelhindmethodname>},
    {"FLOC_TABLE_NUMBER,FLOCCULATION_CURVE_NUMBER,FLOC_CURVE_NUMBER", cardcount<startfloctable>},
    {"FLOC_TABLE_CONCENTRATION,FLOCCULATION_CURVE_CONCENTRATION,FLOC_CURVE_CONCENTRATION",
     takefloccolumn<&sedcontroltype::concfloc>, "slug/ft^3", "g/l"},
    {"FLOC_TABLE_VALUES_FALL_VELOCITY,FLOCCULATION_CURVE_FALL_VELOCITY,FLOC_CURVE_FALL_VELOCITY",
     takefloccolumn<&sedcontroltype::fallvelfloc>, "ft/s", "mm/s"},
    {"TOTAL_LOAD_BEGIN", takeblock<readsedcontroltot>},
    {"BED_LOAD_BEGIN", takeblock<readsedcontrolbed>},
    {"SUS_LOAD_BEGIN,SUSPENDED_LOAD_BEGIN", takeblock<readsedcontrolsus>},
    {"FLOCCULATION_TABLE_BEGIN", takeblock<readsedcontrolflocculationtable>},
    {"CONSOLIDATION_TABLE_BEGIN", takeblock<readsedcontrolconsolidationtable>}};

// Names such as SCALE_FACTOR and ADAPTATION_METHOD recur in the bed and suspended tables with
// other setters, so the block in which a card stands decides which load it changes. One letter can
// matter: CORRECTION_FACTOR takes a single number, CORRECTION_FACTORS a list with one value for
// each class. Unusual spellings are keys to be matched too, and altering one would make files that
// use it run into the warning for unknown cards.
constexpr card totalcards[] = {
    {"SCALE_FACTOR,SCALING_FACTOR", cardnumber<setsedcontrolscaletot>},
    {"MAX_CONCENTRATION,MAXIMUM_CONCENTRATION", cardnumber<setsedcontrolmaxconctot>, "slug/ft^3", "mg/L"},
    {"LAURSEN_COEFFICIENT,LAURSEN_COPELAND_COEFFICIENT", cardnumber<setsedcontrollaursencoefficient>},
    {"LAURSEN_EXPONENT,LAURSEN_COPELAND_EXPONENT", cardnumber<setsedcontrollaursenexponent>},
    {"EROSION_NONCOHESIVE,Noncohesive Erosion:,NONCOHESIVE_EROSION,NONCOHESIVE_EROSION_FORMULATION",
     cardtext<setsedcontrolerostotwetnoncohmethodname>},
    {"DEPOSITION_NONCOHESIVE,Noncohesive Deposition:,NONCOHESIVE_DEPOSITION,"
     "NONCOHESIVE_DEPOSITION_FORMULATION",
     cardtext<setsedcontroldepototwetnoncohmethodname>},
    {"TRANSPORT_POTENTIAL,NONCOHESIVE_TRANSPORT_POTENTIAL,Transport Potential:",
     cardtext<setsedcontroltranpottotwetmethodname>},
    {"EROSION_COHESIVE,Cohesive Erosion:,COHESIVE_EROSION_METHOD,EROSION_COHESIVES,COHESIVE_EROSION,"
     "COHESIVES_EROSION,COHESIVE_EROSION_POTENTIAL,COHESIVE_EROSION_POTENTIAL_METHOD",
     cardtext<setsedcontrolerostotwetcohmethodname>},
    {"DEPOSITION_COHESIVE,Cohesive Deposition:,COHESIVE_DEPOSITION,COHESIVE_DEPOSITION_METHOD",
     cardtext<setsedcontroldepototwetcohmethodname>},
    {"Interrill Erosion:,Sheet and Splash Erosion:,EROSION_INTERRILL,EROSION_SHEET_SPLASH",
     cardtext<setsedcontrolerostotdrymethodname>},
    {"CORRECTION_FACTOR_METHOD,TEMPORAL_COR_FAC_METHOD", cardtext<setsedcontrolcorfactotmethodname>},
    {"CORRECTION_FACTOR,CORRECTION_FACTOR_CONSTANT", cardnumber<setsedcontrolcorfactotconst>},
    {"CORRECTION_FACTORS,CORRECTION_FACTOR_GRAIN,CORRECTION_FACTOR_GRAINS",
     takelist<setsedcontrolcorfactotgrain>},
    {"ADVECTION_COEFF_METHOD", cardtext<setsedcontroladvcoefftotmethodname>},
    {"DIFFUSION_COEFF_METHOD", cardtext<setsedcontroldiffcoefftotmethodname>},
    {"DIFFUSION_COEFF,DIFFUSION_COEFFICIENT,DIFFUSION_COEFF_CONSTANT",
     cardnumber<setsedcontroldiffcoefftotconst>, "ft^2/s"},
    {"DIFFUSION_COEFFICIENTS,DIFFUSION_COEFF_GRAIN,DIFFUSION_COEFF_GRAINS",
     takelist<setsedcontroldiffcoefftotgrain>, "ft^2/s"},
    {"ADAPTATION_METHOD", cardtext<setsedcontroladapttotmethodname>},
    {"ADAPTATION_COEFF,ADAPTATION_COEFFICIENT,Adaptation Coeff:,Adaptation Coefficient:",
     cardnumber<setsedcontroladapttotcoeff>},
    {"ADAPTATION_LENGTH,Adaptation Lenth:,Adaptation Length:", cardnumber<setsedcontroladapttotlength>, "ft"},
    {"ADAPTATION_TIME,Adaptation Time:", cardnumber<setsedcontroladapttottime>, "s"},
    {"ADAPTATION_EROSION_LENGTH,Adaptation Erosion Length:", cardnumber<setsedcontroladapttotlengtheros>,
     "ft"},
    {"ADAPTATION_DEPOSITION_LENGTH,Adaptation Deposition Length:",
     cardnumber<setsedcontroladapttotlengthdepo>, "ft"},
    {"TRANSPORT_BEGIN", taketransport<loadkind::total>}};

// The adaptation cards differ from load to load. Bed load has separate lengths for erosion and
// deposition, like the total load, and a depth factor of its own, but neither a coefficient nor a
// time. COEFFICIENT_CUSD and DIFFUSION_COEFF end in the same setter; the first has no unit in the
// table, the second has one.
constexpr card bedcards[] = {
    {"SCALE_FACTOR,SCALING_FACTOR", cardnumber<setsedcontrolscalebed>},
    {"MAX_CONCENTRATION,MAXIMUM_CONCENTRATION", cardnumber<setsedcontrolmaxconcbed>, "slug/ft^3", "mg/L"},
    {"CORRECTION_FACTOR_METHOD,TEMPORAL_COR_FAC_METHOD,BEDLOAD_VELOCITY_METHOD",
     cardtext<setsedcontrolcorfacbedmethodname>},
    {"CORRECTION_FACTOR,CORRECTION_FACTOR_CONSTANT", cardnumber<setsedcontrolcorfacbedconst>},
    {"CORRECTION_FACTORS,CORRECTION_FACTOR_GRAIN,CORRECTION_FACTOR_GRAINS",
     takelist<setsedcontrolcorfacbedgrain>},
    {"ADVECTION_COEFF_METHOD", cardtext<setsedcontroladvcoeffbedmethodname>},
    {"DIFFUSION_COEFF_METHOD", cardtext<setsedcontroldiffcoeffbedmethodname>},
    {"COEFFICIENT_CUSD,COEFFICIENT_DIFFUSION", cardnumber<setsedcontroldiffcoeffbedconst>},
    {"DIFFUSION_COEFF,DIFFUSION_COEFFICIENT,DIFFUSION_COEFF_CONSTANT",
     cardnumber<setsedcontroldiffcoeffbedconst>, "ft^2/s"},
    {"DIFFUSION_COEFFICIENTS,DIFFUSION_COEFF_GRAIN,DIFFUSION_COEFF_GRAINS",
     takelist<setsedcontroldiffcoeffbedgrain>, "ft^2/s"},
    {"ADAPTATION_METHOD", cardtext<setsedcontroladaptbedmethodname>},
    {"ADAPTATION_LENGTH,Adaptation Lenth:", cardnumber<setsedcontroladaptbedlength>, "ft"},
    {"ADAPTATION_EROSION_LENGTH,Adaptation Erosion Length:", cardnumber<setsedcontroladaptbedlengtheros>,
     "ft"},
    {"ADAPTATION_DEPOSITION_LENGTH,Adaptation Deposition Length:",
     cardnumber<setsedcontroladaptbedlengthdepos>, "ft"},
    {"ADAPTATION_DEPTH_FACTOR", cardnumber<setsedcontroladaptdepthfactorbed>},
    {"TRANSPORT_BEGIN", taketransport<loadkind::bed>}};

// Suspended load takes an adaptation coefficient, a length and a time, but no separate lengths for
// erosion and deposition. A card that belongs only to another load counts as unknown here and
// leads to a warning.
constexpr card suspendedcards[] = {
    {"SCALE_FACTOR,SCALING_FACTOR", cardnumber<setsedcontrolscalesus>},
    {"MAX_CONCENTRATION,MAXIMUM_CONCENTRATION", cardnumber<setsedcontrolmaxconcsus>, "slug/ft^3", "mg/L"},
    {"CORRECTION_FACTOR_METHOD,TEMPORAL_COR_FAC_METHOD", cardtext<setsedcontrolcorfacsusmethodname>},
    {"CORRECTION_FACTOR,CORRECTION_FACTOR_CONSTANT", cardnumber<setsedcontrolcorfacsusconst>},
    {"CORRECTION_FACTORS,CORRECTION_FACTOR_GRAIN,CORRECTION_FACTOR_GRAINS",
     takelist<setsedcontrolcorfacsusgrain>},
    {"ADVECTION_COEFF_METHOD", cardtext<setsedcontroladvcoeffsusmethodname>},
    {"DIFFUSION_COEFF_METHOD", cardtext<setsedcontroldiffcoeffsusmethodname>},
    {"COEFFICIENT_CUSH,COEFFICIENT_DIFFUSION", cardnumber<setsedcontroldiffcoeffsusconst>},
    {"DIFFUSION_COEFF,DIFFUSION_COEFFICIENT,DIFFUSION_COEFF_CONSTANT",
     cardnumber<setsedcontroldiffcoeffsusconst>, "ft^2/s"},
    {"DIFFUSION_COEFFICIENTS,DIFFUSION_COEFF_GRAIN,DIFFUSION_COEFF_GRAINS",
     takelist<setsedcontroldiffcoeffsusgrain>, "ft^2/s"},
    {"ADAPTATION_METHOD", cardtext<setsedcontroladaptsusmethodname>},
    {"ADAPTATION_COEFF,ADAPTATION_COEFFICIENT", cardnumber<setsedcontroladaptsuscoeff>},
    {"ADAPTATION_LENGTH,Adaptation Lenth:", cardnumber<setsedcontroladaptsuslength>, "ft"},
    {"ADAPTATION_TIME,Adaptation Time:", cardnumber<setsedcontroladaptsustime>, "s"},
    {"TRANSPORT_BEGIN", taketransport<loadkind::suspended>}};

// A table in a block of its own.
struct tableblock {
  // The first column holds what the table is entered with, concentration or time, and the second
  // what it gives, settling velocity or dry density. starttable sizes both alike, and an empty
  // first column is the sign that no rows have been announced.
  Array1<double> first, second;
};

// The row count has to come before the columns, because these are filled in place: a NUMBER of 4
// makes two columns with four places each.
void starttable(tableblock& table, int rows)
{
  table.first.allocate(rows);
  table.second.allocate(rows);
}

// The lenient form, used by the flocculation block: a column card ahead of NUMBER reads nothing
// and gives no message here. takesizedcolumn is the stricter form built on it.
template <Array1<double> tableblock::*column>
void takecolumn(tableblock& table, int fileunit, const cardtype<tableblock>& list)
{
  if (!table.first.empty()) readcardarraydouble(fileunit, list.defunits, list.units, table.*column);
}

template <Array1<double> tableblock::*column>
void takesizedcolumn(tableblock& table, int fileunit, const cardtype<tableblock>& list)
{
  // Consolidation columns report a missing size instead of being passed over. takecolumn repeats
  // the test, so nothing is read into an unsized column even if the error call comes back.
  if (table.first.empty())
    errorsedmsgstr("READSedControlConsolidationTable: ", "NUMBER card must be first: ");
  takecolumn<column>(table, fileunit, list);
}

// Holds the same data as the FLOC_TABLE cards of the outer block, but the columns are gathered
// apart and reach the settings only when the block has ended.
constexpr cardtype<tableblock> floccards[] = {
    {"NUMBER", cardcount<starttable>},
    {"CONCENTRATION,CONCENTRATIONS", takecolumn<&tableblock::first>, "slug/ft^3", "g/l"},
    {"FALL_VELOCITY,FALL_VELOCITIES,SETTLING_VELOCITY,SETTLING_VELOCITIES", takecolumn<&tableblock::second>,
     "ft/s", "mm/s"}};

// The size card must be the first of these, as takesizedcolumn demands; the two columns may then
// come in either order.
constexpr cardtype<tableblock> consolidationcards[] = {
    {"NUMBER,SIZE,NUMBER_TIMES", cardcount<starttable>},
    {"TIMES", takesizedcolumn<&tableblock::first>, "sec", "days"},
    {"DRY_DENSITIES,DRY_BULK_DENSITIES", takesizedcolumn<&tableblock::second>, "slug/ft^3", "lb/ft^3"}};

// The warnings begin with the name of the reader.
int readblock(auto& record, int fileunit, const auto& cards, const std::string& reader,
              const std::string& atfileend = {})
{
  // One text serves for a card that is not in the table, the other for a file that ends inside the
  // block. For the bed load both begin with READSedControlBed, because no separate name is passed
  // for the second.
  const std::string unknown = reader + ": Could not find card: ";
  const std::string fileend =
      (atfileend.empty() ? reader : atfileend) + ": Unexpected end of file reading card: ";
  // Both texts go out through warningsedmsgstr, so neither an unknown card nor an early end of the
  // file is raised as an error here. How the block ended is told by the returned status.
  return readcards(record, fileunit, cards, {unknown, fileend}, warningsedmsgstr);
}

// A table without rows changes nothing.
int readtable(sedcontroltype& sedcontrol, int fileunit, const auto& cards, const std::string& reader,
              const auto& set)
{
  // Each call starts with a fresh table, so nothing is carried over from an earlier block, and the
  // settings stay untouched while the columns are being read.
  tableblock table;
  const int status = readblock(table, fileunit, cards, reader);
  // The columns are handed over whatever the status says, so a block cut short by the end of the
  // file still counts if its rows were announced. Whether both columns were properly filled is not
  // tested here; checkflocculation and checkdrydensity do that when the table is in use.
  if (!table.first.empty()) set(sedcontrol, table.first, table.second);
  return status;
}

} // namespace

// The inner readers below are reached from this one through the BEGIN cards. It only reads:
// checksedcontrol has to follow, to fill what the cards left open and to test how the settings fit
// together.
int readsedcontrol(sedcontroltype& sedcontrol, int fileunit)
{
  return readblock(sedcontrol, fileunit, controlcards, "READSedControl");
}

// An end of file inside this block is reported under the name of the outer reader, READSedControl,
// while unknown cards carry the name READSedControlTot.
int readsedcontroltot(sedcontroltype& sedcontrol, int fileunit)
{
  return readblock(sedcontrol, fileunit, totalcards, "READSedControlTot", "READSedControl");
}

int readsedcontrolbed(sedcontroltype& sedcontrol, int fileunit)
{
  return readblock(sedcontrol, fileunit, bedcards, "READSedControlBed");
}

int readsedcontrolsus(sedcontroltype& sedcontrol, int fileunit)
{
  return readblock(sedcontrol, fileunit, suspendedcards, "READSedControlSus");
}

// The two columns reach the setter in one call, concentrations first and settling velocities
// second, which is the order in which floccards fills the tableblock.
int readsedcontrolflocculationtable(sedcontroltype& sedcontrol, int fileunit)
{
  return readtable(sedcontrol, fileunit, floccards, "READSedControlFlocculationTable",
                   setsedcontrolflocculationtable);
}

// Times go first and densities second. The setter is called only if the size card announced at
// least one row.
int readsedcontrolconsolidationtable(sedcontroltype& sedcontrol, int fileunit)
{
  return readtable(sedcontrol, fileunit, consolidationcards, "READSedControlConsolidationTable",
                   setsedcontrolconsolidationtable);
}

} // namespace surface::sedcontrolmodule
