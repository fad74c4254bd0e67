/*
 * Turns the settling laws into deposition coefficients for each sub-region in two stages. First a
 * velocity for each active cell and class goes into celldepocoeffwet, by one law for the
 * noncohesive classes and another for the mud. Then each sub-region's depocoeff becomes that
 * velocity times a weight and the sub-region's wet fraction. The second stage takes the velocities
 * as they stand, so it can also run alone. The rates come from a separate call that multiplies the
 * finished coefficients by concentrations.
 */
#include "Sediment/src/Processes/SedCoeffDataDepo.h"

#include "Sediment/src/Bed/SedBedMeasures.h"
#include "Sediment/src/Processes/SedCoeffDataClasses.h"
#include "Sediment/src/Processes/SedCoeffDataDetachment.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetupGetters.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;

namespace sedcoeffdatadepomodule {

namespace {

// In water with less unit flow the capacities tell nothing, ft2/s.
constexpr double stillflow = 1e-6;

double adaptationvelocity(const sedcoeffdatatype& sedcoeffdata, int j, int k)
{
  // The index orders differ: the load's coefficients are (cell, class), the fall velocities
  // (class, cell).
  const seddataloadtype& load = sedcoeffdata.seddatatot;
  return sed_depo_vel_adapt(load.celladaptcoeff(j, k), load.celladvcoeff(j, k), sedcoeffdata.fallvel(k, j));
}

void computesedcoeffdatadepoveltotwetadapt(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  setactivecells(sedcoeffdata, sedcoeffdata.seddatatot.celldepocoeffwet, noncohesive(sedgrains),
                 [&](int j, int k) { return adaptationvelocity(sedcoeffdata, j, k); });
}

// A class that the lowest sub-region doesn't give up isn't deposited below the critical shear either.
void computesedcoeffdatadepoveltotwetcritshear(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                               const sedcontroltype& sedcontrol)
{
  // Runs over the noncohesive classes only, so the mud's columns stay with the cohesive law.
  setactivecells(sedcoeffdata, sedcoeffdata.seddatatot.celldepocoeffwet, noncohesive(sedgrains),
                 [&](int j, int k) {
                   // The comparison is strict. With a critical shear of 0.02, a class at rest gets
                   // 0 at a shear of 0.01 but the adaptation velocity at 0.02.
                   const bool isbelow = sedcoeffdata.sedhydro.cellbedsheartotal(j) < sedcontrol.depocritshear;
                   // Nothing in the deposition code renews these rates, so they are the ones that
                   // the last erosion call left. Below 1e-30 a rate counts as none.
                   const bool rests = sedcoeffdata.seddatatot.cells(j).erosrate(k, 1) < 1e-30;
                   return isbelow && rests ? 0 : adaptationvelocity(sedcoeffdata, j, k);
                 });
}

// Below its capacity a class settles so that it would just balance its erosion there.
template <detachment law>
void fillbydetachment(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Without noncohesive classes nothing would be written, so the unit flows and fractions needn't
  // be renewed.
  if (noncohesive(sedgrains).empty()) return;
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  // The false asks for the fractions of the wet part as a whole, which is the place used below. It
  // has to agree with the wetpart given to placeof.
  updatefractions(sedcoeffdata, sedgrains, false);
  foreachactivecell(sedcoeffdata, [&](int j) {
    // One place stands for all the water of the cell, as there is one velocity per cell and class.
    // Its transport capacity is therefore a mean over the wet sub-regions.
    const detachmentplace place = placeof<law>(sedcoeffdata, sedcontrol, j, wetpart);
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) {
      // The capacity is that of a bed of this class alone, and the fraction brings it down to the
      // real bed: 8e-4 at a fraction of 0.25 gives 2e-4.
      const double detaching =
          place.fractions(k) * detachmentcapacity<law>(sedcoeffdata, sedcontrol, place, k);
      const double tranpot = place.fractions(k) * transportcapacity(sedcoeffdata, place, k);
      // Capacity over unit flow is a concentration, comparable to the one from the setup: 0.002
      // slug/(ft s) over 0.5 ft2/s is 0.004 slug/ft3. The floor on q prevents a division by zero
      // in still water.
      sedcoeffdata.seddatatot.celldepocoeffwet(j, k) = sed_depo_vel_foster(
          fosteralpha, sedcoeffdata.fallvel(k, j), detaching, tranpot / atleast(place.q, 1e-10),
          sedsetupmodule::getsedsetupcontotinicellgrain(sedsetup, j, k));
    }
  });
}
// The law is a template argument, so the two names share one loop and differ only in what placeof
// and detachmentcapacity compute.
constexpr auto& computesedcoeffdatadepoveltotwetfoster = fillbydetachment<detachment::byshear>;
constexpr auto& computesedcoeffdatadepoveltotwetalhamdan = fillbydetachment<detachment::bystreampower>;

void computesedcoeffdatadepoveltotwetwinterwerp(sedcoeffdatatype& sedcoeffdata,
                                                const sedgrainstype& sedgrains)
{
  // The velocity follows from the fall velocity alone; neither the shear nor the concentration is
  // read.
  setactivecells(sedcoeffdata, sedcoeffdata.seddatatot.celldepocoeffwet, cohesive(sedgrains),
                 [&](int j, int k) { return sed_depo_vel_winterwerp(sedcoeffdata.fallvel(k, j)); });
}

// Mud isn't deposited at a shear that erodes it.
double criticalshearofdeposition(const sedcoeffdatatype& sedcoeffdata, double depocritshear, int j)
{
  // Without an erosion threshold in the data, the setting stands by itself.
  if (!sedcoeffdata.cellshearerosa.allocated()) return depocritshear;
  // One density for the cell, because the velocity is per cell too. The cohesive erosion laws take
  // the top layer of each sub-region instead.
  const double density = sedbedmodule::computesedbedcelldrydensitywet(*sedcoeffdata.sedbed, j);
  // The smaller of the two wins: a setting of 0.02 with an erosion threshold of 0.015 gives 0.015,
  // with a threshold of 0.05 it stays 0.02.
  return atmost(depocritshear, cohesivevalue(sedcoeffdata, cohesivepairs::sheareros, j, density));
}

void computesedcoeffdatadepoveltotwetkrone(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                           const sedcontroltype& sedcontrol)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    // Doesn't depend on the class, so it is found once per cell; the mud classes then differ only
    // by their fall velocity.
    const double taucd = criticalshearofdeposition(sedcoeffdata, sedcontrol.depocritshear, j);
    for (int k = 1; k <= sedgrains.numcohesive; ++k)
      sedcoeffdata.seddatatot.celldepocoeffwet(j, k) =
          sed_depo_vel_krone(sedcoeffdata.sedhydro.cellbedsheartotal(j), taucd, sedcoeffdata.fallvel(k, j));
  });
}

