// One interface to the preconditioners of the Krylov solvers.
#pragma once

#include "Common/src/Text.h"
#include "LinearAlgebra/src/Solvers/Ic.h"
#include "LinearAlgebra/src/Solvers/Ilu0.h"
#include "LinearAlgebra/src/Solvers/Ilut.h"
#include "LinearAlgebra/src/Solvers/Jacobi.h"
#include "LinearAlgebra/src/Solvers/Sor.h"
#include "LinearAlgebra/src/Solvers/Ssor.h"

#include <variant>

namespace surface {

struct slscontroltype;

struct slsprecontype {
  int idx = 0;
  Text<64> name;
  int preconditionerid = 0; // that `method` was made for; 0: none
  std::variant<std::monostate, ilu0type, iluttype, sortype, ssortype, jacobitype, ictype> method;
};

namespace slspreconditionermodule {

void initslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, std::string_view name,
                   int idx);
void deallocateslsprecon(slsprecontype& slsprecon);
// For a newly filled matrix, which stays in place, unchanged, until the last use.
void computeslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, const dmatrix& mat);
// Approximates the solution z of A z = v; without a preconditioner z stays as it is.
void solveslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, View1<const double> v,
                    View1<double> z);

} // namespace slspreconditionermodule

} // namespace surface
