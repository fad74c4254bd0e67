/*
 * Computes the fall velocities of the grain classes in stages. First each class gets a
 * single-grain velocity for each water, in fallvelgrain; flocculation and hindering then each
 * start from it and write fallvel, which is kept per cell. Flocculation covers classes 1 to
 * numfloccable and hindering those after numcohesive, so where the two ranges overlap the later
 * call wins. The velocity at d50 is interpolated from fallvel and so has to come last.
 */
#include "Sediment/src/Processes/SedCoeffDataFallVel.h"

#include "Common/src/Refresh.h"
#include "Sediment/src/Formulas/SedimentInterface.h"
#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetupGetters.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;
using sedmessengermodule::errorsedmsgint1;

namespace {

// At which the velocities of flocs were measured: 13 degrees Celsius.
constexpr double floctemperature = 55.4;
// Classes at their largest concentrations may add up to more than there is room for.
constexpr double densestsuspension = 0.99;

// Class k in water w; nothing for an identifier without a formula.
std::optional<double> singlefallvelocity(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol, int k, int w)
{
  // The water index is passed where updatesedcoeffdatahindfallvel passes a cell number, so water w
  // has to be the water of cell w.
  const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, w);
  const sedgrain grain = grainofclass(sedgrains, k);
  // Here gravity is the specific gravity, about 2.65 for 5.14 over 1.94 slug/ft3; the acceleration
  // is water.g.
  const double dstar = sedcoeffdata.dstar(k, w), gravity = grain.rho / water.rho;
  switch (sedcontrol.fallvelgrainmethodid) {
  // Gives back the value already stored, so the caller only checks it and writes it back
  // unchanged.
  case fallvelgrain::user: return sedcoeffdata.fallvelgrain(k, w);
  case fallvelgrain::rubey: return sed_fallvel_grain_rubey(water, grain);
  case fallvelgrain::toffaleti:
    return sedimentinterface::sedfallvelgraintoffaleti(grain.d, water.vk, sedcoeffdata.sedhydro.watertemp(w),
                                                       gravity);
  case fallvelgrain::vanrijn: return sed_fallvel_grain_vanrijn_us(water, grain);
  case fallvelgrain::dietrich:
    return sed_fallvel_dietrich(water, grain, sedgrains.coreyshape(k), sedgrains.powersroundness(k));
  case fallvelgrain::fair:
    return sedimentinterface::sedfallvelgrainfairus(gravity, grain.d, water.vk, water.g);
  case fallvelgrain::soulsby: return sed_fallvel_grain_soulsby(water, grain, dstar, 0);
  case fallvelgrain::wuwang: return sed_fallvel_grain_wu_wang(water, grain, sedgrains.coreyshape(k), dstar);
  case fallvelgrain::zhang: return sed_fallvel_grain_zhang(water, grain);
  case fallvelgrain::cheng: return sed_fallvel_grain_cheng(water, grain, dstar);
  // An empty result lets the caller report the identifier, which a velocity of 0 would confuse
  // with a failed formula.
  default: return {};
  }
}

// By floc(single grain's velocity, concentration of all classes, factor of the temperature).
template <class Floc>
void flocculate(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, const sedsetuptype& sedsetup,
                const Floc& floc)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // The reference is in Fahrenheit, 13 * 1.8 + 32 = 55.4, so watertemp has to be as well.
  const auto warmthof = [&](int w) {
    return sed_fall_vel_floc_temp_cor_wu_us(floctemperature, sedhydro.watertemp(w));
  };
  // Mostly all cells share the first water.
  const double firstwarmth = warmthof(1);
  foreachactivecell(sedcoeffdata, [&](int j) {
    const int w = waterindex(sedhydro, j);
    // The correction is worked out anew only for a cell with a water of its own.
    const double warmth = w == 1 ? firstwarmth : warmthof(w);
    // Taken once per cell, outside the loop, because the classes share one concentration.
    const double concentration = sedsetupmodule::computesedconinitotcellsum(sedsetup, j);
    // Needs fallvelgrain to be filled for this water. Classes above numfloccable keep the velocity
    // they have.
    for (int k = 1; k <= sedgrains.numfloccable; ++k)
      sedcoeffdata.fallvel(k, j) = floc(sedcoeffdata.fallvelgrain(k, w), concentration, warmth);
  });
}

void updatesedcoeffdatafallvelflochwang(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Only the formula is given here; flocculate supplies its three arguments per cell and class,
  // and the coefficients stay the same for the whole run over the cells.
  flocculate(sedcoeffdata, sedgrains, sedsetup, [&](double single, double concentration, double warmth) {
    return sed_fallvel_floc_hwang_us(single, concentration, sedcontrol.afloc, sedcontrol.bfloc,
                                     sedcontrol.cmfloc, sedcontrol.cnfloc, warmth);
  });
}