// Each sub-region gets the cell's velocities times its weight, on its wet fraction.
template <class Weight>
void spreadvelocities(sedcoeffdatatype& sedcoeffdata, int j, const Weight& weight)
{
  const View2<double> coefficients = sedcoeffdata.seddatatot.cells(j).depocoeff;
  const TableColumn<const double> velocities = sedcoeffdata.seddatatot.celldepocoeffwet.row(j);
  const View1<const double> fracwet = sedcoeffdata.sedbathy->cells(j).subcellfracwet;
  for (int s = 1; s <= fracwet.size(); ++s) {
    // The wet fraction turns a velocity over water into one per plan area: 0.01 ft/s with weight 1
    // and 0.4 of the sub-region wet gives 0.004. The weight is asked for in dry sub-regions too,
    // so it must be finite there.
    const double share = weight(s) * fracwet(s);
    for (int k = 1; k <= velocities.size(); ++k) coefficients(k, s) = share * velocities(k);
  }
}

// Like spreadvelocities, with the wet sub-regions' weights scaled to a mean of 1.
template <class Weight>
void spreadinproportion(sedcoeffdatatype& sedcoeffdata, int j, const Weight& weight)
{
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(j);
  double total = 0;
  for (int s = 1; s <= terrain.numsubregionswet; ++s) total += terrain.subcelldiffareawet(s) * weight(s);
  // Keeps the cell's total deposition. Wet areas of 100 and 300 with weights 2 and 1 total 500, so
  // the scale is 400 / 500 = 0.8 and the factors are 1.6 and 0.8: 100 * 1.6 + 300 * 0.8 = 400
  // again. The floor covers a total of zero.
  const double scale = sedcoeffdata.sedbathy->cellareawet(j) / atleast(total, 1e-10);
  spreadvelocities(sedcoeffdata, j,
                   [&](int s) { return s <= terrain.numsubregionswet ? weight(s) * scale : 0; });
}

void computesedcoeffdatadepocoefftotveneercell(sedcoeffdatatype& sedcoeffdata, int j)
{
  spreadvelocities(sedcoeffdata, j, [](int) { return 1.0; });
}

void computesedcoeffdatadepocoefftotdepthcell(sedcoeffdatatype& sedcoeffdata, double deposubcellexp, int j)
{
  const View1<const double> depths = sedcoeffdata.sedhydro.cells(j).subcelldepth;
  // An exponent of 0 weighs all wet sub-regions alike; with 1, a depth of 3 gets three times what
  // a depth of 1 gets.
  spreadinproportion(sedcoeffdata, j, [&](int s) { return std::pow(depths(s), deposubcellexp); });
}

