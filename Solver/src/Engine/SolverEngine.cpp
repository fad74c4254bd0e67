/*
 * Builds and releases the flow solver of one region: sizes its arrays, ties it to the region's
 * geometry and lays out its sparse matrices. initsolverengine allocates first, which resets the
 * whole engine, then lets the equation set prepare its part and builds the matrices. For these, a
 * bound on the entries is counted, a pattern function fills row starts and columns, and packing
 * follows. The engine keeps a pointer and views into geom2d, so that geometry must stay in place
 * while the engine is in use.
 */
#include "Solver/src/Engine/SolverEngine.h"

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Engine/SolverEngineEquations.h"
#include "Solver/src/Engine/SolverEngineStep.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace surface::solverengine {

namespace {

void allocateall(std::initializer_list<Array1<double>*> arrays, int size)
{
  for (Array1<double>* array : arrays) array->allocate(size);
}

// Row j gets the columns that gather(j, columns) lists, in order and once each, as far as there is room.
template <class Gather>
void buildpattern(dmatrix& coeff, int rows, const Gather& gather)
{
  const View1<int> ia = coeff.ia, ja = coeff.ja;
  ja.fill(0);
  std::vector<int> columns;
  int position = 1;
  for (int j = 1; j <= rows; ++j) {
    // Row j occupies ja from ia(j) to ia(j + 1) - 1. If row 1 gathers 3, 1, 3 and row 2 gathers 2,
    // ja begins 1, 3, 2 and ia is 1, 3, 4.
    ia(j) = position;
    columns.clear();
    gather(j, columns);
    std::sort(columns.begin(), columns.end());
    columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
    // position stands still when a column finds no room, so the row starts stay in step with what
    // was stored.
    for (int column : columns)
      if (position <= ja.size()) ja(position++) = column;
  }
  ia(rows + 1) = position;
  matrices::zeromatrix(coeff);
}

void initmatrices(solverenginetype& engine, geom2dtype& geom2d, int numthreads)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  // The bound and the pattern must go by the same neighbours and the same isupper, or columns
  // could be dropped for lack of room.
  matrices::hardallocatematrix(engine.coeff, gridgeom.mi,
                               getmatrixsolvernzboundnoghost(gridgeom, geom2d.bdrygeom, engine.isupper));
  computematrixsolverconnectivitynoghost(engine.coeff, gridgeom, geom2d.bdrygeom, engine.isupper);
  matrices::packmatrix(engine.coeff);
  matrices::computediag(engine.coeff);
  if (engine.isupper) matrices::findmirror(engine.coeff);
  // The Newton matrix shares this structure, so the pattern has to be filled and packed before.
  matrices::softcopystr(engine.coeffnewton, engine.coeff);
  gridgeometry::initcelldatacwwindicesall(geom2d.gridgeom, engine.coeff, engine.isupper);
  matrixsolver::initmatrixsolver(engine.matsolver, numthreads, false, engine.isupper);
  matrixsolver::initmatrixsolver(engine.prtmatsolver, numthreads, true, engine.isupper);
  engine.matsolver.negligible = engine.prtmatsolver.negligible = 1.0e-18; // ft; no level has so many digits
}

} // namespace

void initsolverengine(solverenginetype& engine, geom2dtype& geom2d, const solvercontroltype& control,
                      std::string_view name, int idx)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  const equationset* equations = getequationset(control);
  // This wipes the engine before it allocates, so a field set any earlier would be lost.
  allocatesolverengine(engine, gridgeom.m, gridgeom.mi, gridgeom.n, gridgeom.e, gridgeom.maxcn);
  engine.name = name;
  engine.idx = idx;
  engine.solvertype = control.solvertype;
  engine.gridgeom = &gridgeom;
  engine.cellz = geom2d.bathygeom.cellz;
  engine.iscellbdry = geom2d.bdrygeom.iscellbdry;
  engine.cellbdryicell = geom2d.bdrygeom.cellbdryicell;

  gridbathstate::initbathstatecells(engine.cellbathstate, geom2d.bathygeom, gridgeom.mi);
  if (equations) equations->init(engine, geom2d);
  // The entry count, the pattern and both matrix solvers depend on isupper, so it must be known
  // before initmatrices.
  engine.isupper = slscontrolmodule::isuppertriangle(control.slscontrol);
  initmatrices(engine, geom2d, control.numthreads);
  slssolvermodule::initslssolver(engine.slssolver, control.slscontrol, "FlowFullGrid", idx);
  slssolvermodule::initslssolver(engine.prtslssolver, control.slscontrol, "FlowPartialGrid", idx);

  watermodule::initwater(engine.cellwater, 1);
  watermodule::initwater(engine.facewater, 1);
}

