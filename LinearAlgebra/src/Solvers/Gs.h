// Solver 1 of the linear-system driver: successive over-relaxation; a factor of 1 makes it Gauss-Seidel.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Solvers/Relaxation.h"

namespace surface {

struct gstype {
  int idx = 0;
  Text<64> name;
  relaxationtype relaxation;
};

namespace gsmodule {

inline void initgs(gstype& gs, const slscontroltype&, std::string_view name, int idx)
{
  gs.idx = idx;
  gs.name = name;
}
inline void preparegs(gstype& gs, const slscontroltype& slscontrol, const dmatrix& mat)
{
  relaxation::prepare(gs.relaxation, mat, slscontrol.relaxexp);
}
// `sol` holds the first guess, and then the solution.
inline void solvegs(gstype& gs, slsconvtype& slsconv, const slscontroltype& slscontrol,
                    View1<const double> rhs, View1<double> sol)
{
  relaxation::solve(gs.relaxation, relaxation::Sweeps::forward, slsconv, slscontrol, rhs, sol);
}

} // namespace gsmodule

} // namespace surface
