// Bed change and sorting in one (Wu, 2004): each class erodes by its share of the active layer at the end of
// the step. The classes are then coupled only through the total change, and their balances have a closed
// solution.
#pragma once

#include "Sediment/src/Bed/SedBedSorting.h"
#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginebedchangesortmodule {

// The records of a cell.
struct exchangingcell {
  sedcoeffdatacelltype coeffs;
  seddataloadcelltype load;
  sedbathycelltype bathy;
  sedbedcelltype bed;
  sedsetupcelltype start;
  double dtmorph;
};

// The change alone, at constant and at variable dry density: of all cells, of one, and of its sub-region i.
// The total that the sub-region holds on entry decides which way the floor of the active layer moves.
void computesedenginebedchangetotconstdens(const sedcoeffdatatype& sedcoeffdata,
                                           const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                           sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                           const sedcontroltype& sedcontrol);
void computesedenginebedchangetotvardens(const sedcoeffdatatype& sedcoeffdata,
                                         const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                         sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                         const sedcontroltype& sedcontrol);
void computesedenginecellbedchangetotconstdens(const exchangingcell& cell);
void computesedenginecellbedchangetotvardens(const exchangingcell& cell);
void computesedbedchangetotconstdens(const exchangingcell& cell, int i);
void computesedbedchangetotvardens(const exchangingcell& cell, int i);
inline constexpr auto& computesedenginesubregionbedchangetotconstdens = computesedbedchangetotconstdens;
inline constexpr auto& computesedenginesubregionbedchangetotvardens = computesedbedchangetotvardens;

// The change and the new active layer. The convergence record learns how far the fractions moved.
void computesedenginebedchangesorttotconstdens(const sedcoeffdatatype& sedcoeffdata,
                                               const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                               sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                               sedconvtype& sedconv, const sedcontroltype& sedcontrol);
void computesedenginebedchangesorttotvardens(const sedcoeffdatatype& sedcoeffdata,
                                             const seddataloadtype& seddatatot, sedbathytype& sedbathy,
                                             sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                             sedconvtype& sedconv, const sedcontroltype& sedcontrol,
                                             const sedgrainstype& sedgrains);
// Answers the sum of the new fractions before they were clipped.
double computesedbedchangesorttotconstdens(const exchangingcell& cell, int i);
// Answers whether that sum deserves a warning.
bool computesedenginesubregionbedchangesorttotconstdens(const exchangingcell& cell, int i);
void computesedbedchangesorttotvardens(const exchangingcell& cell, int i, sedbedmodule::densitybounds bounds);
// With the active layer's solidity.
void computesedenginesubregionbedchangesorttotvardens(const exchangingcell& cell, int i,
                                                      View1<const double> rhosed,
                                                      sedbedmodule::densitybounds bounds);

// A sub-region's balance, as messages.
void writesedconstdens(const sedbedsubregiontype& sedbedsubregion,
                       const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltazbk,
                       double deltazb, int cell, int subregion);
void writesedvardens(const sedbedsubregiontype& sedbedsubregion,
                     const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltambk,
                     double deltazb, int cell, int subregion);

} // namespace surface::sedenginebedchangesortmodule
