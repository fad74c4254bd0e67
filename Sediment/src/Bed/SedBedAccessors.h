// Single items of the bed, as references and views that can be written through.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface::sedbedmodule {

// An item of a sub-region can be had from its cell or from the bed too. The indices come in the order cell,
// sub-region, layer, class.
template <auto item>
struct ofcell {
  // The record of views dies with the call, but what item hands back refers to the bed's own
  // arrays and outlives it. decltype(auto) keeps a double& a reference; plain auto would give a
  // copy, and writes to it would be lost.
  [[gnu::always_inline]] decltype(auto) operator()(const sedbedcelltype& sedbedcell, int subregion,
                                                   auto... indices) const
  {
    return item(sedbedcell.subregions(subregion), indices...);
  }
};
// The same from the bed, where cells() has to make the cell's record first. Code that visits
// several sub-regions of one cell can make it once and use ofcell.
template <auto item>
struct ofbed {
  [[gnu::always_inline]] decltype(auto) operator()(const sedbedtype& sedbed, int cell, int subregion,
                                                   auto... indices) const
  {
    return item(sedbed.cells(cell).subregions(subregion), indices...);
  }
};

// Fractions of any layer.
inline View2<double> getsedbedsubregionfrac(const sedbedsubregiontype& sub) { return sub.fracgrain; }
// The table has the class as its row and the layer as its column, so one layer's fractions can be
// handed out as a view, without copying.
inline View1<double> getsedbedsubregionfraclayer(const sedbedsubregiontype& sub, int layer)
{
  return sub.fracgrain.column(layer);
}
// Layer before class here, but class before layer in the table: layer 2, class 3 is fracgrain(3,
// 2).
inline double& getsedbedsubregionfraclayergrain(const sedbedsubregiontype& sub, int layer, int grain)
{
  return sub.fracgrain(grain, layer);
}
// These are objects, not functions: a call names the bed, the cell and the sub-region, and then
// whatever the item itself asks for, here nothing.
inline constexpr ofbed<getsedbedsubregionfrac> getsedbedfractioncellsubregion;
inline constexpr ofbed<getsedbedsubregionfraclayer> getsedbedfractioncellsubregionlayer;
inline constexpr ofbed<getsedbedsubregionfraclayergrain> getsedbedfractioncellsubregionlayergrain;

// Fractions of the active layer.
inline View1<double> getsedbedsubregionactivelayerfrac(const sedbedsubregiontype& sub)
{
  return sub.fracgrain.column(1);
}
// A write here changes the fraction alone. At variable density fracmass holds the product with the
// layer's density and has to be derived again by whoever writes.
inline double& getsedbedsubregionactivelayerfracgrain(const sedbedsubregiontype& sub, int grain)
{
  return sub.fracgrain(grain, 1);
}
inline constexpr ofcell<getsedbedsubregionactivelayerfrac> getsedbedcellactivelayerfracsubregion;
inline constexpr ofcell<getsedbedsubregionactivelayerfracgrain> getsedbedcellactivelayerfracsubregiongrain;
inline constexpr ofbed<getsedbedsubregionactivelayerfrac> getsedbedactivelayerfraccellsubregion;
inline constexpr ofbed<getsedbedsubregionactivelayerfracgrain> getsedbedactivelayerfraccellsubregiongrain;

// What crosses the floor of the active layer.
inline View1<double> getsedbedsubregionfracstar(const sedbedsubregiontype& sub) { return sub.fracgrainstar; }
inline double& getsedbedsubregionfracstargrain(const sedbedsubregiontype& sub, int grain)
{
  return sub.fracgrainstar(grain);
}
// The sorting at variable density takes its exchange from masses, that at constant density from
// fractions, so a caller has to pick the array that fits the method.
inline View1<double> getsedbedsubregionfracmassstar(const sedbedsubregiontype& sub)
{
  return sub.fracmassstar;
}
inline constexpr ofcell<getsedbedsubregionfracstar> getsedbedcellfractionstarsubregion;
inline constexpr ofcell<getsedbedsubregionfracstargrain> getsedbedcellfractionstarsubregiongrain;
inline constexpr ofbed<getsedbedsubregionfracstar> getsedbedfractionstarcellsubregion;
inline constexpr ofbed<getsedbedsubregionfracstargrain> getsedbedfractionstarcellsubregiongrain;
inline constexpr ofbed<getsedbedsubregionfracmassstar> getsedbedfracmassstarcellsubregion;

