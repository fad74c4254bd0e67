/*
 * Turns mixtures of grain classes into solidities, the share of the bulk volume that is grains,
 * and those into dry densities. Each relation is a plain function of a mixture: packdeposits
 * applies one to new deposits and packlayers applies one to the layers of a sub-region, while the
 * public functions pair such a walk with a relation. chosenpacking picks the relation for the
 * first densities from the settings. Consolidation stands apart: it goes down the layers, ages
 * each by a table and thins it so that its mass is kept.
 */
#include "Sediment/src/Bed/SedBedPacking.h"

#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedbedmodule {

using namespace sedimentlibrarymodule;

namespace {

// Some of the classes in a mixture, with their fractions by weight.
struct classes {
  // Fractions of all classes, of which this part uses first to last, both included. They are not
  // scaled to add up to 1 within the part, so weight() is the part's share of the mixture. The
  // view and the reference own nothing and must not outlive their sources.
  View1<const double> all;
  const sedgrainstype& grains;
  int first, last;

  View1<const double> own(View1<const double> byclass) const { return byclass.part(first, last); }
  View1<const double> fractions() const { return own(all); }
  double weight() const { return sum(fractions()); }
  double volume() const { return dot(fractions(), own(grains.rhosedinv)); } // of the grains alone
  double diameter() const { return sed_weighted_average(own(grains.diam), fractions()); }

  // The spread of the grain sizes decides the porosity, here as the geometric standard deviation
  // from the logarithms of the diameters. What is not pore is solid.
  double wooster() const
  {
    return 1 - sed_porosity_wooster(sed_geomstddev(own(grains.logdiam), fractions()).geomstddev);
  }
  double colbybyweight() const { return sed_solidity_colby(fractions(), own(grains.solidity)); }
  // Each class fills its grain volume divided by its own solidity. Two classes of half the weight
  // each, with rhosedinv 1 and solidities 0.6 and 0.4, fill 0.833 + 1.25 = 2.083 for a grain
  // volume of 1, which gives 0.48. Scaling all fractions changes nothing, but a part of weight 0
  // would give 0 / 0.
  double colbybyvolume() const
  {
    double bulk = 0;
    for (int k = first; k <= last; ++k) bulk += all(k) * grains.rhosedinv(k) / grains.solidity(k);
    return volume() / bulk;
  }
};

// Three ranges over the same fractions. Mud is classes 1 to numcohesive and sand the rest, so the
// two cover the whole without overlap, and either may be empty.
struct mixture {
  classes whole, mud, sand;

  mixture(View1<const double> fractions, const sedgrainstype& grains)
      : whole{fractions, grains, 1, grains.numgrains}, mud{fractions, grains, 1, grains.numcohesive},
        sand{fractions, grains, grains.numcohesive + 1, grains.numgrains}
  {
  }
  // Share of the grain volume, without pores. It differs from the share by weight as soon as sand
  // and mud grains differ in density.
  double sandbyvolume() const { return sand.volume() / whole.volume(); }
};

// A relation answers the solidity of a mixture that has some material. Deposits and layers differ in which
// shares they take by weight and which by volume.
using relation = double(const mixture&);

double colbydeposit(const mixture& mix) { return mix.whole.colbybyweight(); }
double colbylayer(const mixture& mix) { return mix.whole.colbybyvolume(); }
double wooster(const mixture& mix) { return mix.whole.wooster(); }

// Sand and mud lie side by side.
double colbywooster(const mixture& mix)
{
  // The two returns keep empty parts out of the formula. Otherwise the bulk volumes add up: half
  // sand at solidity 0.6 and half mud at 0.3 give 1 / (0.833 + 1.667) = 0.4.
  if (mix.mud.weight() == 0) return mix.sand.wooster();
  if (mix.sand.weight() == 0) return mix.mud.colbybyvolume();
  const double sand = mix.sandbyvolume();
  return 1 / (sand / mix.sand.wooster() + (1 - sand) / mix.mud.colbybyvolume());
}

// Part of the mud lies in the voids of the sand.
double wu(const mixture& mix, double sand)
{
  // The caller chooses whether the sand share is by weight or by volume; the mud's own solidity is
  // by weight in both cases.
  if (mix.mud.weight() == 0) return mix.sand.wooster();
  if (mix.sand.weight() == 0) return mix.mud.colbybyweight();
  return sed_solidity_mixed_wu(mix.sand.wooster(), mix.mud.colbybyweight(), sand, mix.sand.diameter(),
                               mix.mud.diameter());
}
double wudeposit(const mixture& mix) { return wu(mix, mix.sand.weight()); }
double wulayer(const mixture& mix) { return wu(mix, mix.sandbyvolume()); }

// The active layer that a dry sub-region copies: its own, or that of sub-region 1.
enum class drysolidity { own, offirst };

void packdeposits(const sedbedcelltype& cell, const sedgrainstype& sedgrains, int numsubregionswet,
                  relation solidity, drysolidity dry)
{
  // A wet sub-region without a deposit has fractions that add up to 0, for which no relation has
  // an answer, so it too takes the solidity of its active layer.
  for (int i = 1; i <= cell.numsubregions; ++i) {
    const sedbedsubregiontype sub = cell.subregions(i);
    if (i > numsubregionswet)
      sub.soliditydepo = cell.subregions(dry == drysolidity::own ? i : 1).solidityactive;
    else
      sub.soliditydepo =
          sum(sub.fracgraindepo) == 0 ? sub.solidityactive : solidity({sub.fracgraindepo, sedgrains});
  }
}

void packlayers(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains, relation solidity)
{
  for (int l = 1; l <= sub.numlayers; ++l) {
    const mixture mix(sub.fracgrain.column(l), sedgrains);
    // Weight over volume is the mean grain density: with rhosedinv 0.2 throughout it is 5, and a
    // solidity of 0.6 gives a dry density of 3. A layer without fractions keeps the density it
    // had.
    if (mix.whole.weight() != 0)
      sub.layerdrydensity(l) = solidity(mix) * mix.whole.weight() / mix.whole.volume();
  }
}

void packbed(sedbedtype& sedbed, const sedgrainstype& sedgrains, auto packsubregion)
{
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) { packsubregion(sub, sedgrains); });
}

