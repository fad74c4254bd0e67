// The balances of mass and water in the cells of a transport system.
#pragma once

#include "Transport/src/Setup/TranCoeffData.h"

namespace surface::transportcoeffdata {

// After a solve: warns where a state's balance is off by more than 1 % of the largest mass that a cell could
// hold.
void checktranstatebalance(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype& transetup, View2<const double> cellstate);
void checktranstatebalancecell(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View2<const double> cellstate, int j);

// Warns, on standard output, where the flows miss the change of a cell's volume by more than 1 % of it.
void computetranwatervolumebalance(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup);
void computetranwatervolumebalancecell(const trancoeffdatatype& trancoeffdata,
                                       const trancontroltype& trancontrol, const transetuptype& transetup,
                                       int j);

// Sums over the states. That of the sinks is negative, and is added up in the caller's precision.
template <class T>
void computetransourcesumcell(const trancoeffdatatype& trancoeffdata, T& cellsourcesum, int cell)
{
  cellsourcesum = T(transporttables::rowsum(trancoeffdata.cellsource, cell));
}
template <class T>
void computetransinksumcell(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate,
                            T& cellsinksum, int cell)
{
  cellsinksum = 0;
  for (int s = 1; s <= trancoeffdata.numstates; ++s)
    cellsinksum += T(trancoeffdata.cellsinkcoeff(cell, s) * cellstate(cell, s));
}
inline constexpr auto& computetransourcesumcell_d = computetransourcesumcell<double>;
inline constexpr auto& computetransourcesumcell_r = computetransourcesumcell<float>;
inline constexpr auto& computetransinksumcell_d = computetransinksumcell<double>;
inline constexpr auto& computetransinksumcell_r = computetransinksumcell<float>;

} // namespace surface::transportcoeffdata
