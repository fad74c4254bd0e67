// What cohesive material and the bed's slope do to the critical values.
#include "Sediment/src/Bed/SedBedMeasures.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"

namespace surface::sedcoeffdatamodule {

namespace sedcoeffdataincipmotionmodule {
namespace {

using namespace sedimentlibrarymodule;

// The active layer of a sub-region.
struct mixedlayer {
  double fraccoh = 0;
  double cohesiveshear = 0; // at which its cohesive material erodes
  double diamnoncoh = 0;    // mean diameter of the rest; 0 if there is none
};

// Classes 1 to numcohesive are cohesive and the rest are not, so the sum over the rest decides
// whether a mean diameter exists at all. Only then is it computed; otherwise 0 stands for "none",
// which wublend tests for. The dry density is read first because the erosion threshold is looked
// up by it.
mixedlayer mixedlayerof(const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, int j, int s)
{
  using namespace sedbedmodule;
  const sedbedtype& sedbed = *sedcoeffdata.sedbed;
  const View1<const double> fractions = getsedbedactivelayerfraccellsubregion(sedbed, j, s);
  const bool hasnoncohesive = sum(fractions.part(sedgrains.numcohesive + 1, sedgrains.numgrains)) > 0;
  const double drydensity = getsedbedactivelayerdrydensitycellsubregion(sedbed, j, s);
  return {computesedbedfraccoh(sedbed, sedgrains.numcohesive, j, s, 1),
          cohesivevalue(sedcoeffdata, cohesivepairs::sheareros, j, drydensity),
          hasnoncohesive ? computesedbeddiamnoncoh(sedbed, sedgrains.numcohesive, sedgrains.diam, j, s, 1)
                         : 0};
}

// The two limits from the settings go to the formula with the cohesive fraction. The grain
// diameter plays no part here, so a layer without noncohesive grains needs no special case, unlike
// in wublend.
double linearblend(const mixedlayer& layer, double shear, const sedcontroltype& sedcontrol)
{
  return sed_crit_shear_eros_mixed_lin(layer.cohesiveshear, shear, layer.fraccoh, sedcontrol.fraccohmin,
                                       sedcontrol.fraccohmax);
}

double wublend(const mixedlayer& layer, double shear, const sedcontroltype&)
{
  // A purely cohesive layer has a diameter of 0, which the formula below must not see; its own
  // threshold then holds for each noncohesive class.
  if (layer.fraccoh > 0 && layer.diamnoncoh == 0) return layer.cohesiveshear;
  // The formula takes millimetres while the bed keeps feet: 0.01 ft becomes 1000 * 0.3048 * 0.01 =
  // 3.048 mm.
  return sed_crit_shear_eros_mixed_wu(layer.cohesiveshear, shear, layer.fraccoh,
                                      1000 * metresperfoot * layer.diamnoncoh);
}

// Turns each critical value of cell j into a shear, blends that, and turns it back.
template <classvalues values, double (&blend)(const mixedlayer&, double shear, const sedcontroltype&)>
void blendcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
               const sedcontroltype& sedcontrol, int j)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
  // Shear per squared velocity. Still water has none, and then the critical velocity stays.
  const double friction = sedhydro.cellbedsheartotal(j) / (sedhydro.cellvel(j) * sedhydro.cellvel(j));
  // Without a velocity the quotient is infinite, or NaN if the shear is 0 too; the two tests catch
  // both. Shears and Shields numbers do not use friction, so they go on even in still water.
  if (values == criticalvelocities && !(friction > 0 && std::isfinite(friction))) return;

  const View2<double> entries = sedcoeffdata.cells(j).*values;
  for (int s = 1; s <= entries.rows(); ++s) {
    const mixedlayer layer = mixedlayerof(sedcoeffdata, sedgrains, j, s);
    if (!(layer.cohesiveshear > 0)) continue; // none was given
    // The cohesive classes are passed over and keep their values. All other classes of the
    // sub-region are blended against the same layer.
    for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) {
      double& value = entries(s, k);
      if constexpr (values == criticalshears) {
        value = blend(layer, value, sedcontrol);
      } else if constexpr (values == criticalshields) {
        // The shear at a Shields number of 1 is the factor between the two scales, and it differs
        // by class. With a weight of 0.5, a value of 0.04 is a shear of 0.02; if that is blended
        // to 0.03, the new value is 0.03 / 0.5 = 0.06.
        const double weight = sed_shields_to_shear(water, grainofclass(sedgrains, k), 1);
        value = blend(layer, value * weight, sedcontrol) / weight;
      } else {
        // Shear grows with the square of the velocity, hence the root on the way back. With a
        // friction of 0.01, a velocity of 2 is a shear of 0.04; if that is blended to 0.09, the
        // new velocity is the root of 9, which is 3.
        value = std::sqrt(blend(layer, friction * value * value, sedcontrol) / friction);
      }
    }
  }
}
constexpr auto& computecriterosnoncohmixlinshearcell = blendcell<criticalshears, linearblend>;
constexpr auto& computecriterosnoncohmixlinshieldscell = blendcell<criticalshields, linearblend>;
constexpr auto& computecriterosnoncohmixlincurcell = blendcell<criticalvelocities, linearblend>;
constexpr auto& computecriterosnoncohmixedwucell = blendcell<criticalshears, wublend>;

