#include "Solver/src/Equations/SolverPartialGrid.h"

#include "Common/src/Numbers.h"
#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solverpartialgrid {

namespace {

constexpr int bufferlayers = 5; // cells that move next lie this close to those that move

// Cells that water enters or leaves directly take part even when dry.
void flagflowcells(View1<int> flags, View1<const int> cells, View1<const double> flows)
{
  for (int i = 1; i <= cells.size(); ++i)
    if (flows(i) != 0) flags(cells(i)) = 1;
}

// Builds the candidate from its flags and puts it to use, if it is small enough.
bool initnextprtlevel(solverprtgridtype& solverprtgrid, const gridgeomtype& gridgeom,
                      View1<const std::uint8_t> iscellbdry, int maxprtcellsallowed)
{
  if (!gridpartialgeometry::initprtdynamic(*solverprtgrid.candidateprtgrid, gridgeom, iscellbdry,
                                           bufferlayers, maxprtcellsallowed))
    return false;
  solverprtgrid.candidateprtgrid.swap(solverprtgrid.currentprtgrid);
  ++solverprtgrid.currentprtlevel;
  return true;
}

// No water moves around the wet part. Later grids lie within that part, and the flows around them must be
// computed before they are held.
void updatefaceprtflows(solverprtgridtype& solverprtgrid, bool firstloop)
{
  if (solverprtgrid.currentprtlevel == 1) solverprtgrid.faceprtflow.fill(firstloop ? 0 : largestnumber);
  for (int face : solverprtgrid.currentprtgrid->facefromprtface)
    solverprtgrid.faceprtflow(face) = largestnumber;
}

} // namespace

void allocateprtgrid(solverprtgridtype& solverprtgrid, int mm, int nn, int ee)
{
  deallocateprtgrid(solverprtgrid);
  for (auto* grid : {&solverprtgrid.currentprtgrid, &solverprtgrid.candidateprtgrid}) {
    *grid = std::make_unique<gridprtgeomtype>();
    gridpartialgeometry::allocategridprtgeometry(**grid, mm, nn, ee);
  }
  solverprtgrid.faceprtflow.allocate(ee);
}

void deallocateprtgrid(solverprtgridtype& solverprtgrid) { solverprtgrid = {}; }

void resetprtgrid(solverprtgridtype& solverprtgrid) { setcurrentprtlevel(solverprtgrid, 0); }

bool evaluateprtgrid(solverprtgridtype& solverprtgrid, const gridgeomtype& gridgeom, const bathymetry& bathy,
                     View1<const std::uint8_t> iscellbdry, const hydraulicsetuptype& setup,
                     View1<const double> cellh, View1<const double> cellz, View1<const double> cellcorr,
                     double tol, double thresholdfraction, bool firstloop)
{
  const auto matters = [&](int j) {
    if (bathy.hasbathcellsnp && bathy.bathcells(j).hasvd) return true;
    if (!firstloop) return std::abs(cellcorr(j)) > tol;
    const std::int8_t kind = setup.cellbdrytype(j);
    return (kind != hydraulicsetup::innercell && kind != hydraulicsetup::closedcell) ||
           (!iscellbdry(j) && cellh(j) > cellz(j)) || (setup.hasintbdryflow && setup.cellintbdryflow(j) != 0);
  };

  const View1<int> flags = getcandidateprtgrid(solverprtgrid).prtcellfromcell;
  const gridprtgeomtype* prtgrid = getcurrentprtgrid(solverprtgrid);
  if (prtgrid) flags.fill(0);
  foreachcell(gridgeom, prtgrid, prtgrid, [&](int j) { flags(j) = matters(j); });
  if (firstloop) {
    flagflowcells(flags, setup.cellintbdryflowcell, setup.cellintbdryflowval);
    flagflowcells(flags, setup.cellintbdryflowdropcell, setup.cellintbdryflowdropval);
  }
  if (setup.numbdryfmrc > 0)
    for (int cell : setup.cellbdryfmrccellall) flags(cell) = 1;

  const int cells = prtgrid ? prtgrid->prtm : gridgeom.m;
  if (!initnextprtlevel(solverprtgrid, gridgeom, iscellbdry, int(thresholdfraction * cells))) return false;
  updatefaceprtflows(solverprtgrid, firstloop);
  return true;
}

} // namespace surface::solverpartialgrid
