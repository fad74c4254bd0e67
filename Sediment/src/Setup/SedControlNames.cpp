/*
 * Translates between the names of sediment methods and their integer ids, in both directions. The
 * data sits in constant tables whose rows hold an id, the name given out for it and a
 * comma-separated list of accepted spellings; a family joins such a table to the messages for an
 * unknown name and an unknown id. A caller hands a family to findmethod to turn a name into an id,
 * or to findname to turn an id into a name, and both report failures through sedmessengermodule.
 * Some choices also have a setter family, which covers the same ids with its own messages and
 * often its own spellings.
 */
#include "Sediment/src/Setup/SedControlNames.h"

#include "Common/src/Format.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcontrolmodule {

// The result is a plain int that carries no trace of its family, so the caller has to compare it
// with the ids of the family it passed in. An unknown name gives an empty optional, whether or not
// a message was sent, so the result must be tested before it is used.
std::optional<int> findmethod(const family& names, std::string_view name)
{
  // An exact family is searched with the name as it was given, while other families are searched
  // with the form computestringname makes of it. That is why spellings with underscores, such as
  // TOTAL_LOAD, appear in the exact tables, and the others hold run-together words such as
  // ACKERSWHITE. The explicit std::string is needed because a string_view does not convert to a
  // string by itself.
  const std::optional<int> id = inputlibrary::findmethodid(
      names.methods, names.isexact ? std::string(name) : inputlibrary::computestringname(name));
  // A family with an empty badname fails silently and leaves the reaction to the caller. The
  // message carries the name as the caller passed it, not the converted form used for the search,
  // so users see their own text.
  if (!id && !names.badname.empty()) sedmessengermodule::errorsedmsgstr(names.badname, name);
  return id;
}

// The reverse of findmethod, though not an exact mirror: it gives back the one name in the middle
// column, which need not be among the accepted spellings. ACKERSWHITE and AW both lead to
// tranpot::ackerswhite, whose name is ACKERS_WHITE.
std::string_view findname(const family& names, int id)
{
  // The names in the tables are string literals, which live as long as the program, so a view of
  // one does not go stale.
  const std::string_view name = inputlibrary::findmethodname(names.methods, id);
  // An empty name is the sole sign of failure here. A row with an empty middle column therefore
  // has no name to tell it apart from an id that is not in the table, which matters when adding a
  // row to a family that has a badid message.
  if (name.empty() && !names.badid.empty()) refuseid(names.badid, id);
  return name;
}

// Kept apart from findname so that an id can be refused with a message of the caller's choice. It
// does not test for an empty message, so that check belongs to the caller, as findname does it.
// The id is turned into text first because the messenger call is the same one that reports bad
// names.
void refuseid(std::string_view message, int id)
{
  sedmessengermodule::errorsedmsgstr(message, integer(id, 7));
}

// The processes

constexpr methodnames tranmodelmethods[] = {
    {tranmodel::total, "", "TOTAL,TOTAL_LOAD"},
    {tranmodel::bed, "", "BED,BED_LOAD"},
    {tranmodel::suspended, "", "SUS,SUSPENDED,SUSPENDED_LOAD"},
    {tranmodel::bedsuspended, "", "BED_SUS,BED_SUS_LOAD,BED_SUSPENDED,BED_SUSPENDED_LOAD"}};
// The values are the table, the message for a bad name, the message for a bad id and the exact
// flag. The messages end in a colon and a space because the refused value is passed along with
// them. With the flag set, BED_LOAD matches as written, and a spelling that is not listed letter
// for letter, such as BEDLOAD, is refused. The empty third value goes with the empty names in the
// table: this family serves findmethod.
constexpr family tranmodelnames{tranmodelmethods,
                                "SETSedControlTransportModelName: Invalid Transport Model Name: ", "", true};

// A spelling may stand in one row only, since a lookup returns a single id. Short forms need care
// for that reason: L is laursen, LC is laursencopeland, and T is toffaleti while TMPM is
// toffaletimpm. The comma that closes the list of none leaves an empty last item, so it is part of
// the data and not a slip of layout; other tables list NONE without it.
constexpr methodnames tranpotmethods[] = {
    {tranpot::unassigned, "", "UNASSIGNED"},
    {tranpot::none, "NONE", "NONE,"},
    {tranpot::ackerswhite, "ACKERS_WHITE", "ACKERSWHITE,AW"},
    {tranpot::engelundhansen, "ENGELUND_HANSEN", "ENGELUNDHANSEN,EH"},
    {tranpot::laursen, "LAURSEN", "LAURSEN,L"},
    {tranpot::laursencopeland, "LAURSEN_COPELAND", "LAURSENCOPELAND,LC"},
    {tranpot::meyerpetermuller, "MEYER_PETER_MULLER", "MEYERPETERMULLER,MEYERPETERMUELLER,MPM"},
    {tranpot::toffaleti, "TOFFALETI", "TOFFALETI,TOFFALETTI,T"},
    {tranpot::toffaletimpm, "TOFFALETI_MPM", "TOFFALETIMPM,TOFFALETTIMPM,TMPM,MPMTOFFALETTI,MPMTOFFALETI"},
    {tranpot::yang, "YANG", "YANG,Y"},
    {tranpot::wilcockcrowe, "WILCOCK_CROWE", "WILCOCK,WILCOCKCROWE,WC"},
    {tranpot::lundcirp, "LUND_CIRP", "LUNDCIRP"},
    {tranpot::soulsbyvanrijn, "SOULSBY_VANRIJN", "SOULSBYVANRIJN,SVR"},
    {tranpot::vanrijn, "VAN_RIJN", "VANRIJN,VR"},
    {tranpot::yalin, "YALIN", "YALIN"},
    {tranpot::kilincrichardson, "KILINC_RICHARDSON", "KILINCRICHARDSON,KR"},
    {tranpot::wu, "WU", "WU,WUETAL"}};
