// References and views into the initial concentrations and the initial bed. Nothing is copied.
#pragma once

#include "Sediment/src/Setup/SedSetup.h"

// clang-format off
namespace surface::sedsetupmodule {

// Concentrations of the total load; they can be written where the set-up can.
auto& getsedsetupcontotinicellgrain(auto& sedsetup, int cell, int grain)
{ return sedsetup.transetuptot.cellstateini(cell, grain); }
// One entry for each grain class. The view is returned by value but still refers to the stored
// row.
auto getsedsetupcontotinicell(auto& sedsetup, int cell)
{ return sedsetup.transetuptot.cellstateini.row(cell); }
// One entry for each cell, boundary cells included.
auto getsedsetupcontotinigrain(auto& sedsetup, int grain)
{ return sedsetup.transetuptot.cellstateini.column(grain); }

// Of a sub-region.
inline View1<double> getsedsetupsubregionactivelayerfracmass1ini(
    const sedsetupsubregiontype& sedsetupsubregion)
{ return sedsetupsubregion.fracmass1ini; }
// The record is const, yet the reference can be written: constness covers the view, not the values
// it points to.
inline double& getsedsetupsubregionactivelayerfracmass1inigrain(
    const sedsetupsubregiontype& sedsetupsubregion, int grain)
{ return sedsetupsubregion.fracmass1ini(grain); }
// One fraction for each class. Nothing here rescales the others when one is changed, so keeping
// their sum at 1 is up to the writer.
inline View1<double> getsedsetupsubregionactivelayerfracgrain1ini(
    const sedsetupsubregiontype& sedsetupsubregion)
{ return sedsetupsubregion.fracgrain1ini; }
inline double& getsedsetupsubregionactivelayerfracgrain1inigrain(
    const sedsetupsubregiontype& sedsetupsubregion, int grain)
{ return sedsetupsubregion.fracgrain1ini(grain); }
// Cut to the layers the cell uses, not to the full depth of the stored column.
inline View1<double> getsedsetupsubregionlayerthicknessini(const sedsetupsubregiontype& sedsetupsubregion)
{ return sedsetupsubregion.layerthicknessini; }
// layer runs from 1, the active layer, to numlayers.
inline double& getsedsetupsubregionlayerthicknessinilayer(
    const sedsetupsubregiontype& sedsetupsubregion, int layer)
{ return sedsetupsubregion.layerthicknessini(layer); }
// Layer 1 is there in any cell counted by the size record, which gives each at least one layer.
inline double& getsedsetupsubregionactivelayerthicknessini(const sedsetupsubregiontype& sedsetupsubregion)
{ return sedsetupsubregion.layerthicknessini(1); }
// Needs a cell with two layers or more; with one layer the view ends before this entry.
inline double& getsedsetupsubregionsubsurfacelayerthicknessini(const sedsetupsubregiontype& sedsetupsubregion)
{ return sedsetupsubregion.layerthicknessini(2); }

// Of a cell.
inline int getsedsetupcellnumsubregions(const sedsetupcelltype& sedsetupcell)
{ return sedsetupcell.numsubregions; }
// Entries stay at unsetnumber until an elevation is given, as allocation supplies none.
inline View1<double> getsedsetupcellsubbedelevationini(const sedsetupcelltype& sedsetupcell)
{ return sedsetupcell.subcellzbini; }
// subregion counts from 1 within the cell, not across the region.
inline double& getsedsetupcellsubbedelevationinisubregion(const sedsetupcelltype& sedsetupcell, int subregion)
{ return sedsetupcell.subcellzbini(subregion); }
// The sub-region record is a temporary, but the view taken from it stays valid, because it points
// to the arrays behind the record.
inline View1<double> getsedsetupcellactivelayerfracmass1inisubregion(
    const sedsetupcelltype& sedsetupcell, int subregion)
{ return sedsetupcell.subregions(subregion).fracmass1ini; }
inline double& getsedsetupcellactivelayerfracmass1inisubregiongrain(
    const sedsetupcelltype& sedsetupcell, int subregion, int grain)
{ return sedsetupcell.subregions(subregion).fracmass1ini(grain); }
inline View1<double> getsedsetupcellactivelayerfracgrain1inisubregion(
    const sedsetupcelltype& sedsetupcell, int subregion)
{ return sedsetupcell.subregions(subregion).fracgrain1ini; }
// Both indices start at 1: the sub-region within the cell, then the class within its column.
inline double& getsedsetupcellactivelayerfracgrain1inisubregiongrain(
    const sedsetupcelltype& sedsetupcell, int subregion, int grain)
{ return sedsetupcell.subregions(subregion).fracgrain1ini(grain); }

// Of the whole set-up.
inline int getsedsetupnumsubregionscell(const sedsetuptype& sedsetup, int cell)
{ return sedsetup.cells(cell).numsubregions; }
// Even a const set-up gives out a view that can be written, so passing one as const doesn't
// protect its bed.
inline View1<double> getsedsetupsubbedelevationinicell(const sedsetuptype& sedsetup, int cell)
{ return sedsetup.cells(cell).subcellzbini; }
// If the cell's sub-regions start at 5, its sub-region 2 is entry 6 of the region's array.
inline double& getsedsetupsubbedelevationinicellsubregion(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subcellzbini(subregion); }
// Each value is 1.0 after allocation, until an input or a restart replaces it.
inline View1<double> getsedsetupactivelayerfracmass1inicellsubregion(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subregions(subregion).fracmass1ini; }
inline double& getsedsetupactivelayerfracmass1inicellsubregiongrain(
    const sedsetuptype& sedsetup, int cell, int subregion, int grain)
{ return sedsetup.cells(cell).subregions(subregion).fracmass1ini(grain); }
// After allocation all classes have the same share, so two classes give 0.5 and 0.5.
inline View1<double> getsedsetupactivelayerfracgrain1inicellsubregion(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subregions(subregion).fracgrain1ini; }
inline double& getsedsetupactivelayerfracgrain1inicellsubregiongrain(
    const sedsetuptype& sedsetup, int cell, int subregion, int grain)
{ return sedsetup.cells(cell).subregions(subregion).fracgrain1ini(grain); }
// checksedsetup walks this view. In a region 5 layers deep, a cell with 3 layers yields 3 values,
// and the unused 2 are not seen.
inline View1<double> getsedsetuplayerthicknessinicellsubregion(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subregions(subregion).layerthicknessini; }
// The view is built anew on each call; a loop over many layers can take the whole view once
// instead.
inline double& getsedsetuplayerthicknessinicellsubregionlayer(
    const sedsetuptype& sedsetup, int cell, int subregion, int layer)
{ return sedsetup.cells(cell).subregions(subregion).layerthicknessini(layer); }
inline double& getsedsetuplayerthicknessinicellsubregionactive(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subregions(subregion).layerthicknessini(1); }
// As in the sub-region's version, the cell must have a second layer.
inline double& getsedsetuplayerthicknessinicellsubregionsubsurface(
    const sedsetuptype& sedsetup, int cell, int subregion)
{ return sedsetup.cells(cell).subregions(subregion).layerthicknessini(2); }

} // namespace surface::sedsetupmodule
// clang-format on
