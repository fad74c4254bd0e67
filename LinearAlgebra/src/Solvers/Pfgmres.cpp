#include "LinearAlgebra/src/Solvers/Pfgmres.h"

#include "Common/src/Log.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"
#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>

namespace surface::pfgmresmodule {

using namespace fgmresmodule;
using namespace slsconvergencemodule;
using namespace sparsekernels;

namespace {

constexpr int mostiterations = 150;
constexpr double leastnorm = 1e-20; // of a new direction

void checkpreconditioner(const slscontroltype& slscontrol)
{
  if (slscontrol.preconditionerid < 0 || slscontrol.preconditionerid > 3)
    slsmessengermodule::errorslsmsggen("PFGMRES: Invalid Preconditioner ID");
}

// The solve in hand, as the convergence record sees it.
struct progress {
  slsconvtype& slsconv;
  const slscontroltype& slscontrol;
  int& count = getslsconviterationinnercount(slsconv);
  int& status = slsconv.ierr(slsconv.iterouter);

  void judge(double norm, int n)
  {
    const double measure = norm / std::sqrt(std::max(n, 1));
    judgeslsconv(slsconv, slscontrol, measure);
    setslsconvresidualerroriteration(slsconv, measure);
    if (status == iterating && count == std::min(mostiterations, slsconv.maxiterinner))
      status = measure >= slscontrol.resrmsdiv ? divergent : maximumiterations;
  }
};

void precondition(pfgmrestype& pfgmres, const slscontroltype& slscontrol, View1<const double> v,
                  View1<double> z)
{
  if (pfgmres.slsprecon.preconditionerid)
    slspreconditionermodule::solveslsprecon(pfgmres.slsprecon, slscontrol, v, z);
  else
    std::copy(v.begin(), v.end(), z.begin());
}

// Some iterations from the present solution, which they improve in the end.
void runcycle(pfgmrestype& pfgmres, progress& solve, View1<const double> rhs, View1<double> sol)
{
  fgmrestype& fgmres = pfgmres.fgmres;
  multiply(*pfgmres.mat, sol, fgmres.directions.column(1));
  double norm = begincycle(fgmres, rhs);
  if (solve.count == 0) solve.judge(norm, sol.size());
  if (solve.status == iterating && norm < leastnorm) solve.status = smallnorm;
  int j = 0;
  while (solve.status == iterating && j < fgmres.steps.columns()) {
    normalise(fgmres, ++j, norm);
    const View1<double> step = fgmres.steps.column(j);
    precondition(pfgmres, solve.slscontrol, fgmres.directions.column(j), step);
    multiply(*pfgmres.mat, step, fgmres.directions.column(j + 1));
    norm = addstep(fgmres, j);
    ++solve.count;
    solve.judge(residualnorm(fgmres, j), sol.size());
    if (norm < leastnorm) solve.status = smallnorm;
  }
  endcycle(fgmres, j, sol);
}

} // namespace

void initpfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, std::string_view name, int idx)
{
  checkpreconditioner(slscontrol);
  pfgmres.idx = idx;
  pfgmres.name = name;
  slspreconditionermodule::initslsprecon(pfgmres.slsprecon, slscontrol, name, idx);
}

void preparepfgmres(pfgmrestype& pfgmres, const slscontroltype& slscontrol, const dmatrix& mat)
{
  checkpreconditioner(slscontrol);
  pfgmres.mat = &mat;
  slspreconditionermodule::computeslsprecon(pfgmres.slsprecon, slscontrol, mat);
  pfgmres.uptodateprecon = true;
}

void solvepfgmres(pfgmrestype& pfgmres, slsconvtype& slsconv, const slscontroltype& slscontrol,
                  View1<const double> rhs, View1<double> sol)
{
  if (!pfgmres.uptodateprecon) preparepfgmres(pfgmres, slscontrol, *pfgmres.mat);
  allocatefgmres(pfgmres.fgmres, sol.size(), std::clamp(slscontrol.iterrestart, 1, mostiterations));
  updateslsconv(slsconv);
  progress solve{slsconv, slscontrol};
  do runcycle(pfgmres, solve, rhs, sol);
  while (solve.status == iterating);
  finishslsconv(slsconv, slscontrol, *pfgmres.mat, rhs, sol);
}

void setpfgmrespreconditionerid(pfgmrestype& pfgmres, int preconditionerid)
{
  if (preconditionerid < 0 || preconditionerid > 2)
    slsmessengermodule::errorslsmsgint4("PFGMRES: SETPFGMRESPreconditionerID: Invalid Preconditioner ID: ",
                                        preconditionerid);
  slsprecontype& slsprecon = pfgmres.slsprecon;
  if (preconditionerid == 0 && slsprecon.preconditionerid > 2) return; // relaxation has no factors
  slspreconditionermodule::deallocateslsprecon(slsprecon);
  if (preconditionerid == 1) slsprecon.method.emplace<ilu0type>();
  if (preconditionerid == 2) slsprecon.method.emplace<iluttype>();
  slsprecon.preconditionerid = preconditionerid;
  pfgmres.uptodateprecon = false;
}

void printpfgmres(const pfgmrestype& pfgmres)
{
  using namespace slsmessengermodule;
  messageslsmsggen("");
  messageslsmsggen("Preconditioned FGMRES method:");
  messageslsmsggen("Automatic test for the maximal number of iterations: On");
  messageslsmsggen("Automatic residual test: Off");
  printline("User-defined stopping test: On");
  printline("Preconditioner: ", pfgmres.slsprecon.preconditionerid ? "On" : "Off");
  messageslsmsggen("Automatic test for near-zero norm of the next generated vector: Off");
  messageslsmsggen("");
}

} // namespace surface::pfgmresmodule
