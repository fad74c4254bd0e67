// The names of the sediment methods: from a name to its identifier, and back.
#pragma once

#include "InputOutput/src/InputLibraryNames.h"
#include "Sediment/src/Setup/SedControl.h"

namespace surface::sedcontrolmodule {

// The name that is printed needn't be one that is accepted.
struct family {
  // A span owns nothing, so the table behind it must live as long as the family does. The families
  // declared below live until the program ends, and their tables have to do the same.
  std::span<const methodnames> methods;
  // With these the process ends at an unknown name, and at an identifier without a name. Empty: it goes on.
  std::string_view badname, badid;
  // It stands last and has a default, so an initialiser that stops after the messages gets the
  // bare comparison. Two names in one table that share a bare form can be told apart only with
  // this set to true.
  bool isexact = false; // names are compared as they stand, not in their bare form
};

// The optional is empty when the name is unknown and the family has no badname, so the caller has
// to test it before use. With a badname the process ends inside the call, and a caller that gets
// control back has a value.
std::optional<int> findmethod(const family& names, std::string_view name);
// The result is a view and not a copy. It may be kept only as long as the text it points to, and
// the functors below pass it on as it comes.
std::string_view findname(const family& names, int id);
// Because it is declared as never returning, a caller needs no return statement after it. A
// definition that did come back would be undefined behaviour, so each path through it must end the
// process or throw.
[[noreturn]] void refuseid(std::string_view message, int id);

// Declared here and defined once elsewhere: without extern, a const object at namespace scope
// would be private to each source file. The functor templates below take a family by reference,
// which needs its identity and not its contents, so the tables themselves needn't be visible here.
// Adding a family means a declaration here, one definition, and a functor below for each direction
// that callers need.
extern const family tranmodelnames, tranpotnames, erosnames, deponames, erosmixednames,
    critsheardrydensitynames, erossubcellnames, deposubcellnames, incipmotionnames, incipmotionmixednames,
    incipmotionslopenames, hidexpnames, fracsusnames, corfactotnames, corfacbednames, corfacsusnames,
    advcoefftotnames, advcoeffbednames, advcoeffsusnames, diffcoeffnames, schmidtnames, adapttotnames,
    adaptbednames, adaptsusnames, fallvelgrainnames, fallvelflocnames, fallvelhindnames, bedloadvelnames,
    drydensitybulknames, drydensitydepononcohnames, drydensitydepocohnames, drydensitydepomixednames,
    bedsortingnames, activelayernames, ripplenames, dunenames, roughtotalnames, roughgrainnames,
    roughtransportnames, roughripplenames, roughmegaripplenames, roughdunenames;
// Where a setter has a list or a message of its own.
extern const family depononcohnames, incipmotionslopesetternames, adapttotsetternames, adapttotcombinednames,
    drydensitysetternames, bedsortingsetternames;

// The family is part of the type, so the object carries no state and a call needs nothing but the
// name. Each family gives a type of its own.
template <const family& names>
struct idofname {
  // The optional is dereferenced without a test, and an empty one would be undefined behaviour.
  // The functor therefore relies on a family whose badname ends the process, or on a name already
  // known to be in the table. Where an unknown name is to be handled by the caller, findmethod is
  // the one to call.
  int operator()(std::string_view methodname) const { return *findmethod(names, methodname); }
};
// The way back, for a bare identifier. It suits families that serve several fields, as the caller
// chooses which field to pass.
template <const family& names>
struct nameofid {
  std::string_view operator()(int methodid) const { return findname(names, methodid); }
};
// Ties a family to one field of the settings at compile time. The field must be an int. Since the
// identifiers of the various families are plain ints as well, a field paired with the wrong family
// still compiles and would look up its name in the wrong table.
template <const family& names, int sedcontroltype::*field>
struct nameoffield {
  std::string_view operator()(const sedcontroltype& sedcontrol) const
  {
    // The field is read at each call, so a method that was changed after an earlier call shows up
    // under its new name.
    return findname(names, sedcontrol.*field);
  }
};

// These are objects that are called like functions. Being inline, each is one object for the whole
// program although many files include the header. They need no initialiser because their types
// have no data members; a member without a default value would stop these lines from compiling.
inline constexpr idofname<tranpotnames> computesedcontroltranpotmethodid;
inline constexpr idofname<erosnames> computesedcontrolerosmethodid;
inline constexpr idofname<deponames> computesedcontroldepomethodid;
inline constexpr idofname<erosmixednames> computesedcontrolerosnoncohmixedmethodid;
inline constexpr idofname<incipmotionnames> computesedcontrolincipmotionmethodid;
inline constexpr idofname<incipmotionmixednames> computesedcontrolincipientmotionmixedmethodid;
inline constexpr idofname<incipmotionslopenames> computesedcontrolincipmotionslopemethodid;
inline constexpr idofname<hidexpnames> computesedcontrolhidingexposuremethodid;
inline constexpr idofname<fracsusnames> computesedcontrolfractionsuspendedmethodid;
inline constexpr idofname<corfactotnames> computesedcontrolcorfactotmethodid;
inline constexpr idofname<corfacbednames> computesedcontrolcorfacbedmethodid;
inline constexpr idofname<corfacsusnames> computesedcontrolcorfacsusmethodid;
inline constexpr idofname<advcoefftotnames> computesedcontroladvcoefftotmethodid;
inline constexpr idofname<advcoeffbednames> computesedcontroladvcoeffbedmethodid;
inline constexpr idofname<advcoeffsusnames> computesedcontroladvcoeffsusmethodid;
inline constexpr idofname<diffcoeffnames> computesedcontroldiffcoeffmethodid;
inline constexpr idofname<schmidtnames> computesedcontrolschmidtnumbermethodid;
inline constexpr idofname<adapttotnames> computesedcontroladapttotmethodid;
inline constexpr idofname<adaptbednames> computesedcontroladaptbedmethodid;
inline constexpr idofname<adaptsusnames> computesedcontroladaptsusmethodid;
inline constexpr idofname<fallvelgrainnames> computesedcontrolfallvelocitygrainmethodid;
inline constexpr idofname<fallvelflocnames> computesedcontrolfallvelflocmethodid;
inline constexpr idofname<fallvelhindnames> computesedcontrolfallvelhindmethodid;
inline constexpr idofname<drydensitybulknames> computesedcontroldrydensitybulkmethodid;
inline constexpr idofname<drydensitydepononcohnames> computesedcontroldrydensitydepononcohmethodid;
inline constexpr idofname<drydensitydepocohnames> computesedcontroldrydensitydepocohmethodid;
inline constexpr idofname<drydensitydepomixednames> computesedcontroldrydensitydepomixedmethodid;
inline constexpr idofname<bedsortingnames> computesedcontrolbedsortingmethodid;
inline constexpr idofname<activelayernames> computesedcontrolactivelayerthicknessmethodid;
inline constexpr idofname<ripplenames> computesedcontrolripplemethodid;
inline constexpr idofname<dunenames> computesedcontroldunemethodid;
inline constexpr idofname<roughtotalnames> computesedcontrolroughtotalmethodid;
inline constexpr idofname<roughgrainnames> computesedcontrolroughgrainmethodid;
inline constexpr idofname<roughtransportnames> computesedcontrolroughtransportmethodid;
inline constexpr idofname<roughripplenames> comptuesedcontrolroughripplemethodid;
inline constexpr idofname<roughmegaripplenames> comptuesedcontrolroughmegaripplemethodid;
inline constexpr idofname<roughdunenames> computesedcontrolroughdunemethodid;

// The opposite direction for the same families. Three of them have a functor here but none above:
// erossubcellnames, deposubcellnames and bedloadvelnames.
inline constexpr nameofid<tranpotnames> computesedcontroltranpotmethodname;
// One table for several fields: the report passes it the wet erosion methods of noncohesives and
// of cohesives, and the dry erosion method too.
inline constexpr nameofid<erosnames> computesedcontrolerosmethodname;
inline constexpr nameofid<deponames> computesedcontroldepomethodname;
inline constexpr nameofid<erosmixednames> computesedcontrolerosnoncohmixedmethodname;
inline constexpr nameofid<erossubcellnames> computesedcontrolerossubcellmethodname;
inline constexpr nameofid<deposubcellnames> computesedcontroldeposubcellmethodname;
inline constexpr nameofid<incipmotionnames> computesedcontrolincipmotionmethodname;
inline constexpr nameofid<incipmotionmixednames> computesedcontrolincipientmotionmixedmethodname;
inline constexpr nameofid<incipmotionslopenames> computesedcontrolincipmotionslopemethodname;
inline constexpr nameofid<hidexpnames> computesedcontrolhidingexposuremethodname;
inline constexpr nameofid<fracsusnames> computesedcontrolfractionsuspendedmethodname;
inline constexpr nameofid<corfactotnames> computesedcontrolcorfactotmethodname;
inline constexpr nameofid<corfacbednames> computesedcontrolcorfacbedmethodname;
inline constexpr nameofid<corfacsusnames> computesedcontrolcorfacsusmethodname;
inline constexpr nameofid<advcoefftotnames> computesedcontroladvcoefftotmethodname;
inline constexpr nameofid<advcoeffbednames> computesedcontroladvcoeffbedmethodname;
inline constexpr nameofid<advcoeffsusnames> computesedcontroladvcoeffsusmethodname;
inline constexpr nameofid<diffcoeffnames> computesedcontroldiffcoeffmethodname;
inline constexpr nameofid<schmidtnames> computesedcontrolschmidtnumbermethodname;
inline constexpr nameofid<adapttotnames> computesedcontroladapttotmethodname;
inline constexpr nameofid<adaptbednames> computesedcontroladaptbedmethodname;
inline constexpr nameofid<adaptsusnames> computesedcontroladaptsusmethodname;
inline constexpr nameofid<fallvelgrainnames> computesedcontrolfallvelocitygrainmethodname;
inline constexpr nameofid<fallvelflocnames> computesedcontrolfallvelflocmethodname;
inline constexpr nameofid<fallvelhindnames> computesedcontrolfallvelhindmethodname;
inline constexpr nameofid<bedloadvelnames> computesedcontrolbedloadvelocitymethodname;
// The counterpart of computesedcontroldrydensitybulkmethodid: the family is the same, though this
// name leaves out the word bulk.
inline constexpr nameofid<drydensitybulknames> computesedcontroldrydensitymethodname;
inline constexpr nameofid<drydensitydepononcohnames> computesedcontroldrydensitydepononcohmethodname;
inline constexpr nameofid<drydensitydepocohnames> computesedcontroldrydensitydepocohmethodname;
inline constexpr nameofid<drydensitydepomixednames> computesedcontroldrydensitydepomixedmethodname;
inline constexpr nameofid<bedsortingnames> computesedcontrolbedsortingmethodname;
inline constexpr nameofid<activelayernames> computesedcontrolactivelayerthicknessmethodname;
inline constexpr nameofid<ripplenames> computesedcontrolripplemethodname;
inline constexpr nameofid<dunenames> computesedcontroldunemethodname;
inline constexpr nameofid<roughtotalnames> computesedcontrolroughtotalmethodname;
inline constexpr nameofid<roughgrainnames> computesedcontrolroughgrainmethodname;
inline constexpr nameofid<roughtransportnames> computesedcontrolroughtransportmethodname;
inline constexpr nameofid<roughripplenames> computesedcontrolroughripplemethodname;
inline constexpr nameofid<roughmegaripplenames> computesedcontrolroughmegaripplemethodname;
inline constexpr nameofid<roughdunenames> computesedcontrolroughdunemethodname;

// From here on the caller hands over the whole settings object, and the functor picks the field. A
// method without an entry here, such as the hindered settling one, is looked up through its bare
// identifier with the functors above.
inline constexpr nameoffield<erosmixednames, &sedcontroltype::erostotwetnoncohmixedmethodid>
    getsedcontrolerostotwetnoncohmixedmethodname;
inline constexpr nameoffield<erossubcellnames, &sedcontroltype::erossubcellmethodid>
    getsedcontrolerossubcellmethodname;
inline constexpr nameoffield<deposubcellnames, &sedcontroltype::deposubcellmethodid>
    getsedcontroldeposubcellmethodname;
inline constexpr nameoffield<incipmotionmixednames, &sedcontroltype::incipmotionmixedmethodid>
    getsedcontrolincipientmotionmixedmethodname;
inline constexpr nameoffield<incipmotionslopenames, &sedcontroltype::incipmotionslopemethodid>
    getsedcontrolincipientmotionslopemethodname;
inline constexpr nameoffield<hidexpnames, &sedcontroltype::hidexpmethodid>
    getsedcontrolhidingexposuremethodname;
inline constexpr nameoffield<fracsusnames, &sedcontroltype::fracsusmethodid>
    getsedcontrolfractionsuspendedmethodname;
// The total, bed and suspended loads each have a table of names here, yet the report tests all
// three fields against the same corfac identifiers. An identifier must therefore mean the same in
// the three tables.
inline constexpr nameoffield<corfactotnames, &sedcontroltype::corfactotmethodid>
    getsedcontrolcorfactotmethodname;
inline constexpr nameoffield<corfacbednames, &sedcontroltype::corfacbedmethodid>
    getsedcontrolcorfacbedmethodname;
inline constexpr nameoffield<corfacsusnames, &sedcontroltype::corfacsusmethodid>
    getsedcontrolcorfacsusmethodname;
inline constexpr nameoffield<advcoefftotnames, &sedcontroltype::advcoefftotmethodid>
    getsedcontroladvcoefftotmethodname;
inline constexpr nameoffield<advcoeffbednames, &sedcontroltype::advcoeffbedmethodid>
    getsedcontroladvcoeffbedmethodname;
inline constexpr nameoffield<advcoeffsusnames, &sedcontroltype::advcoeffsusmethodid>
    getsedcontroladvcoeffsusmethodname;
// Here one table serves three fields, unlike the correction factors, advection coefficients and
// adaptation methods, which have a table for each load. A name added to diffcoeffnames is thus
// known to the total, bed and suspended loads at once.
inline constexpr nameoffield<diffcoeffnames, &sedcontroltype::diffcoefftotmethodid>
    getsedcontroldiffcoefftotmethodname;
inline constexpr nameoffield<diffcoeffnames, &sedcontroltype::diffcoeffbedmethodid>
    getsedcontroldiffcoeffbedmethodname;
inline constexpr nameoffield<diffcoeffnames, &sedcontroltype::diffcoeffsusmethodid>
    getsedcontroldiffcoeffsusmethodname;
// The adaptation methods have separate tables and separate sets of identifiers as well: adapttot,
// adaptbed and adaptsus. An identifier of one set must not be looked up in the table of another.
inline constexpr nameoffield<adapttotnames, &sedcontroltype::adapttotmethodid>
    getsedcontroladapttotmethodname;
inline constexpr nameoffield<adaptbednames, &sedcontroltype::adaptbedmethodid>
    getsedcontroladaptbedmethodname;
inline constexpr nameoffield<adaptsusnames, &sedcontroltype::adaptsusmethodid>
    getsedcontroladaptsusmethodname;
inline constexpr nameoffield<fallvelgrainnames, &sedcontroltype::fallvelgrainmethodid>
    getsedcontrolfallvelocitygrainmethodname;
inline constexpr nameoffield<fallvelflocnames, &sedcontroltype::fallvelflocmethodid>
    getsedcontrolfallvelflocmethodname;
inline constexpr nameoffield<bedloadvelnames, &sedcontroltype::bedloadvelmethodid>
    getsedcontrolbedloadvelocitymethodname;
inline constexpr nameoffield<bedsortingnames, &sedcontroltype::bedsortingmethodid>
    getsedcontrolbedsortingmethodname;
inline constexpr nameoffield<activelayernames, &sedcontroltype::activelayerthicknessmethodid>
    getsedcontrolactivelayerthicknessmethodname;
inline constexpr nameoffield<ripplenames, &sedcontroltype::ripplemethodid> getsedcontrolripplemethodname;
inline constexpr nameoffield<dunenames, &sedcontroltype::dunemethodid> getsedcontroldunemethodname;
inline constexpr nameoffield<roughtotalnames, &sedcontroltype::roughtotalmethodid>
    getsedcontrolroughtotalmethodname;
inline constexpr nameoffield<roughgrainnames, &sedcontroltype::roughgrainmethodid>
    getsedcontrolroughgrainmethodname;
inline constexpr nameoffield<roughtransportnames, &sedcontroltype::roughtransportmethodid>
    getsedcontrolroughtransportmethodname;
inline constexpr nameoffield<roughripplenames, &sedcontroltype::roughripplemethodid>
    getsedcontrolroughripplemethodname;
inline constexpr nameoffield<roughmegaripplenames, &sedcontroltype::roughmegaripplemethodid>
    getsedcontrolroughmegaripplemethodname;
inline constexpr nameoffield<roughdunenames, &sedcontroltype::roughdunemethodid>
    getsedcontrolroughdunemethodname;

} // namespace surface::sedcontrolmodule
