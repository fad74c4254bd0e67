// Beds of any shape for tests, with just enough of the other records around them, and no mesh.
#pragma once

#include "Sediment/src/Bed/SedBedGradation.h"
#include "Sediment/src/Bed/SedBedSetters.h"
#include "Sediment/src/Bed/SedBedSorting.h"
#include "Sediment/src/Bed/SedBedThickness.h"
#include "Sediment/src/Setup/SedConvergence.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedParallel.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Sediment/src/Terrain/SedBathy.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace beds {

using namespace surface;
using namespace surface::sedbedmodule;

using numbers = Array1<double>;

// (class, layer) from one list for each layer.
inline Array2<double> table(const std::vector<numbers>& layers)
{
  // The first list sets the number of classes, so there must be at least one layer and no list may
  // be longer than the first.
  Array2<double> values(layers[0].size(), layers.size());
  for (int l = 1; l <= values.columns(); ++l) std::ranges::copy(layers[l - 1], values.column(l).begin());
  return values;
}

// Unlike a comparison of leading entries, this one wants equal sizes, and a mismatch ends it
// before any entry is read.
inline void expectnear(View1<const double> found, const numbers& expected, double tolerance = 1e-12)
{
  ASSERT_EQ(found.size(), expected.size());
  for (int i = 1; i <= found.size(); ++i) EXPECT_NEAR(found(i), expected(i), tolerance) << "entry " << i;
}

struct shape {
  int grains = 2;
  int layers = 5;
  std::vector<int> subregions = {1}; // of each cell
  int reserved = 0;                  // further ones in each cell
};

// All cells are active and lie at 10 ft, with layers of 1 ft, equal fractions and an active layer of 0.2 ft.
struct region {
  // The bed points to numactive of the same object and is also given active, so a region cannot be
  // copied. The other records are plain members, which a test may alter between building the
  // region and taking a step.
  sedsizetype size;
  sedgrainstype grains;
  sedparalleltype parallel;
  sedcontroltype control;
  sedbathytype bathy;
  sedsetuptype setup;
  sedconvtype conv;
  sedbedtype bed;
  Array1<int> active;
  int numactive = 0;

  // The sizes are counted first because the bathymetry and the bed are allocated from them, and
  // the grain diameters are set before the bed is made from the grains. Thickness and fractions
  // can follow once the bed exists.
  explicit region(const shape& wanted = {})
  {
    count(wanted);
    sedgrainsmodule::initsedgrains(grains, wanted.grains);
    for (int k = 1; k <= wanted.grains; ++k) grains.diam(k) = 0.001 * k;
    sedgrainsmodule::checksedgrains(grains);
    control.bedsortingmethodid = bedsorting::activelayer;
    control.activelayerthicknessmethodid = activelayer::constant;
    control.db1const = 0.2;

    sedbathymodule::allocatesedbathy(bathy, size);
    bathy.subcellzb.fill(10);
    bathy.subcellhardzb.fill(nohardbottom);
    setup.subregionstart = size.subregionstart;
    setup.cellnumbedlayer = size.cellnumbedlayer;
    setup.subcellzbini = bathy.subcellzb;
    setup.fracgrain1ini = setup.fracmass1ini = Array2<double>(wanted.grains, size.numsedsubcelltotal);
    // Room for a single outer iteration, which is all that the sorting here is given.
    conv.iterouter = 1;
    conv.errfk1.allocate(1, wanted.grains);
    conv.cellmaxerrfk1 = conv.submaxerrfk1 = Array2<int>(1, wanted.grains, 1);
    conv.errf1.allocate(1);
    conv.grainmaxerrfk1.allocate(1);

    initsedbed(bed, grains, size, parallel);
    setsedbedlayerthicknessconst(bed, 1);
    setsedbedfractionsconst(bed, numbers(wanted.grains, 1.0 / wanted.grains));
    active.allocate(numactive = size.numcellsint);
    std::iota(active.begin(), active.end(), 1);
    // The bed gets the address of the count and not its value, so a test that sets numactive to 0
    // is seen by the bed at once.
    bed.numcellsactive = &numactive;
    bed.indexcellactive = active;
  }
  region(const region&) = delete;

