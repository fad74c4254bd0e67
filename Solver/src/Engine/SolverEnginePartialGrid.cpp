// The linear system of a partial grid.
#include "Solver/src/Engine/SolverEngineStep.h"

#include "Common/src/Log.h"
#include "LinearAlgebra/src/Solvers/SlsInputOutput.h"

namespace surface::solverengine {

// Rebuilds the reduced system from scratch: storage, sparsity pattern, diagonal, then ordering.
// The steps must keep this order, since the diagonal and the ordering work on the pattern that the
// connectivity has filled in.
void initprtsolverenginedynamic(solverenginetype& engine, const solvercontroltype& control)
{
  allocateprtsolverenginedynamic(engine);
  const gridprtgeomtype* prtgrid = partialgrid(engine);
  // With the whole grid in use, the arrays of a former partial grid are released by now and
  // nothing replaces them.
  if (!prtgrid) return;
  dmatrix& matrix = engine.prtcoeffnewton;
  matrices::hardallocatematrix(matrix, prtgrid->prtmi, getprtmatrixsolvernzbound(engine.coeff, *prtgrid));
  computeprtmatrixsolverconnectivity(matrix, engine.coeff, *prtgrid);
  if (matrices::computediag(matrix) != 0) {
    printline("ERROR: INITPrtSolverEngineDynamic: Problem computing diagonal");
    slsinputoutputmodule::writesls("SLS.txt", matrix);
    slsinputoutputmodule::plotmatrix("Matrix.ps", matrix);
  }
  engine.prtmatsolver.phase = 13;
  slssolvermodule::computeslssolvermatrixordering(engine.prtslssolver, control.slscontrol, matrix);
  slssolvermodule::resetslssolver(engine.prtslssolver, control.slscontrol);
}

// Releases first, so that the arrays fit the present partial grid even when an earlier one had
// another size.
void allocateprtsolverenginedynamic(solverenginetype& engine)
{
  deallocateprtsolverenginedynamic(engine);
  if (const gridprtgeomtype* prtgrid = partialgrid(engine)) {
    engine.prtrhsnewton.allocate(prtgrid->prtmi);
    engine.prtcellhcorr.allocate(prtgrid->prtmi);
    engine.prtcellhcorrouter.allocate(prtgrid->prtm);
  }
}

void deallocateprtsolverenginedynamic(solverenginetype& engine)
{
  matrixsolver::deallocatematrixsolver(engine.prtmatsolver);
  engine.prtrhsnewton.release();
  engine.prtcellhcorr.release();
  engine.prtcellhcorrouter.release();
  matrices::harddeallocatematrix(engine.prtcoeffnewton);
}

// Counts the entries of the full matrix whose row and column both lie in the partial grid; a
// partial number below 1 means outside. The connectivity keeps entries by the same test, so the
// two must change together, or ja would no longer fit.
int getprtmatrixsolvernzbound(const dmatrix& fullcoeff, const gridprtgeomtype& prtgrid)
{
  int nz = 0;
  for (int i = 1; i <= prtgrid.prtmi; ++i)
    for (int column : matrices::getrowidx(fullcoeff, prtgrid.cellfromprtcell(i)))
      nz += prtgrid.prtcellfromcell(column) >= 1;
  return nz;
}

// Partial numbers rise with the numbers in the mesh, so the columns stay in order.
void computeprtmatrixsolverconnectivity(dmatrix& prtcoeff, const dmatrix& fullcoeff,
                                        const gridprtgeomtype& prtgrid)
{
  // Row starts count from 1: rows with 2 and 3 kept entries give ia = 1, 3, 6, the last being one
  // past the end.
  int position = 1;
  for (int i = 1; i <= prtgrid.prtmi; ++i) {
    prtcoeff.ia(i) = position;
    for (int column : matrices::getrowidx(fullcoeff, prtgrid.cellfromprtcell(i)))
      if (prtgrid.prtcellfromcell(column) >= 1) prtcoeff.ja(position++) = prtgrid.prtcellfromcell(column);
  }
  prtcoeff.ia(prtgrid.prtmi + 1) = position;
}

void computeprtmatrixsolvercoefficients(dmatrix& prtcoeff, const dmatrix& fullcoeff,
                                        const gridprtgeomtype& prtgrid)
{
  // Each row begins at its own ia(i) and skips the same columns as the connectivity did, so the
  // values land beside their ja without a counter shared between rows.
  foreachitem(prtgrid.prtmi, [&](int i) {
    const int j = prtgrid.cellfromprtcell(i);
    int position = prtcoeff.ia(i);
    for (int k = fullcoeff.ia(j); k < fullcoeff.ia(j + 1); ++k)
      if (prtgrid.prtcellfromcell(fullcoeff.ja(k)) >= 1) prtcoeff.a(position++) = fullcoeff.a(k);
  });
}

} // namespace surface::solverengine
