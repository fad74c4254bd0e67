// How much runs over crests, such as levees and spillways, and over falls.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Equations/SolverCoeffFaces.h"

namespace surface::solvercoeff {

// Begins above the bottom on both sides, as the top of a levee does.
inline bool iscrest(const bathymetry& bathy, int k)
{
  return bathy.facez(k) > atleast(bathy.cellz(bathy.facelcell(k)), bathy.cellz(bathy.facercell(k)));
}

// Lists the inner faces that water can fall from, when the tables have changed: crests, and those with a drop
// behind a bottom that is far more level.
void updatecrests(coeffdatatype& coeffdata);

// Slows the water at crests, falls and edges where more would run over than a broad-crested weir passes.
template <class Speeds, class Arrivals>
struct weirs {
  const coeffdatatype& coeffdata;
  double grav;
  View1<const double> cellh;
  Speeds speedof;       // of a face, as the factor gives it
  Arrivals arriving;    // the speed with which the water of a face comes to a brink behind its cell
  View1<double> factor; // of the velocity

  // From the upper cell over face k, beyond which the water stands so high above the invert.
  void limit(int upper, double beyond, int k) const
  {
    const bathymetry& bathy = *coeffdata.facebathstate.bathy;
    const double height = heightbefore(coeffdata, cellh, upper, k), invert = bathy.facez(k);
    const double flow = std::abs(speedof(k)) * (coeffdata.facebathstate.facehstate(k) - invert);
    const double critical = edgedepth(height, 0);
    double most = weirflow(grav, height, atleast(beyond, critical));
    if (!(flow > most && height > 0)) return; // as nearly everywhere
    if (beyond < critical) {
      const auto weightof = [&](int face) { return face == k ? 0 : coeffdata.gridgeom->facelength(face); };
      const double head = headtowards(coeffdata, grav, arriving, weightof, upper, k);
      most = weirflow(grav, height + head, edgedepth(height, head));
    } else // a sill that is low beside the water hardly holds it back
      most *= atleast(height / atleast(invert - bathy.cellz(upper), 0.0), 1.0);
    if (flow > most && most > 0) factor(k) *= most / flow;
  }
  void limitcrests() const
  {
    const gridgeomtype& gridgeom = *coeffdata.gridgeom;
    const bathymetry& bathy = *coeffdata.facebathstate.bathy;
    foreachlisted(coeffdata.crests.faces.view().part(1, coeffdata.crests.count), [&](int k) {
      if (!iswet(coeffdata.facebathstate, k)) return;
      const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
      const int upper = cellh(left) >= cellh(right) ? left : right, lower = left + right - upper;
      const double invert = bathy.facez(k);
      // Over a step that is lower than the water, a flood runs on.
      const bool isfall = invert - bathy.cellz(lower) > cellh(upper) - invert;
      if (isfall || iscrest(bathy, k)) limit(upper, cellh(lower) - invert, k);
    });
  }
};

} // namespace surface::solvercoeff