  sedbedsubregiontype sub(int j = 1, int i = 1) const { return bed.cells(j).subregions(i); }
  bool isvariable() const { return control.drydensitymethodid == drydensitybulk::variable; }

  // Under the first sub-region.
  void setrock(double elevation)
  {
    bathy.subcellhardzb(1) = elevation;
    // The assignment inside the index sets the number of hard cells to 1 and yields the place to
    // fill. A second call moves the rock but adds no further cell.
    bathy.idhardcell(bathy.numhardcells = 1) = 1;
  }
  void check() { checksedbed(bed, bathy, grains, control); }

  // The heights by which the classes change the bed in the next step.
  void change(const numbers& heights, int j = 1, int i = 1)
  {
    std::ranges::copy(heights, bathy.cells(j).subcelldeltazbk.column(i).begin());
    // The total is the sum over the classes, so both stay in step: heights of 0.1 and -0.04 raise
    // the bed by 0.06.
    bathy.cells(j).subcelldeltazb(i) = std::accumulate(heights.begin(), heights.end(), 0.0);
  }

  void sort()
  {
    // The state at the start of the step is saved before anything changes, because the new
    // fractions are worked out from setup as well as from bed. The thickness of the active layer
    // has to be known before its fractions.
    setup.layerthicknessini = bed.layerthickness;
    for (int s = 1; s <= size.numsedsubcelltotal; ++s)
      for (int k = 1; k <= size.numgrains; ++k) {
        setup.fracgrain1ini(k, s) = bed.fracgrain(k, s);
        setup.fracmass1ini(k, s) = bed.fracmass(k, s);
      }
    computesedbedactivelayerthickness(bed, bathy, control);
    if (isvariable())
      computesedbedactivelayerfractionsvardens(bed, setup, bathy, conv, grains);
    else
      computesedbedactivelayerfractionsconstdens(bed, setup, bathy, conv);
  }

  // A whole step of the first sub-region.
  void step()
  {
    // sort() also saves the layer thicknesses that start refers to below, so it must come first.
    // Without active cells the step ends here and the bed level stays.
    sort();
    if (numactive == 0) return;
    const sedbedsubregiontype s = sub();
    const View1<const double> start = setup.layerthicknessini.column(1);
    const double zb = bathy.subcellzb(1), dzb = bathy.subcelldeltazb(1), zbhard = bathy.subcellhardzb(1);
    if (isvariable())
      computesedbedlayergradationvardenssubregion(s.layerthickness, start, control.dbmin, control.dbmax,
                                                  s.deltazstratum, s.layerdrydensity, s.fracgrain, s.fracmass,
                                                  s.fracmassstar, zb, dzb, zbhard);
    else
      computesedbedlayergradationconstdenssubregion(s.layerthickness, start, control.dbmin, control.dbmax,
                                                    s.deltazstratum, s.fracgrain, s.fracgrainstar, zb, dzb,
                                                    zbhard);
    // The gradation takes the old level and the change separately, so the level is raised after
    // it.
    bathy.subcellzb(1) += dzb;
  }

private:
  void count(const shape& wanted)
  {
    // For subregions {2, 1} and reserved 1 the starts become 1, 3 and 4, so cell 1 owns numbers 1
    // and 2, cell 2 owns number 3, and the total is 4 - 1 = 3. The cells may hold up to 3 and 2.
    const int cells = wanted.subregions.size();
    sedsizemodule::allocatesedsize(size, cells, 0);
    size.numcells = cells;
    size.numgrains = wanted.grains;
    size.maxsedbedlayers = wanted.layers;
    size.cellnumbedlayer.fill(wanted.layers);
    // One more start than there are cells, so the end of the last cell can be read like that of
    // the others.
    size.subregionstart.allocate(cells + 1, 1);
    for (int j = 1; j <= cells; ++j) {
      size.cellnumsedsubregions(j) = wanted.subregions[j - 1];
      size.cellmaxsedsubregions(j) = wanted.subregions[j - 1] + wanted.reserved;
      size.subregionstart(j + 1) = size.subregionstart(j) + wanted.subregions[j - 1];
      size.maxsedsubcelltotal += size.cellmaxsedsubregions(j);
    }
    size.numsedsubcelltotal = size.subregionstart(cells + 1) - 1;
  }
};

} // namespace beds