// This family is not exact, so its spellings must be in the form that computestringname produces.
// A new one written with an underscore, like the names in the middle column, would break the
// pattern of the whole table. The array must also stay above the family, which refers to it.
constexpr family tranpotnames{
    tranpotmethods, "COMPUTESedControlTranPotMethodID: Sediment transport potential formula not supported: ",
    "COMPUTESedControlTranPotMethodName: Invalid Transport Potential Formula ID: "};

// Two author names are accepted here as other words for a general form: KRONE gives
// eros::nonlinear and PARTHENIADES gives eros::linear. The name given back is then NONLINEAR or
// LINEAR, not the word that was read. The extra spelling PARTHENAIDES keeps a common slip working
// and should stay.
constexpr methodnames erosmethods[] = {
    {eros::none, "NONE", "NONE,"},
    {eros::adaptation, "ADAPTATION", "ADAPTATION,ADAPT"},
    {eros::foster, "FOSTER", "FOSTER"},
    {eros::alhamdan, "ALHAMDAN", "ALHAMDAN"},
    {eros::nonlinear, "NONLINEAR", "KRONE,NONLINEAR"},
    {eros::linear, "LINEAR", "PARTHENIADES,PARTHENAIDES,LINEAR,PIECEWISELINEAR"},
    {eros::wei, "WEI", "WEI"},
    {eros::momentum, "MOMENTUM", "MOMENTUM"},
    {eros::constant, "CONSTANT", "CONSTANT"}};
constexpr family erosnames{erosmethods, "COMPUTESedControlErosMethodID: Invalid Erosion Method Name: ",
                           "COMPUTESedControlErosMethodName: Invalid Sediment Erosion Method ID: "};

// KRONE and PARTHENIADES are ids of their own for deposition, unlike in the erosion table, where
// they are other words for nonlinear and linear. The same word must therefore be looked up in the
// family of the process it belongs to.
constexpr methodnames depomethods[] = {{depo::none, "NONE", "NONE,"},
                                       {depo::adaptation, "ADAPTATION", "ADAPTATION,ADAPT"},
                                       {depo::foster, "FOSTER", "FOSTER"},
                                       {depo::alhamdan, "ALHAMDAN", "ALHAMDAN"},
                                       {depo::krone, "KRONE", "KRONE"},
                                       {depo::partheniades, "PARTHENIADES", "PARTHENIADES"},
                                       {depo::winterwerp, "WINTERWERP", "WINTERWERP,WINTERWERPVANKESTEREN"},
                                       {depo::criticalshear, "CRITICAL_SHEAR", ""}};
constexpr family deponames{depomethods, "COMPUTESedControlDepoMethodID: Invalid Deposition Method: ",
                           "COMPUTESedControlDepoMethodName: Invalid Desposition Method ID: "};

// Uses the depo ids again but offers a smaller choice for noncohesive sediment: krone,
// partheniades and winterwerp are left out, so those names are refused here although deponames
// accepts them. RHEM1 and RHEM2 are extra words for foster and alhamdan, and the critical shear
// method has five spellings.
constexpr methodnames depononcohmethods[] = {
    {depo::none, "", "NONE"},
    {depo::adaptation, "", "ADAPTATION,ADAPT"},
    {depo::foster, "", "FOSTER,RHEM1"},
    {depo::alhamdan, "", "ALHAMDAN,RHEM2"},
    {depo::criticalshear, "",
     "DEPOSITIONSHEAR,CRITICALSHEAR,CRITICALDEPOSITIONSHEAR,CRITDEPOSHEAR,DEPOSHEAR"}};
// Has no message for a bad id, and its table has no names to give back. To turn a depo id into a
// name, use deponames, which covers the same ids.
constexpr family depononcohnames{
    depononcohmethods,
    "SETSedControlDepoTotWetNoncohMethodName: Invalid Noncohesive Deposition Method Name: ", ""};

// The feature can be named by what it switches on: EROSIONCOHESIVES and LIMITED both give
// erosmixed::limited, which is given back as LIMITED.
constexpr methodnames erosmixedmethods[] = {
    {erosmixed::none, "NONE", "NONE,OFF,"},
    {erosmixed::limited, "LIMITED", "EROSIONCOHESIVES,EROSIONCOHESIVE,LIMITED"}};
constexpr family erosmixednames{
    erosmixedmethods,
    "COMPUTESedControlErosNoncohMixedMethodID: Invalid Erosion Noncohesive-Mixed Method Name: ",
    "COMPUTESedControlErosNoncohMixedMethodName: Invalid Erosion Noncohesive-Mixed Method ID: "};

constexpr methodnames critsheardrydensitymethods[] = {
    {critsheardrydensity::none, "", "NONE"},
    {critsheardrydensity::owen, "", "OWEN"},
    {critsheardrydensity::nicholson, "", "NICHOLSON,NICHOLSON_OCONNOR"}};
// Both messages are empty, so a name that is not found goes unreported and the caller must deal
// with the empty optional. The lookup is exact, which is why NICHOLSON_OCONNOR is listed with its
// underscore.
constexpr family critsheardrydensitynames{critsheardrydensitymethods, "", "", true};

// DEPTHCONSTANT belongs to depthweighted and not to constant, despite the word in it. HYDRO and
// HYDROVARIABLE are further words for fullsubgrid, while VARIABLE alone means variablebed.
constexpr methodnames erossubcellmethods[] = {
    {erossubcell::none, "NONE", "NONE,OFF"},
    {erossubcell::constant, "CONSTANT", "CONSTANT"},
    {erossubcell::variablebed, "VARIABLE_BED", "VARIABLE,VARIABLEBED"},
    {erossubcell::depthweighted, "DEPTH_WEIGHTED", "DEPTHCONSTANT,DEPTHWEIGHTED"},
    {erossubcell::fullsubgrid, "FULL_SUBGRID", "HYDROVARIABLE,HYDRO,FULLSUBGRID"}};
constexpr family erossubcellnames{
    erossubcellmethods, "SETSedControlErosSubcellMethodName: Undefined Subcell erosion method name: ",
    "COMPUTESedControlErosSubcellMethodName: Undefined Subcell erosion method ID: "};

