// How much runs over crests, such as levees and roads, through gaps and over falls. SolverCoeffSvTest.cpp,
// SolverCoeffDwTest.cpp and RiverTest.cpp hold it to the formula of a weir.
#pragma once

#include "Solver/src/Equations/SolverCoeffFaces.h"
#include "Solver/src/Terrain/GridBathymetryFaces.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeff {

// What tells how fast the water comes to weirs, and how it is slowed there.
template <class Arrivals>
struct weirs {
  const coeffdatatype& coeffdata;
  const hydraulicsetuptype& setup;
  double grav;
  bool hasmomentum;     // knows by itself how fast water runs over even ground
  Arrivals arriving;    // the speed with which the water of a face comes to the next one
  View1<double> factor; // of the velocity
};

// The velocity head of the water that comes through cell j to its face k, from others than the cell behind
// that. Nobody knows it beside an inlet, or where there are no others.
template <class Arrivals>
double arrivinghead(const weirs<Arrivals>& over, int j, int k, double unknown)
{
  const gridgeomtype& gridgeom = *over.coeffdata.gridgeom;
  const int behind = gridgeom.facelcell(k) + gridgeom.facercell(k) - j;
  double fastest = -1, leaving = 0;
  for (const int face : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const int left = gridgeom.facelcell(face), other = left + gridgeom.facercell(face) - j;
    if (other == behind) continue;
    if (exchanges(gridgeom, over.setup, other)) {
      const double speed = left == j ? -over.arriving(face) : over.arriving(face);
      fastest = std::max({fastest, speed, 0.0});
      leaving = std::max(leaving, -speed);
    } else if (over.setup.cellbdrytype(other) != hydraulicsetup::closedcell)
      return unknown;
  }
  if (fastest < 0) return unknown;
  // A creek keeps its speed in a bend, but what runs on along a levee takes its speed with it. Where no face
  // looks the way of a river, as on triangles, all of them together tell how fast it comes.
  const auto weightof = [&](int face) { return face == k ? 0 : gridgeom.facelength(face); };
  return atleast((square(fastest) - square(leaving)) / (2 * over.grav),
                 headtowards(over.coeffdata, over.grav, over.arriving, weightof, j, k));
}

// Whether a weir may hold back what runs at this speed and depth where the level falls by `fall`. Over a weir
// the water gets at least two thirds of the speed that its fall gives, and nearly everywhere it has less.
inline bool isswift(double grav, double speed, double fall, double depth)
{
  return depth > 0 && square(speed) > 8.0 / 9 * grav * atmost(std::abs(fall), depth / 3);
}

// What the head before a weir drives over it at this depth, ft2/s.
inline double weirflow(double grav, double head, double depth)
{
  return depth * std::sqrt(2 * grav * atleast(head - depth, 0.0));
}

// Slows the water at face k, which has this speed, to what a broad-crested weir passes, unless it comes as
// fast as it leaves.
template <class Arrivals>
void limitweir(const weirs<Arrivals>& over, double speed, int k)
{
  const coeffdatatype& coeffdata = over.coeffdata;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  const View1<const double> cellh = over.setup.cellinih;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const int upper = cellh(right) > cellh(left) ? right : left, lower = left + right - upper;
  if (upper > gridgeom.mi || !exchanges(gridgeom, over.setup, lower)) return;
  const double invert = bathy.facez(k), depth = coeffdata.facebathstate.facehstate(k) - invert;
  const double height = heightbefore(coeffdata, cellh, upper, k), drop = invert - bathy.cellz(lower);
  // Momentum tells how much runs over even ground, but a drop pulls at the water like a slope.
  const double flow = std::abs(speed) * depth * (over.hasmomentum ? clamped(drop / height, 0, 1) : 1);
  // A crest, such as the top of a levee, begins above the bottom on both sides. Behind it the water loses its
  // speed, and can drown it.
  const bool iscrest = drop > 0 && invert > bathy.cellz(upper);
  const double beyond = iscrest ? cellh(lower) - invert : 0;
  const auto passes = [&](double velocityhead) {
    return weirflow(over.grav, height + velocityhead, atleast(beyond, edgedepth(height, velocityhead)));
  };
  if (!(flow > passes(0) && height > 0)) return;
  // Where nobody knows how fast the water comes, a crest of a fifth of its height dams it up, but rough
  // ground mustn't. Behind the crest it is deeper, and runs no faster than what crosses it.
  const double crest = gridbathymetry::crestbefore(bathy, upper, k);
  const bool isdam = 5 * crest > height;
  const double arriving = arrivinghead(over, upper, k, isdam || lower > gridgeom.mi ? 0 : largestnumber);
  const double behind = square(passes(arriving) / (height + crest)) / (2 * over.grav);
  const double most = passes(atmost(arriving, behind));
  if (flow > most && most > 0) over.factor(k) *= most / flow;
}

} // namespace surface::solvercoeff
