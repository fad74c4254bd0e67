/*
 * Checks the values that callers give for a sediment region and stores them in one sedcontroltype,
 * together with the switches and methods that follow from them. The function objects from the
 * header reach their fields through pointers to members; the plain functions handle settings that
 * touch several fields. Iteration counts, tolerances and concentration bounds go on to the
 * transport records inside the same settings, and the correction factor methods set a flag there.
 * Several setters by name look up an identifier and hand it to the setter by identifier, so that
 * its side effects happen too. Later calls overwrite methods and switches chosen by earlier ones,
 * so their order counts.
 */
#include "Sediment/src/Setup/SedControlSetters.h"

#include "Common/src/Copies.h"
#include "Common/src/Largest.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <algorithm>
#include <cmath>

namespace surface::sedcontrolmodule {

using namespace sedmessengermodule;
using namespace transportcontrol;

namespace {

// All three records get the value, so that it needn't come after the choice of the model.
void passon(sedcontroltype& sedcontrol, const auto& set, auto value)
{
  for (const loadkind kind : loadkinds) set(sedcontrol.trancontrol(kind), value);
}

// The bound is kept twice, in the settings and in the load's transport record. A value that isn't
// finite changes neither, so the two stay equal.
void setmaxconc(double& maxconc, trancontroltype& trancontrol, double value)
{
  if (!std::isfinite(value)) return;
  maxconc = value;
  settrancontrolmaxstateconstant(trancontrol, value);
}

// The identifier is checked first, so the transport flag follows from an accepted method. Going
// back to none clears the flag.
void setcorfacmethod(sedcontroltype& sedcontrol, const setid& set, trancontroltype& trancontrol, int methodid)
{
  set(sedcontrol, methodid);
  settrancontrolusebeta(trancontrol, methodid != corfac::none);
}

// Works on a copy, so the caller's table stays as it is. The floor is applied before the
// logarithm, as that of 0 is minus infinity: with a floor of 1e-6 a time of 0 becomes ln(1e-6),
// about -13.8. The default floor leaves finite values as they are.
Array1<double> logarithms(View1<const double> values, double floor = -largestnumber)
{
  Array1<double> logs = copyof(values);
  for (double& value : logs) value = std::log(std::max(value, floor));
  return logs;
}

// One count is stored for both columns of a table, so columns of different length would leave rows
// without a partner.
void checkcolumns(std::string_view setter, View1<const double> first, View1<const double> second)
{
  if (first.size() != second.size()) errorsedmsgstr(setter, ": The columns differ in length");
}

// A name stands for the pair 10 * erosion + deposition.
constexpr int pair(int erosion, int deposition) { return 10 * erosion + deposition; }
// KRONEPARTHENIADES is Krone's deposition with linear erosion, and PARTHENIADESKRONE the
// deposition of Partheniades with nonlinear erosion. A single name stands for both halves, so
// KRONE is nonlinear erosion with Krone's deposition. Spellings of one pair share a row, parted by
// commas.
constexpr methodnames cohesivepairs[] = {
    {pair(eros::none, depo::none), "", "NONE,"},
    {pair(eros::adaptation, depo::adaptation), "", "ADAPTATION,ADAPT"},
    {pair(eros::foster, depo::foster), "", "FOSTER,RHEM1"},
    {pair(eros::alhamdan, depo::alhamdan), "", "ALHAMDAN,RHEM2"},
    {pair(eros::linear, depo::krone), "", "KRONEPARTHENAIDES,KRONEPARTHENIADES,KRONEPARTH"},
    {pair(eros::linear, depo::partheniades), "",
     "PARTHENAIDESPARTHENAIDES,PARTHENAIDES,PARTHENAIDESPARTHENIADES,PARTHENIADES"},
    {pair(eros::nonlinear, depo::krone), "", "KRONEKRONE,KRONE"},
    {pair(eros::nonlinear, depo::partheniades), "", "PARTHENAIDESKRONE,PARTHENIADESKRONE"}};
constexpr family cohesivepairnames{
    cohesivepairs, "SETSedControlErosDepoTotWetCohMethodName: Invalid Erosion-Deposition Method Name: ", ""};

} // namespace

// Tests the value as given, then clamps it, then scales it, so all four bounds are in the caller's
// unit. A refused value leaves both the field and the method as they were.
void setvalue::operator()(sedcontroltype& sedcontrol, double value) const
{
  if (!accepts(value)) return;
  sedcontrol.*field = std::clamp(value, least, most) * factor;
  if (method) sedcontrol.*method = id;
}

void setid::operator()(sedcontroltype& sedcontrol, int methodid) const
{
  // The range is tested first because among shifts by methodid + 1, which must lie in 0 to 31. An
  // identifier of 40 would shift past the 32 bits, which C++ leaves undefined.
  if (methodid >= -1 && methodid < 31 && (accepted & among({methodid})))
    sedcontrol.*field = methodid;
  else if (!message.empty())
    refuseid(message, methodid);
}

// Fills the array at the size it already has, so it must have been sized to the grain classes
// before; setgrain resizes it instead.
void setconst::operator()(sedcontroltype& sedcontrol, double value) const
{
  // Written as a negation so that NaN, for which the comparisons are false, is ignored too.
  if (!(value > 0 && value < below)) return;
  (sedcontrol.*values).fill(value);
  sedcontrol.*method = corfac::grain; // the same number in every family of coefficients
}

// The order of the tests matters. A list without a positive entry, an empty one included, is
// dropped before its length is checked. For three classes {0.5, -1, 2} is stored as {0.5, 0, 2},
// but is refused with a message where the values are divisors.
void setgrain::operator()(sedcontroltype& sedcontrol, View1<const double> values) const
{
  const auto ispositive = [](double value) { return value > 0; };
  if (std::ranges::none_of(values, ispositive)) return;
  if (values.size() != sedcontrol.numgrains)
    errorsedmsgstr(name, ": One value for each grain class is required");
  if (isdivisor && !std::ranges::all_of(values, ispositive))
    errorsedmsgstr(name, ": Every correction factor must be above 0");
  Array1<double>& stored = sedcontrol.*coefficient.values;
  stored.resize(values.size());
  for (int k = 1; k <= values.size(); ++k) stored(k) = atleast(values(k), 0.0);
  sedcontrol.*coefficient.method = corfac::grain;
}

// Time and iterations

void setsedcontrolperiodmultiplier(sedcontroltype& sedcontrol, int periodmultiplier)
{
  // Zero and negative numbers become 1.
  sedcontrol.periodmultiplier = std::max(periodmultiplier, 1);
}

void setsedcontrolinittype(sedcontroltype& sedcontrol, int inittype)
{
  // Any number in this range passes, so the step types from nostep to repeatedstep need
  // consecutive numbers.
  if (inittype < nostep || inittype > repeatedstep) return;
  sedcontrol.inittype = inittype;
  passon(sedcontrol, settrancontrolinittype, inittype);
}

void setsedcontrolminouteriterations(sedcontroltype& sedcontrol, int minouteriter)
{
  // Not compared with the maximum, so the caller keeps the two in order.
  sedcontrol.minouteriter = minouteriter;
  passon(sedcontrol, settrancontrolminouteriterations, minouteriter);
}

void setsedcontrolmaxouteriterations(sedcontroltype& sedcontrol, int maxouteriter)
{
  sedcontrol.maxouteriter = maxouteriter;
  passon(sedcontrol, settrancontrolmaxouteriterations, maxouteriter);
}

void setsedcontrolouterconccormaxabstol(sedcontroltype& sedcontrol, double tolconccormaxabs)
{
  // Zero and negative tolerances pass. NaN and the infinities are dropped before the settings or
  // the transport records change.
  if (!std::isfinite(tolconccormaxabs)) return;
  sedcontrol.tolconccormaxabs = tolconccormaxabs;
  passon(sedcontrol, settrancontroloutercormaxabstolconst, tolconccormaxabs);
}

void setsedcontrolouterconccorrmstol(sedcontroltype& sedcontrol, double tolconccorrms)
{
  if (!std::isfinite(tolconccorrms)) return;
  sedcontrol.tolconccorrms = tolconccorrms;
  passon(sedcontrol, settrancontroloutercorrmstolconst, tolconccorrms);
}

void setsedcontrolmaxconctot(sedcontroltype& sedcontrol, double maxconctot)
{
  setmaxconc(sedcontrol.maxconctot, sedcontrol.trancontroltot, maxconctot);
}

void setsedcontrolmaxconcbed(sedcontroltype& sedcontrol, double maxconcbed)
{
  setmaxconc(sedcontrol.maxconcbed, sedcontrol.trancontrolbed, maxconcbed);
}

void setsedcontrolmaxconcsus(sedcontroltype& sedcontrol, double maxconcsus)
{
  setmaxconc(sedcontrol.maxconcsus, sedcontrol.trancontrolsus, maxconcsus);
}

// Bed change

void setsedcontrolcoeffbedslopebase(sedcontroltype& sedcontrol, double coeffbedslopebase)
{
  if (!std::isfinite(coeffbedslopebase)) return;
  // A coefficient of 1e-10 or less, negative ones included, counts as none: 1e-12 switches the
  // term off and stores 0, while 0.5 switches it on and is stored. So the switch and the
  // coefficient agree.
  sedcontrol.calcbedslopeterm = coeffbedslopebase > 1e-10;
  sedcontrol.coeffbedslopebase = sedcontrol.calcbedslopeterm ? coeffbedslopebase : 0;
}

void setsedcontrolavalanchemaxiterations(sedcontroltype& sedcontrol, int num)
{
  // -3 is stored as 0. Without iterations avalanching goes off, but a positive number doesn't
  // switch it on again.
  sedcontrol.maxiteraval = std::max(num, 0);
  if (num <= 0) sedcontrol.calcaval = false;
}

void setsedcontrolavalancherelaxationfactor(sedcontroltype& sedcontrol, double relax)
{
  if (!std::isfinite(relax)) return;
  // Stored as given, even when it is so small or negative that avalanching goes off.
  sedcontrol.relaxaval = relax;
  if (relax <= 1e-30) sedcontrol.calcaval = false;
}

// Erosion and deposition

void setsedcontrolerosdepototwetnoncohmethodid(sedcontroltype& sedcontrol, int methodid)
{
  // One number goes into two families, so it has to mean matching methods in the numbering of
  // erosion and of deposition.
  sedcontrol.erostotwetnoncohmethodid = sedcontrol.depototwetnoncohmethodid = methodid;
}

void setsedcontrolerosdepototwetnoncohmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  // The name is looked up in each family, so the two numbers may differ, unlike in the setter by
  // identifier.
  sedcontrol.erostotwetnoncohmethodid = computesedcontrolerosmethodid(methodname);
  sedcontrol.depototwetnoncohmethodid = computesedcontroldepomethodid(methodname);
}