// The layer gets denser by this factor, and thinner. Answers the change of its thickness.
double compress(const sedbedsubregiontype& sub, int l, double factor)
{
  // A factor of 1.25 turns 1 ft at density 80 into 0.8 ft at density 100 and answers -0.2.
  // Thickness times density stays 80, and since the class masses grow by the same factor, their
  // proportions stay too.
  const double before = sub.layerthickness(l);
  sub.layerthickness(l) /= factor;
  sub.layerdrydensity(l) *= factor;
  for (double& mass : sub.fracmass.column(l))
    if (mass != 0) mass *= factor; // at constant density nobody writes these pages
  return sub.layerthickness(l) - before;
}

} // namespace

packing chosenpacking(const sedcontroltype& sedcontrol, bool hassand, bool hasmud)
{
  // Without sand the settings are not consulted. With sand alone its own method decides.
  if (!hassand) return packing::colby;
  const bool colbysand = sedcontrol.drydensitydepononcohmethodid == drydensitydepononcoh::colby;
  const bool woostersand = sedcontrol.drydensitydepononcohmethodid == drydensitydepononcoh::wooster;
  if (!hasmud) return colbysand ? packing::colby : woostersand ? packing::wooster : packing::none;

  // With both kinds present three settings must fit together: wu for the mixture with colby for
  // the sand, for example, has no relation here.
  if (sedcontrol.drydensitydepocohmethodid != drydensitydepocoh::colby) return packing::none;
  const int mixed = sedcontrol.drydensitydepomixedmethodid;
  if (mixed == drydensitydepomixed::colby && colbysand) return packing::colby;
  if (mixed == drydensitydepomixed::colby && woostersand) return packing::colbywooster;
  if (mixed == drydensitydepomixed::wu && woostersand) return packing::wu;
  return packing::none;
}

void computesedbedporositydepocolbycell(const sedbedcelltype& cell, const sedgrainstype& sedgrains,
                                        int numsubregionswet)
{
  packdeposits(cell, sedgrains, numsubregionswet, colbydeposit, drysolidity::own);
}

void computesedbedporositydepowoostercell(const sedbedcelltype& cell, const sedgrainstype& sedgrains,
                                          int numsubregionswet)
{
  packdeposits(cell, sedgrains, numsubregionswet, wooster, drysolidity::own);
}

// The number of wet sub-regions comes before the grains here, unlike in the three similar
// functions.
void computesedbedporositydepomixedcolbyx2woostercell(const sedbedcelltype& cell, int numsubregionswet,
                                                      const sedgrainstype& sedgrains)
{
  packdeposits(cell, sedgrains, numsubregionswet, colbywooster, drysolidity::offirst);
}

