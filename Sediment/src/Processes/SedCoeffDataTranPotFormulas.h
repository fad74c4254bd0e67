// The transport formulas: what each reads of the flow and of a class, and the names of their routines.
#pragma once

#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Formulas/SedimentLibraryToffaleti.h"
#include "Sediment/src/Formulas/SedimentLibraryTransport.h"
#include "Sediment/src/Processes/SedCoeffDataTranPotCells.h"

namespace surface::sedcoeffdatamodule::sedcoeffdatatranpotmodule {

using namespace sedimentlibrarymodule;

// No threshold goes in, so the formula's row names none and grain.critical stays 0. scalemobility
// acts inside the formula, scaletot on its result.
inline sedload ackerswhiteload(const placetype& place, const classtype& grain,
                               const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot * sed_tran_pot_tot_ackers_white(place.water, grain, place.depth,
                                                                     place.vel, place.ustar, grain.dstar,
                                                                     grain.hiding, sedcontrol.scalemobility)};
}

// Driven by the total shear rather than the skin's; the hiding factor goes in beside a critical
// shear that is already corrected.
inline sedload engelundhansenload(const placetype& place, const classtype& grain,
                                  const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot * sed_tran_pot_tot_engelund_hansen(place.water, grain, place.vel,
                                                                        place.sheartotal, grain.critical,
                                                                        grain.hiding)};
}

// The library routine gives both parts of the load, so it takes their two scale factors itself and
// scaletot plays no role.
inline sedload laursenload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return sed_tran_pot_tot_laursen(place.water, grain, place.vel, place.depth, place.shearskin,
                                  place.sheartotal, grain.critical, grain.fallvel, sedcontrol.coefflc,
                                  sedcontrol.explc, sedcontrol.scalebed, sedcontrol.scalesus);
}

// Shares coefflc and explc with laursenload, so a change of these settings moves both formulas.
// This one gives a single total, scaled afterwards, and reads only the skin shear.
inline sedload laursencopelandload(const placetype& place, const classtype& grain,
                                   const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot *
                 sed_tran_pot_tot_laursen_copeland(place.water, grain, place.vel, place.depth,
                                                   place.shearskin, grain.critical, grain.fallvel,
                                                   sedcontrol.coefflc, sedcontrol.explc)};
}

// A bed load, with the bed load's scale factor, that stands for the whole.
inline sedload meyerpetermullerload(const placetype& place, const classtype& grain,
                                    const sedcontroltype& sedcontrol)
{
  // The formula works on Shields numbers, while the place and the row give shears. Both go through
  // the same conversion for the same class, so their ratio stays: a shear of 0.2 over a threshold
  // of 0.1 is still twice critical.
  const double thetap = sed_shear_to_shields(place.water, grain, place.shearskin);
  const double thetacr = sed_shear_to_shields(place.water, grain, grain.critical);
  // The result goes into tot because the formula's row is not split; the bed field would not be
  // stored.
  return {.tot = sedcontrol.scalebed * sed_tran_pot_bed_meyer_peter_muller_gen(place.water, grain, thetap,
                                                                               thetacr, sedcontrol.coeffmpm,
                                                                               sedcontrol.expmpm)};
}

// Takes the diameter alone instead of the whole grain, and no threshold. The slope and d65 are 0
// unless the formula's row asks for them, so any row that uses this load must set readsslope and
// readsd65.
inline sedload toffaletiload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return sed_tran_pot_tot_toffaleti_us(grain.d, place.d65, place.vel, place.slope, place.hydrad,
                                       grain.fallvel, place.water.vk, place.temperature, place.ustarskin,
                                       grain.hiding, sedcontrol.scalebed, sedcontrol.scalesus);
}

// Takes the bed load from one formula and the suspended load from the other, whose own bed load is
// dropped. The first arrives in tot, already multiplied by scalebed, and the second already by
// scalesus, so no scaling follows here.
inline sedload toffaletimpmload(const placetype& place, const classtype& grain,
                                const sedcontroltype& sedcontrol)
{
  return splitload(meyerpetermullerload(place, grain, sedcontrol).tot,
                   toffaletiload(place, grain, sedcontrol).sus);
}

// Here grain.critical is a velocity, not a shear, as the formula's row selects criticalvelocities.
// The friction slope is filled only because that row sets readsslope.
inline sedload yangload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot * sed_tran_pot_tot_yang_us(place.water, grain, place.slope, place.vel,
                                                                place.depth, place.ustar, grain.fallvel,
                                                                grain.critical)};
}