void setsedcontrolerosratetotconst(sedcontroltype& sedcontrol, double erosratetotconst)
{
  // A rate of 0 is accepted and still chooses the constant method. The switch calccohesives is
  // left alone.
  if (!std::isfinite(erosratetotconst) || erosratetotconst < 0) return;
  sedcontrol.erosrateconst = erosratetotconst;
  sedcontrol.erostotwetnoncohmethodid = sedcontrol.erostotwetcohmethodid = eros::constant;
}

void setsedcontrolerostotwetcohmethodid(sedcontroltype& sedcontrol, int methodid)
{
  constexpr setid set{&sedcontroltype::erostotwetcohmethodid,
                      among({eros::none, eros::adaptation, eros::nonlinear, eros::linear, eros::constant}),
                      "SETSedControlErosTotWetCohMethodID: Invalid Coheisve Wet Erosion Method ID: "};
  set(sedcontrol, methodid);
  // Erosion none clears the switch even if a deposition method is set. To keep the cohesives on,
  // set the deposition method afterwards.
  sedcontrol.calccohesives = methodid != eros::none;
}

void setsedcontrolerostotwetcohmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontrolerostotwetcohmethodid(sedcontrol, computesedcontrolerosmethodid(methodname));
}

void setsedcontroldepototwetcohmethodid(sedcontroltype& sedcontrol, int methodid)
{
  sedcontrol.depototwetcohmethodid = methodid;
  // Only switches on; with none for the deposition, the switch stays as the erosion setter left
  // it.
  if (methodid != depo::none) sedcontrol.calccohesives = true;
}

void setsedcontroldepototwetcohmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontroldepototwetcohmethodid(sedcontrol, computesedcontroldepomethodid(methodname));
}

void setsedcontrolerosdepototwetcohmethodname(sedcontroltype& sedcontrol, std::string_view erosdepomethodname)
{
  // Holds 10 * erosion + deposition, so 32 unpacks to erosion 3 and deposition 2. This needs
  // deposition identifiers of 0 to 9 and no negative ones. The result is dereferenced unchecked,
  // so findmethod has to yield a value or not return.
  const int both = *findmethod(cohesivepairnames, erosdepomethodname);
  // Stored directly and not through setsedcontrolerostotwetcohmethodid, whose set doesn't list
  // foster and alhamdan.
  sedcontrol.erostotwetcohmethodid = both / 10;
  sedcontrol.depototwetcohmethodid = both % 10;
  sedcontrol.calccohesives = both != pair(eros::none, depo::none);
}

void setsedcontrolcohesivecriticalsheardeposition(sedcontroltype& sedcontrol, double shearcritdepo)
{
  if (!std::isfinite(shearcritdepo) || shearcritdepo >= 1e6) return;
  // 0.06 is stored and chooses Krone, while 1e-8 or a negative shear stores 0 and chooses
  // Winterwerp. From 1e6 up the call has already returned without a change.
  const bool hasthreshold = shearcritdepo >= 1e-6;
  sedcontrol.depocritshear = hasthreshold ? shearcritdepo : 0;
  sedcontrol.depototwetcohmethodid = hasthreshold ? depo::krone : depo::winterwerp;
}