// Blends the one critical value that the transport formula reads.
template <auto& ofshears, auto& ofshields, auto& ofvelocities>
void blendactivecells(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                      const sedcontroltype& sedcontrol)
{
  // Without a cohesive erosion that has a threshold there is nothing to blend with.
  if (!sedcoeffdata.cellshearerosa.allocated()) return;
  const auto blendall = [&](auto& blend) {
    foreachactivecell(sedcoeffdata, [&](int j) { blend(sedcoeffdata, sedgrains, sedcontrol, j); });
  };
  // The first flag that is set decides, in the order shear, Shields number, velocity, and the
  // others are not looked at. With no flag set nothing changes.
  if (sedcontrol.calccritshearcor) return blendall(ofshears);
  if (sedcontrol.calccritshieldscor) return blendall(ofshields);
  if (sedcontrol.calccritcurvelcor) return blendall(ofvelocities);
}
constexpr auto& computesedcoeffdatacriterosnoncohmixlin =
    blendactivecells<computecriterosnoncohmixlinshearcell, computecriterosnoncohmixlinshieldscell,
                     computecriterosnoncohmixlincurcell>;
constexpr auto& computesedcoeffdatacriterosnoncohmixedwu =
    blendactivecells<computecriterosnoncohmixedwucell, blendcell<criticalshields, wublend>,
                     blendcell<criticalvelocities, wublend>>;

// Only fills faccrslope, one factor for each active cell, and leaves the critical values alone;
// computesedcoeffdataincipmotionslope multiplies them afterwards.
void computesedcoeffdataincipmotionslopedey(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  constexpr double stillwater = 1e-6; // ft/s; it has no direction
  constexpr double least = 0.85, most = 1.1;
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  sedbathytype& sedbathy = *sedcoeffdata.sedbathy;
  // The loop reads the wet slopes of each cell, so they have to be brought up to date before it
  // starts.
  sedbathymodule::updatesedbathycellbedslopewet(sedbathy);
  foreachactivecell(sedcoeffdata, [&](int j) {
    double factor = 1;
    if (sedhydro.cellvel(j) > stillwater && sedcontrol.sloperepose > 0)
      factor = sed_crit_cor_slope_dey_2d(sedbathy.cellbedslopewetx(j), sedbathy.cellbedslopewety(j),
                                         sedcontrol.sloperepose, sedhydro.cellu(j), sedhydro.cellv(j),
                                         sedhydro.cellvel(j));
    // However steep the bed, the threshold falls by at most 15 percent and rises by at most 10: a
    // factor of 0.6 becomes 0.85, and 1.3 becomes 1.1. The 1 of still water passes unchanged.
    sedcoeffdata.faccrslope(j) = clamped(factor, least, most);
  });
}

} // namespace
} // namespace sedcoeffdataincipmotionmodule

using namespace sedcoeffdataincipmotionmodule;

void computesedcoeffdatacriterosnoncohmixed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                            const sedcontroltype& sedcontrol)
{
  // Each known method returns from its own case, so the error message below is reached only by a
  // number that has no case. A new method needs a case here.
  switch (sedcontrol.incipmotionmixedmethodid) {
  case incipmotionmixed::none: return;
  case incipmotionmixed::lin:
    return computesedcoeffdatacriterosnoncohmixlin(sedcoeffdata, sedgrains, sedcontrol);
  case incipmotionmixed::wu:
    return computesedcoeffdatacriterosnoncohmixedwu(sedcoeffdata, sedgrains, sedcontrol);
  }
  sedmessengermodule::errorsedmsggen("Invalid Incipient Method For Mixed Sediments");
}

void computesedcoeffdataincipmotionslope(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol)
{
  // The factors must be written before the scaling below, which reads them through the lambda when
  // it runs.
  if (sedcontrol.incipmotionslopemethodid == incipmotionslope::dey)
    computesedcoeffdataincipmotionslopedey(sedcoeffdata, sedcontrol);
  // The sub-region and the class are ignored: one slope factor holds for the whole cell.
  const auto factor = [&](int j, int, int) { return sedcoeffdata.faccrslope(j); };
  // Unlike the blending, these tests are independent, and each flagged value is scaled. A factor
  // of 0.85 lowers a shear or Shields number to 85 percent, but a velocity only to about 92, the
  // root of 0.85.
  if (sedcontrol.calccritshearcor) scalecriticalvalues<criticalshears>(sedcoeffdata, sedgrains, factor);
  if (sedcontrol.calccritshieldscor) scalecriticalvalues<criticalshields>(sedcoeffdata, sedgrains, factor);
  if (sedcontrol.calccritcurvelcor) scalecriticalvalues<criticalvelocities>(sedcoeffdata, sedgrains, factor);
}

} // namespace surface::sedcoeffdatamodule