// The hiding factor is not passed; hiding can act only through the corrected critical shear.
inline sedload wilcockcroweload(const placetype& place, const classtype& grain,
                                const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot *
                 sed_tran_pot_tot_wilcock_crowe(place.water, grain, place.sheartotal, grain.critical)};
}

// Reads no shear at all: the mean velocity is set against a critical velocity. The two scale
// factors go into the routine, which returns the parts already scaled.
inline sedload soulsbyvanrijnload(const placetype& place, const classtype& grain,
                                  const sedcontroltype& sedcontrol)
{
  return sed_tran_pot_tot_soulsby_vanrijn(place.water, grain, place.depth, place.vel, grain.dstar,
                                          grain.critical, sedcontrol.scalebed, sedcontrol.scalesus);
}

// Takes the same inputs as soulsbyvanrijnload, so the two differ only in the library routine.
inline sedload vanrijnload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return sed_tran_pot_tot_vanrijn(place.water, grain, place.depth, place.vel, grain.dstar, grain.critical,
                                  sedcontrol.scalebed, sedcontrol.scalesus);
}

// The flow goes in as a shear but the threshold as a Shields number, so the two must not be
// compared directly. Though a bed load, it is scaled by scaletot, unlike meyerpetermullerload.
inline sedload yalinload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot *
                 sed_tran_pot_bed_yalin(place.water, grain, place.sheartotal, grain.critical)};
}

// Neither the water nor the grain is passed, so classes differ only by their critical shear and
// hiding factor. It is the one load here that reads the soil's erodibility.
inline sedload kilincrichardsonload(const placetype& place, const classtype& grain,
                                    const sedcontroltype& sedcontrol)
{
  return {.tot = sedcontrol.scaletot *
                 sed_tran_pot_tot_kilinc_richardson_us(place.manningtotal, place.vel, place.depth, place.keff,
                                                       place.shearskin, grain.critical, grain.hiding)};
}

// Needs both shears, the skin's and the total, so a flow that fills only one of them is not
// enough.
inline sedload wuload(const placetype& place, const classtype& grain, const sedcontroltype& sedcontrol)
{
  return sed_tran_pot_tot_wu(place.water, grain, place.vel, place.shearskin, place.sheartotal, grain.fallvel,
                             grain.critical, sedcontrol.scalebed, sedcontrol.scalesus);
}

// These rows are template arguments by reference, which needs objects of static storage; inline
// makes them the same object in every source file. With ownflow::always the full sub-grid method
// applies at any depth: at depth 2 and wet area 10000, 4 is not above 10, so ifdeep formulas fall
// back to the cell's flow, but this one does not.
inline constexpr formulatype ackerswhite{.load = ackerswhiteload, .subgrid = ownflow::always};
// The critical member picks which table of the cell fillsubregion reads, so it must match the
// quantity that the load function expects. The members left out keep their defaults, here one
// total and ownflow::ifdeep.
inline constexpr formulatype engelundhansen{.load = engelundhansenload, .critical = criticalshears};
// issplit makes the templates store, spread and clear the bed and suspended loads along with the
// total.
inline constexpr formulatype laursen{.load = laursenload, .critical = criticalshears, .issplit = true};
inline constexpr formulatype laursencopeland{.load = laursencopelandload, .critical = criticalshears};
// isallbedload sets the suspended shares of each active cell to 0 once its potentials are filled.
inline constexpr formulatype meyerpetermuller{
    .load = meyerpetermullerload, .critical = criticalshears, .isallbedload = true};
// readsd65 also makes activecells bring the diameters up to date before the first cell.
inline constexpr formulatype toffaleti{
    .load = toffaletiload, .issplit = true, .readsslope = true, .readsd65 = true};
// The critical shear serves the Meyer-Peter Müller half; the slope and d65 serve the Toffaleti
// half.
inline constexpr formulatype toffaletimpm{.load = toffaletimpmload,
                                          .critical = criticalshears,
                                          .issplit = true,
                                          .readsslope = true,
                                          .readsd65 = true};
// Without readsslope the slope would reach the formula as 0.
inline constexpr formulatype yang{.load = yangload, .critical = criticalvelocities, .readsslope = true};
inline constexpr formulatype wilcockcrowe{.load = wilcockcroweload, .critical = criticalshears};
// Both van Rijn rows compare velocities, so they need criticalvelocities; the table of shears
// would compile as well but mix units.
inline constexpr formulatype soulsbyvanrijn{
    .load = soulsbyvanrijnload, .critical = criticalvelocities, .issplit = true};