void setsedcontrolconsolidationtable(sedcontroltype& sedcontrol, View1<const double> consoltimes,
                                     View1<const double> consoldrydensities)
{
  checkcolumns("SETSedControlConsolidationTable", consoltimes, consoldrydensities);
  sedcontrol.numconsol = consoltimes.size();
  // The floor admits an age of 0. The densities have none, so they must be above 0 for a finite
  // logarithm.
  sedcontrol.logtimetable = logarithms(consoltimes, 1e-6);
  sedcontrol.logdrydensitytable = logarithms(consoldrydensities);
  sedcontrol.consolmethodid = consol::table;
  sedcontrol.calcconsol = true;
}

// Incipient motion and roughness

void setsedcontrolincipientmotion(sedcontroltype& sedcontrol, std::string_view incipmotionnoncohmethodname,
                                  View1<const double> incipmotionuser,
                                  std::string_view incipmotionmixedmethodname, double fraccohmin,
                                  double fraccohmax)
{
  // Must come first, as the method it stores decides whether the user's values are Shields numbers
  // or shears. If findmethod returns nothing for the name, the earlier method decides.
  setsedcontrolincipientmotionnoncohmethodname(sedcontrol, incipmotionnoncohmethodname);
  if (sedcontrol.incipmotionnoncohmethodid == incipmotion::shields) {
    sedcontrol.thetacruser = copyof(incipmotionuser);
    // The other table is released, so that values from an earlier choice don't stay beside the new
    // ones.
    sedcontrol.taucruser.release();
  } else if (sedcontrol.incipmotionnoncohmethodid == incipmotion::shear) {
    sedcontrol.taucruser = copyof(incipmotionuser);
    sedcontrol.thetacruser.release();
  }
  setsedcontrolincipientmotionmixedmethodname(sedcontrol, incipmotionmixedmethodname);
  setsedcontrolcohesivefractionmin(sedcontrol, fraccohmin);
  setsedcontrolcohesivefractionmax(sedcontrol, fraccohmax);
}

void setsedcontrolincipientmotionshear(sedcontroltype& sedcontrol, View1<const double> taucruser)
{
  sedcontrol.taucruser = copyof(taucruser);
}

void setsedcontrolroughmegaripplemethodid(sedcontroltype& sedcontrol, int methodid)
{
  if (methodid != roughripple::vanrijn2007)
    refuseid("SETSedControlRoughMegaRippleMethodID: Invalid Mega-Ripple Roughness Method ID: ", methodid);
  // The number tested belongs to the ripple family, the one stored to the mega-ripple family.
  // Storing methodid itself would need both to be numbered alike.
  sedcontrol.roughmegaripplemethodid = roughmegaripple::vanrijn2007;
}

// Correction factors

void setsedcontrolcorfactotmethodid(sedcontroltype& sedcontrol, int methodid)
{
  constexpr setid set{&sedcontroltype::corfactotmethodid,
                      among({corfac::none, corfac::grain, corfac::weighted}),
                      "SETSedControlCorFacTotMethodID: Invalid Total-load Correction Factor Method ID: "};
  setcorfacmethod(sedcontrol, set, sedcontrol.trancontroltot, methodid);
}

void setsedcontrolcorfactotmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontrolcorfactotmethodid(sedcontrol, computesedcontrolcorfactotmethodid(methodname));
}

void setsedcontrolcorfacbedmethodid(sedcontroltype& sedcontrol, int methodid)
{
  constexpr setid set{&sedcontroltype::corfacbedmethodid,
                      among({corfac::none, corfac::grain, corfac::bedloadvelocity}),
                      "SETSedControlCorFacBedMethodID: Invalid Bed-load Correction Factor Method ID: "};
  setcorfacmethod(sedcontrol, set, sedcontrol.trancontrolbed, methodid);
}

void setsedcontrolcorfacbedmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontrolcorfacbedmethodid(sedcontrol, computesedcontrolcorfacbedmethodid(methodname));
  // The method is read back from the settings, since the same name must then also be looked up
  // among the bed-load velocities.
  if (sedcontrol.corfacbedmethodid == corfac::bedloadvelocity)
    setsedcontrolbedloadvelocitymethodname(sedcontrol, methodname);
}

void setsedcontrolcorfacsusmethodid(sedcontroltype& sedcontrol, int methodid)
{
  constexpr setid set{&sedcontroltype::corfacsusmethodid,
                      among({corfac::none, corfac::grain, corfac::exponential, corfac::rouse}),
                      "SETSedControlCorFacSusMethodID: Invalid Suspended-load Correction Factor Method ID: "};
  setcorfacmethod(sedcontrol, set, sedcontrol.trancontrolsus, methodid);
}

void setsedcontrolcorfacsusmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontrolcorfacsusmethodid(sedcontrol, computesedcontrolcorfacsusmethodid(methodname));
}

// Adaptation and fall velocity

void setsedcontroladapttot(sedcontroltype& sedcontrol, std::string_view adapttotmethodname,
                           std::optional<double> adaptlengthtot, std::optional<double> adapttimetot,
                           std::optional<double> adaptcoefftot, std::optional<double> adapteroslengthtot,
                           std::optional<double> adaptdepolengthtot)
{
  // A value that isn't given keeps the stored one, and one given for another method is ignored:
  // with the method time, adaptlengthtot has no effect. No bounds are applied here.
  const auto take = [](double& field, std::optional<double> given) { field = given.value_or(field); };
  sedcontrol.adapttotmethodid = *findmethod(adapttotcombinednames, adapttotmethodname);
  switch (sedcontrol.adapttotmethodid) {
  case adapttot::length: take(sedcontrol.adaptlengthtot, adaptlengthtot); break;
  case adapttot::time: take(sedcontrol.adapttimetot, adapttimetot); break;
  case adapttot::coefficient: take(sedcontrol.adaptcoefftot, adaptcoefftot); break;
  case adapttot::erosdepolength:
    take(sedcontrol.adapteroslengthtot, adapteroslengthtot);
    take(sedcontrol.adaptdepolengthtot, adaptdepolengthtot);
  }
}

void setsedcontrolfallvelflocmethodid(sedcontroltype& sedcontrol, int methodid)
{
  constexpr setid set{&sedcontroltype::fallvelflocmethodid, between(fallvelfloc::none, fallvelfloc::table),
                      "SETSedControlFallVelFlocMethodID: Invalid Sediment Fall Velocity Method ID: "};
  set(sedcontrol, methodid);
  sedcontrol.calcflocculation = methodid != fallvelfloc::none;
}

void setsedcontrolfallvelflocmethodname(sedcontroltype& sedcontrol, std::string_view methodname)
{
  setsedcontrolfallvelflocmethodid(sedcontrol, computesedcontrolfallvelflocmethodid(methodname));
}

void setsedcontrolflocculationtable(sedcontroltype& sedcontrol, View1<const double> concfloc,
                                    View1<const double> fallvelfloc)
{
  checkcolumns("SETSedControlFlocculationTable", concfloc, fallvelfloc);
  // The columns are stored first because computesedcontrolfloctable reads them from the settings.
  sedcontrol.concfloc = copyof(concfloc);
  sedcontrol.fallvelfloc = copyof(fallvelfloc);
  computesedcontrolfloctable(sedcontrol);
  // Before :: C++ looks up only namespaces, types and templates, so this fallvelfloc is the family
  // of methods and not the parameter of the same name.
  setsedcontrolfallvelflocmethodid(sedcontrol, fallvelfloc::table);
}

// Has to run again whenever concfloc or fallvelfloc changes, or the derived values belong to an
// older table.
void computesedcontrolfloctable(sedcontroltype& sedcontrol)
{
  sedcontrol.numfloc = sedcontrol.concfloc.size();
  // A concentration of 0 gets ln(1e-20), about -46.1. Fall velocities have no such floor and must
  // be above 0 for a finite logarithm.
  sedcontrol.logconcfloc = logarithms(sedcontrol.concfloc, 1e-20);
  sedcontrol.logfallvelfloc = logarithms(sedcontrol.fallvelfloc);
  sedcontrol.indmax = placeoflargest(sedcontrol.fallvelfloc.view());
}

} // namespace surface::sedcontrolmodule
