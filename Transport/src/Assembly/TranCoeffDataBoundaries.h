// The outer boundaries of a transport system after a solve: the states of their cells, and what passes them.
#pragma once

#include "Transport/src/Setup/TranCoeffData.h"

namespace surface::transportcoeffdata {

// A listed boundary cell takes the state of the water that enters, or else that of its inner cell.
void computetranbdrycells(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                          const transetuptype& transetup, View2<double> cellstate);
inline constexpr auto& postprocesstran = computetranbdrycells;
// The equilibrium states of the listed boundary cells, and their fluxes through the boundary faces.
void overridetrancoeffeqbdry(const trancoeffdatatype& trancoeffdata, const transetuptype& transetup,
                             View2<double> celleqstate, View2<double> faceeqflux);

// These add to the rows of the listed boundary cells: the flux of each state, positive out of the region; its
// sum over the states; and the sum of the states that pass.
void postprocestranbdrycellflux(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                const transetuptype& transetup, View2<const double> cellstate,
                                View2<double> cellbdryflux);
void postprocestranbdrycellfluxsum(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup, View2<const double> cellstate,
                                   View1<double> cellbdryflux);
void postprocestranbdrycellstatesum(const trancoeffdatatype& trancoeffdata,
                                    const trancontroltype& trancontrol, const transetuptype& transetup,
                                    View2<const double> cellstate, View1<double> cellbdrystatesum);

} // namespace surface::transportcoeffdata