// Close to the erosion table but with its own ids and words. VENEER means constant here, a bare
// DEPTH is enough for depthweighted, and capacityweighted has no counterpart for erosion.
constexpr methodnames deposubcellmethods[] = {
    {deposubcell::none, "NONE", "NONE,OFF"},
    {deposubcell::constant, "CONSTANT", "CONSTANT,VENEER"},
    {deposubcell::depthweighted, "DEPTH_WEIGHTED", "DEPTH,DEPTHDEPENDENT,DEPTHWEIGHTED"},
    {deposubcell::capacityweighted, "CAPACITY_WEIGHTED", "CAPACITY,CAPACITYDEPENDENT,CAPACITYWEIGHTED"}};
constexpr family deposubcellnames{
    deposubcellmethods, "SETSedControlDepoSubcellMethodName: Undefined Subcell deposition method name: ",
    "COMPUTESedControlDepoSubcellMethodName: Undefined Subcell deposition method ID: "};

// There is no row for none, so NONE is refused as an invalid name. LAURSEN means laursencopeland
// here, whereas the transport formulas keep laursen and laursencopeland apart. WILCOCK alone is
// not accepted either, though tranpotnames takes it for wilcockcrowe.
constexpr methodnames incipmotionmethods[] = {
    {incipmotion::shields, "SHIELDS", "SHIELDS,CRITICALSHIELDS"},
    {incipmotion::shear, "SHEAR", "SHEAR,CRITICALSHEAR"},
    {incipmotion::wuwang, "WU_WANG", "WUWANG"},
    {incipmotion::soulsby, "SOULSBY", "SOULSBY,SOULSBYSHIELDS"},
    {incipmotion::laursencopeland, "LAURSEN_COPELAND", "LAURSENCOPELAND,LAURSEN"},
    {incipmotion::meyerpetermuller, "MEYER_PETER_MULLER", "MEYERPETERMULLER,MEYERPETERMUELLER,MPM"},
    {incipmotion::wongparker, "WONG_PARKER", "WONGPARKER,WONG,WP"},
    {incipmotion::wu, "WU", "WU"},
    {incipmotion::yang, "YANG", "YANG"},
    {incipmotion::wilcockcrowe, "WILCOCK_CROWE", "WILCOCKCROWE"},
    {incipmotion::vanrijn, "VAN_RIJN", "VANRIJN"},
    {incipmotion::qin, "QIN", "QIN"}};
constexpr family incipmotionnames{
    incipmotionmethods, "COMPUTESedControlIncipMotionMethodID: Invalid Incipient Motion Method Name: ",
    "COMPUTESedControlIncipMotionMethodName: Invalid Incipient Motion Method ID: "};

// NONE is listed without OFF, so OFF is refused for this choice although several other tables
// accept it.
constexpr methodnames incipmotionmixedmethods[] = {{incipmotionmixed::none, "NONE", "NONE"},
                                                   {incipmotionmixed::lin, "LIN", "LIN"},
                                                   {incipmotionmixed::wu, "WU", "WU"}};
constexpr family incipmotionmixednames{
    incipmotionmixedmethods, "COMPUTESedControlIncipientMotionMixedMethodID: Invalid Method Name: ",
    "COMPUTESedControlIncipientMotionMixedMethodName: Invalid Method ID: "};

constexpr methodnames incipmotionslopemethods[] = {{incipmotionslope::none, "NONE", "NONE"},
                                                   {incipmotionslope::dey, "DEY", "DEY"}};
constexpr family incipmotionslopenames{
    incipmotionslopemethods,
    "COMPUTESedControlIncipMotionSlopeMethodID: Invalid Incipient Motion Slope Method ID: ",
    "COMPUTESedControlIncipMotionSlopeMethodName: Invalid Incipient Motion Slope Method ID: "};

// Shares its table with incipmotionslopenames, so a method added there is accepted by both. The
// separate family exists for its message, which names the setter as the place of the error. It
// leaves the bad id message empty, so findname would return an empty name here without a report.
constexpr family incipmotionslopesetternames{
    incipmotionslopemethods,
    "SETSedControlIncipientMotionSlopeMethodName: Invalid ID for incipient motion slope correction: ", ""};

// Besides NONE and OFF, the digit 0 is accepted as a way to switch the correction off. The single
// letters must stay distinct within this table: P is parker and PS is proffittsutherland, W is wu
// and WC is wilcockcrowe.
constexpr methodnames hidexpmethods[] = {
    {hidexp::unassigned, "", "UNASSIGNED"},
    {hidexp::none, "NONE", "NONE,OFF,0,"},
    {hidexp::ashidamichiue, "ASHIDA_MICHIUE", "ASHIDAMICHIUE,A"},
    {hidexp::egiazaroff, "EGIAZAROFF", "EGIAZAROFF,E"},
    {hidexp::hayashi, "HAYASHI", "HAYASHI,H"},
    {hidexp::parker, "PARKER", "PARKER,P"},
    {hidexp::wu, "WU", "WU,W"},
    {hidexp::day, "DAY", "DAY,D"},
    {hidexp::proffittsutherland, "PROFFITT_SUTHERLAND", "PROFFITTSUTHERLAND,PS"},
    {hidexp::wilcockcrowe, "WILCOCK_CROWE", "WILCOCKCROWE,WC"}};
constexpr family hidexpnames{
    hidexpmethods, "COMPUTESedControlHidingExposureMethodID: Invalid Hiding and Exposure Method Name: ",
    "COMPUTESedControlHidingExposureMethodName: Invalid Hiding and Exposure Method ID: "};

