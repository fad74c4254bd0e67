/*
 * Works out what the step's new deposits consist of and how densely they pack, then the dry
 * density at which each sub-region trades sediment with the water. Three passes run over the
 * active cells and write into the bed record. The first turns deposition rates into fractions, the
 * second applies the packing relation picked by chosenrule, and the third weighs gain against loss
 * to pick a solidity. The third reads the deposits' solidity, so it has to follow the second.
 */
#include "Sediment/src/Engine/SedEngineDeposits.h"

#include "Sediment/src/Bed/SedBedPacking.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedenginemodule {

constinit const porosityrule computesedengineporositydepocolby{
    sedbedmodule::computesedbedporositydepocolbycell};
constinit const porosityrule computesedengineporositydepowooster{
    sedbedmodule::computesedbedporositydepowoostercell};
// The wrapper only puts the arguments in the order that ofcell wants.
constinit const porosityrule computesedengineporositydepomixedcolbyx2wooster{
    [](const sedbedcelltype& sedbedcell, const sedgrainstype& sedgrains, int numsubregionswet) {
      sedbedmodule::computesedbedporositydepomixedcolbyx2woostercell(sedbedcell, numsubregionswet, sedgrains);
    }};
constinit const porosityrule computesedengineporositydepomixedwucolbywooster{
    sedbedmodule::computesedbedporositydepomixedwucolbywoostercell};

namespace {

// Points at one of the constants above, which live as long as the program, so nobody has to free
// it. A null result means that no relation applies, and callers must test for it.
const porosityrule* chosenrule(const sedcontroltype& sedcontrol)
{
  using enum sedbedmodule::packing;
  switch (sedbedmodule::chosenpacking(sedcontrol, sedcontrol.calcnoncohesives, sedcontrol.calccohesives)) {
  case colby: return &computesedengineporositydepocolby;
  case wooster: return &computesedengineporositydepowooster;
  case colbywooster: return &computesedengineporositydepomixedcolbyx2wooster;
  case wu: return &computesedengineporositydepomixedwucolbywooster;
  default: return nullptr;
  }
}

} // namespace

void computesedenginefracdepotot(const sedenginetype& sedengine, sedbedtype& sedbed,
                                 const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesedenginefracdepototcell(sedengine, sedbed, sedcoeffdata, sedgrains, j);
  });
}

void computesedenginefracdepototcell(const sedenginetype& sedengine, sedbedtype& sedbed,
                                     const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     int j)
{
  const sedbathycelltype cell = sedengine.sedbathy.cells(j);
  for (int i = 1; i <= cell.numsubregions; ++i) {
    const sedbedsubregiontype bed = sedbed.cells(j).subregions(i);
    // Wet sub-regions are numbered first, so this one test splits them from the dry ones, whose
    // deposition rates are not used.
    if (i <= cell.numsubregionswet)
      sedimentlibrarymodule::sed_frac_depo(sedcoeffdata.seddatatot.cells(j).deporate.column(i),
                                           sedgrains.rhosedinv, bed.fracgrain.column(1), bed.fracgraindepo);
    else
      std::ranges::copy(bed.fracgrain.column(1), bed.fracgraindepo.begin());
  }
}

void computesedengineporositydepo(const sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata,
                                  sedbedtype& sedbed, const sedcontroltype& sedcontrol)
{
  if (const porosityrule* rule = chosenrule(sedcontrol)) (*rule)(sedengine, sedcoeffdata, sedbed);
}

void porosityrule::operator()(const sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata,
                              sedbedtype& sedbed) const
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    ofcell(sedbed.cells(j), *sedengine.sedgrains, sedengine.sedbathy.numsubregionswet(j));
  });
}

void computesedenginedrydensityexch(sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    computesedenginedrydensityexchcell(sedengine.sedbed.cells(j), sedcoeffdata, *sedengine.sedgrains, j);
  });
}

void computesedenginedrydensityexchcell(const sedbedcelltype& sedbedcell,
                                        const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        int j)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  const View2<const double> bedslopeterm = sedcoeffdata.cells(j).bedslopeterm;
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) {
    double volumegain = 0;
    // Masses become volumes of solids by each class's own grain density. Rates of 3 deposited, 1
    // eroded and -0.5 by slope add 1.5 times the inverse density.
    for (int g = 1; g <= sedgrains.numgrains; ++g)
      volumegain += (load.deporate(g, i) - load.erosrate(g, i) + bedslopeterm(g, i)) * sedgrains.rhosedinv(g);
    const sedbedsubregiontype bed = sedbedcell.subregions(i);
    // A balance of exactly zero counts as a gain and takes the deposits' solidity.
    const double solidity = volumegain < 0 ? bed.solidityactive : bed.soliditydepo;
    // A solidity of 0.6 and a grain density of 5 give a dry density of 3.
    for (int g = 1; g <= sedgrains.numgrains; ++g) bed.drydensityexch(g) = solidity * sedgrains.rhosed(g);
  }
}

} // namespace surface::sedenginemodule
