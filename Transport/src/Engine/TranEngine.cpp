/*
 * Sets up the record of a transport engine and changes the states it holds. Setup sizes the tables
 * for the mesh and the number of states, builds the matrix pattern and then starts a solver for
 * each state. Afterwards states come in through the setters or from a restart file, and each of
 * these ways also resets the result flags, so that nothing derived from the old states passes as
 * current.
 */
#include "Transport/src/Engine/TranEngine.h"

#include "Solver/src/Setup/Geometry2d.h"
#include "Transport/src/Operators/TranStencil.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranRestart.h"

namespace surface::transportengine {

using transporttables::copyentries;

namespace {

// One state of the internal cells, which the caller is about to change.
View1<double> changing(tranenginetype& tranengine, int state)
{
  // The view ends at the last internal cell, so rows of boundary cells keep their values. The
  // flags are reset before the caller writes, which makes this the one place where the setters by
  // state must do it.
  forgetresults(tranengine);
  return tranengine.cellstate.column(state).part(1, tranengine.numcellsint);
}

} // namespace

void inittranengine2d(tranenginetype& tranengine, const trancontroltype& trancontrol, std::string_view name,
                      int idx, const geom2dtype& geom2d)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  tranengine.idx = idx;
  tranengine.name = name;
  // Allocation clears the record except for its index and name, so the geometry can be set only
  // after it. At least one state is allocated even if the settings have none, because the pattern
  // is built in the first matrix.
  allocatetranengine(tranengine, gridgeom.m, gridgeom.mi, gridgeom.e, std::max(trancontrol.numstates, 1));
  // Only the address is kept, so the geometry must outlive the engine.
  tranengine.geom2d = &geom2d;
  computetranenginematrixstruct(tranengine, gridgeom);
  for (slssolvertype& slssolver : tranengine.slssolver)
    slssolvermodule::initslssolver(slssolver, trancontrol.slscontrol, tranengine.name, idx);
}

void allocatetranengine(tranenginetype& tranengine, int numcells, int numcellsint, int numfaces,
                        int numstates)
{
  deallocatetranengine(tranengine);
  tranengine.numcells = numcells;
  tranengine.numcellsint = numcellsint;
  tranengine.numfaces = numfaces;
  tranengine.numstates = numstates;
  const auto tables = [&](int rows, auto&... table) { (table.allocate(rows, numstates), ...); };
  const auto arrays = [](int size, auto&... array) { (array.allocate(size), ...); };
  // States have rows for boundary cells too, while gradients and right-hand sides cover internal
  // cells only.
  tables(numcells, tranengine.cellstate, tranengine.celleqstate);
  tables(numcellsint, tranengine.cellgradx, tranengine.cellgrady, tranengine.rhs);
  tables(numfaces, tranengine.faceflux, tranengine.faceeqflux);
  arrays(numcellsint, tranengine.cellstatesum, tranengine.celleqstatesum);
  arrays(numfaces, tranengine.facefluxsum, tranengine.faceeqfluxsum);
  arrays(numstates, tranengine.cellstatemin, tranengine.cellstatemax, tranengine.statemin,
         tranengine.statemax, tranengine.stateavg);
  arrays(numstates, tranengine.slssolver, tranengine.coeff, tranengine.isswept, tranengine.isprepared);
}

void deallocatetranengine(tranenginetype& tranengine)
{
  // Assigning an empty record releases all storage at once, and members added later are covered
  // without a change here. Index and name are carried over, since initialization sets them before
  // it allocates.
  tranenginetype empty;
  empty.idx = tranengine.idx;
  empty.name = tranengine.name;
  tranengine = std::move(empty);
}

void defaulttranengine(tranenginetype& tranengine)
{
  // Zeroes values but keeps the sizes, the matrices and the solvers, so the engine can go on
  // without a new setup.
  const auto clear = [](auto&... values) { (values.fill(0), ...); };
  clear(tranengine.rhs, tranengine.cellstate, tranengine.cellgradx, tranengine.cellgrady);
  clear(tranengine.statemin, tranengine.statemax, tranengine.stateavg, tranengine.faceflux,
        tranengine.facefluxsum);
  forgetresults(tranengine);
}

void computetranenginematrixstruct(tranenginetype& tranengine, const gridgeomtype& gridgeom)
{
  // Row assembly reads the pattern from this first matrix for all states, so it must be built
  // before the others are derived from it.
  transportstencil::buildneighbourpattern(tranengine.coeff(1), gridgeom, gridgeom.mi);
  for (int s = 2; s <= tranengine.numstates; ++s)
    matrices::softcopy(tranengine.coeff(s), tranengine.coeff(1));
}

// The cast makes the assignment reach just the flags that the engine inherits; the tables keep
// their numbers.
void forgetresults(tranenginetype& tranengine) { static_cast<tranresultflags&>(tranengine) = {}; }

void writetranengine(const tranenginetype& tranengine, int fid)
{
  // Only the states of internal cells are written, so a restart has to compute everything else
  // anew.
  transportrestart::writestates<std::int32_t>(fid, "WRITETranEngine", tranengine.numcellsint,
                                              tranengine.cellstate);
}

void restarttranengine(tranenginetype& tranengine, int fid)
{
  transportrestart::readstates<std::int32_t>(fid, "RESTARTTranEngine", tranengine.numcellsint,
                                             tranengine.cellstate);
  forgetresults(tranengine);
}

void settranenginecellstateconst(tranenginetype& tranengine, double state)
{
  // Unlike the setters for one state, this also fills the rows of boundary cells.
  tranengine.cellstate.fill(state);
  forgetresults(tranengine);
}

void settranenginecellstateall(tranenginetype& tranengine, View2<const double> cellstate)
{
  transporttables::copyrows(tranengine.numcellsint, cellstate, tranengine.cellstate);
  forgetresults(tranengine);
}

void settranenginecellstatesindex_r(tranenginetype& tranengine, int idx, View1<const float> cellstate)
{
  copyentries(cellstate, changing(tranengine, idx));
}

void settranenginecellstatesindex_d(tranenginetype& tranengine, int idx, View1<const double> cellstate)
{
  copyentries(cellstate, changing(tranengine, idx));
}

void settranenginecellstateindex(tranenginetype& tranengine, int idx, double state)
{
  changing(tranengine, idx).fill(state);
}

void settranenginestatestates(tranenginetype& tranengine, View1<const double> state)
{
  for (int s = 1; s <= tranengine.numstates; ++s) settranenginecellstateindex(tranengine, s, state(s));
}

void settranenginestatecell(tranenginetype& tranengine, int cell, View1<const double> state)
{
  copyentries(state, tranengine.cellstate.row(cell));
  forgetresults(tranengine);
}

} // namespace surface::transportengine