void allocatesolverengine(solverenginetype& engine, int mm, int mmi, int nn, int ee, int maxcn)
{
  deallocatesolverengine(engine);
  // These arrays have room for boundary cells too; those of the next list end at the internal
  // cells, and an index above mmi is out of range there.
  allocateall({&engine.cellh, &engine.cellhguess, &engine.cellhbestinner, &engine.cellhbestouter,
               &engine.cellhcorrouter, &engine.cellvolimbalance},
              mm);
  allocateall({&engine.cellhrise, &engine.celldepth, &engine.cellhydrad, &engine.cellareawet, &engine.cellu,
               &engine.cellv, &engine.cellvel, &engine.cellugradx, &engine.cellugrady, &engine.cellvgradx,
               &engine.cellvgrady, &engine.cellcourant, &engine.rhs, &engine.rhsnewton, &engine.cellhcorr,
               &engine.cellinivol, &engine.cellresinner},
              mmi);
  allocateall({&engine.facevel, &engine.facevelmag, &engine.facedepth, &engine.faceshear, &engine.faceflow,
               &engine.facecourant},
              ee);
  engine.faceulr.allocate(2, ee);
  engine.facevlr.allocate(2, ee);
  engine.nodeu.allocate(maxcn, nn);
  engine.nodev.allocate(maxcn, nn);
  engine.maskarray.allocate(mm);
  solverpartialgrid::allocateprtgrid(engine.solverprtgrid, mm, nn, ee);
}

// A fresh engine in the same place releases everything that the old one held.
void deallocatesolverengine(solverenginetype& engine, bool)
{
  // The engine can't be assigned, since its copying is deleted. Rebuilding it at the same address
  // keeps pointers to the engine usable, but views of its old arrays end here.
  std::destroy_at(&engine);
  std::construct_at(&engine);
}

// Every internal cell has at most one entry for each internal neighbour, however many faces they share.
int getmatrixsolvernzboundnoghost(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom, bool isupper)
{
  // Starts with one diagonal entry per internal cell. Three internal cells in a row give 3 + 2 = 5
  // entries with isupper and 3 + 4 = 7 without.
  int nz = gridgeom.mi;
  for (int j = 1; j <= gridgeom.mi; ++j)
    for (int neighbour : gridgeometry::getccwcellsaroundcell(gridgeom, j))
      nz += !bdrygeom.iscellbdry(neighbour) && (neighbour > j || !isupper);
  return nz;
}

void computematrixsolverconnectivitynoghost(dmatrix& coeff, const gridgeomtype& gridgeom,
                                            const bdrygeomtype& bdrygeom, bool isupper)
{
  buildpattern(coeff, gridgeom.mi, [&](int j, std::vector<int>& columns) {
    // The diagonal is listed even for a cell without internal neighbours. With isupper it ends up
    // first in its row after sorting, as the other columns are greater.
    columns.push_back(j);
    for (int neighbour : gridgeometry::getccwcellsaroundcell(gridgeom, j))
      if (!bdrygeom.iscellbdry(neighbour) && (neighbour > j || !isupper)) columns.push_back(neighbour);
  });
}

// Leaves room for stencils through all the cells around a node.
int getmatrixsolvernzbound(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  int nz = bdrygeom.b + gridgeom.m;
  for (int i = 1; i <= gridgeom.n; ++i) {
    const int cells = gridgeometry::getnumcellsaroundnode(gridgeom, i);
    // A node with 4 cells adds 8, one with 2 cells adds nothing, and one with a single cell takes
    // 1 away.
    nz += (cells - 2) * cells;
  }
  return nz;
}

void computematrixsolverconnectivity(dmatrix& coeff, const facegradtype& facegrad,
                                     const gridgeomtype& gridgeom)
{
  buildpattern(coeff, gridgeom.m, [&](int j, std::vector<int>& columns) {
    // A row joins the stencils of all faces of its cell. The cell itself isn't added separately,
    // so its diagonal entry has to come from one of those stencils.
    for (int face : gridgeometry::getccwfacesaroundcell(gridgeom, j))
      for (int cell : matrices::getrowidx(facegrad.gradcoeffn, face)) columns.push_back(cell);
  });
}

} // namespace surface::solverengine
