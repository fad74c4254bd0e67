/*
 * Corrects the diffusion wave where the water falls over an edge or a weir. Before the slopes and
 * G are known, deepenedges raises the level at edges with a given stage. Once they are, limitweirs
 * picks the faces where the water runs swiftly and has limitweir scale their G down, with
 * arrivingspeed telling how fast water comes from the faces before them.
 */
#include "Solver/src/Equations/SolverCoeffDwEdges.h"

#include "Common/src/Loops.h"
#include "Solver/src/Equations/SolverCoeffCrests.h"
#include "Solver/src/Equations/SolverCoeffDwFaces.h"

#include <cmath>

namespace surface::solvercoeffdw {

namespace {

// What friction lets the water reach on its way to the next face. Only where the ground is steep it gets
// faster than waves: a surface that bends down to a weir doesn't make a steep stream.
double arrivingspeed(const coeffdwdata& coeffdata, double grav, int k)
{
  const bathstatetype& state = coeffdata.facebathstate;
  const auto speeddown = [&](double slope) { return state.faceconvbyareastate(k) * std::sqrt(slope); };
  const double slope = coeffdata.facegradhn(k);
  const double ground = std::abs(state.bathy->facedz(k)) * coeffdata.gridgeom->facedistcentinv(k);
  const double waves = std::sqrt(grav * (state.facehstate(k) - state.bathy->facez(k)));
  // At a depth of 4 ft waves run at 11.3 ft/s: if the surface gives 15 and the ground 6, the
  // result is 11.3, but with 13 from the ground it is 13. The sign is against the slope, as the
  // water runs down.
  return std::copysign(atmost(speeddown(std::abs(slope)), atleast(waves, speeddown(ground))), -slope);
}

} // namespace

void deepenedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup)
{
  bathstatetype& state = coeffdata.facebathstate;
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    const double height = heightbefore(coeffdata, setup.cellinih, coeffdata.gridgeom->facelcell(k), k);
    const double mean = state.bathy->facez(k) + 0.5 * (height + edgedepth(height, 0));
    // Only raises the level: a stage that already holds the face above this mean stays.
    if (height > 0 && mean > state.facehstate(k)) gridbathstate::setbathfacewsel(state, mean, k);
  }
}

void limitweirs(coeffdwdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup)
{
  // The factor is facegterm itself, so the limit goes straight into G. As arrivingspeed doesn't
  // read G, a face that is slowed changes no speed of arrival at others.
  const weirs over{.coeffdata = coeffdata,
                   .setup = setup,
                   .grav = control.grav,
                   .hasmomentum = false,
                   .arriving = [&](int k) { return arrivingspeed(coeffdata, control.grav, k); },
                   .factor = coeffdata.facegterm};
  const bathstatetype& state = coeffdata.facebathstate;
  const View1<const double> levels = state.facehstate, inverts = state.bathy->facez,
                            fastest = state.faceconvbyareastate, terms = coeffdata.facegterm,
                            slopes = coeffdata.facegradhn, distances = coeffdata.gridgeom->facedistcentroids;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    const double speed = fastest(k) * terms(k) * slopes(k);
    if (isswift(control.grav, speed, slopes(k) * distances(k), levels(k) - inverts(k)))
      limitweir(over, speed, k);
  });
}

} // namespace surface::solvercoeffdw