// Two methods carry the van Rijn name and are told apart by the spelling: VANRIJN gives
// fracsus::vanrijn, while VANRIJNTRANS or VANRIJNTRANSPORT gives fracsus::vanrijntransport.
constexpr methodnames fracsusmethods[] = {
    {fracsus::none, "NONE", "NONE,OFF,"},
    {fracsus::soulsbyvanrijn, "SOULSBY_VANRIJN", "SOULSBYVANRIJN"},
    {fracsus::vanrijntransport, "VAN_RIJN", "VANRIJNTRANS,VANRIJNTRANSPORT"},
    {fracsus::wu, "WU", "WU"},
    {fracsus::greimann, "GREIMANN", "GREIMANN"},
    {fracsus::vanrijn, "VAN_RIJN", "VANRIJN"},
    {fracsus::joneslick, "ONES_LICK", "JONES,JONESLICK"},
    {fracsus::transport, "TRANSPORT", "TRANSPORT"}};
constexpr family fracsusnames{
    fracsusmethods,
    "COMPUTESedControlFractionSuspendedMethodID: Invalid Fraction of Suspended Sediments Method Name: ",
    "COMPUTESedControlFractionSuspendedMethodName: Invalid Fraction of Suspended Sediments Method ID: "};

// The coefficients of the transport

constexpr methodnames corfactotmethods[] = {{corfac::none, "NONE", "NONE,OFF,ONE"},
                                            {corfac::grain, "GRAIN", "GRAIN"},
                                            {corfac::weighted, "WEIGHTED", "WEIGHTED"}};
constexpr family corfactotnames{
    corfactotmethods,
    "COMPUTESedControlCorFacTotMethodID: Invalid Total-load Correction Factor Method Name: ",
    "COMPUTESedControlCorFacTotMethodName: Invalid Total-load Correction Factor Method ID: "};

// Many formula names fold into the single id bedloadvelocity, so which formula was meant is lost
// in this lookup. VRW gives corfac::bedloadvelocity here, and bedloadvelnames turns the same word
// into bedloadvel::vanrijnwu.
constexpr methodnames corfacbedmethods[] = {
    {corfac::none, "NONE", "NONE,ONE,OFF,NOCORRECTION"},
    {corfac::grain, "GRAIN", "GRAIN"},
    {corfac::bedloadvelocity, "BEDLOAD_VELOCITY",
     "BEDLOADVELOCITY,BEDVEL,BEDLOADVEL,VANRIJN,VR,VANRIJNWU,VRW,FREDSOE,F,GRIEMANN,G,PHILLIPSSUTHERLAND,"
     "PHILLIPS,PS,JULIENBOUNVILAY,JULIEN,JB"}};
constexpr family corfacbednames{
    corfacbedmethods, "COMPUTESedControlCorFacBedMethodID: Invalid Bed-load Correction Factor Method: ",
    "COMPUTESedControlCorFacBedMethodName: Invalid Bed-load Correction Factor Method ID: "};

// A longer form that spells out the concentration profile is accepted next to the short one, so
// ROUSECONCPROFILE and ROUSE give the same id.
constexpr methodnames corfacsusmethods[] = {
    {corfac::none, "NONE", "NONE,OFF,NOCORRECTION,"},
    {corfac::grain, "GRAIN", "GRAIN"},
    {corfac::exponential, "EXPONENTIAL", "EXPONENTIAL,EXPONENTIALCONCPROFILE"},
    {corfac::rouse, "ROUSE", "ROUSE,ROUSECONCPROFILE"}};
constexpr family corfacsusnames{
    corfacsusmethods,
    "COMPUTESedControlCorFacSusMethodID: Invalid Suspended-load Correction Factor Method Name: ",
    "COMPUTESedControlCorFacSusMethodName: Invalid Suspended-load Correction Factor Method ID: "};

// The advection coefficients follow the pattern of the correction factors: one set of advcoeff
// ids, with separate tables that limit the choice for total, bed and suspended load. The ids
// belong to advcoeff and must not be mixed with those of corfac, even where the words agree.
constexpr methodnames advcoefftotmethods[] = {{advcoeff::none, "NONE", "NONE,OFF,ONE"},
                                              {advcoeff::grain, "GRAIN", "GRAIN"},
                                              {advcoeff::weighted, "WEIGHTED", "WEIGHTED"}};
constexpr family advcoefftotnames{
    advcoefftotmethods,
    "COMPUTESedControlAdvCoeffTotMethodID: Invalid Total-load Advection Coefficient Method Name: ",
    "COMPUTESedControlAdvCoeffTotMethodName: Invalid Total-load Advection Coefficient Method ID: "};

// CONSTANT is another word for grain in this table alone; the tables for total and suspended load
// refuse it.
constexpr methodnames advcoeffbedmethods[] = {
    {advcoeff::none, "NONE", "NONE,ONE,OFF"},
    {advcoeff::grain, "GRAIN", "GRAIN,CONSTANT"},
    {advcoeff::bedloadvelocity, "BEDLOAD_VELOCITY", "BEDLOADVELOCITY,BEDLOAD"}};
constexpr family advcoeffbednames{
    advcoeffbedmethods,
    "COMPUTESedControlAdvCoeffBedMethodID: Invalid Bed-load advection coefficient method: ",
    "COMPUTESedControlAdvCoeffBedMethodName: Invalid Bed-load advection coefficient method ID: "};

// Accepts just the plain words: EXPONENTIALCONCPROFILE and ROUSECONCPROFILE work for the suspended
// correction factor but not here.
constexpr methodnames advcoeffsusmethods[] = {{advcoeff::none, "NONE", "NONE,OFF,"},
                                              {advcoeff::grain, "GRAIN", "GRAIN"},
                                              {advcoeff::exponential, "EXPONENTIAL", "EXPONENTIAL"},
                                              {advcoeff::rouse, "ROUSE", "ROUSE"}};
constexpr family advcoeffsusnames{
    advcoeffsusmethods,
    "COMPUTESedControlAdvCoeffSusMethodID: Invalid Suspended-load Advection Coefficient Method Name: ",
    "COMPUTESedControlAdvCoeffSusMethodName: Invalid Suspended-load Advection Coefficient Method ID: "};

