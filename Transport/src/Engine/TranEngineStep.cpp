// A time step of the transport engine: its start, and the solution of its linear systems.
#include "Common/src/Log.h"
#include "Common/src/Refresh.h"
#include "LinearAlgebra/src/Matrices/MatricesDense.h"
#include "Transport/src/Assembly/TranCoeffDataCorrections.h"
#include "Transport/src/Assembly/TranCoeffDataRows.h"
#include "Transport/src/Engine/TranEngine.h"
#include "Transport/src/Operators/TranCellGradLimiters.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Settings/TranConv.h"
#include "Transport/src/Setup/TranSetup.h"

namespace surface::transportengine {

using namespace slsconvergencemodule;
using namespace slssolvermodule;

namespace {

// A view into cellstate, not a copy: what a solver writes here is at once the state of the cell,
// and what it finds here are the latest values. Boundary cells are left out, as they have no row
// in the system.
View1<double> unknowns(tranenginetype& tranengine, int s)
{
  return tranengine.cellstate.column(s).part(1, tranengine.numcellsint);
}

// Keeps the convergence record complete for a state that no solver has seen: one inner iteration,
// a residual of 0, and converged. updateslsconv goes first because the status is entered for the
// current outer iteration.
void entersweeps(slsconvtype& slsconv)
{
  updateslsconv(slsconv);
  getslsconviterationinnercount(slsconv) = 1;
  setslsconvresidualrmsiteration(slsconv, 0);
  slsconv.ierr(currentouter(slsconv)) = converged;
  computeslsconviterations(slsconv);
}

// Goes on from the present values, and answers whether it has found the solution.
bool solveasset(tranenginetype& tranengine, slsconvtype& slsconv, const slscontroltype& slscontrol, int s)
{
  // Answers before anything is entered in slsconv, so there is no iteration to take back, and
  // solvedirectly does the work.
  if (slscontrol.matrixsolverid == slscontrolmodule::flowsdirectsolver) return false;
  // The matrix stays the same through the outer iterations of a step, so one preparation serves
  // them all until preparetranenginematrix clears the flag.
  refresh(tranengine.isprepared(s),
          [&] { prepareslssolver(tranengine.slssolver(s), slscontrol, tranengine.coeff(s)); });
  solveslssolver(tranengine.slssolver(s), slsconv, slscontrol, tranengine.rhs.column(s),
                 unknowns(tranengine, s));
  // With a resrmstol of 1e-8, a solver that stops on a small norm at a residual of 1e-10 counts as
  // done; at 1e-6 it counts as stuck, and the direct solver takes over.
  const int status = slsconv.ierr(currentouter(slsconv));
  // A solver that finds no new direction may be done, or stuck.
  if (status == converged ||
      (status == smallnorm && copyslsconvresidualrmsiteration(slsconv) < slscontrol.resrmstol))
    return true;
  --slsconv.iterouter; // the next attempt belongs to the same outer iteration
  return false;
}

// One solver serves all states, so it is prepared at each call: it may still hold the matrix of
// another state. It is created when first needed and then kept.
void solvedirectly(tranenginetype& tranengine, slsconvtype& slsconv, int numthreads, int s)
{
  slscontroltype direct;
  direct.matrixsolverid = slscontrolmodule::driversdirectsolver;
  direct.numthreads = numthreads;
  if (!tranengine.directsolver) {
    tranengine.directsolver = std::make_unique<slssolvertype>();
    initslssolver(*tranengine.directsolver, direct, tranengine.name, tranengine.idx);
  }
  prepareslssolver(*tranengine.directsolver, direct, tranengine.coeff(s));
  solveslssolver(*tranengine.directsolver, slsconv, direct, tranengine.rhs.column(s),
                 unknowns(tranengine, s));
}

// The sweeps mostly leave the solvers nothing to do. An unfinished solve would lose mass without a word.
void solveimplicit(tranenginetype& tranengine, tranconvtype& tranconv, const slscontroltype& slscontrol)
{
#pragma omp parallel for schedule(dynamic) if (tranengine.numcellsint > serialitems &&                       \
                                               tranengine.numstates > 1)
  // Each state has its own column, right-hand side and entry in isswept, and the order of the rows
  // is just read, so the states don't disturb each other. Some need one sweep and others many,
  // hence the dynamic schedule.
  for (int s = 1; s <= tranengine.numstates; ++s)
    tranengine.isswept(s) = transportsweeps::solvebysweeps(tranengine.sweeps, tranengine.coeff(s),
                                                           tranengine.rhs.column(s), unknowns(tranengine, s));