inline constexpr formulatype vanrijn{.load = vanrijnload, .critical = criticalvelocities, .issplit = true};
// With ownflow::never the full sub-grid method falls back to the variable bed, so each sub-region
// has its own bed under the cell's flow.
inline constexpr formulatype yalin{
    .load = yalinload, .critical = criticalshields, .isallbedload = true, .subgrid = ownflow::never};
// Like ackerswhite, it follows the sub-regions' own flow however shallow the cell is.
inline constexpr formulatype kilincrichardson{
    .load = kilincrichardsonload, .critical = criticalshears, .subgrid = ownflow::always};
inline constexpr formulatype wu{.load = wuload, .critical = criticalshears, .issplit = true};

// Each formula for all active cells, and for one cell by each sub-cell method.
inline constexpr auto& computesedtranpottotwetackerswhite = activecells<ackerswhite>;
// The one-cell forms pass over activecells and onecell, so whoever calls them chooses the sub-cell
// method and has to know that the cell is active.
inline constexpr auto& computesedtranpottotwetackerswhiteconst = constantcell<ackerswhite>;
// Computes the flow once for the cell and the load anew for each wet sub-region, with that
// sub-region's hiding factors and thresholds.
inline constexpr auto& computesedtranpottotwetackerswhitevarbed = variablebedcell<ackerswhite>;
inline constexpr auto& computesedtranpottotwetackerswhitedepthwght = depthweightedcell<ackerswhite>;
// Goes straight to the sub-regions' flows, without the depth test that onecell makes.
inline constexpr auto& computesedtranpottotwetackerswhitefull = fullsubgridcell<ackerswhite>;

inline constexpr auto& computesedtranpottotwetengelundhansen = activecells<engelundhansen>;
// With three wet sub-regions of five, the value of the first is copied to the second and third,
// and the last two are set to 0.
inline constexpr auto& computesedtranpottotwetehconst = constantcell<engelundhansen>;
inline constexpr auto& computesedtranpottotwetehvarbed = variablebedcell<engelundhansen>;
// Uses the hiding factors and thresholds of sub-region 1 for the whole cell, then varies the
// result by depth alone.
inline constexpr auto& computesedtranpottotwetehdepthwght = depthweightedcell<engelundhansen>;
inline constexpr auto& computesedtranpottotwetehfull = fullsubgridcell<engelundhansen>;

// The forms for all cells share one signature, which lets a table of function pointers hold them.
inline constexpr auto& computesedtranpottotwetlaursen = activecells<laursen>;
inline constexpr auto& computesedtranpottotwetlaursenconst = constantcell<laursen>;
inline constexpr auto& computesedtranpottotwetlaursenvarbed = variablebedcell<laursen>;
// Weights the total and its two parts by the same shares, so their proportions are the same in
// every wet sub-region.
inline constexpr auto& computesedtranpottotwetlaursendepthwght = depthweightedcell<laursen>;
inline constexpr auto& computesedtranpottotwetlaursenfull = fullsubgridcell<laursen>;

inline constexpr auto& computesedtranpottotwetlaursencopenland = activecells<laursencopeland>;
inline constexpr auto& computesedtranpottotwetlcconst = constantcell<laursencopeland>;
inline constexpr auto& computesedtranpottotwetlcvarbed = variablebedcell<laursencopeland>;
inline constexpr auto& computesedtranpottotwetlcdepthwght = depthweightedcell<laursencopeland>;
inline constexpr auto& computesedtranpottotwetlcfull = fullsubgridcell<laursencopeland>;

inline constexpr auto& computesedtranpottotwetmeyerpetermuller = activecells<meyerpetermuller>;
// Called by itself, a one-cell form leaves the shares in suspension as they are; only activecells
// sets them to 0.
inline constexpr auto& computesedtranpottotwetmpmconst = constantcell<meyerpetermuller>;
inline constexpr auto& computesedtranpottotwetmpmvarbed = variablebedcell<meyerpetermuller>;
inline constexpr auto& computesedtranpottotwetmpmdepthwght = depthweightedcell<meyerpetermuller>;
inline constexpr auto& computesedtranpottotwetmpmfull = fullsubgridcell<meyerpetermuller>;