void updatesedcoeffdatafallvelfloctable(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Differs from the function above in the last step alone: the velocity is read from a curve of
  // concentration against velocity, held in sedcontrol with its logarithms.
  flocculate(sedcoeffdata, sedgrains, sedsetup, [&](double single, double concentration, double warmth) {
    return sed_fallvel_floc_curve(single, concentration, sedcontrol.concfloc, sedcontrol.fallvelfloc,
                                  sedcontrol.logconcfloc, sedcontrol.logfallvelfloc, sedcontrol.indmax,
                                  warmth);
  });
}

double volumeconcentration(const sedgrainstype& sedgrains, const sedsetuptype& sedsetup, int j)
{
  // Mass concentration over grain density gives the volume share: 1.03 / 5.15 + 0.515 / 5.15 =
  // 0.3. Cohesive classes count too, although their own velocities are not hindered here.
  double total = 0;
  for (int k = 1; k <= sedgrains.numgrains; ++k)
    total += sedsetupmodule::getsedsetupcontotinicellgrain(sedsetup, j, k) / sedgrains.rhosed(k);
  // A sum of 1.2 becomes 0.99, so some room for water is left and 1 - cv stays positive.
  return atmost(total, densestsuspension);
}

} // namespace

void updatesedcoeffdatafallvelgrain(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol)
{
  for (int w = 1; w <= sedcoeffdata.numwater; ++w)
    for (int k = 1; k <= sedgrains.numgrains; ++k) {
      const std::optional<double> velocity = singlefallvelocity(sedcoeffdata, sedgrains, sedcontrol, k, w);
      // The velocity is dereferenced right below, so the error call must not return.
      if (!velocity)
        errorsedmsgint1("UPDATESedCoeffDataFallVelGrain: Undefined Sediment Fall Velocity Method ID: ",
                        sedcontrol.fallvelgrainmethodid);
      // Written as a negated comparison so that NaN is caught too; velocity <= 0 would let it
      // through.
      if (!(*velocity > 0))
        sedmessengermodule::errorsedmsgint2(
            "UPDATESedCoeffDataFallVelGrain: No positive fall velocity for grain class: ", k);
      sedcoeffdata.fallvelgrain(k, w) = *velocity;
    }
}

void updatesedcoeffdatafallvelfloc(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // An identifier that matches neither method is no error: fallvel is then left as it was.
  if (sedcontrol.fallvelflocmethodid == fallvelfloc::hwang)
    updatesedcoeffdatafallvelflochwang(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  if (sedcontrol.fallvelflocmethodid == fallvelfloc::table)
    updatesedcoeffdatafallvelfloctable(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
}

void updatesedcoeffdatahindfallvel(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // With cohesive classes only there is nothing to hinder, and the method's identifier is not even
  // checked.
  if (sedgrains.numcohesive == sedgrains.numgrains) return;
  const int method = sedcontrol.fallvelhindmethodid;
  if (method != fallvelhind::richardsonzaki && method != fallvelhind::kumbhakar)
    errorsedmsgint1("UPDATESedCoeffDataHindFallVel: Undefined Sediment Hindered Fall Velocity Method ID: ",
                    method);
  const bool byclass = method == fallvelhind::kumbhakar;
  foreachactivecell(sedcoeffdata, [&](int j) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j);
    // The unhindered velocities are read from fallvelgrain and not from fallvel, so a repeated
    // call does not hinder them twice.
    const View1<const double> single = sedcoeffdata.fallvelgrain.column(waterindex(sedcoeffdata.sedhydro, j));
    const double cv = volumeconcentration(sedgrains, sedsetup, j);
    // Richardson and Zaki's factor, (1 - cv)^n, is the same for each class, so it is found once
    // per cell: cv = 0.3 and n = 4 give 0.2401. The other method works class by class and does not
    // use the 1.
    const double factor = byclass ? 1 : sed_fallvel_hindered_richardson_zaki(cv, sedcontrol.enrz);
    // Relies on the cohesive classes being numbered first, from 1 to numcohesive.
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k)
      sedcoeffdata.fallvel(k, j) =
          byclass ? sed_fallvel_hindered_kumbhakar(water, grainofclass(sedgrains, k), single(k), cv)
                  : factor * single(k);
  });
}

void updatesedcoeffdatafallvel50wet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Tied to a flag, so the flag has to be down whenever fallvel or the diameters have changed, or
  // the old values stay in use.
  refresh(sedcoeffdata.uptodatefallvel50wet, [&] {
    const View1<const double> d50 = wetdiameters<50>(sedcoeffdata, sedgrains);
    foreachactivecell(sedcoeffdata, [&](int j) {
      // Looks up d50 among the class diameters and interpolates between their velocities in this
      // cell, so the whole column of fallvel must be current, cohesive classes included.
      sedcoeffdata.fallvel50wet(j) =
          sed_interp_per_diam_prop(sedgrains.diam, sedcoeffdata.fallvel.column(j), d50(j));
    });
  });
}

} // namespace surface::sedcoeffdatamodule
