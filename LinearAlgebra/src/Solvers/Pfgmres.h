// Solver 3 of the linear-system driver: restarted flexible GMRES, preconditioned by nothing, ILU0, ILUT or
// SOR.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Solvers/Fgmres.h"
#include "LinearAlgebra/src/Solvers/SlsPreconditioner.h"

namespace surface {

struct slsconvtype;

struct pfgmrestype {
  int idx = 0;
  Text<64> name;
  const dmatrix* mat = nullptr; // prepared; belongs to the caller
  fgmrestype fgmres;
  slsprecontype slsprecon;
  bool uptodateprecon = false; // computed from mat
};

namespace pfgmresmodule {

void initpfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, std::string_view name, int idx);
void preparepfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, const dmatrix& mat);
// `sol` holds the first guess, and then the solution.
void solvepfgmres(pfgmrestype& pfgmres, slsconvtype& slsconv, const slscontroltype& slscontrol,
                  View1<const double> rhs, View1<double> sol);
// Releases incomplete LU factors (0), or puts empty ones in place (1 ILU0, 2 ILUT); any other value ends the
// process. The settings decide again at the next preparation, which a solve makes up for.
void setpfgmrespreconditionerid(pfgmrestype& pfgmres, int preconditionerid);
// The tests that can end the iterations, besides the convergence record's.
void printpfgmres(const pfgmrestype& pfgmres);

} // namespace pfgmresmodule

} // namespace surface