// GRAIN and WEIGHTED also occur among the advection coefficients, but here they stand for
// diffcoeff ids. CUSD and CUSH differ in one letter and are separate methods, so neither may be
// listed as a variant of the other.
constexpr methodnames diffcoeffmethods[] = {{diffcoeff::none, "NONE", "NONE,"},
                                            {diffcoeff::grain, "GRAIN", "GRAIN"},
                                            {diffcoeff::weighted, "WEIGHTED", "WEIGHTED"},
                                            {diffcoeff::cusd, "CUSD", "CUSD"},
                                            {diffcoeff::schmidt, "SCHMIDT", "SCHMIDT"},
                                            {diffcoeff::cush, "CUSH", "CUSH"}};
constexpr family diffcoeffnames{
    diffcoeffmethods, "COMPUTESedControlDiffCoeffMethodID: Invalid Diffusion Coefficient Method Name: ",
    "COMPUTESedControlDiffCoeffMethodName: Invalid Diffusion Coefficient Method ID: "};

// The names given back are in mixed case with spaces, such as Van Rijn, while the other tables use
// capitals and underscores. Code that compares or parses these names must not expect one style
// throughout.
constexpr methodnames schmidtmethods[] = {{schmidt::none, "None", "NONE"},
                                          {schmidt::constant, "Constant", "CONST,CONSTANT"},
                                          {schmidt::vanrijn, "Van Rijn", "VANRIJN"},
                                          {schmidt::camenenlarson, "Camenen and Larsen", "CAMENENLARSON"}};
constexpr family schmidtnames{schmidtmethods,
                              "COMPUTESedControlSchmidtNumberMethodID: Invalid Schmidt Number Method Name: ",
                              "COMPUTESedControlSchmidtNumberMethodName: Invalid Schmidt Number Method ID: "};

// ALPHA and COEFF are further words for coefficient, and a bare MAX stands for maxbedsuslength. A
// method added here also needs a row in adapttotsettermethods, or the setter families will refuse
// it.
constexpr methodnames adapttotmethods[] = {
    {adapttot::none, "NONE", "NONE"},
    {adapttot::length, "LENGTH", "LENGTH"},
    {adapttot::time, "TIME", "TIME"},
    {adapttot::coefficient, "COEFFICIENT", "ALPHA,COEFFICIENT,COEFF"},
    {adapttot::erosdepolength, "EROS_DEPO_LENGTH", "EROSDEPOLENGTH"},
    {adapttot::maxbedsuslength, "MAX_BED_SUS_LENGTH", "MAXBEDSUSLENGTH,MAX,MAXLENGTH"},
    {adapttot::weighted, "WEIGHTED", "WGHTAVGBEDSUSLENGTH,WEIGHTED,WEIGHTEDLENGTH"}};
constexpr family adapttotnames{
    adapttotmethods, "COMPUTESedControlAdaptTotMethodID: Invalid Total-load adaptation method name: ",
    "COMPUTESedControlAdaptTotMethodName: Invalid Total-load adaptation method ID: "};

// The same ids as adapttotmethods, with spellings meant for an exact search and therefore written
// with underscores. EROS_DEPO_LENGTH is found here as it stands, while the other table lists it as
// EROSDEPOLENGTH. The middle column is empty because names are given back through adapttotnames.
constexpr methodnames adapttotsettermethods[] = {
    {adapttot::none, "", "NONE"},
    {adapttot::length, "", "LENGTH"},
    {adapttot::time, "", "TIME"},
    {adapttot::coefficient, "", "ALPHA,COEFFICIENT,COEFF"},
    {adapttot::erosdepolength, "", "EROS_DEPO_LENGTH,EROSION_DEPOSITION_LENGTH"},
    {adapttot::maxbedsuslength, "", "MAX_BED_SUS_LENGTH,MAX,MAX_LENGTH"},
    {adapttot::weighted, "", "WGHT_AVG_BED_SUS_LENGTH,WEIGHTED,WEIGHTED_LENGTH"}};
// The exact flag has to go with this table: its spellings keep their underscores, so the name must
// reach the search unchanged.
constexpr family adapttotsetternames{
    adapttotsettermethods, "SETSedControlAdaptTotMethodName: Invalid Total-load adaptation method name: ", "",
    true};

// Differs from adapttotsetternames in its message alone, so an error shows which of the two
// setters refused the name. Both read one table and accept the same words.
constexpr family adapttotcombinednames{
    adapttotsettermethods, "SETSedControlAdaptTot: Invalid Total-load adaptation method name: ", "", true};

// Bed load has no coefficient method, so ALPHA and COEFF, which the total and suspended tables
// accept, are refused here. In exchange it alone offers depthdependentlength, which can also be
// given as DEPTHFACTOR or DEPTHFACT.
constexpr methodnames adaptbedmethods[] = {
    {adaptbed::none, "NONE", "NONE,OFF,"},
    {adaptbed::length, "LENGTH", "LENGTH"},
    {adaptbed::time, "TIME", "TIME"},
    {adaptbed::erosdepolength, "EROS_DEPO_LENGTH",
     "EROSDEPOLENGTH,EROSDEPO,EROSIONDEPOSITIONLENGTHS,EROSIONDEPOSITIONLENGTH"},
    {adaptbed::depthdependentlength, "DEPTH_DEPENDENT_LENGTH",
     "DEPTHDEPENDENTLENGTH,DEPTHDEPENDENT,DEPTHFACTOR,DEPTHFACT"}};
constexpr family adaptbednames{
    adaptbedmethods, "COMPUTESedControlAdaptBedMethodID: Invalid Bed-load Adaptation Method Name: ",
    "COMPUTESedControlAdaptBedMethodName: Invalid Adaptation Coefficient Method ID: "};

