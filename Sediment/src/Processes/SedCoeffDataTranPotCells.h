// How any transport formula fills the sub-regions of the active cells.
#pragma once

#include "Sediment/src/Formulas/SedimentLibraryStreamPower.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

namespace surface::sedcoeffdatamodule::sedcoeffdatatranpotmodule {

// The flow at a place, and what else its classes share.
struct placetype : sedflow {
  sedwater water;
  double temperature = 0;          // degrees Fahrenheit
  double ustar = 0, ustarskin = 0; // shear velocities
  double slope = 0;                // of friction
  double keff = 0;                 // the soil's erodibility
  double d65 = 0;
};

// A class at that place.
struct classtype : sedgrain {
  double dstar = 0;
  double fallvel = 0; // of a single grain
  double hiding = 1;
  double critical = 0; // the value that the formula's row names, corrected
};

// When a formula sees the sub-regions' own flow, if the settings ask for that.
enum class ownflow { never, ifdeep, always };

struct formulatype {
  sedload (&load)(const placetype&, const classtype&, const sedcontroltype&);
  classvalues critical = nullptr;
  bool issplit = false; // it gives the bed and the suspended load too
  bool readsslope = false;
  bool readsd65 = false;
  bool isallbedload = false; // it leaves no share in suspension
  ownflow subgrid = ownflow::ifdeep;
};

// Whether the water is so deep for its area that the sub-regions have flows of their own.
inline bool isfullgrid(double depth, double areawet) { return depth * depth > 0.001 * areawet; }

// Potentials are (grain, sub-region), and the wet sub-regions come first.
inline void cleardrysubregions(View2<double> tranpotwet, int numwet)
{
  tranpotwet.part(numwet + 1, tranpotwet.columns()).fill(0);
}

// Spreads the value of cell j from its first sub-region over the wet ones, and clears the dry ones.
inline void computesedcoeffdatatranpotconsttot(const sedbathytype& sedbathy, seddataloadtype& seddatatot,
                                               int j)
{
  const View2<double> tranpotwet = seddatatot.cells(j).tranpotwet;
  for (int s = 2; s <= sedbathy.numsubregionswet(j); ++s)
    std::copy_n(tranpotwet.data(), tranpotwet.rows(), tranpotwet.column(s).begin());
  cleardrysubregions(tranpotwet, sedbathy.numsubregionswet(j));
}
inline void computesedcoeffdatatranpotconsttotbedsus(const sedbathytype& sedbathy,
                                                     seddataloadtype& seddatatot, seddataloadtype& seddatabed,
                                                     seddataloadtype& seddatasus, int j)
{
  for (seddataloadtype* load : {&seddatatot, &seddatabed, &seddatasus})
    computesedcoeffdatatranpotconsttot(sedbathy, *load, j);
}
// Spreads it by a power of the depths, so that the mean over the wet area stays.
void computesedcoeffdatatranpotdepthweighting(int numsubregionswet, View1<const double> subcelldiffareawet,
                                              double areawet, View1<const double> subcelldepth,
                                              double erossubcellexp, View2<double> tranpotwettot,
                                              View2<double> tranpotwetbed = {},
                                              View2<double> tranpotwetsus = {});

template <const formulatype& formula>
placetype placeof(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int j,
                  const sedflow& flow)
{
  placetype place{flow, waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j)};
  place.temperature = sedcoeffdata.sedhydro.watertemp(waterindex(sedcoeffdata.sedhydro, j));
  place.ustar = std::sqrt(flow.sheartotal / place.water.rho);
  place.ustarskin = std::sqrt(flow.shearskin / place.water.rho);
  if (formula.readsslope)
    place.slope = sedimentlibrarymodule::frictionslope(flow.manningtotal, flow.vel, flow.depth);
  place.keff = sedcoeffdata.keff(j);
  return place;
}

// The noncohesive classes of sub-region s, with its hiding factors and critical values.
template <const formulatype& formula>
void fillsubregion(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                   const sedcontroltype& sedcontrol, const placetype& place, int j, int s)
{
  const sedcoeffdatacelltype cell = sedcoeffdata.cells(j);
  const int w = waterindex(sedcoeffdata.sedhydro, j);
  for (int k = sedgrains.numcohesive + 1; k <= sedgrains.numgrains; ++k) {
    classtype grain{grainofclass(sedgrains, k), sedcoeffdata.dstar(k, w), sedcoeffdata.fallvelgrain(k, w),
                    cell.fachidexp(s, k)};
    if constexpr (formula.critical != nullptr) grain.critical = (cell.*formula.critical)(s, k);
    sedload load = formula.load(place, grain, sedcontrol);
    // A threshold or a depth of 0 leaves some formulas without a number, which would spread to the bed.
    if (!std::isfinite(load.tot)) load = {};
    sedcoeffdata.seddatatot.cells(j).tranpotwet(k, s) = load.tot;
    if constexpr (formula.issplit) {
      sedcoeffdata.seddatabed.cells(j).tranpotwet(k, s) = load.bed;
      sedcoeffdata.seddatasus.cells(j).tranpotwet(k, s) = load.sus;
    }
  }
}

