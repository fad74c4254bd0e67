// Solver 2 of the linear-system driver: symmetric successive over-relaxation, each sweep there and back.
#pragma once

#include "LinearAlgebra/src/Solvers/Gs.h"

namespace surface {

using sgstype = gstype;

namespace sgsmodule {

inline constexpr auto initsgs = gsmodule::initgs;
inline constexpr auto preparesgs = gsmodule::preparegs;
// `sol` holds the first guess, and then the solution.
inline void solvesgs(sgstype& sgs, slsconvtype& slsconv, const slscontroltype& slscontrol,
                     View1<const double> rhs, View1<double> sol)
{
  relaxation::solve(sgs.relaxation, relaxation::Sweeps::symmetric, slsconv, slscontrol, rhs, sol);
}

} // namespace sgsmodule

} // namespace surface