// The list for erosdepolength is close to that of the bed load but not equal: the plural
// EROSIONDEPOSITIONLENGTHS is accepted there and refused here.
constexpr methodnames adaptsusmethods[] = {
    {adaptsus::none, "NONE", "NONE,OFF,"},
    {adaptsus::length, "LENGTH", "LENGTH"},
    {adaptsus::time, "TIME", "TIME"},
    {adaptsus::coefficient, "COEFFICIENT", "ALPHA,COEFF,COEFFICIENT"},
    {adaptsus::erosdepolength, "EROS_DEPO_LENGTH", "EROSIONDEPOSITIONLENGTH,EROSDEPOLENGTH,EROSDEPO"},
    {adaptsus::armaninidisilvio, "ARMANINI_DISILVIO", "ARMANINIDISILVIO"},
    {adaptsus::lin, "LIN", "LIN"},
    {adaptsus::gallappatti, "GALLAPPATTI", "GALLAPPATTI"},
    {adaptsus::zhoulin, "ZHOU_LIN", "ZHOULIN"}};
constexpr family adaptsusnames{
    adaptsusmethods, "COMPUTESedControlAdaptSusMethodID: Invalid Suspended-load Adaptation Method Name: ",
    "COMPUTESedControlAdaptSusMethodName: Invalid Suspended-load Adaptation Method ID: "};

// The rows stand two to a line. RUBY is accepted as a variant of RUBEY, and the name given back is
// RUBEY in both cases.
constexpr methodnames fallvelgrainmethods[] = {
    {fallvelgrain::none, "NONE", "NONE,OFF,"},        {fallvelgrain::user, "USER", "USER"},
    {fallvelgrain::rubey, "RUBEY", "RUBY,RUBEY"},     {fallvelgrain::toffaleti, "TOFFALETI", "TOFFALETI"},
    {fallvelgrain::vanrijn, "VAN_RIJN", "VANRIJN"},   {fallvelgrain::report12, "REPORT12", "REPORT12"},
    {fallvelgrain::dietrich, "DIETRICH", "DIETRICH"}, {fallvelgrain::fair, "FAIR", "FAIR"},
    {fallvelgrain::soulsby, "SOULSBY", "SOULSBY"},    {fallvelgrain::wuwang, "WU_WANG", "WUWANG"},
    {fallvelgrain::zhang, "ZHANG", "ZHANG"},          {fallvelgrain::cheng, "CHENG", "CHENG"}};
constexpr family fallvelgrainnames{
    fallvelgrainmethods,
    "COMPUTESedControlFallVelocityGrainMethodID: Undefined Sediment Grain Fall Velocity Method Name: ",
    "COMPUTESedControlFallVelocityGrainMethodName: Unidentified Sediment Grain Fall Velocity Method ID: "};

// WUWANG also occurs in the grain table. The two rows have separate ids, fallvelgrain::wuwang and
// fallvelfloc::wuwang, so the family used for the lookup decides which fall velocity is being set.
constexpr methodnames fallvelflocmethods[] = {{fallvelfloc::none, "NONE", "NONE,"},
                                              {fallvelfloc::hwang, "HWANG", "HWANG"},
                                              {fallvelfloc::wuwang, "WU_WANG", "WUWANG"},
                                              {fallvelfloc::table, "TABLE", "TABLE"}};
constexpr family fallvelflocnames{
    fallvelflocmethods, "COMPUTESedControlFallVelFlocMethodID: Invalid Sediment Fall Velocity Method Name: ",
    "COMPUTESedControlFallVelFlocMethodName: Invalid Sediment Fall Velocity Method ID: "};

constexpr methodnames fallvelhindmethods[] = {
    {fallvelhind::none, "NONE", "NONE,OFF,"},
    {fallvelhind::richardsonzaki, "RICHARDSON_ZAKI", "RICHARDSONZAKI"},
    {fallvelhind::kumbhakar, "KUMBHAKAR", ""}};
constexpr family fallvelhindnames{
    fallvelhindmethods, "COMPUTESedControlFallVelHindMethodID: Invalid Sediment Fall Velocity Method Name: ",
    "COMPUTESedControlFallVelHindMethodName: Invalid Sediment Fall Velocity Method Name: "};

// Tells apart the bed-load velocity formulas that corfacbednames folds into one id. It knows fewer
// of them: FREDSOE or JULIEN is accepted there but has no row here.
constexpr methodnames bedloadvelmethods[] = {
    {bedloadvel::none, "NONE", "NONE"},
    {bedloadvel::current, "CURRENT", "CURRENT,C"},
    {bedloadvel::vanrijn, "VAN_RIJN", "VANRIJN,VR"},
    {bedloadvel::vanrijnwu, "VAN_RIJN_WU", "VANRIJNWU,VRW"},
    {bedloadvel::phillipssutherland, "PHILLIPS_SUTHERLAND", "PHILLIPSSUTHERLAND,PHILLIPS,PS"}};
// With both messages empty, neither findmethod nor findname reports a failure for this family. A
// caller has to check for the empty optional or the empty name itself.
constexpr family bedloadvelnames{bedloadvelmethods, "", ""};

// The bed, its forms and its roughness

constexpr methodnames drydensitybulkmethods[] = {{drydensitybulk::none, "NONE", "NONE,OFF,"},
                                                 {drydensitybulk::constant, "CONSTANT", "CONSTANT"},
                                                 {drydensitybulk::variable, "VARIABLE", "VARIABLE"}};
constexpr family drydensitybulknames{
    drydensitybulkmethods, "COMPUTESedControlDryDensityBulkMethodID: Invalid Bulk Dry Density Method Name: ",
    "COMPUTESedControlDryDensityMethodName: Invalid Dry Density Method ID: "};

// Narrower than drydensitybulkmethods, since OFF is accepted there and not here. The middle column
// is empty, so names for these ids come from drydensitybulknames.
constexpr methodnames drydensitysettermethods[] = {{drydensitybulk::none, "", "NONE"},
                                                   {drydensitybulk::constant, "", "CONSTANT"},
                                                   {drydensitybulk::variable, "", "VARIABLE"}};
constexpr family drydensitysetternames{
    drydensitysettermethods, "SETSedControlDryDensityMethodName: Invalid Dry Density Method Name: ", ""};

