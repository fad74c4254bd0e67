// Initial water levels from the stage boundaries.
#include "Common/src/Log.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"

#include <vector>

namespace surface::subbasinbcmodule {

namespace {

// The water of a cell goes on into every dry neighbour, if bed and face lie below the stage.
void floodneighbours(solverregiontype& solverregion, int wetcell, double stage,
                     Array1<std::uint8_t>& isflooded, std::vector<int>& flooded)
{
  const bathymetry& bathy = solverregion.geom2d.bathygeom;
  // Both lists run counterclockwise in step, so face k is the one between wetcell and neighbour k.
  const auto cells = gridgeometry::getccwcellsaroundcell(solverregion.geom2d.gridgeom, wetcell);
  const auto faces = gridgeometry::getccwfacesaroundcell(solverregion.geom2d.gridgeom, wetcell);
  int numconnected = 0;
  for (int k = 1; k <= cells.size(); ++k) {
    const int cell = cells(k), face = faces(k);
    if (isflooded(cell)) continue;
    printline("  cell: ", cell);
    printline("  face: ", face);
    // Both must lie strictly below the stage. At stage 10, a bed at 8 behind a face at 9 floods;
    // behind a face at 11 it stays as it was, unless water comes round by another cell.
    if (!(bathy.facez(face) < stage && bathy.cellz(cell) < stage)) continue;
    printline("  faceZ: ", bathy.facez(face));
    printline("  cellZ: ", bathy.cellz(cell));
    printline("  numConnected: ", ++numconnected);
    // Marked as soon as it is found, so a cell joins a front at most once and the caller's loop
    // comes to an end.
    isflooded(cell) = true;
    solverregion.setup.cellinih(cell) = stage;
    flooded.push_back(cell);
  }
  printline("  numComputedTotal: ", flooded.size());
}

// The initial levels are the present ones from now on.
void takeinitiallevels(solverregiontype& solverregion)
{
  solverregion.solver.cellh = solverregion.setup.cellinih;
  // What was derived from the old levels no longer holds.
  solverregion.solver.uptodatecellbath = false;
}

} // namespace

void initsubbasinbcwarmupstage(const subbasinbctype& subbasinbc, solverregiontype& solverregion)
{
  initsubbasinbcwarmupstagesimple(subbasinbc, solverregion);
}

// A level pool that doesn't ask whether water can get there: at stage 12 a bed at 10 gets level
// 12, even behind high ground, and a bed at 15 stays dry at 15.
void initsubbasinbcwarmupstagesimple(const subbasinbctype& subbasinbc, solverregiontype& solverregion)
{
  const Array1<int>& stagebcs = subbasinbc.indexstagebc;
  // With several stage boundaries the last one counts; with none, each cell starts dry at its
  // bottom.
  const double stage = stagebcs.empty() ? unsetnumber : subbasinbc.bc(stagebcs(stagebcs.size())).stage;
  Array1<double>& level = solverregion.setup.cellinih;
  for (int j = 1; j <= level.size(); ++j) level(j) = atleast(stage, solverregion.solver.cellz(j));
  takeinitiallevels(solverregion);
}

// Spreads each boundary's stage inward ring by ring. Cells that no front reaches keep the initial
// level they had.
void initsubbasinbcwarmupstagefront(const subbasinbctype& subbasinbc, solverregiontype& solverregion)
{
  Array1<std::uint8_t> isflooded(solverregion.geom2d.gridgeom.m); // by an earlier boundary too
  int iter = 0;
  printline("DEBUG: INITSubbasinBCWarmUpStageFront:");
  for (const int i : subbasinbc.indexstagebc) {
    const bctype& bc = subbasinbc.bc(i);
    std::vector<int> front, next;
    foreachoutercell(bc, [&front](int cell, int, int) { front.push_back(cell); });
    printline("  Boundary name: ", bc.boundaryname.field());
    printline("  numBoundaryCells: ", bc.numboundarycells);
    printline("  stage: ", bc.stage);
    printline("  numFrontCells: ", front.size());
    printlist("  frontCells: ", front);
    iter = 0;
    do {
      printline("  iter: ", ++iter);
      next.clear();
      // Where two boundaries could flood a cell, the earlier in the list sets its level, as
      // isflooded outlasts the boundary.
      for (const int cell : front) floodneighbours(solverregion, cell, bc.stage, isflooded, next);
      front.swap(next);
    } while (!front.empty());
  }
  takeinitiallevels(solverregion);
  printlist("DEBUG: INITSubbasinBCWarmUpStageFront: cellH: ", solverregion.solver.cellh);
  printline("  Final iter: ", iter);
}

void setupsubbasinbcflowinitcond(solverregiontype& solverregion)
{
  // The reverse of takeinitiallevels: the run goes on from the present levels. Other types keep
  // the initial levels already set.
  if (solverregion.control.inittype == solvercontrol::nextstep)
    solverregion.setup.cellinih = solverregion.solver.cellh;
}

} // namespace surface::subbasinbcmodule
