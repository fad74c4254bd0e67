// The layered bed of a sediment region. Every internal cell has sub-regions, and each of these a stack of
// layers: 1 is the active layer, which trades grains with the flow, 2 the active stratum, and the others lie
// beneath. Lengths are in ft, densities in slug/ft3, fractions by weight.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"

#include <cstdint>

namespace surface {

struct sedbathytype;
struct sedbedtype;
struct sedcontroltype;
struct sedgrainstype;
struct sedparalleltype;
struct sedsizetype;

// Views into the bed, made on the spot; they can be written through even where the record is const.
struct sedbedsubregiontype {
  std::int8_t& numlayers;
  View1<double> layerthickness;
  View1<double> layerdrydensity;
  View2<double> fracgrain;          // (class, layer)
  View2<double> fracmass;           // fracgrain times layerdrydensity, kept at variable density only
  View1<double> drydensityexch;     // with which each class leaves or joins the bed
  View1<double> fracgrainstar;      // of what crosses the floor of the active layer
  View1<double> fracmassstar;       // the same at variable density
  View1<double> fracgraindepo;      // of new deposits
  double& activethicknesspotential; // the active layer's thickness if there were no hard bottom
  double& deltazstratum;            // how far the floor of the active layer rose in the step
  double& solidityactive;
  double& soliditydepo;
  int layersbefore; // in the flat arrays of callers, which have room for reserved sub-regions too

  int layerindex(int layer) const { return layersbefore + layer; }
  int fracindex(int grain, int layer) const { return (layerindex(layer) - 1) * fracgrain.rows() + grain; }
};

struct sedbedcelltype {
  sedbedtype& bed;
  int cell;
  std::int8_t& numsubregions;
  View1<double> d90; // by sub-region; empty until the engine has linked it

  sedbedsubregiontype subregions(int subregion) const;
};

// While the fractions of one class change: where they have moved most so far.
struct sedbedmovement {
  double before = 0;
  double largest = 0;
  int cell = 0;
  int subregion = 0;
};

// What the bed owns.
struct sedbedarrays {
  // By cell.
  Array1<std::int8_t> numsubregions;
  Array1<std::int8_t> celllayers;
  Array1<int> layersbefore;

  // One entry or column for each sub-region in use.
  Array1<std::int8_t> numlayers;
  Array2<double> layerthickness, layerdrydensity;
  Array2<double> fracgrain, fracmass; // layer after layer, the class fastest
  Array2<double> drydensityexch, fracgrainstar, fracmassstar, fracgraindepo;
  Array1<double> activethicknesspotential, deltazstratum, solidityactive, soliditydepo;

  Array2<sedbedmovement> movements; // scratch, (class, block of active cells)
};

struct sedbedtype : sedbedarrays {
  const int* numcells = nullptr; // boundary cells included, which have no bed
  int numcellsint = 0;
  int numgrains = 0;
  std::int64_t bedgradstateid = 1; // changes when the percentile diameters have to be found anew
  const sedsizetype* sedsize = nullptr;
  const sedparalleltype* sedparallel = nullptr;
  View1<const int> subregionstart; // that of the size record

  // The engine points these into its coefficients.
  View1<double> rippleheightwet;
  View1<double> duneheightwet;
  View1<double> d90; // of all sub-regions
  const int* numcellsactive = nullptr;
  View1<const int> indexcellactive;

  sedbedcelltype cells(int cell) const;
  View1<const int> activecells() const { return indexcellactive.part(1, *numcellsactive); }
};

[[gnu::always_inline]] inline sedbedcelltype sedbedtype::cells(int cell) const
{
  sedbedtype& bed = const_cast<sedbedtype&>(*this);
  return {bed, cell, bed.numsubregions(cell),
          d90.empty() ? d90 : d90.part(subregionstart(cell), subregionstart(cell + 1) - 1)};
}

// Once inlined, the views that the caller doesn't use cost nothing.
[[gnu::always_inline]] inline sedbedsubregiontype sedbedcelltype::subregions(int subregion) const
{
  checkindex(subregion, numsubregions);
  const int s = bed.subregionstart(cell) + subregion - 1;
  const int layers = bed.celllayers(cell);
  return {bed.numlayers(s),
          {bed.layerthickness.column(s).data(), layers},
          {bed.layerdrydensity.column(s).data(), layers},
          {bed.fracgrain.column(s).data(), bed.numgrains, layers},
          {bed.fracmass.column(s).data(), bed.numgrains, layers},
          bed.drydensityexch.column(s),
          bed.fracgrainstar.column(s),
          bed.fracmassstar.column(s),
          bed.fracgraindepo.column(s),
          bed.activethicknesspotential(s),
          bed.deltazstratum(s),
          bed.solidityactive(s),
          bed.soliditydepo(s),
          bed.layersbefore(cell) + (subregion - 1) * layers};
}

namespace sedbedmodule {

// What the bed holds where nobody has given a value yet.
inline constexpr double notgiven = largestnumber;
inline constexpr double endlessthickness = 1e5; // ft: a layer's, if there is one class only
// A thinner layer is empty, ft.
inline constexpr double leastthickness = 1e-10;
inline constexpr double leastdensity = 1e-10; // slug/ft3: a lighter layer has no material

// Calls work(sedbedsubregion) for those of a cell, or of the whole bed, one after the other.
template <class Work>
void foreachsubregion(const sedbedcelltype& sedbedcell, const Work& work)
{
  for (int i = 1; i <= sedbedcell.numsubregions; ++i) work(sedbedcell.subregions(i));
}
template <class Work>
void foreachsubregion(const sedbedtype& sedbed, const Work& work)
{
  for (int j = 1; j <= sedbed.numcellsint; ++j) foreachsubregion(sedbed.cells(j), work);
}

// The size record must outlive the bed.
void initsedbed(sedbedtype& sedbed, const sedgrainstype& sedgrains, const sedsizetype& sedsize,
                const sedparalleltype& sedparallel);
void allocatesedbed(sedbedtype& sedbed, const sedsizetype& sedsize, int numcohesive);
// These write counts and start values into the room that the bed has made.
void allocatesedbedcell(const sedbedcelltype& sedbedcell, int numcohesive, int numsubregions);
void allocatesedbedsubregion(const sedbedsubregiontype& sedbedsubregion, int numcohesive);
// With two or more classes, thicknesses and fractions count as not given.
void defaultsedbed(sedbedtype& sedbed);
// The bed's own counts, its links and its counter stay.
void deallocatesedbed(sedbedtype& sedbed);
void deallocatesedbedcell(const sedbedcelltype& sedbedcell);
void deallocatesedbedsubregion(const sedbedsubregiontype& sedbedsubregion);

// Derives densities and solidities, and cuts the layers at the hard bottom; the bathymetry has been checked.
// A bed that can't be made fit for use ends the process.
void checksedbed(sedbedtype& sedbed, const sedbathytype& sedbathy, const sedgrainstype& sedgrains,
                 const sedcontroltype& sedcontrol);
void printsedbed(const sedbedtype& sedbed, const sedcontroltype& sedcontrol, bool issi);

// The cards of the bed's block. Answers the status with which the block ended.
int readsedbed(sedbedtype& sedbed, int fileunit);

// The bed's records of a restart file, which only a bed of the same shape can read. A fault ends the process.
void writesedbed(const sedbedtype& sedbed, int fid);
void restartsedbed(sedbedtype& sedbed, int fid);

} // namespace sedbedmodule
} // namespace surface