// Fractions of new deposits.
inline View1<double> getsedbedsubregionfracdepo(const sedbedsubregiontype& sub) { return sub.fracgraindepo; }
inline double& getsedbedsubregionfracdepograin(const sedbedsubregiontype& sub, int grain)
{
  return sub.fracgraindepo(grain);
}
inline constexpr ofcell<getsedbedsubregionfracdepo> getsedbedcellfracdeposubregion;
inline constexpr ofcell<getsedbedsubregionfracdepograin> getsedbedcellfracdeposubregiongrain;
inline constexpr ofbed<getsedbedsubregionfracdepo> getsedbedfracdepocellsubregion;
inline constexpr ofbed<getsedbedsubregionfracdepograin> getsedbedfracdepocellsubregiongrain;

// Dry densities of the layers.
inline View1<double> getsedbedsubregiondrydensity(const sedbedsubregiontype& sub)
{
  return sub.layerdrydensity;
}
// The density also enters fracmass and solidityactive, which do not follow a write made here.
inline double& getsedbedsubregiondrydensitylayer(const sedbedsubregiontype& sub, int layer)
{
  return sub.layerdrydensity(layer);
}
inline double& getsedbedsubregionactivelayerdrydensity(const sedbedsubregiontype& sub)
{
  return sub.layerdrydensity(1);
}
// Layer 2 is there only if the cell has room for two layers or more, as the view is as long as
// celllayers says.
inline double& getsedbedsubregionactivestratumdrydensity(const sedbedsubregiontype& sub)
{
  return sub.layerdrydensity(2);
}
inline constexpr ofbed<getsedbedsubregiondrydensity> getsedbeddrydensitycellsubregion;
inline constexpr ofbed<getsedbedsubregiondrydensitylayer> getsedbeddrydensitycellsubregionlayer;
inline constexpr ofbed<getsedbedsubregionactivelayerdrydensity> getsedbedactivelayerdrydensitycellsubregion;
inline constexpr ofbed<getsedbedsubregionactivestratumdrydensity>
    getsedbedactivestratumdrydensitycellsubregion;

// The packing of what is exchanged with the flow.
inline View1<double> getsedbedsubregiondrydensityexch(const sedbedsubregiontype& sub)
{
  return sub.drydensityexch;
}
inline double& getsedbedsubregiondrydensityexchgrain(const sedbedsubregiontype& sub, int grain)
{
  return sub.drydensityexch(grain);
}
inline double& getsedbedsubregionsolidityactive(const sedbedsubregiontype& sub) { return sub.solidityactive; }
inline double& getsedbedsubregionsoliditydepo(const sedbedsubregiontype& sub) { return sub.soliditydepo; }
inline constexpr ofcell<getsedbedsubregiondrydensityexch> getsedbedcelldrydensityexchsubregion;
inline constexpr ofcell<getsedbedsubregionsolidityactive> getsedbedcellsolidityactivesubregion;
inline constexpr ofcell<getsedbedsubregionsoliditydepo> getsedbedcellsoliditydeposubregion;
inline constexpr ofbed<getsedbedsubregiondrydensityexch> getsedbeddrydensityexchcellsubregion;
inline constexpr ofbed<getsedbedsubregiondrydensityexchgrain> getsedbeddrydensityexchcellsubregiongrain;
inline constexpr ofbed<getsedbedsubregionsolidityactive> getsedbedsolidityactivecellsubregion;
inline constexpr ofbed<getsedbedsubregionsoliditydepo> getsedbedsoliditydepocellsubregion;

