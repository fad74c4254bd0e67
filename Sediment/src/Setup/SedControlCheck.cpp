// What the settings leave open follows from the transport formula and the grain classes.
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"

#include <algorithm>
#include <cmath>

namespace surface::sedcontrolmodule {

using namespace sedmessengermodule;
using namespace transportcontrol;

namespace {

// The critical value of a formula, on which the corrections of incipient motion act.
enum class critical { none, shear, shields, velocity };

// Each row tells what goes with one transport formula. The incipient motion, grain roughness,
// hiding method and hiding exponent are defaults that give way to a choice from the cards, whereas
// corrected and hastwoloads describe the formula itself and hold whatever the cards say.
struct companions {
  int formula;
  int incipientmotion;
  int grainroughness;
  int hiding;
  critical corrected;
  bool hastwoloads = false;  // it computes bed load and suspended load apart
  double hidingexponent = 0; // 0: none was fitted for it
};

// clang-format off
constexpr companions byformula[] = {
    {tranpot::none, incipmotion::soulsby, roughgrain::liliu, hidexp::wu, critical::none},
    {tranpot::ackerswhite, incipmotion::soulsby, roughgrain::liliu, hidexp::proffittsutherland, critical::none},
    {tranpot::engelundhansen, incipmotion::soulsby, roughgrain::liliu, hidexp::none, critical::shear},
    {tranpot::laursen, incipmotion::laursencopeland, roughgrain::laursencopeland, hidexp::none,
     critical::shear},
    {tranpot::laursencopeland, incipmotion::laursencopeland, roughgrain::laursencopeland, hidexp::none,
     critical::shear},
    {tranpot::meyerpetermuller, incipmotion::meyerpetermuller, roughgrain::schlichting, hidexp::none,
     critical::shear},
    {tranpot::toffaleti, incipmotion::soulsby, roughgrain::toffaleti, hidexp::none, critical::none, true},
    {tranpot::toffaletimpm, incipmotion::meyerpetermuller, roughgrain::toffaleti, hidexp::none,
     critical::shear, true},
    {tranpot::yang, incipmotion::yang, roughgrain::liliu, hidexp::wu, critical::velocity, false, 0.3},
    {tranpot::wilcockcrowe, incipmotion::wilcockcrowe, roughgrain::wilcock, hidexp::wilcockcrowe,
     critical::shear},
    {tranpot::lundcirp, incipmotion::soulsby, roughgrain::liliu, hidexp::wu, critical::shear, true, 1.0},
    {tranpot::soulsbyvanrijn, incipmotion::vanrijn, roughgrain::liliu, hidexp::wu, critical::velocity,
     true, 0.3},
    {tranpot::vanrijn, incipmotion::vanrijn, roughgrain::vanrijn, hidexp::wu, critical::velocity, true, 0.3},
    {tranpot::yalin, incipmotion::soulsby, roughgrain::liliu, hidexp::wu, critical::shields},
    {tranpot::kilincrichardson, incipmotion::soulsby, roughgrain::liliu, hidexp::wu, critical::shear},
    {tranpot::wu, incipmotion::wu, roughgrain::liliu, hidexp::wu, critical::shear, true, 0.6}};
// clang-format on

const companions& companionsof(int formula)
{
  // A row is found by its formula number and not by its place, so the rows can stand in any order.
  // A new formula needs a row before it can be used; tranpot::none has one too, because
  // checksedcontrol makes this lookup without testing for it.
  const auto found = std::ranges::find(byformula, formula, &companions::formula);
  if (found == std::end(byformula))
    errorsedmsgint1("CHECKSedControl: Unknown transport potential formula ID: ", std::int8_t(formula));
  return *found;
}

// Zero means that nothing was chosen. Once a method is filled in, a later call leaves it alone, so
// among several calls on the same method the first that applies wins.
void chooseifnone(int& methodid, int choice)
{
  if (methodid == 0) methodid = choice;
}

// A weighted coefficient of the total load needs those of the bed load and of the suspended load. Correction
// factors and advection coefficients number their methods alike.
void choosepartners(sedcontroltype& sedcontrol, int& bedmethodid, int& susmethodid)
{
  chooseifnone(bedmethodid, corfac::bedloadvelocity);
  // Tested after the default is filled in, so that it covers a bed method from the cards as well
  // as the one chosen just above. That method needs a formula for the bed load velocity in turn.
  if (bedmethodid == corfac::bedloadvelocity)
    chooseifnone(sedcontrol.bedloadvelmethodid, bedloadvel::vanrijnwu);
  chooseifnone(susmethodid, corfac::exponential);
}

void checktransport(sedcontroltype& sedcontrol)
{
  sedcontrol.maxouteriter = std::max(sedcontrol.maxouteriter, 1);
  // The two express the same lag of the sediment behind the water.
  if (sedcontrol.corfactotmethodid != corfac::none) sedcontrol.advcoefftotmethodid = advcoeff::none;
  if (sedcontrol.calctrantot) {
    if (sedcontrol.corfactotmethodid == corfac::weighted)
      choosepartners(sedcontrol, sedcontrol.corfacbedmethodid, sedcontrol.corfacsusmethodid);
    // At most one of these two branches runs: a weighted correction factor is not none, so the
    // advection method has already been reset above.
    if (sedcontrol.advcoefftotmethodid == advcoeff::weighted)
      choosepartners(sedcontrol, sedcontrol.advcoeffbedmethodid, sedcontrol.advcoeffsusmethodid);
    settrancontroladvcoeffcalc(sedcontrol.trancontroltot, sedcontrol.advcoefftotmethodid != advcoeff::none);
  }
  // The beta flags come after the partners, since choosepartners can turn a bed or suspended
  // correction factor from none into a real method. Set earlier, the flag would stay off for a
  // factor that is in use.
  settrancontrolusebeta(sedcontrol.trancontroltot, sedcontrol.corfactotmethodid != corfac::none);
  settrancontrolusebeta(sedcontrol.trancontrolbed, sedcontrol.corfacbedmethodid != corfac::none);
  settrancontrolusebeta(sedcontrol.trancontrolsus, sedcontrol.corfacsusmethodid != corfac::none);
  // Comes last so that the check sees the final flags.
  foreachsolvedload(sedcontrol, [&](loadkind kind) { checktrancontrol(sedcontrol.trancontrol(kind)); });
}

// Drops the methods of a kind of sediment that no class has.
void checkclasses(sedcontroltype& sedcontrol, int numcohesive)
{
  // If all classes are cohesive, dropping the formula here also avoids the error for an unassigned
  // one in checkformula, and makes companionsof return the row of tranpot::none.
  if (numcohesive == sedcontrol.numgrains) {
    sedcontrol.erostotwetnoncohmethodid = eros::none;
    sedcontrol.depototwetnoncohmethodid = depo::none;
    sedcontrol.tranpottotwetmethodid = tranpot::none;
  }
  if (numcohesive == 0) {
    sedcontrol.erostotwetcohmethodid = eros::none;
    sedcontrol.depototwetcohmethodid = depo::none;
    sedcontrol.erostotwetnoncohmixedmethodid = erosmixed::none;
    sedcontrol.incipmotionmixedmethodid = incipmotionmixed::none;
  }
  // One class cannot be sorted or hide behind another. The resets last: checkactivelayer returns
  // early without bed sorting, and checkhiding fills in only an unassigned method, not none.
  if (sedcontrol.numgrains == 1) {
    sedcontrol.bedsortingmethodid = bedsorting::none;
    sedcontrol.drydensitymethodid = drydensitybulk::none;
    sedcontrol.activelayerthicknessmethodid = activelayer::none;
    sedcontrol.hidexpmethodid = hidexp::none;
    if (sedcontrol.calccohesives) sedcontrol.drydensitydepocohmethodid = drydensitydepocoh::none;
    if (sedcontrol.calcnoncohesives) sedcontrol.drydensitydepononcohmethodid = drydensitydepononcoh::none;
  }
}

// Follows checkclasses, so a formula or a constant erosion rate is not demanded for a kind of
// sediment that no class has. A negative rate stands for one that was not given; 0 is accepted.
void checkformula(const sedcontroltype& sedcontrol)
{
  if (sedcontrol.tranpottotwetmethodid == tranpot::unassigned)
    errorsedmsggen("CHECKSedControl: Transport potential formula is UNASSIGNED");
  if (sedcontrol.tranpottotwetmethodid == tranpot::lundcirp)
    warningsedmsggen("CHECKSedControl: LUND_CIRP is not available; its transport potential is 0");
  const bool isconstant = sedcontrol.erostotwetnoncohmethodid == eros::constant ||
                          sedcontrol.erostotwetcohmethodid == eros::constant;
  if (isconstant && sedcontrol.erosrateconst < 0)
    errorsedmsggen("CHECKSedControl: Erosion rate must be specified for Constant Erosion Method");
}

// Whether a column of logarithms has so many rows, at least one, that all belong to positive numbers.
bool isfilled(View1<const double> logs, int rows)
{
  // The logarithms show the sign of the values: that of 0 is minus infinity and that of a negative
  // number is not a number, and isfinite refuses both. The test for rows is needed because all_of
  // is true for an empty column.
  return rows > 0 && logs.size() == rows &&
         std::ranges::all_of(logs, [](double x) { return std::isfinite(x); });
}

bool isrising(View1<const double> values)
{
  // Looks for a neighbouring pair whose left value is not smaller: 1, 2, 2 is refused because of
  // the pair 2, 2. A single value has no pair and passes.
  return std::ranges::adjacent_find(values, std::greater_equal()) == values.end();
}

void checkflocculation(sedcontroltype& sedcontrol)
{
  sedcontrol.calcflocculation = sedcontrol.fallvelflocmethodid != fallvelfloc::none;
  if (sedcontrol.fallvelflocmethodid == fallvelfloc::hwang && sedcontrol.cmfloc < sedcontrol.cnfloc / 2)
    errorsedmsggen(
        "CHECKSedControl: Invalid coefficients for Hwang floc settling method: m > n/2 is required");
  if (sedcontrol.fallvelflocmethodid != fallvelfloc::table) return;
  // The derived columns are computed anew before they are judged, so that the test applies to the
  // table as it stands now, whether it came from single cards or from a block.
  computesedcontrolfloctable(sedcontrol);
  // The logarithm keeps order, so rising logarithms mean rising concentrations. The settling
  // velocities need only be positive; they may rise and fall again.
  if (!isfilled(sedcontrol.logconcfloc, sedcontrol.numfloc) ||
      !isfilled(sedcontrol.logfallvelfloc, sedcontrol.numfloc) || !isrising(sedcontrol.logconcfloc))
    errorsedmsggen("CHECKSedControl: Flocculation table needs at least one row, ascending concentrations and "
                   "positive settling velocities");
}

void checkdrydensity(sedcontroltype& sedcontrol)
{
  // A critical shear that follows the dry density makes sense only where the density varies. For a
  // single class checkclasses has already set the density method to none, so it is dropped there
  // as well.
  if (sedcontrol.drydensitymethodid != drydensitybulk::variable)
    sedcontrol.critsheardrydensitymethodid = critsheardrydensity::none;
  // The table is tested only when consolidation is computed. Times must rise strictly, while
  // is_sorted lets densities stay level: densities of 50, 60, 60 pass, times of 1, 2, 2 do not.
  if (!sedcontrol.calcconsol)
    sedcontrol.consolmethodid = consol::none;
  else if (!isfilled(sedcontrol.logtimetable, sedcontrol.numconsol) ||
           !isfilled(sedcontrol.logdrydensitytable, sedcontrol.numconsol) ||
           !isrising(sedcontrol.logtimetable) || !std::ranges::is_sorted(sedcontrol.logdrydensitytable))
    errorsedmsggen(
        "CHECKSedControl: Consolidation table needs at least one row, ascending times and positive "
        "dry densities that never fall");
}

void checkroughness(sedcontroltype& sedcontrol, const companions& standard)
{
  // The pointers let the loop change the settings themselves. One pair of constants serves all
  // five methods, which relies on unassigned and none having the same numbers in each of their
  // lists.
  for (int* methodid :
       {&sedcontrol.roughgrainmethodid, &sedcontrol.roughtransportmethodid, &sedcontrol.roughripplemethodid,
        &sedcontrol.roughmegaripplemethodid, &sedcontrol.roughdunemethodid})
    if (*methodid == roughgrain::unassigned) *methodid = roughgrain::none;
  // Only the grain roughness takes a default from the formula. An explicit none cannot be told
  // from an open choice and is replaced too.
  chooseifnone(sedcontrol.roughgrainmethodid, standard.grainroughness);
}

void checkscales(sedcontroltype& sedcontrol)
{
  // The total scale is limited first because negative bed and suspended scales inherit it. With a
  // total of 2, a bed scale of -1 becomes 2, while a suspended scale of 0.5 stays.
  sedcontrol.scaletot = atleast(sedcontrol.scaletot, 0.0);
  if (sedcontrol.scalebed < 0) sedcontrol.scalebed = sedcontrol.scaletot;
  if (sedcontrol.scalesus < 0) sedcontrol.scalesus = sedcontrol.scaletot;
  // A factor of practically nothing also turns off the update of the bed elevation; the update of
  // the gradation is left as it is.
  if (sedcontrol.scalemorph <= 1e-10) {
    sedcontrol.scalemorph = 0;
    sedcontrol.updatebedelevation = false;
  }
}

void checkactivelayer(sedcontroltype& sedcontrol)
{
  constexpr double standardthickness = 0.05; // ft
  int& methodid = sedcontrol.activelayerthicknessmethodid;
  // This method needs ripples and dunes, so both get a formula. The test stands before the early
  // return and therefore applies without bed sorting too.
  if (methodid == activelayer::d90bedform) {
    chooseifnone(sedcontrol.ripplemethodid, ripple::raudkivi);
    chooseifnone(sedcontrol.dunemethodid, dune::vanrijn);
  }
  if (sedcontrol.bedsortingmethodid == bedsorting::none) return;
  // Has to precede the next line, which turns none into constant. The standard thickness applies
  // only when neither a method nor a thickness was given.
  if (methodid == activelayer::none && sedcontrol.db1const < 0) sedcontrol.db1const = standardthickness;
  chooseifnone(methodid, activelayer::constant);
  if (methodid != activelayer::constant) return;
  // A thickness of 0.05 with limits of 0.1 and 0.5 becomes 0.1. Should the limits cross, the upper
  // one wins because it is applied last.
  sedcontrol.db1const = std::min(std::max(sedcontrol.db1const, sedcontrol.db1min), sedcontrol.db1max);
  // Both limits shrink to the constant, so limiting a thickness by them gives the constant again.
  sedcontrol.db1min = sedcontrol.db1max = sedcontrol.db1const;
}

void checkhiding(sedcontroltype& sedcontrol, const companions& standard)
{
  constexpr double usualexponent = 0.3;
  if (sedcontrol.hidexpmethodid == hidexp::unassigned) sedcontrol.hidexpmethodid = standard.hiding;
  const bool hasexponent =
      sedcontrol.hidexpmethodid == hidexp::parker || sedcontrol.hidexpmethodid == hidexp::wu;
  // A negative exponent means that none was given; 0 or more is kept. Only the parker and wu
  // methods get a default here.
  if (!hasexponent || !(sedcontrol.cmhidexp < 0) || sedcontrol.tranpottotwetmethodid == tranpot::none) return;
  // The formula wu brings its fitted 0.6 and uses it without a message; ackerswhite has none, so
  // with the hiding method wu it gets 0.3 and the warning below.
  sedcontrol.cmhidexp = standard.hidingexponent > 0 ? standard.hidingexponent : usualexponent;
  if (standard.hidingexponent == 0)
    warningsedmsgint1("No hiding and exposure default value set for transport potential formula ID: ",
                      std::int8_t(sedcontrol.tranpottotwetmethodid));
}

void checkincipientmotion(sedcontroltype& sedcontrol, const companions& standard)
{
  // A list whose length differs from the number of classes is treated as not given, since its
  // values could not be matched to the classes.
  for (Array1<double>* given : {&sedcontrol.thetacruser, &sedcontrol.taucruser})
    if (given->size() != sedcontrol.numgrains) given->release();
  // Given thresholds choose the method that reads them.
  if (sedcontrol.thetacruser.allocated())
    chooseifnone(sedcontrol.incipmotionnoncohmethodid, incipmotion::shields);
  if (sedcontrol.taucruser.allocated())
    chooseifnone(sedcontrol.incipmotionnoncohmethodid, incipmotion::shear);
  // The formula's own method comes in only when neither the cards nor given thresholds have
  // decided.
  chooseifnone(sedcontrol.incipmotionnoncohmethodid, standard.incipientmotion);
  if (sedcontrol.incipmotionnoncohmethodid == incipmotion::shields) {
    if (!sedcontrol.thetacruser.allocated())
      errorsedmsggen(
          "CHECKSedControl: Critical Shields Number must be specified for Shields Incipient Motion Method");
    sedcontrol.taucruser.release();
  } else if (sedcontrol.incipmotionnoncohmethodid == incipmotion::shear) {
    if (!sedcontrol.taucruser.allocated())
      errorsedmsggen("CHECKSedControl: Critical Shear must be specified for Shields Incipient Motion Method");
    sedcontrol.thetacruser.release();
  }
  // Taken from the formula, not from the incipient motion method chosen above. At most one of the
  // three flags is true, and for critical::none all are false.
  sedcontrol.calccritshearcor = standard.corrected == critical::shear;
  sedcontrol.calccritshieldscor = standard.corrected == critical::shields;
  sedcontrol.calccritcurvelcor = standard.corrected == critical::velocity;
}

// Which kinds of sediment are computed.
void checkkinds(sedcontroltype& sedcontrol, int numcohesive)
{
  sedcontrol.calccohesives =
      sedcontrol.erostotwetcohmethodid != eros::none || sedcontrol.depototwetcohmethodid != depo::none;
  // Krone's formula divides by the critical shear for deposition, so it cannot work with a
  // threshold near 0.
  if (sedcontrol.depototwetcohmethodid == depo::krone && sedcontrol.depocritshear < 1e-6)
    sedcontrol.depototwetcohmethodid = depo::winterwerp;
  if (sedcontrol.calctrantot) {
    sedcontrol.calcnoncohesives = sedcontrol.tranpottotwetmethodid != tranpot::none;
    if (sedcontrol.calcnoncohesives)
      chooseifnone(sedcontrol.adapttotmethodid, adapttot::length);
    else
      sedcontrol.adapttotmethodid = adapttot::none;
  }
  // Comes last to override the choices above: if all classes are cohesive, they count as computed
  // even when neither an erosion nor a deposition method is set.
  if (numcohesive == sedcontrol.numgrains) {
    sedcontrol.calccohesives = true;
    sedcontrol.calcnoncohesives = false;
    sedcontrol.adapttotmethodid = adapttot::none;
    sedcontrol.erostotwetnoncohmixedmethodid = erosmixed::none;
  }
}

void checksubcells(sedcontroltype& sedcontrol, int maxsedsubcells)
{
  // The warnings compare the choices as they came in, so they must stand before the reset. What
  // the messages call veneer is deposubcell::constant in the code.
  if (maxsedsubcells == 1) {
    if (sedcontrol.erossubcellmethodid != erossubcell::constant)
      warningsedmsggen("Subcell erosion method must be Constant when maximum number of subregions is 1");
    if (sedcontrol.deposubcellmethodid != deposubcell::constant)
      warningsedmsggen("Subcell deposition method must be Veneer when maximum number of subregions is 1");
    sedcontrol.erossubcellmethodid = erossubcell::constant;
    sedcontrol.deposubcellmethodid = deposubcell::constant;
  } else if (sedcontrol.deposubcellmethodid == deposubcell::capacityweighted &&
             sedcontrol.erossubcellmethodid == erossubcell::constant) {
    warningsedmsggen(
        "Cannot use subcell capacity-weighted deposition and constant erosion methods together. ");
    warningsedmsggen("  Setting Subcell deposition to veneer method.", false);
    // Deposition gives way here and the chosen erosion method stays.
    sedcontrol.deposubcellmethodid = deposubcell::constant;
  }
}

} // namespace

// The order matters: checkclasses can drop the formula, so it must run before companionsof looks
// up the row that the later checks use. The grains must describe the same classes as the settings,
// because numcohesive is compared with numgrains.
void checksedcontrol(sedcontroltype& sedcontrol, const sedgrainstype& sedgrains, int maxsedsubcells)
{
  updatesedcontrol(sedcontrol); // cards may have chosen another model
  // Warns about a formula that is none already, not about one that checkclasses drops afterwards.
  if (sedcontrol.tranpottotwetmethodid == tranpot::none)
    warningsedmsggen("CHECKSedControl: Total-load Transport Potential set to None");
  checktransport(sedcontrol);
  checkclasses(sedcontrol, sedgrains.numcohesive);
  checkformula(sedcontrol);

  const companions& standard = companionsof(sedcontrol.tranpottotwetmethodid);
  checkroughness(sedcontrol, standard);
  checkscales(sedcontrol);
  chooseifnone(sedcontrol.fracsusmethodid, standard.hastwoloads ? fracsus::transport : fracsus::vanrijn);
  checkactivelayer(sedcontrol);
  checkhiding(sedcontrol, standard);
  checkincipientmotion(sedcontrol, standard);
  checkkinds(sedcontrol, sedgrains.numcohesive);
  checkflocculation(sedcontrol);
  checkdrydensity(sedcontrol);
  // Has an effect only if choosepartners has not already set a bed load velocity formula, since
  // chooseifnone keeps the first choice.
  if (sedcontrol.tranpotlim && standard.hastwoloads)
    chooseifnone(sedcontrol.bedloadvelmethodid, bedloadvel::current);
  sedcontrol.calcaval = bankscanslide(sedcontrol);
  checksubcells(sedcontrol, maxsedsubcells);
}

} // namespace surface::sedcontrolmodule
