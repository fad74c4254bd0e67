// What callers tell the settings of a sediment region, in the record's own units. A setter of one number
// ignores a value that is not finite.
#pragma once

#include "Common/src/Setters.h"
#include "Sediment/src/Setup/SedControlNames.h"
#include "Sediment/src/Setup/SedGrains.h"

#include <cstdint>
#include <initializer_list>

namespace surface::sedcontrolmodule {

// Ignores a value that isn't between `above` and `below`. Any other is held to `least` and `most`, scaled and
// stored, and chooses the method that needs it.
struct setvalue {
  // The bounds above and below decide whether a value counts, least and most what is stored of it.
  // With above at 0 a value of -2 is ignored; with least at 0 it is stored as 0.
  double sedcontroltype::*field;
  // All four are in the caller's unit, before factor is applied. The defaults leave out NaN and
  // the infinities.
  double above = -largestnumber, below = largestnumber, least = -largestnumber, most = largestnumber;
  // Null for a setter that stores a number and leaves the choice of method alone. Otherwise id is
  // written to this field once the value has been accepted.
  int sedcontroltype::*method = nullptr;
  int id = 0;
  // Multiplies the clamped value, so the stored unit may differ from that of the bounds.
  double factor = 1;
  // The comparisons are strict, and false for NaN, so a value equal to a bound is refused like one
  // beyond it.
  constexpr bool accepts(double value) const { return value > above && value < below; }
  void operator()(sedcontroltype& sedcontrol, double value) const;
};
// A tiny negative is taken as 0: -5e-7 lies above -1e-6 and is then clamped to 0, whereas -0.1 is
// ignored. 1e6 itself is refused.
constexpr setvalue scalefactor(double sedcontroltype::*field) { return {field, -1e-6, 1e6, 0}; }
// Zero is ignored as well, and the field then keeps its earlier value.
constexpr setvalue positive(double sedcontroltype::*field) { return {field, 0}; }
// Moves a finite value that is out of range to the nearer bound and stores it, where positive
// would ignore it. With 0 and 1 as bounds, 1.5 is stored as 1.
constexpr setvalue clamped(double sedcontroltype::*field, double least, double most = largestnumber)
{
  return {.field = field, .least = least, .most = most};
}
// Works on a copy, so a setter built by positive, clamped or braces gains a method and keeps its
// bounds. When the value is refused, the method isn't chosen either.
constexpr setvalue choosing(int sedcontroltype::*method, int id, setvalue setter)
{
  setter.method = method;
  setter.id = id;
  return setter;
}

// Takes the identifiers of a set. At any other the process ends, if there is a message for it.
struct setid {
  int sedcontroltype::*field;
  std::uint32_t accepted; // a bit for each identifier from -1 up
  // Left empty, an identifier outside the set is ignored and the field keeps its method. Several
  // setters below rely on this default.
  std::string_view message = {};
  void operator()(sedcontroltype& sedcontrol, int methodid) const;
};
// Sets the bits first + 1 to last + 1 as the difference of two powers of 2. between(0, 2) is 16 -
// 2 = 14, binary 1110, for the identifiers 0, 1 and 2. first must be at least -1 and last at most
// 29, or a shift leaves the 32 bits.
constexpr std::uint32_t between(int first, int last) { return (1u << (last + 2)) - (1u << (first + 1)); }
// Bit id + 1 stands for id, so among({-1, 1}) is 1 + 4 = 5. Identifiers may run from -1 to 30. In
// a constant expression one outside that range fails to compile; setid tests a number given at run
// time before it calls this.
constexpr std::uint32_t among(std::initializer_list<int> ids)
{
  std::uint32_t bits = 0;
  for (const int id : ids) bits |= 1u << (id + 1);
  return bits;
}

// The family and the field are template arguments, so an object holds no data. Where findmethod
// returns no value, the field keeps its method. What it finds isn't held against the set of the
// setid for the same field, so the family decides which methods a name can choose.
template <const family& names, int sedcontroltype::*field>
struct setname {
  void operator()(sedcontroltype& sedcontrol, std::string_view methodname) const
  {
    sedcontrol.*field = findmethod(names, methodname).value_or(sedcontrol.*field);
  }
};
// Sets a method by its name; a blank one changes nothing.
template <const family& names, int sedcontroltype::*field>
struct setgivenname {
  // The test comes before the search, so what the family makes of a blank name has no bearing
  // here.
  void operator()(sedcontroltype& sedcontrol, std::string_view methodname) const
  {
    if (!trimmed(methodname).empty()) setname<names, field>()(sedcontrol, methodname);
  }
};

// Coefficients by class; giving them chooses the method GRAIN. One value for all must lie above 0.
struct setconst {
  Array1<double> sedcontroltype::*values;
  // Written whenever a value or a list is accepted, so that the coefficients and the method change
  // together.
  int sedcontroltype::*method;
  // Exclusive, and tested for a single value; setgrain doesn't look at it.
  double below = largestnumber;
  void operator()(sedcontroltype& sedcontrol, double value) const;
};
// A list without a positive entry changes nothing. Any other needs an entry for each class.
struct setgrain {
  // Lends the array and the method field of the same coefficient, so both setters write to one
  // place. The object referred to must outlive this one; those below are constants at namespace
  // scope and do.
  const setconst& coefficient;
  // Heads the messages about a wrong length or a forbidden entry.
  std::string_view name;
  bool isdivisor = false; // every entry must be positive; otherwise a negative one counts as 0
  void operator()(sedcontroltype& sedcontrol, View1<const double> values) const;
};

// Transport model and time. The switches of the loads follow at the next update.

inline constexpr setid setsedcontroltransportmodelid{
    &sedcontroltype::sedtranmodel, between(tranmodel::total, tranmodel::bedsuspended),
    "SETSedControlTransportModelID: Invalid Transport Model ID: "};
inline constexpr setname<tranmodelnames, &sedcontroltype::sedtranmodel> setsedcontroltransportmodelname;
// Zero and negative values pass, as for the period length; the default bounds keep out what isn't
// finite.
inline constexpr setvalue setsedcontroltimestep{&sedcontroltype::dtstep};
inline constexpr setvalue setsedcontrolperiodlength{&sedcontroltype::periodlength};
void setsedcontrolperiodmultiplier(sedcontroltype& sedcontrol, int periodmultiplier);
// A transportcontrol::steptype; other numbers are ignored.
void setsedcontrolinittype(sedcontroltype& sedcontrol, int inittype);

// Iterations and bounds

void setsedcontrolminouteriterations(sedcontroltype& sedcontrol, int minouteriter);
// Goes to the transport records of all the loads whatever the model, so it may be called before or
// after the model is chosen.
void setsedcontrolmaxouteriterations(sedcontroltype& sedcontrol, int maxouteriter);
// This tolerance and the next are kept in the settings and in each load's transport record.
// Setting one in a single record alone would make them disagree.
void setsedcontrolouterconccormaxabstol(sedcontroltype& sedcontrol, double tolconccormaxabs);
void setsedcontrolouterconccorrmstol(sedcontroltype& sedcontrol, double tolconccorrms);
// A zero or negative tolerance becomes 1e-20, so the stored one stays positive.
inline constexpr setvalue setsedcontrolmaxerrorgrainfractions = clamped(&sedcontroltype::tolfracgrain, 1e-20);
// Total, bed and suspended load have separate bounds; setting one leaves the other two as they
// are.
void setsedcontrolmaxconctot(sedcontroltype& sedcontrol, double maxconctot);
void setsedcontrolmaxconcbed(sedcontroltype& sedcontrol, double maxconcbed);
void setsedcontrolmaxconcsus(sedcontroltype& sedcontrol, double maxconcsus);

// A scale of 0 is stored, and one of 1e6 or more is ignored and leaves the earlier scale. The four
// below follow the same rule.
inline constexpr setvalue setsedcontrolscaletot = scalefactor(&sedcontroltype::scaletot);
inline constexpr setvalue setsedcontrolscalebed = scalefactor(&sedcontroltype::scalebed);
inline constexpr setvalue setsedcontrolscalesus = scalefactor(&sedcontroltype::scalesus);
inline constexpr setvalue setsedcontrolscalemorph = scalefactor(&sedcontroltype::scalemorph);
inline constexpr setvalue setsedcontrolscalemobility = scalefactor(&sedcontroltype::scalemobility);

// Bed change and layers

inline constexpr fieldsetter<&sedcontroltype::updatebedelevation> setsedcontrolupdatebedelevation;
inline constexpr fieldsetter<&sedcontroltype::updatebedgradation> setsedcontrolupdatebedgradation;
inline constexpr fieldsetter<&sedcontroltype::depthchangeconccorr> setsedcontroldepthchangeconccorr;
// Writes the switch without the coefficient. setsedcontrolcoeffbedslopebase writes both, so a call
// of it afterwards overrides the choice made here.
inline constexpr fieldsetter<&sedcontroltype::calcbedslopeterm> setsedcontrolcalcbedslopeterm;
// Switches the term on or off.
void setsedcontrolcoeffbedslopebase(sedcontroltype& sedcontrol, double coeffbedslopebase);
// Can switch avalanching off, as can the relaxation factor, but neither switches it on.
void setsedcontrolavalanchemaxiterations(sedcontroltype& sedcontrol, int num);
void setsedcontrolavalancherelaxationfactor(sedcontroltype& sedcontrol, double relax);

// Has a message, so an identifier outside none to activelayer ends the process instead of being
// ignored.
inline constexpr setid setsedcontrolbedsortingmethodid{
    &sedcontroltype::bedsortingmethodid, between(bedsorting::none, bedsorting::activelayer),
    "SETSedControlBedSortingMethodID: Invalid Bed Sorting Method ID: "};
inline constexpr setname<bedsortingsetternames, &sedcontroltype::bedsortingmethodid>
    setsedcontrolbedsortingmethodname;
// Has no message: an identifier outside the set leaves the present method in place, where the bed
// sorting above would end the process.
inline constexpr setid setsedcontrolactivelayerthicknessmethodid{
    &sedcontroltype::activelayerthicknessmethodid, between(activelayer::constant, activelayer::d90bedform)};
inline constexpr setname<activelayernames, &sedcontroltype::activelayerthicknessmethodid>
    setsedcontrolactivelayerthicknessmethodname;
// A thickness above 0 is stored and makes the constant method the chosen one, whichever was set
// before. 0 or less changes neither.
inline constexpr setvalue setsedcontrolactivelayerthicknessconst =
    choosing(&sedcontroltype::activelayerthicknessmethodid, activelayer::constant,
             positive(&sedcontroltype::db1const));
// These limits refuse and don't clamp: 1e-6, 10 and anything beyond them leave db1min as it was.
inline constexpr setvalue setsedcontrolactivelayerthicknessmin{
    .field = &sedcontroltype::db1min, .above = 1e-6, .below = 10};
// Not compared with db1min, so the caller has to keep the two in order.
inline constexpr setvalue setsedcontrolactivelayerthicknessmax = positive(&sedcontroltype::db1max);
// A negative factor is stored as 0, not ignored like the thicknesses around it.
inline constexpr setvalue setsedcontrolbedlayerthicknessd90factor = clamped(&sedcontroltype::f1d90, 0);
// The minimum, maximum and initial thickness are tested for being above 0 but not against one
// another, so they can be given in any order.
inline constexpr setvalue setsedcontrolbedlayerthicknessmin = positive(&sedcontroltype::dbmin);
inline constexpr setvalue setsedcontrolbedlayerthicknessmax = positive(&sedcontroltype::dbmax);
inline constexpr setvalue setsedcontrolbedlayerthicknessini = positive(&sedcontroltype::dbini);
// 1.2 is stored as 1 and -0.3 as 0.
inline constexpr setvalue setsedcontroldepositionexchangeparameter =
    clamped(&sedcontroltype::depoexchparam, 0, 1);

// Erosion and deposition

inline constexpr fieldsetter<&sedcontroltype::erostotwetnoncohmethodid> setsedcontrolerostotwetnoncohmethodid;
// A blank name leaves the method alone. The name of the dry method further down goes through a
// plain setname, which searches for a blank name too.
inline constexpr setgivenname<erosnames, &sedcontroltype::erostotwetnoncohmethodid>
    setsedcontrolerostotwetnoncohmethodname;
inline constexpr fieldsetter<&sedcontroltype::depototwetnoncohmethodid> setsedcontroldepototwetnoncohmethodid;
inline constexpr setgivenname<depononcohnames, &sedcontroltype::depototwetnoncohmethodid>
    setsedcontroldepototwetnoncohmethodname;
// Overwrites what the separate setters of erosion and deposition chose, so a method for one of
// them alone must be set after this call.
void setsedcontrolerosdepototwetnoncohmethodid(sedcontroltype& sedcontrol, int methodid);
void setsedcontrolerosdepototwetnoncohmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
// Takes two identifiers, none and limited; at any other the process ends.
inline constexpr setid setsedcontrolerostotwetnoncohmixedmethodid{
    &sedcontroltype::erostotwetnoncohmixedmethodid, among({erosmixed::none, erosmixed::limited}),
    "SETSedControlErosTotWetNoncohMixedMethodID: Invalid Erosion Noncohesive-Mixed Method ID: "};
inline constexpr setgivenname<erosmixednames, &sedcontroltype::erostotwetnoncohmixedmethodid>
    setsedcontrolerostotwetnoncohmixedmethodname;
inline constexpr fieldsetter<&sedcontroltype::erostotdrymethodid> setsedcontrolerostotdrymethodid;
// The erosion names serve the wet and the dry method alike, but the two methods are kept in
// separate fields.
inline constexpr setname<erosnames, &sedcontroltype::erostotdrymethodid> setsedcontrolerostotdrymethodname;
// Negative values are stored as 0.
inline constexpr setvalue setsedcontrolexpenrichment = clamped(&sedcontroltype::expenrichment, 0);
// Of cohesive and noncohesive beds alike.
void setsedcontrolerosratetotconst(sedcontroltype& sedcontrol, double erosratetotconst);

// The setters of the cohesive methods below write this switch as well, so this one has to come
// after them if it is to have the last word.
inline constexpr fieldsetter<&sedcontroltype::calccohesives> setsedcontrolcalccohesives;
// A method switches the cohesives on; no erosion switches them off.
void setsedcontrolerostotwetcohmethodid(sedcontroltype& sedcontrol, int methodid);
// Goes through the setter by identifier, so a name also sets the switch of the cohesives and must
// yield one of the identifiers accepted there.
void setsedcontrolerostotwetcohmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
// Takes any identifier, as no set is tested. Called after erosion none, a deposition method
// switches the cohesives on again.
void setsedcontroldepototwetcohmethodid(sedcontroltype& sedcontrol, int methodid);
void setsedcontroldepototwetcohmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
// Of two names the first is that of the deposition.
void setsedcontrolerosdepototwetcohmethodname(sedcontroltype& sedcontrol,
                                              std::string_view erosdepomethodname);
// Chooses Krone's method, or Winterwerp's for a shear of next to nothing.
void setsedcontrolcohesivecriticalsheardeposition(sedcontroltype& sedcontrol, double shearcritdepo);

inline constexpr setid setsedcontrolerossubcellmethodid{
    &sedcontroltype::erossubcellmethodid, between(erossubcell::none, erossubcell::fullsubgrid),
    "SETSedControlErosSubcellMethodID: Undefined Subcell erosion method ID: "};
inline constexpr setname<erossubcellnames, &sedcontroltype::erossubcellmethodid>
    setsedcontrolerossubcellmethodname;
// Erosion and deposition in subcells are chosen apart, each with its own set and message; setting
// one doesn't bring the other into line.
inline constexpr setid setsedcontroldeposubcellmethodid{
    &sedcontroltype::deposubcellmethodid, between(deposubcell::none, deposubcell::capacityweighted),
    "SETSedControlDepoSubcellMethodID: Undefined Subcell deposition method ID: "};
inline constexpr setname<deposubcellnames, &sedcontroltype::deposubcellmethodid>
    setsedcontroldeposubcellmethodname;

// Dry density

inline constexpr setid setsedcontroldrydensitymethodid{
    &sedcontroltype::drydensitymethodid, between(drydensitybulk::none, drydensitybulk::variable),
    "SETSedControlDryDensityMethodID: Invalid Dry Density Method Name: "};
inline constexpr setname<drydensitysetternames, &sedcontroltype::drydensitymethodid>
    setsedcontroldrydensitymethodname;
// No message here or for the cohesive, mixed and critical shear methods that follow, so an
// identifier outside the set leaves the method as it was.
inline constexpr setid setsedcontroldrydensitydepononcohmethodid{
    &sedcontroltype::drydensitydepononcohmethodid,
    between(drydensitydepononcoh::none, drydensitydepononcoh::wu)};
inline constexpr setname<drydensitydepononcohnames, &sedcontroltype::drydensitydepononcohmethodid>
    setsedcontroldrydensitydepononcohmethodname;
inline constexpr setid setsedcontroldrydensitydepocohmethodid{
    &sedcontroltype::drydensitydepocohmethodid, between(drydensitydepocoh::none, drydensitydepocoh::colby)};
inline constexpr setname<drydensitydepocohnames, &sedcontroltype::drydensitydepocohmethodid>
    setsedcontroldrydensitydepocohmethodname;
inline constexpr setid setsedcontroldrydensitydepomixedmethodid{
    &sedcontroltype::drydensitydepomixedmethodid,
    between(drydensitydepomixed::none, drydensitydepomixed::wu)};
inline constexpr setname<drydensitydepomixednames, &sedcontroltype::drydensitydepomixedmethodid>
    setsedcontroldrydensitydepomixedmethodname;
inline constexpr setid setsedcontrolcritsheardrydensitymethodid{
    &sedcontroltype::critsheardrydensitymethodid,
    between(critsheardrydensity::none, critsheardrydensity::nicholson)};
inline constexpr setname<critsheardrydensitynames, &sedcontroltype::critsheardrydensitymethodid>
    setsedcontrolcritsheardrydensitymethodname;
// Ages and dry densities, row by row. Switches consolidation on.
void setsedcontrolconsolidationtable(sedcontroltype& sedcontrol, View1<const double> consoltimes,
                                     View1<const double> consoldrydensities);

// Transport potential

inline constexpr std::uint32_t tranpotformulas =
    between(tranpot::none, tranpot::vanrijn) | between(tranpot::yalin, tranpot::wu);
// The bit of unassigned is added to the formulas, so a wet formula can be withdrawn.
// tranpotformulas itself joins two stretches, none to vanrijn and yalin to wu; a number between
// them is refused.
inline constexpr setid setsedcontroltranpottotwetmethodid{
    &sedcontroltype::tranpottotwetmethodid, among({tranpot::unassigned}) | tranpotformulas,
    "SETSedControlTranPotTotWetMethodID: Invalid Transport Potential Formula: "};
inline constexpr setname<tranpotnames, &sedcontroltype::tranpottotwetmethodid>
    setsedcontroltranpottotwetmethodname;
// Takes the bare formulas, without adding unassigned as the wet setter does.
inline constexpr setid setsedcontroltranpottotrillmethodid{
    &sedcontroltype::tranpottotrillmethodid, tranpotformulas,
    "SETSedControlTranPotTotRillMethodID: Invalid Transport Potential Formula: "};
// Writes tranpottotrillmethodid, the same field as the rill setter above, so the later of the two
// calls counts.
inline constexpr setname<tranpotnames, &sedcontroltype::tranpottotrillmethodid>
    setsedcontroltranpottotdrynoncohmethodname;
// Clamped and not ignored when out of range: 12 is stored as 10.
inline constexpr setvalue setsedcontrollaursencoefficient = clamped(&sedcontroltype::coefflc, 0, 10);
// The lower bound is 0.01 and not 0, so a zero or negative exponent still leaves a positive one.
inline constexpr setvalue setsedcontrollaursenexponent = clamped(&sedcontroltype::explc, 0.01, 10);
inline constexpr setid setsedcontrolfractionsuspendedmethodid{
    &sedcontroltype::fracsusmethodid, between(fracsus::none, fracsus::transport),
    "SETSedControlFractionSuspendedMethodID: Invalid Fraction of Suspended Sediments Method ID: "};
inline constexpr setname<fracsusnames, &sedcontroltype::fracsusmethodid>
    setsedcontrolfractionsuspendedmethodname;

// Incipient motion, hiding and exposure

inline constexpr setid setsedcontrolincipientmotionnoncohmethodid{
    &sedcontroltype::incipmotionnoncohmethodid, between(incipmotion::shields, incipmotion::qin),
    "SETSedControlIncipientMotionNonCohMethodID: Invalid Incipient Method ID: "};
// setsedcontrolincipientmotion calls this first and then reads the field to see which table the
// user's values belong in.
inline constexpr setname<incipmotionnames, &sedcontroltype::incipmotionnoncohmethodid>
    setsedcontrolincipientmotionnoncohmethodname;
inline constexpr setid setsedcontrolincipientmotionmixedmethodid{
    &sedcontroltype::incipmotionmixedmethodid, between(incipmotionmixed::none, incipmotionmixed::wu),
    "SETSedControlIncipientMotionMixedMethodID: Invalid Method ID: "};
inline constexpr setname<incipmotionmixednames, &sedcontroltype::incipmotionmixedmethodid>
    setsedcontrolincipientmotionmixedmethodname;
// 0 and negative values are ignored, also when they come through setsedcontrolincipientmotion, so
// passing 0 there keeps the stored bound. The order of minimum and maximum isn't tested.
inline constexpr setvalue setsedcontrolcohesivefractionmin = positive(&sedcontroltype::fraccohmin);
inline constexpr setvalue setsedcontrolcohesivefractionmax = positive(&sedcontroltype::fraccohmax);
inline constexpr setid setsedcontrolincipientmotionslopemethodid{
    &sedcontroltype::incipmotionslopemethodid, between(incipmotionslope::none, incipmotionslope::dey),
    "SETSedControlIncipientMotionSlopeMethodID: Invalid ID for incipient motion slope correction: "};
inline constexpr setname<incipmotionslopesetternames, &sedcontroltype::incipmotionslopemethodid>
    setsedcontrolincipientmotionslopemethodname;
// The user's values are Shields numbers or shears, as the method says; other methods don't take them.
void setsedcontrolincipientmotion(sedcontroltype& sedcontrol, std::string_view incipmotionnoncohmethodname,
                                  View1<const double> incipmotionuser,
                                  std::string_view incipmotionmixedmethodname, double fraccohmin,
                                  double fraccohmax);
// Chooses no method.
void setsedcontrolincipientmotionshear(sedcontroltype& sedcontrol, View1<const double> taucruser);

// The stretch starts at unassigned, so a method chosen before can be withdrawn by its identifier.
inline constexpr setid setsedcontrolhidingexposuremethodid{
    &sedcontroltype::hidexpmethodid, between(hidexp::unassigned, hidexp::wilcockcrowe),
    "SETSedControlHidingExposureMethodID: Invalid Hiding and Exposure Method ID: "};
inline constexpr setname<hidexpnames, &sedcontroltype::hidexpmethodid> setsedcontrolhidingexposuremethodname;
// Any finite value is stored, negative ones included, and no method is chosen with it.
inline constexpr setvalue setsedcontrolhidingexposureexponent{&sedcontroltype::cmhidexp};

// Roughness and bedforms

inline constexpr setid setsedcontrolroughtotalmethodid{
    &sedcontroltype::roughtotalmethodid,
    among({roughtotal::unassigned, roughtotal::flow, roughtotal::manning, roughtotal::brownlie,
           roughtotal::vanrijn, roughtotal::karim, roughtotal::einstein, roughtotal::engelund,
           roughtotal::wuwang, roughtotal::grain}),
    "SETSedControlRoughTotalMethodID: Invalid Total Roughness Method ID: "};
inline constexpr setname<roughtotalnames, &sedcontroltype::roughtotalmethodid>
    setsedcontrolroughtotalmethodname;
// Held to 0 and above, like the other roughness scales below; a scale chooses no method.
inline constexpr setvalue setsedcontrolroughtotalscalefactor = clamped(&sedcontroltype::roughscaletotal, 0);
// A value above 0 also chooses the Manning method for the total roughness. Choosing another method
// afterwards keeps the constant stored.
inline constexpr setvalue setsedcontrolmanningtotalconst = choosing(
    &sedcontroltype::roughtotalmethodid, roughtotal::manning, positive(&sedcontroltype::manningtotalconst));
// Two stretches joined by a bitwise or: identifiers after none and before limerinos are refused
// with the message.
inline constexpr setid setsedcontrolroughgrainmethodid{
    &sedcontroltype::roughgrainmethodid,
    between(roughgrain::unassigned, roughgrain::none) | between(roughgrain::limerinos, roughgrain::wilcock),
    "SETSedControlRoughGrainMethodID: Invalid Grain Roughness Method ID: "};
inline constexpr setname<roughgrainnames, &sedcontroltype::roughgrainmethodid>
    setsedcontrolroughgrainmethodname;
inline constexpr setvalue setsedcontrolroughgrainscalefactor = clamped(&sedcontroltype::roughscalegrain, 0);
// Writes roughgrain::manning straight into the method field; the set of the setid above isn't
// consulted.
inline constexpr setvalue setsedcontrolmanninggrainconst = choosing(
    &sedcontroltype::roughgrainmethodid, roughgrain::manning, positive(&sedcontroltype::manninggrainconst));
inline constexpr setid setsedcontrolroughtransportmethodid{
    &sedcontroltype::roughtransportmethodid, between(roughtransport::unassigned, roughtransport::wibergrubin),
    "SETSedControlRoughTransportMethodID: Invalid Transport Roughness Method ID: "};
inline constexpr setname<roughtransportnames, &sedcontroltype::roughtransportmethodid>
    setsedcontrolroughtransportmethodname;
inline constexpr setvalue setsedcontrolroughtransportscalefactor =
    clamped(&sedcontroltype::roughscaletransport, 0);
// The vanrijn2007 in this list is also the number that setsedcontrolroughmegaripplemethodid asks
// for, though that one stores the number of its own family.
inline constexpr setid setsedcontrolroughripplemethodid{
    &sedcontroltype::roughripplemethodid,
    among({roughripple::unassigned, roughripple::none, roughripple::grantmadsen, roughripple::vanrijn,
           roughripple::vanrijn2007}),
    "SETSedControlRoughRippleMethodID: Invalid Ripple Roughness Method ID: "};
inline constexpr setname<roughripplenames, &sedcontroltype::roughripplemethodid>
    setsedcontrolroughripplemethodname;
inline constexpr setvalue setsedcontrolroughripplescalefactor = clamped(&sedcontroltype::roughscaleripple, 0);
// Takes van Rijn's method of 2007 alone, by its number among the ripple roughnesses.
void setsedcontrolroughmegaripplemethodid(sedcontroltype& sedcontrol, int methodid);
// By name the identifier comes from the mega-ripple family directly, with no detour through the
// ripple numbers.
inline constexpr setname<roughmegaripplenames, &sedcontroltype::roughmegaripplemethodid>
    setsedcontrolroughmegaripplemethodname;
inline constexpr setvalue setsedcontrolroughmegaripplescalefactor =
    clamped(&sedcontroltype::roughscalemegaripple, 0);
// Lists single identifiers, so a number that lies between two of them without being named is
// refused.
inline constexpr setid setsedcontrolroughdunemethodid{
    &sedcontroltype::roughdunemethodid,
    among({roughdune::unassigned, roughdune::none, roughdune::vanrijn, roughdune::yalin}),
    "SETSedControlRoughDuneMethodID: Invalid Dune Roughness Method ID: "};
inline constexpr setname<roughdunenames, &sedcontroltype::roughdunemethodid> setsedcontrolroughdunemethodname;
inline constexpr setvalue setsedcontrolroughdunescalefactor = clamped(&sedcontroltype::roughscaledune, 0);

// Kept apart from roughdunemethodid: choosing one leaves the other as it is. The same holds for
// the ripple method below and the ripple roughness.
inline constexpr setid setsedcontroldunemethodid{&sedcontroltype::dunemethodid,
                                                 between(dune::none, dune::allen),
                                                 "SETSedControlDuneMethodID: Invalid Dune Method ID: "};
inline constexpr setname<dunenames, &sedcontroltype::dunemethodid> setsedcontroldunemethodname;
inline constexpr setid setsedcontrolripplemethodid{&sedcontroltype::ripplemethodid,
                                                   between(ripple::none, ripple::yalin),
                                                   "SETSedControlRippleMethodID: Invalid Ripple Method ID: "};
inline constexpr setname<ripplenames, &sedcontroltype::ripplemethodid> setsedcontrolripplemethodname;

// Correction factors. A method also tells the load's transport to use them.

inline constexpr setconst setsedcontrolcorfactotconst{&sedcontroltype::corfactot,
                                                      &sedcontroltype::corfactotmethodid};
// A value above 0 goes to all the classes and selects grain; 0, a negative number or NaN leaves
// the factors and the method alone.
inline constexpr setconst setsedcontrolcorfacbedconst{&sedcontroltype::corfacbed,
                                                      &sedcontroltype::corfacbedmethodid};
inline constexpr setconst setsedcontrolcorfacsusconst{&sedcontroltype::corfacsus,
                                                      &sedcontroltype::corfacsusmethodid};
// The last argument marks the factors as divisors. {1.2, 0, 1.1} has a positive entry and so isn't
// ignored, but its 0 is refused with a message. The bed and suspended lists follow the same rule.
inline constexpr setgrain setsedcontrolcorfactotgrain{setsedcontrolcorfactotconst,
                                                      "SETSedControlCorFacTotGrain", true};
inline constexpr setgrain setsedcontrolcorfacbedgrain{setsedcontrolcorfacbedconst,
                                                      "SETSedControlCorFacBedGrain", true};
inline constexpr setgrain setsedcontrolcorfacsusgrain{setsedcontrolcorfacsusconst,
                                                      "SETSedControlCorFacSusGrain", true};
// Besides none and grain each load has methods of its own: weighted for the total load,
// bedloadvelocity for the bed load, exponential and rouse for the suspended load.
void setsedcontrolcorfactotmethodid(sedcontroltype& sedcontrol, int methodid);
void setsedcontrolcorfactotmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
void setsedcontrolcorfacbedmethodid(sedcontroltype& sedcontrol, int methodid);
// The name of a bed-load velocity chooses that too.
void setsedcontrolcorfacbedmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
void setsedcontrolcorfacsusmethodid(sedcontroltype& sedcontrol, int methodid);
void setsedcontrolcorfacsusmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
// An identifier outside the set is ignored, as there is no message. Choosing a velocity here
// leaves the correction factor method alone; setsedcontrolcorfacbedmethodname can set both.
inline constexpr setid setsedcontrolbedloadvelocitymethodid{
    &sedcontroltype::bedloadvelmethodid, between(bedloadvel::none, bedloadvel::phillipssutherland)};
inline constexpr setname<bedloadvelnames, &sedcontroltype::bedloadvelmethodid>
    setsedcontrolbedloadvelocitymethodname;

// Advection

inline constexpr setconst setsedcontroladvcoefftotconst{&sedcontroltype::advcoefftot,
                                                        &sedcontroltype::advcoefftotmethodid};
// setconst writes corfac::grain into this field, whose other setters write advcoeff numbers. The
// two grain numbers have to stay equal when either family changes.
inline constexpr setconst setsedcontroladvcoeffbedconst{&sedcontroltype::advcoeffbed,
                                                        &sedcontroltype::advcoeffbedmethodid};
inline constexpr setconst setsedcontroladvcoeffsusconst{&sedcontroltype::advcoeffsus,
                                                        &sedcontroltype::advcoeffsusmethodid};
// Not divisors, so zero and negative entries may stand beside a positive one: {0.8, -0.1, 1} is
// stored as {0.8, 0, 1}.
inline constexpr setgrain setsedcontroladvcoefftotgrain{setsedcontroladvcoefftotconst,
                                                        "SETSedControlAdvCoeffTotGrain"};
inline constexpr setgrain setsedcontroladvcoeffbedgrain{setsedcontroladvcoeffbedconst,
                                                        "SETSedControlAdvCoeffBedGrain"};
inline constexpr setgrain setsedcontroladvcoeffsusgrain{setsedcontroladvcoeffsusconst,
                                                        "SETSedControlAdvCoeffSusGrain"};
inline constexpr setid setsedcontroladvcoefftotmethodid{
    &sedcontroltype::advcoefftotmethodid, between(advcoeff::none, advcoeff::weighted),
    "SETSedControlAdvCoeffTotMethodID: Invalid Total-load Advection Coefficient Method ID: "};
inline constexpr setname<advcoefftotnames, &sedcontroltype::advcoefftotmethodid>
    setsedcontroladvcoefftotmethodname;
// The set doesn't list grain, but setsedcontroladvcoeffbedconst and setsedcontroladvcoeffbedgrain
// write it directly. Without a message, other identifiers are ignored.
inline constexpr setid setsedcontroladvcoeffbedmethodid{&sedcontroltype::advcoeffbedmethodid,
                                                        among({advcoeff::none, advcoeff::bedloadvelocity})};
inline constexpr setname<advcoeffbednames, &sedcontroltype::advcoeffbedmethodid>
    setsedcontroladvcoeffbedmethodname;
// Choosing grain by its identifier fills no coefficients; they have to come from the setters of
// the constant or the list, which choose grain themselves.
inline constexpr setid setsedcontroladvcoeffsusmethodid{
    &sedcontroltype::advcoeffsusmethodid,
    among({advcoeff::none, advcoeff::grain, advcoeff::exponential, advcoeff::rouse}),
    "SETSedControlAdvCoeffSusMethodID: Invalid Suspended-load Advection Coefficient Method ID: "};
inline constexpr setname<advcoeffsusnames, &sedcontroltype::advcoeffsusmethodid>
    setsedcontroladvcoeffsusmethodname;

// Diffusion

inline constexpr setconst setsedcontroldiffcoefftotconst{&sedcontroltype::diffcoefftot,
                                                         &sedcontroltype::diffcoefftotmethodid, 1e6};
// 1e6 is the exclusive upper bound for a single value: 999999 is taken and 1e6 ignored. The lists
// below aren't held to it.
inline constexpr setconst setsedcontroldiffcoeffbedconst{&sedcontroltype::diffcoeffbed,
                                                         &sedcontroltype::diffcoeffbedmethodid, 1e6};
inline constexpr setconst setsedcontroldiffcoeffsusconst{&sedcontroltype::diffcoeffsus,
                                                         &sedcontroltype::diffcoeffsusmethodid, 1e6};
inline constexpr setgrain setsedcontroldiffcoefftotgrain{setsedcontroldiffcoefftotconst,
                                                         "SETSedControlDiffCoeffTotGrain"};
// A list of zeros is ignored, so the earlier coefficients and method stay in place.
inline constexpr setgrain setsedcontroldiffcoeffbedgrain{setsedcontroldiffcoeffbedconst,
                                                         "SETSedControlDiffCoeffBedGrain"};
inline constexpr setgrain setsedcontroldiffcoeffsusgrain{setsedcontroldiffcoeffsusconst,
                                                         "SETSedControlDiffCoeffSusGrain"};
inline constexpr setid setsedcontroldiffcoefftotmethodid{
    &sedcontroltype::diffcoefftotmethodid, among({diffcoeff::none, diffcoeff::grain, diffcoeff::weighted}),
    "SETSedControlDiffCoeffTotMethodID: Invalid Total-load Diffusion Coefficient Method ID: "};
// These names serve all three loads, although the setters by identifier accept different methods:
// weighted for the total load, cusd for the bed load, schmidt and cush for the suspended load.
inline constexpr setname<diffcoeffnames, &sedcontroltype::diffcoefftotmethodid>
    setsedcontroldiffcoefftotmethodname;
inline constexpr setid setsedcontroldiffcoeffbedmethodid{
    &sedcontroltype::diffcoeffbedmethodid, among({diffcoeff::none, diffcoeff::grain, diffcoeff::cusd}),
    "SETSedControlDiffCoeffBedMethodID: Invalid Bed-load Diffusion Coefficient Method ID: "};
inline constexpr setname<diffcoeffnames, &sedcontroltype::diffcoeffbedmethodid>
    setsedcontroldiffcoeffbedmethodname;
inline constexpr setid setsedcontroldiffcoeffsusmethodid{
    &sedcontroltype::diffcoeffsusmethodid,
    among({diffcoeff::none, diffcoeff::grain, diffcoeff::schmidt, diffcoeff::cush}),
    "SETSedControlDiffCoeffSusMethodID: Invalid Suspended-load Diffusion Coefficient Method ID: "};
inline constexpr setname<diffcoeffnames, &sedcontroltype::diffcoeffsusmethodid>
    setsedcontroldiffcoeffsusmethodname;
// The numbers in braces are above and below, so 0 and 1e6 are refused, and what lies between is
// stored and chooses cusd. The field coeffdiffbed is one number, apart from the array diffcoeffbed
// of the grain method.
inline constexpr setvalue setsedcontrolcoeffdiffbed =
    choosing(&sedcontroltype::diffcoeffbedmethodid, diffcoeff::cusd, {&sedcontroltype::coeffdiffbed, 0, 1e6});
// Given after setsedcontroldiffcoeffsusconst, this replaces grain by cush as the method; the array
// filled before stays as it is.
inline constexpr setvalue setsedcontrolcoeffdiffsus =
    choosing(&sedcontroltype::diffcoeffsusmethodid, diffcoeff::cush, {&sedcontroltype::coeffdiffsus, 0, 1e6});
inline constexpr setid setsedcontrolschmidtnumbermethodid{
    &sedcontroltype::schmidtmethodid, between(schmidt::none, schmidt::camenenlarson),
    "SETSedControlSchmidtNumberMethodID: Invalid Schmidt Number Method ID: "};
inline constexpr setname<schmidtnames, &sedcontroltype::schmidtmethodid> setsedcontrolschmidtnumbermethodname;
// 0.05 is stored as 0.1, which keeps the number away from 0. No method is chosen with it, so that
// has to be set on its own.
inline constexpr setvalue setsedcontrolschmidtnumberconstant = clamped(&sedcontroltype::schmidtconst, 0.1);

// Adaptation

inline constexpr fieldsetter<&sedcontroltype::adaptcoefflim> setsedcontroladaptcoefflimit;
// The method takes those of the values that it needs, as they come.
void setsedcontroladapttot(sedcontroltype& sedcontrol, std::string_view adapttotmethodname,
                           std::optional<double> adaptlengthtot = {}, std::optional<double> adapttimetot = {},
                           std::optional<double> adaptcoefftot = {},
                           std::optional<double> adapteroslengthtot = {},
                           std::optional<double> adaptdepolengthtot = {});
// Changes the method alone. Lengths, times and coefficients stored earlier stay, so going back to
// a method finds its old value again.
inline constexpr setid setsedcontroladapttotmethodid{
    &sedcontroltype::adapttotmethodid, between(adapttot::none, adapttot::weighted),
    "SETSedControlAdaptTotMethodID: Invalid Total-load adaptation method ID: "};
inline constexpr setname<adapttotsetternames, &sedcontroltype::adapttotmethodid>
    setsedcontroladapttotmethodname;
// Zero and negative lengths pass, since the default bounds hold. A time given afterwards makes
// time the method and leaves this length stored.
inline constexpr setvalue setsedcontroladapttotlength =
    choosing(&sedcontroltype::adapttotmethodid, adapttot::length, {&sedcontroltype::adaptlengthtot});
inline constexpr setvalue setsedcontroladapttottime =
    choosing(&sedcontroltype::adapttotmethodid, adapttot::time, {&sedcontroltype::adapttimetot});
// Unlike the length and the time this is clamped, so 0 is stored as 0.01. setsedcontroladapttot
// applies no such bound.
inline constexpr setvalue setsedcontroladapttotcoeff = choosing(
    &sedcontroltype::adapttotmethodid, adapttot::coefficient, clamped(&sedcontroltype::adaptcoefftot, 0.01));
// The erosion and deposition lengths choose the same method, so they can be given in either order.
// After one alone, the other keeps what it held.
inline constexpr setvalue setsedcontroladapttotlengtheros = choosing(
    &sedcontroltype::adapttotmethodid, adapttot::erosdepolength, {&sedcontroltype::adapteroslengthtot});
inline constexpr setvalue setsedcontroladapttotlengthdepo = choosing(
    &sedcontroltype::adapttotmethodid, adapttot::erosdepolength, {&sedcontroltype::adaptdepolengthtot});

// The bed load has a method and values of its own, which the setters of the total load don't
// touch.
inline constexpr setid setsedcontroladaptbedmethodid{
    &sedcontroltype::adaptbedmethodid, between(adaptbed::none, adaptbed::depthdependentlength),
    "SETSedControlAdaptBedMethodID: Invalid Adaptation Coefficient Method ID: "};
inline constexpr setname<adaptbednames, &sedcontroltype::adaptbedmethodid> setsedcontroladaptbedmethodname;
inline constexpr setvalue setsedcontroladaptbedlength =
    choosing(&sedcontroltype::adaptbedmethodid, adaptbed::length, {&sedcontroltype::adaptlengthbed});
// The last value accepted decides the method: a bed length of 50 followed by a time of 10 keeps
// both numbers and leaves time chosen.
inline constexpr setvalue setsedcontroladapttimebed =
    choosing(&sedcontroltype::adaptbedmethodid, adaptbed::time, {&sedcontroltype::adapttimebed});
inline constexpr setvalue setsedcontroladaptbedlengtheros = choosing(
    &sedcontroltype::adaptbedmethodid, adaptbed::erosdepolength, {&sedcontroltype::adapteroslengthbed});
inline constexpr setvalue setsedcontroladaptbedlengthdepos = choosing(
    &sedcontroltype::adaptbedmethodid, adaptbed::erosdepolength, {&sedcontroltype::adaptdepolengthbed});
// Leaves adaptlengthbed untouched and chooses depthdependentlength, so a length given afterwards
// switches the method back to length.
inline constexpr setvalue setsedcontroladaptdepthfactorbed =
    choosing(&sedcontroltype::adaptbedmethodid, adaptbed::depthdependentlength,
             {&sedcontroltype::adaptdepthfactorbed});

inline constexpr setid setsedcontroladaptsusmethodid{
    &sedcontroltype::adaptsusmethodid, between(adaptsus::none, adaptsus::zhoulin),
    "SETSedControlAdaptSusMethodID: Invalid Suspended-load Adaptation Method ID: "};
inline constexpr setname<adaptsusnames, &sedcontroltype::adaptsusmethodid> setsedcontroladaptsusmethodname;
inline constexpr setvalue setsedcontroladaptsuslength =
    choosing(&sedcontroltype::adaptsusmethodid, adaptsus::length, {&sedcontroltype::adaptlengthsus});
inline constexpr setvalue setsedcontroladaptsustime =
    choosing(&sedcontroltype::adaptsusmethodid, adaptsus::time, {&sedcontroltype::adapttimesus});
// Has no lower bound, unlike the coefficient of the total load; zero and negative values are
// stored as given.
inline constexpr setvalue setsedcontroladaptsuscoeff =
    choosing(&sedcontroltype::adaptsusmethodid, adaptsus::coefficient, {&sedcontroltype::adaptcoeffsus});
inline constexpr setvalue setsedcontroladaptsuslengtheros = choosing(
    &sedcontroltype::adaptsusmethodid, adaptsus::erosdepolength, {&sedcontroltype::adapteroslengthsus});
// Either length alone switches to erosdepolength, so both should be given before that method is
// relied on.
inline constexpr setvalue setsedcontroladaptsuslengthdepos = choosing(
    &sedcontroltype::adaptsusmethodid, adaptsus::erosdepolength, {&sedcontroltype::adaptdepolengthsus});

// Fall velocity

inline constexpr setid setsedcontrolfallvelgrainmethodid{&sedcontroltype::fallvelgrainmethodid,
                                                         between(fallvelgrain::none, fallvelgrain::cheng)};
// A name that yields no value keeps the method, as does an identifier outside the set above, which
// has no message.
inline constexpr setname<fallvelgrainnames, &sedcontroltype::fallvelgrainmethodid>
    setsedcontrolfallvelgrainmethodname;
// These switch flocculation on or off.
void setsedcontrolfallvelflocmethodid(sedcontroltype& sedcontrol, int methodid);
// Passes through the setter by identifier, so a name that yields none switches flocculation off.
void setsedcontrolfallvelflocmethodname(sedcontroltype& sedcontrol, std::string_view methodname);
// Each row pairs a concentration with its fall velocity, so the columns need the same length. The
// table also becomes the chosen method, in place of one set before.
void setsedcontrolflocculationtable(sedcontroltype& sedcontrol, View1<const double> concfloc,
                                    View1<const double> fallvelfloc);
// The count, the logarithms and the fastest row, from the table's two columns.
void computesedcontrolfloctable(sedcontroltype& sedcontrol);
// None of the four parameters afloc, bfloc, cmfloc and cnfloc chooses a flocculation method, so
// that has to be set separately. Values of 0 or less are ignored.
inline constexpr setvalue setsedcontrolfallvelflochwanga = positive(&sedcontroltype::afloc);
// Given in lb/ft3.
inline constexpr setvalue setsedcontrolfallvelflochwangb{
    .field = &sedcontroltype::bfloc, .above = 0, .factor = sedgrainsmodule::massperweight};
// Stored as given, as are afloc and cnfloc; bfloc is the one that is converted.
inline constexpr setvalue setsedcontrolfallvelflochwangm = positive(&sedcontroltype::cmfloc);
inline constexpr setvalue setsedcontrolfallvelflochwangn = positive(&sedcontroltype::cnfloc);
inline constexpr setid setsedcontrolfallvelhindmethodid{
    &sedcontroltype::fallvelhindmethodid, between(fallvelhind::none, fallvelhind::kumbhakar),
    "SETSedControlFallVelHindMethodID: Invalid Hindered Settling Method ID: "};
inline constexpr setname<fallvelhindnames, &sedcontroltype::fallvelhindmethodid>
    setsedcontrolfallvelhindmethodname;
// 0.5 is stored as 1 and 7.5 as 6. The hindered settling method isn't chosen with it.
inline constexpr setvalue setsedcontrolfallvelhinderedexp = clamped(&sedcontroltype::enrz, 1, 6);

} // namespace surface::sedcontrolmodule
