// What a boundary's faces carry at a water level, from their sub-grid tables by Manning's formula.
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <algorithm>
#include <cmath>

namespace surface::subbasinbcmodule {

namespace {

// With 1000 rows there are 999 steps between them, hence the curverows - 1 below.
constexpr int curverows = 1000;
constexpr double leastrowheight = 0.05; // ft

// Moves the table's place: callers put the solver's back.
double conveyance(bathymetryface& table, double length, double level)
{
  double last = unsetnumber, area = 0, hydrad = 0, manning = 0;
  gridbathface::updatebathface(table, level, length, last, area, hydrad, manning);
  // The cube root of the square is the hydraulic radius to the power 2/3. With area 10, radius 8
  // and roughness 0.05 it is 10 * 4 / 0.05 = 800. The floor keeps a roughness of 0 from dividing
  // by zero.
  return area > 0 ? area * std::cbrt(hydrad * hydrad) / atleast(manning, 1e-10) : 0;
}

} // namespace

// The locations are positions k in the boundary's own lists, not face numbers, and 0 means that no
// face with a table was found. On a tie the first face stays.
void computeboundaryminmaxfaceelev(bctype& bc, const solverregiontype& solverregion)
{
  bc.minfaceelevloc = bc.maxfaceelevloc = 0;
  bc.minfaceelevval = largestnumber;
  bc.maxfaceelevval = unsetnumber;
  foreachoutercell(bc, [&](int, int face, int k) {
    const bathymetryface& table = solverregion.geom2d.bathygeom.bathfaces(face);
    if (table.num == 0) return;
    if (table.faceh(1) < bc.minfaceelevval) {
      bc.minfaceelevval = table.faceh(1);
      bc.minfaceelevloc = k;
    }
    if (table.faceh(table.num) > bc.maxfaceelevval) {
      bc.maxfaceelevval = table.faceh(table.num);
      bc.maxfaceelevloc = k;
    }
  });
}

// Needs computeboundaryminmaxfaceelev to have run and the slope to be set.
void computeboundaryratingcurve(bctype& bc)
{
  solverregiontype* solverregion = mod_q2d::getsolverregion(bc.subbasinname);
  if (!solverregion) {
    printline("ERROR: COMPUTEBoundaryRatingCurve: SolverRegion not found");
    stopprocess();
  }
  // Released before the early return, so that no curve of an earlier mesh stays behind.
  bc.stagevalues.release();
  bc.stageflows.release();
  if (bc.minfaceelevloc == 0) return; // no face leads out of the mesh
  bc.stagevalues.allocate(curverows);
  bc.stageflows.allocate(curverows);
  const double lowest = bc.minfaceelevval, highest = bc.maxfaceelevval;
  // The curve reaches at least 49.95 ft above the lowest point, and at least the faces' full range
  // above the highest. For 100 to 110 ft the top is 149.95 with rows of 0.05 ft; for 100 to 140 ft
  // it is 180 with rows of about 0.08 ft.
  const double top = std::max(lowest + leastrowheight * (curverows - 1), highest + (highest - lowest));
  const double rowheight = (top - lowest) / (curverows - 1);
  for (int i = 1; i <= curverows; ++i) bc.stagevalues(i) = lowest + rowheight * (i - 1);
  foreachoutercell(bc, [&](int, int face, int) {
    bathymetryface& table = solverregion->geom2d.bathygeom.bathfaces(face);
    const double length = solverregion->geom2d.gridgeom.facelength(face);
    const int place = table.npoint;
    for (int i = 1; i <= curverows; ++i) bc.stageflows(i) += conveyance(table, length, bc.stagevalues(i));
    table.npoint = place;
  });
  // A flow is looked up by the first stage that carries it, so the flows never fall.
  double most = 0;
  // The root of the slope turns conveyance into flow. Flows of 5, 9, 8 and 12 are stored as 5, 9,
  // 9 and 12.
  for (double& flow : bc.stageflows) flow = most = std::max(most, flow * std::sqrt(bc.slope));
}

// Splits the boundary's conveyance at stageconv over its faces; a face's share is its own value
// over bc.conveyance.
void computeboundaryconveyances(bctype& bc, solverregiontype& solverregion)
{
  bc.boundaryconveyances.fill(0);
  bc.conveyance = 0;
  foreachoutercell(bc, [&](int, int face, int k) {
    bathymetryface& table = solverregion.geom2d.bathygeom.bathfaces(face);
    const int place = table.npoint;
    bc.boundaryconveyances(k) =
        conveyance(table, solverregion.geom2d.gridgeom.facelength(face), bc.stageconv);
    table.npoint = place;
    bc.conveyance += bc.boundaryconveyances(k);
  });
  // The small total keeps the shares defined: the lowest face has 1e-6 / 1e-6 = 1 and the others
  // 0. Without a face table the total stays as summed.
  if (bc.conveyance < 1e-30 && bc.minfaceelevloc > 0) { // dry: all goes through the lowest face
    bc.boundaryconveyances.fill(0);
    bc.boundaryconveyances(bc.minfaceelevloc) = bc.conveyance = 1e-6;
  }
}

} // namespace surface::subbasinbcmodule