// The deposited dry density has separate ids for noncohesive, cohesive and mixed sediment. COLBY
// occurs in all three tables, so the family has to match the kind of sediment.
constexpr methodnames drydensitydepononcohmethods[] = {{drydensitydepononcoh::none, "NONE", "NONE,OFF,"},
                                                       {drydensitydepononcoh::colby, "COLBY", "COLBY"},
                                                       {drydensitydepononcoh::wooster, "WOOSTER", "WOOSTER"},
                                                       {drydensitydepononcoh::wu, "WU", "WU"}};
constexpr family drydensitydepononcohnames{
    drydensitydepononcohmethods,
    "COMPUTESedControlDryDensityDepoNoncohMethodID: Invalid Dry Density Method Name: ",
    "COMPUTESedControlDryDensityDepoNoncohMethodName: Invalid Bulk Dry Density Method ID: "};

// Of the noncohesive methods, colby alone is offered for cohesive sediment; WOOSTER and WU are
// refused.
constexpr methodnames drydensitydepocohmethods[] = {{drydensitydepocoh::none, "NONE", "NONE,OFF,"},
                                                    {drydensitydepocoh::colby, "COLBY", "COLBY"}};
constexpr family drydensitydepocohnames{
    drydensitydepocohmethods, "COMPUTESedControlDryDensityDepoCohMethodID: Invalid Dry Density Method Name: ",
    "COMPUTESedControlDryDensityDepoCohMethodName: Invalid Bulk Dry Density Method ID: "};

// Offers colby and wu but not wooster, and accepts NONE without the OFF that the other two
// deposition tables allow.
constexpr methodnames drydensitydepomixedmethods[] = {{drydensitydepomixed::none, "NONE", "NONE"},
                                                      {drydensitydepomixed::colby, "COLBY", "COLBY"},
                                                      {drydensitydepomixed::wu, "WU", "WU"}};
constexpr family drydensitydepomixednames{
    drydensitydepomixedmethods,
    "COMPUTESedControlDryDensityDepoMixedMethodID: Invalid Bulk Dry Density Method Name: ",
    "COMPUTESedControlDryDensityDepoMixedMethodName: Invalid Bulk Dry Density Method ID: "};

constexpr methodnames bedsortingmethods[] = {{bedsorting::none, "NONE", "NONE,OFF,"},
                                             {bedsorting::activelayer, "ACTIVE_LAYER", "ACTIVELAYER"}};
constexpr family bedsortingnames{bedsortingmethods,
                                 "COMPUTESedControlBedSortingMethodID: Invalid Bed Sorting Method Name: ",
                                 "COMPUTESedControlBedSortingMethodName: Invalid Bed Sorting Method ID: "};

// Repeats the ids of bedsortingmethods without names to give back, so a new sorting method has to
// be added to both tables to be accepted by both families.
constexpr methodnames bedsortingsettermethods[] = {{bedsorting::none, "", "NONE,OFF"},
                                                   {bedsorting::activelayer, "", "ACTIVELAYER"}};
constexpr family bedsortingsetternames{
    bedsortingsettermethods, "SETSedControlBedSortingMethodName: Invalid Bed Sorting Method Name: ", ""};

// The name given back and the accepted spelling differ by more than underscores here: D90 is read,
// and X_D90 is given back.
constexpr methodnames activelayermethods[] = {{activelayer::none, "NONE", "NONE,OFF"},
                                              {activelayer::constant, "CONSTANT", "CONSTANT"},
                                              {activelayer::d90, "X_D90", "D90"},
                                              {activelayer::d90bedform, "X_D90_BEDFORM", "D90BEDFORM"}};
// The message for a bad id is empty, so findname returns an empty name for an unknown id without a
// report, although this table does hold names.
constexpr family activelayernames{
    activelayermethods,
    "COMPUTESedControlActiveLayerThicknessMethodID: Invalid Active Layer Thickness Method Name: ", ""};

// Ripples and dunes have separate ids even where the words agree: YALIN gives ripple::yalin here
// and dune::yalin in the next table.
constexpr methodnames ripplemethods[] = {
    {ripple::none, "NONE", "NONE,"},
    {ripple::baas, "BAAS", "BAAS"},
    {ripple::raudkivi, "RAUDKIVI", "RAUDKIVI"},
    {ripple::soulsby, "SOULSBY", "SOULSBY"},
    {ripple::soulsbywhitehouse, "SOULSBY_WHITEHOUSE", "SOULSBYWHITEHOUSE"},
    {ripple::yalin, "YALIN", "YALIN"}};
constexpr family ripplenames{ripplemethods, "COMPUTESedControlRippleMethodID: Invalid Ripple Method Name: ",
                             "COMPUTESedControlRippleMethodName: Invalid Ripple Method ID: "};

constexpr methodnames dunemethods[] = {{dune::none, "NONE", "NONE,"},
                                       {dune::karim, "KARIM", "KARIM"},
                                       {dune::vanrijn, "VAN_RIJN", "VANRIJN"},
                                       {dune::yalin, "YALIN", "YALIN"},
                                       {dune::allen, "ALLEN", "ALLEN"}};
constexpr family dunenames{dunemethods, "COMPUTESedControlDuneMethodID: Invalid Dune Method Name: ",
                           "COMPUTESedControlDuneMethodName: Invalid Dune Method ID: "};

// Two sources of a Manning value are kept apart: FLOWMANNING or FLOW gives roughtotal::flow, while
// SEDMANNING, SED or a plain MANNING gives roughtotal::manning. There is no row for none, so NONE
// is refused, but UNASSIGNED can be both read and given back.
constexpr methodnames roughtotalmethods[] = {
    {roughtotal::unassigned, "UNASSIGNED", "UNASSIGNED"},
    {roughtotal::flow, "FLOW", "FLOWMANNING,FLOW"},
    {roughtotal::manning, "MANNING", "SEDMANNING,SEDIMENT,SED,MANNING,MANNINGS"},
    {roughtotal::brownlie, "BROWNLIE", "BROWNLIE"},
    {roughtotal::vanrijn, "VAN_RIJN", "VANRIJN"},
    {roughtotal::karim, "KARIM", "KARIM"},
    {roughtotal::einstein, "EINSTEIN", "EINSTEIN"},
    {roughtotal::engelund, "ENGELUND", "ENGELUND"},
    {roughtotal::wuwang, "WU_WANG", "WUWANG"},
    {roughtotal::grain, "GRAIN", "GRAIN"}};