void computesedbedporositydepomixedwucolbywoostercell(const sedbedcelltype& cell,
                                                      const sedgrainstype& sedgrains, int numsubregionswet)
{
  packdeposits(cell, sedgrains, numsubregionswet, wudeposit, drysolidity::offirst);
}

void initsedbeddrydensity(sedbedtype& sedbed, const sedcontroltype& sedcontrol,
                          const sedgrainstype& sedgrains)
{
  // The fractions must be in place by now, because the packing reads them. At constant density, or
  // without a relation, the densities stay as they were set.
  if (sedcontrol.drydensitymethodid != drydensitybulk::variable) return;
  const bool hassand = sedgrains.numcohesive < sedgrains.numgrains;
  const bool hasmud = sedgrains.numcohesive > 0;
  switch (chosenpacking(sedcontrol, hassand, hasmud)) {
  case packing::none: return;
  case packing::colby: return initsedbeddrydensitycolby(sedbed, sedgrains);
  case packing::wooster: return initsedbeddrydensitywooster(sedbed, sedgrains);
  case packing::colbywooster: return initsedbeddrydensitymixedcolbyx2wooster(sedbed, sedgrains);
  case packing::wu: return initsedbeddrydensitymixedwucolbywooster(sedbed, sedgrains);
  }
}

void initsedbeddrydensitycolby(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  packbed(sedbed, sedgrains, initsedbeddrydensitycolbysubregion);
}

void initsedbeddrydensitycolbysubregion(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains)
{
  packlayers(sub, sedgrains, colbylayer);
}

void initsedbeddrydensitywooster(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  packbed(sedbed, sedgrains, initsedbeddrydensitywoostersubregion);
}

void initsedbeddrydensitywoostersubregion(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains)
{
  packlayers(sub, sedgrains, wooster);
}

void initsedbeddrydensitymixedcolbyx2wooster(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  packbed(sedbed, sedgrains, initsedbeddrydensitymixedcolbyx2woostersubregion);
}

void initsedbeddrydensitymixedcolbyx2woostersubregion(const sedbedsubregiontype& sub,
                                                      const sedgrainstype& sedgrains)
{
  packlayers(sub, sedgrains, colbywooster);
}

void initsedbeddrydensitymixedwucolbywooster(sedbedtype& sedbed, const sedgrainstype& sedgrains)
{
  packbed(sedbed, sedgrains, initsedbeddrydensitymixedwucolbywoostersubregion);
}

void initsedbeddrydensitymixedwucolbywoostersubregion(const sedbedsubregiontype& sub,
                                                      const sedgrainstype& sedgrains)
{
  packlayers(sub, sedgrains, wulayer);
}

// The fractions must not all be 0, as the volumes would then divide 0 by 0.
double colbysolidity(View1<const double> fractions, const sedgrainstype& sedgrains)
{
  return colbylayer({fractions, sedgrains});
}

double computesedbedsubregionconsolidation(const sedbedsubregiontype& sub, const sedgrainstype& sedgrains,
                                           const sedcontroltype& sedcontrol, double zb, double deltazb,
                                           double zbhard)
{
  double settlement = 0;
  // Follows the tops of the layers down from the new surface. From layer 2 on, the walk ends once
  // this lies below the hard bottom; layer 1 is always visited.
  double top = zb + deltazb;
  double densityabove = 0; // no layer starts looser than the one that weighs on it
  for (int l = 1; l <= sub.numlayers && (l == 1 || !(top < zbhard)); ++l) {
    // A layer this thin neither settles nor passes its density on to the next.
    if (sub.layerthickness(l) < leastthickness) continue;
    const double before = std::max(sub.layerdrydensity(l), densityabove);
    // Sand lets the water out sooner.
    const double drainage = 1 + mixture(sub.fracgrain.column(l), sedgrains).sand.weight();
    // The time grows with the square of the drainage: half sand gives 1.5 and ages 2.25 times the
    // step, pure mud ages one step and pure sand four.
    const double after =
        sed_consolidate_layer_interp_table(sedcontrol.logtimetable, sedcontrol.logdrydensitytable,
                                           sedcontrol.dtmorph * drainage * drainage, before);
    // An answer that is not denser leaves the layer alone, so the bed does not swell here.
    if (after > before) settlement += compress(sub, l, after / before);
    top -= sub.layerthickness(l);
    densityabove = sub.layerdrydensity(l);
  }
  return settlement;
}

} // namespace surface::sedbedmodule
