/*
 * Sets up and releases the storage of a sediment bed, in which cells hold sub-regions and these
 * hold layers. The whole bed's arrays are allocated at once, then each cell records where its
 * layers start and fills its sub-regions with starting values. Values still to be supplied are
 * marked notgiven. Initialising also links the bed to its sizes and runs the defaults, which must
 * follow the allocation.
 */
#include "Sediment/src/Bed/SedBed.h"

#include "Common/src/Loops.h"
#include "Sediment/src/Bed/SedBedSetters.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedSize.h"

namespace surface::sedbedmodule {

namespace {

// So that two blocks of cells never write to the same line of the cache.
constexpr int sparemovements = 64 / sizeof(sedbedmovement) + 1;

// One column per sub-region. The fractions put the grains of all layers in that column, so 3
// grains and 4 layers need 12 rows.
void allocatearrays(sedbedtype& sedbed, int layers, int subregions)
{
  sedbed.numsubregions.allocate(sedbed.numcellsint);
  sedbed.celllayers.allocate(sedbed.numcellsint);
  sedbed.layersbefore.allocate(sedbed.numcellsint);
  sedbed.numlayers.allocate(subregions);
  for (auto* values : {&sedbed.layerthickness, &sedbed.layerdrydensity}) values->allocate(layers, subregions);
  for (auto* values : {&sedbed.fracgrain, &sedbed.fracmass})
    values->allocate(sedbed.numgrains * layers, subregions);
  for (auto* values :
       {&sedbed.drydensityexch, &sedbed.fracgrainstar, &sedbed.fracmassstar, &sedbed.fracgraindepo})
    values->allocate(sedbed.numgrains, subregions);
  for (auto* values : {&sedbed.activethicknesspotential, &sedbed.deltazstratum, &sedbed.solidityactive,
                       &sedbed.soliditydepo})
    values->allocate(subregions);
  // The extra rows keep the columns of neighbouring blocks apart.
  sedbed.movements.allocate(sedbed.numgrains + sparemovements, fixedblocks);
}

} // namespace

void initsedbed(sedbedtype& sedbed, const sedgrainstype& sedgrains, const sedsizetype& sedsize,
                const sedparalleltype& sedparallel)
{
  // The bed keeps these addresses, so sedsize and sedparallel must outlive it and stay in place.
  sedbed.numcells = &sedsize.numcells;
  sedbed.sedsize = &sedsize;
  sedbed.sedparallel = &sedparallel;
  allocatesedbed(sedbed, sedsize, sedgrains.numcohesive);
  defaultsedbed(sedbed);
}

void allocatesedbed(sedbedtype& sedbed, const sedsizetype& sedsize, int numcohesive)
{
  deallocatesedbed(sedbed);
  sedbed.numgrains = sedsize.numgrains;
  sedbed.numcellsint = sedsize.numcellsint;
  sedbed.subregionstart = sedsize.subregionstart;
  sedbed.d90 = {}; // that of a former bed had other sub-regions
  allocatearrays(sedbed, sedsize.maxsedbedlayers, sedsize.numsedsubcelltotal);

  int layers = 0;
  for (int j = 1; j <= sedbed.numcellsint; ++j) {
    sedbed.celllayers(j) = sedsize.cellnumbedlayer(j);
    sedbed.layersbefore(j) = layers;
    // Counts the most sub-regions a cell may have, not its present number, so later cells need not
    // move when sub-regions are added. If cell 1 may have 2 with 3 layers each, cell 2 starts
    // after 6.
    layers += sedsize.cellmaxsedsubregions(j) * sedsize.cellnumbedlayer(j);
    allocatesedbedcell(sedbed.cells(j), numcohesive, sedsize.cellnumsedsubregions(j));
  }
}

void allocatesedbedcell(const sedbedcelltype& sedbedcell, int numcohesive, int numsubregions)
{
  // The cell is const but refers to the bed's storage, so this writes into the bed.
  sedbedcell.numsubregions = numsubregions;
  foreachsubregion(sedbedcell,
                   [&](const sedbedsubregiontype& sub) { allocatesedbedsubregion(sub, numcohesive); });
}

void allocatesedbedsubregion(const sedbedsubregiontype& sub, int numcohesive)
{
  const int numgrains = sub.fracgrain.rows();
  sub.numlayers = sub.layerthickness.size();
  // Equal shares that add up to 1 in each layer: 4 grains get 0.25 each.
  sub.fracgrain.fill(1.0 / numgrains);
  sub.layerthickness.fill(endlessthickness);
  sub.layerdrydensity.fill(notgiven);
  sub.drydensityexch.fill(notgiven);
  // A bed with one grain size and no cohesive grains leaves the solidities and the active-layer
  // and deposit fractions unset.
  if (numgrains == 1 && numcohesive == 0) return; // nothing to sort or to pack
  sub.solidityactive = sub.soliditydepo = notgiven;
  sub.fracgrainstar.fill(notgiven);
  sub.fracgraindepo.fill(notgiven);
}

// With several grain sizes the endless thickness and equal shares from the allocation give way to
// notgiven; a single size keeps them.
void defaultsedbed(sedbedtype& sedbed)
{
  if (sedbed.numgrains < 2) return;
  setsedbedlayerthicknessconst(sedbed, notgiven);
  setsedbedfractionsconst(sedbed, Array1<double>(sedbed.numgrains, notgiven));
}

// Replaces only the array part of the bed by an empty one; the other members stay.
void deallocatesedbed(sedbedtype& sedbed) { static_cast<sedbedarrays&>(sedbed) = {}; }

void deallocatesedbedcell(const sedbedcelltype& sedbedcell)
{
  foreachsubregion(sedbedcell, deallocatesedbedsubregion);
  sedbedcell.numsubregions = 0;
}

// Marks the sub-region as empty; its storage belongs to the whole bed and is released only by
// deallocatesedbed.
void deallocatesedbedsubregion(const sedbedsubregiontype& sub) { sub.numlayers = 0; }

} // namespace surface::sedbedmodule