void computesedcoeffdatadepocoefftotcapacitycell(sedcoeffdatatype& sedcoeffdata, int j)
{
  const double q = sedcoeffdata.sedhydro.cellq(j);
  // Written as a negation so that a q that is NaN also falls back to equal weights.
  if (!(q > stillflow)) return computesedcoeffdatadepocoefftotveneercell(sedcoeffdata, j);
  const View2<const double> tranpot = sedcoeffdata.seddatatot.cells(j).tranpotwet;
  // The capacities of all classes are added up, so every class is spread by the same pattern. The
  // floor keeps a sub-region without any capacity from having a weight of 0.
  spreadinproportion(sedcoeffdata, j, [&](int s) { return atleast(sum(tranpot.column(s)) / q, 1e-10); });
}

void computesedcoeffdatadepocoefftotveneer(sedcoeffdatatype& sedcoeffdata)
{
  foreachactivecell(sedcoeffdata, [&](int j) { computesedcoeffdatadepocoefftotveneercell(sedcoeffdata, j); });
}

void computesedcoeffdatadepocoefftotdepth(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesedcoeffdatadepocoefftotdepthcell(sedcoeffdata, sedcontrol.deposubcellexp, j);
  });
}

void computesedcoeffdatadepocoefftotcapacity(sedcoeffdatatype& sedcoeffdata)
{
  // Must come before the loop, since each cell tests its unit flow against stillflow and divides
  // by it.
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  foreachactivecell(sedcoeffdata,
                    [&](int j) { computesedcoeffdatadepocoefftotcapacitycell(sedcoeffdata, j); });
}

void computesedcoeffdatadeporatetotcell(sedcoeffdatatype& sedcoeffdata, View2<const double> ctk, int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  for (int s = 1; s <= load.numsubregions; ++s)
    for (int k = 1; k <= sedcoeffdata.numgrains; ++k) load.deporate(k, s) = load.depocoeff(k, s) * ctk(j, k);
}

} // namespace

void computesedcoeffdatadepocoefftotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  constexpr std::string_view badmethod =
      "COMPUTESedCoeffDataDepoCoeffTotWet: Invalid wet area deposition method ID: ";
  // The two switches write separate columns of the same array. A method of none leaves its columns
  // as they were.
  switch (const int method = sedcontrol.depototwetnoncohmethodid) {
  case depo::none: break;
  case depo::adaptation: computesedcoeffdatadepoveltotwetadapt(sedcoeffdata, sedgrains); break;
  case depo::foster:
    computesedcoeffdatadepoveltotwetfoster(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    break;
  case depo::alhamdan:
    computesedcoeffdatadepoveltotwetalhamdan(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    break;
  case depo::criticalshear:
    computesedcoeffdatadepoveltotwetcritshear(sedcoeffdata, sedgrains, sedcontrol);
    break;
  default: sedmessengermodule::errorsedmsgint1(badmethod, method);
  }
  switch (const int method = sedcontrol.depototwetcohmethodid) {
  case depo::none: break;
  case depo::winterwerp: computesedcoeffdatadepoveltotwetwinterwerp(sedcoeffdata, sedgrains); break;
  case depo::krone: computesedcoeffdatadepoveltotwetkrone(sedcoeffdata, sedgrains, sedcontrol); break;
  default: sedmessengermodule::errorsedmsgint1(badmethod, method);
  }
}

} // namespace sedcoeffdatadepomodule

using namespace sedcoeffdatadepomodule;

void computesedcoeffdatadepotot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The velocities go first, because the second call reads them from celldepocoeffwet.
  computesedcoeffdatadepocoefftotwet(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  computesedcoeffdatadepocoefftot(sedcoeffdata, sedcontrol);
}

void computesedcoeffdatadepocoefftot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // There is no default: with another ID the coefficients keep their values.
  switch (sedcontrol.deposubcellmethodid) {
  case deposubcell::constant: return computesedcoeffdatadepocoefftotveneer(sedcoeffdata);
  case deposubcell::depthweighted: return computesedcoeffdatadepocoefftotdepth(sedcoeffdata, sedcontrol);
  case deposubcell::capacityweighted: return computesedcoeffdatadepocoefftotcapacity(sedcoeffdata);
  }
}

void computesedcoeffdatadeporatetot(sedcoeffdatatype& sedcoeffdata, View2<const double> ctk)
{
  foreachactivecell(sedcoeffdata, [&](int j) { computesedcoeffdatadeporatetotcell(sedcoeffdata, ctk, j); });
}

} // namespace surface::sedcoeffdatamodule