constexpr family roughtotalnames{
    roughtotalmethods, "COMPUTESedControlRoughTotalMethodID: Invalid Total Roughness Method Name: ",
    "COMPUTESedControlRoughTotalMethodName: Invalid Total Roughness Method ID: "};

// Unlike the total roughness, this choice does accept NONE. Its unassigned row can be read but has
// an empty name, so the id has nothing to give back, whereas roughtotal::unassigned gives
// UNASSIGNED.
constexpr methodnames roughgrainmethods[] = {
    {roughgrain::unassigned, "", "UNASSIGNED"},
    {roughgrain::none, "NONE", "NONE"},
    {roughgrain::flow, "FLOW", "FLOW"},
    {roughgrain::manning, "MANNING", "MANNING"},
    {roughgrain::limerinos, "LIMERINOS", "LIMERINOS"},
    {roughgrain::kamphius, "KAMPHIUS", "KAMPHIUS"},
    {roughgrain::vanrijn, "VAN_RIJN", "VANRIJN,VR"},
    {roughgrain::meyerpetermuller, "MEYER_PETER_MULLER", "MEYERPETERMULLER,MPM,MEYERPETERANDMULLER"},
    {roughgrain::liliu, "LI_LIU", "LILIU,LL"},
    {roughgrain::laursencopeland, "LAURSEN_COPELAND", "LAURSENCOPELAND,LC"},
    {roughgrain::strickler, "STRICKLER", "STRICKLER"},
    {roughgrain::schlichting, "SCHLICHTING", "SCHLICHTING"},
    {roughgrain::toffaleti, "TOFFALETI", "TOFFALETTI,TOFFALETI"},
    {roughgrain::karim, "KARIM", "KARIM"},
    {roughgrain::wilcock, "WILCOCK", "WILCOCK"}};
constexpr family roughgrainnames{
    roughgrainmethods, "COMPUTESedControlRoughGrainMethodID: Invalid Grain Roughness Method Name: ",
    "COMPUTESedControlRoughGrainMethodName: Invalid Grain Roughness Method ID: "};

// Here unassigned and none are separate states with names of their own, so a choice not yet made
// can be told from one that was switched off.
constexpr methodnames roughtransportmethods[] = {
    {roughtransport::unassigned, "UNASSIGNED", "UNASSIGNED"},
    {roughtransport::none, "NONE", "NONE"},
    {roughtransport::wilson, "WILSON", "WILSON"},
    {roughtransport::wibergrubin, "WIBERG_RUBIN", "WIBERGRUBIN,WIBERG"}};
constexpr family roughtransportnames{
    roughtransportmethods, "COMPUTESedControlRoughTransportMethodID: Invalid Transport Roughness Method ID: ",
    "COMPUTESedControlRoughTransportMethodName: Invalid Transport Roughness Method Name: "};

// The year matters for van Rijn: VANRIJN, VR and VANRIJN1993 give roughripple::vanrijn, and
// VANRIJN2007 has to be written in full to get roughripple::vanrijn2007.
constexpr methodnames roughripplemethods[] = {{roughripple::unassigned, "UNASSIGNED", "UNASSIGNED"},
                                              {roughripple::none, "NONE", "NONE"},
                                              {roughripple::grantmadsen, "GRANT_MADSEN", "GRANTMADSEN,GM"},
                                              {roughripple::soulsby, "SOULSBY", "SOULSBY"},
                                              {roughripple::vanrijn, "VAN_RIJN", "VANRIJN1993,VANRIJN,VR"},
                                              {roughripple::vanrijn2007, "VAN_RIJN_2007", "VANRIJN2007"}};
constexpr family roughripplenames{
    roughripplemethods, "COMPTUESedControlRoughRippleMethodID: Invalid Ripple Roughness Method Name: ",
    "COMPUTESedControlRoughRippleMethodName: Invalid Ripple Roughness Method ID: "};

// Plain VANRIJN and VR mean the 2007 method here, the one van Rijn method in this table. In the
// ripple table the same words lead to roughripple::vanrijn, so the lists must not be copied from
// one to the other.
constexpr methodnames roughmegaripplemethods[] = {
    {roughmegaripple::unassigned, "UNASSIGNED", ""},
    {roughmegaripple::none, "NONE", "NONE"},
    {roughmegaripple::vanrijn2007, "VAN_RIJN_2007", "VANRIJN2007,VANRIJN,VR"}};
constexpr family roughmegaripplenames{
    roughmegaripplemethods,
    "COMPTUESedControlRoughMegaRippleMethodID: Invalid Ripple Roughness Method Name: ",
    "COMPUTESedControlRoughMegaRippleMethodName: Invalid Ripple Roughness Method ID: "};

// VANRIJN carries no year here, in either the spelling or the name given back, as the table has
// one van Rijn method.
constexpr methodnames roughdunemethods[] = {{roughdune::unassigned, "UNASSIGNED", "UNASSIGNED"},
                                            {roughdune::none, "NONE", "NONE,"},
                                            {roughdune::vanrijn, "VAN_RIJN", "VANRIJN,VR"},
                                            {roughdune::yalin, "YALIN", "YALIN"}};
constexpr family roughdunenames{roughdunemethods,
                                "COMPUTESedControlRoughDuneMethodID: Invalid Dune Roughness Method Name: ",
                                "COMPUTESedControlRoughDuneMethodName: Invalid Dune Roughness Method ID: "};

} // namespace surface::sedcontrolmodule
