/*
 * Holds at most one of six preconditioners in a variant, chosen by the id in the settings.
 * Computing builds it from a matrix, and first replaces it if the id has changed since it was
 * made. Solving applies whatever the variant holds without comparing ids, so a change of settings
 * takes effect only at the next compute. An empty variant makes both steps do nothing.
 */
#include "LinearAlgebra/src/Solvers/SlsPreconditioner.h"

#include "LinearAlgebra/src/Settings/SlsControl.h"

namespace surface::slspreconditionermodule {

using namespace slscontrolmodule;

namespace {

// Joins lambdas into one visitor. Overload resolution picks the one for the held type, and a type
// without a lambda does not compile.
template <class... Cases>
struct select : Cases... {
  using Cases::operator()...;
};

} // namespace

void initslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, std::string_view name, int idx)
{
  slsprecon.idx = idx;
  slsprecon.name = name;
  slsprecon.preconditionerid = slscontrol.preconditionerid;
  // A method that no case below matches stays at monostate, which acts as no preconditioner.
  slsprecon.method.emplace<std::monostate>();
  switch (preconditionermethod(slscontrol.preconditionerid)) {
  case nopreconditioner: break;
  case byilu0: slsprecon.method.emplace<ilu0type>(); break;
  case byilut: slsprecon.method.emplace<iluttype>(); break;
  case bysor: slsprecon.method.emplace<sortype>(); break;
  case byssor: slsprecon.method.emplace<ssortype>(); break;
  case byjacobi: slsprecon.method.emplace<jacobitype>(); break;
  case bycholesky: slsprecon.method.emplace<ictype>();
  }
}

void deallocateslsprecon(slsprecontype& slsprecon)
{
  slsprecon.method.emplace<std::monostate>();
  // With the id back at none, the next compute that asks for a preconditioner makes a new one.
  slsprecon.preconditionerid = nopreconditioner;
}

void computeslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, const dmatrix& mat)
{
  if (slsprecon.preconditionerid != slscontrol.preconditionerid)
    initslsprecon(slsprecon, slscontrol, slsprecon.name, slsprecon.idx);
  // The tolerance, the fill and omega enter here, so changing them needs a new compute;
  // solveslsprecon reads maxitersor anew at each call.
  std::visit(select{[](std::monostate) {}, [&](ilu0type& ilu0) { ilu0module::computeilu0(ilu0, mat); },
                    [&](iluttype& ilut) {
                      ilutmodule::computeilut(ilut, mat, slscontrol.tolilut, slscontrol.maxfillilut);
                    },
                    [&](sortype& sor) { sormodule::computesor(sor, mat, slscontrol.omegasor); },
                    [&](ssortype& ssor) { ssormodule::computessor(ssor, mat, slscontrol.omegasor); },
                    [&](jacobitype& jacobi) { jacobimodule::computejacobi(jacobi, mat); },
                    [&](ictype& ic) { icmodule::computeic(ic, mat); }},
             slsprecon.method);
}

void solveslsprecon(slsprecontype& slsprecon, const slscontroltype& slscontrol, View1<const double> v,
                    View1<double> z)
{
  std::visit(select{[](std::monostate) {}, [&](ilu0type& ilu0) { ilu0module::solveilu0(ilu0, v, z); },
                    [&](iluttype& ilut) { ilutmodule::solveilut(ilut, v, z); },
                    [&](sortype& sor) { sormodule::solvesor(sor, slscontrol.maxitersor, v, z); },
                    [&](ssortype& ssor) { ssormodule::solvessor(ssor, slscontrol.maxitersor, v, z); },
                    [&](jacobitype& jacobi) { jacobimodule::solvejacobi(jacobi, v, z); },
                    [&](ictype& ic) { icmodule::solveic(ic, v, z); }},
             slsprecon.method);
}

} // namespace surface::slspreconditionermodule
