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

// What tells how much runs over a face, and how it is slowed.
template <class Speeds, class Arrivals>
struct weirs {
  coeffdatatype& coeffdata;
  double grav;
  View1<const double> cellh;
  Speeds speedof;       // of a face, as the factor gives it
  Arrivals arriving;    // the speed with which the water of a face comes to a brink behind its cell
  View1<double> factor; // of the velocity
};

// Slows the water that runs from the upper cell over face k, if it is more than a broad-crested weir passes.
// `beyond` is how high the water stands above the invert on the other side. A weir that holds it back by a
// share only (`held`, above 0 to 1) lets as much more over.
template <class Speeds, class Arrivals>
void limitoverflow(const weirs<Speeds, Arrivals>& over, int upper, double beyond, double held, int k)
{
  const coeffdatatype& coeffdata = over.coeffdata;
  const double height = heightbefore(coeffdata, over.cellh, upper, k);
  const double depth = coeffdata.facebathstate.facehstate(k) - coeffdata.facebathstate.bathy->facez(k);
  const double flow = std::abs(over.speedof(k)) * depth * held;
  const auto passes = [&](double head) {
    return weirflow(over.grav, height + head, atleast(beyond, edgedepth(height, head)));
  };
  if (!(flow > passes(0) && height > 0)) return; // as nearly everywhere
  const auto weightof = [&](int face) { return face == k ? 0 : coeffdata.gridgeom->facelength(face); };
  const double most = passes(headtowards(coeffdata, over.grav, over.arriving, weightof, upper, k));
  if (flow > most && most > 0) over.factor(k) *= most / flow;
}

// At all listed faces.
template <class Speeds, class Arrivals>
void limitcrests(const weirs<Speeds, Arrivals>& over)
{
  updatecrests(over.coeffdata);
  const coeffdatatype& coeffdata = over.coeffdata;
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  foreachlisted(coeffdata.crests.faces.view().part(1, coeffdata.crests.count), [&](int k) {
    if (!iswet(coeffdata.facebathstate, k)) return;
    const int left = bathy.facelcell(k), right = bathy.facercell(k);
    const int upper = over.cellh(left) >= over.cellh(right) ? left : right, lower = left + right - upper;
    const double invert = bathy.facez(k), height = over.cellh(upper) - invert;
    const double beyond = over.cellh(lower) - invert;
    // A sill that is low beside the water hardly holds it back, nor does a drop that is lower than the water,
    // or drowned.
    const double sill = iscrest(bathy, k) ? atmost((invert - bathy.cellz(upper)) / height, 1.0) : 0;
    const double drop = clamped((invert - bathy.cellz(lower)) / height - 1, 0, 1);
    const double free = clamped(1 - beyond / edgedepth(height, 0), 0, 1);
    const double held = atleast(sill, drop * free);
    if (held > 0) limitoverflow(over, upper, beyond, held, k);
  });
}

} // namespace surface::solvercoeff