  // One state after the other, since those that need the last resort share directsolver.
  for (int s = 1; s <= tranengine.numstates; ++s) {
    slsconvtype& slsconv = tranconv.slsconv(s);
    if (tranengine.isswept(s))
      entersweeps(slsconv);
    else if (!solveasset(tranengine, slsconv, slscontrol, s))
      solvedirectly(tranengine, slsconv, slscontrol.numthreads, s);
  }
}

} // namespace

void preprocestranengineini(tranenginetype& tranengine, const trancontroltype& trancontrol,
                            transetuptype& transetup)
{
  // One flag turns the direction of all copies: at the next step the live tables go to the stored
  // ones, otherwise the stored ones come back.
  const bool saves = trancontrol.inittype == transportcontrol::nextstep;
  const auto carry = [&](View2<double> live, View2<double> stored) {
    transporttables::copyrows(tranengine.numcellsint, saves ? live : stored, saves ? stored : live);
  };
  carry(tranengine.cellstate, transetup.cellstateini);
  if (trancontrol.calccellgradwet) {
    carry(tranengine.cellgradx, transetup.cellgradinix);
    carry(tranengine.cellgrady, transetup.cellgradiniy);
  }
  // Saving doesn't change the live states, so the results that follow from them still hold.
  if (saves) return;
  forgetresults(tranengine);
  // Gradients that were copied back count as up to date, and the next updatetranenginecellgrad
  // leaves them alone. This must follow forgetresults, which is there to withdraw such flags.
  tranengine.isuptodatecellgrad = trancontrol.calccellgradwet;
}

// Needs the finished matrices, since the order of the rows depends on which coefficients are 0.
// The solvers themselves are prepared later, and just for states that the sweeps can't finish.
// Forward Euler needs neither.
void preparetranenginematrix(tranenginetype& tranengine, const trancontroltype& trancontrol)
{
  if (trancontrol.isforweuler) return;
  if (tranengine.slssolver.empty()) return printline("TranEngine%SLSSolver not allocated");
  transportsweeps::orderrows(tranengine.sweeps, tranengine.coeff);
  tranengine.isprepared.fill(false);
}

void updatetranenginematrixrhs(tranenginetype& tranengine, trancoeffdatatype& trancoeffdata,
                               const trancontroltype& trancontrol, const transetuptype& transetup)
{
  // The gradients must belong to the present states before the right-hand side is built from them.
  updatetranenginecellgrad(tranengine, trancoeffdata, trancontrol);
  transportcoeffdata::updatetranmatrixrhs(trancoeffdata, trancontrol, transetup, tranengine.rhs,
                                          tranengine.cellstate, tranengine.cellgradx, tranengine.cellgrady);
}

void updatetranenginecellgrad(tranenginetype& tranengine, trancoeffdatatype& trancoeffdata,
                              const trancontroltype& trancontrol)
{
  if (!trancontrol.calccellgradwet) return;
  refresh(tranengine.isuptodatecellgrad, [&] {
    transportcoeffdata::computewetgradients(trancoeffdata, trancontrol.cellgradmethodid, tranengine.cellstate,
                                            tranengine.cellgradx, tranengine.cellgrady);
    // The limiter takes its method from trancellgrad, so this is set before the call. The limiter
    // then works on the gradients just computed, in the same tables.
    trancoeffdata.trancellgrad.limmethodid = trancontrol.celllimmethodid;
    transportcellgradient::computetrancellgradslopelimiterwetfield(
        trancoeffdata.trancellgrad, *trancoeffdata.gridgeom, *trancoeffdata.bdrygeom, trancoeffdata.cellvol,
        trancoeffdata.facearea, tranengine.cellstate, tranengine.cellgradx, tranengine.cellgrady);
  });
}

void solvetranenginematrix(tranenginetype& tranengine, tranconvtype& tranconv,
                           const trancontroltype& trancontrol)
{
  // Under forward Euler the matrix is treated as diagonal, so each row is solved by itself and
  // tranconv isn't touched.
  if (trancontrol.isforweuler)
    for (int s = 1; s <= tranengine.numstates; ++s)
      matrices::solvematrixdiag(tranengine.coeff(s), unknowns(tranengine, s), tranengine.rhs.column(s));
  else
    solveimplicit(tranengine, tranconv, trancontrol.slscontrol);

  // With bounds of 0 and 1, a state of -1e-9 becomes 0 and one of 1.2 becomes 1, so the next outer
  // iteration starts from states within their bounds.
  foreachitem(tranengine.numcellsint, [&](int j) {
    for (int s = 1; s <= tranengine.numstates; ++s) {
      double& state = tranengine.cellstate(j, s);
      state = atmost(atleast(state, trancontrol.minstate(s)), trancontrol.maxstate(s));
    }
  });
  forgetresults(tranengine);
}

} // namespace surface::transportengine
