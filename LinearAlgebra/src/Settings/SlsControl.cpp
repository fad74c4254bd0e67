/*
 * Stores solver settings so that fields which depend on each other change together, and checks the
 * whole set before use. Setters by name look up a number and hand it to the setter by number,
 * which holds the rules. An unknown solver or preconditioner is reported as an error, whereas an
 * unknown filter, scaling or reordering switches that step off. checkslscontrol belongs after the
 * last setter, because it alone compares settings across groups and adjusts some of them.
 */
#include "LinearAlgebra/src/Settings/SlsControl.h"

#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include <algorithm>
#include <cmath>
#include <omp.h>

namespace surface::slscontrolmodule {

using namespace slsmessengermodule;

namespace {

// 0 for a method that is not one of the first ones.
int known(int methodid, int methods) { return methodid >= 1 && methodid <= methods ? methodid : 0; }

// Factors within 1e-5 of 1 count as 1, which spares the work of relaxing for a rounding
// difference.
bool relaxes(double relax) { return std::abs(relax - 1) > 1e-5; }

} // namespace

void setslscontrolnumthreads(slscontroltype& slscontrol, int numthreads)
{
  slscontrol.numthreads = numthreads > 0 ? numthreads : omp_get_max_threads();
}

void setslscontrolconvergencealpha(slscontroltype& slscontrol, double alpha)
{
  // Tiny, negative and NaN values all become exactly 0, which drops the solution's size from the
  // convergence measure.
  slscontrol.alphaconv = alpha > 1e-10 ? alpha : 0;
}

void setslscontrolconvergencebeta(slscontroltype& slscontrol, double beta)
{
  // Beta is also capped, so 3 is stored as 1.
  slscontrol.betaconv = beta > 1e-10 ? std::min(beta, 1.0) : 0;
}

void setslscontrolrelaxationexplicit(slscontroltype& slscontrol, double relax)
{
  // The flag, the factor and its complement must agree: 0.7 gives true, 0.7 and 0.3, while
  // 1.000001 gives false, 1 and 0.
  slscontrol.calcexprelax = relaxes(relax);
  slscontrol.relaxexp = slscontrol.calcexprelax ? relax : 1;
  slscontrol.cmrelaxexp = 1 - slscontrol.relaxexp;
}

void setslscontrolrelaxationimplicit(slscontroltype& slscontrol, double relax)
{
  slscontrol.calcimprelax = relaxes(relax);
  slscontrol.relaximp = slscontrol.calcimprelax ? relax : 1;
  slscontrol.cmrelaximp = 1 - slscontrol.relaximp;
  // Derived from the stored factor, not from the argument, so it is exactly 1 when relaxation is
  // off; 0.8 gives 1.25.
  slscontrol.relaxinvimp = 1 / slscontrol.relaximp;
}

void setslscontrolmatrixsolverid(slscontroltype& slscontrol, int methodid)
{
  // Accepts 1 to 5 and, separately, 7; both 0 and 6 are refused.
  if (methodid != flowsdirectsolver && !known(methodid, cgsolver))
    errorslsmsggen("SETSLSControlMatrixSolverID: Invalid Matrix Solver");
  slscontrol.matrixsolverid = methodid;
  // The flow's solver leaves the flag as it was, and isuppertriangle reads the flag together with
  // the id. For the others the id decides.
  if (methodid != flowsdirectsolver) slscontrol.isdirectsolver = methodid == driversdirectsolver;
  // Choosing conjugate gradients declares the matrix symmetric positive definite. A later change
  // of solver does not take that back.
  if (methodid == cgsolver) slscontrol.issymposdef = true;
}

void setslscontrolmatrixsolvername(slscontroltype& slscontrol, std::string_view methodname)
{
  setslscontrolmatrixsolverid(slscontrol, computeslscontrolmatrixsolverid(methodname));
  const int preconditionerid = computeslscontrolpreconditionerid(methodname);
  // A name without a preconditioner gives 0 and keeps the earlier choice.
  if (preconditionerid) setslscontrolpreconditionerid(slscontrol, preconditionerid);
}

void setslscontrolpreconditionerid(slscontroltype& slscontrol, int methodid)
{
  // known turns numbers out of range into 0, so 0 itself passes as no preconditioner, while -1 and
  // 9 differ from their result and are refused.
  if (methodid != known(methodid, bycholesky))
    errorslsmsggen("SETSLSControlPreconditionerID: Invalid Matrix Preconditioner");
  slscontrol.preconditionerid = methodid;
  if (methodid == bycholesky) slscontrol.issymposdef = true;
}

void setslscontrolpreconditionername(slscontroltype& slscontrol, std::string_view methodname)
{
  setslscontrolpreconditionerid(slscontrol, computeslscontrolpreconditionerid(methodname));
}

void setslscontrolmatrixfiltermethodid(slscontroltype& slscontrol, int methodid)
{
  // An unknown method also replaces the default id by 0, so setting filtermatrix alone afterwards
  // would name no method.
  slscontrol.filtermethodid = known(methodid, 4);
  slscontrol.filtermatrix = slscontrol.filtermethodid > 0;
}

void setslscontrolmatrixfiltermethodname(slscontroltype& slscontrol, std::string_view methodname)
{
  setslscontrolmatrixfiltermethodid(slscontrol, computeslscontrolmatrixfiltermethodid(methodname));
}

void setslscontrolmatrixfiltertolerance(slscontroltype& slscontrol, double tolerance)
{
  // A positive tolerance does not switch the filter on; a method has to be chosen for that.
  // Otherwise the filter goes off and the old tolerance stays.
  if (tolerance > 0)
    slscontrol.tolfilt = tolerance;
  else
    setslscontrolmatrixfiltermethodid(slscontrol, 0);
}

void setslscontrolmatrixscalingmethodid(slscontroltype& slscontrol, int methodid)
{
  slscontrol.scalemethodid = known(methodid, 8);
  slscontrol.scalematrix = slscontrol.scalemethodid > 0;
  // Methods 5 to 8 scale columns as well: 6 sets both flags, 2 only scalematrix, and 9 becomes 0
  // and clears both.
  slscontrol.isscalecolumns = slscontrol.scalemethodid > 4;
}

void setslscontrolmatrixscalingmethodname(slscontroltype& slscontrol, std::string_view methodname)
{
  setslscontrolmatrixscalingmethodid(slscontrol, computeslscontrolmatrixscalingmethodid(methodname));
}

void setslscontrolmatrixreorderingmethodid(slscontroltype& slscontrol, int methodid)
{
  slscontrol.reordermethodid = known(methodid, 2);
  slscontrol.reordermatrix = slscontrol.reordermethodid > 0;
}

void setslscontrolmatrixreorderingmethodname(slscontroltype& slscontrol, std::string_view methodname)
{
  setslscontrolmatrixreorderingmethodid(slscontrol, computeslscontrolmatrixreorderingmethodid(methodname));
}

void checkslscontrol(slscontroltype& slscontrol)
{
  const int solver = slscontrol.matrixsolverid;
  if (solver == nosolver) errorslsmsggen("CHECKSLSControl: Sparse Matrix Solver Set to None");
  // Recomputes the flag for ids 1 to 4 in case the fields were written directly; higher ids keep
  // the flag they have.
  if (known(solver, driversdirectsolver)) slscontrol.isdirectsolver = solver == driversdirectsolver;
  // A direct solver has nothing to iterate. Setting both limits to 1 also makes the next
  // comparison pass.
  if (slscontrol.isdirectsolver) slscontrol.maxiterinner = slscontrol.miniterinner = 1;
  if (slscontrol.maxiterinner < slscontrol.miniterinner)
    errorslsmsggen("CHECKSLSControl: Maximum Iterations less than Minimum Iterations");
  if (solver == gmressolver && slscontrol.intcheckconv > 1) {
    slscontrol.intcheckconv = 1;
    warningslsmsggen("CHECKSLSControl: Interval for Convergence Stats Set to 1 for FGMRES");
  }
  // Comes after the minimum is final. A minimum of 8 raises a stall limit of 5 to 8, and with a
  // minimum of 1 the limit is still at least 3.
  slscontrol.minstallediterinner = std::max({slscontrol.minstallediterinner, slscontrol.miniterinner, 3});
  // With both at 0 the scale that a residual is measured against would be 0.
  if (slscontrol.alphaconv < 1e-20 && slscontrol.betaconv < 1e-20)
    errorslsmsggen("CHECKSLSControl: Convergence alpha and beta cannot both be zero");
  // Scaling rows alone generally destroys the symmetry that conjugate gradients rely on; the same
  // factors on rows and columns preserve it.
  if (solver == cgsolver && !slscontrol.isscalecolumns) {
    messageslsmsggen("CHECKSLSControl: PCG solver requires row and column scaling");
    errorslsmsgstr("CHECKSLSControl: Invalid martix scaling method",
                   getslscontrolmatrixscalingmethodname(slscontrol));
  }
  // The setter for this solver sets the flag, so this catches a flag cleared later or an id stored
  // directly.
  if (solver == cgsolver && !slscontrol.issymposdef)
    errorslsmsggen("CHECKSLSControl: Matrix must be symmetric positive definite for PCG solver");
}

void messageslscontrol(std::optional<int> ierr)
{
  // Without an argument the error number already in slsmsg stands.
  if (ierr) slsmsg.ierr = *ierr;
  errorslsmsggen("SLSControl: Invalid Error ID");
}

} // namespace surface::slscontrolmodule