// The value of the whole cell, in its first sub-region.
template <const formulatype& formula>
void fillfirstsubregion(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol, int j)
{
  placetype place = placeof<formula>(sedcoeffdata, sedcontrol, j, flowofcell(sedcoeffdata.sedhydro, j));
  if (formula.readsd65) place.d65 = sedcoeffdata.d65wet(j);
  fillsubregion<formula>(sedcoeffdata, sedgrains, sedcontrol, place, j, 1);
}

template <const formulatype& formula>
void constantcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                  const sedcontroltype& sedcontrol, int j)
{
  fillfirstsubregion<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
  if constexpr (formula.issplit)
    computesedcoeffdatatranpotconsttotbedsus(*sedcoeffdata.sedbathy, sedcoeffdata.seddatatot,
                                             sedcoeffdata.seddatabed, sedcoeffdata.seddatasus, j);
  else
    computesedcoeffdatatranpotconsttot(*sedcoeffdata.sedbathy, sedcoeffdata.seddatatot, j);
}

template <const formulatype& formula>
void depthweightedcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       const sedcontroltype& sedcontrol, int j)
{
  fillfirstsubregion<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
  const sedbathytype& sedbathy = *sedcoeffdata.sedbathy;
  const auto ifsplit = [&](const seddataloadtype& load) {
    return formula.issplit ? load.cells(j).tranpotwet : View2<double>();
  };
  computesedcoeffdatatranpotdepthweighting(
      sedbathy.numsubregionswet(j), sedbathy.cells(j).subcelldiffareawet, sedbathy.cellareawet(j),
      sedcoeffdata.sedhydro.cells(j).subcelldepth, sedcontrol.erossubcellexp,
      sedcoeffdata.seddatatot.cells(j).tranpotwet, ifsplit(sedcoeffdata.seddatabed),
      ifsplit(sedcoeffdata.seddatasus));
}

// Every wet sub-region with its own bed, under the flow that placeat(s) answers.
template <const formulatype& formula, class PlaceAt>
void fillwetsubregions(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       const sedcontroltype& sedcontrol, int j, const PlaceAt& placeat)
{
  const int numwet = sedcoeffdata.sedbathy->numsubregionswet(j);
  for (int s = 1; s <= numwet; ++s) {
    placetype place = placeat(s);
    if (formula.readsd65) place.d65 = sedcoeffdata.cells(j).d65(s);
    fillsubregion<formula>(sedcoeffdata, sedgrains, sedcontrol, place, j, s);
  }
  for (const loadkind kind : loadkinds)
    if (formula.issplit || kind == loadkind::total)
      cleardrysubregions(seddataof(sedcoeffdata, kind).cells(j).tranpotwet, numwet);
}

template <const formulatype& formula>
void variablebedcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                     const sedcontroltype& sedcontrol, int j)
{
  const placetype place = placeof<formula>(sedcoeffdata, sedcontrol, j, flowofcell(sedcoeffdata.sedhydro, j));
  fillwetsubregions<formula>(sedcoeffdata, sedgrains, sedcontrol, j, [&](int) { return place; });
}

template <const formulatype& formula>
void fullsubgridcell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                     const sedcontroltype& sedcontrol, int j)
{
  fillwetsubregions<formula>(sedcoeffdata, sedgrains, sedcontrol, j, [&](int s) {
    return placeof<formula>(sedcoeffdata, sedcontrol, j, flowofsubregion(sedcoeffdata.sedhydro, j, s));
  });
}

template <const formulatype& formula>
void onecell(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
             int j)
{
  const int mode = sedcontrol.erossubcellmethodid;
  if (mode == erossubcell::constant) return constantcell<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
  if (mode == erossubcell::depthweighted)
    return depthweightedcell<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
  const bool isdeep = isfullgrid(sedcoeffdata.sedhydro.celldepth(j), sedcoeffdata.sedbathy->cellareawet(j));
  const bool maysubdivide =
      formula.subgrid == ownflow::always || (formula.subgrid == ownflow::ifdeep && isdeep);
  if (mode == erossubcell::fullsubgrid && maysubdivide)
    return fullsubgridcell<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
  variablebedcell<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
}

template <const formulatype& formula>
void activecells(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                 const sedcontroltype& sedcontrol)
{
  if (!hassubcellerosion(sedcontrol)) return;
  if (formula.readsd65) updatediameters<65>(sedcoeffdata, sedgrains, isbedbysubregion(sedcontrol));
  foreachactivecell(sedcoeffdata, [&](int j) {
    onecell<formula>(sedcoeffdata, sedgrains, sedcontrol, j);
    if (formula.isallbedload) sedcoeffdata.cellfracsus.row(j).fill(0);
  });
}

} // namespace surface::sedcoeffdatamodule::sedcoeffdatatranpotmodule
