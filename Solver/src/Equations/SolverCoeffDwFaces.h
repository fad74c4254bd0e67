// What the diffusion-wave equations know of single faces and boundary cells, for their own sources.
#pragma once

#include "Common/src/Numbers.h"
#include "Solver/src/Equations/SolverCoeffDw.h"

namespace surface::solvercoeffdw {

using namespace solvercoeff;

// The wind along a face as a slope of the water surface.
inline double windslope(const solvercontroltype& control, const hydraulicsetuptype& setup, int k)
{
  return setup.hasfacebdrywfrc ? setup.facebdrywfrc(k) / control.grav : 0;
}

// Calls take(b, flow) with the outflow of the boundaries with a given stage.
template <class Take>
void eachstageflow(const coeffdwdata& coeffdata, const solvercontroltype& control,
                   const hydraulicsetuptype& setup, View1<const double> cellhrise, const Take& take)
{
  const View1<const int> cells = setup.cellextbdryhcell;
  for (int i = 1; i <= cells.size(); ++i)
    take(cells(i), postprocessbcflowdwcellh(setup, cells(i), i, coeffdata, control, cellhrise));
}

} // namespace surface::solvercoeffdw