// Thicknesses.
inline View1<double> getsedbedsubregionlayerthickness(const sedbedsubregiontype& sub)
{
  return sub.layerthickness;
}
// Thicknesses are stored, not elevations. A layer's floor is found by taking the thicknesses down
// to it from the surface, so a write here shifts the floors of the layers beneath as well.
inline double& getsedbedsubregionlayerthicknesslayer(const sedbedsubregiontype& sub, int layer)
{
  return sub.layerthickness(layer);
}
inline double& getsedbedsubregionactivelayerthickness(const sedbedsubregiontype& sub)
{
  return sub.layerthickness(1);
}
inline double& getsedbedsubregionactivestratumthickness(const sedbedsubregiontype& sub)
{
  return sub.layerthickness(2);
}
inline constexpr ofcell<getsedbedsubregionlayerthickness> getsedbedcelllayerthicknesssubregion;
inline constexpr ofcell<getsedbedsubregionlayerthicknesslayer> getsedbedcelllayerthicknesssubregionlayer;
inline constexpr ofcell<getsedbedsubregionactivelayerthickness> getsedbedcelllayerthicknesssubregionactive;
inline constexpr ofcell<getsedbedsubregionactivestratumthickness> getsedbedcelllayerthicknesssubregionstratum;
inline constexpr ofbed<getsedbedsubregionlayerthickness> getsedbedlayerthicknesscellsubregion;
inline constexpr ofbed<getsedbedsubregionlayerthicknesslayer> getsedbedlayerthicknesscellsubregionlayer;
inline constexpr ofbed<getsedbedsubregionactivelayerthickness> getsedbedlayerthicknesscellsubregionactive;
inline constexpr ofbed<getsedbedsubregionactivestratumthickness> getsedbedlayerthicknesscellsubregionstratum;

// Counts.
inline std::int8_t& getsedbedsubregionnumlayers(const sedbedsubregiontype& sub) { return sub.numlayers; }
// A write changes the count but not the length of the views, which comes from celllayers; loops
// that run to numlayers follow it at once.
inline constexpr ofbed<getsedbedsubregionnumlayers> getsedbednumlayers;
// This count bounds foreachsubregion and the index check in subregions(). The room is laid out by
// subregionstart, which a write here leaves as it was, so the count must stay within the cell's
// room.
inline std::int8_t& getsedbednumsubregions(const sedbedtype& sedbed, int cell)
{
  return sedbed.cells(cell).numsubregions;
}

// These lie in the engine's coefficients.
inline double& getsedbedrippleheightcell(const sedbedtype& sedbed, int cell)
{
  return sedbed.rippleheightwet(cell);
}
inline double& getsedbedduneheightcell(const sedbedtype& sedbed, int cell)
{
  return sedbed.duneheightwet(cell);
}
// subregionstart cuts the cell's part out of d90, so the number starts at 1 in each cell: with
// starts of 4 for this cell and 6 for the next, sub-region 2 is entry 5 of the whole. The engine
// must have linked the diameters before.
inline double& getsedbedd90cellsubregion(const sedbedtype& sedbed, int cell, int subregion)
{
  return sedbed.cells(cell).d90(subregion);
}

// Copies: of as many layers from the top as the destination holds, or of one.
template <View1<double> sedbedsubregiontype::*values>
struct layercopy {
  // The size of the destination sets the number of layers, so it must not exceed what the cell has
  // room for.
  void operator()(const sedbedtype& sedbed, TableColumn<double> copy, int cell, int subregion) const
  {
    for (int l = 1; l <= copy.size(); ++l) (*this)(sedbed, copy(l), cell, subregion, l);
  }
  // Picks the array through the member pointer and hands over the value, so that later changes to
  // the bed leave the copy alone.
  void operator()(const sedbedtype& sedbed, double& copy, int cell, int subregion, int layer) const
  {
    copy = (sedbed.cells(cell).subregions(subregion).*values)(layer);
  }
};
// Two names for one kind of object: the arguments decide between a run of layers and a single one,
// whichever name is used.
inline constexpr layercopy<&sedbedsubregiontype::layerthickness> copysedbedlayerthicknesscellsubregion,
    copysedbedlayerthicknesscellsubregionlayer;
inline constexpr layercopy<&sedbedsubregiontype::layerdrydensity> copysedbeddrydensitycellsubregion,
    copysedbeddrydensitycellsubregionlayer;

} // namespace surface::sedbedmodule