inline constexpr auto& computesedtranpottotwettoffaleti = activecells<toffaleti>;
// The one-cell forms read d65 as it stands, so the diameters have to be brought up to date before
// them.
inline constexpr auto& computesedtranpottotwettoffaleticonst = constantcell<toffaleti>;
// Takes d65 from each sub-region's bed, where the constant and depth-weighted forms take the one
// of the cell's wet part.
inline constexpr auto& computesedtranpottotwettoffaletivarbed = variablebedcell<toffaleti>;
inline constexpr auto& computesedtranpottotwettoffaletidepthwght = depthweightedcell<toffaleti>;
inline constexpr auto& computesedtranpottotwettoffaletifull = fullsubgridcell<toffaleti>;

inline constexpr auto& computesedtranpottotwettoffaletimpm = activecells<toffaletimpm>;
inline constexpr auto& computesedtranpottotwettoffaletimpmconst = constantcell<toffaletimpm>;
inline constexpr auto& computesedtranpottotwettoffaletimpmvarbed = variablebedcell<toffaletimpm>;
inline constexpr auto& computesedtranpottotwettoffaletimpmdepthwght = depthweightedcell<toffaletimpm>;
// Both halves see the flow of the same sub-region, since they are given the same place.
inline constexpr auto& computesedtranpottotwettoffaletimpmfull = fullsubgridcell<toffaletimpm>;

inline constexpr auto& computesedtranpottotwetyang = activecells<yang>;
inline constexpr auto& computesedtranpottotwetyangvarconst = constantcell<yang>;
inline constexpr auto& computesedtranpottotwetyangvarbed = variablebedcell<yang>;
inline constexpr auto& computesedtranpottotwetyangvardepthwght = depthweightedcell<yang>;
inline constexpr auto& computesedtranpottotwetyangfull = fullsubgridcell<yang>;

inline constexpr auto& computesedtranpottotwetwilockcrowe = activecells<wilcockcrowe>;
inline constexpr auto& computesedtranpottotwetwilockcroweconst = constantcell<wilcockcrowe>;
inline constexpr auto& computesedtranpottotwetwilockcrowevarbed = variablebedcell<wilcockcrowe>;
inline constexpr auto& computesedtranpottotwetwilockcrowewght = depthweightedcell<wilcockcrowe>;
inline constexpr auto& computesedtranpottotwetwilockcrowefull = fullsubgridcell<wilcockcrowe>;

inline constexpr auto& computesedtranpottotwetsoulsbyvanrijn = activecells<soulsbyvanrijn>;
inline constexpr auto& computesedtranpottotwetsoulsbyvanrijnconst = constantcell<soulsbyvanrijn>;
inline constexpr auto& computesedtranpottotwetsoulsbyvanrijnvarbed = variablebedcell<soulsbyvanrijn>;
inline constexpr auto& computesedtranpottotwetsoulsbyvanrijnwght = depthweightedcell<soulsbyvanrijn>;
inline constexpr auto& computesedtranpottotwetsoulsbyvanrijnfull = fullsubgridcell<soulsbyvanrijn>;

inline constexpr auto& computesedtranpottotwetvanrijn = activecells<vanrijn>;
inline constexpr auto& computesedtranpottotwetvanrijnconst = constantcell<vanrijn>;
inline constexpr auto& computesedtranpottotwetvanrijnvarbed = variablebedcell<vanrijn>;
inline constexpr auto& computesedtranpottotwetvanrijnwght = depthweightedcell<vanrijn>;
inline constexpr auto& computesedtranpottotwetvanrijnfull = fullsubgridcell<vanrijn>;

inline constexpr auto& computesedtranpottotwetwu = activecells<wu>;
inline constexpr auto& computesedtranpottotwetwuconstcell = constantcell<wu>;
inline constexpr auto& computesedtranpottotwetwuvarbedcell = variablebedcell<wu>;
inline constexpr auto& computesedtranpottotwetwudepthwghtcell = depthweightedcell<wu>;
inline constexpr auto& computesedtranpottotwetwufullcell = fullsubgridcell<wu>;

inline constexpr auto& computesedtranpottotwetkilincrichardson = activecells<kilincrichardson>;

// Its shares in suspension of 0 hold for the whole step, whatever method the settings have for them.
inline void computesedtranpottotwetyalin(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol)
{
  // Marks the shares as current, so that the zeros written by activecells are not taken for stale
  // values.
  sedcoeffdata.uptodatecellfracsus = true;
  // The zeros come from isallbedload in the formula's row, and reach only the active cells.
  activecells<yalin>(sedcoeffdata, sedgrains, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule::sedcoeffdatatranpotmodule
